/*
 * Runs the customer website's functions over HTTP against a test restaurant that is opened once
 * and shared by the tests below. Accounts come from a real sign-up, whose token then goes with
 * each request, while guests and strangers send the public key in its place. Answers are read as
 * one flat object, the HTTP status beside the fields of the body. Where a state is hard to reach
 * through the site, such as a driver on the way or an old assignment, the tests write it straight
 * into the database and then ask again. Rows stay from one test to the next, so tests use accounts
 * and orders of their own.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  // This row has to be there before the first profile is read, because the first test expects
  // puede_verificar to be true. The helper consultar is declared further down, which works since
  // this callback runs after the whole module has been evaluated.
  await consultar(
    `insert into company_integrations (company_id, provider, enabled, config, secret_hint)
     values ($1, 'labsmobile', true, '{"verify_signup": true, "username": "una"}', '{"token": {"set": true}}')`,
    casa.empresa,
  )
})
afterAll(() => local.cerrar())

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

interface Peticion {
  readonly metodo?: string
  readonly cuerpo?: object
  readonly busqueda?: Readonly<Record<string, string>>
  readonly empresa?: string
}
/**
 * The intersection keeps estado typed as a number while the other fields stay unknown, so tests
 * compare them through matchers or convert them with String before sending them back.
 */
type Respuesta = Record<string, unknown> & { readonly estado: number }

/** Asks as the site's pages do; without a token as a stranger. */
async function pedir(accion: string, token: string | null, opciones: Peticion = {}): Promise<Respuesta> {
  const { servidor } = local
  const { metodo = 'GET', cuerpo, busqueda = {}, empresa = casa.empresa } = opciones
  // The search fields are spread last, so a key named action or company in them would replace the
  // one set here. Tests ask at another restaurant through empresa instead.
  const donde = new URLSearchParams({ action: accion, company: empresa, ...busqueda })
  // Without a token the public key goes as the bearer too, so a stranger's request still has a
  // well-formed authorization header and it is the function that answers 401.
  const respuesta = await fetch(`${servidor.url}/functions/v1/public-menu?${donde}`, {
    method: metodo,
    headers: {
      'content-type': 'application/json',
      apikey: servidor.claves.publica,
      authorization: `Bearer ${token ?? servidor.claves.publica}`,
    },
    ...(cuerpo && { body: JSON.stringify(cuerpo) }),
  })
  // The body is spread after the status, so a field named estado in an answer would hide the HTTP
  // status. An answer that is not JSON makes the helper throw instead of returning.
  return { estado: respuesta.status, ...((await respuesta.json()) as object) }
}
/**
 * Calls a function by its name, with no key and no token, as somebody who holds just a link would.
 * The company is filled in first, so that a body can name another one.
 */
const funcion = async (nombre: string, cuerpo: object): Promise<Respuesta> => {
  const respuesta = await fetch(`${local.servidor.url}/functions/v1/${nombre}`, {
    method: 'POST',
    body: JSON.stringify({ company: casa.empresa, ...cuerpo }),
  })
  return { estado: respuesta.status, ...((await respuesta.json()) as object) }
}

let cuantos = 0
/** Signs up as the pages do. */
async function alta(datos: object = {}) {
  // The spaces around the name are deliberate, as the first test expects it back as "Ana Ruiz".
  // Every account signs up with the same phone unless datos replaces it, so tests tell accounts
  // apart by token or email.
  const { data, error } = await local.servidor.cliente().auth.signUp({
    email: `cliente${++cuantos}@prueba.test`,
    password: 'secreta',
    options: {
      data: {
        full_name: ' Ana Ruiz ',
        phone: '5512345678',
        is_customer: true,
        acepta_promos: true,
        ...datos,
      },
    },
  })
  // A sign-up can succeed without a session, for example where the address has to be confirmed
  // first. Throwing here stops the test at its cause instead of at a later 401.
  if (error || !data.session) throw error ?? new Error('No session')
  return { token: data.session.access_token, email: data.user?.email ?? '' }
}
/**
 * Each call draws a new solicitud_key. To send the same order again a test must keep the object
 * and reuse it; calling this twice makes two different orders.
 */
const solicitud = (mas = {}) => ({
  solicitud_key: `pedido-${crypto.randomUUID()}`,
  branch: casa.centro,
  order_type: 'pickup',
  items: [{ product_id: casa.taco, quantity: 2 }],
  ...mas,
})

