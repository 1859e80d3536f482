-- The books: what comes in and goes out of a branch, what its staff and its partners are paid, and the charges that
-- the payment provider reports.
--
-- Dates are the branch's own, written by people. created_at tells what a balance that was counted today has seen.
--
-- A row's branch decides about its restaurant (privado.empresa_segun_sucursal), so a policy on the restaurant also
-- keeps out the branches of others.

create table public.additional_income (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  name text not null,
  amount numeric(12, 2) not null,
  income_date date not null,
  category text,
  evidence_url text,
  notes text,
  created_at timestamptz not null default now()
);
create index on public.additional_income (company_id);
create index on public.additional_income (branch_id, income_date);
create trigger empresa_segun_sucursal before insert or update on public.additional_income
  for each row execute function privado.empresa_segun_sucursal();

create table public.expenses (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  name text not null,
  amount numeric(12, 2) not null,
  expense_date date not null,
  category text,
  evidence_url text,
  notes text,
  -- Bought on credit: to whom it is owed, and the day on which it was paid.
  por_pagar_a text,
  pagado_en date,
  -- When somebody wrote that day down: a balance counted on the same day has seen it or not.
  pago_anotado_at timestamptz,
  needs_review boolean not null default false,
  payment_method text,
  source text,
  supplier text,
  registered_by_name text,
  created_at timestamptz not null default now(),
  unique (company_id, id)
);
create index on public.expenses (branch_id, expense_date);
create index on public.expenses (branch_id) where por_pagar_a is not null and pagado_en is null;
create trigger empresa_segun_sucursal before insert or update on public.expenses
  for each row execute function privado.empresa_segun_sucursal();

-- The lines that were read from an expense's receipt.
create table public.expense_items (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  expense_id uuid not null,
  line_no integer not null,
  description text not null,
  quantity numeric,
  unit text,
  amount numeric(12, 2),
  status text not null default 'pendiente' check (status in ('pendiente', 'aplicado', 'ignorado')),
  suggestion jsonb,
  ingredient_id uuid,
  stock_quantity numeric,
  constraint expense_items_expense_id_fkey
    foreign key (company_id, expense_id) references public.expenses (company_id, id) on delete cascade,
  constraint expense_items_ingredient_id_fkey foreign key (company_id, ingredient_id)
    references public.ingredients (company_id, id) on delete set null (ingredient_id)
);
create index on public.expense_items (company_id, lower(description));
create index on public.expense_items (expense_id);
create index on public.expense_items (ingredient_id);

create table public.fixed_expenses (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  name text not null,
  amount numeric(12, 2) not null,
  frequency text not null default 'monthly',
  category text,
  due_day integer check (due_day between 1 and 31),
  service_number text,
  notes text,
  is_active boolean not null default true,
  created_at timestamptz not null default now(),
  unique (branch_id, id)
);
create index on public.fixed_expenses (company_id);
create trigger empresa_segun_sucursal before insert or update on public.fixed_expenses
  for each row execute function privado.empresa_segun_sucursal();

create table public.pagos_fijos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  fixed_expense_id uuid,
  concepto text not null,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  created_at timestamptz not null default now(),
  constraint pagos_fijos_fixed_expense_id_fkey foreign key (branch_id, fixed_expense_id)
    references public.fixed_expenses (branch_id, id) on delete set null (fixed_expense_id)
);
create index on public.pagos_fijos (company_id);
create index on public.pagos_fijos (branch_id, fecha);
create index on public.pagos_fijos (fixed_expense_id);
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

create table public.payroll (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  user_id uuid not null,
  salary numeric(12, 2) not null,
  payment_frequency text not null default 'weekly',
  rest_day text
    check (rest_day in ('monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday')),
  notes text,
  is_active boolean not null default true,
  created_at timestamptz not null default now(),
  unique (branch_id, id)
);
create index on public.payroll (company_id);
create index on public.payroll (user_id);
create trigger empresa_segun_sucursal before insert or update on public.payroll
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.payroll
  for each row execute function privado.persona_de_la_empresa();

create table public.pagos_nomina (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  payroll_id uuid,
  empleado text not null,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  created_at timestamptz not null default now(),
  constraint pagos_nomina_payroll_id_fkey foreign key (branch_id, payroll_id)
    references public.payroll (branch_id, id) on delete set null (payroll_id)
);
create index on public.pagos_nomina (company_id);
create index on public.pagos_nomina (branch_id, fecha);
create index on public.pagos_nomina (payroll_id);
create trigger empresa_segun_sucursal before insert or update on public.pagos_nomina
  for each row execute function privado.empresa_segun_sucursal();

