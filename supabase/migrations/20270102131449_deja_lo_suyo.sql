-- In which branch a terminal stood when it charged this, once it has moved; until then its present branch is asked.
alter table public.mp_cobros add column branch_id uuid references public.branches;
create index on public.mp_cobros (branch_id);
-- Since when the branch has each of its terminals, where that is known.
alter table public.branches add column terminales_desde jsonb not null default '{}';

-- Branches that are closed already have cost nothing since they were last changed.
alter table public.payroll disable trigger anotar_monto_anterior;
alter table public.fixed_expenses disable trigger anotar_monto_anterior;
update public.payroll n set montos_anteriores = n.montos_anteriores || jsonb_build_object('monto', n.salary,
  'frecuencia', n.payment_frequency, 'hasta', (b.updated_at at time zone privado.zona(b.company_id, b.id))::date)
from public.branches b where b.id = n.branch_id and not b.is_active and n.is_active;
update public.fixed_expenses f set montos_anteriores = f.montos_anteriores || jsonb_build_object('monto', f.amount,
  'frecuencia', f.frequency, 'hasta', (b.updated_at at time zone privado.zona(b.company_id, b.id))::date)
from public.branches b where b.id = f.branch_id and not b.is_active and f.is_active;
alter table public.payroll enable trigger anotar_monto_anterior;
alter table public.fixed_expenses enable trigger anotar_monto_anterior;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop policy caja_asigna on public.delivery_assignments;

drop policy caja_reasigna on public.delivery_assignments;

