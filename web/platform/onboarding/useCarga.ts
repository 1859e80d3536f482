import { useQuery } from '@tanstack/react-query'
import { useAlVolverLaRed } from '@/core/conexion/useAlVolverLaRed.ts'

/**
 * What a page of the first steps begins with, read once: what is typed afterwards must not be undone by a later reading.
 * After a failure the person can try again, or go on without.
 */
export function useCarga<Datos>(clave: readonly unknown[], leer: () => Promise<Datos>) {
  const { data, isFetching, refetch } = useQuery({
    queryKey: clave,
    queryFn: leer,
    networkMode: 'always',
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
  useAlVolverLaRed(() => data === undefined && refetch())
  return { datos: data, cargando: isFetching, reintentar: () => void refetch() }
}
