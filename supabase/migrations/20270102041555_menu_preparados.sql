-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A promotion with its places: all of it, or nothing changes. A new one is active at once, and without its places it would
-- be sold as a price for nothing.
create or replace function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb) returns void
language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict do nothing;
  end if;
  update public.promotions p set name = d.name, description = d.description, promotion_type = d.promotion_type,
    price = d.price, is_active = d.is_active, valid_dine_in = d.valid_dine_in, valid_pickup = d.valid_pickup,
    valid_delivery = d.valid_delivery, valid_days = d.valid_days, valid_from_time = d.valid_from_time,
    valid_until_time = d.valid_until_time
  from jsonb_populate_record(null::public.promotions, p_datos) d
  where p.id = p_promotion;
  perform privado.guardar_ranuras(p_promotion, p_ranuras);
end $$;

-- An ingredient that the kitchen makes, how it is made and what goes into it: all of it, or nothing changes. Alone, the
-- ingredient would stand in every list and nothing could ever fill its stock. `p_tipo` is the ingredient's: prepared ones
-- are made by a conversion, compound ones by a recipe. A refusal's hint names the part that was refused.
create or replace function public.guardar_preparado(p_tipo text, p_id uuid, p_nuevo boolean, p_nombre text, p_unidad text,
  p_rinde numeric, p_costo numeric, p_notas text, p_componentes jsonb, p_resultado uuid default null) returns void
language plpgsql set search_path = ''
as $$
declare
  parte text := 'resultado';
begin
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
  raise exception using errcode = sqlstate, message = sqlerrm, hint = parte;
end $$;

-- <<<
