-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The restaurant for which a letter to one of its guests speaks, who may never have heard of the platform: the one where the
-- letter's link leads, or else the last whose guest he became. Null for everybody else, for a new restaurant, and for a name
-- that a mail program would show as a link or that can be called: anybody opens one and types a stranger's address.
create or replace function auth_hooks.restaurante_de(host text, cuenta uuid) returns text language sql stable security definer
set search_path = ''
as $$
  select regexp_replace(left(e.name, 80), '\s+', ' ', 'g') from public.companies e
  where e.name !~* '[/@]|\.[a-z]{2}|(\d\D{0,2}){7}' and privado.reparo_al_nombre(e.name) is null and not privado.es_nueva(e.id)
    and e.status <> 'cancelled' and e.id = coalesce(privado.empresa_de_host(host),
      (select c.company_id from public.customers c where c.user_id = cuenta order by c.created_at desc, c.id limit 1))
    and not exists (select from public.user_roles r where r.user_id = cuenta)
    and not exists (select from public.platform_admins a where a.user_id = cuenta)
    and (exists (select from public.customers c where c.user_id = cuenta)
      or exists (select from auth.users u where u.id = cuenta and u.raw_user_meta_data ->> 'is_customer' = 'true'))
$$;

-- <<<
