// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { notarHoraServidor } from '@/core/conexion/horaServidor.ts'
import { antiguedadCorta } from '@/core/marco/avisos/antiguedadCorta.ts'
import { leerDominiosVistos, marcarDominiosVistos } from '@/core/marco/avisos/dominiosVistos.ts'
import { existenciasPorReponer } from '@/core/marco/avisos/existencias.ts'

beforeEach(() => localStorage.clear())

test.each([
  ['nobody set a minimum', 0, null, null, 'ninguna'],
  ['the branch sets none, so the ingredient decides', 3, 0, 5, 'bajas'],
  ['the branch decides before the ingredient', 8, 5, 10, 'ninguna'],
  ['exactly the minimum', 5, 5, null, 'bajas'],
  ['nothing left', 0, 5, null, 'agotadas'],
  ['more sold than there was', -2, 5, null, 'agotadas'],
])('stock: %s', (_caso, current_stock, deSucursal, deInsumo, lista) => {
  const ingredient = { id: 'i', name: 'Aguacate', unit: 'kg', min_stock_alert: deInsumo }
  const { agotadas, bajas } = existenciasPorReponer([
    { current_stock, min_stock_alert: deSucursal, ingredient },
  ])
  expect({ agotadas: agotadas.length, bajas: bajas.length }).toEqual({
    agotadas: lista === 'agotadas' ? 1 : 0,
    bajas: lista === 'bajas' ? 1 : 0,
  })
})

test('an age is told in its largest unit, and never as the future', () => {
  const ahora = Date.parse('2026-05-10T12:00:00Z')
  const edades = [
    '2026-05-10T12:01:00Z',
    '2026-05-10T11:00:01Z',
    '2026-05-10T11:00:00Z',
    '2026-05-08T11:00:00Z',
  ]
  expect(edades.map((instante) => antiguedadCorta(instante, ahora))).toEqual(['0min', '59min', '1h', '2d'])

  // A till whose clock is three and a half hours behind.
  const date = new Date(Date.now() + 3.5 * 3_600_000).toUTCString()
  notarHoraServidor(new Response(null, { headers: { date } }))
  expect(antiguedadCorta(new Date().toISOString())).toBe('3h')
})

test('the device remembers the last 20 domains whose news was opened', () => {
  localStorage.setItem('dominios-vistos', '{roto')
  expect(leerDominiosVistos()).toEqual([])
  const hosts = Array.from({ length: 25 }, (_, i) => `sitio${i}.mx`)
  marcarDominiosVistos(hosts.slice(0, 24))
  marcarDominiosVistos(hosts.slice(23))
  expect(leerDominiosVistos()).toEqual(hosts.slice(5))
})
