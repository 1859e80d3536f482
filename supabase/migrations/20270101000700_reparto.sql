-- Orders on their way: which driver has them, and where the driver is.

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

-- The orders that the caller has to deliver. It reads past the policies, because those of the orders and of the
-- assignments would otherwise ask each other without end.
create function privado.pedidos_por_entregar() returns uuid[] language plpgsql stable security definer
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

-- ---------------------------------------------------------------------------------------------------------
-- Rights

alter table public.delivery_assignments enable row level security;

grant select, insert (order_id, driver_id, status, branch_id),
  update (driver_id, status, assigned_at, started_at, delivered_at, current_lat, current_lng, location_updated_at)
  on public.delivery_assignments to authenticated;
create policy caja_lee on public.delivery_assignments for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')));
create policy caja_asigna on public.delivery_assignments for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and branch_id = any ((select privado.sucursales())::uuid[])
    and exists (select from public.orders o
      where o.id = order_id and o.branch_id = delivery_assignments.branch_id));
create policy caja_reasigna on public.delivery_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')));

-- To a driver the deliveries of others do not exist. The check keeps him from handing his own to somebody else. What he
-- has delivered he cannot take up again: it would open the customer's address to him once more.
create policy repartidor_lee on public.delivery_assignments for select to authenticated
  using (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor')));
create policy repartidor_avanza on public.delivery_assignments for update to authenticated
  using (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor')) and status in ('assigned', 'en_route'))
  with check (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor')) and status in ('assigned', 'en_route', 'delivered'));

create policy repartidor_lee on public.orders for select to authenticated
  using (company_id = (select privado.empresa()) and id = any ((select privado.pedidos_por_entregar())::uuid[]));
create policy repartidor_lee on public.order_items for select to authenticated
  using (company_id = (select privado.empresa()) and order_id = any ((select privado.pedidos_por_entregar())::uuid[]));

alter publication supabase_realtime add table public.delivery_assignments;
