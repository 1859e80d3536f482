/*
 * Sums up a branch's assignments and tickets: a strip of counts on top, and below it the first few
 * pending assignments and open tickets. Everything is derived from the loaded checklists on each
 * render, by sorting records into the groups of grupos.ts, and no state is kept here. A ticket row
 * asks the caller for its dialog through onAbrir, while a pending assignment carries its own
 * BotonIniciar.
 */
import type { ReactNode } from 'react'
import type { Abierto } from '@/admin/checklists/Abierto.ts'
import { BotonIniciar } from '@/admin/checklists/asignaciones/TarjetaAsignacion.tsx'
import { enEstado, GRUPOS_DE_ASIGNACIONES, GRUPOS_DE_TICKETS } from '@/admin/checklists/grupos.ts'
import type { Checklists } from '@/admin/checklists/leerChecklists.ts'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import { PRIORIDADES } from '@/admin/tickets/estadosDeTicket.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface PanelChecklistsProps {
  readonly checklists: Checklists
  readonly onAbrir: (dialogo: Abierto) => void
}

/**
 * Rows per summary, not a limit on the counts: with seven pending assignments the strip says 7 and
 * the list shows 3.
 */
const A_LA_VISTA = 3

/** How the branch's checklists and repairs stand. */
export function PanelChecklists({ checklists, onAbrir }: PanelChecklistsProps) {
  const { asignaciones, tickets, nombres } = checklists
  // These two groups are kept because each is used twice, for its count and for its rows. The
  // other groups are only counted, so they are worked out in place.
  const pendientes = enEstado(asignaciones, GRUPOS_DE_ASIGNACIONES.pending)
  const abiertos = enEstado(tickets, GRUPOS_DE_TICKETS.open)
  // The warning tone is spread in only when tickets are open; at zero the spread of false adds
  // nothing and the item has no tono at all. Each vacio works the other way round: at length 0 it
  // is the text, otherwise false.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
      <StatStrip
        items={[
          { etiqueta: 'Pendientes hoy', valor: pendientes.length },
          {
            etiqueta: 'En progreso',
            valor: enEstado(asignaciones, GRUPOS_DE_ASIGNACIONES.in_progress).length,
          },
          {
            etiqueta: 'Tickets abiertos',
            valor: abiertos.length,
            ...(abiertos.length > 0 && { tono: 'warning' as const }),
          },
          {
            etiqueta: 'Completados',
            valor: enEstado(asignaciones, GRUPOS_DE_ASIGNACIONES.completed).length,
            tono: 'success',
            detalle: 'Este periodo',
          },
        ]}
      />
      <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-4 lg:grid-cols-2">
        <Resumen titulo="Asignaciones Pendientes" vacio={!pendientes.length && 'Sin asignaciones pendientes'}>
          {pendientes.slice(0, A_LA_VISTA).map((asignacion) => (
            <li key={asignacion.id} className="flex items-center gap-3 py-2.5">
              <PuntoDeArea color={asignacion.template.area?.color} />
              <div className="min-w-0 flex-1">
                <p className="font-medium wrap-break-word">{asignacion.template.name}</p>
                <p className="text-sm text-muted-foreground">{nombres.get(asignacion.assigned_to)}</p>
              </div>
              <BotonIniciar asignacion={asignacion} />
            </li>
          ))}
        </Resumen>
        <Resumen titulo="Tickets Abiertos" vacio={!abiertos.length && 'Sin tickets abiertos'}>
          {abiertos.slice(0, A_LA_VISTA).map((ticket) => (
            <li key={ticket.id}>
              <button
                type="button"
                onClick={() => onAbrir({ tipo: 'ticket', ticket })}
                className="-mx-2 flex min-h-12 w-[calc(100%+1rem)] items-center gap-3 rounded-lg px-2 py-2 text-left hover:bg-accent"
              >
                <span className="min-w-0 flex-1 font-medium wrap-break-word">
                  #{ticket.ticket_number} {ticket.title}
                </span>
                <ChipEstadoMapeado estado={ticket.priority} etiquetas={PRIORIDADES} />
              </button>
            </li>
          ))}
        </Resumen>
      </div>
    </div>
  )
}

interface ResumenProps {
  readonly titulo: string
  /**
   * False says that there are rows to show; a text says that there are none and takes their place.
   */
  readonly vacio: string | false
  readonly children: ReactNode
}

/**
 * A text in vacio wins over children, so the caller may pass an empty array of rows without an
 * empty list being drawn.
 */
function Resumen({ titulo, vacio, children }: ResumenProps) {
  return (
    <Tarjeta>
      <h2 className="font-semibold">{titulo}</h2>
      {vacio ? (
        <p className="py-6 text-center text-sm text-muted-foreground">{vacio}</p>
      ) : (
        <ul className="mt-2 divide-y">{children}</ul>
      )}
    </Tarjeta>
  )
}
