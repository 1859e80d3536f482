/*
 * Checks the sales, kitchen and delivery reports, and the deletion of sales, by writing rows
 * straight into the database of one test server and then calling its functions as a given persona.
 * The tests share that server and don't clean up after themselves, so each one takes its own range
 * of order ids. The order of the tests matters too: the refusals reuse the delivery order, and the
 * first deletion test reads the whole audit of deleted sales.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const { empresa, centro, taco, agua, mesa } = casa
/**
 * Pads the number to twelve digits, so 901 gives a uuid ending in 000000000901 that a test can
 * name before the row exists.
 */
const id = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`

let local: Taqueria
// The timezone decides where a report's day begins and ends, the coordinates are one end of the
// delivery's distance, and Lupe is the name expected both for the seller and for the driver.
beforeAll(async () => {
  local = await abrirTaqueria()
  await local.servidor.base.ejecutar(`
    update branches set timezone = 'America/Mexico_City', lat = 19.4, lng = -99.1 where id = '${centro}';
    update profiles set full_name = 'Lupe' where user_id = '${local.cuentas.mesero}'`)
})
afterAll(() => local.cerrar())

/**
 * Both ends belong to the range, so the same date twice asks for one whole day.
 */
const dia = { p_branch: centro, p_desde: '2026-03-07', p_hasta: '2026-03-07' }
const pedir = <T>(funcion: string, de: object = dia, quien: Persona = 'admin') =>
  local.llamar<T>(quien, funcion, de)

test('a day tells its dishes, its discounts and who sold, by the clock of the branch', async () => {
  // The three orders sit on the edges of 7 March at UTC-6: its first minute, its last, and
  // midnight of the 8th, which must stay out with its 500 and its discount of 5. In UTC the 23:59
  // sale would already be of the 8th. The last statement gives the lines the time of their order,
  // because they were inserted without one.
  await local.servidor.base.ejecutar(`
    insert into orders (id, branch_id, created_at, paid_at, status, order_type, total, discount_amount, waiter_id)
    select v.id::uuid, '${centro}', v.hora::timestamptz, v.hora::timestamptz, 'pagado', 'dine_in', v.total, v.menos, v.quien::uuid
    from (values ('${id(901)}', '2026-03-07 00:00-06', 300, 20, '${local.cuentas.mesero}'),
      ('${id(902)}', '2026-03-07 23:59-06', 100, 0, null),
      ('${id(903)}', '2026-03-08 00:00-06', 500, 5, null)) v (id, hora, total, menos, quien);
    insert into order_items (order_id, branch_id, product_id, product_name, quantity, unit_price, subtotal) values
      ('${id(901)}', '${centro}', '${taco}', 'Taco', 2, 100, 200),
      ('${id(901)}', '${centro}', null, 'Agua, "fría" (1 L)', 1, 100, 100),
      ('${id(902)}', '${centro}', '${taco}', 'Taco', 1, 100, 100), ('${id(903)}', '${centro}', '${taco}', 'Taco', 5, 100, 500);
    update order_items i set created_at = o.created_at from orders o where o.id = i.order_id`)
  // Tacos add up over both orders, 2 + 1 = 3 for 200 + 100. A line with no product is known by its
  // name alone and has null ids. The waiter's sale is net of the discount, 300 - 20 = 280, and the
  // order without a waiter keeps a row of its own, so the staff's sales still add up to 380.
  expect(await pedir('ventas_detalladas')).toEqual({
    productos: [
      { nombre: 'Taco', cantidad: 3, importe: 300, ids: [taco] },
      { nombre: 'Agua, "fría" (1 L)', cantidad: 1, importe: 100, ids: null },
    ],
    descuentos: 20,
    personal: [
      { id: local.cuentas.mesero, nombre: 'Lupe', pedidos: 1, venta: 280 },
      { id: null, nombre: null, pedidos: 1, venta: 100 },
    ],
  })
})

test('the kitchen is measured by rounds of 2 to 90 minutes, each from its own start', async () => {
  // Minutes and seconds after 13:00 at which a round came in, and at which its lines were crossed off.
  const rondas: readonly [pedido: number, ronda: number, entra: string, ...tachan: (string | null)[]][] = [
    [911, 1, '0:00', '10:00', '15:00', null],
    [911, 2, '30:00', '45:06'],
    [912, 3, '0:00', '1:59'],
    [912, 4, '0:00', '2:00'],
    [913, 5, '0:00', '90:00'],
    [913, 6, '0:00', '90:01'],
    [913, 7, '0:00', null],
    // Two nights later, before midnight and after it.
    [914, 8, '3530:00', '3550:00'],
    [914, 9, '3570:00', '3585:00'],
  ]
  // Turns '45:06' into 45 minutes and 6 seconds past 13:00. Minutes may run past 59: '3530:00' is
  // 58 hours and 50 minutes later, 23:50 on the 11th.
  const en = (texto: string) =>
    `timestamptz '2026-03-09 13:00-06' + interval '${texto.replace(':', ' min ')} s'`
  // Each crossing time becomes one line of its round, the first a taco and the others water, and
  // the lines of a round share a batch_id. For null the where clause is false, so the line exists
  // without a crossing; the '0:00' there only keeps the statement valid. Line and crossing go in
  // one statement because the crossing needs the id just returned.
  await local.servidor.base.ejecutar(`
    insert into orders (id, branch_id, created_at, paid_at, status, order_type, total, table_id, is_takeaway)
    select v.id::uuid, '${centro}', v.hora, v.hora, 'pagado', 'dine_in', 1, '${mesa}', v.id = '${id(913)}'
    from (values ('${id(911)}', ${en('0:00')}), ('${id(912)}', ${en('0:00')}), ('${id(913)}', ${en('0:00')}),
      ('${id(914)}', ${en('3530:00')})) v (id, hora);
    ${rondas
      .flatMap(([pedido, ronda, entra, ...tachan]) =>
        tachan.map(
          (tacha, i) => `with i as (
            insert into order_items (order_id, branch_id, batch_id, product_id, product_name, unit_price, subtotal, created_at)
            values ('${id(pedido)}', '${centro}', '${id(ronda)}', ${i ? `'${agua}', 'Agua'` : `'${taco}', 'Taco'`}, 1, 1, ${en(entra)})
            returning id)
          insert into kitchen_crossed_items (order_item_id, branch_id, crossed_at)
          select id, '${centro}', ${en(tacha ?? '0:00')} from i where ${tacha !== null};`,
        ),
      )
      .join('\n')}`)
  const nueve = { ...dia, p_desde: '2026-03-09', p_hasta: '2026-03-09' }
  // A round lasts from its entry to the last crossing among its lines, so round 1 takes 15 minutes
  // although one line was never crossed. The rounds of 1:59 and 90:01 and the uncrossed one are
  // left out, which leaves 15, 15.1, 2 and 90: 122.1 / 4 gives the average of 30.5. Exactly 15 is
  // still on time, 15.1 is not. Round 2 is timed from its own 13:30, not from its order's 13:00.
  expect(await pedir('tiempos_cocina', nueve)).toMatchObject({
    limite: 15,
    comandas: 4,
    minimo: 2,
    maximo: 90,
    a_tiempo: 2,
    horas: [{ hora: 13, promedio: 30.5, comandas: 4 }],
    dias: [{ dia: '2026-03-09', comandas: 4 }],
    productos: [
      { nombre: 'Taco', cuantos: 4 },
      { nombre: 'Agua', promedio: 15, cuantos: 1 },
    ],
    categorias: [
      { nombre: 'Platos', cuantos: 4 },
      { nombre: 'Bebidas', cuantos: 1 },
    ],
    lentas: [
      { minutos: 90, para_llevar: true, productos: 'Taco' },
      { minutos: 15.1 },
      { minutos: 15, para_llevar: false, mesa: 1, productos: 'Taco, Agua' },
      { minutos: 2 },
    ],
  })
  // They are measured by the month, and one of the months ends that midnight.
  const meses = { ...dia, p_desde: '2026-01-12', p_hasta: '2026-05-01' }
  // Steps of a month from 12 January meet at the midnight that begins 12 March. Round 8 enters at
  // 23:50 and is crossed at 00:10, round 9 enters at 00:30, so a wrong edge would lose one or
  // count it twice. Both belong to order 914, yet fall on different days: the day comes from the
  // round, not from the order.
  expect(await pedir('tiempos_cocina', meses)).toMatchObject({
    comandas: 6,
    maximo: 90,
    dias: [
      { dia: '2026-03-09', comandas: 4 },
      { dia: '2026-03-11', promedio: 20, comandas: 1 },
      { dia: '2026-03-12', promedio: 15, comandas: 1 },
    ],
    productos: [{ cuantos: 6 }, { cuantos: 1 }],
    lentas: [{ minutos: 90 }, { minutos: 20 }, { minutos: 15.1 }, { minutos: 15 }, { minutos: 15 }, {}],
  })
  // The end, still 7 March, comes before the start here, and the answer is an empty report instead
  // of an error.
  expect(await pedir('tiempos_cocina', { ...dia, p_desde: '2026-03-10' })).toMatchObject({
    comandas: 0,
    lentas: [],
  })
  // A range without a real end must also come back with the same six rounds; stepping by month up
  // to infinity would never finish.
  const siempre = { ...dia, p_desde: '0001-01-01', p_hasta: 'infinity' }
  expect(await pedir('tiempos_cocina', siempre)).toMatchObject({ comandas: 6 })
})

test('a delivery tells its customer, the way there and who brought it', async () => {
  const [pedido, cliente] = [id(921), id(922)]
  // The default address and the customer's name differ from those on the order, so the
  // expectations can tell which row each value came from.
  await local.servidor.base.ejecutar(`
    insert into customers (id, company_id, name, phone, created_at)
      values ('${cliente}', '${empresa}', 'Eva', '5512345678', '2025-12-31 23:00-06');
    insert into customer_addresses (company_id, customer_id, address, cross_streets, notes, is_default)
      values ('${empresa}', '${cliente}', 'Otra 2', 'Lejos', null, true), ('${empresa}', '${cliente}', 'Luna 1', 'Sol y Mar', 'Verde', false);
    insert into orders (id, branch_id, status, order_type, is_takeaway, total, delivery_fee, customer_id, customer_name,
      customer_address, delivery_lat, delivery_lng)
      values ('${pedido}', '${centro}', 'preparado', 'delivery', true, 240, 40, '${cliente}', 'Eva M.', 'Luna 1', 19.41, -99.1);
    insert into delivery_assignments (company_id, branch_id, order_id, driver_id)
      values ('${empresa}', '${centro}', '${pedido}', '${local.cuentas.mesero}')`)
  // What the order says wins: 'Eva M.' and 'Luna 1', whose cross streets and notes come from the
  // saved address with the same text, not from the default one. The customer dates from 23:00 on
  // 31 December at the branch, already January in UTC. A hundredth of a degree of latitude, 19.40
  // to 19.41, is about 1.11 km, given as 1.1.
  expect(await pedir('detalle_entrega', { p_order_id: pedido })).toMatchObject({
    cliente: { nombre: 'Eva M.', telefono: '5512345678', pedidos: 1, cliente_desde: '2025-12-31' },
    direccion: { texto: 'Luna 1', entre_calles: 'Sol y Mar', referencias: 'Verde', distancia_km: 1.1 },
    sucursal: 'Centro',
    pedido: { envio: 40, total: 240, descuento: 0, pagado_en_linea: false },
    repartidor: { nombre: 'Lupe', salio: null, entregado: null },
  })
})

test.each(['encargado', 'vecino'] as const)('%s reads no reports of the house', async (quien) => {
  // The arguments are ones that work for the admin, including the delivery order of the test
  // before, so the refusal is due to the persona.
  for (const [funcion, de] of [
    ['ventas_detalladas', dia],
    ['tiempos_cocina', dia],
    ['detalle_entrega', { p_order_id: id(921) }],
  ] as const) {
    await expect(pedir(funcion, de, quien)).rejects.toThrow('No tienes permiso')
  }
})

test('a sale that is deleted after its closing names the session that goes on counting it', async () => {
  const caja = await local.abrirCaja('cajero')
  const vender = async (n: number) => {
    await local.servidor.base.ejecutar(`
      insert into orders (id, branch_id, status, paid_at, order_type, is_takeaway, total, payment_method, cash_session_id)
      values ('${id(n)}', '${centro}', 'pagado', now(), 'pickup', true, 70, 'efectivo', '${caja}')`)
    return id(n)
  }
  const eliminar = (pedido: string, quien: Persona = 'admin') =>
    pedir('eliminar_venta', { p_order_ids: [pedido], p_justificacion: 'Prueba' }, quien)
  const ventas = [await vender(931), await vender(932)]
  await eliminar(ventas[0] ?? '')
  const cajero = local.servidor.cliente(await local.servidor.token(local.cuentas.cajero))
  // The session is closed between the two deletions. The first sale was gone by then, so its audit
  // row names no session; the second was there at the closing, so its row must carry the session's
  // id.
  await cajero.from('cash_register_sessions').update({ status: 'closed', actual_cash: 100 }).eq('id', caja)
  await eliminar(ventas[1] ?? '')
  // The query has no filter and expects exactly two rows, so a test that deletes sales must not
  // run before this one.
  expect(
    await local.servidor.base.consultar('select caja_cerrada from deleted_sales_audit order by deleted_at'),
  ).toEqual([{ caja_cerrada: null }, { caja_cerrada: caja }])
})

test('an account that went on past midnight is deleted as a whole', async () => {
  // Both orders are of one table and, as now() stands still within a statement, were paid at the
  // same instant, though the first was opened on 1 May at 23:30.
  await local.servidor.base.ejecutar(`
    insert into orders (id, branch_id, table_id, status, paid_at, created_at, order_type, total, payment_method) values
      ('${id(941)}', '${centro}', '${mesa}', 'pagado', now(), '2026-05-01 23:30-06', 'dine_in', 900, 'efectivo'),
      ('${id(942)}', '${centro}', '${mesa}', 'pagado', now(), now(), 'dine_in', 100, 'efectivo')`)
  const eliminar = (...p_order_ids: string[]) =>
    pedir('eliminar_venta', { p_order_ids, p_justificacion: 'Duplicada' }, 'admin')
  // The later order alone is refused, as the account also holds one of another day. Naming both in
  // one call lets the deletion through.
  await expect(eliminar(id(942))).rejects.toThrow('de otro día')
  expect(await eliminar(id(941), id(942))).toMatchObject({ repetido: false })
})
