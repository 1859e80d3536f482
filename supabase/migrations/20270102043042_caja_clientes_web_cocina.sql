-- Whether another device had the part before and never told how it went.
alter table privado.comandas_reclamadas add column quitada boolean not null default false;

-- What the kitchen has finished of today's open orders is ready from now on.
update public.orders o set status = 'preparado'
where o.status in ('pendiente', 'preparando')
  and exists (select from public.order_items i where i.order_id = o.id)
  and not exists (select from public.order_items i
    where i.order_id = o.id and not exists (select from public.kitchen_crossed_items t where t.order_item_id = i.id));

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.reclamar_comanda;

-- Whether this device is to print a part of a round; with p_ya_impresa it tells that it has printed all of it. Null while
-- another one may be printing it: asked again, it gets the part if that one never tells how it went. Refusals other than
-- a moment's trouble would be taken for a no, and the kitchen would never see the ticket. p_avisada: the device has heard
-- that the part may be on paper already. Older tills do not say so.
create or replace function public.reclamar_comanda(p_batch text, p_area uuid, p_branch uuid, p_device text,
  p_ya_impresa boolean default false, p_pagina uuid default null, p_avisada boolean default null) returns boolean language plpgsql security definer set search_path = ''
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
  -- A till that says nothing for longer than any printer takes to fail has lost the part. Perhaps it is on paper there: the
  -- next till is told to wait until it says that it has heard so, and marks the ticket as a repetition.
  update privado.comandas_reclamadas c set device_id = p_device, pagina = p_pagina, reclamada_en = now(), quitada = true
  where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
    and c.device_id <> p_device and c.confirmada_en is null and c.reclamada_en < now() - interval '90 seconds';
  if found then
    return null;
  end if;
  -- A page that asks again never heard the answer; another one of the same till, mostly the same page reloaded, waits.
  insert into privado.comandas_reclamadas as c (branch_id, batch_id, area_id, device_id, pagina)
  values (p_branch, p_batch, p_area, p_device, p_pagina)
  on conflict (branch_id, batch_id, area_id) do update set reclamada_en = now(), pagina = excluded.pagina
    where c.device_id = excluded.device_id and c.confirmada_en is null and (p_avisada is distinct from false or not c.quitada)
      and (c.pagina = excluded.pagina or c.reclamada_en < now() - interval '45 seconds');
  if found then
    return true;
  end if;
  return (select false from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
      and c.confirmada_en is not null);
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
  if o.status <> 'pagado' or o.order_type = 'dine_in' or greatest(o.paid_at, o.promised_at) < now() - interval '3 hours'
    or exists (select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered')
  then
    return o.status;
  end if;
  listo = privado.listo_en(o.id);
  return case
    when o.order_type = 'pickup' and (listo <= o.paid_at or listo is null and not privado.cocina_termina(o.branch_id)) then 'pagado'
    when listo is null then 'preparando'
    else 'preparado' end;
end $$;

create or replace function privado.pedido_para_cliente(o public.orders, cliente public.customers) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('id', o.id, 'order_number', o.order_number, 'status', privado.estado_para_cliente(o), 'order_type', o.order_type,
    'created_at', o.created_at, 'promised_at', o.promised_at, 'total', o.total, 'discount_amount', o.discount_amount,
    'delivery_fee', o.delivery_fee, 'paid_online', o.paid_online,
    'customer_address', case when privado.es_de_su_cuenta(o, cliente) then o.customer_address end,
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', i.product_id, 'product_name', i.product_name,
        'quantity', i.quantity, 'unit_price', i.unit_price, 'subtotal', i.subtotal, 'notes', i.notes) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
$$;

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online,
    'branch', jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address)),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o join public.branches b on b.id = o.branch_id
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
$$;

-- Whether the kitchen says on its screens what it has finished. Others cook from paper, or have screens that only show.
create or replace function privado.cocina_termina(sucursal uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.kitchen_completed_batches c
    where c.branch_id = sucursal and c.completed_at > now() - interval '7 days')
$$;

-- When the kitchen had finished the last of an order's lines; null while something is still to be made.
create or replace function privado.listo_en(pedido uuid) returns timestamptz language sql stable set search_path = ''
as $$
  select case when bool_and(l.salio is not null) then max(l.salio) end
  from public.order_items i
  cross join lateral (select coalesce(
    (select t.crossed_at from public.kitchen_crossed_items t where t.order_item_id = i.id),
    (select min(c.completed_at) from public.kitchen_completed_batches c
      where c.batch_id = coalesce(i.batch_id::text, 'legacy-' || i.order_id) and c.branch_id = i.branch_id)) as salio) l
  where i.order_id = pedido
