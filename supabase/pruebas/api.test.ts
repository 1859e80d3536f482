import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

let local: Taqueria
/** One that serves every scope. */
let llave: string
const telefono = '5512345678'

interface Respuesta extends Record<string, unknown> {
  readonly estado: number
}

async function pedir(
  action: string,
  datos: object = {},
  { con = llave, company = 'una' } = {},
): Promise<Respuesta> {
  const respuesta = await fetch(
    `${local.servidor.url}/functions/v1/external-api?${new URLSearchParams({ company, action })}`,
    { method: 'POST', headers: { 'x-api-key': con }, body: JSON.stringify(datos) },
  )
  return { estado: respuesta.status, ...((await respuesta.json()) as object) }
}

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
  llave = (await generar('admin', [])).key
})
afterAll(() => local.cerrar())

const pedido = (mas = {}) => ({
  solicitud_key: randomUUID(),
  order_type: 'pickup',
  branch: casa.centro,
  guest: { name: 'Ana', phone: telefono },
  payment_method: 'efectivo',
  items: [{ product_id: casa.taco, quantity: 2 }],
  ...mas,
})

describe('each scope', () => {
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
    expect(respuestas[0]).toMatchObject({ estado: 200, total_a_pagar: 200, branch: casa.centro })
    expect(respuestas[1]).toEqual(respuestas[0])
    expect(await pedir('orders', { ...uno, items: [{ product_id: casa.agua, quantity: 1 }] })).toMatchObject({
      estado: 400,
      error: expect.stringContaining('ya llegó'),
    })
    expect(await consultar('select customer_id, total::float, status from orders')).toEqual([
      { customer_id, total: 200, status: 'pendiente' },
    ])
    expect(await pedir('orders', pedido({ solicitud_key: ' ' }))).toMatchObject({ estado: 400 })
    for (const quantity of [0.4, 1.5, 0, undefined]) {
      const items = [
        { product_id: casa.taco, quantity: 1 },
        { product_id: casa.agua, quantity },
      ]
      expect(await pedir('orders', pedido({ items }))).toMatchObject({
        estado: 400,
        error: expect.stringContaining('número entero'),
      })
    }

    expect(await pedir('points', { phone: telefono })).toMatchObject({ estado: 200, miembro: false })
    await consultar('select privado.club_agregar($1, $2)', customer_id, 'caja')
    const socio = await pedir('points', { phone: telefono })
    expect(socio).toMatchObject({ miembro: true, nivel: 'clasico' })
    expect(socio).not.toHaveProperty('codigo')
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
    await pedir('orders', pedido())
    const hoy = await pedir('dashboard')
    expect(hoy.sucursales).toEqual([{ id: casa.centro, nombre: 'Centro' }])
    expect(hoy.dias).toEqual([expect.objectContaining({ branch_id: casa.centro })])
    expect(await pedir('dashboard', { desde: '2020-01-01' })).toMatchObject({ estado: 400 })
    expect(await pedir('dashboard', { desde: 'ayer' })).toMatchObject({ estado: 400 })
  })
})

describe('a key', () => {
  test('is made by the administration alone, kept as a hash and seen by its end', async () => {
    expect(await generar('encargado', [])).toEqual({ error: 'No tienes permiso para esto' })
    // Taken for an empty list, these would open everything.
    for (const alcances of [undefined, ['todo'], [null]]) {
      expect(await generar('admin', alcances)).toEqual({ error: 'No se reconocen los permisos de la llave' })
    }
    const { key, integration } = await generar('admin', ['query'])
    expect(integration).toMatchObject({
      provider: 'api_key',
      enabled: true,
      config: { scopes: ['query'], created_at: expect.any(String) },
      secret_hint: { key: { set: true, last4: key.slice(-4) } },
    })
    const guardado = await consultar('select value from company_integration_secrets')
    expect(JSON.stringify(guardado)).not.toContain(key.slice(4))

    expect(await pedir('query', {}, { con: llave })).toMatchObject({ estado: 401 })
    expect(await pedir('query', {}, { con: key })).toMatchObject({ estado: 200 })
    for (const alcance of ['orders', 'customers', 'points', 'dashboard']) {
      expect(await pedir(alcance, {}, { con: key })).toMatchObject({ estado: 403 })
    }
    llave = (await generar('admin', [])).key
  })

  test('opens its own restaurant only, and nothing once it is revoked', async () => {
    const { key: vecina } = await generar('vecino', [])
    expect(await pedir('query', {}, { con: vecina })).toMatchObject({ estado: 401 })
    expect(await pedir('query', {}, { company: 'ajena' })).toMatchObject({ estado: 401 })
    expect(await pedir('query', {}, { company: 'ninguna' })).toMatchObject({ estado: 401 })
    expect(await pedir('query', {}, { con: vecina, company: 'ajena' })).toMatchObject({ platillos: [] })
    // A dish and a branch of the neighbour's are no more than ids that nobody knows.
    expect(await pedir('orders', pedido(), { con: vecina, company: 'ajena' })).toMatchObject({ estado: 400 })

    expect(await guardar('vecino', { action: 'api_key_revoke' })).toMatchObject({
      integration: { enabled: false, secret_hint: {} },
    })
    expect(await pedir('query', {}, { con: vecina, company: 'ajena' })).toMatchObject({ estado: 401 })
    expect(await pedir('query')).toMatchObject({ estado: 200 })
  })

  test('that is wrong can be tried a few times, and never keeps the right one out', async () => {
    await Promise.all(Array.from({ length: 20 }, () => pedir('query', {}, { con: 'tvx_otra' })))
    expect(await pedir('query', {}, { con: 'tvx_otra' })).toMatchObject({ estado: 429 })
    expect(await pedir('query')).toMatchObject({ estado: 200 })
  })
})
