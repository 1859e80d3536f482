/*
 * Tests how `crear_pedido_local` takes orders, by calling it as different staff members on one
 * taquería that is opened before the first test and closed after the last. Most orders go through
 * `pedir`, which fills in a plain takeaway sale and lets each test override what it is about. The
 * answer is checked first, and then often the tables behind it, read with plain SQL through
 * `consultar`. The tests share one database and rows stay behind, so a query over a whole table
 * also sees what earlier tests wrote, and moving a test can change its result.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

interface Pedido {
  readonly order_id: string
  /**
   * Includes the delivery fee but is not lowered by the discount: a taco of 100 delivered for 40
   * with a courtesy of 100 still has a total of 140, of which 40 is left to pay.
   */
  readonly total: number
  readonly discount_amount: number
  readonly delivery_fee: number
}

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
})
afterAll(() => local.cerrar())

/**
 * `mas` is spread last, so it can add fields such as `promo_id` or `precio_cliente` to the line.
 */
const renglon = (product_id: string, quantity = 1, mas = {}) => ({ product_id, quantity, ...mas })
/**
 * Every call draws a new `p_clave`, so two equal calls are two orders. A test that wants a repeat
 * has to pass its own key in `mas`, which wins over the defaults.
 */
const pedir = (quien: Persona, p_items: object[], mas = {}) =>
  local.llamar<Pedido>(quien, 'crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_clave: crypto.randomUUID(),
    p_items,
    ...mas,
  })
const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)
/**
 * `unit_price` arrives as text with two decimals, hence '100.00' in the expectations. Sorting by
 * `orden` lets them list the lines in a fixed order.
 */
const lineasDe = (pedido: Pedido) =>
  consultar<{ product_name: string; quantity: number; unit_price: string }>(
    'select product_name, quantity, unit_price from order_items where order_id = $1 order by orden',
    pedido.order_id,
  )

test('the menu names and prices what was ordered', async () => {
  // With network the client's own price and name count for nothing: the taco sent at 1 as 'Regalo'
  // is sold as 'Taco' at 100. The total is 3 × 100 + 120 = 420.
  const pedido = await pedir(
    'mesero',
    [
      renglon(casa.taco, 3, { precio_cliente: 1, nombre: 'Regalo' }),
      renglon(casa.torta, 1, { protein_id: casa.pierna }),
    ],
    { p_tipo: 'mesa', p_table_id: casa.mesa, p_guests: 4 },
  )
  expect(pedido).toMatchObject({ total: 420, discount_amount: 0, delivery_fee: 0 })
  expect(await lineasDe(pedido)).toMatchObject([
    { product_name: 'Taco', quantity: 3, unit_price: '100.00' },
    { product_name: 'Torta (Pierna)', quantity: 1, unit_price: '120.00' },
  ])
  expect(await consultar('select status from restaurant_tables where id = $1', casa.mesa)).toEqual([
    { status: 'ocupada' },
  ])
  // Passing `p_order_id` adds a round to an existing order instead of opening one. The answer
  // carries the same id and the new total of the whole order: 420 + 2 × 40 = 500.
  const ronda = await pedir('mesero', [renglon(casa.agua, 2)], {
    p_tipo: 'mesa',
    p_order_id: pedido.order_id,
  })
  expect(ronda).toMatchObject({ order_id: pedido.order_id, total: 500 })
  // Taken at a table that its guests have left for another one: by now it may be somebody else's.
  const deOtraMesa = { p_tipo: 'mesa', p_order_id: pedido.order_id, p_table_id: casa.otraMesa }
  await expect(pedir('mesero', [renglon(casa.agua)], deOtraMesa)).rejects.toThrow('está ahora en la Mesa 1')

  const domicilio = await pedir('cajero', [renglon(casa.taco)], { p_tipo: 'domicilio' })
  expect(domicilio).toMatchObject({ total: 140, delivery_fee: 40 })
})

