/*
 * Draws one table as a button whose colour, tick and spoken label all follow from a single
 * `estado`. The caller works out that state and, through `className` and `style`, where the button
 * stands.
 */
import { Users } from 'lucide-react'
import type { CSSProperties } from 'react'
import { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import { colorDeMesa } from '@/service/croquis/colorDeMesa.ts'
import type { EstadoMesa } from '@/service/mesas/estadoDeMesa.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface MesaEnPlanoProps {
  readonly mesa: Mesa
  readonly estado: EstadoMesa
  readonly onElegir: () => void
  readonly className?: string
  readonly style?: CSSProperties
}

/**
 * `estado` has to be a key of both `colorDeMesa` and `estadosDeMesa`. The tile is `size-14`, 56
 * pixels at a 16px root, which fits within the 60 that `limitesDeArea` reserves for a table; a
 * bigger tile needs more room there.
 */
export function MesaEnPlano({ mesa, estado, onElegir, className, style }: MesaEnPlanoProps) {
  return (
    <button
      type="button"
      onClick={onElegir}
      className={unirClases(
        'grid size-14 content-center justify-items-center rounded-xl font-semibold tabular-nums shadow-sm select-none active:scale-95',
        colorDeMesa[estado],
        className,
      )}
      style={style}
    >
      <span>
        <span className="sr-only">Mesa </span>
        {estado === 'lista' && <span aria-hidden>✓ </span>}
        {mesa.table_number}
        <span className="sr-only">, {estadosDeMesa[estado].etiqueta.toLowerCase()}, capacidad </span>
      </span>
      <span className="flex items-center gap-0.5 text-xs font-normal">
        <Users aria-hidden className="size-3" />
        {mesa.capacity}
      </span>
    </button>
  )
}
