-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether one more try is allowed under this key. Counted before anything is compared: of many tries sent at once each
-- waits here for the one before it. Whoever gets it right forgets the key with a delete. A day's tries are new each day at
-- eight by Greenwich, when America sleeps and Spain begins to work: whoever is told to go on tomorrow can.
create or replace function privado.contar_intento(llave text, maximo integer, ventana interval, cuantos integer default 1)
returns boolean language plpgsql set search_path = ''
as $$
declare
  cuentan_desde timestamptz := greatest(now() - ventana, case when ventana = interval '1 day' then
    date_trunc('day', now() - interval '8 hours', 'UTC') + interval '8 hours' end);
  van integer;
begin
  delete from privado.intentos where clave in (
    select i.clave from privado.intentos i where i.desde < now() - interval '1 day' and i.clave <> llave
    order by i.desde limit 3 for update skip locked);
  insert into privado.intentos as i (clave, veces) values (llave, cuantos)
  on conflict (clave) do update
    set veces = case when i.desde > cuentan_desde then i.veces + cuantos else cuantos end,
      desde = case when i.desde > cuentan_desde then i.desde else now() end
  returning veces into van;
  return van <= maximo;
end $$;

-- The last count of an account. One that was written down on its own day, or in the night after it, counts from that
-- moment; an older one from the end of its day. The evening's drawers are closed after midnight, and their cash was counted
-- with the rest.
--   del: the day that it was written down for
--   corte: sales and cash drawers count from here on
--   visto: what has only a date counts when its (date, created_at) comes after (fecha, visto)
create or replace function privado.ultimo_conteo(sucursal uuid, de text)
returns table (fecha date, monto numeric, corte timestamptz, visto timestamptz, del date) language sql stable rows 1
set search_path = ''
as $$
  select case when d.al_momento then greatest(c.fecha, (c.created_at at time zone z.zona)::date) else c.fecha end, c.monto,
    case when d.al_momento then c.created_at else coalesce((
      select max(s.closed_at) + interval '1 microsecond' from public.cash_register_sessions s
      where s.branch_id = sucursal and s.opened_at < m.medianoche
        and s.closed_at >= m.medianoche and s.closed_at < m.medianoche + interval '6 hours'), m.medianoche) end,
    case when d.al_momento then c.created_at else 'infinity' end, c.fecha
  from (select * from public.saldos_movimientos c where c.branch_id = sucursal and c.cuenta = de and c.tipo = 'conteo'
    order by c.fecha desc, c.created_at desc limit 1) c
  cross join lateral (select privado.zona(c.company_id, c.branch_id) as zona) z
  cross join lateral (select (c.fecha + 1)::timestamp at time zone z.zona as medianoche) m
  cross join lateral (select c.created_at < m.medianoche + interval '6 hours' as al_momento) d
$$;

-- <<<
