import { expect, test } from 'vitest'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { leerCuentasPorCerrar } from '@/pos/sesion/cuentasPorCerrar.ts'

const TACOS = { id: 'tacos', quantity: 3, unit_price: 60 }
const cobro = (monto: number, datos: object = {}) => ({
  tipo: 'cobrar',
  estado: 'pendiente',
  payload: { order_ids: ['mesa 4'], monto, propina: 0, descuento: 0, ...datos },
})
const anulacion = {
  op_id: 'anulacion',
  tipo: 'cancelar_item',
  estado: 'rechazado',
  payload: { order_id: 'mesa 4', item_id: 'tacos', cantidad: 1 },
}
const ronda = {
  tipo: 'agregar_ronda',
  estado: 'pendiente',
  payload: { order_id: 'mesa 4', items: [{ id: 'flan', quantity: 1, precio_cliente: 50 }] },
}

// Ana charged without network on this device and went home. The backend shows table 4 with three tacos, 180 in all.
test.each<[string, object[], number]>([
  ['paid as it stands', [cobro(180)], 0],
  ['paid with a tip and a discount', [cobro(170, { propina: 10, descuento: 20 })], 0],
  ['paid without the taco that she took off', [anulacion, cobro(120)], 0],
  ['paid with the round that only her queue knows', [ronda, cobro(230)], 0],
  ['with a taco more than she charged', [cobro(120)], 1],
  ['with a taco more, and a tip as high', [cobro(180, { propina: 60 })], 1],
  ['with a taco more than she charged, beside her own round', [ronda, cobro(170)], 1],
])('an account %s', async (_caso, ops, porCobrar) => {
  const pedido = { id: 'mesa 4', table_id: '4', is_takeaway: false, total: 180, club_usado: 0 }
  const orders = () => [{ ...pedido, order_items: [TACOS], voided_order_items: [] }]
  fingirBackend({ orders, cobros_sin_registrar: () => [] })
  await almacenLocal().set('cola:ana:centro', { ops, mapa: {}, secuencia: 0 })
  const faltan = { pedidos: porCobrar, mesas: porCobrar }
  expect(await leerCuentasPorCerrar('centro', 'luis')).toMatchObject(faltan)
  if (ops.length > 1) return
  // On another till only the managers' notes tell of it.
  await almacenLocal().set('cola:ana:centro', { ops: [], mapa: {}, secuencia: 0 })
  const [{ payload: ajeno } = cobro(0)] = ops as ReturnType<typeof cobro>[]
  fingirBackend({ orders, cobros_sin_registrar: () => [{ op_id: 'suyo', ajeno }] })
  expect(await leerCuentasPorCerrar('centro', 'luis')).toMatchObject(faltan)
})
