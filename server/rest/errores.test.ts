/*
 * Sends requests that must be refused to a running server and compares the status and code of each
 * answer, from mistakes in the address to bodies that are too large, answers nobody reads and keys
 * that are not valid. The tests share one server and its database, opened once before them, so a
 * row or table that one of them makes is there for those after it. Most requests go by plain
 * `fetch` or `request`, because they send what the client library would not.
 */
import { once } from 'node:events'
import { type ClientRequest, request } from 'node:http'
import { SignJWT } from 'jose'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { ServidorDePrueba } from '../pruebas/servidor.ts'
import { abrirBiblioteca, datos } from './pruebas/biblioteca.ts'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirBiblioteca()
})
afterAll(() => servidor.cerrar())

/**
 * Asks as a visitor unless the test brings headers of its own: these come last and win, and an
 * `authorization` goes along with the public key.
 */
function pedir(ruta: string, opciones: RequestInit = {}): Promise<Response> {
  const headers = { apikey: servidor.claves.publica, ...opciones.headers }
  return fetch(`${servidor.url}/rest/v1/${ruta}`, { ...opciones, headers })
}

const enviar = (cuerpo: string, method = 'POST') => ({ method, body: cuerpo })

// Several rows go just past a limit: 13 relations where 12 are allowed, 5 levels of `madre_id`
// where there may be 4, a pattern of 202 letters instead of 200. For the 40 steps of a row, 41
// columns to sort by are one too many, as are a condition with 40 steps into JSON, which counts 1
// + 40, and 42 times the same column, of which 41 are repetitions.
test.each<[string, RequestInit, number, string]>([
  ['nada', {}, 404, 'PGRST205'],
  ['libros?select=nada', {}, 400, '42703'],
  ['libros?nada=eq.1', {}, 400, '42703'],
  ['libros?select=id::nada', {}, 400, '42704'],
  ['libros?id=igual.1', {}, 400, 'PGRST100'],
  ['libros?id=constructor.1', {}, 400, 'PGRST100'],
  ['libros?select=id,(', {}, 400, 'PGRST100'],
  ['libros?or=(id.eq.1', {}, 400, 'PGRST100'],
  [`libros?or=${'(and'.repeat(11)}(id.eq.1${')'.repeat(12)}`, {}, 400, 'PGRST100'],
  ['libros?titulo=match.(.%2B)(.%2B)\\2\\1', {}, 403, '42501'],
  [
    'libros?select=id,autor_id(id)&autor_id.or=(id.eq.1,not.and(nombre.not.imatch(any).{a}))',
    {},
    403,
    '42501',
  ],
  ['autores?nombre=match.x', { method: 'DELETE' }, 403, '42501'],
  ['libros?select=autores!autor_id(libros!autor_id(id))', {}, 400, 'PGRST100'],
  [`secciones?select=${'madre_id('.repeat(5)}id${')'.repeat(5)}`, {}, 400, 'PGRST100'],
  [`libros?select=${Array.from({ length: 13 }, (_, i) => `a${i}:autor_id(id)`)}`, {}, 400, 'PGRST100'],
  ['libros?select="a%00b":id', {}, 400, 'PGRST100'],
  ['libros?titulo=eq.%00', {}, 400, '22021'],
  ['libros?id=eq.x', {}, 400, '22P02'],
  [`libros?order=${Array(41).fill('id')}`, {}, 400, 'PGRST100'],
  [`libros?titulo=like.*e${'_'.repeat(200)}`, {}, 400, 'PGRST100'],
  [`libros?titulo${'->a'.repeat(40)}=is.null`, {}, 400, 'PGRST100'],
  [`libros?select=id,titulo${'->a'.repeat(41)}`, {}, 400, 'PGRST100'],
  [`libros?select=${Array.from({ length: 42 }, (_, i) => `a${i}:titulo`)}`, {}, 400, 'PGRST100'],
  [`libros?select=${Array(42).fill('*')}`, {}, 400, 'PGRST100'],
  ['libros?limit=-1', {}, 416, 'PGRST103'],
  ['libros?select=id.sum()', {}, 400, 'PGRST123'],
  ['libros?select=autores(*)', {}, 300, 'PGRST201'],
  ['libros?select=diario(*)', {}, 400, 'PGRST200'],
  ['libros?select=autores!nada(*)', {}, 400, 'PGRST200'],
  ['libros?autores.id=eq.1', {}, 400, 'PGRST108'],
  ['libros?select=premios()&premios=eq.1', {}, 400, 'PGRST120'],
  ['libros?select=premios(id)&order=premios(id)', {}, 400, 'PGRST118'],
  ['libros', { headers: { 'accept-profile': 'oculto' } }, 406, 'PGRST106'],
  ['libros', { headers: { accept: 'image/png' } }, 406, 'PGRST107'],
  ['libros', { headers: { prefer: 'handling=strict, vuela=si' } }, 400, 'PGRST122'],
  ['libros', { method: 'PUT' }, 405, 'PGRST117'],
  ['autores', enviar('{"id": 1'), 400, 'PGRST102'],
  ['autores', enviar(''), 400, 'PGRST102'],
  ['autores', enviar(`{"id": ${'['.repeat(2000)}${']'.repeat(2000)}}`), 400, 'PGRST102'],
  ['autores', enviar('[{"id": 70, "nombre": "a"}, {"id": 71}]'), 400, 'PGRST102'],
  ['autores', enviar('{"id": 70, "nada": 1}'), 400, 'PGRST204'],
  ['autores', enviar('{"id": 1, "nombre": "z"}'), 409, '23505'],
  ['libros', enviar('{"titulo": "z", "autor_id": 999}'), 409, '23503'],
  ['diario', enviar('{"id": 1, "texto": "largo de más"}'), 400, '22001'],
  ['diario', enviar('{"id": 1, "texto": "x"}'), 401, '42501'],
  ['autores', enviar(`"${'x'.repeat(100 * 1024)}"`), 413, 'PGRST102'],
  ['rpc/nada', enviar('{}'), 404, 'PGRST202'],
  ['rpc/sumar', enviar('{"c": 1}'), 404, 'PGRST202'],
  ['rpc/resumen', enviar('[]'), 404, 'PGRST202'],
  ['rpc/rechazar', enviar('{"codigo": "P0001"}'), 400, 'P0001'],
  ['rpc/rechazar', enviar('{"codigo": "PT402"}'), 402, 'PT402'],
  // Two sales that waited for each other: told as a mistake of the caller, the till would give one of them up.
  ['rpc/rechazar', enviar('{"codigo": "40P01"}'), 500, '40P01'],
])('%s %j is refused with its status and code', async (ruta, opciones, estado, code) => {
  // The same 42501 comes with two statuses: a regular expression is refused with 403 before the
  // database is asked, while a right that the database denies a visitor becomes 401. Of the other
  // codes the whole one is looked up before its first two signs: P0001 gives 400 although P0
  // stands for 500, 40P01 falls back to the 500 of 40, and PT402 brings its own number.
  const respuesta = await pedir(ruta, opciones)
  expect([respuesta.status, await respuesta.json()]).toMatchObject([estado, { code }])
})

