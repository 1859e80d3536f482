-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Takes back what lines of a receipt had brought into the stock, except of what was counted since.
create or replace function privado.devolver_partidas(gasto public.expenses, partidas uuid[], nota text) returns void language plpgsql
set search_path = ''
as $$
declare
  partida record;
  aprendidos uuid[];
begin
  perform privado.apartar_insumos(gasto.branch_id, array(
    select i.ingredient_id from public.expense_items i where i.id = any (partidas) and i.status = 'aplicado'));
  -- What an ingredient cost by this purchase alone is what it cost by the last other one: it may have been a typo.
  with olvidados as (
    update public.ingredients g set cost_per_unit = (
      select o.amount / o.stock_quantity from public.expense_items o
      where o.ingredient_id = g.id and o.status = 'aplicado' and o.amount > 0 and o.id <> all (partidas)
      order by o.aplicado_at desc nulls last limit 1)
    from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id = g.id and i.amount > 0
      and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
    returning g.id
  )
  select array_agg(id) into aprendidos from olvidados;
  if aprendidos is not null then
    perform privado.llevar_costos(null, aprendidos);
  end if;
  for partida in
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id is not null and i.stock_quantity > 0
      and not privado.contado_desde(gasto.branch_id, i.ingredient_id, coalesce(i.aplicado_at, gasto.created_at))
    order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(gasto.branch_id, partida.ingredient_id, -partida.stock_quantity, 'salida',
      nota || gasto.name);
  end loop;
end $$;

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
  -- The next receipt enters as much as the last one did: 5 kg would be 5,000.
  update public.expense_items i set stock_quantity = privado.convertir(i.stock_quantity, old.unit, new.unit)
  where i.ingredient_id = new.id and i.status = 'aplicado';
  return null;
end $$;

-- <<<
