-- The platform around the restaurants: which host belongs to whom, its operators' trail, and what every page asks.

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- The bare name in a host key, without port or final dot; null for anything that is no host.
create function privado.nombre_de_host(clave text) returns text language sql immutable set search_path = ''
as $$ select substring(lower(btrim(clave)) from '^([a-z0-9-]+(?:\.[a-z0-9-]+)*)\.?(?::\d+)?$') $$;

-- The domain under which restaurants have their addresses: a deployment's own before the one that every project begins
-- with, and localhost on a machine that has none.
create function privado.dominio_principal() returns text language sql stable set search_path = ''
as $$
  select d.dominio from privado.dominios_plataforma d
  order by d.dominio = 'localhost', d.dominio = 'tavrix.mx', d.dominio limit 1
$$;

-- The restaurant at a host of the platform, at its own verified domain, or with that slug.
create function privado.empresa_de_host(clave text) returns uuid language sql stable security definer
set search_path = ''
as $$
  select coalesce(
    (select c.id from privado.dominios_plataforma d
      join public.companies c on c.slug = left(nombre, -1 - length(d.dominio))
      where nombre like '%.' || d.dominio),
    (select d.company_id from public.company_domains d
      where d.host in (nombre, 'www.' || nombre) and d.verified_at is not null
      order by d.host = nombre desc limit 1),
    (select c.id from public.companies c where c.slug = nombre and nombre <> 'localhost'))
  from (select regexp_replace(privado.nombre_de_host(clave), '^www\.', '') as nombre) n
$$;

-- The restaurant's own domain to which visits of this host are sent: those of the platform's address to the main one, and
-- those of a bare domain to its www form. Only where the site was found to open there.
create function privado.dominio_de_visitas(empresa uuid, clave text) returns text language sql stable security definer
set search_path = ''
as $$
  select d.host from public.company_domains d
  where d.company_id = empresa and d.verified_at is not null and d.estado = 'activo'
    and (d.principal or d.host = 'www.' || privado.nombre_de_host(clave))
    and not exists (select from public.company_domains e
      where e.company_id = empresa and e.host = privado.nombre_de_host(clave) and e.verified_at is not null)
  order by d.principal limit 1
$$;

-- What the restaurant's site may promise in its name: each of it is there. Orders are brought to a delivery zone alone, and the
-- site takes any only where it has been told to, and while the restaurant is not suspended.
create function privado.lo_que_ofrece(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'recoger', coalesce(jsonb_agg(v.slug) filter (where v.pickup_enabled), '[]'),
    'domicilio', coalesce(jsonb_agg(v.slug) filter (where v.delivery_enabled and v.con_zona), '[]'),
    'tarjeta', exists (select from public.company_integrations i
      where i.company_id = empresa and i.provider = 'stripe' and i.enabled and i.problema is null
        and (i.config ->> 'account_id' <> '' or i.secret_hint ?& '{secret_key,webhook_secret}')),
    -- What stands on the page of promotions.
    'promociones', exists (select from public.promotions m where m.company_id = empresa and privado.se_anuncia(m))
      or exists (select from public.categories c join public.products p on p.category_id = c.id
        where c.company_id = empresa and c.name = 'Combos' and p.available and p.internal_only is not true),
    'club', exists (select from public.club_config k where k.company_id = empresa and k.activo),
    'sucursales', exists (select from public.branches b
      where b.company_id = empresa and b.is_active and b.pagina is not null))
  from (
    select b.slug, a.pickup_enabled, a.delivery_enabled,
      (select count(*) from privado.esquinas(b.delivery_zone)) >= 3 as con_zona
    from public.companies e join public.branches b on b.company_id = e.id
    join privado.business_settings a on a.branch_id = b.id
    where e.id = empresa and e.status = 'active' and b.is_active and a.web_enabled
  ) v
$$;

