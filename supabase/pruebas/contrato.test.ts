/*
 * Holds the database to what its clients already send and ask for. Many of the tests work on one
 * demo database under the account of a role, so that its rights count along with tables, relations
 * and constraints. Others read the catalogue of PostgreSQL for indexes and argument names, or run
 * the migrations one by one in a database of their own. Rows that one test adds stay for the next,
 * and the refusal of duplicates builds on the inserts made just before it.
 */
import { randomUUID } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { BaseDatos } from '../../server/database/base.ts'
import { prestarBase } from '../../server/pruebas/bases/base.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

// What the screens ask for, in the words of the client library that they use: a relation, a column or a right that
// a migration takes away is missed here first.

const cuentas: { id: string; email: string }[] = JSON.parse(
  readFileSync('supabase/seed/cuentas.json', 'utf8'),
)
const idDe = (rol: string) => cuentas.find(({ email }) => email === `${rol}@demo.test`)?.id ?? ''
const demo = '10000000-0000-4000-8000-000000000000'
const branch_id = '10000000-0000-4000-8000-000000000001'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase', { demo: true })
})
afterAll(() => servidor.cerrar())

/**
 * Signs in with the token of the demo account for that role, so its queries see and change what
 * the role is granted. servidor.base is used beside it to prepare or inspect rows directly.
 */
const como = async (rol: string): Promise<SupabaseClient> => servidor.cliente(await servidor.token(idDe(rol)))

// Role, table and the text of the select. Where two foreign keys lead to the same table, as in
// ingredient_conversions, the key is named, or the request would be ambiguous; !inner drops the
// rows that lack the related one.
test.each([
  ['admin', 'bodega_compras', 'suppliers(name), bodega_compra_items(cantidad, ingredients(name, unit))'],
  ['encargado', 'traspasos', 'folio, branches(name), traspaso_items(id, ingredients(name, unit))'],
  ['admin', 'branch_stock', 'current_stock, ingredient:ingredients(name, min_stock_alert)'],
  ['admin', 'ingredients', '*, supplier:suppliers(*)'],
  ['admin', 'ingredient_conversions', 'a:ingredients!ingredient_conversions_source_ingredient_id_fkey(*)'],
  ['admin', 'ingredient_conversions', 'a:ingredients!ingredient_conversions_result_ingredient_id_fkey(*)'],
  ['admin', 'conversion_inputs', '*, ingredient:ingredients(*)'],
  ['admin', 'compound_recipes', '*, result_ingredient:ingredients(*)'],
  ['admin', 'compound_recipe_ingredients', 'quantity, ingredient:ingredients(*)'],
  ['admin', 'stock_movements', '*, ingredient:ingredients(*)'],
  ['encargado', 'product_recipes', 'quantity, notes, ingredients(name, unit)'],
  ['cajero', 'orders', '*, order_items(*), order_payments(metodo, monto), restaurant_tables(table_number)'],
  ['cajero', 'order_items', 'id, orders!inner(restaurant_tables(table_number)), products(no_va_a_cocina)'],
  ['admin', 'order_feedback', 'rating, orders!inner(branch_id)'],
  ['admin', 'delivery_assignments', 'driver_id, order:orders!inner(customer_name, branch_id)'],
  ['repartidor', 'delivery_assignments', 'order:orders!inner(customer_name, order_items(product_name))'],
  ['sin_rol', 'checklist_templates', '*, checklist_areas(*)'],
  ['mesero', 'checklist_assignments', 'checklist_templates!inner(name, checklist_areas(name, color))'],
  ['admin', 'checklist_task_completions', '*, checklist_tasks(title, evidence_type)'],
  ['co_admin', 'repair_tickets', '*, checklist_areas(*)'],
  ['mesero', 'user_branches', 'branch:branches!inner(id, name, timezone, lat, lng, company_id)'],
])('%s reads %s with %s', async (rol, tabla, columnas) => {
  const { data, error } = await (await como(rol)).from(tabla).select(columnas).limit(5)
  expect(error).toBeNull()
  // Rows that a policy hides cause no error, they are just not there, so an empty answer has to
  // count as a failure too.
  expect(data).not.toEqual([])
})

