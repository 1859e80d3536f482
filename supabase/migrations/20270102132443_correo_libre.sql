-- Whoever was shut out before gets his address back as well.
update auth.users a set email = a.id || '@sin-correo.invalid'
from public.profiles p where p.user_id = a.id and a.banned_until > now() and lower(a.email) = lower(p.email)
  and not exists (select from public.platform_admins o where o.user_id = a.id);

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The address of an account that has given its own back.
create or replace function privado.sin_correo(cuenta uuid) returns text language sql immutable set search_path = ''
as $$ select cuenta || '@sin-correo.invalid' $$;

-- Profile, role and branches of somebody new or changed; the address is the account's. Branches are only added, and null
-- keeps what is there: only drivers' phones are asked for here, and everybody else has written theirs into the profile.
-- For the functions that make accounts, which have asked whether they may.
create or replace function public.equipo_guardar(p_company uuid, p_user uuid, p_full_name text, p_phone text, p_role text,
  p_branches uuid[] default '{}') returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform from public.companies c where c.id = p_company for no key update;
  insert into public.profiles as p (user_id, company_id, full_name, email, phone)
  select a.id, p_company, left(p_full_name, 200), a.email, left(p_phone, 200) from auth.users a where a.id = p_user
  on conflict (user_id) do update
    set company_id = excluded.company_id, full_name = coalesce(excluded.full_name, p.full_name),
      email = case excluded.email when privado.sin_correo(p_user) then p.email else excluded.email end, phone = coalesce(excluded.phone, p.phone), updated_at = now()
    where coalesce(p.company_id, excluded.company_id) = excluded.company_id;
  if not found then
    raise exception 'Esa cuenta es de otro equipo';
  end if;
  insert into public.user_roles (user_id, company_id, role)
  values (p_user, p_company, coalesce(p_role,
    (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = p_company)))
  on conflict (user_id, company_id) do update set role = excluded.role;
  insert into public.user_branches (user_id, branch_id)
  select p_user, b.id from public.branches b where b.company_id = p_company and b.id = any (p_branches)
  on conflict do nothing;
  -- In these posts nobody clocks out: the hours would run on.
  update public.time_clock_entries t set clock_out = now()
  where t.user_id = p_user and t.clock_out is null and p_role in ('call_center', 'inversionista');
  perform privado.exigir_que_quede_admin(p_company);
end $$;

-- Gives an account its address again, which the team's list has kept. False: somebody else has it by now.
create or replace function privado.devolver_correo(cuenta uuid) returns boolean language plpgsql set search_path = ''
as $$
declare
  suyo text := (select p.email from public.profiles p where p.user_id = cuenta);
begin
  if exists (select from auth.users a where lower(a.email) = lower(suyo) and a.id <> cuenta) then
    return false;
  end if;
  update auth.users a set email = coalesce(suyo, a.email) where a.id = cuenta and a.email = privado.sin_correo(cuenta);
  return true;
end $$;

-- Lets somebody of the team in or shuts him out. His address is his own: shut up with the account, it would keep his next
-- restaurant from hiring him, and him from ordering anywhere. The team's list goes on telling it.
create or replace function public.equipo_acceso(p_user uuid, p_activo boolean, p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() then
    raise exception 'No puedes desactivar tu propia cuenta';
  end if;
  -- The platform's console would be left to nobody.
  if not p_activo and exists (select from public.platform_admins a where a.user_id = p_user)
    and not privado.queda_operador(p_user)
  then
    raise exception 'Esta cuenta no es solo de tu equipo. Pide a Tavrix que la desactive.';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if p_activo then
    if not privado.devolver_correo(p_user) then
      raise exception 'Su correo ya es de otra cuenta. Ponle otro con “Editar” y vuelve a intentar, o agrégalo como nuevo.';
    end if;
    update auth.users a set banned_until = null where a.id = p_user;
  else
    perform privado.exigir_que_lo_vea(p_user, null, '{}', p_visto);
    perform privado.bloquear_cuentas(array[p_user]);
    update auth.users a set email = privado.sin_correo(a.id)
    where a.id = p_user and not exists (select from public.platform_admins o where o.user_id = a.id);
    perform privado.exigir_que_quede_admin(empresa);
  end if;
end $$;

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
  raise exception 'Tiene historial (pedidos, nómina, entregas, caja, asistencia, checklists, reparaciones o inversión). Usa “Desactivar” en su lugar.';
end $$;

-- Gives somebody his address back that a restaurant has used without him: he could neither order there nor open a restaurant
-- with it. What was done under its account stays there, shut; a restaurant that was only ever his goes.
create or replace function public.equipo_salir() returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select p.company_id from public.profiles p where p.user_id = auth.uid());
  nuevo text := privado.sin_correo(auth.uid());
begin
  perform privado.exigir_sesion();
  if empresa is null or not privado.vino_por_correo()
    or exists (select from public.platform_admins a where a.user_id = auth.uid())
  then
    raise exception 'No se pudo quitar tu correo de ese equipo. Pide otro enlace con “¿Olvidaste tu contraseña?”';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if privado.sin_estrenar(auth.uid()) is not null then
    delete from public.companies c where c.id = empresa;
    delete from public.profiles p where p.user_id = auth.uid();
    -- With what he has ordered elsewhere he keeps the account.
    delete from auth.users a where a.id = auth.uid() and not exists (select from public.customers k where k.user_id = a.id);
    return;
  end if;
  update auth.users a set email = nuevo, encrypted_password = null, raw_app_meta_data = a.raw_app_meta_data || '{"clave_ajena": true}'
  where a.id = auth.uid();
  update public.profiles p set email = nuevo where p.user_id = auth.uid();
  perform privado.bloquear_cuentas(array[auth.uid()]);
  perform privado.exigir_que_quede_admin(empresa);
end $$;

-- <<<
