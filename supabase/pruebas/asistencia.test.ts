import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

let taqueria: Taqueria
beforeAll(async () => {
  taqueria = await abrirTaqueria()
})
afterAll(() => taqueria.cerrar())
beforeEach(() => taqueria.servidor.base.ejecutar('delete from time_clock_entries'))

const checar = (lugar: { p_lat?: number; p_lng?: number } = {}) =>
  taqueria.llamar<{ action: string }>('mesero', 'time_clock_punch', { p_branch_id: casa.centro, ...lugar })

const pasar = (tiempo: string) =>
  taqueria.servidor.base.ejecutar(
    `update time_clock_entries set clock_in = clock_in - interval '${tiempo}', clock_out = clock_out - interval '${tiempo}'`,
  )

const turnos = () =>
  taqueria.servidor.base.consultar<{ abierto: boolean }>(
    'select clock_out is null as abierto from time_clock_entries order by clock_in',
  )

test('a punch begins a shift or ends it, and one that comes again changes nothing', async () => {
  expect(await Promise.all([checar(), checar()])).toEqual([{ action: 'in' }, { action: 'in' }])
  expect(await turnos()).toEqual([{ abierto: true }])
  await pasar('9 hours')
  expect(await checar()).toEqual({ action: 'out' })
  expect(await checar()).toEqual({ action: 'out' })
  expect(await turnos()).toEqual([{ abierto: false }])
  await pasar('1 minute')
  expect(await checar()).toEqual({ action: 'in' })
  expect(await turnos()).toEqual([{ abierto: false }, { abierto: true }])
})

test('where the branch has a place, a shift begins there and ends anywhere', async () => {
  const { base } = taqueria.servidor
  await base.ejecutar(`update branches set lat = 19.4172, lng = -99.1618 where id = '${casa.centro}'`)
  await expect(checar()).rejects.toThrow('UBICACION_REQUERIDA')
  await expect(checar({ p_lat: 19.418, p_lng: -99.1618 })).rejects.toThrow('FUERA_DE_SUCURSAL:89')
  expect(await turnos()).toEqual([])
  expect(await checar({ p_lat: 19.4174, p_lng: -99.162 })).toEqual({ action: 'in' })
  await pasar('1 hour')
  // Closed down while somebody is at work.
  await base.ejecutar(`update branches set is_active = false, lat = null where id = '${casa.centro}'`)
  expect(await checar()).toEqual({ action: 'out' })
  await pasar('1 hour')
  await expect(checar()).rejects.toThrow('inactiva')
  await base.ejecutar(`update branches set is_active = true where id = '${casa.centro}'`)
})
