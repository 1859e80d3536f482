import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { listaDe } from '@/site/documento/camposDeDatos.ts'
import type { Pregunta } from '@/site/preguntas/preguntasAutomaticas.ts'

/** The questions that the restaurant has answered itself. */
export function preguntasPropias({ faq }: Pick<ContenidoEmpresa, 'faq'>): readonly Pregunta[] {
  return listaDe(faq).flatMap(({ q, a }) =>
    typeof q === 'string' && typeof a === 'string' && q && a ? [{ q, a }] : [],
  )
}

/** The restaurant's own questions first; then the automatic ones, unless it has answered them or wants none. */
export function preguntasDelSitio(
  contenido: Pick<ContenidoEmpresa, 'faq' | 'faq_auto'>,
  automaticas: readonly Pregunta[],
): readonly Pregunta[] {
  const propias = preguntasPropias(contenido)
  if (propias.length > 0 && contenido.faq_auto === false) return propias
  const contestadas = new Set(propias.map(({ q }) => comparable(q)))
  return [...propias, ...automaticas.filter(({ q }) => !contestadas.has(comparable(q)))]
}

const comparable = (pregunta: string) => pregunta.trim().toLowerCase()
