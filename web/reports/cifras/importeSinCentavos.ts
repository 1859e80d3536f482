import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'

/** Totals of a period, in which nobody looks for cents. Half a peso counts as one. */
export function importeSinCentavos(importe: number): string {
  return formatearMoneda(Math.round(importe), { decimals: 0 })
}
