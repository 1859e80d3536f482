-- Who has bought within a year is read from this index: looked up in the orders themselves it took longer than all else
-- that is told of the customers.
drop index public.orders_branch_id_status_created_at_idx;
create index on public.orders (branch_id, status, created_at) include (customer_id);

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop policy encargados_leen on public.conflictos_sync;

drop function privado.gastos_recurrentes;

drop function privado.cambio_desde_cierre;

drop policy admin_escribe on public.repartos_mes;

drop function public.guardar_comandera;

drop function public.guardar_impresora_area;

drop function public.traspaso_recibir;

drop function privado.se_lee_como;

-- A name as an address, cut to what fits before the `resto` that follows it.
create or replace function privado.subdominio_de(nombre text, resto text default '') returns text language sql immutable
set search_path = ''
as $$
  select rtrim(left(replace(privado.en_palabras(
    replace(replace(replace(translate(lower(nombre), 'ıłđø', 'ildo'), 'æ', 'ae'), 'œ', 'oe'), 'ß', 'ss')),
    ' ', '-'), 40 - length(resto)), '-') || resto
$$;

-- Whether people would take this name for the platform's own: it is in it, or one of the reserved ones is all of it. Owners
-- would trust whoever writes to them under it. Letters of other alphabets that look the same are taken for ours.
create or replace function privado.suena_a_plataforma(nombre text) returns boolean language sql immutable set search_path = ''
as $$
  select replace(privado.en_palabras(translate(normalize(nombre, nfkc), 'ТтΤτАаΑαѴѵΝνгІіΙιıl1|łŁ丨ㅣᅵХхΧχ×', 'ttttaaaavvvvriiiiiiiiiiiiixxxxx')), ' ', '')
      like '%tavrix%'
    or privado.subdominio_de(nombre) = any (privado.subdominios_reservados())
$$;

-- Why a restaurant cannot be called so; null when it can. Its name signs its letters and messages, so the rule for addresses
-- holds for it too. There is always one more letter that looks like ours: names have those that Spanish names have, under
-- whatever accent, and beside them whole words as an Asian kitchen writes them.
create or replace function privado.reparo_al_nombre(nombre text) returns text language sql immutable set search_path = ''
as $$
  select case
    when privado.suena_a_plataforma(nombre) then 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.'
    when letras ~ '[^ -~\u00a1-\u00ac\u00ae-\u00ffĐđıŁłŒœ\u200d\u2010-\u2027\u2030-\u205e\u20a0-\u20c0\u2190-\u27bf\ufe0f\U0001f300-\U0001faff]'
      then 'Escribe el nombre de tu restaurante con las letras del español.' end
  from (select regexp_replace(normalize(nombre, nfkd),
    '[\u0300-\u036f]|(?<![a-z\u0300-\u036f])[\u1100-\u11ff\u3005-\u3007\u3040-\u30ff\u3400-\u9fff]+(?![a-z])', '', 'gi') as letras) l
$$;

-- Adds up a closed session again after something that was done before the count and arrived after it. A manager hears of it
-- when the session should have brought in another sum: unseen, a withdrawal written down afterwards would explain any money
-- that was missing, and cash that is called a card's would be missed nowhere, since those slips were compared long ago. He
-- hears of it once: a long outage brings hundreds of sales.
create or replace function privado.recontar_caja(caja uuid) returns void language sql set search_path = ''
as $$
  with antes as (
    select s.id, s.expected_cash, s.card_total + s.other_total as otros
    from public.cash_register_sessions s where s.id = caja and s.status = 'closed'
  ), contada as (
    update public.cash_register_sessions s
    set (expected_cash, card_total, web_total, other_total, discrepancy) = (
      select a.efectivo, a.tarjeta, a.web, a.otros, s.actual_cash - a.efectivo from privado.arqueo(s) a)
    from antes where s.id = antes.id
    returning s.id, s.branch_id, s.user_id, s.expected_cash, antes.expected_cash as antes,
      s.card_total + s.other_total - antes.otros as sin_efectivo
  ), anotada as (
    update public.conflictos_sync n set payload = n.payload || jsonb_build_object('esperado', c.expected_cash,
      'sin_efectivo', (n.payload ->> 'sin_efectivo')::numeric + c.sin_efectivo)
    from contada c
    -- Only notes without an account are the backend's own: in one that a device has left there, this would go unseen.
    where n.branch_id = c.branch_id and n.tipo = 'corte' and n.user_id is null and n.resuelto_at is null
      and n.payload ->> 'session_id' = c.id::text
    returning n.id
  )
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error)
  -- It names the cashier, who cannot settle it.
  select c.branch_id, gen_random_uuid(), 'corte', jsonb_build_object('session_id', c.id, 'capturo', c.user_id,
      'esperado', c.expected_cash, 'antes', c.antes, 'sin_efectivo', c.sin_efectivo),
    'Después del corte llegó algo que cambia ' || case when c.expected_cash <> c.antes then 'el efectivo de esa caja'
      else 'lo que esa caja cobró sin efectivo' end
  from contada c where (c.expected_cash <> c.antes or c.sin_efectivo <> 0) and not exists (select from anotada);
  -- Sales that were deleted after the closing are out of its figures from now on.
  update public.deleted_sales_audit v set caja_cerrada = null where v.caja_cerrada = caja
