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
  /** It has run out since it was chosen. */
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
  return (
    <li className={unirClases('grid gap-0.5 px-4 py-2', gratis && 'bg-success/8')}>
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
      {linea.notes ? (
        <p className="text-xs text-pretty text-muted-foreground">+ {linea.notes}</p>
      ) : (
        linea.quantity > 1 &&
        !gratis && (
          <p className="text-xs text-muted-foreground tabular-nums">
            {formatearImporte(linea.unit_price)} c/u
          </p>
        )
      )}
      <div className="flex items-center gap-1">
        <ControlCantidad de={linea.name} cantidad={linea.quantity} disabled={fija} onCambio={onCantidad} />
        <BotonIcono
          icono={StickyNote}
          title="Agregar nota"
          etiqueta={`Agregar nota a ${linea.name}`}
          className="ml-auto text-muted-foreground"
          onClick={onNota}
        />
        <BotonIcono
          icono={Trash2}
          title="Quitar"
          etiqueta={`Quitar ${linea.name}`}
          className="text-muted-foreground"
          onClick={onQuitar}
        />
      </div>
    </li>
  )
}
