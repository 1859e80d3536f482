/*
 * Checks the arithmetic of a long list or grid without any layout: which rows to draw for a scroll
 * position, and to which index a key leads.
 */
import { expect, test } from 'vitest'
import { destinoDeTecla, filasALaVista } from '@/ui/rejilla.ts'

test.each([
  ['at the top', 0, 0, 9],
  ['in the middle', 10_050, 97, 110],
  ['at the end', 499_400, 4991, 5000],
  ['scrolled further than a list that has just become shorter', 900_000, 4997, 5000],
])('few rows are drawn %s', (_, desplazamiento, desde, hasta) => {
  // At 10,050 px the view spans rows 100 to 107; three more on each side give 97 to 110, the end
  // excluded.
  expect(filasALaVista({ desplazamiento, alto: 600, altoFila: 100, filas: 5000 })).toEqual({ desde, hasta })
})

test('keys walk a grid without leaving it', () => {
  // Three columns; the last row has one element, 9.
  const cuadricula = { total: 10, columnas: 3, filasPorPagina: 2 }
  // Each step is key, start, result. PageUp from 4 would land on -2, so it stops in the top row of
  // the same column: 4 % 3 = 1.
  const pasos: [string, number, number | null][] = [
    ['ArrowRight', 2, 3],
    ['ArrowRight', 9, 9],
    ['ArrowLeft', 0, 0],
    ['ArrowDown', 1, 4],
    ['ArrowDown', 7, 9],
    ['ArrowDown', 9, 9],
    ['ArrowUp', 2, 2],
    ['PageUp', 7, 1],
    ['PageUp', 4, 1],
    ['PageDown', 0, 6],
    ['End', 0, 9],
    ['Home', 9, 0],
    ['Enter', 4, null],
  ]
  for (const [tecla, desde, hasta] of pasos) {
    expect(destinoDeTecla(tecla, desde, cuadricula), `${tecla} from ${desde}`).toBe(hasta)
  }
})
