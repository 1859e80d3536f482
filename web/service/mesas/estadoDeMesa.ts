import type { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

export type EstadoMesa = keyof typeof estadosDeMesa

/** What the table's open orders tell; the state stored with the table may lag behind. */
export function estadoDeMesa(
  pedidos: readonly Pick<PedidoAbierto, 'id' | 'status'>[],
  terminados: ReadonlySet<string>,
): EstadoMesa {
  if (pedidos.length === 0) return 'libre'
  // A table that has ordered nothing but beer waits for no kitchen, and has nothing to be fetched there either.
  const algoListo = pedidos.some(({ status }) => status === 'preparado')
  return algoListo && pedidos.every(({ id }) => terminados.has(id)) ? 'lista' : 'ocupada'
}
