/*
 * Checks the printing side of the restaurant on one server, opened in beforeAll: saving printers
 * for a branch and its areas, merging the ticket design into the company's branding, and signing
 * print requests. Calls go out under a named person, and what they stored is read back by plain
 * SQL. The tests share the server's rows, and nothing here clears them in between. An RSA pair
 * made on load joins the two ends of the signing test: the private half goes into the environment,
 * the public half checks the signature.
 */
import { createHash, generateKeyPairSync, verify } from 'node:crypto'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const { publicKey, privateKey } = generateKeyPairSync('rsa', {
  modulusLength: 2048,
  publicKeyEncoding: { type: 'spki', format: 'pem' },
  privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
})

let local: Taqueria
beforeAll(async () => {
  // Line breaks are written as a backslash and an n, so that the PEM fits on one line. The stub
  // comes before the server opens, so the key is in the environment while it starts.
  vi.stubEnv('LLAVE_QZ', privateKey.replaceAll('\n', '\\n'))
  local = await abrirTaqueria()
})
afterAll(async () => {
  await local.cerrar()
  vi.unstubAllEnvs()
})

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

const red = { p_tipo: 'red', p_host: '192.168.1.50', p_puerto: 9100, p_ancho_mm: 80 }
/**
 * Later spreads win, so `mas` replaces single parameters of the network printer in `red`; a null
 * in it is sent on as null.
 */
const comandera = (mas: object, quien: Persona = 'admin') =>
  local.llamar(quien, 'guardar_comandera', { p_branch: casa.centro, p_usa: true, ...red, ...mas })

test('a branch and its areas get printers that the house can reach, from its administrators', async () => {
  const [area] = await consultar<{ id: string }>(
    `insert into work_areas (branch_id, name, pin_code) values ($1, 'Barra', '1234') returning id`,
    casa.centro,
  )
  const deArea = (quien: Persona, mas: object) =>
    local.llamar(quien, 'guardar_impresora_area', { p_area: area?.id, ...red, ...mas })

  await comandera({ p_ancho_mm: 58 })
  // The switch alone, and the printer alone: a colleague may be changing the other.
  await comandera({ p_usa: false, p_ancho_mm: null, p_tipo: null })
  await comandera({ p_usa: null, p_ancho_mm: 58 })
  // The switch goes back on, as p_usa defaults to true, and no printer is sent. The row expected
  // below takes its true from this call and its host and 58 from the one before, so a null type or
  // width must leave the stored printer alone.
  await comandera({ p_ancho_mm: null, p_tipo: null })
  await deArea('admin', { p_tipo: 'local', p_host: null, p_nombre: 'EPSON TM-T20' })
  expect(
    await consultar(
      'select usa_comandera, comandera_host, comandera_ancho_mm from business_settings where branch_id = $1',
      casa.centro,
    ),
  ).toEqual([{ usa_comandera: true, comandera_host: '192.168.1.50', comandera_ancho_mm: 58 }])
  expect(await consultar('select impresora_tipo, impresora_nombre from work_areas')).toEqual([
    { impresora_tipo: 'local', impresora_nombre: 'EPSON TM-T20' },
  ])
  // For an area a null type removes the printer, whereas for the branch above it leaves it as it
  // was.
  await deArea('admin', { p_tipo: null, p_host: null })
  expect(await consultar('select impresora_tipo from work_areas')).toEqual([{ impresora_tipo: null }])

  for (const quien of ['cajero', 'encargado', 'vecino'] as const) {
    await expect(comandera({}, quien)).rejects.toThrow('No tienes permiso')
    await expect(deArea(quien, {})).rejects.toThrow('No tienes permiso')
  }
})

test.each([
  ['the internet', { p_host: '8.8.8.8' }],
  ['the till itself', { p_host: '127.0.0.1' }],
  ['an address with a leading zero', { p_host: '192.168.01.5' }],
  ['half an address', { p_host: '10.0.0' }],
  ['a name with a command in it', { p_host: 'cocina\u001b' }],
  ['no address at all', { p_host: null }],
  ['another service of the printer', { p_puerto: 22 }],
  ['a printer without a name', { p_tipo: 'local', p_nombre: ' ' }],
  ['paper that no printer has', { p_ancho_mm: 57 }],
])('no kitchen ticket goes to %s', async (_lugar, mas) => {
  // P0001 is PostgreSQL's code for an exception raised on purpose in PL/pgSQL. A failed constraint
  // or cast has another code and would not pass here.
  await expect(comandera(mas)).rejects.toMatchObject({ code: 'P0001' })
})

