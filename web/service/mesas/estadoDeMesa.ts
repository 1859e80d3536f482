import type { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import { todoListo } from '@/pos/cocina/todoListo.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

export type EstadoMesa = keyof typeof estadosDeMesa

/** What the table's open orders tell; the state stored with the table may lag behind. */
export function estadoDeMesa(
  pedidos: readonly Pick<PedidoAbierto, 'id' | 'status'>[],
  terminados: ReadonlySet<string>,
): EstadoMesa {
  if (pedidos.length === 0) return 'libre'
  return todoListo(pedidos, terminados) ? 'lista' : 'ocupada'
}
