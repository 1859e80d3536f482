// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { CocinaEnVivo } from '@/kitchen/comandas/CocinaEnVivo.ts'
import { avisar } from '@/ui/avisos.tsx'

const oidos = vi.hoisted(() => new Map<string, (cambio: object) => void>())
vi.mock('@/core/cambios/abrirCanal.ts', () => ({
  abrirCanal(
    _nombre: string,
    escuchas: { suscripcion: { event: string; table: string }; alCambiar(cambio: object): void }[],
  ) {
    for (const { suscripcion, alCambiar } of escuchas) {
      if (suscripcion.event === '*') oidos.set(suscripcion.table, alCambiar)
    }
    return () => {}
  },
}))

const pedido = (id: string, status = 'preparando') => ({
  id,
  status,
  source: 'local',
  total: 100,
  notes: null,
  table_id: null,
  restaurant_tables: null,
  order_items: [
    { id: `${id}-taco`, product_name: 'Taco', quantity: 3, batch_id: id, created_at: '2027-01-01T20:00:00Z' },
  ],
})

const oyente = { alLlegar: vi.fn(), alCancelar: vi.fn() }
const falla = () => Response.json({ code: '57014', message: 'canceled' }, { status: 500 })
let cocina: CocinaEnVivo
let terminar: () => void
/** What the backend holds; a test changes it between two reads. */
let pedidos: ReturnType<typeof pedido>[]
let tachados: Set<string>
/** The ids by which orders were asked for. */
const nombrados: (string[] | null)[] = []

const leerPedidos = ({ cuerpo }: { cuerpo: unknown }) => {
  const { p_pedidos: ids } = cuerpo as { p_pedidos: string[] | null }
  nombrados.push(ids)
  return pedidos
    .filter(({ id }) => ids?.includes(id) ?? true)
    .map((uno) => ({
      ...uno,
      order_items: uno.order_items.map((platillo) => ({
        ...platillo,
        tachado: tachados.has(platillo.id) ? { crossed_at: '2027-01-01T20:10:00Z' } : null,
      })),
    }))
}
const backend = {
  health: () => ({}),
  pedidos_de_cocina: leerPedidos,
  // What has become of those that are gone.
  orders: () => [],
  kitchen_completed_batches: (): unknown => [],
  kds_marcar_preparando: () => null,
}
const vistas = () => cocina.leer().comandas.map(({ id }) => id)

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(avisar, 'error').mockImplementation(() => {})
  guardarSesion(sesionDe('cocina'))
  pedidos = [pedido('a'), pedido('b')]
  tachados = new Set(['b-taco'])
  fingirBackend(backend)
  cocina = new CocinaEnVivo('sucursal')
  terminar = cocina.iniciar(oyente)
  await vi.waitFor(() => expect(vistas()).toEqual(['a']))
  vi.clearAllMocks()
})
afterEach(() => {
  terminar()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  localStorage.clear()
})

test.each([
  ['the orders cannot be read', falla],
  ['the session has ended', () => Response.json({ message: 'JWT expired' }, { status: 401 })],
  ['the right to read them was taken away', () => Response.json({ code: 'P0001' }, { status: 400 })],
])(
  'while %s, the screen keeps its rounds, says so and rings for nothing',
  async (_caso, pedidos_de_cocina) => {
    fingirBackend({ ...backend, pedidos_de_cocina })
    await cocina.cargarComandas()
    expect([vistas(), cocina.leer().fallo]).toEqual([['a'], true])
    expect(oyente.alCancelar).not.toHaveBeenCalled()

    fingirBackend(backend)
    pedidos = []
    await cocina.cargarComandas()
    expect(cocina.leer().fallo).toBe(false)
    expect(oyente.alCancelar).toHaveBeenCalledOnce()
  },
)

test('rounds that are finished stay away when it cannot be read which they are', async () => {
  tachados.clear()
  fingirBackend({ ...backend, kitchen_completed_batches: () => [{ batch_id: 'b' }] })
  await cocina.cargarComandas()
  fingirBackend({ ...backend, kitchen_completed_batches: falla })
  pedidos.push(pedido('c'))
  await cocina.cargarComandas()
  expect(vistas()).toEqual(['a', 'c'])
  expect(oyente.alLlegar).toHaveBeenCalledExactlyOnceWith([expect.objectContaining({ id: 'c' })])
})

test('a tick outlives a read that began before it arrived, and goes back when it cannot be written', async () => {
  let contestar = () => {}
  const lenta = new Promise<void>((listo) => (contestar = listo))
  fingirBackend({
    ...backend,
    pedidos_de_cocina(peticion) {
      const deAntes = leerPedidos(peticion)
      return lenta.then(() => deAntes)
    },
  })
  const lectura = cocina.cargarComandas()
  await vi.waitFor(() => expect(fetch).toBeDefined())
  fingirBackend({ ...backend, kitchen_crossed_items: () => new Response(null, { status: 201 }) })
  await cocina.tacharPlatillo('a-taco', true)
  contestar()
  await lectura
  expect(cocina.leer().tachados.has('a-taco')).toBe(true)

  fingirBackend({ ...backend, kitchen_crossed_items: falla })
  await cocina.tacharPlatillo('a-taco', false)
  expect(cocina.leer().tachados.has('a-taco')).toBe(true)
  // Only the answer was lost: the backend has taken the tick back.
  fingirBackend(backend)
  await vi.waitFor(() => expect(cocina.leer().tachados.has('a-taco')).toBe(false))
})

