/*
 * Plays the guests, staff and scheduler of one restaurant that takes card payments on its site,
 * against two doubles of the card service. One runs inside the test server and holds the house's
 * account; the other, servicio, has a port of its own for a restaurant's own account. A payment
 * goes from a request with its key to a page, then to a notice, a return or a check that turns it
 * into an order. The tests share one taqueria and run in order, so settings are put back, and
 * avisos shows what the managers were told.
 */
import { createHmac } from 'node:crypto'
import type { AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { CAMINO_DE_TARJETAS, llavesDePrueba } from '../../server/dobles/llavesDePrueba.ts'
import { crearDobleDeTarjetas, firmarAviso } from '../../server/dobles/tarjetas.ts'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

/** Stands in for the service's own address, where a restaurant has an account of its own. */
const propia = { llave: 'sk_live_propia', firma: 'whsec_propia' }
/**
 * Built before local has a value. That is allowed because avisar reads it only when a payment is
 * made, after beforeAll. Notices from here name the restaurant in the address, as they are signed
 * with its own key.
 */
const servicio = createAdaptorServer(
  crearDobleDeTarjetas({
    ...propia,
    avisar: (body, firma) =>
      fetch(`${local.servidor.url}/functions/v1/stripe-webhook?company=${casa.empresa}`, {
        method: 'POST',
        headers: { 'stripe-signature': firma },
        body,
      }),
  }),
)
let local: Taqueria
beforeAll(async () => {
  await new Promise<void>((listo) => servicio.listen(0, '127.0.0.1', listo))
  // Set before the server opens, so that its functions find this double where they would call the
  // real service.
  process.env.STRIPE_URL = `http://127.0.0.1:${(servicio.address() as AddressInfo).port}`
  local = await abrirTaqueria(new URL('https://tavrix.mx'))
  // An account id in config and no key of its own makes the restaurant collect through the house's
  // account. Tests that empty config take this away.
  await consultar(
    `insert into company_integrations (company_id, provider, enabled, config)
     values ($1, 'stripe', true, '{"account_id": "acct_prueba_una"}')`,
    casa.empresa,
  )
})
// The notes are emptied before each test, so avisos tells of the current one only. Payments and
// orders stay.
beforeEach(() => consultar('delete from conflictos_sync'))
afterAll(async () => {
  await local.cerrar()
  await new Promise((listo) => servicio.close(listo))
  // Removed so the address of a closed server does not outlive these tests in the process.
  delete process.env.STRIPE_URL
})

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)
type Respuesta = Record<string, unknown> & { readonly estado: number }

async function pedir(accion: string, cuerpo?: object, token?: string): Promise<Respuesta> {
  const { servidor } = local
  // The action goes into the address as it is, which lets callers append further parameters such
  // as &p=. An empty object still counts as a body and makes a POST. Without a token the request
  // bears the public key, as a guest's does.
  const respuesta = await fetch(
    `${servidor.url}/functions/v1/public-menu?company=${casa.empresa}&action=${accion}`,
    {
      method: cuerpo ? 'POST' : 'GET',
      headers: { authorization: `Bearer ${token ?? servidor.claves.publica}` },
      ...(cuerpo && { body: JSON.stringify(cuerpo) }),
    },
  )
  // The HTTP status comes first in the object, so a field called estado in the answer would
  // replace it.
  return { estado: respuesta.status, ...((await respuesta.json()) as object) }
}
/**
 * Each call makes a new key, and the key is what makes two requests the same order. To press a
 * button twice, a test has to send the same object again. One taco costs 100.
 */
const solicitud = (mas = {}) => ({
  solicitud_key: `pedido-${crypto.randomUUID()}`,
  branch: casa.centro,
  order_type: 'pickup',
  items: [{ product_id: casa.taco, quantity: 1 }],
  guest: { name: 'Carla', phone: '5587654321' },
  ...mas,
})
/**
 * A refusal has no url and becomes the text undefined, which fails as soon as it is used as an
 * address.
 */
