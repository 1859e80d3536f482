-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Stores the lines that were read from an expense's receipt. Those that are known enter the stock at once, the others wait
-- for somebody, with a proposal. So does a known one of which there is ten times as much as before, or at another price: what
-- stands on a piece of paper anybody may have written. So does one that would cost nothing like its ingredient: twelve litres were
-- taken for millilitres, and somebody has put the cost right since. A receipt that is read again replaces its lines as long as none has been resolved.
-- Called by the function that reads receipts, for the service alone.
create or replace function public.desglosar_gasto(p_expense uuid, p_proveedor text, p_partidas jsonb) returns void language plpgsql
set search_path = ''
as $$
declare
  gasto public.expenses;
  partida record;
begin
  select * into gasto from public.expenses g where g.id = p_expense for no key update;
  if not found or exists (
    select from public.expense_items i where i.expense_id = p_expense and i.status <> 'pendiente')
  then
    return;
  end if;
  gasto.supplier = coalesce(nullif(btrim(gasto.supplier), ''), nullif(btrim(p_proveedor), ''));
  update public.expenses set supplier = gasto.supplier where id = p_expense;
  delete from public.expense_items where expense_id = p_expense;

  insert into public.expense_items (company_id, expense_id, line_no, description, quantity, unit, amount, status,
    ingredient_id, stock_quantity, aplicado_at, suggestion)
  select gasto.company_id, p_expense, p.lugar, p.descripcion, p.cantidad, p.unidad, p.importe,
    case when antes.descartada then 'ignorado' when entra.cantidad > 0 then 'aplicado' else 'pendiente' end,
    case when entra.cantidad > 0 then antes.ingredient_id end,
    entra.cantidad, case when entra.cantidad > 0 then now() end,
    case when antes.descartada is not true and entra.cantidad is null then jsonb_strip_nulls(jsonb_build_object(
      'ingrediente', parecido.name,
      'nombre_sugerido', p.descripcion,
      'unidad_sugerida', (privado.medida(p.unidad)).base,
      'cantidad_inventario', privado.convertir(p.cantidad, p.unidad,
        coalesce(parecido.unit, (privado.medida(p.unidad)).base)),
      'nota', case when antes.ingredient_id is not null and p.cantidad is not null then
        format('La vez pasada fueron %s: revisa la cantidad', concat_ws(' ', trim_scale(antes.cantidad), p.unidad)) end)) end
  from (
    select r.lugar, left(btrim(r.descripcion), 300) as descripcion, left(btrim(r.unidad), 40) as unidad, r.importe,
      case when r.cantidad between 0.0001 and 999999 then r.cantidad end as cantidad
    from (
      select e.lugar, e.partida ->> 'descripcion' as descripcion, e.partida ->> 'unidad' as unidad,
        (e.partida ->> 'cantidad')::numeric as cantidad, (e.partida ->> 'importe')::numeric as importe
      from jsonb_array_elements(p_partidas) with ordinality e (partida, lugar)
    ) r
    where btrim(r.descripcion) <> '' limit 300
  ) p
  left join lateral (
    select i.ingredient_id, i.quantity as cantidad, i.stock_quantity / nullif(i.quantity, 0) as por_unidad,
      g.branch_id, i.stock_quantity, nullif(i.aplicado_at, g.created_at) as aplicado_at,
      i.amount / nullif(i.quantity, 0) as precio,
      i.status = 'ignorado' and coalesce(lead(i.status) over orden = 'ignorado', false) as descartada
    from public.expense_items i join public.expenses g on g.id = i.expense_id
    where i.company_id = gasto.company_id and lower(i.description) = lower(p.descripcion)
      and i.status <> 'pendiente' and lower(i.unit) is not distinct from lower(p.unidad)
      and lower(btrim(g.supplier)) = lower(gasto.supplier)
    window orden as (order by g.created_at desc, i.line_no desc)
    order by g.created_at desc, i.line_no desc limit 1
  ) antes on true
  left join lateral (
    select round(p.cantidad * antes.por_unidad, 4) as cantidad
    where antes.ingredient_id is not null and round(p.cantidad * antes.por_unidad, 4) between 0.0001 and 999999999
      and p.cantidad < 10 * antes.cantidad
      and coalesce(p.importe / p.cantidad between antes.precio / 5 and antes.precio * 5, true)
      and not exists (select from public.ingredients g where g.id = antes.ingredient_id and g.cost_per_unit > 0 and p.importe > 0
        and (p.importe / (p.cantidad * antes.por_unidad) between g.cost_per_unit / 20 and g.cost_per_unit * 20) is not true)
      and not privado.era_otra_unidad(antes.branch_id, antes.ingredient_id, antes.stock_quantity, antes.aplicado_at)
  ) entra on true
  left join lateral (
    -- "TOMATE SALADET" is more likely the ingredient "Tomate saladet" than "Tomate".
    select g.name, g.unit from public.ingredients g
    where g.company_id = gasto.company_id and g.type = 'base'
      and (g.id = antes.ingredient_id or strpos(lower(p.descripcion), lower(g.name)) > 0)
    order by g.id = antes.ingredient_id desc nulls last, length(g.name) desc, g.id limit 1
  ) parecido on true;

  for partida in
    select i.id, i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = p_expense and i.status = 'aplicado' order by i.ingredient_id, i.line_no
  loop
    update public.expense_items
    set aplicado_at = privado.entrar_compra(gasto, partida.ingredient_id, partida.stock_quantity) where id = partida.id;
  end loop;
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
      return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit,
        'creado', p_ingredient is null, 'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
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
        and privado.era_otra_unidad(e.branch_id, g.id, i.stock_quantity, nullif(i.aplicado_at, e.created_at))));
  if found then
    perform privado.llevar_costos(null, array[insumo.id]);
  end if;
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto,
    aplicado_at = privado.entrar_compra(gasto, insumo.id, cuanto), aplicado_por = auth.uid()
  where id = p_item returning * into partida;
  return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado,
    'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
end $$;

-- <<<
