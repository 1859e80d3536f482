import { pedirAServicio } from './pedirAServicio.ts'

export interface Punto {
  readonly lat: number
  readonly lng: number
}

export interface Busqueda {
  readonly direccion: string
  /** Two letters. */
  readonly pais: string
  /** The corners of where to look first. */
  readonly alrededor: Readonly<Record<'sur' | 'oeste' | 'norte' | 'este', number>> | null
}

/** How far around the restaurant's branches to look first, in degrees: some thirty kilometres. */
const MARGEN = 0.3

interface RespuestaDelMapa {
  readonly results?: readonly {
    readonly geometry?: { readonly location?: Partial<Punto>; readonly location_type?: string }
  }[]
}

/**
 * Asks the map service in `MAPA_URL`, which speaks Google's geocoding format. Null when it does not know the address,
 * and always where no service is set.
 */
export async function buscarEnMapa({ direccion, pais, alrededor }: Busqueda): Promise<Punto | null> {
  const servicio = Deno.env.get('MAPA_URL')
  if (!servicio) return null
  const url = new URL(servicio)
  url.searchParams.set('address', direccion)
  url.searchParams.set('components', `country:${pais}`)
  url.searchParams.set('key', Deno.env.get('MAPA_LLAVE') ?? '')
  if (alrededor) {
    const { sur, oeste, norte, este } = alrededor
    url.searchParams.set('bounds', `${sur - MARGEN},${oeste - MARGEN}|${norte + MARGEN},${este + MARGEN}`)
  }
  const respuesta = await pedirAServicio('The map service', url)
  if (!respuesta.ok) throw new Error(`The map service answered ${respuesta.status}`)
  const { results = [] } = (await respuesta.json()) as RespuestaDelMapa
  const { location, location_type } = results[0]?.geometry ?? {}
  // The middle of a town says nothing about who delivers there, and would lead a driver astray.
  if (location_type === 'APPROXIMATE') return null
  const { lat, lng } = location ?? {}
  return typeof lat === 'number' && typeof lng === 'number' ? { lat, lng } : null
}
