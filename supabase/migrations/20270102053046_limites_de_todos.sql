-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Where the restaurant's point of sale will be, seen from the page that asks. Null: too many have signed up from there.
create or replace function public.alta_permitir(p_slug text, p_origen text, p_visitante text) returns text language plpgsql
security definer set search_path = ''
as $$
declare
  pagina text[] := regexp_match(p_origen, '^(https?://)(?:www\.|app\.)?([a-z0-9.-]+)(:\d+)?$');
begin
  -- Room for an evening at which a chamber of commerce has all its members sign up over one Wi-Fi.
  if not privado.contar_de_direccion('altas de restaurantes desde', p_visitante, 30, interval '1 hour') then
    return null;
  end if;
  if pagina[2] = '127.0.0.1' then
    pagina[2] = 'localhost';
  end if;
  if not exists (select from privado.dominios_plataforma d where d.dominio = pagina[2]) then
    pagina = array['https://', privado.dominio_principal(), null];
  end if;
  return concat(pagina[1], p_slug, '.', pagina[2], pagina[3], '/pos');
end $$;

-- Whether a key opens this scope of the restaurant: 'si', with the restaurant's id; 'no'; 'alcance' when it serves others
-- only; 'espera' after too many wrong ones from this address. A restaurant that does not exist is answered like a wrong key.
-- The right key never waits: beside the system that takes orders, another may go on with the key that was replaced.
create or replace function public.api_probar_llave(p_slug text, p_llave text, p_alcance text, p_direccion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select e.id from public.companies e where e.slug = p_slug and e.status <> 'cancelled');
  -- Both sides are hashed with it once more: how long the comparison takes tells nothing of what is stored.
  azar text := gen_random_uuid();
  alcances jsonb;
begin
  select i.config -> 'scopes' into alcances
  from public.company_integrations i join public.company_integration_secrets s using (company_id, provider)
  where i.company_id = empresa and i.provider = 'api_key' and i.enabled and s.name = 'key'
    and extensions.hmac(s.value, azar, 'sha256') = extensions.hmac(privado.huella(p_llave), azar, 'sha256');
  if not found then
    return jsonb_build_object('abre', case
      when privado.contar_de_direccion(concat_ws(' ', 'llave de api', empresa), p_direccion, 20, interval '10 minutes')
      then 'no' else 'espera' end);
  end if;
  if (alcances = '[]' or alcances ? p_alcance) is not true then
    return '{"abre": "alcance"}';
  end if;
  return jsonb_build_object('abre', 'si', 'empresa', empresa);
end $$;

-- The disk is everybody's, and anybody can sign up a restaurant: each stores three gigabytes a day, and those of the last
-- month twenty together, beside the pictures of a menu for each. Of what any account of the staff may store, one account has a gigabyte: two hundred photos as a
-- camera takes them. Counted by a trigger: links for an upload are handed out by the policies before anybody knows its size.
create or replace function privado.contar_archivo() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  -- By the folder, since whoever holds a link is nobody.
  empresa uuid := substring(new.name from '^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}(?=/)');
  kilobytes integer := 1 + coalesce((new.metadata ->> 'size')::bigint, 0)::integer / 1000;
begin
  if new.bucket_id in ('avatars', 'checklist-evidence')
      and not privado.contar_intento('archivos ' || new.owner_id, 1000000, interval '1 day', kilobytes)
    or not privado.contar_intento(concat('archivos de ', empresa), 3000000, interval '1 day', kilobytes)
    or not privado.cabe_de_nueva('archivos', empresa, 30000, 20000000, kilobytes)
  then
    raise insufficient_privilege using message = 'Hoy ya se subieron demasiados archivos: sigue mañana';
  end if;
  return new;
end $$;

-- Whether a mass mail has still to go to this address. The platform's own account with the mail service is shared by all
-- restaurants, so none of them may use it up; and anybody can sign up a restaurant, write strangers into its book and have
-- us send them what he likes. So new ones send little, each and all together, unless it is by an account of their own
-- (`p_cuenta_propia`).
create or replace function public.correo_por_mandar(p_company uuid, p_envio uuid, p_correo text, p_cuenta_propia boolean)
returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from privado.correos_masivos m
    where m.envio = p_envio and m.correo = privado.mismo_correo(p_correo)) then
    return false;
  end if;
  if not privado.contar_intento('correo masivo ' || p_company, 100000, interval '1 day') then
    raise exception 'Ya se mandaron demasiados correos hoy. Sigue mañana.' using hint = 'sin_cupo';
  end if;
  if not p_cuenta_propia and privado.es_nueva(p_company)
    and not (privado.contar_intento('correo de nuevo ' || p_company, 200, interval '1 day')
      and privado.cabe_de_nueva('correo', p_company, 10, 5000))
  then
    raise exception 'Tu restaurante es nuevo y por hoy ya no puede mandar más correos desde Tavrix. Sigue mañana, o conecta tu propia cuenta de correo en Integraciones.'
      using hint = 'sin_cupo';
  end if;
  return true;
