import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { origenSitioPublico } from '@/core/empresa/origenSitioPublico.ts'
import { jsonLdRestaurante } from '@/site/seo/jsonLdRestaurante.ts'
import { type FilaSucursal, paginaSucursal, type SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/** What is read of a branch for its public page. */
export const COLUMNAS_SUCURSAL_PUBLICA = 'id,name,slug,phone,whatsapp,address,lat,lng,pagina,display_order'

/** The public page of one of the current restaurant's branches. */
export function paginaSucursalDeEmpresa(fila: FilaSucursal): SucursalPublica {
  const { name, contact } = empresaActual() ?? {}
  return paginaSucursal(fila, { name, address: contact?.address, city: contact?.city })
}

export function jsonLdSucursal(sucursal: SucursalPublica, origen = origenSitioPublico()) {
  const empresa = empresaActual()
  return jsonLdRestaurante(sucursal, origen, { name: empresa?.name, country: empresa?.country })
}
