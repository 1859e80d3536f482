import { skipToken, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { type PaginaServida, paginaServidaDe } from '@/core/sitio/paginaServida.ts'
import type { FilaSucursal, SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'
import { COLUMNAS_SUCURSAL_PUBLICA, paginasDeSucursales } from '@/site/sucursales/sucursalDeEmpresa.ts'

const FRESCAS_MS = 10 * 60 * 1000
const NINGUNA: readonly SucursalPublica[] = []

/** The branches that have a public page, in the restaurant's order; none while they load or cannot be read. */
export function useSucursalesPublicas() {
  const empresa = idEmpresaActual()
  const servida = empresa ? paginaServidaDe(empresa) : null
  const { data, isLoading, isError, refetch } = useQuery({
    queryKey: ['sucursales-publicas', empresa],
    queryFn: empresa ? () => leerSucursales(empresa) : skipToken,
    staleTime: FRESCAS_MS,
    initialData: () => (servida?.sucursales ? sucursalesServidas(servida) : undefined),
    initialDataUpdatedAt: servida?.momento,
  })
  return {
    sucursales: data ?? NINGUNA,
    cargando: isLoading,
    reintentar: isError && !data ? refetch : null,
  }
}

/** Those that came with the page itself. */
export function sucursalesServidas({ sucursales }: PaginaServida): readonly SucursalPublica[] {
  return paginasDeSucursales((sucursales ?? []) as readonly FilaSucursal[])
}

async function leerSucursales(empresa: string): Promise<readonly SucursalPublica[]> {
  const { data } = await clienteBackend
    .from('branches')
    .select(COLUMNAS_SUCURSAL_PUBLICA)
    .eq('company_id', empresa)
    .eq('is_active', true)
    .not('pagina', 'is', null)
    .order('display_order')
    .throwOnError()
  return paginasDeSucursales(data)
}