-- What the card terminals' service kept of a branch's payments, as it reports them, and the tips that only it knows of.
create or replace function privado.de_terminales(sucursal uuid, desde timestamptz, hasta timestamptz, out comision numeric,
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

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month. One that was paid before had only been written down late. One that has ended, or whose
-- branch has closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, n.salary as monto, n.payment_frequency as frecuencia, n.montos_anteriores,
      n.is_active, n.created_at, (select min(p.fecha) from public.pagos_nomina p where p.payroll_id = n.id) as primer_pago
    from public.payroll n where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.is_active, f.created_at,
      (select min(p.fecha) from public.pagos_fijos p where p.fixed_expense_id = f.id)
    from public.fixed_expenses f where f.branch_id = sucursal
  ),
  -- What each line was paid in the period, and in the whole month in which the period ends.
  pagos as (
    select p.tipo, p.linea, sum(p.monto) filter (where p.fecha between desde and hasta) as del_periodo,
      sum(p.monto) filter (where p.fecha >= date_trunc('month', hasta)) as del_mes
    from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= least(desde, date_trunc('month', hasta)::date)
      and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
    group by 1, 2
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  tramos as (
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, m.fin,
      coalesce(lag(m.fin) over (partition by l.tipo, l.id order by m.fin, m.n),
        least((l.created_at at time zone z.zona)::date, l.primer_pago)) as empieza
    from lineas l
    cross join (select privado.zona(b.company_id, b.id) as zona, b.is_active from public.branches b where b.id = sucursal offset 0) z
    cross join lateral (
      select (a ->> 'monto')::numeric as monto, a ->> 'frecuencia' as frecuencia, (a ->> 'hasta')::date as fin, n
      from jsonb_array_elements(l.montos_anteriores) with ordinality e (a, n)
      union all select l.monto, l.frecuencia, 'infinity', null where l.is_active and z.is_active) m
  ),
  montos as (select * from tramos t where t.monto is not null),
  proporcionales as (
    select m.tipo, sum(privado.mensualizar(m.monto, m.frecuencia)
      * (privado.en_meses(least(m.fin, hasta + 1)) - privado.en_meses(greatest(m.empieza, desde)))) as monto
    from montos m where m.empieza <= hasta and m.fin > desde and desde <= hasta group by 1
  ),
  -- What the part of the month in which a line was there had to bring at least, by its lowest amount.
  debidas as (
    select e.tipo, e.id, e.nombre, min(e.monto * case e.pagos when 1 then round(e.parte) else floor(e.pagos * e.parte) end) as monto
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
    select d.tipo, d.id, d.nombre, d.monto - coalesce(p.del_mes, 0) as monto
    from debidas d left join pagos p on p.tipo = d.tipo and p.linea = d.id
  )
  select t.tipo,
    coalesce((select sum(p.del_periodo) from pagos p where p.tipo = t.tipo), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- Lines that have ended and still lack a payment, of the months in which payments are written down.
create or replace function public.terminadas_por_pagar(p_branch uuid) returns setof uuid language plpgsql stable security definer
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

-- What a branch earned in a period. Without a beginning it starts with the first expense that was written down.
create or replace function privado.resultados(sucursal uuid, p_desde date, hasta date) returns jsonb language plpgsql stable
set search_path = ''
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  primer_gasto date := (select min(g.expense_date) from public.expenses g where g.branch_id = sucursal);
  desde date := coalesce(p_desde, least(primer_gasto, hasta), hasta);
  dias record;
  venta record;
  gastos record;
  recurrentes record;
  nomina record;
  fijos record;
  bodega numeric;
  terminal numeric;
  centrales numeric := privado.costos_centrales(empresa, sucursal, desde, hasta);
  cortes bigint;
begin
  select * into dias from privado.periodo(array[sucursal], desde, hasta);
  select coalesce(sum(v.venta) filter (where v.hora is not null), 0) as total,
    coalesce(sum(v.propinas) filter (where v.hora is not null), 0) as propinas, count(distinct v.hora::date) as dias,
    coalesce(sum(v.sueltos) filter (where v.hora is not null), 0) + (
      select coalesce(sum(m.cuentas), 0) from privado.cuentas_de_mesas(array[sucursal], desde, hasta) m where m.pagado) as cuentas,
    coalesce(privado.comision_en_linea(empresa, sum(v.venta + v.propinas) filter (where v.metodo = 'tarjeta_web'),
      sum(v.pedidos) filter (where v.metodo = 'tarjeta_web')), 0) as comision
  into venta from privado.sumar_pedidos(array[sucursal], desde, hasta) v where v.pagado is not false;

  select coalesce(sum(c.monto) filter (where c.clave = 'insumos'), 0) as insumos,
    coalesce(sum(c.monto) filter (where c.clave <> 'insumos'), 0) as otros,
    coalesce(jsonb_object_agg(c.clave, c.monto) filter (where c.clave <> 'insumos'), '{}') as por_categoria
  into gastos from (
    select case when g.category = 'ingredients' then 'insumos' when g.category = 'repairs' then 'maintenance'
        when g.category in ('supplies', 'services', 'transport', 'maintenance', 'marketing') then g.category
        else 'other' end as clave, sum(g.amount) as monto
    from public.expenses g where g.branch_id = sucursal and g.expense_date between desde and hasta group by 1
  ) c;
  bodega = (
    select coalesce(sum(round(i.cantidad_recibida * i.costo_unitario, 2)), 0)
    from public.traspasos t join public.traspaso_items i on i.traspaso_id = t.id
    where t.branch_id = sucursal and t.estado = 'recibido' and t.recibido_at >= dias.abre and t.recibido_at < dias.cierra);
  for recurrentes in select * from privado.gastos_recurrentes(sucursal, desde, hasta) loop
    if recurrentes.tipo = 'nomina' then nomina = recurrentes; else fijos = recurrentes; end if;
  end loop;

  terminal = (privado.de_terminales(sucursal, dias.abre, dias.cierra)).comision;
  cortes = (
    select count(*) from public.cash_register_sessions s
    where s.branch_id = sucursal and s.closed_at >= dias.abre and s.closed_at < dias.cierra and s.discrepancy <> 0);

  return jsonb_build_object(
    'desde', desde, 'hasta', hasta, 'dias', greatest(hasta - desde + 1, 0), 'primer_gasto', primer_gasto,
    'venta', venta.total, 'cuentas', venta.cuentas, 'propinas', venta.propinas,
    'insumos_gastos', gastos.insumos, 'insumos_bodega', bodega, 'costo_insumos', gastos.insumos + bodega,
    'utilidad_bruta', venta.total - gastos.insumos - bodega,
    'nomina', nomina.pagado, 'nomina_proporcional', nomina.proporcional, 'nomina_pendiente', nomina.pendiente,
    'fijos', fijos.pagado, 'fijos_proporcional', fijos.proporcional, 'fijos_pendiente', fijos.pendiente,
    'fijos_pendientes', (select coalesce(jsonb_agg(p - 'linea'), '[]') from jsonb_array_elements(fijos.pendientes) p),
    'otros_gastos', gastos.por_categoria, 'otros_gastos_total', gastos.otros,
    'comision_terminal', terminal, 'comision_stripe', venta.comision, 'costos_centrales', centrales,
    'utilidad_neta', venta.total - gastos.insumos - bodega - nomina.pagado - fijos.pagado - gastos.otros - terminal
      - venta.comision - centrales,
    'confiabilidad', jsonb_build_object(
      'dias_con_gastos', (select count(distinct g.expense_date) from public.expenses g
        where g.branch_id = sucursal and g.expense_date between desde and hasta),
      'dias_con_venta', venta.dias, 'cortes_con_diferencia', cortes));
end $$;

create or replace function privado.puede_entrar(persona uuid) returns boolean language sql stable security definer set search_path = ''
as $$ select exists (select from auth.users a where a.id = persona and (a.banned_until is null or a.banned_until <= now())) $$;

-- Terminals that charged something in the period and are no branch's: what was kept of it lowers nobody's profit. A
-- restaurant with one branch need not say whose they are.
create or replace function privado.terminales_sin_sucursal(empresa uuid, desde timestamptz, hasta timestamptz) returns jsonb
language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(distinct coalesce(c.terminal, 'sin número')), '[]')
  from public.mp_cobros c
  where c.company_id = empresa and c.estado = 'approved' and c.fecha >= desde and c.fecha < hasta
    and (select count(*) > 1 from public.branches b where b.company_id = empresa)
    and c.branch_id is null
    and not exists (select from public.branches b where b.company_id = empresa and c.terminal = any (b.mp_terminales))
$$;

-- The terminals of a restaurant and its accounts paid by card, side by side. A charge belongs to a payment of the same amount
-- within four hours, or else to one that it exceeds by a tip within one: tills record a card a little before or after.
-- Accounts of times that were not read have nothing to be compared with, and blame nobody.
create or replace function privado.conciliar_terminal(empresa uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  -- Around the period, for what was charged before midnight and recorded after it; and for the zones of the branches.
  abre timestamptz := p_desde - interval '1 day';
  cierra timestamptz := p_hasta + interval '2 days';
  lectura privado.mp_lecturas;
begin
  select * into lectura from privado.mp_lecturas l where l.company_id = empresa;
  return (
    with casas as materialized (
      select b.id, b.mp_terminales, privado.zona(empresa, b.id) as zona,
        row_number() over (order by b.is_active desc, b.display_order, b.id) = 1 as primera
      from public.branches b where b.company_id = empresa
    ),
    cobros as materialized (
      select row_number() over (order by c.fecha, c.id)::int as n, c.id, c.fecha, c.tipo, c.marca, c.comision, c.revisado, c.nota,
        c.monto - coalesce(c.reembolsado, 0) as monto, s.id as branch_id,
        (c.fecha at time zone coalesce(s.zona, p.zona))::date as dia
      from public.mp_cobros c
      join casas p on p.primera
      -- Two branches may have written down the same terminal.
      left join lateral (select * from casas s
        where coalesce(c.branch_id = s.id, c.terminal = any (s.mp_terminales)) order by s.id limit 1) s on true
      where c.company_id = empresa and c.estado = 'approved' and c.fecha >= abre and c.fecha < cierra
    ),
    cuentas as materialized (
      select row_number() over (order by o.paid_at, min(o.id::text))::int as n, o.branch_id, o.paid_at,
        (o.paid_at at time zone s.zona)::date as dia, sum(t.monto) as monto,
        string_agg('#' || o.order_number, ', ' order by o.created_at, o.id) as pedidos,
        -- Guests who shared one order were charged one by one. Payments of several orders are cut where an order ends.
        case when count(*) = 1 then min(t.partes) else array[sum(t.monto)] end as partes
      from casas s
      join public.orders o on o.branch_id = s.id and o.paid_at >= abre and o.paid_at < cierra
      cross join lateral (
        select coalesce(sum(p.monto), o.total - o.discount_amount + o.tips) as monto,
          coalesce(array_agg(p.monto), array[o.total - o.discount_amount + o.tips]) as partes
        from public.order_payments p where p.order_id = o.id and p.metodo = 'tarjeta'
        -- Of a split account that nobody paid by card, no terminal charged anything.
        having count(*) > 0 or o.payment_method = 'tarjeta') t
      where o.status = 'pagado' and o.payment_method in ('tarjeta', 'mixto') and not o.paid_online
      group by o.branch_id, s.zona, o.paid_at, case when o.is_takeaway or o.table_id is null then o.id else o.table_id end
    ),
    pagos as materialized (
      select row_number() over ()::int as n, c.n as cuenta, c.branch_id, c.paid_at, p.monto
      from cuentas c cross join lateral unnest(c.partes) p (monto)
    ),
    posibles as (
      select c.n as cobro, p.n as pago, abs(extract(epoch from c.fecha - p.paid_at)) as lejos
      from cobros c join pagos p on p.monto = c.monto
      where p.paid_at between c.fecha - interval '4 hours' and c.fecha + interval '4 hours'
        and coalesce(c.branch_id, p.branch_id) = p.branch_id
      union all
      -- By the hour, so that not every charge of a month meets every payment.
      select c.n, p.n, abs(extract(epoch from c.fecha - p.paid_at)) + 900
      from cobros c cross join generate_series(-1, 1) vecina
      join pagos p on floor(extract(epoch from p.paid_at) / 3600) = floor(extract(epoch from c.fecha) / 3600) + vecina
      where c.monto > p.monto and c.monto <= p.monto * 1.3
        and p.paid_at between c.fecha - interval '1 hour' and c.fecha + interval '1 hour'
        and coalesce(c.branch_id, p.branch_id) = p.branch_id
    ),
    parejas as materialized (
      select e.izquierda as cobro, e.derecha as pago
      from (select array_agg(p.cobro order by p.lejos, p.cobro, p.pago) as cobros,
        array_agg(p.pago order by p.lejos, p.cobro, p.pago) as pagos from posibles p) p
      cross join lateral privado.emparejar(p.cobros, p.pagos) e
    ),
    cobrado as materialized (
      select c.*, p.monto as cuenta, c.monto - p.monto as propina
      from cobros c left join parejas e on e.cobro = c.n left join pagos p on p.n = e.pago
      where c.dia between p_desde and p_hasta
    ),
    registrado as materialized (
      select c.*, f.falta from cuentas c
      left join (
        select p.cuenta, sum(p.monto) as falta from pagos p left join parejas e on e.pago = p.n
        where e.pago is null group by 1) f on f.cuenta = c.n
      where c.dia between p_desde and p_hasta and c.paid_at >= coalesce(lectura.cobros_desde, '-infinity')
        and c.paid_at <= coalesce(lectura.cobros, 'infinity')
    )
    select jsonb_build_object(
      'ultima_sync', lectura.cobros,
      'dias', (select coalesce(jsonb_agg(d order by d.dia desc), '[]') from (
        select dia, coalesce(t.monto, 0) as terminal, coalesce(t.cuantos, 0) as terminal_n, coalesce(r.monto, 0) as pos,
          coalesce(r.cuantas, 0) as pos_n, coalesce(t.propinas, 0) as propinas, coalesce(t.comision, 0) as comision,
          coalesce(t.sin_pedido, 0) as sin_pedido, coalesce(r.sin_cobro, 0) as sin_cobro
        from (select c.dia, sum(c.monto) as monto, count(*) as cuantos, sum(c.propina) as propinas, sum(c.comision) as comision,
            count(*) filter (where c.cuenta is null and not c.revisado) as sin_pedido
          from cobrado c group by 1) t
        full join (select r.dia, sum(r.monto) as monto, count(*) as cuantas, count(r.falta) as sin_cobro
          from registrado r group by 1) r using (dia)) d),
      'sin_pedido', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'monto', c.monto, 'fecha', c.fecha,
          'tipo', c.tipo, 'marca', c.marca, 'revisado', c.revisado, 'nota', c.nota) order by c.fecha desc, c.id), '[]')
        from cobrado c where c.cuenta is null),
      'sin_cobro', (select coalesce(jsonb_agg(jsonb_build_object('paid_at', r.paid_at, 'pedidos', r.pedidos, 'monto', r.falta)
          order by r.paid_at desc, r.n), '[]')
        from registrado r where r.falta is not null),
      'propinas', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'fecha', c.fecha, 'cuenta', c.cuenta,
          'propina', c.propina) order by c.fecha desc, c.id), '[]')
        from cobrado c where c.propina > 0)));
