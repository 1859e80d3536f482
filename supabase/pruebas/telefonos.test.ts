import { readdir, readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

const vecina = '00000000-0000-4000-8000-000000000002'
const celular = '5512345678'
let local: Taqueria
/** What the service that carries text messages was asked for. */
const enviados: object[] = []
const transportista = createServer(async (peticion, respuesta) => {
  let cuerpo = ''
  for await (const parte of peticion) cuerpo += parte
  enviados.push({ ruta: peticion.url, llave: peticion.headers.authorization, ...JSON.parse(cuerpo || '{}') })
  respuesta.end(contesta === null ? '<h1>Back soon</h1>' : `{"code": "${contesta}"}`)
})
let contesta: number | null = 0

beforeAll(async () => {
  await new Promise<void>((listo) => transportista.listen(0, '127.0.0.1', listo))
  process.env.SMS_URL = `http://127.0.0.1:${(transportista.address() as AddressInfo).port}`
  local = await abrirTaqueria()
  await consultar(
    `insert into company_integrations (company_id, provider, enabled, config, secret_hint)
     select unnest($1::uuid[]), 'labsmobile', true, '{"verify_signup": true, "username": "una"}', '{"token": {"set": true}}'`,
    [casa.empresa, vecina],
  )
  await consultar(
    `insert into cupones (company_id, codigo, porcentaje, es_bienvenida) values ($1, 'HOLA', 10, true)`,
    casa.empresa,
  )
})
afterAll(async () => {
  delete process.env.SMS_URL
  await local.cerrar()
  await new Promise((listo) => transportista.close(listo))
})

const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)
type Respuesta = Record<string, unknown> & { readonly estado: number }

async function llamar(
  funcion: string,
  cuerpo: object,
  token = local.servidor.claves.publica,
): Promise<Respuesta> {
  const respuesta = await fetch(`${local.servidor.url}/functions/v1/${funcion}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}` },
    body: JSON.stringify(cuerpo),
  })
  return { estado: respuesta.status, ...((await respuesta.json()) as object) }
}
const verificar = (accion: string, mas: object = {}, company = casa.empresa) =>
  llamar('verificar-telefono', { company, accion, telefono: celular, ...mas })
const comoCliente = (accion: string, token: string, cuerpo: object = {}) =>
  llamar(`public-menu?action=${accion}&company=${casa.empresa}`, cuerpo, token)

async function ultimoCodigo(): Promise<string> {
  const buzon = join(local.servidor.carpetaDatos, 'sms')
  const ultimo = (await readdir(buzon)).sort().at(-1) ?? ''
  return /^(\d{6}) /m.exec(await readFile(join(buzon, ultimo), 'utf8'))?.[1] ?? ''
}
async function probar(company = casa.empresa): Promise<string> {
  await consultar(`update verificaciones_telefono set enviado_at = now() - interval '2 minutes'`)
  expect(await verificar('enviar', {}, company)).toEqual({ estado: 200, ok: true, espera: 60 })
  const { token } = await verificar('verificar', { codigo: await ultimoCodigo() }, company)
  return String(token)
}
async function alta(correo: string, datos: object = {}): Promise<string> {
  const { data, error } = await local.servidor.cliente().auth.signUp({
    email: `${correo}@prueba.test`,
    password: 'secreta',
    options: { data: { full_name: correo, phone: celular, is_customer: true, ...datos } },
  })
  if (error) throw error
  return data.session?.access_token ?? ''
}
const fichaDe = async (token: string) =>
  (await comoCliente('me', token)) as unknown as {
    customer: { telefono_verificado: boolean; phone: string }
    club: { saldo: number; miembro: boolean }
  }

test('the site offers what the restaurant has', async () => {
  expect(await verificar('estado')).toEqual({
    estado: 200,
    activo: true,
    cupon: { codigo: 'HOLA', porcentaje: 10 },
  })
  // Switched off, or never finished: nobody could sign up who waits for a code that is not sent.
  for (const [falta, completa] of [
    ['enabled = false', 'enabled = true'],
    [`secret_hint = '{}'`, `secret_hint = '{"token": {"set": true}}'`],
    [`config = config - 'username'`, `config = config || '{"username": "una"}'`],
  ]) {
    await consultar(`update company_integrations set ${falta} where company_id = $1`, vecina)
    expect(await verificar('estado', {}, vecina)).toEqual({ estado: 200, activo: false, cupon: null })
    expect(await verificar('enviar', {}, vecina)).toMatchObject({ ok: false })
    await consultar(`update company_integrations set ${completa} where company_id = $1`, vecina)
  }
})

