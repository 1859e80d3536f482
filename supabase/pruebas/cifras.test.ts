import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

// One weekend of a house with two branches. The one in Cancún is an hour ahead.

const playa = '00000000-0000-4000-8000-000000000013'

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  const { empresa, centro, mesa, otraMesa, taco, tortilla } = casa
  await local.servidor.base.ejecutar(`
    update branches set timezone = 'America/Mexico_City', mp_terminales = '{T1}' where id = '${centro}';
    insert into branches (id, company_id, name, slug, timezone, mp_terminales)
      values ('${playa}', '${empresa}', 'Playa', 'playa', 'America/Cancun', '{T2}');

    create temp table p (id int, sucursal uuid, pedido timestamptz, mas jsonb);
    insert into p values
      -- A table stays past midnight and pays both rounds together, in cash and by card.
      (1, '${centro}', '2026-02-14 23:30-06', '{"table_id": "${mesa}", "total": 300, "discount_amount": 30,
        "discount_reason": "Cliente frecuente", "tips": 27, "payment_method": "mixto", "paid_at": "2026-02-15 00:40-06"}'),
      (2, '${centro}', '2026-02-15 00:10-06', '{"table_id": "${mesa}", "total": 100, "discount_amount": 10, "tips": 9,
        "payment_method": "mixto", "paid_at": "2026-02-15 00:40-06"}'),
      (3, '${centro}', '2026-02-14 14:00-06', '{"source": "web", "order_type": "delivery", "is_takeaway": true, "total": 240,
        "delivery_fee": 40, "paid_online": true, "payment_method": "tarjeta_web"}'),
      (4, '${centro}', '2026-02-14 14:59-06', '{"is_call_center": true, "order_type": "pickup", "is_takeaway": true,
        "total": 200, "discount_amount": 50, "club_usado": 50, "payment_method": "efectivo"}'),
      (5, '${centro}', '2026-02-14 15:00-06', '{"total": 999, "status": "cancelado"}'),
      -- Another table has not paid yet.
      (6, '${centro}', '2026-02-14 20:00-06', '{"table_id": "${otraMesa}", "total": 80, "status": "preparado"}'),
      (7, '${centro}', '2026-02-14 20:30-06', '{"table_id": "${otraMesa}", "total": 40, "status": "pendiente"}'),
      -- Saturday and Sunday in Cancún, both Saturday in the capital.
      (8, '${playa}', '2026-02-14 23:30-05', '{"is_takeaway": true, "order_type": "pickup", "total": 50, "payment_method": "efectivo"}'),
      (9, '${playa}', '2026-02-15 00:30-05', '{"is_takeaway": true, "order_type": "pickup", "total": 200, "payment_method": "efectivo"}');
    insert into orders (id, branch_id, created_at, status, order_type, source, is_takeaway, is_call_center, table_id, total,
      delivery_fee, discount_amount, discount_reason, club_usado, tips, paid_online, payment_method, paid_at)
    select overlay('${empresa}' placing lpad(p.id::text, 4, '9') from 33)::uuid, sucursal, pedido, coalesce(o.status, 'pagado'),
      coalesce(o.order_type, 'dine_in'), coalesce(o.source, 'local'), coalesce(o.is_takeaway, false),
      coalesce(o.is_call_center, false), o.table_id, o.total, coalesce(o.delivery_fee, 0), coalesce(o.discount_amount, 0),
      o.discount_reason, coalesce(o.club_usado, 0), coalesce(o.tips, 0), coalesce(o.paid_online, false), o.payment_method,
      case when o.status is null then coalesce(o.paid_at, pedido) end
    from p cross join lateral jsonb_populate_record(null::orders, mas) o;
    insert into order_payments (order_id, metodo, monto)
      select id, unnest('{efectivo,tarjeta}'::text[]), unnest('{150,147}'::int[]) from orders where total = 300
      union all select id, 'tarjeta', 99 from orders where total = 100;

    insert into expenses (branch_id, name, amount, expense_date, category, por_pagar_a) values
      ('${centro}', 'Gas', 7, '2026-01-20', 'services', null), ('${centro}', 'Carne', 100, '2026-02-03', 'ingredients', null),
      ('${centro}', 'Plomero', 20, '2026-02-14', 'repairs', null), ('${centro}', 'Flores', 5, '2026-02-14', null, 'Lupita');
    insert into additional_income (branch_id, name, amount, income_date) values ('${centro}', 'Renta', 60, '2026-02-28');
    insert into traspasos (id, bodega_id, branch_id, folio, estado, recibido_at)
      select '${empresa}', id, '${centro}', 1, 'recibido', '2026-02-14 12:00-06' from bodegas where company_id = '${empresa}';
    insert into traspaso_items (company_id, traspaso_id, ingredient_id, cantidad_enviada, cantidad_recibida, costo_unitario)
      values ('${empresa}', '${empresa}', '${tortilla}', 3, 2, 12.5);

    insert into payroll (id, branch_id, user_id, salary, payment_frequency, created_at)
      values ('${empresa}', '${centro}', '${local.cuentas.cocinero}', 60, 'weekly', '2026-01-01');
    insert into pagos_nomina (branch_id, payroll_id, empleado, fecha, monto)
      select '${centro}', '${empresa}', 'Cocinero', dia, 60 from unnest('{2026-01-31,2026-02-07,2026-02-14}'::date[]) dia;
    insert into fixed_expenses (id, branch_id, name, amount, frequency, is_active, created_at) values
      ('${taco}', '${centro}', 'Renta', 280, 'monthly', true, '2026-01-01'),
      ('${centro}', '${centro}', 'Seguro', 1200, 'yearly', true, '2026-01-01'),
      ('${playa}', '${centro}', 'Alarma', 500, 'monthly', false, '2026-01-01');
    insert into pagos_fijos (branch_id, fixed_expense_id, concepto, fecha, monto)
      values ('${centro}', '${taco}', 'Renta', '2026-02-05', 100);
    insert into costos_centrales (company_id, fecha, concepto, monto) values
      ('${empresa}', '2026-02-10', 'Contadora', 100), ('${empresa}', '2026-01-10', 'Contadora', 81);
    insert into mp_cobros (company_id, id, fecha, estado, terminal, monto, comision) values
      ('${empresa}', '1', '2026-02-14 23:59-06', 'approved', 'T1', 246, 8), ('${empresa}', '2', now(), 'approved', 'T1', 1, 1),
      ('${empresa}', '3', '2026-02-14', 'approved', 'T2', 100, 5), ('${empresa}', '4', '2026-02-14', 'rejected', 'T1', 90, 3);
    insert into cash_register_sessions (user_id, branch_id, status, opening_balance, opened_at, closed_at, discrepancy)
      select '${local.cuentas.cajero}', '${centro}', 'closed', 0, '2026-02-14', '2026-02-15', unnest('{0,-5}'::int[]);
    insert into inversion_repartos (branch_id, user_id, fecha, monto)
      values ('${centro}', '${local.cuentas.admin}', '2026-02-20', 30);`)
})
afterAll(() => local.cerrar())

