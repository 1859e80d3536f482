import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** The user ids of those who work in a branch and can come; null when nobody can tell, and then lists show everybody. */
export async function personalSucursal(branchId: string | null | undefined): Promise<Set<string> | null> {
  if (!branchId) return null
  const { data, error } = await clienteBackend.rpc('personal_de_sucursal', { p_branch: branchId })
  return error ? null : new Set(data)
}
