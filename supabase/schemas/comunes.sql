-- The restaurant, its branches and its people: what every other table and policy stands on.

create function privado.tocar_updated_at() returns trigger language plpgsql set search_path = ''
as $$ begin new.updated_at = now(); return new; end $$;

-- An unknown zone breaks every date that is worked out for its holder, in the database and on each screen. The database
-- knows more names than browsers do, which refuse offsets and most abbreviations.
create function privado.es_zona(zona text) returns boolean language sql stable strict set search_path = ''
as $$
  select (zona = 'UTC' or zona ~ '^[A-Z][A-Za-z]+(/[A-Za-z0-9_+-]+)+$')
    and '2000-01-01'::timestamptz at time zone zona is not null
$$;

create trigger tocar_updated_at before update on public.branches
  for each row execute function privado.tocar_updated_at();

-- ---------------------------------------------------------------------------------------------------------
-- Who asks, and for which restaurant. A public page names its restaurant in the header x-tavrix-empresa.

-- The restaurant named by the request; null when none or an unreadable one is named.
create function privado.empresa_nombrada() returns uuid language sql stable set search_path = ''
as $$
  select case when nombrada ~ '^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$' then nombrada::uuid end
  from (select nullif(current_setting('request.headers', true), '')::jsonb ->> 'x-tavrix-empresa' as nombrada) c
$$;

-- The restaurant whose public data the request may read: the one it names, unless its account has ended.
create function privado.empresa_publica() returns uuid language sql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$ select id from public.companies where id = privado.empresa_nombrada() and status <> 'cancelled' $$;

-- Every statement asks the following ones, often several times. They are written in plpgsql because it keeps their
-- plans: in sql they cost more than most reads themselves. Those that policies name say `plan_cache_mode = auto`, since a read with
-- a limit or a list is planned for its values, and would have them planned anew with it.

-- Whether the caller's session goes on. Its token outlives a sign-out, a ban and a dismissal by up to an hour.
-- A token that names no session has none that could have ended.
create function privado.sesion_vigente() returns boolean language plpgsql stable security definer set search_path = ''
as $$
declare
  sesion uuid := auth.jwt() ->> 'session_id';
begin
  return sesion is null or exists (
    select from auth.sessions s join auth.users u on u.id = s.user_id
    where s.id = sesion and (u.banned_until is null or u.banned_until <= now()));
end $$;

-- Tells an ended session from a missing right: the client then keeps the work and sends it again once somebody has
-- signed in.
create function privado.exigir_sesion() returns void language plpgsql stable set search_path = ''
as $$
begin
  if not privado.sesion_vigente() then
    raise sqlstate 'PT401' using message = 'JWT expired';
  end if;
end $$;

-- The restaurant whose staff the caller belongs to. For staff whose session has ended it fails: an empty answer would
-- tell a kitchen that every order was cancelled. Others go on as visitors.
create function privado.empresa_propia() returns uuid language plpgsql stable security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
  propia uuid := (
    select p.company_id
    from public.profiles p
    where p.user_id = yo
      and (exists (select from public.user_roles r where r.user_id = p.user_id and r.company_id = p.company_id)
        or exists (select from public.pantallas_cocina k where k.user_id = p.user_id)));
begin
  -- When the account is gone, nobody can tell any more whether it was the staff's: then it counts as such.
  if propia is not null or not exists (select from auth.users u where u.id = yo) then
    -- The hosted service's change feeds ask for all listeners in one statement, outside any request: an error for one
    -- of them would keep the change from everybody.
    if nullif(current_setting('request.method', true), '') is null and not privado.sesion_vigente() then
      return null;
    end if;
    perform privado.exigir_sesion();
  end if;
  return propia;
end $$;

-- The restaurant in which the request may act as staff. Someone who visits another restaurant's site is a
-- visitor there like everybody else.
create function privado.empresa() returns uuid language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  propia uuid := privado.empresa_propia();
begin
  return case when coalesce(privado.empresa_nombrada(), propia) = propia then propia end;
end $$;