$$;

-- Opens a cashier's session; a device may have been selling in it without network. Where there is one open already, the
-- refusal names it, and the device goes on under that one.
create or replace function public.abrir_caja(p_session_id uuid, p_branch uuid, p_fondo numeric, p_opened_at timestamptz)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  abierta uuid;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  for intento in 1..3 loop
    insert into public.cash_register_sessions (id, user_id, branch_id, opened_at, opening_balance)
    values (p_session_id, auth.uid(), p_branch, greatest(privado.hora_de_captura(p_opened_at),
      -- Not before his last one was counted, or until yesterday another one's, where he has none: today's cash would be a card's of a
      -- day whose slips were compared long ago.
      (select s.closed_at from public.cash_register_sessions s
        where s.branch_id = p_branch and s.closed_at > now() - interval '30 days'
          and (s.user_id = auth.uid() or s.closed_at < now() - interval '1 day')
        order by s.user_id = auth.uid() desc, s.closed_at desc limit 1)), p_fondo)
    on conflict do nothing;
    if found or exists (select from public.cash_register_sessions s
      where s.id = p_session_id and s.user_id = auth.uid() and s.branch_id = p_branch)
    then
      return p_session_id;
    end if;
    select s.id into abierta from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.branch_id = p_branch and s.status = 'open';
    if found then
      raise exception 'Ya tenías una caja abierta en esta sucursal' using hint = 'caja_abierta', detail = abierta;
    end if;
    -- The session that was in the way has just been closed, so the next try succeeds.
  end loop;
  raise exception 'No se pudo abrir la caja';
end $$;

-- Accepts the difference. One that a cashier settles stays open until a manager has seen it, and tells what happened; so does
-- a manager's own, until somebody else has.
create or replace function public.resolver_conflicto_sync(p_id uuid, p_nota text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  propia boolean := (select auth.uid()::text in (c.user_id::text, c.payload ->> 'capturo')
    from public.conflictos_sync c where c.id = p_id);
  de_encargado boolean := privado.tiene_rol('admin') or privado.tiene_rol('co_admin', 'encargado') and propia is not true;
begin
  perform privado.exigir((select c.branch_id from public.conflictos_sync c where c.id = p_id),
    'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  update public.conflictos_sync c
  set resuelto_at = case when de_encargado then now() end, resuelto_por = case when de_encargado then auth.uid() end,
    nota = coalesce(nullif(btrim(p_nota), ''), c.nota)
  where c.id = p_id and c.resuelto_at is null and (de_encargado or c.user_id = auth.uid());
  return case when not de_encargado then privado.rechazar(case when privado.tiene_rol('co_admin', 'encargado')
    then 'Las diferencias que son tuyas las revisa otra persona' else 'La diferencia la revisa un encargado' end) end;
end $$;

-- The caller's role in that restaurant; null for everybody who is not its staff.
create or replace function privado.rol() returns text language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
begin
  return case when empresa is not null then coalesce(
    (select r.role from public.user_roles r where r.user_id = yo and r.company_id = empresa),
    (select 'cocinero' from public.pantallas_cocina k where k.user_id = yo)) end;
end $$;

create or replace function privado.tiene_rol(variadic roles text[]) returns boolean language sql stable
set search_path = '' set plan_cache_mode = auto
as $$ select coalesce(privado.rol() = any (roles), false) $$;

-- The branches in which the caller may act: all of them for the administration, else those it is bound to.
create or replace function privado.sucursales() returns uuid[] language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
  todas boolean := privado.tiene_rol('admin', 'co_admin');
begin
  return (
    select coalesce(array_agg(b.id), '{}')
    from public.branches b
    where b.company_id = empresa
      and (todas or exists (select from public.user_branches u where u.user_id = yo and u.branch_id = b.id)));
end $$;

-- What somebody else has to settle would stand on one's list for good.
create policy encargados_leen on public.conflictos_sync for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')) and ((select privado.tiene_rol('admin'))
      or (select auth.uid()::text) not in (coalesce(user_id::text, ''), coalesce(payload ->> 'capturo', ''))));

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

