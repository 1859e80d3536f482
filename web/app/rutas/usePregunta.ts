import { useQuery } from '@tanstack/react-query'

const LIMITE_MS = 8_000

/**
 * A yes or no from the backend on which the way through the routes depends; null until it is known. A failure is a
 * no. The answer goes with the component: a remembered one would send people back to where they have just been.
 */
export function usePregunta(
  clave: readonly unknown[],
  hacerla: boolean,
  preguntar: (limite: AbortSignal) => Promise<boolean>,
): boolean | null {
  const { data } = useQuery({
    queryKey: clave,
    queryFn: () => preguntar(AbortSignal.timeout(LIMITE_MS)).catch(() => false),
    enabled: hacerla,
    networkMode: 'always',
    staleTime: Infinity,
    gcTime: 0,
  })
  return data ?? null
}
