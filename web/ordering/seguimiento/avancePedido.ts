/** How far an order is in each state. One that is not named here has only just arrived. */
export const PASOS_ESTADO: Readonly<Record<string, number>> = {
  pendiente: 0,
  preparando: 1,
  preparado: 2,
  pagado: 3,
}

export interface EntregaDelPedido {
  readonly status: 'assigned' | 'en_route' | 'delivered' | 'cancelled'
  /** Names the page on which the driver is seen coming. */
  readonly tracking_token: string | null
}

interface Avance {
  readonly terminado: boolean
  /** The step that is under way, from 0 to 3. */
  readonly paso: number
}

interface PedidoEnMarcha {
  readonly status: string
  readonly delivery?: EntregaDelPedido | null
}

/** How far an order has come. A driver may leave before the kitchen has said that it is ready. */
export function avancePedido({ status, delivery }: PedidoEnMarcha): Avance {
  if (status === 'pagado' || delivery?.status === 'delivered') return { terminado: true, paso: 3 }
  const deCocina = Object.hasOwn(PASOS_ESTADO, status) ? (PASOS_ESTADO[status] ?? 0) : 0
  return { terminado: false, paso: Math.max(deCocina, delivery?.status === 'en_route' ? 2 : 0) }
}

/** Whether nothing more will come of it. */
export const haAcabado = (pedido: PedidoEnMarcha): boolean =>
  pedido.status === 'cancelado' || avancePedido(pedido).terminado
