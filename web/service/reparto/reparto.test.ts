// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { accesoEntregas } from '@/service/reparto/accesoEntregas.ts'
import { destinoEntrega } from '@/service/reparto/destinoEntrega.ts'
import { cobroEnPuerta, type Entrega, unirPendientes } from '@/service/reparto/Entrega.ts'
import { EnviadorUbicacion } from '@/service/reparto/EnviadorUbicacion.ts'
import { type EstadoPorEnviar, encolarEstado } from '@/service/reparto/EstadoPorEnviar.ts'
import { enviarEstado } from '@/service/reparto/enviarEstado.ts'
import { useColaEntregas } from '@/service/reparto/useColaEntregas.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * Where the fake clock starts in each test. The times expected below are counted from here: a
 * press after twenty minutes carries 21:20.
 */
const HORA = Date.parse('2027-01-01T21:00:00Z')

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: HORA })
})
// The hooks are unmounted while the clock is still the fake one, so that what they clear are the
// timers they have set.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The backend's deliveries, in the test's hands. */
function fingirEntregas(estados: Record<string, string>) {
  // `escritos` collects only changes that went through, `avisados` each attempt to tell the
  // managers, failed ones included.
  const escritos: object[] = []
  const avisados: string[] = []
  let red = true
  const avance = vi
    .spyOn(accesoEntregas, 'actualizarSiAvanza')
    .mockImplementation(async (id, cambios, desde) => {
      // Thrown and not returned, as without a network: enviarEstado has to catch it and keep the
      // press.
      if (!red) throw new TypeError('Failed to fetch')
      // The same condition as in the real query: a row changes only from one of the states in
      // `desde`. An unknown id counts as '', which is in no such list, and so gives 0 rows.
      if (!(desde as readonly string[]).includes(estados[id] ?? '')) return { filas: 0, error: null }
      estados[id] = String(cambios.status)
      escritos.push({ id, ...cambios })
      return { filas: 1, error: null }
    })
  vi.spyOn(accesoEntregas, 'leerEstado').mockImplementation(async (id) => ({
    status: (estados[id] as EstadoPorEnviar['status']) ?? null,
    error: null,
  }))
  vi.spyOn(accesoEntregas, 'avisarEncargado').mockImplementation(async ({ id }, motivo) => {
    avisados.push(`${id} ${motivo}`)
    // The first notice of each test fails and the later ones succeed, so a press that needs the
    // managers has to be sent twice before it may leave the queue.
    return { error: avisados.length === 1 ? { message: 'Otra vez', code: '' } : null }
  })
  return {
    avance,
    escritos,
    avisados,
    poner: (hayRed: boolean) => {
      red = hayRed
    },
  }
}

/** In steps, between which the screen is drawn anew. */
async function pasar(ms: number): Promise<void> {
  // Zero is included, so pasar(0) still makes one step, in which promises that are ready get
  // settled. 600 ms become steps of 500 and 100; 500 ms become 500 and 0.
  for (let queda = ms; queda >= 0; queda -= 500) {
    await act(() => vi.advanceTimersByTimeAsync(Math.min(queda, 500)))
  }
}

/** The driver's screen, as far as it holds the queue. */
function abrirCola(quien = 'yo') {
  const alCambiar = vi.fn()
  const { result, unmount } = renderHook(() => useColaEntregas(quien, alCambiar))
  return {
    alCambiar,
    cerrar: unmount,
    pendientes: () => result.current.pendientes,
    pulsar: (id: string, status: 'en_route' | 'delivered', etiqueta?: string) =>
      act(() => result.current.encolar({ id, status, etiqueta })),
  }
}

