/*
 * Checks what the till works out for itself while orders wait in its queue: prices by the menu
 * copy, the lines of an assembled order, the open orders with the queue laid over them, and the
 * text that describes an operation. Small builders make partial objects and cast them to the full
 * types, so a field that a case leaves out is undefined at run time. The queue cases share one
 * base order, three tacos at 60 with a delivery fee of 35, and their totals can be worked out from
 * it.
 */
import { describe, expect, test } from 'vitest'
import type { CopiaMenu } from '@/core/local/menuGuardado.ts'
import type { OperacionCola, PayloadsCola, TipoOperacion } from '@/pos/cola/OperacionCola.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { aplicarColaAPedidos } from '@/pos/offline/aplicarColaAPedidos.ts'
import { armarPedido } from '@/pos/offline/armarPedido.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { descuentoDeTicket, totalLineas } from '@/pos/offline/importesTicket.ts'
import { type LineaOffline, preciosOffline } from '@/pos/offline/preciosOffline.ts'

/**
 * Pastor and Suadero share the lowest price, which gives the first pricing case its tie. The
 * protein costs 135.5 and its product 120, so a result tells which of the two was taken.
 */
const menu = {
  productos: [
    { id: 'asada', name: 'Asada', price: 120 },
    { id: 'pastor', name: 'Pastor', price: 90 },
    { id: 'suadero', name: 'Suadero', price: 90 },
  ],
  proteinas: [{ id: 'res', product_id: 'asada', name: 'Res', price: 135.5 }],
  promociones: [
    { id: '3x2', name: '3x2', price: 0, promotion_type: 'discount_cheapest', is_active: true },
    { id: 'duo', name: 'Dúo', price: 150, promotion_type: 'fixed_price', is_active: true },
  ],
} as unknown as CopiaMenu

/**
 * Neither the price of 7 nor the name occurs in the menu, so a result that carries them was taken
 * from the ticket.
 */
const linea = (product_id: string, datos: Partial<LineaOffline> = {}): LineaOffline => ({
  product_id,
  quantity: 1,
  unit_price: 7,
  nombre: 'del ticket',
  ...datos,
})
/**
 * Each line asks for two, yet the cases expect one: a grouped line counts as a single piece.
 */
const enPromocion = (promo_id: string, ...productos: string[]) =>
  productos.map((id) => linea(id, { promo_id, promo_grupo: 'g', quantity: 2 }))

