import type { PedidoPorLiga } from '@/ordering/seguimiento/PedidoPorLiga.ts'

/** An order as its customer sees it. */
export interface PedidoDelCliente {
  readonly id: string
  readonly status: string
  readonly order_type: string
  readonly created_at: string
  readonly total: number
  /** The balance that paid for it included. */
  readonly discount_amount: number | null
  readonly club_usado?: number | null
  readonly delivery_fee?: number | null
  /** It was paid when the branch took no orders any more, and nobody there has looked at it yet. */
  readonly por_confirmar?: boolean
  /** What has gone or goes back to the card with which it was paid. */
  readonly devuelto?: number | null
  readonly customer_address: string | null
  readonly order_items: readonly RenglonDelCliente[]
}

export interface RenglonDelCliente {
  readonly product_id: string | null
  /** As it was sold: "Ramen (Res)". */
  readonly product_name: string
  readonly quantity: number
  readonly unit_price: number
  readonly subtotal: number
  readonly notes: string | null
}

/** One that he follows. */
export type PedidoSeguido = PedidoDelCliente &
  Pick<PedidoPorLiga, 'order_number' | 'promised_at' | 'paid_online' | 'por_pagar' | 'branch' | 'delivery'>

/** What the customer pays. */
export function totalDePedido({
  total,
  discount_amount,
}: {
  readonly total: number
  readonly discount_amount?: number | null
}): number {
  return Number(total) - Number(discount_amount ?? 0)
}
