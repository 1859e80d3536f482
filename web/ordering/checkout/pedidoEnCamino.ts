import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { SolicitudPedido } from '@/ordering/checkout/solicitudPedido.ts'
import type { PlatilloPedido } from '@/site/carrito/Carrito.ts'

/** How an order is sent: with or without an account, to be paid when it is handed over or by card beforehand. */
export type AccionDePedido = 'guest_order' | 'place_order' | 'guest_stripe_checkout' | 'stripe_checkout'

export interface Envio {
  readonly accion: AccionDePedido
  readonly solicitud: SolicitudPedido
}

/** The order that the cart will become. */
interface PedidoEnCamino {
  /** By it the backend knows the order again, from whichever tab it comes. */
  readonly clave: string
  readonly desde: number
  /** As it was sent first, while this device has not heard that it has arrived. */
  readonly envio?: Envio | undefined
  /** The card payment that was begun for it, and of whose end this device has not heard. */
  readonly pago?: string | undefined
  /** What that payment pays for; missing where an earlier version has begun it. */
  readonly pagando?: readonly PlatilloPedido[] | undefined
}

/** Later the same dishes are another meal. */
const MISMA_COMIDA_MS = 3 * 60 * 60 * 1000

const claveGuardada = () => claveAlmacenamiento('pedido-en-camino', true)

/**
 * To be asked for when the checkout opens already: a tab learns a moment late of what another one has stored, and two that order
 * at once would each have a key of its own.
 */
export function pedidoEnCamino(): PedidoEnCamino {
  const guardado = recordadoJson(claveGuardada()) as PedidoEnCamino | null
  if (guardado && Math.abs(Date.now() - guardado.desde) < MISMA_COMIDA_MS) return guardado
  return guardar({ clave: `pedido-${nuevoUuid()}` })
}

export function anotarEnvio(clave: string, envio: Envio | undefined): void {
  guardar({ clave, envio })
}

export function anotarPago(pago: string | undefined, pagando?: readonly PlatilloPedido[]): void {
  const { clave, envio } = pedidoEnCamino()
  guardar({ clave, envio, pago, pagando })
}

/** The next order is another one. */
export function olvidarPedidoEnCamino(): void {
  recordar(claveGuardada(), null)
}

function guardar(pedido: Omit<PedidoEnCamino, 'desde'>): PedidoEnCamino {
  const nuevo = { ...pedido, desde: Date.now() }
  recordar(claveGuardada(), JSON.stringify(nuevo))
  return nuevo
}
