import { type RespuestaDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'

/** How often a PIN is shown: what it allows may be used up by another sale of the cashier at that very moment. */
export const VECES_QUE_SE_MUESTRA = 3

const PIN_EQUIVOCADO = { message: 'PIN incorrecto', code: 'P0001', hint: 'pin_equivocado' }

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
  for (
    let vez = 0;
    pin && vez < VECES_QUE_SE_MUESTRA && traePista(respuesta.error, 'pide_encargado');
    vez++
  ) {
    const { data, error, status } = await rpcSeguro('check_void_pin', { p_pin: pin, p_branch: branchId })
    if (data !== true) {
      return { data: null, error: error ?? PIN_EQUIVOCADO, status }
    }
    respuesta = await llamar()
  }
  return respuesta
}
