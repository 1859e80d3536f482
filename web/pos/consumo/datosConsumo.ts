/*
 * Stands between the consumption screens and the backend: it reads the dishes on offer and the
 * records of a branch, and shapes a written record into the arguments for registering it. It sends
 * nothing itself in that last step.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { type Consumo, type ConsumoEscrito, elegidos, type Platillo } from '@/pos/consumo/consumos.ts'

export async function leerPlatillos(companyId: string): Promise<Platillo[]> {
  // throwOnError turns a failed request into a rejected promise, so the caller's query sees an
  // error and not an empty menu.
  const { data } = await clienteBackend
    .from('products')
    .select('id, name, price')
    .eq('company_id', companyId)
    .eq('available', true)
    .order('name')
    .throwOnError()
  return data
}

/** The branch's records from a date on, the newest first. */
export function leerConsumos(branchId: string, desde: string): Promise<Consumo[]> {
  // Ordering by id as well settles the order of records created at the same instant.
  return traerTodo(() =>
    clienteBackend
      .from('internal_consumption')
      .select(
        'id, branch_id, fecha, kind, product_name, quantity, unit_price, unit_cost, person_name, reason, created_at, registro',
      )
      .gte('fecha', desde)
      .eq('branch_id', branchId)
      .order('created_at', { ascending: false })
      .order('id'),
  )
}

/** What is asked of the backend to register what was written. */
export function argumentosDeConsumo(branchId: string, { tipo, persona, motivo, seleccion }: ConsumoEscrito) {
  // Dishes with 0 are dropped by elegidos, and a reason of only spaces is sent as null.
  return {
    p_branch: branchId,
    p_kind: tipo,
    p_items: elegidos(seleccion),
    p_person: persona.trim(),
    p_reason: motivo.trim() || null,
  }
}
