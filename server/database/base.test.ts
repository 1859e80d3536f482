/*
 * Checks BaseDatos against a PostgreSQL database lent for the run: locks between connections,
 * shares of callers, interruption, rights and rollback. Callers are played through comoPersona
 * with an identity from como, while statements sent straight to base run with the server's own
 * rights and show the result from outside. The tests share the table cuadernos and depend on their
 * order: the first expects its row to be the only one, and a later one reads a row left by those
 * before.
 */
import { Client } from 'pg'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Identidad, RolDeBase } from '../identidad.ts'
import { type BasePrestada, prestarBase } from '../pruebas/bases/base.ts'
import { proyectoDePrueba } from '../pruebas/servidor.ts'
import { BaseDatos } from './base.ts'
import { BaseAusente } from './errores.ts'

let prestada: BasePrestada
let base: BaseDatos
beforeAll(async () => {
  prestada = await prestarBase(proyectoDePrueba)
  base = await BaseDatos.abrir(prestada.destino)
})
afterAll(async () => {
  await base.cerrar()
  await prestada.devolver()
})

const como = (rol: RolDeBase, senal?: AbortSignal, quien?: string): Identidad => ({
  quien,
  rol,
  reclamos: { role: rol },
  cabeceras: {},
  metodo: 'POST',
  ruta: '/',
  ...(senal ? { senal } : {}),
})

/**
 * Counts the sleeping statements that run at this moment. The pattern is anchored at the start, so
 * this query, which merely contains the words, does not count itself. It runs in the server's own
 * group and is answered even while callers fill theirs.
 */
async function durmiendo(): Promise<number | undefined> {
  const [fila] = await base.consultar<{ cuantos: number }>(
    `select count(*) as cuantos from pg_stat_activity
     where datname = current_database() and state = 'active' and query like 'select pg_sleep%'`,
  )
  return fila?.cuantos
}

test('two callers meet: what one has locked, the other finds locked', async () => {
  await base.consultar(`insert into cuadernos (titulo) values ('uno')`)
  // With nowait a locked row gives error 55P03 at once instead of a wait. The select names no
  // columns, yet still returns one empty row for each match.
  const tomar = 'select from cuadernos for update nowait'
  await base.transaccion(async (tx) => {
    await tx.consultar(tomar)
    // Goes out on base, not on tx, and so needs a second connection: the one that holds the lock
    // would be granted it again.
    await expect(base.consultar(tomar)).rejects.toMatchObject({ code: '55P03' })
  })
  expect(await base.consultar(tomar)).toHaveLength(1)
})

test('however many visitors ask, staff and the server are answered; and who goes away asks no longer', async () => {
  const visitantes = new AbortController()
  const lentas = Array.from({ length: 40 }, () =>
    base.comoPersona(como('anon', visitantes.signal), (tx) => tx.consultar('select pg_sleep(3)')),
  )
  // Attached before anything is awaited, so that a sleeper who is rejected early does not become
  // an unhandled rejection.
  const resultados = Promise.allSettled(lentas)
  await vi.waitFor(async () => expect(await durmiendo()).toBe(8))
  const saludar = () =>
    base.comoPersona(como('authenticated'), (tx) => tx.consultar<{ uno: number }>('select 1 as uno'))
  expect(await Promise.all(Array.from({ length: 40 }, saludar))).toHaveLength(40)
  // The sleepers still hold their eight places, so the forty greetings were answered beside them
  // and not after them.
  expect(await durmiendo()).toBe(8)

  visitantes.abort()
  expect(new Set((await resultados).map(({ status }) => status))).toEqual(new Set(['rejected']))
  // Can be checked without waiting: comoPersona settles only after its interruption has been
  // carried out.
  expect(await durmiendo()).toBe(0)
})

