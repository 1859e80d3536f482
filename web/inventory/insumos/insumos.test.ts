/*
 * Pins down the rules that the inventory forms and lists rely on, by calling their pure functions
 * with plain values. Nothing is rendered or read from a backend here. The cases cover how branch
 * rows are laid over ingredients, how a typed yield is read, what stops an ingredient or a
 * movement from being sent, and which way a movement counts.
 */
import { expect, test } from 'vitest'
import { INGREDIENTE_NUEVO, leerFactor, revisarIngrediente } from '@/inventory/insumos/FormaIngrediente.ts'
import { enSucursal, estaBajo, type IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { faltaEnMovimiento, MOVIMIENTO_NUEVO } from '@/inventory/movimientos/MovimientoEscrito.ts'
import { sentidoDe } from '@/inventory/movimientos/MovimientoStock.ts'

/**
 * The stock of 99 is there to be replaced: should it turn up in a result, the branch's figure was
 * not used.
 */
const ingrediente = (id: string, min_stock_alert: number | null) =>
  ({ id, current_stock: 99, min_stock_alert }) as IngredienteSucursal

test('a branch has its own stock, and its own minimum where it has set one', () => {
  const fila = (ingredient_id: string, current_stock: number, min_stock_alert: number | null) => ({
    ingredient_id,
    current_stock,
    min_stock_alert,
  })
  // 'c' has no row in the branch and must come out with 0, not 99. 'b' has a row without a minimum
  // and keeps the ingredient's 5.
  const leidos = enSucursal(
    [ingrediente('a', 5), ingrediente('b', 5), ingrediente('c', 5), ingrediente('d', null)],
    [fila('a', 8, 8), fila('b', 6, null), fila('d', 0, null)],
  )
  // A stock equal to its minimum is already low (8 of 8), and without a minimum even 0 is not.
  expect(leidos.map((uno) => [uno.current_stock, uno.min_stock_alert, estaBajo(uno)])).toEqual([
    [8, 8, true],
    [6, 5, false],
    [0, 5, true],
    [0, null, false],
  ])
})

// Zero and unreadable text fall back to 1, while a negative yield is raised to the floor of 0.01.
test.each([
  ['0.7', 0.7],
  ['0', 1],
  ['', 1],
  ['x', 1],
  ['1.5', 1],
  ['0.005', 0.01],
  ['-2', 0.01],
])('a yield of "%s" counts as %d', (texto, factor) => {
  expect(leerFactor(texto)).toBe(factor)
})

test('an ingredient is not saved with what cannot be read, nor without a branch', () => {
  const forma = { ...INGREDIENTE_NUEVO, name: 'Sal' }
  expect(revisarIngrediente(forma, 'centro')).toBeNull()
  expect(revisarIngrediente(forma, null)).toContain('sucursal')
  expect(revisarIngrediente({ ...forma, name: ' ' }, 'centro')).toContain('requerido')
  // A comma is refused rather than interpreted, and the message has to mention the point.
  expect(revisarIngrediente({ ...forma, stock: '1,500' }, 'centro')).toContain('punto')
  expect(revisarIngrediente({ ...forma, factor: '0.7.0' }, 'centro')).toContain('punto')
})

// A count of 0 is a valid ajuste, but an entrada of 0 would move nothing.
test.each([
  ['ajuste', '0', true],
  ['ajuste', '', false],
  ['ajuste', 'abc', false],
  ['ajuste', '-1', false],
  ['entrada', '0', false],
  ['entrada', '0.5', true],
  ['salida', '-', false],
] as const)('%s of "%s" may be sent: %s', (tipo, cantidad, listo) => {
  const escrito = { ...MOVIMIENTO_NUEVO, ingredienteId: 'a', tipo, cantidad }
  expect(faltaEnMovimiento(escrito, 'centro') === null).toBe(listo)
  expect(faltaEnMovimiento({ ...escrito, ingredienteId: null }, 'centro')).toContain('Selecciona')
})

test('a movement goes in, out, or nowhere', () => {
  // new_stock follows from the quantity here, so sign and stocks always agree in these cases.
  const sentido = (movement_type: 'ajuste' | 'produccion' | 'venta', quantity: number) =>
    sentidoDe({ movement_type, quantity, previous_stock: 5, new_stock: 5 + quantity })
  expect([sentido('ajuste', 2), sentido('ajuste', -2), sentido('ajuste', 0)]).toEqual([
    'entra',
    'sale',
    'igual',
  ])
  expect([sentido('produccion', -1), sentido('venta', 3)]).toEqual(['sale', 'entra'])
})
