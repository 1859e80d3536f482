interface Coordenadas {
  readonly lat: number | null
  readonly lng: number | null
  readonly error: string | null
}

const sin = (error: string | null): Coordenadas => ({ lat: null, lng: null, error })

/** The place that two texts name. Both may be left empty. */
export function leerCoordenadas(latitud: string, longitud: string): Coordenadas {
  const textos = [latitud, longitud].map((texto) => texto.trim().replace(',', '.'))
  if (textos.every((texto) => texto === '')) return sin(null)
  if (textos.includes('')) return sin('Escribe la latitud y la longitud, o deja las dos vacías')
  const [lat = Number.NaN, lng = Number.NaN] = textos.map(Number)
  if (!(Math.abs(lat) <= 90)) return sin('La latitud debe ser un número entre -90 y 90')
  if (!(Math.abs(lng) <= 180)) return sin('La longitud debe ser un número entre -180 y 180')
  return { lat, lng, error: null }
}

/** What typing in one of both fields changes: maps copy a place as "19.432608, -99.133209", both numbers at once. */
export function coordenadaEscrita(campo: 'lat' | 'lng', texto: string): { lat?: string; lng?: string } {
  const [, lat, lng] = /^\s*(-?\d+\.\d+)\s*,\s*(-?\d+\.\d+)\s*$/.exec(texto) ?? []
  return lat && lng ? { lat, lng } : { [campo]: texto }
}

export function urlMapaCoordenadas(lat: number, lng: number): string {
  return `https://www.google.com/maps?${new URLSearchParams({ q: `${lat},${lng}` })}`
}

/** Why the device's place is not known, by the browser's number for it, and what to do. */
export function mensajeErrorUbicacion(codigo: number): string {
  switch (codigo) {
    case 1:
      return 'No diste permiso para usar tu ubicación. Actívalo en el candado junto a la dirección del navegador, o escríbela en “Avanzado”.'
    case 3:
      return 'Tardó demasiado en encontrar tu ubicación. Intenta de nuevo o escríbela en “Avanzado”.'
    default:
      return 'No pudimos detectar tu ubicación. Intenta de nuevo o escríbela en “Avanzado”.'
  }
}
