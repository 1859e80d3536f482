import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/** The branches that take orders from the site, in the restaurant's order; all of them when none says that it does. */
export async function sucursalesWeb(): Promise<readonly string[]> {
  const empresa = idEmpresaActual()
  if (!empresa) return []
  const { data: sucursales } = await clienteBackend
    .from('branches')
    .select('id')
    .eq('company_id', empresa)
    .eq('is_active', true)
    .order('display_order')
    .throwOnError()
  const activas = sucursales.map(({ id }) => id)
  if (activas.length === 0) return []

  const { data: ajustes } = await clienteBackend
    .from('business_settings')
    .select('branch_id, web_enabled')
    .in('branch_id', activas)
    .throwOnError()
  const abiertas = activas.filter((id) =>
    ajustes.some(({ branch_id, web_enabled }) => branch_id === id && web_enabled !== false),
  )
  return abiertas.length > 0 ? abiertas : activas
}
