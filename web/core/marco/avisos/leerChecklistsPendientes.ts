import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'

const COLOR_SIN_AREA = '#3B82F6'

export interface ChecklistPendiente {
  readonly id: string
  readonly sucursal: string
  readonly nombre: string
  readonly color: string
  readonly fecha: string
  readonly hora: string | null
  readonly enProgreso: boolean
}

/** What a person still has to do up to today, in whichever branch, the oldest first. */
export async function leerChecklistsPendientes(usuario: string): Promise<ChecklistPendiente[]> {
  const { data } = await clienteBackend
    .from('checklist_assignments')
    .select(
      'id, branch_id, due_date, due_time, status, template:checklist_templates(name, area:checklist_areas(color))',
    )
    .eq('assigned_to', usuario)
    .in('status', ['pending', 'in_progress', 'overdue', 'rejected'])
    // The pattern of a repeating checklist stays pending for ever; its daily rows are what is to be done.
    .is('recurring_days', null)
    .lte('due_date', jornadaActual())
    .order('due_date')
    .throwOnError()
  return data.map(({ id, branch_id, due_date, due_time, status, template }) => ({
    id,
    sucursal: branch_id,
    nombre: template?.name || 'Sin nombre',
    color: template?.area?.color || COLOR_SIN_AREA,
    fecha: due_date,
    hora: due_time,
    enProgreso: status === 'in_progress',
  }))
}