const abrir = async (cuerpo: object) => String((await pedir('guest_stripe_checkout', cuerpo)).url)
/** The payment page is on the site's host, which leads to this machine. */
const enEstaMaquina = (url: string) => `${local.servidor.url}${new URL(url).pathname}`
/** Pays as a person does, and gives where the page leads to. */
async function pagar(url: string, datos: Record<string, string> = {}): Promise<URL> {
  // The redirect is read and not followed, because it leads to the site's host, which does not
  // answer here. In datos, aviso sets whether and how the notice is sent, and monto replaces the
  // amount. Without a location the empty text makes new URL throw.
  const respuesta = await fetch(enEstaMaquina(url), {
    method: 'POST',
    redirect: 'manual',
    body: new URLSearchParams(datos).toString(),
  })
  return new URL(respuesta.headers.get('location') ?? '')
}
/** As a manager does in the card service's own pages, in the smallest coin. */
async function devolverAMano(pagina: string, amount: number): Promise<void> {
  const { llave } = llavesDePrueba(local.servidor.claves)
  const pedirle = async (ruta: string, body?: URLSearchParams) => {
    const respuesta = await fetch(`${local.servidor.url}${CAMINO_DE_TARJETAS}/v1/${ruta}`, {
      headers: { authorization: `Bearer ${llave}` },
      ...(body && { method: 'POST', body: body.toString() }),
    })
    expect(respuesta.status).toBe(200)
    return (await respuesta.json()) as { readonly payment_intent: string }
  }
  // The page's address ends in the id of the session, and the session names the payment to refund.
  // The refund bears no mark of ours, so the server can learn of it only by asking the service. An
  // amount of 10,000 is $100.00.
  const { payment_intent } = await pedirle(`checkout/sessions/${new URL(pagina).pathname.split('/').at(-1)}`)
  await pedirle('refunds', new URLSearchParams({ payment_intent, amount: String(amount) }))
}
async function alta(nombre: string): Promise<string> {
  const { data } = await local.servidor.cliente().auth.signUp({
    email: `${nombre}@prueba.test`,
    password: 'secreta',
    options: { data: { full_name: nombre, phone: '5512345678' } },
  })
  return data.session?.access_token ?? ''
}
/**
 * The value of p names the payment on the way back from the page.
 */
const volver = (regreso: URL) => pedir(`guest_checkout_status&p=${regreso.searchParams.get('p')}`)
const pedidosDe = ({ solicitud_key }: { readonly solicitud_key: string }) =>
  consultar<{ id: string; paid_online: boolean; status: string }>(
    'select id, paid_online, status from orders where solicitud_key = $1',
    solicitud_key,
  )
/**
 * In order of creation, so at(-1) is the latest note. A null nota means that nobody, neither the
 * server nor a manager, has settled it.
 */
const avisos = () =>
  consultar<{ tipo: string; error: string; nota: string | null }>(
    'select tipo, error, nota from conflictos_sync order by created_at',
  )

test('is offered where somebody collects it', async () => {
  expect(await pedir('checkout_info')).toEqual({ estado: 200, tarjeta_en_linea: true })
  await consultar('update company_integrations set enabled = false')
  expect(await pedir('checkout_info')).toEqual({ estado: 200, tarjeta_en_linea: false })
  expect(await pedir('guest_stripe_checkout', solicitud())).toMatchObject({
    estado: 400,
    error: expect.stringContaining('no cobra con tarjeta'),
  })
  // The tests below need the card switched on again.
  await consultar('update company_integrations set enabled = true')
})

test.each(['junto', 'doble', 'nunca'])('one payment is one order, with the notice %s', async (aviso) => {
  const cuerpo = solicitud()
  // Two presses at the same moment with one key have to lead to the same page, or the guest could
  // pay twice. No order exists until one is paid.
  const paginas = await Promise.all([abrir(cuerpo), abrir(cuerpo)])
  expect(paginas[0]).toBe(paginas[1])
  const [pagina] = paginas
  expect(await (await fetch(enEstaMaquina(pagina))).text()).toContain('$100.00')
  expect(await pedidosDe(cuerpo)).toEqual([])

  const regreso = await pagar(pagina, { aviso })
  // The flag g=1 is glued to the path, so both are checked in one text.
  expect(regreso.pathname + (regreso.searchParams.get('g') ?? '')).toBe('/checkout/gracias1')
  // Both returns run at once and, with two of the kinds of notice, beside the notice as well.
  // Whoever comes first makes the order, and the rest must be given that same one.
  const respuestas = await Promise.all([volver(regreso), volver(regreso)])
  const [pedido, ...otros] = await pedidosDe(cuerpo)
  expect([pedido?.paid_online, otros]).toEqual([true, []])
  for (const respuesta of respuestas) {
    expect(respuesta).toMatchObject({ order_id: pedido?.id, amount: 100, public_token: expect.any(String) })
  }
  // Pressed again after paying, the button leads to the order and not to another payment. So does giving up in another tab.
  expect(await abrir(cuerpo)).toBe(regreso.href)
  const dejado = await pedir(`pago_cancelado&p=${regreso.searchParams.get('p')}`, {})
  expect(dejado).toMatchObject({ pagado: true, deInvitado: true, abierto: false })
  expect(await avisos()).toEqual([])
})

/** As the scheduler does. */
async function revisar(): Promise<void> {
  expect((await fetch(`${local.servidor.url}/functions/v1/revisar-pagos`, { method: 'POST' })).status).toBe(
    200,
  )
}

