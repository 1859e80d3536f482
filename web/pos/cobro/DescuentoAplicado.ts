export type TipoDescuento = 'percentage' | 'fixed' | 'courtesy'

/** A discount as the cashier chose it. What it is worth depends on the amount that it is applied to. */
export interface DescuentoAplicado {
  readonly type: TipoDescuento
  /** A percentage, an amount (which may exceed what is owed), or 100 for a courtesy. */
  readonly value: number
  readonly reason: string
  /** Typed by a manager where the cashier's role may not decide alone. */
  readonly pin?: string
}
