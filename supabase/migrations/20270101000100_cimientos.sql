-- The restaurant, its branches and its people: what every other table and policy stands on.

-- Nothing is granted by default: each table and function names who may use it.
alter default privileges in schema public revoke all on tables from anon, authenticated;
alter default privileges in schema public revoke all on sequences from anon, authenticated;
alter default privileges in schema public revoke execute on functions from anon, authenticated;
-- Everybody's right to run new functions is a default of the whole database: no single schema can take it back.
alter default privileges revoke execute on functions from public;
-- Edge functions reach every table and function, also in a project whose defaults grant nothing.
alter default privileges in schema public grant all on tables to service_role;
alter default privileges in schema public grant all on sequences to service_role;
alter default privileges in schema public grant execute on functions to service_role;

-- The best sellers and the start panel read thousands of rows at once. The interface would cut them at 1,000 and say
-- nothing.
do $$
begin
  alter role authenticator set pgrst.db_max_rows = '100000';
  notify pgrst, 'reload config';
exception when insufficient_privilege then
  raise warning 'Set "Max rows" to 100000 in the project''s API settings: reports would be cut short.';
end $$;

-- Helpers of the policies. The interface exposes only the schema public.
create schema privado;
grant usage on schema privado to anon, authenticated, service_role;

create function privado.tocar_updated_at() returns trigger language plpgsql set search_path = ''
as $$ begin new.updated_at = now(); return new; end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Tables

-- An unknown zone breaks every date that is worked out for its holder, in the database and on each screen. The database
-- knows more names than browsers do, which refuse offsets and most abbreviations.
create function privado.es_zona(zona text) returns boolean language sql stable strict set search_path = ''
as $$
  select (zona = 'UTC' or zona ~ '^[A-Z][A-Za-z]+(/[A-Za-z0-9_+-]+)+$')
    and '2000-01-01'::timestamptz at time zone zona is not null
$$;

create table public.companies (
  id uuid primary key default gen_random_uuid(),
  slug text not null unique
    check (slug ~ '^[a-z0-9]([a-z0-9-]{1,38})[a-z0-9]$' and slug not like '%--%'),
  -- Administrators write name and contact, and the operator's console reads those of all restaurants at once.
  name text not null check (length(name) <= 200),
  status text not null default 'active' check (status in ('active', 'suspended', 'cancelled')),
  timezone text not null default 'America/Mexico_City' check (privado.es_zona(timezone)),
  currency text not null default 'MXN' check (currency ~ '^[A-Z]{3}$'),
  locale text not null default 'es-MX',
  country text not null default 'MX' check (country ~ '^[A-Z]{2}$'),
  tax_rate numeric(7, 5) check (tax_rate between 0 and 1),
  branding jsonb not null default '{}' check (jsonb_typeof(branding) = 'object'),
  contact jsonb not null default '{}' check (jsonb_typeof(contact) = 'object' and length(contact::text) <= 20000),
  onboarding jsonb not null default '{}',
  onboarding_completed_at timestamptz,
  created_at timestamptz not null default now()
);

create table public.branches (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  name text not null,
  slug text not null check (slug ~ '^[a-z0-9-]+$'),
  timezone text check (privado.es_zona(timezone)),
  is_active boolean not null default true,
  display_order integer not null default 0,
  whatsapp text,
  address text,
  phone text,
  lat double precision check (lat between -90 and 90),
  lng double precision check (lng between -180 and 180),
  pagina jsonb,
  resena_url text check (resena_url ~ '^https://'),
  delivery_zone jsonb,
  mp_terminales text[] not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (company_id, slug)
);
create trigger tocar_updated_at before update on public.branches
  for each row execute function privado.tocar_updated_at();

create table public.profiles (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null unique references auth.users on delete cascade,
  company_id uuid references public.companies on delete cascade,
  -- The tills load these texts of all the staff, and everybody writes his own: so they have a limit.
  full_name text check (length(full_name) <= 200),
  email text,
  phone text check (length(phone) <= 200),
  bio text check (length(bio) <= 2000),
  avatar_url text check (length(avatar_url) <= 2000),
  created_at timestamptz not null default now(),
  updated_at timestamptz,
  -- Tables that name a person of the staff refer to this pair, and so can name nobody of another restaurant.
  unique (company_id, user_id)
);

create table public.user_roles (
  user_id uuid not null references auth.users on delete cascade,
  company_id uuid not null references public.companies on delete cascade,
  role text not null check (role in ('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero',
    'repartidor', 'call_center', 'inversionista', 'sin_rol')),
  primary key (user_id, company_id)
);
create index on public.user_roles (company_id, role);
-- A screen that listens for its own user's role must hear of its removal, which a filter can only match
-- against the whole old row.
alter table public.user_roles replica identity full;

