// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { marcarEnLinea } from '@/core/conexion/conexion.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { guardarSesionCaja } from '@/core/local/sesionCajaGuardada.ts'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { dondeFaltaDeOtros, leerCobrosDeOtros, leerDeOtros } from '@/pos/cola/deOtros.ts'
import { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { hacer } from '@/pos/cola/hacer.ts'
import { apertura, cobro, type pedido, retiro, ronda } from '@/pos/cola/pruebas/operaciones.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { anotarRondaImpresa } from '@/printing/estacion/rondasDeEsteEquipo.ts'

/**
 * A 400 with a body is an answer of the backend, so the operation ends as rechazado instead of
 * waiting for the network. The hint tells a retry what to change, as with pedido_cerrado and
 * caja_cerrada below.
 */
const rechazo = (message: string, hint?: string) =>
  Response.json({ code: 'P0001', message, hint }, { status: 400 })
/**
 * Set by abrirCaja and closed after each test, so a test has to call abrirCaja before it uses
 * this.
 */
let gestor: GestorSincronizacion

beforeEach(() => {
  // The outage of the test before would go on here, longer each time.
  marcarEnLinea()
  // A run sends nothing unless the signed-in user owns the queue, and abrirCaja opens the queue of
  // ana.
  guardarSesion(sesionDe('ana'))
})
afterEach(async () => {
  gestor.cerrar()
  // The queue is stored under a key of user and branch, which is the same in nearly all tests.
  // Left there, its operations would be loaded and sent by the manager of the next test.
  for (const clave of await almacenLocal().llaves()) await almacenLocal().del(clave)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/**
 * The backend is faked before the manager exists, because its constructor already loads the queue
 * and plans a run. The answers of a test are spread last and so replace the defaults; the result
 * tells which calls were made.
 */
function abrirCaja(respuestas: Parameters<typeof fingirBackend>[0]) {
  const pedidas = fingirBackend({
    health: () => ({}),
    registrar_dispositivo_pos: () => 'C',
    abrir_caja: () => 'suya',
    registrar_retiro: () => 'suyo',
    ...respuestas,
  })
  gestor = new GestorSincronizacion('ana', 'centro')
  return pedidas
}

const estados = () => gestor.cola.ops.map(({ estado }) => estado).join(' ')
/**
 * One after the other, since the dependencies of an operation are worked out from what is queued
 * before it. It resolves once all are stored, not sent, which is why the tests then poll with
 * waitFor.
 */
const capturar = async (...nuevas: ReturnType<typeof pedido>[]) => {
  for (const { tipo, payload } of nuevas) await gestor.encolar(tipo, payload)
}

test('a difference takes the chain out of the queue once all of it is on record', async () => {
  const consola = vi.spyOn(console, 'error').mockReturnValue()
  let registrados = 0
  let falla = true
  abrirCaja({
    abrir_caja: () => rechazo('Sin permiso'),
    // The first call gets conflicto-1 for the refused opening. The second, for the withdrawal, is
    // refused while falla holds; the third then gets conflicto-3.
    registrar_conflicto_sync: () => (registrados++ > 0 && falla ? rechazo('No') : `conflicto-${registrados}`),
    resolver_conflicto_sync: () => rechazo('No'),
  })
  await capturar(apertura('caja'), retiro('caja'))
  await vi.waitFor(() => expect(gestor.cola.ops[0]?.conflicto_id).toBe('conflicto-1'))
  const primera = gestor.cola.ops[0]?.op_id ?? ''

  // The opening has its conflict id already, so the withdrawal is what fails here. Nothing is
  // removed before the whole chain has ids, and both operations stay.
  await expect(gestor.registrarDiferencia(primera)).rejects.toThrow('todo sigue en la cola')
  expect(estados()).toBe('rechazado pendiente')
  expect(consola).toHaveBeenCalledWith('[cola] no se registró el conflicto', expect.anything())

  falla = false
  // resuelto is false because resolver_conflicto_sync refuses, yet the chain leaves the queue:
  // being on record is enough for that.
  expect(await gestor.registrarDiferencia(primera, 'Se anotó a mano')).toEqual({ resuelto: false })
  expect(gestor.cola.ops).toEqual([])
  // One call for the opening and two for the withdrawal. The second attempt reuses the stored id
  // of the opening and does not report it again.
  expect(registrados).toBe(3)
})

test('a refusal that no manager has heard of cannot be discarded', async () => {
  let hayRed = false
  abrirCaja({
    abrir_caja: () => rechazo('Sin permiso'),
    registrar_conflicto_sync: () => {
      if (hayRed) return 'conflicto'
      throw new TypeError('Failed to fetch')
    },
  })
  await capturar(apertura('caja'), retiro('caja'))
  await vi.waitFor(() => expect(estados()).toBe('rechazado pendiente'))
  const primera = gestor.cola.ops[0]?.op_id ?? ''
  await expect(gestor.descartar(primera)).rejects.toThrow('todo sigue en la cola')
  expect(estados()).toBe('rechazado pendiente')

  hayRed = true
  // Just the opening is put on record here; the withdrawal that waits for it is removed along with
  // it.
  await gestor.descartar(primera)
  expect(gestor.cola.ops).toEqual([])
})

/** The browser's locks. They go with a page that ends without a word. */
function fingirCandados(): Set<string> {
  const tomados = new Set<string>()
  const request = async (
    nombre: string,
    { ifAvailable }: LockOptions,
    usar: (libre: object | null) => unknown,
  ) => {
    if (ifAvailable && tomados.has(nombre)) return usar(null)
    tomados.add(nombre)
    try {
      return await usar({})
    } finally {
      tomados.delete(nombre)
    }
  }
  vi.stubGlobal('navigator', { ...navigator, onLine: true, locks: { request } })
  return tomados
}

test('what a page was sending when it ended is taken over by another tab, and not before', async () => {
  const candados = fingirCandados()
  // The first withdrawal never gets an answer, like a page that ends while sending; any later one
  // is accepted.
  abrirCaja({ registrar_retiro: vi.fn(() => 'suyo').mockReturnValueOnce(new Promise(() => {}) as never) })
  void hacer(gestor, retiro('caja'), { porCola: false })
  await vi.waitFor(() => expect(estados()).toBe('directo'))
  // A second manager for the same user and branch plays the other tab, as both work on the same
  // stored queue.
  const otra = new GestorSincronizacion('ana', 'centro')
  await otra.sincronizar()
  expect(otra.cola.ops).toMatchObject([{ estado: 'directo', intentos: 0 }])

  // Emptying the set frees the lock of the sending page, as a browser does when a page is gone.
  // The next run turns the operation from directo into pendiente and sends it at once.
  candados.clear()
  await otra.sincronizar()
  expect(otra.cola.ops).toMatchObject([{ estado: 'hecho', tipo: 'retiro' }])
  otra.cerrar()
})

test('over plain http, where browsers have no locks, a page counts as gone after half a minute', async () => {
  abrirCaja({ registrar_retiro: vi.fn(() => 'suyo').mockReturnValueOnce(new Promise(() => {}) as never) })
  void hacer(gestor, retiro('caja'), { porCola: false })
  await vi.waitFor(() => expect(estados()).toBe('directo'))
  for (const [segundos, estado] of [
    [20, 'directo'],
    [40, 'hecho'],
  ] as const) {
    // The clock of the new manager is set ahead instead of waiting: at 20 seconds the operation is
    // still left to its page, at 40 it is taken over and sent.
    const otra = new GestorSincronizacion('ana', 'centro', () => Date.now() + segundos * 1_000)
    await otra.sincronizar()
    expect(otra.cola.ops).toMatchObject([{ estado }])
    otra.cerrar()
  }
})

test('what was refused while its page was there is left to the page', async () => {
  abrirCaja({
    abrir_caja: () => {
      // The operation is in the queue even while its page sends it, so that it would survive the
      // page. After the refusal the page gets the error and the queue forgets the operation.
      expect(estados()).toBe('directo')
      return rechazo('Sin permiso')
    },
  })
  await expect(hacer(gestor, apertura('otra'), { porCola: false })).rejects.toThrow('Sin permiso')
  expect(gestor.cola.ops).toEqual([])
})

test('nothing is sent in the name of whoever signed in since', async () => {
  const pedidas = abrirCaja({
    abrir_caja: () => {
      // The user changes while the opening is being answered, so the run is already past its own
      // check of who is signed in. The withdrawal counts an attempt and goes back to waiting, but
      // its call never leaves.
      guardarSesion(sesionDe('luis'))
      return 'suya'
    },
  })
  await capturar(apertura('caja'), retiro('caja'))
  await vi.waitFor(() => expect(gestor.cola.ops[1]?.intentos).toBe(1))
  expect(estados()).toBe('hecho pendiente')
  expect(pedidas).not.toContain('registrar_retiro')
})

test('while another tab sends the queue, this one does not', async () => {
  const request = vi.fn(async (_nombre: string, _opciones: object, usar: (candado: null) => unknown) =>
    usar(null),
  )
  vi.stubGlobal('navigator', { ...navigator, onLine: true, locks: { request } })
  const pedidas = abrirCaja({})
  await capturar(apertura('caja'))
  await vi.waitFor(() => expect(request).toHaveBeenCalledOnce())
  // The absence of a call proves something only after the run has ended, so the run is awaited
  // first.
  await gestor.corriendo
  expect(request.mock.calls[0]?.slice(0, 2)).toEqual(['tavrix-cola:ana:centro', { ifAvailable: true }])
  expect(pedidas).not.toContain('abrir_caja')
})

test("a round whose order was charged meanwhile gets an account of its own, and not the next guests' of its table", async () => {
  const pedidos: unknown[] = []
  abrirCaja({
    reclamar_comanda: () => false,
    registrar_conflicto_sync: () => 'conflicto',
    crear_pedido_local: ({ cuerpo }) => {
      const { p_order_id, p_nuevo_order_id, p_table_id, p_cliente } = cuerpo as Record<string, unknown>
      pedidos.push({ p_order_id, p_table_id, p_cliente })
      // An order that exists is refused as closed. Without p_order_id the backend accepts the
      // round under the id that the device chose for a new order.
      return p_order_id ? rechazo('Ya está pagado', 'pedido_cerrado') : { order_id: p_nuevo_order_id }
    },
  })
  const { tipo, payload } = ronda('cobrado', 'flan')
  await capturar({ tipo, payload: { ...payload, table_id: 'mesa', table_number: 5 } } as ReturnType<
    typeof ronda
  >)
  await vi.waitFor(() => expect(gestor.cola.ops[0]?.conflicto_id).toBe('conflicto'))
  await gestor.reintentar(gestor.cola.ops[0]?.op_id ?? '')
  await vi.waitFor(() => expect(estados()).toBe('hecho'))
  // The backend tells the managers if the order has moved to another table.
  expect(pedidos[0]).toMatchObject({ p_order_id: 'cobrado', p_table_id: 'mesa' })
  // The retry drops the order and the table id, which by now may belong to other guests. Table
  // number 5 lives on in the customer name, so that the staff can still find the account.
  expect(pedidos[1]).toMatchObject({ p_order_id: null, p_table_id: null, p_cliente: { nombre: 'Mesa 5' } })
})

test('a charge whose drawer was counted before goes into the one that was opened since', async () => {
  const cajas: unknown[] = []
  abrirCaja({
    registrar_conflicto_sync: () => 'conflicto',
    cobrar_cuenta: ({ cuerpo }) => {
      const { p_session_id } = cuerpo as Record<string, unknown>
      cajas.push(p_session_id)
      return p_session_id === 'vieja' ? rechazo('Ya se cerró', 'caja_cerrada') : { cobrado: 0 }
    },
  })
  await capturar(cobro(['pedido'], 'vieja'))
  await vi.waitFor(() => expect(gestor.cola.ops[0]?.conflicto_id).toBe('conflicto'))
  // Must be stored before the retry, which reads the open drawer of this user and branch and puts
  // its id in place of vieja.
  await guardarSesionCaja('ana', 'centro', { id: 'nueva' } as SesionCaja)
  await gestor.reintentar(gestor.cola.ops[0]?.op_id ?? '')
  await vi.waitFor(() => expect(estados()).toBe('hecho'))
  expect(cajas).toEqual(['vieja', 'nueva'])
})

test('an order whose paper is out waits until the print station can know of it', async () => {
  const pedidas = abrirCaja({
    reclamar_comanda: () => {
      throw new TypeError('Failed to fetch')
    },
  })
  const { tipo, payload } = ronda('mesa', 'flan')
  // The same id goes into the payload as batch_id, which ties the paper to this round. The claim
  // is made before the order is created, so a claim that fails on the network holds the order
  // back.
  anotarRondaImpresa('impresa')
  await gestor.encolar(tipo, { ...payload, batch_id: 'impresa' })
  await vi.waitFor(() => expect(gestor.cola.ops[0]?.intentos).toBe(1))
  expect(estados()).toBe('pendiente')
  expect(pedidas).not.toContain('crear_pedido_local')
})

test('a round that the print station has to print is left to it', async () => {
  const pedidas = abrirCaja({ crear_pedido_local: () => ({ order_id: 'mesa' }) })
  const { tipo, payload } = ronda('mesa', 'flan')
  await gestor.encolar(tipo, { ...payload, imprime_sucursal: true })
  await vi.waitFor(() => expect(estados()).toBe('hecho'))
  expect(pedidas).not.toContain('reclamar_comanda')
})

test('whoever takes a till over learns what the one before could not send, and of nobody else', async () => {
  abrirCaja({ health: () => Promise.reject(new TypeError('Failed to fetch')) })
  // The manager still belongs to ana, so with luis signed in its runs stop before sending, and
  // both operations stay in her queue.
  guardarSesion(sesionDe('luis'))
  await capturar(retiro('caja'), cobro(['mesa 4']))
  expect(await leerDeOtros({ userId: 'luis', branchId: 'centro' })).toMatchObject([
    { tipo: 'retiro' },
    { tipo: 'cobrar' },
  ])
  expect(await leerCobrosDeOtros({ userId: 'luis', branchId: 'centro' })).toMatchObject([
    { payload: { order_ids: ['mesa 4'] } },
  ])
  expect(await leerDeOtros({ userId: 'luis', branchId: 'norte' })).toEqual([])
  // The answer lists branches and leaves out the asker's own queue: luis hears of centro, ana of
  // none.
  expect([await dondeFaltaDeOtros('luis'), await dondeFaltaDeOtros('ana')]).toEqual([['centro'], []])
  expect(await leerDeOtros({ userId: 'ana', branchId: 'centro' })).toEqual([])
})

test('money of somebody who may not send it any more is told to the managers by whoever comes next', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  abrirCaja({
    abrir_caja: () => rechazo('Sin permiso'),
    registrar_conflicto_sync: () => rechazo('Sin permiso'),
  })
  await capturar(apertura('caja'), retiro('caja'), cobro(['mesa 4']))
  // False without a conflict id means that the report itself was refused, so ana cannot tell the
  // managers any more.
  await vi.waitFor(() => expect(gestor.cola.ops[0]?.conflicto_pendiente).toBe(false))
  // Gives the charge the error of a failed sending, to show that it is reported as Sin subir and
  // not as refused.
  await gestor.cola.actualizar(gestor.cola.ops[2]?.op_id ?? '', { error: 'TypeError: Failed to fetch' })
  gestor.cerrar()

  guardarSesion(sesionDe('luis'))
  const avisos: unknown[] = []
  fingirBackend({
    health: () => ({}),
    registrar_conflicto_sync: ({ cuerpo }) => {
      const { p_tipo, p_payload, p_error } = cuerpo as Record<'p_tipo' | 'p_error', string> & {
        p_payload: { capturo: string }
      }
      // push returns the new length, so this notes the report and numbers its conflict in one go.
      // The error is cut at its first colon, which leaves the reason without its details.
      return `conflicto-${avisos.push([p_tipo, p_payload.capturo, p_error.split(':')[0]])}`
    },
  })
  // The constructor by itself starts reporting what others left behind. Closing cancels the
  // planned run but not that report, and the shifted clock decides how long ana has been away.
  const entrar = (horas: number) =>
    new GestorSincronizacion('luis', 'centro', () => Date.now() + horas * 3_600_000).cerrar()
  entrar(0)
  // The other tills would take the money of table 4 again. What else was not refused may still be sent by her, until she
  // has been away for half a day.
  const enSeguida = [
    ['abrir_caja', 'ana', 'Sin permiso'],
    ['cobrar', 'ana', 'Sin subir'],
  ]
  await vi.waitFor(() => expect(avisos).toEqual(enSeguida))
  // Her manager is closed and no longer hears of changes by other tabs, so its queue has to be
  // read again by hand.
  await gestor.cola.releer()
  await vi.waitFor(async () => {
    await gestor.cola.releer()
    expect(gestor.cola.ops.map(({ conflicto_id }) => conflicto_id)).toEqual([
      'conflicto-1',
      undefined,
      'conflicto-2',
    ])
  })
  // After 13 hours the withdrawal is told as well. The opening and the charge already carry
  // conflict ids and are not reported twice.
  entrar(13)
  await vi.waitFor(() => expect(avisos).toEqual([...enSeguida, ['retiro', 'ana', 'Sin subir']]))
})
