/*
 * Runs the database functions that void dishes, cancel orders and delete sales against a running
 * local instance, then reads the tables to see what they left behind. A test usually opens its own
 * account with pedir, changes it through local.llamar as one of the personas, and compares the
 * rows that estado or consultar return. The instance and the cash session are made once and shared
 * by the whole file, so rows, counters and role changes of one test are still there in the next.
 * Checks that add up a whole table or day therefore lean on what ran before, or measure a
 * difference.
 */
import { setTimeout as pausa } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

let local: Taqueria
/**
 * The session that cobrar_cuenta gets as p_session_id. It is opened as cajero, who also makes the
 * charges below.
 */
let caja: string
beforeAll(async () => {
  local = await abrirTaqueria()
  caja = await local.abrirCaja('cajero')
})
afterAll(() => local.cerrar())

/**
 * Money columns come back as text with two decimals, so expectations compare with '300.00' and not
 * 300, unless the query casts to float.
 */
const consultar = <Fila = Record<string, unknown>>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

interface Cuenta {
  readonly id: string
  readonly lineas: readonly string[]
}

/**
 * Opens an order as admin and reads its line ids back sorted by orden, because the tests take
 * lineas[0] to be the first entry of p_items. The values in mas are spread last and win: a p_clave
 * used before returns the earlier order instead of a new one, and a p_order_id adds the dishes to
 * an order that exists.
 */
async function pedir(p_items: object[], mas = {}): Promise<Cuenta> {
  const { order_id } = await local.llamar<{ order_id: string }>('admin', 'crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'mesa',
    p_table_id: casa.mesa,
    p_clave: crypto.randomUUID(),
    p_items,
    ...mas,
  })
  const filas = await consultar<{ id: string }>(
    'select id from order_items where order_id = $1 order by orden',
    order_id,
  )
  return { id: order_id, lineas: filas.map(({ id }) => id) }
}
/**
 * A taco sells at 100, which is where the totals below come from: tacos(3) and tacos(1) make 400.
 * Values in mas land on the line itself, such as an id or a promotion.
 */
const tacos = (quantity: number, mas = {}) => ({ product_id: casa.taco, quantity, ...mas })
/**
 * Voids as the till does on line, with the right PIN unless mas replaces it. The item id may be
 * undefined only because the tests take it from an array by index.
 */
const anular = (p_item_id: string | undefined, p_cantidad = 1, mas = {}) =>
  local.llamar('cajero', 'void_order_item', {
    p_item_id,
    p_pin: casa.pin,
    p_reason: 'Error de captura',
    p_cantidad,
    ...mas,
  })
/**
 * Voids as the till's queue does later. Each call makes a new p_op_id, so a second call is no
 * repeat to the server; what keeps it from counting twice is p_visto, the quantity that the device
 * saw.
 */
const anularDespues = (p_item_id: string | undefined, p_visto: object) =>
  local.llamar('cajero', 'void_order_item_offline', {
    p_op_id: crypto.randomUUID(),
    p_item_id,
    p_pin: casa.pin,
    p_reason: 'Se acabó',
    p_cantidad: 1,
    p_client_ts: new Date().toISOString(),
    p_visto,
  })
/**
 * The total is the price of the dishes before the discount, which stands beside it in
 * discount_amount.
 */
const estado = async ({ id }: Cuenta) =>
  (await consultar('select status, total, discount_amount, club_usado from orders where id = $1', id))[0]

const paraLlevar = { p_tipo: 'para_llevar', p_table_id: null }

