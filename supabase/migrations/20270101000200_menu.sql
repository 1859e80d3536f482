-- What the restaurant sells: its dishes, how they are chosen, and what the public menu shows.
--
-- Every row carries its restaurant and every reference includes it, so that nothing can hang on the dish of
-- another restaurant.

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

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- The dish's address on the public site. It stays when the dish is renamed, so that shared links go on working.
create function privado.poner_slug() returns trigger language plpgsql set search_path = ''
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
create function privado.anunciar_platillo() returns trigger language plpgsql set search_path = ''
as $$
begin
  update public.products p set price = p.price where p.id in (old.product_id, new.product_id);
  return null;
end $$;
create trigger anunciar_platillo after insert or update or delete on public.product_proteins
  for each row execute function privado.anunciar_platillo();

-- ---------------------------------------------------------------------------------------------------------
-- Rights: the staff reads its own restaurant's menu, the administration writes it, the public sees what is on it.

alter table public.categories enable row level security;
alter table public.products enable row level security;
alter table public.product_proteins enable row level security;
alter table public.product_armado enable row level security;
alter table public.promotions enable row level security;
alter table public.promotion_items enable row level security;
alter table public.product_promotions enable row level security;
alter table public.menu_banners enable row level security;

grant select on public.categories to anon;
grant select, insert, update, delete on public.categories to authenticated;
create policy publico_lee on public.categories for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));
create policy personal_lee on public.categories for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.categories for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- A till reads every column. Once its session has ended, that read must fail and not hand it the public menu or
-- an empty one, which it would keep as its own.
grant select (id, company_id, category_id, slug, name, description, price, price_before, image_url, etiqueta,
  available, no_disponible_en, internal_only, is_featured) on public.products to anon;
grant select, insert, update, delete on public.products to authenticated;
create policy publico_lee on public.products for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and available and not internal_only);
create policy personal_lee on public.products for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.products for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (work_area_id is null or exists (select from public.work_areas a where a.id = work_area_id)));

-- What belongs to a dish or a promotion is public as long as the caller may see that dish or promotion.
grant select on public.product_proteins to anon;
grant select, insert, update, delete on public.product_proteins to authenticated;
create policy publico_lee on public.product_proteins for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active
    and exists (select from public.products p where p.id = product_id));
create policy personal_lee on public.product_proteins for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.product_proteins for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.product_armado to anon, authenticated;
create policy publico_lee on public.product_armado for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.products p where p.id = product_id));
create policy personal_lee on public.product_armado for select to authenticated
  using (company_id = (select privado.empresa()));

grant select on public.promotions to anon;
grant select, insert, update, delete on public.promotions to authenticated;
create policy publico_lee on public.promotions for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);
create policy personal_lee on public.promotions for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.promotions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, update, delete on public.promotion_items to authenticated;
create policy personal_lee on public.promotion_items for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.promotion_items for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.product_promotions to anon;
grant select, insert, delete on public.product_promotions to authenticated;
create policy publico_lee on public.product_promotions for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.promotions p where p.id = promotion_id));
create policy personal_lee on public.product_promotions for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.product_promotions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.menu_banners to anon;
grant select, insert, update, delete on public.menu_banners to authenticated;
create policy publico_lee on public.menu_banners for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);
create policy personal_lee on public.menu_banners for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.menu_banners for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

alter publication supabase_realtime add table public.categories, public.products, public.promotions,
  public.promotion_items;
