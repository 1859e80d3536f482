import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { poligonoZona, puntoEnPoligono } from '@/ordering/entrega/zonaDeReparto.ts'

/**
 * Of the branches in whose zone a place lies, the one whose zone has its middle nearest; null when it lies in none. One that
 * delivers now comes before the others, by `turno`. The backend sends the order to the same one, by `sucursal_que_cubre`.
 */
export function sucursalQueCubre<Sucursal extends { readonly delivery_zone: unknown }>(
  punto: Punto,
  sucursales: readonly Sucursal[],
  turno: (sucursal: Sucursal) => number = () => 0,
): Sucursal | null {
  let cercana: { readonly sucursal: Sucursal; readonly lejania: readonly [number, number] } | null = null
  for (const sucursal of sucursales) {
    const zona = poligonoZona(sucursal.delivery_zone)
    if (!zona || !puntoEnPoligono(punto, zona)) continue
    const medio = (eje: keyof Punto) => zona.reduce((suma, esquina) => suma + esquina[eje], 0) / zona.length
    const distancia = (medio('lat') - punto.lat) ** 2 + (medio('lng') - punto.lng) ** 2
    const lejania = [turno(sucursal), distancia] as const
    if (!cercana || estaAntes(lejania, cercana.lejania)) cercana = { sucursal, lejania }
  }
  return cercana?.sucursal ?? null
}

const estaAntes = ([turno, distancia]: readonly [number, number], otra: readonly [number, number]): boolean =>
  turno < otra[0] || (turno === otra[0] && distancia < otra[1])

/** Who delivers now comes first, then who does so later, and last who never does. */
export const turnoDeReparto = (reparte: boolean, abierta: boolean): number =>
  reparte ? (abierta ? 0 : 1) : 2
