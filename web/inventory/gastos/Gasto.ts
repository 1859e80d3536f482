import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

type Gasto = Pick<Fila<'expenses'>, 'id' | 'name' | 'amount' | 'expense_date' | 'category' | 'evidence_url'>

interface GastosLeidos {
  readonly gastos: readonly Gasto[]
  /** How many expenses the branch ever had. `total` is their sum. */
  readonly cuantos: number
  readonly total: number
}

/** The newest ones, and what all of them come to. */
export async function leerGastos(branchId: string, limite: number): Promise<GastosLeidos> {
  const espera = limiteDeEspera()
  const [gastos, resumen] = await Promise.all([
    clienteBackend
      .from('expenses')
      .select('id, name, amount, expense_date, category, evidence_url')
      .eq('branch_id', branchId)
      .order('expense_date', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id')
      .limit(limite)
      .abortSignal(espera)
      .throwOnError(),
    clienteBackend.rpc('resumen_de_gastos', { p_branch: branchId }).abortSignal(espera).throwOnError(),
  ])
  const { cuantos, total } = resumen.data as { cuantos: number; total: number }
  return { gastos: gastos.data, cuantos, total }
}
