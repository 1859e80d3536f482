import type { Punto } from '@/core/empresa/sucursalActual.ts'

export interface VistaDeMapa {
  /** All of them are to be seen; a single one is the centre. */
  readonly puntos: readonly Punto[]
  /** Of a single point. */
  readonly zoom: number
  /** Around several, in pixels. */
  readonly margen?: number
}

export interface MarcaDeMapa {
  /** What is given again under the same one moves. */
  readonly id: string
  readonly lugar: Punto
  readonly titulo: string
  /** Makes it a filled circle of this size in pixels; without it, it is a pin. */
  readonly radio?: number
  readonly color?: string
  /** It can be dragged, or moved with the arrow keys. */
  readonly onMover?: (lugar: Punto) => void
}

export interface ContenidoDeMapa {
  /** The last one lies on top. */
  readonly marcas?: readonly MarcaDeMapa[]
  /** The corners of an area, in order. */
  readonly zona?: readonly Punto[] | null
  /** Its corners can be moved, added from the middle of a side and removed. */
  readonly onZona?: (zona: Punto[]) => void
  /** A line: a way, or an area that is being drawn. */
  readonly linea?: readonly Punto[]
  readonly onToque?: (lugar: Punto) => void
}

/** The same place, however it was rounded on its way; the last digit is a centimetre. */
export const mismoLugar = (uno: Punto, otro: Punto): boolean =>
  Math.abs(uno.lat - otro.lat) < 1e-7 && Math.abs(uno.lng - otro.lng) < 1e-7
