-- Change feeds. Triggers on the tables of the publication supabase_realtime write every change into a queue inside
-- the writer's own transaction, so that what is rolled back is never told. Any number of servers read the queue
-- after the commit.

create schema realtime;

-- Rows are found by their transaction: commits happen in another order than the numbers are given out, and whoever
-- read on from the last number would miss those that come late.
-- Unlogged: nobody is left to tell after a crash, and subscribers then load afresh anyway.
create unlogged table realtime.cola (
  transaccion xid8 not null default pg_current_xact_id(),
  id bigint generated always as identity,
  tabla oid not null,
  evento text not null,
  fila text not null,  -- as it is now, or as it was when it is gone
  anterior text,       -- of an update: as it was before
  equipo text,         -- whose row it is; null where the project does not tell
  primary key (transaccion, id)
);

-- The team that a row belongs to, by the same name as `auth_hooks.equipo` gives to an account of it. Only the project
-- knows.
create function realtime.equipo_de(fila json) returns text language plpgsql stable set search_path = '' as $$
begin
  if to_regprocedure('auth_hooks.equipo_de_fila(json)') is null then
    return null;
  end if;
  return auth_hooks.equipo_de_fila(fila);
end $$;

-- Past 10,000 rows a statement is told as a flood, not row by row: the surplus would only fill the disk.
--
-- A connection keeps the plan that it made for a single row. With a nested loop in it, a new price for 2,000 dishes would
-- read each of them 2,000 times.
create function realtime.anotar() returns trigger language plpgsql security definer set search_path = ''
set enable_nestloop = off as $$
begin
  case tg_op
    when 'INSERT' then
      insert into realtime.cola (tabla, evento, fila, equipo)
      select tg_relid, tg_op, fila, realtime.equipo_de(fila)
      from (select row_to_json(f) as fila from nuevas f limit 10001) n;
    when 'DELETE' then
      insert into realtime.cola (tabla, evento, fila, equipo)
      select tg_relid, tg_op, fila, realtime.equipo_de(fila)
      from (select row_to_json(f) as fila from viejas f limit 10001) v;
    else
      -- Both transition tables hold the updated rows in the same order.
      insert into realtime.cola (tabla, evento, fila, anterior, equipo)
      select tg_relid, tg_op, n.fila, v.fila, realtime.equipo_de(n.fila)
      from (select row_number() over () as orden, row_to_json(f) as fila from nuevas f limit 10001) n
      join (select row_number() over () as orden, row_to_json(f) as fila from viejas f limit 10001) v using (orden)
      order by orden;
  end case;
  if found then
    -- Notices arrive in the order of the commits, once for each transaction.
    perform pg_notify('realtime', pg_current_xact_id()::text);
  end if;
  return null;
end $$;

create function realtime.hacer_audible(tabla regclass) returns void language plpgsql set search_path = '' as $$
declare
  evento text;
  filas text;
begin
  for evento, filas in values
    ('insert', 'new table as nuevas'),
    ('update', 'new table as nuevas old table as viejas'),
    ('delete', 'old table as viejas')
  loop
    -- Looked up first: to replace a trigger would wait for everybody who writes to the table.
    continue when exists (select from pg_trigger where tgrelid = tabla and tgname = 'realtime_' || evento);
    execute format(
      'create or replace trigger realtime_%1$s after %1$s on %2$s referencing %3$s for each statement
         execute function realtime.anotar()',
      evento, tabla, filas);
  end loop;
end $$;

-- The feeds of an ended session end with it, on whatever server they are.
create function realtime.avisar_sesiones() returns trigger language plpgsql set search_path = '' as $$
begin
  perform pg_notify('realtime_sesiones', id::text) from terminadas;
  return null;
end $$;
create trigger avisar_sesiones after delete on auth.sessions referencing old table as terminadas for each statement
  execute function realtime.avisar_sesiones();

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
-- replica identity counts at once.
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

-- Which of the rows each of these people may read, by what the policies ask of a row. All of them have the same role;
-- `personas` are their claims. `alias` names the table and its columns, and the row's number "·" behind them. One call
-- for everybody: with one for each, a change to a table that hundreds listen to would keep the connections busy.
create function realtime.legibles(filas anyarray, alias text, regla text, rol name, personas json[])
returns table (persona integer, fila integer) language plpgsql set search_path = '' as $$
begin
  for i in 1 .. cardinality(personas) loop
    begin
      perform set_config('request.jwt.claims', personas[i]::text, true), set_config('role', rol, true);
      return query execute format(
        'select $1, "·"::integer from unnest($2) with ordinality as %s where %s', alias, regla) using i, filas;
      perform set_config('role', 'none', true);
    exception when others then
      -- A rule may refuse by an error. It must silence this person and nobody else.
      null;
    end;
  end loop;
end $$;
