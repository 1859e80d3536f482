/*
 * Asks a routing service for a line along the roads and turns a missing setting, a refusal, a
 * timeout or an answer without a route into null.
 */
import { PACIENCIA_MS } from '@/core/conexion/limiteDeEspera.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'

interface RespuestaDeRuta {
  readonly routes?: readonly {
    readonly geometry?: { readonly coordinates?: readonly (readonly [lng: number, lat: number])[] }
  }[]
}

/** The way by road from one point to another; null where no service knows it. The map does without. */
export async function pedirRuta(desde: Punto, hasta: Punto): Promise<readonly Punto[] | null> {
  const servicio: string = import.meta.env.VITE_MAPA_RUTAS ?? ''
  if (!servicio) return null
  // Longitude goes first here, so { lat: 19, lng: -99 } becomes "-99,19"; the answer has the same
  // order and is turned round again below.
  const puntos = [desde, hasta].map(({ lat, lng }) => `${lng},${lat}`).join(';')
  try {
    const url = new URL(`/route/v1/driving/${puntos}?overview=full&geometries=geojson`, servicio)
    const respuesta = await fetch(url, { signal: AbortSignal.timeout(PACIENCIA_MS) })
    const { routes }: RespuestaDeRuta = respuesta.ok ? await respuesta.json() : {}
    return routes?.[0]?.geometry?.coordinates?.map(([lng, lat]) => ({ lat, lng })) ?? null
  } catch {
    return null
  }
}
