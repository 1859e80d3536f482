/*
 * Checks the queue of till operations from capture to clean-up: what each operation waits for,
 * what a drain sends or holds back, how long finished ones stay, and what the store keeps between
 * pages and tabs. A test usually captures operations with `capturar`, drains them through the
 * pretended backend of `fingirEmisor`, and then looks at the ids that were sent and the states
 * that are left. Clock and store are shared variables, set anew before each test; time passes only
 * where a test adds to `ahora`. The test with two tabs leaves both aside and runs on a pretended
 * IndexedDB.
 */
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { AlmacenEnMemoria } from '@/core/local/AlmacenEnMemoria.ts'
import { AlmacenIndexado } from '@/core/local/AlmacenIndexado.ts'
import { ColaOperaciones } from '@/pos/cola/ColaOperaciones.ts'
import { contarCola, pedidosOfflinePendientes, tieneOperacionesPendientes } from '@/pos/cola/consultasCola.ts'
import { cadenaDependientes, type OperacionNueva } from '@/pos/cola/dependencias.ts'
import { drenarCola } from '@/pos/cola/drenarCola.ts'
import type { EmisorCola, ResultadoEnvio } from '@/pos/cola/emisor.ts'
import { esperaReintento } from '@/pos/cola/esperas.ts'
import { GeneradorFolios } from '@/pos/cola/GeneradorFolios.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { apertura, cancelacion, cobro, pedido, retiro, ronda } from '@/pos/cola/pruebas/operaciones.ts'

const HORA = 3_600_000
let ahora = 0
const reloj = () => ahora
let almacen = new AlmacenEnMemoria()
/**
 * Reads `almacen` at the moment of the call, so a second queue opened within a test finds what the
 * first one stored, as a reloaded page would.
 */
const abrirCola = () => new ColaOperaciones(almacen, 'cola:ana:centro', reloj)

beforeEach(() => {
  ahora = Date.parse('2027-01-01T20:00:00Z')
  almacen = new AlmacenEnMemoria()
})

/** Captures the operations a second apart, named after their place: '1', '2'… */
async function capturar(cola: ColaOperaciones, ...nuevas: OperacionNueva[]): Promise<void> {
  // One after the other: dependencies are worked out at capture, from what the queue already
  // holds, so the order of the arguments matters.
  for (const nueva of nuevas) {
    ahora += 1000
    // The id comes from the present length, so the literals '1', '2' in the tests hold only while
    // nothing has left the queue.
    await cola.encolar(nueva, { op_id: String(cola.ops.length + 1) })
  }
}

/** A backend that answers by `op_id`, `ok` where nothing is said, and tells what it was sent. */
function fingirEmisor(respuestas: Record<string, ResultadoEnvio> = {}) {
  const enviadas: OperacionCola[] = []
  const emisor = {
    enviar: vi.fn(async (op: OperacionCola) => {
      enviadas.push(op)
      return respuestas[op.op_id] ?? { tipo: 'ok' as const }
    }),
    registrarConflicto: vi.fn(async (op: OperacionCola): Promise<string | null> => `conflicto-${op.op_id}`),
  } satisfies EmisorCola
  // `ids` is a function because the list grows with each drain; a test can ask again later.
  return { emisor, enviadas, ids: () => enviadas.map(({ op_id }) => op_id) }
}

const estados = (cola: ColaOperaciones) => cola.ops.map(({ estado }) => estado).join(' ')

