-- What the staff do beside selling: checklists, repairs, manuals and the time clock.
-- Ids of accounts carry no foreign key: an account that is deleted leaves its work on record.

create table public.checklist_areas (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  name text not null check (btrim(name) <> ''),
  description text,
  color text not null default '#3B82F6' check (color ~ '^#([0-9a-fA-F]{3}){1,2}$'),
  is_active boolean not null default true
);
create index on public.checklist_areas (company_id);

create table public.checklist_templates (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  area_id uuid not null references public.checklist_areas,
  name text not null check (btrim(name) <> ''),
  description text,
  type text not null default 'daily_operations'
    check (type in ('daily_operations', 'repair', 'audit', 'maintenance')),
  frequency text not null default 'daily' check (frequency in ('daily', 'weekly', 'monthly', 'one_time')),
  -- Text, because the screens show it as it comes and a time would bring its seconds along.
  due_time text check (due_time ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  estimated_duration_minutes integer not null default 30 check (estimated_duration_minutes > 0),
  requires_supervisor_approval boolean not null default false,
  is_active boolean not null default true
);
create index on public.checklist_templates (company_id);
create index on public.checklist_templates (area_id);

create table public.checklist_tasks (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  template_id uuid not null references public.checklist_templates on delete cascade,
  title text not null check (btrim(title) <> ''),
  description text,
  instructions text,
  evidence_type text not null default 'none'
    check (evidence_type in ('none', 'photo_required', 'text_required', 'photo_and_text')),
  photo_must_be_live boolean not null default true,
  min_photos integer not null default 1 check (min_photos > 0),
  max_photos integer not null default 3,
  requires_notes boolean not null default false,
  expected_value text,
  is_critical boolean not null default false,
  order_index integer not null default 0,
  constraint tarea_terminable check (max_photos >= min_photos)
);
create index on public.checklist_tasks (company_id);
create index on public.checklist_tasks (template_id, order_index);

create table public.checklist_assignments (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  template_id uuid not null references public.checklist_templates,
  assigned_to uuid not null,
  assigned_by uuid default auth.uid(),
  -- With later years the database cannot reckon: one such row would keep everybody's from falling due.
  due_date date not null check (due_date < '10000-01-01'),
  due_time text check (due_time ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  -- Set on the pattern of a repeating checklist; the rows made from it name it in pattern_id.
  recurring_days text[] check (cardinality(recurring_days) > 0 and recurring_days <@
    array['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']),
  pattern_id uuid references public.checklist_assignments on delete set null,
  status text not null default 'pending' check (status in
    ('pending', 'in_progress', 'completed', 'overdue', 'cancelled', 'pending_approval', 'rejected')),
  started_at timestamptz,
  completed_at timestamptz,
  notes text check (length(notes) <= 2000),
  supervisor_approved_at timestamptz,
  supervisor_approved_by uuid,
  unique (pattern_id, due_date)
);
create index on public.checklist_assignments (branch_id, due_date);
-- Everybody's bell asks again and again for what is left to do, which is little among years of finished lists.
create index on public.checklist_assignments (branch_id, due_date) where status not in ('completed', 'cancelled');
create index on public.checklist_assignments (assigned_to, due_date) where status not in ('completed', 'cancelled');
create index on public.checklist_assignments (template_id);
-- Every quarter of an hour somebody asks what repeats and what falls due, in all restaurants: few among years of done ones.
create index on public.checklist_assignments (due_date) where recurring_days is not null;
create index on public.checklist_assignments (due_date) where status = 'pending' and recurring_days is null;

create table public.checklist_task_completions (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  assignment_id uuid not null references public.checklist_assignments on delete cascade,
  task_id uuid references public.checklist_tasks on delete set null,
  completed_by uuid not null,
  completed_at timestamptz not null default now(),
  notes text check (length(notes) <= 2000),
  value_recorded text check (length(value_recorded) <= 2000),
  is_compliant boolean not null default true,
  -- Somebody may have the list open on two phones.
  unique (assignment_id, task_id)
);
create index on public.checklist_task_completions (branch_id, completed_at);
create index on public.checklist_task_completions (task_id);

create table public.checklist_evidence_photos (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  completion_id uuid not null references public.checklist_task_completions on delete cascade,
  photo_url text not null check (length(photo_url) <= 2000),
  is_live_photo boolean not null default false,
  metadata jsonb,
  captured_at timestamptz not null default now()
);
create index on public.checklist_evidence_photos (completion_id);
create index on public.checklist_evidence_photos (branch_id);

create table public.repair_tickets (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  -- A trigger gives the next one.
  ticket_number integer not null default 0,
  title text not null check (btrim(title) <> ''),
  description text not null check (btrim(description) <> ''),
  area_id uuid references public.checklist_areas on delete set null,
  priority text not null default 'medium' check (priority in ('low', 'medium', 'high', 'critical')),
  status text not null default 'open'
    check (status in ('open', 'assigned', 'in_progress', 'resolved', 'closed', 'escalated')),
  created_by uuid not null default auth.uid(),
  assigned_to uuid,
  assigned_at timestamptz,
  due_date timestamptz,
  resolution_time_hours integer not null default 24 check (resolution_time_hours > 0),
  requires_evidence boolean not null default true,
  resolved_at timestamptz,
  resolved_by uuid,
  created_at timestamptz not null default now(),
  unique (company_id, ticket_number)
);
create index on public.repair_tickets (branch_id, created_at desc);
create index on public.repair_tickets (area_id);

create table public.repair_ticket_updates (
  id uuid primary key default gen_random_uuid(),
  branch_id uuid not null references public.branches on delete cascade,
  ticket_id uuid not null references public.repair_tickets on delete cascade,
  user_id uuid not null default auth.uid(),
  message text not null,
  old_status text,
  new_status text,
  created_at timestamptz not null default now()
);
create index on public.repair_ticket_updates (ticket_id, created_at);
create index on public.repair_ticket_updates (branch_id);

create table public.kb_categories (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  name text not null check (btrim(name) <> ''),
  description text,
  display_order integer not null default 0,
  updated_at timestamptz not null default now()
);
create index on public.kb_categories (company_id);

create table public.kb_articles (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  category_id uuid not null references public.kb_categories on delete cascade,
  title text not null check (btrim(title) <> ''),
  content text not null,
  is_published boolean not null default true,
  display_order integer not null default 0,
  updated_at timestamptz not null default now()
);
create index on public.kb_articles (company_id);
create index on public.kb_articles (category_id);

create table public.time_clock_entries (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null,
  -- Hours that somebody is paid for: a branch that has them stays.
  branch_id uuid not null references public.branches,
  clock_in timestamptz not null default now(),
  clock_out timestamptz check (clock_out >= clock_in)
);
create index on public.time_clock_entries (user_id, clock_in);
create index on public.time_clock_entries (branch_id, clock_in);
create unique index un_turno_abierto on public.time_clock_entries (user_id) where clock_out is null;

create table public.user_view_preferences (
  user_id uuid primary key default auth.uid() references auth.users on delete cascade,
  view_mode text not null check (view_mode in ('list', 'floorplan')),
  updated_at timestamptz not null default now()
);

-- ---------------------------------------------------------------------------------------------------------
-- Functions

create function privado.numerar_ticket() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  -- Two branches that report at the same moment would otherwise get the same number.
  perform from public.companies where id = new.company_id for no key update;
  new.ticket_number = 1 + coalesce(
    (select max(ticket_number) from public.repair_tickets where company_id = new.company_id), 0);
  return new;
end $$;
create trigger numerar_ticket before insert on public.repair_tickets
  for each row when (current_user <> 'authenticated' or new.branch_id = any (privado.sucursales()))
  execute function privado.numerar_ticket();

-- ---------------------------------------------------------------------------------------------------------
-- Rights

alter table public.checklist_areas enable row level security;
alter table public.checklist_templates enable row level security;
alter table public.checklist_tasks enable row level security;
alter table public.checklist_assignments enable row level security;
alter table public.checklist_task_completions enable row level security;
alter table public.checklist_evidence_photos enable row level security;
alter table public.repair_tickets enable row level security;
alter table public.repair_ticket_updates enable row level security;
alter table public.kb_categories enable row level security;
alter table public.kb_articles enable row level security;
alter table public.time_clock_entries enable row level security;
alter table public.user_view_preferences enable row level security;

-- Where a policy looks a record up in another table, that table's own policies keep it to the caller's company.

grant select, insert, update, delete
  on public.checklist_areas, public.checklist_templates, public.checklist_tasks to authenticated;
create policy personal_lee on public.checklist_areas for select to authenticated
  using (company_id = (select privado.empresa()));
create policy admin_escribe on public.checklist_areas for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));
create policy personal_lee on public.checklist_templates for select to authenticated
  using (company_id = (select privado.empresa()));
