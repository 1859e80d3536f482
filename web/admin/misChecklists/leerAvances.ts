import type { Avance, Avances } from '@/admin/misChecklists/avance.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** How far a checklist is, task by task. */
export async function leerAvances(asignacion: string, sucursal: string): Promise<Avances> {
  const { data } = await clienteBackend
    .from('checklist_task_completions')
    .select('id, task_id, notes, is_compliant, fotos:checklist_evidence_photos(id)')
    .eq('assignment_id', asignacion)
    .eq('branch_id', sucursal)
    .order('completed_at')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return new Map(
    data.flatMap(({ id, task_id, notes, is_compliant, fotos }): [string, Avance][] =>
      task_id ? [[task_id, { id, notas: notes ?? '', problema: !is_compliant, fotos: fotos.length }]] : [],
    ),
  )
}
