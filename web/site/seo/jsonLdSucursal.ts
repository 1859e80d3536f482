import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { origenSitioPublico } from '@/core/empresa/origenSitioPublico.ts'
import { jsonLdRestaurante } from '@/site/seo/jsonLdRestaurante.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/** A branch of the current restaurant as search engines read it. Apart, because the home does without. */
export function jsonLdSucursal(sucursal: SucursalPublica, origen = origenSitioPublico()) {
  const empresa = empresaActual()
  return jsonLdRestaurante(sucursal, origen, { name: empresa?.name, country: empresa?.country })
}
