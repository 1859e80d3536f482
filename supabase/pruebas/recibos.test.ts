/*
 * Sends expenses with a photo through the whole path, from upload to stock, with a small local
 * HTTP server in the place of the AI that reads receipts. `comprar` puts the wanted answer into
 * `recibo`, uploads, has the receipt read, and returns the lines that came of it. The tests then
 * resolve those lines as staff would, and look at the stock and the costs. Stock, ingredients and
 * what was learned about a supplier stay in the shared database, so the tests need their order,
 * and the numbers in one build on the steps before it.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pausa } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

let local: Taqueria
/** What stands on every receipt, and what the reader was sent. */
let recibo: object = {}
/**
 * Grows by one with each receipt read and is not emptied. The first test compares the whole list
 * after its first purchase, so no receipt may be read before that.
 */
const enviados: string[] = []
/**
 * Answers in the shape of a chat completion, whose content is itself a string of JSON. That is why
 * `recibo` is turned into JSON twice.
 */
const lector = createServer(async (peticion, respuesta) => {
  const trozos: Buffer[] = []
  for await (const trozo of peticion) trozos.push(trozo as Buffer)
  // Reaches for the image at the one place where it is expected, the second part of the second
  // message; a request of another shape would throw here.
  enviados.push(JSON.parse(Buffer.concat(trozos).toString()).messages[1].content[1].image_url.url)
  respuesta.end(JSON.stringify({ choices: [{ message: { content: JSON.stringify(recibo) } }] }))
})

beforeAll(async () => {
  // Port 0 lets the system pick a free one, which is known only once the server listens. The
  // address can therefore not be set any earlier, and it is set before the tested server opens.
  await new Promise<void>((listo) => lector.listen(0, '127.0.0.1', listo))
  process.env.IA_URL = `http://127.0.0.1:${(lector.address() as AddressInfo).port}/`
  local = await abrirTaqueria()
})
afterAll(async () => {
  delete process.env.IA_URL
  await local.cerrar()
  await new Promise((listo) => lector.close(listo))
})

const consultar = <Fila = Record<string, unknown>>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

/** An expense of the branch whose photo was read; gives its lines. */
async function comprar(nombre: string, partidas: object[], proveedor = 'Abarrotes Lupita') {
  // The reader answers with whatever stands here when it is asked, so two purchases must not run
  // at the same time.
  recibo = { proveedor, partidas }
  const { servidor, cuentas } = local
  const admin = servidor.cliente(await servidor.token(cuentas.admin))
  const ruta = `${casa.empresa}/gastos/${crypto.randomUUID()}.png`
  // The contents are just the four letters `GIF8`, which the first test finds again in base64 as
  // `R0lGOA==`, under the type given here.
  await admin.storage.from('expense-evidence').upload(ruta, new Blob(['GIF8'], { type: 'image/png' }))
  // The function that reads the receipt is given the id of the expense and nothing else, so the
  // path of the photo must already be in the row.
  const { data } = await admin
    .from('expenses')
    .insert({
      branch_id: casa.centro,
      name: nombre,
      amount: 10,
      expense_date: '2027-01-01',
      evidence_url: ruta,
    })
    .select('id')
    .single()
    .throwOnError()
  const { data: leido } = await admin.functions.invoke('leer-recibo', { body: { expense_id: data.id } })
  expect(leido).toEqual({ leido: true })
  return partidasDe(data.id)
}
/**
 * Ordered by line number, because the tests take the lines apart by position. The cast to float
 * makes the quantity arrive as a number.
 */
const partidasDe = (gasto: string) =>
  consultar<{
    id: string
    description: string
    status: string
    stock_quantity: number | null
    suggestion: object
  }>(
    `select id, description, status, stock_quantity::float, suggestion from expense_items
     where expense_id = $1 order by line_no`,
    gasto,
  )

const aplicar = (p_item: string | undefined, p_qty: number, mas: object) =>
  local.llamar('admin', 'aplicar_partida_gasto', { p_company: casa.empresa, p_item, p_qty, ...mas })
/**
 * What is in stock by ingredient name. Ingredients at zero are left out, so `toEqual` on the
 * result also proves that nothing else has entered.
 */
const existencias = async () =>
  Object.fromEntries(
    (
      await consultar<{ name: string; hay: number }>(
        `select g.name, s.current_stock::float as hay from branch_stock s join ingredients g on g.id = s.ingredient_id
         where s.current_stock <> 0 order by 1`,
      )
    ).map(({ name, hay }) => [name, hay]),
  )

