/*
 * Writes the questions given to the hook into one JSON-LD script in the page's head. The list is
 * turned into text during render, one effect puts that text into the script, and another removes
 * the script when the component goes.
 */
import { useEffect } from 'react'
import type { Pregunta } from '@/site/preguntas/preguntasAutomaticas.ts'

const ID = 'faq-jsonld'

const paraBuscadores = (preguntas: readonly Pregunta[]) => ({
  '@context': 'https://schema.org',
  '@type': 'FAQPage',
  mainEntity: preguntas.map(({ q, a }) => ({
    '@type': 'Question',
    name: q,
    acceptedAnswer: { '@type': 'Answer', text: a },
  })),
})

/** Tells search engines the questions that the page shows, for as long as it shows them. */
export function usePublicarPreguntas(preguntas: readonly Pregunta[]): void {
  // The effect depends on this text and not on the array, so a new array with the same questions
  // does not write again.
  const texto = preguntas.length > 0 ? JSON.stringify(paraBuscadores(preguntas)) : ''
  useEffect(() => {
    if (!texto) return
    let guion = document.getElementById(ID) as HTMLScriptElement | null
    if (!guion) {
      guion = document.createElement('script')
      guion.id = ID
      guion.type = 'application/ld+json'
      document.head.append(guion)
    }
    guion.textContent = texto
  }, [texto])
  // Kept apart with no dependencies, so a change of text rewrites the script in place and only
  // unmounting removes it.
  useEffect(() => () => document.getElementById(ID)?.remove(), [])
}
