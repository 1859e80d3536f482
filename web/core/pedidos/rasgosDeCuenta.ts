import type { Fila } from '@/core/backend/Fila.ts'

type Pedido = Pick<
  Fila<'orders'>,
  'is_takeaway' | 'source' | 'order_type' | 'order_number' | 'customer_name' | 'is_call_center'
> & { readonly restaurant_tables: { readonly table_number: number } | null }

export interface RasgosDeCuenta {
  readonly tableNumber: number | null
  readonly isTakeaway: boolean
  readonly source: Pedido['source']
  readonly orderType: Pedido['order_type']
  readonly orderNumber: string | null
  readonly customerName: string | null
  readonly isCallCenter: boolean
}

/** What an account is known by. What a customer wrote on the site outweighs what was known before. */
export function rasgosDeCuenta(pedidos: readonly [Pedido, ...Pedido[]]): RasgosDeCuenta {
  const [primero] = pedidos
  const web = pedidos.filter(({ source }) => source === 'web')
  return {
    tableNumber: primero.restaurant_tables?.table_number ?? null,
    isTakeaway: primero.is_takeaway,
    source: web.length > 0 ? 'web' : 'local',
    orderType: (web.at(-1) ?? primero).order_type,
    orderNumber: web.findLast(({ order_number }) => order_number)?.order_number ?? primero.order_number,
    customerName: web.findLast(({ customer_name }) => customer_name)?.customer_name ?? primero.customer_name,
    isCallCenter: pedidos.some(({ is_call_center }) => is_call_center),
  }
}
