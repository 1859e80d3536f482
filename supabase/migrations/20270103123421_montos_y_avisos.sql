-- What the lines of the payroll and of the fixed costs come to from which day on. No reference to them: they stand in two tables.
create table privado.montos_recurrentes (
  linea uuid,
  desde date,
  monto numeric(12, 2),
  frecuencia text not null,
  -- Whose they are: a restaurant's copy of its own data takes them along.
  branch_id uuid references public.branches on delete cascade,
  primary key (linea, desde)
);
-- Whoever deletes a branch would read the whole table.
create index on privado.montos_recurrentes (branch_id);

-- Until now each line kept what it had come to before, with the day on which that ended.
insert into privado.montos_recurrentes (linea, desde, monto, frecuencia, branch_id)
select distinct on (l.id, t.desde) l.id, t.desde, t.monto, coalesce(t.frecuencia, l.frecuencia), l.branch_id
from (
  select n.id, n.branch_id, n.created_at, n.montos_anteriores, n.salary as monto, n.payment_frequency as frecuencia, n.is_active
  from public.payroll n
  union all
  select f.id, f.branch_id, f.created_at, f.montos_anteriores, f.amount, f.frequency, f.is_active from public.fixed_expenses f
) l
join public.branches b on b.id = l.branch_id
cross join lateral (
  select m.n, m.monto, m.frecuencia,
    coalesce(lag(m.hasta) over (order by m.n), (l.created_at at time zone privado.zona(b.company_id, b.id))::date) as desde
  from (
    select a.n, (a.antes ->> 'hasta')::date as hasta, (a.antes ->> 'monto')::numeric as monto, a.antes ->> 'frecuencia' as frecuencia
    from jsonb_array_elements(l.montos_anteriores) with ordinality a (antes, n)
    union all
    select jsonb_array_length(l.montos_anteriores) + 1, null, case when l.is_active and b.is_active then l.monto end, l.frecuencia
  ) m
) t
order by l.id, t.desde, t.n desc;

alter table public.payroll drop column montos_anteriores;
alter table public.fixed_expenses drop column montos_anteriores;

select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop trigger contar_archivo on storage.objects;

drop function privado.montos_ciertos;

drop trigger exigir_nombre_de_uno on public.profiles;

drop trigger cerrar_sesiones_al_irse on public.company_domains;

drop function public.personal_de_sucursal;

drop trigger pago_una_vez on public.saldos_movimientos;

drop function public.guardar_comandera;

drop function public.guardar_impresora_area;

drop function public.traspaso_recibir;

drop function public.kds_confirmar;

drop trigger anotar_monto_anterior on public.payroll;

drop trigger anotar_monto_anterior on public.fixed_expenses;

drop function privado.anotar_monto_anterior;

drop trigger pausar_recurrentes on public.branches;

drop function privado.pausar_recurrentes;

drop trigger otro_pago_una_vez on public.saldos_movimientos;

drop function privado.impresora;

drop trigger avisar_de_rebaja on public.products;

drop trigger avisar_de_rebaja on public.product_proteins;

drop function privado.avisar_de_rebaja;

-- Whether people would take this name for the platform's own: it is in it, or one of the reserved ones is all of it. Owners
-- would trust whoever writes to them under it. Letters of other alphabets that look the same are taken for ours.
create or replace function privado.suena_a_plataforma(nombre text) returns boolean language sql immutable set search_path = ''
as $$
  select replace(privado.en_palabras(translate(normalize(nombre, nfkc), 'ТтΤτАаΑαѴѵΝνгІіΙιıl1|łŁ丨ㅣᅵХхΧχ×', 'ttttaaaavvvvriiiiiiiiiiiiixxxxx')), ' ', '')
      like '%tavrix%'
    or replace(privado.en_palabras(nombre), ' ', '-') = any (privado.subdominios_reservados())
$$;

-- Why a restaurant cannot be called so; null when it can. Its name signs its letters and messages, so the rule for addresses
-- holds for it too. There is always one more letter that looks like ours: names have those that Spanish names have, under
-- whatever accent, and beside them whole words as an Asian kitchen writes them.
create or replace function privado.reparo_al_nombre(nombre text) returns text language sql immutable set search_path = ''
as $$
  select case
    when privado.suena_a_plataforma(nombre) then 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.'
    when letras ~ '[^ -~\u00a1-\u00ac\u00ae-\u00ffĐđŁłŒœ\u200d\u2010-\u2027\u2030-\u205e\u20a0-\u20c0\u2190-\u27bf\ufe0f\U0001f300-\U0001faff]'
      then 'Escribe el nombre de tu restaurante con las letras del español.' end
  from (select regexp_replace(normalize(nombre, nfkd),
    '[\u0300-\u036f]|(?<![a-z\u0300-\u036f])[\u1100-\u11ff\u3040-\u30ff\u3400-\u9fff]+(?![a-z])', '', 'gi') as letras) l
$$;

-- Refuses what no kitchen cooks and no book holds in a day. An order of a hundred lines takes 150 KB of everybody's disk, and
-- anybody opens a restaurant and makes its key.
create or replace function privado.exigir_cupo_de_api(empresa uuid, renglones integer default 1) returns void language plpgsql
set search_path = ''
as $$
begin
  if not privado.contar_intento('api de ' || empresa, 100000, interval '1 day', renglones)
    or not privado.cabe_de_nueva('api', empresa, 10000, 500000, renglones)
  then
    raise exception 'Hoy ya llegaron demasiados pedidos o clientes por aquí: sigue mañana';
  end if;
end $$;

