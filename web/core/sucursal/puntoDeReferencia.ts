import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'

/** Where the first of these branches lies that says where it is. */
export function puntoDeReferencia(sucursales: readonly Sucursal[]): Punto | null {
  for (const { lat, lng } of sucursales) {
    if (lat !== null && lng !== null) return { lat: Number(lat), lng: Number(lng) }
  }
  return null
}