test('the first thing that an account does at a restaurant makes it a customer there', async () => {
  const { token, email } = await alta()
  // Three first requests at the same moment compete to create the customer. They must all end up
  // with the same record.
  const fichas = await Promise.all([1, 2, 3].map(() => pedir('me', token)))
  // The records are compared as text because a Set tells objects apart by identity, and three
  // equal objects would count as three.
  expect(new Set(fichas.map(({ customer }) => JSON.stringify(customer))).size).toBe(1)
  expect(fichas[0]).toMatchObject({
    estado: 200,
    customer: {
      name: 'Ana Ruiz',
      email,
      phone: '5512345678',
      telefono_verificado: false,
      puede_verificar: true,
      acepta_promos: true,
    },
    points: 0,
    club: { activo: true, miembro: false },
    addresses: [],
  })
  expect(await pedir('me', null)).toMatchObject({ estado: 401, error: 'Inicia sesión para continuar' })
  const { servidor, cuentas } = local
  // A member of staff has a valid token as well, so this refusal depends on the kind of account
  // and not on a missing login.
  expect(await pedir('me', await servidor.token(cuentas.cajero))).toMatchObject({
    error: expect.stringContaining('cuenta de personal'),
  })
})

test('customers keep their addresses, one of them the usual one', async () => {
  const [ana, beto] = [await alta(), await alta()]
  const direccion = {
    address: 'Pino 3',
    notes: 'Casa azul',
    is_default: true,
    latitude: 19.4,
    longitude: -99,
  }
  const guardar = (cuerpo: object) => pedir('address', ana.token, { metodo: 'POST', cuerpo })
  const { id } = await guardar(direccion)
  // Saving the same address again gives back the id of the first one, so a repeated request leaves
  // no second entry.
  expect((await guardar(direccion)).id).toBe(id)
  // The checkout knows neither the pin nor which address is the usual one.
  const escrita = {
    address: 'Pino 3',
    notes: 'Casa azul',
    latitude: null,
    longitude: null,
    is_default: false,
  }
  expect((await guardar(escrita)).id).toBe(id)
  // The nulls and the false sent just before have overwritten nothing: the pin at 19.4, -99 and
  // the default mark are still those of the first save.
  expect((await pedir('me', ana.token)).addresses).toEqual([expect.objectContaining(direccion)])
  const otra = await guardar({ address: 'Olmo 5', is_default: true })
  // Making Olmo 5 the usual address takes the mark away from Pino 3. The order matters here too,
  // since toEqual compares position by position and the usual one is expected first.
  expect((await pedir('me', ana.token)).addresses).toEqual([
    expect.objectContaining({ id: otra.id, address: 'Olmo 5', is_default: true, latitude: null }),
    expect.objectContaining({ ...direccion, is_default: false }),
  ])
  const busqueda = { id: String(id) }
  const cambiar = (token: string) =>
    pedir('address', token, { metodo: 'PATCH', busqueda, cuerpo: { ...direccion, address: 'Pino 4' } })
  // Beto uses the id of Ana's address with his own token. He gets the same words as for an address
  // that is gone, so the answer does not tell him that it exists.
  expect(await cambiar(beto.token)).toMatchObject({ estado: 400, error: 'Esa dirección ya no existe' })
  expect(await cambiar(ana.token)).toMatchObject({ estado: 200 })
  await pedir('address', beto.token, { metodo: 'DELETE', busqueda: { id: String(otra.id) } })
  await pedir('address', ana.token, { metodo: 'DELETE', busqueda: { id: String(otra.id) } })
  expect((await pedir('me', ana.token)).addresses).toMatchObject([{ address: 'Pino 4' }])
  expect(await guardar({ address: ' ' })).toMatchObject({ error: 'Escribe la dirección' })
})

test('customers see their own orders and no other ones', async () => {
  const [ana, beto] = [await alta(), await alta()]
  const cuerpo = solicitud()
  // Both requests carry the same cuerpo and so the same solicitud_key, as when a page sends its
  // order twice. One order must come out of them, with one id in both answers.
  const pedidos = await Promise.all(
    [1, 2].map(() => pedir('place_order', ana.token, { metodo: 'POST', cuerpo })),
  )
  const [{ order_id } = { order_id: '' }] = pedidos
  expect(pedidos[1]?.order_id).toBe(order_id)
  // Two tacos at 100 each make 200.
  expect(pedidos[0]).toMatchObject({ estado: 200, total_a_pagar: 200 })
  expect((await pedir('orders', ana.token)).orders).toMatchObject([
    {
      id: order_id,
      status: 'pendiente',
      order_items: [{ product_name: 'Taco', quantity: 2, subtotal: 200 }],
    },
  ])
  const busqueda = { id: String(order_id) }
  expect(await pedir('order', ana.token, { busqueda })).toMatchObject({
    order: { id: order_id },
    delivery: null,
  })
  // Somebody else's order is answered as not found, so its id alone gives nothing away.
  expect(await pedir('order', beto.token, { busqueda })).toMatchObject({
    estado: 400,
    error: 'Pedido no encontrado',
  })
  expect((await pedir('orders', beto.token)).orders).toEqual([])
  // The same account is another customer at the restaurant next door.
  const vecina = '00000000-0000-4000-8000-000000000002'
  expect(await pedir('order', ana.token, { busqueda, empresa: vecina })).toMatchObject({ estado: 400 })
  expect(await pedir('place_order', null, { metodo: 'POST', cuerpo: solicitud() })).toMatchObject({
    estado: 401,
  })
})

