-- What is sold and how it is charged: tables, cash-register sessions, orders with their lines and payments.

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
create view public.internal_consumption with (security_invoker = true) as
  select id, branch_id, fecha, kind, product_id, product_name, quantity, unit_price,
    case when (select privado.tiene_rol('admin', 'co_admin', 'encargado')) then unit_cost end as unit_cost,
    person_name, reason, created_at
  from privado.internal_consumption;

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

-- ---------------------------------------------------------------------------------------------------------
-- Functions

create function privado.situar_pedido() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  new.table_branch_id = new.branch_id;
  return new;
end $$;
create trigger situar_pedido before insert or update of branch_id, table_id on public.orders
  for each row execute function privado.situar_pedido();

create function privado.empresa_segun_pedido() returns trigger language plpgsql security definer set search_path = ''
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

-- The roles that sell or cook.
create function privado.atiende_pedidos() returns boolean language sql stable set search_path = ''
as $$ select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero') $$;

-- Column rights are the same for all staff. This keeps single columns for the roles named by the trigger.
create function privado.exigir_rol() returns trigger language plpgsql set search_path = ''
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

-- ---------------------------------------------------------------------------------------------------------
-- Rights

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

grant select, insert, delete,
  update (name, color, shape, position_x, position_y, width, height, display_order)
  on public.floor_plan_areas to authenticated;
create policy personal_lee on public.floor_plan_areas for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));
create policy admin_crea on public.floor_plan_areas for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
create policy admin_cambia on public.floor_plan_areas for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
create policy admin_borra on public.floor_plan_areas for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

grant select, insert, delete,
  update (table_number, capacity, status, floor_plan_area_id, position_x, position_y)
  on public.restaurant_tables to authenticated;
create policy personal_lee on public.restaurant_tables for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));
create policy admin_crea on public.restaurant_tables for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
create policy servicio_cambia on public.restaurant_tables for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'mesero')));
create policy admin_borra on public.restaurant_tables for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

grant select, insert (id, user_id, branch_id, status, opening_balance),
  update (status, closed_at, expected_cash, actual_cash, card_total, web_total, other_total, discrepancy, notes)
  on public.cash_register_sessions to authenticated;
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

grant select, insert (id, session_id, amount, reason, user_id, branch_id)
  on public.cash_withdrawals to authenticated;
create policy caja_lee on public.cash_withdrawals for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (user_id = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));
create policy caja_retira on public.cash_withdrawals for insert to authenticated
  with check (user_id = (select auth.uid())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and exists (select from public.cash_register_sessions s
      where s.id = session_id and s.branch_id = cash_withdrawals.branch_id
        and s.user_id = (select auth.uid()) and s.status = 'open'));

-- Orders come into being and change through functions. By itself the client only moves an account to another
-- table and names the driver.
-- The policies for reading begin with the same condition on the restaurant: it is what they have in common, and so the
-- one by which an index is used when a report names no branch.
grant select, update (table_id, driver_id) on public.orders to authenticated;
-- With an order come its customer's phone and address, so a kitchen's tablet sees those on the fire and of the last day.
create policy personal_lee on public.orders for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.atiende_pedidos())
    and ((select privado.rol()) <> 'cocinero' or status in ('pendiente', 'preparando', 'preparado')
      or created_at > now() - interval '1 day' or paid_at > now() - interval '1 day'));
create policy servicio_cambia on public.orders for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and status in ('pendiente', 'preparando', 'preparado')
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'mesero')));

grant select on public.order_items to authenticated;
-- All lines together would tell a stolen tablet what the restaurant has ever sold.
create policy personal_lee on public.order_items for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.atiende_pedidos())
    and ((select privado.rol()) <> 'cocinero' or created_at > now() - interval '1 day'
      or exists (select from public.orders o where o.id = order_id)));

-- Whoever is bound to branches sees what was paid and taken off there.
grant select on public.order_payments to authenticated;
create policy caja_lee on public.order_payments for select to authenticated
  using (company_id = (select privado.empresa()) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero')) and exists (select from public.orders o where o.id = order_id)));

grant select on public.voided_order_items to authenticated;
create policy caja_lee on public.voided_order_items for select to authenticated
  using (company_id = (select privado.empresa()) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero')) and exists (select from public.orders o where o.id = order_id)));

grant select on privado.internal_consumption, public.internal_consumption to authenticated;
grant all on privado.internal_consumption to service_role;
create policy personal_lee on privado.internal_consumption for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.rol()) <> 'inversionista');

grant select on public.deleted_sales_audit to authenticated;
create policy administracion_lee on public.deleted_sales_audit for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.order_feedback to authenticated;
create policy administracion_lee on public.order_feedback for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

alter publication supabase_realtime add table
  public.floor_plan_areas, public.restaurant_tables, public.cash_register_sessions, public.orders, public.order_items;
