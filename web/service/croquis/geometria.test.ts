/*
 * Checks the floor plan's geometry with plain numbers, without drawing anything: moving, resizing
 * and the limits of an area's plan.
 */
import { expect, test } from 'vitest'
import { limitesDeArea, moverArea, moverMesa, redimensionarArea } from '@/service/croquis/geometria.ts'
import type { Zona } from '@/service/croquis/Zona.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'

const lienzo = { width: 800, height: 500 }
const area = { id: 'a', position_x: 50, position_y: 60, width: 200, height: 150 } as Zona

// The third case is wider than the canvas: 800 - 900 gives -100, and the lower limit of 0 has to
// win.
test('an area stays on the canvas, whatever its size; a table may reach over the upper left edges', () => {
  expect(moverArea(area, { x: 400, y: 250 }, lienzo)).toEqual({ x: 300, y: 175 })
  expect(moverArea(area, { x: -20, y: 900 }, lienzo)).toEqual({ x: 0, y: 350 })
  expect(moverArea({ width: 900, height: 80 }, { x: 400, y: 40 }, lienzo)).toEqual({ x: 0, y: 0 })
  expect(moverMesa({ x: -9, y: 120 })).toEqual({ x: -25, y: 95 })
})

// From the corner at 50, 60 the first pointer would leave 40 by 35, which is raised to the
// minimum.
test('an area keeps room for a table', () => {
  expect(redimensionarArea(area, { x: 90, y: 95 })).toEqual({ width: 100, height: 80 })
  expect(redimensionarArea(area, { x: 1050, y: 260 })).toEqual({ width: 1000, height: 200 })
})

test('the plan of an area reaches to its farthest table', () => {
  // A null position counts as 0, hence `minX` -20; 600 + 60 + 20 gives 680, and the table of
  // another area is ignored.
  const mesa = (floor_plan_area_id: string, position_x: number | null) =>
    ({ floor_plan_area_id, position_x, position_y: 100 }) as Mesa
  expect(limitesDeArea(area, [mesa('a', 600), mesa('a', null), mesa('otra', 5000)])).toEqual({
    minX: -20,
    minY: 40,
    maxX: 680,
    maxY: 230,
  })
  expect(limitesDeArea(undefined, [])).toEqual({ minX: 0, minY: 0, maxX: 400, maxY: 300 })
})