-- Two people may write down the same payment. What is paid in parts has several days or amounts.
create function privado.pago_una_vez() returns trigger language plpgsql set search_path = ''
as $$
declare
  repetido boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended(concat('pago ', to_jsonb(new) ->> tg_argv[0]), 0));
  execute format('select exists (select from public.%I p
    where p.%2$I = ($1).%2$I and p.fecha = ($1).fecha and p.monto = ($1).monto and p.id <> ($1).id)', tg_table_name, tg_argv[0])
  into repetido using new;
  if repetido then
    raise exception 'Ese pago ya está registrado. Si fueron dos, borra el primero y captura la suma.';
  end if;
  return new;
end $$;
create trigger pago_una_vez before insert on public.pagos_nomina for each row when (new.payroll_id is not null)
  execute function privado.pago_una_vez('payroll_id');
create trigger pago_una_vez before insert on public.pagos_fijos for each row when (new.fixed_expense_id is not null)
  execute function privado.pago_una_vez('fixed_expense_id');

-- Costs of the whole restaurant, which its branches share by their sales.
create table public.costos_centrales (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  fecha date not null,
  concepto text not null,
  monto numeric(12, 2) not null check (monto > 0)
);
create index on public.costos_centrales (company_id, fecha);

-- What the system cannot see of a branch's two accounts: movements (signed) and real counts.
create table public.saldos_movimientos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  cuenta text not null check (cuenta in ('banco', 'efectivo')),
  tipo text not null
    check (tipo in ('deposito', 'retiro', 'propinas', 'socio', 'aportacion', 'otro', 'conteo')),
  fecha date not null,
  concepto text,
  monto numeric(12, 2) not null,
  -- The two sides of a transfer between the accounts.
  grupo uuid,
  -- Cash that a till had written down as withdrawn before: the count of its drawer lacks it already.
  de_caja boolean not null default false,
  created_at timestamptz not null default now()
);
create index on public.saldos_movimientos (company_id);
create index on public.saldos_movimientos (branch_id, fecha);
create index on public.saldos_movimientos (grupo) where grupo is not null;
create trigger empresa_segun_sucursal before insert or update on public.saldos_movimientos
  for each row execute function privado.empresa_segun_sucursal();

-- A closed month keeps its results as they were, whatever is corrected later.
create table public.cierres_mes (
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  mes date not null check (extract(day from mes) = 1),
  datos jsonb not null,
  cerrado_at timestamptz not null default now(),
  primary key (branch_id, mes)
);
create index on public.cierres_mes (company_id);
create trigger empresa_segun_sucursal before insert or update on public.cierres_mes
  for each row execute function privado.empresa_segun_sucursal();

create table public.reparto_config (
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid primary key references public.branches on delete cascade,
  aguinaldo_dias numeric not null default 15,
  iva_pct numeric not null default 0,
  isr_pct numeric not null default 0,
  reserva_fija numeric(12, 2) not null default 0,
  updated_at timestamptz not null default now()
);
create index on public.reparto_config (company_id);
create trigger empresa_segun_sucursal before insert or update on public.reparto_config
  for each row execute function privado.empresa_segun_sucursal();

-- Partners of the distribution by name only; the investors with an account are in inversion_participaciones.
create table public.reparto_socios (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  nombre text not null,
  porcentaje numeric not null check (porcentaje between 0 and 100),
  created_at timestamptz not null default now()
);
create index on public.reparto_socios (company_id);
create index on public.reparto_socios (branch_id);
create trigger empresa_segun_sucursal before insert or update on public.reparto_socios
  for each row execute function privado.empresa_segun_sucursal();

create table public.repartos_mes (
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  mes date not null check (extract(day from mes) = 1),
  datos jsonb not null,
  registrado_at timestamptz not null default now(),
  primary key (branch_id, mes)
);
create index on public.repartos_mes (company_id);
create trigger empresa_segun_sucursal before insert or update on public.repartos_mes
  for each row execute function privado.empresa_segun_sucursal();

create table public.inversion_participaciones (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  user_id uuid not null,
  porcentaje numeric(6, 2) not null check (porcentaje > 0),
  desde date not null
);
create index on public.inversion_participaciones (company_id);
create index on public.inversion_participaciones (branch_id);
create index on public.inversion_participaciones (user_id);
create trigger empresa_segun_sucursal before insert or update on public.inversion_participaciones
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_participaciones
  for each row execute function privado.persona_de_la_empresa();

