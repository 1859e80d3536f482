-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.gastar;

drop policy caja_asigna on public.delivery_assignments;

drop policy caja_reasigna on public.delivery_assignments;

drop policy repartidor_lee on public.delivery_assignments;

-- Where a delivery is, for whoever has its link. The driver's place is told on the way there and not after: an old link would
-- follow him home, also where he forgot to say that he has arrived. The address is told for a day, because drivers know the
-- links of all that they ever delivered.
create or replace function public.entrega_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('status', a.status,
    'address', case when a.assigned_at > now() - interval '1 day' then split_part(o.customer_address, ' · Ref: ', 1) else '' end,
    'driver', case when a.status = 'en_route' and a.current_lat is not null and a.current_lng is not null
        and coalesce(a.started_at, a.assigned_at) > now() - interval '3 hours'
      then jsonb_build_object('lat', a.current_lat, 'lng', a.current_lng, 'updated_at', a.location_updated_at) end)
  from public.delivery_assignments a join public.orders o on o.id = a.order_id
  where a.tracking_token = p_token and a.company_id = coalesce(p_company, a.company_id)
$$;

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
  return null;
end $$;

create trigger rechazar_otra_unidad after update of unit on public.ingredients for each row
  when (new.unit is distinct from old.unit) execute function privado.rechazar_otra_unidad();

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

-- What a delivery says of its way comes from here. Given to somebody, or taken up once more, it begins anew: the place of the
-- driver before would be shown as his. When he set off and arrived he says himself, because he may have no signal there.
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
      then coalesce(old.started_at, privado.hora_de_captura(new.started_at)) else old.started_at end;
    new.delivered_at = case when new.status = 'delivered'
      then coalesce(old.delivered_at, privado.hora_de_captura(new.delivered_at)) end;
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
  return null;
end $$;

create trigger nombrar_repartidor after insert or update of driver_id on public.delivery_assignments
  for each row execute function privado.nombrar_repartidor();

create policy caja_asigna on public.delivery_assignments for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and branch_id = any ((select privado.sucursales())::uuid[]) and status = 'assigned'
    and exists (select from public.orders o
      where o.id = order_id and o.branch_id = delivery_assignments.branch_id and o.status <> 'cancelado'));

-- A delivery of another day is over, and was made by who made it. That one is on its way or delivered its driver says.
create policy caja_reasigna on public.delivery_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'))
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')) and status in ('assigned', 'cancelled'));

-- To a driver the deliveries of others do not exist. The check keeps him from handing his own to somebody else. What he
-- has delivered he cannot take up again: it would open the customer's address to him once more, as the delivery's link
-- would for years.
create policy repartidor_lee on public.delivery_assignments for select to authenticated
  using (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'));

-- <<<