end $$;

-- Whether a code opens the branch's screens: 'si'; 'no'; after too many tries 'espera' for an hour, or 'manana'; 'sucursal'
-- when the restaurant has no such branch. Strangers may try few codes a day, all together, and one of them still fewer. The
-- longer a code, the more tries it bears: guesses at short ones keep no tablet out that has a long one. From where a screen
-- was opened before, nobody waits for what strangers do.
create or replace function public.cocina_probar_codigo(p_company uuid, p_branch uuid, p_codigo text, p_direccion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  conocida boolean := exists (
    select from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
    where p.company_id = p_company and p_direccion = k.direccion);
  codigo text;
  llave text := concat_ws(' ', 'codigo de cocina', p_company, case when conocida then p_direccion else length(p_codigo)::text end);
begin
  if not exists (select from public.branches b where b.id = p_branch and b.company_id = p_company and b.is_active) then
    return '{"abre": "sucursal"}';
  end if;
  if conocida and not privado.contar_intento(llave, 12, interval '1 hour') then
    return '{"abre": "espera"}';
  elsif not conocida and not (privado.contar_de_direccion(llave || ' desde', p_direccion, 10, interval '1 day')
    and privado.contar_intento(llave, (3 * 10 ^ least(length(p_codigo) - 3, 6))::integer, interval '1 day'))
  then
    return '{"abre": "manana"}';
  end if;
  codigo = (
    select s.value from public.company_integration_secrets s
    where s.company_id = p_company and s.provider = 'kitchen' and s.name in ('*', p_branch::text)
      and s.value = extensions.crypt(p_codigo, s.value) limit 1);
  if codigo is null then
    return '{"abre": "no"}';
  end if;
  delete from privado.intentos where clave = llave;
  -- Each time makes an account. More than all tablets of a restaurant need in a day is somebody's script.
  if not privado.contar_intento('pantallas con ' || md5(codigo), 200, interval '1 day') then
    return '{"abre": "manana"}';
  end if;
  return '{"abre": "si"}';
end $$;

-- The same for whoever asks from a network address. An IPv6 address counts as the network that it lies in, and five times
-- as much is the limit for all networks of a line: a house has one of them or 65,536.
create or replace function privado.contar_de_direccion(llave text, direccion text, maximo integer, ventana interval,
  cuantos integer default 1) returns boolean language sql set search_path = ''
as $$
  select case
    when direccion is null or strpos(direccion, ':') = 0 then
      privado.contar_intento(concat_ws(' ', llave, direccion), maximo, ventana, cuantos)
    when privado.contar_intento(concat_ws(' ', llave, network(set_masklen(direccion::inet, 64))), maximo, ventana, cuantos)
    then privado.contar_intento(concat_ws(' ', llave, network(set_masklen(direccion::inet, 48))), 5 * maximo, ventana, cuantos)
    else false end
$$;

-- Whether the restaurant may use so much more today of what costs the platform money or room. Anybody can open a thousand
-- of them, so all new ones have one limit together; what each needs to begin with (`propios`), nobody can use up for it.
create or replace function privado.cabe_de_nueva(clase text, empresa uuid, propios integer, de_todas integer,
  cuantos integer default 1) returns boolean language sql set search_path = ''
as $$
  select case
    when not privado.es_nueva(empresa) then true
    when privado.contar_intento(concat_ws(' ', clase, 'de nueva', empresa), propios, interval '1 day', cuantos) then true
    else privado.contar_intento(clase || ' de nuevas', de_todas, interval '1 day', cuantos) end
$$;

-- Checks and prices what the site asks for, as it would be stored now. Nothing that the page has checked is taken for
-- granted. Without an account the order is a guest's, by name and number. Where the caller knows who orders, it names no
-- visitor: an assistant that takes a restaurant's calls orders for everybody.
create or replace function privado.preparar_pedido_web(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[]) language plpgsql set search_path = ''
as $$
declare
  r record;
  ajustes privado.business_settings;
  estado record;
  cliente public.customers;
begin
  -- A kitchen cooks what comes in. Half a town may share the address of its mobile network, so it may order much.
  if visitante is not null
    and not privado.contar_de_direccion('pedidos web ' || empresa, visitante, 100, interval '1 hour')
  then
    raise exception 'Demasiados pedidos seguidos. Espera un rato o llama al restaurante.';
  end if;
  select * into r from jsonb_to_record(solicitud) r (branch text, order_type text, address text, lat float8, lng float8,
    notes text, items jsonb, cupon text, usar_saldo boolean, guest jsonb, payment_method text);
  if usuario is null then
    cliente.name = privado.recortar(r.guest ->> 'name', 80);
    cliente.phone = privado.telefono_nacional(empresa, r.guest ->> 'phone');
    case
      when (length(cliente.name) >= 2) is not true then raise exception 'Escribe tu nombre para el pedido.';
      when (length(cliente.phone) = privado.largo_telefono(empresa)) is not true then
        raise exception 'Escribe tu WhatsApp a % dígitos.', privado.largo_telefono(empresa);
      else null;
    end case;
  else
    cliente = privado.cliente_del_sitio(empresa, usuario);
    -- One order at a time: two at once would both be a customer's first.
    select * into cliente from public.customers k where k.id = cliente.id for no key update;
  end if;

  pedido.order_type = r.order_type;
  if r.order_type = 'pickup' then
    pedido.branch_id = (select b.id from privado.sucursales_web(empresa) b where b.id::text = r.branch);
    if pedido.branch_id is null then
      raise exception 'Elige en qué sucursal pasas por tu pedido.';
    end if;
  elsif r.order_type = 'delivery' then
    pedido.branch_id = privado.sucursal_que_cubre(empresa, r.lat, r.lng);
    pedido.customer_address = privado.recortar(r.address);
    pedido.delivery_lat = r.lat;
    pedido.delivery_lng = r.lng;
    case
      when pedido.customer_address is null then raise exception 'Escribe tu dirección de entrega.';
      when r.lat is null or r.lng is null then
        raise exception 'No pudimos ubicar tu dirección. Revísala o elige recoger en sucursal.';
      when pedido.branch_id is null then
        raise exception 'Tu dirección está fuera de nuestra zona de reparto. Elige recoger en sucursal o una dirección dentro del área.';
      else null;
    end case;
  else
    raise exception 'No se reconoce el tipo de pedido';
  end if;
  select * into ajustes from privado.business_settings a where a.branch_id = pedido.branch_id;
  select * into estado from privado.estado_de_pedidos(pedido.branch_id, true);
  case
    when not estado.abierta then
      raise exception '%', case when estado.etiqueta like 'Por ahora%' then estado.etiqueta
        else 'El local está cerrado para pedidos en línea en este momento' end;
    when r.order_type = 'delivery' and not ajustes.delivery_enabled then
      raise exception 'Esta sucursal no ofrece entrega a domicilio. Elige recoger en sucursal.';
    when r.order_type = 'pickup' and not ajustes.pickup_enabled then
      raise exception 'Esta sucursal no permite recoger en sucursal.';
    else null;
  end case;

  lineas = privado.preciar_de_fuera(empresa, pedido.branch_id, r.items);
  pedido = privado.con_cuenta(empresa, pedido, privado.cuenta_de_fuera(empresa, pedido.branch_id, r.order_type, lineas,
    privado.revisar_cupon(empresa, r.cupon, usuario, visitante)));
  pedido.club_usado = case when r.usar_saldo and usuario is not null
    then privado.saldo_para(cliente.id, pedido.total - pedido.delivery_fee - pedido.discount_amount) else 0 end;
  if pedido.club_usado > 0 then
    pedido.discount_amount = pedido.discount_amount + pedido.club_usado;
    pedido.discount_reason = concat_ws(' + ', pedido.discount_reason, 'Saldo de lealtad');
  end if;
  perform privado.exigir_total(empresa, solicitud, pedido.total - pedido.discount_amount);
  pedido.source = 'web';
  pedido.notes = privado.recortar(r.notes);
  pedido.customer_id = cliente.id;
  pedido.customer_name = cliente.name;
  pedido.customer_phone = cliente.phone;
  pedido.payment_method = case r.payment_method when 'efectivo' then 'efectivo' end;
end $$;

-- What a coupon is worth to somebody, or why nothing. Null: none was typed. A visitor may miss thirty times in ten
-- minutes, or a script would find every coupon that there is.
create or replace function privado.revisar_cupon(empresa uuid, escrito text, usuario uuid, visitante text,
  cotizando boolean default false) returns jsonb
language plpgsql set search_path = ''
as $$
declare
  cupon public.cupones;
begin
  cupon.codigo = left(regexp_replace(upper(escrito), '[^A-Z0-9]', '', 'g'), 30);
  if coalesce(cupon.codigo, '') = '' then
    return null;
  end if;
  select * into cupon from public.cupones c
  where c.company_id = empresa and c.codigo = cupon.codigo and c.activo;
  return case
    when visitante is not null and not privado.contar_de_direccion('cupon ' || empresa, visitante, 30,
      interval '10 minutes', case when cupon.codigo is null then 1 else 0 end)
      then jsonb_build_object('mensaje', 'Demasiados intentos con cupones. Espera 10 minutos.')
    when cupon.porcentaje is null then jsonb_build_object('mensaje', 'Ese cupón no existe o ya terminó')
    when not cupon.es_bienvenida then to_jsonb(cupon)
    when usuario is null then jsonb_build_object('mensaje', 'Ese cupón es para tu primer pedido con cuenta.')
    -- Accounts cost nothing, and numbers do: where the restaurant has them proven, each has one welcome.
    when privado.verifica_telefonos(empresa) and not exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and k.telefono_verificado)
      then jsonb_build_object('mensaje', 'Verifica tu teléfono en Mi cuenta para usar ese cupón.')
    when privado.verifica_telefonos(empresa) and exists (
      select from public.customers k
      join public.customers x on x.company_id = empresa and privado.diez_digitos(x.phone) = privado.diez_digitos(k.phone)
        and x.id <> k.id
      join public.orders o on o.customer_id = x.id and o.status <> 'cancelado' and 'Cupón ' || cupon.codigo = any (string_to_array(o.discount_reason, ' + '))
      where k.company_id = empresa and k.user_id = usuario)
      then jsonb_build_object('mensaje', 'Ese cupón ya se usó con tu teléfono')
    when exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and (
        exists (select from public.orders o where o.customer_id = k.id and o.status <> 'cancelado'
          and o.created_at >= coalesce(k.cuenta_desde, k.created_at))
        -- A payment that was begun ends when he orders in another way.
        or not cotizando and exists (select from public.pagos_web w where w.customer_id = k.id and w.pagado_at is null and w.vence_at > now())))
      then jsonb_build_object('mensaje', 'Ese cupón era para tu primer pedido')
    else to_jsonb(cupon) end;
