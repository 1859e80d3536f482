import type { Fila } from '@/core/backend/Fila.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'

type SesionCaja = Fila<'cash_register_sessions'>

/** Keeps the cashier's open session in the branch; null when there is none. */
export function guardarSesionCaja(
  userId: string,
  branchId: string,
  sesion: SesionCaja | null,
): Promise<void> {
  return guardarCopia(`sesion:${userId}:${branchId}`, sesion)
}

export function leerSesionCaja(userId: string, branchId: string): Promise<SesionCaja | null | undefined> {
  return leerCopia<SesionCaja | null>(`sesion:${userId}:${branchId}`)
}
