import { comoSeGuarda } from '@/core/cantidades/unidades.ts'
import type { Ingrediente } from '@/inventory/insumos/IngredienteSucursal.ts'
import type { RecetaCompuesta } from '@/inventory/preparados/RecetaCompuesta.ts'
import { leerNumero } from '@/ui/leerNumero.ts'

/** The number of batches that a text says: whole ones, and at least one. */
export function lotesDe(texto: string): number {
  return Math.max(1, Math.trunc(leerNumero(texto) || 1))
}

export interface Consumo {
  readonly ingrediente: Ingrediente
  /** What ends up in the batches. */
  readonly usado: number
  /** What leaves the stock: more than is used, as a part goes into the bin. */
  readonly necesario: number
  readonly stock: number
  /** There is less than is needed, and the rest is prepared on the way, as when a dish is sold. */
  readonly sePrepara: boolean
  readonly alcanza: boolean
}

interface PlanProduccion {
  readonly hecho: number
  readonly consumos: readonly Consumo[]
  readonly alcanza: boolean
}

export function planearProduccion(
  { yield_quantity, ingredients }: Pick<RecetaCompuesta, 'yield_quantity' | 'ingredients'>,
  lotes: number,
  /** What the branch has, by ingredient. */
  existencias: ReadonlyMap<string, number>,
): PlanProduccion {
  const consumos = ingredients.map(({ ingredient, quantity }) => {
    const necesario = comoSeGuarda((quantity * lotes) / ingredient.yield_factor)
    const stock = existencias.get(ingredient.id) ?? 0
    const sePrepara = ingredient.type === 'prepared' && stock < necesario
    return {
      ingrediente: ingredient,
      usado: comoSeGuarda(quantity * lotes),
      necesario,
      stock,
      sePrepara,
      alcanza: sePrepara || stock >= necesario,
    }
  })
  return {
    hecho: comoSeGuarda(yield_quantity * lotes),
    consumos,
    alcanza: consumos.every(({ alcanza }) => alcanza),
  }
}
