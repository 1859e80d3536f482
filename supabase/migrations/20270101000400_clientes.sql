-- The restaurant's customers, its loyalty club, and how it reaches them.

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

-- ---------------------------------------------------------------------------------------------------------
-- Functions

create function privado.dejar_una_direccion_principal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  update public.customer_addresses set is_default = false
    where customer_id = new.customer_id and company_id = new.company_id and is_default and id <> new.id;
  return new;
end $$;
create trigger dejar_una_direccion_principal before insert or update of is_default on public.customer_addresses
  for each row when (new.is_default) execute function privado.dejar_una_direccion_principal();

-- The restaurant may correct a customer's number; whether he has the new one is for him to prove.
create function privado.telefono_sin_probar() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.telefono_verificado = false;
  return new;
end $$;
create trigger telefono_sin_probar before update of phone on public.customers
  for each row when (new.phone <> old.phone) execute function privado.telefono_sin_probar();

-- The club's rules are changed and never created by the settings screen.
create function privado.crear_reglas_del_club() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into public.club_config (company_id) values (new.id);
  return new;
end $$;
create trigger crear_reglas_del_club after insert on public.companies
  for each row execute function privado.crear_reglas_del_club();
insert into public.club_config (company_id) select id from public.companies;

-- ---------------------------------------------------------------------------------------------------------
-- Rights. Customers reach their own data through functions only; these are the staff's.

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

grant select, insert (id, name, phone, email, notes, source), update (name, phone, notes), delete
  on public.customers to authenticated;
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

grant select, insert (id, customer_id, address, cross_streets, notes, is_default, latitude, longitude),
  update (is_default), delete on public.customer_addresses to authenticated;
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

grant select on public.club_config to anon, authenticated;
create policy publico_lee on public.club_config for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));
create policy personal_lee on public.club_config for select to authenticated
  using (company_id = (select privado.empresa()));

grant select on public.club_movimientos to authenticated;
create policy administracion_lee on public.club_movimientos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, delete on public.device_tokens to authenticated;
create policy propio_lee on public.device_tokens for select to authenticated
  using (user_id = (select auth.uid()));
create policy administracion_lee on public.device_tokens for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy propio_borra on public.device_tokens for delete to authenticated
  using (user_id = (select auth.uid()));

grant select on public.push_campaigns to authenticated;
create policy administracion_lee on public.push_campaigns for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.coverage_misses to authenticated;
create policy administracion_lee on public.coverage_misses for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

alter publication supabase_realtime add table public.customers;
