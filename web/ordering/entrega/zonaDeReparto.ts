import type { Punto } from '@/core/empresa/sucursalActual.ts'

/** The corners of a stored delivery zone; null when they enclose nothing. */
export function poligonoZona(zona: unknown): readonly Punto[] | null {
  if (!Array.isArray(zona)) return null
  const puntos = zona
    .filter((punto) => typeof punto === 'object' && punto !== null)
    .map(({ lat, lng }) => ({ lat: Number(lat), lng: Number(lng) }))
    .filter(({ lat, lng }) => Number.isFinite(lat) && Number.isFinite(lng))
  return puntos.length >= 3 ? puntos : null
}

/** Whether a line from the point to the east leaves the polygon more often than it enters. */
export function puntoEnPoligono({ lat, lng }: Punto, poligono: readonly Punto[] | null): boolean {
  if (!poligono || poligono.length < 3) return false
  let dentro = false
  let anterior = poligono[poligono.length - 1] as Punto
  for (const esquina of poligono) {
    const cruzaLaAltura = esquina.lat > lat !== anterior.lat > lat
    if (
      cruzaLaAltura &&
      lng < ((anterior.lng - esquina.lng) * (lat - esquina.lat)) / (anterior.lat - esquina.lat) + esquina.lng
    ) {
      dentro = !dentro
    }
    anterior = esquina
  }
  return dentro
}
