-- Whoever listens to these tables gets the whole row at every change. One dish with a description of two megabytes would
-- stall all restaurants each time that its price changes. Migrations that add tables to the feeds come before this one.
do $$
declare
  tabla record;
begin
  for tabla in
    select format('%I.%I', p.schemaname, p.tablename) as nombre, string_agg(format(
      case when a.atttypid in ('json'::regtype, 'jsonb'::regtype) then 'length(%I::text) <= 200000'
        when a.atttypid = 'text'::regtype then 'length(%I) <= 2000' else 'cardinality(%I) <= 1000' end,
      a.attname), ' and ') as cortos
    from pg_publication_tables p
    join pg_attribute a on a.attrelid = format('%I.%I', p.schemaname, p.tablename)::regclass and a.attnum > 0
      and not a.attisdropped
    join pg_type t on t.oid = a.atttypid
    where p.pubname = 'supabase_realtime'
      and (t.typcategory = 'A' or a.atttypid in ('text'::regtype, 'json'::regtype, 'jsonb'::regtype))
    group by 1
  loop
    execute format('alter table %s add constraint textos_acotados check (%s)', tabla.nombre, tabla.cortos);
  end loop;
end $$;
