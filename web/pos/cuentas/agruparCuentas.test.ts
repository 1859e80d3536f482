/*
 * Checks how open orders become accounts and what is then derived from an account: the amount
 * owed, its label and the phrase about a refused charge. Each test builds orders with `pedido`,
 * changing only the fields it is about, and sends them through `agruparCuentas`, so the derived
 * values rest on real grouping.
 */
import { expect, test } from 'vitest'
import { decirCobroAnterior } from '@/pos/cobro/cobroAnterior.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { agruparCuentas, etiquetaCuenta, porCobrar } from '@/pos/cuentas/agruparCuentas.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

/**
 * The id becomes the last digit of the seconds, so it must be a single digit for a valid date, and
 * a higher id means a later order.
 */
const pedido = (id: string, cambios: Partial<PedidoAbierto> = {}): PedidoAbierto => ({
  id,
  branch_id: 's',
  table_id: null,
  is_takeaway: false,
  status: 'pendiente',
  total: 100,
  delivery_fee: 0,
  created_at: `2027-01-01T10:00:0${id}Z`,
  source: 'local',
  order_type: 'dine_in',
  is_call_center: false,
  customer_id: null,
  customer_name: null,
  customer_phone: null,
  customer_address: null,
  order_number: id,
  paid_online: false,
  discount_amount: 0,
  discount_reason: null,
  club_usado: 0,
  notes: null,
  waiter_id: null,
  driver_id: null,
  guests: null,
  order_items: [],
  restaurant_tables: null,
  ...cambios,
})
/**
 * The shared `table_id` is what joins orders into one account.
 */
const mesa5 = { table_id: 'm5', restaurant_tables: { table_number: 5 } }
/**
 * With `terminados` null, the status of each order decides whether it is ready.
 */
const nada = { meseros: new Map(), entregados: new Set<string>(), terminados: null }

test('a table is one account, everything else one each, and what was delivered comes first', () => {
  const cuentas = agruparCuentas(
    [pedido('1', mesa5), pedido('2', { ...mesa5, is_takeaway: true }), pedido('3', mesa5), pedido('4')],
    { ...nada, entregados: new Set(['4']), meseros: new Map([['w', 'Beto']]) },
  )
  // Order 4 is the newest but was delivered, so it leads. Orders 1 and 3 add up to 200, while
  // order 2 stays alone as takeaway despite its table.
  expect(cuentas.map(({ key, totalAmount }) => [key, totalAmount])).toEqual([
    ['takeaway-4', 100],
    ['table-m5', 200],
    ['takeaway-2', 100],
  ])
})

test('the customer of an order from the site names the account', () => {
  const web = { source: 'web', customer_name: 'Ana Ruiz', order_number: 'W9', order_type: 'pickup' } as const
  const [cuenta] = agruparCuentas(
    [pedido('1', { ...mesa5, customer_name: 'Luis' }), pedido('2', { ...mesa5, ...web })],
    nada,
  )
  // Luis comes first at the table, yet the web order's values win.
  expect(cuenta).toMatchObject({
    source: 'web',
    customerName: 'Ana Ruiz',
    orderNumber: 'W9',
    orderType: 'pickup',
  })
})

test('discount and loyalty balance are told apart, and both lower what is owed', () => {
  const [cuenta] = agruparCuentas(
    [pedido('1', { discount_amount: 70, club_usado: 20, discount_reason: 'Amigo + Saldo de lealtad' })],
    nada,
  )
  // The stored discount includes the loyalty balance: 70 - 20 leaves 50 as promotion, and the
  // balance is dropped from the reason.
  expect(cuenta).toMatchObject({ promoDiscount: 50, promoDiscountReason: 'Amigo', clubPrevio: 20 })
  // 100 - 50 - 20 = 30.
  expect(cuenta && porCobrar(cuenta)).toBe(30)
  const [pagada] = agruparCuentas([pedido('1', { paid_online: true })], nada)
  expect(pagada && porCobrar(pagada)).toBe(0)
})

test('an account is ready when each order is, by its status or by the kitchen', () => {
  const lista = [pedido('1', { ...mesa5, status: 'preparado' }), pedido('2', mesa5)]
  expect(agruparCuentas(lista, nada)[0]?.allReady).toBe(false)
  // Order 1 is missing from the kitchen's set and still counts as ready through its status.
  expect(agruparCuentas(lista, { ...nada, terminados: new Set(['2']) })[0]?.allReady).toBe(true)
})

// A title keeps the word after it, a title alone stays whole, and a long order number is cut to
// its end.
test.each([
  [mesa5, 'Mesa 5'],
  [{ customer_name: 'Ana Ruiz' }, 'Llevar #1 · Ana'],
  [{ customer_name: 'Ing. Lara Soto' }, 'Llevar #1 · Ing. Lara'],
  [{ customer_name: 'Señora' }, 'Llevar #1 · Señora'],
  [{ customer_name: 'Ana Ruiz', order_type: 'delivery' } as const, 'Domicilio #1 · Ana'],
  [{ order_number: 'CC-1a2b3c4d-5ef', order_type: 'delivery' } as const, 'Domicilio #…5ef'],
  [{}, 'Llevar #1'],
  [{ source: 'web', customer_name: 'Ana Ruiz' } as const, 'Web #1 · Ana'],
])('%j is called %s', (cambios, etiqueta) => {
  const [cuenta] = agruparCuentas([pedido('1', cambios)], nada)
  expect(cuenta && etiquetaCuenta(cuenta)).toBe(etiqueta)
})

// The order costs 100. Paying 60 leaves 40 missing and 130 is 30 too much, while 75 + 25 of
// discount and 115 - 15 of tip both match. In the last row 90 + 10 matches too, but the PIN hint
// decides the phrase.
test.each<[string, number, { propina?: number; descuento?: number; error?: string; pista?: string }]>([
  ['faltan $40', 60, {}],
  ['pagada, sin registrar', 75, { descuento: 25 }],
  ['sobran $30', 130, {}],
  ['pagada, sin registrar', 115, { propina: 15 }],
  ['falta el PIN', 90, { descuento: 10, error: 'PIN incorrecto', pista: 'pin_equivocado' }],
])(
  'an account whose charge was refused after it was paid says so: %s',
  (dicho, monto, { propina = 0, descuento = 0, ...op }) => {
    const payload = { order_ids: ['1'], pagos: [{ metodo: 'efectivo', monto }], propina, descuento }
    // Only some fields of an operation are given, hence the cast through `unknown`.
    const cobro = {
      tipo: 'cobrar',
      estado: 'rechazado',
      payload,
      ...op,
    } as unknown as OperacionCola<'cobrar'>
    const [cuenta, otra] = agruparCuentas([pedido('1', mesa5), pedido('2')], {
      ...nada,
      cobrosSinRegistrar: [cobro],
    })
    // The charge names order 1 alone, so the other account has nothing to say.
    expect([cuenta, otra].map((una) => una && decirCobroAnterior(una))).toEqual([dicho, null])
  },
)
