import { generateKeyPairSync } from 'node:crypto'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

interface Pedido {
  readonly ruta: string
  readonly cabeceras: NodeJS.Dict<string | string[]>
  // biome-ignore lint/suspicious/noExplicitAny: what a service is sent, looked at by name
  readonly cuerpo: any
}

let local: Taqueria
let pedidos: Pedido[] = []
/** What the services say to the next requests; then they take everything. */
let respuestas: { estado: number; cuerpo: object }[] = []
const servicios = createServer(async (peticion, respuesta) => {
  const texto = await new Response(peticion as unknown as ReadableStream).text()
  const ruta = peticion.url ?? ''
  if (ruta === '/token') return respuesta.end('{"access_token": "pase"}')
  pedidos.push({ ruta, cabeceras: peticion.headers, cuerpo: JSON.parse(texto) })
  const { estado, cuerpo } = respuestas.shift() ?? { estado: 200, cuerpo: { id: 'x' } }
  respuesta.writeHead(estado).end(JSON.stringify(cuerpo))
})

beforeAll(async () => {
  await new Promise<void>((listo) => servicios.listen(0, '127.0.0.1', listo))
  const direccion = `http://127.0.0.1:${(servicios.address() as AddressInfo).port}`
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  Object.assign(process.env, {
    CORREO_URL: direccion,
    CORREO_LLAVE: 're_plataforma',
    CORREO_REMITENTE: 'Tavrix <avisos@tavrix.test>',
    FCM_URL: direccion,
    FCM_CUENTA: JSON.stringify({
      project_id: 'tavrix',
      client_email: 'avisos@tavrix.test',
      private_key: privateKey.export({ type: 'pkcs8', format: 'pem' }),
      token_uri: `${direccion}/token`,
    }),
  })
  local = await abrirTaqueria()
})
afterAll(async () => {
  for (const una of ['CORREO_URL', 'CORREO_LLAVE', 'CORREO_REMITENTE', 'FCM_URL', 'FCM_CUENTA']) {
    delete process.env[una]
  }
  await local.cerrar()
  await new Promise((listo) => servicios.close(listo))
})
beforeEach(() => {
  pedidos = []
  respuestas = []
})

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

