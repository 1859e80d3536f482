-- What the card service reports, beside what tills and books say of the same money.

-- What the guests of the current month paid with cards at the branch, tips included.
create function public.cobrado_con_tarjeta(p_branch uuid) returns numeric language plpgsql stable security definer
set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  zona text := privado.zona(privado.empresa(), p_branch);
  mes timestamp := date_trunc('month', now() at time zone zona);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return (
    select coalesce(sum(p.cobrado), 0) from public.pagos_de_pedidos p
    where p.branch_id = p_branch and p.metodo = 'tarjeta' and p.paid_at >= mes at time zone zona
      and p.paid_at < (mes + interval '1 month') at time zone zona);
end $$;
grant execute on function public.cobrado_con_tarjeta to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- What was read from the service

grant select, insert, update on privado.mp_lecturas to service_role;

-- Notes which tips only the terminals know of. Tills may record an account after its charge was read: each reading begins
-- some days before the last one, and looks at them again.
create function privado.anotar_propinas(empresa uuid, desde timestamptz, hasta timestamptz) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.mp_cobros c set propina = coalesce(p.propina, 0)
  from public.mp_cobros l
  left join jsonb_to_recordset(privado.conciliar_terminal(empresa, desde::date - 1, hasta::date + 1) -> 'propinas')
    p (id text, propina numeric) on p.id = l.id
  where l.company_id = empresa and l.fecha between desde and hasta
    and c.company_id = empresa and c.id = l.id and c.propina <> coalesce(p.propina, 0);
end $$;
grant execute on function privado.anotar_propinas to service_role;

-- Restaurants whose service was not asked yet today; it is each morning, when the night's last guests have paid. Who cannot
-- be read is tried again after an hour.
create function privado.lecturas_pendientes() returns table (company_id uuid) language sql stable set search_path = ''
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
revoke execute on function privado.lecturas_pendientes from public, anon, authenticated;

-- Gives out the next of them, each to one caller, and from when on it is to be read: some days before the last reading,
-- since charges are refunded and tills send accounts late; the first time the last two months.
create function public.mp_lecturas_tomar() returns table (empresa uuid, desde timestamptz) language sql security definer
set search_path = ''
as $$
  insert into privado.mp_lecturas as l (company_id, intento_at)
  select p.company_id, now() from privado.lecturas_pendientes() p order by 1 limit 10
  on conflict (company_id) do update set intento_at = excluded.intento_at
    where coalesce(l.intento_at, '-infinity') < now() - interval '1 hour'
  returning l.company_id, case when l.cobros_desde < now() - interval '60 days' and l.cobros > now() - interval '59 days'
    then l.cobros - interval '3 days' else now() - interval '62 days' end
$$;
revoke execute on function public.mp_lecturas_tomar from public, anon, authenticated;
grant execute on function public.mp_lecturas_tomar to service_role;

-- Where a reading of so many days begins: no day may be left out between it and the last one.
create function public.mp_leer_desde(p_company uuid, p_dias integer) returns timestamptz language sql stable
set search_path = ''
as $$
  select greatest(least(now() - p_dias * interval '1 day', (
    select l.cobros from privado.mp_lecturas l where l.company_id = p_company)), now() - interval '62 days')
$$;

-- Keeps what the service said; what people answered to it stays. Called by mp-sync alone, with the moment from which it has
-- read everything.
create function public.mp_guardar_cobros(p_company uuid, p_leidos jsonb, p_desde timestamptz default null) returns void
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

-- A refund lowers the expense that was made from its charge, unless somebody has given that another amount.
create function public.mp_guardar_cargos(p_company uuid, p_leidos jsonb) returns void language sql set search_path = ''
as $$
  update public.expenses g set amount = l.monto - coalesce(l.reembolsado, 0)
  from jsonb_to_recordset(p_leidos) l (id text, monto numeric, reembolsado numeric)
  join public.mp_cargos c on c.company_id = p_company and c.id = l.id
  where g.id = c.expense_id and g.id = c.gasto_por_crear and g.amount = c.monto - coalesce(c.reembolsado, 0)
    and coalesce(l.reembolsado, 0) <> coalesce(c.reembolsado, 0);
  insert into public.mp_cargos (company_id, id, fecha, estado, comercio, monto, reembolsado)
  select p_company, c.* from jsonb_to_recordset(p_leidos) c (id text, fecha timestamptz, estado text, comercio text,
    monto numeric, reembolsado numeric)
  order by c.id
  on conflict (company_id, id) do update set fecha = excluded.fecha, estado = excluded.estado, comercio = excluded.comercio,
    monto = excluded.monto, reembolsado = excluded.reembolsado;
  insert into privado.mp_lecturas (company_id, cargos) values (p_company, now())
  on conflict (company_id) do update set cargos = excluded.cargos;
