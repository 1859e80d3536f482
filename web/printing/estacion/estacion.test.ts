/*
 * Drives the ticket station of a till against a small in-memory backend and checks which papers
 * come out, on which printer and with what note. A test adds order lines with pedir, moves the
 * clock with pasan and lets one or more stations look. A station then loads the lines, splits them
 * by area, claims the parts and prints them. The clock, the lines, the claims and the printed
 * papers are module variables, so several stations in one test meet the same backend. What a till
 * remembers lives in its almacen, and handing the same one to a second station plays a reload or
 * another tab.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { avisosEstacion } from '@/printing/estacion/avisosEstacion.ts'
import { crearEstacionComandas, type OpcionesDeEstacion } from '@/printing/estacion/crearEstacionComandas.ts'
import { AREA_GENERAL, type ConfigEstacion } from '@/printing/estacion/repartirPorArea.ts'
import type { RenglonDePedido } from '@/printing/estacion/rondas.ts'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'

const red = (host: string): ImpresoraConfig => ({ tipo: 'red', host, puerto: 9100, anchoMm: 80 })
/**
 * The name EPSON is missing from the locales of config, so a station here treats this printer as
 * one that another computer has.
 */
const instalada: ImpresoraConfig = { tipo: 'local', nombre: 'EPSON', anchoMm: 58 }
/**
 * Three cases in one branch: two areas with their own network printer, and Postres without one,
 * whose dishes fall to the general printer. Tests that need other areas spread this object into a
 * new one, so it stays the same for the next test.
 */
const config: ConfigEstacion = {
  areas: new Map([
    ['cocina', { id: 'cocina', nombre: 'Cocina', impresora: red('10.0.0.1') }],
    ['barra', { id: 'barra', nombre: 'Barra', impresora: red('10.0.0.2') }],
    ['postres', { id: 'postres', nombre: 'Postres', impresora: null }],
  ]),
  general: red('10.0.0.9'),
  locales: new Set(['HP']),
}

/**
 * Milliseconds since the epoch, read through ahora. It moves by pasan alone; advancing vitest's
 * fake timers leaves it where it is.
 */
let reloj = 0
let renglones: RenglonDePedido[] = []
let reclamadas = new Map<string, string>()
let impresas: string[] = []
beforeEach(() => {
  // Replacing the variables is enough to start afresh, because the closures made in encender read
  // them on each call and keep no copy.
  reloj = Date.parse('2027-03-07T20:00:00Z')
  renglones = []
  reclamadas = new Map()
  impresas = []
})
const pasan = (segundos: number) => {
  reloj += segundos * 1000
}

/** Sends one dish to these areas. */
function pedir(ronda: string, areas: string[], mas: Partial<RenglonDePedido> = {}): void {
  // The first area becomes the main one and the rest the extra ones. With an empty list the main
  // area is null, so areasDe finds no area and gives the dish to AREA_GENERAL.
  const [work_area_id = null, ...areas_extra] = areas
  // The round's name also serves as line id, batch and product, so two calls with one name make
  // two lines of one round. Fields in mas replace whole values: an override of products or orders
  // has to bring the complete object.
  renglones.push({
    id: ronda,
    order_id: 'pedido',
    batch_id: ronda,
    product_name: ronda,
    quantity: 1,
    notes: null,
    created_at: new Date(reloj).toISOString(),
    recibido_en: null,
    orders: {
      order_number: 'C1-7',
      order_type: 'dine_in',
      table_id: 'mesa',
      status: 'pendiente',
      waiter_id: 'ana',
      customer_name: null,
      notes: null,
      is_takeaway: false,
      restaurant_tables: { table_number: 5 },
    },
    products: { work_area_id, areas_extra, no_va_a_cocina: false },
    ...mas,
  })
}

function memoria() {
  const datos = new Map<string, string>()
  return {
    // A key that was never written gives null, not undefined.
    get: (clave: string) => datos.get(clave) ?? null,
    set: (clave: string, texto: string) => void datos.set(clave, texto),
  }
}

