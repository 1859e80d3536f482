import type { Fila } from '@/core/backend/Fila.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { claveDeCuenta } from '@/core/pedidos/claveDeCuenta.ts'

export type PedidoReporte = Pick<
  Fila<'orders'>,
  | 'id'
  | 'branch_id'
  | 'created_at'
  | 'status'
  | 'is_takeaway'
  | 'table_id'
  | 'paid_at'
  | 'paid_online'
  | 'payment_method'
  | 'source'
  | 'order_type'
  | 'order_number'
  | 'is_call_center'
  | 'total'
  | 'discount_amount'
  | 'tips'
> & {
  readonly restaurant_tables: { readonly table_number: number } | null
  readonly order_payments: readonly { readonly metodo: string; readonly monto: number }[]
}

interface ParteCobrada {
  readonly metodo: string
  /** Tip included. */
  readonly cobrado: number
}

/** What guests paid, or will pay, at once. */
export interface CuentaReporte {
  readonly key: string
  readonly branchId: string
  readonly tableNumber: number | null
  readonly isTakeaway: boolean
  /** The oldest first. */
  readonly orders: readonly PedidoReporte[]
  /** After discounts, without tips. */
  readonly totalAmount: number
  readonly tipsAmount: number
  readonly isClosed: boolean
  readonly paymentMethod: string | null
  readonly partes: readonly ParteCobrada[]
  readonly lastOrderDate: string
  readonly source: string
  readonly orderType: string
  readonly orderNumber: string | null
  readonly isCallCenter: boolean
}

/** The accounts that orders make up, that of the latest order first. The orders come by time. */
export function agruparCuentasReporte(pedidos: readonly PedidoReporte[]): CuentaReporte[] {
  const vigentes = pedidos.filter(({ status }) => status !== 'cancelado')
  return [...agrupar(vigentes, claveDeCuenta)]
    .map(([key, orders]) => {
      const [primero] = orders
      const web = orders.filter(({ source }) => source === 'web')
      const lastOrderDate = (orders.at(-1) ?? primero).created_at
      const cuenta: CuentaReporte = {
        key,
        branchId: primero.branch_id,
        tableNumber: primero.restaurant_tables?.table_number ?? null,
        isTakeaway: primero.is_takeaway,
        orders,
        totalAmount: orders.reduce((suma, { total, discount_amount }) => suma + total - discount_amount, 0),
        tipsAmount: orders.reduce((suma, { tips }) => suma + tips, 0),
        isClosed: primero.status === 'pagado',
        paymentMethod: metodoDe(primero),
        partes: sumarPartes(orders.filter(({ status }) => status === 'pagado').flatMap(partesDe)),
        lastOrderDate,
        source: web.length > 0 ? 'web' : primero.source,
        orderType: web.findLast(({ order_type }) => order_type)?.order_type ?? primero.order_type,
        orderNumber: web.findLast(({ order_number }) => order_number)?.order_number ?? primero.order_number,
        isCallCenter: orders.some(({ is_call_center }) => is_call_center),
      }
      return { cuenta, ultimo: Date.parse(lastOrderDate) }
    })
    .sort((una, otra) => otra.ultimo - una.ultimo)
    .map(({ cuenta }) => cuenta)
}

const metodoDe = ({ paid_online, payment_method }: PedidoReporte) =>
  paid_online ? 'tarjeta_web' : payment_method

function partesDe(pedido: PedidoReporte): ParteCobrada[] {
  const metodo = metodoDe(pedido)
  if (metodo === 'mixto' && pedido.order_payments.length > 0) {
    return pedido.order_payments.map((pago) => ({ metodo: pago.metodo, cobrado: pago.monto }))
  }
  const cobrado = pedido.total - pedido.discount_amount + pedido.tips
  return [{ metodo: metodo ?? 'sin método', cobrado }]
}

function sumarPartes(partes: readonly ParteCobrada[]): readonly ParteCobrada[] {
  if (partes.length < 2) return partes
  return [...agrupar(partes, ({ metodo }) => metodo)].map(([metodo, suyas]) => ({
    metodo,
    cobrado: suyas.reduce((suma, { cobrado }) => suma + cobrado, 0),
  }))
}