end $$;

-- Who works in a branch and can come in: whoever is shut out stays bound to it, and would be given food that nobody brings.
create or replace function public.personal_de_sucursal(p_branch uuid) returns setof uuid
language sql stable security definer set search_path = ''
as $$
  select u.user_id from public.user_branches u
  where u.branch_id = p_branch and p_branch = any (privado.sucursales()) and privado.puede_entrar(u.user_id)
$$;

-- What a line of the payroll or of the fixed costs came to before somebody changed or ended it, each with the day on which that
-- ended: months that are over keep their costs. Without an amount it says how long the line rested. A slip that is mended on
-- the same day was never true.
create or replace function privado.anotar_monto_anterior() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  antes jsonb := to_jsonb(old);
  ahora jsonb := to_jsonb(new);
  hoy date;
begin
  -- Nobody else writes them but a branch that closes.
  if pg_trigger_depth() > 1 then
    return new;
  end if;
  new.montos_anteriores = coalesce(old.montos_anteriores, '[]');
  if tg_op = 'UPDATE' and (antes -> tg_argv[0], antes -> tg_argv[1], old.is_active)
    is distinct from (ahora -> tg_argv[0], ahora -> tg_argv[1], new.is_active)
    and exists (select from public.branches b where b.id = old.branch_id and b.is_active)
  then
    hoy = privado.hoy(old.company_id, old.branch_id);
    if not old.is_active then
      if new.is_active then
        new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', null);
      end if;
    elsif coalesce((old.montos_anteriores -> -1 ->> 'hasta')::date,
      (old.created_at at time zone privado.zona(old.company_id, old.branch_id))::date) < hoy
    then
      new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', antes -> tg_argv[0],
        'frecuencia', antes -> tg_argv[1]);
    end if;
  end if;
  return new;
