import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

export type Gasto = Pick<
  Fila<'expenses'>,
  'id' | 'name' | 'amount' | 'expense_date' | 'category' | 'evidence_url'
>

/** What a branch pays during the day. The accounting knows more. */
export const categoriasGasto: readonly OpcionDeSelector<string>[] = [
  { valor: 'supplies', etiqueta: 'Suministros' },
  { valor: 'repairs', etiqueta: 'Reparaciones' },
  { valor: 'transport', etiqueta: 'Transporte' },
  { valor: 'marketing', etiqueta: 'Marketing/Publicidad' },
  { valor: 'legal', etiqueta: 'Legal/Contable' },
  { valor: 'services', etiqueta: 'Servicios' },
  { valor: 'other', etiqueta: 'Otro' },
]

export const CUBO_DE_GASTOS = 'expense-evidence'

export async function leerGastos(branchId: string): Promise<Gasto[]> {
  const { data } = await clienteBackend
    .from('expenses')
    .select('id, name, amount, expense_date, category, evidence_url')
    .eq('branch_id', branchId)
    .order('expense_date', { ascending: false })
    .order('id')
    .abortSignal(limiteDeEspera(true))
    .throwOnError()
  return data
}
