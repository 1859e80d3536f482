/*
 * Checks when cargarMenu downloads, when it serves the stored copy, and under which restaurant's
 * key a download ends up. A stubbed fetch plays the backend and a faked clock sets the age of the
 * copy. Each test starts from an empty store, so the first load in it finds no copy.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { cargarMenu, leerMenuGuardado } from '@/core/local/menuGuardado.ts'

const enElBackend = {
  categorias: [{ id: 'c1' }],
  productos: [{ id: 'p1' }],
  armados: ['p1'],
  promociones: [],
}

function servir(menu: object | null = enElBackend) {
  const pedir = vi.fn(async (_destino: string) =>
    menu ? Response.json(menu) : Response.json({ message: 'falló' }, { status: 500 }),
  )
  vi.stubGlobal('fetch', pedir)
  return pedir
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Only Date is faked, so the timers that vi.waitFor polls with keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-01T20:00:00Z') })
})

afterEach(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  fijarEmpresaActual(null)
  // The store outlives a test, and a menu left in it would serve the next one as its copy.
  for (const clave of await almacenLocal().llaves()) await almacenLocal().del(clave)
})

test('a downloaded menu is there when the network is gone', async () => {
  expect(await cargarMenu({ enLinea: false })).toEqual({ menu: null, desdeCache: true })
  servir()
  const { menu, desdeCache } = await cargarMenu({ enLinea: true })
  expect(desdeCache).toBe(false)
  expect(menu).toMatchObject(enElBackend)
  expect(await cargarMenu({ enLinea: false })).toEqual({ menu, desdeCache: true })
})

test('a download that fails leaves the menu as it was', async () => {
  servir()
  const { menu } = await cargarMenu({ enLinea: true })
  servir(null)
  expect(await cargarMenu({ enLinea: true })).toEqual({ menu, desdeCache: true })
})

test('a menu that takes long over a slow line is there the next time', async () => {
  servir()
  const { menu: anterior } = await cargarMenu({ enLinea: true })
  const paciencia = new AbortController()
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(paciencia.signal)
  const lenta = Promise.withResolvers<Response>()
  vi.stubGlobal('fetch', () => lenta.promise.then((respuesta) => respuesta.clone()))
  const carga = cargarMenu({ enLinea: true })
  await vi.waitFor(() => expect(AbortSignal.timeout).toHaveBeenCalled())
  // Plays the deadline running out: the wait ends with the earlier menu, while the download itself
  // stays pending.
  paciencia.abort()
  expect(await carga).toEqual({ menu: anterior, desdeCache: true })

  lenta.resolve(Response.json({ productos: [{ id: 'nuevo' }] }))
  // Nobody awaits the late write, so the test polls the store until it shows.
  await vi.waitFor(async () =>
    expect(await leerMenuGuardado()).toMatchObject({ productos: [{ id: 'nuevo' }] }),
  )
})

test('a young copy spares the download, also after the clock was set back', async () => {
  const pedir = servir()
  const pedidosTras = async (ms: number) => {
    pedir.mockClear()
    vi.setSystemTime(Date.now() + ms)
    await cargarMenu({ enLinea: true, maxEdadMs: 120_000 })
    return pedir.mock.calls.length
  }
  expect(await pedidosTras(0)).toBe(1)
  // An age of 119 s is under the limit of 120 s. Two more seconds make 121 s, so the menu is
  // downloaded and stamped anew. With the clock a day back the age counts without its sign, as
  // 86,400 s, and the copy is too old.
  expect(await pedidosTras(119_000)).toBe(0)
  expect(await pedidosTras(2_000)).toBe(1)
  expect(await pedidosTras(-86_400_000)).toBe(1)
})

test('a menu is kept for the restaurant that it was asked for', async () => {
  servir()
  fijarEmpresaActual({ id: 'e1' } as Empresa)
  const descarga = cargarMenu({ enLinea: true })
  // The key was taken before cargarMenu first awaited anything, so this switch cannot move the
  // copy to menu:e2.
  fijarEmpresaActual({ id: 'e2' } as Empresa)
  await descarga
  expect(await almacenLocal().llaves()).toEqual(['menu:e1'])
})