describe('what a driver presses', () => {
  test('waits without signal, outlives the page, and arrives once with its own times', async () => {
    const { escritos, poner } = fingirEntregas({ a: 'assigned' })
    poner(false)
    const cola = abrirCola()
    cola.pulsar('a', 'en_route', 'Ana')
    await pasar(20 * 60_000)
    cola.pulsar('a', 'delivered')
    // Ranks below the `delivered` that waits already, so encolarEstado gives back the queue as it
    // was.
    cola.pulsar('a', 'en_route')
    await pasar(0)
    cola.cerrar()
    // The queue is stored under the driver's id: another one on the same phone sees nothing of it.
    expect(abrirCola('otro').pendientes()).toEqual([])

    poner(true)
    const otra = abrirCola()
    // The second press came without a label; "Ana" is taken over from the one it replaced.
    expect(otra.pendientes()).toMatchObject([{ id: 'a', status: 'delivered', etiqueta: 'Ana' }])
    await pasar(0)
    // One write for two presses. It goes from `assigned` straight to `delivered`, and so has to
    // bring the time of the start along.
    expect(escritos).toEqual([
      {
        id: 'a',
        status: 'delivered',
        started_at: '2027-01-01T21:00:00.000Z',
        delivered_at: '2027-01-01T21:20:00.000Z',
      },
    ])
    expect(otra.pendientes()).toEqual([])
    expect(localStorage).toHaveLength(0)
    expect(otra.alCambiar).toHaveBeenCalledOnce()
  })

  // Each row has the state found, the ids handed to alCambiar in each of its calls, and the
  // message to the driver. A delivery that is further along counts as received; a cancelled or
  // vanished one gives an empty list and a message.
  test.each([
    ['delivered', [['a']], undefined],
    ['cancelled', [[]], 'No se guardó (Ana): la entrega fue cancelada.'],
    [undefined, [[]], 'No se guardó (Ana): ya no está asignada a ti.'],
  ])('finds the delivery %s, and never takes it back', async (estado, recibidos, aviso) => {
    const error = vi.spyOn(avisar, 'error').mockImplementation(() => {})
    const { escritos } = fingirEntregas(estado ? { a: estado } : {})
    const cola = abrirCola()
    cola.pulsar('a', 'en_route', 'Ana')
    await pasar(600)
    expect(
      cola.alCambiar.mock.calls.map(([tomados]) => tomados.map(({ id }: EstadoPorEnviar) => id)),
    ).toEqual(recibidos)
    expect([error.mock.calls[0]?.[0], escritos, cola.pendientes()]).toEqual([aviso, [], []])
  })

  test('is told to the managers where the food was handed over, and the order cancelled meanwhile', async () => {
    const { avisados } = fingirEntregas({ a: 'cancelled', b: 'cancelled' })
    const cola = abrirCola()
    cola.pulsar('a', 'delivered')
    cola.pulsar('b', 'en_route')
    await pasar(10_000)
    // Twice for `a`, as the first notice fails. Nothing for `b`: that driver had only set out, so
    // no food or money has changed hands.
    expect(avisados).toEqual(['a cancelada', 'a cancelada'])
    expect(cola.pendientes()).toEqual([])

    // Out of the driver's sight by now.
    const entregada = { id: 'c', status: 'delivered', intentos: 0, siguienteIntento: 0 } as const
    // Either side of the 20 hours in enviarEstado. After 48 hours a vanished delivery counts as
    // arrived, and nobody is told; after one hour it is reported as no longer his.
    const deliveredAt = (horas: number) => new Date(Date.now() - horas * 3_600_000).toISOString()
    await enviarEstado({ ...entregada, deliveredAt: deliveredAt(48) })
    await enviarEstado({ ...entregada, deliveredAt: deliveredAt(1) })
    expect(avisados.slice(2)).toEqual(['c ya_no_es_tuya'])
  })

  test('is given up only after the backend has plainly refused it', async () => {
    const error = vi.spyOn(avisar, 'error').mockImplementation(() => {})
    const { avance } = fingirEntregas({ a: 'assigned' })
    // No row changes, and yet leerEstado still says `assigned`, which is behind `en_route`: that
    // is what enviarEstado counts as a refusal.
    avance.mockResolvedValue({ filas: 0, error: null })
    const cola = abrirCola()
    cola.pulsar('a', 'en_route')
    await pasar(5_000)
    // Attempts fall at 0, 2 and 6 seconds. After 5 there have been two; the third, within the next
    // 2 seconds, reaches MAX_INTENTOS and drops the press.
    expect([avance.mock.calls.length, cola.pendientes().length]).toEqual([2, 1])
    await pasar(2_000)
    expect(cola.pendientes()).toEqual([])
    expect(error).toHaveBeenCalledExactlyOnceWith(
      'No se guardó: el sistema no lo permitió; avisa a la Caja.',
      expect.anything(),
    )
  })

  test('is tried ever more seldom on a road without signal, and at once when somebody looks', async () => {
    const { avance, poner } = fingirEntregas({ a: 'assigned' })
    poner(false)
    const cola = abrirCola()
    await pasar(0)
    const segundos: number[] = []
    // Taken before the mock gets its new implementation, which would otherwise call itself without
    // end.
    const fallar = avance.getMockImplementation()
    avance.mockImplementation((...pedido) => {
      segundos.push(Math.round((Date.now() - HORA) / 1_000))
      return fallar?.(...pedido) as ReturnType<typeof avance>
    })
    cola.pulsar('a', 'en_route')
    await pasar(200_000)
    // The waits double from 2 seconds to 32 and then stay at 60. The next attempt would thus be
    // due at 242, so those at 200 and 205 can only come from the page being looked at.
    expect(segundos).toEqual([0, 2, 6, 14, 30, 62, 122, 182])
    for (const segundo of [200, 205]) {
      document.dispatchEvent(new Event('visibilitychange'))
      await pasar(0)
      expect(segundos.at(-1)).toBe(segundo)
      await pasar(5_000)
    }
  })

  test('is kept for this page when the storage is full', async () => {
    const { escritos, poner } = fingirEntregas({ a: 'assigned' })
    poner(false)
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError')
    })
    const cola = abrirCola()
    cola.pulsar('a', 'en_route')
    await pasar(1_000)
    expect(cola.pendientes()).toHaveLength(1)
    poner(true)
    await pasar(60_000)
    expect(escritos).toHaveLength(1)
  })

  test('arrives although the browser was killed before its storage was on disk', async () => {
    const { escritos, poner } = fingirEntregas({ a: 'en_route', b: 'assigned' })
    poner(false)
    const cola = abrirCola()
    await pasar(0)
    cola.pulsar('b', 'en_route')
    // What localStorage had on disk when the browser died: `b` on its way, and neither of the two
    // deliveries that follow. Those have to come from the device's other store.
    const enDisco = { ...localStorage }
    cola.pulsar('a', 'delivered')
    cola.pulsar('b', 'delivered')
    await pasar(0)
    cola.cerrar()
    localStorage.clear()
    for (const [clave, valor] of Object.entries(enDisco)) localStorage.setItem(clave, valor)

    poner(true)
    const otra = abrirCola()
    await pasar(600)
    // `b` comes first, as conRecuperados would order it: sorted by progress, its older `en_route`
    // precedes both deliveries, and a Map keeps a key in its first place while the later value
    // replaces the earlier.
    expect(escritos).toMatchObject([
      { id: 'b', status: 'delivered', started_at: '2027-01-01T21:00:00.000Z' },
      { id: 'a', status: 'delivered' },
    ])
    expect(otra.pendientes()).toEqual([])
  })

  test('while an earlier one is being sent is not lost with its result', async () => {
    const { avance, escritos } = fingirEntregas({ a: 'assigned' })
    const contestar = Promise.withResolvers<{ filas: number; error: null }>()
    // Only the first request is held back. Its answer never touches `estados`, so `a` is still
    // `assigned` when the second press is sent, and `escritos` shows that one alone.
    avance.mockReturnValueOnce(contestar.promise)
    const cola = abrirCola()
    await pasar(0)
    cola.pulsar('a', 'en_route')
    cola.pulsar('a', 'delivered')
    contestar.resolve({ filas: 1, error: null })
    await pasar(0)
    // The late answer belongs to `en_route`. Removing by id alone would take the newer press away
    // with it.
    expect(cola.pendientes()).toMatchObject([{ status: 'delivered' }])
    await pasar(5_000)
    expect(escritos).toMatchObject([{ id: 'a', status: 'delivered' }])
  })

  test('arrives from the queue of an earlier version, and what else lies there is no press', async () => {
    const { escritos } = fingirEntregas({ a: 'en_route' })
    const deliveredAt = '2027-01-01T20:30:00.000Z'
    // Only the first entry is a press: its unreadable count of attempts becomes 0. The others have
    // a numeric id or no fields at all. Though it is due 50 seconds later, it is expected to leave
    // as soon as the page opens.
    const guardado = [
      { id: 'a', status: 'delivered', deliveredAt, intentos: 'x', siguienteIntento: HORA + 50_000 },
      { id: 7, status: 'delivered' },
      null,
      3,
    ]
    localStorage.setItem('tavrix-repartidor-pendientes:yo', JSON.stringify(guardado))
    expect(abrirCola().pendientes()).toHaveLength(1)
    await pasar(0)
    expect(escritos).toEqual([{ id: 'a', status: 'delivered', delivered_at: deliveredAt }])
    localStorage.setItem('tavrix-repartidor-pendientes:yo', '{')
    expect(abrirCola().pendientes()).toEqual([])
  })
})

