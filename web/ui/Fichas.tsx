/*
 * Draws one button per option and marks as pressed the one whose value equals `valor`. The choice
 * belongs to the caller: a press only reports the option's value through `onCambio`, and the mark
 * moves once the new `valor` comes back. Pressing the chosen one reports it again and does not
 * clear it.
 */
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface FichasProps<Valor extends string> {
  readonly etiqueta: string
  readonly valor: Valor
  readonly onCambio: (valor: Valor) => void
  /**
   * Each `valor` must occur once: it is the React key, and two alike would both look pressed.
   */
  readonly opciones: readonly {
    readonly valor: Valor
    readonly etiqueta: string
    /**
     * Only undefined leaves the number out; a count of 0 is still written.
     */
    readonly cuantos?: number
  }[]
  /** Drawn fainter, beside a row of filters that matters more. */
  readonly discretas?: boolean
}

/** Filters of which one holds, each with how many it lets through. The row scrolls sideways where it does not fit. */
export function Fichas<Valor extends string>({
  etiqueta,
  valor,
  onCambio,
  opciones,
  discretas,
}: FichasProps<Valor>) {
  return (
    <fieldset
      ref={mostrarQueSigue}
      aria-label={etiqueta}
      className="flex min-w-0 gap-2 overflow-x-auto -mx-1 -my-0.5 p-1 [scrollbar-width:none] [&::-webkit-scrollbar]:hidden"
    >
      {opciones.map((opcion) => (
        <button
          key={opcion.valor}
          type="button"
          aria-pressed={opcion.valor === valor}
          onClick={() => onCambio(opcion.valor)}
          className={unirClases(
            `inline-flex h-9 shrink-0 items-center gap-1.5 rounded-full border bg-card px-3.5 text-sm font-medium
             whitespace-nowrap select-none hover:bg-accent pointer-coarse:h-11`,
            discretas
              ? 'aria-pressed:border-foreground aria-pressed:inset-ring aria-pressed:inset-ring-foreground'
              : `aria-pressed:border-primary aria-pressed:bg-primary aria-pressed:text-primary-foreground
                 aria-pressed:inset-ring aria-pressed:inset-ring-orilla`,
          )}
        >
          {opcion.etiqueta}
          {opcion.cuantos !== undefined && (
            <span className="text-xs tabular-nums opacity-70 in-aria-pressed:opacity-100">
              {opcion.cuantos}
            </span>
          )}
        </button>
      ))}
    </fieldset>
  )
}
