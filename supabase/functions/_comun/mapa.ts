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

export interface Lugar {
  readonly address: string
  readonly latitude: number
  readonly longitude: number
}

interface RespuestaDelMapa {
  /** A refused key comes with the HTTP status 200, too. */
  readonly status?: string
  readonly results?: readonly {
    readonly formatted_address?: string
    readonly geometry?: { readonly location?: Partial<Punto>; readonly location_type?: string }
  }[]
}

const SUGERENCIAS = 5

/** The middle of a town, and that of a street whose number the map does not know: kilometres from the door, in another's zone. */
const SIN_PUERTA: ReadonlySet<string | undefined> = new Set(['APPROXIMATE', 'GEOMETRIC_CENTER'])

export const hayMapa = (): boolean => Boolean(Deno.env.get('MAPA_URL'))

/**
 * Asks the map service in `MAPA_URL`, which speaks Google's geocoding format. Null when it does not know the address,
 * and always where no service is set.
 */
export async function buscarEnMapa(busqueda: Busqueda): Promise<Punto | null> {
  const [primero] = await preguntarAlMapa(busqueda)
  return primero ? { lat: primero.lat, lng: primero.lng } : null
}

/** Addresses that go on as this one begins. */
export async function sugerirLugares(busqueda: Busqueda): Promise<readonly Lugar[]> {
  const hallados = await preguntarAlMapa(busqueda)
  return hallados
    .flatMap((uno) => (uno?.address ? [{ address: uno.address, latitude: uno.lat, longitude: uno.lng }] : []))
    .slice(0, SUGERENCIAS)
}

/** What the service has found, the best first; null in the place of what is no exact one. */
async function preguntarAlMapa({
  direccion,
  pais,
  alrededor,
}: Busqueda): Promise<readonly ((Punto & { readonly address: string | undefined }) | null)[]> {
  const servicio = Deno.env.get('MAPA_URL')
  if (!servicio) return []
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
  const { status = 'OK', results = [] } = (await respuesta.json()) as RespuestaDelMapa
  if (status !== 'OK' && status !== 'ZERO_RESULTS') throw new Error(`The map service answered ${status}`)
  return results.map(({ formatted_address: address, geometry }) => {
    const { lat, lng } = geometry?.location ?? {}
    const exacto =
      !SIN_PUERTA.has(geometry?.location_type) && typeof lat === 'number' && typeof lng === 'number'
    return exacto ? { lat, lng, address } : null
  })
}
