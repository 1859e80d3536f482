import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

/** Where a round goes. */
export type DestinoDeRonda =
  | { readonly tipo: 'nuevo' }
  | { readonly tipo: 'pedido'; readonly pedido: PedidoAbierto }
  /** The round was composed for guests whose order has been charged or cancelled since. */
  | { readonly tipo: 'cerrado'; readonly conOtraCuenta: boolean }

interface Composicion {
  /** The order that was open when the waiter began; none for a round that begins one. */
  readonly pedidoId: string | null
  /** The ids that orders made without network got when they arrived, by those that they had before. */
  readonly idsNuevos: Readonly<Record<string, string>>
  readonly pedidos: readonly PedidoAbierto[]
  /** The open orders at the table. */
  readonly deLaMesa: readonly PedidoAbierto[]
  /** The waiter has read that the order is closed, and sends the round again. */
  readonly avisado: boolean
}

/**
 * Where a round goes. Never to an order that it was not composed for: whoever sits at the table now did not order it.
 */
export function destinoDeRonda({
  pedidoId,
  idsNuevos,
  pedidos,
  deLaMesa,
  avisado,
}: Composicion): DestinoDeRonda {
  if (!pedidoId) return { tipo: 'nuevo' }
  const idDe = (id: string) => idsNuevos[id] ?? id
  const pedido = pedidos.find(({ id }) => idDe(id) === idDe(pedidoId))
  if (pedido) return { tipo: 'pedido', pedido }
  const conOtraCuenta = deLaMesa.length > 0
  return avisado && !conOtraCuenta ? { tipo: 'nuevo' } : { tipo: 'cerrado', conOtraCuenta }
}
