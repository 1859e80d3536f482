// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { clavePendientesRepartidor } from '@/core/local/sinSubir.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { accesoEntregas } from '@/service/reparto/accesoEntregas.ts'
import { ColaEntregas } from '@/service/reparto/ColaEntregas.ts'
import { destinoEntrega } from '@/service/reparto/destinoEntrega.ts'
import { cobroEnPuerta, type Entrega, unirPendientes } from '@/service/reparto/Entrega.ts'
import { EnviadorUbicacion } from '@/service/reparto/EnviadorUbicacion.ts'
import { type EstadoPorEnviar, encolarEstado } from '@/service/reparto/EstadoPorEnviar.ts'
import { type AccesoEntregas, enviarEstado } from '@/service/reparto/enviarEstado.ts'
import { leerPendientesRepartidor } from '@/service/reparto/pendientesRepartidor.ts'
import { aplicarResultadosCola, type Enviado } from '@/service/reparto/vueltaDeCola.ts'

const HORA = Date.parse('2027-01-01T21:00:00Z')

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: HORA })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The backend's deliveries, in the test's hands. */
function fingirEntregas(estados: Record<string, string>) {
  const escritos: object[] = []
  const avisados: string[] = []
  let red = true
  const acceso: AccesoEntregas = {
    async actualizarSiAvanza(id, cambios, desde) {
      if (!red) throw new TypeError('Failed to fetch')
      if (!(desde as readonly string[]).includes(estados[id] ?? '')) return { filas: 0, error: null }
      estados[id] = cambios.status
      escritos.push({ id, ...cambios })
      return { filas: 1, error: null }
    },
    leerEstado: async (id) => ({ status: estados[id] ?? null, error: null }),
    async avisarEncargado({ id }, motivo) {
      avisados.push(`${id} ${motivo}`)
      return { error: avisados.length === 1 ? 'Otra vez' : null }
    },
  }
  return {
    acceso,
    escritos,
    avisados,
    poner: (hayRed: boolean) => {
      red = hayRed
    },
  }
}