describe('a void', () => {
  // The account starts at 400. The first void leaves two of three, so a second one that still
  // claims to see three is refused on line, while the queued one is accepted and changes nothing:
  // 300. Having seen two, the next queued void is a new one and takes the total to 200. The other
  // line then goes on line, leaving 100, and its queued twin finds nothing left to take.
  test('of what ran out counts once, whoever else takes it off on line or without network', async () => {
    const cuenta = await pedir([tacos(3), tacos(1)], paraLlevar)
    const [linea, otra] = cuenta.lineas
    const visto = { pedido: cuenta.id, cantidad: 3 }
    await anular(linea, 1, { p_visto: { cantidad: 3 } })
    await expect(anular(linea, 1, { p_visto: { cantidad: 3 } })).rejects.toMatchObject({
      hint: 'cuenta_cambiada',
    })
    await anularDespues(linea, visto)
    expect(await estado(cuenta)).toMatchObject({ total: '300.00' })
    // The till has taken off another one after that.
    await anularDespues(linea, { ...visto, cantidad: 2 })
    await anular(otra)
    await anularDespues(otra, { ...visto, cantidad: 1 })
    expect(await estado(cuenta)).toMatchObject({ total: '100.00' })
  })

  // Five tacos and a drink of 40 make 540, with 400 off. Each void scales the discount by what is
  // left: 400 × 340 / 540 = 251.85, then 400 × 40 / 540 = 29.63.
  test('takes so many of a line, and its share of the discount', async () => {
    const cuenta = await pedir([tacos(5), { product_id: casa.agua, quantity: 1 }], {
      p_descuento: 400,
      p_descuento_tipo: 'fixed',
    })
    await anular(cuenta.lineas[0], 2)
    expect(await estado(cuenta)).toMatchObject({ total: '340.00', discount_amount: '251.85' })
    // Nine are asked for and three are left, so three are taken, and the record below says 3 and
    // not 9.
    await anular(cuenta.lineas[0], 9)
    expect(await estado(cuenta)).toMatchObject({
      status: 'pendiente',
      total: '40.00',
      discount_amount: '29.63',
    })
    expect(
      await consultar(
        'select quantity, subtotal from voided_order_items where order_id = $1 order by 1',
        cuenta.id,
      ),
    ).toEqual([
      { quantity: 2, subtotal: '200.00' },
      { quantity: 3, subtotal: '300.00' },
    ])
    await expect(anular(cuenta.lineas[0])).rejects.toThrow('ya no está')
    // With the last line gone the account is cancelled by itself and its table is free again.
    await anular(cuenta.lineas[1])
    expect(await estado(cuenta)).toMatchObject({ status: 'cancelado' })
    expect(await consultar('select status from restaurant_tables where id = $1', casa.mesa)).toEqual([
      { status: 'libre' },
    ])
  })

  // 20 percent of 1000 is stored as an amount of 200. Were it left alone, the two tacos that
  // remain, worth 200, would cost nothing; scaled down it is 40.
  test('does not turn a discount that the cashier may give into free food', async () => {
    const cuenta = await pedir([tacos(10)], { p_descuento: 20, p_descuento_tipo: 'percentage' })
    await anular(cuenta.lineas[0], 8)
    expect(await estado(cuenta)).toMatchObject({ total: '200.00', discount_amount: '40.00' })
  })

  // Of the 160 off, 120 is loyalty balance and 40 an ordinary discount. When one of two tacos
  // goes, the ordinary part halves to 20 and the balance can cover no more than the other 80, so
  // 40 goes back to the customer. Voiding the last taco returns the rest.
  test('gives back the loyalty balance that the dishes left no longer need', async () => {
    const cuenta = await pedir([tacos(2)])
    const saldo = async () =>
      (await consultar('select sum(monto) as saldo from club_movimientos where order_id = $1', cuenta.id))[0]
    // The balance is written straight into the tables. The movement of -120 and club_used on the
    // order have to agree, since the test follows both.
    await consultar(
      `with k as (insert into customers (company_id, name, phone) values ($1, 'Eva', '5512345670') returning id),
        m as (insert into club_movimientos (company_id, customer_id, tipo, monto, order_id) select $1, id, 'usa', -120, $2 from k)
       update orders set discount_amount = 160, club_usado = 120, customer_id = k.id from k where orders.id = $2`,
      casa.empresa,
      cuenta.id,
    )
    await anular(cuenta.lineas[0])
    expect(await estado(cuenta)).toMatchObject({ discount_amount: '100.00', club_usado: '80.00' })
    expect(await saldo()).toEqual({ saldo: '-80.00' })
    await anular(cuenta.lineas[0])
    expect(await saldo()).toEqual({ saldo: '0.00' })
  })

  // The same p_op_id arrives three times at once, once on line and twice from the queue. Two tacos
  // of five come off a single time, so 300 is left; 100 or less would mean that a repeat was
  // counted.
  test('whose answer was lost is not done twice when the queue brings it', async () => {
    const cuenta = await pedir([tacos(5)])
    const [linea] = cuenta.lineas
    const p_op_id = crypto.randomUUID()
    const deLaCola = {
      p_op_id,
      p_item_id: linea,
      p_pin: casa.pin,
      p_reason: 'Error de captura',
      p_cantidad: 2,
      p_client_ts: new Date().toISOString(),
    }
    await Promise.all([
      anular(linea, 2, { p_op_id }),
      local.llamar('cajero', 'void_order_item_offline', deLaCola),
      local.llamar('cajero', 'void_order_item_offline', deLaCola),
    ])
    expect(await estado(cuenta)).toMatchObject({ total: '300.00' })
  })

  // The repeat carries the same p_clave, so it returns the first order with the line ids it
  // already had, not the ones the device made up. The device knows only its own ids, and these
  // must still lead to the right line: voiding one by propias[1] brings the second line from 2 to
  // 1 and leaves the first alone.
  test('finds a line by the id that a device gave it after the answer to its order was lost', async () => {
    const p_clave = crypto.randomUUID()
    const cuenta = await pedir([tacos(1), tacos(2)], { p_clave })
    const propias = [crypto.randomUUID(), crypto.randomUUID()]
    const otraVez = await pedir([tacos(1, { id: propias[0] }), tacos(2, { id: propias[1] })], {
      p_clave,
      p_offline: true,
    })
    expect(otraVez).toEqual(cuenta)
    await anular(propias[1], 1)
    expect(await consultar('select quantity from order_items where order_id = $1', cuenta.id)).toEqual([
      { quantity: 1 },
      { quantity: 1 },
    ])
  })

  // Both lines belong to one promotion group. The second is refused while the first stands; after
  // the first is gone, it can go too.
  test('leaves no free dish behind', async () => {
    const promo = crypto.randomUUID()
    await consultar(
      `with p as (insert into promotions (id, company_id, name, promotion_type) values ($1, $2, '2x1', 'discount_cheapest') returning id)
       insert into promotion_items (company_id, promotion_id, quantity) select $2, id, 2 from p`,
      promo,
      casa.empresa,
    )
    const dos = { promo_id: promo, promo_grupo: 'promo-1' }
    const cuenta = await pedir([tacos(1, dos), tacos(1, dos)])
    await expect(anular(cuenta.lineas[1])).rejects.toThrow('Elimina primero')
    await anular(cuenta.lineas[0])
    await anular(cuenta.lineas[1])
  })

  // The charge starts 0 to 22 milliseconds after the void, in steps of two. In whichever order
  // they meet, exactly one may win: a charge that wins leaves 200 paid and the void is refused,
  // while a void that wins leaves 100 and the payment of 200 no longer fits.
  test('and a charge of the same account do not both count a dish', async () => {
    for (let vuelta = 0; vuelta < 12; vuelta++) {
      const cuenta = await pedir([tacos(2)])
      // Looking at the PIN takes a while: the charge has to come before, during and after it.
      const cobro = pausa(vuelta * 2).then(() =>
        local.llamar('cajero', 'cobrar_cuenta', {
          p_order_ids: [cuenta.id],
          p_pagos: [{ metodo: 'efectivo', monto: 200 }],
          p_session_id: caja,
          p_clave: crypto.randomUUID(),
        }),
      )
      const [anulada, cobrada] = await Promise.allSettled([anular(cuenta.lineas[0]), cobro])
      expect([anulada.status, cobrada.status].sort()).toEqual(['fulfilled', 'rejected'])
      expect(await estado(cuenta)).toMatchObject(
        cobrada.status === 'fulfilled'
          ? { status: 'pagado', total: '200.00' }
          : { status: 'pendiente', total: '100.00' },
      )
    }
  })
})

