import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'

const gestores = new Map<string, GestorSincronizacion>()

/** The page's one manager for this person in this branch. */
export function obtenerGestor(userId: string, branchId: string): GestorSincronizacion {
  const clave = `${userId}:${branchId}`
  const gestor = gestores.get(clave) ?? new GestorSincronizacion(userId, branchId)
  gestores.set(clave, gestor)
  return gestor
}

/** Sends also what the person did in other branches before the page was loaded; they may not go back there for weeks. */
export async function despertarGestores(userId: string): Promise<readonly GestorSincronizacion[]> {
  const prefijo = `cola:${userId}:`
  const claves = await almacenLocal().llaves(prefijo)
  return claves.map((clave) => obtenerGestor(userId, clave.slice(prefijo.length)))
}