create table public.user_branches (
  user_id uuid not null references auth.users on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  primary key (user_id, branch_id)
);
create index on public.user_branches (branch_id);

-- The accounts of kitchen tablets, one for each: whoever carries a tablet off can change its password and sign it out
-- everywhere. They work in a restaurant and its branches as the staff do, but have no role of their own, by which the
-- screens would take them for a person and offer the time clock.
create table public.pantallas_cocina (
  user_id uuid primary key references auth.users on delete cascade,
  -- The network address from which the tablet was opened.
  direccion text,
  created_at timestamptz not null default now()
);

create table public.platform_admins (
  user_id uuid primary key references auth.users on delete cascade,
  created_at timestamptz not null default now()
);

-- ---------------------------------------------------------------------------------------------------------
-- Who asks, and for which restaurant. A public page names its restaurant in the header x-tavrix-empresa.

-- The restaurant named by the request; null when none or an unreadable one is named.
create function privado.empresa_nombrada() returns uuid language sql stable set search_path = ''
as $$
  select case when nombrada ~ '^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$' then nombrada::uuid end
  from (select nullif(current_setting('request.headers', true), '')::jsonb ->> 'x-tavrix-empresa' as nombrada) c
$$;

-- The restaurant whose public data the request may read: the one it names, unless its account has ended.
create function privado.empresa_publica() returns uuid language sql stable security definer set search_path = ''
as $$ select id from public.companies where id = privado.empresa_nombrada() and status <> 'cancelled' $$;

-- Every statement asks the following ones, often several times. They are written in plpgsql because it keeps their
-- plans: in sql they cost more than most reads themselves.

-- Whether the caller's session goes on. Its token outlives a sign-out, a ban and a dismissal by up to an hour.
-- A token that names no session has none that could have ended.
create function privado.sesion_vigente() returns boolean language plpgsql stable security definer set search_path = ''
as $$
declare
  sesion uuid := auth.jwt() ->> 'session_id';
begin
  return sesion is null or exists (
    select from auth.sessions s join auth.users u on u.id = s.user_id
    where s.id = sesion and (u.banned_until is null or u.banned_until <= now()));
end $$;

-- Tells an ended session from a missing right: the client then keeps the work and sends it again once somebody has
-- signed in.
create function privado.exigir_sesion() returns void language plpgsql stable set search_path = ''
as $$
begin
  if not privado.sesion_vigente() then
    raise sqlstate 'PT401' using message = 'JWT expired';
  end if;
end $$;

-- The restaurant whose staff the caller belongs to. For staff whose session has ended it fails: an empty answer would
-- tell a kitchen that every order was cancelled. Others go on as visitors.
create function privado.empresa_propia() returns uuid language plpgsql stable security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
  propia uuid := (
    select p.company_id
    from public.profiles p
    where p.user_id = yo
      and (exists (select from public.user_roles r where r.user_id = p.user_id and r.company_id = p.company_id)
        or exists (select from public.pantallas_cocina k where k.user_id = p.user_id)));
begin
  -- When the account is gone, nobody can tell any more whether it was the staff's: then it counts as such.
  if propia is not null or not exists (select from auth.users u where u.id = yo) then
    -- The hosted service's change feeds ask for all listeners in one statement, outside any request: an error for one
    -- of them would keep the change from everybody.
    if nullif(current_setting('request.method', true), '') is null and not privado.sesion_vigente() then
      return null;
    end if;
    perform privado.exigir_sesion();
  end if;
  return propia;
end $$;

-- The restaurant in which the request may act as staff. Someone who visits another restaurant's site is a
-- visitor there like everybody else.
create function privado.empresa() returns uuid language plpgsql stable security definer set search_path = ''
as $$
declare
  propia uuid := privado.empresa_propia();
begin
  return case when coalesce(privado.empresa_nombrada(), propia) = propia then propia end;
end $$;

-- The caller's role in that restaurant; null for everybody who is not its staff.
create function privado.rol() returns text language plpgsql stable security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
begin
  return case when empresa is not null then coalesce(
    (select r.role from public.user_roles r where r.user_id = yo and r.company_id = empresa),
    (select 'cocinero' from public.pantallas_cocina k where k.user_id = yo)) end;
end $$;

create function privado.tiene_rol(variadic roles text[]) returns boolean language sql stable set search_path = ''
as $$ select coalesce(privado.rol() = any (roles), false) $$;

