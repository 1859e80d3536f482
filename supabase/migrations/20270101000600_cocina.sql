-- What the kitchen has finished, and which device prints which part of a round.

create table public.kitchen_crossed_items (
  order_item_id uuid primary key references public.order_items on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  crossed_at timestamptz not null default now()
);
create index on public.kitchen_crossed_items (branch_id);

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

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- Which of these customers have paid for an order in any branch: a large order from the site needs a call when its
-- customer has not. It is all that a kitchen learns of what was sold elsewhere.
create function public.clientes_con_compras(p_clientes uuid[]) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select c.id from public.customers c
  where c.id = any (p_clientes) and c.company_id = privado.empresa() and privado.atiende_pedidos()
    and exists (select from public.orders o where o.customer_id = c.id and o.status = 'pagado')
$$;

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant execute on function public.clientes_con_compras to authenticated;

alter table public.kitchen_crossed_items enable row level security;
alter table public.kitchen_completed_batches enable row level security;
alter table public.comandera_estaciones enable row level security;

grant select, insert (order_item_id, branch_id), delete on public.kitchen_crossed_items to authenticated;
create policy personal_lee on public.kitchen_crossed_items for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));
create policy cocina_tacha on public.kitchen_crossed_items for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and exists (select from public.order_items i
      where i.id = order_item_id and i.branch_id = kitchen_crossed_items.branch_id));
create policy cocina_destacha on public.kitchen_crossed_items for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));

grant select, insert (batch_id, branch_id), delete on public.kitchen_completed_batches to authenticated;
create policy personal_lee on public.kitchen_completed_batches for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));
create policy cocina_termina on public.kitchen_completed_batches for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));
create policy cocina_reabre on public.kitchen_completed_batches for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));

grant select on public.comandera_estaciones to authenticated;
create policy personal_lee on public.comandera_estaciones for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));

alter publication supabase_realtime add table public.kitchen_crossed_items, public.kitchen_completed_batches;