describe('what waits for what', () => {
  // Only the last operation of each row is checked. In the row of the charge for A and C, it waits
  // for the session (1), order A (2) and the void in C (4), but not for order B (3), which changes
  // nothing in what is owed.
  test.each<[string, OperacionNueva[], string[]]>([
    ['a round for an order that the backend knows', [ronda('A', 'a')], []],
    ['a second round: for the order, not for the first', [pedido('A'), ronda('A'), ronda('A')], ['1']],
    ['a void: for its line and its order', [pedido('A'), ronda('A', 'x'), cancelacion('A', 'x')], ['1', '2']],
    [
      'a further void: for those of its order',
      [cancelacion('A', 'x'), cancelacion('B', 'y'), cancelacion('A', 'z')],
      ['1'],
    ],
    ['a withdrawal: for its session', [apertura('caja'), retiro('caja')], ['1']],
    [
      'a charge: for all that changes what is owed, and for its session',
      [apertura('caja'), pedido('A'), pedido('B'), cancelacion('C', 'x'), cobro(['A', 'C'])],
      ['1', '2', '4'],
    ],
  ])('%s', async (_caso, operaciones, esperadas) => {
    const cola = abrirCola()
    await capturar(cola, ...operaciones)
    expect(cola.ops.at(-1)?.depende_de).toEqual(esperadas)
  })

  test('what its screen was sending does not wait for itself once the queue has it', async () => {
    const cola = abrirCola()
    await cola.encolar(cancelacion('A', 'x'), { op_id: '1', estado: 'directo' })
    // The same `op_id` again: the void finds its own `directo` entry for the same line, which must
    // not count as an earlier void of order A, or it could never be sent.
    expect(await cola.encolar(cancelacion('A', 'x'), { op_id: '1' })).toMatchObject({ depende_de: [] })
  })

  test('who pays for a dish whose void was refused does not wait for that void', async () => {
    const cola = abrirCola()
    await capturar(cola, cancelacion('A', 'x'))
    await cola.actualizar('1', { estado: 'rechazado' })
    await capturar(cola, cancelacion('A', 'x'), cobro(['A']))
    // The second void and the charge skip the refused '1', which would hold them until a person
    // settled it. The charge still waits for '2', the void that can yet arrive.
    expect(cola.ops.map(({ depende_de }) => depende_de)).toEqual([[], [], ['2']])
  })

  test('a refusal holds back its whole chain, and nothing else', async () => {
    const cola = abrirCola()
    await capturar(cola, pedido('A', 'x'), ronda('A'), cobro(['A']), pedido('B'), cobro(['B']))
    const { emisor, ids } = fingirEmisor({ 1: { tipo: 'rechazo', error: 'No hay mesa' } })
    // Order A is refused, so its round (2) and its charge (3) stay; order B (4) and its charge (5)
    // go through, which makes two sent and one refused.
    expect(await drenarCola(cola, emisor, reloj)).toMatchObject({ enviadas: 2, rechazadas: 1 })

    expect(ids()).toEqual(['1', '4', '5'])
    expect(estados(cola)).toBe('rechazado pendiente pendiente hecho hecho')
    // The two that are held back count among the pending as well, so the figures overlap and don't
    // add up to the length of the queue.
    expect(contarCola(cola.ops)).toEqual({ pendientes: 2, rechazados: 1, bloqueados: 2 })
    expect([...cadenaDependientes(cola.ops, '1')]).toEqual(['1', '2', '3'])
    expect(tieneOperacionesPendientes(cola.ops, ['A'])).toBe(true)
    expect(tieneOperacionesPendientes(cola.ops, ['B', null])).toBe(false)

    // Once the refused order is removed, its id in `depende_de` no longer holds anything back. The
    // first three sendings belong to the drain before, hence the slice.
    await cola.quitar(['1'])
    await drenarCola(cola, emisor, reloj)
    expect(ids().slice(3)).toEqual(['2', '3'])
  })
})

