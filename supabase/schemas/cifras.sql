-- The figures of a period: what branches sold, what is left of it, and the record that a closed month keeps.
--
-- A period is two dates, both included. Its days are each branch's own: branches of one restaurant lie in different zones.
-- The functions in privado do not ask who calls.

-- When the period begins and ends in each branch.
create function privado.periodo(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, zona text, abre timestamptz, cierra timestamptz) language sql stable rows 5
set search_path = ''
as $$
  select b.id, z.zona, desde::timestamp at time zone z.zona, (hasta + 1)::timestamp at time zone z.zona
  from public.branches b cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  where b.id = any (sucursales)
$$;

-- ---------------------------------------------------------------------------------------------------------
-- Sales. They belong to the moment at which they were ordered; tips are no part of them.

-- The two functions below read every order of the period, years of them for some screens. They go branch by branch, so that
-- the database plans with the dates themselves: planned for any period, it takes three times as long.

-- What was ordered, added up by the hour, and by channel and method. Each row names one of these, and whoever asks adds up
-- those that name the same.
--   hora: on the branch's clock. Only full hours are looked up in its zone: for every order that would take as long as all the
--     rest. They are counted from midnight there, which is not a full hour everywhere.
--   pagado: others are still open, and have no method
--   metodo: null for split accounts; their payments have rows of their own, without a channel
--   sueltos: orders that are an account by themselves
--   promo: one of them had a discount
create function privado.sumar_pedidos(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, pagado boolean, hora timestamp, canal text, metodo text, pedidos bigint, sueltos bigint,
  venta numeric, propinas numeric, envios numeric, promo boolean) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- Few accounts are split, and their payments are looked up one by one. A join of another kind would read all there are.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  p record;
begin
  for p in select * from privado.periodo(sucursales, desde, hasta) loop
    return query
    select p.branch_id, o.pagado, o.hora at time zone p.zona, o.canal, nullif(o.metodo, 'mixto'), count(*),
      count(*) filter (where o.suelto), sum(o.venta), sum(o.tips), sum(o.delivery_fee), bool_or(o.promo)
    from (
      select o.status = 'pagado' as pagado, date_bin('1 hour', o.created_at, p.abre) as hora,
        case when o.is_call_center then 'telefono' when o.is_bot then 'bot' when o.source = 'web' then 'web'
          when o.table_id is not null or not o.is_takeaway then 'mesa' else 'mostrador' end as canal,
        case when o.status = 'pagado' then privado.metodo_de_pago(o.paid_online, o.payment_method) end as metodo,
        o.table_id is null or o.is_takeaway as suelto,
        -- Of an open order it is what is still owed.
        case when o.status <> 'pagado' and o.paid_online then 0 else o.total - o.discount_amount end as venta, o.tips, o.delivery_fee,
        o.discount_reason <> '' as promo
      from public.orders o
      where o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra and o.status <> 'cancelado'
      -- Kept apart from the sums, which would work all of it out once for each grouping.
      offset 0
    ) o
    group by grouping sets ((o.pagado, o.hora), (o.pagado, o.canal, o.metodo));
    return query
    select p.branch_id, true, null::timestamp, null, v.metodo::text, count(*), 0::bigint, sum(v.venta), sum(v.propina), 0::numeric,
      null::boolean
    from public.pagos_de_pedidos v
    where v.branch_id = p.branch_id and v.created_at >= p.abre and v.created_at < p.cierra and v.dividido
    group by v.metodo;
  end loop;
end $$;

-- Accounts of tables: what was charged together, or is still open at one table. Each counts once, on the day on which it
-- began, also when the last round came after midnight: how many a day had does not hang on the period that is asked for.
create function privado.cuentas_de_mesas(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, dia date, pagado boolean, cuentas bigint) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
begin
  for p in select * from privado.periodo(sucursales, desde, hasta) loop
    return query
    select p.branch_id, (h.hora at time zone p.zona)::date as el, h.cobrada, sum(h.cuentas)::bigint
    from (
      select date_bin('1 hour', c.empezo, p.abre) as hora, c.paid_at is not null as cobrada, count(*) as cuentas
      from (
        select min(o.created_at) as empezo, o.paid_at
        from public.orders o
        where o.branch_id = p.branch_id and o.created_at >= p.abre - interval '12 hours' and o.created_at < p.cierra + interval '12 hours'
          and o.table_id is not null and not o.is_takeaway and o.status <> 'cancelado'
        group by o.table_id, o.paid_at
        having min(o.created_at) >= p.abre and min(o.created_at) < p.cierra
      ) c
      group by 1, 2
    ) h
    group by el, h.cobrada;
  end loop;
