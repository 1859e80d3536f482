import { type ErrorDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { marcarSinConexion } from '@/core/conexion/conexion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'

/** Who decides alone; anybody else needs the branch's PIN, which one of them types. */
export function decideSolo(rol: string | null): boolean {
  return rol === 'admin' || rol === 'co_admin' || rol === 'encargado'
}

/** Null when the PIN is the branch's; else what the cashier reads. */
export async function revisarPin(
  pin: string,
  branchId: string | null,
  respaldo = 'No se pudo validar el PIN',
): Promise<{ readonly mensaje: string; readonly equivocado: boolean } | null> {
  const { data, error } = await rpcSeguro('check_void_pin', { p_pin: pin, p_branch: branchId })
  if (!error) return data === true ? null : { mensaje: 'PIN incorrecto', equivocado: true }
  // The next press then goes on without the backend, which looks at the PIN when the queue is sent.
  if (esErrorTransitorio(error)) marcarSinConexion()
  return { mensaje: mensajeDePin(error, respaldo), equivocado: false }
}

export function mensajeDePin(rechazo: ErrorDeLlamada, respaldo: string): string {
  if (traePista(rechazo, 'sin_pin')) return 'Configura el PIN en Configuración → Caja'
  if (traePista(rechazo, 'muchos_intentos')) return 'Demasiados intentos con el PIN. Espera 10 minutos.'
  return respaldo
}
