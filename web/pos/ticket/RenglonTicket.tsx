import { StickyNote, Trash2 } from 'lucide-react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { LineaTicket } from '@/pos/ticket/LineaTicket.ts'
import { esGratis } from '@/pos/ticket/lineasTicket.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { ControlCantidad } from '@/ui/ControlCantidad.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface RenglonTicketProps {
  readonly linea: LineaTicket
  /** The dish has run out since it was chosen. */
  readonly agotado: boolean
  readonly onCantidad: (cambio: 1 | -1) => void
  readonly onQuitar: () => void
  readonly onNota: () => void
}

/** One line of the ticket under the cashier's fingers. */
export function RenglonTicket({ linea, agotado, onCantidad, onQuitar, onNota }: RenglonTicketProps) {
  const gratis = esGratis(linea)
  // A promotion is sold as it was put together: one of each.
  const fija = Boolean(linea.promo_grupo)
  const detalle = linea.notes
    ? `+ ${linea.notes}`
    : linea.quantity > 1 && !gratis && `${formatearImporte(linea.unit_price)} c/u`
  return (
    <li className={unirClases('px-4 py-1', gratis && 'bg-success/8')}>
      <div className="flex items-start justify-between gap-3">
        <button
          type="button"
          title="Agregar nota"
          onClick={onNota}
          className="min-w-0 text-left text-sm font-medium"
        >
          {linea.name} {agotado && <Insignia tono="peligro">Agotado</Insignia>}
        </button>
        <span className={unirClases('shrink-0 text-sm font-semibold tabular-nums', gratis && 'text-success')}>
          {gratis ? 'GRATIS' : formatearImporte(linea.unit_price * linea.quantity)}
        </span>
      </div>
      {/* Five lines stand where three did, and a finger still has its 44 pixels: the buttons take presses around them. */}
      <div className="flex flex-wrap items-center justify-end gap-x-3 [&_button]:relative [&_button]:size-8 [&_button]:after:absolute [&_button]:after:-inset-1.5">
        {detalle && (
          <p
            // The price of one comes with the second: at a tablet's width it must fit beside the buttons, or these would move
            // down, and the next tap on "+" would open the note.
            className={unirClases(
              'flex-1 text-xs text-pretty text-muted-foreground tabular-nums',
              linea.notes ? 'min-w-28' : 'min-w-12',
            )}
          >
            {detalle}
          </p>
        )}
        <BotonIcono
          icono={Trash2}
          title="Quitar"
          etiqueta={`Quitar ${linea.name}`}
          className="text-muted-foreground"
          onClick={onQuitar}
        />
        <BotonIcono
          icono={StickyNote}
          title="Agregar nota"
          etiqueta={`Agregar nota a ${linea.name}`}
          className="text-muted-foreground"
          onClick={onNota}
        />
        <ControlCantidad de={linea.name} cantidad={linea.quantity} disabled={fija} onCambio={onCantidad} />
      </div>
    </li>
  )
}
