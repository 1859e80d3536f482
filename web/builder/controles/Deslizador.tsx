/*
 * Draws a labelled range input from 0 to a given maximum; the caller holds the value, so the thumb
 * stays where it was unless onCambio leads to a new one.
 */
import { useId } from 'react'

interface DeslizadorProps {
  readonly etiqueta: string
  readonly valor: number
  readonly maximo: number
  readonly onCambio: (valor: number) => void
}

/** A share in whole per cent. */
export function Deslizador({ etiqueta, valor, maximo, onCambio }: DeslizadorProps) {
  // Ties the label to its input, and differs between sliders on the same page.
  const id = useId()
  return (
    <div>
      <label htmlFor={id} className="flex justify-between text-sm">
        {etiqueta} <span className="text-muted-foreground tabular-nums">{valor}%</span>
      </label>
      <input
        id={id}
        type="range"
        min={0}
        max={maximo}
        step={1}
        value={valor}
        onChange={({ target }) => onCambio(target.valueAsNumber)}
        className="h-11 w-full cursor-pointer accent-primary"
      />
    </div>
  )
}
