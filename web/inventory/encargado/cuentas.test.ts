import { expect, test } from 'vitest'
import { extensionDe } from '@/core/archivos/extensionDe.ts'
import { agruparVentas, type PedidoVendido } from '@/inventory/cuentas/CuentaVendida.ts'
import { rangoDe } from '@/inventory/encargado/periodoEncargado.ts'
import { mensajeEliminarVenta } from '@/inventory/existencias/stock.ts'

let hora = 0
const pedido = (datos: Partial<PedidoVendido>): PedidoVendido => ({
  id: crypto.randomUUID(),
  status: 'pendiente',
  is_takeaway: false,
  table_id: 'mesa4',
  paid_at: null,
  total: 100,
  discount_amount: 10,
  tips: 5,
  payment_method: null,
  created_at: new Date(2027, 0, 1, 12, hora++).toISOString(),
  restaurant_tables: { table_number: 4 },
  source: 'local',
  order_type: 'dine_in',
  order_number: null,
  customer_name: null,
  is_call_center: false,
  ...datos,
})

test('orders that are paid together are one account; what names no table stands alone', () => {
  const pagado = { status: 'pagado', paid_at: '2027-01-01T20:00:00Z' } as const
  const cuentas = agruparVentas([
    pedido(pagado),
    pedido(pagado),
    pedido({ ...pagado, is_takeaway: true }),
    pedido({ ...pagado, is_takeaway: true }),
    pedido({ table_id: null, restaurant_tables: null }),
    pedido({ table_id: null, restaurant_tables: null }),
    pedido({ status: 'cancelado' }),
    pedido({}),
    pedido({}),
  ])
  expect(
    cuentas.map(({ orders, isClosed, totalAmount, tipsAmount }) => [
      orders.length,
      isClosed,
      totalAmount,
      tipsAmount,
    ]),
  ).toEqual([
    [2, false, 180, 10],
    [1, false, 90, 5],
    [1, false, 90, 5],
    [1, true, 90, 5],
    [1, true, 90, 5],
    [2, true, 180, 10],
  ])
  expect(cuentas[0]?.firstOrderDate).toBe(cuentas[0]?.orders[0]?.created_at)
})

test('the week is today and the six days before it, whole', () => {
  // Midnight in Mexico City.
  expect(rangoDe('hoy', '2027-03-03', '2027-03-03')).toEqual({
    desde: new Date('2027-03-03T06:00:00Z'),
    hasta: new Date('2027-03-04T05:59:59.999Z'),
  })
  // After midnight the evening goes on, with what it sells by then.
  expect(rangoDe('hoy', '2027-03-03', '2027-03-04').hasta).toEqual(new Date('2027-03-05T05:59:59.999Z'))
  expect(rangoDe('semana', '2027-03-03').desde).toEqual(new Date('2027-02-25T06:00:00Z'))
})

test('a deletion says what became of the stock', () => {
  expect(mensajeEliminarVenta(null)).toBe('La venta ya estaba eliminada')
  expect(mensajeEliminarVenta({ repetido: true, sin_inventario: true })).toBe('La venta ya estaba eliminada')
  expect(mensajeEliminarVenta({ sin_inventario: true })).toContain('el stock no cambió')
  expect(mensajeEliminarVenta({})).toBe('Cuenta eliminada correctamente')
})

test('a photo keeps the ending of its name', () => {
  expect(['ticket.final.jpeg', 'Señal'].map(extensionDe)).toEqual(['jpeg', 'Senal'])
})
