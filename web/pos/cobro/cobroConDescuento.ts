import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { necesitaPin } from '@/pos/sincronizacion/operacionesPorSubir.ts'

/**
 * The refused charge whose discount the customer has been given: without it he would pay that part after all. Where the PIN
 * was wrong, nobody has allowed the discount.
 */
export function cobroConDescuento(
  cobros: readonly OperacionCola<'cobrar'>[],
): OperacionCola<'cobrar'> | undefined {
  return cobros.findLast((op) => op.payload.descuento > 0 && !necesitaPin(op))
}
