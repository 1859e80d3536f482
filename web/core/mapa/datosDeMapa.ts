import type { Punto } from '@/core/empresa/sucursalActual.ts'

export interface VistaDeMapa {
  /** The points that the map has to show. A single one becomes its centre. */
  readonly puntos: readonly Punto[]
  /** The zoom for a single point. */
  readonly zoom: number
  /** The room to leave around several points, in pixels. */
  readonly margen?: number
}

export interface MarcaDeMapa {
  /** A mark that is given again under the same id moves there. */
  readonly id: string
  readonly lugar: Punto
  readonly titulo: string
  /** Draws a filled circle of this size in pixels; left out, the mark is a pin. */
  readonly radio?: number
  readonly color?: string
  /** Lets the mark be dragged, or moved with the arrow keys. */
  readonly onMover?: (lugar: Punto) => void
}

export interface ContenidoDeMapa {
  /** Marks on the map; the last one lies on top. */
  readonly marcas?: readonly MarcaDeMapa[]
  /** The corners of an area, in order. */
  readonly zona?: readonly Punto[] | null
  /** Lets the area's corners be moved, added from the middle of a side and removed. */
  readonly onZona?: (zona: Punto[]) => void
  /** A line: a way, or an area that is being drawn. */
  readonly linea?: readonly Punto[]
  readonly onToque?: (lugar: Punto) => void
}

/** Whether two points are the same place, however they were rounded on their way; the last digit is a centimetre. */
export const mismoLugar = (uno: Punto, otro: Punto): boolean =>
  Math.abs(uno.lat - otro.lat) < 1e-7 && Math.abs(uno.lng - otro.lng) < 1e-7
