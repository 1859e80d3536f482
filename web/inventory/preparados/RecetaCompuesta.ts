/*
 * Reads the compound recipes together with the ingredient that each makes and the ones that go
 * into it, in a single request.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { Ingrediente } from '@/inventory/insumos/IngredienteSucursal.ts'

/** How ingredients of any kind are mixed into a compound one, a batch at a time. */
export type RecetaCompuesta = Fila<'compound_recipes'> & {
  readonly result_ingredient: Ingrediente | null
  readonly ingredients: readonly {
    readonly id: number
    readonly ingredient_id: string
    readonly quantity: number
    readonly ingredient: Ingrediente
  }[]
}

/**
 * The foreign key is named because recipes reach `ingredients` both directly and through their
 * lines. Ordering by `id` after `created_at` settles ties, so rows keep their places between
 * reads. Errors are thrown.
 */
export async function leerRecetasCompuestas(): Promise<RecetaCompuesta[]> {
  const { data } = await clienteBackend
    .from('compound_recipes')
    .select(
      `*, result_ingredient:ingredients!compound_recipes_result_ingredient_id_fkey(*),
       ingredients:compound_recipe_ingredients(id, ingredient_id, quantity, ingredient:ingredients(*))`,
    )
    .order('created_at')
    .order('id')
    .order('id', { referencedTable: 'ingredients' })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}
