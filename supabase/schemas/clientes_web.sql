-- What customers do on the restaurant's site, and what they see of their orders. The edge functions call these: they know
-- whose account it is.

-- ---------------------------------------------------------------------------------------------------------
-- Who

-- Whether nobody opens a customer's account: he has none, or a restaurant has dismissed him, where he worked with it. His next
-- account gets what he has here by his number.
create function privado.sin_cuenta(cliente public.customers) returns boolean language sql stable set search_path = ''
as $$
  select cliente.user_id is null
    or exists (select from auth.users a where a.id = cliente.user_id and a.email = privado.sin_correo(a.id))
$$;

-- Whether a customer of the book, who has no account, has been seen of late. Numbers are given out again: what somebody left
-- before that, with the address where he lives, is not for whoever has his number today.
create function privado.visto_hace_poco(cliente public.customers) returns boolean language sql stable set search_path = ''
as $$
  select greatest(cliente.created_at,
    (select max(o.created_at) from public.orders o where o.customer_id = cliente.id),
    (select max(v.created_at) from public.club_movimientos v where v.customer_id = cliente.id and v.tipo <> 'vence'))
    > now() - interval '90 days'
$$;

-- Gives a customer the number that he has proven to have, with all that the restaurant has known under it of late: the
-- purchases and the balance of the till, and what he ordered as a guest. Whoever knows him gives him the rest as well.
create function privado.reunir_por_telefono(cliente uuid, empresa uuid, celular text, conocido boolean default false) returns void language plpgsql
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
      where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k)
        and (conocido or privado.visto_hace_poco(k))
      union all
      select o.id from public.orders o
      where o.company_id = empresa and o.created_at > now() - interval '90 days' and o.source = 'web'
        and o.customer_id is null and privado.numero_buscado(o.customer_phone) = celular)
    order by x.id for no key update) o);
  perform privado.apartar_telefono(empresa, celular);
  anteriores = array(select k.id from public.customers k
    where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k) and k.id <> cliente
      and (conocido or privado.visto_hace_poco(k))
    order by k.created_at, k.id for update);
  perform from public.club_miembros m where m.customer_id = any (anteriores || cliente) order by m.customer_id for update;

  -- Numbers are given out again: whoever had this one before has to prove it anew.
  update public.customers k set telefono_verificado = false
  where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.telefono_verificado and k.id <> cliente;
  update public.customers k
  set phone = celular, cumple = coalesce(k.cumple, v.cumple),
    notes = privado.recortar(concat_ws(' · ', k.notes, v.notas)), created_at = least(k.created_at, v.desde),
    -- Whoever wanted no promotions at the till goes on getting none, unless he has said otherwise as he signed up just now.
    acepta_promos = case when v.se_nego and k.cuenta_desde is distinct from now() then false else k.acepta_promos end
  from (select max(x.cumple) as cumple, string_agg(x.notes, ' · ') as notas, min(x.created_at) as desde,
      bool_or(not x.acepta_promos) as se_nego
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
create function privado.cliente_del_sitio(empresa uuid, usuario uuid) returns public.customers language plpgsql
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
    -- Whoever works elsewhere orders here like everybody.
    when exists (select from public.user_roles r where r.user_id = usuario and r.company_id = empresa)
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
      and t.usado_at is null
      and cuenta.created_at between t.created_at and t.vence_at)
  then
    perform privado.reunir_por_telefono(k.id, empresa, cuenta.celular)
    from public.customers k where k.company_id = empresa and k.user_id = usuario;
  end if;
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  return cliente;
end $$;

