/*
 * Checks how accounts are charged against a real database: the server function cobrar_cuenta is
 * called as a given person, and the rows it leaves behind are then read with plain SQL. Most tests
 * place orders through pedir, settle them through cobrar and compare orders, payments, table,
 * stock or drawer. They share one restaurant and one set of open drawers, so what a test leaves
 * behind, above all an unpaid order at the table, is there for the next one. Races are run several
 * times over, since a single round might happen to fall in the harmless order.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

interface Cobro {
  readonly cobrado: number
  readonly metodo: string
  readonly pagos: readonly { metodo: string; monto: number }[]
  readonly repetido: boolean
}

/**
 * Both are filled before the first test. Somebody without an entry in the map, such as the waiter,
 * has no drawer of his own.
 */
let local: Taqueria
const cajas = new Map<Persona, string>()
beforeAll(async () => {
  local = await abrirTaqueria()
  for (const quien of ['admin', 'cajero', 'otroCajero'] as const)
    cajas.set(quien, await local.abrirCaja(quien))
})
afterAll(() => local.cerrar())

/**
 * Goes straight to the database and not through a person's session, so it serves both to look at
 * results and to set up rows that the ordinary calls would not write.
 */
const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

/**
 * Spread into an order to place it at the one table that these tests share.
 */
const enMesa = { p_tipo: 'mesa', p_table_id: casa.mesa }
/** Orders so many tacos, to take away unless told otherwise. */
async function pedir(tacos: number, mas: object = {}): Promise<string> {
  // The key is new on each call, so two equal orders are two orders. What the caller passes comes
  // last and replaces the defaults, the order type and the key included.
  const pedido = await local.llamar<{ order_id: string }>('admin', 'crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_clave: crypto.randomUUID(),
    p_items: [{ product_id: casa.taco, quantity: tacos }],
    ...mas,
  })
  return pedido.order_id
}
/**
 * A plain number means that much in cash; a list gives the ways to pay as they are. The session is
 * the person's own drawer, or null without one, and the key is new each time, so a second call is
 * a second attempt and not a repetition. A test that wants another drawer or a fixed key passes it
 * last.
 */
const cobrar = (quien: Persona, p_order_ids: string[], pagado: number | object[], mas = {}) =>
  local.llamar<Cobro>(quien, 'cobrar_cuenta', {
    p_order_ids,
    p_pagos: typeof pagado === 'number' ? [{ metodo: 'efectivo', monto: pagado }] : pagado,
    p_session_id: cajas.get(quien) ?? null,
    p_clave: crypto.randomUUID(),
    ...mas,
  })
/**
 * Amounts come back as text with two decimals, which is why the tests compare with '20.00' and not
 * with 20.
 */
const pedido = async (id: string) =>
  (await consultar<Record<string, unknown>>('select * from orders where id = $1', id))[0]
const estadoDeMesa = () => consultar('select status from restaurant_tables where id = $1', casa.mesa)

test('a transfer that nobody could confirm without network is told to the managers', async () => {
  // The charge itself goes through; the offline mark on the transfer is what leaves a row among
  // the conflicts. The pattern wants the amount at the start of the message and the reference
  // somewhere after it.
  const id = await pedir(1)
  await cobrar(
    'cajero',
    [id],
    [{ metodo: 'transferencia', monto: 100, referencia: 'SPEI-77', offline: true }],
  )
  expect(await consultar(`select error from conflictos_sync where payload ->> 'order_id' = $1`, id)).toEqual([
    { error: expect.stringMatching(/^Transferencia de \$100.00 .*SPEI-77/) },
  ])
})

