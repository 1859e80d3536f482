import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'

/** The PIN that opens every round of a branch, and the one that may cross dishes off. */
export type CampoDePin = 'pin_code' | 'pin_expedidor'

/** Whether the PIN was changed. If not, the person has been told why. */
export async function cambiarPinCocina(
  branchId: string,
  campo: CampoDePin,
  escrito: string,
): Promise<boolean> {
  const pin = escrito.trim()
  if (!/^\d{4,6}$/.test(pin)) {
    avisar.error('El PIN debe tener de 4 a 6 números')
    return false
  }
  const { error } = await rpcSeguro('kds_guardar_pin', { p_branch: branchId, p_campo: campo, p_pin: pin })
  if (error) avisar.error(error.message ? mensajeDeError(error) : 'No se pudo guardar el PIN')
  else avisar.exito('PIN actualizado. Las pantallas lo piden al volver a entrar.')
  return !error
}
