/*
 * Turns each act on an assignment into the columns it writes and the messages it shows. All four
 * go through one helper, which writes by way of cambiarAsignacion and announces the outcome.
 * Approving and rejecting pass its answer on to the caller; starting and completing drop it.
 */
import { cambiarAsignacion } from '@/admin/checklists/cambiarAsignacion.ts'
import type { Asignacion } from '@/admin/checklists/leerChecklists.ts'
import { SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

/**
 * Taken from the function that writes, so the allowed columns follow the table's schema.
 */
type Cambios = Parameters<typeof cambiarAsignacion>[1]

/** Gives back whether the checklist is no longer as it was shown. */
async function cambiar(
  asignacion: Asignacion,
  cambios: Cambios,
  fallo: string,
  exito: string,
): Promise<boolean> {
  const error = await cambiarAsignacion(asignacion, cambios)
  // SIN_FILA means that the row no longer had the status shown, which calls for a fresh view and
  // not for another try.
  const yaCambio = error?.code === SIN_FILA
  if (!error) avisar.exito(exito)
  else avisar.error(fallo, { descripcion: yaCambio ? 'Ya cambió de estado.' : mensajeDeError(error) })
  // True after success and after SIN_FILA, though the latter shows an error; any other error gives
  // false.
  return !error || yaCambio
}

export async function iniciarAsignacion(asignacion: Asignacion): Promise<void> {
  const cambios = { status: 'in_progress', started_at: momentoServidor() } as const
  await cambiar(asignacion, cambios, 'Error al actualizar', 'Estado actualizado')
}

export async function completarAsignacion(asignacion: Asignacion): Promise<void> {
  // A null recurring_days skips the question. Completing a repeating one ends the repetition, so
  // it is asked first.
  const sigue = await (asignacion.recurring_days === null ||
    confirmar({
      titulo: '¿Dejar de repetir este checklist?',
      texto: 'Es el que se asigna solo cada semana: completado, no se asignará más.',
      accion: 'Dejar de repetir',
      destructiva: true,
    }))
  if (!sigue) return
  const cambios = { status: 'completed', completed_at: momentoServidor() } as const
  await cambiar(asignacion, cambios, 'Error al actualizar', 'Estado actualizado')
}

export function aprobarAsignacion(asignacion: Asignacion, usuario: string): Promise<boolean> {
  const cambios = {
    status: 'completed',
    supervisor_approved_at: momentoServidor(),
    supervisor_approved_by: usuario,
  } as const
  return cambiar(asignacion, cambios, 'Error al aprobar', 'Checklist aprobado')
}

export function rechazarAsignacion(asignacion: Asignacion, motivo: string): Promise<boolean> {
  return cambiar(
    asignacion,
    { status: 'rejected', notes: motivo },
    'Error al rechazar',
    'Checklist rechazado; volverá al empleado para corregir',
  )
}