test('whoever closes the page after paying gets the meal: by the notice, or without one by the scheduler', async () => {
  const [conAviso, sinAviso] = [solicitud(), solicitud()]
  await pagar(await abrir(conAviso))
  // The notice is handled in its own time after the page has answered, so the order is waited for.
  await expect.poll(() => pedidosDe(conAviso), { timeout: 10_000 }).toHaveLength(1)
  await pagar(await abrir(sinAviso), { aviso: 'nunca' })
  // Makes the payments old enough for the scheduler's check to take them up. The line below makes
  // sure that ageing alone has made no order.
  await consultar(`update pagos_web set created_at = now() - interval '5 minutes'`)
  expect(await pedidosDe(sinAviso)).toHaveLength(0)
  // The hosted service's database has it called: this stands in for the extension by which it reaches the network.
  await local.servidor.base.ejecutar(`
    create schema net; create table net.llamadas (url text);
    create function net.http_post(url text, timeout_milliseconds int) returns void language sql
      as 'insert into net.llamadas values (url)';
    select privado.pedir_revision_de_pagos()`)
  // The database is expected to call the function's full address, and exactly once.
  expect(await consultar('select url from net.llamadas')).toEqual([
    { url: expect.stringMatching(/^http:.*\/functions\/v1\/revisar-pagos$/) },
  ])
  // Two checks at once must not make two orders of one payment.
  await Promise.all([revisar(), revisar()])
  expect(await pedidosDe(sinAviso)).toHaveLength(1)
})

test('a notice that comes after hours tells the kitchen to call first', async () => {
  const cuerpo = solicitud({ notes: 'Sin sal' })
  const regreso = await pagar(await abrir(cuerpo), { aviso: 'nunca' })
  // Both times are moved, so the payment is hours old and its page has run out. The order is still
  // made, because the money was taken.
  await consultar(
    `update pagos_web set created_at = now() - interval '5 hours', vence_at = now() - interval '4 hours'`,
  )
  const { order_id } = await volver(regreso)
  const [{ notes } = { notes: '' }] = await consultar<{ notes: string }>(
    'select notes from orders where id = $1',
    order_id,
  )
  // The time of payment and the advice to call go before the guest's own note, which has to be
  // kept.
  expect(notes).toMatch(/^Se pagó en línea a eso de las \d\d:\d\d .*llama antes de prepararlo · Sin sal$/)
})

test('another amount than the order’s makes no order, and the managers are told once', async () => {
  const cuerpo = solicitud()
  // The amount is in the smallest coin: 100 is 1.00 MXN, where the order costs 100.00.
  const regreso = await pagar(await abrir(cuerpo), { aviso: 'nunca', monto: '100' })
  // Asked twice, as when a page is loaded again. The answer has to stay the same and the second
  // time must add no note.
  for (const respuesta of [await volver(regreso), await volver(regreso)]) {
    expect(respuesta).toMatchObject({ estado: 200, order_id: null, sin_pedido: true })
  }
  expect(await pedidosDe(cuerpo)).toEqual([])
  expect(await avisos()).toEqual([
    { tipo: 'pago_distinto', nota: null, error: expect.stringContaining('Carla (5587654321) pagó 1.00 MXN') },
  ])
})

test('a discount that leaves half a Chilean peso keeps no paid order from the kitchen', async () => {
  // Chilean pesos have no smaller coin. The coupon takes 12.5 from 100 and leaves 87.5, of which
  // 87 is charged. Compared with 87.5 this would look like another amount and keep the order from
  // being made.
  await consultar(`update companies set currency = 'CLP' where id = $1`, casa.empresa)
  await consultar(
    `insert into cupones (company_id, codigo, porcentaje) values ($1, 'OCTAVO', 12.5)`,
    casa.empresa,
  )
  const cuerpo = solicitud({ cupon: 'OCTAVO' })
  const regreso = await pagar(await abrir(cuerpo), { aviso: 'nunca' })
  expect(await volver(regreso)).toMatchObject({ order_id: expect.any(String), amount: 87 })
  expect(await avisos()).toEqual([])
  // Put back because later tests expect amounts in MXN.
  await consultar(`update companies set currency = 'MXN' where id = $1`, casa.empresa)
})

test('what is paid a second time goes back to the card', async () => {
  const cuerpo = solicitud()
  const primera = await abrir(cuerpo)
  // Ends the page in our own records while the service would still take the card, so the same
  // request is given a second page and both can be paid.
  await consultar('update pagos_web set vence_at = now() where solicitud_key = $1', cuerpo.solicitud_key)
  const segunda = await abrir(cuerpo)
  expect(segunda).not.toBe(primera)
  const regresos = [
    await pagar(primera, { aviso: 'nunca' }),
    await pagar(segunda, { aviso: 'nunca' }),
  ] as const
  // One after the other: the first return makes the order, the second finds it made, gives the
  // same id and sends its $100.00 back.
  const pedidos = [await volver(regresos[0]), await volver(regresos[1])]
  expect(pedidos[0]?.order_id).toBe(pedidos[1]?.order_id)
  expect(await pedidosDe(cuerpo)).toHaveLength(1)
  expect(await avisos()).toEqual([
    {
      tipo: 'pago_doble',
      nota: 'Se devolvió a la tarjeta',
      error: expect.stringContaining('$100.00 regresan'),
    },
  ])
})

