import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { usePregunta } from '@/core/backend/usePregunta.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'

/** Whether somebody without a restaurant runs the platform; null until the backend has answered. */
export function useEsPlataforma(): boolean | null {
  const { user, role, companyId, loading, roleLoading } = useAuth()
  return usePregunta(
    ['is_platform_admin', user?.id],
    user !== null && !loading && !roleLoading && (!role || !companyId),
    async (limite) => (await clienteBackend.rpc('is_platform_admin').abortSignal(limite)).data === true,
  )
}
