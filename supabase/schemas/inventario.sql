-- Ingredients with their recipes, the stock of every branch, and the central warehouse that supplies them.
--
-- As in the menu, every row carries its restaurant and every reference includes it. Quantities are in the
-- ingredient's own unit, costs per one such unit.

create trigger empresa_segun_sucursal before insert or update on public.branch_stock
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.stock_movements
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.traspasos
  for each row execute function privado.empresa_segun_sucursal();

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

-- Stock, minimums, recipes and transfers are in the ingredient's unit. Another one would turn 20,000 g into 20,000 kg.
-- It runs after the write, when the policies have spoken.
create function privado.rechazar_otra_unidad() returns trigger language plpgsql security definer set search_path = ''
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
create function privado.crear_bodega() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.bodegas (company_id) values (new.id);
  return new;
end $$;
create trigger crear_bodega after insert on public.companies
  for each row execute function privado.crear_bodega();

-- ---------------------------------------------------------------------------------------------------------
-- Rights: definitions are the administration's to write; stock and warehouse change only through functions.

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

-- ---------------------------------------------------------------------------------------------------------
-- What changes the stock of the branches and of the warehouse: movements and counts, production, purchases, transfers,
-- and sales that are deleted.
--
-- Locks are taken in one order, so that two changes wait for each other but never for ever: the warehouse, a transfer,
-- stock by the ids of its ingredients, and the ingredients themselves by their ids.

-- The quantity as it is stored. "NaN" counts as more than any number: let in, it would never leave the stock again.
create function privado.cantidad(valor numeric, minima numeric default 0.0001) returns numeric language plpgsql immutable
set search_path = ''
as $$
begin
  if (round(valor, 4) between minima and 999999999) is not true then
    raise exception 'Revisa las cantidades';
  end if;
  return round(valor, 4);
end $$;

create function privado.exigir_insumos(insumos uuid[]) returns void language plpgsql stable set search_path = ''
as $$
begin
  if exists (select from unnest(insumos) i (id) where not exists (
    select from public.ingredients g where g.id = i.id and g.company_id = privado.empresa()))
  then
    raise exception 'Un insumo ya no existe: quítalo y vuelve a elegirlo';
  end if;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- What every change of stock goes through, and what dishes use up

