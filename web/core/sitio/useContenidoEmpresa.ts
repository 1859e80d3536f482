import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { CONTENIDO_VACIO } from '@/core/sitio/ContenidoEmpresa.ts'
import { comoContenido, leerContenidoEmpresa } from '@/core/sitio/contenidoGuardado.ts'
import { paginaServidaDe } from '@/core/sitio/paginaServida.ts'

export const CLAVE_CONTENIDO = 'company-content'
const FRESCO_MS = 5 * 60 * 1000

/**
 * The texts of the restaurant's public site. Pages fall back to their own texts while `content` is empty; an editor
 * must not save what it could not read (`isError`).
 */
export function useContenidoEmpresa() {
  const empresa = useTenant().company?.id ?? null
  const servida = empresa ? paginaServidaDe(empresa) : null
  const { data, isLoading, isLoadingError, refetch } = useQuery({
    queryKey: [CLAVE_CONTENIDO, empresa],
    queryFn: empresa ? () => leerContenidoEmpresa(empresa) : skipToken,
    staleTime: FRESCO_MS,
    retry: 1,
    initialData: servida ? comoContenido(servida.contenido) : undefined,
    initialDataUpdatedAt: servida?.momento,
  })
  // Read once, the texts stay when they cannot be read again: an editor would lose with them what was typed.
  return { content: data ?? CONTENIDO_VACIO, isLoading, isError: isLoadingError, refetch }
}

/** Gives the function that lets every reader of a restaurant's texts fetch them again. */
export function useRecargarContenidoEmpresa() {
  const cache = useQueryClient()
  return (empresa: string) => cache.invalidateQueries({ queryKey: [CLAVE_CONTENIDO, empresa] })
}
