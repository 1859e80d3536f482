import { once } from 'node:events'
import { Agent, request } from 'node:http'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from './pruebas/servidor.ts'
import { Salud } from './salud.ts'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba()
})
afterAll(() => servidor.cerrar())

const estado = async (ruta: string) => (await fetch(`${servidor.url}${ruta}`)).status

test('answers its health check, and no page in place of an unknown call', async () => {
  expect(await estado('/healthz')).toBe(200)
  expect(await estado('/storage/v1/nada')).toBe(404)
})

test('a refused upload does not hold up the next request on its connection', async () => {
  const agent = new Agent({ keepAlive: true, maxSockets: 1 })
  const pedir = async (ruta: string, cuerpo = '') => {
    const headers = { 'content-type': 'multipart/form-data; boundary=x' }
    const pedido = request(`${servidor.url}${ruta}`, { agent, headers, method: 'POST' }).end(cuerpo)
    const [respuesta] = await once(pedido, 'response')
    await once(respuesta.resume(), 'end')
    return respuesta.statusCode
  }
  expect(await pedir('/auth/v1/signup', 'x'.repeat(3_000_000))).toBe(413)
  expect(await pedir('/rest/v1/notas')).toBe(401)
  agent.destroy()
})

test('who hangs up is worked for no longer', async () => {
  const { base, claves, url } = servidor
  await base.ejecutar(`create function dormir() returns int language sql as 'select 1 from pg_sleep(7)'`)
  const activas = () =>
    base.consultar(
      `select from pg_stat_activity where datname = current_database() and state = 'active' and query like '%dormir%'
         and pid <> pg_backend_pid()`,
    )
  const llamador = new AbortController()
  const llamada = fetch(`${url}/rest/v1/rpc/dormir`, {
    method: 'POST',
    headers: { apikey: claves.servicio },
    signal: llamador.signal,
  })
  await vi.waitFor(async () => expect(await activas()).toHaveLength(1))
  llamador.abort()
  await expect(llamada).rejects.toThrow()
  await vi.waitFor(async () => expect(await activas()).toHaveLength(0))
})

test('an unexpected error ends its own request only', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  await servidor.base.ejecutar('alter table storage.buckets rename to perdida')
  expect(await estado('/storage/v1/object/public/fotos/a.jpg')).toBe(500)
  expect(registro).toHaveBeenCalledOnce()
  registro.mockRestore()
  expect(await estado('/healthz')).toBe(200)
})

test('the health check fails when orders cannot be stored, and whoever keeps the server is told once', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  const reloj = vi.spyOn(Date, 'now')
  const salud = new Salud(servidor.base)
  const despues = () => {
    reloj.mockReturnValue(Date.now() + 60_000)
    return salud.guardaPedidos()
  }
  expect(await salud.guardaPedidos()).toBe(true)
  // Stands in for a full disk: the database refuses what is new, and answers all else.
  await servidor.base.ejecutar(`alter table auth.salud add constraint lleno check (relleno = '')`)
  expect([await despues(), await despues()]).toEqual([false, false])
  expect(await estado('/healthz')).toBe(503)
  await servidor.base.ejecutar('alter table auth.salud drop constraint lleno')
  expect(await despues()).toBe(true)
  expect(registro.mock.calls.flat()).toEqual([
    expect.stringContaining('NO ORDER CAN BE STORED'),
    expect.stringContaining('NO ORDER CAN BE STORED'),
    'Orders can be stored again.',
  ])
  salud.cerrar()
  reloj.mockRestore()
  registro.mockRestore()
})

test('while it ends every call is told to come back later', async () => {
  const otro = await abrirServidorDePrueba()
  const venta = Promise.withResolvers<void>()
  await new Promise<void>((empezada) => {
    void otro.base.transaccion(async () => {
      empezada()
      await venta.promise
    })
  })
  const fin = otro.cerrar()
  expect((await fetch(`${otro.url}/rest/v1/notas`)).status).toBe(503)
  venta.resolve()
  await fin
})

test('without a database every call is told to come back later', async () => {
  await servidor.base.cerrar()
  for (const ruta of ['/healthz', '/rest/v1/notas', '/auth/v1/user', '/storage/v1/bucket']) {
    expect(await estado(ruta)).toBe(503)
  }
})