end $$;

-- What branches sold, by day, hour of the day, method and channel, each with its branch: whoever shows several adds them
-- up (web/finance/ventas). Days without orders are left out.
create function privado.ventas(sucursales uuid[], desde date, hasta date) returns jsonb language sql stable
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
        coalesce(sum(d.envios) filter (where d.pagado), 0) as envios,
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

create function public.ventas_periodo(p_branches uuid[], p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(s.id, 'admin', 'co_admin') from unnest(p_branches) s (id);
  return privado.ventas(p_branches, p_desde, p_hasta);
end $$;
grant execute on function public.ventas_periodo to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Results

-- The monthly equivalent of an amount that is paid so often; the client's mensualizar says the same.
create function privado.mensualizar(monto numeric, frecuencia text) returns numeric language sql immutable
set search_path = ''
as $$
  select monto * case frecuencia when 'daily' then 365.25 / 12 when 'weekly' then 52 / 12.0 when 'biweekly' then 2
    when 'yearly' then 1 / 12.0 else 1 end
$$;

-- How many payments every such month brings at least. By the monthly equivalent, a cook who was paid each of four weeks
-- would still seem to have a third of a week to come.
create function privado.pagos_del_mes(frecuencia text, mes date) returns integer language sql immutable
set search_path = ''
as $$
  select case frecuencia when 'daily' then extract(day from mes + interval '1 month' - interval '1 day')::int
    when 'weekly' then 4 when 'biweekly' then 2 when 'yearly' then 0 else 1 end
$$;

-- Months since the year 0, with the part of the running one that is over when the date begins. Between two dates lie as
-- many months as these differ by: a whole one is 1, whatever its length.
create function privado.en_meses(fecha date) returns numeric language sql immutable set search_path = ''
as $$
  select extract(year from fecha) * 12 + extract(month from fecha)
    + (extract(day from fecha) - 1) / privado.pagos_del_mes('daily', date_trunc('month', fecha)::date)
$$;

-- What the card service keeps of payments on the site, as it announces its fees in Mexico: it tells them only later, and
-- not to us. Its tax comes on top.
create function privado.comision_en_linea(empresa uuid, cobrado numeric, pagos numeric) returns numeric language sql stable
set search_path = ''
as $$
  select round((cobrado * 0.036 + case e.currency when 'MXN' then 3 else 0 end * pagos) * (1 + coalesce(e.tax_rate, 0.16)), 2)
  from public.companies e where e.id = empresa
$$;

-- What the card terminals' service kept of a branch's payments, as it reports them, and the tips that only it knows of.
create function privado.de_terminales(sucursal uuid, desde timestamptz, hasta timestamptz, out comision numeric,
  out propinas numeric) language sql stable set search_path = ''
as $$
  -- Asked once: for each of a year's payments it would take longer than everything else that a period's results need.
  with s as materialized (
    select b.company_id, b.mp_terminales,
      -- A restaurant with one branch need not say whose its terminals are.
      not exists (select from public.branches o where o.company_id = b.company_id and o.id <> b.id) as unica
    from public.branches b where b.id = sucursal
  )
  select coalesce(sum(c.comision), 0), coalesce(sum(c.propina), 0)
  from s join public.mp_cobros c on c.company_id = s.company_id
  where c.estado = 'approved' and c.fecha >= desde and c.fecha < hasta and (s.unica or coalesce(c.branch_id = sucursal, c.terminal = any (s.mp_terminales)))
$$;

-- A branch's share of what the whole restaurant paid in the period. Each cost is shared by the sales of its month, to the
-- cent; in a month without any, the open branches bear it alike.
create function privado.costos_centrales(empresa uuid, sucursal uuid, desde date, hasta date) returns numeric
language sql stable set search_path = ''
as $$
  select coalesce(sum(r.parte), 0)
  from (
    select date_trunc('month', c.fecha)::date as mes, sum(c.monto) as monto from public.costos_centrales c
    where c.company_id = empresa and c.fecha between desde and hasta group by 1
  ) c
  cross join lateral (
    select array_agg(b.id order by b.id) as ids, array_agg(coalesce(v.venta, 0) order by b.id) as ventas,
      array_agg(b.is_active::int::numeric order by b.id) as abiertas, sum(v.venta) > 0 as hubo
    from privado.periodo(array(select b.id from public.branches b where b.company_id = empresa), c.mes,
      (c.mes + interval '1 month')::date - 1) p
    join public.branches b on b.id = p.branch_id
    -- Not by sumar_pedidos, whose hours and channels nobody asks for here: over years they take four times as long.
    cross join lateral (
      select sum(o.total - o.discount_amount) as venta from public.orders o
      where o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra and o.status = 'pagado'
    ) v
  ) s
  cross join lateral unnest(s.ids, privado.repartir(c.monto, case when s.hubo then s.ventas else s.abiertas end)) r (id, parte)
  where r.id = sucursal
$$;

-- What a line of the payroll or of the fixed costs really came to, the latest amount first. What a change made a third or three times as
-- much was a typo and no raise: it was never owed, and its days cost what the next ones do. Unless somebody was paid about that: a wage
-- lacks a day, electricity is another amount each month. Compared one by one: after some years of inflation every honest rent is three
-- times the first. Where the amount has stayed, and it is only paid more rarely, payments tell nothing. A wage was no other one then,
-- either way: forms begin with "weekly", and who is paid 12,000 a month had cost 52,000 until somebody saw it.
create function privado.montos_ciertos(suya uuid, pagados numeric[], es_sueldo boolean default false)
returns table (desde date, monto numeric, frecuencia text) language sql stable set search_path = ''
as $$
  with recursive escritos as (
    select m.*, row_number() over (order by m.desde desc) as n from privado.montos_recurrentes m where m.linea = suya
  ), ciertos as (
    select e.n, e.desde, e.monto is null as descansa, e.monto, e.frecuencia from escritos e where e.n = 1
    union all
    select e.n, e.desde, e.monto is null, case when v.cierto then e.monto else c.monto end,
      case when v.cierto then e.frecuencia else c.frecuencia end
    from ciertos c join escritos e on e.n = c.n + 1
    cross join lateral (select nullif(privado.mensualizar(e.monto, e.frecuencia), 0) as era,
      nullif(privado.mensualizar(c.monto, c.frecuencia), 0) as es) m
    cross join lateral (select (m.era * 3 <= m.es or m.era >= m.es * 3) is true as lejos,
      e.monto = c.monto and e.frecuencia <> c.frecuencia and (es_sueldo or m.era > m.es) as otro_ritmo) d
    cross join lateral (select e.monto is not null and case when d.otro_ritmo then not (es_sueldo or d.lejos)
      else not d.lejos or exists (select from unnest(pagados) p where (p * p < e.monto * c.monto) = (e.monto < c.monto)) end as cierto) v
  )
  select c.desde, case when not c.descansa then c.monto end, c.frecuencia from ciertos c
$$;

-- Payroll and fixed costs of a branch: what the period's days come to, and what the month in which it ends still lacks. A
-- line counts from the day on which it was written down, with the amount that it had then: whoever is hired today cost
-- nothing last month. One that was paid before had only been written down late. One that has ended, or whose branch has
-- closed, counts until then.
create function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    -- How much of a payment may be missing: electricity is another amount each month, and a week may lack days of illness. Two
    -- thirds of a rent are not all of it.
    select 'nomina' as tipo, n.id, '' as nombre, 0.5 as holgura, p.* from public.payroll n cross join lateral (
      select min(p.fecha) as primer_pago, array_agg(p.monto) as pagados from public.pagos_nomina p where p.payroll_id = n.id) p
    where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, case f.category when 'utilities' then 0.5 else 0.25 end, p.*
    from public.fixed_expenses f cross join lateral (
      select min(p.fecha), array_agg(p.monto) from public.pagos_fijos p where p.fixed_expense_id = f.id) p
    where f.branch_id = sucursal
  ),
  -- What was paid in the month in which the period ends.
  pagos as (
    select * from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= date_trunc('month', hasta)::date and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  tramos as (
    select l.tipo, l.id, l.nombre, l.holgura, m.monto, m.frecuencia, lead(m.desde, 1, 'infinity') over linea as fin,
      case when lag(m.desde) over linea is null then least(m.desde, l.primer_pago) else m.desde end as empieza
    from lineas l cross join lateral privado.montos_ciertos(l.id, l.pagados, l.tipo = 'nomina') m
    window linea as (partition by l.id order by m.desde)
  ),
  montos as (select * from tramos t where t.monto is not null),
  proporcionales as (
    select m.tipo, sum(privado.mensualizar(m.monto, m.frecuencia)
      * (privado.en_meses(least(m.fin, hasta + 1)) - privado.en_meses(greatest(m.empieza, desde)))) as monto
    from montos m where m.empieza <= hasta and m.fin > desde and desde <= hasta group by 1
  ),
  -- What the part of the month in which a line was there had to bring at least, by its lowest amount.
  debidas as (
    select e.tipo, e.id, e.nombre, min(e.monto) as un_pago, min(e.monto * e.holgura) as de_menos,
      min(e.monto * case e.pagos when 1 then round(e.parte) else floor(e.pagos * e.parte) end) as monto
    from (
      select m.*, d.mes, privado.pagos_del_mes(m.frecuencia, d.mes) as pagos,
        privado.en_meses(least(max(m.fin) over (partition by m.tipo, m.id), (d.mes + interval '1 month')::date))
          - privado.en_meses(greatest(min(m.empieza) over (partition by m.tipo, m.id), d.mes)) as parte
      from montos m cross join (select date_trunc('month', hasta)::date as mes) d
    ) e
    where e.fin > e.mes and e.empieza < e.mes + interval '1 month'
    group by 1, 2, 3
  ),
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - p.del_mes as monto
    from debidas d cross join lateral (
      select coalesce(sum(case when p.monto > d.un_pago - d.de_menos then greatest(p.monto, d.un_pago) else p.monto end), 0) as del_mes
      from pagos p where p.tipo = d.tipo and p.linea = d.id) p
    where d.monto - p.del_mes >= d.de_menos
  )
  select t.tipo,
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- Lines that have ended and still lack a payment, of the months in which payments are written down.
create function public.terminadas_por_pagar(p_branch uuid) returns setof uuid language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return query select distinct l.id
  from generate_series(0, 2) n
  cross join lateral (select (date_trunc('month', privado.hoy(privado.empresa(), p_branch)) - n * interval '1 month')::date as mes) m
  cross join lateral privado.gastos_recurrentes(p_branch, m.mes, (m.mes + interval '1 month')::date - 1) r
  cross join lateral jsonb_array_elements(r.pendientes) p
  join (select n.id from public.payroll n where n.branch_id = p_branch and not n.is_active
    union all select f.id from public.fixed_expenses f where f.branch_id = p_branch and not f.is_active) l
    on l.id = (p ->> 'linea')::uuid;