$$;

-- An open order whose lines are all finished is ready, and one of which something was taken up again is not.
create or replace function privado.poner_listos(pedidos uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  -- First the lock, then the question: two stations that finish the last two dishes at once would each miss the other's.
  perform from public.orders o where o.id = any (pedidos) order by o.id for no key update;
  update public.orders o set status = e.estado
  from (
    select p.id, case when privado.listo_en(p.id) is null then 'preparando' else 'preparado' end as estado
    from unnest(pedidos) p (id)
  ) e
  where o.id = e.id and (o.status = 'preparado' or e.estado = 'preparado' and o.status in ('pendiente', 'preparando'))
    and o.status <> e.estado;
end $$;

-- Locks the order before its line: a void takes them in this order, and the two would wait for each other for ever.
create or replace function privado.apartar_pedido_del_renglon() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.branch_id = any (privado.sucursales()) and privado.atiende_pedidos() then
    perform from public.orders o
    where o.id = (select i.order_id from public.order_items i where i.id = new.order_item_id) and o.branch_id = new.branch_id
    for no key update;
  end if;
  return new;
end $$;

create trigger apartar_pedido before insert on public.kitchen_crossed_items
  for each row execute function privado.apartar_pedido_del_renglon();

create or replace function privado.seguir_platillos() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(
    select distinct i.order_id from cambiados c join public.order_items i on i.id = c.order_item_id));
  return null;
end $$;

create trigger seguir_tachados after insert on public.kitchen_crossed_items
  referencing new table as cambiados for each statement execute function privado.seguir_platillos();

create trigger seguir_destachados after delete on public.kitchen_crossed_items
  referencing old table as cambiados for each statement execute function privado.seguir_platillos();

create or replace function privado.seguir_rondas() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(
    select distinct i.order_id from cambiados c join public.order_items i on i.branch_id = c.branch_id
      and i.batch_id = case when c.batch_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then c.batch_id::uuid end));
  return null;
end $$;

create trigger seguir_terminadas after insert on public.kitchen_completed_batches
  referencing new table as cambiados for each statement execute function privado.seguir_rondas();

create trigger seguir_reabiertas after delete on public.kitchen_completed_batches
  referencing old table as cambiados for each statement execute function privado.seguir_rondas();

-- The last dish that was still to be made may be taken off the order.
create or replace function privado.seguir_quitados() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(select distinct c.order_id from cambiados c));
  return null;
end $$;

create trigger seguir_quitados after delete on public.order_items
  referencing old table as cambiados for each statement execute function privado.seguir_quitados();

-- The orders of which a kitchen's screen shows something: all open ones, and those that were charged already, because many
-- are before they are cooked. These stay for three hours from their last round on, and an unfinished round for a day where
-- the kitchen says what it has finished. p_pedidos names those that are of interest. It fails for whoever may not see them:
-- an empty answer would tell a kitchen that nothing is left to cook.
create or replace function public.pedidos_de_cocina(p_branch uuid, p_pedidos uuid[] default null) returns setof public.orders
language plpgsql stable security definer set search_path = ''
as $$
declare
  reciente timestamptz := now() - interval '3 hours';
  desde timestamptz := case when privado.cocina_termina(p_branch) then now() - interval '1 day' else reciente end;
begin
  perform privado.exigir_cocina(p_branch);
  return query
    select o.* from public.orders o
    where o.branch_id = p_branch and o.status not in ('pagado', 'cancelado') and (p_pedidos is null or o.id = any (p_pedidos))
    union all
    select o.* from public.orders o
    where o.status = 'pagado' and o.id = any (array(
      select i.order_id from public.order_items i
      where i.branch_id = p_branch and i.created_at > desde and (p_pedidos is null or i.order_id = any (p_pedidos))
        and (i.created_at > reciente
          or not exists (select from public.kitchen_crossed_items t where t.order_item_id = i.id)
            and not exists (select from public.kitchen_completed_batches c
              where c.branch_id = p_branch and c.batch_id = coalesce(i.batch_id::text, 'legacy-' || i.order_id)))));
