-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What a line of the payroll or of the fixed costs came to until it was changed, in the order of `anteriores`. What a change made
-- a third or three times as much was a typo and no raise: it was never owed, and its days cost what the next ones do. Unless
-- somebody was paid just that. Compared one by one: after some years of inflation every honest rent is three times the first.
-- Where the amount has stayed, and it is only paid more rarely, payments tell nothing. A wage was no other one then, either way: forms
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
      e.monto = c.monto and e.este ->> 'frecuencia' <> c.frecuencia and (es_sueldo or m.era > m.es) as otro_ritmo) d
    cross join lateral (select e.monto is not null and case when d.otro_ritmo then not (es_sueldo or d.lejos)
      else not d.lejos or coalesce(e.monto = any (pagados), false) end as cierto) v
    where c.n > 0
  )
  -- While a line rested it came to nothing.
  select case when c.este ->> 'monto' is not null then c.monto end, c.frecuencia, (c.este ->> 'hasta')::date, c.n
  from ciertos c where c.este is not null
$$;

-- <<<
