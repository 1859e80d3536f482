import { PACIENCIA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { puntoReferencia, zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'

/** The weather of a day. */
export interface Clima {
  /** In millimetres. */
  readonly lluvia: number | null
  /** In degrees Celsius. */
  readonly maxima: number | null
}

const SERVICIOS = {
  '/v1/forecast': import.meta.env.VITE_CLIMA_URL,
  '/v1/archive': import.meta.env.VITE_CLIMA_HISTORICO_URL,
} as const

interface RespuestaDelClima {
  readonly daily?: {
    readonly time?: readonly string[]
    readonly precipitation_sum?: readonly (number | null)[]
    readonly temperature_2m_max?: readonly (number | null)[]
  }
}

/**
 * The weather where the restaurant is, by date. Empty where nobody knows it: without a service or a place, and when the
 * service fails. The figures beside it stand by themselves.
 */
export async function leerClima(
  camino: keyof typeof SERVICIOS,
  dias: Readonly<Record<string, string | number>>,
): Promise<ReadonlyMap<string, Clima>> {
  const servicio: string = SERVICIOS[camino] ?? ''
  const punto = puntoReferencia()
  if (!servicio || !punto) return new Map()
  try {
    const url = new URL(camino, servicio)
    const parametros = {
      latitude: punto.lat.toFixed(4),
      longitude: punto.lng.toFixed(4),
      daily: 'precipitation_sum,temperature_2m_max',
      timezone: zonaHorariaActiva(),
      ...dias,
    }
    for (const [nombre, valor] of Object.entries(parametros)) url.searchParams.set(nombre, String(valor))
    const respuesta = await fetch(url, { signal: AbortSignal.timeout(PACIENCIA_MS) })
    const { daily = {} }: RespuestaDelClima = respuesta.ok ? await respuesta.json() : {}
    const { time = [], precipitation_sum = [], temperature_2m_max = [] } = daily
    return new Map(
      time.map((fecha, lugar) => [
        fecha,
        { lluvia: precipitation_sum[lugar] ?? null, maxima: temperature_2m_max[lugar] ?? null },
      ]),
    )
  } catch {
    return new Map()
  }
}