test('names and private addresses are accepted', async () => {
  for (const p_host of ['10.0.0.7', '172.16.4.2', 'cocina-1', 'barra.local']) await comandera({ p_host })
})

test("the ticket's design lies beside the restaurant's other marks", async () => {
  await consultar(`update companies set branding = '{"tagline":"Desde 1980"}' where id = $1`, casa.empresa)
  const guardar = (quien: Persona, p_diseno: unknown) =>
    local.llamar(quien, 'guardar_diseno_ticket', { p_diseno })
  await guardar('admin', { v: 1, anchoPapel: 80 })
  expect(await consultar('select branding from companies where id = $1', casa.empresa)).toEqual([
    { branding: { tagline: 'Desde 1980', ticket: { v: 1, anchoPapel: 80 } } },
  ])
  // Two designers at once: each sends what he has changed.
  await guardar('admin', { encabezado: { rfc: 'ABC010101AB1', logo: true } })
  // The merge goes down into nested objects: 58 replaces 80 and logo turns false, while rfc inside
  // the same encabezado, and v, keep their values.
  await guardar('admin', { anchoPapel: 58, encabezado: { logo: false } })
  expect(
    await consultar(`select branding -> 'ticket' as ticket from companies where id = $1`, casa.empresa),
  ).toEqual([{ ticket: { v: 1, anchoPapel: 58, encabezado: { rfc: 'ABC010101AB1', logo: false } } }])
  await expect(guardar('encargado', {})).rejects.toThrow('No tienes permiso')
  for (const nada of [[], { pie: { texto: 'x'.repeat(20_000) } }]) {
    await expect(guardar('admin', nada)).rejects.toThrow('no se reconoce')
  }
})

test('signs what staff print on their own computers, and nothing else', async () => {
  const { servidor, cuentas } = local
  // Gives the signature, or null on any error. The digest follows from the payload unless a third
  // argument sends one that does not match it.
  const firmar = async (usuario: string | null, payload: string, request = resumen(payload)) => {
    const cliente = servidor.cliente(usuario ? await servidor.token(usuario) : undefined)
    const { data, error } = await cliente.functions.invoke('qz-sign', { body: { request, payload } })
    return error ? null : data
  }
  const TEXTO = { type: 'raw', format: 'command', flavor: 'plain', data: 'hola' }
  const pedir = (printer: object, dato: unknown = TEXTO) =>
    JSON.stringify({ call: 'print', params: { printer, data: [dato] }, timestamp: 1 })
  const imprimir = pedir({ name: 'X' })
  const firma = await firmar(cuentas.cajero, imprimir)
  // What is signed is the digest as hexadecimal text, not the payload itself.
  expect(
    verify('sha512', Buffer.from(resumen(imprimir)), publicKey, Buffer.from(firma ?? '', 'base64')),
  ).toBe(true)
  expect(await firmar(cuentas.mesero, pedir({ host: '192.168.1.50', port: 9100 }))).toBeTruthy()

  await consultar(`insert into auth.users (id, email) values ($1, 'cliente@prueba.test')`, casa.taco)
  const abrirArchivo = JSON.stringify({ call: 'file.read', params: { path: '/etc/passwd' }, timestamp: 1 })
  // The row with three parts pairs a print payload with the digest of a file.read call. As the
  // signature covers the digest alone, signing it would approve the file read.
  const ataques: [string | null, string, string?][] = [
    [null, imprimir],
    [casa.taco, imprimir],
    [cuentas.cocinero, imprimir],
    [cuentas.cajero, ''],
    [cuentas.cajero, imprimir, resumen(abrirArchivo)],
    [cuentas.cajero, abrirArchivo],
    [cuentas.cajero, '["print"]'],
    [cuentas.cajero, pedir({ file: 'X' })],
    [cuentas.cajero, pedir({ name: 'X' }, { ...TEXTO, flavor: 'file', data: '/etc/passwd' })],
    [cuentas.cajero, pedir({ name: 'X' }, { ...TEXTO, type: 'pixel', format: 'html' })],
    [cuentas.cajero, pedir({ name: 'X' }, '/etc/passwd')],
    [cuentas.cajero, pedir({ host: '8.8.8.8', port: 9100 })],
    [cuentas.cajero, pedir({ host: '192.168.1.50', port: 22 })],
  ]
  for (const ataque of ataques) expect(await firmar(...ataque), ataque[1]).toBeNull()
})

/**
 * May stand below its uses, because they run only when the tests do, after the whole module has
 * been evaluated.
 */
const resumen = (texto: string) => createHash('sha256').update(texto).digest('hex')
