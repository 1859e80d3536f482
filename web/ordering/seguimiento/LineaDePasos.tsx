/*
 * Draws a vertical list of steps and derives the look of each from its place relative to the
 * current one: done, under way or still to come. A done step shows a check and a filled line down
 * to the next; the current one gets larger text and a pulsing ring. Marks and lines are hidden
 * from screen readers, which get aria-current and a hidden word instead.
 */
import { Check } from 'lucide-react'
import type { PasoDelPedido } from '@/ordering/seguimiento/PasoDelPedido.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface LineaDePasosProps {
  /**
   * Each "clave" is the React key of its step, so it must not repeat within the list.
   */
  readonly pasos: readonly PasoDelPedido[]
  /** The step that is under way; those before it are done. */
  readonly actual: number
  /** What stands under that step when it has no text of its own. */
  readonly enCurso?: string
}

/** An order's way to the customer, read from afar by its one lit step. */
export function LineaDePasos({ pasos, actual, enCurso }: LineaDePasosProps) {
  return (
    <ol>
      {pasos.map(({ clave, etiqueta, texto, icono: Icono }, lugar) => {
        // With "actual" at 1 and three steps, place 0 is done, 1 is under way and 2 is to come. A
        // value equal to the number of steps marks them all done, with none lit.
        const hecho = lugar < actual
        const ahora = lugar === actual
        // A step's own text shows in whatever state it is, while "enCurso" can appear only under
        // the current one.
        const nota = texto ?? (ahora ? enCurso : undefined)
        return (
          <li
            key={clave}
            aria-current={ahora ? 'step' : undefined}
            className="relative flex gap-4 pb-7 last:pb-0"
          >
            {lugar < pasos.length - 1 && (
              <span
                aria-hidden
                className="absolute top-12 bottom-1 left-[1.4375rem] w-0.5 rounded-full bg-border"
              >
                <span
                  className={unirClases(
                    'block size-full origin-top rounded-full sitio-lleno transition-transform duration-500',
                    !hecho && 'scale-y-0',
                  )}
                />
              </span>
            )}
            <span
              aria-hidden
              className={unirClases(
                'relative grid size-12 shrink-0 place-items-center rounded-full transition-colors duration-500',
                hecho || ahora ? 'sitio-lleno' : 'bg-muted text-muted-foreground',
              )}
            >
              {ahora && (
                <span className="absolute -inset-1.5 rounded-full border-4 border-enfasis/40 motion-safe:animate-pulse" />
              )}
              {hecho ? <Check className="size-5" strokeWidth={3} /> : <Icono className="size-5.5" />}
            </span>
            <div className="grid min-h-12 content-center">
              <p
                className={unirClases(
                  'leading-snug text-pretty',
                  ahora ? 'text-xl font-semibold' : 'font-medium',
                  !hecho && !ahora && 'text-muted-foreground',
                )}
              >
                {etiqueta}
              </p>
              {hecho && <span className="sr-only">Hecho</span>}
              {nota && <p className="mt-0.5 text-sm text-pretty text-muted-foreground">{nota}</p>}
            </div>
          </li>
        )
      })}
    </ol>
  )
}
