-- Ingredients with their recipes, the stock of every branch, and the central warehouse that supplies them.
--
-- As in the menu, every row carries its restaurant and every reference includes it. Quantities are in the
-- ingredient's own unit, costs per one such unit.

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
create trigger empresa_segun_sucursal before insert or update on public.branch_stock
  for each row execute function privado.empresa_segun_sucursal();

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
create trigger empresa_segun_sucursal before insert or update on public.stock_movements
  for each row execute function privado.empresa_segun_sucursal();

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
create trigger empresa_segun_sucursal before insert or update on public.traspasos
  for each row execute function privado.empresa_segun_sucursal();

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

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- Saving a minimum writes the row's key again, so the administration may write the key: without this a stock
-- could be carried over to another ingredient or branch.
create function privado.rechazar_cambio_de_existencia() returns trigger language plpgsql set search_path = ''
as $$ begin raise exception 'Una existencia no puede pasar a otro insumo ni a otra sucursal'; end $$;
create trigger rechazar_cambio_de_existencia before update on public.branch_stock for each row
  when ((old.branch_id, old.ingredient_id) is distinct from (new.branch_id, new.ingredient_id))
  execute function privado.rechazar_cambio_de_existencia();

create function privado.sumar_existencia() returns trigger language plpgsql security definer set search_path = ''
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
create function privado.rechazar_borrado_con_existencia() returns trigger language plpgsql set search_path = ''
as $$
begin
  if exists (select from public.companies e where e.id = old.company_id) then
    raise exception 'Todavía hay existencias: déjalas en 0 con un conteo antes de eliminarlo';
  end if;
  return old;
end $$;
create trigger rechazar_borrado_con_existencia before delete on public.branch_stock for each row
  when (old.current_stock <> 0) execute function privado.rechazar_borrado_con_existencia();

-- Every restaurant gets its warehouse here: no screen creates one.
create function privado.crear_bodega() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.bodegas (company_id) values (new.id);
  return new;
end $$;
create trigger crear_bodega after insert on public.companies
  for each row execute function privado.crear_bodega();
insert into public.bodegas (company_id) select id from public.companies;

-- ---------------------------------------------------------------------------------------------------------
-- Rights: definitions are the administration's to write; stock and warehouse change only through functions.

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

grant select, insert, update, delete on public.suppliers to authenticated;
create policy administracion on public.suppliers for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- A branch sees what the warehouse sent. Costs stand beside it, so nobody else reads them; cooks ask receta_de_platillo.
grant select, insert, delete on public.ingredients to authenticated;
grant update (name, unit, type, min_stock_alert, cost_per_unit, supplier_id, notes, yield_factor)
  on public.ingredients to authenticated;
create policy personal_lee on public.ingredients for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));
create policy administracion_crea on public.ingredients for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and current_stock = 0);
create policy administracion_cambia on public.ingredients for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_borra on public.ingredients for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, update, delete on public.product_recipes to authenticated;
create policy personal_lee on public.product_recipes for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cocinero')));
create policy administracion_escribe on public.product_recipes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, update, delete on public.ingredient_conversions to authenticated;
create policy administracion on public.ingredient_conversions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, delete on public.conversion_inputs to authenticated;
create policy administracion on public.conversion_inputs for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, update, delete on public.compound_recipes to authenticated;
create policy administracion on public.compound_recipes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, delete on public.compound_recipe_ingredients to authenticated;
create policy administracion on public.compound_recipe_ingredients for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert (branch_id, ingredient_id, min_stock_alert), update (branch_id, ingredient_id, min_stock_alert)
  on public.branch_stock to authenticated;
create policy administracion on public.branch_stock for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.stock_movements to authenticated;
create policy administracion_lee on public.stock_movements for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.bodegas to authenticated;
create policy administracion_lee on public.bodegas for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.bodega_stock to authenticated;
create policy administracion_lee on public.bodega_stock for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.bodega_compras to authenticated;
create policy administracion_lee on public.bodega_compras for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.bodega_compra_items to authenticated;
create policy administracion_lee on public.bodega_compra_items for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.bodega_movimientos to authenticated;
create policy administracion_lee on public.bodega_movimientos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- Whoever runs the branch receives what was sent to it. The restaurant is named for the index by date, without which the
-- warehouse would read all transfers of all years to show the last ones.
grant select on public.traspasos to authenticated;
create policy encargados_leen on public.traspasos for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

grant select on public.traspaso_items to authenticated;
create policy encargados_leen on public.traspaso_items for select to authenticated
  using (company_id = (select privado.empresa())
    and exists (select from public.traspasos t where t.id = traspaso_id));

alter publication supabase_realtime add table public.ingredients, public.branch_stock, public.suppliers;
