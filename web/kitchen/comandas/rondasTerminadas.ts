import { agrupar } from '@/core/colecciones/agrupar.ts'
import type { PedidoCocina, RondaTerminada } from '@/kitchen/comandas/ComandaPantalla.ts'

const MAXIMO = 20

/** The rounds that have left the screen because their dishes were crossed off, the last one first. */
export function rondasTerminadas(
  pedidos: readonly PedidoCocina[],
  enPantalla: ReadonlySet<string>,
): RondaTerminada[] {
  return pedidos
    .flatMap((pedido) => {
      const { order_number, order_type, source } = pedido
      return [...agrupar(pedido.order_items, ({ batch_id }) => batch_id)].flatMap(([batch_id, items]) => {
        const horas = items.flatMap(({ tachado }) => tachado?.crossed_at ?? [])
        if (!batch_id || horas.length === 0 || enPantalla.has(batch_id)) return []
        return {
          batch_id,
          completed_at: horas.sort().at(-1) ?? '',
          table_number: pedido.restaurant_tables?.table_number ?? null,
          is_takeaway: pedido.is_takeaway ?? false,
          order_number,
          order_type,
          source,
          item_count: items.length,
        }
      })
    })
    .sort((una, otra) => (una.completed_at < otra.completed_at ? 1 : -1))
    .slice(0, MAXIMO)
}
