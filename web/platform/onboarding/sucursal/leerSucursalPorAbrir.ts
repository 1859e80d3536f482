import { leerAjustesPedidos } from '@/admin/configuracion/leerConfiguracion.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { SucursalPorAbrir } from '@/platform/onboarding/sucursal/SucursalPorAbrir.ts'

/** The restaurant's first branch; null when it has none. */
export async function leerSucursalPorAbrir(empresa: string): Promise<SucursalPorAbrir | null> {
  const { data: sucursal } = await clienteBackend
    .from('branches')
    .select('id, name, address, phone, whatsapp, lat, lng, delivery_zone')
    .eq('company_id', empresa)
    .order('display_order')
    .order('created_at')
    .order('id')
    .limit(1)
    .abortSignal(limiteDeEspera(true))
    .maybeSingle()
    .throwOnError()
  return sucursal && { sucursal, ajustes: await leerAjustesPedidos(sucursal.id) }
}
