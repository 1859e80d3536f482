import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fijarPuntoReferencia, fijarZonaHorariaSucursal } from '@/core/empresa/sucursalActual.ts'

beforeEach(() => {
  vi.stubEnv('VITE_CLIMA_URL', 'https://clima.test')
  fijarPuntoReferencia({ lat: 19.41721, lng: -99.1 })
  fijarZonaHorariaSucursal('America/Cancun')
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
  vi.resetModules()
  fijarPuntoReferencia(null)
})

async function leer(responder: (url: URL) => Response) {
  const pedir = vi.fn(async (url: URL) => responder(url))
  vi.stubGlobal('fetch', pedir)
  const { leerClima } = await import('@/reports/clima/leerClima.ts')
  const clima = await leerClima('/v1/forecast', { past_days: 30, forecast_days: 1 })
  return { clima: [...clima], pedida: pedir.mock.calls[0]?.[0].href }
}

test('the weather is asked for where the restaurant is', async () => {
  const daily = {
    time: ['2027-01-01', '2027-01-02'],
    precipitation_sum: [3.5],
    temperature_2m_max: [null, 28],
  }
  expect(await leer(() => Response.json({ daily }))).toEqual({
    pedida:
      'https://clima.test/v1/forecast?latitude=19.4172&longitude=-99.1000&daily=precipitation_sum%2Ctemperature_2m_max&timezone=America%2FCancun&past_days=30&forecast_days=1',
    clima: [
      ['2027-01-01', { lluvia: 3.5, maxima: null }],
      ['2027-01-02', { lluvia: null, maxima: 28 }],
    ],
  })
})

test('without an answer, a place or a service there is none, and nothing fails', async () => {
  expect((await leer(() => new Response('Bad gateway', { status: 502 }))).clima).toEqual([])
  expect((await leer(() => new Response('<html>'))).clima).toEqual([])
  fijarPuntoReferencia(null)
  expect(await leer(() => Response.json({}))).toEqual({ clima: [], pedida: undefined })
})
