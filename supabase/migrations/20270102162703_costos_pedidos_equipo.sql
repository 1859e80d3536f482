-- A visitor's browser asked every hour whether the menu's pictures were still the same. A new picture has a new name, so those
-- that are there already are kept for a year, as new ones are.
update storage.objects set metadata = metadata || '{"cacheControl": "max-age=31536000"}'
where bucket_id in ('product-images', 'menu-banners') and metadata ->> 'cacheControl' = 'max-age=3600'
  and name ~ '(-\d{13}|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})(\.\w+)?$';

-- Before each charge the till asks about today's notes, which stand among those of all the years.
create index on public.conflictos_sync (branch_id, created_at);

-- The lines of a printed part, by which it is known again once their areas have changed.
alter table privado.comandas_reclamadas add column renglones uuid[];

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.cobros_sin_registrar;

drop function public.reclamar_comanda;

drop function privado.exigir_que_este;

drop function public.time_clock_punch;

drop function privado.montos_ciertos;

drop function public.terminar_recurrente;

drop function public.guardar_comandera;

drop function public.guardar_impresora_area;

drop function public.traspaso_recibir;

drop function public.guardar_promocion;

-- What customers have paid for these orders by charges that were refused. The till that took the money knows of it; any other
-- would charge them once more. Waiters charge nobody: by a note of theirs, friends would have paid everywhere. Where one has the
-- device after its cashier, `cobro` names her, for whoever is about to charge to ask her. `ajeno`: a colleague's charge, without
-- which the caller could neither charge these orders nor close her drawer and go home.
create or replace function public.cobros_sin_registrar(p_pedidos uuid[])
returns table (op_id uuid, monto numeric, cobro text, ajeno jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, case when jsonb_typeof(c.payload -> 'monto') = 'number' then (c.payload ->> 'monto')::numeric else 0 end,
    case when q.user_id is not null then coalesce(q.full_name, 'otra persona') end,
    case when coalesce(c.payload ->> 'capturo', c.user_id::text) <> auth.uid()::text then jsonb_build_object('order_ids',
      c.payload -> 'order_ids', 'monto', c.payload -> 'monto', 'propina', c.payload -> 'propina', 'descuento', c.payload -> 'descuento') end
  from public.conflictos_sync c
  cross join lateral (select exists (select from public.user_roles r
    where r.user_id = c.user_id and r.role not in ('admin', 'co_admin', 'cajero')) as ajeno) d
  left join public.profiles q on d.ajeno and q.user_id::text = c.payload ->> 'capturo' and q.user_id <> c.user_id
    and privado.cobra_en(q.user_id, c.branch_id)
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    -- A manager who has seen the note has not booked the money: the account is still open, and would be paid once more.
    and c.tipo = 'cobrar' and (c.resuelto_at is null or c.resuelto_por is not null and c.created_at > now() - interval '1 day')
    and c.payload -> 'order_ids' ?| p_pedidos::text[] and (not d.ajeno or q.user_id is not null)
$$;

-- Whether this device is to print a part of a round; with p_ya_impresa it tells that it has printed all of it. Null while
-- another one may be printing it: asked again, it gets the part if that one never tells how it went. Refusals other than
-- a moment's trouble would be taken for a no, and the kitchen would never see the ticket. p_avisada: the device has heard
-- that the part may be on paper already. p_renglones: the lines of the part. Older tills say neither.
create or replace function public.reclamar_comanda(p_batch text, p_area uuid, p_branch uuid, p_device text,
  p_ya_impresa boolean default false, p_pagina uuid default null, p_avisada boolean default null,
  p_renglones uuid[] default null) returns boolean language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero');
  if p_ya_impresa then
    insert into privado.comandas_reclamadas (branch_id, batch_id, device_id, ronda_impresa)
    values (p_branch, p_batch, p_device, true)
    on conflict (branch_id, batch_id, area_id) do update set ronda_impresa = true;
    return false;
  end if;
  if exists (select from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.ronda_impresa)
  then
    return false;
  end if;
  -- The dishes of an area that is switched off fall to the general printer, and leave it when that one is switched on. A till
  -- that was away meanwhile would have them cooked again; but what one of their areas has not got on paper, its cooks lack.
  if p_renglones <@ array(select unnest(c.renglones) from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa and (c.area_id is null) <> (p_area is null))
    and not exists (select from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa is not true and c.renglones && p_renglones)
  then
    return false;
  end if;
  -- A till that says nothing for longer than any printer takes to fail has lost the part. Perhaps it is on paper there: the
  -- next till is told to wait until it says that it has heard so, and marks the ticket as a repetition.
  update privado.comandas_reclamadas c set device_id = p_device, pagina = p_pagina, reclamada_en = now(), quitada = true
  where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
    and c.device_id <> p_device and c.confirmada_en is null and c.reclamada_en < now() - interval '90 seconds';
  if found then
    return null;
  end if;
  -- A page that asks again never heard the answer; another one of the same till, mostly the same page reloaded, waits.
  insert into privado.comandas_reclamadas as c (branch_id, batch_id, area_id, device_id, pagina, renglones)
  values (p_branch, p_batch, p_area, p_device, p_pagina, p_renglones[:1000])
  on conflict (branch_id, batch_id, area_id) do update set reclamada_en = now(), pagina = excluded.pagina, renglones = excluded.renglones
    where c.device_id = excluded.device_id and c.confirmada_en is null and (p_avisada is distinct from false or not c.quitada)
      and (c.pagina = excluded.pagina or c.reclamada_en < now() - interval '45 seconds');
  if found then
    return true;
  end if;
  return (select false from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
      and c.confirmada_en is not null);
end $$;

-- Refuses whoever is not at the branch; `details` names another of his branches where he stands. Within walls a phone is
-- wrong by some tens of metres (`p_margen`), and says so: whoever stands in the kitchen would not get in.
create or replace function privado.exigir_que_este(lugar public.branches, p_lat double precision, p_lng double precision,
  p_margen double precision) returns void
language plpgsql set search_path = ''
as $$
declare
  cerca_metros constant double precision := 50 + greatest(0, least(coalesce(p_margen, 0), 50));
  distancia double precision := privado.metros_entre(lugar.lat, lugar.lng, p_lat, p_lng);
begin
  case
    -- Asked only here: whoever was at work when the branch was closed down still clocks out.
    when not lugar.is_active then
      raise exception 'Esta sucursal está inactiva';
    when lugar.checar_donde_sea or lugar.lat is null or lugar.lng is null then
      return;
    when distancia is null then
      raise exception 'UBICACION_REQUERIDA';
    when distancia <= cerca_metros then
      return;
    else
      raise exception 'FUERA_DE_SUCURSAL:%', round(distancia) using detail = coalesce((
        select b.id::text from public.branches b
        where b.id = any (privado.sucursales()) and b.is_active
          and privado.metros_entre(b.lat, b.lng, p_lat, p_lng) <= cerca_metros
        order by privado.metros_entre(b.lat, b.lng, p_lat, p_lng) limit 1), '');
  end case;
end $$;

-- Ends the caller's shift, or begins one in the branch where he stands. `p_accion` says which of them he wants, 'in' or
-- 'out', and `p_clave` names the press: it may come again, or so late that he has pressed another button since. Older
-- clients say neither.
create or replace function public.time_clock_punch(p_branch_id uuid, p_lat double precision default null,
  p_lng double precision default null, p_accion text default null, p_clave uuid default null,
  p_margen double precision default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  -- Without a word on what is wanted, two this close together are one that got here late and the one that was pressed
  -- because nobody heard of it.
  repetida constant interval := '5 seconds';
  yo uuid := auth.uid();
  lugar public.branches;
  turno public.time_clock_entries;
  respuesta jsonb;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor', 'sin_rol')
    or yo in (select privado.pantallas())
  then
    raise exception 'No tienes permiso para registrar tu asistencia';
  end if;
  select * into lugar from public.branches b
  where b.id = p_branch_id and (b.id = any (privado.sucursales())
    -- Whoever was taken out of the branch while at work there still goes home.
    or p_accion = 'out' and exists (select from public.time_clock_entries t
      where t.user_id = yo and t.branch_id = b.id and t.clock_out is null and b.company_id = privado.empresa()));
  if lugar.id is null then
    raise exception 'No trabajas en esta sucursal';
  end if;
  -- One punch of a person at a time, or two at once would both begin a shift.
  perform from public.profiles p where p.user_id = yo for no key update;
  if p_clave is not null then
    respuesta = privado.respuesta_anterior(lugar.company_id, concat('checada ', yo, ' ', p_clave));
    if respuesta is not null then
      return respuesta;
    end if;
  end if;

  select * into turno from public.time_clock_entries t where t.user_id = yo
  order by t.clock_out desc nulls first limit 1;
  case
    when p_accion is null and turno.clock_out > now() - repetida then
      return '{"action": "out"}';
    when p_accion is null and turno.clock_out is null and turno.clock_in > now() - repetida then
      return '{"action": "in"}';
    -- Somebody wrote his exit while he was at work, and his screen has not heard of it: all hours since would be lost.
    when p_accion = 'out' and turno.corregido_por is not null and turno.clock_out < now() - repetida then
      raise exception 'TURNO_CERRADO';
    when p_accion = 'out' or (p_accion is null and turno.id is not null and turno.clock_out is null) then
      update public.time_clock_entries t set clock_out = now() where t.id = turno.id and t.clock_out is null;
      respuesta = '{"action": "out"}';
    when turno.id is null or turno.clock_out is not null then
      perform privado.exigir_que_este(lugar, p_lat, p_lng, p_margen);
      insert into public.time_clock_entries (user_id, branch_id) values (yo, lugar.id);
      respuesta = '{"action": "in"}';
    else
      respuesta = '{"action": "in"}';
  end case;
  perform privado.guardar_respuesta(lugar.company_id, concat('checada ', yo, ' ', p_clave), respuesta);
  return respuesta;
end $$;

-- Gives everybody what his repeating checklists ask of him today, in one restaurant or in all. A pattern's due date is
-- the next day to give; days on which nothing ran are not made up for, since nobody opens yesterday's kitchen. A pattern
-- ends when it is completed, and rests as long as its template is switched off, or its person shut out, not of the branch or in
-- a post without a screen for it.
create or replace function privado.repartir_checklists(empresa uuid default null) returns void language sql set search_path = ''
as $$
  with tocan as (
    select a.id, d.hoy
    from public.checklist_assignments a
    join public.checklist_templates t on t.id = a.template_id and t.is_active
    join public.branches b on b.id = a.branch_id and b.is_active
    join public.profiles p on p.user_id = a.assigned_to and p.company_id = b.company_id
    join auth.users u on u.id = p.user_id and (u.banned_until is null or u.banned_until <= now())
    join public.user_roles r on r.user_id = p.user_id and r.company_id = b.company_id
      and (r.role in ('admin', 'co_admin') or r.role not in ('call_center', 'inversionista')
        and exists (select from public.user_branches s where s.user_id = p.user_id and s.branch_id = b.id))
    cross join lateral (select privado.jornada(b.id) as hoy) d
    where a.recurring_days is not null and a.status not in ('completed', 'cancelled') and a.due_date <= d.hoy
      and (empresa is null or b.company_id = empresa)
    order by a.id
    for no key update of a
  ), dadas as (
    insert into public.checklist_assignments
      (branch_id, template_id, assigned_to, assigned_by, due_date, due_time, pattern_id)
    select a.branch_id, a.template_id, a.assigned_to, a.assigned_by, tocan.hoy, a.due_time, a.id
    from tocan join public.checklist_assignments a using (id)
    where to_char(tocan.hoy, 'FMday') = any (a.recurring_days)
    -- Somebody else may be at it, such as the administrator who has just added the pattern.
    on conflict (pattern_id, due_date) do nothing
  )
  update public.checklist_assignments a
  set due_date = (select min(tocan.hoy + n) from generate_series(1, 7) n
    where to_char(tocan.hoy + n, 'FMday') = any (a.recurring_days))
  from tocan where a.id = tocan.id
$$;

-- What a line of the payroll or of the fixed costs came to until it was changed, in the order of `anteriores`. What a change made
-- a third or three times as much was a typo and no raise: it was never owed, and its days cost what the next ones do. Unless
-- somebody was paid just that. Compared one by one: after some years of inflation every honest rent is three times the first.
-- Where the amount has stayed, and it is only paid more rarely, payments tell nothing. A wage was no other one then, either way: forms
-- begin with "weekly", and who is paid 12,000 a month had cost 52,000 until somebody saw it.
create or replace function privado.montos_ciertos(de_hoy numeric, cada text, anteriores jsonb, pagados numeric[], es_sueldo boolean default false)
returns table (monto numeric, frecuencia text, fin date, n integer) language sql immutable set search_path = ''
as $$
  with recursive ciertos as (
    select jsonb_array_length(anteriores) as n, null::jsonb as este, de_hoy as monto, cada as frecuencia
    union all
    select c.n - 1, e.este, case when v.cierto then e.monto else c.monto end,
      case when v.cierto then e.este ->> 'frecuencia' else c.frecuencia end
    from ciertos c
    cross join lateral (select anteriores -> c.n - 1 as este, (anteriores -> c.n - 1 ->> 'monto')::numeric as monto) e
    cross join lateral (select nullif(privado.mensualizar(e.monto, e.este ->> 'frecuencia'), 0) as era,
      nullif(privado.mensualizar(c.monto, c.frecuencia), 0) as es) m
    cross join lateral (select (m.era * 3 <= m.es or m.era >= m.es * 3) is true as lejos,
      e.monto = c.monto and e.este ->> 'frecuencia' <> c.frecuencia and (es_sueldo or m.era > m.es) as otro_ritmo) d
    cross join lateral (select e.monto is not null and case when d.otro_ritmo then not (es_sueldo or d.lejos)
      else not d.lejos or coalesce(e.monto = any (pagados), false) end as cierto) v
    where c.n > 0
  )
  -- While a line rested it came to nothing.
  select case when c.este ->> 'monto' is not null then c.monto end, c.frecuencia, (c.este ->> 'hasta')::date, c.n
  from ciertos c where c.este is not null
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
      n.is_active, n.created_at, (select min(p.fecha) from public.pagos_nomina p where p.payroll_id = n.id) as primer_pago,
      case when n.montos_anteriores <> '[]' then array(select p.monto from public.pagos_nomina p where p.payroll_id = n.id) end as pagados
    from public.payroll n where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.is_active, f.created_at,
      (select min(p.fecha) from public.pagos_fijos p where p.fixed_expense_id = f.id),
      case when f.montos_anteriores <> '[]' then array(select p.monto from public.pagos_fijos p where p.fixed_expense_id = f.id) end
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
      select c.* from privado.montos_ciertos(l.monto, l.frecuencia, l.montos_anteriores, l.pagados, l.tipo = 'nomina') c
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

-- Whether nobody opens a customer's account: he has none, or a restaurant has dismissed him, where he worked with it. His next
-- account gets what he has here by his number.
create or replace function privado.sin_cuenta(cliente public.customers) returns boolean language sql stable set search_path = ''
as $$
  select cliente.user_id is null
    or exists (select from auth.users a where a.id = cliente.user_id and a.email = privado.sin_correo(a.id))
$$;

-- Gives a customer the number that he has proven to have, with all that the restaurant has known under it of late: the
-- purchases and the balance of the till, and what he ordered as a guest. Whoever knows him gives him the rest as well.
create or replace function privado.reunir_por_telefono(cliente uuid, empresa uuid, celular text, conocido boolean default false) returns void language plpgsql
set search_path = ''
as $$
declare
  anteriores uuid[];
  pedidos uuid[];
begin
  -- A till locks the orders first too, and then the number.
  pedidos = array(select o.id from (
    select x.id from public.orders x where x.id in (
      select o.id from public.customers k join public.orders o on o.customer_id = k.id
      where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k)
        and (conocido or privado.visto_hace_poco(k))
      union all
      select o.id from public.orders o
      where o.company_id = empresa and o.created_at > now() - interval '90 days' and o.source = 'web'
        and o.customer_id is null and privado.numero_buscado(o.customer_phone) = celular)
    order by x.id for no key update) o);
  perform privado.apartar_telefono(empresa, celular);
  anteriores = array(select k.id from public.customers k
    where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k) and k.id <> cliente
      and (conocido or privado.visto_hace_poco(k))
    order by k.created_at, k.id for update);
  perform from public.club_miembros m where m.customer_id = any (anteriores || cliente) order by m.customer_id for update;

  -- Numbers are given out again: whoever had this one before has to prove it anew.
  update public.customers k set telefono_verificado = false
  where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.telefono_verificado and k.id <> cliente;
  update public.customers k
  set phone = celular, cumple = coalesce(k.cumple, v.cumple),
    notes = privado.recortar(concat_ws(' · ', k.notes, v.notas)), created_at = least(k.created_at, v.desde),
    -- Whoever wanted no promotions at the till goes on getting none, unless he has said otherwise as he signed up just now.
    acepta_promos = case when v.se_nego and k.cuenta_desde is distinct from now() then false else k.acepta_promos end
  from (select max(x.cumple) as cumple, string_agg(x.notes, ' · ') as notas, min(x.created_at) as desde,
      bool_or(not x.acepta_promos) as se_nego
    from public.customers x where x.id = any (anteriores)) v
  where k.id = cliente;
  -- By itself, since a number that changes counts as unproven.
  update public.customers k set telefono_verificado = true where k.id = cliente;

  -- Only now may the orders be his.
  update public.orders o set customer_id = cliente where o.id = any (pedidos);
  update public.customer_addresses a set customer_id = cliente, is_default = false where a.customer_id = any (anteriores);
  update public.club_movimientos v set customer_id = cliente where v.customer_id = any (anteriores);
  update public.pagos_web w set customer_id = cliente where w.customer_id = any (anteriores);
  update public.club_miembros m set customer_id = cliente
  where not exists (select from public.club_miembros x where x.customer_id = cliente) and m.customer_id = (
    select x.customer_id from public.club_miembros x where x.customer_id = any (anteriores)
    order by x.created_at, x.customer_id limit 1);
  delete from public.customers k where k.id = any (anteriores);
