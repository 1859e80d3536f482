-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What a line of the payroll or of the fixed costs came to until it was changed, in the order of `anteriores`. What a change made
-- a third or three times as much was a typo and no raise: it was never owed, and its days cost what the next ones do. Unless
-- somebody was paid just that. Compared one by one: after some years of inflation every honest rent is three times the first.
create or replace function privado.montos_ciertos(de_hoy numeric, cada text, anteriores jsonb, pagados numeric[])
returns table (monto numeric, frecuencia text, fin date, n integer) language sql immutable set search_path = ''
as $$
  with recursive ciertos as (
    select jsonb_array_length(anteriores) as n, null::jsonb as este, de_hoy as monto, cada as frecuencia
    union all
    select c.n - 1, e.este, case when v.cierto then e.monto else c.monto end,
      case when v.cierto then e.este ->> 'frecuencia' else c.frecuencia end
    from ciertos c
    cross join lateral (select anteriores -> c.n - 1 as este, (anteriores -> c.n - 1 ->> 'monto')::numeric as monto) e
    cross join lateral (select nullif(privado.mensualizar(e.monto, e.este ->> 'frecuencia'), 0) as era,
      nullif(privado.mensualizar(c.monto, c.frecuencia), 0) as es) m
    cross join lateral (select e.monto is not null
      and (coalesce(e.monto = any (pagados), false) or (m.era * 3 <= m.es or m.era >= m.es * 3) is not true) as cierto) v
    where c.n > 0
  )
  -- While a line rested it came to nothing.
  select case when c.este ->> 'monto' is not null then c.monto end, c.frecuencia, (c.este ->> 'hasta')::date, c.n
  from ciertos c where c.este is not null
$$;

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month. One that was paid before had only been written down late. One that has ended, or whose
-- branch has closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, n.salary as monto, n.payment_frequency as frecuencia, n.montos_anteriores,
      n.is_active, n.created_at, (select min(p.fecha) from public.pagos_nomina p where p.payroll_id = n.id) as primer_pago,
      case when n.montos_anteriores <> '[]' then array(select p.monto from public.pagos_nomina p where p.payroll_id = n.id) end as pagados
    from public.payroll n where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.is_active, f.created_at,
      (select min(p.fecha) from public.pagos_fijos p where p.fixed_expense_id = f.id),
      case when f.montos_anteriores <> '[]' then array(select p.monto from public.pagos_fijos p where p.fixed_expense_id = f.id) end
    from public.fixed_expenses f where f.branch_id = sucursal
  ),
  -- What each line was paid in the period, and in the whole month in which the period ends.
  pagos as (
    select p.tipo, p.linea, sum(p.monto) filter (where p.fecha between desde and hasta) as del_periodo,
      sum(p.monto) filter (where p.fecha >= date_trunc('month', hasta)) as del_mes
    from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= least(desde, date_trunc('month', hasta)::date)
      and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
    group by 1, 2
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  tramos as (
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, m.fin,
      coalesce(lag(m.fin) over (partition by l.tipo, l.id order by m.fin, m.n),
        least((l.created_at at time zone z.zona)::date, l.primer_pago)) as empieza
    from lineas l
    cross join (select privado.zona(b.company_id, b.id) as zona, b.is_active from public.branches b where b.id = sucursal offset 0) z
    cross join lateral (
      select c.* from privado.montos_ciertos(l.monto, l.frecuencia, l.montos_anteriores, l.pagados) c
      union all select l.monto, l.frecuencia, 'infinity', null where l.is_active and z.is_active) m
  ),
  montos as (select * from tramos t where t.monto is not null),
  proporcionales as (
    select m.tipo, sum(privado.mensualizar(m.monto, m.frecuencia)
      * (privado.en_meses(least(m.fin, hasta + 1)) - privado.en_meses(greatest(m.empieza, desde)))) as monto
    from montos m where m.empieza <= hasta and m.fin > desde and desde <= hasta group by 1
  ),
  -- What the part of the month in which a line was there had to bring at least, by its lowest amount.
  debidas as (
    select e.tipo, e.id, e.nombre, min(e.monto * case e.pagos when 1 then round(e.parte) else floor(e.pagos * e.parte) end) as monto
    from (
      select m.*, d.mes, privado.pagos_del_mes(m.frecuencia, d.mes) as pagos,
        privado.en_meses(least(max(m.fin) over (partition by m.tipo, m.id), (d.mes + interval '1 month')::date))
          - privado.en_meses(greatest(min(m.empieza) over (partition by m.tipo, m.id), d.mes)) as parte
      from montos m cross join (select date_trunc('month', hasta)::date as mes) d
    ) e
    where e.fin > e.mes and e.empieza < e.mes + interval '1 month'
    group by 1, 2, 3
  ),
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - coalesce(p.del_mes, 0) as monto
    from debidas d left join pagos p on p.tipo = d.tipo and p.linea = d.id
  )
  select t.tipo,
    coalesce((select sum(p.del_periodo) from pagos p where p.tipo = t.tipo), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- Whether a count has found so much more since a purchase that it had entered in another unit: litres as millilitres.
create or replace function privado.era_otra_unidad(sucursal uuid, insumo uuid, entro numeric, momento timestamptz) returns boolean
language sql stable set search_path = ''
as $$
  select exists (select from public.stock_movements m where m.branch_id = sucursal and m.ingredient_id = insumo
    and m.movement_type = 'ajuste' and m.created_at > momento and m.quantity > 5 * entro)
$$;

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
      g.branch_id, i.stock_quantity, i.aplicado_at,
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
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = p_expense and i.status = 'aplicado' order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(gasto.branch_id, partida.ingredient_id, partida.stock_quantity, 'entrada',
      'Compra: ' || gasto.name);
  end loop;
end $$;

-- Takes back what a deleted expense had brought into the stock, except of what was counted since. Not when the restaurant
-- itself is deleted, and its expenses with it.
create or replace function privado.devolver_compra() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  partida record;
  aprendidos uuid[];
begin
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

  -- An ingredient without a cost makes every dish look as if it were all profit.
  update public.ingredients g set cost_per_unit = partida.amount / cuanto
  where g.id = insumo.id and partida.amount > 0 and (g.cost_per_unit is null
    -- Or was worked out from a purchase that a count has put right.
    or exists (select from public.expense_items i join public.expenses e on e.id = i.expense_id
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
