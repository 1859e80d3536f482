-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.rondas_listas;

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
  ) r
  join public.orders o on o.id = r.order_id and o.branch_id = p_branch and o.status <> 'cancelado'
  left join public.restaurant_tables m on m.id = o.table_id
  cross join lateral (select privado.listo_en(r.order_id, r.batch_id) as listo) l
  where l.listo > p_desde and p_branch = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
  order by l.listo
$$;

grant execute on function public.rondas_listas to authenticated;

-- <<<
