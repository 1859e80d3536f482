import type { MiChecklist } from '@/admin/misChecklists/leerMisChecklists.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

export type Final = 'completed' | 'pending_approval'

/** Ends a checklist whose tasks are all done. Gives the state that it has now; null when it could not be ended. */
export async function finalizarChecklist({ id, template }: MiChecklist): Promise<Final | null> {
  const status: Final = template?.requires_supervisor_approval ? 'pending_approval' : 'completed'
  const error = await cambiarFila('checklist_assignments', id, { status, completed_at: momentoServidor() })
  if (!error) return status
  // Refused is also what ended already: by an earlier try whose answer got lost, or by the administrator.
  const { data } = await clienteBackend
    .from('checklist_assignments')
    .select('status')
    .eq('id', id)
    .abortSignal(limiteDeEspera(true))
    .maybeSingle()
  return data?.status === 'completed' || data?.status === 'pending_approval' ? data.status : null
}