test('what was sold without network keeps its ids, prices and number', async () => {
  const [p_nuevo_order_id, p_batch_id, id] = [crypto.randomUUID(), crypto.randomUUID(), crypto.randomUUID()]
  const hace = (ms: number) => new Date(Date.now() - ms).toISOString()
  const sinInternet = { p_offline: true, p_nuevo_order_id, p_batch_id, p_folio_local: 'C-0007' }
  // The product id is made up, so the menu has no such dish. The sale must stand on the name and
  // price that came with it.
  const viejo = renglon(crypto.randomUUID(), 1, { id, precio_cliente: 95, nombre: 'Taco de antes' })
  const creado = hace(3_600_000)
  const pedido = await pedir('cajero', [viejo], { ...sinInternet, p_creado_en: creado })
  expect(pedido).toMatchObject({ order_id: p_nuevo_order_id, total: 95 })
  expect(
    await consultar(
      `select i.id, i.batch_id, product_name, order_number, o.created_at = $2 as entonces
       from order_items i join orders o on o.id = order_id where order_id = $1`,
      p_nuevo_order_id,
      creado,
    ),
  ).toEqual([
    { id, batch_id: p_batch_id, product_name: 'Taco de antes', order_number: 'C-0007', entonces: true },
  ])

  // A device whose clock is days ahead, or has fallen back to the year it was made in.
  for (const p_creado_en of [hace(-86_400_000), '2010-01-01']) {
    // Neither time can be believed, so the order gets the server's time instead. Passing
    // `p_creado_en` as the message of `expect` shows which of the two clocks failed.
    const { order_id } = await pedir('cajero', [renglon(casa.taco)], { p_offline: true, p_creado_en })
    const reciente = `select created_at between now() - interval '1 minute' and now() as es from orders where id = $1`
    expect(await consultar(reciente, order_id), p_creado_en).toEqual([{ es: true }])
  }
  // Managers learn why today sold so much.
  await pedir('cajero', [renglon(casa.taco)], { p_offline: true, p_creado_en: '2010-01-02' })
  // Exactly one notice is expected although two sales dated 2010 were made, the first of them in
  // the loop above. The query reads all notices, so an earlier test that caused one would break
  // this.
  expect(await consultar("select error from conflictos_sync where tipo = 'aviso'")).toEqual([
    { error: expect.stringContaining('hace más de 30 días') },
  ])
})

test('an ended session is told apart from a refusal, so that a queue waits for the next one', async () => {
  const { servidor, cuentas } = local
  // The session id is invented, so the token belongs to no session that exists. The call goes
  // through `cliente` directly because the HTTP status is part of what is checked.
  const token = await servidor.token(cuentas.cajero, { session_id: crypto.randomUUID() })
  const p_items = [renglon(casa.taco)]
  const pedido = { p_branch_id: casa.centro, p_tipo: 'para_llevar', p_clave: 'pedido-1', p_items }
  expect(await servidor.cliente(token).rpc('crear_pedido_local', pedido)).toMatchObject({
    status: 401,
    error: { message: 'JWT expired' },
  })
})

test('keys are kept for a year, and an order that comes even later is not made twice', async () => {
  const pedido = { p_clave: 'del año pasado', p_nuevo_order_id: crypto.randomUUID() }
  await pedir('cajero', [renglon(casa.taco)], pedido)
  // Ages every stored key, not just the one under test, because the update has no `where`.
  const envejecer = (edad: string) =>
    consultar(`update privado.operaciones set created_at = now() - $1::interval`, edad)
  await envejecer('11 months')
  // At 11 months the key still answers with the first order's id.
  expect(await pedir('cajero', [renglon(casa.taco)], pedido)).toMatchObject({
    order_id: pedido.p_nuevo_order_id,
  })
  await envejecer('13 months')
  // Sales with fresh keys go on until no aged key is left, so the clearing of old keys is expected
  // to happen as orders come in. New keys are younger than a day and don't prolong the loop.
  while (
    (await consultar(`select from privado.operaciones where created_at < now() - interval '1 day'`)).length
  )
    await pedir('cajero', [renglon(casa.taco)])
  // The key is forgotten by now, so what stops the second order is its id, which is already taken:
  // 23505 is PostgreSQL's unique violation.
  await expect(pedir('cajero', [renglon(casa.taco)], pedido)).rejects.toMatchObject({ code: '23505' })
})

