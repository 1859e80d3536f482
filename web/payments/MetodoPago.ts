/** How one payment line was paid. */
export type MetodoPago = 'efectivo' | 'tarjeta' | 'transferencia' | 'app'

/** How an order was paid: one of the lines' methods, or several of them. */
export type MetodoCobro = MetodoPago | 'mixto'

/** By what sales are counted: also the card on the site. */
export type MetodoDeVenta = MetodoPago | 'tarjeta_web'

export interface LineaPago {
  metodo: MetodoPago
  monto: number
  /** Authorisation of the terminal or tracking key of the transfer, at most 120 characters. */
  referencia?: string
  /** The payment was taken without network. */
  offline?: true
}
