/** The pages that are drawn beforehand, when the site is built. */
export const RUTAS_DIBUJADAS = [
  '/',
  '/funciones',
  '/empresa',
  '/casos/pelkor-sushi',
  '/descargas',
  '/terminos',
  '/privacidad',
] as const

export function sinBarraFinal(ruta: string): string {
  return ruta.replace(/(?<=.)\/$/, '')
}