end $$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it. Null: this
-- visitor has asked too often, and each question may cost money.
create or replace function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  if not privado.contar_de_direccion('ubicar', p_visitante, 120, interval '10 minutes') then
    return null;
  end if;
  return jsonb_build_object(
    'lugar', (
      select jsonb_build_object('lat', l.lat, 'lng', l.lng) from privado.lugares l
      where strpos(' ' || privado.en_palabras(p_direccion) || ' ', ' ' || l.direccion || ' ') > 0
      order by length(l.direccion) desc limit 1),
    'pais', (select e.country from public.companies e where e.id = p_company),
    'alrededor', (
      select jsonb_build_object('sur', min(b.lat), 'oeste', min(b.lng), 'norte', max(b.lat), 'este', max(b.lng))
      from public.branches b where b.company_id = p_company and b.is_active having count(b.lat) > 0));
end $$;

-- Anybody may write down a visit. One call and one visitor are held to what a person can do, or a script would drown a
-- restaurant's figures; and one address to what its guests can, since a script may call itself somebody else each time.
create or replace function privado.limitar_visitas() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cuantas integer := (select count(*) from nuevas);
  direccion text := nullif(split_part(
    nullif(current_setting('request.headers', true), '')::jsonb ->> 'x-forwarded-for', ',', 1), '');
