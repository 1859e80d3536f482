-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Two people may write down the same payment. What is paid in parts has several days or amounts. The trigger names the
-- columns that make it the same one.
create or replace function privado.pago_una_vez() returns trigger language plpgsql set search_path = ''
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
      else format('%s Si fueron dos, borra el primero y captura la suma.', case tg_table_name
        when 'inversion_participaciones' then 'Esa participación ya está registrada.'
        when 'additional_income' then 'Ese ingreso ya está registrado.' else 'Ese pago ya está registrado.' end) end;
  end if;
  return new;
end $$;

-- What is paid every month would count twice in each of them.
create trigger una_vez after insert on public.payroll for each row when (new.is_active)
  execute function privado.pago_una_vez('branch_id', 'user_id', 'is_active');

create trigger una_vez after insert on public.fixed_expenses for each row when (new.is_active)
  execute function privado.pago_una_vez('branch_id', 'name', 'amount', 'frequency', 'is_active');

-- <<<
