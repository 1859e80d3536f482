-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Takes somebody without history out of the team. The account goes with him unless it is a customer's as well.
create or replace function public.equipo_borrar(p_user uuid, p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() then
    raise exception 'No puedes eliminar tu propia cuenta';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if exists (select from public.orders o where o.company_id = empresa and p_user in (o.waiter_id, o.cancelled_by))
    or exists (select from public.cash_register_sessions s where s.user_id = p_user)
    or exists (select from public.payroll n where n.user_id = p_user)
    or exists (select from public.time_clock_entries t where t.user_id = p_user)
    or exists (select from public.inversion_participaciones i where i.user_id = p_user)
    or exists (select from public.inversion_aportaciones i where i.user_id = p_user)
    or exists (select from public.inversion_repartos i where i.user_id = p_user)
    or exists (select from public.checklist_task_completions c join public.branches b on b.id = c.branch_id
      where b.company_id = empresa and c.completed_by = p_user)
    or exists (select from public.repair_tickets t where t.company_id = empresa and p_user in (t.created_by, t.assigned_to))
    -- Whose hand it was: of what he gave away nobody would know it any more.
    or exists (select from public.club_movimientos v where v.company_id = empresa and v.quien = p_user)
    or exists (select from public.stock_movements v where v.company_id = empresa and v.quien = p_user)
    or exists (select from public.bodega_movimientos v where v.company_id = empresa and v.quien = p_user)
    or exists (select from public.branches b join privado.sin_venta v on v.branch_id = b.id
      where b.company_id = empresa and v.quien = p_user)
    or exists (select from public.branches b join privado.internal_consumption c on c.branch_id = b.id
      where b.company_id = empresa and c.registrado_por = p_user)
  then
    raise foreign_key_violation;
  end if;
  perform privado.exigir_que_lo_vea(p_user, null, '{}', p_visto);
  perform privado.devolver_correo(p_user);
  delete from public.user_branches u where u.user_id = p_user;
  delete from public.user_roles r where r.user_id = p_user and r.company_id = empresa;
  delete from public.profiles p where p.user_id = p_user;
  if exists (select from public.customers c where c.user_id = p_user)
    or exists (select from public.platform_admins a where a.user_id = p_user)
  then
    -- Who was shut out as a colleague may still order.
    update auth.users a set banned_until = null where a.id = p_user;
  else
    delete from auth.users a where a.id = p_user;
  end if;
  perform privado.exigir_que_quede_admin(empresa);
exception when foreign_key_violation then
  raise exception 'Tiene historial (pedidos, nómina, entregas, caja, asistencia, checklists, reparaciones, inventario, cortesías, club o inversión). Usa “Desactivar” en su lugar.';
end $$;

-- <<<
