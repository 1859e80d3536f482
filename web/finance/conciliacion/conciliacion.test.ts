/*
 * Pins down the arithmetic of reconciling: which days a period spans, how a difference between
 * terminal and till reads, and what enters the totals of terminals and of the card. The functions
 * are called with plain values, so no backend is needed.
 */
import { expect, test } from 'vitest'
import { type Cargo, estadoCargo, totalesDeTarjeta } from '@/finance/conciliacion/ConciliacionDeTarjeta.ts'
import { lectura, totalesDeTerminal } from '@/finance/conciliacion/ConciliacionDeTerminal.ts'
import { diasDelPeriodo } from '@/finance/conciliacion/periodos.ts'

test.each([
  ['mes', '2027-03-01', '2027-03-01', '2027-03-01', 1],
  ['mes', '2027-03-17', '2027-03-01', '2027-03-17', 17],
  ['1', '2027-03-17', '2027-03-17', '2027-03-17', 1],
  ['7', '2027-03-03', '2027-02-25', '2027-03-03', 7],
  ['2027-02', '2027-03-03', '2027-02-01', '2027-02-28', 31],
] as const)('the period "%s" of %s lasts from %s to %s', (periodo, hoy, desde, hasta, cuantos) => {
  // For a past month cuantos reaches back from hoy, not from hasta: 28 days of February and 3 of
  // March make 31.
  expect(diasDelPeriodo(periodo, hoy)).toEqual({ desde, hasta, cuantos })
})

test('cents are no difference, and what is reviewed is nobody’s task any more', () => {
  // The sign tells the side: 0.5 still reads as equal, 10 is more in the terminal, and -1 is
  // already more in the till.
  expect([1000 - 999.5, 1010 - 1000, 1000 - 1001].map(lectura)).toEqual([
    'igual',
    'masEnTerminal',
    'masEnPos',
  ])
  const cobro = { fecha: '2027-01-01', tipo: null, marca: null, nota: null }
  const dia = { dia: '2027-01-01', terminal_n: 1, pos_n: 1, sin_pedido: 1, sin_cobro: 0 }
  const totales = totalesDeTerminal({
    dias: [
      { ...dia, terminal: 4999.9, pos: 10, propinas: 0.1, comision: 100 },
      { ...dia, terminal: 0.1, pos: 0, propinas: 0.2, comision: 75 },
    ],
    sin_pedido: [
      { ...cobro, id: '1', monto: 40, revisado: true },
      { ...cobro, id: '2', monto: 50, revisado: false },
    ],
  })
  // The tips are 0.1 + 0.2, which is 0.30000000000000004 in floating point, so this holds only for
  // a rounded sum.
  expect(totales).toEqual({
    ...{ terminal: 5000, pos: 10, propinas: 0.3, comision: 175 },
    ...{ porRevisar: 1, montoPorRevisar: 50 },
  })
})

test('a refund lowers what was charged alone, and what is no expense counts nowhere', () => {
  const cargo = (monto: number, mas: Partial<Cargo> = {}) =>
    ({ monto, ignorado: false, expense_id: null, reembolsado: null, ...mas }) as Cargo
  const cargos = [
    cargo(500, { expense_id: 'g', reembolsado: 100 }),
    cargo(80),
    cargo(999, { ignorado: true, expense_id: 'h' }),
  ]
  expect(cargos.map(estadoCargo)).toEqual(['cuadra', 'sin_gasto', 'ignorado'])
  // cargado is 500 - 100 + 80 = 480, while cuadra keeps the full 500. The ignored 999 is left out
  // although it has an expense.
  expect(totalesDeTarjeta({ ultima_sync: null, cargos, gastos_sin_cargo: [] })).toEqual({
    ...{ cargado: 480, cargos: 2, cuadra: 500, cuadran: 1, porRegistrar: 80, sinGasto: 1, sinCargo: 0 },
  })
})