-- The caller's role in that restaurant; null for everybody who is not its staff.
create function privado.rol() returns text language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
begin
  return case when empresa is not null then coalesce(
    (select r.role from public.user_roles r where r.user_id = yo and r.company_id = empresa),
    (select 'cocinero' from public.pantallas_cocina k where k.user_id = yo)) end;
end $$;

create function privado.tiene_rol(variadic roles text[]) returns boolean language sql stable
set search_path = '' set plan_cache_mode = auto
as $$ select coalesce(privado.rol() = any (roles), false) $$;

-- The branches in which the caller may act: all of them for the administration, else those it is bound to.
create function privado.sucursales() returns uuid[] language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
  todas boolean := privado.tiene_rol('admin', 'co_admin');
begin
  return (
    select coalesce(array_agg(b.id), '{}')
    from public.branches b
    where b.company_id = empresa
      and (todas or exists (select from public.user_branches u where u.user_id = yo and u.branch_id = b.id)));
end $$;

-- The restaurant's kitchen tablets: accounts with a profile, but no people. Whatever lists the staff leaves them out.
create function privado.pantallas() returns setof uuid language sql stable security definer set search_path = ''
as $$
  select k.user_id from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
  where p.company_id = (select privado.empresa())
$$;

create function privado.es_operador() returns boolean language sql stable security definer set search_path = ''
as $$
  select privado.sesion_vigente() and exists (select from public.platform_admins where user_id = auth.uid())
$$;

-- The restaurant that a branch belongs to.
create function privado.empresa_de_sucursal(sucursal uuid) returns uuid language sql stable security definer
set search_path = ''
as $$ select company_id from public.branches where id = sucursal $$;

-- Before insert or update on tables with branch_id and company_id: the branch decides about the restaurant,
-- whatever was sent.
create function privado.empresa_segun_sucursal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  return new;
end $$;

-- Whoever opens a branch works there. A co-administrator does too, who changes no other memberships.
create function privado.ligar_a_quien_la_abre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.user_branches (user_id, branch_id)
  select p.user_id, new.id from public.profiles p where p.user_id = auth.uid() and p.company_id = new.company_id;
  return null;
end $$;
create trigger ligar_a_quien_la_abre after insert on public.branches
  for each row execute function privado.ligar_a_quien_la_abre();

-- Whatever somebody did is shown by his name: under a colleague's it would be the colleague's doing.
create function privado.exigir_nombre_de_uno() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.profiles p where p.company_id = new.company_id and p.user_id <> new.user_id
    and privado.para_buscar(p.full_name) = privado.para_buscar(new.full_name))
  then
    raise exception 'Alguien de tu equipo ya se llama así: agrega tu otro apellido';
  end if;
  return new;
end $$;
create trigger exigir_nombre_de_uno before update of full_name on public.profiles
  for each row when (current_user = 'authenticated' and new.full_name is distinct from old.full_name) execute function privado.exigir_nombre_de_uno();

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant select on public.companies to authenticated;
grant update (name, contact) on public.companies to authenticated;
-- Allowed on another restaurant's host too: the point of sale opened there finds its own restaurant by this read.
create policy personal_lee on public.companies for select to authenticated
  using (id = (select privado.empresa_propia()));
create policy admin_cambia on public.companies for update to authenticated
  using (id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  with check (id = (select privado.empresa()));

-- The serial numbers of card terminals are read only through a function.
grant select (id, company_id, name, slug, timezone, is_active, display_order, whatsapp, address, phone, lat, lng,
  pagina, resena_url, delivery_zone, checar_donde_sea, created_at, updated_at) on public.branches to anon, authenticated;
grant select (pagina_apagada) on public.branches to authenticated;
grant insert, update on public.branches to authenticated;
create policy publico_lee on public.branches for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);
create policy personal_lee on public.branches for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_crea on public.branches for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_cambia on public.branches for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()));

