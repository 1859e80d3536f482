import type { Punto } from '@/core/empresa/sucursalActual.ts'

/** Nobody brings a meal farther; more was mistyped. */
export const KM_MAXIMOS = 100

const RADIO_TERRESTRE_KM = 6371
const ESQUINAS = 36
const rad = (grados: number) => (grados * Math.PI) / 180
const grados = (radianes: number) => (radianes * 180) / Math.PI

export function distanciaKm(desde: Punto, hasta: Punto): number {
  const a =
    Math.sin(rad(hasta.lat - desde.lat) / 2) ** 2 +
    Math.cos(rad(desde.lat)) * Math.cos(rad(hasta.lat)) * Math.sin(rad(hasta.lng - desde.lng) / 2) ** 2
  return 2 * RADIO_TERRESTRE_KM * Math.asin(Math.sqrt(a))
}

/** The area within a distance, as corners: zones are stored as such. */
export function circulo(centro: Punto, km: number): readonly Punto[] {
  const alto = grados(km / RADIO_TERRESTRE_KM)
  const ancho = alto / Math.cos(rad(centro.lat))
  return Array.from({ length: ESQUINAS }, (_, i) => {
    const giro = (2 * Math.PI * i) / ESQUINAS
    const a6 = (valor: number) => Number(valor.toFixed(6))
    return { lat: a6(centro.lat + alto * Math.cos(giro)), lng: a6(centro.lng + ancho * Math.sin(giro)) }
  })
}

/** How far an area reaches that `circulo` has made around this place; null for any other. */
export function kmDeCirculo(zona: readonly Punto[] | null, centro: Punto | null): number | null {
  const [primera] = zona ?? []
  if (!zona || !primera || !centro || zona.length !== ESQUINAS) return null
  const km = Math.round(distanciaKm(centro, primera) * 100) / 100
  const esperada = circulo(centro, km)
  // Rounded to a hundredth of a kilometre, a corner lies up to five metres off.
  const cerca = zona.every((esquina, i) => distanciaKm(esquina, esperada[i] ?? centro) < 0.01)
  return cerca ? km : null
}