$$;

-- Whose charges mp-sync may read for the caller. Each time it asks the service for up to some hundred pages.
create function public.mp_permitir() returns uuid language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if not privado.contar_intento('mp-sync ' || privado.empresa(), 20, interval '10 minutes') then
    raise exception 'Demasiadas actualizaciones seguidas. Espera unos minutos.';
  end if;
  return privado.empresa();
end $$;
grant execute on function public.mp_permitir to authenticated;

-- Terminals that charged something in the period and are no branch's: what was kept of it lowers nobody's profit. A
-- restaurant with one branch need not say whose they are.
create function privado.terminales_sin_sucursal(empresa uuid, desde timestamptz, hasta timestamptz) returns jsonb
language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(distinct coalesce(c.terminal, 'sin número')), '[]')
  from public.mp_cobros c
  where c.company_id = empresa and c.estado = 'approved' and c.fecha >= desde and c.fecha < hasta
    and (select count(*) > 1 from public.branches b where b.company_id = empresa)
    and c.branch_id is null
    and not exists (select from public.branches b where b.company_id = empresa and c.terminal = any (b.mp_terminales))
$$;

create function privado.terminales_conectadas(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.company_integrations i
    where i.company_id = empresa and i.provider = 'mercadopago' and i.enabled)
$$;

-- What keeps the terminals' commission from being known in a branch's period: days with cards of which the service was not
-- asked, and terminals that are no branch's.
create function public.comision_por_leer(p_branch uuid, p_desde date, p_hasta date) returns jsonb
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
grant execute on function public.comision_por_leer to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Matching

-- Of pairs, best first, those whose two sides are both still free. Null stands for no pairs.
create function privado.emparejar(izquierdas integer[], derechas integer[]) returns table (izquierda integer, derecha integer)
language plpgsql immutable set search_path = ''
as $$
declare
  tomadas boolean[] := '{}';
  ocupadas boolean[] := '{}';
begin
  for n in 1 .. coalesce(cardinality(izquierdas), 0) loop
    izquierda = izquierdas[n];
    derecha = derechas[n];
    continue when tomadas[izquierda] or ocupadas[derecha];
    tomadas[izquierda] = true;
    ocupadas[derecha] = true;
    return next;
  end loop;
end $$;

-- The terminals of a restaurant and its accounts paid by card, side by side. A charge belongs to a payment of the same amount
-- within four hours, or else to one that it exceeds by a tip within one: tills record a card a little before or after.
-- Accounts of times that were not read have nothing to be compared with, and blame nobody.
create function privado.conciliar_terminal(empresa uuid, p_desde date, p_hasta date) returns jsonb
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

create function public.conciliacion_terminal(p_desde date, p_hasta date) returns jsonb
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
grant execute on function public.conciliacion_terminal to authenticated;

-- An explanation is not lost by opening its charge again.
create function public.mp_marcar_revisado(p_id text, p_nota text, p_revisado boolean) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  escrita text := nullif(btrim(privado.recortar(p_nota, 500)), '');
begin
  perform privado.exigir_personal('admin', 'co_admin');
  update public.mp_cobros c
  set revisado = p_revisado, nota = case when p_revisado then escrita else coalesce(escrita, c.nota) end
  where c.company_id = privado.empresa() and c.id = p_id;
  if not found then
    raise exception 'Ese cobro ya no existe';
  end if;
end $$;
grant execute on function public.mp_marcar_revisado to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- The restaurant's own card

