import type { Fila } from '@/core/backend/Fila.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

/** A line of an open order; `offline` marks one that only this device knows. */
export type RenglonPedido = Pick<
  Fila<'order_items'>,
  | 'id'
  | 'product_id'
  | 'product_name'
  | 'quantity'
  | 'unit_price'
  | 'subtotal'
  | 'notes'
  | 'promo_id'
  | 'batch_id'
  | 'created_at'
> & {
  readonly promo_grupo: string | null
  readonly offline?: true
}

/** An open order with its lines, from the backend, from the stored copy or from the queue. */
export type PedidoAbierto = Pick<
  Fila<'orders'>,
  | 'id'
  | 'branch_id'
  | 'table_id'
  | 'is_takeaway'
  | 'status'
  | 'total'
  | 'delivery_fee'
  | 'created_at'
  | 'source'
  | 'order_type'
  | 'is_call_center'
  | 'customer_id'
  | 'customer_name'
  | 'customer_phone'
  | 'customer_address'
  | 'order_number'
  | 'paid_online'
  | 'discount_amount'
  | 'discount_reason'
  | 'club_usado'
  | 'notes'
  | 'waiter_id'
  | 'driver_id'
  | 'guests'
> & {
  readonly order_items: readonly RenglonPedido[]
  readonly restaurant_tables: { readonly table_number: number } | null
  /** The voids that have arrived, by the device's id of each. */
  readonly voided_order_items?: readonly { readonly op_id: string | null }[]
  /** The order exists only in the queue, or the queue holds changes of it. */
  readonly offline?: true
}

/** What the cashier charges at once: all open orders of a table, or one takeaway or delivery order. */
export interface CuentaAbierta {
  /** `table-<id>` or `takeaway-<order id>`. */
  readonly key: string
  readonly tableId: string | null
  readonly tableNumber: number | null
  readonly isTakeaway: boolean
  readonly orders: readonly PedidoAbierto[]
  readonly totalAmount: number
  readonly deliveryFeeTotal: number
  readonly itemsCount: number
  readonly oldestOrderDate: string
  readonly allReady: boolean
  readonly source: 'local' | 'web'
  readonly orderType: PedidoAbierto['order_type']
  readonly isCallCenter: boolean
  readonly paidOnline: boolean
  readonly customerName: string | null
  readonly customerPhone: string | null
  readonly customerAddress: string | null
  readonly customerId: string | null
  readonly orderId: string
  readonly orderNumber: string | null
  readonly waiterName: string | null
  /** The stored discounts without the loyalty balance, which is `clubPrevio`. */
  readonly promoDiscount: number
  readonly promoDiscountReason: string | null
  readonly clubPrevio: number
  readonly orderNotes: string | null
  readonly driverId: string | null
  /** A driver has delivered it and it still has to be charged. */
  readonly entregado: boolean
  readonly offline: boolean
  /** Charges that were refused after the customer had paid: the account is still open, and their money in the drawer. */
  readonly cobrosSinRegistrar: readonly OperacionCola<'cobrar'>[]
  /** Somebody else's charge on this device, which only that person can send. */
  readonly cobroDeOtro: OperacionCola<'cobrar'> | null
}
