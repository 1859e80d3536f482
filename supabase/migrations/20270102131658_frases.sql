-- What a branch's public page said before it was switched off.
alter table public.branches add column pagina_apagada jsonb;
select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What keeps the site from taking orders that the branch's settings ask for; hours and closed days aside, which stand beside them.
create or replace function public.estorbos_del_sitio(p_branch uuid) returns text[] language sql stable security definer
set search_path = ''
as $$
  select array_remove(array[
    case when e.status <> 'active' then 'suspendida' end,
    case when privado.sin_conexion(b.id) then 'sin_caja' end,
    case when a.delivery_enabled and cardinality(array(select privado.esquinas(b.delivery_zone))) < 3 then 'sin_zona' end],
    null)
  from public.branches b join public.companies e on e.id = b.company_id
  join privado.business_settings a on a.branch_id = b.id
  where b.id = p_branch and b.id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin') and a.web_enabled
$$;

-- What a restaurant's only branch need not say is written down for it when a second one opens: which terminals are its own,
-- or their fees would leave its books, those of past months too; and that guests find it on the site, where the new one's
-- page would pass for the whole list. What was charged before it sold here may have been charged where the new one stands.
create or replace function privado.decir_lo_de_la_unica() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  unica record;
begin
  if 2 = (select count(*) from public.branches b where b.company_id = new.company_id) then
    select b.id, (select min(o.paid_at) from public.orders o where o.branch_id = b.id) - interval '1 day' as desde
    into unica from public.branches b where b.company_id = new.company_id and b.id <> new.id;
    update public.mp_cobros c set branch_id = unica.id
    where c.company_id = new.company_id and c.branch_id is null and c.fecha > unica.desde
      and (c.terminal is null or c.terminal = any (new.mp_terminales));
    update public.branches b
    set mp_terminales = array(
        select unnest(b.mp_terminales)
        union select c.terminal from public.mp_cobros c
          where c.company_id = new.company_id and c.terminal is not null and c.fecha > unica.desde
        except select unnest(new.mp_terminales)),
      pagina = case when new.pagina is not null and b.is_active and b.address <> '' and a.pickup_enabled
        then coalesce(b.pagina, b.pagina_apagada, '{}') else b.pagina end
    from privado.business_settings a
    where b.id = unica.id and a.branch_id = b.id;
  end if;
  return null;
end $$;

-- A page that is switched off keeps its texts for when it comes back: some stand in no field.
create or replace function privado.guardar_pagina_apagada() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.pagina_apagada = case when new.pagina is null then coalesce(old.pagina, old.pagina_apagada) end;
  return new;
end $$;

create trigger guardar_pagina_apagada before update of pagina on public.branches
  for each row execute function privado.guardar_pagina_apagada();

grant select (id, company_id, name, slug, timezone, is_active, display_order, whatsapp, address, phone, lat, lng, pagina, resena_url, delivery_zone, checar_donde_sea, created_at, updated_at) on public.branches to anon, authenticated;
grant select (pagina_apagada) on public.branches to authenticated;
grant insert, update on public.branches to authenticated;

grant execute on function public.estorbos_del_sitio to authenticated;

-- <<<