-- Phones and mail addresses are told by `contactos_del_equipo`.
grant select (id, user_id, company_id, full_name, bio, avatar_url, created_at, updated_at) on public.profiles to authenticated;
-- The company and the address decide about rights: their owner may not change them.
grant update (full_name, phone, bio, avatar_url, updated_at) on public.profiles to authenticated;
create policy propio_lee on public.profiles for select to authenticated
  using (user_id = (select auth.uid()));
-- Only those see colleagues whose screens show names.
create policy servicio_lee on public.profiles for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero'))
    and user_id not in (select privado.pantallas()));
create policy propio_cambia on public.profiles for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select on public.user_roles to authenticated;
create policy propio_lee on public.user_roles for select to authenticated
  using (user_id = (select auth.uid()));
create policy personal_lee on public.user_roles for select to authenticated
  using (company_id = (select privado.empresa()));

-- People leave branches by `equipo_quitar_sucursales`, which asks what they hold there.
grant select, insert on public.user_branches to authenticated;
create policy propio_lee on public.user_branches for select to authenticated
  using (user_id = (select auth.uid()));
create policy personal_lee on public.user_branches for select to authenticated
  using (branch_id in (select id from public.branches where company_id = (select privado.empresa())));
create policy admin_escribe on public.user_branches for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin'))
    and exists (select from public.profiles p where p.user_id = user_branches.user_id));

-- ---------------------------------------------------------------------------------------------------------
-- What the functions of all areas share: who may do something and how often he may try, amounts and times, and calls
-- that come again under their key.

-- ---------------------------------------------------------------------------------------------------------
-- Who may

-- Refuses whoever may not do this in the branch; a stranger learns no more than that.
create function privado.exigir(sucursal uuid, variadic roles text[]) returns void language plpgsql stable
set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if sucursal = any (privado.sucursales()) and privado.tiene_rol(variadic roles) then
    return;
  end if;
  raise exception 'No tienes permiso para esto en esta sucursal';
end $$;

-- Whether one more try is allowed under this key. Counted before anything is compared: of many tries sent at once each
-- waits here for the one before it. Whoever gets it right forgets the key with a delete. A day's tries are new each day at
-- eight by Greenwich, when America sleeps and Spain begins to work: whoever is told to go on tomorrow can.
create function privado.contar_intento(llave text, maximo integer, ventana interval, cuantos integer default 1)
returns boolean language plpgsql set search_path = ''
as $$
declare
  cuentan_desde timestamptz := greatest(now() - ventana, case when ventana = interval '1 day' then
    date_trunc('day', now() - interval '8 hours', 'UTC') + interval '8 hours' end);
  van integer;
begin
  delete from privado.intentos where clave in (
    select i.clave from privado.intentos i where i.desde < now() - interval '1 day' and i.clave <> llave
    order by i.desde limit 3 for update skip locked);
  insert into privado.intentos as i (clave, veces) values (llave, cuantos)
  on conflict (clave) do update
    set veces = case when i.desde > cuentan_desde then i.veces + cuantos else cuantos end,
      desde = case when i.desde > cuentan_desde then i.desde else now() end
  returning veces into van;
  return van <= maximo;
end $$;

-- The same for whoever asks from a network address. An IPv6 address counts as the network that it lies in, and five times
-- as much is the limit for all networks of a line: a house has one of them or 65,536.
create function privado.contar_de_direccion(llave text, direccion text, maximo integer, ventana interval,
  cuantos integer default 1) returns boolean language sql set search_path = ''
as $$
  select case
    when direccion is null or strpos(direccion, ':') = 0 then
      privado.contar_intento(concat_ws(' ', llave, direccion), maximo, ventana, cuantos)
    when privado.contar_intento(concat_ws(' ', llave, network(set_masklen(direccion::inet, 64))), maximo, ventana, cuantos)
    then privado.contar_intento(concat_ws(' ', llave, network(set_masklen(direccion::inet, 48))), 5 * maximo, ventana, cuantos)
    else false end
$$;

-- Whether the restaurant signed up within the last month, or has sold on fewer than five days: a month can be waited for.
create function privado.es_nueva(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.companies c where c.id = empresa and (c.created_at > now() - interval '30 days'
    or 5 > (select count(distinct d.dia) from public.branches b join privado.ventas_por_dia d on d.branch_id = b.id
      where b.company_id = c.id and d.pedidos > 0)))
