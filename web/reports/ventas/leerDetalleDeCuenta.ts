import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteSinCopia } from '@/core/conexion/limiteDeEspera.ts'

export type PedidoDetallado = Awaited<ReturnType<typeof leerDetalleDeCuenta>>[number]

/** What was ordered on an account, order by order, and what was taken off it again. */
export async function leerDetalleDeCuenta(pedidos: readonly string[]) {
  const { data } = await clienteBackend
    .from('orders')
    .select(
      `id, created_at, total, discount_amount, discount_reason, delivery_fee,
       order_items(id, product_id, product_name, quantity, unit_price, subtotal, notes),
       voided_order_items(id, product_name, quantity, subtotal, void_reason)`,
    )
    .in('id', [...pedidos])
    .order('created_at')
    .order('id')
    .order('orden', { referencedTable: 'order_items' })
    .order('id', { referencedTable: 'voided_order_items' })
    .abortSignal(limiteSinCopia())
    .throwOnError()
  return data
}
