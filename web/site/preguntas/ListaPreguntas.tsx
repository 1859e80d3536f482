/*
 * Draws each question as a native `details` element, so the browser opens and closes the answers
 * and no state is kept here. The key joins question and answer: equal questions with different
 * answers stay apart, but an exact duplicate would clash.
 */
import { Plus } from 'lucide-react'
import type { Pregunta } from '@/site/preguntas/preguntasAutomaticas.ts'

/** Questions that open one by one, also in the editor's preview. */
export function ListaPreguntas({ preguntas }: { readonly preguntas: readonly Pregunta[] }) {
  return (
    <div className="mt-10 grid gap-3">
      {preguntas.map(({ q, a }) => (
        <details key={`${q}${a}`} className="sitio-tarjeta group" data-sitio-permitir>
          <summary className="flex min-h-14 cursor-pointer list-none items-center justify-between gap-4 px-5 py-4 font-semibold [&::-webkit-details-marker]:hidden">
            {q}
            <Plus className="size-5 shrink-0 transition-transform group-open:rotate-45" aria-hidden />
          </summary>
          <p className="sitio-texto px-5 pb-5 text-pretty">{a}</p>
        </details>
      ))}
    </div>
  )
}
