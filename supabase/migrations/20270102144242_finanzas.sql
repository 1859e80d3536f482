-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A line that is written down again is the old one, with what it was paid this month: rent that was paid would be owed again. So is
-- one that follows at once, paid or not: a typo that somebody has ended, instead of putting it right, would be owed for good.
-- The trigger names where its payments are, how they refer to it, what makes it the same one, and by which name they know it.
create or replace function privado.seguir_recurrente() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy date := privado.hoy(new.company_id, new.branch_id);
  mes date := date_trunc('month', hoy);
  anterior uuid;
begin
  execute format('select l.id from public.%I l where l.branch_id = ($1).branch_id and not l.is_active
    and lower(btrim(l.%4$I::text)) = lower(btrim(($1).%4$I::text))
    and (exists (select from public.%2$I p where p.%3$I = l.id and p.fecha >= $2)
      or (l.montos_anteriores -> -1 ->> ''hasta'')::date >= $3 - 1) order by l.created_at desc limit 1',
    tg_table_name, tg_argv[0], tg_argv[1], tg_argv[2]) into anterior using new, mes, hoy;
  if anterior is not null then
    execute format('update public.%I p set %2$I = $1 where p.%2$I = $2', tg_argv[0], tg_argv[1]) using new.id, anterior;
    execute format('update public.%1$I l set created_at = a.created_at, montos_anteriores = a.montos_anteriores || $3
      from public.%1$I a where l.id = $1 and a.id = $2', tg_table_name)
    using new.id, anterior, jsonb_build_object('hasta', hoy, 'monto', null);
    execute format('delete from public.%I l where l.id = $1', tg_table_name) using anterior;
  end if;
  -- Those whose line was deleted before lines could end.
  execute format('update public.%I p set %I = $1 where p.branch_id = $2 and p.%2$I is null and p.fecha >= $3 and p.%I = $4',
    tg_argv[0], tg_argv[1], tg_argv[3])
  using new.id, new.branch_id, mes, coalesce(to_jsonb(new) ->> 'name',
    (select f.full_name from public.profiles f where f.user_id = (to_jsonb(new) ->> 'user_id')::uuid));
  return null;
end $$;

-- <<<
