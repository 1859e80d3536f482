import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

// What the owner looks at in the evening: a Saturday in February, and the days around it.

const { empresa, centro, taco, torta } = casa
const playa = '00000000-0000-4000-8000-000000000013'
const ana = '00000000-0000-4000-8000-000000000061'
const beto = '00000000-0000-4000-8000-000000000062'

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  await local.servidor.base.ejecutar(`
    update companies set timezone = 'America/Mexico_City' where id = '${empresa}';
    update branches set timezone = 'America/Mexico_City' where id = '${centro}';
    insert into branches (id, company_id, name, slug, timezone)
      values ('${playa}', '${empresa}', 'Playa', 'playa', 'America/Cancun');
    insert into customers (id, company_id, name, phone)
      values ('${ana}', '${empresa}', 'Ana', '5512345678'), ('${beto}', '${empresa}', 'Beto', '5512345679');
    create temp table p (id int, sucursal uuid, pedido timestamptz, cliente uuid, origen text, total int, descuento int,
      club int, motivo text, estado text);
    insert into p values
      -- Ana bought at the other branch first, the evening before the period.
      (1, '${playa}', '2026-02-13 22:30-06', '${ana}', 'local', 70, 0, 0, null, 'pagado'),
      (2, '${centro}', '2026-02-14 14:00-06', '${ana}', 'web', 100, 30, 30, 'Saldo de lealtad', 'pagado'),
      (3, '${centro}', '2026-02-14 15:00-06', '${beto}', 'local', 200, 20, 0, '2 x 1 martes', 'pagado'),
      (4, '${centro}', '2026-02-14 16:00-06', null, 'local', 90, 90, 0, 'Cumpleaños', 'pagado'),
      (5, '${centro}', '2026-02-14 17:00-06', null, 'local', 80, 50, 10, 'Cortesía: Tardó + Saldo de lealtad', 'pagado'),
      (6, '${centro}', '2026-02-14 18:00-06', null, 'local', 60, 60, 0, 'Cortesía: Tardó', 'cancelado'),
      (7, '${centro}', '2026-02-15 00:00-06', '${beto}', 'local', 60, 5, 0, 'Cortesía', 'pagado');
    insert into orders (id, branch_id, created_at, status, order_type, source, is_takeaway, customer_id, total,
      discount_amount, discount_reason, club_usado, payment_method, paid_at)
    select overlay('${empresa}' placing lpad(id::text, 4, '9') from 33)::uuid, sucursal, pedido, estado, 'pickup', origen, true,
      cliente, total, descuento, motivo, club, 'efectivo', case estado when 'pagado' then pedido end from p;
    -- Two groups of one promotion in one order.
    insert into promotions (id, company_id, name, price) values ('${playa}', '${empresa}', 'Combo', 150);
    insert into order_items (order_id, branch_id, product_id, product_name, promo_id, promo_grupo, unit_price, subtotal, created_at)
      select o.id, o.branch_id, '${taco}', 'Taco', '${playa}', grupo, precio, precio, o.created_at
      from orders o, (values ('a', 90), ('a', 0), ('b', 90)) v (grupo, precio) where o.total = 200;
    insert into privado.sin_venta (branch_id, dia, clase, platillos, monto, motivo) values
      ('${centro}', '2026-02-14', 'anulado', 2, 200, ''), ('${centro}', '2026-02-14', 'anulado', 2, 200, ''),
      ('${centro}', '2026-02-14', 'cortesia', 0, 130, 'Cortesía: Tardó'), ('${centro}', '2026-02-14', 'cortesia', 0, 20, 'Amigos'),
      ('${centro}', '2026-02-15', 'cortesia', 0, 60, 'Amigos'), ('${playa}', '2026-02-14', 'anulado', 2, 200, '');
    insert into privado.internal_consumption (branch_id, fecha, kind, product_name, quantity, unit_price, person_name, reason)
      select '${centro}', dia, tipo, 'Taco', 3, 20, 'Luis', 'Se cayó'
      from unnest('{2026-02-14,2026-02-15}'::date[]) dia, unnest('{merma,personal}'::text[]) tipo;
    insert into cash_register_sessions (user_id, branch_id, status, opening_balance, opened_at, closed_at, discrepancy)
      select '${local.cuentas.cajero}', '${centro}', 'closed', 0, '2026-02-14 18:00-06', cierre, -7.5
      -- The second is counted an hour and a half after midnight, and ends the same evening.
      from unnest('{2026-02-14 23:59-06,2026-02-15 01:30-06,2026-02-15 22:00-06}'::timestamptz[]) cierre;
    insert into coverage_misses (company_id, lat, lng, created_at) values ('${empresa}', 19, -99, '2026-02-14 12:00-06');
    insert into order_feedback (order_id, rating, responded_at)
      select id, total / 40, '2026-02-14 20:00-06' from orders where total in (200, 80)`)
})
afterAll(() => local.cerrar())

