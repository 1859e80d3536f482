/*
 * Writes money in whole units, so 1234.6 becomes $1,235, and a missing amount counts as 0. A map
 * of currencies has each entry written this way and joined into one line.
 */
import type { MontosPorMoneda } from '@/platform/console/RespuestasPlataforma.ts'

/** An amount in whole units, each in its restaurant's own currency. */
export function monedaPlataforma(monto: number | null | undefined, moneda = 'MXN'): string {
  const entero = { maximumFractionDigits: 0 }
  try {
    return new Intl.NumberFormat('es-MX', { style: 'currency', currency: moneda, ...entero }).format(
      monto ?? 0,
    )
  } catch {
    // Intl throws a RangeError on a malformed currency code; the amount is still shown, with the
    // code as it stands.
    return `${new Intl.NumberFormat('es-MX', entero).format(monto ?? 0)} ${moneda}`
  }
}

export function montosPorMoneda(montos: MontosPorMoneda | null | undefined): string {
  const escritos = Object.entries(montos ?? {}).map(([moneda, monto]) => monedaPlataforma(monto, moneda))
  // An empty map joins to an empty text, which gives way to the dash.
  return escritos.join(' · ') || '—'
}
