import { comoServicio, usuarioDe } from '../_comun/backend.ts'
import { type Busqueda, buscarEnMapa, type Punto } from '../_comun/mapa.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { direccionDe, leerCuerpo, Rechazo, servir, sesionTerminada } from '../_comun/servir.ts'

interface Encargo {
  /** The restaurant whose page asks. */
  readonly empresa: string
  readonly cuerpo: Readonly<Record<string, unknown>>
  readonly visitante: string
  /** The token of the customer who has signed in, where the page sends it along. */
  readonly token: string | null
  /** What the request itself is signed with: the public key, or the token of one of the restaurant's people. */
  readonly firma: string | null
}

const DIRECCION_MINIMA = 5

/** What the public asks for without an account. */
const ACCIONES = new Map(Object.entries({ cotizar, guest_order, ubicar }))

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
    firma: peticion.headers.get('authorization')?.replace(/^Bearer /, '') ?? null,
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

/** An order without an account, paid when it is handed over. The restaurant's own people may try it out. */
async function guest_order({ empresa, cuerpo, visitante, firma }: Encargo): Promise<object> {
  const quienPrueba = cuerpo.prueba === true ? await usuarioDe(firma) : null
  // A trial whose session has ended must not pass for a guest's order, which would be cooked.
  if (cuerpo.prueba === true && !quienPrueba) throw sesionTerminada
  return respuestaDe<object>(
    comoServicio().rpc('pedir_en_linea', {
      p_company: empresa,
      p_solicitud: cuerpo,
      p_usuario: null,
      p_visitante: visitante,
      p_prueba_de: quienPrueba,
    }),
  )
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
