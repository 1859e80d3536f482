-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month. One that was paid before had only been written down late.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, n.salary as monto, n.payment_frequency as frecuencia, n.montos_anteriores,
      n.created_at, (select min(p.fecha) from public.pagos_nomina p where p.payroll_id = n.id) as primer_pago
    from public.payroll n where n.branch_id = sucursal and n.is_active
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.created_at,
      (select min(p.fecha) from public.pagos_fijos p where p.fixed_expense_id = f.id)
    from public.fixed_expenses f where f.branch_id = sucursal and f.is_active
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
  montos as (
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, m.fin,
      coalesce(lag(m.fin) over (partition by l.tipo, l.id order by m.fin),
        least((l.created_at at time zone z.zona)::date, l.primer_pago)) as empieza
    from lineas l
    cross join (select privado.zona(privado.empresa_de_sucursal(sucursal), sucursal) as zona offset 0) z
    cross join lateral (
      select (a ->> 'monto')::numeric as monto, a ->> 'frecuencia' as frecuencia, (a ->> 'hasta')::date as fin
      from jsonb_array_elements(l.montos_anteriores) a
      union all select l.monto, l.frecuencia, 'infinity') m
  ),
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
        privado.en_meses(d.mes) + 1 - privado.en_meses(greatest(min(m.empieza) over (partition by m.tipo, m.id), d.mes)) as parte
      from montos m cross join (select date_trunc('month', hasta)::date as mes) d
    ) e
    where e.fin > e.mes and e.empieza < e.mes + interval '1 month'
    group by 1, 2, 3
  ),
  faltas as (
    select d.tipo, d.nombre, d.monto - coalesce(p.del_mes, 0) as monto
    from debidas d left join pagos p on p.tipo = d.tipo and p.linea = d.id
  )
  select t.tipo,
    coalesce((select sum(p.del_periodo) from pagos p where p.tipo = t.tipo), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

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

  perform privado.mover_existencia(gasto.branch_id, insumo.id, cuanto, 'entrada', 'Compra: ' || gasto.name);
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto, aplicado_at = now(), aplicado_por = auth.uid()
  where id = p_item;
  return jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado);
end $$;

-- <<<
