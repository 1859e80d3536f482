import { afterEach, expect, test, vi } from 'vitest'
import {
  formatearCambio,
  formatearEje,
  formatearImporte,
  formatearMoneda,
} from '@/core/dinero/formatearMoneda.ts'
import { monedaEnPalabras } from '@/core/dinero/monedaEnPalabras.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { esPagoSaldoLealtad } from '@/core/dinero/saldoLealtad.ts'
import { seParece } from '@/core/dinero/seParece.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import * as empresa from '@/core/empresa/empresaActual.ts'

afterEach(() => void vi.restoreAllMocks())

test.each([
  [1.005, 1.01],
  [0.1 + 0.2, 0.3],
  [2.675, 2.68],
  [-1.234, -1.23],
  [Number.NaN, 0],
  [Number.POSITIVE_INFINITY, 0],
])('%s rounds to %s', (valor, centavos) => {
  expect(redondearCentavos(valor)).toBe(centavos)
})

test('amounts read as the restaurant writes them', () => {
  expect(formatearMoneda(1234.5)).toBe('$1,234.50')
  expect(formatearMoneda('sin precio')).toBe('$0.00')
  expect(formatearMoneda(-0.001)).toBe('$0.00')
  expect(formatearMoneda(-5)).toBe('-$5.00')
  expect(formatearMoneda(10, { symbol: false, decimals: 0 })).toBe('10')
  expect(formatearImporte(null)).toBe('$0.00')
  expect(formatearImporte(3, false)).toBe('3.00')
  expect([5, -5, 0.001, -0.001].map((monto) => formatearCambio(monto))).toEqual([
    '+$5.00',
    '−$5.00',
    '$0.00',
    '$0.00',
  ])
  expect([38, 38.5].map((monto) => formatearMoneda(monto, 'corto'))).toEqual(['$38', '$38.50'])
})

test.each([
  ['es-MX', 'MXN', ['$2', '$12,346', '$1.5k', '$1,500k', '$20M', 'pesos']],
  ['es-CL', 'CLP', ['$2', '$12.346', '$1,5k', '$1.500k', '$20M', 'pesos']],
  ['es-ES', 'EUR', ['2,45 €', '12.345,50 €', '1,5k €', '1500k €', '20M €', 'euros']],
  ['es-PE', 'PEN', ['S/ 2.45', 'S/ 12,345.50', 'S/ 1.5k', 'S/ 1,500k', 'S/ 20M', 'soles']],
])('in lists, beside charts and in words amounts are those of %s', (locale, currency, escritos) => {
  empresa.fijarEmpresaActual({ locale, currency } as Empresa)
  expect(
    [
      formatearMoneda(2.45, 'lista'),
      formatearMoneda(12_345.5, 'lista'),
      ...[1500, 1_500_000, 20_000_000].map(formatearEje),
      monedaEnPalabras(),
    ].map((texto) => texto.replace(/\s/g, ' ')),
  ).toEqual(escritos)
  empresa.fijarEmpresaActual(null)
})

test('a currency that is no code still gives an amount', () => {
  vi.spyOn(empresa, 'monedaEmpresa').mockReturnValue('pesos')
  expect(formatearMoneda(20)).toBe('$20.00')
})

test.each([
  [' Saldo de lealtad ', true],
  ['SALDO CLUB Pastor', true],
  ['Saldo clubes', false],
  ['Cortesía', false],
  [null, false],
])('%j names the loyalty balance: %s', (nombre, loNombra) => {
  expect(esPagoSaldoLealtad(nombre)).toBe(loNombra)
})

test('a digit too many or too few is told from a busy day', () => {
  expect([500, 4900, 110, 5000, 50, 0].map((monto) => seParece(monto, 1000))).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
  ])
  expect([null, undefined, 0].map((usual) => seParece(9999, usual))).toEqual([true, true, true])
})