end $$;
grant execute on function public.terminadas_por_pagar to authenticated;

-- What a branch sold in a period, what that cost, and what is left of it: all that is asked of many months at once.
create function privado.ganancia(sucursal uuid, desde date, hasta date, out venta numeric, out propinas numeric,
  out sueltos bigint, out insumos numeric, out bodega numeric, out otros numeric, out nomina numeric, out fijos numeric,
  out terminal numeric, out en_linea numeric, out centrales numeric, out utilidad numeric) language plpgsql stable
set search_path = '' set jit = off
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  dias record;
begin
  select * into dias from privado.periodo(array[sucursal], desde, hasta);
  select coalesce(sum(o.total - o.discount_amount), 0), coalesce(sum(o.tips), 0),
    count(*) filter (where o.table_id is null or o.is_takeaway),
    coalesce(privado.comision_en_linea(empresa, sum(o.total - o.discount_amount + o.tips) filter (where o.paid_online),
      count(*) filter (where o.paid_online)), 0)
  into venta, propinas, sueltos, en_linea
  from public.orders o
  where o.branch_id = sucursal and o.created_at >= dias.abre and o.created_at < dias.cierra and o.status = 'pagado';

  select coalesce(sum(g.amount) filter (where g.category = 'ingredients'), 0),
    coalesce(sum(g.amount) filter (where g.category is distinct from 'ingredients'), 0)
  into insumos, otros from public.expenses g where g.branch_id = sucursal and g.expense_date between desde and hasta;
  bodega = (
    select coalesce(sum(round(i.cantidad_recibida * i.costo_unitario, 2)), 0)
    from public.traspasos t join public.traspaso_items i on i.traspaso_id = t.id
    where t.branch_id = sucursal and t.estado = 'recibido' and t.recibido_at >= dias.abre and t.recibido_at < dias.cierra);
  nomina = (select coalesce(sum(p.monto), 0) from public.pagos_nomina p
    where p.branch_id = sucursal and p.fecha between desde and hasta);
  fijos = (select coalesce(sum(p.monto), 0) from public.pagos_fijos p
    where p.branch_id = sucursal and p.fecha between desde and hasta);
  terminal = (privado.de_terminales(sucursal, dias.abre, dias.cierra)).comision;
  centrales = privado.costos_centrales(empresa, sucursal, desde, hasta);
  utilidad = venta - insumos - bodega - nomina - fijos - otros - terminal - en_linea - centrales;
