import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { crearDobleDeDns } from '../../server/dobles/dns.ts'
import { leerHost, raizDe } from '../functions/dominio-propio/leerHost.ts'
import { abrirTaqueria, type Persona, type Taqueria } from './taqueria.ts'

interface Dominio {
  readonly host: string
  readonly estado: string
  readonly principal: boolean
  readonly verificado: boolean
  readonly error?: string
  readonly propiedad: { readonly registro: { readonly nombre: string; readonly valor: string } }
  readonly guia?: Record<string, unknown>
}

let local: Taqueria
let dns: Server
/** What stands in front of the restaurants' sites. Our own server has no pages before the client is built. */
let entrada: Server
let direccionDns: string
const direccionDe = (servidor: Server) => `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`
beforeAll(async () => {
  dns = createServer(getRequestListener(crearDobleDeDns('tavrix.mx').fetch)).listen(0, '127.0.0.1')
  entrada = createServer((_, respuesta) => respuesta.end()).listen(0, '127.0.0.1')
  await Promise.all([dns, entrada].map((servidor) => once(servidor, 'listening')))
  direccionDns = direccionDe(dns)
  local = await abrirTaqueria(new URL('https://tavrix.mx'))
  // The function's own thread is told of these when it starts, with the first request.
  vi.stubEnv('DOMINIOS_DNS', direccionDns)
  vi.stubEnv('DOMINIOS_ENTRADA', direccionDe(entrada))
})
beforeEach(() => local.servidor.base.consultar('delete from company_domains').then(() => {}))
afterAll(async () => {
  await local.cerrar()
  dns.close()
  entrada.close()
  vi.unstubAllEnvs()
})

async function pedir(quien: Persona, accion: string, host?: string) {
  const { servidor, cuentas } = local
  const respuesta = await fetch(`${servidor.url}/functions/v1/dominio-propio`, {
    method: 'POST',
    headers: { authorization: `Bearer ${await servidor.token(cuentas[quien])}` },
    body: JSON.stringify({ accion, host }),
  })
  return (await respuesta.json()) as {
    readonly dominios: readonly [Dominio, ...Dominio[]]
    readonly convertido?: object
    readonly error?: string
    readonly reto?: { readonly host: string; readonly registro: { readonly valor: string } }
  }
}

type EnElPanel = (dominio: string, tipo: string, nombre: string, valor: string) => Promise<unknown>

const enElPanel =
  (mas: Record<string, string>): EnElPanel =>
  (dominio, tipo, nombre, valor) =>
    fetch(`${direccionDns}/panel/${dominio}`, {
      method: 'POST',
      body: new URLSearchParams({ tipo, nombre, valor, ...mas }),
      redirect: 'manual',
    })
const escribir = enElPanel({})
const borrar = enElPanel({ borrar: 'si' })

/** A look at the records counts for some seconds. */
const olvidar = () => local.servidor.base.consultar('update company_domains set revision = null')

const resolver = (host: string) =>
  local.llamar<{ slug: string; domain: string | null } | null>('mesero', 'resolve_company', { p_host: host })
const duenoDe = async (host: string) => (await resolver(host))?.slug

test('only what can be bought as a domain is one', () => {
  const buenos = [' https://WWW.Tacos.mx/menu?x=1 ', 'pide.tacos.com.mx.', 'ñandú.mx']
  expect(buenos.map(leerHost)).toEqual(['www.tacos.mx', 'pide.tacos.com.mx', 'xn--and-6ma2c.mx'])
  expect(['www.tacos.mx', 'tacos.com.mx', 'pide.tacos.com.mx', 'a.b.tacos.com'].map(raizDe)).toEqual([
    'tacos.mx',
    'tacos.com.mx',
    'tacos.com.mx',
    'tacos.com',
  ])
  const malos =
    `localhost|caja.local|10.0.0.1|127.1|0x7f.1|2130706433|[::1]|http://[fd00::1]/|router.lan|db.internal
    |tacos|-a.mx|a_b.mx|a..mx|a b.mx|1.0.0.127.in-addr.arpa|javascript:alert(1)|beto@gmail.com|com.mx|a.example||tacos.mx\r\nx:y`.split(
      '|',
    )
  for (const malo of malos) expect(() => leerHost(malo), malo).toThrow('Escribe un dominio')
  expect(() => leerHost(undefined)).toThrow('Escribe un dominio')
})

