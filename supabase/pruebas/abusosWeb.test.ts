/*
 * Sends requests to the public-menu function as a customer would, and checks what ordering,
 * paying, cancelling and looking up orders answer. A small local server plays Stripe; its port is
 * known once it listens, so it starts before the restaurant is opened and its address goes into
 * STRIPE_URL. In most tests socio gives a customer's token, solicitud a request body, and pedir
 * sends both, while consultar goes straight to the database to make orders older or to read what
 * was stored. The tests share one database and one branch, so a test that switches something for
 * the whole branch switches it back.
 */
import { createHash } from 'node:crypto'
import type { AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { Hono } from 'hono'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { crearDobleDeTarjetas } from '../../server/dobles/tarjetas.ts'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

// What a customer can reach on a restaurant's site with requests that no page sends, or sends in another order.

/** The next payment page waits until this is done, and tells that somebody asked for it. */
let lentitud: { readonly pedida: () => void; readonly sigue: Promise<void> } | null = null
/**
 * The middleware stands before the double's routes and matches the path on which a payment page is
 * created, so paying an open page is not held up. The double's avisar does nothing: a payment is
 * not reported to the backend by itself, it has to come and ask.
 */
const tarjetas = new Hono()
  .use('/v1/checkout/sessions', async (_c, seguir) => {
    // Taken and cleared before the first await, so one request uses it up. If it stayed set, a
    // second page asked for meanwhile would wait for the same promise, which the test resolves
    // only later.
    const esta = lentitud
    lentitud = null
    // With nothing set, both optional calls are skipped and the request goes straight on to the
    // double.
    esta?.pedida()
    await esta?.sigue
    return seguir()
  })
  .route('/', crearDobleDeTarjetas({ llave: 'sk_una', firma: 'whsec_una', avisar: async () => {} }))
/**
 * Creates the Node server without listening yet; beforeAll does that.
 */
const servicio = createAdaptorServer(tarjetas)

/**
 * Set in beforeAll. The helpers below read it when they are called, so they must not run while the
 * module loads.
 */
let local: Taqueria
beforeAll(async () => {
  // Port 0 lets the system choose a free one. The callback has to be awaited, because address()
  // gives no port before the server listens.
  await new Promise<void>((listo) => servicio.listen(0, '127.0.0.1', listo))
  process.env.STRIPE_URL = `http://127.0.0.1:${(servicio.address() as AddressInfo).port}`
  local = await abrirTaqueria()
  const { servidor, cuentas } = local
  // The same key and webhook secret with which the double was built; with others the two sides
  // would not agree.
  const secret = { secret_key: 'sk_una', webhook_secret: 'whsec_una' }
  await servidor.cliente(await servidor.token(cuentas.admin)).functions.invoke('integrations-save', {
    body: { action: 'save', provider: 'stripe', enabled: true, secret },
  })
  await consultar(
    `insert into cupones (company_id, codigo, porcentaje, es_bienvenida) values ($1, 'HOLA', 10, true)`,
    casa.empresa,
  )
})
// The backend closes first, as it is the one that calls the card server. The variable goes last,
// so that nothing later in this process is sent to a closed port.
afterAll(async () => {
  await local.cerrar()
  await new Promise((listo) => servicio.close(listo))
  delete process.env.STRIPE_URL
})

/**
 * Takes the values as loose arguments, which become $1, $2 and so on. No customer's token is
 * involved, so it can set up states that no request could.
 */
const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

/**
 * A body makes it a POST, none a GET. The action goes into the address as it is, so callers can
 * add parameters to it, as in `order&id=...`.
 */
async function pedir(accion: string, token: string, cuerpo?: object): Promise<Record<string, unknown>> {
  const respuesta = await fetch(
    `${local.servidor.url}/functions/v1/public-menu?company=${casa.empresa}&action=${accion}`,
    {
      method: cuerpo ? 'POST' : 'GET',
      headers: { authorization: `Bearer ${token}` },
      ...(cuerpo && { body: JSON.stringify(cuerpo) }),
    },
  )
  // The HTTP status is dropped: the tests tell a refusal by the error in the body.
  return (await respuesta.json()) as Record<string, unknown>
}
/**
 * Every call makes a new solicitud_key, and what is in mas wins over the defaults. To send the
 * same request again, keep the object and spread it, as the first test does.
 */
const solicitud = (mas = {}) => ({
  solicitud_key: `pedido-${crypto.randomUUID()}`,
  branch: casa.centro,
  order_type: 'pickup',
  items: [{ product_id: casa.taco, quantity: 1 }],
  ...mas,
})

/** Somebody with an account and 60 pesos of loyalty balance. */
async function socio(nombre: string, phone = '5512345678'): Promise<string> {
  const { data } = await local.servidor.cliente().auth.signUp({
    email: `${nombre}@prueba.test`,
    password: 'secreta',
    options: { data: { full_name: nombre, phone } },
  })
  const token = data.session?.access_token ?? ''
  // Has to come before the statement below, which finds the customer by mail address. With no such
  // row that statement would write neither membership nor balance, and raise no error.
  await pedir('me', token)
  // Nothing reads m, but Postgres carries out a writing "with" part in any case, so membership and
  // balance come from one statement.
  await consultar(
    `with c as (select id, company_id from customers where email = $1),
       m as (insert into club_miembros (customer_id, company_id, codigo) select id, company_id, $1 from c)
     insert into club_movimientos (company_id, customer_id, tipo, monto) select company_id, id, 'ajuste', 60 from c`,
    `${nombre}@prueba.test`,
  )
  return token
}

test('balance and welcome pay for one meal, also while a payment page is being opened for another', async () => {
  const token = await socio('eva')
  const rebajada = { cupon: 'HOLA', usar_saldo: true }
  const primera = solicitud(rebajada)
  // Two promises settled by hand: pedida tells the test that the backend has reached the card
  // server, sigue lets that request go on.
  const [pedida, sigue] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  lentitud = { pedida: pedida.resolve, sigue: sigue.promise }
  // Not awaited here: the answer cannot come before sigue is resolved further down, so waiting now
  // would block the test.
  const pagina = pedir('stripe_checkout', token, primera)
  await pedida.promise
  // Changed meanwhile, the first one holds nothing any more.
  await pedir('stripe_checkout', token, { ...primera, cupon: null, usar_saldo: false })
  // The taco costs 100: 10 percent off leaves 90, and the 60 of balance leave 30. A smaller
  // discount would mean that the unfinished page still held the coupon or the balance.
  expect(await pedir('place_order', token, solicitud(rebajada))).toMatchObject({ total_a_pagar: 30 })
  sigue.resolve()
  // The request changed under the same solicitud_key while its page was being opened, so the late
  // answer is an error instead of a page to pay at.
  expect(await pagina).toEqual({ error: expect.stringContaining('cambió mientras se abría el pago') })
})

test('what is on its way is not taken back, although the kitchen has marked nothing', async () => {
  const token = await socio('ana')
  const { order_id: id } = await pedir('place_order', token, solicitud())
  await consultar(
    `insert into delivery_assignments (company_id, branch_id, order_id, driver_id, status)
     select company_id, branch_id, id, $2, 'en_route' from orders where id = $1`,
    id,
    local.cuentas.mesero,
  )
  // The first round writes the status that the row already has; the second shows that a delivered
  // order is refused with the same words.
  for (const estado of ['en_route', 'delivered']) {
    await consultar('update delivery_assignments set status = $2 where order_id = $1', id, estado)
    expect(await pedir('cancel_order', token, { id })).toEqual({
      error: 'Tu pedido ya se está preparando. Llama a la sucursal.',
    })
  }
})

test('what a kitchen without screens has had on paper for some minutes is not taken back', async () => {
  const token = await socio('lola')
  const cancelar = (id: unknown) => pedir('cancel_order', token, { id })
  // Places an order and records its ticket as printed the given time ago. Items without a batch go
  // under 'legacy-' and the order id; limit 1 keeps an order with several items to one ticket.
  const imprimirHace = async (rato: string) => {
    const { order_id } = await pedir('place_order', token, solicitud())
    await consultar(
      `insert into privado.comandas_reclamadas (branch_id, batch_id, device_id, confirmada_en, impresa)
       select branch_id, coalesce(batch_id::text, 'legacy-' || order_id), 'caja', now() - $2::interval, true
       from order_items where order_id = $1 limit 1`,
      order_id,
      rato,
    )
    return order_id
  }
  // Two ages on either side of the limit: after 6 minutes the order stays, after 1 minute it can
  // still be cancelled.
  const enElFuego = await imprimirHace('6 minutes')
  expect(await cancelar(enElFuego)).toEqual({
    error: 'Tu pedido ya se está preparando. Llama a la sucursal.',
  })
  // What cooks may make from it is in the day's figures: a cashier could order for his guests, and keep what they pay.
  const impreso = await imprimirHace('1 minute')
  expect(await cancelar(impreso)).toMatchObject({ ok: true })
  expect(
    await consultar('select clase, monto::float, quien from privado.sin_venta where order_id = $1', impreso),
  ).toEqual([{ clase: 'anulado', monto: expect.any(Number), quien: null }])
  // Of what was paid with balance nobody asks for money at the counter, and it stays open there.
  const { order_id: conSaldo } = await pedir('place_order', token, solicitud())
  // Discount and club_usado equal the total, so nothing is left to pay. It has no printed ticket
  // either: its age of 40 minutes and the balance are what this case is about.
  await consultar(
    `update orders set created_at = now() - interval '40 minutes', discount_amount = total, club_usado = total where id = $1`,
    conSaldo,
  )
  expect(await cancelar(conSaldo)).toEqual({ error: expect.stringContaining('ya no se cancela aquí') })
  // Where screens are in use, they tell what has been begun.
  await consultar(
    `insert into kitchen_completed_batches (batch_id, branch_id) select 'otra', branch_id from orders where id = $1`,
    enElFuego,
  )
  // The very order that was refused above. The finished batch belongs to another order, but it
  // shows that this branch uses screens, and on them this order has not been begun.
  expect(await cancelar(enElFuego)).toMatchObject({ ok: true })
  // The row speaks for the whole branch, where the other tests order too; left behind, it would
  // change what a printed ticket means for them.
  await consultar(`delete from kitchen_completed_batches where batch_id = 'otra'`)
})

test('nor are bottles that were fetched at once, or a dinner to which the till adds a round', async () => {
  const token = await socio('rita')
  const pedirHace = async (rato: string, producto: string) => {
    const items = [{ product_id: producto, quantity: 1 }]
    const { order_id: id } = await pedir('place_order', token, solicitud({ items }))
    await consultar('update orders set created_at = now() - $2::interval where id = $1', id, rato)
    return id
  }
  // Stays set while the bottles are both ordered and cancelled, and is put back before the till
  // comes in.
  await consultar('update products set no_va_a_cocina = true where id = $1', casa.agua)
  // The awaits run one after the other. For bottles the limit lies between the 1 and the 3 minutes
  // tried here, although no ticket was printed.
  const [botellas, recien, cena] = [
    await pedirHace('3 minutes', casa.agua),
    await pedirHace('1 minute', casa.agua),
    await pedirHace('3 minutes', casa.taco),
  ]
  expect(await pedir('cancel_order', token, { id: botellas })).toEqual({
    error: expect.stringContaining('ya no se cancela aquí'),
  })
  expect(await pedir('cancel_order', token, { id: recien })).toMatchObject({ ok: true })
  await consultar('update products set no_va_a_cocina = false where id = $1', casa.agua)
  // With p_order_id the items join the dinner that is already there instead of opening an order of
  // their own.
  await local.llamar('cajero', 'crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'pickup',
    p_items: [{ product_id: casa.taco, quantity: 1, unit_price: 100 }],
    p_clave: crypto.randomUUID(),
    p_order_id: cena,
  })
  expect(await pedir('cancel_order', token, { id: cena })).toEqual({
    error: 'Tu pedido ya se está preparando. Llama a la sucursal.',
  })
})

