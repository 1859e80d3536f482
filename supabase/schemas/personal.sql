-- What the staff do beside selling: checklists, repairs, manuals and the time clock.
-- Ids of accounts carry no foreign key: an account that is deleted leaves its work on record.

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

create trigger tocar_updated_at before update on public.kb_categories
  for each row execute function privado.tocar_updated_at();
create trigger tocar_updated_at before update on public.kb_articles
  for each row execute function privado.tocar_updated_at();

-- Who did something and when, the backend says. A till's older pages send both along.
create function privado.fechar_checklist() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cambia constant boolean := new.status <> old.status;
  termina constant boolean := cambia and new.status in ('completed', 'pending_approval')
    and old.status <> 'pending_approval';
begin
  -- The administration may end one that nobody will do any more.
  if termina and not privado.tiene_rol('admin', 'co_admin') and exists (
    select from public.checklist_tasks t where t.template_id = new.template_id and not exists (
      select from public.checklist_task_completions c where c.assignment_id = new.id and c.task_id = t.id
        and (t.evidence_type not in ('photo_required', 'photo_and_text') or t.min_photos <= (
          select count(*) from public.checklist_evidence_photos f where f.completion_id = c.id))))
  then
    raise exception 'Todavía faltan tareas de este checklist';
  end if;
  new.started_at = case when cambia and new.status = 'in_progress' then now() else old.started_at end;
  new.completed_at = case when termina then now() when new.status = 'in_progress' then null else old.completed_at end;
  if new.supervisor_approved_at is distinct from old.supervisor_approved_at and new.supervisor_approved_at is not null then
    new.supervisor_approved_at = now();
    new.supervisor_approved_by = auth.uid();
  elsif new.supervisor_approved_at is not null then
    new.supervisor_approved_by = old.supervisor_approved_by;
  end if;
  return new;
end $$;
create trigger fechar_checklist before update on public.checklist_assignments for each row
  when (current_user = 'authenticated') execute function privado.fechar_checklist();

create function privado.fechar_reparacion() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.status = 'resolved' and old.status <> 'resolved' then
    new.resolved_at = now();
    new.resolved_by = auth.uid();
  else
    new.resolved_at = old.resolved_at;
    new.resolved_by = old.resolved_by;
  end if;
  return new;
end $$;
create trigger fechar_reparacion before update on public.repair_tickets for each row
  when (current_user = 'authenticated') execute function privado.fechar_reparacion();

-- Whether the caller has taken this picture for this task: one of another day, or none at all, would pass for its evidence.
create function privado.es_foto_de(tarea uuid, ruta text) returns boolean language sql stable security definer set search_path = ''
as $$
  select strpos(ruta, '/checklists/' || tarea || '/') > 0 and exists (select from storage.objects o
    where o.bucket_id = 'checklist-evidence' and o.name = ruta and o.owner_id = auth.uid()::text)
$$;

-- ---------------------------------------------------------------------------------------------------------
-- Rights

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
  with check (privado.es_foto_de(completion_id, photo_url) and exists (select from public.checklist_task_completions c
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
  using (company_id = (select privado.empresa()) and is_published and (select privado.tiene_rol('admin', 'co_admin')));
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
