/*
 * Shows a count between two buttons and keeps no number itself: each press reports a step, and the
 * owner works out the new count and passes it back as `cantidad`.
 */
import { Minus, Plus } from 'lucide-react'
import { BotonIcono } from '@/ui/BotonIcono.tsx'

interface ControlCantidadProps {
  readonly cantidad: number
  /**
   * Gets the step, not the new total.
   */
  readonly onCambio: (cambio: 1 | -1) => void
  /** What is counted, for whoever does not see the line. */
  readonly de?: string
  /**
   * Reaching a limit disables the button on its side: with `cantidad` 1 and `minimo` 1 nothing
   * more can be taken away. Without a `minimo` the count may go below zero.
   */
  readonly minimo?: number
  readonly maximo?: number
  readonly disabled?: boolean
}

/** How many of something, with one less and one more under the finger. */
export function ControlCantidad({
  cantidad,
  onCambio,
  de,
  minimo = Number.NEGATIVE_INFINITY,
  maximo = Number.POSITIVE_INFINITY,
  disabled,
}: ControlCantidadProps) {
  return (
    <span className="flex items-center gap-1">
      <BotonIcono
        icono={Minus}
        etiqueta={de ? `Quitar uno de ${de}` : 'Uno menos'}
        variant="outline"
        disabled={disabled || cantidad <= minimo}
        onClick={() => onCambio(-1)}
      />
      <output
        aria-label={de ? undefined : 'Cantidad'}
        className="min-w-9 text-center font-semibold tabular-nums"
      >
        {cantidad}
      </output>
      <BotonIcono
        icono={Plus}
        etiqueta={de ? `Agregar uno de ${de}` : 'Uno más'}
        variant="outline"
        disabled={disabled || cantidad >= maximo}
        onClick={() => onCambio(1)}
      />
    </span>
  )
}
