import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

const NINGUNO: readonly string[] = []

/**
 * The products that the branch sold most in the last two weeks; null until the backend has answered or failed. The device
 * remembers them: coming late, or not at all without network, they would move the whole menu from under somebody's finger.
 */
export function useFavoritos(branchId: string | null): readonly string[] | null {
  const clave = claveAlmacenamiento(`favoritos-${branchId}`)
  const recordados = useMemo(() => leerRecordados(clave), [clave])
  const { data, failureCount } = useQuery({
    queryKey: ['caja-favoritos', branchId],
    enabled: branchId !== null,
    staleTime: 60 * 60_000,
    queryFn: async () => {
      const { data: favoritos } = await clienteBackend
        .rpc('favoritos_de_caja', { p_branch: branchId ?? '' })
        .throwOnError()
      recordar(clave, JSON.stringify(favoritos))
      return favoritos
    },
  })
  return data ?? recordados ?? (failureCount > 0 ? NINGUNO : null)
}

function leerRecordados(clave: string): readonly string[] | null {
  const ids = recordadoJson(clave)
  return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : null
}
