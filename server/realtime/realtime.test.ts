import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import {
  createClient,
  type RealtimeChannel,
  type SupabaseClient,
  type SupabaseClientOptions,
} from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket as ZocaloConPausa } from 'ws'
import { leerAjustes } from '../ajustes.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../pruebas/servidor.ts'
import { abrirServidor } from '../servidor.ts'

const proyecto = join(import.meta.dirname, 'pruebas/proyecto')
const ana = randomUUID()
const luis = randomUUID()
let servidor: ServidorDePrueba
const clientes: SupabaseClient[] = []

beforeAll(async () => {
  servidor = await abrirServidorDePrueba(proyecto)
})
afterEach(async () => {
  await Promise.all(clientes.splice(0).map((cliente) => cliente.removeAllChannels()))
  await servidor.base.ejecutar('truncate cartas, hojas, puestos, cofres')
})
afterAll(() => servidor.cerrar())

function clienteDe(usuario: string): SupabaseClient {
  return clienteSinCuenta({ accessToken: () => servidor.token(usuario) })
}

function clienteSinCuenta(
  opciones: SupabaseClientOptions<'public'> = {},
  url = servidor.url,
): SupabaseClient {
  const cliente = createClient(url, servidor.claves.publica, {
    auth: { persistSession: false, autoRefreshToken: false },
    ...opciones,
  })
  clientes.push(cliente)
  return cliente
}

interface Pedido {
  event?: '*' | 'INSERT' | 'UPDATE' | 'DELETE'
  table?: string
  filter?: string
  select?: string[]
}

interface Aviso {
  eventType: string
  new: Record<string, unknown>
  old: Record<string, unknown>
}

interface Escucha {
  readonly canal: RealtimeChannel
  readonly estados: string[]
  /** What each of the requested subscriptions heard. */
  readonly oidos: Aviso[][]
}

/** Subscribes and waits for the first status. Without a `table`, to the letters. */
async function escuchar(cliente: SupabaseClient, ...pedidos: Pedido[]): Promise<Escucha> {
  // Else the library joins before it has asked for the token.
  await cliente.realtime.setAuth()
  const canal = cliente.channel(randomUUID())
  const estados: string[] = []
  const oidos = pedidos.map((): Aviso[] => [])
  pedidos.forEach((pedido, cual) => {
    canal.on(
      'postgres_changes',
      { event: '*', schema: 'public', table: 'cartas', ...pedido } as never,
      (aviso) => oidos[cual]?.push(aviso as never),
    )
  })
  canal.subscribe((estado, error) => estados.push(error ? `${estado}: ${error.message}` : estado))
  await vi.waitFor(() => expect(estados.length).toBeGreaterThan(0))
  return { canal, estados, oidos }
}

function enviar(carta: Record<string, unknown>): Promise<{ id: string }[]> {
  return servidor.base.consultar(
    `insert into cartas select (json_populate_record(null::cartas, $1)).* returning id`,
    [JSON.stringify({ id: randomUUID(), dueno: ana, texto: 'hola', peso: 0, etiquetas: [], ...carta })],
  )
}

test('tells of inserted, changed and deleted rows in the shape of the client library', async () => {
  const { oidos, estados } = await escuchar(clienteDe(ana), {}, { event: 'UPDATE' })
  expect(estados).toEqual(['SUBSCRIBED'])
  const fila = {
    dueno: ana,
    texto: 'hola "tú"',
    peso: 12.5,
    urgente: true,
    etiquetas: ['a,b', 'c'],
    datos: { b: 1, a: [null] },
    enviada: '2026-02-03T04:05:06.789+00:00',
  }
  const [carta] = await enviar({ ...fila, sello: 'secreto' })
  const reclamos = { role: 'authenticated', sub: ana } as const
  await servidor.base.comoPersona(
    { rol: 'authenticated', reclamos, cabeceras: {}, metodo: 'PATCH', ruta: '/' },
    (tx) => tx.consultar('update cartas set peso = 3 where id = $1', [carta?.id]),
  )
  await servidor.base.consultar('delete from cartas where id = $1', [carta?.id])
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(3))
  const comun = { schema: 'public', table: 'cartas', commit_timestamp: expect.any(String), errors: null }
  expect(oidos[0]).toEqual([
    { ...comun, eventType: 'INSERT', new: { id: carta?.id, ...fila }, old: {} },
    { ...comun, eventType: 'UPDATE', new: { id: carta?.id, ...fila, peso: 3 }, old: { id: carta?.id } },
    { ...comun, eventType: 'DELETE', new: {}, old: { id: carta?.id } },
  ])
  expect(oidos[1]).toEqual([oidos[0]?.[1]])
})