end $$;

-- How far an order is for whoever waits for it; 'pagado' says that he has it. That somebody paid does not: many counters
-- charge first, and drivers bring the money hours later. A delivery ends with its driver's word. What is picked up is handed
-- over by the till, which is seen from its being charged when it was ready; the same is believed of kitchens that never say
-- what is ready. Nobody waits for hours, whatever was forgotten to be said.
create or replace function privado.estado_para_cliente(o public.orders) returns text language plpgsql stable set search_path = ''
as $$
declare
  listo timestamptz;
begin
  if o.status <> 'cancelado' and exists (select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered') then
    return 'pagado';
  elsif o.status <> 'pagado' or o.order_type = 'dine_in' or greatest(o.paid_at, o.promised_at) < now() - interval '3 hours' then
    return o.status;
  end if;
  listo = privado.listo_en(o.id);
  return case
    when o.order_type = 'pickup' and (listo <= o.paid_at or listo is null and not privado.cocina_termina(o.branch_id)) then 'pagado'
    when listo is null then 'preparando'
    else 'preparado' end;
end $$;

-- What the phones of whoever ordered are told when the food is ready, once. Null: it is not, or nobody would hear of it.
create or replace function public.aviso_de_listo(p_order uuid) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  pedido public.orders;
  telefonos jsonb;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.status <> 'cancelado' and o.order_type <> 'dine_in' and privado.estado_para_cliente(o) = 'preparado'
    -- Cooks mark it when they find the time: its driver may be at the door by then.
    and not privado.ya_salio(o.id);
  telefonos = (select jsonb_agg(t.token) from (
    select d.token from public.customers k
    join public.device_tokens d on d.customer_id = k.id and d.company_id = k.company_id and d.enabled
    where k.id = pedido.customer_id and privado.es_de_su_cuenta(pedido, k) order by d.created_at desc limit 5) t);
  if telefonos is null or not privado.contar_intento('aviso de listo ' || p_order, 1, interval '1 day') then
    return null;
  end if;
  return jsonb_build_object('titulo', 'Tu pedido está listo', 'texto', case pedido.order_type
      when 'delivery' then 'Sale hacia ti en cuanto lo tome el repartidor.'
      else 'Pasa por él a ' || (select b.name from public.branches b where b.id = pedido.branch_id) end,
    'ruta', '/pedido/' || p_order, 'clave', 'listo-' || p_order, 'tokens', telefonos);
end $$;

-- The purchases and the balance of the till that an account's number has, and which nothing proves to be the account's: who has
-- a number today may not be who had it months ago.
create or replace function privado.en_caja_con_su_numero(cuenta public.customers) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', min(k.name), 'saldo', coalesce(sum(v.monto), 0),
    'puede_verificar', privado.verifica_telefonos(cuenta.company_id))
  from privado.telefono_nacional(cuenta.company_id, cuenta.phone) celular
  join public.customers k on k.company_id = cuenta.company_id and privado.numero_buscado(k.phone) = celular and k.id <> cuenta.id
    and privado.sin_cuenta(k)
  left join public.club_movimientos v on v.customer_id = k.id
  where cuenta.user_id is not null and privado.es_telefono(cuenta.company_id, celular)
    and not exists (select from public.customers x where x.company_id = cuenta.company_id and x.telefono_verificado
      and x.id <> cuenta.id and privado.numero_buscado(x.phone) = celular and not privado.sin_cuenta(x))
  having count(*) > 0
$$;

-- Finds a customer by mobile number or by the code on the card. Whose an order is already, its account tells (p_customer): the
-- number may be another one's, too.
create or replace function public.club_buscar(p_dato text, p_customer uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  -- Of a number that says its country nothing is dropped.
  dato text := case when p_dato ~ '^\s*\+' then privado.telefono_nacional(empresa, p_dato)
    else regexp_replace(upper(p_dato), '[^A-Z0-9]', '', 'g') end;
  es_tarjeta boolean := p_customer is null and dato ~ '^(CL|QX)[0-9]{8}$';
  -- Midnight comes to the branches of one restaurant at different times, and ends no dinner.
  caja uuid := (select s.branch_id from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.status = 'open' order by s.opened_at desc limit 1);
  cliente public.customers;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if p_customer is not null then
    perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  elsif not es_tarjeta and (dato !~ '^\+?[0-9]+$' or not privado.es_telefono(empresa, dato)) then
    raise exception 'Escribe un celular a % dígitos o el código de la tarjeta', privado.largo_telefono(empresa);
  end if;
  select * into cliente from public.customers k
  where k.company_id = empresa and k.id = case when p_customer is not null then p_customer when es_tarjeta
    then (select m.customer_id from public.club_miembros m
      where m.company_id = empresa and m.codigo = left(dato, 2) || '-' || substr(dato, 3, 4) || '-' || right(dato, 4))
    else privado.cliente_de_telefono(empresa, dato) end;
  return privado.club_ficha(empresa, cliente.id, coalesce(privado.jornada(caja), privado.hoy(empresa)))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', p_customer is null and not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato
          and not k.telefono_verificado and not privado.sin_cuenta(k)),
      'en_caja', privado.en_caja_con_su_numero(cliente), 'con_cuenta', cliente.user_id is not null,
      'nombre', cliente.name,
      'bono_bienvenida', (select c.bono_bienvenida from public.club_config c where c.company_id = empresa
        and privado.club_da_bono(empresa, cliente.id, coalesce(cliente.phone, dato))),
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

-- Whoever writes his own number on strangers' purchases earns by all of them, at the till, by phone and with an account on the site
-- alike. So the managers hear, once a month for each customer, of a fourth purchase within a day. Who pays by card on the site buys
-- for himself.
create or replace function privado.vigilar_compras(socio uuid, pedido uuid) returns void language sql set search_path = ''
as $$
  select privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'compras_de', socio),
    format('%s lleva %s compras en un día%s', (select k.name from public.customers k where k.id = socio), c.cuantas,
      ', pedidas a nombre de ' || c.nombres))
  from public.orders o
  cross join lateral (
    select count(distinct v.paid_at) as cuantas, left(string_agg(distinct v.customer_name, ', '), 300) as nombres
    from public.orders v where v.customer_id = socio and v.status = 'pagado' and not v.paid_online
      and v.paid_at > now() - interval '1 day') c
  -- Every charge of a member comes by here, and the notes of all the years are only looked at for a fourth purchase.
  where o.id = pedido and case when c.cuantas > 3 then not exists (select from public.conflictos_sync n
    where n.tipo = 'club' and n.payload ->> 'compras_de' = socio::text and n.created_at > now() - interval '30 days') end
$$;

