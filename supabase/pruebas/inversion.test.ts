/*
 * Checks the figures an investor gets for a branch against sums worked out by hand: the results of
 * a month, the partners' shares in them and the branches each caller may see. The setup fills one
 * restaurant with sales, expenses and shares dated from the branch's own today, and signs the
 * investor in. The tests share that data and need their order, since the second closes the month
 * that the first expects to be open. Calls by the investor return their error beside the data,
 * while refused calls through `local.llamar` reject.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

// Two months are over: one brought 1,000 without any expense, the other 2,000 and cost 500.

const [socia, otraSucursal] = ['00000000-0000-4000-8000-000000000201', '00000000-0000-4000-8000-000000000013']

let local: Taqueria
let inversionista: SupabaseClient
beforeAll(async () => {
  local = await abrirTaqueria()
  const { centro, empresa } = casa
  // Dates hang on `m`, which holds the first days of this month and the two before, so no fixed
  // month is written here. Both past sales fall on the tenth. Sofía holds two shares that add up,
  // 20 from long before and 5 from last month on. One contribution of 4,000 is hers; the other has
  // no user and counts for the branch alone.
  await local.servidor.base.ejecutar(`
    insert into branches (id, company_id, name, slug, display_order) values ('${otraSucursal}', '${empresa}', 'Playa', 'playa', 2);
    insert into auth.users (id, email) values ('${socia}', 'socia@prueba.test');
    insert into profiles (user_id, company_id, full_name) values ('${socia}', '${empresa}', 'Sofía');
    insert into user_roles values ('${socia}', '${empresa}', 'inversionista');
    create temp table m as select h.mes as este, (h.mes - interval '1 month')::date as pasado, (h.mes - interval '2 months')::date as antes
      from (select date_trunc('month', privado.hoy('${empresa}', '${centro}'))::date as mes) h;
    insert into orders (branch_id, order_type, status, total, payment_method, created_at, paid_at)
      select '${centro}', 'pickup', 'pagado', total, 'efectivo', dia, dia
      from m, lateral (values (1000, antes + interval '9 days'), (2000, pasado + interval '9 days'), (70, now())) v (total, dia);
    insert into expenses (branch_id, name, amount, expense_date) select '${centro}', 'Carne', 500, pasado + 9 from m;
    insert into inversion_participaciones (branch_id, user_id, porcentaje, desde)
      select '${centro}', v.quien::uuid, v.pct, v.desde from m, lateral (values
        ('${socia}', 20, antes - 700), ('${socia}', 5, pasado),
        -- He joined for the last day.
        ('${local.cuentas.admin}', 50, este - 1)) v (quien, pct, desde);
    insert into inversion_aportaciones (branch_id, user_id, fecha, monto, concepto) select '${centro}', quien, antes, 4000, 'Horno'
      from m, unnest('{${socia},null}'::uuid[]) quien;
    insert into inversion_repartos (branch_id, user_id, fecha, monto) select '${centro}', '${socia}', pasado, 30 from m;`)
  inversionista = local.servidor.cliente(await local.servidor.token(socia))
  const [dia] = await local.servidor.base.consultar<{ hoy: string }>(
    `select privado.hoy('${empresa}', '${centro}')::text as hoy`,
  )
  // A date without a time is read as midnight UTC, so the UTC getters in `mes` give back the
  // branch's own day. This has to be set before `mes` or `panel` is called.
  hoy = new Date(dia?.hoy ?? '')
})
afterAll(() => local.cerrar())

/** Today in the branch, whose month may be another one than that of UTC. */
let hoy: Date
/** The first day of the month that lies so many before this one. */
const mes = (atras: number) =>
  new Date(Date.UTC(hoy.getUTCFullYear(), hoy.getUTCMonth() - atras)).toISOString().slice(0, 10)
/**
 * The default month is worked out at each call, not when the function is defined, so it may rely
 * on `hoy`.
 */
const panel = async (p_branch: string, p_mes = mes(1)) =>
  inversionista.rpc('panel_inversionista', { p_branch, p_mes })