-- The branches in which the caller may act: all of them for the administration, else those it is bound to.
create function privado.sucursales() returns uuid[] language plpgsql stable security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
  todas boolean := privado.tiene_rol('admin', 'co_admin');
begin
  return (
    select coalesce(array_agg(b.id), '{}')
    from public.branches b
    where b.company_id = empresa
      and (todas or exists (select from public.user_branches u where u.user_id = yo and u.branch_id = b.id)));
end $$;

-- The restaurant's kitchen tablets: accounts with a profile, but no people. Whatever lists the staff leaves them out.
create function privado.pantallas() returns setof uuid language sql stable security definer set search_path = ''
as $$
  select k.user_id from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
  where p.company_id = (select privado.empresa())
$$;

create function privado.es_operador() returns boolean language sql stable security definer set search_path = ''
as $$
  select privado.sesion_vigente() and exists (select from public.platform_admins where user_id = auth.uid())
$$;

-- The restaurant that a branch belongs to.
create function privado.empresa_de_sucursal(sucursal uuid) returns uuid language sql stable security definer
set search_path = ''
as $$ select company_id from public.branches where id = sucursal $$;

-- Before insert or update on tables with branch_id and company_id: the branch decides about the restaurant,
-- whatever was sent.
create function privado.empresa_segun_sucursal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  return new;
end $$;

-- Whoever opens a branch works there. A co-administrator does too, who changes no other memberships.
create function privado.ligar_a_quien_la_abre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.user_branches (user_id, branch_id)
  select p.user_id, new.id from public.profiles p where p.user_id = auth.uid() and p.company_id = new.company_id;
  return null;
end $$;
create trigger ligar_a_quien_la_abre after insert on public.branches
  for each row execute function privado.ligar_a_quien_la_abre();

grant execute on all functions in schema privado to anon, authenticated, service_role;
alter default privileges in schema privado grant execute on functions to anon, authenticated, service_role;

-- ---------------------------------------------------------------------------------------------------------
-- Rights

alter table public.companies enable row level security;
alter table public.branches enable row level security;
alter table public.profiles enable row level security;
alter table public.user_roles enable row level security;
alter table public.user_branches enable row level security;
alter table public.platform_admins enable row level security;
alter table public.pantallas_cocina enable row level security;

grant select on public.companies to authenticated;
grant update (name, contact) on public.companies to authenticated;
-- Allowed on another restaurant's host too: the point of sale opened there finds its own restaurant by this read.
create policy personal_lee on public.companies for select to authenticated
  using (id = (select privado.empresa_propia()));
create policy admin_cambia on public.companies for update to authenticated
  using (id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (id = (select privado.empresa()));

-- The serial numbers of card terminals are read only through a function.
grant select (id, company_id, name, slug, timezone, is_active, display_order, whatsapp, address, phone, lat, lng,
  pagina, resena_url, delivery_zone, created_at, updated_at) on public.branches to anon, authenticated;
grant insert, update on public.branches to authenticated;
create policy publico_lee on public.branches for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);
create policy personal_lee on public.branches for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_crea on public.branches for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_cambia on public.branches for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()));

grant select on public.profiles to authenticated;
-- The company and the address decide about rights: their owner may not change them.
grant update (full_name, phone, bio, avatar_url, updated_at) on public.profiles to authenticated;
create policy propio_lee on public.profiles for select to authenticated
  using (user_id = (select auth.uid()));
-- With colleagues' names come their phones and mail addresses, so only those see them whose screens show names.
create policy servicio_lee on public.profiles for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero'))
    and user_id not in (select privado.pantallas()));
create policy propio_cambia on public.profiles for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select on public.user_roles to authenticated;
create policy propio_lee on public.user_roles for select to authenticated
  using (user_id = (select auth.uid()));
create policy personal_lee on public.user_roles for select to authenticated
  using (company_id = (select privado.empresa()));

grant select, insert, update, delete on public.user_branches to authenticated;
create policy propio_lee on public.user_branches for select to authenticated
  using (user_id = (select auth.uid()));
create policy personal_lee on public.user_branches for select to authenticated
  using (branch_id in (select id from public.branches where company_id = (select privado.empresa())));
create policy admin_escribe on public.user_branches for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin'))
    and exists (select from public.profiles p where p.user_id = user_branches.user_id));
create policy admin_cambia on public.user_branches for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')))
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and exists (select from public.profiles p where p.user_id = user_branches.user_id));
create policy admin_borra on public.user_branches for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

alter publication supabase_realtime add table public.user_roles;
