import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

interface SucursalActiva {
  readonly id: string
  readonly ajustes: { readonly web_enabled: boolean | null } | null
}

/** The branches that take orders from the site, in the restaurant's order; all of them when none says that it does. */
export function lasQueTomanPedidosWeb<Sucursal extends SucursalActiva>(
  activas: readonly Sucursal[],
): readonly Sucursal[] {
  const abiertas = activas.filter(({ ajustes }) => ajustes && ajustes.web_enabled !== false)
  return abiertas.length > 0 ? abiertas : activas
}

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
  return lasQueTomanPedidosWeb(
    activas.map((id) => ({ id, ajustes: ajustes.find(({ branch_id }) => branch_id === id) ?? null })),
  ).map(({ id }) => id)
}