$$;

-- Refuses what an ended restaurant may not do any more: write to strangers from the platform's address, or have it keep what
-- everybody can load. Its books and tills go on.
create function privado.exigir_vigente(empresa uuid) returns void language plpgsql stable set search_path = ''
as $$
begin
  if exists (select from public.companies c where c.id = empresa and c.status = 'cancelled') then
    raise exception 'Tu restaurante ya no está activo en Tavrix, así que esto ya no se puede.';
  end if;
end $$;

-- Whether the restaurant may use so much more today of what costs the platform money or room. Anybody can open a thousand
-- of them, so all new ones have one limit together; what each needs to begin with (`propios`), nobody can use up for it.
create function privado.cabe_de_nueva(clase text, empresa uuid, propios integer, de_todas integer,
  cuantos integer default 1) returns boolean language sql set search_path = ''
as $$
  select case
    when not privado.es_nueva(empresa) then true
    when privado.contar_intento(concat_ws(' ', clase, 'de nueva', empresa), propios, interval '1 day', cuantos) then true
    else privado.contar_intento(clase || ' de nuevas', de_todas, interval '1 day', cuantos) end
$$;

-- Refuses whoever has typed too many wrong PINs of this kind in the branch. Gives the key under which they count.
create function privado.exigir_intento_de_pin(clase text, sucursal uuid, maximo integer default 5) returns text
language plpgsql set search_path = ''
as $$
declare
  llave text := concat_ws(' ', clase, sucursal, auth.uid());
begin
  if not privado.contar_intento(llave, maximo, interval '10 minutes') then
    raise exception 'Demasiados intentos con el PIN. Espera 10 minutos.' using hint = 'muchos_intentos';
  end if;
  return llave;
end $$;

-- Whether the PIN is the branch's. A wrong one must not be answered with an exception, which would take back the count.
create function privado.es_pin_de_cancelacion(sucursal uuid, escrito text) returns boolean language plpgsql
set search_path = ''
as $$
declare
  guardado text := (select p.pin from privado.pines_cancelacion p where p.branch_id = sucursal);
  llave text;
begin
  if guardado is null then
    raise exception 'Configura el PIN en Configuración → Caja' using hint = 'sin_pin';
  end if;
  llave = privado.exigir_intento_de_pin('cancelacion', sucursal);
  if extensions.crypt(escrito, guardado) is distinct from guardado then
    return false;
  end if;
  delete from privado.intentos where clave = llave;
  return true;
end $$;

-- The answer of a function that refuses and keeps what it has written, such as the count of wrong tries. An exception
-- would take that back; to the client both look the same.
create function privado.rechazar(mensaje text, pista text default null, detalle text default null) returns jsonb language plpgsql set search_path = ''
as $$
begin
  perform set_config('response.status', '400', true);
  return jsonb_build_object('code', 'P0001', 'message', mensaje, 'details', detalle, 'hint', pista);
end $$;

-- Uses up the permission that a right PIN has left by this moment, if there is one.
create function privado.gastar_permiso(sucursal uuid, hasta timestamptz default 'infinity') returns boolean language plpgsql set search_path = ''
as $$
begin
  delete from privado.permisos_de_encargado where id = (
    select p.id from privado.permisos_de_encargado p
    where p.user_id = auth.uid() and p.branch_id = sucursal and p.vence_at > now()
      and p.vence_at - interval '15 minutes' <= hasta
    order by p.id limit 1 for update skip locked);
  return found;
end $$;

-- Refuses what only a manager may allow, unless the caller is one or one has just typed the PIN.
create function privado.exigir_encargado(sucursal uuid, asunto text) returns void language plpgsql set search_path = ''
as $$
begin
  if privado.tiene_rol('admin', 'co_admin', 'encargado') then
    return;
  end if;
  if not privado.gastar_permiso(sucursal) then
    raise exception '% autoriza un encargado con el PIN', asunto using hint = 'pide_encargado';
  end if;
