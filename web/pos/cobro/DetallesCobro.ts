import type { LineaPago, MetodoCobro } from '@/payments/MetodoPago.ts'
import type { TipoDescuento } from '@/pos/cobro/DescuentoAplicado.ts'

/** What the payment dialog hands to the charge. Amounts are money. */
export interface DetallesCobro {
  readonly method: MetodoCobro
  readonly referencia?: string
  /** The parts of a split payment. */
  readonly partes?: readonly LineaPago[]
  /** What the customer had paid before, for a charge that was refused; `method` tells how the rest is paid. */
  readonly yaPagado?: readonly LineaPago[]
  readonly tips: number
  /** What the cashier hands back, once the sale is recorded. */
  readonly cambio?: number
  readonly discountAmount: number
  readonly discountType: TipoDescuento | null
  readonly discountReason: string | null
  readonly discountPin?: string
  /** The customer whom the club has found: his number may be another one's, too. */
  readonly clienteId?: string
  readonly clienteTelefono?: string
  readonly clienteNombre?: string
  readonly aceptaPromos?: boolean
  readonly clubMonto?: number
  readonly clubAutorizacion?: string
  readonly clubInscribir?: true
}

/** What a printed bill shows besides the products. */
export interface ImportesCuenta {
  readonly descuento: number
  readonly motivoDescuento: string | null
  /** What a loyalty balance pays. */
  readonly saldo: number
  readonly propina: number
}
