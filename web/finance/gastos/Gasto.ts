import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mesSiguiente } from '@/finance/libros/fechasDeLibros.ts'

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

/** What the branch spent in a month (`YYYY-MM`), or in all of them ("todos"), newest first. */
export const leerGastos = (branchId: string, mes: string): Promise<Gasto[]> =>
  traerTodo(() => {
    const gastos = clienteBackend.from('expenses').select(COLUMNAS).eq('branch_id', branchId)
    const elegidos =
      mes === 'todos'
        ? gastos
        : gastos.gte('expense_date', `${mes}-01`).lt('expense_date', mesSiguiente(`${mes}-01`))
    // Whoever types a pile of bills finds the last one on top.
    return elegidos
      .order('expense_date', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id')
  })

/** To whom the branch has owed something, the latest first. */
export async function leerAcreedores(branchId: string): Promise<readonly string[]> {
  const deudas = await traerTodo(() =>
    clienteBackend
      .from('expenses')
      .select('por_pagar_a')
      .eq('branch_id', branchId)
      .not('por_pagar_a', 'is', null)
      .order('expense_date', { ascending: false })
      .order('id'),
  )
  return [...new Set(deudas.flatMap(({ por_pagar_a }) => por_pagar_a?.trim() || []))]
}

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
