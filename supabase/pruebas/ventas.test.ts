/*
 * Checks what each role may read and change in the database by running real statements under that
 * person's claims. Two restaurants are set up once; tables, orders and drawers are laid out afresh
 * before each test, while accounts, customers and whatever else a test adds stay for the tests
 * after it. `como` acts as a person, whereas direct calls on `servidor.base` arrange data that the
 * person could not. A refusal shows in one of two ways, and the tests keep them apart: an error
 * with a code, or an empty list because no row was within reach.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import type { Identidad } from '../../server/identidad.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

/**
 * The position in this list gives each account its id, from 100 for admin to 107 for repartidor,
 * and the lists of readers further down are expected in this same order.
 */
const roles = [
  'admin',
  'encargado',
  'cajero',
  'mesero',
  'cocinero',
  'call_center',
  'inversionista',
  'repartidor',
] as const
type Persona = (typeof roles)[number] | 'otroCajero' | 'otroRepartidor' | 'ajeno'

/**
 * Pads the number to twelve digits, so id(31) ends in 000000000031. The numbers must stay distinct
 * across accounts, branches, tables and orders for a failed comparison to point at one row.
 */
const id = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`
const cuentas: Record<Persona, string> = {
  ...(Object.fromEntries(roles.map((rol, i) => [rol, id(100 + i)])) as Record<
    (typeof roles)[number],
    string
  >),
  otroCajero: id(120),
  otroRepartidor: id(121),
  ajeno: id(122),
}
const [empresa, ajena, centro, sucursalAjena, norte] = [id(1), id(2), id(11), id(12), id(13)]
const [mesa, otraMesa, mesaAjena] = [id(21), id(22), id(23)]
const [abierto, pagado, domicilio, pedidoAjeno, delNorte] = [id(31), id(32), id(33), id(34), id(35)]
/**
 * `fiel` is on a paid order in Norte, `nuevo` only on a delivery still being prepared, and
 * `fielAjeno` belongs to the other restaurant and is on no order.
 */
const [fiel, nuevo, fielAjeno] = [id(41), id(42), id(43)]

let servidor: ServidorDePrueba

/** Runs one statement with the rights of a person, or of a visitor without a session. */
function como(
  quien: Persona | 'visita',
  texto: string,
  valores: readonly unknown[] = [],
  session_id?: string,
) {
  const rol = quien === 'visita' ? 'anon' : 'authenticated'
  // A visitor's claims hold no `sub`. For a person `session_id` stays undefined unless the test
  // passes one, as the test about ended sessions does.
  const identidad: Identidad = {
    rol,
    reclamos: quien === 'visita' ? { role: rol } : { role: rol, sub: cuentas[quien], session_id },
    cabeceras: {},
    metodo: 'POST',
    ruta: '/',
  }
  // Rows are typed with a single `id`, which is why statements that read another column name it
  // `as id`.
  return servidor.base.comoPersona(identidad, (tx) => tx.consultar<{ id: string }>(texto, valores))
}
/**
 * Compares the code alone and leaves the message free. In PostgreSQL 42501 is a missing right,
 * 23503 a broken foreign key and 23505 a duplicate.
 */
const rechazo = (code: string) => expect.objectContaining({ code })

beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase')
  const personas = Object.entries(cuentas).map(([nombre, cuenta]) => {
    // The three extra accounts borrow a role; for the others the name is the role, so `mesero`
    // falls through to itself.
    const rol = { otroCajero: 'cajero', otroRepartidor: 'repartidor', ajeno: 'admin' }[nombre] ?? nombre
    // Nobody is assigned to Norte. What a person sees there comes from the role and not from
    // `user_branches`.
    const [suya, sucursal] = nombre === 'ajeno' ? [ajena, sucursalAjena] : [empresa, centro]
    return `insert into auth.users (id, email) values ('${cuenta}', '${nombre}@prueba.test');
      insert into profiles (user_id, company_id) values ('${cuenta}', '${suya}');
      insert into user_roles values ('${cuenta}', '${suya}', '${rol}');
      insert into user_branches values ('${cuenta}', '${sucursal}');`
  })
  // Companies and branches go in before the accounts, whose rows name them.
  await servidor.base.ejecutar(`
    insert into companies (id, slug, name) values ('${empresa}', 'una', 'Una'), ('${ajena}', 'ajena', 'Ajena');
    insert into branches (id, company_id, name, slug) values
      ('${centro}', '${empresa}', 'Centro', 'centro'), ('${norte}', '${empresa}', 'Norte', 'norte'),
      ('${sucursalAjena}', '${ajena}', 'Ajena', 'ajena');
    ${personas.join('\n')}
    insert into customers (id, company_id, name, phone) values ('${fiel}', '${empresa}', 'Ana', '1'),
      ('${nuevo}', '${empresa}', 'Eva', '2'), ('${fielAjeno}', '${ajena}', 'Luz', '3');
  `)
})
afterAll(() => servidor.cerrar())

// The cascade also empties the tables that refer to these three, such as order lines. Each line
// gets the id of its order, so one constant serves for both in the tests.
beforeEach(() =>
  servidor.base.ejecutar(`
    truncate orders, restaurant_tables, cash_register_sessions cascade;
    insert into restaurant_tables (id, branch_id, table_number) values
      ('${mesa}', '${centro}', 1), ('${otraMesa}', '${centro}', 2), ('${mesaAjena}', '${sucursalAjena}', 1);
    insert into orders (id, branch_id, order_type, table_id, total, status, paid_at) values
      ('${abierto}', '${centro}', 'dine_in', '${mesa}', 100, 'pendiente', null),
      ('${pagado}', '${centro}', 'dine_in', '${mesa}', 100, 'pagado', now()),
      ('${domicilio}', '${centro}', 'delivery', null, 100, 'preparando', null),
      ('${pedidoAjeno}', '${sucursalAjena}', 'dine_in', '${mesaAjena}', 100, 'pendiente', null),
      ('${delNorte}', '${norte}', 'pickup', null, 100, 'pagado', now());
    update orders set customer_id = '${fiel}' where id = '${delNorte}';
    update orders set customer_id = '${nuevo}' where id = '${domicilio}';
    insert into order_items (id, order_id, branch_id, product_name, unit_price, subtotal)
      select id, id, branch_id, 'Taco', 100, 100 from orders;
  `),
)

describe('orders', () => {
  test('are read by those who sell or cook in their branch, and by nobody of another restaurant', async () => {
    const leidos: Record<string, number> = {}
    for (const rol of roles) leidos[rol] = (await como(rol, 'select id from orders')).length
    // Centro has three orders and Norte one: admin reads both branches, the others who sell or
    // cook read Centro alone. The fifth order, of the other restaurant, is in nobody's count.
    expect(leidos).toEqual({
      admin: 4,
      encargado: 3,
      cajero: 3,
      mesero: 3,
      cocinero: 3,
      call_center: 0,
      inversionista: 0,
      repartidor: 0,
    })
    expect(await como('ajeno', 'select id from order_items')).toEqual([{ id: pedidoAjeno }])
    // An empty list would tell a kitchen whose session has ended that every order was cancelled.
    await expect(como('visita', 'select id from orders')).rejects.toEqual(rechazo('42501'))
  })

  test('of other branches tell a kitchen only which of its customers have bought before', async () => {
    const preguntar = (quien: Persona) =>
      como(quien, 'select clientes_con_compras($1) as id', [[fiel, nuevo, fielAjeno]])
    // Asked about three customers, the kitchen hears only of `fiel`, although the order that
    // proves it belongs to Norte, which the cook does not read.
    expect(await preguntar('cocinero')).toEqual([{ id: fiel }])
    expect(await preguntar('repartidor')).toEqual([])
  })

  test('change by hand only in their table and driver', async () => {
    // `returning id` lists the rows that were really changed, so an order out of reach gives an
    // empty list and no error.
    const mover = 'update orders set table_id = $2 where id = $1 returning id'
    expect(await como('mesero', mover, [abierto, otraMesa])).toHaveLength(1)
    const estados = 'select status as id from restaurant_tables where id = any ($1) order by table_number'
    // Table 1 is free again although the paid order still names it: only the open account had kept
    // it taken.
    expect(await como('mesero', estados, [[mesa, otraMesa]])).toEqual([{ id: 'libre' }, { id: 'ocupada' }])
    // Two accounts at one table cannot be parted again, and strangers would pay for both.
    await servidor.base.consultar(
      `insert into orders (company_id, branch_id, order_type, total, table_id) select company_id, branch_id, 'dine_in', 1, $1
       from orders where id = $2`,
      [mesa, abierto],
    )
    await expect(como('mesero', mover, [abierto, mesa])).rejects.toThrow('La mesa destino ya tiene cuenta')
    // Nor do they meet at a third one, from which they would go on together.
    const juntar = `update orders set table_id = $3 where table_id in ($1, $2) and status = 'pendiente' returning id`
    const [libre] = await servidor.base.consultar<{ id: string }>(
      'insert into restaurant_tables (branch_id, table_number) values ($1, 30) returning id',
      [centro],
    )
    // One statement moves both accounts, so neither finds the third table occupied beforehand. A
    // check that looked only at the state before the statement would let them meet.
    await expect(como('mesero', juntar, [mesa, otraMesa, libre?.id])).rejects.toThrow('ya tiene cuenta')
    await servidor.base.consultar('delete from restaurant_tables where id = $1', [libre?.id])
    // Every order of the fixture totals 100, so a total of 1 picks out just the extra one. It has
    // to go, or the next attempts would meet an occupied table.
    await servidor.base.consultar('delete from orders where total = 1')
    expect(await como('mesero', mover, [pagado, otraMesa])).toEqual([])
    expect(await como('cajero', mover, [pedidoAjeno, otraMesa])).toEqual([])
    // The table exists, but in another branch, so the foreign key refuses it: an order can only
    // point at a table of its own branch.
    await expect(como('mesero', mover, [abierto, mesaAjena])).rejects.toEqual(rechazo('23503'))

    const asignar = 'update orders set driver_id = $2 where id = $1 returning id'
    expect(await como('cajero', asignar, [domicilio, cuentas.repartidor])).toHaveLength(1)
    await expect(como('mesero', asignar, [domicilio, cuentas.repartidor])).rejects.toEqual(rechazo('42501'))
    // The till may assign a driver, yet not an account from another restaurant.
    await expect(como('cajero', asignar, [domicilio, cuentas.ajeno])).rejects.toEqual(rechazo('23503'))

    // Even the administrator is refused, so totals, states, lines and payments cannot be written
    // directly. The statement is passed to `expect` as its message, which names the one that got
    // through.
    for (const escritura of [
      'update orders set total = 0',
      `update orders set status = 'pagado'`,
      `insert into orders (branch_id, order_type, total) values ('${centro}', 'pickup', 0)`,
      'delete from order_items',
      `insert into order_payments (order_id, metodo, monto) values ('${abierto}', 'efectivo', 100)`,
    ]) {
      await expect(como('admin', escritura), escritura).rejects.toEqual(rechazo('42501'))
    }
  })

  test('keep their table when it is deleted', async () => {
    await como('admin', 'delete from restaurant_tables where id = $1', [mesa])
    // The open and the paid order both still point at the deleted table, and its number 1 can
    // nevertheless be given to a new one in the same branch.
    expect(await como('admin', 'select id from orders where table_id = $1', [mesa])).toHaveLength(2)
    expect(
      await como(
        'admin',
        'insert into restaurant_tables (branch_id, table_number) values ($1, 1) returning id',
        [centro],
      ),
    ).toHaveLength(1)
  })
})

test('waiters mark a table as taken where somebody sits, and leave the plan to the administrator', async () => {
  // The statement has no condition, so the two rows show that a waiter reaches the tables of his
  // own branch and not the third one.
  expect(await como('mesero', `update restaurant_tables set status = 'ocupada' returning id`)).toHaveLength(2)
  // He asked for both tables to be taken, but only the one with a pending order ends up so. The
  // mark follows the orders, not the value he wrote.
  expect(
    await como(
      'mesero',
      `select table_id as id from orders where status = 'pendiente' and table_id is not null`,
    ),
  ).toEqual(await como('mesero', `select id from restaurant_tables where status = 'ocupada'`))
  await expect(como('mesero', 'update restaurant_tables set capacity = 9')).rejects.toEqual(rechazo('42501'))
  expect(await como('admin', 'update restaurant_tables set capacity = 9 returning id')).toHaveLength(2)
})

test('a driver sees his own deliveries and cannot hand them on', async () => {
  const asignar = `insert into delivery_assignments (order_id, driver_id, branch_id) values ($1, $2, $3) returning id`
  await como('cajero', asignar, [domicilio, cuentas.repartidor, centro])
  // Naming his own branch does not help the cashier: the order itself belongs to another
  // restaurant.
  await expect(como('cajero', asignar, [pedidoAjeno, cuentas.repartidor, centro])).rejects.toEqual(
    rechazo('42501'),
  )

  // To a till where he works too he is not free, though it sees nothing of what he carries.
  const carga = 'select driver_id as id from carga_de_repartidores($1)'
  expect(await como('cajero', carga, [centro])).toEqual([{ id: cuentas.repartidor }])
  expect(await como('mesero', carga, [centro])).toEqual([])

  // The join needs all three tables, so a row comes back only if the driver may read the
  // assignment, the order and its line.
  const entregas = `select o.id from delivery_assignments a join orders o on o.id = a.order_id
    join order_items i on i.order_id = o.id`
  expect(await como('repartidor', entregas)).toEqual([{ id: domicilio }])
  expect(await como('otroRepartidor', entregas)).toEqual([])

  // Whoever takes over is not where the driver before him was, and begins now.
  const salir = `update delivery_assignments set status = 'en_route' where status = 'assigned' returning id`
  // Tries to slip in an old delivery time along with the new driver; the check after the handover
  // expects it to be gone.
  const dar = `update delivery_assignments set driver_id = $1, delivered_at = '2020-01-01' returning driver_id as id`
  await como('cajero', dar, [cuentas.otroRepartidor])
  // The replacement puts two more columns before the condition, so this driver sets off and leaves
  // a position that the next one must not inherit.
  await como('otroRepartidor', `${salir.replace('where', ', current_lat = 19, current_lng = -99 where')}`)
  await como('cajero', dar, [cuentas.repartidor])
  // `concat` skips nulls, so the bare word 'assigned' proves that the start, the delivery time and
  // the position are all empty.
  expect(
    await como(
      'cajero',
      `select concat(status, started_at, delivered_at, current_lat) as id from delivery_assignments`,
    ),
  ).toEqual([{ id: 'assigned' }])
  // The order's own `driver_id` has followed the assignment, though no statement here wrote it.
  expect(await como('cajero', 'select driver_id as id from orders where id = $1', [domicilio])).toEqual([
    { id: cuentas.repartidor },
  ])
  // The former driver changes nothing, while the new one can set off because the status went back
  // to 'assigned'.
  expect(await como('otroRepartidor', salir)).toEqual([])
  expect(await como('repartidor', salir)).toHaveLength(1)
  await expect(
    como('repartidor', 'update delivery_assignments set driver_id = $1', [cuentas.otroRepartidor]),
  ).rejects.toEqual(rechazo('42501'))

  // What is delivered is over: the customer's address does not come back.
  const pasarA = 'update delivery_assignments set status = $1 returning id'
  // The same statement works once: after 'delivered' the driver's own row is out of his reach, and
  // with it the order.
  expect(await como('repartidor', pasarA, ['delivered'])).toHaveLength(1)
  expect(await como('repartidor', pasarA, ['assigned'])).toEqual([])
  expect(await como('repartidor', 'select id from orders')).toEqual([])

  // Of another day, its driver reads it no more, and nobody gives it to somebody else.
  await servidor.base.ejecutar(`update delivery_assignments set assigned_at = now() - interval '2 days'`)
  expect(await como('repartidor', 'select id from delivery_assignments')).toEqual([])
  expect(await como('cajero', dar, [cuentas.otroRepartidor])).toEqual([])
})

test('whoever is signed out, banned or deleted works no longer, however long the token lasts', async () => {
  const sesion = id(51)
  const leer = (quien: Persona) => como(quien, 'select id from orders', [], sesion)
  // An empty list would tell a kitchen that every order was cancelled.
  const terminada = rechazo('PT401')
  // The claims name a session that has no row yet, so a well-formed identity is not enough.
  await expect(leer('cajero')).rejects.toEqual(terminada)
  await servidor.base.ejecutar(
    `insert into auth.sessions (id, user_id, method) values ('${sesion}', '${cuentas.cajero}', 'password')`,
  )
  expect(await leer('cajero')).toHaveLength(3)
  await servidor.base.ejecutar(
    `update auth.users set banned_until = 'infinity' where id = '${cuentas.cajero}'`,
  )
  // The session row is still there; the ban alone stops the cashier. It is lifted afterwards
  // because later tests need this account.
  await expect(leer('cajero')).rejects.toEqual(terminada)
  await servidor.base.ejecutar(`update auth.users set banned_until = null where id = '${cuentas.cajero}'`)

  // Also ends the cashier's session, on which the change feed below relies. The deleted driver is
  // not restored before the next test, so the tests after this one must do without him.
  await servidor.base.ejecutar(
    `delete from auth.sessions; delete from auth.users where id = '${cuentas.otroRepartidor}'`,
  )
  await expect(leer('otroRepartidor')).rejects.toEqual(terminada)

  // A change feed asks for many people at once, and must not fail for those who still work.
  const escucha = JSON.stringify({ role: 'authenticated', sub: cuentas.cajero, session_id: sesion })
  // Sets role and claims by hand, for this transaction only, instead of going through `como`.
  // Reading that way gives the cashier, whose session is gone, an empty list where `como` gives an
  // error.
  const oye = await servidor.base.transaccion(async (tx) => {
    await tx.consultar(`select set_config('role', 'authenticated', true)`)
    await tx.consultar(`select set_config('request.jwt.claims', $1, true)`, [escucha])
    return tx.consultar('select id from orders')
  })
  expect(oye).toEqual([])
})

test('colleagues are known to those who serve and lead; the others know only themselves', async () => {
  const lectores = []
  for (const rol of roles) {
    const perfiles = await como(rol, 'select user_id as id from profiles')
    expect(perfiles).toContainEqual({ id: cuentas[rol] })
    // Everybody finds at least himself, so only a second profile shows that a role knows its
    // colleagues.
    if (perfiles.length > 1) lectores.push(rol)
  }
  expect(lectores).toEqual(['admin', 'encargado', 'cajero', 'mesero'])
})

test('costs are for those who run the branch', async () => {
  await servidor.base.ejecutar(`insert into ingredients (company_id, name) values ('${empresa}', 'Sal')`)
  const lectores = []
  for (const rol of roles) {
    if ((await como(rol, 'select id from ingredients')).length > 0) lectores.push(rol)
  }
  expect(lectores).toEqual(['admin', 'encargado'])
})

test('a cashier has one open drawer, which nobody else touches and which stays closed', async () => {
  // The owner of the drawer is a parameter, so that a cashier can also try to open one in
  // another's name.
  const abrir = `insert into cash_register_sessions (user_id, branch_id, opening_balance, status)
    values ($1, $2, 500, 'open') returning id`
  const [sesion] = await como('cajero', abrir, [cuentas.cajero, centro])
  // The second drawer is refused as a duplicate, not for lack of rights; the two attempts after it
  // fail on rights.
  await expect(como('cajero', abrir, [cuentas.cajero, centro])).rejects.toEqual(rechazo('23505'))
  await expect(como('cajero', abrir, [cuentas.otroCajero, centro])).rejects.toEqual(rechazo('42501'))
  await expect(como('mesero', abrir, [cuentas.mesero, centro])).rejects.toEqual(rechazo('42501'))
  expect(await como('otroCajero', 'select id from cash_register_sessions')).toEqual([])
  expect(await como('admin', 'select id from cash_register_sessions')).toHaveLength(1)

  const retirar = `insert into cash_withdrawals (session_id, amount, reason, user_id, branch_id)
    values ($1, 100, 'Cambio', $2, $3)`
  await como('cajero', retirar, [sesion?.id, cuentas.cajero, centro])
  // He signs with his own name, so what is refused is the drawer, which belongs to the other
  // cashier.
  await expect(como('otroCajero', retirar, [sesion?.id, cuentas.otroCajero, centro])).rejects.toEqual(
    rechazo('42501'),
  )

  const cerrar = `update cash_register_sessions set status = 'closed', closed_at = now(), actual_cash = 0
    where id = $1 returning id`
  expect(await como('cajero', cerrar, [sesion?.id])).toHaveLength(1)
  // A closed drawer is no longer within reach of the update, so its count cannot be rewritten. The
  // duplicate rule covers open drawers only, and the cashier can start a new one.
  expect(await como('cajero', cerrar, [sesion?.id])).toEqual([])
  expect(await como('cajero', abrir, [cuentas.cajero, centro])).toHaveLength(1)
})

test('the kitchen crosses off lines of its own branch, once, from any station', async () => {
  // Two stations may cross off the same line; the second insert then does nothing and raises no
  // error.
  const tachar = `insert into kitchen_crossed_items (order_item_id, branch_id) values ($1, $2)
    on conflict (order_item_id) do nothing`
  await como('cocinero', tachar, [abierto, centro])
  await como('cocinero', tachar, [abierto, centro])
  expect(await como('mesero', 'select order_item_id as id from kitchen_crossed_items')).toEqual([
    { id: abierto },
  ])
  // The branch is the cook's own, but the line is not, and the pair is refused.
  await expect(como('cocinero', tachar, [pedidoAjeno, centro])).rejects.toEqual(rechazo('42501'))
})

test('PINs of preparation areas go in and do not come out', async () => {
  const crear = `insert into work_areas (branch_id, name, pin_code) values ($1, $2, '1234')`
  await como('admin', crear, [centro, 'Barra'])
  // Both areas get the same PIN under different names, so it is the PIN that clashes.
  await expect(como('admin', crear, [centro, 'Cocina'])).rejects.toThrow(
    'Este PIN ya está en uso por otra área',
  )
  expect(await como('cocinero', 'select id from work_areas')).toHaveLength(1)
  // The row can be read but this column cannot, not even by the administrator who wrote it.
  await expect(como('admin', 'select pin_code from work_areas')).rejects.toEqual(rechazo('42501'))
})

test('a customer has one main address, and the till creates customers of its own restaurant', async () => {
  const [cliente] = await como(
    'cajero',
    `insert into customers (name, phone, source) values ('Ana', '5512345678', 'delivery') returning id`,
  )
  // Every address asks to be the main one, so what the database does with a second claim decides
  // the outcome.
  const direccion = `insert into customer_addresses (customer_id, address, is_default) values ($1, $2, true) returning id`
  const [primera] = await como('cajero', direccion, [cliente?.id, 'Calle 1'])
  const [otra] = await como('call_center', direccion, [cliente?.id, 'Calle 2'])
  const principal = () => como('admin', 'select id from customer_addresses where is_default')
  // Whoever takes orders by phone would have the next one brought to himself.
  expect(await principal()).toEqual([primera])
  // Moving the mark takes it off the first address in the same step, so there are never two.
  await como('admin', 'update customer_addresses set is_default = true where id = $1', [otra?.id])
  expect(await principal()).toEqual([otra])

  expect(await como('ajeno', 'select id from customers where id = $1', [cliente?.id])).toEqual([])
  await expect(como('ajeno', direccion, [cliente?.id, 'Calle 3'])).rejects.toEqual(rechazo('23503'))
  // His restaurant has customers, so the empty list means that the waiter may not see them.
  expect(await como('mesero', 'select id from customers')).toEqual([])
})