test('an order that is paid when it is handed over takes no card any more, and one paid by card is not made again', async () => {
  const [alRecibir, conTarjeta] = [solicitud(), solicitud()]
  const pagina = await abrir(alRecibir)
  const { order_id } = await pedir('guest_order', { ...alRecibir, payment_method: 'efectivo' })
  // Ordering to pay on receipt has closed the open page, so paying there takes nothing and leads
  // back with cancelado=1.
  expect((await pagar(pagina)).search).toContain('cancelado=1')
  expect(await pedir('guest_stripe_checkout', alRecibir)).toMatchObject({
    error: 'Tu pedido ya llegó a Centro: se paga al recibirlo.',
  })
  expect(await pedidosDe(alRecibir)).toEqual([{ id: order_id, paid_online: false, status: 'pendiente' }])

  // The payer never came back, and presses the other button.
  await pagar(await abrir(conTarjeta), { aviso: 'nunca' })
  // The cash button finds the payment by the request's key and makes the order as paid online. It
  // must not add one to be paid in cash.
  const pedido = await pedir('guest_order', { ...conTarjeta, payment_method: 'efectivo' })
  expect(await pedidosDe(conTarjeta)).toEqual([
    { id: pedido.order_id, paid_online: true, status: 'pendiente' },
  ])
  expect(await avisos()).toEqual([])
})

test('a second tab with a key of its own ends the first one’s page', async () => {
  const cuerpo = solicitud()
  // The same guest and the same meal under a new key, as a second tab would send them.
  const otra = { ...cuerpo, solicitud_key: solicitud().solicitud_key }
  const [primera, segunda] = [await abrir(cuerpo), await abrir(otra)]
  expect((await pagar(primera, { aviso: 'nunca' })).search).toContain('cancelado=1')
  expect(await volver(await pagar(segunda, { aviso: 'nunca' }))).toMatchObject({
    order_id: expect.any(String),
  })
  expect(await pedidosDe(cuerpo)).toEqual([])
})

test('an order that is changed before it is paid is paid as it is now, and after that not changed any more', async () => {
  const antes = solicitud()
  // Keeps the key and changes the contents. The page for one taco has to close, or the guest could
  // pay for an order that is no longer the one wanted.
  const ahora = { ...antes, items: [{ product_id: casa.taco, quantity: 2 }] }
  const primera = await abrir(antes)
  const segunda = await abrir(ahora)
  expect((await pagar(primera)).search).toContain('cancelado=1')
  await pagar(segunda, { aviso: 'nunca' })
  // Nobody has heard of the payment yet, and the customer has come back for another drink.
  expect(await pedir('guest_stripe_checkout', antes)).toMatchObject({ estado: 400, code: 'ya_levantado' })
  expect(await pedir('guest_order', antes)).toMatchObject({ estado: 400, code: 'ya_levantado' })
  expect(await pedidosDe(antes)).toHaveLength(1)
  expect((await pedir('guest_order', ahora)).public_token).toEqual(expect.any(String))
})

test('the restaurant’s own people may try this too, and the kitchen knows', async () => {
  const { servidor, cuentas } = local
  const cuerpo = solicitud({ prueba: true })
  // The token of somebody on the staff is what lets prueba count. Another test shows the same word
  // refused from a stranger.
  const { url } = await pedir('guest_stripe_checkout', cuerpo, await servidor.token(cuentas.mesero))
  const { order_id } = await volver(await pagar(String(url), { aviso: 'nunca' }))
  expect(await consultar('select notes from orders where id = $1', order_id)).toEqual([
    { notes: 'PEDIDO DE PRUEBA' },
  ])
})

test('whoever gives up paying by card has the balance and the coupon back', async () => {
  const token = await alta('beto')
  await pedir('me', undefined, token)
  await consultar(
    `insert into cupones (company_id, codigo, porcentaje, es_bienvenida) values ($1, 'HOLA', 10, true)`,
    casa.empresa,
  )
  const [{ id } = { id: '' }] = await consultar<{ id: string }>(
    `select id from customers where email = 'beto@prueba.test'`,
  )
  await consultar(
    `insert into club_miembros (customer_id, company_id, codigo) values ($1, $2, 'CL-1')`,
    id,
    casa.empresa,
  )
  await consultar(
    `insert into club_movimientos (company_id, customer_id, tipo, monto) values ($1, $2, 'ajuste', 60)`,
    casa.empresa,
    id,
  )
  const saldo = async () => (await pedir('me', undefined, token)).points
  // A new key each time, always with the coupon and the balance. Both have to be free again for
  // the next purchase to get the same price.
  const comprar = (accion: string) => pedir(accion, solicitud({ cupon: 'HOLA', usar_saldo: true }), token)
  const { url } = await comprar('stripe_checkout')
  // On another phone it is his as before: the next order ends this payment.
  expect(await saldo()).toBe(60)
  // Takes the way back from the page itself, as pressing its link would. In the HTML the
  // ampersands are escaped and have to be restored before p can be read.
  const [, cancelar = ''] =
    /<a href="([^"]+)"/.exec(await (await fetch(enEstaMaquina(String(url)))).text()) ?? []
  const { origin, pathname, searchParams } = new URL(cancelar.replaceAll('&amp;', '&'))
  expect(origin + pathname).toBe('https://una.tavrix.mx/checkout')
  await pedir(`pago_cancelado&p=${searchParams.get('p')}`, {})
  expect(await saldo()).toBe(60)
  // Left with the browser's own button, the payment ends with the next order. So does one whose page never opened.
  for (const sesion of ['sesion_pago', 'null']) {
    await comprar('stripe_checkout')
    await consultar(
      `update pagos_web set sesion_pago = ${sesion} where pagado_at is null and customer_id = $1`,
      id,
    )
    const { order_id, ...pedido } = await comprar('place_order')
    // 100 less the coupon's 10% is 90, and less the balance of 60 leaves 30. Any other amount
    // would mean that the abandoned payment still held one of them.
    expect(pedido).toMatchObject({ estado: 200, total_a_pagar: 30 })
    // Cancelling again answers ok but must not give the balance back twice, which the 60 after the
    // loop shows.
    for (const _vez of [1, 2])
      expect(await pedir('cancel_order', { id: order_id }, token)).toMatchObject({ ok: true })
  }
  expect(await saldo()).toBe(60)
})

