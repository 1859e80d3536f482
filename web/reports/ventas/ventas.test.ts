import { expect, test } from 'vitest'
import { agruparCuentasReporte, type PedidoReporte } from '@/reports/ventas/CuentaReporte.ts'
import { emparejarPromocion } from '@/reports/ventas/emparejarPromocion.ts'
import { type FiltroMetodo, filtrarCuentas } from '@/reports/ventas/filtrosDeCuentas.ts'
import { resumirVentas } from '@/reports/ventas/resumirVentas.ts'

let hora = 0
const pedido = (datos: Partial<PedidoReporte>): PedidoReporte => ({
  id: `pedido-${++hora}`,
  created_at: new Date(2027, 0, 1, 12, hora).toISOString(),
  status: 'pagado',
  is_takeaway: true,
  table_id: null,
  paid_at: '2027-01-01T20:00:00Z',
  paid_online: false,
  payment_method: 'efectivo',
  source: 'local',
  order_type: 'pickup',
  order_number: null,
  customer_name: null,
  is_call_center: false,
  total: 100,
  discount_amount: 0,
  tips: 0,
  restaurant_tables: null,
  order_payments: [],
  ...datos,
})
const enMesa = { is_takeaway: false, table_id: 'mesa4', restaurant_tables: { table_number: 4 } }

test('rounds that a table paid together are one account, with what each way to pay brought', () => {
  const mixto = { ...enMesa, payment_method: 'mixto', discount_amount: 10, tips: 10 }
  const cuentas = agruparCuentasReporte([
    pedido({
      ...mixto,
      order_payments: [
        { metodo: 'efectivo', monto: 60 },
        { metodo: 'tarjeta', monto: 40 },
      ],
    }),
    pedido({ ...mixto, order_payments: [{ metodo: 'tarjeta', monto: 100 }] }),
    pedido({ ...enMesa, status: 'pendiente', paid_at: null, payment_method: null }),
    pedido({ status: 'cancelado' }),
    pedido({
      source: 'web',
      order_type: 'delivery',
      order_number: '7',
      paid_online: true,
      payment_method: null,
    }),
  ])
  expect(cuentas).toMatchObject([
    { source: 'web', orderType: 'delivery', orderNumber: '7', paymentMethod: 'tarjeta_web' },
    { isClosed: false, tableNumber: 4, partes: [] },
    {
      isClosed: true,
      totalAmount: 180,
      tipsAmount: 20,
      partes: [
        { metodo: 'efectivo', cobrado: 60 },
        { metodo: 'tarjeta', cobrado: 140 },
      ],
    },
  ])
  const cuantas = (metodo: FiltroMetodo, origen: 'todos' | 'local' | 'web' = 'todos') =>
    filtrarCuentas(cuentas, metodo, origen).length
  expect([
    cuantas('efectivo'),
    cuantas('tarjeta_web'),
    cuantas('mixto'),
    cuantas('abiertos'),
    cuantas('todos', 'local'),
  ]).toEqual([1, 1, 1, 1, 2])
})

test('a fixed price goes to pairs, the dearest dishes first, and one may be left over', () => {
  const renglon = (product_id: string, unit_price: number, quantity = 1) => ({
    id: product_id,
    product_id,
    product_name: product_id,
    quantity,
    unit_price,
  })
  const promociones = new Map([['2 por 150', { price: 150, ids: new Set(['taco', 'torta']) }]])
  const de = (discount_reason: string, ...order_items: ReturnType<typeof renglon>[]) =>
    emparejarPromocion({ discount_amount: 60, discount_reason, order_items }, promociones)
  const agua = renglon('agua', 30)
  expect(de('2 por 150', renglon('taco', 90, 2), agua, renglon('torta', 120))).toEqual({
    reason: '2 por 150',
    price: 150,
    combos: [
      [
        { name: 'torta', price: 120 },
        { name: 'taco', price: 90 },
      ],
    ],
    leftover: [{ name: 'taco', price: 90 }],
    singles: [agua],
  })
  expect(de('2 por 150', renglon('taco', 90))).toBeNull()
  expect(de('2 por 150', renglon('taco', 90, 3))).toBeNull()
  expect(de('Cortesía', renglon('taco', 90, 2))).toBeNull()
})

test('what is still open stands apart from what was paid', () => {
  const dia = {
    branch_id: 'centro',
    dia: '2027-01-01',
    pedidos: 3,
    cuentas: 2,
    venta: 450,
    propinas: 50,
    envios: 40,
    cuentas_abiertas: 1,
    por_cobrar: 150,
    promo: false,
  }
  const metodo = { branch_id: 'centro', pagos: 1, cobrado: 0 }
  const resumen = resumirVentas({
    dias: [dia],
    horas: [],
    metodos: [
      { ...metodo, metodo: 'efectivo', venta: 270, propina: 30 },
      { ...metodo, metodo: 'sin método', venta: 180, propina: 20 },
    ],
    canales: [{ branch_id: 'centro', canal: 'web', pedidos: 1, venta: 100, por_cobrar: 50 }],
  })
  expect(resumen).toMatchObject({
    totalVentas: 450,
    ticketPromedio: 225,
    ventaAbierta: 150,
    propinas: 50,
    local: 350,
    web: 100,
  })
  expect(resumen.metodos.filter(({ monto }) => monto > 0).map(({ metodo }) => metodo)).toEqual([
    'efectivo',
    'otros',
  ])
})
