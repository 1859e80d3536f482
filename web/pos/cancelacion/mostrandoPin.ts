import { type RespuestaDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { palabras } from '@/pos/cola/palabrasDeRechazo.ts'

/** How often a PIN is shown: what it allows may be used up by another sale of the cashier at that very moment. */
export const VECES_QUE_SE_MUESTRA = 3

export function pideEncargado(mensaje: string | undefined): boolean {
  return palabras.autorizaEncargado.test(mensaje ?? '')
}

/**
 * Makes a call for which a manager has typed a PIN, and shows the PIN where the backend asks for it: it may have been
 * typed without network, or so long ago that the backend no longer counts it.
 */
export async function mostrandoPin<Datos>(
  pin: string | null | undefined,
  branchId: string | null,
  llamar: () => Promise<RespuestaDeLlamada<Datos>>,
): Promise<RespuestaDeLlamada<Datos>> {
  let respuesta = await llamar()
  for (let vez = 0; pin && vez < VECES_QUE_SE_MUESTRA && pideEncargado(respuesta.error?.message); vez++) {
    const { data, error, status } = await rpcSeguro('check_void_pin', { p_pin: pin, p_branch: branchId })
    if (data !== true) {
      return { data: null, error: error ?? { message: 'PIN incorrecto', code: 'P0001' }, status }
    }
    respuesta = await llamar()
  }
  return respuesta
}
