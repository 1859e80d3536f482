-- Bounds what the columns of all tables may hold. A migration that adds a table, a column or a change feed ends with
-- `select privado.acotar_tablas()`; columns that have their bounds are left alone.
--
-- "NaN" is a number to the database, larger than all others. It passes every check of a minimum, and no sum that it has
-- entered ever gets rid of it: one order, or one visit to the site, would spoil a restaurant's figures for good.
--
-- An expense of the year 27 counts in no month, and the partners share a profit that is not there. Two columns say 'infinity'
-- for never or always.
--
-- Whoever listens to a table gets the whole row at every change. One dish with a description of two megabytes would
-- stall all restaurants each time that its price changes.
create function privado.acotar_tablas() returns void language plpgsql set search_path = ''
as $$
declare
  tabla record;
begin
  for tabla in
    with columnas as (
      select c.oid::regclass as nombre, a.attnum, a.attname, a.atttypid, t.typcategory,
        exists (select from pg_catalog.pg_publication_tables p where p.pubname = 'supabase_realtime'
          and p.schemaname::regnamespace = c.relnamespace and p.tablename = c.relname) as avisada
      from pg_catalog.pg_class c
      join pg_catalog.pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      join pg_catalog.pg_type t on t.oid = a.atttypid
      where c.relnamespace in ('public'::regnamespace, 'privado'::regnamespace) and c.relkind = 'r'
    ), limites as (
      select nombre, attnum, 'numeros_finitos' as limite, format('abs(%I) < %L', attname, 'Infinity') as condicion
      from columnas where atttypid in ('numeric'::regtype, 'float8'::regtype)
      union all
      select nombre, attnum, 'fechas_posibles', format('%I between %L and %L', attname, '1900-01-01', '2100-01-01')
      from columnas where atttypid in ('date'::regtype, 'timestamptz'::regtype) and attname not in ('revisado_at', 'leidas_en')
      union all
      select nombre, attnum, 'textos_acotados', format(
        case when atttypid in ('json'::regtype, 'jsonb'::regtype) then 'length(%I::text) <= 200000'
          when atttypid = 'text'::regtype then 'length(%I) <= 2000' else 'cardinality(%I) <= 1000' end, attname)
      from columnas
      where avisada and (typcategory = 'A' or atttypid in ('text'::regtype, 'json'::regtype, 'jsonb'::regtype))
    )
    select nombre, limite, string_agg(condicion, ' and ' order by attnum) as condiciones
    from limites l
    group by nombre, limite
    having not array_agg(attnum) <@ coalesce((select k.conkey from pg_catalog.pg_constraint k
      where k.conrelid = l.nombre and k.conname = l.limite), '{}')
  loop
    execute format('alter table %1$s drop constraint if exists %2$I, add constraint %2$I check (%3$s)',
      tabla.nombre, tabla.limite, tabla.condiciones);
  end loop;
end $$;