test('customers take back an order that nobody has begun, and get their money', async () => {
  const token = await alta('ana')
  const comprar = async () => {
    const { url } = await pedir('stripe_checkout', solicitud(), token)
    const regreso = await pagar(String(url), { aviso: 'nunca' })
    // A customer's payment is asked for with his token and an action of its own. The guests'
    // action answers 404 for it.
    const estado = `checkout_status&p=${regreso.searchParams.get('p')}`
    // A customer's payment is told to nobody else.
    expect(await volver(regreso)).toMatchObject({ estado: 404 })
    return String((await pedir(estado, undefined, token)).order_id)
  }
  const id = await comprar()
  expect(await pedir('cancel_order', { id }, token)).toMatchObject({ ok: true, devuelto: 100 })
  // The second time there is nothing to give back. The answer is ok without adding a note or a
  // refund.
  expect(await pedir('cancel_order', { id }, token)).toMatchObject({ ok: true })
  expect(await avisos()).toEqual([
    {
      tipo: 'pago_cancelado',
      nota: 'Se devolvió a la tarjeta',
      error: expect.stringContaining('$100.00 regresan'),
    },
  ])
  // Without the service the order is cancelled all the same, and the managers keep the note.
  const sinServicio = await comprar()
  // Without an account id the service cannot be asked, so the refund stays owed while the order is
  // cancelled at once.
  await consultar(`update company_integrations set config = '{}'`)
  expect(await pedir('cancel_order', { id: sinServicio }, token)).toMatchObject({ ok: true, devuelto: 100 })
  expect((await avisos()).at(-1)).toMatchObject({ tipo: 'pago_cancelado', nota: null })
  await consultar(`update company_integrations set config = '{"account_id": "acct_prueba_una"}'`)
  // What could not be given back is tried again, also when a manager has seen the note.
  await consultar(`update conflictos_sync set created_at = now() - interval '5 minutes'`)
  // The first note was settled when its refund went through, so the open one is the refund that is
  // still owed.
  const [{ p_id } = { p_id: '' }] = await consultar<{ p_id: string }>(
    'select id as p_id from conflictos_sync where resuelto_at is null',
  )
  // A manager closing the note does not pay the guest. The check has to make the refund all the
  // same and write over his empty remark.
  await local.llamar('encargado', 'resolver_conflicto_sync', { p_id, p_nota: '' })
  await revisar()
  expect((await avisos()).map(({ nota }) => nota)).toEqual(Array(2).fill('Se devolvió a la tarjeta'))
  // Days later the bank refuses: the card was closed.
  const fallo = JSON.stringify({
    type: 'refund.failed',
    account: 'acct_prueba_una',
    data: { object: { amount: 10_000, status: 'failed', metadata: { devolucion: p_id } } },
  })
  const avisado = await fetch(`${local.servidor.url}/functions/v1/stripe-webhook`, {
    method: 'POST',
    headers: { 'stripe-signature': firmarAviso(fallo, llavesDePrueba(local.servidor.claves).firma) },
    body: fallo,
  })
  expect(avisado.status).toBe(200)
  // After the bank's refusal the check must leave this one alone: the note stays open for the
  // managers.
  await revisar()
  expect((await avisos()).at(-1)).toMatchObject({
    nota: null,
    error: expect.stringContaining('$100.00 no regresaron a la tarjeta'),
  })
  // The guest may have his food by now: no screen tells of it, and the till has yet to close what was paid before.
  const recogido = await comprar()
  // Still marked as pending, but after 40 minutes the status is no proof that the food is not in
  // the guest's hands, so he is told to call.
  await consultar(`update orders set created_at = now() - interval '40 minutes' where id = $1`, recogido)
  expect(await pedir('cancel_order', { id: recogido }, token)).toMatchObject({
    estado: 400,
    error: expect.stringContaining('Llama a la sucursal'),
  })
  const otro = await comprar()
  await consultar(`update orders set status = 'preparando' where id = $1`, otro)
  expect(await pedir('cancel_order', { id: otro }, token)).toMatchObject({
    estado: 400,
    error: 'Tu pedido ya se está preparando. Llama a la sucursal.',
  })
})

