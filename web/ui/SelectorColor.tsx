/*
 * Shows the browser's own colour input as a square swatch, with the value held by the parent.
 */
import { unirClases } from '@/ui/unirClases.ts'

interface SelectorColorProps {
  /** The colour as `#rrggbb`. */
  readonly valor: string
  /**
   * React calls this on every input event, so dragging through the palette can call it many times
   * before a colour is settled on.
   */
  readonly onCambio: (color: string) => void
  readonly etiqueta: string
  readonly className?: string
}

/** A colour that opens the device's own palette. */
export function SelectorColor({ valor, onCambio, etiqueta, className }: SelectorColorProps) {
  return (
    <input
      type="color"
      aria-label={etiqueta}
      title={etiqueta}
      value={valor}
      onChange={(evento) => onCambio(evento.target.value)}
      className={unirClases(
        `size-11 shrink-0 cursor-pointer appearance-none overflow-hidden rounded-lg border border-input bg-transparent
         [&::-moz-color-swatch]:border-0 [&::-webkit-color-swatch-wrapper]:p-0 [&::-webkit-color-swatch]:border-0`,
        className,
      )}
    />
  )
}