describe('at the same moment', () => {
  test('one key makes one order, and everybody hears of it', async () => {
    const p_clave = `pedido-${crypto.randomUUID()}`
    // All six calls are sent before any answer is awaited, so they compete for the key. Each must
    // still succeed, since one rejection would fail `Promise.all`.
    const respuestas = await Promise.all(
      Array.from({ length: 6 }, () => pedir('cajero', [renglon(casa.taco)], { p_clave })),
    )
    expect(new Set(respuestas.map((una) => una.order_id)).size).toBe(1)
    // The neighbour's keys are its own.
    await expect(pedir('vecino', [renglon(casa.taco)], { p_clave })).rejects.toThrow('permiso')
  })

  test('orders are numbered without a gap, and rounds of one order all count', async () => {
    const vendedores: Persona[] = ['cajero', 'otroCajero', 'mesero', 'admin']
    // Four sellers take four orders each. The fallback satisfies the type checker, as `i % 4`
    // stays within the list.
    const varios = Array.from({ length: 16 }, (_, i) => vendedores[i % 4] ?? 'admin')
    const pedidos = await Promise.all(varios.map((quien) => pedir(quien, [renglon(casa.taco)])))
    const folios = await consultar<{ folio: number }>(
      'select order_number::int as folio from orders where id = any ($1) order by 1',
      pedidos.map((pedido) => pedido.order_id),
    )
    const primero = folios[0]?.folio ?? 0
    // Compares with a run counted up from the lowest number: if that is 8, the sixteen must be 8
    // to 23. A gap, a duplicate or a missing order breaks the match.
    expect(folios.map(({ folio }) => folio)).toEqual(pedidos.map((_, i) => primero + i))

    const p_order_id = pedidos[0]?.order_id
    // Sixteen rounds of one agua at 40 reach the same order at once: 100 + 16 × 40 = 740. A round
    // that overwrote another's total would leave less.
    await Promise.all(varios.map((quien) => pedir(quien, [renglon(casa.agua)], { p_order_id })))
    expect(await consultar('select total::int from orders where id = $1', p_order_id)).toEqual([
      { total: 740 },
    ])
  })
})

