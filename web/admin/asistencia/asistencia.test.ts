import { expect, test, vi } from 'vitest'
import { avisoDeChecada } from '@/admin/asistencia/avisoDeChecada.ts'
import { duracionTurno, horaDeEntrada } from '@/admin/asistencia/horasDeTurno.ts'

test.each([
  [5, '0h 05m'],
  [570, '9h 30m'],
  [1_620, '27h 00m'],
  [-3, '0h 00m'],
])('%i minutes of work read %s', (minutos, texto) => {
  const entrada = '2027-01-01T08:00:00Z'
  expect(duracionTurno(entrada, Date.parse(entrada) + minutos * 60_000)).toBe(texto)
})

test('a shift from another day says which, by the clock of the branch', () => {
  const aLas = (now: string) => {
    vi.useFakeTimers({ now: new Date(now) })
    return horaDeEntrada('2027-01-02T04:05:00Z')
  }
  expect(aLas('2027-01-02T05:00:00Z')).toBe('22:05')
  expect(aLas('2027-01-02T07:00:00Z')).toBe('vie 1 ene, 22:05')
  vi.useRealTimers()
})

test.each([
  ['UBICACION_REQUERIDA', /Activa la ubicación/],
  ['P0001: FUERA_DE_SUCURSAL:87', /^Estás a ~87 m de/],
  ['FUERA_DE_SUCURSAL:', /^Estás a ~ m de/],
  ['TURNO_CERRADO', /ya tiene salida/],
])('the refusal %s tells what to do', (mensaje, aviso) => {
  expect(avisoDeChecada(mensaje)).toMatch(aviso)
  expect(avisoDeChecada('Failed to fetch')).toBeNull()
  // The office's computer knows its town.
  expect(avisoDeChecada('FUERA_DE_SUCURSAL:2300', 5_000)).toMatch(/no sabe bien dónde está/)
})
