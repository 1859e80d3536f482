/*
 * Runs the server functions over HTTP the way a phone agent and the public menu call them: taking
 * an order, quoting a price and locating an address. A small local server stands in for the map
 * service; it notes each question in `preguntas` and answers with whatever `lugar` holds at that
 * moment. The helpers build a valid request that each test changes in one point, and the results
 * are compared with the answers or with the rows in the database. Blocks share one restaurant and
 * run in order, so the promotions of the second do not touch the prices of the first.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const norte = '00000000-0000-4000-8000-000000000013'
let local: Taqueria
/** What the map service was asked, and what it says to everything. */
const preguntas: URL[] = []
let lugar: object = {}
const mapa = createServer(({ url = '' }, respuesta) => {
  // The request carries only a path and its query, and `URL` needs some host to parse them; the
  // name itself has no meaning.
  preguntas.push(new URL(url, 'http://mapa'))
  respuesta.end(
    JSON.stringify({ results: [{ geometry: lugar, formatted_address: 'Calle Pino 33, Centro' }] }),
  )
})

beforeAll(async () => {
  // Port 0 lets the system pick a free one, so the address for `MAPA_URL` can be read only once
  // the server listens.
  await new Promise<void>((listo) => mapa.listen(0, '127.0.0.1', listo))
  process.env.MAPA_URL = `http://127.0.0.1:${(mapa.address() as AddressInfo).port}/buscar`
  process.env.MAPA_LLAVE = 'llave'
  local = await abrirTaqueria()
  // The agent is bound to no branch but the first, and takes orders for all.
  await local.servidor.base.ejecutar(`
    insert into branches (id, company_id, name, slug, lat, lng)
      values ('${norte}', '${casa.empresa}', 'Norte', 'norte', 20, -99);
    update business_settings set delivery_fee = 30, delivery_min_order = 150, web_open_time = '00:00',
      web_close_time = '23:59' where branch_id = '${norte}';
    insert into privado.lugares values ('calle pino 3', 19.5, -99.5);
    insert into customers (company_id, name, phone) values ('${casa.empresa}', 'Ana', '52 1 55 1234 5678')`)
})
afterAll(async () => {
  delete process.env.MAPA_URL
  // The restaurant closes before the map, because `close` calls back only when the connections to
  // it have ended.
  await local.cerrar()
  await new Promise((listo) => mapa.close(listo))
})

const renglon = (product_id: string, quantity = 1, mas = {}) => ({ product_id, quantity, ...mas })
const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

/**
 * Posts to a function and returns its JSON with the HTTP status as `estado`, so one `toEqual`
 * covers both. A refusal does not throw. Without a person the public key takes the place of the
 * session token, as for a visitor of the site.
 */
