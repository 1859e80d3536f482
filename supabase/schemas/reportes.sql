-- What the reports show beyond the figures that every screen shares: which dishes were sold and by whom, how long the kitchen
-- took, and one delivery in full. A month of a busy branch has tens of thousands of lines, so they are added up here.

-- Dishes by the names under which they were sold, and who sold for how much. Discounts belong to whole orders.
create function public.ventas_detalladas(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set work_mem = '64MB' set jit = off
set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  return jsonb_build_object(
    'productos', (
      select coalesce(jsonb_agg(v order by v.cantidad desc, v.nombre), '[]') from (
        select i.product_name as nombre, sum(i.quantity) as cantidad, sum(i.subtotal) as importe,
          -- A dish is sold under several names, one for each protein.
          array_agg(distinct i.product_id) filter (where i.product_id is not null) as ids
        from public.orders o join public.order_items i on i.order_id = o.id
        where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
        group by 1) v),
    'descuentos', (
      select coalesce(sum(o.discount_amount), 0) from public.orders o
      where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra),
    'personal', (
      select coalesce(jsonb_agg(v order by v.venta desc, v.id), '[]') from (
        select o.waiter_id as id, n.full_name as nombre, count(*) as pedidos, sum(o.total - o.discount_amount) as venta
        from public.orders o left join public.profiles n on n.user_id = o.waiter_id and n.company_id = o.company_id
        where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
        group by 1, 2) v));
end $$;
grant execute on function public.ventas_detalladas to authenticated;

-- How long the kitchen took for each round, from its first line to the last one that was crossed off. Less than 2 minutes is a
-- slip of the finger, more than 90 a round that nobody crossed off in time: neither counts.
create function public.tiempos_cocina(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set work_mem = '64MB' set jit = off
set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
  limite integer;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  limite = coalesce((select nullif(k.minutos_rojo, 0) from public.kitchen_settings k where k.branch_id = p_branch), 15);
  return (
    with lineas as materialized (
      select i.order_id, coalesce(i.batch_id, i.order_id) as ronda, i.orden, i.product_id, i.product_name, x.crossed_at,
        min(i.created_at) over (partition by i.order_id, i.batch_id) as empezo
      from public.orders o join public.order_items i on i.order_id = o.id
      left join public.kitchen_crossed_items x on x.order_item_id = i.id
      where o.branch_id = p_branch and o.created_at >= p.abre and o.created_at < p.cierra
        and o.status in ('preparando', 'preparado', 'pagado')
    ),
    rondas as materialized (
      select l.order_id, l.ronda, l.empezo, trunc(extract(epoch from max(l.crossed_at) - l.empezo)) / 60 as minutos
      from lineas l where l.crossed_at is not null group by 1, 2, 3
      having trunc(extract(epoch from max(l.crossed_at) - l.empezo)) between 120 and 5400
    ),
    tachadas as materialized (
      select l.*, trunc(extract(epoch from l.crossed_at - l.empezo)) / 60 as minutos
      from lineas l join rondas r using (order_id, ronda) where l.crossed_at is not null
    ),
    -- Some lines name no dish of the menu, but are called like one.
    platillos as (
      select distinct on (l.product_name) l.product_name, l.product_id from lineas l
      where l.product_id is not null order by l.product_name, l.orden
    )
    select jsonb_build_object(
      'limite', limite, 'comandas', count(*), 'promedio', avg(r.minutos), 'minimo', min(r.minutos), 'maximo', max(r.minutos),
      'a_tiempo', count(*) filter (where r.minutos <= limite),
      'horas', (
        select coalesce(jsonb_agg(h order by h.hora), '[]') from (
          select extract(hour from r.empezo at time zone p.zona) as hora, round(avg(r.minutos), 1) as promedio, count(*) as comandas
          from rondas r group by 1) h),
      'dias', (
        select coalesce(jsonb_agg(d order by d.dia), '[]') from (
          select (r.empezo at time zone p.zona)::date as dia, round(avg(r.minutos), 1) as promedio, count(*) as comandas
          from rondas r group by 1) d),
      'productos', (
        select coalesce(jsonb_agg(v order by v.promedio desc, v.nombre), '[]') from (
          select t.product_name as nombre, avg(t.minutos) as promedio, count(*) as cuantos
          from tachadas t group by 1 order by 2 desc, 1 limit 15) v),
      'categorias', (
        select coalesce(jsonb_agg(v order by v.promedio desc, v.nombre), '[]') from (
          select coalesce(c.name, 'Sin categoría') as nombre, avg(t.minutos) as promedio, count(*) as cuantos
          from tachadas t join platillos n using (product_name) join public.products m on m.id = n.product_id
          left join public.categories c on c.id = m.category_id group by 1) v),
      'lentas', (
        select coalesce(jsonb_agg(v order by v.minutos desc, v.empezo), '[]') from (
          select r.ronda as id, r.empezo, r.minutos, o.is_takeaway as para_llevar, o.order_type as tipo,
            m.table_number as mesa, (
              select string_agg(t.product_name, ', ' order by t.orden) from tachadas t
              where t.order_id = r.order_id and t.ronda = r.ronda) as productos
          from (select * from rondas r order by r.minutos desc, r.empezo limit 10) r
          join public.orders o on o.id = r.order_id
          left join public.restaurant_tables m on m.id = o.table_id) v))
    from rondas r);
end $$;
grant execute on function public.tiempos_cocina to authenticated;

-- Whom an order was brought to, where, by whom and when.
create function public.detalle_entrega(p_order_id uuid) returns jsonb language plpgsql stable security definer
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
grant execute on function public.detalle_entrega to authenticated;
