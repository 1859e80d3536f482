-- From when on the service's charges were read without a gap, and when it was last tried by itself.
alter table privado.mp_lecturas add column cobros_desde timestamptz, add column intento_at timestamptz;

-- What lines of the payroll and of the fixed costs came to before they were changed: a list of { hasta, monto, frecuencia }.
alter table public.payroll add column montos_anteriores jsonb not null default '[]';
alter table public.fixed_expenses add column montos_anteriores jsonb not null default '[]';

-- Split accounts without a card payment had made tips of other charges.
select privado.anotar_propinas(c.company_id, min(c.fecha), max(c.fecha)) from public.mp_cobros c
where c.propina <> 0 group by c.company_id;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.mp_guardar_cobros;

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, n.salary as monto, n.payment_frequency as frecuencia, n.montos_anteriores,
      n.created_at
    from public.payroll n where n.branch_id = sucursal and n.is_active
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.created_at
    from public.fixed_expenses f where f.branch_id = sucursal and f.is_active
  ),
  pagos as (
    select 'nomina' as tipo, p.payroll_id as linea, p.fecha, p.monto from public.pagos_nomina p where p.branch_id = sucursal
    union all
    select 'fijos', p.fixed_expense_id, p.fecha, p.monto from public.pagos_fijos p where p.branch_id = sucursal
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  montos as (
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, m.fin,
      coalesce(lag(m.fin) over (partition by l.tipo, l.id order by m.fin), (l.created_at at time zone z.zona)::date) as empieza
    from lineas l
    cross join (select privado.zona(privado.empresa_de_sucursal(sucursal), sucursal) as zona offset 0) z
    cross join lateral (
      select (a ->> 'monto')::numeric as monto, a ->> 'frecuencia' as frecuencia, (a ->> 'hasta')::date as fin
      from jsonb_array_elements(l.montos_anteriores) a
      union all select l.monto, l.frecuencia, 'infinity') m
  ),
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
        privado.en_meses(d.mes) + 1 - privado.en_meses(greatest(min(m.empieza) over (partition by m.tipo, m.id), d.mes)) as parte
      from montos m cross join (select date_trunc('month', hasta)::date as mes) d
    ) e
    where e.fin > e.mes and e.empieza < e.mes + interval '1 month'
    group by 1, 2, 3
  ),
  faltas as (
    select d.tipo, d.nombre, d.monto - coalesce((
      select sum(p.monto) from pagos p
      where p.tipo = d.tipo and p.linea = d.id and date_trunc('month', p.fecha) = date_trunc('month', hasta)), 0) as monto
    from debidas d
  )
  select t.tipo,
    coalesce((select sum(p.monto) from pagos p where p.tipo = t.tipo and p.fecha between desde and hasta), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- Restaurants whose service was not asked yet today; it is each morning, when the night's last guests have paid. Who cannot
-- be read is tried again after an hour.
create or replace function privado.lecturas_pendientes() returns table (company_id uuid) language sql stable set search_path = ''
as $$
  select i.company_id
  from public.company_integrations i
  left join privado.mp_lecturas l on l.company_id = i.company_id
  cross join lateral (select privado.zona(i.company_id, null) as zona) z
  where i.provider = 'mercadopago' and i.enabled
    and coalesce(l.intento_at, '-infinity') < now() - interval '1 hour'
    and (l.cobros >= (date_trunc('day', now() at time zone z.zona - interval '5 hours') + interval '5 hours') at time zone z.zona)
      is not true
$$;

-- Gives out the next of them, each to one caller, and from when on it is to be read: some days before the last reading,
-- since charges are refunded and tills send accounts late; the first time the last two months.
create or replace function public.mp_lecturas_tomar() returns table (empresa uuid, desde timestamptz) language sql security definer
set search_path = ''
as $$
  insert into privado.mp_lecturas as l (company_id, intento_at)
  select p.company_id, now() from privado.lecturas_pendientes() p order by 1 limit 10
  on conflict (company_id) do update set intento_at = excluded.intento_at
    where coalesce(l.intento_at, '-infinity') < now() - interval '1 hour'
  returning l.company_id, case when l.cobros_desde < now() - interval '60 days' and l.cobros > now() - interval '59 days'
    then l.cobros - interval '3 days' else now() - interval '62 days' end
$$;

-- Where a reading of so many days begins: no day may be left out between it and the last one.
create or replace function public.mp_leer_desde(p_company uuid, p_dias integer) returns timestamptz language sql stable
set search_path = ''
as $$
  select greatest(least(now() - p_dias * interval '1 day', (
    select l.cobros from privado.mp_lecturas l where l.company_id = p_company)), now() - interval '62 days')
$$;

-- Keeps what the service said; what people answered to it stays. Called by mp-sync alone, with the moment from which it has
-- read everything.
create or replace function public.mp_guardar_cobros(p_company uuid, p_leidos jsonb, p_desde timestamptz default null) returns void
language sql set search_path = ''
as $$
  insert into public.mp_cobros (company_id, id, fecha, estado, terminal, tipo, marca, monto, comision, reembolsado)
  select p_company, c.* from jsonb_to_recordset(p_leidos) c (id text, fecha timestamptz, estado text, terminal text, tipo text,
    marca text, monto numeric, comision numeric, reembolsado numeric)
  order by c.id
  on conflict (company_id, id) do update set fecha = excluded.fecha, estado = excluded.estado, terminal = excluded.terminal,
    tipo = excluded.tipo, marca = excluded.marca, monto = excluded.monto, comision = excluded.comision,
    reembolsado = excluded.reembolsado;
  insert into privado.mp_lecturas as l (company_id, cobros, cobros_desde) values (p_company, now(), p_desde)
  on conflict (company_id) do update set cobros = excluded.cobros,
    cobros_desde = case when excluded.cobros_desde > l.cobros then excluded.cobros_desde
      else least(l.cobros_desde, excluded.cobros_desde) end;
  select privado.anotar_propinas(p_company, min(c.fecha), max(c.fecha)) from jsonb_to_recordset(p_leidos) c (fecha timestamptz);
$$;

-- Terminals that charged something in the period and are no branch's: what was kept of it lowers nobody's profit. A
-- restaurant with one branch need not say whose they are.
create or replace function privado.terminales_sin_sucursal(empresa uuid, desde timestamptz, hasta timestamptz) returns jsonb
language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(distinct coalesce(c.terminal, 'sin número')), '[]')
  from public.mp_cobros c
  where c.company_id = empresa and c.estado = 'approved' and c.fecha >= desde and c.fecha < hasta
    and (select count(*) > 1 from public.branches b where b.company_id = empresa)
    and not exists (select from public.branches b where b.company_id = empresa and c.terminal = any (b.mp_terminales))
