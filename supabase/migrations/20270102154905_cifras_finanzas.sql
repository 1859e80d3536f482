-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.montos_ciertos;

drop function public.terminar_recurrente;

-- What a line of the payroll or of the fixed costs came to until it was changed, in the order of `anteriores`. What a change made
-- a third or three times as much was a typo and no raise: it was never owed, and its days cost what the next ones do. Unless
-- somebody was paid just that. Compared one by one: after some years of inflation every honest rent is three times the first.
-- Where the amount has stayed, and only how often it is paid has changed, payments tell nothing. A wage was no other one then: forms
-- begin with "weekly", and who is paid 12,000 a month had cost 52,000 until somebody saw it.
create or replace function privado.montos_ciertos(de_hoy numeric, cada text, anteriores jsonb, pagados numeric[], es_sueldo boolean default false)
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
    cross join lateral (select (m.era * 3 <= m.es or m.era >= m.es * 3) is true as lejos,
      e.monto = c.monto and e.este ->> 'frecuencia' <> c.frecuencia as otro_ritmo) d
    cross join lateral (select e.monto is not null and case when d.otro_ritmo then not (es_sueldo or d.lejos)
      else not d.lejos or coalesce(e.monto = any (pagados), false) end as cierto) v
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
      select c.* from privado.montos_ciertos(l.monto, l.frecuencia, l.montos_anteriores, l.pagados, l.tipo = 'nomina') c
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

-- Ends a line of the payroll or of the fixed costs: what it came to until today stays owed. One of today that nobody has paid
-- was a slip, and goes; so does an older one of which somebody says so, like a rent in the books of another branch.
create or replace function public.terminar_recurrente(p_id uuid, p_fue_error boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  linea record;
begin
  select * into linea from (
    select n.branch_id, n.company_id, n.created_at from public.payroll n where n.id = p_id
    union all select f.branch_id, f.company_id, f.created_at from public.fixed_expenses f where f.id = p_id) l;
  perform privado.exigir(linea.branch_id, 'admin', 'co_admin');
  if p_fue_error and (exists (select from public.pagos_nomina p where p.payroll_id = p_id)
    or exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id))
  then
    raise exception 'Tiene pagos registrados. Si también fueron un error, bórralos primero.';
  end if;
  if p_fue_error or
    (linea.created_at at time zone privado.zona(linea.company_id, linea.branch_id))::date = privado.hoy(linea.company_id, linea.branch_id)
  then
    delete from public.payroll n where n.id = p_id and not exists (select from public.pagos_nomina p where p.payroll_id = p_id);
    delete from public.fixed_expenses f where f.id = p_id
      and not exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id);
  end if;
  update public.payroll n set is_active = false where n.id = p_id;
  update public.fixed_expenses f set is_active = false where f.id = p_id;
end $$;

grant execute on function public.terminar_recurrente to authenticated;

-- <<<
