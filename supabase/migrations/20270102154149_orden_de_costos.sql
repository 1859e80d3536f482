-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Takes back what a deleted expense had brought into the stock, except of what was counted since. Not when the restaurant
-- itself is deleted, and its expenses with it.
create or replace function privado.devolver_compra() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  partida record;
  aprendidos uuid[];
begin
  perform privado.apartar_insumos(old.branch_id, array(
    select i.ingredient_id from public.expense_items i where i.expense_id = old.id and i.status = 'aplicado'));
  -- What an ingredient cost by this purchase alone is what it cost by the last other one: it may have been a typo.
  with olvidados as (
    update public.ingredients g set cost_per_unit = (
      select o.amount / o.stock_quantity from public.expense_items o
      where o.ingredient_id = g.id and o.status = 'aplicado' and o.amount > 0 and o.expense_id <> old.id
      order by o.aplicado_at desc nulls last limit 1)
    from public.expense_items i
    where i.expense_id = old.id and i.status = 'aplicado' and i.ingredient_id = g.id and i.amount > 0
      and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
    returning g.id
  )
  select array_agg(id) into aprendidos from olvidados;
  if aprendidos is not null then
    perform privado.llevar_costos(null, aprendidos);
  end if;
  for partida in
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = old.id and i.status = 'aplicado' and i.ingredient_id is not null
      and not privado.contado_desde(old.branch_id, i.ingredient_id, coalesce(i.aplicado_at, old.created_at))
    order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(old.branch_id, partida.ingredient_id, -partida.stock_quantity, 'salida',
      'Compra eliminada: ' || old.name);
  end loop;
  return old;
end $$;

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
      return jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', p_ingredient is null);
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
        and privado.era_otra_unidad(e.branch_id, g.id, i.stock_quantity, i.aplicado_at)));
  if found then
    perform privado.llevar_costos(null, array[insumo.id]);
  end if;
  perform privado.mover_existencia(gasto.branch_id, insumo.id, cuanto, 'entrada', 'Compra: ' || gasto.name);
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto, aplicado_at = now(), aplicado_por = auth.uid()
  where id = p_item;
  return jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado);
end $$;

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
  where g.id = any (comprados) and s.bodega_id = bodega and s.ingredient_id = g.id;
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
  select from public.ingredients g where g.company_id = privado.empresa() order by g.id for no key update
$$;

create or replace function privado.apartar_costos_escritos() returns trigger language plpgsql set search_path = ''
as $$
begin
  perform privado.apartar_costos();
  return null;
end $$;

create trigger apartar_costos before update of cost_per_unit on public.ingredients for each statement
  when (current_user = 'authenticated') execute function privado.apartar_costos_escritos();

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

grant execute on function privado.apartar_costos to authenticated;

-- <<<