$$;

create or replace function privado.terminales_conectadas(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.company_integrations i
    where i.company_id = empresa and i.provider = 'mercadopago' and i.enabled)
$$;

-- What keeps the terminals' commission from being known in a branch's period: days with cards of which the service was not
-- asked, and terminals that are no branch's.
create or replace function public.comision_por_leer(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  p record;
  lectura privado.mp_lecturas;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  select * into lectura from privado.mp_lecturas l where l.company_id = empresa;
  return (
    select jsonb_build_object('dias', count(distinct d.dia), 'desde', min(d.dia), 'hasta', max(d.dia),
      'terminales', privado.terminales_sin_sucursal(empresa, p.abre, p.cierra))
    from (
      select (v.paid_at at time zone p.zona)::date as dia from public.pagos_de_pedidos v
      where v.branch_id = p_branch and v.metodo = 'tarjeta' and v.paid_at >= p.abre and v.paid_at < p.cierra
        and privado.terminales_conectadas(empresa)
        and (lectura.cobros is null or v.paid_at > lectura.cobros or v.paid_at < lectura.cobros_desde)
    ) d);
end $$;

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
      left join lateral (select * from casas s where c.terminal = any (s.mp_terminales) order by s.id limit 1) s on true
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

create or replace function public.conciliacion_terminal(p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return privado.conciliar_terminal(empresa, p_desde, p_hasta) || jsonb_build_object(
    'conectada', privado.terminales_conectadas(empresa),
    'sin_sucursal', privado.terminales_sin_sucursal(empresa, p_desde, p_hasta + interval '1 day'));
end $$;

-- What a line of the payroll or of the fixed costs came to before somebody changed it, each with the day on which that
-- ended: months that are over keep their costs. A slip that is mended on the same day was never true.
create or replace function privado.anotar_monto_anterior() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  antes jsonb := to_jsonb(old);
  ahora jsonb := to_jsonb(new);
  hoy date;
begin
  new.montos_anteriores = coalesce(old.montos_anteriores, '[]');
  if tg_op = 'UPDATE' and (antes -> tg_argv[0], antes -> tg_argv[1]) is distinct from (ahora -> tg_argv[0], ahora -> tg_argv[1])
  then
    hoy = privado.hoy(old.company_id, old.branch_id);
    if coalesce((old.montos_anteriores -> -1 ->> 'hasta')::date,
      (old.created_at at time zone privado.zona(old.company_id, old.branch_id))::date) < hoy
    then
      new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', antes -> tg_argv[0],
        'frecuencia', antes -> tg_argv[1]);
    end if;
  end if;
  return new;
end $$;

create trigger anotar_monto_anterior before insert or update on public.payroll
  for each row execute function privado.anotar_monto_anterior('salary', 'payment_frequency');

create trigger anotar_monto_anterior before insert or update on public.fixed_expenses
  for each row execute function privado.anotar_monto_anterior('amount', 'frequency');

revoke execute on function privado.lecturas_pendientes from public, anon, authenticated;

revoke execute on function public.mp_lecturas_tomar from public, anon, authenticated;
grant execute on function public.mp_lecturas_tomar to service_role;

grant execute on function public.comision_por_leer to authenticated;

-- <<<