type Alta = [tabla: string, fila: object]
const fecha = '2027-02-01'
/**
 * These rows are added twice: by the test of the roles and by the one after it, which expects a
 * refusal. The last has branch_id null, and as a plain unique index takes nulls for different
 * values, its refusal needs a rule that covers them.
 */
const sinRepetir: Alta[] = [
  // The longitude of somebody who typed the latitude with a decimal comma.
  ['branches', { company_id: demo, name: 'Sur', slug: 'sur', lat: null, lng: -99, mp_terminales: ['A1'] }],
  ['closure_days', { branch_id, date: fecha, reason: 'Inventario' }],
  ['closure_days', { branch_id: null, date: fecha, reason: null }],
]
const deAmbosAdministradores: Alta[] = [
  ...sinRepetir,
  ['work_areas', { branch_id, name: 'Postres', pin_code: '9876', is_active: true }],
  ['promotions', { name: '3x2', price: 0, valid_days: ['martes', 'lunes'], valid_from_time: '13:00' }],
  ['menu_banners', { image_url: '/x.jpg', sort_order: 9 }],
  ['suppliers', { name: 'La Huerta', contact_name: null }],
  ['ingredients', { name: 'Sal', unit: 'g', type: 'base', current_stock: 0, cost_per_unit: 0.085 }],
  ['additional_income', { branch_id, name: 'Renta del salón', amount: 5, income_date: fecha }],
  ['fixed_expenses', { branch_id, name: 'Agua', amount: 5, frequency: 'monthly', is_active: true }],
]
const delAdminSolo: Alta[] = [
  ['restaurant_tables', { branch_id, table_number: 90, capacity: 4, status: 'libre' }],
  ['floor_plan_areas', { branch_id, name: 'Azotea', color: '#3B82F6', width: 200, height: 150 }],
  ['costos_centrales', { fecha, concepto: 'Contadora', monto: 5 }],
  ['saldos_movimientos', { branch_id, tipo: 'conteo', fecha, cuenta: 'banco', monto: 0 }],
  ['inversion_aportaciones', { branch_id, user_id: null, fecha, monto: 5, concepto: 'Horno' }],
  ['repartos_mes', { branch_id, mes: fecha, datos: { config: {} } }],
  ['checklist_areas', { name: 'Bodega', color: '#3B82F6', is_active: true }],
  ['kb_categories', { name: 'Bebidas', description: null, display_order: 9 }],
]

test.each([
  ...deAmbosAdministradores.map((alta) => ['co_admin', 'encargado', ...alta] as const),
  ...delAdminSolo.map((alta) => ['admin', 'co_admin', ...alta] as const),
  ['call_center', 'mesero', 'customers', { phone: '5512345678', name: 'Ana', source: 'delivery' }] as const,
])('%s, not %s, adds to %s: %o', async (puede, noPuede, tabla, fila) => {
  // 42501 is PostgreSQL's code for a missing privilege. The refusal is tried first, while the row
  // is not there yet, so that it cannot be mistaken for a duplicate. Nothing is read back after
  // the insert, so the role needs no right to read the table.
  expect((await (await como(noPuede)).from(tabla).insert(fila)).error).toMatchObject({ code: '42501' })
  expect(await (await como(puede)).from(tabla).insert(fila)).toMatchObject({ error: null, status: 201 })
})

test('what exists already is refused by the word that the screens look for', async () => {
  const admin = await como('admin')
  for (const [tabla, fila] of sinRepetir) {
    const { error } = await admin.from(tabla).insert(fila)
    expect(error?.message, tabla).toContain('duplicate')
  }
})

