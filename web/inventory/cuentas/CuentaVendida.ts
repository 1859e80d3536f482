import type { Fila } from '@/core/backend/Fila.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { claveDeCuenta } from '@/core/pedidos/claveDeCuenta.ts'
import { type RasgosDeCuenta, rasgosDeCuenta } from '@/core/pedidos/rasgosDeCuenta.ts'

export type PedidoVendido = Pick<
  Fila<'orders'>,
  | 'id'
  | 'created_at'
  | 'status'
  | 'is_takeaway'
  | 'table_id'
  | 'paid_at'
  | 'payment_method'
  | 'source'
  | 'order_type'
  | 'order_number'
  | 'customer_name'
  | 'is_call_center'
  | 'total'
  | 'discount_amount'
  | 'tips'
> & { readonly restaurant_tables: { readonly table_number: number } | null }

/** What guests paid, or will pay, at once. */
export interface CuentaVendida<Pedido extends PedidoVendido = PedidoVendido> extends RasgosDeCuenta {
  readonly key: string
  /** The oldest first. */
  readonly orders: readonly [Pedido, ...Pedido[]]
  /** After discounts, without tips. */
  readonly totalAmount: number
  readonly tipsAmount: number
  readonly isClosed: boolean
  readonly paymentMethod: string | null
  readonly firstOrderDate: string
  readonly lastOrderDate: string
}

/** The accounts that orders make up, that of the latest order first. The orders come by time. */
export function agruparVentas<Pedido extends PedidoVendido>(
  pedidos: readonly Pedido[],
): CuentaVendida<Pedido>[] {
  const vigentes = pedidos.filter(({ status }) => status !== 'cancelado')
  return [...agrupar(vigentes, claveDeCuenta)]
    .map(([key, orders]) => {
      const [primero] = orders
      const lastOrderDate = (orders.at(-1) ?? primero).created_at
      const cuenta: CuentaVendida<Pedido> = {
        ...rasgosDeCuenta(orders),
        key,
        orders,
        totalAmount: orders.reduce((suma, { total, discount_amount }) => suma + total - discount_amount, 0),
        tipsAmount: orders.reduce((suma, { tips }) => suma + tips, 0),
        isClosed: primero.status === 'pagado',
        paymentMethod: primero.payment_method,
        firstOrderDate: primero.created_at,
        lastOrderDate,
      }
      return { cuenta, ultimo: Date.parse(lastOrderDate) }
    })
    .sort((una, otra) => otra.ultimo - una.ultimo)
    .map(({ cuenta }) => cuenta)
}

/** Tells an account from others of its kind: an evening has dozens that are called "Para Llevar". */
export function senasDeCuenta({ customerName, lastOrderDate }: CuentaVendida): string {
  const esDeHoy = fechaEnZona(lastOrderDate) >= jornadaActual()
  const momento = formatearFecha(lastOrderDate, {
    ...(!esDeHoy && { day: 'numeric', month: 'short' }),
    hour: 'numeric',
    minute: '2-digit',
  })
  return customerName ? `${customerName} · ${momento}` : momento
}