// The order of these steps matters, since attempts add up per person. Two wrong PINs are used
// before the burst, one on line and one through the queue, so of ten guesses at once only three
// more get an answer, five in all. From then on even the right PIN is refused.
test('a wrong PIN is refused and counted, whoever asks for it and how often at once', async () => {
  const cuenta = await pedir([tacos(1)])
  const adivinar = (quien: Persona) =>
    local.llamar(quien, 'check_void_pin', { p_pin: '111112', p_branch: casa.centro })
  await expect(anular(cuenta.lineas[0], 1, { p_pin: '1' })).rejects.toMatchObject({
    message: 'PIN incorrecto',
    code: 'P0001',
  })
  const deLaCola = {
    p_op_id: crypto.randomUUID(),
    p_item_id: cuenta.lineas[0],
    p_reason: 'x',
    p_cantidad: 1,
    p_client_ts: 'now',
  }
  // Through the queue a wrong PIN comes back as an answer with ok set to false, where the call on
  // line raises an error.
  expect(await local.llamar('cajero', 'void_order_item_offline', { ...deLaCola, p_pin: '2' })).toEqual({
    ok: false,
    error: 'PIN incorrecto',
    hint: 'pin_equivocado',
  })
  const intentos = await Promise.allSettled(Array.from({ length: 10 }, () => adivinar('cajero')))
  expect(intentos.filter(({ status }) => status === 'fulfilled')).toHaveLength(3)
  await expect(anular(cuenta.lineas[0])).rejects.toThrow('Demasiados intentos')
  // Only this cashier has to wait, and not for ever.
  expect(await adivinar('mesero')).toBe(false)
  // Moves the start of the counted period ten minutes back instead of waiting, after which the
  // right PIN works again.
  await consultar(`update privado.intentos set desde = desde - interval '10 minutes'`)
  await anular(cuenta.lineas[0])

  await expect(adivinar('vecino')).rejects.toThrow('permiso')
  const cambiar = (quien: Persona, p_pin: string) =>
    local.llamar(quien, 'set_pin_cancelacion', { p_pin, p_branch: casa.centro })
  await expect(cambiar('encargado', '482916')).rejects.toThrow('permiso')
  for (const facil of ['777777', '123456', '543210'])
    await expect(cambiar('admin', facil)).rejects.toThrow('muy fácil')
  await expect(cambiar('admin', '48291')).rejects.toThrow('6 números')
})