-- An order for the kitchen, by the rules of the site. Whoever has the restaurant's key is believed whose number it is, so
-- that the purchase counts for the club.
create or replace function public.api_pedido(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.recortar(p_datos ->> 'solicitud_key');
  -- Outside systems number their orders as they like, and never meet a number of the site's.
  interna text := 'pedido-api-' || md5(llave);
  problema text;
  hecho jsonb;
  pedido public.orders;
begin
  if llave is null then
    raise exception 'Falta solicitud_key: un texto distinto para cada pedido';
  end if;
  problema = privado.campo_equivocado(p_company, p_datos,
    not exists (select from public.orders o where o.company_id = p_company and o.solicitud_key = interna));
  if problema is not null then
    raise exception 'Revisa %', problema;
  end if;
  hecho = public.pedir_en_linea(p_company, p_datos || jsonb_build_object('solicitud_key', interna), null, null);
  select * into pedido from public.orders o where o.id = (hecho ->> 'order_id')::uuid;
  -- Of an order that was there already nothing changes.
  if pedido.created_at = now() then
    perform privado.exigir_cupo_de_api(p_company, jsonb_array_length(p_datos -> 'items'));
    update public.orders o set customer_id = privado.cliente_de_telefono(p_company, o.customer_phone),
      payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id;
  else
    -- But for how it will be paid: the driver takes the terminal along, or change.
    update public.orders o set payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id and o.status not in ('pagado', 'cancelado')
      and coalesce(o.payment_method <> p_datos ->> 'payment_method', p_datos ->> 'payment_method' is not null);
  end if;
  return hecho - '{prueba,aviso,terminado}'::text[] || jsonb_build_object('order_number', pedido.order_number,
    'branch', pedido.branch_id, 'repetido', pedido.created_at <> now(), 'estado', pedido.status,
    'created_at', pedido.created_at);
end $$;

-- Adds a customer, unless the number is in the book already: what stands there is kept.
create or replace function public.api_cliente(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  nombre text := privado.recortar(p_datos ->> 'name', 200);
  telefono text := privado.telefono_nacional(p_company, p_datos ->> 'phone');
  cliente uuid;
  es_nuevo boolean;
begin
  if nombre is null or not privado.es_telefono(p_company, telefono) then
    raise exception 'Faltan el nombre (name) o el teléfono a % dígitos (phone)', privado.largo_telefono(p_company);
  end if;
  perform privado.apartar_telefono(p_company, telefono);
  cliente = privado.cliente_de_telefono(p_company, telefono);
  es_nuevo = cliente is null;
  if es_nuevo then
    perform privado.exigir_cupo_de_api(p_company);
    insert into public.customers (company_id, name, phone, email, source)
    values (p_company, nombre, telefono, privado.recortar(p_datos ->> 'email', 200), 'api') returning id into cliente;
  end if;
  return jsonb_build_object('customer_id', cliente, 'es_nuevo', es_nuevo);
end $$;

-- The sales of all branches; without dates, those of the day that each of them is serving.
create or replace function public.api_ventas(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  desde date;
  hasta date;
begin
  -- Written any other way the database would guess which number is the month.
  if concat_ws(' ', p_datos ->> 'desde', p_datos ->> 'hasta') !~ '^(\d{4}-\d\d-\d\d( |$))*$' then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end if;
  begin
    select coalesce((p_datos ->> 'desde')::date, min(privado.jornada(b.id)), privado.hoy(p_company)),
      coalesce((p_datos ->> 'hasta')::date, max(privado.hoy(p_company, b.id)), privado.hoy(p_company))
    into desde, hasta from public.branches b where b.company_id = p_company;
  exception when data_exception then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end;
  -- A board that asks every minute would otherwise read years of orders each time.
  if hasta - desde not between 0 and 92 then
    raise exception 'Pide de 1 a 93 días, del primero (desde) al último (hasta)';
  end if;
  return privado.ventas(array(select b.id from public.branches b where b.company_id = p_company), desde, hasta)
    || jsonb_build_object('desde', desde, 'hasta', hasta, 'sucursales', (
      select coalesce(jsonb_agg(jsonb_build_object('id', b.id, 'nombre', b.name) order by b.display_order, b.id), '[]')
      from public.branches b where b.company_id = p_company));
end $$;

-- What is moved into a public bucket begins to be published as well.
create trigger contar_archivo before insert or update of bucket_id on storage.objects for each row
  when (new.owner_id is not null) execute function privado.contar_archivo();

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
      -- Not before the last one was counted: today's cash would be a card's of a day whose slips were compared long ago.
      (select max(s.closed_at) from public.cash_register_sessions s where s.user_id = auth.uid() and s.branch_id = p_branch)), p_fondo)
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
  -- A page that asks again never heard the answer. Another one of the same till, mostly the same page reloaded, waits, and is
  -- told like other tills: a power cut may have taken from it what was at the printer.
  insert into privado.comandas_reclamadas as c (branch_id, batch_id, area_id, device_id, pagina, renglones)
  values (p_branch, p_batch, p_area, p_device, p_pagina, p_renglones[:1000])
  on conflict (branch_id, batch_id, area_id) do update set reclamada_en = now(), pagina = excluded.pagina, renglones = excluded.renglones
    where c.device_id = excluded.device_id and c.confirmada_en is null and (p_avisada is distinct from false or not c.quitada and c.pagina = excluded.pagina)
      and (c.pagina = excluded.pagina or c.reclamada_en < now() - interval '45 seconds');
  if found then
    return true;
  end if;
  return (select false from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
      and c.confirmada_en is not null);
end $$;

-- A checklist without an hour has the whole day, until the branch has served it. An hour of the night is that of its closing, after
-- midnight: at eight in the evening nobody can have done yet what is due at half past one. Where the house opens within four hours, it
-- is the morning's: a baker begins at half past three.
create or replace function privado.vencer_checklists() returns void language sql set search_path = ''
as $$
  update public.checklist_assignments a set status = 'overdue'
  from public.branches b join privado.business_settings h on h.branch_id = b.id
  cross join lateral (select greatest(case when h.web_close_time < h.web_open_time then h.web_close_time - time '00:00' end,
    least('04:00', h.web_open_time - time '04:00')) as fin) noche
  where b.id = a.branch_id and a.status = 'pending' and a.recurring_days is null and case
    when a.due_time is null then a.due_date < privado.jornada(b.id)
    else (a.due_date + (a.due_time::time - time '00:00' <= noche.fin)::integer + a.due_time::time)
      at time zone privado.zona(b.company_id, b.id) <= now() end;
  -- Of a repeating one the last that was missed is enough to know: nobody opens the kitchen of three weeks ago.
  update public.checklist_assignments a set status = 'cancelled'
  where a.status = 'overdue' and exists (
    select from public.checklist_assignments d
    where d.pattern_id = a.pattern_id and d.due_date > a.due_date and d.status = 'overdue');
$$;

-- What a line of the payroll or of the fixed costs really came to, the latest amount first. What a change made a third or three times as
-- much was a typo and no raise: it was never owed, and its days cost what the next ones do. Unless somebody was paid about that: a wage
-- lacks a day, electricity is another amount each month. Compared one by one: after some years of inflation every honest rent is three
-- times the first. Where the amount has stayed, and it is only paid more rarely, payments tell nothing. A wage was no other one then,
-- either way: forms begin with "weekly", and who is paid 12,000 a month had cost 52,000 until somebody saw it.
create or replace function privado.montos_ciertos(suya uuid, pagados numeric[], es_sueldo boolean default false)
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

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month. One that was paid before had only been written down late. One that has ended, or whose
-- branch has closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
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
  -- What was paid in the period, and in the whole month in which the period ends.
  pagos as (
    select * from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= least(desde, date_trunc('month', hasta)::date)
      and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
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
  -- A smaller bill, or a wage without a day of absence, has been paid all the same, also where each week lacks one.
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - p.del_mes as monto
    from debidas d cross join lateral (
      select coalesce(sum(case when p.monto > d.un_pago / 2 then greatest(p.monto, d.un_pago) else p.monto end), 0) as del_mes
      from pagos p where p.tipo = d.tipo and p.linea = d.id and p.fecha >= date_trunc('month', hasta)) p
    where d.monto - p.del_mes >= d.un_pago / 2
  )
  select t.tipo,
    coalesce((select sum(p.monto) from pagos p where p.tipo = t.tipo and p.fecha between desde and hasta), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- Whether a text message may go to the number once more: messages to satellites, and to some countries, cost a hundred times as
-- much. Its owner gets few, whichever restaurants somebody has send them. Gives what to tell the caller, null if it may.
create or replace function privado.falta_para_sms(empresa uuid, numero text) returns text language plpgsql set search_path = ''
as $$
declare
  completo text := case when starts_with(numero, '+') then substr(numero, 2) else concat((select p.prefijo
    from public.companies e join privado.paises() p using (country) where e.id = empresa), numero) end;
begin
  return case
    when not exists (select from privado.paises() p where starts_with(completo, regexp_replace(p.prefijo, '^549$', '54')))
      then 'No mandamos códigos a celulares de ese país'
    when not privado.contar_intento('sms a ' || completo, 6, interval '1 hour')
      then 'Ya mandamos muchos códigos a ese celular: espera una hora'
    when not privado.contar_intento('sms del dia a ' || completo, 20, interval '1 day')
      then 'Ya mandamos muchos códigos a ese celular: sigue mañana' end;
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
    perform privado.avisar_del_club((privado.sucursales())[1], jsonb_build_object('customer_id', p_customer),
      format('Dio %s de saldo a %s: %s', privado.con_moneda(privado.empresa(), monto),
        (select k.name from public.customers k where k.id = p_customer), btrim(p_motivo)));
  end if;
end $$;

-- Puts a customer's name on orders that the caller has just charged: the one whom the till has found (p_customer), or by phone,
-- new ones included. An order that has a customer keeps him. Null for p_acepta leaves open whether they want promotions. p_clave
-- is the key of the charge: one that waited without network names its customer when it arrives, and its till may be closed by then.
create or replace function public.caja_ligar_cliente(p_order_ids uuid[], p_phone text, p_name text default null,
  p_acepta boolean default null, p_club boolean default false, p_customer uuid default null, p_clave text default null)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  sin_nombre constant text := 'Cliente';
  empresa uuid := privado.empresa();
  celular text := privado.telefono_nacional(empresa, p_phone);
  -- What was charged together earns together: named one by one, each order would earn again what the charge already did.
  pedidos uuid[] := array(
    select id from unnest(p_order_ids) id
    union
    select o.id from public.orders n
    join public.orders o on o.cash_session_id = n.cash_session_id and o.paid_at = n.paid_at
    where n.id = any (p_order_ids) and n.company_id = empresa);
  cobro_at timestamptz := (select o.created_at from privado.operaciones o where o.company_id = empresa
    and o.clave = p_clave || '/' || md5(array(select distinct id from unnest(p_order_ids) id order by id)::text)
    -- Other calls choose their keys, too.
    and o.respuesta ? 'cobrado');
  -- Who ordered with this number has said his name: the till does not ask again.
  nombre text := coalesce(nullif(btrim(p_name), ''), (select nullif(btrim(o.customer_name), '') from public.orders o
    where o.id = any (p_order_ids) and o.company_id = empresa and privado.numero_buscado(o.customer_phone) = celular limit 1), sin_nombre);
  cliente uuid := (select k.id from public.customers k where k.id = p_customer and k.company_id = empresa);
  es_nuevo boolean;
  inscrito boolean := false;
  ganado numeric;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if cliente is null and not privado.es_telefono(empresa, celular) then
    -- One who was joined with his other record meanwhile is found by the number.
    if p_customer is not null then
      perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
    end if;
    raise exception 'El celular debe tener % dígitos', privado.largo_telefono(empresa);
  end if;
  perform from public.orders o where o.id = any (pedidos) and o.company_id = empresa order by o.id for no key update;
  if exists (
    select from unnest(pedidos) pedido
    where not exists (select from public.orders o join public.cash_register_sessions s on s.id = o.cash_session_id
      where o.id = pedido and o.status = 'pagado' and s.user_id = auth.uid()
        and (s.status = 'open' or cobro_at is not null)))
  then
    raise exception 'Esa venta no se cobró en tu caja';
  end if;

  perform privado.apartar_telefono(empresa, celular);
  cliente = coalesce(cliente, (
    select o.customer_id from public.orders o join public.customers k on k.id = o.customer_id
    where o.id = any (pedidos) and privado.numero_buscado(k.phone) = celular order by o.created_at, o.id limit 1),
    privado.cliente_de_telefono(empresa, celular));
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, source, acepta_promos)
    values (empresa, nombre, celular, 'caja', p_acepta) returning id into cliente;
  else
    update public.customers k
    set acepta_promos = coalesce(p_acepta, k.acepta_promos),
      name = case when k.name = sin_nombre then nombre else k.name end
    where k.id = cliente;
  end if;
  if exists (select from public.club_movimientos v where v.order_id = any (pedidos) and v.customer_id <> cliente) then
    raise exception 'Esa venta ya cuenta en el Club para otro cliente';
  end if;
  -- The till asks for the number while it charges. Later on, anonymous sales could become somebody's own balance.
  perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'customer_id', cliente),
    format('Puso a nombre de %s (%s) la venta %s, que ya estaba cobrada', (select k.name from public.customers k where k.id = cliente),
      coalesce(nullif(celular, ''), 'con su tarjeta'), o.order_number))
  from public.orders o
  where o.id = any (pedidos) and coalesce(cobro_at, o.paid_at) < now() - interval '10 minutes' and o.customer_id is null;
  -- Whoever shows the card of an account has this purchase there, whatever number it was made with.
  update public.orders o set customer_id = cliente, de_su_cuenta = k.user_id is not null
  from public.customers k where o.id = any (pedidos) and coalesce(o.customer_id, cliente) = cliente and k.id = cliente;
  if not exists (select from public.orders o where o.id = any (pedidos) and o.customer_id = cliente) then
    raise exception 'Esa venta ya es de otro cliente';
  end if;

  if p_club and exists (select from public.club_config c where c.company_id = empresa and c.activo) then
    inscrito = privado.club_agregar(cliente, 'caja');
  end if;
  ganado = privado.club_abonar(pedidos);
  return jsonb_build_object('club_ganado', ganado, 'club_saldo', privado.club_abrir_saldo(cliente, pedidos),
    'club_inscrito', inscrito, 'nuevo', es_nuevo,
    'visitas', (select count(*) from public.orders o where o.customer_id = cliente and o.status = 'pagado'));
