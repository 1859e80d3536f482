import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodoPorIds } from '@/core/backend/traerTodo.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import type { PedidoCocina, RondaTerminada } from '@/kitchen/comandas/ComandaPantalla.ts'
import { necesitaVerificacion } from '@/kitchen/comandas/placaDePedido.ts'
import { type PedidoAbierto, rondasTerminadas } from '@/kitchen/comandas/rondasTerminadas.ts'

// Every read throws when the backend does not answer: taken for an empty list, a failure would tell the kitchen that
// nothing is left to cook.

const HORA_MS = 3_600_000
const ABIERTOS = ['pendiente', 'preparando', 'preparado'] as const

const haceHoras = (horas: number) => new Date(ahoraServidor() - horas * HORA_MS).toISOString()

/** The open orders, and those that were paid before they were eaten; where `nombrados` names some, only these. */
export async function leerPedidos(
  branchId: string,
  nombrados: ReadonlySet<string> | null,
  limite: AbortSignal,
): Promise<PedidoCocina[]> {
  const consulta = clienteBackend
    .from('orders')
    .select(
      `id, status, order_type, source, is_takeaway, is_call_center, table_id, customer_id, customer_name, notes, total,
       created_at, restaurant_tables(table_number),
       order_items(id, product_id, product_name, quantity, notes, batch_id, created_at,
         tachado:kitchen_crossed_items(order_item_id))`,
    )
    .eq('branch_id', branchId)
    .or(`status.in.(${ABIERTOS}),and(status.eq.pagado,created_at.gte.${haceHoras(3)})`)
    .order('created_at')
    .order('id')
    .order('orden', { referencedTable: 'order_items' })
    .abortSignal(limite)
  const { data } = await (nombrados ? consulta.in('id', [...nombrados]) : consulta).throwOnError()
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

/** Throws when the branch's orders may not be read any more. Without the right to them there seem to be none. */
export async function confirmarAcceso(branchId: string, limite: AbortSignal): Promise<void> {
  await clienteBackend.rpc('kds_confirmar', { p_branch: branchId }).abortSignal(limite).throwOnError()
}

export async function leerRondasTerminadas(branchId: string, limite: AbortSignal): Promise<RondaTerminada[]> {
  const { data: pedidos } = await clienteBackend
    .from('orders')
    .select('is_takeaway, order_type, source, restaurant_tables(table_number), order_items(id, batch_id)')
    .eq('branch_id', branchId)
    .is('paid_at', null)
    .in('status', ABIERTOS)
    .abortSignal(limite)
    .throwOnError()
  const ids = (pedidos satisfies PedidoAbierto[]).flatMap(({ order_items }) =>
    order_items.map(({ id }) => id),
  )
  const tachados = await traerTodoPorIds(ids, (tramo) =>
    clienteBackend
      .from('kitchen_crossed_items')
      .select('order_item_id, crossed_at')
      .in('order_item_id', tramo)
      .order('order_item_id')
      .abortSignal(limite),
  )
  return rondasTerminadas(
    pedidos,
    new Map(tachados.map(({ order_item_id, crossed_at }) => [order_item_id, crossed_at])),
  )
}
