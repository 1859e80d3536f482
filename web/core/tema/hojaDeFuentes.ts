const SERVICIO = import.meta.env.VITE_FUENTES_URL || 'https://fonts.googleapis.com/css2?'

/** Address of the stylesheet that brings these web fonts. */
export function hojaDeFuentes(...familias: string[]): string {
  return `${SERVICIO}${familias.map((familia) => `family=${familia}`).join('&')}&display=swap`
}