test('a code is good for five tries, and the next one comes after a minute', async () => {
  expect(await verificar('enviar')).toEqual({ estado: 200, ok: true, espera: 60 })
  // Browsers send the same again by themselves when the answer gets lost; he has one message all the same.
  const mensajes = async () => (await readdir(join(local.servidor.carpetaDatos, 'sms'))).length
  const mandados = await mensajes()
  expect(await verificar('enviar')).toEqual({ estado: 200, ok: true, espera: expect.any(Number) })
  expect(await mensajes()).toBe(mandados)
  const bueno = await ultimoCodigo()
  const malo = bueno === '111111' ? '222222' : '111111'
  const intentos = await Promise.all(
    Array.from({ length: 8 }, () => verificar('verificar', { codigo: malo })),
  )
  expect(intentos.filter(({ error }) => error === 'Código incorrecto')).toHaveLength(5)
  expect(await verificar('verificar', { codigo: bueno })).toMatchObject({
    error: expect.stringContaining('ya no sirve'),
  })
  expect(await verificar('enviar')).toMatchObject({ ok: false, espera: expect.any(Number) })
  expect(await verificar('enviar', { telefono: '123' })).toMatchObject({
    error: expect.stringContaining('10 dígitos'),
  })
})

test('a message that comes after the next one was asked for is still good', async () => {
  const telefono = '5598765432'
  const esperar = () =>
    consultar(`update verificaciones_telefono set enviado_at = now() - interval '2 minutes'`)
  expect(await verificar('enviar', { telefono })).toMatchObject({ ok: true })
  const codigo = await ultimoCodigo()
  await esperar()
  expect(await verificar('enviar', { telefono })).toMatchObject({ ok: true })
  expect(await ultimoCodigo()).not.toBe(codigo)
  expect(await verificar('verificar', { telefono, codigo })).toMatchObject({ ok: true })
  // Nor does one that never left take it away.
  await consultar('select telefono_sin_enviar($1, $2)', casa.empresa, telefono)
  expect(await verificar('verificar', { telefono, codigo })).toMatchObject({ ok: true })
})

test('a guest from abroad proves the number of his country, and signs in with it', async () => {
  const telefono = '+34 612 345 678'
  // A message to a satellite costs a hundred times as much.
  expect(await verificar('enviar', { telefono: '+8816 1234 5678' })).toMatchObject({ ok: false })
  expect(await verificar('enviar', { telefono })).toMatchObject({ ok: true })
  const { token } = await verificar('verificar', { telefono, codigo: await ultimoCodigo() })
  const jean = await alta('jean', { phone: telefono, phone_token: token })
  expect(await fichaDe(jean)).toMatchObject({
    customer: { telefono_verificado: true, phone: '+34612345678' },
  })
  const entrada = { company: casa.empresa, telefono, password: 'secreta' }
  expect(await llamar('login-telefono', entrada)).toMatchObject({ access_token: expect.any(String) })
})