test('what was resolved once enters the stock by itself the next time that the same supplier brings it', async () => {
  const cebolla = { descripcion: 'CEBOLLA BLANCA', cantidad: 2, unidad: 'Kg.', importe: 48.5 }
  const aceite = { descripcion: 'Aceite 1 L', cantidad: 3, unidad: 'pza', importe: 'ilegible' }
  const bolsa = { descripcion: 'Bolsa', cantidad: null, unidad: null, importe: 2 }
  // The fourth line has a blank description and makes no line, so three come back. The amount that
  // cannot be read costs the second line nothing but the amount.
  const partidas = await comprar('Despensa', [cebolla, aceite, bolsa, { descripcion: ' ' }])
  expect(enviados).toEqual(['data:image/png;base64,R0lGOA=='])
  // Nothing enters by itself the first time. The onion exists already and is counted in grams, so
  // 2 Kg. becomes 2000; the oil is unknown and gets just a name and a unit, and without a quantity
  // none is suggested.
  expect(partidas.map(({ status, suggestion }) => [status, suggestion])).toEqual([
    [
      'pendiente',
      {
        ingrediente: 'Cebolla',
        nombre_sugerido: 'CEBOLLA BLANCA',
        unidad_sugerida: 'g',
        cantidad_inventario: 2000,
      },
    ],
    ['pendiente', { nombre_sugerido: 'Aceite 1 L', unidad_sugerida: 'pza', cantidad_inventario: 3 }],
    ['pendiente', { nombre_sugerido: 'Bolsa' }],
  ])

  // The onion keeps its own unit: `pza` is sent along, and the answer still says `g`.
  const [fila] = await consultar<{ id: string }>("select id from ingredients where name = 'Cebolla'")
  const conCebolla = { p_ingredient: fila?.id, p_nuevo_nombre: null, p_nueva_unidad: 'pza' }
  // Pressed on two screens at once, or again because the answer got lost: it enters once.
  const entrada = { ingrediente: 'Cebolla', unidad: 'g', creado: false }
  // 1900 and not the suggested 2000, so that it can be seen below which of the two is remembered.
  // Both calls get the same answer, and the stock further down shows 1900, not 3800.
  expect(await Promise.all([1, 2].map(() => aplicar(partidas[0]?.id, 1900, conCebolla)))).toEqual([
    entrada,
    entrada,
  ])
  // The same line with another quantity is no repetition of the first press, so it is refused.
  await expect(aplicar(partidas[0]?.id, 1000, conCebolla)).rejects.toThrow('Esta partida ya se resolvió')
  // Somebody else did not add to it.
  await consultar("update user_roles set role = 'co_admin' where user_id = $1", local.cuentas.encargado)
  const deOtro = { p_company: casa.empresa, p_item: partidas[0]?.id, p_qty: 1900, ...conCebolla }
  await expect(local.llamar('encargado', 'aplicar_partida_gasto', deOtro)).rejects.toThrow(
    'Esta partida ya se resolvió',
  )
  const nuevo = { p_ingredient: null, p_nuevo_nombre: ' Aceite ', p_nueva_unidad: 'ml' }
  // A quantity of zero is refused and leaves the line open, so the next call can still resolve it.
  // The spaces around the new name are dropped.
  await expect(aplicar(partidas[1]?.id, 0, nuevo)).rejects.toThrow('Revisa las cantidades')
  expect(await aplicar(partidas[1]?.id, 3000, nuevo)).toEqual({
    ingrediente: 'Aceite',
    unidad: 'ml',
    creado: true,
  })
  await consultar("update expense_items set status = 'ignorado' where id = $1", partidas[2]?.id)
  expect(await existencias()).toEqual({ Aceite: 3000, Cebolla: 1900 })

  // The supplier is written in other capitals and still counts as the same.
  const otra = await comprar(
    'Despensa otra vez',
    [{ ...cebolla, cantidad: 4 }, aceite, bolsa],
    'ABARROTES lupita',
  )
  // The ratio is remembered and not the quantity: 2 Kg. were 1900, so 4 are 3800, and 3 bottles
  // are 3000 again.
  expect(otra.map(({ status, stock_quantity }) => [status, stock_quantity])).toEqual([
    ['aplicado', 3800],
    ['aplicado', 3000],
    // Said once, it may have been a wrong press.
    ['pendiente', null],
  ])
  await consultar("update expense_items set status = 'ignorado' where id = $1", otra[2]?.id)
  // The bag has now been ignored twice, and from then on it is ignored without asking.
  expect(await comprar('Bolsas', [bolsa], 'Abarrotes Lupita')).toMatchObject([{ status: 'ignorado' }])
  expect(await existencias()).toEqual({ Aceite: 6000, Cebolla: 5700 })
  // What is written on a piece of paper enters no warehouse unseen.
  const rara = await comprar('Muchas', [
    { ...cebolla, cantidad: 999_999 },
    { ...cebolla, importe: 9000 },
  ])
  expect(rara.map(({ status }) => status)).toEqual(['pendiente', 'pendiente'])
  expect(rara[0]?.suggestion).toMatchObject({ nota: 'La vez pasada fueron 4 Kg.: revisa la cantidad' })
  expect(await existencias()).toEqual({ Aceite: 6000, Cebolla: 5700 })
  // Its cost was put right since: what would enter at a twentieth of it was read in another unit.
  await consultar("update ingredients set cost_per_unit = 20 where name = 'Cebolla'")
  expect(await comprar('Otra unidad', [cebolla])).toMatchObject([{ status: 'pendiente' }])
  const deCentral = await comprar('Mercado', [cebolla], 'Central')
  expect(deCentral[0]?.status).toBe('pendiente')

  // A receipt that was written down twice is deleted; what was counted since is right as it is.
  const administracion = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
  const [aceiteNuevo] = await consultar<{ id: string }>("select id from ingredients where name = 'Aceite'")
  const conteo = { p_ingredient: aceiteNuevo?.id, p_branch: casa.centro, p_nuevo: 5000 }
  // The count comes after the second purchase, and that decides what the deletion does: the onion
  // goes back from 5700 by 3800 to 1900, while the oil stays at the counted 5000.
  await local.llamar('admin', 'fijar_stock', conteo)
  await administracion.from('expenses').delete().eq('name', 'Despensa otra vez').throwOnError()
  expect(await existencias()).toEqual({ Aceite: 5000, Cebolla: 1900 })
})

