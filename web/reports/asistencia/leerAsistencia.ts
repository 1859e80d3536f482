import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { leerNombres } from '@/core/sucursal/leerNombres.ts'
import type { Turno } from '@/reports/asistencia/horasTrabajadas.ts'

export interface Asistencia {
  /** The latest first. */
  readonly turnos: readonly Turno[]
  readonly nombres: ReadonlyMap<string, string>
}

/** The shifts that began in a branch between these moments. */
export async function leerAsistencia(branchId: string, desde: string, hasta: string): Promise<Asistencia> {
  const turnos = await traerTodo(() =>
    clienteBackend
      .from('time_clock_entries')
      .select('id, user_id, clock_in, clock_out, corregido_por')
      .eq('branch_id', branchId)
      .gte('clock_in', desde)
      .lte('clock_in', hasta)
      .order('clock_in', { ascending: false })
      .order('id'),
  )
  return { turnos, nombres: await leerNombres(turnos.map(({ user_id }) => user_id)) }
}
