import { nuevaClave } from '@/pos/cobro/cobroCaja.ts'
import type { DescuentoAplicado } from '@/pos/cobro/DescuentoAplicado.ts'
import type { ClienteDomicilio } from '@/pos/domicilio/ClienteDomicilio.ts'
import type { LineaTicket, ModoTicket } from '@/pos/ticket/LineaTicket.ts'

export interface MesaElegida {
  readonly id: string
  readonly numero: number
  /** What its guests had open when the table was chosen. */
  readonly pedidos?: readonly string[]
}

/** The order that the cashier is putting together. It lives in the screen's memory until it is sent or cleared. */
export interface Ticket {
  /**
   * The key under which the backend makes this order, once. Content that changed is another order; who it is for may
   * change without making it one.
   */
  readonly clave: string
  readonly lineas: readonly LineaTicket[]
  readonly modo: ModoTicket
  readonly mesa: MesaElegida | null
  readonly notas: string
  readonly descuento: DescuentoAplicado | null
  readonly cliente: ClienteDomicilio | null
  /** What the branch asks for a delivery. */
  readonly envio: number
}

type Contenido = Partial<Omit<Ticket, 'clave'>>

export function ticketVacio(modo: ModoTicket = 'comedor'): Ticket {
  return {
    clave: nuevaClave('pedido'),
    lineas: [],
    modo,
    mesa: null,
    notas: '',
    descuento: null,
    cliente: null,
    envio: 0,
  }
}

/**
 * The ticket with other content, and then with another key. Guests at a table are not the customer of a delivery that was
 * begun before: the panel shows none there, and their purchase would count as that customer's.
 */
export function conContenido(ticket: Ticket, cambios: Contenido): Ticket {
  const { cliente: _, envio: __, ...delPedido } = cambios
  const esOtro = Object.entries(delPedido).some(
    ([campo, valor]) => ticket[campo as keyof typeof delPedido] !== valor,
  )
  const { modo, cliente, envio } = { ...ticket, ...cambios }
  return {
    ...ticket,
    ...cambios,
    cliente: modo === 'comedor' ? null : cliente,
    envio: modo === 'delivery' ? envio : 0,
    ...(esOtro && { clave: nuevaClave('pedido') }),
  }
}

/**
 * Empty for the next customer, but for what was added and chosen while the order was on its way: that is the next
 * customer's already. Nobody stays in delivery mode without a customer to deliver to.
 */
export function trasEnviar(enviado: Ticket, actual: Ticket): Ticket {
  const piezas = new Map(enviado.lineas.map(({ id, quantity }) => [id, quantity]))
  const lineas = actual.lineas
    .map((linea) => ({ ...linea, quantity: linea.quantity - (piezas.get(linea.id) ?? 0) }))
    .filter(({ quantity }) => quantity > 0)
  const cliente = actual.cliente === enviado.cliente ? null : actual.cliente
  const modo = actual.modo === 'delivery' && !cliente ? 'para_llevar' : actual.modo
  return {
    clave: nuevaClave('pedido'),
    lineas,
    modo,
    mesa: actual.mesa === enviado.mesa ? null : actual.mesa,
    notas: actual.notas === enviado.notas ? '' : actual.notas,
    descuento: actual.descuento === enviado.descuento ? null : actual.descuento,
    cliente,
    envio: modo === 'delivery' ? actual.envio : 0,
  }
}
