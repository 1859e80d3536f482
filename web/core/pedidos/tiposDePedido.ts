import type { RasgosDeCuenta } from '@/core/pedidos/rasgosDeCuenta.ts'

/** What the team calls each kind of order, by its `order_type`. Guests read it from their side: they fetch, or receive. */
export const tiposDePedido = {
  dine_in: 'Comedor',
  pickup: 'Para llevar',
  delivery: 'Domicilio',
} as const

/** As a title, on a button or in a list. */
export const PARA_LLEVAR = 'Para Llevar'

/** What the team calls an account. `sinNumero` stands for a table that nobody knows any more. */
export function nombreDeCuenta(
  { orderType, isTakeaway, tableNumber }: Pick<RasgosDeCuenta, 'orderType' | 'isTakeaway' | 'tableNumber'>,
  sinNumero = 'Mesa -',
): string {
  if (orderType === 'delivery') return tiposDePedido.delivery
  if (isTakeaway) return PARA_LLEVAR
  return tableNumber ? `Mesa ${tableNumber}` : sinNumero
}