test('a subscription hears what its filter lets through', async () => {
  const casos: [filtro: string, textos: string[]][] = [
    [`dueno=eq.${ana}`, ['uno', 'dos, (tres)', 'cuatro']],
    ['texto=neq.uno', ['dos, (tres)', 'cuatro']],
    ['peso=gt.9', ['dos, (tres)', 'cuatro']],
    ['peso=gte.2.50,peso=lt.10', ['uno', 'dos, (tres)']],
    ['peso=lte.2.5', ['uno']],
    ['texto=in.(uno,"dos, (tres)")', ['uno', 'dos, (tres)']],
    ['texto=eq."dos, (tres)"', ['dos, (tres)']],
  ]
  const { oidos, estados } = await escuchar(clienteDe(ana), ...casos.map(([filter]) => ({ filter })), {})
  expect(estados).toEqual(['SUBSCRIBED'])
  await enviar({ texto: 'uno', peso: 2.5, urgente: true })
  await enviar({ texto: 'dos, (tres)', peso: 9.5, urgente: false })
  await enviar({ texto: 'cuatro', peso: 10 })
  await vi.waitFor(() => expect(oidos.at(-1)).toHaveLength(3))
  expect(casos.map(([filtro], cual) => [filtro, oidos[cual]?.map((aviso) => aviso.new.texto)])).toEqual(casos)
})

test('nobody hears of rows or columns that it may not read', async () => {
  const deAna = await escuchar(clienteDe(ana), {})
  const deLuis = await escuchar(clienteDe(luis), {}, { filter: `dueno=eq.${ana}` })
  const deNadie = await escuchar(clienteSinCuenta(), {})
  const delServidor = await escuchar(
    clienteSinCuenta({ accessToken: async () => servidor.claves.servicio }),
    {
      select: ['texto', 'sello'],
    },
  )
  const [carta] = await enviar({ texto: 'de Ana', sello: 'lacre' })
  await servidor.base.consultar(`update cartas set texto = 'de Ana aún' where id = $1`, [carta?.id])
  await enviar({ texto: 'de Luis', dueno: luis })

  const textos = (avisos: Aviso[] | undefined) => avisos?.map((aviso) => aviso.new.texto)
  await vi.waitFor(() => expect(textos(deLuis.oidos[0])).toEqual(['de Luis']))
  await vi.waitFor(() => expect(delServidor.oidos[0]).toHaveLength(3))
  expect(delServidor.oidos[0]?.[0]?.new).toEqual({ texto: 'de Ana', sello: 'lacre' })
  expect(textos(deAna.oidos[0])).toEqual(['de Ana', 'de Ana aún'])
  expect(deAna.oidos[0]?.[0]?.new).not.toHaveProperty('sello')
  expect(deLuis.oidos[1]).toEqual([])
  expect(deNadie.oidos[0]).toEqual([])
})

/** To count is to add one. */
async function cuantas(cuenta: string): Promise<number | undefined> {
  const [fila] = await servidor.base.consultar<{ veces: number }>(`select nextval($1)::int as veces`, [
    cuenta,
  ])
  return fila?.veces
}

