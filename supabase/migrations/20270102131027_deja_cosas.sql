-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.equipo_permitir_cambio;

drop function public.equipo_acceso;

drop function public.equipo_borrar;

drop policy admin_cambia on public.user_branches;

drop policy admin_borra on public.user_branches;

-- Keeps a refused operation for the branch's managers, once. One that is refused again has a new reason and goes on being
-- about the same money.
create or replace function public.registrar_conflicto_sync(p_op_id uuid, p_tipo text, p_payload jsonb, p_error text, p_branch uuid)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  conflicto uuid;
  largo integer := length(p_payload::text) + least(length(p_error), 2000);
begin
  -- From any post and branch: whoever was moved while his till had no network is the only one who knows of that cash.
  if not exists (select from public.branches b join public.user_roles r using (company_id)
    where b.id = p_branch and b.company_id = privado.empresa() and r.user_id = auth.uid())
  then
    raise exception 'No tienes permiso para esto en esta sucursal';
  end if;
  -- Managers load all of these at once, and among them what tells of fraud. An order of a hundred lines takes 40 KB, and
  -- 2000 notes are more than a till leaves that was offline all day.
  if largo > 100000
    or not privado.contar_intento('avisos ' || auth.uid(), 2000000, interval '1 day', greatest(largo, 1000))
  then
    raise exception 'Son demasiados avisos para hoy: dile al encargado lo que pasó';
  end if;
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (p_branch, p_op_id,
    -- These types mark the backend's own notes: a device's would pass for one, and the next would not be written.
    case when p_tipo in ('precio', 'corte', 'club', 'aviso') or p_tipo like 'pago\_%' then 'otro' else left(p_tipo, 200) end,
    p_payload, left(p_error, 2000), auth.uid())
  -- Managers read the keys of those notes, of which some are about them.
  on conflict (branch_id, op_id) do update set error = excluded.error where conflictos_sync.tipo = excluded.tipo
  returning id into conflicto;
  -- A colleague's device may not know that his work has arrived: its answer got lost.
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Ya estaba arriba'
  from privado.operaciones o
  where c.id = conflicto and c.resuelto_at is null and o.company_id = privado.empresa_de_sucursal(p_branch) and o.clave = c.clave
    and case c.tipo when 'cobrar' then o.respuesta -> 'cobrado' = c.payload -> 'monto'
      when 'crear_pedido' then o.respuesta ? 'order_id' when 'agregar_ronda' then o.respuesta ? 'order_id' end;
  return conflicto;
end $$;

-- What somebody would leave behind who gives up these branches, and whose role is this one from now on (null: he leaves):
-- what nobody else can finish, what goes on costing, and what opens doors to whoever knows it. Null when there is nothing.
create or replace function privado.lo_que_deja(persona uuid, papel text, deja uuid[] default '{}') returns jsonb
language sql stable security definer set search_path = ''
as $$
  with antes as (
    select p.company_id, r.role from public.profiles p join public.user_roles r using (user_id, company_id) where p.user_id = persona
  ), casas as (
    select b.id, b.name, b.is_active, s.estaba, coalesce(papel in ('admin', 'co_admin')
      or papel is not null and s.ligado and b.id <> all (deja), false) as sigue
    from antes a join public.branches b using (company_id)
    cross join lateral (select l.ligado, l.ligado or a.role in ('admin', 'co_admin') as estaba
      from (select exists (select from public.user_branches u where u.user_id = persona and u.branch_id = b.id) as ligado) l) s
  ), cosas as (
    select 1 as orden, 'caja' as que, 'Su caja sigue abierta en ' || string_agg(distinct b.name, ', ') as dice
    from casas b join public.cash_register_sessions c on c.branch_id = b.id and c.user_id = persona and c.status = 'open'
    where not (b.sigue and papel in ('admin', 'co_admin', 'cajero'))
    union all
    select 2, 'entrega', 'Entregas que tiene sin terminar: ' || nullif(count(*), 0)
    from casas b join public.delivery_assignments e on e.branch_id = b.id and e.driver_id = persona and e.status in ('assigned', 'en_route')
    where not (b.sigue and papel = 'repartidor')
    union all
    select 3, 'nomina', 'Su nómina sigue corriendo en ' || string_agg(distinct b.name, ', ')
    from casas b join public.payroll n on n.branch_id = b.id and n.user_id = persona and n.is_active
    where papel is null or b.id = any (deja)
    union all
    select 4, 'checklist', 'Nadie más tiene estos checklists: ' || string_agg(distinct t.name, ', ')
    from casas b join public.checklist_assignments c on c.branch_id = b.id and c.assigned_to = persona
      and c.recurring_days is not null and c.status not in ('completed', 'cancelled')
    join public.checklist_templates t on t.id = c.template_id
    where b.is_active and not b.sigue
    union all
    select 5, 'pin', 'Conoce el PIN de cancelación de ' || string_agg(b.name, ', ' order by b.name)
    from antes a join casas b on b.is_active and b.estaba and a.role in ('admin', 'co_admin', 'encargado')
    join privado.pines_cancelacion p on p.branch_id = b.id
    where not (b.sigue and papel in ('admin', 'co_admin', 'encargado'))
    union all
    select 6, i.provider, case i.provider when 'api_key' then 'Puede tener la llave para otros sistemas, que lee todas las ventas'
      else 'Puede conocer el código de la cocina, que muestra los pedidos con nombres y direcciones' end
    from antes a join public.company_integrations i on i.company_id = a.company_id and i.enabled
    where i.provider = 'kitchen' and papel is null
      or i.provider = 'api_key' and a.role in ('admin', 'co_admin') and (papel in ('admin', 'co_admin')) is not true
  )
  select jsonb_agg(jsonb_build_object('que', que, 'dice', dice) order by orden, que) from cosas where dice is not null
