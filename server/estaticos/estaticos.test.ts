/*
 * Lays out a small built client and a downloads folder in a temporary directory, and checks the
 * status, headers, compression and freshness of what crearEstaticos serves from them. The tests
 * share the folder and the routes and depend on their order: the last one rewrites the page and
 * then removes the client, so whatever needs it must come earlier.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Hono } from 'hono'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { leerAjustes } from '../ajustes.ts'
import { crearEstaticos } from './estaticos.ts'
import type { PrimeraVista } from './primeraVista.ts'

/**
 * 22 characters 200 times make 4,400 bytes: above the 256 from which files are compressed, and so
 * repetitive that the result stays under 200.
 */
const codigo = 'console.log("tacos");\n'.repeat(200)

let carpeta: string
let sitio: Hono
const pedir = (ruta: string, headers: Record<string, string> = {}, method = 'GET') =>
  sitio.request(new Request(`http://demo.localhost${ruta}`, { headers, method }))

beforeAll(async () => {
  carpeta = await mkdtemp(join(tmpdir(), 'tavrix-cliente-'))
  await mkdir(join(carpeta, 'dist/assets'), { recursive: true })
  // Lies beside dist, one step up, where the paths with an encoded `..` would arrive if they were
  // let through.
  await writeFile(join(carpeta, 'secreto.txt'), 'claves')
  await writeFile(join(carpeta, 'dist/index.html'), '<!doctype html><title>Inicio</title>')
  // There is no file named plain sw, so a request for /sw has to find this one at the second try.
  await writeFile(join(carpeta, 'dist/sw.js'), codigo)
  await writeFile(join(carpeta, 'dist/assets/app-1a2b.js'), codigo)
  await mkdir(join(carpeta, 'descargas'))
  await writeFile(join(carpeta, 'descargas/Tavrix-Caja-Setup-1.0.3.exe'), 'MZ')
  // Exists, yet must answer 404, because its name does not fit the pattern of downloads;
  // latest.yml fits it but is absent.
  await writeFile(join(carpeta, 'descargas/configuracion.json'), '{}')
  sitio = crearEstaticos(
    leerAjustes({ CLIENTE: join(carpeta, 'dist'), DESCARGAS: join(carpeta, 'descargas') }),
  )
})
afterAll(() => rm(carpeta, { recursive: true, force: true }))

// Paths without an extension get the page, except below /assets/, where a missing file stays
// missing. The dots and the backslash are encoded because a URL resolves a literal `/../` before
// it is sent. `%ff` is no valid UTF-8, so decoding it throws and ends in 404 as well.
test.each([
  ['/', 200, 'text/html', 'no-cache'],
  ['/pos/mesas/7?sucursal=2', 200, 'text/html', 'no-cache'],
  ['/assets/app-1a2b.js', 200, 'text/javascript', 'immutable'],
  ['/sw', 200, 'text/javascript', 'no-cache'],
  ['/assets/app-vieja.js', 404, 'text/plain', null],
  ['/assets/carpeta', 404, 'text/plain', null],
  ['/logo.png', 404, 'text/plain', null],
  ['/descargas/', 200, 'text/html', 'no-cache'],
  ['/descargas/Tavrix-Caja-Setup-1.0.3.exe', 200, 'application/octet-stream', 'no-cache'],
  ['/descargas/latest.yml', 404, 'text/plain', null],
  ['/descargas/configuracion.json', 404, 'text/plain', null],
  ['/%2e%2e%2fsecreto.txt', 404, 'text/plain', null],
  ['/..%5csecreto.txt', 404, 'text/plain', null],
  ['/%00', 404, 'text/plain', null],
  ['/%ff', 404, 'text/plain', null],
])('%s answers %i', async (ruta, estado, tipo, cache) => {
  const respuesta = await pedir(ruta)
  expect(respuesta.status).toBe(estado)
  expect(respuesta.headers.get('content-type')).toContain(tipo)
  if (cache) expect(respuesta.headers.get('cache-control')).toContain(cache)
})

test("search engines keep away from a guest's order", async () => {
  const nombrada = crearEstaticos(leerAjustes({ CLIENTE: join(carpeta, 'dist') }), {
    vestir: async () => ({ pagina: 'Comal', falta: false }),
  } as unknown as PrimeraVista)
  // One answers with the file itself and the other with a drawn page, which are built by different
  // functions; the header has to reach both. The capital in /Seguir shows that case does not
  // matter.
  for (const cual of [sitio, nombrada]) {
    const etiquetas = ['/p/llave', '/Seguir/llave', '/menu'].map(async (ruta) =>
      (await cual.request(`http://demo.localhost${ruta}`)).headers.get('x-robots-tag'),
    )
    expect(await Promise.all(etiquetas)).toEqual(['noindex', 'noindex', null])
  }
})

test('scripts travel compressed, and not at all when the browser has them', async () => {
  const entera = await pedir('/assets/app-1a2b.js')
  expect(await entera.text()).toBe(codigo)
  for (const [acepta, codificacion] of [
    ['gzip, deflate, br', 'br'],
    ['gzip', 'gzip'],
    ['br;q=0, gzip', 'gzip'],
  ] as const) {
    const respuesta = await pedir('/assets/app-1a2b.js', { 'accept-encoding': acepta })
    expect(respuesta.headers.get('content-encoding')).toBe(codificacion)
    expect((await respuesta.arrayBuffer()).byteLength).toBeLessThan(200)
    // The tag ends in the name of the encoding, so it is only recognised when the same
    // accept-encoding goes with it.
    const conocida = { 'accept-encoding': acepta, 'if-none-match': respuesta.headers.get('etag') ?? '' }
    expect((await pedir('/assets/app-1a2b.js', conocida)).status).toBe(304)
  }
  // Asks for no encoding, so the length is that of the plain file, 4,400, though no body comes.
  const cabeza = await pedir('/assets/app-1a2b.js', {}, 'HEAD')
  expect([await cabeza.text(), cabeza.headers.get('content-length')]).toEqual(['', String(codigo.length)])
})

test('a new build is served at once, a missing one is named', async () => {
  // The same routes keep serving: the file is looked up at each request, and its time and size
  // make a new tag.
  await writeFile(join(carpeta, 'dist/index.html'), '<!doctype html><title>Otra</title>')
  expect(await (await pedir('/')).text()).toContain('Otra')
  await rm(join(carpeta, 'dist'), { recursive: true })
  const ausente = await pedir('/')
  expect([ausente.status, await ausente.text()]).toEqual([503, expect.stringMatching(/not been built/)])
})