test('a contested domain goes to whoever can write its records, and stays there while they hold', async () => {
  const host = 'www.disputado.mx'
  expect((await pedir('admin', 'agregar', host)).dominios[0]).toMatchObject({ host, estado: 'pendiente' })
  const primera = await pedir('vecino', 'agregar', host)
  expect(primera).toMatchObject({ error: expect.stringContaining('Otra cuenta'), reto: { host } })
  expect((await pedir('vecino', 'listar')).dominios).toEqual([])
  // The same code again, however often somebody asks.
  expect(await pedir('vecino', 'agregar', host)).toEqual(primera)

  await escribir('disputado.mx', 'CNAME', 'www', 'ajena.tavrix.mx')
  await escribir('disputado.mx', 'TXT', '_tavrix.www', primera.reto?.registro.valor ?? '')
  expect(await duenoDe(host)).toBeUndefined()
  expect((await pedir('vecino', 'agregar', host)).dominios).toMatchObject([
    {
      host,
      estado: 'activo',
      verificado: true,
      guia: { dns: { ok: true }, raiz: { host: 'disputado.mx', ok: false } },
    },
  ])
  expect([await duenoDe(host), await duenoDe('disputado.mx')]).toEqual(['ajena', 'ajena'])
  expect([(await resolver(host))?.domain, (await resolver('disputado.mx'))?.domain]).toEqual([null, host])

  // While the code of who has it stands there, no other one counts.
  const perdida = (await pedir('admin', 'revisar', host)).dominios[0]
  expect(perdida).toMatchObject({
    verificado: false,
    estado: 'error',
    error: expect.stringContaining('Otra cuenta'),
  })
  await escribir('disputado.mx', 'TXT', '_tavrix.www', perdida.propiedad.registro.valor)
  await olvidar()
  expect((await pedir('admin', 'revisar', host)).dominios[0]).toMatchObject({ verificado: false })
  await pedir('admin', 'quitar', host)
  expect(await pedir('admin', 'agregar', host)).toEqual({ error: expect.stringContaining('ya demostró') })

  // Its next owner leaves his own alone.
  await borrar('disputado.mx', 'TXT', '_tavrix.www', primera.reto?.registro.valor ?? '')
  const { reto } = await pedir('admin', 'agregar', host)
  await escribir('disputado.mx', 'TXT', '_tavrix.www', reto?.registro.valor ?? '')
  expect((await pedir('admin', 'agregar', host)).dominios[0]).toMatchObject({ verificado: true })
  expect((await pedir('vecino', 'revisar', host)).dominios[0]).toMatchObject({
    verificado: false,
    estado: 'error',
  })
  expect(await duenoDe(host)).toBe('una')
})

test('the bare domain is connected as its www form, and told where it leads', async () => {
  const { dominios, convertido } = await pedir('admin', 'agregar', 'Pelado.com.mx')
  expect(convertido).toEqual({ de: 'pelado.com.mx', a: 'www.pelado.com.mx' })
  expect(dominios[0]).toMatchObject({
    dns: { tipo: 'CNAME', nombre: 'www', destino: 'una.tavrix.mx' },
    propiedad: { verificada: false, registro: { nombre: '_tavrix.www' } },
    guia: { dns: { ok: false }, sitio: false, raiz: { aplica: true, registro: { tipo: 'A', nombre: '@' } } },
  })
  const { valor } = dominios[0].propiedad.registro
  await escribir('pelado.com.mx', 'TXT', '_tavrix.www', valor)
  // An address inside our own network is one like any other that is not the platform's.
  await escribir('pelado.com.mx', 'A', 'www', '127.0.0.1')
  await escribir('pelado.com.mx', 'A', '@', '203.0.113.10')
  await escribir('pelado.com.mx', 'AAAA', '@', '2001:db8::1')
  await olvidar()
  expect((await pedir('admin', 'revisar', 'www.pelado.com.mx')).dominios[0]).toMatchObject({
    estado: 'pendiente',
    verificado: true,
    guia: {
      dns: { ok: false, mensaje: expect.stringContaining('127.0.0.1') },
      sitio: false,
      raiz: { ok: false, dns: { ok: false, mensaje: expect.stringContaining('2001:db8::1') } },
    },
  })
  await borrar('pelado.com.mx', 'A', 'www', '127.0.0.1')
  await escribir('pelado.com.mx', 'A', 'www', '203.0.113.10')
  await borrar('pelado.com.mx', 'AAAA', '@', '2001:db8::1')
  await olvidar()
  expect((await pedir('admin', 'revisar', 'www.pelado.com.mx')).dominios[0]).toMatchObject({
    estado: 'activo',
    guia: { dns: { ok: true }, sitio: true, raiz: { ok: true } },
  })
  await borrar('pelado.com.mx', 'A', 'www', '203.0.113.10')
  await olvidar()
  expect((await pedir('admin', 'revisar', 'www.pelado.com.mx')).dominios[0]).toMatchObject({
    estado: 'error',
    error: expect.stringContaining('dejó de apuntar'),
    verificado: true,
  })
})

