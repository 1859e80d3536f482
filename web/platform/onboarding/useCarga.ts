import { useQuery } from '@tanstack/react-query'

/**
 * What a page of the first steps begins with, read once: what is typed afterwards must not be undone by a later reading.
 * A failure leaves the next try to the person, who can also go on without.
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
  return { datos: data, cargando: isFetching, reintentar: () => void refetch() }
}