test('a first cost reaches what is made of it, and a count tells of litres that were read as millilitres', async () => {
  // The dressing is made of one part of cream and yields two, so it costs half as much per unit as
  // the cream.
  await local.servidor.base.ejecutar(`
    with g as (insert into ingredients (company_id, name, unit, type) values ('${casa.empresa}', 'Crema', 'ml', 'base'),
      ('${casa.empresa}', 'Aderezo', 'ml', 'compound') returning id, name),
    r as (insert into compound_recipes (company_id, result_ingredient_id, result_name, result_unit, yield_quantity)
      select '${casa.empresa}', id, name, 'ml', 2 from g where name = 'Aderezo' returning id)
    insert into compound_recipe_ingredients (company_id, compound_recipe_id, ingredient_id, quantity)
    select '${casa.empresa}', r.id, g.id, 1 from r, g where g.name = 'Crema'`)
  const crema = { descripcion: 'Crema Lala 12 L', cantidad: 1, unidad: 'caja', importe: 600 }
  const [fila] = await consultar<{ id: string }>("select id from ingredients where name = 'Crema'")
  const costos = () =>
    consultar<{ costo: number | null }>(
      "select cost_per_unit::float as costo from ingredients where name in ('Aderezo', 'Crema') order by name",
    )
  const [caja] = await comprar('Crema', [crema])
  // The mistake of the title: 12 are entered for an ingredient counted in millilitres. That makes
  // 600 / 12 = 50 for the cream and 25 for the dressing, which `costos` lists first because it
  // sorts by name.
  await aplicar(caja?.id, 12, { p_ingredient: fila?.id })
  expect(await costos()).toEqual([{ costo: 25 }, { costo: 50 }])
  await consultar("delete from expenses where name = 'Crema'")
  // With its one purchase gone the cream has no known cost, which is null, while the dressing
  // comes out at 0.
  expect(await costos()).toEqual([{ costo: 0 }, { costo: null }])
  const [igual] = await comprar('Crema', [crema])
  await aplicar(igual?.id, 12, { p_ingredient: fila?.id })
  // Counting 12,000 where 12 had entered shows that the ratio was wrong, so the next box waits for
  // an answer and does not enter as 12 again.
  await local.llamar('admin', 'fijar_stock', {
    p_ingredient: fila?.id,
    p_branch: casa.centro,
    p_nuevo: 12_000,
  })
  const [otra] = await comprar('Crema otra vez', [crema])
  expect(otra?.status).toBe('pendiente')
  // Now 600 / 12,000 = 0.05 and half of that for the dressing. This ratio is kept, and the box
  // after it enters as 12,000 by itself.
  await aplicar(otra?.id, 12_000, { p_ingredient: fila?.id })
  expect(await costos()).toEqual([{ costo: 0.025 }, { costo: 0.05 }])
  expect(await comprar('Crema como siempre', [crema])).toMatchObject([{ stock_quantity: 12_000 }])
})