end $$;

-- What a branch earned in a period. Without a beginning it starts with the first expense that was written down.
create function privado.resultados(sucursal uuid, p_desde date, hasta date) returns jsonb language plpgsql stable
set search_path = ''
as $$
declare
  primer_gasto date := (select min(g.expense_date) from public.expenses g where g.branch_id = sucursal);
  desde date := coalesce(p_desde, least(primer_gasto, hasta), hasta);
  dias record;
  g record;
  recurrentes record;
  nomina record;
  fijos record;
begin
  select * into dias from privado.periodo(array[sucursal], desde, hasta);
  select * into g from privado.ganancia(sucursal, desde, hasta);
  for recurrentes in select * from privado.gastos_recurrentes(sucursal, desde, hasta) loop
    if recurrentes.tipo = 'nomina' then nomina = recurrentes; else fijos = recurrentes; end if;
  end loop;

  return jsonb_build_object(
    'desde', desde, 'hasta', hasta, 'dias', greatest(hasta - desde + 1, 0), 'primer_gasto', primer_gasto,
    'venta', g.venta, 'propinas', g.propinas, 'cuentas', g.sueltos + (
      select coalesce(sum(m.cuentas), 0) from privado.cuentas_de_mesas(array[sucursal], desde, hasta) m where m.pagado),
    'insumos_gastos', g.insumos, 'insumos_bodega', g.bodega, 'costo_insumos', g.insumos + g.bodega,
    'utilidad_bruta', g.venta - g.insumos - g.bodega,
    'nomina', g.nomina, 'nomina_proporcional', nomina.proporcional, 'nomina_pendiente', nomina.pendiente,
    'fijos', g.fijos, 'fijos_proporcional', fijos.proporcional, 'fijos_pendiente', fijos.pendiente,
    'fijos_pendientes', (select coalesce(jsonb_agg(p - 'linea'), '[]') from jsonb_array_elements(fijos.pendientes) p),
    'otros_gastos', (
      select coalesce(jsonb_object_agg(c.clave, c.monto), '{}') from (
        select case when e.category = 'repairs' then 'maintenance'
            when e.category in ('supplies', 'services', 'transport', 'maintenance', 'marketing') then e.category
            else 'other' end as clave, sum(e.amount) as monto
        from public.expenses e where e.branch_id = sucursal and e.expense_date between desde and hasta
          and e.category is distinct from 'ingredients' group by 1) c),
    'otros_gastos_total', g.otros,
    'comision_terminal', g.terminal, 'comision_stripe', g.en_linea, 'costos_centrales', g.centrales,
    'utilidad_neta', g.utilidad,
    'confiabilidad', jsonb_build_object(
      'dias_con_gastos', (select count(distinct e.expense_date) from public.expenses e
        where e.branch_id = sucursal and e.expense_date between desde and hasta),
      'dias_con_venta', (select count(*) from generate_series(desde::timestamp, hasta, '1 day') d
        where exists (select from public.orders o where o.branch_id = sucursal and o.status = 'pagado'
          and o.created_at >= d at time zone dias.zona and o.created_at < (d + interval '1 day') at time zone dias.zona)),
      'cortes_con_diferencia', (select count(*) from public.cash_register_sessions s
        where s.branch_id = sucursal and s.closed_at >= dias.abre and s.closed_at < dias.cierra and s.discrepancy <> 0)));