-- The code that allows balance to be used goes to this number.
create or replace function privado.avisar_de_otro_telefono() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  saldo numeric := (select sum(v.monto) from public.club_movimientos v where v.customer_id = new.id);
begin
  if saldo > 0 and not privado.tiene_rol('admin') and privado.sucursales() <> '{}' then
    perform privado.avisar_del_club(null, jsonb_build_object('customer_id', new.id),
      format('Cambió el celular de %s de %s a %s, con %s de saldo', new.name, old.phone, new.phone,
        privado.con_moneda(new.company_id, saldo)));
  end if;
  return null;
end $$;

-- These customers, each with the addresses and with what was paid for in any branch. Pages of earlier versions read the whole
-- book with it, and the first ones with this in their name or number.
create or replace function public.libro_de_clientes(p_clientes uuid[] default null, p_busca text default null)
returns table (id uuid, name text, phone text, email text, notes text, user_id uuid, source text,
  acepta_promos boolean, created_at timestamptz, addresses json, pedidos integer, gastado numeric, ultimo timestamptz)
-- Planned for any list it would look through the whole book for one customer.
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return query
    select k.id, k.name, k.phone, k.email, k.notes, k.user_id, k.source, k.acepta_promos, k.created_at,
      coalesce(d.lista, '[]'), coalesce(c.pedidos, 0), coalesce(c.gastado, 0), c.ultimo
    from public.customers k
    left join lateral (
      select json_agg(json_build_object('id', a.id, 'address', a.address, 'cross_streets', a.cross_streets,
        'notes', a.notes, 'is_default', a.is_default) order by a.is_default desc, a.id) as lista
      from public.customer_addresses a where a.company_id = k.company_id and a.customer_id = k.id
    ) d on true
    left join lateral (
      select count(*)::integer as pedidos, sum(o.total - o.discount_amount) as gastado, max(o.created_at) as ultimo
      from public.orders o where o.customer_id = k.id and o.status = 'pagado'
    ) c on true
    where k.company_id = privado.empresa() and (p_clientes is null or k.id = any (p_clientes))
      and (p_busca is null or strpos(k.phone, p_busca) > 0 or strpos(lower(k.name), lower(p_busca)) > 0)
    order by k.name, k.id limit case when p_busca is not null then 50 end;
end $$;

-- Whether a customer belongs to a tab of the book and to a group by how lately he came; what nobody knows narrows nothing.
-- Written in the form that queries take apart, as the next one is: it is asked some times for each customer.
create or replace function privado.esta_entre(pestana text, grupo text, con_cuenta boolean, pedidos bigint, dias integer)
returns boolean language sql immutable
return case pestana when 'cuenta' then con_cuenta when 'sin_cuenta' then not con_cuenta else true end
  and case grupo when 'nunca' then pedidos = 0 when 'uno' then pedidos = 1
    when 'd15_45' then coalesce(dias between 15 and 45, false) when 'd46_90' then coalesce(dias between 46 and 90, false)
    when 'd90' then coalesce(dias > 90, false) else true end;

-- The restaurant in which the request may act as staff. Someone who visits another restaurant's site is a
-- visitor there like everybody else.
create or replace function privado.empresa() returns uuid language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  propia uuid := privado.empresa_propia();
begin
  return case when coalesce(privado.empresa_nombrada(), propia) = propia then propia end;
end $$;

-- All customers; with what they have bought if that is wanted, which takes most of the time. `dias` are over since they came last.
-- It has no search_path, with which a page would take half as long again; those who ask have one.
create or replace function privado.todo_el_libro(con_compras boolean)
returns table (id uuid, name text, phone text, con_cuenta boolean, created_at timestamptz, pedidos bigint, gastado numeric,
  dias integer) language sql stable
