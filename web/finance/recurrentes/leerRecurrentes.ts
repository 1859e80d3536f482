import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

export type GastoFijo = Fila<'fixed_expenses'>

export interface Nomina extends Fila<'payroll'> {
  /** Whom it pays. */
  readonly nombre: string
}

/** Without the lines that have ended and were paid. */
async function porPagar<Linea extends { readonly id: string; readonly is_active: boolean }>(
  branchId: string,
  lineas: Linea[],
): Promise<Linea[]> {
  if (lineas.every(({ is_active }) => is_active)) return lineas
  const { data } = await clienteBackend
    .rpc('terminadas_por_pagar', { p_branch: branchId })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return lineas.filter(({ id, is_active }) => is_active || data.includes(id))
}

/** What the branch pays or still owes its people, newest line first. Somebody who has left may have no name any more. */
export async function leerNominas(branchId: string): Promise<Nomina[]> {
  const lineas = await porPagar(
    branchId,
    await traerTodo(() =>
      clienteBackend
        .from('payroll')
        .select()
        .eq('branch_id', branchId)
        .order('created_at', { ascending: false })
        .order('id'),
    ),
  )
  if (lineas.length === 0) return []
  const perfiles = await traerTodo(() =>
    clienteBackend
      .from('profiles')
      .select('user_id, full_name')
      .in('user_id', [...new Set(lineas.map(({ user_id }) => user_id))])
      .order('user_id'),
  )
  const nombres = new Map(perfiles.map(({ user_id, full_name }) => [user_id, full_name]))
  return lineas.map((linea) => ({ ...linea, nombre: nombres.get(linea.user_id) || 'Sin nombre' }))
}

/** What the branch pays again and again, or still owes, newest line first. */
export const leerGastosFijos = async (branchId: string): Promise<GastoFijo[]> =>
  porPagar(
    branchId,
    await traerTodo(() =>
      clienteBackend
        .from('fixed_expenses')
        .select()
        .eq('branch_id', branchId)
        .order('created_at', { ascending: false })
        .order('id'),
    ),
  )

/** What it came to until today stays owed, and is paid like that of the others. `fueError`: it never was. */
export const terminarRecurrente = async (id: string, fueError = false) =>
  (await rpcSeguro('terminar_recurrente', { p_id: id, p_fue_error: fueError })).error

/** What guests have paid with cards at the branch this month. */
export async function leerCobradoConTarjeta(branchId: string): Promise<number> {
  const { data } = await clienteBackend
    .rpc('cobrado_con_tarjeta', { p_branch: branchId })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return Number(data)
}

/** Whether the terminals' service tells what it keeps: only then is the profit without it. */
export async function leerTerminalConectada(): Promise<boolean> {
  const { data } = await clienteBackend
    .from('company_integrations')
    .select('provider')
    .eq('provider', 'mercadopago')
    .eq('enabled', true)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data.length > 0
}
