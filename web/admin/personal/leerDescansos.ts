/*
 * Reads the rest days from the active payroll lines, then looks up the names of their people in a
 * second step and pairs both by user id.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodoPorIds } from '@/core/backend/traerTodo.ts'

export interface Descanso {
  readonly nombre: string
  /** A weekday as `ingles` in `SEMANA` names it. */
  readonly dia: string
}

/** Who rests when: in one branch, or everywhere without one. */
export async function leerDescansos(branchId: string | null): Promise<Descanso[]> {
  const nomina = clienteBackend
    .from('payroll')
    .select('user_id, rest_day')
    .eq('is_active', true)
    .not('rest_day', 'is', null)
  const { data: lineas } = await (branchId ? nomina.eq('branch_id', branchId) : nomina).throwOnError()
  // The Set asks for each person once, even when he has several payroll lines.
  const perfiles = await traerTodoPorIds([...new Set(lineas.map(({ user_id }) => user_id))], (ids) =>
    clienteBackend.from('profiles').select('user_id, full_name').in('user_id', ids).order('user_id'),
  )
  const nombreDe = new Map(perfiles.map(({ user_id, full_name }) => [user_id, full_name]))
  // Gives one entry for each line, so two lines of one person give two; a missing or blank name
  // becomes "Sin nombre".
  return lineas.flatMap(({ user_id, rest_day }) =>
    rest_day ? [{ nombre: nombreDe.get(user_id)?.trim() || 'Sin nombre', dia: rest_day }] : [],
  )
}
