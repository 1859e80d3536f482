-- The restaurant's people. Their accounts are made and changed by the edge functions create-user and update-user, which
-- ask here in the name of their caller; one account may also be a customer's, here or at other restaurants.

-- Refuses whoever is no admin, and whatever he wants with somebody who is not of his team. Gives the restaurant.
create function privado.exigir_admin(persona uuid default null) returns uuid language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin') then
    raise exception 'Solo un administrador puede cambiar al equipo';
  end if;
  if persona is not null and not exists (select from public.profiles p
    where p.user_id = persona and p.company_id = empresa and p.user_id not in (select privado.pantallas()))
  then
    raise exception 'Esa persona no está en tu equipo';
  end if;
  return empresa;
end $$;

-- Two administrators who dismiss each other at the same moment would leave nobody to let anyone in again. Whoever asks
-- has locked the restaurant's row before he wrote.
create function privado.exigir_que_quede_admin(empresa uuid) returns void language plpgsql set search_path = ''
as $$
begin
  if not exists (select from public.user_roles r join auth.users a on a.id = r.user_id
    where r.company_id = empresa and r.role = 'admin' and (a.banned_until is null or a.banned_until <= now()))
  then
    raise exception 'El restaurante se quedaría sin administrador';
  end if;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- What hangs on a post. Whatever ends one, or a part of it, asks here first.

-- What somebody would leave behind who gives up these branches, and whose role is this one from now on (null: he leaves):
-- what nobody else can finish, what goes on costing, and what opens doors to whoever knows it. Null when there is nothing.
create function privado.lo_que_deja(persona uuid, papel text, deja uuid[] default '{}') returns jsonb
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
      and privado.sigue_en_camino(e)
    where not (b.sigue and papel = 'repartidor')
    union all
    select 3, 'nomina', 'Su nómina sigue corriendo en ' || string_agg(distinct b.name, ', ')
    from casas b join public.payroll n on n.branch_id = b.id and n.user_id = persona and n.is_active
    where b.is_active and (papel is null or b.id = any (deja))
    union all
    select 4, 'checklist', 'Nadie más tiene estos checklists: ' || string_agg(distinct t.name, ', ')
    from casas b join public.checklist_assignments c on c.branch_id = b.id and c.assigned_to = persona
      and c.recurring_days is not null and c.status not in ('completed', 'cancelled')
    join public.checklist_templates t on t.id = c.template_id
    -- In some posts nobody has a screen for them.
    where b.is_active and (not b.sigue or papel in ('call_center', 'inversionista'))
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
create function privado.exigir_que_lo_vea(persona uuid, papel text, deja uuid[], visto text) returns void language plpgsql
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

-- ---------------------------------------------------------------------------------------------------------
-- Who comes, changes and goes

-- Whether one more address may be given to somebody of the team today. Each may be an account with a password to work out, and
-- tells whether it had one: anybody opens a restaurant to ask.
create function privado.contar_direccion_de_equipo(empresa uuid) returns boolean language sql set search_path = ''
as $$
  select privado.contar_intento('altas de ' || empresa, 200, interval '1 day')
    and privado.cabe_de_nueva('altas', empresa, 25, 1000)
$$;

