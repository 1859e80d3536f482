/*
 * Draws one table as a button with its number and capacity, and reports a tap through `onSelect`.
 * It keeps no state: the caller decides whether the table is occupied or ready.
 */
import { Users } from 'lucide-react'
import type { CSSProperties } from 'react'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface MesaDelPlanoProps {
  readonly mesa: Mesa
  readonly ocupada: boolean
  /**
   * Adds the tick and goes before `ocupada` in the spoken text, but leaves the colour to
   * `ocupada`.
   */
  readonly lista: boolean
  readonly onSelect: () => void
  readonly className?: string
  readonly style?: CSSProperties
}

/** A table as a tile, to order from. */
export function MesaDelPlano({ mesa, ocupada, lista, onSelect, className, style }: MesaDelPlanoProps) {
  // The tick is hidden from screen readers because the hidden text already says the state.
  return (
    <button
      type="button"
      onClick={onSelect}
      className={unirClases(
        'grid size-14 content-center justify-items-center rounded-xl font-semibold tabular-nums shadow-sm select-none active:scale-95',
        ocupada ? 'bg-destructive text-destructive-foreground' : 'bg-success text-success-foreground',
        className,
      )}
      style={style}
    >
      <span>
        <span className="sr-only">Mesa </span>
        {lista && <span aria-hidden>✓ </span>}
        {mesa.table_number}
        <span className="sr-only">
          , {lista ? 'cocina lista' : ocupada ? 'ocupada' : 'libre'}, capacidad{' '}
        </span>
      </span>
      <span className="flex items-center gap-0.5 text-xs font-normal">
        <Users aria-hidden className="size-3" />
        {mesa.capacity}
      </span>
    </button>
  )
}
