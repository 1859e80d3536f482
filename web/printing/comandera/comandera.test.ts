/*
 * Replaces `fetch`, so that the real client, the reading of settings and the fallback copy all run
 * against made-up tables. The first test builds on its own order: a good read leaves the copy that
 * the failed reads after it must return.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { avisoComanderaApagada } from '@/printing/avisoComanderaApagada.ts'
import { cargarAjusteComandera } from '@/printing/comandera/cargarAjusteComandera.ts'

/**
 * The port is missing on purpose: the settings must come back with 9100.
 */
const ajustes = {
  usa_comandera: true,
  comandera_ancho_mm: 58,
  comandera_tipo: 'red',
  comandera_host: '10.0.0.9',
  comandera_puerto: null,
  comandera_nombre: null,
}
/**
 * 57 is not a width the app knows, so it must come back as 80.
 */
const area = {
  id: 'barra',
  name: 'Barra',
  impresora_tipo: 'local',
  impresora_host: null,
  impresora_puerto: null,
  impresora_nombre: 'EPSON',
  impresora_ancho_mm: 57,
}

/** Answers each table with its rows; an error for those that have none. */
const responder = (tablas: Record<string, unknown>, ahora = Date.now()) =>
  vi.stubGlobal('fetch', async (destino: string | URL) => {
    // The table is the last part of the request's path. An empty list still counts as an answer,
    // and only an absent table gives the 500.
    const filas = tablas[new URL(destino).pathname.split('/').at(-1) ?? '']
    // The header carries the hour that the test wants the server to have.
    const headers = { date: new Date(ahora).toUTCString() }
    const respuesta = filas
      ? Response.json(filas, { headers })
      : Response.json({ message: 'falló' }, { status: 500, headers })
    // A `Response` built by hand has no address, and `url` is a getter that plain assignment
    // cannot set.
    return Object.defineProperty(respuesta, 'url', { value: String(destino) })
  })

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => undefined))
afterEach(() => vi.unstubAllGlobals())

test('a failed read of any part leaves the settings as they were, and is told to who has never had any', async () => {
  responder({ business_settings: [ajustes], work_areas: [area] })
  const ajuste = await cargarAjusteComandera('centro')
  expect(ajuste).toEqual({
    usa: true,
    anchoMm: 58,
    general: { tipo: 'red', host: '10.0.0.9', puerto: 9100, anchoMm: 58 },
    areas: [{ id: 'barra', nombre: 'Barra', impresora: { tipo: 'local', nombre: 'EPSON', anchoMm: 80 } }],
  })
  // Both tables fail, then only the areas, then only the settings; none of the three may disturb
  // what was read before.
  for (const tablas of [{}, { business_settings: [] }, { work_areas: [] }]) {
    responder(tablas)
    expect(await cargarAjusteComandera('centro')).toEqual(ajuste)
  }
  // Nothing was ever read for this branch, so there is no copy and the error itself comes out.
  await expect(cargarAjusteComandera('sur')).rejects.toMatchObject({ message: 'falló' })
})

test('whoever sends an order learns when nobody has printed for three minutes, whatever the device takes for now', async () => {
  // The second round puts the server two hours behind the device.
  for (const ahora of [Date.now(), Date.now() - 7_200_000]) {
    const avisoCon = async (visto: number | null) => {
      const filas = visto === null ? [] : [{ visto_en: new Date(ahora - visto * 1000).toISOString() }]
      responder({ comandera_estaciones: filas }, ahora)
      return (await avisoComanderaApagada('centro', true)) !== null
    }
    // The limit is 180 seconds: 170 is still on, 190 is not, and a branch without any station gets
    // the notice as well.
    expect([await avisoCon(170), await avisoCon(190), await avisoCon(null)]).toEqual([false, true, true])
  }
  // A failed query must not raise the alarm.
  responder({})
  expect(await avisoComanderaApagada('centro', true)).toBeNull()
  expect(await avisoComanderaApagada('centro', false)).toBeNull()
})