-- Whether the caller may add somebody to a branch. Gives the restaurant.
create function public.equipo_permitir_alta(p_branch uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin();
begin
  perform privado.exigir_vigente(empresa);
  if not (p_branch is null or p_branch = any (privado.sucursales())) then
    raise exception 'Esa sucursal no existe';
  end if;
  if not privado.contar_direccion_de_equipo(empresa) then
    raise exception 'Ya agregaste a muchas personas hoy. Sigue mañana.';
  end if;
  return empresa;
end $$;
grant execute on function public.equipo_permitir_alta to authenticated;

-- Whom the form with this key has added already; the answer may have got lost.
create function public.equipo_de_alta(p_alta text) returns uuid
language sql stable security definer set search_path = ''
as $$
  select p.user_id from public.profiles p join auth.users a on a.id = p.user_id
  where p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin'))
    and a.raw_app_meta_data ->> 'alta' = p_alta
  order by a.created_at desc limit 1
$$;
grant execute on function public.equipo_de_alta to authenticated;

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean,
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
  -- Null keeps the address, and "null and not …" would count it all the same: every edit of a name or a role.
  if (lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) is true
    and not privado.contar_direccion_de_equipo(empresa)
  then
    raise exception 'Ya cambiaste muchos correos hoy. Sigue mañana.';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  return empresa;
end $$;
grant execute on function public.equipo_permitir_cambio to authenticated;

-- Whether somebody else has the address. For `update-user` alone, which takes it at once if nobody does: asked without a trace
-- it would tell anybody who has an account.
create function public.equipo_correo_ocupado(p_user uuid, p_email text) returns boolean
language sql stable security definer set search_path = ''
as $$ select exists (select from auth.users a where lower(a.email) = lower(btrim(p_email)) and a.id <> p_user) $$;

-- The address of an account that has given its own back.
create function privado.sin_correo(cuenta uuid) returns text language sql immutable set search_path = ''
as $$ select cuenta || '@sin-correo.invalid' $$;

-- The hosted service keeps addresses in a table of its own too, and takes one that stands there for somebody's.
create function privado.soltar_correo(cuenta uuid) returns void language plpgsql set search_path = ''
as $$
begin
  if to_regclass('auth.identities') is not null then
    execute 'delete from auth.identities where user_id = $1 and provider = $2' using cuenta, 'email';
  end if;
end $$;

-- Profile, role and branches of somebody new or changed; the address is the account's. Branches are only added, and null
-- keeps what is there: only drivers' phones are asked for here, and everybody else has written theirs into the profile.
-- For the functions that make accounts, which have asked whether they may.
create function public.equipo_guardar(p_company uuid, p_user uuid, p_full_name text, p_phone text, p_role text,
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

-- Takes somebody out of branches.
create function public.equipo_quitar_sucursales(p_user uuid, p_branches uuid[], p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_admin(p_user);
  perform privado.exigir_que_lo_vea(p_user, (select r.role from public.user_roles r where r.user_id = p_user
    and r.company_id = privado.empresa()), p_branches, p_visto);
  delete from public.user_branches u where u.user_id = p_user and u.branch_id = any (p_branches)
    and u.branch_id = any (privado.sucursales());
end $$;
grant execute on function public.equipo_quitar_sucursales to authenticated;

-- Gives an account its address again, which the team's list has kept. False: somebody else has it by now.
create function privado.devolver_correo(cuenta uuid) returns boolean language plpgsql set search_path = ''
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
create function public.equipo_acceso(p_user uuid, p_activo boolean, p_visto text default null) returns void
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
    if found then
      perform privado.soltar_correo(p_user);
    end if;
    perform privado.exigir_que_quede_admin(empresa);
  end if;
end $$;
grant execute on function public.equipo_acceso to authenticated;

-- Takes somebody without history out of the team. The account goes with him unless it is a customer's as well.
create function public.equipo_borrar(p_user uuid, p_visto text default null) returns void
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
grant execute on function public.equipo_borrar to authenticated;

-- Whether the caller has come in by a link in his mail: nothing else opens an account without its password.
create function privado.vino_por_correo() returns boolean language sql stable set search_path = ''
as $$ select coalesce(auth.jwt() @? '$.amr[*].method ? (@ != "password")', false) $$;

-- The restaurant in which somebody is alone and nothing has ever been sold: anybody opens one with a stranger's address.
create function privado.sin_estrenar(persona uuid) returns uuid language sql stable set search_path = ''
as $$
  select p.company_id from public.profiles p
  where p.user_id = persona
    and not exists (select from public.profiles o where o.company_id = p.company_id and o.user_id <> persona)
    and not exists (select from public.orders o where o.company_id = p.company_id)
$$;

-- For somebody who has just come in so: the account is his from now on, whoever made it. Gives the restaurant that did,
-- for he may never have heard of it, until he says that he works there; also one that was opened with his address, as long as
-- nobody has finished its first steps.
create function public.cuenta_probada(p_trabajo_ahi boolean default false) returns text language plpgsql security definer
set search_path = ''
as $$
declare
  restaurante text;
begin
  perform privado.exigir_sesion();
  if privado.vino_por_correo() then
    restaurante = (select e.name from public.profiles p
      join public.companies e on e.id = p.company_id
      join auth.users a on a.id = p.user_id
      where p.user_id = auth.uid() and not p_trabajo_ahi
        and (a.raw_app_meta_data ?| '{alta,clave_ajena}'
          or e.onboarding_completed_at is null and e.id = privado.sin_estrenar(p.user_id)));
    update auth.users a set raw_app_meta_data = a.raw_app_meta_data - 'clave_ajena' - case when p_trabajo_ahi then 'alta' else '' end
    where a.id = auth.uid() and a.raw_app_meta_data ?| '{alta,clave_ajena}';
  end if;
  -- The account may have another address since a moment ago.
  update public.profiles p set email = a.email from auth.users a
  where a.id = auth.uid() and p.user_id = a.id and p.email is distinct from a.email;
  return restaurante;
end $$;
grant execute on function public.cuenta_probada to authenticated;

-- Gives somebody his address back that a restaurant has used without him: he could neither order there nor open a restaurant
-- with it. What was done under its account stays there, shut; a restaurant that was only ever his goes.
create function public.equipo_salir() returns void language plpgsql security definer set search_path = ''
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
  perform privado.soltar_correo(auth.uid());
  update public.profiles p set email = nuevo where p.user_id = auth.uid();
  perform privado.bloquear_cuentas(array[auth.uid()]);
  perform privado.exigir_que_quede_admin(empresa);
end $$;
grant execute on function public.equipo_salir to authenticated;

-- Where people can be reached: one's own, and for whoever runs a branch the team's.
create function public.contactos_del_equipo() returns table (user_id uuid, email text, phone text)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, p.email, p.phone from public.profiles p
  where p.user_id = (select auth.uid())
    or p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'encargado'))
      and p.user_id not in (select privado.pantallas())
$$;
grant execute on function public.contactos_del_equipo to authenticated;

-- Who works in a branch and can come in: whoever is shut out stays bound to it, and would be given food that nobody brings.
-- The administration works in all of them, also in those that opened later. `p_todos`: those who are shut out, too, for who has left may
-- still have to be paid.
create function public.personal_de_sucursal(p_branch uuid, p_todos boolean default false) returns setof uuid
language sql stable security definer set search_path = ''
as $$
  select e.user_id from (
    select u.user_id from public.user_branches u where u.branch_id = p_branch
    union select r.user_id from public.user_roles r
      where r.company_id = privado.empresa() and r.role in ('admin', 'co_admin')) e
  where p_branch = any (privado.sucursales()) and (p_todos or privado.puede_entrar(e.user_id))
$$;
grant execute on function public.personal_de_sucursal to authenticated;

-- When the people of the team were last there, and who is shut out.
create function public.usuarios_estado() returns table (user_id uuid, ultimo_acceso timestamptz, desactivado boolean)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, privado.ultimo_acceso(a.id), coalesce(a.banned_until > now(), false)
  from public.profiles p
  join auth.users a on a.id = p.user_id
  where p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and p.user_id not in (select privado.pantallas())
$$;
grant execute on function public.usuarios_estado to authenticated;