end $$;

-- A cashier who has strangers' purchases earn for a number of his own pays the next guest's bill from that balance, and
-- keeps the cash. So the managers hear, once a month for each customer, of balance that the same hand takes which it has
-- given in this shift, or several times in one. Guests who come back another day are no reason to.
create or replace function privado.vigilar_saldo_propio(socio uuid, pedido uuid, cantidad numeric) returns void language plpgsql
set search_path = ''
as $$
begin
  -- What he had before pays first, and has to have paid less than half: a guest who eats twice in one shift spends what he has.
  if privado.tiene_rol('cajero', 'encargado')
    and cantidad / 2 + (select sum(v.monto) from public.club_movimientos v where v.customer_id = socio) < (select sum(d.dado) from (
      select sum(v.monto) as dado from public.club_movimientos v
      join public.orders o on o.id = v.order_id
      join public.cash_register_sessions s on s.id = o.cash_session_id and s.user_id = auth.uid()
      where v.customer_id = socio and v.tipo in ('gana', 'bono') and v.created_at > now() - interval '90 days'
      group by s.id having s.status = 'open' or count(distinct o.paid_at) > 1) d)
    and not exists (select from public.conflictos_sync n where n.user_id = auth.uid() and n.tipo = 'club'
      and n.payload ->> 'saldo_de' = socio::text and n.created_at > now() - interval '30 days')
  then
    perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'saldo_de', socio),
      format('Cobró la venta %s con %s de saldo de %s, que ganó con ventas de la misma caja', o.order_number,
        privado.con_moneda(o.company_id, cantidad), (select k.name from public.customers k where k.id = socio)))
    from public.orders o where o.id = pedido;
  end if;
end $$;