test('what is taken off a paid order goes back to the card, and the guest reads so', async () => {
  // Two tacos and a water come to 240. The steps below take off 40, then 100, then the remaining
  // 100.
  const cuerpo = solicitud({
    items: [
      { product_id: casa.taco, quantity: 2 },
      { product_id: casa.agua, quantity: 1 },
    ],
  })
  const pagina = await abrir(cuerpo)
  const { order_id, public_token } = await volver(await pagar(pagina, { aviso: 'nunca' }))
  const quitar = async (producto: string) => {
    const [{ id } = { id: '' }] = await consultar<{ id: string }>(
      'select id from order_items where order_id = $1 and product_id = $2',
      order_id,
      producto,
    )
    await local.llamar('cajero', 'void_order_item', {
      ...{ p_item_id: id, p_pin: casa.pin, p_reason: 'Se acabó', p_cantidad: 1 },
    })
  }
  const devuelto = async () => {
    // Runs the check first, as that is what sends the money, and then reads from the service's
    // page what the card really got.
    await revisar()
    const texto = await (await fetch(enEstaMaquina(pagina))).text()
    return /Devuelto: ([^<]+)/.exec(texto)?.[1]
  }
  const loQueLee = async () => {
    const { servidor } = local
    const respuesta = await fetch(`${servidor.url}/functions/v1/order-status?t=${public_token}`, {
      headers: { authorization: `Bearer ${servidor.claves.publica}` },
    })
    return respuesta.json()
  }
  await quitar(casa.agua)
  expect(await devuelto()).toBe('$40.00')
  expect(await loQueLee()).toMatchObject({ total: 200, devuelto: 40 })
  // While the service cannot be asked, the managers know. What one of them gives back by hand does not go back once more.
  await consultar(`update company_integrations set config = '{}'`)
  // The service is out of reach, so these $100.00 are owed and the note stays open.
  await quitar(casa.taco)
  await revisar()
  expect(await avisos()).toMatchObject([
    { tipo: 'pago_de_mas', nota: 'Se devolvió a la tarjeta' },
    { tipo: 'pago_de_mas', nota: null, error: expect.stringContaining('1 × Taco') },
  ])
  // A manager gives back by hand the same $100.00 that is owed. When the service can be asked
  // again, the check has to count this and refund nothing more: 140 in all and not 240.
  await devolverAMano(pagina, 10_000)
  await consultar(`update company_integrations set config = '{"account_id": "acct_prueba_una"}'`)
  // Clearing the time of the last check makes the next one look at this payment again.
  await consultar('update pagos_web set revisado_at = null')
  expect(await devuelto()).toBe('$140.00')
  expect(await loQueLee()).toMatchObject({ total: 100, devuelto: 140 })
  await local.llamar('encargado', 'eliminar_venta', { p_order_ids: [order_id], p_justificacion: 'Repetida' })
  // The deleted sale leaves 100 owed. With 30 given back by hand only 70 remain to be sent, which
  // brings the total to the 240 that were paid.
  await devolverAMano(pagina, 3_000)
  await consultar('update pagos_web set revisado_at = null')
  expect(await devuelto()).toBe('$240.00')
  expect((await avisos()).map(({ nota }) => nota)).toEqual(Array(3).fill('Se devolvió a la tarjeta'))
  expect(await loQueLee()).toMatchObject({ status: 'cancelado', customer_name: 'Carla', devuelto: 240 })
})

test('whoever pays while the branch closes learns that nobody may cook for him, and so do the managers', async () => {
  const pagina = await abrir(solicitud())
  // Closed after the page was opened and before it is paid: the money is taken, so the order is
  // made, but with a note to the managers.
  await consultar('update privado.business_settings set web_enabled = false')
  const { public_token, order_id: p_order } = await volver(await pagar(pagina, { aviso: 'nunca' }))
  await consultar('update privado.business_settings set web_enabled = true')
  // The screen on the kitchen's wall shows it to nobody.
  await local.llamar('cocinero', 'kds_marcar_preparando', { p_order })
  const porConfirmar = async () =>
    (
      await consultar<{ si: boolean }>(
        `select (pedido_por_liga($1, $2) -> 'por_confirmar')::boolean as si`,
        casa.empresa,
        public_token,
      )
    )[0]?.si
  expect(await avisos()).toMatchObject([
    { tipo: 'pago_cerrado', error: expect.stringContaining('Carla (5587654321) pagó en línea el pedido') },
  ])
  // The cook's call has not ended the wait. It ends only when the order itself is marked as being
  // prepared.
  expect(await porConfirmar()).toBe(true)
  await consultar(`update orders set status = 'preparando' where public_token = $1`, public_token)
  expect(await porConfirmar()).toBe(false)

  // For good: nobody is there to call him.
  const ultima = await abrir(solicitud())
  // A branch that is closed for good differs from one that is closed for the day: the order is
  // made, cancelled at once and owed back in full.
  await consultar('update branches set is_active = false')
  const { order_id } = await volver(await pagar(ultima, { aviso: 'nunca' }))
  await consultar('update branches set is_active = true')
  expect(
    await consultar(
      'select status, privado.devuelto_de(id)::int as devuelto from orders where id = $1',
      order_id,
    ),
  ).toEqual([{ status: 'cancelado', devuelto: 100 }])
})

