/*
 * Lays out a few options as toggle buttons inside one fieldset. It keeps no state: a button counts
 * as pressed when its option equals `valor`, a press goes out through `onCambio`, and the
 * highlight moves only once the parent hands the new value back.
 */
import type { LucideIcon } from 'lucide-react'
import { unirClases } from '@/ui/unirClases.ts'

interface SegmentosProps<Valor extends string> {
  /**
   * `null` matches no option, so no button is pressed.
   */
  readonly valor: Valor | null
  /**
   * Also called when the option already chosen is pressed again.
   */
  readonly onCambio: (valor: Valor) => void
  readonly opciones: readonly {
    readonly valor: Valor
    readonly etiqueta: string
    /**
     * Seen only where the fieldset is wide enough; the label stays either way.
     */
    readonly icono?: LucideIcon
  }[]
  /** What is being chosen, for screen readers. */
  readonly 'aria-label': string
  readonly className?: string
}

/** A choice between a few ways, all in sight. */
export function Segmentos<Valor extends string>({
  valor,
  onCambio,
  opciones,
  className,
  ...resto
}: SegmentosProps<Valor>) {
  return (
    <fieldset
      className={unirClases(
        '@container flex min-w-0 gap-1 rounded-xl bg-muted p-1 max-[17rem]:flex-wrap',
        className,
      )}
      {...resto}
    >
      {opciones.map(({ valor: opcion, etiqueta, icono: Icono }) => (
        <button
          key={opcion}
          type="button"
          aria-pressed={opcion === valor}
          onClick={() => onCambio(opcion)}
          className="inline-flex min-h-11 min-w-0 flex-1 max-[17rem]:min-w-fit items-center justify-center gap-1.5 rounded-lg px-2 text-sm font-medium text-muted-foreground select-none hover:text-foreground aria-pressed:bg-card aria-pressed:text-foreground aria-pressed:shadow-sm dark:aria-pressed:bg-foreground/18"
        >
          {Icono && <Icono aria-hidden className="hidden size-4 shrink-0 @xs:block" />}
          <span className="truncate">{etiqueta}</span>
        </button>
      ))}
    </fieldset>
  )
}
