interface Pedido {
  readonly id: string
  readonly status: string
  readonly is_takeaway: boolean
  readonly table_id: string | null
  readonly paid_at: string | null
}

/**
 * Names the account that an order belongs to: what guests paid at once, or will pay. An order that names no table has
 * nothing in common with the next one that names none.
 */
export function claveDeCuenta({ id, is_takeaway, table_id, status, paid_at }: Pedido): string {
  if (is_takeaway) return `takeaway-${id}`
  if (!table_id) return `order-${id}`
  return status === 'pagado' && paid_at ? `table-${table_id}-closed-${paid_at}` : `table-${table_id}-open`
}
