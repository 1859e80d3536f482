import type { Asignacion } from '@/admin/checklists/leerChecklists.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

type Cambios = Database['public']['Tables']['checklist_assignments']['Update']

async function cambiar(id: string, cambios: Cambios, fallo: string, exito: string): Promise<boolean> {
  const error = await cambiarFila('checklist_assignments', id, cambios)
  if (error) avisar.error(fallo, { descripcion: mensajeDeError(error) })
  else avisar.exito(exito)
  return !error
}

export async function iniciarAsignacion({ id }: Asignacion): Promise<void> {
  const cambios = { status: 'in_progress', started_at: momentoServidor() } as const
  await cambiar(id, cambios, 'Error al actualizar', 'Estado actualizado')
}

export async function completarAsignacion({ id, recurring_days }: Asignacion): Promise<void> {
  const sigue = await (recurring_days === null ||
    confirmar({
      titulo: '¿Dejar de repetir este checklist?',
      texto: 'Es el que se asigna solo cada semana: completado, no se asignará más.',
      accion: 'Dejar de repetir',
      destructiva: true,
    }))
  if (!sigue) return
  const cambios = { status: 'completed', completed_at: momentoServidor() } as const
  await cambiar(id, cambios, 'Error al actualizar', 'Estado actualizado')
}

export function aprobarAsignacion({ id }: Asignacion, usuario: string): Promise<boolean> {
  const cambios = {
    status: 'completed',
    supervisor_approved_at: momentoServidor(),
    supervisor_approved_by: usuario,
  } as const
  return cambiar(id, cambios, 'Error al aprobar', 'Checklist aprobado')
}

export function rechazarAsignacion({ id }: Asignacion, motivo: string): Promise<boolean> {
  return cambiar(
    id,
    { status: 'rejected', notes: motivo },
    'Error al rechazar',
    'Checklist rechazado; volverá al empleado para corregir',
  )
}
