-- "NaN" is a number to the database, larger than all others. It passes every check of a minimum, and no sum that it has
-- entered ever gets rid of it: one order, or one visit to the site, would spoil a restaurant's figures for good.
do $$
declare
  tabla record;
begin
  for tabla in
    select c.oid::regclass as nombre, string_agg(format('abs(%I) < %L', a.attname, 'Infinity'), ' and ') as finitas
    from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    where c.relnamespace in ('public'::regnamespace, 'privado'::regnamespace) and c.relkind = 'r'
      and a.atttypid = 'numeric'::regtype
    group by c.oid
  loop
    execute format('alter table %s add constraint numeros_finitos check (%s)', tabla.nombre, tabla.finitas);
  end loop;
end $$;
