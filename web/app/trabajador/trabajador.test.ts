import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Precarga } from '@/app/trabajador/Precarga.ts'
import { responderPagina } from '@/app/trabajador/responderPagina.ts'

const pagina = new Request('http://demo.localhost/pos/caja')
const guardada = new Response('guardada')
const conInicio = { inicio: async () => guardada }
const sinInicio = { inicio: async () => undefined }
const red = vi.fn<typeof fetch>()

/** What the device keeps, by address. */
let cache: Map<string, Response>

beforeEach(() => {
  vi.useFakeTimers()
  cache = new Map()
  const direccion = (clave: string | Request) =>
    typeof clave === 'string' ? new URL(clave, 'http://demo.localhost').href : clave.url
  vi.stubGlobal('fetch', red)
  vi.stubGlobal('location', { origin: 'http://demo.localhost' })
  vi.stubGlobal('caches', {
    open: async () => ({
      match: async (clave: string) => cache.get(direccion(clave))?.clone(),
      put: async (clave: string, respuesta: Response) => void cache.set(direccion(clave), respuesta),
      keys: async () => [...cache.keys()].map((url) => ({ url })),
      delete: async (clave: Request) => cache.delete(direccion(clave)),
    }),
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  red.mockReset()
})

const tras = (ms: number, respuesta: Response) =>
  new Promise<Response>((responder) => setTimeout(responder, ms, respuesta))

test('a page load takes the backend’s answer, whatever it is, and the stored page without one', async () => {
  const falla = new Response('una falla', { status: 500 })
  const puerta = new Response('Bad Gateway', { status: 502 })
  const lenta = new Response('lenta')
  const casos = [
    [() => Promise.resolve(falla), conInicio, falla],
    [() => Promise.resolve(puerta), conInicio, guardada],
    [() => Promise.resolve(puerta), sinInicio, puerta],
    [() => Promise.reject(new TypeError('Failed to fetch')), conInicio, guardada],
    [() => tras(5_900, lenta), conInicio, lenta],
    [() => tras(60_000, lenta), conInicio, guardada],
    [() => tras(60_000, lenta), sinInicio, lenta],
  ] as const
  for (const [responder, precarga, esperada] of casos) {
    red.mockImplementationOnce(responder)
    const respuesta = responderPagina(pagina, precarga)
    await vi.runAllTimersAsync()
    expect(await respuesta).toBe(esperada)
  }
})

test('a new build fetches what changed and lies beside the old one until it takes over', async () => {
  red.mockImplementation(async (url) => new Response(`contenido de ${url}`))
  const vieja = new Precarga([
    { url: '/assets/caja-1.js', revision: null },
    { url: '/assets/comun.js', revision: null },
    { url: '/index.html', revision: 'a' },
  ])
  await vieja.llenar()
  red.mockClear()

  const nueva = new Precarga([
    { url: '/assets/caja-2.js', revision: null },
    { url: '/assets/comun.js', revision: null },
    { url: '/index.html', revision: 'b' },
  ])
  await nueva.llenar()
  expect(red.mock.calls.map(([url]) => url).sort()).toEqual(['/assets/caja-2.js', '/index.html'])
  expect(await vieja.inicio()).toBeDefined()

  await nueva.limpiar()
  expect([...cache.keys()].map((url) => url.slice('http://demo.localhost'.length)).sort()).toEqual([
    '/assets/caja-2.js',
    '/assets/comun.js',
    '/index.html?b',
  ])
})

test('a file that fails on a bad line is fetched again; a build that lacks one is not installed', async () => {
  const precarga = new Precarga([{ url: '/assets/caja-1.js', revision: null }])
  red.mockImplementation(async () => new Response('Not found', { status: 404 }))
  const incompleta = expect(precarga.llenar()).rejects.toThrow('404')
  await vi.runAllTimersAsync()
  await incompleta
  expect(cache.size).toBe(0)

  red.mockReset()
  red.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValueOnce(new Response('caja'))
  const completa = precarga.llenar()
  await vi.runAllTimersAsync()
  await completa
  expect(cache.size).toBe(1)
})

test('a sound is given in the part that the browser asks for', async () => {
  red.mockResolvedValue(new Response('0123456789', { headers: { 'content-type': 'audio/mpeg' } }))
  const precarga = new Precarga([{ url: '/sounds/aviso.mp3', revision: 'a' }])
  await precarga.llenar()
  const pedir = (range: string) =>
    precarga.responder(new Request('http://demo.localhost/sounds/aviso.mp3', { headers: { range } }))
  for (const [rango, estado, bytes, contenido] of [
    ['bytes=0-', 206, 'bytes 0-9/10', '0123456789'],
    ['bytes=2-4', 206, 'bytes 2-4/10', '234'],
    ['bytes=10-', 416, 'bytes */10', ''],
  ] as const) {
    const parte = await pedir(rango)
    expect([parte.status, parte.headers.get('content-range'), await parte.text()]).toEqual([
      estado,
      bytes,
      contenido,
    ])
  }
})
