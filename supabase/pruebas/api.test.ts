/*
 * Calls the external API over HTTP as another system would, and the function that makes and
 * revokes its keys as a signed-in person. Requests go through pedir, which sends the shared key
 * unless a test passes another, and consultar changes or reads the database behind them. All tests
 * share one instance, so those that switch off a dish, a service or the key put it back before
 * they end. The shared key must be valid whenever a test starts.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

let local: Taqueria
/** One that serves every scope. */
let llave: string
const telefono = '5512345678'

interface Respuesta extends Record<string, unknown> {
  readonly http: number
}

/**
 * The default for con is read at each call, so a key that replaces llave is used from then on. The
 * HTTP status is added last and would win over a field of the same name in the body.
 */
async function pedir(
  action: string,
  datos: object = {},
  { con = llave, company = 'una' } = {},
): Promise<Respuesta> {
  const respuesta = await fetch(
    `${local.servidor.url}/functions/v1/external-api?${new URLSearchParams({ company, action })}`,
    { method: 'POST', headers: { 'x-api-key': con }, body: JSON.stringify(datos) },
  )
  return { ...((await respuesta.json()) as object), http: respuesta.status }
}

/**
 * A refusal doesn't throw here: the client puts the response in error.context, and its JSON is
 * returned like any other answer, so tests compare both in the same way.
 */
async function guardar(quien: Persona, body: object) {
  const { servidor, cuentas } = local
  const cliente = servidor.cliente(await servidor.token(cuentas[quien]))
  const { data, error } = await cliente.functions.invoke('integrations-save', { body })
  return error ? error.context.json() : data
}
const generar = (quien: Persona, scopes?: unknown) => guardar(quien, { action: 'api_key_generate', scopes })

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

beforeAll(async () => {
  local = await abrirTaqueria()
  // An empty list of scopes stands for every scope.
  llave = (await generar('admin', [])).key
})
afterAll(() => local.cerrar())

/**
 * Each call makes a new solicitud_key and so a new order. To send the same order again, a test has
 * to keep the object and pass it twice.
 */
const pedido = (mas = {}) => ({
  solicitud_key: randomUUID(),
  order_type: 'pickup',
  branch: casa.centro,
  guest: { name: 'Ana', phone: telefono },
  payment_method: 'tarjeta',
  items: [{ product_id: casa.taco, quantity: 2 }],
  ...mas,
})

const taco = (quantity: number | undefined) => ({ product_id: casa.taco, quantity })

