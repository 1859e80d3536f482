import { enAppNativa } from '@/core/direccion/enAppNativa.ts'
import { origenSitioPublico } from '@/core/empresa/origenSitioPublico.ts'
import {
  type AccionDePedido,
  anotarEnvio,
  type Envio,
  esLaMisma,
  olvidarPedidoEnCamino,
  pedidoEnCamino,
  quienEnvia,
} from '@/ordering/checkout/pedidoEnCamino.ts'
import { preguntarSiLlego } from '@/ordering/checkout/preguntarSiLlego.ts'
import type { SolicitudPedido } from '@/ordering/checkout/solicitudPedido.ts'
import { recordarPedidoDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { cookiesPixelMeta } from '@/site/analitica/pixelMeta.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

interface Respuesta {
  readonly order_id: string
  readonly public_token: string
  readonly total_a_pagar: number
  readonly prueba: boolean
  /** Where the order is paid by card, which comes before it is made. */
  readonly url: string
  /** By it the payment is known. */
  readonly p: string
  /** What there is to know of an order that had arrived a while ago. */
  readonly aviso: string | null
  /** That order has been handed over or cancelled. */
  readonly terminado: boolean
}

/** What came of sending an order. */
export interface PedidoEnviado extends Partial<Respuesta> {
  /** It had arrived by an earlier try, and perhaps without what was changed since: in the backend's words. */
  readonly comoEstaba?: string | undefined
  /** Whether the order that has arrived is a guest's. */
  readonly deInvitado: boolean
  /** What was ordered: the version that the backend has taken. */
  readonly platillos: SolicitudPedido['items']
}

let enviando = false
/** Whether an order is being sent: its answer will tell what has become of the one before, and in which version. */
export const seEnviaPedido = (): boolean => enviando

export async function enviarPedido(
  accion: AccionDePedido,
  solicitud: SolicitudPedido,
): Promise<PedidoEnviado> {
  enviando = true
  try {
    return await enviarBajoSuClave(accion, solicitud)
  } finally {
    enviando = false
  }
}

/**
 * Sends an order under a key that is kept until an answer says that it has arrived: sent again by somebody who heard nothing, it
 * is one meal. Changed in between it keeps the key too, because the first version may be on the stove already. The backend then
 * refuses the second, and the first is shown.
 */
async function enviarBajoSuClave(accion: AccionDePedido, solicitud: SolicitudPedido): Promise<PedidoEnviado> {
  const de = quienEnvia(solicitud)
  const ajeno = pedidoEnCamino().envio?.de
  if (ajeno && !esLaMisma(ajeno, de)) olvidarPedidoEnCamino()
  const { clave, envio: anterior } = pedidoEnCamino()
  // What is noted leaves the cart when it is found to have arrived: with one dish more, only once the first version is known to be lost.
  const cambiado = anterior && JSON.stringify(anterior.solicitud) !== JSON.stringify(solicitud)
  if (!anterior || (cambiado && !(await preguntarSiLlego(clave)).order_id)) {
    anotarEnvio(clave, { accion, solicitud, de })
  }
  try {
    return llegado({ accion, solicitud }, await enviar(accion, solicitud, clave))
  } catch (fallo) {
    const causa = fallo as Error & { readonly code?: string; readonly status?: number }
    const { code, status } = causa
    if (anterior && code === 'ya_levantado') {
      const pedido = await enviar(anterior.accion, anterior.solicitud, clave).catch(() => null)
      if (pedido)
        return llegado(anterior, { ...pedido, aviso: pedido.terminado ? pedido.aviso : causa.message })
    }
    // Whoever has read that it has arrived, and sends another one all the same, means both.
    if (code === 'ya_levantado') olvidarPedidoEnCamino()
    // Refused without any try before it, so nothing of it can have arrived.
    else if (!anterior && status && status < 500) anotarEnvio(clave, undefined)
    throw causa
  }
}

function llegado({ accion, solicitud }: Envio, { aviso, ...pedido }: Partial<Respuesta>): PedidoEnviado {
  const { order_id, public_token } = pedido
  if (esDeInvitado(accion) && order_id && public_token) recordarPedidoDeInvitado(order_id, public_token)
  if (pedido.terminado) {
    // Handed over hours ago, say: whoever reads that, and sends it all the same, means another meal.
    olvidarPedidoEnCamino()
    throw new Error(aviso ?? 'Este pedido ya había llegado')
  }
  return {
    ...pedido,
    deInvitado: esDeInvitado(accion),
    platillos: solicitud.items,
    ...(aviso && { comoEstaba: aviso }),
  }
}

const esDeInvitado = (accion: AccionDePedido): boolean => accion.startsWith('guest_')

async function enviar(
  accion: AccionDePedido,
  solicitud: SolicitudPedido,
  solicitud_key: string,
): Promise<Partial<Respuesta>> {
  const peticion = {
    method: 'POST',
    body: {
      ...solicitud,
      solicitud_key,
      origin: enAppNativa() ? origenSitioPublico() : window.location.origin,
      ...cookiesPixelMeta(),
    },
  } as const
  const respuesta = esDeInvitado(accion)
    ? await llamarApiPublica<Respuesta>(accion, { ...peticion, conSesion: solicitud.prueba })
    : await llamarApiCliente<Respuesta>(accion, peticion)
  const conTarjeta = accion === 'stripe_checkout' || accion === 'guest_stripe_checkout'
  if (conTarjeta && !respuesta.url) throw new Error('No se pudo iniciar el pago con tarjeta')
  return respuesta
}