as $$
  select k.id, k.name, k.phone, k.user_id is not null, k.created_at, c.* from public.customers k
  cross join lateral (
    select count(*), coalesce(sum(o.total) - sum(o.discount_amount), 0), extract(day from now() - max(o.created_at))::integer
    from public.orders o where con_compras and o.customer_id = k.id and o.status = 'pagado') c
  where k.company_id = privado.empresa()
$$;

-- Whom the book shows, in its order: those of a tab and a group with this in their name or number.
create or replace function privado.clientes_en_vista(pestana text, grupo text, busca text, orden text) returns uuid[]
language sql stable set search_path = '' set jit = off
as $$
  select coalesce(array_agg(l.id order by
    case orden when 'recent' then -extract(epoch from l.created_at) when 'oldest' then extract(epoch from l.created_at)
      when 'most-orders' then -l.pedidos when 'least-orders' then l.pedidos when 'most-spent' then -l.gastado end,
    case orden when 'alphabetical' then l.name end collate "es-x-icu",
    case orden when 'alphabetical-desc' then l.name end collate "es-x-icu" desc, l.name, l.id), '{}')
  from privado.todo_el_libro(grupo <> 'todos' or orden in ('most-orders', 'least-orders', 'most-spent')) l
  where privado.esta_entre(pestana, grupo, l.con_cuenta, l.pedidos, l.dias)
    and (strpos(l.phone, busca) > 0 or strpos(lower(l.name), lower(busca)) > 0)
$$;

-- A page of them, and how many there are on all pages. Past the last one it is the last: its only customer may have gone.
create or replace function public.pagina_de_clientes(p_pestana text, p_grupo text, p_busca text, p_orden text, p_pagina integer,
  p_por_pagina integer) returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  ids uuid[];
  antes integer;
  suyos uuid[];
begin
  perform privado.exigir_personal('admin', 'co_admin');
  ids = privado.clientes_en_vista(p_pestana, p_grupo, p_busca, p_orden);
  antes = greatest(least(p_pagina - 1, (cardinality(ids) - 1) / p_por_pagina), 0) * p_por_pagina;
  suyos = ids[antes + 1:antes + p_por_pagina];
  return jsonb_build_object('total', cardinality(ids), 'primero', antes + 1, 'clientes', (
    select coalesce(jsonb_agg(k order by array_position(suyos, k.id)), '[]') from public.libro_de_clientes(suyos) k));
end $$;

-- Where all of them can be written to, and who in the whole book wants no promotions: the same person may stand in it twice.
create or replace function public.contactos_de_clientes(p_pestana text, p_grupo text, p_busca text, p_orden text) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return jsonb_build_object(
    'clientes', (
      select coalesce(jsonb_agg(jsonb_build_object('id', k.id, 'phone', k.phone, 'email', k.email) order by v.lugar), '[]')
      from unnest(privado.clientes_en_vista(p_pestana, p_grupo, p_busca, p_orden)) with ordinality v (id, lugar)
      join public.customers k on k.id = v.id),
    'negados', (
      select coalesce(jsonb_agg(jsonb_build_object('phone', k.phone, 'email', k.email)), '[]')
      from public.customers k where k.company_id = privado.empresa() and not k.acepta_promos));
end $$;