describe('a cancellation', () => {
  const cancelar = (quien: Persona, p_order_id: string, p_motivo = 'Cliente se fue') =>
    local.llamar(quien, 'cancelar_pedido', { p_order_id, p_motivo })

  // The columns are who cancels, whether the order was paid online, and whether that person may do
  // it without a PIN. A cashier may for an unpaid order but not for one paid online; a waiter
  // needs the PIN even for an unpaid one.
  test.each([
    ['encargado', true, true],
    ['cajero', false, true],
    ['cajero', true, false],
    ['mesero', false, false],
  ] as const)('by %s of an order paid online (%s) needs no PIN: %s', async (quien, enLinea, libre) => {
    const { id } = await pedir([tacos(1)])
    await consultar('update orders set paid_online = $2 where id = $1', id, enLinea)
    if (!libre) {
      await expect(cancelar(quien, id)).rejects.toThrow('autoriza un encargado')
      // The PIN is not passed to cancelar_pedido. Checking it first, as the same person, is what
      // lets the next call through.
      await local.llamar(quien, 'check_void_pin', { p_pin: casa.pin, p_branch: casa.centro })
    }
    await cancelar(quien, id)
    // Cancelling again raises no error and leaves the row as the first call wrote it.
    await cancelar(quien, id)
    expect(
      await consultar('select status, cancelled_by, cancel_reason from orders where id = $1', id),
    ).toEqual([{ status: 'cancelado', cancelled_by: local.cuentas[quien], cancel_reason: 'Cliente se fue' }])
  })

  // Each refusal has one cause. First the total and the pieces are out of date, because two tacos
  // were added. Then both are brought up to date and only entregado is wrong, because the order
  // has been handed over meanwhile.
  test('is of what was seen, and not of what a colleague has added or handed over since', async () => {
    const { id } = await pedir([tacos(1)], { p_tipo: 'domicilio', p_table_id: null })
    const visto = { total: 140, piezas: 1, entregado: false }
    const intentar = (p_visto: object) =>
      local.llamar('encargado', 'cancelar_pedido', { p_order_id: id, p_motivo: 'Se fue', p_visto })
    const cambio = { hint: 'cuenta_cambiada' }
    await pedir([tacos(2)], { p_order_id: id })
    await expect(intentar(visto)).rejects.toMatchObject(cambio)
    const [ahora] = await consultar<{ total: number }>('select total::float from orders where id = $1', id)
    await consultar(
      `insert into delivery_assignments (order_id, driver_id, company_id, branch_id, status)
       values ($1, $2, $3, $4, 'delivered')`,
      id,
      local.cuentas.cajero,
      casa.empresa,
      casa.centro,
    )
    await expect(intentar({ ...visto, ...ahora, piezas: 3 })).rejects.toMatchObject(cambio)
    const repartidor = local.cuentas.otroCajero
    // This role stays changed for the rest of the file, so later tests can't use otroCajero as a
    // cashier.
    await consultar(`update user_roles set role = 'repartidor' where user_id = $1`, repartidor)
    const cajero = local.servidor.cliente(await local.servidor.token(local.cuentas.cajero))
    // Updates through the cashier's own client, so that the database's permissions apply, and
    // returns the error code or undefined. The first call also takes the assignment out of
    // 'delivered', without which the cancellation after it would be refused.
    const asignar = async () => {
      const suya = { driver_id: repartidor, status: 'assigned' }
      const { error } = await cajero
        .from('delivery_assignments')
        .update(suya)
        .eq('order_id', id)
        .select('id')
        .single()
      return error?.code
    }
    expect(await asignar()).toBeUndefined()
    await intentar({ ...ahora, piezas: 3, entregado: false })
    // Nobody is sent out with what has been cancelled.
    expect(await asignar()).toBe('42501')
  })

  test('gives back the balance that paid for it, and is no way to undo a sale', async () => {
    const { id } = await pedir([tacos(1)])
    await consultar(
      `with k as (insert into customers (company_id, name, phone) values ($1, 'Ana', '5512345678') returning id)
       insert into club_movimientos (company_id, customer_id, tipo, monto, order_id) select $1, id, 'usa', -60, $2 from k`,
      casa.empresa,
      id,
    )
    // Somebody from another restaurant is told that the order does not exist, not that it is
    // forbidden. Neither this refusal nor the one for a blank reason may cancel anything, as the
    // admin still has to succeed next.
    await expect(cancelar('vecino', id)).rejects.toThrow('ya no existe')
    await expect(cancelar('admin', id, ' ')).rejects.toThrow('motivo')
    await cancelar('admin', id)
    // Sums the whole table, which works because the loyalty test above leaves its own movements at
    // zero.
    expect(await consultar('select sum(monto) as saldo from club_movimientos')).toEqual([{ saldo: '0.00' }])

    const pagado = await pedir([tacos(1)])
    await consultar(`update orders set status = 'pagado', paid_at = now() where id = $1`, pagado.id)
    await expect(cancelar('admin', pagado.id)).rejects.toThrow('ya se cobró')
  })
})