test('whoever may not read a row learns nothing of it from a filter, and all sign-ins of a person ask once', async () => {
  const cofres = { table: 'cofres' }
  const deLuis = await escuchar(clienteDe(luis), cofres, { ...cofres, filter: 'cerradura=eq.(1234)' })
  const deAna = await Promise.all(
    ['password', 'otp'].map(async (method) => {
      const deSuBoca = { email: `${method}@demo.test`, user_metadata: { apodo: method } }
      const token = await servidor.token(ana, { amr: [{ method }], ...deSuBoca })
      return escuchar(clienteSinCuenta({ accessToken: async () => token }), cofres)
    }),
  )
  const [antes, preguntas] = [await cuantas('comparaciones'), await cuantas('preguntas')]
  await servidor.base.consultar(`insert into cofres values (1, $1, '(1234)')`, [ana])
  await vi.waitFor(() => expect(deAna.map(({ oidos }) => oidos[0]?.length)).toEqual([1, 1]))
  expect(await cuantas('comparaciones')).toBe(Number(antes) + 1)
  expect(await cuantas('preguntas')).toBe(Number(preguntas) + 2 + 1)

  await servidor.base.consultar(`insert into cofres values (2, $1, '(1234)'), (3, $1, '(0)')`, [luis])
  await vi.waitFor(() => expect(deLuis.oidos.map((avisos) => avisos.length)).toEqual([2, 1]))
  expect(await cuantas('comparaciones')).toBe(Number(antes) + 1 + 2 + 1)
})

test('what one team does neither asks about the screens of another nor stops them', async () => {
  const [jefa, vecina] = [randomUUID(), randomUUID()]
  await servidor.base.consultar(`insert into gremios values ($1, 'norte'), ($2, 'sur')`, [jefa, vecina])
  const cofres = { table: 'cofres' }
  const [aqui, alla] = [await escuchar(clienteDe(jefa), cofres), await escuchar(clienteDe(vecina), cofres)]
  const antes = await cuantas('preguntas')
  const guardar = (persona: string, gremio: string, desde: number, hasta = desde) =>
    servidor.base.consultar(
      'insert into cofres (id, dueno, gremio) select i, $1, $2 from generate_series($3::int, $4::int) i',
      [persona, gremio, desde, hasta],
    )
  await guardar(jefa, 'norte', 1)
  await vi.waitFor(() => expect(aqui.oidos[0]).toHaveLength(1))
  expect(await cuantas('preguntas')).toBe(Number(antes) + 1 + 1)

  await guardar(jefa, 'norte', 2, 2_200)
  await guardar(vecina, 'sur', 3_000)
  await vi.waitFor(() => expect(alla.oidos[0]?.map((aviso) => aviso.new.id)).toEqual([3_000]))
  await vi.waitFor(() => expect(aqui.estados).toHaveLength(3), 10_000)
  expect(aqui.estados).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR: Changes were missed', 'SUBSCRIBED'])
  expect(alla.estados).toEqual(['SUBSCRIBED'])
  await guardar(jefa, 'norte', 4_000)
  await vi.waitFor(() => expect(aqui.oidos[0]?.at(-1)?.new.id).toBe(4_000))
  expect(aqui.oidos[0]).toHaveLength(2)
})

test('a deleted row goes whole to those who could read it, and to nobody else', async () => {
  await servidor.base.consultar(`insert into puestos values ($1, 'norte', 'jefa'), ($2, 'sur', 'cartero')`, [
    ana,
    luis,
  ])
  // What was written just before may still be told.
  const puestos = { table: 'puestos', event: 'DELETE' } as const
  const deAna = await escuchar(clienteDe(ana), { ...puestos, filter: `persona=eq.${ana}` })
  const deLuis = await escuchar(clienteDe(luis), puestos)
  await servidor.base.consultar('delete from puestos where persona = $1', [ana])
  await servidor.base.consultar('delete from puestos where persona = $1', [luis])
  await vi.waitFor(() => expect(deLuis.oidos[0]).toHaveLength(1))
  expect(deAna.oidos[0]?.map((aviso) => aviso.old)).toEqual([
    { persona: ana, oficina: 'norte', papel: 'jefa' },
  ])
  expect(deLuis.oidos[0]?.map((aviso) => aviso.old)).toEqual([
    { persona: luis, oficina: 'sur', papel: 'cartero' },
  ])
})

