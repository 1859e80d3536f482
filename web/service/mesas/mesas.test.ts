import { describe, expect, test } from 'vitest'
import { accionesDeMesa } from '@/service/mesas/accionesDeMesa.ts'
import { lugaresDe } from '@/service/mesas/anunciarCocina.ts'
import { datosDeMesa } from '@/service/mesas/datosDeMesa.ts'
import { type EstadoMesa, estadoDeMesa } from '@/service/mesas/estadoDeMesa.ts'
import { tiempoCuentaAbierta } from '@/service/mesas/tiempoCuentaAbierta.ts'

test('a table is ready once the kitchen has finished all of its orders', () => {
  const dos = [
    { id: 'a', status: 'preparado' },
    { id: 'b', status: 'pendiente' },
  ] as const
  expect(estadoDeMesa([], new Set(['a']))).toBe('libre')
  expect(estadoDeMesa(dos, new Set(['a']))).toBe('ocupada')
  expect(estadoDeMesa(dos, new Set(['a', 'b']))).toBe('lista')
  expect(estadoDeMesa(dos.slice(1), new Set(['b']))).toBe('ocupada')
})

test.each([
  [-3, '0 min'],
  [59, '59 min'],
  [60, '1 h 00'],
  [135, '2 h 15'],
])('after %d minutes an account has been open for %s', (minutos, texto) => {
  const inicio = '2027-01-01T20:00:00Z'
  expect(tiempoCuentaAbierta(inicio, Date.parse(inicio) + minutos * 60_000)).toBe(texto)
})

describe('what may be done with a table', () => {
  const posible = (rol: string, estado: EstadoMesa, { enLinea = true, porSincronizar = false } = {}) =>
    [...accionesDeMesa({ rol, estado, enLinea, porSincronizar })].join(' ')

  test('by each role', () => {
    expect(posible('admin', 'libre')).toBe('editar')
    expect(posible('mesero', 'libre')).toBe('')
    expect(posible('admin', 'lista')).toBe('mostrarCuenta cancelar transferir')
    expect(posible('encargado', 'ocupada')).toBe('mostrarCuenta cancelar')
    expect(posible('mesero', 'ocupada')).toBe('mostrarCuenta transferir')
  })

  test('without network only the bill, and no cancelling of what has not arrived', () => {
    expect(posible('admin', 'libre', { enLinea: false })).toBe('')
    expect(posible('admin', 'ocupada', { enLinea: false })).toBe('mostrarCuenta')
    expect(posible('admin', 'ocupada', { porSincronizar: true })).toBe('mostrarCuenta transferir')
  })
})

test('a table needs a number of its own; four can sit where nobody says how many', () => {
  const mesas = [
    { id: 'a', table_number: 7 },
    { id: 'b', table_number: 8 },
  ]
  const datos = (numero: string, capacidad = '6', mesa?: { id: string }) =>
    datosDeMesa({ numero, capacidad }, mesas, mesa)
  for (const numero of ['', '0', '-3', 'x'])
    expect(datos(numero)).toEqual({ error: 'Número de mesa inválido' })
  expect(datos('7.9')).toEqual({ error: 'Ya existe una mesa con ese número' })
  expect(datos('7', '6', { id: 'a' })).toEqual({ table_number: 7, capacity: 6 })
  expect(datos('9', '')).toEqual({ table_number: 9, capacity: 4 })
})

test('the kitchen calls each table once, and each bag by its number', () => {
  const en = (table_number: number, is_takeaway = false) => ({
    is_takeaway,
    order_type: is_takeaway ? 'pickup' : 'dine_in',
    table_number,
    order_number: '15',
  })
  const paraLlevar = { is_takeaway: true, order_type: 'pickup', table_number: null, order_number: '16' }
  const aDomicilio = { ...paraLlevar, order_type: 'delivery', order_number: 'CC-20270102-0017' }
  expect(lugaresDe([en(4), paraLlevar, en(4), en(5, true), aDomicilio])).toEqual([
    'Mesa 4',
    'Para llevar #16',
    'Para llevar #15',
    'Domicilio #…0017',
  ])
})
