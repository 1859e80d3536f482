/*
 * Drives the database functions that quote, place and pay for web orders, directly through llamar
 * or over HTTP through public-menu, and compares their answers with the rows left in the tables.
 * One taqueria is opened before the tests and shared by them, so orders, coupon uses and balance
 * movements of one test are still there for the next. Tests that change settings, products or
 * promotions put them back at their end, because later ones count on the same prices and opening
 * hours. An order is built once by solicitud and then passed to cotizar, pedir or iniciar, and
 * sending that same object again is what counts as a repeat.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

/**
 * Each number becomes the last twelve digits of a UUID, so 13 ends in 000000000013. The ids of ana
 * and beto serve both as auth user and as customer.
 */
const [norte, charola, ana, beto] = [13, 61, 201, 202].map(
  (n) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`,
) as [string, string, string, string]
/** A place that both branches cover, nearer to the middle of the northern zone. */
const punto = { lat: 1.6, lng: 0.5 }
/**
 * A zone two degrees of latitude high and one of longitude wide. cuadro(0) spans 0 to 2 and
 * cuadro(1) spans 1 to 3, so latitude 1.6 lies in both, 0.6 from the middle of the first and 0.4
 * from that of the second.
 */
const cuadro = (desde: number) =>
  JSON.stringify([
    { lat: desde, lng: 0 },
    { lat: desde, lng: 1 },
    { lat: desde + 2, lng: 1 },
    { lat: desde + 2, lng: 0 },
  ])

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  // The tests count on these figures: delivery from Norte costs 30 and needs an order of at least
  // 80, VERANO takes off 12.5 percent, and Beto starts with a balance of 150. Taco at 100, Torta
  // with Pierna at 120 and Agua at 40 are there already. The groups of Charola go in with the
  // second one first, so that their place on the ticket has to come from orden.
  await local.servidor.base.ejecutar(`
    insert into branches (id, company_id, name, slug) values ('${norte}', '${casa.empresa}', 'Norte', 'norte');
    update business_settings set web_enabled = true, web_open_time = '00:00', web_close_time = '23:59';
    update business_settings set delivery_fee = 30, delivery_min_order = 80 where branch_id = '${norte}';
    update branches set delivery_zone = '${cuadro(0)}' where id = '${casa.centro}';
    update branches set delivery_zone = '${cuadro(1)}' where id = '${norte}';
    insert into cupones (company_id, codigo, porcentaje, es_bienvenida) values
      ('${casa.empresa}', 'VERANO', 12.5, false), ('${casa.empresa}', 'HOLA', 20, true);
    insert into products (id, company_id, category_id, name, price)
      values ('${charola}', '${casa.empresa}', '${casa.bebidas}', 'Charola', 333.33);
    insert into product_armado (company_id, product_id, category_id, nombre, cantidad, orden) values
      ('${casa.empresa}', '${charola}', '${casa.bebidas}', 'Bebida', 1, 2),
      ('${casa.empresa}', '${charola}', '${casa.platos}', 'Platos', 3, 1);
    insert into auth.users (id, email) values ('${ana}', 'ana@prueba.test'), ('${beto}', 'beto@prueba.test');
    insert into customers (id, company_id, user_id, name, phone) values
      ('${ana}', '${casa.empresa}', '${ana}', 'Ana', '5512345678'), ('${beto}', '${casa.empresa}', '${beto}', 'Beto', '55');
    insert into club_miembros (customer_id, company_id, codigo) values ('${beto}', '${casa.empresa}', 'CL-0000-0001');
    insert into club_movimientos (company_id, customer_id, tipo, monto) values ('${casa.empresa}', '${beto}', 'ajuste', 150)`)
})
afterAll(() => local.cerrar())

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)
const renglon = (product_id: string, quantity = 1, mas = {}) => ({ product_id, quantity, ...mas })
/**
 * A complete tray: three dishes and one drink. The order of the entries matters, because the tests
 * of incomplete trays cut pieces out of it by position.
 */
const armado = [{ product_id: casa.taco }, { product_id: casa.torta, protein_id: casa.pierna }].concat([
  { product_id: casa.taco },
  { product_id: casa.agua },
])

/** As the edge functions call them. A refusal is thrown. */
async function llamar<T>(funcion: string, argumentos: object): Promise<T> {
  const { servidor } = local
  const { data, error } = await servidor.cliente(servidor.claves.servicio).rpc(funcion, argumentos)
  // rpc resolves with an error value instead of rejecting. Only its message is kept, so the tests
  // recognise a refusal by its text.
  if (error) throw new Error(error.message)
  return data as T
}
/**
 * Every call draws a new solicitud_key and so stands for a new order. To repeat one, keep the
 * object and spread it. What is in mas comes last and replaces the defaults, even with null.
 */
const solicitud = (items: object[], mas = {}) => ({
  solicitud_key: `pedido-${crypto.randomUUID()}`,
  branch: casa.centro,
  order_type: 'pickup',
  items,
  guest: { name: 'Carla', phone: '55 8765 4321' },
  ...mas,
})
const aDomicilio = { order_type: 'delivery', address: 'Calle 5', ...punto }
/**
 * Each call comes from a new visitor, so failed coupons never add up across orders made this way.
 * Without p_usuario the order is a guest's.
 */
const con =
  <T>(funcion: string) =>
  (p_solicitud: object, p_usuario: string | null = null) =>
    llamar<T>(funcion, { p_company: casa.empresa, p_solicitud, p_usuario, p_visitante: crypto.randomUUID() })
const pedir = con<{ order_id: string; public_token: string; total_a_pagar: number }>('pedir_en_linea')
const iniciar = con<{ p: string; monto: number; sesion_pago: string | null }>('iniciar_pago_web')

/**
 * Only the fields that the tests read by name. Others, such as precios and motivo_descuento, are
 * checked through toMatchObject without being declared here.
 */
interface Cotizacion {
  readonly branch_id: string
  readonly subtotal: number
  readonly descuento: number
  readonly envio: number
  readonly total_a_pagar: number
  readonly cupon?: { readonly aplicado: boolean; readonly mensaje: string }
}
/**
 * Takes the same object as pedir but passes on only what a price depends on, so the key, the guest
 * and total_mostrado play no part in a quote. The visitor is the same for all calls unless one is
 * given, which matters where coupon attempts are counted.
 */
const cotizar = (pedido: Record<string, unknown>, p_usuario: string | null = null, visitante = 'v') =>
  llamar<Cotizacion>('cotizar_de_fuera', {
    p_company: casa.empresa,
    p_branch: pedido.branch,
    p_tipo: pedido.order_type,
    p_items: pedido.items,
    p_cupon: pedido.cupon ?? null,
    p_lat: pedido.lat ?? null,
    p_lng: pedido.lng ?? null,
    p_usuario,
    p_visitante: visitante,
  })

describe('what an order costs', () => {
  // The tray is priced so that rounding shows: 12.5 percent of 333.33 is 41.66625, and all three
  // ways must settle on the same cent. The coupon typed as ' verano ' must be found in spite of
  // its case and spaces.
  test.each([
    [
      'dishes and a protein',
      [renglon(casa.taco, 3), renglon(casa.torta, 1, { protein_id: casa.pierna })],
      {},
    ],
    ['a tray, with a coupon', [renglon(charola, 1, { armado })], { cupon: ' verano ' }],
    [
      'brought, with a coupon',
      [renglon(casa.agua, 3), renglon(charola, 1, { armado })],
      { ...aDomicilio, cupon: 'VERANO' },
    ],
  ])('is the same as quoted, ordered and at the till: %s', async (_caso, items, mas) => {
    const pedido = solicitud(items, mas)
    const cotizado = await cotizar(pedido)
    // The till is given no coupon code, so the same percentage goes in as a discount by hand.
    const porcentaje = 'cupon' in mas ? { p_descuento: 12.5, p_descuento_tipo: 'percentage' } : {}
    // For a delivery the quote picks the branch, and the till has to be told that one, or its fee
    // would be another branch's.
    const enCaja = await local.llamar<{ total: number; discount_amount: number; delivery_fee: number }>(
      'admin',
      'crear_pedido_local',
      {
        p_branch_id: cotizado.branch_id,
        p_tipo: pedido.order_type === 'delivery' ? 'domicilio' : 'para_llevar',
        p_clave: crypto.randomUUID(),
        p_items: items,
        ...porcentaje,
      },
    )
    // The till's total still has the discount in it, so it is taken off here. toFixed removes the
    // binary remainder of the subtraction, which would otherwise fail the exact comparison.
    expect(cotizado).toMatchObject({
      branch_id: pedido.order_type === 'delivery' ? norte : casa.centro,
      descuento: enCaja.discount_amount,
      envio: enCaja.delivery_fee,
      total_a_pagar: Number((enCaja.total - enCaja.discount_amount).toFixed(2)),
    })
    expect((await pedir(pedido)).total_a_pagar).toBe(cotizado.total_a_pagar)
  })

  test('cannot be told of a dish that is gone, which is named', async () => {
    // Agua is needed again by later tests, hence the update that ends this one.
    await consultar('update products set available = false where id = $1', casa.agua)
    const { servidor } = local
    const problema = async (...platillos: string[]) => {
      const { branch, items } = solicitud(platillos.map((id) => renglon(id)))
      // Over HTTP a refusal arrives as a JSON body with ok false and the position of the line, so
      // nothing is thrown here.
      const respuesta = await fetch(
        `${servidor.url}/functions/v1/public-menu?action=cotizar&company=${casa.empresa}`,
        { method: 'POST', body: JSON.stringify({ branch, items, order_type: 'pickup' }) },
      )
      return respuesta.json()
    }
    const error = (nombre: string) => `${nombre} ya no está en el menú: quítalo y vuelve a elegirlo`
    expect(await problema(casa.taco, casa.agua)).toEqual({ ok: false, renglon: 1, error: error('Agua') })
    // Deleted: the cart knows what stood in that line.
    expect(await problema(crypto.randomUUID())).toMatchObject({ renglon: 0, error: error('Algo del pedido') })
    await consultar('update products set available = true where id = $1', casa.agua)
  })

  test('is asked about first where it is more than the page has shown', async () => {
    const pedido = solicitud([renglon(casa.torta, 2, { protein_id: casa.pierna }), renglon(casa.taco)])
    // Two Tortas at 120 and a Taco at 100 make 340. precios holds the price of one piece per line,
    // not the sum of the line.
    expect(await cotizar(pedido)).toMatchObject({ precios: [120, 100], total_a_pagar: 340 })
    // One cent too little is enough for a refusal, both for an order and for a card payment.
    // Neither refusal may use up the key, since the same one is ordered with right after.
    for (const funcion of [pedir, iniciar]) {
      await expect(funcion({ ...pedido, total_mostrado: 339.99 })).rejects.toThrow('ahora son $340.00')
    }
    expect(await pedir({ ...pedido, total_mostrado: 340 })).toMatchObject({ total_a_pagar: 340 })
    // The same request, whatever the page says of it.
    const { order_id } = await pedir({ ...pedido, total_mostrado: 400 })
    // A page that has heard of neither asks by the key, which other systems' orders do not have.
    const buscar = (p_llave: string) => llamar('pedido_que_llego', { p_company: casa.empresa, p_llave })
    // A well-formed key without an order gives null, so the page can tell "not arrived" from a
    // failure. A key of another form is refused outright.
    expect(await buscar(pedido.solicitud_key)).toMatchObject({ order_id })
    expect(await buscar(`pedido-${crypto.randomUUID()}`)).toMatchObject({ order_id: null })
    await expect(buscar('pedido-api-0123456789abcdef')).rejects.toThrow('sin su número')
  })

  test('comes from a branch that delivers now, though another one is nearer', async () => {
    // The request still names Centro as its branch, but for a delivery the point on the map
    // decides, so the first answer is Norte.
    const pedido = solicitud([renglon(casa.taco)], aDomicilio)
    const quien = async () => (await cotizar(pedido)).branch_id
    expect(await quien()).toBe(norte)
    const ajustar = (valores: string) =>
      consultar(`update business_settings set ${valores} where branch_id = $1`, norte)
    await ajustar('delivery_enabled = false')
    expect(await quien()).toBe(casa.centro)
    // Delivery is switched on again, so that the empty list of days is the only thing that rules
    // Norte out.
    await ajustar(`delivery_enabled = true, web_schedule_days = '{}'`)
    expect(await quien()).toBe(casa.centro)
    // The order has to choose its branch by the same rule as the quote, or the customer would pay
    // one branch's price and be served by another.
    const { order_id } = await pedir(pedido)
    expect(await consultar('select branch_id from orders where id = $1', order_id)).toEqual([
      { branch_id: casa.centro },
    ])
    // An emptied list sorts below one with days in it, so the descending order copies the days
    // from a branch that still has them.
    await ajustar(
      'web_schedule_days = (select a.web_schedule_days from business_settings a order by 1 desc limit 1)',
    )
  })

  test('counts the coupon or the promotion, whichever takes more off', async () => {
    const promocion = crypto.randomUUID()
    await local.servidor.base.ejecutar(`
      insert into promotions (id, company_id, name, promotion_type, price)
        values ('${promocion}', '${casa.empresa}', 'Dos tacos', 'fixed_price', 170);
      insert into promotion_items (company_id, promotion_id, category_id, quantity)
        values ('${casa.empresa}', '${promocion}', '${casa.platos}', 2)`)
    // Two Tacos cost 200. The promotion sells them for 170 and saves 30, while 12.5 percent saves
    // only 25, so the coupon stays unused.
    const dos = solicitud([renglon(casa.taco, 2)], { cupon: 'VERANO' })
    expect(await cotizar(dos)).toMatchObject({
      descuento: 30,
      cupon: { aplicado: false, mensaje: 'Con "Dos tacos" ahorras más que con el cupón' },
    })
    // Five Aguas raise the sum to 400, where the coupon saves 50 against the promotion's 30. The
    // two are never added together.
    expect(await cotizar({ ...dos, items: [renglon(casa.taco, 2), renglon(casa.agua, 5)] })).toMatchObject({
      descuento: 50,
      motivo_descuento: 'Cupón VERANO',
      cupon: { aplicado: true, mensaje: 'Cupón aplicado: 12.5 % de descuento' },
    })
    // After midnight a cart, which knows no branch yet, is promised what the evening still has.
    const a = (zona: string, abre: string, cierra: string) =>
      local.servidor.base.ejecutar(`
        update companies set timezone = ${zona}; update branches set timezone = ${zona};
        update privado.business_settings set web_open_time = '${abre}', web_close_time = '${cierra}';
        update promotions set valid_days = array[(array['lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado',
          'domingo'])[extract(isodow from (now() at time zone ${zona}) - interval '1 day')::integer]]`)
    // Looks for a zone where it is past one in the morning right now, so the test does not depend
    // on when it runs. With hours from 18:00 to 03:00 that moment belongs to the evening before,
    // and the promotion is valid on that day only. min settles it when two zones share the hour on
    // different dates.
    await a(
      `(select min(name) from pg_timezone_names where name ~ '^Etc/GMT[+-]' and extract(hour from now() at time zone name) = 1)`,
      '18:00',
      '03:00',
    )
    expect(await cotizar({ ...dos, branch: null, cupon: null })).toMatchObject({ descuento: 30 })
    // Opens the whole day again, and the promotion goes too, as later tests need two Tacos to cost
    // 200.
    await a(`'America/Mexico_City'`, '00:00', '23:59')
    await consultar('delete from promotions')
  })

  // armado is Taco, Torta, Taco, Agua. slice(1) leaves two dishes and the drink; slice(0, 3) with
  // one more Taco makes four dishes and no drink; slice(2) with a Taco and a bare Torta has the
  // right counts but lacks the protein. The extra product is refused although the tray is
  // otherwise complete.
  test.each([
    ['too few', armado.slice(1)],
    ['too many of one', [...armado.slice(0, 3), { product_id: casa.taco }]],
    [
      'a dish without its protein',
      [...armado.slice(2), { product_id: casa.taco }, { product_id: casa.torta }],
    ],
    ['what belongs to no group', [...armado, { product_id: casa.mesa }]],
    ['nothing', null],
  ])('is not told of a tray with %s', async (_caso, eleccion) => {
    await expect(cotizar(solicitud([renglon(charola, 1, { armado: eleccion })]))).rejects.toThrow(
      'Elige lo que lleva Charola',
    )
  })

  test('is told of a tray that has sizes, and not of one with a dish that the branch has run out of', async () => {
    await consultar(
      `insert into product_proteins (company_id, product_id, name, price) values ($1, $2, 'Grande', 500)`,
      casa.empresa,
      charola,
    )
    const pedido = { ...solicitud([renglon(charola, 1, { armado })]), branch: casa.centro }
    // The line names no size and must be quoted all the same, unlike a Torta inside the tray,
    // which needs its protein.
    await expect(cotizar(pedido)).resolves.toHaveProperty('subtotal')
    const agotar = (donde: string[]) =>
      consultar('update products set no_disponible_en = $2 where id = $1', casa.taco, donde)
    // Only Taco is marked, and only for this branch. The tray has to be refused because of what
    // was chosen for it, and the message names both.
    await agotar([casa.centro])
    await expect(cotizar(pedido)).rejects.toThrow('Charola lleva Taco, que se agotó en esta sucursal')
    await agotar([])
    await consultar('delete from product_proteins where product_id = $1', charola)
  })

  test('depends on who asks the site for it', async () => {
    const { servidor } = local
    const pedido = solicitud([renglon(casa.taco)], { cupon: 'HOLA' })
    // The body is the same each time and says nothing of the customer, so the token alone decides
    // on the welcome coupon.
    const preguntar = async (token?: string) => {
      const respuesta = await fetch(
        `${servidor.url}/functions/v1/public-menu?action=cotizar&company=${casa.empresa}`,
        {
          method: 'POST',
          headers: { apikey: servidor.claves.publica, ...(token && { 'x-cliente-token': token }) },
          body: JSON.stringify(pedido),
        },
      )
      return ((await respuesta.json()) as Cotizacion).descuento
    }
    expect(await preguntar()).toBe(0)
    // A token that no longer works counts as none: the quote still comes, at the price for a
    // guest.
    expect(await preguntar('caducado')).toBe(0)
    expect(await preguntar(await servidor.token(ana))).toBe(20)
  })

  test('shows nobody which coupons there are', async () => {
    const probar = (cupon: string) => cotizar(solicitud([renglon(casa.taco)], { cupon }), null, 'adivino')
    // Thirty wrong codes still leave a right one usable. After one more wrong code even VERANO
    // gets the refusal, so the answer no longer tells real codes from invented ones.
    for (let i = 0; i < 30; i++) await probar(`X${i}`)
    expect((await probar('VERANO')).cupon?.aplicado).toBe(true)
    await probar('OTRO')
    expect((await probar('VERANO')).cupon).toEqual({
      aplicado: false,
      mensaje: 'Demasiados intentos con cupones. Espera 10 minutos.',
    })
    // Nor by orders that are refused because they cost more than they say.
    for (let i = 0; i < 31; i++) {
      const p_solicitud = solicitud([renglon(casa.taco)], { cupon: `Y${i}`, total_mostrado: 1 })
      // Calls the function directly, because pedir would come as a new visitor each time and the
      // attempts would never add up. They have to stay counted although each order is refused.
      const intento = { p_company: casa.empresa, p_solicitud, p_usuario: null, p_visitante: 'terco' }
      await expect(llamar('pedir_en_linea', intento)).rejects.toThrow('El total cambió')
    }
    // Quotes and orders share one count per visitor, so failed orders use up the attempts for
    // quotes as well.
    const { cupon } = await cotizar(solicitud([renglon(casa.taco)], { cupon: 'VERANO' }), null, 'terco')
    expect(cupon?.mensaje).toContain('Demasiados intentos')
  })
})

describe('an order from the site', () => {
  test('is made once, however often and at what moment it is sent, and changed it is refused', async () => {
    const pedido = solicitud([renglon(charola, 1, { armado, notes: 'sin hielo' })], { notes: ' Timbre ' })
    // The four copies differ only in fbp, which must not make them different orders. Sent
    // together, they also have to agree on one order before any of them can see another's.
    const respuestas = await Promise.all([1, 2, 3, 4].map((fbp) => pedir({ ...pedido, fbp })))
    expect(new Set(respuestas.map(({ order_id }) => order_id)).size).toBe(1)
    // Notes lose their outer spaces and the phone keeps only its digits. In the tray's text the
    // groups follow orden, equal dishes stand together though they were sent apart, and the note
    // of the line comes last.
    expect(
      await consultar(
        `select o.source, o.notes, o.customer_name, o.customer_phone, o.customer_id, i.notes as armado
         from orders o join order_items i on i.order_id = o.id where o.solicitud_key = $1`,
        pedido.solicitud_key,
      ),
    ).toEqual([
      {
        source: 'web',
        notes: 'Timbre',
        customer_name: 'Carla',
        customer_phone: '5587654321',
        customer_id: null,
        armado: 'Platos: Taco, Taco, Torta (Pierna) · Bebida: Agua · sin hielo',
      },
    ])
    // A key belongs to what was ordered and to who ordered it. Other dishes or another customer
    // under the same key are refused, not answered with the first order.
    await expect(pedir({ ...pedido, items: [renglon(casa.taco)] })).rejects.toThrow('ya llegó a Centro')
    await expect(pedir(pedido, ana)).rejects.toThrow('ya llegó a Centro')

    // Hours later it may be meant as another meal.
    const cambiar = (cambio: string) =>
      consultar(`update orders set ${cambio} where solicitud_key = $1`, pedido.solicitud_key)
    expect(await pedir(pedido)).toMatchObject({ aviso: null, terminado: false })
    // The repeat still returns the old order, but after an hour aviso says when it was made and
    // that no second one was. Once it is cancelled, terminado is true as well.
    await cambiar(`created_at = now() - interval '1 hour'`)
    expect(await pedir(pedido)).toMatchObject({
      aviso: expect.stringMatching(/a las \d\d:\d\d: no se hizo otro/),
    })
    await cambiar(`status = 'cancelado'`)
    expect(await pedir(pedido)).toMatchObject({
      aviso: expect.stringContaining('se canceló'),
      terminado: true,
    })
  })

  test('by a guest is cooked, and one by the restaurant’s own people is marked as a trial', async () => {
    const { servidor, cuentas } = local
    const enviar = async (mas: object, firma = servidor.claves.publica) => {
      const respuesta = await fetch(
        `${servidor.url}/functions/v1/public-menu?action=guest_order&company=${casa.empresa}`,
        {
          method: 'POST',
          headers: { apikey: servidor.claves.publica, authorization: `Bearer ${firma}` },
          body: JSON.stringify(solicitud([renglon(casa.taco)], { notes: 'Sin sal', ...mas })),
        },
      )
      // A refused request has no order_id, so no row is found and notas stays undefined.
      const { order_id, ...dicho } = (await respuesta.json()) as Record<string, unknown>
      const [pedido] = await consultar<{ notes: string }>('select notes from orders where id = $1', order_id)
      return { estado: respuesta.status, notas: pedido?.notes, ...dicho }
    }
    expect(await enviar({})).toMatchObject({ notas: 'Sin sal', prueba: false, total_a_pagar: 100 })
    const prueba = { notas: 'PEDIDO DE PRUEBA · Sin sal', prueba: true }
    // Asking for a trial is not enough: the token has to belong to this restaurant's people. With
    // vecino's token or the public key the order is a real one.
    expect(await enviar({ prueba: true }, await servidor.token(cuentas.mesero))).toMatchObject(prueba)
    expect(await enviar({ prueba: true }, await servidor.token(cuentas.vecino))).toMatchObject({
      prueba: false,
    })
    // A thousand line ends would be four metres of paper.
    expect(await enviar({ prueba: true, notes: `Sin${'\n'.repeat(900)}sal` })).toMatchObject({
      notas: 'Sin sal',
      prueba: false,
    })
    // Together 1100 characters of notes pass. The table of refusals below has one more in the
    // dish's note, and that is too many.
    const alergias = { items: [renglon(casa.taco, 1, { notes: 'x'.repeat(600) })], notes: 'x'.repeat(500) }
    expect(await enviar(alergias)).toMatchObject({ estado: 200 })
    // Here a bad signature refuses the whole request, whereas a bad customer token in a quote only
    // loses the discount.
    expect(await enviar({ prueba: true }, 'caducada')).toMatchObject({ estado: 401 })
    expect(await enviar({ guest: {} })).toMatchObject({
      estado: 400,
      error: 'Escribe tu nombre para el pedido.',
    })
  })

  // Each row spoils one thing in an order that would otherwise pass. One Agua costs 40 and Norte
  // asks for 80, so 40.00 are missing, and latitude 9 lies outside both zones, which end at 2 and
  // 3.
  test.each([
    [{ solicitud_key: null }, 'sin su número'],
    [{ guest: { name: 'C', phone: '5587654321' } }, 'Escribe tu nombre'],
    [{ guest: { name: 'Carla', phone: '123' } }, 'a 10 dígitos'],
    [{ branch: '' }, 'Elige en qué sucursal'],
    [{ ...aDomicilio, address: ' ' }, 'Escribe tu dirección'],
    [{ ...aDomicilio, lat: null }, 'No pudimos ubicar'],
    [{ ...aDomicilio, lat: 9 }, 'fuera de nuestra zona'],
    [{ ...aDomicilio, items: [renglon(casa.agua)] }, 'faltan $40.00'],
    [{ order_type: 'dine_in' }, 'tipo de pedido'],
    [{ notes: 'x'.repeat(1001) }, 'muy largas'],
    [{ items: [renglon(casa.taco, 1, { notes: 'x'.repeat(601) })], notes: 'x'.repeat(500) }, 'muy largas'],
  ])('with %j is refused', async (cambios, motivo) => {
    await expect(pedir(solicitud([renglon(casa.taco)], cambios))).rejects.toThrow(motivo)
  })

  test.each([
    ['web_enabled = false', 'cerrado para pedidos en línea'],
    [`web_schedule_days = '{}'`, 'cerrado para pedidos en línea'],
    ['pickup_enabled = false', 'no permite recoger'],
  ])('is refused where %s', async (ajuste, motivo) => {
    const [antes] = await consultar<object>(
      'select * from business_settings where branch_id = $1',
      casa.centro,
    )
    await consultar(`update business_settings set ${ajuste} where branch_id = $1`, casa.centro)
    // With Norte closed as well, the refusal cannot depend on another branch being open.
    await consultar('update business_settings set web_enabled = false where branch_id = $1', norte)
    await expect(pedir(solicitud([renglon(casa.taco)]))).rejects.toThrow(motivo)
    // There is no condition on the branch, so Norte is opened again too and both get the days that
    // Centro had before. jsonb_populate_record turns the saved JSON back into the column's own
    // type.
    await consultar(
      `update business_settings a set web_enabled = true, pickup_enabled = true,
         web_schedule_days = b.web_schedule_days
       from jsonb_populate_record(null::business_settings, $1) b`,
      JSON.stringify(antes),
    )
  })

  test('is a customer’s first one only once, also when two are sent at the same moment', async () => {
    const conCupon = () => solicitud([renglon(casa.taco)], { cupon: 'HOLA' })
    expect((await cotizar(conCupon())).cupon?.mensaje).toContain('con cuenta')
    expect((await cotizar(conCupon(), ana)).descuento).toBe(20)
    // Each call has its own key, so these are three real orders competing for one welcome.
    const pedidos = await Promise.all([
      pedir(conCupon(), ana),
      pedir(conCupon(), ana),
      pedir(conCupon(), ana),
    ])
    // Those that lose the race are made at full price, not refused. sort without a comparer goes
    // by text, where "100" comes before "80".
    expect(pedidos.map(({ total_a_pagar }) => total_a_pagar).sort()).toEqual([100, 100, 80])
  })

  test('keeps the welcome that a better promotion took the place of, and its customer while it is made', async () => {
    const eva = crypto.randomUUID()
    const promocion = crypto.randomUUID()
    await local.servidor.base.ejecutar(`
      insert into auth.users (id, email) values ('${eva}', 'eva@prueba.test');
      insert into promotions (id, company_id, name, promotion_type, price)
        values ('${promocion}', '${casa.empresa}', 'Dos tacos', 'fixed_price', 100);
      insert into promotion_items (company_id, promotion_id, category_id, quantity)
        values ('${casa.empresa}', '${promocion}', '${casa.platos}', 2)`)
    const con = (tacos: number) => solicitud([renglon(casa.taco, tacos)], { cupon: 'HOLA' })
    // The promotion saves 100 on two Tacos and the coupon would save 40, so the coupon is left
    // unspent. It then takes 20 off the next order, and only after that is it gone.
    const primero = await pedir(con(2), eva)
    expect(primero.total_a_pagar).toBe(100)
    expect((await cotizar(con(1), eva)).descuento).toBe(20)
    expect((await pedir(con(1), eva)).total_a_pagar).toBe(80)
    expect((await cotizar(con(1), eva)).cupon?.mensaje).toBe('Ese cupón era para tu primer pedido')

    const { servidor } = local
    const admin = servidor.cliente(await servidor.token(local.cuentas.admin))
    const borrar = async () => (await admin.from('customers').delete().eq('user_id', eva)).error
    // Eva's orders are still open, and the customer row they point to must stay. Cancelling them
    // is enough to let it be deleted.
    expect(await borrar()).toMatchObject({ hint: 'pedido_en_curso' })
    await consultar(
      `update orders set status = 'cancelado' where customer_id in (select id from customers where user_id = $1)`,
      eva,
    )
    expect(await borrar()).toBeNull()
    // The tests of payments need two Tacos at 200 again.
    await consultar('delete from promotions')
  })
})

describe('a payment by card', () => {
  const confirmar = (p_sesion: string, p_monto: number, p_company: string = casa.empresa) =>
    llamar<{ order_id: string; public_token: string; amount: number }>('confirmar_pago_web', {
      p_company,
      p_sesion,
      p_monto,
    })
  const anotar = (p_p: string, p_sesion: string) => llamar<string>('anotar_sesion_de_pago', { p_p, p_sesion })
  async function empezar(pedido: object, usuario: string | null = null) {
    const pago = await iniciar(pedido, usuario)
    // The session is taken from the answer, not from what was sent. If the payment has one
    // already, the new id is dropped and both callers get the first.
    return { ...pago, sesion: await anotar(pago.p, `s-${crypto.randomUUID()}`) }
  }
  const pedidosDe = (llave: string) =>
    consultar('select id from orders where solicitud_key = $1', llave).then(({ length }) => length)

  test('makes one order, whether the notice or the customer comes first, as it was priced', async () => {
    const flan = crypto.randomUUID()
    await consultar(
      `insert into products (id, company_id, category_id, name, price) values ($1, $2, $3, 'Flan', 45)`,
      flan,
      casa.empresa,
      casa.platos,
    )
    const pedido = solicitud([renglon(flan, 2)], { branch: norte })
    const [{ sesion, monto, p }, otra] = await Promise.all([empezar(pedido), empezar(pedido)])
    // Two presses of the button make one payment with one session.
    expect([otra.p, otra.sesion, monto]).toEqual([p, sesion, 90])

    // The dish is deleted and the branch closed between paying and the notice. Money has been
    // taken by then, so the order must be made from what was stored at the start, two Flan at 45.
    await consultar('delete from products where id = $1', flan)
    await consultar('update business_settings set web_enabled = false where branch_id = $1', norte)
    // Another company cannot confirm the payment, even with the right session and amount.
    await expect(confirmar(sesion, monto, '00000000-0000-4000-8000-000000000002')).rejects.toThrow('No hay')
    // Six notices at once must get identical answers, so whichever comes first makes the order and
    // the others report it.
    const avisos = await Promise.all(Array.from({ length: 6 }, () => confirmar(sesion, monto)))
    expect(new Set(avisos.map((aviso) => JSON.stringify(aviso))).size).toBe(1)
    expect(avisos[0]?.amount).toBe(90)
    expect(
      await consultar(
        `select o.paid_online, o.status, i.product_name, i.subtotal::float
         from orders o join order_items i on i.order_id = o.id where o.solicitud_key = $1`,
        pedido.solicitud_key,
      ),
    ).toEqual([{ paid_online: true, status: 'pendiente', product_name: 'Flan', subtotal: 90 }])

    // The card service repeats its notices for days.
    await consultar('delete from orders where solicitud_key = $1', pedido.solicitud_key)
    // The payment remembers that it was used even when its order has been deleted, so a late
    // notice gets null and no new order appears.
    expect(await confirmar(sesion, monto)).toMatchObject({ order_id: null })
    expect(await pedidosDe(pedido.solicitud_key)).toBe(0)
    await consultar('update business_settings set web_enabled = true where branch_id = $1', norte)
  })

  test('for what was paid already makes no second meal, and a manager hears of it', async () => {
    const pedido = solicitud([renglon(casa.taco)])
    const primero = await empezar(pedido)
    // Ending the first payment's time makes the next attempt with the same key open a second one.
    // The first can still be paid on the card page, which is how one order gets paid twice.
    await consultar('update pagos_web set vence_at = now() where p = $1', primero.p)
    const segundo = await empezar(pedido)
    expect(segundo.p).not.toBe(primero.p)
    // Both payments are accepted and lead to the same order. The one that found it already paid
    // leaves a single pago_doble entry with the 100.00 to give back.
    const pagos = await Promise.all([confirmar(primero.sesion, 100), confirmar(segundo.sesion, 100)])
    expect(pagos[0].order_id).toBe(pagos[1].order_id)
    expect(await consultar(`select error from conflictos_sync where tipo = 'pago_doble'`)).toEqual([
      { error: expect.stringContaining('dos veces en línea: $100.00 regresan') },
    ])
  })

  test('holds the balance that it uses, until it is paid or given up', async () => {
    const saldo = () =>
      consultar<{ saldo: number }>(`select privado.club_abrir_saldo($1, '{}')::float as saldo`, beto).then(
        ([fila]) => fila?.saldo,
      )
    const conSaldo = (cuantos = 1) => solicitud([renglon(casa.taco, cuantos)], { usar_saldo: true })
    // One Taco costs 100 and the balance is 150, so nothing would remain for the card.
    await expect(iniciar(conSaldo(), beto)).rejects.toThrow('No queda nada por pagar')
    // Three separate orders of 200, each with its own key. If each took the 150, the same balance
    // would be spent three times.
    await Promise.all([1, 2, 3].map(() => empezar(conSaldo(2), beto)))
    // Begun at once, only one that can be paid has it.
    const conEl = await consultar<{ sesion: string }>(
      'select sesion_pago as sesion from pagos_web where saldo > 0 and pagado_at is null and vence_at > now()',
    )
    expect(conEl).toHaveLength(1)
    expect(await saldo()).toBe(0)
    await llamar('soltar_pago_web', { p_company: casa.empresa, p_sesion: conEl[0]?.sesion })
    expect(await saldo()).toBe(150)

    // The balance covers 150 of the 200 for the Tacos. The remaining 50 and the 30 for delivery
    // make 80.
    const { sesion, monto } = await empezar({ ...conSaldo(2), ...aDomicilio }, beto)
    // Balance never pays the delivery.
    expect(monto).toBe(80)
    const { order_id } = await confirmar(sesion, monto)
    expect(await saldo()).toBe(0)
    // The same 150 is written both as balance used and as the order's discount; it is taken off
    // only once.
    expect(
      await consultar(
        'select club_usado::float, discount_amount::float, discount_reason from orders where id = $1',
        order_id,
      ),
    ).toEqual([{ club_usado: 150, discount_amount: 150, discount_reason: 'Saldo de lealtad' }])
  })
})