const periodo = (p_desde: string | null, p_hasta: string) => ({ p_desde, p_hasta })
const resultados = (desde: string | null, hasta: string, p_branch: string = casa.centro) =>
  local.llamar<Record<string, unknown>>('admin', 'resultados_periodo', { p_branch, ...periodo(desde, hasta) })

test('sales are told by the days of each branch, by hour, method and channel', async () => {
  const sabado = { branch_id: casa.centro, dia: '2026-02-14' }
  const ventas = await local.llamar('admin', 'ventas_periodo', {
    p_branches: [casa.centro, playa],
    ...periodo('2026-02-14', '2026-02-15'),
  })
  const nada = { propinas: 0, envios: 0, cuentas_abiertas: 0, por_cobrar: 0, promo: false }
  const deCentro = { branch_id: casa.centro }
  const dePlaya = { branch_id: playa }
  expect(ventas).toEqual({
    dias: [
      {
        ...sabado,
        pedidos: 3,
        cuentas: 3,
        venta: 660,
        propinas: 27,
        envios: 40,
        cuentas_abiertas: 1,
        por_cobrar: 120,
        promo: true,
      },
      { ...nada, ...dePlaya, dia: '2026-02-14', pedidos: 1, cuentas: 1, venta: 50 },
      // The table's second round: its account began the day before.
      { ...nada, ...deCentro, dia: '2026-02-15', pedidos: 1, cuentas: 0, venta: 90, propinas: 9 },
      { ...nada, ...dePlaya, dia: '2026-02-15', pedidos: 1, cuentas: 1, venta: 200 },
    ],
    horas: [
      { ...deCentro, hora: 0, pedidos: 1, venta: 90 },
      { ...dePlaya, hora: 0, pedidos: 1, venta: 200 },
      { ...deCentro, hora: 14, pedidos: 2, venta: 390 },
      { ...deCentro, hora: 23, pedidos: 1, venta: 270 },
      { ...dePlaya, hora: 23, pedidos: 1, venta: 50 },
    ],
    metodos: [
      { ...deCentro, metodo: 'efectivo', pagos: 2, venta: 286.36, propina: 13.64, cobrado: 300 },
      { ...dePlaya, metodo: 'efectivo', pagos: 2, venta: 250, propina: 0, cobrado: 250 },
      { ...deCentro, metodo: 'tarjeta', pagos: 2, venta: 223.64, propina: 22.36, cobrado: 246 },
      { ...deCentro, metodo: 'tarjeta_web', pagos: 1, venta: 240, propina: 0, cobrado: 240 },
    ],
    canales: [
      { ...deCentro, canal: 'mesa', pedidos: 2, venta: 360, por_cobrar: 120 },
      { ...dePlaya, canal: 'mostrador', pedidos: 2, venta: 250, por_cobrar: 0 },
      { ...deCentro, canal: 'telefono', pedidos: 1, venta: 150, por_cobrar: 0 },
      { ...deCentro, canal: 'web', pedidos: 1, venta: 240, por_cobrar: 0 },
    ],
  })
})

