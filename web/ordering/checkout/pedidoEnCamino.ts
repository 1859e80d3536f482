import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { SolicitudPedido } from '@/ordering/checkout/solicitudPedido.ts'

/** How an order is sent: with or without an account, to be paid when it is handed over or by card beforehand. */
export type AccionDePedido = 'guest_order' | 'place_order' | 'guest_stripe_checkout' | 'stripe_checkout'

/** An order that was sent, and of which this device has not heard yet that it has arrived. */
interface PedidoEnCamino {
  /** By it the backend knows the order again, from whichever tab it comes. */
  readonly clave: string
  readonly desde: number
  readonly accion: AccionDePedido
  readonly solicitud: SolicitudPedido
}

/** Later the same dishes are another meal. */
const MISMA_COMIDA_MS = 3 * 60 * 60 * 1000

const claveGuardada = () => claveAlmacenamiento('pedido-en-camino', true)

export function pedidoEnCamino(ahora = Date.now()): PedidoEnCamino | null {
  const guardado = recordadoJson(claveGuardada()) as PedidoEnCamino | null
  return guardado && Math.abs(ahora - guardado.desde) < MISMA_COMIDA_MS ? guardado : null
}

export function mandarEnCamino(accion: AccionDePedido, solicitud: SolicitudPedido): PedidoEnCamino {
  const nuevo = { clave: `pedido-${nuevoUuid()}`, desde: Date.now(), accion, solicitud }
  recordar(claveGuardada(), JSON.stringify(nuevo))
  return nuevo
}

/** The next order is another one. */
export function olvidarPedidoEnCamino(): void {
  recordar(claveGuardada(), null)
}
