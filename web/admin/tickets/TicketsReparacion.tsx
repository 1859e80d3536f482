/*
 * Hands the branch's repair tickets to the tabs and draws a card for each one that they give back.
 * It opens no dialog itself: the button for a new ticket and a press on a card both go out through
 * `onAbrir`, told apart by `tipo`.
 */
import { Plus } from 'lucide-react'
import type { Abierto } from '@/admin/checklists/Abierto.ts'
import { GRUPOS_DE_TICKETS } from '@/admin/checklists/grupos.ts'
import type { Checklists } from '@/admin/checklists/leerChecklists.ts'
import { PestanasPorEstado } from '@/admin/checklists/PestanasPorEstado.tsx'
import { TarjetaTicketReparacion } from '@/admin/tickets/TarjetaTicketReparacion.tsx'
import { Button } from '@/ui/Button.tsx'

interface TicketsReparacionProps {
  readonly checklists: Checklists
  readonly onAbrir: (dialogo: Abierto) => void
}

/**
 * Four tabs for six statuses: 'assigned' and 'closed' have none of their own, so where such
 * tickets appear depends on GRUPOS_DE_TICKETS. `as const` keeps each `valor` a literal type
 * instead of any string.
 */
const pestanas = [
  { valor: 'open', etiqueta: 'Abiertos', vacio: 'No hay tickets abiertos' },
  { valor: 'in_progress', etiqueta: 'En Progreso', vacio: 'No hay tickets en progreso' },
  { valor: 'resolved', etiqueta: 'Resueltos', vacio: 'No hay tickets resueltos' },
  { valor: 'escalated', etiqueta: 'Escalados', vacio: 'No hay tickets escalados' },
] as const

/** What is broken at the branch, by how far its repair is. */
export function TicketsReparacion({ checklists: { tickets, nombres }, onAbrir }: TicketsReparacionProps) {
  return (
    <>
      <h2 className="mb-3 font-semibold">Tickets de Reparación</h2>
      <PestanasPorEstado
        lista={tickets}
        grupos={GRUPOS_DE_TICKETS}
        pestanas={pestanas}
        boton={
          <Button onClick={() => onAbrir({ tipo: 'reportar' })}>
            <Plus aria-hidden />
            Nuevo Ticket
          </Button>
        }
      >
        {(ticket) => (
          <TarjetaTicketReparacion
            ticket={ticket}
            responsable={nombres.get(ticket.assigned_to ?? '')}
            onAbrir={() => onAbrir({ tipo: 'ticket', ticket })}
          />
        )}
      </PestanasPorEstado>
    </>
  )
}