-- How many customers the whole book has in each tab and group, and what those of one tab and group have bought.
create or replace function public.cifras_de_clientes(p_pestana text, p_grupo text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off set plan_cache_mode = force_custom_plan
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return (
    select jsonb_build_object(
      'pestanas', jsonb_build_object('todos', count(*), 'cuenta', count(*) filter (where l.con_cuenta),
        'sin_cuenta', count(*) filter (where not l.con_cuenta)),
      'grupos', jsonb_build_object('todos', count(*),
        'nunca', count(*) filter (where privado.esta_entre('todos', 'nunca', l.con_cuenta, l.pedidos, l.dias)),
        'uno', count(*) filter (where privado.esta_entre('todos', 'uno', l.con_cuenta, l.pedidos, l.dias)),
        'd15_45', count(*) filter (where privado.esta_entre('todos', 'd15_45', l.con_cuenta, l.pedidos, l.dias)),
        'd46_90', count(*) filter (where privado.esta_entre('todos', 'd46_90', l.con_cuenta, l.pedidos, l.dias)),
        'd90', count(*) filter (where privado.esta_entre('todos', 'd90', l.con_cuenta, l.pedidos, l.dias))),
      'clientes', count(*) filter (where e.elegido),
      'pedidos', coalesce(sum(l.pedidos) filter (where e.elegido), 0),
      'gastado', coalesce(sum(l.gastado) filter (where e.elegido), 0))
    from privado.todo_el_libro(true) l
    cross join lateral (
      select privado.esta_entre(p_pestana, p_grupo, l.con_cuenta, l.pedidos, l.dias) as elegido) e);
end $$;

create or replace function public.club_ajuste(p_customer uuid, p_monto numeric, p_motivo text, p_clave text default null)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  monto numeric := round(p_monto, privado.decimales(privado.empresa()));
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_customer, monto, btrim(p_motivo))) is not null then
    return;
  end if;
  case
    when coalesce(monto, 0) = 0 or coalesce(btrim(p_motivo), '') = '' then
      raise exception 'Escribe el monto (negativo para restar) y el motivo';
    when not exists (select from public.club_miembros m where m.customer_id = p_customer) then
      raise exception 'Ese cliente no es miembro del Club';
    when privado.club_abrir_saldo(p_customer, '{}') + monto < 0 then
      raise exception 'El saldo no puede quedar por debajo de cero';
    else null;
  end case;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, nota)
  values (privado.empresa(), p_customer, 'ajuste', monto, btrim(p_motivo));
  -- It pays for meals, and stands on no other screen than this customer's sheet.
  if monto > 0 and not privado.tiene_rol('admin') then
    perform privado.avisar_del_club(null, jsonb_build_object('customer_id', p_customer),
      format('Dio %s de saldo a %s: %s', privado.con_moneda(privado.empresa(), monto),
        (select k.name from public.customers k where k.id = p_customer), btrim(p_motivo)));
  end if;
end $$;

-- Gives an account what the till has known under its number, on the word of a manager who knows the customer: anybody may type
-- any number when signing up, and a card proves its account alone. The others hear of the balance.
create or replace function public.cliente_reunir(p_customer uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k where k.id = p_customer);
  anterior jsonb;
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  anterior = privado.en_caja_con_su_numero(cuenta);
  if anterior is null then
    return;
  end if;
  perform privado.reunir_por_telefono(cuenta.id, cuenta.company_id, privado.telefono_nacional(cuenta.company_id, cuenta.phone), true);
  if (anterior ->> 'saldo')::numeric > 0 then
    perform privado.avisar_del_club(null, jsonb_build_object('customer_id', cuenta.id),
      format('Reunió la cuenta de %s con %s, que compraba en caja con el mismo celular y tenía %s de saldo',
        cuenta.name, anterior ->> 'nombre', privado.con_moneda(cuenta.company_id, (anterior ->> 'saldo')::numeric)));
  end if;
end $$;