$$;

-- Refuses until the caller has seen all of it: `visto` is the list as the refusal brought it.
create or replace function privado.exigir_que_lo_vea(persona uuid, papel text, deja uuid[], visto text) returns void language plpgsql
set search_path = ''
as $$
declare
  queda jsonb := privado.lo_que_deja(persona, papel, deja);
begin
  if queda <> coalesce(visto::jsonb, '[]') then
    raise exception 'Antes revisa lo que deja. %.', (select string_agg(c ->> 'dice', '. ') from jsonb_array_elements(queda) c)
      using hint = 'deja_cosas', detail = queda;
  end if;
end $$;

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create or replace function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean,
  p_visto text default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() and p_role <> privado.rol() then
    raise exception 'No puedes cambiar tu propio rol';
  end if;
  -- Both addresses are asked there: whoever finds his session open would else take the account for good.
  if p_user = auth.uid() and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) then
    raise exception 'Tu propio correo y tu contraseña los cambias desde tu cuenta. Recarga la página.';
  end if;
  -- The address and the password open the whole account, with what it ordered elsewhere and where it lives. Once its
  -- person has come in by a mail it is nobody else's.
  if p_user <> auth.uid()
    and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user))
    and (exists (select from public.customers c where c.user_id = p_user and c.company_id <> empresa)
      or exists (select from public.platform_admins a where a.user_id = p_user)
      or exists (select from auth.users a where a.id = p_user and not a.raw_app_meta_data ? 'clave_ajena'))
  then
    raise exception 'El correo y la contraseña de esta cuenta solo los cambia su dueño, con “¿Olvidaste tu contraseña?”';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  return empresa;
end $$;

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
      email = excluded.email, phone = coalesce(excluded.phone, p.phone), updated_at = now()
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

-- Takes somebody out of branches.
create or replace function public.equipo_quitar_sucursales(p_user uuid, p_branches uuid[], p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_admin(p_user);
  perform privado.exigir_que_lo_vea(p_user, (select r.role from public.user_roles r where r.user_id = p_user
    and r.company_id = privado.empresa()), p_branches, p_visto);
  delete from public.user_branches u where u.user_id = p_user and u.branch_id = any (p_branches)
    and u.branch_id = any (privado.sucursales());
end $$;

-- Lets somebody of the team in or shuts him out.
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
    update auth.users a set banned_until = null where a.id = p_user;
  else
    perform privado.exigir_que_lo_vea(p_user, null, '{}', p_visto);
    perform privado.bloquear_cuentas(array[p_user]);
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

revoke update on public.user_branches from authenticated;
revoke delete on public.user_branches from authenticated;
grant select, insert on public.user_branches to authenticated;

grant execute on function public.equipo_permitir_cambio to authenticated;

grant execute on function public.equipo_acceso to authenticated;

grant execute on function public.equipo_borrar to authenticated;

grant execute on function public.equipo_quitar_sucursales to authenticated;

-- <<<
