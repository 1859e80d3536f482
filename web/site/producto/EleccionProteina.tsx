/*
 * Draws a required choice of one protein as a group of radio buttons, each with its name and
 * price. The parent holds the choice: a click only reports the id through onElegir, and the mark
 * moves once elegida comes back changed.
 */
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { ProteinaPublica } from '@/site/menu/MenuPublico.ts'

interface EleccionProteinaProps {
  readonly proteinas: readonly ProteinaPublica[]
  /**
   * Undefined while nothing is chosen: it equals no id, so no radio is checked.
   */
  readonly elegida: string | undefined
  readonly onElegir: (id: string) => void
}

/**
 * The radios share the name "proteina", which makes them one group for the browser: the arrow keys
 * move between them and Tab stops at the group once. The border and the focus outline are drawn on
 * the label through has-* classes, since the input drops its own outline.
 */
export function EleccionProteina({ proteinas, elegida, onElegir }: EleccionProteinaProps) {
  return (
    <fieldset data-tour="proteina" className="min-w-0">
      <legend className="float-left mb-3 flex w-full items-center gap-2">
        <span className="sitio-h text-lg">Proteína</span>
        <span className="text-sm text-muted-foreground">Elige 1</span>
        <span className="ml-auto rounded-full bg-secondary px-2.5 py-1 text-xs font-semibold text-secondary-foreground">
          Requerido
        </span>
      </legend>
      <div className="clear-both grid gap-2">
        {proteinas.map(({ id, name, price }) => (
          <label
            key={id}
            className="flex min-h-13 cursor-pointer items-center gap-3 rounded-xl border bg-card px-4 py-2 has-checked:border-enfasis has-checked:inset-ring has-checked:inset-ring-enfasis has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-enfasis"
          >
            <input
              type="radio"
              name="proteina"
              value={id}
              checked={id === elegida}
              onChange={() => onElegir(id)}
              className="size-5 shrink-0 accent-(--enfasis) outline-none"
            />
            <span className="min-w-0 grow font-medium wrap-anywhere">{name}</span>
            <span className="tabular-nums">{formatearImporte(price)}</span>
          </label>
        ))}
      </div>
    </fieldset>
  )
}
