/*
 * Drives the handler with a mocked network and real files in a temporary folder, and calls the
 * cache's path and cleaning functions directly. Before each test the folder is made anew and the
 * network set to reject, so a test is offline until it gives an answer of its own. The helper
 * abrir lays out the copy, builds the handler and returns a function that reduces a response to
 * status, body, source and cache-control, which the tests compare as one array.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { crearManejador } from './crearManejador.ts'
import { limpiarCache } from './limpiarCache.ts'
import { carpetaOrigen, rutaCache } from './rutaCache.ts'

const ORIGEN = 'https://asador.tavrix.test'
const NAVEGA = { headers: { 'sec-fetch-mode': 'navigate' } }
const GUION = { headers: { 'content-type': 'text/javascript' } }

let carpeta: string
const red = vi.fn<(peticion: Request, opciones?: { signal?: AbortSignal }) => Promise<Response>>()
const alNavegar = vi.fn<(deCopia: boolean) => void>()

beforeEach(() => {
  carpeta = mkdtempSync(join(tmpdir(), 'tavrix-copia-'))
  // The reset also drops one-time answers that an earlier test left unused.
  red.mockReset().mockRejectedValue(new Error('sin red'))
  alNavegar.mockReset()
})
afterEach(() => rmSync(carpeta, { recursive: true }))

const dirCache = () => join(carpeta, 'web-cache')

function escribir(ruta: string, texto: string): string {
  const completa = join(carpeta, ruta)
  mkdirSync(dirname(completa), { recursive: true })
  writeFileSync(completa, texto)
  return completa
}

/**
 * Without the copy there is no index.html, and the handler then treats the whole copy as absent.
 */
function abrir({ conCopia = true, limiteNavegacionMs = 5_000 } = {}) {
  if (conCopia) {
    escribir('dist/index.html', 'inicio')
    escribir('dist/assets/viejo.js', 'de la copia')
    escribir('dist/sounds/campana.mp3', 'din')
    escribir('dist/sw.js', 'trabajador viejo')
  }
  // Lies beside dist, one level above the served folder, where a path that climbs out would find
  // it.
  escribir('secreto.txt', 'secreto')
  const manejar = crearManejador({
    obtenerOrigen: () => ORIGEN,
    dirCopia: join(carpeta, 'dist'),
    dirCache: dirCache(),
    fetchRed: red,
    alNavegar,
    limiteNavegacionMs,
  })
  // An absolute URL replaces ORIGEN here, which lets a test ask for another host, scheme or port.
  return async (camino: string, opciones?: RequestInit) => {
    const respuesta = await manejar(new Request(new URL(camino, ORIGEN), opciones))
    if (!respuesta) return 'sigue su camino'
    const copia = respuesta.headers.get('x-tavrix-copia') ?? 'red'
    return [respuesta.status, await respuesta.text(), copia, respuesta.headers.get('cache-control')]
  }
}
const DE_COPIA = (texto: string) => [200, texto, 'local', 'no-cache']
const DE_SIEMPRE = (texto: string) => [200, texto, 'local', 'public, max-age=31536000, immutable']

test('a page that the network does not give comes from the copy, and the next one from the network again', async () => {
  const pedir = abrir({ limiteNavegacionMs: 50 })
  expect(await pedir('/pos/caja', NAVEGA)).toEqual(DE_COPIA('inicio'))
  // Without the browser's own word, what is asked for tells.
  expect(await pedir('/pos/caja', { headers: { accept: 'text/html' } })).toEqual(DE_COPIA('inicio'))
  // A 503 counts as a failed network as long as there is a start page to show instead.
  red.mockResolvedValueOnce(new Response('caído', { status: 503 }))
  expect(await pedir('/pos', NAVEGA)).toEqual(DE_COPIA('inicio'))
  // This network never answers by itself: only the abort after 50 ms rejects it. If the handler
  // did not hand its signal on, the test would hang here.
  red.mockImplementationOnce(
    (_peticion, opciones) =>
      new Promise((_, rechazar) => opciones?.signal?.addEventListener('abort', () => rechazar(new Error()))),
  )
  expect(await pedir('/pos', NAVEGA)).toEqual(DE_COPIA('inicio'))
  // One report for each of the four pages. The 503 gives no extra false, because its status is
  // looked at before the page is reported.
  expect(alNavegar.mock.calls.flat()).toEqual([true, true, true, true])

  // 404 is below 500, so it is the network's own answer and is shown although a copy exists.
  red.mockResolvedValueOnce(new Response('no hay', { status: 404 }))
  expect(await pedir('/pos/x', NAVEGA)).toEqual([404, 'no hay', 'red', null])
  expect(alNavegar).toHaveBeenLastCalledWith(false)
})

test('without a copy a page is what the network says, or fails', async () => {
  const pedir = abrir({ conCopia: false })
  red.mockResolvedValueOnce(new Response('caído', { status: 503 }))
  expect(await pedir('/pos', NAVEGA)).toEqual([503, 'caído', 'red', null])
  expect(alNavegar.mock.calls).toEqual([[false]])
  await expect(pedir('/pos', NAVEGA)).rejects.toThrow('sin red')
})