test('a row deleted along with what decided about it is told by its key', async () => {
  const [carta] = await enviar({})
  await servidor.base.consultar(`insert into hojas values (7, $1, 'querida')`, [carta?.id])
  const { oidos } = await escuchar(
    clienteDe(ana),
    { table: 'hojas', event: 'DELETE' },
    { table: 'hojas', event: 'DELETE', filter: 'texto=eq.querida' },
  )
  await servidor.base.consultar('delete from cartas where id = $1', [carta?.id])
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(1))
  expect(oidos[0]?.[0]?.old).toEqual({ id: 7 })
  expect(oidos[1]).toEqual([])
})

test('what is rolled back is never told', async () => {
  const { oidos } = await escuchar(clienteDe(ana), {})
  await servidor.base
    .transaccion(async (tx) => {
      await tx.consultar(`insert into cartas (dueno, texto) values ($1, 'rota')`, [ana])
      throw new Error('thought better of it')
    })
    .catch(() => {})
  await enviar({ texto: 'buena' })
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(1))
  expect(oidos[0]?.[0]?.new.texto).toBe('buena')
})

test('thousands of rows arrive in order, a flood makes the screen start over', async () => {
  const { oidos, estados } = await escuchar(clienteDe(ana), {})
  const escribir = (cuantas: number) =>
    servidor.base.consultar(
      `insert into cartas (dueno, texto, peso) select $1, repeat('x', 500), i from generate_series(1, $2::int) i`,
      [ana, cuantas],
    )
  await escribir(3000)
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(3000), 10_000)
  expect(oidos[0]?.map((aviso) => aviso.new.peso)).toEqual(Array.from({ length: 3000 }, (_, i) => i + 1))

  await escribir(10_001)
  await vi.waitFor(() => expect(estados).toHaveLength(3), 10_000)
  expect(estados).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR: Changes were missed', 'SUBSCRIBED'])
  await enviar({ texto: 'después' })
  await vi.waitFor(() => expect(oidos[0]?.at(-1)?.new.texto).toBe('después'))
  expect(oidos[0]).toHaveLength(3001)
})

test('a change of thousands of rows is noted as fast after many changes of a single one', async () => {
  const { oidos } = await escuchar(clienteDe(ana), { event: 'UPDATE' })
  await servidor.base.transaccion(async (tx) => {
    await tx.consultar(
      'insert into cartas (dueno, texto, peso) select $1, i, i from generate_series(1, 4000) i',
      [ana],
    )
    await tx.consultar('update cartas set peso = 0 where peso = 1')
    await tx.ejecutar(`set local statement_timeout = '5s'`)
    await tx.consultar('update cartas set peso = 0')
  })
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(4001), 10_000)
})

test('what is committed late is told late, and everything once', async ({ onTestFinished }) => {
  const { oidos } = await escuchar(clienteDe(ana), {})
  const textos = () => oidos[0]?.map((aviso) => aviso.new.texto)
  const { promise: escrita, resolve: alEscribir } = Promise.withResolvers<void>()
  const { promise: confirmar, resolve: alConfirmar } = Promise.withResolvers<void>()
  // A transaction that a failure leaves open would keep all tests after this one waiting for its locks.
  onTestFinished(() => alConfirmar())
  const lenta = servidor.base.transaccion(async (tx) => {
    await tx.consultar(`insert into cartas (dueno, texto) values ($1, 'empezada antes')`, [ana])
    alEscribir()
    await confirmar
  })
  await escrita
  await Promise.all(Array.from({ length: 30 }, (_, i) => enviar({ texto: `${i}` })))
  await vi.waitFor(() => expect(textos()).toHaveLength(30))
  alConfirmar()
  await lenta
  await vi.waitFor(() => expect(textos()?.at(-1)).toBe('empezada antes'))
  expect(new Set(textos()).size).toBe(31)
  expect(textos()).toHaveLength(31)
})

