/*
 * Runs sample accounts through both the filters and the labels, which follow separate rules and
 * may differ.
 */
import { expect, test } from 'vitest'
import { clasesDeCuenta, filtrosCuenta } from '@/pos/cuentas/filtrosCuenta.ts'

/**
 * By itself this matches only 'all' and gets no label, so whatever a row expects comes from its
 * own fields.
 */
const local = {
  tableId: null,
  isTakeaway: false,
  orderType: 'pickup',
  source: 'local',
  isCallCenter: false,
  paidOnline: false,
} as const

// A web delivery is found under two filters but labelled only 'Domicilio', since delivery outranks
// the site.
test.each([
  [{ tableId: 'm', orderType: 'dine_in' }, ['tables'], []],
  [{ isTakeaway: true }, ['takeaway'], ['Para Llevar']],
  [{ isCallCenter: true, orderType: 'delivery' }, ['delivery'], ['Call Center', 'Domicilio']],
  [{ isTakeaway: true, source: 'web', paidOnline: true }, ['web'], ['Pagado en línea', 'Web']],
  [{ isTakeaway: true, source: 'web', orderType: 'delivery' }, ['delivery', 'web'], ['Domicilio']],
  [{ isTakeaway: true, isCallCenter: true }, ['takeaway'], ['Call Center']],
] as const)('%j is found under %j and marked %j', (propio, filtros, clases) => {
  const cuenta = { ...local, ...propio }
  const suyos = filtrosCuenta.filter(({ incluye }) => incluye(cuenta)).map(({ valor }) => valor)
  expect(suyos).toEqual(['all', ...filtros])
  expect(clasesDeCuenta(cuenta)).toEqual(clases)
})
