import type { Zona } from '@/service/croquis/Zona.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'

// The floor plan's own units are the pixels of the editor's canvas, from its upper left corner. Tables stand on the plan
// itself and not within their area: moving an area leaves them where they are.

export interface Punto {
  readonly x: number
  readonly y: number
}

export interface Medidas {
  readonly width: number
  readonly height: number
}

/** From a table's corner to the finger that drags it. */
const AGARRE_MESA = 25
const MINIMO_AREA = { width: 100, height: 80 }
/** What a table takes up on the plan, for the plan to reach around it. */
const LADO_MESA = 60
const MARGEN = 20
const SIN_AREA = { minX: 0, minY: 0, maxX: 400, maxY: 300 }

/** An area under the finger; it stays on the canvas. */
export function moverArea(area: Medidas, hacia: Punto, lienzo: Medidas): Punto {
  const { x, y } = dentro(hacia)
  return {
    x: Math.max(0, Math.min(x - area.width / 2, lienzo.width - area.width)),
    y: Math.max(0, Math.min(y - area.height / 2, lienzo.height - area.height)),
  }
}

export function moverMesa(hacia: Punto): Punto {
  const { x, y } = dentro(hacia)
  return { x: x - AGARRE_MESA, y: y - AGARRE_MESA }
}

/** The size of an area whose lower right corner is dragged. */
export function redimensionarArea(
  { position_x, position_y }: Pick<Zona, 'position_x' | 'position_y'>,
  hasta: Punto,
): Medidas {
  return {
    width: Math.max(MINIMO_AREA.width, hasta.x - position_x),
    height: Math.max(MINIMO_AREA.height, hasta.y - position_y),
  }
}

function dentro({ x, y }: Punto): Punto {
  return { x: Math.max(0, x), y: Math.max(0, y) }
}

/** What the plan of one area covers: the area, and its tables wherever they stand. */
export function limitesDeArea(area: Zona | undefined, mesas: readonly Mesa[]): typeof SIN_AREA {
  if (!area) return SIN_AREA
  const suyas = mesas.filter(({ floor_plan_area_id }) => floor_plan_area_id === area.id)
  const xs = suyas.map(({ position_x }) => position_x ?? 0)
  const ys = suyas.map(({ position_y }) => position_y ?? 0)
  return {
    minX: Math.min(area.position_x, ...xs) - MARGEN,
    minY: Math.min(area.position_y, ...ys) - MARGEN,
    maxX: Math.max(area.position_x + area.width, ...xs.map((x) => x + LADO_MESA)) + MARGEN,
    maxY: Math.max(area.position_y + area.height, ...ys.map((y) => y + LADO_MESA)) + MARGEN,
  }
}
