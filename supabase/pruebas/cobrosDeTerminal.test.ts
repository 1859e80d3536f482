/*
 * Checks how the charges of Mercado Pago are read into the database, with a local double of the
 * service in place of the real one. The double answers for one key only, and the functions are
 * pointed at it through an environment variable. The tests build on each other: the first stores
 * the key and reads the charges that the later ones count on.
 */
import type { AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { Hono } from 'hono'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { crearDobleDeCobros } from '../../server/dobles/cobros.ts'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const YO = 77
const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString()
/**
 * The id is also the age in minutes, so 1 to 750 fall within the last two days, while 5000 is
 * about three and a half days old and stays out of a reading of two days.
 */
const pago = (id: number, mas = {}) => ({
  id,
  status: 'approved',
  date_created: hace(id),
  collector_id: YO,
  payer: { id: null },
  operation_type: 'pos_payment',
  payment_type_id: 'debit_card',
  payment_method_id: 'debvisa',
  transaction_amount: 100,
  fee_details: [{ amount: 4.06, fee_payer: 'collector' }],
  point_of_interaction: { type: 'POINT', device: { serial_number: 'A1' } },
  ...mas,
})
/**
 * Here the account is the payer and somebody else collects: money spent, not earned.
 */
const compra = { collector_id: 5, payer: { id: YO }, operation_type: 'regular_payment', description: 'Gas' }
/**
 * Only the 750 terminal payments and purchase 1003 should be counted by the first reading. The
 * others differ in one respect each: sold at a checkout, paid from the account balance, bought
 * with that balance, or too old.
 */
const pagos = [
  ...Array.from({ length: 750 }, (_, n) => pago(n + 1)),
  pago(1001, { operation_type: 'regular_payment', point_of_interaction: { type: 'CHECKOUT' } }),
  pago(1002, { payment_type_id: 'account_money' }),
  pago(1003, { ...compra, transaction_amount: 850 }),
  pago(1004, { ...compra, payment_type_id: 'account_money' }),
  pago(5000),
]
/**
 * Looked at on each request, so a test can switch the failure on while the server runs. Only
 * searches by payer fail, and the answer carries the key on purpose, to see whether it leaks into
 * what the user is told.
 */
let fallanLosCargos = false
const servicio = createAdaptorServer(
  new Hono()
    .use(async (c, seguir) =>
      fallanLosCargos && c.req.query('payer.id') ? c.json({ message: 'APP_USR-1 failed' }, 500) : seguir(),
    )
    .route(
      '/',
      crearDobleDeCobros(async (llave) => (llave === 'APP_USR-1' ? { yo: YO, pagos } : null)),
    ),
)

let local: Taqueria
// The port is only known once the server listens, and the address is set before the restaurant
// opens. Port 0 lets the system pick a free one.
beforeAll(async () => {
  await new Promise<void>((listo) => servicio.listen(0, '127.0.0.1', listo))
  process.env.MERCADOPAGO_URL = `http://127.0.0.1:${(servicio.address() as AddressInfo).port}`
  local = await abrirTaqueria()
})
afterAll(async () => {
  delete process.env.MERCADOPAGO_URL
  await local.cerrar()
  await new Promise((listo) => servicio.close(listo))
})

/**
 * Gives back the body whatever the status, so refusals are compared as values and do not throw.
 */
async function llamar(quien: Persona, funcion: string, cuerpo: object): Promise<object> {
  const respuesta = await fetch(`${local.servidor.url}/functions/v1/${funcion}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${await local.servidor.token(local.cuentas[quien])}` },
    body: JSON.stringify(cuerpo),
  })
  return (await respuesta.json()) as object
}
const sincronizar = (quien: Persona = 'admin') => llamar(quien, 'mp-sync', { dias: 2 })
const conectar = (access_token: string) =>
  llamar('admin', 'integrations-save', {
    ...{ action: 'save', provider: 'mercadopago', enabled: true },
    secret: { access_token },
  })

