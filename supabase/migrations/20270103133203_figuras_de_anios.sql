-- Who has bought within a year is read from this index: looked up in the orders themselves it took longer than all else
-- that is told of the customers.
drop index public.orders_branch_id_status_created_at_idx;
create index on public.orders (branch_id, status, created_at) include (customer_id);

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.gastos_recurrentes;

drop function privado.cambio_desde_cierre;

-- Accounts of tables: what was charged together, or is still open at one table. Each counts once, on the day on which it
-- began, also when the last round came after midnight: how many a day had does not hang on the period that is asked for.
create or replace function privado.cuentas_de_mesas(sucursales uuid[], desde date, hasta date)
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

-- Payroll and fixed costs of a branch: what the period's days come to, and what the month in which it ends still lacks. A
-- line counts from the day on which it was written down, with the amount that it had then: whoever is hired today cost
-- nothing last month. One that was paid before had only been written down late. One that has ended, or whose branch has
-- closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, p.* from public.payroll n cross join lateral (
      select min(p.fecha) as primer_pago, array_agg(p.monto) as pagados from public.pagos_nomina p where p.payroll_id = n.id) p
    where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, p.* from public.fixed_expenses f cross join lateral (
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
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, lead(m.desde, 1, 'infinity') over linea as fin,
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
    select e.tipo, e.id, e.nombre, min(e.monto) as un_pago,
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
  -- A bill that came a little lower, or a week without a day of absence, has been paid all the same; two thirds of a rent have not.
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - p.del_mes as monto
    from debidas d cross join lateral (
      select coalesce(sum(case when p.monto >= d.un_pago * 0.75 then greatest(p.monto, d.un_pago) else p.monto end), 0) as del_mes
      from pagos p where p.tipo = d.tipo and p.linea = d.id) p
    where d.monto - p.del_mes > d.un_pago * 0.25
  )
  select t.tipo,
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- What a branch sold in a period, what that cost, and what is left of it: all that is asked of many months at once.
create or replace function privado.ganancia(sucursal uuid, desde date, hasta date, out venta numeric, out propinas numeric,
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
create or replace function privado.resultados(sucursal uuid, p_desde date, hasta date) returns jsonb language plpgsql stable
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

-- By how much the books differ today from what a month was closed with: a till may send its last sales days later. Null
-- where nothing has changed.
create or replace function privado.cambio_desde_cierre(sucursal uuid, mes date, cerrado jsonb) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('venta', c.venta, 'utilidad_neta', c.utilidad) from (
    select g.venta - (cerrado ->> 'venta')::numeric as venta, g.utilidad - (cerrado ->> 'utilidad_neta')::numeric as utilidad
    from privado.ganancia(sucursal, mes, (mes + interval '1 month')::date - 1) g) c
  where c.venta <> 0 or c.utilidad <> 0
$$;

-- The closed months of a branch, and those that were opened again with what they had been closed with. Whoever closes
-- months looks a year back: what has changed since is told of those alone.
create or replace function public.cierres_de_sucursal(p_branch uuid) returns jsonb language plpgsql stable security definer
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

-- Each month from the first to the running one: as it was closed, or else as the books have it now.
create or replace function privado.meses_de_inversion(sucursal uuid, primero date, ultimo date)
returns table (mes date, venta numeric, utilidad numeric, sin_gastos boolean) language sql stable
set search_path = ''
as $$
  -- Before it sold anything, a branch lacks no expenses.
  select m.mes, r.venta, r.utilidad, r.venta > 0 and r.sin_gastos
  from (select dia::date as mes, (dia + interval '1 month')::date - 1 as fin
    from generate_series(primero::timestamp, ultimo, '1 month') dia) m
  left join public.cierres_mes c on c.branch_id = sucursal and c.mes = m.mes
  cross join lateral (
    select (c.datos ->> 'venta')::numeric as venta, (c.datos ->> 'utilidad_neta')::numeric as utilidad,
      (c.datos #>> '{confiabilidad,dias_con_gastos}')::int = 0 as sin_gastos
    where c.mes is not null
    union all
    select g.venta, g.utilidad, not exists (
      select from public.expenses e where e.branch_id = sucursal and e.expense_date between m.mes and m.fin)
    from privado.ganancia(sucursal, m.mes, m.fin) g where c.mes is null) r
$$;

-- Partners have their part of all months that are over since they joined: of the first one, by its days. The running
-- month still lacks costs, and would seem to bring their money back too early.
create or replace function public.panel_inversionista(p_branch uuid, p_mes date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  hoy date := privado.hoy(empresa, p_branch);
  este date := date_trunc('month', hoy);
  elegido date := date_trunc('month', p_mes);
  fin date := (elegido + interval '1 month')::date - 1;
  datos jsonb;
  cerrado boolean;
  cambio jsonb;
  primero date;
  meses jsonb;
begin
  if not exists (select from public.mis_sucursales_inversion() s where s.id = p_branch) then
    raise exception 'No tienes participación en esta sucursal';
  end if;
  datos = (select c.datos from public.cierres_mes c where c.branch_id = p_branch and c.mes = elegido);
  cerrado = datos is not null;
  if cerrado then
    cambio = privado.cambio_desde_cierre(p_branch, elegido, datos);
  end if;
  datos = coalesce(datos, privado.datos_del_mes(p_branch, elegido));

  -- A share may be older than the branch's first sale, or its year a slip.
  primero = least(este - interval '11 months', (
    select greatest(min(i.desde), este - interval '20 years',
      (select min(o.created_at) at time zone privado.zona(empresa, p_branch) from public.orders o where o.branch_id = p_branch))
    from public.inversion_participaciones i where i.branch_id = p_branch having count(*) > 0));
  meses = (select jsonb_agg(m order by m.mes)
    from privado.meses_de_inversion(p_branch, date_trunc('month', primero)::date, este) m);

  return (
    with meses as materialized (
      select * from jsonb_to_recordset(meses) m (mes date, venta numeric, utilidad numeric, sin_gastos boolean)
    ),
    -- A partner who bought more later has several shares.
    partes as (
      select i.user_id, sum(i.porcentaje) as porcentaje, min(i.desde) as desde, coalesce(sum(g.utilidad), 0) as utilidad
      from public.inversion_participaciones i
      cross join lateral (
        select sum(m.utilidad * i.porcentaje / 100 * (m.fin - greatest(i.desde, m.mes)) / (m.fin - m.mes)) as utilidad
        from (select m.*, (m.mes + interval '1 month')::date as fin from meses m where m.mes < este) m
        where m.fin > i.desde) g
      where i.branch_id = p_branch
      group by i.user_id
    ),
    socios as (
      select p.*,
        -- The parts sum to the cent to what all partners have together.
        round(sum(p.utilidad) over orden, 2) - round(sum(p.utilidad) over orden - p.utilidad, 2) as suya,
        row_number() over orden as n
      from partes p window orden as (order by p.porcentaje desc, p.user_id)
    )
    select jsonb_build_object(
      'sucursal', (select b.name from public.branches b where b.id = p_branch),
      'mes', elegido, 'cerrado', cerrado, 'cambio', cambio,
      'resultados', datos || jsonb_build_object(
        'ticket', coalesce(round((datos ->> 'venta')::numeric / nullif((datos ->> 'cuentas')::numeric, 0), 2), 0),
        'margen', coalesce(round((datos ->> 'utilidad_neta')::numeric * 100 / nullif((datos ->> 'venta')::numeric, 0), 1), 0),
        -- Only what was paid is subtracted; what is missing stands beside it.
        'nomina_estimada', false, 'fijos_estimados', false,
        'dias_transcurridos', greatest(least(hoy, fin) - elegido + 1, 0), 'dias_mes', fin - elegido + 1),
      'serie', (select jsonb_agg(jsonb_build_object('mes', m.mes, 'venta', m.venta, 'utilidad_neta', m.utilidad,
          'sin_gastos', m.sin_gastos) order by m.mes) from meses m where m.mes > este - interval '1 year'),
      'inversion', jsonb_build_object(
        'utilidad_promedio_3m', (select coalesce(round(avg(m.utilidad), 2), 0) from meses m
          where m.mes < este and m.mes >= este - interval '3 months' and (m.venta <> 0 or m.utilidad <> 0)),
        'total_sucursal', (select coalesce(sum(a.monto), 0) from public.inversion_aportaciones a where a.branch_id = p_branch),
        'meses_sin_gastos', (select count(*) from meses m where m.sin_gastos and m.mes < este
          and m.mes + interval '1 month' > (select min(s.desde) from socios s)),
        'socios', (
          select coalesce(jsonb_agg(jsonb_build_object('user_id', s.user_id,
            'nombre', coalesce((select nullif(p.full_name, '') from public.profiles p
              where p.user_id = s.user_id and p.company_id = empresa), 'Sin nombre'),
            'porcentaje', s.porcentaje, 'desde', s.desde, 'utilidad_acumulada', s.suya,
            'inversion', (select coalesce(sum(a.monto), 0) from public.inversion_aportaciones a
              where a.branch_id = p_branch and a.user_id = s.user_id),
            'repartos', (select coalesce(sum(r.monto), 0) from public.inversion_repartos r
              where r.branch_id = p_branch and r.user_id = s.user_id)) order by s.n), '[]')
          from socios s))));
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

-- <<<
