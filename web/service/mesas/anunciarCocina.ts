import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { avisar } from '@/ui/avisos.tsx'

/** Calls the waiter for what the kitchen has just finished. */
export function anunciarCocina(pedidos: readonly PedidoAbierto[]): void {
  // Browsers refuse sounds on a page that nobody has touched yet.
  void new Audio('/sounds/sonidococina.mp3').play().catch(() => {})
  avisar.nota('Cocina terminó', { lista: lugaresDe(pedidos) })
}

/** Each table once; all that leaves the restaurant is one place. */
export function lugaresDe(
  pedidos: readonly Pick<PedidoAbierto, 'is_takeaway' | 'restaurant_tables'>[],
): string[] {
  const lugares = pedidos.map(({ is_takeaway, restaurant_tables }) =>
    restaurant_tables && !is_takeaway ? `Mesa ${restaurant_tables.table_number}` : 'Para llevar',
  )
  return [...new Set(lugares)]
}
