import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

const COLUMNAS =
  'id, name, amount, expense_date, category, evidence_url, notes, por_pagar_a, pagado_en, needs_review, source, supplier, registered_by_name'

export type Gasto = Pick<
  Fila<'expenses'>,
  | 'id'
  | 'name'
  | 'amount'
  | 'expense_date'
  | 'category'
  | 'evidence_url'
  | 'notes'
  | 'por_pagar_a'
  | 'pagado_en'
  | 'needs_review'
  | 'source'
  | 'supplier'
  | 'registered_by_name'
>

/** What the branch has spent since a date, newest first. */
export const leerGastos = (branchId: string, desde = '0001-01-01'): Promise<Gasto[]> =>
  traerTodo(() =>
    clienteBackend
      .from('expenses')
      .select(COLUMNAS)
      .eq('branch_id', branchId)
      .gte('expense_date', desde)
      .order('expense_date', { ascending: false })
      .order('id'),
  )

/** What the branch still owes, oldest first. */
export const leerDeudas = (branchId: string): Promise<Gasto[]> =>
  traerTodo(() =>
    clienteBackend
      .from('expenses')
      .select(COLUMNAS)
      .eq('branch_id', branchId)
      .not('por_pagar_a', 'is', null)
      .is('pagado_en', null)
      .order('expense_date')
      .order('id'),
  )

export interface PartidasDeGasto {
  readonly partidas: number
  readonly pendientes: number
}

/** The lines of the branch's receipts, by expense. */
export async function leerPartidasDeGastos(
  branchId: string,
): Promise<Readonly<Record<string, PartidasDeGasto>>> {
  const { data } = await clienteBackend
    .rpc('partidas_de_gastos', { p_branch: branchId })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data as unknown as Record<string, PartidasDeGasto>
}