/** A station with the backend's way of giving out parts. */
function encender(equipo = 'caja 1', mas: Partial<OpcionesDeEstacion> = {}) {
  // Each call without an almacen in mas gets an empty one, which makes it a till with no past.
  const estacion = crearEstacionComandas({
    branchId: 'centro',
    almacen: memoria(),
    // A function rather than a value, so that a test can switch areas while the station runs.
    config: () => config,
    // The arrival time wins over the time of ordering, so a late order is still found by a station
    // that asks for recent lines. The times are compared as text, which follows their order as
    // long as both sides have the same ISO form in UTC.
    cargar: async (desde) =>
      renglones.filter(({ created_at, recibido_en }) => (recibido_en ?? created_at) >= desde),
    releer: async (ronda) => renglones.filter(({ batch_id }) => batch_id === ronda),
    meseros: async () => new Map([['ana', 'Ana Ruiz']]),
    // The first to ask for a part gets it, and later calls hear 'no', even from the same till.
    // Nothing is awaited between the check and the entry, so two stations that ask at once cannot
    // both get 'si'.
    async reclamar(ronda, area) {
      const parte = `${ronda}:${area}`
      if (reclamadas.has(parte)) return 'no'
      reclamadas.set(parte, equipo)
      return 'si'
    },
    confirmar: async () => undefined,
    async imprimir(comanda, destino) {
      const platillos = comanda.items.map(({ nombre }) => nombre).join(', ')
      impresas.push(
        `${destino} ${comanda.area ?? '-'}: ${platillos}${comanda.nota ? ` (${comanda.nota})` : ''}`,
      )
      return { ok: true }
    },
    ahora: () => reloj,
    ...mas,
  })
  return {
    ...estacion,
    // Looks for rounds and then waits until the printing it started has ended. Tests that need a
    // ticket still at its printer call revisar alone.
    async mirar() {
      await estacion.revisar()
      await estacion.terminar()
    },
  }
}

test('two tills print every part of a round once, each on the printer of its area', async () => {
  const cajas = [encender('caja 1'), encender('caja 2')]
  // The stations are running before the orders exist, and the second that passes next makes the
  // orders newer than their start. Rounds from before the start would be listed instead of
  // printed.
  await Promise.all(cajas.map((caja) => caja.mirar()))
  pasan(1)
  pedir('taco', ['cocina'])
  pedir('taco', ['barra', 'cocina'])
  pedir('flan', ['postres'])
  // No area 'cerrada' is in config, so areasDe drops it and the general printer takes the dish.
  // The cutlery below has no area either, but no_va_a_cocina makes areasDe return nothing, so it
  // gets no paper.
  pedir('pan', ['cerrada'])
  pedir('cubiertos', [], { products: { work_area_id: null, areas_extra: null, no_va_a_cocina: true } })
  pedir('nada', ['cocina'], { quantity: 0 })
  // Four looks at once, two per till, compete for the same parts. The papers are sorted before
  // comparing since their order is no part of the rule.
  await Promise.all(cajas.flatMap((caja) => [caja.mirar(), caja.mirar()]))
  expect(impresas.toSorted()).toEqual([
    'red:10.0.0.1:9100 Cocina: taco, taco',
    'red:10.0.0.2:9100 Barra: taco',
    'red:10.0.0.9:9100 -: pan',
    'red:10.0.0.9:9100 Postres: flan (Postres sin impresora: salió en la general)',
  ])
  // Whichever till printed it, the first ticket will do: the lines belong to the same order, table
  // and waiter.
  const [comanda] = cajas.flatMap((caja) => caja.recientes()).map((reciente) => reciente.comanda)
  expect(comanda).toMatchObject({ folio: 'C1-7', tipo: 'mesa', mesa: '5', mesero: 'Ana Ruiz' })
})

