-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The orders of which a kitchen's screen shows something: all open ones, and those that were charged already, because many
-- are before they are cooked. These stay for three hours from their last round on, and an unfinished round for a day where
-- the kitchen says what it has finished, unless it got here when its three hours were over: after a night without network the
-- kitchen would cook all of yesterday's paper once more. p_pedidos names those that are of interest. It fails for whoever may
-- not see them: an empty answer would tell a kitchen that nothing is left to cook.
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
          or (i.recibido_en > i.created_at + interval '3 hours') is not true and privado.se_prepara(i.product_id, p_branch)
            and not exists (select from public.kitchen_crossed_items t where t.order_item_id = i.id)
            and not exists (select from public.kitchen_completed_batches c
              where c.branch_id = p_branch and c.batch_id = coalesce(i.batch_id::text, 'legacy-' || i.order_id)))));
end $$;

-- How the kitchen worked on one date of the branch. A round is finished when its last dish was crossed off, and in time
-- when that took no longer than the minutes after which the screens show it red.
create or replace function public.cocina_panel(p_branch uuid, p_fecha date) returns jsonb
language plpgsql stable security definer set search_path = ''
-- A day's dishes are looked up one by one. A join of another kind would read all that any kitchen has ever crossed off.
set enable_hashjoin = off set enable_mergejoin = off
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
        i.created_at as entro, t.crossed_at as salio, i.recibido_en > i.created_at + interval '3 hours' as llego_tarde
      from public.order_items i
      join public.orders o on o.id = i.order_id and o.status <> 'cancelado'
      -- Asked by branch and time, or the database reads every dish that was ever crossed off.
      left join public.kitchen_crossed_items t on t.order_item_id = i.id and t.branch_id = p_branch and t.crossed_at >= a_la_vista
      where i.branch_id = p_branch and i.created_at >= a_la_vista and i.created_at < hasta
        -- Nobody crosses off a beer that no kitchen makes, and it would be on the fire all day.
        and (t.crossed_at is not null or privado.se_prepara(i.product_id, p_branch))
    ),
    vistas as materialized (
      select r.*, o.order_number as folio, o.order_type, o.is_takeaway, o.source, m.table_number,
        extract(epoch from r.salio - r.entro) / 60 as minutos,
        r.salio is null and (o.status <> 'pagado' or r.entro > now() - vigencia and r.llego_tarde is not true) as abierta
      from (
        select p.ronda, p.order_id, min(p.entro) as entro, bool_or(p.llego_tarde) as llego_tarde, coalesce(sum(p.quantity) filter (where p.salio is null), 0) as pendientes,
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

-- <<<
