-- Checklists that repeat, and those that nobody did in time.

-- Gives everybody what his repeating checklists ask of him today, in one restaurant or in all. A pattern's due date is
-- the next day to give; days on which nothing ran are not made up for, since nobody opens yesterday's kitchen. A pattern
-- ends when it is completed, and rests as long as its template is switched off, or its person shut out, not of the branch or in
-- a post without a screen for it.
create function privado.repartir_checklists(empresa uuid default null) returns void language sql set search_path = ''
as $$
  with tocan as (
    select a.id, d.hoy
    from public.checklist_assignments a
    join public.checklist_templates t on t.id = a.template_id and t.is_active
    join public.branches b on b.id = a.branch_id and b.is_active
    join public.profiles p on p.user_id = a.assigned_to and p.company_id = b.company_id
    join auth.users u on u.id = p.user_id and (u.banned_until is null or u.banned_until <= now())
    join public.user_roles r on r.user_id = p.user_id and r.company_id = b.company_id
      and (r.role in ('admin', 'co_admin') or r.role not in ('call_center', 'inversionista')
        and exists (select from public.user_branches s where s.user_id = p.user_id and s.branch_id = b.id))
    cross join lateral (select privado.jornada(b.id) as hoy) d
    where a.recurring_days is not null and a.status not in ('completed', 'cancelled') and a.due_date <= d.hoy
      and (empresa is null or b.company_id = empresa)
    order by a.id
    for no key update of a
  ), dadas as (
    insert into public.checklist_assignments
      (branch_id, template_id, assigned_to, assigned_by, due_date, due_time, pattern_id)
    select a.branch_id, a.template_id, a.assigned_to, a.assigned_by, tocan.hoy, a.due_time, a.id
    from tocan join public.checklist_assignments a using (id)
    where to_char(tocan.hoy, 'FMday') = any (a.recurring_days)
    -- Somebody else may be at it, such as the administrator who has just added the pattern.
    on conflict (pattern_id, due_date) do nothing
  )
  update public.checklist_assignments a
  set due_date = (select min(tocan.hoy + n) from generate_series(1, 7) n
    where to_char(tocan.hoy + n, 'FMday') = any (a.recurring_days))
  from tocan where a.id = tocan.id
$$;

-- A checklist without an hour has the whole day, until the branch has served it. An hour of the night is that of its closing, after
-- midnight: at eight in the evening nobody can have done yet what is due at half past one. Where the house opens within four hours, it
-- is the morning's: a baker begins at half past three.
create function privado.vencer_checklists() returns void language sql set search_path = ''
as $$
  update public.checklist_assignments a set status = 'overdue'
  from public.branches b join privado.business_settings h on h.branch_id = b.id
  cross join lateral (select greatest(case when h.web_close_time < h.web_open_time then h.web_close_time - time '00:00' end,
    least('04:00', h.web_open_time - time '04:00')) as fin) noche
  where b.id = a.branch_id and a.status = 'pending' and a.recurring_days is null and case
    when a.due_time is null then a.due_date < privado.jornada(b.id)
    else (a.due_date + (a.due_time::time - time '00:00' <= noche.fin)::integer + a.due_time::time)
      at time zone privado.zona(b.company_id, b.id) <= now() end;
  -- Of a repeating one the last that was missed is enough to know: nobody opens the kitchen of three weeks ago.
  update public.checklist_assignments a set status = 'cancelled'
  where a.status = 'overdue' and exists (
    select from public.checklist_assignments d
    where d.pattern_id = a.pattern_id and d.due_date > a.due_date and d.status = 'overdue');
$$;

-- A rejected checklist is done anew: what was reported before would pass for the new work, also by a direct call. It runs
-- after the change, when the policies have said who may make it.
create function privado.rehacer_checklist() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.status <> 'in_progress' then
    raise exception 'Este checklist fue rechazado: hay que volver a hacerlo';
  end if;
  delete from public.checklist_task_completions c where c.assignment_id = new.id;
  return null;
end $$;
create trigger rehacer_checklist after update of status on public.checklist_assignments
  for each row when (old.status = 'rejected' and new.status in ('in_progress', 'pending_approval', 'completed'))
  execute function privado.rehacer_checklist();

-- Called as soon as an administrator has added a checklist that repeats: today's is wanted at once.
create function public.generate_recurring_checklist_assignments() returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin') then
    raise exception 'No tienes permiso para esto';
  end if;
  perform privado.repartir_checklists(privado.empresa());
end $$;
grant execute on function public.generate_recurring_checklist_assignments to authenticated;

-- What has to be done without anybody asking for it, every quarter of an hour, because the day begins at another moment
-- in each time zone. On one machine the server calls it, on the hosted service its own scheduler. Tells what went wrong: a
-- task that fails, maybe over one row of one restaurant, keeps no other from being done. Later migrations bring some of
-- the tasks, which are therefore looked up by their names only when their turn comes.
create function privado.tareas_periodicas() returns setof text language plpgsql set search_path = ''
as $$
declare
  tarea text;
begin
  foreach tarea in array
    '{terminar_agotados, repartir_checklists, vencer_checklists, sumar_ventas_diarias, olvidar_altas, olvidar_visitas, olvidar_cuentas}'::text[]
  loop
    begin
      execute format('select privado.%I()', tarea);
    exception when others then
      return next tarea || ': ' || sqlerrm;
    end;
  end loop;
end $$;
revoke execute on function privado.tareas_periodicas from public, anon, authenticated;
