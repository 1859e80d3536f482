import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** The user ids of those who work in a branch; null when nobody can tell, and then lists show everybody. */
export async function personalSucursal(branchId: string | null | undefined): Promise<Set<string> | null> {
  if (!branchId) return null
  const { data, error } = await clienteBackend
    .from('user_branches')
    .select('user_id')
    .eq('branch_id', branchId)
  return error ? null : new Set(data.map(({ user_id }) => user_id))
}
