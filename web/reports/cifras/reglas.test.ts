import { expect, test } from 'vitest'
import { agruparDiferencias } from '@/inventory/diferencias/Diferencia.ts'
import { type DichoPorLaCaja, loQueDiceLaCaja } from '@/inventory/diferencias/loQueDiceLaCaja.ts'
import { diasDeVenta, diasFlojos } from '@/reports/analisis/DiaDeVenta.ts'
import { lejosDeQuincena } from '@/reports/analisis/distanciaQuincena.ts'
import { sumarTurnos, textoHoras } from '@/reports/asistencia/horasTrabajadas.ts'
import { ventaEnEfectivo } from '@/reports/caja/SesionDeCaja.ts'
import { alternarTodos, soloElegidos } from '@/reports/productos/elegidos.ts'
import { formatearMinutos } from '@/reports/tiempos/TiemposDeCocina.ts'

test.each([
  ['2027-01-08', true],
  ['2027-01-10', false],
  ['2027-01-26', true],
  ['2027-01-27', false],
  ['2027-04-25', true],
  ['2027-04-26', false],
  ['2027-02-28', false],
])('%s is far from payday: %s', (fecha, lejos) => {
  expect(lejosDeQuincena(fecha)).toBe(lejos)
})

test('days without a paid order are neither good nor slow', () => {
  const dia = {
    branch_id: 'a',
    cuentas: 1,
    propinas: 0,
    envios: 0,
    cuentas_abiertas: 0,
    por_cobrar: 0,
    promo: false,
  }
  const dias = diasDeVenta([
    { ...dia, dia: '2027-01-03', pedidos: 2, venta: 100 },
    { ...dia, dia: '2027-01-04', pedidos: 0, venta: 0 },
    { ...dia, dia: '2027-01-05', pedidos: 1, venta: 300 },
  ])
  expect(dias.map(({ nombre }) => nombre)).toEqual(['5 Martes', '3 Domingo'])
  expect(diasFlojos(dias)[0]?.total).toBe(100)
})

test('shifts add up by person, those that go on up to now', () => {
  const turno = (user_id: string, entrada: string, salida: string | null) => ({
    id: entrada,
    user_id,
    clock_in: `2027-01-02T${entrada}Z`,
    clock_out: salida && `2027-01-02T${salida}Z`,
    corregido_por: null,
  })
  const ahora = Date.parse('2027-01-02T20:00:00Z')
  const totales = sumarTurnos(
    [
      turno('eva', '19:00:00', null),
      turno('ivan', '08:00:00', '16:59:54'),
      turno('eva', '07:00:00', '08:00:00'),
    ],
    ahora,
  )
  expect(totales.map(({ user_id, count, minutes }) => [user_id, count, textoHoras(minutes)])).toEqual([
    ['ivan', 1, '8h 59m'],
    ['eva', 2, '2h 00m'],
  ])
  // Whoever forgot his exit would be paid for the night.
  const deBoda = { ...turno('leo', '00:00:00', '19:00:00'), corregido_por: 'ana' }
  const alOtroDia = sumarTurnos(
    [turno('eva', '00:00:00', null), deBoda, turno('ivan', '08:00:00', null)],
    ahora,
  )
  expect(alOtroDia.map(({ user_id, porRevisar }) => [user_id, porRevisar])).toEqual([
    ['eva', true],
    ['leo', false],
    ['ivan', false],
  ])
})

test('differences are told once for each cashier and reason', () => {
  const nota = { created_at: '2027-01-02T20:00:00Z', que: null, nota: null, importe: -10 }
  const grupos = agruparDiferencias([
    { ...nota, id: '1', quien: 'Caro', motivo: 'Precio' },
    { ...nota, id: '2', quien: null, motivo: 'Corte', importe: null },
    { ...nota, id: '3', quien: 'Caro', motivo: 'Precio', nota: 'Ya lo pagó' },
  ])
  expect(grupos).toMatchObject([
    { quien: 'Caro', ids: ['1', '3'], importe: -20, notas: ['Ya lo pagó'] },
    { quien: null, ids: ['2'], importe: null },
  ])
})

test('a difference tells whose money it is about', () => {
  const decir = (tipo: string, dicho: object) => loQueDiceLaCaja({ tipo, ...dicho } as DichoPorLaCaja)
  const renglones = [
    { nombre: 'Mole', quantity: 2, precio_cliente: 120 },
    { nombre: 'Agua', quantity: 1, precio_cliente: 25 },
  ]
  expect(decir('cobrar', { etiqueta: 'Mesa 4', monto: '540' })).toBe('Cobro Mesa 4 · $540.00')
  expect(decir('crear_pedido', { folio: 'C2-0001', renglones })).toBe(
    'Pedido C2-0001: 2× Mole, 1× Agua · $265.00',
  )
  expect(decir('cancelar_item', { nombre: 'Mole', cantidad: '2', precio: '120' })).toBe(
    'Cancelación: 2× Mole · $240.00',
  )
  expect(decir('aviso', {})).toBeNull()
})

test('what was taken out of a drawer had been sold', () => {
  const retiros = [{ id: '1', amount: 8000, reason: 'Banco', created_at: '2027-01-02T20:00:00Z' }]
  const cerrada = { status: 'closed', expected_cash: 1500, opening_balance: 500, retiros } as const
  expect(ventaEnEfectivo(cerrada)).toBe(9000)
})

test('chosen dishes are found under every name that they were sold by', () => {
  const vendido = (nombre: string, ids: string[] | null) => ({ nombre, ids, cantidad: 1, importe: 1 })
  const vendidos = [vendido('Torta (Pierna)', ['torta']), vendido('Agua', null), vendido('Taco', ['taco'])]
  const platillo = (id: string, name: string) => ({ id, name, categoria: '' })
  const nombres = (...elegidos: ReturnType<typeof platillo>[]) =>
    soloElegidos(vendidos, elegidos).map(({ nombre }) => nombre)
  expect(nombres()).toHaveLength(3)
  expect(nombres(platillo('torta', 'Torta'), platillo('otra', 'Agua'))).toEqual(['Torta (Pierna)', 'Agua'])
  expect(alternarTodos(['a'], ['a', 'b'])).toEqual(['a', 'b'])
  expect(alternarTodos(['a', 'b', 'c'], ['a', 'b'])).toEqual(['c'])
})

test('minutes are told as people say them', () => {
  expect([0.5, 12.4, 75].map(formatearMinutos)).toEqual(['30s', '12min', '1h 15min'])
})
