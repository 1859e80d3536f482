/*
 * Checks the paging of `traerTodo` and the slicing of `traerTodoPorIds` against fake queries that
 * answer from memory. `tabla` notes each range asked for, so the tests can count requests as well
 * as compare rows.
 */
import { expect, test } from 'vitest'
import { traerTodo, traerTodoPorIds } from '@/core/backend/traerTodo.ts'

function tabla(filas: readonly number[]) {
  const pedidos: [number, number][] = []
  const consulta = {
    range: async (desde: number, hasta: number) => {
      pedidos.push([desde, hasta])
      return { data: filas.slice(desde, hasta + 1), error: null }
    },
  }
  return { consulta, pedidos }
}

const hasta = (n: number) => Array.from({ length: n }, (_, i) => i)

// Exactly 1000 rows take two requests: a full page may have more behind it, so only a shorter one,
// here an empty one, ends the reading.
test.each([
  [999, 1],
  [1000, 2],
  [2500, 3],
])('%i rows come whole and in order with %i requests', async (cuantas, pedidas) => {
  const { consulta, pedidos } = tabla(hasta(cuantas))
  expect(await traerTodo(() => consulta)).toEqual(hasta(cuantas))
  expect(pedidos).toHaveLength(pedidas)
})

test('an error of a page is thrown, not read as the end', async () => {
  const caida = new Error('sin red')
  await expect(traerTodo(() => ({ range: async () => ({ data: null, error: caida }) }))).rejects.toBe(caida)
})

test('many ids are asked for in slices', async () => {
  const tramos: number[] = []
  const ids = hasta(450).map(String)
  const filas = await traerTodoPorIds(ids, (tramo) => {
    tramos.push(tramo.length)
    return { range: async () => ({ data: tramo, error: null }) }
  })
  expect(tramos).toEqual([200, 200, 50])
  expect(filas).toEqual(ids)
})