test('what was counted after it was bought does not enter again, and a line that went wrong can be taken back', async () => {
  const limon = { descripcion: 'LIMON COLIMA', cantidad: 5, unidad: 'kg' }
  const fruto = { descripcion: 'TORONJA', cantidad: 0.5, unidad: 'kg' }
  const [partida, contada] = await comprar('Fruta', [limon, fruto], 'Huerta')
  const fruta = (p_nuevo_nombre: string) => ({ p_nuevo_nombre, p_nueva_unidad: 'g' })
  // The limes are put under the grapefruit here, by mistake, and the rest of the test takes that
  // back.
  await aplicar(partida?.id, 5000, fruta('Toronja'))
  const [toronja] = await consultar<{ id: string }>("select id from ingredients where name = 'Toronja'")
  const conteo = { p_ingredient: toronja?.id, p_branch: casa.centro, p_nuevo: 9000 }
  await local.llamar('admin', 'fijar_stock', conteo)
  // This line was bought before the count, so its 500 are already within the 9000. It is resolved,
  // with `contado` to say so, and the stock does not move.
  expect(await aplicar(contada?.id, 500, fruta('Toronja'))).toMatchObject({ contado: true })
  expect(await existencias()).toMatchObject({ Toronja: 9000 })

  // Both lines enter by themselves, the limes still under the wrong name: 9000 + 5000 + 500 =
  // 14,500.
  const [igual, otra] = await comprar('Fruta otra vez', [limon, fruto], 'Huerta')
  expect([igual, otra]).toMatchObject([{ stock_quantity: 5000 }, { stock_quantity: 500 }])
  expect(await existencias()).toMatchObject({ Toronja: 14_500 })
  // Pressed twice it is taken back once.
  for (const _ of [1, 2]) await local.llamar('admin', 'reabrir_partida_gasto', { p_item: igual?.id })
  // Just the 5000 of the reopened line are gone, and the 500 of the other one stay.
  expect(await existencias()).toMatchObject({ Toronja: 9500 })
  // Resolving it anew also changes what is remembered: the next purchase adds its 5000 to the
  // limes, and the grapefruit stays at 9500.
  await aplicar(igual?.id, 5000, fruta('Limón'))
  await comprar('Fruta de siempre', [limon], 'Huerta')
  expect(await existencias()).toMatchObject({ Toronja: 9500, Limón: 10_000 })

  // By now the ingredient is counted in kilos.
  const [{ id } = { id: '' }] = await consultar<{ id: string }>(
    "select id from ingredients where name = 'Limón'",
  )
  // The later keys win over those spread from `conteo`. The stock goes to zero before the unit
  // changes, as 10,000 grams would otherwise stand there as kilos.
  await local.llamar('admin', 'fijar_stock', { ...conteo, p_ingredient: id, p_nuevo: 0 })
  await consultar("update ingredients set unit = 'kg' where id = $1", id)
  // The remembered quantity follows the new unit: 5 kg are now 5 and no longer 5000.
  expect(await comprar('Fruta por kilo', [limon], 'Huerta')).toMatchObject([{ stock_quantity: 5 }])
})