test.each(['encargado', 'vecino'] as const)('%s learns no figures of the house', async (quien) => {
  const febrero = periodo('2026-02-01', '2026-02-28')
  for (const [funcion, de] of [
    ['resultados_periodo', { p_branch: casa.centro }],
    ['ventas_periodo', { p_branches: [casa.centro] }],
  ] as const) {
    await expect(local.llamar(quien, funcion, { ...de, ...febrero })).rejects.toThrow('No tienes permiso')
  }
})

const deFebrero = {
  desde: '2026-02-01',
  hasta: '2026-02-28',
  dias: 28,
  primer_gasto: '2026-01-20',
  venta: 750,
  cuentas: 3,
  propinas: 36,
  insumos_gastos: 100,
  insumos_bodega: 25,
  costo_insumos: 125,
  utilidad_bruta: 625,
  // Two of four weeks were paid.
  nomina: 120,
  nomina_proporcional: 260,
  nomina_pendiente: 120,
  fijos: 100,
  fijos_proporcional: 380,
  fijos_pendiente: 180,
  fijos_pendientes: [{ nombre: 'Renta', monto: 180 }],
  otros_gastos: { maintenance: 20, other: 5 },
  otros_gastos_total: 25,
  comision_terminal: 8,
  comision_stripe: 13.5,
  // Three quarters of the restaurant's sales were made here.
  costos_centrales: 75,
  utilidad_neta: 283.5,
  confiabilidad: { dias_con_gastos: 2, dias_con_venta: 2, cortes_con_diferencia: 1 },
}