-- The one way in which the stock of a branch changes: together with its line in the ledger. Gives the new stock.
-- Whoever changes several ingredients takes them in the order of their ids, or two such changes wait for each other.
create function privado.mover_existencia(sucursal uuid, insumo uuid, cambio numeric, tipo text,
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
create function privado.contado_desde(sucursal uuid, insumo uuid, momento timestamptz) returns boolean language sql stable
set search_path = ''
as $$
  select momento < now() and exists (select from public.stock_movements m
    where m.branch_id = sucursal and m.ingredient_id = insumo and m.movement_type = 'ajuste' and m.created_at > momento)
$$;

-- Takes what was used up from the stock. Nobody writes down each pot of rice: what the branch lacks of a prepared
-- ingredient was just made, and what its conversion names is gone instead, with its waste. `en_curso` are the ingredients
-- that are being made: what is made of itself has no end. A sale was made whatever the stock says; a production may ask
-- that all of it is there.
create function privado.gastar(sucursal uuid, insumo uuid, cantidad numeric, tipo text, notas text,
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
create function privado.apartar_preparados(sucursal uuid, insumos uuid[]) returns void language plpgsql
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
create function privado.recetas_de_pedidos(pedidos uuid[]) returns table (order_id uuid, pedido_en timestamptz,
  ingredient_id uuid, cantidad numeric) language sql stable set search_path = ''
as $$
  select i.order_id, i.created_at, r.ingredient_id, i.quantity * r.quantity
  from public.order_items i cross join unnest(i.product_id || i.armado) p (id)
  join public.product_recipes r on r.product_id = p.id
  where i.order_id = any (pedidos)
$$;

-- Takes what was sold from the stock.
create function privado.descontar_recetas(pedidos uuid[]) returns void language plpgsql set search_path = ''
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
create function privado.devolver_recetas(pedidos uuid[]) returns boolean language plpgsql set search_path = ''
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

-- ---------------------------------------------------------------------------------------------------------
-- A branch's stock

create function public.apply_stock_movement(p_branch_id uuid, p_ingredient_id uuid, p_delta numeric, p_type text,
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
grant execute on function public.apply_stock_movement to authenticated;

-- What was counted becomes the stock. `p_visto` is the stock that stood beside the count, or it would take out again what a
-- colleague has put there meanwhile.
create function public.fijar_stock(p_ingredient uuid, p_branch uuid, p_nuevo numeric, p_motivo text default null,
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
grant execute on function public.fijar_stock to authenticated;

create function public.produce_compound(p_branch_id uuid, p_result_ingredient_id uuid, p_result_qty numeric,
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
grant execute on function public.produce_compound to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- The warehouse

-- Refuses whoever may not run this warehouse. Its changes come one after the other.
create function privado.exigir_bodega(bodega uuid) returns void language plpgsql set search_path = ''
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
create function privado.mover_bodega(bodega uuid, insumo uuid, cambio numeric, tipo text, notas text,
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

create function public.bodega_ajustar(p_bodega uuid, p_ingredient uuid, p_tipo text, p_cantidad numeric, p_motivo text,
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
grant execute on function public.bodega_ajustar to authenticated;

create function public.bodega_fijar_minimo(p_bodega uuid, p_ingredient uuid, p_minimo numeric) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_bodega(p_bodega);
  perform privado.exigir_insumos(array[p_ingredient]);
  insert into public.bodega_stock (bodega_id, ingredient_id, minimo)
  values (p_bodega, p_ingredient, privado.cantidad(p_minimo, 0))
  on conflict (bodega_id, ingredient_id) do update set minimo = excluded.minimo;
end $$;
grant execute on function public.bodega_fijar_minimo to authenticated;

-- Ingredients with all that kitchens make of them.
create function privado.con_lo_hecho(insumos uuid[]) returns uuid[] language sql stable set search_path = ''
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
create function privado.apartar_insumos(sucursal uuid, insumos uuid[]) returns void language plpgsql set search_path = ''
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
create function privado.llevar_costos(bodega uuid, comprados uuid[]) returns void language plpgsql set search_path = ''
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
create function privado.apartar_costos() returns void language sql security definer set search_path = ''
as $$
  -- Whoever may write none down would hold up the sales all the same.
  select from public.ingredients g where g.company_id = privado.empresa() and (select privado.tiene_rol('admin', 'co_admin'))
  order by g.id for no key update
$$;
grant execute on function privado.apartar_costos to authenticated;

create function privado.apartar_costos_escritos() returns trigger language plpgsql set search_path = ''
as $$
begin
  perform privado.apartar_costos();
  return null;
end $$;
create trigger apartar_costos before update of cost_per_unit on public.ingredients for each statement
  when (current_user = 'authenticated') execute function privado.apartar_costos_escritos();

-- A cost that somebody writes down by hand goes as far as one that was paid.
create function privado.llevar_costo_escrito() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.llevar_costos(null, array[new.id]);
  return null;
end $$;
create trigger llevar_costo_escrito after update of cost_per_unit on public.ingredients for each row
  when (new.cost_per_unit is distinct from old.cost_per_unit and current_user = 'authenticated')
  execute function privado.llevar_costo_escrito();

create function public.bodega_registrar_compra(p_bodega uuid, p_items jsonb, p_actualizar_costo boolean,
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
  -- Two people may write down the same delivery. "Nota" names none, and a part or a correction comes to another total.
  select c.folio into registrada from public.bodega_compras c
  where c.bodega_id = p_bodega and c.id <> compra.id and c.supplier_id = p_supplier and c.total = compra.total
    and lower(c.factura) = lower(compra.factura) and c.factura ~ '\d'
  order by c.folio limit 1;
  if found then
    raise exception 'Esa factura ya está registrada: es la compra #%.', registrada;
  end if;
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
grant execute on function public.bodega_registrar_compra to authenticated;

-- Takes back a purchase that was written down wrong. Its cost would stay in the average: in what the next branches pay, and in every
-- recipe. What was counted since stays as it was counted.
create function public.bodega_eliminar_compra(p_bodega uuid, p_compra uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  compra public.bodega_compras;
  renglon record;
  hay public.bodega_stock;
  habia numeric;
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
    habia = (select max(m.existencia_despues) from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) = ('compra', 'Compra #' || compra.folio)) - renglon.cantidad;
    if 'ajuste' <> all (despues) then
      if hay.cantidad < renglon.cantidad then
        raise exception 'De % ya salió una parte: registra primero la entrada correcta y luego elimina esta',
          (select g.name from public.ingredients g where g.id = renglon.insumo);
      end if;
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    -- The average is again what it was before: nothing that leaves changes it. Where more has come in since, it is what the last other
    -- purchase cost; and where the average is this very cost, none was known before.
    update public.bodega_stock s set costo_promedio = coalesce(
      case when not despues && array['compra', 'cancelacion'] and habia > 0
          and hay.costo_promedio <> round(renglon.costo / renglon.cantidad, 8)
        then greatest(((habia + renglon.cantidad) * hay.costo_promedio - renglon.costo) / habia, 0) end, renglon.otro, 0)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- The branches have paid that average since, and would give it back with what is cancelled. Until the next purchase they paid one
    -- that is told by its own figures: prices may have risen since. Where all of it came from this purchase, the next one is the right one.
    update public.traspaso_items i set costo_unitario = case when i.costo_unitario = hay.costo_promedio then s.costo_promedio
      when habia > 0 then greatest(((habia + renglon.cantidad) * i.costo_unitario - renglon.costo) / habia, 0) else p.costo_unitario end
    from public.bodega_stock s join public.traspasos t using (bodega_id) left join lateral (
      select c.created_at, o.costo_unitario from public.bodega_compras c join public.bodega_compra_items o on o.compra_id = c.id
      where c.bodega_id = p_bodega and o.ingredient_id = renglon.insumo and c.created_at > compra.created_at
      order by c.created_at limit 1) p on true
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo and t.enviado_at > compra.created_at
      and i.traspaso_id = t.id and i.ingredient_id = renglon.insumo
      and (i.costo_unitario = hay.costo_promedio or t.enviado_at < p.created_at);
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;
grant execute on function public.bodega_eliminar_compra to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- From the warehouse to a branch

create function public.bodega_crear_traspaso(p_bodega uuid, p_branch uuid, p_notas text, p_items jsonb,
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
grant execute on function public.bodega_crear_traspaso to authenticated;

create function public.traspaso_cancelar(p_traspaso uuid, p_motivo text) returns void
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
grant execute on function public.traspaso_cancelar to authenticated;

-- What arrived enters the branch's stock. What did not returns nowhere: it stays as a difference.
-- Its cost is what the branch has spent, also when the stock is counted again: ten times what was sent is another unit. `p_corrige`
-- is the administration's: a count puts the stock right, but not what the branch has spent. `p_revisado`: pages that were open before
-- an update send it.
create function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_corrige boolean default false,
  p_revisado boolean default null) returns jsonb language plpgsql security definer set search_path = ''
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
grant execute on function public.traspaso_recibir to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Deleted sales

-- Takes an account out of the sales, gives back what it had taken from the stock and the club, and keeps who did it and
-- why. A cash session that is closed stays as it was counted.
create function public.eliminar_venta(p_order_ids uuid[], p_justificacion text, p_visto jsonb default null) returns jsonb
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
grant execute on function public.eliminar_venta to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- What a branch has spent

-- How many expenses there are and what they come to, for a list that shows the newest of many years. The policies decide
-- about the answer.
create function public.resumen_de_gastos(p_branch uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('cuantos', count(*), 'total', coalesce(sum(g.amount), 0))
  from public.expenses g where g.branch_id = p_branch
$$;
grant execute on function public.resumen_de_gastos to authenticated;
