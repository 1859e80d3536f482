/*
 * Joins both slugs into a path, such as /sucursales/nuevo-leon/centro.
 */
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

export function rutaPaginaSucursal({
  estadoSlug,
  slug,
}: Pick<SucursalPublica, 'estadoSlug' | 'slug'>): string {
  return `/sucursales/${estadoSlug}/${slug}`
}
