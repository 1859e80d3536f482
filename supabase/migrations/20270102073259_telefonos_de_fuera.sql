-- Numbers of other countries are found by all their digits.
create function privado.numero_buscado(telefono text) returns text language sql immutable set search_path = ''
as $$
  select case when telefono ~ '^\s*\+' then '+' || d else right(d, 10) end from regexp_replace(telefono, '\D', '', 'g') d
$$;
create index on public.customers (company_id, privado.numero_buscado(phone));
create index on public.customers (privado.numero_buscado(phone)) where user_id is not null;
drop index public.customers_company_id_diez_digitos_idx, public.customers_diez_digitos_idx;

-- Some of the country's own were written with its code. They stay as proven as they were.
alter table public.customers disable trigger user;
update public.customers k set phone = right(n.digitos, p.digitos)
from public.customers x
join public.companies e on e.id = x.company_id
join privado.paises() p using (country)
cross join lateral (select regexp_replace(x.phone, '\D', '', 'g') as digitos) n
where x.id = k.id and x.phone ~ '^\s*\+' and starts_with(n.digitos, regexp_replace(p.prefijo, '^549$', '54'));
alter table public.customers enable trigger user;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.diez_digitos;

-- The number under which the restaurant has a customer, however it was written: the digits that it has in the country, or a
-- foreign one whole. The client has `telefonoDiezDigitos`.
create or replace function privado.telefono_nacional(empresa uuid, telefono text) returns text language sql stable set search_path = ''
as $$
  select case when telefono ~ '^\s*(\+|00)' and completo <> '' and not starts_with(completo, p.lada)
    then '+' || left(completo, 15) else right(d, p.digitos) end
  from regexp_replace(telefono, '\D', '', 'g') d cross join regexp_replace(d, '^00', '') completo
  cross join lateral (
    select coalesce(max(regexp_replace(x.prefijo, '^549$', '54')), '52') as lada, coalesce(max(x.digitos), 10) as digitos
    from public.companies e join privado.paises() x using (country) where e.id = empresa) p
$$;

-- Whether the number is whole, as `telefono_nacional` gives it.
create or replace function privado.es_telefono(empresa uuid, numero text) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(case when starts_with(numero, '+') then length(numero) > 8
    else length(numero) = privado.largo_telefono(empresa) end, false)
$$;

