/** The state of this till's print station. Where several hold, the first of this list counts. */
export type EstadoEstacion =
  /** The branch prints no kitchen tickets. */
  | 'apagada'
  /** Whether this computer can print is not known yet. */
  | 'buscando_qz'
  | 'sin_qz'
  | 'sin_impresora'
  /** Switched off on this device. */
  | 'pausada'
  | 'imprimiendo'
  | 'fallo'
  | 'lista'

interface SituacionEstacion {
  readonly usaComandera: boolean
  /** Whether this computer prints; null while nobody has looked. */
  readonly imprime: boolean | null
  readonly hayImpresora: boolean
  readonly encendida: boolean
  readonly imprimiendo: boolean
  readonly fallo: boolean
}

export function estadoEstacion(situacion: SituacionEstacion): EstadoEstacion {
  if (!situacion.usaComandera) return 'apagada'
  if (situacion.imprime === null) return 'buscando_qz'
  if (!situacion.imprime) return 'sin_qz'
  if (!situacion.hayImpresora) return 'sin_impresora'
  if (!situacion.encendida) return 'pausada'
  if (situacion.imprimiendo) return 'imprimiendo'
  return situacion.fallo ? 'fallo' : 'lista'
}