end $$;

create function public.resultados_periodo(p_branch uuid, p_desde date default null, p_hasta date default null) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return privado.resultados(p_branch, p_desde, coalesce(p_hasta, privado.hoy(privado.empresa(), p_branch)));
end $$;
grant execute on function public.resultados_periodo to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Months

-- All that partners see of a month: its results, where its sales came from, and what money came in and went out. Sources
-- and channels are named as people read them. Whoever changes what a field means counts "version" up, for closed months
-- keep this record as it was.
create function privado.datos_del_mes(sucursal uuid, mes date) returns jsonb language sql stable set search_path = ''
as $$
  with r as materialized (select privado.resultados(sucursal, mes, m.fin) as datos, m.fin
    from (select (mes + interval '1 month')::date - 1 as fin) m),
  ventas as materialized (select v.* from r, privado.sumar_pedidos(array[sucursal], mes, r.fin) v)
  select r.datos || jsonb_build_object(
    'version', 1,
    'canales', (
      select coalesce(jsonb_object_agg(c.nombre, c.venta), '{}') from (
        select case v.canal when 'telefono' then 'teléfono' when 'web' then 'sitio web' else v.canal end as nombre,
          sum(v.venta) as venta
        from ventas v where v.pagado and v.canal is not null group by 1) c),
    'flujo', jsonb_build_object(
      'entradas', (
        select coalesce(jsonb_object_agg(e.nombre, e.monto), '{}') from (
          select case v.metodo when 'efectivo' then 'efectivo' when 'tarjeta' then 'tarjeta' when 'tarjeta_web' then 'pagos en línea'
              when 'transferencia' then 'transferencias' when 'app' then 'aplicaciones' else 'otros pagos' end as nombre,
            sum(v.venta) as monto
          from ventas v where v.metodo is not null group by 1
          union all
          select 'otros ingresos', sum(i.amount) from public.additional_income i
          where i.branch_id = sucursal and i.income_date between mes and r.fin having count(*) > 0) e),
      -- What was bought on credit goes out on the day on which it is paid.
      'salidas', jsonb_build_object(
        'gastos', (select coalesce(sum(g.amount), 0) from public.expenses g where g.branch_id = sucursal
          and case when g.por_pagar_a is null then g.expense_date else g.pagado_en end between mes and r.fin),
        'nómina', r.datos -> 'nomina',
        'gastos fijos', r.datos -> 'fijos'),
      'comisiones', (r.datos ->> 'comision_terminal')::numeric + (r.datos ->> 'comision_stripe')::numeric,
      'repartos', (select coalesce(sum(i.monto), 0) from public.inversion_repartos i
        where i.branch_id = sucursal and i.fecha between mes and r.fin)))
  from r