test('a table is charged as one: paid in two ways, freed, and its tortillas are gone', async () => {
  // Two and three tacos at 100 make 200 and 300. The discount is 50 in money although its type
  // says percentage, so 500 - 50 + 67.5 = 517.5 is owed, just what the two payments add up to.
  // Discount and tip are shared out by the size of each order: two fifths, 20 and 27, fall to the
  // first, and 30 of the discount to the second.
  const ids = [await pedir(2, enMesa), await pedir(3, enMesa)]
  const cuenta = {
    p_descuento: 50,
    p_descuento_tipo: 'percentage',
    p_descuento_motivo: 'Cliente frecuente',
    p_propina: 67.5,
  }
  const pagos = [
    { metodo: 'efectivo', monto: 300 },
    { metodo: 'tarjeta', monto: 217.5, referencia: ' 8841 ' },
  ]
  // Read once the orders are in, so the difference at the end is what the charge itself took: five
  // tacos at 2.5 are 12.5.
  const antes = await existencia()
  expect(await cobrar('cajero', ids, pagos, cuenta)).toMatchObject({
    cobrado: 517.5,
    metodo: 'mixto',
    repetido: false,
  })
  expect(await Promise.all(ids.map(pedido))).toMatchObject([
    { status: 'pagado', discount_amount: '20.00', tips: '27.00', payment_method: 'mixto' },
    { discount_amount: '30.00', discount_reason: 'Cliente frecuente', cash_session_id: cajas.get('cajero') },
  ])
  // A payment may be split over both orders, so the rows are added up by way and reference before
  // they are compared. The reference was sent with spaces around it and must be stored without
  // them.
  expect(
    await consultar(
      'select metodo, sum(monto) as monto, referencia from order_payments where order_id = any ($1) group by 1, 3 order by 1',
      ids,
    ),
  ).toEqual([
    { metodo: 'efectivo', monto: '300.00', referencia: null },
    { metodo: 'tarjeta', monto: '217.50', referencia: '8841' },
  ])
  expect(await estadoDeMesa()).toEqual([{ status: 'libre' }])
  expect(antes - (await existencia())).toBe(12.5)
})

/**
 * The cast makes the driver hand over a number that can be subtracted, where a numeric would come
 * as text. Without a stock row it counts as 0.
 */
async function existencia(): Promise<number> {
  const [fila] = await consultar<{ hay: number }>(
    'select current_stock::float8 as hay from branch_stock where ingredient_id = $1',
    casa.tortilla,
  )
  return fila?.hay ?? 0
}

