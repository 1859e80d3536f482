import { leerAjustesPedidos } from '@/admin/configuracion/leerConfiguracion.ts'
import { leerPrimeraSucursal } from '@/platform/onboarding/leerPrimeraSucursal.ts'
import type { SucursalPorAbrir } from '@/platform/onboarding/sucursal/SucursalPorAbrir.ts'

/** The restaurant's first branch with its settings; null when it has none. */
export async function leerSucursalPorAbrir(empresa: string): Promise<SucursalPorAbrir | null> {
  const sucursal = await leerPrimeraSucursal(empresa)
  return sucursal && { sucursal, ajustes: await leerAjustesPedidos(sucursal.id) }
}
