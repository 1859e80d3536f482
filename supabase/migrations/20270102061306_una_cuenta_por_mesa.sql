-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Two accounts at one table cannot be parted again, and whoever pays for one would pay for both. The tables that have guests
-- are noted before the first order moves: an account of several orders would find itself at its new table.
create or replace function privado.exigir_mesa_libre() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  ocupadas text;
  traslado text;
begin
  if tg_level = 'STATEMENT' then
    perform set_config('privado.mesas_con_cuenta', coalesce((
      select string_agg(distinct o.table_id::text, ' ') from public.orders o
      where o.branch_id = any (privado.sucursales()) and o.status in ('pendiente', 'preparando', 'preparado')), ''), true);
    return null;
  end if;
  ocupadas = current_setting('privado.mesas_con_cuenta');
  -- Only what comes from the same table is the same account. Two would meet at a third table otherwise.
  traslado = concat(new.table_id, ' de ', coalesce(old.table_id, old.id));
  if new.table_id is null or strpos(ocupadas, new.table_id::text) > 0 and strpos(ocupadas, traslado) = 0 then
    raise exception 'La mesa destino ya tiene cuenta';
  end if;
  perform set_config('privado.mesas_con_cuenta', concat_ws(' ', ocupadas, traslado), true);
  return new;
end $$;

-- <<<
