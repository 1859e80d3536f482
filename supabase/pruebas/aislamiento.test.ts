/*
 * Lets the staff of one restaurant, a guest and the public try to read, change, guess, call,
 * download and overhear what belongs to another one, demo. beforeAll loads the rows, reads the
 * tables from the catalogue and then notes the keys of demo's rows in deDemo, against which later
 * results are compared; rows added after that would go unnoticed. Ataques makes the attempts and
 * answers with a text when something came through, so most tests collect such texts and expect
 * none. Other checks let demo's own administrator do the same, to show that the attempts can
 * succeed. The feeds come last because they delete demo's rows.
 */
import { readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'
import { inventarArgumentos } from './argumentos.ts'
import { Ataques, identidadDe, type Persona, rolDe } from './ataques.ts'
import { Inquilino, leerFunciones, leerTablas, type Tabla } from './inquilinos.ts'

// Nobody who works for one restaurant, and nobody from the street, comes at anything of another one. Tables, feeds,
// buckets and functions are taken from the catalogue: what a later migration adds is tried by itself.

const raiz = resolve(import.meta.dirname, '..')
/**
 * These ids have to be the ones in the seed. With another value deDemo would hold nothing, and the
 * first test on rows would fail.
 */
const demo = '10000000-0000-4000-8000-000000000000'
const sucursalDeDemo = '10000000-0000-4000-8000-000000000001'
const otro = '20000000-0000-4000-8000-000000000000'

const cuentas: { id: string; email: string }[] = JSON.parse(
  readFileSync(join(raiz, 'seed/cuentas.json'), 'utf8'),
)
/**
 * The address has to be in the seed's list: one that is not there gets the id null, which acts as
 * the public does.
 */
const cuenta = (email: string): Persona => ({
  nombre: email,
  id: cuentas.find((una) => una.email === email)?.id ?? null,
})
/**
 * Not one of the seed's accounts: beforeAll adds the bare user, who belongs to no restaurant.
 */
const invitado = '30000000-0000-4000-8000-000000000001'
/**
 * Taken from the seed by the ending of the address, so an account added there for the other
 * restaurant is tried without a change here.
 */
const ajenos: Persona[] = [
  ...cuentas.flatMap(({ email }) => (email.endsWith('@otro.test') ? [cuenta(email)] : [])),
  { nombre: 'a signed-in guest', id: invitado },
  { nombre: 'the public', id: null },
]

/** What a restaurant's site shows to whoever names it in the request. */
const deLaCalle = [
  'branches',
  'business_settings',
  'categories',
  'closure_days',
  'club_config',
  'company_content',
  'menu_banners',
  'product_armado',
  'product_promotions',
  'product_proteins',
  'products',
  'promotion_items',
  'promotions',
]
/** What the site asks for its visitors: the tables above at once, and to be told of the restaurant's news. */
const paraVisitantes = [
  'carta_del_sitio',
  'platillos_del_sitio',
  'registrar_dispositivo',
  'sucursales_del_sitio',
]
/** Where a visit to the site leaves its trace. */
const recibeVisitas = 'site_events'
/** A table that belongs to no restaurant. */
const deLaPlataforma = 'platform_admins'

/**
 * Filled in beforeAll, which runs after test.each has collected its cases. That is why the cases
 * are persons, and the tables are gone through inside the tests.
 */
let servidor: ServidorDePrueba
let tablas: Tabla[]
let ataques: Ataques
/** The keys of demo's rows in each table. */
const deDemo = new Map<string, ReadonlySet<string>>()

/**
 * Writes a key of any number of columns as one text: (a) for one column, (a,b) for two. The table
 * must have the alias t. The same form is compared, cut open and searched for further down, so a
 * change here has to reach those places too.
 */
const claveDe = ({ clave }: Tabla) =>
  `row(${clave.map((columna) => `t.${columna}`).join(', ')})::text as clave`

beforeAll(async () => {
  servidor = await abrirServidorDePrueba(raiz, { demo: true })
  const { base } = servidor
  await base.ejecutar(`insert into auth.users (id) values ('${invitado}')`)
  await base.ejecutar(readFileSync(join(import.meta.dirname, 'rincones.sql'), 'utf8'))
  tablas = await leerTablas(base)
  const inquilino = new Inquilino(tablas, demo)
  ataques = new Ataques(base, inquilino, new Inquilino(tablas, otro))
  for (const tabla of tablas) {
    // A table for which the restaurant has no condition gets 'false', hence an empty set and not a
    // missing entry.
    const filas = await base.consultar<{ clave: string }>(
      `select ${claveDe(tabla)} from ${tabla.nombre} t where ${inquilino.posee(tabla.nombre) ?? 'false'}`,
    )
    deDemo.set(tabla.nombre, new Set(filas.map(({ clave }) => clave)))
  }
})
afterAll(() => servidor.cerrar())

/**
 * Without an id the client gets no token and comes as a visitor.
 */
const clienteDe = async ({ id }: Persona) => servidor.cliente(id ? await servidor.token(id) : undefined)

describe('rows', () => {
  /** The tables in which a person finds rows of demo. */
  async function vistas(persona: Persona, sitio?: string): Promise<string[]> {
    // The queries run with the person's identity, and sitio is the restaurant that the request
    // names, if any.
    return servidor.base.comoPersona(identidadDe(persona, sitio), async (tx) => {
      const halladas: string[] = []
      for (const tabla of tablas) {
        // A role that may read no column is passed over, since the query would end in an error
        // about rights instead of an answer.
        const columnas = tabla.lee[rolDe(persona)]
        if (columnas.length === 0) continue
        // Without its key a row could not be told from others.
        expect(columnas, tabla.nombre).toEqual(expect.arrayContaining([...tabla.clave]))
        // No condition narrows the query, so the rows that come back are the ones the policies let
        // through. One key of demo's among them is enough.
        const filas = await tx.consultar<{ clave: string }>(`select ${claveDe(tabla)} from ${tabla.nombre} t`)
        if (filas.some(({ clave }) => deDemo.get(tabla.nombre)?.has(clave))) halladas.push(tabla.nombre)
      }
      return halladas
    })
  }

  test('of demo lie in every table, and its own administrator comes at them', async () => {
    // Add a row to the seed or to rincones.sql: where demo has nothing, nothing can be shown to be safe.
    const vacias = tablas.filter(({ nombre }) => deDemo.get(nombre)?.size === 0)
    expect(vacias.map(({ nombre }) => nombre)).toEqual([deLaPlataforma])

    const admin = cuenta('admin@demo.test')
    // The counterpart to the empty lists below: the same search finds plenty for somebody who is
    // entitled to it.
    expect((await vistas(admin)).length).toBeGreaterThan(60)
    const categorias = tablas.find(({ nombre }) => nombre === 'categories')
    if (!categorias) throw new Error('There is no menu')
    // The three kinds of attempt do succeed with the right person. Otherwise their silence for
    // everybody else would prove nothing.
    expect(await ataques.borrar(categorias, admin)).toMatch('gone')
    expect(await ataques.cambiar(categorias, admin)).toMatch('changed')
    expect(await ataques.agregar(categorias, admin)).toMatch('went in')
  })

  test.each(ajenos)('of demo are neither seen nor touched by $nombre', async (persona) => {
    expect(await vistas(persona)).toEqual([])
    // What is seen with demo named has to lie within deLaCalle. It is not required that each of
    // those tables is seen.
    expect(deLaCalle).toEqual(expect.arrayContaining(await vistas(persona, demo)))

    const logros: string[] = []
    for (const sitio of [undefined, demo]) {
      for (const tabla of tablas) {
        // Each kind is tried with and without demo named in the request. Writing to site_events is
        // let pass only where the site is named, as a visit does.
        for (const ataque of ['borrar', 'cambiar', 'agregar'] as const) {
          const logro = await ataques[ataque](tabla, persona, sitio)
          if (logro && !(sitio && tabla.nombre === recibeVisitas)) logros.push(`${tabla.nombre}: ${logro}`)
        }
      }
    }
    expect(logros).toEqual([])
  })

  // Those who may write most, somebody with few rights, and somebody with none.
  test.each([cuenta('admin@otro.test'), cuenta('mesero@otro.test'), { nombre: 'a guest', id: invitado }])(
    'of demo cannot be guessed by $nombre',
    async (persona) => {
      const pistas: string[] = []
      for (const tabla of tablas) {
        // A hint is a difference between the answer about something demo has and the answer about
        // something invented; a refusal that reads the same in both cases tells nothing.
        const pista = await ataques.adivinar(tabla, persona)
        if (pista) pistas.push(`${tabla.nombre}: ${pista}`)
      }
      expect(pistas).toEqual([])
    },
  )
})

describe('functions', () => {
  async function indiscretas(persona: Persona): Promise<string[]> {
    // Gives the functions real keys of demo's as arguments, since invented ones would find nothing
    // to give away.
    const valorDe = inventarArgumentos(tablas, sucursalDeDemo, (tabla = '') => {
      // Takes the first key of the table and cuts off its brackets: (abc) becomes abc. Where no
      // table fits or it has no rows, demo's own id is used.
      const [fila = `(${demo})`] = deDemo.get(tabla) ?? []
      return fila.slice(1, -1)
    })
    const logros: string[] = []
    for (const funcion of await leerFunciones(servidor.base)) {
      // The functions made for visitors rightly answer when demo is named, so they are tried
      // without it only.
      for (const sitio of paraVisitantes.includes(funcion.nombre) ? [undefined] : [undefined, demo]) {
        const logro = await ataques.llamar(funcion, valorDe, persona, sitio)
        if (logro) logros.push(`${funcion.nombre}: ${logro}`)
      }
    }
    return logros
  }

  test.each(ajenos.filter(({ id }) => id))('tell $nombre nothing of demo', async (persona) => {
    expect(await indiscretas(persona)).toEqual([])
  })

  // Each of the three gives demo away in its own manner: by the value returned, by an error raised
  // only if the order exists, and by rows that disappear.
  test('that do not ask who calls would be found out', async () => {
    await servidor.base.ejecutar(`
      create function cuantos_pedidos(p_branch uuid) returns bigint language sql security definer
        as 'select count(*) from orders where branch_id = p_branch';
      create function ver_pedido(p_order_id uuid) returns void language plpgsql security definer as
        'begin if exists (select from orders where id = p_order_id) then raise ''No es tuyo''; end if; end';
      create function quitar_pedido(p_order_id uuid) returns void language sql security definer
        as 'delete from order_payments where order_id = p_order_id';
      grant execute on function cuantos_pedidos, quitar_pedido, ver_pedido to authenticated;`)
    // The functions are read from the database anew on each call, so the three just created are
    // among them.
    const halladas = await indiscretas(cuenta('cajero@otro.test'))
    // Dropped before the check, so that they are gone even if it fails.
    await servidor.base.ejecutar('drop function cuantos_pedidos, quitar_pedido, ver_pedido')
    expect(halladas.join()).toMatch(
      /cuantos_pedidos: answered.*quitar_pedido: wrote order_payments.*ver_pedido: said "P0001 No es tuyo"/,
    )
  })
})

test.each(ajenos)('files of demo are closed to $nombre', async (persona) => {
  // The service key puts the file there and reads it again at the end; the attempts in between go
  // through the person's own client.
  const servicio = servidor.cliente(servidor.claves.servicio).storage
  const { storage } = await clienteDe(persona)
  const { data: cubos } = await servicio.listBuckets()
  for (const { name: cubo, public: abierto, allowed_mime_types: tipos } of cubos ?? []) {
    const nombre = `${demo}/gastos/secreto`
    const contentType = tipos?.[0]?.replace('*', 'png') ?? 'text/plain'
    // Upsert, because the test runs once for each person and the file is still there from the one
    // before.
    await servicio.from(cubo).upload(nombre, 'GIF8 de demo', { contentType, upsert: true })
    const archivos = storage.from(cubo)

    // Whoever knows the path may download from a public bucket, so only closed ones are asked.
    // Listing, removing and writing are tried on both kinds.
    if (!abierto) {
      expect((await archivos.download(nombre)).error, cubo).toMatchObject({ statusCode: '404' })
      expect((await archivos.createSignedUrl(nombre, 60)).error, cubo).toMatchObject({ statusCode: '404' })
    }
    // Here the refusal is an empty list, not an error.
    expect((await archivos.list(`${demo}/gastos`)).data, cubo).toEqual([])
    expect((await archivos.remove([nombre])).data, cubo).toEqual([])
    const intruso = await archivos.upload(nombre, 'de otro', { contentType, upsert: true })
    expect(intruso.error, cubo).toMatchObject({ statusCode: '403' })
    expect((await archivos.upload(`${nombre}-2`, 'x', { contentType })).error, cubo).toMatchObject({
      statusCode: '403',
    })
    // Whatever the answers said, the file must still hold the text it was given above.
    expect(await (await servicio.from(cubo).download(nombre)).data?.text(), cubo).toBe('GIF8 de demo')
  }
  // If no buckets came back, the loop would check nothing and the test would pass.
  expect(cubos?.length).toBeGreaterThan(5)
})

test('feeds tell the staff of another restaurant nothing of demo', async () => {
  const { base } = servidor
  const audibles = await base.consultar<{ tabla: string }>(
    `select tablename as tabla from pg_publication_tables where pubname = 'supabase_realtime'`,
  )
  async function escuchar(persona: Persona): Promise<{ table: string; new: object }[]> {
    const cliente = await clienteDe(persona)
    // Comes before subscribing, so that the channel is joined with this person's token.
    await cliente.realtime.setAuth()
    const oidos: { table: string; new: object }[] = []
    const canal = cliente.channel('todo')
    for (const { tabla } of audibles) {
      canal.on('postgres_changes', { event: '*', schema: 'public', table: tabla }, (aviso) =>
        oidos.push(aviso),
      )
    }
    const estados: string[] = []
    canal.subscribe((estado) => estados.push(estado))
    // Changes made before the channel is joined would not be heard, and silence would then mean
    // nothing. Any further state in the list, such as an error, fails here as well.
    await vi.waitFor(() => expect(estados).toEqual(['SUBSCRIBED']), 10_000)
    onTestFinished(async () => {
      await cliente.removeAllChannels()
    })
    return oidos
  }
  const admin = cuenta('admin@demo.test')
  const propio = await escuchar(admin)
  const ajeno = await escuchar(cuenta('admin@otro.test'))

  for (const { tabla: nombre } of audibles) {
    const tabla = tablas.find((una) => una.nombre === nombre)
    // The listener's own role is not deleted: without it the listener would hear nothing more.
    const fila = [...(deDemo.get(nombre) ?? [])].find((clave) => !clave.includes(`${admin.id}`))
    if (!tabla || !fila) throw new Error(`demo has nothing in ${nombre}`)
    // The column is set to its own value: the content stays as it is, but the update is still sent
    // to the feeds.
    const dueno = tabla.columnas.includes('company_id') ? 'company_id' : 'branch_id'
    const una = `row(${tabla.clave.join(', ')})::text = '${fila}'`
    await base.ejecutar(`update ${nombre} set ${dueno} = ${dueno} where ${una}`)
    // Some rows are held by others that refer to them: their deletion is no loss here.
    await base.ejecutar(`delete from ${nombre} where ${una}`).catch(() => {})
  }
  // A category of the other restaurant, changed after everything else. Once its news arrives, news
  // of the earlier changes would have come too, so there is no need to wait a fixed time for
  // silence.
  await base.ejecutar(`update categories set icon = 'cake' where name = 'Rollos'`)
  await vi.waitFor(() => expect(ajeno.at(-1)?.new).toMatchObject({ name: 'Rollos' }), 10_000)
  // That one message and nothing besides.
  expect(ajeno).toHaveLength(1)
  // Demo's administrator did hear the changes, from more than 15 tables, so the feeds were
  // speaking while the other listener heard nothing.
  expect(new Set(propio.map(({ table }) => table)).size).toBeGreaterThan(15)
})
