/*
 * Gives the statuses and priorities of tickets their Spanish labels and the tones of their chips.
 */
import type { Ticket } from '@/admin/checklists/leerChecklists.ts'
import type { EtiquetasDeEstado } from '@/ui/ChipEstado.tsx'

/**
 * `satisfies` stops the build if a status has no entry here, while `as const` keeps the exact
 * values.
 */
export const ESTADOS_DE_TICKET = {
  open: { etiqueta: 'Abierto', tono: 'info' },
  assigned: { etiqueta: 'Asignado', tono: 'info' },
  in_progress: { etiqueta: 'En Progreso', tono: 'alerta' },
  resolved: { etiqueta: 'Resuelto', tono: 'exito' },
  closed: { etiqueta: 'Cerrado', tono: 'neutro' },
  escalated: { etiqueta: 'Escalado', tono: 'peligro' },
} as const satisfies EtiquetasDeEstado & Record<Ticket['status'], unknown>

/**
 * The new ticket's form offers these in this order.
 */
export const PRIORIDADES = {
  low: { etiqueta: 'Baja', tono: 'neutro' },
  medium: { etiqueta: 'Media', tono: 'alerta' },
  high: { etiqueta: 'Alta', tono: 'alerta' },
  critical: { etiqueta: 'Crítica', tono: 'peligro' },
} as const satisfies EtiquetasDeEstado & Record<Ticket['priority'], unknown>