test('one caller who asks without end leaves room for others of his kind', async () => {
  const uno = new AbortController()
  const lentas = Array.from({ length: 40 }, () =>
    base.comoPersona(como('authenticated', uno.signal, 'uno'), (tx) => tx.consultar('select pg_sleep(3)')),
  )
  const resultados = Promise.allSettled(lentas)
  // Here eight is the share of one named caller, not of his whole group: otra, of the same role,
  // still gets through below.
  await vi.waitFor(async () => expect(await durmiendo()).toBe(8))
  const saludar = () =>
    base.comoPersona(como('authenticated', undefined, 'otra'), (tx) => tx.consultar('select 1'))
  expect(await Promise.all(Array.from({ length: 20 }, saludar))).toHaveLength(20)
  expect(await durmiendo()).toBe(8)
  uno.abort()
  // Waits until the sleepers are gone, so that they take no places from the next test.
  await resultados
})

test('where the database takes few connections, callers wait for one another', async () => {
  // This client never connects; it only takes the destination apart into host, port and database.
  const { host, port, database } = new Client(prestada.destino)
  // Roles belong to the whole PostgreSQL server and not to one database, so the database's name
  // keeps this one apart from others.
  const estrecho = `estrecho_${database}`
  await base.ejecutar(`create role ${estrecho} login password 'estrecho' connection limit 3`)
  const otra = await BaseDatos.abrir({
    host,
    port,
    database,
    user: estrecho,
    password: 'estrecho',
    ssl: false,
  })
  const lentas = Array.from({ length: 12 }, () => otra.consultar('select pg_sleep(0.05)'))
  // PostgreSQL refuses a connection above the role's limit with an error. Twelve results for three
  // connections mean that no caller got to see such a refusal.
  expect(await Promise.all(lentas)).toHaveLength(12)
  await otra.cerrar()
  await vi.waitFor(() => base.ejecutar(`drop role ${estrecho}`))
})

test('who goes away after writing has written', async () => {
  const llamador = new AbortController()
  await base.comoPersona(como('service_role', llamador.signal), async (tx) => {
    await tx.consultar(`insert into cuadernos (titulo) values ('a medias')`)
    const resto = tx.consultar('select pg_sleep(0.3)')
    // Comes while the sleep is under way and the insert is not yet committed. An interruption that
    // struck now would reject resto and roll the insert back.
    llamador.abort()
    await resto
  })
  expect(await base.consultar(`select from cuadernos where titulo = 'a medias'`)).toHaveLength(1)
})

test.each([
  ['anon', '3s'],
  ['authenticated', '8s'],
  ['service_role', '8s'],
] as const)('a statement of %s may take %s, and has the rights of that role', async (rol, limite) => {
  // The limits are set in milliseconds, and PostgreSQL shows 3000 as 3s.
  const [fila] = await base.comoPersona(como(rol), (tx) =>
    tx.consultar(`select current_user as rol, current_setting('statement_timeout') as limite`),
  )
  expect(fila).toEqual({ rol, limite })
  // Role and limit are set for the transaction alone; if they outlasted it, the next user of the
  // connection would inherit them.
  expect(await base.consultar(`select current_user as rol`)).toEqual([{ rol: 'postgres' }])
})

test('a transaction with a refused statement keeps nothing, even when nobody minded the refusal', async () => {
  const intento = base.transaccion(async (tx) => {
    await tx.consultar(`insert into cuadernos (titulo) values ('nada')`)
    // The work swallows the error and ends as if all were well, so only the failure that concluir
    // remembers can make the transaction reject.
    await tx.consultar('select 1 / 0').catch(() => {})
  })
  await expect(intento).rejects.toThrow('division by zero')
  expect(await base.consultar(`select from cuadernos where titulo = 'nada'`)).toEqual([])
})

test('a table may change under statements that were asked before', async () => {
  const leer = () => base.comoPersona(como('service_role'), (tx) => tx.consultar('select * from cuadernos'))
  // Leaves a prepared statement on the connection, whose result has the old columns; the new
  // column then makes that statement unusable.
  await leer()
  await base.ejecutar('alter table cuadernos add column paginas int')
  // The connection that had the old statement fails once and is replaced.
  await leer().catch(() => {})
  expect((await leer())[0]).toHaveProperty('paginas')
})

test('a closed database says that it is away', async () => {
  const otra = await BaseDatos.abrir(prestada.destino)
  await otra.cerrar()
  // The two checks take different ways: disponible asks the listening connection, consultar the
  // reserve of connections.
  expect(otra.disponible).toBe(false)
  await expect(otra.consultar('select 1')).rejects.toThrow(BaseAusente)
})