$$;

-- Closes a month, or opens it again. What is closed already stays as it was frozen: a correction needs both steps, and a
-- distribution of profits closes its month without asking. What partners were shown is kept when it is opened.
create function public.cerrar_mes_sucursal(p_branch uuid, p_mes date, p_cerrar boolean) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  inicio date := date_trunc('month', p_mes);
begin
  perform privado.exigir(p_branch, 'admin');
  if not p_cerrar then
    with abierto as (delete from public.cierres_mes c where c.branch_id = p_branch and c.mes = inicio returning c.*)
    insert into privado.cierres_reabiertos (company_id, branch_id, mes, datos, cerrado_at)
    select a.company_id, a.branch_id, a.mes, a.datos, a.cerrado_at from abierto a;
  elsif inicio + interval '1 month' > privado.hoy(privado.empresa(), p_branch) then
    raise exception 'El mes todavía no termina';
  elsif not exists (select from public.cierres_mes c where c.branch_id = p_branch and c.mes = inicio) then
    insert into public.cierres_mes (branch_id, mes, datos)
    values (p_branch, inicio, privado.datos_del_mes(p_branch, inicio)) on conflict do nothing;
  end if;
end $$;
grant execute on function public.cerrar_mes_sucursal to authenticated;

-- By how much the books differ today from what a month was closed with: a till may send its last sales days later. Null
-- where nothing has changed.
create function privado.cambio_desde_cierre(sucursal uuid, mes date, cerrado jsonb) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('venta', c.venta, 'utilidad_neta', c.utilidad) from (
    select g.venta - (cerrado ->> 'venta')::numeric as venta, g.utilidad - (cerrado ->> 'utilidad_neta')::numeric as utilidad
    from privado.ganancia(sucursal, mes, (mes + interval '1 month')::date - 1) g) c
  where c.venta <> 0 or c.utilidad <> 0
