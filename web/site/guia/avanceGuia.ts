import type { PasoGuia } from '@/site/guia/Guia.ts'

/** How far a guide has come. */
export interface AvanceGuia {
  readonly pasos: readonly PasoGuia[]
  readonly lugar: number
  /** Where the visitor was going last: a step that drops out is passed over the same way. */
  readonly direccion: 1 | -1
}

/** Null when the guide is over. */
export function mover(avance: AvanceGuia, direccion: 1 | -1): AvanceGuia | null {
  const lugar = avance.lugar + direccion
  if (lugar < 0) return avance
  return lugar < avance.pasos.length ? { ...avance, lugar, direccion } : null
}

/** Takes out a step that has nothing to show on this site. */
export function quitar({ pasos, lugar, direccion }: AvanceGuia, paso: PasoGuia): AvanceGuia {
  return {
    pasos: pasos.filter((otro) => otro !== paso),
    lugar: direccion < 0 ? Math.max(lugar - 1, 0) : lugar,
    direccion,
  }
}
