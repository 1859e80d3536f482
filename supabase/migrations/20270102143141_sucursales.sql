-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A restaurant's only branch need not say which card terminals are its own. When a second one opens this is written down for
-- it, or their fees would leave its books, those of past months too. What was charged before it sold here may have been
-- charged where the new one stands.
create or replace function privado.decir_lo_de_la_unica() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  unica record;
begin
  if 2 = (select count(*) from public.branches b where b.company_id = new.company_id) then
    select b.id, (select min(o.paid_at) from public.orders o where o.branch_id = b.id) - interval '1 day' as desde
    into unica from public.branches b where b.company_id = new.company_id and b.id <> new.id;
    update public.mp_cobros c set branch_id = unica.id
    where c.company_id = new.company_id and c.branch_id is null and c.fecha > unica.desde
      and (c.terminal is null or c.terminal = any (new.mp_terminales));
    update public.branches b
    set mp_terminales = array(
        select unnest(b.mp_terminales)
        union select c.terminal from public.mp_cobros c
          where c.company_id = new.company_id and c.terminal is not null and c.fecha > unica.desde
        except select unnest(new.mp_terminales)),
      -- The service tells charges a day later.
      terminales_hasta = b.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}') from unnest(new.mp_terminales) t
        where exists (select from public.mp_cobros c
          where c.company_id = new.company_id and c.terminal = t and c.fecha > unica.desde))
    where b.id = unica.id;
  end if;
  return null;
end $$;

-- A terminal stands in one branch: written down in two, its fees would lower the profit of both. What it charged stays where
-- it stood, as when somebody takes it out there by hand.
create or replace function privado.terminal_en_una() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.mp_cobros c set branch_id = b.id
  from public.branches b
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales
    and c.company_id = new.company_id and c.branch_id is null
    and c.terminal = any (b.mp_terminales) and c.terminal = any (new.mp_terminales)
    and b.terminales_desde ->> c.terminal is distinct from privado.hoy(b.company_id, b.id)::text;
  update public.branches b
  set mp_terminales = array(select unnest(b.mp_terminales) except select unnest(new.mp_terminales)),
    terminales_desde = b.terminales_desde - new.mp_terminales,
    terminales_hasta = b.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}') from unnest(b.mp_terminales) t
      where t = any (new.mp_terminales)
        and b.terminales_desde ->> t is distinct from privado.hoy(b.company_id, b.id)::text)
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales;
  return null;
end $$;

-- <<<
