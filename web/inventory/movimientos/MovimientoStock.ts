/*
 * Types a stock movement together with its ingredient, and derives which way it went for the list
 * to show.
 */
import type { Fila } from '@/core/backend/Fila.ts'

export type MovimientoStock = Fila<'stock_movements'> & {
  readonly ingredient: { readonly name: string; readonly unit: string } | null
}
type TipoMovimiento = MovimientoStock['movement_type']

export const etiquetasMovimiento: Readonly<Record<TipoMovimiento, string>> = {
  entrada: 'Entrada',
  salida: 'Salida',
  ajuste: 'Ajuste',
  conversion: 'Conversión',
  produccion: 'Producción',
  venta: 'Venta',
}

export type Sentido = 'entra' | 'sale' | 'igual'

export function sentidoDe({
  quantity,
  movement_type: tipo,
  previous_stock: antes,
  new_stock: despues,
}: Pick<MovimientoStock, 'quantity' | 'movement_type' | 'previous_stock' | 'new_stock'>): Sentido {
  const produjo = tipo === 'produccion'
  // A quantity above 0 outweighs the type, so a venta of 3 is 'entra'. For a produccion of 0 the
  // stocks decide: from 5 to 7 is 'entra'.
  if (quantity > 0 || tipo === 'entrada' || (produjo && despues > antes)) return 'entra'
  if (quantity < 0 || tipo === 'venta' || tipo === 'salida' || (produjo && despues < antes)) return 'sale'
  return 'igual'
}
