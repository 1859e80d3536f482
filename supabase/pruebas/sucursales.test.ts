/*
 * Tests how branches are opened, changed and deleted, and who may see or do what with them,
 * against one database that all these tests share. Rows are prepared with plain SQL, while the
 * actions under test go through procedures called as a given person, or through that person's
 * client. Since nothing is reset between the tests, each makes a branch of its own or sets the
 * fields of the central one that it relies on. A test that changes the state of the whole company
 * puts it back.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

let taqueria: Taqueria
beforeAll(async () => {
  taqueria = await abrirTaqueria()
})
afterAll(() => taqueria.cerrar())

/**
 * Inserts the branch directly, without a person. The id serves as slug too, so that several
 * branches of the company do not collide.
 */
async function abrirSucursal(): Promise<string> {
  const id = randomUUID()
  await taqueria.servidor.base.ejecutar(
    `insert into branches (id, company_id, name, slug, mp_terminales)
     values ('${id}', '${casa.empresa}', 'Sur', '${id}', '{A1,B2}')`,
  )
  return id
}

const eliminar = (p_branch: string, quien: 'admin' | 'vecino' = 'admin') =>
  taqueria.llamar(quien, 'eliminar_sucursal', { p_branch })

/**
 * Selects no columns, as the number of rows is enough. Table and column become part of the SQL and
 * must come from the code; only the id is a parameter.
 */
const quedan = async (tabla: 'branches' | 'business_settings', columna: string, id: string) =>
  (await taqueria.servidor.base.consultar(`select from ${tabla} where ${columna} = $1`, [id])).length

test('a second branch opens like the first, which keeps its terminals and its place on the site', async () => {
  const { base } = taqueria.servidor
  const nueva = randomUUID()
  // Prepares what the new branch has to copy or leave alone: an opening time that differs from the
  // default, a sale, and charges from three terminals, of which AJENA belongs to no branch here.
  await base.ejecutar(`
    update branches set address = 'Calle 1' where id = '${casa.centro}';
    update business_settings set web_open_time = '07:00' where branch_id = '${casa.centro}';
    insert into orders (company_id, branch_id, order_type, total, status, paid_at)
      values ('${casa.empresa}', '${casa.centro}', 'pickup', 10, 'pagado', now() - interval '40 days');
    insert into mp_cobros (company_id, id, fecha, monto, estado, terminal) values
      ('${casa.empresa}', 'a', now() - interval '50 days', 10, 'approved', 'AJENA'),
      ('${casa.empresa}', 'b', now() - interval '40 days', 10, 'approved', 'T1'),
      ('${casa.empresa}', 'c', now() - interval '1 day', 10, 'approved', 'T2')`)
  const admin = taqueria.servidor.cliente(await taqueria.servidor.token(taqueria.cuentas.admin))
  // The new branch claims T2. A terminal stands in one place at a time, so the central branch is
  // left with T1 alone.
  const { error } = await admin.from('branches').insert({
    id: nueva,
    company_id: casa.empresa,
    name: 'Norte',
    slug: 'norte',
    pagina: { zona: 'Norte' },
    mp_terminales: ['T2'],
  })
  expect(error).toBeNull()
  const leer = (id: string) =>
    base.consultar(
      `select b.pagina, b.mp_terminales, s.envio_gratis, s.web_open_time::text as abre,
        (select count(*)::int from restaurant_tables t where t.branch_id = b.id) as mesas,
        (select count(*)::int from work_areas w where w.branch_id = b.id) as areas
       from branches b join business_settings s on s.branch_id = b.id where b.id = $1`,
      [id],
    )
  expect(await leer(casa.centro)).toMatchObject([{ pagina: {}, mp_terminales: ['T1'] }])
  // What somebody has switched off stays so.
  for (const [id, pagina] of [
    [casa.centro, null],
    [nueva, null],
    [nueva, { zona: 'Norte' }],
  ] as const) {
    await admin.from('branches').update({ pagina }).eq('id', id)
  }
  expect(await leer(casa.centro)).toMatchObject([{ pagina: null }])
  // What a terminal charged stays where it stood, also when it is written down elsewhere without a word here.
  await admin
    .from('branches')
    .update({ mp_terminales: ['T2', 'T1'] })
    .eq('id', nueva)
  // The service tells of yesterday's charges only now.
  await base.ejecutar(`insert into mp_cobros (company_id, id, fecha, monto, estado, terminal) values
    ('${casa.empresa}', 'd', now() - interval '1 day', 10, 'approved', 'T1'),
    ('${casa.empresa}', 'e', now() - interval '1 day', 10, 'approved', 'T2')`)
  // Charges d and e arrive after both terminals have moved, but their time lies before the move,
  // so they count for the central branch. What decides is when a charge was made, not when it was
  // recorded.
  expect(await base.consultar('select id, branch_id from mp_cobros order by id')).toEqual([
    { id: 'a', branch_id: null },
    ...['b', 'c', 'd', 'e'].map((id) => ({ id, branch_id: casa.centro })),
  ])
  expect(await taqueria.llamar('admin', 'personal_de_sucursal', { p_branch: nueva })).toEqual([
    taqueria.cuentas.admin,
  ])
  // The opening hour is the 07:00 set above for the central branch. Tables and areas exist from
  // the start, without anybody adding them.
  expect(await leer(nueva)).toEqual([
    {
      ...{ pagina: { zona: 'Norte' }, mp_terminales: ['T2', 'T1'], envio_gratis: false },
      ...{ abre: '07:00:00', mesas: 8, areas: 1 },
    },
  ])
  await eliminar(nueva)
})

