/*
 * Pins down how typed numbers are read and how quantities and costs are converted between an
 * ingredient's own unit and the one people type in.
 */
import { expect, test } from 'vitest'
import {
  cantidadPorEditar,
  factorDe,
  formatearCantidad,
  formatearCostoUnidad,
  unidadesCaptura,
} from '@/inventory/cantidades/unidades.ts'
import { leerNumero } from '@/ui/leerNumero.ts'

test.each([
  ['2.5', 2.5],
  [' .5 ', 0.5],
  ['-3', -3],
  ['2kg', 2],
  ['', 0],
  [' ', 0],
  // None of these may reach a shelf as a 0 or a 1.
  ['-', Number.NaN],
  ['.', Number.NaN],
  ['abc', Number.NaN],
  ['1,5', Number.NaN],
  ['1,500', Number.NaN],
])('"%s" reads as %s', (texto, numero) => {
  // toBe compares with Object.is, so NaN matches NaN here.
  expect(leerNumero(texto)).toBe(numero)
})

test('grams and millilitres are typed and shown as kilograms and litres', () => {
  expect(unidadesCaptura('g').map(({ etiqueta }) => etiqueta)).toEqual(['kg', 'g'])
  // L is no unit of g, so its factor falls back to that of the first unit, kg.
  expect([factorDe('ml', 'L'), factorDe('ml', 'ml'), factorDe('g', 'L'), factorDe('kg', 'kg')]).toEqual([
    1000, 1, 1000, 1,
  ])
  expect(unidadesCaptura(null)).toEqual([{ etiqueta: 'pza', factor: 1 }])
  const cantidades = [
    [2500, 'g', '2.5 kg'],
    [1234567, 'g', '1,234.57 kg'],
    [999.999, 'g', '1,000 g'],
    [-1500, 'ml', '-1.5 L'],
    [0.333, 'kg', '0.33 kg'],
    ['x', 'pza', '0 pza'],
  ] as const
  // 999.999 g shows as 1,000 g and not as 1 kg: the unit is chosen before rounding.
  for (const [cantidad, unidad, texto] of cantidades) expect(formatearCantidad(cantidad, unidad)).toBe(texto)
  expect([0.085, 0.02].map((costo, i) => formatearCostoUnidad(costo, i ? 'ml' : 'g'))).toEqual([
    '$85.00/kg',
    '$20.00/L',
  ])
  expect(formatearCostoUnidad(12.5, 'pza')).toBe('$12.50/pza')
  // 333.3333 g is 0.3333333 kg, rounded to three decimals for editing.
  expect([2500, 333.3333].map((gramos) => cantidadPorEditar(gramos, 'g'))).toEqual(['2.5', '0.333'])
  expect(cantidadPorEditar(12, 'pza')).toBe('12')
})