describe('what a driver presses', () => {
  test('waits without signal, outlives the page, and arrives once with its own times', async () => {
    const { acceso, escritos, poner } = fingirEntregas({ a: 'assigned' })
    poner(false)
    const cola = new ColaEntregas('yo', acceso)
    const cerrar = cola.abrir(() => {})
    cola.encolar({ id: 'a', status: 'en_route', etiqueta: 'Ana' })
    await vi.advanceTimersByTimeAsync(20 * 60_000)
    cola.encolar({ id: 'a', status: 'delivered' })
    cola.encolar({ id: 'a', status: 'en_route' })
    await vi.advanceTimersByTimeAsync(0)
    cerrar()
    expect(new ColaEntregas('otro', acceso).pendientes).toEqual([])

    poner(true)
    const alEnviar = vi.fn()
    const otra = new ColaEntregas('yo', acceso)
    expect(otra.pendientes).toMatchObject([{ id: 'a', status: 'delivered', etiqueta: 'Ana' }])
    otra.abrir(alEnviar)
    await vi.advanceTimersByTimeAsync(0)
    expect(escritos).toEqual([
      {
        id: 'a',
        status: 'delivered',
        started_at: '2027-01-01T21:00:00.000Z',
        delivered_at: '2027-01-01T21:20:00.000Z',
      },
    ])
    expect(otra.pendientes).toEqual([])
    expect(localStorage).toHaveLength(0)
    expect(alEnviar).toHaveBeenCalledOnce()
  })

  test.each([
    ['delivered', { tipo: 'listo' }],
    ['cancelled', { tipo: 'descartado', motivo: 'cancelada' }],
    [undefined, { tipo: 'descartado', motivo: 'ya_no_es_tuya' }],
  ])('finds the delivery %s, and never takes it back', async (estado, resultado) => {
    const { acceso, escritos } = fingirEntregas(estado ? { a: estado } : {})
    const enviados: Enviado[] = []
    const cola = new ColaEntregas('yo', acceso)
    cola.abrir((nuevos) => enviados.push(...nuevos))
    cola.encolar({ id: 'a', status: 'en_route' })
    await vi.advanceTimersByTimeAsync(600)
    expect([enviados.map((uno) => uno.resultado), escritos]).toEqual([[resultado], []])
  })

  test('is told to the managers where the food was handed over, and the order cancelled meanwhile', async () => {
    const { acceso, avisados } = fingirEntregas({ a: 'cancelled', b: 'cancelled' })
    const cola = new ColaEntregas('yo', acceso)
    cola.abrir(() => {})
    cola.encolar({ id: 'a', status: 'delivered' })
    cola.encolar({ id: 'b', status: 'en_route' })
    await vi.advanceTimersByTimeAsync(5_000)
    expect(avisados).toEqual(['a cancelada', 'a cancelada'])
    expect(cola.pendientes).toEqual([])

    // Out of the driver's sight by now.
    const entregada = { id: 'c', status: 'delivered', intentos: 0, siguienteIntento: 0 } as const
    const deliveredAt = (horas: number) => new Date(Date.now() - horas * 3_600_000).toISOString()
    await enviarEstado(acceso, { ...entregada, deliveredAt: deliveredAt(48) }, Date.now())
    await enviarEstado(acceso, { ...entregada, deliveredAt: deliveredAt(1) }, Date.now())
    expect(avisados.slice(2)).toEqual(['c ya_no_es_tuya'])
  })

  test('is given up only after the backend has plainly refused it', async () => {
    const { acceso } = fingirEntregas({ a: 'assigned' })
    vi.spyOn(acceso, 'actualizarSiAvanza').mockResolvedValue({ filas: 0, error: null })
    const enviados: Enviado[] = []
    const cola = new ColaEntregas('yo', acceso)
    cola.abrir((nuevos) => enviados.push(...nuevos))
    cola.encolar({ id: 'a', status: 'en_route' })
    await vi.advanceTimersByTimeAsync(500 + 2_000 + 4_000)
    expect(enviados.map(({ resultado }) => resultado)).toEqual([
      { tipo: 'reintentar' },
      { tipo: 'reintentar' },
      { tipo: 'descartado', motivo: 'rechazado' },
    ])
  })

  test('is kept for this page when the storage is full', async () => {
    const { acceso, escritos, poner } = fingirEntregas({ a: 'assigned' })
    poner(false)
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError')
    })
    const cola = new ColaEntregas('yo', acceso)
    cola.abrir(() => {})
    cola.encolar({ id: 'a', status: 'en_route' })
    await vi.advanceTimersByTimeAsync(1_000)
    expect(cola.pendientes).toHaveLength(1)
    poner(true)
    await vi.advanceTimersByTimeAsync(60_000)
    expect(escritos).toHaveLength(1)
  })

  test('arrives although the browser was killed before its storage was on disk', async () => {
    const { acceso, escritos, poner } = fingirEntregas({ a: 'en_route', b: 'assigned' })
    poner(false)
    const cola = new ColaEntregas('yo', acceso)
    const cerrar = cola.abrir(() => {})
    await vi.advanceTimersByTimeAsync(0)
    cola.encolar({ id: 'b', status: 'en_route' })
    const enDisco = { ...localStorage }
    cola.encolar({ id: 'a', status: 'delivered' })
    cola.encolar({ id: 'b', status: 'delivered' })
    await vi.advanceTimersByTimeAsync(0)
    cerrar()
    localStorage.clear()
    for (const [clave, valor] of Object.entries(enDisco)) localStorage.setItem(clave, valor)

    poner(true)
    const otra = new ColaEntregas('yo', acceso)
    otra.abrir(() => {})
    await vi.advanceTimersByTimeAsync(600)
    expect(escritos).toMatchObject([
      { id: 'a', status: 'delivered' },
      { id: 'b', status: 'delivered', started_at: '2027-01-01T21:00:00.000Z' },
    ])
    expect(otra.pendientes).toEqual([])
  })

  test('during a round is not lost with its result', () => {
    const [ida] = encolarEstado([], { id: 'a', status: 'en_route' }, HORA) as [EstadoPorEnviar]
    const cola = encolarEstado([ida], { id: 'a', status: 'delivered' }, HORA)
    expect(aplicarResultadosCola(cola, [{ estado: ida, resultado: { tipo: 'listo' } }], HORA)).toEqual(cola)
  })

  test('what else lies in the storage is no press', () => {
    const clave = clavePendientesRepartidor('yo')
    expect(clave).toBe('tavrix-repartidor-pendientes:yo')
    const guardado = [
      { id: 'a', status: 'delivered', intentos: 'x' },
      { id: 7, status: 'delivered' },
      null,
      3,
    ]
    localStorage.setItem(clave, JSON.stringify(guardado))
    expect(leerPendientesRepartidor('yo')).toEqual([
      { id: 'a', status: 'delivered', intentos: 0, siguienteIntento: 0 },
    ])
    localStorage.setItem(clave, '{')
    expect(leerPendientesRepartidor('yo')).toEqual([])
  })
})

test('the screen shows deliveries as the driver has left them', () => {
  const entregas = ['assigned', 'assigned', 'en_route'].map(
    (status, i) => ({ id: `${i}`, status }) as Entrega,
  )
  const pendiente = (id: string, status: 'en_route' | 'delivered') =>
    encolarEstado([], { id, status }, HORA)[0] as EstadoPorEnviar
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
  const primero = enviador.intentar(['a'])
  enviador.registrar(2, 2)
  expect([await enviador.intentar(['a']), await primero]).toEqual(['espera', 'enviado'])
  vi.advanceTimersByTime(5_999)
  enviador.registrar(3, 3)
  expect(await enviador.intentar(['a'])).toBe('espera')
  vi.advanceTimersByTime(1)
  enviar.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect([await enviador.intentar(['a']), await enviador.intentar(['a'])]).toEqual(['fallo', 'enviado'])
  expect(enviar).toHaveBeenLastCalledWith({ lat: 3, lng: 3, at: '2027-01-01T21:00:05.999Z' }, ['a'])
  expect(enviador.pendiente).toBe(false)
})

test.each([
  [{ delivery_lat: 19.4, delivery_lng: -99.1 }, '19.4,-99.1'],
  [{ delivery_lat: 0, delivery_lng: 0 }, 'Calle 5'],
  [{ delivery_lat: 19.4, delivery_lng: null }, 'Calle 5'],
  [{ customer_address: null }, null],
])('an order with %j leads the map to %s', (cambios, destino) => {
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
  fingirBackend({ health: () => ({}), delivery_assignments: () => new Promise(() => {}) })
  const avance = accesoEntregas.actualizarSiAvanza('e1', { status: 'delivered' }, ['en_route'])
  const lectura = accesoEntregas.leerEstado('e1')
  await vi.advanceTimersByTimeAsync(8_000)
  expect((await avance).error).toBeTruthy()
  expect((await lectura).error).toBeTruthy()
  vi.unstubAllGlobals()
})