create function public.resolve_company(p_host text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('id', c.id, 'slug', c.slug, 'name', c.name, 'status', c.status,
    'timezone', c.timezone, 'currency', c.currency, 'locale', c.locale, 'country', c.country,
    'tax_rate', c.tax_rate, 'branding', c.branding, 'contact', c.contact,
    'domain', privado.dominio_de_visitas(c.id, p_host),
    'ofrece', privado.lo_que_ofrece(c.id),
    'public_integrations', (
      select jsonb_build_object('meta_pixel', jsonb_build_object('pixel_id', i.config ->> 'pixel_id'))
      from public.company_integrations i
      where i.company_id = c.id and i.provider = 'meta_pixel' and i.enabled and i.config ->> 'pixel_id' <> ''))
  from public.companies c
  where c.id = privado.empresa_de_host(p_host) and c.status <> 'cancelled'
$$;
grant execute on function public.resolve_company to anon, authenticated;

create function public.is_platform_admin() returns boolean language sql stable set search_path = ''
as $$ select privado.es_operador() $$;
grant execute on function public.is_platform_admin to authenticated;

create function public.onboarding_estado() returns jsonb language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object('company_id', id, 'nombre', name, 'slug', slug, 'contact', contact, 'estado', status,
    'es_admin', privado.tiene_rol('admin'), 'completado', onboarding_completed_at is not null,
    'onboarding', onboarding)
  from public.companies
  where id = privado.empresa()
$$;
grant execute on function public.onboarding_estado to authenticated;

-- The texts as sent, with the published site as stored: an editor opened before a publication still holds the old one.
-- Built as text, since only json keeps the order of keys and only text can be put together without losing it.
create function privado.contenido_con_sitio(textos json, sitio json) returns json language sql immutable
set search_path = ''
as $$
  select ('{' || coalesce(string_agg(to_json(key) || ':' || value, ',' order by orden), '') || '}')::json
  from (
    select key, value::text, orden from json_each(textos) with ordinality t (key, value, orden) where key <> 'sitio'
    union all
    select 'sitio', sitio::text, null where sitio is not null
  ) claves
$$;

-- `p_visto` is the document into which the caller has put his texts. One that has changed since is not written over, not
-- even by a save that a bad line brings late.
create function public.update_company_content(p_content json, p_visto json default null) returns json
language plpgsql security definer set search_path = ''
as $$
declare
  guardado json;
begin
  if not privado.tiene_rol('admin', 'co_admin') then
    raise exception 'Solo la administración del restaurante puede cambiar los textos del sitio.';
  end if;
  if json_typeof(p_content) is distinct from 'object' then
    raise exception 'Los textos del sitio no se pudieron leer.';
  end if;
  perform from public.companies c where c.id = privado.empresa() for no key update;
  select c.content into guardado from public.company_content c where c.company_id = privado.empresa();
  if coalesce(guardado, '{}')::jsonb - 'sitio' <> p_visto::jsonb - 'sitio'
    -- Where they are the same, it was nobody else: the browser has sent them again, since the answer got lost.
    and guardado::jsonb - 'sitio' <> p_content::jsonb - 'sitio'
  then
    raise exception 'Alguien más acaba de guardar textos del sitio. Guarda otra vez para juntarlos con los tuyos.';
  end if;
  insert into public.company_content as c (company_id, content)
  values (privado.empresa(), privado.contenido_con_sitio(p_content, null))
  on conflict (company_id) do update
    set content = privado.contenido_con_sitio(p_content, c.content -> 'sitio')
  returning content into guardado;
  return guardado;
end $$;
grant execute on function public.update_company_content to authenticated;

-- Asked by the authentication server before a link in a mail leads to a restaurant's host, where the account has been in
-- use: the link carries its keys. A domain changes hands, and what reaches it the restaurant can read, so only its own
-- people are sent there: its staff, customers who are no restaurant's staff, and who signs up there just now (`sitio`). The
-- platform's own people stay with it.
create function auth_hooks.redireccion_permitida(host text, cuenta uuid) returns boolean language sql stable
security definer set search_path = ''
as $$
  select not exists (select from public.platform_admins a where a.user_id = cuenta)
    and (exists (select from privado.dominios_plataforma d where nombre like '%.' || d.dominio)
      or exists (select from public.company_domains d
        -- One that the restaurant has lost leads to a stranger.
        where d.host in (nombre, regexp_replace(nombre, '^www\.', '')) and d.verified_at is not null and d.estado = 'activo'
          and coalesce(
            (select p.company_id = d.company_id from public.profiles p
              where p.user_id = cuenta and p.company_id is not null),
            (select bool_or(c.company_id = d.company_id) from public.customers c where c.user_id = cuenta),
            (select u.email_confirmed_at is null and u.raw_app_meta_data ->> 'sitio' = nombre
              from auth.users u where u.id = cuenta))))
  from (select privado.nombre_de_host(redireccion_permitida.host) as nombre) n
$$;
grant execute on function auth_hooks.redireccion_permitida to service_role;

-- The restaurant for which a letter to one of its guests speaks, who may never have heard of the platform: the one where the
-- letter's link leads, or else the last whose guest he became. Null for everybody else, for a new restaurant, and for a name
-- that a mail program would show as a link or that can be called: anybody opens one and types a stranger's address.
create function auth_hooks.restaurante_de(host text, cuenta uuid) returns text language sql stable security definer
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
grant execute on function auth_hooks.restaurante_de to service_role;

-- Asked by the server when it shares out the database: a restaurant has so many places for its staff, and whoever works
-- for none gets those of the visitors.
create function auth_hooks.equipo(cuenta uuid) returns text language sql stable security definer set search_path = ''
as $$
  select coalesce(
    (select r.company_id from public.user_roles r
      join public.profiles p on p.user_id = r.user_id and p.company_id = r.company_id
      where r.user_id = cuenta and r.role <> 'sin_rol'),
    (select p.company_id from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
      where k.user_id = cuenta),
    (select a.user_id from public.platform_admins a where a.user_id = cuenta))::text
$$;
grant execute on function auth_hooks.equipo to service_role;

-- Asked for every row that the change feeds tell: the staff of other restaurants need not be looked through then. Null
-- when the row's branch is gone as well.
create function auth_hooks.equipo_de_fila(fila json) returns text language sql stable security definer
set search_path = ''
as $$
  select coalesce(fila ->> 'company_id',
    (select b.company_id::text from public.branches b where b.id = (fila ->> 'branch_id')::uuid))
$$;
grant execute on function auth_hooks.equipo_de_fila to service_role;
