/*
 * Calls the stock functions of a Supabase database in the name of different people and checks what
 * lies on the shelves afterwards. The tests share one database, so levels, recipes and costs left
 * by one are still there for the next; many therefore begin with a count and take back the recipes
 * they added. Goods enter the warehouse by purchase, go to a branch by transfer and leave it by
 * sale, production or movement. The earlier tests pin down single rules with small numbers; the
 * last mixes the same calls at random and compares the tables with its own notebook.
 */
import { setTimeout as pausa } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

/**
 * Pads the number to the twelve digits of the last group, so id(52) ends in 000000000052 and the
 * whole has the shape of a version 4 UUID. Numbers have to differ between tests, as the rows stay
 * in the shared database.
 */
const id = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`
const norte = id(13)
const [carne, cebolla, salsa] = [id(52), id(53), id(54)]
const insumos = [casa.tortilla, carne, cebolla, salsa] as const

let local: Taqueria
let bodega: string
let caja: string
// Leaves the taco with a recipe that later sums depend on: the tortilla line that was there
// already, and two portions of meat. The helpers it calls are declared further down, which works
// because this callback runs after the module has been read to its end.
beforeAll(async () => {
  local = await abrirTaqueria()
  caja = await local.abrirCaja('cajero')
  await local.servidor.base.ejecutar(`
    insert into branches (id, company_id, name, slug) values ('${norte}', '${casa.empresa}', 'Norte', 'norte');
    delete from product_recipes where ingredient_id <> '${casa.tortilla}';
    insert into ingredients (id, company_id, name) values ('${carne}', '${casa.empresa}', 'Carne'),
      ('${cebolla}', '${casa.empresa}', 'Cebolla morada'), ('${salsa}', '${casa.empresa}', 'Salsa macha');
    insert into product_recipes (company_id, product_id, ingredient_id, quantity)
      values ('${casa.empresa}', '${casa.taco}', '${carne}', 2)`)
  const [fila] = await consultar<{ id: string }>('select id from bodegas where company_id = $1', casa.empresa)
  bodega = fila?.id ?? ''
})
afterAll(() => local.cerrar())

const consultar = <Fila = Record<string, unknown>>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)
/**
 * A branch without a row for the ingredient counts as zero. The cast to float gives a JavaScript
 * number, which toBe can compare.
 */
const existencia = async (insumo: string, sucursal = casa.centro) =>
  (
    await consultar<{ hay: number }>(
      'select current_stock::float as hay from branch_stock where ingredient_id = $1 and branch_id = $2',
      insumo,
      sucursal,
    )
  )[0]?.hay ?? 0
/**
 * Gives undefined, not zero, for an ingredient that the warehouse has no row for. It looks by
 * ingredient alone, so it counts on a single warehouse holding it.
 */
const enBodega = async (insumo: string) =>
  (
    await consultar<{ cantidad: number; costo: number }>(
      'select cantidad::float, costo_promedio::float as costo from bodega_stock where ingredient_id = $1',
      insumo,
    )
  )[0]

/**
 * Changes stock by a difference. The type follows from the sign, -5 being a "salida" and 5 an
 * "entrada"; 'NaN' is not below zero and goes out as an "entrada". What is passed in mas comes
 * last and wins, which lets a test send a type that contradicts the sign.
 */
const mover = (p_ingredient_id: string, p_delta: number | string, mas = {}, quien: Persona = 'admin') =>
  local.llamar(quien, 'apply_stock_movement', {
    p_branch_id: casa.centro,
    p_ingredient_id,
    p_delta,
    p_type: Number(p_delta) < 0 ? 'salida' : 'entrada',
    ...mas,
  })
/**
 * Sets stock to what was counted, whatever it was before, where mover adds to it.
 */
const contar = (p_ingredient: string, p_nuevo: number | string, mas = {}) =>
  local.llamar('admin', 'fijar_stock', { p_branch: casa.centro, p_ingredient, p_nuevo, ...mas })
/**
 * Leaves the cost of the ingredient as it is unless a test asks for p_actualizar_costo; the
 * average of the warehouse is kept either way.
 */
const comprar = (p_items: object[], mas = {}) =>
  local.llamar('admin', 'bodega_registrar_compra', {
    p_bodega: bodega,
    p_items,
    p_actualizar_costo: false,
    ...mas,
  })
/**
 * The meaning of p_cantidad depends on p_tipo: "ajuste" sets the warehouse to that amount, "merma"
 * takes that amount away.
 */
const ajustar = (p_tipo: string, p_ingredient: string, p_cantidad: number, mas = {}) =>
  local.llamar('admin', 'bodega_ajustar', {
    p_bodega: bodega,
    p_ingredient,
    p_tipo,
    p_cantidad,
    p_motivo: 'Revisión',
    ...mas,
  })

interface Envio {
  readonly id: string
  readonly renglones: readonly { readonly id: number; readonly insumo: string; readonly cantidad: number }[]
}
/**
 * Writes the key into the notes as well, because the transfer is looked up again by its notes. A
 * fixed note would find older transfers too. The lines are read back with their ids, which
 * receiving needs, and in the order of those ids.
 */
async function enviar(p_branch: string, p_items: object[], p_clave = crypto.randomUUID()): Promise<Envio> {
  const llamada = { p_bodega: bodega, p_branch, p_notas: p_clave, p_items, p_clave }
  await local.llamar('admin', 'bodega_crear_traspaso', llamada)
  const [envio] = await consultar<Envio>(
    `select t.id, (select json_agg(json_build_object('id', i.id, 'insumo', i.ingredient_id,
       'cantidad', i.cantidad_enviada) order by i.id) from traspaso_items i where i.traspaso_id = t.id) as renglones
     from traspasos t where notas = $1`,
    p_clave,
  )
  if (!envio) throw new Error('The transfer is not there')
  return envio
}
/**
 * The function llego turns the amount sent on a line into the amount that arrived; without one,
 * everything arrived. Each line is answered by its own id, so two lines of the same ingredient
 * stay apart.
 */
const recibir = (
  envio: Envio,
  llego: (enviada: number) => number = (enviada) => enviada,
  quien: Persona = 'encargado',
) =>
  local.llamar<{ renglones_con_diferencia: number }>(quien, 'traspaso_recibir', {
    p_traspaso: envio.id,
    p_items: envio.renglones.map((uno) => ({ item_id: uno.id, cantidad_recibida: llego(uno.cantidad) })),
    p_notas: '',
  })
const cancelar = (envio: Envio) =>
  local.llamar('admin', 'traspaso_cancelar', { p_traspaso: envio.id, p_motivo: '' })

/** Sells so many. With a time, the order comes as from a till that had no network then. */
async function vender(
  quantity: number,
  cobrada = true,
  cuando?: string,
  p_order_id?: string,
  p_table_id?: string,
): Promise<string> {
  // With p_order_id the tacos are added to an order that exists already; without it a new one is
  // opened. A fresh key for each call keeps two equal sales from being taken for one that was
  // repeated.
  const { order_id, total } = await local.llamar<{ order_id: string; total: number }>(
    'cajero',
    'crear_pedido_local',
    {
      p_branch_id: casa.centro,
      p_tipo: 'mesa',
      p_table_id,
      p_order_id,
      p_clave: crypto.randomUUID(),
      p_creado_en: cuando,
      p_offline: Boolean(cuando),
      p_items: [{ product_id: casa.taco, quantity }],
    },
  )
  // The total from the server is paid in full, and at the time of the order if one was given, so
  // that a sale from a till without network lies in the past as a whole.
  if (cobrada) await pagar(order_id, total, cuando)
  return order_id
}
/**
 * Pays in cash into the till session that was opened at the start. The amount has to fit the
 * account: a taco costs 100, as the totals further down show.
 */
const pagar = (pedido: string, monto: number, p_paid_at?: string) =>
  local.llamar('cajero', 'cobrar_cuenta', {
    p_order_ids: [pedido],
    p_pagos: [{ metodo: 'efectivo', monto }],
    p_session_id: caja,
    p_clave: crypto.randomUUID(),
    p_paid_at,
  })
/**
 * Resolves to null for somebody of another company, while a person of the house without the right
 * gets an error.
 */
const eliminar = (p_order_ids: string[], quien: Persona = 'encargado', p_justificacion = 'Duplicada') =>
  local.llamar<{ repetido: boolean; sin_inventario: boolean } | null>(quien, 'eliminar_venta', {
    p_order_ids,
    p_justificacion,
  })

describe('a movement', () => {
  test('sent twice because its answer got lost counts once, also at the same moment', async () => {
    await contar(cebolla, 10)
    // The key is made once and shared by the three calls. That is what marks them as one movement:
    // 10 and 1 are 11, not 13.
    const igual = { p_clave: crypto.randomUUID() }
    await Promise.all([mover(cebolla, 1, igual), mover(cebolla, 1, igual), mover(cebolla, 1, igual)])
    expect(await existencia(cebolla)).toBe(11)
    // The same key with another amount is no repetition, so it is refused instead of being
    // answered like the first.
    await expect(mover(cebolla, 2, igual)).rejects.toMatchObject({ hint: 'ya_registrado' })

    // A count that comes again after a sale would put back what was sold.
    const conteo = { p_clave: crypto.randomUUID() }
    await contar(cebolla, 20, conteo)
    // The count of 20 is followed by 5 going out. Its repetition has to leave 15; applied again it
    // would give 20.
    await mover(cebolla, -5)
    await contar(cebolla, 20, conteo)
    expect(await existencia(cebolla)).toBe(15)
  })

  test('that meets a count is over before it: what was counted is what there is', async () => {
    await contar(cebolla, 10)
    let conteo: Promise<unknown> | undefined
    // The movement of -4 stays uncommitted while the count is sent, and the pause gives the count
    // time to reach the database and run into it. The count must not be awaited in here, since it
    // may be waiting for this very transaction to end.
    await local.servidor.base.transaccion(async (tx) => {
      await tx.consultar(`select privado.mover_existencia($1, $2, -4, 'venta')`, [casa.centro, cebolla])
      conteo = contar(cebolla, 30)
      await pausa(150)
    })
    // Had the movement been applied after the count, 26 would be left.
    await conteo
    expect(await existencia(cebolla)).toBe(30)
  })

  test('of a till without network is not taken again from what was counted since', async () => {
    await contar(carne, 50)
    const antes = new Date().toISOString()
    await contar(carne, 44)
    // Three tacos take 6 portions of meat, but they were sold before the count of 44, which no
    // longer found that meat. The same sale dated now does take them: 44 - 6 = 38.
    await vender(3, true, antes)
    expect(await existencia(carne)).toBe(44)
    await vender(3, true, new Date().toISOString())
    expect(await existencia(carne)).toBe(38)
  })

  test('of a table that pays after the count is not taken again from what was counted since it ordered', async () => {
    await contar(carne, 10)
    // Ordered and not paid: one taco, 2 portions of the 10. The count of 8 comes after the order,
    // so paying must not bring the shelf down to 6.
    const abierta = await vender(1, false)
    await contar(carne, 8)
    await pagar(abierta, 100)
    expect(await existencia(carne)).toBe(8)

    // What it orders after the count is taken, also of an account that was open before.
    const larga = await vender(1, false)
    // Counted between the two orders of one account. The first taco is covered by the count, the
    // two that follow take 4 portions, and 8 - 4 = 4 remain.
    await contar(carne, 8)
    await vender(2, false, undefined, larga)
    await pagar(larga, 300)
    expect(await existencia(carne)).toBe(4)
  })

  test('of a sale that is deleted after the count is not given back to what was counted', async () => {
    await contar(carne, 10)
    const venta = await vender(1)
    await contar(carne, 8)
    // The sale took 2 of 10 and the count then found 8. Giving the 2 back would claim 10 portions
    // where 8 were seen.
    await eliminar([venta])
    expect(await existencia(carne)).toBe(8)
  })

  test('that cannot be changes nothing', async () => {
    await contar(cebolla, 3)
    // Functions, not promises: each attempt starts when its turn comes, so a rejection is awaited
    // at once and the attempts do not meet. The stock of 3 is checked after the last one, which
    // shows that none of them left something behind.
    const intentos = [
      [() => mover(cebolla, -3.5), 'Stock insuficiente'],
      [() => mover(cebolla, 0), 'Revisa las cantidades'],
      [() => mover(cebolla, 'NaN'), 'Revisa las cantidades'],
      [() => contar(cebolla, 'NaN'), 'Revisa las cantidades'],
      [() => contar(cebolla, -1), 'Revisa las cantidades'],
      [() => mover(cebolla, 5, { p_type: 'salida' }), 'una salida resta'],
      [() => mover(id(999), 5), 'ya no existe'],
      [() => mover(cebolla, 5, {}, 'encargado'), 'permiso'],
      [() => mover(cebolla, 5, {}, 'vecino'), 'permiso'],
    ] as const
    for (const [intento, mensaje] of intentos) await expect(intento()).rejects.toThrow(mensaje)
    expect(await existencia(cebolla)).toBe(3)
  })
})

test('a unit stays as long as anything is counted in it', async () => {
  const admin = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
  // Goes through the client of a signed-in admin and not through the direct connection, and gives
  // the message of the refusal, or undefined if the unit was changed.
  const cambiar = async (unit: string) =>
    (await admin.from('ingredients').update({ unit }).eq('id', chile).select('unit')).error?.message
  const chile = id(59)
  await consultar(
    `insert into ingredients (id, company_id, name) values ($1, $2, 'Chile')`,
    chile,
    casa.empresa,
  )
  // Nothing is counted in this unit yet, so it can be changed freely. From here on a single thing
  // at a time holds it: a recipe, the warehouse, a transfer under way, the branch.
  expect(await cambiar('kg')).toBeUndefined()
  const enKilos = '"Chile" ya tiene existencias, mínimos o recetas en kg. Para contar en g da de alta otro.'

  const receta = [casa.empresa, casa.taco, chile]
  await consultar(
    'insert into product_recipes (company_id, product_id, ingredient_id, quantity) values ($1, $2, $3, 0.1)',
    ...receta,
  )
  expect(await cambiar('g')).toBe(enKilos)
  await consultar('delete from product_recipes where ingredient_id = $1', chile)
  await ajustar('ajuste', chile, 2)
  expect(await cambiar('g')).toBe(enKilos)
  // Sends the whole 2, so the warehouse is empty and the branch has nothing yet. What keeps the
  // unit now is the open transfer alone.
  const envio = await enviar(casa.centro, [{ ingredient_id: chile, cantidad: 2 }])
  expect(await cambiar('g')).toBe(enKilos)
  await recibir(envio)
  expect(await cambiar('g')).toBe(enKilos)
  // With the shelf of the branch at zero as well, nothing is left that the old unit would give a
  // meaning to.
  await contar(chile, 0)
  expect(await cambiar('g')).toBeUndefined()
})

test('a production takes what it is made of, or nothing at all', async () => {
  await contar(cebolla, 5)
  await contar(carne, 1)
  await contar(salsa, 0)
  const producir = (cebollas: number) =>
    local.llamar('admin', 'produce_compound', {
      p_branch_id: casa.centro,
      p_result_ingredient_id: salsa,
      p_result_qty: 4,
      // The same ingredient on two lines: each alone would be there.
      p_consumptions: [
        { ingredient_id: cebolla, qty: cebollas },
        { ingredient_id: carne, qty: 1 },
        { ingredient_id: cebolla, qty: 2 },
      ],
    })
  // Wants 4 + 2 = 6 onions of 5, though each line alone would fit. The single portion of meat must
  // survive this refusal, because the next production needs it: 3 + 2 = 5 onions and 1 of meat
  // bring both to zero and the sauce to 4.
  await expect(producir(4)).rejects.toThrow('No hay suficiente stock: Cebolla morada')
  await producir(3)
  expect(await Promise.all([salsa, cebolla, carne].map((uno) => existencia(uno)))).toEqual([4, 0, 0])
})

test('a prepared ingredient that ran out was made of what its conversion names, unless the sale is undone', async () => {
  // Rice is cooked from raw rice and broth, and broth from onions; the dish takes raw rice too. Ids in no helpful order.
  const [cocido, crudo, caldo] = [id(49), id(72), id(73)]
  // One batch of 10 cooked rice takes 4 raw rice and 2 broth; one onion gives 2 broth. Raw rice
  // has a yield of 0.8, so a need of 4 takes 5 from the shelf. The taco asks for 10 cooked and 4
  // raw.
  await local.servidor.base.ejecutar(`
    insert into ingredients (id, company_id, name, type, yield_factor) values
      ('${cocido}', '${casa.empresa}', 'Arroz cocido', 'prepared', 1),
      ('${crudo}', '${casa.empresa}', 'Arroz crudo', 'base', 0.8), ('${caldo}', '${casa.empresa}', 'Caldo', 'prepared', 1);
    insert into ingredient_conversions (id, company_id, source_quantity, result_ingredient_id, result_quantity,
      result_name, result_unit) values ('${id(81)}', '${casa.empresa}', 3, '${cocido}', 10, 'Arroz cocido', 'g'),
      ('${id(82)}', '${casa.empresa}', 1, '${caldo}', 2, 'Caldo', 'ml');
    insert into conversion_inputs (company_id, conversion_id, ingredient_id, quantity) values
      ('${casa.empresa}', '${id(81)}', '${crudo}', 4), ('${casa.empresa}', '${id(81)}', '${caldo}', 2),
      ('${casa.empresa}', '${id(82)}', '${cebolla}', 1);
    insert into product_recipes (company_id, product_id, ingredient_id, quantity) values
      ('${casa.empresa}', '${casa.taco}', '${cocido}', 10), ('${casa.empresa}', '${casa.taco}', '${crudo}', 4)`)
  const hay = () => Promise.all([cocido, crudo, caldo, cebolla].map((uno) => existencia(uno)))
  for (const uno of [crudo, cebolla]) await contar(uno, 100)
  await contar(cocido, 10)

  // Three tacos want 30 cooked rice and 10 are there. The missing 20 are two batches: 8 raw rice,
  // which is 10 by the yield, and 4 broth from 2 onions. The dish itself takes 12 raw, which is
  // 15. So 100 - 25 = 75 raw rice and 98 onions remain.
  const venta = await vender(3)
  expect(await hay()).toEqual([0, 75, 0, 98])
  // Deleting the sale puts back what really left the shelf, the 10 cooked rice and the raw rice
  // and onions behind the rest, and not 30 cooked rice.
  await eliminar([venta])
  expect(await hay()).toEqual([10, 100, 0, 100])

  // A table eats rice of which raw rice is counted, then orders more and pays.
  const mesa = await vender(1, false)
  await contar(cocido, 0)
  await contar(crudo, 95)
  // The second taco finds no cooked rice: one batch takes 5 raw rice and one onion, the dish
  // another 5 raw rice. From the 95 counted, 85 remain, and 99 onions. The first taco lies before
  // the counts and is not taken again.
  await vender(1, false, undefined, mesa)
  await pagar(mesa, 200)
  expect(await hay()).toEqual([0, 85, 0, 99])
  await eliminar([mesa])
  for (const [uno, cuanto] of [
    [cocido, 10],
    [crudo, 100],
    [cebolla, 100],
  ] as const)
    await contar(uno, cuanto)

  const producir = () =>
    local.llamar('admin', 'produce_compound', {
      p_branch_id: casa.centro,
      p_result_ingredient_id: salsa,
      p_result_qty: 1,
      p_consumptions: [cebolla, crudo].map((ingredient_id) => ({ ingredient_id, qty: 1 })),
    })
  // A cost goes on to what is made of it, which the sales have taken already.
  const admin = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
  // Receives the arguments of an Array.from callback: the empty element first, then the index, so
  // the costs run from 0 to 24.
  const encarecer = (_: unknown, cost_per_unit: number) =>
    admin.from('ingredients').update({ cost_per_unit }).eq('id', crudo).throwOnError()
  // Sales go from the dish down to raw rice and a change of cost goes from raw rice up, so the
  // calls reach the same rows from both ends. Promise.all makes one failed call fail the test.
  // Five tacos lack 40 cooked rice, four batches: 20 raw rice and 4 onions. With 25 raw rice for
  // the dishes and 5 of each for the productions, 50 and 91 remain.
  await Promise.all([
    ...Array.from({ length: 5 }, () => [vender(1), producir()]).flat(),
    ...Array.from({ length: 25 }, encarecer),
  ])
  expect(await hay()).toEqual([0, 50, 0, 91])

  // A production makes the broth that it lacks, as long as there are onions for it.
  const conCaldo = (qty: number) =>
    local.llamar('admin', 'produce_compound', {
      p_branch_id: casa.centro,
      p_result_ingredient_id: salsa,
      p_result_qty: 1,
      p_consumptions: [{ ingredient_id: caldo, qty }],
    })
  // There is no broth on the shelf, and 20 of it take 10 onions: 91 - 10 = 81. The 200 asked for
  // next would take 100 onions, more than there are.
  await conCaldo(20)
  expect(await hay()).toEqual([0, 50, 0, 81])
  await expect(conCaldo(200)).rejects.toThrow('No hay suficiente stock: Cebolla morada')
  // Takes rice off the taco again. Later tests reckon with tortilla and meat alone, above all the
  // notebook of the last one.
  await consultar('delete from product_recipes where ingredient_id = any ($1)', [cocido, crudo])
})

test('a tray takes what was chosen for it, and no more than its rules ask for', async () => {
  await contar(carne, 100)
  await consultar(
    `insert into product_armado (company_id, product_id, category_id, nombre, cantidad, orden)
     values ($1, $2, $3, 'Tacos', 2, 1)`,
    casa.empresa,
    casa.agua,
    casa.platos,
  )
  // The rule asks for two pieces. A third taco in each of the two trays would leave 88 portions of
  // meat instead of 92. The last entry names a product that does not exist, and the order still
  // goes through.
  const piezas = [casa.taco, casa.taco, casa.taco, casa.agua, id(999)]
  const pedido = await local.llamar<{ order_id: string; total: number }>('cajero', 'crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_clave: crypto.randomUUID(),
    p_items: [{ product_id: casa.agua, quantity: 2, armado: piezas.map((product_id) => ({ product_id })) }],
  })
  await pagar(pedido.order_id, pedido.total)
  // Two trays of two tacos with two portions of meat each.
  expect(await existencia(carne)).toBe(92)
  // Without this the drink would go on asking for its two tacos in later orders.
  await consultar('delete from product_armado where product_id = $1', casa.agua)
})

describe('what the kitchen makes', () => {
  const clases = ['prepared', 'compound'] as const
  // The id of the preparation is also the id of the ingredient that comes out of it, so one
  // constant is enough to save it, use it in a recipe and delete it. The name is taken from the
  // last three digits, which keeps names apart: id(201) becomes "Preparado 201".
  const guardar = (p_resultado: string, componentes: readonly string[], p_tipo: string = 'prepared') =>
    local.llamar('admin', 'guardar_preparado', {
      p_tipo,
      // One preparation for each ingredient.
      p_id: p_resultado,
      p_nuevo: true,
      p_nombre: `Preparado ${Number(p_resultado.slice(-3))}`,
      p_unidad: 'g',
      p_rinde: 1,
      p_costo: 1,
      p_notas: '',
      p_componentes: componentes.map((ingredient_id) => ({ ingredient_id, quantity: 1 })),
      p_resultado,
    })
  const borrar = async (tabla: string, cual: string) => {
    const admin = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
    return (await admin.from(tabla).delete().eq('id', cual)).error?.message
  }

  test.each(clases)('is not made of itself, nor of what is made of it: %s', async (clase) => {
    // Each kind has ids of its own, as both runs write into the same database. The chain mole,
    // adobo, pasta mixes the two kinds, so closing it has to be noticed across both of them and
    // over more than one step.
    const [mole, adobo, pasta] =
      clase === 'prepared' ? [id(201), id(202), id(203)] : [id(211), id(212), id(213)]
    await guardar(mole, [cebolla], clase)
    await guardar(adobo, [mole], 'prepared')
    await guardar(pasta, [adobo], 'compound')
    await expect(guardar(mole, [cebolla, mole], clase)).rejects.toThrow('a sí mismo')
    await expect(guardar(mole, [pasta], clase)).rejects.toThrow('a sí mismo')
    // At the same moment, each alone would be right.
    const [uno, otro] = [id(clase === 'prepared' ? 204 : 214), id(clase === 'prepared' ? 205 : 215)]
    // Both have to exist before they can name each other. Then the two saves cross, and accepting
    // both would close a circle. Which one wins is open, hence the sorted outcomes.
    await Promise.all([guardar(uno, [cebolla]), guardar(otro, [cebolla])])
    const fines = await Promise.allSettled([guardar(uno, [otro]), guardar(otro, [uno])])
    expect(fines.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  })

  test('has an end to its steps, also when somebody lengthens what it is made of', async () => {
    // Each link is made of an onion and of the links before it, so the onions it comes down to
    // double: 1, 2, 4, up to 64 for the seventh. The limit therefore has to look at the steps
    // taken together, not at the lines of one recipe.
    const cadena = Array.from({ length: 14 }, (_, n) => id(220 + n))
    let guardadas = 0
    for (const [n, uno] of cadena.entries()) {
      const hecho = guardar(uno, [cebolla, ...cadena.slice(0, n)])
      // The first seven have to be accepted; awaiting them here lets a refusal fail the test with
      // its own message. The later ones are merely counted, and none of them may get through.
      if (n < 7) await hecho
      guardadas += await hecho.then(
        () => 1,
        () => 0,
      )
    }
    expect(guardadas).toBe(7)
    const larga = Array.from({ length: 60 }, () => carne)
    await expect(guardar(cadena[0] ?? '', larga)).rejects.toThrow('un preparado lleva hasta')

    const receta = (p_product: string, insumos: readonly string[]) =>
      local.llamar('admin', 'guardar_receta', {
        p_product,
        p_lineas: insumos.map((ingredient_id) => ({ ingredient_id, quantity: 1 })),
      })
    await expect(receta(casa.agua, cadena.slice(0, 7))).rejects.toThrow('un platillo lleva hasta')
    // Six links come down to 1 + 2 + 4 + 8 + 16 + 32 = 63 onions, and 20 lines of meat are added,
    // which is still accepted. All seven links were too many.
    await receta(casa.agua, [...cadena.slice(0, 6), ...larga.slice(0, 20)])
    // Three lines are little for a preparation. But the first link occurs 32 times within the dish
    // just saved, so two lines more there mean 64 more in the dish, and the save is refused for
    // the sake of the dish.
    await expect(guardar(cadena[0] ?? '', larga.slice(0, 3))).rejects.toThrow('un platillo lleva hasta')
    await receta(casa.agua, [])
  })

  test('stays with its recipe as long as dishes use it or a shelf holds it, and goes with it', async () => {
    const [salsaVerde, caldillo] = [id(241), id(242)]
    await guardar(salsaVerde, [cebolla])
    await guardar(caldillo, [cebolla], 'compound')
    const usar = `insert into product_recipes (company_id, product_id, ingredient_id, quantity) values ($1, $2, $3, 1)`
    for (const uno of [salsaVerde, caldillo]) await consultar(usar, casa.empresa, casa.agua, uno)
    // The kinds lie in different tables, "prepared" in ingredient_conversions and "compound" in
    // compound_recipes. The id of the ingredient fits both because guardar uses it as the id of
    // the recipe.
    expect(await borrar('ingredient_conversions', salsaVerde)).toContain('todavía se usa')
    expect(await borrar('compound_recipes', caldillo)).toContain('todavía se usa')
    await consultar('delete from product_recipes where product_id = $1', casa.agua)

    await contar(salsaVerde, 3)
    expect(await borrar('ingredient_conversions', salsaVerde)).toContain('Todavía hay existencias')
    expect(await borrar('ingredients', salsaVerde)).toContain('Todavía hay existencias')
    await contar(salsaVerde, 0)
    expect(await borrar('ingredient_conversions', salsaVerde)).toBeUndefined()
    expect(await borrar('compound_recipes', caldillo)).toBeUndefined()
    // A select without columns still gives one empty row for each match, so an empty list means
    // that the ingredients went with their recipes.
    expect(await consultar('select from ingredients where id in ($1, $2)', salsaVerde, caldillo)).toEqual([])
  })
})

test('a count takes nothing out that a colleague has brought meanwhile, however much is sold', async () => {
  await contar(carne, 10)
  // Two sales bring the 10 down to 7 while the person counting still has 10 on the screen.
  await consultar(
    `select privado.mover_existencia($1, $2, -1, 'venta'), privado.mover_existencia($1, $2, -2, 'venta')`,
    casa.centro,
    carne,
  )
  // Accepted although p_visto no longer matches the stock, as what lies between is sales alone.
  // The 50 brought in afterwards are another matter: a count of 5 made by someone who saw 6 would
  // wipe them out.
  await contar(carne, 6, { p_visto: 10 })
  await mover(carne, 50)
  await expect(contar(carne, 5, { p_visto: 6 })).rejects.toThrow('Alguien más')
  expect(await existencia(carne)).toBe(56)
  await contar(carne, 55, { p_visto: 56 })

  await ajustar('ajuste', carne, 5, { p_visto: 0 })
  const entrega = [{ ingredient_id: carne, cantidad: 20, costo_unitario: 1 }]
  await comprar(entrega)
  await expect(ajustar('ajuste', carne, 4, { p_visto: 5 })).rejects.toThrow('Alguien más')
  // A loss is taken off what is there, so it harms no delivery that came meanwhile, even when
  // p_visto is out of date: 5 + 20 - 25 = 0. A count with the same p_visto was refused just
  // before.
  await ajustar('merma', carne, 25, { p_visto: 5 })
  expect((await enBodega(carne))?.cantidad).toBe(0)
})

describe('the warehouse', () => {
  test('takes an invoice in once, whoever writes it down', async () => {
    const [proveedor] = await consultar<{ id: string }>(
      `insert into suppliers (company_id, name) values ($1, 'Rancho') returning id`,
      casa.empresa,
    )
    // Hides the outer recibir within this test; here it takes in an invoice, not a transfer.
    const recibir = (p_factura: string, cantidad = 20) =>
      comprar([{ ingredient_id: cebolla, cantidad, costo_unitario: 1 }], {
        p_supplier: proveedor?.id,
        p_factura,
      })
    // Spaces around the number and its case make no difference, so these are one invoice sent
    // twice at the same moment.
    const dos = await Promise.allSettled([recibir('F-81'), recibir(' f-81 ')])
    expect(dos.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
    await expect(recibir('F-81')).rejects.toThrow(/es la compra #\d+\./)
    // Its second part, and two deliveries without any number.
    await recibir('F-81', 5)
    // "Nota" holds no digit and does not tell one delivery from another, so both are taken in.
    // Together with the second part of F-81 that makes 20 + 5 + 20 + 20 = 65.
    await recibir('Nota')
    await recibir('Nota')
    expect((await enBodega(cebolla))?.cantidad).toBe(65)
    await ajustar('ajuste', cebolla, 0)
    // The next test expects its own two purchases to be the whole table. The lines go before the
    // purchases they belong to.
    await consultar('delete from bodega_compra_items')
    await consultar('delete from bodega_compras')
  })

  test('averages what was paid and carries it on to everything made of it', async () => {
    const [harina, masa, tamal] = [id(61), id(62), id(63)]
    // 1000 flour give 500 dough, so dough costs twice as much as flour. Ten tamales take 100 of
    // each, so one costs ten times the sum of both: flour at 0.16 gives dough at 0.32 and a tamal
    // at 4.8.
    await local.servidor.base.ejecutar(`
      insert into ingredients (id, company_id, name, cost_per_unit) values ('${harina}', '${casa.empresa}', 'Harina', 9),
        ('${masa}', '${casa.empresa}', 'Masa', 9), ('${tamal}', '${casa.empresa}', 'Tamal', 9);
      with c as (insert into ingredient_conversions (company_id, source_quantity, result_ingredient_id, result_quantity,
        result_name, result_unit) values ('${casa.empresa}', 1000, '${masa}', 500, 'Masa', 'g') returning id)
      insert into conversion_inputs (company_id, conversion_id, ingredient_id, quantity)
        select '${casa.empresa}', id, '${harina}', 1000 from c;
      with r as (insert into compound_recipes (company_id, result_ingredient_id, result_name, result_unit, yield_quantity)
        values ('${casa.empresa}', '${tamal}', 'Tamal', 'pza', 10) returning *)
      insert into compound_recipe_ingredients (company_id, compound_recipe_id, ingredient_id, quantity)
        select r.company_id, r.id, i.id, 100 from r cross join ingredients i where i.id in ('${masa}', '${harina}')`)
    // Takes kilos and the price of a kilo, and books grams and the price of a gram: 2 kilos at 150
    // become 2000 at 0.15.
    const compra = (kilos: number, costo: number, mas = {}) =>
      comprar([{ ingredient_id: harina, cantidad: kilos * 1000, costo_unitario: costo / 1000 }], mas)
    const costos = async () =>
      (
        await consultar<{ costo: number }>(
          'select cost_per_unit::float as costo from ingredients where id = any ($1) order by id',
          [harina, masa, tamal],
        )
      ).map(({ costo }) => costo)

    await compra(2, 150)
    expect(await costos()).toEqual([9, 9, 9])
    // The average is (300 + 180) / 3000 = 0.16. The first purchase had already entered it without
    // touching the costs of the ingredients, because it did not ask for that.
    await compra(1, 180, { p_actualizar_costo: true, p_factura: 'A-1' })
    expect(await enBodega(harina)).toEqual({ cantidad: 3000, costo: 0.16 })
    expect(await costos()).toEqual([0.16, 0.32, 4.8])
    // Whether the date equals that of the database is left open, but a purchase without a date
    // would give null here and not a boolean.
    expect(
      await consultar(`select total::float, fecha = current_date as hoy from bodega_compras order by folio`),
    ).toEqual([
      { total: 300, hoy: expect.any(Boolean) },
      { total: 180, hoy: expect.any(Boolean) },
    ])
    await expect(comprar([{ ingredient_id: harina, cantidad: 1, costo_unitario: 'NaN' }])).rejects.toThrow(
      'costos',
    )
    // Written down by hand it goes as far.
    const admin = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
    await admin.from('ingredients').update({ cost_per_unit: 0.2 }).eq('id', harina).throwOnError()
    expect(await costos()).toEqual([0.2, 0.4, 6])
    // What came in without a cost makes nothing else cheaper.
    await ajustar('ajuste', harina, 0)
    await compra(5, 0, { p_actualizar_costo: true })
    expect(await costos()).toEqual([0.2, 0.4, 6])
    // The 5000 that came in without a cost stay out of the average. Counted as free they would
    // bring it down to 180 / 6000 = 0.03; expected is 0.18 for the whole shelf.
    await compra(1, 180, { p_actualizar_costo: true })
    expect(await enBodega(harina)).toEqual({ cantidad: 6000, costo: 0.18 })

    // 180 were written down as 420: nothing of that stays.
    for (const contada of [false, true]) {
      // 6000 at 0.18 and 2000 at 0.42 are 1920 for 8000, an average of 0.24.
      await compra(2, 420, { p_actualizar_costo: true, p_factura: 'A-2' })
      expect(await costos()).toEqual([0.24, 0.48, 7.2])
      const [mal] = await consultar<{ p_compra: string; p_bodega: string }>(
        "select id as p_compra, bodega_id as p_bodega from bodega_compras where factura = 'A-2'",
      )
      // In the second round the shelf is counted after the wrong purchase. The 7000 are what was
      // seen, so taking the purchase back leaves the amount alone and corrects the cost. Without a
      // count, 2000 go off again.
      if (contada) await ajustar('ajuste', harina, 7000)
      const eliminar = () => local.llamar('admin', 'bodega_eliminar_compra', mal ?? {})
      // Both calls have to succeed, but the purchase comes off once; otherwise the first round
      // would end at 4000.
      await Promise.all([eliminar(), eliminar()])
      expect(await enBodega(harina)).toEqual({ cantidad: contada ? 7000 : 6000, costo: 0.18 })
      expect(await costos()).toEqual([0.18, 0.36, 5.4])
    }
  })

  test('forgets the cost of a purchase that is taken back, whatever has moved since', async () => {
    const alga = id(66)
    await consultar(
      `insert into ingredients (id, company_id, name) values ($1, $2, 'Alga')`,
      alga,
      casa.empresa,
    )
    const compra = (cantidad: number, costo_unitario: number, p_factura?: string) =>
      comprar([{ ingredient_id: alga, cantidad, costo_unitario }], { p_factura })
    const eliminar = async (factura: string) => {
      const [una] = await consultar<{ id: string }>(
        'select id from bodega_compras where factura = $1',
        factura,
      )
      await local.llamar('admin', 'bodega_eliminar_compra', { p_bodega: bodega, p_compra: una?.id })
    }
    // A count brings in 50 that have no cost. When the purchase at 1.8 is taken back, the cost has
    // to return to 0 and not stay with them.
    await ajustar('ajuste', alga, 50)
    await compra(10, 1.8, 'B-1')
    await eliminar('B-1')
    expect(await enBodega(alga)).toEqual({ cantidad: 50, costo: 0 })

    await compra(10, 0.18)
    await compra(40, 0.24)
    // 50 without a cost take on the 0.18 of the first purchase, so 60 at 0.18 and 40 at 0.24
    // average 0.204. This purchase lifts that to 0.24, the cost at which 30 then leave for the
    // branch. Taking it back has to bring both warehouse and transfer down to 0.204.
    await compra(20, 0.42, 'B-2')
    await enviar(norte, [{ ingredient_id: alga, cantidad: 30 }])
    await eliminar('B-2')
    expect(await enBodega(alga)).toEqual({ cantidad: 70, costo: 0.204 })
    // Nor does it stay in the books of the branch that had got some.
    const pagado = () =>
      consultar(
        'select costo_unitario::float as costo from traspaso_items where ingredient_id = $1 order by 1',
        alga,
      )
    expect(await pagado()).toEqual([{ costo: 0.204 }])

    await compra(20, 0.42, 'B-3')
    // Leaves 15 of 90, fewer than the 20 of the purchase, so it cannot be taken back until another
    // purchase has come in. After that 35 - 20 = 15 remain, at the 0.2 of the newest purchase,
    // since the 75 lost used up what was older.
    await ajustar('merma', alga, 75)
    await expect(eliminar('B-3')).rejects.toThrow('registra primero')
    await compra(20, 0.2)
    await eliminar('B-3')
    expect(await enBodega(alga)).toEqual({ cantidad: 15, costo: 0.2 })

    // All of it had gone to a branch at ten times its cost.
    await ajustar('ajuste', alga, 0)
    await compra(20, 4.2, 'B-4')
    await enviar(norte, [{ ingredient_id: alga, cantidad: 20 }])
    await expect(eliminar('B-4')).rejects.toThrow('registra primero')
    // The purchase that makes up for the wrong one also gives the price: the 20 that went to the
    // branch are now booked at 0.42 instead of 4.2.
    await compra(20, 0.42)
    await eliminar('B-4')
    expect(await enBodega(alga)).toEqual({ cantidad: 0, costo: 0.42 })
    expect(await pagado()).toEqual([{ costo: 0.204 }, { costo: 0.42 }])

    // Written down twice, and found weeks later: what branches got meanwhile was no dearer for the price having risen since.
    await compra(100, 0.5)
    await compra(100, 0.5, 'B-5')
    await enviar(norte, [{ ingredient_id: alga, cantidad: 30 }])
    await compra(100, 0.9)
    await eliminar('B-5')
    expect(await pagado()).toEqual([{ costo: 0.204 }, { costo: 0.42 }, { costo: 0.5 }])
    // Ten times its cost, in stock that was nearly used up.
    await ajustar('merma', alga, 160)
    // Without this purchase there were 10 for the 25 sent next. The transfer is therefore expected
    // at the 0.9 of the purchase that follows, and nowhere near 9.
    await compra(20, 9, 'B-6')
    await enviar(norte, [{ ingredient_id: alga, cantidad: 25 }])
    await compra(20, 0.9)
    await eliminar('B-6')
    expect(await pagado()).toEqual([{ costo: 0.204 }, { costo: 0.42 }, { costo: 0.5 }, { costo: 0.9 }])
  })

  test('gives no more than it has, and only for a reason', async () => {
    await ajustar('ajuste', carne, 5)
    await expect(ajustar('merma', carne, 6)).rejects.toThrow('En bodega no hay suficiente: Carne')
    await expect(ajustar('merma', carne, 1, { p_motivo: ' ' })).rejects.toThrow('Escribe el motivo')
    await expect(ajustar('compra', carne, 1)).rejects.toThrow('conteo o merma')
    // Two lines of 3 from a shelf of 5: each would fit, together they do not. The 5 are still
    // there afterwards, so the first line was not taken either.
    await expect(
      enviar(
        norte,
        [3, 3].map((cantidad) => ({ ingredient_id: carne, cantidad })),
      ),
    ).rejects.toThrow('no hay suficiente')
    expect((await enBodega(carne))?.cantidad).toBe(5)
  })
})

describe('a transfer', () => {
  test('that is cancelled comes back at what it had cost', async () => {
    const queso = id(65)
    await consultar(
      `insert into ingredients (id, company_id, name) values ($1, $2, 'Queso')`,
      queso,
      casa.empresa,
    )
    await comprar([{ ingredient_id: queso, cantidad: 10, costo_unitario: 2 }])
    const uno = await enviar(norte, [{ ingredient_id: queso, cantidad: 10 }])
    // The shelf is empty when this arrives, so its cost is 4. The 10 that come back bring their
    // old cost of 2 along, which makes 60 for 20, or 3 each. Coming back at the present cost would
    // give 4.
    await comprar([{ ingredient_id: queso, cantidad: 10, costo_unitario: 4 }])
    await cancelar(uno)
    // Browsers send the same again by themselves when the answer gets lost.
    await cancelar(uno)
    expect(await enBodega(queso)).toEqual({ cantidad: 20, costo: 3 })
  })

  const envio = (cantidad = 10) => enviar(casa.centro, [{ ingredient_id: carne, cantidad }])

  test('enters the branch as it was weighed, once, and keeps the difference', async () => {
    await ajustar('ajuste', carne, 20)
    await contar(carne, 0)
    const uno = await envio()
    await expect(recibir(uno, undefined, 'cajero')).rejects.toThrow('permiso')
    await expect(recibir({ ...uno, renglones: [] })).rejects.toThrow('Anota cuánto llegó')
    // Grams for kilos would cost the branch a thousand times as much, also after the stock was counted again.
    await expect(recibir(uno, () => 10_000)).rejects.toThrow('se envió mucho menos')
    // Both calls get the same answer, but 9.5 enter the branch once. The missing half does not go
    // back to the warehouse, which keeps 20 - 10 = 10.
    const alMismoTiempo = await Promise.all([recibir(uno, () => 9.5), recibir(uno, () => 9.5)])
    expect(alMismoTiempo).toEqual([{ renglones_con_diferencia: 1 }, { renglones_con_diferencia: 1 }])
    await expect(recibir(uno)).rejects.toThrow('ya se recibió con otras cantidades')
    await expect(cancelar(uno)).rejects.toThrow('ya recibió')
    expect([await existencia(carne), (await enBodega(carne))?.cantidad]).toEqual([9.5, 10])
    // Confirmed without looking, the branch would have spent what never came.
    const corregir = (quien: Persona, cantidad_recibida: number, mas = {}) =>
      local.llamar(quien, 'traspaso_recibir', {
        p_traspaso: uno.id,
        p_items: [{ item_id: uno.renglones[0]?.id, cantidad_recibida }],
        p_notas: '',
        p_corrige: true,
        ...mas,
      })
    await expect(corregir('encargado', 8)).rejects.toThrow('permiso')
    // A correction gives the new amount and not a difference, so sending it twice still ends at 8.
    await corregir('admin', 8)
    await corregir('admin', 8)
    expect(await existencia(carne)).toBe(8)
    await contar(carne, 3)
    // The branch was counted at 3 after the goods had arrived. The line of the transfer changes to
    // 6, while the shelf keeps what was counted.
    await corregir('admin', 6)
    expect(await existencia(carne)).toBe(3)
    expect(
      await consultar(
        'select sum(cantidad_recibida)::float as llego from traspaso_items where traspaso_id = $1',
        uno.id,
      ),
    ).toEqual([{ llego: 6 }])
    await expect(corregir('admin', 100)).rejects.toThrow('en otro envío')
    await corregir('admin', 1)
    await corregir('admin', 1, { p_items: [], p_notas: 'Llegó abierto' })
  })

  test('that is cancelled and received at the same moment ends in one place', async () => {
    // Either call may win, and one round would show a single outcome. Whoever wins, the 10 lie in
    // one place: in the warehouse after a cancellation, in the branch after an arrival.
    for (let vuelta = 0; vuelta < 10; vuelta++) {
      await ajustar('ajuste', carne, 10)
      await contar(carne, 0)
      const uno = await envio()
      const fin = await Promise.allSettled([cancelar(uno), recibir(uno)])
      expect(fin.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
      expect([await existencia(carne), (await enBodega(carne))?.cantidad]).toEqual(
        fin[0].status === 'fulfilled' ? [0, 10] : [10, 0],
      )
    }
  })
})

describe('a deleted sale', () => {
  const venderEnMesa = (tacos: number, cobrada = true) =>
    vender(tacos, cobrada, undefined, undefined, casa.mesa)

  test('gives back what it had taken and leaves its trace, once', async () => {
    await contar(casa.tortilla, 100)
    // A taco takes 2.5 tortillas, so two take 5 of the 100.
    const venta = await venderEnMesa(2)
    expect(await existencia(casa.tortilla)).toBe(95)
    await expect(eliminar([venta], 'cajero')).rejects.toThrow('permiso')
    await expect(eliminar([venta], 'encargado', ' ')).rejects.toThrow('motivo')
    // Seen while it was open: by now the money lies in the drawer.
    const p_visto = { pedidos: 1, total: 200, cobrada: false }
    await expect(
      local.llamar('encargado', 'eliminar_venta', {
        p_order_ids: [venta],
        p_justificacion: 'Se fue',
        p_visto,
      }),
    ).rejects.toMatchObject({ hint: 'cuenta_cambiada' })
    // Somebody of another company gets null and no reason, and the sale stays, as the deletions
    // that follow still find it.
    expect(await eliminar([venta], 'vecino')).toBeNull()
    // One of the two deletes and the other learns that it was done already. Which is which is
    // open, but both answers have to occur, and the tortillas come back once, to 100 and not 105.
    const respuestas = await Promise.all([eliminar([venta]), eliminar([venta])])
    expect(respuestas).toContainEqual({ repetido: false, sin_inventario: false })
    expect(respuestas).toContainEqual({ repetido: true })
    expect(await existencia(casa.tortilla)).toBe(100)
    expect(await consultar('select id from orders where id = $1', venta)).toEqual([])
    expect(
      await consultar(
        'select table_number, total::float, justification, deleted_by from deleted_sales_audit where $1 = any (order_ids)',
        venta,
      ),
    ).toEqual([
      { table_number: 1, total: 200, justification: 'Duplicada', deleted_by: local.cuentas.encargado },
    ])
  })

  test('frees its table; other days are the administration’s', async () => {
    const abierta = await venderEnMesa(1, false)
    await consultar(`update orders set created_at = created_at - interval '1 day' where id = $1`, abierta)
    await expect(eliminar([abierta])).rejects.toThrow('Solo administración')
    // One of the two orders does not exist, so the account is no longer what the person saw, and
    // the one that does exist must not be deleted by itself.
    await expect(eliminar([abierta, id(998)], 'admin')).rejects.toThrow('La cuenta cambió')
    expect(await eliminar([abierta], 'admin')).toEqual({ repetido: false, sin_inventario: true })
    expect(await consultar('select status from restaurant_tables where id = $1', casa.mesa)).toEqual([
      { status: 'libre' },
    ])
  })

  test('that began before midnight is not half deleted by who sees the rest of it alone', async () => {
    const [antes, despues] = [await venderEnMesa(1), await venderEnMesa(1)]
    // Moves one order to the day before and gives both the same time of payment, as now() does not
    // change within a statement. They are then one account that reaches over midnight.
    await consultar(
      `update orders set paid_at = now(), created_at = now() - case id when $1 then interval '1 day' else '0' end
       where id in ($1, $2)`,
      antes,
      despues,
    )
    await expect(eliminar([despues])).rejects.toThrow('Solo administración')
    // As long as yesterday's evening is served, it is today's.
    const horas =
      'update privado.business_settings set web_open_time = $2, web_close_time = $3 where branch_id = $1'
    // Closing a minute before opening makes the working day run past midnight, so the order of
    // yesterday still belongs to today and the manager may delete both.
    await consultar(horas, casa.centro, '23:59', '23:58')
    expect(await eliminar([antes, despues])).toMatchObject({ repetido: false })
    // Back to a day that ends with the calendar, for the test that follows.
    await consultar(horas, casa.centro, '00:00', '23:59')
  })
})

// Whatever happens at the same time, the shelves hold what people did: by the ledger, and by their own reckoning.
const SEMILLA = Number(process.env.SEMILLA ?? 1)

test(`busy days leave the stock that they add up to, from seed ${SEMILLA}`, {
  timeout: 120_000,
}, async () => {
  let estado = SEMILLA
  // Gives a whole number from 0 to hasta - 1 and moves the state on. The shift by zero makes the
  // number unsigned, as a negative remainder would not do for an index. The acts draw their
  // numbers before their first await, so the seed fixes the choices, though not the order in which
  // the database gets to them.
  const azar = (hasta: number) => {
    estado = (Math.imul(estado ^ (estado >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0
    return ((estado ^ (estado >>> 13)) >>> 0) % hasta
  }
  const uno = <Cosa>(cosas: readonly Cosa[]) => cosas[azar(cosas.length)] as Cosa
  // Eighths from 0.125 to 25. Binary fractions like these add up without rounding, which lets the
  // notebook be compared exactly with the sums of the database.
  const cantidad = () => (1 + azar(200)) / 8
  /** The ingredient that most are after at the moment: changes have to meet. */
  let buscado: string = casa.tortilla
  const insumo = () => (azar(3) === 0 ? uno(insumos) : buscado)
  // Both ledgers start empty and the shelves at zero. The last query relies on that, as it takes 0
  // for the stock before the first line.
  await consultar('truncate stock_movements, bodega_movimientos')
  await consultar('update branch_stock set current_stock = 0')
  await consultar('update bodega_stock set cantidad = 0')

  /** What was done, by place, kind and ingredient. */
  const cuaderno = new Map<string, number>()
  const anotar = (lugar: string, tipo: string, insumo: string, cambio: number) => {
    // Place, kind and ingredient with spaces between them, just as the query on the ledgers builds
    // its key. The two have to stay alike.
    const clave = `${lugar} ${tipo} ${insumo}`
    cuaderno.set(clave, (cuaderno.get(clave) ?? 0) + cambio)
  }
  const tomarDe = <Cosa>(cosas: Cosa[]) => cosas.splice(azar(cosas.length), 1)[0]
  /** As somebody does who got no answer. The first may be refused and the second find what was missing. */
  async function quizaDosVeces(acto: () => Promise<unknown>) {
    const intentos = azar(3) === 0 ? [acto(), acto()] : [acto()]
    // Waits for both attempts, so nothing is still running when the act is noted. It then counts
    // as done if either got through; if none did, the first error is passed on by itself, because
    // the loop below reads its message.
    await Promise.allSettled(intentos)
    await Promise.any(intentos).catch(({ errors }: AggregateError) => Promise.reject(errors[0]))
  }
  const enCamino: { envio: Envio; sucursal: string }[] = []
  const ventas: { pedido: string; tacos: number }[] = []
  // The sign is -1 for a sale and 1 for its deletion. Both go under "venta", so a deleted sale
  // cancels out.
  const gasto = (tacos: number, signo: number) => {
    anotar(casa.centro, 'venta', casa.tortilla, signo * tacos * 2.5)
    anotar(casa.centro, 'venta', carne, signo * tacos * 2)
  }

  const actos: Record<string, () => Promise<void>> = {
    async compra() {
      const items = [insumo(), insumo()].map((ingredient_id) => ({
        ingredient_id,
        cantidad: cantidad(),
        costo_unitario: azar(90) / 8,
      }))
      // Made outside the function that is repeated, so both attempts carry the same key and the
      // purchase may be noted once.
      const igual = { p_clave: crypto.randomUUID(), p_actualizar_costo: azar(2) === 0 }
      await quizaDosVeces(() => comprar(items, igual))
      for (const item of items) anotar('bodega', 'compra', item.ingredient_id, item.cantidad)
    },
    async envio() {
      const sucursal = uno([casa.centro, norte])
      const envio = await enviar(
        sucursal,
        [insumo(), insumo()].map((ingredient_id) => ({ ingredient_id, cantidad: cantidad() })),
      )
      for (const renglon of envio.renglones) anotar('bodega', 'traspaso', renglon.insumo, -renglon.cantidad)
      enCamino.push({ envio, sucursal })
    },
    async llegada() {
      // Taken off the list before the first await, so no other arrival of the same round picks the
      // same transfer.
      const llega = tomarDe(enCamino)
      if (!llega) return
      const parte = uno([1, 1, 0.5, 0])
      // At times a cancellation runs against the arrival. The bare rejection stands for a round
      // without one. Only what succeeded is noted, and what did not arrive is not given back to
      // the warehouse.
      const fin = await Promise.allSettled([
        recibir(llega.envio, (enviada) => enviada * parte, 'admin'),
        azar(2) === 0 ? cancelar(llega.envio) : Promise.reject(),
      ])
      for (const { insumo, cantidad: enviada } of llega.envio.renglones) {
        if (fin[0].status === 'fulfilled') anotar(llega.sucursal, 'entrada', insumo, enviada * parte)
        if (fin[1].status === 'fulfilled') anotar('bodega', 'cancelacion', insumo, enviada)
      }
    },
    async merma() {
      const [cual, kilos] = [insumo(), cantidad()]
      await ajustar('merma', cual, kilos)
      anotar('bodega', 'merma', cual, -kilos)
    },
    async conteo() {
      // Counted while a table is eating, what it ate would not be taken again.
      const [cual, hay] = [uno([cebolla, salsa]), cantidad()]
      const p_motivo = `${hay}`
      await (azar(2) === 0 ? contar(cual, hay, { p_motivo }) : ajustar('ajuste', cual, hay, { p_motivo }))
    },
    async movimiento() {
      const [cual, cambio, p_branch_id] = [insumo(), cantidad() * uno([1, -1]), uno([casa.centro, norte])]
      const igual = { p_branch_id, p_clave: crypto.randomUUID() }
      await quizaDosVeces(() => mover(cual, cambio, igual))
      anotar(p_branch_id, cambio > 0 ? 'entrada' : 'salida', cual, cambio)
    },
    async produccion() {
      // Both may turn out to be onions. The production then has two lines of one ingredient, and
      // the notebook adds up 1.5 and 0.25.
      const [de, otro, salen] = [uno([cebolla, carne]), uno([cebolla, casa.tortilla]), cantidad()]
      await local.llamar('admin', 'produce_compound', {
        p_branch_id: casa.centro,
        p_result_ingredient_id: salsa,
        p_result_qty: salen,
        p_consumptions: [
          { ingredient_id: de, qty: 1.5 },
          { ingredient_id: otro, qty: 0.25 },
        ],
      })
      anotar(casa.centro, 'produccion', salsa, salen)
      anotar(casa.centro, 'produccion', de, -1.5)
      anotar(casa.centro, 'produccion', otro, -0.25)
    },
    async venta() {
      const tacos = 1 + azar(4)
      ventas.push({ pedido: await vender(tacos), tacos })
      gasto(tacos, -1)
    },
    async ventaConAnulacion() {
      const pedido = await vender(3, false)
      const [linea] = await consultar<{ id: string }>(
        'select id from order_items where order_id = $1',
        pedido,
      )
      await local.llamar('cajero', 'void_order_item', {
        p_item_id: linea?.id,
        p_pin: casa.pin,
        p_reason: 'Error',
        p_cantidad: 1,
      })
      // One of three tacos was voided, so 200 are due and the stock of two is gone.
      await pagar(pedido, 200)
      ventas.push({ pedido, tacos: 2 })
      gasto(2, -1)
    },
    async ventaEliminada() {
      // Removed from the list at once, so two deletions in a round do not note the same sale
      // twice.
      const venta = tomarDe(ventas)
      if (!venta) return
      await quizaDosVeces(() => eliminar([venta.pedido]))
      gasto(venta.tacos, 1)
    },
  }
  // Purchases, transfers and arrivals are in the list twice and come up twice as often as the
  // other acts, which keeps goods coming.
  const nombres = [...Object.keys(actos), 'compra', 'envio', 'llegada']
  for (let ronda = 0; ronda < 60; ronda++) {
    buscado = uno(insumos)
    const alMismoTiempo = Array.from({ length: 12 }, () => uno(nombres))
    // Twelve acts start together, and the next round waits until they are over. Between rounds the
    // shelves are at rest, and sales and transfers of one round can be picked up by the next.
    const fines = await Promise.allSettled(alMismoTiempo.map((nombre) => actos[nombre]?.()))
    for (const [i, fin] of fines.entries()) {
      // Refused for want of stock, never for having met somebody else's change.
      if (fin.status === 'rejected')
        expect([alMismoTiempo[i], fin.reason.message]).toEqual([
          alMismoTiempo[i],
          expect.stringMatching(/suficiente/),
        ])
    }
  }

  const libro = await consultar<{ clave: string; suma: number }>(`
    select concat_ws(' ', lugar, tipo, ingredient_id) as clave, sum(cantidad)::float as suma from (
      select branch_id::text as lugar, movement_type as tipo, ingredient_id, quantity as cantidad from stock_movements
      union all select 'bodega', tipo, ingredient_id, cantidad from bodega_movimientos
    ) m where tipo <> 'ajuste' group by 1 having sum(cantidad) <> 0 order by 1`)
  // Sums of zero are left out here as in the query, for instance a sale that was deleted again or
  // a delivery of which nothing arrived.
  const esperado = [...cuaderno].filter(([, suma]) => suma !== 0).map(([clave, suma]) => ({ clave, suma }))
  expect(libro).toEqual(esperado.sort((a, b) => (a.clave < b.clave ? -1 : 1)))
  // Each part returns the rows that do not add up, so an empty list is what is wanted: a branch
  // shelf against its movements, the warehouse against its own, and the total of an ingredient
  // against its branches. Shelves without movements count as zero. Counts are included here,
  // unlike in the comparison with the notebook, because they too must be in the ledger with the
  // difference they made.
  expect(
    await consultar(`
      select s.branch_id::text, s.ingredient_id, s.current_stock as hay, sum(m.quantity) as movido
      from branch_stock s left join stock_movements m using (branch_id, ingredient_id)
      group by 1, 2, 3 having s.current_stock <> coalesce(sum(m.quantity), 0)
      union all
      select 'bodega', s.ingredient_id, s.cantidad, sum(m.cantidad)
      from bodega_stock s left join bodega_movimientos m using (bodega_id, ingredient_id)
      group by 1, 2, 3 having s.cantidad <> coalesce(sum(m.cantidad), 0)
      union all
      select 'empresa', g.id, g.current_stock, sum(s.current_stock)
      from ingredients g left join branch_stock s on s.ingredient_id = g.id
      group by 1, 2, 3 having g.current_stock <> coalesce(sum(s.current_stock), 0)`),
  ).toEqual([])
  // Read from the first line to the last, each goes on where the one before it ended.
  expect(
    await consultar(`
      select * from (
        select m.*, lag(queda, 1, 0) over (partition by lugar, ingredient_id order by created_at) as quedaba from (
          select branch_id::text as lugar, ingredient_id, previous_stock as habia, quantity as cantidad,
            new_stock as queda, created_at
          from stock_movements
          union all
          select 'bodega', ingredient_id, existencia_despues - cantidad, cantidad, existencia_despues, created_at
          from bodega_movimientos
        ) m
      ) m where quedaba <> habia or habia + cantidad <> queda`),
  ).toEqual([])
})