test('a till that is opened because nobody prints lists what has waited, and prints what comes from then on', async () => {
  // When the till opens, this round is 7800 seconds old and no longer listed, while 'de antes' is
  // 600 seconds old and is. The one claimed by caja 2 is left out despite the same age.
  pedir('de la mañana', ['cocina'])
  pasan(7200)
  pedir('de otra caja', ['cocina'])
  reclamadas.set('de otra caja:cocina', 'caja 2')
  pedir('de antes', ['cocina'])
  pasan(600)
  const caja = encender()
  pasan(1)
  pedir('recién', ['cocina'])
  await caja.mirar()
  expect(impresas).toEqual(['red:10.0.0.1:9100 Cocina: recién'])
  expect(caja.recientes().filter(({ ok }) => !ok)).toMatchObject([{ clave: 'de antes:cocina' }])
})

test('after a short pause a station prints what came meanwhile, after a long one it only lists it', async () => {
  const almacen = memoria()
  await encender('caja', { almacen }).mirar()
  pasan(600)
  pedir('pendiente', ['cocina'])
  pasan(60)
  // The round came 60 seconds before this reload and 600 after the last look, which still counts
  // as a short pause.
  await encender('caja', { almacen }).mirar()
  expect(impresas).toHaveLength(1)

  pasan(1200)
  pedir('de otra caja', ['cocina'])
  reclamadas.set('de otra caja:cocina', 'caja 2')
  pedir('perdida', ['cocina', 'barra'])
  // A missed ticket is listed with the time its round arrived, not the time the station found it.
  const llego = new Date(reloj).toISOString()
  pasan(1)
  // Neither the backend's hiccup nor a reload makes old rounds new.
  await encender('caja', { almacen, reclamar: async () => 'error' }).mirar()
  const caja = encender('caja', { almacen })
  await caja.mirar()
  pasan(1)
  pedir('nueva', ['cocina'])
  await caja.mirar()
  // The first paper is 'pendiente' from the short pause, hence the slice.
  expect(impresas.slice(1)).toEqual(['red:10.0.0.1:9100 Cocina: nueva'])
  const fallidas = caja.recientes().filter(({ ok }) => !ok)
  const error = 'Llegó mientras la comandera estaba apagada'
  expect(fallidas.map(({ clave }) => clave).toSorted()).toEqual(['perdida:barra', 'perdida:cocina'])
  expect(fallidas[0]).toMatchObject({ error, en: llego })
  expect(await caja.reimprimir('perdida:barra')).toEqual({ ok: true })
  expect(impresas.at(-1)).toBe('red:10.0.0.2:9100 Barra: perdida')
})

test('what a phone ordered without network is printed when it arrives, unless that is the next day', async () => {
  const caja = encender()
  await caja.mirar()
  const pedidoA = new Date(reloj).toISOString()
  pasan(1200)
  pedir('de ahora', ['cocina'])
  await caja.mirar()
  pasan(1)
  // Ordered at the start and received 1201 seconds later, after a newer round has already been
  // printed. The ticket keeps the time of ordering in creadoEn.
  pedir('de antes', ['cocina'], { created_at: pedidoA, recibido_en: new Date(reloj).toISOString() })
  await caja.mirar()
  expect(impresas).toHaveLength(2)
  expect(caja.recientes()[0]?.comanda.creadoEn).toBe(pedidoA)

  pasan(12 * 3600)
  // The same time of ordering, but now received more than twelve hours after it, so no third paper
  // comes out.
  pedir('de ayer', ['cocina'], { created_at: pedidoA, recibido_en: new Date(reloj).toISOString() })
  await caja.mirar()
  expect(impresas).toHaveLength(2)
})

test('a till that was opened without network and with a fast clock prints all the same', async () => {
  // Two hours ahead while the station is created, then corrected before its first look. The order
  // comes 401 real seconds after opening, so a start time kept from the fast clock would make it
  // look old.
  let adelanto = 7_200_000
  const caja = encender('caja', { ahora: () => reloj + adelanto })
  pasan(1)
  adelanto = 0
  await caja.mirar()
  pasan(400)
  pedir('taco', ['cocina'])
  await caja.mirar()
  expect(impresas).toHaveLength(1)
})