end $$;

-- In a closed branch nothing goes on costing; what was owed until then is.
create or replace function privado.pausar_recurrentes() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hasta date := privado.hoy(new.company_id, new.id);
begin
  update public.payroll n set montos_anteriores = n.montos_anteriores || jsonb_build_object('hasta', hasta,
    'monto', case when old.is_active then n.salary end, 'frecuencia', n.payment_frequency)
  where n.branch_id = new.id and n.is_active;
  update public.fixed_expenses f set montos_anteriores = f.montos_anteriores || jsonb_build_object('hasta', hasta,
    'monto', case when old.is_active then f.amount end, 'frecuencia', f.frequency)
  where f.branch_id = new.id and f.is_active;
  return null;
end $$;

create trigger pausar_recurrentes after update of is_active on public.branches
  for each row when (new.is_active <> old.is_active) execute function privado.pausar_recurrentes();

-- Ends a line of the payroll or of the fixed costs: what it came to until today stays owed. One of today that nobody has paid
-- was a slip, and goes.
create or replace function public.terminar_recurrente(p_id uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  linea record;
begin
  select * into linea from (
    select n.branch_id, n.company_id, n.created_at from public.payroll n where n.id = p_id
    union all select f.branch_id, f.company_id, f.created_at from public.fixed_expenses f where f.id = p_id) l;
  perform privado.exigir(linea.branch_id, 'admin', 'co_admin');
  if (linea.created_at at time zone privado.zona(linea.company_id, linea.branch_id))::date = privado.hoy(linea.company_id, linea.branch_id)
  then
    delete from public.payroll n where n.id = p_id and not exists (select from public.pagos_nomina p where p.payroll_id = p_id);
    delete from public.fixed_expenses f where f.id = p_id
      and not exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id);
  end if;
  update public.payroll n set is_active = false where n.id = p_id;
  update public.fixed_expenses f set is_active = false where f.id = p_id;
