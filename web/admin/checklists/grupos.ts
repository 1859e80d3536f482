/*
 * Gathers the states of assignments and tickets into broader groups and filters lists by them. A
 * state that stands in no group is dropped by such a filter.
 */
import type { Asignacion, Ticket } from '@/admin/checklists/leerChecklists.ts'

/**
 * Rejected work counts as in progress again, and overdue work as still pending.
 */
export const GRUPOS_DE_ASIGNACIONES = {
  pending: ['pending', 'overdue'],
  in_progress: ['in_progress', 'rejected'],
  pending_approval: ['pending_approval'],
  completed: ['completed'],
} as const satisfies Record<string, readonly Asignacion['status'][]>

export const GRUPOS_DE_TICKETS = {
  open: ['open', 'assigned'],
  in_progress: ['in_progress'],
  resolved: ['resolved', 'closed'],
  escalated: ['escalated'],
} as const satisfies Record<string, readonly Ticket['status'][]>

/** Those of a list whose state is one of these, in the list's order. */
export function enEstado<Cosa extends { readonly status: string }>(
  lista: readonly Cosa[],
  estados: readonly Cosa['status'][],
): Cosa[] {
  return lista.filter(({ status }) => estados.includes(status))
}
