export interface TiemposCocina {
  readonly amarillo: number
  readonly rojo: number
}

/** Whole minutes; 0 for what is no number. */
export function leerMinutos(texto: string): number {
  return Math.round(Number(texto)) || 0
}

/** What is wrong with the thresholds; null when nothing is. */
export function validarTiempos({ amarillo, rojo }: TiemposCocina): string | null {
  if (!amarillo || !rojo) return 'Escribe los dos tiempos'
  if (amarillo < 1 || amarillo > 120) return 'El amarillo va de 1 a 120 minutos'
  if (rojo > 180) return 'El rojo no puede pasar de 180 minutos'
  return rojo > amarillo ? null : 'El rojo debe ser mayor que el amarillo'
}
