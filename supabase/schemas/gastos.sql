-- What the books say at a glance, and the way of a receipt's lines into the stock.

-- What a branch pays each month by its lists, and what it has spent and received in the current one.
create function public.totales_contables(p_branch uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'nominas', (select coalesce(sum(privado.mensualizar(n.salary, n.payment_frequency)), 0) from public.payroll n
      where n.branch_id = b.id and n.is_active and b.is_active),
    'fijos', (select coalesce(sum(privado.mensualizar(f.amount, f.frequency)), 0) from public.fixed_expenses f
      where f.branch_id = b.id and f.is_active and b.is_active),
    'gastos', (select coalesce(sum(g.amount), 0) from public.expenses g
      where g.branch_id = b.id and g.expense_date >= m.empieza and g.expense_date < m.empieza + interval '1 month'),
    'ingresos', (select coalesce(sum(i.amount), 0) from public.additional_income i
      where i.branch_id = b.id and i.income_date >= m.empieza and i.income_date < m.empieza + interval '1 month'))
  from public.branches b
  -- Kept apart, or the day would be asked for again with each expense: with years of them that takes seconds.
  cross join lateral (select date_trunc('month', privado.hoy(b.company_id, b.id))::date as empieza offset 0) m
  where b.id = p_branch
$$;
grant execute on function public.totales_contables to authenticated;

-- How many lines each of the branch's receipts has, and how many of them wait for somebody, by expense.
create function public.partidas_de_gastos(p_branch uuid) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_object_agg(p.expense_id, jsonb_build_object('partidas', p.partidas, 'pendientes', p.pendientes)), '{}')
  from (
    select i.expense_id, count(*) as partidas, count(*) filter (where i.status = 'pendiente') as pendientes
    from public.expense_items i join public.expenses g on g.id = i.expense_id
    where g.branch_id = p_branch group by 1
  ) p
$$;
grant execute on function public.partidas_de_gastos to authenticated;

-- What has been written down for the same amount, and where: one bill may be an expense, a wage, a fixed cost, the warehouse's or one
-- of the whole restaurant, and would count twice. Everybody hears of what he may read; without a branch, of all but expenses. Vegetables
-- are bought for all kinds of amounts, and by a warehouse so often that a month has some round sum twice.
create function public.mismo_monto(p_branch uuid, p_fecha date, p_monto numeric, p_categoria text default null)
returns table (nombre text, lugar text) language sql stable set search_path = ''
as $$
  with mes as (select date_trunc('month', p_fecha)::date as empieza, (date_trunc('month', p_fecha) + interval '1 month')::date as fin)
  select concat('Compra ', c.folio, ' · ' || s.name), 'bodega'
  from public.bodega_compras c left join public.suppliers s on s.id = c.supplier_id
  where c.fecha between p_fecha - 3 and p_fecha + 3 and c.total = p_monto
  union all
  select distinct r.nombre, r.lugar from (
    select f.name as nombre, 'Gastos Fijos' as lugar from public.fixed_expenses f
    where (f.branch_id = p_branch or p_branch is null) and f.is_active and f.amount = p_monto
    union all
    -- Electricity is another amount each month.
    select p.concepto, 'Gastos Fijos' from mes join public.pagos_fijos p on p.fecha >= mes.empieza and p.fecha < mes.fin
    where (p.branch_id = p_branch or p_branch is null) and p.monto = p_monto
    union all
    -- No card pays a wage, so nobody who asks about a charge of one hears of any.
    select coalesce(u.full_name, 'Un sueldo'), 'Nóminas' from public.payroll n left join public.profiles u on u.user_id = n.user_id
    where n.branch_id = p_branch and n.is_active and n.salary = p_monto
    union all
    select c.concepto, 'Costos centrales' from mes join public.costos_centrales c
      on c.fecha >= mes.empieza and c.fecha < mes.fin and c.monto = p_monto
    union all
    select g.name, 'Gastos' from mes join public.expenses g on g.expense_date >= mes.empieza and g.expense_date < mes.fin
    where g.branch_id = p_branch and g.amount = p_monto and g.category is distinct from 'ingredients'
  ) r where p_categoria is distinct from 'ingredients'
$$;
grant execute on function public.mismo_monto to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Receipts. What is known of a product is how its line was resolved the last time that it came from the same supplier;
-- a mistake is forgotten with its expense. That it is no stock has to be said twice: one wrong press would keep all later
-- purchases out of the stock, and nobody would be asked again.