end $$;

-- What may be taken off an amount on nobody's word but the cashier's: 20 %.
create function privado.descuento_libre(importe numeric, decimales integer) returns numeric language sql immutable
set search_path = ''
as $$ select round(importe * 0.2, decimales) $$;

-- Whether a discount takes off more than another, by as much as people can pay with. Where no cents go round, a till that was
-- open during an update reckons in hundredths, and so do accounts from before it.
create function privado.rebaja_mas(empresa uuid, descuento numeric, otro numeric) returns boolean language sql stable
set search_path = ''
as $$ select descuento > otro and descuento - otro >= case privado.decimales(empresa) when 0 then 1 else 0.01 end $$;

create function privado.exigir_descuento(sucursal uuid, importe numeric, descuento numeric) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := (select b.company_id from public.branches b where b.id = sucursal);
begin
  if privado.rebaja_mas(empresa, descuento, privado.descuento_libre(importe, privado.decimales(empresa))) then
    perform privado.exigir_encargado(sucursal, 'Un descuento mayor al 20 % lo');
  end if;
end $$;

create function public.check_void_pin(p_pin text default null, p_branch uuid default null) returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if not privado.es_pin_de_cancelacion(p_branch, p_pin) then
    return false;
  end if;
  delete from privado.permisos_de_encargado where user_id = auth.uid() and vence_at < now();
  insert into privado.permisos_de_encargado (user_id, branch_id) values (auth.uid(), p_branch);
  return true;
end $$;
grant execute on function public.check_void_pin to authenticated;