create policy admin_escribe on public.checklist_templates for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and exists (select from public.checklist_areas a where a.id = area_id));
create policy personal_lee on public.checklist_tasks for select to authenticated
  using (company_id = (select privado.empresa()));
create policy admin_escribe on public.checklist_tasks for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and exists (select from public.checklist_templates t where t.id = template_id));

grant select,
  insert (id, branch_id, template_id, assigned_to, assigned_by, due_date, due_time, recurring_days),
  update (status, started_at, completed_at, notes, supervisor_approved_at, supervisor_approved_by)
  on public.checklist_assignments to authenticated;
create policy personal_lee on public.checklist_assignments for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (assigned_to = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));
create policy admin_crea on public.checklist_assignments for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin'))
    and exists (select from public.checklist_templates t where t.id = template_id)
    and exists (select from public.profiles p where p.user_id = assigned_to));
create policy admin_cambia on public.checklist_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
-- Approving and rejecting stay with the admin: whoever else changes a checklist only starts and finishes it.
create policy co_admin_cambia on public.checklist_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('co_admin'))
    and status in ('pending', 'overdue', 'in_progress'))
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('co_admin'))
    and status in ('in_progress', 'completed')
    and supervisor_approved_at is null and supervisor_approved_by is null);
-- Completed, a pattern gives no more checklists: that is not for the person to decide who gets them.
create policy propio_cambia on public.checklist_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and assigned_to = (select auth.uid())
    and status in ('pending', 'overdue', 'rejected', 'in_progress') and recurring_days is null)
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and assigned_to = (select auth.uid())
    and supervisor_approved_at is null and supervisor_approved_by is null
    and (status in ('in_progress', 'pending_approval') or status = 'completed' and exists (
      select from public.checklist_templates t where t.id = template_id and not t.requires_supervisor_approval)));

