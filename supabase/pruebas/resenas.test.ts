/*
 * Checks that a place's reviews are fetched once, stored, and still served while the service
 * fails. The functions run here against the local test server, with Deno's environment, the
 * service client and fetch replaced, so that https requests get a mocked answer. The single test
 * is one sequence, in which the call count and the saved configuration build up.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { guardarIntegracion } from '../functions/_comun/integraciones.ts'
import { leerResenas } from '../functions/_comun/resenas.ts'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

/**
 * vi.mock is lifted above the imports, so what its factory uses must be hoisted too. The factory
 * looks the function up at each call, which lets beforeAll put the client in later.
 */
const backend = vi.hoisted(() => ({ comoServicio: (): unknown => null }))
vi.mock('../functions/_comun/backend.ts', () => ({ comoServicio: () => backend.comoServicio() }))

const { empresa } = casa
const { fetch: red } = globalThis
const google = vi.fn<() => Response>()
let local: Taqueria
beforeAll(async () => {
  vi.stubGlobal('Deno', { env: { get: (nombre: string) => process.env[nombre] } })
  vi.stubEnv('RESENAS_LLAVE', 'de-la-plataforma')
  vi.stubGlobal('fetch', (lugar: string | URL | Request, opciones?: RequestInit) => {
    const url = String(lugar instanceof Request ? lugar.url : lugar)
    // Requests to the local server use the fetch saved earlier; calling the stubbed one here would
    // recurse.
    return url.startsWith('https:') ? Promise.resolve(google()) : red(lugar, opciones)
  })
  local = await abrirTaqueria()
  const { servidor } = local
  backend.comoServicio = () => servidor.cliente(servidor.claves.servicio)
})
afterEach(() => {
  vi.restoreAllMocks()
})
afterAll(async () => {
  await local.cerrar()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

test('the service is asked once for all who look, and what it said outlives its bad moments', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const liga = 'https://g.example/resena'
  const conectar = (config: Record<string, string>) =>
    guardarIntegracion(empresa, 'google_places', { encendida: true, config })
  expect(await leerResenas(empresa)).toEqual({ error: expect.any(String) })
  await conectar({ review_url: liga })
  expect(await leerResenas(empresa)).toEqual({ error: expect.any(String), review_url: liga })

  await conectar({ place_id: 'uno' })
  // Builds a new Response for each call, since a body can be read only once.
  google.mockImplementation(() =>
    Response.json({
      rating: 4.6,
      userRatingCount: 12,
      reviews: [{ rating: 5, text: { text: 'Rico' }, authorAttribution: { displayName: 'Ana' } }],
    }),
  )
  // Three readers at once cause one request. The count of 1 also shows that the two reads without
  // a place_id made none.
  await Promise.all([1, 2, 3].map(() => leerResenas(empresa)))
  expect(google).toHaveBeenCalledTimes(1)
  const leidas = {
    rating: 4.6,
    total: 12,
    reviews: [{ author: 'Ana', rating: 5, text: 'Rico' }],
    review_url: liga,
  }
  expect(await leerResenas(empresa)).toEqual(leidas)

  // Seven hours make the stored answer old enough to be asked for again. The 503 raises the count
  // to 2, and the failed attempt holds back the next one.
  await local.servidor.base.consultar(`update resenas_google set leidas_en = now() - interval '7 hours'`)
  google.mockImplementation(() => new Response(null, { status: 503 }))
  expect(await leerResenas(empresa)).toEqual(leidas)
  // Nobody asks again at once.
  expect(await leerResenas(empresa)).toEqual(leidas)
  expect(google).toHaveBeenCalledTimes(2)

  // Another place's reviews are not these.
  await conectar({ place_id: 'dos' })
  // The link was saved at the start and survives the later changes, which send place_id alone.
  expect(await leerResenas(empresa)).toEqual({ review_url: liga })
})
