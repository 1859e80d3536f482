-- Change feeds. A table of the publication supabase_realtime becomes audible when somebody first subscribes to
-- it. Its triggers write every change into a queue inside the writer's own transaction, so that what is rolled
-- back is never told; the server reads the queue after the commit.

create schema realtime;

-- Unlogged: nobody is left to tell after a restart, and subscribers then load afresh anyway.
create unlogged table realtime.cola (
  id bigint generated always as identity primary key,
  tabla oid not null,
  evento text not null,
  fila text not null,  -- as it is now, or as it was when it is gone
  anterior text        -- of an update: as it was before
);

-- Past 10,000 rows a statement is told as a flood, not row by row: the surplus would only fill the disk.
create function realtime.anotar() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  case tg_op
    when 'INSERT' then
      insert into realtime.cola (tabla, evento, fila)
      select tg_relid, tg_op, row_to_json(f) from nuevas f limit 10001;
    when 'DELETE' then
      insert into realtime.cola (tabla, evento, fila)
      select tg_relid, tg_op, row_to_json(f) from viejas f limit 10001;
    else
      -- Both transition tables hold the updated rows in the same order.
      insert into realtime.cola (tabla, evento, fila, anterior)
      select tg_relid, tg_op, n.fila, v.fila
      from (select row_number() over () as orden, row_to_json(f) as fila from nuevas f limit 10001) n
      join (select row_number() over () as orden, row_to_json(f) as fila from viejas f limit 10001) v using (orden)
      order by orden;
  end case;
  if found then
    perform pg_notify('realtime', '');
  end if;
  return null;
end $$;

-- The condition spares the writes of a table that nobody listens to at the moment: the server keeps the list of
-- those that are listened to in the setting realtime.escuchadas.
create function realtime.hacer_audible(tabla regclass) returns void language plpgsql set search_path = '' as $$
declare
  evento text;
  filas text;
begin
  if exists (select from pg_trigger where tgrelid = tabla and tgname = 'realtime_insert') then
    return;
  end if;
  for evento, filas in values
    ('insert', 'new table as nuevas'),
    ('update', 'new table as nuevas old table as viejas'),
    ('delete', 'old table as viejas')
  loop
    execute format(
      'create trigger realtime_%1$s after %1$s on %2$s referencing %3$s for each statement
         when (strpos(current_setting(''realtime.escuchadas'', true), '',%4$s,'') > 0)
         execute function realtime.anotar()',
      evento, tabla, filas, tabla::oid);
  end loop;
end $$;

-- What the policies ask of a row before the role may read it, as an expression on the table's columns; null when
-- none lets the role read anything. A deleted row can be judged by nothing else.
create function realtime.regla_de_lectura(tabla oid, rol name) returns text
language plpgsql stable set search_path = '' as $$
begin
  return (
    select '(' || string_agg(regla, ' or ') filter (where polpermissive) || ')'
      || coalesce(' and ' || string_agg(regla, ' and ') filter (where not polpermissive), '')
    from (
      select p.polpermissive, '(' || pg_get_expr(p.polqual, p.polrelid) || ')' as regla
      from pg_policy p
      where p.polrelid = tabla and p.polcmd in ('r', '*')
        and exists (select from unnest(p.polroles) o where o = 0 or pg_has_role(rol, o, 'usage'))
    ) reglas
  );
end $$;

-- What the server must know of a table to tell its changes: read for every batch, so that a changed right or
-- replica identity counts at once. A function, because its plan is kept.
create function realtime.describir(tabla oid) returns json language plpgsql stable set search_path = '' as $$
begin
  return (
    select json_build_object(
      'esquema', n.nspname,
      'nombre', c.relname,
      'filaCompleta', c.relreplident = 'f',
      'columnas', (
        select json_agg(json_build_object(
          'nombre', a.attname,
          'tipo', t.typname,
          'tipoSql', format_type(a.atttypid, -1),
          'esClave', coalesce(a.attnum = any (i.indkey), false)
        ) order by a.attnum)
        from pg_attribute a
        join pg_type t on t.oid = a.atttypid
        where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      ),
      'derechos', (
        select json_object_agg(r.rolname, json_build_object(
          'columnas', (
            select coalesce(json_agg(a.attname), '[]')
            from pg_attribute a
            where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
              and has_column_privilege(r.oid, c.oid, a.attnum, 'select')
          ),
          'leeTodo', not c.relrowsecurity or r.rolbypassrls,
          'regla', realtime.regla_de_lectura(c.oid, r.rolname)
        ))
        from pg_roles r
        where r.rolname in ('anon', 'authenticated', 'service_role')
      )
    )
    from pg_class c
    join pg_namespace n on n.oid = c.relnamespace
    left join pg_index i on i.indrelid = c.oid and i.indisprimary
    where c.oid = tabla
  );
end $$;