test.each([
  ['products', 'slug', 'taco-al-pastor'],
  ['ingredients', 'name', 'Aguacate'],
  ['suppliers', 'name', 'Vinos y Agaves del Valle'],
  ['customers', 'phone', '5501512206'],
  ['checklist_templates', 'name', 'Apertura de cocina'],
])('%s in use are not deleted', async (tabla, columna, valor) => {
  // 23503 is a broken foreign key: other rows still point to this one. A filter that finds nothing
  // would end without an error, so the test also fails if the demo data lose the row.
  const borrado = await (await como('admin')).from(tabla).delete().eq(columna, valor)
  expect(borrado).toMatchObject({ status: 409, error: { code: '23503' } })
})

test('whoever deletes an account, a branch or a restaurant waits for no table to be read from end to end', async () => {
  // Lists the foreign keys for which no index starts with one of their columns; without one,
  // PostgreSQL has to scan the table for rows that point to what is deleted. A partial index
  // counts only if its condition contains IS NOT NULL, since a null points to nothing. conkey
  // counts from 1 and indkey from 0, so both subscripts mean the first column.
  const sinIndice = await servidor.base.consultar<{ referencia: string }>(`
    select c.conrelid::regclass || ' (' || a.attname || ')' as referencia
    from pg_constraint c join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
    where c.contype = 'f' and not exists (select from pg_index i
      where i.indrelid = c.conrelid and i.indkey[0] = any (c.conkey)
        and coalesce(pg_get_expr(i.indpred, i.indrelid) like '%IS NOT NULL%', true))
    order by 1`)
  // These stay small.
  expect(sinIndice.map(({ referencia }) => referencia)).toEqual([
    'device_tokens (branch_id)',
    'privado.permisos_de_encargado (branch_id)',
    'push_campaigns (branch_id)',
  ])
})

test('the settings of a new branch are there before its screen asks for them', async () => {
  const admin = await como('admin')
  const nueva = { company_id: demo, name: 'Oriente', slug: 'oriente' }
  const { data: sucursal } = await admin.from('branches').insert(nueva).select('id').single()
  for (const tabla of ['business_settings', 'kitchen_settings']) {
    // Only the branch was inserted, so its one row in each of these tables has to come from the
    // database itself.
    const ajustes = await admin.from(tabla).select('*').eq('branch_id', sucursal?.id)
    expect(ajustes.data, tabla).toHaveLength(1)
  }
})

test('a kitchen tablet works like a cook, and has no role that would make it a person', async () => {
  const tableta = '10000000-0000-4000-8000-0000000000ff'
  // The account gets a company, a branch and an entry in pantallas_cocina, but no row in
  // user_roles. Rights that look at roles alone would leave it with nothing to read below.
  await servidor.base.ejecutar(`
    insert into auth.users (id) values ('${tableta}');
    insert into profiles (user_id, company_id) values ('${tableta}', '${demo}');
    insert into user_branches values ('${tableta}', '${branch_id}');
    insert into pantallas_cocina (user_id) values ('${tableta}')`)
  const cocina = servidor.cliente(await servidor.token(tableta))
  expect((await cocina.from('user_roles').select('role').eq('user_id', tableta)).data).toEqual([])

  // Nothing is sent before the await, so the filter by branch on the next line still goes into the
  // same request.
  const pendientes = cocina.from('orders').select('order_items(id)').eq('status', 'pendiente')
  const [pedido] = (await pendientes.eq('branch_id', branch_id)).data ?? []
  const tachados = pedido?.order_items.map(({ id }) => ({ order_item_id: id, branch_id })) ?? []
  // With ignoreDuplicates only new rows come back, so the answer must hold at least one item that
  // was not crossed out before.
  const tachar = cocina.from('kitchen_crossed_items').upsert(tachados, { ignoreDuplicates: true })
  expect((await tachar.select()).data).not.toHaveLength(0)
  expect((await cocina.from('expenses').select('id')).data).toEqual([])
})