$$;

-- The closed months of a branch, and those that were opened again with what they had been closed with. Whoever closes
-- months looks a year back: what has changed since is told of those alone.
create function public.cierres_de_sucursal(p_branch uuid) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  hace_un_ano date := privado.hoy(privado.empresa(), p_branch) - interval '13 months';
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return jsonb_build_object(
    'cerrados', (
      select coalesce(jsonb_agg(jsonb_build_object('mes', c.mes, 'cerrado_at', c.cerrado_at,
        'utilidad_neta', c.datos -> 'utilidad_neta',
        'cambio', case when c.mes > hace_un_ano then privado.cambio_desde_cierre(p_branch, c.mes, c.datos) end)
        order by c.mes desc), '[]')
      from public.cierres_mes c where c.branch_id = p_branch),
    'reabiertos', (
      select coalesce(jsonb_agg(jsonb_build_object('mes', r.mes, 'cerrado_at', r.cerrado_at, 'reabierto_at', r.reabierto_at,
        'utilidad_neta', r.datos -> 'utilidad_neta') order by r.reabierto_at desc), '[]')
      from privado.cierres_reabiertos r where r.branch_id = p_branch));
end $$;
grant execute on function public.cierres_de_sucursal to authenticated;

-- A distribution is registered with the profit that its month has at that moment, and closes a month that is over with the
-- same figures: an expense that somebody writes down meanwhile would leave the partners with more than was earned. It runs
-- after the write, when the policies have refused everybody else.
create function privado.cerrar_al_repartir() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cifras jsonb;
begin
  select c.datos into cifras from public.cierres_mes c where c.branch_id = new.branch_id and c.mes = new.mes;
  if not found then
    cifras = privado.datos_del_mes(new.branch_id, new.mes);
    if new.mes + interval '1 month' <= privado.hoy(new.company_id, new.branch_id) then
      insert into public.cierres_mes (branch_id, mes, datos) values (new.branch_id, new.mes, cifras) on conflict do nothing;
    end if;
  end if;
  if (new.datos ->> 'ganancia')::numeric <> (cifras ->> 'utilidad_neta')::numeric then
    raise exception 'La ganancia del mes cambió mientras tenías abierto el reparto. Revísalo y regístralo otra vez.';
  end if;
  return null;
end $$;
create trigger cerrar_al_repartir after insert on public.repartos_mes for each row when (new.datos ? 'ganancia')
  execute function privado.cerrar_al_repartir();
