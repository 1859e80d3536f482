/**
 * Whether an amount can be cash and is not a barcode that was read into the field. Without network such an opening would
 * be taken, and refused later together with every charge of the shift.
 */
export function cabeEnCaja(monto: number): boolean {
  return monto < 1_000_000_000
}
