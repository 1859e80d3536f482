import { inicioDeHoy } from '@/admin/asistencia/horasDeTurno.ts'
import type { Turno } from '@/admin/asistencia/Turno.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodoPorIds } from '@/core/backend/traerTodo.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

const COLUMNAS = 'id, user_id, branch_id, clock_in, clock_out'

export interface MisTurnos {
  /** The shift that goes on, whenever and wherever it began. */
  readonly abierto: Turno | null
  readonly deHoy: readonly Turno[]
}

export async function leerMisTurnos(userId: string): Promise<MisTurnos> {
  const limite = limiteDeEspera()
  const mios = () =>
    clienteBackend
      .from('time_clock_entries')
      .select(COLUMNAS)
      .eq('user_id', userId)
      .order('clock_in', { ascending: false })
      .abortSignal(limite)
  const [deHoy, abiertos] = await Promise.all([
    mios().gte('clock_in', inicioDeHoy()).throwOnError(),
    mios().is('clock_out', null).limit(1).throwOnError(),
  ])
  return { deHoy: deHoy.data, abierto: abiertos.data[0] ?? null }
}

export interface TurnoDeAlguien extends Turno {
  readonly nombre: string | null
}

/** Who has clocked in at a branch today. */
export async function leerAsistencia(branchId: string): Promise<TurnoDeAlguien[]> {
  const { data: turnos } = await clienteBackend
    .from('time_clock_entries')
    .select(COLUMNAS)
    .eq('branch_id', branchId)
    .gte('clock_in', inicioDeHoy())
    .order('clock_in', { ascending: false })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  const perfiles = await traerTodoPorIds([...new Set(turnos.map(({ user_id }) => user_id))], (ids) =>
    clienteBackend.from('profiles').select('user_id, full_name').in('user_id', ids).order('user_id'),
  )
  const nombreDe = new Map(perfiles.map(({ user_id, full_name }) => [user_id, full_name]))
  return turnos.map((turno) => ({ ...turno, nombre: nombreDe.get(turno.user_id) ?? null }))
}
