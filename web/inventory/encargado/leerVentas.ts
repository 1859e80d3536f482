import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { PedidoVendido } from '@/inventory/cuentas/CuentaVendida.ts'
import { type Periodo, rangoDe } from '@/inventory/encargado/periodoEncargado.ts'

export type PedidoEncargado = PedidoVendido & {
  readonly paid_online: boolean
  readonly items: readonly Pick<
    Fila<'order_items'>,
    'id' | 'product_name' | 'quantity' | 'subtotal' | 'notes'
  >[]
}

/** The period's orders, or those of them that are named. */
export async function leerVentas(
  branchId: string,
  periodo: Periodo,
  nombrados?: ReadonlySet<string>,
): Promise<PedidoEncargado[]> {
  const { desde, hasta } = rangoDe(periodo)
  const consulta = clienteBackend
    .from('orders')
    .select(
      `id, status, is_takeaway, table_id, paid_at, paid_online, total, discount_amount, tips, payment_method, created_at,
       source, order_type, order_number, customer_name, is_call_center,
       restaurant_tables(table_number), items:order_items(id, product_name, quantity, subtotal, notes)`,
    )
    .eq('branch_id', branchId)
    .gte('created_at', desde.toISOString())
    .lte('created_at', hasta.toISOString())
    .order('created_at')
    .order('id')
    .order('orden', { referencedTable: 'items' })
    .abortSignal(limiteDeEspera())
  const { data } = await (nombrados ? consulta.in('id', [...nombrados]) : consulta).throwOnError()
  return data
}