test('what was at the printer when the page ended comes out again, and says that it may be there already', async () => {
  const almacen = memoria()
  // This print never settles, so only revisar may be called on the station; mirar would wait in
  // terminar for ever.
  const caja = encender('caja', { almacen, imprimir: () => new Promise(() => {}) })
  await caja.revisar()
  pasan(1)
  pedir('taco', ['cocina'])
  await caja.revisar()
  await vi.waitFor(() =>
    expect(almacen.get('estacion-comandas:centro')).toContain('"empezadas":["taco:cocina"]'),
  )

  // Reloaded once more before the backend gives the part out again.
  await encender('caja', { almacen, reclamar: async () => 'error' }).mirar()
  const reimpresas: unknown[] = []
  const otra = encender('caja', {
    almacen,
    // Always giving the part out leaves it to the stored list of started tickets to tell a
    // repetition from a first print: taco is marked, pan is not.
    reclamar: async () => 'si',
    async imprimir({ reimpresion }) {
      reimpresas.push(reimpresion)
      return { ok: true }
    },
  })
  await otra.mirar()
  pedir('pan', ['cocina'])
  await otra.mirar()
  expect(reimpresas).toEqual([true, undefined])
})

test('what another till took and never told of comes out here, and says that it may be there already', async () => {
  // Taco uses up the first three answers and pan the fourth. If the extra look in the loop asked
  // for taco again, it would take the last 'si' and pan would hear 'no'.
  const respuestas = ['ocupada', 'ocupada', 'si', 'si'] as const
  let vez = 0
  const reimpresas: unknown[] = []
  const caja = encender('caja 2', {
    reclamar: async () => respuestas[vez++] ?? 'no',
    async imprimir({ reimpresion, nota }) {
      reimpresas.push([reimpresion, nota])
      return { ok: true }
    },
  })
  await caja.mirar()
  pasan(1)
  pedir('taco', ['cocina'])
  for (let i = 0; i < 4; i++) await caja.mirar()
  pedir('pan', ['cocina'])
  await caja.mirar()
  expect(reimpresas).toEqual([
    [true, 'No se supo si ya había salido: revisa que no esté repetida'],
    [undefined, null],
  ])
})

test('a ticket that fails after the station was switched off and on again can still be printed', async () => {
  const almacen = memoria()
  const soltar = Promise.withResolvers<{ ok: false; error: string }>()
  const antes = encender('caja', { almacen, imprimir: () => soltar.promise })
  await antes.revisar()
  pasan(1)
  pedir('taco', ['cocina'])
  await antes.revisar()
  antes.detener()
  // Created while the old station's print is still open. Since the backend answers 'ocupada', the
  // failure can reach this station only through the shared almacen, and the success of the reprint
  // goes back to the old one the same way.
  const despues = encender('caja', { almacen, reclamar: async () => 'ocupada' })
  soltar.resolve({ ok: false, error: 'no contesta' })
  await antes.terminar()
  await despues.mirar()
  expect(despues.recientes()).toMatchObject([{ clave: 'taco:cocina', ok: false }])
  expect(await despues.reimprimir('taco:cocina')).toEqual({ ok: true })
  await antes.revisar()
  expect(antes.recientes()).toMatchObject([{ clave: 'taco:cocina', ok: true }])
})