begin
  if cuantas > 20
    or direccion is not null
      and not privado.contar_de_direccion('visitas de', direccion, 5000, interval '1 hour', cuantas)
    or exists (
    select from nuevas n join public.site_events e using (visitor_id)
    where e.created_at > now() - interval '1 hour'
    group by visitor_id having count(distinct e.id) > 300)
  then
    raise exception 'Demasiados eventos de una visita';
  end if;
  return null;
end $$;

-- Whether the restaurant may ask it once more today: each answer costs the platform money. Null when the new restaurants
-- have asked as much as all of them together may. For the edge functions.
create or replace function public.contar_pregunta_ia(p_company uuid, p_maximo integer) returns boolean language sql
security definer set search_path = ''
as $$
  select case
    when not privado.contar_intento('ia ' || p_company, p_maximo, interval '1 day') then false
    when privado.cabe_de_nueva('ia', p_company, 20, 5000) then true end
$$;

-- A new code for a number, or how many seconds to wait for one. Refusals are answered and not raised: that would take back
-- the counts.
create or replace function public.telefono_nuevo_codigo(p_company uuid, p_telefono text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pausa constant integer := 60;
  celular text := privado.telefono_nacional(p_company, p_telefono);
  codigo text := lpad(((('x' || encode(extensions.gen_random_bytes(6), 'hex'))::bit(48)::bigint) % 1000000)::text, 6, '0');
  espera integer;
begin
  if not privado.verifica_telefonos(p_company) then
    return jsonb_build_object('ok', false, 'error', 'El restaurante no manda códigos por SMS');
  end if;
  if (length(celular) = privado.largo_telefono(p_company)) is not true then
    return jsonb_build_object('ok', false,
      'error', format('Escribe tu WhatsApp a %s dígitos.', privado.largo_telefono(p_company)));
  end if;
  perform privado.apartar_telefono(p_company, celular);
  espera = (select ceil(extract(epoch from v.enviado_at - now()) + pausa) from public.verificaciones_telefono v
    where v.company_id = p_company and v.telefono = celular);
  if espera > 0 then
    return jsonb_build_object('ok', false, 'espera', espera,
      'error', format('Acabamos de mandarte un código: espera %s segundos para pedir otro', espera));
  end if;
  if not privado.contar_intento(concat_ws(' ', 'codigo a', p_company, celular), 5, interval '1 hour')
    or not privado.contar_de_direccion(concat_ws(' ', 'codigos para', p_company), p_visitante, 40, interval '1 hour')
  then
    return jsonb_build_object('ok', false, 'error', 'Ya mandamos muchos códigos: espera una hora');
  end if;
  -- The restaurant pays for each. One line leaves a part of the day's to the other guests.
  if not privado.contar_de_direccion(concat_ws(' ', 'codigos del dia para', p_company), p_visitante, 150, interval '1 day')
    or not privado.contar_intento(concat_ws(' ', 'codigos de', p_company), 1000, interval '1 day')
  then
    return jsonb_build_object('ok', false, 'error', 'Hoy ya mandamos muchos códigos: pide el tuyo mañana');
  end if;
  delete from public.verificaciones_telefono v where v.vence_at < now() - interval '1 day';
  insert into public.verificaciones_telefono as v (company_id, telefono, codigo, vence_at)
  values (p_company, celular, extensions.crypt(codigo, extensions.gen_salt('bf', 6)), now() + interval '10 minutes')
  on conflict (company_id, telefono) do update
    set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0, enviado_at = now();
  return jsonb_build_object('ok', true, 'espera', pausa, 'telefono', celular, 'codigo', codigo,
    'restaurante', (select e.name from public.companies e where e.id = p_company));
end $$;

-- The accounts that a number may belong to, whose password is tried then: the one that has proven it first. Null: too many
-- tries.
create or replace function public.telefono_cuentas(p_company uuid, p_telefono text, p_visitante text) returns text[]
language plpgsql security definer set search_path = ''
as $$
declare
  celular text := privado.telefono_nacional(p_company, p_telefono);
begin
  if not privado.contar_de_direccion(concat_ws(' ', 'entrada de', celular), p_visitante, 20, interval '10 minutes')
    or not privado.contar_intento('entradas de ' || celular, 200, interval '1 hour')
  then
    return null;
  end if;
  return array(
    select u.email from public.customers k join auth.users u on u.id = k.user_id
    where privado.diez_digitos(k.phone) = celular and length(celular) = privado.largo_telefono(p_company)
      and k.user_id is not null
    group by u.id, u.email
    order by bool_or(k.company_id = p_company and k.telefono_verificado) desc, bool_or(k.company_id = p_company) desc,
      bool_or(k.telefono_verificado) desc, min(k.created_at) limit 3);
end $$;

-- <<<