describe('each scope', () => {
  // Both requests for the new customer run at once, and just one may say es_nuevo. The phone is
  // sent with +52 here and without it in the order, yet both must lead to the same customer_id.
  test('customers, orders and points: somebody is added once, and what they order is theirs', async () => {
    const altas = await Promise.all(
      [1, 2].map(() => pedir('customers', { name: 'Ana', phone: `+52 ${telefono}` })),
    )
    expect(altas.map(({ es_nuevo }) => es_nuevo).sort()).toEqual([false, true])
    const [{ customer_id } = { customer_id: null }] = altas
    expect(altas[1]?.customer_id).toBe(customer_id)

    const uno = pedido()
    // Its answer got lost, so the other system sends it again, at the same moment too.
    const respuestas = await Promise.all([pedir('orders', uno), pedir('orders', uno)])
    expect(respuestas.map(({ repetido }) => repetido).sort()).toEqual([false, true])
    const una = { total_a_pagar: 200, branch: casa.centro, order_id: respuestas[0]?.order_id }
    for (const respuesta of respuestas)
      expect(respuesta).toMatchObject({ http: 200, estado: 'pendiente', ...una })
    // The same key with other dishes is not a repeat, and is refused instead of being answered
    // with the first order.
    expect(await pedir('orders', { ...uno, items: [{ product_id: casa.agua, quantity: 1 }] })).toMatchObject({
      http: 400,
      error: expect.stringContaining('ya llegó'),
      code: 'ya_levantado',
    })
    // The guest pays otherwise than he has said: it is the same meal, and the driver takes change along.
    expect(await pedir('orders', { ...uno, payment_method: 'efectivo' })).toMatchObject({ repetido: true })
    // The query has no filter on purpose: all these requests together may leave one row. It also
    // shows that the repeat changed the payment method to cash.
    expect(await consultar('select customer_id, total::float, status, payment_method from orders')).toEqual([
      { customer_id, total: 200, status: 'pendiente', payment_method: 'efectivo' },
    ])
    // A number that was used yesterday: nothing is cooked, and the answer says so, whatever has changed since.
    await consultar(
      `update orders set status = 'pagado', paid_at = now(), created_at = '2027-01-01T20:00:00Z'`,
    )
    // With the dish switched off a new order would fail, so a good answer shows that the repeat is
    // recognised before the menu is looked at.
    await consultar('update products set available = false where id = $1', casa.taco)
    expect(await pedir('orders', uno)).toMatchObject({
      http: 200,
      repetido: true,
      estado: 'pagado',
      created_at: expect.stringContaining('2027-01-01'),
    })
    await consultar('update products set available = true where id = $1', casa.taco)

    const lejos = { order_type: 'delivery', address: 'Juárez 5', lat: 0, lng: 0, cupon: 'X' }
    expect(await pedir('orders', pedido(lejos))).toEqual({ http: 400, error: expect.any(String) })

    expect(await pedir('points', { phone: telefono })).toMatchObject({ http: 200, miembro: false })
    // Having ordered does not make somebody a member; only this call does. The answer after it
    // tells the level but must not give away the member's codigo.
    await consultar('select privado.club_agregar($1, $2)', customer_id, 'caja')
    const socio = await pedir('points', { phone: telefono })
    expect(socio).toMatchObject({ miembro: true, nivel: 'clasico' })
    expect(socio).not.toHaveProperty('codigo')

    // Far more than any kitchen cooks: the disk is everybody's.
    await consultar(`update privado.intentos set veces = 100000 where clave = $1`, `api de ${casa.empresa}`)
    for (const otro of [
      pedir('orders', pedido()),
      pedir('customers', { name: 'Eva', phone: '5587654321' }),
    ]) {
      expect(await otro).toMatchObject({ http: 400, error: expect.stringContaining('sigue mañana') })
    }
    // Without this the count would stay over the limit and every later order in the file would be
    // refused.
    await consultar(`delete from privado.intentos where clave = $1`, `api de ${casa.empresa}`)
  })

  test('query lists what orders takes, and dashboard tells what was sold in this restaurant', async () => {
    const menu = await pedir('query')
    expect(menu.sucursales).toEqual([
      { id: casa.centro, nombre: 'Centro', abierta: true, horario: expect.any(String) },
    ])
    expect(menu.platillos).toHaveLength(3)
    expect(menu.platillos).toContainEqual(
      expect.objectContaining({
        product_id: casa.torta,
        proteinas: [{ protein_id: casa.pierna, nombre: 'Pierna', precio: 120 }],
      }),
    )
    // Gives the dashboard something to report, as a day is expected in dias.
    await pedir('orders', pedido())
    const hoy = await pedir('dashboard')
    expect(hoy.sucursales).toEqual([{ id: casa.centro, nombre: 'Centro' }])
    expect(hoy.dias).toEqual([expect.objectContaining({ branch_id: casa.centro })])
    expect(await pedir('dashboard', { desde: '2020-01-01' })).toMatchObject({ http: 400 })
    // The second is the first of February wherever this is sold, and the database would take it for January.
    for (const desde of ['ayer', '01/02/2027', '2027-02-30']) {
      expect(await pedir('dashboard', { desde, hasta: '2027-03-01' }), desde).toMatchObject({
        http: 400,
        error: expect.stringContaining('desde'),
      })
    }
    // With pickup off the branch is still listed, but as closed. It is switched on again because
    // the orders below are for pickup.
    await consultar('update business_settings set pickup_enabled = false')
    expect(await pedir('query')).toMatchObject({ sucursales: [{ abierta: false }] })
    await consultar('update business_settings set pickup_enabled = true')
  })
})

// Each row spoils one field of a good order and names what the error has to mention. Places in
// items count from zero, so items[1] is the second dish. The colon in 'items:' tells an empty list
// apart from a fault within a dish.
test.each<[string, object]>([
  ['solicitud_key', { solicitud_key: ' ' }],
  ['order_type', { order_type: 'domicilio' }],
  ['branch', { branch: 'Centro' }],
  ['address', { order_type: 'delivery' }],
  ['lat y lng', { order_type: 'delivery', address: 'Juárez 5', lat: '19° 25' }],
  ['guest.name', { guest: { phone: telefono } }],
  ['guest.phone', { guest: { name: 'Ana', phone: '12' } }],
  ['payment_method', { payment_method: 'vales' }],
  ['items:', { items: [] }],
  ['items[1].product_id', { items: [taco(1), { product_id: 'agua', quantity: 1 }] }],
  ...[0.4, 1.5, 0, undefined].map(
    (piezas) => ['items[0].quantity', { items: [taco(piezas)] }] as [string, object],
  ),
])('an order is refused by the name of the field that is wrong: %s', async (campo, mal) => {
  expect(await pedir('orders', pedido(mal))).toMatchObject({
    http: 400,
    error: expect.stringContaining(campo),
  })
})

