-- The ingredients that the kitchen makes: prepared ones by a conversion, compound ones by a recipe.

-- What goes into one unit of each ingredient that the kitchen makes.
create view privado.preparaciones as
  select c.result_ingredient_id as resultado, i.ingredient_id as insumo, i.quantity / c.result_quantity as cantidad
  from public.ingredient_conversions c join public.conversion_inputs i on i.conversion_id = c.id
  union all
  select r.result_ingredient_id, i.ingredient_id, i.quantity / r.yield_quantity
  from public.compound_recipes r join public.compound_recipe_ingredients i on i.compound_recipe_id = r.id;

-- ---------------------------------------------------------------------------------------------------------
-- How far a recipe may go

-- Through how many steps a sale has to go for these ingredients and all that they are made of. Past the limit nobody goes
-- on counting.
create function privado.pasos_de_receta(insumos uuid[], limite integer) returns bigint language sql stable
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
create function privado.revisar_platillos(platillos uuid[]) returns void language plpgsql stable set search_path = ''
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
create function privado.revisar_preparado(preparado uuid) returns void language plpgsql set search_path = ''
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
create function privado.revisar_receta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_platillos(array(select distinct n.product_id from nuevas n));
  return null;
end $$;
create trigger revisar_receta after insert on public.product_recipes referencing new table as nuevas
  for each statement execute function privado.revisar_receta();

create function privado.revisar_entradas() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_preparado(id) from (select distinct c.result_ingredient_id as id
    from nuevas n join public.ingredient_conversions c on c.id = n.conversion_id) c;
  return null;
end $$;
create trigger revisar_entradas after insert on public.conversion_inputs referencing new table as nuevas
  for each statement execute function privado.revisar_entradas();

create function privado.revisar_componentes() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_preparado(id) from (select distinct r.result_ingredient_id as id
    from nuevas n join public.compound_recipes r on r.id = n.compound_recipe_id) r;
  return null;
end $$;
create trigger revisar_componentes after insert on public.compound_recipe_ingredients referencing new table as nuevas
  for each statement execute function privado.revisar_componentes();

create function privado.revisar_resultado() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.revisar_preparado(new.result_ingredient_id);
  return null;
end $$;
create trigger revisar_resultado after update of result_ingredient_id on public.ingredient_conversions for each row
  when (new.result_ingredient_id is distinct from old.result_ingredient_id) execute function privado.revisar_resultado();
create trigger revisar_resultado after update of result_ingredient_id on public.compound_recipes for each row
  when (new.result_ingredient_id is distinct from old.result_ingredient_id) execute function privado.revisar_resultado();

-- ---------------------------------------------------------------------------------------------------------
-- Saved and deleted as a whole

-- What the kitchen makes goes together with the way in which it is made, or both stay: without it, dishes would go on
-- taking something that nothing ever fills again. Whoever deletes the whole restaurant is not asked.
create function privado.borrar_resultado() returns trigger language plpgsql set search_path = ''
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

-- What goes into the ingredients that the kitchen makes, replaced as a whole like the recipes of the dishes. Both run
-- with the caller's rights.

create function privado.guardar_entradas(p_conversion uuid, p_entradas jsonb) returns void language plpgsql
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
grant execute on function privado.guardar_entradas to authenticated;

create function privado.guardar_componentes(p_receta uuid, p_componentes jsonb) returns void language plpgsql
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
grant execute on function privado.guardar_componentes to authenticated;

-- A preparation as its form reads it; null where there is none.
create function privado.preparado(preparado uuid) returns jsonb language sql stable set search_path = ''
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
grant execute on function privado.preparado to authenticated;

-- An ingredient that the kitchen makes, how it is made and what goes into it: all of it, or nothing changes. Alone, the
-- ingredient would stand in every list and nothing could ever fill its stock. `p_tipo` is the ingredient's: prepared ones
-- are made by a conversion, compound ones by a recipe. `p_leido` is all of it as a form has read it. A refusal's hint names
-- the part that was refused.
create function public.guardar_preparado(p_tipo text, p_id uuid, p_nuevo boolean, p_nombre text, p_unidad text,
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
grant execute on function public.guardar_preparado to authenticated;
