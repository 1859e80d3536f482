-- Dates get their bounds in the project's migrations. What is outside of them in data from before is put right here, ahead of
-- those: the year 27 is 2027. Row by row, since what people had typed once more is there already, and would keep the server
-- from starting.
create function pg_temp.legible(fecha timestamptz) returns timestamptz language sql
as $$
  select case when fecha between '0001-01-01' and '0099-12-31' then fecha + interval '2000 years'
    else least(greatest(fecha, '1900-01-02'), '2099-12-01') end
$$;

do $$
declare
  tabla record;
  fila tid;
begin
  if to_regclass('public.time_clock_entries') is not null then
    update public.time_clock_entries
    set clock_in = least(pg_temp.legible(clock_in), pg_temp.legible(clock_out)), clock_out = pg_temp.legible(clock_out)
    where clock_in not between '1900-01-02' and '2099-12-31' or clock_out not between '1900-01-02' and '2099-12-31';
  end if;
  for tabla in
    select t.oid::regclass as nombre,
      string_agg(case
        when a.atttypid <> 'float8'::regtype then format('%1$I = pg_temp.legible(%1$I)', a.attname)
        else format('%1$I = case when abs(%1$I) < ''Infinity'' then %1$I else %2$s end', a.attname,
          case when a.attnotnull then '1' else 'null' end) end, ', ') as arreglos,
      string_agg(case
        when a.atttypid <> 'float8'::regtype then format('%I not between ''1900-01-02'' and ''2099-12-31''', a.attname)
        else format('not abs(%I) < ''Infinity''', a.attname) end, ' or ') as faltas
    from pg_class t join pg_attribute a on a.attrelid = t.oid and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
    where t.relnamespace in (to_regnamespace('public'), to_regnamespace('privado')) and t.relkind = 'r'
      and a.atttypid in ('date'::regtype, 'timestamptz'::regtype, 'float8'::regtype)
      and a.attname not in ('revisado_at', 'leidas_en')
    group by t.oid
  loop
    for fila in execute format('select ctid from %s where %s', tabla.nombre, tabla.faltas) loop
      begin
        execute format('update %s set %s where ctid = $1', tabla.nombre, tabla.arreglos) using fila;
      exception when unique_violation then
        execute format('delete from %s where ctid = $1', tabla.nombre) using fila;
      end;
    end loop;
  end loop;
end $$;

drop function pg_temp.legible;