-- Since when orders from outside wait that no screen of the kitchen has shown: it has no network, or its screens are off, and
-- their guests wait for nothing. Where tickets are printed, the site pauses by itself once a station has been heard of. A kitchen
-- without screens leaves every order so, and a new one has finished none: there whoever has a drawer open sees it.
create or replace function public.pedidos_sin_ver(p_branch uuid) returns table (desde timestamptz) language sql stable security definer
set search_path = ''
as $$
  select o.created_at from public.orders o join privado.business_settings a using (branch_id)
  where o.branch_id = p_branch and p_branch = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin')
    and o.status = 'pendiente' and (o.source = 'web' or o.is_call_center) and not privado.por_confirmar(o)
    and o.created_at between now() - interval '12 hours' and now() - interval '5 minutes'
    and case when a.usa_comandera then not exists (select from public.comandera_estaciones e where e.branch_id = p_branch)
      else privado.cocina_termina(p_branch)
        or not exists (select from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open') end
  order by o.created_at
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
  -- Who paid at the counter for what he takes along is called there.
  join public.orders o on o.id = r.order_id and o.branch_id = p_branch and o.status <> 'cancelado'
    and (o.status = 'pagado' and o.is_takeaway) is not true
  left join public.restaurant_tables m on m.id = o.table_id
  cross join lateral (select privado.listo_en(r.order_id, r.batch_id) as listo offset 0) l
  where l.listo > p_desde and p_branch = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
  order by l.listo
$$;

-- A slip is put right at once. What comes back to the fire much later, after all of its round had gone out, is cooked a second time,
-- and nobody pays for it.
create or replace function privado.avisar_de_reabiertos() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.avisar(o.branch_id, jsonb_build_object('order_id', o.id), format('Reabrió en cocina %s de la orden %s, que salió a las %s',
    r.platillos, o.order_number, to_char(r.salio at time zone privado.zona(o.company_id, o.branch_id), 'HH24:MI')))
  from (
    select i.order_id, i.batch_id, max(c.crossed_at) as salio,
      string_agg(format('%s× %s', i.quantity, i.product_name), ', ' order by i.orden) as platillos
    from cambiados c join public.order_items i on i.id = c.order_item_id group by 1, 2
  ) r join public.orders o on o.id = r.order_id
  where r.salio < now() - interval '15 minutes' and not exists (
    select from public.order_items i where i.order_id = r.order_id and i.batch_id is not distinct from r.batch_id
      and privado.se_prepara(i.product_id, i.branch_id) and i.id not in (select c.order_item_id from cambiados c)
      and not exists (select from public.kitchen_crossed_items t where t.order_item_id = i.id));
  return null;
end $$;

create trigger avisar_de_reabiertos after delete on public.kitchen_crossed_items
  referencing old table as cambiados for each statement when (current_user = 'authenticated')
  execute function privado.avisar_de_reabiertos();

create trigger exigir_nombre_de_uno before update of full_name on public.profiles
  for each row when (current_user = 'authenticated' and new.full_name is distinct from old.full_name) execute function privado.exigir_nombre_de_uno();

-- A text as it is read and looked for: without accents and capitals, and without letters and second blanks that nobody sees.
create or replace function privado.para_buscar(escrito text) returns text language sql immutable set search_path = ''
as $$
  select btrim(regexp_replace(regexp_replace(normalize(lower(escrito), nfd),
    '[\u00ad\u0300-\u036f\u200b-\u200f\u2028-\u202e\u2060-\u206f\ufe00-\ufe0f\ufeff]', '', 'g'),
    '[\s\u00a0\u1160\u2000-\u200a\u202f\u205f\u2800\u3000\u3164\uffa0]+', ' ', 'g'))
$$;

create trigger cerrar_sesiones_al_irse after update on public.company_domains for each row
  when (old.verified_at is not null and (new.verified_at is null
    or new.revision #>> '{guia,dns,mensaje}' <> coalesce(old.revision #>> '{guia,dns,mensaje}', '')))
  execute function privado.cerrar_sesiones_del_dominio();

-- Who works in a branch and can come in: whoever is shut out stays bound to it, and would be given food that nobody brings.
-- The administration works in all of them, also in those that opened later. `p_todos`: those who are shut out, too, for who has left may
-- still have to be paid.
create or replace function public.personal_de_sucursal(p_branch uuid, p_todos boolean default false) returns setof uuid
language sql stable security definer set search_path = ''
as $$
  select e.user_id from (
    select u.user_id from public.user_branches u where u.branch_id = p_branch
    union select r.user_id from public.user_roles r
      where r.company_id = privado.empresa() and r.role in ('admin', 'co_admin')) e
  where p_branch = any (privado.sucursales()) and (p_todos or privado.puede_entrar(e.user_id))
$$;

-- What a line of the payroll or of the fixed costs comes to from which day on: months that are over keep their costs. It is nothing
-- where the line has ended, or its branch has closed. A slip that is mended on the same day was never true.
create or replace function privado.anotar_monto() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if tg_op = 'DELETE' then
    delete from privado.montos_recurrentes m where m.linea = old.id;
    return null;
  end if;
  insert into privado.montos_recurrentes (linea, branch_id, desde, monto, frecuencia)
  select new.id, b.id, case tg_op when 'INSERT' then (new.created_at at time zone privado.zona(b.company_id, b.id))::date
      else privado.hoy(b.company_id, b.id) end,
    case when new.is_active and b.is_active then (to_jsonb(new) ->> tg_argv[0])::numeric end, to_jsonb(new) ->> tg_argv[1]
  from public.branches b where b.id = new.branch_id
  on conflict (linea, desde) do update set monto = excluded.monto, frecuencia = excluded.frecuencia;
  return null;
end $$;

create trigger anotar_monto after insert or delete or update of salary, payment_frequency, is_active on public.payroll
  for each row execute function privado.anotar_monto('salary', 'payment_frequency');

create trigger anotar_monto after insert or delete or update of amount, frequency, is_active on public.fixed_expenses
  for each row execute function privado.anotar_monto('amount', 'frequency');

create or replace function privado.anotar_cierre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.payroll n set is_active = true where n.branch_id = new.id and n.is_active;
  update public.fixed_expenses f set is_active = true where f.branch_id = new.id and f.is_active;
  return null;
end $$;

create trigger anotar_cierre after update of is_active on public.branches
  for each row when (new.is_active <> old.is_active) execute function privado.anotar_cierre();

-- A line that is written down again is the old one, with what it was paid this month: rent that was paid would be owed again. So is
-- one that follows at once, paid or not: a typo that somebody has ended, instead of putting it right, would be owed for good.
-- The trigger names where its payments are, how they refer to it, what makes it the same one, and by which name they know it.
create or replace function privado.seguir_recurrente() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy date := privado.hoy(new.company_id, new.branch_id);
  mes date := date_trunc('month', hoy);
  anterior uuid;
begin
  execute format('select l.id from public.%I l where l.branch_id = ($1).branch_id and not l.is_active
    and lower(btrim(l.%4$I::text)) = lower(btrim(($1).%4$I::text))
    and (exists (select from public.%2$I p where p.%3$I = l.id and p.fecha >= $2)
      or exists (select from privado.montos_recurrentes m where m.linea = l.id and m.desde >= $3 - 1)) order by l.created_at desc limit 1',
    tg_table_name, tg_argv[0], tg_argv[1], tg_argv[2]) into anterior using new, mes, hoy;
  if anterior is not null then
    execute format('update public.%I p set %2$I = $1 where p.%2$I = $2', tg_argv[0], tg_argv[1]) using new.id, anterior;
    delete from privado.montos_recurrentes m where m.linea = new.id;
    update privado.montos_recurrentes m set linea = new.id where m.linea = anterior;
    execute format('update public.%1$I l set created_at = a.created_at, is_active = l.is_active from public.%1$I a
      where l.id = $1 and a.id = $2', tg_table_name) using new.id, anterior;
    execute format('delete from public.%I l where l.id = $1', tg_table_name) using anterior;
  end if;
  -- Those whose line was deleted before lines could end.
  execute format('update public.%I p set %I = $1 where p.branch_id = $2 and p.%2$I is null and p.fecha >= $3 and p.%I = $4',
    tg_argv[0], tg_argv[1], tg_argv[3])
  using new.id, new.branch_id, mes, coalesce(to_jsonb(new) ->> 'name',
    (select f.full_name from public.profiles f where f.user_id = (to_jsonb(new) ->> 'user_id')::uuid));
  return null;
end $$;

-- Two people may write down the same payment. What is paid in parts has several days or amounts. The trigger names the
-- columns that make it the same one.
create or replace function privado.pago_una_vez() returns trigger language plpgsql set search_path = ''
as $$
declare
  repetido boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended(concat('pago ', tg_table_name, ' ', to_jsonb(new) ->> tg_argv[0]), 0));
  execute format('select exists (select from public.%I p where p.id <> ($1).id and %s)', tg_table_name, (
    select string_agg(format(case
      when to_jsonb(new) ->> columna is null then 'p.%1$I is null'
      when columna in ('concepto', 'name') then 'lower(btrim(p.%1$I)) = lower(btrim(($1).%1$I))'
      else 'p.%1$I = ($1).%1$I' end, columna), ' and ')
    from unnest(tg_argv) columna))
  into repetido using new;
  if repetido then
    raise exception '%', case tg_table_name
      when 'payroll' then 'Esa persona ya tiene su nómina en esta sucursal: edítala.'
      when 'fixed_expenses' then 'Ese gasto fijo ya está registrado. Si son dos, ponles nombres distintos.'
      when 'saldos_movimientos' then 'Ese movimiento ya está registrado. Si es otro, di en la nota de qué o de quién.'
      when 'additional_income' then 'Ese ingreso ya está registrado. Si son dos, ponles conceptos distintos.'
      else format('%s Si fueron dos, borra el primero y captura la suma.', case tg_table_name
        when 'inversion_participaciones' then 'Esa participación ya está registrada.' else 'Ese pago ya está registrado.' end) end;
  end if;
  return new;
end $$;

-- Who took or brought the money, and what for, stands in the note alone: two waiters get the same tips, and cash goes to the bank
-- twice a day. An account is counted as often as somebody likes.
create trigger pago_una_vez before insert on public.saldos_movimientos for each row when (new.tipo <> 'conteo')
  execute function privado.pago_una_vez('branch_id', 'cuenta', 'tipo', 'fecha', 'monto', 'concepto');

-- What has been written down for the same amount, and where: one bill may be an expense, a wage, a fixed cost, the warehouse's or one
-- of the whole restaurant, and would count twice. Everybody hears of what he may read; without a branch, of all but expenses. Vegetables
-- are bought for all kinds of amounts, and by a warehouse so often that a month has some round sum twice.
create or replace function public.mismo_monto(p_branch uuid, p_fecha date, p_monto numeric, p_categoria text default null)
returns table (nombre text, lugar text) language sql stable set search_path = ''
as $$
  with mes as (select date_trunc('month', p_fecha)::date as empieza, (date_trunc('month', p_fecha) + interval '1 month')::date as fin)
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
    union all
    select g.name, 'Gastos' from mes join public.expenses g on g.expense_date >= mes.empieza and g.expense_date < mes.fin
    where g.branch_id = p_branch and g.amount = p_monto and g.category is distinct from 'ingredients'
  ) r where p_categoria is distinct from 'ingredients'
$$;

-- What is null of the first two stays as it is: without the paper's width the whole printer.
create or replace function public.guardar_comandera(p_branch uuid, p_usa boolean, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null) returns void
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
  p_host text default null, p_puerto integer default null, p_nombre text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir((select a.branch_id from public.work_areas a where a.id = p_area), 'admin', 'co_admin');
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  update public.work_areas set impresora_tipo = p_tipo, impresora_host = p_host, impresora_puerto = p_puerto,
    impresora_nombre = p_nombre, impresora_ancho_mm = p_ancho_mm
  where id = p_area;
end $$;

create or replace function public.bodega_registrar_compra(p_bodega uuid, p_items jsonb, p_actualizar_costo boolean,
  p_supplier uuid default null, p_fecha date default null, p_factura text default null, p_notas text default null,
  p_clave text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  compra public.bodega_compras;
  renglon record;
  registrada integer;
begin
  perform privado.exigir_bodega(p_bodega);
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_supplier, p_fecha, p_factura, p_notas, p_items,
    p_actualizar_costo)) is not null
  then
    return;
  end if;
  perform privado.exigir_insumos(array(
    select i.ingredient_id from jsonb_to_recordset(p_items) i (ingredient_id uuid)));
  if p_supplier is not null and not exists (
    select from public.suppliers s where s.id = p_supplier and s.company_id = empresa)
  then
    raise exception 'Ese proveedor ya no existe: elige otro';
  end if;
  if p_items = '[]' then
    raise exception 'Agrega al menos un insumo con cantidad.';
  end if;
  if exists (select from jsonb_to_recordset(p_items) i (costo_unitario numeric)
    where (i.costo_unitario between 0 and 9999999) is not true)
  then
    raise exception 'Revisa los costos';
  end if;

  insert into public.bodega_compras (bodega_id, supplier_id, folio, fecha, factura, notas, total)
  select p_bodega, p_supplier,
    coalesce((select max(c.folio) from public.bodega_compras c where c.company_id = empresa), 0) + 1,
    coalesce(p_fecha, privado.hoy(empresa)), nullif(btrim(p_factura), ''), nullif(btrim(p_notas), ''),
    privado.redondear_centavos(sum(privado.cantidad(i.cantidad) * i.costo_unitario))
  from jsonb_to_recordset(p_items) i (cantidad numeric, costo_unitario numeric)
  returning * into compra;
  -- Two people may write down the same delivery. "Nota" names none, and a part or a correction comes to another total.
  select c.folio into registrada from public.bodega_compras c
  where c.bodega_id = p_bodega and c.id <> compra.id and c.supplier_id = p_supplier and c.total = compra.total
    and lower(c.factura) = lower(compra.factura) and c.factura ~ '\d'
  order by c.folio limit 1;
  if found then
    raise exception 'Esa factura ya está registrada: es la compra #%.', registrada;
  end if;
  insert into public.bodega_compra_items (compra_id, ingredient_id, cantidad, costo_unitario)
  select compra.id, i.ingredient_id, i.cantidad, i.costo_unitario
  from jsonb_to_recordset(p_items) i (ingredient_id uuid, cantidad numeric, costo_unitario numeric);

  for renglon in
    select i.ingredient_id as insumo, i.cantidad, i.costo_unitario as costo
    from public.bodega_compra_items i where i.compra_id = compra.id order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(p_bodega, renglon.insumo, renglon.cantidad, 'compra', 'Compra #' || compra.folio,
      renglon.costo);
  end loop;
  if p_actualizar_costo then
    perform privado.llevar_costos(p_bodega, array(
      select distinct i.ingredient_id from public.bodega_compra_items i where i.compra_id = compra.id));
  end if;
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
    -- The branches have paid that average since, and would give it back with what is cancelled.
    update public.traspaso_items i set costo_unitario = s.costo_promedio
    from public.bodega_stock s join public.traspasos t using (bodega_id)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo and t.enviado_at > compra.created_at
      and i.traspaso_id = t.id and i.ingredient_id = renglon.insumo and i.costo_unitario = hay.costo_promedio;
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
-- is the administration's: a count puts the stock right, but not what the branch has spent.
create or replace function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_corrige boolean default false)
returns jsonb language plpgsql security definer set search_path = ''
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