-- Since when orders from outside wait that no screen of the kitchen has shown: it has no network, or its screens are off, and
-- their guests wait for nothing. Where tickets are printed, the site pauses by itself; a kitchen without screens leaves every
-- order so.
create or replace function public.pedidos_sin_ver(p_branch uuid) returns table (desde timestamptz) language sql stable security definer
set search_path = ''
as $$
  select o.created_at from public.orders o join privado.business_settings a using (branch_id)
  where o.branch_id = p_branch and p_branch = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin')
    and o.status = 'pendiente' and (o.source = 'web' or o.is_call_center) and not privado.por_confirmar(o)
    and o.created_at between now() - interval '12 hours' and now() - interval '5 minutes'
    and a.usa_comandera is not true and privado.cocina_termina(p_branch)
  order by o.created_at
$$;

-- When the kitchen had finished the last line of an order, or of one of its rounds; null while something is still to be made.
-- What no kitchen makes holds nothing up, unless there is nothing else.
create or replace function privado.listo_en(pedido uuid, ronda uuid default null) returns timestamptz language sql stable
set search_path = ''
as $$
  select case when coalesce(bool_and(l.salio is not null) filter (where l.se_prepara), bool_and(l.salio is not null))
    then coalesce(max(l.salio) filter (where l.se_prepara), max(l.salio)) end
  from public.order_items i
  cross join lateral (select coalesce(
    (select t.crossed_at from public.kitchen_crossed_items t where t.order_item_id = i.id),
    (select min(c.completed_at) from public.kitchen_completed_batches c
      where c.batch_id = coalesce(i.batch_id::text, 'legacy-' || i.order_id) and c.branch_id = i.branch_id)) as salio,
    privado.se_prepara(i.product_id, i.branch_id) as se_prepara
    -- Asked once for a line, or the database does it wherever the answer stands above.
    offset 0) l
  where i.order_id = pedido and (ronda is null or i.batch_id = ronda)
$$;

-- The rounds that the kitchen has finished since then, for whoever takes them to their place: those that are paid, too.
create or replace function public.rondas_listas(p_branch uuid, p_desde timestamptz)
returns table (
  ronda uuid, lista_en timestamptz, is_takeaway boolean, order_type text, table_number integer, order_number text)
language sql stable security definer set search_path = ''
as $$
  select coalesce(r.batch_id, o.id), l.listo, o.is_takeaway, o.order_type, m.table_number, o.order_number
  from (
    select i.order_id, i.batch_id from public.kitchen_crossed_items t join public.order_items i on i.id = t.order_item_id
    where t.branch_id = p_branch and t.crossed_at > p_desde
    union
    select i.order_id, i.batch_id from public.kitchen_completed_batches c join public.order_items i on i.batch_id =
      case when c.batch_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then c.batch_id::uuid end
    where c.branch_id = p_branch and c.completed_at > p_desde
    -- Rounds are asked about below, not each of their lines.
    offset 0
  ) r
  join public.orders o on o.id = r.order_id and o.branch_id = p_branch and o.status <> 'cancelado'
  left join public.restaurant_tables m on m.id = o.table_id
  cross join lateral (select privado.listo_en(r.order_id, r.batch_id) as listo offset 0) l
  where l.listo > p_desde and p_branch = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
  order by l.listo
$$;

-- Every station calls this for every new order that it shows. On the wall of a kitchen that has gone home it shows, too, what was
-- paid too late: its guest is told to call as long as nobody has promised him his meal.
create or replace function public.kds_marcar_preparando(p_order uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  update public.orders o set status = 'preparando'
  where o.id = p_order and o.status = 'pendiente' and not privado.por_confirmar(o)
    and o.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos());
end $$;

-- When somebody was last there. A till stays signed in for months: its session is renewed each hour.
create or replace function privado.ultimo_acceso(cuenta uuid) returns timestamptz language sql stable set search_path = ''
as $$
  select greatest(a.last_sign_in_at, (select max(s.refreshed_at) from auth.sessions s where s.user_id = a.id))
  from auth.users a where a.id = cuenta
$$;

-- What somebody would leave behind who gives up these branches, and whose role is this one from now on (null: he leaves):
-- what nobody else can finish, what goes on costing, and what opens doors to whoever knows it. Null when there is nothing.
create or replace function privado.lo_que_deja(persona uuid, papel text, deja uuid[] default '{}') returns jsonb
language sql stable security definer set search_path = ''
as $$
  with antes as (
    select p.company_id, r.role from public.profiles p join public.user_roles r using (user_id, company_id) where p.user_id = persona
  ), casas as (
    select b.id, b.name, b.is_active, s.estaba, coalesce(papel in ('admin', 'co_admin')
      or papel is not null and s.ligado and b.id <> all (deja), false) as sigue
    from antes a join public.branches b using (company_id)
    cross join lateral (select l.ligado, l.ligado or a.role in ('admin', 'co_admin') as estaba
      from (select exists (select from public.user_branches u where u.user_id = persona and u.branch_id = b.id) as ligado) l) s
  ), cosas as (
    select 1 as orden, 'caja' as que, 'Su caja sigue abierta en ' || string_agg(distinct b.name, ', ') as dice
    from casas b join public.cash_register_sessions c on c.branch_id = b.id and c.user_id = persona and c.status = 'open'
    where not (b.sigue and papel in ('admin', 'co_admin', 'cajero'))
    union all
    select 2, 'entrega', 'Entregas que tiene sin terminar: ' || nullif(count(*), 0)
    from casas b join public.delivery_assignments e on e.branch_id = b.id and e.driver_id = persona and e.status in ('assigned', 'en_route')
      and privado.sigue_en_camino(e)
    where not (b.sigue and papel = 'repartidor')
    union all
    select 3, 'nomina', 'Su nómina sigue corriendo en ' || string_agg(distinct b.name, ', ')
    from casas b join public.payroll n on n.branch_id = b.id and n.user_id = persona and n.is_active
    where b.is_active and (papel is null or b.id = any (deja))
    union all
    select 4, 'checklist', 'Nadie más tiene estos checklists: ' || string_agg(distinct t.name, ', ')
    from casas b join public.checklist_assignments c on c.branch_id = b.id and c.assigned_to = persona
      and c.recurring_days is not null and c.status not in ('completed', 'cancelled')
    join public.checklist_templates t on t.id = c.template_id
    -- In some posts nobody has a screen for them.
    where b.is_active and (not b.sigue or papel in ('call_center', 'inversionista'))
    union all
    select 5, 'pin', 'Conoce el PIN de cancelación de ' || string_agg(b.name, ', ' order by b.name)
    from antes a join casas b on b.is_active and b.estaba and a.role in ('admin', 'co_admin', 'encargado')
    join privado.pines_cancelacion p on p.branch_id = b.id
    where not (b.sigue and papel in ('admin', 'co_admin', 'encargado'))
    union all
    select 6, i.provider, case i.provider when 'api_key' then 'Puede tener la llave para otros sistemas, que lee todas las ventas'
      else 'Puede conocer el código de la cocina, que muestra los pedidos con nombres y direcciones' end
    from antes a join public.company_integrations i on i.company_id = a.company_id and i.enabled
    where i.provider = 'kitchen' and papel is null
      or i.provider = 'api_key' and a.role in ('admin', 'co_admin') and (papel in ('admin', 'co_admin')) is not true
  )
  select jsonb_agg(jsonb_build_object('que', que, 'dice', dice) order by orden, que) from cosas where dice is not null
$$;

-- Whether one more address may be given to somebody of the team today. Each may be an account with a password to work out, and
-- tells whether it had one: anybody opens a restaurant to ask.
create or replace function privado.contar_direccion_de_equipo(empresa uuid) returns boolean language sql set search_path = ''
as $$
  select privado.contar_intento('altas de ' || empresa, 200, interval '1 day')
    and privado.cabe_de_nueva('altas', empresa, 25, 1000)
$$;

-- Whether the caller may add somebody to a branch. Gives the restaurant.
create or replace function public.equipo_permitir_alta(p_branch uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin();
begin
  perform privado.exigir_vigente(empresa);
  if not (p_branch is null or p_branch = any (privado.sucursales())) then
    raise exception 'Esa sucursal no existe';
  end if;
  if not privado.contar_direccion_de_equipo(empresa) then
    raise exception 'Ya agregaste a muchas personas hoy. Sigue mañana.';
  end if;
  return empresa;
end $$;

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create or replace function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean,
  p_visto text default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() and p_role <> privado.rol() then
    raise exception 'No puedes cambiar tu propio rol';
  end if;
  -- Both addresses are asked there: whoever finds his session open would else take the account for good.
  if p_user = auth.uid() and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) then
    raise exception 'Tu propio correo y tu contraseña los cambias desde tu cuenta. Recarga la página.';
  end if;
  -- The address and the password open the whole account, with what it ordered elsewhere and where it lives. Once its
  -- person has come in by a mail it is nobody else's.
  if p_user <> auth.uid()
    and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user))
    and (exists (select from public.customers c where c.user_id = p_user and c.company_id <> empresa)
      or exists (select from public.platform_admins a where a.user_id = p_user)
      or exists (select from auth.users a where a.id = p_user and not a.raw_app_meta_data ? 'clave_ajena'))
  then
    raise exception 'El correo y la contraseña de esta cuenta solo los cambia su dueño, con “¿Olvidaste tu contraseña?”';
  end if;
  -- Null keeps the address, and "null and not …" would count it all the same: every edit of a name or a role.
  if (lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) is true
    and not privado.contar_direccion_de_equipo(empresa)
  then
    raise exception 'Ya cambiaste muchos correos hoy. Sigue mañana.';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  return empresa;
end $$;

-- When the people of the team were last there, and who is shut out.
create or replace function public.usuarios_estado() returns table (user_id uuid, ultimo_acceso timestamptz, desactivado boolean)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, privado.ultimo_acceso(a.id), coalesce(a.banned_until > now(), false)
  from public.profiles p
  join auth.users a on a.id = p.user_id
  where p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and p.user_id not in (select privado.pantallas())
$$;

-- Ends a line of the payroll or of the fixed costs: what it came to until today stays owed. One of today that nobody has paid
-- was a slip, and goes; so does an older one of which somebody says so, like a rent in the books of another branch.
create or replace function public.terminar_recurrente(p_id uuid, p_fue_error boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  linea record;
begin
  select * into linea from (
    select n.branch_id, n.company_id, n.created_at from public.payroll n where n.id = p_id
    union all select f.branch_id, f.company_id, f.created_at from public.fixed_expenses f where f.id = p_id) l
  where l.company_id = privado.empresa();
  if not found then
    -- It went with the same press, whose answer got lost.
    perform privado.exigir_personal('admin', 'co_admin');
    return;
  end if;
  perform privado.exigir(linea.branch_id, 'admin', 'co_admin');
  if p_fue_error and (exists (select from public.pagos_nomina p where p.payroll_id = p_id)
    or exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id))
  then
    raise exception 'Tiene pagos registrados. Si también fueron un error, bórralos primero.';
  end if;
  if p_fue_error or
    (linea.created_at at time zone privado.zona(linea.company_id, linea.branch_id))::date = privado.hoy(linea.company_id, linea.branch_id)
  then
    delete from public.payroll n where n.id = p_id and not exists (select from public.pagos_nomina p where p.payroll_id = p_id);
    delete from public.fixed_expenses f where f.id = p_id
      and not exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id);
  end if;
  update public.payroll n set is_active = false where n.id = p_id;
  update public.fixed_expenses f set is_active = false where f.id = p_id;
end $$;

-- What has been written down for the same amount as an expense, and where: one bill may be somebody else's expense of that day, a wage,
-- a fixed cost, the warehouse's or one of the whole restaurant, and would count twice. Everybody hears of what he may read; without a
-- branch, of all. Vegetables are bought for all kinds of amounts, and by a warehouse so often that a month has some round sum twice.
create or replace function public.mismo_monto(p_branch uuid, p_fecha date, p_monto numeric, p_categoria text default null)
returns table (nombre text, lugar text) language sql stable set search_path = ''
as $$
  with mes as (select date_trunc('month', p_fecha)::date as empieza, (date_trunc('month', p_fecha) + interval '1 month')::date as fin)
  (select concat_ws(' · ', g.name, nullif(g.supplier, g.name)), null from public.expenses g
    where (g.branch_id = p_branch or p_branch is null) and g.expense_date = p_fecha and g.amount = p_monto
    order by g.created_at limit 5)
  union all
  select concat('Compra ', c.folio, ' · ' || s.name), 'bodega'
  from public.bodega_compras c left join public.suppliers s on s.id = c.supplier_id
  where c.fecha between p_fecha - 3 and p_fecha + 3 and c.total = p_monto
  union all
  select distinct r.nombre, r.lugar from (
    select f.name as nombre, 'Gastos Fijos' as lugar from public.fixed_expenses f
    where (f.branch_id = p_branch or p_branch is null) and f.is_active and f.amount = p_monto
    union all
    -- Electricity is another amount each month.
    select p.concepto, 'Gastos Fijos' from mes join public.pagos_fijos p on p.fecha >= mes.empieza and p.fecha < mes.fin
    where (p.branch_id = p_branch or p_branch is null) and p.monto = p_monto
    union all
    -- No card pays a wage, so nobody who asks about a charge of one hears of any.
    select coalesce(u.full_name, 'Un sueldo'), 'Nóminas' from public.payroll n left join public.profiles u on u.user_id = n.user_id
    where n.branch_id = p_branch and n.is_active and n.salary = p_monto
    union all
    select c.concepto, 'Costos centrales' from mes join public.costos_centrales c
      on c.fecha >= mes.empieza and c.fecha < mes.fin and c.monto = p_monto
  ) r where p_categoria is distinct from 'ingredients'
