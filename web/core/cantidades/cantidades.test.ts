/*
 * Takes quantities and costs from typed text to numbers and back to the text that people read. The
 * reading of separators depends on a format shared by the whole module, which one test switches to
 * Chile's.
 */
import { afterEach, expect, test } from 'vitest'
import {
  cantidadPorEditar,
  factorDe,
  formatearCantidad,
  formatearCostoUnidad,
  formatearMedida,
  unidadesCaptura,
} from '@/core/cantidades/unidades.ts'
import { fijarFormatoDeImportes } from '@/ui/importe.ts'
import { escribirNumero, leerCosto, leerNumero } from '@/ui/leerNumero.ts'

// The format outlasts the test that sets it, so it is put back after each.
afterEach(() => fijarFormatoDeImportes('es-MX', 'MXN', 2))

test.each([
  ['2.5', 2.5],
  [' .5 ', 0.5],
  ['-3', -3],
  ['2kg', 2],
  ['', 0],
  [' ', 0],
  ['1,5', 1.5],
  ['1,234.5', 1234.5],
  // As Costa Rica writes it.
  ['12 500', 12_500],
  // None of these may reach a shelf as a 0 or a 1.
  ['-', Number.NaN],
  ['.', Number.NaN],
  ['abc', Number.NaN],
  ['1,500', Number.NaN],
  ['1.2.3', Number.NaN],
  ['1,50,000', Number.NaN],
])('"%s" reads as %s', (texto, numero) => {
  // `toBe` compares with `Object.is`, for which NaN equals NaN.
  expect(leerNumero(texto)).toBe(numero)
})

test('in Santiago the comma parts decimals, and three digits of a cost are always thousands', () => {
  fijarFormatoDeImportes('es-CL', 'CLP', 0)
  const leidos = ['12.500', '1,250', '12.5', '0.125', '1.234,5'].map((texto) => leerNumero(texto))
  expect(leidos).toEqual([12_500, 1.25, 12.5, 0.125, 1234.5])
  expect(['8.990', '8,990', '8,99', '1.250,5'].map(leerCosto)).toEqual([8990, 8990, 8.99, 1250.5])
  // Numbers with three decimals are the hard ones: written carelessly, 1.125 would come back as
  // 1125.
  for (const guardado of [0.085, 1.125, 12.5, 8990, 1234.567]) {
    expect([leerNumero, leerCosto].map((leer) => leer(escribirNumero(guardado)))).toEqual([
      guardado,
      guardado,
    ])
  }
})

test('grams and millilitres are typed and shown as kilograms and litres', () => {
  expect(unidadesCaptura('g').map(({ etiqueta }) => etiqueta)).toEqual(['kg', 'g'])
  // Grams have no litres, so `factorDe('g', 'L')` falls back to the first unit, kg, with 1000.
  expect([factorDe('ml', 'L'), factorDe('ml', 'ml'), factorDe('g', 'L'), factorDe('kg', 'kg')]).toEqual([
    1000, 1, 1000, 1,
  ])
  expect(unidadesCaptura(null)).toEqual([{ etiqueta: 'pza', factor: 1 }])
  // The size is compared before rounding: 999.999 g stays in grams and is then rounded to 1,000 g.
  // The sign does not count, and what is no number becomes 0.
  const cantidades = [
    [2500, 'g', '2.5 kg'],
    [1234567, 'g', '1,234.57 kg'],
    [999.999, 'g', '1,000 g'],
    [-1500, 'ml', '-1.5 L'],
    [0.333, 'kg', '0.33 kg'],
    ['x', 'pza', '0 pza'],
  ] as const
  for (const [cantidad, unidad, texto] of cantidades) expect(formatearCantidad(cantidad, unidad)).toBe(texto)
  expect([formatearMedida(45_664, 'g'), formatearMedida(0.085, 'kg')]).toEqual(['45.664 kg', '0.085 kg'])
  // A cost per gram is multiplied by 1000: 0.085 gives 85 per kilogram.
  expect([0.085, 0.02].map((costo, i) => formatearCostoUnidad(costo, i ? 'ml' : 'g'))).toEqual([
    '$85.00/kg',
    '$20.00/L',
  ])
  expect(formatearCostoUnidad(12.5, 'pza')).toBe('$12.50/pza')
  // Three decimals of a kilogram are whole grams, so 333.3333 g is offered as 0.333.
  expect([2500, 333.3333].map((gramos) => cantidadPorEditar(gramos, 'g'))).toEqual(['2.5', '0.333'])
  expect(cantidadPorEditar(12, 'pza')).toBe('12')
})
