// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { Noticia } from '@/core/pedidos/pedidosQueCambiaron.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { CargadorCuentas } from '@/pos/cuentas/CargadorCuentas.ts'

test('what drivers hand over is news once, and not what they had before anybody looked', async () => {
  // The loader logs the kitchen's failure that is staged below; this keeps it out of the test
  // output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const pedido = (id: string) => ({
    id,
    order_type: 'delivery',
    waiter_id: null,
    order_items: [{ id: `de ${id}` }],
  })
  // One set answers for kitchen and drivers alike, so adding an id makes that order finished and
  // delivered at once.
  const hechos = new Set(['a'])
  // While true, only the kitchen fails; orders and deliveries are still answered.
  let caida = false
  fingirBackend({
    orders: () => ['a', 'b'].map(pedido),
    terminados_en_cocina: () =>
      caida ? Response.json({ message: 'Internal server error' }, { status: 500 }) : [...hechos],
    delivery_assignments: () => [...hechos].map((id) => ({ id: `entrega de ${id}`, order_id: id })),
  })
  const noticias: string[] = []
  let listos: ReadonlySet<string> = new Set()
  const abrirPantalla = () =>
    new CargadorCuentas('s', () => [], {
      alCambiar: (_, { terminados }) => {
        listos = terminados
      },
      alEntregar: () => noticias.push('entrega'),
    })

  // Leaves a copy on the device, from which the second loader starts.
  await abrirPantalla().cargar()
  const cargador = abrirPantalla()
  // What the device remembers tells nothing of kitchen and drivers.
  await cargador.recalcular()
  // 'a' was delivered before this loader's first answer. With no earlier set to compare with,
  // nothing is announced, yet 'a' counts as finished.
  await cargador.cargar()
  expect([noticias, listos]).toEqual([[], new Set(['a'])])
  hechos.add('b')
  // Compared with the delivered set that held only 'a', 'b' is new and is announced.
  await cargador.cargar()
  caida = true
  // The kitchen's failure must not get 'b' announced again, neither by this load nor by the next.
  await cargador.cargar()
  caida = false
  await cargador.cargar()
  expect([noticias, listos]).toEqual([['entrega'], new Set(['a', 'b'])])
})

test('what other terminals do shows as if all had been read anew, and only what changed is asked for', async () => {
  const pedidos = new Map<
    string,
    { status: string; order_type: string; renglones: string[]; entregado?: true }
  >()
  // Rows crossed off in the kitchen; an order is finished once each of its rows is in here.
  const tachados = new Set<string>()
  // Takes the ids out of a filter such as `in.(a,b)`: the words right before a comma or a closing
  // bracket. Without that filter the result is undefined, which `orders` treats as a request for
  // all.
  const elegidos = (url: URL, columna: string) => url.searchParams.get(columna)?.match(/[\w-]+(?=[,)])/g)
  // One entry for each request for orders: the ids asked for, or null for all of them.
  const preguntas: (readonly string[] | null)[] = []
  fingirBackend({
    orders({ url }) {
      const ids = elegidos(url, 'id')
      preguntas.push(ids ?? null)
      // The place in the map becomes the second of creation, so 'a', 'b' and 'c' are dated 0, 1
      // and 2 seconds. Setting 'b' again later does not move it.
      return [...pedidos].flatMap(([id, { status, order_type, renglones }], lugar) =>
        status === 'pendiente' && (ids?.includes(id) ?? true)
          ? {
              id,
              order_type,
              status,
              is_takeaway: true,
              created_at: new Date(lugar * 1000).toISOString(),
              order_items: renglones.map((renglon) => ({ id: renglon, batch_id: `ronda de ${renglon}` })),
            }
          : [],
      )
    },
    delivery_assignments: ({ url }) =>
      elegidos(url, 'order_id')?.flatMap((order_id) =>
        pedidos.get(order_id)?.entregado ? { id: `entrega-${order_id}`, order_id } : [],
      ),
    terminados_en_cocina: ({ cuerpo }) =>
      (cuerpo as { p_pedidos: string[] }).p_pedidos.filter((id) =>
        pedidos.get(id)?.renglones.every((renglon) => tachados.has(renglon)),
      ),
  })
  // `visto` is filled by the callback alone, so it holds what the loader last showed.
  const ver = () => {
    const visto: { cuentas: unknown; sala: unknown } = { cuentas: null, sala: null }
    const cargador = new CargadorCuentas('s', () => [], {
      alCambiar: (cuentas, sala) => Object.assign(visto, { cuentas, sala }),
    })
    return { cargador, visto }
  }
  const abierta = ver()
  // Needed although there are no orders yet: `ponerAlDia` reads single orders only when a recent
  // whole reading is there to add them to.
  await abierta.cargador.cargar()

  const cambio = (tabla: string, fila: object): Noticia => ({
    tabla,
    cambio: { eventType: 'UPDATE', new: fila, old: {} },
  })
  // Each step changes the backend's data and returns the notices that tell of it. The steps build
  // on one another, so their order matters.
  const pasos: (() => Noticia[])[] = [
    () => {
      pedidos.set('a', { status: 'pendiente', order_type: 'delivery', renglones: ['a1', 'a2'] })
      pedidos.set('b', { status: 'pendiente', order_type: 'pickup', renglones: ['b1'] })
      return [cambio('orders', { id: 'a' }), cambio('order_items', { order_id: 'b' })]
    },
    () =>
      [...tachados.add('a1').add('a2')].map((order_item_id) =>
        cambio('kitchen_crossed_items', { order_item_id }),
      ),
    () => {
      // 'a' was finished with a1 and a2. The new row is not crossed off, so the order must stop
      // counting as finished.
      pedidos.get('a')?.renglones.push('a3')
      return [cambio('order_items', { id: 'a3', order_id: 'a' })]
    },
    () => {
      pedidos.get('a')?.renglones.pop()
      // This notice carries no more than the row's own id, so its order has to be found among
      // those already loaded.
      return [{ tabla: 'order_items', cambio: { eventType: 'DELETE', new: {}, old: { id: 'a3' } } }]
    },
    () => {
      Object.assign(pedidos.get('a') ?? {}, { entregado: true })
      return [cambio('delivery_assignments', { id: 'entrega-a', order_id: 'a' })]
    },
    () => {
      pedidos.set('c', { status: 'pendiente', order_type: 'pickup', renglones: ['c1'] })
      // Asked for by id, 'b' no longer comes back, and its absence must remove it from the
      // accounts.
      Object.assign(pedidos.get('b') ?? {}, { status: 'pagado' })
      return [cambio('orders', { id: 'b' }), cambio('orders', { id: 'c' })]
    },
  ]
  for (const paso of pasos) {
    const noticias = paso()
    // Also drops the whole reading that the comparison in the previous round made.
    preguntas.length = 0
    await abierta.cargador.ponerAlDia(noticias)
    // Exactly one request, with a list of ids; a whole reading would have left null here.
    expect(preguntas).toEqual([expect.any(Array)])
    // A second loader that reads everything gives the result that the first one must match.
    const nueva = ver()
    await nueva.cargador.cargar()
    expect(abierta.visto).toEqual(nueva.visto)
  }
})