-- A note for the managers about the club. What happened in no branch stands where the customer bought last, of those that are open.
create or replace function privado.avisar_del_club(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (coalesce(sucursal, (
    select b.id from public.branches b where b.id = any ((select privado.sucursales())::uuid[])
    order by b.is_active desc, (select max(o.created_at) from public.orders o
      where o.branch_id = b.id and o.customer_id = (datos ->> 'customer_id')::uuid) desc nulls last, b.display_order, b.id limit 1)),
    gen_random_uuid(), 'club', datos, dicho, auth.uid())
$$;

-- The restaurant whose public data the request may read: the one it names, unless its account has ended.
create or replace function privado.empresa_publica() returns uuid language sql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$ select id from public.companies where id = privado.empresa_nombrada() and status <> 'cancelled' $$;

create policy admin_escribe on public.repartos_mes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  -- One month without its settings would keep the screen from showing any.
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')) and jsonb_typeof(datos -> 'config') = 'object');

-- What is null of the first two stays as it is: without the paper's width the whole printer. `p_leida`, here and below: pages that
-- were open before an update send it.
create or replace function public.guardar_comandera(p_branch uuid, p_usa boolean, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_ancho_mm is null then
    update privado.business_settings s set usa_comandera = coalesce(p_usa, s.usa_comandera) where s.branch_id = p_branch;
    return;
  end if;
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  insert into privado.business_settings as s (branch_id, usa_comandera, comandera_ancho_mm, comandera_tipo,
    comandera_host, comandera_puerto, comandera_nombre)
  values (p_branch, p_usa, p_ancho_mm, p_tipo, p_host, p_puerto, p_nombre)
  on conflict (branch_id) do update set usa_comandera = coalesce(p_usa, s.usa_comandera),
    comandera_ancho_mm = excluded.comandera_ancho_mm, comandera_tipo = excluded.comandera_tipo,
    comandera_host = excluded.comandera_host, comandera_puerto = excluded.comandera_puerto,
    comandera_nombre = excluded.comandera_nombre;
end $$;

-- Without a kind the area has no printer of its own.
create or replace function public.guardar_impresora_area(p_area uuid, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir((select a.branch_id from public.work_areas a where a.id = p_area), 'admin', 'co_admin');
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  update public.work_areas set impresora_tipo = p_tipo, impresora_host = p_host, impresora_puerto = p_puerto,
    impresora_nombre = p_nombre, impresora_ancho_mm = p_ancho_mm
  where id = p_area;
end $$;

-- Takes back a purchase that was written down wrong. Its cost would stay in the average: in what the next branches pay, and in every
-- recipe. What was counted since stays as it was counted.
create or replace function public.bodega_eliminar_compra(p_bodega uuid, p_compra uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  compra public.bodega_compras;
  renglon record;
  hay public.bodega_stock;
  habia numeric;
  despues text[];
  llevados uuid[] := '{}';
begin
  perform privado.exigir_bodega(p_bodega);
  select * into compra from public.bodega_compras c where c.id = p_compra and c.bodega_id = p_bodega;
  for renglon in
    select i.ingredient_id as insumo, sum(i.cantidad) as cantidad, sum(i.cantidad * i.costo_unitario) as costo, (
      select o.costo_unitario from public.bodega_compra_items o join public.bodega_compras c on c.id = o.compra_id
      where o.ingredient_id = i.ingredient_id and c.bodega_id = p_bodega and c.id <> compra.id and o.costo_unitario > 0
      order by c.created_at desc limit 1) as otro
    from public.bodega_compra_items i where i.compra_id = compra.id group by i.ingredient_id order by i.ingredient_id
  loop
    select * into hay from public.bodega_stock s where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    despues = array(select m.tipo from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) is distinct from ('compra', 'Compra #' || compra.folio));
    habia = (select max(m.existencia_despues) from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) = ('compra', 'Compra #' || compra.folio)) - renglon.cantidad;
    if 'ajuste' <> all (despues) then
      if hay.cantidad < renglon.cantidad then
        raise exception 'De % ya salió una parte: registra primero la entrada correcta y luego elimina esta',
          (select g.name from public.ingredients g where g.id = renglon.insumo);
      end if;
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    -- The average is again what it was before: nothing that leaves changes it. Where more has come in since, it is what the last other
    -- purchase cost; and where the average is this very cost, none was known before.
    update public.bodega_stock s set costo_promedio = coalesce(
      case when not despues && array['compra', 'cancelacion'] and habia > 0
          and hay.costo_promedio <> round(renglon.costo / renglon.cantidad, 8)
        then greatest(((habia + renglon.cantidad) * hay.costo_promedio - renglon.costo) / habia, 0) end, renglon.otro, 0)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- The branches have paid that average since, and would give it back with what is cancelled. Until the next purchase they paid one
    -- that is told by its own figures: prices may have risen since. Where all of it came from this purchase, the next one is the right one.
    update public.traspaso_items i set costo_unitario = case when i.costo_unitario = hay.costo_promedio then s.costo_promedio
      when habia > 0 then greatest(((habia + renglon.cantidad) * i.costo_unitario - renglon.costo) / habia, 0) else p.costo_unitario end
    from public.bodega_stock s join public.traspasos t using (bodega_id) left join lateral (
      select c.created_at, o.costo_unitario from public.bodega_compras c join public.bodega_compra_items o on o.compra_id = c.id
      where c.bodega_id = p_bodega and o.ingredient_id = renglon.insumo and c.created_at > compra.created_at
      order by c.created_at limit 1) p on true
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo and t.enviado_at > compra.created_at
      and i.traspaso_id = t.id and i.ingredient_id = renglon.insumo
      and (i.costo_unitario = hay.costo_promedio or t.enviado_at < p.created_at);
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;

-- What arrived enters the branch's stock. What did not returns nowhere: it stays as a difference.
-- Its cost is what the branch has spent, also when the stock is counted again: ten times what was sent is another unit. `p_corrige`
-- is the administration's: a count puts the stock right, but not what the branch has spent. `p_revisado`: pages that were open before
-- an update send it.
create or replace function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_corrige boolean default false,
  p_revisado boolean default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
  anotados integer;
  raro text;
  antes jsonb;
begin
  perform privado.exigir((select t.branch_id from public.traspasos t where t.id = p_traspaso),
    'admin', 'co_admin', 'encargado');
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if p_corrige then
    perform privado.exigir(envio.branch_id, 'admin', 'co_admin');
  end if;
  if envio.estado = 'cancelado' then
    raise exception 'Bodega canceló este envío: no entró nada al inventario';
  end if;
  if envio.estado = 'recibido' and p_corrige is not true then
    -- Whoever lost the answer sends the same again, which is no error.
    if exists (
      select from public.traspaso_items i
      left join jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric) on l.item_id = i.id
      where i.traspaso_id = p_traspaso and round(l.cantidad_recibida, 4) is distinct from i.cantidad_recibida)
    then
      raise exception 'Este envío ya se recibió con otras cantidades';
    end if;
  else
    antes = (select jsonb_object_agg(i.id, coalesce(i.cantidad_recibida, 0)) from public.traspaso_items i
      where i.traspaso_id = p_traspaso);
    update public.traspaso_items i set cantidad_recibida = privado.cantidad(l.cantidad_recibida, 0)
    from jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric)
    where i.id = l.item_id and i.traspaso_id = p_traspaso;
    get diagnostics anotados = row_count;
    if anotados <> jsonb_array_length(p_items)
      or exists (select from public.traspaso_items i where i.traspaso_id = p_traspaso and i.cantidad_recibida is null)
    then
      raise exception 'Anota cuánto llegó de cada insumo del envío';
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida >= 10 * i.cantidad_enviada
      and i.cantidad_recibida <> (antes ->> i.id::text)::numeric order by i.id limit 1;
    if found then
      raise exception 'Revisa la unidad: de % se envió mucho menos. Si llegó tanto, %.', raro,
        case envio.estado when 'recibido' then 'registra lo que falta en otro envío'
          else 'pide a bodega que cancele el envío y lo haga de nuevo' end;
    end if;
    update public.traspasos
    set estado = 'recibido', recibido_at = coalesce(envio.recibido_at, now()),
      notas_recepcion = coalesce(nullif(btrim(p_notas), ''), envio.notas_recepcion)
    where id = p_traspaso;
    for renglon in
      select i.ingredient_id as insumo, i.cantidad_recibida - (antes ->> i.id::text)::numeric as cambio
      from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
    loop
      if renglon.cambio <> 0
        and (envio.recibido_at is null or not privado.contado_desde(envio.branch_id, renglon.insumo, envio.recibido_at))
      then
        perform privado.mover_existencia(envio.branch_id, renglon.insumo, renglon.cambio,
          case when renglon.cambio > 0 then 'entrada' else 'salida' end,
          concat('Envío #', envio.folio, ' de bodega', case when envio.recibido_at is not null then ', corregido' end));
      end if;
    end loop;
  end if;
  return jsonb_build_object('renglones_con_diferencia', (
    select count(*) from public.traspaso_items i
    where i.traspaso_id = p_traspaso and abs(i.cantidad_recibida - i.cantidad_enviada) > 0.0001));