grant select, insert (id, branch_id, assignment_id, task_id, completed_by, notes, value_recorded, is_compliant),
  update (notes, is_compliant), delete
  on public.checklist_task_completions to authenticated;
create policy personal_lee on public.checklist_task_completions for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (completed_by = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));
create policy propio_crea on public.checklist_task_completions for insert to authenticated
  with check (completed_by = (select auth.uid()) and exists (select from public.checklist_assignments a
      where a.id = assignment_id and a.branch_id = checklist_task_completions.branch_id
        and a.assigned_to = (select auth.uid()) and a.status = 'in_progress')
    and (task_id is null or exists (select from public.checklist_tasks t where t.id = task_id)));
-- A task whose answer or photos got lost on the way is sent again, and may say something else by then.
create policy propio_corrige on public.checklist_task_completions for update to authenticated
  using (completed_by = (select auth.uid()) and exists (select from public.checklist_assignments a
    where a.id = assignment_id and a.assigned_to = (select auth.uid()) and a.status = 'in_progress'));
-- A rejected checklist is started over; any other keeps what was done.
create policy propio_borra on public.checklist_task_completions for delete to authenticated
  using (exists (select from public.checklist_assignments a
    where a.id = assignment_id and a.assigned_to = (select auth.uid()) and a.status = 'rejected'));

grant select, insert (id, branch_id, completion_id, photo_url, is_live_photo, metadata)
  on public.checklist_evidence_photos to authenticated;
create policy admin_lee on public.checklist_evidence_photos for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
-- Whoever took them learns which ones arrived.
create policy propio_lee on public.checklist_evidence_photos for select to authenticated
  using (exists (select from public.checklist_task_completions c
    where c.id = completion_id and c.completed_by = (select auth.uid())));
create policy propio_crea on public.checklist_evidence_photos for insert to authenticated
  with check (exists (select from public.checklist_task_completions c
    join public.checklist_assignments a on a.id = c.assignment_id and a.status = 'in_progress'
    where c.id = completion_id and c.branch_id = checklist_evidence_photos.branch_id
      and c.completed_by = (select auth.uid())));

grant select,
  insert (id, branch_id, title, description, area_id, priority, status, created_by, assigned_to, assigned_at, due_date,
    resolution_time_hours, requires_evidence),
  update (status, resolved_at, resolved_by)
  on public.repair_tickets to authenticated;
create policy administracion_lee on public.repair_tickets for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_crea on public.repair_tickets for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin'))
    and created_by = (select auth.uid()) and status in ('open', 'assigned')
    and (area_id is null or exists (select from public.checklist_areas a where a.id = area_id))
    and (assigned_to is null or exists (select from public.profiles p where p.user_id = assigned_to)));
create policy admin_cambia on public.repair_tickets for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
create policy co_admin_cambia on public.repair_tickets for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('co_admin'))
    and status not in ('closed', 'escalated'));

grant select, insert (id, branch_id, ticket_id, user_id, message, old_status, new_status)
  on public.repair_ticket_updates to authenticated;
create policy administracion_lee on public.repair_ticket_updates for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_crea on public.repair_ticket_updates for insert to authenticated
  with check (user_id = (select auth.uid()) and exists (select from public.repair_tickets t
    where t.id = ticket_id and t.branch_id = repair_ticket_updates.branch_id));

grant select, insert, update, delete on public.kb_categories, public.kb_articles to authenticated;
create policy administracion_lee on public.kb_categories for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.kb_categories for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')));
create policy administracion_lee on public.kb_articles for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy admin_escribe on public.kb_articles for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and exists (select from public.kb_categories c where c.id = category_id));

-- Shifts are written only by the function that checks where the person stands.
grant select on public.time_clock_entries to authenticated;
create policy propio_lee on public.time_clock_entries for select to authenticated
  using (user_id = (select auth.uid()));
create policy encargados_leen on public.time_clock_entries for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')));

grant select, insert, update on public.user_view_preferences to authenticated;
create policy propio on public.user_view_preferences for all to authenticated
  using (user_id = (select auth.uid()));

alter publication supabase_realtime add table public.checklist_assignments, public.repair_tickets;
