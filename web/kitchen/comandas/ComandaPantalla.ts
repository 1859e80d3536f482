import type { Fila } from '@/core/backend/Fila.ts'

export type PlatilloCocina = Pick<
  Fila<'order_items'>,
  'id' | 'product_id' | 'product_name' | 'quantity' | 'notes' | 'batch_id' | 'created_at'
>

/** An order as the kitchen reads it. */
export interface PedidoCocina
  extends Pick<
    Fila<'orders'>,
    | 'id'
    | 'status'
    | 'order_type'
    | 'source'
    | 'is_takeaway'
    | 'is_call_center'
    | 'table_id'
    | 'order_number'
    | 'customer_id'
    | 'customer_name'
    | 'notes'
    | 'total'
    | 'paid_online'
    | 'created_at'
    | 'paid_at'
  > {
  readonly restaurant_tables: { readonly table_number: number } | null
  readonly order_items: readonly PlatilloLeido[]
}

interface PlatilloLeido extends PlatilloCocina {
  /**
   * Present when the dish was crossed off before the read. Screens go by their own list, which knows of later presses.
   */
  readonly tachado?: { readonly crossed_at: string } | null
  /** When the backend got the line; only of what was taken down without network. */
  readonly recibido_en?: string | null
}

/** What a large order from the site tells the kitchen about its customer. */
export type Placa = 'cliente_verificado' | 'cliente_nuevo'

/** What a round is known by, without its dishes. */
export interface CabezaDeComanda
  extends Pick<
    PedidoCocina,
    | 'table_id'
    | 'order_number'
    | 'is_takeaway'
    | 'is_call_center'
    | 'customer_name'
    | 'source'
    | 'order_type'
    | 'created_at'
  > {
  /** The dishes' `batch_id`, or `legacy-` and the order's id for those that have none. */
  readonly id: string
  readonly order_id: string
  readonly order_status: string
  readonly table_number: number | null
  readonly indicaciones: string
  readonly placa: Placa | null
  readonly pagada: boolean
  /** Taken down without network, by somebody who was told to call it out: it may have been made already. */
  readonly quizaAvisada?: boolean
  /** Which round of its table this is; only for what is eaten there. */
  readonly ronda?: number
}

/** One round of one order as the kitchen sees it. */
export interface ComandaPantalla extends CabezaDeComanda {
  readonly items: readonly PlatilloCocina[]
  readonly cancelados?: readonly PlatilloCancelado[]
}

/** Pieces that are not wanted any more after the kitchen had seen them. */
export interface PlatilloCancelado {
  readonly id: string
  readonly item: PlatilloCocina
  readonly cantidad: number
  readonly comanda: CabezaDeComanda
  /** Milliseconds since 1970. */
  readonly canceladoEn: number
}

/** A finished round that can be opened again. */
export interface RondaTerminada {
  readonly batch_id: string
  readonly completed_at: string
  readonly table_number: number | null
  readonly order_number: string | null
  readonly is_takeaway: boolean
  readonly order_type: string | null
  readonly source: string | null
  readonly item_count: number
}