describe('a promotion', () => {
  const [dosPorUno, combo] = [crypto.randomUUID(), crypto.randomUUID()]
  // Each line asks for 2 on purpose: a promotion takes one of each line, as the quantity of 1 on
  // the free torta shows. The group name is the same for every promotion, so `promo_id` has to
  // tell them apart.
  const de = (promo_id: string, ...productos: string[]) =>
    productos.map((producto) => renglon(producto, 2, { promo_id, promo_grupo: 'promo-1' }))

  // The 2x1 wants two dishes of `platos` and is not valid for delivery. The combo has a place for
  // any dish and one for a participant, and agua is the one product linked to it.
  beforeAll(() =>
    local.servidor.base.ejecutar(`
      insert into promotions (id, company_id, name, promotion_type, price, valid_delivery) values
        ('${dosPorUno}', '${casa.empresa}', '2x1', 'discount_cheapest', 0, false),
        ('${combo}', '${casa.empresa}', 'Combo', 'fixed_price', 120, true);
      insert into product_promotions (company_id, product_id, promotion_id)
        values ('${casa.empresa}', '${casa.agua}', '${combo}');
      insert into promotion_items (company_id, promotion_id, category_id, quantity, must_be_participant) values
        ('${casa.empresa}', '${dosPorUno}', '${casa.platos}', 2, false),
        ('${casa.empresa}', '${combo}', null, 1, false), ('${casa.empresa}', '${combo}', null, 1, true);`),
  )
  // Lifts the limits on day and hour that the last test of this group sets, so the others can sell
  // at whatever time they run.
  beforeEach(() =>
    local.servidor.base.ejecutar(`update promotions set valid_days = '{}', valid_from_time = null`),
  )

  test('frees its cheapest dish or has one price, each dish once', async () => {
    const gratis = await pedir('cajero', de(dosPorUno, casa.torta, casa.taco))
    expect(gratis.total).toBe(100)
    expect(await lineasDe(gratis)).toMatchObject([
      { product_name: 'Torta (GRATIS - 2x1)', quantity: 1, unit_price: '0.00' },
      { product_name: 'Taco (2x1)', unit_price: '100.00' },
    ])
    const fijo = await pedir('cajero', de(combo, casa.taco, casa.agua))
    expect(await lineasDe(fijo)).toMatchObject([
      { product_name: 'Taco (Combo)', unit_price: '120.00' },
      { product_name: 'Agua (Combo)', unit_price: '0.00' },
    ])
  })

  // In the first case both promotions carry the group 'promo-1' and are still priced apart: 120
  // for the combo plus 100 for two tacos at 2x1. In the second, a line with quantity 0 comes first
  // and must neither fill a place nor carry the price.
  test.each([
    [
      'shares its group with another one',
      () => [...de(combo, casa.taco, casa.agua), ...de(dosPorUno, casa.taco, casa.taco)],
      220,
    ],
    [
      'is led by none of a dish',
      () => [{ ...de(combo, casa.taco)[0], quantity: 0 }, ...de(combo, casa.taco, casa.agua)],
      120,
    ],
  ])('costs what it costs when it %s', async (_, lineas, total) => {
    expect(await pedir('mesero', lineas())).toMatchObject({ total })
  })

  // The order of the dishes matters: taco then agua makes a combo, agua then taco does not,
  // because the taco then stands where a participant is needed. The last case passes a product's
  // id as the promotion's.
  test.each([
    ['of which a dish is missing', () => de(dosPorUno, casa.taco), {}, 'incompleta'],
    ['with a dish too many', () => de(combo, casa.taco, casa.agua, casa.agua), {}, 'incompleta'],
    ['with a dish of another category', () => de(dosPorUno, casa.taco, casa.agua), {}, 'incompleta'],
    ['with a dish that takes no part', () => de(combo, casa.agua, casa.taco), {}, 'incompleta'],
    [
      'on another way to the guest',
      () => de(dosPorUno, casa.taco, casa.taco),
      { p_tipo: 'domicilio' },
      'disponible',
    ],
    ['that does not exist', () => de(casa.taco, casa.taco, casa.taco), {}, 'menú'],
  ])('%s is refused', async (_, lineas, mas, motivo) => {
    await expect(pedir('admin', lineas(), mas)).rejects.toThrow(motivo)
  })

  test("holds by the branch's day and hour, and half an hour longer for the tickets that have it", async () => {
    // Where it is another day than by the database's clock, and midnight is an hour away.
    const zona = new Date().getUTCHours() < 11 ? 'Etc/GMT+12' : 'Pacific/Kiritimati'
    await consultar('update branches set timezone = $2 where id = $1', casa.centro, zona)
    // `dia` is an SQL expression and `hasta` is how long ago the offer ended. `dow` counts from 0
    // on Sunday while PostgreSQL arrays start at 1, hence the + 1: Monday gives 2, 'lunes'.
    const ofrecer = (dia: string, hasta: string) =>
      local.servidor.base.ejecutar(`
        update promotions set
          valid_days = array[('{domingo,lunes,martes,miercoles,jueves,viernes,sabado}'::text[])[extract(dow from ${dia}) + 1]],
          valid_from_time = '00:00', valid_until_time = (now() at time zone '${zona}' - interval '${hasta}')::time`)
    const vender = () => pedir('cajero', de(combo, casa.taco, casa.agua))

    await ofrecer(`now() at time zone '${zona}'`, '10 minutes')
    await vender()
    await ofrecer(`now() at time zone '${zona}'`, '40 minutes')
    await expect(vender()).rejects.toThrow('disponible')
    // The hours are the ones that sold before, but the day is the database's and not the branch's,
    // so the day alone causes the refusal.
    await ofrecer('now()', '10 minutes')
    await expect(vender()).rejects.toThrow('disponible')
    // Later tests sell at this same branch, so its time zone is put back.
    await consultar('update branches set timezone = null where id = $1', casa.centro)
  })
})