test('a guest follows an order by its link, and the driver only on the way', async () => {
  const { servidor, cuentas } = local
  const cuerpo = solicitud({ guest: { name: 'Carla Paz', phone: '+52 55 8765 4321' } })
  const { order_id, public_token } = await pedir('guest_order', null, { metodo: 'POST', cuerpo })
  // Needs neither key nor account: the token from the link and the company are all that is sent.
  // The company is a parameter so that a right token can be tried at the wrong restaurant.
  const seguir = async (t: unknown, company = casa.empresa) => {
    const respuesta = await fetch(
      `${servidor.url}/functions/v1/order-status?${new URLSearchParams({ t: String(t), company })}`,
    )
    return { estado: respuesta.status, ...((await respuesta.json()) as object) }
  }
  expect(await seguir(public_token)).toMatchObject({
    status: 'pendiente',
    customer_name: 'Carla Paz',
    branch: { name: 'Centro' },
    items: [{ qty: 2, name: 'Taco' }],
    total: 200,
    delivery: null,
    paid_online: false,
  })
  expect(await seguir('x')).toMatchObject({ estado: 404, error: 'No encontramos ese pedido' })
  expect(await seguir(public_token, '00000000-0000-4000-8000-000000000002')).toMatchObject({ estado: 404 })

  // The assignment is written directly, with a position from this very moment. The tracking token
  // is not among the inserted values, so it is read back from the row.
  const [{ token } = { token: '' }] = await consultar<{ token: string }>(
    `insert into delivery_assignments (company_id, branch_id, order_id, driver_id, current_lat, current_lng,
       location_updated_at) values ($1, $2, $3, $4, 19, -99, now()) returning tracking_token as token`,
    casa.empresa,
    casa.centro,
    order_id,
    cuentas.mesero,
  )
  // The address is stored with a reference behind it, and the tracking link is expected to show
  // "Pino 3" without that part.
  await consultar(`update orders set customer_address = 'Pino 3 · Ref: azul' where id = $1`, order_id)
  const driver = { lat: 19, lng: -99, updated_at: expect.any(String) }
  // The position in the row stays the same through the three rounds and just the status changes,
  // so it is the status that decides whether the driver is shown.
  for (const [status, chofer] of [
    ['assigned', null],
    ['en_route', driver],
    ['delivered', null],
  ] as const) {
    await consultar('update delivery_assignments set status = $1 where order_id = $2', status, order_id)
    // Compared with toEqual, so a field added to this public answer makes the test fail until it
    // is listed here.
    expect(await funcion('track-delivery', { token })).toEqual({
      estado: 200,
      status,
      address: 'Pino 3',
      destino: null,
      driver: chofer,
    })
  }
  // He has it, although the till gets its money at the end of the evening.
  expect(await seguir(public_token)).toMatchObject({ status: 'pagado' })
  // A driver who forgot to say that he had arrived is followed no further, nor does the link tell an address for ever.
  for (const [hace, address] of [
    ['4 hours', 'Pino 3'],
    ['2 days', ''],
  ] as const) {
    // The status goes back to en_route, otherwise "delivered" would already hide the driver. After
    // 4 hours the position is gone and the address still shown; after 2 days the address is empty
    // too.
    await consultar(
      `update delivery_assignments set status = 'en_route', assigned_at = now() - $1::interval where order_id = $2`,
      hace,
      order_id,
    )
    expect(await funcion('track-delivery', { token })).toMatchObject({ address, driver: null })
  }
  expect(await funcion('track-delivery', { token: 'x' })).toMatchObject({ estado: 404 })
})

