/*
 * Maps each assignment status to the Spanish label and the tone of its chip; the keys are the
 * status values as stored.
 */
import type { EtiquetasDeEstado } from '@/ui/ChipEstado.tsx'

export const ESTADOS_DE_ASIGNACION: EtiquetasDeEstado = {
  pending: { etiqueta: 'Pendiente', tono: 'alerta' },
  in_progress: { etiqueta: 'En Progreso', tono: 'info' },
  completed: { etiqueta: 'Completado', tono: 'exito' },
  overdue: { etiqueta: 'Vencido', tono: 'peligro' },
  cancelled: { etiqueta: 'Cancelado', tono: 'neutro' },
  pending_approval: { etiqueta: 'Por aprobar', tono: 'espera' },
  rejected: { etiqueta: 'Rechazado', tono: 'peligro' },
}
