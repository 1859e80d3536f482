import { useQuery } from '@tanstack/react-query'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'

/**
 * Whether the account runs the platform; undefined until the backend has said so. Whatever is no plain yes is a no. Each
 * account has an answer of its own, so one that comes late lets nobody else in.
 */
export function useAccesoPlataforma(userId: string | undefined) {
  const { data: acceso, refetch } = useQuery({
    queryKey: ['acceso a la consola', userId],
    queryFn: async () => {
      const { data, error } = await rpcSeguro('is_platform_admin', {} as never, {
        esperaMs: PACIENCIA_LARGA_MS,
      })
      return !error && data === true
    },
    enabled: userId !== undefined,
    networkMode: 'always',
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
  return { acceso, confirmar: refetch }
}
