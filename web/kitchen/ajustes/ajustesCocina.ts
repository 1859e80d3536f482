/*
 * Reads the row of kitchen settings that belongs to a branch, and gives the query key to cache it
 * under.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

export interface AjustesCocina {
  readonly id: string
  readonly branch_id: string
  readonly minutos_amarillo: number | null
  readonly minutos_rojo: number | null
}

export const claveDeAjustes = (branchId: string | null) => ['cocina-ajustes', branchId]

/** Null for a branch without settings. */
export async function leerAjustes(branchId: string): Promise<AjustesCocina | null> {
  // Sorted by created_at and cut to one row, so the oldest wins; maybeSingle would fail on
  // several.
  const { data } = await clienteBackend
    .from('kitchen_settings')
    .select('id, branch_id, minutos_amarillo, minutos_rojo')
    .eq('branch_id', branchId)
    .order('created_at')
    .limit(1)
    .abortSignal(limiteDeEspera())
    .maybeSingle()
    .throwOnError()
  return data
}