-- The other way round, too: where a branch had the restaurant's own address or number, every page of the site would go on telling the
-- old one. What several branches share is the house's, and stays.
create or replace function privado.llevar_contacto() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  select case when bool_or(b.phone = old.phone) is not true then old.phone end,
    case when bool_or(b.whatsapp = old.whatsapp) is not true then old.whatsapp end,
    case when bool_or(b.address = old.address) is not true then old.address end
  into old.phone, old.whatsapp, old.address from public.branches b where b.company_id = new.company_id and b.id <> new.id;
  update public.companies c set contact = c.contact || jsonb_strip_nulls(jsonb_build_object(
    'phone', privado.numero_que_sigue(c.id, c.contact ->> 'phone', old.phone, nullif(new.phone, '')),
    'whatsapp', privado.numero_que_sigue(c.id, c.contact ->> 'whatsapp', old.whatsapp, nullif(new.whatsapp, '')),
    'address', case when btrim(c.contact ->> 'address') = btrim(old.address) then nullif(btrim(new.address), '') end))
  where c.id = new.company_id;
  return null;
end $$;

create trigger llevar_contacto after update of address, phone, whatsapp on public.branches for each row
  when (current_user = 'authenticated' and (new.address, new.phone, new.whatsapp) is distinct from (old.address, old.phone, old.whatsapp))
  execute function privado.llevar_contacto();

-- A dish that costs less for a while and then as much as before: what was sold meanwhile is a discount that nobody gave.
create or replace function privado.anotar_rebaja() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  platillo uuid := coalesce(to_jsonb(new) ->> 'product_id', new.id::text)::uuid;
  -- Of a dish with several prices the others tell nothing: beside arrachera, honest chicken would always have been cheap.
  version uuid := nullif(new.id, platillo);
begin
  perform privado.anotar_sin_venta(v.branch_id, 'cortesia', 0, v.piezas * (new.price - old.price),
    format('%s costó %s por un rato', v.nombre, privado.con_moneda(new.company_id, old.price)), null)
  from (
    select i.branch_id, min(i.product_name) as nombre, sum(i.quantity) as piezas, min(i.created_at) as desde
    from public.branches b join public.order_items i on i.branch_id = b.id and i.created_at > now() - interval '1 day'
    where b.company_id = new.company_id and i.product_id = platillo and i.protein_id is not distinct from version
      and i.unit_price = old.price and i.promo_id is null
      and not exists (select from public.orders o where o.id = i.order_id and o.status = 'cancelado')
    group by i.branch_id
  ) v
  where exists (select from public.order_items i where i.branch_id = v.branch_id and i.created_at > now() - interval '30 days'
    and i.product_id = platillo and i.protein_id is not distinct from version and i.created_at < v.desde
    and i.unit_price > 1.25 * old.price);
  return null;
end $$;

create trigger anotar_rebaja after update of price on public.products
  for each row when (new.price > 1.25 * old.price) execute function privado.anotar_rebaja();

create trigger anotar_rebaja after update of price on public.product_proteins
  for each row when (new.price > 1.25 * old.price) execute function privado.anotar_rebaja();

-- Checks and prices what the site asks for, as it would be stored now. Nothing that the page has checked is taken for
-- granted. Without an account the order is a guest's, by name and number. Where the caller knows who orders, it names no
-- visitor: an assistant that takes a restaurant's calls orders for everybody.
create or replace function privado.preparar_pedido_web(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[]) language plpgsql set search_path = ''
as $$
declare
  r record;
  ajustes privado.business_settings;
  estado record;
  cliente public.customers;
begin
  -- A kitchen cooks what comes in. Half a town may share the address of its mobile network, so it may order much.
  if visitante is not null
    and not (privado.contar_de_direccion('pedidos web ' || empresa, visitante, 100, interval '1 hour')
      and privado.contar_de_direccion('pedidos web', visitante, 1000, interval '1 hour'))
  then
    raise exception 'Demasiados pedidos seguidos. Espera un rato o llama al restaurante.';
  end if;
  select * into r from jsonb_to_record(solicitud) r (branch text, order_type text, address text, lat float8, lng float8,
    lugar_aproximado boolean, notes text, items jsonb, cupon text, usar_saldo boolean, guest jsonb, payment_method text);
  if usuario is null then
    cliente.name = privado.recortar(privado.en_un_renglon(r.guest ->> 'name'), 80);
    cliente.phone = privado.telefono_nacional(empresa, r.guest ->> 'phone');
    case
      when (length(cliente.name) >= 2) is not true then raise exception 'Escribe tu nombre para el pedido.';
      when not privado.es_telefono(empresa, cliente.phone) then
        raise exception 'Escribe tu WhatsApp a % dígitos.', privado.largo_telefono(empresa);
      else null;
    end case;
  else
    cliente = privado.cliente_del_sitio(empresa, usuario);
    -- One order at a time: two at once would both be a customer's first.
    select * into cliente from public.customers k where k.id = cliente.id for no key update;
  end if;

  pedido.order_type = r.order_type;
  if r.order_type = 'pickup' then
    pedido.branch_id = (select b.id from privado.sucursales_web(empresa) b where b.id::text = r.branch);
    if pedido.branch_id is null then
      raise exception 'Elige en qué sucursal pasas por tu pedido.';
    end if;
  elsif r.order_type = 'delivery' then
    pedido.branch_id = privado.sucursal_que_cubre(empresa, r.lat, r.lng);
    pedido.customer_address = privado.recortar(privado.en_un_renglon(r.address), 500);
    -- What a customer has shown on a map without streets tells who delivers. The driver goes by the address.
    if r.lugar_aproximado is not true then
      pedido.delivery_lat = r.lat;
      pedido.delivery_lng = r.lng;
    end if;
    case
      when pedido.customer_address is null then raise exception 'Escribe tu dirección de entrega.';
      when r.lat is null or r.lng is null then
        raise exception 'No pudimos ubicar tu dirección. Revísala o elige recoger en sucursal.';
      when pedido.branch_id is null then
        raise exception 'Tu dirección está fuera de nuestra zona de reparto. Elige recoger en sucursal o una dirección dentro del área.';
      else null;
    end case;
  else
    raise exception 'No se reconoce el tipo de pedido';
  end if;
  select * into ajustes from privado.business_settings a where a.branch_id = pedido.branch_id;
  select * into estado from privado.estado_de_pedidos(pedido.branch_id, true);
  case
    when not estado.abierta then
      raise exception '%', case when estado.etiqueta like 'Por ahora%' then estado.etiqueta
        else 'El local está cerrado para pedidos en línea en este momento' end;
    when r.order_type = 'delivery' and not ajustes.delivery_enabled then
      raise exception 'Esta sucursal no ofrece entrega a domicilio. Elige recoger en sucursal.';
    when r.order_type = 'pickup' and not ajustes.pickup_enabled then
      raise exception 'Esta sucursal no permite recoger en sucursal.';
    else null;
  end case;

  -- The kitchen prints all of it, and anybody may write it. The site's fields hold no more: `letrasParaNota`.
  if exists (select from (select r.notes union all select i ->> 'notes' from jsonb_array_elements(r.items) i) n (nota)
    having max(length(nota)) > 1000 or sum(length(nota)) > 1000 + 100 * jsonb_array_length(r.items))
  then
    raise exception 'Tus notas para la cocina son muy largas. Acórtalas un poco.';
  end if;
  lineas = privado.preciar_de_fuera(empresa, pedido.branch_id, (
    select jsonb_agg(i || jsonb_build_object('notes', privado.en_un_renglon(i ->> 'notes')) order by n)
    from jsonb_array_elements(r.items) with ordinality x (i, n)));
  pedido = privado.con_cuenta(empresa, pedido, privado.cuenta_de_fuera(empresa, pedido.branch_id, r.order_type, lineas,
    privado.revisar_cupon(empresa, r.cupon, usuario, visitante)));
  pedido.club_usado = case when r.usar_saldo and usuario is not null
    then privado.saldo_para(cliente.id, pedido.total - pedido.delivery_fee - pedido.discount_amount) else 0 end;
  if pedido.club_usado > 0 then
    pedido.discount_amount = pedido.discount_amount + pedido.club_usado;
    pedido.discount_reason = concat_ws(' + ', pedido.discount_reason, 'Saldo de lealtad');
  end if;
  perform privado.exigir_total(empresa, solicitud, pedido.total - pedido.discount_amount);
  pedido.source = 'web';
  pedido.notes = privado.en_un_renglon(r.notes);
  pedido.customer_id = cliente.id;
  pedido.customer_name = cliente.name;
  pedido.customer_phone = cliente.phone;
  pedido.payment_method = case when r.payment_method in ('efectivo', 'transferencia', 'tarjeta') then r.payment_method end;