test('the screen shows deliveries as the driver has left them', () => {
  const entregas = ['assigned', 'assigned', 'en_route'].map(
    (status, i) => ({ id: `${i}`, status }) as Entrega,
  )
  const pendiente = (id: string, status: 'en_route' | 'delivered') =>
    encolarEstado([], { id, status }, HORA)[0] as EstadoPorEnviar
  // One press moves its delivery on, one takes it off the screen, and the one for `9`, which is
  // not in the list, adds nothing.
  const vistas = unirPendientes(entregas, [
    pendiente('0', 'en_route'),
    pendiente('2', 'delivered'),
    pendiente('9', 'en_route'),
  ])
  expect(vistas.map(({ id, status, pendienteEnvio }) => [id, status, pendienteEnvio])).toEqual([
    ['0', 'en_route', true],
    ['1', 'assigned', false],
  ])
})

test('the newest position is sent, one at a time and every six seconds at most', async () => {
  const enviar = vi.fn(async () => true)
  const enviador = new EnviadorUbicacion(enviar, 6_000, Date.now)
  expect(await enviador.intentar(['a'])).toBe('sin_punto')
  enviador.registrar(1, 1)
  expect(await enviador.intentar([])).toBe('sin_entregas')
  // Not awaited: intentar runs as far as the request and holds point 1,1, so the next registrar
  // falls into the time of sending.
  const primero = enviador.intentar(['a'])
  enviador.registrar(2, 2)
  // The second attempt has to wait for the first. Point 2,2 outlasts the success of 1,1, because
  // only the very object that was sent is cleared.
  expect([await enviador.intentar(['a']), await primero]).toEqual(['espera', 'enviado'])
  vi.advanceTimersByTime(5_999)
  enviador.registrar(3, 3)
  expect(await enviador.intentar(['a'])).toBe('espera')
  vi.advanceTimersByTime(1)
  enviar.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  // A failure leaves the time of the last success as it was, so the next attempt may follow at
  // once.
  expect([await enviador.intentar(['a']), await enviador.intentar(['a'])]).toEqual(['fallo', 'enviado'])
  // The time is that of registering, one millisecond before the sending. Point 2,2 was replaced by
  // then and is never sent.
  expect(enviar).toHaveBeenLastCalledWith({ lat: 3, lng: 3, at: '2027-01-01T21:00:05.999Z' }, ['a'])
  expect(enviador.pendiente).toBe(false)
})

