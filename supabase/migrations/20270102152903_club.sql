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
  where o.id = pedido and c.cuantas > 3 and not exists (select from public.conflictos_sync n
    where n.tipo = 'club' and n.payload ->> 'compras_de' = socio::text and n.created_at > now() - interval '30 days')
$$;

-- <<<
