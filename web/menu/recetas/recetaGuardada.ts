import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { Ingrediente, Insumo } from '@/menu/recetas/costoDeReceta.ts'

export async function leerReceta(productId: string): Promise<Ingrediente[]> {
  const { data } = await clienteBackend
    .from('product_recipes')
    .select('ingredient_id, quantity')
    .eq('product_id', productId)
    .order('orden')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}

/** The ingredients as the inventory has them at this moment. */
export async function leerInsumos(empresa: string): Promise<Insumo[]> {
  const { data } = await clienteBackend
    .from('ingredients')
    .select('id, name, unit, cost_per_unit, yield_factor')
    .eq('company_id', empresa)
    .order('name')
    .throwOnError()
  return data
}

/** Makes this the product's recipe: all of it, or nothing changes, as when it is no longer the one that was read. */
export async function guardarReceta(
  productId: string,
  ingredientes: readonly Ingrediente[],
  leidos: readonly Ingrediente[],
): Promise<void> {
  const lineas = (de: readonly Ingrediente[]) => de.map((uno) => ({ ...uno }))
  await clienteBackend
    .rpc('guardar_receta', {
      p_product: productId,
      p_lineas: lineas(ingredientes),
      p_leidas: lineas(leidos),
    })
    .abortSignal(limiteDeEspera())
    .throwOnError()
}