end $$;

-- Takes back a customer's own order that nobody has begun to cook. What was paid by card goes back: the session is told.
create or replace function public.cliente_cancelar(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
  se_prepara boolean;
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
  se_prepara = exists (select from public.order_items i where i.order_id = pedido.id and privado.se_prepara(i.product_id, i.branch_id));
  se_marca = se_prepara and exists (select from public.kitchen_completed_batches k
    where k.branch_id = pedido.branch_id and k.completed_at > now() - interval '1 day');
  if pedido.status not in ('pendiente', 'cancelado') or pedido.status = 'pendiente' and (privado.ya_salio(pedido.id)
    -- A round that the till adds makes a dinner "pendiente" again that was eaten.
    or 1 < (select count(distinct i.batch_id) from public.order_items i where i.order_id = pedido.id)
    or not se_marca and exists (select from privado.en_papel(pedido.id) p (desde) where p.desde < now() - interval '5 minutes'))
  then
    raise exception 'Tu pedido ya se está preparando. Llama a la sucursal.';
  -- He may have eaten it: tills close what was paid before when they find the time, and his money or balance would go back by
  -- itself. A cashier who had ordered for his guests would keep what they paid him. Cooks forget to mark one, too. Bottles are
  -- handed over as soon as he comes for them.
  elsif pedido.status = 'pendiente' and not privado.por_confirmar(pedido) and now() > (case
    when not se_prepara and pedido.order_type = 'pickup' then pedido.created_at + interval '2 minutes'
    else coalesce(pedido.promised_at, pedido.created_at + interval '30 minutes')
      + case when se_marca then interval '3 hours' else interval '0' end end)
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

-- What a delivery says of its way comes from here. Given to somebody, or taken up once more, it begins anew: the place of the
-- driver before would be shown as his. When he set off and arrived he says himself, because he may have no signal there; it was
-- not before he got it.
create or replace function privado.fechar_entrega() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.driver_id <> old.driver_id or new.status = 'assigned' and old.status <> 'assigned' then
    -- Who brought it, and holds its cash, would be in no record any more.
    if old.delivered_at is not null then
      perform privado.avisar(new.branch_id, jsonb_build_object('order_id', new.order_id), format(
        'Volvió a mandar a domicilio la orden %s, que ya había entregado %s',
        (select o.order_number from public.orders o where o.id = new.order_id),
        (select p.full_name from public.profiles p where p.user_id = old.driver_id)));
    end if;
    new.status = 'assigned';
    new.assigned_at = now();
    new.started_at = null;
    new.delivered_at = null;
    new.current_lat = null;
    new.current_lng = null;
    new.location_updated_at = null;
  else
    new.assigned_at = old.assigned_at;
    new.started_at = case when new.status in ('en_route', 'delivered')
      then coalesce(old.started_at, greatest(privado.hora_de_captura(new.started_at), old.assigned_at)) else old.started_at end;
    new.delivered_at = case when new.status = 'delivered'
      then coalesce(old.delivered_at, greatest(privado.hora_de_captura(new.delivered_at), new.started_at)) else old.delivered_at end;
  end if;
  return new;
end $$;

-- The order names its driver too, also one that is paid and changes no more.
create or replace function privado.nombrar_repartidor() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.orders o set driver_id = new.driver_id where o.id = new.order_id;
  return null;
end $$;

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it, the
-- dearest first. Dishes left over from narrower places fill wider ones, as a cashier would have it.
create or replace function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as materialized (
    select o.* from (select now() at time zone privado.zona(empresa, sucursal) as momento,
      -- A cart knows no branch yet, and would promise tomorrow's promotion after midnight.
      coalesce(privado.sigue_anoche(sucursal, now()), (
        select bool_or(privado.sigue_anoche(b.id, now())) from privado.sucursales_web(empresa) b), false)::integer as noche offset 0) a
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

-- How many minutes an order takes that is made now, as the last ones did: until the kitchen has it ready, or until it is at
-- the door. Null: there were too few to tell.
create or replace function privado.minutos_de_espera(sucursal uuid, canal text) returns integer language sql stable set search_path = ''
as $$
  select case when count(*) >= 5 then greatest(5, least(120,
    5 * ceil(percentile_cont(0.5) within group (order by minutos) / 5)))::integer end
  from (
    (select extract(epoch from a.delivered_at - o.created_at) / 60 as minutos
      from public.orders o join public.delivery_assignments a on a.order_id = o.id and a.status = 'delivered'
      where canal = 'delivery' and o.branch_id = sucursal and o.created_at > now() - interval '14 days'
      order by o.created_at desc limit 30)
    union all
    select extract(epoch from privado.listo_en(r.order_id, r.batch_id) - r.desde) / 60
    from (
      select i.order_id, i.batch_id, min(i.created_at) as desde
      -- By its dishes: where each area finishes its own part, only the bar's rounds of drinks are ever marked as a whole.
      from (select t.order_item_id from public.kitchen_crossed_items t
        where t.branch_id = sucursal and t.crossed_at > now() - interval '14 days' order by t.crossed_at desc limit 100) t
      join public.order_items i on i.id = t.order_item_id
      where canal <> 'delivery' group by 1, 2
    ) r
  ) t
  where minutos between 0 and 300
$$;

-- Where to look for places that go on as somebody has begun to type. Null: this visitor has asked too often, whichever the
-- restaurant, or the day's questions are used up. It counts apart: an address that was typed to its end has to be found all the same.
create or replace function public.sugerir_de_fuera(p_company uuid, p_visitante text) returns jsonb
language sql security definer set search_path = ''
as $$
  select privado.donde_buscar(p_company)
  where privado.contar_de_direccion('sugerir', p_visitante, 60, interval '10 minutes')
    and privado.contar_de_direccion('sugerir en el dia', p_visitante, 1500, interval '1 day')
    and privado.contar_pregunta_al_mapa(p_company)
$$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it, without which
-- nobody may ask today. Null: this visitor has asked too often, whichever the restaurant.
create or replace function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  lugar jsonb;
begin
  if not privado.contar_de_direccion('ubicar', p_visitante, 120, interval '10 minutes') then
    return null;
  end if;
  select jsonb_build_object('lat', l.lat, 'lng', l.lng) into lugar from privado.lugares l
  where strpos(' ' || privado.en_palabras(p_direccion) || ' ', ' ' || l.direccion || ' ') > 0
  order by length(l.direccion) desc limit 1;
  return jsonb_build_object('lugar', lugar) || case when lugar is null
      and privado.contar_de_direccion('ubicar en el dia', p_visitante, 1500, interval '1 day')
      and privado.contar_pregunta_al_mapa(p_company)
    then privado.donde_buscar(p_company) else '{}' end;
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

-- What a branch gave away, threw away and missed on one of its days.
create or replace function public.control_del_dia(p_company uuid, p_fecha date, p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  dia record;
  sin_venta record;
  cortes record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_company is distinct from privado.empresa() then
    raise exception 'No tienes permiso para esto';
  end if;
  select * into dia from privado.periodo(array[p_branch], p_fecha, p_fecha);
  select coalesce(sum(v.platillos) filter (where v.clase = 'anulado'), 0) as platillos,
    coalesce(sum(v.monto) filter (where v.clase = 'anulado'), 0) as monto,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia'), 0) as cortesias,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia' and v.motivo not like 'Cortesía%'), 0) as descuentos into sin_venta
  from privado.sin_venta v where v.branch_id = p_branch and v.dia = p_fecha;
  select count(*) as cuantos, coalesce(sum(s.discrepancy), 0) as diferencia into cortes
  from public.cash_register_sessions s
  where s.branch_id = p_branch and s.closed_at >= dia.abre and s.closed_at < dia.cierra + interval '1 day'
    -- By the evening that it ended: a moment later the branch's day may be the next one.
    and privado.jornada(p_branch, s.closed_at - interval '1 millisecond') = p_fecha;
  return jsonb_build_object(
    'anulados', sin_venta.platillos, 'anulados_monto', sin_venta.monto,
    'cortesias_caja_monto', sin_venta.cortesias, 'descuentos_monto', sin_venta.descuentos,
    'consumo', (
      select coalesce(jsonb_object_agg(c.kind, jsonb_build_object('valor', c.valor)), '{}') from (
        select i.kind, sum(i.quantity * i.unit_price) as valor from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha = p_fecha group by i.kind) c),
    'cierres', cortes.cuantos, 'caja_diferencia', cortes.diferencia,
    -- A cancelled order is on no other screen, and neither is whose hand a discount was. The evening before counts too: what was
    -- given away once the owner slept would be read by nobody.
    'actos', (
      select coalesce(jsonb_agg(jsonb_build_object('clase', a.clase, 'cuando', a.cuando, 'platillos', a.platillos,
        'monto', a.monto, 'motivo', a.motivo, 'quien', p.full_name) order by a.cuando desc, a.monto desc), '[]')
      from (
        select v.clase, v.cuando, v.platillos, v.monto, v.motivo, v.quien from privado.sin_venta v
        where v.branch_id = p_branch and v.dia between p_fecha - 1 and p_fecha
        union all
        select i.kind, i.created_at, i.quantity, i.quantity * i.unit_price,
          'Cortesía: ' || concat_ws(' · ', i.product_name, i.reason), i.registrado_por
        from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha between p_fecha - 1 and p_fecha and i.kind = 'cortesia') a
      left join public.profiles p on p.user_id = a.quien));
end $$;

-- Whether the kitchen reads the name as this dish's, alone or with what follows in brackets.
create or replace function privado.se_lee_como(nombre text, platillo text) returns boolean language sql immutable set search_path = ''
as $$ select starts_with(privado.para_buscar(nombre) || ' (', privado.para_buscar(platillo) || ' (') $$;

-- What a device sold under a name that the menu does not have, or in a promotion that consists of other dishes, is compared
-- with the dish's own price, by its key and by what the kitchen read. Called a promotion, ten roasts would cost as much as two
-- drinks, by nobody's PIN. `sueltos`: so is every promotion.
create or replace function privado.a_precio_propio(empresa uuid, lineas privado.linea[], sueltos boolean default false)
returns privado.linea[] language sql stable set search_path = ''
as $$
  with promociones as (
    select l.promo_id, l.promo_grupo, privado.promocion_completa(l.promo_id, array_agg(l.product_id order by l.ordinality)) as completa
    from unnest(lineas) with ordinality l where l.promo_id is not null group by 1, 2
  )
  select array_agg(row(l.id, l.product_id, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad, l.notas, l.nombre, l.precio,
    case when l.en_menu and l.promo_id is null or o.completa and not sueltos and (l.en_menu
        -- The promotion or the dish was called so until the till lost its network.
        or not exists (select from public.products p where p.company_id = empresa and p.id <> l.product_id
          and privado.se_lee_como(l.nombre, p.name))) then l.precio_menu
      -- The first dish of a promotion carries the price of all.
      else greatest(case when l.promo_id is null then l.precio_menu end, (
        select max(coalesce(q.price, p.price)) from public.products p
        left join public.product_proteins q on q.product_id = p.id
          and (q.id = l.protein_id or privado.se_lee_como(l.nombre, format('%s (%s)', p.name, q.name)))
        where p.company_id = empresa and (p.id = l.product_id or privado.se_lee_como(l.nombre, p.name)))) end,
    l.en_menu, l.armado)::privado.linea order by l.ordinality)
  from unnest(lineas) with ordinality l left join promociones o using (promo_id, promo_grupo)
$$;

-- Why a manager should look at what was sold without network; null when the menu would have sold it the same way. It is
-- not refused: the guests have eaten and paid. Unseen, anybody could give food away by saying that there was no network.
create or replace function privado.reparo_sin_internet(sucursal uuid, canal text, lineas privado.linea[], cuando timestamptz)
returns text language plpgsql stable set search_path = ''
as $$
declare
  momento timestamptz;
begin
  if exists (select from unnest(lineas) l where not l.en_menu) then
    -- "Molcajet" costs what the device says, and the kitchen makes a molcajete all the same.
    return 'Se vendió sin internet algo que no está en el menú: ' || (
      select left(string_agg(format('%s× %s a %s', l.cantidad, l.nombre, privado.con_moneda(privado.empresa(), l.precio)), ', '), 500)
      from unnest(lineas) l where not l.en_menu);
  elsif exists (select from unnest(lineas) l where l.precio <> l.precio_menu) then
    return 'Se vendió sin internet a precios que no son los del menú';
  elsif privado.falta_proteina(lineas) is not null then
    return 'Se vendió sin internet sin decir la proteína de ' || privado.falta_proteina(lineas);
  end if;
  -- The device's time is only its word: by it, Tuesday's promotion would sell on Friday.
  foreach momento in array array[cuando, now()] loop
    perform privado.revisar_promociones(sucursal, canal, lineas, momento);
  end loop;
  return null;
exception when raise_exception then
  if momento = cuando then
    return sqlerrm;
  end if;
  -- One note tells of all: after a long outage this is true of every sale of an honest lunch hour.
  return 'Se vendió sin internet y subió después, revisa a qué hora fue: ' || sqlerrm;
end $$;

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
    -- One that was not offered then has taken off all that it lowers.
    if reparo like '%La promoción%' then
      suma_menu = (select sum(l.precio_menu * l.cantidad) from unnest(privado.a_precio_propio(empresa, lineas, true)) l);
    end if;
    update public.conflictos_sync n set payload = n.payload || jsonb_build_object(
      'cobrado', (n.payload ->> 'cobrado')::numeric + suma, 'menu', (n.payload ->> 'menu')::numeric + suma_menu)
    where n.branch_id = p_branch_id and n.user_id = auth.uid() and n.tipo = 'precio' and n.error = reparo
      and n.resuelto_at is null and reparo like 'Se vendió sin internet y subió después%';
    if not found then
      -- The note gets a key that the device does not know: it could keep another note under it, or write over this one.
      insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
      values (p_branch_id, gen_random_uuid(), 'precio',
        jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu', suma_menu), reparo, auth.uid());
    end if;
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

-- Charges the orders of an account together. p_descuento is money, for the whole account and without loyalty balance;
-- it takes the place of the discounts that the orders had. Without payments it closes what was paid online.
create or replace function public.cobrar_cuenta(
  p_order_ids uuid[], p_pagos jsonb, p_session_id uuid, p_clave text,
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_propina numeric default 0, p_club numeric default 0, p_club_autorizacion text default null,
  p_paid_at timestamptz default null
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id order by id);
  -- The till keeps one key for a table until it hears of a success. If that answer was lost, the table's next guests
  -- come with the same key, and must not be taken for paid.
  llave text := p_clave || '/' || md5(ids::text);
  pagada_en_linea boolean := coalesce(jsonb_array_length(p_pagos), 0) = 0;
  club numeric := greatest(round(coalesce(p_club, 0), 2), 0);
  -- Shorter than its column, since the charge adds a word or two to the reason.
  motivo text := privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500));
  respuesta jsonb;
  caja public.cash_register_sessions;
  cuenta record;
  descuento numeric;
  pagos jsonb;
  forma text;
  de_club numeric[];
  socio uuid;
