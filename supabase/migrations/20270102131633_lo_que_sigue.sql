-- Lines that were deleted and written down again: what they were paid this month had lost its line, and was owed again.
update public.pagos_nomina p set payroll_id = n.id
from public.payroll n join public.profiles f on f.user_id = n.user_id
where p.payroll_id is null and n.branch_id = p.branch_id and n.is_active and f.full_name = p.empleado
  and p.fecha >= date_trunc('month', privado.hoy(n.company_id, n.branch_id));
update public.pagos_fijos p set fixed_expense_id = f.id
from public.fixed_expenses f
where p.fixed_expense_id is null and f.branch_id = p.branch_id and f.is_active and f.name = p.concepto
  and p.fecha >= date_trunc('month', privado.hoy(f.company_id, f.branch_id));

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Who works in a branch and can come in: whoever is shut out stays bound to it, and would be given food that nobody brings.
-- The administration works in all of them, also in those that opened later.
create or replace function public.personal_de_sucursal(p_branch uuid) returns setof uuid
language sql stable security definer set search_path = ''
as $$
  select e.user_id from (
    select u.user_id from public.user_branches u where u.branch_id = p_branch
    union select r.user_id from public.user_roles r
      where r.company_id = privado.empresa() and r.role in ('admin', 'co_admin')) e
  where p_branch = any (privado.sucursales()) and privado.puede_entrar(e.user_id)
$$;

-- A line that is written down again is the old one, with what it was paid this month: rent that was paid would be owed again.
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
    and exists (select from public.%2$I p where p.%3$I = l.id and p.fecha >= $2) order by l.created_at desc limit 1',
    tg_table_name, tg_argv[0], tg_argv[1], tg_argv[2]) into anterior using new, mes;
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

create trigger seguir_recurrente after insert on public.payroll
  for each row execute function privado.seguir_recurrente('pagos_nomina', 'payroll_id', 'user_id', 'empleado');

create trigger seguir_recurrente after insert on public.fixed_expenses
  for each row execute function privado.seguir_recurrente('pagos_fijos', 'fixed_expense_id', 'name', 'concepto');

-- What a restaurant's only branch need not say is written down for it when a second one opens: which terminals are its own,
-- or their fees would leave its books, those of past months too; and that guests find it on the site, where the new one's
-- page would pass for the whole list. What was charged before it sold here may have been charged where the new one stands.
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
      pagina = case when new.pagina is not null and b.is_active and b.address <> '' and a.pickup_enabled
        then coalesce(b.pagina, '{}') else b.pagina end
    from privado.business_settings a
    where b.id = unica.id and a.branch_id = b.id;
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
  update public.branches b set mp_terminales = array(select unnest(b.mp_terminales) except select unnest(new.mp_terminales))
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales;
  return null;
end $$;

-- <<<