-- Which field of an order is wrong, and what belongs there: whoever connects a system reads it, and no customer does. Of an
-- order that is there already nothing is asked that may have changed since.
create or replace function privado.campo_equivocado(empresa uuid, datos jsonb, es_nuevo boolean) returns text
language sql stable set search_path = ''
as $$
  select case
    when (datos ->> 'order_type' in ('pickup', 'delivery')) is not true then 'order_type: "pickup" o "delivery"'
    when es_nuevo and datos ->> 'order_type' = 'pickup'
      and not exists (select from privado.sucursales_web(empresa) b where b.id::text = datos ->> 'branch')
      then 'branch: el id de una sucursal que recibe pedidos, como los da "query"'
    when datos ->> 'order_type' = 'delivery' and privado.recortar(datos ->> 'address') is null
      then 'address: la dirección de entrega'
    when datos ->> 'order_type' = 'delivery'
      and (datos ->> 'lat' ~ '^-?\d{1,3}(\.\d+)?$' and datos ->> 'lng' ~ '^-?\d{1,3}(\.\d+)?$') is not true
      then 'lat y lng: el lugar de la entrega, en grados'
    when (length(privado.recortar(datos #>> '{guest,name}')) >= 2) is not true then 'guest.name: el nombre de quien pide'
    when not privado.es_telefono(empresa, privado.telefono_nacional(empresa, datos #>> '{guest,phone}'))
      then format('guest.phone: un teléfono a %s dígitos', privado.largo_telefono(empresa))
    when datos ->> 'payment_method' not in ('efectivo', 'tarjeta', 'transferencia')
      then 'payment_method: "efectivo", "tarjeta" o "transferencia", o nada'
    when (jsonb_typeof(datos -> 'items') = 'array' and datos -> 'items' <> '[]') is not true
      then 'items: la lista de platillos'
    else (
      select case
        -- Other systems sell by weight too. Rounded or left out, the kitchen would cook something else than was ordered.
        when (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true
          then format('items[%s].quantity: un número entero, de 1 en adelante', n - 1)
        else format('items[%s].product_id: el id de un platillo del menú, como los da "query"', n - 1) end
      from jsonb_array_elements(case jsonb_typeof(datos -> 'items') when 'array' then datos -> 'items' end)
        with ordinality i (r, n)
      where (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true or es_nuevo and not exists (
        select from public.products p
        where p.company_id = empresa and p.id::text = r ->> 'product_id' and p.available and not p.internal_only)
      order by n limit 1) end
$$;

-- Adds a customer, unless the number is in the book already: what stands there is kept.
create or replace function public.api_cliente(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  nombre text := privado.recortar(p_datos ->> 'name', 200);
  telefono text := privado.telefono_nacional(p_company, p_datos ->> 'phone');
  cliente uuid;
  es_nuevo boolean;
begin
  if nombre is null or not privado.es_telefono(p_company, telefono) then
    raise exception 'Faltan el nombre (name) o el teléfono a % dígitos (phone)', privado.largo_telefono(p_company);
  end if;
  perform privado.apartar_telefono(p_company, telefono);
  cliente = privado.cliente_de_telefono(p_company, telefono);
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, email, source)
    values (p_company, nombre, telefono, privado.recortar(p_datos ->> 'email', 200), 'api') returning id into cliente;
  end if;
  return jsonb_build_object('customer_id', cliente, 'es_nuevo', es_nuevo);
end $$;

-- What a customer has in the club. The card's code stays out: it is shown at the till.
create or replace function public.api_puntos(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  telefono text := privado.telefono_nacional(p_company, p_datos ->> 'phone');
begin
  if not privado.es_telefono(p_company, telefono) then
    raise exception 'Falta el teléfono a % dígitos (phone)', privado.largo_telefono(p_company);
  end if;
  return (
    select jsonb_object_agg(f.key, f.value)
    from jsonb_each(privado.club_ficha(p_company, privado.cliente_de_telefono(p_company, telefono),
      privado.hoy(p_company))) f
    where f.key in ('miembro', 'saldo', 'puede_usar', 'minimo_uso', 'vence_at', 'nivel'));
end $$;

-- Gives a customer the number that he has proven to have, with all that the restaurant has known under it: the purchases
-- and the balance of the till, and what he ordered as a guest.
create or replace function privado.reunir_por_telefono(cliente uuid, empresa uuid, celular text) returns void language plpgsql
set search_path = ''
as $$
declare
  anteriores uuid[];
  pedidos uuid[];
begin
  -- A till locks the orders first too, and then the number.
  pedidos = array(select o.id from (
    select x.id from public.orders x where x.id in (
      select o.id from public.customers k join public.orders o on o.customer_id = k.id
      where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.user_id is null
      union all
      select o.id from public.orders o
      where o.company_id = empresa and o.created_at > now() - interval '90 days' and o.source = 'web'
        and o.customer_id is null and privado.numero_buscado(o.customer_phone) = celular)
    order by x.id for no key update) o);
  perform privado.apartar_telefono(empresa, celular);
  anteriores = array(select k.id from public.customers k
    where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.user_id is null and k.id <> cliente
    order by k.created_at, k.id for update);
  perform from public.club_miembros m where m.customer_id = any (anteriores || cliente) order by m.customer_id for update;

  -- Numbers are given out again: whoever had this one before has to prove it anew.
  update public.customers k set telefono_verificado = false
  where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.telefono_verificado and k.id <> cliente;
  update public.customers k
  set phone = celular, cumple = coalesce(k.cumple, v.cumple),
    notes = privado.recortar(concat_ws(' · ', k.notes, v.notas)), created_at = least(k.created_at, v.desde)
  from (select max(x.cumple) as cumple, string_agg(x.notes, ' · ') as notas, min(x.created_at) as desde
    from public.customers x where x.id = any (anteriores)) v
  where k.id = cliente;
  -- By itself, since a number that changes counts as unproven.
  update public.customers k set telefono_verificado = true where k.id = cliente;

  -- Only now may the orders be his.
  update public.orders o set customer_id = cliente where o.id = any (pedidos);
  update public.customer_addresses a set customer_id = cliente, is_default = false where a.customer_id = any (anteriores);
  update public.club_movimientos v set customer_id = cliente where v.customer_id = any (anteriores);
  update public.pagos_web w set customer_id = cliente where w.customer_id = any (anteriores);
  update public.club_miembros m set customer_id = cliente
  where not exists (select from public.club_miembros x where x.customer_id = cliente) and m.customer_id = (
    select x.customer_id from public.club_miembros x where x.customer_id = any (anteriores)
    order by x.created_at, x.customer_id limit 1);
  delete from public.customers k where k.id = any (anteriores);
end $$;

-- The customer that an account is in this restaurant. Signing up names no restaurant, so the customer is made by the first
-- thing that the account does there. The proof of the number counts when the account was made while it was good: the mail
-- that opens the account may be read days later.
create or replace function privado.cliente_del_sitio(empresa uuid, usuario uuid) returns public.customers language plpgsql
set search_path = ''
as $$
declare
  cliente public.customers;
  cuenta record;
begin
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  if found then
    return cliente;
  end if;
  select u.email, u.created_at, u.raw_user_meta_data as datos,
    privado.telefono_nacional(empresa, u.raw_user_meta_data ->> 'phone') as celular
  into cuenta from auth.users u where u.id = usuario;
  case
    when not found or not exists (select from public.companies e where e.id = empresa and e.status <> 'cancelled') then
      raise exception 'Inicia sesión para continuar';
    when exists (select from public.user_roles r where r.user_id = usuario)
      or exists (select from public.pantallas_cocina k where k.user_id = usuario)
    then
      raise exception 'Entraste con tu cuenta de personal: para esto usa una cuenta de cliente';
    else null;
  end case;

  insert into public.customers (company_id, user_id, name, phone, email, source, acepta_promos, cuenta_desde)
  values (empresa, usuario, coalesce(privado.recortar(cuenta.datos ->> 'full_name', 80), 'Cliente'),
    case when privado.es_telefono(empresa, cuenta.celular) then cuenta.celular else '' end,
    left(cuenta.email, 200), 'web',
    case cuenta.datos ->> 'acepta_promos' when 'true' then true when 'false' then false end, now())
  on conflict (company_id, user_id) do nothing;
  if found and exists (select from privado.telefonos_probados t
    where t.token = md5(cuenta.datos ->> 'phone_token') and t.company_id = empresa and t.telefono = cuenta.celular
      and cuenta.created_at between t.created_at and t.vence_at)
  then
    perform privado.reunir_por_telefono(k.id, empresa, cuenta.celular)
    from public.customers k where k.company_id = empresa and k.user_id = usuario;
  end if;
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  return cliente;
end $$;

-- One number may stand in the book several times: the member among them has the balance. Anybody may type any number when
-- signing up on the site, so an account has it once it is proven: a neighbour would see what is bought, and collect what it
-- earns. With the proof it gets all that was bought meanwhile.
create or replace function privado.cliente_de_telefono(empresa uuid, telefono text) returns uuid language sql stable
set search_path = ''
as $$
  select k.id from public.customers k left join public.club_miembros m on m.customer_id = k.id
  where k.company_id = empresa and privado.numero_buscado(k.phone) = telefono and telefono <> ''
    and (k.user_id is null or k.telefono_verificado)
  order by m.customer_id is null, k.user_id is null, k.created_at, k.id limit 1
$$;

-- The card that is shown at the till proves its account's number, unless another account has done so. Whoever could show it
-- for somebody else's number would get that one's balance: the managers hear of it.
create or replace function privado.probar_con_tarjeta(socio uuid, sucursal uuid) returns void language plpgsql set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k where k.id = socio);
  celular text := privado.telefono_nacional(cuenta.company_id, cuenta.phone);
  ajeno record;
begin
  if cuenta.user_id is null or cuenta.telefono_verificado or not privado.es_telefono(cuenta.company_id, celular)
    or exists (select from public.customers k where k.company_id = cuenta.company_id and k.telefono_verificado
      and privado.numero_buscado(k.phone) = celular)
  then
    return;
  end if;
  select sum(v.monto) as saldo, min(k.name) as nombre into ajeno
  from public.customers k join public.club_movimientos v on v.customer_id = k.id
  where k.company_id = cuenta.company_id and privado.numero_buscado(k.phone) = celular and k.user_id is null;
  perform privado.reunir_por_telefono(cuenta.id, cuenta.company_id, celular);
  if ajeno.saldo > 0 then
    perform privado.avisar_del_club(sucursal, jsonb_build_object('customer_id', cuenta.id),
      format('%s mostró su tarjeta del Club y recibió el saldo de %s (%s), que compraba con el mismo celular',
        cuenta.name, ajeno.nombre, privado.con_moneda(cuenta.company_id, ajeno.saldo)));
  end if;
end $$;

-- Finds a customer by mobile number or by the code on the card.
create or replace function public.club_buscar(p_dato text) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  -- Of a number that says its country nothing is dropped.
  dato text := case when p_dato ~ '^\s*\+' then privado.telefono_nacional(empresa, p_dato)
    else regexp_replace(upper(p_dato), '[^A-Z0-9]', '', 'g') end;
  es_tarjeta boolean := dato ~ '^(CL|QX)[0-9]{8}$';
  -- Midnight comes to the branches of one restaurant at different times.
  caja uuid := (select s.branch_id from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.status = 'open' order by s.opened_at desc limit 1);
  cliente public.customers;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if not es_tarjeta and (dato !~ '^\+?[0-9]+$' or not privado.es_telefono(empresa, dato)) then
    raise exception 'Escribe un celular a % dígitos o el código de la tarjeta', privado.largo_telefono(empresa);
  end if;
  select * into cliente from public.customers k
  where k.company_id = empresa and k.id = case when es_tarjeta
    then (select m.customer_id from public.club_miembros m
      where m.company_id = empresa and m.codigo = left(dato, 2) || '-' || substr(dato, 3, 4) || '-' || right(dato, 4))
    else privado.cliente_de_telefono(empresa, dato) end;
  if es_tarjeta then
    perform privado.probar_con_tarjeta(cliente.id, coalesce(caja, (privado.sucursales())[1]));
  end if;
  return privado.club_ficha(empresa, cliente.id, privado.hoy(empresa, caja))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato and k.user_id is not null
          and not k.telefono_verificado),
      'nombre', cliente.name,
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

-- Puts a customer's name on orders that the caller has just charged: by phone, new ones included. Null for p_acepta
-- leaves open whether they want promotions.
create or replace function public.caja_ligar_cliente(p_order_ids uuid[], p_phone text, p_name text default null,
  p_acepta boolean default null, p_club boolean default false) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  sin_nombre constant text := 'Cliente';
  empresa uuid := privado.empresa();
  celular text := privado.telefono_nacional(empresa, p_phone);
  -- What was charged together earns together: named one by one, each order would earn again what the charge already did.
  pedidos uuid[] := array(
    select id from unnest(p_order_ids) id
    union
    select o.id from public.orders n
    join public.orders o on o.cash_session_id = n.cash_session_id and o.paid_at = n.paid_at
    where n.id = any (p_order_ids) and n.company_id = empresa);
  nombre text := coalesce(nullif(btrim(p_name), ''), sin_nombre);
  cliente uuid;
  es_nuevo boolean;
  inscrito boolean := false;
  ganado numeric;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if not privado.es_telefono(empresa, celular) then
    raise exception 'El celular debe tener % dígitos', privado.largo_telefono(empresa);
  end if;
  perform from public.orders o where o.id = any (pedidos) and o.company_id = empresa order by o.id for no key update;
  if exists (
    select from unnest(pedidos) pedido
    where not exists (select from public.orders o join public.cash_register_sessions s on s.id = o.cash_session_id
      where o.id = pedido and o.status = 'pagado' and s.user_id = auth.uid() and s.status = 'open'))
  then
    raise exception 'Esa venta no se cobró en tu caja';
  end if;

  perform privado.apartar_telefono(empresa, celular);
  cliente = privado.cliente_de_telefono(empresa, celular);
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, source, acepta_promos)
    values (empresa, nombre, celular, 'caja', p_acepta) returning id into cliente;
  else
    update public.customers k
    set acepta_promos = coalesce(p_acepta, k.acepta_promos),
      name = case when k.name = sin_nombre then nombre else k.name end
    where k.id = cliente;
  end if;
  if exists (select from public.club_movimientos v where v.order_id = any (pedidos) and v.customer_id <> cliente) then
    raise exception 'Esa venta ya cuenta en el Club para otro cliente';
  end if;
  -- The till asks for the number while it charges. Later on, anonymous sales could become somebody's own balance.
  perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'customer_id', cliente),
    format('Puso a nombre de %s (%s) la venta %s, que ya estaba cobrada', (select k.name from public.customers k where k.id = cliente),
      celular, o.order_number))
  from public.orders o
  where o.id = any (pedidos) and o.paid_at < now() - interval '10 minutes' and o.customer_id is distinct from cliente;
  update public.orders o set customer_id = cliente where o.id = any (pedidos);

  if p_club and exists (select from public.club_config c where c.company_id = empresa and c.activo) then
    inscrito = privado.club_agregar(cliente, 'caja');
  end if;
  ganado = privado.club_abonar(pedidos);
  return jsonb_build_object('club_ganado', ganado, 'club_saldo', privado.club_abrir_saldo(cliente, pedidos),
    'club_inscrito', inscrito, 'nuevo', es_nuevo,
    'visitas', (select count(*) from public.orders o where o.customer_id = cliente and o.status = 'pagado'));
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
      when not privado.es_telefono(empresa, cliente.phone) then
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
  pedido.payment_method = case when r.payment_method in ('efectivo', 'transferencia', 'tarjeta') then r.payment_method end;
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
      join public.customers x on x.company_id = empresa and privado.numero_buscado(x.phone) = privado.numero_buscado(k.phone)
        and x.id <> k.id
      join public.orders o on o.customer_id = x.id and o.status <> 'cancelado' and 'Cupón ' || cupon.codigo = any (string_to_array(o.discount_reason, ' + '))
      where k.company_id = empresa and k.user_id = usuario)
      then jsonb_build_object('mensaje', 'Ese cupón ya se usó con tu teléfono')
    when exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and (
        -- What a promotion made cheaper than the coupon would have does not use it up.
        exists (select from public.orders o where o.customer_id = k.id and o.status <> 'cancelado'
          and o.created_at >= coalesce(k.cuenta_desde, k.created_at)
          and (o.source = 'web' and o.discount_amount > o.club_usado and not starts_with(o.discount_reason, 'Cupón ')) is not true)
        -- A payment that was begun ends when he orders in another way.
        or not cotizando and exists (select from public.pagos_web w where w.customer_id = k.id and w.pagado_at is null and w.vence_at > now())))
      then jsonb_build_object('mensaje', 'Ese cupón era para tu primer pedido')
    else to_jsonb(cupon) end;
end $$;

-- The accounts that a number may belong to, whose password is tried then: the one that has proven it first. Null: too many
-- tries from there. Those from everywhere the sign-in counts, which lets an owner in where he has been before.
create or replace function public.telefono_cuentas(p_company uuid, p_telefono text, p_visitante text) returns text[]
language plpgsql security definer set search_path = ''
as $$
declare
  celular text := privado.telefono_nacional(p_company, p_telefono);
begin
  if not privado.contar_de_direccion(concat_ws(' ', 'entrada de', celular), p_visitante, 20, interval '10 minutes') then
    return null;
  end if;
  return array(
    select u.email from public.customers k join auth.users u on u.id = k.user_id
    where privado.numero_buscado(k.phone) = celular and privado.es_telefono(p_company, celular)
      and k.user_id is not null
    group by u.id, u.email
    order by bool_or(k.company_id = p_company and k.telefono_verificado) desc, bool_or(k.company_id = p_company) desc,
      bool_or(k.telefono_verificado) desc, min(k.created_at) limit 3);
end $$;

-- <<<