$$;

-- What a receipt brings enters the stock, unless the branch has counted it since the expense was written down: it stood on the
-- shelf. Gives the moment from which on the stock has it; by the expense's own, that count says nothing of the line's unit.
create or replace function privado.entrar_compra(gasto public.expenses, insumo uuid, cuanto numeric) returns timestamptz language plpgsql
set search_path = ''
as $$
begin
  if privado.contado_desde(gasto.branch_id, insumo, gasto.created_at) then
    return gasto.created_at;
  end if;
  perform privado.mover_existencia(gasto.branch_id, insumo, cuanto, 'entrada', 'Compra: ' || gasto.name);
  return now();
end $$;

-- Stores the lines that were read from an expense's receipt. Those that are known enter the stock at once, the others wait
-- for somebody, with a proposal. So does a known one of which there is ten times as much as before, or at another price: what
-- stands on a piece of paper anybody may have written. So does one that would cost nothing like its ingredient: twelve litres were
-- taken for millilitres, and somebody has put the cost right since. A receipt that is read again replaces its lines as long as none has been resolved.
-- Called by the function that reads receipts, for the service alone.
create or replace function public.desglosar_gasto(p_expense uuid, p_proveedor text, p_partidas jsonb) returns void language plpgsql
set search_path = ''
as $$
declare
  gasto public.expenses;
  partida record;
begin
  select * into gasto from public.expenses g where g.id = p_expense for no key update;
  if not found or exists (
    select from public.expense_items i where i.expense_id = p_expense and i.status <> 'pendiente')
  then
    return;
  end if;
  gasto.supplier = coalesce(nullif(btrim(gasto.supplier), ''), nullif(btrim(p_proveedor), ''));
  update public.expenses set supplier = gasto.supplier where id = p_expense;
  delete from public.expense_items where expense_id = p_expense;

  insert into public.expense_items (company_id, expense_id, line_no, description, quantity, unit, amount, status,
    ingredient_id, stock_quantity, aplicado_at, suggestion)
  select gasto.company_id, p_expense, p.lugar, p.descripcion, p.cantidad, p.unidad, p.importe,
    case when antes.descartada then 'ignorado' when entra.cantidad > 0 then 'aplicado' else 'pendiente' end,
    case when entra.cantidad > 0 then antes.ingredient_id end,
    entra.cantidad, case when entra.cantidad > 0 then now() end,
    case when antes.descartada is not true and entra.cantidad is null then jsonb_strip_nulls(jsonb_build_object(
      'ingrediente', parecido.name,
      'nombre_sugerido', p.descripcion,
      'unidad_sugerida', (privado.medida(p.unidad)).base,
      'cantidad_inventario', privado.convertir(p.cantidad, p.unidad,
        coalesce(parecido.unit, (privado.medida(p.unidad)).base)),
      'nota', case when antes.ingredient_id is not null and p.cantidad is not null then
        format('La vez pasada fueron %s: revisa la cantidad', concat_ws(' ', trim_scale(antes.cantidad), p.unidad)) end)) end
  from (
    select r.lugar, left(btrim(r.descripcion), 300) as descripcion, left(btrim(r.unidad), 40) as unidad, r.importe,
      case when r.cantidad between 0.0001 and 999999 then r.cantidad end as cantidad
    from (
      select e.lugar, e.partida ->> 'descripcion' as descripcion, e.partida ->> 'unidad' as unidad,
        (e.partida ->> 'cantidad')::numeric as cantidad, (e.partida ->> 'importe')::numeric as importe
      from jsonb_array_elements(p_partidas) with ordinality e (partida, lugar)
    ) r
    where btrim(r.descripcion) <> '' limit 300
  ) p
  left join lateral (
    select i.ingredient_id, i.quantity as cantidad, i.stock_quantity / nullif(i.quantity, 0) as por_unidad,
      g.branch_id, i.stock_quantity, nullif(i.aplicado_at, g.created_at) as aplicado_at,
      i.amount / nullif(i.quantity, 0) as precio,
      i.status = 'ignorado' and coalesce(lead(i.status) over orden = 'ignorado', false) as descartada
    from public.expense_items i join public.expenses g on g.id = i.expense_id
    where i.company_id = gasto.company_id and lower(i.description) = lower(p.descripcion)
      and i.status <> 'pendiente' and lower(i.unit) is not distinct from lower(p.unidad)
      and lower(btrim(g.supplier)) = lower(gasto.supplier)
    window orden as (order by g.created_at desc, i.line_no desc)
    order by g.created_at desc, i.line_no desc limit 1
  ) antes on true
  left join lateral (
    select round(p.cantidad * antes.por_unidad, 4) as cantidad
    where antes.ingredient_id is not null and round(p.cantidad * antes.por_unidad, 4) between 0.0001 and 999999999
      and p.cantidad < 10 * antes.cantidad
      and coalesce(p.importe / p.cantidad between antes.precio / 5 and antes.precio * 5, true)
      and not exists (select from public.ingredients g where g.id = antes.ingredient_id and g.cost_per_unit > 0 and p.importe > 0
        and (p.importe / (p.cantidad * antes.por_unidad) between g.cost_per_unit / 20 and g.cost_per_unit * 20) is not true)
      and not privado.era_otra_unidad(antes.branch_id, antes.ingredient_id, antes.stock_quantity, antes.aplicado_at)
  ) entra on true
  left join lateral (
    -- "TOMATE SALADET" is more likely the ingredient "Tomate saladet" than "Tomate".
    select g.name, g.unit from public.ingredients g
    where g.company_id = gasto.company_id and g.type = 'base'
      and (g.id = antes.ingredient_id or strpos(lower(p.descripcion), lower(g.name)) > 0)
    order by g.id = antes.ingredient_id desc nulls last, length(g.name) desc, g.id limit 1
  ) parecido on true;

  for partida in
    select i.id, i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = p_expense and i.status = 'aplicado' order by i.ingredient_id, i.line_no
  loop
    update public.expense_items
    set aplicado_at = privado.entrar_compra(gasto, partida.ingredient_id, partida.stock_quantity) where id = partida.id;
  end loop;
end $$;

-- Takes back what lines of a receipt had brought into the stock, except of what was counted since.
create or replace function privado.devolver_partidas(gasto public.expenses, partidas uuid[], nota text) returns void language plpgsql
set search_path = ''
as $$
declare
  partida record;
  aprendidos uuid[];
begin
  perform privado.apartar_insumos(gasto.branch_id, array(
    select i.ingredient_id from public.expense_items i where i.id = any (partidas) and i.status = 'aplicado'));
  -- What an ingredient cost by this purchase alone is what it cost by the last other one: it may have been a typo.
  with olvidados as (
    update public.ingredients g set cost_per_unit = (
      select o.amount / o.stock_quantity from public.expense_items o
      where o.ingredient_id = g.id and o.status = 'aplicado' and o.amount > 0 and o.id <> all (partidas)
      order by o.aplicado_at desc nulls last limit 1)
    from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id = g.id and i.amount > 0
      and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
    returning g.id
  )
  select array_agg(id) into aprendidos from olvidados;
  if aprendidos is not null then
    perform privado.llevar_costos(null, aprendidos);
  end if;
  for partida in
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id is not null and i.stock_quantity > 0
      and not privado.contado_desde(gasto.branch_id, i.ingredient_id, coalesce(i.aplicado_at, gasto.created_at))
    order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(gasto.branch_id, partida.ingredient_id, -partida.stock_quantity, 'salida',
      nota || gasto.name);
  end loop;
end $$;

-- Not when the restaurant itself is deleted, and its expenses with it.
create or replace function privado.devolver_compra() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.devolver_partidas(old, array(select i.id from public.expense_items i where i.expense_id = old.id),
    'Compra eliminada: ');
  return old;
end $$;

-- Enters a line of a receipt into the stock of the expense's branch. Whoever got no answer and asks again gets the same;
-- somebody else would believe that it had entered twice.
create or replace function public.aplicar_partida_gasto(p_company uuid, p_item uuid, p_qty numeric, p_ingredient uuid default null,
  p_nuevo_nombre text default null, p_nueva_unidad text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
  partida public.expense_items;
  insumo public.ingredients;
  cuanto numeric := privado.cantidad(p_qty);
  nombre text := btrim(p_nuevo_nombre);
  creado boolean := false;
begin
  -- Meanwhile nobody deletes the expense or reads its receipt again: what entered by this line would stay for good.
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = p_company and p_company = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  select * into partida from public.expense_items i where i.id = p_item for no key update;
  if partida.status is distinct from 'pendiente' then
    select * into insumo from public.ingredients g where g.id = partida.ingredient_id;
    if partida.stock_quantity = cuanto and partida.aplicado_por = auth.uid()
      and (insumo.id = p_ingredient or p_ingredient is null and lower(insumo.name) = lower(nombre))
    then
      return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit,
        'creado', p_ingredient is null, 'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
    end if;
    raise exception 'Esta partida ya se resolvió';
  end if;

  if p_ingredient is not null then
    perform privado.exigir_insumos(array[p_ingredient]);
    select * into insumo from public.ingredients g where g.id = p_ingredient;
  else
    if coalesce(nombre, '') = '' then
      raise exception 'Escribe el nombre del insumo';
    end if;
    if (p_nueva_unidad in ('g', 'ml', 'pza')) is not true then
      raise exception 'Elige la unidad del insumo';
    end if;
    -- Two lines of one receipt may name the same new ingredient.
    perform pg_advisory_xact_lock(hashtextextended('insumo ' || p_company || lower(nombre), 0));
    select * into insumo from public.ingredients g
    where g.company_id = p_company and lower(g.name) = lower(nombre) and g.unit = p_nueva_unidad limit 1;
    if not found then
      insert into public.ingredients (company_id, name, unit) values (p_company, nombre, p_nueva_unidad) returning * into insumo;
      creado = true;
    end if;
  end if;

  perform privado.apartar_insumos(gasto.branch_id, array[insumo.id]);
  -- An ingredient without a cost makes every dish look as if it were all profit.
  update public.ingredients g set cost_per_unit = partida.amount / cuanto
  where g.id = insumo.id and partida.amount > 0 and (g.cost_per_unit is null
    -- Or was worked out from a purchase that had entered as too little, as a count has found.
    or partida.amount / cuanto < g.cost_per_unit and exists (select from public.expense_items i join public.expenses e on e.id = i.expense_id
      where i.ingredient_id = g.id and i.status = 'aplicado' and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
        and privado.era_otra_unidad(e.branch_id, g.id, i.stock_quantity, nullif(i.aplicado_at, e.created_at))));
  if found then
    perform privado.llevar_costos(null, array[insumo.id]);
  end if;
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto,
    aplicado_at = privado.entrar_compra(gasto, insumo.id, cuanto), aplicado_por = auth.uid()
  where id = p_item returning * into partida;
  return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado,
    'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
end $$;

-- Takes back how a line was resolved and asks about it again. All later purchases of the same would go the same wrong way, and
-- only without their expenses would that be forgotten.
create or replace function public.reabrir_partida_gasto(p_item uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
begin
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  perform privado.devolver_partidas(gasto, array[p_item], 'Compra corregida: ');
  update public.expense_items i
  set status = 'pendiente', ingredient_id = null, stock_quantity = null, aplicado_at = null, aplicado_por = null,
    suggestion = coalesce(i.suggestion, '{}') || jsonb_strip_nulls(jsonb_build_object('cantidad_inventario', i.stock_quantity,
      'ingrediente', (select g.name from public.ingredients g where g.id = i.ingredient_id)))
  where i.id = p_item and i.status <> 'pendiente';
end $$;

-- A printer as the client's forms have read it: without a kind there is only the paper.
create or replace function privado.impresora(tipo text, host text, puerto integer, nombre text, ancho integer) returns jsonb
language sql immutable set search_path = ''
as $$
  select jsonb_strip_nulls(jsonb_build_object('tipo', tipo, 'host', case tipo when 'red' then host end,
    'puerto', case tipo when 'red' then coalesce(puerto, 9100) end, 'nombre', case tipo when 'local' then nombre end,
    'anchoMm', case ancho when 58 then 58 else 80 end))
$$;

-- What is null of the first two stays as it is: without the paper's width the whole printer. `p_leida` is the printer that a
-- form has read, here and below.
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
  perform from privado.business_settings s where s.branch_id = p_branch for no key update;
  perform privado.exigir_lo_leido(p_leida, privado.impresora(s.comandera_tipo, s.comandera_host, s.comandera_puerto,
    s.comandera_nombre, s.comandera_ancho_mm), privado.impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm))
  from privado.business_settings s where s.branch_id = p_branch;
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
  perform from public.work_areas a where a.id = p_area for no key update;
  perform privado.exigir_lo_leido(p_leida, privado.impresora(a.impresora_tipo, a.impresora_host, a.impresora_puerto,
    a.impresora_nombre, a.impresora_ancho_mm), privado.impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm))
  from public.work_areas a where a.id = p_area;
  update public.work_areas set impresora_tipo = p_tipo, impresora_host = p_host, impresora_puerto = p_puerto,
    impresora_nombre = p_nombre, impresora_ancho_mm = p_ancho_mm
  where id = p_area;
