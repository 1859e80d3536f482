import { afterEach, expect, test, vi } from 'vitest'
import { notarHoraServidor } from '@/core/conexion/horaServidor.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fijarZonaHorariaSucursal } from '@/core/empresa/sucursalActual.ts'
import { diaSemanaEnZona } from '@/core/fechas/diaSemanaEnZona.ts'
import { fechaYHoraEnZona, momentoDeFechaYHora } from '@/core/fechas/enZona.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaEnPapel } from '@/core/fechas/fechaEnPapel.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { haceCuanto } from '@/core/fechas/haceCuanto.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { rangoMesActual } from '@/core/fechas/rangoMesActual.ts'

afterEach(() => {
  vi.useRealTimers()
  fijarZonaHorariaSucursal(null)
})

test('a bare date is noon of that day, and shows as that day on the other side of the world', () => {
  vi.stubEnv('TZ', 'Asia/Tokyo')
  expect(fechaDeTexto('2024-03-01')).toEqual(new Date(2024, 2, 1, 12))
  expect(fechaDeTexto('2024-03-01T05:00:00Z').toISOString()).toBe('2024-03-01T05:00:00.000Z')
  expect(formatearFecha('2024-03-01')).toBe('1 mar 2024')
  vi.unstubAllEnvs()
})

test('on paper the month comes first where guests would read it so', () => {
  const enero = Date.parse('2027-01-02T18:00:00Z')
  expect(fechaEnPapel(enero)).toBe('02/01/2027 12:00')
  fijarEmpresaActual({ country: 'US' } as Empresa)
  expect(fechaEnPapel(enero)).toBe('01/02/2027 12:00')
  fijarEmpresaActual(null)
})

test('today is the day where the branch stands', () => {
  vi.useFakeTimers({ now: new Date('2024-03-02T05:30:00Z') })
  expect(fechaHoyEnZona('America/Cancun')).toBe('2024-03-02')
  expect(fechaHoyEnZona()).toBe('2024-03-01')
  expect([diaSemanaEnZona('America/Cancun'), diaSemanaEnZona()]).toEqual(['sabado', 'viernes'])
})

test('today is what the backend says, whatever the device has for a date', () => {
  const dicen = (date: string) => notarHoraServidor(new Response(null, { headers: { date } }))
  vi.useFakeTimers({ now: new Date('2019-01-01T12:00:00Z') })
  dicen('Fri, 01 Mar 2024 20:00:00 GMT')
  expect([fechaHoyEnZona(), diaSemanaEnZona()]).toEqual(['2024-03-01', 'viernes'])
  dicen(new Date().toUTCString())
})

test('moments show in the zone of the branch, and what is no date shows as nothing', () => {
  const hora = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const
  fijarZonaHorariaSucursal('America/Tijuana')
  expect(formatearFecha('2024-01-15T20:05:00Z', hora)).toBe('12:05')
  expect(formatearFecha('2024-01-15T20:05:00Z', { ...hora, timeZone: 'America/Cancun' })).toBe('15:05')
  expect(formatearFecha('mañana')).toBe('')
})

test('a field holds a moment by the clock of the branch, also on a day when it changes', () => {
  for (const [momento, escrita] of [
    ['2027-07-01T03:05:00.000Z', '2027-06-30T20:05'],
    // The clocks of Tijuana go back an hour at two o'clock.
    ['2027-11-07T07:30:00.000Z', '2027-11-07T00:30'],
    ['2027-11-07T11:30:00.000Z', '2027-11-07T03:30'],
  ] as const) {
    expect(fechaYHoraEnZona(momento, 'America/Tijuana')).toBe(escrita)
    expect(momentoDeFechaYHora(escrita, 'America/Tijuana')).toBe(momento)
  }
  expect(momentoDeFechaYHora('')).toBeNull()
})

test('the month so far begins at its first midnight', () => {
  const hoy = new Date(2024, 1, 29, 18)
  expect(rangoMesActual(hoy)).toEqual({ from: new Date(2024, 1, 1), to: hoy })
})

test('how long ago, in the largest unit that is full', () => {
  const ahora = Date.parse('2027-01-03T12:00:00Z')
  const hace = (momento: string) => haceCuanto(momento, ahora)
  expect(hace('2027-01-03T12:00:05Z')).toBe('hace un momento')
  expect(hace('2027-01-03T11:01:00Z')).toBe('hace 59 minutos')
  expect(hace('2027-01-03T10:30:00Z')).toBe('hace 1 hora')
  expect(hace('2027-01-01T11:00:00Z')).toBe('hace 2 días')
})

test.each([
  ['America/Tijuana', '2027-01-01', '2027-01-01T08:00:00.000Z'],
  ['America/Tijuana', '2027-07-01', '2027-07-01T07:00:00.000Z'],
  ['Pacific/Kiritimati', '2027-01-01', '2026-12-31T10:00:00.000Z'],
  ['Pacific/Pago_Pago', '2027-01-01', '2027-01-01T11:00:00.000Z'],
  ['Asia/Kathmandu', '2027-01-01', '2026-12-31T18:15:00.000Z'],
  // The clocks go from midnight to one.
  ['America/Santiago', '2026-09-06', '2026-09-06T04:00:00.000Z'],
])('in %s the %s begins at %s', (zona, fecha, momento) => {
  expect(inicioDelDia(fecha, zona).toISOString()).toBe(momento)
})
