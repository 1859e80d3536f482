import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import type { PedidoCocina } from '@/kitchen/comandas/ComandaPantalla.ts'
import { necesitaVerificacion } from '@/kitchen/comandas/placaDePedido.ts'

// Every read throws when the backend does not answer: taken for an empty list, a failure would tell the kitchen that
// nothing is left to cook.

const HORA_MS = 3_600_000

const haceHoras = (horas: number) => new Date(ahoraServidor() - horas * HORA_MS).toISOString()

/**
 * The open orders, and those that were paid before they were eaten; where `nombrados` names some, only these. It throws also
 * when they may not be read any more: without the right to them there would seem to be none.
 */
export async function leerPedidos(
  branchId: string,
  nombrados: ReadonlySet<string> | null,
  limite: AbortSignal,
): Promise<readonly PedidoCocina[]> {
  const { data } = await clienteBackend
    .rpc('pedidos_de_cocina', { p_branch: branchId, p_pedidos: nombrados && [...nombrados] })
    .select(
      `id, status, order_type, source, is_takeaway, is_call_center, table_id, order_number, customer_id, customer_name,
       notes, total, paid_online, created_at, paid_at, restaurant_tables(table_number),
       order_items(id, product_id, product_name, quantity, notes, batch_id, created_at, recibido_en,
         tachado:kitchen_crossed_items(crossed_at))`,
    )
    .order('created_at')
    .order('id')
    .order('orden', { referencedTable: 'order_items' })
    .abortSignal(limite)
    .throwOnError()
  return data
}

/** Customers of large orders from the site who have paid before, in any branch; null when nobody could tell. */
export async function leerConCompras(
  pedidos: readonly PedidoCocina[],
  limite: AbortSignal,
): Promise<ReadonlySet<string> | null> {
  const clientes = pedidos.filter(necesitaVerificacion).flatMap(({ customer_id }) => customer_id ?? [])
  if (clientes.length === 0) return new Set()
  const { data, error } = await clienteBackend
    .rpc('clientes_con_compras', { p_clientes: [...new Set(clientes)] })
    .abortSignal(limite)
  if (error) console.error('[KDS] customer history fetch error', error)
  return data && new Set(data)
}

export async function leerTerminadas(branchId: string, limite: AbortSignal): Promise<ReadonlySet<string>> {
  const { data } = await clienteBackend
    .from('kitchen_completed_batches')
    .select('batch_id')
    .eq('branch_id', branchId)
    .gte('completed_at', haceHoras(24))
    .abortSignal(limite)
    .throwOnError()
  return new Set(data.map(({ batch_id }) => batch_id))
}

/** Which of the orders that are not open any more were cancelled; what was deleted counts as such. */
export async function leerCancelados(
  perdidos: readonly string[],
  limite: AbortSignal,
): Promise<ReadonlySet<string>> {
  const { data } = await clienteBackend
    .from('orders')
    .select('id, status')
    .in('id', perdidos)
    .abortSignal(limite)
    .throwOnError()
  const siguen = new Set(data.filter(({ status }) => status !== 'cancelado').map(({ id }) => id))
  return new Set(perdidos.filter((id) => !siguen.has(id)))
}
