import { Pipette } from 'lucide-react'
import { SelectorColor } from '@/ui/SelectorColor.tsx'

interface MuestrasColorProps {
  readonly colores: readonly string[]
  readonly valor: string | undefined
  /** What a colour is for: its swatch is called that and the colour. */
  readonly nombre: string
  /** The name of the palette. */
  readonly otro: string
  /** What the palette shows as long as there is no colour. */
  readonly porOmision: string
  readonly onElegir: (color: string) => void
  readonly onOtro?: (color: string) => void
}

/** A few colours that go well, and all others. */
export function MuestrasColor({
  colores,
  valor,
  nombre,
  otro,
  porOmision,
  onElegir,
  onOtro = onElegir,
}: MuestrasColorProps) {
  return (
    <div className="flex flex-wrap items-center gap-1">
      {colores.map((color) => (
        <button
          key={color}
          type="button"
          aria-label={`${nombre} ${color}`}
          aria-pressed={color === valor}
          onClick={() => onElegir(color)}
          className="group grid size-11 place-items-center rounded-full"
        >
          <span
            className="size-8 rounded-full border border-input group-aria-pressed:outline-2 group-aria-pressed:outline-offset-2 group-aria-pressed:outline-foreground"
            style={{ backgroundColor: color }}
          />
        </button>
      ))}
      <div className="relative ml-1 flex">
        <SelectorColor valor={valor ?? porOmision} onCambio={onOtro} etiqueta={otro} />
        <span className="pointer-events-none absolute -right-1.5 -bottom-1 grid size-5 place-items-center rounded-full border bg-card">
          <Pipette aria-hidden className="size-3" />
        </span>
      </div>
    </div>
  )
}