test('customers decide how they pay, what they are told, and join the club once', async () => {
  const { token } = await alta()
  const hacer = (accion: string, cuerpo?: object) =>
    pedir(accion, token, { metodo: 'POST', ...(cuerpo && { cuerpo }) })
  // Reads the profile anew at each call, so that a test sees what was stored and not what an
  // earlier answer said.
  const ficha = async () =>
    (await pedir('me', token)) as unknown as {
      customer: Record<string, unknown>
      club: Record<string, unknown>
    }
  await hacer('promos', { acepta: false })
  await hacer('preferred_payment', { payment_method: 'tarjeta' })
  expect(await hacer('preferred_payment', { payment_method: 'oro' })).toMatchObject({ estado: 400 })
  // The refused "oro" has left the earlier choice "tarjeta" in place.
  expect((await ficha()).customer).toMatchObject({ acepta_promos: false, preferred_payment: 'tarjeta' })

  expect(await hacer('club_codigo')).toMatchObject({ error: 'Todavía no eres miembro del Club' })
  // Joining with a null birthday leaves it open. The date in the future is refused without using
  // up the one chance, 1990-05-04 is then stored, and from there on another date is turned down.
  expect(await hacer('club_unirme', { cumple: null })).toMatchObject({ estado: 200 })
  expect(await hacer('club_cumple', { cumple: '2999-01-01' })).toMatchObject({ estado: 400 })
  expect(await hacer('club_cumple', { cumple: '1990-05-04' })).toMatchObject({ estado: 200 })
  expect(await hacer('club_cumple', { cumple: '1990-05-05' })).toMatchObject({
    error: 'Tu cumpleaños ya está guardado y no se puede cambiar',
  })
  expect((await ficha()).club).toMatchObject({ miembro: true, cumple: '1990-05-04' })
  expect(await hacer('club_codigo')).toMatchObject({
    codigo: expect.stringMatching(/^\d{6}$/),
    vence_en_min: 10,
  })

  await hacer('coverage_miss', { lat: 19.1, lng: -99.1, address: 'Lejos 1', total: 250 })
  // The whole table is compared, so this also shows that one miss was written and no more. The
  // cast makes the total a number that can equal 250.
  expect(await consultar('select address, total::float from coverage_misses')).toEqual([
    { address: 'Lejos 1', total: 250 },
  ])
  expect(await pedir('coverage_miss', null, { metodo: 'POST', cuerpo: { lat: 1, lng: 1 } })).toMatchObject({
    estado: 401,
  })
  expect(
    await pedir('baja', null, { metodo: 'POST', cuerpo: { c: (await ficha()).customer.id, t: 'x' } }),
  ).toMatchObject({
    estado: 400,
    error: 'La liga no es válida.',
  })

  // Deleted from the book, an account comes back with what its customer has said since he signed up.
  await consultar('delete from customers where id = $1', (await ficha()).customer.id)
  // The account signed up with acepta_promos true and switched it off later. Reading the profile
  // creates the customer again, and it must bring the later answer, not the one from the sign-up.
  expect((await ficha()).customer).toMatchObject({ acepta_promos: false })
})

describe('strangers', () => {
  test('read nothing private with the public key', async () => {
    const cliente = local.servidor.cliente()
    // Puts a row into device_tokens first, because an empty answer from an empty table would prove
    // nothing.
    await consultar(
      `insert into device_tokens (token, platform, company_id) values ('t', 'ios', $1)`,
      casa.empresa,
    )
    await consultar('update products set internal_only = true where id = $1', casa.agua)
    for (const tabla of [
      'customers',
      'orders',
      'order_items',
      'device_tokens',
      'pagos_web',
      'customer_addresses',
    ]) {
      const { data } = await cliente.from(tabla).select('*').setHeader('x-tavrix-empresa', casa.empresa)
      // A refused read gives null for data and a filtered one gives an empty list; both are
      // accepted. The table's name is passed along so that a failure says which one it was.
      expect(data ?? [], tabla).toEqual([])
    }
    const { data } = await cliente
      .from('products')
      .select('id')
      .eq('id', casa.agua)
      .setHeader('x-tavrix-empresa', casa.empresa)
    // No fallback for null here: products must remain readable with the public key, and just the
    // internal one has to be missing.
    expect(data).toEqual([])
    await consultar('update products set internal_only = false')
  })

  test('may call the site’s functions from another origin with every method that it uses', async () => {
    // Browsers send this request by themselves before a call from another origin, and hold back
    // the real one if a header or method it needs is not in the answer.
    const { headers } = await fetch(`${local.servidor.url}/functions/v1/public-menu`, { method: 'OPTIONS' })
    expect(headers.get('access-control-allow-headers')).toContain('x-cliente-token')
    expect(headers.get('access-control-allow-methods')).toContain('PATCH, DELETE')
  })
})
