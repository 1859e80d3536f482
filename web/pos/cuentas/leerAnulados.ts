/*
 * Gathers the lines voided from an account's orders out of two sources: the backend's rows first,
 * then the voids waiting in this device's queue, mapped to the same shape.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { pedidosOfflinePendientes, porEnviar } from '@/pos/cola/consultasCola.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

/** A line that was taken off the account. */
export type RenglonAnulado = Pick<
  Fila<'voided_order_items'>,
  'id' | 'product_name' | 'quantity' | 'unit_price' | 'subtotal' | 'void_reason'
>

/** What was taken off an account, those voids included that only this till knows yet. */
export async function leerAnulados(
  { orders }: CuentaAbierta,
  ops: readonly OperacionCola[],
): Promise<RenglonAnulado[]> {
  const soloAqui = pedidosOfflinePendientes(ops)
  // Orders that exist only in the queue have no rows to ask for; their voids come from the queue
  // part, which gets all ids.
  const conocidos = orders.map(({ id }) => id).filter((id) => !soloAqui.has(id))
  return [
    ...(await leerGuardados(conocidos)),
    ...anuladosEnCola(
      orders.map(({ id }) => id),
      ops,
    ),
  ]
}

async function leerGuardados(pedidos: readonly string[]): Promise<RenglonAnulado[]> {
  // Without a connection or any known order no request is made, and only queued voids are shown.
  if (pedidos.length === 0 || !leerConexion().enLinea) return []
  const { data } = await clienteBackend
    .from('voided_order_items')
    .select('*')
    .in('order_id', pedidos)
    .order('voided_at')
  return data ?? []
}

/**
 * Only voids still to be sent are taken. `lugar` keeps ids distinct when one item was voided
 * twice, and the subtotal is computed here: 3 at 12.50 give 37.50.
 */
function anuladosEnCola(pedidos: readonly string[], ops: readonly OperacionCola[]): RenglonAnulado[] {
  return ops
    .flatMap((op) => (op.tipo === 'cancelar_item' && porEnviar(op) ? [op.payload] : []))
    .filter(({ order_id }) => pedidos.includes(order_id))
    .map(({ item_id, nombre, cantidad, unit_price, reason }, lugar) => ({
      id: `cola-${item_id}-${lugar}`,
      product_name: `${nombre} (por sincronizar)`,
      quantity: cantidad,
      unit_price,
      subtotal: redondearCentavos(unit_price * cantidad),
      void_reason: reason,
    }))
}