test('a domain is shown as people write it, and its records as they are stored', async () => {
  const { dominios, convertido } = await pedir('admin', 'agregar', 'Cafeñandú.com')
  expect(convertido).toEqual({ de: 'cafeñandú.com', a: 'www.cafeñandú.com' })
  expect(dominios[0]).toMatchObject({
    host: 'www.cafeñandú.com',
    propiedad: { registro: { nombre_completo: '_tavrix.www.xn--cafeand-7za8f.com' } },
    guia: { raiz: { host: 'cafeñandú.com' } },
  })
  expect((await pedir('admin', 'quitar', dominios[0].host)).dominios).toEqual([])
})

test('a domain is looked after while nobody has its page open', async () => {
  const host = 'pide.solo.mx'
  const { base, url } = local.servidor
  const vigilar = async (hace: string) => {
    await base.consultar(`update company_domains set vigilado_at = now() - $1::interval, revision = null`, [
      hace,
    ])
    const respuesta = await fetch(`${url}/functions/v1/dominio-propio`, {
      method: 'POST',
      body: JSON.stringify({ accion: 'vigilar' }),
    })
    expect(await respuesta.json()).toEqual({ ok: true })
    return (await pedir('admin', 'listar')).dominios[0]
  }
  const { valor } = (await pedir('admin', 'agregar', host)).dominios[0].propiedad.registro
  await escribir('solo.mx', 'TXT', '_tavrix.pide', valor)
  await escribir('solo.mx', 'CNAME', 'pide', 'una.tavrix.mx')
  expect(await vigilar('5 minutes')).toMatchObject({ estado: 'pendiente', verificado: false })
  expect(await vigilar('11 minutes')).toMatchObject({ estado: 'activo', verificado: true })

  await pedir('admin', 'principal', host)
  expect(await resolver('una.tavrix.mx')).toMatchObject({ domain: host })
  // Its tills keep their sessions in browsers that open the domain, whoever has it then. Its certificate may have failed before.
  for (const [antes, despues] of [
    ['pendiente', 'pendiente'],
    ['activo', 'error'],
  ]) {
    await escribir('solo.mx', 'CNAME', 'pide', 'una.tavrix.mx')
    expect(await vigilar('51 minutes')).toMatchObject({ estado: 'activo' })
    await base.consultar(
      `insert into auth.sessions (user_id, method, tag) select id, 'password', $1 from auth.users limit 1`,
      [host],
    )
    await base.consultar('update company_domains set estado = $2 where host = $1', [host, antes])
    const sesiones = () => base.consultar('select from auth.sessions where tag = $1', [host])
    expect(await sesiones()).toHaveLength(1)
    await borrar('solo.mx', 'CNAME', 'pide', 'una.tavrix.mx')
    expect(await vigilar('51 minutes')).toMatchObject({ estado: despues, verificado: true })
    expect(await sesiones()).toHaveLength(1)
    await escribir('solo.mx', 'A', 'pide', '203.0.113.99')
    await vigilar('51 minutes')
    expect(await sesiones()).toEqual([])
    await borrar('solo.mx', 'A', 'pide', '203.0.113.99')
  }
  expect(await resolver('una.tavrix.mx')).toMatchObject({ domain: null })
})

