import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'
import { recordado, recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { SolicitudPedido } from '@/ordering/checkout/solicitudPedido.ts'
import type { PlatilloPedido } from '@/site/carrito/Carrito.ts'

/** What is wrong with the order is taken away once it is mended. */
export const SOBRE_EL_PEDIDO = 'pedido-en-linea'

/** How an order is sent: with or without an account, to be paid when it is handed over or by card beforehand. */
export type AccionDePedido = 'guest_order' | 'place_order' | 'guest_stripe_checkout' | 'stripe_checkout'

export interface Envio {
  readonly accion: AccionDePedido
  readonly solicitud: SolicitudPedido
  /** Missing where an earlier version has sent it. */
  readonly de?: Persona | undefined
}

/** Whoever orders. Phones and tablets change hands. */
interface Persona {
  /** The account; a guest has none. */
  readonly cuenta?: string | undefined
  readonly nombre?: string | undefined
  readonly telefono?: string | undefined
}

/** The order that the cart will become. */
interface PedidoEnCamino {
  /** By it the backend knows the order again, from whichever tab it comes. */
  readonly clave: string
  readonly desde: number
  /** As it may have arrived, while this device has not heard that it has. */
  readonly envio?: Envio | undefined
  /** The card payment that was begun for it, and of whose end this device has not heard. */
  readonly pago?: string | undefined
  /** What that payment pays for; missing where an earlier version has begun it. */
  readonly pagando?: readonly PlatilloPedido[] | undefined
}

/** Later the same dishes are another meal. */
const MISMA_COMIDA_MS = 3 * 60 * 60 * 1000

/** What `localStorage` holds is on no disk for a minute. */
const EN_DISCO_MS = 5 * 60_000

/** What may have been paid is asked about, however late. */
const vale = ({ pago, desde }: PedidoEnCamino): boolean =>
  pago !== undefined || Math.abs(Date.now() - desde) < MISMA_COMIDA_MS

const claveGuardada = () => claveAlmacenamiento('pedido-en-camino', true)
/** The last order that this device has done with. */
const claveOlvidada = () => claveAlmacenamiento('pedido-olvidado', true)

/**
 * To be asked for when the checkout opens already: a tab learns a moment late of what another one has stored, and two that order
 * at once would each have a key of its own.
 */
export function pedidoEnCamino(): PedidoEnCamino {
  const guardado = recordadoJson(claveGuardada()) as PedidoEnCamino | null
  if (guardado && vale(guardado)) return guardado
  return guardar({ clave: `pedido-${nuevoUuid()}` })
}

export function anotarEnvio(clave: string, envio: Envio | undefined): void {
  const { pago, pagando } = pedidoEnCamino()
  guardarEnDisco({ clave, envio, pago, pagando })
}

export function anotarPago(pago: string | undefined, pagando?: readonly PlatilloPedido[]): void {
  const { clave, envio } = pedidoEnCamino()
  guardarEnDisco({ clave, envio, pago, pagando })
}

export function quienEnvia({ guest }: SolicitudPedido): Persona {
  const usuario = leerSesionGuardada()?.user
  const { full_name, phone } = usuario?.user_metadata ?? {}
  return {
    cuenta: usuario?.id,
    nombre: guest?.name ?? full_name,
    telefono: guest?.phone ?? telefonoDiezDigitos(phone),
  }
}

/** A guest who corrects his name or his number is still himself, and so is one who has made his account since. */
export function esLaMisma(antes: Persona, ahora: Persona): boolean {
  if (antes.cuenta && ahora.cuenta) return antes.cuenta === ahora.cuenta
  return antes.nombre === ahora.nombre || antes.telefono === ahora.telefono
}

/** Whether it may be told to whoever looks at the page now: what an account has ordered is for that account alone. */
export function esDeQuienMira({ envio }: PedidoEnCamino): boolean {
  const cuenta = envio?.de?.cuenta
  return !cuenta || cuenta === leerSesionGuardada()?.user.id
}

/**
 * The next order is another one. The device's store keeps this one for the case that the browser is killed now: its cart would be
 * full again, and nothing would lead a guest to what he has ordered.
 */
export function olvidarPedidoEnCamino(): void {
  const { clave, envio, pago } = pedidoEnCamino()
  if (envio || pago) recordar(claveOlvidada(), clave)
  recordar(claveGuardada(), null)
}

/** Takes up the order that a killed browser has lost with its last minute. To be awaited before it is asked about. */
export async function recuperarPedidoEnCamino(): Promise<void> {
  const copia = await leerCopia<PedidoEnCamino | null>(claveGuardada())
  if (!copia) return
  if (copia.clave === recordado(claveOlvidada()) || !vale(copia)) {
    if (Date.now() - copia.desde > EN_DISCO_MS) await guardarCopia(claveGuardada(), null)
    return
  }
  const { envio, pago } = pedidoEnCamino()
  if (!envio && !pago) recordar(claveGuardada(), JSON.stringify(copia))
}

function guardarEnDisco(pedido: Omit<PedidoEnCamino, 'desde'>): void {
  void guardarCopia(claveGuardada(), guardar(pedido))
}

function guardar(pedido: Omit<PedidoEnCamino, 'desde'>): PedidoEnCamino {
  const nuevo = { ...pedido, desde: Date.now() }
  recordar(claveGuardada(), JSON.stringify(nuevo))
  return nuevo
}
