-- The books: what comes in and goes out of a branch, what its staff and its partners are paid, and the charges that
-- the payment provider reports.
--
-- Dates are the branch's own, written by people. created_at tells what a balance that was counted today has seen.
--
-- A row's branch decides about its restaurant (privado.empresa_segun_sucursal), so a policy on the restaurant also
-- keeps out the branches of others.

create trigger empresa_segun_sucursal before insert or update on public.additional_income
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.expenses
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.fixed_expenses
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.pagos_fijos
  for each row execute function privado.empresa_segun_sucursal();

-- Whoever gets a line here or a share below belongs to the restaurant at that moment. The books go on naming
-- people who have left, so nothing here holds an account back, and their lines can still be corrected.
-- It runs after the write, when the policies have refused strangers: before, it would tell them who works where.
create function privado.persona_de_la_empresa() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  if new.user_id is not null and new.user_id is distinct from old.user_id
    and not exists (select from public.user_roles where user_id = new.user_id and company_id = new.company_id)
  then
    raise foreign_key_violation using message = 'Esa persona no trabaja en este restaurante';
  end if;
  return new;
end $$;

-- What a line of the payroll or of the fixed costs comes to from which day on: months that are over keep their costs. It is nothing
-- where the line has ended, or its branch has closed. A slip that is mended on the same day was never true.
create function privado.anotar_monto() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if tg_op = 'DELETE' then
    delete from privado.montos_recurrentes m where m.linea = old.id;
    return null;
  end if;
  insert into privado.montos_recurrentes (linea, branch_id, desde, monto, frecuencia)
  select new.id, b.id, case tg_op when 'INSERT' then (new.created_at at time zone privado.zona(b.company_id, b.id))::date
      else privado.hoy(b.company_id, b.id) end,
    case when new.is_active and b.is_active then (to_jsonb(new) ->> tg_argv[0])::numeric end, to_jsonb(new) ->> tg_argv[1]
  from public.branches b where b.id = new.branch_id
  on conflict (linea, desde) do update set monto = excluded.monto, frecuencia = excluded.frecuencia;
  return null;
end $$;
create trigger anotar_monto after insert or delete or update of salary, payment_frequency, is_active on public.payroll
  for each row execute function privado.anotar_monto('salary', 'payment_frequency');
create trigger anotar_monto after insert or delete or update of amount, frequency, is_active on public.fixed_expenses
  for each row execute function privado.anotar_monto('amount', 'frequency');

create function privado.anotar_cierre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.payroll n set is_active = true where n.branch_id = new.id and n.is_active;
  update public.fixed_expenses f set is_active = true where f.branch_id = new.id and f.is_active;
  return null;
end $$;
create trigger anotar_cierre after update of is_active on public.branches
  for each row when (new.is_active <> old.is_active) execute function privado.anotar_cierre();

-- Ends a line of the payroll or of the fixed costs: what it came to until today stays owed. One of today that nobody has paid
-- was a slip, and goes; so does an older one of which somebody says so, like a rent in the books of another branch.
create function public.terminar_recurrente(p_id uuid, p_fue_error boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  linea record;
begin
  select * into linea from (
    select n.branch_id, n.company_id, n.created_at from public.payroll n where n.id = p_id
    union all select f.branch_id, f.company_id, f.created_at from public.fixed_expenses f where f.id = p_id) l
  where l.company_id = privado.empresa();
  if not found then
    -- It went with the same press, whose answer got lost.
    perform privado.exigir_personal('admin', 'co_admin');
    return;
  end if;
  perform privado.exigir(linea.branch_id, 'admin', 'co_admin');
  if p_fue_error and (exists (select from public.pagos_nomina p where p.payroll_id = p_id)
    or exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id))
  then
    raise exception 'Tiene pagos registrados. Si también fueron un error, bórralos primero.';
  end if;
  if p_fue_error or
    (linea.created_at at time zone privado.zona(linea.company_id, linea.branch_id))::date = privado.hoy(linea.company_id, linea.branch_id)
  then
    delete from public.payroll n where n.id = p_id and not exists (select from public.pagos_nomina p where p.payroll_id = p_id);
    delete from public.fixed_expenses f where f.id = p_id
      and not exists (select from public.pagos_fijos p where p.fixed_expense_id = p_id);
  end if;
  update public.payroll n set is_active = false where n.id = p_id;
  update public.fixed_expenses f set is_active = false where f.id = p_id;
end $$;
grant execute on function public.terminar_recurrente to authenticated;

-- A line that is written down again is the old one, with what it was paid this month: rent that was paid would be owed again. So is
-- one that follows at once, paid or not: a typo that somebody has ended, instead of putting it right, would be owed for good.
-- The trigger names where its payments are, how they refer to it, what makes it the same one, and by which name they know it.
create function privado.seguir_recurrente() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy date := privado.hoy(new.company_id, new.branch_id);
  mes date := date_trunc('month', hoy);
  anterior uuid;
