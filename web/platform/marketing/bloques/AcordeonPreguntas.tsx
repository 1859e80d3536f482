/*
 * Renders questions as a list of disclosures, each with its answer folded below it. The open state
 * lives in the details element and not in React, so several can be open at once.
 */
import { ChevronDown } from 'lucide-react'

interface Pregunta {
  /**
   * Also the key of its entry, so a list must not hold the same question twice.
   */
  readonly pregunta: string
  readonly respuesta: string
}

/** The browser's own disclosures: they open without any script, and a search in the page finds what they hold. */
export function AcordeonPreguntas({ preguntas }: { readonly preguntas: readonly Pregunta[] }) {
  // The group class on details lets the arrow turn by CSS when it opens. The browser's own marker
  // is hidden in two ways, as WebKit has a pseudo-element of its own for it.
  return (
    <div className="divide-y divide-border border-border border-y">
      {preguntas.map(({ pregunta, respuesta }) => (
        <details key={pregunta} className="group">
          <summary className="flex cursor-pointer list-none items-center justify-between gap-6 rounded-md py-5 focus-visible:outline-2 focus-visible:outline-brasa focus-visible:outline-offset-4 [&::-webkit-details-marker]:hidden">
            <h3 className="font-sans font-semibold text-lg leading-snug tracking-normal">{pregunta}</h3>
            <ChevronDown
              aria-hidden
              className="size-5 shrink-0 text-enfasis transition-transform duration-200 group-open:rotate-180"
            />
          </summary>
          <p className="max-w-[62ch] pb-6 text-muted-foreground leading-relaxed">{respuesta}</p>
        </details>
      ))}
    </div>
  )
}
