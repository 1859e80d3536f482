-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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

-- <<<
