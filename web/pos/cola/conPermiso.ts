import type { RespuestaDeLlamada } from '@/core/backend/rpcSeguro.ts'
import { type PinProtegido, revelarPin } from '@/core/local/pinProtegido.ts'
import type { Momento } from '@/pos/cola/llamadas.ts'
import { type PistaDeRechazo, traePista } from '@/pos/cola/pistaDeRechazo.ts'

/** How often a PIN is shown: what it allows may be used up by another sale of the cashier at that very moment. */
const VECES_QUE_SE_MUESTRA = 3

/** An answer that refuses, in the words of this device. */
export const rechazar = (message: string, hint?: PistaDeRechazo): RespuestaDeLlamada<never> => ({
  data: null,
  error: { message, code: 'P0001', ...(hint && { hint }) },
  status: 400,
})

/** The PIN went with the last tab that knew it: it is asked for as if it had been wrong. */
export const PIN_OLVIDADO = rechazar('Este equipo ya no tiene el PIN: escríbelo de nuevo', 'pin_equivocado')

/**
 * Makes a call for which a manager has typed a PIN. The till has shown it as soon as it was typed, and the backend asks for it
 * again where that was long ago, or without network. The queue shows it before each call.
 */
export async function conPermiso<Datos>(
  pin: PinProtegido | undefined,
  branchId: string | null,
  { rpc, enVivo }: Momento,
  llamar: () => Promise<RespuestaDeLlamada<Datos>>,
): Promise<RespuestaDeLlamada<Datos>> {
  if (!pin) return llamar()
  let respuesta = enVivo ? await llamar() : rechazar('', 'pide_encargado')
  for (let vez = 0; vez < VECES_QUE_SE_MUESTRA && traePista(respuesta.error, 'pide_encargado'); vez++) {
    const p_pin = await revelarPin(pin)
    if (p_pin === null) return PIN_OLVIDADO
    const { data, error, status } = await rpc('check_void_pin', { p_pin, p_branch: branchId })
    if (data === false) {
      const motivo = enVivo ? 'PIN incorrecto' : 'PIN incorrecto: el descuento no quedó autorizado'
      return rechazar(motivo, 'pin_equivocado')
    }
    if (data !== true) {
      const message = error?.message || 'No se pudo validar el PIN del descuento'
      return { data: null, error: error && { ...error, message }, status }
    }
    respuesta = await llamar()
  }
  return respuesta
}