test('a dish that two areas get from one printer says on both papers that it is the same', async () => {
  const general = red('10.0.0.9')
  const areas = new Map(['Fría', 'Caliente'].map((id) => [id, { id, nombre: id, impresora: general }]))
  const caja = encender('caja', { config: () => ({ ...config, areas }) })
  await caja.mirar()
  pasan(1)
  pedir('combo', ['Fría', 'Caliente'])
  // Both lines carry the same id, yet conRepetidos compares the line objects themselves, so the
  // salad is not named as a repetition. Caliente comes first because the parts are sorted by area
  // name.
  pedir('combo', ['Fría'], { product_name: 'ensalada' })
  await caja.mirar()
  expect(impresas).toEqual([
    'red:10.0.0.9:9100 Caliente: combo (Es lo mismo que sale en la comanda de Fría: combo)',
    'red:10.0.0.9:9100 Fría: combo, ensalada (Es lo mismo que sale en la comanda de Caliente: combo)',
  ])
})

test('what is on paper is not printed again because its area was switched off a moment later', async () => {
  let areas = config.areas
  // The backend knows a part again by its lines, whatever its area is by now.
  const enPapel = new Set<string>()
  // With Barra switched off, café would become a part of AREA_GENERAL with a new key. A claim by
  // area would then grant it a second time, while the line ids are already known.
  const reclamar: OpcionesDeEstacion['reclamar'] = async (_ronda, _area, _avisada, renglones) => {
    if (renglones.every((id) => enPapel.has(id))) return 'no'
    for (const id of renglones) enPapel.add(id)
    return 'si'
  }
  const cajas = ['caja 1', 'caja 2'].map((equipo) =>
    encender(equipo, { config: () => ({ ...config, areas }), reclamar }),
  )
  const mirar = async () => {
    for (const caja of cajas) await caja.mirar()
  }
  await mirar()
  pasan(1)
  pedir('café', ['barra'])
  await mirar()
  areas = new Map([...config.areas].filter(([id]) => id !== 'barra'))
  pasan(1)
  pedir('té', ['barra'])
  await mirar()
  expect(impresas).toEqual(['red:10.0.0.2:9100 Barra: café', 'red:10.0.0.9:9100 -: té'])

  // A till whose change feed is dead hears neither of the round nor of the area.
  let suyas = config.areas
  // Holds its own copy of the areas until ponerAlDia runs. If it split the round by the old copy,
  // agua would come out as Barra on 10.0.0.2.
  const sorda = encender('caja 3', {
    config: () => ({ ...config, areas: suyas }),
    reclamar,
    ponerAlDia: async () => {
      suyas = areas
    },
  })
  await sorda.mirar()
  pasan(1)
  pedir('agua', ['barra'])
  await sorda.revisar(true)
  await mirar()
  expect(impresas.slice(2)).toEqual(['red:10.0.0.9:9100 -: agua'])
})

test('a drink that waits for its printer comes out although its area is switched off and the page reloaded', async () => {
  let areas = new Map([['barra', { id: 'barra', nombre: 'Barra', impresora: instalada }]])
  const equipo = { almacen: memoria(), config: () => ({ ...config, areas }) }
  const caja = encender('caja 1', equipo)
  await caja.mirar()
  pasan(1)
  pedir('pan', [])
  // Shares a round with pan, whose general part is printed at once while this one waits for the
  // EPSON printer. Once Barra is gone it must remain a part of its own, the purpose of sigueAparte
  // in repartirPorArea; merged into the general part, it would count as printed.
  pedir('agua', ['barra'], { batch_id: 'pan' })
  pedir('té', ['barra'])
  await caja.mirar()
  areas = new Map()
  caja.detener()
  const otra = encender('caja 1', equipo)
  await otra.mirar()
  await otra.mirar()
  expect(impresas).toEqual([
    'red:10.0.0.9:9100 -: pan',
    'red:10.0.0.9:9100 -: agua',
    'red:10.0.0.9:9100 -: té',
  ])
})

