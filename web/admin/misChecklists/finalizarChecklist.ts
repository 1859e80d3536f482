import { cambiarAsignacion } from '@/admin/checklists/cambiarAsignacion.ts'
import type { MiChecklist } from '@/admin/misChecklists/leerMisChecklists.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

type Final = 'completed' | 'pending_approval' | 'rejected'

/** Ends a checklist whose tasks are all done. Gives the state that it has now; null when it could not be ended. */
export async function finalizarChecklist({ id, template }: MiChecklist): Promise<Final | null> {
  const status = template?.requires_supervisor_approval ? 'pending_approval' : 'completed'
  const error = await cambiarAsignacion(
    { id, status: 'in_progress' },
    { status, completed_at: momentoServidor() },
  )
  if (!error) return status
  // Refused is also what ended already: by an earlier try, or by the administrator.
  const { data } = await clienteBackend
    .from('checklist_assignments')
    .select('status')
    .eq('id', id)
    .abortSignal(limiteDeEspera())
    .maybeSingle()
  const ahora = data?.status
  return ahora === 'completed' || ahora === 'pending_approval' || ahora === 'rejected' ? ahora : null
}