end $$;

-- Stock, minimums, recipes and transfers are in the ingredient's unit. Another one would turn 20,000 g into 20,000 kg.
-- It runs after the write, when the policies have spoken.
create or replace function privado.rechazar_otra_unidad() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.branch_stock s
      where s.ingredient_id = new.id and (s.current_stock <> 0 or s.min_stock_alert <> 0))
    or exists (select from public.bodega_stock s where s.ingredient_id = new.id and (s.cantidad <> 0 or s.minimo <> 0))
    or exists (select from public.product_recipes r where r.ingredient_id = new.id)
    or exists (select from privado.preparaciones p where p.insumo = new.id)
    or exists (select from public.traspaso_items i join public.traspasos t on t.id = i.traspaso_id
      where i.ingredient_id = new.id and t.estado not in ('recibido', 'cancelado'))
  then
    raise exception '"%" ya tiene existencias, mínimos o recetas en %. Para contar en % da de alta otro.',
      new.name, old.unit, new.unit;
  end if;
  -- The next receipt enters as much as the last one did: 5 kg would be 5,000.
  update public.expense_items i set stock_quantity = nullif(privado.convertir(i.stock_quantity, old.unit, new.unit), 0)
  where i.ingredient_id = new.id and i.status = 'aplicado';
  return null;
end $$;

-- The one way in which the warehouse's stock changes: together with its line in the ledger. It never falls below
-- nothing. What comes in at a cost changes the average by its share; nothing is known of what came in without one.
create or replace function privado.mover_bodega(bodega uuid, insumo uuid, cambio numeric, tipo text, notas text,
  costo numeric default null) returns void language plpgsql set search_path = ''
as $$
declare
  existencia numeric;
begin
  insert into public.bodega_stock as s (bodega_id, ingredient_id, cantidad, costo_promedio)
  values (bodega, insumo, cambio, coalesce(costo, 0))
  on conflict (bodega_id, ingredient_id) do update set
    cantidad = s.cantidad + cambio,
    costo_promedio = case when costo is null then s.costo_promedio when s.cantidad <= 0 or s.costo_promedio = 0 then costo
      else (s.cantidad * s.costo_promedio + cambio * costo) / (s.cantidad + cambio) end
  returning cantidad into existencia;
  if existencia < 0 then
    raise exception 'En bodega no hay suficiente: %', (select g.name from public.ingredients g where g.id = insumo);
  end if;
  insert into public.bodega_movimientos (bodega_id, ingredient_id, tipo, cantidad, existencia_despues, notas)
  values (bodega, insumo, tipo, cambio, existencia, notas);
end $$;

-- Ingredients with all that kitchens make of them.
create or replace function privado.con_lo_hecho(insumos uuid[]) returns uuid[] language sql stable set search_path = ''
as $$
  with recursive derivados as (
    select unnest(insumos) as id
    union
    select p.resultado from derivados d join privado.preparaciones p on p.insumo = d.id
    where p.resultado is not null
  )
  select array_agg(id) from derivados
$$;

-- Locks what a purchase moves and whose costs it changes, as sales do: by their ids, the stock of each before the ingredient.
create or replace function privado.apartar_insumos(sucursal uuid, insumos uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  insumo uuid;
begin
  for insumo in select id from unnest(privado.con_lo_hecho(insumos)) id order by id loop
    perform from public.branch_stock s where s.branch_id = sucursal and s.ingredient_id = insumo for no key update;
    perform from public.ingredients g where g.id = insumo for no key update;
  end loop;
end $$;

-- Carries the warehouse's average over to what these ingredients cost, and on to everything that is made of them.
create or replace function privado.llevar_costos(bodega uuid, comprados uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  faltan uuid[] := privado.con_lo_hecho(comprados);
  listos uuid[];
begin
  perform from public.ingredients g where g.id = any (faltan) order by g.id for no key update;

  update public.ingredients g set cost_per_unit = s.costo_promedio from public.bodega_stock s
  where g.id = any (comprados) and s.bodega_id = bodega and s.ingredient_id = g.id and s.costo_promedio > 0;
  listos = comprados;
  loop
    faltan = array(select id from unnest(faltan) id where id <> all (listos));
    -- First the ingredients that are made of nothing whose cost is still to change.
    listos = array(select id from unnest(faltan) id where not exists (
      select from privado.preparaciones p where p.resultado = id and p.insumo = any (faltan)));
    exit when listos = '{}';
    update public.ingredients g set cost_per_unit = (
      select sum(p.cantidad * coalesce(i.cost_per_unit, 0))
      from privado.preparaciones p join public.ingredients i on i.id = p.insumo where p.resultado = g.id)
    where g.id = any (listos);
  end loop;
end $$;

-- Before somebody writes a cost down by hand: it is carried on to what is made of it, and a sale that has taken some of that
-- and waits for this ingredient would fail. Nobody knows yet which one it is.
create or replace function privado.apartar_costos() returns void language sql security definer set search_path = ''
as $$
  -- Whoever may write none down would hold up the sales all the same.
  select from public.ingredients g where g.company_id = privado.empresa() and (select privado.tiene_rol('admin', 'co_admin'))
  order by g.id for no key update
$$;

create or replace function privado.apartar_costos_escritos() returns trigger language plpgsql set search_path = ''
as $$
begin
  perform privado.apartar_costos();
  return null;
end $$;

create trigger apartar_costos before update of cost_per_unit on public.ingredients for each statement
  when (current_user = 'authenticated') execute function privado.apartar_costos_escritos();

-- Takes back a purchase that was written down wrong. Its cost would stay in the average: in what the next branches pay, and in every
-- recipe. What was counted since stays as it was counted.
create or replace function public.bodega_eliminar_compra(p_bodega uuid, p_compra uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  compra public.bodega_compras;
  renglon record;
  hay public.bodega_stock;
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
    if 'ajuste' <> all (despues) then
      if hay.cantidad < renglon.cantidad then
        raise exception 'De % ya salió una parte: registra primero la entrada correcta y luego elimina esta',
          (select g.name from public.ingredients g where g.id = renglon.insumo);
      end if;
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    -- The average is again what it was before, or what the last other purchase cost: what has left since took some of this cost along,
    -- and where the average is this very cost, none was known before.
    update public.bodega_stock s set costo_promedio = coalesce(
      case when despues = '{}' and s.cantidad > 0 and hay.costo_promedio <> round(renglon.costo / renglon.cantidad, 8)
        then greatest((hay.cantidad * hay.costo_promedio - renglon.costo) / s.cantidad, 0) end, renglon.otro, 0)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;

create or replace function public.bodega_crear_traspaso(p_bodega uuid, p_branch uuid, p_notas text, p_items jsonb,
  p_clave text default null) returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  envio public.traspasos;
  renglon record;
begin
  perform privado.exigir_bodega(p_bodega);
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_branch, p_notas, p_items)) is not null then
    return;
  end if;
  perform privado.exigir_insumos(array(
    select i.ingredient_id from jsonb_to_recordset(p_items) i (ingredient_id uuid)));
  if p_items = '[]' then
    raise exception 'Agrega al menos un insumo con cantidad.';
  end if;
  if not (select b.is_active from public.branches b where b.id = p_branch) then
    raise exception 'Esa sucursal ya cerró: nadie lo recibiría';
  end if;

  insert into public.traspasos (bodega_id, branch_id, folio, notas)
  values (p_bodega, p_branch,
    coalesce((select max(t.folio) from public.traspasos t where t.company_id = empresa), 0) + 1,
    nullif(btrim(p_notas), ''))
  returning * into envio;
  insert into public.traspaso_items (traspaso_id, ingredient_id, cantidad_enviada, costo_unitario)
  select envio.id, i.ingredient_id, privado.cantidad(i.cantidad), coalesce(s.costo_promedio, 0)
  from rows from (jsonb_to_recordset(p_items) as (ingredient_id uuid, cantidad numeric)) with ordinality
    i (ingredient_id, cantidad, n)
  left join public.bodega_stock s on s.bodega_id = p_bodega and s.ingredient_id = i.ingredient_id
  order by i.n;

  for renglon in
    select i.ingredient_id as insumo, i.cantidad_enviada as cantidad
    from public.traspaso_items i where i.traspaso_id = envio.id order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'traspaso', 'Envío #' || envio.folio);
  end loop;
end $$;

create or replace function public.traspaso_cancelar(p_traspaso uuid, p_motivo text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
begin
  perform privado.exigir_bodega((select t.bodega_id from public.traspasos t where t.id = p_traspaso));
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if envio.estado = 'recibido' then
    raise exception 'La sucursal ya recibió este envío';
  elsif envio.estado = 'cancelado' then
    -- Browsers send the same again by themselves when the answer gets lost.
    return;
  end if;
  update public.traspasos set estado = 'cancelado' where id = p_traspaso;
  for renglon in
    select i.ingredient_id as insumo, i.cantidad_enviada as cantidad, i.costo_unitario as costo
    from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(envio.bodega_id, renglon.insumo, renglon.cantidad, 'cancelacion',
      concat_ws(': ', 'Envío #' || envio.folio, nullif(btrim(p_motivo), '')), nullif(renglon.costo, 0));
  end loop;
end $$;

-- What arrived enters the branch's stock. What did not returns nowhere: it stays as a difference.
-- Its cost is what the branch has spent, also when the stock is counted again: ten times what was sent is another unit, and a
-- tenth of it has to be said twice. `p_corrige` is the administration's: a count puts the stock right, but not what the branch has
-- spent.
create or replace function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_revisado boolean default false,
  p_corrige boolean default false) returns jsonb language plpgsql security definer set search_path = ''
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
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida > 0 and i.cantidad_recibida * 10 <= i.cantidad_enviada
      and i.cantidad_recibida <> (antes ->> i.id::text)::numeric order by i.id limit 1;
    if found and p_revisado is not true then
      raise exception 'Revisa la unidad: de % se envió mucho más', raro;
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

-- A list with one of its things right before another one, or behind it. Said so, it leaves the order that somebody else makes
-- meanwhile, and twice is once. Beside what is gone it stays where it is.
create or replace function privado.mover_en_lista(lista uuid[], cosa uuid, vecina uuid, antes boolean) returns uuid[]
language sql immutable set search_path = ''
as $$
  select coalesce(resto[:lugar] || cosa || resto[lugar + 1:], lista)
  from (select array_remove(lista, cosa) as resto) r,
    lateral (select array_position(resto, vecina) - case when antes then 1 else 0 end as lugar) l
$$;

create or replace function public.mover_categoria(p_categoria uuid, p_vecina uuid, p_antes boolean) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform from public.categories c where c.company_id = empresa order by c.id for no key update;
  -- Whoever may not move it finds nothing to lock.
  perform from public.categories c where c.id = p_categoria and c.company_id = empresa for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  update public.categories c set display_order = n.lugar - 1
  from unnest(privado.mover_en_lista(
    (select array_agg(p.id order by p.display_order, p.id) from public.categories p where p.company_id = empresa),
    p_categoria, p_vecina, p_antes)) with ordinality n (id, lugar)
  where c.id = n.id and c.display_order <> n.lugar - 1;
end $$;

