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
        except select unnest(new.mp_terminales))
    where b.id = unica.id;
  end if;
  return null;
end $$;

-- Until a branch has a page, the site leads guests to the restaurant's address, where its first branch is. The first page would
-- pass for the whole list. One that somebody has switched off stays so, and so does a kitchen to which no guest comes.
create or replace function privado.abrir_la_pagina_de_la_primera() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.branches b set pagina = '{}'
  from privado.business_settings a
  where b.id = (select p.id from public.branches p where p.company_id = new.company_id order by p.created_at, p.id limit 1)
    and b.id <> new.id and b.pagina is null and b.pagina_apagada is null and b.is_active and b.address <> ''
    and a.branch_id = b.id and a.pickup_enabled
    and not exists (select from public.branches o
      where o.company_id = new.company_id and o.id <> new.id and o.pagina is not null);
  return null;
end $$;

create trigger abrir_la_pagina_de_la_primera after insert on public.branches
  for each row when (new.pagina is not null) execute function privado.abrir_la_pagina_de_la_primera();

create trigger abrir_la_pagina_al_encender after update of pagina on public.branches
  for each row when (old.pagina is null and new.pagina is not null) execute function privado.abrir_la_pagina_de_la_primera();

-- <<<
