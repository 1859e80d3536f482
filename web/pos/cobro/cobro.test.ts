/*
 * Checks the small rules for amounts, payment lines, elapsed time and labels by calling plain
 * functions with literal values. The clock is passed in as a fixed instant, so nothing here
 * depends on when the tests run. The last test walks the shared list of countries, so a country
 * added there is covered without a new row.
 */
import { expect, test } from 'vitest'
import { etiquetaTipoPedido } from '@/core/pedidos/etiquetaTipoPedido.ts'
import { billetes } from '@/pos/cobro/billetes.ts'
import {
  armarPagos,
  calcularCambio,
  categoriaInicial,
  montosCuadran,
  tiempoTranscurrido,
} from '@/pos/cobro/cobroCaja.ts'
import { PAISES } from '../../../supabase/functions/_comun/paises.ts'

test('a cent may be left over between parts, two may not', () => {
  // In floating point 100.01 - 100 is slightly more than 0.01; the extra 1e-9 in the comparison
  // lets this pass.
  expect(montosCuadran(100, 100.01)).toBe(true)
  expect(montosCuadran(100, 100.02)).toBe(false)
})

test('only parts that pay something become payment lines, and nothing is paid below zero', () => {
  const partes = [
    { metodo: 'efectivo', monto: 150 },
    { metodo: 'tarjeta', monto: 0 },
    { metodo: 'app', monto: Number.NaN },
  ] as const
  // The 999 is ignored for a split, and NaN drops out because NaN > 0 is false.
  expect(armarPagos('mixto', 999, partes)).toEqual([{ metodo: 'efectivo', monto: 150 }])
  expect(armarPagos('efectivo', -5)).toEqual([{ metodo: 'efectivo', monto: 0 }])
})

test('change or shortfall', () => {
  expect(calcularCambio(500, 432.5)).toEqual({ cambio: 67.5, falta: 0 })
  expect(calcularCambio(400, 432.5)).toEqual({ cambio: 0, falta: 32.5 })
})

test('elapsed time in whole hours and minutes', () => {
  const ahora = Date.parse('2027-01-01T12:05:59Z')
  expect(tiempoTranscurrido('2027-01-01T10:00:00Z', ahora)).toBe('2h 5m')
  // A start in the future counts as zero minutes, as does text that is no date.
  expect(tiempoTranscurrido('2027-01-01T13:00:00Z', ahora)).toBe('0h 0m')
  expect(tiempoTranscurrido('ayer', ahora)).toBe('0h 0m')
})

test('the menu opens on the first category that sells something', () => {
  const categorias = [{ id: 'vacía' }, { id: 'tacos' }]
  expect(categoriaInicial(categorias, [{ category_id: 'tacos' }])).toBe('tacos')
  expect(categoriaInicial(categorias, [])).toBe('vacía')
  expect(categoriaInicial([], [])).toBeNull()
})

test.each([
  [{ order_type: 'delivery', table_number: 4 }, 'DOMICILIO', false],
  [{ is_takeaway: true, table_number: 4 }, 'PARA LLEVAR', false],
  [{ is_takeaway: true, source: 'web' }, 'RECOGE', false],
  [{ order_type: 'dine_in', source: 'web', table_number: 4 }, 'MESA 4', true],
])('%j is called %s', (pedido, titulo, esMesa) => {
  expect(etiquetaTipoPedido(pedido)).toMatchObject({ titulo, esMesa })
})

test('every country pays with notes of its own', () => {
  const deMexico = billetes('MXN')
  // Compares with ===, so a currency sharing the Mexican result fails.
  for (const { currency } of PAISES) expect(billetes(currency) === deMexico).toBe(currency === 'MXN')
})
