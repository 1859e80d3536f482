/*
 * Draws the steps of a call as an ordered list joined by bars, and marks each one as done, current
 * or still to come by comparing its place with that of `paso`. It holds no state, so the marks
 * follow the step that is passed in.
 */
import { Check } from 'lucide-react'
import { PASOS_LLAMADA, type PasoLlamada } from '@/service/callcenter/Llamada.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** How far the call has come. */
export function IndicadorPasos({ paso }: { readonly paso: PasoLlamada }) {
  // For 'Pedido' this is 2: places 0 and 1 get a tick, place 2 shows a bold 3 and place 3 a muted
  // 4. A bar belongs to the step on its right, so it is coloured once that step is reached.
  const actual = PASOS_LLAMADA.indexOf(paso)
  return (
    <ol aria-label="Pasos del pedido" className="flex w-[calc(100vw-2rem)] items-center sm:w-132">
      {PASOS_LLAMADA.map((nombre, lugar) => (
        <li
          key={nombre}
          aria-current={lugar === actual ? 'step' : undefined}
          className={unirClases(
            'flex items-center gap-2 text-sm text-muted-foreground',
            lugar > 0 && 'flex-auto',
            lugar <= actual && 'text-foreground',
            lugar === actual && 'font-semibold',
          )}
        >
          {lugar > 0 && (
            <span
              aria-hidden
              className={unirClases(
                'mx-1 h-0.5 flex-1 rounded-full sm:mx-3',
                lugar <= actual ? 'bg-primary' : 'bg-border',
              )}
            />
          )}
          <span
            className={unirClases(
              'grid size-7 shrink-0 place-items-center rounded-full text-xs font-semibold tabular-nums',
              lugar <= actual
                ? 'bg-primary text-primary-foreground inset-ring inset-ring-orilla'
                : 'bg-muted text-muted-foreground',
            )}
          >
            {lugar < actual ? <Check aria-hidden className="size-4" strokeWidth={3} /> : lugar + 1}
          </span>
          <span className="max-sm:sr-only max-sm:in-aria-[current=step]:not-sr-only">{nombre}</span>
        </li>
      ))}
    </ol>
  )
}
