// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { enviarPedido } from '@/ordering/checkout/enviarPedido.ts'
import {
  anotarPago,
  olvidarPedidoEnCamino,
  pedidoEnCamino,
  recuperarPedidoEnCamino,
} from '@/ordering/checkout/pedidoEnCamino.ts'
import { solicitudPedido } from '@/ordering/checkout/solicitudPedido.ts'

interface Enviada {
  readonly solicitud_key: string
  readonly notes: string | null
}
type Contestar = (enviada: Enviada, accion: string | null) => unknown

const enviadas: Enviada[] = []
const contestar = (respuesta: Contestar) =>
  fingirBackend({
    'public-menu': ({ url, cuerpo }) => {
      enviadas.push(cuerpo as Enviada)
      return respuesta(cuerpo as Enviada, url.searchParams.get('action'))
    },
  })
const claves = () => new Set(enviadas.map(({ solicitud_key }) => solicitud_key)).size
const rechazar = (error: string, code?: string) => Response.json({ error, code }, { status: 400 })

beforeEach(() => {
  vi.useRealTimers()
  localStorage.clear()
  enviadas.length = 0
})

const pedido = (notas = '') =>
  solicitudPedido({
    tipo: 'delivery',
    sucursal: 'centro',
    direccion: 'Calle 5',
    referencias: 'Azul',
    punto: { lat: 1, lng: 2 },
    notas,
    lineas: [{ lineId: 'l', id: 'taco', name: 'Taco', price: 20, quantity: 2, image_url: null }],
    prueba: false,
    cupon: '',
    usarSaldo: false,
  })

test('an order without an answer is sent again as the same one, and the next is another', async () => {
  contestar(() => Promise.reject(new TypeError('Failed to fetch')))
  await expect(enviarPedido('guest_order', pedido())).rejects.toThrow()
  contestar(() => new Response('<html>', { status: 502 }))
  await expect(enviarPedido('guest_order', pedido())).rejects.toThrow()
  contestar(() => ({ order_id: 'uno', public_token: 'token' }))
  expect(await enviarPedido('guest_order', pedido())).toMatchObject({ order_id: 'uno' })
  expect([enviadas.length, claves()]).toEqual([3, 1])
  expect(enviadas[0]?.solicitud_key).toMatch(/^pedido-[0-9a-f-]{36}$/)
  expect(enviadas[0]).toMatchObject({ address: 'Calle 5 · Ref: Azul' })

  olvidarPedidoEnCamino()
  await enviarPedido('guest_order', pedido())
  expect(claves()).toBe(2)
})

test('a browser that was killed knows again what it had ordered, and one that lived on does not', async () => {
  contestar(() => ({ order_id: 'uno', public_token: 'token' }))
  await enviarPedido('guest_order', pedido())
  olvidarPedidoEnCamino()
  await recuperarPedidoEnCamino()
  expect(pedidoEnCamino().envio).toBeUndefined()

  localStorage.clear()
  await recuperarPedidoEnCamino()
  expect(pedidoEnCamino()).toMatchObject({
    clave: enviadas[0]?.solicitud_key,
    envio: { accion: 'guest_order' },
  })
})

test('changed after it had arrived unheard, the order is shown as it arrived', async () => {
  contestar(() => new Response('', { status: 504 }))
  await expect(enviarPedido('guest_order', pedido())).rejects.toThrow()
  const yaLlego = 'Este pedido ya llegó a Centro como estaba antes.'
  contestar(({ notes }, accion) =>
    !notes && accion !== 'guest_stripe_checkout' ? { order_id: 'uno' } : rechazar(yaLlego, 'ya_levantado'),
  )
  const enviado = await enviarPedido('guest_stripe_checkout', pedido('sin sal'))
  expect(enviado).toMatchObject({ order_id: 'uno', comoEstaba: yaLlego, deInvitado: true })
  expect(claves()).toBe(1)
})