// The device claims a date long past, yet the void is stored with the server's time. Deleting the
// account afterwards copies the voids, with amount, dish and reason, into the justification of the
// audit row.
test('a void is found on its own day, and after its account was deleted', async () => {
  const cuenta = await pedir([tacos(3)])
  await local.llamar('mesero', 'void_order_item_offline', {
    p_op_id: crypto.randomUUID(),
    p_item_id: cuenta.lineas[0],
    p_pin: casa.pin,
    p_reason: 'Frío',
    p_cantidad: 3,
    p_client_ts: '2026-01-01T00:00:00Z',
  })
  expect(
    await consultar(
      `select voided_at > now() - interval '1 minute' as de_hoy from voided_order_items where order_id = $1`,
      cuenta.id,
    ),
  ).toEqual([{ de_hoy: true }])

  await local.llamar('encargado', 'eliminar_venta', { p_order_ids: [cuenta.id], p_justificacion: 'Prueba' })
  expect(
    await consultar('select justification from deleted_sales_audit where $1 = any(order_ids)', cuenta.id),
  ).toEqual([{ justification: 'Prueba · Antes se anularon $300.00: 3 × Taco (Frío)' }])
})

// Four tacos use up 10 of the ingredient, 2.5 each. The first return puts them back and answers
// true; the second answers false and must not add another 10.
test('a deleted sale gives its ingredients back once', async () => {
  const { id } = await pedir([tacos(4)])
  const existencia = async () =>
    Number(
      (await consultar('select current_stock from branch_stock where ingredient_id = $1', casa.tortilla))[0]
        ?.current_stock ?? 0,
    )
  const antes = await existencia()
  await consultar('select privado.descontar_recetas(array[$1::uuid])', id)
  expect(antes - (await existencia())).toBe(10)
  const devolver = () => consultar('select privado.devolver_recetas(array[$1::uuid]) as hubo', id)
  expect([await devolver(), await devolver()]).toEqual([[{ hubo: true }], [{ hubo: false }]])
  expect(await existencia()).toBe(antes)
})

