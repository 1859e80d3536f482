/*
 * Draws one repair ticket as a single wide button: number, title, priority and status above, then
 * the description cut to one line, then who has it, its area, its age and whether evidence is
 * needed. It keeps no state and reads nothing; a press only calls `onAbrir`, and the caller
 * decides what opens.
 */
import { Camera, Clock, UserRound } from 'lucide-react'
import type { Ticket } from '@/admin/checklists/leerChecklists.ts'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import { ESTADOS_DE_TICKET, PRIORIDADES } from '@/admin/tickets/estadosDeTicket.ts'
import { haceCuanto } from '@/core/fechas/haceCuanto.ts'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'

interface TarjetaTicketReparacionProps {
  readonly ticket: Ticket
  /**
   * The name, found by the caller, since the ticket itself carries only an id. Undefined or empty
   * shows as 'Sin asignar', also when somebody is assigned whose name is not known.
   */
  readonly responsable: string | undefined
  readonly onAbrir: () => void
}

/** Something that has to be repaired; the whole card opens it. */
export function TarjetaTicketReparacion({ ticket, responsable, onAbrir }: TarjetaTicketReparacionProps) {
  const { ticket_number, title, description, priority, status, area, created_at, requires_evidence } = ticket
  // HTML allows no blocks and no other controls inside a button, so the layout is built of spans;
  // a link or second button cannot be put in here.
  return (
    <button
      type="button"
      onClick={onAbrir}
      className="grid w-full grid-cols-[minmax(0,1fr)] gap-1.5 px-4 py-3 text-left hover:bg-accent"
    >
      <span className="flex flex-wrap items-center gap-x-2 gap-y-1.5">
        <span className="text-muted-foreground tabular-nums">#{ticket_number}</span>
        <span className="mr-auto font-medium wrap-break-word">{title}</span>
        <ChipEstadoMapeado estado={priority} etiquetas={PRIORIDADES} />
        <ChipEstadoMapeado estado={status} etiquetas={ESTADOS_DE_TICKET} />
      </span>
      <span className="truncate text-sm text-muted-foreground">{description}</span>
      <span className="flex flex-wrap gap-x-4 gap-y-1 text-sm text-muted-foreground [&_svg]:size-4">
        <span className="flex items-center gap-1.5">
          <UserRound aria-hidden />
          {responsable || 'Sin asignar'}
        </span>
        {area && (
          <span className="flex items-center gap-1.5">
            <PuntoDeArea color={area.color} />
            {area.name}
          </span>
        )}
        <span className="flex items-center gap-1.5">
          <Clock aria-hidden />
          {haceCuanto(created_at)}
        </span>
        {requires_evidence && (
          <span className="flex items-center gap-1.5">
            <Camera aria-hidden />
            Requiere evidencia
          </span>
        )}
      </span>
    </button>
  )
}
