import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { poligonoZona, puntoEnPoligono } from '@/ordering/entrega/zonaDeReparto.ts'

/**
 * Of the branches in whose zone a place lies, the one whose zone has its middle nearest; null when none delivers there. The
 * backend sends the order to the same one, by `sucursal_que_cubre`.
 */
export function sucursalQueCubre<Sucursal extends { readonly delivery_zone: unknown }>(
  punto: Punto,
  sucursales: readonly Sucursal[],
): Sucursal | null {
  let cercana: { readonly sucursal: Sucursal; readonly distancia: number } | null = null
  for (const sucursal of sucursales) {
    const zona = poligonoZona(sucursal.delivery_zone)
    if (!zona || !puntoEnPoligono(punto, zona)) continue
    const medio = (eje: keyof Punto) => zona.reduce((suma, esquina) => suma + esquina[eje], 0) / zona.length
    const distancia = (medio('lat') - punto.lat) ** 2 + (medio('lng') - punto.lng) ** 2
    if (!cercana || distancia < cercana.distancia) cercana = { sucursal, distancia }
  }
  return cercana?.sucursal ?? null
}
