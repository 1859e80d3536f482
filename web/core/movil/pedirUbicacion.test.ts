import { afterEach, expect, test, vi } from 'vitest'
import { pedirUbicacion } from '@/core/movil/pedirUbicacion.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const preguntar = (getCurrentPosition?: Geolocation['getCurrentPosition']) => {
  vi.stubGlobal('navigator', getCurrentPosition ? { geolocation: { getCurrentPosition } } : {})
  return pedirUbicacion()
}

test('a device without an answer is nowhere, and keeps nobody waiting', async () => {
  expect(await preguntar()).toBeNull()
  expect(await preguntar((_, rechazar) => rechazar?.({} as GeolocationPositionError))).toBeNull()
  expect(
    await preguntar((hallar) =>
      hallar({ coords: { latitude: 19.4, longitude: -99.1, accuracy: 12 } } as never),
    ),
  ).toEqual({
    lat: 19.4,
    lng: -99.1,
    margen: 12,
  })
  vi.useFakeTimers()
  const sinContestar = preguntar(() => {})
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await sinContestar).toBeNull()
})