-- The same for the images above the site's menu.
create or replace function public.mover_banner(p_banner uuid, p_vecino uuid, p_antes boolean) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform from public.menu_banners b where b.company_id = empresa order by b.id for no key update;
  perform from public.menu_banners b where b.id = p_banner and b.company_id = empresa for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  update public.menu_banners b set sort_order = n.lugar
  from unnest(privado.mover_en_lista(
    (select array_agg(p.id order by p.sort_order, p.id) from public.menu_banners p where p.company_id = empresa),
    p_banner, p_vecino, p_antes)) with ordinality n (id, lugar)
  where b.id = n.id and b.sort_order <> n.lugar;
end $$;

-- What was changed of a promotion, with its places unless nobody has touched them: all of it, or nothing changes. A new one
-- is active at once, and without its places it would be sold as a price for nothing. Its days are a list like those above:
-- `p_dias_leidos`.
create or replace function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb,
  p_leidas jsonb default null, p_dias_leidos text[] default null) returns void language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict do nothing;
  end if;
  if p_datos ? 'valid_days' then
    perform from public.promotions p where p.id = p_promotion for no key update;
    perform privado.exigir_lo_leido(to_jsonb(p_dias_leidos), to_jsonb(p.valid_days), p_datos -> 'valid_days')
    from public.promotions p where p.id = p_promotion;
  end if;
  update public.promotions p set (name, description, promotion_type, price, is_active, valid_dine_in, valid_pickup,
      valid_delivery, valid_days, valid_from_time, valid_until_time) =
    (select d.name, d.description, d.promotion_type, d.price, d.is_active, d.valid_dine_in, d.valid_pickup,
      d.valid_delivery, d.valid_days, d.valid_from_time, d.valid_until_time
    from jsonb_populate_record(p, p_datos) d)
  where p.id = p_promotion;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  if p_ranuras <> 'null' then
    perform privado.guardar_ranuras(p_promotion, p_ranuras, p_leidas);
  end if;
  if not (select privado.lleva_platillos(p.id, p.promotion_type) from public.promotions p where p.id = p_promotion) then
    raise exception 'Una promoción incluye productos: dos o más si el más barato es gratis';
  end if;
end $$;

create or replace function public.plataforma_empresas(p_buscar text default null, p_creada_desde date default null,
  p_creada_hasta date default null, p_orden text default 'recientes', p_limit integer default 50,
  p_offset integer default 0) returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
  buscado text := nullif(privado.para_buscar(p_buscar), '');
begin
  perform privado.exigir_operador();
  return (
    with ventas as (
      select b.company_id, sum(v.pedidos) as pedidos, sum(v.venta) as venta
      from privado.ventas_por_dia v join public.branches b on b.id = v.branch_id
      where v.dia > hoy - 30 group by b.company_id
    ),
    halladas as (
      select c.id, c.name, c.slug, equipo.dueno as dueno_email, c.created_at,
        greatest(ultimo.created_at, equipo.ultimo_acceso) as ultima_actividad,
        (select count(*) from public.branches b where b.company_id = c.id) as sucursales,
        coalesce(v.pedidos, 0) as pedidos_30d, coalesce(v.venta, 0) as gmv_30d, c.currency,
        count(*) over (partition by c.currency) as con_su_moneda
      from public.companies c
      left join ventas v on v.company_id = c.id
      left join lateral (
        select o.created_at from public.orders o where o.company_id = c.id order by o.created_at desc limit 1
      ) ultimo on true
      cross join lateral (
        select greatest(max(u.last_sign_in_at), max((
            select max(s.refreshed_at) from auth.sessions s where s.user_id = u.id))) as ultimo_acceso,
          -- Not who has left: his address there is none, and whoever helps would ask a stranger.
          (array_agg(u.email order by u.created_at, u.id)
            filter (where r.role = 'admin' and (u.banned_until is null or u.banned_until <= now())))[1] as dueno,
          bool_or(position(buscado in lower(u.email)) > 0) as coincide
        from public.user_roles r join auth.users u on u.id = r.user_id where r.company_id = c.id
      ) equipo
      where (p_creada_desde is null or privado.dia_de_plataforma(c.created_at) >= p_creada_desde)
        and (p_creada_hasta is null or privado.dia_de_plataforma(c.created_at) <= p_creada_hasta)
        and (buscado is null or equipo.coincide
          or position(buscado in privado.para_buscar(c.name)) > 0 or position(buscado in c.slug) > 0
          or exists (select from public.company_domains d
            where d.company_id = c.id and d.estado <> 'reto' and position(buscado in d.host) > 0))
    ),
    ordenadas as (
      select h.*, row_number() over (order by
        -- Pesos of two countries cannot be compared: the currency of most restaurants comes first.
        case p_orden when 'gmv' then h.con_su_moneda end desc, case p_orden when 'gmv' then h.currency end,
        case p_orden when 'pedidos' then h.pedidos_30d when 'gmv' then h.gmv_30d end desc,
        case p_orden when 'actividad' then h.ultima_actividad end desc nulls last,
        case p_orden when 'nombre' then privado.para_buscar(h.name) end,
        h.created_at desc, h.id) as lugar
      from halladas h
    )
    select jsonb_build_object('total', (select count(*) from halladas),
      'rows', coalesce(jsonb_agg(to_jsonb(o) - array['lugar', 'con_su_moneda'] order by o.lugar), '[]'))
    from ordenadas o
    where o.lugar > greatest(p_offset, 0) and o.lugar <= greatest(p_offset, 0) + least(greatest(p_limit, 0), 200));
end $$;

-- The id comes from an address that anybody may have typed.
create or replace function public.plataforma_empresa(p_company text) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
  e public.companies;
begin
  perform privado.exigir_operador();
  if p_company !~ '^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$' then
    return null;
  end if;
  select * into e from public.companies c where c.id = p_company::uuid;
  if e.id is null then
    return null;
  end if;
  return (
    with sucursales as (
      select b.id, b.name as nombre, b.is_active as activa, b.address as direccion, b.display_order,
        coalesce(sum(v.pedidos), 0) as pedidos_total,
        coalesce(sum(v.pedidos) filter (where v.dia > hoy - 30), 0) as pedidos_30d,
        coalesce(sum(v.venta) filter (where v.dia > hoy - 30), 0) as gmv_30d
      from public.branches b left join privado.ventas_por_dia v on v.branch_id = b.id
      where b.company_id = e.id group by b.id
    )
    select jsonb_build_object(
      'empresa', jsonb_build_object('id', e.id, 'name', e.name, 'slug', e.slug, 'status', e.status, 'created_at', e.created_at,
        'country', e.country, 'currency', e.currency, 'timezone', e.timezone,
        'onboarding_completed_at', e.onboarding_completed_at),
      'metricas', jsonb_build_object(
        'pedidos_30d', coalesce(sum(s.pedidos_30d), 0), 'gmv_30d', coalesce(sum(s.gmv_30d), 0),
        'pedidos_total', coalesce(sum(s.pedidos_total), 0),
        'productos', (select count(*) from public.products p where p.company_id = e.id),
        'clientes', (select count(*) from public.customers c where c.company_id = e.id),
        'ultimo_pedido', (select o.created_at from public.orders o where o.company_id = e.id
          order by o.created_at desc limit 1)),
      'usuarios', (select count(*) from public.user_roles r where r.company_id = e.id),
      'duenos', (
        select coalesce(jsonb_agg(jsonb_build_object('user_id', u.id, 'nombre', p.full_name, 'rol', r.role,
            'email', u.email, 'confirmado', u.email_confirmed_at is not null, 'ultimo_acceso', privado.ultimo_acceso(u.id))
          order by r.role, u.created_at, u.id), '[]')
        from public.user_roles r
        join auth.users u on u.id = r.user_id
        left join public.profiles p on p.user_id = u.id
        where r.company_id = e.id and r.role in ('admin', 'co_admin') and (u.banned_until is null or u.banned_until <= now())),
      'sucursales', coalesce(jsonb_agg(to_jsonb(s) - 'display_order' - 'pedidos_total' order by s.display_order, s.nombre, s.id)
        filter (where s.id is not null), '[]'),
      'dominios', (
        select coalesce(jsonb_agg(jsonb_build_object('host', d.host, 'principal', d.principal, 'verificado', d.verified_at)
          order by d.created_at, d.host), '[]')
        from public.company_domains d where d.company_id = e.id and d.estado <> 'reto'),
      'integraciones', (
        select coalesce(jsonb_agg(jsonb_build_object('proveedor', i.provider, 'activa', i.enabled, 'con_secreto', exists (
            select from public.company_integration_secrets s
            where s.company_id = i.company_id and s.provider = i.provider)) order by i.provider), '[]')
        from public.company_integrations i where i.company_id = e.id),
      'auditoria', privado.bitacora(e.id, 100))
    from sucursales s);
end $$;

create or replace function public.plataforma_admins() returns jsonb language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_operador();
  return (
    select coalesce(jsonb_agg(jsonb_build_object('user_id', a.user_id, 'nombre', p.full_name, 'email', u.email,
      'desde', a.created_at, 'ultimo_acceso', privado.ultimo_acceso(u.id)) order by a.created_at, a.user_id), '[]')
    from public.platform_admins a
    join auth.users u on u.id = a.user_id
    left join public.profiles p on p.user_id = a.user_id);
end $$;

