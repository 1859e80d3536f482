/*
 * Draws the wizard's steps as a numbered row of buttons, each marked by whether it is done and
 * whether it is the one on screen. It keeps no state: the current step and the record of done
 * steps come in as props, and a click hands the step's id back through onElegir.
 */
import { Check } from 'lucide-react'
import { type IdPaso, PASOS_ONBOARDING } from '@/platform/onboarding/pasosOnboarding.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface ListaDePasosProps {
  readonly paso: IdPaso
  readonly hechos: Partial<Readonly<Record<IdPaso, string>>>
  readonly onElegir: (paso: IdPaso) => void
}

/** All steps with what is done of them; any of them can be opened at any time. */
export function ListaDePasos({ paso, hechos, onElegir }: ListaDePasosProps) {
  return (
    <ol aria-label="Pasos" className="grid grid-cols-5 gap-1">
      {PASOS_ONBOARDING.map(({ id, titulo }, lugar) => {
        // An entry counts as done by being there; its time is not read. The label then adds
        // "(hecho)", since the check mark is hidden from screen readers.
        const hecho = hechos[id] !== undefined
        // A step can be current and done at once: it then shows the check mark in the current
        // colours. Undone, the first step (lugar 0) shows 1.
        const actual = id === paso
        return (
          <li key={id}>
            <button
              type="button"
              aria-label={hecho ? `${titulo} (hecho)` : titulo}
              aria-current={actual ? 'step' : undefined}
              onClick={() => onElegir(id)}
              className={unirClases(
                'grid w-full justify-items-center gap-1.5 rounded-lg px-0.5 py-2 text-xs font-medium hover:bg-accent sm:text-sm',
                !actual && 'text-muted-foreground',
              )}
            >
              <span
                className={unirClases(
                  'grid size-7 place-items-center rounded-full border text-sm tabular-nums',
                  actual &&
                    'border-transparent bg-primary text-primary-foreground inset-ring inset-ring-orilla',
                  hecho && !actual && 'border-transparent bg-success/15 text-success',
                )}
              >
                {hecho ? <Check className="size-4" strokeWidth={2.5} aria-hidden /> : lugar + 1}
              </span>
              {titulo}
            </button>
          </li>
        )
      })}
    </ol>
  )
}