// The first body has only 180,004 bytes, but 60,001 objects. The caller is signed in because a
// visitor is refused for little more than 100,000 bytes, and the test would then say nothing about
// what the body is made of.
test.each([
  ['empty objects', `[${'{},'.repeat(60_000)}{}]`],
  ['many names', JSON.stringify(Object.fromEntries(Array.from({ length: 60_000 }, (_, i) => [`n${i}`, 0])))],
])('refuses a small body that holds up everybody once it is read: %s', async (_, cuerpo) => {
  const token = await servidor.token('00000000-0000-0000-0000-00000000000a')
  const headers = { authorization: `Bearer ${token}` }
  const { status } = await pedir('autores', { ...enviar(cuerpo), headers })
  expect(status).toBe(413)
})

// The counterpart of the test above: more than 10,000 braces, brackets and commas, but all inside
// one string, between escaped quotes and backslashes. Whoever counts signs without following the
// escapes would refuse it. Escaped, it has about 70,000 bytes, which a visitor may send.
test('takes a long text for what it is, whatever signs stand in it', async () => {
  const nombre = `"{[,\\${'\\"{[,'.repeat(10_000)}`
  const cuerpo = JSON.stringify({ id: 90, nombre })
  const { status } = await pedir('autores', enviar(cuerpo))
  expect(status).toBe(201)
})

test('takes no more in of a body without a stated length than the caller may send', async () => {
  const sinFin = request(`${servidor.url}/rest/v1/autores`, {
    method: 'POST',
    headers: { apikey: servidor.claves.publica },
  })
  // The request is never ended, so the answer has to come while the body is still open. The
  // listener is needed because the connection may break off during the write, and an `error` event
  // that nobody listens to would end the test run.
  sinFin.on('error', () => {}).write('x'.repeat(100_001))
  const [respuesta] = await once(sinFin, 'response')
  expect(respuesta.statusCode).toBe(413)
  sinFin.destroy()
})