end $$;

-- The menu as devices keep it to sell without network, in menu order. It is one answer because a thousand tills ask for it at the same
-- moment when a line is back. In plpgsql its plans are kept.
create or replace function public.menu_para_vender() returns json language plpgsql stable set search_path = ''
as $$
begin
  return json_build_object(
    'categorias', (select coalesce(json_agg(c order by c.display_order, c.id), '[]') from public.categories c),
    'productos', (select coalesce(json_agg(p order by p.name, p.id), '[]') from public.products p where p.available),
    'proteinas', (
      select coalesce(json_agg(json_build_object('id', q.id, 'product_id', q.product_id, 'name', q.name, 'price', q.price)
        order by q.sort_order, q.id), '[]') from public.product_proteins q where q.is_active),
    'armados', (select coalesce(json_agg(distinct a.product_id), '[]') from public.product_armado a),
    'promociones', (
      select coalesce(json_agg(json_build_object('id', m.id, 'name', m.name, 'price', m.price, 'promotion_type', m.promotion_type,
        'is_active', m.is_active)), '[]') from public.promotions m where m.is_active));
end $$;

-- What a till offers first: the products of which a branch sold most pieces lately. Free ones say nothing of what people want.
create or replace function public.favoritos_de_caja(p_branch uuid) returns uuid[] language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  return array(
    select v.product_id
    from (
      select i.product_id, i.quantity, i.unit_price, i.created_at from public.order_items i
      where i.branch_id = p_branch and i.created_at > now() - interval '14 days'
      -- A busy branch sells more than this in two weeks: what counts are the last ones.
      order by i.created_at desc limit 5000
    ) v
    where v.product_id is not null and v.unit_price > 0
    group by v.product_id order by sum(v.quantity) desc, max(v.created_at) desc limit 8);
