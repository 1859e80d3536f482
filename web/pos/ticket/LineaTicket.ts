import type { PiezaArmada } from '@/menu/armado/Armado.ts'

/** One line of the ticket that the cashier is building. */
export interface LineaTicket {
  readonly id: string
  readonly product_id: string
  readonly name: string
  readonly quantity: number
  readonly unit_price: number
  readonly notes?: string
  readonly protein_id?: string | null
  readonly promo_id?: string
  /** What was chosen for a tray or combo. */
  readonly armado?: readonly PiezaArmada[]
  /** Shared by the lines of one added promotion, which are sold together or not at all. */
  readonly promo_grupo?: string
}

/** The vocabulary of the till; `tipoPedidoRpc` turns it into the backend's. */
export type ModoTicket = 'comedor' | 'para_llevar' | 'delivery'

export type TipoPedidoRpc = 'mesa' | 'para_llevar' | 'domicilio'
