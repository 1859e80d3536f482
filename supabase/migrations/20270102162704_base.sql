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
alter default privileges in schema privado grant execute on functions to anon, authenticated, service_role;
-- Asked by the authentication server before a link in a mail leads anywhere: it carries the keys to the account. What
-- reaches a restaurant's own domain the restaurant can read, so only its own people are sent there: its staff, and
-- customers who are no restaurant's staff. Who has just signed up belongs to none yet and comes back to the site at which
-- he did (`sitio`): anybody may have one more link sent to him, and would name a domain of his own. Without an account the
-- answer carries no keys, and every proven domain will do.
create schema auth_hooks;
grant usage on schema auth_hooks to service_role;

set check_function_bodies = off;

create function privado.mismo_correo(correo text) returns text language sql immutable set search_path = ''
as $$ select lower(btrim(correo)) $$;

-- People write their number in many ways; its last ten digits are the same in all. One of another country stands with its
-- country's code, and is found by all of it.
create function privado.numero_buscado(telefono text) returns text language sql immutable set search_path = ''
as $$
  select case when telefono ~ '^\s*\+' then '+' || d else right(d, 10) end from regexp_replace(telefono, '\D', '', 'g') d
$$;

-- An unknown zone breaks every date that is worked out for its holder, in the database and on each screen. The database
-- knows more names than browsers do, which refuse offsets and most abbreviations.
create function privado.es_zona(zona text) returns boolean language sql stable strict set search_path = ''
as $$
  select (zona = 'UTC' or zona ~ '^[A-Z][A-Za-z]+(/[A-Za-z0-9_+-]+)+$')
    and '2000-01-01'::timestamptz at time zone zona is not null
$$;

-- The restaurant in which the request may act as staff. Someone who visits another restaurant's site is a
-- visitor there like everybody else.
create function privado.empresa() returns uuid language plpgsql stable security definer set search_path = ''
as $$
declare
  propia uuid := privado.empresa_propia();
begin
  return case when coalesce(privado.empresa_nombrada(), propia) = propia then propia end;
end $$;

-- The restaurant named by the request; null when none or an unreadable one is named.
create function privado.empresa_nombrada() returns uuid language sql stable set search_path = ''
as $$
  select case when nombrada ~ '^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$' then nombrada::uuid end
  from (select nullif(current_setting('request.headers', true), '')::jsonb ->> 'x-tavrix-empresa' as nombrada) c
$$;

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

alter table public.companies enable row level security;

alter table public.branches enable row level security;

alter table public.profiles enable row level security;

alter table public.user_roles enable row level security;

alter table public.user_branches enable row level security;

alter table public.platform_admins enable row level security;

alter table public.pantallas_cocina enable row level security;

alter publication supabase_realtime add table public.user_roles;

create table public.work_areas (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  name text not null check (btrim(name) <> ''),
  pin_code text not null check (btrim(pin_code) <> '' and length(pin_code) <= 10),
  is_active boolean not null default true,
  impresora_tipo text check (impresora_tipo in ('red', 'local')),
  impresora_host text,
  impresora_puerto integer check (impresora_puerto between 1 and 65535),
  impresora_nombre text,
  impresora_ancho_mm integer,
  created_at timestamptz not null default now(),
  unique (branch_id, pin_code)
);

create table public.kitchen_settings (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null unique references public.branches on delete cascade,
  minutos_amarillo integer default 10 check (minutos_amarillo between 1 and 120),
  minutos_rojo integer default 15 check (minutos_rojo <= 180),
  created_at timestamptz not null default now(),
  updated_at timestamptz,
  check (minutos_rojo > minutos_amarillo)
);

-- The PINs that open a branch's whole kitchen screen: only their hashes are kept, and nobody reads them back.
create table privado.pines_cocina (
  branch_id uuid primary key references public.branches on delete cascade,
  general text,
  expedidor text
);

alter table public.work_areas enable row level security;

alter table public.kitchen_settings enable row level security;

alter publication supabase_realtime add table public.work_areas;

create table public.categories (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  name text not null,
  icon text default 'utensils',
  display_order integer not null default 0,
  unique (company_id, id)
);

create table public.products (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  category_id uuid not null,
  slug text,
  -- An order's line is called by the dish, its protein and its promotion, and has room for all three.
  name text not null check (length(name) <= 200),
  description text,
  price numeric(12, 2) not null check (price >= 0),
  price_before numeric(12, 2),
  image_url text,
  etiqueta text,
  available boolean not null default true,
  no_disponible_en uuid[] not null default '{}',
  internal_only boolean not null default false,
  is_featured boolean not null default false,
  participates_in_promos boolean not null default false,
  work_area_id uuid references public.work_areas on delete set null,
  areas_extra uuid[],
  no_va_a_cocina boolean not null default false,
  unique (company_id, id),
  unique (company_id, slug),
  constraint products_category_id_fkey
    foreign key (company_id, category_id) references public.categories (company_id, id)
);

create index on public.products (category_id);

create index on public.products (work_area_id);

create table public.product_proteins (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  product_id uuid not null,
  name text not null check (length(name) <= 200),
  price numeric(12, 2) not null check (price >= 0),
  is_active boolean not null default true,
  sort_order integer not null default 0,
  constraint product_proteins_product_id_fkey
    foreign key (company_id, product_id) references public.products (company_id, id) on delete cascade
);

create index on public.product_proteins (company_id);

create index on public.product_proteins (product_id);

-- What the buyer of a tray or combo chooses: so many dishes out of a category, or out of some of its dishes.
create table public.product_armado (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  product_id uuid not null,
  category_id uuid not null,
  nombre text not null,
  cantidad integer not null check (cantidad >= 1),
  orden integer not null default 0,
  productos uuid[],
  unique (product_id, category_id),
  constraint product_armado_product_id_fkey
    foreign key (company_id, product_id) references public.products (company_id, id) on delete cascade,
  constraint product_armado_category_id_fkey
    foreign key (company_id, category_id) references public.categories (company_id, id)
);

create index on public.product_armado (company_id);

create index on public.product_armado (category_id);

create table public.promotions (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  name text not null check (length(name) <= 200),
  description text,
  promotion_type text not null default 'fixed_price' check (promotion_type in ('fixed_price', 'discount_cheapest')),
  price numeric(12, 2) not null default 0 check (price >= 0),
  is_active boolean not null default true,
  valid_dine_in boolean not null default true,
  valid_pickup boolean not null default true,
  valid_delivery boolean not null default true,
  valid_days text[] not null default '{}'
    check (valid_days <@ '{lunes,martes,miercoles,jueves,viernes,sabado,domingo}'),
  valid_from_time time,
  valid_until_time time,
  created_at timestamptz not null default now(),
  unique (company_id, id)
);

create table public.promotion_items (
  -- The seller fills the slots in the order in which they were written.
  id bigint generated always as identity primary key,
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  promotion_id uuid not null,
  category_id uuid,
  product_id uuid,
  quantity integer not null default 1 check (quantity >= 1),
  item_label text not null default '',
  must_be_participant boolean not null default false,
  constraint promotion_items_promotion_id_fkey
    foreign key (company_id, promotion_id) references public.promotions (company_id, id) on delete cascade,
  -- Without its category a slot would take any dish of the menu: the category stays as long as the slot does.
  constraint promotion_items_category_id_fkey
    foreign key (company_id, category_id) references public.categories (company_id, id),
  constraint promotion_items_product_id_fkey
    foreign key (company_id, product_id) references public.products (company_id, id)
);

create index on public.promotion_items (company_id);

create index on public.promotion_items (promotion_id);

create index on public.promotion_items (category_id);

create index on public.promotion_items (product_id);

create table public.product_promotions (
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  product_id uuid not null,
  promotion_id uuid not null,
  primary key (company_id, product_id, promotion_id),
  constraint product_promotions_product_id_fkey
    foreign key (company_id, product_id) references public.products (company_id, id) on delete cascade,
  constraint product_promotions_promotion_id_fkey
    foreign key (company_id, promotion_id) references public.promotions (company_id, id) on delete cascade
);

create index on public.product_promotions (promotion_id);

create table public.menu_banners (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  image_url text not null check (length(image_url) <= 2000),
  title text check (length(title) <= 200),
  link_url text check (length(link_url) <= 2000),
  sort_order integer not null default 0,
  is_active boolean not null default true
);

create index on public.menu_banners (company_id);

alter table public.categories enable row level security;

alter table public.products enable row level security;

alter table public.product_proteins enable row level security;

alter table public.product_armado enable row level security;

alter table public.promotions enable row level security;

alter table public.promotion_items enable row level security;

alter table public.product_promotions enable row level security;

alter table public.menu_banners enable row level security;

alter publication supabase_realtime add table public.categories, public.products, public.promotions,
  public.promotion_items;

create table public.suppliers (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  name text not null,
  contact_name text,
  contact_phone text,
  email text,
  address text,
  notes text,
  unique (company_id, id)
);

create table public.ingredients (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  supplier_id uuid,
  name text not null,
  unit text not null default 'g' check (unit in ('kg', 'g', 'L', 'ml', 'pza', 'hoja', 'unidad')),
  type text not null default 'base' check (type in ('base', 'prepared', 'compound')),
  -- The sum over the branches, kept by a trigger on branch_stock.
  current_stock numeric(14, 4) not null default 0,
  min_stock_alert numeric(14, 4),
  cost_per_unit numeric(16, 8) check (cost_per_unit >= 0),
  -- The usable share of what is bought.
  yield_factor numeric(6, 4) not null default 1 check (yield_factor between 0.01 and 1),
  notes text,
  unique (company_id, id),
  constraint ingredients_supplier_id_fkey
    foreign key (company_id, supplier_id) references public.suppliers (company_id, id)
);

create index on public.ingredients (supplier_id);

-- An ingredient may stand in a recipe twice: a new recipe is written before the old one is removed.
create table public.product_recipes (
  id uuid primary key default gen_random_uuid(),
  orden bigint generated always as identity,
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  product_id uuid not null,
  ingredient_id uuid not null,
  quantity numeric(14, 4) not null check (quantity > 0),
  notes text,
  constraint product_recipes_product_id_fkey
    foreign key (company_id, product_id) references public.products (company_id, id) on delete cascade,
  constraint product_recipes_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id)
);

create index on public.product_recipes (company_id);

create index on public.product_recipes (product_id);

create index on public.product_recipes (ingredient_id);

-- Raw ingredients that become a prepared one.
create table public.ingredient_conversions (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  source_ingredient_id uuid,
  source_quantity numeric(14, 4) not null,
  result_ingredient_id uuid,
  result_quantity numeric(14, 4) not null check (result_quantity > 0),
  result_name text not null,
  result_unit text not null,
  notes text,
  created_at timestamptz not null default now(),
  unique (company_id, id),
  constraint ingredient_conversions_source_ingredient_id_fkey foreign key (company_id, source_ingredient_id)
    references public.ingredients (company_id, id) on delete set null (source_ingredient_id),
  constraint ingredient_conversions_result_ingredient_id_fkey foreign key (company_id, result_ingredient_id)
    references public.ingredients (company_id, id) on delete set null (result_ingredient_id)
);

create index on public.ingredient_conversions (source_ingredient_id);

create index on public.ingredient_conversions (result_ingredient_id);

-- Lines of a list have running numbers as their ids: they are shown in the order in which they were written.
create table public.conversion_inputs (
  id bigint generated always as identity primary key,
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  conversion_id uuid not null,
  ingredient_id uuid not null,
  quantity numeric(14, 4) not null check (quantity > 0),
  constraint conversion_inputs_conversion_id_fkey foreign key (company_id, conversion_id)
    references public.ingredient_conversions (company_id, id) on delete cascade,
  constraint conversion_inputs_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id)
);

create index on public.conversion_inputs (company_id);

create index on public.conversion_inputs (conversion_id);

create index on public.conversion_inputs (ingredient_id);

-- Ingredients that are mixed in batches into a compound one.
create table public.compound_recipes (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  result_ingredient_id uuid,
  result_name text not null,
  result_unit text not null,
  yield_quantity numeric(14, 4) not null check (yield_quantity > 0),
  preparation_notes text,
  created_at timestamptz not null default now(),
  unique (company_id, id),
  constraint compound_recipes_result_ingredient_id_fkey foreign key (company_id, result_ingredient_id)
    references public.ingredients (company_id, id) on delete set null (result_ingredient_id)
);

create index on public.compound_recipes (result_ingredient_id);

create table public.compound_recipe_ingredients (
  id bigint generated always as identity primary key,
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  compound_recipe_id uuid not null,
  ingredient_id uuid not null,
  quantity numeric(14, 4) not null check (quantity > 0),
  constraint compound_recipe_ingredients_compound_recipe_id_fkey foreign key (company_id, compound_recipe_id)
    references public.compound_recipes (company_id, id) on delete cascade,
  constraint compound_recipe_ingredients_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id)
);

create index on public.compound_recipe_ingredients (company_id);

create index on public.compound_recipe_ingredients (compound_recipe_id);

create index on public.compound_recipe_ingredients (ingredient_id);

create table public.branch_stock (
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  ingredient_id uuid not null,
  current_stock numeric(14, 4) not null default 0,
  -- Null: the ingredient's own minimum applies.
  min_stock_alert numeric(14, 4),
  primary key (branch_id, ingredient_id),
  constraint branch_stock_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id) on delete cascade
);

create index on public.branch_stock (company_id);

create index on public.branch_stock (ingredient_id);

create table public.stock_movements (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  ingredient_id uuid not null,
  movement_type text not null
    check (movement_type in ('entrada', 'salida', 'ajuste', 'conversion', 'produccion', 'venta')),
  quantity numeric(14, 4) not null,
  previous_stock numeric(14, 4) not null,
  new_stock numeric(14, 4) not null,
  notes text,
  -- No reference: the ledger outlives a deleted sale.
  order_id uuid,
  -- Not the transaction's time, by which lines of one ingredient would be told in another order than they changed its
  -- stock.
  created_at timestamptz not null default clock_timestamp(),
  constraint stock_movements_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id) on delete cascade
);

create index on public.stock_movements (company_id, created_at desc);

create index on public.stock_movements (branch_id, created_at desc);

create index on public.stock_movements (ingredient_id);

create index on public.stock_movements (order_id) where order_id is not null;

-- When an ingredient was last counted.
create index on public.stock_movements (branch_id, ingredient_id, created_at) where movement_type = 'ajuste';

create table public.bodegas (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  activa boolean not null default true,
  created_at timestamptz not null default now(),
  unique (company_id, id)
);

create unique index bodegas_una_activa on public.bodegas (company_id) where activa;

create table public.bodega_stock (
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  bodega_id uuid not null,
  ingredient_id uuid not null,
  cantidad numeric(14, 4) not null default 0,
  costo_promedio numeric(16, 8) not null default 0,
  minimo numeric(14, 4) not null default 0,
  primary key (bodega_id, ingredient_id),
  constraint bodega_stock_bodega_id_fkey
    foreign key (company_id, bodega_id) references public.bodegas (company_id, id),
  constraint bodega_stock_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id)
);

create index on public.bodega_stock (company_id);

create index on public.bodega_stock (ingredient_id);

create table public.bodega_compras (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  bodega_id uuid not null,
  supplier_id uuid,
  folio integer not null,
  fecha date not null,
  factura text,
  total numeric(12, 2) not null,
  notas text,
  created_at timestamptz not null default now(),
  unique (company_id, id),
  unique (company_id, folio),
  constraint bodega_compras_bodega_id_fkey
    foreign key (company_id, bodega_id) references public.bodegas (company_id, id),
  constraint bodega_compras_supplier_id_fkey
    foreign key (company_id, supplier_id) references public.suppliers (company_id, id)
);

create index on public.bodega_compras (company_id, created_at desc);

create index on public.bodega_compras (supplier_id);

create table public.bodega_compra_items (
  id bigint generated always as identity primary key,
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  compra_id uuid not null,
  ingredient_id uuid not null,
  cantidad numeric(14, 4) not null check (cantidad > 0),
  costo_unitario numeric(16, 8) not null check (costo_unitario >= 0),
  constraint bodega_compra_items_compra_id_fkey
    foreign key (company_id, compra_id) references public.bodega_compras (company_id, id) on delete cascade,
  constraint bodega_compra_items_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id)
);

create index on public.bodega_compra_items (company_id);

create index on public.bodega_compra_items (compra_id);

create index on public.bodega_compra_items (ingredient_id);

create table public.bodega_movimientos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  bodega_id uuid not null,
  ingredient_id uuid not null,
  tipo text not null check (tipo in ('compra', 'traspaso', 'cancelacion', 'ajuste', 'merma')),
  cantidad numeric(14, 4) not null,
  existencia_despues numeric(14, 4) not null,
  notas text,
  -- Not the transaction's time, as in the ledger of the branches.
  created_at timestamptz not null default clock_timestamp(),
  constraint bodega_movimientos_bodega_id_fkey
    foreign key (company_id, bodega_id) references public.bodegas (company_id, id),
  constraint bodega_movimientos_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id)
);

create index on public.bodega_movimientos (company_id, created_at desc);

create index on public.bodega_movimientos (ingredient_id);

create table public.traspasos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  bodega_id uuid not null,
  branch_id uuid not null references public.branches,
  folio integer not null,
  estado text not null default 'enviado' check (estado in ('enviado', 'recibido', 'cancelado')),
  notas text,
  notas_recepcion text,
  enviado_at timestamptz not null default now(),
  recibido_at timestamptz,
  unique (company_id, id),
  unique (company_id, folio),
  constraint traspasos_bodega_id_fkey
    foreign key (company_id, bodega_id) references public.bodegas (company_id, id)
);

create index on public.traspasos (company_id, enviado_at desc);

create index on public.traspasos (branch_id, enviado_at);

create table public.traspaso_items (
  id bigint generated always as identity primary key,
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  traspaso_id uuid not null,
  ingredient_id uuid not null,
  cantidad_enviada numeric(14, 4) not null check (cantidad_enviada > 0),
  cantidad_recibida numeric(14, 4) check (cantidad_recibida >= 0),
  costo_unitario numeric(16, 8) not null,
  constraint traspaso_items_traspaso_id_fkey
    foreign key (company_id, traspaso_id) references public.traspasos (company_id, id) on delete cascade,
  constraint traspaso_items_ingredient_id_fkey
    foreign key (company_id, ingredient_id) references public.ingredients (company_id, id)
);

create index on public.traspaso_items (company_id);

create index on public.traspaso_items (traspaso_id);

create index on public.traspaso_items (ingredient_id);

alter table public.suppliers enable row level security;

alter table public.ingredients enable row level security;

alter table public.product_recipes enable row level security;

alter table public.ingredient_conversions enable row level security;

alter table public.conversion_inputs enable row level security;

alter table public.compound_recipes enable row level security;

alter table public.compound_recipe_ingredients enable row level security;

alter table public.branch_stock enable row level security;

alter table public.stock_movements enable row level security;

alter table public.bodegas enable row level security;

alter table public.bodega_stock enable row level security;

alter table public.bodega_compras enable row level security;

alter table public.bodega_compra_items enable row level security;

alter table public.bodega_movimientos enable row level security;

alter table public.traspasos enable row level security;

alter table public.traspaso_items enable row level security;

alter publication supabase_realtime add table public.ingredients, public.branch_stock, public.suppliers;

create table public.customers (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  -- The account on the restaurant's site, which one person may have at several restaurants.
  user_id uuid references auth.users on delete set null,
  name text not null check (length(name) <= 200),
  phone text not null check (length(phone) <= 200),
  email text check (length(email) <= 200),
  notes text check (length(notes) <= 2000),
  source text check (length(source) <= 200),
  acepta_promos boolean,
  preferred_payment text check (preferred_payment in ('efectivo', 'transferencia', 'tarjeta')),
  telefono_verificado boolean not null default false,
  cumple date,
  -- Since when the account is this customer: what was bought at the till before is no order of the account's.
  cuenta_desde timestamptz,
  created_at timestamptz not null default now(),
  unique (company_id, user_id),
  unique (company_id, id)
);

create index on public.customers (company_id, name, id);

create index on public.customers (user_id);

create table public.customer_addresses (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa(),
  customer_id uuid not null,
  address text not null check (btrim(address) <> '' and length(address) <= 2000),
  cross_streets text check (length(cross_streets) <= 2000),
  notes text check (length(notes) <= 2000),
  is_default boolean not null default false,
  latitude double precision check (latitude between -90 and 90),
  longitude double precision check (longitude between -180 and 180),
  foreign key (company_id, customer_id) references public.customers (company_id, id) on delete cascade
);

create index on public.customer_addresses (company_id, customer_id);

create unique index on public.customer_addresses (company_id, customer_id) where is_default;

create table public.club_config (
  company_id uuid primary key references public.companies on delete cascade,
  activo boolean not null default true,
  pct_base numeric(5, 2) not null default 5 check (pct_base between 0 and 100),
  pct_dias numeric(5, 2) not null default 10 check (pct_dias between 0 and 100),
  -- 1 is Monday, 7 is Sunday.
  dias_dobles integer[] not null default '{3,4}' check (dias_dobles <@ '{1,2,3,4,5,6,7}'),
  pct_oro numeric(5, 2) not null default 7 check (pct_oro between 0 and 100),
  pct_oro_dias numeric(5, 2) not null default 12 check (pct_oro_dias between 0 and 100),
  umbral_oro numeric(12, 2) not null default 5000 check (umbral_oro >= 0),
  ventana_oro_dias integer not null default 90 check (ventana_oro_dias > 0),
  minimo_uso numeric(12, 2) not null default 50 check (minimo_uso >= 0),
  vigencia_dias integer not null default 90 check (vigencia_dias >= 0),
  bono_bienvenida numeric(12, 2) not null default 50 check (bono_bienvenida >= 0),
  bono_compra_min numeric(12, 2) not null default 200 check (bono_compra_min >= 0),
  cumple_multiplicador numeric(4, 2) not null default 2 check (cumple_multiplicador >= 1)
);

create table public.club_miembros (
  customer_id uuid primary key references public.customers on delete cascade,
  company_id uuid not null references public.companies on delete cascade,
  codigo text not null,
  origen text,
  created_at timestamptz not null default now(),
  unique (company_id, codigo)
);

-- The balance is the sum of the movements, so a customer who has any is not deleted.
create table public.club_movimientos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  customer_id uuid not null references public.customers,
  tipo text not null check (tipo in ('gana', 'usa', 'bono', 'vence', 'ajuste', 'reverso')),
  monto numeric(12, 2) not null,
  nota text,
  order_id uuid,
  created_at timestamptz not null default now()
);

create index on public.club_movimientos (customer_id, created_at);

create index on public.club_movimientos (company_id, created_at);

-- The code that a member shows at the till, hashed. A new one replaces the last.
create table public.club_codigos (
  customer_id uuid primary key references public.customers on delete cascade,
  codigo text not null,
  vence_at timestamptz not null,
  intentos integer not null default 0
);

create table public.cupones (
  company_id uuid not null references public.companies on delete cascade,
  codigo text not null check (codigo ~ '^[A-Z0-9]{1,30}$'),
  porcentaje numeric(5, 2) not null check (porcentaje > 0 and porcentaje <= 100),
  es_bienvenida boolean not null default false,
  activo boolean not null default true,
  created_at timestamptz not null default now(),
  primary key (company_id, codigo)
);

create table public.device_tokens (
  token text primary key,
  platform text not null check (platform in ('ios', 'android')),
  company_id uuid not null references public.companies on delete cascade,
  user_id uuid references auth.users on delete cascade,
  customer_id uuid references public.customers on delete set null,
  branch_id uuid references public.branches on delete set null,
  enabled boolean not null default true,
  created_at timestamptz not null default now()
);

create index on public.device_tokens (company_id, branch_id);

create index on public.device_tokens (user_id);

create index on public.device_tokens (customer_id);

create table public.push_campaigns (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  title text not null check (length(title) <= 60),
  body text not null check (length(body) <= 160),
  target text not null check (target in ('all', 'branch')),
  branch_id uuid references public.branches on delete set null,
  sent_count integer not null default 0,
  -- The last phone that was sent to, in the order of their tokens: a campaign that was cut short goes on behind it.
  avance text not null default '',
  created_at timestamptz not null default now()
);

create index on public.push_campaigns (company_id, created_at);

create table public.coverage_misses (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  customer_id uuid references public.customers on delete set null,
  lat double precision not null check (lat between -90 and 90),
  lng double precision not null check (lng between -180 and 180),
  address text,
  total numeric(12, 2),
  created_at timestamptz not null default now()
);

create index on public.coverage_misses (company_id, created_at);

create index on public.coverage_misses (customer_id);

alter table public.customers enable row level security;

alter table public.customer_addresses enable row level security;

alter table public.club_config enable row level security;

alter table public.club_miembros enable row level security;

alter table public.club_movimientos enable row level security;

alter table public.club_codigos enable row level security;

alter table public.cupones enable row level security;

alter table public.device_tokens enable row level security;

alter table public.push_campaigns enable row level security;

alter table public.coverage_misses enable row level security;

alter publication supabase_realtime add table public.customers;

create table public.floor_plan_areas (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  name text not null,
  color text not null check (color ~ '^#[0-9A-Fa-f]{6}$'),
  shape text not null default 'rectangle' check (shape in ('rectangle', 'circle')),
  position_x double precision not null default 0,
  position_y double precision not null default 0,
  width double precision not null check (width > 0),
  height double precision not null check (height > 0),
  display_order integer not null default 0,
  unique (id, branch_id)
);

create index on public.floor_plan_areas (branch_id, display_order);

create table public.restaurant_tables (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  table_number integer not null check (table_number > 0),
  status text not null default 'libre' check (status in ('libre', 'ocupada')),
  capacity integer not null default 4,
  floor_plan_area_id uuid,
  position_x double precision,
  position_y double precision,
  unique (branch_id, table_number),
  unique (id, branch_id),
  constraint restaurant_tables_floor_plan_area_id_fkey foreign key (floor_plan_area_id, branch_id)
    references public.floor_plan_areas (id, branch_id) on delete set null (floor_plan_area_id)
);

create index on public.restaurant_tables (floor_plan_area_id);

create table public.cash_register_sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users,
  branch_id uuid not null references public.branches,
  status text not null default 'open' check (status in ('open', 'closed')),
  opened_at timestamptz not null default now(),
  closed_at timestamptz,
  opening_balance numeric(12, 2) not null check (opening_balance >= 0),
  expected_cash numeric(12, 2),
  actual_cash numeric(12, 2),
  card_total numeric(12, 2) default 0,
  web_total numeric(12, 2) default 0,
  other_total numeric(12, 2) default 0,
  discrepancy numeric(12, 2),
  notes text check (length(notes) <= 2000),
  check ((status = 'closed') = (closed_at is not null))
);

-- One open drawer per cashier and branch. A session opened without network in one branch must not end up in
-- the one that the cashier left open in another.
create unique index on public.cash_register_sessions (user_id, branch_id) where status = 'open';

create index on public.cash_register_sessions (branch_id, opened_at);

create index on public.cash_register_sessions (user_id);

create table public.cash_withdrawals (
  id uuid primary key default gen_random_uuid(),
  session_id uuid not null references public.cash_register_sessions,
  amount numeric(12, 2) not null check (amount > 0),
  reason text not null check (btrim(reason) <> '' and length(reason) <= 2000),
  user_id uuid not null references auth.users,
  branch_id uuid not null references public.branches,
  created_at timestamptz not null default now()
);

create index on public.cash_withdrawals (session_id);

create index on public.cash_withdrawals (branch_id, created_at);

create index on public.cash_withdrawals (user_id);

-- What people type has an end, here and in the tables below: every screen that shows an order loads all of it. One line
-- holds 200 characters; 2000 leave room for what is put together of several fields.
create table public.orders (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies,
  branch_id uuid not null references public.branches,
  -- What reports add up comes first. They read years of orders, and a row is taken apart up to the last column they need.
  created_at timestamptz not null default now(),
  -- The same instant on all orders that were charged together: reports tell accounts apart by it.
  paid_at timestamptz,
  table_id uuid,
  is_takeaway boolean not null default false,
  is_call_center boolean not null default false,
  is_bot boolean not null default false,
  paid_online boolean not null default false,
  status text not null default 'pendiente'
    check (status in ('pendiente', 'preparando', 'preparado', 'pagado', 'cancelado')),
  source text not null default 'local' check (source in ('local', 'web')),
  payment_method text,
  -- Lines and delivery fee, before the discount. The customer pays total - discount_amount, and tips on top.
  total numeric(12, 2) not null check (total >= 0),
  discount_amount numeric(12, 2) not null default 0 check (discount_amount >= 0),
  tips numeric(12, 2) not null default 0 check (tips >= 0),
  delivery_fee numeric(12, 2) not null default 0 check (delivery_fee >= 0),
  discount_reason text check (length(discount_reason) <= 2000),
  -- The part of the discount that the customer paid with loyalty balance.
  club_usado numeric(12, 2) not null default 0 check (club_usado >= 0),
  cash_session_id uuid references public.cash_register_sessions,

  order_number text check (length(order_number) <= 200),
  order_type text not null check (order_type in ('dine_in', 'pickup', 'delivery')),
  table_branch_id uuid,
  guests integer check (guests between 1 and 40),
  notes text check (length(notes) <= 2000),
  waiter_id uuid references auth.users,
  driver_id uuid,

  customer_id uuid references public.customers on delete set null,
  customer_name text check (length(customer_name) <= 200),
  customer_phone text check (length(customer_phone) <= 200),
  customer_address text check (length(customer_address) <= 2000),
  delivery_lat double precision check (delivery_lat between -90 and 90),
  delivery_lng double precision check (delivery_lng between -180 and 180),
  promised_at timestamptz,

  cancelled_at timestamptz,
  cancelled_by uuid references auth.users,
  cancel_reason text check (length(cancel_reason) <= 2000),

  -- Whoever holds this token follows the order without an account.
  public_token text not null unique default replace(gen_random_uuid()::text, '-', ''),
  -- By these two an order from outside the house is known when it is sent again: the client's key, and what it asked
  -- for.
  solicitud_key text,
  solicitud_huella text,

  -- A deleted table leaves its number free and its sales as they were: only table_branch_id is cleared, which
  -- releases the order from the key, and table_id goes on telling which orders were one table's.
  foreign key (table_id, table_branch_id) references public.restaurant_tables (id, branch_id)
    on delete set null (table_branch_id),
  constraint orders_driver_id_fkey foreign key (company_id, driver_id) references public.profiles (company_id, user_id),
  check (status <> 'pagado' or paid_at is not null)
);

create index on public.orders (branch_id, status, created_at);

create index on public.orders (branch_id, created_at);

create index on public.orders (branch_id, paid_at);

create index on public.orders (company_id, created_at);

create index on public.orders (cash_session_id, paid_at);

-- Open orders are few among years of paid ones.
create index on public.orders (branch_id, created_at) where status not in ('pagado', 'cancelado');

-- The customer book adds up what each of thousands has bought.
create index on public.orders (customer_id, created_at) include (status, total, discount_amount);

create index on public.orders (table_id, status);

-- An account that is deleted is looked for among the orders of all restaurants.
create index on public.orders (waiter_id);

create index on public.orders (cancelled_by) where cancelled_by is not null;

-- Reports look up the payments of split accounts alone.
create index on public.orders (branch_id, created_at) where payment_method = 'mixto';

-- Reports count accounts in the order of this index: what was charged together at a table lies together here.
create index on public.orders (branch_id, table_id, paid_at, created_at)
  where table_id is not null and not is_takeaway and status <> 'cancelado';

-- Few orders have such a key. With all the others in it, this index would look like a short way to a restaurant's
-- orders, and reads of a few weeks would go through it from end to end.
create unique index on public.orders (company_id, solicitud_key) where solicitud_key is not null;

-- The client numbers a phone order itself and repeats the number when it asks again.
create unique index on public.orders (company_id, order_number) where is_call_center;

create table public.order_items (
  id uuid primary key default gen_random_uuid(),
  -- Lines and payments are shown in the order in which they were written.
  orden bigint generated always as identity,
  order_id uuid not null references public.orders on delete cascade,
  company_id uuid not null references public.companies,
  branch_id uuid not null references public.branches,
  -- The kitchen's round: all lines that were sent together.
  batch_id uuid,
  product_id uuid references public.products,
  -- What was sold, as the menu called and priced it then. Proteins and promotions may be gone since.
  product_name text not null check (length(product_name) <= 2000),
  protein_id uuid,
  promo_id uuid,
  promo_grupo text check (length(promo_grupo) <= 200),
  quantity integer not null default 1 check (quantity > 0),
  unit_price numeric(12, 2) not null,
  -- What the menu asked, where a device without network sold it for something else.
  menu_price numeric(12, 2),
  subtotal numeric(12, 2) not null,
  notes text check (length(notes) <= 2000),
  created_at timestamptz not null default now(),
  -- When the line got here, if that was later: what is ordered without network is dated by its device.
  recibido_en timestamptz
);

create index on public.order_items (order_id);

create index on public.order_items (batch_id);

create index on public.order_items (product_id);

create index on public.order_items (branch_id, created_at);

create index on public.order_items (branch_id, recibido_en) where recibido_en is not null;

create index on public.order_items (company_id, created_at);

-- What was collected for an order, tip included: the rows sum to total - discount_amount + tips.
create table public.order_payments (
  id uuid primary key default gen_random_uuid(),
  orden bigint generated always as identity,
  order_id uuid not null references public.orders on delete cascade,
  company_id uuid not null references public.companies,
  metodo text not null check (metodo in ('efectivo', 'tarjeta', 'transferencia', 'app', 'tarjeta_web')),
  monto numeric(12, 2) not null,
  referencia text check (length(referencia) <= 120),
  offline boolean not null default false
);

create index on public.order_payments (order_id);

create index on public.order_payments (company_id);

create table public.voided_order_items (
  id uuid primary key default gen_random_uuid(),
  order_id uuid not null references public.orders on delete cascade,
  company_id uuid not null references public.companies,
  product_name text not null,
  quantity integer not null check (quantity > 0),
  unit_price numeric(12, 2) not null,
  subtotal numeric(12, 2) not null,
  void_reason text not null check (length(void_reason) <= 2000),
  voided_at timestamptz not null default now(),
  -- The device's key of a void: repeating it removes nothing more.
  op_id uuid unique
);

create index on public.voided_order_items (order_id);

create index on public.voided_order_items (company_id, voided_at);

-- Everybody who eats writes it down and sees what was written. What a dish costs the house stands beside it, so the rows
-- lie out of the interface's reach, and a view hands them out.
create table privado.internal_consumption (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches,
  -- The business date in the branch's time zone.
  fecha date not null,
  kind text not null check (kind in ('personal', 'cortesia', 'merma', 'prueba')),
  product_id uuid references public.products on delete set null,
  product_name text not null,
  quantity integer not null check (quantity > 0),
  unit_price numeric(12, 2) not null,
  unit_cost numeric(12, 4),
  person_name text not null check (btrim(person_name) <> ''),
  reason text check (kind not in ('cortesia', 'merma') or btrim(reason) <> ''),
  created_at timestamptz not null default now()
);

create index on privado.internal_consumption (branch_id, fecha);

create index on privado.internal_consumption (product_id);

create table public.deleted_sales_audit (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches,
  -- The orders of the deleted account, by which a repeated deletion is recognised.
  order_ids uuid[] not null,
  is_takeaway boolean not null,
  table_number integer,
  total numeric(12, 2) not null,
  justification text not null check (btrim(justification) <> ''),
  deleted_by uuid not null references auth.users,
  deleted_at timestamptz not null default now(),
  -- The cash session that had been closed with this sale, and whose stored figures go on counting it.
  caja_cerrada uuid references public.cash_register_sessions
);

create index on public.deleted_sales_audit (branch_id, deleted_at);

create index on public.deleted_sales_audit (deleted_by);

create index on public.deleted_sales_audit (caja_cerrada) where caja_cerrada is not null;

create table public.order_feedback (
  order_id uuid primary key references public.orders on delete cascade,
  company_id uuid not null references public.companies,
  rating integer,
  responded_at timestamptz
);

create index on public.order_feedback (company_id, responded_at);

-- Card payments begun on the site. The order is made when the card service confirms.
create table public.pagos_web (
  -- The payment's secret, which nobody can guess: whoever comes back from the card service shows it, also without an
  -- account.
  p text primary key default replace(gen_random_uuid()::text, '-', ''),
  company_id uuid not null references public.companies,
  customer_id uuid references public.customers on delete set null,
  solicitud_key text not null,
  solicitud_huella text not null,
  -- The order as it was priced, with its lines: paid, it is made like that whatever the menu says by then.
  solicitud jsonb not null,
  monto numeric(12, 2) not null check (monto > 0),
  -- Loyalty balance that pays the rest. It is held until the payment is made or can no longer be.
  saldo numeric(12, 2) not null default 0 check (saldo >= 0),
  vence_at timestamptz not null default now() + interval '1 hour',
  sesion_pago text unique,
  -- Kept here and not told by order_id alone: an order that is deleted must not be made again.
  pagado_at timestamptz,
  order_id uuid references public.orders on delete set null,
  -- When the card service was last asked about it without anybody's notice; 'infinity' when there is nothing more to ask.
  revisado_at timestamptz,
  -- Where the edge functions answer, for the database's own scheduler.
  funciones text,
  created_at timestamptz not null default now()
);

create index on public.pagos_web (order_id);

create index on public.pagos_web (customer_id);

create index on public.pagos_web (company_id, solicitud_key);

create index on public.pagos_web (created_at) where pagado_at is null;

-- What a call under the client's key answered. A client that lost the answer asks again with the same key, gets
-- this answer, and nothing is ordered or charged twice.
create table privado.operaciones (
  company_id uuid not null references public.companies on delete cascade,
  clave text not null,
  respuesta jsonb,
  created_at timestamptz not null default now(),
  primary key (company_id, clave)
);

create index on privado.operaciones (created_at);

-- Other ids that a device gave to stored lines when it repeated a call: a void that it queued under such an id
-- still finds its line.
create table privado.alias_de_lineas (
  id uuid primary key,
  order_item_id uuid not null references public.order_items on delete cascade
);

create index on privado.alias_de_lineas (order_item_id);

alter table public.club_movimientos add foreign key (order_id) references public.orders on delete set null;

create index on public.club_movimientos (order_id);

alter table public.floor_plan_areas enable row level security;

alter table public.restaurant_tables enable row level security;

alter table public.cash_register_sessions enable row level security;

alter table public.cash_withdrawals enable row level security;

alter table public.orders enable row level security;

alter table public.order_items enable row level security;

alter table public.order_payments enable row level security;

alter table public.voided_order_items enable row level security;

alter table privado.internal_consumption enable row level security;

alter table public.deleted_sales_audit enable row level security;

alter table public.order_feedback enable row level security;

alter table public.pagos_web enable row level security;

alter publication supabase_realtime add table
  public.floor_plan_areas, public.restaurant_tables, public.cash_register_sessions, public.orders, public.order_items;

create table public.kitchen_crossed_items (
  order_item_id uuid primary key references public.order_items on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  crossed_at timestamptz not null default now()
);

-- Two stations may finish the same round at once, and both succeed: the round is not a key.
create table public.kitchen_completed_batches (
  id uuid primary key default gen_random_uuid(),
  -- A line's batch_id, or 'legacy-' and the order's id for lines without one.
  batch_id text not null check (length(batch_id) <= 200),
  branch_id uuid not null references public.branches on delete cascade,
  completed_at timestamptz not null default now()
);

create index on public.kitchen_completed_batches (batch_id);

create index on public.kitchen_completed_batches (branch_id, completed_at);

create table public.comandera_estaciones (
  branch_id uuid not null references public.branches on delete cascade,
  device_id text not null,
  nombre text,
  impresora text,
  estado text,
  visto_en timestamptz not null default now(),
  primary key (branch_id, device_id)
);

-- Each part of a round is printed by the one device that claimed it. A claim may come before its order: a cash
-- register without network prints first and uploads later.
create table privado.comandas_reclamadas (
  branch_id uuid not null references public.branches on delete cascade,
  batch_id text not null,
  -- Null for the general printer's part.
  area_id uuid,
  device_id text not null,
  -- The page that asked last: the same till may be open in several.
  pagina uuid,
  -- The device had printed the whole round already, so no part of it is given out any more.
  ronda_impresa boolean not null default false,
  reclamada_en timestamptz not null default now(),
  confirmada_en timestamptz,
  impresa boolean,
  error text,
  unique nulls not distinct (branch_id, batch_id, area_id)
);

alter table public.kitchen_crossed_items enable row level security;

alter table public.kitchen_completed_batches enable row level security;

alter table public.comandera_estaciones enable row level security;

alter publication supabase_realtime add table public.kitchen_crossed_items, public.kitchen_completed_batches;

create table public.delivery_assignments (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies,
  branch_id uuid not null references public.branches,
  order_id uuid not null unique references public.orders on delete cascade,
  driver_id uuid not null,
  status text not null default 'assigned' check (status in ('assigned', 'en_route', 'delivered', 'cancelled')),
  delivery_sequence integer,
  assigned_at timestamptz not null default now(),
  started_at timestamptz,
  delivered_at timestamptz,
  current_lat double precision check (current_lat between -90 and 90),
  current_lng double precision check (current_lng between -180 and 180),
  location_updated_at timestamptz,
  -- Whoever holds this token sees the driver come.
  tracking_token text not null unique default replace(gen_random_uuid()::text, '-', ''),
  constraint delivery_assignments_driver_id_fkey
    foreign key (company_id, driver_id) references public.profiles (company_id, user_id)
);

create index on public.delivery_assignments (driver_id, status);

create index on public.delivery_assignments (company_id, assigned_at);

create index on public.delivery_assignments (branch_id);

alter table public.delivery_assignments enable row level security;

alter publication supabase_realtime add table public.delivery_assignments;

create table public.additional_income (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  name text not null,
  amount numeric(12, 2) not null,
  income_date date not null,
  category text,
  evidence_url text,
  notes text,
  created_at timestamptz not null default now()
);

create index on public.additional_income (company_id);

create index on public.additional_income (branch_id, income_date);

create table public.expenses (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  name text not null,
  amount numeric(12, 2) not null,
  expense_date date not null,
  category text,
  evidence_url text,
  notes text,
  -- Bought on credit: to whom it is owed, and the day on which it was paid.
  por_pagar_a text,
  pagado_en date,
  -- When somebody wrote that day down: a balance counted on the same day has seen it or not.
  pago_anotado_at timestamptz,
  needs_review boolean not null default false,
  payment_method text,
  source text,
  supplier text,
  registered_by_name text,
  created_at timestamptz not null default now(),
  unique (company_id, id)
);

create index on public.expenses (branch_id, expense_date);

create index on public.expenses (branch_id) where por_pagar_a is not null and pagado_en is null;

-- The lines that were read from an expense's receipt.
create table public.expense_items (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  expense_id uuid not null,
  line_no integer not null,
  description text not null,
  quantity numeric,
  unit text,
  amount numeric(12, 2),
  status text not null default 'pendiente' check (status in ('pendiente', 'aplicado', 'ignorado')),
  suggestion jsonb,
  ingredient_id uuid,
  stock_quantity numeric,
  constraint expense_items_expense_id_fkey
    foreign key (company_id, expense_id) references public.expenses (company_id, id) on delete cascade,
  constraint expense_items_ingredient_id_fkey foreign key (company_id, ingredient_id)
    references public.ingredients (company_id, id) on delete set null (ingredient_id)
);

create index on public.expense_items (company_id, lower(description));

create index on public.expense_items (expense_id);

create index on public.expense_items (ingredient_id);

create table public.fixed_expenses (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  name text not null,
  amount numeric(12, 2) not null,
  frequency text not null default 'monthly',
  category text,
  due_day integer check (due_day between 1 and 31),
  service_number text,
  notes text,
  is_active boolean not null default true,
  created_at timestamptz not null default now(),
  unique (branch_id, id)
);

create index on public.fixed_expenses (company_id);

create table public.pagos_fijos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  fixed_expense_id uuid,
  concepto text not null,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  created_at timestamptz not null default now(),
  constraint pagos_fijos_fixed_expense_id_fkey foreign key (branch_id, fixed_expense_id)
    references public.fixed_expenses (branch_id, id) on delete set null (fixed_expense_id)
);

create index on public.pagos_fijos (company_id);

create index on public.pagos_fijos (branch_id, fecha);

create table public.payroll (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  user_id uuid not null,
  salary numeric(12, 2) not null,
  payment_frequency text not null default 'weekly',
  rest_day text
    check (rest_day in ('monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday')),
  notes text,
  is_active boolean not null default true,
  created_at timestamptz not null default now(),
  unique (branch_id, id)
);

create index on public.payroll (company_id);

create index on public.payroll (user_id);

create table public.pagos_nomina (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  payroll_id uuid,
  empleado text not null,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  created_at timestamptz not null default now(),
  constraint pagos_nomina_payroll_id_fkey foreign key (branch_id, payroll_id)
    references public.payroll (branch_id, id) on delete set null (payroll_id)
);

create index on public.pagos_nomina (company_id);

create index on public.pagos_nomina (branch_id, fecha);

-- Costs of the whole restaurant, which its branches share by their sales.
create table public.costos_centrales (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  fecha date not null,
  concepto text not null,
  monto numeric(12, 2) not null check (monto > 0)
);

create index on public.costos_centrales (company_id, fecha);

-- What the system cannot see of a branch's two accounts: movements (signed) and real counts.
create table public.saldos_movimientos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  cuenta text not null check (cuenta in ('banco', 'efectivo')),
  tipo text not null
    check (tipo in ('deposito', 'retiro', 'propinas', 'socio', 'aportacion', 'otro', 'conteo')),
  fecha date not null,
  concepto text,
  monto numeric(12, 2) not null,
  -- The two sides of a transfer between the accounts.
  grupo uuid,
  -- Cash that a till had written down as withdrawn before: the count of its drawer lacks it already.
  de_caja boolean not null default false,
  created_at timestamptz not null default now()
);

create index on public.saldos_movimientos (company_id);

create index on public.saldos_movimientos (branch_id, fecha);

create index on public.saldos_movimientos (grupo) where grupo is not null;

-- A closed month keeps its results as they were, whatever is corrected later.
create table public.cierres_mes (
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  mes date not null check (extract(day from mes) = 1),
  datos jsonb not null,
  cerrado_at timestamptz not null default now(),
  primary key (branch_id, mes)
);

create index on public.cierres_mes (company_id);

create table public.reparto_config (
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid primary key references public.branches on delete cascade,
  aguinaldo_dias numeric not null default 15,
  iva_pct numeric not null default 0,
  isr_pct numeric not null default 0,
  reserva_fija numeric(12, 2) not null default 0,
  updated_at timestamptz not null default now()
);

create index on public.reparto_config (company_id);

-- Partners of the distribution by name only; the investors with an account are in inversion_participaciones.
create table public.reparto_socios (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  nombre text not null,
  porcentaje numeric not null check (porcentaje between 0 and 100),
  created_at timestamptz not null default now()
);

create index on public.reparto_socios (company_id);

create index on public.reparto_socios (branch_id);

create table public.repartos_mes (
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  mes date not null check (extract(day from mes) = 1),
  datos jsonb not null,
  registrado_at timestamptz not null default now(),
  primary key (branch_id, mes)
);

create index on public.repartos_mes (company_id);

create table public.inversion_participaciones (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  user_id uuid not null,
  porcentaje numeric(6, 2) not null check (porcentaje > 0),
  desde date not null
);

create index on public.inversion_participaciones (company_id);

create index on public.inversion_participaciones (branch_id);

create index on public.inversion_participaciones (user_id);

create table public.inversion_aportaciones (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  -- Null: the restaurant itself.
  user_id uuid,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  concepto text not null
);

create index on public.inversion_aportaciones (company_id);

create index on public.inversion_aportaciones (branch_id, fecha);

create index on public.inversion_aportaciones (user_id);

create table public.inversion_repartos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  user_id uuid not null,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  notas text,
  created_at timestamptz not null default now()
);

create index on public.inversion_repartos (company_id);

create index on public.inversion_repartos (branch_id, fecha);

create index on public.inversion_repartos (user_id);

-- Charges on the restaurant's own card, as the provider reports them; ignorado, expense_id and nota are the
-- administration's answer to each and survive the next report.
create table public.mp_cargos (
  company_id uuid not null references public.companies on delete cascade,
  id text not null,
  fecha timestamptz not null,
  estado text not null,
  comercio text,
  monto numeric(12, 2) not null,
  reembolsado numeric(12, 2),
  ignorado boolean not null default false,
  expense_id uuid unique,
  nota text,
  -- The id of the expense that is made from this charge: whoever makes it, and however often, it is one.
  gasto_por_crear uuid not null default gen_random_uuid(),
  primary key (company_id, id),
  unique (company_id, gasto_por_crear),
  constraint mp_cargos_expense_id_fkey foreign key (company_id, expense_id)
    references public.expenses (company_id, id) on delete set null (expense_id)
);

create index on public.mp_cargos (company_id, fecha);

-- What the card terminals charged the guests. The terminal's serial number tells the branch.
create table public.mp_cobros (
  company_id uuid not null references public.companies on delete cascade,
  id text not null,
  fecha timestamptz not null,
  estado text not null,
  terminal text,
  tipo text,
  marca text,
  monto numeric(12, 2) not null,
  comision numeric(12, 2) not null default 0,
  reembolsado numeric(12, 2),
  -- What the guest left beyond the account, where no till recorded it.
  propina numeric(12, 2) not null default 0,
  revisado boolean not null default false,
  nota text,
  primary key (company_id, id)
);

create index on public.mp_cobros (company_id, fecha);

alter table public.additional_income enable row level security;

alter table public.expenses enable row level security;

alter table public.expense_items enable row level security;

alter table public.fixed_expenses enable row level security;

alter table public.pagos_fijos enable row level security;

alter table public.payroll enable row level security;

alter table public.pagos_nomina enable row level security;

alter table public.costos_centrales enable row level security;

alter table public.saldos_movimientos enable row level security;

alter table public.cierres_mes enable row level security;

alter table public.reparto_config enable row level security;

alter table public.reparto_socios enable row level security;

alter table public.repartos_mes enable row level security;

alter table public.inversion_participaciones enable row level security;

alter table public.inversion_aportaciones enable row level security;

alter table public.inversion_repartos enable row level security;

alter table public.mp_cargos enable row level security;

alter table public.mp_cobros enable row level security;

alter publication supabase_realtime add table public.expenses;

create table public.checklist_areas (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  name text not null check (btrim(name) <> ''),
  description text,
  color text not null default '#3B82F6' check (color ~ '^#([0-9a-fA-F]{3}){1,2}$'),
  is_active boolean not null default true
);

create index on public.checklist_areas (company_id);

create table public.checklist_templates (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  area_id uuid not null references public.checklist_areas,
  name text not null check (btrim(name) <> ''),
  description text,
  type text not null default 'daily_operations'
    check (type in ('daily_operations', 'repair', 'audit', 'maintenance')),
  frequency text not null default 'daily' check (frequency in ('daily', 'weekly', 'monthly', 'one_time')),
  -- Text, because the screens show it as it comes and a time would bring its seconds along.
  due_time text check (due_time ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  estimated_duration_minutes integer not null default 30 check (estimated_duration_minutes > 0),
  requires_supervisor_approval boolean not null default false,
  is_active boolean not null default true
);

create index on public.checklist_templates (company_id);

create index on public.checklist_templates (area_id);

create table public.checklist_tasks (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  template_id uuid not null references public.checklist_templates on delete cascade,
  title text not null check (btrim(title) <> ''),
  description text,
  instructions text,
  evidence_type text not null default 'none'
    check (evidence_type in ('none', 'photo_required', 'text_required', 'photo_and_text')),
  photo_must_be_live boolean not null default true,
  min_photos integer not null default 1 check (min_photos > 0),
  max_photos integer not null default 3,
  requires_notes boolean not null default false,
  expected_value text,
  is_critical boolean not null default false,
  order_index integer not null default 0,
  constraint tarea_terminable check (max_photos >= min_photos)
);

create index on public.checklist_tasks (company_id);

create index on public.checklist_tasks (template_id, order_index);

create table public.checklist_assignments (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  template_id uuid not null references public.checklist_templates,
  assigned_to uuid not null,
  assigned_by uuid default auth.uid(),
  -- With later years the database cannot reckon: one such row would keep everybody's from falling due.
  due_date date not null check (due_date < '10000-01-01'),
  due_time text check (due_time ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  -- Set on the pattern of a repeating checklist; the rows made from it name it in pattern_id.
  recurring_days text[] check (cardinality(recurring_days) > 0 and recurring_days <@
    array['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']),
  pattern_id uuid references public.checklist_assignments on delete set null,
  status text not null default 'pending' check (status in
    ('pending', 'in_progress', 'completed', 'overdue', 'cancelled', 'pending_approval', 'rejected')),
  started_at timestamptz,
  completed_at timestamptz,
  notes text check (length(notes) <= 2000),
  supervisor_approved_at timestamptz,
  supervisor_approved_by uuid,
  unique (pattern_id, due_date)
);

create index on public.checklist_assignments (branch_id, due_date);

-- Everybody's bell asks again and again for what is left to do, which is little among years of finished lists.
create index on public.checklist_assignments (branch_id, due_date) where status not in ('completed', 'cancelled');

create index on public.checklist_assignments (assigned_to, due_date) where status not in ('completed', 'cancelled');

create index on public.checklist_assignments (template_id);

-- Every quarter of an hour somebody asks what repeats and what falls due, in all restaurants: few among years of done ones.
create index on public.checklist_assignments (due_date) where recurring_days is not null;

create index on public.checklist_assignments (due_date) where status = 'pending' and recurring_days is null;

create table public.checklist_task_completions (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  assignment_id uuid not null references public.checklist_assignments on delete cascade,
  task_id uuid references public.checklist_tasks on delete set null,
  completed_by uuid not null,
  completed_at timestamptz not null default now(),
  notes text check (length(notes) <= 2000),
  value_recorded text check (length(value_recorded) <= 2000),
  is_compliant boolean not null default true,
  -- Somebody may have the list open on two phones.
  unique (assignment_id, task_id)
);

create index on public.checklist_task_completions (branch_id, completed_at);

create index on public.checklist_task_completions (task_id);

create table public.checklist_evidence_photos (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  completion_id uuid not null references public.checklist_task_completions on delete cascade,
  photo_url text not null check (length(photo_url) <= 2000),
  is_live_photo boolean not null default false,
  metadata jsonb,
  captured_at timestamptz not null default now()
);

create index on public.checklist_evidence_photos (completion_id);

create index on public.checklist_evidence_photos (branch_id);

create table public.repair_tickets (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  -- A trigger gives the next one.
  ticket_number integer not null default 0,
  title text not null check (btrim(title) <> ''),
  description text not null check (btrim(description) <> ''),
  area_id uuid references public.checklist_areas on delete set null,
  priority text not null default 'medium' check (priority in ('low', 'medium', 'high', 'critical')),
  status text not null default 'open'
    check (status in ('open', 'assigned', 'in_progress', 'resolved', 'closed', 'escalated')),
  created_by uuid not null default auth.uid(),
  assigned_to uuid,
  assigned_at timestamptz,
  due_date timestamptz,
  resolution_time_hours integer not null default 24 check (resolution_time_hours > 0),
  requires_evidence boolean not null default true,
  resolved_at timestamptz,
  resolved_by uuid,
  created_at timestamptz not null default now(),
  unique (company_id, ticket_number)
);

create index on public.repair_tickets (branch_id, created_at desc);

create index on public.repair_tickets (area_id);

create table public.repair_ticket_updates (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  ticket_id uuid not null references public.repair_tickets on delete cascade,
  user_id uuid not null default auth.uid(),
  message text not null,
  old_status text,
  new_status text,
  created_at timestamptz not null default now()
);

create index on public.repair_ticket_updates (ticket_id, created_at);

create index on public.repair_ticket_updates (branch_id);

create table public.kb_categories (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  name text not null check (btrim(name) <> ''),
  description text,
  display_order integer not null default 0,
  updated_at timestamptz not null default now()
);

create index on public.kb_categories (company_id);

create table public.kb_articles (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  category_id uuid not null references public.kb_categories on delete cascade,
  title text not null check (btrim(title) <> ''),
  content text not null,
  is_published boolean not null default true,
  display_order integer not null default 0,
  updated_at timestamptz not null default now()
);

create index on public.kb_articles (company_id);

create index on public.kb_articles (category_id);

create table public.time_clock_entries (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null,
  -- Hours that somebody is paid for: a branch that has them stays.
  branch_id uuid not null references public.branches,
  clock_in timestamptz not null default now(),
  clock_out timestamptz check (clock_out >= clock_in)
);

create index on public.time_clock_entries (user_id, clock_in);

create index on public.time_clock_entries (branch_id, clock_in);

create unique index un_turno_abierto on public.time_clock_entries (user_id) where clock_out is null;

create table public.user_view_preferences (
  user_id uuid primary key default auth.uid() references auth.users on delete cascade,
  view_mode text not null check (view_mode in ('list', 'floorplan')),
  updated_at timestamptz not null default now()
);

alter table public.checklist_areas enable row level security;

alter table public.checklist_templates enable row level security;

alter table public.checklist_tasks enable row level security;

alter table public.checklist_assignments enable row level security;

alter table public.checklist_task_completions enable row level security;

alter table public.checklist_evidence_photos enable row level security;

alter table public.repair_tickets enable row level security;

alter table public.repair_ticket_updates enable row level security;

alter table public.kb_categories enable row level security;

alter table public.kb_articles enable row level security;

alter table public.time_clock_entries enable row level security;

alter table public.user_view_preferences enable row level security;

alter publication supabase_realtime add table public.checklist_assignments, public.repair_tickets;

-- A signed-in customer has the same database role as the staff, so column rights cannot hide the printer from
-- customers alone. The rows lie out of the interface's reach, and the view public.business_settings hands them out.
create table privado.business_settings (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null unique references public.branches on delete cascade,
  web_enabled boolean not null default false,
  delivery_enabled boolean not null default true,
  pickup_enabled boolean not null default true,
  delivery_fee numeric(12, 2) not null default 0 check (delivery_fee >= 0),
  delivery_min_order numeric(12, 2) not null default 0 check (delivery_min_order >= 0),
  -- Whether the fee is 0.
  envio_gratis boolean not null default true,
  -- Never empty: every screen would make hours of its own out of that. These are what the settings show at first.
  web_open_time time not null default '13:00',
  web_close_time time not null default '22:00',
  web_schedule_days text[] not null default '{lunes,martes,miercoles,jueves,viernes,sabado,domingo}'
    check (web_schedule_days <@ array['lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado', 'domingo']),
  usa_comandera boolean,
  comandera_tipo text check (comandera_tipo in ('red', 'local')),
  comandera_host text,
  comandera_puerto integer check (comandera_puerto between 1 and 65535),
  comandera_nombre text,
  comandera_ancho_mm integer,
  updated_at timestamptz not null default now()
);

create table public.closure_days (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  -- Null: every branch is closed on the day.
  branch_id uuid references public.branches on delete cascade,
  date date not null,
  reason text check (length(reason) <= 80),
  unique nulls not distinct (company_id, date, branch_id)
);

create index on public.closure_days (branch_id);

create table public.company_integrations (
  company_id uuid not null references public.companies on delete cascade,
  provider text not null check (provider in ('stripe', 'mercadopago', 'resend', 'labsmobile', 'messagebird',
    'meta_pixel', 'meta_capi', 'google_places', 'kitchen', 'api_key')),
  enabled boolean not null default false,
  config jsonb not null default '{}' check (jsonb_typeof(config) = 'object'),
  secret_hint jsonb not null default '{}' check (jsonb_typeof(secret_hint) = 'object'),
  updated_at timestamptz not null default now(),
  primary key (company_id, provider)
);

-- A provider's keys are stored encrypted, kitchen codes and the API key as hashes. Only edge functions read them.
create table public.company_integration_secrets (
  company_id uuid not null,
  provider text not null,
  name text not null,
  value text not null,
  updated_at timestamptz not null default now(),
  primary key (company_id, provider, name),
  foreign key (company_id, provider) references public.company_integrations on delete cascade
);

alter table privado.business_settings enable row level security;

alter table public.closure_days enable row level security;

alter table public.company_integrations enable row level security;

alter table public.company_integration_secrets enable row level security;

create table public.company_content (
  company_id uuid primary key references public.companies on delete cascade,
  content json not null default '{}' check (json_typeof(content) = 'object')
);

-- Several restaurants may claim a host, each with its own proof; one of them has it.
create table public.company_domains (
  company_id uuid not null references public.companies on delete cascade,
  host text not null check (host ~ '^[a-z0-9-]+(\.[a-z0-9-]+)+$'),
  verified_at timestamptz,
  principal boolean not null default false,
  estado text not null default 'pendiente',
  error text,
  -- What the owner writes into the domain's records as proof; no other company may learn it.
  txt_valor text not null default gen_random_uuid()::text,
  revision jsonb,
  -- When it was last looked after without anybody asking.
  vigilado_at timestamptz,
  created_at timestamptz not null default now(),
  primary key (company_id, host),
  constraint principal_verificado check (not principal or verified_at is not null)
);

create unique index un_dueno_de_dominio on public.company_domains (host) where verified_at is not null;

create unique index un_dominio_principal on public.company_domains (company_id) where principal;

create table public.sitio_editor_borradores (
  company_id uuid primary key references public.companies on delete cascade,
  -- Null after a publication: the row stays, by whose `updated_at` open editors learn that something has changed.
  sitio json,
  updated_at timestamptz not null default now()
);

create table public.sitio_versiones (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  created_at timestamptz not null default now(),
  origen text not null check (origen in ('editor', 'ia')),
  sitio json not null
);

create index on public.sitio_versiones (company_id, created_at desc);

create table public.sitio_ia_borradores (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  creado_por uuid default auth.uid(),
  estado text not null default 'subiendo'
    check (estado in ('subiendo', 'generando', 'error', 'listo', 'publicado')),
  entradas jsonb not null default '{}' check (jsonb_typeof(entradas) = 'object'),
  archivos jsonb not null default '[]' check (jsonb_typeof(archivos) = 'array'),
  resultado json,
  etapas jsonb,
  error text,
  -- The restaurant's texts, design and marks as they were when the run began, and then as this draft has published them:
  -- by them a publication knows what somebody has changed since.
  visto json,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- The generator reads these files with its own rights: a path into another company's folder would leak them.
  constraint archivos_propios check (not jsonb_path_exists(archivos,
    '$[*] ? (!exists(@.ruta) || !(@.ruta starts with $carpeta))',
    jsonb_build_object('carpeta', company_id::text || '/' || id::text || '/')))
);

create index on public.sitio_ia_borradores (company_id, created_at desc);

create table public.sitio_ia_uso (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  tipo text not null check (tipo in ('completa', 'seccion')),
  borrador_id uuid references public.sitio_ia_borradores on delete set null,
  created_at timestamptz not null default now()
);

create index on public.sitio_ia_uso (company_id, created_at);

create index on public.sitio_ia_uso (borrador_id);

-- Products and orders carry no foreign key: a visitor may send any id.
create table public.site_events (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  created_at timestamptz not null default now(),
  visitor_id text not null check (length(visitor_id) <= 64),
  session_id text not null check (length(session_id) <= 64),
  event text not null check (event in
    ('page_view', 'view_item', 'add_to_cart', 'begin_checkout', 'purchase', 'sign_up')),
  path text check (length(path) <= 200),
  product_id uuid,
  order_id uuid,
  value numeric(12, 2),
  referrer text check (length(referrer) <= 200),
  utm_source text check (length(utm_source) <= 80),
  utm_campaign text check (length(utm_campaign) <= 80),
  device text check (device in ('movil', 'escritorio'))
);

create index on public.site_events (company_id, created_at);

create index on public.site_events (visitor_id, created_at);

-- Finds the visits to forget. Rows lie about in the order of their time, which takes next to no room to note.
create index on public.site_events using brin (created_at) with (autosummarize = on);

create table public.medios_videos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  nombre text not null check (length(nombre) <= 80),
  estado text not null default 'en_fila' check (estado in ('en_fila', 'procesando', 'listo', 'error')),
  progreso integer not null default 0 check (progreso between 0 and 100),
  clave text not null check (clave ~ '^[a-z0-9]{10,40}$'),
  -- Second of the uploaded file from which on the site shows it.
  inicio numeric not null default 0,
  -- When a server was last at it, and how often one has begun.
  latido timestamptz,
  intentos integer not null default 0,
  duracion numeric,
  error text,
  pesos jsonb not null default '{}',
  bytes_original bigint,
  created_at timestamptz not null default now()
);

create index on public.medios_videos (company_id, created_at desc);

alter table public.company_content enable row level security;

alter table public.company_domains enable row level security;

alter table public.sitio_editor_borradores enable row level security;

alter table public.sitio_versiones enable row level security;

alter table public.sitio_ia_borradores enable row level security;

alter table public.sitio_ia_uso enable row level security;

alter table public.site_events enable row level security;

alter table public.medios_videos enable row level security;

alter publication supabase_realtime add table public.sitio_ia_borradores;

-- Every restaurant has the address <slug>.<dominio> under each of these. A deployment adds its own; localhost serves
-- one machine, where any name below it leads back to that machine.
create table privado.dominios_plataforma (
  dominio text primary key check (dominio ~ '^[a-z0-9-]+(\.[a-z0-9-]+)*$')
);

create table public.platform_audit (
  id uuid primary key default gen_random_uuid(),
  action text not null,
  target text,
  company_id uuid references public.companies on delete set null,
  details jsonb,
  -- Empty for what the system did by itself.
  actor_email text,
  created_at timestamptz not null default now()
);

create index on public.platform_audit (created_at desc);

create index on public.platform_audit (company_id, created_at desc);

create table public.verificaciones_telefono (
  company_id uuid not null references public.companies on delete cascade,
  telefono text not null check (telefono ~ '^\d{8,10}$'),
  -- A hash: whoever reads this table must not be able to confirm somebody else's number.
  codigo text not null,
  vence_at timestamptz not null,
  intentos integer not null default 0,
  enviado_at timestamptz not null default now(),
  primary key (company_id, telefono)
);

alter table public.platform_audit enable row level security;

alter table public.verificaciones_telefono enable row level security;

-- The PIN with which a manager allows a void, a cancellation or a large discount. Only its hash is kept.
create table privado.pines_cancelacion (
  branch_id uuid primary key references public.branches on delete cascade,
  pin text not null,
  -- PINs of fewer than 6 digits go on working; the settings suggest a longer one.
  corto boolean not null default false
);

-- Tries of PINs and codes since the window began in which they are counted together.
create table privado.intentos (
  clave text primary key,
  veces integer not null,
  desde timestamptz not null default now()
);

create index on privado.intentos (desde);

-- What a right PIN leaves behind: the caller may once do what only a manager may.
create table privado.permisos_de_encargado (
  id bigint generated always as identity primary key,
  user_id uuid not null references auth.users on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  vence_at timestamptz not null default now() + interval '15 minutes'
);

create index on privado.permisos_de_encargado (user_id, branch_id);

-- The last number given out in each branch.
create table privado.folios (
  branch_id uuid primary key references public.branches on delete cascade,
  ultimo integer not null
);

-- A line on its way into an order.
create type privado.linea as (
  id uuid,
  product_id uuid,
  protein_id uuid,
  promo_id uuid,
  promo_grupo text,
  cantidad integer,
  notas text,
  nombre text,
  precio numeric(12, 2),
  precio_menu numeric(12, 2),
  -- Whether the menu still has everything that the line names.
  en_menu boolean
);

-- The devices that take orders in a branch. Their numbers begin the folios that they give without network.
create table privado.dispositivos_pos (
  branch_id uuid not null references public.branches on delete cascade,
  device_id text not null check (length(device_id) between 1 and 100),
  numero integer not null,
  nombre text,
  visto_en timestamptz not null default now(),
  primary key (branch_id, device_id),
  unique (branch_id, numero)
);

-- What a device did without network and the backend then refused: money may be missing or left over for it.
create table public.conflictos_sync (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  op_id uuid not null,
  tipo text not null,
  payload jsonb not null,
  error text not null,
  user_id uuid references auth.users,
  created_at timestamptz not null default now(),
  resuelto_at timestamptz,
  resuelto_por uuid references auth.users,
  nota text,
  -- The key under which the operation would still arrive.
  clave text generated always as (coalesce(payload ->> 'clave', payload ->> 'withdrawal_id',
    case when tipo = 'abrir_caja' then payload ->> 'session_id' else op_id::text end)) stored,
  unique (branch_id, op_id)
);

create index on public.conflictos_sync (clave) where resuelto_at is null;

create index on public.conflictos_sync (user_id);

create index on public.conflictos_sync (resuelto_por) where resuelto_por is not null;

-- What a cashier signs before counting: whether food was eaten or given away that day.
create table privado.declaraciones_de_cierre (
  session_id uuid primary key references public.cash_register_sessions on delete cascade,
  user_id uuid not null references auth.users,
  hubo boolean not null,
  created_at timestamptz not null default now()
);

create index on privado.declaraciones_de_cierre (user_id);

create index on privado.comandas_reclamadas (branch_id, reclamada_en);

alter table public.conflictos_sync enable row level security;

-- Text messages that were sent, to limit them: they cost money, and each brings a code that can be guessed at.
create table privado.sms_enviados (
  company_id uuid not null references public.companies on delete cascade,
  telefono text not null,
  created_at timestamptz not null default now()
);

create index on privado.sms_enviados (company_id, telefono, created_at);

-- Balance that a member has allowed the till to take, once.
create table privado.autorizaciones_del_club (
  id uuid primary key default gen_random_uuid(),
  customer_id uuid not null references public.customers on delete cascade,
  monto numeric(12, 2) not null check (monto > 0),
  vence_at timestamptz not null default now() + interval '15 minutes'
);

create index on privado.autorizaciones_del_club (customer_id);

-- Whom a mass mail has reached. By the address, because one person may stand in the book several times.
create table privado.correos_masivos (
  envio uuid not null,
  correo text not null,
  created_at timestamptz not null default now(),
  primary key (envio, correo)
);

create index on privado.correos_masivos (created_at);

create index on public.customers (company_id, privado.mismo_correo(email)) where email is not null;

-- The stations that a screen may resume without its PIN. Only the hash of their tokens is kept.
create table privado.estaciones_cocina (
  token text primary key,
  branch_id uuid not null references public.branches on delete cascade,
  modo text not null check (modo in ('general', 'expedidor', 'area')),
  area_id uuid references public.work_areas on delete cascade,
  usada_at timestamptz not null default now(),
  check ((modo = 'area') = (area_id is not null))
);

create index on privado.estaciones_cocina (branch_id);

create index on privado.estaciones_cocina (area_id);

-- Addresses that are found without asking a map service: the demo's, whose streets no map knows.
create table privado.lugares (
  direccion text primary key,
  lat double precision not null,
  lng double precision not null
);

-- Numbers that somebody has proven to have, with the code of a text message. Whoever holds the token shows the proof. It is
-- good in the restaurant that sent the code: another one could read the messages of its own account.
create table privado.telefonos_probados (
  token text primary key,
  company_id uuid not null references public.companies on delete cascade,
  telefono text not null,
  created_at timestamptz not null default now(),
  vence_at timestamptz not null default now() + interval '1 hour'
);

create index on privado.telefonos_probados (created_at);

create index on privado.telefonos_probados (company_id);

-- What guests say of each restaurant on Google, as it was last read: every question to that service costs money.
create table public.resenas_google (
  company_id uuid primary key references public.companies on delete cascade,
  place_id text not null,
  respuesta jsonb not null default '{}',
  leidas_en timestamptz not null default now()
);

-- Only the edge function reads and writes it.
alter table public.resenas_google enable row level security;

create table privado.mp_lecturas (
  company_id uuid primary key references public.companies on delete cascade,
  cobros timestamptz,
  cargos timestamptz
);

-- What the stages have found, until the last one makes a site of it.
create table privado.sitio_ia_hallazgos (
  borrador_id uuid not null references public.sitio_ia_borradores on delete cascade,
  clave text not null,
  datos json not null,
  primary key (borrador_id, clave)
);

create table privado.ventas_diarias (
  branch_id uuid not null references public.branches on delete cascade,
  dia date not null,
  pedidos integer not null,
  -- Of paid orders, without tips, as in the restaurant's own reports. Whatever somebody types as a price, its day has a sum.
  venta numeric not null,
  primary key (branch_id, dia)
);

-- Without a reference: the order has one already, and each check takes its time.
create table privado.ventas_por_sumar (
  branch_id uuid not null,
  dia date not null,
  pedidos integer not null,
  venta numeric(14, 2) not null
);

-- Whether another device had the part before and never told how it went.
alter table privado.comandas_reclamadas add column quitada boolean not null default false;

-- Who wrote the hours of a shift by hand.
alter table public.time_clock_entries add column corregido_por uuid;

-- Accounts with the card service that a restaurant has given up while payments were under way, the secrets encrypted.
create table privado.cuentas_anteriores (
  id bigint generated always as identity primary key,
  company_id uuid not null references public.companies on delete cascade,
  config jsonb not null,
  llaves jsonb not null,
  hasta timestamptz not null default now()
);

create index on privado.cuentas_anteriores (company_id);

create index on public.conflictos_sync ((payload ->> 'sesion_pago')) where user_id is null;

-- What the buyer chose for a tray or combo, one dish for each unit.
alter table public.order_items add column armado uuid[] check (cardinality(armado) <= 500);

alter type privado.linea add attribute armado uuid[];

-- What a month was closed with stays when it is opened again.
create table privado.cierres_reabiertos (
  id bigint generated always as identity primary key,
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  mes date not null,
  datos jsonb not null,
  cerrado_at timestamptz not null,
  reabierto_at timestamptz not null default now()
);

create index on privado.cierres_reabiertos (company_id);

create index on privado.cierres_reabiertos (branch_id);

-- Who entered a line into the stock, and when.
alter table public.expense_items add column aplicado_at timestamptz, add column aplicado_por uuid;

-- The day whose marks "Agotado hoy" a branch has; null until the first one has begun.
alter table privado.business_settings add column agotados_de date;

-- From when on the service's charges were read without a gap, and when it was last tried by itself.
alter table privado.mp_lecturas add column cobros_desde timestamptz, add column intento_at timestamptz;

-- What lines of the payroll and of the fixed costs came to before they were changed: a list of { hasta, monto, frecuencia }.
alter table public.payroll add column montos_anteriores jsonb not null default '[]';

alter table public.fixed_expenses add column montos_anteriores jsonb not null default '[]';

create index on public.conflictos_sync ((payload ->> 'public_token')) where user_id is null;

-- Whether the staff may clock in anywhere, though it is known where the branch is.
alter table public.branches add column checar_donde_sea boolean not null default false;

create index on public.order_items (branch_id, created_at) where promo_id is not null;

-- Who wrote down what was eaten or given away. Of what is there already nobody knows.
alter table privado.internal_consumption add column registrado_por uuid default auth.uid();

-- Designs that were never published become versions too.
alter table public.sitio_versiones drop constraint sitio_versiones_origen_check,
  add constraint sitio_versiones_origen_check check (origen in ('editor', 'ia', 'borrador'));

-- Times of the kitchen go by the marks of a period.
create index on public.kitchen_crossed_items (branch_id, crossed_at);

create index on public.customers (company_id, privado.numero_buscado(phone));

create index on public.customers (privado.numero_buscado(phone)) where user_id is not null;

-- Since when each salary and fixed cost is paid, which results ask of every one of them.
create index on public.pagos_nomina (payroll_id, fecha);

create index on public.pagos_fijos (fixed_expense_id, fecha);

-- Closings and transfers of a period.
create index on public.cash_register_sessions (branch_id, closed_at);

create index on public.traspasos (branch_id, recibido_at);

-- A guest from abroad proves a number, too.
alter table public.verificaciones_telefono drop constraint verificaciones_telefono_telefono_check,
  add constraint verificaciones_telefono_telefono_check check (telefono ~ '^(\d{8,10}|\+\d{8,15})$');

-- What left a branch without being paid at its price: who took it off, on which evening, and when the backend heard of it. No
-- reference to the order: the ledger outlives a deleted sale, as that of the stock does.
create table privado.sin_venta (
  id bigint generated always as identity primary key,
  branch_id uuid not null references public.branches,
  dia date not null,
  clase text not null check (clase in ('anulado', 'cortesia')),
  platillos bigint not null default 0,
  monto numeric(12, 2) not null,
  motivo text,
  order_id uuid,
  quien uuid default auth.uid(),
  cuando timestamptz not null default now()
);

create index on privado.sin_venta (branch_id, dia);

-- Whose hand it was. Of what is there already nobody knows.
alter table public.voided_order_items add column quien uuid default auth.uid();

alter table public.club_movimientos add column quien uuid default auth.uid();

alter table public.stock_movements add column quien uuid default auth.uid();

alter table public.bodega_movimientos add column quien uuid default auth.uid();

-- Whoever showed his card at the till, or his code, has the purchase in his account, whatever number it was made with.
alter table public.orders add column de_su_cuenta boolean not null default false;

-- Which numbers have had their welcome, whoever has them today.
create index on public.orders (company_id, privado.numero_buscado(customer_phone)) where starts_with(discount_reason, 'Cupón ');

-- Notes of refunds know how far the money is, apart from who has looked at them.
alter table public.conflictos_sync add column devolucion text check (devolucion in ('en_camino', 'hecha', 'fallida'));

create index on public.conflictos_sync (created_at)
where devolucion is null and tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas');

-- From when on the rules of today count for balances that were there before.
alter table public.club_config add column saldos_desde timestamptz;

-- The last purchase whose sale was deleted since.
alter table public.club_miembros add column renovado_at timestamptz;

-- Hosts under the platform's domain for which a certificate was allowed. Whoever has one keeps it.
create table privado.certificados (
  host text primary key,
  company_id uuid not null references public.companies on delete cascade,
  desde timestamptz not null default now()
);

create index on privado.certificados (company_id);

create index on privado.certificados (desde);

alter table public.companies add constraint contacto_en_texto
  check (not contact @? 'strict $.* ? (@.type() != "string" && @.type() != "null")');

alter table public.company_integrations add column problema text check (problema in ('llave_rechazada', 'de_prueba')),
  add column problema_at timestamptz;

-- Free is what somebody has said to be free. Where other branches charge for it, whoever owns the new one never did.
alter table privado.business_settings alter column envio_gratis set default false;

-- In which branch a terminal stood when it charged this, once it has moved; until then its present branch is asked.
alter table public.mp_cobros add column branch_id uuid references public.branches;

create index on public.mp_cobros (branch_id);

-- Since when the branch has each of its terminals, where that is known.
alter table public.branches add column terminales_desde jsonb not null default '{}';

-- What a branch's public page said before it was switched off.
alter table public.branches add column pagina_apagada jsonb;

-- A proof that was used stays until it runs out: the browser may send it again.
alter table privado.telefonos_probados add column usado_at timestamptz;

-- Until when the branch had terminals that stand elsewhere by now.
alter table public.branches add column terminales_hasta jsonb not null default '{}';

-- The codes before the last one, as hashes too, which may still be on their way.
alter table public.verificaciones_telefono add column anteriores text[] not null default '{}';

-- Before each charge the till asks about today's notes, which stand among those of all the years.
create index on public.conflictos_sync (branch_id, created_at);

-- The lines of a printed part, by which it is known again once their areas have changed.
alter table privado.comandas_reclamadas add column renglones uuid[];

-- Names that no restaurant may take: they are, or could be taken for, an address of the platform itself. The page knows
-- the same ones in `subdominio.ts`.
create or replace function privado.subdominios_reservados() returns text[] language sql immutable set search_path = ''
as $$
  select string_to_array('www www1 www2 app apps api admin administrador administracion plataforma platform tavrix mail '
    'email correo smtp imap pop ftp cdn static assets img images media files docs help ayuda soporte support status '
    'estado blog dev staging test tests demo beta qa sandbox preview auth login logout registro signup alta cuenta '
    'account billing pagos cobro cobros facturacion dashboard pos caja cocina kitchen sistema system root ns ns1 ns2 mx '
    'webmail panel console consola portal m mobile legal privacidad terminos contacto precios pricing about nosotros ws '
    'wss socket realtime functions storage supabase caddy _caddy restablecer seguir p', ' ')
$$;

-- A text as it is looked for: without accents and capitals.
create or replace function privado.para_buscar(escrito text) returns text language sql immutable set search_path = ''
as $$ select regexp_replace(normalize(lower(btrim(escrito)), nfd), '[\u0300-\u036f]', '', 'g') $$;

-- A text in plain words, since people write the same address in many ways.
create or replace function privado.en_palabras(texto text) returns text language sql immutable set search_path = ''
as $$
  select btrim(regexp_replace(privado.para_buscar(texto), '[^a-z0-9]+', ' ', 'g'))
$$;

-- Whether people would take this name for the platform's own: it is in it, or one of the reserved ones is all of it. Owners
-- would trust whoever writes to them under it. Letters of other alphabets that look the same are taken for ours.
create or replace function privado.suena_a_plataforma(nombre text) returns boolean language sql immutable set search_path = ''
as $$
  select replace(privado.en_palabras(translate(normalize(nombre, nfkc), 'ТтΤτАаΑαѴѵΝνгІіΙιıl1|ХхΧχ×', 'ttttaaaavvvvriiiiiiiixxxxx')), ' ', '')
      like '%tavrix%'
    or replace(privado.en_palabras(nombre), ' ', '-') = any (privado.subdominios_reservados())
$$;

-- Why a restaurant cannot be called so; null when it can. Its name signs its letters and messages, so the rule for addresses
-- holds for it too. There is always one more letter that looks like ours: names have those that Spanish names have, under
-- whatever accent.
create or replace function privado.reparo_al_nombre(nombre text) returns text language sql immutable set search_path = ''
as $$
  select case
    when privado.suena_a_plataforma(nombre) then 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.'
    when letras ~ '[^ -~\u00a1-\u00ac\u00ae-\u00ff\u200d\u2010-\u2027\u2030-\u205e\u20a0-\u20c0\u2190-\u27bf\ufe0f\U0001f300-\U0001faff]'
      then 'Escribe el nombre de tu restaurante con las letras del español.' end
  from (select regexp_replace(normalize(nombre, nfkd), '[\u0300-\u036f]', '', 'g') as letras) l
$$;

create or replace function privado.exigir_nombre_propio() returns trigger language plpgsql set search_path = ''
as $$
begin
  if privado.reparo_al_nombre(new.name) is not null then
    raise exception '%', privado.reparo_al_nombre(new.name);
  end if;
  return new;
end $$;

create trigger exigir_nombre_propio before update of name on public.companies
  for each row when (old.name <> new.name) execute function privado.exigir_nombre_propio();

-- Why an address cannot be had: 'invalid', 'reserved' or 'taken'; null when it can.
create or replace function privado.falta_en_subdominio(slug text) returns text language sql stable set search_path = ''
as $$
  select case
    when (slug ~ '^[a-z0-9]+(-[a-z0-9]+)*$' and length(slug) between 3 and 40) is not true then 'invalid'
    when privado.suena_a_plataforma(slug) then 'reserved'
    when exists (select from public.companies c where c.slug = falta_en_subdominio.slug) then 'taken' end
$$;

-- A name as an address, cut to what fits before the `resto` that follows it.
create or replace function privado.subdominio_de(nombre text, resto text default '') returns text language sql immutable
set search_path = ''
as $$
  select rtrim(left(replace(privado.en_palabras(nombre), ' ', '-'), 40 - length(resto)), '-') || resto
$$;

-- Up to three free addresses that the restaurant would recognise as its own.
create or replace function privado.subdominios_libres(slug text, nombre text) returns text[] language sql stable
set search_path = ''
as $$
  select array(
    select propuesta from (
      select propuesta, min(lugar) as lugar
      from (select coalesce(nullif(privado.subdominio_de(slug), ''), privado.subdominio_de(nombre)) as base) b
      cross join lateral unnest(
        array[privado.subdominio_de(nombre), privado.subdominio_de(base),
          privado.subdominio_de(base, '-restaurante'), privado.subdominio_de(base, '-oficial'),
          privado.subdominio_de('somos ' || base)]
        || array(select privado.subdominio_de(base, '-' || n) from generate_series(2, 99) n)
      ) with ordinality p (propuesta, lugar)
      where base <> ''
      group by propuesta
    ) p
    where privado.falta_en_subdominio(propuesta) is null
    order by lugar limit 3)
$$;

create or replace function public.slug_disponible(p_slug text, p_nombre text default null) returns jsonb language sql stable
security definer set search_path = ''
as $$
  select case when falta is null then jsonb_build_object('available', true)
    else jsonb_build_object('available', false, 'reason', falta,
      'suggestions', privado.subdominios_libres(left(p_slug, 80), left(p_nombre, 80))) end
  from (select privado.falta_en_subdominio(lower(btrim(p_slug))) as falta) f
$$;

-- Where the restaurant's point of sale will be, seen from the page that asks. Null: too many have signed up from there.
create or replace function public.alta_permitir(p_slug text, p_origen text, p_visitante text) returns text language plpgsql
security definer set search_path = ''
as $$
declare
  pagina text[] := regexp_match(p_origen, '^(https?://)(?:www\.|app\.)?([a-z0-9.-]+)(:\d+)?$');
begin
  -- Room for an evening at which a chamber of commerce has all its members sign up over one Wi-Fi.
  if not privado.contar_de_direccion('altas de restaurantes desde', p_visitante, 30, interval '1 hour') then
    return null;
  end if;
  if pagina[2] = '127.0.0.1' then
    pagina[2] = 'localhost';
  end if;
  if not exists (select from privado.dominios_plataforma d where d.dominio = pagina[2]) then
    pagina = array['https://', privado.dominio_principal(), null];
  end if;
  return concat(pagina[1], p_slug, '.', pagina[2], pagina[3], '/pos');
end $$;

-- What keeps a form from opening a restaurant whatever its mail addresses are, as `slug_disponible` says it; null for a
-- country that is not offered. Asked before the accounts: whoever could have a form refused for another reason would learn
-- which addresses have one, and leave no trace. An address that the same form has taken before is free for it.
create or replace function public.alta_revisar(p_slug text, p_nombre text, p_pais text, p_correos text[]) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  if privado.reparo_al_nombre(p_nombre) is not null then
    raise exception '%', privado.reparo_al_nombre(p_nombre);
  end if;
  return case when exists (select from privado.paises() p where p.country = p_pais) then
    case when exists (select from public.companies c join public.profiles p on p.company_id = c.id
      join auth.users u on u.id = p.user_id and u.email_confirmed_at is null
      where c.slug = p_slug and lower(u.email) = any (p_correos)) then '{"available": true}'
    else public.slug_disponible(p_slug, p_nombre) end end;
end $$;

-- The account with this address that nobody has proven to be his yet.
create or replace function public.alta_sin_confirmar(p_correo text) returns uuid language sql stable security definer
set search_path = ''
as $$ select u.id from auth.users u where lower(u.email) = lower(btrim(p_correo)) and u.email_confirmed_at is null $$;

-- Opens the restaurant of an account that is yet to be confirmed, or of somebody who has ordered in other restaurants and has
-- shown his password, with all it needs to sell the same evening. Sent again, as when the answer got lost, it opens no second
-- one: the last form counts until the address is confirmed. Gives what `slug_disponible` says when the
-- address is gone, and null for a country that is not offered. `p_equivocada` is the account of the same form with a mistyped
-- address, which is let go together with this one being made, or not at all.
create or replace function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
  p_ciudad text, p_pais text, p_equivocada uuid default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  correo text;
  confirmada boolean;
  previa uuid;
  empresa uuid;
  sucursal uuid;
begin
  -- The same form may come twice at once, and the link in the mail be opened meanwhile.
  select u.email, u.email_confirmed_at is not null into correo, confirmada
  from auth.users u where u.id = p_usuario for update;
  select p.company_id into previa from public.profiles p where p.user_id = p_usuario;
  if confirmada and previa is not null then
    raise exception 'Con ese correo ya entras a un restaurante de Tavrix. Para abrir otro, usa otro correo.'
      using hint = 'email_works';
  end if;
  if privado.falta_en_subdominio(p_slug) in ('invalid', 'reserved') then
    return public.slug_disponible(p_slug, p_nombre);
  end if;
  if not exists (select from privado.paises() p where p.country = p_pais) then
    return null;
  end if;

  begin
    if p_equivocada <> p_usuario then
      perform public.alta_soltar(p_equivocada);
    end if;
    insert into public.companies as c (id, slug, name, country, timezone, currency, locale, tax_rate, contact)
    select coalesce(previa, gen_random_uuid()), p_slug, p_nombre, p.country, p.zonas[1], p.currency, 'es-' || p.country,
      p.tax_rate,
      -- His own number stays in his profile: the site shows this one to everybody.
      jsonb_strip_nulls(jsonb_build_object('city', nullif(p_ciudad, '')))
    from privado.paises() p where p.country = p_pais
    on conflict (id) do update set slug = excluded.slug, name = excluded.name, country = excluded.country,
      timezone = excluded.timezone, currency = excluded.currency, locale = excluded.locale,
      tax_rate = excluded.tax_rate, contact = excluded.contact
    returning id into empresa;
  exception when unique_violation then
    -- Somebody else took it since the page asked, maybe at this very moment.
    return public.slug_disponible(p_slug, p_nombre);
  end;

  if previa is null then
    -- Its place is asked for to deliver from there: whoever is to clock in there alone, the owner says later.
    insert into public.branches (company_id, name, slug, checar_donde_sea)
    values (empresa, 'Sucursal principal', 'principal', true)
    returning id into sucursal;
    perform privado.equipar_sucursal(sucursal);
    insert into public.platform_audit (action, target, company_id, details, actor_email)
    values ('empresa.alta', p_slug, empresa, jsonb_build_object('pais', p_pais, 'acepta_terminos', true), correo);
  end if;
  -- Nobody has said that it gives money back: the club waits for its owner, with amounts that mean something in his currency,
  -- which the last form may have changed.
  update public.club_config c set activo = false, umbral_oro = default, minimo_uso = default, bono_bienvenida = default,
    bono_compra_min = default
  where c.company_id = empresa;
  update public.club_config c set umbral_oro = privado.como_en_mexico(empresa, c.umbral_oro),
    minimo_uso = privado.como_en_mexico(empresa, c.minimo_uso),
    bono_bienvenida = privado.como_en_mexico(empresa, c.bono_bienvenida),
    bono_compra_min = privado.como_en_mexico(empresa, c.bono_compra_min)
  where c.company_id = empresa;
  perform public.equipo_guardar(empresa, p_usuario, p_dueno, p_telefono, 'admin', array[sucursal]);
  return jsonb_build_object('available', true);
end $$;

-- Takes back the account of a sign-up that failed. Where only the answer got lost the restaurant is there, and stays.
create or replace function public.alta_deshacer(p_usuario uuid) returns void language sql security definer set search_path = ''
as $$
  delete from auth.users u where u.id = p_usuario and u.email_confirmed_at is null
    and not exists (select from public.profiles p where p.user_id = u.id)
$$;

-- Takes back a sign-up whose mail went to a mistyped address, with its restaurant: the same form comes with the right one.
-- Whoever got the mail instead cannot come in by it any more.
create or replace function public.alta_soltar(p_usuario uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid;
begin
  select p.company_id into empresa from auth.users u join public.profiles p on p.user_id = u.id
  where u.id = p_usuario and u.email_confirmed_at is null and u.last_sign_in_at is null
    and not exists (select from public.profiles o where o.company_id = p.company_id and o.user_id <> u.id)
  for update of u;
  if found then
    delete from public.companies c where c.id = empresa;
    delete from auth.users u where u.id = p_usuario;
  end if;
end $$;

-- Gives addresses back that nobody has come for in a week: somebody mistyped his mail address, and signs up once more. A
-- restaurant in which anything has happened stays.
create or replace function privado.olvidar_altas() returns void language plpgsql set search_path = ''
as $$
declare
  alta record;
begin
  for alta in
    select u.id as usuario, a.company_id as empresa from public.platform_audit a
    join auth.users u on u.email = a.actor_email
    where a.action = 'empresa.alta' and a.created_at < now() - interval '7 days' and a.company_id is not null
      and u.email_confirmed_at is null and u.last_sign_in_at is null
      and (select array_agg(p.user_id) from public.profiles p where p.company_id = a.company_id) = array[u.id]
      -- He may have just asked for another link.
      and not exists (select from auth.one_time_tokens t where t.user_id = u.id and t.created_at > now() - interval '1 day')
    for update of u skip locked
  loop
    begin
      delete from public.companies c where c.id = alta.empresa;
      delete from auth.users u where u.id = alta.usuario;
    exception when foreign_key_violation then
      null;
    end;
  end loop;
end $$;

-- Makes the restaurant's key, which takes the place of the one before. This answer alone holds it.
create or replace function public.api_generar_llave(p_company uuid, p_alcances text[]) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := 'tvx_' || encode(extensions.gen_random_bytes(32), 'hex');
begin
  -- An empty list allows everything, so one that came wrong must not become it.
  if (p_alcances <@ '{orders,customers,points,dashboard,query}') is not true then
    raise exception 'No se reconocen los permisos de la llave';
  end if;
  return jsonb_build_object('key', llave, 'integration', public.guardar_integracion(p_company, 'api_key',
    jsonb_build_object('scopes', p_alcances, 'created_at', now()),
    jsonb_build_object('key', jsonb_build_object('valor', privado.huella(llave),
      'pista', jsonb_build_object('set', true, 'last4', right(llave, 4)))), true));
end $$;

-- Changes what is named of a provider's settings and secrets; null deletes one. The secrets come encrypted, each with what
-- people may see of it. For the edge functions, whose `guardarIntegracion` encrypts them.
create or replace function public.guardar_integracion(p_company uuid, p_provider text, p_config jsonb, p_llaves jsonb,
  p_enabled boolean) returns jsonb language plpgsql set search_path = ''
as $$
declare
  fila public.company_integrations;
begin
  -- Whoever saves another secret at the same moment waits here: the hints are one value.
  insert into public.company_integrations (company_id, provider) values (p_company, p_provider)
  on conflict (company_id, provider) do update set provider = excluded.provider returning * into fila;
  -- Somebody may be paying at this moment, and others may have money to get back: that goes on in the account of then.
  if p_provider = 'stripe'
    and (p_llaves <> '{}' or p_config ? 'account_id' and p_config -> 'account_id' is distinct from fila.config -> 'account_id')
    and exists (select from public.pagos_web w where w.company_id = p_company and w.created_at > now() - interval '30 days')
  then
    insert into privado.cuentas_anteriores (company_id, config, llaves)
    values (p_company, fila.config, privado.llaves_de(p_company, p_provider));
  end if;
  delete from public.company_integration_secrets s
  where s.company_id = p_company and s.provider = p_provider and p_llaves ? s.name;
  insert into public.company_integration_secrets (company_id, provider, name, value)
  select p_company, p_provider, l.key, l.value ->> 'valor' from jsonb_each(p_llaves) l where l.value <> 'null';
  update public.company_integrations i
  set enabled = coalesce(p_enabled, i.enabled),
    config = jsonb_strip_nulls(i.config || p_config),
    -- What its service said was about what was stored before.
    problema = case when p_llaves = '{}' and p_config = '{}' then i.problema end,
    secret_hint = (i.secret_hint - array(select jsonb_object_keys(p_llaves)))
      || (select coalesce(jsonb_object_agg(l.key, l.value -> 'pista'), '{}') from jsonb_each(p_llaves) l
        where l.value <> 'null')
  where i.company_id = p_company and i.provider = p_provider returning * into fila;
  return to_jsonb(fila) - 'company_id';
end $$;

create or replace function public.api_revocar_llave(p_company uuid) returns jsonb
language sql security definer set search_path = ''
as $$
  select jsonb_build_object('integration', public.guardar_integracion(p_company, 'api_key', '{}', '{"key": null}', false))
$$;

-- Whether a key opens this scope of the restaurant: 'si', with the restaurant's id; 'no'; 'alcance' when it serves others
-- only; 'espera' after too many wrong ones from this address. A restaurant that does not exist is answered like a wrong key.
-- The right key never waits: beside the system that takes orders, another may go on with the key that was replaced.
create or replace function public.api_probar_llave(p_slug text, p_llave text, p_alcance text, p_direccion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select e.id from public.companies e where e.slug = p_slug and e.status <> 'cancelled');
  -- Both sides are hashed with it once more: how long the comparison takes tells nothing of what is stored.
  azar text := gen_random_uuid();
  alcances jsonb;
begin
  select i.config -> 'scopes' into alcances
  from public.company_integrations i join public.company_integration_secrets s using (company_id, provider)
  where i.company_id = empresa and i.provider = 'api_key' and i.enabled and s.name = 'key'
    and extensions.hmac(s.value, azar, 'sha256') = extensions.hmac(privado.huella(p_llave), azar, 'sha256');
  if not found then
    return jsonb_build_object('abre', case
      when privado.contar_de_direccion(concat_ws(' ', 'llave de api', empresa), p_direccion, 20, interval '10 minutes')
      then 'no' else 'espera' end);
  end if;
  if (alcances = '[]' or alcances ? p_alcance) is not true then
    return '{"abre": "alcance"}';
  end if;
  return jsonb_build_object('abre', 'si', 'empresa', empresa);
end $$;

-- What a tray or combo is made of, as the kitchen reads it. The tills write the same (`textoArmado`). Null: something is
-- still to be chosen, or was that cannot be.
create or replace function privado.texto_armado(producto uuid, eleccion jsonb) returns text language sql stable set search_path = ''
as $$
  select case when bool_and(r.cantidad = o.elegidas) and sum(o.elegidas) = jsonb_array_length(eleccion)
    then string_agg(r.nombre || ': ' || o.texto, ' · ' order by r.orden, r.category_id) end
  from public.product_armado r
  cross join lateral (
    select count(*) as elegidas, string_agg(p.name || coalesce(' (' || q.name || ')', ''), ', '
      order by p.name, p.id, q.sort_order, q.id) as texto
    from jsonb_to_recordset(eleccion) e (product_id uuid, protein_id uuid)
    join public.products p on p.id = e.product_id and p.category_id = r.category_id
    left join public.product_proteins q on q.id = e.protein_id and q.product_id = p.id and q.is_active
    where p.available and not p.internal_only and (coalesce(r.productos, '{}') = '{}' or p.id = any (r.productos))
      and (q.id is not null) = exists (select from public.product_proteins x where x.product_id = p.id and x.is_active)
  ) o
  where r.product_id = producto
$$;

-- Whether a line names a dish that is put together, and not what belongs into it.
create or replace function privado.mal_armado(empresa uuid, renglon jsonb) returns boolean language sql stable set search_path = ''
as $$
  select exists (
    select from public.products p
    where p.company_id = empresa and p.id::text = renglon ->> 'product_id'
      and exists (select from public.product_armado a where a.product_id = p.id)
      and case when jsonb_typeof(renglon -> 'armado') = 'array' and not exists (
          -- Whatever is no id could not even be looked up.
          select from jsonb_array_elements(renglon -> 'armado') e, unnest(array[e ->> 'product_id', e ->> 'protein_id']) id
          where id !~* '^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$')
        then privado.texto_armado(p.id, renglon -> 'armado') is null else true end)
$$;

-- Where restaurants are opened, and what differs there. The client and the functions know the same from `paises.ts`, where it
-- is told what each column means.
create or replace function privado.paises() returns table (country text, currency text, decimales integer, redondo numeric,
  digitos integer, prefijo text, impuesto text, tax_rate numeric, id_fiscal text, dias_extra integer, propinas integer[],
  zonas text[]) language sql immutable set search_path = ''
as $$
  values ('MX', 'MXN', 2, 100, 10, '52', 'IVA', 0.16, 'RFC', 15, array[10, 15, 20], array['America/Mexico_City',
      'America/Tijuana', 'America/Hermosillo', 'America/Mazatlan', 'America/Chihuahua', 'America/Monterrey', 'America/Cancun']),
    ('CO', 'COP', 0, 20000, 10, '57', 'Impoconsumo', 0.08, 'NIT', 30, array[10], array['America/Bogota']),
    ('PE', 'PEN', 2, 20, 9, '51', 'IGV', 0.18, 'RUC', 60, array[10], array['America/Lima']),
    ('CL', 'CLP', 0, 5000, 9, '56', 'IVA', 0.19, 'RUT', 0, array[10],
      array['America/Santiago', 'America/Punta_Arenas', 'Pacific/Easter']),
    ('AR', 'ARS', 0, 7000, 10, '549', 'IVA', 0.21, 'CUIT', 30, array[10], array['America/Argentina/Buenos_Aires']),
    ('EC', 'USD', 2, 5, 9, '593', 'IVA', 0.15, 'RUC', 30, array[10], array['America/Guayaquil', 'Pacific/Galapagos']),
    ('GT', 'GTQ', 2, 40, 8, '502', 'IVA', 0.12, 'NIT', 60, array[10], array['America/Guatemala']),
    ('CR', 'CRC', 0, 2500, 8, '506', 'IVA', 0.13, 'Cédula jurídica', 30, array[]::integer[], array['America/Costa_Rica']),
    ('DO', 'DOP', 2, 350, 10, '1', 'ITBIS', 0.18, 'RNC', 30, array[10], array['America/Santo_Domingo']),
    ('ES', 'EUR', 2, 5, 9, '34', 'IVA', 0.1, 'NIF', 60, array[]::integer[], array['Europe/Madrid', 'Atlantic/Canary']),
    ('US', 'USD', 2, 5, 10, '1', 'Sales tax', 0, 'EIN', 0, array[15, 18, 20], array['America/Chicago', 'America/New_York',
      'America/Denver', 'America/Phoenix', 'America/Los_Angeles', 'America/Anchorage', 'Pacific/Honolulu'])
$$;

-- How many digits a mobile number has where the restaurant is. The client knows the same in `largoTelefono`.
create or replace function privado.largo_telefono(empresa uuid) returns integer language sql stable set search_path = ''
as $$
  select coalesce((select p.digitos from public.companies e join privado.paises() p using (country) where e.id = empresa), 10)
$$;

-- In Argentina a 15 is dialled between a mobile phone's area and its number, and belongs to neither. Without an area before it
-- what is left is no whole number. The client has `sinQuince`.
create or replace function privado.sin_quince(pais text, digitos text) returns text language sql immutable set search_path = ''
as $$
  select case when pais = 'AR' then regexp_replace(
    regexp_replace(digitos, '^(549?|0)?(?=\d{12}$)(11|[23]\d\d|[23]\d{3})15(\d+)$', '\1\2\3'),
    '^(549?|0)?15(?=\d{8}$)', '\1') else digitos end
$$;

-- The number under which the restaurant has a customer, however it was written: the digits that it has in the country, or a
-- foreign one whole. What has more digits, and begins with nothing that is known here, stays as it is: cut, it would be
-- somebody else's. The client has `telefonoDiezDigitos`.
create or replace function privado.telefono_nacional(empresa uuid, telefono text) returns text language sql stable set search_path = ''
as $$
  select case
    when telefono !~ '^\s*(\+|00)' then case when left(d, -p.digitos) ~ p.antes then right(d, p.digitos) else d end
    when starts_with(completo, p.lada) then right(substr(completo, length(p.lada) + 1), p.digitos)
    when completo = '' then ''
    else '+' || left(completo, 15) end
  from regexp_replace(telefono, '\D', '', 'g') escrito
  cross join lateral (
    select c.lada, country, coalesce(x.digitos, 10) as digitos,
      '^(' || c.lada || '[019]?' || case when coalesce(country, 'MX') in ('MX', 'CO', 'PE', 'CL', 'AR', 'EC') then '|0\d{0,2}' else '' end
        || ')?$' as antes
    from (select) uno left join (public.companies e join privado.paises() x using (country)) on e.id = empresa
    cross join lateral (select coalesce(regexp_replace(x.prefijo, '^549$', '54'), '52') as lada) c) p
  cross join privado.sin_quince(p.country, escrito) d
  cross join privado.sin_quince(p.country, regexp_replace(escrito, '^00', '')) completo
$$;

-- Whether the number is whole, as `telefono_nacional` gives it.
create or replace function privado.es_telefono(empresa uuid, numero text) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(case when starts_with(numero, '+') then length(numero) > 8
    else length(numero) = privado.largo_telefono(empresa) end, false)
$$;

-- The branches that take orders from the site: all of them when none says that it does.
create or replace function privado.sucursales_web(empresa uuid) returns setof public.branches language sql stable set search_path = ''
as $$
  with activas as (
    select b as sucursal, a.web_enabled from public.branches b join privado.business_settings a on a.branch_id = b.id
    join public.companies e on e.id = b.company_id and e.status <> 'cancelled'
    where b.company_id = empresa and b.is_active
  )
  select (a.sucursal).* from activas a where a.web_enabled or not exists (select from activas x where x.web_enabled)
$$;

-- What somebody typed, without blanks and cut to what the tables hold. A sale that was made is not refused for a long
-- note, and one without an end would be loaded by every screen that shows the order.
create or replace function privado.recortar(escrito text, largo integer default 2000) returns text language sql immutable
set search_path = ''
as $$ select nullif(btrim(left(btrim(escrito), largo)), '') $$;

-- Which field of an order is wrong, and what belongs there: whoever connects a system reads it, and no customer does. Of an
-- order that is there already nothing is asked that may have changed since.
create or replace function privado.campo_equivocado(empresa uuid, datos jsonb, es_nuevo boolean) returns text
language sql stable set search_path = ''
as $$
  select case
    when (datos ->> 'order_type' in ('pickup', 'delivery')) is not true then 'order_type: "pickup" o "delivery"'
    when es_nuevo and datos ->> 'order_type' = 'pickup'
      and not exists (select from privado.sucursales_web(empresa) b where b.id::text = datos ->> 'branch')
      then 'branch: el id de una sucursal que recibe pedidos, como los da "query"'
    when datos ->> 'order_type' = 'delivery' and privado.recortar(datos ->> 'address') is null
      then 'address: la dirección de entrega'
    when datos ->> 'order_type' = 'delivery'
      and (datos ->> 'lat' ~ '^-?\d{1,3}(\.\d+)?$' and datos ->> 'lng' ~ '^-?\d{1,3}(\.\d+)?$') is not true
      then 'lat y lng: el lugar de la entrega, en grados'
    when (length(privado.recortar(datos #>> '{guest,name}')) >= 2) is not true then 'guest.name: el nombre de quien pide'
    when not privado.es_telefono(empresa, privado.telefono_nacional(empresa, datos #>> '{guest,phone}'))
      then format('guest.phone: un teléfono a %s dígitos, o con + y el código de su país', privado.largo_telefono(empresa))
    when datos ->> 'payment_method' not in ('efectivo', 'tarjeta', 'transferencia')
      then 'payment_method: "efectivo", "tarjeta" o "transferencia", o nada'
    when (jsonb_typeof(datos -> 'items') = 'array' and datos -> 'items' <> '[]') is not true
      then 'items: la lista de platillos'
    else (
      select case
        -- Other systems sell by weight too. Rounded or left out, the kitchen would cook something else than was ordered.
        when (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true
          then format('items[%s].quantity: un número entero, de 1 en adelante', n - 1)
        when a.mal then format('items[%s].armado: los platillos que lleva, como los da "query"', n - 1)
        else format('items[%s].product_id: el id de un platillo del menú, como los da "query"', n - 1) end
      from jsonb_array_elements(case jsonb_typeof(datos -> 'items') when 'array' then datos -> 'items' end)
        with ordinality i (r, n)
      cross join lateral (select es_nuevo and privado.mal_armado(empresa, r) as mal) a
      where (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true or a.mal or es_nuevo and not exists (
        select from public.products p
        where p.company_id = empresa and p.id::text = r ->> 'product_id' and p.available and not p.internal_only)
      order by n limit 1) end
$$;

-- An order for the kitchen, by the rules of the site. Whoever has the restaurant's key is believed whose number it is, so
-- that the purchase counts for the club.
create or replace function public.api_pedido(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.recortar(p_datos ->> 'solicitud_key');
  -- Outside systems number their orders as they like, and never meet a number of the site's.
  interna text := 'pedido-api-' || md5(llave);
  problema text;
  hecho jsonb;
  pedido public.orders;
begin
  if llave is null then
    raise exception 'Falta solicitud_key: un texto distinto para cada pedido';
  end if;
  problema = privado.campo_equivocado(p_company, p_datos,
    not exists (select from public.orders o where o.company_id = p_company and o.solicitud_key = interna));
  if problema is not null then
    raise exception 'Revisa %', problema;
  end if;
  hecho = public.pedir_en_linea(p_company, p_datos || jsonb_build_object('solicitud_key', interna), null, null);
  select * into pedido from public.orders o where o.id = (hecho ->> 'order_id')::uuid;
  -- Of an order that was there already nothing changes.
  if pedido.created_at = now() then
    update public.orders o set customer_id = privado.cliente_de_telefono(p_company, o.customer_phone),
      payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id;
  else
    -- But for how it will be paid: the driver takes the terminal along, or change.
    update public.orders o set payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id and o.status not in ('pagado', 'cancelado')
      and coalesce(o.payment_method <> p_datos ->> 'payment_method', p_datos ->> 'payment_method' is not null);
  end if;
  return hecho - '{prueba,aviso,terminado}'::text[] || jsonb_build_object('order_number', pedido.order_number,
    'branch', pedido.branch_id, 'repetido', pedido.created_at <> now(), 'estado', pedido.status,
    'created_at', pedido.created_at);
end $$;

-- Adds a customer, unless the number is in the book already: what stands there is kept.
create or replace function public.api_cliente(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  nombre text := privado.recortar(p_datos ->> 'name', 200);
  telefono text := privado.telefono_nacional(p_company, p_datos ->> 'phone');
  cliente uuid;
  es_nuevo boolean;
begin
  if nombre is null or not privado.es_telefono(p_company, telefono) then
    raise exception 'Faltan el nombre (name) o el teléfono a % dígitos (phone)', privado.largo_telefono(p_company);
  end if;
  perform privado.apartar_telefono(p_company, telefono);
  cliente = privado.cliente_de_telefono(p_company, telefono);
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, email, source)
    values (p_company, nombre, telefono, privado.recortar(p_datos ->> 'email', 200), 'api') returning id into cliente;
  end if;
  return jsonb_build_object('customer_id', cliente, 'es_nuevo', es_nuevo);
end $$;

-- What a customer has in the club. The card's code stays out: it is shown at the till.
create or replace function public.api_puntos(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  telefono text := privado.telefono_nacional(p_company, p_datos ->> 'phone');
begin
  if not privado.es_telefono(p_company, telefono) then
    raise exception 'Falta el teléfono a % dígitos (phone)', privado.largo_telefono(p_company);
  end if;
  return (
    select jsonb_object_agg(f.key, f.value)
    from jsonb_each(privado.club_ficha(p_company, privado.cliente_de_telefono(p_company, telefono),
      privado.hoy(p_company))) f
    where f.key in ('miembro', 'saldo', 'puede_usar', 'minimo_uso', 'vence_at', 'nivel'));
end $$;

-- The sales of all branches; without dates, today's.
create or replace function public.api_ventas(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  desde date;
  hasta date;
begin
  -- Written any other way the database would guess which number is the month.
  if concat_ws(' ', p_datos ->> 'desde', p_datos ->> 'hasta') !~ '^(\d{4}-\d\d-\d\d( |$))*$' then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end if;
  begin
    desde = coalesce((p_datos ->> 'desde')::date, privado.hoy(p_company));
    hasta = coalesce((p_datos ->> 'hasta')::date, privado.hoy(p_company));
  exception when data_exception then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end;
  -- A board that asks every minute would otherwise read years of orders each time.
  if hasta - desde not between 0 and 92 then
    raise exception 'Pide de 1 a 93 días, del primero (desde) al último (hasta)';
  end if;
  return privado.ventas(array(select b.id from public.branches b where b.company_id = p_company), desde, hasta)
    || jsonb_build_object('desde', desde, 'hasta', hasta, 'sucursales', (
      select coalesce(jsonb_agg(jsonb_build_object('id', b.id, 'nombre', b.name) order by b.display_order, b.id), '[]')
      from public.branches b where b.company_id = p_company));
end $$;

-- Whether a branch takes orders at this moment, and what is said of it: the same hours and closed days for the site, the
-- bot and the phone. Whether it sells online at all, and is connected, concerns the first two alone, and so does a suspended
-- restaurant. The site's pages know the same rule as `estadoHorarioWeb`.
create or replace function privado.estado_de_pedidos(sucursal uuid, en_linea boolean, momento timestamptz default now(),
  out abierta boolean, out etiqueta text) language plpgsql stable set search_path = ''
as $$
declare
  ajustes privado.business_settings := (select a from privado.business_settings a where a.branch_id = sucursal);
  ahora timestamp := momento at time zone privado.zona(privado.empresa_de_sucursal(sucursal), sucursal);
  hora text := to_char(ahora, 'HH24:MI');
  abre text := to_char(ajustes.web_open_time, 'HH24:MI');
  cierra text := to_char(ajustes.web_close_time, 'HH24:MI');
  pasa_de_medianoche boolean := cierra < abre;
begin
  abierta = false;
  if en_linea and (not ajustes.web_enabled or not exists (select from public.companies e
    where e.id = privado.empresa_de_sucursal(sucursal) and e.status = 'active'))
  then
    etiqueta = 'Pedidos en línea no disponibles';
    return;
  end if;
  -- What began yesterday evening is open until it closes, whatever today is.
  abierta = privado.sigue_anoche(sucursal, momento) and privado.motivo_de_cierre(sucursal, ahora::date - 1) is null;
  if not abierta then
    etiqueta = privado.motivo_de_cierre(sucursal, ahora::date);
    if etiqueta is not null then
      return;
    end if;
    abierta = hora >= abre and (pasa_de_medianoche or hora <= cierra);
  end if;
  etiqueta = 'Horario: ' || abre || '–' || cierra;
  if abierta and en_linea and privado.sin_conexion(sucursal) then
    abierta = false;
    etiqueta = 'Por ahora no estamos recibiendo pedidos en línea';
  end if;
end $$;

-- What can be ordered, and where it can be picked up now.
create or replace function public.api_menu(p_company uuid, p_datos jsonb) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'sucursales', (
      select coalesce(jsonb_agg(jsonb_build_object('id', b.id, 'nombre', b.name, 'abierta', e.abierta and s.pickup_enabled,
        'horario', e.etiqueta) order by b.display_order, b.id), '[]')
      from privado.sucursales_web(p_company) b join privado.business_settings s on s.branch_id = b.id
      cross join privado.estado_de_pedidos(b.id, true) e),
    'platillos', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', p.id, 'nombre', p.name, 'descripcion', p.description,
        'categoria', c.name, 'category_id', c.id, 'precio', p.price, 'agotado_en', p.no_disponible_en,
        'proteinas', (
          select coalesce(jsonb_agg(jsonb_build_object('protein_id', q.id, 'nombre', q.name, 'precio', q.price)
            order by q.sort_order, q.id), '[]')
          from public.product_proteins q where q.product_id = p.id and q.is_active),
        'armado', (
          select coalesce(jsonb_agg(jsonb_build_object('nombre', a.nombre, 'cantidad', a.cantidad,
            'category_id', a.category_id, 'productos', coalesce(a.productos, '{}')) order by a.orden, a.category_id), '[]')
          from public.product_armado a where a.product_id = p.id))
        order by c.name, p.name, p.id), '[]')
      from public.products p join public.categories c on c.id = p.category_id
      where p.company_id = p_company and p.available and not p.internal_only))
$$;

create policy avatar_propio on storage.objects for all to authenticated
  using (bucket_id = 'avatars' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (storage.foldername(name))[2] = (select auth.uid())::text);

-- The caller's role in that restaurant; null for everybody who is not its staff.
create or replace function privado.rol() returns text language plpgsql stable security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
begin
  return case when empresa is not null then coalesce(
    (select r.role from public.user_roles r where r.user_id = yo and r.company_id = empresa),
    (select 'cocinero' from public.pantallas_cocina k where k.user_id = yo)) end;
end $$;

create or replace function privado.tiene_rol(variadic roles text[]) returns boolean language sql stable set search_path = ''
as $$ select coalesce(privado.rol() = any (roles), false) $$;

create policy administracion_menu_y_sitio on storage.objects for all to authenticated
  using (bucket_id in ('product-images', 'menu-banners', 'company-assets', 'sitio-ia')
    and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (select privado.tiene_rol('admin', 'co_admin')));

-- Evidence is added and looked at, never exchanged.
create policy personal_agrega_evidencia on storage.objects for insert to authenticated
  with check (bucket_id = 'checklist-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (storage.foldername(name))[2] = 'checklists');

create policy admin_ve_evidencia on storage.objects for select to authenticated
  using (bucket_id = 'checklist-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (select privado.tiene_rol('admin')));

create policy administracion_agrega_comprobante on storage.objects for insert to authenticated
  with check (bucket_id = 'expense-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and ((select privado.tiene_rol('admin', 'co_admin'))
      or (select privado.tiene_rol('encargado')) and (storage.foldername(name))[2] = 'gastos'));

-- Whoever runs a branch sees the receipts of the expenses that he may read, and not those of the other branches.
create policy administracion_ve_comprobante on storage.objects for select to authenticated
  using (bucket_id = 'expense-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and ((select privado.tiene_rol('admin', 'co_admin'))
      or (select privado.tiene_rol('encargado')) and exists (
        -- Older ones name their file by its whole address.
        select from public.expenses e
        where right(split_part(e.evidence_url, '?', 1), length(objects.name)) = objects.name)));

-- The disk is everybody's, and anybody can sign up a restaurant: each stores three gigabytes a day, and those of the last
-- month twenty together, beside the pictures of a menu for each. Of what any account of the staff may store, one account has a gigabyte: two hundred photos as a
-- camera takes them. Counted by a trigger: links for an upload are handed out by the policies before anybody knows its size.
create or replace function privado.contar_archivo() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  -- By the folder, since whoever holds a link is nobody.
  empresa uuid := substring(new.name from '^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}(?=/)');
  kilobytes integer := 1 + coalesce((new.metadata ->> 'size')::bigint, 0)::integer / 1000;
begin
  if exists (select from storage.buckets b where b.id = new.bucket_id and b.public) then
    begin
      perform privado.exigir_vigente(empresa);
    exception when raise_exception then
      -- The storage passes on no other refusal.
      raise insufficient_privilege using message = sqlerrm;
    end;
  end if;
  if new.bucket_id in ('avatars', 'checklist-evidence')
      and not privado.contar_intento('archivos ' || new.owner_id, 1000000, interval '1 day', kilobytes)
    or not privado.contar_intento(concat('archivos de ', empresa), 3000000, interval '1 day', kilobytes)
    or not privado.cabe_de_nueva('archivos', empresa, 30000, 20000000, kilobytes)
  then
    raise insufficient_privilege using message = 'Hoy ya se subieron demasiados archivos: sigue mañana';
  end if;
  return new;
end $$;

create trigger contar_archivo before insert on storage.objects for each row
  when (new.owner_id is not null) execute function privado.contar_archivo();

-- Whether a PIN opens the branch's whole kitchen already, as its general or as the expeditor's one. PINs are compared
-- without the blanks around them. Whoever gives out a PIN asks here first, which lets one at a time do so in a branch.
create or replace function privado.pin_abre_cocina(sucursal uuid, pin text, menos text default null) returns boolean
language plpgsql set search_path = ''
as $$
begin
  perform from public.kitchen_settings k where k.branch_id = sucursal for no key update;
  return exists (select from privado.pines_cocina p where p.branch_id = sucursal
    and ((menos is distinct from 'general' and extensions.crypt(btrim(pin), p.general) = p.general)
      or (menos is distinct from 'expedidor' and extensions.crypt(btrim(pin), p.expedidor) = p.expedidor)));
end $$;

-- The unique key alone would refuse with words that nobody in a restaurant understands.
create or replace function privado.exigir_pin_libre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.pin_code !~ '^\s*\d{4,10}\s*$' then
    raise exception 'El PIN lleva de 4 a 10 números: con otro nadie entra en la pantalla de cocina';
  end if;
  if privado.pin_abre_cocina(new.branch_id, new.pin_code) then
    raise exception 'Este PIN ya abre toda la cocina: elige otro';
  end if;
  if exists (select from public.work_areas a
    where a.branch_id = new.branch_id and a.pin_code = new.pin_code and a.id <> new.id) then
    raise exception 'Este PIN ya está en uso por otra área';
  end if;
  return new;
end $$;

-- The branches in which the caller may act: all of them for the administration, else those it is bound to.
create or replace function privado.sucursales() returns uuid[] language plpgsql stable security definer set search_path = ''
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

-- Only for the administration: the trigger runs before the policies refuse a stranger, who would learn every PIN from
-- its answers.
create trigger exigir_pin_libre before insert or update of pin_code on public.work_areas
  for each row when (new.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin'))
  execute function privado.exigir_pin_libre();

create or replace function privado.tocar_updated_at() returns trigger language plpgsql set search_path = ''
as $$ begin new.updated_at = now(); return new; end $$;

create trigger tocar_updated_at before update on public.kitchen_settings
  for each row execute function privado.tocar_updated_at();

-- The kitchen's settings screen changes this row and never creates it.
create or replace function privado.crear_ajustes_de_cocina() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into public.kitchen_settings (branch_id) values (new.id);
  return new;
end $$;

create trigger crear_ajustes_de_cocina after insert on public.branches
  for each row execute function privado.crear_ajustes_de_cocina();

create policy personal_lee on public.work_areas for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));

create policy administracion_crea on public.work_areas for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_cambia on public.work_areas for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_borra on public.work_areas for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

create policy personal_lee on public.kitchen_settings for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));

create policy administracion_cambia on public.kitchen_settings for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

-- A branch may keep a clock of its own.
create or replace function privado.zona(empresa uuid, sucursal uuid default null) returns text language sql stable
set search_path = ''
as $$
  select coalesce((select b.timezone from public.branches b where b.id = sucursal), e.timezone)
  from public.companies e where e.id = empresa
$$;

create or replace function privado.hoy(empresa uuid, sucursal uuid default null) returns date language sql stable
set search_path = ''
as $$ select (now() at time zone privado.zona(empresa, sucursal))::date $$;

-- The answer that a form got before, when it comes again under its key; null for a new one. Whoever got no answer and
-- then changed something is told so: both versions would count.
create or replace function privado.envio_anterior(llave text, contenido jsonb) returns jsonb language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  huella text := md5(contenido::text);
  respuesta jsonb;
begin
  if llave is null then
    return null;
  end if;
  respuesta = privado.respuesta_anterior(empresa, llave);
  if respuesta is null then
    perform privado.guardar_respuesta(empresa, llave, jsonb_build_object('huella', huella));
  elsif respuesta ->> 'huella' is distinct from huella then
    raise exception 'Ya quedó registrado como estaba antes del cambio. Revísalo; si falta algo, regístralo aparte.'
      using hint = 'ya_registrado';
  end if;
  return respuesta - 'huella';
end $$;

-- Keeps what a function answers to a new form, for when it comes again.
create or replace function privado.contestar_envio(llave text, contestada jsonb) returns void language sql set search_path = ''
as $$
  update privado.operaciones o set respuesta = o.respuesta || contestada
  where o.company_id = privado.empresa() and o.clave = llave
$$;

-- How an order was paid that says it itself. Written in the form that queries take apart: years of orders ask it. So it has
-- no search_path, with which a year's report takes more than twice as long; its names are bound when it is made.
create or replace function privado.metodo_de_pago(pagada_en_linea boolean, forma text) returns text language sql immutable
return case when pagada_en_linea then 'tarjeta_web' else coalesce(nullif(forma, ''), 'sin método') end;

-- How each paid order was paid: a row for it, or one for each payment where it was paid in several ways. What drawers,
-- books and reports count by method comes from here.
--   metodo: 'efectivo', 'tarjeta' (at the branch), 'transferencia', 'app' or 'tarjeta_web' (on the site). 'sin método' and
--     'mixto' stand for orders that nobody said more of; those who may not see payments get 'mixto' for all split ones.
--   venta: what was paid for dishes and their delivery, after discounts
--   propina: the payment's share of the tip
--   cobrado: both together
--   dividido: the order was paid in several ways
create view public.pagos_de_pedidos with (security_invoker = true) as
  select coalesce(p.id, o.id) as id, o.id as order_id, o.company_id, o.branch_id, o.created_at, o.paid_at,
    o.cash_session_id,
    -- As varchar: the typed schema would allow a text of this name no more than what stands in order_payments.
    coalesce(p.metodo, privado.metodo_de_pago(o.paid_online, o.payment_method))::varchar as metodo,
    v.venta, c.cobrado - v.venta as propina, c.cobrado, o.payment_method = 'mixto' and not o.paid_online as dividido
  from public.orders o
  -- Where there was one way to pay, nothing is looked up: most of a year's orders.
  left join public.order_payments p
    on p.order_id = case when o.payment_method = 'mixto' and not o.paid_online then o.id end
  cross join lateral (select o.total - o.discount_amount as venta, o.total - o.discount_amount + o.tips as cobrado) t
  cross join lateral (select coalesce(p.monto, t.cobrado) as cobrado) c
  -- The sale's part of each payment is as large as its part of the whole amount.
  cross join lateral (select coalesce(round(p.monto * t.venta / nullif(t.cobrado, 0), 2), t.venta) as venta) v
  where o.status = 'pagado'
    -- What waiters and cooks may see of an order is not how it was paid. Functions count drawers by this for whoever calls.
    and (current_user <> 'authenticated' or (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero')));

-- What has to be in the drawer, and what was taken by other means. A sale that names no session belongs to the one that
-- was open when it was paid, as in the till's own summary.
create or replace function privado.arqueo(caja public.cash_register_sessions, out efectivo numeric, out tarjeta numeric,
  out web numeric, out otros numeric) language sql stable set search_path = ''
as $$
  select caja.opening_balance + coalesce(sum(p.cobrado) filter (where p.metodo = 'efectivo'), 0)
      - (select coalesce(sum(r.amount), 0) from public.cash_withdrawals r where r.session_id = caja.id),
    coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta'), 0),
    coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta_web'), 0),
    coalesce(sum(p.cobrado) filter (where p.metodo not in ('efectivo', 'tarjeta', 'tarjeta_web')), 0)
  from public.pagos_de_pedidos p
  where p.branch_id = caja.branch_id
    and (p.cash_session_id = caja.id
      or p.cash_session_id is null and p.paid_at between caja.opened_at and coalesce(caja.closed_at, 'infinity'))
$$;

-- Whether somebody can still count the drawer that he opened in a branch: he may have left, work elsewhere by now, or the branch may have
-- closed.
create or replace function privado.cobra_en(cajero uuid, sucursal uuid) returns boolean language sql stable security definer
set search_path = ''
as $$
  select exists (
    select from public.user_roles r join auth.users u on u.id = r.user_id and (u.banned_until is null or u.banned_until <= now())
    join public.branches s on s.id = sucursal and s.company_id = r.company_id and s.is_active
    where r.user_id = cajero
      and (r.role in ('admin', 'co_admin') or r.role = 'cajero'
        and exists (select from public.user_branches b where b.user_id = cajero and b.branch_id = sucursal)))
$$;

-- The open drawers of a branch that only the administration can close.
create or replace function public.cajas_sin_cajero(p_branch uuid) returns setof public.cash_register_sessions language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return query select s.* from public.cash_register_sessions s
  where s.branch_id = p_branch and s.status = 'open' and not privado.cobra_en(s.user_id, s.branch_id);
end $$;

-- The till adds up, asks the cashier, and only then closes. What came in meanwhile is in the drawer too.
create or replace function privado.cerrar_caja() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  -- Without a count there would be no difference either.
  if (new.actual_cash >= 0) is not true then
    raise exception 'Ingresa el efectivo contado';
  end if;
  new.closed_at = clock_timestamp();
  -- Nobody stays at the till for a long note.
  new.notes = privado.recortar(new.notes);
  if auth.uid() <> new.user_id then
    new.notes = concat_ws(' · ', 'La contó ' || (select p.full_name from public.profiles p where p.user_id = auth.uid()), new.notes);
  end if;
  select a.efectivo, a.tarjeta, a.web, a.otros, new.actual_cash - a.efectivo
  into new.expected_cash, new.card_total, new.web_total, new.other_total, new.discrepancy
  from privado.arqueo(new) a;
  return new;
end $$;

create trigger cerrar_caja before update on public.cash_register_sessions
  for each row when (old.status = 'open' and new.status = 'closed') execute function privado.cerrar_caja();

-- Adds up a closed session again after something that was done before the count and arrived after it. A manager hears of it
-- when the session should have brought in another sum: unseen, a withdrawal written down afterwards would explain any money
-- that was missing, and cash that is called a card's would be missed nowhere, since those slips were compared long ago. He
-- hears of it once: a long outage brings hundreds of sales.
create or replace function privado.recontar_caja(caja uuid) returns void language sql set search_path = ''
as $$
  with antes as (
    select s.id, s.expected_cash, s.card_total + s.other_total as otros
    from public.cash_register_sessions s where s.id = caja and s.status = 'closed'
  ), contada as (
    update public.cash_register_sessions s
    set (expected_cash, card_total, web_total, other_total, discrepancy) = (
      select a.efectivo, a.tarjeta, a.web, a.otros, s.actual_cash - a.efectivo from privado.arqueo(s) a)
    from antes where s.id = antes.id
    returning s.id, s.branch_id, s.expected_cash, antes.expected_cash as antes,
      s.card_total + s.other_total - antes.otros as sin_efectivo
  ), anotada as (
    update public.conflictos_sync n set payload = n.payload || jsonb_build_object('esperado', c.expected_cash,
      'sin_efectivo', (n.payload ->> 'sin_efectivo')::numeric + c.sin_efectivo)
    from contada c
    -- Only notes without an account are the backend's own: in one that a device has left there, this would go unseen.
    where n.branch_id = c.branch_id and n.tipo = 'corte' and n.user_id is null and n.resuelto_at is null
      and n.payload ->> 'session_id' = c.id::text
    returning n.id
  )
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error)
  select c.branch_id, gen_random_uuid(), 'corte', jsonb_build_object('session_id', c.id, 'esperado', c.expected_cash,
      'antes', c.antes, 'sin_efectivo', c.sin_efectivo),
    'Después del corte llegó algo que cambia ' || case when c.expected_cash <> c.antes then 'el efectivo de esa caja'
      else 'lo que esa caja cobró sin efectivo' end
  from contada c where (c.expected_cash <> c.antes or c.sin_efectivo <> 0) and not exists (select from anotada);
  -- Sales that were deleted after the closing are out of its figures from now on.
  update public.deleted_sales_audit v set caja_cerrada = null where v.caja_cerrada = caja
$$;

-- The policy sees a session that was open a moment ago; it may be closing right now.
create or replace function privado.retirar_de_caja_abierta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if 'closed' = (select s.status from public.cash_register_sessions s
    where s.id = new.session_id and s.user_id = auth.uid() for share)
  then
    raise exception 'Esa caja ya se cerró';
  end if;
  return new;
end $$;

create trigger retirar_de_caja_abierta before insert on public.cash_withdrawals
  for each row when (current_user = 'authenticated') execute function privado.retirar_de_caja_abierta();

-- Opens a session that a device has been selling in without network. Where the cashier has one open already, the
-- refusal names it, and the device goes on under that one.
create or replace function public.abrir_caja(p_session_id uuid, p_branch uuid, p_fondo numeric, p_opened_at timestamptz)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  abierta uuid;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  for intento in 1..3 loop
    insert into public.cash_register_sessions (id, user_id, branch_id, opened_at, opening_balance)
    values (p_session_id, auth.uid(), p_branch, privado.hora_de_captura(p_opened_at), p_fondo)
    on conflict do nothing;
    if found or exists (select from public.cash_register_sessions s
      where s.id = p_session_id and s.user_id = auth.uid() and s.branch_id = p_branch)
    then
      return p_session_id;
    end if;
    select s.id into abierta from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.branch_id = p_branch and s.status = 'open';
    if found then
      raise exception 'Ya tenías una caja abierta en esta sucursal' using hint = 'caja_abierta', detail = abierta;
    end if;
    -- The session that was in the way has just been closed, so the next try succeeds.
  end loop;
  raise exception 'No se pudo abrir la caja';
end $$;

-- Gives the withdrawal's id: a device takes no empty answer for a receipt.
create or replace function public.registrar_retiro(p_withdrawal_id uuid, p_session_id uuid, p_monto numeric, p_motivo text,
  p_creado_en timestamptz) returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  caja public.cash_register_sessions;
begin
  select * into caja from public.cash_register_sessions s
  where s.id = p_session_id and s.user_id = auth.uid() for no key update;
  perform privado.exigir(caja.branch_id, 'admin', 'co_admin', 'cajero');
  -- The till may have stored the withdrawal itself and never heard so.
  if exists (select from public.cash_withdrawals r where r.id = p_withdrawal_id and r.session_id = caja.id) then
    return p_withdrawal_id;
  end if;
  if caja.status = 'closed' and (p_creado_en between caja.opened_at and caja.closed_at) is not true then
    raise exception 'Esa caja ya se cerró';
  end if;
  insert into public.cash_withdrawals (id, session_id, amount, reason, user_id, branch_id, created_at)
  values (p_withdrawal_id, caja.id, p_monto, privado.recortar(p_motivo), caja.user_id, caja.branch_id,
    greatest(privado.hora_de_captura(p_creado_en), caja.opened_at));
  perform privado.recontar_caja(caja.id);
  return p_withdrawal_id;
end $$;

create or replace function public.declarar_cierre(p_branch uuid, p_session uuid, p_hubo boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  if not exists (select from public.cash_register_sessions s
    where s.id = p_session and s.branch_id = p_branch and s.user_id = auth.uid() and s.status = 'open')
  then
    raise exception 'Esa caja ya se cerró';
  end if;
  insert into privado.declaraciones_de_cierre (session_id, user_id, hubo) values (p_session, auth.uid(), p_hubo)
  on conflict do nothing;
  if not found then
    raise exception 'La comida de hoy ya se declaró' using hint = 'cierre_declarado';
  end if;
end $$;

-- Gives the device its code in the branch, always the same one.
create or replace function public.registrar_dispositivo_pos(p_branch uuid, p_device_id text, p_nombre text) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  propio integer;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  -- Two new devices would take the same number.
  perform from public.branches b where b.id = p_branch for no key update;
  insert into privado.dispositivos_pos as d (branch_id, device_id, numero, nombre)
  select p_branch, p_device_id, coalesce(max(o.numero), 0) + 1, left(p_nombre, 200)
  from privado.dispositivos_pos o where o.branch_id = p_branch
  on conflict (branch_id, device_id) do update set nombre = excluded.nombre, visto_en = now()
  returning numero into propio;
  return 'C' || propio;
end $$;

-- Tells the branch's managers what only the caller knows of. Words of devices never get this kind.
create or replace function privado.avisar(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (sucursal, gen_random_uuid(), 'aviso', datos, left(dicho, 2000), auth.uid())
$$;

-- The orders of a charge, as they stand behind its key.
create or replace function privado.huella_de_pedidos(cobro jsonb) returns text language sql immutable set search_path = ''
as $$
  select md5('{' || string_agg(distinct lower(p #>> '{}') collate "C", ',') || '}')
  from jsonb_path_query(cobro, '$.order_ids[*]', silent => true) p
$$;

-- Keeps a refused operation for the branch's managers, once. One that is refused again has a new reason and goes on being
-- about the same money.
create or replace function public.registrar_conflicto_sync(p_op_id uuid, p_tipo text, p_payload jsonb, p_error text, p_branch uuid)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  conflicto uuid;
  largo integer := length(p_payload::text) + least(length(p_error), 2000);
begin
  -- From any post and branch: whoever was moved while his till had no network is the only one who knows of that cash.
  if not exists (select from public.branches b join public.user_roles r using (company_id)
    where b.id = p_branch and b.company_id = privado.empresa() and r.user_id = auth.uid())
  then
    raise exception 'No tienes permiso para esto en esta sucursal';
  end if;
  -- Managers load all of these at once, and among them what tells of fraud. An order of a hundred lines takes 40 KB, and
  -- 2000 notes are more than a till leaves that was offline all day.
  if largo > 100000
    or not privado.contar_intento('avisos ' || auth.uid(), 2000000, interval '1 day', greatest(largo, 1000))
  then
    raise exception 'Son demasiados avisos para hoy: dile al encargado lo que pasó';
  end if;
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (p_branch, p_op_id,
    -- These types mark the backend's own notes: a device's would pass for one, and the next would not be written.
    case when p_tipo in ('precio', 'corte', 'club', 'aviso') or p_tipo like 'pago\_%' then 'otro' else left(p_tipo, 200) end,
    p_payload, left(p_error, 2000), auth.uid())
  -- Managers read the keys of those notes, of which some are about them.
  on conflict (branch_id, op_id) do update set error = excluded.error,
    -- A colleague's word becomes the person's own.
    user_id = case when conflictos_sync.payload ->> 'capturo' = excluded.user_id::text then excluded.user_id
      else conflictos_sync.user_id end,
    -- Whoever has seen that it was late has not seen that it was refused in the end.
    resuelto_at = case when conflictos_sync.error = excluded.error then conflictos_sync.resuelto_at end,
    resuelto_por = case when conflictos_sync.error = excluded.error then conflictos_sync.resuelto_por end
  where conflictos_sync.tipo = excluded.tipo
  returning id into conflicto;
  -- A colleague's device may not know that his work has arrived: its answer got lost.
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Ya estaba arriba'
  where c.id = conflicto and c.resuelto_at is null and case
    when c.tipo = 'retiro' then exists (select from public.cash_withdrawals w where w.branch_id = p_branch and w.id::text = c.clave)
    when c.tipo = 'abrir_caja' then exists (
      select from public.cash_register_sessions s where s.branch_id = p_branch and s.id::text = c.clave)
    when c.tipo = 'cancelar_item' then exists (
      select from public.voided_order_items v where v.op_id = p_op_id and v.company_id = privado.empresa_de_sucursal(p_branch))
    else exists (select from privado.operaciones o where o.company_id = privado.empresa_de_sucursal(p_branch) and case
      when c.tipo = 'cobrar' then o.clave = c.clave || '/' || privado.huella_de_pedidos(c.payload)
        and o.respuesta -> 'cobrado' = c.payload -> 'monto'
      when c.tipo in ('crear_pedido', 'agregar_ronda') then o.clave = c.clave and o.respuesta ? 'order_id' end) end;
  return conflicto;
end $$;

-- What customers have paid for these orders by charges that were refused. The till that took the money knows of it; any other
-- would charge them once more. Waiters charge nobody: by a note of theirs, friends would have paid everywhere. Where one has the
-- device after its cashier, `cobro` names her, for whoever is about to charge to ask her. `ajeno`: a colleague's charge, without
-- which the caller could neither charge these orders nor close her drawer and go home.
create or replace function public.cobros_sin_registrar(p_pedidos uuid[])
returns table (op_id uuid, monto numeric, cobro text, ajeno jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, case when jsonb_typeof(c.payload -> 'monto') = 'number' then (c.payload ->> 'monto')::numeric else 0 end,
    case when q.user_id is not null then coalesce(q.full_name, 'otra persona') end,
    case when coalesce(c.payload ->> 'capturo', c.user_id::text) <> auth.uid()::text then jsonb_build_object('order_ids',
      c.payload -> 'order_ids', 'monto', c.payload -> 'monto', 'propina', c.payload -> 'propina', 'descuento', c.payload -> 'descuento') end
  from public.conflictos_sync c
  cross join lateral (select exists (select from public.user_roles r
    where r.user_id = c.user_id and r.role not in ('admin', 'co_admin', 'cajero')) as ajeno) d
  left join public.profiles q on d.ajeno and q.user_id::text = c.payload ->> 'capturo' and q.user_id <> c.user_id
    and privado.cobra_en(q.user_id, c.branch_id)
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    -- A manager who has seen the note has not booked the money: the account is still open, and would be paid once more.
    and c.tipo = 'cobrar' and (c.resuelto_at is null or c.resuelto_por is not null and c.created_at > now() - interval '1 day')
    and c.payload -> 'order_ids' ?| p_pedidos::text[] and (not d.ajeno or q.user_id is not null)
$$;

-- Rounds of these orders, or of their tables, that only one device holds: the guests would leave without paying for them.
create or replace function public.rondas_sin_registrar(p_pedidos uuid[]) returns table (op_id uuid, renglones jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, c.payload -> 'items' from public.conflictos_sync c
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    and c.tipo in ('agregar_ronda', 'crear_pedido') and c.resuelto_at is null
    and (c.payload ->> 'order_id' = any (p_pedidos::text[]) or c.payload ->> 'tipo' = 'mesa' and exists (
      select from public.orders o where o.id = any (p_pedidos) and o.branch_id = c.branch_id and not o.is_takeaway
        and o.table_id::text = c.payload ->> 'table_id'
        -- Others sat there then, who have paid since. Compared as texts, for a device may have sent anything.
        and coalesce(c.payload ->> 'creado_en' > (
          select to_char(max(p.paid_at) at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"') from public.orders p
          where p.branch_id = o.branch_id and p.table_id = o.table_id and p.status = 'pagado' and not p.is_takeaway), true)))
    -- Ordered and paid on the same device.
    and not exists (select from public.conflictos_sync k
      where k.branch_id = c.branch_id and k.tipo = 'cobrar' and k.payload -> 'order_ids' ? (c.payload ->> 'order_id'))
$$;

-- What was refused and then arrived after all is no difference any more: nobody should look for its money. Another sum under
-- the same key leaves it open, and so does another act: a staff meal that is sent under a charge's key brings no money.
create or replace function privado.dar_por_subido() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  fila jsonb := to_jsonb(new);
  empresa uuid := coalesce((fila ->> 'company_id')::uuid, privado.empresa_de_sucursal((fila ->> 'branch_id')::uuid));
  -- The amount of the charge or withdrawal. A split may have missed the total by a cent.
  importe numeric := coalesce(fila -> 'respuesta' ->> 'cobrado', fila ->> 'amount')::numeric;
  actos text[] := case tg_table_name
    when 'cash_register_sessions' then '{abrir_caja}'
    when 'cash_withdrawals' then '{retiro}'
    when 'voided_order_items' then '{cancelar_item}'
    else case when fila -> 'respuesta' ? 'cobrado' then '{cobrar}'
      when fila -> 'respuesta' ? 'order_id' then '{crear_pedido,agregar_ronda}' end end;
begin
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Se subió después'
  -- Behind the key of a charge its orders follow, of which the device knows nothing.
  where c.clave = split_part(fila ->> tg_argv[0], '/', 1) and c.resuelto_at is null and c.tipo = any (actos)
    and privado.empresa_de_sucursal(c.branch_id) = empresa
    -- Of the same orders: another table's money would settle what this one's guests have paid.
    and case c.tipo
      when 'cobrar' then coalesce(split_part(fila ->> tg_argv[0], '/', 2) = privado.huella_de_pedidos(c.payload), true)
      when 'crear_pedido' then coalesce(fila -> 'respuesta' ->> 'order_id' = c.payload ->> 'order_id', true)
      else true end
    and (importe is null or 0.01 >= abs(importe - (select coalesce(sum(m::numeric), 0)
      from jsonb_path_query(coalesce(c.payload -> 'pagos', c.payload), '$[*].monto.double()', silent => true) m)));
  return null;
end $$;

create trigger dar_por_subido after update of respuesta on privado.operaciones
  for each row when (old.respuesta is null) execute function privado.dar_por_subido('clave');

create trigger dar_por_subido after insert on public.voided_order_items
  for each row when (new.op_id is not null) execute function privado.dar_por_subido('op_id');

create trigger dar_por_subido after insert on public.cash_withdrawals
  for each row execute function privado.dar_por_subido('id');

create trigger dar_por_subido after insert on public.cash_register_sessions
  for each row execute function privado.dar_por_subido('id');

-- Accepts the difference. One that a cashier settles stays open until a manager has seen it, and tells what happened; so does
-- a manager's own, for the administration.
create or replace function public.resolver_conflicto_sync(p_id uuid, p_nota text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  propia boolean := (select auth.uid()::text in (c.user_id::text, c.payload ->> 'capturo')
    from public.conflictos_sync c where c.id = p_id);
  de_encargado boolean := privado.tiene_rol('admin', 'co_admin') or privado.tiene_rol('encargado') and propia is not true;
begin
  perform privado.exigir((select c.branch_id from public.conflictos_sync c where c.id = p_id),
    'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  update public.conflictos_sync c
  set resuelto_at = case when de_encargado then now() end, resuelto_por = case when de_encargado then auth.uid() end,
    nota = coalesce(nullif(btrim(p_nota), ''), c.nota)
  where c.id = p_id and c.resuelto_at is null and (de_encargado or c.user_id = auth.uid());
  return case when not de_encargado then privado.rechazar(case when privado.tiene_rol('encargado')
    then 'Las diferencias que son tuyas las revisa administración' else 'La diferencia la revisa un encargado' end) end;
end $$;

-- Whether this device is to print a part of a round; with p_ya_impresa it tells that it has printed all of it. Null while
-- another one may be printing it: asked again, it gets the part if that one never tells how it went. Refusals other than
-- a moment's trouble would be taken for a no, and the kitchen would never see the ticket. p_avisada: the device has heard
-- that the part may be on paper already. p_renglones: the lines of the part. Older tills say neither.
create or replace function public.reclamar_comanda(p_batch text, p_area uuid, p_branch uuid, p_device text,
  p_ya_impresa boolean default false, p_pagina uuid default null, p_avisada boolean default null,
  p_renglones uuid[] default null) returns boolean language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero');
  if p_ya_impresa then
    insert into privado.comandas_reclamadas (branch_id, batch_id, device_id, ronda_impresa)
    values (p_branch, p_batch, p_device, true)
    on conflict (branch_id, batch_id, area_id) do update set ronda_impresa = true;
    return false;
  end if;
  if exists (select from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.ronda_impresa)
  then
    return false;
  end if;
  -- The dishes of an area that is switched off fall to the general printer, and leave it when that one is switched on. A till
  -- that was away meanwhile would have them cooked again; but what one of their areas has not got on paper, its cooks lack.
  if p_renglones <@ array(select unnest(c.renglones) from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa and (c.area_id is null) <> (p_area is null))
    and not exists (select from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa is not true and c.renglones && p_renglones)
  then
    return false;
  end if;
  -- A till that says nothing for longer than any printer takes to fail has lost the part. Perhaps it is on paper there: the
  -- next till is told to wait until it says that it has heard so, and marks the ticket as a repetition.
  update privado.comandas_reclamadas c set device_id = p_device, pagina = p_pagina, reclamada_en = now(), quitada = true
  where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
    and c.device_id <> p_device and c.confirmada_en is null and c.reclamada_en < now() - interval '90 seconds';
  if found then
    return null;
  end if;
  -- A page that asks again never heard the answer; another one of the same till, mostly the same page reloaded, waits.
  insert into privado.comandas_reclamadas as c (branch_id, batch_id, area_id, device_id, pagina, renglones)
  values (p_branch, p_batch, p_area, p_device, p_pagina, p_renglones[:1000])
  on conflict (branch_id, batch_id, area_id) do update set reclamada_en = now(), pagina = excluded.pagina, renglones = excluded.renglones
    where c.device_id = excluded.device_id and c.confirmada_en is null and (p_avisada is distinct from false or not c.quitada)
      and (c.pagina = excluded.pagina or c.reclamada_en < now() - interval '45 seconds');
  if found then
    return true;
  end if;
  return (select false from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
      and c.confirmada_en is not null);
end $$;

-- The roles that sell or cook.
create or replace function privado.atiende_pedidos() returns boolean language sql stable set search_path = ''
as $$ select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero') $$;

-- What is on paper is there, also when the till that printed it has lost the part meanwhile.
create or replace function public.confirmar_comanda(p_batch text, p_area uuid, p_device text, p_ok boolean, p_error text)
returns void language sql security definer set search_path = ''
as $$
  update privado.comandas_reclamadas c set confirmada_en = now(), impresa = p_ok, error = p_error
  where c.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and c.batch_id = p_batch and c.area_id is not distinct from p_area
    and (c.device_id = p_device or p_ok and c.confirmada_en is null)
$$;

-- A print station is alive. Claims that no station can ask about any more go on the way.
create or replace function public.latido_comandera(p_branch uuid, p_device text, p_nombre text, p_impresora text, p_estado text)
returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero');
  insert into public.comandera_estaciones (branch_id, device_id, nombre, impresora, estado)
  values (p_branch, p_device, left(p_nombre, 200), left(p_impresora, 2000), left(p_estado, 200))
  on conflict (branch_id, device_id) do update
    set nombre = excluded.nombre, impresora = excluded.impresora, estado = excluded.estado, visto_en = now();
  delete from privado.comandas_reclamadas c
  where c.branch_id = p_branch and c.reclamada_en < now() - interval '3 days';
end $$;

create or replace function public.registrar_consumo_interno(p_branch uuid, p_kind text, p_items jsonb, p_person text,
  p_reason text default null, p_clave text default null)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  persona text := privado.recortar(p_person, 200);
  motivo text := privado.recortar(p_reason);
  pedidos integer := (select count(*) from jsonb_to_recordset(p_items) i (quantity integer) where i.quantity > 0);
  registros integer;
  valor numeric;
  gasto record;
  respuesta jsonb;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor',
    'call_center', 'sin_rol');
  -- A kitchen's tablet is nobody: whoever stands before it would eat on a colleague's name.
  if exists (select from public.pantallas_cocina k where k.user_id = auth.uid()) then
    raise exception 'Regístralo con tu propia cuenta';
  end if;
  respuesta = privado.envio_anterior(p_clave, jsonb_build_array(p_branch, p_kind, p_items, p_person, p_reason));
  if respuesta is not null then
    return respuesta;
  end if;
  case
    when persona is null then raise exception 'Escribe el nombre de la persona';
    when motivo is null and p_kind in ('cortesia', 'merma') then raise exception 'Escribe el motivo';
    when pedidos = 0 then raise exception 'Elige al menos un platillo';
    -- Anybody of the staff writes this down, and it leaves the stock at once.
    when 1000 < (select sum(greatest(i.quantity, 0)) from jsonb_to_recordset(p_items) i (quantity integer)) then
      raise exception 'Revisa las cantidades';
    else null;
  end case;

  with registrados as (
    insert into privado.internal_consumption (branch_id, fecha, kind, product_id, product_name, quantity, unit_price,
      unit_cost, person_name, reason)
    select p_branch, privado.jornada(p_branch), p_kind, p.id, p.name, i.quantity, p.price,
      (select sum(r.quantity * coalesce(g.cost_per_unit, 0) / g.yield_factor)
        from public.product_recipes r join public.ingredients g on g.id = r.ingredient_id where r.product_id = p.id),
      persona, motivo
    from jsonb_to_recordset(p_items) i (product_id uuid, quantity integer)
    join public.products p on p.id = i.product_id and p.company_id = privado.empresa()
    where i.quantity > 0
    returning quantity, unit_price
  )
  select count(*), sum(r.quantity * r.unit_price) into registros, valor from registrados r;
  if registros < pedidos then
    raise exception 'Algo de la lista ya no está en el menú: quítalo y vuelve a elegirlo';
  end if;

  perform privado.apartar_preparados(p_branch, array(
    select r.ingredient_id from jsonb_to_recordset(p_items) i (product_id uuid)
    join public.product_recipes r on r.product_id = i.product_id));
  for gasto in
    select g.id as insumo, sum(i.quantity * r.quantity / g.yield_factor) as cantidad
    from jsonb_to_recordset(p_items) i (product_id uuid, quantity integer)
    join public.product_recipes r on r.product_id = i.product_id
    join public.ingredients g on g.id = r.ingredient_id
    where i.quantity > 0
    group by g.id order by g.id
  loop
    perform privado.gastar(p_branch, gasto.insumo, gasto.cantidad, 'salida',
      case p_kind when 'personal' then 'Comida de personal' when 'cortesia' then 'Cortesía' when 'merma' then 'Merma'
        else 'Prueba' end || ': ' || persona);
  end loop;
  respuesta = jsonb_build_object('registros', registros, 'valor', valor);
  perform privado.contestar_envio(p_clave, respuesta);
  return respuesta;
end $$;

create policy encargados_leen on public.conflictos_sync for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

-- How far apart two places are.
create or replace function privado.metros_entre(lat1 double precision, lng1 double precision, lat2 double precision,
  lng2 double precision) returns double precision language sql immutable set search_path = ''
as $$
  select 2 * 6371000 * asin(sqrt(
    sind((lat2 - lat1) / 2) ^ 2 + cosd(lat1) * cosd(lat2) * sind((lng2 - lng1) / 2) ^ 2))
$$;

-- Refuses whoever is not at the branch; `details` names another of his branches where he stands. Within walls a phone is
-- wrong by some tens of metres (`p_margen`), and says so: whoever stands in the kitchen would not get in.
create or replace function privado.exigir_que_este(lugar public.branches, p_lat double precision, p_lng double precision,
  p_margen double precision) returns void
language plpgsql set search_path = ''
as $$
declare
  cerca_metros constant double precision := 50 + greatest(0, least(coalesce(p_margen, 0), 50));
  distancia double precision := privado.metros_entre(lugar.lat, lugar.lng, p_lat, p_lng);
begin
  case
    -- Asked only here: whoever was at work when the branch was closed down still clocks out.
    when not lugar.is_active then
      raise exception 'Esta sucursal está inactiva';
    when lugar.checar_donde_sea or lugar.lat is null or lugar.lng is null then
      return;
    when distancia is null then
      raise exception 'UBICACION_REQUERIDA';
    when distancia <= cerca_metros then
      return;
    else
      raise exception 'FUERA_DE_SUCURSAL:%', round(distancia) using detail = coalesce((
        select b.id::text from public.branches b
        where b.id = any (privado.sucursales()) and b.is_active
          and privado.metros_entre(b.lat, b.lng, p_lat, p_lng) <= cerca_metros
        order by privado.metros_entre(b.lat, b.lng, p_lat, p_lng) limit 1), '');
  end case;
end $$;

-- Ends the caller's shift, or begins one in the branch where he stands. `p_accion` says which of them he wants, 'in' or
-- 'out', and `p_clave` names the press: it may come again, or so late that he has pressed another button since. Older
-- clients say neither.
create or replace function public.time_clock_punch(p_branch_id uuid, p_lat double precision default null,
  p_lng double precision default null, p_accion text default null, p_clave uuid default null,
  p_margen double precision default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  -- Without a word on what is wanted, two this close together are one that got here late and the one that was pressed
  -- because nobody heard of it.
  repetida constant interval := '5 seconds';
  yo uuid := auth.uid();
  lugar public.branches;
  turno public.time_clock_entries;
  respuesta jsonb;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor', 'sin_rol')
    or yo in (select privado.pantallas())
  then
    raise exception 'No tienes permiso para registrar tu asistencia';
  end if;
  select * into lugar from public.branches b
  where b.id = p_branch_id and (b.id = any (privado.sucursales())
    -- Whoever was taken out of the branch while at work there still goes home.
    or p_accion = 'out' and exists (select from public.time_clock_entries t
      where t.user_id = yo and t.branch_id = b.id and t.clock_out is null and b.company_id = privado.empresa()));
  if lugar.id is null then
    raise exception 'No trabajas en esta sucursal';
  end if;
  -- One punch of a person at a time, or two at once would both begin a shift.
  perform from public.profiles p where p.user_id = yo for no key update;
  if p_clave is not null then
    respuesta = privado.respuesta_anterior(lugar.company_id, concat('checada ', yo, ' ', p_clave));
    if respuesta is not null then
      return respuesta;
    end if;
  end if;

  select * into turno from public.time_clock_entries t where t.user_id = yo
  order by t.clock_out desc nulls first limit 1;
  case
    when p_accion is null and turno.clock_out > now() - repetida then
      return '{"action": "out"}';
    when p_accion is null and turno.clock_out is null and turno.clock_in > now() - repetida then
      return '{"action": "in"}';
    -- Somebody wrote his exit while he was at work, and his screen has not heard of it: all hours since would be lost.
    when p_accion = 'out' and turno.corregido_por is not null and turno.clock_out < now() - repetida then
      raise exception 'TURNO_CERRADO';
    when p_accion = 'out' or (p_accion is null and turno.id is not null and turno.clock_out is null) then
      update public.time_clock_entries t set clock_out = now() where t.id = turno.id and t.clock_out is null;
      respuesta = '{"action": "out"}';
    when turno.id is null or turno.clock_out is not null then
      perform privado.exigir_que_este(lugar, p_lat, p_lng, p_margen);
      insert into public.time_clock_entries (user_id, branch_id) values (yo, lugar.id);
      respuesta = '{"action": "in"}';
    else
      respuesta = '{"action": "in"}';
  end case;
  perform privado.guardar_respuesta(lugar.company_id, concat('checada ', yo, ' ', p_clave), respuesta);
  return respuesta;
end $$;

-- What somebody forgot to clock, or clocked wrongly. Without an entry that stays as it is, and so does the exit where a form
-- says so: its person may be leaving just then.
create or replace function public.corregir_turno(p_turno uuid, p_clock_in timestamptz, p_clock_out timestamptz,
  p_misma_salida boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  turno public.time_clock_entries;
begin
  perform privado.exigir((select t.branch_id from public.time_clock_entries t where t.id = p_turno), 'admin');
  select * into turno from public.time_clock_entries t where t.id = p_turno for no key update;
  p_clock_in = coalesce(p_clock_in, turno.clock_in);
  if p_misma_salida then
    p_clock_out = turno.clock_out;
  end if;
  case
    when p_clock_in > now() or p_clock_out > now() then
      raise exception 'Esa hora todavía no llega';
    when p_clock_out < p_clock_in then
      raise exception 'La salida va después de la entrada';
    when p_clock_out is null and turno.clock_out is not null then
      raise exception 'Escribe la hora de salida';
    when exists (select from public.time_clock_entries t where t.user_id = turno.user_id and t.id <> turno.id
        and t.clock_in < coalesce(p_clock_out, 'infinity') and coalesce(t.clock_out, 'infinity') > p_clock_in) then
      raise exception 'A esas horas ya tiene otro turno registrado';
    else
      update public.time_clock_entries t set clock_in = p_clock_in, clock_out = p_clock_out, corregido_por = auth.uid()
      where t.id = turno.id;
  end case;
end $$;

-- Whether yesterday's hours go on after midnight, their last minute included. In the night in which the clocks go back they
-- show an hour twice: what has closed stays closed.
create or replace function privado.sigue_anoche(sucursal uuid, momento timestamptz) returns boolean language sql stable
set search_path = ''
as $$
  select a.web_close_time < a.web_open_time
    and greatest(l.ahora - l.ahora::date, momento - l.ahora::date::timestamp at time zone z.zona)
      < a.web_close_time - time '00:00' + interval '1 minute'
  from privado.business_settings a join public.branches b on b.id = a.branch_id
  cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  cross join lateral (select momento at time zone z.zona as ahora) l
  where a.branch_id = sucursal
$$;

-- The day that a branch serves: what belongs to the evening belongs to the day on which the evening began. The house may
-- serve on when it takes no more orders from outside: as long as a drawer of that day is open, and an hour longer, in which
-- slips are put right that the count has shown, and the kitchen is cleaned. Until six, because somebody forgets to close it,
-- and the next morning is another day. The client knows the same rule as `jornada`.
create or replace function privado.jornada(sucursal uuid, momento timestamptz default now()) returns date language sql stable
set search_path = ''
as $$
  select l.ahora::date - (privado.sigue_anoche(sucursal, momento) or l.ahora::time < '06:00' and exists (
    select from public.cash_register_sessions s where s.branch_id = sucursal
      and s.opened_at >= (l.ahora::date - 1)::timestamp at time zone z.zona
      and s.opened_at < l.ahora::date::timestamp at time zone z.zona
      and (s.status = 'open' or s.closed_at > momento - interval '1 hour')))::integer
  from public.branches b cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  cross join lateral (select momento at time zone z.zona as ahora) l
  where b.id = sucursal
$$;

-- Gives everybody what his repeating checklists ask of him today, in one restaurant or in all. A pattern's due date is
-- the next day to give; days on which nothing ran are not made up for, since nobody opens yesterday's kitchen. A pattern
-- ends when it is completed, and rests as long as its template is switched off, or its person shut out, not of the branch or in
-- a post without a screen for it.
create or replace function privado.repartir_checklists(empresa uuid default null) returns void language sql set search_path = ''
as $$
  with tocan as (
    select a.id, d.hoy
    from public.checklist_assignments a
    join public.checklist_templates t on t.id = a.template_id and t.is_active
    join public.branches b on b.id = a.branch_id and b.is_active
    join public.profiles p on p.user_id = a.assigned_to and p.company_id = b.company_id
    join auth.users u on u.id = p.user_id and (u.banned_until is null or u.banned_until <= now())
    join public.user_roles r on r.user_id = p.user_id and r.company_id = b.company_id
      and (r.role in ('admin', 'co_admin') or r.role not in ('call_center', 'inversionista')
        and exists (select from public.user_branches s where s.user_id = p.user_id and s.branch_id = b.id))
    cross join lateral (select privado.jornada(b.id) as hoy) d
    where a.recurring_days is not null and a.status not in ('completed', 'cancelled') and a.due_date <= d.hoy
      and (empresa is null or b.company_id = empresa)
    order by a.id
    for no key update of a
  ), dadas as (
    insert into public.checklist_assignments
      (branch_id, template_id, assigned_to, assigned_by, due_date, due_time, pattern_id)
    select a.branch_id, a.template_id, a.assigned_to, a.assigned_by, tocan.hoy, a.due_time, a.id
    from tocan join public.checklist_assignments a using (id)
    where to_char(tocan.hoy, 'FMday') = any (a.recurring_days)
    -- Somebody else may be at it, such as the administrator who has just added the pattern.
    on conflict (pattern_id, due_date) do nothing
  )
  update public.checklist_assignments a
  set due_date = (select min(tocan.hoy + n) from generate_series(1, 7) n
    where to_char(tocan.hoy + n, 'FMday') = any (a.recurring_days))
  from tocan where a.id = tocan.id
$$;

-- A checklist without an hour has the whole day, until the branch has served it. An hour of the night is that of its closing,
-- after midnight: at eight in the evening nobody can have done yet what is due at half past one.
create or replace function privado.vencer_checklists() returns void language sql set search_path = ''
as $$
  update public.checklist_assignments a set status = 'overdue'
  from public.branches b join privado.business_settings h on h.branch_id = b.id
  cross join lateral (select greatest('04:00', case when h.web_close_time < h.web_open_time then h.web_close_time end) as fin) noche
  where b.id = a.branch_id and a.status = 'pending' and a.recurring_days is null and case
    when a.due_time is null then a.due_date < privado.jornada(b.id)
    else (a.due_date + (a.due_time::time <= noche.fin)::integer + a.due_time::time)
      at time zone privado.zona(b.company_id, b.id) <= now() end
$$;

-- A rejected checklist is done anew: what was reported before would pass for the new work, also by a direct call. It runs
-- after the change, when the policies have said who may make it.
create or replace function privado.rehacer_checklist() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.status <> 'in_progress' then
    raise exception 'Este checklist fue rechazado: hay que volver a hacerlo';
  end if;
  delete from public.checklist_task_completions c where c.assignment_id = new.id;
  return null;
end $$;

create trigger rehacer_checklist after update of status on public.checklist_assignments
  for each row when (old.status = 'rejected' and new.status in ('in_progress', 'pending_approval', 'completed'))
  execute function privado.rehacer_checklist();

-- Called as soon as an administrator has added a checklist that repeats: today's is wanted at once.
create or replace function public.generate_recurring_checklist_assignments() returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin') then
    raise exception 'No tienes permiso para esto';
  end if;
  perform privado.repartir_checklists(privado.empresa());
end $$;

-- What has to be done without anybody asking for it, every quarter of an hour, because the day begins at another moment
-- in each time zone. On one machine the server calls it, on the hosted service its own scheduler. Tells what went wrong: a
-- task that fails, maybe over one row of one restaurant, keeps no other from being done. Later migrations bring some of
-- the tasks, which are therefore looked up by their names only when their turn comes.
create or replace function privado.tareas_periodicas() returns setof text language plpgsql set search_path = ''
as $$
declare
  tarea text;
begin
  foreach tarea in array
    '{terminar_agotados, repartir_checklists, vencer_checklists, sumar_ventas_diarias, olvidar_altas, olvidar_visitas, olvidar_cuentas}'::text[]
  loop
    begin
      execute format('select privado.%I()', tarea);
    exception when others then
      return next tarea || ': ' || sqlerrm;
    end;
  end loop;
end $$;

-- When the period begins and ends in each branch.
create or replace function privado.periodo(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, zona text, abre timestamptz, cierra timestamptz) language sql stable rows 5
set search_path = ''
as $$
  select b.id, z.zona, desde::timestamp at time zone z.zona, (hasta + 1)::timestamp at time zone z.zona
  from public.branches b cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  where b.id = any (sucursales)
$$;

-- What was ordered, added up by the hour, and by channel and method. Each row names one of these, and whoever asks adds up
-- those that name the same.
--   hora: on the branch's clock. Only full hours are looked up in its zone: for every order that would take as long as all the
--     rest. They are counted from midnight there, which is not a full hour everywhere.
--   pagado: others are still open, and have no method
--   metodo: null for split accounts; their payments have rows of their own, without a channel
--   sueltos: orders that are an account by themselves
--   promo: one of them had a discount
create or replace function privado.sumar_pedidos(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, pagado boolean, hora timestamp, canal text, metodo text, pedidos bigint, sueltos bigint,
  venta numeric, propinas numeric, envios numeric, promo boolean) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- Few accounts are split, and their payments are looked up one by one. A join of another kind would read all there are.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  p record;
begin
  for p in select * from privado.periodo(sucursales, desde, hasta) loop
    return query
    select p.branch_id, o.pagado, o.hora at time zone p.zona, o.canal, nullif(o.metodo, 'mixto'), count(*),
      count(*) filter (where o.suelto), sum(o.venta), sum(o.tips), sum(o.delivery_fee), bool_or(o.promo)
    from (
      select o.status = 'pagado' as pagado, date_bin('1 hour', o.created_at, p.abre) as hora,
        case when o.is_call_center then 'telefono' when o.is_bot then 'bot' when o.source = 'web' then 'web'
          when o.table_id is not null or not o.is_takeaway then 'mesa' else 'mostrador' end as canal,
        case when o.status = 'pagado' then privado.metodo_de_pago(o.paid_online, o.payment_method) end as metodo,
        o.table_id is null or o.is_takeaway as suelto,
        -- Of an open order it is what is still owed.
        case when o.status <> 'pagado' and o.paid_online then 0 else o.total - o.discount_amount end as venta, o.tips, o.delivery_fee,
        o.discount_reason <> '' as promo
      from public.orders o
      where o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra and o.status <> 'cancelado'
      -- Kept apart from the sums, which would work all of it out once for each grouping.
      offset 0
    ) o
    group by grouping sets ((o.pagado, o.hora), (o.pagado, o.canal, o.metodo));
    return query
    select p.branch_id, true, null::timestamp, null, v.metodo::text, count(*), 0::bigint, sum(v.venta), sum(v.propina), 0::numeric,
      null::boolean
    from public.pagos_de_pedidos v
    where v.branch_id = p.branch_id and v.created_at >= p.abre and v.created_at < p.cierra and v.dividido
    group by v.metodo;
  end loop;
end $$;

-- Accounts of tables: what was charged together, or is still open at one table. Each counts once, on the day on which it
-- began, also when the last round came after midnight: how many a day had does not hang on the period that is asked for.
create or replace function privado.cuentas_de_mesas(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, dia date, pagado boolean, cuentas bigint) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
begin
  for p in select * from privado.periodo(sucursales, desde, hasta) loop
    return query
    select p.branch_id, (c.empezo at time zone p.zona)::date as el, c.paid_at is not null as cobrada, count(*)
    from (
      select min(o.created_at) as empezo, o.paid_at
      from public.orders o
      where o.branch_id = p.branch_id and o.created_at >= p.abre - interval '12 hours' and o.created_at < p.cierra + interval '12 hours'
        and o.table_id is not null and not o.is_takeaway and o.status <> 'cancelado'
      group by o.table_id, o.paid_at
      having min(o.created_at) >= p.abre and min(o.created_at) < p.cierra
    ) c
    group by el, cobrada;
  end loop;
end $$;

-- What branches sold, by day, hour of the day, method and channel, each with its branch: whoever shows several adds them
-- up (web/finance/ventas). Days without orders are left out.
create or replace function privado.ventas(sucursales uuid[], desde date, hasta date) returns jsonb language sql stable
set search_path = ''
as $$
  with sumas as materialized (select * from privado.sumar_pedidos(sucursales, desde, hasta)),
  dias as (
    select s.branch_id, s.hora::date as dia, s.pagado, s.pedidos, s.sueltos as cuentas, s.venta, s.propinas, s.envios, s.promo
    from sumas s where s.hora is not null
    union all
    select m.branch_id, m.dia, m.pagado, 0, m.cuentas, 0, 0, 0, false
    from privado.cuentas_de_mesas(sucursales, desde, hasta) m
    union all
    -- Promotions of the menu stand in an order's lines.
    select distinct p.branch_id, (o.created_at at time zone p.zona)::date, true, 0, 0, 0, 0, 0, true
    from privado.periodo(sucursales, desde, hasta) p
    join public.order_items i on i.branch_id = p.branch_id and i.promo_id is not null and i.created_at >= p.abre
      and i.created_at < p.cierra + interval '1 day'
    join public.orders o on o.id = i.order_id and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
  )
  select jsonb_build_object(
    'dias', (select coalesce(jsonb_agg(d), '[]') from (
      select d.branch_id, d.dia,
        coalesce(sum(d.pedidos) filter (where d.pagado), 0) as pedidos,
        coalesce(sum(d.cuentas) filter (where d.pagado), 0) as cuentas,
        coalesce(sum(d.venta) filter (where d.pagado), 0) as venta,
        coalesce(sum(d.propinas) filter (where d.pagado), 0) as propinas,
        coalesce(sum(d.envios) filter (where d.pagado), 0) as envios,
        coalesce(sum(d.cuentas) filter (where not d.pagado), 0) as cuentas_abiertas,
        coalesce(sum(d.venta) filter (where not d.pagado), 0) as por_cobrar,
        coalesce(bool_or(d.promo) filter (where d.pagado), false) as promo
      from dias d group by 1, 2 order by 2, 1) d),
    'horas', (select coalesce(jsonb_agg(h), '[]') from (
      select s.branch_id, date_part('hour', s.hora) as hora, sum(s.pedidos) as pedidos, sum(s.venta) as venta
      from sumas s where s.pagado and s.hora is not null group by 1, 2 order by 2, 1) h),
    'metodos', (select coalesce(jsonb_agg(m), '[]') from (
      select s.branch_id, s.metodo, sum(s.pedidos) as pagos, sum(s.venta) as venta, sum(s.propinas) as propina,
        sum(s.venta + s.propinas) as cobrado
      from sumas s where s.metodo is not null group by 1, 2 order by 2, 1) m),
    'canales', (select coalesce(jsonb_agg(c), '[]') from (
      select s.branch_id, s.canal, coalesce(sum(s.pedidos) filter (where s.pagado), 0) as pedidos,
        coalesce(sum(s.venta) filter (where s.pagado), 0) as venta,
        coalesce(sum(s.venta) filter (where not s.pagado), 0) as por_cobrar
      from sumas s where s.canal is not null group by 1, 2 order by 2, 1) c))
$$;

create or replace function public.ventas_periodo(p_branches uuid[], p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(s.id, 'admin', 'co_admin') from unnest(p_branches) s (id);
  return privado.ventas(p_branches, p_desde, p_hasta);
end $$;

-- The monthly equivalent of an amount that is paid so often; the client's mensualizar says the same.
create or replace function privado.mensualizar(monto numeric, frecuencia text) returns numeric language sql immutable
set search_path = ''
as $$
  select monto * case frecuencia when 'daily' then 365.25 / 12 when 'weekly' then 52 / 12.0 when 'biweekly' then 2
    when 'yearly' then 1 / 12.0 else 1 end
$$;

-- How many payments every such month brings at least. By the monthly equivalent, a cook who was paid each of four weeks
-- would still seem to have a third of a week to come.
create or replace function privado.pagos_del_mes(frecuencia text, mes date) returns integer language sql immutable
set search_path = ''
as $$
  select case frecuencia when 'daily' then extract(day from mes + interval '1 month' - interval '1 day')::int
    when 'weekly' then 4 when 'biweekly' then 2 when 'yearly' then 0 else 1 end
$$;

-- Months since the year 0, with the part of the running one that is over when the date begins. Between two dates lie as
-- many months as these differ by: a whole one is 1, whatever its length.
create or replace function privado.en_meses(fecha date) returns numeric language sql immutable set search_path = ''
as $$
  select extract(year from fecha) * 12 + extract(month from fecha)
    + (extract(day from fecha) - 1) / privado.pagos_del_mes('daily', date_trunc('month', fecha)::date)
$$;

-- What the card service keeps of payments on the site, as it announces its fees in Mexico: it tells them only later, and
-- not to us. Its tax comes on top.
create or replace function privado.comision_en_linea(empresa uuid, cobrado numeric, pagos numeric) returns numeric language sql stable
set search_path = ''
as $$
  select round((cobrado * 0.036 + case e.currency when 'MXN' then 3 else 0 end * pagos) * (1 + coalesce(e.tax_rate, 0.16)), 2)
  from public.companies e where e.id = empresa
$$;

-- What the card terminals' service kept of a branch's payments, as it reports them, and the tips that only it knows of.
create or replace function privado.de_terminales(sucursal uuid, desde timestamptz, hasta timestamptz, out comision numeric,
  out propinas numeric) language sql stable set search_path = ''
as $$
  -- Asked once: for each of a year's payments it would take longer than everything else that a period's results need.
  with s as materialized (
    select b.company_id, b.mp_terminales,
      -- A restaurant with one branch need not say whose its terminals are.
      not exists (select from public.branches o where o.company_id = b.company_id and o.id <> b.id) as unica
    from public.branches b where b.id = sucursal
  )
  select coalesce(sum(c.comision), 0), coalesce(sum(c.propina), 0)
  from s join public.mp_cobros c on c.company_id = s.company_id
  where c.estado = 'approved' and c.fecha >= desde and c.fecha < hasta and (s.unica or coalesce(c.branch_id = sucursal, c.terminal = any (s.mp_terminales)))
$$;

-- Splits an amount in proportion to the weights. The shares sum to it exactly, and as long as it is not more than the
-- weights together, none is more than its weight. That holds for whole shares only among whole weights.
create or replace function privado.repartir(monto numeric, pesos numeric[], decimales integer default 2) returns numeric[]
language sql immutable set search_path = ''
as $$
  select array_agg(coalesce(round(monto * hasta / total, d) - round(monto * (hasta - peso) / total, d),
    case n when 1 then monto else 0 end) order by n)
  from (
    select peso, n, sum(peso) over (order by n) as hasta, nullif(sum(peso) over (), 0) as total,
      case when bool_and(peso = trunc(peso)) over () and monto = trunc(monto) then decimales else 2 end as d
    from unnest(pesos) with ordinality p (peso, n)
  ) p
$$;

-- A branch's share of what the whole restaurant paid in the period. Each cost is shared by the sales of its month, to the
-- cent; in a month without any, the open branches bear it alike.
create or replace function privado.costos_centrales(empresa uuid, sucursal uuid, desde date, hasta date) returns numeric
language sql stable set search_path = ''
as $$
  select coalesce(sum(r.parte), 0)
  from (
    select date_trunc('month', c.fecha)::date as mes, sum(c.monto) as monto from public.costos_centrales c
    where c.company_id = empresa and c.fecha between desde and hasta group by 1
  ) c
  cross join lateral (
    select array_agg(b.id order by b.id) as ids, array_agg(coalesce(v.venta, 0) order by b.id) as ventas,
      array_agg(b.is_active::int::numeric order by b.id) as abiertas, sum(v.venta) > 0 as hubo
    from privado.periodo(array(select b.id from public.branches b where b.company_id = empresa), c.mes,
      (c.mes + interval '1 month')::date - 1) p
    join public.branches b on b.id = p.branch_id
    -- Not by sumar_pedidos, whose hours and channels nobody asks for here: over years they take four times as long.
    cross join lateral (
      select sum(o.total - o.discount_amount) as venta from public.orders o
      where o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra and o.status = 'pagado'
    ) v
  ) s
  cross join lateral unnest(s.ids, privado.repartir(c.monto, case when s.hubo then s.ventas else s.abiertas end)) r (id, parte)
  where r.id = sucursal
$$;

-- What a line of the payroll or of the fixed costs came to until it was changed, in the order of `anteriores`. What a change made
-- a third or three times as much was a typo and no raise: it was never owed, and its days cost what the next ones do. Unless
-- somebody was paid just that. Compared one by one: after some years of inflation every honest rent is three times the first.
-- Where the amount has stayed, and it is only paid more rarely, payments tell nothing. A wage was no other one then, either way: forms
-- begin with "weekly", and who is paid 12,000 a month had cost 52,000 until somebody saw it.
create or replace function privado.montos_ciertos(de_hoy numeric, cada text, anteriores jsonb, pagados numeric[], es_sueldo boolean default false)
returns table (monto numeric, frecuencia text, fin date, n integer) language sql immutable set search_path = ''
as $$
  with recursive ciertos as (
    select jsonb_array_length(anteriores) as n, null::jsonb as este, de_hoy as monto, cada as frecuencia
    union all
    select c.n - 1, e.este, case when v.cierto then e.monto else c.monto end,
      case when v.cierto then e.este ->> 'frecuencia' else c.frecuencia end
    from ciertos c
    cross join lateral (select anteriores -> c.n - 1 as este, (anteriores -> c.n - 1 ->> 'monto')::numeric as monto) e
    cross join lateral (select nullif(privado.mensualizar(e.monto, e.este ->> 'frecuencia'), 0) as era,
      nullif(privado.mensualizar(c.monto, c.frecuencia), 0) as es) m
    cross join lateral (select (m.era * 3 <= m.es or m.era >= m.es * 3) is true as lejos,
      e.monto = c.monto and e.este ->> 'frecuencia' <> c.frecuencia and (es_sueldo or m.era > m.es) as otro_ritmo) d
    cross join lateral (select e.monto is not null and case when d.otro_ritmo then not (es_sueldo or d.lejos)
      else not d.lejos or coalesce(e.monto = any (pagados), false) end as cierto) v
    where c.n > 0
  )
  -- While a line rested it came to nothing.
  select case when c.este ->> 'monto' is not null then c.monto end, c.frecuencia, (c.este ->> 'hasta')::date, c.n
  from ciertos c where c.este is not null
$$;

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month. One that was paid before had only been written down late. One that has ended, or whose
-- branch has closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, n.salary as monto, n.payment_frequency as frecuencia, n.montos_anteriores,
      n.is_active, n.created_at, (select min(p.fecha) from public.pagos_nomina p where p.payroll_id = n.id) as primer_pago,
      case when n.montos_anteriores <> '[]' then array(select p.monto from public.pagos_nomina p where p.payroll_id = n.id) end as pagados
    from public.payroll n where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.is_active, f.created_at,
      (select min(p.fecha) from public.pagos_fijos p where p.fixed_expense_id = f.id),
      case when f.montos_anteriores <> '[]' then array(select p.monto from public.pagos_fijos p where p.fixed_expense_id = f.id) end
    from public.fixed_expenses f where f.branch_id = sucursal
  ),
  -- What each line was paid in the period, and in the whole month in which the period ends.
  pagos as (
    select p.tipo, p.linea, sum(p.monto) filter (where p.fecha between desde and hasta) as del_periodo,
      sum(p.monto) filter (where p.fecha >= date_trunc('month', hasta)) as del_mes
    from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= least(desde, date_trunc('month', hasta)::date)
      and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
    group by 1, 2
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  tramos as (
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, m.fin,
      coalesce(lag(m.fin) over (partition by l.tipo, l.id order by m.fin, m.n),
        least((l.created_at at time zone z.zona)::date, l.primer_pago)) as empieza
    from lineas l
    cross join (select privado.zona(b.company_id, b.id) as zona, b.is_active from public.branches b where b.id = sucursal offset 0) z
    cross join lateral (
      select c.* from privado.montos_ciertos(l.monto, l.frecuencia, l.montos_anteriores, l.pagados, l.tipo = 'nomina') c
      union all select l.monto, l.frecuencia, 'infinity', null where l.is_active and z.is_active) m
  ),
  montos as (select * from tramos t where t.monto is not null),
  proporcionales as (
    select m.tipo, sum(privado.mensualizar(m.monto, m.frecuencia)
      * (privado.en_meses(least(m.fin, hasta + 1)) - privado.en_meses(greatest(m.empieza, desde)))) as monto
    from montos m where m.empieza <= hasta and m.fin > desde and desde <= hasta group by 1
  ),
  -- What the part of the month in which a line was there had to bring at least, by its lowest amount.
  debidas as (
    select e.tipo, e.id, e.nombre, min(e.monto * case e.pagos when 1 then round(e.parte) else floor(e.pagos * e.parte) end) as monto
    from (
      select m.*, d.mes, privado.pagos_del_mes(m.frecuencia, d.mes) as pagos,
        privado.en_meses(least(max(m.fin) over (partition by m.tipo, m.id), (d.mes + interval '1 month')::date))
          - privado.en_meses(greatest(min(m.empieza) over (partition by m.tipo, m.id), d.mes)) as parte
      from montos m cross join (select date_trunc('month', hasta)::date as mes) d
    ) e
    where e.fin > e.mes and e.empieza < e.mes + interval '1 month'
    group by 1, 2, 3
  ),
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - coalesce(p.del_mes, 0) as monto
    from debidas d left join pagos p on p.tipo = d.tipo and p.linea = d.id
  )
  select t.tipo,
    coalesce((select sum(p.del_periodo) from pagos p where p.tipo = t.tipo), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- Lines that have ended and still lack a payment, of the months in which payments are written down.
create or replace function public.terminadas_por_pagar(p_branch uuid) returns setof uuid language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return query select distinct l.id
  from generate_series(0, 2) n
  cross join lateral (select (date_trunc('month', privado.hoy(privado.empresa(), p_branch)) - n * interval '1 month')::date as mes) m
  cross join lateral privado.gastos_recurrentes(p_branch, m.mes, (m.mes + interval '1 month')::date - 1) r
  cross join lateral jsonb_array_elements(r.pendientes) p
  join (select n.id from public.payroll n where n.branch_id = p_branch and not n.is_active
    union all select f.id from public.fixed_expenses f where f.branch_id = p_branch and not f.is_active) l
    on l.id = (p ->> 'linea')::uuid;
end $$;

-- What a branch earned in a period. Without a beginning it starts with the first expense that was written down.
create or replace function privado.resultados(sucursal uuid, p_desde date, hasta date) returns jsonb language plpgsql stable
set search_path = ''
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  primer_gasto date := (select min(g.expense_date) from public.expenses g where g.branch_id = sucursal);
  desde date := coalesce(p_desde, least(primer_gasto, hasta), hasta);
  dias record;
  venta record;
  gastos record;
  recurrentes record;
  nomina record;
  fijos record;
  bodega numeric;
  terminal numeric;
  centrales numeric := privado.costos_centrales(empresa, sucursal, desde, hasta);
  cortes bigint;
begin
  select * into dias from privado.periodo(array[sucursal], desde, hasta);
  select coalesce(sum(v.venta) filter (where v.hora is not null), 0) as total,
    coalesce(sum(v.propinas) filter (where v.hora is not null), 0) as propinas, count(distinct v.hora::date) as dias,
    coalesce(sum(v.sueltos) filter (where v.hora is not null), 0) + (
      select coalesce(sum(m.cuentas), 0) from privado.cuentas_de_mesas(array[sucursal], desde, hasta) m where m.pagado) as cuentas,
    coalesce(privado.comision_en_linea(empresa, sum(v.venta + v.propinas) filter (where v.metodo = 'tarjeta_web'),
      sum(v.pedidos) filter (where v.metodo = 'tarjeta_web')), 0) as comision
  into venta from privado.sumar_pedidos(array[sucursal], desde, hasta) v where v.pagado is not false;

  select coalesce(sum(c.monto) filter (where c.clave = 'insumos'), 0) as insumos,
    coalesce(sum(c.monto) filter (where c.clave <> 'insumos'), 0) as otros,
    coalesce(jsonb_object_agg(c.clave, c.monto) filter (where c.clave <> 'insumos'), '{}') as por_categoria
  into gastos from (
    select case when g.category = 'ingredients' then 'insumos' when g.category = 'repairs' then 'maintenance'
        when g.category in ('supplies', 'services', 'transport', 'maintenance', 'marketing') then g.category
        else 'other' end as clave, sum(g.amount) as monto
    from public.expenses g where g.branch_id = sucursal and g.expense_date between desde and hasta group by 1
  ) c;
  bodega = (
    select coalesce(sum(round(i.cantidad_recibida * i.costo_unitario, 2)), 0)
    from public.traspasos t join public.traspaso_items i on i.traspaso_id = t.id
    where t.branch_id = sucursal and t.estado = 'recibido' and t.recibido_at >= dias.abre and t.recibido_at < dias.cierra);
  for recurrentes in select * from privado.gastos_recurrentes(sucursal, desde, hasta) loop
    if recurrentes.tipo = 'nomina' then nomina = recurrentes; else fijos = recurrentes; end if;
  end loop;

  terminal = (privado.de_terminales(sucursal, dias.abre, dias.cierra)).comision;
  cortes = (
    select count(*) from public.cash_register_sessions s
    where s.branch_id = sucursal and s.closed_at >= dias.abre and s.closed_at < dias.cierra and s.discrepancy <> 0);

  return jsonb_build_object(
    'desde', desde, 'hasta', hasta, 'dias', greatest(hasta - desde + 1, 0), 'primer_gasto', primer_gasto,
    'venta', venta.total, 'cuentas', venta.cuentas, 'propinas', venta.propinas,
    'insumos_gastos', gastos.insumos, 'insumos_bodega', bodega, 'costo_insumos', gastos.insumos + bodega,
    'utilidad_bruta', venta.total - gastos.insumos - bodega,
    'nomina', nomina.pagado, 'nomina_proporcional', nomina.proporcional, 'nomina_pendiente', nomina.pendiente,
    'fijos', fijos.pagado, 'fijos_proporcional', fijos.proporcional, 'fijos_pendiente', fijos.pendiente,
    'fijos_pendientes', (select coalesce(jsonb_agg(p - 'linea'), '[]') from jsonb_array_elements(fijos.pendientes) p),
    'otros_gastos', gastos.por_categoria, 'otros_gastos_total', gastos.otros,
    'comision_terminal', terminal, 'comision_stripe', venta.comision, 'costos_centrales', centrales,
    'utilidad_neta', venta.total - gastos.insumos - bodega - nomina.pagado - fijos.pagado - gastos.otros - terminal
      - venta.comision - centrales,
    'confiabilidad', jsonb_build_object(
      'dias_con_gastos', (select count(distinct g.expense_date) from public.expenses g
        where g.branch_id = sucursal and g.expense_date between desde and hasta),
      'dias_con_venta', venta.dias, 'cortes_con_diferencia', cortes));
end $$;

create or replace function public.resultados_periodo(p_branch uuid, p_desde date default null, p_hasta date default null) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return privado.resultados(p_branch, p_desde, coalesce(p_hasta, privado.hoy(privado.empresa(), p_branch)));
end $$;

-- All that partners see of a month: its results, where its sales came from, and what money came in and went out. Sources
-- and channels are named as people read them. Whoever changes what a field means counts "version" up, for closed months
-- keep this record as it was.
create or replace function privado.datos_del_mes(sucursal uuid, mes date) returns jsonb language sql stable set search_path = ''
as $$
  with r as materialized (select privado.resultados(sucursal, mes, m.fin) as datos, m.fin
    from (select (mes + interval '1 month')::date - 1 as fin) m),
  ventas as materialized (select v.* from r, privado.sumar_pedidos(array[sucursal], mes, r.fin) v)
  select r.datos || jsonb_build_object(
    'version', 1,
    'canales', (
      select coalesce(jsonb_object_agg(c.nombre, c.venta), '{}') from (
        select case v.canal when 'telefono' then 'teléfono' when 'web' then 'sitio web' else v.canal end as nombre,
          sum(v.venta) as venta
        from ventas v where v.pagado and v.canal is not null group by 1) c),
    'flujo', jsonb_build_object(
      'entradas', (
        select coalesce(jsonb_object_agg(e.nombre, e.monto), '{}') from (
          select case v.metodo when 'efectivo' then 'efectivo' when 'tarjeta' then 'tarjeta' when 'tarjeta_web' then 'pagos en línea'
              when 'transferencia' then 'transferencias' when 'app' then 'aplicaciones' else 'otros pagos' end as nombre,
            sum(v.venta) as monto
          from ventas v where v.metodo is not null group by 1
          union all
          select 'otros ingresos', sum(i.amount) from public.additional_income i
          where i.branch_id = sucursal and i.income_date between mes and r.fin having count(*) > 0) e),
      -- What was bought on credit goes out on the day on which it is paid.
      'salidas', jsonb_build_object(
        'gastos', (select coalesce(sum(g.amount), 0) from public.expenses g where g.branch_id = sucursal
          and case when g.por_pagar_a is null then g.expense_date else g.pagado_en end between mes and r.fin),
        'nómina', r.datos -> 'nomina',
        'gastos fijos', r.datos -> 'fijos'),
      'comisiones', (r.datos ->> 'comision_terminal')::numeric + (r.datos ->> 'comision_stripe')::numeric,
      'repartos', (select coalesce(sum(i.monto), 0) from public.inversion_repartos i
        where i.branch_id = sucursal and i.fecha between mes and r.fin)))
  from r
$$;

-- Closes a month, or opens it again. What is closed already stays as it was frozen: a correction needs both steps, and a
-- distribution of profits closes its month without asking. What partners were shown is kept when it is opened.
create or replace function public.cerrar_mes_sucursal(p_branch uuid, p_mes date, p_cerrar boolean) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  inicio date := date_trunc('month', p_mes);
begin
  perform privado.exigir(p_branch, 'admin');
  if not p_cerrar then
    with abierto as (delete from public.cierres_mes c where c.branch_id = p_branch and c.mes = inicio returning c.*)
    insert into privado.cierres_reabiertos (company_id, branch_id, mes, datos, cerrado_at)
    select a.company_id, a.branch_id, a.mes, a.datos, a.cerrado_at from abierto a;
  elsif inicio + interval '1 month' > privado.hoy(privado.empresa(), p_branch) then
    raise exception 'El mes todavía no termina';
  elsif not exists (select from public.cierres_mes c where c.branch_id = p_branch and c.mes = inicio) then
    insert into public.cierres_mes (branch_id, mes, datos)
    values (p_branch, inicio, privado.datos_del_mes(p_branch, inicio)) on conflict do nothing;
  end if;
end $$;

-- By how much the books differ today from what a month was closed with: a till may send its last sales days later. Null
-- where nothing has changed.
create or replace function privado.cambio_desde_cierre(cerrado jsonb, hoy jsonb) returns jsonb language sql immutable
set search_path = ''
as $$
  select jsonb_build_object('venta', c.venta, 'utilidad_neta', c.utilidad) from (
    select (hoy ->> 'venta')::numeric - (cerrado ->> 'venta')::numeric as venta,
      (hoy ->> 'utilidad_neta')::numeric - (cerrado ->> 'utilidad_neta')::numeric as utilidad) c
  where c.venta <> 0 or c.utilidad <> 0
$$;

-- The closed months of a branch, and those that were opened again with what they had been closed with. Whoever closes
-- months looks a year back: what has changed since is told of those alone.
create or replace function public.cierres_de_sucursal(p_branch uuid) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  hace_un_ano date := privado.hoy(privado.empresa(), p_branch) - interval '13 months';
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return jsonb_build_object(
    'cerrados', (
      select coalesce(jsonb_agg(jsonb_build_object('mes', c.mes, 'cerrado_at', c.cerrado_at,
        'utilidad_neta', c.datos -> 'utilidad_neta',
        'cambio', case when c.mes > hace_un_ano then privado.cambio_desde_cierre(c.datos,
          privado.resultados(p_branch, c.mes, (c.mes + interval '1 month')::date - 1)) end) order by c.mes desc), '[]')
      from public.cierres_mes c where c.branch_id = p_branch),
    'reabiertos', (
      select coalesce(jsonb_agg(jsonb_build_object('mes', r.mes, 'cerrado_at', r.cerrado_at, 'reabierto_at', r.reabierto_at,
        'utilidad_neta', r.datos -> 'utilidad_neta') order by r.reabierto_at desc), '[]')
      from privado.cierres_reabiertos r where r.branch_id = p_branch));
end $$;

-- A distribution is registered with the profit that its month has at that moment, and closes a month that is over with the
-- same figures: an expense that somebody writes down meanwhile would leave the partners with more than was earned. It runs
-- after the write, when the policies have refused everybody else.
create or replace function privado.cerrar_al_repartir() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cifras jsonb;
begin
  select c.datos into cifras from public.cierres_mes c where c.branch_id = new.branch_id and c.mes = new.mes;
  if not found then
    cifras = privado.datos_del_mes(new.branch_id, new.mes);
    if new.mes + interval '1 month' <= privado.hoy(new.company_id, new.branch_id) then
      insert into public.cierres_mes (branch_id, mes, datos) values (new.branch_id, new.mes, cifras) on conflict do nothing;
    end if;
  end if;
  if (new.datos ->> 'ganancia')::numeric <> (cifras ->> 'utilidad_neta')::numeric then
    raise exception 'La ganancia del mes cambió mientras tenías abierto el reparto. Revísalo y regístralo otra vez.';
  end if;
  return null;
end $$;

create trigger cerrar_al_repartir after insert on public.repartos_mes for each row when (new.datos ? 'ganancia')
  execute function privado.cerrar_al_repartir();

-- A customer's first address is where he is found; which one takes its place, he or the administration says. Else whoever
-- takes orders by phone would have the next one brought to himself. By its name it comes before the trigger below.
create or replace function privado.conservar_direccion_principal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  new.is_default = not exists (select from public.customer_addresses a
    where a.customer_id = new.customer_id and a.company_id = new.company_id and a.is_default);
  return new;
end $$;

create trigger conservar_direccion_principal before insert on public.customer_addresses for each row
  when (new.is_default and current_user = 'authenticated') execute function privado.conservar_direccion_principal();

create or replace function privado.dejar_una_direccion_principal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  update public.customer_addresses set is_default = false
    where customer_id = new.customer_id and company_id = new.company_id and is_default and id <> new.id;
  return new;
end $$;

create trigger dejar_una_direccion_principal before insert or update of is_default on public.customer_addresses
  for each row when (new.is_default) execute function privado.dejar_una_direccion_principal();

-- Whom a till's order is for. Who had his first one brought without network was found by nobody, and is noted with his address
-- now: the next time his number is enough.
create or replace function privado.cliente_del_pedido(empresa uuid, datos jsonb, a_domicilio boolean) returns uuid language plpgsql
set search_path = ''
as $$
declare
  numero text;
  partes text[] := string_to_array(privado.recortar(datos ->> 'direccion'), ' · ');
  cliente uuid;
begin
  if coalesce(datos ->> 'id', '') <> '' then
    return (select k.id from public.customers k where k.id = (datos ->> 'id')::uuid and k.company_id = empresa);
  end if;
  numero = privado.telefono_nacional(empresa, datos ->> 'telefono');
  if not (a_domicilio and privado.es_telefono(empresa, numero) and btrim(datos ->> 'nombre') <> '' and btrim(partes[1]) <> '') is true then
    return null;
  end if;
  perform privado.apartar_telefono(empresa, numero);
  cliente = privado.cliente_de_telefono(empresa, numero);
  if cliente is null then
    insert into public.customers (company_id, name, phone, source)
    values (empresa, privado.recortar(datos ->> 'nombre', 200), numero, 'delivery') returning id into cliente;
  end if;
  if not exists (select from public.customer_addresses a
    where a.customer_id = cliente and privado.para_buscar(a.address) = privado.para_buscar(partes[1]))
  then
    insert into public.customer_addresses (company_id, customer_id, address, cross_streets, notes, is_default)
    values (empresa, cliente, partes[1], substring(partes[2] from '^Entre (.*)'),
      nullif(array_to_string(partes[case when partes[2] ~ '^Entre ' then 3 else 2 end:], ' · '), ''),
      not exists (select from public.customer_addresses a where a.customer_id = cliente));
  end if;
  return cliente;
end $$;

-- The restaurant may correct a customer's number; whether he has the new one is for him to prove.
create or replace function privado.telefono_sin_probar() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.telefono_verificado = false;
  return new;
end $$;

create trigger telefono_sin_probar before update of phone on public.customers
  for each row when (new.phone <> old.phone) execute function privado.telefono_sin_probar();

-- The code that allows balance to be used goes to this number.
create or replace function privado.avisar_de_otro_telefono() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  saldo numeric := (select sum(v.monto) from public.club_movimientos v where v.customer_id = new.id);
begin
  if saldo > 0 and not privado.tiene_rol('admin') and privado.sucursales() <> '{}' then
    perform privado.avisar_del_club((privado.sucursales())[1], jsonb_build_object('customer_id', new.id),
      format('Cambió el celular de %s de %s a %s, con %s de saldo', new.name, old.phone, new.phone,
        privado.con_moneda(new.company_id, saldo)));
  end if;
  return null;
end $$;

create trigger avisar_de_otro_telefono after update of phone on public.customers
  for each row when (new.phone <> old.phone and current_user = 'authenticated') execute function privado.avisar_de_otro_telefono();

-- Whoever waits for an order would lose sight of it, and one that is being paid would come without its customer.
create or replace function privado.con_pedido_en_curso() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.orders o where o.customer_id = old.id and o.status not in ('pagado', 'cancelado'))
    or exists (select from public.pagos_web w where w.customer_id = old.id and w.pagado_at is null and w.vence_at > now())
  then
    raise exception '% tiene un pedido en curso. Espera a que termine.', old.name using hint = 'pedido_en_curso';
  end if;
  return old;
end $$;

create trigger con_pedido_en_curso before delete on public.customers
  for each row execute function privado.con_pedido_en_curso();

-- Whoever wants no promotions and is deleted from the book comes back with his account, which knows what he said when he signed up.
create or replace function privado.recordar_negativa() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update auth.users u set raw_user_meta_data = coalesce(u.raw_user_meta_data, '{}') || '{"acepta_promos": false}'
  where u.id = old.user_id;
  return old;
end $$;

create trigger recordar_negativa after delete on public.customers for each row
  when (old.user_id is not null and not old.acepta_promos) execute function privado.recordar_negativa();

-- The club's rules are changed and never created by the settings screen.
create or replace function privado.crear_reglas_del_club() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into public.club_config (company_id) values (new.id);
  return new;
end $$;

create trigger crear_reglas_del_club after insert on public.companies
  for each row execute function privado.crear_reglas_del_club();

create policy ventas_lee on public.customers for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));

create policy ventas_crea on public.customers for insert to authenticated
  with check (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));

create policy administracion_cambia on public.customers for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_borra on public.customers for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy ventas_lee on public.customer_addresses for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));

create policy ventas_crea on public.customer_addresses for insert to authenticated
  with check (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));

create policy administracion_cambia on public.customer_addresses for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_borra on public.customer_addresses for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- The restaurant whose public data the request may read: the one it names, unless its account has ended.
create or replace function privado.empresa_publica() returns uuid language sql stable security definer set search_path = ''
as $$ select id from public.companies where id = privado.empresa_nombrada() and status <> 'cancelled' $$;

create policy publico_lee on public.club_config for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));

create policy personal_lee on public.club_config for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_lee on public.club_movimientos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy propio_lee on public.device_tokens for select to authenticated
  using (user_id = (select auth.uid()));

create policy administracion_lee on public.device_tokens for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy propio_borra on public.device_tokens for delete to authenticated
  using (user_id = (select auth.uid()));

create policy administracion_lee on public.push_campaigns for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.coverage_misses for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- These customers, or the first ones with this in their name or number, or all: each with the addresses and with what was
-- paid for in any branch.
create or replace function public.libro_de_clientes(p_clientes uuid[] default null, p_busca text default null)
returns table (id uuid, name text, phone text, email text, notes text, user_id uuid, source text,
  acepta_promos boolean, created_at timestamptz, addresses json, pedidos integer, gastado numeric, ultimo timestamptz)
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return query
    select k.id, k.name, k.phone, k.email, k.notes, k.user_id, k.source, k.acepta_promos, k.created_at,
      coalesce(d.lista, '[]'), coalesce(c.pedidos, 0), coalesce(c.gastado, 0), c.ultimo
    from public.customers k
    left join lateral (
      select json_agg(json_build_object('id', a.id, 'address', a.address, 'cross_streets', a.cross_streets,
        'notes', a.notes, 'is_default', a.is_default) order by a.is_default desc, a.id) as lista
      from public.customer_addresses a where a.company_id = k.company_id and a.customer_id = k.id
    ) d on true
    left join lateral (
      select count(*)::integer as pedidos, sum(o.total - o.discount_amount) as gastado, max(o.created_at) as ultimo
      from public.orders o where o.customer_id = k.id and o.status = 'pagado'
    ) c on true
    where k.company_id = privado.empresa() and (p_clientes is null or k.id = any (p_clientes))
      and (p_busca is null or strpos(k.phone, p_busca) > 0 or strpos(lower(k.name), lower(p_busca)) > 0)
    order by k.name, k.id limit case when p_busca is not null then 50 end;
end $$;

-- The restaurant's own domain at which its site was found to open: one that it has lost leads to a stranger.
create or replace function privado.dominio_abierto(empresa uuid) returns text language sql stable set search_path = ''
as $$
  select d.host from public.company_domains d
  where d.company_id = empresa and d.verified_at is not null and d.estado = 'activo'
  order by d.principal desc, d.host limit 1
$$;

-- The domain under which restaurants have their addresses: a deployment's own before the one that every project begins
-- with, and localhost on a machine that has none.
create or replace function privado.dominio_principal() returns text language sql stable set search_path = ''
as $$
  select d.dominio from privado.dominios_plataforma d
  order by d.dominio = 'localhost', d.dominio = 'tavrix.mx', d.dominio limit 1
$$;

-- The bare name in a host key, without port or final dot; null for anything that is no host.
create or replace function privado.nombre_de_host(clave text) returns text language sql immutable set search_path = ''
as $$ select substring(lower(btrim(clave)) from '^([a-z0-9-]+(?:\.[a-z0-9-]+)*)\.?(?::\d+)?$') $$;

-- The restaurant at a host of the platform, at its own verified domain, or with that slug.
create or replace function privado.empresa_de_host(clave text) returns uuid language sql stable security definer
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

-- Where links to the restaurant's site begin: at the address of the page that asked, if that is the restaurant's own.
create or replace function privado.sitio_publico(empresa uuid, origen text) returns text language sql stable set search_path = ''
as $$
  select case
    when privado.empresa_de_host(substring(origen from '^https?://([^/@\s]+)$')) = empresa then origen
    else 'https://' || coalesce(
      privado.dominio_abierto(empresa),
      (select c.slug || '.' || privado.dominio_principal() from public.companies c where c.id = empresa)) end
$$;

-- What a mail with promotions needs to know of the restaurant; refuses a customer who is not to get one.
create or replace function public.carta_de_promocion(p_customer uuid, p_correo text, p_origen text) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  reparo text := (select privado.reparo_al_nombre(c.name) from public.companies c where c.id = empresa);
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  perform privado.exigir_vigente(empresa);
  if reparo is not null then
    raise exception '%', reparo;
  end if;
  if not exists (select from public.customers k
    where k.id = p_customer and privado.mismo_correo(k.email) = privado.mismo_correo(p_correo)) then
    raise exception 'Ese cliente ya tiene otro correo';
  end if;
  if exists (select from public.customers k where k.company_id = empresa and not k.acepta_promos
    and privado.mismo_correo(k.email) = privado.mismo_correo(p_correo)) then
    raise exception 'Ese cliente ya no quiere promociones';
  end if;
  return (select jsonb_build_object('empresa', c.id, 'nombre', c.name, 'marca', c.branding, 'contacto', c.contact,
    'sitio', privado.sitio_publico(c.id, p_origen)) from public.companies c where c.id = empresa);
end $$;

-- Whether a mass mail has still to go to this address. The platform's own account with the mail service is shared by all
-- restaurants, so none of them may use it up; and anybody can sign up a restaurant, write strangers into its book and have
-- us send them what he likes. So new ones send little, each and all together, unless it is by an account of their own
-- (`p_cuenta_propia`).
create or replace function public.correo_por_mandar(p_company uuid, p_envio uuid, p_correo text, p_cuenta_propia boolean)
returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from privado.correos_masivos m
    where m.envio = p_envio and m.correo = privado.mismo_correo(p_correo)) then
    return false;
  end if;
  if not privado.contar_intento('correo masivo ' || p_company, 100000, interval '1 day') then
    raise exception 'Ya se mandaron demasiados correos hoy. Sigue mañana.' using hint = 'sin_cupo';
  end if;
  if not p_cuenta_propia and privado.es_nueva(p_company)
    and not (privado.contar_intento('correo de nuevo ' || p_company, 200, interval '1 day')
      and privado.cabe_de_nueva('correo', p_company, 10, 5000))
  then
    raise exception 'Tu restaurante es nuevo y por hoy ya no puede mandar más correos desde Tavrix. Sigue mañana, o conecta tu propia cuenta de correo en Integraciones.'
      using hint = 'sin_cupo';
  end if;
  return true;
end $$;

create or replace function public.correo_mandado(p_envio uuid, p_correo text) returns void language plpgsql security definer
set search_path = ''
as $$
begin
  -- A mail that was left halfway is taken up again within a day.
  delete from privado.correos_masivos where ctid in (
    select m.ctid from privado.correos_masivos m where m.created_at < now() - interval '3 days'
    order by m.created_at limit 5 for update skip locked);
  insert into privado.correos_masivos (envio, correo) values (p_envio, privado.mismo_correo(p_correo))
  on conflict do nothing;
end $$;

-- The restaurant whose customers the caller may send a notice to; of one branch only if it is the restaurant's.
create or replace function public.push_permitir(p_branch uuid) returns uuid language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  perform privado.exigir_vigente(privado.empresa());
  if p_branch is not null and not exists (
    select from public.branches b where b.id = p_branch and b.company_id = privado.empresa()) then
    raise exception 'Esa sucursal ya no existe';
  end if;
  return privado.empresa();
end $$;

-- The next phones that a campaign has to reach, after those that it has reached.
create or replace function public.push_siguientes(p_company uuid, p_campaign uuid, p_branch uuid, p_cuantos integer) returns jsonb
language plpgsql stable set search_path = ''
as $$
declare
  campana public.push_campaigns := (
    select c from public.push_campaigns c where c.id = p_campaign and c.company_id = p_company);
begin
  return jsonb_build_object('desde', coalesce(campana.avance, ''), 'tokens', (
    select coalesce(jsonb_agg(t.token), '[]') from (
      select d.token from public.device_tokens d left join public.customers k on k.id = d.customer_id
      where d.company_id = p_company and d.enabled and d.token > coalesce(campana.avance, '')
        and (p_branch is null or d.branch_id = p_branch) and k.acepta_promos is distinct from false
      order by d.token limit p_cuantos
    ) t));
end $$;

-- Notes how far a campaign has come, and gives how many phones it has reached. Of two callers who sent to the same phones,
-- one counts. Phones that no longer have the restaurant's app are forgotten.
create or replace function public.push_avanzar(p_company uuid, p_campaign uuid, p_title text, p_body text, p_branch uuid,
  p_desde text, p_hasta text, p_enviados integer, p_muertos text[]) returns integer language plpgsql
set search_path = ''
as $$
begin
  delete from public.device_tokens d where d.company_id = p_company and d.token = any (p_muertos);
  insert into public.push_campaigns as c (id, company_id, title, body, target, branch_id, avance, sent_count)
  values (p_campaign, p_company, p_title, p_body, case when p_branch is null then 'all' else 'branch' end, p_branch,
    p_hasta, p_enviados)
  on conflict (id) do update set avance = p_hasta, sent_count = c.sent_count + p_enviados
    where c.company_id = p_company and c.avance = p_desde;
  return (select c.sent_count from public.push_campaigns c where c.id = p_campaign and c.company_id = p_company);
end $$;

-- The address of an account that has given its own back.
create or replace function privado.sin_correo(cuenta uuid) returns text language sql immutable set search_path = ''
as $$ select cuenta || '@sin-correo.invalid' $$;

-- Whether nobody opens a customer's account: he has none, or a restaurant has dismissed him, where he worked with it. His next
-- account gets what he has here by his number.
create or replace function privado.sin_cuenta(cliente public.customers) returns boolean language sql stable set search_path = ''
as $$
  select cliente.user_id is null
    or exists (select from auth.users a where a.id = cliente.user_id and a.email = privado.sin_correo(a.id))
$$;

-- Whether a customer of the book, who has no account, has been seen of late. Numbers are given out again: what somebody left
-- before that, with the address where he lives, is not for whoever has his number today.
create or replace function privado.visto_hace_poco(cliente public.customers) returns boolean language sql stable set search_path = ''
as $$
  select greatest(cliente.created_at,
    (select max(o.created_at) from public.orders o where o.customer_id = cliente.id),
    (select max(v.created_at) from public.club_movimientos v where v.customer_id = cliente.id and v.tipo <> 'vence'))
    > now() - interval '90 days'
$$;

-- Gives a customer the number that he has proven to have, with all that the restaurant has known under it of late: the
-- purchases and the balance of the till, and what he ordered as a guest. Whoever knows him gives him the rest as well.
create or replace function privado.reunir_por_telefono(cliente uuid, empresa uuid, celular text, conocido boolean default false) returns void language plpgsql
set search_path = ''
as $$
declare
  anteriores uuid[];
  pedidos uuid[];
begin
  -- A till locks the orders first too, and then the number.
  pedidos = array(select o.id from (
    select x.id from public.orders x where x.id in (
      select o.id from public.customers k join public.orders o on o.customer_id = k.id
      where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k)
        and (conocido or privado.visto_hace_poco(k))
      union all
      select o.id from public.orders o
      where o.company_id = empresa and o.created_at > now() - interval '90 days' and o.source = 'web'
        and o.customer_id is null and privado.numero_buscado(o.customer_phone) = celular)
    order by x.id for no key update) o);
  perform privado.apartar_telefono(empresa, celular);
  anteriores = array(select k.id from public.customers k
    where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k) and k.id <> cliente
      and (conocido or privado.visto_hace_poco(k))
    order by k.created_at, k.id for update);
  perform from public.club_miembros m where m.customer_id = any (anteriores || cliente) order by m.customer_id for update;

  -- Numbers are given out again: whoever had this one before has to prove it anew.
  update public.customers k set telefono_verificado = false
  where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.telefono_verificado and k.id <> cliente;
  update public.customers k
  set phone = celular, cumple = coalesce(k.cumple, v.cumple),
    notes = privado.recortar(concat_ws(' · ', k.notes, v.notas)), created_at = least(k.created_at, v.desde),
    -- Whoever wanted no promotions at the till goes on getting none, unless he has said otherwise as he signed up just now.
    acepta_promos = case when v.se_nego and k.cuenta_desde is distinct from now() then false else k.acepta_promos end
  from (select max(x.cumple) as cumple, string_agg(x.notes, ' · ') as notas, min(x.created_at) as desde,
      bool_or(not x.acepta_promos) as se_nego
    from public.customers x where x.id = any (anteriores)) v
  where k.id = cliente;
  -- By itself, since a number that changes counts as unproven.
  update public.customers k set telefono_verificado = true where k.id = cliente;

  -- Only now may the orders be his.
  update public.orders o set customer_id = cliente where o.id = any (pedidos);
  update public.customer_addresses a set customer_id = cliente, is_default = false where a.customer_id = any (anteriores);
  update public.club_movimientos v set customer_id = cliente where v.customer_id = any (anteriores);
  update public.pagos_web w set customer_id = cliente where w.customer_id = any (anteriores);
  update public.club_miembros m set customer_id = cliente
  where not exists (select from public.club_miembros x where x.customer_id = cliente) and m.customer_id = (
    select x.customer_id from public.club_miembros x where x.customer_id = any (anteriores)
    order by x.created_at, x.customer_id limit 1);
  delete from public.customers k where k.id = any (anteriores);
end $$;

-- The customer that an account is in this restaurant. Signing up names no restaurant, so the customer is made by the first
-- thing that the account does there. The proof of the number counts when the account was made while it was good: the mail
-- that opens the account may be read days later.
create or replace function privado.cliente_del_sitio(empresa uuid, usuario uuid) returns public.customers language plpgsql
set search_path = ''
as $$
declare
  cliente public.customers;
  cuenta record;
begin
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  if found then
    return cliente;
  end if;
  select u.email, u.created_at, u.raw_user_meta_data as datos,
    privado.telefono_nacional(empresa, u.raw_user_meta_data ->> 'phone') as celular
  into cuenta from auth.users u where u.id = usuario;
  case
    when not found or not exists (select from public.companies e where e.id = empresa and e.status <> 'cancelled') then
      raise exception 'Inicia sesión para continuar';
    -- Whoever works elsewhere orders here like everybody.
    when exists (select from public.user_roles r where r.user_id = usuario and r.company_id = empresa)
      or exists (select from public.pantallas_cocina k where k.user_id = usuario)
    then
      raise exception 'Entraste con tu cuenta de personal: para esto usa una cuenta de cliente';
    else null;
  end case;

  insert into public.customers (company_id, user_id, name, phone, email, source, acepta_promos, cuenta_desde)
  values (empresa, usuario, coalesce(privado.recortar(cuenta.datos ->> 'full_name', 80), 'Cliente'),
    case when privado.es_telefono(empresa, cuenta.celular) then cuenta.celular else '' end,
    left(cuenta.email, 200), 'web',
    case cuenta.datos ->> 'acepta_promos' when 'true' then true when 'false' then false end, now())
  on conflict (company_id, user_id) do nothing;
  if found and exists (select from privado.telefonos_probados t
    where t.token = md5(cuenta.datos ->> 'phone_token') and t.company_id = empresa and t.telefono = cuenta.celular
      and t.usado_at is null
      and cuenta.created_at between t.created_at and t.vence_at)
  then
    perform privado.reunir_por_telefono(k.id, empresa, cuenta.celular)
    from public.customers k where k.company_id = empresa and k.user_id = usuario;
  end if;
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  return cliente;
end $$;

-- All that the site's pages know of a customer.
create or replace function public.cliente_ficha(p_company uuid, p_usuario uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  club jsonb := privado.club_ficha(p_company, cliente.id, privado.hoy(p_company));
  -- What a card payment holds that he has begun is his until he pays: the next order ends it first.
  apartado numeric := (select sum(w.saldo) from public.pagos_web w
    where w.customer_id = cliente.id and w.pagado_at is null and w.vence_at > now());
begin
  if apartado > 0 then
    club = club || jsonb_build_object('saldo', (club ->> 'saldo')::numeric + apartado, 'puede_usar', (club ->> 'activo')::boolean
      and (club ->> 'saldo')::numeric + apartado >= (club ->> 'minimo_uso')::numeric);
  end if;
  return jsonb_build_object(
    'customer', jsonb_build_object('id', cliente.id, 'name', cliente.name, 'email', cliente.email,
      'phone', nullif(cliente.phone, ''), 'telefono_verificado', cliente.telefono_verificado,
      'puede_verificar', privado.verifica_telefonos(p_company), 'preferred_payment', cliente.preferred_payment,
      'acepta_promos', cliente.acepta_promos),
    'points', club -> 'saldo',
    'club', club,
    'addresses', (
      select coalesce(jsonb_agg(to_jsonb(a) - '{company_id,customer_id}'::text[] order by a.is_default desc, a.address, a.id),
        '[]')
      from public.customer_addresses a where a.customer_id = cliente.id));
end $$;

-- What somebody says of promotions counts for all records of the book that are his: those with his address, and those without
-- any under the number that he has proven. One refusal would else keep from him what he wants again, or another record bring
-- him what he refused.
create or replace function privado.fijar_promos(cliente public.customers, acepta boolean) returns void language sql
set search_path = ''
as $$
  update public.customers k set acepta_promos = acepta
  where k.company_id = cliente.company_id and k.acepta_promos is distinct from acepta and (k.id = cliente.id
    or (not acepta or not k.acepta_promos) and (privado.mismo_correo(k.email) = nullif(privado.mismo_correo(cliente.email), '')
      or cliente.telefono_verificado and coalesce(k.email, '') = ''
        and privado.numero_buscado(k.phone) = privado.numero_buscado(cliente.phone)))
$$;

-- Changes what customers decide themselves; what is not named stays.
create or replace function public.cliente_cambiar(p_company uuid, p_usuario uuid, p_cambios jsonb) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if p_cambios ? 'preferred_payment'
    and (p_cambios ->> 'preferred_payment' in ('efectivo', 'transferencia', 'tarjeta')) is not true
  then
    raise exception 'Elige una forma de pago';
  end if;
  update public.customers k set preferred_payment = p_cambios ->> 'preferred_payment'
  where k.id = cliente.id and p_cambios ? 'preferred_payment';
  if p_cambios ->> 'acepta_promos' is not null then
    perform privado.fijar_promos(cliente, (p_cambios ->> 'acepta_promos')::boolean);
  end if;
end $$;

-- Adds an address, changes the one named, or without p_direccion deletes it.
create or replace function public.cliente_direccion(p_company uuid, p_usuario uuid, p_id uuid, p_direccion jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  nueva public.customer_addresses := jsonb_populate_record(null::public.customer_addresses,
    p_direccion - '{id,company_id,customer_id}'::text[]);
  cambiada uuid := p_id;
begin
  if p_direccion is null then
    delete from public.customer_addresses a where a.id = p_id and a.customer_id = cliente.id;
    return '{}';
  end if;
  nueva.address = privado.recortar(nueva.address);
  if nueva.address is null then
    raise exception 'Escribe la dirección';
  end if;
  perform from public.customers k where k.id = cliente.id for no key update;
  if p_id is null then
    -- The checkout saves the address of an order that may be sent twice.
    cambiada = (select a.id from public.customer_addresses a
      where a.customer_id = cliente.id and a.address = nueva.address
        and coalesce(a.notes, '') = coalesce(privado.recortar(nueva.notes), '') limit 1);
    if 50 <= (select count(*) from public.customer_addresses a where a.customer_id = cliente.id) then
      raise exception 'Ya tienes muchas direcciones guardadas: elimina alguna';
    end if;
  end if;
  if cambiada is null then
    insert into public.customer_addresses (company_id, customer_id, address) values (p_company, cliente.id, nueva.address)
    returning id into cambiada;
  end if;
  -- Added once more, an address keeps its pin, its streets and being the usual one: the checkout knows none of them.
  update public.customer_addresses a
  set address = nueva.address, notes = privado.recortar(nueva.notes),
    cross_streets = coalesce(privado.recortar(nueva.cross_streets), case when p_id is null then a.cross_streets end),
    is_default = coalesce(nueva.is_default, false) or p_id is null and a.is_default,
    latitude = coalesce(nueva.latitude, case when p_id is null then a.latitude end),
    longitude = coalesce(nueva.longitude, case when p_id is null then a.longitude end)
  where a.id = cambiada and a.customer_id = cliente.id;
  if not found then
    raise exception 'Esa dirección ya no existe';
  end if;
  return jsonb_build_object('id', cambiada);
end $$;

-- Notes where somebody would have ordered if it were brought there.
create or replace function public.cliente_fuera_de_zona(p_company uuid, p_usuario uuid, p_lat double precision,
  p_lng double precision, p_direccion text, p_total numeric) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if privado.contar_intento('fuera de zona ' || cliente.id, 50, interval '1 day')
    -- Once for the order that he wanted, however often the browser tells of it.
    and not exists (select from public.coverage_misses f where f.customer_id = cliente.id and f.lat = p_lat and f.lng = p_lng
      and f.created_at > now() - interval '1 minute')
  then
    insert into public.coverage_misses (company_id, customer_id, lat, lng, address, total)
    values (p_company, cliente.id, p_lat, p_lng, privado.recortar(p_direccion), greatest(p_total, 0));
  end if;
end $$;

-- No more promotions for somebody who followed the link in one, under none of the names by which the address stands in
-- the book. Gives the name to take leave with.
create or replace function public.cliente_baja(p_company uuid, p_customer uuid) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := (
    select k from public.customers k where k.id = p_customer and k.company_id = p_company);
begin
  perform privado.fijar_promos(cliente, false);
  return cliente.name;
end $$;

create or replace function public.cliente_club_unirme(p_company uuid, p_usuario uuid, p_cumple date) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if not exists (select from public.club_config c where c.company_id = p_company and c.activo) then
    raise exception 'El Club todavía no está abierto';
  end if;
  perform privado.club_agregar(cliente.id, 'web');
  if p_cumple is not null and cliente.cumple is null then
    perform public.cliente_club_cumple(p_company, p_usuario, p_cumple);
  end if;
end $$;

-- A birthday is told once: it is worth double cashback for a week.
create or replace function public.cliente_club_cumple(p_company uuid, p_usuario uuid, p_cumple date) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  -- Somewhere the day has begun already.
  if (p_cumple between date '1900-01-01' and (now() at time zone 'Etc/GMT-14')::date) is not true then
    raise exception 'Revisa la fecha de tu cumpleaños';
  end if;
  update public.customers k set cumple = p_cumple where k.id = cliente.id and k.cumple is null;
  if not found and cliente.cumple is distinct from p_cumple then
    raise exception 'Tu cumpleaños ya está guardado y no se puede cambiar';
  end if;
end $$;

-- The code with which the till may use the balance.
create or replace function public.cliente_club_codigo(p_company uuid, p_usuario uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  case
    when not exists (select from public.club_miembros m join public.club_config c using (company_id)
      where m.customer_id = cliente.id and c.activo) then raise exception 'Todavía no eres miembro del Club';
    when not privado.contar_intento('codigo del club ' || cliente.id, 20, interval '10 minutes') then
      raise exception 'Pediste muchos códigos: espera unos minutos';
    else null;
  end case;
  return jsonb_build_object('codigo', privado.club_nuevo_codigo(cliente.id), 'vence_en_min', 10);
end $$;

-- Whether an order under a customer's name is surely the account's: it was placed there, the till has read its card, or the
-- number has been proven. What people order by phone is found by a number that anybody may type when signing up.
create or replace function privado.es_de_su_cuenta(o public.orders, cliente public.customers) returns boolean language sql immutable
set search_path = ''
as $$
  select cliente.telefono_verificado or o.de_su_cuenta or o.source = 'web' and not starts_with(coalesce(o.solicitud_key, ''), 'pedido-api-')
$$;

-- How far an order is for whoever waits for it; 'pagado' says that he has it. That somebody paid does not: many counters
-- charge first, and drivers bring the money hours later. A delivery ends with its driver's word. What is picked up is handed
-- over by the till, which is seen from its being charged when it was ready; the same is believed of kitchens that never say
-- what is ready. Nobody waits for hours, whatever was forgotten to be said.
create or replace function privado.estado_para_cliente(o public.orders) returns text language plpgsql stable set search_path = ''
as $$
declare
  listo timestamptz;
begin
  if o.status <> 'cancelado' and exists (select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered') then
    return 'pagado';
  elsif o.status <> 'pagado' or o.order_type = 'dine_in' or greatest(o.paid_at, o.promised_at) < now() - interval '3 hours' then
    return o.status;
  end if;
  listo = privado.listo_en(o.id);
  return case
    when o.order_type = 'pickup' and (listo <= o.paid_at or listo is null and not privado.cocina_termina(o.branch_id)) then 'pagado'
    when listo is null then 'preparando'
    else 'preparado' end;
end $$;

-- What somebody still has to pay when he gets his food: the driver asks for as much (cobroEnPuerta). Cash may be booked as
-- the driver leaves, and be still at the door.
create or replace function privado.por_pagar(o public.orders) returns numeric language sql stable set search_path = ''
as $$
  select case when o.paid_online or o.status = 'cancelado' then 0
    when o.status <> 'pagado' then greatest(o.total - o.discount_amount, 0)
    when o.order_type <> 'delivery' or exists (
      select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered') then 0
    else least(o.total - o.discount_amount, (
      select coalesce(sum(p.monto), 0) from public.order_payments p where p.order_id = o.id and p.metodo = 'efectivo')) end
$$;

-- What the phones of whoever ordered are told when the food is ready, once. Null: it is not, or nobody would hear of it.
create or replace function public.aviso_de_listo(p_order uuid) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  pedido public.orders;
  telefonos jsonb;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.status <> 'cancelado' and o.order_type <> 'dine_in' and privado.estado_para_cliente(o) = 'preparado'
    -- Cooks mark it when they find the time: its driver may be at the door by then.
    and not privado.ya_salio(o.id);
  telefonos = (select jsonb_agg(t.token) from (
    select d.token from public.customers k
    join public.device_tokens d on d.customer_id = k.id and d.company_id = k.company_id and d.enabled
    where k.id = pedido.customer_id and privado.es_de_su_cuenta(pedido, k) order by d.created_at desc limit 5) t);
  if telefonos is null or not privado.contar_intento('aviso de listo ' || p_order, 1, interval '1 day') then
    return null;
  end if;
  return jsonb_build_object('titulo', 'Tu pedido está listo', 'texto', case pedido.order_type
      when 'delivery' then 'Sale hacia ti en cuanto lo tome el repartidor.'
      else 'Pasa por él a ' || (select b.name from public.branches b where b.id = pedido.branch_id) end,
    'ruta', '/pedido/' || p_order, 'clave', 'listo-' || p_order, 'tokens', telefonos);
end $$;

-- Money that goes back to the card, each time one row. The managers have it among their notes until it has gone. Within the
-- first hour they mark the note as seen; later, as it asks them to, they have given the money back themselves.
create view privado.devoluciones as
  select c.id, w.p, w.company_id, w.order_id, w.sesion_pago, (c.payload ->> 'monto')::numeric as monto, c.created_at,
    c.devolucion, coalesce(c.devolucion = 'en_camino', (c.resuelto_at > c.created_at + interval '1 hour') is not true) as pendiente
  from public.pagos_web w
  -- A device's notes carry the name of who sent them.
  join public.conflictos_sync c on c.payload ->> 'sesion_pago' = w.sesion_pago and c.user_id is null
  where c.tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas');

-- What has gone or goes back to the card of an order; null when nothing does.
create or replace function privado.devuelto_de(pedido uuid) returns numeric language sql stable set search_path = ''
as $$
  select sum(d.monto) from privado.devoluciones d where d.order_id = pedido and d.devolucion is distinct from 'fallida'
$$;

-- Whether nobody has told its guest yet that the order will be made, which came when the branch took none any more.
create or replace function privado.por_confirmar(o public.orders) returns boolean language sql stable set search_path = ''
as $$
  select o.paid_online and o.status = 'pendiente' and exists (
    select from public.pagos_web w join public.conflictos_sync c on c.payload ->> 'sesion_pago' = w.sesion_pago and c.user_id is null
    where w.order_id = o.id and c.tipo = 'pago_cerrado' and c.resuelto_at is null)
$$;

create or replace function privado.pedido_para_cliente(o public.orders) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('id', o.id, 'order_number', o.order_number, 'status', privado.estado_para_cliente(o), 'order_type', o.order_type,
    'created_at', o.created_at, 'promised_at', o.promised_at, 'total', o.total, 'discount_amount', o.discount_amount,
    'club_usado', o.club_usado, 'delivery_fee', o.delivery_fee, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'por_confirmar', privado.por_confirmar(o), 'customer_address', o.customer_address,
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', i.product_id, 'product_name', i.product_name,
        'quantity', i.quantity, 'unit_price', i.unit_price, 'subtotal', i.subtotal, 'notes', i.notes) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
$$;

create or replace function public.cliente_pedidos(p_company uuid, p_usuario uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  return (
    select coalesce(jsonb_agg(privado.pedido_para_cliente(o) order by o.created_at desc, o.id), '[]') from (
      select * from public.orders x where x.customer_id = cliente.id and privado.es_de_su_cuenta(x, cliente)
      order by x.created_at desc, x.id limit 50) o);
end $$;

-- Where an order is made, for whoever waits for it.
create or replace function privado.donde_se_hace(o public.orders) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address),
    'timezone', privado.zona(b.company_id, b.id))
  from public.branches b where b.id = o.branch_id
$$;

-- One of the customer's own orders, with who brings it. Another one's does not exist.
create or replace function public.cliente_pedido(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.customer_id = cliente.id and privado.es_de_su_cuenta(o, cliente);
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  return jsonb_build_object('order', privado.pedido_para_cliente(pedido) || jsonb_build_object(
    'por_pagar', privado.por_pagar(pedido), 'branch', privado.donde_se_hace(pedido)), 'delivery', (
    select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
    from public.delivery_assignments a where a.order_id = pedido.id));
end $$;

-- What a guest's link shows of an order that was deleted: his money is on its way, and he must not wait for his meal.
create or replace function privado.pedido_eliminado(empresa uuid, token text) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('order_number', c.payload -> 'order_number', 'status', 'cancelado',
    'order_type', w.solicitud -> 'pedido' -> 'order_type', 'customer_name', w.solicitud -> 'pedido' -> 'customer_name',
    'total', 0, 'paid_online', true, 'items', '[]'::jsonb,
    'devuelto', (select sum(d.monto) from privado.devoluciones d
      where d.sesion_pago = w.sesion_pago and d.devolucion is distinct from 'fallida'))
  from public.conflictos_sync c join public.pagos_web w on w.sesion_pago = c.payload ->> 'sesion_pago'
  where c.payload ->> 'public_token' = token and c.user_id is null and w.order_id is null
    and w.company_id = coalesce(empresa, w.company_id)
  limit 1
$$;

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce((
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'por_pagar', privado.por_pagar(o),
    'devuelto', privado.devuelto_de(o.id), 'por_confirmar', privado.por_confirmar(o),
    'branch', privado.donde_se_hace(o),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
  ), privado.pedido_eliminado(p_company, p_token))
$$;

-- Where a delivery is, for whoever has its link. The driver's place is told on the way there and not after: an old link would
-- follow him home, also where he forgot to say that he has arrived. The address is told for a day, because drivers know the
-- links of all that they ever delivered.
create or replace function public.entrega_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('status', a.status,
    'address', case when a.assigned_at > now() - interval '1 day' then split_part(o.customer_address, ' · Ref: ', 1) else '' end,
    'destino', case when a.assigned_at > now() - interval '1 day' and o.delivery_lat is not null and o.delivery_lng is not null
      then jsonb_build_object('lat', o.delivery_lat, 'lng', o.delivery_lng) end,
    'driver', case when a.status = 'en_route' and a.current_lat is not null and a.current_lng is not null
        and coalesce(a.started_at, a.assigned_at) > now() - interval '3 hours'
      then jsonb_build_object('lat', a.current_lat, 'lng', a.current_lng, 'updated_at', a.location_updated_at) end)
  from public.delivery_assignments a join public.orders o on o.id = a.order_id
  where a.tracking_token = p_token and a.company_id = coalesce(p_company, a.company_id)
$$;

-- Refuses whoever has none of these roles in the restaurant.
create or replace function privado.exigir_personal(variadic roles text[]) returns void language plpgsql stable set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol(variadic roles) then
    raise exception 'No tienes permiso para esto';
  end if;
end $$;

-- Refuses like `exigir_personal`, and customers of other restaurants like those who do not exist.
create or replace function privado.exigir_cliente(cliente uuid, variadic roles text[]) returns void language plpgsql stable
set search_path = ''
as $$
begin
  perform privado.exigir_personal(variadic roles);
  if not exists (select from public.customers k where k.id = cliente and k.company_id = privado.empresa()) then
    raise exception 'Ese cliente ya no existe';
  end if;
end $$;

-- Whether a text message may go to the number once more: messages to satellites, and to some countries, cost a hundred times as
-- much. Its owner gets few, whichever restaurants somebody has send them. Gives what to tell the caller, null if it may.
create or replace function privado.falta_para_sms(empresa uuid, numero text) returns text language plpgsql set search_path = ''
as $$
declare
  completo text := case when starts_with(numero, '+') then substr(numero, 2) else concat((select p.prefijo
    from public.companies e join privado.paises() p using (country) where e.id = empresa), numero) end;
begin
  return case
    when not exists (select from privado.paises() p where starts_with(completo, regexp_replace(p.prefijo, '^549$', '54')))
      then 'No mandamos códigos a celulares de ese país'
    when not privado.contar_intento('sms a ' || completo, 6, interval '1 hour')
      then 'Ya mandamos muchos códigos a ese celular: espera una hora' end;
end $$;

-- Whether the restaurant asks for a code when somebody gives a number: only with an account that can send one.
create or replace function privado.verifica_telefonos(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.company_integrations i
    where i.company_id = empresa and i.provider in ('labsmobile', 'messagebird') and i.enabled and i.problema is null
      and i.config -> 'verify_signup' = 'true'
      and case i.provider when 'labsmobile' then i.secret_hint ? 'token' and i.config ->> 'username' <> ''
        else i.secret_hint ? 'access_key' end)
$$;

-- One number may stand in the book several times: the member among them has the balance. Anybody may type any number when
-- signing up on the site, so an account has it once it is proven: a neighbour would see what is bought, and collect what it
-- earns. With the proof it gets all that was bought meanwhile. One that is shut (`privado.sin_cuenta`) is no exception: the
-- restaurant that shut it, which anybody can open, lets it in again.
create or replace function privado.cliente_de_telefono(empresa uuid, telefono text) returns uuid language sql stable
set search_path = ''
as $$
  select k.id from public.customers k left join public.club_miembros m on m.customer_id = k.id
  where k.company_id = empresa and privado.numero_buscado(k.phone) = telefono and telefono <> ''
    and (k.user_id is null or k.telefono_verificado)
  order by m.customer_id is null, k.user_id is null, k.created_at, k.id limit 1
$$;

-- What the staff writes down for an account whose number is not proven belongs to whoever the number belongs to: they have
-- found the account by it.
create or replace function privado.pedido_de_su_numero() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k
    where k.id = new.customer_id and k.user_id is not null and not k.telefono_verificado);
begin
  if cuenta.id is not null and not privado.es_de_su_cuenta(new, cuenta) then
    new.customer_id = privado.cliente_de_telefono(cuenta.company_id, privado.telefono_nacional(cuenta.company_id, cuenta.phone));
  end if;
  return new;
end $$;

create trigger pedido_de_su_numero before insert or update of customer_id on public.orders
  -- Who pays with balance has shown the member's code.
  for each row when (new.customer_id is not null and new.club_usado = 0) execute function privado.pedido_de_su_numero();

-- Lets one caller at a time do something that must happen once for a number.
create or replace function privado.apartar_telefono(empresa uuid, telefono text) returns void language sql set search_path = ''
as $$ select pg_advisory_xact_lock(hashtextextended(empresa || telefono, 0)) $$;

-- Makes a customer a member, with a card of their own. False: they are one already.
create or replace function privado.club_agregar(cliente uuid, origen text) returns boolean language plpgsql set search_path = ''
as $$
declare
  numero text;
begin
  for intento in 1..20 loop
    numero = lpad(floor(random() * 1e8)::text, 8, '0');
    insert into public.club_miembros (customer_id, company_id, codigo, origen)
    select k.id, k.company_id, 'CL-' || left(numero, 4) || '-' || right(numero, 4), origen
    from public.customers k where k.id = cliente
    on conflict do nothing;
    if found then
      return true;
    end if;
    exit when exists (select from public.club_miembros m where m.customer_id = cliente);
    -- Somebody else has this card's code: another one is drawn.
  end loop;
  return false;
end $$;

-- The club as a customer sees it on this day. For nobody: its rules.
create or replace function privado.club_ficha(empresa uuid, cliente uuid, dia date) returns jsonb language plpgsql
set search_path = ''
as $$
declare
  reglas public.club_config := (select c from public.club_config c where c.company_id = empresa);
  socio public.club_miembros := (select m from public.club_miembros m where m.customer_id = cliente);
  saldo numeric := privado.club_abrir_saldo(socio.customer_id, '{}');
  compras numeric := privado.club_compras(cliente);
begin
  return jsonb_build_object(
    'activo', coalesce(reglas.activo, false),
    'pct_base', reglas.pct_base, 'pct_dias', reglas.pct_dias, 'dias_dobles', reglas.dias_dobles,
    'bono_bienvenida', reglas.bono_bienvenida, 'bono_compra_min', reglas.bono_compra_min,
    'minimo_uso', reglas.minimo_uso, 'umbral_oro', reglas.umbral_oro, 'ventana_oro_dias', reglas.ventana_oro_dias,
    'cumple_multiplicador', reglas.cumple_multiplicador,
    'miembro', socio.customer_id is not null, 'codigo', socio.codigo, 'saldo', saldo,
    'puede_usar', coalesce(reglas.activo and saldo > 0 and saldo >= reglas.minimo_uso, false),
    'vence_at', privado.club_vence_at(socio.customer_id),
    'nivel', case when compras >= reglas.umbral_oro then 'oro' else 'clasico' end,
    'gasto_ventana', compras, 'falta_oro', greatest(reglas.umbral_oro - compras, 0),
    'pct_hoy', coalesce(privado.club_porcentaje(cliente, dia),
      case when extract(isodow from dia)::integer = any (reglas.dias_dobles) then reglas.pct_dias else reglas.pct_base end),
    'cumple', (select k.cumple from public.customers k where k.id = cliente),
    'movimientos', (
      select coalesce(jsonb_agg(to_jsonb(v)), '[]') from (
        select v.created_at, v.tipo, v.monto, o.order_number,
          -- Guests read their own sheet, too: who gave the balance is for the managers.
          case when v.tipo = 'ajuste' and privado.tiene_rol('admin', 'co_admin')
            then concat_ws(' · ', v.nota, (select p.full_name from public.profiles p where p.user_id = v.quien))
            else v.nota end as nota
        from public.club_movimientos v left join public.orders o on o.id = v.order_id
        where v.customer_id = cliente order by v.created_at desc limit 30
      ) v));
end $$;

create or replace function public.club_estado(p_company uuid, p_customer uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  return privado.club_ficha(privado.empresa(), p_customer, privado.hoy(privado.empresa()))
    || jsonb_build_object('en_caja', (select privado.en_caja_con_su_numero(k) from public.customers k where k.id = p_customer));
end $$;

create or replace function public.club_inscribir(p_company uuid, p_customer uuid, p_origen text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  perform privado.club_agregar(p_customer, p_origen);
end $$;

create or replace function public.club_ajuste(p_customer uuid, p_monto numeric, p_motivo text, p_clave text default null)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  monto numeric := round(p_monto, privado.decimales(privado.empresa()));
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_customer, monto, btrim(p_motivo))) is not null then
    return;
  end if;
  case
    when coalesce(monto, 0) = 0 or coalesce(btrim(p_motivo), '') = '' then
      raise exception 'Escribe el monto (negativo para restar) y el motivo';
    when not exists (select from public.club_miembros m where m.customer_id = p_customer) then
      raise exception 'Ese cliente no es miembro del Club';
    when privado.club_abrir_saldo(p_customer, '{}') + monto < 0 then
      raise exception 'El saldo no puede quedar por debajo de cero';
    else null;
  end case;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, nota)
  values (privado.empresa(), p_customer, 'ajuste', monto, btrim(p_motivo));
end $$;

-- The purchases and the balance of the till that an account's number has, and which nothing proves to be the account's: who has
-- a number today may not be who had it months ago.
create or replace function privado.en_caja_con_su_numero(cuenta public.customers) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', min(k.name), 'saldo', coalesce(sum(v.monto), 0),
    'puede_verificar', privado.verifica_telefonos(cuenta.company_id))
  from privado.telefono_nacional(cuenta.company_id, cuenta.phone) celular
  join public.customers k on k.company_id = cuenta.company_id and privado.numero_buscado(k.phone) = celular and k.id <> cuenta.id
    and privado.sin_cuenta(k)
  left join public.club_movimientos v on v.customer_id = k.id
  where cuenta.user_id is not null and privado.es_telefono(cuenta.company_id, celular)
    and not exists (select from public.customers x where x.company_id = cuenta.company_id and x.telefono_verificado
      and x.id <> cuenta.id and privado.numero_buscado(x.phone) = celular and not privado.sin_cuenta(x))
  having count(*) > 0
$$;

-- Gives an account what the till has known under its number, on the word of a manager who knows the customer: anybody may type
-- any number when signing up, and a card proves its account alone. The others hear of the balance.
create or replace function public.cliente_reunir(p_customer uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k where k.id = p_customer);
  anterior jsonb;
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  anterior = privado.en_caja_con_su_numero(cuenta);
  if anterior is null then
    return;
  end if;
  perform privado.reunir_por_telefono(cuenta.id, cuenta.company_id, privado.telefono_nacional(cuenta.company_id, cuenta.phone), true);
  if (anterior ->> 'saldo')::numeric > 0 then
    perform privado.avisar_del_club((privado.sucursales())[1], jsonb_build_object('customer_id', cuenta.id),
      format('Reunió la cuenta de %s con %s, que compraba en caja con el mismo celular y tenía %s de saldo',
        cuenta.name, anterior ->> 'nombre', privado.con_moneda(cuenta.company_id, (anterior ->> 'saldo')::numeric)));
  end if;
end $$;

-- A note for the managers about the club.
create or replace function privado.avisar_del_club(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (sucursal, gen_random_uuid(), 'club', datos, dicho, auth.uid())
$$;

-- Finds a customer by mobile number or by the code on the card. Whose an order is already, its account tells (p_customer): the
-- number may be another one's, too.
create or replace function public.club_buscar(p_dato text, p_customer uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  -- Of a number that says its country nothing is dropped.
  dato text := case when p_dato ~ '^\s*\+' then privado.telefono_nacional(empresa, p_dato)
    else regexp_replace(upper(p_dato), '[^A-Z0-9]', '', 'g') end;
  es_tarjeta boolean := p_customer is null and dato ~ '^(CL|QX)[0-9]{8}$';
  -- Midnight comes to the branches of one restaurant at different times, and ends no dinner.
  caja uuid := (select s.branch_id from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.status = 'open' order by s.opened_at desc limit 1);
  cliente public.customers;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if p_customer is not null then
    perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  elsif not es_tarjeta and (dato !~ '^\+?[0-9]+$' or not privado.es_telefono(empresa, dato)) then
    raise exception 'Escribe un celular a % dígitos o el código de la tarjeta', privado.largo_telefono(empresa);
  end if;
  select * into cliente from public.customers k
  where k.company_id = empresa and k.id = case when p_customer is not null then p_customer when es_tarjeta
    then (select m.customer_id from public.club_miembros m
      where m.company_id = empresa and m.codigo = left(dato, 2) || '-' || substr(dato, 3, 4) || '-' || right(dato, 4))
    else privado.cliente_de_telefono(empresa, dato) end;
  return privado.club_ficha(empresa, cliente.id, coalesce(privado.jornada(caja), privado.hoy(empresa)))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', p_customer is null and not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato
          and not k.telefono_verificado and not privado.sin_cuenta(k)),
      'en_caja', privado.en_caja_con_su_numero(cliente), 'con_cuenta', cliente.user_id is not null,
      'nombre', cliente.name,
      'bono_bienvenida', (select c.bono_bienvenida from public.club_config c where c.company_id = empresa
        and privado.club_da_bono(empresa, cliente.id, coalesce(cliente.phone, dato))),
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

-- A new code with which a member allows balance to be used. It takes the place of the last one.
create or replace function privado.club_nuevo_codigo(socio uuid) returns text language plpgsql set search_path = ''
as $$
declare
  azar bigint := ('x' || encode(extensions.gen_random_bytes(6), 'hex'))::bit(48)::bigint;
  nuevo text := lpad((azar % 1000000)::text, 6, '0');
begin
  insert into public.club_codigos (customer_id, codigo, vence_at)
  values (socio, extensions.crypt(nuevo, extensions.gen_salt('bf', 6)), now() + interval '10 minutes')
  on conflict (customer_id) do update set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0;
  return nuevo;
end $$;

-- Whether the caller may have a code sent to this customer. Each one costs money, and there are thousands of customers.
create or replace function public.club_pedir_codigo(p_customer uuid) returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  if not privado.contar_intento('sms ' || auth.uid(), 60, interval '1 hour') then
    raise exception 'Ya mandaste muchos códigos: espera una hora';
  end if;
end $$;

-- For the function that sends it: what to text to whom. Nobody at the till may learn the code from here.
create or replace function public.club_codigo_por_sms(p_customer uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  destino record;
  ultimo timestamptz;
  falta text;
begin
  select k.company_id, privado.telefono_nacional(k.company_id, k.phone) as telefono, e.name as restaurante into destino
  from public.customers k
  join public.companies e on e.id = k.company_id
  join public.club_config c on c.company_id = k.company_id and c.activo
  join public.club_miembros m on m.customer_id = k.id
  where k.id = p_customer;
  if not found then
    raise exception 'Ese cliente no es miembro del Club';
  end if;
  if not privado.es_telefono(destino.company_id, destino.telefono) then
    raise exception 'Ese cliente no tiene un celular a % dígitos', privado.largo_telefono(destino.company_id);
  end if;

  perform privado.apartar_telefono(destino.company_id, destino.telefono);
  delete from privado.sms_enviados s where s.created_at < now() - interval '1 hour';
  ultimo = (select max(s.created_at) from privado.sms_enviados s
    where s.company_id = destino.company_id and s.telefono = destino.telefono);
  if ultimo > now() - interval '1 minute' then
    -- On the customer's phone already: browsers send the same again by themselves when the answer gets lost.
    if exists (select from public.club_codigos c
      where c.customer_id = p_customer and c.vence_at = ultimo + interval '10 minutes' and c.intentos < 5)
    then
      return to_jsonb(destino);
    end if;
    raise exception 'Acabamos de mandar un código: espera un minuto para mandar otro';
  end if;
  if 5 <= (select count(*) from privado.sms_enviados s
    where s.company_id = destino.company_id and s.telefono = destino.telefono)
  then
    raise exception 'Ya mandamos muchos códigos a ese celular: espera una hora';
  end if;
  falta = privado.falta_para_sms(destino.company_id, destino.telefono);
  if falta is not null then
    raise exception '%', falta;
  end if;
  insert into privado.sms_enviados (company_id, telefono) values (destino.company_id, destino.telefono);
  return to_jsonb(destino) || jsonb_build_object('codigo', privado.club_nuevo_codigo(p_customer));
end $$;

-- Lets the till send another one at once where the message did not go out.
create or replace function public.club_sin_enviar(p_company uuid, p_telefono text) returns void
language sql security definer set search_path = ''
as $$
  delete from privado.sms_enviados s where s.company_id = p_company and s.telefono = p_telefono
    and s.created_at = (select max(x.created_at) from privado.sms_enviados x
      where x.company_id = p_company and x.telefono = p_telefono)
$$;

-- Allows an amount of balance to be used in one charge, with the code that the member has told the cashier.
create or replace function public.club_autorizar(p_customer uuid, p_monto numeric, p_codigo text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  monto numeric := round(p_monto, 2);
  saldo numeric;
  minimo numeric;
  guardado public.club_codigos;
  autorizacion uuid;
  llave text := concat_ws(' ', 'saldo', auth.uid(), p_customer, round(p_monto, 2), md5(p_codigo));
  dada jsonb;
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  -- A code counts once. Where only the answer got lost, the browser has sent the same again by itself.
  dada = privado.respuesta_anterior(privado.empresa(), llave);
  if exists (select from privado.autorizaciones_del_club a where a.id = (dada ->> 'autorizacion')::uuid) then
    return dada;
  end if;
  saldo = privado.club_abrir_saldo(p_customer, '{}');
  minimo = (select c.minimo_uso from public.club_config c where c.company_id = privado.empresa() and c.activo);
  case
    when minimo is null then raise exception 'El Club está apagado';
    when saldo < minimo then raise exception 'Puede usar su saldo desde %', privado.con_moneda(privado.empresa(), minimo);
    when (monto > 0 and monto <= saldo) is not true then raise exception 'Su saldo es de %',
      privado.con_moneda(privado.empresa(), saldo);
    else null;
  end case;

  -- The try is counted before the code is compared: of many tries sent at once each waits here for the one before it.
  update public.club_codigos c set intentos = c.intentos + 1
  where c.customer_id = p_customer and c.vence_at > now() and c.intentos < 5
  returning * into guardado;
  if not found then
    raise exception 'El código ya no sirve: pide otro al cliente';
  end if;
  if extensions.crypt(p_codigo, guardado.codigo) is distinct from guardado.codigo then
    return privado.rechazar('El código no es correcto');
  end if;
  delete from public.club_codigos c where c.customer_id = p_customer;
  delete from privado.autorizaciones_del_club a where a.customer_id = p_customer;
  insert into privado.autorizaciones_del_club (customer_id, monto) values (p_customer, monto)
  returning id into autorizacion;
  dada = jsonb_build_object('monto', monto, 'autorizacion', autorizacion);
  perform privado.guardar_respuesta(privado.empresa(), llave, dada);
  return dada;
end $$;

-- Puts a customer's name on orders that the caller has just charged: the one whom the till has found (p_customer), or by phone,
-- new ones included. An order that has a customer keeps him. Null for p_acepta leaves open whether they want promotions. p_clave
-- is the key of the charge: one that waited without network names its customer when it arrives, and its till may be closed by then.
create or replace function public.caja_ligar_cliente(p_order_ids uuid[], p_phone text, p_name text default null,
  p_acepta boolean default null, p_club boolean default false, p_customer uuid default null, p_clave text default null)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  sin_nombre constant text := 'Cliente';
  empresa uuid := privado.empresa();
  celular text := privado.telefono_nacional(empresa, p_phone);
  -- What was charged together earns together: named one by one, each order would earn again what the charge already did.
  pedidos uuid[] := array(
    select id from unnest(p_order_ids) id
    union
    select o.id from public.orders n
    join public.orders o on o.cash_session_id = n.cash_session_id and o.paid_at = n.paid_at
    where n.id = any (p_order_ids) and n.company_id = empresa);
  cobro_at timestamptz := (select o.created_at from privado.operaciones o where o.company_id = empresa
    and o.clave = p_clave || '/' || md5(array(select distinct id from unnest(p_order_ids) id order by id)::text));
  -- Who ordered with this number has said his name: the till does not ask again.
  nombre text := coalesce(nullif(btrim(p_name), ''), (select nullif(btrim(o.customer_name), '') from public.orders o
    where o.id = any (p_order_ids) and o.company_id = empresa and privado.numero_buscado(o.customer_phone) = celular limit 1), sin_nombre);
  cliente uuid := (select k.id from public.customers k where k.id = p_customer and k.company_id = empresa);
  es_nuevo boolean;
  inscrito boolean := false;
  ganado numeric;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if cliente is null and not privado.es_telefono(empresa, celular) then
    -- One who was joined with his other record meanwhile is found by the number.
    if p_customer is not null then
      perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
    end if;
    raise exception 'El celular debe tener % dígitos', privado.largo_telefono(empresa);
  end if;
  perform from public.orders o where o.id = any (pedidos) and o.company_id = empresa order by o.id for no key update;
  if exists (
    select from unnest(pedidos) pedido
    where not exists (select from public.orders o join public.cash_register_sessions s on s.id = o.cash_session_id
      where o.id = pedido and o.status = 'pagado' and s.user_id = auth.uid()
        and (s.status = 'open' or cobro_at is not null)))
  then
    raise exception 'Esa venta no se cobró en tu caja';
  end if;

  perform privado.apartar_telefono(empresa, celular);
  cliente = coalesce(cliente, (
    select o.customer_id from public.orders o join public.customers k on k.id = o.customer_id
    where o.id = any (pedidos) and privado.numero_buscado(k.phone) = celular order by o.created_at, o.id limit 1),
    privado.cliente_de_telefono(empresa, celular));
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, source, acepta_promos)
    values (empresa, nombre, celular, 'caja', p_acepta) returning id into cliente;
  else
    update public.customers k
    set acepta_promos = coalesce(p_acepta, k.acepta_promos),
      name = case when k.name = sin_nombre then nombre else k.name end
    where k.id = cliente;
  end if;
  if exists (select from public.club_movimientos v where v.order_id = any (pedidos) and v.customer_id <> cliente) then
    raise exception 'Esa venta ya cuenta en el Club para otro cliente';
  end if;
  -- The till asks for the number while it charges. Later on, anonymous sales could become somebody's own balance.
  perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'customer_id', cliente),
    format('Puso a nombre de %s (%s) la venta %s, que ya estaba cobrada', (select k.name from public.customers k where k.id = cliente),
      coalesce(nullif(celular, ''), 'con su tarjeta'), o.order_number))
  from public.orders o
  where o.id = any (pedidos) and coalesce(cobro_at, o.paid_at) < now() - interval '10 minutes' and o.customer_id is null;
  -- Whoever shows the card of an account has this purchase there, whatever number it was made with.
  update public.orders o set customer_id = cliente, de_su_cuenta = k.user_id is not null
  from public.customers k where o.id = any (pedidos) and coalesce(o.customer_id, cliente) = cliente and k.id = cliente;
  if not exists (select from public.orders o where o.id = any (pedidos) and o.customer_id = cliente) then
    raise exception 'Esa venta ya es de otro cliente';
  end if;

  if p_club and exists (select from public.club_config c where c.company_id = empresa and c.activo) then
    inscrito = privado.club_agregar(cliente, 'caja');
  end if;
  ganado = privado.club_abonar(pedidos);
  return jsonb_build_object('club_ganado', ganado, 'club_saldo', privado.club_abrir_saldo(cliente, pedidos),
    'club_inscrito', inscrito, 'nuevo', es_nuevo,
    'visitas', (select count(*) from public.orders o where o.customer_id = cliente and o.status = 'pagado'));
end $$;

create or replace function public.club_guardar_config(p jsonb) returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin');
  update public.club_config c
  set (activo, pct_base, pct_dias, dias_dobles, pct_oro, pct_oro_dias, umbral_oro, ventana_oro_dias, minimo_uso,
    vigencia_dias, bono_bienvenida, bono_compra_min, cumple_multiplicador) = (
    select n.activo, n.pct_base, n.pct_dias, n.dias_dobles, n.pct_oro, n.pct_oro_dias, n.umbral_oro, n.ventana_oro_dias,
      n.minimo_uso, n.vigencia_dias, n.bono_bienvenida, n.bono_compra_min, n.cumple_multiplicador
    from jsonb_populate_record(c, p) n)
  where c.company_id = privado.empresa();
exception when check_violation or not_null_violation or data_exception then
  raise exception 'Revisa los números: los porcentajes van de 0 a 100 y ningún monto ni plazo puede ser negativo';
end $$;

-- What the club has given and taken in a period, and how members buy. Balance is owed by the whole restaurant, so a
-- branch shows what is outstanding everywhere.
create or replace function public.club_resumen(p_desde date, p_hasta date, p_branch uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa, p_branch);
  desde timestamptz := p_desde::timestamp at time zone zona;
  hasta timestamptz := (p_hasta + 1)::timestamp at time zone zona;
  miembros record;
  saldos record;
  cuentas record;
  ventas record;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if p_branch is not null then
    perform privado.exigir(p_branch, 'admin', 'co_admin');
  end if;

  select count(*) as todos, count(*) filter (where m.created_at >= desde and m.created_at < hasta) as nuevos
  into miembros from public.club_miembros m where m.company_id = empresa;
  perform privado.club_vencer(empresa);
  select coalesce(sum(a.saldo), 0) as pendiente, count(*) as clientes into saldos from (
    select sum(v.monto) as saldo from public.club_movimientos v where v.company_id = empresa
    group by v.customer_id having sum(v.monto) > 0) a;
  -- A cancelled order gives back what it used, and takes back what it earned.
  select coalesce(sum(v.monto) filter (where v.tipo in ('gana', 'bono') or v.tipo = 'reverso' and v.monto < 0), 0) as entregado,
    coalesce(sum(v.monto) filter (where v.tipo = 'bono'), 0) as bonos,
    coalesce(-sum(v.monto) filter (where v.tipo = 'usa' or v.tipo = 'reverso' and v.monto > 0), 0) as usado,
    coalesce(-sum(v.monto) filter (where v.tipo = 'vence'), 0) as vencido
  into cuentas
  from public.club_movimientos v left join public.orders o on o.id = v.order_id
  where v.company_id = empresa and v.created_at >= desde and v.created_at < hasta
    and (p_branch is null or v.tipo = 'vence' or o.branch_id = p_branch);
  select coalesce(sum(o.total - o.discount_amount), 0) as total,
    coalesce(sum(o.total - o.discount_amount) filter (where m.customer_id is not null), 0) as de_miembros,
    count(m.customer_id) as pedidos_de_miembros, count(distinct m.customer_id) as compraron,
    count(o.customer_id) - count(m.customer_id) as pedidos_de_otros,
    count(distinct o.customer_id) - count(distinct m.customer_id) as otros
  into ventas
  from public.orders o left join public.club_miembros m on m.customer_id = o.customer_id
  where o.company_id = empresa and o.status = 'pagado' and o.created_at >= desde and o.created_at < hasta
    and (p_branch is null or o.branch_id = p_branch);

  return jsonb_build_object(
    'activo', coalesce((select c.activo from public.club_config c where c.company_id = empresa), false),
    'miembros', miembros.todos, 'nuevos', miembros.nuevos,
    'saldo_pendiente', saldos.pendiente, 'clientes_con_saldo', saldos.clientes,
    'entregado', cuentas.entregado, 'bonos', cuentas.bonos, 'usado', cuentas.usado, 'vencido', cuentas.vencido,
    'venta_total', ventas.total, 'venta_miembros', ventas.de_miembros,
    'pedidos_miembros', ventas.pedidos_de_miembros, 'miembros_compraron', ventas.compraron,
    'clientes_no_miembros', ventas.otros, 'pedidos_no_miembros_identificados', ventas.pedidos_de_otros);
end $$;

-- Until when a balance lasts: to the end of a day. Every purchase renews it, and so does what a cancelled one gives back. Null:
-- it does not expire, as none does while the club is off.
create or replace function privado.club_vence_at(socio uuid, sin_pedidos uuid[] default '{}') returns timestamptz
language sql stable set search_path = ''
as $$
  select (date_trunc('day', (greatest(m.created_at, m.renovado_at, c.saldos_desde,
      (select max(o.paid_at) from public.orders o
        where o.customer_id = socio and o.status = 'pagado' and o.id <> all (sin_pedidos)),
      (select max(v.created_at) from public.club_movimientos v
        where v.customer_id = socio and (v.tipo in ('bono', 'ajuste') or v.tipo = 'reverso' and v.monto > 0)))
      at time zone z.zona) + make_interval(days => nullif(c.vigencia_dias, 0)))
    + interval '1 day' - interval '1 second') at time zone z.zona
  from public.club_miembros m join public.club_config c using (company_id)
  cross join lateral (select privado.zona(m.company_id) as zona) z
  where m.customer_id = socio and c.activo
$$;

-- When a customer made a purchase that is paid by now: whoever paid on the site did so when he ordered, however late the till
-- closes his order.
create or replace function privado.comprado_en(o public.orders) returns timestamptz language sql immutable set search_path = ''
as $$ select case when o.paid_online then o.created_at else o.paid_at end $$;

-- Whether a balance that lasted until then was gone at this moment. The evening of its last day belongs to that day.
create or replace function privado.club_vencio(vence timestamptz, momento timestamptz) returns boolean language sql immutable
set search_path = ''
as $$ select vence + interval '6 hours' < momento $$;

-- Locks a member's balance for a movement, writes off what had expired before these orders, and gives what is left.
create or replace function privado.club_abrir_saldo(socio uuid, pedidos uuid[]) returns numeric language plpgsql
set search_path = ''
as $$
declare
  saldo numeric;
  vencido_at timestamptz;
begin
  perform from public.club_miembros m where m.customer_id = socio for no key update;
  -- Without what a card payment that is under way will use.
  saldo = (select coalesce(sum(v.monto), 0) from public.club_movimientos v where v.customer_id = socio)
    - (select coalesce(sum(w.saldo), 0) from public.pagos_web w
      where w.customer_id = socio and w.pagado_at is null and w.vence_at > now());
  vencido_at = case when saldo > 0 then privado.club_vence_at(socio, pedidos) end;
  if privado.club_vencio(vencido_at, least(now(),
    (select min(privado.comprado_en(o)) from public.orders o where o.id = any (pedidos))))
  then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, created_at)
    select m.company_id, socio, 'vence', -saldo, vencido_at from public.club_miembros m where m.customer_id = socio;
    return 0;
  end if;
  -- What was credited in cents before the currency was known to have none: nobody could pay the rest of an account with it.
  return trunc(saldo, privado.decimales((select m.company_id from public.club_miembros m where m.customer_id = socio)));
end $$;

-- Writes off what has expired in a restaurant's club; by itself that happens when somebody looks at a balance.
create or replace function privado.club_vencer(empresa uuid) returns void language sql set search_path = ''
as $$
  select privado.club_abrir_saldo(a.customer_id, '{}') from (
    select f.customer_id from (
      select v.customer_id from public.club_movimientos v where v.company_id = empresa
      group by v.customer_id having sum(v.monto) > 0) f
    join public.club_config c on c.company_id = empresa and c.activo and c.vigencia_dias > 0
    -- Most have bought since, which the index alone tells. Only the others are asked when theirs expires.
    where not exists (select from public.orders o where o.customer_id = f.customer_id and o.status = 'pagado'
      and o.created_at > now() - make_interval(days => c.vigencia_dias))
    order by 1 offset 0) a
  where privado.club_vencio(privado.club_vence_at(a.customer_id), now())
$$;

-- New rules respect what was earned under the old ones: a shorter term counts from its change on, and what rested with the club
-- has its whole term when it comes back. What had expired before stays so.
create or replace function privado.respetar_saldos() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.club_vencer(old.company_id);
  if new.activo and not old.activo or old.vigencia_dias = 0 or new.vigencia_dias between 1 and old.vigencia_dias - 1 then
    new.saldos_desde = now();
  end if;
  return new;
end $$;

create trigger respetar_saldos before update on public.club_config for each row
  when (new.activo <> old.activo or new.vigencia_dias <> old.vigencia_dias) execute function privado.respetar_saldos();

-- What a customer has paid for dishes lately: it decides about the level.
create or replace function privado.club_compras(cliente uuid, sin_pedidos uuid[] default '{}') returns numeric language sql stable
set search_path = ''
as $$
  select coalesce(sum(o.total - o.delivery_fee - o.discount_amount), 0)
  from public.customers k
  join public.club_config c using (company_id)
  join public.orders o on o.customer_id = k.id and o.status = 'pagado' and o.id <> all (sin_pedidos)
    and o.paid_at > now() - make_interval(days => c.ventana_oro_dias)
  where k.id = cliente
$$;

-- What a member gets back of a purchase made on this day, in per cent. The purchase itself does not raise the level.
create or replace function privado.club_porcentaje(socio uuid, dia date, sin_pedidos uuid[] default '{}') returns numeric
language sql stable set search_path = ''
as $$
  select case
      when oro and doble then c.pct_oro_dias when oro then c.pct_oro when doble then c.pct_dias else c.pct_base
    end * case when de_cumple then c.cumple_multiplicador else 1 end
  from public.customers k
  join public.club_config c using (company_id)
  cross join lateral (
    select extract(isodow from dia)::integer = any (c.dias_dobles) as doble,
      -- From Monday to Sunday. Adding years turns the 29th of February into the 28th.
      exists (
        select from generate_series(0, 6) n
        cross join lateral (select date_trunc('week', dia)::date + n as uno) d
        cross join lateral (select extract(year from uno) - extract(year from k.cumple) as cumplidos) a
        where uno = (k.cumple + make_interval(years => cumplidos::integer))::date
      ) as de_cumple,
      privado.club_compras(k.id, sin_pedidos) >= c.umbral_oro as oro
  ) x
  where k.id = socio
$$;

-- Takes the balance that a member has authorised, once, and tells whose it was. Each order keeps what it took: one that is
-- deleted later gives back no more than that.
create or replace function privado.club_aplicar(autorizacion text, pedidos uuid[], partes numeric[]) returns uuid language plpgsql
set search_path = ''
as $$
declare
  cantidad numeric := (select sum(p) from unnest(partes) p);
  empresa uuid := (select o.company_id from public.orders o where o.id = pedidos[1]);
  socio uuid := (select k.id from privado.autorizaciones_del_club a join public.customers k on k.id = a.customer_id
    where a.id::text = autorizacion and k.company_id = empresa);
  saldo numeric;
begin
  -- Locked before the authorisation is taken: another till may be giving the member the next one, and takes the two in
  -- this order. The account may also earn for somebody else, who pays with this member's balance at the other till.
  perform from public.club_miembros m
  where m.customer_id = any (socio || array(select o.customer_id from public.orders o where o.id = any (pedidos)))
  order by m.customer_id for no key update;
  saldo = privado.club_abrir_saldo(socio, pedidos);
  delete from privado.autorizaciones_del_club a
  where a.id::text = autorizacion and a.customer_id = socio and a.monto >= cantidad and a.vence_at > now();
  if not found then
    raise exception 'La autorización del saldo ya no sirve: pide otro código al cliente';
  end if;
  if saldo < cantidad then
    raise exception 'El saldo del cliente ya no alcanza';
  end if;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select empresa, socio, 'usa', -p.parte, p.id from unnest(pedidos, partes) p (id, parte) where p.parte > 0;
  perform privado.vigilar_saldo_propio(socio, pedidos[1], cantidad);
  return socio;
end $$;

-- A cashier who has strangers' purchases earn for a number of his own pays the next guest's bill from that balance, and
-- keeps the cash. So the managers hear, once a month for each customer, of balance that the same hand takes which it has
-- given in this shift, or several times in one. Guests who come back another day are no reason to.
create or replace function privado.vigilar_saldo_propio(socio uuid, pedido uuid, cantidad numeric) returns void language plpgsql
set search_path = ''
as $$
begin
  if privado.tiene_rol('cajero', 'encargado') and exists (
    select from public.club_movimientos v
    join public.orders o on o.id = v.order_id
    join public.cash_register_sessions s on s.id = o.cash_session_id and s.user_id = auth.uid()
    where v.customer_id = socio and v.tipo in ('gana', 'bono') and v.created_at > now() - interval '90 days'
    group by s.id having s.status = 'open' or count(distinct o.paid_at) > 1)
    and not exists (select from public.conflictos_sync n where n.user_id = auth.uid() and n.tipo = 'club'
      and n.payload ->> 'saldo_de' = socio::text and n.created_at > now() - interval '30 days')
  then
    perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'saldo_de', socio),
      format('Cobró la venta %s con %s de saldo de %s, que ganó con ventas de la misma caja', o.order_number,
        privado.con_moneda(o.company_id, cantidad), (select k.name from public.customers k where k.id = socio)))
    from public.orders o where o.id = pedido;
  end if;
end $$;

-- Whether somebody still has his welcome before him.
create or replace function privado.club_da_bono(empresa uuid, socio uuid, telefono text) returns boolean language sql stable
set search_path = ''
as $$
  -- Accounts cost nothing: each number has one welcome.
  select not exists (select from public.customers x join public.club_movimientos v on v.customer_id = x.id and v.tipo = 'bono'
      where x.company_id = empresa and x.id is distinct from socio and telefono <> ''
        and privado.numero_buscado(x.phone) = privado.numero_buscado(telefono))
    -- One that went with a deleted sale was taken back: the sale may be charged anew.
    and not exists (select from public.club_movimientos v where v.customer_id = socio and v.tipo = 'bono'
      and (v.order_id is not null or not exists (select from public.club_movimientos r
        where r.customer_id = v.customer_id and r.tipo = 'reverso' and r.monto < 0 and r.order_id is null
          and r.created_at > v.created_at)))
$$;

-- Credits what a charged purchase earns a member whose name is on it, once, and gives that amount. What counts is what
-- was paid for dishes; a purchase with a promotion or a discount earns nothing but the welcome. Each order keeps its part,
-- as with the balance that it took.
create or replace function privado.club_abonar(pedidos uuid[]) returns numeric language plpgsql set search_path = ''
as $$
declare
  compra record;
  ganado numeric;
begin
  select m.customer_id as socio, m.company_id as empresa, o.id as pedido, c.bono_bienvenida, c.bono_compra_min,
    privado.jornada(o.branch_id, privado.comprado_en(o)) as dia, privado.comprado_en(o) as pagada
  into compra
  from public.orders o
  join public.club_miembros m on m.customer_id = o.customer_id
  join public.club_config c on c.company_id = m.company_id and c.activo
  where o.id = any (pedidos) and o.status = 'pagado'
  order by o.created_at, o.id limit 1;
  if not found then
    return 0;
  end if;

  -- A till without network tells only now of a purchase that had renewed what was written off meanwhile.
  perform from public.club_miembros m where m.customer_id = compra.socio for no key update;
  delete from public.club_movimientos v
  where v.customer_id = compra.socio and v.tipo = 'vence' and not privado.club_vencio(v.created_at, compra.pagada);
  perform privado.club_abrir_saldo(compra.socio, pedidos);
  ganado = (select sum(v.monto) from public.club_movimientos v
    where v.customer_id = compra.socio and v.order_id = any (pedidos) and v.tipo in ('gana', 'bono'));
  if ganado is not null then
    return ganado;
  end if;

  with pagado as (
    select sum(p.monto) as platillos, array_agg(o.id order by o.id) as ids, array_agg(p.monto order by o.id) as partes,
      bool_or(o.discount_amount > o.club_usado) or exists (select from public.order_items i
        where i.order_id = any (pedidos) and i.promo_id is not null) as rebajada
    from public.orders o cross join lateral (select o.total - o.delivery_fee - o.discount_amount as monto) p
    where o.id = any (pedidos)
  ), abonos as (
    select 'gana' as tipo, r.pedido, r.monto
    from pagado cross join privado.decimales(compra.empresa) decimales cross join unnest(ids, privado.repartir(privado.redondear_centavos(
      platillos * privado.club_porcentaje(compra.socio, compra.dia, pedidos) / 100, decimales), partes, decimales))
      r (pedido, monto)
    where not rebajada
    union all
    select 'bono', compra.pedido, compra.bono_bienvenida from pagado
    where platillos >= compra.bono_compra_min and privado.club_da_bono(compra.empresa, compra.socio,
      (select k.phone from public.customers k where k.id = compra.socio))
  ), escritos as (
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    select compra.empresa, compra.socio, a.tipo, a.monto, a.pedido from abonos a where a.monto > 0
    returning monto
  )
  select coalesce(sum(monto), 0) into ganado from escritos;
  if ganado > 0 then
    perform privado.vigilar_compras(compra.socio, compra.pedido);
  end if;
  return ganado;
end $$;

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

-- Undoes what the orders did to balances: what was used comes back, what was earned goes. What they renewed stays so: a sale is
-- deleted to charge it anew, and whoever bought did buy.
create or replace function privado.club_revertir(pedidos uuid[]) returns void language sql set search_path = ''
as $$
  update public.club_miembros m set renovado_at = greatest(m.renovado_at, o.paid_at)
  from (select x.customer_id, max(x.paid_at) as paid_at from public.orders x where x.id = any (pedidos) group by 1) o
  where m.customer_id = o.customer_id and o.paid_at is not null;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select v.company_id, v.customer_id, 'reverso', -sum(v.monto), v.order_id
  from public.club_movimientos v where v.order_id = any (pedidos)
  -- What was earned and what was spent apart: the club's summary tells both, and of the difference it could tell neither.
  group by v.company_id, v.customer_id, v.order_id, v.tipo = 'usa' or v.tipo = 'reverso' and v.monto > 0
  having sum(v.monto) <> 0
$$;

-- Which of these customers have paid for an order in any branch: a large order from the site needs a call when its
-- customer has not. It is all that a kitchen learns of what was sold elsewhere.
create or replace function public.clientes_con_compras(p_clientes uuid[]) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select c.id from public.customers c
  where c.id = any (p_clientes) and c.company_id = privado.empresa() and privado.atiende_pedidos()
    and exists (select from public.orders o where o.customer_id = c.id and o.status = 'pagado')
$$;

-- Whether the kitchen says on its screens what it has finished. Others cook from paper, or have screens that only show.
create or replace function privado.cocina_termina(sucursal uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.kitchen_completed_batches c
    where c.branch_id = sucursal and c.completed_at > now() - interval '7 days')
$$;

-- Whether a kitchen makes a dish, by the rule that its screens know as `vaAlArea`: who serves a bottled beer fetches it.
create or replace function privado.se_prepara(producto uuid, sucursal uuid) returns boolean language sql stable set search_path = ''
as $$
  select coalesce((select p.no_va_a_cocina is not true or exists (
      select from public.work_areas a where a.branch_id = sucursal and a.is_active
        and (a.id = p.work_area_id or a.id = any (p.areas_extra)))
    from public.products p where p.id = producto), true)
$$;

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

-- Which of these orders wait for nothing from the kitchen.
create or replace function public.terminados_en_cocina(p_pedidos uuid[]) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select o.id from public.orders o
  where o.id = any (p_pedidos) and o.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and (privado.listo_en(o.id) is not null or (
      select bool_and(not privado.se_prepara(i.product_id, i.branch_id)) from public.order_items i where i.order_id = o.id))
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

-- An open order whose lines are all finished is ready, and one of which something was taken up again is not.
create or replace function privado.poner_listos(pedidos uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  -- First the lock, then the question: two stations that finish the last two dishes at once would each miss the other's.
  perform from public.orders o where o.id = any (pedidos) order by o.id for no key update;
  update public.orders o set status = e.estado
  from (
    select p.id, case when privado.listo_en(p.id) is null then 'preparando' else 'preparado' end as estado
    from unnest(pedidos) p (id)
  ) e
  where o.id = e.id and (o.status = 'preparado' or e.estado = 'preparado' and o.status in ('pendiente', 'preparando'))
    and o.status <> e.estado;
end $$;

-- Locks the order before its line: a void takes them in this order, and the two would wait for each other for ever.
create or replace function privado.apartar_pedido_del_renglon() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.branch_id = any (privado.sucursales()) and privado.atiende_pedidos() then
    perform from public.orders o
    where o.id = (select i.order_id from public.order_items i where i.id = new.order_item_id) and o.branch_id = new.branch_id
    for no key update;
  end if;
  return new;
end $$;

create trigger apartar_pedido before insert on public.kitchen_crossed_items
  for each row execute function privado.apartar_pedido_del_renglon();

create or replace function privado.seguir_platillos() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(
    select distinct i.order_id from cambiados c join public.order_items i on i.id = c.order_item_id));
  return null;
end $$;

create trigger seguir_tachados after insert on public.kitchen_crossed_items
  referencing new table as cambiados for each statement execute function privado.seguir_platillos();

create trigger seguir_destachados after delete on public.kitchen_crossed_items
  referencing old table as cambiados for each statement execute function privado.seguir_platillos();

create or replace function privado.seguir_rondas() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(
    select distinct i.order_id from cambiados c join public.order_items i on i.branch_id = c.branch_id
      and i.batch_id = case when c.batch_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then c.batch_id::uuid end));
  return null;
end $$;

create trigger seguir_terminadas after insert on public.kitchen_completed_batches
  referencing new table as cambiados for each statement execute function privado.seguir_rondas();

create trigger seguir_reabiertas after delete on public.kitchen_completed_batches
  referencing old table as cambiados for each statement execute function privado.seguir_rondas();

-- The last dish that was still to be made may be taken off the order.
create or replace function privado.seguir_quitados() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(select distinct c.order_id from cambiados c));
  return null;
end $$;

create trigger seguir_quitados after delete on public.order_items
  referencing old table as cambiados for each statement execute function privado.seguir_quitados();

-- The orders of which a kitchen's screen shows something: all open ones, and those that were charged already, because many
-- are before they are cooked. These stay for three hours from their last round on, and an unfinished round for a day where
-- the kitchen says what it has finished, unless it got here when its three hours were over: after a night without network the
-- kitchen would cook all of yesterday's paper once more. p_pedidos names those that are of interest. It fails for whoever may
-- not see them: an empty answer would tell a kitchen that nothing is left to cook.
create or replace function public.pedidos_de_cocina(p_branch uuid, p_pedidos uuid[] default null) returns setof public.orders
language plpgsql stable security definer set search_path = ''
as $$
declare
  reciente timestamptz := now() - interval '3 hours';
  desde timestamptz := case when privado.cocina_termina(p_branch) then now() - interval '1 day' else reciente end;
begin
  perform privado.exigir_cocina(p_branch);
  return query
    select o.* from public.orders o
    where o.branch_id = p_branch and o.status not in ('pagado', 'cancelado') and (p_pedidos is null or o.id = any (p_pedidos))
    union all
    select o.* from public.orders o
    where o.status = 'pagado' and o.id = any (array(
      select i.order_id from public.order_items i
      where i.branch_id = p_branch and i.created_at > desde and (p_pedidos is null or i.order_id = any (p_pedidos))
        and (i.created_at > reciente
          or (i.recibido_en > i.created_at + interval '3 hours') is not true and privado.se_prepara(i.product_id, p_branch)
            and not exists (select from public.kitchen_crossed_items t where t.order_item_id = i.id)
            and not exists (select from public.kitchen_completed_batches c
              where c.branch_id = p_branch and c.batch_id = coalesce(i.batch_id::text, 'legacy-' || i.order_id)))));
end $$;

create policy personal_lee on public.kitchen_crossed_items for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));

create policy cocina_tacha on public.kitchen_crossed_items for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and exists (select from public.order_items i
      where i.id = order_item_id and i.branch_id = kitchen_crossed_items.branch_id));

-- What was finished the day before is the record of how long it took.
create policy cocina_destacha on public.kitchen_crossed_items for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and crossed_at > now() - interval '1 day');

create policy personal_lee on public.kitchen_completed_batches for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));

create policy cocina_termina on public.kitchen_completed_batches for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));

create policy cocina_reabre on public.kitchen_completed_batches for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and completed_at > now() - interval '1 day');

create policy personal_lee on public.comandera_estaciones for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));

create or replace function privado.huella(secreto text) returns text language sql immutable set search_path = ''
as $$ select encode(extensions.digest(secreto, 'sha256'), 'hex') $$;

-- Refuses whoever may not do this in the branch; a stranger learns no more than that.
create or replace function privado.exigir(sucursal uuid, variadic roles text[]) returns void language plpgsql stable
set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if sucursal = any (privado.sucursales()) and privado.tiene_rol(variadic roles) then
    return;
  end if;
  raise exception 'No tienes permiso para esto en esta sucursal';
end $$;

create or replace function privado.exigir_cocina(sucursal uuid) returns void language sql stable set search_path = ''
as $$ select privado.exigir(sucursal, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero') $$;

-- Where a branch has no PIN for the expeditor, the screen of its only area crosses dishes off and hands them out: otherwise
-- nobody could finish any. With several areas no screen knows when an order is complete, and each says what is missing.
create or replace function privado.ficha_de_estacion(sucursal uuid, modo text, area uuid) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('modo', case when sin_expedidor and modo = 'area' and sola then 'expedidor' else modo end,
    'area_id', area, 'area_nombre', (select a.name from public.work_areas a where a.id = area),
    'sin_expedidor', sin_expedidor)
  from (
    select not exists (select from privado.pines_cocina p where p.branch_id = sucursal and p.expedidor is not null)
        as sin_expedidor,
      not exists (select from public.work_areas a where a.branch_id = sucursal and a.id <> area and a.is_active) as sola
  ) b
$$;

-- Opens the station that a PIN stands for. Null: it stands for none.
create or replace function public.kds_entrar(p_branch uuid, p_pin text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pin text := btrim(p_pin);
  llave text;
  area uuid;
  modo text;
  nuevo text := encode(extensions.gen_random_bytes(32), 'hex');
begin
  perform privado.exigir_cocina(p_branch);
  llave = privado.exigir_intento_de_pin('cocina', p_branch, 10);
  -- Two areas may have PINs that differ in their blanks alone.
  area = (select a.id from public.work_areas a where a.branch_id = p_branch and btrim(a.pin_code) = pin
    order by a.pin_code <> p_pin, a.created_at, a.id limit 1);
  modo = case when area is not null then 'area' else (
    select case
      when extensions.crypt(pin, p.general) = p.general then 'general'
      when extensions.crypt(pin, p.expedidor) = p.expedidor then 'expedidor' end
    from privado.pines_cocina p where p.branch_id = p_branch) end;
  if modo is null then
    return null;
  end if;
  delete from privado.intentos where clave = llave;
  -- Screens that were put away without signing out.
  delete from privado.estaciones_cocina e where e.branch_id = p_branch and e.usada_at < now() - interval '90 days';
  insert into privado.estaciones_cocina (token, branch_id, modo, area_id)
  values (privado.huella(nuevo), p_branch, modo, area);
  return privado.ficha_de_estacion(p_branch, modo, area) || jsonb_build_object('token', nuevo);
end $$;

-- Null: the station was signed out, or its PIN is another by now.
create or replace function public.kds_reanudar(p_branch uuid, p_token text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  estacion privado.estaciones_cocina;
begin
  perform privado.exigir_cocina(p_branch);
  update privado.estaciones_cocina e set usada_at = now()
  where e.token = privado.huella(p_token) and e.branch_id = p_branch returning * into estacion;
  return case when found then privado.ficha_de_estacion(p_branch, estacion.modo, estacion.area_id) end;
end $$;

create or replace function public.kds_salir(p_token text) returns void language sql security definer set search_path = ''
as $$ delete from privado.estaciones_cocina where token = privado.huella(p_token) $$;

-- Fails for whoever may not see the branch's orders. Only screens that were opened before an update still ask it: without an
-- answer they would take the kitchen for unreachable.
create or replace function public.kds_confirmar(p_branch uuid) returns void language sql stable security definer set search_path = ''
as $$ select privado.exigir_cocina(p_branch) $$;

-- Every station calls this for every new order that it shows. On the wall of a kitchen that has gone home it shows, too, what was
-- paid too late: its guest is told to call as long as nobody has promised him his meal.
create or replace function public.kds_marcar_preparando(p_order uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  update public.orders o set status = 'preparando'
  where o.id = p_order and o.status = 'pendiente' and not privado.por_confirmar(o)
    and o.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos());
end $$;

-- What goes into a dish, for whoever cooks it or is asked about it. It is read here, because what ingredients cost stands beside
-- their names.
create or replace function public.receta_de_platillo(p_product uuid)
returns table (id uuid, nombre text, cantidad numeric, unidad text, notas text) language sql stable security definer
set search_path = ''
as $$
  select r.id, i.name, r.quantity, i.unit, r.notes
  from public.product_recipes r join public.ingredients i on i.id = r.ingredient_id
  where r.product_id = p_product and r.company_id = privado.empresa()
    and privado.tiene_rol('admin', 'co_admin', 'encargado', 'cocinero', 'cajero', 'mesero')
  order by r.orden
$$;

create or replace function public.kds_pines_admin(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return jsonb_build_object('areas', (
    select coalesce(jsonb_agg(jsonb_build_object('id', a.id, 'pin_code', a.pin_code)), '[]')
    from public.work_areas a where a.branch_id = p_branch));
end $$;

-- Changes the general PIN (pin_code) or the expeditor's (pin_expedidor). Screens ask for the new one when they open.
create or replace function public.kds_guardar_pin(p_branch uuid, p_campo text, p_pin text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  puesto text := case p_campo when 'pin_code' then 'general' when 'pin_expedidor' then 'expedidor' end;
  cifrado text;
  usado boolean;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if puesto is null then
    raise exception 'No se reconoce el PIN que quieres cambiar';
  end if;
  if (p_pin ~ '^[0-9]{4,6}$') is not true then
    raise exception 'El PIN debe tener de 4 a 6 números';
  end if;
  -- Asked in a statement of its own: each sees what was there when it began, and this one may wait for another PIN to
  -- be given out.
  usado = privado.pin_abre_cocina(p_branch, p_pin, menos => puesto);
  if usado or exists (select from public.work_areas a where a.branch_id = p_branch and btrim(a.pin_code) = p_pin)
  then
    raise exception 'Ese PIN ya se usa en la cocina: elige otro';
  end if;
  cifrado = extensions.crypt(p_pin, extensions.gen_salt('bf', 8));
  insert into privado.pines_cocina as p (branch_id, general, expedidor)
  values (p_branch, case puesto when 'general' then cifrado end, case puesto when 'expedidor' then cifrado end)
  on conflict (branch_id) do update
    set general = coalesce(excluded.general, p.general), expedidor = coalesce(excluded.expedidor, p.expedidor);
  delete from privado.estaciones_cocina e where e.branch_id = p_branch and e.modo = puesto;
end $$;

create or replace function privado.cerrar_estaciones_del_area() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  delete from privado.estaciones_cocina e where e.area_id = new.id;
  return null;
end $$;

create trigger cerrar_estaciones_del_area after update of pin_code on public.work_areas
  for each row when (old.pin_code <> new.pin_code) execute function privado.cerrar_estaciones_del_area();

-- The accounts in use by the screens of a branch, or of all ('*').
create or replace function privado.cuentas_de_cocina(empresa uuid, sucursal text) returns uuid[] language sql stable
set search_path = ''
as $$
  select coalesce(array_agg(a.id), '{}')
  from public.pantallas_cocina k
  join auth.users a on a.id = k.user_id and (a.banned_until is null or a.banned_until <= now())
  join public.user_branches u on u.user_id = k.user_id
  join public.branches b on b.id = u.branch_id
  where b.company_id = empresa and sucursal in ('*', b.id::text)
$$;

-- For the function that saves integrations. Null takes the code away.
create or replace function public.cocina_guardar_codigo(p_company uuid, p_branch text, p_codigo text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  viejas uuid[] := privado.cuentas_de_cocina(p_company, p_branch);
begin
  if p_branch <> '*' and not exists (
    select from public.branches b where b.id::text = p_branch and b.company_id = p_company)
  then
    raise exception 'Esa sucursal no existe';
  end if;
  if p_codigo !~ '^[0-9]{4,12}$' then
    raise exception 'El código debe tener de 4 a 12 números';
  end if;
  insert into public.company_integrations (company_id, provider) values (p_company, 'kitchen') on conflict do nothing;
  delete from public.company_integration_secrets s
  where s.company_id = p_company and s.provider = 'kitchen' and s.name = p_branch;
  insert into public.company_integration_secrets (company_id, provider, name, value)
  select p_company, 'kitchen', p_branch, extensions.crypt(p_codigo, extensions.gen_salt('bf', 8))
  where p_codigo is not null;
  update public.company_integrations i
  set enabled = codigos.de is not null,
    secret_hint = case when codigos.de is null then '{}' else
      jsonb_build_object('codes', jsonb_build_object('keys', codigos.de)) end
  from (select jsonb_agg(s.name order by s.name) as de from public.company_integration_secrets s
    where s.company_id = p_company and s.provider = 'kitchen') codigos
  where i.company_id = p_company and i.provider = 'kitchen';
  -- Whoever had a tablet in hand may have given its account a password. So the accounts end with the code; screens whose
  -- code is still good sign in to new ones by themselves.
  perform privado.bloquear_cuentas(viejas);
  -- Whatever strangers have tried says nothing about the new one.
  delete from privado.intentos i where starts_with(i.clave, 'codigo de cocina ' || p_company);
end $$;

-- Whether a code opens the branch's screens: 'si'; 'no'; after too many tries 'espera' for an hour, or 'manana'; 'sucursal'
-- when the restaurant has no such branch. Strangers may try few codes a day, all together, and one of them still fewer. The
-- longer a code, the more tries it bears: guesses at short ones keep no tablet out that has a long one. From where a screen
-- was opened before, nobody waits for what strangers do.
create or replace function public.cocina_probar_codigo(p_company uuid, p_branch uuid, p_codigo text, p_direccion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  conocida boolean := exists (
    select from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
    where p.company_id = p_company and p_direccion = k.direccion);
  codigo text;
  llave text := concat_ws(' ', 'codigo de cocina', p_company, case when conocida then p_direccion else length(p_codigo)::text end);
begin
  if not exists (select from public.branches b where b.id = p_branch and b.company_id = p_company and b.is_active) then
    return '{"abre": "sucursal"}';
  end if;
  if conocida and not privado.contar_intento(llave, 12, interval '1 hour') then
    return '{"abre": "espera"}';
  elsif not conocida and not (privado.contar_de_direccion(llave || ' desde', p_direccion, 10, interval '1 day')
    and privado.contar_intento(llave, (3 * 10 ^ least(length(p_codigo) - 3, 6))::integer, interval '1 day'))
  then
    return '{"abre": "manana"}';
  end if;
  codigo = (
    select s.value from public.company_integration_secrets s
    where s.company_id = p_company and s.provider = 'kitchen' and s.name in ('*', p_branch::text)
      and s.value = extensions.crypt(p_codigo, s.value) limit 1);
  if codigo is null then
    return '{"abre": "no"}';
  end if;
  delete from privado.intentos where clave = llave;
  -- Each time makes an account. More than all tablets of a restaurant need in a day is somebody's script.
  if not privado.contar_intento('pantallas con ' || md5(codigo), 200, interval '1 day') then
    return '{"abre": "manana"}';
  end if;
  return '{"abre": "si"}';
end $$;

-- Makes an account that of a tablet of the branch.
create or replace function public.cocina_registrar_pantalla(p_user uuid, p_branch uuid, p_direccion text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.profiles (user_id, company_id, full_name)
  select p_user, b.company_id, left('Cocina ' || b.name, 200) from public.branches b where b.id = p_branch;
  insert into public.user_branches (user_id, branch_id) values (p_user, p_branch);
  insert into public.pantallas_cocina (user_id, direccion) values (p_user, p_direccion);
  -- Tablets that have signed in anew since, or were put away. Their profiles would be left among the people.
  with idas as (
    delete from public.pantallas_cocina k where k.created_at < now() - interval '90 days'
      and not exists (select from auth.sessions s where s.user_id = k.user_id)
    returning k.user_id
  )
  delete from public.profiles p using idas where p.user_id = idas.user_id;
end $$;

-- How the kitchen worked on one date of the branch. A round is finished when its last dish was crossed off, and in time
-- when that took no longer than the minutes after which the screens show it red.
create or replace function public.cocina_panel(p_branch uuid, p_fecha date) returns jsonb
language plpgsql stable security definer set search_path = ''
-- A day's dishes are looked up one by one. A join of another kind would read all that any kitchen has ever crossed off.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  zona text := privado.zona(privado.empresa(), p_branch);
  desde timestamptz := p_fecha::timestamp at time zone zona;
  hasta timestamptz := (p_fecha + 1)::timestamp at time zone zona;
  -- As long as a charged round stays on the screens, as pedidos_de_cocina says.
  vigencia interval := case when privado.cocina_termina(p_branch) then interval '1 day' else interval '3 hours' end;
  -- What was ordered before midnight is still on the fire after it.
  a_la_vista timestamptz := case when now() >= desde and now() < hasta then least(desde, now() - vigencia) else desde end;
  rojo integer := coalesce((select nullif(k.minutos_rojo, 0) from public.kitchen_settings k where k.branch_id = p_branch), 15);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return (
    with platillos as materialized (
      select i.id, i.order_id, coalesce(i.batch_id::text, 'legacy-' || i.order_id) as ronda, i.product_id, i.quantity,
        i.created_at as entro, t.crossed_at as salio, i.recibido_en > i.created_at + interval '3 hours' as llego_tarde
      from public.order_items i
      join public.orders o on o.id = i.order_id and o.status <> 'cancelado'
      -- Asked by branch and time, or the database reads every dish that was ever crossed off.
      left join public.kitchen_crossed_items t on t.order_item_id = i.id and t.branch_id = p_branch and t.crossed_at >= a_la_vista
      where i.branch_id = p_branch and i.created_at >= a_la_vista and i.created_at < hasta
        -- Nobody crosses off a beer that no kitchen makes, and it would be on the fire all day.
        and (t.crossed_at is not null or privado.se_prepara(i.product_id, p_branch))
    ),
    vistas as materialized (
      select r.*, o.order_number as folio, o.order_type, o.is_takeaway, o.source, m.table_number,
        extract(epoch from r.salio - r.entro) / 60 as minutos,
        r.salio is null and (o.status <> 'pagado' or r.entro > now() - vigencia and r.llego_tarde is not true) as abierta
      from (
        select p.ronda, p.order_id, min(p.entro) as entro, bool_or(p.llego_tarde) as llego_tarde, coalesce(sum(p.quantity) filter (where p.salio is null), 0) as pendientes,
          coalesce(case when bool_and(p.salio is not null) then max(p.salio) end,
            (select min(c.completed_at) from public.kitchen_completed_batches c where c.batch_id = p.ronda and c.branch_id = p_branch))
            as salio
        from platillos p group by p.ronda, p.order_id
      ) r
      join public.orders o on o.id = r.order_id
      left join public.restaurant_tables m on m.id = o.table_id
    ),
    rondas as (select * from vistas where entro >= desde)
    select jsonb_build_object(
      'minutos_rojo', rojo,
      'comandas', (select count(*) from rondas),
      'terminadas', (select count(*) from rondas where salio is not null),
      'en_curso', (select count(*) from vistas where abierta),
      'a_tiempo', (select count(*) from rondas where minutos <= rojo),
      'promedio_min', (select round(avg(minutos), 1) from rondas),
      'por_hora', (
        select coalesce(jsonb_agg(to_jsonb(h) order by h.hora), '[]') from (
          select extract(hour from entro at time zone zona)::integer as hora, count(*) as comandas,
            round(avg(minutos), 1) as promedio_min
          from rondas group by 1) h),
      'areas', (
        select coalesce(jsonb_agg(to_jsonb(a) order by a.platillos desc, a.nombre), '[]') from (
          select w.name as nombre, sum(p.quantity) as platillos,
            round(avg(extract(epoch from p.salio - p.entro) / 60), 1) as promedio_min
          from platillos p
          join public.products x on x.id = p.product_id
          join public.work_areas w on w.branch_id = p_branch and w.is_active
            and (w.id = x.work_area_id or w.id = any (x.areas_extra))
          where p.entro >= desde
          group by w.id) a),
      'tardadas', (
        select coalesce(jsonb_agg(to_jsonb(t) order by t.minutos desc), '[]') from (
          select ronda, folio, order_type, is_takeaway, source, table_number, entro as creado_en, round(minutos, 1) as minutos
          from rondas where minutos > rojo order by rondas.minutos desc limit 10) t),
      'abiertas', (
        select coalesce(jsonb_agg(to_jsonb(a) order by a.creado_en), '[]') from (
          select ronda, folio, order_type, is_takeaway, source, table_number, entro as creado_en, pendientes
          from vistas where abierta) a)));
end $$;

create trigger tocar_updated_at before update on public.branches
  for each row execute function privado.tocar_updated_at();

-- The restaurant's kitchen tablets: accounts with a profile, but no people. Whatever lists the staff leaves them out.
create or replace function privado.pantallas() returns setof uuid language sql stable security definer set search_path = ''
as $$
  select k.user_id from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
  where p.company_id = (select privado.empresa())
$$;

create or replace function privado.es_operador() returns boolean language sql stable security definer set search_path = ''
as $$
  select privado.sesion_vigente() and exists (select from public.platform_admins where user_id = auth.uid())
$$;

-- The restaurant that a branch belongs to.
create or replace function privado.empresa_de_sucursal(sucursal uuid) returns uuid language sql stable security definer
set search_path = ''
as $$ select company_id from public.branches where id = sucursal $$;

-- Before insert or update on tables with branch_id and company_id: the branch decides about the restaurant,
-- whatever was sent.
create or replace function privado.empresa_segun_sucursal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  return new;
end $$;

-- Whoever opens a branch works there. A co-administrator does too, who changes no other memberships.
create or replace function privado.ligar_a_quien_la_abre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.user_branches (user_id, branch_id)
  select p.user_id, new.id from public.profiles p where p.user_id = auth.uid() and p.company_id = new.company_id;
  return null;
end $$;

create trigger ligar_a_quien_la_abre after insert on public.branches
  for each row execute function privado.ligar_a_quien_la_abre();

-- Whatever somebody did is shown by his name: under a colleague's it would be the colleague's doing.
create or replace function privado.exigir_nombre_de_uno() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.profiles p where p.company_id = new.company_id and p.user_id <> new.user_id
    and privado.para_buscar(p.full_name) = privado.para_buscar(new.full_name))
  then
    raise exception 'Alguien de tu equipo ya se llama así: agrega tu otro apellido';
  end if;
  return new;
end $$;

create trigger exigir_nombre_de_uno before update of full_name on public.profiles
  for each row when (current_user = 'authenticated' and new.full_name <> old.full_name) execute function privado.exigir_nombre_de_uno();

-- Allowed on another restaurant's host too: the point of sale opened there finds its own restaurant by this read.
create policy personal_lee on public.companies for select to authenticated
  using (id = (select privado.empresa_propia()));

create policy admin_cambia on public.companies for update to authenticated
  using (id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (id = (select privado.empresa()));

create policy publico_lee on public.branches for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);

create policy personal_lee on public.branches for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_crea on public.branches for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_cambia on public.branches for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()));

create policy propio_lee on public.profiles for select to authenticated
  using (user_id = (select auth.uid()));

-- Only those see colleagues whose screens show names.
create policy servicio_lee on public.profiles for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero'))
    and user_id not in (select privado.pantallas()));

create policy propio_cambia on public.profiles for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create policy propio_lee on public.user_roles for select to authenticated
  using (user_id = (select auth.uid()));

create policy personal_lee on public.user_roles for select to authenticated
  using (company_id = (select privado.empresa()));

create policy propio_lee on public.user_branches for select to authenticated
  using (user_id = (select auth.uid()));

create policy personal_lee on public.user_branches for select to authenticated
  using (branch_id in (select id from public.branches where company_id = (select privado.empresa())));

create policy admin_escribe on public.user_branches for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin'))
    and exists (select from public.profiles p where p.user_id = user_branches.user_id));

-- Whether one more try is allowed under this key. Counted before anything is compared: of many tries sent at once each
-- waits here for the one before it. Whoever gets it right forgets the key with a delete. A day's tries are new each day at
-- eight by Greenwich, when America sleeps and Spain begins to work: whoever is told to go on tomorrow can.
create or replace function privado.contar_intento(llave text, maximo integer, ventana interval, cuantos integer default 1)
returns boolean language plpgsql set search_path = ''
as $$
declare
  cuentan_desde timestamptz := greatest(now() - ventana, case when ventana = interval '1 day' then
    date_trunc('day', now() - interval '8 hours', 'UTC') + interval '8 hours' end);
  van integer;
begin
  delete from privado.intentos where clave in (
    select i.clave from privado.intentos i where i.desde < now() - interval '1 day' and i.clave <> llave
    order by i.desde limit 3 for update skip locked);
  insert into privado.intentos as i (clave, veces) values (llave, cuantos)
  on conflict (clave) do update
    set veces = case when i.desde > cuentan_desde then i.veces + cuantos else cuantos end,
      desde = case when i.desde > cuentan_desde then i.desde else now() end
  returning veces into van;
  return van <= maximo;
end $$;

-- The same for whoever asks from a network address. An IPv6 address counts as the network that it lies in, and five times
-- as much is the limit for all networks of a line: a house has one of them or 65,536.
create or replace function privado.contar_de_direccion(llave text, direccion text, maximo integer, ventana interval,
  cuantos integer default 1) returns boolean language sql set search_path = ''
as $$
  select case
    when direccion is null or strpos(direccion, ':') = 0 then
      privado.contar_intento(concat_ws(' ', llave, direccion), maximo, ventana, cuantos)
    when privado.contar_intento(concat_ws(' ', llave, network(set_masklen(direccion::inet, 64))), maximo, ventana, cuantos)
    then privado.contar_intento(concat_ws(' ', llave, network(set_masklen(direccion::inet, 48))), 5 * maximo, ventana, cuantos)
    else false end
$$;

-- Up to this moment; a day may have several rows.
create view privado.ventas_por_dia as
  select branch_id, dia, pedidos, venta from privado.ventas_diarias
  union all
  select branch_id, dia, pedidos, venta from privado.ventas_por_sumar;

-- Whether the restaurant signed up within the last month, or has sold on fewer than five days: a month can be waited for.
create or replace function privado.es_nueva(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.companies c where c.id = empresa and (c.created_at > now() - interval '30 days'
    or 5 > (select count(distinct d.dia) from public.branches b join privado.ventas_por_dia d on d.branch_id = b.id
      where b.company_id = c.id and d.pedidos > 0)))
$$;

-- Refuses what an ended restaurant may not do any more: write to strangers from the platform's address, or have it keep what
-- everybody can load. Its books and tills go on.
create or replace function privado.exigir_vigente(empresa uuid) returns void language plpgsql stable set search_path = ''
as $$
begin
  if exists (select from public.companies c where c.id = empresa and c.status = 'cancelled') then
    raise exception 'Tu restaurante ya no está activo en Tavrix, así que esto ya no se puede.';
  end if;
end $$;

-- Whether the restaurant may use so much more today of what costs the platform money or room. Anybody can open a thousand
-- of them, so all new ones have one limit together; what each needs to begin with (`propios`), nobody can use up for it.
create or replace function privado.cabe_de_nueva(clase text, empresa uuid, propios integer, de_todas integer,
  cuantos integer default 1) returns boolean language sql set search_path = ''
as $$
  select case
    when not privado.es_nueva(empresa) then true
    when privado.contar_intento(concat_ws(' ', clase, 'de nueva', empresa), propios, interval '1 day', cuantos) then true
    else privado.contar_intento(clase || ' de nuevas', de_todas, interval '1 day', cuantos) end
$$;

-- Refuses whoever has typed too many wrong PINs of this kind in the branch. Gives the key under which they count.
create or replace function privado.exigir_intento_de_pin(clase text, sucursal uuid, maximo integer default 5) returns text
language plpgsql set search_path = ''
as $$
declare
  llave text := concat_ws(' ', clase, sucursal, auth.uid());
begin
  if not privado.contar_intento(llave, maximo, interval '10 minutes') then
    raise exception 'Demasiados intentos con el PIN. Espera 10 minutos.' using hint = 'muchos_intentos';
  end if;
  return llave;
end $$;

-- Whether the PIN is the branch's. A wrong one must not be answered with an exception, which would take back the count.
create or replace function privado.es_pin_de_cancelacion(sucursal uuid, escrito text) returns boolean language plpgsql
set search_path = ''
as $$
declare
  guardado text := (select p.pin from privado.pines_cancelacion p where p.branch_id = sucursal);
  llave text;
begin
  if guardado is null then
    raise exception 'Configura el PIN en Configuración → Caja' using hint = 'sin_pin';
  end if;
  llave = privado.exigir_intento_de_pin('cancelacion', sucursal);
  if extensions.crypt(escrito, guardado) is distinct from guardado then
    return false;
  end if;
  delete from privado.intentos where clave = llave;
  return true;
end $$;

-- The answer of a function that refuses and keeps what it has written, such as the count of wrong tries. An exception
-- would take that back; to the client both look the same.
create or replace function privado.rechazar(mensaje text, pista text default null, detalle text default null) returns jsonb language plpgsql set search_path = ''
as $$
begin
  perform set_config('response.status', '400', true);
  return jsonb_build_object('code', 'P0001', 'message', mensaje, 'details', detalle, 'hint', pista);
end $$;

-- Uses up the permission that a right PIN has left by this moment, if there is one.
create or replace function privado.gastar_permiso(sucursal uuid, hasta timestamptz default 'infinity') returns boolean language plpgsql set search_path = ''
as $$
begin
  delete from privado.permisos_de_encargado where id = (
    select p.id from privado.permisos_de_encargado p
    where p.user_id = auth.uid() and p.branch_id = sucursal and p.vence_at > now()
      and p.vence_at - interval '15 minutes' <= hasta
    order by p.id limit 1 for update skip locked);
  return found;
end $$;

-- Refuses what only a manager may allow, unless the caller is one or one has just typed the PIN.
create or replace function privado.exigir_encargado(sucursal uuid, asunto text) returns void language plpgsql set search_path = ''
as $$
begin
  if privado.tiene_rol('admin', 'co_admin', 'encargado') then
    return;
  end if;
  if not privado.gastar_permiso(sucursal) then
    raise exception '% autoriza un encargado con el PIN', asunto using hint = 'pide_encargado';
  end if;
end $$;

-- What may be taken off an amount on nobody's word but the cashier's: 20 %.
create or replace function privado.descuento_libre(importe numeric, decimales integer) returns numeric language sql immutable
set search_path = ''
as $$ select round(importe * 0.2, decimales) $$;

-- How many decimals people pay with in the restaurant's currency.
create or replace function privado.decimales(empresa uuid) returns integer language sql stable security definer set search_path = ''
as $$
  select coalesce((select p.decimales from public.companies c join privado.paises() p using (currency)
    where c.id = empresa limit 1), 2)
$$;

-- Whether a discount takes off more than another, by as much as people can pay with. Where no cents go round, a till that was
-- open during an update reckons in hundredths, and so do accounts from before it.
create or replace function privado.rebaja_mas(empresa uuid, descuento numeric, otro numeric) returns boolean language sql stable
set search_path = ''
as $$ select descuento > otro and descuento - otro >= case privado.decimales(empresa) when 0 then 1 else 0.01 end $$;

create or replace function privado.exigir_descuento(sucursal uuid, importe numeric, descuento numeric) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := (select b.company_id from public.branches b where b.id = sucursal);
begin
  if privado.rebaja_mas(empresa, descuento, privado.descuento_libre(importe, privado.decimales(empresa))) then
    perform privado.exigir_encargado(sucursal, 'Un descuento mayor al 20 % lo');
  end if;
end $$;

create or replace function public.check_void_pin(p_pin text default null, p_branch uuid default null) returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if not privado.es_pin_de_cancelacion(p_branch, p_pin) then
    return false;
  end if;
  delete from privado.permisos_de_encargado where user_id = auth.uid() and vence_at < now();
  insert into privado.permisos_de_encargado (user_id, branch_id) values (auth.uid(), p_branch);
  return true;
end $$;

create or replace function public.set_pin_cancelacion(p_branch uuid, p_pin text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin');
  if p_pin !~ '^[0-9]{6}$' or p_pin is null then
    raise exception 'El PIN debe tener 6 números';
  end if;
  if p_pin ~ '^(.)\1{5}$' or p_pin in ('123456', '012345', '654321', '543210') then
    raise exception 'Ese PIN es muy fácil de adivinar; elige otro';
  end if;
  insert into privado.pines_cancelacion (branch_id, pin)
  values (p_branch, extensions.crypt(p_pin, extensions.gen_salt('bf', 8)))
  on conflict (branch_id) do update set pin = excluded.pin, corto = false;
end $$;

create or replace function public.pin_cancelacion_estado(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin');
  return jsonb_build_object('corto', coalesce(
    (select p.corto from privado.pines_cancelacion p where p.branch_id = p_branch), false));
end $$;

-- Shuts accounts out at once. Their sessions end after the ban, which keeps new ones from opening meanwhile, and so does
-- the shift that nobody could clock out of any more.
create or replace function privado.bloquear_cuentas(cuentas uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  update auth.users a set banned_until = now() + interval '100 years' where a.id = any (cuentas);
  delete from auth.sessions s where s.user_id = any (cuentas);
  update public.time_clock_entries t set clock_out = now() where t.user_id = any (cuentas) and t.clock_out is null;
end $$;

create or replace function privado.puede_entrar(persona uuid) returns boolean language sql stable security definer set search_path = ''
as $$ select exists (select from auth.users a where a.id = persona and (a.banned_until is null or a.banned_until <= now())) $$;

-- When somebody was last there. A till stays signed in for months: its session is renewed each hour.
create or replace function privado.ultimo_acceso(cuenta uuid) returns timestamptz language sql stable set search_path = ''
as $$
  select greatest(a.last_sign_in_at, (select max(s.refreshed_at) from auth.sessions s where s.user_id = a.id))
  from auth.users a where a.id = cuenta
$$;

-- A document with what somebody has changed of it, down to its smallest parts, so that others' changes stay. A list is one
-- value.
create or replace function privado.fundir(guardado jsonb, cambios jsonb) returns jsonb language plpgsql immutable
set search_path = ''
as $$
begin
  if jsonb_typeof(guardado) <> 'object' or jsonb_typeof(cambios) <> 'object' or guardado is null then
    return cambios;
  end if;
  return guardado || coalesce((
    select jsonb_object_agg(c.key, privado.fundir(guardado -> c.key, c.value)) from jsonb_each(cambios) c), '{}');
end $$;

-- Refuses to replace as a whole what somebody else has changed since its form read it. `nuevo` is what the form writes: where
-- that stands already, only its answer had got lost. Older clients tell nothing of what they read.
create or replace function privado.exigir_lo_leido(leido jsonb, hay jsonb, nuevo jsonb) returns void language plpgsql immutable
set search_path = ''
as $$
begin
  if hay <> leido and hay <> nuevo then
    raise exception 'Alguien más lo cambió mientras lo editabas' using hint = 'cuenta_cambiada';
  end if;
end $$;

-- An amount in the restaurant's currency that buys what this one buys in Mexico, for what has to begin with some amount.
create or replace function privado.como_en_mexico(empresa uuid, pesos numeric) returns numeric language sql stable security definer
set search_path = ''
as $$
  select pesos * coalesce((select p.redondo from public.companies c join privado.paises() p using (currency)
    where c.id = empresa limit 1), 100) / 100
$$;

-- An amount as people read it, in the restaurant's own currency.
create or replace function privado.con_moneda(empresa uuid, monto numeric) returns text language sql stable security definer
set search_path = ''
as $$
  select case c.currency when 'PEN' then 'S/' when 'GTQ' then 'Q' when 'CRC' then '₡' when 'EUR' then '€' else '$' end
    || case when c.locale ~ '^es-(AR|BO|CL|CO|CR|EC|ES|PY|UY|VE)$' then translate(escrito, ',.', '.,') else escrito end
  from public.companies c cross join to_char(monto,
    'FM999,999,990' || case privado.decimales(empresa) when 2 then '.00' else '' end) escrito
  where c.id = empresa
$$;

-- Rounds as the client does, so that both come to the same cent. What comes out of a percentage or a share is rounded to what
-- people pay with.
create or replace function privado.redondear_centavos(valor double precision, decimales integer default 2) returns numeric
language sql immutable set search_path = ''
as $$
  select (floor((valor + 2.220446049250313e-16) * power(10, decimales) + 0.5) / power(10, decimales))::numeric(12, 2)
$$;

-- When something was done without network: as the device says, unless its clock is plainly wrong.
create or replace function privado.hora_de_captura(hora timestamptz) returns timestamptz language sql stable set search_path = ''
as $$ select case when hora between now() - interval '30 days' and now() then hora else now() end $$;

-- What the call with this key answered before. Null: the key is new, and the caller keeps its own answer under it.
-- Somebody who repeats a call that is still running waits here for its end.
create or replace function privado.respuesta_anterior(empresa uuid, llave text) returns jsonb language plpgsql
set search_path = ''
as $$
begin
  insert into privado.operaciones (company_id, clave) values (empresa, llave) on conflict do nothing;
  if found then
    -- A till may lie in a drawer until the next season, with a sale in its queue whose answer got lost. What comes even
    -- later is refused by the ids of its orders and lines, which are there already.
    delete from privado.operaciones where (company_id, clave) in (
      select o.company_id, o.clave from privado.operaciones o where o.created_at < now() - interval '1 year'
      order by o.created_at limit 3 for update skip locked);
    return null;
  end if;
  return (select o.respuesta from privado.operaciones o where o.company_id = empresa and o.clave = llave);
end $$;

create or replace function privado.guardar_respuesta(empresa uuid, llave text, contestada jsonb) returns void language sql
set search_path = ''
as $$ update privado.operaciones set respuesta = contestada where company_id = empresa and clave = llave $$;

-- What the guests of the current month paid with cards at the branch, tips included.
create or replace function public.cobrado_con_tarjeta(p_branch uuid) returns numeric language plpgsql stable security definer
set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  zona text := privado.zona(privado.empresa(), p_branch);
  mes timestamp := date_trunc('month', now() at time zone zona);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return (
    select coalesce(sum(p.cobrado), 0) from public.pagos_de_pedidos p
    where p.branch_id = p_branch and p.metodo = 'tarjeta' and p.paid_at >= mes at time zone zona
      and p.paid_at < (mes + interval '1 month') at time zone zona);
end $$;

-- Notes which tips only the terminals know of. Tills may record an account after its charge was read: each reading begins
-- some days before the last one, and looks at them again.
create or replace function privado.anotar_propinas(empresa uuid, desde timestamptz, hasta timestamptz) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  update public.mp_cobros c set propina = coalesce(p.propina, 0)
  from public.mp_cobros l
  left join jsonb_to_recordset(privado.conciliar_terminal(empresa, desde::date - 1, hasta::date + 1) -> 'propinas')
    p (id text, propina numeric) on p.id = l.id
  where l.company_id = empresa and l.fecha between desde and hasta
    and c.company_id = empresa and c.id = l.id and c.propina <> coalesce(p.propina, 0);
end $$;

-- Restaurants whose service was not asked yet today; it is each morning, when the night's last guests have paid. Who cannot
-- be read is tried again after an hour.
create or replace function privado.lecturas_pendientes() returns table (company_id uuid) language sql stable set search_path = ''
as $$
  select i.company_id
  from public.company_integrations i
  left join privado.mp_lecturas l on l.company_id = i.company_id
  cross join lateral (select privado.zona(i.company_id, null) as zona) z
  where i.provider = 'mercadopago' and i.enabled
    and coalesce(l.intento_at, '-infinity') < now() - interval '1 hour'
    and (l.cobros >= (date_trunc('day', now() at time zone z.zona - interval '5 hours') + interval '5 hours') at time zone z.zona)
      is not true
$$;

-- Gives out the next of them, each to one caller, and from when on it is to be read: some days before the last reading,
-- since charges are refunded and tills send accounts late; the first time the last two months.
create or replace function public.mp_lecturas_tomar() returns table (empresa uuid, desde timestamptz) language sql security definer
set search_path = ''
as $$
  insert into privado.mp_lecturas as l (company_id, intento_at)
  select p.company_id, now() from privado.lecturas_pendientes() p order by 1 limit 10
  on conflict (company_id) do update set intento_at = excluded.intento_at
    where coalesce(l.intento_at, '-infinity') < now() - interval '1 hour'
  returning l.company_id, case when l.cobros_desde < now() - interval '60 days' and l.cobros > now() - interval '59 days'
    then l.cobros - interval '3 days' else now() - interval '62 days' end
$$;

-- Where a reading of so many days begins: no day may be left out between it and the last one.
create or replace function public.mp_leer_desde(p_company uuid, p_dias integer) returns timestamptz language sql stable
set search_path = ''
as $$
  select greatest(least(now() - p_dias * interval '1 day', (
    select l.cobros from privado.mp_lecturas l where l.company_id = p_company)), now() - interval '62 days')
$$;

-- Keeps what the service said; what people answered to it stays. Called by mp-sync alone, with the moment from which it has
-- read everything.
create or replace function public.mp_guardar_cobros(p_company uuid, p_leidos jsonb, p_desde timestamptz default null) returns void
language sql set search_path = ''
as $$
  insert into public.mp_cobros (company_id, id, fecha, estado, terminal, tipo, marca, monto, comision, reembolsado)
  select p_company, c.* from jsonb_to_recordset(p_leidos) c (id text, fecha timestamptz, estado text, terminal text, tipo text,
    marca text, monto numeric, comision numeric, reembolsado numeric)
  order by c.id
  on conflict (company_id, id) do update set fecha = excluded.fecha, estado = excluded.estado, terminal = excluded.terminal,
    tipo = excluded.tipo, marca = excluded.marca, monto = excluded.monto, comision = excluded.comision,
    reembolsado = excluded.reembolsado;
  insert into privado.mp_lecturas as l (company_id, cobros, cobros_desde) values (p_company, now(), p_desde)
  on conflict (company_id) do update set cobros = excluded.cobros,
    cobros_desde = case when excluded.cobros_desde > l.cobros then excluded.cobros_desde
      else least(l.cobros_desde, excluded.cobros_desde) end;
  select privado.anotar_propinas(p_company, min(c.fecha), max(c.fecha)) from jsonb_to_recordset(p_leidos) c (fecha timestamptz);
$$;

-- A refund lowers the expense that was made from its charge, unless somebody has given that another amount.
create or replace function public.mp_guardar_cargos(p_company uuid, p_leidos jsonb) returns void language sql set search_path = ''
as $$
  update public.expenses g set amount = l.monto - coalesce(l.reembolsado, 0)
  from jsonb_to_recordset(p_leidos) l (id text, monto numeric, reembolsado numeric)
  join public.mp_cargos c on c.company_id = p_company and c.id = l.id
  where g.id = c.expense_id and g.id = c.gasto_por_crear and g.amount = c.monto - coalesce(c.reembolsado, 0)
    and coalesce(l.reembolsado, 0) <> coalesce(c.reembolsado, 0);
  insert into public.mp_cargos (company_id, id, fecha, estado, comercio, monto, reembolsado)
  select p_company, c.* from jsonb_to_recordset(p_leidos) c (id text, fecha timestamptz, estado text, comercio text,
    monto numeric, reembolsado numeric)
  order by c.id
  on conflict (company_id, id) do update set fecha = excluded.fecha, estado = excluded.estado, comercio = excluded.comercio,
    monto = excluded.monto, reembolsado = excluded.reembolsado;
  insert into privado.mp_lecturas (company_id, cargos) values (p_company, now())
  on conflict (company_id) do update set cargos = excluded.cargos;
$$;

-- Whose charges mp-sync may read for the caller. Each time it asks the service for up to some hundred pages.
create or replace function public.mp_permitir() returns uuid language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if not privado.contar_intento('mp-sync ' || privado.empresa(), 20, interval '10 minutes') then
    raise exception 'Demasiadas actualizaciones seguidas. Espera unos minutos.';
  end if;
  return privado.empresa();
end $$;

-- Terminals that charged something in the period and are no branch's: what was kept of it lowers nobody's profit. A
-- restaurant with one branch need not say whose they are.
create or replace function privado.terminales_sin_sucursal(empresa uuid, desde timestamptz, hasta timestamptz) returns jsonb
language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(distinct coalesce(c.terminal, 'sin número')), '[]')
  from public.mp_cobros c
  where c.company_id = empresa and c.estado = 'approved' and c.fecha >= desde and c.fecha < hasta
    and (select count(*) > 1 from public.branches b where b.company_id = empresa)
    and c.branch_id is null
    and not exists (select from public.branches b where b.company_id = empresa and c.terminal = any (b.mp_terminales))
$$;

create or replace function privado.terminales_conectadas(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.company_integrations i
    where i.company_id = empresa and i.provider = 'mercadopago' and i.enabled)
$$;

-- What keeps the terminals' commission from being known in a branch's period: days with cards of which the service was not
-- asked, and terminals that are no branch's.
create or replace function public.comision_por_leer(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  p record;
  lectura privado.mp_lecturas;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  select * into lectura from privado.mp_lecturas l where l.company_id = empresa;
  return (
    select jsonb_build_object('dias', count(distinct d.dia), 'desde', min(d.dia), 'hasta', max(d.dia),
      'terminales', privado.terminales_sin_sucursal(empresa, p.abre, p.cierra))
    from (
      select (v.paid_at at time zone p.zona)::date as dia from public.pagos_de_pedidos v
      where v.branch_id = p_branch and v.metodo = 'tarjeta' and v.paid_at >= p.abre and v.paid_at < p.cierra
        and privado.terminales_conectadas(empresa)
        and (lectura.cobros is null or v.paid_at > lectura.cobros or v.paid_at < lectura.cobros_desde)
    ) d);
end $$;

-- Of pairs, best first, those whose two sides are both still free. Null stands for no pairs.
create or replace function privado.emparejar(izquierdas integer[], derechas integer[]) returns table (izquierda integer, derecha integer)
language plpgsql immutable set search_path = ''
as $$
declare
  tomadas boolean[] := '{}';
  ocupadas boolean[] := '{}';
begin
  for n in 1 .. coalesce(cardinality(izquierdas), 0) loop
    izquierda = izquierdas[n];
    derecha = derechas[n];
    continue when tomadas[izquierda] or ocupadas[derecha];
    tomadas[izquierda] = true;
    ocupadas[derecha] = true;
    return next;
  end loop;
end $$;

-- The terminals of a restaurant and its accounts paid by card, side by side. A charge belongs to a payment of the same amount
-- within four hours, or else to one that it exceeds by a tip within one: tills record a card a little before or after.
-- Accounts of times that were not read have nothing to be compared with, and blame nobody.
create or replace function privado.conciliar_terminal(empresa uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  -- Around the period, for what was charged before midnight and recorded after it; and for the zones of the branches.
  abre timestamptz := p_desde - interval '1 day';
  cierra timestamptz := p_hasta + interval '2 days';
  lectura privado.mp_lecturas;
begin
  select * into lectura from privado.mp_lecturas l where l.company_id = empresa;
  return (
    with casas as materialized (
      select b.id, b.mp_terminales, privado.zona(empresa, b.id) as zona,
        row_number() over (order by b.is_active desc, b.display_order, b.id) = 1 as primera
      from public.branches b where b.company_id = empresa
    ),
    cobros as materialized (
      select row_number() over (order by c.fecha, c.id)::int as n, c.id, c.fecha, c.tipo, c.marca, c.comision, c.revisado, c.nota,
        c.monto - coalesce(c.reembolsado, 0) as monto, s.id as branch_id,
        (c.fecha at time zone coalesce(s.zona, p.zona))::date as dia
      from public.mp_cobros c
      join casas p on p.primera
      -- Two branches may have written down the same terminal.
      left join lateral (select * from casas s
        where coalesce(c.branch_id = s.id, c.terminal = any (s.mp_terminales)) order by s.id limit 1) s on true
      where c.company_id = empresa and c.estado = 'approved' and c.fecha >= abre and c.fecha < cierra
    ),
    cuentas as materialized (
      select row_number() over (order by o.paid_at, min(o.id::text))::int as n, o.branch_id, o.paid_at,
        (o.paid_at at time zone s.zona)::date as dia, sum(t.monto) as monto,
        string_agg('#' || o.order_number, ', ' order by o.created_at, o.id) as pedidos,
        -- Guests who shared one order were charged one by one. Payments of several orders are cut where an order ends.
        case when count(*) = 1 then min(t.partes) else array[sum(t.monto)] end as partes
      from casas s
      join public.orders o on o.branch_id = s.id and o.paid_at >= abre and o.paid_at < cierra
      cross join lateral (
        select coalesce(sum(p.monto), o.total - o.discount_amount + o.tips) as monto,
          coalesce(array_agg(p.monto), array[o.total - o.discount_amount + o.tips]) as partes
        from public.order_payments p where p.order_id = o.id and p.metodo = 'tarjeta'
        -- Of a split account that nobody paid by card, no terminal charged anything.
        having count(*) > 0 or o.payment_method = 'tarjeta') t
      where o.status = 'pagado' and o.payment_method in ('tarjeta', 'mixto') and not o.paid_online
      group by o.branch_id, s.zona, o.paid_at, case when o.is_takeaway or o.table_id is null then o.id else o.table_id end
    ),
    pagos as materialized (
      select row_number() over ()::int as n, c.n as cuenta, c.branch_id, c.paid_at, p.monto
      from cuentas c cross join lateral unnest(c.partes) p (monto)
    ),
    posibles as (
      select c.n as cobro, p.n as pago, abs(extract(epoch from c.fecha - p.paid_at)) as lejos
      from cobros c join pagos p on p.monto = c.monto
      where p.paid_at between c.fecha - interval '4 hours' and c.fecha + interval '4 hours'
        and coalesce(c.branch_id, p.branch_id) = p.branch_id
      union all
      -- By the hour, so that not every charge of a month meets every payment.
      select c.n, p.n, abs(extract(epoch from c.fecha - p.paid_at)) + 900
      from cobros c cross join generate_series(-1, 1) vecina
      join pagos p on floor(extract(epoch from p.paid_at) / 3600) = floor(extract(epoch from c.fecha) / 3600) + vecina
      where c.monto > p.monto and c.monto <= p.monto * 1.3
        and p.paid_at between c.fecha - interval '1 hour' and c.fecha + interval '1 hour'
        and coalesce(c.branch_id, p.branch_id) = p.branch_id
    ),
    parejas as materialized (
      select e.izquierda as cobro, e.derecha as pago
      from (select array_agg(p.cobro order by p.lejos, p.cobro, p.pago) as cobros,
        array_agg(p.pago order by p.lejos, p.cobro, p.pago) as pagos from posibles p) p
      cross join lateral privado.emparejar(p.cobros, p.pagos) e
    ),
    cobrado as materialized (
      select c.*, p.monto as cuenta, c.monto - p.monto as propina
      from cobros c left join parejas e on e.cobro = c.n left join pagos p on p.n = e.pago
      where c.dia between p_desde and p_hasta
    ),
    registrado as materialized (
      select c.*, f.falta from cuentas c
      left join (
        select p.cuenta, sum(p.monto) as falta from pagos p left join parejas e on e.pago = p.n
        where e.pago is null group by 1) f on f.cuenta = c.n
      where c.dia between p_desde and p_hasta and c.paid_at >= coalesce(lectura.cobros_desde, '-infinity')
        and c.paid_at <= coalesce(lectura.cobros, 'infinity')
    )
    select jsonb_build_object(
      'ultima_sync', lectura.cobros,
      'dias', (select coalesce(jsonb_agg(d order by d.dia desc), '[]') from (
        select dia, coalesce(t.monto, 0) as terminal, coalesce(t.cuantos, 0) as terminal_n, coalesce(r.monto, 0) as pos,
          coalesce(r.cuantas, 0) as pos_n, coalesce(t.propinas, 0) as propinas, coalesce(t.comision, 0) as comision,
          coalesce(t.sin_pedido, 0) as sin_pedido, coalesce(r.sin_cobro, 0) as sin_cobro
        from (select c.dia, sum(c.monto) as monto, count(*) as cuantos, sum(c.propina) as propinas, sum(c.comision) as comision,
            count(*) filter (where c.cuenta is null and not c.revisado) as sin_pedido
          from cobrado c group by 1) t
        full join (select r.dia, sum(r.monto) as monto, count(*) as cuantas, count(r.falta) as sin_cobro
          from registrado r group by 1) r using (dia)) d),
      'sin_pedido', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'monto', c.monto, 'fecha', c.fecha,
          'tipo', c.tipo, 'marca', c.marca, 'revisado', c.revisado, 'nota', c.nota) order by c.fecha desc, c.id), '[]')
        from cobrado c where c.cuenta is null),
      'sin_cobro', (select coalesce(jsonb_agg(jsonb_build_object('paid_at', r.paid_at, 'pedidos', r.pedidos, 'monto', r.falta)
          order by r.paid_at desc, r.n), '[]')
        from registrado r where r.falta is not null),
      'propinas', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'fecha', c.fecha, 'cuenta', c.cuenta,
          'propina', c.propina) order by c.fecha desc, c.id), '[]')
        from cobrado c where c.propina > 0)));
end $$;

create or replace function public.conciliacion_terminal(p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return privado.conciliar_terminal(empresa, p_desde, p_hasta) || jsonb_build_object(
    'conectada', privado.terminales_conectadas(empresa),
    'sin_sucursal', privado.terminales_sin_sucursal(empresa, p_desde, p_hasta + interval '1 day'));
end $$;

-- An explanation is not lost by opening its charge again.
create or replace function public.mp_marcar_revisado(p_id text, p_nota text, p_revisado boolean) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  escrita text := nullif(btrim(privado.recortar(p_nota, 500)), '');
begin
  perform privado.exigir_personal('admin', 'co_admin');
  update public.mp_cobros c
  set revisado = p_revisado, nota = case when p_revisado then escrita else coalesce(escrita, c.nota) end
  where c.company_id = privado.empresa() and c.id = p_id;
  if not found then
    raise exception 'Ese cobro ya no existe';
  end if;
end $$;

-- Its charges beside the expenses. What is proposed was paid within five days and for about as much; people confirm it. A
-- charge that was refunded whole needs no expense.
create or replace function public.conciliacion_tarjeta(p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa, (select b.id from public.branches b where b.company_id = empresa
    order by b.is_active desc, b.display_order, b.id limit 1));
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return (
    with cargos as materialized (
      select row_number() over (order by c.fecha, c.id)::int as n, c.*, (c.fecha at time zone zona)::date as dia
      from public.mp_cargos c
      where c.company_id = empresa and (c.estado = 'approved' or c.expense_id is not null or c.ignorado)
        and c.fecha >= (p_desde - 5)::timestamp at time zone zona and c.fecha < (p_hasta + 6)::timestamp at time zone zona
    ),
    gastos as materialized (
      select row_number() over (order by g.expense_date, g.id)::int as n, g.id, g.name, g.amount, g.expense_date, g.supplier,
        g.payment_method, case when g.por_pagar_a is null then g.expense_date else g.pagado_en end as dia
      from public.branches b join public.expenses g on g.branch_id = b.id
      where b.company_id = empresa and (g.expense_date between p_desde - 10 and p_hasta + 10
          or g.pagado_en between p_desde - 10 and p_hasta + 10)
        and not exists (select from public.mp_cargos c where c.expense_id = g.id)
    ),
    parecidos as (
      select c.n as cargo, g.n as gasto, abs(g.amount - c.monto) as distinto, abs(g.dia - c.dia) as lejos
      from cargos c join gastos g on g.dia between c.dia - 5 and c.dia + 5
      where c.expense_id is null and not c.ignorado and coalesce(g.payment_method, 'tarjeta') = 'tarjeta'
        and abs(g.amount - c.monto) <= greatest(1, c.monto * 0.02)
    ),
    sugeridos as materialized (
      select e.izquierda as cargo, e.derecha as gasto
      from (select array_agg(p.cargo order by p.distinto, p.lejos, p.cargo, p.gasto) as cargos,
        array_agg(p.gasto order by p.distinto, p.lejos, p.cargo, p.gasto) as gastos from parecidos p) p
      cross join lateral privado.emparejar(p.cargos, p.gastos) e
    )
    select jsonb_build_object(
      'ultima_sync', (select l.cargos from privado.mp_lecturas l where l.company_id = empresa),
      'cargos', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'fecha', c.fecha, 'comercio', c.comercio,
          'monto', c.monto, 'reembolsado', c.reembolsado, 'ignorado', c.ignorado, 'expense_id', c.expense_id, 'nota', c.nota,
          'gasto', l.name, 'gasto_monto', l.amount, 'sugerido_id', g.id, 'sugerido', g.name, 'sugerido_monto', g.amount,
          'gasto_por_crear', c.gasto_por_crear) order by c.fecha desc, c.id), '[]')
        from cargos c
        left join public.expenses l on l.id = c.expense_id
        left join sugeridos s on s.cargo = c.n
        left join gastos g on g.n = s.gasto
        where c.dia between p_desde and p_hasta),
      'gastos_sin_cargo', (select coalesce(jsonb_agg(jsonb_build_object('id', g.id, 'nombre', g.name, 'fecha', g.expense_date,
          'proveedor', g.supplier, 'monto', g.amount) order by g.expense_date desc, g.id), '[]')
        from gastos g
        where g.payment_method = 'tarjeta' and g.expense_date between p_desde and p_hasta
          and not exists (select from sugeridos s where s.gasto = g.n))));
end $$;

-- What a charge is: an expense (p_expense), none (p_ignorado), or not known any more. Somebody else may have said so in the
-- meantime: an expense that a charge has is only taken from it by undoing that.
create or replace function public.mp_marcar_cargo(p_id text, p_expense uuid, p_ignorado boolean, p_nota text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  cargo public.mp_cargos;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  select * into cargo from public.mp_cargos c where c.company_id = empresa and c.id = p_id for no key update;
  if not found then
    raise exception 'Ese cargo ya no existe';
  end if;
  if cargo.expense_id <> p_expense or cargo.expense_id is not null and p_expense is null and p_ignorado then
    raise exception 'Ese cargo ya tiene su gasto';
  end if;
  if p_expense is not null and not exists (select from public.expenses g where g.company_id = empresa and g.id = p_expense) then
    raise exception 'Ese gasto ya no existe';
  end if;
  update public.mp_cargos c
  set expense_id = p_expense, ignorado = coalesce(p_ignorado, false), nota = privado.recortar(p_nota, 500)
  where c.company_id = empresa and c.id = p_id;
exception when unique_violation then
  raise exception 'Ese gasto ya es de otro cargo';
end $$;

-- An expense made from a charge belongs to it at once. Two people may make it at the same time, or one while the other finds
-- the expense that was there already: then there is none to make.
create or replace function privado.gasto_de_cargo() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cargo public.mp_cargos;
begin
  select * into cargo from public.mp_cargos c
  where c.company_id = new.company_id and c.gasto_por_crear = new.id for no key update;
  if cargo.expense_id is not null or cargo.ignorado then
    raise exception 'Alguien ya aclaró ese cargo';
  end if;
  update public.mp_cargos c set expense_id = new.id where c.company_id = new.company_id and c.id = cargo.id;
  return new;
end $$;

create trigger gasto_de_cargo after insert on public.expenses for each row when (new.source = 'mercado_pago')
  execute function privado.gasto_de_cargo();

create trigger tocar_updated_at before update on privado.business_settings
  for each row execute function privado.tocar_updated_at();

create trigger tocar_updated_at before update on public.company_integrations
  for each row execute function privado.tocar_updated_at();

-- Whether the request comes from outside the restaurant's staff, signed in or not.
create or replace function privado.es_visitante() returns boolean language sql stable set search_path = ''
as $$ select current_user in ('anon', 'authenticated') and privado.rol() is null $$;

create view public.business_settings with (security_invoker = true) as
  select id, branch_id, web_enabled, delivery_enabled, pickup_enabled, delivery_fee, delivery_min_order,
    envio_gratis, web_open_time, web_close_time, web_schedule_days, updated_at,
    case when not (select privado.es_visitante()) then usa_comandera end as usa_comandera,
    case when not (select privado.es_visitante()) then comandera_tipo end as comandera_tipo,
    case when not (select privado.es_visitante()) then comandera_host end as comandera_host,
    case when not (select privado.es_visitante()) then comandera_puerto end as comandera_puerto,
    case when not (select privado.es_visitante()) then comandera_nombre end as comandera_nombre,
    case when not (select privado.es_visitante()) then comandera_ancho_mm end as comandera_ancho_mm
  from privado.business_settings;

-- The screens change this row and never create it. A restaurant's first branch sells online at once; at a later one
-- nobody may be ready to cook for the site.
create or replace function privado.crear_ajustes_de_sucursal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into privado.business_settings (branch_id, web_enabled)
  values (new.id, not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
    where b.company_id = new.company_id));
  -- Until its owner says otherwise it is open when the restaurant is: guests would order breakfast at night.
  update privado.business_settings s
  set web_open_time = a.web_open_time, web_close_time = a.web_close_time, web_schedule_days = a.web_schedule_days
  from privado.business_settings a
  where s.branch_id = new.id and a.branch_id = (select b.id from public.branches b
    where b.company_id = new.company_id and b.id <> new.id order by b.is_active desc, b.created_at, b.id limit 1);
  return new;
end $$;

create trigger crear_ajustes_de_sucursal after insert on public.branches
  for each row execute function privado.crear_ajustes_de_sucursal();

-- Whether the caller may change the restaurant's integrations. Gives the restaurant, for the edge function that does it.
create or replace function public.integraciones_permitir() returns uuid language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return privado.empresa();
end $$;

-- Whether the account is one of the restaurant's own people.
create or replace function public.trabaja_en(p_company uuid, p_usuario uuid) returns boolean language sql stable set search_path = ''
as $$ select exists (select from public.user_roles u where u.user_id = p_usuario and u.company_id = p_company) $$;

-- A provider's secrets by their names, as they are stored: encrypted.
create or replace function privado.llaves_de(empresa uuid, proveedor text) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_object_agg(s.name, s.value), '{}') from public.company_integration_secrets s
  where s.company_id = empresa and s.provider = proveedor
$$;

-- Whoever sees a branch sees how it sells.
create policy con_su_sucursal on privado.business_settings for select to anon, authenticated
  using (branch_id in (select id from public.branches));

create policy admin_cambia on privado.business_settings for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

create policy publico_lee on public.closure_days for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));

create policy personal_lee on public.closure_days for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_crea on public.closure_days for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (branch_id is null or branch_id = any ((select privado.sucursales())::uuid[])));

create policy administracion_borra on public.closure_days for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.company_integrations for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- Browsers keep the sessions of a page under its host: whoever gets the domain next would read them, and be the restaurant's
-- administrator. So they end with the domain. The hosted service notes no host, and there none ends.
create or replace function privado.cerrar_sesiones_del_dominio() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  delete from auth.sessions s where s.tag in (old.host, regexp_replace(old.host, '^www\.', ''));
  return null;
end $$;

create trigger cerrar_sesiones_al_irse after update on public.company_domains for each row
  when (old.verified_at is not null and (new.verified_at is null
    or new.revision #>> '{guia,dns,ok}' = 'false' and (old.revision #>> '{guia,dns,ok}') is distinct from 'false'))
  execute function privado.cerrar_sesiones_del_dominio();

create trigger cerrar_sesiones_al_quitarlo after delete on public.company_domains for each row
  when (old.verified_at is not null) execute function privado.cerrar_sesiones_del_dominio();

-- The name that the records of a restaurant's domains lead to.
create or replace function public.dominio_destino(p_company uuid) returns text language sql stable security definer
set search_path = ''
as $$
  select c.slug || '.' || privado.dominio_principal() from public.companies c where c.id = p_company
$$;

-- Puts a domain into the restaurant's list, unless it stands in another one's. Tells whether it does, and the code by which
-- the restaurant can prove that the domain is its own.
create or replace function public.dominio_pedir(p_company uuid, p_host text) returns jsonb language plpgsql security definer
set search_path = ''
as $$
declare
  disputado boolean;
  codigo text;
begin
  perform privado.exigir_vigente(p_company);
  if exists (select from privado.dominios_plataforma d where p_host = d.dominio or p_host like '%.' || d.dominio) then
    raise exception 'Esa dirección ya es de Tavrix. Escribe un dominio que sea tuyo.';
  end if;
  if not privado.contar_intento('dominios de ' || p_company, 100, interval '1 hour') then
    raise exception 'Son demasiados intentos. Espera una hora y vuelve a probar.';
  end if;
  -- Of two restaurants that ask at the same moment, one is the first; and two tabs of one count its domains together.
  perform pg_advisory_xact_lock(hashtextextended('dominio ' || p_host, 0));
  perform from public.companies c where c.id = p_company for no key update;

  insert into public.company_domains (company_id, host, estado) values (p_company, p_host, 'reto') on conflict do nothing;
  disputado = exists (
    select from public.company_domains d where d.host = p_host and d.company_id <> p_company and d.estado <> 'reto');
  update public.company_domains d set estado = 'pendiente'
  where d.company_id = p_company and d.host = p_host and d.estado = 'reto' and not disputado;
  if (select count(*) from public.company_domains d where d.company_id = p_company and d.estado <> 'reto') > 10 then
    raise exception 'Ya tienes 10 dominios. Desconecta uno que no uses.';
  end if;
  delete from public.company_domains d where d.company_id = p_company and d.host in (
    select e.host from public.company_domains e where e.company_id = p_company and e.estado = 'reto'
    order by e.created_at desc, e.host offset 10);
  select d.txt_valor, disputado and d.estado = 'reto' into codigo, disputado
  from public.company_domains d where d.company_id = p_company and d.host = p_host;
  return jsonb_build_object('disputado', disputado, 'codigo', codigo);
end $$;

-- Gives the domain to the restaurant whose code stands among its records (`p_txt`, null when nobody could look): only who
-- runs the domain can write there. Another one keeps what it has proved for as long as its own code stands there too.
-- Tells whether the domain is proved to be this restaurant's ('propio') or another's ('ajeno').
create or replace function public.dominio_demostrar(p_company uuid, p_host text, p_txt text[]) returns text language plpgsql
set search_path = ''
as $$
declare
  propio public.company_domains;
begin
  perform pg_advisory_xact_lock(hashtextextended('dominio ' || p_host, 0));
  select * into propio from public.company_domains d where d.company_id = p_company and d.host = p_host;
  if propio.verified_at is not null then
    return 'propio';
  end if;
  if exists (select from public.company_domains d where d.host = p_host and d.company_id <> p_company
    and d.verified_at is not null and coalesce(d.txt_valor = any (p_txt), true))
  then
    return 'ajeno';
  end if;
  if propio.txt_valor = any (p_txt) then
    update public.company_domains d set verified_at = null, principal = false, estado = 'pendiente', revision = null
    where d.host = p_host and d.company_id <> p_company and d.estado <> 'reto';
    update public.company_domains d set verified_at = now(), estado = 'pendiente', error = null
    where d.company_id = p_company and d.host = p_host;
    return 'propio';
  end if;
  return 'sin_prueba';
end $$;

create or replace function public.dominio_hacer_principal(p_company uuid, p_host text) returns void language plpgsql
set search_path = ''
as $$
begin
  perform from public.companies c where c.id = p_company for no key update;
  if not exists (select from public.company_domains d
    where d.company_id = p_company and d.host = p_host and d.verified_at is not null)
  then
    raise exception 'Primero demuestra que el dominio es tuyo.';
  end if;
  update public.company_domains d set principal = false where d.company_id = p_company and d.principal;
  update public.company_domains d set principal = true
  where d.company_id = p_company and d.host = p_host and d.verified_at is not null;
end $$;

-- Whether a certificate may be ordered for the host. Issuers give some 50 a week for all addresses under the platform's domain,
-- and anybody can open a restaurant: those whose administrator has confirmed his address share 35 until they sell, and what
-- has once had its certificate goes on having it. For a restaurant's own domain its own 50 count.
create or replace function public.certificado_permitir(p_host text) returns boolean language plpgsql security definer
set search_path = ''
as $$
declare
  nombre text := privado.nombre_de_host(p_host);
  empresa uuid := (select c.id from public.companies c where c.id = privado.empresa_de_host(p_host) and c.status <> 'cancelled');
begin
  if empresa is null or nombre not like '%.%' then
    return false;
  end if;
  if exists (select from privado.certificados c where c.host = nombre and c.company_id = empresa)
    or not exists (select from privado.dominios_plataforma d where nombre like '%.' || d.dominio)
  then
    return true;
  end if;
  if not exists (select from public.user_roles r join auth.users u on u.id = r.user_id
    where r.company_id = empresa and r.role = 'admin' and u.email_confirmed_at is not null)
  then
    return false;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('certificados', 0));
  if privado.es_nueva(empresa)
    and 35 <= (select count(*) from privado.certificados c where c.desde > now() - interval '7 days')
  then
    return false;
  end if;
  insert into privado.certificados (host, company_id) values (nombre, empresa)
  on conflict (host) do update set company_id = excluded.company_id;
  return true;
end $$;

-- The domains whose turn it is to be looked after while nobody has their page open: the restaurant's visits are sent to the
-- main one, and it may lead here no more. One that is being connected comes more often during its first week.
create or replace function privado.dominios_pendientes() returns setof public.company_domains language sql stable
set search_path = ''
as $$
  select d.* from public.company_domains d
  where d.estado <> 'reto' and coalesce(d.vigilado_at, d.created_at) < now() - case
    when d.estado = 'pendiente' and d.created_at > now() - interval '7 days' then interval '10 minutes'
    else interval '50 minutes' end
$$;

-- Gives out the next ones, each to one caller. They are marked first: a domain that makes the check fail must not hold up the others.
create or replace function public.dominios_tomar() returns table (company_id uuid, host text) language sql security definer
set search_path = ''
as $$
  update public.company_domains d set vigilado_at = now()
  from (
    select x.company_id, x.host from public.company_domains x
    where (x.company_id, x.host) in (select p.company_id, p.host from privado.dominios_pendientes() p)
    order by x.vigilado_at nulls first limit 20 for update skip locked
  ) p
  where d.company_id = p.company_id and d.host = p.host
  returning d.company_id, d.host
$$;

-- Refuses whoever is no admin, and whatever he wants with somebody who is not of his team. Gives the restaurant.
create or replace function privado.exigir_admin(persona uuid default null) returns uuid language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin') then
    raise exception 'Solo un administrador puede cambiar al equipo';
  end if;
  if persona is not null and not exists (select from public.profiles p
    where p.user_id = persona and p.company_id = empresa and p.user_id not in (select privado.pantallas()))
  then
    raise exception 'Esa persona no está en tu equipo';
  end if;
  return empresa;
end $$;

-- Two administrators who dismiss each other at the same moment would leave nobody to let anyone in again. Whoever asks
-- has locked the restaurant's row before he wrote.
create or replace function privado.exigir_que_quede_admin(empresa uuid) returns void language plpgsql set search_path = ''
as $$
begin
  if not exists (select from public.user_roles r join auth.users a on a.id = r.user_id
    where r.company_id = empresa and r.role = 'admin' and (a.banned_until is null or a.banned_until <= now()))
  then
    raise exception 'El restaurante se quedaría sin administrador';
  end if;
end $$;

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
    -- In some posts nobody has a screen for them.
    where b.is_active and (not b.sigue or papel in ('call_center', 'inversionista'))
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

-- Refuses until the caller has seen all of it: `visto` is the list as the refusal brought it.
create or replace function privado.exigir_que_lo_vea(persona uuid, papel text, deja uuid[], visto text) returns void language plpgsql
set search_path = ''
as $$
declare
  queda jsonb := privado.lo_que_deja(persona, papel, deja);
begin
  if queda <> coalesce(visto::jsonb, '[]') then
    raise exception 'Antes revisa lo que deja. %.', (select string_agg(c ->> 'dice', '. ') from jsonb_array_elements(queda) c)
      using hint = 'deja_cosas', detail = queda;
  end if;
end $$;

-- Whether one more address may be given to somebody of the team today. Each may be an account with a password to work out, and
-- tells whether it had one: anybody opens a restaurant to ask.
create or replace function privado.contar_direccion_de_equipo(empresa uuid) returns boolean language sql set search_path = ''
as $$
  select privado.contar_intento('altas de ' || empresa, 200, interval '1 day')
    and privado.cabe_de_nueva('altas', empresa, 25, 1000)
$$;

-- Whether the caller may add somebody to a branch. Gives the restaurant.
create or replace function public.equipo_permitir_alta(p_branch uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin();
begin
  perform privado.exigir_vigente(empresa);
  if not (p_branch is null or p_branch = any (privado.sucursales())) then
    raise exception 'Esa sucursal no existe';
  end if;
  if not privado.contar_direccion_de_equipo(empresa) then
    raise exception 'Ya agregaste a muchas personas hoy. Sigue mañana.';
  end if;
  return empresa;
end $$;

-- Whom the form with this key has added already; the answer may have got lost.
create or replace function public.equipo_de_alta(p_alta text) returns uuid
language sql stable security definer set search_path = ''
as $$
  select p.user_id from public.profiles p join auth.users a on a.id = p.user_id
  where p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and a.raw_app_meta_data ->> 'alta' = p_alta
  order by a.created_at desc limit 1
$$;

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create or replace function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean,
  p_visto text default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() and p_role <> privado.rol() then
    raise exception 'No puedes cambiar tu propio rol';
  end if;
  -- Both addresses are asked there: whoever finds his session open would else take the account for good.
  if p_user = auth.uid() and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) then
    raise exception 'Tu propio correo y tu contraseña los cambias desde tu cuenta. Recarga la página.';
  end if;
  -- The address and the password open the whole account, with what it ordered elsewhere and where it lives. Once its
  -- person has come in by a mail it is nobody else's.
  if p_user <> auth.uid()
    and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user))
    and (exists (select from public.customers c where c.user_id = p_user and c.company_id <> empresa)
      or exists (select from public.platform_admins a where a.user_id = p_user)
      or exists (select from auth.users a where a.id = p_user and not a.raw_app_meta_data ? 'clave_ajena'))
  then
    raise exception 'El correo y la contraseña de esta cuenta solo los cambia su dueño, con “¿Olvidaste tu contraseña?”';
  end if;
  -- Null keeps the address, and "null and not …" would count it all the same: every edit of a name or a role.
  if (lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) is true
    and not privado.contar_direccion_de_equipo(empresa)
  then
    raise exception 'Ya cambiaste muchos correos hoy. Sigue mañana.';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  return empresa;
end $$;

-- Whether somebody else has the address. For `update-user` alone, which takes it at once if nobody does: asked without a trace
-- it would tell anybody who has an account.
create or replace function public.equipo_correo_ocupado(p_user uuid, p_email text) returns boolean
language sql stable security definer set search_path = ''
as $$ select exists (select from auth.users a where lower(a.email) = lower(btrim(p_email)) and a.id <> p_user) $$;

-- The hosted service keeps addresses in a table of its own too, and takes one that stands there for somebody's.
create or replace function privado.soltar_correo(cuenta uuid) returns void language plpgsql set search_path = ''
as $$
begin
  if to_regclass('auth.identities') is not null then
    execute 'delete from auth.identities where user_id = $1 and provider = $2' using cuenta, 'email';
  end if;
end $$;

-- Profile, role and branches of somebody new or changed; the address is the account's. Branches are only added, and null
-- keeps what is there: only drivers' phones are asked for here, and everybody else has written theirs into the profile.
-- For the functions that make accounts, which have asked whether they may.
create or replace function public.equipo_guardar(p_company uuid, p_user uuid, p_full_name text, p_phone text, p_role text,
  p_branches uuid[] default '{}') returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform from public.companies c where c.id = p_company for no key update;
  insert into public.profiles as p (user_id, company_id, full_name, email, phone)
  select a.id, p_company, left(p_full_name, 200), a.email, left(p_phone, 200) from auth.users a where a.id = p_user
  on conflict (user_id) do update
    set company_id = excluded.company_id, full_name = coalesce(excluded.full_name, p.full_name),
      email = case excluded.email when privado.sin_correo(p_user) then p.email else excluded.email end, phone = coalesce(excluded.phone, p.phone), updated_at = now()
    where coalesce(p.company_id, excluded.company_id) = excluded.company_id;
  if not found then
    raise exception 'Esa cuenta es de otro equipo';
  end if;
  insert into public.user_roles (user_id, company_id, role)
  values (p_user, p_company, coalesce(p_role,
    (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = p_company)))
  on conflict (user_id, company_id) do update set role = excluded.role;
  insert into public.user_branches (user_id, branch_id)
  select p_user, b.id from public.branches b where b.company_id = p_company and b.id = any (p_branches)
  on conflict do nothing;
  -- In these posts nobody clocks out: the hours would run on.
  update public.time_clock_entries t set clock_out = now()
  where t.user_id = p_user and t.clock_out is null and p_role in ('call_center', 'inversionista');
  perform privado.exigir_que_quede_admin(p_company);
end $$;

-- Takes somebody out of branches.
create or replace function public.equipo_quitar_sucursales(p_user uuid, p_branches uuid[], p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_admin(p_user);
  perform privado.exigir_que_lo_vea(p_user, (select r.role from public.user_roles r where r.user_id = p_user
    and r.company_id = privado.empresa()), p_branches, p_visto);
  delete from public.user_branches u where u.user_id = p_user and u.branch_id = any (p_branches)
    and u.branch_id = any (privado.sucursales());
end $$;

-- Gives an account its address again, which the team's list has kept. False: somebody else has it by now.
create or replace function privado.devolver_correo(cuenta uuid) returns boolean language plpgsql set search_path = ''
as $$
declare
  suyo text := (select p.email from public.profiles p where p.user_id = cuenta);
begin
  if exists (select from auth.users a where lower(a.email) = lower(suyo) and a.id <> cuenta) then
    return false;
  end if;
  update auth.users a set email = coalesce(suyo, a.email) where a.id = cuenta and a.email = privado.sin_correo(cuenta);
  return true;
end $$;

-- Lets somebody of the team in or shuts him out. His address is his own: shut up with the account, it would keep his next
-- restaurant from hiring him, and him from ordering anywhere. The team's list goes on telling it.
create or replace function public.equipo_acceso(p_user uuid, p_activo boolean, p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() then
    raise exception 'No puedes desactivar tu propia cuenta';
  end if;
  -- The platform's console would be left to nobody.
  if not p_activo and exists (select from public.platform_admins a where a.user_id = p_user)
    and not privado.queda_operador(p_user)
  then
    raise exception 'Esta cuenta no es solo de tu equipo. Pide a Tavrix que la desactive.';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if p_activo then
    if not privado.devolver_correo(p_user) then
      raise exception 'Su correo ya es de otra cuenta. Ponle otro con “Editar” y vuelve a intentar, o agrégalo como nuevo.';
    end if;
    update auth.users a set banned_until = null where a.id = p_user;
  else
    perform privado.exigir_que_lo_vea(p_user, null, '{}', p_visto);
    perform privado.bloquear_cuentas(array[p_user]);
    update auth.users a set email = privado.sin_correo(a.id)
    where a.id = p_user and not exists (select from public.platform_admins o where o.user_id = a.id);
    if found then
      perform privado.soltar_correo(p_user);
    end if;
    perform privado.exigir_que_quede_admin(empresa);
  end if;
end $$;

-- Takes somebody without history out of the team. The account goes with him unless it is a customer's as well.
create or replace function public.equipo_borrar(p_user uuid, p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() then
    raise exception 'No puedes eliminar tu propia cuenta';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if exists (select from public.orders o where o.company_id = empresa and p_user in (o.waiter_id, o.cancelled_by))
    or exists (select from public.cash_register_sessions s where s.user_id = p_user)
    or exists (select from public.payroll n where n.user_id = p_user)
    or exists (select from public.time_clock_entries t where t.user_id = p_user)
    or exists (select from public.inversion_participaciones i where i.user_id = p_user)
    or exists (select from public.inversion_aportaciones i where i.user_id = p_user)
    or exists (select from public.inversion_repartos i where i.user_id = p_user)
    or exists (select from public.checklist_task_completions c join public.branches b on b.id = c.branch_id
      where b.company_id = empresa and c.completed_by = p_user)
    or exists (select from public.repair_tickets t where t.company_id = empresa and p_user in (t.created_by, t.assigned_to))
    -- Whose hand it was: of what he gave away nobody would know it any more.
    or exists (select from public.club_movimientos v where v.company_id = empresa and v.quien = p_user)
    or exists (select from public.stock_movements v where v.company_id = empresa and v.quien = p_user)
    or exists (select from public.bodega_movimientos v where v.company_id = empresa and v.quien = p_user)
    or exists (select from public.branches b join privado.sin_venta v on v.branch_id = b.id
      where b.company_id = empresa and v.quien = p_user)
    or exists (select from public.branches b join privado.internal_consumption c on c.branch_id = b.id
      where b.company_id = empresa and c.registrado_por = p_user)
  then
    raise foreign_key_violation;
  end if;
  perform privado.exigir_que_lo_vea(p_user, null, '{}', p_visto);
  perform privado.devolver_correo(p_user);
  delete from public.user_branches u where u.user_id = p_user;
  delete from public.user_roles r where r.user_id = p_user and r.company_id = empresa;
  delete from public.profiles p where p.user_id = p_user;
  if exists (select from public.customers c where c.user_id = p_user)
    or exists (select from public.platform_admins a where a.user_id = p_user)
  then
    -- Who was shut out as a colleague may still order.
    update auth.users a set banned_until = null where a.id = p_user;
  else
    delete from auth.users a where a.id = p_user;
  end if;
  perform privado.exigir_que_quede_admin(empresa);
exception when foreign_key_violation then
  raise exception 'Tiene historial (pedidos, nómina, entregas, caja, asistencia, checklists, reparaciones, inventario, cortesías, club o inversión). Usa “Desactivar” en su lugar.';
end $$;

-- Whether the caller has come in by a link in his mail: nothing else opens an account without its password.
create or replace function privado.vino_por_correo() returns boolean language sql stable set search_path = ''
as $$ select coalesce(auth.jwt() @? '$.amr[*].method ? (@ != "password")', false) $$;

-- The restaurant in which somebody is alone and nothing has ever been sold: anybody opens one with a stranger's address.
create or replace function privado.sin_estrenar(persona uuid) returns uuid language sql stable set search_path = ''
as $$
  select p.company_id from public.profiles p
  where p.user_id = persona
    and not exists (select from public.profiles o where o.company_id = p.company_id and o.user_id <> persona)
    and not exists (select from public.orders o where o.company_id = p.company_id)
$$;

-- For somebody who has just come in so: the account is his from now on, whoever made it. Gives the restaurant that did,
-- for he may never have heard of it, until he says that he works there; also one that was opened with his address, as long as
-- nobody has finished its first steps.
create or replace function public.cuenta_probada(p_trabajo_ahi boolean default false) returns text language plpgsql security definer
set search_path = ''
as $$
declare
  restaurante text;
begin
  perform privado.exigir_sesion();
  if privado.vino_por_correo() then
    restaurante = (select e.name from public.profiles p
      join public.companies e on e.id = p.company_id
      join auth.users a on a.id = p.user_id
      where p.user_id = auth.uid() and not p_trabajo_ahi
        and (a.raw_app_meta_data ?| '{alta,clave_ajena}'
          or e.onboarding_completed_at is null and e.id = privado.sin_estrenar(p.user_id)));
    update auth.users a set raw_app_meta_data = a.raw_app_meta_data - 'clave_ajena' - case when p_trabajo_ahi then 'alta' else '' end
    where a.id = auth.uid() and a.raw_app_meta_data ?| '{alta,clave_ajena}';
  end if;
  -- The account may have another address since a moment ago.
  update public.profiles p set email = a.email from auth.users a
  where a.id = auth.uid() and p.user_id = a.id and p.email is distinct from a.email;
  return restaurante;
end $$;

-- Gives somebody his address back that a restaurant has used without him: he could neither order there nor open a restaurant
-- with it. What was done under its account stays there, shut; a restaurant that was only ever his goes.
create or replace function public.equipo_salir() returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select p.company_id from public.profiles p where p.user_id = auth.uid());
  nuevo text := privado.sin_correo(auth.uid());
begin
  perform privado.exigir_sesion();
  if empresa is null or not privado.vino_por_correo()
    or exists (select from public.platform_admins a where a.user_id = auth.uid())
  then
    raise exception 'No se pudo quitar tu correo de ese equipo. Pide otro enlace con “¿Olvidaste tu contraseña?”';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if privado.sin_estrenar(auth.uid()) is not null then
    delete from public.companies c where c.id = empresa;
    delete from public.profiles p where p.user_id = auth.uid();
    -- With what he has ordered elsewhere he keeps the account.
    delete from auth.users a where a.id = auth.uid() and not exists (select from public.customers k where k.user_id = a.id);
    return;
  end if;
  update auth.users a set email = nuevo, encrypted_password = null, raw_app_meta_data = a.raw_app_meta_data || '{"clave_ajena": true}'
  where a.id = auth.uid();
  perform privado.soltar_correo(auth.uid());
  update public.profiles p set email = nuevo where p.user_id = auth.uid();
  perform privado.bloquear_cuentas(array[auth.uid()]);
  perform privado.exigir_que_quede_admin(empresa);
end $$;

-- Where people can be reached: one's own, and for whoever runs a branch the team's.
create or replace function public.contactos_del_equipo() returns table (user_id uuid, email text, phone text)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, p.email, p.phone from public.profiles p
  where p.user_id = (select auth.uid())
    or p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'encargado'))
      and p.user_id not in (select privado.pantallas())
$$;

-- Who works in a branch and can come in: whoever is shut out stays bound to it, and would be given food that nobody brings.
-- The administration works in all of them, also in those that opened later.
create or replace function public.personal_de_sucursal(p_branch uuid) returns setof uuid
language sql stable security definer set search_path = ''
as $$
  select e.user_id from (
    select u.user_id from public.user_branches u where u.branch_id = p_branch
    union select r.user_id from public.user_roles r
      where r.company_id = privado.empresa() and r.role in ('admin', 'co_admin')) e
  where p_branch = any (privado.sucursales()) and privado.puede_entrar(e.user_id)
$$;

-- When the people of the team were last there, and who is shut out.
create or replace function public.usuarios_estado() returns table (user_id uuid, ultimo_acceso timestamptz, desactivado boolean)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, privado.ultimo_acceso(a.id), coalesce(a.banned_until > now(), false)
  from public.profiles p
  join auth.users a on a.id = p.user_id
  where p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and p.user_id not in (select privado.pantallas())
$$;

create trigger empresa_segun_sucursal before insert or update on public.additional_income
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.expenses
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.fixed_expenses
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.pagos_fijos
  for each row execute function privado.empresa_segun_sucursal();

-- Whoever gets a line here or a share below belongs to the restaurant at that moment. The books go on naming
-- people who have left, so nothing here holds an account back, and their lines can still be corrected.
-- It runs after the write, when the policies have refused strangers: before, it would tell them who works where.
create or replace function privado.persona_de_la_empresa() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  if new.user_id is not null and new.user_id is distinct from old.user_id
    and not exists (select from public.user_roles where user_id = new.user_id and company_id = new.company_id)
  then
    raise foreign_key_violation using message = 'Esa persona no trabaja en este restaurante';
  end if;
  return new;
end $$;

-- What a line of the payroll or of the fixed costs came to before somebody changed or ended it, each with the day on which that
-- ended: months that are over keep their costs. Without an amount it says how long the line rested. A slip that is mended on
-- the same day was never true.
create or replace function privado.anotar_monto_anterior() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  antes jsonb := to_jsonb(old);
  ahora jsonb := to_jsonb(new);
  hoy date;
begin
  -- Nobody else writes them but a branch that closes.
  if pg_trigger_depth() > 1 then
    return new;
  end if;
  new.montos_anteriores = coalesce(old.montos_anteriores, '[]');
  if tg_op = 'UPDATE' and (antes -> tg_argv[0], antes -> tg_argv[1], old.is_active)
    is distinct from (ahora -> tg_argv[0], ahora -> tg_argv[1], new.is_active)
    and exists (select from public.branches b where b.id = old.branch_id and b.is_active)
  then
    hoy = privado.hoy(old.company_id, old.branch_id);
    if not old.is_active then
      if new.is_active then
        new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', null);
      end if;
    elsif coalesce((old.montos_anteriores -> -1 ->> 'hasta')::date,
      (old.created_at at time zone privado.zona(old.company_id, old.branch_id))::date) < hoy
    then
      new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', antes -> tg_argv[0],
        'frecuencia', antes -> tg_argv[1]);
    end if;
  end if;
  return new;
end $$;

create trigger anotar_monto_anterior before insert or update on public.payroll
  for each row execute function privado.anotar_monto_anterior('salary', 'payment_frequency');

create trigger anotar_monto_anterior before insert or update on public.fixed_expenses
  for each row execute function privado.anotar_monto_anterior('amount', 'frequency');

-- In a closed branch nothing goes on costing; what was owed until then is.
create or replace function privado.pausar_recurrentes() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hasta date := privado.hoy(new.company_id, new.id);
begin
  update public.payroll n set montos_anteriores = n.montos_anteriores || jsonb_build_object('hasta', hasta,
    'monto', case when old.is_active then n.salary end, 'frecuencia', n.payment_frequency)
  where n.branch_id = new.id and n.is_active;
  update public.fixed_expenses f set montos_anteriores = f.montos_anteriores || jsonb_build_object('hasta', hasta,
    'monto', case when old.is_active then f.amount end, 'frecuencia', f.frequency)
  where f.branch_id = new.id and f.is_active;
  return null;
end $$;

create trigger pausar_recurrentes after update of is_active on public.branches
  for each row when (new.is_active <> old.is_active) execute function privado.pausar_recurrentes();

-- Ends a line of the payroll or of the fixed costs: what it came to until today stays owed. One of today that nobody has paid
-- was a slip, and goes; so does an older one of which somebody says so, like a rent in the books of another branch.
create or replace function public.terminar_recurrente(p_id uuid, p_fue_error boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  linea record;
begin
  select * into linea from (
    select n.branch_id, n.company_id, n.created_at from public.payroll n where n.id = p_id
    union all select f.branch_id, f.company_id, f.created_at from public.fixed_expenses f where f.id = p_id) l
  where l.company_id = privado.empresa();
  if not found then
    -- It went with the same press, whose answer got lost.
    perform privado.exigir_personal('admin', 'co_admin');
    return;
  end if;
  perform privado.exigir(linea.branch_id, 'admin', 'co_admin');
  if p_fue_error and (exists (select from public.pagos_nomina p where p.payroll_id = p_id)
    or exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id))
  then
    raise exception 'Tiene pagos registrados. Si también fueron un error, bórralos primero.';
  end if;
  if p_fue_error or
    (linea.created_at at time zone privado.zona(linea.company_id, linea.branch_id))::date = privado.hoy(linea.company_id, linea.branch_id)
  then
    delete from public.payroll n where n.id = p_id and not exists (select from public.pagos_nomina p where p.payroll_id = p_id);
    delete from public.fixed_expenses f where f.id = p_id
      and not exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id);
  end if;
  update public.payroll n set is_active = false where n.id = p_id;
  update public.fixed_expenses f set is_active = false where f.id = p_id;
end $$;

-- A line that is written down again is the old one, with what it was paid this month: rent that was paid would be owed again. So is
-- one that follows at once, paid or not: a typo that somebody has ended, instead of putting it right, would be owed for good.
-- The trigger names where its payments are, how they refer to it, what makes it the same one, and by which name they know it.
create or replace function privado.seguir_recurrente() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy date := privado.hoy(new.company_id, new.branch_id);
  mes date := date_trunc('month', hoy);
  anterior uuid;
begin
  execute format('select l.id from public.%I l where l.branch_id = ($1).branch_id and not l.is_active
    and lower(btrim(l.%4$I::text)) = lower(btrim(($1).%4$I::text))
    and (exists (select from public.%2$I p where p.%3$I = l.id and p.fecha >= $2)
      or (l.montos_anteriores -> -1 ->> ''hasta'')::date >= $3 - 1) order by l.created_at desc limit 1',
    tg_table_name, tg_argv[0], tg_argv[1], tg_argv[2]) into anterior using new, mes, hoy;
  if anterior is not null then
    execute format('update public.%I p set %2$I = $1 where p.%2$I = $2', tg_argv[0], tg_argv[1]) using new.id, anterior;
    execute format('update public.%1$I l set created_at = a.created_at, montos_anteriores = a.montos_anteriores || $3
      from public.%1$I a where l.id = $1 and a.id = $2', tg_table_name)
    using new.id, anterior, jsonb_build_object('hasta', hoy, 'monto', null);
    execute format('delete from public.%I l where l.id = $1', tg_table_name) using anterior;
  end if;
  -- Those whose line was deleted before lines could end.
  execute format('update public.%I p set %I = $1 where p.branch_id = $2 and p.%2$I is null and p.fecha >= $3 and p.%I = $4',
    tg_argv[0], tg_argv[1], tg_argv[3])
  using new.id, new.branch_id, mes, coalesce(to_jsonb(new) ->> 'name',
    (select f.full_name from public.profiles f where f.user_id = (to_jsonb(new) ->> 'user_id')::uuid));
  return null;
end $$;

create trigger seguir_recurrente after insert on public.payroll
  for each row execute function privado.seguir_recurrente('pagos_nomina', 'payroll_id', 'user_id', 'empleado');

create trigger seguir_recurrente after insert on public.fixed_expenses
  for each row execute function privado.seguir_recurrente('pagos_fijos', 'fixed_expense_id', 'name', 'concepto');

create trigger empresa_segun_sucursal before insert or update on public.payroll
  for each row execute function privado.empresa_segun_sucursal();

create trigger persona_de_la_empresa after insert or update of user_id on public.payroll
  for each row execute function privado.persona_de_la_empresa();

create trigger empresa_segun_sucursal before insert or update on public.pagos_nomina
  for each row execute function privado.empresa_segun_sucursal();

-- Two people may write down the same payment. What is paid in parts has several days or amounts. The trigger names the
-- columns that make it the same one.
create or replace function privado.pago_una_vez() returns trigger language plpgsql set search_path = ''
as $$
declare
  repetido boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended(concat('pago ', tg_table_name, ' ', to_jsonb(new) ->> tg_argv[0]), 0));
  execute format('select exists (select from public.%I p where p.id <> ($1).id and %s)', tg_table_name, (
    select string_agg(format(case
      when to_jsonb(new) ->> columna is null then 'p.%1$I is null'
      when columna in ('concepto', 'name') then 'lower(btrim(p.%1$I)) = lower(btrim(($1).%1$I))'
      else 'p.%1$I = ($1).%1$I' end, columna), ' and ')
    from unnest(tg_argv) columna))
  into repetido using new;
  if repetido then
    raise exception '%', case tg_table_name
      when 'payroll' then 'Esa persona ya tiene su nómina en esta sucursal: edítala.'
      when 'fixed_expenses' then 'Ese gasto fijo ya está registrado. Si son dos, ponles nombres distintos.'
      else format('%s Si fueron dos, borra el primero y captura la suma.', case tg_table_name
        when 'inversion_participaciones' then 'Esa participación ya está registrada.'
        when 'additional_income' then 'Ese ingreso ya está registrado.' else 'Ese pago ya está registrado.' end) end;
  end if;
  return new;
end $$;

create trigger pago_una_vez before insert on public.pagos_nomina for each row when (new.payroll_id is not null)
  execute function privado.pago_una_vez('payroll_id', 'fecha', 'monto');

create trigger pago_una_vez before insert on public.pagos_fijos for each row when (new.fixed_expense_id is not null)
  execute function privado.pago_una_vez('fixed_expense_id', 'fecha', 'monto');

-- What is paid every month would count twice in each of them.
create trigger una_vez after insert on public.payroll for each row when (new.is_active)
  execute function privado.pago_una_vez('branch_id', 'user_id', 'is_active');

create trigger una_vez after insert on public.fixed_expenses for each row when (new.is_active)
  execute function privado.pago_una_vez('branch_id', 'name', 'amount', 'frequency', 'is_active');

create trigger pago_una_vez before insert on public.additional_income for each row
  execute function privado.pago_una_vez('branch_id', 'income_date', 'amount', 'name');

create trigger pago_una_vez before insert on public.inversion_participaciones for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'desde', 'porcentaje');

create trigger pago_una_vez before insert on public.inversion_aportaciones for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'fecha', 'monto', 'concepto');

create trigger pago_una_vez before insert on public.inversion_repartos for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'fecha', 'monto');

create trigger pago_una_vez before insert on public.costos_centrales for each row
  execute function privado.pago_una_vez('company_id', 'fecha', 'monto', 'concepto');

-- Who took or brought the money, and what for, stands in the note alone. An account is counted as often as somebody likes.
create trigger pago_una_vez before insert on public.saldos_movimientos for each row
  when (new.tipo in ('deposito', 'retiro', 'propinas'))
  execute function privado.pago_una_vez('branch_id', 'cuenta', 'tipo', 'fecha', 'monto');

create trigger otro_pago_una_vez before insert on public.saldos_movimientos for each row
  when (new.tipo in ('socio', 'aportacion', 'otro'))
  execute function privado.pago_una_vez('branch_id', 'cuenta', 'tipo', 'fecha', 'monto', 'concepto');

create trigger empresa_segun_sucursal before insert or update on public.saldos_movimientos
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.cierres_mes
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.reparto_config
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.reparto_socios
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.repartos_mes
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.inversion_participaciones
  for each row execute function privado.empresa_segun_sucursal();

create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_participaciones
  for each row execute function privado.persona_de_la_empresa();

create trigger empresa_segun_sucursal before insert or update on public.inversion_aportaciones
  for each row execute function privado.empresa_segun_sucursal();

create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_aportaciones
  for each row execute function privado.persona_de_la_empresa();

create trigger empresa_segun_sucursal before insert or update on public.inversion_repartos
  for each row execute function privado.empresa_segun_sucursal();

create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_repartos
  for each row execute function privado.persona_de_la_empresa();

-- An expense that came in by itself is reviewed once somebody has said what it was for. Not every purchase has a receipt.
create or replace function privado.dar_gasto_por_revisado() returns trigger language plpgsql set search_path = ''
as $$ begin new.needs_review = false; return new; end $$;

create trigger dar_gasto_por_revisado before update of category on public.expenses for each row
  when (new.needs_review and new.category is not null)
  execute function privado.dar_gasto_por_revisado();

create or replace function privado.anotar_pago_de_gasto() returns trigger language plpgsql set search_path = ''
as $$ begin new.pago_anotado_at = now(); return new; end $$;

create trigger anotar_pago_de_gasto before update of pagado_en on public.expenses for each row
  when (new.pagado_en is distinct from old.pagado_en) execute function privado.anotar_pago_de_gasto();

-- Whose word an expense is. An amount that somebody else has changed does not stay under the name of who wrote it down.
create or replace function privado.firmar_gasto() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  quien text := (select p.full_name from public.profiles p where p.user_id = auth.uid());
begin
  new.registered_by_name = case when tg_op = 'INSERT' then quien
    else right(concat_ws(' · ', old.registered_by_name, format('%s cambió %s', quien, privado.con_moneda(old.company_id, old.amount))), 500) end;
  return new;
end $$;

create trigger firmar_gasto before insert on public.expenses
  for each row when (current_user = 'authenticated') execute function privado.firmar_gasto();

create trigger firmar_otro_monto before update of amount on public.expenses
  for each row when (current_user = 'authenticated' and new.amount <> old.amount) execute function privado.firmar_gasto();

create policy encargados_leen on public.expenses for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

create policy encargados_registran on public.expenses for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

create policy administracion_cambia on public.expenses for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_borra on public.expenses for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.expense_items for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_descarta on public.expense_items for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and status = 'pendiente')
  with check (status = 'ignorado');

create policy administracion on public.additional_income for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion on public.fixed_expenses for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- Nobody sets his own pay, as nobody changes his own role.
create policy administracion on public.payroll for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (user_id <> (select auth.uid()) or (select privado.tiene_rol('admin'))));

create policy administracion_lee on public.pagos_fijos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.pagos_fijos for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.pagos_nomina for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.pagos_nomina for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.costos_centrales for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.costos_centrales for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.saldos_movimientos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.saldos_movimientos for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.reparto_config for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.reparto_config for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.reparto_socios for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.reparto_socios for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.repartos_mes for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.repartos_mes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.inversion_participaciones for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.inversion_participaciones for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.inversion_aportaciones for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.inversion_aportaciones for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.inversion_repartos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.inversion_repartos for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.cierres_mes for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.mp_cargos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- What a branch pays each month by its lists, and what it has spent and received in the current one.
create or replace function public.totales_contables(p_branch uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'nominas', (select coalesce(sum(privado.mensualizar(n.salary, n.payment_frequency)), 0) from public.payroll n
      where n.branch_id = b.id and n.is_active and b.is_active),
    'fijos', (select coalesce(sum(privado.mensualizar(f.amount, f.frequency)), 0) from public.fixed_expenses f
      where f.branch_id = b.id and f.is_active and b.is_active),
    'gastos', (select coalesce(sum(g.amount), 0) from public.expenses g
      where g.branch_id = b.id and g.expense_date >= m.empieza and g.expense_date < m.empieza + interval '1 month'),
    'ingresos', (select coalesce(sum(i.amount), 0) from public.additional_income i
      where i.branch_id = b.id and i.income_date >= m.empieza and i.income_date < m.empieza + interval '1 month'))
  from public.branches b
  -- Kept apart, or the day would be asked for again with each expense: with years of them that takes seconds.
  cross join lateral (select date_trunc('month', privado.hoy(b.company_id, b.id))::date as empieza offset 0) m
  where b.id = p_branch
$$;

-- How many lines each of the branch's receipts has, and how many of them wait for somebody, by expense.
create or replace function public.partidas_de_gastos(p_branch uuid) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_object_agg(p.expense_id, jsonb_build_object('partidas', p.partidas, 'pendientes', p.pendientes)), '{}')
  from (
    select i.expense_id, count(*) as partidas, count(*) filter (where i.status = 'pendiente') as pendientes
    from public.expense_items i join public.expenses g on g.id = i.expense_id
    where g.branch_id = p_branch group by 1
  ) p
$$;

-- What has been written down for the same amount as an expense, and where: one bill may be somebody else's expense of that day, a wage,
-- a fixed cost, the warehouse's or one of the whole restaurant, and would count twice. Everybody hears of what he may read; without a
-- branch, of all. Vegetables are bought for all kinds of amounts, and by a warehouse so often that a month has some round sum twice.
create or replace function public.mismo_monto(p_branch uuid, p_fecha date, p_monto numeric, p_categoria text default null)
returns table (nombre text, lugar text) language sql stable set search_path = ''
as $$
  with mes as (select date_trunc('month', p_fecha)::date as empieza, (date_trunc('month', p_fecha) + interval '1 month')::date as fin)
  (select concat_ws(' · ', g.name, nullif(g.supplier, g.name)), null from public.expenses g
    where (g.branch_id = p_branch or p_branch is null) and g.expense_date = p_fecha and g.amount = p_monto
    order by g.created_at limit 5)
  union all
  select concat('Compra ', c.folio, ' · ' || s.name), 'bodega'
  from public.bodega_compras c left join public.suppliers s on s.id = c.supplier_id
  where c.fecha between p_fecha - 3 and p_fecha + 3 and c.total = p_monto
  union all
  select distinct r.nombre, r.lugar from (
    select f.name as nombre, 'Gastos Fijos' as lugar from public.fixed_expenses f
    where (f.branch_id = p_branch or p_branch is null) and f.is_active and f.amount = p_monto
    union all
    -- Electricity is another amount each month.
    select p.concepto, 'Gastos Fijos' from mes join public.pagos_fijos p on p.fecha >= mes.empieza and p.fecha < mes.fin
    where (p.branch_id = p_branch or p_branch is null) and p.monto = p_monto
    union all
    -- No card pays a wage, so nobody who asks about a charge of one hears of any.
    select coalesce(u.full_name, 'Un sueldo'), 'Nóminas' from public.payroll n left join public.profiles u on u.user_id = n.user_id
    where n.branch_id = p_branch and n.is_active and n.salary = p_monto
    union all
    select c.concepto, 'Costos centrales' from mes join public.costos_centrales c
      on c.fecha >= mes.empieza and c.fecha < mes.fin and c.monto = p_monto
  ) r where p_categoria is distinct from 'ingredients'
$$;

-- What a unit measures, and how much of it: receipts write units as they like.
create or replace function privado.medida(unidad text, out base text, out cuanto numeric) language sql immutable
set search_path = ''
as $$
  select m.base, m.cuanto from (values
    ('g', 1, array['g', 'gr', 'grs', 'gramo', 'gramos']), ('g', 1000, array['kg', 'kgs', 'kilo', 'kilos']),
    ('ml', 1, array['ml', 'mililitros']), ('ml', 1000, array['l', 'lt', 'lts', 'litro', 'litros']),
    ('pza', 1, array['pza', 'pzas', 'pz', 'pieza', 'piezas', 'unidad', 'unidades', 'hoja'])
  ) as m (base, cuanto, nombres) where lower(btrim(unidad, ' .')) = any (m.nombres)
$$;

-- Null between units that measure different things.
create or replace function privado.convertir(cantidad numeric, de text, a text) returns numeric language sql immutable
set search_path = ''
as $$
  select round(cantidad * d.cuanto / h.cuanto, 4) from privado.medida(de) d join privado.medida(a) h on h.base = d.base
$$;

-- Whether a count has found so much more since a purchase that it had entered in another unit: litres as millilitres.
create or replace function privado.era_otra_unidad(sucursal uuid, insumo uuid, entro numeric, momento timestamptz) returns boolean
language sql stable set search_path = ''
as $$
  select exists (select from public.stock_movements m where m.branch_id = sucursal and m.ingredient_id = insumo
    and m.movement_type = 'ajuste' and m.created_at > momento and m.quantity > 5 * entro)
$$;

-- What a receipt brings enters the stock, unless the branch has counted it since the expense was written down: it stood on the
-- shelf. Gives the moment from which on the stock has it; by the expense's own, that count says nothing of the line's unit.
create or replace function privado.entrar_compra(gasto public.expenses, insumo uuid, cuanto numeric) returns timestamptz language plpgsql
set search_path = ''
as $$
begin
  if privado.contado_desde(gasto.branch_id, insumo, gasto.created_at) then
    return gasto.created_at;
  end if;
  perform privado.mover_existencia(gasto.branch_id, insumo, cuanto, 'entrada', 'Compra: ' || gasto.name);
  return now();
end $$;

-- Stores the lines that were read from an expense's receipt. Those that are known enter the stock at once, the others wait
-- for somebody, with a proposal. So does a known one of which there is ten times as much as before, or at another price: what
-- stands on a piece of paper anybody may have written. So does one that would cost nothing like its ingredient: twelve litres were
-- taken for millilitres, and somebody has put the cost right since. A receipt that is read again replaces its lines as long as none has been resolved.
-- Called by the function that reads receipts, for the service alone.
create or replace function public.desglosar_gasto(p_expense uuid, p_proveedor text, p_partidas jsonb) returns void language plpgsql
set search_path = ''
as $$
declare
  gasto public.expenses;
  partida record;
begin
  select * into gasto from public.expenses g where g.id = p_expense for no key update;
  if not found or exists (
    select from public.expense_items i where i.expense_id = p_expense and i.status <> 'pendiente')
  then
    return;
  end if;
  gasto.supplier = coalesce(nullif(btrim(gasto.supplier), ''), nullif(btrim(p_proveedor), ''));
  update public.expenses set supplier = gasto.supplier where id = p_expense;
  delete from public.expense_items where expense_id = p_expense;

  insert into public.expense_items (company_id, expense_id, line_no, description, quantity, unit, amount, status,
    ingredient_id, stock_quantity, aplicado_at, suggestion)
  select gasto.company_id, p_expense, p.lugar, p.descripcion, p.cantidad, p.unidad, p.importe,
    case when antes.descartada then 'ignorado' when entra.cantidad > 0 then 'aplicado' else 'pendiente' end,
    case when entra.cantidad > 0 then antes.ingredient_id end,
    entra.cantidad, case when entra.cantidad > 0 then now() end,
    case when antes.descartada is not true and entra.cantidad is null then jsonb_strip_nulls(jsonb_build_object(
      'ingrediente', parecido.name,
      'nombre_sugerido', p.descripcion,
      'unidad_sugerida', (privado.medida(p.unidad)).base,
      'cantidad_inventario', privado.convertir(p.cantidad, p.unidad,
        coalesce(parecido.unit, (privado.medida(p.unidad)).base)),
      'nota', case when antes.ingredient_id is not null and p.cantidad is not null then
        format('La vez pasada fueron %s: revisa la cantidad', concat_ws(' ', trim_scale(antes.cantidad), p.unidad)) end)) end
  from (
    select r.lugar, left(btrim(r.descripcion), 300) as descripcion, left(btrim(r.unidad), 40) as unidad, r.importe,
      case when r.cantidad between 0.0001 and 999999 then r.cantidad end as cantidad
    from (
      select e.lugar, e.partida ->> 'descripcion' as descripcion, e.partida ->> 'unidad' as unidad,
        (e.partida ->> 'cantidad')::numeric as cantidad, (e.partida ->> 'importe')::numeric as importe
      from jsonb_array_elements(p_partidas) with ordinality e (partida, lugar)
    ) r
    where btrim(r.descripcion) <> '' limit 300
  ) p
  left join lateral (
    select i.ingredient_id, i.quantity as cantidad, i.stock_quantity / nullif(i.quantity, 0) as por_unidad,
      g.branch_id, i.stock_quantity, nullif(i.aplicado_at, g.created_at) as aplicado_at,
      i.amount / nullif(i.quantity, 0) as precio,
      i.status = 'ignorado' and coalesce(lead(i.status) over orden = 'ignorado', false) as descartada
    from public.expense_items i join public.expenses g on g.id = i.expense_id
    where i.company_id = gasto.company_id and lower(i.description) = lower(p.descripcion)
      and i.status <> 'pendiente' and lower(i.unit) is not distinct from lower(p.unidad)
      and lower(btrim(g.supplier)) = lower(gasto.supplier)
    window orden as (order by g.created_at desc, i.line_no desc)
    order by g.created_at desc, i.line_no desc limit 1
  ) antes on true
  left join lateral (
    select round(p.cantidad * antes.por_unidad, 4) as cantidad
    where antes.ingredient_id is not null and round(p.cantidad * antes.por_unidad, 4) between 0.0001 and 999999999
      and p.cantidad < 10 * antes.cantidad
      and coalesce(p.importe / p.cantidad between antes.precio / 5 and antes.precio * 5, true)
      and not exists (select from public.ingredients g where g.id = antes.ingredient_id and g.cost_per_unit > 0 and p.importe > 0
        and (p.importe / (p.cantidad * antes.por_unidad) between g.cost_per_unit / 20 and g.cost_per_unit * 20) is not true)
      and not privado.era_otra_unidad(antes.branch_id, antes.ingredient_id, antes.stock_quantity, antes.aplicado_at)
  ) entra on true
  left join lateral (
    -- "TOMATE SALADET" is more likely the ingredient "Tomate saladet" than "Tomate".
    select g.name, g.unit from public.ingredients g
    where g.company_id = gasto.company_id and g.type = 'base'
      and (g.id = antes.ingredient_id or strpos(lower(p.descripcion), lower(g.name)) > 0)
    order by g.id = antes.ingredient_id desc nulls last, length(g.name) desc, g.id limit 1
  ) parecido on true;

  for partida in
    select i.id, i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = p_expense and i.status = 'aplicado' order by i.ingredient_id, i.line_no
  loop
    update public.expense_items
    set aplicado_at = privado.entrar_compra(gasto, partida.ingredient_id, partida.stock_quantity) where id = partida.id;
  end loop;
end $$;

-- Takes back what lines of a receipt had brought into the stock, except of what was counted since.
create or replace function privado.devolver_partidas(gasto public.expenses, partidas uuid[], nota text) returns void language plpgsql
set search_path = ''
as $$
declare
  partida record;
  aprendidos uuid[];
begin
  perform privado.apartar_insumos(gasto.branch_id, array(
    select i.ingredient_id from public.expense_items i where i.id = any (partidas) and i.status = 'aplicado'));
  -- What an ingredient cost by this purchase alone is what it cost by the last other one: it may have been a typo.
  with olvidados as (
    update public.ingredients g set cost_per_unit = (
      select o.amount / o.stock_quantity from public.expense_items o
      where o.ingredient_id = g.id and o.status = 'aplicado' and o.amount > 0 and o.id <> all (partidas)
      order by o.aplicado_at desc nulls last limit 1)
    from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id = g.id and i.amount > 0
      and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
    returning g.id
  )
  select array_agg(id) into aprendidos from olvidados;
  if aprendidos is not null then
    perform privado.llevar_costos(null, aprendidos);
  end if;
  for partida in
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id is not null and i.stock_quantity > 0
      and not privado.contado_desde(gasto.branch_id, i.ingredient_id, coalesce(i.aplicado_at, gasto.created_at))
    order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(gasto.branch_id, partida.ingredient_id, -partida.stock_quantity, 'salida',
      nota || gasto.name);
  end loop;
end $$;

-- Not when the restaurant itself is deleted, and its expenses with it.
create or replace function privado.devolver_compra() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.devolver_partidas(old, array(select i.id from public.expense_items i where i.expense_id = old.id),
    'Compra eliminada: ');
  return old;
end $$;

create trigger devolver_compra before delete on public.expenses for each row when (pg_trigger_depth() = 0)
  execute function privado.devolver_compra();

-- Enters a line of a receipt into the stock of the expense's branch. Whoever got no answer and asks again gets the same;
-- somebody else would believe that it had entered twice.
create or replace function public.aplicar_partida_gasto(p_company uuid, p_item uuid, p_qty numeric, p_ingredient uuid default null,
  p_nuevo_nombre text default null, p_nueva_unidad text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
  partida public.expense_items;
  insumo public.ingredients;
  cuanto numeric := privado.cantidad(p_qty);
  nombre text := btrim(p_nuevo_nombre);
  creado boolean := false;
begin
  -- Meanwhile nobody deletes the expense or reads its receipt again: what entered by this line would stay for good.
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = p_company and p_company = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  select * into partida from public.expense_items i where i.id = p_item for no key update;
  if partida.status is distinct from 'pendiente' then
    select * into insumo from public.ingredients g where g.id = partida.ingredient_id;
    if partida.stock_quantity = cuanto and partida.aplicado_por = auth.uid()
      and (insumo.id = p_ingredient or p_ingredient is null and lower(insumo.name) = lower(nombre))
    then
      return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit,
        'creado', p_ingredient is null, 'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
    end if;
    raise exception 'Esta partida ya se resolvió';
  end if;

  if p_ingredient is not null then
    perform privado.exigir_insumos(array[p_ingredient]);
    select * into insumo from public.ingredients g where g.id = p_ingredient;
  else
    if coalesce(nombre, '') = '' then
      raise exception 'Escribe el nombre del insumo';
    end if;
    if (p_nueva_unidad in ('g', 'ml', 'pza')) is not true then
      raise exception 'Elige la unidad del insumo';
    end if;
    -- Two lines of one receipt may name the same new ingredient.
    perform pg_advisory_xact_lock(hashtextextended('insumo ' || p_company || lower(nombre), 0));
    select * into insumo from public.ingredients g
    where g.company_id = p_company and lower(g.name) = lower(nombre) and g.unit = p_nueva_unidad limit 1;
    if not found then
      insert into public.ingredients (company_id, name, unit) values (p_company, nombre, p_nueva_unidad) returning * into insumo;
      creado = true;
    end if;
  end if;

  perform privado.apartar_insumos(gasto.branch_id, array[insumo.id]);
  -- An ingredient without a cost makes every dish look as if it were all profit.
  update public.ingredients g set cost_per_unit = partida.amount / cuanto
  where g.id = insumo.id and partida.amount > 0 and (g.cost_per_unit is null
    -- Or was worked out from a purchase that had entered as too little, as a count has found.
    or partida.amount / cuanto < g.cost_per_unit and exists (select from public.expense_items i join public.expenses e on e.id = i.expense_id
      where i.ingredient_id = g.id and i.status = 'aplicado' and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
        and privado.era_otra_unidad(e.branch_id, g.id, i.stock_quantity, nullif(i.aplicado_at, e.created_at))));
  if found then
    perform privado.llevar_costos(null, array[insumo.id]);
  end if;
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto,
    aplicado_at = privado.entrar_compra(gasto, insumo.id, cuanto), aplicado_por = auth.uid()
  where id = p_item returning * into partida;
  return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado,
    'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
end $$;

-- Takes back how a line was resolved and asks about it again. All later purchases of the same would go the same wrong way, and
-- only without their expenses would that be forgotten.
create or replace function public.reabrir_partida_gasto(p_item uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
begin
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  perform privado.devolver_partidas(gasto, array[p_item], 'Compra corregida: ');
  update public.expense_items i
  set status = 'pendiente', ingredient_id = null, stock_quantity = null, aplicado_at = null, aplicado_por = null,
    suggestion = coalesce(i.suggestion, '{}') || jsonb_strip_nulls(jsonb_build_object('cantidad_inventario', i.stock_quantity,
      'ingrediente', (select g.name from public.ingredients g where g.id = i.ingredient_id)))
  where i.id = p_item and i.status <> 'pendiente';
end $$;

-- What the client needs to tell that day by itself, also once its network is gone.
create or replace function public.servicio_de_sucursal(p_branch uuid) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('abre', to_char(a.web_open_time, 'HH24:MI'), 'cierra', to_char(a.web_close_time, 'HH24:MI'),
    'cajas', array(select s.opened_at from public.cash_register_sessions s
      where s.branch_id = p_branch and (s.status = 'open' or s.closed_at > now() - interval '1 hour')
        and s.opened_at > now() - interval '2 days' order by 1))
  from privado.business_settings a where a.branch_id = p_branch and p_branch = any (privado.sucursales())
$$;

-- Whether nobody would see an order that comes in now: the kitchen works by paper, and no station that prints it has
-- been heard of for ten minutes. They are heard of every minute.
create or replace function privado.sin_conexion(sucursal uuid) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(bool_and(a.usa_comandera and e.visto_en < now() - interval '10 minutes'), false)
  from privado.business_settings a join public.comandera_estaciones e using (branch_id)
  where a.branch_id = sucursal
$$;

-- For the site, which pauses them. Anybody may ask who sees the branches.
create or replace function public.sucursales_sin_conexion(p_company uuid) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce(jsonb_agg(b.id), '[]') from public.branches b
  where b.company_id = p_company and b.is_active and p_company in (privado.empresa_publica(), privado.empresa())
    and privado.sin_conexion(b.id)
$$;

-- The corners of a delivery zone; what is no point is left out.
create or replace function privado.esquinas(zona jsonb) returns table (n bigint, lat double precision, lng double precision)
language sql immutable set search_path = ''
as $$
  select p.n, (p.punto ->> 'lat')::float8, (p.punto ->> 'lng')::float8
  from jsonb_array_elements(case jsonb_typeof(zona) when 'array' then zona else '[]' end) with ordinality p (punto, n)
  where p.punto ->> 'lat' ~ '^-?\d{1,3}(\.\d+)?$' and p.punto ->> 'lng' ~ '^-?\d{1,3}(\.\d+)?$'
$$;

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

-- Why a branch takes no orders on a day, as said on that day. Null: it takes some.
create or replace function privado.motivo_de_cierre(sucursal uuid, dia date) returns text language sql stable set search_path = ''
as $$
  select coalesce(
    (select 'Hoy estamos cerrados' || coalesce(' por ' || nullif(c.reason, ''), '') from public.closure_days c
      where c.company_id = b.company_id and c.date = dia and (c.branch_id = sucursal or c.branch_id is null)
      order by c.branch_id nulls last limit 1),
    case when d.nombre <> all (a.web_schedule_days)
      then 'Hoy ' || case d.nombre when 'miercoles' then 'miércoles' when 'sabado' then 'sábado' else d.nombre end
        || ' no abrimos' end)
  from privado.business_settings a join public.branches b on b.id = a.branch_id
  cross join (select ('{lunes,martes,miercoles,jueves,viernes,sabado,domingo}'::text[])
    [extract(isodow from dia)::integer] as nombre) d
  where a.branch_id = sucursal
$$;

-- Refuses a printer that no till could use. Only addresses inside a house pass: tickets name customers, and a till
-- would send them wherever this points.
create or replace function privado.exigir_impresora(tipo text, host text, puerto integer, nombre text, ancho integer)
returns void language plpgsql immutable set search_path = ''
as $$
declare
  octeto constant text := '(25[0-5]|2[0-4]\d|1\d\d|[1-9]?\d)';
  privada constant text := format('^(10\.%1$s|192\.168|172\.(1[6-9]|2\d|3[01]))\.%1$s\.%1$s$', octeto);
  nombre_de_red constant text := '^[a-z0-9][a-z0-9-]{0,62}(\.[a-z0-9][a-z0-9-]{0,62})*$';
begin
  case
    when ancho not in (58, 80) or ancho is null then
      raise exception 'El papel es de 58 u 80 mm';
    when tipo is null then
      return;
    when tipo = 'red' then
      if coalesce(length(host) > 253 or (host !~ privada and (host ~ '^[\d.]+$' or host !~* nombre_de_red)), true) then
        raise exception 'Escribe la IP de la impresora en tu red, por ejemplo 192.168.1.50';
      elsif coalesce(puerto not between 9100 and 9109, true) then
        raise exception 'El puerto va de 9100 a 9109 (casi siempre 9100)';
      end if;
    when tipo = 'local' then
      if coalesce(btrim(nombre) = '' or length(nombre) > 260 or nombre ~ '[[:cntrl:]]', true) then
        raise exception 'Elige la impresora instalada en esta computadora';
      end if;
    else
      raise exception 'Elige cómo está conectada la impresora';
  end case;
end $$;

-- A printer as the client's forms have read it: without a kind there is only the paper.
create or replace function privado.impresora(tipo text, host text, puerto integer, nombre text, ancho integer) returns jsonb
language sql immutable set search_path = ''
as $$
  select jsonb_strip_nulls(jsonb_build_object('tipo', tipo, 'host', case tipo when 'red' then host end,
    'puerto', case tipo when 'red' then coalesce(puerto, 9100) end, 'nombre', case tipo when 'local' then nombre end,
    'anchoMm', case ancho when 58 then 58 else 80 end))
$$;

-- What is null of the first two stays as it is: without the paper's width the whole printer. `p_leida` is the printer that a
-- form has read, here and below.
create or replace function public.guardar_comandera(p_branch uuid, p_usa boolean, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_ancho_mm is null then
    update privado.business_settings s set usa_comandera = coalesce(p_usa, s.usa_comandera) where s.branch_id = p_branch;
    return;
  end if;
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  perform from privado.business_settings s where s.branch_id = p_branch for no key update;
  perform privado.exigir_lo_leido(p_leida, privado.impresora(s.comandera_tipo, s.comandera_host, s.comandera_puerto,
    s.comandera_nombre, s.comandera_ancho_mm), privado.impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm))
  from privado.business_settings s where s.branch_id = p_branch;
  insert into privado.business_settings as s (branch_id, usa_comandera, comandera_ancho_mm, comandera_tipo,
    comandera_host, comandera_puerto, comandera_nombre)
  values (p_branch, p_usa, p_ancho_mm, p_tipo, p_host, p_puerto, p_nombre)
  on conflict (branch_id) do update set usa_comandera = coalesce(p_usa, s.usa_comandera),
    comandera_ancho_mm = excluded.comandera_ancho_mm, comandera_tipo = excluded.comandera_tipo,
    comandera_host = excluded.comandera_host, comandera_puerto = excluded.comandera_puerto,
    comandera_nombre = excluded.comandera_nombre;
end $$;

-- Without a kind the area has no printer of its own.
create or replace function public.guardar_impresora_area(p_area uuid, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir((select a.branch_id from public.work_areas a where a.id = p_area), 'admin', 'co_admin');
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  perform from public.work_areas a where a.id = p_area for no key update;
  perform privado.exigir_lo_leido(p_leida, privado.impresora(a.impresora_tipo, a.impresora_host, a.impresora_puerto,
    a.impresora_nombre, a.impresora_ancho_mm), privado.impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm))
  from public.work_areas a where a.id = p_area;
  update public.work_areas set impresora_tipo = p_tipo, impresora_host = p_host, impresora_puerto = p_puerto,
    impresora_nombre = p_nombre, impresora_ancho_mm = p_ancho_mm
  where id = p_area;
end $$;

-- Changes what it is given of the design, which may be all of it. Readers fill what an older or partial one lacks.
create or replace function public.guardar_diseno_ticket(p_diseno jsonb) returns void language plpgsql security definer
set search_path = ''
as $$
declare
  diseno jsonb;
begin
  perform privado.exigir_personal('admin');
  select privado.fundir(c.branding -> 'ticket', p_diseno) into diseno
  from public.companies c where c.id = privado.empresa() for no key update;
  -- Every visitor of the site and every till loads it with the restaurant's other marks.
  if jsonb_typeof(p_diseno) is distinct from 'object' or length(diseno::text) > 20000 then
    raise exception 'El diseño del ticket no se reconoce';
  end if;
  update public.companies set branding = branding || jsonb_build_object('ticket', diseno)
  where id = privado.empresa();
end $$;

-- Fails for whoever prints nothing at work, and for an address outside the house. Without an address the printer is one of
-- the computer's own.
create or replace function public.exigir_impresion(p_host text default null, p_puerto integer default null) returns void
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if p_host is not null or p_puerto is not null then
    perform privado.exigir_impresora('red', p_host, p_puerto, null, 80);
  end if;
end $$;

create trigger empresa_segun_sucursal before insert or update on public.branch_stock
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.stock_movements
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.traspasos
  for each row execute function privado.empresa_segun_sucursal();

-- Saving a minimum writes the row's key again, so the administration may write the key: without this a stock
-- could be carried over to another ingredient or branch.
create or replace function privado.rechazar_cambio_de_existencia() returns trigger language plpgsql set search_path = ''
as $$ begin raise exception 'Una existencia no puede pasar a otro insumo ni a otra sucursal'; end $$;

create trigger rechazar_cambio_de_existencia before update on public.branch_stock for each row
  when ((old.branch_id, old.ingredient_id) is distinct from (new.branch_id, new.ingredient_id))
  execute function privado.rechazar_cambio_de_existencia();

create or replace function privado.sumar_existencia() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cambio numeric := coalesce(new.current_stock, 0) - coalesce(old.current_stock, 0);
begin
  if cambio <> 0 then
    update public.ingredients set current_stock = current_stock + cambio
    where id = coalesce(new.ingredient_id, old.ingredient_id);
  end if;
  return null;
end $$;

create trigger sumar_existencia after insert or update of current_stock or delete on public.branch_stock
  for each row execute function privado.sumar_existencia();

-- A stock goes when its ingredient is deleted, and takes its ledger along. Nobody could tell any more what became of the
-- goods on the shelf. Whoever deletes the whole restaurant is not asked.
create or replace function privado.rechazar_borrado_con_existencia() returns trigger language plpgsql set search_path = ''
as $$
begin
  if exists (select from public.companies e where e.id = old.company_id) then
    raise exception 'Todavía hay existencias: déjalas en 0 con un conteo antes de eliminarlo';
  end if;
  return old;
end $$;

create trigger rechazar_borrado_con_existencia before delete on public.branch_stock for each row
  when (old.current_stock <> 0) execute function privado.rechazar_borrado_con_existencia();

-- Stock, minimums, recipes and transfers are in the ingredient's unit. Another one would turn 20,000 g into 20,000 kg.
-- It runs after the write, when the policies have spoken.
create or replace function privado.rechazar_otra_unidad() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.branch_stock s
      where s.ingredient_id = new.id and (s.current_stock <> 0 or s.min_stock_alert <> 0))
    or exists (select from public.bodega_stock s where s.ingredient_id = new.id and (s.cantidad <> 0 or s.minimo <> 0))
    or exists (select from public.product_recipes r where r.ingredient_id = new.id)
    or exists (select from privado.preparaciones p where p.insumo = new.id)
    or exists (select from public.traspaso_items i join public.traspasos t on t.id = i.traspaso_id
      where i.ingredient_id = new.id and t.estado not in ('recibido', 'cancelado'))
  then
    raise exception '"%" ya tiene existencias, mínimos o recetas en %. Para contar en % da de alta otro.',
      new.name, old.unit, new.unit;
  end if;
  -- The next receipt enters as much as the last one did: 5 kg would be 5,000.
  update public.expense_items i set stock_quantity = nullif(privado.convertir(i.stock_quantity, old.unit, new.unit), 0)
  where i.ingredient_id = new.id and i.status = 'aplicado';
  return null;
end $$;

create trigger rechazar_otra_unidad after update of unit on public.ingredients for each row
  when (new.unit is distinct from old.unit) execute function privado.rechazar_otra_unidad();

-- Every restaurant gets its warehouse here: no screen creates one.
create or replace function privado.crear_bodega() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.bodegas (company_id) values (new.id);
  return new;
end $$;

create trigger crear_bodega after insert on public.companies
  for each row execute function privado.crear_bodega();

create policy administracion on public.suppliers for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy personal_lee on public.ingredients for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

create policy administracion_crea on public.ingredients for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and current_stock = 0);

create policy administracion_cambia on public.ingredients for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_borra on public.ingredients for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy personal_lee on public.product_recipes for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cocinero')));

create policy administracion_escribe on public.product_recipes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion on public.ingredient_conversions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion on public.conversion_inputs for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion on public.compound_recipes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion on public.compound_recipe_ingredients for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion on public.branch_stock for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.stock_movements for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.bodegas for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.bodega_stock for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.bodega_compras for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.bodega_compra_items for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.bodega_movimientos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy encargados_leen on public.traspasos for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

create policy encargados_leen on public.traspaso_items for select to authenticated
  using (company_id = (select privado.empresa())
    and exists (select from public.traspasos t where t.id = traspaso_id));

-- The quantity as it is stored. "NaN" counts as more than any number: let in, it would never leave the stock again.
create or replace function privado.cantidad(valor numeric, minima numeric default 0.0001) returns numeric language plpgsql immutable
set search_path = ''
as $$
begin
  if (round(valor, 4) between minima and 999999999) is not true then
    raise exception 'Revisa las cantidades';
  end if;
  return round(valor, 4);
end $$;

create or replace function privado.exigir_insumos(insumos uuid[]) returns void language plpgsql stable set search_path = ''
as $$
begin
  if exists (select from unnest(insumos) i (id) where not exists (
    select from public.ingredients g where g.id = i.id and g.company_id = privado.empresa()))
  then
    raise exception 'Un insumo ya no existe: quítalo y vuelve a elegirlo';
  end if;
end $$;

-- The one way in which the stock of a branch changes: together with its line in the ledger. Gives the new stock.
-- Whoever changes several ingredients takes them in the order of their ids, or two such changes wait for each other.
create or replace function privado.mover_existencia(sucursal uuid, insumo uuid, cambio numeric, tipo text,
  notas text default null, pedido uuid default null) returns numeric language plpgsql set search_path = ''
as $$
declare
  existencia numeric;
begin
  cambio = round(cambio, 4);
  insert into public.branch_stock as s (branch_id, ingredient_id, current_stock) values (sucursal, insumo, cambio)
  on conflict (branch_id, ingredient_id) do update set current_stock = s.current_stock + excluded.current_stock
  returning current_stock into existencia;
  insert into public.stock_movements (branch_id, ingredient_id, movement_type, quantity, previous_stock, new_stock,
    notes, order_id)
  values (sucursal, insumo, tipo, cambio, existencia - cambio, existencia, notas, pedido);
  return existencia;
end $$;

-- Whether the branch has counted the ingredient since a dish was ordered: the shelf lacked it already, though the table
-- pays only now.
create or replace function privado.contado_desde(sucursal uuid, insumo uuid, momento timestamptz) returns boolean language sql stable
set search_path = ''
as $$
  select momento < now() and exists (select from public.stock_movements m
    where m.branch_id = sucursal and m.ingredient_id = insumo and m.movement_type = 'ajuste' and m.created_at > momento)
$$;

-- Takes what was used up from the stock. Nobody writes down each pot of rice: what the branch lacks of a prepared
-- ingredient was just made, and what its conversion names is gone instead, with its waste. `en_curso` are the ingredients
-- that are being made: what is made of itself has no end. A sale was made whatever the stock says; a production may ask
-- that all of it is there.
create or replace function privado.gastar(sucursal uuid, insumo uuid, cantidad numeric, tipo text, notas text,
  pedido uuid default null, momento timestamptz default now(), en_curso uuid[] default '{}',
  puede_faltar boolean default true) returns void
language plpgsql set search_path = ''
as $$
declare
  conversion public.ingredient_conversions;
  hay numeric;
  entrada record;
begin
  select * into conversion from public.ingredient_conversions c
  where c.result_ingredient_id = insumo and insumo <> all (en_curso)
    and exists (select from public.conversion_inputs i where i.conversion_id = c.id);
  if found then
    hay = least(cantidad, greatest(0, (select s.current_stock from public.branch_stock s
      where s.branch_id = sucursal and s.ingredient_id = insumo)));
    for entrada in
      select g.id as insumo, sum(i.quantity / g.yield_factor) * (cantidad - hay) / conversion.result_quantity as cantidad
      from public.conversion_inputs i join public.ingredients g on g.id = i.ingredient_id
      where i.conversion_id = conversion.id and cantidad > hay and not privado.contado_desde(sucursal, g.id, momento)
      group by g.id
    loop
      perform privado.gastar(sucursal, entrada.insumo, entrada.cantidad, 'conversion', notas, pedido, momento,
        en_curso || insumo, puede_faltar);
    end loop;
    cantidad = hay;
  end if;
  if cantidad > 0 and privado.mover_existencia(sucursal, insumo, -cantidad, tipo, notas, pedido) < 0
    and not puede_faltar
  then
    raise exception 'No hay suficiente stock: %', (select g.name from public.ingredients g where g.id = insumo);
  end if;
end $$;

-- To be called before `gastar`: which of its ingredients a prepared one takes shows only on the way, so all of them are
-- locked first, in the order in which everybody takes them.
create or replace function privado.apartar_preparados(sucursal uuid, insumos uuid[]) returns void language plpgsql
set search_path = ''
as $$
declare
  insumo uuid;
begin
  if not exists (select from public.ingredient_conversions c where c.result_ingredient_id = any (insumos)) then
    return;
  end if;
  for insumo in
    with recursive necesarios as (
      select unnest(insumos) as id
      union
      select i.ingredient_id from necesarios n
      join public.ingredient_conversions c on c.result_ingredient_id = n.id
      join public.conversion_inputs i on i.conversion_id = c.id
    )
    select id from necesarios order by id
  loop
    insert into public.branch_stock (branch_id, ingredient_id) values (sucursal, insumo) on conflict do nothing;
    perform from public.branch_stock s where s.branch_id = sucursal and s.ingredient_id = insumo for no key update;
    perform from public.ingredients g where g.id = insumo for no key update;
  end loop;
end $$;

-- What these orders are made of, by the recipes of their dishes and of what was chosen for a tray. They name what ends up in
-- the dish; more than that is used up, by the waste of each ingredient.
create or replace function privado.recetas_de_pedidos(pedidos uuid[]) returns table (order_id uuid, pedido_en timestamptz,
  ingredient_id uuid, cantidad numeric) language sql stable set search_path = ''
as $$
  select i.order_id, i.created_at, r.ingredient_id, i.quantity * r.quantity
  from public.order_items i cross join unnest(i.product_id || i.armado) p (id)
  join public.product_recipes r on r.product_id = p.id
  where i.order_id = any (pedidos)
$$;

-- Takes what was sold from the stock.
create or replace function privado.descontar_recetas(pedidos uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  gasto record;
begin
  perform privado.apartar_preparados((select o.branch_id from public.orders o where o.id = pedidos[1]), array(
    select r.ingredient_id from privado.recetas_de_pedidos(pedidos) r));
  for gasto in
    select o.branch_id, o.id, o.order_number, g.id as insumo, min(r.pedido_en) as pedido_en,
      sum(r.cantidad / g.yield_factor) as cantidad
    from privado.recetas_de_pedidos(pedidos) r
    join public.orders o on o.id = r.order_id
    join public.ingredients g on g.id = r.ingredient_id
    where not privado.contado_desde(o.branch_id, g.id, r.pedido_en)
    -- What a prepared one is made of may have been counted between two rounds.
    group by o.id, g.id, case when g.type <> 'base' then r.pedido_en end
    order by g.id, o.id
  loop
    perform privado.gastar(gasto.branch_id, gasto.insumo, gasto.cantidad, 'venta', 'Pedido #' || gasto.order_number,
      gasto.id, gasto.pedido_en);
  end loop;
end $$;

-- Gives back what the orders had taken, except of what was counted since: the count found it gone or still there, and is
-- right either way. Tells whether there was anything; a second time there is not.
create or replace function privado.devolver_recetas(pedidos uuid[]) returns boolean language plpgsql set search_path = ''
as $$
declare
  gasto record;
  hubo boolean := false;
begin
  for gasto in
    select m.branch_id, m.order_id, m.ingredient_id, sum(m.quantity) as cantidad
    from public.stock_movements m
    where m.order_id = any (pedidos) and not privado.contado_desde(m.branch_id, m.ingredient_id, m.created_at)
    group by m.branch_id, m.order_id, m.ingredient_id
    having sum(m.quantity) <> 0
    order by m.ingredient_id, m.order_id
  loop
    perform privado.mover_existencia(gasto.branch_id, gasto.ingredient_id, -gasto.cantidad, 'venta',
      'Venta eliminada', gasto.order_id);
    hubo = true;
  end loop;
  return hubo;
end $$;

create or replace function public.apply_stock_movement(p_branch_id uuid, p_ingredient_id uuid, p_delta numeric, p_type text,
  p_notes text default null, p_clave text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cambio numeric;
begin
  perform privado.exigir(p_branch_id, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_branch_id, p_ingredient_id, p_delta, p_type, p_notes))
    is not null
  then
    return;
  end if;
  perform privado.exigir_insumos(array[p_ingredient_id]);
  cambio = sign(p_delta) * privado.cantidad(abs(p_delta));
  if (p_type = case when cambio > 0 then 'entrada' else 'salida' end) is not true then
    raise exception 'Una entrada suma y una salida resta';
  end if;
  if privado.mover_existencia(p_branch_id, p_ingredient_id, cambio, p_type, nullif(btrim(p_notes), '')) < 0
    and cambio < 0
  then
    raise exception 'Stock insuficiente';
  end if;
end $$;

-- What was counted becomes the stock. `p_visto` is the stock that stood beside the count, or it would take out again what a
-- colleague has put there meanwhile.
create or replace function public.fijar_stock(p_ingredient uuid, p_branch uuid, p_nuevo numeric, p_motivo text default null,
  p_clave text default null, p_visto numeric default null) returns void language plpgsql security definer set search_path = ''
as $$
declare
  habia numeric;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  -- An old count that comes again is not repeated: after a sale, the same figure would put back what was sold.
  if privado.envio_anterior(p_clave, jsonb_build_array(p_branch, p_ingredient, p_nuevo, p_motivo)) is not null then
    return;
  end if;
  perform privado.exigir_insumos(array[p_ingredient]);
  insert into public.branch_stock (branch_id, ingredient_id) values (p_branch, p_ingredient) on conflict do nothing;
  select s.current_stock into habia from public.branch_stock s
  where s.branch_id = p_branch and s.ingredient_id = p_ingredient for no key update;
  -- Sales go on while somebody counts.
  if habia <> p_visto and (
    select bool_and(m.movement_type in ('venta', 'conversion')) from public.stock_movements m
    where m.branch_id = p_branch and m.ingredient_id = p_ingredient and m.created_at >= (
      select max(v.created_at) from public.stock_movements v
      where v.branch_id = p_branch and v.ingredient_id = p_ingredient and v.previous_stock = p_visto
        and v.created_at > now() - interval '1 day')) is not true
  then
    perform privado.exigir_lo_leido(to_jsonb(p_visto), to_jsonb(habia), to_jsonb(p_nuevo));
  end if;
  perform privado.mover_existencia(p_branch, p_ingredient, privado.cantidad(p_nuevo, 0) - habia, 'ajuste',
    nullif(btrim(p_motivo), ''));
end $$;

create or replace function public.produce_compound(p_branch_id uuid, p_result_ingredient_id uuid, p_result_qty numeric,
  p_consumptions jsonb, p_notes text default null, p_clave text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  insumos uuid[];
  cambio record;
begin
  perform privado.exigir(p_branch_id, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave,
    jsonb_build_array(p_branch_id, p_result_ingredient_id, p_result_qty, p_consumptions)) is not null
  then
    return;
  end if;
  insumos = p_result_ingredient_id || array(
    select c.ingredient_id from jsonb_to_recordset(p_consumptions) c (ingredient_id uuid));
  perform privado.exigir_insumos(insumos);
  perform privado.apartar_preparados(p_branch_id, insumos);
  for cambio in
    select p_result_ingredient_id as insumo, privado.cantidad(p_result_qty) as cantidad
    union all
    select c.ingredient_id, -privado.cantidad(c.qty)
    from jsonb_to_recordset(p_consumptions) c (ingredient_id uuid, qty numeric)
    -- What a recipe takes of its own result has to be there before.
    order by insumo, cantidad
  loop
    if cambio.cantidad > 0 then
      perform privado.mover_existencia(p_branch_id, cambio.insumo, cambio.cantidad, 'produccion', p_notes);
    else
      perform privado.gastar(p_branch_id, cambio.insumo, -cambio.cantidad, 'produccion', p_notes, puede_faltar => false);
    end if;
  end loop;
end $$;

-- Refuses whoever may not run this warehouse. Its changes come one after the other.
create or replace function privado.exigir_bodega(bodega uuid) returns void language plpgsql set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if privado.tiene_rol('admin', 'co_admin') then
    perform from public.bodegas b where b.id = bodega and b.company_id = privado.empresa() and b.activa
    for no key update;
    if found then
      return;
    end if;
  end if;
  raise exception 'No tienes permiso para esto en la bodega';
end $$;

-- The one way in which the warehouse's stock changes: together with its line in the ledger. It never falls below
-- nothing. What comes in at a cost changes the average by its share; nothing is known of what came in without one.
create or replace function privado.mover_bodega(bodega uuid, insumo uuid, cambio numeric, tipo text, notas text,
  costo numeric default null) returns void language plpgsql set search_path = ''
as $$
declare
  existencia numeric;
begin
  insert into public.bodega_stock as s (bodega_id, ingredient_id, cantidad, costo_promedio)
  values (bodega, insumo, cambio, coalesce(costo, 0))
  on conflict (bodega_id, ingredient_id) do update set
    cantidad = s.cantidad + cambio,
    costo_promedio = case when costo is null then s.costo_promedio when s.cantidad <= 0 or s.costo_promedio = 0 then costo
      else (s.cantidad * s.costo_promedio + cambio * costo) / (s.cantidad + cambio) end
  returning cantidad into existencia;
  if existencia < 0 then
    raise exception 'En bodega no hay suficiente: %', (select g.name from public.ingredients g where g.id = insumo);
  end if;
  insert into public.bodega_movimientos (bodega_id, ingredient_id, tipo, cantidad, existencia_despues, notas)
  values (bodega, insumo, tipo, cambio, existencia, notas);
end $$;

create or replace function public.bodega_ajustar(p_bodega uuid, p_ingredient uuid, p_tipo text, p_cantidad numeric, p_motivo text,
  p_clave text default null, p_visto numeric default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  habia numeric;
begin
  perform privado.exigir_bodega(p_bodega);
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_ingredient, p_tipo, p_cantidad, p_motivo))
    is not null
  then
    return;
  end if;
  perform privado.exigir_insumos(array[p_ingredient]);
  if p_tipo not in ('ajuste', 'merma') then
    raise exception 'Elige conteo o merma';
  end if;
  if coalesce(btrim(p_motivo), '') = '' then
    raise exception 'Escribe el motivo';
  end if;
  habia = coalesce((select s.cantidad from public.bodega_stock s
    where s.bodega_id = p_bodega and s.ingredient_id = p_ingredient), 0);
  if p_tipo = 'ajuste' then
    perform privado.exigir_lo_leido(to_jsonb(p_visto), to_jsonb(habia), to_jsonb(p_cantidad));
  end if;
  perform privado.mover_bodega(p_bodega, p_ingredient,
    case p_tipo when 'merma' then -privado.cantidad(p_cantidad) else privado.cantidad(p_cantidad, 0) - habia end,
    p_tipo, btrim(p_motivo));
end $$;

create or replace function public.bodega_fijar_minimo(p_bodega uuid, p_ingredient uuid, p_minimo numeric) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_bodega(p_bodega);
  perform privado.exigir_insumos(array[p_ingredient]);
  insert into public.bodega_stock (bodega_id, ingredient_id, minimo)
  values (p_bodega, p_ingredient, privado.cantidad(p_minimo, 0))
  on conflict (bodega_id, ingredient_id) do update set minimo = excluded.minimo;
end $$;

-- What goes into one unit of each ingredient that the kitchen makes.
create view privado.preparaciones as
  select c.result_ingredient_id as resultado, i.ingredient_id as insumo, i.quantity / c.result_quantity as cantidad
  from public.ingredient_conversions c join public.conversion_inputs i on i.conversion_id = c.id
  union all
  select r.result_ingredient_id, i.ingredient_id, i.quantity / r.yield_quantity
  from public.compound_recipes r join public.compound_recipe_ingredients i on i.compound_recipe_id = r.id;

-- Ingredients with all that kitchens make of them.
create or replace function privado.con_lo_hecho(insumos uuid[]) returns uuid[] language sql stable set search_path = ''
as $$
  with recursive derivados as (
    select unnest(insumos) as id
    union
    select p.resultado from derivados d join privado.preparaciones p on p.insumo = d.id
    where p.resultado is not null
  )
  select array_agg(id) from derivados
$$;

-- Locks what a purchase moves and whose costs it changes, as sales do: by their ids, the stock of each before the ingredient.
create or replace function privado.apartar_insumos(sucursal uuid, insumos uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  insumo uuid;
begin
  for insumo in select id from unnest(privado.con_lo_hecho(insumos)) id order by id loop
    perform from public.branch_stock s where s.branch_id = sucursal and s.ingredient_id = insumo for no key update;
    perform from public.ingredients g where g.id = insumo for no key update;
  end loop;
end $$;

-- Carries the warehouse's average over to what these ingredients cost, and on to everything that is made of them.
create or replace function privado.llevar_costos(bodega uuid, comprados uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  faltan uuid[] := privado.con_lo_hecho(comprados);
  listos uuid[];
begin
  perform from public.ingredients g where g.id = any (faltan) order by g.id for no key update;

  update public.ingredients g set cost_per_unit = s.costo_promedio from public.bodega_stock s
  where g.id = any (comprados) and s.bodega_id = bodega and s.ingredient_id = g.id and s.costo_promedio > 0;
  listos = comprados;
  loop
    faltan = array(select id from unnest(faltan) id where id <> all (listos));
    -- First the ingredients that are made of nothing whose cost is still to change.
    listos = array(select id from unnest(faltan) id where not exists (
      select from privado.preparaciones p where p.resultado = id and p.insumo = any (faltan)));
    exit when listos = '{}';
    update public.ingredients g set cost_per_unit = (
      select sum(p.cantidad * coalesce(i.cost_per_unit, 0))
      from privado.preparaciones p join public.ingredients i on i.id = p.insumo where p.resultado = g.id)
    where g.id = any (listos);
  end loop;
end $$;

-- Before somebody writes a cost down by hand: it is carried on to what is made of it, and a sale that has taken some of that
-- and waits for this ingredient would fail. Nobody knows yet which one it is.
create or replace function privado.apartar_costos() returns void language sql security definer set search_path = ''
as $$
  -- Whoever may write none down would hold up the sales all the same.
  select from public.ingredients g where g.company_id = privado.empresa() and (select privado.tiene_rol('admin', 'co_admin'))
  order by g.id for no key update
$$;

create or replace function privado.apartar_costos_escritos() returns trigger language plpgsql set search_path = ''
as $$
begin
  perform privado.apartar_costos();
  return null;
end $$;

create trigger apartar_costos before update of cost_per_unit on public.ingredients for each statement
  when (current_user = 'authenticated') execute function privado.apartar_costos_escritos();

-- A cost that somebody writes down by hand goes as far as one that was paid.
create or replace function privado.llevar_costo_escrito() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.llevar_costos(null, array[new.id]);
  return null;
end $$;

create trigger llevar_costo_escrito after update of cost_per_unit on public.ingredients for each row
  when (new.cost_per_unit is distinct from old.cost_per_unit and current_user = 'authenticated')
  execute function privado.llevar_costo_escrito();

create or replace function public.bodega_registrar_compra(p_bodega uuid, p_items jsonb, p_actualizar_costo boolean,
  p_supplier uuid default null, p_fecha date default null, p_factura text default null, p_notas text default null,
  p_clave text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  compra public.bodega_compras;
  renglon record;
  registrada integer;
begin
  perform privado.exigir_bodega(p_bodega);
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_supplier, p_fecha, p_factura, p_notas, p_items,
    p_actualizar_costo)) is not null
  then
    return;
  end if;
  perform privado.exigir_insumos(array(
    select i.ingredient_id from jsonb_to_recordset(p_items) i (ingredient_id uuid)));
  if p_supplier is not null and not exists (
    select from public.suppliers s where s.id = p_supplier and s.company_id = empresa)
  then
    raise exception 'Ese proveedor ya no existe: elige otro';
  end if;
  -- Two people may write down the same delivery.
  select c.folio into registrada from public.bodega_compras c
  where c.bodega_id = p_bodega and c.supplier_id = p_supplier and lower(c.factura) = lower(nullif(btrim(p_factura), ''))
  order by c.folio limit 1;
  if found then
    raise exception 'Esa factura ya está registrada: es la compra #%. Si llegó en partes, agrega "parte 2" a la factura.', registrada;
  end if;
  if p_items = '[]' then
    raise exception 'Agrega al menos un insumo con cantidad.';
  end if;
  if exists (select from jsonb_to_recordset(p_items) i (costo_unitario numeric)
    where (i.costo_unitario between 0 and 9999999) is not true)
  then
    raise exception 'Revisa los costos';
  end if;

  insert into public.bodega_compras (bodega_id, supplier_id, folio, fecha, factura, notas, total)
  select p_bodega, p_supplier,
    coalesce((select max(c.folio) from public.bodega_compras c where c.company_id = empresa), 0) + 1,
    coalesce(p_fecha, privado.hoy(empresa)), nullif(btrim(p_factura), ''), nullif(btrim(p_notas), ''),
    privado.redondear_centavos(sum(privado.cantidad(i.cantidad) * i.costo_unitario))
  from jsonb_to_recordset(p_items) i (cantidad numeric, costo_unitario numeric)
  returning * into compra;
  insert into public.bodega_compra_items (compra_id, ingredient_id, cantidad, costo_unitario)
  select compra.id, i.ingredient_id, i.cantidad, i.costo_unitario
  from jsonb_to_recordset(p_items) i (ingredient_id uuid, cantidad numeric, costo_unitario numeric);

  for renglon in
    select i.ingredient_id as insumo, i.cantidad, i.costo_unitario as costo
    from public.bodega_compra_items i where i.compra_id = compra.id order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(p_bodega, renglon.insumo, renglon.cantidad, 'compra', 'Compra #' || compra.folio,
      renglon.costo);
  end loop;
  if p_actualizar_costo then
    perform privado.llevar_costos(p_bodega, array(
      select distinct i.ingredient_id from public.bodega_compra_items i where i.compra_id = compra.id));
  end if;
end $$;

-- Takes back a purchase that was written down wrong. Its cost would stay in the average: in what the next branches pay, and in every
-- recipe. What was counted since stays as it was counted.
create or replace function public.bodega_eliminar_compra(p_bodega uuid, p_compra uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  compra public.bodega_compras;
  renglon record;
  hay public.bodega_stock;
  despues text[];
  llevados uuid[] := '{}';
begin
  perform privado.exigir_bodega(p_bodega);
  select * into compra from public.bodega_compras c where c.id = p_compra and c.bodega_id = p_bodega;
  for renglon in
    select i.ingredient_id as insumo, sum(i.cantidad) as cantidad, sum(i.cantidad * i.costo_unitario) as costo, (
      select o.costo_unitario from public.bodega_compra_items o join public.bodega_compras c on c.id = o.compra_id
      where o.ingredient_id = i.ingredient_id and c.bodega_id = p_bodega and c.id <> compra.id and o.costo_unitario > 0
      order by c.created_at desc limit 1) as otro
    from public.bodega_compra_items i where i.compra_id = compra.id group by i.ingredient_id order by i.ingredient_id
  loop
    select * into hay from public.bodega_stock s where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    despues = array(select m.tipo from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) is distinct from ('compra', 'Compra #' || compra.folio));
    if 'ajuste' <> all (despues) then
      if hay.cantidad < renglon.cantidad then
        raise exception 'De % ya salió una parte: registra primero la entrada correcta y luego elimina esta',
          (select g.name from public.ingredients g where g.id = renglon.insumo);
      end if;
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    -- The average is again what it was before, or what the last other purchase cost: what has left since took some of this cost along,
    -- and where the average is this very cost, none was known before.
    update public.bodega_stock s set costo_promedio = coalesce(
      case when despues = '{}' and s.cantidad > 0 and hay.costo_promedio <> round(renglon.costo / renglon.cantidad, 8)
        then greatest((hay.cantidad * hay.costo_promedio - renglon.costo) / s.cantidad, 0) end, renglon.otro, 0)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;

create or replace function public.bodega_crear_traspaso(p_bodega uuid, p_branch uuid, p_notas text, p_items jsonb,
  p_clave text default null) returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  envio public.traspasos;
  renglon record;
begin
  perform privado.exigir_bodega(p_bodega);
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_branch, p_notas, p_items)) is not null then
    return;
  end if;
  perform privado.exigir_insumos(array(
    select i.ingredient_id from jsonb_to_recordset(p_items) i (ingredient_id uuid)));
  if p_items = '[]' then
    raise exception 'Agrega al menos un insumo con cantidad.';
  end if;
  if not (select b.is_active from public.branches b where b.id = p_branch) then
    raise exception 'Esa sucursal ya cerró: nadie lo recibiría';
  end if;

  insert into public.traspasos (bodega_id, branch_id, folio, notas)
  values (p_bodega, p_branch,
    coalesce((select max(t.folio) from public.traspasos t where t.company_id = empresa), 0) + 1,
    nullif(btrim(p_notas), ''))
  returning * into envio;
  insert into public.traspaso_items (traspaso_id, ingredient_id, cantidad_enviada, costo_unitario)
  select envio.id, i.ingredient_id, privado.cantidad(i.cantidad), coalesce(s.costo_promedio, 0)
  from rows from (jsonb_to_recordset(p_items) as (ingredient_id uuid, cantidad numeric)) with ordinality
    i (ingredient_id, cantidad, n)
  left join public.bodega_stock s on s.bodega_id = p_bodega and s.ingredient_id = i.ingredient_id
  order by i.n;

  for renglon in
    select i.ingredient_id as insumo, i.cantidad_enviada as cantidad
    from public.traspaso_items i where i.traspaso_id = envio.id order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'traspaso', 'Envío #' || envio.folio);
  end loop;
end $$;

create or replace function public.traspaso_cancelar(p_traspaso uuid, p_motivo text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
begin
  perform privado.exigir_bodega((select t.bodega_id from public.traspasos t where t.id = p_traspaso));
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if envio.estado = 'recibido' then
    raise exception 'La sucursal ya recibió este envío';
  elsif envio.estado = 'cancelado' then
    -- Browsers send the same again by themselves when the answer gets lost.
    return;
  end if;
  update public.traspasos set estado = 'cancelado' where id = p_traspaso;
  for renglon in
    select i.ingredient_id as insumo, i.cantidad_enviada as cantidad, i.costo_unitario as costo
    from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(envio.bodega_id, renglon.insumo, renglon.cantidad, 'cancelacion',
      concat_ws(': ', 'Envío #' || envio.folio, nullif(btrim(p_motivo), '')), nullif(renglon.costo, 0));
  end loop;
end $$;

-- What arrived enters the branch's stock. What did not returns nowhere: it stays as a difference.
-- Its cost is what the branch has spent, also when the stock is counted again: ten times what was sent is another unit, and a
-- tenth of it has to be said twice. `p_corrige` is the administration's: a count puts the stock right, but not what the branch has
-- spent.
create or replace function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_revisado boolean default false,
  p_corrige boolean default false) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
  anotados integer;
  raro text;
  antes jsonb;
begin
  perform privado.exigir((select t.branch_id from public.traspasos t where t.id = p_traspaso),
    'admin', 'co_admin', 'encargado');
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if p_corrige then
    perform privado.exigir(envio.branch_id, 'admin', 'co_admin');
  end if;
  if envio.estado = 'cancelado' then
    raise exception 'Bodega canceló este envío: no entró nada al inventario';
  end if;
  if envio.estado = 'recibido' and p_corrige is not true then
    -- Whoever lost the answer sends the same again, which is no error.
    if exists (
      select from public.traspaso_items i
      left join jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric) on l.item_id = i.id
      where i.traspaso_id = p_traspaso and round(l.cantidad_recibida, 4) is distinct from i.cantidad_recibida)
    then
      raise exception 'Este envío ya se recibió con otras cantidades';
    end if;
  else
    antes = (select jsonb_object_agg(i.id, coalesce(i.cantidad_recibida, 0)) from public.traspaso_items i
      where i.traspaso_id = p_traspaso);
    update public.traspaso_items i set cantidad_recibida = privado.cantidad(l.cantidad_recibida, 0)
    from jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric)
    where i.id = l.item_id and i.traspaso_id = p_traspaso;
    get diagnostics anotados = row_count;
    if anotados <> jsonb_array_length(p_items)
      or exists (select from public.traspaso_items i where i.traspaso_id = p_traspaso and i.cantidad_recibida is null)
    then
      raise exception 'Anota cuánto llegó de cada insumo del envío';
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida >= 10 * i.cantidad_enviada
      and i.cantidad_recibida <> (antes ->> i.id::text)::numeric order by i.id limit 1;
    if found then
      raise exception 'Revisa la unidad: de % se envió mucho menos. Si llegó tanto, %.', raro,
        case envio.estado when 'recibido' then 'registra lo que falta en otro envío'
          else 'pide a bodega que cancele el envío y lo haga de nuevo' end;
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida > 0 and i.cantidad_recibida * 10 <= i.cantidad_enviada
      and i.cantidad_recibida <> (antes ->> i.id::text)::numeric order by i.id limit 1;
    if found and p_revisado is not true then
      raise exception 'Revisa la unidad: de % se envió mucho más', raro;
    end if;
    update public.traspasos
    set estado = 'recibido', recibido_at = coalesce(envio.recibido_at, now()),
      notas_recepcion = coalesce(nullif(btrim(p_notas), ''), envio.notas_recepcion)
    where id = p_traspaso;
    for renglon in
      select i.ingredient_id as insumo, i.cantidad_recibida - (antes ->> i.id::text)::numeric as cambio
      from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
    loop
      if renglon.cambio <> 0
        and (envio.recibido_at is null or not privado.contado_desde(envio.branch_id, renglon.insumo, envio.recibido_at))
      then
        perform privado.mover_existencia(envio.branch_id, renglon.insumo, renglon.cambio,
          case when renglon.cambio > 0 then 'entrada' else 'salida' end,
          concat('Envío #', envio.folio, ' de bodega', case when envio.recibido_at is not null then ', corregido' end));
      end if;
    end loop;
  end if;
  return jsonb_build_object('renglones_con_diferencia', (
    select count(*) from public.traspaso_items i
    where i.traspaso_id = p_traspaso and abs(i.cantidad_recibida - i.cantidad_enviada) > 0.0001));
end $$;

-- Takes an account out of the sales, gives back what it had taken from the stock and the club, and keeps who did it and
-- why. A cash session that is closed stays as it was counted.
create or replace function public.eliminar_venta(p_order_ids uuid[], p_justificacion text, p_visto jsonb default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id);
  cuenta record;
  de_otro_dia date;
  hubo_descuento boolean;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'encargado') then
    raise exception 'No tienes permiso para eliminar ventas';
  end if;
  if coalesce(btrim(p_justificacion), '') = '' then
    raise exception 'Escribe el motivo para eliminar la venta';
  end if;

  -- Some of the orders may still be open, and be moved to another table at this moment.
  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(privado.empresa()::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = any (privado.sucursales())
  order by o.id for update;
  select count(*) as pedidos, min(o.branch_id::text)::uuid as sucursal, count(distinct o.branch_id) as sucursales,
    (array_agg(o.company_id))[1] as empresa, min(o.created_at) as desde,
    (array_agg(o.is_takeaway order by o.created_at, o.id))[1] as para_llevar,
    (array_agg(o.table_id order by o.created_at, o.id))[1] as mesa, array_agg(o.table_id) as mesas,
    sum(o.total - o.discount_amount) as total, count(*) filter (where o.status <> 'cancelado') as vigentes,
    bool_and(o.status = 'pagado') as cobrada
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = any (privado.sucursales());
  if cuenta.pedidos = 0 then
    return (select '{"repetido": true}'::jsonb where exists (select from public.deleted_sales_audit a
      where a.branch_id = any (privado.sucursales()) and a.order_ids @> ids and ids <> '{}'));
  end if;
  if cuenta.pedidos < cardinality(ids) or cuenta.sucursales > 1 then
    raise exception 'La cuenta cambió: revísala y vuelve a intentar' using hint = 'cuenta_cambiada';
  end if;
  perform privado.exigir_cuenta_vista(p_visto,
    jsonb_build_object('pedidos', cuenta.vigentes, 'total', cuenta.total, 'cobrada', cuenta.cobrada));
  -- Orders of a table that were paid together are one sale, of the day on which it began. Whoever looks at today alone
  -- sees those after midnight, and would leave the others in the books.
  cuenta.desde = least(cuenta.desde, (
    select min(o.created_at) from public.orders n
    join public.orders o on o.branch_id = n.branch_id and o.paid_at = n.paid_at and o.table_id = n.table_id
    where n.id = any (ids) and not n.is_takeaway and not o.is_takeaway));
  if privado.rol() = 'encargado' and (cuenta.desde at time zone privado.zona(cuenta.empresa, cuenta.sucursal))::date
    < privado.jornada(cuenta.sucursal)
  then
    raise exception 'Solo administración elimina ventas de otros días';
  end if;
  de_otro_dia = (select min(o.created_at) at time zone privado.zona(cuenta.empresa, cuenta.sucursal) from public.orders n
    join public.orders o on o.branch_id = n.branch_id and o.paid_at = n.paid_at and o.table_id = n.table_id
    where n.id = any (ids) and o.id <> all (ids) and not n.is_takeaway and not o.is_takeaway);
  if de_otro_dia is not null then
    raise exception 'Esta cuenta tiene también pedidos de otro día, el %. Elige los dos días en el reporte para eliminarla completa.',
      to_char(de_otro_dia, 'DD/MM/YYYY');
  end if;

  insert into public.deleted_sales_audit (branch_id, order_ids, is_takeaway, table_number, total, justification,
    deleted_by, caja_cerrada)
  values (cuenta.sucursal, ids, cuenta.para_llevar,
    (select t.table_number from public.restaurant_tables t where t.id = cuenta.mesa), cuenta.total,
    -- What had been taken off the account leaves the books with it, and would be as if it had never been ordered.
    concat_ws(' · ', privado.recortar(p_justificacion), (
      select format('Antes se anularon %s: %s', privado.con_moneda(cuenta.empresa, sum(v.subtotal)), left(string_agg(
        format('%s × %s (%s)', v.quantity, v.product_name, v.void_reason), ', ' order by v.voided_at), 1000))
      from public.voided_order_items v where v.order_id = any (ids) having count(*) > 0), (
      select format('Se habían descontado %s (%s)', privado.con_moneda(cuenta.empresa, sum(o.discount_amount - o.club_usado)),
        left(string_agg(distinct coalesce(privado.motivo_sin_saldo(o.discount_reason), 'Descuento'), ', '), 1000))
      from public.orders o where o.id = any (ids) and o.discount_amount > o.club_usado having count(*) > 0)), auth.uid(), (
      select s.id from public.orders o join public.cash_register_sessions s on s.branch_id = o.branch_id
        and (s.id = o.cash_session_id or o.cash_session_id is null and o.paid_at between s.opened_at and s.closed_at)
      where o.id = any (ids) and o.status = 'pagado' and s.status = 'closed' order by s.opened_at limit 1));
  -- What was taken off when it was charged has been written down then.
  perform privado.anotar_sin_venta(cuenta.sucursal, 'anulado', sum(i.platillos)::bigint,
    -- Somebody may have been given the delivery, too.
    sum(greatest(o.total - o.delivery_fee - case o.status when 'pagado' then o.discount_amount - o.club_usado else 0 end, 0)),
    'Venta eliminada: ' || privado.recortar(p_justificacion), ids[1])
  from public.orders o
  cross join lateral (select sum(i.quantity) as platillos from public.order_items i where i.order_id = o.id) i
  where o.id = any (ids) and o.status <> 'cancelado';
  perform privado.club_revertir(ids);
  perform privado.devolver_lo_que_sobra(id, 0, 'pago_de_mas', 'Eliminación') from unnest(ids) id;
  delete from public.orders o where o.id = any (ids);
  perform privado.actualizar_mesas(cuenta.mesas);
  hubo_descuento = privado.devolver_recetas(ids);
  return jsonb_build_object('repetido', false, 'sin_inventario', not hubo_descuento);
end $$;

-- How many expenses there are and what they come to, for a list that shows the newest of many years. The policies decide
-- about the answer.
create or replace function public.resumen_de_gastos(p_branch uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('cuantos', count(*), 'total', coalesce(sum(g.amount), 0))
  from public.expenses g where g.branch_id = p_branch
$$;

-- Bounds what the columns of all tables may hold. A migration that adds a table, a column or a change feed ends with
-- `select privado.acotar_tablas()`; columns that have their bounds are left alone.
--
-- "NaN" is a number to the database, larger than all others. It passes every check of a minimum, and no sum that it has
-- entered ever gets rid of it: one order, or one visit to the site, would spoil a restaurant's figures for good.
--
-- An expense of the year 27 counts in no month, and the partners share a profit that is not there. Two columns say 'infinity'
-- for never or always.
--
-- Whoever listens to a table gets the whole row at every change. One dish with a description of two megabytes would
-- stall all restaurants each time that its price changes.
create or replace function privado.acotar_tablas() returns void language plpgsql set search_path = ''
as $$
declare
  tabla record;
begin
  for tabla in
    with columnas as (
      select c.oid::regclass as nombre, a.attnum, a.attname, a.atttypid, t.typcategory,
        exists (select from pg_catalog.pg_publication_tables p where p.pubname = 'supabase_realtime'
          and p.schemaname::regnamespace = c.relnamespace and p.tablename = c.relname) as avisada
      from pg_catalog.pg_class c
      join pg_catalog.pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      join pg_catalog.pg_type t on t.oid = a.atttypid
      where c.relnamespace in ('public'::regnamespace, 'privado'::regnamespace) and c.relkind = 'r'
    ), limites as (
      select nombre, attnum, 'numeros_finitos' as limite, format('abs(%I) < %L', attname, 'Infinity') as condicion
      from columnas where atttypid in ('numeric'::regtype, 'float8'::regtype)
      union all
      select nombre, attnum, 'fechas_posibles', format('%I between %L and %L', attname, '1900-01-01', '2100-01-01')
      from columnas where atttypid in ('date'::regtype, 'timestamptz'::regtype) and attname not in ('revisado_at', 'leidas_en')
      union all
      select nombre, attnum, 'textos_acotados', format(
        case when atttypid in ('json'::regtype, 'jsonb'::regtype) then 'length(%I::text) <= 200000'
          when atttypid = 'text'::regtype then 'length(%I) <= 2000' else 'cardinality(%I) <= 1000' end, attname)
      from columnas
      where avisada and (typcategory = 'A' or atttypid in ('text'::regtype, 'json'::regtype, 'jsonb'::regtype))
    )
    select nombre, limite, string_agg(condicion, ' and ' order by attnum) as condiciones
    from limites l
    group by nombre, limite
    having not array_agg(attnum) <@ coalesce((select k.conkey from pg_catalog.pg_constraint k
      where k.conrelid = l.nombre and k.conname = l.limite), '{}')
  loop
    execute format('alter table %1$s drop constraint if exists %2$I, add constraint %2$I check (%3$s)',
      tabla.nombre, tabla.limite, tabla.condiciones);
  end loop;
end $$;

-- Lays the named marks over the stored ones; a mark without a value goes, and what nobody names stays.
create or replace function privado.fundir_marcas(guardadas jsonb, cambios jsonb, conocidas text[]) returns jsonb
language plpgsql immutable set search_path = ''
as $$
begin
  if cambios is null then
    return guardadas;
  end if;
  if jsonb_typeof(cambios) <> 'object' or exists (select from jsonb_each(cambios) c
    where c.key <> all (conocidas) or jsonb_typeof(c.value) not in ('string', 'null') or length(c.value #>> '{}') > 1000)
  then
    raise exception 'Los datos de la marca no se reconocen';
  end if;
  return (guardadas || cambios) - array(select c.key from jsonb_each(cambios) c where c.value = 'null');
end $$;

-- A branch's number after the restaurant's own has changed: whoever had the same goes along, in whatever form he wrote it.
create or replace function privado.numero_que_sigue(empresa uuid, suyo text, antes text, ahora text) returns text language sql stable
set search_path = ''
as $$
  select case when ahora <> antes
      and privado.telefono_nacional(empresa, suyo) = nullif(privado.telefono_nacional(empresa, antes), '')
    then ahora else suyo end
$$;

-- What is left out stays as it is. An emptied setting gets its default; an emptied tax is unknown again.
create or replace function public.update_company_profile(p_name text default null, p_branding jsonb default null,
  p_contact jsonb default null, p_timezone text default '', p_currency text default '', p_locale text default '',
  p_country text default '', p_tax_rate numeric default -1) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  color text;
  antes jsonb;
  resultado jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if length(btrim(p_name)) not between 2 and 120 then
    raise exception 'El nombre del restaurante lleva de 2 a 120 letras';
  end if;
  foreach color in array array[p_branding ->> 'primary_color', p_branding ->> 'secondary_color'] loop
    if color !~ '^#([0-9A-Fa-f]{3}|[0-9A-Fa-f]{6})$' then
      raise exception 'Los colores deben ser hexadecimales, por ejemplo #e11d48';
    end if;
  end loop;
  if p_timezone <> '' then
    begin
      if not privado.es_zona(p_timezone) then
        raise invalid_parameter_value;
      end if;
    exception when invalid_parameter_value then
      raise exception 'No conocemos esa zona horaria. Elige una de la lista, por ejemplo America/Mexico_City';
    end;
  end if;
  if p_currency <> '' and p_currency !~ '^[A-Z]{3}$' then
    raise exception 'La moneda es un código de 3 letras (MXN, USD, COP…)';
  elsif p_locale <> '' and p_locale !~ '^[a-z]{2,3}(-[A-Z]{2})?$' then
    raise exception 'El idioma es como es-MX';
  elsif p_country <> '' and p_country !~ '^[A-Z]{2}$' then
    raise exception 'El país es un código de 2 letras (MX, CO…)';
  elsif p_tax_rate <> -1 and p_tax_rate not between 0 and 1 then
    raise exception 'El impuesto va de 0 a 100 %%';
  end if;

  select c.contact into antes from public.companies c where c.id = privado.empresa() for no key update;
  update public.companies c set
    name = coalesce(btrim(p_name), c.name),
    -- The ticket's design lies here too, and only administrators change it.
    branding = privado.fundir_marcas(c.branding, p_branding, array['logo_url', 'logo_light_url', 'ticket_logo_url',
      'favicon_url', 'primary_color', 'secondary_color', 'ticket_footer', 'loyalty_name', 'tagline']),
    contact = privado.fundir_marcas(c.contact, p_contact, array['whatsapp', 'phone', 'email', 'city', 'address',
      'instagram', 'facebook', 'tiktok', 'website']),
    timezone = case p_timezone when '' then c.timezone else coalesce(p_timezone, 'America/Mexico_City') end,
    currency = case p_currency when '' then c.currency else coalesce(p_currency, 'MXN') end,
    locale = case p_locale when '' then c.locale else coalesce(p_locale, 'es-MX') end,
    country = case p_country when '' then c.country else coalesce(p_country, 'MX') end,
    tax_rate = case when p_tax_rate = -1 then c.tax_rate else p_tax_rate end
  where c.id = privado.empresa()
  returning jsonb_build_object('name', c.name, 'branding', c.branding, 'contact', c.contact, 'timezone', c.timezone,
    'currency', c.currency, 'locale', c.locale, 'country', c.country, 'tax_rate', c.tax_rate)
  into resultado;
  -- The site shows the branches' numbers: its guests would go on calling the one that was given up.
  update public.branches b set phone = n.phone, whatsapp = n.whatsapp
  from public.branches v, lateral (select
    privado.numero_que_sigue(v.company_id, v.phone, antes ->> 'phone', resultado #>> '{contact,phone}') as phone,
    privado.numero_que_sigue(v.company_id, v.whatsapp, antes ->> 'whatsapp', resultado #>> '{contact,whatsapp}') as whatsapp) n
  where v.company_id = privado.empresa() and b.id = v.id and (v.phone, v.whatsapp) is distinct from (n.phone, n.whatsapp);
  return resultado;
end $$;

-- The dish's address on the public site. It stays when the dish is renamed, so that shared links go on working.
create or replace function privado.poner_slug() returns trigger language plpgsql set search_path = ''
as $$
declare
  sin_acentos text := regexp_replace(normalize(new.name, nfd), '[\u0300-\u036f]', '', 'g');
  raiz text := nullif(trim(both '-' from regexp_replace(lower(sin_acentos), '[^a-z0-9]+', '-', 'g')), '');
  vuelta integer := 1;
begin
  -- Two dishes of one name that are added at the same moment would both find the address free.
  perform pg_advisory_xact_lock(hashtext('products.slug'), hashtext(new.company_id::text));
  new.slug = raiz;
  while exists (select from public.products p where p.company_id = new.company_id and p.slug = new.slug) loop
    vuelta = vuelta + 1;
    new.slug = raiz || '-' || vuelta;
  end loop;
  return new;
end $$;

create trigger poner_slug before insert on public.products
  for each row when (new.slug is null) execute function privado.poner_slug();

-- Open tills follow the dishes alone, and a protein's new price is news of its dish. A feed of the proteins themselves
-- would tell every restaurant the id of a deleted one: what the public may read of them depends on the dish.
create or replace function privado.anunciar_platillo() returns trigger language plpgsql set search_path = ''
as $$
begin
  update public.products p set price = p.price where p.id in (old.product_id, new.product_id);
  return null;
end $$;

create trigger anunciar_platillo after insert or update or delete on public.product_proteins
  for each row execute function privado.anunciar_platillo();

-- A dish that costs less for a while and then as much as before: what was sold meanwhile was a gift, and no discount shows it.
create or replace function privado.avisar_de_rebaja() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  platillo public.products := (select p from public.products p
    where p.id = coalesce(to_jsonb(new) ->> 'product_id', new.id::text)::uuid);
  barato record;
begin
  select min(i.branch_id::text)::uuid as sucursal, sum(i.quantity) as piezas, min(i.created_at) as desde into barato
  from public.branches b join public.order_items i on i.branch_id = b.id and i.created_at > now() - interval '1 day'
  where b.company_id = new.company_id and i.product_id = platillo.id and i.unit_price = old.price and i.promo_id is null
    and not exists (select from public.orders o where o.id = i.order_id and o.status = 'cancelado');
  if barato.piezas > 0 and exists (
    select from public.branches b join public.order_items i on i.branch_id = b.id and i.created_at > now() - interval '30 days'
    where b.company_id = new.company_id and i.product_id = platillo.id and i.created_at < barato.desde
      and i.unit_price > 1.25 * old.price)
  then
    perform privado.avisar(barato.sucursal, jsonb_build_object('product_id', platillo.id),
      format('%s costó %s por un rato: se vendieron %s. Ahora cuesta %s',
        platillo.name || case when new.id <> platillo.id then format(' (%s)', new.name) else '' end,
        privado.con_moneda(new.company_id, old.price), barato.piezas, privado.con_moneda(new.company_id, new.price)));
  end if;
  return null;
end $$;

create trigger avisar_de_rebaja after update of price on public.products
  for each row when (new.price > 1.25 * old.price) execute function privado.avisar_de_rebaja();

create trigger avisar_de_rebaja after update of price on public.product_proteins
  for each row when (new.price > 1.25 * old.price) execute function privado.avisar_de_rebaja();

create policy publico_lee on public.categories for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));

create policy personal_lee on public.categories for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_escribe on public.categories for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy publico_lee on public.products for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and available and not internal_only);

create policy personal_lee on public.products for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_escribe on public.products for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (work_area_id is null or exists (select from public.work_areas a where a.id = work_area_id)));

create policy publico_lee on public.product_proteins for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active
    and exists (select from public.products p where p.id = product_id));

create policy personal_lee on public.product_proteins for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_escribe on public.product_proteins for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy publico_lee on public.product_armado for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.products p where p.id = product_id));

create policy personal_lee on public.product_armado for select to authenticated
  using (company_id = (select privado.empresa()));

create policy publico_lee on public.promotions for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);

create policy personal_lee on public.promotions for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_escribe on public.promotions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy publico_lee on public.promotion_items for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.promotions p where p.id = promotion_id));

create policy personal_lee on public.promotion_items for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_escribe on public.promotion_items for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy publico_lee on public.product_promotions for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.promotions p where p.id = promotion_id));

create policy personal_lee on public.product_promotions for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_escribe on public.product_promotions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy publico_lee on public.menu_banners for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);

create policy personal_lee on public.menu_banners for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_escribe on public.menu_banners for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- Marks a dish as sold out in one branch, or as back, and tells in which branches it is sold out now. Null: there is no
-- such dish for the caller. The mark goes into the row as it is at this moment: sent whole by two branches that switch the
-- same dish, the list would lose one of their marks.
create or replace function public.cambiar_disponibilidad_sucursal(p_product uuid, p_branch uuid, p_disponible boolean)
returns uuid[] language sql set search_path = ''
as $$
  update public.products p set
    available = p.available or p_disponible,
    no_disponible_en = array_remove(p.no_disponible_en, p_branch)
      || case when p_disponible then '{}' else array[p_branch] end
  where p.id = p_product and p_branch = any ((select privado.sucursales())::uuid[])
  returning p.no_disponible_en
$$;

-- "Agotado hoy" ends with the branch's day: nobody remembers in the morning what ran out the evening before.
create or replace function privado.terminar_agotados() returns void language plpgsql set search_path = ''
as $$
declare
  nueva record;
begin
  for nueva in
    select a.branch_id, a.agotados_de, j.dia from privado.business_settings a
    cross join lateral (select privado.jornada(a.branch_id) as dia) j
    where a.agotados_de is null or a.agotados_de < j.dia
  loop
    update public.products p set no_disponible_en = array_remove(p.no_disponible_en, nueva.branch_id)
    where nueva.agotados_de is not null and nueva.branch_id = any (p.no_disponible_en)
      and p.company_id = privado.empresa_de_sucursal(nueva.branch_id);
    update privado.business_settings a set agotados_de = nueva.dia where a.branch_id = nueva.branch_id;
  end loop;
end $$;

-- How many of each dish were sold and paid for since then, by the dish's id.
create or replace function public.vendidos_por_producto(p_desde timestamptz) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_object_agg(v.product_id, v.vendidos), '{}')
  from (
    select i.product_id, sum(i.quantity) as vendidos
    from public.orders o join public.order_items i on i.order_id = o.id
    where o.status = 'pagado' and o.created_at >= p_desde and i.product_id is not null
    group by i.product_id
  ) v
$$;

-- A list with one of its things right before another one, or behind it. Said so, it leaves the order that somebody else makes
-- meanwhile, and twice is once. Beside what is gone it stays where it is.
create or replace function privado.mover_en_lista(lista uuid[], cosa uuid, vecina uuid, antes boolean) returns uuid[]
language sql immutable set search_path = ''
as $$
  select coalesce(resto[:lugar] || cosa || resto[lugar + 1:], lista)
  from (select array_remove(lista, cosa) as resto) r,
    lateral (select array_position(resto, vecina) - case when antes then 1 else 0 end as lugar) l
$$;

create or replace function public.mover_categoria(p_categoria uuid, p_vecina uuid, p_antes boolean) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform from public.categories c where c.company_id = empresa order by c.id for no key update;
  -- Whoever may not move it finds nothing to lock.
  perform from public.categories c where c.id = p_categoria and c.company_id = empresa for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  update public.categories c set display_order = n.lugar - 1
  from unnest(privado.mover_en_lista(
    (select array_agg(p.id order by p.display_order, p.id) from public.categories p where p.company_id = empresa),
    p_categoria, p_vecina, p_antes)) with ordinality n (id, lugar)
  where c.id = n.id and c.display_order <> n.lugar - 1;
end $$;

-- The same for the images above the site's menu.
create or replace function public.mover_banner(p_banner uuid, p_vecino uuid, p_antes boolean) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform from public.menu_banners b where b.company_id = empresa order by b.id for no key update;
  perform from public.menu_banners b where b.id = p_banner and b.company_id = empresa for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  update public.menu_banners b set sort_order = n.lugar
  from unnest(privado.mover_en_lista(
    (select array_agg(p.id order by p.sort_order, p.id) from public.menu_banners p where p.company_id = empresa),
    p_banner, p_vecino, p_antes)) with ordinality n (id, lugar)
  where b.id = n.id and b.sort_order <> n.lugar;
end $$;

create or replace function public.guardar_receta(p_product uuid, p_lineas jsonb, p_leidas jsonb default null) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = p_product for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  perform privado.exigir_lo_leido(p_leidas, coalesce(
    jsonb_agg(jsonb_build_object('ingredient_id', r.ingredient_id, 'quantity', r.quantity) order by r.orden), '[]'), p_lineas)
  from public.product_recipes r where r.product_id = p_product;
  delete from public.product_recipes r where r.product_id = p_product;
  insert into public.product_recipes (product_id, ingredient_id, quantity)
  select p_product, l.ingredient_id, l.quantity
  from rows from (jsonb_to_recordset(p_lineas) as (ingredient_id uuid, quantity numeric)) with ordinality
    l (ingredient_id, quantity, n)
  order by l.n;
end $$;

-- Changes where dishes are made, by what a press takes away and adds: others set up their own branch's areas meanwhile, and an
-- area's dish that reaches no screen is never cooked. What is added takes the place of what goes. `p_no_va` marks dishes that
-- nobody makes; null leaves the mark. Gives what is stored now.
create or replace function public.cambiar_areas_de_platillos(p_platillos uuid[], p_quitar uuid[], p_poner uuid[],
  p_no_va boolean default null) returns setof public.products
language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = any (p_platillos) order by p.id for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  return query
  update public.products p set (work_area_id, areas_extra, no_va_a_cocina) = (
    select n.areas[1], coalesce(n.areas[2:], '{}'), coalesce(p_no_va, p.no_va_a_cocina)
    from (
      select array_agg(u.id order by u.lugar) from (
        select w.id, min(l.lugar) as lugar
        from unnest(array[p.work_area_id] || case when p_quitar <> '{}' then p_poner end || p.areas_extra || p_poner)
          with ordinality l (id, lugar) join public.work_areas w on w.id = l.id
        where w.id <> all (p_quitar) group by w.id) u) n (areas))
  where p.id = any (p_platillos)
  returning p.*;
end $$;

-- What one form changed in a dish's proteins. Of a protein it names what is new about it; what it does not name is left to
-- whoever else is changing the dish. The cheapest that is offered makes the dish's price.
create or replace function public.guardar_proteinas(p_product uuid, p_cambios jsonb, p_quitadas uuid[]) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = p_product for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  delete from public.product_proteins q where q.product_id = p_product and q.id = any (p_quitadas);
  update public.product_proteins q set name = coalesce(c.name, q.name), price = coalesce(c.price, q.price),
    is_active = coalesce(c.is_active, q.is_active)
  from jsonb_to_recordset(p_cambios) c (id uuid, name text, price numeric, is_active boolean)
  where q.id = c.id and q.product_id = p_product;
  -- A protein without a name was there and has been deleted by somebody else meanwhile.
  insert into public.product_proteins (id, product_id, name, price, is_active, sort_order)
  select c.id, p_product, c.name, c.price, c.is_active, 1000000 + c.n
  from rows from (jsonb_to_recordset(p_cambios) as (id uuid, name text, price numeric, is_active boolean)) with ordinality
    c (id, name, price, is_active, n)
  where c.name is not null and not exists (select from public.product_proteins q where q.id = c.id);
  update public.product_proteins q set sort_order = o.lugar
  from (select s.id, row_number() over (order by s.sort_order, s.id) as lugar
    from public.product_proteins s where s.product_id = p_product) o
  where q.id = o.id and q.sort_order <> o.lugar;
  update public.products p set price = q.desde
  from (select min(a.price) as desde from public.product_proteins a where a.product_id = p_product and a.is_active) q
  where p.id = p_product and p.price <> q.desde;
end $$;

create or replace function privado.guardar_ranuras(p_promotion uuid, p_ranuras jsonb, p_leidas jsonb default null) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.promotions p where p.id = p_promotion for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  perform privado.exigir_lo_leido(p_leidas, coalesce(
    jsonb_agg(to_jsonb(i) - array['id', 'company_id', 'promotion_id'] order by i.id), '[]'), p_ranuras)
  from public.promotion_items i where i.promotion_id = p_promotion;
  delete from public.promotion_items i where i.promotion_id = p_promotion;
  insert into public.promotion_items (promotion_id, category_id, product_id, quantity, item_label, must_be_participant)
  select p_promotion, r.category_id, r.product_id, r.quantity, r.item_label, r.must_be_participant
  from rows from (jsonb_to_recordset(p_ranuras) as (category_id uuid, product_id uuid, quantity integer, item_label text,
    must_be_participant boolean)) with ordinality
    r (category_id, product_id, quantity, item_label, must_be_participant, n)
  order by r.n;
end $$;

-- What was changed of a promotion, with its places unless nobody has touched them: all of it, or nothing changes. A new one
-- is active at once, and without its places it would be sold as a price for nothing. Its days are a list like those above:
-- `p_dias_leidos`.
create or replace function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb,
  p_leidas jsonb default null, p_dias_leidos text[] default null) returns void language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict do nothing;
  end if;
  if p_datos ? 'valid_days' then
    perform from public.promotions p where p.id = p_promotion for no key update;
    perform privado.exigir_lo_leido(to_jsonb(p_dias_leidos), to_jsonb(p.valid_days), p_datos -> 'valid_days')
    from public.promotions p where p.id = p_promotion;
  end if;
  update public.promotions p set (name, description, promotion_type, price, is_active, valid_dine_in, valid_pickup,
      valid_delivery, valid_days, valid_from_time, valid_until_time) =
    (select d.name, d.description, d.promotion_type, d.price, d.is_active, d.valid_dine_in, d.valid_pickup,
      d.valid_delivery, d.valid_days, d.valid_from_time, d.valid_until_time
    from jsonb_populate_record(p, p_datos) d)
  where p.id = p_promotion;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  if p_ranuras <> 'null' then
    perform privado.guardar_ranuras(p_promotion, p_ranuras, p_leidas);
  end if;
  if not (select privado.lleva_platillos(p.id, p.promotion_type) from public.promotions p where p.id = p_promotion) then
    raise exception 'Una promoción incluye productos: dos o más si el más barato es gratis';
  end if;
end $$;

-- A step's time is that of its last recording. Over is over: a later call leaves the first time.
create or replace function public.onboarding_guardar(p_paso text, p_hecho boolean default true, p_completar boolean default false)
returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin');
  if p_paso is null or p_paso <> all (array['negocio', 'sucursal', 'menu', 'equipo', 'listo']) then
    raise exception 'Ese paso no existe';
  end if;
  update public.companies set
    onboarding = onboarding || case when p_hecho then
      jsonb_build_object('paso', p_paso, 'hechos',
        coalesce(onboarding -> 'hechos', '{}') || jsonb_build_object(p_paso, now()))
      else '{}' end,
    onboarding_completed_at = case when p_completar then coalesce(onboarding_completed_at, now())
      else onboarding_completed_at end
  where id = privado.empresa();
end $$;

create or replace function privado.dia_de_plataforma(momento timestamptz) returns date language sql immutable set search_path = ''
as $$ select (momento at time zone 'America/Mexico_City')::date $$;

create or replace function privado.anotar_venta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if tg_op <> 'INSERT' and old.status <> 'cancelado' then
    insert into privado.ventas_por_sumar values (old.branch_id, privado.dia_de_plataforma(old.created_at), -1,
      case when old.status = 'pagado' then old.discount_amount - old.total else 0 end);
  end if;
  if tg_op <> 'DELETE' and new.status <> 'cancelado' then
    insert into privado.ventas_por_sumar values (new.branch_id, privado.dia_de_plataforma(new.created_at), 1,
      case when new.status = 'pagado' then new.total - new.discount_amount else 0 end);
  end if;
  return null;
end $$;

create trigger anotar_venta after insert or delete on public.orders
  for each row execute function privado.anotar_venta();

create trigger anotar_cambio_de_venta after update of status, total, discount_amount, branch_id, created_at on public.orders
  for each row when (
    (old.status, old.total, old.discount_amount, old.branch_id, old.created_at)
      is distinct from (new.status, new.total, new.discount_amount, new.branch_id, new.created_at))
  execute function privado.anotar_venta();

create or replace function privado.sumar_ventas_diarias() returns void language plpgsql set search_path = ''
as $$
begin
  -- Two at once would wait for each other's days.
  if not pg_try_advisory_xact_lock(hashtextextended('ventas diarias', 0)) then
    return;
  end if;
  with nuevas as (delete from privado.ventas_por_sumar returning *)
  insert into privado.ventas_diarias as d (branch_id, dia, pedidos, venta)
  select n.branch_id, n.dia, sum(n.pedidos), sum(n.venta) from nuevas n join public.branches b on b.id = n.branch_id
  group by n.branch_id, n.dia
  on conflict (branch_id, dia) do update set pedidos = d.pedidos + excluded.pedidos, venta = d.venta + excluded.venta;
end $$;

create or replace function privado.exigir_operador() returns void language plpgsql stable set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not privado.es_operador() then
    raise exception 'No tienes permiso para esto';
  end if;
end $$;

-- Whether somebody could still open the console without this account. Who cannot sign in does not count.
create or replace function privado.queda_operador(sin uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.platform_admins a join auth.users u on u.id = a.user_id
    where a.user_id <> sin and u.email_confirmed_at is not null and coalesce(u.banned_until <= now(), true))
$$;

-- Writes down what the caller changed.
create or replace function privado.anotar_en_bitacora(accion text, objeto text, empresa uuid, antes text, despues text) returns void
language sql security definer set search_path = ''
as $$
  insert into public.platform_audit (action, target, company_id, details, actor_email)
  values (accion, objeto, empresa, jsonb_build_object('antes', antes, 'despues', despues),
    (select u.email from auth.users u where u.id = auth.uid()))
$$;

-- The latest entries, of one restaurant or of all.
create or replace function privado.bitacora(empresa uuid, cuantas integer) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(a) order by a.created_at desc, a.id), '[]')
  from (
    select b.id, b.action, b.target, b.company_id, c.name as empresa, c.slug, b.details, b.actor_email, b.created_at
    from public.platform_audit b left join public.companies c on c.id = b.company_id
    where empresa is null or b.company_id = empresa
    order by b.created_at desc, b.id limit cuantas
  ) a
$$;

create or replace function public.plataforma_resumen() returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
begin
  perform privado.exigir_operador();
  return (
    with monedas as (
      select c.currency, sum(v.pedidos) as pedidos, sum(v.venta) as venta, sum(v.pedidos_30d) as pedidos_30d,
        sum(v.venta_30d) as venta_30d
      from (
        -- By branch first: every single day would look for its restaurant otherwise.
        select d.branch_id, sum(d.pedidos) as pedidos, sum(d.venta) as venta,
          sum(d.pedidos) filter (where d.dia > hoy - 30) as pedidos_30d,
          sum(d.venta) filter (where d.dia > hoy - 30) as venta_30d
        from privado.ventas_por_dia d group by d.branch_id
      ) v
      join public.branches b on b.id = v.branch_id
      join public.companies c on c.id = b.company_id
      group by c.currency
    )
    select jsonb_build_object(
      'empresas', (select count(*) from public.companies),
      'sucursales', (select count(*) from public.branches),
      'sin_onboarding', (select count(*) from public.companies c where c.onboarding_completed_at is null),
      'pedidos_30d', coalesce(sum(m.pedidos_30d), 0),
      'pedidos_total', coalesce(sum(m.pedidos), 0),
      'gmv_30d', coalesce(jsonb_object_agg(m.currency, m.venta_30d) filter (where m.venta_30d <> 0), '{}'),
      'gmv_total', coalesce(jsonb_object_agg(m.currency, m.venta) filter (where m.venta <> 0), '{}'),
      'altas_por_semana', (
        select jsonb_agg(jsonb_build_object('semana', s.semana::date, 'altas', (
          select count(*) from public.companies c
          where date_trunc('week', privado.dia_de_plataforma(c.created_at)::timestamp) = s.semana)) order by s.semana)
        from generate_series(date_trunc('week', hoy::timestamp) - interval '11 weeks', hoy, '1 week') s (semana)))
    from monedas m);
end $$;

create or replace function public.plataforma_empresas(p_buscar text default null, p_creada_desde date default null,
  p_creada_hasta date default null, p_orden text default 'recientes', p_limit integer default 50,
  p_offset integer default 0) returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
  buscado text := nullif(privado.para_buscar(p_buscar), '');
begin
  perform privado.exigir_operador();
  return (
    with ventas as (
      select b.company_id, sum(v.pedidos) as pedidos, sum(v.venta) as venta
      from privado.ventas_por_dia v join public.branches b on b.id = v.branch_id
      where v.dia > hoy - 30 group by b.company_id
    ),
    halladas as (
      select c.id, c.name, c.slug, equipo.dueno as dueno_email, c.created_at,
        greatest(ultimo.created_at, equipo.ultimo_acceso) as ultima_actividad,
        (select count(*) from public.branches b where b.company_id = c.id) as sucursales,
        coalesce(v.pedidos, 0) as pedidos_30d, coalesce(v.venta, 0) as gmv_30d, c.currency,
        count(*) over (partition by c.currency) as con_su_moneda
      from public.companies c
      left join ventas v on v.company_id = c.id
      left join lateral (
        select o.created_at from public.orders o where o.company_id = c.id order by o.created_at desc limit 1
      ) ultimo on true
      cross join lateral (
        select greatest(max(u.last_sign_in_at), max((
            select max(s.refreshed_at) from auth.sessions s where s.user_id = u.id))) as ultimo_acceso,
          -- Not who has left: his address there is none, and whoever helps would ask a stranger.
          (array_agg(u.email order by u.created_at, u.id)
            filter (where r.role = 'admin' and (u.banned_until is null or u.banned_until <= now())))[1] as dueno,
          bool_or(position(buscado in lower(u.email)) > 0) as coincide
        from public.user_roles r join auth.users u on u.id = r.user_id where r.company_id = c.id
      ) equipo
      where (p_creada_desde is null or privado.dia_de_plataforma(c.created_at) >= p_creada_desde)
        and (p_creada_hasta is null or privado.dia_de_plataforma(c.created_at) <= p_creada_hasta)
        and (buscado is null or equipo.coincide
          or position(buscado in privado.para_buscar(c.name)) > 0 or position(buscado in c.slug) > 0
          or exists (select from public.company_domains d
            where d.company_id = c.id and d.estado <> 'reto' and position(buscado in d.host) > 0))
    ),
    ordenadas as (
      select h.*, row_number() over (order by
        -- Pesos of two countries cannot be compared: the currency of most restaurants comes first.
        case p_orden when 'gmv' then h.con_su_moneda end desc, case p_orden when 'gmv' then h.currency end,
        case p_orden when 'pedidos' then h.pedidos_30d when 'gmv' then h.gmv_30d end desc,
        case p_orden when 'actividad' then h.ultima_actividad end desc nulls last,
        case p_orden when 'nombre' then privado.para_buscar(h.name) end,
        h.created_at desc, h.id) as lugar
      from halladas h
    )
    select jsonb_build_object('total', (select count(*) from halladas),
      'rows', coalesce(jsonb_agg(to_jsonb(o) - array['lugar', 'con_su_moneda'] order by o.lugar), '[]'))
    from ordenadas o
    where o.lugar > greatest(p_offset, 0) and o.lugar <= greatest(p_offset, 0) + least(greatest(p_limit, 0), 200));
end $$;

-- The id comes from an address that anybody may have typed.
create or replace function public.plataforma_empresa(p_company text) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
  e public.companies;
begin
  perform privado.exigir_operador();
  if p_company !~ '^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$' then
    return null;
  end if;
  select * into e from public.companies c where c.id = p_company::uuid;
  if e.id is null then
    return null;
  end if;
  return (
    with sucursales as (
      select b.id, b.name as nombre, b.is_active as activa, b.address as direccion, b.display_order,
        coalesce(sum(v.pedidos), 0) as pedidos_total,
        coalesce(sum(v.pedidos) filter (where v.dia > hoy - 30), 0) as pedidos_30d,
        coalesce(sum(v.venta) filter (where v.dia > hoy - 30), 0) as gmv_30d
      from public.branches b left join privado.ventas_por_dia v on v.branch_id = b.id
      where b.company_id = e.id group by b.id
    )
    select jsonb_build_object(
      'empresa', jsonb_build_object('id', e.id, 'name', e.name, 'slug', e.slug, 'status', e.status, 'created_at', e.created_at,
        'country', e.country, 'currency', e.currency, 'timezone', e.timezone,
        'onboarding_completed_at', e.onboarding_completed_at),
      'metricas', jsonb_build_object(
        'pedidos_30d', coalesce(sum(s.pedidos_30d), 0), 'gmv_30d', coalesce(sum(s.gmv_30d), 0),
        'pedidos_total', coalesce(sum(s.pedidos_total), 0),
        'productos', (select count(*) from public.products p where p.company_id = e.id),
        'clientes', (select count(*) from public.customers c where c.company_id = e.id),
        'ultimo_pedido', (select o.created_at from public.orders o where o.company_id = e.id
          order by o.created_at desc limit 1)),
      'usuarios', (select count(*) from public.user_roles r where r.company_id = e.id),
      'duenos', (
        select coalesce(jsonb_agg(jsonb_build_object('user_id', u.id, 'nombre', p.full_name, 'rol', r.role,
            'email', u.email, 'confirmado', u.email_confirmed_at is not null, 'ultimo_acceso', privado.ultimo_acceso(u.id))
          order by r.role, u.created_at, u.id), '[]')
        from public.user_roles r
        join auth.users u on u.id = r.user_id
        left join public.profiles p on p.user_id = u.id
        where r.company_id = e.id and r.role in ('admin', 'co_admin') and (u.banned_until is null or u.banned_until <= now())),
      'sucursales', coalesce(jsonb_agg(to_jsonb(s) - 'display_order' - 'pedidos_total' order by s.display_order, s.nombre, s.id)
        filter (where s.id is not null), '[]'),
      'dominios', (
        select coalesce(jsonb_agg(jsonb_build_object('host', d.host, 'principal', d.principal, 'verificado', d.verified_at)
          order by d.created_at, d.host), '[]')
        from public.company_domains d where d.company_id = e.id and d.estado <> 'reto'),
      'integraciones', (
        select coalesce(jsonb_agg(jsonb_build_object('proveedor', i.provider, 'activa', i.enabled, 'con_secreto', exists (
            select from public.company_integration_secrets s
            where s.company_id = i.company_id and s.provider = i.provider)) order by i.provider), '[]')
        from public.company_integrations i where i.company_id = e.id),
      'auditoria', privado.bitacora(e.id, 100))
    from sucursales s);
end $$;

create or replace function public.plataforma_auditoria(p_limit integer) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir_operador();
  return privado.bitacora(null, least(greatest(p_limit, 0), 1000));
end $$;

create or replace function public.plataforma_admins() returns jsonb language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_operador();
  return (
    select coalesce(jsonb_agg(jsonb_build_object('user_id', a.user_id, 'nombre', p.full_name, 'email', u.email,
      'desde', a.created_at, 'ultimo_acceso', privado.ultimo_acceso(u.id)) order by a.created_at, a.user_id), '[]')
    from public.platform_admins a
    join auth.users u on u.id = a.user_id
    left join public.profiles p on p.user_id = a.user_id);
end $$;

-- True for a new operator, who chooses another password by a link in his mail. The one that he has may be a restaurant's,
-- which made the account, or a stranger's, who signed up with his address and had him open the link.
create or replace function public.plataforma_admin_agregar(p_email text) returns boolean language plpgsql security definer
set search_path = ''
as $$
declare
  cuenta auth.users;
begin
  perform privado.exigir_operador();
  select * into cuenta from auth.users u where lower(u.email) = lower(btrim(p_email)) for update;
  if cuenta.id is null or exists (select from public.pantallas_cocina k where k.user_id = cuenta.id) then
    raise exception 'No hay ninguna cuenta con ese correo. La persona debe crear la suya primero.';
  end if;
  -- Anybody can sign up with somebody else's address; until it is confirmed the account may not be his.
  if cuenta.email_confirmed_at is null then
    raise exception 'Esa cuenta todavía no confirma su correo. Pídele que abra el enlace que recibió.';
  end if;
  if cuenta.banned_until > now() then
    raise exception 'Esa cuenta está desactivada.';
  end if;
  insert into public.platform_admins (user_id) values (cuenta.id) on conflict do nothing;
  if found then
    perform privado.anotar_en_bitacora('plataforma.admin_agregar', cuenta.email, null, 'sin acceso', 'administrador');
    update auth.users u set encrypted_password = null, raw_app_meta_data = u.raw_app_meta_data - 'clave_ajena'
    where u.id = cuenta.id;
    delete from auth.sessions s where s.user_id = cuenta.id;
    delete from auth.one_time_tokens t where t.user_id = cuenta.id;
    return true;
  end if;
  return false;
end $$;

create or replace function public.plataforma_admin_quitar(p_user uuid) returns void language plpgsql security definer
set search_path = ''
as $$
declare
  correo text;
begin
  perform privado.exigir_operador();
  lock table public.platform_admins in share row exclusive mode;
  -- Somebody else may have removed the caller while he waited.
  perform privado.exigir_operador();
  if not privado.queda_operador(p_user) then
    raise exception 'Nadie más podría entrar a la consola. Agrega primero a otra persona.';
  end if;
  delete from public.platform_admins a using auth.users u where a.user_id = p_user and u.id = p_user
  returning u.email into correo;
  if found then
    perform privado.anotar_en_bitacora('plataforma.admin_quitar', correo, null, 'administrador', 'sin acceso');
  end if;
end $$;

-- Says in place of a domain's own records whose it is. Several restaurants may have the same one in their lists, so the
-- console names the restaurant; a host alone will do where only one has it.
create or replace function public.plataforma_verificar_dominio(p_host text, p_verificado boolean, p_company uuid default null)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  nombre text := lower(btrim(p_host));
  dueno text;
  d public.company_domains;
  cuantos integer;
begin
  perform privado.exigir_operador();
  -- The same lock as when a restaurant proves its domain.
  perform pg_advisory_xact_lock(hashtextextended('dominio ' || nombre, 0));
  select count(*) into cuantos from public.company_domains c
  where c.host = nombre and c.estado <> 'reto' and c.company_id = coalesce(p_company, c.company_id);
  if cuantos = 0 then
    raise exception 'Ese dominio ya no está conectado.';
  elsif cuantos > 1 then
    raise exception 'Varios restaurantes tienen este dominio en su lista. Ábrelo desde el suyo.';
  end if;
  select * into d from public.company_domains c
  where c.host = nombre and c.estado <> 'reto' and c.company_id = coalesce(p_company, c.company_id) for update;
  if (d.verified_at is not null) = p_verificado then
    return;
  end if;
  if p_verificado then
    select e.name into dueno from public.company_domains c join public.companies e on e.id = c.company_id
    where c.host = nombre and c.verified_at is not null;
    if found then
      raise exception 'Ese dominio está verificado para %. Quítale primero la verificación.', dueno;
    end if;
    update public.company_domains c set verified_at = now(), estado = 'pendiente', error = null
    where c.company_id = d.company_id and c.host = nombre;
    perform privado.anotar_en_bitacora('dominio.verificado', nombre, d.company_id, 'sin verificar', 'verificado');
  else
    -- With the old code among its records the domain would prove itself again within seconds.
    update public.company_domains c set verified_at = null, principal = false, estado = 'pendiente', error = null,
      revision = null, txt_valor = gen_random_uuid()::text
    where c.company_id = d.company_id and c.host = nombre;
    perform privado.anotar_en_bitacora('dominio.sin_verificar', nombre, d.company_id, 'verificado', 'sin verificar');
  end if;
end $$;

-- What the site sends names the same request each time, except for what the browser adds by itself. How it is paid does not
-- make it another meal.
create or replace function privado.huella_de_solicitud(solicitud jsonb, usuario uuid) returns text language sql immutable
set search_path = ''
as $$
  select md5(concat_ws(' ', usuario, solicitud - '{solicitud_key,origin,fbp,fbc,payment_method,total_mostrado}'::text[]))
$$;

-- As much of a balance as may pay this amount. It is locked until the order is stored.
create or replace function privado.saldo_para(cliente uuid, monto numeric) returns numeric language plpgsql set search_path = ''
as $$
declare
  saldo numeric := privado.club_abrir_saldo(cliente, '{}');
begin
  return coalesce((
    select least(saldo, monto) from public.club_miembros m join public.club_config c using (company_id)
    where m.customer_id = cliente and c.activo and saldo > 0 and saldo >= c.minimo_uso), 0);
end $$;

-- Refuses what costs more than the page has shown: a promotion may have ended while somebody stood on the last step. The page
-- asks him, and sends the new total. Nobody is asked whether he wants to pay less.
create or replace function privado.exigir_total(empresa uuid, solicitud jsonb, total numeric) returns void language plpgsql
set search_path = ''
as $$
begin
  if total > (solicitud ->> 'total_mostrado')::numeric then
    raise exception 'El total cambió: ahora son %', privado.con_moneda(empresa, total)
      using hint = 'total_cambiado', detail = total::text;
  end if;
end $$;

-- What a guest wrote, without the line ends by which a few letters would print metres of paper.
create or replace function privado.en_un_renglon(escrito text) returns text language sql immutable set search_path = ''
as $$ select nullif(btrim(regexp_replace(escrito, '\s+', ' ', 'g')), '') $$;

-- Checks and prices what the site asks for, as it would be stored now. Nothing that the page has checked is taken for
-- granted. Without an account the order is a guest's, by name and number. Where the caller knows who orders, it names no
-- visitor: an assistant that takes a restaurant's calls orders for everybody.
create or replace function privado.preparar_pedido_web(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[]) language plpgsql set search_path = ''
as $$
declare
  r record;
  ajustes privado.business_settings;
  estado record;
  cliente public.customers;
begin
  -- A kitchen cooks what comes in. Half a town may share the address of its mobile network, so it may order much.
  if visitante is not null
    and not (privado.contar_de_direccion('pedidos web ' || empresa, visitante, 100, interval '1 hour')
      and privado.contar_de_direccion('pedidos web', visitante, 1000, interval '1 hour'))
  then
    raise exception 'Demasiados pedidos seguidos. Espera un rato o llama al restaurante.';
  end if;
  select * into r from jsonb_to_record(solicitud) r (branch text, order_type text, address text, lat float8, lng float8,
    lugar_aproximado boolean, notes text, items jsonb, cupon text, usar_saldo boolean, guest jsonb, payment_method text);
  if usuario is null then
    cliente.name = privado.recortar(privado.en_un_renglon(r.guest ->> 'name'), 80);
    cliente.phone = privado.telefono_nacional(empresa, r.guest ->> 'phone');
    case
      when (length(cliente.name) >= 2) is not true then raise exception 'Escribe tu nombre para el pedido.';
      when not privado.es_telefono(empresa, cliente.phone) then
        raise exception 'Escribe tu WhatsApp a % dígitos.', privado.largo_telefono(empresa);
      else null;
    end case;
  else
    cliente = privado.cliente_del_sitio(empresa, usuario);
    -- One order at a time: two at once would both be a customer's first.
    select * into cliente from public.customers k where k.id = cliente.id for no key update;
  end if;

  pedido.order_type = r.order_type;
  if r.order_type = 'pickup' then
    pedido.branch_id = (select b.id from privado.sucursales_web(empresa) b where b.id::text = r.branch);
    if pedido.branch_id is null then
      raise exception 'Elige en qué sucursal pasas por tu pedido.';
    end if;
  elsif r.order_type = 'delivery' then
    pedido.branch_id = privado.sucursal_que_cubre(empresa, r.lat, r.lng);
    pedido.customer_address = privado.recortar(privado.en_un_renglon(r.address), 500);
    -- What a customer has shown on a map without streets tells who delivers. The driver goes by the address.
    if r.lugar_aproximado is not true then
      pedido.delivery_lat = r.lat;
      pedido.delivery_lng = r.lng;
    end if;
    case
      when pedido.customer_address is null then raise exception 'Escribe tu dirección de entrega.';
      when r.lat is null or r.lng is null then
        raise exception 'No pudimos ubicar tu dirección. Revísala o elige recoger en sucursal.';
      when pedido.branch_id is null then
        raise exception 'Tu dirección está fuera de nuestra zona de reparto. Elige recoger en sucursal o una dirección dentro del área.';
      else null;
    end case;
  else
    raise exception 'No se reconoce el tipo de pedido';
  end if;
  select * into ajustes from privado.business_settings a where a.branch_id = pedido.branch_id;
  select * into estado from privado.estado_de_pedidos(pedido.branch_id, true);
  case
    when not estado.abierta then
      raise exception '%', case when estado.etiqueta like 'Por ahora%' then estado.etiqueta
        else 'El local está cerrado para pedidos en línea en este momento' end;
    when r.order_type = 'delivery' and not ajustes.delivery_enabled then
      raise exception 'Esta sucursal no ofrece entrega a domicilio. Elige recoger en sucursal.';
    when r.order_type = 'pickup' and not ajustes.pickup_enabled then
      raise exception 'Esta sucursal no permite recoger en sucursal.';
    else null;
  end case;

  -- The kitchen prints all of it, and anybody may write it.
  if exists (select from jsonb_array_elements(r.items) i where length(i ->> 'notes') > 200)
    or 1000 < coalesce(length(r.notes), 0) + (select coalesce(sum(length(i ->> 'notes')), 0) from jsonb_array_elements(r.items) i)
  then
    raise exception 'Tus notas para la cocina son muy largas. Acórtalas un poco.';
  end if;
  lineas = privado.preciar_de_fuera(empresa, pedido.branch_id, (
    select jsonb_agg(i || jsonb_build_object('notes', privado.en_un_renglon(i ->> 'notes')) order by n)
    from jsonb_array_elements(r.items) with ordinality x (i, n)));
  pedido = privado.con_cuenta(empresa, pedido, privado.cuenta_de_fuera(empresa, pedido.branch_id, r.order_type, lineas,
    privado.revisar_cupon(empresa, r.cupon, usuario, visitante)));
  pedido.club_usado = case when r.usar_saldo and usuario is not null
    then privado.saldo_para(cliente.id, pedido.total - pedido.delivery_fee - pedido.discount_amount) else 0 end;
  if pedido.club_usado > 0 then
    pedido.discount_amount = pedido.discount_amount + pedido.club_usado;
    pedido.discount_reason = concat_ws(' + ', pedido.discount_reason, 'Saldo de lealtad');
  end if;
  perform privado.exigir_total(empresa, solicitud, pedido.total - pedido.discount_amount);
  pedido.source = 'web';
  pedido.notes = privado.en_un_renglon(r.notes);
  pedido.customer_id = cliente.id;
  pedido.customer_name = cliente.name;
  pedido.customer_phone = cliente.phone;
  pedido.payment_method = case when r.payment_method in ('efectivo', 'transferencia', 'tarjeta') then r.payment_method end;
end $$;

-- Prepares an order from the site, or gives the refusal. An exception would take back the count of coupons that were missed,
-- and a script find every one by orders that cost more than it says.
create or replace function privado.preparar_o_rechazar(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[], out rechazo jsonb) language plpgsql set search_path = ''
as $$
declare
  nuevo record;
  mensaje text;
  pista text;
  detalle text;
begin
  select * into nuevo from privado.preparar_pedido_web(empresa, solicitud, usuario, visitante);
  pedido = nuevo.pedido;
  lineas = nuevo.lineas;
exception when raise_exception then
  -- Nobody guesses who names no coupon, or orders for everybody; his caller waits for an exception.
  if visitante is null or privado.recortar(solicitud ->> 'cupon') is null then
    raise;
  end if;
  get stacked diagnostics mensaje = message_text, pista = pg_exception_hint, detalle = pg_exception_detail;
  perform privado.revisar_cupon(empresa, solicitud ->> 'cupon', usuario, visitante);
  rechazo = privado.rechazar(mensaje, nullif(pista, ''), nullif(detalle, ''));
end $$;

-- The request's key, which the page makes: without one, an answer that got lost would be a second meal. Keys of other
-- systems begin with `pedido-api-` and can be guessed: a visitor who used one up would keep that system's order out.
create or replace function privado.llave_de_solicitud(solicitud jsonb, visitante text) returns text language plpgsql immutable
set search_path = ''
as $$
begin
  if (solicitud ->> 'solicitud_key' ~ '^pedido-[0-9a-z-]{16,60}$') is not true
    or visitante is not null and starts_with(solicitud ->> 'solicitud_key', 'pedido-api-')
  then
    raise exception 'El pedido llegó sin su número: recarga la página';
  end if;
  return solicitud ->> 'solicitud_key';
end $$;

-- The restaurant's own people try their site with orders that the kitchen knows as such: `de` is the account that says so.
create or replace function privado.notas_de_prueba(empresa uuid, notas text, de uuid) returns text language sql stable set search_path = ''
as $$
  select case when exists (select from public.user_roles u where u.user_id = de and u.company_id = empresa)
    then left(concat_ws(' · ', 'PEDIDO DE PRUEBA', notas), 2000) else notas end
$$;

-- What whoever sends an order again should know of the one that is there: hours later somebody may want a second meal, and
-- must not take the first one for it.
create or replace function privado.aviso_de_repetido(pedido public.orders) returns text language sql stable set search_path = ''
as $$
  select format('Este pedido ya había llegado a las %s%s',
    to_char(pedido.created_at at time zone privado.zona(pedido.company_id, pedido.branch_id), 'HH24:MI'),
    case pedido.status when 'cancelado' then ' y se canceló. Si lo quieres otra vez, confírmalo de nuevo.'
      when 'pagado' then '. Si quieres otro, confírmalo de nuevo.'
      else ': no se hizo otro.' end)
  where pedido.status in ('pagado', 'cancelado') or pedido.created_at < now() - interval '10 minutes'
$$;

-- Ends the payments of a customer whose page did not open: nobody can pay there, and they would hold his balance and his welcome
-- coupon. Those with a page are ended by the card service first (`pagos_por_soltar`).
create or replace function privado.soltar_sin_pagina(empresa uuid, usuario uuid) returns void language sql set search_path = ''
as $$
  -- Long ago: a page that is noted at this very moment must not count.
  update public.pagos_web w set vence_at = w.created_at
  where w.pagado_at is null and w.vence_at > now() and w.sesion_pago is null
    and w.customer_id = (select k.id from public.customers k where k.company_id = empresa and k.user_id = usuario)
$$;

-- An order that is paid at the branch or at the door.
create or replace function public.pedir_en_linea(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
  p_prueba_de uuid default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.llave_de_solicitud(p_solicitud, p_visitante);
  huella text := privado.huella_de_solicitud(p_solicitud, p_usuario);
  pedido public.orders := privado.pedido_anterior(p_company, llave, huella);
  nuevo record;
  aviso text := privado.aviso_de_repetido(pedido);
begin
  if pedido.id is null then
    perform privado.soltar_sin_pagina(p_company, p_usuario);
    select * into nuevo from privado.preparar_o_rechazar(p_company, p_solicitud, p_usuario, p_visitante);
    if nuevo.rechazo is not null then
      return nuevo.rechazo;
    end if;
    pedido = nuevo.pedido;
    pedido.solicitud_key = llave;
    pedido.solicitud_huella = huella;
    pedido.notes = privado.notas_de_prueba(p_company, pedido.notes, p_prueba_de);
    pedido = privado.guardar_de_fuera(pedido, nuevo.lineas);
  end if;
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token,
    'total_a_pagar', pedido.total - pedido.discount_amount,
    'aviso', aviso, 'terminado', pedido.status in ('pagado', 'cancelado'),
    'prueba', p_prueba_de is not null and coalesce(starts_with(pedido.notes, 'PEDIDO DE PRUEBA'), false));
end $$;

-- Whether the order that was sent under this key has arrived: the page may not have heard the answer. Only that page knows the key.
-- One that is being made at this moment is waited for.
create or replace function public.pedido_que_llego(p_company uuid, p_llave text) returns jsonb language plpgsql security definer
set search_path = ''
as $$
declare
  pedido public.orders := privado.pedido_anterior(p_company,
    privado.llave_de_solicitud(jsonb_build_object('solicitud_key', p_llave), 'sitio'), null);
begin
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token);
end $$;

-- Begins a payment: what the card service is to collect, and under which reference. Begun again with the same request it is
-- the same payment, and with its session, if it has one already, the same page of the card service.
create or replace function public.iniciar_pago_web(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
  p_prueba_de uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.llave_de_solicitud(p_solicitud, p_visitante);
  huella text := privado.huella_de_solicitud(p_solicitud, p_usuario);
  pedido public.orders := privado.pedido_anterior(p_company, llave, huella);
  pago public.pagos_web;
  nuevo record;
begin
  select * into pago from public.pagos_web w
  where w.company_id = p_company and w.solicitud_key = llave and (w.pagado_at is not null or w.vence_at > now())
  order by w.pagado_at nulls last limit 1;
  if pedido.id is not null and pago.pagado_at is null then
    raise exception 'Tu pedido ya llegó a %: se paga al recibirlo.',
        (select b.name from public.branches b where b.id = pedido.branch_id)
      using hint = 'ya_levantado';
  end if;
  if pago.solicitud_huella <> huella and pago.pagado_at is null then
    -- Changed before it was paid: `pagos_por_soltar` has named the session, which has ended. One that may still take money
    -- keeps what it holds, or the same balance and coupon would pay for two meals.
    update public.pagos_web w set vence_at = now() where w.p = pago.p and w.sesion_pago is null;
    if not found then
      raise exception 'Tu pago anterior sigue abierto. Espera un momento y vuelve a intentarlo.';
    end if;
    pago = null;
  end if;
  if pago.p is null then
    perform privado.soltar_sin_pagina(p_company, p_usuario);
    select * into nuevo from privado.preparar_o_rechazar(p_company, p_solicitud, p_usuario, p_visitante);
    if nuevo.rechazo is not null then
      return nuevo.rechazo;
    end if;
    pedido = nuevo.pedido;
    if pedido.total = pedido.discount_amount then
      raise exception 'No queda nada por pagar con tarjeta: elige otra forma de pago';
    end if;
    pedido.notes = privado.notas_de_prueba(p_company, pedido.notes, p_prueba_de);
    delete from public.pagos_web where p in (
      select w.p from public.pagos_web w where w.pagado_at is null and w.created_at < now() - interval '90 days'
      order by w.created_at limit 3 for update skip locked);
    insert into public.pagos_web (company_id, customer_id, solicitud_key, solicitud_huella, solicitud, monto, saldo)
    values (p_company, pedido.customer_id, llave, huella,
      jsonb_build_object('pedido', jsonb_strip_nulls(to_jsonb(pedido)), 'lineas', to_jsonb(nuevo.lineas)),
      pedido.total - pedido.discount_amount, pedido.club_usado)
    returning * into pago;
  elsif pago.pagado_at is null then
    perform privado.exigir_total(p_company, p_solicitud, pago.monto);
  end if;
  if pago.pagado_at is null and pago.sesion_pago is null then
    -- The first try did not reach the card service, which opens no session that ends within half an hour: by its own clock.
    update public.pagos_web w set vence_at = now() + interval '35 minutes' where w.p = pago.p returning * into pago;
  end if;
  return jsonb_build_object('p', pago.p, 'monto', pago.monto, 'vence_at', pago.vence_at, 'sesion_pago', pago.sesion_pago,
    'pagado', pago.pagado_at is not null,
    'restaurante', (select e.name from public.companies e where e.id = p_company),
    'moneda', (select e.currency from public.companies e where e.id = p_company));
end $$;

-- Notes the card service's session of a payment, and gives the one that counts: of two that were opened at once nobody is
-- sent to the second. The session has to end when the payment does. Null: the order was changed while the session was
-- opened, and nobody may be sent there. `p_funciones` is where the edge functions answer.
create or replace function public.anotar_sesion_de_pago(p_p text, p_sesion text, p_funciones text default null) returns text
language sql set search_path = ''
as $$
  update public.pagos_web w set sesion_pago = coalesce(w.sesion_pago, p_sesion), funciones = p_funciones
  where w.p = p_p and (w.vence_at > now() or w.pagado_at is not null) returning w.sesion_pago
$$;

-- Gives back the balance that a payment holds, once the card service has ended its session: there is nothing more to ask
-- about it.
create or replace function public.soltar_pago_web(p_company uuid, p_sesion text) returns void language sql set search_path = ''
as $$
  update public.pagos_web w set vence_at = least(w.vence_at, now()), revisado_at = 'infinity'
  where w.company_id = p_company and w.sesion_pago = p_sesion and w.pagado_at is null
$$;

-- Tells the managers of a payment, once of each kind unless `operacion` tells one from the next.
create or replace function privado.avisar_de_pago(sucursal uuid, tipo text, sesion text, datos jsonb, mensaje text,
  operacion uuid default null) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error)
  values (sucursal, coalesce(operacion, md5(tipo || ' ' || sesion)::uuid), tipo,
    datos || jsonb_build_object('sesion_pago', sesion), mensaje)
  on conflict (branch_id, op_id) do nothing
$$;

-- Gives back to the card what was paid for an order above what it costs now.
create or replace function privado.devolver_lo_que_sobra(pedido uuid, cuesta numeric, tipo text, motivo text) returns void
language sql set search_path = ''
as $$
  select privado.avisar_de_pago(o.branch_id, tipo, w.sesion_pago, jsonb_build_object('order_id', o.id, 'monto', s.sobra,
      'order_number', o.order_number, 'public_token', o.public_token),
    format('%s del pedido %s, pagado en línea: %s regresan solos a la tarjeta. Si este aviso sigue aquí en una hora, devuélvelos tú',
      motivo, o.order_number, privado.con_moneda(o.company_id, s.sobra)), gen_random_uuid())
  from public.orders o join public.pagos_web w on w.order_id = o.id
  cross join lateral (
    select w.monto - cuesta - coalesce(sum(d.monto), 0) as sobra
    from privado.devoluciones d where d.sesion_pago = w.sesion_pago) s
  where o.id = pedido and w.pagado_at is not null and s.sobra > 0
$$;

-- What still has to go back of a session, and how much of it has gone back altogether once that is done.
create or replace function public.devoluciones_de_pago(p_company uuid, p_sesion text)
returns table (id uuid, monto numeric, con_esta numeric) language sql stable security definer set search_path = ''
as $$
  select t.id, t.monto, t.con_esta from (
    select d.*, sum(d.monto) over (order by d.pendiente, d.created_at, d.id) as con_esta from privado.devoluciones d
    where d.company_id = p_company and d.sesion_pago = p_sesion) t
  where t.pendiente order by t.con_esta
$$;

-- Notes what has become of it. A bank may take days, and refuse in the end what it had taken: the managers then have their
-- note again.
create or replace function public.anotar_devolucion(p_company uuid, p_id uuid, p_estado text default 'hecha') returns void language sql
security definer set search_path = ''
as $$
  update public.conflictos_sync c set devolucion = p_estado,
    resuelto_at = case p_estado when 'hecha' then coalesce(c.resuelto_at, now()) when 'en_camino' then c.resuelto_at end,
    resuelto_por = case when p_estado <> 'fallida' then c.resuelto_por end,
    nota = case p_estado when 'hecha' then 'Se devolvió a la tarjeta' when 'en_camino' then c.nota end,
    error = regexp_replace(c.error, '(regresan solos|van de regreso|no regresaron).*$', case p_estado
      when 'en_camino' then 'van de regreso a la tarjeta. El banco puede tardar unos días: no los devuelvas tú'
      when 'fallida' then 'no regresaron a la tarjeta, porque el banco los rechazó: devuélvelos tú de otra forma' else '\&' end)
  where c.devolucion is distinct from p_estado and c.devolucion is distinct from 'fallida'
    and c.id in (select d.id from privado.devoluciones d where d.id = p_id and d.company_id = p_company)
$$;

-- Tells the managers of a payment that nobody can be asked about any more, once its page has ended: the restaurant has left
-- the account with which it was opened.
create or replace function public.pago_sin_respuesta(p_company uuid, p_sesion text) returns void language sql security definer
set search_path = ''
as $$
  select privado.avisar_de_pago(s.id, 'pago_sin_respuesta', p_sesion, jsonb_build_object('monto', w.monto),
    format('No pudimos saber si %s (%s) pagó %s en línea a eso de las %s: la cuenta de tarjetas de entonces ya no contesta. Búscalo en ella y llámale',
      coalesce(w.solicitud -> 'pedido' ->> 'customer_name', 'alguien'),
      coalesce(w.solicitud -> 'pedido' ->> 'customer_phone', 'sin teléfono'), privado.con_moneda(p_company, w.monto),
      to_char(w.created_at at time zone privado.zona(p_company, s.id), 'HH24:MI')))
  from public.pagos_web w join public.branches s on s.id = (w.solicitud -> 'pedido' ->> 'branch_id')::uuid
  where w.company_id = p_company and w.sesion_pago = p_sesion and w.pagado_at is null and w.vence_at < now()
$$;

-- The accounts with the card service in which a restaurant's payments may have been opened: today's first.
create or replace function public.cuentas_de_tarjetas(p_company uuid) returns table (config jsonb, llaves jsonb)
language sql stable security definer set search_path = ''
as $$
  select i.config, privado.llaves_de(p_company, 'stripe') from public.company_integrations i
  where i.company_id = p_company and i.provider = 'stripe'
  union all
  (select a.config, a.llaves from privado.cuentas_anteriores a where a.company_id = p_company order by a.hasta desc)
$$;

-- The restaurants that have or had this account, by which the platform collects for them.
create or replace function public.empresas_de_cuenta(p_cuenta text) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select i.company_id from public.company_integrations i where i.provider = 'stripe' and i.config ->> 'account_id' = p_cuenta
  union
  select a.company_id from privado.cuentas_anteriores a where a.config ->> 'account_id' = p_cuenta
$$;

-- Money goes back to a card for a month after the payment. Then nothing is left to ask of an account that was given up.
create or replace function privado.olvidar_cuentas() returns void language sql set search_path = ''
as $$ delete from privado.cuentas_anteriores a where a.hasta < now() - interval '30 days' $$;

-- The order of a payment, as it was priced.
create or replace function privado.pedido_de_pago(pago public.pagos_web) returns public.orders language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
  abierta boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended('solicitud ' || pago.company_id || ' ' || pago.solicitud_key, 0));
  -- Locked: a till may be charging it at this moment.
  select * into pedido from public.orders o
  where o.company_id = pago.company_id and o.solicitud_key = pago.solicitud_key for no key update;
  if found and not pedido.paid_online and pedido.status in ('pendiente', 'preparando', 'preparado')
    and pedido.total - pedido.discount_amount = pago.monto
  then
    -- Sent from one tab to be paid when it is handed over, and paid by card in another.
    update public.orders o set paid_online = true, payment_method = null where o.id = pedido.id returning * into pedido;
    return pedido;
  elsif found then
    -- Somebody believed that the first payment had failed. It is one meal, and the second payment has to go back.
    perform privado.avisar_de_pago(pedido.branch_id, 'pago_doble', pago.sesion_pago,
      jsonb_build_object('order_id', pedido.id, 'monto', pago.monto),
      format('El pedido %s se pagó dos veces en línea: %s regresan solos a la tarjeta. Si este aviso sigue aquí en una hora, devuélvelos tú',
        pedido.order_number, privado.con_moneda(pedido.company_id, pago.monto)));
    return pedido;
  end if;
  pedido = jsonb_populate_record(null::public.orders, pago.solicitud -> 'pedido');
  pedido.customer_id = pago.customer_id;
  -- Somebody may stand before the payment page while the kitchen closes.
  abierta = (select e.abierta from privado.estado_de_pedidos(pedido.branch_id, true) e);
  if not abierta then
    pedido.notes = left(concat_ws(' · ', 'Se pagó en línea cuando ya no se recibían pedidos: llama antes de prepararlo',
      pedido.notes), 2000);
  elsif pago.vence_at < now() then
    pedido.notes = left(concat_ws(' · ', format('Se pagó en línea a eso de las %s y apenas llegó el aviso: llama antes de prepararlo',
      to_char(pago.created_at at time zone privado.zona(pago.company_id, pedido.branch_id), 'HH24:MI')), pedido.notes), 2000);
  end if;
  pedido.paid_online = true;
  pedido.solicitud_key = pago.solicitud_key;
  pedido.solicitud_huella = pago.solicitud_huella;
  pedido = privado.guardar_de_fuera(pedido, array(
    select l::privado.linea from jsonb_array_elements(pago.solicitud -> 'lineas') with ordinality r (linea, n)
    cross join jsonb_populate_record(null::privado.linea, r.linea
      -- A dish that has gone from the menu meanwhile keeps its name.
      || case when exists (select from public.products p where p.id::text = r.linea ->> 'product_id') then '{}'
        else '{"product_id": null}' end::jsonb) l
    order by r.n));
  if not abierta then
    perform privado.avisar_de_pago(pedido.branch_id, 'pago_cerrado', pago.sesion_pago, jsonb_build_object('order_id', pedido.id),
      format('%s (%s) pagó en línea el pedido %s cuando ya no se recibían pedidos: llámale, o cancélalo y su dinero regresa a la tarjeta',
        pedido.customer_name, pedido.customer_phone, pedido.order_number));
  end if;
  return pedido;
end $$;

-- Makes the order of a payment that the card service has confirmed: once, whether its notice or the returning customer is
-- first, and as it was priced, whatever has changed since. The restaurant is the one whose keys the confirmation was
-- checked with: with its own, nobody confirms another one's payments. `p_partes` is how many coins the currency's unit has:
-- a card pays no half Chilean peso, though a discount may leave one.
create or replace function public.confirmar_pago_web(p_company uuid, p_sesion text, p_monto numeric, p_moneda text default null,
  p_partes integer default 100) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pago public.pagos_web;
  pedido public.orders;
begin
  select * into pago from public.pagos_web w
  where w.company_id = p_company and w.sesion_pago = p_sesion for no key update;
  if not found then
    raise exception 'No hay un pago con esa sesión';
  end if;
  if pago.pagado_at is not null then
    select * into pedido from public.orders o where o.id = pago.order_id;
  elsif p_monto is distinct from round(pago.monto * p_partes) / p_partes
    or p_moneda <> (select e.currency from public.companies e where e.id = p_company)
  then
    perform privado.avisar_de_pago((pago.solicitud -> 'pedido' ->> 'branch_id')::uuid, 'pago_distinto', p_sesion,
      jsonb_build_object('monto', pago.monto, 'pagado', p_monto, 'moneda', p_moneda),
      format('%s (%s) pagó %s %s en línea por un pedido de %s, que no se levantó: revisa el pago y llama al cliente',
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_name', 'Alguien'),
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_phone', 'sin teléfono'), round(p_monto, 2), p_moneda,
        privado.con_moneda(p_company, pago.monto)));
    -- Settled for this side: the balance is free, and nobody is asked to pay once more.
    update public.pagos_web w set pagado_at = now(), revisado_at = null where w.p = pago.p;
    return jsonb_build_object('order_id', null, 'devolver', false);
  else
    pedido = privado.pedido_de_pago(pago);
    update public.pagos_web w set pagado_at = now(), revisado_at = null, order_id = pedido.id where w.p = pago.p;
    -- Its guest stood before the payment page when the branch closed for good: nobody cooks there any more.
    if pedido.status not in ('pagado', 'cancelado')
      and not (select b.is_active from public.branches b where b.id = pedido.branch_id)
    then
      perform privado.cancelar(pedido.id, 'La sucursal cerró');
    end if;
    update public.conflictos_sync c set resuelto_at = now(), nota = 'Se supo después: el pedido se levantó'
    where c.payload ->> 'sesion_pago' = p_sesion and c.user_id is null and c.tipo = 'pago_sin_respuesta' and c.resuelto_at is null;
  end if;
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token, 'amount', pago.monto,
    'devolver', exists (select from public.devoluciones_de_pago(p_company, p_sesion)));
end $$;

-- Sessions that would still take money for what is ordered now in another way: the customer's, which also hold his balance
-- and his welcome coupon, or another tab's with the same dishes for the same guest. The card service has to end them first.
-- The request's own one stays when it is paid by card, unless the order has changed since.
create or replace function public.pagos_por_soltar(p_company uuid, p_usuario uuid, p_solicitud jsonb, p_con_tarjeta boolean)
returns setof text language sql stable security definer set search_path = ''
as $$
  select w.sesion_pago from public.pagos_web w
  where w.company_id = p_company and w.pagado_at is null and w.vence_at > now() and w.sesion_pago is not null
    and case when w.solicitud_key = p_solicitud ->> 'solicitud_key'
      then not p_con_tarjeta or w.solicitud_huella <> privado.huella_de_solicitud(p_solicitud, p_usuario)
      else w.solicitud_huella = privado.huella_de_solicitud(p_solicitud, p_usuario) or w.customer_id = (
        select k.id from public.customers k where k.company_id = p_company and k.user_id = p_usuario) end
$$;

-- What is known of a payment to whoever comes back with its reference: a customer's one is told to that customer alone.
create or replace function public.pago_de_regreso(p_company uuid, p_p text, p_usuario uuid) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('sesion_pago', w.sesion_pago, 'order_id', o.id, 'public_token', o.public_token, 'amount', w.monto,
    'pagado', w.pagado_at is not null,
    'prueba', coalesce(starts_with(w.solicitud -> 'pedido' ->> 'notes', 'PEDIDO DE PRUEBA'), false))
  from public.pagos_web w left join public.orders o on o.id = w.order_id
  where w.p = p_p and w.company_id = p_company
    and (w.customer_id is null or w.customer_id = (select k.id from public.customers k
      where k.company_id = p_company and k.user_id = p_usuario))
$$;

-- Payments that the card service has to be asked about again: begun a while ago, and nobody has heard of them, because the
-- notice got lost and the customer has closed the page; or their money could not be given back yet. The older one is, the
-- longer it waits for its next turn.
create or replace function privado.pagos_pendientes() returns setof public.pagos_web language sql stable set search_path = ''
as $$
  select w.* from public.pagos_web w
  where w.pagado_at is null and w.sesion_pago is not null
    and w.created_at between now() - interval '1 day' and now() - interval '2 minutes'
    and coalesce(w.revisado_at, '-infinity') < now() - greatest(interval '2 minutes', (now() - w.created_at) / 10)
  union all
  select w.* from privado.devoluciones d join public.pagos_web w using (p)
  where d.pendiente and w.pagado_at is not null and d.created_at > now() - interval '30 days'
    and (w.revisado_at > greatest(d.created_at, now() - greatest(interval '2 minutes', (now() - d.created_at) / 10)))
      is not true
$$;

-- Names the payments whose turn it is, each to one caller.
create or replace function public.pagos_por_revisar(p_company uuid default null) returns table (empresa uuid, sesion text)
language sql set search_path = ''
as $$
  -- Marked as seen, and after an hour the money has not gone back: now the managers have to give it back.
  update public.conflictos_sync c set resuelto_at = null, resuelto_por = null
  where c.tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas') and c.user_id is null and c.devolucion is null
    and c.resuelto_at < c.created_at + interval '1 hour'
    and c.created_at between now() - interval '30 days' and now() - interval '1 hour';
  update public.pagos_web w set revisado_at = now()
  where w.p in (
    select x.p from public.pagos_web x
    where x.p in (select d.p from privado.pagos_pendientes() d where p_company is null or d.company_id = p_company)
    order by x.revisado_at nulls first, x.created_at limit 20 for update skip locked)
  returning w.company_id, w.sesion_pago
$$;

-- Has the edge function `revisar-pagos` look after them. Our own server calls it by itself.
create or replace function privado.pedir_revision_de_pagos() returns void language plpgsql set search_path = ''
as $$
declare
  donde text;
begin
  for donde in select distinct d.funciones from privado.pagos_pendientes() d where d.funciones is not null loop
    perform net.http_post(url => donde || '/functions/v1/revisar-pagos', timeout_milliseconds => 60000);
  end loop;
end $$;

-- Since when parts of the order are on paper in the kitchen.
create or replace function privado.en_papel(pedido uuid) returns setof timestamptz language sql stable set search_path = ''
as $$
  select coalesce(c.confirmada_en, c.reclamada_en)
  from public.order_items i
  join privado.comandas_reclamadas c on c.branch_id = i.branch_id and c.batch_id = coalesce(i.batch_id, i.order_id)::text
  where i.order_id = pedido and (c.ronda_impresa or c.impresa)
$$;

-- Whether cooks may be making something of these orders by a paper, which does not change when the orders do.
create or replace function public.comanda_en_papel(p_pedidos uuid[]) returns boolean language sql stable security definer
set search_path = ''
as $$
  select exists (
    select from public.orders o cross join lateral privado.en_papel(o.id) p (desde)
    where o.id = any (p_pedidos) and o.branch_id = any ((select privado.sucursales())::uuid[])
      and (select privado.atiende_pedidos()) and p.desde > now() - interval '1 hour' and privado.listo_en(o.id) is null)
$$;

-- Takes back a customer's own order that nobody has begun to cook. What was paid by card goes back: the session is told.
create or replace function public.cliente_cancelar(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
  se_marca boolean;
begin
  select * into pedido from public.orders o where o.id = p_order and o.customer_id = cliente.id for no key update;
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  -- A guest who is still eating could take his dinner back, and whoever signs up with a neighbour's number the neighbour's.
  if pedido.source <> 'web' or not privado.es_de_su_cuenta(pedido, cliente) then
    raise exception 'Este pedido lo tomó la sucursal. Llama para cancelarlo.';
  end if;
  -- A kitchen that works from paper marks nothing, and nobody marks a beer: what is on its way has been cooked all the same, and
  -- what is on paper there for some minutes is on the fire.
  se_marca = exists (select from public.kitchen_completed_batches k
      where k.branch_id = pedido.branch_id and k.completed_at > now() - interval '1 day')
    and exists (select from public.order_items i where i.order_id = pedido.id and privado.se_prepara(i.product_id, i.branch_id));
  if pedido.status not in ('pendiente', 'cancelado') or pedido.status = 'pendiente' and (exists (
    select from public.delivery_assignments a where a.order_id = pedido.id and a.status in ('en_route', 'delivered'))
    or not se_marca and exists (select from privado.en_papel(pedido.id) p (desde) where p.desde < now() - interval '5 minutes'))
  then
    raise exception 'Tu pedido ya se está preparando. Llama a la sucursal.';
  -- He may have eaten it: tills close what was paid before when they find the time, and his money or balance would go back by
  -- itself. A cashier who had ordered for his guests would keep what they paid him. Cooks forget to mark one, too.
  elsif pedido.status = 'pendiente' and not privado.por_confirmar(pedido)
    and coalesce(pedido.promised_at, pedido.created_at + interval '30 minutes')
      < now() - (case when se_marca then interval '3 hours' else interval '0' end)
  then
    raise exception 'Este pedido ya no se cancela aquí. Llama a la sucursal.';
  elsif pedido.status = 'pendiente' then
    -- Cooks may be making it all the same, by a paper or from what they have read on a screen.
    if not se_marca and (pedido.created_at < now() - interval '5 minutes' or exists (select from privado.en_papel(pedido.id))) then
      perform privado.anotar_sin_venta(pedido.branch_id, 'anulado',
        (select sum(i.quantity) from public.order_items i where i.order_id = pedido.id), pedido.total - pedido.delivery_fee,
        'Lo canceló en línea el cliente: ' || cliente.name, pedido.id);
    end if;
    perform privado.cancelar(pedido.id, 'Lo canceló el cliente en línea');
  end if;
  return jsonb_build_object('devuelto', privado.devuelto_de(pedido.id), 'sesiones', array(
    select distinct d.sesion_pago from privado.devoluciones d where d.order_id = pedido.id and d.pendiente));
end $$;

-- Whether the ads' service is told of a purchase once more: whoever has paid may open the last page as often as he likes. The
-- restaurant's own trials are none.
create or replace function public.compra_por_avisar(p_order uuid) returns boolean language sql security definer set search_path = ''
as $$
  select not exists (select from public.orders o where o.id = p_order and starts_with(o.notes, 'PEDIDO DE PRUEBA'))
    and privado.contar_intento('compra ' || p_order, 3, interval '1 day')
$$;

-- Where the card service may send a payer back to: the page that asks, when it is the restaurant's, or else the restaurant's
-- own site. Anything else would learn the payment's reference.
create or replace function public.sitio_de_regreso(p_company uuid, p_host text) returns text language sql stable security definer
set search_path = ''
as $$
  select case when privado.empresa_de_host(p_host) = p_company then p_host else coalesce(
    privado.dominio_abierto(p_company),
    (select e.slug || '.' || privado.dominio_principal() from public.companies e where e.id = p_company))
  end
$$;

create or replace function privado.numerar_ticket() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  -- Two branches that report at the same moment would otherwise get the same number.
  perform from public.companies where id = new.company_id for no key update;
  new.ticket_number = 1 + coalesce(
    (select max(ticket_number) from public.repair_tickets where company_id = new.company_id), 0);
  return new;
end $$;

create trigger numerar_ticket before insert on public.repair_tickets
  for each row when (current_user <> 'authenticated' or new.branch_id = any (privado.sucursales()))
  execute function privado.numerar_ticket();

create trigger tocar_updated_at before update on public.kb_categories
  for each row execute function privado.tocar_updated_at();

create trigger tocar_updated_at before update on public.kb_articles
  for each row execute function privado.tocar_updated_at();

-- Who did something and when, the backend says. A till's older pages send both along.
create or replace function privado.fechar_checklist() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cambia constant boolean := new.status <> old.status;
  termina constant boolean := cambia and new.status in ('completed', 'pending_approval')
    and old.status <> 'pending_approval';
begin
  -- The administration may end one that nobody will do any more.
  if termina and not privado.tiene_rol('admin', 'co_admin') and exists (
    select from public.checklist_tasks t where t.template_id = new.template_id and not exists (
      select from public.checklist_task_completions c where c.assignment_id = new.id and c.task_id = t.id
        and (t.evidence_type not in ('photo_required', 'photo_and_text') or t.min_photos <= (
          select count(*) from public.checklist_evidence_photos f where f.completion_id = c.id))))
  then
    raise exception 'Todavía faltan tareas de este checklist';
  end if;
  new.started_at = case when cambia and new.status = 'in_progress' then now() else old.started_at end;
  new.completed_at = case when termina then now() when new.status = 'in_progress' then null else old.completed_at end;
  if new.supervisor_approved_at is distinct from old.supervisor_approved_at and new.supervisor_approved_at is not null then
    new.supervisor_approved_at = now();
    new.supervisor_approved_by = auth.uid();
  elsif new.supervisor_approved_at is not null then
    new.supervisor_approved_by = old.supervisor_approved_by;
  end if;
  return new;
end $$;

create trigger fechar_checklist before update on public.checklist_assignments for each row
  when (current_user = 'authenticated') execute function privado.fechar_checklist();

create or replace function privado.fechar_reparacion() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.status = 'resolved' and old.status <> 'resolved' then
    new.resolved_at = now();
    new.resolved_by = auth.uid();
  else
    new.resolved_at = old.resolved_at;
    new.resolved_by = old.resolved_by;
  end if;
  return new;
end $$;

create trigger fechar_reparacion before update on public.repair_tickets for each row
  when (current_user = 'authenticated') execute function privado.fechar_reparacion();

-- Whether the caller has taken this picture for this task: one of another day, or none at all, would pass for its evidence.
create or replace function privado.es_foto_de(tarea uuid, ruta text) returns boolean language sql stable security definer set search_path = ''
as $$
  select strpos(ruta, '/checklists/' || tarea || '/') > 0 and exists (select from storage.objects o
    where o.bucket_id = 'checklist-evidence' and o.name = ruta and o.owner_id = auth.uid()::text)
$$;

create policy personal_lee on public.checklist_areas for select to authenticated
  using (company_id = (select privado.empresa()));

create policy admin_escribe on public.checklist_areas for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy personal_lee on public.checklist_templates for select to authenticated
  using (company_id = (select privado.empresa()));

create policy admin_escribe on public.checklist_templates for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and exists (select from public.checklist_areas a where a.id = area_id));

create policy personal_lee on public.checklist_tasks for select to authenticated
  using (company_id = (select privado.empresa()));

create policy admin_escribe on public.checklist_tasks for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and exists (select from public.checklist_templates t where t.id = template_id));

create policy personal_lee on public.checklist_assignments for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (assigned_to = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));

create policy admin_crea on public.checklist_assignments for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin'))
    and exists (select from public.checklist_templates t where t.id = template_id)
    and exists (select from public.profiles p where p.user_id = assigned_to));

create policy admin_cambia on public.checklist_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

-- Approving and rejecting stay with the admin: whoever else changes a checklist only starts and finishes it.
create policy co_admin_cambia on public.checklist_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('co_admin'))
    and status in ('pending', 'overdue', 'in_progress'))
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('co_admin'))
    and status in ('in_progress', 'completed')
    and supervisor_approved_at is null and supervisor_approved_by is null);

-- Completed, a pattern gives no more checklists: that is not for the person to decide who gets them.
create policy propio_cambia on public.checklist_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and assigned_to = (select auth.uid())
    and status in ('pending', 'overdue', 'rejected', 'in_progress') and recurring_days is null)
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and assigned_to = (select auth.uid())
    and supervisor_approved_at is null and supervisor_approved_by is null
    and (status in ('in_progress', 'pending_approval') or status = 'completed' and exists (
      select from public.checklist_templates t where t.id = template_id and not t.requires_supervisor_approval)));

create policy personal_lee on public.checklist_task_completions for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (completed_by = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));

create policy propio_crea on public.checklist_task_completions for insert to authenticated
  with check (completed_by = (select auth.uid()) and exists (select from public.checklist_assignments a
      where a.id = assignment_id and a.branch_id = checklist_task_completions.branch_id
        and a.assigned_to = (select auth.uid()) and a.status = 'in_progress')
    and (task_id is null or exists (select from public.checklist_tasks t where t.id = task_id)));

-- A task whose answer or photos got lost on the way is sent again, and may say something else by then.
create policy propio_corrige on public.checklist_task_completions for update to authenticated
  using (completed_by = (select auth.uid()) and exists (select from public.checklist_assignments a
    where a.id = assignment_id and a.assigned_to = (select auth.uid()) and a.status = 'in_progress'));

-- A rejected checklist is started over; any other keeps what was done.
create policy propio_borra on public.checklist_task_completions for delete to authenticated
  using (exists (select from public.checklist_assignments a
    where a.id = assignment_id and a.assigned_to = (select auth.uid()) and a.status = 'rejected'));

create policy admin_lee on public.checklist_evidence_photos for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

-- Whoever took them learns which ones arrived.
create policy propio_lee on public.checklist_evidence_photos for select to authenticated
  using (exists (select from public.checklist_task_completions c
    where c.id = completion_id and c.completed_by = (select auth.uid())));

create policy propio_crea on public.checklist_evidence_photos for insert to authenticated
  with check (privado.es_foto_de(completion_id, photo_url) and exists (select from public.checklist_task_completions c
    join public.checklist_assignments a on a.id = c.assignment_id and a.status = 'in_progress'
    where c.id = completion_id and c.branch_id = checklist_evidence_photos.branch_id
      and c.completed_by = (select auth.uid())));

create policy administracion_lee on public.repair_tickets for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_crea on public.repair_tickets for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin'))
    and created_by = (select auth.uid()) and status in ('open', 'assigned')
    and (area_id is null or exists (select from public.checklist_areas a where a.id = area_id))
    and (assigned_to is null or exists (select from public.profiles p where p.user_id = assigned_to)));

create policy admin_cambia on public.repair_tickets for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

create policy co_admin_cambia on public.repair_tickets for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('co_admin'))
    and status not in ('closed', 'escalated'));

create policy administracion_lee on public.repair_ticket_updates for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_crea on public.repair_ticket_updates for insert to authenticated
  with check (user_id = (select auth.uid()) and exists (select from public.repair_tickets t
    where t.id = ticket_id and t.branch_id = repair_ticket_updates.branch_id));

create policy administracion_lee on public.kb_categories for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.kb_categories for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

create policy administracion_lee on public.kb_articles for select to authenticated
  using (company_id = (select privado.empresa()) and is_published and (select privado.tiene_rol('admin', 'co_admin')));

create policy admin_escribe on public.kb_articles for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and exists (select from public.kb_categories c where c.id = category_id));

create policy propio_lee on public.time_clock_entries for select to authenticated
  using (user_id = (select auth.uid()));

create policy encargados_leen on public.time_clock_entries for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

create policy propio on public.user_view_preferences for all to authenticated
  using (user_id = (select auth.uid()));

-- The restaurant's own domain to which visits of this host are sent: those of the platform's address to the main one, and
-- those of a bare domain to its www form. Only where the site was found to open there.
create or replace function privado.dominio_de_visitas(empresa uuid, clave text) returns text language sql stable security definer
set search_path = ''
as $$
  select d.host from public.company_domains d
  where d.company_id = empresa and d.verified_at is not null and d.estado = 'activo'
    and (d.principal or d.host = 'www.' || privado.nombre_de_host(clave))
    and not exists (select from public.company_domains e
      where e.company_id = empresa and e.host = privado.nombre_de_host(clave) and e.verified_at is not null)
  order by d.principal limit 1
$$;

-- Whether a promotion has places for as many dishes as it needs. Of a single one the cheapest would be all of it.
create or replace function privado.lleva_platillos(promocion uuid, tipo text) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(sum(s.quantity), 0) >= case tipo when 'discount_cheapest' then 2 else 1 end
  from public.promotion_items s where s.promotion_id = promocion
$$;

-- Whether anybody can get a promotion at some time, and guests may be told of it: a new one has no dishes that take part yet.
create or replace function privado.se_anuncia(promocion public.promotions) returns boolean language sql stable set search_path = ''
as $$
  select promocion.is_active and privado.lleva_platillos(promocion.id, promocion.promotion_type)
    and (not exists (select from public.promotion_items s where s.promotion_id = promocion.id and s.must_be_participant)
      or exists (select from public.product_promotions x where x.promotion_id = promocion.id))
$$;

-- What the restaurant's site may promise in its name: each of it is there. Orders are brought to a delivery zone alone, and the
-- site takes any only where it has been told to, and while the restaurant is not suspended.
create or replace function privado.lo_que_ofrece(empresa uuid) returns jsonb language sql stable set search_path = ''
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

create or replace function public.resolve_company(p_host text) returns jsonb language sql stable security definer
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

create or replace function public.is_platform_admin() returns boolean language sql stable set search_path = ''
as $$ select privado.es_operador() $$;

create or replace function public.onboarding_estado() returns jsonb language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object('company_id', id, 'nombre', name, 'slug', slug, 'contact', contact, 'estado', status,
    'es_admin', privado.tiene_rol('admin'), 'completado', onboarding_completed_at is not null,
    'onboarding', onboarding)
  from public.companies
  where id = privado.empresa()
$$;

-- The texts as sent, with the published site as stored: an editor opened before a publication still holds the old one.
-- Built as text, since only json keeps the order of keys and only text can be put together without losing it.
create or replace function privado.contenido_con_sitio(textos json, sitio json) returns json language sql immutable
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
create or replace function public.update_company_content(p_content json, p_visto json default null) returns json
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

-- Asked by the authentication server before a link in a mail leads to a restaurant's host, where the account has been in
-- use: the link carries its keys. A domain changes hands, and what reaches it the restaurant can read, so only its own
-- people are sent there: its staff, customers who are no restaurant's staff, and who signs up there just now (`sitio`). The
-- platform's own people stay with it.
create or replace function auth_hooks.redireccion_permitida(host text, cuenta uuid) returns boolean language sql stable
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

-- Asked by the server when it shares out the database: a restaurant has so many places for its staff, and whoever works
-- for none gets those of the visitors.
create or replace function auth_hooks.equipo(cuenta uuid) returns text language sql stable security definer set search_path = ''
as $$
  select coalesce(
    (select r.company_id from public.user_roles r
      join public.profiles p on p.user_id = r.user_id and p.company_id = r.company_id
      where r.user_id = cuenta and r.role <> 'sin_rol'),
    (select p.company_id from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
      where k.user_id = cuenta),
    (select a.user_id from public.platform_admins a where a.user_id = cuenta))::text
$$;

-- Asked for every row that the change feeds tell: the staff of other restaurants need not be looked through then. Null
-- when the row's branch is gone as well.
create or replace function auth_hooks.equipo_de_fila(fila json) returns text language sql stable security definer
set search_path = ''
as $$
  select coalesce(fila ->> 'company_id',
    (select b.company_id::text from public.branches b where b.id = (fila ->> 'branch_id')::uuid))
$$;

-- Through how many steps a sale has to go for these ingredients and all that they are made of. Past the limit nobody goes
-- on counting.
create or replace function privado.pasos_de_receta(insumos uuid[], limite integer) returns bigint language sql stable
set search_path = ''
as $$
  with recursive pasos as (
    select unnest(insumos) as id
    union all
    select p.insumo from pasos s cross join lateral (
      select p.insumo from privado.preparaciones p where p.resultado = s.id offset 0) p
  )
  select count(*) from (select from pasos limit limite + 1) contados
$$;

-- Fourteen preparations, each made of all the others, would keep the database busy for hours with one sale.
create or replace function privado.revisar_platillos(platillos uuid[]) returns void language plpgsql stable set search_path = ''
as $$
declare
  limite constant integer := 200;
begin
  if exists (select from unnest(platillos) p (id) where limite < privado.pasos_de_receta(
    array(select r.ingredient_id from public.product_recipes r where r.product_id = p.id), limite))
  then
    raise exception 'Son demasiados pasos: un platillo lleva hasta % ingredientes, con los de sus preparados', limite;
  end if;
end $$;

-- What is made of itself would cost more each time that it is saved.
create or replace function privado.revisar_preparado(preparado uuid) returns void language plpgsql set search_path = ''
as $$
declare
  limite constant integer := 200;
  hechos_con_el uuid[];
begin
  -- Two people who make each of two preparations out of the other one would both find nothing wrong.
  perform pg_advisory_xact_lock(hashtext('preparaciones'),
    hashtext((select g.company_id::text from public.ingredients g where g.id = preparado)));
  with recursive hechos as (
    select preparado as id
    union
    select p.resultado from hechos h cross join lateral (
      select p.resultado from privado.preparaciones p where p.insumo = h.id offset 0) p
  )
  select array_agg(id) into hechos_con_el from (select id from hechos limit limite + 1) h;
  if exists (select from privado.preparaciones p where p.resultado = preparado and p.insumo = any (hechos_con_el)) then
    raise exception 'Un preparado no puede llevarse a sí mismo, tampoco dentro de otro';
  elsif cardinality(hechos_con_el) > limite
    or exists (select from unnest(hechos_con_el) id where privado.pasos_de_receta(array[id], limite) > limite)
  then
    raise exception 'Son demasiados pasos: un preparado lleva hasta % ingredientes, con los de sus preparados', limite;
  end if;
  perform privado.revisar_platillos(array(
    select distinct r.product_id from public.product_recipes r where r.ingredient_id = any (hechos_con_el)));
end $$;

-- The triggers of these functions run after the write, when the policies have spoken.
create or replace function privado.revisar_receta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_platillos(array(select distinct n.product_id from nuevas n));
  return null;
end $$;

create trigger revisar_receta after insert on public.product_recipes referencing new table as nuevas
  for each statement execute function privado.revisar_receta();

create or replace function privado.revisar_entradas() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_preparado(id) from (select distinct c.result_ingredient_id as id
    from nuevas n join public.ingredient_conversions c on c.id = n.conversion_id) c;
  return null;
end $$;

create trigger revisar_entradas after insert on public.conversion_inputs referencing new table as nuevas
  for each statement execute function privado.revisar_entradas();

create or replace function privado.revisar_componentes() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_preparado(id) from (select distinct r.result_ingredient_id as id
    from nuevas n join public.compound_recipes r on r.id = n.compound_recipe_id) r;
  return null;
end $$;

create trigger revisar_componentes after insert on public.compound_recipe_ingredients referencing new table as nuevas
  for each statement execute function privado.revisar_componentes();

create or replace function privado.revisar_resultado() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_preparado(new.result_ingredient_id);
  return null;
end $$;

create trigger revisar_resultado after update of result_ingredient_id on public.ingredient_conversions for each row
  when (new.result_ingredient_id is distinct from old.result_ingredient_id) execute function privado.revisar_resultado();

create trigger revisar_resultado after update of result_ingredient_id on public.compound_recipes for each row
  when (new.result_ingredient_id is distinct from old.result_ingredient_id) execute function privado.revisar_resultado();

-- What the kitchen makes goes together with the way in which it is made, or both stay: without it, dishes would go on
-- taking something that nothing ever fills again. Whoever deletes the whole restaurant is not asked.
create or replace function privado.borrar_resultado() returns trigger language plpgsql set search_path = ''
as $$
begin
  if exists (select from public.companies e where e.id = old.company_id) then
    delete from public.ingredients g where g.id = old.result_ingredient_id;
  end if;
  return null;
exception when foreign_key_violation then
  raise exception '"%" todavía se usa en recetas o en la bodega: quítalo de ahí antes de eliminarlo', old.result_name;
end $$;

create trigger borrar_resultado after delete on public.ingredient_conversions
  for each row execute function privado.borrar_resultado();

create trigger borrar_resultado after delete on public.compound_recipes
  for each row execute function privado.borrar_resultado();

create or replace function privado.guardar_entradas(p_conversion uuid, p_entradas jsonb) returns void language plpgsql
set search_path = ''
as $$
begin
  perform from public.ingredient_conversions c where c.id = p_conversion for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  delete from public.conversion_inputs i where i.conversion_id = p_conversion;
  insert into public.conversion_inputs (conversion_id, ingredient_id, quantity)
  select p_conversion, e.ingredient_id, e.quantity
  from rows from (jsonb_to_recordset(p_entradas) as (ingredient_id uuid, quantity numeric)) with ordinality
    e (ingredient_id, quantity, n)
  order by e.n;
end $$;

create or replace function privado.guardar_componentes(p_receta uuid, p_componentes jsonb) returns void language plpgsql
set search_path = ''
as $$
begin
  perform from public.compound_recipes r where r.id = p_receta for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  delete from public.compound_recipe_ingredients i where i.compound_recipe_id = p_receta;
  insert into public.compound_recipe_ingredients (compound_recipe_id, ingredient_id, quantity)
  select p_receta, c.ingredient_id, c.quantity
  from rows from (jsonb_to_recordset(p_componentes) as (ingredient_id uuid, quantity numeric)) with ordinality
    c (ingredient_id, quantity, n)
  order by c.n;
end $$;

-- A preparation as its form reads it; null where there is none.
create or replace function privado.preparado(preparado uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', coalesce(g.name, p.nombre), 'unidad', coalesce(g.unit, p.unidad), 'rinde', p.rinde,
    'notas', p.notas, 'componentes', (
      select coalesce(jsonb_agg(jsonb_build_object('ingredient_id', e.insumo, 'quantity', e.cantidad) order by e.id), '[]')
      from (select i.id, i.ingredient_id, i.quantity from public.conversion_inputs i where i.conversion_id = preparado
        union all
        select i.id, i.ingredient_id, i.quantity from public.compound_recipe_ingredients i
        where i.compound_recipe_id = preparado) e (id, insumo, cantidad)))
  from (select c.result_ingredient_id, c.result_name, c.result_unit, c.result_quantity, c.notes
      from public.ingredient_conversions c where c.id = preparado
    union all
    select r.result_ingredient_id, r.result_name, r.result_unit, r.yield_quantity, r.preparation_notes
    from public.compound_recipes r where r.id = preparado) p (resultado, nombre, unidad, rinde, notas)
  left join public.ingredients g on g.id = p.resultado
$$;

-- An ingredient that the kitchen makes, how it is made and what goes into it: all of it, or nothing changes. Alone, the
-- ingredient would stand in every list and nothing could ever fill its stock. `p_tipo` is the ingredient's: prepared ones
-- are made by a conversion, compound ones by a recipe. `p_leido` is all of it as a form has read it. A refusal's hint names
-- the part that was refused.
create or replace function public.guardar_preparado(p_tipo text, p_id uuid, p_nuevo boolean, p_nombre text, p_unidad text,
  p_rinde numeric, p_costo numeric, p_notas text, p_componentes jsonb, p_resultado uuid default null,
  p_leido jsonb default null) returns void
language plpgsql set search_path = ''
as $$
declare
  parte text := 'preparado';
  pista text;
begin
  perform privado.apartar_costos();
  if p_leido is not null then
    -- In the order in which they are written below.
    perform from public.ingredients g where g.id = p_resultado for no key update;
    perform from public.ingredient_conversions c where c.id = p_id for no key update;
    perform from public.compound_recipes r where r.id = p_id for no key update;
    perform privado.exigir_lo_leido(p_leido, privado.preparado(p_id), jsonb_build_object('nombre', p_nombre,
      'unidad', p_unidad, 'rinde', p_rinde, 'notas', nullif(p_notas, ''), 'componentes', p_componentes));
  end if;

  parte = 'resultado';
  -- A new preparation whose answer got lost is there already, and takes what its form says now.
  if p_nuevo then
    insert into public.ingredients (id, name, type, notes)
    values (p_resultado, p_nombre, p_tipo, 'Creado automáticamente desde '
      || case p_tipo when 'prepared' then 'conversión' else 'receta compuesta' end)
    on conflict do nothing;
  end if;
  update public.ingredients g set name = p_nombre, unit = p_unidad, cost_per_unit = p_costo where g.id = p_resultado;
  -- A preparation outlives its ingredient, and is then saved without one.
  if not found and p_resultado is not null then
    raise exception 'Ya no existe.';
  end if;

  parte = 'preparado';
  if p_tipo = 'prepared' then
    if p_nuevo then
      insert into public.ingredient_conversions (id, result_ingredient_id, source_quantity, result_quantity,
        result_name, result_unit)
      values (p_id, p_resultado, 0, p_rinde, p_nombre, p_unidad) on conflict do nothing;
    end if;
    update public.ingredient_conversions c set
      source_ingredient_id = (p_componentes -> 0 ->> 'ingredient_id')::uuid,
      source_quantity = (select sum(l.quantity) from jsonb_to_recordset(p_componentes) l (quantity numeric)),
      result_quantity = p_rinde, result_name = p_nombre, result_unit = p_unidad, notes = nullif(p_notas, '')
    where c.id = p_id;
    parte = 'componentes';
    perform privado.guardar_entradas(p_id, p_componentes);
  else
    if p_nuevo then
      insert into public.compound_recipes (id, result_ingredient_id, yield_quantity, result_name, result_unit)
      values (p_id, p_resultado, p_rinde, p_nombre, p_unidad) on conflict do nothing;
    end if;
    update public.compound_recipes r set
      yield_quantity = p_rinde, result_name = p_nombre, result_unit = p_unidad, preparation_notes = nullif(p_notas, '')
    where r.id = p_id;
    parte = 'componentes';
    perform privado.guardar_componentes(p_id, p_componentes);
  end if;
exception when others then
  get stacked diagnostics pista = pg_exception_hint;
  raise exception using errcode = sqlstate, message = sqlerrm, hint = coalesce(nullif(pista, ''), parte);
end $$;

-- The orders that the caller has to deliver. It reads past the policies, because those of the orders and of the
-- assignments would otherwise ask each other without end.
create or replace function privado.pedidos_por_entregar() returns uuid[] language plpgsql stable security definer
set search_path = ''
as $$
begin
  -- Every read of an order comes by here, and nearly all are by people who deliver nothing.
  if not privado.tiene_rol('repartidor') then
    return null;
  end if;
  return (
    select array_agg(order_id) from public.delivery_assignments
    where driver_id = (select auth.uid()) and status in ('assigned', 'en_route')
      and company_id = (select privado.empresa()));
end $$;

-- What a delivery says of its way comes from here. Given to somebody, or taken up once more, it begins anew: the place of the
-- driver before would be shown as his. When he set off and arrived he says himself, because he may have no signal there; it was
-- not before he got it.
create or replace function privado.fechar_entrega() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.driver_id <> old.driver_id or new.status = 'assigned' and old.status <> 'assigned' then
    new.status = 'assigned';
    new.assigned_at = now();
    new.started_at = null;
    new.delivered_at = null;
    new.current_lat = null;
    new.current_lng = null;
    new.location_updated_at = null;
  else
    new.assigned_at = old.assigned_at;
    new.started_at = case when new.status in ('en_route', 'delivered')
      then coalesce(old.started_at, greatest(privado.hora_de_captura(new.started_at), old.assigned_at)) else old.started_at end;
    new.delivered_at = case when new.status = 'delivered'
      then coalesce(old.delivered_at, greatest(privado.hora_de_captura(new.delivered_at), new.started_at)) end;
  end if;
  return new;
end $$;

create trigger fechar_entrega before update on public.delivery_assignments for each row
  when (current_user = 'authenticated') execute function privado.fechar_entrega();

-- The order names its driver too, also one that is paid and changes no more.
create or replace function privado.nombrar_repartidor() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.orders o set driver_id = new.driver_id where o.id = new.order_id;
  -- Who brought it, and holds its cash, would be in no record any more.
  if tg_op = 'UPDATE' and old.status = 'delivered' and new.driver_id <> old.driver_id then
    perform privado.avisar(new.branch_id, jsonb_build_object('order_id', new.order_id), format(
      'Dio a otro repartidor la orden %s, que ya había entregado %s',
      (select o.order_number from public.orders o where o.id = new.order_id),
      (select p.full_name from public.profiles p where p.user_id = old.driver_id)));
  end if;
  return null;
end $$;

create trigger nombrar_repartidor after insert or update of driver_id on public.delivery_assignments
  for each row execute function privado.nombrar_repartidor();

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

create policy caja_lee on public.delivery_assignments for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')));

create policy caja_asigna on public.delivery_assignments for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and branch_id = any ((select privado.sucursales())::uuid[]) and status = 'assigned'
    and exists (select from public.orders o
      where o.id = order_id and o.branch_id = delivery_assignments.branch_id and o.status <> 'cancelado')
    and exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor' and privado.puede_entrar(driver_id)));

-- A delivery of another day is over, and was made by who made it. That one is on its way or delivered its driver says.
create policy caja_reasigna on public.delivery_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'))
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')) and status in ('assigned', 'cancelled')
    and (status = 'cancelled' or exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor' and privado.puede_entrar(driver_id))
      and exists (select from public.orders o where o.id = order_id and o.status <> 'cancelado')));

-- To a driver the deliveries of others do not exist. The check keeps him from handing his own to somebody else. What he
-- has delivered he cannot take up again: it would open the customer's address to him once more, as the delivery's link
-- would for years.
create policy repartidor_lee on public.delivery_assignments for select to authenticated
  using (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'));

create policy repartidor_avanza on public.delivery_assignments for update to authenticated
  using (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor')) and status in ('assigned', 'en_route'))
  with check (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor')) and status in ('assigned', 'en_route', 'delivered'));

-- Names and prices what is ordered, and refuses what the branch does not make today. As long as no branch is chosen, the
-- menu alone decides.
create or replace function privado.preciar_de_fuera(empresa uuid, sucursal uuid, renglones jsonb) returns privado.linea[]
language plpgsql set search_path = ''
as $$
declare
  lineas privado.linea[];
  pedidos jsonb;
  problema text;
  lugar bigint;
begin
  -- Anybody may ask, and promotions are worked out piece by piece.
  if jsonb_array_length(renglones) > 100
    -- Less than none of one dish would make room for any number of another.
    or 1000 < (select sum(greatest((r ->> 'quantity')::numeric, 0)) from jsonb_array_elements(renglones) r)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  select
    -- Nobody names a promotion from outside: as a part of one, a dish could be had for nothing.
    jsonb_agg(r - '{id,promo_id,promo_grupo}'::text[]
      || jsonb_build_object('notes', nullif(concat_ws(' · ', a.texto, nullif(r ->> 'notes', '')), ''))
      order by n),
    min('Elige lo que lleva ' || p.name) filter (where a.texto is null)
  into pedidos, problema
  from jsonb_array_elements(renglones) with ordinality e (r, n)
  left join public.products p on p.id = (r ->> 'product_id')::uuid and p.company_id = empresa
    and exists (select from public.product_armado x where x.product_id = p.id)
  cross join privado.texto_armado(p.id, nullif(r -> 'armado', 'null')) a (texto);
  if problema is not null then
    raise exception '%', problema;
  end if;
  lineas = privado.preciar(empresa, pedidos, false);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  select v.problema, l.ordinality - 1 into problema, lugar
  from unnest(lineas) with ordinality l
  left join public.products p on p.id = l.product_id
  left join public.product_proteins q on q.id = l.protein_id
  cross join lateral (select min(x.name) as agotado from public.products x
    where x.id = any (l.armado) and sucursal = any (x.no_disponible_en)) a
  cross join lateral (select case
    when not l.en_menu or not p.available or p.internal_only or not q.is_active
      then coalesce(l.nombre, 'Algo del pedido') || ' ya no está en el menú: quítalo y vuelve a elegirlo'
    when sucursal = any (p.no_disponible_en) then p.name || ' se agotó en esta sucursal: quítalo del pedido'
    when a.agotado is not null
      then format('%s lleva %s, que se agotó en esta sucursal: quítalo y vuelve a elegirlo', p.name, a.agotado)
    when q.id is null and privado.lleva_proteina(p.id)
      then 'Elige la proteína de ' || p.name || ': quítalo y vuelve a elegirlo'
    end as problema) v
  where v.problema is not null order by l.ordinality limit 1;
  if found then
    -- A dish that was deleted has no name here. Whoever asks knows by the line's place what he had called it.
    raise exception '%', problema using hint = 'renglon_sin_venta', detail = lugar::text;
  end if;
  return lineas;
end $$;

-- Whether a promotion is offered in this way of selling at this moment of the branch, while it serves that day. Hours that go
-- past midnight belong to the day on which they began, and what has no hour to end lasts as long as the evening. The tills know
-- the same rule as `promocionVigente`.
create or replace function privado.se_ofrece(promocion public.promotions, canal text, momento timestamp, dia date) returns boolean
language sql immutable set search_path = ''
as $$
  select promocion.is_active
    and (case canal when 'dine_in' then promocion.valid_dine_in when 'pickup' then promocion.valid_pickup
      else promocion.valid_delivery end)
    and case when promocion.valid_until_time < promocion.valid_from_time then empezo or sigue else empezo and sigue end
    and (promocion.valid_days = '{}' or (array['lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado',
      'domingo'])[extract(isodow from cuando - case when empezo then interval '0' else interval '1 day' end)::integer]
        = any (promocion.valid_days))
  from (select case when promocion.valid_until_time is null and dia < momento::date then dia + time '23:59:59'
    else date_trunc('second', momento) end as cuando) c
  cross join lateral (select
    coalesce(promocion.valid_from_time <= cuando::time, true) as empezo,
    coalesce(cuando::time <= promocion.valid_until_time, true) as sigue) horario
$$;

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it, the
-- dearest first. Dishes left over from narrower places fill wider ones, as a cashier would have it.
create or replace function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as materialized (
    select o.* from (select now() at time zone privado.zona(empresa, sucursal) as momento,
      privado.sigue_anoche(sucursal, now())::integer as noche offset 0) a
    -- By the hours alone, as the site promises them: it knows of no drawer.
    join public.promotions o on privado.se_ofrece(o, canal, a.momento, a.momento::date - a.noche)
    where o.company_id = empresa and privado.lleva_platillos(o.id, o.promotion_type)
    -- Each promotion is tried with every piece, and visitors of all restaurants wait for one another here.
    order by o.created_at desc, o.id limit 100
  ), huecos as (
    select s.promotion_id as id, sum(s.quantity) as todos,
      sum(s.quantity) filter (where s.must_be_participant) as de_participantes,
      sum(s.quantity) filter (where not s.must_be_participant and s.category_id is null) as de_cualquiera
    from public.promotion_items s where s.promotion_id in (select id from ofertas) group by 1
  ), encajes as materialized (
    select h.*, l.precio, l.cantidad, c.categoria, c.de_categoria, q.participa
    from unnest(lineas) l
    join public.products p on p.id = l.product_id
    cross join huecos h
    left join lateral (
      select s.category_id as categoria, sum(s.quantity) as de_categoria from public.promotion_items s
      where s.promotion_id = h.id and not s.must_be_participant and s.category_id = p.category_id group by 1
    ) c on true
    cross join lateral (select h.de_participantes is not null and exists (select from public.product_promotions x
      where x.promotion_id = h.id and x.product_id = p.id)) q (participa)
    where q.participa or c.categoria is not null or h.de_cualquiera is not null
  ), intentos as (
    -- Two dear dishes together may save more than each with a cheap one. Of large orders fewer numbers are tried.
    select row_number() over () as intento, id, veces, alternan from (
      select id, de_participantes < todos or de_cualquiera < todos as mixta, sum(cantidad) / todos as tope, sum(cantidad) as piezas
      from encajes group by id, todos, de_participantes, de_cualquiera) e
    cross join generate_series(tope, 1, -greatest(1, tope * piezas / 300)) veces
    join (values (false), (true)) a (alternan) on mixta or not alternan
  ), piezas as (
    -- Where a category's places need dishes that take part, too, its dearest are kept for them. Or every other one is left over,
    -- so that those of one price come together.
    select e.*, intento, veces, alternan, participa and case
      when alternan then (row_number() over (partition by intento, participa order by precio desc) - 1) % todos < de_participantes
      else categoria is null or row_number() over (partition by intento, categoria, participa order by precio desc)
        > veces * de_categoria - count(*) filter (where not participa) over (partition by intento, categoria) end as libre
    from encajes e join intentos i using (id) cross join generate_series(1, e.cantidad)
  ), de_participantes as (
    select p.*, case when libre then (row_number() over (
      partition by intento, libre order by precio desc) - 1) / de_participantes end as vez
    from piezas p
  ), de_categoria as (
    select id, intento, veces, todos, precio, de_cualquiera,
      case when vez < veces then vez when lugar % tanda < de_categoria then lugar / tanda end as vez
    from (
      select *, de_categoria + case when alternan then coalesce(de_cualquiera, 0) else 0 end as tanda,
        row_number() over (partition by intento, (vez < veces) is true, categoria order by precio desc) - 1 as lugar
      from de_participantes) d
  ), puestos as (
    select id, intento, veces, todos, precio, case when vez < veces then vez else (row_number() over (
      partition by intento, (vez < veces) is true order by precio desc) - 1) / de_cualquiera end as vez
    from de_categoria
  ), llenas as (
    select o.id, o.name, v.intento, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    where v.vez < v.veces
    group by o.id, o.name, o.promotion_type, o.price, v.intento, v.vez, v.todos
    having count(*) = v.todos
  )
  select name, sum(ahorro) from llenas group by id, name, intento having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

-- What a coupon is worth to somebody, or why nothing. Null: none was typed. A visitor may miss thirty times in ten
-- minutes, or a script would find every coupon that there is.
create or replace function privado.revisar_cupon(empresa uuid, escrito text, usuario uuid, visitante text,
  cotizando boolean default false) returns jsonb
language plpgsql set search_path = ''
as $$
declare
  cupon public.cupones;
begin
  cupon.codigo = left(regexp_replace(upper(escrito), '[^A-Z0-9]', '', 'g'), 30);
  if coalesce(cupon.codigo, '') = '' then
    return null;
  end if;
  select * into cupon from public.cupones c
  where c.company_id = empresa and c.codigo = cupon.codigo and c.activo;
  return case
    when visitante is not null and not privado.contar_de_direccion('cupon ' || empresa, visitante, 30,
      interval '10 minutes', case when cupon.codigo is null then 1 else 0 end)
      then jsonb_build_object('mensaje', 'Demasiados intentos con cupones. Espera 10 minutos.')
    when cupon.porcentaje is null then jsonb_build_object('mensaje', 'Ese cupón no existe o ya terminó')
    when not cupon.es_bienvenida then to_jsonb(cupon)
    when usuario is null then jsonb_build_object('mensaje', 'Ese cupón es para tu primer pedido con cuenta.')
    -- Accounts cost nothing, and numbers do: where the restaurant has them proven, each has one welcome.
    when privado.verifica_telefonos(empresa) and not exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and k.telefono_verificado)
      then jsonb_build_object('mensaje', 'Verifica tu teléfono en Mi cuenta para usar ese cupón.')
    -- By the number that the order went with: its account may have proven another one since.
    when privado.verifica_telefonos(empresa) and exists (
      select from public.customers k
      join public.orders o on o.company_id = empresa and privado.numero_buscado(o.customer_phone) = privado.numero_buscado(k.phone)
        and starts_with(o.discount_reason, 'Cupón ') and o.customer_id <> k.id
        and o.status <> 'cancelado' and 'Cupón ' || cupon.codigo = any (string_to_array(o.discount_reason, ' + '))
      where k.company_id = empresa and k.user_id = usuario)
      then jsonb_build_object('mensaje', 'Ese cupón ya se usó con tu teléfono')
    when exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and (
        -- What a promotion made cheaper than the coupon would have does not use it up.
        exists (select from public.orders o where o.customer_id = k.id and o.status <> 'cancelado'
          and o.created_at >= coalesce(k.cuenta_desde, k.created_at)
          and (o.source = 'web' and o.discount_amount > o.club_usado and not starts_with(o.discount_reason, 'Cupón ')) is not true)
        -- A payment that was begun ends when he orders in another way.
        or not cotizando and exists (select from public.pagos_web w where w.customer_id = k.id and w.pagado_at is null and w.vence_at > now())))
      then jsonb_build_object('mensaje', 'Ese cupón era para tu primer pedido')
    else to_jsonb(cupon) end;
end $$;

-- What an order costs. Of promotion and coupon the one counts that takes more off. Loyalty balance is a way to pay, and
-- comes off later.
create or replace function privado.cuenta_de_fuera(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  cupon jsonb default null) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('branch_id', sucursal, 'subtotal', subtotal, 'descuento', quita,
      'motivo_descuento', case when con_cupon then 'Cupón ' || (cupon ->> 'codigo') else p.nombre end,
      'porcentaje', case when con_cupon then cupon -> 'porcentaje' end,
      'envio', envio, 'total_a_pagar', subtotal - quita + envio, 'minimo', minimo,
      'falta_para_minimo', greatest(minimo - subtotal, 0))
    || case when cupon is null then '{}' else jsonb_build_object('cupon', jsonb_strip_nulls(jsonb_build_object('aplicado', con_cupon,
      'bienvenida', case when con_cupon and cupon -> 'es_bienvenida' = 'true' then true end,
      'mensaje', coalesce(cupon ->> 'mensaje', case
        when con_cupon then format('Cupón aplicado: %s %% de descuento', trim_scale((cupon ->> 'porcentaje')::numeric))
        else format('Con "%s" ahorras más que con el cupón', p.nombre) end)))) end
  from (select sum(l.precio * l.cantidad) as subtotal from unnest(lineas) l) s
  cross join privado.mejor_promocion(empresa, sucursal, canal, lineas) p
  cross join lateral (
    select case when cupon is not null then privado.redondear_centavos(
      subtotal::float8 * (cupon ->> 'porcentaje')::float8 / 100, privado.decimales(empresa)) end as rebaja) c
  cross join lateral (
    select coalesce(rebaja > coalesce(p.descuento, -1), false) as con_cupon,
      coalesce(greatest(rebaja, p.descuento), 0) as quita) d
  cross join lateral (
    select coalesce(max(a.delivery_fee), 0) as envio, coalesce(max(a.delivery_min_order), 0) as minimo
    from privado.business_settings a where a.branch_id = sucursal and canal = 'delivery'
  ) a
$$;

-- Writes into an order what it costs, and refuses what is too little to be brought.
create or replace function privado.con_cuenta(empresa uuid, pedido public.orders, cuenta jsonb) returns public.orders
language plpgsql set search_path = ''
as $$
begin
  if (cuenta ->> 'falta_para_minimo')::numeric > 0 then
    raise exception 'El pedido mínimo a domicilio es de %: faltan %',
      privado.con_moneda(empresa, (cuenta ->> 'minimo')::numeric),
      privado.con_moneda(empresa, (cuenta ->> 'falta_para_minimo')::numeric);
  end if;
  pedido.delivery_fee = cuenta ->> 'envio';
  pedido.total = (cuenta ->> 'subtotal')::numeric + pedido.delivery_fee;
  pedido.discount_amount = cuenta ->> 'descuento';
  pedido.discount_reason = cuenta ->> 'motivo_descuento';
  return pedido;
end $$;

-- How many minutes an order takes that is made now, as the last ones did: until the kitchen has it ready, or until it is at
-- the door. Null: there were too few to tell.
create or replace function privado.minutos_de_espera(sucursal uuid, canal text) returns integer language sql stable set search_path = ''
as $$
  select case when count(*) >= 5 then greatest(5, least(120,
    5 * ceil(percentile_cont(0.5) within group (order by minutos) / 5)))::integer end
  from (
    (select extract(epoch from a.delivered_at - o.created_at) / 60 as minutos
      from public.orders o join public.delivery_assignments a on a.order_id = o.id and a.status = 'delivered'
      where canal = 'delivery' and o.branch_id = sucursal and o.created_at > now() - interval '14 days'
      order by o.created_at desc limit 30)
    union all
    (select extract(epoch from b.completed_at - (select min(i.created_at) from public.order_items i
        where i.batch_id = case when b.batch_id ~ '^[0-9a-f-]{36}$' then b.batch_id::uuid end)) / 60
      from public.kitchen_completed_batches b
      where canal <> 'delivery' and b.branch_id = sucursal and b.completed_at > now() - interval '14 days'
      order by b.completed_at desc limit 30)
  ) t
  where minutos between 0 and 300
$$;

-- For the function that answers the public; it is told the restaurant by the page. What is brought is made by the branch
-- that covers the place, whatever branch was chosen before.
create or replace function public.cotizar_de_fuera(p_company uuid, p_branch uuid, p_tipo text, p_items jsonb,
  p_cupon text default null, p_usuario uuid default null, p_lat double precision default null,
  p_lng double precision default null, p_visitante text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  sucursal uuid := coalesce(
    case when p_tipo = 'delivery' then privado.sucursal_que_cubre(p_company, p_lat, p_lng) end, p_branch);
  lineas privado.linea[];
begin
  if sucursal is not null and not exists (select from public.branches b
    where b.id = sucursal and b.company_id = p_company and b.is_active)
  then
    raise exception 'Esa sucursal no recibe pedidos';
  end if;
  lineas = privado.preciar_de_fuera(p_company, sucursal, p_items);
  return privado.cuenta_de_fuera(p_company, sucursal, p_tipo, lineas,
    privado.revisar_cupon(p_company, p_cupon, p_usuario, p_visitante, true)) - 'minimo'
    || jsonb_build_object('tiempo_min', privado.minutos_de_espera(sucursal, p_tipo),
      -- Of one piece, in the order in which they were asked for: a cart may have been put together last week.
      'precios', (select jsonb_agg(l.precio order by l.ordinality) from unnest(lineas) with ordinality l));
end $$;

-- The branch that brings orders to a place: of those in whose zone it lies the one whose zone has its middle nearest. One that
-- delivers now comes before one that is closed, and that before one that does not deliver. The site knows the same rule as
-- `sucursalQueCubre`.
create or replace function privado.sucursal_que_cubre(empresa uuid, latitud double precision, longitud double precision)
returns uuid language sql stable set search_path = ''
as $$
  select b.id from privado.sucursales_web(empresa) b
  cross join lateral (
    select count(*) as esquinas, avg(e.lat) as lat, avg(e.lng) as lng,
      -- How often a line from the place to the east crosses the border.
      count(*) filter (where (e.lat > latitud) <> (e.lat_antes > latitud)
        and longitud < (e.lng_antes - e.lng) * (latitud - e.lat) / nullif(e.lat_antes - e.lat, 0) + e.lng) as cruces
    from (
      select e.lat, e.lng, coalesce(lag(e.lat) over w, first_value(e.lat) over atras) as lat_antes,
        coalesce(lag(e.lng) over w, first_value(e.lng) over atras) as lng_antes
      from privado.esquinas(b.delivery_zone) e window w as (order by e.n), atras as (order by e.n desc)
    ) e
  ) z
  join privado.business_settings a on a.branch_id = b.id
  where z.esquinas >= 3 and z.cruces % 2 = 1
  order by a.delivery_enabled desc, (select abierta from privado.estado_de_pedidos(b.id, true)) desc, (z.lat - latitud) ^ 2 + (z.lng - longitud) ^ 2, b.display_order, b.id limit 1
$$;

-- Where a restaurant's customers live, for a map service.
create or replace function privado.donde_buscar(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'pais', (select e.country from public.companies e where e.id = empresa),
    'alrededor', (
      select jsonb_build_object('sur', min(b.lat), 'oeste', min(b.lng), 'norte', max(b.lat), 'este', max(b.lng))
      from public.branches b where b.company_id = empresa and b.is_active having count(b.lat) > 0))
$$;

-- Whether the map service may be asked once more for the restaurant today. The platform pays for each question.
create or replace function privado.contar_pregunta_al_mapa(empresa uuid) returns boolean language sql set search_path = ''
as $$
  select privado.contar_intento('mapa de ' || empresa, 10000, interval '1 day')
    and privado.cabe_de_nueva('mapa', empresa, 300, 10000)
$$;

-- Where to look for places that go on as somebody has begun to type. Null: this visitor has asked too often, whichever the
-- restaurant, or the day's questions are used up. It counts apart: an address that was typed to its end has to be found all the same.
create or replace function public.sugerir_de_fuera(p_company uuid, p_visitante text) returns jsonb
language sql security definer set search_path = ''
as $$
  select privado.donde_buscar(p_company)
  where privado.contar_de_direccion('sugerir', p_visitante, 60, interval '10 minutes')
    and privado.contar_pregunta_al_mapa(p_company)
$$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it, without which
-- nobody may ask today. Null: this visitor has asked too often, whichever the restaurant.
create or replace function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  lugar jsonb;
begin
  if not privado.contar_de_direccion('ubicar', p_visitante, 120, interval '10 minutes') then
    return null;
  end if;
  select jsonb_build_object('lat', l.lat, 'lng', l.lng) into lugar from privado.lugares l
  where strpos(' ' || privado.en_palabras(p_direccion) || ' ', ' ' || l.direccion || ' ') > 0
  order by length(l.direccion) desc limit 1;
  return jsonb_build_object('lugar', lugar) || case when lugar is null and privado.contar_pregunta_al_mapa(p_company)
    then privado.donde_buscar(p_company) else '{}' end;
end $$;

-- The order that a request has made before, known by its key; without an id when it is new. Whoever sends it while it is
-- being made waits here. One that was changed in between is another order: answered like the first, the change would
-- never reach the kitchen.
create or replace function privado.pedido_anterior(empresa uuid, llave text, huella text) returns public.orders language plpgsql
set search_path = ''
as $$
declare
  pedido public.orders;
begin
  perform pg_advisory_xact_lock(hashtextextended('solicitud ' || empresa || ' ' || llave, 0));
  select * into pedido from public.orders o where o.company_id = empresa and o.solicitud_key = llave;
  if pedido.solicitud_huella <> huella then
    raise exception 'Este pedido ya llegó a % como estaba antes: %. Pide el cambio a la sucursal.',
        (select b.name from public.branches b where b.id = pedido.branch_id),
        (select string_agg(format('%s× %s', i.quantity, i.product_name), ', ' order by i.orden)
          from public.order_items i where i.order_id = pedido.id)
      using hint = 'ya_levantado';
  end if;
  return pedido;
end $$;

-- Stores an order with its one round, and takes the loyalty balance that pays a part of it.
create or replace function privado.guardar_de_fuera(pedido public.orders, lineas privado.linea[]) returns public.orders
language plpgsql set search_path = ''
as $$
begin
  insert into public.orders (branch_id, order_number, order_type, is_takeaway, source, is_call_center, waiter_id, notes,
    customer_id, customer_name, customer_phone, customer_address, delivery_lat, delivery_lng, total, delivery_fee,
    discount_amount, discount_reason, club_usado, paid_online, payment_method, promised_at, solicitud_key,
    solicitud_huella)
  values (pedido.branch_id, coalesce(pedido.order_number, privado.siguiente_folio(pedido.branch_id)), pedido.order_type,
    true, coalesce(pedido.source, 'local'), coalesce(pedido.is_call_center, false), pedido.waiter_id, pedido.notes,
    pedido.customer_id, pedido.customer_name, pedido.customer_phone, pedido.customer_address, pedido.delivery_lat,
    pedido.delivery_lng, pedido.total, pedido.delivery_fee, pedido.discount_amount, pedido.discount_reason,
    coalesce(pedido.club_usado, 0), coalesce(pedido.paid_online, false), pedido.payment_method,
    case when pedido.source = 'web'
      then now() + make_interval(mins => privado.minutos_de_espera(pedido.branch_id, pedido.order_type)) end,
    pedido.solicitud_key, pedido.solicitud_huella)
  returning * into pedido;
  perform privado.escribir_ronda(pedido.id, gen_random_uuid(), lineas, now());
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select pedido.company_id, pedido.customer_id, 'usa', -pedido.club_usado, pedido.id
  where pedido.club_usado > 0 and pedido.customer_id is not null;
  return pedido;
end $$;

-- Sends what somebody ordered by phone to a branch's kitchen. The agent's screen numbers the order, and sends it under
-- the same number until it hears of a success.
create or replace function public.levantar_pedido_de_llamada(p_pedido jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  huella text := md5((p_pedido - 'total_mostrado')::text);
  r record;
  pedido public.orders;
  sucursal text;
  estado record;
  lineas privado.linea[];
begin
  perform privado.exigir_personal('admin', 'co_admin', 'call_center');
  select * into r from jsonb_to_record(p_pedido) r (order_number text, order_type text, branch uuid,
    customer_name text, customer_phone text, customer_address text, lat float8, lng float8, payment_method text,
    sucursal_manual boolean, items jsonb);
  if (r.order_number ~ '^CC-[0-9a-f]{8}-[0-9a-f]{3}$') is not true then
    raise exception 'El pedido llegó sin su número: recarga la página';
  end if;
  pedido = privado.pedido_anterior(empresa, r.order_number, huella);
  if pedido.id is null then
    sucursal = (select b.name from public.branches b where b.id = r.branch and b.company_id = empresa and b.is_active);
    case
      when sucursal is null then raise exception 'Selecciona la sucursal';
      when (r.order_type in ('pickup', 'delivery')) is not true then
        raise exception 'No se reconoce el tipo de pedido';
      when (r.payment_method in ('efectivo', 'transferencia', 'tarjeta')) is not true then
        raise exception 'Elige la forma de pago';
      when r.order_type = 'delivery' and coalesce(btrim(r.customer_address), '') = '' then
        raise exception 'Indica la dirección de entrega';
      else null;
    end case;
    select * into estado from privado.estado_de_pedidos(r.branch, false);
    if not estado.abierta then
      raise exception '% no toma pedidos ahora. %', sucursal, estado.etiqueta;
    end if;

    lineas = privado.preciar_de_fuera(empresa, r.branch, r.items);
    pedido = privado.con_cuenta(empresa, pedido, privado.cuenta_de_fuera(empresa, r.branch, r.order_type, lineas));
    perform privado.exigir_total(empresa, p_pedido, pedido.total - pedido.discount_amount);
    pedido.branch_id = r.branch;
    pedido.order_number = r.order_number;
    pedido.order_type = r.order_type;
    pedido.is_call_center = true;
    pedido.waiter_id = auth.uid();
    pedido.notes = case when r.sucursal_manual then 'dirección sin ubicar en mapa' end;
    pedido.customer_id = privado.cliente_de_telefono(empresa, privado.telefono_nacional(empresa, r.customer_phone));
    pedido.customer_name = r.customer_name;
    pedido.customer_phone = r.customer_phone;
    pedido.customer_address = r.customer_address;
    pedido.delivery_lat = r.lat;
    pedido.delivery_lng = r.lng;
    pedido.payment_method = r.payment_method;
    pedido.solicitud_key = r.order_number;
    pedido.solicitud_huella = huella;
    pedido = privado.guardar_de_fuera(pedido, lineas);
  end if;
  return jsonb_build_object('success', true, 'order_number', pedido.order_number,
    'branch_name', (select b.name from public.branches b where b.id = pedido.branch_id),
    'sin_conexion', privado.sin_conexion(pedido.branch_id));
end $$;

-- Dishes by the names under which they were sold, and who sold for how much. Discounts belong to whole orders.
create or replace function public.ventas_detalladas(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set work_mem = '64MB' set jit = off
set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
  ventas record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  select coalesce(sum(v.descuento), 0) as descuentos, max(v.pagado) as ultimo_pago,
    coalesce(jsonb_agg(jsonb_build_object('id', v.id, 'nombre', v.nombre, 'pedidos', v.pedidos, 'venta', v.venta)
      order by v.venta desc, v.id), '[]') as personal
  into ventas
  from (
    select o.waiter_id as id, n.full_name as nombre, o.pedidos, o.venta, o.descuento, o.pagado
    from (
      select o.company_id, o.waiter_id, count(*) as pedidos, sum(o.total - o.discount_amount) as venta,
        sum(o.discount_amount) as descuento, max(o.paid_at) as pagado
      from public.orders o
      where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
      group by 1, 2) o
    left join public.profiles n on n.user_id = o.waiter_id and n.company_id = o.company_id) v;
  return jsonb_build_object(
    'productos', (
      select coalesce(jsonb_agg(v order by v.cantidad desc, v.nombre), '[]') from (
        select l.nombre, sum(l.cantidad) as cantidad, sum(l.importe) as importe,
          -- A dish is sold under several names, one for each protein.
          array_agg(l.id order by l.id) filter (where l.id is not null) as ids
        from (
          select i.product_name as nombre, i.product_id as id, sum(i.quantity) as cantidad, sum(i.subtotal) as importe
          from public.orders o
          join public.order_items i on i.order_id = o.id and i.branch_id = p_branch and i.created_at >= p.abre
            -- An account may stay open for weeks, and take rounds until it is paid.
            and i.created_at < greatest(p.cierra, ventas.ultimo_pago) + interval '1 day'
          where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
          group by 1, 2) l
        group by 1) v),
    'descuentos', ventas.descuentos, 'personal', ventas.personal);
end $$;

-- How long the kitchen took for each round, from its first line to the last one that was crossed off. Less than 2 minutes is a
-- slip of the finger, more than 90 a round that nobody crossed off in time: neither counts. Each row names one of these:
--   hora: the rounds begun in an hour, counted from `desde`
--   nombre: a dish by the name and the id under which it was sold, and its lines; `orden` is the first of them
--   ronda: one of a month's ten slowest
-- A month at a time: what is sorted and joined for years at once goes to disk, and takes three times as long.
create or replace function privado.medir_rondas(sucursal uuid, desde timestamptz, hasta timestamptz, limite integer)
returns table (hora timestamptz, nombre text, product_id uuid, orden bigint, order_id uuid, ronda uuid, empezo timestamptz,
  cuantos bigint, a_tiempo bigint, segundos bigint, menor integer, mayor integer) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- By lines and marks of the month. Looked up one by one, they take as long as all the rest.
set enable_nestloop = off
as $$
declare
  empieza timestamptz := desde;
  termina timestamptz;
begin
  while empieza < hasta loop
    termina = least(empieza + interval '1 month', hasta);
    return query
    with lineas as materialized (
      select l.*, l.duro between 120 and 5400 as cuenta,
        case when l.duro between 120 and 5400 then trunc(date_part('epoch', l.crossed_at - l.empezo))::integer end as tardo
      from (
        select i.order_id, coalesce(i.batch_id, i.order_id) as ronda, i.product_id, i.product_name, i.orden, x.crossed_at,
          min(i.created_at) over w as empezo, i.orden = min(i.orden) over w as primera,
          trunc(date_part('epoch', max(x.crossed_at) over w - min(i.created_at) over w))::integer as duro
        from public.orders o
        -- Rounds may be ordered after the last midnight, and be cooked after the next one.
        join public.order_items i on i.order_id = o.id and i.branch_id = sucursal and i.created_at >= empieza
          and i.created_at < termina + interval '1 day'
        left join public.kitchen_crossed_items x on x.order_item_id = i.id and x.branch_id = sucursal
          and x.crossed_at >= empieza and x.crossed_at < termina + interval '2 days'
        where o.branch_id = sucursal and o.created_at >= empieza and o.created_at < termina
          and o.status in ('preparando', 'preparado', 'pagado')
        window w as (partition by i.order_id, i.batch_id)
      ) l
    )
    select date_bin('1 hour', l.empezo, desde), null::text, null::uuid, null::bigint, null::uuid, null::uuid, null::timestamptz,
      count(*), count(*) filter (where l.duro <= limite * 60), sum(l.duro), min(l.duro), max(l.duro)
    from lineas l where l.primera and l.cuenta group by 1
    union all
    select null, l.product_name, l.product_id, min(l.orden), null, null, null, count(l.tardo), null, sum(l.tardo), null, null
    from lineas l group by l.product_name, l.product_id
    union all (
      select null, null, null, null, l.order_id, l.ronda, l.empezo, 1, null, l.duro, null, null
      from lineas l where l.primera and l.cuenta order by l.duro desc, l.empezo limit 10);
    empieza = termina;
  end loop;
end $$;

create or replace function public.tiempos_cocina(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off
as $$
declare
  p record;
  limite integer;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  limite = coalesce((select nullif(k.minutos_rojo, 0) from public.kitchen_settings k where k.branch_id = p_branch), 15);
  return (
    with medidas as materialized (select * from privado.medir_rondas(p_branch, p.abre, p.cierra, limite)),
    horas as (select m.*, m.hora at time zone p.zona as local from medidas m where m.hora is not null),
    platillos as materialized (
      select m.nombre, sum(m.cuantos) as cuantos, sum(m.segundos) as segundos,
        -- Some lines name no dish of the menu, but are called like one.
        (array_agg(m.product_id order by m.orden) filter (where m.product_id is not null))[1] as product_id
      from medidas m where m.nombre is not null group by 1 having sum(m.cuantos) > 0
    )
    select jsonb_build_object(
      'limite', limite, 'comandas', coalesce(sum(h.cuantos), 0), 'promedio', sum(h.segundos) / sum(h.cuantos) / 60,
      'minimo', min(h.menor) / 60.0, 'maximo', max(h.mayor) / 60.0, 'a_tiempo', coalesce(sum(h.a_tiempo), 0),
      'horas', (
        select coalesce(jsonb_agg(v order by v.hora), '[]') from (
          select extract(hour from h.local) as hora, round(sum(h.segundos) / sum(h.cuantos) / 60, 1) as promedio,
            sum(h.cuantos) as comandas
          from horas h group by 1) v),
      'dias', (
        select coalesce(jsonb_agg(v order by v.dia), '[]') from (
          select h.local::date as dia, round(sum(h.segundos) / sum(h.cuantos) / 60, 1) as promedio, sum(h.cuantos) as comandas
          from horas h group by 1) v),
      'productos', (
        select coalesce(jsonb_agg(v order by v.promedio desc, v.nombre), '[]') from (
          select n.nombre, n.segundos / n.cuantos / 60 as promedio, n.cuantos from platillos n order by 2 desc, 1 limit 15) v),
      'categorias', (
        select coalesce(jsonb_agg(v order by v.promedio desc, v.nombre), '[]') from (
          select coalesce(c.name, 'Sin categoría') as nombre, sum(n.segundos) / sum(n.cuantos) / 60 as promedio,
            sum(n.cuantos) as cuantos
          from platillos n join public.products m on m.id = n.product_id
          left join public.categories c on c.id = m.category_id group by 1) v),
      'lentas', (
        select coalesce(jsonb_agg(v order by v.minutos desc, v.empezo), '[]') from (
          select r.ronda as id, r.empezo, r.segundos / 60.0 as minutos, o.is_takeaway as para_llevar, o.order_type as tipo,
            m.table_number as mesa, (
              select string_agg(i.product_name, ', ' order by i.orden)
              from public.order_items i join public.kitchen_crossed_items x on x.order_item_id = i.id
              where i.order_id = r.order_id and coalesce(i.batch_id, i.order_id) = r.ronda) as productos
          from (select * from medidas r where r.ronda is not null order by r.segundos desc, r.empezo limit 10) r
          join public.orders o on o.id = r.order_id
          left join public.restaurant_tables m on m.id = o.table_id) v))
    from horas h);
end $$;

-- Whom an order was brought to, where, by whom and when.
create or replace function public.detalle_entrega(p_order_id uuid) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  o public.orders := (select o from public.orders o where o.id = p_order_id);
begin
  perform privado.exigir(o.branch_id, 'admin', 'co_admin');
  return (
    select jsonb_build_object(
      'cliente', jsonb_build_object(
        'nombre', coalesce(o.customer_name, k.name), 'telefono', coalesce(o.customer_phone, k.phone), 'correo', k.email,
        'pedidos', (select count(*) from public.orders v where v.customer_id = k.id and v.status <> 'cancelado'),
        'cliente_desde', (k.created_at at time zone z.zona)::date),
      -- An order keeps the address as one text; its streets and hints stand with the customer.
      'direccion', jsonb_build_object(
        'texto', o.customer_address, 'entre_calles', d.cross_streets, 'referencias', d.notes,
        'lat', o.delivery_lat, 'lng', o.delivery_lng,
        'distancia_km', round((privado.metros_entre(b.lat, b.lng, o.delivery_lat, o.delivery_lng) / 1000)::numeric, 1)),
      'sucursal', b.name,
      'pedido', jsonb_build_object(
        'numero', o.order_number, 'creado', o.created_at, 'prometido', o.promised_at, 'notas', o.notes,
        'pagado_en_linea', o.paid_online, 'pagado', o.status = 'pagado', 'envio', o.delivery_fee, 'total', o.total, 'descuento', o.discount_amount),
      'repartidor', (
        select jsonb_build_object('nombre', n.full_name, 'asignado', a.assigned_at, 'salio', a.started_at,
          'entregado', a.delivered_at)
        from public.delivery_assignments a
        left join public.profiles n on n.user_id = a.driver_id and n.company_id = o.company_id
        where a.order_id = o.id and a.status <> 'cancelled'))
    from public.branches b
    cross join lateral (select privado.zona(o.company_id, o.branch_id) as zona) z
    left join public.customers k on k.id = o.customer_id
    left join lateral (
      select a.cross_streets, a.notes from public.customer_addresses a
      where a.company_id = o.company_id and a.customer_id = k.id and a.address = o.customer_address
      order by a.is_default desc, a.id limit 1
    ) d on true
    where b.id = o.branch_id);
end $$;

-- Whether the caller shall read the reviews anew. Of all who ask at the same moment one is told so; whatever becomes of
-- it, the next try comes ten minutes later at the earliest. The platform pays for each, also for those of a place that the
-- restaurant has just named instead of another.
create or replace function public.resenas_apartar(p_company uuid, p_place_id text) returns boolean language plpgsql
security definer set search_path = ''
as $$
begin
  insert into public.resenas_google as r (company_id, place_id, leidas_en)
  values (p_company, p_place_id, now() - interval '350 minutes')
  on conflict (company_id) do update set place_id = excluded.place_id, leidas_en = excluded.leidas_en,
    respuesta = case when r.place_id = excluded.place_id then r.respuesta else '{}' end
  where r.place_id <> excluded.place_id or r.leidas_en < now() - interval '6 hours';
  return found and privado.contar_intento('resenas de ' || p_company, 20, interval '1 day')
    and privado.cabe_de_nueva('resenas', p_company, 6, 1000);
end $$;

-- The last count of an account. One that was written down on its own day, or in the night after it, counts from that
-- moment; an older one from the end of its day. The evening's drawers are closed after midnight, and their cash was counted
-- with the rest.
--   del: the day that it was written down for
--   corte: sales and cash drawers count from here on
--   visto: what has only a date counts when its (date, created_at) comes after (fecha, visto)
create or replace function privado.ultimo_conteo(sucursal uuid, de text)
returns table (fecha date, monto numeric, corte timestamptz, visto timestamptz, del date) language sql stable rows 1
set search_path = ''
as $$
  select case when d.al_momento then greatest(c.fecha, (c.created_at at time zone z.zona)::date) else c.fecha end, c.monto,
    case when d.al_momento then c.created_at else coalesce((
      select max(s.closed_at) + interval '1 microsecond' from public.cash_register_sessions s
      where s.branch_id = sucursal and s.opened_at < m.medianoche
        and s.closed_at >= m.medianoche and s.closed_at < m.medianoche + interval '6 hours'), m.medianoche) end,
    case when d.al_momento then c.created_at else 'infinity' end, c.fecha
  from (select * from public.saldos_movimientos c where c.branch_id = sucursal and c.cuenta = de and c.tipo = 'conteo'
    order by c.fecha desc, c.created_at desc limit 1) c
  cross join lateral (select privado.zona(c.company_id, c.branch_id) as zona) z
  cross join lateral (select (c.fecha + 1)::timestamp at time zone z.zona as medianoche) m
  cross join lateral (select c.created_at < m.medianoche + interval '6 hours' as al_momento) d
$$;

create or replace function privado.cuenta_con_saldo(conteo jsonb, entradas jsonb, salidas jsonb) returns jsonb language sql immutable
set search_path = ''
as $$
  select jsonb_build_object('conteo', conteo, 'entradas', entradas, 'salidas', salidas,
    'saldo', (conteo ->> 'monto')::numeric + (select sum(e.value::numeric) from jsonb_each_text(entradas) e)
      - (select sum(s.value::numeric) from jsonb_each_text(salidas) s))
$$;

-- Payments of customers count when they were charged, those on the site when they were ordered. What guests left at the
-- terminal, and no till recorded, is in the bank too, and belongs to the staff. All expenses leave the
-- bank, debts on the day on which they are paid. Dates that have not come yet have moved nothing.
create or replace function privado.saldo_del_banco(sucursal uuid) returns jsonb language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- Few accounts are split, and their payments are looked up one by one. A join of another kind would read all there are.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  hoy date := privado.hoy(empresa, sucursal);
  c record;
  cobros record;
  terminales record;
  movidos record;
begin
  select * into c from privado.ultimo_conteo(sucursal, 'banco');
  if not found then
    return jsonb_build_object('saldo', 0, 'conteo', null, 'entradas', '{}'::jsonb, 'salidas', '{}'::jsonb);
  end if;
  select coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta'), 0) as terminal,
    coalesce(sum(p.propina) filter (where p.metodo = 'tarjeta'), 0) as propinas,
    coalesce(sum(p.cobrado) filter (where p.metodo = 'transferencia'), 0) as transferencias,
    coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta_web' and p.created_at >= c.corte), 0) as en_linea,
    count(*) filter (where p.metodo = 'tarjeta_web' and p.created_at >= c.corte) as pagos_en_linea
  into cobros
  from public.pagos_de_pedidos p where p.branch_id = sucursal and p.paid_at >= c.corte;
  select * into terminales from privado.de_terminales(sucursal, c.corte, 'infinity');
  select coalesce(sum(m.monto) filter (where m.cuenta = 'banco' and m.monto > 0), 0) as entran,
    coalesce(-sum(m.monto) filter (where m.cuenta = 'banco' and m.monto < 0), 0) as salen,
    coalesce(-sum(m.monto) filter (where m.tipo = 'propinas'), 0) as propinas
  into movidos
  from public.saldos_movimientos m
  where m.branch_id = sucursal and m.tipo <> 'conteo' and (m.fecha, m.created_at) > (c.fecha, c.visto) and m.fecha <= hoy;

  return privado.cuenta_con_saldo(
    jsonb_build_object('fecha', c.del, 'monto', c.monto),
    jsonb_build_object(
      'terminal', cobros.terminal + terminales.propinas - terminales.comision,
      'en_linea', cobros.en_linea - coalesce(privado.comision_en_linea(empresa, cobros.en_linea, cobros.pagos_en_linea), 0),
      'transferencias', cobros.transferencias,
      'otros_ingresos', (select coalesce(sum(i.amount), 0) from public.additional_income i
        where i.branch_id = sucursal and (i.income_date, i.created_at) > (c.fecha, c.visto) and i.income_date <= hoy),
      'movimientos', movidos.entran),
    jsonb_build_object(
      'gastos', (
        select coalesce(sum(g.amount), 0) from public.expenses g
        cross join lateral (select case when g.por_pagar_a is null then g.expense_date else g.pagado_en end as dia) p
        where g.branch_id = sucursal and (p.dia, coalesce(g.pago_anotado_at, g.created_at)) > (c.fecha, c.visto) and p.dia <= hoy),
      'nomina', (select coalesce(sum(n.monto), 0) from public.pagos_nomina n
        where n.branch_id = sucursal and (n.fecha, n.created_at) > (c.fecha, c.visto) and n.fecha <= hoy),
      'fijos', (select coalesce(sum(f.monto), 0) from public.pagos_fijos f
        where f.branch_id = sucursal and (f.fecha, f.created_at) > (c.fecha, c.visto) and f.fecha <= hoy),
      'repartos', (select coalesce(sum(r.monto), 0) from public.inversion_repartos r
        where r.branch_id = sucursal and (r.fecha, r.created_at) > (c.fecha, c.visto) and r.fecha <= hoy),
      'movimientos', movidos.salen))
    || jsonb_build_object('propinas',
      jsonb_build_object('cobradas', cobros.propinas + terminales.propinas, 'pagadas', movidos.propinas, 'desde', c.del));
end $$;

-- A drawer brings what was counted in it beyond the cash with which it was opened; until then, what should be there.
create or replace function privado.saldo_en_efectivo(sucursal uuid) returns jsonb language plpgsql stable set search_path = ''
as $$
declare
  hoy date := privado.hoy(privado.empresa_de_sucursal(sucursal), sucursal);
  c record;
  movidos record;
begin
  select * into c from privado.ultimo_conteo(sucursal, 'efectivo');
  if not found then
    return jsonb_build_object('saldo', 0, 'conteo', null, 'entradas', '{}'::jsonb, 'salidas', '{}'::jsonb);
  end if;
  select coalesce(sum(m.monto) filter (where m.monto > 0), 0) as entran,
    coalesce(-sum(m.monto) filter (where m.monto < 0), 0) as salen
  into movidos
  from public.saldos_movimientos m
  where m.branch_id = sucursal and m.cuenta = 'efectivo' and m.tipo <> 'conteo' and not m.de_caja
    and (m.fecha, m.created_at) > (c.fecha, c.visto) and m.fecha <= hoy;
  return privado.cuenta_con_saldo(
    jsonb_build_object('fecha', c.del, 'monto', c.monto),
    jsonb_build_object(
      'cortes', (select coalesce(sum(s.actual_cash - s.opening_balance), 0) from public.cash_register_sessions s
        where s.branch_id = sucursal and s.closed_at >= c.corte),
      'caja_abierta', (
        select coalesce(sum(a.efectivo - s.opening_balance), 0)
        from public.cash_register_sessions s cross join lateral privado.arqueo(s) a
        where s.branch_id = sucursal and s.status = 'open'),
      'movimientos', movidos.entran),
    jsonb_build_object('movimientos', movidos.salen));
end $$;

create or replace function public.saldos_cuentas(p_branch uuid) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  banco jsonb;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  banco = privado.saldo_del_banco(p_branch);
  return jsonb_build_object('banco', banco - 'propinas', 'efectivo', privado.saldo_en_efectivo(p_branch),
    'movimientos', (
      select coalesce(jsonb_agg(to_jsonb(m) - 'n' order by m.n), '[]') from (
        select m.id, m.tipo, m.fecha, m.concepto, m.cuenta, m.monto, m.grupo, m.de_caja,
          row_number() over (order by m.fecha desc, m.created_at desc, m.id) as n
        from public.saldos_movimientos m where m.branch_id = p_branch order by n limit 200) m))
    || case when banco ? 'propinas' then jsonb_build_object('propinas', banco -> 'propinas') else '{}' end;
end $$;

-- Whoever invested sees the branches in which he has a share, the administration all.
create or replace function public.mis_sucursales_inversion() returns table (id uuid, nombre text)
language plpgsql stable security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
  todas boolean := privado.tiene_rol('admin', 'co_admin');
begin
  perform privado.exigir_personal('admin', 'co_admin', 'inversionista');
  return query
  select b.id, b.name from public.branches b
  where b.company_id = empresa
    and (todas or exists (select from public.inversion_participaciones i where i.branch_id = b.id and i.user_id = yo))
  order by b.is_active desc, b.display_order, b.name, b.id;
end $$;

-- Each month from the first to the running one: as it was closed, or else as the books have it now.
create or replace function privado.meses_de_inversion(sucursal uuid, primero date, ultimo date)
returns table (mes date, venta numeric, utilidad numeric, sin_gastos boolean) language sql stable
set search_path = ''
as $$
  select m.mes, (r.datos ->> 'venta')::numeric, (r.datos ->> 'utilidad_neta')::numeric,
    -- Before it sold anything, a branch lacks no expenses.
    (r.datos ->> 'venta')::numeric > 0 and (r.datos #>> '{confiabilidad,dias_con_gastos}')::int = 0
  from (select dia::date as mes from generate_series(primero::timestamp, ultimo, '1 month') dia) m
  left join public.cierres_mes c on c.branch_id = sucursal and c.mes = m.mes
  cross join lateral (
    select coalesce(c.datos, privado.resultados(sucursal, m.mes, (m.mes + interval '1 month')::date - 1)) as datos
    offset 0) r
$$;

-- Partners have their part of all months that are over since they joined: of the first one, by its days. The running
-- month still lacks costs, and would seem to bring their money back too early.
create or replace function public.panel_inversionista(p_branch uuid, p_mes date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  hoy date := privado.hoy(empresa, p_branch);
  este date := date_trunc('month', hoy);
  elegido date := date_trunc('month', p_mes);
  fin date := (elegido + interval '1 month')::date - 1;
  datos jsonb;
  cerrado boolean;
  cambio jsonb;
  primero date;
  meses jsonb;
begin
  if not exists (select from public.mis_sucursales_inversion() s where s.id = p_branch) then
    raise exception 'No tienes participación en esta sucursal';
  end if;
  datos = (select c.datos from public.cierres_mes c where c.branch_id = p_branch and c.mes = elegido);
  cerrado = datos is not null;
  if cerrado then
    cambio = privado.cambio_desde_cierre(datos, privado.resultados(p_branch, elegido, fin));
  end if;
  datos = coalesce(datos, privado.datos_del_mes(p_branch, elegido));

  -- A share may be older than the branch's first sale, or its year a slip.
  primero = least(este - interval '11 months', (
    select greatest(min(i.desde), este - interval '20 years',
      (select min(o.created_at) at time zone privado.zona(empresa, p_branch) from public.orders o where o.branch_id = p_branch))
    from public.inversion_participaciones i where i.branch_id = p_branch having count(*) > 0));
  meses = (select jsonb_agg(m order by m.mes)
    from privado.meses_de_inversion(p_branch, date_trunc('month', primero)::date, este) m);

  return (
    with meses as materialized (
      select * from jsonb_to_recordset(meses) m (mes date, venta numeric, utilidad numeric, sin_gastos boolean)
    ),
    -- A partner who bought more later has several shares.
    partes as (
      select i.user_id, sum(i.porcentaje) as porcentaje, min(i.desde) as desde, coalesce(sum(g.utilidad), 0) as utilidad
      from public.inversion_participaciones i
      cross join lateral (
        select sum(m.utilidad * i.porcentaje / 100 * (m.fin - greatest(i.desde, m.mes)) / (m.fin - m.mes)) as utilidad
        from (select m.*, (m.mes + interval '1 month')::date as fin from meses m where m.mes < este) m
        where m.fin > i.desde) g
      where i.branch_id = p_branch
      group by i.user_id
    ),
    socios as (
      select p.*,
        -- The parts sum to the cent to what all partners have together.
        round(sum(p.utilidad) over orden, 2) - round(sum(p.utilidad) over orden - p.utilidad, 2) as suya,
        row_number() over orden as n
      from partes p window orden as (order by p.porcentaje desc, p.user_id)
    )
    select jsonb_build_object(
      'sucursal', (select b.name from public.branches b where b.id = p_branch),
      'mes', elegido, 'cerrado', cerrado, 'cambio', cambio,
      'resultados', datos || jsonb_build_object(
        'ticket', coalesce(round((datos ->> 'venta')::numeric / nullif((datos ->> 'cuentas')::numeric, 0), 2), 0),
        'margen', coalesce(round((datos ->> 'utilidad_neta')::numeric * 100 / nullif((datos ->> 'venta')::numeric, 0), 1), 0),
        -- Only what was paid is subtracted; what is missing stands beside it.
        'nomina_estimada', false, 'fijos_estimados', false,
        'dias_transcurridos', greatest(least(hoy, fin) - elegido + 1, 0), 'dias_mes', fin - elegido + 1),
      'serie', (select jsonb_agg(jsonb_build_object('mes', m.mes, 'venta', m.venta, 'utilidad_neta', m.utilidad,
          'sin_gastos', m.sin_gastos) order by m.mes) from meses m where m.mes > este - interval '1 year'),
      'inversion', jsonb_build_object(
        'utilidad_promedio_3m', (select coalesce(round(avg(m.utilidad), 2), 0) from meses m
          where m.mes < este and m.mes >= este - interval '3 months' and (m.venta <> 0 or m.utilidad <> 0)),
        'total_sucursal', (select coalesce(sum(a.monto), 0) from public.inversion_aportaciones a where a.branch_id = p_branch),
        'meses_sin_gastos', (select count(*) from meses m where m.sin_gastos and m.mes < este
          and m.mes + interval '1 month' > (select min(s.desde) from socios s)),
        'socios', (
          select coalesce(jsonb_agg(jsonb_build_object('user_id', s.user_id,
            'nombre', coalesce((select nullif(p.full_name, '') from public.profiles p
              where p.user_id = s.user_id and p.company_id = empresa), 'Sin nombre'),
            'porcentaje', s.porcentaje, 'desde', s.desde, 'utilidad_acumulada', s.suya,
            'inversion', (select coalesce(sum(a.monto), 0) from public.inversion_aportaciones a
              where a.branch_id = p_branch and a.user_id = s.user_id),
            'repartos', (select coalesce(sum(r.monto), 0) from public.inversion_repartos r
              where r.branch_id = p_branch and r.user_id = s.user_id)) order by s.n), '[]')
          from socios s))));
end $$;

create trigger tocar_updated_at before update on public.sitio_editor_borradores
  for each row execute function privado.tocar_updated_at();

create trigger tocar_updated_at before update on public.sitio_ia_borradores
  for each row execute function privado.tocar_updated_at();

-- Only the generator and the publication move a draft on; the screens merely reopen it for new files.
create or replace function privado.rechazar_estado_de_borrador() returns trigger language plpgsql set search_path = ''
as $$ begin raise exception 'Este borrador solo lo puede avanzar el generador.'; end $$;

create trigger rechazar_estado_de_borrador before update of estado on public.sitio_ia_borradores for each row
  when (current_user = 'authenticated' and new.estado <> old.estado and new.estado <> 'subiendo')
  execute function privado.rechazar_estado_de_borrador();

-- Anybody may write down a visit. One call and one visitor are held to what a person can do, or a script would drown a
-- restaurant's figures; and one address to what its guests can, since a script may call itself somebody else each time.
create or replace function privado.limitar_visitas() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cuantas integer := (select count(*) from nuevas);
  cabeceras jsonb := nullif(current_setting('request.headers', true), '')::jsonb;
  -- On the hosted service its gate names the caller, who writes the other one himself.
  direccion text := nullif(coalesce(cabeceras ->> 'cf-connecting-ip', split_part(cabeceras ->> 'x-forwarded-for', ',', 1)), '');
begin
  if cuantas > 20
    or direccion is not null
      and not privado.contar_de_direccion('visitas de', direccion, 5000, interval '1 hour', cuantas)
    or exists (
    select from nuevas n join public.site_events e using (visitor_id)
    where e.created_at > now() - interval '1 hour'
    group by visitor_id having count(distinct e.id) > 300)
  then
    raise exception 'Demasiados eventos de una visita';
  end if;
  return null;
end $$;

create trigger limitar_visitas after insert on public.site_events referencing new table as nuevas
  for each statement when (current_user in ('anon', 'authenticated')) execute function privado.limitar_visitas();

-- The figures go back 90 days, and in five years the visits would outweigh all else that a restaurant has.
create or replace function privado.olvidar_visitas() returns void language sql set search_path = ''
as $$ delete from public.site_events e where e.created_at < now() - interval '1 year' $$;

create policy publico_lee on public.company_content for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));

create policy personal_lee on public.company_content for select to authenticated
  using (company_id = (select privado.empresa()));

create policy administracion_lee on public.company_domains for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.sitio_editor_borradores for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.sitio_versiones for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.sitio_ia_borradores for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_crea on public.sitio_ia_borradores for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and estado = 'subiendo' and (creado_por is null or creado_por = (select auth.uid())));

create policy administracion_cambia on public.sitio_ia_borradores for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

create policy visita_registra on public.site_events for insert to anon, authenticated
  with check (company_id = (select privado.empresa_publica()));

-- The draft of the caller's restaurant, which nobody else changes until the transaction ends.
create or replace function privado.tomar_borrador() returns public.sitio_editor_borradores language plpgsql set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'co_admin') then
    raise exception 'Solo la administración del restaurante puede cambiar su sitio.';
  end if;
  perform from public.companies c where c.id = privado.empresa() for no key update;
  select * into borrador from public.sitio_editor_borradores b where b.company_id = privado.empresa();
  return borrador;
end $$;

create or replace function privado.exigir_lo_visto(borrador public.sitio_editor_borradores, visto timestamptz) returns void
language plpgsql immutable set search_path = ''
as $$
begin
  if visto <> coalesce(borrador.updated_at, '-infinity') then
    raise exception 'Alguien más cambió el sitio mientras lo editabas. Ábrelo de nuevo para ver cómo quedó.'
      using hint = 'sitio_cambiado';
  end if;
end $$;

-- Null leaves no draft. Gives its new `updated_at`.
create or replace function privado.poner_borrador(empresa uuid, documento json) returns timestamptz language sql
set search_path = ''
as $$
  insert into public.sitio_editor_borradores (company_id, sitio) values (empresa, documento)
  on conflict (company_id) do update set sitio = excluded.sitio
  returning updated_at
$$;

-- Keeps a design that can be restored later: the newest 30 publications, and as many that were never one.
create or replace function privado.guardar_version(empresa uuid, documento json, origen text) returns void language sql
set search_path = ''
as $$
  insert into public.sitio_versiones (company_id, origen, sitio, created_at)
  values (empresa, origen, documento, clock_timestamp());
  delete from public.sitio_versiones v where v.id in (
    select w.id from public.sitio_versiones w
    where w.company_id = empresa and (w.origen = 'borrador') = (guardar_version.origen = 'borrador')
    order by w.created_at desc, w.id offset 30);
$$;

-- For every design that gives way to another one, whoever made it and wherever it happens: it becomes a version first,
-- unless it is one already.
create or replace function privado.apartar_sitio(empresa uuid, documento json) returns void language plpgsql set search_path = ''
as $$
begin
  if documento is not null and not exists (
    select from public.sitio_versiones v where v.company_id = empresa and v.sitio::jsonb = documento::jsonb)
  then
    perform privado.guardar_version(empresa, documento, 'borrador');
  end if;
end $$;

-- Shows a design to the public and keeps it as a version.
create or replace function privado.publicar_sitio(empresa uuid, documento json, origen text) returns void language plpgsql
set search_path = ''
as $$
begin
  insert into public.company_content as c (company_id, content)
  values (empresa, privado.contenido_con_sitio('{}', documento))
  on conflict (company_id) do update set content = privado.contenido_con_sitio(c.content, documento);
  perform privado.guardar_version(empresa, documento, origen);
  perform privado.poner_borrador(empresa, null);
end $$;

create or replace function privado.exigir_sitio(documento json) returns void language plpgsql immutable set search_path = ''
as $$
begin
  if json_typeof(documento -> 'secciones') is distinct from 'array'
    or json_typeof(documento -> 'tema') is distinct from 'object'
  then
    raise exception 'El diseño del sitio no se pudo leer.';
  end if;
end $$;

create or replace function public.sitio_editor_guardar(p_sitio json, p_visto timestamptz default null) returns timestamptz
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
begin
  perform privado.exigir_sitio(p_sitio);
  if borrador.sitio::text = p_sitio::text then
    return borrador.updated_at;
  end if;
  perform privado.exigir_lo_visto(borrador, p_visto);
  return privado.poner_borrador(privado.empresa(), p_sitio);
end $$;

create or replace function public.sitio_editor_publicar(p_sitio json, p_visto timestamptz default null) returns json
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
  publicado json := (select c.content -> 'sitio' from public.company_content c where c.company_id = privado.empresa());
begin
  perform privado.exigir_sitio(p_sitio);
  if borrador.sitio is null and publicado::text = p_sitio::text then
    return publicado;
  end if;
  perform privado.exigir_lo_visto(borrador, p_visto);
  perform privado.publicar_sitio(privado.empresa(), p_sitio, 'editor');
  return p_sitio;
end $$;

create or replace function public.sitio_editor_descartar(p_visto timestamptz default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
begin
  if borrador.sitio is not null then
    perform privado.exigir_lo_visto(borrador, p_visto);
    perform privado.apartar_sitio(privado.empresa(), borrador.sitio);
    perform privado.poner_borrador(privado.empresa(), null);
  end if;
end $$;

-- Makes a version the draft; the public goes on seeing what is published.
create or replace function public.sitio_editor_restaurar(p_version uuid, p_visto timestamptz default null) returns json
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
  version json := (
    select v.sitio from public.sitio_versiones v where v.id = p_version and v.company_id = privado.empresa());
begin
  if version is null then
    raise exception 'Esa versión ya no existe.';
  end if;
  if borrador.sitio::text is distinct from version::text then
    perform privado.exigir_lo_visto(borrador, p_visto);
    perform privado.apartar_sitio(privado.empresa(), borrador.sitio);
    perform privado.poner_borrador(privado.empresa(), version);
  end if;
  return version;
end $$;

-- For designs that a screen holds and is about to let go of, such as the one of two that its person does not go on with.
create or replace function public.sitio_editor_apartar(p_sitio json) returns void language plpgsql security definer
set search_path = ''
as $$
begin
  perform privado.tomar_borrador();
  perform privado.exigir_sitio(p_sitio);
  perform privado.apartar_sitio(privado.empresa(), p_sitio);
end $$;

-- Other files end the run over the earlier ones.
create or replace function privado.olvidar_generacion() returns trigger language plpgsql set search_path = ''
as $$ begin new.etapas := null; new.error := null; return new; end $$;

create trigger olvidar_generacion before update of estado on public.sitio_ia_borradores for each row
  when (new.estado = 'subiendo') execute function privado.olvidar_generacion();

create or replace function privado.limite_sitio_ia(que text) returns integer language sql immutable set search_path = ''
as $$ select case que when 'completa' then 10 else 40 end $$;

-- Finished ones of this month, by the restaurant's calendar.
create or replace function privado.usos_sitio_ia(empresa uuid, que text) returns integer language sql stable set search_path = ''
as $$
  select count(*)::integer from public.sitio_ia_uso u
  where u.company_id = empresa and u.tipo = que
    and u.created_at >= date_trunc('month', privado.hoy(empresa)::timestamp) at time zone privado.zona(empresa, null)
$$;

create or replace function public.sitio_ia_cuota() returns json language plpgsql stable security definer set search_path = ''
as $$
declare
  completas integer;
  secciones integer;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  completas := privado.usos_sitio_ia(privado.empresa(), 'completa');
  secciones := privado.usos_sitio_ia(privado.empresa(), 'seccion');
  return json_build_object(
    'usadas_mes', completas, 'limite_mes', privado.limite_sitio_ia('completa'),
    'disponible', completas < privado.limite_sitio_ia('completa'),
    'secciones_usadas', secciones, 'secciones_limite', privado.limite_sitio_ia('seccion'),
    'secciones_disponible', secciones < privado.limite_sitio_ia('seccion'));
end $$;

create or replace function privado.tomar_borrador_ia(borrador uuid) returns public.sitio_ia_borradores language plpgsql
set search_path = ''
as $$
declare
  fila public.sitio_ia_borradores;
begin
  -- The restaurant first: two runs that begin at once must not share the month's last one.
  perform from public.companies c
  where c.id = (select b.company_id from public.sitio_ia_borradores b where b.id = borrador) for no key update;
  select * into fila from public.sitio_ia_borradores b where b.id = borrador for update;
  if fila.id is null then
    raise exception 'Ese borrador ya no existe.';
  end if;
  return fila;
end $$;

-- False when a run of this draft is going on.
create or replace function public.sitio_ia_iniciar(p_borrador uuid, p_etapas jsonb) returns boolean language plpgsql
security definer set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  en_curso integer := (
    select count(*) from public.sitio_ia_borradores b
    where b.company_id = borrador.company_id and b.id <> p_borrador and b.estado = 'generando'
      and b.updated_at > now() - interval '15 minutes');
begin
  if borrador.estado = 'generando' and borrador.etapas is not null then
    return false;
  end if;
  if privado.usos_sitio_ia(borrador.company_id, 'completa') + en_curso >= privado.limite_sitio_ia('completa') then
    raise exception 'Ya usaste las generaciones de este mes. Se renuevan el día 1.';
  end if;
  -- A run that never ends counts for no month, but reading its photos takes a whole core.
  if not privado.contar_intento('sitios de ' || borrador.company_id, 40, interval '1 day') then
    raise exception 'Son demasiados intentos por hoy. Vuelve a probar mañana.';
  end if;
  delete from privado.sitio_ia_hallazgos h where h.borrador_id = p_borrador;
  update public.sitio_ia_borradores b set estado = 'generando', etapas = p_etapas, error = null, visto = (
    select json_build_object('textos', c.content, 'sitio', c.content -> 'sitio') from public.company_content c
    where c.company_id = borrador.company_id)
  where b.id = p_borrador;
  return true;
end $$;

-- Where a stage stands in the plan: "redactar", or "menu:2".
create or replace function privado.lugar_de_etapa(etapa text) returns text[] language sql immutable set search_path = ''
as $$
  select case when etapa like 'menu:%' then array['menu', 'partes', split_part(etapa, ':', 2)] else array[etapa] end
$$;

-- Takes a stage and gives the moment by which the attempt is known, for the last one with what the others have found.
-- Null when there is nothing to do, because it is done or somebody is at it.
create or replace function public.sitio_ia_tomar_etapa(p_borrador uuid, p_etapa text) returns json language plpgsql
security definer set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  lugar text[] := privado.lugar_de_etapa(p_etapa);
  etapa jsonb := borrador.etapas #> lugar;
  intento text := to_char(clock_timestamp() at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"');
begin
  if etapa ->> 'estado' is null then
    raise exception 'Este sitio ya no se está generando. Vuelve a empezar.';
  end if;
  -- The screens give a stage up after three minutes and offer another try, which must not find it taken.
  if etapa ->> 'estado' = 'listo'
    or etapa ->> 'estado' = 'generando' and (etapa ->> 'inicio')::timestamptz > now() - interval '170 seconds'
  then
    return null;
  end if;
  if p_etapa = 'redactar' and jsonb_path_exists(borrador.etapas,
    '$ ? (@.analizar.estado != "listo" || @.menu.partes[*].estado != "listo")')
  then
    raise exception 'Todavía falta leer una parte de tus archivos.';
  end if;
  update public.sitio_ia_borradores b set
    estado = 'generando',
    error = null,
    etapas = jsonb_set(b.etapas, lugar, etapa || jsonb_build_object('estado', 'generando', 'inicio', intento,
      'fin', null, 'error', null, 'intentos', (etapa ->> 'intentos')::integer + 1))
  where b.id = p_borrador;
  return json_build_object('intento', intento, 'intentos', (etapa ->> 'intentos')::integer + 1, 'hallazgos', (
    select coalesce(json_object_agg(h.clave, h.datos), '{}') from privado.sitio_ia_hallazgos h
    where h.borrador_id = p_borrador and p_etapa = 'redactar'));
end $$;

-- Brings what a stage has found, or why it failed; only the last one's failure is the run's. After a `p_pasajero` one the
-- stage waits for another try, three times at most, and true is the answer.
create or replace function public.sitio_ia_terminar_etapa(p_borrador uuid, p_etapa text, p_intento text, p_datos json default null,
  p_error text default null, p_pasajero boolean default false) returns boolean language plpgsql security definer
set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  lugar text[] := privado.lugar_de_etapa(p_etapa);
  etapa jsonb := borrador.etapas #> lugar;
  nuevo text := case
    when p_error is null then 'listo'
    when p_pasajero and (etapa ->> 'intentos')::integer % 3 <> 0 then 'pendiente'
    else 'error' end;
  final boolean := p_etapa = 'redactar' and nuevo <> 'pendiente';
begin
  if etapa ->> 'estado' is distinct from 'generando' or etapa ->> 'inicio' is distinct from p_intento then
    return false;
  end if;
  update public.sitio_ia_borradores b set
    etapas = jsonb_set(b.etapas, lugar, etapa || jsonb_build_object('estado', nuevo,
      'error', case nuevo when 'error' then p_error end,
      'fin', to_char(clock_timestamp() at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"'))),
    estado = case when final then nuevo else b.estado end,
    error = case when final then p_error else b.error end,
    resultado = case when final and nuevo = 'listo' then p_datos else b.resultado end
  where b.id = p_borrador;
  if nuevo = 'listo' and final then
    insert into public.sitio_ia_uso (company_id, tipo, borrador_id) values (borrador.company_id, 'completa', p_borrador);
    delete from privado.sitio_ia_hallazgos h where h.borrador_id = p_borrador;
  elsif nuevo = 'listo' then
    insert into privado.sitio_ia_hallazgos (borrador_id, clave, datos) values (p_borrador, p_etapa, p_datos)
    on conflict (borrador_id, clave) do update set datos = excluded.datos;
  end if;
  return nuevo = 'pendiente';
end $$;

-- Counts a section that is about to be written anew; `sitio_ia_devolver_seccion` takes it back when that fails.
create or replace function public.sitio_ia_apartar_seccion(p_borrador uuid) returns uuid language plpgsql security definer
set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  uso uuid;
begin
  if privado.usos_sitio_ia(borrador.company_id, 'seccion') >= privado.limite_sitio_ia('seccion') then
    raise exception 'Ya usaste las regeneraciones de sección de este mes.';
  end if;
  insert into public.sitio_ia_uso (company_id, tipo, borrador_id) values (borrador.company_id, 'seccion', p_borrador)
  returning id into uso;
  return uso;
end $$;

create or replace function public.sitio_ia_devolver_seccion(p_uso uuid) returns void language sql security definer
set search_path = ''
as $$ delete from public.sitio_ia_uso u where u.id = p_uso and u.tipo = 'seccion' $$;

-- Texts with others laid over them. Of those in parts, such as the one for search engines, a part that is not named stays.
create or replace function privado.fundir_textos(guardados json, nuevos json) returns json language sql immutable
set search_path = ''
as $$
  select coalesce(json_object_agg(t.key, t.value order by t.orden), '{}') from (
    select g.key, g.orden, case
      when n.value is null then g.value
      when json_typeof(n.value) = 'object' and json_typeof(g.value) = 'object' then (g.value::jsonb || n.value::jsonb)::json
      else n.value end as value
    from json_each(guardados) with ordinality g (key, value, orden) left join json_each(nuevos) n on n.key = g.key
    union all
    select n.key, 1000 + n.orden, n.value from json_each(nuevos) with ordinality n (key, value, orden)
    where guardados -> n.key is null
  ) t
$$;

-- The texts of a draft that are to be published. What somebody has written elsewhere since the draft saw it (`vistos`) stays
-- where the draft still says what it proposed; where both were changed the draft's own text holds, and `pisados` names it.
create or replace function privado.textos_por_publicar(guardados jsonb, vistos jsonb, propuestos jsonb, nuevos jsonb,
  out textos json, out pisados text[]) language sql immutable set search_path = ''
as $$
  with lugares as (
    select t.key as clave, array[t.key, c.key] as lugar from jsonb_each(nuevos) t, jsonb_each(
      case jsonb_typeof(t.value) when 'object' then t.value else '{}' end) c
    union all
    select t.key, array[t.key] from jsonb_each(nuevos) t where jsonb_typeof(t.value) <> 'object'
  ), campos as (
    select clave, lugar, nuevos #> lugar as nuevo,
      coalesce(guardados #> lugar, '""') not in ('""', '[]') as hay,
      -- Nothing and an empty text are the same.
      coalesce(nullif(guardados #> lugar, '[]'), '""') <> coalesce(nullif(vistos #> lugar, '[]'), '""') as ajeno,
      nuevos #> lugar is distinct from propuestos #> lugar as propio,
      nuevos #> lugar is distinct from guardados #> lugar as distinto
    from lugares
  ), partes as (
    select clave, case when max(cardinality(lugar)) = 2 then jsonb_object_agg(lugar[cardinality(lugar)], nuevo)
      else (array_agg(nuevo))[1] end as valor
    from campos where propio or not ajeno group by clave
  )
  select (select coalesce(json_object_agg(clave, valor), '{}') from partes),
    (select coalesce(array_agg(distinct case clave
      when 'about' then 'Textos de «Nosotros»' when 'faq' then 'Preguntas frecuentes'
      when 'seo' then 'Textos para Google' else 'Encabezado' end), '{}')
      from campos where propio and ajeno and hay and distinto)
$$;

-- Shows the site of a draft to the public, with its texts and marks. Asked again for the same, it agrees. What others have
-- done since the draft saw the site is named in a refusal first; with `p_encima` the draft takes its place.
create or replace function public.sitio_ia_publicar(p_borrador uuid, p_publicacion json, p_encima boolean default false)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  editor public.sitio_editor_borradores := privado.tomar_borrador();
  empresa uuid := privado.empresa();
  borrador public.sitio_ia_borradores;
  sitio json := json_build_object('version', 1, 'tema', p_publicacion -> 'tema', 'secciones', p_publicacion -> 'secciones');
  contenido json := (select c.content from public.company_content c where c.company_id = empresa);
  marca jsonb := p_publicacion -> 'marca';
  nuevos jsonb;
  visto json;
  textos json;
  ajenos text[];
begin
  select * into borrador from public.sitio_ia_borradores b where b.id = p_borrador and b.company_id = empresa for update;
  if borrador.id is null then
    raise exception 'Ese borrador ya no existe.';
  end if;
  perform privado.exigir_sitio(sitio);
  if json_typeof(p_publicacion -> 'contenido') is distinct from 'object' or jsonb_typeof(marca) is distinct from 'object' then
    raise exception 'El diseño del sitio no se pudo leer.';
  end if;
  select coalesce(jsonb_object_agg(t.key, t.value), '{}') into nuevos
  from json_each(p_publicacion -> 'contenido') t where t.key in ('hero', 'about', 'faq', 'seo');
  -- A run in a restaurant that had no site yet has seen nothing.
  visto = coalesce(borrador.visto, '{}');
  select t.textos, t.pisados into textos, ajenos from privado.textos_por_publicar(contenido::jsonb, (visto -> 'textos')::jsonb,
    case when visto -> 'marca' is null then borrador.resultado -> 'contenido' else visto -> 'textos' end::jsonb, nuevos) t;

  if (contenido -> 'sitio')::text is distinct from sitio::text then
    if (contenido -> 'sitio')::text <> coalesce((visto -> 'sitio')::text, '') then
      ajenos = array_prepend('El diseño que está publicado', ajenos);
    end if;
    if editor.sitio is not null and editor.sitio::text is distinct from (contenido -> 'sitio')::text then
      ajenos = array_prepend('Lo que está sin publicar en el editor', ajenos);
    end if;
  end if;
  if cardinality(ajenos) > 0 and not p_encima then
    raise exception 'Alguien cambió tu sitio después de esta propuesta.'
      using hint = 'sitio_cambiado', detail = array_to_string(ajenos, E'\n');
  end if;

  if borrador.estado <> 'publicado' or (contenido -> 'sitio')::text is distinct from sitio::text then
    perform privado.apartar_sitio(empresa, editor.sitio);
    perform privado.publicar_sitio(empresa, sitio, 'ia');
  end if;
  update public.company_content c set content = privado.contenido_con_sitio(privado.fundir_textos(
    privado.contenido_con_sitio(c.content, null), textos), c.content -> 'sitio')
  where c.company_id = empresa;
  -- Marks that this draft has published before may have been changed in the settings since.
  perform public.update_company_profile(p_branding => (
    select coalesce(jsonb_object_agg(m.key, m.value), '{}') from jsonb_each(marca) m
    where m.value is distinct from (visto -> 'marca' -> m.key)::jsonb));
  update public.sitio_ia_borradores b set estado = 'publicado', error = null,
    visto = json_build_object('textos', nuevos, 'sitio', sitio, 'marca', marca)
  where b.id = p_borrador;
end $$;

-- What a branch needs to sell the same evening. The till asks for a table before it sends an order to the kitchen, and the
-- kitchen's screen for a PIN. Dishes of no area in particular show in this one.
create or replace function privado.equipar_sucursal(sucursal uuid) returns void language sql set search_path = ''
as $$
  insert into public.restaurant_tables (branch_id, table_number) select sucursal, n from generate_series(1, 8) n;
  insert into public.work_areas (branch_id, name, pin_code) values (sucursal, 'Cocina',
    lpad((('x' || encode(extensions.gen_random_bytes(4), 'hex'))::bit(32)::bigint % 10000)::text, 4, '0'));
$$;

create or replace function privado.equipar_la_nueva() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.equipar_sucursal(new.id);
  return null;
end $$;

create trigger equipar_la_nueva after insert on public.branches
  for each row when (current_user = 'authenticated') execute function privado.equipar_la_nueva();

-- A restaurant's only branch need not say which card terminals are its own. When a second one opens this is written down for
-- it, or their fees would leave its books, those of past months too. What was charged before it sold here may have been
-- charged where the new one stands.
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
      -- The service tells charges a day later.
      terminales_hasta = b.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}') from unnest(new.mp_terminales) t
        where exists (select from public.mp_cobros c
          where c.company_id = new.company_id and c.terminal = t and c.fecha > unica.desde))
    where b.id = unica.id;
  end if;
  return null;
end $$;

create trigger decir_lo_de_la_unica after insert on public.branches
  for each row execute function privado.decir_lo_de_la_unica();

-- Until a branch has a page, the site leads guests to the restaurant's address, where its first branch is. The first page would
-- pass for the whole list. One that somebody has switched off stays so, and so does a kitchen to which no guest comes.
create or replace function privado.abrir_la_pagina_de_la_primera() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.branches b set pagina = '{}'
  from privado.business_settings a
  where b.id = (select p.id from public.branches p where p.company_id = new.company_id order by p.created_at, p.id limit 1)
    and b.id <> new.id and b.pagina is null and b.pagina_apagada is null and b.is_active and b.address <> ''
    and a.branch_id = b.id and a.pickup_enabled
    and not exists (select from public.branches o
      where o.company_id = new.company_id and o.id <> new.id and o.pagina is not null);
  return null;
end $$;

create trigger abrir_la_pagina_de_la_primera after insert on public.branches
  for each row when (new.pagina is not null) execute function privado.abrir_la_pagina_de_la_primera();

create trigger abrir_la_pagina_al_encender after update of pagina on public.branches
  for each row when (old.pagina is null and new.pagina is not null) execute function privado.abrir_la_pagina_de_la_primera();

-- A terminal stands in one branch: written down in two, its fees would lower the profit of both. What it charged stays where
-- it stood, as when somebody takes it out there by hand.
create or replace function privado.terminal_en_una() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.mp_cobros c set branch_id = b.id
  from public.branches b
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales
    and c.company_id = new.company_id and c.branch_id is null
    and c.terminal = any (b.mp_terminales) and c.terminal = any (new.mp_terminales)
    and b.terminales_desde ->> c.terminal is distinct from privado.hoy(b.company_id, b.id)::text;
  update public.branches b
  set mp_terminales = array(select unnest(b.mp_terminales) except select unnest(new.mp_terminales)),
    terminales_desde = b.terminales_desde - new.mp_terminales,
    terminales_hasta = b.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}') from unnest(b.mp_terminales) t
      where t = any (new.mp_terminales)
        and b.terminales_desde ->> t is distinct from privado.hoy(b.company_id, b.id)::text)
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales;
  return null;
end $$;

create trigger terminal_en_una after insert or update of mp_terminales on public.branches
  for each row when (new.mp_terminales <> '{}') execute function privado.terminal_en_una();

-- The serial numbers of the card terminals, by which charges find their branch.
create or replace function public.sucursales_terminales_mp() returns table (id uuid, mp_terminales text[])
language sql stable security definer set search_path = ''
as $$
  select b.id, b.mp_terminales from public.branches b
  where b.id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin')
$$;

-- What a card terminal charged stays with the branch in which it stood, also when it moves: months that are over keep their
-- fees. A slip that is mended on the same day was never true.
create or replace function privado.anotar_terminales() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy text := privado.hoy(new.company_id, new.id);
begin
  update public.mp_cobros c set branch_id = old.id
  where c.company_id = old.company_id and c.branch_id is null
    and c.terminal = any (old.mp_terminales) and c.terminal <> all (new.mp_terminales)
    and old.terminales_desde ->> c.terminal is distinct from hoy;
  new.terminales_desde = (select coalesce(jsonb_object_agg(t, coalesce(old.terminales_desde ->> t, hoy)), '{}')
    from unnest(new.mp_terminales) t where old.terminales_desde ? t or t <> all (old.mp_terminales));
  new.terminales_hasta = old.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}')
    from unnest(old.mp_terminales) t where t <> all (new.mp_terminales) and old.terminales_desde ->> t is distinct from hoy);
  return new;
end $$;

create trigger anotar_terminales before update of mp_terminales, terminales_desde, terminales_hasta on public.branches
  for each row when (current_user = 'authenticated') execute function privado.anotar_terminales();

-- The service tells charges a day later: by then the terminal may have moved.
create or replace function privado.situar_cobro() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.branch_id = (select b.id from public.branches b
    where b.company_id = new.company_id and new.fecha < (b.terminales_hasta ->> new.terminal)::timestamptz
    order by (b.terminales_hasta ->> new.terminal)::timestamptz limit 1);
  return new;
end $$;

create trigger situar_cobro before insert on public.mp_cobros
  for each row when (new.terminal is not null and new.branch_id is null) execute function privado.situar_cobro();

-- Each branch brings settings, an account and a kitchen with it, and one request may hold thousands.
create or replace function privado.limitar_sucursales() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if 300 <= (select count(*) from public.branches b where b.company_id = new.company_id) then
    raise exception 'Ya tienes 300 sucursales. Elimina las que no uses.';
  end if;
  return new;
end $$;

create trigger limitar_sucursales before insert on public.branches
  for each row when (current_user = 'authenticated') execute function privado.limitar_sucursales();

-- A page that is switched off keeps its texts for when it comes back: some stand in no field.
create or replace function privado.guardar_pagina_apagada() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.pagina_apagada = case when new.pagina is null then coalesce(old.pagina, old.pagina_apagada) end;
  return new;
end $$;

create trigger guardar_pagina_apagada before update of pagina on public.branches
  for each row execute function privado.guardar_pagina_apagada();

-- What was changed of a branch's public page; null takes a text away. Whether there is one stands in the row itself.
create or replace function public.cambiar_pagina_de_sucursal(p_branch uuid, p_textos jsonb) returns void language plpgsql
set search_path = ''
as $$
begin
  update public.branches b set pagina = jsonb_strip_nulls(privado.fundir(b.pagina, p_textos))
  where b.id = p_branch and b.pagina is not null;
  if not found then
    raise exception 'Esta sucursal ya no tiene página en el sitio. Ciérrala y ábrela de nuevo.';
  end if;
end $$;

-- What a branch that closes leaves behind: open drawers and accounts, guests who have ordered from outside and would wait for
-- nothing, food that the warehouse has sent, people who work nowhere else, and whether the site has no other branch that takes orders.
create or replace function public.lo_que_deja_sucursal(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  abiertos record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select count(*) filter (where not espera and not paid_online) as cuentas,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and paid_online), '[]') as pagados,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and not paid_online), '[]') as por_pagar
  into abiertos from (
    select o.id, o.created_at, o.paid_online, jsonb_build_object('id', o.id, 'numero', o.order_number, 'nombre', o.customer_name,
        'telefono', o.customer_phone, 'total', o.total - o.discount_amount) as pedido,
      -- Whom a driver is on the way to gets his dinner, and that of last week has been eaten, though the till never closed it.
      (o.paid_online or o.source = 'web' or o.is_call_center) and o.created_at > now() - interval '1 day'
        and not privado.ya_salio(o.id) as espera
    from public.orders o where o.branch_id = p_branch and o.status in ('pendiente', 'preparando', 'preparado')) p;
  return jsonb_build_object(
    'cajas', (select count(*) from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open'),
    'envios', (select count(*) from public.traspasos t where t.branch_id = p_branch and t.estado = 'enviado'),
    'cuentas', abiertos.cuentas, 'pagados', abiertos.pagados, 'por_pagar', abiertos.por_pagar,
    'sin_sucursal', (select count(*) from public.user_branches u join public.user_roles r using (user_id)
      where u.branch_id = p_branch and r.company_id = privado.empresa() and r.role not in ('admin', 'co_admin', 'inversionista', 'call_center')
        and privado.puede_entrar(u.user_id) and not exists (select from public.user_branches o join public.branches b on b.id = o.branch_id
          where o.user_id = u.user_id and b.id <> p_branch and b.is_active)),
    'sitio_sin_pedidos', exists (select from privado.business_settings a where a.branch_id = p_branch and a.web_enabled)
      and not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
        where b.company_id = privado.empresa() and b.id <> p_branch and b.is_active and a.web_enabled));
end $$;

-- Takes away a branch in which nothing has happened, with its settings. What counts as history refers to its branch
-- without going along with it; these tables do go along, and are asked for here.
create or replace function public.eliminar_sucursal(p_branch uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not (privado.tiene_rol('admin', 'co_admin') and p_branch = any (privado.sucursales())) then
    raise exception 'No tienes permiso para eliminar esta sucursal';
  end if;
  -- Waits for whoever is writing the first order there, and keeps others from it.
  perform from public.branches b where b.id = p_branch for update;
  if exists (select from public.checklist_task_completions c where c.branch_id = p_branch)
    or exists (select from public.repair_tickets t where t.branch_id = p_branch)
    or exists (select from public.conflictos_sync c where c.branch_id = p_branch)
  then
    raise foreign_key_violation;
  end if;
  -- An alert that was set for an ingredient that the branch never had.
  delete from public.branch_stock s where s.branch_id = p_branch and s.current_stock = 0;
  delete from public.branches b where b.id = p_branch;
exception when foreign_key_violation then
  raise exception 'Esta sucursal tiene historial (pedidos, cortes, gastos, nómina, inventario o asistencia). Desactívala en su lugar.';
end $$;

-- What a branch gave away, threw away and missed on one of its days.
create or replace function public.control_del_dia(p_company uuid, p_fecha date, p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  dia record;
  sin_venta record;
  cortes record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_company is distinct from privado.empresa() then
    raise exception 'No tienes permiso para esto';
  end if;
  select * into dia from privado.periodo(array[p_branch], p_fecha, p_fecha);
  select coalesce(sum(v.platillos) filter (where v.clase = 'anulado'), 0) as platillos,
    coalesce(sum(v.monto) filter (where v.clase = 'anulado'), 0) as monto,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia'), 0) as cortesias into sin_venta
  from privado.sin_venta v where v.branch_id = p_branch and v.dia = p_fecha;
  select count(*) as cuantos, coalesce(sum(s.discrepancy), 0) as diferencia into cortes
  from public.cash_register_sessions s
  where s.branch_id = p_branch and s.closed_at >= dia.abre and s.closed_at < dia.cierra + interval '1 day'
    -- By the evening that it ended: a moment later the branch's day may be the next one.
    and privado.jornada(p_branch, s.closed_at - interval '1 millisecond') = p_fecha;
  return jsonb_build_object(
    'anulados', sin_venta.platillos, 'anulados_monto', sin_venta.monto,
    'cortesias_caja_monto', sin_venta.cortesias,
    'consumo', (
      select coalesce(jsonb_object_agg(c.kind, jsonb_build_object('valor', c.valor)), '{}') from (
        select i.kind, sum(i.quantity * i.unit_price) as valor from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha = p_fecha group by i.kind) c),
    'cierres', cortes.cuantos, 'caja_diferencia', cortes.diferencia,
    -- A cancelled order is on no other screen, and neither is whose hand a discount was. The evening before counts too: what was
    -- given away once the owner slept would be read by nobody.
    'actos', (
      select coalesce(jsonb_agg(jsonb_build_object('clase', a.clase, 'cuando', a.cuando, 'platillos', a.platillos,
        'monto', a.monto, 'motivo', a.motivo, 'quien', p.full_name) order by a.cuando desc, a.monto desc), '[]')
      from (
        select v.clase, v.cuando, v.platillos, v.monto, v.motivo, v.quien from privado.sin_venta v
        where v.branch_id = p_branch and v.dia between p_fecha - 1 and p_fecha
        union all
        select i.kind, i.created_at, i.quantity, i.quantity * i.unit_price,
          'Cortesía: ' || concat_ws(' · ', i.product_name, i.reason), i.registrado_por
        from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha between p_fecha - 1 and p_fecha and i.kind = 'cortesia') a
      left join public.profiles p on p.user_id = a.quien));
end $$;

-- Who bought in a period, what discounts were given for, and who could not be served. A customer is new who had not
-- bought anywhere in the restaurant before the period began. `clientes_antes` bought in as many days before it.
create or replace function public.clientela_periodo(p_branches uuid[], p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa);
  -- The restaurant's own period, for what belongs to no branch.
  abre timestamptz := p_desde::timestamp at time zone zona;
  cierra timestamptz := (p_hasta + 1)::timestamp at time zone zona;
  figuras jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  perform privado.exigir(s.id, 'admin', 'co_admin') from unnest(p_branches) s (id);
  with pedidos as materialized (
    select o.customer_id, o.source, o.discount_reason as motivo, o.discount_amount as descuento,
      o.total - o.discount_amount as venta, p.abre
    from privado.periodo(p_branches, p_desde, p_hasta) p
    join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
    where o.status = 'pagado'
  ),
  clientes as (select o.customer_id, min(o.abre) as abre from pedidos o where o.customer_id is not null group by 1)
  select jsonb_build_object(
    'clientes', (select count(*) from clientes),
    'nuevos', (select count(*) from clientes c where not exists (
      select from public.orders a
      where a.customer_id = c.customer_id and a.created_at < c.abre and a.status = 'pagado')),
    'identificados', count(o.customer_id),
    'pedidos_caja', count(*) filter (where o.source is distinct from 'web'),
    'identificados_caja', count(o.customer_id) filter (where o.source is distinct from 'web'),
    'descuentos', (
      select coalesce(jsonb_agg(d), '[]') from (
        select o.motivo, sum(o.venta) as venta, array_agg(o.descuento order by o.descuento desc) as montos
        from pedidos o where o.motivo <> '' and o.descuento > 0 group by o.motivo order by 2 desc, 1) d),
    -- Promotions of the menu, which stand in the lines. Each counts once in an order, and gave what the menu asks today for its
    -- dishes beyond what they cost.
    'promociones', (
      select coalesce(jsonb_agg(d), '[]') from (
        select l.nombre, count(*) as pedidos, sum(l.descuento) as descuento, sum(l.venta) as venta
        from (
          select m.name as nombre, o.total - o.discount_amount as venta,
            greatest(sum(coalesce(q.price, t.price, i.unit_price) * i.quantity - i.subtotal), 0) as descuento
          from privado.periodo(p_branches, p_desde, p_hasta) p
          -- Rounds may be ordered after the period's last midnight.
          join public.order_items i on i.branch_id = p.branch_id and i.promo_id is not null and i.created_at >= p.abre
            and i.created_at < p.cierra + interval '1 day'
          join public.orders o on o.id = i.order_id and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
          join public.promotions m on m.id = i.promo_id
          left join public.products t on t.id = i.product_id
          left join public.product_proteins q on q.id = i.protein_id
          where o.discount_reason is distinct from m.name
          group by m.id, o.id
        ) l group by l.nombre order by 4 desc, 1) d))
  into figuras from pedidos o;
  return figuras || jsonb_build_object(
    'clientes_antes', (
      select count(distinct o.customer_id)
      from privado.periodo(p_branches, p_desde - (p_hasta - p_desde + 1), p_desde - 1) p
      join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
      where o.status = 'pagado'),
    'sin_cobertura', (
      select count(*) from public.coverage_misses f
      where f.company_id = empresa and f.created_at >= abre and f.created_at < cierra)) || (
    select jsonb_build_object('calificaciones', count(*), 'calificacion', avg(f.rating))
    from public.order_feedback f join public.orders o on o.id = f.order_id
    where f.company_id = empresa and f.responded_at >= abre and f.responded_at < cierra and f.rating is not null
      and o.branch_id = any (p_branches));
end $$;

-- How far the visits of the last days got on the site; today is the last of them. What they brought in is told by the
-- orders: anybody may write down a visit, with any amount.
create or replace function public.site_funnel(p_days integer) returns jsonb language plpgsql stable security definer
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  hoy date := privado.hoy(empresa);
  desde date := hoy - least(greatest(p_days, 1), 90) + 1;
  abre timestamptz := desde::timestamp at time zone privado.zona(empresa);
  embudo jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  with visitas as materialized (
    select e.session_id, min(e.visitor_id) as visitante,
      coalesce(max(e.utm_source), max(e.referrer), 'Directo') as origen,
      coalesce(case max(e.device) when 'movil' then 'móvil' else max(e.device) end, 'otro') as dispositivo,
      bool_or(e.event = 'page_view') as vio, bool_or(e.event = 'view_item') as platillo,
      bool_or(e.event = 'add_to_cart') as agrego, bool_or(e.event = 'begin_checkout') as checkout,
      bool_or(e.event = 'purchase') as compro
    from public.site_events e where e.company_id = empresa and e.created_at >= abre group by 1
  )
  select jsonb_build_object(
    'sesiones', count(*) filter (where v.vio), 'vieron_platillo', count(*) filter (where v.platillo),
    'agregaron', count(*) filter (where v.agrego), 'checkout', count(*) filter (where v.checkout),
    'compraron', count(*) filter (where v.compro), 'visitantes', count(distinct v.visitante),
    'por_origen', (
      select coalesce(jsonb_agg(g), '[]') from (
        select v.origen, count(*) as sesiones, count(*) filter (where v.compro) as compras
        from visitas v where v.vio group by 1 order by 2 desc, 1 limit 8) g),
    'por_dispositivo', (
      select coalesce(jsonb_agg(g), '[]') from (
        select v.dispositivo, count(*) as sesiones, count(*) filter (where v.compro) as compras
        from visitas v where v.vio group by 1 order by 2 desc, 1) g))
  into embudo from visitas v;
  return embudo || jsonb_build_object(
    'venta', (
      select coalesce(sum(o.total - o.discount_amount), 0)
      from privado.periodo(array(select b.id from public.branches b where b.company_id = empresa), desde, hoy) p
      join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre
      where o.source = 'web' and o.status = 'pagado'),
    'platillos', (
      select coalesce(jsonb_agg(g), '[]') from (
        select p.name as platillo, count(*) filter (where e.event = 'view_item') as vistas,
          count(*) filter (where e.event = 'add_to_cart') as agregados
        from public.site_events e join public.products p on p.id = e.product_id and p.company_id = empresa
        where e.company_id = empresa and e.created_at >= abre and e.event in ('view_item', 'add_to_cart')
        group by p.id having count(*) filter (where e.event = 'view_item') > 0 order by 2 desc, 1 limit 8) g));
end $$;

-- The restaurant for which the caller may ask the provider of artificial intelligence.
create or replace function public.ia_permitir() returns uuid language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return privado.empresa();
end $$;

-- Whether the restaurant may ask it once more today: each answer costs the platform money. Null when the new restaurants
-- have asked as much as all of them together may. For the edge functions.
create or replace function public.contar_pregunta_ia(p_company uuid, p_maximo integer) returns boolean language sql
security definer set search_path = ''
as $$
  select case
    when not privado.contar_intento('ia ' || p_company, p_maximo, interval '1 day') then false
    when privado.cabe_de_nueva('ia', p_company, 20, 5000) then true end
$$;

-- What the site offers to whoever signs up.
create or replace function public.telefono_oferta(p_company uuid) returns jsonb language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object('activo', privado.verifica_telefonos(p_company), 'cupon', (
    select jsonb_build_object('codigo', c.codigo, 'porcentaje', c.porcentaje) from public.cupones c
    where c.company_id = p_company and c.es_bienvenida and c.activo order by c.created_at desc, c.codigo limit 1))
$$;

-- A new code for a number, or how many seconds to wait for one. Without `codigo` the last one was sent a moment ago. Refusals are answered and not raised: that would take back
-- the counts.
create or replace function public.telefono_nuevo_codigo(p_company uuid, p_telefono text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pausa constant integer := 60;
  celular text := privado.telefono_nacional(p_company, p_telefono);
  codigo text := lpad(((('x' || encode(extensions.gen_random_bytes(6), 'hex'))::bit(48)::bigint) % 1000000)::text, 6, '0');
  espera integer;
  sirve boolean;
  falta text;
begin
  if not privado.verifica_telefonos(p_company) then
    return jsonb_build_object('ok', false, 'error', 'El restaurante no manda códigos por SMS');
  end if;
  if not privado.es_telefono(p_company, celular) then
    return jsonb_build_object('ok', false,
      'error', format('Escribe tu WhatsApp a %s dígitos.', privado.largo_telefono(p_company)));
  end if;
  perform privado.apartar_telefono(p_company, celular);
  select ceil(extract(epoch from v.enviado_at - now()) + pausa), v.intentos < 5 into espera, sirve
  from public.verificaciones_telefono v where v.company_id = p_company and v.telefono = celular;
  if espera > 0 and sirve then
    -- It is on his phone already: browsers send the same again by themselves when the answer gets lost.
    return jsonb_build_object('ok', true, 'espera', espera);
  elsif espera > 0 then
    return jsonb_build_object('ok', false, 'espera', espera,
      'error', format('Acabamos de mandarte un código: espera %s segundos para pedir otro', espera));
  end if;
  if not privado.contar_intento(concat_ws(' ', 'codigo a', p_company, celular), 5, interval '1 hour')
    or not privado.contar_de_direccion(concat_ws(' ', 'codigos para', p_company), p_visitante, 40, interval '1 hour')
    or not privado.contar_de_direccion('codigos', p_visitante, 200, interval '1 hour')
  then
    return jsonb_build_object('ok', false, 'error', 'Ya mandamos muchos códigos: espera una hora');
  end if;
  falta = privado.falta_para_sms(p_company, celular);
  if falta is not null then
    return jsonb_build_object('ok', false, 'error', falta);
  end if;
  -- The restaurant pays for each. One line leaves a part of the day's to the other guests.
  if not privado.contar_de_direccion(concat_ws(' ', 'codigos del dia para', p_company), p_visitante, 150, interval '1 day')
    or not privado.contar_intento(concat_ws(' ', 'codigos de', p_company), 1000, interval '1 day')
  then
    return jsonb_build_object('ok', false, 'error', 'Hoy ya mandamos muchos códigos: pide el tuyo mañana');
  end if;
  delete from public.verificaciones_telefono v where v.vence_at < now() - interval '1 day';
  insert into public.verificaciones_telefono as v (company_id, telefono, codigo, vence_at)
  values (p_company, celular, extensions.crypt(codigo, extensions.gen_salt('bf', 6)), now() + interval '10 minutes')
  on conflict (company_id, telefono) do update
    set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0, enviado_at = now(),
      -- Messages may take minutes: whoever asked again types the first one, and would always be one behind.
      anteriores = case when v.vence_at > now() and v.intentos < 5 then (v.codigo || v.anteriores)[:2] else '{}' end;
  return jsonb_build_object('ok', true, 'espera', pausa, 'telefono', celular, 'codigo', codigo,
    'restaurante', (select e.name from public.companies e where e.id = p_company));
end $$;

-- Lets somebody ask again at once whose message did not go out. The one before it may still arrive.
create or replace function public.telefono_sin_enviar(p_company uuid, p_telefono text) returns void
language sql security definer set search_path = ''
as $$
  delete from public.verificaciones_telefono v
  where v.company_id = p_company and v.telefono = p_telefono and v.anteriores = '{}';
  update public.verificaciones_telefono v
  set codigo = v.anteriores[1], anteriores = v.anteriores[2:], enviado_at = now() - interval '1 hour'
  where v.company_id = p_company and v.telefono = p_telefono
$$;

-- The proof for whoever types the code that was sent. It is good for five tries.
create or replace function public.telefono_probar_codigo(p_company uuid, p_telefono text, p_codigo text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  guardada public.verificaciones_telefono;
  prueba text := encode(extensions.gen_random_bytes(24), 'hex');
begin
  update public.verificaciones_telefono v set intentos = v.intentos + 1
  where v.company_id = p_company and v.telefono = privado.telefono_nacional(p_company, p_telefono)
    and v.vence_at > now() and v.intentos < 5
  returning * into guardada;
  if not found then
    return jsonb_build_object('ok', false, 'error', 'El código ya no sirve: pide otro');
  end if;
  if not exists (select from unnest(guardada.codigo || guardada.anteriores) c where extensions.crypt(p_codigo, c) = c) then
    return jsonb_build_object('ok', false, 'error', 'Código incorrecto');
  end if;
  -- The code stays good for its ten minutes and five tries: where the answer gets lost, the browser sends it again by itself.
  -- The account may be opened weeks after it was made, and shows its proof then.
  delete from privado.telefonos_probados t where t.created_at < now() - interval '60 days';
  insert into privado.telefonos_probados (token, company_id, telefono) values (md5(prueba), p_company, guardada.telefono);
  return jsonb_build_object('ok', true, 'token', prueba);
end $$;

-- Gives an account the number that it has proven.
create or replace function public.cliente_verificar_telefono(p_company uuid, p_usuario uuid, p_token text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  celular text;
begin
  update privado.telefonos_probados t set usado_at = now()
  where t.token = md5(p_token) and t.company_id = p_company and t.vence_at > now() and t.usado_at is null
  returning t.telefono into celular;
  if not found then
    -- He has it already, by the same request, which the browser has sent again.
    if cliente.telefono_verificado and exists (select from privado.telefonos_probados t
      where t.token = md5(p_token) and t.company_id = p_company and t.telefono = cliente.phone)
    then
      return;
    end if;
    raise exception 'La verificación ya no sirve: pide otro código';
  end if;
  perform privado.reunir_por_telefono(cliente.id, p_company, celular);
end $$;

-- The accounts that a number may belong to, whose password is tried then: the one that has proven it first. Null: too many
-- tries from there. Those from everywhere the sign-in counts, which lets an owner in where he has been before.
create or replace function public.telefono_cuentas(p_company uuid, p_telefono text, p_visitante text) returns text[]
language plpgsql security definer set search_path = ''
as $$
declare
  celular text := privado.telefono_nacional(p_company, p_telefono);
begin
  if not privado.contar_de_direccion(concat_ws(' ', 'entrada de', celular), p_visitante, 20, interval '10 minutes') then
    return null;
  end if;
  return array(
    select u.email from public.customers k join auth.users u on u.id = k.user_id
    -- Accounts of guests from abroad were made without their country's code; the password tells whose they are.
    where privado.numero_buscado(k.phone) in (celular, right(celular, privado.largo_telefono(p_company)))
      and privado.es_telefono(p_company, celular)
      and k.user_id is not null
    group by u.id, u.email
    order by bool_or(k.company_id = p_company and k.telefono_verificado) desc, bool_or(k.company_id = p_company) desc,
      bool_or(k.telefono_verificado) desc, min(k.created_at) limit 3);
end $$;

create view public.internal_consumption with (security_invoker = true) as
  select id, branch_id, fecha, kind, product_id, product_name, quantity, unit_price,
    case when (select privado.tiene_rol('admin', 'co_admin', 'encargado')) then unit_cost end as unit_cost,
    person_name, reason, created_at,
    (select p.full_name from public.profiles p where p.user_id = registrado_por) as registro
  from privado.internal_consumption;

create or replace function privado.situar_pedido() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  new.table_branch_id = new.branch_id;
  return new;
end $$;

create trigger situar_pedido before insert or update of branch_id, table_id on public.orders
  for each row execute function privado.situar_pedido();

create or replace function privado.empresa_segun_pedido() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  new.company_id = (select company_id from public.orders where id = new.order_id);
  return new;
end $$;

create trigger empresa_segun_pedido before insert on public.order_items
  for each row execute function privado.empresa_segun_pedido();

create trigger empresa_segun_pedido before insert on public.order_payments
  for each row execute function privado.empresa_segun_pedido();

create trigger empresa_segun_pedido before insert on public.voided_order_items
  for each row execute function privado.empresa_segun_pedido();

create trigger empresa_segun_pedido before insert on public.order_feedback
  for each row execute function privado.empresa_segun_pedido();

-- Column rights are the same for all staff. This keeps single columns for the roles named by the trigger.
create or replace function privado.exigir_rol() returns trigger language plpgsql set search_path = ''
as $$
begin
  if not privado.tiene_rol(variadic tg_argv) then
    raise insufficient_privilege using message = 'Tu rol no permite este cambio';
  end if;
  return new;
end $$;

create trigger solo_admin_edita before update of table_number, capacity, floor_plan_area_id, position_x, position_y
  on public.restaurant_tables
  for each row when (current_user = 'authenticated') execute function privado.exigir_rol('admin');

create trigger solo_caja_asigna before update of driver_id on public.orders
  for each row when (current_user = 'authenticated')
  execute function privado.exigir_rol('admin', 'co_admin', 'cajero');

-- Two accounts at one table cannot be parted again, and whoever pays for one would pay for both. The tables that have guests
-- are noted before the first order moves: an account of several orders would find itself at its new table.
create or replace function privado.exigir_mesa_libre() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  ocupadas text;
  traslado text;
begin
  if tg_level = 'STATEMENT' then
    perform set_config('privado.mesas_con_cuenta', coalesce((
      select string_agg(distinct o.table_id::text, ' ') from public.orders o
      where o.branch_id = any (privado.sucursales()) and o.status in ('pendiente', 'preparando', 'preparado')), ''), true);
    return null;
  end if;
  ocupadas = current_setting('privado.mesas_con_cuenta');
  -- Only what comes from the same table is the same account. Two would meet at a third table otherwise.
  traslado = concat(new.table_id, ' de ', coalesce(old.table_id, old.id));
  if new.table_id is null or strpos(ocupadas, new.table_id::text) > 0 and strpos(ocupadas, traslado) = 0 then
    raise exception 'La mesa destino ya tiene cuenta';
  end if;
  perform set_config('privado.mesas_con_cuenta', concat_ws(' ', ocupadas, traslado), true);
  return new;
end $$;

create trigger exigir_mesa_libre before update of table_id on public.orders
  for each row when (current_user = 'authenticated' and old.table_id is distinct from new.table_id)
  execute function privado.exigir_mesa_libre();

-- By its name after `apartar_traslado`, which keeps everybody else from sitting down meanwhile.
create trigger apuntar_mesas_con_cuenta before update of table_id on public.orders
  for each statement when (current_user = 'authenticated') execute function privado.exigir_mesa_libre();

create policy personal_lee on public.floor_plan_areas for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));

create policy admin_crea on public.floor_plan_areas for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

create policy admin_cambia on public.floor_plan_areas for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

create policy admin_borra on public.floor_plan_areas for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

create policy personal_lee on public.restaurant_tables for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));

create policy admin_crea on public.restaurant_tables for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

create policy servicio_cambia on public.restaurant_tables for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'mesero')));

create policy admin_borra on public.restaurant_tables for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

create policy caja_lee on public.cash_register_sessions for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (user_id = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));

create policy caja_abre on public.cash_register_sessions for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and user_id = (select auth.uid()) and status = 'open'
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')));

-- A closed session never changes again.
create policy caja_cierra on public.cash_register_sessions for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and user_id = (select auth.uid()) and status = 'open'
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')))
  with check (user_id = (select auth.uid()));

create policy administracion_cierra on public.cash_register_sessions for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and status = 'open'
    and (select privado.tiene_rol('admin', 'co_admin')) and not privado.cobra_en(user_id, branch_id))
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and status = 'closed'
    and (select privado.tiene_rol('admin', 'co_admin')) and not privado.cobra_en(user_id, branch_id));

create policy caja_lee on public.cash_withdrawals for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (user_id = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));

create policy caja_retira on public.cash_withdrawals for insert to authenticated
  with check (user_id = (select auth.uid())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and exists (select from public.cash_register_sessions s
      where s.id = session_id and s.branch_id = cash_withdrawals.branch_id
        and s.user_id = (select auth.uid()) and s.status = 'open'));

-- With an order come its customer's phone and address, so cooks and waiters see those under way and of the last day, and
-- drivers those that they have to deliver.
create policy personal_lee on public.orders for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false)
    and (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
        and ((select privado.rol()) not in ('cocinero', 'mesero') or status in ('pendiente', 'preparando', 'preparado')
          or created_at > now() - interval '1 day' or paid_at > now() - interval '1 day')
      or id = any ((select privado.pedidos_por_entregar())::uuid[])));

create policy servicio_cambia on public.orders for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and status in ('pendiente', 'preparando', 'preparado')
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'mesero')));

-- All lines together would tell a stolen tablet what the restaurant has ever sold.
create policy personal_lee on public.order_items for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false)
    and (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
        and ((select privado.rol()) not in ('cocinero', 'mesero') or created_at > now() - interval '1 day'
          or exists (select from public.orders o where o.id = order_id offset 0))
      or order_id = any ((select privado.pedidos_por_entregar())::uuid[])));

create policy caja_lee on public.order_payments for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero'))
      and exists (select from public.orders o where o.id = order_id offset 0)));

-- At the door nobody asks again for what the till has taken.
create policy repartidor_lee on public.order_payments for select to authenticated
  using (order_id = any ((select privado.pedidos_por_entregar())::uuid[]));

create policy caja_lee on public.voided_order_items for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero'))
      and exists (select from public.orders o where o.id = order_id offset 0)));

-- Who ate what is the managers' to look through; everybody else sees the shift's.
create policy personal_lee on privado.internal_consumption for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.rol()) <> 'inversionista'
    and ((select privado.tiene_rol('admin', 'co_admin', 'encargado')) or created_at > now() - interval '2 days'));

create policy administracion_lee on public.deleted_sales_audit for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

create policy administracion_lee on public.order_feedback for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- Refuses an act on what is no longer as its screen showed it: by now it may be the next guests'. `visto` says what it
-- showed (orders, total, state, quantity), `hay` what stands there under the lock. Older clients tell nothing of it.
create or replace function privado.exigir_cuenta_vista(visto jsonb, hay jsonb) returns void language plpgsql immutable set search_path = ''
as $$
begin
  if exists (select from jsonb_each(visto) v where v.value is distinct from hay -> v.key) then
    raise exception 'La cuenta cambió mientras la veías' using hint = 'cuenta_cambiada';
  end if;
end $$;

-- These orders and what else is open at their tables, by their ids: a table is one account, whoever wrote its orders.
create or replace function privado.cuenta_de(pedidos uuid[]) returns uuid[] language sql stable set search_path = ''
as $$
  select array(
    select id from unnest(pedidos) id
    union
    select o.id from public.orders m join public.orders o on o.table_id = m.table_id
    where m.id = any (pedidos) and not m.is_takeaway and not o.is_takeaway
      and o.status in ('pendiente', 'preparando', 'preparado')
    order by id)
$$;

-- A running number that people can call out. Drawn as late as possible: until the order is stored, the branch's other
-- orders wait for theirs.
create or replace function privado.siguiente_folio(sucursal uuid) returns text language sql set search_path = ''
as $$
  insert into privado.folios as f (branch_id, ultimo) values (sucursal, 1)
  on conflict (branch_id) do update set ultimo = f.ultimo + 1 returning ultimo::text
$$;

-- Marks tables as taken or free by their open orders.
create or replace function privado.actualizar_mesas(mesas uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  -- First the lock, then the question for open orders: asked in one statement, it would miss the order that another
  -- till is just placing.
  perform from public.restaurant_tables t where t.id = any (mesas) order by t.id for no key update;
  update public.restaurant_tables t set status = e.estado
  from (
    select m.id, case when exists (select from public.orders o
      where o.table_id = m.id and o.status in ('pendiente', 'preparando', 'preparado')) then 'ocupada' else 'libre' end
      as estado
    from public.restaurant_tables m where m.id = any (mesas)
  ) e
  where t.id = e.id and t.status <> e.estado;
end $$;

-- The client moves an account by changing its orders' table. Told in requests of their own, the states of the two
-- tables would stay behind when the line goes in between.
create or replace function privado.mover_cuenta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.actualizar_mesas(array[old.table_id, new.table_id]);
  return null;
end $$;

create trigger mover_cuenta after update of table_id on public.orders
  for each row when (old.table_id is distinct from new.table_id) execute function privado.mover_cuenta();

-- The client's statement takes the orders as it finds them and not by their ids. While it runs, nobody else takes several.
create or replace function privado.apartar_traslado() returns trigger language plpgsql set search_path = ''
as $$
begin
  perform pg_advisory_xact_lock(hashtext('orders.table_id'), hashtext(privado.empresa()::text));
  return null;
end $$;

create trigger apartar_traslado before update of table_id on public.orders
  for each statement when (current_user = 'authenticated') execute function privado.apartar_traslado();

-- The dishes that somebody chose for a tray or combo, one entry for each unit: the stock is short of those, whatever the
-- notes call them. What its rules do not ask for is left out, or a till could write goods off by it.
create or replace function privado.elegidos(armado uuid, eleccion jsonb) returns uuid[] language sql stable set search_path = ''
as $$
  select array_agg(e.id order by e.n) from (
    select p.id, e.n, r.cantidad, row_number() over (partition by r.category_id order by e.n) as lugar
    from jsonb_array_elements(case jsonb_typeof(eleccion) when 'array' then eleccion end) with ordinality e (uno, n)
    join public.products p on p.id::text = e.uno ->> 'product_id'
    join public.product_armado r on r.product_id = armado and r.category_id = p.category_id
  ) e
  where e.lugar <= e.cantidad
$$;

-- Names and prices what a client asks for. A device without network has sold at its own prices, and those stay.
create or replace function privado.preciar(empresa uuid, renglones jsonb, sin_internet boolean) returns privado.linea[]
language sql set search_path = ''
as $$
  select array_agg(row(coalesce(id, gen_random_uuid()), producto, protein_id, promocion, promo_grupo,
    case when promo_grupo is null then greatest(1, round(quantity)) else 1 end, privado.recortar(notes),
    case when sin_internet then coalesce(privado.recortar(nombre), nombre_menu, 'Producto') else nombre_menu end,
    case when sin_internet then greatest(0, coalesce(precio_cliente, precio_menu, 0)) else precio_menu end,
    coalesce(precio_menu, precio_cliente),
    -- The kitchen cooks what a line is called: a water by the name of a roast would be a roast for the price of a water.
    en_menu and (not sin_internet or coalesce(nombre = nombre_menu, true)),
    case when armado is not null then privado.elegidos(producto, armado) end)::privado.linea order by n)
  from (
    select r.*, o.id as promocion,
      r.platillo || case
        when o.promotion_type = 'discount_cheapest' and r.barata then ' (GRATIS - ' || o.name || ')'
        when o.id is not null then ' (' || o.name || ')'
        when r.proteina is not null then ' (' || r.proteina || ')'
        else '' end as nombre_menu,
      case
        when o.promotion_type = 'discount_cheapest' then case when r.barata then 0 else r.price end
        when o.id is not null then case when r.primera then o.price else 0 end
        else r.price end as precio_menu,
      r.producto is not null and coalesce(r.se_sirve, r.protein_id is null)
        and (r.promo_grupo is null or o.id is not null) as en_menu
    from (
      select r.*, p.id as producto, p.name as platillo, coalesce(q.price, p.price) as price, q.name as proteina,
        q.is_active as se_sirve,
        -- Counted by promotion too: two promotions under one group would cost what the cheaper one costs.
        row_number() over (partition by promo_id, promo_grupo order by n) = 1 as primera,
        row_number() over (partition by promo_id, promo_grupo order by coalesce(q.price, p.price), n) = 1 as barata
      from rows from (jsonb_to_recordset(renglones) as (id uuid, product_id uuid, quantity numeric, notes text,
        protein_id uuid, promo_id uuid, promo_grupo text, precio_cliente numeric, nombre text, armado jsonb))
        with ordinality
        r (id, product_id, quantity, notes, protein_id, promo_id, promo_grupo, precio_cliente, nombre, armado, n)
      left join public.products p on p.id = r.product_id and p.company_id = empresa
      left join public.product_proteins q on q.id = r.protein_id and q.product_id = p.id
      -- Left out before the group is priced: a line of no pieces would carry the price of a promotion away.
      where r.quantity > 0
    ) r
    left join public.promotions o on o.id = r.promo_id and o.company_id = empresa and r.promo_grupo is not null
  ) v
$$;

-- Whether these are the dishes that a promotion consists of, each in its place.
create or replace function privado.promocion_completa(promocion uuid, elegidos uuid[]) returns boolean language sql stable
set search_path = ''
as $$
  -- The number of dishes is compared first: a promotion of a billion dishes would be laid out one by one.
  select case when cardinality(elegidos) is distinct from
      (select sum(s.quantity) from public.promotion_items s where s.promotion_id = promocion)
    then false
    else not exists (
      select from (
        select s.*, row_number() over (order by s.id, vez) as lugar
        from public.promotion_items s cross join generate_series(1, s.quantity) vez
        where s.promotion_id = promocion
      ) s
      full join unnest(elegidos) with ordinality e (product_id, lugar) using (lugar)
      left join public.products p on p.id = e.product_id
      where s.id is null or p.id is null or case
        when s.must_be_participant then not exists (select from public.product_promotions x
          where x.promotion_id = s.promotion_id and x.product_id = p.id)
        else s.category_id <> p.category_id end) end
$$;

-- Refuses promotions that are not offered at this moment or of which a dish is missing: what is left could be free food.
create or replace function privado.revisar_promociones(sucursal uuid, canal text, lineas privado.linea[],
  momento timestamptz default now()) returns void language plpgsql stable set search_path = ''
as $$
declare
  zona text := (select coalesce(b.timezone, e.timezone)
    from public.branches b join public.companies e on e.id = b.company_id where b.id = sucursal);
  hace_media_hora timestamptz := momento - interval '30 minutes';
  promocion record;
begin
  for promocion in
    select o.id, o.name, array_agg(l.product_id order by l.ordinality) as elegidos,
      -- What was offered half an hour ago may still be on a ticket.
      privado.lleva_platillos(o.id, o.promotion_type)
        and (privado.se_ofrece(o, canal, momento at time zone zona, privado.jornada(sucursal, momento))
          or privado.se_ofrece(o, canal, hace_media_hora at time zone zona, privado.jornada(sucursal, hace_media_hora))) as vigente
    from unnest(lineas) with ordinality l join public.promotions o on o.id = l.promo_id
    group by l.promo_grupo, o.id
  loop
    if not promocion.vigente then
      raise exception 'La promoción "%" no está disponible ahora', promocion.name;
    end if;
    if not privado.promocion_completa(promocion.id, promocion.elegidos) then
      raise exception 'La promoción "%" está incompleta: quítala y agrégala de nuevo', promocion.name;
    end if;
  end loop;
end $$;

-- Whether somebody has to say what the dish is made with. What the buyer puts together has no protein of its own.
create or replace function privado.lleva_proteina(platillo uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.product_proteins q where q.product_id = platillo and q.is_active)
    and not exists (select from public.product_armado a where a.product_id = platillo)
$$;

-- A dish of which nobody says what it is made with: it would cost as much as the cheapest, and its notes can ask for another.
-- In a promotion tills name none that were open before an update.
create or replace function privado.falta_proteina(lineas privado.linea[]) returns text language sql stable set search_path = ''
as $$
  select min(p.name) from unnest(lineas) l join public.products p on p.id = l.product_id
  where l.protein_id is null and l.promo_id is null and privado.lleva_proteina(p.id)
$$;

-- What a device sold under a name that the menu does not have, or in a promotion that consists of other dishes, is compared
-- with the dish's own price, by its key and by what the kitchen read. Called a promotion, ten roasts would cost as much as two
-- drinks, by nobody's PIN. `sueltos`: so is every promotion.
create or replace function privado.a_precio_propio(empresa uuid, lineas privado.linea[], sueltos boolean default false)
returns privado.linea[] language sql stable set search_path = ''
as $$
  with promociones as (
    select l.promo_id, l.promo_grupo, privado.promocion_completa(l.promo_id, array_agg(l.product_id order by l.ordinality)) as completa
    from unnest(lineas) with ordinality l where l.promo_id is not null group by 1, 2
  )
  select array_agg(row(l.id, l.product_id, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad, l.notas, l.nombre, l.precio,
    case when l.en_menu and l.promo_id is null or o.completa and not sueltos and (l.en_menu
        -- The promotion or the dish was called so until the till lost its network.
        or not exists (select from public.products p where p.company_id = empresa and p.id <> l.product_id
          and (l.nombre = p.name or starts_with(l.nombre, p.name || ' (')))) then l.precio_menu
      -- The first dish of a promotion carries the price of all.
      else greatest(case when l.promo_id is null then l.precio_menu end, (
        select max(coalesce(q.price, p.price)) from public.products p
        left join public.product_proteins q on q.product_id = p.id
          and (q.id = l.protein_id or l.nombre = format('%s (%s)', p.name, q.name))
        where p.company_id = empresa and (p.id = l.product_id or l.nombre = p.name or starts_with(l.nombre, p.name || ' (')))) end,
    l.en_menu, l.armado)::privado.linea order by l.ordinality)
  from unnest(lineas) with ordinality l left join promociones o using (promo_id, promo_grupo)
$$;

-- Why a manager should look at what was sold without network; null when the menu would have sold it the same way. It is
-- not refused: the guests have eaten and paid. Unseen, anybody could give food away by saying that there was no network.
create or replace function privado.reparo_sin_internet(sucursal uuid, canal text, lineas privado.linea[], cuando timestamptz)
returns text language plpgsql stable set search_path = ''
as $$
declare
  momento timestamptz;
  reparo text;
begin
  if exists (select from unnest(lineas) l where not l.en_menu) then
    return 'Se vendió sin internet algo que no está en el menú';
  elsif exists (select from unnest(lineas) l where l.precio <> l.precio_menu) then
    return 'Se vendió sin internet a precios que no son los del menú';
  elsif privado.falta_proteina(lineas) is not null then
    return 'Se vendió sin internet sin decir la proteína de ' || privado.falta_proteina(lineas);
  end if;
  -- The device's time is only its word: by it, Tuesday's promotion would sell on Friday.
  foreach momento in array array[cuando, now()] loop
    perform privado.revisar_promociones(sucursal, canal, lineas, momento);
  end loop;
  return null;
exception when raise_exception then
  if momento = cuando then
    return sqlerrm;
  end if;
  -- The note is written once: after a long outage this is true of every sale of an honest lunch hour.
  reparo = 'Se vendió sin internet y subió después, revisa a qué hora fue: ' || sqlerrm;
  return case when not exists (select from public.conflictos_sync n
    where n.branch_id = sucursal and n.user_id = auth.uid() and n.tipo = 'precio' and n.error = reparo
      and n.resuelto_at is null)
    then reparo end;
end $$;

create or replace function privado.escribir_ronda(pedido uuid, ronda uuid, lineas privado.linea[], cuando timestamptz)
returns void language sql set search_path = ''
as $$
  insert into public.order_items (id, order_id, branch_id, batch_id, product_id, product_name, protein_id, promo_id,
    promo_grupo, quantity, unit_price, menu_price, subtotal, notes, armado, created_at, recibido_en)
  select l.id, o.id, o.branch_id, ronda, l.product_id, l.nombre, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad,
    l.precio, nullif(l.precio_menu, l.precio), l.precio * l.cantidad, l.notas, l.armado, cuando, case when cuando < now() then now() end
  from public.orders o cross join unnest(lineas) l where o.id = pedido
$$;

-- Whether a driver has set off with an order.
create or replace function privado.ya_salio(pedido uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.delivery_assignments a where a.order_id = pedido and a.status in ('en_route', 'delivered'))
$$;

-- Creates an order, or adds a round to one that is open. With p_offline it stores what a device did without network.
-- Each connection plans these statements once, as those of cobrar_cuenta: planning them for the values of every sale takes
-- as long as the charge itself.
create or replace function public.crear_pedido_local(
  p_branch_id uuid, p_tipo text, p_items jsonb, p_clave text,
  p_table_id uuid default null, p_guests integer default null, p_notas text default null, p_cliente jsonb default null,
  -- The discount as chosen: a percentage, an amount, or 100 for a courtesy.
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_order_id uuid default null, p_envio numeric default null, p_nuevo_order_id uuid default null,
  p_batch_id uuid default null, p_creado_en timestamptz default null, p_folio_local text default null,
  p_device_id text default null, p_offline boolean default false
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  envio numeric := (select a.delivery_fee from privado.business_settings a where a.branch_id = p_branch_id);
  sin_internet boolean := coalesce(p_offline, false);
  largo integer := length(p_items::text);
  cuando timestamptz := case when sin_internet then privado.hora_de_captura(p_creado_en) else now() end;
  ronda uuid := coalesce(p_batch_id, gen_random_uuid());
  respuesta jsonb;
  pedido public.orders;
  lineas privado.linea[];
  suma numeric;
  suma_menu numeric;
  reparo text;
begin
  perform privado.exigir(p_branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  respuesta = privado.respuesta_anterior(empresa, p_clave);
  if respuesta is not null then
    -- The device has given its lines ids meanwhile, and may have queued voids under them. The id of a line that is there
    -- already stays its own: under another name, a manager's void of it would take a dish off somebody else's account.
    insert into privado.alias_de_lineas (id, order_item_id)
    select (r.renglon ->> 'id')::uuid, i.id
    from jsonb_array_elements(p_items) with ordinality r (renglon, n)
    join jsonb_array_elements_text(respuesta -> 'lineas') with ordinality l (id, n) using (n)
    join public.order_items i on i.id = l.id::uuid
    where r.renglon ->> 'id' <> l.id
      and not exists (select from public.order_items x where x.id = (r.renglon ->> 'id')::uuid)
    on conflict do nothing;
    return respuesta - 'lineas';
  end if;

  if p_order_id is not null then
    select * into pedido from public.orders o where o.id = p_order_id and o.branch_id = p_branch_id for no key update;
    case
      when not found then raise exception 'El pedido ya no existe';
      when pedido.status = 'cancelado' then
        raise exception 'El pedido está cancelado: abre uno nuevo' using hint = 'pedido_cerrado';
      when pedido.status = 'pagado' or pedido.paid_online then
        raise exception 'El pedido ya está pagado: abre uno nuevo' using hint = 'pedido_cerrado';
      -- Nobody would bring it, and the driver would be told to collect it.
      when not sin_internet and privado.ya_salio(pedido.id) then
        raise exception 'El pedido ya salió a domicilio: abre uno nuevo' using hint = 'pedido_cerrado';
      -- Its guests have moved, and others sit where the round was taken.
      when not sin_internet and p_table_id <> pedido.table_id then
        raise exception 'La cuenta está ahora en la Mesa %', (select t.table_number from public.restaurant_tables t
          where t.id = pedido.table_id) using hint = 'cuenta_cambiada';
      else null;
    end case;
  else
    pedido.order_type = case p_tipo when 'mesa' then 'dine_in' when 'para_llevar' then 'pickup'
      when 'domicilio' then 'delivery' end;
    if pedido.order_type is null then
      raise exception 'No se reconoce el tipo de pedido';
    end if;
    if p_tipo = 'mesa' then
      pedido.table_id = (select t.id from public.restaurant_tables t
        where t.id = p_table_id and t.branch_id = p_branch_id);
      if pedido.table_id is null and p_table_id is not null and not sin_internet then
        raise exception 'Esa mesa ya no existe: elige otra';
      end if;
    end if;
  end if;

  -- While it is stored the branch's other orders wait for their numbers, and every screen loads all of it. What it takes
  -- from the stock has to fit there, or nobody could charge these dishes any more.
  if jsonb_array_length(p_items) > 1000
    or 10000 < (select sum(greatest(r.quantity, 0)) from jsonb_to_recordset(p_items) r (quantity numeric))
    -- Thirty orders with as much text as fits would be more than a till can read. Few have twenty lines, so few are counted.
    or largo > 5000
      and not privado.contar_intento('pedidos largos ' || auth.uid(), 5000000, interval '1 day', largo)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  lineas = privado.preciar(empresa, p_items, sin_internet);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  if not sin_internet then
    if exists (select from unnest(lineas) l where not l.en_menu) then
      raise exception 'Algo del pedido ya no está en el menú: quítalo y vuelve a elegirlo';
    elsif privado.falta_proteina(lineas) is not null then
      raise exception 'Elige la proteína de %', privado.falta_proteina(lineas);
    end if;
    perform privado.revisar_promociones(p_branch_id, pedido.order_type, lineas);
  else
    reparo = privado.reparo_sin_internet(p_branch_id, pedido.order_type, lineas, cuando);
    lineas = privado.a_precio_propio(empresa, lineas);
  end if;
  select sum(l.precio * l.cantidad), sum(l.precio_menu * l.cantidad) into suma, suma_menu from unnest(lineas) l;

  pedido.discount_amount = coalesce(pedido.discount_amount, 0);
  if p_order_id is null and p_descuento_tipo is not null then
    pedido.discount_amount = privado.redondear_centavos(case p_descuento_tipo when 'courtesy' then suma
      when 'percentage' then suma::float8 * least(greatest(p_descuento, 0), 100)::float8 / 100
      else least(greatest(p_descuento, 0), suma) end, privado.decimales(empresa));
  end if;
  -- Guests pay the waiter, and he pays the till: what is free for a cashier would be his own.
  if p_order_id is null and pedido.discount_amount > 0 and not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero') then
    if sin_internet then
      reparo = coalesce(reparo, 'Un mesero descontó ' || privado.con_moneda(empresa, pedido.discount_amount));
    else
      perform privado.exigir_encargado(p_branch_id, 'El descuento de un mesero lo');
    end if;
  end if;
  -- Prices below the menu's are a discount too, whoever says that they were agreed without network.
  perform privado.exigir_descuento(p_branch_id, suma_menu,
    suma_menu - suma + case when p_order_id is null then pedido.discount_amount else 0 end);

  if p_order_id is not null then
    -- A beer that the waiter fetches leaves ready what is ready.
    update public.orders o set total = o.total + suma, status = case when exists (
      select from unnest(lineas) l where privado.se_prepara(l.product_id, p_branch_id)) then 'pendiente' else o.status end
    where o.id = p_order_id
    returning * into pedido;
    if sin_internet and privado.ya_salio(pedido.id) then
      perform privado.avisar(p_branch_id, jsonb_build_object('order_id', pedido.id), format(
        'Agregó sin internet %s a la orden %s, que ya había salido a domicilio: nadie lo lleva, y el repartidor lo cobra',
        (select string_agg(format('%s× %s', l.cantidad, l.nombre), ', ') from unnest(lineas) l), pedido.order_number));
    end if;
    if sin_internet and p_table_id <> pedido.table_id then
      perform privado.avisar(p_branch_id, jsonb_build_object('order_id', pedido.id), format(
        'Anotó sin internet %s en la Mesa %s, y quedó en la cuenta que se cambió a la Mesa %s: revisa quién lo pidió antes de cobrarla',
        (select string_agg(format('%s× %s', l.cantidad, l.nombre), ', ') from unnest(lineas) l),
        (select t.table_number from public.restaurant_tables t where t.id = p_table_id and t.branch_id = p_branch_id),
        (select t.table_number from public.restaurant_tables t where t.id = pedido.table_id)));
    end if;
  else
    pedido.delivery_fee = case when p_tipo <> 'domicilio' then 0 else coalesce(
      case when sin_internet then greatest(p_envio, 0) end, envio, 0) end;
    if p_tipo = 'domicilio' and pedido.delivery_fee <> envio then
      reparo = coalesce(reparo, 'Se cobró sin internet un envío que no es el de la sucursal');
    end if;
    -- The charge will credit the club's member. A waiter, who knows no customer but himself, would earn on every table.
    if privado.tiene_rol('admin', 'co_admin', 'cajero') then
      pedido.customer_id = privado.cliente_del_pedido(empresa, p_cliente, p_tipo = 'domicilio');
    end if;
    pedido.customer_address = privado.recortar(p_cliente ->> 'direccion');
    -- His saved pin leads the driver to the door; without it a map would look for the words.
    select a.latitude, a.longitude into pedido.delivery_lat, pedido.delivery_lng from public.customer_addresses a
    where p_tipo = 'domicilio' and a.company_id = empresa and a.customer_id = pedido.customer_id
      and a.latitude is not null and a.longitude is not null
      and starts_with(pedido.customer_address || ' · ', btrim(a.address) || ' · ')
    order by length(a.address) desc, a.is_default desc limit 1;
    insert into public.orders (id, branch_id, order_number, created_at, order_type, is_takeaway, table_id, guests,
      notes, waiter_id, customer_id, customer_name, customer_phone, customer_address, delivery_lat, delivery_lng,
      total, delivery_fee, discount_amount, discount_reason)
    values (coalesce(p_nuevo_order_id, gen_random_uuid()), p_branch_id,
      -- A device numbers what it sells without network (C3-0001). Any other number would be another order's.
      coalesce(case when sin_internet then substring(p_folio_local from '^C\d{0,6}-\d{1,9}$') end,
        privado.siguiente_folio(p_branch_id)), cuando, pedido.order_type,
      p_tipo <> 'mesa', pedido.table_id, case when p_guests between 1 and 40 then p_guests end,
      privado.recortar(p_notas), auth.uid(), pedido.customer_id,
      privado.recortar(p_cliente ->> 'nombre', 200), privado.recortar(p_cliente ->> 'telefono', 200),
      pedido.customer_address, pedido.delivery_lat, pedido.delivery_lng,
      suma + pedido.delivery_fee, pedido.delivery_fee, pedido.discount_amount,
      case when pedido.discount_amount > 0
        then coalesce(privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500)), 'Descuento') end)
    returning * into pedido;
  end if;
  perform privado.escribir_ronda(pedido.id, ronda, lineas, cuando);
  perform privado.actualizar_mesas(array[pedido.table_id]);
  if reparo is not null then
    -- The note gets a key that the device does not know: it could keep another note under it, or write over this one.
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, gen_random_uuid(), 'precio',
      jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu',
        -- One that was not offered then has taken off all that it lowers.
        case when reparo like 'La promoción%' then (select sum(l.precio_menu * l.cantidad)
          from unnest(privado.a_precio_propio(empresa, lineas, true)) l) else suma_menu end), reparo, auth.uid());
  end if;

  -- One note a day: such a till sends hundreds.
  if sin_internet and p_creado_en < now() - interval '30 days' then
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, md5(concat('ventas tardías ', auth.uid(), privado.hoy(empresa, p_branch_id)))::uuid, 'aviso',
      jsonb_build_object('order_id', pedido.id), format('Llegaron ventas sin internet que, según su caja, son del %s o después, hace más de 30 días: cuentan en el día en que llegaron.',
        to_char(p_creado_en at time zone privado.zona(empresa, p_branch_id), 'DD/MM/YYYY')), auth.uid())
    on conflict (branch_id, op_id) do nothing;
  end if;

  respuesta = jsonb_build_object('order_id', pedido.id, 'total', pedido.total,
    'discount_amount', pedido.discount_amount, 'delivery_fee', pedido.delivery_fee);
  perform privado.guardar_respuesta(empresa, p_clave,
    respuesta || jsonb_build_object('lineas', array(select l.id from unnest(lineas) l)));
  return respuesta;
end $$;

-- The reason of a discount without the part that stands for loyalty balance.
create or replace function privado.motivo_sin_saldo(motivo text) returns text language sql immutable set search_path = ''
as $$ select nullif(array_to_string(array_remove(string_to_array(motivo, ' + '), 'Saldo de lealtad'), ' + '), '') $$;

-- Sets what is taken off an account's orders and what they are tipped. Without a reason their discounts stay as they
-- came, each with its own. Loyalty balance pays dishes and not their delivery; tells how much of it each order took, in
-- the order in which they were given.
create or replace function privado.rebajar_cuenta(pedidos uuid[], descuento numeric, motivo text, propina numeric, club numeric)
returns numeric[] language plpgsql set search_path = ''
as $$
declare
  decimales integer := privado.decimales((select o.company_id from public.orders o where o.id = pedidos[1]));
  totales numeric[] := array(
    select o.total - o.club_usado from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n);
  descuentos numeric[] := case when motivo is null
    then array(
      select o.discount_amount - o.club_usado
      from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n)
    else privado.repartir(descuento, totales, decimales) end;
  platillos numeric[] := array(
    select greatest(o.total - o.delivery_fee - o.club_usado - r.descuento, 0)
    from unnest(pedidos, descuentos) with ordinality r (id, descuento, n) join public.orders o using (id) order by n);
begin
  if club > (select sum(p) from unnest(platillos) p) then
    raise exception 'El total de la cuenta cambió' using hint = 'cuenta_cambiada';
  end if;
  update public.orders o
  set discount_amount = r.descuento + o.club_usado + r.club, club_usado = o.club_usado + r.club, tips = r.propina,
    discount_reason = nullif(concat_ws(' + ',
      case when r.descuento > 0 then coalesce(motivo, privado.motivo_sin_saldo(o.discount_reason)) end,
      case when o.club_usado + r.club > 0 then 'Saldo de lealtad' end), '')
  from unnest(pedidos, descuentos, privado.repartir(club, platillos, decimales),
      privado.repartir(propina, totales, decimales))
    r (id, descuento, club, propina)
  where o.id = r.id;
  return privado.repartir(club, platillos, decimales);
end $$;

-- Writes what was collected for each order: payments and orders are laid side by side, and where two of them overlap,
-- the one paid for the other.
create or replace function privado.registrar_pagos(pedidos uuid[], pagos jsonb) returns void language sql set search_path = ''
as $$
  insert into public.order_payments (order_id, metodo, monto, referencia, offline)
  select o.id, p.metodo, least(o.hasta, p.hasta) - greatest(o.hasta - o.debido, p.hasta - p.monto),
    case when p.metodo <> 'efectivo' then privado.recortar(p.referencia, 120) end, coalesce(p.offline, false)
  from (
    select o.id, d.debido, sum(d.debido) over (order by o.id) as hasta
    from public.orders o cross join lateral (select o.total - o.discount_amount + o.tips as debido) d
    where o.id = any (pedidos)
  ) o
  join (
    select r.*, sum(r.monto) over (order by r.n) as hasta
    from rows from (jsonb_to_recordset(pagos) as (metodo text, monto numeric, referencia text, offline boolean))
      with ordinality r (metodo, monto, referencia, offline, n)
  ) p on least(o.hasta, p.hasta) > greatest(o.hasta - o.debido, p.hasta - p.monto)
$$;

-- The payments as they are recorded. A split may miss the total by a cent, which then falls to the cash: card slips are
-- compared with the bank's.
create or replace function privado.cuadrar_pagos(pagos jsonb, debido numeric) returns jsonb language plpgsql set search_path = ''
as $$
declare
  falta numeric;
begin
  if exists (select from jsonb_to_recordset(pagos) p (metodo text, monto numeric)
    where (p.metodo in ('efectivo', 'tarjeta', 'transferencia', 'app') and p.monto >= 0) is not true)
  then
    raise exception 'Revisa las formas de pago';
  end if;
  falta = debido - (select sum(round(p.monto, 2)) from jsonb_to_recordset(pagos) p (monto numeric));
  if abs(falta) > 0.01 then
    raise exception 'El total de la cuenta cambió' using hint = 'cuenta_cambiada';
  end if;
  return (
    select jsonb_agg(p.pago || jsonb_build_object('monto', p.monto + case p.turno when 1 then falta else 0 end)
      order by p.n)
    from (
      select r.pago, r.n, m.monto,
        row_number() over (order by m.monto = 0, r.pago ->> 'metodo' <> 'efectivo', m.monto desc) as turno
      from jsonb_array_elements(pagos) with ordinality r (pago, n)
      cross join lateral (select round((r.pago ->> 'monto')::numeric, 2) as monto) m
    ) p);
end $$;

-- Charges the orders of an account together. p_descuento is money, for the whole account and without loyalty balance;
-- it takes the place of the discounts that the orders had. Without payments it closes what was paid online.
create or replace function public.cobrar_cuenta(
  p_order_ids uuid[], p_pagos jsonb, p_session_id uuid, p_clave text,
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_propina numeric default 0, p_club numeric default 0, p_club_autorizacion text default null,
  p_paid_at timestamptz default null
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id order by id);
  -- The till keeps one key for a table until it hears of a success. If that answer was lost, the table's next guests
  -- come with the same key, and must not be taken for paid.
  llave text := p_clave || '/' || md5(ids::text);
  pagada_en_linea boolean := coalesce(jsonb_array_length(p_pagos), 0) = 0;
  club numeric := greatest(round(coalesce(p_club, 0), 2), 0);
  -- Shorter than its column, since the charge adds a word or two to the reason.
  motivo text := privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500));
  respuesta jsonb;
  caja public.cash_register_sessions;
  cuenta record;
  descuento numeric;
  pagos jsonb;
  forma text;
  de_club numeric[];
  socio uuid;
begin
  perform privado.exigir_sesion();
  select * into caja from public.cash_register_sessions s
  where s.id = p_session_id and s.user_id = auth.uid() for no key update;
  if not found then
    raise exception 'Abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;
  perform privado.exigir(caja.branch_id, 'admin', 'co_admin', 'cajero');
  respuesta = privado.respuesta_anterior(empresa, llave);
  if respuesta is not null then
    return respuesta || '{"repetido": true}';
  end if;
  if caja.status = 'closed' and (p_paid_at between caja.opened_at and caja.closed_at) is not true then
    raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;

  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(empresa::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id order by o.id for no key update;
  select count(*) as pedidos, count(*) filter (where o.status = 'pagado') as pagados,
    count(*) filter (where o.status = 'cancelado') as cancelados,
    count(*) filter (where o.paid_online) as pagada_en_linea,
    sum(o.total) as total, sum(o.discount_amount - o.club_usado) as descuento, sum(o.club_usado) as club,
    greatest(max(o.created_at), (select max(i.created_at) from public.order_items i where i.order_id = any (ids))) as ultimo,
    -- What a device without network sold below the menu's prices has been taken off already.
    (select greatest(sum((i.menu_price - i.unit_price) * i.quantity), 0)
      from public.order_items i where i.order_id = any (ids)) as rebaja,
    array_agg(privado.motivo_sin_saldo(o.discount_reason)) as motivos,
    -- Coupons and promotions of the site are given by nobody at the till.
    coalesce(sum(o.discount_amount - o.club_usado) filter (where o.source = 'web' or o.is_call_center), 0) as promocion,
    sum(o.delivery_fee) as envio
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id;
  case
    when cardinality(ids) = 0 then raise exception 'No hay pedidos que cobrar';
    when cuenta.pedidos < cardinality(ids) then
      raise exception 'Un pedido de la cuenta ya no existe' using hint = 'cuenta_cambiada';
    when cuenta.pagados = cuenta.pedidos then
      raise exception 'La cuenta ya se cobró' using hint = 'cuenta_cobrada';
    when cuenta.cancelados > 0 then
      raise exception 'Un pedido de la cuenta está cancelado' using hint = 'cuenta_cambiada';
    when cuenta.pagados > 0 then
      raise exception 'La cuenta cambió: una parte ya está pagada' using hint = 'cuenta_cambiada';
    when pagada_en_linea and cuenta.pagada_en_linea < cuenta.pedidos then
      raise exception 'La cuenta no está pagada en línea: elige cómo se paga';
    when not pagada_en_linea and cuenta.pagada_en_linea > 0 then
      raise exception 'Un pedido de la cuenta ya está pagado en línea: no se cobra otra vez';
    -- What was ordered after the drawer was counted cannot be in it: the money would be missed nowhere.
    when caja.status = 'closed' and cuenta.ultimo > caja.closed_at then
      raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
    else null;
  end case;
  -- What was charged without network is paid and the guests are gone: what another device sent to their table since stays
  -- open by itself, and the sale counts.
  if p_paid_at is null then
    perform privado.exigir_cuenta_vista(jsonb_build_object('pedidos', ids),
      jsonb_build_object('pedidos', privado.cuenta_de(ids)));
  end if;

  if not pagada_en_linea then
    descuento = least(greatest(round(coalesce(p_descuento, 0), 2), 0), cuenta.total - cuenta.club);
    if privado.rebaja_mas(empresa, descuento, cuenta.descuento) then
      perform privado.exigir_descuento(caja.branch_id, cuenta.total + cuenta.rebaja, descuento + cuenta.rebaja);
    end if;
    -- 'Promoción' is what the till calls a discount that came without a reason.
    if descuento = cuenta.descuento and (motivo is null or motivo = 'Promoción' or motivo = any (cuenta.motivos)) then
      motivo = null;
    elsif p_descuento_tipo = 'courtesy' then
      motivo = concat_ws(': ', 'Cortesía', motivo);
    else
      motivo = coalesce(motivo, 'Descuento');
    end if;
    -- What is taken off by hand is a courtesy by any name, and so is an account that costs nothing else.
    perform privado.anotar_sin_venta(caja.branch_id, 'cortesia', 0, cuenta.rebaja + descuento
        - case when descuento < cuenta.total - cuenta.envio then least(cuenta.promocion, descuento) else 0 end,
      coalesce(motivo, array_to_string(cuenta.motivos, ' + ')), ids[1]);
    de_club = privado.rebajar_cuenta(ids, descuento, motivo, greatest(round(coalesce(p_propina, 0), 2), 0), club);
    if club > 0 then
      socio = privado.club_aplicar(p_club_autorizacion, ids, de_club);
    end if;
  end if;
  cuenta.total = (select sum(o.total - o.discount_amount + o.tips) from public.orders o where o.id = any (ids));
  pagos = case when pagada_en_linea then jsonb_build_array(jsonb_build_object('metodo', 'tarjeta_web', 'monto', cuenta.total))
    else privado.cuadrar_pagos(p_pagos, cuenta.total) end;
  forma = (select case when min(p.metodo) = max(p.metodo) then min(p.metodo) else 'mixto' end
    from jsonb_to_recordset(pagos) p (metodo text));

  -- The restaurant owes its staff what guests left by card, and nobody else has seen them do so.
  if forma <> 'efectivo' and p_propina > 0.3 * (cuenta.total - p_propina)
    and p_propina > privado.como_en_mexico(empresa, 100)
  then
    perform privado.avisar(caja.branch_id, jsonb_build_object('order_id', ids[1]),
      format('Anotó %s de propina en una cuenta de %s', privado.con_moneda(empresa, p_propina),
        privado.con_moneda(empresa, cuenta.total - p_propina)));
  end if;

  -- The till tells its cashier that somebody looks whether these have come.
  perform privado.avisar(caja.branch_id, jsonb_build_object('order_id', ids[1]),
    format('Transferencia de %s cobrada sin internet: revisa que haya llegado', privado.con_moneda(empresa, p.monto))
      || coalesce(format(' (referencia %s)', nullif(privado.recortar(p.referencia, 120), '')), ''))
  from jsonb_to_recordset(pagos) p (metodo text, monto numeric, referencia text, offline boolean)
  where p.metodo = 'transferencia' and p.offline and p.monto > 0;

  update public.orders o
  set status = 'pagado', payment_method = forma, cash_session_id = caja.id,
    -- Not before the drawer was opened: today's cash would be a card's of a day whose slips were compared long ago.
    paid_at = greatest(privado.hora_de_captura(p_paid_at), cuenta.ultimo, caja.opened_at), customer_id = coalesce(o.customer_id, socio)
  where o.id = any (ids);
  perform privado.registrar_pagos(ids, pagos);
  perform privado.recontar_caja(caja.id);
  perform privado.club_abonar(ids);
  perform privado.actualizar_mesas(array(select o.table_id from public.orders o where o.id = any (ids)));
  perform privado.descontar_recetas(ids);

  respuesta = jsonb_build_object('metodo', forma, 'cobrado', case when pagada_en_linea then 0 else cuenta.total end,
    'pagos', case when pagada_en_linea then '[]' else (
      select jsonb_agg(jsonb_build_object('metodo', p -> 'metodo', 'monto', p -> 'monto'))
      from jsonb_array_elements(pagos) p) end);
  perform privado.guardar_respuesta(empresa, llave, respuesta);
  return respuesta || '{"repetido": false}';
end $$;

-- Writes down what leaves the house without being paid at its price, for "Control de hoy": by whom, and on the evening in
-- which the backend heard of it. A device's clock has no say, and nobody can take it back: the ledger outlives a deleted
-- sale.
create or replace function privado.anotar_sin_venta(sucursal uuid, clase text, platillos bigint, monto numeric, motivo text, pedido uuid)
returns void language sql set search_path = ''
as $$
  insert into privado.sin_venta (branch_id, dia, clase, platillos, monto, motivo, order_id)
  select sucursal, privado.jornada(sucursal), clase, coalesce(platillos, 0), monto, motivo, pedido
  where monto > 0 or platillos > 0
$$;

create or replace function privado.cancelar(pedido uuid, motivo text) returns void language plpgsql set search_path = ''
as $$
declare
  mesa uuid;
begin
  update public.orders o
  set status = 'cancelado', cancelled_at = now(), cancelled_by = auth.uid(),
    cancel_reason = privado.recortar(motivo, 500)
  where o.id = pedido returning o.table_id into mesa;
  update public.delivery_assignments a set status = 'cancelled'
  where a.order_id = pedido and a.status in ('assigned', 'en_route');
  perform privado.actualizar_mesas(array[mesa]);
  perform privado.club_revertir(array[pedido]);
  perform privado.devolver_lo_que_sobra(pedido, 0, 'pago_cancelado', 'Cancelación');
end $$;

create or replace function public.cancelar_pedido(p_order_id uuid, p_motivo text, p_visto jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  pedido public.orders;
begin
  perform privado.exigir_sesion();
  select * into pedido from public.orders o
  where o.id = p_order_id and o.branch_id = any (privado.sucursales()) for no key update;
  if not found then
    raise exception 'El pedido ya no existe';
  end if;
  perform privado.exigir(pedido.branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if pedido.status = 'cancelado' then
    return;
  end if;
  if pedido.status = 'pagado' then
    raise exception 'El pedido ya se cobró y no se puede cancelar';
  end if;
  if coalesce(btrim(p_motivo), '') = '' then
    raise exception 'Escribe el motivo de la cancelación';
  end if;
  perform privado.exigir_cuenta_vista(p_visto, jsonb_build_object('total', pedido.total - pedido.discount_amount,
    'piezas', (select sum(i.quantity) from public.order_items i where i.order_id = p_order_id),
    'entregado', exists (select from public.delivery_assignments a where a.order_id = p_order_id and a.status = 'delivered')));
  if pedido.paid_online or not privado.tiene_rol('cajero') then
    perform privado.exigir_encargado(pedido.branch_id, 'La cancelación la');
  end if;
  perform privado.anotar_sin_venta(pedido.branch_id, 'anulado',
    (select sum(i.quantity) from public.order_items i where i.order_id = p_order_id), pedido.total - pedido.delivery_fee,
    privado.recortar(p_motivo), p_order_id);
  perform privado.cancelar(p_order_id, p_motivo);
end $$;

-- What a void leaves of a discount: no larger a share of the dishes that stay than it was of all, or than needs nobody's
-- word. Kept whole, a small discount on many dishes would be free food once most of them are taken off. The till reckons
-- the same while the void waits in its queue.
create or replace function privado.descuento_tras_anular(descuento numeric, platillos numeric, quedan numeric, decimales integer)
returns numeric language sql immutable set search_path = ''
as $$
  select least(descuento, greatest(privado.descuento_libre(quedan, decimales),
    privado.redondear_centavos(descuento::float8 * quedan::float8 / nullif(platillos, 0)::float8, decimales)))
$$;

-- Takes so many of a line out of its order. False: the PIN is wrong.
create or replace function privado.anular(linea uuid, escrito text, motivo text, cuantos integer, operacion uuid,
  hora timestamptz, sin_internet boolean, visto jsonb) returns boolean language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
  renglon public.order_items;
  quitados integer;
  platillos numeric;
  quedan numeric;
  descuento numeric;
  saldo numeric;
begin
  perform privado.exigir_sesion();
  linea = coalesce((select a.order_item_id from privado.alias_de_lineas a where a.id = linea), linea);
  select o.* into pedido from public.orders o join public.order_items i on i.order_id = o.id
  where i.id = linea and o.branch_id = any (privado.sucursales());
  -- Asked only after the line was looked for: the same void may just have removed the line.
  if exists (select from public.voided_order_items v
    where v.op_id = operacion and v.company_id = privado.empresa()) then
    return true;
  end if;
  if pedido.id is null then
    -- Somebody on line has taken off the same. Refused, it would hold back the charge that waits behind it.
    if sin_internet and exists (select from public.orders o
      where o.id::text = visto ->> 'pedido' and o.branch_id = any (privado.sucursales()))
    then
      return true;
    end if;
    raise exception 'El producto ya no está en la cuenta' using hint = 'cuenta_cambiada';
  end if;
  perform privado.exigir(pedido.branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if not privado.es_pin_de_cancelacion(pedido.branch_id, escrito) then
    return false;
  end if;

  select * into pedido from public.orders o where o.id = pedido.id for no key update;
  -- The same void may have been running until now.
  if exists (select from public.voided_order_items v where v.op_id = operacion) then
    return true;
  end if;
  select * into renglon from public.order_items i where i.id = linea;
  case
    when not found then raise exception 'El producto ya no está en la cuenta' using hint = 'cuenta_cambiada';
    when pedido.status = 'pagado' then raise exception 'La cuenta ya se cobró';
    when pedido.status = 'cancelado' then raise exception 'El pedido está cancelado';
    when coalesce(btrim(motivo), '') = '' then raise exception 'Escribe la razón de la eliminación';
    when not sin_internet and renglon.unit_price > 0 and exists (select from public.order_items i
        where i.order_id = pedido.id and i.promo_grupo = renglon.promo_grupo and i.unit_price = 0) then
      raise exception 'Elimina primero lo que la promoción da gratis';
    else null;
  end case;

  -- The till has checked the PIN before it asked for the reason. What that check allowed is this void, also when a queue
  -- brings it; one that has waited there does not use up what a manager has allowed since.
  perform privado.gastar_permiso(pedido.branch_id, case when sin_internet then hora else 'infinity' end);
  cuantos = greatest(cuantos, 1);
  if not sin_internet then
    perform privado.exigir_cuenta_vista(visto, jsonb_build_object('cantidad', renglon.quantity));
  elsif renglon.quantity < (visto ->> 'cantidad')::integer then
    -- Of what ran out, somebody on line has taken off the same. What the till saw left is what its guests have paid.
    cuantos = cuantos - ((visto ->> 'cantidad')::integer - renglon.quantity);
    if cuantos <= 0 then
      return true;
    end if;
  end if;
  quitados = least(cuantos, renglon.quantity);
  insert into public.voided_order_items (order_id, product_name, quantity, unit_price, subtotal, void_reason, voided_at,
    op_id)
  values (pedido.id, renglon.product_name, quitados, renglon.unit_price, renglon.unit_price * quitados,
    privado.recortar(motivo), greatest(privado.hora_de_captura(hora), renglon.created_at), operacion);
  perform privado.anotar_sin_venta(pedido.branch_id, 'anulado', quitados, renglon.unit_price * quitados,
    privado.recortar(motivo), pedido.id);
  if quitados = renglon.quantity then
    delete from public.order_items i where i.id = linea;
  else
    update public.order_items i set quantity = i.quantity - quitados, subtotal = i.unit_price * (i.quantity - quitados)
    where i.id = linea;
  end if;
  -- What is left of the discount comes first: balance pays the rest, and what these dishes no longer need of it goes back.
  platillos = greatest(pedido.total - pedido.delivery_fee, 0);
  pedido.total = greatest(pedido.total - renglon.unit_price * quitados, 0);
  quedan = greatest(pedido.total - pedido.delivery_fee, 0);
  descuento = least(quedan, privado.descuento_tras_anular(pedido.discount_amount - pedido.club_usado, platillos, quedan,
    privado.decimales(pedido.company_id)));
  saldo = least(pedido.club_usado, quedan - descuento);
  update public.orders o set total = pedido.total, discount_amount = descuento + saldo, club_usado = saldo
  where o.id = pedido.id;
  if not exists (select from public.order_items i where i.order_id = pedido.id) then
    perform privado.cancelar(pedido.id, 'Sin productos: ' || motivo);
    return true;
  elsif pedido.club_usado > saldo then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    values (pedido.company_id, pedido.customer_id, 'reverso', pedido.club_usado - saldo, pedido.id);
  end if;
  perform privado.devolver_lo_que_sobra(pedido.id, pedido.total - descuento - saldo, 'pago_de_mas',
    format('Se quitó %s × %s', quitados, renglon.product_name));
  return true;
end $$;

-- p_op_id: the device's key of the void. If the answer is lost, it comes again under the same key by the queue.
create or replace function public.void_order_item(p_item_id uuid, p_pin text, p_reason text, p_cantidad integer,
  p_op_id uuid default null, p_visto jsonb default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, null, false, p_visto) then
    return null;
  end if;
  return privado.rechazar('PIN incorrecto', 'pin_equivocado');
end $$;

create or replace function public.void_order_item_offline(p_op_id uuid, p_item_id uuid, p_pin text, p_reason text,
  p_cantidad integer, p_client_ts timestamptz, p_visto jsonb default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, p_client_ts, true, p_visto) then
    return '{"ok": true}';
  end if;
  return '{"ok": false, "error": "PIN incorrecto", "hint": "pin_equivocado"}';
end $$;

-- The branches at work, and on which terms each takes orders from the site.
create or replace function public.sucursales_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(v) - 'display_order' order by v.display_order, v.id), '[]') from (
    select b.id, b.slug, b.display_order, b.name, b.timezone, to_jsonb(s) as ajustes
    from public.branches b left join lateral (
      select a.branch_id, a.web_enabled, a.delivery_fee, a.delivery_min_order, a.envio_gratis, a.web_open_time,
        a.web_close_time, a.web_schedule_days,
        -- Without a zone no address is delivered to, and the site must not promise it for nothing.
        a.delivery_enabled and b.delivery_zone -> 2 is not null as delivery_enabled
      from public.business_settings a where a.branch_id = b.id
    ) s on true
    where b.company_id = p_company and b.is_active
  ) v
$$;

-- The dishes that the site sells, by name; with `p_cual` the one that an address names so, by its id or its readable name.
create or replace function public.platillos_del_sitio(p_company uuid, p_cual text default null) returns jsonb
language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(v) order by v.name, v.id), '[]') from (
    select p.id, p.slug, p.name, p.description, p.price, p.price_before, p.image_url, p.category_id, p.is_featured,
      p.etiqueta, p.no_disponible_en,
      exists (select from public.product_armado a where a.product_id = p.id) as se_arma,
      (select coalesce(jsonb_agg(jsonb_build_object('id', r.id, 'name', r.name, 'price', r.price)
          order by r.sort_order, r.id), '[]')
        from public.product_proteins r where r.product_id = p.id and r.is_active) as proteins
    from public.products p
    where p.company_id = p_company and p.available and p.internal_only is not true
      and (p_cual is null or p.slug = p_cual or p.id::text = lower(p_cual))
  ) v
$$;

-- The menu with all that stands around it, read with the visitor's own rights: on a slow line each further question would
-- keep a hungry person waiting. What of it can be ordered where is for the client to say.
create or replace function public.carta_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'categorias', (
      select coalesce(jsonb_agg(to_jsonb(v) order by v.display_order, v.id), '[]') from (
        select c.id, c.name, c.icon, c.display_order from public.categories c where c.company_id = p_company
      ) v),
    'platillos', public.platillos_del_sitio(p_company),
    'sucursales', public.sucursales_del_sitio(p_company),
    -- `regalo`: of so many of these dishes the cheapest is free. Null for promotions of another kind, and for one that wants
    -- dishes of several kinds: two drinks are not yet a drink and a taco.
    'ofertas', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'created_at' order by v.created_at, v.id), '[]') from (
        select m.id, m.created_at, m.name, m.description, m.valid_days, m.valid_from_time, m.valid_until_time,
          m.valid_dine_in, m.valid_pickup, m.valid_delivery,
          case when r.cuantos is not null then jsonb_build_object('cuantos', r.cuantos, 'platillos', case
            when r.participantes
              then array(select q.product_id from public.product_promotions q where q.promotion_id = m.id)
            else array(select p.id from public.products p
              where p.company_id = p_company and coalesce(p.category_id = r.categoria, true)) end) end as regalo
        from public.promotions m
        left join lateral (
          select sum(s.quantity) as cuantos, bool_or(s.must_be_participant) as participantes,
            min(s.category_id::text)::uuid as categoria
          from public.promotion_items s where s.promotion_id = m.id
          having count(distinct case when s.must_be_participant then 'participantes'
            else coalesce(s.category_id::text, 'cualquiera') end) = 1
        ) r on m.promotion_type = 'discount_cheapest'
        where m.company_id = p_company and privado.se_anuncia(m)
      ) v),
    -- For pages that were open before an update: they would take every promotion for one that gives a dish away.
    'promociones', '[]'::jsonb,
    'banners', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'sort_order' order by v.sort_order, v.id), '[]') from (
        select b.id, b.sort_order, b.image_url, b.title, b.link_url
        from public.menu_banners b where b.company_id = p_company and b.is_active
      ) v))
$$;

-- Notes under which name the restaurant's notices reach the caller's phone. A phone that changes hands goes to whoever has
-- signed in on it last: only it knows its name.
create or replace function public.registrar_dispositivo(
  p_token text, p_platform text, p_company uuid, p_customer uuid, p_branch uuid
) returns void language plpgsql security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
begin
  perform privado.exigir_sesion();
  if yo is null then
    raise exception 'Inicia sesión para continuar';
  end if;
  if p_company is distinct from privado.empresa_publica() or length(p_token) not between 1 and 4096 then
    raise exception 'No se pudo registrar el teléfono';
  end if;
  insert into public.device_tokens as d (token, platform, company_id, user_id, customer_id, branch_id)
  values (
    p_token, case when p_platform = 'ios' then 'ios' else 'android' end, p_company, yo,
    (select c.id from public.customers c where c.id = p_customer and c.company_id = p_company and c.user_id = yo),
    (select b.id from public.branches b where b.id = p_branch and b.company_id = p_company))
  on conflict (token) do update set platform = excluded.platform, company_id = excluded.company_id,
    user_id = excluded.user_id, customer_id = excluded.customer_id, branch_id = excluded.branch_id, enabled = true;
  -- Nobody has more phones than these, and each notice goes to all of them.
  delete from public.device_tokens d where d.token in (
    select e.token from public.device_tokens e where e.user_id = yo and e.token <> p_token
    order by e.created_at desc, e.token offset 9);
end $$;

grant execute on function public.slug_disponible to anon, authenticated;

revoke execute on function privado.olvidar_altas from public, anon, authenticated;

grant select (id, branch_id, name, is_active, impresora_tipo, impresora_host, impresora_puerto, impresora_nombre, impresora_ancho_mm, created_at) on public.work_areas to authenticated;
grant insert (id, branch_id, name, pin_code, is_active), update (name, pin_code, is_active), delete on public.work_areas to authenticated;

grant select, update (minutos_amarillo, minutos_rojo, updated_at) on public.kitchen_settings to authenticated;

grant execute on function public.cajas_sin_cajero to authenticated;

grant execute on function public.abrir_caja to authenticated;

grant execute on function public.registrar_retiro to authenticated;

grant execute on function public.declarar_cierre to authenticated;

grant execute on function public.registrar_dispositivo_pos to authenticated;

grant execute on function public.registrar_conflicto_sync to authenticated;

grant execute on function public.cobros_sin_registrar to authenticated;

grant execute on function public.rondas_sin_registrar to authenticated;

grant execute on function public.resolver_conflicto_sync to authenticated;

grant execute on function public.reclamar_comanda to authenticated;

grant execute on function public.confirmar_comanda to authenticated;

grant execute on function public.latido_comandera to authenticated;

grant execute on function public.registrar_consumo_interno to authenticated;

grant select on public.conflictos_sync to authenticated;

grant execute on function public.time_clock_punch to authenticated;

grant execute on function public.corregir_turno to authenticated;

grant execute on function public.generate_recurring_checklist_assignments to authenticated;

revoke execute on function privado.tareas_periodicas from public, anon, authenticated;

grant execute on function public.ventas_periodo to authenticated;

grant execute on function public.terminadas_por_pagar to authenticated;

grant execute on function public.resultados_periodo to authenticated;

grant execute on function public.cerrar_mes_sucursal to authenticated;

grant execute on function public.cierres_de_sucursal to authenticated;

grant select, insert (id, name, phone, email, notes, source), update (name, phone, notes), delete on public.customers to authenticated;

grant select, insert (id, customer_id, address, cross_streets, notes, is_default, latitude, longitude), update (is_default), delete on public.customer_addresses to authenticated;

grant select on public.club_config to anon, authenticated;

grant select on public.club_movimientos to authenticated;

grant select, delete on public.device_tokens to authenticated;

grant select on public.push_campaigns to authenticated;

grant select on public.coverage_misses to authenticated;

grant execute on function public.libro_de_clientes to authenticated;

grant execute on function public.carta_de_promocion to authenticated;

grant execute on function public.push_permitir to authenticated;

grant execute on function public.club_estado to authenticated;

grant execute on function public.club_inscribir to authenticated;

grant execute on function public.club_ajuste to authenticated;

grant execute on function public.cliente_reunir to authenticated;

grant execute on function public.club_buscar to authenticated;

grant execute on function public.club_pedir_codigo to authenticated;

grant execute on function public.club_autorizar to authenticated;

grant execute on function public.caja_ligar_cliente to authenticated;

grant execute on function public.club_guardar_config to authenticated;

grant execute on function public.club_resumen to authenticated;

grant execute on function public.clientes_con_compras to authenticated;

grant execute on function public.pedidos_sin_ver to authenticated;

grant execute on function public.terminados_en_cocina to authenticated;

grant execute on function public.rondas_listas to authenticated;

grant execute on function public.pedidos_de_cocina to authenticated;

grant select, insert (order_item_id, branch_id), delete on public.kitchen_crossed_items to authenticated;

grant select, insert (batch_id, branch_id), delete on public.kitchen_completed_batches to authenticated;

grant select on public.comandera_estaciones to authenticated;

grant execute on function public.kds_entrar to authenticated;

grant execute on function public.kds_reanudar to authenticated;

grant execute on function public.kds_salir to authenticated;

grant execute on function public.kds_confirmar to authenticated;

grant execute on function public.kds_marcar_preparando to authenticated;

grant execute on function public.receta_de_platillo to authenticated;

grant execute on function public.kds_pines_admin to authenticated;

grant execute on function public.kds_guardar_pin to authenticated;

grant execute on function public.cocina_panel to authenticated;

grant select on public.companies to authenticated;
grant update (name, contact) on public.companies to authenticated;

grant select (id, company_id, name, slug, timezone, is_active, display_order, whatsapp, address, phone, lat, lng, pagina, resena_url, delivery_zone, checar_donde_sea, created_at, updated_at) on public.branches to anon, authenticated;
grant select (pagina_apagada) on public.branches to authenticated;
grant insert, update on public.branches to authenticated;

grant select (id, user_id, company_id, full_name, bio, avatar_url, created_at, updated_at) on public.profiles to authenticated;
grant update (full_name, phone, bio, avatar_url, updated_at) on public.profiles to authenticated;

grant select on public.user_roles to authenticated;

grant select, insert on public.user_branches to authenticated;

grant execute on function public.check_void_pin to authenticated;

grant execute on function public.set_pin_cancelacion to authenticated;

grant execute on function public.pin_cancelacion_estado to authenticated;

grant execute on function privado.fundir to authenticated;

grant execute on function privado.exigir_lo_leido to authenticated;

grant execute on function public.cobrado_con_tarjeta to authenticated;

grant select, insert, update on privado.mp_lecturas to service_role;

grant execute on function privado.anotar_propinas to service_role;

revoke execute on function privado.lecturas_pendientes from public, anon, authenticated;

revoke execute on function public.mp_lecturas_tomar from public, anon, authenticated;
grant execute on function public.mp_lecturas_tomar to service_role;

grant execute on function public.mp_permitir to authenticated;

grant execute on function public.comision_por_leer to authenticated;

grant execute on function public.conciliacion_terminal to authenticated;

grant execute on function public.mp_marcar_revisado to authenticated;

grant execute on function public.conciliacion_tarjeta to authenticated;

grant execute on function public.mp_marcar_cargo to authenticated;

grant execute on function public.integraciones_permitir to authenticated;

grant select, insert on privado.cuentas_anteriores to service_role;

grant select on privado.business_settings to anon, authenticated;
grant update on privado.business_settings to authenticated;
grant all on privado.business_settings to service_role;

grant select on public.business_settings to anon, authenticated;
grant update (web_enabled, delivery_enabled, pickup_enabled, delivery_fee, delivery_min_order, envio_gratis, web_open_time, web_close_time, web_schedule_days) on public.business_settings to authenticated;

grant select on public.closure_days to anon, authenticated;
grant insert (branch_id, date, reason), delete on public.closure_days to authenticated;

grant select on public.company_integrations to authenticated;

revoke execute on function privado.dominios_pendientes from public, anon, authenticated;

grant execute on function public.equipo_permitir_alta to authenticated;

grant execute on function public.equipo_de_alta to authenticated;

grant execute on function public.equipo_permitir_cambio to authenticated;

grant execute on function public.equipo_quitar_sucursales to authenticated;

grant execute on function public.equipo_acceso to authenticated;

grant execute on function public.equipo_borrar to authenticated;

grant execute on function public.cuenta_probada to authenticated;

grant execute on function public.equipo_salir to authenticated;

grant execute on function public.contactos_del_equipo to authenticated;

grant execute on function public.personal_de_sucursal to authenticated;

grant execute on function public.usuarios_estado to authenticated;

grant execute on function public.terminar_recurrente to authenticated;

grant select, delete, insert (id, branch_id, name, amount, expense_date, category, evidence_url, notes, por_pagar_a, pagado_en, needs_review, payment_method, source, supplier), update (name, amount, expense_date, category, evidence_url, notes, por_pagar_a, pagado_en, needs_review, payment_method, source, supplier) on public.expenses to authenticated;

grant select, update (status) on public.expense_items to authenticated;

grant select, insert, delete on public.additional_income to authenticated;

grant select, insert, update on public.fixed_expenses to authenticated;

grant select, insert, update on public.payroll to authenticated;

grant select, insert, delete on public.pagos_fijos to authenticated;

grant select, insert, delete on public.pagos_nomina to authenticated;

grant select, insert, delete on public.costos_centrales to authenticated;

grant select, insert, delete on public.saldos_movimientos to authenticated;

grant select, insert, update on public.reparto_config to authenticated;

grant select, insert, delete on public.reparto_socios to authenticated;

grant select, insert, delete on public.repartos_mes to authenticated;

grant select, insert, delete on public.inversion_participaciones to authenticated;

grant select, insert, delete on public.inversion_aportaciones to authenticated;

grant select, insert, delete on public.inversion_repartos to authenticated;

grant select on public.cierres_mes to authenticated;

grant select on public.mp_cargos to authenticated;

grant execute on function public.totales_contables to authenticated;

grant execute on function public.partidas_de_gastos to authenticated;

grant execute on function public.mismo_monto to authenticated;

grant execute on function public.aplicar_partida_gasto to authenticated;

grant execute on function public.reabrir_partida_gasto to authenticated;

grant execute on function public.servicio_de_sucursal to authenticated;

grant execute on function public.sucursales_sin_conexion to anon, authenticated;

grant execute on function public.estorbos_del_sitio to authenticated;

grant execute on function public.guardar_comandera to authenticated;

grant execute on function public.guardar_impresora_area to authenticated;

grant execute on function public.guardar_diseno_ticket to authenticated;

grant execute on function public.exigir_impresion to authenticated;

grant select, insert, update, delete on public.suppliers to authenticated;

grant select, insert, delete on public.ingredients to authenticated;
grant update (name, unit, type, min_stock_alert, cost_per_unit, supplier_id, notes, yield_factor) on public.ingredients to authenticated;

grant select, insert, update, delete on public.product_recipes to authenticated;

grant select, insert, update, delete on public.ingredient_conversions to authenticated;

grant select, insert, delete on public.conversion_inputs to authenticated;

grant select, insert, update, delete on public.compound_recipes to authenticated;

grant select, insert, delete on public.compound_recipe_ingredients to authenticated;

grant select, insert (branch_id, ingredient_id, min_stock_alert), update (branch_id, ingredient_id, min_stock_alert) on public.branch_stock to authenticated;

grant select on public.stock_movements to authenticated;

grant select on public.bodegas to authenticated;

grant select on public.bodega_stock to authenticated;

grant select on public.bodega_compras to authenticated;

grant select on public.bodega_compra_items to authenticated;

grant select on public.bodega_movimientos to authenticated;

grant select on public.traspasos to authenticated;

grant select on public.traspaso_items to authenticated;

grant execute on function public.apply_stock_movement to authenticated;

grant execute on function public.fijar_stock to authenticated;

grant execute on function public.produce_compound to authenticated;

grant execute on function public.bodega_ajustar to authenticated;

grant execute on function public.bodega_fijar_minimo to authenticated;

grant execute on function privado.apartar_costos to authenticated;

grant execute on function public.bodega_registrar_compra to authenticated;

grant execute on function public.bodega_eliminar_compra to authenticated;

grant execute on function public.bodega_crear_traspaso to authenticated;

grant execute on function public.traspaso_cancelar to authenticated;

grant execute on function public.traspaso_recibir to authenticated;

grant execute on function public.eliminar_venta to authenticated;

grant execute on function public.resumen_de_gastos to authenticated;

grant execute on function public.update_company_profile to authenticated;

grant select on public.categories to anon;
grant select, insert, update, delete on public.categories to authenticated;

grant select (id, company_id, category_id, slug, name, description, price, price_before, image_url, etiqueta, available, no_disponible_en, internal_only, is_featured) on public.products to anon;
grant select, insert, update, delete on public.products to authenticated;

grant select on public.product_proteins to anon;
grant select, insert, update, delete on public.product_proteins to authenticated;

grant select on public.product_armado to anon, authenticated;

grant select on public.promotions to anon;
grant select, insert, update, delete on public.promotions to authenticated;

grant select on public.promotion_items to anon;
grant select, insert, update, delete on public.promotion_items to authenticated;

grant select on public.product_promotions to anon;
grant select, insert, delete on public.product_promotions to authenticated;

grant select on public.menu_banners to anon;
grant select, insert, update, delete on public.menu_banners to authenticated;

grant execute on function public.cambiar_disponibilidad_sucursal to authenticated;

revoke execute on function privado.terminar_agotados from public, anon, authenticated;

grant execute on function public.vendidos_por_producto to authenticated;

grant execute on function privado.mover_en_lista to authenticated;

grant execute on function public.mover_categoria to authenticated;

grant execute on function public.mover_banner to authenticated;

grant execute on function public.guardar_receta to authenticated;

grant execute on function public.cambiar_areas_de_platillos to authenticated;

grant execute on function public.guardar_proteinas to authenticated;

grant execute on function privado.guardar_ranuras to authenticated;

grant execute on function public.guardar_promocion to authenticated;

grant execute on function public.onboarding_guardar to authenticated;

revoke execute on function privado.sumar_ventas_diarias from public, anon, authenticated;

revoke execute on function privado.anotar_en_bitacora from public, anon, authenticated;

grant execute on function public.plataforma_resumen to authenticated;

grant execute on function public.plataforma_empresas to authenticated;

grant execute on function public.plataforma_empresa to authenticated;

grant execute on function public.plataforma_auditoria to authenticated;

grant execute on function public.plataforma_admins to authenticated;

grant execute on function public.plataforma_admin_agregar to authenticated;

grant execute on function public.plataforma_admin_quitar to authenticated;

grant execute on function public.plataforma_verificar_dominio to authenticated;

grant select on privado.devoluciones to service_role;

revoke execute on function privado.pagos_pendientes from public, anon, authenticated;

revoke execute on function privado.pedir_revision_de_pagos from public, anon, authenticated;

grant execute on function public.comanda_en_papel to authenticated;

grant select, insert, update, delete on public.checklist_areas to authenticated;

grant select, insert, update, delete on public.checklist_templates to authenticated;

grant select, insert, update, delete on public.checklist_tasks to authenticated;

grant select, insert (id, branch_id, template_id, assigned_to, assigned_by, due_date, due_time, recurring_days), update (status, started_at, completed_at, notes, supervisor_approved_at, supervisor_approved_by) on public.checklist_assignments to authenticated;

grant select, insert (id, branch_id, assignment_id, task_id, completed_by, notes, value_recorded, is_compliant), update (notes, is_compliant), delete on public.checklist_task_completions to authenticated;

grant select, insert (id, branch_id, completion_id, photo_url, is_live_photo, metadata) on public.checklist_evidence_photos to authenticated;

grant select, insert (id, branch_id, title, description, area_id, priority, status, created_by, assigned_to, assigned_at, due_date, resolution_time_hours, requires_evidence), update (status, resolved_at, resolved_by) on public.repair_tickets to authenticated;

grant select, insert (id, branch_id, ticket_id, user_id, message, old_status, new_status) on public.repair_ticket_updates to authenticated;

grant select, insert, update, delete on public.kb_categories to authenticated;

grant select, insert, update, delete on public.kb_articles to authenticated;

grant select on public.time_clock_entries to authenticated;

grant select, insert, update on public.user_view_preferences to authenticated;

grant execute on function public.resolve_company to anon, authenticated;

grant execute on function public.is_platform_admin to authenticated;

grant execute on function public.onboarding_estado to authenticated;

grant execute on function public.update_company_content to authenticated;

grant execute on function auth_hooks.redireccion_permitida to service_role;

grant execute on function auth_hooks.restaurante_de to service_role;

grant execute on function auth_hooks.equipo to service_role;

grant execute on function auth_hooks.equipo_de_fila to service_role;

grant execute on function privado.guardar_entradas to authenticated;

grant execute on function privado.guardar_componentes to authenticated;

grant execute on function privado.preparado to authenticated;

grant execute on function public.guardar_preparado to authenticated;

grant execute on function public.carga_de_repartidores to authenticated;

grant select, insert (order_id, driver_id, status, branch_id), update (driver_id, status, assigned_at, started_at, delivered_at, current_lat, current_lng, location_updated_at) on public.delivery_assignments to authenticated;

grant execute on function public.levantar_pedido_de_llamada to authenticated;

grant execute on function public.ventas_detalladas to authenticated;

grant execute on function public.tiempos_cocina to authenticated;

grant execute on function public.detalle_entrega to authenticated;

grant execute on function public.saldos_cuentas to authenticated;

grant execute on function public.mis_sucursales_inversion to authenticated;

grant execute on function public.panel_inversionista to authenticated;

revoke execute on function privado.olvidar_visitas from public, anon, authenticated;

grant select on public.company_content to anon, authenticated;

grant select (company_id, host, verified_at, estado) on public.company_domains to authenticated;

grant select on public.sitio_editor_borradores to authenticated;

grant select on public.sitio_versiones to authenticated;

grant select, insert (estado, entradas, archivos, creado_por), update (estado, entradas, archivos, resultado) on public.sitio_ia_borradores to authenticated;

grant insert (company_id, visitor_id, session_id, event, path, product_id, order_id, value, referrer, utm_source, utm_campaign, device) on public.site_events to anon, authenticated;

grant execute on function public.sitio_editor_guardar to authenticated;

grant execute on function public.sitio_editor_publicar to authenticated;

grant execute on function public.sitio_editor_descartar to authenticated;

grant execute on function public.sitio_editor_restaurar to authenticated;

grant execute on function public.sitio_editor_apartar to authenticated;

grant execute on function public.sitio_ia_cuota to authenticated;

grant execute on function public.sitio_ia_publicar to authenticated;

grant execute on function public.sucursales_terminales_mp to authenticated;

grant execute on function public.cambiar_pagina_de_sucursal to authenticated;

grant execute on function public.lo_que_deja_sucursal to authenticated;

grant execute on function public.eliminar_sucursal to authenticated;

grant execute on function public.control_del_dia to authenticated;

grant execute on function public.clientela_periodo to authenticated;

grant execute on function public.site_funnel to authenticated;

grant execute on function public.ia_permitir to authenticated;

grant select, insert, delete, update (name, color, shape, position_x, position_y, width, height, display_order) on public.floor_plan_areas to authenticated;

grant select, insert, delete, update (table_number, capacity, status, floor_plan_area_id, position_x, position_y) on public.restaurant_tables to authenticated;

grant select, insert (id, user_id, branch_id, status, opening_balance), update (status, closed_at, expected_cash, actual_cash, card_total, web_total, other_total, discrepancy, notes) on public.cash_register_sessions to authenticated;

grant select, insert (id, session_id, amount, reason, user_id, branch_id) on public.cash_withdrawals to authenticated;

grant select, update (table_id, driver_id) on public.orders to authenticated;

grant select on public.order_items to authenticated;

grant select on public.order_payments to authenticated;

grant select on public.voided_order_items to authenticated;

grant select on privado.internal_consumption to authenticated;
grant all on privado.internal_consumption to service_role;

grant select on public.internal_consumption to authenticated;

grant select on public.deleted_sales_audit to authenticated;

grant select on public.order_feedback to authenticated;

grant execute on function privado.lleva_platillos to anon, authenticated;

grant execute on function privado.se_anuncia to anon, authenticated;

grant execute on function public.crear_pedido_local to authenticated;

grant select on public.pagos_de_pedidos to authenticated, service_role;

grant execute on function public.cobrar_cuenta to authenticated;

grant execute on function public.cancelar_pedido to authenticated;

grant execute on function public.void_order_item to authenticated;

grant execute on function public.void_order_item_offline to authenticated;

grant execute on function public.sucursales_del_sitio to anon, authenticated;

grant execute on function public.platillos_del_sitio to anon, authenticated;

grant execute on function public.carta_del_sitio to anon, authenticated;

grant execute on function public.registrar_dispositivo to authenticated;

insert into privado.dominios_plataforma values ('localhost'), ('tavrix.mx');

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('avatars', 'avatars', true, 10485760, '{image/*}'),
  ('product-images', 'product-images', true, 5242880, '{image/jpeg,image/png,image/webp}'),
  ('menu-banners', 'menu-banners', true, 10485760, '{image/jpeg,image/png,image/webp}'),
  ('company-assets', 'company-assets', true, 2097152,
    '{image/png,image/jpeg,image/webp,image/svg+xml,image/x-icon,image/vnd.microsoft.icon,image/gif}'),
  -- Photos of tasks arrive as the camera took them.
  ('checklist-evidence', 'checklist-evidence', false, 31457280, '{image/jpeg}'),
  ('expense-evidence', 'expense-evidence', false, 20971520, '{image/*,application/pdf}'),
  ('sitio-ia', 'sitio-ia', false, 20971520,
    '{image/png,image/jpeg,image/webp,image/heic,image/heif,application/pdf}');

do $$
begin
  if (select count(*) from pg_available_extensions where name in ('pg_cron', 'pg_net')) = 2 then
    create extension if not exists pg_cron;
    create extension if not exists pg_net;
    perform cron.schedule('revisar-pagos', '*/2 * * * *', 'select privado.pedir_revision_de_pagos()');
  end if;
exception when others then
  raise warning 'No scheduler for privado.pedir_revision_de_pagos: %', sqlerrm;
end $$;

do $$
begin
  if exists (select from pg_available_extensions where name = 'pg_cron') then
    create extension if not exists pg_cron;
    perform cron.schedule('tareas-periodicas', '*/15 * * * *', 'select privado.tareas_periodicas()');
  end if;
exception when others then
  -- Installed but not loaded, or at work for another database of the same server: there our own server does it.
  raise warning 'No scheduler for privado.tareas_periodicas: %', sqlerrm;
end $$;

select privado.acotar_tablas();