describe('sending', () => {
  test("the backend's ids replace the device's in all that follows", async () => {
    const cola = abrirCola()
    await capturar(cola, pedido('A', 'x'), cobro(['A']))
    expect([...pedidosOfflinePendientes(cola.ops)]).toEqual(['A'])
    // Only A gets a new id. An id that comes back unchanged (x) or empty (y) must not enter the
    // map, and 'caja', for which there is none, is sent as it was.
    const { emisor, enviadas } = fingirEmisor({ 1: { tipo: 'ok', ids: { A: 'suyo', x: 'x', y: '' } } })
    await drenarCola(cola, emisor, reloj)
    expect(enviadas[1]?.payload).toMatchObject({ order_ids: ['suyo'], session_id: 'caja' })
    expect(cola.mapa).toEqual({ A: 'suyo' })
  })

  test('without network everything waits behind the first one, longer each time', async () => {
    const cola = abrirCola()
    await capturar(cola, pedido('A'), pedido('B'))
    const { emisor, ids } = fingirEmisor({ 1: { tipo: 'red', error: 'Failed to fetch' } })
    const resumen = await drenarCola(cola, emisor, reloj)
    expect(resumen).toMatchObject({ sinRed: true, proximoIntento: ahora + 2000 })
    // The time has not come yet, so nothing is sent, and the drain still tells when to try again.
    expect(await drenarCola(cola, emisor, reloj)).toMatchObject({ enviadas: 0, proximoIntento: ahora + 2000 })
    expect(ids()).toEqual(['1'])
    // The wait doubles from two seconds; the sixth would be 64,000 and is cut to a minute.
    expect([1, 2, 3, 4, 5, 6, 7].map(esperaReintento)).toEqual([
      2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000,
    ])

    // Somebody sets the clock right: three hours back.
    ahora -= 3 * HORA
    // The stored time for the next attempt now lies three hours and two seconds ahead, more than
    // any such wait lasts. The queue must send at once instead of standing still until then.
    await drenarCola(cola, emisor, reloj)
    expect(ids()).toEqual(['1', '1'])
  })

  test('a lockout of PINs holds back only what needs one', async () => {
    const cola = abrirCola()
    await capturar(cola, cancelacion('A', 'x'), cobro(['B']), cobro(['A']))
    const { emisor, ids } = fingirEmisor({
      1: { tipo: 'esperar', error: 'Demasiados intentos', esperaMs: 600_000 },
    })
    const { proximoIntento } = await drenarCola(cola, emisor, reloj)
    // The charge for B goes although it was captured after the void. The charge for A stays,
    // because it depends on that void.
    expect(ids()).toEqual(['1', '2'])
    expect(proximoIntento).toBe(ahora + 600_000)
  })

  test('a refusal goes on record, later when the network goes in between', async () => {
    const cola = abrirCola()
    await capturar(cola, pedido('A'))
    const { emisor } = fingirEmisor({ 1: { tipo: 'rechazo', error: 'No hay mesa' } })
    // Fails once only, so the refusal stands while its record is still owed.
    emisor.registrarConflicto.mockRejectedValueOnce(new Error('Failed to fetch'))
    await drenarCola(cola, emisor, reloj)
    expect(cola.ops[0]).toMatchObject({ estado: 'rechazado', conflicto_pendiente: true })

    await drenarCola(cola, emisor, reloj)
    expect(cola.ops[0]).toMatchObject({ conflicto_id: 'conflicto-1', conflicto_pendiente: false })
    expect(emisor.registrarConflicto).toHaveBeenLastCalledWith(
      cola.ops[0] && expect.anything(),
      'No hay mesa',
    )
    // The second drain made up for the record alone; the refused order was not sent again.
    expect(emisor.enviar).toHaveBeenCalledOnce()
  })

  test('what has arrived is kept for six hours, and stays as it is', async () => {
    const cola = abrirCola()
    await capturar(cola, pedido('A'))
    await drenarCola(cola, fingirEmisor().emisor, reloj)
    expect(await cola.actualizar('1', { estado: 'pendiente' })).toBeNull()
    // Exactly six hours is still within the limit; the millisecond added below is what removes it.
    ahora += 6 * HORA
    await cola.limpiar()
    expect(estados(cola)).toBe('hecho')
    ahora += 1
    await cola.limpiar()
    expect(cola.ops).toEqual([])
  })

  test('what did not have to wait is gone after a quarter of an hour, and nothing else with it', async () => {
    const cola = abrirCola()
    await capturar(cola, pedido('A'), pedido('B'))
    await drenarCola(cola, fingirEmisor({ 2: { tipo: 'red', error: 'Failed to fetch' } }).emisor, reloj)
    // Captured as already done, so it never waited in the queue and gets the short stay.
    await cola.encolar(pedido('C'), { op_id: 'directa', estado: 'hecho' })
    ahora += HORA / 4
    await cola.encolar(pedido('D'), { op_id: 'otra', estado: 'hecho' })
    expect(cola.ops.map(({ op_id }) => op_id)).toEqual(['1', '2', 'directa', 'otra'])
    ahora += 1
    await cola.encolar(pedido('E'), { op_id: 'sin red' })
    await cola.encolar(pedido('F'), { op_id: 'ultima', estado: 'hecho' })
    // 'directa' is now a millisecond over its quarter of an hour. '1' went through the queue and
    // has six hours, '2' is still unsent, and 'otra' is only a millisecond old.
    expect(cola.ops.map(({ op_id }) => op_id)).toEqual(['1', '2', 'otra', 'sin red', 'ultima'])
  })
})

