-- What lines of the payroll and of the fixed costs came to before they were changed: a list of { hasta, monto, frecuencia }.
alter table public.payroll add column montos_anteriores jsonb not null default '[]';
alter table public.fixed_expenses add column montos_anteriores jsonb not null default '[]';

-- Split accounts without a card payment had made tips of other charges.
select privado.anotar_propinas(c.company_id, min(c.fecha), max(c.fecha)) from public.mp_cobros c
where c.propina <> 0 group by c.company_id;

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
  pagos as (
    select 'nomina' as tipo, p.payroll_id as linea, p.fecha, p.monto from public.pagos_nomina p where p.branch_id = sucursal
    union all
    select 'fijos', p.fixed_expense_id, p.fecha, p.monto from public.pagos_fijos p where p.branch_id = sucursal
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
    select d.tipo, d.nombre, d.monto - coalesce((
      select sum(p.monto) from pagos p
      where p.tipo = d.tipo and p.linea = d.id and date_trunc('month', p.fecha) = date_trunc('month', hasta)), 0) as monto
    from debidas d
  )
  select t.tipo,
    coalesce((select sum(p.monto) from pagos p where p.tipo = t.tipo and p.fecha between desde and hasta), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- What a line of the payroll or of the fixed costs came to before somebody changed it, each with the day on which that
-- ended: months that are over keep their costs. A slip that is mended on the same day was never true.
create or replace function privado.anotar_monto_anterior() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  antes jsonb := to_jsonb(old);
  ahora jsonb := to_jsonb(new);
  hoy date;
begin
  new.montos_anteriores = coalesce(old.montos_anteriores, '[]');
  if tg_op = 'UPDATE' and (antes -> tg_argv[0], antes -> tg_argv[1]) is distinct from (ahora -> tg_argv[0], ahora -> tg_argv[1])
  then
    hoy = privado.hoy(old.company_id, old.branch_id);
    if coalesce((old.montos_anteriores -> -1 ->> 'hasta')::date,
      (old.created_at at time zone privado.zona(old.company_id, old.branch_id))::date) < hoy
    then
      new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', antes -> tg_argv[0],
        'frecuencia', antes -> tg_argv[1]);
    end if;
  end if;
  return new;
end $$;

create trigger anotar_monto_anterior before insert or update on public.payroll
  for each row execute function privado.anotar_monto_anterior('salary', 'payment_frequency');

create trigger anotar_monto_anterior before insert or update on public.fixed_expenses
  for each row execute function privado.anotar_monto_anterior('amount', 'frequency');

-- <<<
