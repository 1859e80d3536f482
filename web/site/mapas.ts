/** Opens the place in the visitor's maps. */
export function urlBusquedaMapa(lugar: string): string {
  return `https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(lugar)}`
}

/** Leads there by car. */
export function urlComoLlegar(lugar: string): string {
  return `https://www.google.com/maps/dir/?api=1&destination=${encodeURIComponent(lugar)}&travelmode=driving`
}

/** Shows the place in a frame of the page; the higher the zoom, the nearer. */
export function urlMapaIncrustado(lugar: string, zoom?: number): string {
  return `https://www.google.com/maps?q=${encodeURIComponent(lugar)}${zoom ? `&z=${zoom}` : ''}&output=embed`
}
