import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { type FilaSucursal, paginaSucursal, type SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/** What is read of a branch for its public page. */
export const COLUMNAS_SUCURSAL_PUBLICA = 'id,name,slug,phone,whatsapp,address,lat,lng,pagina,display_order'

/** The public pages of the current restaurant's branches. */
export function paginasDeSucursales(filas: readonly FilaSucursal[]): readonly SucursalPublica[] {
  const { name, contact, ofrece } = empresaActual() ?? {}
  // Others may sell without a page of their own.
  const conocidas = new Set([
    ...filas.map(({ slug }) => slug),
    ...(ofrece?.recoger ?? []),
    ...(ofrece?.domicilio ?? []),
  ])
  const empresa = { name, address: contact?.address, city: contact?.city, unica: conocidas.size === 1 }
  return filas.map((fila) => paginaSucursal(fila, empresa))
}