test('results of a month, of a part of it, and since the first expense', async () => {
  expect(await resultados('2026-02-01', '2026-02-28')).toEqual(deFebrero)
  expect(await resultados('2026-02-15', '2026-02-28')).toMatchObject({
    dias: 14,
    venta: 90,
    cuentas: 0,
    nomina_proporcional: 130,
    fijos_proporcional: 190,
    costos_centrales: 0,
  })
  expect(await resultados(null, '2026-02-14')).toMatchObject({ desde: '2026-01-20', dias: 26, nomina: 180 })
  // The table that stayed past midnight counts on the day on which it sat down, whatever period is asked for.
  expect(await resultados('2026-02-01', '2026-02-14')).toMatchObject({ venta: 660, cuentas: 3 })
  // A bill that came a little lower has been paid, and so have wages of weeks in which somebody was ill for two of six days.
  const pagar = (renta: number, semanas: number) =>
    local.servidor.base.ejecutar(`update pagos_fijos set monto = ${renta} where concepto = 'Renta';
      delete from pagos_nomina where monto = 40;
      insert into pagos_nomina (branch_id, payroll_id, empleado, fecha, monto)
      select '${casa.centro}', '${casa.empresa}', 'Cocinero', date '2026-02-14' + 7 * n, 40 from generate_series(1, ${semanas}) n`)
  await pagar(270, 2)
  expect(await resultados('2026-02-01', '2026-02-28')).toMatchObject({
    fijos: 270,
    fijos_pendiente: 0,
    nomina: 200,
    nomina_pendiente: 0,
  })
  // Two thirds of a rent are no lower bill, but may be one for electricity.
  await pagar(200, 2)
  const pendiente = async (categoria: string) => {
    await local.servidor.base.ejecutar(
      `update fixed_expenses set category = '${categoria}' where name = 'Renta'`,
    )
    return (await resultados('2026-02-01', '2026-02-28')).fijos_pendiente
  }
  expect([await pendiente('utilities'), await pendiente('rent')]).toEqual([0, 80])
  await pagar(100, 0)
  // A month without sales has nobody who bears more of its costs than others.
  const enero = [
    await resultados('2026-01-01', '2026-01-31'),
    await resultados('2026-01-01', '2026-01-31', playa),
  ]
  expect(enero).toMatchObject([{ costos_centrales: 40.5 }, { costos_centrales: 40.5, primer_gasto: null }])
  await local.servidor.base.ejecutar(`update branches set is_active = false where id = '${playa}'`)
  expect(await resultados('2026-02-01', '2026-02-28')).toEqual(deFebrero)
})

test('who is hired today, and a rent that rises, change no month that is over', async () => {
  const { centro } = casa
  await local.servidor.base.ejecutar(`
    insert into payroll (branch_id, user_id, salary, payment_frequency) values ('${centro}', '${local.cuentas.mesero}', 900, 'weekly');
    update fixed_expenses set amount = 500 where name = 'Renta';
    update fixed_expenses set amount = 700 where name = 'Renta'`)
  expect(await resultados('2026-02-01', '2026-02-28')).toEqual(deFebrero)
  const [{ hoy, ayer } = { hoy: '', ayer: '' }] = await local.servidor.base.consultar<{
    hoy: string
    ayer: string
  }>(`select h::text as hoy, (h - 1)::text as ayer from privado.hoy('${casa.empresa}', '${centro}') h`)
  const dias = new Date(Number(hoy.slice(0, 4)), Number(hoy.slice(5, 7)), 0).getDate()
  expect(await resultados(hoy, hoy)).toMatchObject({
    nomina_proporcional: expect.closeTo((960 * 52) / 12 / dias, 1),
    fijos_proporcional: expect.closeTo(800 / dias, 1),
  })
  // Whoever began on the 15th had two weeks to be paid.
  const desde = (dia: string, salario: number) =>
    local.servidor.base.consultar(
      `update privado.montos_recurrentes m set desde = $1 from payroll n where n.id = m.linea and n.salary = $2`,
      [dia, salario],
    )
  await desde('2026-02-15', 900)
  expect(await resultados('2026-02-01', '2026-02-28')).toMatchObject({
    nomina_proporcional: 260 + 1950,
    nomina_pendiente: 120 + 1800,
  })
  // Ten times as much was a typo: nobody was ever owed it.
  await local.servidor.base.ejecutar(`
    update privado.montos_recurrentes m set monto = 9000 where monto = 900;
    update payroll set salary = 900 where salary = 900`)
  expect(await resultados('2026-02-01', '2026-02-28')).toMatchObject({ nomina_proporcional: 260 + 1950 })
  await local.servidor.base.ejecutar('delete from payroll where salary = 900')
  // Who was paid in January was there, though somebody wrote him down only yesterday.
  await desde(ayer, 60)
  expect(await resultados('2026-02-01', '2026-02-28')).toEqual(deFebrero)
})

