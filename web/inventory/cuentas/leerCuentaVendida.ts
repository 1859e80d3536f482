import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { agruparVentas, type CuentaVendida } from '@/inventory/cuentas/CuentaVendida.ts'

/** What an account has become since a list showed it; null when none of its orders counts any more. */
export async function leerCuentaVendida({ orders }: CuentaVendida): Promise<CuentaVendida | null> {
  const { data } = await clienteBackend
    .from('orders')
    .select(
      `id, status, is_takeaway, table_id, paid_at, total, discount_amount, tips, payment_method, created_at,
       source, order_type, order_number, customer_name, is_call_center, restaurant_tables(table_number)`,
    )
    .in(
      'id',
      orders.map(({ id }) => id),
    )
    .order('created_at')
    .order('id')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return agruparVentas(data)[0] ?? null
}