end $$;

-- How the kitchen worked on one date of the branch. A round is finished when its last dish was crossed off, and in time
-- when that took no longer than the minutes after which the screens show it red.
create or replace function public.cocina_panel(p_branch uuid, p_fecha date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  zona text := privado.zona(privado.empresa(), p_branch);
  desde timestamptz := p_fecha::timestamp at time zone zona;
  hasta timestamptz := (p_fecha + 1)::timestamp at time zone zona;
  -- As long as a charged round stays on the screens, as pedidos_de_cocina says.
  vigencia interval := case when privado.cocina_termina(p_branch) then interval '1 day' else interval '3 hours' end;
  -- What was ordered before midnight is still on the fire after it.
  a_la_vista timestamptz := case when now() >= desde and now() < hasta then least(desde, now() - vigencia) else desde end;
  rojo integer := coalesce((select nullif(k.minutos_rojo, 0) from public.kitchen_settings k where k.branch_id = p_branch), 15);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return (
    with platillos as materialized (
      select i.id, i.order_id, coalesce(i.batch_id::text, 'legacy-' || i.order_id) as ronda, i.product_id, i.quantity,
        i.created_at as entro, t.crossed_at as salio
      from public.order_items i
      join public.orders o on o.id = i.order_id and o.status <> 'cancelado'
      left join public.kitchen_crossed_items t on t.order_item_id = i.id
      where i.branch_id = p_branch and i.created_at >= a_la_vista and i.created_at < hasta
    ),
    vistas as materialized (
      select r.*, o.order_number as folio, o.order_type, o.is_takeaway, o.source, m.table_number,
        extract(epoch from r.salio - r.entro) / 60 as minutos,
        r.salio is null and (o.status <> 'pagado' or r.entro > now() - vigencia) as abierta
      from (
        select p.ronda, p.order_id, min(p.entro) as entro, coalesce(sum(p.quantity) filter (where p.salio is null), 0) as pendientes,
          coalesce(case when bool_and(p.salio is not null) then max(p.salio) end,
            (select min(c.completed_at) from public.kitchen_completed_batches c where c.batch_id = p.ronda and c.branch_id = p_branch))
            as salio
        from platillos p group by p.ronda, p.order_id
      ) r
      join public.orders o on o.id = r.order_id
      left join public.restaurant_tables m on m.id = o.table_id
    ),
    rondas as (select * from vistas where entro >= desde)
    select jsonb_build_object(
      'minutos_rojo', rojo,
      'comandas', (select count(*) from rondas),
      'terminadas', (select count(*) from rondas where salio is not null),
      'en_curso', (select count(*) from vistas where abierta),
      'a_tiempo', (select count(*) from rondas where minutos <= rojo),
      'promedio_min', (select round(avg(minutos), 1) from rondas),
      'por_hora', (
        select coalesce(jsonb_agg(to_jsonb(h) order by h.hora), '[]') from (
          select extract(hour from entro at time zone zona)::integer as hora, count(*) as comandas,
            round(avg(minutos), 1) as promedio_min
          from rondas group by 1) h),
      'areas', (
        select coalesce(jsonb_agg(to_jsonb(a) order by a.platillos desc, a.nombre), '[]') from (
          select w.name as nombre, sum(p.quantity) as platillos,
            round(avg(extract(epoch from p.salio - p.entro) / 60), 1) as promedio_min
          from platillos p
          join public.products x on x.id = p.product_id
          join public.work_areas w on w.branch_id = p_branch and w.is_active
            and (w.id = x.work_area_id or w.id = any (x.areas_extra))
          where p.entro >= desde
          group by w.id) a),
      'tardadas', (
        select coalesce(jsonb_agg(to_jsonb(t) order by t.minutos desc), '[]') from (
          select ronda, folio, order_type, is_takeaway, source, table_number, entro as creado_en, round(minutos, 1) as minutos
          from rondas where minutos > rojo order by rondas.minutos desc limit 10) t),
      'abiertas', (
        select coalesce(jsonb_agg(to_jsonb(a) order by a.creado_en), '[]') from (
          select ronda, folio, order_type, is_takeaway, source, table_number, entro as creado_en, pendientes
          from vistas where abierta) a)));
end $$;

grant execute on function public.reclamar_comanda to authenticated;

grant execute on function public.pedidos_de_cocina to authenticated;

-- <<<
