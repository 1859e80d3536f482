/*
 * Adds up the same sales along several SQL routes and demands one figure, on a demo database that
 * both tests share. The first test signs in as the demo's admin and calls the two period functions
 * through the client, branch by branch, over the days that have closed drawers. The second asks
 * the functions in `privado` directly, for the thirty days before today. Each takes the sum by day
 * as the yardstick and rebuilds the takings from the columns of the drawer sessions.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

// The owner reads the same sales on the home panel, in the reports and in the books, and they are what the drawers held.

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase', { demo: true })
})
afterAll(() => servidor.cerrar())

/**
 * Sums of floats carry tiny errors: 0.1 + 0.2 gives 0.30000000000000004, which becomes 0.3 here.
 * Without this the exact comparisons below could fail on equal amounts.
 */
const redondear = (monto: number) => Math.round(monto * 100) / 100
const sumar = (montos: readonly number[]) => redondear(montos.reduce((suma, monto) => suma + monto, 0))

interface Venta {
  readonly dia: string
  readonly venta: number
  readonly propinas: number
}

test('what was sold is one figure on every screen, and what the closed drawers held', async () => {
  const [admin] = await servidor.base.consultar<{ id: string }>(
    `select id from auth.users where email = 'admin@demo.test'`,
  )
  const cliente = servidor.cliente(await servidor.token(admin?.id ?? ''))
  // Cash sold is what the drawer should hold, less what it opened with, plus what was withdrawn.
  // Opened with 500, expected 900, card 300, withdrawn 100, deleted sales 50: 900 - 500 + 300 +
  // 100 - 50 = 850. A drawer counts for the day it was opened in the branch's time zone, even if
  // it closed after midnight.
  const cajas = await servidor.base.consultar<{ branch_id: string; dia: string; cobrado: number }>(`
    select s.branch_id, (s.opened_at at time zone b.timezone)::date::text as dia,
      sum(s.expected_cash - s.opening_balance + s.card_total + s.web_total + s.other_total
        + (select coalesce(sum(r.amount), 0) from cash_withdrawals r where r.session_id = s.id)
        - (select coalesce(sum(x.total), 0) from deleted_sales_audit x where x.caja_cerrada = s.id))::float8 as cobrado
    from cash_register_sessions s join branches b on b.id = s.branch_id join companies c on c.id = b.company_id
    where c.slug = 'demo' and s.status = 'closed' group by 1, 2 order by 2`)
  const sucursales = [...new Set(cajas.map(({ branch_id }) => branch_id))]
  expect(sucursales.length).toBeGreaterThan(1)
  for (const sucursal of sucursales) {
    const suyas = cajas.filter(({ branch_id }) => branch_id === sucursal)
    // The query sorts by day and `filter` keeps that order, so the first and last rows are the
    // bounds of the period.
    const periodo = { p_desde: suyas[0]?.dia, p_hasta: suyas.at(-1)?.dia }
    const { data: ventas } = await cliente
      .rpc('ventas_periodo', { p_branches: [sucursal], ...periodo })
      .throwOnError()
    const { data: resultados } = await cliente
      .rpc('resultados_periodo', { p_branch: sucursal, ...periodo })
      .throwOnError()
    const dias: readonly Venta[] = ventas.dias
    const total = sumar(dias.map(({ venta }) => venta))
    expect(total).toBeGreaterThan(0)
    // Each breakdown must hold every sale exactly once; one without a method or channel, or
    // counted twice, would part its sum from the total.
    for (const parte of [ventas.horas, ventas.metodos, ventas.canales] as readonly (readonly Venta[])[]) {
      expect(sumar(parte.map(({ venta }) => venta))).toBe(total)
    }
    expect(resultados.venta).toBe(total)
    // Day by day, so that a sale put on the wrong date fails even when the total agrees. Drawers
    // hold tips as well: 800 sold and 50 in tips must match 850 collected.
    expect(suyas.map(({ dia, cobrado }) => [dia, redondear(cobrado)])).toEqual(
      dias.map(({ dia, venta, propinas }) => [dia, redondear(venta + propinas)]),
    )
  }
})

test('so it is in every restaurant, however the last month is added up', async () => {
  // Home panel and reports show the sums of `privado.ventas`, by day, method, channel and hour.
  const sucursales = await servidor.base.consultar<Record<string, number>>(`
    select (select sum((d ->> 'venta')::numeric) from jsonb_array_elements(v -> 'dias') d)::float8 as dias,
      (select sum((m ->> 'venta')::numeric) from jsonb_array_elements(v -> 'metodos') m)::float8 as metodos,
      (select sum((c ->> 'venta')::numeric) from jsonb_array_elements(v -> 'canales') c)::float8 as canales,
      (select sum((h ->> 'venta')::numeric) from jsonb_array_elements(v -> 'horas') h)::float8 as horas,
      (privado.resultados(b.id, f.desde, f.hasta) ->> 'venta')::float8 as libros,
      -- A closing counts tips too, what was taken out of the drawer, and what was deleted since.
      (select sum(s.expected_cash - s.opening_balance + s.card_total + s.web_total + s.other_total
          + coalesce((select sum(r.amount) from cash_withdrawals r where r.session_id = s.id), 0)
          - coalesce((select sum(x.total) from deleted_sales_audit x where x.caja_cerrada = s.id), 0))
        from cash_register_sessions s
        where s.branch_id = b.id and (s.opened_at at time zone b.timezone)::date between f.desde and f.hasta)::float8
      - (select sum((d ->> 'propinas')::numeric) from jsonb_array_elements(v -> 'dias') d)::float8 as cajas
    from branches b
    cross join lateral (select privado.hoy(b.company_id, b.id) - 30 as desde, privado.hoy(b.company_id, b.id) - 1 as hasta) f
    cross join lateral privado.ventas(array[b.id], f.desde, f.hasta) v
    -- One of the demo's restaurants has not opened yet.
    where exists (select from orders o where o.branch_id = b.id)`)
  expect(sucursales.length).toBeGreaterThan(1)
  // The default replaces only undefined; a null sum, from a branch without sales, still fails on
  // the next line.
  for (const { dias = 0, ...otras } of sucursales) {
    expect(dias).toBeGreaterThan(0)
    // These sums are not rounded, so a difference under half a cent passes: 100.004 against 100
    // does, 100.01 does not.
    for (const suma of Object.values(otras)) expect(suma).toBeCloseTo(dias, 2)
  }
})
