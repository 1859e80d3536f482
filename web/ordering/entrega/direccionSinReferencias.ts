/** The address alone, without what helps to find the door: no map knows that. */
export function direccionSinReferencias(direccion: string): string {
  return direccion.split(' · Ref: ', 1)[0] ?? ''
}