test('no waiter has a payment given back, or keeps one that was made twice', async () => {
  const { llamar } = local
  const token = await socio('beto')
  // Opens a payment page and pays it by a POST to the page's path. It gives back the session,
  // which is the last part of that path, and volver, which does what the customer's return does.
  // Until volver runs, the customer has paid but has not come back.
  const pagar = async (cuerpo: object) => {
    const { pathname } = new URL(String((await pedir('stripe_checkout', token, cuerpo)).url))
    // The redirect is not followed, because its location carries the p that volver needs. Without
    // a location the new URL below throws, so a payment that failed ends the test there.
    const respuesta = await fetch(`${process.env.STRIPE_URL}${pathname}`, {
      method: 'POST',
      redirect: 'manual',
    })
    const p = new URL(respuesta.headers.get('location') ?? '').searchParams.get('p')
    return { sesion: pathname.split('/').at(-1) ?? '', volver: () => pedir(`checkout_status&p=${p}`, token) }
  }
  // A waiter's note about a session, under an id made from that session's hash and with the type
  // the waiter chooses.
  const anotar = (sesion: string, p_tipo: string) =>
    llamar('mesero', 'registrar_conflicto_sync', {
      // As the backend named its own notes once.
      p_op_id: createHash('md5').update(sesion).digest('hex'),
      p_tipo,
      p_payload: { sesion_pago: sesion },
      p_error: 'Nada',
      p_branch: casa.centro,
    })
  // Counts money given back by the note that the backend leaves on the conflict, not by asking the
  // card server.
  const devueltas = () =>
    consultar(
      `select payload ->> 'sesion_pago' as sesion from conflictos_sync where nota = 'Se devolvió a la tarjeta'`,
    )

  const cuerpo = solicitud()
  const comida = await pagar(cuerpo)
  await comida.volver()
  await anotar(comida.sesion, 'pago_doble')
  // The scheduler looks for money that could not be given back.
  await consultar(`update conflictos_sync set created_at = now() - interval '5 minutes'`)
  // This meal was paid once. The waiter's note calls it a double payment and is old enough for the
  // scheduler, yet nothing may be given back.
  await fetch(`${local.servidor.url}/functions/v1/revisar-pagos`, { method: 'POST' })
  expect(await devueltas()).toEqual([])

  const otra = solicitud()
  const primera = await pagar(otra)
  // With the first page expired, asking again for the same request opens a second session, so one
  // meal can be paid twice.
  await consultar('update pagos_web set vence_at = now() where solicitud_key = $1', otra.solicitud_key)
  const segunda = await pagar(otra)
  await anotar(segunda.sesion, 'otro')
  await primera.volver()
  await segunda.volver()
  // The first payment to come back keeps the order, the second is returned, although the waiter
  // had already noted that session under another type.
  expect(await devueltas()).toEqual([{ sesion: segunda.sesion }])
})