end $$;

-- The orders that the caller has to deliver. It reads past the policies, because those of the orders and of the
-- assignments would otherwise ask each other without end.
create or replace function privado.pedidos_por_entregar() returns uuid[] language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
begin
  -- Every read of an order comes by here, and nearly all are by people who deliver nothing.
  if not privado.tiene_rol('repartidor') then
    return null;
  end if;
  return (
    select array_agg(order_id) from public.delivery_assignments
    where driver_id = (select auth.uid()) and status in ('assigned', 'en_route')
      and company_id = (select privado.empresa()));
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

-- A table is taken where somebody has an account, whatever is written: without one nobody could free it again.
create or replace function privado.acomodar_mesa() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.actualizar_mesas(array[new.id]);
  return null;
end $$;

create trigger acomodar_mesa after insert or update of status on public.restaurant_tables
  for each row when (current_user = 'authenticated') execute function privado.acomodar_mesa();

-- What a device sold under a name that the menu does not have, or in a promotion that consists of other dishes, is compared
-- with the dish's own price, by its key and by what the kitchen read. Called a promotion, ten roasts would cost as much as two
-- drinks, by nobody's PIN. `sueltos`: so is every promotion.
create or replace function privado.a_precio_propio(empresa uuid, lineas privado.linea[], sueltos boolean default false)
returns privado.linea[] language sql stable set search_path = ''
as $$
  with promociones as (
    select l.promo_id, l.promo_grupo, privado.promocion_completa(l.promo_id, array_agg(l.product_id order by l.ordinality)) as completa
    from unnest(lineas) with ordinality l where l.promo_id is not null group by 1, 2
  ),
  -- The kitchen reads a name as this dish's alone, or with what follows in brackets. Thousands of them are read once for all lines.
  carta as materialized (
    select p.id, p.price, privado.para_buscar(p.name) || ' (' as leido from public.products p where p.company_id = empresa
  )
  select array_agg(row(l.id, l.product_id, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad, l.notas, l.nombre, l.precio,
    case when l.en_menu and l.promo_id is null or o.completa and not sueltos and (l.en_menu
        -- The promotion or the dish was called so until the till lost its network.
        or not exists (select from carta p where p.id <> l.product_id and starts_with(n.leido, p.leido))) then l.precio_menu
      -- The first dish of a promotion carries the price of all.
      else greatest(case when l.promo_id is null then l.precio_menu end, (
        select max(coalesce(q.price, p.price)) from carta p
        left join public.product_proteins q on q.product_id = p.id
          and (q.id = l.protein_id or starts_with(n.leido, p.leido || privado.para_buscar(q.name) || ') ('))
        where p.id = l.product_id or starts_with(n.leido, p.leido))) end,
    l.en_menu, l.armado)::privado.linea order by l.ordinality)
  from unnest(lineas) with ordinality l left join promociones o using (promo_id, promo_grupo)
  cross join lateral (select privado.para_buscar(l.nombre) || ' (' as leido offset 0) n
$$;

grant execute on function public.guardar_comandera to authenticated;

grant execute on function public.guardar_impresora_area to authenticated;

grant execute on function public.traspaso_recibir to authenticated;

grant execute on function public.pagina_de_clientes to authenticated;

grant execute on function public.contactos_de_clientes to authenticated;

grant execute on function public.cifras_de_clientes to authenticated;

grant execute on function public.menu_para_vender to authenticated;

grant execute on function public.favoritos_de_caja to authenticated;

-- <<<
