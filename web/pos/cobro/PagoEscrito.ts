import type { MetodoCobro, MetodoPago } from '@/payments/MetodoPago.ts'
import type { ParteEscrita } from '@/pos/cobro/importesCobro.ts'

const NOMBRES: Record<MetodoPago, string> = {
  efectivo: 'Efectivo',
  tarjeta: 'Tarjeta',
  transferencia: 'Transferencia',
  app: 'Apps',
}
export const METODOS = Object.entries(NOMBRES).map(([valor, etiqueta]) => ({
  valor: valor as MetodoPago,
  etiqueta,
}))

/** How the customer pays, as far as the cashier has said. */
export interface PagoEscrito {
  readonly metodo: MetodoCobro | null
  /** Cash on the counter. */
  readonly recibido: string
  readonly partes: readonly ParteEscrita[]
  /** Cash on the counter for the cash part of a split payment. */
  readonly recibidoEnReparto: string
  /** What the terminal or the bank calls the payment. */
  readonly referencia: string
}

export const SIN_PAGO: PagoEscrito = {
  metodo: null,
  recibido: '',
  partes: [
    { id: 0, metodo: 'efectivo', monto: '' },
    { id: 1, metodo: 'tarjeta', monto: '' },
  ],
  recibidoEnReparto: '',
  referencia: '',
}
