import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/**
 * The user ids of those who work in a branch and can come; null when nobody can tell, and then lists show everybody. `todos`:
 * whoever has been shut out, too.
 */
export async function personalSucursal(
  branchId: string | null | undefined,
  todos = false,
): Promise<Set<string> | null> {
  if (!branchId) return null
  const { data, error } = await clienteBackend.rpc('personal_de_sucursal', {
    p_branch: branchId,
    p_todos: todos,
  })
  return error ? null : new Set(data)
}
