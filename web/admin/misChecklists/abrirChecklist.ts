import type { Avances, Tarea } from '@/admin/misChecklists/avance.ts'
import { leerAvances } from '@/admin/misChecklists/leerAvances.ts'
import type { MiChecklist } from '@/admin/misChecklists/leerMisChecklists.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { fijarEnFila } from '@/core/backend/filas.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

export interface ChecklistAbierto {
  readonly checklist: MiChecklist
  readonly tareas: readonly Tarea[]
  readonly avances: Avances
}

/** Begins a checklist, or a rejected one anew, and reads how far it is. A refusal is thrown. */
export async function abrirChecklist(checklist: MiChecklist): Promise<ChecklistAbierto> {
  const { id, status, template_id } = checklist
  if (status === 'rejected') {
    // Begun with the old tasks in place, it would count them as done again.
    await clienteBackend
      .from('checklist_task_completions')
      .delete()
      .eq('assignment_id', id)
      .abortSignal(limiteDeEspera())
      .throwOnError()
  }
  if (status !== 'in_progress') {
    const error = await fijarEnFila('checklist_assignments', id, {
      status: 'in_progress',
      started_at: momentoServidor(),
      ...(status === 'rejected' && { notes: null }),
    })
    if (error) throw error
  }
  const [tareas, avances] = await Promise.all([
    clienteBackend
      .from('checklist_tasks')
      .select()
      .eq('template_id', template_id)
      .order('order_index')
      .order('id')
      .abortSignal(limiteDeEspera())
      .throwOnError(),
    leerAvances(id, checklist.branch_id),
  ])
  return { checklist, tareas: tareas.data, avances }
}