test('client files come from the copy, else from what was downloaded, else from the network, which is kept', async () => {
  const pedir = abrir()
  expect(await pedir('/assets/viejo.js')).toEqual(DE_SIEMPRE('de la copia'))
  expect(red).not.toHaveBeenCalled()
  // Neither copied nor kept, and the network rejects: a client file then gets a 504, where a page
  // would throw.
  expect(await pedir('/assets/nuevo.js')).toEqual([504, 'Sin conexión', 'red', null])

  // A body can be read only once, so each call needs a new Response.
  red.mockImplementation(async () => new Response('nuevo', GUION))
  expect(await pedir('/assets/nuevo.js')).toEqual([200, 'nuevo', 'red', null])
  red.mockRejectedValue(new Error('sin red'))
  // The handler does not wait for the file to be saved. Until it is there, the rejecting network
  // gives 504, so the question is repeated.
  await vi.waitFor(async () => expect(await pedir('/assets/nuevo.js')).toEqual(DE_SIEMPRE('nuevo')))
  expect(await pedir('/assets/nuevo.js', { method: 'HEAD' })).toEqual(DE_SIEMPRE(''))
  // The single name also shows that the temporary part was renamed and not left beside it.
  expect(readdirSync(join(carpetaOrigen(dirCache(), ORIGEN), 'assets'))).toEqual(['nuevo.js'])
})

test('nothing is kept that is not the file itself', async () => {
  const pedir = abrir()
  // The page, the 302 and the 206 are turned away by their headers or status; the empty body and
  // the one a single byte over 15 MiB only once they have been read.
  const respuestas = [
    new Response('<p>', { headers: { 'content-type': 'text/html' } }),
    new Response('', GUION),
    new Response(new Uint8Array(15 * 1024 * 1024 + 1), GUION),
    new Response(null, { status: 302, headers: { location: 'https://malo.test/' } }),
    new Response('parte', { ...GUION, status: 206 }),
  ]
  for (const respuesta of respuestas) {
    red.mockResolvedValueOnce(respuesta)
    await pedir('/assets/x.js')
  }
  // This answer would be kept for a GET, so only the method stops it. The hidden name after it
  // gets no place in the cache at all.
  red.mockImplementation(async () => new Response('x', GUION))
  await pedir('/assets/x.js', { method: 'HEAD' })
  await pedir('/assets/.oculto')
  // Saving goes on after the answer is given, so a look at once would prove nothing.
  await new Promise((seguir) => setTimeout(seguir, 100))
  // The folder is made only when a body is about to be written, so its absence shows that none got
  // that far.
  expect(readdirSync(carpeta)).not.toContain('web-cache')
})

test('other files fall back to the copy, but never an older service worker', async () => {
  const pedir = abrir()
  expect(await pedir('/sounds/campana.mp3')).toEqual(DE_COPIA('din'))
  await expect(pedir('/sw.js')).rejects.toThrow('sin red')
  // The URL parser itself folds the first path to /secreto.txt. An escaped slash survives it and
  // becomes a way up only when decoded, and the last path has a broken escape.
  for (const camino of [
    '/%2e%2e/secreto.txt',
    '/..%2fsecreto.txt',
    '/assets/..%2f..%2fsecreto.txt',
    '/%E0%A4',
  ]) {
    expect(await pedir(camino).catch(() => 'falla')).not.toContain('secreto')
  }
})

test('whatever is not a read of the restaurant goes on as it is', async () => {
  const pedir = abrir()
  expect(await pedir('/pos', { method: 'POST', body: 'x' })).toBe('sigue su camino')
  expect(await pedir('https://backend.test/rest/v1/orders')).toBe('sigue su camino')
  // Origins are compared whole, so the same host with another scheme or port is a stranger too.
  expect(await pedir('http://asador.tavrix.test/pos')).toBe('sigue su camino')
  expect(await pedir('https://asador.tavrix.test:8443/pos')).toBe('sigue su camino')
})

test('a kept file has a plain name, below the folder of its restaurant', () => {
  const con = (camino: string) => rutaCache('/c', ORIGEN, camino)
  expect(con('/assets/a@1~b+c-d_e.js')).toBe(join(carpetaOrigen('/c', ORIGEN), 'assets', 'a@1~b+c-d_e.js'))
  // "assets" and seven more make eight segments, the most allowed; the first of the bad ones has
  // nine.
  expect(con('/assets/1/2/3/4/5/6/7')).not.toBeNull()
  const malos = [
    '/assets/1/2/3/4/5/6/7/8',
    '/assets/a%20b',
    `/assets/${'x'.repeat(201)}`,
    '/sounds/a',
    '/assets/..%5ca',
  ]
  expect(malos.map(con)).toEqual(malos.map(() => null))
  expect(carpetaOrigen('/c', ORIGEN)).not.toBe(carpetaOrigen('/c', 'https://otro.tavrix.test'))
})

test('what nobody uses any more, and what is too old to be asked for, is deleted at the start', () => {
  const hace = (dias: number) => new Date(Date.now() - dias * 86_400_000)
  // The limits are 45 days without use and 90 since the download. "viejo" goes at 91 although it
  // was used yesterday, "olvidado" goes at 46 unused, and "suelto" goes at any age because it lies
  // outside the folders.
  const archivos: [string, usado: number, bajado: number][] = [
    ['o/assets/reciente', 1, 80],
    ['o/assets/viejo', 1, 91],
    ['o/assets/olvidado', 46, 50],
    ['p/assets/solo', 46, 50],
    ['suelto', 0, 0],
  ]
  // The access time stands for the last use and the modification time for the download, as the
  // cleaning reads them.
  for (const [ruta, usado, bajado] of archivos)
    utimesSync(escribir(`web-cache/${ruta}`, 'x'), hace(usado), hace(bajado))
  limpiarCache(dirCache(), Date.now())
  // Folder p lost its only file and went with it, while o still holds one.
  expect(readdirSync(dirCache(), { recursive: true }).sort()).toEqual(['o', 'o/assets', 'o/assets/reciente'])
  expect(statSync(dirCache()).isDirectory()).toBe(true)
})