-- Its charges beside the expenses. What is proposed was paid within five days and for about as much; people confirm it. A
-- charge that was refunded whole needs no expense.
create function public.conciliacion_tarjeta(p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa, (select b.id from public.branches b where b.company_id = empresa
    order by b.is_active desc, b.display_order, b.id limit 1));
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return (
    with cargos as materialized (
      select row_number() over (order by c.fecha, c.id)::int as n, c.*, (c.fecha at time zone zona)::date as dia
      from public.mp_cargos c
      where c.company_id = empresa and (c.estado = 'approved' or c.expense_id is not null or c.ignorado)
        and c.fecha >= (p_desde - 5)::timestamp at time zone zona and c.fecha < (p_hasta + 6)::timestamp at time zone zona
    ),
    gastos as materialized (
      select row_number() over (order by g.expense_date, g.id)::int as n, g.id, g.name, g.amount, g.expense_date, g.supplier,
        g.payment_method, case when g.por_pagar_a is null then g.expense_date else g.pagado_en end as dia
      from public.branches b join public.expenses g on g.branch_id = b.id
      where b.company_id = empresa and (g.expense_date between p_desde - 10 and p_hasta + 10
          or g.pagado_en between p_desde - 10 and p_hasta + 10)
        and not exists (select from public.mp_cargos c where c.expense_id = g.id)
    ),
    parecidos as (
      select c.n as cargo, g.n as gasto, abs(g.amount - c.monto) as distinto, abs(g.dia - c.dia) as lejos
      from cargos c join gastos g on g.dia between c.dia - 5 and c.dia + 5
      where c.expense_id is null and not c.ignorado and coalesce(g.payment_method, 'tarjeta') = 'tarjeta'
        and abs(g.amount - c.monto) <= greatest(1, c.monto * 0.02)
    ),
    sugeridos as materialized (
      select e.izquierda as cargo, e.derecha as gasto
      from (select array_agg(p.cargo order by p.distinto, p.lejos, p.cargo, p.gasto) as cargos,
        array_agg(p.gasto order by p.distinto, p.lejos, p.cargo, p.gasto) as gastos from parecidos p) p
      cross join lateral privado.emparejar(p.cargos, p.gastos) e
    )
    select jsonb_build_object(
      'ultima_sync', (select l.cargos from privado.mp_lecturas l where l.company_id = empresa),
      'cargos', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'fecha', c.fecha, 'comercio', c.comercio,
          'monto', c.monto, 'reembolsado', c.reembolsado, 'ignorado', c.ignorado, 'expense_id', c.expense_id, 'nota', c.nota,
          'gasto', l.name, 'gasto_monto', l.amount, 'sugerido_id', g.id, 'sugerido', g.name, 'sugerido_monto', g.amount,
          'gasto_por_crear', c.gasto_por_crear) order by c.fecha desc, c.id), '[]')
        from cargos c
        left join public.expenses l on l.id = c.expense_id
        left join sugeridos s on s.cargo = c.n
        left join gastos g on g.n = s.gasto
        where c.dia between p_desde and p_hasta),
      'gastos_sin_cargo', (select coalesce(jsonb_agg(jsonb_build_object('id', g.id, 'nombre', g.name, 'fecha', g.expense_date,
          'proveedor', g.supplier, 'monto', g.amount) order by g.expense_date desc, g.id), '[]')
        from gastos g
        where g.payment_method = 'tarjeta' and g.expense_date between p_desde and p_hasta
          and not exists (select from sugeridos s where s.gasto = g.n))));
end $$;
grant execute on function public.conciliacion_tarjeta to authenticated;

-- What a charge is: an expense (p_expense), none (p_ignorado), or not known any more. Somebody else may have said so in the
-- meantime: an expense that a charge has is only taken from it by undoing that.
create function public.mp_marcar_cargo(p_id text, p_expense uuid, p_ignorado boolean, p_nota text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  cargo public.mp_cargos;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  select * into cargo from public.mp_cargos c where c.company_id = empresa and c.id = p_id for no key update;
  if not found then
    raise exception 'Ese cargo ya no existe';
  end if;
  if cargo.expense_id <> p_expense or cargo.expense_id is not null and p_expense is null and p_ignorado then
    raise exception 'Ese cargo ya tiene su gasto';
  end if;
  if p_expense is not null and not exists (select from public.expenses g where g.company_id = empresa and g.id = p_expense) then
    raise exception 'Ese gasto ya no existe';
  end if;
  update public.mp_cargos c
  set expense_id = p_expense, ignorado = coalesce(p_ignorado, false), nota = privado.recortar(p_nota, 500)
  where c.company_id = empresa and c.id = p_id;
exception when unique_violation then
  raise exception 'Ese gasto ya es de otro cargo';
end $$;
grant execute on function public.mp_marcar_cargo to authenticated;

-- An expense made from a charge belongs to it at once. Two people may make it at the same time, or one while the other finds
-- the expense that was there already: then there is none to make.
create function privado.gasto_de_cargo() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cargo public.mp_cargos;
begin
  select * into cargo from public.mp_cargos c
  where c.company_id = new.company_id and c.gasto_por_crear = new.id for no key update;
  if cargo.expense_id is not null or cargo.ignorado then
    raise exception 'Alguien ya aclaró ese cargo';
  end if;
  update public.mp_cargos c set expense_id = new.id where c.company_id = new.company_id and c.id = cargo.id;
  return new;
end $$;
create trigger gasto_de_cargo after insert on public.expenses for each row when (new.source = 'mercado_pago')
  execute function privado.gasto_de_cargo();