test('a round whose answer was lost on the way is finished, and nobody is told to try again', async () => {
  const terminadas: unknown[] = []
  const perdida = (hacer: () => void) => {
    let vez = 0
    return () => {
      hacer()
      return vez++ === 0
        ? Promise.reject(new TypeError('Failed to fetch'))
        : new Response(null, { status: 201 })
    }
  }
  fingirBackend({
    ...backend,
    // The line dies for the reads that follow.
    pedidos_de_cocina: falla,
    kitchen_crossed_items: perdida(() => tachados.add('a-taco')),
    kitchen_completed_batches: perdida(() => terminadas.push('a')),
  })
  const [comanda] = cocina.leer().comandas
  if (comanda) await cocina.marcarListo(comanda)
  expect(avisar.error).not.toHaveBeenCalled()
  expect(terminadas).toContain('a')
  expect(vistas()).toEqual([])
})

test('rounds are finished as fast as somebody presses, and come back when that could not be written', async () => {
  tachados.clear()
  await cocina.cargarComandas()
  const comandas = cocina.leer().comandas
  const pendientes: (() => void)[] = []
  const lenta = () =>
    new Promise<Response>((contestar) => {
      pendientes.push(() => contestar(new Response(null, { status: 201 })))
    })
  fingirBackend({ ...backend, kitchen_crossed_items: lenta })
  const escrituras = comandas.map((comanda) => cocina.marcarListo(comanda))
  expect(vistas()).toEqual([])
  // A read that does not know of it yet takes nothing back.
  await cocina.cargarComandas()
  expect(vistas()).toEqual([])

  fingirBackend({ ...backend, pedidos_de_cocina: falla, kitchen_completed_batches: falla })
  for (const contestar of pendientes) contestar()
  await Promise.all(escrituras)
  expect(vistas()).toEqual(['a', 'b'])
  expect(avisar.error).toHaveBeenCalled()
})

test('a screen that shows a part of a round finishes that part alone, and can take it up again', async () => {
  pedidos[0]?.order_items.push({
    id: 'a-margarita',
    product_name: 'Margarita',
    quantity: 1,
    batch_id: 'a',
    created_at: '2027-01-01T20:00:00Z',
  })
  await cocina.cargarComandas()
  fingirBackend({
    ...backend,
    kitchen_crossed_items({ cuerpo }: { cuerpo: unknown }) {
      for (const { order_item_id } of cuerpo as { order_item_id: string }[]) tachados.add(order_item_id)
      return new Response(null, { status: 201 })
    },
    kitchen_completed_batches({ metodo }: { metodo: string }) {
      return metodo === 'GET' ? [] : falla()
    },
  })
  for (const { items, ...comanda } of cocina.leer().comandas) {
    await cocina.marcarListo({ ...comanda, items: items.slice(0, 1) })
  }
  expect(avisar.error).not.toHaveBeenCalled()
  expect([...tachados]).toEqual(['b-taco', 'a-taco'])
  expect(await cocina.cargarTerminadas(new Set())).toHaveLength(2)
})

test('of the orders only those are read that a notice is about', async () => {
  nombrados.length = 0
  tachados.add('a-taco')
  oidos.get('kitchen_crossed_items')?.({ eventType: 'INSERT', new: { order_item_id: 'a-taco' }, old: {} })
  await vi.waitFor(() => expect(vistas()).toEqual([]))

  pedidos.push(pedido('c'))
  tachados.delete('a-taco')
  oidos.get('orders')?.({ eventType: 'INSERT', new: { id: 'c' }, old: {} })
  await vi.waitFor(() => expect(vistas()).toEqual(['c']))
  expect(nombrados).toEqual([['a'], ['c']])

  await cocina.cargarComandas()
  expect(vistas()).toEqual(['a', 'c'])
})

test.each([
  ['refuses', falla],
  ['keeps silent', () => new Promise<never>(() => {})],
])(
  'a screen that is reloaded while the line %s shows the rounds that it had, and rings for what comes with the network',
  async (_, linea) => {
    terminar()
    fingirBackend({ ...backend, pedidos_de_cocina: linea })
    cocina = new CocinaEnVivo('sucursal')
    terminar = cocina.iniciar(oyente)
    await vi.waitFor(() => expect(vistas()).toEqual(['a']), 3_000)
    expect(cocina.leer()).toMatchObject({ fallo: true, tachados: new Set(['b-taco']) })

    pedidos.push(pedido('c'))
    fingirBackend(backend)
    await cocina.cargarComandas()
    expect([vistas(), cocina.leer().fallo]).toEqual([['a', 'c'], false])
    expect(oyente.alLlegar).toHaveBeenCalledExactlyOnceWith([expect.objectContaining({ id: 'c' })])
  },
)