test('the service’s charges are read with the restaurant’s own key, each once', async () => {
  expect(await sincronizar()).toEqual({ error: 'Conecta Mercado Pago en Integraciones', code: undefined })
  await conectar('APP_USR-mala')
  expect(await sincronizar()).toMatchObject({ error: expect.stringContaining('no aceptó la llave') })
  await conectar('APP_USR-1')
  expect(await sincronizar()).toEqual({ cobros: 750, cargos: 1 })

  const { base } = local.servidor
  // Marks made by hand must survive a second reading, which finds the same 750 charges and adds no
  // rows.
  await base.ejecutar(`update mp_cobros set revisado = true, nota = 'Visto' where id = '1'`)
  expect(await sincronizar()).toEqual({ cobros: 750, cargos: 1 })
  expect(await base.consultar(`select count(*)::int as cobros from mp_cobros`)).toEqual([{ cobros: 750 }])
  expect(
    await base.consultar(
      `select revisado, nota, terminal, marca, comision::float8 from mp_cobros where id = '1'`,
    ),
  ).toEqual([{ revisado: true, nota: 'Visto', terminal: 'A1', marca: 'visa', comision: 4.06 }])
  // The purchase keeps its description as the name of the shop; the one paid from the account
  // balance is not there.
  expect(await base.consultar(`select company_id, id, comercio, monto::float8 from mp_cargos`)).toEqual([
    { company_id: casa.empresa, id: '1003', comercio: 'Gas', monto: 850 },
  ])
})

test('each morning it is read by itself, from where the last reading ended', async () => {
  const { base } = local.servidor
  const leer = () => llamar('vecino', 'mp-sync', { accion: 'vigilar' })
  // Asks about the days from 40 to 10 days ago. The card sale inserted below, 30 days old, is the
  // one day that still has to be read.
  const porLeer = () =>
    local.llamar('admin', 'comision_por_leer', {
      p_branch: casa.centro,
      p_desde: hace(60 * 24 * 40).slice(0, 10),
      p_hasta: hace(60 * 24 * 10).slice(0, 10),
    })
  const dia = hace(60 * 24 * 30)
  await base.ejecutar(`
    insert into orders (branch_id, order_type, status, total, payment_method, created_at, paid_at)
      values ('${casa.centro}', 'pickup', 'pagado', 100, 'tarjeta', '${dia}', '${dia}');
    insert into branches (company_id, name, slug) values ('${casa.empresa}', 'Sur', 'sur');
    update branches set mp_terminales = '{}' where company_id = '${casa.empresa}'`)
  expect(await porLeer()).toMatchObject({ dias: 1, terminales: [] })
  expect(await leer()).toEqual({ ok: true })
  const cobros = async () => (await base.consultar('select from mp_cobros')).length
  // Read by hand today already.
  expect(await cobros()).toBe(750)
  // Sets the last reading back two days, so the next call does read. The row it adds is charge
  // 5000, older than that mark, so the reading reaches further back than the mark itself.
  await base.ejecutar(`update privado.mp_lecturas set cobros = now() - interval '2 days'`)
  await leer()
  expect(await cobros()).toBe(751)
  expect(await porLeer()).toMatchObject({ dias: 0, desde: null })
  expect(
    await local.llamar('admin', 'conciliacion_terminal', {
      p_desde: hace(1440).slice(0, 10),
      p_hasta: hace(0).slice(0, 10),
    }),
  ).toMatchObject({ conectada: true, sin_sucursal: ['A1'] })
  await base.ejecutar(`delete from mp_cobros where id = '5000'`)
})

test('what is read of the terminals counts although the card cannot be read, and no key is told', async () => {
  fallanLosCargos = true
  // The half that worked is still counted, and the failure of the other is told in a fixed
  // sentence without the service's own message.
  expect(await sincronizar()).toEqual({
    ...{ cobros: 750, cargos: 0 },
    cargosError: 'Mercado Pago no contestó. Intenta más tarde.',
  })
  // The neighbour is told to connect although this restaurant's key is stored, so a key serves
  // only its own company.
  expect(await sincronizar('encargado')).toMatchObject({ error: 'No tienes permiso para esto' })
  expect(await sincronizar('vecino')).toMatchObject({ error: 'Conecta Mercado Pago en Integraciones' })
})