test('what is sold while the backend is still asked about the kitchen stays among the accounts', async () => {
  const enCocina = Promise.withResolvers<unknown[]>()
  // Resolves when the loader reaches the kitchen, by which time it has read the orders.
  const preguntada = Promise.withResolvers<void>()
  fingirBackend({
    orders: () => [{ id: 'a', waiter_id: null, order_items: [{ id: 'a1' }] }],
    terminados_en_cocina() {
      preguntada.resolve()
      return enCocina.promise
    },
  })
  const ops: OperacionCola[] = []
  let vistos: readonly string[] = []
  const cargador = new CargadorCuentas('s', () => ops, {
    alCambiar: (_, { pedidos }) => {
      vistos = pedidos.map(({ id }) => id)
    },
  })
  const carga = cargador.cargar()
  await preguntada.promise
  // The sale enters the queue after the orders were read and before the load ends. A loader that
  // laid the queue over them as it stood before the kitchen's answer would not show 'b'.
  ops.push({
    tipo: 'crear_pedido',
    estado: 'pendiente',
    payload: { order_id: 'b', tipo: 'para_llevar', items: [], creado_en: '2027-01-01T20:00:00Z' },
  } as unknown as OperacionCola)
  enCocina.resolve([])
  await carga
  expect(vistos).toEqual(['a', 'b'])
})

test('what this device remembers never takes the place of what the backend answers meanwhile', async () => {
  let abierto = 'a'
  // These two are swapped below for promises that the test holds back: `respuesta` delays the
  // backend, `memoria` the charges made by others.
  let respuesta = Promise.resolve()
  let memoria = Promise.resolve()
  fingirBackend({
    async orders() {
      await respuesta
      return [{ id: abierto, waiter_id: null, order_items: [] }]
    },
    terminados_en_cocina: () => [],
  })
  let vistos: readonly string[] = []
  const abrirCaja = () =>
    new CargadorCuentas('s', () => [], {
      alCambiar: (_, { pedidos }) => {
        vistos = pedidos.map(({ id }) => id)
      },
      async leerCobrosDeOtros() {
        await memoria
        return []
      },
    })
  // Leaves 'a' in the device's copy, the state that the next loader's run from memory starts with.
  await abrirCaja().cargar()

  // Other tills charge one account and open another, first while this one is being opened and then while it is in use.
  const caja = abrirCaja()
  const lecturas = {
    b: () => caja.cargar(),
    c: () =>
      caja.ponerAlDia([{ tabla: 'orders', cambio: { eventType: 'INSERT', new: { id: 'c' }, old: {} } }]),
  }
  // `caja` is the same in both rounds: in the first it has shown nothing yet, in the second it
  // already holds 'b'.
  for (const [otro, leer] of Object.entries(lecturas)) {
    abierto = otro
    const backend = Promise.withResolvers<void>()
    const cola = Promise.withResolvers<void>()
    respuesta = backend.promise
    memoria = cola.promise
    const lectura = leer()
    const deMemoria = caja.recalcular()
    // Gives `recalcular` time to reach `leerCobrosDeOtros`, so that it waits on `cola` before
    // `memoria` is replaced.
    await new Promise((seguir) => setTimeout(seguir))
    // From here on the backend's reading can finish, while the run from memory stays held by
    // `cola`.
    memoria = Promise.resolve()
    backend.resolve()
    await lectura
    // The run from memory ends last, and must show what the reading brought and not the state it
    // began with.
    cola.resolve()
    await deMemoria
    expect(vistos).toContain(otro)
  }
})
