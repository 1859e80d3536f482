create index on public.order_items (branch_id, created_at) where promo_id is not null;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop trigger dar_gasto_por_revisado on public.expenses;

-- What branches sold, by day, hour of the day, method and channel, each with its branch: whoever shows several adds them
-- up (web/finance/ventas). Days without orders are left out.
create or replace function privado.ventas(sucursales uuid[], desde date, hasta date) returns jsonb language sql stable
set search_path = ''
as $$
  with sumas as materialized (select * from privado.sumar_pedidos(sucursales, desde, hasta)),
  dias as (
    select s.branch_id, s.hora::date as dia, s.pagado, s.pedidos, s.sueltos as cuentas, s.venta, s.propinas, s.envios, s.promo
    from sumas s where s.hora is not null
    union all
    select m.branch_id, m.dia, m.pagado, 0, m.cuentas, 0, 0, 0, false
    from privado.cuentas_de_mesas(sucursales, desde, hasta) m
    union all
    -- Promotions of the menu stand in an order's lines.
    select distinct p.branch_id, (o.created_at at time zone p.zona)::date, true, 0, 0, 0, 0, 0, true
    from privado.periodo(sucursales, desde, hasta) p
    join public.order_items i on i.branch_id = p.branch_id and i.promo_id is not null and i.created_at >= p.abre
      and i.created_at < p.cierra + interval '1 day'
    join public.orders o on o.id = i.order_id and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
  )
  select jsonb_build_object(
    'dias', (select coalesce(jsonb_agg(d), '[]') from (
      select d.branch_id, d.dia,
        coalesce(sum(d.pedidos) filter (where d.pagado), 0) as pedidos,
        coalesce(sum(d.cuentas) filter (where d.pagado), 0) as cuentas,
        coalesce(sum(d.venta) filter (where d.pagado), 0) as venta,
        coalesce(sum(d.propinas) filter (where d.pagado), 0) as propinas,
        sum(d.envios) as envios,
        coalesce(sum(d.cuentas) filter (where not d.pagado), 0) as cuentas_abiertas,
        coalesce(sum(d.venta) filter (where not d.pagado), 0) as por_cobrar,
        coalesce(bool_or(d.promo) filter (where d.pagado), false) as promo
      from dias d group by 1, 2 order by 2, 1) d),
    'horas', (select coalesce(jsonb_agg(h), '[]') from (
      select s.branch_id, date_part('hour', s.hora) as hora, sum(s.pedidos) as pedidos, sum(s.venta) as venta
      from sumas s where s.pagado and s.hora is not null group by 1, 2 order by 2, 1) h),
    'metodos', (select coalesce(jsonb_agg(m), '[]') from (
      select s.branch_id, s.metodo, sum(s.pedidos) as pagos, sum(s.venta) as venta, sum(s.propinas) as propina,
        sum(s.venta + s.propinas) as cobrado
      from sumas s where s.metodo is not null group by 1, 2 order by 2, 1) m),
    'canales', (select coalesce(jsonb_agg(c), '[]') from (
      select s.branch_id, s.canal, coalesce(sum(s.pedidos) filter (where s.pagado), 0) as pedidos,
        coalesce(sum(s.venta) filter (where s.pagado), 0) as venta,
        coalesce(sum(s.venta) filter (where not s.pagado), 0) as por_cobrar
      from sumas s where s.canal is not null group by 1, 2 order by 2, 1) c))
$$;

create trigger dar_gasto_por_revisado before update of category on public.expenses for each row
  when (new.needs_review and new.category is not null)
  execute function privado.dar_gasto_por_revisado();

-- Whom an order was brought to, where, by whom and when.
create or replace function public.detalle_entrega(p_order_id uuid) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  o public.orders := (select o from public.orders o where o.id = p_order_id);
begin
  perform privado.exigir(o.branch_id, 'admin', 'co_admin');
  return (
    select jsonb_build_object(
      'cliente', jsonb_build_object(
        'nombre', coalesce(o.customer_name, k.name), 'telefono', coalesce(o.customer_phone, k.phone), 'correo', k.email,
        'pedidos', (select count(*) from public.orders v where v.customer_id = k.id and v.status <> 'cancelado'),
        'cliente_desde', (k.created_at at time zone z.zona)::date),
      -- An order keeps the address as one text; its streets and hints stand with the customer.
      'direccion', jsonb_build_object(
        'texto', o.customer_address, 'entre_calles', d.cross_streets, 'referencias', d.notes,
        'lat', o.delivery_lat, 'lng', o.delivery_lng,
        'distancia_km', round((privado.metros_entre(b.lat, b.lng, o.delivery_lat, o.delivery_lng) / 1000)::numeric, 1)),
      'sucursal', b.name,
      'pedido', jsonb_build_object(
        'numero', o.order_number, 'creado', o.created_at, 'prometido', o.promised_at, 'notas', o.notes,
        'pagado_en_linea', o.paid_online, 'pagado', o.status = 'pagado', 'envio', o.delivery_fee, 'total', o.total, 'descuento', o.discount_amount),
      'repartidor', (
        select jsonb_build_object('nombre', n.full_name, 'asignado', a.assigned_at, 'salio', a.started_at,
          'entregado', a.delivered_at)
        from public.delivery_assignments a
        left join public.profiles n on n.user_id = a.driver_id and n.company_id = o.company_id
        where a.order_id = o.id and a.status <> 'cancelled'))
    from public.branches b
    cross join lateral (select privado.zona(o.company_id, o.branch_id) as zona) z
    left join public.customers k on k.id = o.customer_id
    left join lateral (
      select a.cross_streets, a.notes from public.customer_addresses a
      where a.company_id = o.company_id and a.customer_id = k.id and a.address = o.customer_address
      order by a.is_default desc, a.id limit 1
    ) d on true
    where b.id = o.branch_id);
