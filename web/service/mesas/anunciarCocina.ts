import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { avisar } from '@/ui/avisos.tsx'

/** Calls the waiter for what the kitchen has just finished. */
export function anunciarCocina(pedidos: readonly PedidoAbierto[]): void {
  // Browsers refuse sounds on a page that nobody has touched yet.
  void new Audio('/sounds/sonidococina.mp3').play().catch(() => {})
  avisar.nota('Cocina terminó', { lista: lugaresDe(pedidos) })
}

/** Each table once; what somebody fetches is one place, and what a driver takes another. */
export function lugaresDe(
  pedidos: readonly Pick<PedidoAbierto, 'is_takeaway' | 'order_type' | 'restaurant_tables'>[],
): string[] {
  const lugares = pedidos.map(({ is_takeaway, order_type, restaurant_tables }) =>
    restaurant_tables && !is_takeaway
      ? `Mesa ${restaurant_tables.table_number}`
      : tiposDePedido[order_type === 'delivery' ? 'delivery' : 'pickup'],
  )
  return [...new Set(lugares)]
}