test('one call looks after all whose turn has come, however many there are', async () => {
  const { base, url } = local.servidor
  await base.consultar(
    `insert into company_domains (company_id, host, vigilado_at)
     select c.id, 'pide.muchos-' || n || '.mx', now() - interval '2 hours'
     from (select id from companies limit 1) c, generate_series(1, 45) n`,
  )
  const tomar = 'select host from dominios_tomar()'
  const tomados = await base.transaccion(async (tx) => [
    ...(await tx.consultar<{ host: string }>(tomar)),
    // Another caller, before the first one is through.
    ...(await base.consultar<{ host: string }>(tomar)),
  ])
  expect(new Set(tomados.map(({ host }) => host)).size).toBe(40)

  await base.consultar(`update company_domains set vigilado_at = now() - interval '2 hours'`)
  await fetch(`${url}/functions/v1/dominio-propio`, {
    method: 'POST',
    body: JSON.stringify({ accion: 'vigilar' }),
  })
  expect(await base.consultar('select host from company_domains where revision is null')).toEqual([])
})

test('only a proven domain becomes the main one, only the administration connects any, and one of ours is refused', async () => {
  expect((await pedir('mesero', 'agregar', 'www.a.mx')).error).toBeTruthy()
  expect((await pedir('admin', 'agregar', 'otra.tavrix.mx')).error).toContain('ya es de Tavrix')
  await pedir('admin', 'agregar', 'pide.a.mx')
  await pedir('admin', 'agregar', 'pide.b.mx')
  expect((await pedir('admin', 'principal', 'pide.a.mx')).error).toContain('demuestra')
  await local.servidor.base.consultar('update company_domains set verified_at = now()')
  await pedir('admin', 'principal', 'pide.a.mx')
  const visitas = async () =>
    Promise.all(
      ['una.tavrix.mx', 'pide.a.mx', 'pide.b.mx'].map(async (host) => (await resolver(host))?.domain),
    )
  // Not before the site opens there.
  expect(await visitas()).toEqual([null, null, null])
  await local.servidor.base.consultar(`update company_domains set estado = 'activo'`)
  expect(await visitas()).toEqual(['pide.a.mx', null, null])
  const { dominios } = await pedir('admin', 'principal', 'pide.b.mx')
  expect(dominios.map(({ principal }) => principal)).toEqual([false, true])
  expect((await pedir('vecino', 'quitar', 'pide.a.mx')).dominios).toEqual([])

  const certificado = async (host: string) =>
    (await fetch(`${local.servidor.url}/functions/v1/dominio-propio?domain=${host}`)).status
  // Nobody has confirmed the address of its administrator.
  expect(await certificado('una.tavrix.mx')).toBe(404)
  const { base } = local.servidor
  await base.consultar('update auth.users set email_confirmed_at = now()')
  expect(await Promise.all(['pide.a.mx', 'una.tavrix.mx', 'una', 'nadie.mx'].map(certificado))).toEqual([
    200, 200, 404, 404,
  ])
  // The issuer gives all of them some fifty a week.
  await base.consultar(`insert into privado.certificados (host, company_id)
    select i || '.tavrix.mx', company_id from privado.certificados, generate_series(1, 34) i`)
  expect(await Promise.all(['una.tavrix.mx', 'ajena.tavrix.mx'].map(certificado))).toEqual([200, 404])
  expect((await pedir('admin', 'quitar', 'pide.a.mx')).dominios).toHaveLength(1)
  expect(await certificado('pide.a.mx')).toBe(404)
})

test('of two restaurants that ask for a domain at the same moment, one has to prove it', async () => {
  const respuestas = await Promise.all(
    (['admin', 'vecino'] as const).map((quien) => pedir(quien, 'agregar', 'www.a-la-vez.mx')),
  )
  expect(respuestas.filter(({ reto }) => reto)).toHaveLength(1)
})