test('a payer is sent back to the restaurant’s own site and nowhere else', async () => {
  const { port } = new URL(local.servidor.url)
  await consultar(
    `insert into company_domains (company_id, host, verified_at, estado) values ($1, 'pide.una.mx', now(), 'activo')`,
    casa.empresa,
  )
  // Only the origin of the page is compared. The site asks to be sent back to some address, and
  // the answer shows which one was accepted.
  const destino = async (origin: string) => new URL(await abrir(solicitud({ origin }))).origin
  expect(await destino(`http://una.localhost:${port}`)).toBe(`http://una.localhost:${port}`)
  expect(await destino('https://pide.una.mx')).toBe('https://pide.una.mx')
  // Strange sites, another restaurant's host, text that is no web address and an empty one all
  // fall back to the restaurant's active domain. Nothing is refused, so the guest can still pay.
  for (const ajeno of ['https://malo.test', `http://ajena.localhost:${port}`, 'javascript:alert(1)', '']) {
    expect(await destino(ajeno), ajeno).toBe('https://pide.una.mx')
  }
  // It leads elsewhere by now.
  await consultar("update company_domains set estado = 'pendiente'")
  // With the domain no longer active the way back is the restaurant's address under the platform's
  // host.
  expect(await destino('https://malo.test')).toBe('https://una.tavrix.mx')
  await consultar('delete from company_domains')
})

test('a notice counts with the service’s fresh signature only', async () => {
  const cuerpo = JSON.stringify({
    type: 'checkout.session.completed',
    account: 'acct_prueba_una',
    data: { object: { id: 'cs_x', payment_status: 'paid', amount_total: 10000, currency: 'mxn' } },
  })
  const avisar = async (firma: string, donde = '') => {
    const respuesta = await fetch(`${local.servidor.url}/functions/v1/stripe-webhook${donde}`, {
      method: 'POST',
      headers: { 'stripe-signature': firma },
      body: cuerpo,
    })
    return respuesta.status
  }
  // Signs as the service does: HMAC-SHA256 over the time in seconds, a dot and the exact body.
  // Changing either one makes another signature.
  const firmar = (secreto: string, t: number) =>
    `t=${t},v1=${createHmac('sha256', secreto).update(`${t}.${cuerpo}`).digest('hex')}`
  const ahora = Math.floor(Date.now() / 1000)
  expect(await avisar('')).toBe(400)
  expect(await avisar(firmar('otro', ahora))).toBe(400)
  const { firma } = llavesDePrueba(local.servidor.claves)
  // The signature itself is right, but it is 4000 seconds old. The same key with the present time
  // is accepted just below.
  expect(await avisar(firmar(firma, ahora - 4000))).toBe(400)
  expect(await avisar(firmar(firma, ahora))).toBe(200)
  // This address is for restaurants with an account of their own.
  expect(await avisar(firmar(firma, ahora), `?company=${casa.empresa}`)).toBe(400)
})

test('under a trial key the house alone pays by card, and nobody where the service refuses the key', async () => {
  const { servidor, cuentas } = local
  const admin = await servidor.token(cuentas.admin)
  // A null key clears both values, since the && then passes the null on to the signing key as
  // well.
  const guardar = (secret_key: string | null) =>
    servidor.cliente(admin).functions.invoke('integrations-save', {
      body: {
        ...{ action: 'save', provider: 'stripe', enabled: true },
        secret: { secret_key, webhook_secret: secret_key && propia.firma },
      },
    })
  const problema = async () =>
    (
      await consultar<{ problema: string }>(
        `select problema from company_integrations where company_id = $1`,
        casa.empresa,
      )
    )[0]?.problema
  const promete = async () =>
    (
      await consultar<{ si: boolean }>(
        `select (privado.lo_que_ofrece($1) -> 'tarjeta')::boolean as si`,
        casa.empresa,
      )
    )[0]?.si
  const sinTarjeta = { estado: 400, error: expect.stringContaining('no cobra con tarjeta') }
  // Takes the house's account away, so that the restaurant's own key alone decides.
  await consultar(`update company_integrations set config = '{}'`)
  // The kind of key is seen when it is saved, and problema keeps it. The guests' page then offers
  // no card, but does tell that one is on trial.
  expect((await guardar('sk_test_de_alguien')).data.integration).toMatchObject({ problema: 'de_prueba' })
  expect(await pedir('checkout_info')).toMatchObject({ tarjeta_en_linea: false, tarjeta_de_prueba: true })
  expect(await promete()).toBe(false)
  expect(await pedir('guest_stripe_checkout', solicitud())).toMatchObject(sinTarjeta)
  // Who says that he tries it has to work here.
  const impostor = await alta('dice-que-prueba')
  expect(await pedir('guest_stripe_checkout', solicitud({ prueba: true }), impostor)).toMatchObject(
    sinTarjeta,
  )
  // Still the same problem: the guest and the stranger were turned away before the service was
  // asked. Asking would have shown that it does not know the key.
  expect(await problema()).toBe('de_prueba')
  // For the house the service is asked, which does not know this key.
  expect(await pedir('guest_stripe_checkout', solicitud({ prueba: true }), admin)).toMatchObject(sinTarjeta)
  // The service's refusal replaces the earlier finding, and with that the trial is no longer shown
  // either.
  expect(await problema()).toBe('llave_rechazada')
  expect(await pedir('checkout_info')).toEqual({ estado: 200, tarjeta_en_linea: false })
  // A key that the double knows clears the problem, and the card is promised again.
  await guardar(propia.llave)
  expect(await pedir('checkout_info')).toEqual({ estado: 200, tarjeta_en_linea: true })
  expect(await promete()).toBe(true)
  await guardar(null)
  expect(await promete()).toBe(false)
  // Gives the house's account back for the test that follows.
  await consultar(`update company_integrations set config = '{"account_id": "acct_prueba_una"}'`)
})

