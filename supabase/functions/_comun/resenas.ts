/*
 * Serves a restaurant's Google reviews from the row stored in `resenas_google`, after trying to
 * renew that row. Reading and renewing meet only in the table: `renovar` returns nothing, and
 * `leerResenas` reads the row afterwards whether the renewal succeeded, failed or was not due. The
 * stored answer is already in the shape that callers get.
 */
import { comoServicio } from './backend.ts'
import { anotarRespuesta, type Integracion, leerIntegracion } from './integraciones.ts'
import { pedirAServicio } from './pedirAServicio.ts'
import { respuestaDe } from './respuestaDe.ts'

/**
 * Also the shape of the stored `respuesta`: rows written before a change here are still read with
 * it.
 */
interface Resenas {
  readonly rating?: number
  readonly total?: number
  readonly reviews?: readonly {
    readonly author: string
    readonly photo?: string
    readonly rating: number
    readonly text: string
    readonly time?: string
  }[]
  readonly url?: string
}

interface RespuestaDeGoogle {
  readonly rating?: number
  readonly userRatingCount?: number
  readonly googleMapsUri?: string
  readonly reviews?: readonly {
    readonly rating?: number
    readonly relativePublishTimeDescription?: string
    readonly text?: { readonly text?: string }
    readonly authorAttribution?: { readonly displayName?: string; readonly photoUri?: string }
  }[]
}

/**
 * Google sends only the fields named here, so a new one in `RespuestaDeGoogle` stays undefined
 * until it is added.
 */
const CAMPOS = 'rating,userRatingCount,googleMapsUri,reviews'

/** What guests say of the restaurant, and where they can say it. Tills ask for the link alone: it comes in any case. */
export async function leerResenas(
  empresa: string,
): Promise<Resenas & { error?: string; review_url?: string }> {
  const integracion = await leerIntegracion(empresa, 'google_places')
  // An integration that is switched off counts as empty: the error comes back without a link.
  const { place_id, review_url } = integracion?.encendida ? integracion.config : {}
  const liga = typeof review_url === 'string' && review_url ? { review_url } : {}
  if (typeof place_id !== 'string' || !place_id) return { error: 'Sin reseñas de Google', ...liga }
  const llave = Deno.env.get('RESENAS_LLAVE')
  if (llave) {
    // What was read before still holds when the service fails.
    await renovar(empresa, place_id, llave, integracion).catch((causa: unknown) => console.error(causa))
  }
  // Matched by place too, so that after a change of place the former one's reviews are not shown.
  const guardadas = await respuestaDe<{ readonly respuesta: Resenas } | null>(
    comoServicio()
      .from('resenas_google')
      .select('respuesta')
      .eq('company_id', empresa)
      .eq('place_id', place_id)
      .maybeSingle(),
  )
  return { ...guardadas?.respuesta, ...liga }
}

async function renovar(
  empresa: string,
  lugar: string,
  llave: string,
  integracion: Integracion | null,
): Promise<void> {
  const base = comoServicio()
  // The database decides whether it is time to ask; otherwise Google gets no request.
  if (!(await respuestaDe(base.rpc('resenas_apartar', { p_company: empresa, p_place_id: lugar })))) return
  const respuesta = await pedirAServicio(
    'google_places',
    `${Deno.env.get('RESENAS_URL') ?? 'https://places.googleapis.com'}/v1/places/${encodeURIComponent(lugar)}?fields=${CAMPOS}&languageCode=es`,
    { headers: { 'x-goog-api-key': llave } },
  )
  // The key is the platform's, and the place the restaurant's.
  const sinLugar = respuesta.status === 400 || respuesta.status === 404
  // Noted before the throw below, or a 404 would never be recorded. A 403 or 500 says nothing
  // about the place and is only thrown.
  if (integracion && (respuesta.ok || sinLugar)) {
    await anotarRespuesta(empresa, 'google_places', integracion, sinLugar)
  }
  if (!respuesta.ok) throw new Error(`google_places answered ${respuesta.status}`)
  const leidas = resenasDe((await respuesta.json()) as RespuestaDeGoogle)
  // An update creates no row: it relies on one being there for this restaurant and place.
  await respuestaDe(
    base
      .from('resenas_google')
      .update({ respuesta: leidas, leidas_en: new Date().toISOString() })
      .eq('company_id', empresa)
      .eq('place_id', lugar),
  )
}

/**
 * With no reviews, `total` is 0 and the list empty, while a missing `rating` stays undefined.
 */
function resenasDe({ rating, userRatingCount, googleMapsUri, reviews = [] }: RespuestaDeGoogle): Resenas {
  return {
    rating,
    total: userRatingCount ?? 0,
    url: googleMapsUri,
    reviews: reviews.map((resena) => ({
      author: resena.authorAttribution?.displayName ?? '',
      photo: resena.authorAttribution?.photoUri,
      rating: resena.rating ?? 0,
      text: resena.text?.text ?? '',
      time: resena.relativePublishTimeDescription,
    })),
  }
}
