/*
 * Reads the conversions together with the ingredients that go in and the one that comes out.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { Ingrediente } from '@/inventory/insumos/IngredienteSucursal.ts'

/** How raw ingredients become a prepared one. */
export type Conversion = Fila<'ingredient_conversions'> & {
  /**
   * Can be null, so readers need a fallback for name and unit.
   */
  readonly source_ingredient: Ingrediente | null
  readonly result_ingredient: Ingrediente | null
  readonly inputs: readonly {
    readonly id: number
    readonly ingredient_id: string
    readonly quantity: number
    readonly ingredient: Ingrediente
  }[]
}

export async function leerConversiones(): Promise<Conversion[]> {
  // Two foreign keys lead from this table to ingredients, so each embedding has to name its own or
  // the request would be ambiguous. Sorting by id after created_at settles ties, and inputs keep a
  // fixed order too.
  const { data } = await clienteBackend
    .from('ingredient_conversions')
    .select(
      `*, source_ingredient:ingredients!ingredient_conversions_source_ingredient_id_fkey(*),
       result_ingredient:ingredients!ingredient_conversions_result_ingredient_id_fkey(*),
       inputs:conversion_inputs(id, ingredient_id, quantity, ingredient:ingredients(*))`,
    )
    .order('created_at')
    .order('id')
    .order('id', { referencedTable: 'inputs' })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}