test('servers that share a database tell the same changes in the same order', async () => {
  const otro = await abrirServidor({
    ...leerAjustes({ PUERTO: '0', DATOS: servidor.carpetaDatos, SUPABASE_DIR: proyecto, DEMO: 'no' }),
    baseAjena: servidor.destino,
  })
  onTestFinished(() => otro.cerrar())
  const aqui = await escuchar(clienteDe(ana), {})
  const alla = await escuchar(
    clienteSinCuenta({ accessToken: () => servidor.token(ana) }, `http://127.0.0.1:${otro.puerto}`),
    {},
  )
  await Promise.all(Array.from({ length: 300 }, (_, i) => enviar({ texto: `${i}` })))
  const textos = ({ oidos }: Escucha) => oidos[0]?.map((aviso) => aviso.new.texto)
  await vi.waitFor(() => expect([aqui, alla].map((una) => textos(una)?.length)).toEqual([300, 300]))
  expect(new Set(textos(aqui)).size).toBe(300)
  expect(textos(alla)).toEqual(textos(aqui))
})

test('screens start over when the connection to the database was lost', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => void vi.restoreAllMocks())
  const { oidos, estados } = await escuchar(clienteDe(ana), {})
  await enviar({ texto: 'antes' })
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(1))
  await servidor.base.consultar(
    `select pg_terminate_backend(pid) from pg_stat_activity
     where datname = current_database() and query ilike 'listen %'`,
  )
  await vi.waitFor(() => expect(estados).toHaveLength(3), 15_000)
  expect(estados).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR: Changes were missed', 'SUBSCRIBED'])
  await enviar({ texto: 'después' })
  await vi.waitFor(() => expect(oidos[0]?.at(-1)?.new.texto).toBe('después'))
})

test('a long row goes whole to a few, and with its short values to many', async () => {
  const clientes = Array.from({ length: 60 }, () => clienteDe(ana))
  const [uno, ...resto] = clientes
  if (!uno) return
  const primera = await escuchar(uno, {})
  const texto = 'y'.repeat(200_000)
  await enviar({ texto })
  await vi.waitFor(() => expect(primera.oidos[0]?.[0]?.new.texto).toBe(texto))
  const otras = await Promise.all(resto.map((cliente) => escuchar(cliente, {})))
  const [carta] = await enviar({ texto })
  for (const { oidos } of [primera, ...otras]) {
    await vi.waitFor(() => expect(oidos[0]?.at(-1)?.new).toMatchObject({ id: carta?.id, dueno: ana }))
    expect(oidos[0]?.at(-1)?.new).not.toHaveProperty('texto')
  }
})

test('a row too large for a message comes with its short values only', async () => {
  const { oidos } = await escuchar(clienteDe(ana), {})
  const [carta] = await enviar({ texto: 'y'.repeat(1_200_000) })
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(1))
  expect(oidos[0]?.[0]).toMatchObject({ new: { id: carta?.id }, errors: ['Error 413: Payload Too Large'] })
  expect(oidos[0]?.[0]?.new).not.toHaveProperty('texto')
})

test.each([
  [
    { table: 'callada' },
    'RealtimeDisabledForConfiguration: public.callada is not published by supabase_realtime',
  ],
  [{ filter: 'sello=eq.x' }, 'invalid column for public.cartas: sello'],
  [{ filter: 'peso=eq.mucho' }, 'invalid filter: invalid input syntax for type numeric'],
  [{ filter: 'peso=in.(1,mucho)' }, 'invalid filter: invalid input syntax for type numeric'],
  [{ filter: 'texto=match.(a+)+$' }, 'Unknown filter operator "match"'],
  [{ filter: 'texto' }, 'Error parsing `filter` params: "texto"'],
  // Read in every way in which the blanks could be divided up, it would take longer than anybody lives.
  [{ filter: `peso=in.(${' '.repeat(9000)}(` }, 'Error parsing `filter` params: "peso=in.('],
])('a subscription that cannot be served is refused: %o', async (pedido, motivo) => {
  const { estados } = await escuchar(clienteDe(ana), {}, pedido)
  expect(estados[0]).toContain(`CHANNEL_ERROR: ${motivo}`)
})