-- Takes back a customer's own order that nobody has begun to cook. What was paid by card goes back: the session is told.
create or replace function public.cliente_cancelar(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
  se_marca boolean;
begin
  select * into pedido from public.orders o where o.id = p_order and o.customer_id = cliente.id for no key update;
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  -- A guest who is still eating could take his dinner back, and whoever signs up with a neighbour's number the neighbour's.
  if pedido.source <> 'web' or not privado.es_de_su_cuenta(pedido, cliente) then
    raise exception 'Este pedido lo tomó la sucursal. Llama para cancelarlo.';
  end if;
  -- A kitchen that works from paper marks nothing, and nobody marks a beer: what is on its way has been cooked all the same, and
  -- what is on paper there for some minutes is on the fire.
  se_marca = exists (select from public.kitchen_completed_batches k
      where k.branch_id = pedido.branch_id and k.completed_at > now() - interval '1 day')
    and exists (select from public.order_items i where i.order_id = pedido.id and privado.se_prepara(i.product_id, i.branch_id));
  if pedido.status not in ('pendiente', 'cancelado') or pedido.status = 'pendiente' and (exists (
    select from public.delivery_assignments a where a.order_id = pedido.id and a.status in ('en_route', 'delivered'))
    or not se_marca and exists (select from privado.en_papel(pedido.id) p (desde) where p.desde < now() - interval '5 minutes'))
  then
    raise exception 'Tu pedido ya se está preparando. Llama a la sucursal.';
  -- He may have eaten it: tills close what was paid before when they find the time, and his money or balance would go back by
  -- itself. A cashier who had ordered for his guests would keep what they paid him. Cooks forget to mark one, too.
  elsif pedido.status = 'pendiente' and not privado.por_confirmar(pedido)
    and coalesce(pedido.promised_at, pedido.created_at + interval '30 minutes')
      < now() - (case when se_marca then interval '3 hours' else interval '0' end)
  then
    raise exception 'Este pedido ya no se cancela aquí. Llama a la sucursal.';
  elsif pedido.status = 'pendiente' then
    -- Cooks may be making it all the same, by a paper or from what they have read on a screen.
    if not se_marca and (pedido.created_at < now() - interval '5 minutes' or exists (select from privado.en_papel(pedido.id))) then
      perform privado.anotar_sin_venta(pedido.branch_id, 'anulado',
        (select sum(i.quantity) from public.order_items i where i.order_id = pedido.id), pedido.total - pedido.delivery_fee,
        'Lo canceló en línea el cliente: ' || cliente.name, pedido.id);
    end if;
    perform privado.cancelar(pedido.id, 'Lo canceló el cliente en línea');
  end if;
  return jsonb_build_object('devuelto', privado.devuelto_de(pedido.id), 'sesiones', array(
    select distinct d.sesion_pago from privado.devoluciones d where d.order_id = pedido.id and d.pendiente));
end $$;

-- An ingredient that the kitchen makes, how it is made and what goes into it: all of it, or nothing changes. Alone, the
-- ingredient would stand in every list and nothing could ever fill its stock. `p_tipo` is the ingredient's: prepared ones
-- are made by a conversion, compound ones by a recipe. `p_leido` is all of it as a form has read it. A refusal's hint names
-- the part that was refused.
create or replace function public.guardar_preparado(p_tipo text, p_id uuid, p_nuevo boolean, p_nombre text, p_unidad text,
  p_rinde numeric, p_costo numeric, p_notas text, p_componentes jsonb, p_resultado uuid default null,
  p_leido jsonb default null) returns void
language plpgsql set search_path = ''
as $$
declare
  parte text := 'preparado';
  pista text;
begin
  perform privado.apartar_costos();
  if p_leido is not null then
    -- In the order in which they are written below.
    perform from public.ingredients g where g.id = p_resultado for no key update;
    perform from public.ingredient_conversions c where c.id = p_id for no key update;
    perform from public.compound_recipes r where r.id = p_id for no key update;
    perform privado.exigir_lo_leido(p_leido, privado.preparado(p_id), jsonb_build_object('nombre', p_nombre,
      'unidad', p_unidad, 'rinde', p_rinde, 'notas', nullif(p_notas, ''), 'componentes', p_componentes));
  end if;

  parte = 'resultado';
  -- A new preparation whose answer got lost is there already, and takes what its form says now.
  if p_nuevo then
    insert into public.ingredients (id, name, type, notes)
    values (p_resultado, p_nombre, p_tipo, 'Creado automáticamente desde '
      || case p_tipo when 'prepared' then 'conversión' else 'receta compuesta' end)
    on conflict do nothing;
  end if;
  update public.ingredients g set name = p_nombre, unit = p_unidad, cost_per_unit = p_costo where g.id = p_resultado;
  -- A preparation outlives its ingredient, and is then saved without one.
  if not found and p_resultado is not null then
    raise exception 'Ya no existe.';
  end if;

  parte = 'preparado';
  if p_tipo = 'prepared' then
    if p_nuevo then
      insert into public.ingredient_conversions (id, result_ingredient_id, source_quantity, result_quantity,
        result_name, result_unit)
      values (p_id, p_resultado, 0, p_rinde, p_nombre, p_unidad) on conflict do nothing;
    end if;
    update public.ingredient_conversions c set
      source_ingredient_id = (p_componentes -> 0 ->> 'ingredient_id')::uuid,
      source_quantity = (select sum(l.quantity) from jsonb_to_recordset(p_componentes) l (quantity numeric)),
      result_quantity = p_rinde, result_name = p_nombre, result_unit = p_unidad, notes = nullif(p_notas, '')
    where c.id = p_id;
    parte = 'componentes';
    perform privado.guardar_entradas(p_id, p_componentes);
  else
    if p_nuevo then
      insert into public.compound_recipes (id, result_ingredient_id, yield_quantity, result_name, result_unit)
      values (p_id, p_resultado, p_rinde, p_nombre, p_unidad) on conflict do nothing;
    end if;
    update public.compound_recipes r set
      yield_quantity = p_rinde, result_name = p_nombre, result_unit = p_unidad, preparation_notes = nullif(p_notas, '')
    where r.id = p_id;
    parte = 'componentes';
    perform privado.guardar_componentes(p_id, p_componentes);
  end if;
exception when others then
  get stacked diagnostics pista = pg_exception_hint;
  raise exception using errcode = sqlstate, message = sqlerrm, hint = coalesce(nullif(pista, ''), parte);
end $$;

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it, the
-- dearest first. Dishes left over from narrower places fill wider ones, as a cashier would have it.
create or replace function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as materialized (
    select o.* from (select now() at time zone privado.zona(empresa, sucursal) as momento,
      privado.sigue_anoche(sucursal, now())::integer as noche offset 0) a
    -- By the hours alone, as the site promises them: it knows of no drawer.
    join public.promotions o on privado.se_ofrece(o, canal, a.momento, a.momento::date - a.noche)
    where o.company_id = empresa and privado.lleva_platillos(o.id, o.promotion_type)
    -- Each promotion is tried with every piece, and visitors of all restaurants wait for one another here.
    order by o.created_at desc, o.id limit 100
  ), huecos as (
    select s.promotion_id as id, sum(s.quantity) as todos,
      sum(s.quantity) filter (where s.must_be_participant) as de_participantes,
      sum(s.quantity) filter (where not s.must_be_participant and s.category_id is null) as de_cualquiera
    from public.promotion_items s where s.promotion_id in (select id from ofertas) group by 1
  ), encajes as materialized (
    select h.*, l.precio, l.cantidad, c.categoria, c.de_categoria, q.participa
    from unnest(lineas) l
    join public.products p on p.id = l.product_id
    cross join huecos h
    left join lateral (
      select s.category_id as categoria, sum(s.quantity) as de_categoria from public.promotion_items s
      where s.promotion_id = h.id and not s.must_be_participant and s.category_id = p.category_id group by 1
    ) c on true
    cross join lateral (select h.de_participantes is not null and exists (select from public.product_promotions x
      where x.promotion_id = h.id and x.product_id = p.id)) q (participa)
    where q.participa or c.categoria is not null or h.de_cualquiera is not null
  ), intentos as (
    -- Two dear dishes together may save more than each with a cheap one. Of large orders fewer numbers are tried.
    select row_number() over () as intento, id, veces, alternan from (
      select id, de_participantes < todos or de_cualquiera < todos as mixta, sum(cantidad) / todos as tope, sum(cantidad) as piezas
      from encajes group by id, todos, de_participantes, de_cualquiera) e
    cross join generate_series(tope, 1, -greatest(1, tope * piezas / 300)) veces
    join (values (false), (true)) a (alternan) on mixta or not alternan
  ), piezas as (
    -- Where a category's places need dishes that take part, too, its dearest are kept for them. Or every other one is left over,
    -- so that those of one price come together.
    select e.*, intento, veces, alternan, participa and case
      when alternan then (row_number() over (partition by intento, participa order by precio desc) - 1) % todos < de_participantes
      else categoria is null or row_number() over (partition by intento, categoria, participa order by precio desc)
        > veces * de_categoria - count(*) filter (where not participa) over (partition by intento, categoria) end as libre
    from encajes e join intentos i using (id) cross join generate_series(1, e.cantidad)
  ), de_participantes as (
    select p.*, case when libre then (row_number() over (
      partition by intento, libre order by precio desc) - 1) / de_participantes end as vez
    from piezas p
  ), de_categoria as (
    select id, intento, veces, todos, precio, de_cualquiera,
      case when vez < veces then vez when lugar % tanda < de_categoria then lugar / tanda end as vez
    from (
      select *, de_categoria + case when alternan then coalesce(de_cualquiera, 0) else 0 end as tanda,
        row_number() over (partition by intento, (vez < veces) is true, categoria order by precio desc) - 1 as lugar
      from de_participantes) d
  ), puestos as (
    select id, intento, veces, todos, precio, case when vez < veces then vez else (row_number() over (
      partition by intento, (vez < veces) is true order by precio desc) - 1) / de_cualquiera end as vez
    from de_categoria
  ), llenas as (
    select o.id, o.name, v.intento, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    where v.vez < v.veces
    group by o.id, o.name, o.promotion_type, o.price, v.intento, v.vez, v.todos
    having count(*) = v.todos
  )
  select name, sum(ahorro) from llenas group by id, name, intento having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

-- What a branch that closes leaves behind: open drawers and accounts, guests who have ordered from outside and would wait for
-- nothing, food that the warehouse has sent, people who work nowhere else, and whether the site has no other branch that takes orders.
create or replace function public.lo_que_deja_sucursal(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  abiertos record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select count(*) filter (where not espera and not paid_online) as cuentas,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and paid_online), '[]') as pagados,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and not paid_online), '[]') as por_pagar
  into abiertos from (
    select o.id, o.created_at, o.paid_online, jsonb_build_object('id', o.id, 'numero', o.order_number, 'nombre', o.customer_name,
        'telefono', o.customer_phone, 'total', o.total - o.discount_amount) as pedido,
      -- Whom a driver is on the way to gets his dinner, and that of last week has been eaten, though the till never closed it.
      (o.paid_online or o.source = 'web' or o.is_call_center) and o.created_at > now() - interval '1 day'
        and not privado.ya_salio(o.id) as espera
    from public.orders o where o.branch_id = p_branch and o.status in ('pendiente', 'preparando', 'preparado')) p;
  return jsonb_build_object(
    'cajas', (select count(*) from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open'),
    'envios', (select count(*) from public.traspasos t where t.branch_id = p_branch and t.estado = 'enviado'),
    'cuentas', abiertos.cuentas, 'pagados', abiertos.pagados, 'por_pagar', abiertos.por_pagar,
    'sin_sucursal', (select count(*) from public.user_branches u join public.user_roles r using (user_id)
      where u.branch_id = p_branch and r.company_id = privado.empresa() and r.role not in ('admin', 'co_admin', 'inversionista', 'call_center')
        and privado.puede_entrar(u.user_id) and not exists (select from public.user_branches o join public.branches b on b.id = o.branch_id
          where o.user_id = u.user_id and b.id <> p_branch and b.is_active)),
    'sitio_sin_pedidos', exists (select from privado.business_settings a where a.branch_id = p_branch and a.web_enabled)
      and not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
        where b.company_id = privado.empresa() and b.id <> p_branch and b.is_active and a.web_enabled));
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
      where o.status = 'pagado'),
    'sin_cobertura', (
      select count(*) from public.coverage_misses f
      where f.company_id = empresa and f.created_at >= abre and f.created_at < cierra)) || (
    select jsonb_build_object('calificaciones', count(*), 'calificacion', avg(f.rating))
    from public.order_feedback f join public.orders o on o.id = f.order_id
    where f.company_id = empresa and f.responded_at >= abre and f.responded_at < cierra and f.rating is not null
      and o.branch_id = any (p_branches));
end $$;

-- Names and prices what a client asks for. A device without network has sold at its own prices, and those stay.
create or replace function privado.preciar(empresa uuid, renglones jsonb, sin_internet boolean) returns privado.linea[]
language sql set search_path = ''
as $$
  select array_agg(row(coalesce(id, gen_random_uuid()), producto, protein_id, promocion, promo_grupo,
    case when promo_grupo is null then greatest(1, round(quantity)) else 1 end, privado.recortar(notes),
    case when sin_internet then coalesce(privado.recortar(nombre), nombre_menu, 'Producto') else nombre_menu end,
    case when sin_internet then greatest(0, coalesce(precio_cliente, precio_menu, 0)) else precio_menu end,
    coalesce(precio_menu, precio_cliente),
    -- The kitchen cooks what a line is called: a water by the name of a roast would be a roast for the price of a water.
    en_menu and (not sin_internet or coalesce(nombre = nombre_menu, true)),
    case when armado is not null then privado.elegidos(producto, armado) end)::privado.linea order by n)
  from (
    select r.*, o.id as promocion,
      r.platillo || case
        when o.promotion_type = 'discount_cheapest' and r.barata then ' (GRATIS - ' || o.name || ')'
        when o.id is not null then ' (' || o.name || ')'
        when r.proteina is not null then ' (' || r.proteina || ')'
        else '' end as nombre_menu,
      case
        when o.promotion_type = 'discount_cheapest' then case when r.barata then 0 else r.price end
        when o.id is not null then case when r.primera then o.price else 0 end
        else r.price end as precio_menu,
      r.producto is not null and coalesce(r.se_sirve, r.protein_id is null)
        and (r.promo_grupo is null or o.id is not null) as en_menu
    from (
      select r.*, p.id as producto, p.name as platillo, coalesce(q.price, p.price) as price, q.name as proteina,
        q.is_active as se_sirve,
        -- Counted by promotion too: two promotions under one group would cost what the cheaper one costs.
        row_number() over (partition by promo_id, promo_grupo order by n) = 1 as primera,
        row_number() over (partition by promo_id, promo_grupo order by coalesce(q.price, p.price), n) = 1 as barata
      from rows from (jsonb_to_recordset(renglones) as (id uuid, product_id uuid, quantity numeric, notes text,
        protein_id uuid, promo_id uuid, promo_grupo text, precio_cliente numeric, nombre text, armado jsonb))
        with ordinality
        r (id, product_id, quantity, notes, protein_id, promo_id, promo_grupo, precio_cliente, nombre, armado, n)
      left join public.products p on p.id = r.product_id and p.company_id = empresa
      left join public.product_proteins q on q.id = r.protein_id and q.product_id = p.id
      -- Left out before the group is priced: a line of no pieces would carry the price of a promotion away.
      where r.quantity > 0
    ) r
    left join public.promotions o on o.id = r.promo_id and o.company_id = empresa and r.promo_grupo is not null
  ) v
$$;

