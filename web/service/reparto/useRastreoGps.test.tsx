// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { PLAZO_PRIMERA_UBICACION_MS, useRastreoGps } from '@/service/reparto/useRastreoGps.ts'

const gps = { watchPosition: vi.fn(), clearWatch: vi.fn(), getCurrentPosition: vi.fn() }
let escritas: string[]

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue(gps)
  gps.watchPosition.mockReturnValue(7)
  escritas = fingirBackend({
    delivery_assignments: () => new Response(null, { status: 204 }),
    health: () => ({}),
  })
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.resetAllMocks()
})

const seguir = (enCamino: string[]) =>
  renderHook(({ ids }) => useRastreoGps(ids), { initialProps: { ids: enCamino } })
const esperar = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms))
const moverse = (latitude: number) =>
  act(async () => gps.watchPosition.mock.lastCall?.[0]({ coords: { latitude, longitude: -99 } }))

test('the driver is followed only while something is on its way', async () => {
  const { result, rerender } = seguir([])
  await esperar(10_000)
  expect(gps.watchPosition).not.toHaveBeenCalled()
  rerender({ ids: ['a'] })
  expect(result.current.gps).toBe('buscando')
  await moverse(19)
  await esperar()
  expect(result.current).toEqual({ gps: 'ok', gpsMensaje: null, ubicacionPendiente: false })
  expect(escritas).toEqual(['delivery_assignments'])

  // Standing still, the driver is seen by the next customer too.
  rerender({ ids: ['b', 'a'] })
  await esperar(10_000)
  expect(escritas).toHaveLength(2)
  rerender({ ids: [] })
  expect(gps.clearWatch).toHaveBeenCalledWith(7)
  expect(result.current.gps).toBe('apagado')
  await moverse(20)
  rerender({ ids: ['c'] })
  await esperar(20_000)
  expect(escritas).toHaveLength(2)
})

test.each([
  [
    'refuses',
    () => gps.watchPosition.mock.lastCall?.[1]({ code: 1, message: '' }),
    'denegado',
    /Sin permiso/,
  ],
  ['says nothing', () => {}, 'error', /No se obtiene tu ubicación/],
])('a device that %s is told to the driver', async (_caso, suceder, estado, mensaje) => {
  const { result } = seguir(['a'])
  await act(async () => suceder())
  await esperar(PLAZO_PRIMERA_UBICACION_MS)
  expect(result.current).toMatchObject({ gps: estado, gpsMensaje: expect.stringMatching(mensaje) })
})

test('a driver who allows it afterwards is seen without opening the page anew', async () => {
  const { result } = seguir(['a'])
  await act(async () => gps.watchPosition.mock.lastCall?.[1]({ code: 1, message: '' }))
  expect(result.current.gps).toBe('denegado')
  await act(async () => document.dispatchEvent(new Event('visibilitychange')))
  expect(gps.watchPosition).toHaveBeenCalledTimes(2)
  await moverse(19)
  expect(result.current).toMatchObject({ gps: 'ok', gpsMensaje: null })
})