test('the pay of somebody who has left can still be corrected', async () => {
  const admin = await como('admin')
  const user_id = idDe('cocinero')
  await servidor.base.ejecutar(`delete from user_roles where user_id = '${user_id}'`)
  // user_id is sent along unchanged, and the rule that the person must work there lets that pass;
  // it stops the new line inserted below.
  const linea = admin.from('payroll').update({ user_id, salary: 900 }).eq('user_id', user_id).select('salary')
  expect(await linea).toMatchObject({ error: null, data: [{ salary: 900 }] })
  const nueva = { branch_id, user_id, salary: 900 }
  expect((await admin.from('payroll').insert(nueva)).error?.message).toMatch('no trabaja')
})

// What a till of the first release sends when it comes back with what it sold. Names are only ever added here, by
// queues that send more.
test.each([
  ['abrir_caja', 'session_id branch fondo opened_at'],
  ['reclamar_comanda', 'batch area branch device ya_impresa'],
  [
    'crear_pedido_local',
    `branch_id tipo items clave table_id order_id guests notas cliente envio descuento descuento_tipo
      descuento_motivo nuevo_order_id batch_id creado_en folio_local device_id offline`,
  ],
  [
    'cobrar_cuenta',
    `order_ids pagos descuento descuento_tipo propina session_id clave descuento_motivo club club_autorizacion
      paid_at`,
  ],
  ['caja_ligar_cliente', 'order_ids phone name acepta club customer clave'],
  ['void_order_item_offline', 'op_id item_id pin reason cantidad client_ts visto'],
  ['registrar_retiro', 'withdrawal_id session_id monto motivo creado_en'],
  ['check_void_pin', 'pin branch'],
  ['registrar_conflicto_sync', 'op_id tipo payload error branch'],
])('%s takes what an older till has kept', async (funcion, argumentos) => {
  const enviados = argumentos.split(/\s+/).map((nombre) => `p_${nombre}`)
  // Arguments with a default come last, so the first pronargs - pronargdefaults names are the
  // required ones: of five with two defaults, the first three.
  const [firma] = await servidor.base.consultar<{ nombres: string[]; obligatorios: number }>(
    `select proargnames as nombres, pronargs - pronargdefaults as obligatorios from pg_proc
      where pronamespace = 'public'::regnamespace and proname = $1`,
    [funcion],
  )
  // Checked both ways: the function knows each name that is sent, and requires none beyond them.
  expect(firma?.nombres).toEqual(expect.arrayContaining(enviados))
  expect(enviados).toEqual(expect.arrayContaining(firma?.nombres.slice(0, firma.obligatorios) ?? []))
})

// Whoever has a screen open during an update goes on with the version before, and the migrations tell what that could write.
test('what pages of the versions before write is still taken', async () => {
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-'))
  await mkdir(join(carpeta, 'migrations'))
  const prestada = await prestarBase(carpeta)
  const base = await BaseDatos.abrir(prestada.destino)
  /** For each version what its functions and tables take, and whether it has to be there. */
  const versiones: Map<string, Map<string, boolean>>[] = []
  for (const archivo of readdirSync('supabase/migrations').sort()) {
    await base.ejecutar(readFileSync(`supabase/migrations/${archivo}`, 'utf8'))
    // One row for each thing that a signed-in user may send: '()' for the function itself, its
    // arguments, and the columns to insert or update. '()' comes first with n = 1, hence the + 1:
    // of three arguments with one default, '()' and the first two have to be there, and the third,
    // with n = 4, does not. A column is required for an insert only if it is not null and has no
    // default.
    const filas = await base.consultar<{ donde: string; que: string; debe: boolean }>(`
      select p.proname as donde, a.que, a.n <= p.pronargs - p.pronargdefaults + 1 as debe
      from pg_proc p cross join unnest('()'::text || p.proargnames[:p.pronargs]) with ordinality a (que, n)
      where p.pronamespace = 'public'::regnamespace and has_function_privilege('authenticated', p.oid, 'execute')
      union all
      select t.relname, concat(c.attname, ' ', acto), acto = 'insert' and c.attnotnull and not c.atthasdef
      from pg_attribute c join pg_class t on t.oid = c.attrelid cross join unnest('{insert,update}'::text[]) acto
      where t.relnamespace = 'public'::regnamespace and t.relkind = 'r' and c.attnum > 0
        and has_column_privilege('authenticated', t.oid, c.attnum, acto)`)
    const porDonde = Map.groupBy(filas, ({ donde }) => donde)
    versiones.push(
      new Map(
        [...porDonde].map(([donde, suyas]) => [donde, new Map(suyas.map(({ que, debe }) => [que, debe]))]),
      ),
    )
  }
  await base.cerrar()
  await prestada.devolver()
  await rm(carpeta, { recursive: true })

  const hoy = versiones.at(-1)
  // Holds each state against the last one, for the functions and tables that it had. What was
  // taken then and is gone now would be refused to an old page; what is required now and was
  // optional or unknown then is something that such a page may leave out. A function that was
  // dropped shows up with '()' and its arguments.
  const faltas = versiones.flatMap((version) =>
    [...version].flatMap(([donde, antes]) => {
      const ahora = hoy?.get(donde) ?? new Map<string, boolean>()
      const sobran = [...antes.keys()].filter((que) => !ahora.has(que))
      const exigidas = [...ahora].flatMap(([que, debe]) => (debe && !antes.get(que) ? que : []))
      return [...sobran, ...exigidas].map((que) => `${donde} ${que}`)
    }),
  )
  // What no page sent any more, or ever.
  expect(new Set(faltas)).toEqual(
    new Set([
      'kds_confirmar ()',
      'kds_confirmar p_branch',
      ...['payroll', 'fixed_expenses'].flatMap((tabla) =>
        ['insert', 'update'].map((acto) => `${tabla} montos_anteriores ${acto}`),
      ),
    ]),
  )
})