describe('the store', () => {
  test('a page that was closed while it was sending sends again', async () => {
    const cola = abrirCola()
    await capturar(cola, pedido('A'))
    // Leaves the stored state that a page closed in the middle of a sending would leave.
    await cola.actualizar('1', { estado: 'enviando' })
    const despues = abrirCola()
    await despues.cargar()
    expect(estados(despues)).toBe('pendiente')
  })

  test('what could not be written is neither shown nor in the way of what follows', async () => {
    const cola = abrirCola()
    vi.spyOn(almacen, 'cambiar').mockRejectedValueOnce(new Error('disco lleno'))
    await expect(cola.encolar(pedido('A'))).rejects.toThrow('disco lleno')
    expect(cola.ops).toEqual([])
    await cola.encolar(pedido('B'))
    // Number 1 goes to B: the failed capture used none up.
    expect(cola.ops).toMatchObject([{ secuencia: 1, payload: { order_id: 'B' } }])
  })

  test('a queue that could not be read is read again', async () => {
    await capturar(abrirCola(), pedido('A'))
    const consola = vi.spyOn(console, 'error').mockReturnValue()
    vi.spyOn(almacen, 'get').mockRejectedValueOnce(new Error('bloqueada'))
    const cola = abrirCola()
    await expect(cola.cargar()).rejects.toThrow('bloqueada')
    expect(consola).toHaveBeenCalledWith('[cola] no se pudo leer la cola', expect.anything())
    // The failed reading must not be remembered as the result, or the queue would stay unusable
    // until the page was reloaded.
    await cola.cargar()
    expect(cola.ops).toHaveLength(1)
  })

  test('two tabs lose nothing of each other, and draw no number twice', async () => {
    vi.stubGlobal('indexedDB', new IDBFactory())
    const pestanas = [new AlmacenIndexado(), new AlmacenIndexado()]
    const [una, otra] = pestanas.map((propio) => new ColaOperaciones(propio, 'cola:ana:centro')) as [
      ColaOperaciones,
      ColaOperaciones,
    ]
    await Promise.all([una.cargar(), otra.cargar()])
    // A and C go through one tab, B and D through the other, all at once. Numbers 1 to 4 without a
    // gap show that each is drawn from the store and not from a tab's own copy.
    await Promise.all(['A', 'B', 'C', 'D'].map((id, lugar) => (lugar % 2 ? una : otra).encolar(pedido(id))))
    // Each queue hears what the other one stored.
    await vi.waitFor(() => {
      for (const cola of [una, otra]) {
        expect(cola.ops.map(({ secuencia }) => secuencia)).toEqual([1, 2, 3, 4])
      }
    })

    // A new generator for each folio, so the count can only come from the store that the tabs
    // share.
    const folios = await Promise.all(
      [0, 1, 0, 1].map((lugar) => new GeneradorFolios(pestanas[lugar]).siguiente('centro', 'C')),
    )
    expect(folios.sort()).toEqual(['C-0001', 'C-0002', 'C-0003', 'C-0004'])
    // The stored value is the last number given. Four digits are a minimum: 9999 is followed by
    // 10000, not cut short.
    await pestanas[0]?.set('folio:centro:C', 9999)
    expect(await new GeneradorFolios(pestanas[1]).siguiente('centro', 'C')).toBe('C-10000')
    vi.unstubAllGlobals()
  })
})
