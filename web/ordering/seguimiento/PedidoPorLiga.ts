import type { EntregaDelPedido } from '@/ordering/seguimiento/avancePedido.ts'

/** What an order's link shows to whoever has it. */
export interface PedidoPorLiga {
  readonly order_number?: string | number | null
  readonly order_type: string
  readonly status: string
  readonly customer_name?: string | null
  readonly promised_at?: string | null
  readonly delivery_fee?: number | null
  readonly total: number
  readonly discount_amount?: number | null
  readonly paid_online?: boolean | null
  /** What is left to pay when the food is handed over. */
  readonly por_pagar?: number | null
  /** It was paid when the branch took no orders any more, and nobody there has looked at it yet. */
  readonly por_confirmar?: boolean
  /** What has gone or goes back to the card with which it was paid. */
  readonly devuelto?: number | null
  readonly branch?: {
    readonly name?: string | null
    readonly address?: string | null
    readonly timezone?: string | null
  } | null
  readonly delivery?: EntregaDelPedido | null
  readonly items?: readonly { readonly qty: number; readonly name: string }[]
}
