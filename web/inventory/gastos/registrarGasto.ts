import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

type GastoNuevo = Pick<
  Fila<'expenses'>,
  'id' | 'branch_id' | 'name' | 'amount' | 'expense_date' | 'category' | 'evidence_url' | 'notes'
>

/**
 * Adds an expense under the id that its form has made. When an earlier try went in and its answer got lost, the expense
 * is there already, and whoever runs a branch may not change it: what the form says now either is the same, or is
 * refused.
 */
export async function registrarGasto(gasto: GastoNuevo): Promise<void> {
  const { error } = await clienteBackend.from('expenses').insert(gasto).abortSignal(limiteDeEspera(true))
  if (!error) return
  if (error.code !== REPETIDA) throw error
  const { data: guardado } = await clienteBackend
    .from('expenses')
    .select('id, branch_id, name, amount, expense_date, category, evidence_url, notes')
    .eq('id', gasto.id)
    .abortSignal(limiteDeEspera(true))
    .single()
    .throwOnError()
  const campos = Object.keys(guardado) as (keyof GastoNuevo)[]
  if (campos.every((campo) => guardado[campo] === gasto[campo])) return
  throw new Error(
    'Ya quedó registrado como estaba antes del cambio. Revísalo; si falta algo, regístralo aparte.',
  )
}