test('a printer of another computer gets 45 seconds, then the general one prints', async () => {
  const areas = new Map([['cocina', { id: 'cocina', nombre: 'Cocina', impresora: instalada }]])
  const caja = encender('caja 1', { config: () => ({ ...config, areas }) })
  await caja.mirar()
  pasan(1)
  pedir('taco', ['cocina'])
  await caja.mirar()
  pasan(44)
  // Later rounds must not make it forget the one that waits.
  for (let i = 0; i < 9; i++) {
    pedir(`pan ${i}`, [])
    pasan(60)
  }
  await caja.mirar()
  // Sorting puts 'Cocina' after the dash of the nine general tickets, so the last entry is the one
  // that waited.
  expect(impresas.toSorted().at(-1)).toBe(
    'red:10.0.0.9:9100 Cocina: taco (La impresora de Cocina no contestó: salió en la general)',
  )
  expect(impresas).toHaveLength(10)
})

test('a round that the backend could not give out is asked for again, however many came after it', async () => {
  let caido = true
  const caja = encender('caja', { reclamar: async () => (caido ? 'error' : 'si') })
  await caja.mirar()
  pasan(1)
  pedir('primera', ['cocina'])
  await caja.mirar()
  for (let i = 0; i < 10; i++) {
    pasan(60)
    pedir(`otra ${i}`, ['barra'])
    await caja.mirar()
  }
  caido = false
  await caja.mirar()
  // The first round and the ten later ones, with the oldest printed first.
  expect(impresas).toHaveLength(11)
  expect(impresas[0]).toContain('primera')
})

test('a printer that does not answer holds up no other, and its ticket can be printed again', async () => {
  const soltar = Promise.withResolvers<void>()
  const alTerminar = vi.fn()
  const confirmar = vi.fn(async () => undefined)
  let apagada = true
  const caja = encender('caja', {
    alTerminar,
    confirmar,
    async imprimir(comanda, destino) {
      if (apagada && comanda.area === 'Cocina') {
        await soltar.promise
        return { ok: false, error: 'no contesta' }
      }
      impresas.push(`${destino}${comanda.reimpresion ? ' otra vez' : ''}`)
      return { ok: true }
    },
  })
  expect(await caja.reimprimir()).toEqual({
    ok: false,
    error: 'No hay comandas recientes para reimprimir.',
  })
  await caja.mirar()
  for (const ronda of ['una', 'dos']) {
    pasan(1)
    pedir(ronda, ['cocina', 'barra'])
    // Returns while Cocina is still stuck, so the second round can reach Barra's printer before
    // the first one is finished.
    await caja.revisar()
  }
  await vi.waitFor(() => expect(impresas).toEqual(['red:10.0.0.2:9100', 'red:10.0.0.2:9100']))
  soltar.resolve()
  await caja.terminar()
  expect(confirmar).toHaveBeenCalledWith('una', 'cocina', { ok: false, error: 'no contesta' })
  // Two rounds of two parts each, with failures counted like successes.
  expect(alTerminar).toHaveBeenCalledTimes(4)

  apagada = false
  await caja.reimprimir('una:cocina')
  await caja.reimprimir('una:cocina')
  // A cook puts aside what says that it is a repetition: the first paper of a round does not.
  expect(impresas.slice(-2)).toEqual(['red:10.0.0.1:9100', 'red:10.0.0.1:9100 otra vez'])
  expect(
    caja
      .recientes()
      .filter(({ ok }) => !ok)
      .map(({ clave }) => clave),
  ).toEqual(['dos:cocina'])
})

