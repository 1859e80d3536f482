/*
 * Gathers in parallel what the administration of a branch's investors works with: people, shares,
 * contributions, payouts, central costs and closes. Rows refer to people by `user_id`, and the
 * names come separately in `inversionistas`.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { leerCierres } from '@/finance/inversion/leerCierres.ts'

interface Persona {
  readonly user_id: string
  readonly nombre: string
}

/** Who has put money into a branch, who got some of it back, and which of its months are closed. */
export async function leerInversion(sucursal: string, costosDesde: string) {
  // The names on the left follow the order of the requests, so both must be changed together. One
  // failure rejects the whole. Costs are limited by date but not by branch. Sorting by `id` as
  // well gives rows of the same day a fixed order.
  const [inversionistas, participaciones, aportaciones, repartos, costos, cierres] = await Promise.all([
    leerInversionistas(),
    traerTodo(() =>
      clienteBackend
        .from('inversion_participaciones')
        .select('id, user_id, porcentaje, desde')
        .eq('branch_id', sucursal)
        .order('desde')
        .order('id'),
    ),
    traerTodo(() =>
      clienteBackend
        .from('inversion_aportaciones')
        .select('id, user_id, fecha, monto, concepto')
        .eq('branch_id', sucursal)
        .order('fecha', { ascending: false })
        .order('id'),
    ),
    traerTodo(() =>
      clienteBackend
        .from('inversion_repartos')
        .select('id, user_id, fecha, monto, notas')
        .eq('branch_id', sucursal)
        .order('fecha', { ascending: false })
        .order('id'),
    ),
    traerTodo(() =>
      clienteBackend
        .from('costos_centrales')
        .select('id, fecha, concepto, monto')
        .gte('fecha', costosDesde)
        .order('fecha', { ascending: false })
        .order('id'),
    ),
    leerCierres(sucursal),
  ])
  return { inversionistas, participaciones, aportaciones, repartos, costos, cierres }
}

export type Inversion = Awaited<ReturnType<typeof leerInversion>>

async function leerInversionistas(): Promise<Persona[]> {
  const roles = await traerTodo(() =>
    clienteBackend.from('user_roles').select('user_id').eq('role', 'inversionista').order('user_id'),
  )
  // Without investors there are no profiles to ask for, which saves the second request.
  if (roles.length === 0) return []
  const { data } = await clienteBackend
    .from('profiles')
    .select('user_id, full_name')
    .in('user_id', [...new Set(roles.map(({ user_id }) => user_id))])
    .order('full_name')
    .throwOnError()
  // A null or an empty name both become "Sin nombre", so `nombre` can always be shown.
  return data.map(({ user_id, full_name }) => ({ user_id, nombre: full_name || 'Sin nombre' }))
}
