import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { marcarSinConexion } from '@/core/conexion/conexion.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'

export interface PedidosLeidos {
  readonly pedidos: readonly PedidoAbierto[]
  /** Full names by user id. */
  readonly meseros: ReadonlyMap<string, string>
}

const NINGUNO: ReadonlyMap<string, string> = new Map()

/**
 * The branch's open orders, or those of them that are named, oldest first, and who took them. Null when the backend gives
 * none.
 */
export async function leerPedidosAbiertos(
  branchId: string,
  nombrados: ReadonlySet<string> | null = null,
  conocidos = NINGUNO,
): Promise<PedidosLeidos | null> {
  const consulta = clienteBackend
    .from('orders')
    .select('*, order_items (*), restaurant_tables (table_number), voided_order_items (op_id)')
    .eq('branch_id', branchId)
    .in('status', ESTADOS_ABIERTOS)
    .order('created_at')
    .order('orden', { referencedTable: 'order_items' })
  const { data, error, status } = await (nombrados ? consulta.in('id', [...nombrados]) : consulta)
  if (error) {
    // Not where the backend answers and is only too busy: each return from "off line" makes every screen of the
    // restaurant ask it again, dozens of times in a second.
    if (esErrorDeRed(error, status)) marcarSinConexion()
    return null
  }
  const ids = new Set(data.flatMap(({ waiter_id }) => waiter_id ?? []).filter((id) => !conocidos.has(id)))
  return { pedidos: data, meseros: new Map([...conocidos, ...(await leerNombres([...ids]))]) }
}

async function leerNombres(ids: readonly string[]): Promise<Map<string, string>> {
  if (ids.length === 0) return new Map()
  const { data } = await clienteBackend.from('profiles').select('user_id, full_name').in('user_id', ids)
  return new Map((data ?? []).flatMap(({ user_id, full_name }) => (full_name ? [[user_id, full_name]] : [])))
}

interface Entregas {
  /** Orders that a driver has handed over. */
  readonly pedidos: ReadonlySet<string>
  readonly asignaciones: readonly string[]
}

/** Which of these orders a driver has handed over; null when the backend does not say. */
export async function leerEntregas(pedidos: readonly PedidoAbierto[]): Promise<Entregas | null> {
  const ids = pedidos.filter(({ order_type }) => order_type === 'delivery').map(({ id }) => id)
  if (ids.length === 0) return { pedidos: new Set(), asignaciones: [] }
  const { data } = await clienteBackend
    .from('delivery_assignments')
    .select('id, order_id')
    .in('order_id', ids)
    .eq('status', 'delivered')
  return (
    data && { pedidos: new Set(data.map(({ order_id }) => order_id)), asignaciones: data.map(({ id }) => id) }
  )
}