test.each([
  [{ delivery_lat: 19.4, delivery_lng: -99.1 }, '19.4,-99.1'],
  [{ delivery_lat: 0, delivery_lng: 0 }, 'Calle 5'],
  [{ delivery_lat: 19.4, delivery_lng: null }, 'Calle 5'],
  [{ customer_address: null }, null],
])('an order with %j leads the map to %s', (cambios, destino) => {
  // Neither point nor cut address by default; each case changes only what it is about. Half a
  // point counts as none, and the address then loses what follows the street.
  const pedido = {
    customer_address: 'Calle 5 · Entre Sauce y Olmo · Portón negro',
    delivery_lat: null,
    delivery_lng: null,
  }
  expect(destinoEntrega({ ...pedido, ...cambios })).toBe(destino)
})

type Metodo = 'transferencia' | 'efectivo' | 'tarjeta'
const pagos = (uno: Metodo, suyo: number, otro: Metodo, resto: number) => [
  { metodo: uno, monto: suyo },
  { metodo: otro, monto: resto },
]
test.each([
  [{ status: 'pagado', payment_method: 'transferencia' }, true, 180],
  [{ status: 'pagado', payment_method: 'tarjeta' }, true, 180],
  // Only announced on the phone.
  [{ status: 'preparado', payment_method: 'transferencia' }, false, 180],
  // Some tills close the account as the driver leaves.
  [{ status: 'pagado', payment_method: 'efectivo' }, false, 180],
  [
    {
      status: 'pagado',
      payment_method: 'mixto',
      order_payments: pagos('transferencia', 100, 'efectivo', 80),
    },
    false,
    80,
  ],
  [
    { status: 'pagado', payment_method: 'mixto', order_payments: pagos('transferencia', 100, 'tarjeta', 80) },
    true,
    180,
  ],
] as const)('at the door an order with %j is paid: %s, %d', (cambios, pagado, monto) => {
  // 200 less 20 makes the 180 of most cases. In the mixed ones only the cash counts at the door:
  // 80 of it is asked for, while with none the order is paid and shows its full 180.
  const pedido = { total: 200, discount_amount: 20, paid_online: false }
  expect(cobroEnPuerta({ ...pedido, ...cambios })).toMatchObject({ pagado, monto })
})

test('a press that a silent line has swallowed holds up the next ones no longer than people wait', async () => {
  // The browser's own are not in the test's hands.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const corte = new AbortController()
    setTimeout(() => corte.abort(new DOMException('Time is up', 'TimeoutError')), ms)
    return corte.signal
  })
  // The table never answers, so only the time limit can end the two requests below.
  fingirBackend({ health: () => ({}), delivery_assignments: () => new Promise(() => {}) })
  // Both are started before the clock moves and awaited after it; awaiting the first one here
  // would wait forever.
  const avance = accesoEntregas.actualizarSiAvanza('e1', { status: 'delivered' }, ['en_route'])
  const lectura = accesoEntregas.leerEstado('e1')
  await vi.advanceTimersByTimeAsync(8_000)
  expect((await avance).error).toBeTruthy()
  expect((await lectura).error).toBeTruthy()
  // The afterEach above restores spies, but not stubbed globals.
  vi.unstubAllGlobals()
})
