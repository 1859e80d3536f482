import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'

export type MiChecklist = Awaited<ReturnType<typeof leerMisChecklists>>[number]

/** What somebody has to do up to today, in whichever branch, the oldest first. */
export function leerMisChecklists(usuario: string) {
  const hoy = jornadaActual()
  return traerTodo(() =>
    clienteBackend
      .from('checklist_assignments')
      .select(
        `id, branch_id, template_id, status, due_date, due_time, notes,
         template:checklist_templates(name, requires_supervisor_approval, area:checklist_areas(color))`,
      )
      .eq('assigned_to', usuario)
      // The pattern of a repeating checklist is nobody's task: what it gives each day is.
      .is('recurring_days', null)
      .in('status', ['pending', 'in_progress', 'rejected', 'overdue'])
      .lte('due_date', hoy)
      .order('due_date')
      .order('due_time')
      .order('id'),
  )
}