test('a delivery finds the door that its customer has shown, and takes nothing more once it has left', async () => {
  const [rosa] = await consultar<{ id: string }>(
    `with k as (insert into customers (company_id, name, phone) values ($1, 'Rosa Paz', '5599887766') returning id)
     insert into customer_addresses (company_id, customer_id, address, notes, latitude, longitude)
     select $1, id, 'Calle Pino 12', 'Portón negro', 19.4, -99.1 from k returning customer_id as id`,
    casa.empresa,
  )
  // The address comes as one text, street and notes joined by ' · ', and has to be matched to the
  // stored one to get its coordinates.
  const { order_id } = await pedir('cajero', [renglon(casa.taco)], {
    p_tipo: 'domicilio',
    p_cliente: { id: rosa?.id, nombre: 'Rosa Paz', direccion: 'Calle Pino 12 · Portón negro' },
  })
  expect(await consultar('select delivery_lat, delivery_lng from orders where id = $1', order_id)).toEqual([
    { delivery_lat: 19.4, delivery_lng: -99.1 },
  ])

  await consultar(
    `insert into delivery_assignments (branch_id, company_id, order_id, driver_id, status)
     values ($1, $2, $3, $4, 'en_route')`,
    casa.centro,
    casa.empresa,
    order_id,
    local.cuentas.otroCajero,
  )
  // The total of 180 is 100 for the taco, 40 for the delivery and 40 for one agua, so the refused
  // attempt has added nothing.
  const agregar = (mas = {}) => pedir('mesero', [renglon(casa.agua)], { p_order_id: order_id, ...mas })
  await expect(agregar()).rejects.toMatchObject({ hint: 'pedido_cerrado' })
  // Whoever had no network has called it out to the kitchen already.
  expect(await agregar({ p_offline: true })).toMatchObject({ total: 180 })
  expect(
    await consultar(`select error from conflictos_sync where payload ->> 'order_id' = $1`, order_id),
  ).toEqual([
    { error: expect.stringMatching(/^Agregó sin internet 1× Agua a la orden \d+, que ya había salido/) },
  ])
})

test('managers learn of a round taken without network at a table that its order has left', async () => {
  const p_tipo = 'mesa'
  const { order_id } = await pedir('mesero', [renglon(casa.taco)], { p_tipo, p_table_id: casa.mesa })
  const tomar = (p_table_id: string) =>
    pedir('mesero', [renglon(casa.agua)], { p_tipo, p_order_id: order_id, p_table_id, p_offline: true })
  // This round names the table where the order is, so it raises no notice. The one after it names
  // the other table, is accepted all the same, and accounts for the single notice below.
  await tomar(casa.mesa)
  expect(await tomar(casa.otraMesa)).toMatchObject({ total: 180 })
  expect(
    await consultar(`select error from conflictos_sync where payload ->> 'order_id' = $1`, order_id),
  ).toEqual([
    { error: expect.stringMatching(/^Anotó sin internet 1× Agua en la Mesa 2, .* cambió a la Mesa 1:/) },
  ])
})

