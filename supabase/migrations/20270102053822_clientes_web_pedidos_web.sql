-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.paises_de_alta;

drop function privado.ficha_de_estacion;

-- The countries in which a restaurant may sign up, and what it begins with there. The page offers the same ones. `por_peso`:
-- about as much of the currency as buys what a Mexican peso does, for amounts that somebody has to begin with.
create or replace function privado.paises_de_alta() returns table (country text, timezone text, currency text, locale text,
  tax_rate numeric, por_peso numeric) language sql immutable set search_path = ''
as $$
  values ('MX', 'America/Mexico_City', 'MXN', 'es-MX', 0.16, 1),
    ('CO', 'America/Bogota', 'COP', 'es-CO', 0.19, 200),
    ('PE', 'America/Lima', 'PEN', 'es-PE', 0.18, 0.2),
    ('CL', 'America/Santiago', 'CLP', 'es-CL', 0.19, 50),
    ('AR', 'America/Argentina/Buenos_Aires', 'ARS', 'es-AR', 0.21, 60),
    ('EC', 'America/Guayaquil', 'USD', 'es-EC', 0.15, 0.06),
    ('GT', 'America/Guatemala', 'GTQ', 'es-GT', 0.12, 0.4),
    ('CR', 'America/Costa_Rica', 'CRC', 'es-CR', 0.13, 30),
    ('DO', 'America/Santo_Domingo', 'DOP', 'es-DO', 0.18, 3),
    ('ES', 'Europe/Madrid', 'EUR', 'es-ES', 0.1, 0.06),
    ('US', 'America/Chicago', 'USD', 'es-US', 0, 0.06)
$$;

-- Opens the restaurant of an account that is yet to be confirmed, with all it needs to sell the same evening. Sent again,
-- as when the answer got lost, it opens no second one: the last form counts. Gives what `slug_disponible` says when the
-- address is gone, and null for a country that is not offered.
create or replace function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
  p_ciudad text, p_pais text) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  correo text;
  previa uuid;
  empresa uuid;
  sucursal uuid;
begin
  -- The same form may come twice at once, and the link in the mail be opened meanwhile.
  select u.email into correo from auth.users u where u.id = p_usuario and u.email_confirmed_at is null for update;
  if not found then
    raise exception 'Ese correo ya tiene cuenta.' using hint = 'email_exists';
  end if;
  select p.company_id into previa from public.profiles p where p.user_id = p_usuario;
  if privado.falta_en_subdominio(p_slug) in ('invalid', 'reserved') then
    return public.slug_disponible(p_slug, p_nombre);
  end if;

  begin
    insert into public.companies as c (id, slug, name, country, timezone, currency, locale, tax_rate, contact)
    select coalesce(previa, gen_random_uuid()), p_slug, p_nombre, p.country, p.timezone, p.currency, p.locale, p.tax_rate,
      jsonb_strip_nulls(jsonb_build_object('phone', p_telefono, 'city', nullif(p_ciudad, '')))
    from privado.paises_de_alta() p where p.country = p_pais
    on conflict (id) do update set slug = excluded.slug, name = excluded.name, country = excluded.country,
      timezone = excluded.timezone, currency = excluded.currency, locale = excluded.locale,
      tax_rate = excluded.tax_rate, contact = excluded.contact
    returning id into empresa;
  exception when unique_violation then
    -- Somebody else took it since the page asked, maybe at this very moment.
    return public.slug_disponible(p_slug, p_nombre);
  end;
  if empresa is null then
    return null;
  end if;

  if previa is null then
    insert into public.branches (company_id, name, slug) values (empresa, 'Sucursal principal', 'principal')
    returning id into sucursal;
    -- The till asks for a table before it sends an order to the kitchen, and the kitchen's screen for a PIN. Dishes of no
    -- area in particular show in this one.
    insert into public.restaurant_tables (branch_id, table_number) select sucursal, n from generate_series(1, 8) n;
    insert into public.work_areas (branch_id, name, pin_code) values (sucursal, 'Cocina',
      lpad((('x' || encode(extensions.gen_random_bytes(4), 'hex'))::bit(32)::bigint % 10000)::text, 4, '0'));
    -- Nobody has said yet what bringing an order costs: the site must not announce that it is free.
    update privado.business_settings s set envio_gratis = false where s.branch_id = sucursal;
    -- Nor that it gives money back: the club waits for its owner, with amounts that mean something in his currency.
    update public.club_config c set activo = false, umbral_oro = c.umbral_oro * p.por_peso,
      minimo_uso = c.minimo_uso * p.por_peso, bono_bienvenida = c.bono_bienvenida * p.por_peso,
      bono_compra_min = c.bono_compra_min * p.por_peso
    from privado.paises_de_alta() p where c.company_id = empresa and p.country = p_pais;
    insert into public.platform_audit (action, target, company_id, details, actor_email)
    values ('empresa.alta', p_slug, empresa, jsonb_build_object('pais', p_pais, 'acepta_terminos', true), correo);
  end if;
  perform public.equipo_guardar(empresa, p_usuario, p_dueno, p_telefono, 'admin', array[sucursal]);
  return jsonb_build_object('available', true);
end $$;