test.each([undefined, 'pago'])(
  'changed before it had arrived, the version that may have leaves the cart; card payment: %s',
  async (pago) => {
    const sinRespuesta = () => new Response('', { status: 504 })
    const notas = () => pedidoEnCamino().envio?.solicitud.notes
    contestar(sinRespuesta)
    await expect(enviarPedido('guest_order', pedido())).rejects.toThrow()
    anotarPago(pago)
    // Nobody knows yet what has become of the first: the second waits for that.
    await expect(enviarPedido('guest_order', pedido('sin sal'))).rejects.toThrow()
    expect([notas(), enviadas.some(({ notes }) => notes === 'sin sal')]).toEqual([null, false])
    contestar((_, accion) => (accion === 'pedido_que_llego' ? { order_id: null } : sinRespuesta()))
    await expect(enviarPedido('guest_order', pedido('sin sal'))).rejects.toThrow()
    expect([notas(), enviadas.at(-1)?.notes, claves()]).toEqual(['sin sal', 'sin sal', 1])
    expect(pedidoEnCamino().pago).toBe(pago)
  },
)

test('an order that was handed over meanwhile is not taken for the next meal', async () => {
  contestar(() => new Response('', { status: 504 }))
  await expect(enviarPedido('guest_order', pedido())).rejects.toThrow()
  const aviso = 'Este pedido ya había llegado a las 18:05. Si quieres otro, confírmalo de nuevo.'
  contestar(({ notes }) =>
    notes ? rechazar('Ya llegó', 'ya_levantado') : { order_id: 'uno', aviso, terminado: true },
  )
  await expect(enviarPedido('guest_order', pedido('sin sal'))).rejects.toThrow(aviso)
  contestar(() => ({ order_id: 'dos', aviso: null }))
  expect(await enviarPedido('guest_order', pedido())).toMatchObject({ order_id: 'dos', deInvitado: true })
  expect(claves()).toBe(2)
})

test('what was refused at once is not taken for what arrived, and hours later it is another meal', async () => {
  contestar(() => rechazar('El local está cerrado'))
  await expect(enviarPedido('guest_order', pedido('para hoy'))).rejects.toThrow('El local está cerrado')
  contestar(() => new Response('', { status: 504 }))
  await expect(enviarPedido('guest_order', pedido())).rejects.toThrow()
  contestar(({ notes }) => (notes ? rechazar('Ya llegó', 'ya_levantado') : { order_id: 'uno' }))
  expect(await enviarPedido('guest_order', pedido('otra'))).toMatchObject({ order_id: 'uno' })
  expect(claves()).toBe(1)
  vi.useFakeTimers({ now: Date.now() + 4 * 3_600_000, toFake: ['Date'] })
  await enviarPedido('guest_order', pedido())
  expect(claves()).toBe(2)

  // A payment of which nobody has heard is asked about, however late.
  anotarPago('pago')
  vi.setSystemTime(Date.now() + 9 * 3_600_000)
  expect(pedidoEnCamino().pago).toBe('pago')
})

test('the next person on the device gets his own order, and not the answer of the last', async () => {
  const de = (name: string, phone: string) => ({ ...pedido(), guest: { name, phone } })
  const sinRespuesta = async (solicitud: ReturnType<typeof pedido>) => {
    contestar(() => new Response('', { status: 504 }))
    await expect(enviarPedido('guest_order', solicitud)).rejects.toThrow()
  }
  await sinRespuesta(de('Eva', '5511112222'))
  await sinRespuesta(de('Eva Luna', '5511112222'))
  expect(claves()).toBe(1)
  await sinRespuesta(de('Beto', '5533334444'))
  expect(claves()).toBe(2)

  // He makes his account on the way; then somebody else signs in.
  const { user, ...sesion } = sesionDe('beto')
  guardarSesion({ ...sesion, user: { ...user, user_metadata: { full_name: 'Beto', phone: '5533334444' } } })
  contestar(() => ({ order_id: 'uno' }))
  await enviarPedido('place_order', pedido())
  expect(claves()).toBe(2)
  olvidarPedidoEnCamino()
  contestar(() => new Response('', { status: 504 }))
  await expect(enviarPedido('place_order', pedido())).rejects.toThrow()
  guardarSesion(sesionDe('carla'))
  contestar(() => ({ order_id: 'dos' }))
  await enviarPedido('place_order', pedido())
  expect(claves()).toBe(4)
})

test('a card payment without its page is told', async () => {
  contestar(() => ({}))
  await expect(enviarPedido('guest_stripe_checkout', pedido())).rejects.toThrow(
    'No se pudo iniciar el pago con tarjeta',
  )
})
