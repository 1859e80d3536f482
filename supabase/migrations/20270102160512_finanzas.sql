-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Ends a line of the payroll or of the fixed costs: what it came to until today stays owed. One of today that nobody has paid
-- was a slip, and goes; so does an older one of which somebody says so, like a rent in the books of another branch.
create or replace function public.terminar_recurrente(p_id uuid, p_fue_error boolean default false) returns void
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

-- <<<
