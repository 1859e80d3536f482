/*
 * Offers the kinds of consumption as a group of buttons of which one is pressed. The parent holds
 * the choice.
 */
import { ORDEN_TIPOS, TIPOS_CONSUMO, type TipoConsumo } from '@/pos/consumo/consumos.ts'

interface ElegirTipoProps {
  readonly valor: TipoConsumo
  readonly onCambio: (tipo: TipoConsumo) => void
}

/** Why it leaves the kitchen without being charged. */
export function ElegirTipo({ valor, onCambio }: ElegirTipoProps) {
  // The buttons are of type "button" because the default inside a form would submit it.
  // aria-pressed both tells screen readers which kind is chosen and carries the styling of the
  // chosen one.
  return (
    <fieldset aria-label="Tipo de consumo" className="grid grid-cols-2 gap-2 xl:grid-cols-4">
      {ORDEN_TIPOS.map((tipo) => (
        <button
          key={tipo}
          type="button"
          aria-pressed={tipo === valor}
          onClick={() => onCambio(tipo)}
          className="grid content-start gap-1 rounded-xl border bg-card p-3 text-left hover:bg-accent aria-pressed:border-enfasis aria-pressed:bg-enfasis/6 aria-pressed:inset-ring aria-pressed:inset-ring-enfasis"
        >
          <span className="text-sm font-semibold text-balance">{TIPOS_CONSUMO[tipo].nombre}</span>
          <span className="text-xs text-pretty text-muted-foreground">{TIPOS_CONSUMO[tipo].ayuda}</span>
        </button>
      ))}
    </fieldset>
  )
}