test('whoever proves a number gets what the till has known under it; whoever only types it does not', async () => {
  const [{ id } = { id: '' }] = await consultar<{ id: string }>(
    `insert into customers (company_id, name, phone, notes) values ($1, 'Ana', '55 1234 5678', 'Sin nuez') returning id`,
    casa.empresa,
  )
  await consultar(
    `insert into club_miembros (customer_id, company_id, codigo) values ($1, $2, 'CL-1')`,
    id,
    casa.empresa,
  )
  await consultar(
    `insert into club_movimientos (company_id, customer_id, tipo, monto) values ($1, $2, 'ajuste', 80)`,
    casa.empresa,
    id,
  )
  await consultar(
    `insert into orders (company_id, branch_id, order_type, total, customer_id, status, paid_at)
     values ($1, $2, 'pickup', 100, $3, 'pagado', now())`,
    casa.empresa,
    casa.centro,
    id,
  )
  const impostor = await alta('impostor')
  expect(await fichaDe(impostor)).toMatchObject({
    customer: { telefono_verificado: false },
    club: { saldo: 0 },
  })
  // Another restaurant could read the codes that it sends itself.
  const deOtra = await probar(vecina)
  expect(await comoCliente('verificar_telefono', impostor, { token: deOtra })).toMatchObject({ estado: 400 })
  const conPruebaAjena = await alta('tramposo', { phone_token: deOtra })
  expect(await fichaDe(conPruebaAjena)).toMatchObject({ customer: { telefono_verificado: false } })

  await llamar(`public-menu?action=guest_order&company=${casa.empresa}`, {
    solicitud_key: `pedido-${crypto.randomUUID()}`,
    branch: casa.centro,
    order_type: 'pickup',
    items: [{ product_id: casa.taco, quantity: 1 }],
    guest: { name: 'Ana', phone: celular },
  })
  const phone_token = await probar()
  const ana = await alta('ana', { phone_token })
  // The mail that opens the account is read days later.
  await consultar(
    `update auth.users set created_at = created_at - interval '9 days' where email = 'ana@prueba.test'`,
  )
  await consultar(`update privado.telefonos_probados set created_at = created_at - interval '9 days',
    vence_at = vence_at - interval '9 days'`)
  expect(await fichaDe(ana)).toMatchObject({
    customer: { telefono_verificado: true, phone: celular },
    club: { saldo: 80, miembro: true },
  })
  expect(await consultar('select notes from customers where id = $1', id)).toEqual([])
  // What was bought at the till is no order of the account's: its first one has the welcome.
  const pedido = await comoCliente('place_order', ana, {
    solicitud_key: `pedido-${crypto.randomUUID()}`,
    branch: casa.centro,
    order_type: 'pickup',
    items: [{ product_id: casa.taco, quantity: 3 }],
    cupon: 'hola',
  })
  expect(pedido).toMatchObject({ total_a_pagar: 270 })
  expect((await comoCliente('orders', ana)).orders).toHaveLength(3)

  // A proof is good once, also for an account that exists.
  const token = await probar()
  for (const _ of ['sent', 'repeated']) {
    expect(await comoCliente('verificar_telefono', impostor, { token })).toMatchObject({ estado: 200 })
  }
  expect(await comoCliente('verificar_telefono', ana, { token })).toMatchObject({ estado: 400 })
  expect(await fichaDe(ana)).toMatchObject({ customer: { telefono_verificado: false }, club: { saldo: 80 } })

  // Each number has one welcome, and an account without one has none.
  for (const otro of [impostor, conPruebaAjena]) {
    const sinRebaja = await comoCliente('place_order', otro, {
      solicitud_key: `pedido-${crypto.randomUUID()}`,
      branch: casa.centro,
      order_type: 'pickup',
      items: [{ product_id: casa.taco, quantity: 1 }],
      cupon: 'hola',
    })
    expect(sinRebaja).toMatchObject({ estado: 200, total_a_pagar: 100 })
  }
  // Not even once the account that had it goes by another number.
  await consultar(`update customers set phone = '5599998888' where email = 'ana@prueba.test'`)
  const [deNuevo] = await consultar<{ cupon: object }>(
    `select privado.revisar_cupon($1, 'hola', user_id, null) as cupon from customers where email = 'impostor@prueba.test'`,
    casa.empresa,
  )
  expect(deNuevo?.cupon).toEqual({ mensaje: 'Ese cupón ya se usó con tu teléfono' })

  // Numbers are given out again: what stands in the book for months is its former holder's.
  await consultar(
    `insert into customers (company_id, name, phone, created_at) values ($1, 'Lucía', $2, now() - interval '14 months')`,
    casa.empresa,
    celular,
  )
  expect(await comoCliente('verificar_telefono', impostor, { token: await probar() })).toMatchObject({
    estado: 200,
  })
  expect(await consultar(`select from customers where name = 'Lucía'`)).toHaveLength(1)

  // Nor does it hold for the number that the restaurant writes in its place.
  expect(await fichaDe(impostor)).toMatchObject({ customer: { telefono_verificado: true } })
  await consultar(`update customers set phone = '5511112222' where email = 'impostor@prueba.test'`)
  expect(await fichaDe(impostor)).toMatchObject({ customer: { telefono_verificado: false } })

  // Nobody opens the account of somebody whom a restaurant has dismissed: his balance elsewhere comes with his next one.
  await consultar(
    `with cuenta as (update auth.users set email = id || '@sin-correo.invalid' where email = 'impostor@prueba.test' returning id),
       cliente as (update customers set phone = $1 where user_id = (select id from cuenta) returning id, company_id),
       socio as (insert into club_miembros (customer_id, company_id, codigo) select id, company_id, 'CL-2' from cliente)
     insert into club_movimientos (company_id, customer_id, tipo, monto) select company_id, id, 'ajuste', 413.5 from cliente`,
    celular,
  )
  // At the till that account earns by nobody's purchases: whoever has shut it may open it again.
  expect(await local.llamar('cajero', 'club_buscar', { p_dato: celular })).toMatchObject({ nombre: 'Lucía' })
  await comoCliente('verificar_telefono', conPruebaAjena, { token: await probar() })
  expect(await fichaDe(conPruebaAjena)).toMatchObject({ club: { saldo: 413.5 } })
})