create function public.set_pin_cancelacion(p_branch uuid, p_pin text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin');
  if p_pin !~ '^[0-9]{6}$' or p_pin is null then
    raise exception 'El PIN debe tener 6 números';
  end if;
  if p_pin ~ '^(.)\1{5}$' or p_pin in ('123456', '012345', '654321', '543210') then
    raise exception 'Ese PIN es muy fácil de adivinar; elige otro';
  end if;
  insert into privado.pines_cancelacion (branch_id, pin)
  values (p_branch, extensions.crypt(p_pin, extensions.gen_salt('bf', 8)))
  on conflict (branch_id) do update set pin = excluded.pin, corto = false;
end $$;
grant execute on function public.set_pin_cancelacion to authenticated;

create function public.pin_cancelacion_estado(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin');
  return jsonb_build_object('corto', coalesce(
    (select p.corto from privado.pines_cancelacion p where p.branch_id = p_branch), false));
end $$;
grant execute on function public.pin_cancelacion_estado to authenticated;

-- Shuts accounts out at once. Their sessions end after the ban, which keeps new ones from opening meanwhile, and so does
-- the shift that nobody could clock out of any more.
create function privado.bloquear_cuentas(cuentas uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  update auth.users a set banned_until = now() + interval '100 years' where a.id = any (cuentas);
  delete from auth.sessions s where s.user_id = any (cuentas);
  update public.time_clock_entries t set clock_out = now() where t.user_id = any (cuentas) and t.clock_out is null;
end $$;

create function privado.puede_entrar(persona uuid) returns boolean language sql stable security definer set search_path = ''
as $$ select exists (select from auth.users a where a.id = persona and (a.banned_until is null or a.banned_until <= now())) $$;

-- When somebody was last there. A till stays signed in for months: its session is renewed each hour.
create function privado.ultimo_acceso(cuenta uuid) returns timestamptz language sql stable set search_path = ''
as $$
  select greatest(a.last_sign_in_at, (select max(s.refreshed_at) from auth.sessions s where s.user_id = a.id))
  from auth.users a where a.id = cuenta
$$;

-- A document with what somebody has changed of it, down to its smallest parts, so that others' changes stay. A list is one
-- value.
create function privado.fundir(guardado jsonb, cambios jsonb) returns jsonb language plpgsql immutable
set search_path = ''
as $$
begin
  if jsonb_typeof(guardado) <> 'object' or jsonb_typeof(cambios) <> 'object' or guardado is null then
    return cambios;
  end if;
  return guardado || coalesce((
    select jsonb_object_agg(c.key, privado.fundir(guardado -> c.key, c.value)) from jsonb_each(cambios) c), '{}');
end $$;
grant execute on function privado.fundir to authenticated;

-- Refuses to replace as a whole what somebody else has changed since its form read it. `nuevo` is what the form writes: where
-- that stands already, only its answer had got lost. Older clients tell nothing of what they read.
create function privado.exigir_lo_leido(leido jsonb, hay jsonb, nuevo jsonb) returns void language plpgsql immutable
set search_path = ''
as $$
begin
  if hay <> leido and hay <> nuevo then
    raise exception 'Alguien más lo cambió mientras lo editabas' using hint = 'cuenta_cambiada';
  end if;
end $$;
grant execute on function privado.exigir_lo_leido to authenticated;

-- A text as it is read and looked for: without accents and capitals, and without letters and second blanks that nobody sees.
create function privado.para_buscar(escrito text) returns text language sql immutable set search_path = ''
as $$
  select btrim(regexp_replace(regexp_replace(normalize(lower(escrito), nfd),
    '[\u00ad\u0300-\u036f\u200b-\u200f\u2028-\u202e\u2060-\u206f\ufe00-\ufe0f\ufeff]', '', 'g'),
    '[\s\u00a0\u1160\u2000-\u200a\u202f\u205f\u2800\u3000\u3164\uffa0]+', ' ', 'g'))
$$;

-- ---------------------------------------------------------------------------------------------------------
-- Money and time

-- Where restaurants are opened, and what differs there. The client and the functions know the same from `paises.ts`, where it
-- is told what each column means.
create function privado.paises() returns table (country text, currency text, decimales integer, redondo numeric,
  digitos integer, prefijo text, impuesto text, tax_rate numeric, id_fiscal text, dias_extra integer, propinas integer[],
  zonas text[]) language sql immutable set search_path = ''
as $$
  values ('MX', 'MXN', 2, 100, 10, '52', 'IVA', 0.16, 'RFC', 15, array[10, 15, 20], array['America/Mexico_City',
      'America/Tijuana', 'America/Hermosillo', 'America/Mazatlan', 'America/Chihuahua', 'America/Monterrey', 'America/Cancun']),
    ('CO', 'COP', 0, 20000, 10, '57', 'Impoconsumo', 0.08, 'NIT', 30, array[10], array['America/Bogota']),
    ('PE', 'PEN', 2, 20, 9, '51', 'IGV', 0.18, 'RUC', 60, array[10], array['America/Lima']),
    ('CL', 'CLP', 0, 5000, 9, '56', 'IVA', 0.19, 'RUT', 0, array[10],
      array['America/Santiago', 'America/Punta_Arenas', 'Pacific/Easter']),
    ('AR', 'ARS', 0, 7000, 10, '549', 'IVA', 0.21, 'CUIT', 30, array[10], array['America/Argentina/Buenos_Aires']),
    ('EC', 'USD', 2, 5, 9, '593', 'IVA', 0.15, 'RUC', 30, array[10], array['America/Guayaquil', 'Pacific/Galapagos']),
    ('GT', 'GTQ', 2, 40, 8, '502', 'IVA', 0.12, 'NIT', 60, array[10], array['America/Guatemala']),
    ('CR', 'CRC', 0, 2500, 8, '506', 'IVA', 0.13, 'Cédula jurídica', 30, array[]::integer[], array['America/Costa_Rica']),
    ('DO', 'DOP', 2, 350, 10, '1', 'ITBIS', 0.18, 'RNC', 30, array[10], array['America/Santo_Domingo']),
    ('ES', 'EUR', 2, 5, 9, '34', 'IVA', 0.1, 'NIF', 60, array[]::integer[], array['Europe/Madrid', 'Atlantic/Canary']),
    ('US', 'USD', 2, 5, 10, '1', 'Sales tax', 0, 'EIN', 0, array[15, 18, 20], array['America/Chicago', 'America/New_York',
      'America/Denver', 'America/Phoenix', 'America/Los_Angeles', 'America/Anchorage', 'Pacific/Honolulu'])
$$;

-- How many decimals people pay with in the restaurant's currency.
create function privado.decimales(empresa uuid) returns integer language sql stable security definer set search_path = ''
as $$
  select coalesce((select p.decimales from public.companies c join privado.paises() p using (currency)
    where c.id = empresa limit 1), 2)
$$;

-- An amount in the restaurant's currency that buys what this one buys in Mexico, for what has to begin with some amount.
create function privado.como_en_mexico(empresa uuid, pesos numeric) returns numeric language sql stable security definer
set search_path = ''
as $$
  select pesos * coalesce((select p.redondo from public.companies c join privado.paises() p using (currency)
    where c.id = empresa limit 1), 100) / 100
$$;

-- An amount as people read it, in the restaurant's own currency.
create function privado.con_moneda(empresa uuid, monto numeric) returns text language sql stable security definer
set search_path = ''
as $$
  select case c.currency when 'PEN' then 'S/' when 'GTQ' then 'Q' when 'CRC' then '₡' when 'EUR' then '€' else '$' end
    || case when c.locale ~ '^es-(AR|BO|CL|CO|CR|EC|ES|PY|UY|VE)$' then translate(escrito, ',.', '.,') else escrito end
  from public.companies c cross join to_char(monto,
    'FM999,999,990' || case privado.decimales(empresa) when 2 then '.00' else '' end) escrito
  where c.id = empresa
$$;

-- Rounds as the client does, so that both come to the same cent. What comes out of a percentage or a share is rounded to what
-- people pay with.
create function privado.redondear_centavos(valor double precision, decimales integer default 2) returns numeric
language sql immutable set search_path = ''
as $$
  select (floor((valor + 2.220446049250313e-16) * power(10, decimales) + 0.5) / power(10, decimales))::numeric(12, 2)
$$;

-- Splits an amount in proportion to the weights. The shares sum to it exactly, and as long as it is not more than the
-- weights together, none is more than its weight. That holds for whole shares only among whole weights.
create function privado.repartir(monto numeric, pesos numeric[], decimales integer default 2) returns numeric[]
language sql immutable set search_path = ''
as $$
  select array_agg(coalesce(round(monto * hasta / total, d) - round(monto * (hasta - peso) / total, d),
    case n when 1 then monto else 0 end) order by n)
  from (
    select peso, n, sum(peso) over (order by n) as hasta, nullif(sum(peso) over (), 0) as total,
      case when bool_and(peso = trunc(peso)) over () and monto = trunc(monto) then decimales else 2 end as d
    from unnest(pesos) with ordinality p (peso, n)
  ) p
$$;

-- When something was done without network: as the device says, unless its clock is plainly wrong.
create function privado.hora_de_captura(hora timestamptz) returns timestamptz language sql stable set search_path = ''
as $$ select case when hora between now() - interval '30 days' and now() then hora else now() end $$;

-- What the call with this key answered before. Null: the key is new, and the caller keeps its own answer under it.
-- Somebody who repeats a call that is still running waits here for its end.
create function privado.respuesta_anterior(empresa uuid, llave text) returns jsonb language plpgsql
set search_path = ''
as $$
begin
  insert into privado.operaciones (company_id, clave) values (empresa, llave) on conflict do nothing;
  if found then
    -- A till may lie in a drawer until the next season, with a sale in its queue whose answer got lost. What comes even
    -- later is refused by the ids of its orders and lines, which are there already.
    delete from privado.operaciones where (company_id, clave) in (
      select o.company_id, o.clave from privado.operaciones o where o.created_at < now() - interval '1 year'
      order by o.created_at limit 3 for update skip locked);
    return null;
  end if;
  return (select o.respuesta from privado.operaciones o where o.company_id = empresa and o.clave = llave);
end $$;

create function privado.guardar_respuesta(empresa uuid, llave text, contestada jsonb) returns void language sql
set search_path = ''
as $$ update privado.operaciones set respuesta = contestada where company_id = empresa and clave = llave $$;
