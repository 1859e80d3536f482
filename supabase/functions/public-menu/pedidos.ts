import { comoServicio, usuarioDe } from '../_comun/backend.ts'
import { avisarCompra } from '../_comun/conversiones.ts'
import { type Busqueda, buscarEnMapa, hayMapa, type Punto, sugerirLugares } from '../_comun/mapa.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo, sesionTerminada } from '../_comun/servir.ts'
import { type Accion, comoCliente, compradorDe, type Encargo, exigirUsuario } from './Encargo.ts'
import { soltarPagos } from './pagosAbiertos.ts'

const DIRECCION_MINIMA = 5

/** What an order costs, placing one that is paid when it is handed over, and following it. */
export const accionesDePedidos: Readonly<Record<string, Accion>> = {
  cotizar,
  ubicar,
  sugerir,
  guest_order: async (encargo) => pedir(encargo, null, await quienPrueba(encargo)),
  place_order: async (encargo) => pedir(encargo, await exigirUsuario(encargo), null),
  pedido_que_llego,
  orders: async (encargo) => ({ orders: await comoCliente(encargo, 'cliente_pedidos') }),
  order: (encargo) => comoCliente(encargo, 'cliente_pedido', { p_order: encargo.busqueda.get('id') }),
}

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
  if (error?.code === 'P0001') {
    const { message, hint, details } = error
    return { ok: false, error: message, ...(hint === 'renglon_sin_venta' && { renglon: Number(details) }) }
  }
  if (error) throw error
  return { ok: true, ...data }
}

async function pedir(encargo: Encargo, usuario: string | null, prueba: string | null): Promise<object> {
  await soltarPagos(encargo, usuario, false)
  const { empresa, cuerpo, visitante } = encargo
  const pedido = await respuestaDe<{ readonly order_id: string }>(
    comoServicio().rpc('pedir_en_linea', {
      p_company: empresa,
      p_solicitud: cuerpo,
      p_usuario: usuario,
      p_visitante: visitante,
      p_prueba_de: prueba,
    }),
  )
  if (!prueba) avisarCompra(empresa, pedido.order_id, compradorDe(encargo))
  return pedido
}

/** Whether an order of which the page has heard nothing is there all the same. */
function pedido_que_llego({ empresa, cuerpo }: Encargo): Promise<object> {
  const p_llave = cuerpo.solicitud_key ?? null
  return respuestaDe(comoServicio().rpc('pedido_que_llego', { p_company: empresa, p_llave }))
}

/** Who tries the site with this order, for the database to look whether he works there; null for a guest, whatever he says. */
export async function quienPrueba({ cuerpo, firma }: Encargo): Promise<string | null> {
  if (cuerpo.prueba !== true || !firma) return null
  const usuario = await usuarioDe(firma)
  // A trial whose session has ended must not pass for a guest's order, which would be cooked.
  if (!usuario) throw sesionTerminada
  return usuario
}

const direccionEn = ({ cuerpo }: Encargo): string =>
  typeof cuerpo.address === 'string' ? cuerpo.address.trim().slice(0, 300) : ''

/** Places for whoever types his address. Without `lugares` there is no service for them, and nobody needs to ask again. */
async function sugerir(encargo: Encargo): Promise<object> {
  if (!hayMapa()) return {}
  const direccion = direccionEn(encargo)
  const { data, error } = await comoServicio().rpc('sugerir_de_fuera', {
    p_company: encargo.empresa,
    p_visitante: encargo.visitante,
  })
  if (error) throw error
  return { lugares: data ? await sugerirLugares({ direccion, ...data }) : [] }
}

async function ubicar(encargo: Encargo): Promise<object> {
  const { empresa, visitante } = encargo
  const direccion = direccionEn(encargo)
  if (direccion.length < DIRECCION_MINIMA) return { encontrada: false }
  const { data, error } = await comoServicio().rpc('ubicar_de_fuera', {
    p_company: empresa,
    p_direccion: direccion,
    p_visitante: visitante,
  })
  if (error) throw error
  if (!data) throw new Rechazo('Demasiadas búsquedas. Espera unos minutos.', { estado: 429 })
  const { lugar, ...donde } = data as Omit<Busqueda, 'direccion'> & { lugar: Punto | null }
  const punto = lugar ?? (donde.pais ? await buscarEnMapa({ direccion, ...donde }) : null)
  return punto ? { encontrada: true, ...punto } : { encontrada: false }
}
