/*
 * Reads the company's branches and their terminals at the same time and joins them by id. If
 * either request fails, the whole read throws.
 */
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/**
 * A column added to `SucursalGuardada` must be added here too; `mp_terminales` is missing because
 * the RPC brings it.
 */
const COLUMNAS =
  'id, name, slug, address, phone, whatsapp, lat, lng, checar_donde_sea, timezone, is_active, delivery_zone, pagina, pagina_apagada, resena_url'

/** The restaurant's branches, closed ones too. */
export async function leerSucursalesGuardadas(): Promise<SucursalGuardada[]> {
  const [sucursales, terminales] = await Promise.all([
    clienteBackend
      .from('branches')
      .select(COLUMNAS)
      .eq('company_id', idEmpresaActual() ?? '')
      .order('display_order')
      .order('id')
      .throwOnError(),
    clienteBackend.rpc('sucursales_terminales_mp').throwOnError(),
  ])
  const filas = terminales.data as Pick<SucursalGuardada, 'id' | 'mp_terminales'>[]
  const terminalesDe = new Map(filas.map(({ id, mp_terminales }) => [id, mp_terminales]))
  // A branch without an entry gets an empty list, which the form can join.
  return sucursales.data.map((una) => ({ ...una, mp_terminales: terminalesDe.get(una.id) ?? [] }))
}
