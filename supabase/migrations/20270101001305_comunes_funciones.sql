-- What the functions of all areas share: who may do something and how often he may try, amounts and times, and calls
-- that come again under their key.

-- The PIN with which a manager allows a void, a cancellation or a large discount. Only its hash is kept.
create table privado.pines_cancelacion (
  branch_id uuid primary key references public.branches on delete cascade,
  pin text not null,
  -- PINs of fewer than 6 digits go on working; the settings suggest a longer one.
  corto boolean not null default false
);

-- Tries of PINs and codes since the window began in which they are counted together.
create table privado.intentos (
  clave text primary key,
  veces integer not null,
  desde timestamptz not null default now()
);
create index on privado.intentos (desde);

-- What a right PIN leaves behind: the caller may once do what only a manager may.
create table privado.permisos_de_encargado (
  id bigint generated always as identity primary key,
  user_id uuid not null references auth.users on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  vence_at timestamptz not null default now() + interval '15 minutes'
);
create index on privado.permisos_de_encargado (user_id, branch_id);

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
-- waits here for the one before it. Whoever gets it right forgets the key with a delete.
create function privado.contar_intento(llave text, maximo integer, ventana interval, cuantos integer default 1)
returns boolean language plpgsql set search_path = ''
as $$
declare
  van integer;
begin
  delete from privado.intentos where clave in (
    select i.clave from privado.intentos i where i.desde < now() - interval '1 day' and i.clave <> llave
    order by i.desde limit 3 for update skip locked);
  insert into privado.intentos as i (clave, veces) values (llave, cuantos)
  on conflict (clave) do update
    set veces = case when i.desde > now() - ventana then i.veces + cuantos else cuantos end,
      desde = case when i.desde > now() - ventana then i.desde else now() end
  returning veces into van;
  return van <= maximo;
end $$;

-- Whether the restaurant signed up within the last month. Anybody can open a thousand of them, so what costs the platform
-- money or room has one limit for all new ones together, too.
create function privado.es_nueva(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.companies c where c.id = empresa and c.created_at > now() - interval '30 days')
$$;

-- Refuses whoever has typed too many wrong PINs of this kind in the branch. Gives the key under which they count.
create function privado.exigir_intento_de_pin(clase text, sucursal uuid, maximo integer default 5) returns text
language plpgsql set search_path = ''
as $$
declare
  llave text := concat_ws(' ', clase, sucursal, auth.uid());
begin
  if not privado.contar_intento(llave, maximo, interval '10 minutes') then
    raise exception 'Demasiados intentos con el PIN. Espera 10 minutos.';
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
    raise exception 'Configura el PIN en Configuración → Caja';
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
create function privado.rechazar(mensaje text) returns jsonb language plpgsql set search_path = ''
as $$
begin
  perform set_config('response.status', '400', true);
  return jsonb_build_object('code', 'P0001', 'message', mensaje, 'details', null, 'hint', null);
end $$;

-- Uses up the permission that a right PIN has left, if there is one.
create function privado.gastar_permiso(sucursal uuid) returns boolean language plpgsql set search_path = ''
as $$
begin
  delete from privado.permisos_de_encargado where id = (
    select p.id from privado.permisos_de_encargado p
    where p.user_id = auth.uid() and p.branch_id = sucursal and p.vence_at > now()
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
    raise exception '% autoriza un encargado con el PIN', asunto;
  end if;
end $$;

-- What may be taken off an amount on nobody's word but the cashier's: 20 %.
create function privado.descuento_libre(importe numeric) returns numeric language sql immutable set search_path = ''
as $$ select round(importe * 0.2, 2) $$;

create function privado.exigir_descuento(sucursal uuid, importe numeric, descuento numeric) returns void
language plpgsql set search_path = ''
as $$
begin
  if descuento > privado.descuento_libre(importe) then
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

create function public.pin_cancelacion_estado(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin');
  return jsonb_build_object('corto', coalesce(
    (select p.corto from privado.pines_cancelacion p where p.branch_id = p_branch), false));
end $$;

-- Shuts accounts out at once. Their sessions end after the ban, which keeps new ones from opening meanwhile.
create function privado.bloquear_cuentas(cuentas uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  update auth.users a set banned_until = now() + interval '100 years' where a.id = any (cuentas);
  delete from auth.sessions s where s.user_id = any (cuentas);
end $$;

-- A text as it is looked for: without accents and capitals.
create function privado.para_buscar(escrito text) returns text language sql immutable set search_path = ''
as $$ select regexp_replace(normalize(lower(btrim(escrito)), nfd), '[\u0300-\u036f]', '', 'g') $$;

-- ---------------------------------------------------------------------------------------------------------
-- Money and time

-- An amount as people read it, in the restaurant's own currency.
create function privado.con_moneda(empresa uuid, monto numeric) returns text language sql stable security definer
set search_path = ''
as $$
  select case c.currency when 'PEN' then 'S/' when 'GTQ' then 'Q' when 'CRC' then '₡' when 'EUR' then '€' else '$' end
    || case when c.locale ~ '^es-(AR|BO|CL|CO|CR|EC|ES|PY|UY|VE)$' then translate(escrito, ',.', '.,') else escrito end
  from public.companies c cross join to_char(monto, 'FM999,999,990.00') escrito where c.id = empresa
$$;

-- Rounds as the client does, so that both come to the same cent.
create function privado.redondear_centavos(valor double precision) returns numeric language sql immutable
set search_path = ''
as $$ select (floor((valor + 2.220446049250313e-16) * 100 + 0.5) / 100)::numeric(12, 2) $$;

-- Splits an amount in proportion to the weights. The shares sum to it exactly, and as long as it is not more than the
-- weights together, none is more than its weight.
create function privado.repartir(monto numeric, pesos numeric[]) returns numeric[] language sql immutable
set search_path = ''
as $$
  select array_agg(coalesce(round(monto * hasta / total, 2) - round(monto * (hasta - peso) / total, 2),
    case n when 1 then monto else 0 end) order by n)
  from (
    select peso, n, sum(peso) over (order by n) as hasta, nullif(sum(peso) over (), 0) as total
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