begin
  perform privado.exigir_sesion();
  select * into caja from public.cash_register_sessions s
  where s.id = p_session_id and s.user_id = auth.uid() for no key update;
  if not found then
    raise exception 'Abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;
  perform privado.exigir(caja.branch_id, 'admin', 'co_admin', 'cajero');
  respuesta = privado.respuesta_anterior(empresa, llave);
  if respuesta is not null then
    return respuesta || '{"repetido": true}';
  end if;
  if caja.status = 'closed' and (p_paid_at between caja.opened_at and caja.closed_at) is not true then
    raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;

  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(empresa::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id order by o.id for no key update;
  select count(*) as pedidos, count(*) filter (where o.status = 'pagado') as pagados,
    count(*) filter (where o.status = 'cancelado') as cancelados,
    count(*) filter (where o.paid_online) as pagada_en_linea,
    sum(o.total) as total, sum(o.discount_amount - o.club_usado) as descuento, sum(o.club_usado) as club,
    greatest(max(o.created_at), (select max(i.created_at) from public.order_items i where i.order_id = any (ids))) as ultimo,
    -- What a device without network sold below the menu's prices has been taken off already.
    (select greatest(sum((i.menu_price - i.unit_price) * i.quantity), 0)
      from public.order_items i where i.order_id = any (ids)) as rebaja,
    array_agg(privado.motivo_sin_saldo(o.discount_reason)) as motivos,
    -- Coupons and promotions of the site are given by nobody at the till.
    coalesce(sum(o.discount_amount - o.club_usado) filter (where o.source = 'web' or o.is_call_center), 0) as promocion,
    sum(o.delivery_fee) as envio
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id;
  -- Two tills without network close the same one. No money is at stake, so nobody has to look into it.
  if pagada_en_linea and cuenta.pedidos > 0 and least(cuenta.pagados, cuenta.pagada_en_linea) = cardinality(ids) then
    return '{"metodo": "tarjeta_web", "cobrado": 0, "pagos": [], "repetido": true}';
  end if;
  case
    when cardinality(ids) = 0 then raise exception 'No hay pedidos que cobrar';
    when cuenta.pedidos < cardinality(ids) then
      raise exception 'Un pedido de la cuenta ya no existe' using hint = 'cuenta_cambiada';
    when cuenta.pagados = cuenta.pedidos then
      raise exception 'La cuenta ya se cobró' using hint = 'cuenta_cobrada';
    when cuenta.cancelados > 0 then
      raise exception 'Un pedido de la cuenta está cancelado' using hint = 'cuenta_cambiada';
    when cuenta.pagados > 0 then
      raise exception 'La cuenta cambió: una parte ya está pagada' using hint = 'cuenta_cambiada';
    when pagada_en_linea and cuenta.pagada_en_linea < cuenta.pedidos then
      raise exception 'La cuenta no está pagada en línea: elige cómo se paga';
    when not pagada_en_linea and cuenta.pagada_en_linea > 0 then
      raise exception 'Un pedido de la cuenta ya está pagado en línea: no se cobra otra vez';
    -- What was ordered after the drawer was counted cannot be in it: the money would be missed nowhere.
    when caja.status = 'closed' and cuenta.ultimo > caja.closed_at then
      raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
    else null;
  end case;
  -- What was charged without network is paid and the guests are gone: what another device sent to their table since stays
  -- open by itself, and the sale counts.
  if p_paid_at is null then
    perform privado.exigir_cuenta_vista(jsonb_build_object('pedidos', ids),
      jsonb_build_object('pedidos', privado.cuenta_de(ids)));
  end if;

  if not pagada_en_linea then
    descuento = least(greatest(round(coalesce(p_descuento, 0), 2), 0), cuenta.total - cuenta.club);
    if privado.rebaja_mas(empresa, descuento, cuenta.descuento) then
      perform privado.exigir_descuento(caja.branch_id, cuenta.total + cuenta.rebaja, descuento + cuenta.rebaja);
    end if;
    -- 'Promoción' is what the till calls a discount that came without a reason.
    if descuento = cuenta.descuento and (motivo is null or motivo = 'Promoción' or motivo = any (cuenta.motivos)) then
      motivo = null;
    elsif p_descuento_tipo = 'courtesy' then
      motivo = concat_ws(': ', 'Cortesía', motivo);
    else
      motivo = coalesce(motivo, 'Descuento');
    end if;
    -- What is taken off by hand is a courtesy by any name, and so is an account that costs nothing else.
    perform privado.anotar_sin_venta(caja.branch_id, 'cortesia', 0, cuenta.rebaja + descuento
        - case when descuento < cuenta.total - cuenta.envio then least(cuenta.promocion, descuento) else 0 end,
      coalesce(motivo, array_to_string(cuenta.motivos, ' + ')), ids[1]);
    de_club = privado.rebajar_cuenta(ids, descuento, motivo, greatest(round(coalesce(p_propina, 0), 2), 0), club);
    if club > 0 then
      socio = privado.club_aplicar(p_club_autorizacion, ids, de_club);
    end if;
  end if;
  cuenta.total = (select sum(o.total - o.discount_amount + o.tips) from public.orders o where o.id = any (ids));
  pagos = case when pagada_en_linea then jsonb_build_array(jsonb_build_object('metodo', 'tarjeta_web', 'monto', cuenta.total))
    else privado.cuadrar_pagos(p_pagos, cuenta.total) end;
  forma = (select case when min(p.metodo) = max(p.metodo) then min(p.metodo) else 'mixto' end
    from jsonb_to_recordset(pagos) p (metodo text));

  -- The restaurant owes its staff what guests left by card, and nobody else has seen them do so.
  if forma <> 'efectivo' and p_propina > 0.3 * (cuenta.total - p_propina)
    and p_propina > privado.como_en_mexico(empresa, 100)
  then
    perform privado.avisar(caja.branch_id, jsonb_build_object('order_id', ids[1]),
      format('Anotó %s de propina en una cuenta de %s', privado.con_moneda(empresa, p_propina),
        privado.con_moneda(empresa, cuenta.total - p_propina)));
  end if;

  -- The till tells its cashier that somebody looks whether these have come.
  perform privado.avisar(caja.branch_id, jsonb_build_object('order_id', ids[1]),
    format('Transferencia de %s cobrada sin internet: revisa que haya llegado', privado.con_moneda(empresa, p.monto))
      || coalesce(format(' (referencia %s)', nullif(privado.recortar(p.referencia, 120), '')), ''))
  from jsonb_to_recordset(pagos) p (metodo text, monto numeric, referencia text, offline boolean)
  where p.metodo = 'transferencia' and p.offline and p.monto > 0;

  update public.orders o
  set status = 'pagado', payment_method = forma, cash_session_id = caja.id,
    -- Not before the drawer was opened: today's cash would be a card's of a day whose slips were compared long ago.
    paid_at = greatest(privado.hora_de_captura(p_paid_at), cuenta.ultimo, caja.opened_at), customer_id = coalesce(o.customer_id, socio)
  where o.id = any (ids);
  perform privado.registrar_pagos(ids, pagos);
  perform privado.recontar_caja(caja.id);
  perform privado.club_abonar(ids);
  perform privado.actualizar_mesas(array(select o.table_id from public.orders o where o.id = any (ids)));
  perform privado.descontar_recetas(ids);

  respuesta = jsonb_build_object('metodo', forma, 'cobrado', case when pagada_en_linea then 0 else cuenta.total end,
    'pagos', case when pagada_en_linea then '[]' else (
      select jsonb_agg(jsonb_build_object('metodo', p -> 'metodo', 'monto', p -> 'monto'))
      from jsonb_array_elements(pagos) p) end);
  perform privado.guardar_respuesta(empresa, llave, respuesta);
  return respuesta || '{"repetido": false}';
end $$;

-- The menu with all that stands around it, read with the visitor's own rights: on a slow line each further question would
-- keep a hungry person waiting. What of it can be ordered where is for the client to say.
create or replace function public.carta_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'categorias', (
      select coalesce(jsonb_agg(to_jsonb(v) order by v.display_order, v.id), '[]') from (
        select c.id, c.name, c.icon, c.display_order from public.categories c where c.company_id = p_company
      ) v),
    'platillos', public.platillos_del_sitio(p_company),
    'sucursales', public.sucursales_del_sitio(p_company),
    -- `regalo`: of so many of these dishes the cheapest is free. Null for promotions of another kind, and for one that wants
    -- dishes of several kinds: two drinks are not yet a drink and a taco.
    'ofertas', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'created_at' order by v.created_at, v.id), '[]') from (
        select m.id, m.created_at, m.name, m.description, m.valid_days, m.valid_from_time, m.valid_until_time,
          m.valid_dine_in, m.valid_pickup, m.valid_delivery,
          case when r.cuantos is not null then jsonb_build_object('cuantos', r.cuantos, 'platillos', case
            when r.participantes
              then array(select q.product_id from public.product_promotions q where q.promotion_id = m.id)
            else array(select p.id from public.products p
              where p.company_id = p_company and coalesce(p.category_id = r.categoria, true)) end) end as regalo
        from public.promotions m
        left join lateral (
          select sum(s.quantity) as cuantos, bool_or(s.must_be_participant) as participantes,
            min(s.category_id::text)::uuid as categoria
          from public.promotion_items s where s.promotion_id = m.id
          having count(distinct case when s.must_be_participant then 'participantes'
            else coalesce(s.category_id::text, 'cualquiera') end) = 1
        ) r on m.promotion_type = 'discount_cheapest'
        where m.company_id = p_company and privado.se_anuncia(m)
      ) v),
    'banners', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'sort_order' order by v.sort_order, v.id), '[]') from (
        select b.id, b.sort_order, b.image_url, b.title, b.link_url
        from public.menu_banners b where b.company_id = p_company and b.is_active
      ) v))
$$;

grant execute on function public.personal_de_sucursal to authenticated;

grant execute on function public.guardar_comandera to authenticated;

grant execute on function public.guardar_impresora_area to authenticated;

grant execute on function public.traspaso_recibir to authenticated;

-- <<<
