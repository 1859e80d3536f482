import { comoServicio, usuarioDe } from '../_comun/backend.ts'
import { type Busqueda, buscarEnMapa, type Punto } from '../_comun/mapa.ts'
import { direccionDe, leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

interface Encargo {
  /** The restaurant whose page asks. */
  readonly empresa: string
  readonly cuerpo: Readonly<Record<string, unknown>>
  readonly visitante: string
  /** The token of the customer who has signed in, where the page sends it along. */
  readonly token: string | null
}

const DIRECCION_MINIMA = 5

/** What the public asks for without an account. */
const ACCIONES = new Map(Object.entries({ cotizar, ubicar }))

servir(async (peticion) => {
  const { searchParams } = new URL(peticion.url)
  const accion = ACCIONES.get(searchParams.get('action') ?? '')
  const empresa = searchParams.get('company')
  if (!accion || !empresa) throw new Rechazo('No se reconoce la acción')
  return accion({
    empresa,
    cuerpo: await leerCuerpo(peticion),
    visitante: direccionDe(peticion),
    token: peticion.headers.get('x-cliente-token'),
  })
})

/** What an order would cost. */
async function cotizar({ empresa, cuerpo, visitante, token }: Encargo): Promise<object> {
  const { data, error } = await comoServicio().rpc('cotizar_de_fuera', {
    p_company: empresa,
    p_branch: cuerpo.branch ?? null,
    p_tipo: cuerpo.order_type ?? null,
    p_items: cuerpo.items ?? null,
    p_cupon: cuerpo.cupon ?? null,
    p_usuario: await usuarioDe(token),
    p_lat: cuerpo.lat ?? null,
    p_lng: cuerpo.lng ?? null,
    p_visitante: visitante,
  })
  if (error?.code === 'P0001') return { ok: false, error: error.message }
  if (error) throw error
  return { ok: true, ...data }
}

async function ubicar({ empresa, cuerpo, visitante }: Encargo): Promise<object> {
  const direccion = typeof cuerpo.address === 'string' ? cuerpo.address.trim().slice(0, 300) : ''
  if (direccion.length < DIRECCION_MINIMA) return { encontrada: false }
  const { data, error } = await comoServicio().rpc('ubicar_de_fuera', {
    p_company: empresa,
    p_direccion: direccion,
    p_visitante: visitante,
  })
  if (error) throw error
  if (!data) throw new Rechazo('Demasiadas búsquedas. Espera unos minutos.', { estado: 429 })
  const { lugar, ...donde } = data as Omit<Busqueda, 'direccion'> & { lugar: Punto | null }
  const punto = lugar ?? (await buscarEnMapa({ direccion, ...donde }))
  return punto ? { encontrada: true, ...punto } : { encontrada: false }
}