// The figures are for the whole day and hold the voids of earlier tests too, so desde gives the
// difference from the start of this one: dishes, their amount, and the amount given away at the
// till.
test('whatever did not end as a sale at its price stands in the evening’s figures, and stays there', async () => {
  // Reads hoy, which is declared just below, so it can't be called before that query has answered.
  const control = () =>
    local.llamar<Record<string, number>>('admin', 'control_del_dia', {
      p_company: casa.empresa,
      p_branch: casa.centro,
      p_fecha: hoy,
    })
  const [{ hoy } = { hoy: '' }] = await consultar<{ hoy: string }>(
    'select privado.jornada($1)::text as hoy',
    casa.centro,
  )
  const antes = await control()
  const desde = async () => {
    const ahora = await control()
    return ['anulados', 'anulados_monto', 'cortesias_caja_monto'].map(
      (c) => (ahora[c] ?? 0) - (antes[c] ?? 0),
    )
  }
  const cocinada = await pedir([tacos(3)], paraLlevar)
  await local.llamar('cajero', 'cancelar_pedido', { p_order_id: cocinada.id, p_motivo: 'No vino' })
  expect(await desde()).toEqual([3, 300, 0])

  const regalada = await pedir([tacos(5)], paraLlevar)
  await anular(regalada.lineas[0], 1)
  const conPin = () => local.llamar('cajero', 'check_void_pin', { p_branch: casa.centro, p_pin: casa.pin })
  // No gift by its name, and all but a tenth of the price is gone.
  const regalar = () =>
    local.llamar('cajero', 'cobrar_cuenta', {
      p_order_ids: [regalada.id],
      p_pagos: [{ metodo: 'efectivo', monto: 40 }],
      p_session_id: caja,
      p_clave: crypto.randomUUID(),
      p_descuento: 360,
      p_descuento_tipo: 'percentage',
      p_descuento_motivo: 'Promoción especial',
      // It was paid weeks ago, says the till.
      p_paid_at: new Date(Date.now() - 20 * 86_400_000).toISOString(),
    })
  await conPin()
  // What the manager allowed was a void, which the till's queue brings.
  const otra = await pedir([tacos(2)], paraLlevar)
  await local.llamar('cajero', 'void_order_item_offline', {
    p_op_id: crypto.randomUUID(),
    p_item_id: otra.lineas[0],
    p_pin: casa.pin,
    p_reason: 'Error',
    p_cantidad: 1,
    p_client_ts: new Date().toISOString(),
  })
  // The PIN entered before the queued void does not cover the charge after it, so it has to be
  // entered again.
  await expect(regalar()).rejects.toThrow('autoriza un encargado')
  await conPin()
  await regalar()
  // The date that the till sent lies 20 days back, but the payment is not dated before its cash
  // session was opened.
  expect(
    await consultar(
      `select paid_at >= opened_at as con_la_caja from orders o join cash_register_sessions s on s.id = cash_session_id
       where o.id = $1`,
      regalada.id,
    ),
  ).toEqual([{ con_la_caja: true }])
  // Three cancelled, one voided from this account and one through the queue make 5 dishes and 500.
  // Deleting the sale then adds its four tacos but only the 40 that was paid, because the other
  // 360 already stands as given away.
  expect(await desde()).toEqual([5, 500, 360])
  await local.llamar('admin', 'eliminar_venta', { p_order_ids: [regalada.id], p_justificacion: 'Duplicada' })
  expect(await desde()).toEqual([9, 540, 360])
  expect(
    await consultar('select distinct quien from privado.sin_venta where order_id = $1', cocinada.id),
  ).toEqual([{ quien: local.cuentas.cajero }])
  expect(
    await consultar(
      'select justification from deleted_sales_audit where order_ids = array[$1::uuid]',
      regalada.id,
    ),
  ).toEqual([
    { justification: expect.stringMatching(/Duplicada · Antes se anularon .* · Se habían descontado .*360/) },
  ])
})
