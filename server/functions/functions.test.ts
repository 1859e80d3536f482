import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { cp, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { SignJWT } from 'jose'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../pruebas/servidor.ts'

let proyecto: string
let servidor: ServidorDePrueba
const comoAlguien = async (quien = randomUUID()) => ({
  authorization: `Bearer ${await servidor.token(quien)}`,
})
const llamar = (ruta: string, init: RequestInit = {}) =>
  fetch(`${servidor.url}/functions/v1/${ruta}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${servidor.claves.publica}` },
    ...init,
  })

beforeAll(async () => {
  // What functions fail with is logged; here it is expected.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  proyecto = await mkdtemp(join(tmpdir(), 'tavrix-proyecto-'))
  await cp(join(import.meta.dirname, 'pruebas/proyecto'), proyecto, { recursive: true })
  servidor = await abrirServidorDePrueba(proyecto)
})
afterAll(async () => {
  await servidor.cerrar()
  await rm(proyecto, { recursive: true, force: true })
})

test('a function calls back with the service key and reads the project settings', async () => {
  await servidor.base.ejecutar(`insert into storage.buckets (id, name) values ('avisos', 'avisos')`)
  const { data } = await servidor.cliente().functions.invoke('avisos', { body: { texto: 'Cerrado' } })
  expect(data).toEqual({ error: null, texto: 'Cerrado — La casa' })
})

test('bodies, statuses, paths and preflights pass through unchanged', async () => {
  const grande = new Uint8Array(900_000).map((_, i) => i)
  const respuesta = await llamar('eco/pedidos/7?company=a%20b', {
    body: grande,
    headers: await comoAlguien(),
  })
  expect(respuesta.status).toBe(207)
  expect(respuesta.headers.get('x-pedido')).toBe('POST /eco/pedidos/7?company=a%20b')
  expect(respuesta.headers.get('content-type')).toMatch(/^text\/plain/)
  expect(Buffer.compare(Buffer.from(await respuesta.arrayBuffer()), grande)).toBe(0)
  const permiso = await llamar('eco', { method: 'OPTIONS', headers: { origin: 'http://tienda.test' } })
  expect([permiso.status, permiso.headers.get('access-control-allow-origin')]).toEqual([
    204,
    'http://tienda.test',
  ])
})

test('a read that brings a body leaves the next request whole', async () => {
  const lectura = request(`${servidor.url}/functions/v1/eco`, { headers: { 'content-length': 200_000 } })
  await once(lectura.end('x'.repeat(200_000)), 'response')
  const siguiente = await llamar('eco', { body: 'entero', signal: AbortSignal.timeout(10_000) })
  expect(await siguiente.text()).toBe('entero')
})

test('refuses callers without a valid token, bodies that are too large, and names that are no function', async () => {
  expect((await llamar('fragil', { headers: {} })).status).toBe(401)
  expect((await llamar('fragil', { headers: { authorization: 'Bearer falso' } })).status).toBe(401)
  const largos = [100_001, 1_000_001].map((largo) => new Uint8Array(largo))
  expect((await llamar('eco', { body: largos[0] })).status).toBe(413)
  expect((await llamar('eco', { body: largos[0], headers: await comoAlguien() })).status).toBe(207)
  const vencido = await new SignJWT({ role: 'authenticated' })
    .setProtectedHeader({ alg: 'HS256' })
    .setExpirationTime('-1h')
    .sign(new TextEncoder().encode(servidor.claves.firma))
  const conVencido = { authorization: `Bearer ${vencido}` }
  expect((await llamar('eco', { body: largos[0], headers: conVencido })).status).toBe(207)
  expect((await llamar('eco', { body: largos[1], headers: await comoAlguien() })).status).toBe(413)
  // Once it is read, this takes twenty times as much.
  const muchos = `[${'{},'.repeat(16_000)}{}]`
  expect((await llamar('eco', { body: muchos, headers: await comoAlguien() })).status).toBe(413)
  for (const ruta of ['_comun', 'nada', '..%2feco', '.env']) expect((await llamar(ruta)).status).toBe(404)
  expect(await (await llamar('rota')).json()).toMatchObject({ code: 'BOOT_ERROR' })
})

test('a request that fails, never ends or eats its memory takes no other along', async () => {
  const pedir = (body: string) => llamar('fragil', { body })
  pedir('no soltar').catch(() => 'cut off when the server closes')
  const acaparadora = pedir('acaparar')
  expect((await pedir('fallar')).status).toBe(500)
  expect(await (await pedir('fallar después')).text()).toBe('bien')
  const otras = await Promise.all([pedir(''), pedir('')])
  expect(otras.map((una) => una.status)).toEqual([200, 200])
  expect((await acaparadora).status).toBe(546)
  expect((await pedir('inflar')).status).toBe(546)
  expect(await (await pedir('')).text()).toBe('bien')
})

test('a file that unfolds to more than the system allows ends its own process only', async () => {
  const leer = (megas: number) => llamar('fragil', { body: `aparte ${megas}` }).then((una) => una.text())
  expect(await Promise.all([5_000, 7].map(leer))).toEqual(['demasiado', '7'])
})

test('functions stay as they were at the start, unless somebody is writing them', async () => {
  const enObra = await abrirServidorDePrueba(proyecto, { ajustes: { vigilarFunciones: true } })
  await writeFile(join(proyecto, 'functions/eco/index.ts'), `Deno.serve(() => new Response('nueva'))`)
  const pedir = (url: string) => fetch(`${url}/functions/v1/eco`).then((una) => una.text())
  await expect.poll(() => pedir(enObra.url), { timeout: 10_000 }).toBe('nueva')
  expect(await pedir(servidor.url)).not.toBe('nueva')
  await enObra.cerrar()
})