-- What a unit measures, and how much of it: receipts write units as they like.
create function privado.medida(unidad text, out base text, out cuanto numeric) language sql immutable
set search_path = ''
as $$
  select m.base, m.cuanto from (values
    ('g', 1, array['g', 'gr', 'grs', 'gramo', 'gramos']), ('g', 1000, array['kg', 'kgs', 'kilo', 'kilos']),
    ('ml', 1, array['ml', 'mililitros']), ('ml', 1000, array['l', 'lt', 'lts', 'litro', 'litros']),
    ('pza', 1, array['pza', 'pzas', 'pz', 'pieza', 'piezas', 'unidad', 'unidades', 'hoja'])
  ) as m (base, cuanto, nombres) where lower(btrim(unidad, ' .')) = any (m.nombres)
$$;

-- Null between units that measure different things.
create function privado.convertir(cantidad numeric, de text, a text) returns numeric language sql immutable
set search_path = ''
as $$
  select round(cantidad * d.cuanto / h.cuanto, 4) from privado.medida(de) d join privado.medida(a) h on h.base = d.base
$$;

-- Whether a count has found so much more since a purchase that it had entered in another unit: litres as millilitres.
create function privado.era_otra_unidad(sucursal uuid, insumo uuid, entro numeric, momento timestamptz) returns boolean
language sql stable set search_path = ''
as $$
  select exists (select from public.stock_movements m where m.branch_id = sucursal and m.ingredient_id = insumo
    and m.movement_type = 'ajuste' and m.created_at > momento and m.quantity > 5 * entro)
$$;

-- What a receipt brings enters the stock, unless the branch has counted it since the expense was written down: it stood on the
-- shelf. Gives the moment from which on the stock has it; by the expense's own, that count says nothing of the line's unit.
create function privado.entrar_compra(gasto public.expenses, insumo uuid, cuanto numeric) returns timestamptz language plpgsql
set search_path = ''
as $$
begin
  if privado.contado_desde(gasto.branch_id, insumo, gasto.created_at) then
    return gasto.created_at;
  end if;
  perform privado.mover_existencia(gasto.branch_id, insumo, cuanto, 'entrada', 'Compra: ' || gasto.name);
  return now();
end $$;

-- Stores the lines that were read from an expense's receipt. Those that are known enter the stock at once, the others wait
-- for somebody, with a proposal. So does a known one of which there is ten times as much as before, or at another price: what
-- stands on a piece of paper anybody may have written. So does one that would cost nothing like its ingredient: twelve litres were
-- taken for millilitres, and somebody has put the cost right since. A receipt that is read again replaces its lines as long as none has been resolved.
-- Called by the function that reads receipts, for the service alone.
create function public.desglosar_gasto(p_expense uuid, p_proveedor text, p_partidas jsonb) returns void language plpgsql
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

-- Takes back what lines of a receipt had brought into the stock, except of what was counted since.
create function privado.devolver_partidas(gasto public.expenses, partidas uuid[], nota text) returns void language plpgsql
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

-- Not when the restaurant itself is deleted, and its expenses with it.
create function privado.devolver_compra() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.devolver_partidas(old, array(select i.id from public.expense_items i where i.expense_id = old.id),
    'Compra eliminada: ');
  return old;
end $$;
create trigger devolver_compra before delete on public.expenses for each row when (pg_trigger_depth() = 0)
  execute function privado.devolver_compra();

-- Enters a line of a receipt into the stock of the expense's branch. Whoever got no answer and asks again gets the same;
-- somebody else would believe that it had entered twice.
create function public.aplicar_partida_gasto(p_company uuid, p_item uuid, p_qty numeric, p_ingredient uuid default null,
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
grant execute on function public.aplicar_partida_gasto to authenticated;

-- Takes back how a line was resolved and asks about it again. All later purchases of the same would go the same wrong way, and
-- only without their expenses would that be forgotten.
create function public.reabrir_partida_gasto(p_item uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
begin
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  perform privado.devolver_partidas(gasto, array[p_item], 'Compra corregida: ');
  update public.expense_items i
  set status = 'pendiente', ingredient_id = null, stock_quantity = null, aplicado_at = null, aplicado_por = null,
    suggestion = coalesce(i.suggestion, '{}') || jsonb_strip_nulls(jsonb_build_object('cantidad_inventario', i.stock_quantity,
      'ingrediente', (select g.name from public.ingredients g where g.id = i.ingredient_id)))
  where i.id = p_item and i.status <> 'pendiente';
end $$;
grant execute on function public.reabrir_partida_gasto to authenticated;
