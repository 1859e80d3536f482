import { expect, test } from 'vitest'
import { ladosDelMovimiento, sacaEfectivo, sePuedeGuardar } from '@/finance/saldos/movimientoDeSaldo.ts'

test.each([
  ['deposito', true, 'efectivo -500, banco 500'],
  ['retiro', true, 'banco -500, efectivo 500'],
  ['propinas', false, 'banco -500'],
  ['socio', false, 'banco -500'],
  ['aportacion', true, 'banco 500'],
  ['otro', true, 'banco -500'],
  ['otro', false, 'banco 500'],
  ['conteo', true, 'banco 500'],
] as const)('%s, leaving: %s, writes %s', (tipo, sale, lados) => {
  const escritos = ladosDelMovimiento({ tipo, cuenta: 'banco', monto: 500, sale })
  expect(escritos.map(({ cuenta, monto }) => `${cuenta} ${monto}`).join(', ')).toBe(lados)
})

test('only cash that leaves may have been withdrawn at a till before', () => {
  expect(sacaEfectivo({ tipo: 'deposito', cuenta: 'banco', sale: true })).toBe(true)
  expect(sacaEfectivo({ tipo: 'propinas', cuenta: 'efectivo', sale: true })).toBe(true)
  expect(sacaEfectivo({ tipo: 'retiro', cuenta: 'efectivo', sale: true })).toBe(false)
  expect(sacaEfectivo({ tipo: 'otro', cuenta: 'efectivo', sale: false })).toBe(false)
})

test('an account may hold nothing, but nothing cannot be moved', () => {
  expect(sePuedeGuardar('conteo', 0)).toBe(true)
  expect(sePuedeGuardar('otro', 0)).toBe(false)
})