test.each([
  // Each change is looked at by itself, and what was paid is no typo: rents rise threefold in some years, and one in a month.
  ['80 250 500 8000 800 900', [], '250 250 500 800 800 900'],
  ['80 250 500 8000 800 900', [83], '80 250 500 800 800 900'],
  // The same wage, paid once a month, was never one of each week.
  ['12000/weekly 12000/monthly', [12000], '12000/monthly 12000/monthly', true],
  // A gardener who comes each week now was paid once a month before, and is owed no more for it.
  ['500/monthly 500/weekly', [500], '500/monthly 500/weekly'],
])(
  'of "%s", with payments of %j, a line really came to "%s"',
  async (escritos, pagados, ciertos, esSueldo = false) => {
    const { base } = local.servidor
    await base.consultar('delete from privado.montos_recurrentes where linea = $1', [casa.torta])
    await base.consultar(
      `insert into privado.montos_recurrentes select $1, date '2026-01-01' + n::int, split_part(m, '/', 1)::numeric,
      coalesce(nullif(split_part(m, '/', 2), ''), 'monthly') from string_to_table($2, ' ') with ordinality e (m, n)`,
      [casa.torta, escritos],
    )
    const [fila] = await base.consultar<{ todos: string }>(
      `select string_agg(concat_ws('/', trim_scale(monto), case when $4 then frecuencia end), ' ' order by desde) as todos
     from privado.montos_ciertos($1, $2, $3)`,
      [casa.torta, pagados, esSueldo, escritos.includes('/')],
    )
    expect(fila?.todos).toBe(ciertos)
  },
)

test('what ends, closes or moves today leaves the months before as they were', async () => {
  const { centro, empresa } = casa
  const { base } = local.servidor
  const lineas = await base.consultar<{ id: string }>(
    `select id from payroll where branch_id = '${centro}' union all select id from fixed_expenses where branch_id = '${centro}'`,
  )
  const [{ hoy, antes } = { hoy: '', antes: '' }] = await base.consultar<{ hoy: string; antes: string }>(
    `select h::text as hoy, (date_trunc('month', h) - interval '1 day')::date::text as antes from privado.hoy('${empresa}', '${centro}') h`,
  )
  const recurrentes = async (desde: string, hasta: string) => {
    const { nomina_proporcional, fijos_proporcional } = (await resultados(desde, hasta)) as Record<
      string,
      number
    >
    return [nomina_proporcional, fijos_proporcional]
  }
  const deAyer = await recurrentes(antes, antes)
  const activa = (si: boolean) =>
    base.consultar('update branches set is_active = $1 where id = $2', [si, centro])
  await activa(false)
  expect([await recurrentes(hoy, hoy), await recurrentes(antes, antes)]).toEqual([[0, 0], deAyer])
  await activa(true)
  expect(await recurrentes(hoy, hoy)).not.toEqual([0, 0])

  for (const { id } of lineas) await local.llamar('admin', 'terminar_recurrente', { p_id: id })
  expect(await recurrentes(hoy, hoy)).toEqual([0, 0])
  expect(await resultados('2026-02-01', '2026-02-28')).toEqual(deFebrero)
  // Saved once more it goes on, and the time between costs nothing.
  await base.ejecutar('update payroll set is_active = true; update fixed_expenses set is_active = true')

  await (await local.servidor.cliente(await local.servidor.token(local.cuentas.admin)))
    .from('branches')
    .update({ mp_terminales: [] })
    .eq('id', centro)
  await base.ejecutar(
    `update branches set mp_terminales = (select array_agg(distinct terminal) from mp_cobros) where id <> '${centro}' and company_id = '${empresa}';
     -- The service tells of them only now.
     create temp table cobros as select * from mp_cobros; delete from mp_cobros;
     update cobros set branch_id = null; insert into mp_cobros select * from cobros; drop table cobros`,
  )
  expect(await resultados('2026-02-01', '2026-02-28')).toEqual(deFebrero)
})

