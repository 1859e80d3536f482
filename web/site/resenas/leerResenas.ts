import { listaDe, textoDe } from '@/site/documento/camposDeDatos.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'

export interface Resena {
  readonly author: string
  readonly photo: string | undefined
  /** Whole stars, 1 to 5. */
  readonly rating: number
  readonly text: string
  /** "hace dos semanas", in the service's words. */
  readonly time: string | undefined
}

export interface Resenas {
  /** 0 to 5; null where the service gives none. */
  readonly rating: number | null
  readonly total: number
  readonly reviews: readonly Resena[]
  readonly url: unknown
}

/** What the answer says of the restaurant; null where there is nothing to show. */
export function leerResenas(respuesta: unknown): Resenas | null {
  if (!esObjeto(respuesta) || respuesta.error) return null
  const { rating, total, url } = respuesta
  const reviews = listaDe(respuesta.reviews).map(
    (resena): Resena => ({
      author: textoDe(resena.author) ?? 'Cliente',
      photo: textoDe(resena.photo),
      rating: Number(resena.rating) || 0,
      text: textoDe(resena.text) ?? '',
      time: textoDe(resena.time),
    }),
  )
  if (!(Number(rating) > 0) && reviews.length === 0) return null
  return { rating: typeof rating === 'number' ? rating : null, total: Number(total) || 0, reviews, url }
}
