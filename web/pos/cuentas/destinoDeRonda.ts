import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

/** Where a round goes. */
type DestinoDeRonda =
  | { readonly tipo: 'nuevo' }
  | { readonly tipo: 'pedido'; readonly pedido: PedidoAbierto }
  /** The round was composed for guests whose order has been charged or cancelled since, or moved to another table. */
  | {
      readonly tipo: 'cerrado'
      readonly conOtraCuenta: boolean
      readonly mudado: PedidoAbierto | null
    }

interface Composicion {
  /** The table that orders; null for an order that leaves the restaurant. */
  readonly mesaId: string | null
  /** What was open for these guests when somebody began; nothing for a round that begins an order. */
  readonly vistos: readonly string[]
  /** The ids that orders made without network got when they arrived, by those that they had before. */
  readonly idsNuevos: Readonly<Record<string, string>>
  readonly pedidos: readonly PedidoAbierto[]
  /** The open orders at the table. */
  readonly deLaMesa: readonly PedidoAbierto[]
  /** Somebody has read that the order is closed or elsewhere, and sends the round again. */
  readonly avisado: boolean
}

/**
 * Where a round goes. Never to an order that it was not composed for: whoever sits at the table now did not order it.
 */
export function destinoDeRonda({
  mesaId,
  vistos,
  idsNuevos,
  pedidos,
  deLaMesa,
  avisado,
}: Composicion): DestinoDeRonda {
  if (vistos.length === 0) return { tipo: 'nuevo' }
  const idDe = (id: string) => idsNuevos[id] ?? id
  const suyos = new Set(vistos.map(idDe))
  const abierto = pedidos.find(({ id }) => suyos.has(idDe(id)))
  // A delivery that has left stays open until it is paid, and takes nothing more: that is what the waiter has read.
  const pedido = avisado && !mesaId ? undefined : abierto
  if (pedido && (!mesaId || pedido.table_id === mesaId)) return { tipo: 'pedido', pedido }
  const conOtraCuenta = deLaMesa.length > 0
  return avisado && !conOtraCuenta
    ? { tipo: 'nuevo' }
    : { tipo: 'cerrado', conOtraCuenta, mudado: (!avisado && pedido) || null }
}
