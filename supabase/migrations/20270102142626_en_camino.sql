-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether somebody still waits for a delivery that its driver has not completed. What was paid and not brought within half a day,
-- he brought without saying so; the till's own list knows the same hours.
create or replace function privado.sigue_en_camino(d public.delivery_assignments) returns boolean language sql stable set search_path = ''
as $$
  select d.status in ('assigned', 'en_route') and (d.assigned_at > now() - interval '12 hours' or exists (select from public.orders o
    where o.id = d.order_id and o.status in ('pendiente', 'preparando', 'preparado')))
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
    where b.is_active and not b.sigue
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

-- How much each of a branch's drivers has still to bring, also for another branch: he would pass for free, and the food would
-- wait until he is back.
create or replace function public.carga_de_repartidores(p_branch uuid) returns table (driver_id uuid, entregas bigint)
language sql stable security definer set search_path = ''
as $$
  select d.driver_id, count(*) from public.delivery_assignments d
  where d.company_id = privado.empresa() and d.status in ('assigned', 'en_route') and privado.sigue_en_camino(d)
    and d.driver_id in (select u.user_id from public.user_branches u where u.branch_id = p_branch)
    and p_branch = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
  group by 1
$$;

-- <<<