-- All that the site's pages know of a customer.
create function public.cliente_ficha(p_company uuid, p_usuario uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  club jsonb := privado.club_ficha(p_company, cliente.id, privado.hoy(p_company));
  -- What a card payment holds that he has begun is his until he pays: the next order ends it first.
  apartado numeric := (select sum(w.saldo) from public.pagos_web w
    where w.customer_id = cliente.id and w.pagado_at is null and w.vence_at > now());
begin
  if apartado > 0 then
    club = club || jsonb_build_object('saldo', (club ->> 'saldo')::numeric + apartado, 'puede_usar', (club ->> 'activo')::boolean
      and (club ->> 'saldo')::numeric + apartado >= (club ->> 'minimo_uso')::numeric);
  end if;
  return jsonb_build_object(
    'customer', jsonb_build_object('id', cliente.id, 'name', cliente.name, 'email', cliente.email,
      'phone', nullif(cliente.phone, ''), 'telefono_verificado', cliente.telefono_verificado,
      'puede_verificar', privado.verifica_telefonos(p_company), 'preferred_payment', cliente.preferred_payment,
      'acepta_promos', cliente.acepta_promos),
    'points', club -> 'saldo',
    'club', club,
    'addresses', (
      select coalesce(jsonb_agg(to_jsonb(a) - '{company_id,customer_id}'::text[] order by a.is_default desc, a.address, a.id),
        '[]')
      from public.customer_addresses a where a.customer_id = cliente.id));
end $$;

-- What somebody says of promotions counts for all records of the book that are his: those with his address, and those without
-- any under the number that he has proven. One refusal would else keep from him what he wants again, or another record bring
-- him what he refused.
create function privado.fijar_promos(cliente public.customers, acepta boolean) returns void language sql
set search_path = ''
as $$
  update public.customers k set acepta_promos = acepta
  where k.company_id = cliente.company_id and k.acepta_promos is distinct from acepta and (k.id = cliente.id
    or (not acepta or not k.acepta_promos) and (privado.mismo_correo(k.email) = nullif(privado.mismo_correo(cliente.email), '')
      or cliente.telefono_verificado and coalesce(k.email, '') = ''
        and privado.numero_buscado(k.phone) = privado.numero_buscado(cliente.phone)))
$$;

-- Changes what customers decide themselves; what is not named stays.
create function public.cliente_cambiar(p_company uuid, p_usuario uuid, p_cambios jsonb) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if p_cambios ? 'preferred_payment'
    and (p_cambios ->> 'preferred_payment' in ('efectivo', 'transferencia', 'tarjeta')) is not true
  then
    raise exception 'Elige una forma de pago';
  end if;
  update public.customers k set preferred_payment = p_cambios ->> 'preferred_payment'
  where k.id = cliente.id and p_cambios ? 'preferred_payment';
  if p_cambios ->> 'acepta_promos' is not null then
    perform privado.fijar_promos(cliente, (p_cambios ->> 'acepta_promos')::boolean);
  end if;
end $$;

-- Adds an address, changes the one named, or without p_direccion deletes it.
create function public.cliente_direccion(p_company uuid, p_usuario uuid, p_id uuid, p_direccion jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  nueva public.customer_addresses := jsonb_populate_record(null::public.customer_addresses,
    p_direccion - '{id,company_id,customer_id}'::text[]);
  cambiada uuid := p_id;
begin
  if p_direccion is null then
    delete from public.customer_addresses a where a.id = p_id and a.customer_id = cliente.id;
    return '{}';
  end if;
  nueva.address = privado.recortar(nueva.address);
  if nueva.address is null then
    raise exception 'Escribe la dirección';
  end if;
  perform from public.customers k where k.id = cliente.id for no key update;
  if p_id is null then
    -- The checkout saves the address of an order that may be sent twice.
    cambiada = (select a.id from public.customer_addresses a
      where a.customer_id = cliente.id and a.address = nueva.address
        and coalesce(a.notes, '') = coalesce(privado.recortar(nueva.notes), '') limit 1);
    if 50 <= (select count(*) from public.customer_addresses a where a.customer_id = cliente.id) then
      raise exception 'Ya tienes muchas direcciones guardadas: elimina alguna';
    end if;
  end if;
  if cambiada is null then
    insert into public.customer_addresses (company_id, customer_id, address) values (p_company, cliente.id, nueva.address)
    returning id into cambiada;
  end if;
  -- Added once more, an address keeps its pin, its streets and being the usual one: the checkout knows none of them.
  update public.customer_addresses a
  set address = nueva.address, notes = privado.recortar(nueva.notes),
    cross_streets = coalesce(privado.recortar(nueva.cross_streets), case when p_id is null then a.cross_streets end),
    is_default = coalesce(nueva.is_default, false) or p_id is null and a.is_default,
    latitude = coalesce(nueva.latitude, case when p_id is null then a.latitude end),
    longitude = coalesce(nueva.longitude, case when p_id is null then a.longitude end)
  where a.id = cambiada and a.customer_id = cliente.id;
  if not found then
    raise exception 'Esa dirección ya no existe';
  end if;
  return jsonb_build_object('id', cambiada);
end $$;

-- Notes where somebody would have ordered if it were brought there.
create function public.cliente_fuera_de_zona(p_company uuid, p_usuario uuid, p_lat double precision,
  p_lng double precision, p_direccion text, p_total numeric) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if privado.contar_intento('fuera de zona ' || cliente.id, 50, interval '1 day')
    -- Once for the order that he wanted, however often the browser tells of it.
    and not exists (select from public.coverage_misses f where f.customer_id = cliente.id and f.lat = p_lat and f.lng = p_lng
      and f.created_at > now() - interval '1 minute')
  then
    insert into public.coverage_misses (company_id, customer_id, lat, lng, address, total)
    values (p_company, cliente.id, p_lat, p_lng, privado.recortar(p_direccion), greatest(p_total, 0));
  end if;
end $$;

-- No more promotions for somebody who followed the link in one, under none of the names by which the address stands in
-- the book. Gives the name to take leave with.
create function public.cliente_baja(p_company uuid, p_customer uuid) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := (
    select k from public.customers k where k.id = p_customer and k.company_id = p_company);
begin
  perform privado.fijar_promos(cliente, false);
  return cliente.name;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- The club

create function public.cliente_club_unirme(p_company uuid, p_usuario uuid, p_cumple date) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if not exists (select from public.club_config c where c.company_id = p_company and c.activo) then
    raise exception 'El Club todavía no está abierto';
  end if;
  perform privado.club_agregar(cliente.id, 'web');
  if p_cumple is not null and cliente.cumple is null then
    perform public.cliente_club_cumple(p_company, p_usuario, p_cumple);
  end if;
end $$;

-- A birthday is told once: it is worth double cashback for a week.
create function public.cliente_club_cumple(p_company uuid, p_usuario uuid, p_cumple date) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  -- Somewhere the day has begun already.
  if (p_cumple between date '1900-01-01' and (now() at time zone 'Etc/GMT-14')::date) is not true then
    raise exception 'Revisa la fecha de tu cumpleaños';
  end if;
  update public.customers k set cumple = p_cumple where k.id = cliente.id and k.cumple is null;
  if not found and cliente.cumple is distinct from p_cumple then
    raise exception 'Tu cumpleaños ya está guardado y no se puede cambiar';
  end if;
end $$;

-- The code with which the till may use the balance.
create function public.cliente_club_codigo(p_company uuid, p_usuario uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  case
    when not exists (select from public.club_miembros m join public.club_config c using (company_id)
      where m.customer_id = cliente.id and c.activo) then raise exception 'Todavía no eres miembro del Club';
    when not privado.contar_intento('codigo del club ' || cliente.id, 20, interval '10 minutes') then
      raise exception 'Pediste muchos códigos: espera unos minutos';
    else null;
  end case;
  return jsonb_build_object('codigo', privado.club_nuevo_codigo(cliente.id), 'vence_en_min', 10);
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Orders

-- Whether an order under a customer's name is surely the account's: it was placed there, the till has read its card, or the
-- number has been proven. What people order by phone is found by a number that anybody may type when signing up.
create function privado.es_de_su_cuenta(o public.orders, cliente public.customers) returns boolean language sql immutable
set search_path = ''
as $$
  select cliente.telefono_verificado or o.de_su_cuenta or o.source = 'web' and not starts_with(coalesce(o.solicitud_key, ''), 'pedido-api-')
$$;

-- How far an order is for whoever waits for it; 'pagado' says that he has it. That somebody paid does not: many counters
-- charge first, and drivers bring the money hours later. A delivery ends with its driver's word. What is picked up is handed
-- over by the till, which is seen from its being charged when it was ready; the same is believed of kitchens that never say
-- what is ready. Nobody waits for hours, whatever was forgotten to be said.
create function privado.estado_para_cliente(o public.orders) returns text language plpgsql stable set search_path = ''
as $$
declare
  listo timestamptz;
begin
  if o.status <> 'cancelado' and exists (select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered') then
    return 'pagado';
  elsif o.status <> 'pagado' or o.order_type = 'dine_in' or greatest(o.paid_at, o.promised_at) < now() - interval '3 hours' then
    return o.status;
  end if;
  listo = privado.listo_en(o.id);
  return case
    when o.order_type = 'pickup' and (listo <= o.paid_at or listo is null and not privado.cocina_termina(o.branch_id)) then 'pagado'
    when listo is null then 'preparando'
    else 'preparado' end;
end $$;

-- What somebody still has to pay when he gets his food: the driver asks for as much (cobroEnPuerta). Cash may be booked as
-- the driver leaves, and be still at the door.
create function privado.por_pagar(o public.orders) returns numeric language sql stable set search_path = ''
as $$
  select case when o.paid_online or o.status = 'cancelado' then 0
    when o.status <> 'pagado' then greatest(o.total - o.discount_amount, 0)
    when o.order_type <> 'delivery' or exists (
      select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered') then 0
    else least(o.total - o.discount_amount, (
      select coalesce(sum(p.monto), 0) from public.order_payments p where p.order_id = o.id and p.metodo = 'efectivo')) end
$$;

-- What the phones of whoever ordered are told when the food is ready, once. Null: it is not, or nobody would hear of it.
create function public.aviso_de_listo(p_order uuid) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  pedido public.orders;
  telefonos jsonb;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.status <> 'cancelado' and o.order_type <> 'dine_in' and privado.estado_para_cliente(o) = 'preparado'
    -- Cooks mark it when they find the time: its driver may be at the door by then.
    and not privado.ya_salio(o.id);
  telefonos = (select jsonb_agg(t.token) from (
    select d.token from public.customers k
    join public.device_tokens d on d.customer_id = k.id and d.company_id = k.company_id and d.enabled
    where k.id = pedido.customer_id and privado.es_de_su_cuenta(pedido, k) order by d.created_at desc limit 5) t);
  if telefonos is null or not privado.contar_intento('aviso de listo ' || p_order, 1, interval '1 day') then
    return null;
  end if;
  return jsonb_build_object('titulo', 'Tu pedido está listo', 'texto', case pedido.order_type
      when 'delivery' then 'Sale hacia ti en cuanto lo tome el repartidor.'
      else 'Pasa por él a ' || (select b.name from public.branches b where b.id = pedido.branch_id) end,
    'ruta', '/pedido/' || p_order, 'clave', 'listo-' || p_order, 'tokens', telefonos);
end $$;

create function privado.pedido_para_cliente(o public.orders) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('id', o.id, 'order_number', o.order_number, 'status', privado.estado_para_cliente(o), 'order_type', o.order_type,
    'created_at', o.created_at, 'promised_at', o.promised_at, 'total', o.total, 'discount_amount', o.discount_amount,
    'club_usado', o.club_usado, 'delivery_fee', o.delivery_fee, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'por_confirmar', privado.por_confirmar(o), 'customer_address', o.customer_address,
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', i.product_id, 'product_name', i.product_name,
        'quantity', i.quantity, 'unit_price', i.unit_price, 'subtotal', i.subtotal, 'notes', i.notes) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
$$;

create function public.cliente_pedidos(p_company uuid, p_usuario uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  return (
    select coalesce(jsonb_agg(privado.pedido_para_cliente(o) order by o.created_at desc, o.id), '[]') from (
      select * from public.orders x where x.customer_id = cliente.id and privado.es_de_su_cuenta(x, cliente)
      order by x.created_at desc, x.id limit 50) o);
end $$;

-- Where an order is made, for whoever waits for it.
create function privado.donde_se_hace(o public.orders) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address),
    'timezone', privado.zona(b.company_id, b.id))
  from public.branches b where b.id = o.branch_id
$$;

-- One of the customer's own orders, with who brings it. Another one's does not exist.
create function public.cliente_pedido(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.customer_id = cliente.id and privado.es_de_su_cuenta(o, cliente);
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  return jsonb_build_object('order', privado.pedido_para_cliente(pedido) || jsonb_build_object(
    'por_pagar', privado.por_pagar(pedido), 'branch', privado.donde_se_hace(pedido)), 'delivery', (
    select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
    from public.delivery_assignments a where a.order_id = pedido.id));
end $$;

-- What the page of a guest's order shows to whoever has its link.
create function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce((
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'por_pagar', privado.por_pagar(o),
    'devuelto', privado.devuelto_de(o.id), 'por_confirmar', privado.por_confirmar(o),
    'branch', privado.donde_se_hace(o),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
  ), privado.pedido_eliminado(p_company, p_token))
$$;

-- Where a delivery is, for whoever has its link. The driver's place is told on the way there and not after: an old link would
-- follow him home, also where he forgot to say that he has arrived. The address is told for a day, because drivers know the
-- links of all that they ever delivered.
create function public.entrega_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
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