test('a branch goes with its settings as long as nothing has happened there', async () => {
  const id = await abrirSucursal()
  // Tables and a warning level for stock are settings and do not stop the deletion. A quantity in
  // stock does, as the cases further down show.
  await taqueria.servidor.base.ejecutar(`
    insert into restaurant_tables (branch_id, table_number) values ('${id}', 1);
    insert into branch_stock (branch_id, ingredient_id, min_stock_alert) values ('${id}', '${casa.tortilla}', 5)`)
  await expect(eliminar(id, 'vecino')).rejects.toThrow('No tienes permiso')
  await eliminar(id)
  expect(await quedan('branches', 'id', id)).toBe(0)
})

// The rows are written before any branch or account exists, so they carry $sucursal and $persona,
// which are filled in when the test runs. Each placeholder may stand once in a row, because
// replace with a string changes the first match only.
test.each([
  [
    'an order',
    `orders (company_id, branch_id, order_type, total) values ('${casa.empresa}', '$sucursal', 'pickup', 10)`,
  ],
  ['hours that somebody worked', `time_clock_entries (branch_id, user_id) values ('$sucursal', '$persona')`],
  [
    'a repair',
    `repair_tickets (branch_id, title, description, created_by) values ('$sucursal', 'Horno', 'Frío', '$persona')`,
  ],
  [
    'stock',
    `branch_stock (branch_id, ingredient_id, current_stock) values ('$sucursal', '${casa.tortilla}', 3)`,
  ],
])('a branch with %s stays whole', async (_, fila) => {
  const id = await abrirSucursal()
  await taqueria.servidor.base.ejecutar(
    `insert into ${fila.replace('$sucursal', id).replace('$persona', taqueria.cuentas.cajero)}`,
  )
  await expect(eliminar(id)).rejects.toThrow('Desactívala en su lugar')
  // The refused deletion must leave nothing half done: the settings are checked along with the
  // branch.
  expect(await quedan('branches', 'id', id)).toBe(1)
  expect(await quedan('business_settings', 'branch_id', id)).toBe(1)
})

test('two who write on a public page undo nothing of each other, and bring back none that was taken down', async () => {
  const { base } = taqueria.servidor
  const cambiar = (p_textos: object) =>
    taqueria.llamar('admin', 'cambiar_pagina_de_sucursal', { p_branch: casa.centro, p_textos })
  await base.ejecutar(
    `update branches set pagina = '{"zona": "Roma", "horario": "1 a 10"}' where id = '${casa.centro}'`,
  )
  // Each call sends only the fields it changes, and null removes one. From zona and horario the
  // first call changes the hours, the second drops zona and adds colonias, and the new hours
  // survive it.
  await cambiar({ horario: '1 a 11' })
  await cambiar({ zona: null, colonias: ['Roma'] })
  const pagina = () => base.consultar('select pagina from branches where id = $1', [casa.centro])
  expect(await pagina()).toEqual([{ pagina: { horario: '1 a 11', colonias: ['Roma'] } }])
  await base.ejecutar(`update branches set pagina = null where id = '${casa.centro}'`)
  // A late edit must not create the page again with a single field in it.
  await expect(cambiar({ zona: 'Roma' })).rejects.toThrow('ya no tiene página')
  // Some of it can be typed nowhere: it comes back with the page.
  expect(await base.consultar('select pagina_apagada from branches where id = $1', [casa.centro])).toEqual([
    { pagina_apagada: { horario: '1 a 11', colonias: ['Roma'] } },
  ])
  expect(await pagina()).toEqual([{ pagina: null }])
})

test('the card terminals of a branch are told to whoever administers it', async () => {
  const id = await abrirSucursal()
  const leer = (quien: 'admin' | 'encargado' | 'vecino') =>
    taqueria.llamar<{ id: string }[]>(quien, 'sucursales_terminales_mp', {})
  // The manager gets an empty list and not an error. The neighbour may get a list, but this branch
  // is not in it.
  expect(await leer('admin')).toContainEqual({ id, mp_terminales: ['A1', 'B2'] })
  expect(await leer('encargado')).toEqual([])
  expect((await leer('vecino')).map((una) => una.id)).not.toContain(id)
})

test('the administration hears why the site refuses the orders that the settings ask for', async () => {
  const { base } = taqueria.servidor
  const estorbos = () => taqueria.llamar<string[]>('admin', 'estorbos_del_sitio', { p_branch: casa.centro })
  await base.ejecutar(`update privado.business_settings set web_enabled = true, usa_comandera = true;
    delete from comandera_estaciones`)
  // Kept as the starting point, because the settings may already give other reasons. A station
  // last seen an hour ago adds sin_caja and removes none of those.
  const antes = await estorbos()
  await base.ejecutar(`insert into comandera_estaciones (branch_id, device_id, nombre, visto_en)
    values ('${casa.centro}', 'c1', 'Caja', now() - interval '1 hour')`)
  expect(await estorbos()).toEqual(expect.arrayContaining([...antes, 'sin_caja']))
  await base.ejecutar(`update companies set status = 'suspended' where id = '${casa.empresa}'`)
  expect(await estorbos()).toContain('suspendida')
  // The company is shared by the whole suite, so the suspension is lifted again.
  await base.ejecutar(`update companies set status = 'active' where id = '${casa.empresa}'`)
})