test('a channel lives as long as its token, and comes back with the next one', async () => {
  const tokenPor = (segundos: number) =>
    new SignJWT({ role: 'authenticated', sub: ana, exp: Math.floor(Date.now() / 1000) + segundos })
      .setProtectedHeader({ alg: 'HS256' })
      .sign(new TextEncoder().encode(servidor.claves.firma))
  const caducado = await escuchar(clienteSinCuenta({ accessToken: () => tokenPor(-5) }), {})
  expect(caducado.estados[0]).toBe('CHANNEL_ERROR: InvalidJWTToken: Token has expired')

  let token = await tokenPor(4)
  const cliente = clienteSinCuenta({ accessToken: async () => token })
  const { oidos, estados } = await escuchar(cliente, {})
  expect(estados).toEqual(['SUBSCRIBED'])
  await vi.waitFor(() => expect(estados).toContain('CHANNEL_ERROR: Access token has expired'))
  token = await servidor.token(luis)
  await cliente.realtime.setAuth()
  await vi.waitFor(() => expect(estados.at(-1)).toBe('SUBSCRIBED'), 10_000)

  // Renewed while it listens: from here on the channel hears as the other person.
  await enviar({ texto: 'de Luis', dueno: luis })
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(1))
  token = await servidor.token(ana)
  await cliente.realtime.setAuth()
  await vi.waitFor(async () => {
    await enviar({ texto: 'de Ana' })
    expect(oidos[0]?.at(-1)?.new.texto).toBe('de Ana')
  })
  // Else the next test may hear what is still on its way.
  await enviar({ texto: 'fin' })
  await vi.waitFor(() => expect(oidos[0]?.at(-1)?.new.texto).toBe('fin'))
})

test('a channel ends with its session, whatever the token still says', async () => {
  const sesion = randomUUID()
  await servidor.base.consultar(
    `with persona as (insert into auth.users (id) values ($1) returning id)
     insert into auth.sessions (id, user_id, method) select $2, id, 'password' from persona`,
    [ana, sesion],
  )
  const token = await servidor.token(ana, { session_id: sesion })
  const { oidos, estados } = await escuchar(clienteSinCuenta({ accessToken: async () => token }), {})
  const sinSesion = await escuchar(clienteDe(ana), {})
  await servidor.base.consultar('delete from auth.users where id = $1', [ana])
  await vi.waitFor(() => expect(estados).toHaveLength(3))
  expect(estados).toEqual([
    'SUBSCRIBED',
    'CHANNEL_ERROR: Session has ended',
    'CHANNEL_ERROR: InvalidJWTToken: Session has ended',
  ])
  await enviar({})
  await vi.waitFor(() => expect(sinSesion.oidos[0]).toHaveLength(1))
  expect(oidos[0]).toEqual([])
})

test('a client of either protocol version reconnects by itself and can leave', async () => {
  for (const vsn of ['1.0.0', '2.0.0']) {
    const zocalos: WebSocket[] = []
    class Zocalo extends WebSocket {
      constructor(direccion: string | URL) {
        super(direccion)
        zocalos.push(this)
      }
    }
    const cliente = clienteSinCuenta({
      accessToken: () => servidor.token(ana),
      realtime: { vsn, transport: Zocalo as never, heartbeatIntervalMs: 1_000 },
    })
    const pulsos: string[] = []
    cliente.realtime.onHeartbeat((estado) => pulsos.push(estado))
    const { canal, oidos, estados } = await escuchar(cliente, {})
    await vi.waitFor(() => expect(pulsos).toContain('ok'))
    zocalos[0]?.close()
    await vi.waitFor(() => expect(estados).toHaveLength(3), 10_000)
    expect(estados).toEqual(['SUBSCRIBED', expect.stringContaining('CHANNEL_ERROR'), 'SUBSCRIBED'])
    await enviar({ texto: vsn })
    await vi.waitFor(() => expect(oidos[0]).toHaveLength(1))
    expect(await cliente.removeChannel(canal)).toBe('ok')
    expect(estados.at(-1)).toBe('CLOSED')
  }
})

test('broken messages end their own connection only', async () => {
  const { oidos } = await escuchar(clienteDe(ana), {})
  for (const mensaje of ['{', '[]', '["1","1",{},"phx_join",{}]']) {
    const zocalo = new ZocaloConPausa(`${servidor.url.replace('http', 'ws')}/realtime/v1/websocket?vsn=2.0.0`)
    await new Promise((listo) => zocalo.addEventListener('open', listo))
    zocalo.send(mensaje)
    await new Promise((listo) => zocalo.addEventListener('close', listo))
  }
  await enviar({})
  await vi.waitFor(() => expect(oidos[0]).toHaveLength(1))
})

