/** Name under which loyalty balance stands among the discounts and payments of an order. */
export const ETIQUETA_SALDO_LEALTAD = 'Saldo de lealtad'

/** Older orders carry the name of the club in place of the label. */
export function esPagoSaldoLealtad(nombre: string | null | undefined): boolean {
  const limpio = (nombre ?? '').trim()
  return limpio === ETIQUETA_SALDO_LEALTAD || /^saldo club\b/i.test(limpio)
}
