import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

/** The order of a payment, once the card service has confirmed it. */
export interface PedidoPagado {
  readonly order_id: string | null
  readonly public_token: string | null
  readonly amount: number
  /** Somebody of the restaurant tries its site: nobody has bought anything. */
  readonly prueba: boolean
  /** No order will come of this payment. */
  readonly sin_pedido?: boolean
}

export const leerPagado = (p: string, deInvitado: boolean): Promise<Partial<PedidoPagado>> =>
  deInvitado
    ? llamarApiPublica('guest_checkout_status', { params: { p } })
    : llamarApiCliente('checkout_status', { params: { p } })
