-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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

grant execute on function public.pedidos_sin_ver to authenticated;

-- <<<
