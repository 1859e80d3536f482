-- What the reports show beyond the figures that every screen shares: which dishes were sold and by whom, how long the kitchen
-- took, and one delivery in full. A month of a busy branch has tens of thousands of lines, so they are added up here.

-- Dishes by the names under which they were sold, and who sold for how much. Discounts belong to whole orders.
create function public.ventas_detalladas(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set work_mem = '64MB' set jit = off
set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
  ventas record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  select coalesce(sum(v.descuento), 0) as descuentos, max(v.pagado) as ultimo_pago,
    coalesce(jsonb_agg(jsonb_build_object('id', v.id, 'nombre', v.nombre, 'pedidos', v.pedidos, 'venta', v.venta)
      order by v.venta desc, v.id), '[]') as personal
  into ventas
  from (
    select o.waiter_id as id, n.full_name as nombre, o.pedidos, o.venta, o.descuento, o.pagado
    from (
      select o.company_id, o.waiter_id, count(*) as pedidos, sum(o.total - o.discount_amount) as venta,
        sum(o.discount_amount) as descuento, max(o.paid_at) as pagado
      from public.orders o
      where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
      group by 1, 2) o
    left join public.profiles n on n.user_id = o.waiter_id and n.company_id = o.company_id) v;
  return jsonb_build_object(
    'productos', (
      select coalesce(jsonb_agg(v order by v.cantidad desc, v.nombre), '[]') from (
        select l.nombre, sum(l.cantidad) as cantidad, sum(l.importe) as importe,
          -- A dish is sold under several names, one for each protein.
          array_agg(l.id order by l.id) filter (where l.id is not null) as ids
        from (
          select i.product_name as nombre, i.product_id as id, sum(i.quantity) as cantidad, sum(i.subtotal) as importe
          from public.orders o
          join public.order_items i on i.order_id = o.id and i.branch_id = p_branch and i.created_at >= p.abre
            -- An account may stay open for weeks, and take rounds until it is paid.
            and i.created_at < greatest(p.cierra, ventas.ultimo_pago) + interval '1 day'
          where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
          group by 1, 2) l
        group by 1) v),
    'descuentos', ventas.descuentos, 'personal', ventas.personal);
end $$;
grant execute on function public.ventas_detalladas to authenticated;

-- How long the kitchen took for each round, from its first line to the last one that was crossed off. Less than 2 minutes is a
-- slip of the finger, more than 90 a round that nobody crossed off in time: neither counts. Each row names one of these:
--   hora: the rounds begun in an hour, counted from `desde`
--   nombre: a dish by the name and the id under which it was sold, and its lines; `orden` is the first of them
--   ronda: one of a month's ten slowest
-- A month at a time: what is sorted and joined for years at once goes to disk, and takes three times as long.
create function privado.medir_rondas(sucursal uuid, desde timestamptz, hasta timestamptz, limite integer)
returns table (hora timestamptz, nombre text, product_id uuid, orden bigint, order_id uuid, ronda uuid, empezo timestamptz,
  cuantos bigint, a_tiempo bigint, segundos bigint, menor integer, mayor integer) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- By lines and marks of the month. Looked up one by one, they take as long as all the rest.
set enable_nestloop = off
as $$
declare
  -- Of "ever" there are months without end.
  empieza timestamptz := greatest(desde, '2000-01-01');
  termina timestamptz;
begin
  while empieza < least(hasta, now()) loop
    termina = least(empieza + interval '1 month', hasta);
    return query
    with lineas as materialized (
      select l.*, l.duro between 120 and 5400 as cuenta,
        case when l.duro between 120 and 5400 then trunc(date_part('epoch', l.crossed_at - l.empezo))::integer end as tardo
      from (
        select i.order_id, coalesce(i.batch_id, i.order_id) as ronda, i.product_id, i.product_name, i.orden, x.crossed_at,
          min(i.created_at) over w as empezo, i.orden = min(i.orden) over w as primera,
          trunc(date_part('epoch', max(x.crossed_at) over w - min(i.created_at) over w))::integer as duro
        from public.orders o
        -- Rounds may be ordered after the last midnight, and be cooked after the next one.
        join public.order_items i on i.order_id = o.id and i.branch_id = sucursal and i.created_at >= empieza
          and i.created_at < termina + interval '1 day'
        left join public.kitchen_crossed_items x on x.order_item_id = i.id and x.branch_id = sucursal
          and x.crossed_at >= empieza and x.crossed_at < termina + interval '2 days'
        where o.branch_id = sucursal and o.created_at >= empieza and o.created_at < termina
          and o.status in ('preparando', 'preparado', 'pagado')
        window w as (partition by i.order_id, i.batch_id)
      ) l
    )
    select date_bin('1 hour', l.empezo, desde), null::text, null::uuid, null::bigint, null::uuid, null::uuid, null::timestamptz,
      count(*), count(*) filter (where l.duro <= limite * 60), sum(l.duro), min(l.duro), max(l.duro)
    from lineas l where l.primera and l.cuenta group by 1
    union all
    select null, l.product_name, l.product_id, min(l.orden), null, null, null, count(l.tardo), null, sum(l.tardo), null, null
    from lineas l group by l.product_name, l.product_id
    union all (
      select null, null, null, null, l.order_id, l.ronda, l.empezo, 1, null, l.duro, null, null
      from lineas l where l.primera and l.cuenta order by l.duro desc, l.empezo limit 10);
    empieza = termina;
  end loop;
end $$;

create function public.tiempos_cocina(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off
as $$
declare
  p record;
  limite integer;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  limite = coalesce((select nullif(k.minutos_rojo, 0) from public.kitchen_settings k where k.branch_id = p_branch), 15);
  return (
    with medidas as materialized (select * from privado.medir_rondas(p_branch, p.abre, p.cierra, limite)),
    horas as (select m.*, m.hora at time zone p.zona as local from medidas m where m.hora is not null),
    platillos as materialized (
      select m.nombre, sum(m.cuantos) as cuantos, sum(m.segundos) as segundos,
        -- Some lines name no dish of the menu, but are called like one.
        (array_agg(m.product_id order by m.orden) filter (where m.product_id is not null))[1] as product_id
      from medidas m where m.nombre is not null group by 1 having sum(m.cuantos) > 0
    )
    select jsonb_build_object(
      'limite', limite, 'comandas', coalesce(sum(h.cuantos), 0), 'promedio', sum(h.segundos) / sum(h.cuantos) / 60,
      'minimo', min(h.menor) / 60.0, 'maximo', max(h.mayor) / 60.0, 'a_tiempo', coalesce(sum(h.a_tiempo), 0),
      'horas', (
        select coalesce(jsonb_agg(v order by v.hora), '[]') from (
          select extract(hour from h.local) as hora, round(sum(h.segundos) / sum(h.cuantos) / 60, 1) as promedio,
            sum(h.cuantos) as comandas
          from horas h group by 1) v),
      'dias', (
        select coalesce(jsonb_agg(v order by v.dia), '[]') from (
          select h.local::date as dia, round(sum(h.segundos) / sum(h.cuantos) / 60, 1) as promedio, sum(h.cuantos) as comandas
          from horas h group by 1) v),
      'productos', (
        select coalesce(jsonb_agg(v order by v.promedio desc, v.nombre), '[]') from (
          select n.nombre, n.segundos / n.cuantos / 60 as promedio, n.cuantos from platillos n order by 2 desc, 1 limit 15) v),
      'categorias', (
        select coalesce(jsonb_agg(v order by v.promedio desc, v.nombre), '[]') from (
          select coalesce(c.name, 'Sin categoría') as nombre, sum(n.segundos) / sum(n.cuantos) / 60 as promedio,
            sum(n.cuantos) as cuantos
          from platillos n join public.products m on m.id = n.product_id
          left join public.categories c on c.id = m.category_id group by 1) v),
      'lentas', (
        select coalesce(jsonb_agg(v order by v.minutos desc, v.empezo), '[]') from (
          select r.ronda as id, r.empezo, r.segundos / 60.0 as minutos, o.is_takeaway as para_llevar, o.order_type as tipo,
            m.table_number as mesa, (
              select string_agg(i.product_name, ', ' order by i.orden)
              from public.order_items i join public.kitchen_crossed_items x on x.order_item_id = i.id
              where i.order_id = r.order_id and coalesce(i.batch_id, i.order_id) = r.ronda) as productos
          from (select * from medidas r where r.ronda is not null order by r.segundos desc, r.empezo limit 10) r
          join public.orders o on o.id = r.order_id
          left join public.restaurant_tables m on m.id = o.table_id) v))
    from horas h);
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