test('whoever had his first delivery written down without network is known by his number the next time', async () => {
  const llevar = (direccion: string, mas: object = {}) =>
    pedir('cajero', [renglon(casa.taco)], {
      p_tipo: 'domicilio',
      p_offline: true,
      p_cliente: { id: null, nombre: 'Eva Sol', telefono: '55 1234 0001', direccion, ...mas },
    })
  // The first call opens the customer and splits the text into street, cross streets and notes.
  // 'calle 5' must be recognised despite its small letter, and 'Calle 9' becomes a second address
  // that is not the default.
  await llevar('Calle 5 · Entre Sur y Norte · Portón azul')
  await llevar('calle 5')
  await llevar('Calle 9')
  // A phone without digits identifies nobody: this sale goes through but is not counted among
  // Eva's 3 orders, and 'Calle 7' is not kept among her addresses.
  await llevar('Calle 7', { telefono: 'La de siempre' })
  expect(
    await consultar(
      `select k.name, k.phone, (select count(*)::int from orders o where o.customer_id = k.id) as pedidos,
        (select json_agg(json_build_array(a.address, a.cross_streets, a.notes, a.is_default) order by a.address)
          from customer_addresses a where a.customer_id = k.id) as casas
       from customers k where k.name = 'Eva Sol'`,
    ),
  ).toEqual([
    {
      name: 'Eva Sol',
      phone: '5512340001',
      pedidos: 3,
      casas: [
        ['Calle 5', 'Sur y Norte', 'Portón azul', true],
        ['Calle 9', null, null, false],
      ],
    },
  ])
})

describe('a discount', () => {
  // The last column is the amount taken off, or null where the sale is refused. A cashier may give
  // 20 percent but not 21, and a manager's 700 or 120 percent stops at the 100 that the food
  // costs. Without a type the 50 is ignored.
  test.each([
    ['cajero', 'percentage', 20, 20],
    ['cajero', 'percentage', 21, null],
    ['mesero', 'fixed', 21, null],
    ['cajero', 'courtesy', 100, null],
    ['encargado', 'courtesy', 100, 100],
    ['encargado', 'fixed', 700, 100],
    ['encargado', 'percentage', 120, 100],
    ['cajero', null, 50, 0],
  ] as const)('by %s: %s of %s on 100 takes off %s', async (quien, p_descuento_tipo, p_descuento, quita) => {
    // Not awaited here, because one branch below needs the rejection and the other the result.
    const descontado = pedir(quien, [renglon(casa.taco)], { p_descuento_tipo, p_descuento })
    if (quita === null) await expect(descontado).rejects.toThrow('autoriza un encargado')
    else expect(await descontado).toMatchObject({ discount_amount: quita })
  })

  test('that a manager allows by PIN is allowed once, and leaves the delivery to be paid', async () => {
    const invitar = () =>
      pedir('cajero', [renglon(casa.taco)], {
        p_tipo: 'domicilio',
        p_descuento: 100,
        p_descuento_tipo: 'courtesy',
        p_descuento_motivo: 'Cortesía: Cumpleaños',
      })
    const autorizar = (p_pin: string) =>
      local.llamar<boolean>('cajero', 'check_void_pin', { p_pin, p_branch: casa.centro })
    // A wrong PIN answers false rather than failing, and must not open the way for the courtesy
    // that follows.
    expect(await autorizar('000000')).toBe(false)
    await expect(invitar()).rejects.toThrow('autoriza un encargado')
    expect(await autorizar(casa.pin)).toBe(true)
    expect(await invitar()).toMatchObject({ total: 140, discount_amount: 100 })
    // Has a key of its own, so it is a new sale and not a repeat of the one above, and the
    // permission has been used up by then.
    await expect(invitar()).rejects.toThrow('autoriza un encargado')
  })

  test('cannot be had by calling a low price an offline one', async () => {
    // 79 instead of 100 is 21 percent off, just beyond what a cashier may give. 95 is within it,
    // so that sale keeps its price but leaves a record of both amounts for the managers.
    const barato = [renglon(casa.taco, 1, { precio_cliente: 79 })]
    await expect(pedir('cajero', barato, { p_offline: true })).rejects.toThrow('autoriza un encargado')
    const casiIgual = [renglon(casa.taco, 1, { precio_cliente: 95 })]
    const { order_id, total } = await pedir('cajero', casiIgual, { p_offline: true })
    expect(total).toBe(95)
    expect(await consultar('select payload from conflictos_sync')).toContainEqual({
      payload: { order_id, cobrado: 95, menu: 100 },
    })
  })
})
