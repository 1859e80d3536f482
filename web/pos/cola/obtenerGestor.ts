import { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'

const gestores = new Map<string, GestorSincronizacion>()

/** The page's one manager for this person in this branch. */
export function obtenerGestor(userId: string, branchId: string): GestorSincronizacion {
  const clave = `${userId}:${branchId}`
  const gestor = gestores.get(clave) ?? new GestorSincronizacion(userId, branchId)
  gestores.set(clave, gestor)
  return gestor
}
