import { clienteBackend } from '@/core/backend/clienteBackend.ts'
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

export async function agregarCierre(cierre: Omit<Cierre, 'id'>) {
  const { error } = await clienteBackend.from('closure_days').insert(cierre).abortSignal(limiteDeEspera())
  return error
}