describe('prices without network', () => {
  // Expected rows read price, name, quantity. In the first case 120, 90 and 90 leave the first 90
  // free, so the group costs 210.
  test.each<[string, LineaOffline[], [number, string, number][]]>([
    [
      'of equally cheap products the first is free',
      enPromocion('3x2', 'asada', 'pastor', 'suadero'),
      [
        [120, 'Asada (3x2)', 1],
        [0, 'Pastor (GRATIS - 3x2)', 1],
        [90, 'Suadero (3x2)', 1],
      ],
    ],
    [
      'a promotion at a fixed price stands on its first line',
      enPromocion('duo', 'asada', 'pastor'),
      [
        [150, 'Asada (Dúo)', 1],
        [0, 'Pastor (Dúo)', 1],
      ],
    ],
    [
      'proteins have their own price, quantities are whole',
      [linea('asada', { protein_id: 'res', quantity: 2.6 })],
      [[135.5, 'Asada (Res)', 3]],
    ],
    [
      'what the menu does not know stays as the ticket had it',
      [linea('nuevo'), linea('asada', { protein_id: 'otra' }), ...enPromocion('vieja', 'asada')],
      [
        [7, 'del ticket', 1],
        [7, 'del ticket', 1],
        [7, 'del ticket', 1],
      ],
    ],
  ])('%s', (_caso, lineas, esperadas) => {
    const precios = preciosOffline(lineas, menu)
    expect(precios.map(({ precio, nombre, cantidad }) => [precio, nombre, cantidad])).toEqual(esperadas)
  })

  test('an order holds whole quantities, one of each promotion line, and notes without blanks', async () => {
    const { items } = await armarPedido(
      {
        branchId: 'centro',
        tipo: 'mesa',
        clave: 'pedido-1',
        orderId: 'o',
        batchId: 'b',
        items: [
          linea('asada', { quantity: 2.6, notes: '  ', promo_id: 'suelta' }),
          linea('asada', { quantity: 3, promo_id: '3x2', promo_grupo: 'g' }),
          linea(''),
          linea('asada', { quantity: 0 }),
        ].map((una, lugar) => ({ ...una, id: `l${lugar}` })),
      },
      null,
    )
    // Four lines go in and two come out: the one without a product and the one with quantity 0 are
    // dropped. 2.6 rounds to 3, and a promo_id without a group is cleared.
    expect(items).toMatchObject([
      { product_id: 'asada', quantity: 3, notes: null, protein_id: null, promo_id: null, promo_grupo: null },
      { product_id: 'asada', quantity: 1, notes: null, protein_id: null, promo_id: '3x2', promo_grupo: 'g' },
    ])
  })

  test('a discount never exceeds the products', () => {
    // 150 percent of 200 would be 300, and is held at 200.
    expect(descuentoDeTicket(200, 'percentage', 150)).toBe(200)
    expect(descuentoDeTicket(200, 'percentage', 12.5)).toBe(25)
    expect(descuentoDeTicket(200, 'fixed', 250)).toBe(200)
    // A courtesy takes off everything, whatever its value says.
    expect(descuentoDeTicket(200, 'courtesy', 0)).toBe(200)
    expect(descuentoDeTicket(0, 'courtesy', 100)).toBe(0)
    expect(descuentoDeTicket(200, null, 50)).toBe(0)
    // The extra 25 starts the sum: 25 + 3 × 10.10 = 55.30.
    expect(totalLineas([{ precio: 10.1, cantidad: 3 }], 25)).toBe(55.3)
  })
})

/**
 * The cast hides missing fields from the compiler, so a case must give those that the tested code
 * reads. `datos` is spread last and can replace the state or the capture time.
 */
const captura = <Tipo extends TipoOperacion>(
  tipo: Tipo,
  payload: Partial<PayloadsCola[Tipo]>,
  datos: Partial<OperacionCola> = {},
) => ({ tipo, payload, estado: 'pendiente', client_ts: '20:00', ...datos }) as unknown as OperacionCola

const renglon = (id: string, quantity: number) =>
  ({ id, quantity, precio_cliente: 60, nombre: 'Taco', notes: null }) as never
/**
 * The products come to 3 × 60 = 180. As an open order it totals 215, fee included and discount
 * left out; described as an operation it reads 205, with the 10 taken off.
 */
const nuevo = (datos: Partial<PayloadsCola['crear_pedido']> = {}) =>
  captura('crear_pedido', {
    order_id: 'A',
    tipo: 'domicilio',
    envio: 35,
    descuento_monto: 10,
    folio: 'C-0001',
    cliente: null,
    items: [renglon('a', 3)],
    ...datos,
  })