test('a card earns for its own account, and only a manager gives that what the till has under its number', async () => {
  await consultar('update company_integrations set enabled = false')
  await consultar(
    `update club_config set activo = true, dias_dobles = '{}' where company_id = $1`,
    casa.empresa,
  )
  const telefono = '5577770000'
  const buscar = (p_dato: string) =>
    local.llamar<Record<string, unknown>>('cajero', 'club_buscar', { p_dato })
  const caja = await local.abrirCaja('cajero')
  const comprar = async (quien: object) => {
    const { order_id } = await local.llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
      p_branch_id: casa.centro,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: casa.taco, quantity: 1 }],
      p_clave: crypto.randomUUID(),
    })
    await local.llamar('cajero', 'cobrar_cuenta', {
      p_order_ids: [order_id],
      p_pagos: [{ metodo: 'efectivo', monto: 100 }],
      p_session_id: caja,
      p_clave: crypto.randomUUID(),
    })
    return local.llamar('cajero', 'caja_ligar_cliente', {
      p_order_ids: [order_id],
      p_phone: telefono,
      p_name: 'Luz',
      ...quien,
    })
  }
  const vecina = await alta('vecina', { phone: telefono })
  expect(await comoCliente('club_unirme', vecina)).toMatchObject({ estado: 200 })
  expect(await buscar(telefono)).toMatchObject({ customer_id: null, pide_tarjeta: true })
  expect(await comprar({ p_club: true, p_acepta: false })).toMatchObject({ nuevo: true, club_saldo: 5 })

  const { codigo } = (await fichaDe(vecina)).club as unknown as { codigo: string }
  const porTarjeta = await buscar(codigo)
  expect(porTarjeta).toMatchObject({ nombre: 'vecina', saldo: 0, en_caja: { nombre: 'Luz', saldo: 5 } })
  expect(await comprar({ p_customer: porTarjeta.customer_id })).toMatchObject({ nuevo: false, club_saldo: 5 })
  expect((await comoCliente('orders', vecina)).orders).toHaveLength(1)
  expect((await fichaDe(vecina)).club.saldo).toBe(5)

  const reunir = (quien: 'cajero' | 'admin') =>
    local.llamar(quien, 'cliente_reunir', { p_customer: porTarjeta.customer_id })
  await expect(reunir('cajero')).rejects.toThrow('permiso')
  await reunir('admin')
  await reunir('admin')
  expect(await buscar(telefono)).toMatchObject({ nombre: 'vecina', saldo: 10, en_caja: null })
  expect((await comoCliente('orders', vecina)).orders).toHaveLength(2)
  // She wanted no promotions at the till.
  expect((await fichaDe(vecina)).customer).toMatchObject({ acepta_promos: false })
  expect(await consultar(`select error from conflictos_sync where tipo = 'club'`)).toEqual([
    { error: expect.stringContaining('con Luz, que compraba en caja con el mismo celular y tenía $5.00') },
  ])
  await consultar('update company_integrations set enabled = true')
})

test('an account opens with its number and password', async () => {
  const entrar = (password: string, telefono = celular) =>
    llamar('login-telefono', { company: casa.empresa, telefono, password })
  expect(await entrar('secreta')).toMatchObject({
    access_token: expect.any(String),
    refresh_token: expect.any(String),
  })
  const mal = { estado: 400, error: 'Número o contraseña incorrectos.' }
  expect(await entrar('otra')).toMatchObject(mal)
  expect(await entrar('secreta', '5500000000')).toMatchObject(mal)
  const muchas = await Promise.all(Array.from({ length: 25 }, () => entrar('otra', '5500000001')))
  expect(muchas.some(({ estado }) => estado === 429)).toBe(true)
})