end $$;

-- What a branch pays each month by its lists, and what it has spent and received in the current one.
create or replace function public.totales_contables(p_branch uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'nominas', (select coalesce(sum(privado.mensualizar(n.salary, n.payment_frequency)), 0) from public.payroll n
      where n.branch_id = b.id and n.is_active and b.is_active),
    'fijos', (select coalesce(sum(privado.mensualizar(f.amount, f.frequency)), 0) from public.fixed_expenses f
      where f.branch_id = b.id and f.is_active and b.is_active),
    'gastos', (select coalesce(sum(g.amount), 0) from public.expenses g
      where g.branch_id = b.id and g.expense_date >= m.empieza and g.expense_date < m.empieza + interval '1 month'),
    'ingresos', (select coalesce(sum(i.amount), 0) from public.additional_income i
      where i.branch_id = b.id and i.income_date >= m.empieza and i.income_date < m.empieza + interval '1 month'))
  from public.branches b
  -- Kept apart, or the day would be asked for again with each expense: with years of them that takes seconds.
  cross join lateral (select date_trunc('month', privado.hoy(b.company_id, b.id))::date as empieza offset 0) m
  where b.id = p_branch
$$;

-- Takes an account out of the sales, gives back what it had taken from the stock and the club, and keeps who did it and
-- why. A cash session that is closed stays as it was counted.
create or replace function public.eliminar_venta(p_order_ids uuid[], p_justificacion text, p_visto jsonb default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id);
  cuenta record;
  de_otro_dia date;
  hubo_descuento boolean;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'encargado') then
    raise exception 'No tienes permiso para eliminar ventas';
  end if;
  if coalesce(btrim(p_justificacion), '') = '' then
    raise exception 'Escribe el motivo para eliminar la venta';
  end if;

  -- Some of the orders may still be open, and be moved to another table at this moment.
  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(privado.empresa()::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = any (privado.sucursales())
  order by o.id for update;
  select count(*) as pedidos, min(o.branch_id::text)::uuid as sucursal, count(distinct o.branch_id) as sucursales,
    (array_agg(o.company_id))[1] as empresa, min(o.created_at) as desde,
    (array_agg(o.is_takeaway order by o.created_at, o.id))[1] as para_llevar,
    (array_agg(o.table_id order by o.created_at, o.id))[1] as mesa, array_agg(o.table_id) as mesas,
    sum(o.total - o.discount_amount) as total, count(*) filter (where o.status <> 'cancelado') as vigentes,
    bool_and(o.status = 'pagado') as cobrada
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = any (privado.sucursales());
  if cuenta.pedidos = 0 then
    return (select '{"repetido": true}'::jsonb where exists (select from public.deleted_sales_audit a
      where a.branch_id = any (privado.sucursales()) and a.order_ids @> ids and ids <> '{}'));
  end if;
  if cuenta.pedidos < cardinality(ids) or cuenta.sucursales > 1 then
    raise exception 'La cuenta cambió: revísala y vuelve a intentar' using hint = 'cuenta_cambiada';
  end if;
  perform privado.exigir_cuenta_vista(p_visto,
    jsonb_build_object('pedidos', cuenta.vigentes, 'total', cuenta.total, 'cobrada', cuenta.cobrada));
  -- Orders of a table that were paid together are one sale, of the day on which it began. Whoever looks at today alone
  -- sees those after midnight, and would leave the others in the books.
  cuenta.desde = least(cuenta.desde, (
    select min(o.created_at) from public.orders n
    join public.orders o on o.branch_id = n.branch_id and o.paid_at = n.paid_at and o.table_id = n.table_id
    where n.id = any (ids) and not n.is_takeaway and not o.is_takeaway));
  if privado.rol() = 'encargado' and (cuenta.desde at time zone privado.zona(cuenta.empresa, cuenta.sucursal))::date
    < privado.jornada(cuenta.sucursal)
  then
    raise exception 'Solo administración elimina ventas de otros días';
  end if;
  de_otro_dia = (select min(o.created_at) at time zone privado.zona(cuenta.empresa, cuenta.sucursal) from public.orders n
    join public.orders o on o.branch_id = n.branch_id and o.paid_at = n.paid_at and o.table_id = n.table_id
    where n.id = any (ids) and o.id <> all (ids) and not n.is_takeaway and not o.is_takeaway);
  if de_otro_dia is not null then
    raise exception 'Esta cuenta tiene también pedidos de otro día, el %. Elige los dos días en el reporte para eliminarla completa.',
      to_char(de_otro_dia, 'DD/MM/YYYY');
  end if;

  insert into public.deleted_sales_audit (branch_id, order_ids, is_takeaway, table_number, total, justification,
    deleted_by, caja_cerrada)
  values (cuenta.sucursal, ids, cuenta.para_llevar,
    (select t.table_number from public.restaurant_tables t where t.id = cuenta.mesa), cuenta.total,
    -- What had been taken off the account leaves the books with it, and would be as if it had never been ordered.
    concat_ws(' · ', privado.recortar(p_justificacion), (
      select format('Antes se anularon %s: %s', privado.con_moneda(cuenta.empresa, sum(v.subtotal)), left(string_agg(
        format('%s × %s (%s)', v.quantity, v.product_name, v.void_reason), ', ' order by v.voided_at), 1000))
      from public.voided_order_items v where v.order_id = any (ids) having count(*) > 0), (
      select format('Se habían descontado %s (%s)', privado.con_moneda(cuenta.empresa, sum(o.discount_amount - o.club_usado)),
        left(string_agg(distinct coalesce(privado.motivo_sin_saldo(o.discount_reason), 'Descuento'), ', '), 1000))
      from public.orders o where o.id = any (ids) and o.discount_amount > o.club_usado having count(*) > 0)), auth.uid(), (
      select s.id from public.orders o join public.cash_register_sessions s on s.branch_id = o.branch_id
        and (s.id = o.cash_session_id or o.cash_session_id is null and o.paid_at between s.opened_at and s.closed_at)
      where o.id = any (ids) and o.status = 'pagado' and s.status = 'closed' order by s.opened_at limit 1));
  -- What was taken off when it was charged has been written down then.
  perform privado.anotar_sin_venta(cuenta.sucursal, 'anulado', sum(i.platillos)::bigint,
    -- Somebody may have been given the delivery, too.
    sum(greatest(o.total - o.delivery_fee - case o.status when 'pagado' then o.discount_amount - o.club_usado else 0 end, 0)),
    'Venta eliminada: ' || privado.recortar(p_justificacion), ids[1])
  from public.orders o
  cross join lateral (select sum(i.quantity) as platillos from public.order_items i where i.order_id = o.id) i
  where o.id = any (ids) and o.status <> 'cancelado';
  perform privado.club_revertir(ids);
  perform privado.devolver_lo_que_sobra(id, 0, 'pago_de_mas', 'Eliminación') from unnest(ids) id;
  delete from public.orders o where o.id = any (ids);
  perform privado.actualizar_mesas(cuenta.mesas);
  hubo_descuento = privado.devolver_recetas(ids);
  return jsonb_build_object('repetido', false, 'sin_inventario', not hubo_descuento);
end $$;

create policy caja_asigna on public.delivery_assignments for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and branch_id = any ((select privado.sucursales())::uuid[]) and status = 'assigned'
    and exists (select from public.orders o
      where o.id = order_id and o.branch_id = delivery_assignments.branch_id and o.status <> 'cancelado')
    and exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor' and privado.puede_entrar(driver_id)));

-- A delivery of another day is over, and was made by who made it. That one is on its way or delivered its driver says.
create policy caja_reasigna on public.delivery_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'))
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')) and status in ('assigned', 'cancelled')
    and (status = 'cancelled' or exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor' and privado.puede_entrar(driver_id))
      and exists (select from public.orders o where o.id = order_id and o.status <> 'cancelado')));