test('however an account is put together and paid, every order adds up to the cent', async () => {
  // The seed fixes the whole run. A failure names it, and setting SEMILLA to the same value brings
  // back the same accounts.
  const semilla = Number(process.env.SEMILLA ?? 1)
  let azar = semilla
  // Both ends are included. With seed 1 the first step gives 48272, so entre(1, 5) is 1 + 48272 %
  // 5 = 3 and the first account has three orders. The product stays far below the largest exact
  // integer, so no digits are lost.
  const entre = (desde: number, hasta: number) => {
    azar = (azar * 48_271 + 1) % 2_147_483_647
    return desde + (azar % (hasta - desde + 1))
  }
  for (let vuelta = 0; vuelta < 60; vuelta++) {
    // Everything is reckoned in whole cents until it is sent, so the expected values carry no
    // rounding of their own. An order may well come to 0.
    const totales = Array.from({ length: entre(1, 5) }, () => entre(0, 60_000))
    const total = totales.reduce((suma, uno) => suma + uno, 0)
    // A first draw of 0 means none at all, which makes accounts without discount or tip common:
    // about one in four and one in three. The discount may reach the whole total, but never passes
    // it.
    const [descuento, propina] = [entre(0, 3) && entre(0, total), entre(0, 2) && entre(0, 9_999)]
    const debido = total - descuento + propina
    // Up to four ways to pay, and now and then the cent by which a split may miss.
    const cortes = [0, ...Array.from({ length: entre(0, 3) }, () => entre(0, debido)), debido].sort(
      (a, b) => a - b,
    )
    // The gaps between neighbouring cuts are the payments: cuts at 0, 300 and 1000 give 300 and
    // 700. Since the cuts are sorted, no part is negative and together they make exactly what is
    // owed; two equal cuts give a payment of 0.
    const partes = cortes.slice(1).map((corte, i) => corte - (cortes[i] ?? 0))
    // Now and then the guests hand over one cent more than is owed. The checks below still expect
    // the exact debt, both in the answer and in the stored payments.
    partes[0] = (partes[0] ?? 0) + entre(0, 1)
    // Written directly so that an order can have any total, which no number of tacos would give.
    // Dividing by 100.0 keeps the cents that an integer division would drop.
    const filas = await consultar<{ id: string }>(
      `insert into orders (branch_id, order_type, total) select $1, 'pickup', t / 100.0 from unnest($2::int[]) t returning id`,
      casa.centro,
      totales,
    )
    const ids = filas.map(({ id }) => id)
    // Each part takes the next way, so there must be at least as many ways as parts, which are
    // four at most.
    const formas = ['tarjeta', 'efectivo', 'transferencia', 'app']
    const cobro = await cobrar(
      'admin',
      ids,
      partes.map((monto, i) => ({ metodo: formas[i], monto: monto / 100 })),
      { p_descuento: descuento / 100, p_descuento_tipo: 'fixed', p_propina: propina / 100 },
    )
    expect(cobro.cobrado, `seed ${semilla}, account ${vuelta}`).toBe(debido / 100)
    // The sums show that nothing is lost over the account; the two bool_and columns look at each
    // order by itself. An order must be paid exactly its total less discount plus tip, and its
    // discount may not exceed its own total. The coalesce gives 0 for an order without payments,
    // so that it is still compared and not passed over as null.
    const [cuadre] = await consultar(
      `select sum(discount_amount * 100)::int as descuento, sum(tips * 100)::int as propina,
         sum(pagado * 100)::int as pagado, bool_and(pagado = total - discount_amount + tips) as cuadran,
         bool_and(discount_amount <= total) as alcanza
       from orders cross join lateral (
         select coalesce(sum(monto), 0) as pagado from order_payments where order_id = orders.id) p
       where id = any ($1)`,
      ids,
    )
    const cuadrado = { descuento, propina, pagado: debido, cuadran: true, alcanza: true }
    expect(cuadre, `seed ${semilla}, account ${vuelta}`).toEqual(cuadrado)
  }
})