test('whoever signs up with somebody else’s number learns nothing of what is bought under it, and earns nothing', async () => {
  const token = await socio('impostor', '5587654321')
  // An order taken by telephone. The number is written with spaces but has the same digits as the
  // one the customer signed up with, so the comparison has to look past the spacing.
  const comprar = async () => {
    const order_number = `CC-${crypto.randomUUID().slice(0, 12)}`
    await local.llamar('admin', 'levantar_pedido_de_llamada', {
      p_pedido: {
        order_number,
        order_type: 'delivery',
        branch: casa.centro,
        customer_name: 'Lucía',
        customer_phone: '55 8765 4321',
        customer_address: 'Pino 3',
        payment_method: 'efectivo',
        items: [{ product_id: casa.taco, quantity: 1 }],
      },
    })
    const [pedido] = await consultar<{ id: string }>(
      'select id from orders where order_number = $1',
      order_number,
    )
    return pedido?.id ?? ''
  }
  // The inner join gives an empty list for an order without a customer, which is what the first
  // check expects.
  const duenoDe = async (id: string) =>
    consultar('select c.name from orders o join customers c on c.id = o.customer_id where o.id = $1', id)
  const id = await comprar()
  expect(await duenoDe(id)).toEqual([])
  // Written down for his account before such orders were kept apart.
  await consultar(`alter table orders disable trigger pedido_de_su_numero`)
  // Works only while the trigger is off; with it on, the same update ends differently, as the last
  // check shows.
  await consultar(
    `update orders set customer_id = (select id from customers where name = 'impostor') where id = $1`,
    id,
  )
  await consultar(`alter table orders enable trigger pedido_de_su_numero`)
  // The order now carries this customer's id, so the id alone must not open it: the list leaves it
  // out, the lookup answers as for an order that does not exist, and cancelling is refused.
  expect(await pedir('orders', token)).toEqual({ orders: [] })
  expect(await pedir(`order&id=${id}`, token)).toEqual({ error: 'Pedido no encontrado' })
  expect(await pedir('cancel_order', token, { id })).toEqual({ error: expect.stringContaining('Llama') })

  // A customer whom the restaurant entered itself, with the same number. From here on, orders
  // under that number go to her.
  await consultar(
    `insert into customers (company_id, name, phone) values ($1, 'Lucía', '5587654321')`,
    casa.empresa,
  )
  expect(await duenoDe(await comprar())).toEqual([{ name: 'Lucía' }])
  // A till that finds the account itself.
  await consultar(
    `update orders set customer_id = (select id from customers where name = 'impostor') where id = $1`,
    id,
  )
  // The update names one customer and the row ends up with the other, because the trigger is on
  // again.
  expect(await duenoDe(id)).toEqual([{ name: 'Lucía' }])
})

test('no visitor uses up the number of an order that another system is about to send', async () => {
  // A key of the form that belongs to orders from another system: a fixed prefix and the hash of
  // the order's number, here 1001. Were a visitor's order stored under it, the real order 1001
  // would find its key taken.
  const llave = `pedido-api-${createHash('md5').update('1001').digest('hex')}`
  const guest = { name: 'Malo', phone: '5500000000' }
  for (const accion of ['guest_order', 'guest_stripe_checkout']) {
    expect(
      await pedir(accion, local.servidor.claves.publica, solicitud({ solicitud_key: llave, guest })),
    ).toEqual({ error: expect.stringContaining('sin su número') })
  }
})
