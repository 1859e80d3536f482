/*
 * Holds the table of moves between ticket statuses and picks those open to a person. From
 * 'resolved', an admin gets 'Cerrar ticket' and 'Escalar', and others get nothing.
 */
import type { Ticket } from '@/admin/checklists/leerChecklists.ts'

interface Cambio {
  readonly a: Ticket['status']
  readonly accion: string
  readonly desde: readonly Ticket['status'][]
  readonly soloAdmin: boolean
}

/**
 * 'closed' and 'escalated' are in no `desde`, so no move leads out of them.
 */
const cambios: readonly Cambio[] = [
  { a: 'in_progress', accion: 'Iniciar trabajo', desde: ['open', 'assigned'], soloAdmin: false },
  { a: 'resolved', accion: 'Marcar resuelto', desde: ['in_progress'], soloAdmin: false },
  { a: 'closed', accion: 'Cerrar ticket', desde: ['resolved'], soloAdmin: true },
  {
    a: 'escalated',
    accion: 'Escalar',
    desde: ['open', 'assigned', 'in_progress', 'resolved'],
    soloAdmin: true,
  },
]

/** What can be done with a ticket now, in the order in which it is offered. */
export function cambiosDeTicket(estado: Ticket['status'], esAdmin: boolean): readonly Cambio[] {
  return cambios.filter(({ desde, soloAdmin }) => desde.includes(estado) && (esAdmin || !soloAdmin))
}