const dia = { p_desde: '2026-02-14', p_hasta: '2026-02-14' }

test('the day’s leaks are those of the branch and its day', async () => {
  const control = (quien: 'admin' | 'encargado', p_company: string = empresa) =>
    local.llamar(quien, 'control_del_dia', { p_company, p_branch: centro, p_fecha: '2026-02-14' })
  expect(await control('admin')).toEqual({
    anulados: 4,
    anulados_monto: 400,
    cortesias_caja_monto: 150,
    descuentos_monto: 20,
    consumo: { merma: { valor: 60 }, personal: { valor: 60 } },
    cierres: 2,
    caja_diferencia: -15,
    actos: expect.arrayContaining([expect.objectContaining({ clase: 'cortesia', monto: 130, quien: null })]),
  })
  await expect(control('encargado')).rejects.toThrow('No tienes permiso')
  await expect(control('admin', centro)).rejects.toThrow('No tienes permiso')
})

test('a customer is new who had never bought in any branch', async () => {
  const clientela = await local.llamar('admin', 'clientela_periodo', { p_branches: [centro], ...dia })
  expect(clientela).toEqual({
    clientes: 2,
    nuevos: 1,
    clientes_antes: 0,
    identificados: 2,
    pedidos_caja: 3,
    identificados_caja: 1,
    descuentos: [
      { motivo: '2 x 1 martes', venta: 180, montos: [20] },
      { motivo: 'Saldo de lealtad', venta: 70, montos: [30] },
      { motivo: 'Cortesía: Tardó + Saldo de lealtad', venta: 30, montos: [50] },
      { motivo: 'Cumpleaños', venta: 0, montos: [90] },
    ],
    promociones: [{ nombre: 'Combo', pedidos: 1, descuento: 120, venta: 180 }],
    sin_cobertura: 1,
    calificaciones: 2,
    calificacion: 3.5,
  })
  const deTodas = { p_branches: [centro, playa], ...dia }
  expect(await local.llamar('admin', 'clientela_periodo', deTodas)).toMatchObject({ clientes_antes: 1 })
  await expect(local.llamar('vecino', 'clientela_periodo', deTodas)).rejects.toThrow('No tienes permiso')
})

test('visits are counted once each, and the orders tell what they brought in', async () => {
  await local.servidor.base.ejecutar(`
    insert into site_events (company_id, created_at, visitor_id, session_id, event, product_id, value, utm_source, referrer, device)
    select '${empresa}', now() - hace * interval '1 day', quien, visita, evento, platillo::uuid, 9999, fuente, sitio, equipo
    from (values
      (0, 'ana', 'a', 'page_view', null, 'google', 'x.test', 'movil'), (0, 'ana', 'a', 'page_view', null, 'google', null, 'movil'),
      (0, 'ana', 'a', 'view_item', '${taco}', 'google', null, 'movil'), (0, 'ana', 'a', 'view_item', '${taco}', 'google', null, 'movil'),
      (0, 'ana', 'a', 'add_to_cart', '${taco}', 'google', null, 'movil'), (0, 'ana', 'a', 'begin_checkout', null, 'google', null, 'movil'),
      (0, 'ana', 'a', 'purchase', null, 'google', null, 'movil'), (3, 'ana', 'b', 'page_view', null, null, 'x.test', 'movil'),
      (0, 'beto', 'c', 'page_view', null, null, null, 'escritorio'), (0, 'beto', 'c', 'view_item', '${torta}', null, null, 'escritorio'),
      (8, 'eva', 'd', 'page_view', null, null, null, null)
    ) v (hace, quien, visita, evento, platillo, fuente, sitio, equipo);
    insert into orders (branch_id, status, order_type, source, is_takeaway, total, payment_method, paid_at)
      values ('${playa}', 'pagado', 'pickup', 'web', true, 150, 'efectivo', now())`)
  expect(await local.llamar('admin', 'site_funnel', { p_days: 7 })).toEqual({
    sesiones: 3,
    vieron_platillo: 2,
    agregaron: 1,
    checkout: 1,
    compraron: 1,
    visitantes: 2,
    venta: 150,
    por_origen: [
      { origen: 'Directo', sesiones: 1, compras: 0 },
      { origen: 'google', sesiones: 1, compras: 1 },
      { origen: 'x.test', sesiones: 1, compras: 0 },
    ],
    por_dispositivo: [
      { dispositivo: 'móvil', sesiones: 2, compras: 1 },
      { dispositivo: 'escritorio', sesiones: 1, compras: 0 },
    ],
    platillos: [
      { platillo: 'Taco', vistas: 2, agregados: 1 },
      { platillo: 'Torta', vistas: 1, agregados: 0 },
    ],
  })
  await expect(local.llamar('encargado', 'site_funnel', { p_days: 7 })).rejects.toThrow('No tienes permiso')
})
