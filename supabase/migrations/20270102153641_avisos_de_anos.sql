-- Before each charge the till asks about today's notes, which stand among those of all the years.
create index on public.conflictos_sync (branch_id, created_at);

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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

-- <<<