test('a receipt that is read again replaces lines that nobody has resolved, and leaves the others', async () => {
  const [antes] = await comprar('Pan', [{ descripcion: 'Bolillo', cantidad: 10, unidad: 'pza' }], 'Panadería')
  const [gasto] = await consultar<{ expense_id: string }>(
    'select expense_id from expense_items where id = $1',
    antes?.id,
  )
  // Calls the function that splits an expense into lines directly, without a photo or the reader.
  const leerOtraVez = (descripcion: string) =>
    consultar('select desglosar_gasto($1, null, $2)', gasto?.expense_id, JSON.stringify([{ descripcion }]))
  await leerOtraVez('Telera')
  const [telera] = await partidasDe(gasto?.expense_id ?? '')
  expect(telera?.description).toBe('Telera')
  await aplicar(telera?.id, 5, { p_nuevo_nombre: 'Telera', p_nueva_unidad: 'pza' })
  // The line in stock stays, and the newly read one is not added beside it, or the same purchase
  // could enter twice.
  await leerOtraVez('Bolillo')
  expect((await partidasDe(gasto?.expense_id ?? '')).map((una) => una.description)).toEqual(['Telera'])
})

test('an expense that is deleted while one of its lines enters the stock takes it back', async () => {
  const [partida] = await comprar('Harina', [{ descripcion: 'Harina', cantidad: 1, unidad: 'kg' }], 'Molino')
  const [cebolla] = await consultar<{ id: string }>("select id from ingredients where name = 'Cebolla'")
  // Taken before the race, because the total to return to depends on the tests above.
  const antes = await existencias()
  const administracion = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
  let ambas: Promise<unknown> | undefined
  await local.servidor.base.transaccion(async (tx) => {
    // Locks the stock rows until the transaction ends, which holds up whatever wants to change
    // them. That is how the two requests below are made to overlap.
    await tx.consultar('select from branch_stock for update')
    const entra = aplicar(partida?.id, 7, { p_ingredient: cebolla?.id })
    // Gives the first request time to arrive at the locked rows, so that the deletion starts while
    // it is under way.
    await pausa(150)
    ambas = Promise.all([entra, administracion.from('expenses').delete().eq('name', 'Harina').throwOnError()])
    await pausa(150)
  })
  // Awaited out here and not inside the transaction: both may be waiting for its locks, which are
  // released only when it ends, so waiting inside could go on forever.
  await ambas
  expect(await existencias()).toEqual(antes)
})

test('the totals of a branch hold its lists by the month, and what its current month has seen', async () => {
  const { centro } = casa
  const cocinero = local.cuentas.cocinero
  // The tests above leave expenses with a fixed date, and whether those fall within the total
  // depends on the day of the run. They are measured first and added to what is expected.
  const [antes] = await consultar<{ gastos: number }>(
    `select coalesce(sum(amount), 0)::float as gastos from expenses
     where expense_date >= date_trunc('month', privado.hoy($1, $2))`,
    casa.empresa,
    centro,
  )
  // The gas is booked three times: on the first day of the month, on the day before it and on the
  // month's last day. Two of them fall within the month, which makes 100.
  await local.servidor.base.ejecutar(`
    insert into payroll (branch_id, user_id, salary, payment_frequency, is_active) values
      ('${centro}', '${cocinero}', 1000, 'weekly', true), ('${centro}', '${cocinero}', 900, 'weekly', false);
    insert into fixed_expenses (branch_id, name, amount, frequency) values ('${centro}', 'Renta', 12000, 'yearly');
    insert into expenses (branch_id, name, amount, expense_date) select '${centro}', 'Gas', 50, d
      from (select date_trunc('month', privado.hoy('${casa.empresa}', '${centro}'))::date as m) m,
        unnest(array[m, m - 1, (m + interval '1 month')::date - 1]) d;
    insert into additional_income (branch_id, name, amount, income_date)
      values ('${centro}', 'Salón', 700, privado.hoy('${casa.empresa}', '${centro}'))`)
  const totales = await local.llamar<object>('admin', 'totales_contables', { p_branch: centro })
  // A weekly salary of 1000 is 1000 × 52 / 12 = 4333.33 a month, and the inactive one adds
  // nothing. The yearly rent of 12,000 gives 1000.
  expect(totales).toEqual({
    nominas: expect.closeTo(4333.33),
    fijos: expect.closeTo(1000),
    gastos: 100 + (antes?.gastos ?? 0),
    ingresos: 700,
  })
  // The cashier gets the same shape with zeros and not an error, so a page that shows the totals
  // has to reckon with that.
  expect(await local.llamar('cajero', 'totales_contables', { p_branch: centro })).toEqual({
    nominas: 0,
    fijos: 0,
    gastos: 0,
    ingresos: 0,
  })
})