-- Where a delivery is, for whoever has its link. The driver's place is told on the way there and not after: an old link would
-- follow him home, also where he forgot to say that he has arrived. The address is told for a day, because drivers know the
-- links of all that they ever delivered.
create or replace function public.entrega_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('status', a.status,
    'address', case when a.assigned_at > now() - interval '1 day' then split_part(o.customer_address, ' · Ref: ', 1) else '' end,
    'destino', case when a.assigned_at > now() - interval '1 day' and o.delivery_lat is not null and o.delivery_lng is not null
      then jsonb_build_object('lat', o.delivery_lat, 'lng', o.delivery_lng) end,
    'driver', case when a.status = 'en_route' and a.current_lat is not null and a.current_lng is not null
        and coalesce(a.started_at, a.assigned_at) > now() - interval '3 hours'
      then jsonb_build_object('lat', a.current_lat, 'lng', a.current_lng, 'updated_at', a.location_updated_at) end)
  from public.delivery_assignments a join public.orders o on o.id = a.order_id
  where a.tracking_token = p_token and a.company_id = coalesce(p_company, a.company_id)
$$;

-- Where a branch has no PIN for the expeditor, the screen of its only area crosses dishes off and hands them out: otherwise
-- nobody could finish any. With several areas no screen knows when an order is complete, and each says what is missing.
create or replace function privado.ficha_de_estacion(sucursal uuid, modo text, area uuid) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('modo', case when sin_expedidor and modo = 'area' and sola then 'expedidor' else modo end,
    'area_id', area, 'area_nombre', (select a.name from public.work_areas a where a.id = area),
    'sin_expedidor', sin_expedidor)
  from (
    select not exists (select from privado.pines_cocina p where p.branch_id = sucursal and p.expedidor is not null)
        as sin_expedidor,
      not exists (select from public.work_areas a where a.branch_id = sucursal and a.id <> area and a.is_active) as sola
  ) b
$$;

-- Opens the station that a PIN stands for. Null: it stands for none.
create or replace function public.kds_entrar(p_branch uuid, p_pin text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pin text := btrim(p_pin);
  llave text;
  area uuid;
  modo text;
  nuevo text := encode(extensions.gen_random_bytes(32), 'hex');
begin
  perform privado.exigir_cocina(p_branch);
  llave = privado.exigir_intento_de_pin('cocina', p_branch, 10);
  -- Two areas may have PINs that differ in their blanks alone.
  area = (select a.id from public.work_areas a where a.branch_id = p_branch and btrim(a.pin_code) = pin
    order by a.pin_code <> p_pin, a.created_at, a.id limit 1);
  modo = case when area is not null then 'area' else (
    select case
      when extensions.crypt(pin, p.general) = p.general then 'general'
      when extensions.crypt(pin, p.expedidor) = p.expedidor then 'expedidor' end
    from privado.pines_cocina p where p.branch_id = p_branch) end;
  if modo is null then
    return null;
  end if;
  delete from privado.intentos where clave = llave;
  -- Screens that were put away without signing out.
  delete from privado.estaciones_cocina e where e.branch_id = p_branch and e.usada_at < now() - interval '90 days';
  insert into privado.estaciones_cocina (token, branch_id, modo, area_id)
  values (privado.huella(nuevo), p_branch, modo, area);
  return privado.ficha_de_estacion(p_branch, modo, area) || jsonb_build_object('token', nuevo);
end $$;

-- Null: the station was signed out, or its PIN is another by now.
create or replace function public.kds_reanudar(p_branch uuid, p_token text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  estacion privado.estaciones_cocina;
begin
  perform privado.exigir_cocina(p_branch);
  update privado.estaciones_cocina e set usada_at = now()
  where e.token = privado.huella(p_token) and e.branch_id = p_branch returning * into estacion;
  return case when found then privado.ficha_de_estacion(p_branch, estacion.modo, estacion.area_id) end;
end $$;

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
    lugar_aproximado boolean, notes text, items jsonb, cupon text, usar_saldo boolean, guest jsonb, payment_method text);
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
    -- What a customer has shown on a map without streets tells who delivers. The driver goes by the address.
    if r.lugar_aproximado is not true then
      pedido.delivery_lat = r.lat;
      pedido.delivery_lng = r.lng;
    end if;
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

create or replace function public.resolve_company(p_host text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('id', c.id, 'slug', c.slug, 'name', c.name, 'status', c.status,
    'timezone', c.timezone, 'currency', c.currency, 'locale', c.locale, 'country', c.country,
    'tax_rate', c.tax_rate, 'branding', c.branding, 'contact', c.contact,
    'domain', privado.dominio_de_visitas(c.id, p_host),
    'club_activo', exists (select from public.club_config k where k.company_id = c.id and k.activo),
    'public_integrations', (
      select jsonb_build_object('meta_pixel', jsonb_build_object('pixel_id', i.config ->> 'pixel_id'))
      from public.company_integrations i
      where i.company_id = c.id and i.provider = 'meta_pixel' and i.enabled and i.config ->> 'pixel_id' <> ''))
  from public.companies c
  where c.id = privado.empresa_de_host(p_host) and c.status <> 'cancelled'
$$;

-- <<<
