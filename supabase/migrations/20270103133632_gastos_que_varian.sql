-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Payroll and fixed costs of a branch: what the period's days come to, and what the month in which it ends still lacks. A
-- line counts from the day on which it was written down, with the amount that it had then: whoever is hired today cost
-- nothing last month. One that was paid before had only been written down late. One that has ended, or whose branch has
-- closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    -- How much of a payment may be missing: electricity is another amount each month, and a week may lack days of illness. Two
    -- thirds of a rent are not all of it.
    select 'nomina' as tipo, n.id, '' as nombre, 0.5 as holgura, p.* from public.payroll n cross join lateral (
      select min(p.fecha) as primer_pago, array_agg(p.monto) as pagados from public.pagos_nomina p where p.payroll_id = n.id) p
    where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, case f.category when 'utilities' then 0.5 else 0.25 end, p.*
    from public.fixed_expenses f cross join lateral (
      select min(p.fecha), array_agg(p.monto) from public.pagos_fijos p where p.fixed_expense_id = f.id) p
    where f.branch_id = sucursal
  ),
  -- What was paid in the month in which the period ends.
  pagos as (
    select * from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= date_trunc('month', hasta)::date and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  tramos as (
    select l.tipo, l.id, l.nombre, l.holgura, m.monto, m.frecuencia, lead(m.desde, 1, 'infinity') over linea as fin,
      case when lag(m.desde) over linea is null then least(m.desde, l.primer_pago) else m.desde end as empieza
    from lineas l cross join lateral privado.montos_ciertos(l.id, l.pagados, l.tipo = 'nomina') m
    window linea as (partition by l.id order by m.desde)
  ),
  montos as (select * from tramos t where t.monto is not null),
  proporcionales as (
    select m.tipo, sum(privado.mensualizar(m.monto, m.frecuencia)
      * (privado.en_meses(least(m.fin, hasta + 1)) - privado.en_meses(greatest(m.empieza, desde)))) as monto
    from montos m where m.empieza <= hasta and m.fin > desde and desde <= hasta group by 1
  ),
  -- What the part of the month in which a line was there had to bring at least, by its lowest amount.
  debidas as (
    select e.tipo, e.id, e.nombre, min(e.monto) as un_pago, min(e.monto * e.holgura) as de_menos,
      min(e.monto * case e.pagos when 1 then round(e.parte) else floor(e.pagos * e.parte) end) as monto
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
    select d.tipo, d.id, d.nombre, d.monto - p.del_mes as monto
    from debidas d cross join lateral (
      select coalesce(sum(case when p.monto > d.un_pago - d.de_menos then greatest(p.monto, d.un_pago) else p.monto end), 0) as del_mes
      from pagos p where p.tipo = d.tipo and p.linea = d.id) p
    where d.monto - p.del_mes >= d.de_menos
  )
  select t.tipo,
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- <<<
