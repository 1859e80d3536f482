-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- How much each of a branch's drivers has still to bring, also for another branch: he would pass for free, and the food would
-- wait until he is back.
create or replace function public.carga_de_repartidores(p_branch uuid) returns table (driver_id uuid, entregas bigint)
language sql stable security definer set search_path = ''
as $$
  select d.driver_id, count(*) from public.delivery_assignments d
  where d.company_id = privado.empresa() and d.status in ('assigned', 'en_route')
    and d.driver_id in (select u.user_id from public.user_branches u where u.branch_id = p_branch)
    and p_branch = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
  group by 1
$$;

grant execute on function public.carga_de_repartidores to authenticated;

-- <<<
