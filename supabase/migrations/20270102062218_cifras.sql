-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, n.salary as monto, n.payment_frequency as frecuencia, n.montos_anteriores,
      n.created_at
    from public.payroll n where n.branch_id = sucursal and n.is_active
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.created_at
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
      coalesce(lag(m.fin) over (partition by l.tipo, l.id order by m.fin), (l.created_at at time zone z.zona)::date) as empieza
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

-- What a branch earned in a period. Without a beginning it starts with the first expense that was written down.
create or replace function privado.resultados(sucursal uuid, p_desde date, hasta date) returns jsonb language plpgsql stable
set search_path = ''
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  primer_gasto date := (select min(g.expense_date) from public.expenses g where g.branch_id = sucursal);
  desde date := coalesce(p_desde, least(primer_gasto, hasta), hasta);
  dias record;
  venta record;
  gastos record;
  recurrentes record;
  nomina record;
  fijos record;
  bodega numeric;
  terminal numeric;
  centrales numeric := privado.costos_centrales(empresa, sucursal, desde, hasta);
  cortes bigint;
begin
  select * into dias from privado.periodo(array[sucursal], desde, hasta);
  select coalesce(sum(v.venta) filter (where v.hora is not null), 0) as total,
    coalesce(sum(v.propinas) filter (where v.hora is not null), 0) as propinas, count(distinct v.hora::date) as dias,
    coalesce(sum(v.sueltos) filter (where v.hora is not null), 0) + (
      select coalesce(sum(m.cuentas), 0) from privado.cuentas_de_mesas(array[sucursal], desde, hasta) m where m.pagado) as cuentas,
    coalesce(privado.comision_en_linea(empresa, sum(v.venta + v.propinas) filter (where v.metodo = 'tarjeta_web'),
      sum(v.pedidos) filter (where v.metodo = 'tarjeta_web')), 0) as comision
  into venta from privado.sumar_pedidos(array[sucursal], desde, hasta) v where v.pagado is not false;

  select coalesce(sum(c.monto) filter (where c.clave = 'insumos'), 0) as insumos,
    coalesce(sum(c.monto) filter (where c.clave <> 'insumos'), 0) as otros,
    coalesce(jsonb_object_agg(c.clave, c.monto) filter (where c.clave <> 'insumos'), '{}') as por_categoria
  into gastos from (
    select case when g.category = 'ingredients' then 'insumos' when g.category = 'repairs' then 'maintenance'
        when g.category in ('supplies', 'services', 'transport', 'maintenance', 'marketing') then g.category
        else 'other' end as clave, sum(g.amount) as monto
    from public.expenses g where g.branch_id = sucursal and g.expense_date between desde and hasta group by 1
  ) c;
  bodega = (
    select coalesce(sum(round(i.cantidad_recibida * i.costo_unitario, 2)), 0)
    from public.traspasos t join public.traspaso_items i on i.traspaso_id = t.id
    where t.branch_id = sucursal and t.estado = 'recibido' and t.recibido_at >= dias.abre and t.recibido_at < dias.cierra);
  for recurrentes in select * from privado.gastos_recurrentes(sucursal, desde, hasta) loop
    if recurrentes.tipo = 'nomina' then nomina = recurrentes; else fijos = recurrentes; end if;
  end loop;

  terminal = (privado.de_terminales(sucursal, dias.abre, dias.cierra)).comision;
  cortes = (
    select count(*) from public.cash_register_sessions s
    where s.branch_id = sucursal and s.closed_at >= dias.abre and s.closed_at < dias.cierra and s.discrepancy <> 0);

  return jsonb_build_object(
    'desde', desde, 'hasta', hasta, 'dias', greatest(hasta - desde + 1, 0), 'primer_gasto', primer_gasto,
    'venta', venta.total, 'cuentas', venta.cuentas, 'propinas', venta.propinas,
    'insumos_gastos', gastos.insumos, 'insumos_bodega', bodega, 'costo_insumos', gastos.insumos + bodega,
    'utilidad_bruta', venta.total - gastos.insumos - bodega,
    'nomina', nomina.pagado, 'nomina_proporcional', nomina.proporcional, 'nomina_pendiente', nomina.pendiente,
    'fijos', fijos.pagado, 'fijos_proporcional', fijos.proporcional, 'fijos_pendiente', fijos.pendiente,
    'fijos_pendientes', fijos.pendientes,
    'otros_gastos', gastos.por_categoria, 'otros_gastos_total', gastos.otros,
    'comision_terminal', terminal, 'comision_stripe', venta.comision, 'costos_centrales', centrales,
    'utilidad_neta', venta.total - gastos.insumos - bodega - nomina.pagado - fijos.pagado - gastos.otros - terminal
      - venta.comision - centrales,
    'confiabilidad', jsonb_build_object(
      'dias_con_gastos', (select count(distinct g.expense_date) from public.expenses g
        where g.branch_id = sucursal and g.expense_date between desde and hasta),
      'dias_con_venta', venta.dias, 'cortes_con_diferencia', cortes));
end $$;

-- <<<
