-- Times of the kitchen go by the marks of a period.
create index on public.kitchen_crossed_items (branch_id, crossed_at);
drop index public.kitchen_crossed_items_branch_id_idx;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What the club has given and taken in a period, and how members buy. Balance is owed by the whole restaurant, so a
-- branch shows what is outstanding everywhere.
create or replace function public.club_resumen(p_desde date, p_hasta date, p_branch uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa, p_branch);
  desde timestamptz := p_desde::timestamp at time zone zona;
  hasta timestamptz := (p_hasta + 1)::timestamp at time zone zona;
  vigencia interval := (select make_interval(days => c.vigencia_dias) from public.club_config c where c.company_id = empresa);
  miembros record;
  saldos record;
  cuentas record;
  ventas record;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if p_branch is not null then
    perform privado.exigir(p_branch, 'admin', 'co_admin');
  end if;

  -- Balance expires when somebody looks at it.
  perform privado.club_abrir_saldo(s.customer_id, '{}') from (
    -- Materialized: otherwise it would be worked out for every movement when it expires, and not for the few members who
    -- have bought nothing since.
    with saldos as materialized (
      select v.customer_id from public.club_movimientos v where v.company_id = empresa
      group by v.customer_id having sum(v.monto) > 0),
    ausentes as materialized (
      select a.customer_id from saldos a where not exists (
        select from public.orders o
        where o.customer_id = a.customer_id and o.status = 'pagado' and o.created_at > now() - vigencia))
    select a.customer_id from ausentes a where privado.club_vence_at(a.customer_id) < now()
    order by a.customer_id) s;

  select count(*) as todos, count(*) filter (where m.created_at >= desde and m.created_at < hasta) as nuevos
  into miembros from public.club_miembros m where m.company_id = empresa;
  select coalesce(sum(s.saldo), 0) as pendiente, count(*) as clientes into saldos from (
    select sum(v.monto) as saldo from public.club_movimientos v where v.company_id = empresa
    group by v.customer_id having sum(v.monto) > 0) s;
  -- A cancelled order gives back what it used, and takes back what it earned.
  select coalesce(sum(v.monto) filter (where v.tipo in ('gana', 'bono') or v.tipo = 'reverso' and v.monto < 0), 0) as entregado,
    coalesce(sum(v.monto) filter (where v.tipo = 'bono'), 0) as bonos,
    coalesce(-sum(v.monto) filter (where v.tipo = 'usa' or v.tipo = 'reverso' and v.monto > 0), 0) as usado,
    coalesce(-sum(v.monto) filter (where v.tipo = 'vence'), 0) as vencido
  into cuentas
  from public.club_movimientos v left join public.orders o on o.id = v.order_id
  where v.company_id = empresa and v.created_at >= desde and v.created_at < hasta
    and (p_branch is null or v.tipo = 'vence' or o.branch_id = p_branch);
  select coalesce(sum(o.total - o.discount_amount), 0) as total,
    coalesce(sum(o.total - o.discount_amount) filter (where m.customer_id is not null), 0) as de_miembros,
    count(m.customer_id) as pedidos_de_miembros, count(distinct m.customer_id) as compraron,
    count(o.customer_id) - count(m.customer_id) as pedidos_de_otros,
    count(distinct o.customer_id) - count(distinct m.customer_id) as otros
  into ventas
  from public.orders o left join public.club_miembros m on m.customer_id = o.customer_id
  where o.company_id = empresa and o.status = 'pagado' and o.created_at >= desde and o.created_at < hasta
    and (p_branch is null or o.branch_id = p_branch);

  return jsonb_build_object(
    'activo', coalesce((select c.activo from public.club_config c where c.company_id = empresa), false),
    'miembros', miembros.todos, 'nuevos', miembros.nuevos,
    'saldo_pendiente', saldos.pendiente, 'clientes_con_saldo', saldos.clientes,
    'entregado', cuentas.entregado, 'bonos', cuentas.bonos, 'usado', cuentas.usado, 'vencido', cuentas.vencido,
    'venta_total', ventas.total, 'venta_miembros', ventas.de_miembros,
    'pedidos_miembros', ventas.pedidos_de_miembros, 'miembros_compraron', ventas.compraron,
    'clientes_no_miembros', ventas.otros, 'pedidos_no_miembros_identificados', ventas.pedidos_de_otros);
end $$;

-- How long the kitchen took for each round, from its first line to the last one that was crossed off. Less than 2 minutes is a
-- slip of the finger, more than 90 a round that nobody crossed off in time: neither counts. Each row names one of these:
--   hora: the rounds begun in an hour, counted from `desde`
--   nombre: a dish by the name and the id under which it was sold, and its lines; `orden` is the first of them
--   ronda: one of a month's ten slowest
-- A month at a time: what is sorted and joined for years at once goes to disk, and takes three times as long.
create or replace function privado.medir_rondas(sucursal uuid, desde timestamptz, hasta timestamptz, limite integer)
returns table (hora timestamptz, nombre text, product_id uuid, orden bigint, order_id uuid, ronda uuid, empezo timestamptz,
  cuantos bigint, a_tiempo bigint, segundos bigint, menor integer, mayor integer) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- By lines and marks of the month. Looked up one by one, they take as long as all the rest.
set enable_nestloop = off
as $$
declare
  empieza timestamptz := desde;
  termina timestamptz;
begin
  while empieza < hasta loop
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

create or replace function public.tiempos_cocina(p_branch uuid, p_desde date, p_hasta date) returns jsonb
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
    select o.customer_id, o.source, o.discount_reason as motivo, o.discount_amount as descuento,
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
          select m.name as nombre, o.total - o.discount_amount as venta,
            greatest(sum(coalesce(t.price, i.unit_price) * i.quantity - i.subtotal), 0) as descuento
          from privado.periodo(p_branches, p_desde, p_hasta) p
          -- Rounds may be ordered after the period's last midnight.
          join public.order_items i on i.branch_id = p.branch_id and i.promo_id is not null and i.created_at >= p.abre
            and i.created_at < p.cierra + interval '1 day'
          join public.orders o on o.id = i.order_id and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
          join public.promotions m on m.id = i.promo_id
          left join public.products t on t.id = i.product_id
          where o.discount_reason is distinct from m.name
          group by m.id, o.id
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
