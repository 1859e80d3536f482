/*
 * Checks how the device's stored copies stand in for a backend that fails, and what signing out
 * removes or counts. A stubbed fetch plays the backend, so the client's own handling of errors and
 * empty answers is part of what runs. The tests work on the store that almacenLocal gives, except
 * the sign-out test, which fills one of its own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AlmacenEnMemoria } from '@/core/local/AlmacenEnMemoria.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { borrarCopiasLocales } from '@/core/local/borrarCopiasLocales.ts'
import { guardarDatosSucursal, leerDatosSucursal } from '@/core/local/datosSucursal.ts'
import { recordar } from '@/core/local/memoriaDeEquipo.ts'
import { cargarMesas } from '@/core/local/mesasGuardadas.ts'
import { clavePendientesRepartidor, contarSinSubir } from '@/core/local/sinSubir.ts'

/**
 * Builds a new Response for each request, since a body can be read only once.
 */
const responder = (cuerpo: unknown, status = 200) =>
  vi.stubGlobal('fetch', async () => Response.json(cuerpo, { status }))

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}))
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('the tables as last read stand in for those that cannot be read', async () => {
  responder([{ id: 'm1' }])
  expect(await cargarMesas('s1', { enLinea: true })).toEqual({ mesas: [{ id: 'm1' }], desdeCache: false })
  // A 500 brings no data, so leerConRespaldo falls back to the copy that the first read kept for
  // s1. Nothing was ever kept for s2, which gives null.
  responder({ message: 'falló' }, 500)
  expect(await cargarMesas('s1', { enLinea: true })).toEqual({ mesas: [{ id: 'm1' }], desdeCache: true })
  expect(await cargarMesas('s2', { enLinea: false })).toEqual({ mesas: null, desdeCache: true })
})

test('a branch without settings delivers for nothing; a failed read changes nothing', async () => {
  responder([{ delivery_fee: 35 }])
  await guardarDatosSucursal('s1')
  responder({ message: 'falló' }, 500)
  await guardarDatosSucursal('s1')
  expect(await leerDatosSucursal('s1')).toEqual({ delivery_fee: 35 })
  // No row is not an error: maybeSingle gives null, and a fee of 0 replaces the 35.
  responder([])
  await guardarDatosSucursal('s1')
  expect(await leerDatosSucursal('s1')).toEqual({ delivery_fee: 0 })
})

test('a store that fails neither stops a read nor a write', async () => {
  vi.spyOn(almacenLocal(), 'get').mockRejectedValue(new Error('disco'))
  vi.spyOn(almacenLocal(), 'set').mockRejectedValue(new Error('disco'))
  responder([{ id: 'm1' }])
  expect(await cargarMesas('s1', { enLinea: true })).toEqual({ mesas: [{ id: 'm1' }], desdeCache: false })
})

test('signing out removes copies and finished queues, and no sale that has not arrived', async () => {
  const almacen = new AlmacenEnMemoria()
  for (const clave of ['menu:e1', 'mesas:s1', 'cuentas:s1', 'sesion:u1:s1', 'sucursal:s1', 'folio:s1:C']) {
    await almacen.set(clave, {})
  }
  const cola = (...estados: string[]) => ({ ops: estados.map((estado) => ({ estado })) })
  await almacen.set('cola:u1:s1', cola('hecho', 'hecho'))
  await almacen.set('cola:u1:s2', cola('hecho', 'rechazado'))
  await almacen.set('cola:u2:s1', cola('enviando'))
  await almacen.set('cola:u2:s2', 'ilegible')

  // The six are five copies and the finished cola:u1:s1. The folio key matches neither pattern, so
  // it stays uncounted. An unreadable queue is kept too: sinLlegar gives null for it, not an empty
  // list.
  expect(await borrarCopiasLocales(almacen)).toEqual({ borradas: 6, colasConservadas: 3 })
  expect(await almacen.llaves()).toEqual(['folio:s1:C', 'cola:u1:s2', 'cola:u2:s1', 'cola:u2:s2'])
})

test('what a person would leave behind is counted over all their queues, and theirs alone', async () => {
  const cola = (...estados: string[]) => ({ ops: estados.map((estado) => ({ estado })) })
  await almacenLocal().set('cola:u1:s1', cola('hecho', 'pendiente'))
  await almacenLocal().set('cola:u1:s2', cola('rechazado'))
  await almacenLocal().set('cola:u2:s1', cola('pendiente'))
  recordar(clavePendientesRepartidor('u1'), JSON.stringify([{ id: 'e1', status: 'delivered' }]))
  // One pending, one rejected and one delivery make 3.
  expect(await contarSinSubir('u1')).toBe(3)
  expect(await contarSinSubir('u3')).toBe(0)
  // Without the queues only the delivery is left to count, as it is not kept in this store.
  vi.spyOn(almacenLocal(), 'llaves').mockRejectedValue(new Error('disco'))
  expect(await contarSinSubir('u1')).toBe(1)
})
