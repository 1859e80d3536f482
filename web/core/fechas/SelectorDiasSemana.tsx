import { SEMANA } from '@/core/fechas/semana.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface Claves {
  readonly clave: string
  readonly iso: number
  readonly ingles: string
}

type Dia = Claves & Pick<(typeof SEMANA)[number], 'nombre' | 'corto' | 'letra'>

interface SelectorDiasSemanaProps<Por extends keyof Claves> {
  /** What the record keeps of a weekday. */
  readonly por: Por
  readonly valor: readonly Claves[Por][]
  /** A day that was added comes last. */
  readonly onCambio: (valor: Claves[Por][]) => void
  readonly disabled?: boolean
  /** One letter for each day, where the week is narrow. */
  readonly letras?: boolean
  readonly 'aria-label': string
}

/** Some days of the week, each of which is pressed or not. */
export function SelectorDiasSemana<Por extends keyof Claves>({
  por,
  valor,
  onCambio,
  disabled,
  letras,
  ...resto
}: SelectorDiasSemanaProps<Por>) {
  return (
    <fieldset disabled={disabled} className="grid max-w-md min-w-0 grid-cols-7 gap-1 sm:gap-1.5" {...resto}>
      {SEMANA.map((dia: Dia) => {
        const suyo = dia[por]
        const elegido = valor.includes(suyo)
        return (
          <button
            key={dia.iso}
            type="button"
            title={dia.nombre}
            {...(letras && { 'aria-label': dia.nombre })}
            aria-pressed={elegido}
            onClick={() => onCambio(elegido ? valor.filter((otro) => otro !== suyo) : [...valor, suyo])}
            className={unirClases(
              'h-11 rounded-lg border text-sm font-medium select-none disabled:opacity-50',
              elegido
                ? 'border-transparent bg-primary text-primary-foreground inset-ring inset-ring-orilla hover:bg-primary/90'
                : 'bg-card text-muted-foreground hover:bg-accent hover:text-foreground',
            )}
          >
            {letras ? dia.letra : dia.corto}
          </button>
        )
      })}
    </fieldset>
  )
}
