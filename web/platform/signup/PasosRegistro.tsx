/*
 * Draws the progress bar of the sign-up form as a row of buttons and reports which step is
 * pressed. It keeps no state: the current step comes in from outside, so a press changes nothing
 * here until a new `actual` arrives. Steps before the current one get a tick and a full bar, the
 * current one a full bar in another colour, and later ones an empty bar.
 */
import { clsx } from 'clsx'
import { Check } from 'lucide-react'

export type Paso = 1 | 2

const PASOS = [
  { paso: 1, titulo: 'Tu restaurante' },
  { paso: 2, titulo: 'Tu cuenta' },
] as const

interface PasosRegistroProps {
  readonly actual: Paso
  readonly disabled: boolean
  /**
   * Called with the pressed step even when that is the current one, so the receiver has to cope
   * with a press that changes nothing.
   */
  readonly onElegir: (paso: Paso) => void
}

export function PasosRegistro({ actual, disabled, onElegir }: PasosRegistroProps) {
  return (
    <nav aria-label="Progreso del registro" className="grid grid-cols-2 gap-3">
      {PASOS.map(({ paso, titulo }) => (
        <button
          key={paso}
          type="button"
          disabled={disabled}
          aria-current={paso === actual ? 'step' : undefined}
          onClick={() => onElegir(paso)}
          className={clsx(
            'grid min-h-11 content-center gap-2 rounded-md text-left text-sm font-medium',
            paso === actual ? 'text-foreground' : 'text-muted-foreground',
          )}
        >
          <span className="h-1 overflow-hidden rounded-full bg-border">
            <span
              className={clsx(
                'block h-full origin-left rounded-full transition-transform duration-300 motion-reduce:transition-none',
                paso === actual ? 'bg-brasa' : 'bg-marino',
                paso > actual && 'scale-x-0',
              )}
            />
          </span>
          <span className="flex items-center gap-1.5">
            {paso < actual ? <Check className="size-4" aria-hidden /> : `${paso}.`} {titulo}
          </span>
        </button>
      ))}
    </nav>
  )
}
