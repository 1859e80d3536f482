import { expect, test } from 'vitest'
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

test('a shift from another day says which', () => {
  const entrada = new Date(2027, 0, 1, 22, 5)
  expect(horaDeEntrada(entrada.toISOString(), new Date(2027, 0, 1, 23))).toBe('22:05')
  expect(horaDeEntrada(entrada.toISOString(), new Date(2027, 0, 2, 1))).toBe('vie 1 ene, 22:05')
})

test.each([
  ['UBICACION_REQUERIDA', /Activa la ubicación/],
  ['P0001: FUERA_DE_SUCURSAL:87', /^Estás a ~87 m de/],
  ['FUERA_DE_SUCURSAL:', /^Estás a ~ m de/],
])('the refusal %s tells what to do', (mensaje, aviso) => {
  expect(avisoDeChecada(mensaje)).toMatch(aviso)
  expect(avisoDeChecada('Failed to fetch')).toBeNull()
})