-- What a card terminal charged stays with the branch in which it stood, also when it moves: months that are over keep their
-- fees. A slip that is mended on the same day was never true.
create or replace function privado.anotar_terminales() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy text := privado.hoy(new.company_id, new.id);
begin
  update public.mp_cobros c set branch_id = old.id
  where c.company_id = old.company_id and c.branch_id is null
    and c.terminal = any (old.mp_terminales) and c.terminal <> all (new.mp_terminales)
    and old.terminales_desde ->> c.terminal is distinct from hoy;
  new.terminales_desde = (select coalesce(jsonb_object_agg(t, coalesce(old.terminales_desde ->> t, hoy)), '{}')
    from unnest(new.mp_terminales) t where old.terminales_desde ? t or t <> all (old.mp_terminales));
  return new;
end $$;

create trigger anotar_terminales before update of mp_terminales, terminales_desde on public.branches
  for each row when (current_user = 'authenticated') execute function privado.anotar_terminales();

revoke delete on public.fixed_expenses from authenticated;
grant select, insert, update on public.fixed_expenses to authenticated;

revoke delete on public.payroll from authenticated;
grant select, insert, update on public.payroll to authenticated;

grant execute on function public.terminadas_por_pagar to authenticated;

grant execute on function public.personal_de_sucursal to authenticated;

grant execute on function public.terminar_recurrente to authenticated;

-- <<<