// Gives the drink a part that has to be chosen from the taco's category. A missing choice, plain
// text, an empty list and an unknown id are each refused by the place of the dish, and one valid
// taco is accepted. The rule is deleted at the end so that the drink can be ordered plainly again.
test('so is one that does not say what a dish is put together of', async () => {
  await consultar(
    `insert into product_armado (company_id, product_id, category_id, nombre, cantidad, orden)
     select company_id, $1, category_id, 'Tacos', 1, 1 from products where id = $2`,
    casa.agua,
    casa.taco,
  )
  const con = (armado?: unknown) =>
    pedir('orders', pedido({ items: [taco(1), { product_id: casa.agua, quantity: 1, armado }] }))
  for (const armado of [undefined, 'taco', [], [{ product_id: 'taco' }]]) {
    expect(await con(armado)).toMatchObject({ http: 400, error: expect.stringContaining('items[1].armado') })
  }
  expect(await con([{ product_id: casa.taco }])).toMatchObject({ http: 200 })
  await consultar('delete from product_armado')
})

describe('a key', () => {
  test('is made by the administration alone, kept as a hash and seen by its end', async () => {
    expect(await generar('encargado', [])).toEqual({ error: 'No tienes permiso para esto' })
    // Taken for an empty list, these would open everything.
    for (const alcances of [undefined, ['todo'], [null]]) {
      expect(await generar('admin', alcances)).toEqual({ error: 'No se reconocen los permisos de la llave' })
    }
    // Making a key replaces the one before, so llave stops working here until a new one is made at
    // the end of the test.
    const { key, integration } = await generar('admin', ['query'])
    expect(integration).toMatchObject({
      provider: 'api_key',
      enabled: true,
      config: { scopes: ['query'], created_at: expect.any(String) },
      secret_hint: { key: { set: true, last4: key.slice(-4) } },
    })
    const guardado = await consultar('select value from company_integration_secrets')
    // Looks for the key without its first four characters, so that storing it with the prefix cut
    // off would be noticed too.
    expect(JSON.stringify(guardado)).not.toContain(key.slice(4))

    expect(await pedir('query', {}, { con: llave })).toMatchObject({ http: 401 })
    expect(await pedir('query', {}, { con: key })).toMatchObject({ http: 200 })
    for (const alcance of ['orders', 'customers', 'points', 'dashboard']) {
      // A key that is known but lacks the scope gets 403, while one that does not fit gets 401.
      expect(await pedir(alcance, {}, { con: key })).toMatchObject({ http: 403 })
    }
    llave = (await generar('admin', [])).key
  })

  // The key of one restaurant gets the same 401 at another as at a company that does not exist, so
  // the answer doesn't tell which names are taken. Revoking it must leave the first restaurant's
  // key working.
  test('opens its own restaurant only, and nothing once it is revoked', async () => {
    const { key: vecina } = await generar('vecino', [])
    expect(await pedir('query', {}, { con: vecina })).toMatchObject({ http: 401 })
    expect(await pedir('query', {}, { company: 'ajena' })).toMatchObject({ http: 401 })
    expect(await pedir('query', {}, { company: 'ninguna' })).toMatchObject({ http: 401 })
    expect(await pedir('query', {}, { con: vecina, company: 'ajena' })).toMatchObject({ platillos: [] })
    // A dish and a branch of the neighbour's are no more than ids that nobody knows.
    expect(await pedir('orders', pedido(), { con: vecina, company: 'ajena' })).toMatchObject({ http: 400 })

    expect(await guardar('vecino', { action: 'api_key_revoke' })).toMatchObject({
      integration: { enabled: false, secret_hint: {} },
    })
    expect(await pedir('query', {}, { con: vecina, company: 'ajena' })).toMatchObject({ http: 401 })
    expect(await pedir('query')).toMatchObject({ http: 200 })
  })

  // After 20 wrong tries at once the next wrong one gets 429, but the right key is still answered,
  // so a stranger's guesses can't lock out the restaurant's own system.
  test('that is wrong can be tried a few times, and never keeps the right one out', async () => {
    await Promise.all(Array.from({ length: 20 }, () => pedir('query', {}, { con: 'tvx_otra' })))
    expect(await pedir('query', {}, { con: 'tvx_otra' })).toMatchObject({ http: 429 })
    expect(await pedir('query')).toMatchObject({ http: 200 })
  })
})