create table public.inversion_aportaciones (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  -- Null: the restaurant itself.
  user_id uuid,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  concepto text not null
);
create index on public.inversion_aportaciones (company_id);
create index on public.inversion_aportaciones (branch_id, fecha);
create index on public.inversion_aportaciones (user_id);
create trigger empresa_segun_sucursal before insert or update on public.inversion_aportaciones
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_aportaciones
  for each row execute function privado.persona_de_la_empresa();

create table public.inversion_repartos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  user_id uuid not null,
  fecha date not null,
  monto numeric(12, 2) not null check (monto > 0),
  notas text,
  created_at timestamptz not null default now()
);
create index on public.inversion_repartos (company_id);
create index on public.inversion_repartos (branch_id, fecha);
create index on public.inversion_repartos (user_id);
create trigger empresa_segun_sucursal before insert or update on public.inversion_repartos
  for each row execute function privado.empresa_segun_sucursal();
create trigger persona_de_la_empresa after insert or update of user_id on public.inversion_repartos
  for each row execute function privado.persona_de_la_empresa();

-- Charges on the restaurant's own card, as the provider reports them; ignorado, expense_id and nota are the
-- administration's answer to each and survive the next report.
create table public.mp_cargos (
  company_id uuid not null references public.companies on delete cascade,
  id text not null,
  fecha timestamptz not null,
  estado text not null,
  comercio text,
  monto numeric(12, 2) not null,
  reembolsado numeric(12, 2),
  ignorado boolean not null default false,
  expense_id uuid unique,
  nota text,
  -- The id of the expense that is made from this charge: whoever makes it, and however often, it is one.
  gasto_por_crear uuid not null default gen_random_uuid(),
  primary key (company_id, id),
  unique (company_id, gasto_por_crear),
  constraint mp_cargos_expense_id_fkey foreign key (company_id, expense_id)
    references public.expenses (company_id, id) on delete set null (expense_id)
);
create index on public.mp_cargos (company_id, fecha);

-- What the card terminals charged the guests. The terminal's serial number tells the branch.
create table public.mp_cobros (
  company_id uuid not null references public.companies on delete cascade,
  id text not null,
  fecha timestamptz not null,
  estado text not null,
  terminal text,
  tipo text,
  marca text,
  monto numeric(12, 2) not null,
  comision numeric(12, 2) not null default 0,
  reembolsado numeric(12, 2),
  -- What the guest left beyond the account, where no till recorded it.
  propina numeric(12, 2) not null default 0,
  revisado boolean not null default false,
  nota text,
  primary key (company_id, id)
);
create index on public.mp_cobros (company_id, fecha);

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- An expense that came in without its category or receipt is reviewed once it has both.
create function privado.dar_gasto_por_revisado() returns trigger language plpgsql set search_path = ''
as $$ begin new.needs_review = false; return new; end $$;
create trigger dar_gasto_por_revisado before update of category, evidence_url on public.expenses for each row
  when (new.needs_review and new.category is not null and new.evidence_url is not null)
  execute function privado.dar_gasto_por_revisado();

create function privado.anotar_pago_de_gasto() returns trigger language plpgsql set search_path = ''
as $$ begin new.pago_anotado_at = now(); return new; end $$;
create trigger anotar_pago_de_gasto before update of pagado_en on public.expenses for each row
  when (new.pagado_en is distinct from old.pagado_en) execute function privado.anotar_pago_de_gasto();

-- ---------------------------------------------------------------------------------------------------------
-- Rights: admin and co_admin read the books. Who writes them differs from table to table.

alter table public.additional_income enable row level security;
alter table public.expenses enable row level security;
alter table public.expense_items enable row level security;
alter table public.fixed_expenses enable row level security;
alter table public.pagos_fijos enable row level security;
alter table public.payroll enable row level security;
alter table public.pagos_nomina enable row level security;
alter table public.costos_centrales enable row level security;
alter table public.saldos_movimientos enable row level security;
alter table public.cierres_mes enable row level security;
alter table public.reparto_config enable row level security;
alter table public.reparto_socios enable row level security;
alter table public.repartos_mes enable row level security;
alter table public.inversion_participaciones enable row level security;
alter table public.inversion_aportaciones enable row level security;
alter table public.inversion_repartos enable row level security;
alter table public.mp_cargos enable row level security;
alter table public.mp_cobros enable row level security;

grant select, insert, update, delete on public.expenses to authenticated;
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

grant select, insert, update, delete on public.fixed_expenses to authenticated;
create policy administracion on public.fixed_expenses for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert, update, delete on public.payroll to authenticated;
create policy administracion on public.payroll for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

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
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));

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

alter publication supabase_realtime add table public.expenses;
