/*
 * Checks how page loads are answered and how a build's files are stored, against a stubbed
 * network, location and cache. Tests script `red`, which takes the place of fetch, and look into
 * the shared `cache` map that the stubbed `caches` object reads and writes. Both are fresh for
 * each test. The clock is fake, so a wait ends only when a test runs the timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Precarga } from '@/app/trabajador/Precarga.ts'
import { responderPagina } from '@/app/trabajador/responderPagina.ts'

const pagina = new Request('http://demo.localhost/pos/caja')
const guardada = new Response('guardada')
/**
 * The device with a start page kept and without one. responderPagina asks for nothing but
 * `inicio`, so a plain object will do.
 */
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
      // A body can be read only once. The clone leaves the stored one unread for the next match.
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
  // Also drops the implementation that a test has set, so that the next one does not inherit its
  // answers.
  red.mockReset()
})

/** What a good host answers: the start page names the build's scripts. */
const archivo = (url: string, contenido = `contenido de ${url}`) => {
  const tipos = { js: 'text/javascript', html: 'text/html; charset=utf-8', mp3: 'audio/mpeg' }
  // The end of the address decides: '/index.html' becomes text/html. With an ending that is not in
  // the table, the type is an empty string.
  const [tipo] = Object.entries(tipos).flatMap(([extension, tipo]) => (url.endsWith(extension) ? tipo : []))
  return new Response(contenido, { headers: { 'content-type': tipo ?? '' } })
}

const tras = (ms: number, respuesta: Response) =>
  new Promise<Response>((responder) => setTimeout(responder, ms, respuesta))

test('a page load takes the backend’s answer, whatever it is, and the stored page without one', async () => {
  const falla = new Response('una falla', { status: 500 })
  const puerta = new Response('Bad Gateway', { status: 502 })
  const vacia = new Response('')
  const lenta = new Response('lenta')
  // A 500 passes as it is, while a 502 counts as no answer. 5,900 ms lies just under the limit of
  // 6,000 and 60,000 far above it. Where nothing is stored, the same request is still waited for,
  // so the 502 or the late answer arrives after all.
  const casos = [
    [() => Promise.resolve(falla), conInicio, falla],
    [() => Promise.resolve(puerta), conInicio, guardada],
    [() => Promise.resolve(puerta), sinInicio, puerta],
    [() => Promise.resolve(vacia), conInicio, guardada],
    [() => Promise.reject(new TypeError('Failed to fetch')), conInicio, guardada],
    [() => tras(5_900, lenta), conInicio, lenta],
    [() => tras(60_000, lenta), conInicio, guardada],
    [() => tras(60_000, lenta), sinInicio, lenta],
  ] as const
  for (const [responder, precarga, esperada] of casos) {
    red.mockImplementationOnce(responder)
    const respuesta = responderPagina(pagina, precarga)
    // Must run before the answer is awaited: on a fake clock neither the limit nor a slow answer
    // would ever come, and the test would hang.
    await vi.runAllTimersAsync()
    expect(await respuesta).toBe(esperada)
  }
})

test('a new build fetches what changed and lies beside the old one until it takes over', async () => {
  // The start page names only the script that both builds list, so the same page suits either of
  // them.
  red.mockImplementation(async (url) =>
    archivo(`${url}`, url === '/index.html' ? '<script src="/assets/comun.js">' : undefined),
  )
  const vieja = new Precarga([
    { url: '/assets/caja-1.js', revision: null },
    { url: '/assets/comun.js', revision: null },
    { url: '/index.html', revision: 'a' },
  ])
  await vieja.llenar()
  // Forgets the first build's requests, so that the list below holds only the second's.
  red.mockClear()

  const nueva = new Precarga([
    { url: '/assets/caja-2.js', revision: null },
    { url: '/assets/comun.js', revision: null },
    { url: '/index.html', revision: 'b' },
  ])
  await nueva.llenar()
  // comun.js has the same address in both builds and is already stored. The start page has a new
  // revision and so counts as another file. Sorted, because the order of the requests does not
  // matter here.
  expect(red.mock.calls.map(([url]) => url).sort()).toEqual(['/assets/caja-2.js', '/index.html'])
  // Until `limpiar` runs, the old build still finds its own start page beside the new one.
  expect(await vieja.inicio()).toBeDefined()

  await nueva.limpiar()
  expect([...cache.keys()].map((url) => url.slice('http://demo.localhost'.length)).sort()).toEqual([
    '/assets/caja-2.js',
    '/assets/comun.js',
    '/index.html?b',
  ])
})

test('what is no file of the build is fetched again, and taken back where an older version has stored it', async () => {
  const INICIO = '/index.html'
  const GUION = '/assets/index-1.js'
  const pagina = (guion: string) => archivo(INICIO, `<script type="module" src="${guion}"></script>`)
  const buenos: Record<string, () => Response> = {
    [GUION]: () => archivo(GUION),
    [INICIO]: () => pagina(GUION),
  }
  // Each is wrong in one way: a 404, a page in place of the script, an empty script, a start page
  // that names another build's script, and one that names none.
  const impostores: [string, () => Response][] = [
    [GUION, () => new Response('Not found', { status: 404 })],
    [GUION, () => pagina(GUION)],
    [GUION, () => archivo(GUION, '')],
    [INICIO, () => pagina('/assets/index-2.js')],
    [INICIO, () => archivo(INICIO, '<h1>Bienvenido al WiFi del hotel</h1>')],
  ]
  for (const [url, impostor] of impostores) {
    const precarga = new Precarga([
      { url: GUION, revision: null },
      { url: INICIO, revision: 'a' },
    ])
    // The start page is stored with its revision in the address, '/index.html?a'; the script,
    // whose revision is null, under its plain address.
    const clave = `http://demo.localhost${url === INICIO ? `${INICIO}?a` : url}`
    // How many more times the impostor answers. Infinity less one is still Infinity, so in the
    // first half it never gives way.
    let veces = Number.POSITIVE_INFINITY
    red.mockImplementation(
      async (pedida) =>
        (pedida === url && veces-- > 0 ? impostor() : buenos[`${pedida}`]?.()) ?? Response.error(),
    )

    cache.clear()
    // The expectation is attached before the timers run; otherwise the rejection could come while
    // nobody handles it, and fail the run.
    const incompleta = expect(precarga.llenar()).rejects.toThrow(url)
    await vi.runAllTimersAsync()
    await incompleta
    expect(cache.has(clave)).toBe(false)

    // Now the wrong file is already stored and the network gives it once more. Only the request
    // after that gets the right one, which has to replace what was stored.
    veces = 1
    cache.set(clave, impostor())
    const completa = precarga.llenar()
    await vi.runAllTimersAsync()
    await completa
    expect(await cache.get(clave)?.text()).toBe(await buenos[url]?.().text())
  }
})

test('a sound is given in the part that the browser asks for', async () => {
  red.mockResolvedValue(archivo('/sounds/aviso.mp3', '0123456789'))
  const precarga = new Precarga([{ url: '/sounds/aviso.mp3', revision: 'a' }])
  await precarga.llenar()
  const pedir = (range: string) =>
    precarga.responder(new Request('http://demo.localhost/sounds/aviso.mp3', { headers: { range } }))
  // Ten bytes have the positions 0 to 9, and both ends of a range count: 2-4 gives the three bytes
  // '234'. A start at 10 lies beyond the last byte, so the answer is 416 with only the total.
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
