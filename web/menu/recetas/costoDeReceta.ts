import type { Fila } from '@/core/backend/Fila.ts'

/** An ingredient as a recipe needs it. Quantities are in its unit, and its cost is that of one such unit as bought. */
export type Insumo = Pick<Fila<'ingredients'>, 'id' | 'name' | 'unit' | 'cost_per_unit' | 'yield_factor'>

export interface Ingrediente {
  readonly ingredient_id: string
  readonly quantity: number
}

/** What one usable unit costs: of what is bought, a part goes into the bin. */
function costoUnitario({ cost_per_unit, yield_factor }: Insumo): number {
  const costo = Number(cost_per_unit ?? 0)
  const rendimiento = Number(yield_factor ?? 0)
  return rendimiento > 0 ? costo / rendimiento : costo
}

export function costoDeReceta(
  ingredientes: readonly Ingrediente[],
  insumos: ReadonlyMap<string, Insumo>,
): number {
  return ingredientes.reduce((suma, { ingredient_id, quantity }) => {
    const insumo = insumos.get(ingredient_id)
    return insumo ? suma + Number(quantity) * costoUnitario(insumo) : suma
  }, 0)
}

/** The share of the price that the ingredients leave, in percent. */
export function margen(precio: number, costo: number): number {
  return precio > 0 ? ((precio - costo) / precio) * 100 : 0
}