async function llamar(funcion: string, quien: Persona | null, cuerpo: object) {
  const { servidor, cuentas } = local
  const token = quien ? await servidor.token(cuentas[quien]) : servidor.claves.publica
  const respuesta = await fetch(`${servidor.url}/functions/v1/${funcion}`, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${token}`,
      apikey: servidor.claves.publica,
      origin: 'http://una.localhost:4100',
    },
    body: JSON.stringify(cuerpo),
  })
  return { estado: respuesta.status, ...((await respuesta.json()) as Record<string, unknown>) }
}

async function nuevoCliente(
  email: string,
  acepta_promos: boolean | null = null,
  name = 'Ana',
): Promise<string> {
  const [cliente] = await consultar<{ id: string }>(
    `insert into customers (company_id, name, phone, email, acepta_promos) values ($1, $2, '5512345678', $3, $4)
     returning id`,
    casa.empresa,
    name,
    email,
    acepta_promos,
  )
  return cliente?.id ?? ''
}

describe('a mail with promotions', () => {
  const mandar = (bajaCustomerId: string, to: string, mas: object = {}, quien: Persona = 'admin') =>
    llamar('send-email', quien, {
      to,
      subject: 'Martes <3x2>',
      heading: 'Martes <3x2>',
      message: 'Hoy & mañana\nte esperamos',
      bajaCustomerId,
      ...mas,
    })

  test('goes out once within its mass mail, in the restaurant’s name, with a link that ends the promotions', async () => {
    const cliente = await nuevoCliente(' Ana@correo.test ')
    const otraVez = await nuevoCliente('ana@correo.test', null, 'Ana Ruiz')
    const envio = crypto.randomUUID()
    expect(await mandar(cliente, 'Ana@correo.test', { envio })).toMatchObject({ estado: 200 })
    expect(await mandar(cliente, 'Ana@correo.test', { envio })).toMatchObject({ estado: 200 })
    // The same person under another name.
    expect(await mandar(otraVez, 'ana@correo.test', { envio })).toMatchObject({ estado: 200 })
    expect(pedidos).toHaveLength(1)
    const [{ ruta, cabeceras, cuerpo }] = pedidos as [Pedido]
    expect(ruta).toBe('/emails')
    expect(cabeceras.authorization).toBe('Bearer re_plataforma')
    expect(cuerpo).toMatchObject({
      from: '"Una" <avisos@tavrix.test>',
      to: ['Ana@correo.test'],
      subject: 'Martes <3x2>',
    })
    expect(cuerpo.html).toContain('Martes &lt;3x2&gt;')
    expect(cuerpo.html).toContain('Hoy &amp; mañana<br>te esperamos')

    const liga = new URL(/http:\S+\/baja\S+/.exec(cuerpo.text)?.[0] ?? '')
    expect(liga.origin).toBe('http://una.localhost:4100')
    const baja = (c: unknown, t: unknown) =>
      llamar(`public-menu?action=baja&company=${casa.empresa}`, null, { c, t })
    const [c, t] = [liga.searchParams.get('c'), liga.searchParams.get('t')]
    expect(await baja(otraVez, t)).toMatchObject({ estado: 400, error: 'La liga no es válida.' })
    expect(await baja(c, 'x'.repeat(43))).toMatchObject({ estado: 400 })
    expect(await baja(c, t)).toMatchObject({ estado: 200, nombre: 'Ana' })
    expect(await baja(c, t)).toMatchObject({ estado: 200 })
    // Whoever leaves gets no more under any name, not even from a list that was read before.
    expect(await mandar(otraVez, 'ana@correo.test')).toMatchObject({
      error: 'Ese cliente ya no quiere promociones',
    })
    expect(pedidos).toHaveLength(1)

    // Until he wants them again: then none of his records keeps them from him.
    await consultar(
      `insert into auth.users (id, email) values ($1, 'ana@correo.test')`,
      '00000000-0000-4000-8000-0000000000a1',
    )
    await consultar(
      `select cliente_cambiar($1, $2, '{"acepta_promos": true}')`,
      casa.empresa,
      '00000000-0000-4000-8000-0000000000a1',
    )
    expect(await mandar(otraVez, 'ana@correo.test')).toMatchObject({ estado: 200 })
  })

  test('waits for a service in a hurry, and counts a letter that it already has', async () => {
    const cliente = await nuevoCliente('eva@correo.test')
    respuestas = [
      { estado: 429, cuerpo: { name: 'rate_limit_exceeded' } },
      { estado: 409, cuerpo: { name: 'invalid_idempotent_request' } },
    ]
    expect(await mandar(cliente, 'eva@correo.test')).toMatchObject({ estado: 200 })
    expect(pedidos.map(({ cabeceras }) => cabeceras['idempotency-key'])).toEqual([
      pedidos[0]?.cabeceras['idempotency-key'],
      pedidos[0]?.cabeceras['idempotency-key'],
    ])
    // Nobody on the list would get it, and whoever sends it reads why.
    respuestas = [{ estado: 403, cuerpo: { name: 'invalid_api_key' } }]
    expect(await mandar(cliente, 'eva@correo.test')).toMatchObject({ estado: 400, code: 'sin_correo' })
    // A page that says "back soon" has not taken it.
    respuestas = [{ estado: 200, cuerpo: [] }]
    expect(await mandar(cliente, 'eva@correo.test')).toMatchObject({ estado: 500 })
  })

  test('goes out by the restaurant’s own account, where it has one', async () => {
    const cliente = await nuevoCliente('sol@correo.test')
    const propia = {
      action: 'save',
      provider: 'resend',
      config: { email_from: 'hola@una.test', from_name: 'Taquería Una', reply_to: 'jefa@una.test' },
      secret: { api_key: 're_propia' },
    }
    await llamar('integrations-save', 'admin', { ...propia, enabled: true })
    await mandar(cliente, 'sol@correo.test')
    await llamar('integrations-save', 'admin', { ...propia, enabled: false })
    await mandar(cliente, 'sol@correo.test')
    expect(pedidos).toMatchObject([
      {
        cabeceras: { authorization: 'Bearer re_propia' },
        cuerpo: { from: '"Taquería Una" <hola@una.test>', reply_to: 'jefa@una.test' },
      },
      { cabeceras: { authorization: 'Bearer re_plataforma' } },
    ])

    // Anybody can open a restaurant to write to strangers in our name.
    await consultar(
      `update privado.intentos set veces = 200 where clave = 'correo de nuevo ' || $1`,
      casa.empresa,
    )
    expect(await mandar(cliente, 'sol@correo.test')).toMatchObject({ estado: 400, code: 'sin_cupo' })
    // "Sigue mañana" is meant for the morning, not for 24 hours after the first one.
    const anoche = `update privado.intentos set desde = date_trunc('day', now() - interval '8 hours', 'UTC') + interval '7:59'`
    await consultar(anoche)
    expect(await mandar(cliente, 'sol@correo.test')).toMatchObject({ estado: 200 })
    await consultar(
      `update privado.intentos set veces = 200 where clave = 'correo de nuevo ' || $1`,
      casa.empresa,
    )
    await llamar('integrations-save', 'admin', { ...propia, enabled: true })
    expect(await mandar(cliente, 'sol@correo.test')).toMatchObject({ estado: 200 })
    await llamar('integrations-save', 'admin', { ...propia, enabled: false })
    await consultar(`update companies set created_at = now() - interval '31 days'`)
    // A month can be waited for.
    expect(await mandar(cliente, 'sol@correo.test')).toMatchObject({ estado: 400, code: 'sin_cupo' })
    await consultar(`insert into privado.ventas_diarias (branch_id, dia, pedidos, venta)
      select id, current_date - n, 1, 100 from branches, generate_series(1, 5) n`)
    expect(await mandar(cliente, 'sol@correo.test')).toMatchObject({ estado: 200 })
  })

  test('is the administration’s to send, to its own customers at their own address', async () => {
    const cliente = await nuevoCliente('luz@correo.test')
    for (const quien of ['cajero', 'vecino'] as const) {
      expect(await mandar(cliente, 'luz@correo.test', {}, quien)).toMatchObject({ estado: 400 })
    }
    expect(await mandar(cliente, 'otra@correo.test')).toMatchObject({ estado: 400 })
    expect(pedidos).toEqual([])
  })
})

describe('a notice on phones', () => {
  const anunciar = (mas: object = {}) =>
    llamar('send-push', 'admin', {
      title: 'Hoy 2x1',
      body: 'Ven',
      url: '/menu',
      target: { type: 'all' },
      log: true,
      ...mas,
    })
  const alcanzados = () => pedidos.map(({ cuerpo }) => cuerpo.message.token).sort()

  test('reaches each phone of the audience once, forgets dead ones, and spares who wants no promotions', async () => {
    const sinPromos = await nuevoCliente('no@correo.test', false)
    await consultar(
      `insert into device_tokens (token, platform, company_id, branch_id, customer_id, enabled) values
        ('a', 'ios', $1, null, null, true), ('b', 'android', $1, $2, null, true), ('c', 'ios', $1, null, null, false),
        ('d', 'ios', $1, null, $3, true), ('ajeno', 'ios', '00000000-0000-4000-8000-000000000002', null, null, true)`,
      casa.empresa,
      casa.centro,
      sinPromos,
    )
    // The account is refused: nothing was sent, so nothing is noted.
    respuestas = [401, 401].map((estado) => ({ estado, cuerpo: {} }))
    expect(await anunciar()).toMatchObject({ estado: 400, error: 'Revisa la configuración de FCM.' })
    expect(await consultar('select from push_campaigns')).toEqual([])

    pedidos = []
    const envio = crypto.randomUUID()
    expect(await anunciar({ envio })).toMatchObject({ sent: 2 })
    expect(await anunciar({ envio })).toMatchObject({ sent: 2 })
    expect(alcanzados()).toEqual(['a', 'b'])
    expect(pedidos[0]).toMatchObject({
      ruta: '/v1/projects/tavrix/messages:send',
      cabeceras: { authorization: 'Bearer pase' },
      cuerpo: {
        message: {
          notification: { title: 'Hoy 2x1', body: 'Ven' },
          data: { url: '/menu' },
          // A phone that is on again next week is not told of today.
          android: { ttl: '43200s' },
          apns: { headers: { 'apns-expiration': expect.stringMatching(/^\d{10}$/) } },
        },
      },
    })

    pedidos = []
    respuestas = [{ estado: 404, cuerpo: { error: { details: [{ errorCode: 'UNREGISTERED' }] } } }]
    expect(await anunciar({ target: { type: 'branch', branch_id: casa.centro } })).toMatchObject({ sent: 0 })
    expect(alcanzados()).toEqual(['b'])
    expect(await consultar("select from device_tokens where token = 'b'")).toEqual([])
    expect(await consultar('select target, sent_count from push_campaigns order by created_at')).toEqual([
      { target: 'all', sent_count: 2 },
      { target: 'branch', sent_count: 0 },
    ])
  })

  test('counts every phone once, however many there are and however often it is pressed', async () => {
    await consultar(
      `insert into device_tokens (token, platform, company_id)
       select 'muchos-' || n, 'ios', $1 from generate_series(1, 450) n`,
      casa.empresa,
    )
    const [{ cuantos = 0 } = {}] = await consultar<{ cuantos: number }>(
      'select count(*)::integer as cuantos from device_tokens where company_id = $1 and enabled and customer_id is null',
      casa.empresa,
    )
    const envio = crypto.randomUUID()
    await Promise.all([anunciar({ envio }), anunciar({ envio })])
    expect(await anunciar({ envio })).toMatchObject({ sent: cuantos })
    expect(new Set(alcanzados()).size).toBe(cuantos)

    // The service goes down halfway: the campaign goes on from there, and nobody is left out.
    pedidos = []
    respuestas = Array.from({ length: 400 }, (_, n) => ({ estado: n < 260 ? 200 : 503, cuerpo: {} }))
    const cortada = crypto.randomUUID()
    expect(await anunciar({ envio: cortada })).toMatchObject({ estado: 400 })
    expect(pedidos.length).toBeLessThan(cuantos)
    respuestas = []
    expect(await anunciar({ envio: cortada })).toMatchObject({ sent: cuantos })
  })

  test('tells whoever ordered that his food is ready, once, and only when it is', async () => {
    const cliente = await nuevoCliente('ana@correo.test')
    await consultar(
      `insert into device_tokens (token, platform, company_id, customer_id) values ('de-ana', 'ios', $1, $2)`,
      casa.empresa,
      cliente,
    )
    const [{ id: pedido } = { id: '' }] = await consultar<{ id: string }>(
      `insert into orders (branch_id, customer_id, order_type, source, total) values ($1, $2, 'pickup', 'web', 100) returning id`,
      casa.centro,
      cliente,
    )
    await consultar(
      `insert into order_items (order_id, branch_id, batch_id, product_name, quantity, unit_price, subtotal)
       values ($1, $2, $1, 'Taco', 1, 100, 100)`,
      pedido,
      casa.centro,
    )
    const avisar = (quien: Persona) => llamar('avisar-listo', quien, { sucursal: casa.centro, pedido })
    expect(await avisar('cocinero')).toMatchObject({ avisados: 0 })
    await consultar(
      'insert into kitchen_completed_batches (batch_id, branch_id) values ($1, $2)',
      pedido,
      casa.centro,
    )
    expect(await avisar('vecino')).toMatchObject({ estado: 400 })
    // Cooks mark some when they have left already.
    await consultar(
      `insert into delivery_assignments (order_id, company_id, branch_id, driver_id, status) values ($1, $2, $3, $4, 'en_route')`,
      pedido,
      casa.empresa,
      casa.centro,
      local.cuentas.cajero,
    )
    expect(await avisar('cocinero')).toMatchObject({ avisados: 0 })
    await consultar('delete from delivery_assignments where order_id = $1', pedido)
    const dichos = await Promise.all([avisar('cocinero'), avisar('encargado')])
    expect(dichos).toContainEqual({ estado: 200, avisados: 0 })
    expect(dichos).toContainEqual({ estado: 200, avisados: 1 })
    expect(pedidos.map(({ cuerpo }) => cuerpo.message)).toMatchObject([
      {
        token: 'de-ana',
        notification: { title: 'Tu pedido está listo', body: 'Pasa por él a Centro' },
        data: { url: `/pedido/${pedido}` },
      },
    ])
  })

  test('opens pages of the restaurant’s site only', async () => {
    for (const url of ['https://otro.test', '//otro.test', '/\\otro.test']) {
      expect(await anunciar({ url })).toMatchObject({ estado: 400 })
    }
  })
})

test('the book counts what was paid for, in all branches', async () => {
  const cliente = await nuevoCliente('rosa@correo.test', null, 'Rosa')
  const pedido = (status: string, total: number, descuento: number, hace: string) =>
    consultar(
      `insert into orders (company_id, branch_id, customer_id, order_type, status, total, discount_amount, created_at, paid_at)
       values ($1, $2, $3, 'pickup', $4, $5, $6, now() - $7::interval, now())`,
      casa.empresa,
      casa.centro,
      cliente,
      status,
      total,
      descuento,
      hace,
    )
  await pedido('pagado', 200, 50, '3 days')
  await pedido('pagado', 100, 0, '9 days')
  await pedido('cancelado', 900, 0, '1 day')
  await consultar(
    `insert into customer_addresses (company_id, customer_id, address, is_default)
     values ($1, $2, 'Olmo 3', false), ($1, $2, 'Fresno 8', true)`,
    casa.empresa,
    cliente,
  )
  const [rosa] = await local.llamar<Record<string, unknown>[]>('admin', 'libro_de_clientes', {
    p_clientes: [cliente],
  })
  expect(rosa).toMatchObject({
    name: 'Rosa',
    pedidos: 2,
    gastado: 250,
    addresses: [{ address: 'Fresno 8' }, { address: 'Olmo 3' }],
  })
  expect(Date.now() - Date.parse(String(rosa?.ultimo))).toBeLessThan(4 * 86_400_000)
})
