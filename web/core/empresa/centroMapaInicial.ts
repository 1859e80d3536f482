import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { type Punto, puntoReferencia } from '@/core/empresa/sucursalActual.ts'

/** What a map shows before anybody has placed anything: the restaurant, else its country, else the world. */
export function centroMapaInicial(): Punto & { zoom: number } {
  const punto = puntoReferencia()
  if (punto) return { ...punto, zoom: 13 }
  if ((empresaActual()?.country || 'MX') === 'MX') return { lat: 23.6345, lng: -102.5528, zoom: 5 }
  return { lat: 0, lng: 0, zoom: 2 }
}
