import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** A day without orders from outside the house; without a branch it holds for all. */
export type Cierre = Pick<Fila<'closure_days'>, 'id' | 'date' | 'reason' | 'branch_id'>

/** The days from `desde` on on which the branch is closed, alone or with all others. */
export async function leerCierres(sucursal: string, desde: string): Promise<Cierre[]> {
  const { data } = await clienteBackend
    .from('closure_days')
    .select('id, date, reason, branch_id')
    .gte('date', desde)
    .or(`branch_id.eq.${sucursal},branch_id.is.null`)
    .order('date')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}

/** Closes a day. One that is closed already for the same reason is no error: perhaps the browser has sent it twice. */
export async function agregarCierre(cierre: Omit<Cierre, 'id'>) {
  const { error } = await clienteBackend.from('closure_days').insert(cierre).abortSignal(limiteDeEspera())
  if (error?.code !== REPETIDA || !cierre.branch_id) return error
  const guardados = await leerCierres(cierre.branch_id, cierre.date).catch(() => [])
  const igual = guardados.some(
    ({ date, reason, branch_id }) =>
      date === cierre.date && reason === cierre.reason && branch_id === cierre.branch_id,
  )
  return igual ? null : error
}