test('a restaurant collects with its own account, and what is being paid counts whatever becomes of that', async () => {
  const { servidor, cuentas } = local
  const admin = servidor.cliente(await servidor.token(cuentas.admin))
  const guardar = async (llave: string | null, firma: string | null, enabled = true) => {
    const { error } = await admin.functions.invoke('integrations-save', {
      body: {
        ...{ action: 'save', provider: 'stripe', enabled },
        secret: { secret_key: llave, webhook_secret: firma },
      },
    })
    expect(error).toBeNull()
  }
  // These pages are on servicio and not on the test server, so only the path of the address is
  // kept.
  const pagarEn = (url: URL, datos = {}) =>
    fetch(`${process.env.STRIPE_URL}${url.pathname}`, {
      method: 'POST',
      redirect: 'manual',
      body: new URLSearchParams(datos).toString(),
    })
  const llega = (cuerpo: Parameters<typeof pedidosDe>[0]) =>
    expect.poll(() => pedidosDe(cuerpo), { timeout: 10_000 }).toMatchObject([{ paid_online: true }])
  // Payments left by earlier tests would be taken up by the check below and add orders or notes.
  await consultar('delete from pagos_web')
  await consultar(`update company_integrations set config = '{}'`)
  expect(await pedir('checkout_info')).toMatchObject({ tarjeta_en_linea: false })
  await guardar(propia.llave, propia.firma)
  // The note makes the second order differ from the first. With the same contents under another
  // key it would close the first one's page, as an earlier test shows.
  const [conAviso, sinAviso, perdido] = [solicitud(), solicitud({ notes: 'Sin aviso' }), solicitud()] as const
  const [una, otra] = [new URL(await abrir(conAviso)), new URL(await abrir(sinAviso))]
  // The account is changed while both pages are open. The first payment's notice is signed with
  // the old key and must still be accepted.
  await guardar('sk_live_de_otra_cuenta', 'whsec_de_otra_cuenta')
  await pagarEn(una)
  await llega(conAviso)
  // Now the restaurant has no key at all and is switched off. The second payment has no notice
  // either, so the check has to ask with the key the page was opened with.
  await guardar(null, null, false)
  await pagarEn(otra, { aviso: 'nunca' })
  await consultar(`update pagos_web set created_at = now() - interval '5 minutes'`)
  await revisar()
  await llega(sinAviso)
  expect(await avisos()).toEqual([])

  // Nobody lets us into the account any more.
  await guardar(propia.llave, propia.firma)
  await abrir(perdido)
  // Takes away the present keys and those kept from before, so there is nothing left with which to
  // ask about the open payment.
  await consultar(`update company_integrations set config = '{}'`)
  await consultar('delete from company_integration_secrets')
  await consultar('delete from privado.cuentas_anteriores')
  // Its page ran out an hour ago. As nobody can be asked any longer, the managers are told, with
  // the guest's name, telephone and amount.
  await consultar(
    `update pagos_web set created_at = now() - interval '2 hours', vence_at = now() - interval '1 hour'
     where solicitud_key = $1`,
    perdido.solicitud_key,
  )
  await revisar()
  const sinRespuesta = {
    tipo: 'pago_sin_respuesta',
    error: expect.stringContaining('Carla (5587654321) pagó $100.00'),
  }
  expect(await avisos()).toMatchObject([sinRespuesta])
  // Nor is it forgotten when the guest begins anew in the next account.
  await consultar(
    `update company_integrations set enabled = true, config = '{"account_id": "acct_prueba_una"}'`,
  )
  const dejado = solicitud({ notes: 'Otra vez' })
  await abrir(dejado)
  // Puts in a session that the present account does not know. Opening again has to give a new page
  // and leave a note for the old one, which may have been paid.
  await consultar(
    `update pagos_web set sesion_pago = 'cs_de_otra_cuenta' where solicitud_key = $1`,
    dejado.solicitud_key,
  )
  expect(await abrir(dejado)).toContain('/pagar/')
  expect(await avisos()).toMatchObject([sinRespuesta, sinRespuesta])
})