begin
  execute format('select l.id from public.%I l where l.branch_id = ($1).branch_id and not l.is_active
    and lower(btrim(l.%4$I::text)) = lower(btrim(($1).%4$I::text))
    and (exists (select from public.%2$I p where p.%3$I = l.id and p.fecha >= $2)
      or exists (select from privado.montos_recurrentes m where m.linea = l.id and m.desde >= $3 - 1)) order by l.created_at desc limit 1',
    tg_table_name, tg_argv[0], tg_argv[1], tg_argv[2]) into anterior using new, mes, hoy;
  if anterior is not null then
    execute format('update public.%I p set %2$I = $1 where p.%2$I = $2', tg_argv[0], tg_argv[1]) using new.id, anterior;
    delete from privado.montos_recurrentes m where m.linea = new.id;
    update privado.montos_recurrentes m set linea = new.id where m.linea = anterior;
    execute format('update public.%1$I l set created_at = a.created_at, is_active = l.is_active from public.%1$I a
      where l.id = $1 and a.id = $2', tg_table_name) using new.id, anterior;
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

create trigger empresa_segun_sucursal before insert or update on public.payroll
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.payroll
  for each row execute function privado.persona_de_la_empresa();

create trigger empresa_segun_sucursal before insert or update on public.pagos_nomina
  for each row execute function privado.empresa_segun_sucursal();

-- Two people may write down the same payment. What is paid in parts has several days or amounts. The trigger names the
-- columns that make it the same one.
create function privado.pago_una_vez() returns trigger language plpgsql set search_path = ''
as $$
declare
  repetido boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended(concat('pago ', tg_table_name, ' ', to_jsonb(new) ->> tg_argv[0]), 0));
  execute format('select exists (select from public.%I p where p.id <> ($1).id and %s)', tg_table_name, (
    select string_agg(format(case
      when to_jsonb(new) ->> columna is null then 'p.%1$I is null'
      when columna in ('concepto', 'name') then 'lower(btrim(p.%1$I)) = lower(btrim(($1).%1$I))'
      else 'p.%1$I = ($1).%1$I' end, columna), ' and ')
    from unnest(tg_argv) columna))
  into repetido using new;
  if repetido then
    raise exception '%', case tg_table_name
      when 'payroll' then 'Esa persona ya tiene su nómina en esta sucursal: edítala.'
      when 'fixed_expenses' then 'Ese gasto fijo ya está registrado. Si son dos, ponles nombres distintos.'
      when 'saldos_movimientos' then 'Ese movimiento ya está registrado. Si es otro, di en la nota de qué o de quién.'
      when 'additional_income' then 'Ese ingreso ya está registrado. Si son dos, ponles conceptos distintos.'
      else format('%s Si fueron dos, borra el primero y captura la suma.', case tg_table_name
        when 'inversion_participaciones' then 'Esa participación ya está registrada.' else 'Ese pago ya está registrado.' end) end;
  end if;
  return new;
end $$;
create trigger pago_una_vez before insert on public.pagos_nomina for each row when (new.payroll_id is not null)
  execute function privado.pago_una_vez('payroll_id', 'fecha', 'monto');
create trigger pago_una_vez before insert on public.pagos_fijos for each row when (new.fixed_expense_id is not null)
  execute function privado.pago_una_vez('fixed_expense_id', 'fecha', 'monto');
-- What is paid every month would count twice in each of them.
create trigger una_vez after insert on public.payroll for each row when (new.is_active)
  execute function privado.pago_una_vez('branch_id', 'user_id', 'is_active');
create trigger una_vez after insert on public.fixed_expenses for each row when (new.is_active)
  execute function privado.pago_una_vez('branch_id', 'name', 'amount', 'frequency', 'is_active');
create trigger pago_una_vez before insert on public.additional_income for each row
  execute function privado.pago_una_vez('branch_id', 'income_date', 'amount', 'name');
create trigger pago_una_vez before insert on public.inversion_participaciones for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'desde', 'porcentaje');
create trigger pago_una_vez before insert on public.inversion_aportaciones for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'fecha', 'monto', 'concepto');
create trigger pago_una_vez before insert on public.inversion_repartos for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'fecha', 'monto');
create trigger pago_una_vez before insert on public.costos_centrales for each row
  execute function privado.pago_una_vez('company_id', 'fecha', 'monto', 'concepto');
-- Who took or brought the money, and what for, stands in the note alone: two waiters get the same tips, and cash goes to the bank
-- twice a day. An account is counted as often as somebody likes.
create trigger pago_una_vez before insert on public.saldos_movimientos for each row when (new.tipo <> 'conteo')
  execute function privado.pago_una_vez('branch_id', 'cuenta', 'tipo', 'fecha', 'monto', 'concepto');

create trigger empresa_segun_sucursal before insert or update on public.saldos_movimientos
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.cierres_mes
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.reparto_config
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.reparto_socios
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.repartos_mes
  for each row execute function privado.empresa_segun_sucursal();

create trigger empresa_segun_sucursal before insert or update on public.inversion_participaciones
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_participaciones
  for each row execute function privado.persona_de_la_empresa();

