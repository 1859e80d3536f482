/*
 * Reads the ingredients and one branch's stock rows side by side and has enSucursal join them.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { enSucursal, type IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'

/** The ingredients with the branch's stock, or an error: without the branch's own rows, every stock would read 0. */
export async function leerIngredientesSucursal(branchId: string | null): Promise<IngredienteSucursal[]> {
  // Both requests share one limit, so neither gets a wait of its own.
  const limite = limiteDeEspera()
  // With no branch the second half is an empty list, and enSucursal then gives each ingredient a
  // stock of 0.
  const [ingredientes, existencias] = await Promise.all([
    clienteBackend
      .from('ingredients')
      .select('*, supplier:suppliers(name)')
      .order('name')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
    branchId
      ? clienteBackend
          .from('branch_stock')
          .select('ingredient_id, current_stock, min_stock_alert')
          .eq('branch_id', branchId)
          .abortSignal(limite)
          .throwOnError()
      : { data: [] },
  ])
  return enSucursal(ingredientes.data, existencias.data)
}
