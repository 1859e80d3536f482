-- What the owner looks at in the evening: the day's leaks, who buys, and how the site sells.

-- What a branch gave away, threw away and missed on one of its days.
create function public.control_del_dia(p_company uuid, p_fecha date, p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  dia record;
  sin_venta record;
  cortes record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_company is distinct from privado.empresa() then
    raise exception 'No tienes permiso para esto';
  end if;
  select * into dia from privado.periodo(array[p_branch], p_fecha, p_fecha);
  select coalesce(sum(v.platillos) filter (where v.clase = 'anulado'), 0) as platillos,
    coalesce(sum(v.monto) filter (where v.clase = 'anulado'), 0) as monto,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia'), 0) as cortesias,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia' and v.motivo not like 'Cortesía%'), 0) as descuentos into sin_venta
  from privado.sin_venta v where v.branch_id = p_branch and v.dia = p_fecha;
  select count(*) as cuantos, coalesce(sum(s.discrepancy), 0) as diferencia into cortes
  from public.cash_register_sessions s
  where s.branch_id = p_branch and s.closed_at >= dia.abre and s.closed_at < dia.cierra + interval '1 day'
    -- By the evening that it ended: a moment later the branch's day may be the next one.
    and privado.jornada(p_branch, s.closed_at - interval '1 millisecond') = p_fecha;
  return jsonb_build_object(
    'anulados', sin_venta.platillos, 'anulados_monto', sin_venta.monto,
    'cortesias_caja_monto', sin_venta.cortesias, 'descuentos_monto', sin_venta.descuentos,
    'consumo', (
      select coalesce(jsonb_object_agg(c.kind, jsonb_build_object('valor', c.valor)), '{}') from (
        select i.kind, sum(i.quantity * i.unit_price) as valor from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha = p_fecha group by i.kind) c),
    'cierres', cortes.cuantos, 'caja_diferencia', cortes.diferencia,
    -- A cancelled order is on no other screen, and neither is whose hand a discount was. The evening before counts too: what was
    -- given away once the owner slept would be read by nobody.
    'actos', (
      select coalesce(jsonb_agg(jsonb_build_object('clase', a.clase, 'cuando', a.cuando, 'platillos', a.platillos,
        'monto', a.monto, 'motivo', a.motivo, 'quien', p.full_name) order by a.cuando desc, a.monto desc), '[]')
      from (
        select v.clase, v.cuando, v.platillos, v.monto, v.motivo, v.quien from privado.sin_venta v
        where v.branch_id = p_branch and v.dia between p_fecha - 1 and p_fecha
        union all
        select i.kind, i.created_at, i.quantity, i.quantity * i.unit_price,
          'Cortesía: ' || concat_ws(' · ', i.product_name, i.reason), i.registrado_por
        from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha between p_fecha - 1 and p_fecha and i.kind = 'cortesia') a
      left join public.profiles p on p.user_id = a.quien));
end $$;
grant execute on function public.control_del_dia to authenticated;

-- Who bought in a period, what discounts were given for, and who could not be served. A customer is new who had not
-- bought anywhere in the restaurant before the period began. `clientes_antes` bought in as many days before it.
create function public.clientela_periodo(p_branches uuid[], p_desde date, p_hasta date) returns jsonb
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
  -- Of a year's orders most say nothing of this: those are only counted.
  with pedidos as materialized (
    select o.customer_id, o.source, o.discount_reason as motivo, o.discount_amount as descuento,
      o.total - o.discount_amount as venta, p.abre
    from privado.periodo(p_branches, p_desde, p_hasta) p
    join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
    where o.status = 'pagado' and (o.customer_id is not null or o.discount_reason <> '' or o.source = 'web')
  ),
  clientes as (select o.customer_id, min(o.abre) as abre from pedidos o where o.customer_id is not null group by 1)
  select jsonb_build_object(
    'clientes', (select count(*) from clientes),
    'nuevos', (select count(*) from clientes c where not exists (
      select from public.orders a
      where a.customer_id = c.customer_id and a.created_at < c.abre and a.status = 'pagado')),
    'identificados', count(o.customer_id),
    'pedidos_caja', (
      select count(*) from privado.periodo(p_branches, p_desde, p_hasta) p
      join public.orders t on t.branch_id = p.branch_id and t.created_at >= p.abre and t.created_at < p.cierra
      where t.status = 'pagado') - count(*) filter (where o.source = 'web'),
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
          select m.name as nombre, o.total - o.discount_amount as venta,
            greatest(sum(coalesce(q.price, t.price, i.unit_price) * i.quantity - i.subtotal), 0) as descuento
          from privado.periodo(p_branches, p_desde, p_hasta) p
          -- Rounds may be ordered after the period's last midnight.
          join public.order_items i on i.branch_id = p.branch_id and i.promo_id is not null and i.created_at >= p.abre
            and i.created_at < p.cierra + interval '1 day'
          join public.orders o on o.id = i.order_id and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
          join public.promotions m on m.id = i.promo_id
          left join public.products t on t.id = i.product_id
          left join public.product_proteins q on q.id = i.protein_id
          where o.discount_reason is distinct from m.name
          group by m.id, o.id
        ) l group by l.nombre order by 4 desc, 1) d))
  into figuras from pedidos o;
  return figuras || jsonb_build_object(
    'clientes_antes', (
      select count(distinct o.customer_id)
      from privado.periodo(p_branches, p_desde - (p_hasta - p_desde + 1), p_desde - 1) p
      join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
      where o.status = 'pagado' and o.customer_id is not null),
    'sin_cobertura', (
      select count(*) from public.coverage_misses f
      where f.company_id = empresa and f.created_at >= abre and f.created_at < cierra)) || (
    select jsonb_build_object('calificaciones', count(*), 'calificacion', avg(f.rating))
    from public.order_feedback f join public.orders o on o.id = f.order_id
    where f.company_id = empresa and f.responded_at >= abre and f.responded_at < cierra and f.rating is not null
      and o.branch_id = any (p_branches));
