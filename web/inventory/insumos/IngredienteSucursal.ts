import type { Fila } from '@/core/backend/Fila.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

export type Ingrediente = Fila<'ingredients'>
export type Unidad = Ingrediente['unit']

/** An ingredient with what the chosen branch has of it and the minimum that counts there. */
export type IngredienteSucursal = Ingrediente & { readonly supplier: { readonly name: string } | null }

type ExistenciaSucursal = Pick<Fila<'branch_stock'>, 'ingredient_id' | 'current_stock' | 'min_stock_alert'>

/** In the order of every list of units. */
export const etiquetasUnidad: Readonly<Record<Unidad, string>> = {
  kg: 'Kilogramos',
  g: 'Gramos',
  L: 'Litros',
  ml: 'Mililitros',
  pza: 'Piezas',
  hoja: 'Hojas',
  unidad: 'Unidades',
}

export const OPCIONES_UNIDAD = Object.entries(etiquetasUnidad).map(([valor, etiqueta]) => ({
  valor,
  etiqueta,
})) as readonly OpcionDeSelector<Unidad>[]

export const etiquetasTipoIngrediente: Readonly<Record<Ingrediente['type'], string>> = {
  base: 'Base',
  prepared: 'Preparado',
  compound: 'Compuesto',
}

/** Where the branch has no row of an ingredient, it has none of it and keeps to the restaurant's minimum. */
export function enSucursal(
  ingredientes: readonly IngredienteSucursal[],
  existencias: readonly ExistenciaSucursal[],
): IngredienteSucursal[] {
  const propias = new Map(existencias.map((existencia) => [existencia.ingredient_id, existencia]))
  return ingredientes.map((ingrediente) => {
    const propia = propias.get(ingrediente.id)
    return {
      ...ingrediente,
      current_stock: propia?.current_stock ?? 0,
      min_stock_alert: propia?.min_stock_alert ?? ingrediente.min_stock_alert,
    }
  })
}

export function estaBajo({
  current_stock,
  min_stock_alert,
}: Pick<IngredienteSucursal, 'current_stock' | 'min_stock_alert'>): boolean {
  return Boolean(min_stock_alert) && current_stock <= (min_stock_alert ?? 0)
}

/** Low, or sold beyond what was there. */
export const haceFalta = (ingrediente: IngredienteSucursal) =>
  estaBajo(ingrediente) || ingrediente.current_stock < 0

/** Whether a part of what is bought goes into the bin. */
export function tieneMerma({ type, yield_factor }: Pick<Ingrediente, 'type' | 'yield_factor'>): boolean {
  return type === 'base' && yield_factor < 1
}