create trigger empresa_segun_sucursal before insert or update on public.inversion_aportaciones
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_aportaciones
  for each row execute function privado.persona_de_la_empresa();

create trigger empresa_segun_sucursal before insert or update on public.inversion_repartos
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_repartos
  for each row execute function privado.persona_de_la_empresa();

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- An expense that came in by itself is reviewed once somebody has said what it was for. Not every purchase has a receipt.
create function privado.dar_gasto_por_revisado() returns trigger language plpgsql set search_path = ''
as $$ begin new.needs_review = false; return new; end $$;
create trigger dar_gasto_por_revisado before update of category on public.expenses for each row
  when (new.needs_review and new.category is not null)
  execute function privado.dar_gasto_por_revisado();

create function privado.anotar_pago_de_gasto() returns trigger language plpgsql set search_path = ''
as $$ begin new.pago_anotado_at = now(); return new; end $$;
create trigger anotar_pago_de_gasto before update of pagado_en on public.expenses for each row
  when (new.pagado_en is distinct from old.pagado_en) execute function privado.anotar_pago_de_gasto();

-- Whose word an expense is. An amount that somebody else has changed does not stay under the name of who wrote it down.
create function privado.firmar_gasto() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  quien text := (select p.full_name from public.profiles p where p.user_id = auth.uid());
begin
  new.registered_by_name = case when tg_op = 'INSERT' then quien
    else right(concat_ws(' · ', old.registered_by_name, format('%s cambió %s', quien, privado.con_moneda(old.company_id, old.amount))), 500) end;
  return new;
end $$;
create trigger firmar_gasto before insert on public.expenses
  for each row when (current_user = 'authenticated') execute function privado.firmar_gasto();
create trigger firmar_otro_monto before update of amount on public.expenses
  for each row when (current_user = 'authenticated' and new.amount <> old.amount) execute function privado.firmar_gasto();

-- ---------------------------------------------------------------------------------------------------------
-- Rights: admin and co_admin read the books. Who writes them differs from table to table.

-- Who sent an expense by message says the service that got it.
grant select, delete,
  insert (id, branch_id, name, amount, expense_date, category, evidence_url, notes, por_pagar_a, pagado_en, needs_review,
    payment_method, source, supplier),
  update (name, amount, expense_date, category, evidence_url, notes, por_pagar_a, pagado_en, needs_review, payment_method,
    source, supplier)
  on public.expenses to authenticated;
create policy encargados_leen on public.expenses for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));
create policy encargados_registran on public.expenses for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));
create policy administracion_cambia on public.expenses for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_borra on public.expenses for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- A line enters the stock through a function; all that is left to say by hand is that it is none.
grant select, update (status) on public.expense_items to authenticated;
create policy administracion_lee on public.expense_items for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_descarta on public.expense_items for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and status = 'pendiente')
  with check (status = 'ignorado');

grant select, insert, delete on public.additional_income to authenticated;
create policy administracion on public.additional_income for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, update on public.fixed_expenses to authenticated;
create policy administracion on public.fixed_expenses for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, update on public.payroll to authenticated;
-- Nobody sets his own pay, as nobody changes his own role.
create policy administracion on public.payroll for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (user_id <> (select auth.uid()) or (select privado.tiene_rol('admin'))));

-- Money that was paid out, and who owns what: written by the admin alone.
grant select, insert, delete on public.pagos_fijos to authenticated;
create policy administracion_lee on public.pagos_fijos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.pagos_fijos for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, delete on public.pagos_nomina to authenticated;
create policy administracion_lee on public.pagos_nomina for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.pagos_nomina for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, delete on public.costos_centrales to authenticated;
create policy administracion_lee on public.costos_centrales for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.costos_centrales for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, delete on public.saldos_movimientos to authenticated;
create policy administracion_lee on public.saldos_movimientos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.saldos_movimientos for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, update on public.reparto_config to authenticated;
create policy administracion_lee on public.reparto_config for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.reparto_config for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, delete on public.reparto_socios to authenticated;
create policy administracion_lee on public.reparto_socios for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.reparto_socios for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, delete on public.repartos_mes to authenticated;
create policy administracion_lee on public.repartos_mes for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.repartos_mes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  -- One month without its settings would keep the screen from showing any.
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')) and jsonb_typeof(datos -> 'config') = 'object');

grant select, insert, delete on public.inversion_participaciones to authenticated;
create policy administracion_lee on public.inversion_participaciones for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.inversion_participaciones for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, delete on public.inversion_aportaciones to authenticated;
create policy administracion_lee on public.inversion_aportaciones for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.inversion_aportaciones for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

grant select, insert, delete on public.inversion_repartos to authenticated;
create policy administracion_lee on public.inversion_repartos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.inversion_repartos for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

-- Written by functions. Nobody reads mp_cobros but through them.
grant select on public.cierres_mes to authenticated;
create policy administracion_lee on public.cierres_mes for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
grant select on public.mp_cargos to authenticated;
create policy administracion_lee on public.mp_cargos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