// Half a Chilean peso cannot be paid, and still the first tills took it off: guests have paid what those worked out.
test('what an older till has charged is taken to the cent', async () => {
  const cajero = await como('cajero')
  const llamar = async (funcion: string, argumentos: object) =>
    (await cajero.rpc(funcion, argumentos).throwOnError()).data
  const creado = new Date().toISOString()
  const abierta = cajero
    .from('cash_register_sessions')
    .select('id')
    .match({ user_id: idDe('cajero'), branch_id, status: 'open' })
  const p_session_id = (await abierta.single().throwOnError()).data.id
  for (const [moneda, precio, descuento, cobrado] of [
    ['MXN', 40.05, 4.01, 36.04],
    ['CLP', 12345, 1234.5, 11110.5],
  ] as const) {
    // Ten per cent of 40.05 is 4.005, taken off as 4.01, which leaves 36.04. Of 12,345 it is
    // 1,234.5, which leaves 11,110.5.
    await servidor.base.consultar('update companies set currency = $1 where id = $2', [moneda, demo])
    const [platillo] = await servidor.base.consultar<{ id: string }>(
      'update products set price = $1 where id = (select id from products where company_id = $2 limit 1) returning id',
      [precio, demo],
    )
    // The id is made here and not by the database, so cobrar_cuenta can name the order without the
    // answer of the call that creates it.
    const p_nuevo_order_id = randomUUID()
    await llamar('crear_pedido_local', {
      p_branch_id: branch_id,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: platillo?.id, quantity: 1, precio_cliente: precio }],
      p_clave: randomUUID(),
      p_descuento: 10,
      p_descuento_tipo: 'percentage',
      p_nuevo_order_id,
      p_creado_en: creado,
      p_offline: true,
    })
    // p_descuento is the money taken off here, 4.01 in the first round, although its type says
    // percentage; the order above was given the 10 itself.
    const cobro = {
      p_order_ids: [p_nuevo_order_id],
      p_pagos: [{ metodo: 'efectivo', monto: cobrado }],
      p_descuento: descuento,
      p_descuento_tipo: 'percentage',
      p_session_id,
      p_clave: randomUUID(),
      p_paid_at: creado,
    }
    // The sum has to come back as it was paid, half peso included: rounded to whole pesos,
    // 11,110.5 would no longer match.
    expect(await llamar('cobrar_cuenta', cobro), moneda).toMatchObject({ cobrado })
  }
})
