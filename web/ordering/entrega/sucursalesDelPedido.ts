import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import type { DiaCerrado } from '@/core/pedidos/estadoHorarioWeb.ts'
import { sucursalesWeb } from '@/site/sucursales/sucursalesWeb.ts'

const COLUMNAS = 'id, name, timezone, delivery_zone, address, lat, lng, pagina'
const COLUMNAS_AJUSTES =
  'branch_id, delivery_enabled, pickup_enabled, delivery_fee, delivery_min_order, web_enabled, web_open_time, web_close_time, web_schedule_days'
const DIA_MS = 86_400_000

/** A branch that takes orders from the site. */
export type SucursalDelPedido = Pick<
  Fila<'branches'>,
  'id' | 'name' | 'timezone' | 'delivery_zone' | 'address' | 'lat' | 'lng' | 'pagina'
> & {
  /** Null where they could not be read: then the backend decides what the branch offers. */
  readonly ajustes: Pick<
    Fila<'business_settings'>,
    | 'delivery_enabled'
    | 'pickup_enabled'
    | 'delivery_fee'
    | 'delivery_min_order'
    | 'web_enabled'
    | 'web_open_time'
    | 'web_close_time'
    | 'web_schedule_days'
  > | null
  /** Its own closed days and those of all branches, from yesterday on. */
  readonly cierres: readonly DiaCerrado[]
}

/** In the restaurant's order. */
export async function leerSucursalesDelPedido(empresa: string): Promise<readonly SucursalDelPedido[]> {
  const { data: sucursales } = await clienteBackend
    .from('branches')
    .select(COLUMNAS)
    .eq('company_id', empresa)
    .eq('is_active', true)
    .order('display_order')
    .order('id')
    .throwOnError()
  const ids = sucursales.map(({ id }) => id)
  // Two days back: in another zone yesterday may not be over yet.
  const desde = new Date(Date.now() - 2 * DIA_MS).toISOString().slice(0, 10)
  const [{ data: ajustes }, { data: cierres }] = await Promise.all([
    clienteBackend.from('business_settings').select(COLUMNAS_AJUSTES).in('branch_id', ids),
    clienteBackend
      .from('closure_days')
      .select('date, branch_id, reason')
      .eq('company_id', empresa)
      .gte('date', desde),
  ])
  return sucursalesWeb(
    sucursales.map((sucursal) => ({
      ...sucursal,
      ajustes: mientrasVende(ajustes?.find(({ branch_id }) => branch_id === sucursal.id) ?? null),
      cierres: (cierres ?? []).filter(({ branch_id }) => branch_id === null || branch_id === sucursal.id),
    })),
  )
}

/** A suspended restaurant takes no orders from its site, whatever its branches are set to. */
function mientrasVende(ajustes: SucursalDelPedido['ajustes']): SucursalDelPedido['ajustes'] {
  return (
    ajustes && { ...ajustes, web_enabled: ajustes.web_enabled && empresaActual()?.status !== 'suspended' }
  )
}

/** The branches whose kitchens would not see an order now; none where nobody can tell. */
export async function leerSucursalesSinConexion(empresa: string): Promise<readonly string[]> {
  const { data } = await clienteBackend.rpc('sucursales_sin_conexion', { p_company: empresa })
  return Array.isArray(data) ? data.filter((id) => typeof id === 'string') : []
}