describe('an account is charged once', () => {
  test('under one key, which the next guests of the table may bring again', async () => {
    // Three calls with one key run at once: one charges and the other two get its answer marked as
    // repeated. The same key with a different order is a new charge, so the key alone does not
    // make a repetition.
    const p_clave = 'cobro-1'
    const id = await pedir(1)
    const respuestas = await Promise.all([1, 2, 3].map(() => cobrar('cajero', [id], 100, { p_clave })))
    expect(respuestas.map((una) => una.repetido).sort()).toEqual([false, true, true])
    expect(await cobrar('cajero', [await pedir(2)], 200, { p_clave })).toMatchObject({ repetido: false })
  })

  test('by two tills at the same moment', async () => {
    for (let vuelta = 0; vuelta < 8; vuelta++) {
      const id = await pedir(1)
      // Each call has its own key, so neither may pass as a repetition of the other: one must win
      // and the other be refused. allSettled keeps both outcomes, whichever comes first, and
      // sorting them makes the winner irrelevant.
      const intentos = await Promise.allSettled([
        cobrar('cajero', [id], 100),
        cobrar('otroCajero', [id], 100),
      ])
      expect(intentos.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
      expect(intentos).toContainEqual({
        status: 'rejected',
        reason: expect.objectContaining({ message: 'La cuenta ya se cobró' }),
      })
      expect(await consultar('select monto from order_payments where order_id = $1', id)).toEqual([
        { monto: '100.00' },
      ])
    }
  })

  test('and not for less than a round that comes meanwhile', async () => {
    for (let vuelta = 0; vuelta < 8; vuelta++) {
      const id = await pedir(1)
      // Both ends are right as long as they agree. If the charge comes first, the order is closed
      // at 100 and the round is refused; if the round does, the total is 200 and the 100 offered
      // no longer settle it.
      const [cobro, ronda] = await Promise.allSettled([
        cobrar('cajero', [id], 100),
        pedir(1, { p_order_id: id }),
      ])
      if (cobro.status === 'fulfilled') expect(ronda).toMatchObject({ reason: { message: /pagado/ } })
      else expect(cobro.reason.message).toBe('El total de la cuenta cambió')
      expect(await pedido(id)).toMatchObject(
        cobro.status === 'fulfilled'
          ? { status: 'pagado', total: '100.00' }
          : { status: 'pendiente', total: '200.00' },
      )
    }
  })

  test('and its table is not free for those who have just ordered at it', async () => {
    // Takes every earlier order off the table, so that only those placed here decide whether it is
    // free.
    await consultar('update orders set table_id = null')
    for (let vuelta = 0; vuelta < 10; vuelta++) {
      const id = await pedir(1, enMesa)
      // A refused charge is turned into its message. Otherwise it would reject the whole pair and
      // the id of the new order would be lost.
      const [siguiente, cobro] = await Promise.all([
        pedir(1, enMesa),
        cobrar('cajero', [id], 100).catch((causa: Error) => causa.message),
      ])
      // Holds in either case, since at least the new order is still unpaid.
      expect(await estadoDeMesa()).toEqual([{ status: 'ocupada' }])
      // What had come before the charge belongs to the account, and is paid with it.
      if (typeof cobro === 'string') expect(cobro).toContain('cambió')
      // After a refusal both orders are open and 200 are due; after a successful charge only the
      // newer one, and 100. Only when that is settled may the table be free.
      const faltan = typeof cobro === 'string' ? [id, siguiente] : [siguiente]
      await cobrar('cajero', faltan, faltan.length * 100)
      expect(await estadoDeMesa()).toEqual([{ status: 'libre' }])
    }
  })

  test('with all that its table has ordered, unless the guests have paid without network and are gone', async () => {
    const [visto, otro] = [await pedir(1, enMesa), await pedir(2, enMesa)]
    // Charging one order while the table has another is refused, and the hint lets the caller tell
    // this refusal from others. The same call with the time of payment goes through and leaves the
    // other order pending.
    await expect(cobrar('cajero', [visto], 100)).rejects.toMatchObject({ hint: 'cuenta_cambiada' })
    await cobrar('cajero', [visto], 100, { p_paid_at: new Date().toISOString() })
    expect([await pedido(visto), await pedido(otro)]).toMatchObject([
      { status: 'pagado' },
      { status: 'pendiente' },
    ])
    // Settles the rest, so that no pending order stays at the table for later tests that charge it
    // whole.
    await cobrar('cajero', [otro], 200)
  })

  test('while others sell the same dishes', async () => {
    // Twelve orders of one taco are charged at once from two drawers, all drawing on the same
    // stock row. 12 x 2.5 = 30 must be missing; a lost update would leave less missing.
    const antes = await existencia()
    const ids = await Promise.all(Array.from({ length: 12 }, () => pedir(1, {})))
    await Promise.all(ids.map((id, i) => cobrar(i % 2 ? 'cajero' : 'otroCajero', [id], 100)))
    expect(antes - (await existencia())).toBe(30)
  })
})

test('a table is moved while it is charged, and neither waits for the other for ever', async () => {
  // The waiter moves orders by updating them under his own session, not through a server function.
  // Only pending ones are moved, so what has just been charged stays where it was.
  const mesero = local.servidor.cliente(await local.servidor.token(local.cuentas.mesero))
  const mover = (desde: string, hasta: string) =>
    mesero
      .from('orders')
      .update({ table_id: hasta })
      .eq('table_id', desde)
      .eq('status', 'pendiente')
      .select('id')
  for (let vuelta = 0; vuelta < 10; vuelta++) {
    // Stored in another order than that of their ids, as they come in real life.
    const ids = Array.from({ length: 8 }, () => crypto.randomUUID())
      .sort()
      .reverse()
    for (const p_nuevo_order_id of ids) {
      await pedir(1, { p_tipo: 'mesa', p_table_id: casa.mesa, p_nuevo_order_id })
    }
    const [uno, otro] = await Promise.all([
      mover(casa.mesa, casa.otraMesa),
      mover(casa.mesa, casa.otraMesa),
      cobrar('cajero', ids, 800),
    ])
    // The client hands back a failed update as a value and does not throw, so it has to be looked
    // at here. A failed charge would already have rejected the Promise.all. A move that finds
    // nothing left to move is no error.
    expect([uno.error, otro.error]).toEqual([null, null])
  }
})

// Each case is its name, the attempt and a piece of the expected message. The attempts are
// functions because the table is built before beforeAll has run, when there is neither a
// restaurant nor an open drawer.
test.each<[string, () => Promise<unknown>, string]>([
  ['from a drawer that is not open', async () => cobrar('mesero', [await pedir(1)], 100), 'Abre la caja'],
  [
    "from somebody else's drawer",
    async () => cobrar('cajero', [await pedir(1)], 100, { p_session_id: cajas.get('admin') }),
    'Abre la caja',
  ],
  ['when an order is gone', () => cobrar('cajero', [crypto.randomUUID()], 100), 'ya no existe'],
  [
    'in a way that does not exist',
    async () => cobrar('cajero', [await pedir(1)], [{ metodo: 'fiado', monto: 100 }]),
    'formas de pago',
  ],
  [
    'as paid online when nobody has',
    async () => cobrar('cajero', [await pedir(1)], []),
    'elige cómo se paga',
  ],
  [
    'at a quarter off without a manager',
    async () => cobrar('cajero', [await pedir(1)], 75, { p_descuento: 25 }),
    'autoriza un encargado',
  ],
])('nothing is charged %s', async (_, intento, motivo) => {
  await expect(intento()).rejects.toThrow(motivo)
})

test('a discount that the order came with is charged as it was agreed', async () => {
  // The same cashier who may not take a quarter off may charge this half, because the order
  // already carries it with the same reason. The order holds it as a percentage and the charge
  // sends it as a fixed 50, which on 100 is the same.
  const id = await pedir(1, {
    p_descuento: 50,
    p_descuento_tipo: 'percentage',
    p_descuento_motivo: 'Descuento 50 %: Vecino',
  })
  await cobrar('cajero', [id], 50, {
    p_descuento: 50,
    p_descuento_tipo: 'fixed',
    p_descuento_motivo: 'Descuento 50 %: Vecino',
  })
  expect(await pedido(id)).toMatchObject({
    discount_amount: '50.00',
    discount_reason: 'Descuento 50 %: Vecino',
  })
})

// Sale is 950 - 50 = 900 and the tip 100, so 1000 came in. Paid in two ways, 600 and 400, both are
// split 60 to 40: 540 and 60, 360 and 40. The other cases have the same two payment rows, yet give
// one line under the order's own way, or tarjeta_web when it was paid online.
test.each([
  ['in two ways', { payment_method: 'mixto' }, ['efectivo 540 60 600', 'tarjeta 360 40 400']],
  ['in one', { payment_method: 'app' }, ['app 900 100 1000']],
  ['online', { payment_method: 'mixto', paid_online: true }, ['tarjeta_web 900 100 1000']],
  ['in a way that nobody wrote down', {}, ['sin método 900 100 1000']],
])('an order paid %s tells by way what was sale, tip and both', async (_, como, partes) => {
  // Written with the service key and without cobrar_cuenta, so that order and payments can
  // disagree as the cases need.
  const servicio = local.servidor.cliente(local.servidor.claves.servicio)
  const vendido = {
    branch_id: casa.centro,
    order_type: 'dine_in',
    total: 950,
    discount_amount: 50,
    tips: 100,
  }
  const pagado = { status: 'pagado', paid_at: new Date().toISOString() }
  const orden = await servicio
    .from('orders')
    .insert({ ...vendido, ...pagado, ...como })
    .select('id')
    .single()
  const order_id = orden.data?.id
  await servicio.from('order_payments').insert([
    { order_id, metodo: 'efectivo', monto: 600 },
    { order_id, metodo: 'tarjeta', monto: 400 },
  ])
  // Reads under the person's own session, because who is asking matters: the neighbour gets an
  // empty list, not an error. Sorting by way makes the lines comparable.
  const ver = async (quien: Persona) => {
    const cliente = local.servidor.cliente(await local.servidor.token(local.cuentas[quien]))
    const { data } = await cliente.from('pagos_de_pedidos').select().eq('order_id', order_id).order('metodo')
    return data?.map(({ metodo, venta, propina, cobrado }) => `${metodo} ${venta} ${propina} ${cobrado}`)
  }
  expect(await ver('encargado')).toEqual(partes)
  expect(await ver('vecino')).toEqual([])
})

test('what was paid online is closed without a payment at the till', async () => {
  // 200 less 30 are 170 already paid online. Closing the order takes nothing at the till, so the
  // answer says 0 and no payments, but a tarjeta_web row for the 170 is written.
  const [fila] = await consultar<{ id: string }>(
    `insert into orders (branch_id, order_type, source, total, discount_amount, discount_reason, paid_online)
     values ($1, 'pickup', 'web', 200, 30, '3 x $99', true) returning id`,
    casa.centro,
  )
  const id = fila?.id ?? ''
  await expect(pedir(1, { p_order_id: id })).rejects.toThrow('ya está pagado')
  expect(await cobrar('cajero', [id], [])).toMatchObject({ cobrado: 0, pagos: [] })
  expect(await pedido(id)).toMatchObject({
    status: 'pagado',
    payment_method: 'tarjeta_web',
    discount_reason: '3 x $99',
  })
  // Another till closes it too, whose cashier has not heard of it.
  expect(await cobrar('otroCajero', [id], [])).toMatchObject({ cobrado: 0, repetido: true })
  // Still a single row after two closings. The second came with another key and from another
  // drawer, and was answered as a repetition instead of being refused like a second cash charge.
  expect(await consultar('select metodo, monto from order_payments where order_id = $1', id)).toEqual([
    { metodo: 'tarjeta_web', monto: '170.00' },
  ])
})

test('a charge made without network counts for the shift in which it was made', async () => {
  // A shift that ran from three hours ago to one hour ago, opened with 500 and counted at 600: the
  // 100 over are the charge that has not arrived yet.
  const [caja] = await consultar<{ id: string }>(
    `insert into cash_register_sessions (user_id, branch_id, opening_balance, status, opened_at, closed_at, actual_cash)
     values ($1, $2, 500, 'closed', now() - interval '3 hours', now() - interval '1 hour', 600) returning id`,
    local.cuentas.cajero,
    casa.centro,
  )
  const hace = (horas: number) => new Date(Date.now() - horas * 3_600_000).toISOString()
  const id = await pedir(1, { p_offline: true, p_creado_en: hace(2.5) })
  const mas = { p_session_id: caja?.id }
  // Without a time of payment the closed drawer is refused, and so it is with one of half an hour
  // ago, after the closing. Two hours ago lies within the shift.
  await expect(cobrar('cajero', [id], 100, mas)).rejects.toThrow('ya se cerró')
  await expect(cobrar('cajero', [id], 100, { ...mas, p_paid_at: hace(0.5) })).rejects.toThrow('ya se cerró')
  const p_paid_at = hace(2)
  // What is sold today belongs to today's drawer, which alone holds its money.
  const rechazos = [[await pedir(1)], [id, await pedir(1)]]
  // One order of today is enough to refuse the whole account, even next to the one that does
  // belong to the shift.
  for (const ids of rechazos) {
    await expect(cobrar('cajero', ids, ids.length * 100, { ...mas, p_paid_at })).rejects.toThrow(
      'ya se cerró',
    )
  }
  await cobrar('cajero', [id], 100, { ...mas, p_paid_at })
  expect(await pedido(id)).toMatchObject({ cash_session_id: caja?.id, paid_at: new Date(p_paid_at) })
  const cuadre = 'select expected_cash, discrepancy from cash_register_sessions where id = $1'
  // The charge reaches the closed shift's figures: 500 + 100 = 600 expected, which matches what
  // was counted, so nothing is missing.
  expect(await consultar(cuadre, caja?.id)).toEqual([{ expected_cash: '600.00', discrepancy: '0.00' }])
})

// Both tests use one member, and the second starts from the 215 that the first leaves, so they
// must run in this order.
describe('a member of the club', () => {
  let socio: string
  beforeAll(async () => {
    const [fila] = await consultar<{ id: string }>(
      `with k as (insert into customers (company_id, name, phone) values ($1, 'Ana', '5512345678') returning id, company_id),
         m as (insert into club_miembros select id, company_id, 'A1' from k)
       select id from k`,
      casa.empresa,
    )
    socio = fila?.id ?? ''
    // The balance is not stored as a figure here but is the sum of the movements, so a bonus of
    // 300 is enough to start with.
    await consultar(
      `insert into club_movimientos (company_id, customer_id, tipo, monto) values ($1, $2, 'bono', 300)`,
      casa.empresa,
      socio,
    )
    await consultar('update club_config set pct_dias = 5 where company_id = $1', casa.empresa)
  })
  const saldo = async () =>
    (
      await consultar<{ hay: number }>(
        'select sum(monto)::float8 as hay from club_movimientos where customer_id = $1',
        socio,
      )
    )[0]?.hay
  // Writes an authorization for exactly this amount; its id goes with the charge, which can use it
  // only once.
  const autorizar = async (monto: number) =>
    (
      await consultar<{ id: string }>(
        'insert into privado.autorizaciones_del_club (customer_id, monto) values ($1, $2) returning id',
        socio,
        monto,
      )
    )[0]?.id

  test('pays with balance once, and earns on the rest', async () => {
    // Of 400, 100 are paid with balance and 300 in cash. The balance becomes 300 - 100 + 15 = 215,
    // the 15 being 5 % of the cash part.
    const id = await pedir(4)
    const mas = { p_club: 100, p_club_autorizacion: await autorizar(100) }
    const cobro = await cobrar('cajero', [id], 300, mas)
    expect(cobro.cobrado).toBe(300)
    expect(await pedido(id)).toMatchObject({
      customer_id: socio,
      club_usado: '100.00',
      discount_amount: '100.00',
      discount_reason: 'Saldo de lealtad',
    })
    expect(await saldo()).toBe(215)
    await expect(cobrar('cajero', [await pedir(4)], 300, mas)).rejects.toThrow('pide otro código')
    // The delivery is not paid with balance.
    const lejos = await pedir(1, { p_tipo: 'domicilio' })
    // The balance of 215 would cover 140, so the refusal is not for lack of it: the taco alone is
    // 100. Nothing may be taken from the balance when the charge fails.
    const todo = { p_club: 140, p_club_autorizacion: await autorizar(140) }
    await expect(cobrar('cajero', [lejos], 0, todo)).rejects.toThrow('cambió')
    expect(await saldo()).toBe(215)
  })

  test('earns nothing with a discount, and loses a balance that had expired', async () => {
    const cliente = { p_cliente: { id: socio, nombre: 'Ana' } }
    // Carries a discount of 10, so the 90 paid earn nothing and the balance stays at 215.
    await cobrar('cajero', [await pedir(1, cliente)], 90, { p_descuento: 10, p_descuento_tipo: 'fixed' })
    expect(await saldo()).toBe(215)
    // Payments, movements and membership are all set back together, so that nothing recent is left
    // to keep the balance alive. The next charge then leaves only its own 5 % of 100, and the old
    // 215 are gone.
    await consultar(`update orders set paid_at = paid_at - interval '100 days' where customer_id = $1`, socio)
    await consultar(
      `update club_movimientos set created_at = created_at - interval '100 days' where customer_id = $1`,
      socio,
    )
    await consultar(
      `update club_miembros set created_at = created_at - interval '100 days' where customer_id = $1`,
      socio,
    )
    await cobrar('cajero', [await pedir(1, cliente)], 100)
    expect(await saldo()).toBe(5)
  })
})
