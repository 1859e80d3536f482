import { redondearParte } from '@/core/dinero/redondearParte.ts'
import type { TipoDescuento } from '@/pos/cobro/DescuentoAplicado.ts'

/** From here on a discount has to be explained, and allowed by a manager. */
export const UMBRAL_MOTIVO = 20

/** What a discount takes from an amount; never more than there is. */
export function montoDescuento(tipo: TipoDescuento, valor: number, base: number): number {
  const montos = { courtesy: base, percentage: (base * valor) / 100, fixed: valor }
  return redondearParte(Math.min(Math.max(montos[tipo], 0), Math.max(base, 0)))
}

/**
 * The largest discount that needs neither a reason nor a manager. Rounded like discounts and like the backend's limit:
 * 20 % of 59.99 would else be more than 20 %.
 */
export function descuentoLibre(base: number): number {
  return redondearParte((base * UMBRAL_MOTIVO) / 100)
}

export function requiereMotivo(tipo: TipoDescuento, descuento: number, base: number): boolean {
  return tipo === 'courtesy' || descuento > descuentoLibre(base)
}