end $$;
grant execute on function public.clientela_periodo to authenticated;

-- How far the visits of the last days got on the site; today is the last of them. What they brought in is told by the
-- orders: anybody may write down a visit, with any amount.
create function public.site_funnel(p_days integer) returns jsonb language plpgsql stable security definer
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  hoy date := privado.hoy(empresa);
  desde date := hoy - least(greatest(p_days, 1), 90) + 1;
  abre timestamptz := desde::timestamp at time zone privado.zona(empresa);
  embudo jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  with visitas as materialized (
    select e.session_id, min(e.visitor_id) as visitante,
      coalesce(max(e.utm_source), max(e.referrer), 'Directo') as origen,
      coalesce(case max(e.device) when 'movil' then 'móvil' else max(e.device) end, 'otro') as dispositivo,
      bool_or(e.event = 'page_view') as vio, bool_or(e.event = 'view_item') as platillo,
      bool_or(e.event = 'add_to_cart') as agrego, bool_or(e.event = 'begin_checkout') as checkout,
      bool_or(e.event = 'purchase') as compro
    from public.site_events e where e.company_id = empresa and e.created_at >= abre group by 1
  )
  select jsonb_build_object(
    'sesiones', count(*) filter (where v.vio), 'vieron_platillo', count(*) filter (where v.platillo),
    'agregaron', count(*) filter (where v.agrego), 'checkout', count(*) filter (where v.checkout),
    'compraron', count(*) filter (where v.compro), 'visitantes', count(distinct v.visitante),
    'por_origen', (
      select coalesce(jsonb_agg(g), '[]') from (
        select v.origen, count(*) as sesiones, count(*) filter (where v.compro) as compras
        from visitas v where v.vio group by 1 order by 2 desc, 1 limit 8) g),
    'por_dispositivo', (
      select coalesce(jsonb_agg(g), '[]') from (
        select v.dispositivo, count(*) as sesiones, count(*) filter (where v.compro) as compras
        from visitas v where v.vio group by 1 order by 2 desc, 1) g))
  into embudo from visitas v;
  return embudo || jsonb_build_object(
    'venta', (
      select coalesce(sum(o.total - o.discount_amount), 0)
      from privado.periodo(array(select b.id from public.branches b where b.company_id = empresa), desde, hoy) p
      join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre
      where o.source = 'web' and o.status = 'pagado'),
    'platillos', (
      select coalesce(jsonb_agg(g), '[]') from (
        select p.name as platillo, count(*) filter (where e.event = 'view_item') as vistas,
          count(*) filter (where e.event = 'add_to_cart') as agregados
        from public.site_events e join public.products p on p.id = e.product_id and p.company_id = empresa
        where e.company_id = empresa and e.created_at >= abre and e.event in ('view_item', 'add_to_cart')
        group by p.id having count(*) filter (where e.event = 'view_item') > 0 order by 2 desc, 1 limit 8) g));
end $$;
grant execute on function public.site_funnel to authenticated;

-- The restaurant for which the caller may ask the provider of artificial intelligence.
create function public.ia_permitir() returns uuid language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return privado.empresa();
end $$;
grant execute on function public.ia_permitir to authenticated;

-- Whether the restaurant may ask it once more today: each answer costs the platform money. Null when the new restaurants
-- have asked as much as all of them together may. For the edge functions.
create function public.contar_pregunta_ia(p_company uuid, p_maximo integer) returns boolean language sql
security definer set search_path = ''
as $$
  select case
    when not privado.contar_intento('ia ' || p_company, p_maximo, interval '1 day') then false
    when privado.cabe_de_nueva('ia', p_company, 20, 5000) then true end
$$;
