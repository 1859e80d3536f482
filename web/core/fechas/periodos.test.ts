/*
 * Follows a named period to the days and moments asked of the backend, on a device whose clock
 * stands in Tijuana. `rangoDePeriodo` chooses days in the device's calendar, and `limitesDelRango`
 * turns them into moments in the branch's zone, so the tests keep the two zones apart. Labels and
 * month names are checked beside them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { etiquetaRango } from '@/core/fechas/etiquetaRango.ts'
import { limitesDelRango } from '@/core/fechas/limitesDelRango.ts'
import { nombreDeMes, ultimosMeses } from '@/core/fechas/meses.ts'
import { type Periodo, rangoDePeriodo } from '@/core/fechas/rangoDePeriodo.ts'

// There the clocks were put forward on the 14th of March 2027: that day has 23 hours.
beforeEach(() => void vi.stubEnv('TZ', 'America/Tijuana'))
afterEach(() => void vi.unstubAllEnvs())

/**
 * Names a period's first and last day; both would be undefined if no day were chosen.
 */
const dias = (periodo: Periodo, ahora: Date) => {
  const limites = limitesDelRango(rangoDePeriodo(periodo, ahora))
  return [limites?.primerDia, limites?.ultimoDia]
}

test.each<[Periodo, string, string]>([
  ['mes', '2027-03-01', '2027-03-15'],
  ['hoy', '2027-03-15', '2027-03-15'],
  ['ayer', '2027-03-14', '2027-03-14'],
  ['7', '2027-03-09', '2027-03-15'],
  ['30', '2027-02-14', '2027-03-15'],
])('the period "%s" runs from %s to %s, also half an hour past midnight', (periodo, desde, hasta) => {
  // Half past midnight on the 15th, less 24 hours, is 23:30 on the 13th, because the 14th lasts 23
  // hours. Counting by hours would thus miss "ayer"; counting by the calendar does not.
  expect(dias(periodo, new Date(2027, 2, 15, 0, 30))).toEqual([desde, hasta])
  expect(dias(periodo, new Date(2027, 2, 15, 23, 30))).toEqual([desde, hasta])
})

test('today is that of the branch, whatever day it is where the device stands', () => {
  // Half an hour past midnight in Mexico City, and half an hour before it here.
  vi.useFakeTimers({ now: Date.parse('2027-03-15T06:30:00Z') })
  const hoy = rangoDePeriodo('hoy')
  expect(limitesDelRango(hoy)).toMatchObject({ primerDia: '2027-03-15', ultimoDia: '2027-03-15' })
  expect(etiquetaRango(hoy)).toBe('Hoy')
  vi.useRealTimers()
})

test('a range is asked for from the first moment of its first day to the last of its last', () => {
  const from = new Date(2027, 2, 13, 18)
  const rango = { from, to: new Date(2027, 2, 14, 9) }
  // Midnight is 08:00 UTC before the change and 07:00 UTC after it, so these two days span 47
  // hours. The hours in `from` and `to` play no part.
  expect(limitesDelRango(rango, 'America/Tijuana')).toEqual({
    desde: '2027-03-13T08:00:00.000Z',
    hasta: '2027-03-15T06:59:59.999Z',
    primerDia: '2027-03-13',
    ultimoDia: '2027-03-14',
  })
  // Wherever the device is, the days are those of the branch.
  expect(limitesDelRango(rango, 'America/Cancun')).toMatchObject({
    desde: '2027-03-13T05:00:00.000Z',
    hasta: '2027-03-15T04:59:59.999Z',
    primerDia: '2027-03-13',
  })
  // Without `to`, the range is the single day of `from`.
  expect(limitesDelRango({ from })).toMatchObject({ primerDia: '2027-03-13', ultimoDia: '2027-03-13' })
  expect(limitesDelRango({ from: undefined })).toBeNull()
})

test('a range says its days, and today by its name', () => {
  const ahora = new Date(2027, 2, 15, 9)
  const dia = (numero: number) => new Date(2027, 2, numero)
  const dicen = [
    { from: undefined },
    { from: dia(15) },
    { from: dia(3), to: dia(3) },
    { from: dia(1), to: ahora },
  ]
  // The ranges mix midnight with nine o'clock: days are compared, not moments.
  expect(dicen.map((rango) => etiquetaRango(rango, ahora))).toEqual([
    'Seleccionar fecha',
    'Hoy',
    '3 de marzo de 2027',
    '1 mar 2027 - 15 mar 2027',
  ])
})

test('no month is skipped or told twice on its 31st', () => {
  // Going back a month from the 31st of March while keeping the day would give the 31st of
  // February, which rolls over into March.
  expect(ultimosMeses(4, new Date(2027, 2, 31))).toEqual(['2027-03', '2027-02', '2027-01', '2026-12'])
  expect([nombreDeMes('2027-02'), nombreDeMes('2026-12-31')]).toEqual(['Febrero 2027', 'Diciembre 2026'])
})