async function llamar(
  funcion: string,
  quien: Persona | null,
  cuerpo: object,
): Promise<Record<string, unknown>> {
  const { servidor, cuentas } = local
  const token = quien ? await servidor.token(cuentas[quien]) : servidor.claves.publica
  const respuesta = await fetch(`${servidor.url}/functions/v1/${funcion}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, apikey: servidor.claves.publica },
    body: JSON.stringify(cuerpo),
  })
  return { estado: respuesta.status, ...((await respuesta.json()) as Record<string, unknown>) }
}
/**
 * The action and the company travel in the query, which is simply part of the function name given
 * to `llamar`.
 */
const publico = (accion: string, cuerpo: object) =>
  llamar(`public-menu?action=${accion}&company=${casa.empresa}`, null, cuerpo)
const cotizar = (items: object[], mas = {}) =>
  publico('cotizar', { branch: casa.centro, order_type: 'delivery', items, ...mas })

/**
 * A new number at each call makes each order a different one. To send the same order again, a test
 * must keep the object and not build it twice.
 */
const nuevoNumero = () => `CC-${crypto.randomUUID().slice(0, 12)}`
/**
 * A valid delivery order for Norte whose address has no coordinates. `mas` comes last, so it can
 * replace any field, even `items`.
 */
const llamada = (items: object[], mas = {}) => ({
  customer_phone: '5512345678',
  customer_name: 'Ana',
  customer_address: 'Calle sin mapa 5',
  lat: null,
  lng: null,
  order_type: 'delivery',
  branch: norte,
  payment_method: 'efectivo',
  is_call_center: true,
  sucursal_manual: true,
  order_number: nuevoNumero(),
  items,
  ...mas,
})
const levantar = (pedido: object, quien: Persona = 'telefonista') =>
  llamar('create-external-order', quien, pedido)

describe('an order by phone', () => {
  test('reaches the kitchen of any branch, priced by the menu, with its customer and a warning for the driver', async () => {
    const pedido = llamada([renglon(casa.taco, 2, { notes: 'sin cebolla', promo_grupo: 'x' })])
    expect(await levantar(pedido)).toEqual({
      estado: 200,
      success: true,
      sin_conexion: false,
      order_number: pedido.order_number,
      branch_name: 'Norte',
    })
    const [guardado] = await consultar(
      `select o.branch_id, o.total::float, o.delivery_fee::float, o.notes, o.status, o.is_call_center, k.phone,
         (select jsonb_agg(jsonb_build_array(i.product_name, i.quantity, i.notes, i.batch_id is not null))
           from order_items i where i.order_id = o.id) as renglones
       from orders o left join customers k on k.id = o.customer_id where o.order_number = $1`,
      pedido.order_number,
    )
    // Two tacos at 100 and the fee of 30 make 230. The phone is the stored one, so the order was
    // tied to the customer already in the book. The note warns that the address has no place on
    // the map, and a batch on the row shows that it went to the kitchen.
    expect(guardado).toEqual({
      branch_id: norte,
      total: 230,
      delivery_fee: 30,
      notes: 'dirección sin ubicar en mapa',
      status: 'pendiente',
      is_call_center: true,
      phone: '52 1 55 1234 5678',
      renglones: [['Taco', 2, 'sin cebolla', true]],
    })
  })

  test('sent again is the same order, also at the same moment; changed, it is refused and not taken for it', async () => {
    const pedido = llamada([renglon(casa.taco, 2)])
    // Three requests at once race for the same number. One answer for all and, below, a single row
    // prove that only one was saved and the others were given its result.
    const respuestas = await Promise.all([levantar(pedido), levantar(pedido), levantar(pedido)])
    expect(new Set(respuestas.map((una) => JSON.stringify(una))).size).toBe(1)
    // The same number with other dishes is refused, and the message lists what was saved, 2 tacos,
    // not what was sent now. The count after it shows that the refusal added no order.
    expect(await levantar({ ...pedido, items: [renglon(casa.taco, 3)] })).toEqual({
      estado: 400,
      error: 'Este pedido ya llegó a Norte como estaba antes: 2× Taco. Pide el cambio a la sucursal.',
      code: 'ya_levantado',
    })
    const cuantos = 'select count(*)::int as pedidos from orders where order_number = $1'
    expect(await consultar(cuantos, pedido.order_number)).toEqual([{ pedidos: 1 }])
  })

  test('is refused on a closed day and outside the hours, though the site sells nothing at all', async () => {
    // `cambios` is put into the statement as SQL, so that one helper can set any column; only the
    // branch is a parameter.
    const ajustar = (cambios: string) =>
      consultar(`update business_settings set ${cambios} where branch_id = $1`, norte)
    // This switch stops sales on the site alone, so the phone order still goes through.
    await ajustar('web_enabled = false')
    expect(await levantar(llamada([renglon(casa.taco, 2)]))).toMatchObject({ success: true })
    await consultar(
      `insert into closure_days (company_id, date, reason) values ($1, privado.hoy($1, $2), 'luto')`,
      casa.empresa,
      norte,
    )
    // One order with one number serves for all the tries that follow. A refused try must not use
    // the number up, or the last one would fail.
    const pedido = llamada([renglon(casa.taco, 2)])
    expect(await levantar(pedido)).toMatchObject({
      estado: 400,
      error: 'Norte no toma pedidos ahora. Hoy estamos cerrados por luto',
    })
    // The closed day has to go first, or it would still be the reason given when the weekdays are
    // emptied.
    await consultar('delete from closure_days')
    const dias = '{lunes,martes,miercoles,jueves,viernes,sabado,domingo}'
    await ajustar(`web_schedule_days = '{}'`)
    expect(await levantar(pedido)).toMatchObject({ error: expect.stringContaining('no abrimos') })
    await ajustar(`web_schedule_days = '${dias}'`)
    expect(await levantar(pedido)).toMatchObject({ success: true })
  })

  // Each row differs from a valid order in the caller or in one field, so the error can have no
  // other cause. In the last, one taco is 100 of the 150 required and 50 are missing. `as const`
  // keeps the names of the callers as literals, which `llamar` needs for its type.
  test.each([
    ['another restaurant', 'vecino', {}, 'Selecciona la sucursal'],
    ['a waiter', 'mesero', {}, 'No tienes permiso para esto'],
    ['no address', 'telefonista', { customer_address: ' ' }, 'Indica la dirección de entrega'],
    ['a number of its own', 'telefonista', { order_number: '17' }, 'El pedido llegó sin su número'],
    [
      'less than the minimum',
      'telefonista',
      { items: [renglon(casa.taco)] },
      'El pedido mínimo a domicilio es de $150.00: faltan $50.00',
    ],
  ] as const)('from or with %s is refused', async (_caso, quien, mas, error) => {
    expect(await levantar(llamada([renglon(casa.taco, 2)], mas), quien)).toMatchObject({
      estado: 400,
      error: expect.stringContaining(error),
    })
  })

  test('and too little for Peru is told in its currency', async () => {
    const { base } = local.servidor
    await base.consultar(`update companies set currency = 'PEN' where id = $1`, [casa.empresa])
    expect(await levantar(llamada([renglon(casa.taco)]), 'telefonista')).toMatchObject({
      error: expect.stringContaining('es de S/150.00: faltan S/50.00'),
    })
    // The currency belongs to the whole company, so it is set back for the tests that follow.
    await base.consultar(`update companies set currency = 'MXN' where id = $1`, [casa.empresa])
  })
})

describe('a quote', () => {
  const [martes, combo] = [crypto.randomUUID(), crypto.randomUUID()]
  // `Tacos 2x1` takes the cheaper of two participating dishes and is not valid for pickup; only
  // the taco participates. `Combo` sells one dish and one drink for 110. They are added here and
  // not in the general setup, since two tacos would otherwise cost 100 less in the orders above.
  beforeAll(() =>
    local.servidor.base.ejecutar(`
      insert into promotions (id, company_id, name, promotion_type, price, valid_pickup) values
        ('${martes}', '${casa.empresa}', 'Tacos 2x1', 'discount_cheapest', 0, false),
        ('${combo}', '${casa.empresa}', 'Combo', 'fixed_price', 110, true);
      insert into product_promotions (company_id, product_id, promotion_id)
        values ('${casa.empresa}', '${casa.taco}', '${martes}');
      insert into promotion_items (company_id, promotion_id, category_id, quantity, must_be_participant) values
        ('${casa.empresa}', '${martes}', null, 2, true),
        ('${casa.empresa}', '${combo}', '${casa.platos}', 1, false),
        ('${casa.empresa}', '${combo}', '${casa.bebidas}', 1, false)`),
  )
  afterAll(() => local.servidor.base.ejecutar('delete from promotions'))

  test('applies the promotion that takes most off, as often as the dishes fill it', async () => {
    // One taco in five stays without a partner.
    expect(await cotizar([renglon(casa.taco, 5), renglon(casa.agua, 1)])).toEqual({
      estado: 200,
      ok: true,
      branch_id: casa.centro,
      subtotal: 540,
      descuento: 200,
      motivo_descuento: 'Tacos 2x1',
      porcentaje: null,
      tiempo_min: null,
      envio: 40,
      total_a_pagar: 380,
      falta_para_minimo: 0,
      precios: [100, 40],
    })
    const torta = renglon(casa.torta, 1, { protein_id: casa.pierna })
    // One taco has no partner here, so only the combo fits, and it fits twice: 30 off the taco
    // with a water and 50 off the torta with another. The third water is paid in full.
    expect(await cotizar([torta, renglon(casa.taco), renglon(casa.agua, 3)])).toMatchObject({
      descuento: 80,
      motivo_descuento: 'Combo',
    })
    // The pair is not valid for pickup and the combo lacks a drink, so nothing is taken off, and
    // no fee is added.
    expect(await cotizar([renglon(casa.taco, 2)], { order_type: 'pickup' })).toMatchObject({
      descuento: 0,
      envio: 0,
      total_a_pagar: 200,
    })
    expect(await cotizar([renglon(casa.taco, 2)], { branch: null })).toMatchObject({
      ok: true,
      descuento: 100,
    })
  })

  // Quote and order are priced by two different functions, and this holds them together: three
  // tacos in Norte are 300 + 30 - 100 = 230 in both. The saved `total` is before the discount,
  // hence the subtraction.
  test('comes to what the order then costs', async () => {
    const items = [renglon(casa.taco, 3)]
    const { total_a_pagar } = await cotizar(items, { branch: norte })
    const pedido = llamada(items)
    await levantar(pedido)
    const [guardado] = await consultar(
      'select (total - discount_amount)::float as debe, discount_reason from orders where order_number = $1',
      pedido.order_number,
    )
    expect(guardado).toEqual({ debe: total_a_pagar, discount_reason: 'Tacos 2x1' })
  })

  test('is the caller’s mistake where nobody can tell what is asked', async () => {
    // `constructor` is a name that plain JavaScript objects inherit, so a careless lookup of
    // actions would find something under it. The others are a body of `null`, which needs the cast
    // to pass the types, and a branch that is no id. This `preguntas` hides the map's list inside
    // the test.
    const preguntas = [
      publico('constructor', {}),
      publico('cotizar', null as unknown as object),
      publico('cotizar', { branch: 'x' }),
    ]
    for (const { estado } of await Promise.all(preguntas)) expect(estado).toBe(400)
  })

  test('refuses what the branch does not make', async () => {
    await local.servidor.base.ejecutar(
      `update products set no_disponible_en = '{${norte}}' where id = '${casa.agua}'`,
    )
    const agua = [renglon(casa.agua, 4)]
    expect(await cotizar(agua)).toMatchObject({ ok: true })
    // A dish that cannot be sold is an answer and no failed request: the status stays 200, `ok` is
    // false, and `renglon` gives the row counted from 0. The same water is still sold in Centro.
    expect(await cotizar(agua, { branch: norte })).toEqual({
      estado: 200,
      ok: false,
      renglon: 0,
      error: 'Agua se agotó en esta sucursal: quítalo del pedido',
    })
    expect(await cotizar([renglon(casa.torta)])).toMatchObject({
      error: 'Elige la proteína de Torta: quítalo y vuelve a elegirlo',
    })
    expect(await cotizar([renglon(casa.mesa)])).toMatchObject({ error: expect.stringContaining('menú') })
  })
})

describe('an address', () => {
  test('is offered while it is typed, where a service for that is set', async () => {
    // The precision of the match decides: the same formatted address is offered as `ROOFTOP` and
    // left out as `APPROXIMATE`.
    lugar = { location: { lat: 19.1, lng: -99.1 }, location_type: 'ROOFTOP' }
    const sugerir = () => publico('sugerir', { address: 'Calle Pi' })
    const lugares = [{ address: 'Calle Pino 33, Centro', latitude: 19.1, longitude: -99.1 }]
    expect(await sugerir()).toEqual({ estado: 200, lugares })
    expect(preguntas.at(-1)?.searchParams.get('address')).toBe('Calle Pi')
    lugar = { location: { lat: 19, lng: -99 }, location_type: 'APPROXIMATE' }
    expect(await sugerir()).toEqual({ estado: 200, lugares: [] })
  })

  const ubicar = (address: unknown) => publico('ubicar', { address })
  // This runs before each test of the block, also the one above. The list is emptied in place
  // because the map server writes to this same array, so the counts and `preguntas[0]` below
  // concern one test alone.
  beforeEach(() => {
    preguntas.length = 0
    lugar = { location: { lat: 19.1, lng: -99.1 }, location_type: 'ROOFTOP' }
  })

  test('is looked for near the restaurant, unless it is known', async () => {
    // Case, accent, spaces, the number sign and the interior are ignored, so this is the known
    // `calle pino 3` and the map is not asked. Number 33 only begins like it and must go to the
    // map.
    expect(await ubicar('  CALLE Piño #3, int. 2')).toMatchObject({ encontrada: true, lat: 19.5, lng: -99.5 })
    expect(preguntas).toHaveLength(0)
    expect(await ubicar('Calle Pino 33')).toEqual({ estado: 200, encontrada: true, lat: 19.1, lng: -99.1 })
    // The box reaches 0.3 degrees to each side of Norte at 20, -99: from 19.7 to 20.3 and from
    // -99.3 to -98.7.
    expect(Object.fromEntries(preguntas[0]?.searchParams ?? [])).toEqual({
      address: 'Calle Pino 33',
      components: 'country:MX',
      key: 'llave',
      bounds: '19.7,-99.3|20.3,-98.7',
    })
  })

  test('of which the map knows no more than the town or the street is not found', async () => {
    for (const location_type of ['APPROXIMATE', 'GEOMETRIC_CENTER']) {
      lugar = { location: { lat: 19, lng: -99 }, location_type }
      expect(await ubicar('Calle que no existe')).toEqual({ estado: 200, encontrada: false })
    }
    // A result without any location must count as not found and not as an error.
    lugar = {}
    expect(await ubicar('Calle que no existe')).toEqual({ estado: 200, encontrada: false })
    expect(await ubicar('Piso')).toEqual({ estado: 200, encontrada: false })
    // Two questions come from the loop and one from the empty result, so an address not found is
    // asked for again each time. `Piso` never reached the map.
    expect(preguntas).toHaveLength(3)
  })
})
