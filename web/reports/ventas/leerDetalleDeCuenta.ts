import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conFirma, leerNombres } from '@/core/sucursal/leerNombres.ts'

export type PedidoDetallado = Awaited<ReturnType<typeof leerDetalleDeCuenta>>[number]

/** What was ordered on an account, order by order, and what was taken off it again. */
export async function leerDetalleDeCuenta(pedidos: readonly string[]) {
  const { data } = await clienteBackend
    .from('orders')
    .select(
      `id, created_at, total, discount_amount, discount_reason, delivery_fee,
       order_items(id, product_id, product_name, quantity, unit_price, subtotal, notes),
       voided_order_items(id, product_name, quantity, subtotal, void_reason, quien)`,
    )
    .in('id', [...pedidos])
    .order('created_at')
    .order('id')
    .order('orden', { referencedTable: 'order_items' })
    .order('id', { referencedTable: 'voided_order_items' })
    .throwOnError()
  const nombres = await leerNombres(
    data.flatMap(({ voided_order_items: anulados }) => anulados.flatMap(({ quien }) => quien ?? [])),
  )
  return data.map((pedido) => ({
    ...pedido,
    voided_order_items: pedido.voided_order_items.map((anulado) => ({
      ...anulado,
      void_reason: conFirma(anulado.void_reason, nombres.get(anulado.quien ?? '')),
    })),
  }))
}