-- Creates an order, or adds a round to one that is open. With p_offline it stores what a device did without network.
-- Each connection plans these statements once, as those of cobrar_cuenta: planning them for the values of every sale takes
-- as long as the charge itself.
create or replace function public.crear_pedido_local(
  p_branch_id uuid, p_tipo text, p_items jsonb, p_clave text,
  p_table_id uuid default null, p_guests integer default null, p_notas text default null, p_cliente jsonb default null,
  -- The discount as chosen: a percentage, an amount, or 100 for a courtesy.
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_order_id uuid default null, p_envio numeric default null, p_nuevo_order_id uuid default null,
  p_batch_id uuid default null, p_creado_en timestamptz default null, p_folio_local text default null,
  p_device_id text default null, p_offline boolean default false
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  envio numeric := (select a.delivery_fee from privado.business_settings a where a.branch_id = p_branch_id);
  sin_internet boolean := coalesce(p_offline, false);
  largo integer := length(p_items::text);
  cuando timestamptz := case when sin_internet then privado.hora_de_captura(p_creado_en) else now() end;
  ronda uuid := coalesce(p_batch_id, gen_random_uuid());
  respuesta jsonb;
  pedido public.orders;
  lineas privado.linea[];
  suma numeric;
  suma_menu numeric;
  reparo text;
begin
  perform privado.exigir(p_branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  respuesta = privado.respuesta_anterior(empresa, p_clave);
  if respuesta is not null then
    -- The device has given its lines ids meanwhile, and may have queued voids under them. The id of a line that is there
    -- already stays its own: under another name, a manager's void of it would take a dish off somebody else's account.
    insert into privado.alias_de_lineas (id, order_item_id)
    select (r.renglon ->> 'id')::uuid, i.id
    from jsonb_array_elements(p_items) with ordinality r (renglon, n)
    join jsonb_array_elements_text(respuesta -> 'lineas') with ordinality l (id, n) using (n)
    join public.order_items i on i.id = l.id::uuid
    where r.renglon ->> 'id' <> l.id
      and not exists (select from public.order_items x where x.id = (r.renglon ->> 'id')::uuid)
    on conflict do nothing;
    return respuesta - 'lineas';
  end if;

  if p_order_id is not null then
    select * into pedido from public.orders o where o.id = p_order_id and o.branch_id = p_branch_id for no key update;
    case
      when not found then raise exception 'El pedido ya no existe';
      when pedido.status = 'cancelado' then
        raise exception 'El pedido está cancelado: abre uno nuevo' using hint = 'pedido_cerrado';
      when pedido.status = 'pagado' or pedido.paid_online then
        raise exception 'El pedido ya está pagado: abre uno nuevo' using hint = 'pedido_cerrado';
      -- Nobody would bring it, and the driver would be told to collect it.
      when not sin_internet and privado.ya_salio(pedido.id) then
        raise exception 'El pedido ya salió a domicilio: abre uno nuevo' using hint = 'pedido_cerrado';
      -- Its guests have moved, and others sit where the round was taken.
      when not sin_internet and p_table_id <> pedido.table_id then
        raise exception 'La cuenta está ahora en la Mesa %', (select t.table_number from public.restaurant_tables t
          where t.id = pedido.table_id) using hint = 'cuenta_cambiada';
      else null;
    end case;
  else
    pedido.order_type = case p_tipo when 'mesa' then 'dine_in' when 'para_llevar' then 'pickup'
      when 'domicilio' then 'delivery' end;
    if pedido.order_type is null then
      raise exception 'No se reconoce el tipo de pedido';
    end if;
    if p_tipo = 'mesa' then
      pedido.table_id = (select t.id from public.restaurant_tables t
        where t.id = p_table_id and t.branch_id = p_branch_id);
      if pedido.table_id is null and p_table_id is not null and not sin_internet then
        raise exception 'Esa mesa ya no existe: elige otra';
      end if;
    end if;
  end if;

  -- While it is stored the branch's other orders wait for their numbers, and every screen loads all of it. What it takes
  -- from the stock has to fit there, or nobody could charge these dishes any more.
  if jsonb_array_length(p_items) > 1000
    or 10000 < (select sum(greatest(r.quantity, 0)) from jsonb_to_recordset(p_items) r (quantity numeric))
    -- Thirty orders with as much text as fits would be more than a till can read. Few have twenty lines, so few are counted.
    or largo > 5000
      and not privado.contar_intento('pedidos largos ' || auth.uid(), 5000000, interval '1 day', largo)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  lineas = privado.preciar(empresa, p_items, sin_internet);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  if not sin_internet then
    if exists (select from unnest(lineas) l where not l.en_menu) then
      raise exception 'Algo del pedido ya no está en el menú: quítalo y vuelve a elegirlo';
    elsif privado.falta_proteina(lineas) is not null then
      raise exception 'Elige la proteína de %', privado.falta_proteina(lineas);
    end if;
    perform privado.revisar_promociones(p_branch_id, pedido.order_type, lineas);
  else
    reparo = privado.reparo_sin_internet(p_branch_id, pedido.order_type, lineas, cuando);
    lineas = privado.a_precio_propio(empresa, lineas);
  end if;
  select sum(l.precio * l.cantidad), sum(l.precio_menu * l.cantidad) into suma, suma_menu from unnest(lineas) l;

  pedido.discount_amount = coalesce(pedido.discount_amount, 0);
  if p_order_id is null and p_descuento_tipo is not null then
    pedido.discount_amount = privado.redondear_centavos(case p_descuento_tipo when 'courtesy' then suma
      when 'percentage' then suma::float8 * least(greatest(p_descuento, 0), 100)::float8 / 100
      else least(greatest(p_descuento, 0), suma) end, privado.decimales(empresa));
  end if;
  -- Guests pay the waiter, and he pays the till: what is free for a cashier would be his own.
  if p_order_id is null and pedido.discount_amount > 0 and not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero') then
    if sin_internet then
      reparo = coalesce(reparo, 'Un mesero descontó ' || privado.con_moneda(empresa, pedido.discount_amount));
    else
      perform privado.exigir_encargado(p_branch_id, 'El descuento de un mesero lo');
    end if;
  end if;
  -- Prices below the menu's are a discount too, whoever says that they were agreed without network.
  perform privado.exigir_descuento(p_branch_id, suma_menu,
    suma_menu - suma + case when p_order_id is null then pedido.discount_amount else 0 end);

  if p_order_id is not null then
    -- A beer that the waiter fetches leaves ready what is ready.
    update public.orders o set total = o.total + suma, status = case when exists (
      select from unnest(lineas) l where privado.se_prepara(l.product_id, p_branch_id)) then 'pendiente' else o.status end
    where o.id = p_order_id
    returning * into pedido;
    if sin_internet and privado.ya_salio(pedido.id) then
      perform privado.avisar(p_branch_id, jsonb_build_object('order_id', pedido.id), format(
        'Agregó sin internet %s a la orden %s, que ya había salido a domicilio: nadie lo lleva, y el repartidor lo cobra',
        (select string_agg(format('%s× %s', l.cantidad, l.nombre), ', ') from unnest(lineas) l), pedido.order_number));
    end if;
    if sin_internet and p_table_id <> pedido.table_id then
      perform privado.avisar(p_branch_id, jsonb_build_object('order_id', pedido.id), format(
        'Anotó sin internet %s en la Mesa %s, y quedó en la cuenta que se cambió a la Mesa %s: revisa quién lo pidió antes de cobrarla',
        (select string_agg(format('%s× %s', l.cantidad, l.nombre), ', ') from unnest(lineas) l),
        (select t.table_number from public.restaurant_tables t where t.id = p_table_id and t.branch_id = p_branch_id),
        (select t.table_number from public.restaurant_tables t where t.id = pedido.table_id)));
    end if;
  else
    pedido.delivery_fee = case when p_tipo <> 'domicilio' then 0 else coalesce(
      case when sin_internet then greatest(p_envio, 0) end, envio, 0) end;
    if p_tipo = 'domicilio' and pedido.delivery_fee <> envio then
      reparo = coalesce(reparo, 'Se cobró sin internet un envío que no es el de la sucursal');
    end if;
    -- The charge will credit the club's member. A waiter, who knows no customer but himself, would earn on every table.
    if privado.tiene_rol('admin', 'co_admin', 'cajero') then
      pedido.customer_id = privado.cliente_del_pedido(empresa, p_cliente, p_tipo = 'domicilio');
    end if;
    pedido.customer_address = privado.recortar(p_cliente ->> 'direccion');
    -- His saved pin leads the driver to the door; without it a map would look for the words.
    select a.latitude, a.longitude into pedido.delivery_lat, pedido.delivery_lng from public.customer_addresses a
    where p_tipo = 'domicilio' and a.company_id = empresa and a.customer_id = pedido.customer_id
      and a.latitude is not null and a.longitude is not null
      and starts_with(pedido.customer_address || ' · ', btrim(a.address) || ' · ')
    order by length(a.address) desc, a.is_default desc limit 1;
    insert into public.orders (id, branch_id, order_number, created_at, order_type, is_takeaway, table_id, guests,
      notes, waiter_id, customer_id, customer_name, customer_phone, customer_address, delivery_lat, delivery_lng,
      total, delivery_fee, discount_amount, discount_reason)
    values (coalesce(p_nuevo_order_id, gen_random_uuid()), p_branch_id,
      -- A device numbers what it sells without network (C3-0001). Any other number would be another order's.
      coalesce(case when sin_internet then substring(p_folio_local from '^C\d{0,6}-\d{1,9}$') end,
        privado.siguiente_folio(p_branch_id)), cuando, pedido.order_type,
      p_tipo <> 'mesa', pedido.table_id, case when p_guests between 1 and 40 then p_guests end,
      privado.recortar(p_notas), auth.uid(), pedido.customer_id,
      privado.recortar(p_cliente ->> 'nombre', 200), privado.recortar(p_cliente ->> 'telefono', 200),
      pedido.customer_address, pedido.delivery_lat, pedido.delivery_lng,
      suma + pedido.delivery_fee, pedido.delivery_fee, pedido.discount_amount,
      case when pedido.discount_amount > 0
        then coalesce(privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500)), 'Descuento') end)
    returning * into pedido;
  end if;
  perform privado.escribir_ronda(pedido.id, ronda, lineas, cuando);
  perform privado.actualizar_mesas(array[pedido.table_id]);
  if reparo is not null then
    -- The note gets a key that the device does not know: it could keep another note under it, or write over this one.
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, gen_random_uuid(), 'precio',
      jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu',
        -- One that was not offered then has taken off all that it lowers.
        case when reparo like 'La promoción%' then (select sum(l.precio_menu * l.cantidad)
          from unnest(privado.a_precio_propio(empresa, lineas, true)) l) else suma_menu end), reparo, auth.uid());
  end if;

  -- One note a day: such a till sends hundreds.
  if sin_internet and p_creado_en < now() - interval '30 days' then
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, md5(concat('ventas tardías ', auth.uid(), privado.hoy(empresa, p_branch_id)))::uuid, 'aviso',
      jsonb_build_object('order_id', pedido.id), format('Llegaron ventas sin internet que, según su caja, son del %s o después, hace más de 30 días: cuentan en el día en que llegaron.',
        to_char(p_creado_en at time zone privado.zona(empresa, p_branch_id), 'DD/MM/YYYY')), auth.uid())
    on conflict (branch_id, op_id) do nothing;
  end if;

  respuesta = jsonb_build_object('order_id', pedido.id, 'total', pedido.total,
    'discount_amount', pedido.discount_amount, 'delivery_fee', pedido.delivery_fee);
  perform privado.guardar_respuesta(empresa, p_clave,
    respuesta || jsonb_build_object('lineas', array(select l.id from unnest(lineas) l)));
  return respuesta;
end $$;

grant execute on function public.guardar_comandera to authenticated;

grant execute on function public.guardar_impresora_area to authenticated;

grant execute on function public.reclamar_comanda to authenticated;

grant execute on function public.time_clock_punch to authenticated;

grant execute on function public.cobros_sin_registrar to authenticated;

grant execute on function public.guardar_promocion to authenticated;

grant execute on function public.terminar_recurrente to authenticated;

grant execute on function public.traspaso_recibir to authenticated;

grant execute on function public.pedidos_sin_ver to authenticated;

grant execute on function public.mismo_monto to authenticated;

grant execute on function public.reabrir_partida_gasto to authenticated;

grant execute on function privado.apartar_costos to authenticated;

grant execute on function public.bodega_eliminar_compra to authenticated;

grant execute on function privado.mover_en_lista to authenticated;

grant execute on function public.mover_categoria to authenticated;

grant execute on function public.mover_banner to authenticated;

-- <<<