test('sends visitors no answer that is too large to hold', async () => {
  // A busy machine takes seconds for such a text, and the database ends what takes visitors too long.
  const rechazo = async () => (await pedir('rpc/rellenar', enviar('{"largo": 20000001}'))).json()
  // Asks again until the refusal is about the size, since a try may end earlier for lack of time.
  // The 19,000,000 letters of the next test are still allowed.
  await expect.poll(rechazo, { timeout: 60_000 }).toMatchObject({ code: 'PGRST129' })
})

test('whoever does not read his answers gets no more until he has', async () => {
  // Signed in, because the database gives visitors three seconds, and a busy machine takes longer for such a text.
  const token = await servidor.token('00000000-0000-0000-0000-00000000000a')
  const headers = { apikey: servidor.claves.publica, authorization: `Bearer ${token}` }
  const estado = async () => (await pedir('libros', { headers })).status
  const sordas: ClientRequest[] = []
  // Four answers of 19,000,000 letters stay unread on open connections. After that even a short
  // list of books gets 429, until the connections are closed and their room is free again.
  while (sordas.length < 4) {
    const una = request(`${servidor.url}/rest/v1/rpc/rellenar`, { method: 'POST', headers })
    sordas.push(una.end('{"largo": 19000000}'))
    // Nobody reads the body: this only waits for its head.
    const [respuesta] = await once(una, 'response')
    expect(respuesta.statusCode).toBe(200)
  }
  await vi.waitFor(async () => expect(await estado()).toBe(429))
  for (const una of sordas) una.destroy()
  await vi.waitFor(async () => expect(await estado()).toBe(200))
})

test('hands on what the database says', async () => {
  const { error } = await servidor.cliente().rpc('rechazar', { codigo: 'P0001' })
  expect(error).toMatchObject({ message: 'no se puede', details: 'porque no', hint: 'pregunta' })
})

// `libros` points to `autores` twice, by author and by translator, so the bare name is ambiguous.
// The hint has to name both keys in the form that the caller can put into his select.
test('says which relations it could not choose from', async () => {
  const { error } = await servidor.cliente().from('libros').select('autores(*)')
  expect(error?.hint).toContain("'autores!libros_autor_id_fkey', 'autores!libros_traductor'")
})

test('refuses a key that is missing, forged or expired', async () => {
  // Doesn't use `pedir`, which would add the valid public key to each request.
  const estados = async (headers: Record<string, string>) => {
    const respuesta = await fetch(`${servidor.url}/rest/v1/libros`, { headers })
    return [respuesta.status, ((await respuesta.json()) as { code: string }).code]
  }
  // Signed with the server's own key, so that nothing but the time is wrong with it: this is what
  // tells PGRST303 from the PGRST301 of a forged one.
  const vencido = await new SignJWT({ role: 'authenticated' })
    .setProtectedHeader({ alg: 'HS256' })
    .setExpirationTime('-1m')
    .sign(new TextEncoder().encode(servidor.claves.firma))
  expect(await estados({})).toEqual([401, 'PGRST301'])
  expect(await estados({ apikey: 'x.y.z' })).toEqual([401, 'PGRST301'])
  expect(await estados({ authorization: `Bearer ${vencido}` })).toEqual([401, 'PGRST303'])
})

test('finds tables, columns and functions made while it runs', async () => {
  const cliente = servidor.cliente()
  await servidor.base.ejecutar('create table public.nueva (id int)')
  expect(await datos(cliente.from('nueva').select('id'))).toEqual([])
  await servidor.base.ejecutar('alter table public.nueva add column otra int')
  expect(await datos(cliente.from('nueva').select('otra'))).toEqual([])
  // A new table or column is found without a notice, as above. A changed type leaves all names as
  // they were, so it takes the notice: until then `x` is no value for an `int`.
  await servidor.base.ejecutar(
    "alter table public.nueva alter column id type text; notify pgrst, 'reload schema'",
  )
  // The notice takes its time.
  await vi.waitFor(async () =>
    expect(await datos(cliente.from('nueva').select('id').eq('id', 'x'))).toEqual([]),
  )
  await servidor.base.ejecutar('create function public.nueva() returns int language sql as $$ select 1 $$')
  expect(await datos(cliente.rpc('nueva'))).toBe(1)
})