describe('the open orders with the queue laid over them', () => {
  // ['A', 275, 3, 1] is order A with a total of 275 and lines of three and one.
  const totales = (pedidos: PedidoAbierto[]) =>
    pedidos.map(({ id, total, order_items }) => [id, total, ...order_items.map(({ quantity }) => quantity)])

  test('an order grows, shrinks and goes as it was captured', () => {
    // `aplicar` adds to this same array and lays the whole queue over an empty list again, so each
    // expectation builds on the operations before it.
    const ops = [nuevo()]
    const aplicar = (op: OperacionCola) => {
      ops.push(op)
      return totales(aplicarColaAPedidos([], ops))
    }
    expect(aplicarColaAPedidos([], ops)).toMatchObject([
      { order_type: 'delivery', delivery_fee: 35, discount_reason: 'Descuento', offline: true },
    ])
    // Captured after the clock was set back.
    expect(
      aplicar(captura('agregar_ronda', { order_id: 'A', items: [renglon('b', 1)] }, { client_ts: '17:00' })),
    ).toEqual([['A', 275, 3, 1]])
    // Two of the three tacos go: 275 − 120 = 155.
    expect(aplicar(captura('cancelar_item', { item_id: 'a', cantidad: 2 }))).toEqual([['A', 155, 1, 1]])
    // Two are cancelled where one is left: only that one's 60 comes off, and the line goes.
    expect(aplicar(captura('cancelar_item', { item_id: 'a', cantidad: 2 }))).toEqual([['A', 95, 1]])
    // Without lines the order goes too, although its fee of 35 would remain.
    expect(aplicar(captura('cancelar_item', { item_id: 'b', cantidad: 1 }))).toEqual([])
  })

  test('what has arrived counts once, what was refused does not count', () => {
    const [pedido] = aplicarColaAPedidos([], [nuevo()])
    const recibido = [{ ...pedido, offline: undefined } as PedidoAbierto]
    expect(totales(aplicarColaAPedidos(recibido, [nuevo()]))).toEqual([['A', 215, 3]])
    const ronda = captura('agregar_ronda', { order_id: 'A', items: [renglon('a', 3)] })
    // The round's line id is already in the order. Added again, it would make the total 395.
    expect(totales(aplicarColaAPedidos(recibido, [ronda]))).toEqual([['A', 215, 3]])
    // There were four before a colleague took off the one that had run out.
    const anulacion = captura('cancelar_item', { item_id: 'a', cantidad: 1, vistos: 4 })
    // `vistos` says 4 and the order holds 3, so the one to cancel is already gone; another taken
    // off would leave 2.
    expect(totales(aplicarColaAPedidos(recibido, [anulacion]))).toEqual([['A', 215, 3]])
    const cobro = captura('cobrar', { order_ids: ['A'] })
    expect(aplicarColaAPedidos(recibido, [cobro])).toEqual([])
    // A refused charge leaves the order open.
    expect(totales(aplicarColaAPedidos(recibido, [{ ...cobro, estado: 'rechazado' }]))).toHaveLength(1)
    // It arrived, and then the network went before the orders could be read again.
    const llegado = { ...cobro, estado: 'hecho', hecho_en: 2000 } as const
    // The charge was done at 2000, after the reading at 1000, so it still hides the order. A
    // reading at 3000 is newer than the charge and stands as it is.
    expect(aplicarColaAPedidos(recibido, [llegado], 1000)).toEqual([])
    expect(aplicarColaAPedidos(recibido, [llegado], 3000)).toHaveLength(1)
    // Somebody set the clock right since: what another till has charged meanwhile is not open again.
    const creado = { ...nuevo(), estado: 'hecho', hecho_en: Date.now() + 3_600_000 } as OperacionCola
    expect(aplicarColaAPedidos([], [creado], Date.now())).toEqual([])
  })
})

// Each row expects title, ticket and amount. For a table without a fee the amount is 180 − 10 =
// 170. The last row has a type outside the union: the type itself becomes the title, and the rest
// is null.
test.each<[OperacionCola, unknown[]]>([
  [nuevo(), ['Pedido a domicilio', 'C-0001', 205]],
  [nuevo({ tipo: 'mesa', table_number: 4, envio: 0 }), ['Pedido mesa 4', 'C-0001', 170]],
  [captura('agregar_ronda', { items: [renglon('a', 2)] }), ['Ronda', null, 120]],
  [captura('cobrar', { etiqueta: 'Mesa 4', monto: 300 }), ['Cobro Mesa 4', null, 300]],
  [
    captura('cancelar_item', { cantidad: 2, nombre: 'Taco', unit_price: 60 }),
    ['Cancelación: 2× Taco', null, 120],
  ],
  [captura('retiro', { motivo: 'Banco', monto: 500 }), ['Retiro: Banco', null, 500]],
  [captura('otra' as 'retiro', {}), ['otra', null, null]],
])('an operation reads as %#', (op, [titulo, ticket, monto]) => {
  expect(describirOperacion(op)).toEqual({ titulo, ticket, monto })
})