test('partners have their part of the months since they joined', async () => {
  const { data } = await panel(casa.centro)
  // Last month keeps 2,000 - 500 = 1,500, which is 75% of its sales. The average is (1,000 +
  // 1,500) / 2 = 1,250, so an empty third month does not pull it down. The 8,000 are both
  // contributions, with and without a user.
  expect(data).toMatchObject({
    sucursal: 'Centro',
    mes: mes(1),
    cerrado: false,
    resultados: { venta: 2000, cuentas: 1, ticket: 2000, utilidad_neta: 1500, margen: 75 },
    inversion: { utilidad_promedio_3m: 1250, total_sucursal: 8000, meses_sin_gastos: 1 },
  })
  // The millisecond before this month belongs to the last day of the previous one, whose number is
  // the length of that month.
  const dias = Number(new Date(Date.parse(mes(0)) - 1).toISOString().slice(8, 10))
  // Profit is spread evenly over the days of a month: half of 1,500 is 750, and whoever joined on
  // the last of 30 days gets 25 of it. Sofía gets 20% of 2,500 plus 5% of 1,500, so 500 + 75 =
  // 575.
  expect(data.inversion.socios).toMatchObject([
    { porcentaje: 50, desde: expect.any(String), utilidad_acumulada: expect.closeTo(750 / dias, 1) },
    // A fifth of both months, and a twentieth of the last one.
    {
      nombre: 'Sofía',
      porcentaje: 25,
      inversion: 4000,
      repartos: 30,
      utilidad_acumulada: expect.closeTo(575, 1),
    },
  ])
  expect(data.serie).toHaveLength(12)
  expect(data.serie.slice(-3)).toEqual([
    { mes: mes(2), venta: 1000, utilidad_neta: 1000, sin_gastos: true },
    { mes: mes(1), venta: 2000, utilidad_neta: 1500, sin_gastos: false },
    { mes: mes(0), venta: 70, utilidad_neta: 70, sin_gastos: true },
  ])
  // The days gone by depend on when the test runs, so only their type is checked.
  expect((await panel(casa.centro, mes(0))).data.resultados).toMatchObject({
    dias_transcurridos: expect.any(Number),
    venta: 70,
  })
})

test('a closed month stays as it was', async () => {
  await local.llamar('admin', 'cerrar_mes_sucursal', { p_branch: casa.centro, p_mes: mes(1), p_cerrar: true })
  // With 900 of expenses the month would now keep 1,100. The closed figures stay at 1,500, and
  // `cambio` tells the difference of -400.
  await local.servidor.base.ejecutar(`update expenses set amount = 900`)
  const { data } = await panel(casa.centro)
  expect(data).toMatchObject({
    cerrado: true,
    cambio: { venta: 0, utilidad_neta: -400 },
    resultados: { utilidad_neta: 1500, flujo: { salidas: { gastos: 500 } } },
  })
  expect(data.serie.at(-2).utilidad_neta).toBe(1500)
})

test('who invested sees the branches of his shares alone', async () => {
  expect((await inversionista.rpc('mis_sucursales_inversion')).data).toEqual([
    { id: casa.centro, nombre: 'Centro' },
  ])
  // The admin has a share in Centro only and still gets both branches, so here the role counts and
  // not the share.
  expect(await local.llamar('admin', 'mis_sucursales_inversion', {})).toHaveLength(2)
  expect((await panel(otraSucursal)).error?.message).toBe('No tienes participación en esta sucursal')
  await expect(local.llamar('encargado', 'mis_sucursales_inversion', {})).rejects.toThrow('No tienes permiso')
  const datos = { p_branch: casa.centro, p_mes: mes(1) }
  await expect(local.llamar('vecino', 'panel_inversionista', datos)).rejects.toThrow(
    'No tienes participación',
  )
  expect((await inversionista.rpc('resultados_periodo', { p_branch: casa.centro })).error).not.toBeNull()
})
