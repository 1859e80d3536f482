import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { categoriasIngreso } from '@/finance/montos/categoriasIngreso.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

export type Ingreso = Pick<
  Fila<'additional_income'>,
  'id' | 'name' | 'amount' | 'income_date' | 'category' | 'evidence_url'
>

/** All that the branch ever received beside its sales, newest first. */
export const leerIngresos = (branchId: string): Promise<Ingreso[]> =>
  traerTodo(() =>
    clienteBackend
      .from('additional_income')
      .select('id, name, amount, income_date, category, evidence_url')
      .eq('branch_id', branchId)
      .order('income_date', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id'),
  )

export const opcionesIngreso: readonly OpcionDeSelector<string>[] = categoriasIngreso.map(
  ({ value, label }) => ({ valor: value, etiqueta: label }),
)