end $$;

-- Who bought in a period, what discounts were given for, and who could not be served. A customer is new who had not
-- bought anywhere in the restaurant before the period began. `clientes_antes` bought in as many days before it.
create or replace function public.clientela_periodo(p_branches uuid[], p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa);
  -- The restaurant's own period, for what belongs to no branch.
  abre timestamptz := p_desde::timestamp at time zone zona;
  cierra timestamptz := (p_hasta + 1)::timestamp at time zone zona;
  figuras jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  perform privado.exigir(s.id, 'admin', 'co_admin') from unnest(p_branches) s (id);
  with pedidos as materialized (
    select o.id, p.branch_id, p.abre as empieza, p.cierra, o.customer_id, o.source, o.discount_reason as motivo, o.discount_amount as descuento,
      o.total - o.discount_amount as venta, p.abre
    from privado.periodo(p_branches, p_desde, p_hasta) p
    join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
    where o.status = 'pagado'
  ),
  clientes as (select o.customer_id, min(o.abre) as abre from pedidos o where o.customer_id is not null group by 1)
  select jsonb_build_object(
    'clientes', (select count(*) from clientes),
    'nuevos', (select count(*) from clientes c where not exists (
      select from public.orders a
      where a.customer_id = c.customer_id and a.created_at < c.abre and a.status = 'pagado')),
    'identificados', count(o.customer_id),
    'pedidos_caja', count(*) filter (where o.source is distinct from 'web'),
    'identificados_caja', count(o.customer_id) filter (where o.source is distinct from 'web'),
    'descuentos', (
      select coalesce(jsonb_agg(d), '[]') from (
        select o.motivo, sum(o.venta) as venta, array_agg(o.descuento order by o.descuento desc) as montos
        from pedidos o where o.motivo <> '' and o.descuento > 0 group by o.motivo order by 2 desc, 1) d),
    -- Promotions of the menu, which stand in the lines. Each counts once in an order, and gave what the menu asks today for its
    -- dishes beyond what they cost.
    'promociones', (
      select coalesce(jsonb_agg(d), '[]') from (
        select l.nombre, count(*) as pedidos, sum(l.descuento) as descuento, sum(l.venta) as venta
        from (
          select m.name as nombre, o.id, o.venta, greatest(sum(coalesce(t.price, i.unit_price) * i.quantity - i.subtotal), 0) as descuento
          from (select distinct p.branch_id, p.empieza, p.cierra from pedidos p) b
          -- Rounds may be ordered after the period's last midnight.
          join public.order_items i on i.branch_id = b.branch_id and i.promo_id is not null and i.created_at >= b.empieza
            and i.created_at < b.cierra + interval '1 day'
          join pedidos o on o.id = i.order_id
          join public.promotions m on m.id = i.promo_id
          left join public.products t on t.id = i.product_id
          where o.motivo is distinct from m.name
          group by m.id, o.id, o.venta
        ) l group by l.nombre order by 4 desc, 1) d))
  into figuras from pedidos o;
  return figuras || jsonb_build_object(
    'clientes_antes', (
      select count(distinct o.customer_id)
      from privado.periodo(p_branches, p_desde - (p_hasta - p_desde + 1), p_desde - 1) p
      join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
      where o.status = 'pagado'),
    'sin_cobertura', (
      select count(*) from public.coverage_misses f
      where f.company_id = empresa and f.created_at >= abre and f.created_at < cierra)) || (
    select jsonb_build_object('calificaciones', count(*), 'calificacion', avg(f.rating))
    from public.order_feedback f join public.orders o on o.id = f.order_id
    where f.company_id = empresa and f.responded_at >= abre and f.responded_at < cierra and f.rating is not null
      and o.branch_id = any (p_branches));
end $$;

-- <<<
