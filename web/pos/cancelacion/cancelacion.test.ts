import { beforeEach, expect, test, vi } from 'vitest'
import type { RespuestaDeLlamada } from '@/core/backend/rpcSeguro.ts'
import { type Anulacion, anularRenglon } from '@/pos/cancelacion/anularRenglon.ts'
import {
  cancelarPedidos,
  mensajePinCancelacion,
  requierePinCancelacion,
} from '@/pos/cancelacion/cancelarPedidos.ts'
import { motivoCancelacion } from '@/pos/cancelacion/motivoCancelacion.ts'
import { pedidoPorCancelar } from '@/pos/cancelacion/pedidoPorCancelar.ts'
import type { CuentaAbierta, PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { avisar } from '@/ui/avisos.tsx'

const { rpc } = vi.hoisted(() => ({ rpc: vi.fn() }))
vi.mock('@/core/backend/rpcSeguro.ts', () => ({ rpcSeguro: rpc }))
vi.mock('@/core/conexion/conexion.ts', () => ({
  leerConexion: () => ({ enLinea: true }),
  marcarSinConexion: () => {},
  probarConexion: async () => false,
}))

const bien = (data: unknown = null): RespuestaDeLlamada<unknown> => ({ data, error: null, status: 200 })
const mal = (message: string, status = 400): RespuestaDeLlamada<unknown> => ({
  data: null,
  error: { message, code: status === 400 ? 'P0001' : '' },
  status,
})

beforeEach(() => rpc.mockReset())

test.each([
  ['admin', false, false],
  ['encargado', false, false],
  ['cajero', false, true],
  ['mesero', true, true],
  [null, true, true],
])('cancelling needs a PIN for %s: %s, and %s once it was paid online', (rol, sinPagar, pagado) => {
  expect(requierePinCancelacion(rol, false)).toBe(sinPagar)
  expect(requierePinCancelacion(rol, true)).toBe(pagado)
})

test('the reason is the preset, the detail, or both', () => {
  const detalle = '  dos   veces\nen la  mesa '
  expect(motivoCancelacion('Error de captura', detalle)).toBe('Error de captura: dos veces en la mesa')
  expect(motivoCancelacion('Error de captura', ' ')).toBe('Error de captura')
  expect(motivoCancelacion('Otro', detalle)).toBe('dos veces en la mesa')
  expect(motivoCancelacion('Otro', ' ')).toBe('')
  expect(motivoCancelacion(null, 'x'.repeat(600))).toHaveLength(500)
})

test('a PIN that cannot be checked says why', () => {
  const mensaje = (message: string, hint?: string) =>
    mensajePinCancelacion({ message, code: 'P0001', ...(hint && { hint }) })
  expect(mensaje('Falta', 'sin_pin')).toBe('Configura el PIN en Configuración → Caja')
  expect(mensaje(' Demasiados intentos. Espera. ', 'muchos_intentos')).toBe('Demasiados intentos. Espera.')
  expect(mensaje('boom')).toBe('No se pudo validar el PIN')
})

test('whoever waits for an order at home is named to the person who cancels it', () => {
  const pedido = {
    order_number: '7',
    order_items: [],
    source: 'web',
    customer_name: 'Eva',
    customer_phone: '5512345678',
  }
  const esperan = (cambios: object) =>
    pedidoPorCancelar({ ...pedido, ...cambios } as unknown as PedidoAbierto).loEspera
  expect([esperan({}), esperan({ source: 'local' })]).toEqual(['Eva, 551 234 56 78', undefined])
})

test('cancelling stops at the first order that does not go, and tells which ones went', async () => {
  const visto = { total: 50, piezas: 1, entregado: false }
  const pedidos = [
    { id: 'a', paidOnline: false, branchId: 's', ...visto },
    { id: 'b', paidOnline: true, branchId: 's', ...visto },
    { id: 'c', paidOnline: false, branchId: 's', ...visto },
  ]
  const cajero = { role: 'cajero', pin: ' 1234 ', branchId: 'otra' }
  rpc.mockImplementation(async (nombre) => bien(nombre === 'check_void_pin' ? false : null))
  expect(await cancelarPedidos(pedidos, 'Otro', cajero, rpc)).toEqual({
    cancelados: ['a'],
    error: 'PIN incorrecto',
    errorPin: true,
  })
  expect(rpc).toHaveBeenLastCalledWith('check_void_pin', { p_pin: '1234', p_branch: 's' })

  rpc.mockImplementation(async () => mal('Failed to fetch', 0))
  expect(await cancelarPedidos(pedidos, 'Otro', cajero, rpc)).toEqual({
    cancelados: [],
    error: 'No hubo respuesta: quizá ya se canceló. Intenta de nuevo, no se cancela dos veces.',
    errorPin: false,
  })
})

const nada = async () => {}

function anulacion(sobre: { offline?: true; pendiente?: boolean } = {}) {
  const renglon = { id: 'r', product_name: 'Taco', quantity: 3, unit_price: 29 }
  const encolar = vi.fn(nada)
  const ops = sobre.pendiente
    ? [{ tipo: 'agregar_ronda', estado: 'pendiente', payload: { order_id: 'p' } }]
    : []
  const datos = {
    cuenta: {
      orders: [{ id: 'p', offline: sobre.offline, order_items: [renglon] }],
    } as unknown as CuentaAbierta,
    renglon,
    pin: '1234',
    motivo: 'Se cayó',
    cantidad: 2,
    gestor: { encolar, cola: { llave: 'cola:ana:centro', ops, encolar: nada, soltar: nada } },
  } as unknown as Anulacion
  return { datos, encolar }
}

test('a void whose answer was lost goes into the queue as the same void', async () => {
  const exito = vi.spyOn(avisar, 'exito').mockImplementation(() => {})
  const { datos, encolar } = anulacion()
  rpc.mockResolvedValue(mal('Failed to fetch', 0))
  expect(await anularRenglon(datos)).toEqual({ enCola: true })
  const { p_op_id } = rpc.mock.calls[0]?.[1] ?? {}
  expect(p_op_id).toMatch(/^[0-9a-f-]{36}$/)
  expect(encolar).toHaveBeenCalledWith(
    'cancelar_item',
    expect.objectContaining({ item_id: 'r', order_id: 'p', cantidad: 2, vistos: 3 }),
    { op_id: p_op_id },
  )
  expect(exito).toHaveBeenCalledWith('Cancelación guardada sin internet', {
    descripcion: '2 de 3 Taco eliminados de la comanda. El PIN se valida al sincronizar.',
  })
})

test('with a paid dish of a promotion goes what it gives away, first; that one goes alone', async () => {
  vi.spyOn(avisar, 'exito').mockImplementation(() => {})
  rpc.mockResolvedValue({ error: null, status: 200 } as never)
  const { datos } = anulacion()
  const order_items = [50, 0, 80].map((unit_price, lugar) => ({
    ...datos.renglon,
    id: `r${lugar}`,
    quantity: 1,
    unit_price,
    promo_grupo: '3x2',
  }))
  const cuenta = { ...datos.cuenta, orders: [{ id: 'p', order_items }] }
  for (const renglon of order_items.slice(0, 2)) {
    await anularRenglon({ ...datos, cuenta, renglon } as unknown as Anulacion)
  }
  expect(rpc.mock.calls.map(([, pedido]) => pedido?.p_item_id)).toEqual(['r1', 'r0', 'r1'])
})

test('a void waits behind what the queue holds of its order, and a refused one is not kept', async () => {
  vi.spyOn(avisar, 'exito').mockImplementation(() => {})
  for (const sobre of [{ offline: true }, { pendiente: true }] as const) {
    const { datos, encolar } = anulacion(sobre)
    expect(await anularRenglon(datos)).toEqual({ enCola: true })
    expect(encolar).toHaveBeenCalledOnce()
  }
  expect(rpc).not.toHaveBeenCalled()

  const { datos, encolar } = anulacion()
  rpc.mockResolvedValue(mal('La cuenta ya se cobró'))
  await expect(anularRenglon(datos)).rejects.toThrow('La cuenta ya se cobró')
  expect(encolar).not.toHaveBeenCalled()
})