test('what was cancelled while its printer was off is not printed, neither by itself nor by hand', async () => {
  const soltar = Promise.withResolvers<void>()
  let apagada = true
  const releer = vi.fn(async (ronda: string) => renglones.filter(({ batch_id }) => batch_id === ronda))
  const alCancelar = vi.fn()
  const caja = encender('caja', {
    releer,
    alCancelar,
    async imprimir({ items, indicaciones }) {
      if (apagada) {
        await soltar.promise
        return { ok: false, error: 'no contesta' }
      }
      impresas.push([...items.map(({ cantidad, nombre }) => `${cantidad} ${nombre}`), indicaciones].join())
      return { ok: true }
    },
  })
  await caja.mirar()
  pasan(1)
  for (const ronda of ['primera', 'en fila', 'otra mesa']) pedir(ronda, ['cocina'])
  pedir('otra mesa', ['cocina'], { product_name: 'flan' })
  await caja.revisar()
  // Puts new line objects in place of the old ones, so lines the station already holds do not
  // change with them; it has to read again to learn of a cancellation.
  const cambiar = (ronda: string, cambios: (renglon: RenglonDePedido) => Partial<RenglonDePedido>) => {
    renglones = renglones.map((uno) => (uno.batch_id === ronda ? { ...uno, ...cambios(uno) } : uno))
  }
  const cancelado = ({ orders }: RenglonDePedido) => ({
    orders: orders && { ...orders, status: 'cancelado' },
  })
  cambiar('primera', cancelado)
  cambiar('en fila', cancelado)
  pasan(60)
  soltar.resolve()
  await caja.terminar()
  const recientes = caja.recientes().map(({ clave }) => clave)
  // 'primera' was at the printer when it was cancelled and failed there, so it stays listed. 'en
  // fila' was still waiting its turn and disappears.
  expect(recientes.toSorted()).toEqual(['otra mesa:cocina', 'primera:cocina'])

  apagada = false
  const error = 'Se canceló: ya no hay nada que preparar'
  expect(await caja.reimprimir('primera:cocina')).toEqual({ ok: false, error })
  cambiar('otra mesa', ({ product_name, orders }) => ({
    quantity: product_name === 'flan' ? 0 : 3,
    orders: orders && { ...orders, notes: 'Sin sal' },
  }))
  expect(await caja.reimprimir('otra mesa:cocina')).toEqual({ ok: true })
  // With no way to read the round again, the station prints the lines it has, so the cancelled
  // 'primera' does come out. This failure lasts to the end of the test, so later cancellations
  // arrive through cargar.
  releer.mockRejectedValue(new Error('sin red'))
  await caja.reimprimir('primera:cocina')
  expect(impresas).toEqual(['3 otra mesa,Sin sal', '1 primera,'])

  // Only what is on paper has to be called back, and once, however many tickets have come out since.
  expect(alCancelar).not.toHaveBeenCalled()
  for (let i = 0; i < 12; i++) pedir(`ronda ${i}`, ['cocina'])
  await caja.mirar()
  cambiar('otra mesa', cancelado)
  await caja.mirar()
  // A second look with nothing changed, to show that a cancellation is reported once.
  await caja.mirar()
  expect(alCancelar.mock.calls.map(([{ items }]) => items[0].nombre)).toEqual(['primera', 'otra mesa'])
})

test('what a dead line has held back comes out no faster than the register takes it', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const caja = encender()
  // revisar instead of mirar: terminar would wait for tickets held back by timers, and those move
  // only when the test advances them.
  await caja.revisar()
  pasan(1)
  for (let i = 0; i < 30; i++) pedir(`ronda ${i}`, ['cocina'])
  await caja.revisar()
  await vi.advanceTimersByTimeAsync(5_000)
  // Six papers in the first five seconds and the other 24 in the next five.
  expect(impresas).toHaveLength(6)
  await vi.advanceTimersByTimeAsync(5_000)
  expect(impresas).toHaveLength(30)
})

test('a till that has forgotten in a power cut what is on paper prints what is new at once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const caja = encender()
  await caja.revisar()
  pasan(1)
  for (let i = 0; i < 60; i++) {
    pedir(`impresa ${i}`, ['cocina'])
    // These sixty claims are refused and put nothing on paper, so they must not use up the pace
    // that holds back real tickets.
    reclamadas.set(`impresa ${i}:cocina`, 'caja 2')
  }
  pedir('nueva', ['cocina'])
  await caja.revisar()
  await vi.advanceTimersByTimeAsync(100)
  expect(impresas).toHaveLength(1)
})

