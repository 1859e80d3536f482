/*
 * Checks how leerEscritos turns typed rows into dishes or into a single warning, with leerPrecio
 * doing the real reading of prices.
 */
import { expect, test } from 'vitest'
import { leerEscritos, PLATILLO_VACIO } from '@/platform/onboarding/menu/PlatilloEscrito.ts'

const escrito = (name: string, precioTxt: string, category = '') => ({
  ...PLATILLO_VACIO,
  name,
  precioTxt,
  category,
})

test('typed dishes have the prices that they would have in a file, and a category', () => {
  // A comma before three digits groups thousands, before one digit it marks decimals, and a third
  // decimal is rounded: 1234.567 becomes 1234.57. The nameless row is dropped despite its price.
  const escritos = [
    escrito(' Taco ', '1,250', ' Tacos '),
    escrito('Agua', '12,5'),
    escrito('', '30'),
    escrito('Sopa', '$1,234.567'),
  ]
  const leidos = leerEscritos(escritos, 'Bebidas')
  expect('filas' in leidos && leidos.filas.map((fila) => [fila.name, fila.category, fila.price])).toEqual([
    ['Taco', 'Tacos', 1250],
    ['Agua', 'Bebidas', 12.5],
    ['Sopa', 'Bebidas', 1234.57],
  ])
  // Zero is a valid price.
  expect(leerEscritos([escrito('Flan', '0')])).toMatchObject({ filas: [{ category: 'General', price: 0 }] })
})

test('dishes without a price are named before those with a wrong one', () => {
  const malos = [escrito('Taco', '-3'), escrito('Sopa', 'gratis')]
  expect(leerEscritos([...malos, escrito('Agua ', ' '), escrito('Flan', '')])).toEqual({
    aviso: 'Falta el precio de: Agua, Flan',
  })
  expect(leerEscritos(malos)).toEqual({ aviso: 'Revisa el precio de: Taco, Sopa' })
})