test('rent that was paid is not owed again by a line that takes the place of the old one', async () => {
  const { base } = local.servidor
  const [{ desde, hoy } = { desde: '', hoy: '' }] = await base.consultar<{ desde: string; hoy: string }>(
    `select date_trunc('month', h)::date::text as desde, h::text as hoy from privado.hoy('${casa.empresa}', '${casa.centro}') h`,
  )
  const pendientes = async () =>
    ((await resultados(desde, hoy)) as { fijos_pendientes: object[] }).fijos_pendientes
  const antes = await pendientes()
  const anotar = async (name: string) => {
    const [linea] = await base.consultar<{ id: string }>(
      `insert into fixed_expenses (branch_id, name, amount, created_at) values ($1, $2, 9000, now() - interval '3 months') returning id`,
      [casa.centro, name],
    )
    return linea?.id ?? ''
  }
  const local2 = await anotar('Local 2')
  await base.consultar(
    `insert into pagos_fijos (branch_id, fixed_expense_id, concepto, fecha, monto) values ($1, $2, 'Local 2', $3, 9000)`,
    [casa.centro, local2, hoy],
  )
  expect(await pendientes()).toEqual(antes)
  // Whoever finds its charge on the card's statement is asked before it counts once more.
  expect(
    await local.llamar('admin', 'mismo_monto', { p_branch: null, p_fecha: desde, p_monto: 9000 }),
  ).toEqual([{ nombre: 'Local 2', lugar: 'Gastos Fijos' }])
  await local.llamar('admin', 'terminar_recurrente', { p_id: local2 })
  const otra = await anotar('local 2 ')
  expect(await pendientes()).toEqual(antes)
  await base.consultar('delete from fixed_expenses where id = $1', [otra])
  await anotar('Local 2')
  expect(await pendientes()).toEqual(antes)
  await base.ejecutar(
    "delete from pagos_fijos where concepto = 'Local 2'; delete from fixed_expenses where name = 'Local 2'",
  )
  // Nor is a typo that somebody has ended, instead of putting it right, and written down anew.
  const [mes] = await base.consultar<{ d: string; h: string }>(
    `select ($1::date - interval '1 month')::date::text as d, ($1::date - 1)::text as h`,
    [desde],
  )
  const delMes = async () =>
    ((await resultados(mes?.d ?? '', mes?.h ?? '')) as { fijos_proporcional: number }).fijos_proporcional
  const sinLocal = await delMes()
  const equivocada = await anotar('Local 3')
  await base.consultar('update privado.montos_recurrentes set monto = 90000 where linea = $1', [equivocada])
  await local.llamar('admin', 'terminar_recurrente', { p_id: equivocada })
  await anotar('Local 3')
  expect((await delMes()) - sinLocal).toBeCloseTo(9000)
  await base.ejecutar("delete from fixed_expenses where name = 'Local 3'")
  // What was never owed here leaves no month dearer.
  const deOtra = await anotar('Local 4')
  await local.llamar('admin', 'terminar_recurrente', { p_id: deOtra })
  expect((await delMes()) - sinLocal).toBeCloseTo(9000)
  // The browser sends it again where the answer got lost.
  for (let vez = 0; vez < 2; vez++)
    await local.llamar('admin', 'terminar_recurrente', { p_id: deOtra, p_fue_error: true })
  expect(await delMes()).toBe(sinLocal)
})