function unirse(zocalo: ZocaloConPausa, tema: string, pedidos: readonly object[]): void {
  const payload = { config: { postgres_changes: pedidos } }
  zocalo.send(JSON.stringify({ topic: tema, event: 'phx_join', ref: tema, payload }))
}

async function conectar(llave: string): Promise<ZocaloConPausa> {
  const zocalo = new ZocaloConPausa(
    `${servidor.url.replace('http', 'ws')}/realtime/v1/websocket?apikey=${llave}`,
  )
  await new Promise((listo) => zocalo.once('open', listo))
  return zocalo
}

test('one connection holds so many subscriptions and no more', async () => {
  const zocalo = await conectar(servidor.claves.publica)
  const respuestas: string[] = []
  zocalo.on('message', (datos) => respuestas.push(datos.toString()))
  const cien = Array.from({ length: 100 }, () => ({ event: '*', schema: 'public', table: 'cartas' }))
  for (const tema of ['a', 'b', 'c']) unirse(zocalo, tema, cien)
  await vi.waitFor(() => expect(respuestas.filter((una) => una.includes('phx_reply'))).toHaveLength(3))
  expect(respuestas.filter((una) => una.includes('Too many subscriptions'))).toHaveLength(1)

  // What they say is held as well.
  for (let i = 0; i < 20; i++) unirse(zocalo, `${i}`.padEnd(20_000, 'x'), [])
  await vi.waitFor(() => expect(respuestas.filter((una) => una.includes('phx_reply'))).toHaveLength(23))
  expect(respuestas.filter((una) => una.includes('Too many subscriptions'))).toHaveLength(9)
  zocalo.close()
})

test('one address holds so many connections, and leaves the others theirs', async () => {
  const abrir = async (direccion: string) => {
    const zocalo = new ZocaloConPausa(`${servidor.url.replace('http', 'ws')}/realtime/v1/websocket`, {
      headers: { 'x-forwarded-for': direccion },
    })
    const cerrado = new Promise<number>((listo) => zocalo.once('close', listo))
    await new Promise((listo) => zocalo.once('open', listo))
    return { zocalo, cerrado }
  }
  const suyos = await Promise.all(Array.from({ length: 500 }, () => abrir('203.0.113.9')))
  expect(await (await abrir('203.0.113.9')).cerrado).toBe(1013)
  const otro = await abrir('203.0.113.10')
  suyos[0]?.zocalo.close()
  await suyos[0]?.cerrado
  const siguiente = await abrir('203.0.113.9')
  expect([otro, siguiente].map(({ zocalo }) => zocalo.readyState)).toEqual([
    ZocaloConPausa.OPEN,
    ZocaloConPausa.OPEN,
  ])
  for (const { zocalo } of [...suyos, otro, siguiente]) zocalo.terminate()
})

test('whoever asks without end and does not read is not listened to until he does', async () => {
  const zocalo = await conectar(servidor.claves.publica)
  let respuestas = 0
  zocalo.on('message', () => respuestas++)
  zocalo.pause()
  const largo = 'x'.repeat(49_000)
  for (let i = 0; i < 800; i++)
    zocalo.send(JSON.stringify({ topic: 'x', event: largo, ref: `${i}`, payload: {} }))
  await new Promise((listo) => setTimeout(listo, 1000))
  expect(zocalo.bufferedAmount).toBeGreaterThan(0)
  zocalo.resume()
  await vi.waitFor(() => expect(respuestas).toBe(800))
  zocalo.close()
})

test('a client that does not read is cut off', async () => {
  const zocalo = await conectar(servidor.claves.servicio)
  unirse(zocalo, 'x', [{ event: '*', schema: 'public', table: 'cartas' }])
  await new Promise((listo) => zocalo.once('message', listo))
  zocalo.pause()
  for (let i = 0; i < 40; i++) await enviar({ texto: 'y'.repeat(900_000) })
  const cierre = new Promise((listo) => zocalo.once('close', listo))
  zocalo.resume()
  expect(await cierre).toBe(1006)
})