test('a restaurant with an account of its own sends its messages with that', async () => {
  const { servidor, cuentas } = local
  const cambios = {
    provider: 'labsmobile',
    config: { username: 'ana', sender: 'UNA' },
    secret: { token: 'tok' },
  }
  const admin = await servidor.token(cuentas.admin)
  expect(await llamar('integrations-save', { action: 'save', ...cambios }, admin)).toMatchObject({
    estado: 200,
  })
  expect(await verificar('enviar', { telefono: '5599999999' })).toMatchObject({ ok: true })
  expect(enviados).toEqual([
    {
      ruta: '/json/send',
      llave: `Basic ${btoa('ana:tok')}`,
      message: expect.stringMatching(/^\d{6} es tu codigo para confirmar tu celular en Una/),
      tpoa: 'UNA',
      recipient: [{ msisdn: '525599999999' }],
    },
  ])
})

test('where numbers have nine digits, messages, accounts, the till and orders know the same customer', async () => {
  await consultar(`update companies set country = 'CL' where id = $1`, casa.empresa)
  await consultar(
    `insert into customers (company_id, name, phone) values ($1, 'Eva', '987654321')`,
    casa.empresa,
  )
  const telefono = '+56 9 8765 4321'
  expect(await verificar('enviar', { telefono: '8765 4321' })).toMatchObject({
    error: 'Escribe tu WhatsApp a 9 dígitos.',
  })
  expect(await verificar('enviar', { telefono })).toMatchObject({ ok: true })
  const mensaje = enviados.at(-1) as { message: string; recipient: object[] }
  expect(mensaje.recipient).toEqual([{ msisdn: '56987654321' }])
  const { token } = await verificar('verificar', { telefono, codigo: mensaje.message.slice(0, 6) })
  const eva = await alta('eva', { phone: telefono, phone_token: token })
  expect(await fichaDe(eva)).toMatchObject({ customer: { telefono_verificado: true, phone: '987654321' } })
  expect(
    await llamar('login-telefono', { company: casa.empresa, telefono, password: 'secreta' }),
  ).toMatchObject({ estado: 200 })
  expect(await local.llamar('cajero', 'club_buscar', { p_dato: '987 654 321' })).toMatchObject({
    nombre: 'eva',
  })
  expect(
    await llamar(`public-menu?action=guest_order&company=${casa.empresa}`, {
      solicitud_key: `pedido-${crypto.randomUUID()}`,
      branch: casa.centro,
      order_type: 'pickup',
      items: [{ product_id: casa.taco, quantity: 1 }],
      guest: { name: 'Eva', phone: telefono },
    }),
  ).toMatchObject({ estado: 200 })
})

test('whoever signs up goes on without a code where the service refuses the restaurant’s account', async () => {
  const pedir = () => verificar('enviar', { telefono: `98765${Math.floor(1000 + Math.random() * 9000)}` })
  // It may be about this one number.
  contesta = 21
  expect(await pedir()).toMatchObject({ error: expect.stringContaining('No pudimos mandar') })
  contesta = null
  expect(await pedir()).toMatchObject({ error: expect.stringContaining('No pudimos mandar') })
  expect(await verificar('estado')).toMatchObject({ activo: true })
  contesta = 401
  expect(await pedir()).toMatchObject({ ok: false, activo: false })
  expect(await verificar('estado')).toMatchObject({ activo: false })
  // Asked again after an hour, the service takes it.
  contesta = 0
  await consultar(`update company_integrations set problema_at = now() - interval '2 hours'`)
  await verificar('estado')
  await expect.poll(() => verificar('estado')).toMatchObject({ activo: true })
})

test('the till sends another code at once where none went out, in one message whatever the restaurant is called', async () => {
  const cajero = await local.servidor.token(local.cuentas.cajero)
  const [{ customer_id } = { customer_id: '' }] = await consultar<{ customer_id: string }>(
    `select customer_id from club_miembros m join customers c on c.id = m.customer_id where c.name = 'vecina'`,
  )
  await consultar(`update customers set phone = '987650000' where id = $1`, customer_id)
  await consultar(`update companies set name = 'Café Ñandú 🍣' where id = $1`, casa.empresa)
  const pedir = () => llamar('club', { accion: 'enviar_codigo', customer_id }, cajero)
  contesta = 21
  expect(await pedir()).toMatchObject({ error: expect.stringContaining('No pudimos mandar') })
  contesta = 0
  expect(await pedir()).toMatchObject({ termina_en: '0000' })
  expect(enviados.at(-1)).toMatchObject({ message: expect.stringContaining('en Cafe Nandu. Dilo') })
  // Browsers ask twice where the answer gets lost.
  const mandados = enviados.length
  expect(await pedir()).toMatchObject({ termina_en: '0000' })
  expect(enviados).toHaveLength(mandados)
})