test('what did not come out stays on the list until it is printed or too old to matter', async () => {
  let apagada = true
  const almacen = memoria()
  const imprimir = async () =>
    apagada ? { ok: false as const, error: 'no contesta' } : { ok: true as const }
  const caja = encender('caja', { almacen, imprimir })
  await caja.mirar()
  for (let i = 0; i < 40; i++) {
    apagada = i < 15
    pasan(1)
    pedir(`ronda ${i}`, ['cocina'])
    await caja.mirar()
  }
  const fallidas = () => caja.recientes().filter(({ ok }) => !ok)
  // The 15 failures plus the latest 12 of the 25 printed tickets: successes are capped, failures
  // are not.
  expect([caja.recientes().length, fallidas().length]).toEqual([27, 15])
  await caja.reimprimir('ronda 0:cocina')
  expect(fallidas()).toHaveLength(14)
  pasan(4 * 3600)
  // Four hours later the remaining 14 failures have dropped out, and the 12 printed ones are still
  // there.
  expect(encender('caja', { almacen }).recientes()).toHaveLength(12)
})

test('tabs of one till print a ticket once, and none forgets what did not come out of another', async () => {
  const almacen = memoria()
  let apagada = true
  const imprimir = vi.fn(async () =>
    apagada ? { ok: false as const, error: 'no contesta' } : { ok: true as const },
  )
  // The backend gives a part out again while it has not heard how the first print went.
  const abrir = () => encender('caja', { almacen, imprimir, reclamar: async () => 'si' })
  const [una, otra] = [abrir(), abrir()]
  await una.mirar()
  await otra.mirar()
  pasan(1)
  pedir('taco', ['cocina'])
  await una.mirar()
  await otra.mirar()
  expect(imprimir).toHaveBeenCalledTimes(1)
  expect(abrir().recientes()).toMatchObject([{ clave: 'taco:cocina', ok: false }])

  apagada = false
  expect(await otra.reimprimir()).toEqual({ ok: true })
  await una.mirar()
  expect([una, otra].map((pestana) => pestana.recientes().map(({ ok }) => ok))).toEqual([[true], [true]])

  // Forgets the calls so far but keeps the implementation, so the 15 below are new prints.
  imprimir.mockClear()
  for (let i = 0; i < 15; i++) pedir(`ronda ${i}`, ['cocina'])
  await una.mirar()
  await otra.mirar()
  expect([imprimir.mock.calls.length, otra.recientes().length]).toEqual([15, 12])
})

test('where the general printer is of no use, another one prints, after the other tills had their time', async () => {
  const sinGeneral = { ...config, general: null }
  const lejos = { ...config, general: instalada }
  const cocina = encender('caja 1', { config: () => lejos })
  await cocina.mirar()
  pasan(1)
  pedir('pan', [])
  pedir('flan', ['postres'])
  await cocina.mirar()
  // Nothing is claimed while the till waits, which leaves the part free for a computer that does
  // have the general printer.
  expect([impresas, reclamadas.has(`pan:${AREA_GENERAL}`)]).toEqual([[], false])
  pasan(45)
  await cocina.mirar()
  // impresoraDeRelevo finds the general printer unusable from here and takes the first area whose
  // printer works, Cocina. Postres has no printer of its own, so its note says that instead of
  // blaming the general one.
  expect(impresas).toEqual([
    'red:10.0.0.1:9100 -: pan (La impresora general no contestó: salió en la de Cocina)',
    'red:10.0.0.1:9100 Postres: flan (Postres sin impresora: salió en la de Cocina)',
  ])
  expect(avisosEstacion(sinGeneral)).toEqual([
    'Postres: sin impresora, usa la general (que no está en esta computadora)',
    'Sin impresora general: lo que no tiene área tarda en salir, y en otra impresora',
  ])
  expect(avisosEstacion({ ...config, general: instalada }).at(-1)).toBe(
    'La impresora general no está instalada en esta computadora',
  )
})
