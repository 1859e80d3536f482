-- Until when the branch had terminals that stand elsewhere by now.
alter table public.branches add column terminales_hasta jsonb not null default '{}';

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop trigger anotar_terminales on public.branches;

-- What a card terminal charged stays with the branch in which it stood, also when it moves: months that are over keep their
-- fees. A slip that is mended on the same day was never true.
create or replace function privado.anotar_terminales() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy text := privado.hoy(new.company_id, new.id);
begin
  update public.mp_cobros c set branch_id = old.id
  where c.company_id = old.company_id and c.branch_id is null
    and c.terminal = any (old.mp_terminales) and c.terminal <> all (new.mp_terminales)
    and old.terminales_desde ->> c.terminal is distinct from hoy;
  new.terminales_desde = (select coalesce(jsonb_object_agg(t, coalesce(old.terminales_desde ->> t, hoy)), '{}')
    from unnest(new.mp_terminales) t where old.terminales_desde ? t or t <> all (old.mp_terminales));
  new.terminales_hasta = old.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}')
    from unnest(old.mp_terminales) t where t <> all (new.mp_terminales) and old.terminales_desde ->> t is distinct from hoy);
  return new;
end $$;

create trigger anotar_terminales before update of mp_terminales, terminales_desde, terminales_hasta on public.branches
  for each row when (current_user = 'authenticated') execute function privado.anotar_terminales();

-- The service tells charges a day later: by then the terminal may have moved.
create or replace function privado.situar_cobro() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.branch_id = (select b.id from public.branches b
    where b.company_id = new.company_id and new.fecha < (b.terminales_hasta ->> new.terminal)::timestamptz
    order by (b.terminales_hasta ->> new.terminal)::timestamptz limit 1);
  return new;
end $$;

create trigger situar_cobro before insert on public.mp_cobros
  for each row when (new.terminal is not null and new.branch_id is null) execute function privado.situar_cobro();

-- <<<
