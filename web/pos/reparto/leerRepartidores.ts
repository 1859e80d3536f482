import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { personalSucursal } from '@/core/sucursal/personalSucursal.ts'

export interface Repartidor {
  readonly user_id: string
  readonly full_name: string
  /** What they still have to hand over, in whichever branch. */
  readonly pendingCount: number
}

/** The branch's drivers, those with the least to do first. */
export async function leerRepartidores(branchId: string): Promise<Repartidor[]> {
  const [roles, deSucursal] = await Promise.all([
    clienteBackend.from('user_roles').select('user_id').eq('role', 'repartidor'),
    personalSucursal(branchId),
  ])
  if (roles.error) {
    console.error('Error fetching drivers:', roles.error)
    throw roles.error
  }
  const ids = roles.data.map(({ user_id }) => user_id).filter((id) => deSucursal?.has(id) ?? true)
  if (ids.length === 0) return []

  const [perfiles, entregas] = await Promise.all([
    clienteBackend.from('profiles').select('user_id, full_name').in('user_id', ids).order('full_name'),
    clienteBackend.rpc('carga_de_repartidores', { p_branch: branchId }),
  ])
  if (perfiles.error) {
    console.error('Error fetching profiles:', perfiles.error)
    throw perfiles.error
  }
  // Without the counts the drivers can still be chosen.
  const cargas = new Map(entregas.data?.map((uno) => [uno.driver_id, uno.entregas]))
  return perfiles.data
    .map(({ user_id, full_name }) => ({
      user_id,
      full_name: full_name ?? '',
      pendingCount: cargas.get(user_id) ?? 0,
    }))
    .sort((uno, otro) => uno.pendingCount - otro.pendingCount)
}
