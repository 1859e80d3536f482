import type { PostgrestError } from '@supabase/supabase-js'
import type { Asignacion } from '@/admin/checklists/leerChecklists.ts'
import { SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { fijarEnFila, yaQuedo } from '@/core/backend/filas.ts'

/**
 * Moves a checklist on from the state in which somebody saw it. Its person and the administrators work on it at the same
 * time: whoever has not heard yet that it was finished or rejected would undo that. `SIN_FILA` when it has moved on.
 */
export async function cambiarAsignacion(
  { id, status }: Pick<Asignacion, 'id' | 'status'>,
  cambios: Database['public']['Tables']['checklist_assignments']['Update'],
): Promise<PostgrestError | null> {
  const error = await fijarEnFila('checklist_assignments', id, cambios, { status })
  const hecho =
    error?.code === SIN_FILA && (await yaQuedo('checklist_assignments', id, { status: cambios.status }))
  return hecho ? null : error
}
