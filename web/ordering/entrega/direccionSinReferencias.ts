/** The address alone, without cross streets and what helps to find the door: no map knows "Portón negro". */
export function direccionSinReferencias(direccion: string): string {
  return direccion.split(' · ', 1)[0] ?? ''
}