test('a closed month keeps its figures until it is opened and closed again', async () => {
  const cerrar = (p_cerrar: boolean, p_mes = '2026-02-01', quien: Persona = 'admin') =>
    local.llamar(quien, 'cerrar_mes_sucursal', { p_branch: casa.centro, p_mes, p_cerrar })
  const cerrados = async () => {
    const filas = await local.servidor.base.consultar<{ datos: unknown }>('select datos from cierres_mes')
    return filas.map(({ datos }) => datos)
  }
  await cerrar(true)
  const datos = {
    ...deFebrero,
    version: 1,
    canales: { mesa: 360, 'sitio web': 240, teléfono: 150 },
    flujo: {
      entradas: { efectivo: 286.36, tarjeta: 223.64, 'pagos en línea': 240, 'otros ingresos': 60 },
      // The flowers are still owed.
      salidas: { gastos: 120, nómina: 120, 'gastos fijos': 100 },
      comisiones: 21.5,
      repartos: 30,
    },
  }
  expect(await cerrados()).toEqual([datos])

  await local.servidor.base.ejecutar(`update expenses set amount = 50 where name = 'Flores'`)
  await cerrar(true)
  expect(await cerrados()).toEqual([datos])
  const cierres = () => local.llamar('admin', 'cierres_de_sucursal', { p_branch: casa.centro })
  // A till sends a sale of that month only now.
  await local.servidor.base.ejecutar(`
    insert into orders (branch_id, order_type, status, total, payment_method, created_at, paid_at)
      values ('${casa.centro}', 'pickup', 'pagado', 1000, 'efectivo', '2026-02-28 23:00-06', '2026-02-28 23:00-06')`)
  const utilidad_neta = 283.5
  expect(await cierres()).toMatchObject({ cerrados: [{ mes: '2026-02-01', utilidad_neta }], reabiertos: [] })
  await cerrar(false)
  await cerrar(false)
  expect(await cerrados()).toEqual([])
  expect(await cierres()).toMatchObject({ cerrados: [], reabiertos: [{ mes: '2026-02-01', utilidad_neta }] })
  await cerrar(true)
  expect(await cerrados()).toMatchObject([{ otros_gastos_total: 70 }])
  expect(await cierres()).toMatchObject({ cerrados: [{ cambio: null }], reabiertos: [{ utilidad_neta }] })

  const hoy = new Date().toISOString().slice(0, 10)
  await expect(cerrar(true, hoy)).rejects.toThrow('El mes todavía no termina')
})

test('what a late sale changes in a closed month is told for a year', async () => {
  const [pasado] = await local.servidor.base.consultar<{ mes: string }>(
    `select (date_trunc('month', privado.hoy($1, $2)) - interval '1 month')::date::text as mes`,
    [casa.empresa, casa.centro],
  )
  const mes = pasado?.mes ?? ''
  await local.llamar('admin', 'cerrar_mes_sucursal', { p_branch: casa.centro, p_mes: mes, p_cerrar: true })
  await local.servidor.base.ejecutar(`
    insert into orders (branch_id, order_type, status, total, payment_method, created_at, paid_at)
      select '${casa.centro}', 'pickup', 'pagado', 1000, 'efectivo', dia, dia from (select timestamptz '${mes}' + interval '9 days' as dia) d`)
  expect(await local.llamar('admin', 'cierres_de_sucursal', { p_branch: casa.centro })).toMatchObject({
    cerrados: [{ mes, cambio: { venta: 1000, utilidad_neta: 1000 } }, { mes: '2026-02-01' }],
  })
})

test('a distribution is registered with the profit that the month has by then, and closes it', async () => {
  const admin = local.servidor.cliente(await local.servidor.token(local.cuentas.admin))
  const mes = '2026-01-01'
  const registrar = async (ganancia: unknown, config: object | null = {}) =>
    (await admin.from('repartos_mes').insert({ branch_id: casa.centro, mes, datos: { ganancia, config } }))
      .error?.message
  const { utilidad_neta } = await resultados(mes, '2026-01-31')
  await local.servidor.base.ejecutar(
    `insert into expenses (branch_id, name, amount, expense_date) values ('${casa.centro}', 'Horno', 600, '${mes}')`,
  )
  expect(await registrar(utilidad_neta)).toMatch('La ganancia del mes cambió')
  // Its screen would show no month any more.
  expect(await registrar(Number(utilidad_neta) - 600, null)).toMatch('row-level security')
  expect(await registrar(Number(utilidad_neta) - 600)).toBeUndefined()
  const [cierre] = await local.servidor.base.consultar<{ datos: unknown }>(
    'select datos from cierres_mes where mes = $1',
    [mes],
  )
  expect(cierre?.datos).toMatchObject({ utilidad_neta: Number(utilidad_neta) - 600 })
})
