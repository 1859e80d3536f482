-- Orders from the site, and the card payments that come before some of them. Edge functions call these: they know who asks,
-- and speak with the card service.
--
-- Locks are taken in this order: the payment, the request's key, the customer, the member, the branch's numbers.

-- What the site sends names the same request each time, except for what the browser adds by itself. How it is paid does not
-- make it another meal.
create function privado.huella_de_solicitud(solicitud jsonb, usuario uuid) returns text language sql immutable
set search_path = ''
as $$
  select md5(concat_ws(' ', usuario, solicitud - '{solicitud_key,origin,fbp,fbc,payment_method,total_mostrado}'::text[]))
$$;

-- As much of a balance as may pay this amount. It is locked until the order is stored.
create function privado.saldo_para(cliente uuid, monto numeric) returns numeric language plpgsql set search_path = ''
as $$
declare
  saldo numeric := privado.club_abrir_saldo(cliente, '{}');
begin
  return coalesce((
    select least(saldo, monto) from public.club_miembros m join public.club_config c using (company_id)
    where m.customer_id = cliente and c.activo and saldo > 0 and saldo >= c.minimo_uso), 0);
end $$;

-- Refuses what costs more than the page has shown: a promotion may have ended while somebody stood on the last step. The page
-- asks him, and sends the new total. Nobody is asked whether he wants to pay less.
create function privado.exigir_total(empresa uuid, solicitud jsonb, total numeric) returns void language plpgsql
set search_path = ''
as $$
begin
  if total > (solicitud ->> 'total_mostrado')::numeric then
    raise exception 'El total cambió: ahora son %', privado.con_moneda(empresa, total)
      using hint = 'total_cambiado', detail = total::text;
  end if;
end $$;

-- What a guest wrote, without the line ends by which a few letters would print metres of paper.
create function privado.en_un_renglon(escrito text) returns text language sql immutable set search_path = ''
as $$ select nullif(btrim(regexp_replace(escrito, '\s+', ' ', 'g')), '') $$;

-- Checks and prices what the site asks for, as it would be stored now. Nothing that the page has checked is taken for
-- granted. Without an account the order is a guest's, by name and number. Where the caller knows who orders, it names no
-- visitor: an assistant that takes a restaurant's calls orders for everybody.
create function privado.preparar_pedido_web(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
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
    and not (privado.contar_de_direccion('pedidos web ' || empresa, visitante, 100, interval '1 hour')
      and privado.contar_de_direccion('pedidos web', visitante, 1000, interval '1 hour'))
  then
    raise exception 'Demasiados pedidos seguidos. Espera un rato o llama al restaurante.';
  end if;
  select * into r from jsonb_to_record(solicitud) r (branch text, order_type text, address text, lat float8, lng float8,
    lugar_aproximado boolean, notes text, items jsonb, cupon text, usar_saldo boolean, guest jsonb, payment_method text);
  if usuario is null then
    cliente.name = privado.recortar(privado.en_un_renglon(r.guest ->> 'name'), 80);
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
    pedido.customer_address = privado.recortar(privado.en_un_renglon(r.address), 500);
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

  -- The kitchen prints all of it, and anybody may write it. The site's fields hold no more: `letrasParaNota`.
  if exists (select from (select r.notes union all select i ->> 'notes' from jsonb_array_elements(r.items) i) n (nota)
    having max(length(nota)) > 1000 or sum(length(nota)) > 1000 + 100 * jsonb_array_length(r.items))
  then
    raise exception 'Tus notas para la cocina son muy largas. Acórtalas un poco.';
  end if;
  lineas = privado.preciar_de_fuera(empresa, pedido.branch_id, (
    select jsonb_agg(i || jsonb_build_object('notes', privado.en_un_renglon(i ->> 'notes')) order by n)
    from jsonb_array_elements(r.items) with ordinality x (i, n)));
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
  pedido.notes = privado.en_un_renglon(r.notes);
  pedido.customer_id = cliente.id;
  pedido.customer_name = cliente.name;
  pedido.customer_phone = cliente.phone;
  pedido.payment_method = case when r.payment_method in ('efectivo', 'transferencia', 'tarjeta') then r.payment_method end;
end $$;

-- Prepares an order from the site, or gives the refusal. An exception would take back the count of coupons that were missed,
-- and a script find every one by orders that cost more than it says.
create function privado.preparar_o_rechazar(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[], out rechazo jsonb) language plpgsql set search_path = ''
as $$
declare
  nuevo record;
  mensaje text;
  pista text;
  detalle text;
begin
  select * into nuevo from privado.preparar_pedido_web(empresa, solicitud, usuario, visitante);
  pedido = nuevo.pedido;
  lineas = nuevo.lineas;
exception when raise_exception then
  -- Nobody guesses who names no coupon, or orders for everybody; his caller waits for an exception.
  if visitante is null or privado.recortar(solicitud ->> 'cupon') is null then
    raise;
  end if;
  get stacked diagnostics mensaje = message_text, pista = pg_exception_hint, detalle = pg_exception_detail;
  perform privado.revisar_cupon(empresa, solicitud ->> 'cupon', usuario, visitante);
  rechazo = privado.rechazar(mensaje, nullif(pista, ''), nullif(detalle, ''));
end $$;

-- The request's key, which the page makes: without one, an answer that got lost would be a second meal. Keys of other
-- systems begin with `pedido-api-` and can be guessed: a visitor who used one up would keep that system's order out.
create function privado.llave_de_solicitud(solicitud jsonb, visitante text) returns text language plpgsql immutable
set search_path = ''
as $$
begin
  if (solicitud ->> 'solicitud_key' ~ '^pedido-[0-9a-z-]{16,60}$') is not true
    or visitante is not null and starts_with(solicitud ->> 'solicitud_key', 'pedido-api-')
  then
    raise exception 'El pedido llegó sin su número: recarga la página';
  end if;
  return solicitud ->> 'solicitud_key';
end $$;

-- The restaurant's own people try their site with orders that the kitchen knows as such: `de` is the account that says so.
create function privado.notas_de_prueba(empresa uuid, notas text, de uuid) returns text language sql stable set search_path = ''
as $$
  select case when exists (select from public.user_roles u where u.user_id = de and u.company_id = empresa)
    then left(concat_ws(' · ', 'PEDIDO DE PRUEBA', notas), 2000) else notas end
$$;

-- What whoever sends an order again should know of the one that is there: hours later somebody may want a second meal, and
-- must not take the first one for it.
create function privado.aviso_de_repetido(pedido public.orders) returns text language sql stable set search_path = ''
as $$
  select format('Este pedido ya había llegado a las %s%s',
    to_char(pedido.created_at at time zone privado.zona(pedido.company_id, pedido.branch_id), 'HH24:MI'),
    case pedido.status when 'cancelado' then ' y se canceló. Si lo quieres otra vez, confírmalo de nuevo.'
      when 'pagado' then '. Si quieres otro, confírmalo de nuevo.'
      else ': no se hizo otro.' end)
  where pedido.status in ('pagado', 'cancelado') or pedido.created_at < now() - interval '10 minutes'
$$;

-- Ends the payments of a customer whose page did not open: nobody can pay there, and they would hold his balance and his welcome
-- coupon. Those with a page are ended by the card service first (`pagos_por_soltar`).
create function privado.soltar_sin_pagina(empresa uuid, usuario uuid) returns void language sql set search_path = ''
as $$
  -- Long ago: a page that is noted at this very moment must not count.
  update public.pagos_web w set vence_at = w.created_at
  where w.pagado_at is null and w.vence_at > now() and w.sesion_pago is null
    and w.customer_id = (select k.id from public.customers k where k.company_id = empresa and k.user_id = usuario)
$$;

-- An order that is paid at the branch or at the door.
create function public.pedir_en_linea(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
  p_prueba_de uuid default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.llave_de_solicitud(p_solicitud, p_visitante);
  huella text := privado.huella_de_solicitud(p_solicitud, p_usuario);
  pedido public.orders := privado.pedido_anterior(p_company, llave, huella);
  nuevo record;
  aviso text := privado.aviso_de_repetido(pedido);
begin
  if pedido.id is null then
    perform privado.soltar_sin_pagina(p_company, p_usuario);
    select * into nuevo from privado.preparar_o_rechazar(p_company, p_solicitud, p_usuario, p_visitante);
    if nuevo.rechazo is not null then
      return nuevo.rechazo;
    end if;
    pedido = nuevo.pedido;
    pedido.solicitud_key = llave;
    pedido.solicitud_huella = huella;
    pedido.notes = privado.notas_de_prueba(p_company, pedido.notes, p_prueba_de);
    pedido = privado.guardar_de_fuera(pedido, nuevo.lineas);
  end if;
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token,
    'total_a_pagar', pedido.total - pedido.discount_amount,
    'aviso', aviso, 'terminado', pedido.status in ('pagado', 'cancelado'),
    'prueba', p_prueba_de is not null and coalesce(starts_with(pedido.notes, 'PEDIDO DE PRUEBA'), false));
end $$;

-- Whether the order that was sent under this key has arrived: the page may not have heard the answer. Only that page knows the key.
-- One that is being made at this moment is waited for.
create function public.pedido_que_llego(p_company uuid, p_llave text) returns jsonb language plpgsql security definer
set search_path = ''
as $$
declare
  pedido public.orders := privado.pedido_anterior(p_company,
    privado.llave_de_solicitud(jsonb_build_object('solicitud_key', p_llave), 'sitio'), null);
begin
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token);
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Paid by card

-- Begins a payment: what the card service is to collect, and under which reference. Begun again with the same request it is
-- the same payment, and with its session, if it has one already, the same page of the card service.
create function public.iniciar_pago_web(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
  p_prueba_de uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.llave_de_solicitud(p_solicitud, p_visitante);
  huella text := privado.huella_de_solicitud(p_solicitud, p_usuario);
  pedido public.orders := privado.pedido_anterior(p_company, llave, huella);
  pago public.pagos_web;
  nuevo record;
begin
  select * into pago from public.pagos_web w
  where w.company_id = p_company and w.solicitud_key = llave and (w.pagado_at is not null or w.vence_at > now())
  order by w.pagado_at nulls last limit 1;
  if pedido.id is not null and pago.pagado_at is null then
    raise exception 'Tu pedido ya llegó a %: se paga al recibirlo.',
        (select b.name from public.branches b where b.id = pedido.branch_id)
      using hint = 'ya_levantado';
  end if;
  if pago.solicitud_huella <> huella and pago.pagado_at is null then
    -- Changed before it was paid: `pagos_por_soltar` has named the session, which has ended. One that may still take money
    -- keeps what it holds, or the same balance and coupon would pay for two meals.
    update public.pagos_web w set vence_at = now() where w.p = pago.p and w.sesion_pago is null;
    if not found then
      raise exception 'Tu pago anterior sigue abierto. Espera un momento y vuelve a intentarlo.';
    end if;
    pago = null;
  end if;
  if pago.p is null then
    perform privado.soltar_sin_pagina(p_company, p_usuario);
    select * into nuevo from privado.preparar_o_rechazar(p_company, p_solicitud, p_usuario, p_visitante);
    if nuevo.rechazo is not null then
      return nuevo.rechazo;
    end if;
    pedido = nuevo.pedido;
    if pedido.total = pedido.discount_amount then
      raise exception 'No queda nada por pagar con tarjeta: elige otra forma de pago';
    end if;
    pedido.notes = privado.notas_de_prueba(p_company, pedido.notes, p_prueba_de);
    delete from public.pagos_web where p in (
      select w.p from public.pagos_web w where w.pagado_at is null and w.created_at < now() - interval '90 days'
      order by w.created_at limit 3 for update skip locked);
    insert into public.pagos_web (company_id, customer_id, solicitud_key, solicitud_huella, solicitud, monto, saldo)
    values (p_company, pedido.customer_id, llave, huella,
      jsonb_build_object('pedido', jsonb_strip_nulls(to_jsonb(pedido)), 'lineas', to_jsonb(nuevo.lineas)),
      pedido.total - pedido.discount_amount, pedido.club_usado)
    returning * into pago;
  elsif pago.pagado_at is null then
    perform privado.exigir_total(p_company, p_solicitud, pago.monto);
  end if;
  if pago.pagado_at is null and pago.sesion_pago is null then
    -- The first try did not reach the card service, which opens no session that ends within half an hour: by its own clock.
    update public.pagos_web w set vence_at = now() + interval '35 minutes' where w.p = pago.p returning * into pago;
  end if;
  return jsonb_build_object('p', pago.p, 'monto', pago.monto, 'vence_at', pago.vence_at, 'sesion_pago', pago.sesion_pago,
    'pagado', pago.pagado_at is not null,
    'restaurante', (select e.name from public.companies e where e.id = p_company),
    'moneda', (select e.currency from public.companies e where e.id = p_company));
end $$;

-- Notes the card service's session of a payment, and gives the one that counts: of two that were opened at once nobody is
-- sent to the second. The session has to end when the payment does. Null: the order was changed while the session was
-- opened, and nobody may be sent there. `p_funciones` is where the edge functions answer.
create function public.anotar_sesion_de_pago(p_p text, p_sesion text, p_funciones text default null) returns text
language sql set search_path = ''
as $$
  update public.pagos_web w set sesion_pago = coalesce(w.sesion_pago, p_sesion), funciones = p_funciones
  where w.p = p_p and (w.vence_at > now() or w.pagado_at is not null) returning w.sesion_pago
$$;

-- Gives back the balance that a payment holds, once the card service has ended its session: there is nothing more to ask
-- about it.
create function public.soltar_pago_web(p_company uuid, p_sesion text) returns void language sql set search_path = ''
as $$
  update public.pagos_web w set vence_at = least(w.vence_at, now()), revisado_at = 'infinity'
  where w.company_id = p_company and w.sesion_pago = p_sesion and w.pagado_at is null
$$;

-- Tells the managers of a payment, once of each kind unless `operacion` tells one from the next.
create function privado.avisar_de_pago(sucursal uuid, tipo text, sesion text, datos jsonb, mensaje text,
  operacion uuid default null) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error)
  values (sucursal, coalesce(operacion, md5(tipo || ' ' || sesion)::uuid), tipo,
    datos || jsonb_build_object('sesion_pago', sesion), mensaje)
  on conflict (branch_id, op_id) do nothing
$$;

-- Money that goes back to the card, each time one row. The managers have it among their notes until it has gone. Within the
-- first hour they mark the note as seen; later, as it asks them to, they have given the money back themselves.
create view privado.devoluciones as
  select c.id, w.p, w.company_id, w.order_id, w.sesion_pago, (c.payload ->> 'monto')::numeric as monto, c.created_at,
    c.devolucion, coalesce(c.devolucion = 'en_camino', (c.resuelto_at > c.created_at + interval '1 hour') is not true) as pendiente
  from public.pagos_web w
  -- A device's notes carry the name of who sent them.
  join public.conflictos_sync c on c.payload ->> 'sesion_pago' = w.sesion_pago and c.user_id is null
  where c.tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas');
grant select on privado.devoluciones to service_role;

-- Gives back to the card what was paid for an order above what it costs now.
create function privado.devolver_lo_que_sobra(pedido uuid, cuesta numeric, tipo text, motivo text) returns void
language sql set search_path = ''
as $$
  select privado.avisar_de_pago(o.branch_id, tipo, w.sesion_pago, jsonb_build_object('order_id', o.id, 'monto', s.sobra,
      'order_number', o.order_number, 'public_token', o.public_token),
    format('%s del pedido %s, pagado en línea: %s regresan solos a la tarjeta. Si este aviso sigue aquí en una hora, devuélvelos tú',
      motivo, o.order_number, privado.con_moneda(o.company_id, s.sobra)), gen_random_uuid())
  from public.orders o join public.pagos_web w on w.order_id = o.id
  cross join lateral (
    select w.monto - cuesta - coalesce(sum(d.monto), 0) as sobra
    from privado.devoluciones d where d.sesion_pago = w.sesion_pago) s
  where o.id = pedido and w.pagado_at is not null and s.sobra > 0
$$;

-- What has gone or goes back to the card of an order; null when nothing does.
create function privado.devuelto_de(pedido uuid) returns numeric language sql stable set search_path = ''
as $$
  select sum(d.monto) from privado.devoluciones d where d.order_id = pedido and d.devolucion is distinct from 'fallida'
$$;

-- What a guest's link shows of an order that was deleted: his money is on its way, and he must not wait for his meal.
create function privado.pedido_eliminado(empresa uuid, token text) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('order_number', c.payload -> 'order_number', 'status', 'cancelado',
    'order_type', w.solicitud -> 'pedido' -> 'order_type', 'customer_name', w.solicitud -> 'pedido' -> 'customer_name',
    'total', 0, 'paid_online', true, 'items', '[]'::jsonb,
    'devuelto', (select sum(d.monto) from privado.devoluciones d
      where d.sesion_pago = w.sesion_pago and d.devolucion is distinct from 'fallida'))
  from public.conflictos_sync c join public.pagos_web w on w.sesion_pago = c.payload ->> 'sesion_pago'
  where c.payload ->> 'public_token' = token and c.user_id is null and w.order_id is null
    and w.company_id = coalesce(empresa, w.company_id)
  limit 1
$$;

-- What still has to go back of a session, and how much of it has gone back altogether once that is done.
create function public.devoluciones_de_pago(p_company uuid, p_sesion text)
returns table (id uuid, monto numeric, con_esta numeric) language sql stable security definer set search_path = ''
as $$
  select t.id, t.monto, t.con_esta from (
    select d.*, sum(d.monto) over (order by d.pendiente, d.created_at, d.id) as con_esta from privado.devoluciones d
    where d.company_id = p_company and d.sesion_pago = p_sesion) t
  where t.pendiente order by t.con_esta
$$;

-- Notes what has become of it. A bank may take days, and refuse in the end what it had taken: the managers then have their
-- note again.
create function public.anotar_devolucion(p_company uuid, p_id uuid, p_estado text default 'hecha') returns void language sql
security definer set search_path = ''
as $$
  update public.conflictos_sync c set devolucion = p_estado,
    resuelto_at = case p_estado when 'hecha' then coalesce(c.resuelto_at, now()) when 'en_camino' then c.resuelto_at end,
    resuelto_por = case when p_estado <> 'fallida' then c.resuelto_por end,
    nota = case p_estado when 'hecha' then 'Se devolvió a la tarjeta' when 'en_camino' then c.nota end,
    error = regexp_replace(c.error, '(regresan solos|van de regreso|no regresaron).*$', case p_estado
      when 'en_camino' then 'van de regreso a la tarjeta. El banco puede tardar unos días: no los devuelvas tú'
      when 'fallida' then 'no regresaron a la tarjeta, porque el banco los rechazó: devuélvelos tú de otra forma' else '\&' end)
  where c.devolucion is distinct from p_estado and c.devolucion is distinct from 'fallida'
    and c.id in (select d.id from privado.devoluciones d where d.id = p_id and d.company_id = p_company)
$$;

-- Tells the managers of a payment that nobody can be asked about any more, once its page has ended: the restaurant has left
-- the account with which it was opened.
create function public.pago_sin_respuesta(p_company uuid, p_sesion text) returns void language sql security definer
set search_path = ''
as $$
  select privado.avisar_de_pago(s.id, 'pago_sin_respuesta', p_sesion, jsonb_build_object('monto', w.monto),
    format('No pudimos saber si %s (%s) pagó %s en línea a eso de las %s: la cuenta de tarjetas de entonces ya no contesta. Búscalo en ella y llámale',
      coalesce(w.solicitud -> 'pedido' ->> 'customer_name', 'alguien'),
      coalesce(w.solicitud -> 'pedido' ->> 'customer_phone', 'sin teléfono'), privado.con_moneda(p_company, w.monto),
      to_char(w.created_at at time zone privado.zona(p_company, s.id), 'HH24:MI')))
  from public.pagos_web w join public.branches s on s.id = (w.solicitud -> 'pedido' ->> 'branch_id')::uuid
  where w.company_id = p_company and w.sesion_pago = p_sesion and w.pagado_at is null and w.vence_at < now()
$$;

-- The accounts with the card service in which a restaurant's payments may have been opened: today's first.
create function public.cuentas_de_tarjetas(p_company uuid) returns table (config jsonb, llaves jsonb)
language sql stable security definer set search_path = ''
as $$
  select i.config, privado.llaves_de(p_company, 'stripe') from public.company_integrations i
  where i.company_id = p_company and i.provider = 'stripe'
  union all
  (select a.config, a.llaves from privado.cuentas_anteriores a where a.company_id = p_company order by a.hasta desc)
$$;

-- The restaurants that have or had this account, by which the platform collects for them.
create function public.empresas_de_cuenta(p_cuenta text) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select i.company_id from public.company_integrations i where i.provider = 'stripe' and i.config ->> 'account_id' = p_cuenta
  union
  select a.company_id from privado.cuentas_anteriores a where a.config ->> 'account_id' = p_cuenta
$$;

-- Money goes back to a card for a month after the payment. Then nothing is left to ask of an account that was given up.
create function privado.olvidar_cuentas() returns void language sql set search_path = ''
as $$ delete from privado.cuentas_anteriores a where a.hasta < now() - interval '30 days' $$;

-- The order of a payment, as it was priced.
create function privado.pedido_de_pago(pago public.pagos_web) returns public.orders language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
  abierta boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended('solicitud ' || pago.company_id || ' ' || pago.solicitud_key, 0));
  -- Locked: a till may be charging it at this moment.
  select * into pedido from public.orders o
  where o.company_id = pago.company_id and o.solicitud_key = pago.solicitud_key for no key update;
  if found and not pedido.paid_online and pedido.status in ('pendiente', 'preparando', 'preparado')
    and pedido.total - pedido.discount_amount = pago.monto
  then
    -- Sent from one tab to be paid when it is handed over, and paid by card in another.
    update public.orders o set paid_online = true, payment_method = null where o.id = pedido.id returning * into pedido;
    return pedido;
  elsif found then
    -- Somebody believed that the first payment had failed. It is one meal, and the second payment has to go back.
    perform privado.avisar_de_pago(pedido.branch_id, 'pago_doble', pago.sesion_pago,
      jsonb_build_object('order_id', pedido.id, 'monto', pago.monto),
      format('El pedido %s se pagó dos veces en línea: %s regresan solos a la tarjeta. Si este aviso sigue aquí en una hora, devuélvelos tú',
        pedido.order_number, privado.con_moneda(pedido.company_id, pago.monto)));
    return pedido;
  end if;
  pedido = jsonb_populate_record(null::public.orders, pago.solicitud -> 'pedido');
  pedido.customer_id = pago.customer_id;
  -- Somebody may stand before the payment page while the kitchen closes.
  abierta = (select e.abierta from privado.estado_de_pedidos(pedido.branch_id, true) e);
  if not abierta then
    pedido.notes = left(concat_ws(' · ', 'Se pagó en línea cuando ya no se recibían pedidos: llama antes de prepararlo',
      pedido.notes), 2000);
  elsif pago.vence_at < now() then
    pedido.notes = left(concat_ws(' · ', format('Se pagó en línea a eso de las %s y apenas llegó el aviso: llama antes de prepararlo',
      to_char(pago.created_at at time zone privado.zona(pago.company_id, pedido.branch_id), 'HH24:MI')), pedido.notes), 2000);
  end if;
  pedido.paid_online = true;
  pedido.solicitud_key = pago.solicitud_key;
  pedido.solicitud_huella = pago.solicitud_huella;
  pedido = privado.guardar_de_fuera(pedido, array(
    select l::privado.linea from jsonb_array_elements(pago.solicitud -> 'lineas') with ordinality r (linea, n)
    cross join jsonb_populate_record(null::privado.linea, r.linea
      -- A dish that has gone from the menu meanwhile keeps its name.
      || case when exists (select from public.products p where p.id::text = r.linea ->> 'product_id') then '{}'
        else '{"product_id": null}' end::jsonb) l
    order by r.n));
  if not abierta then
    perform privado.avisar_de_pago(pedido.branch_id, 'pago_cerrado', pago.sesion_pago, jsonb_build_object('order_id', pedido.id),
      format('%s (%s) pagó en línea el pedido %s cuando ya no se recibían pedidos: llámale, o cancélalo y su dinero regresa a la tarjeta',
        pedido.customer_name, pedido.customer_phone, pedido.order_number));
  end if;
  return pedido;
end $$;

-- Whether nobody has told its guest yet that the order will be made, which came when the branch took none any more.
create function privado.por_confirmar(o public.orders) returns boolean language sql stable set search_path = ''
as $$
  select o.paid_online and o.status = 'pendiente' and exists (
    select from public.pagos_web w join public.conflictos_sync c on c.payload ->> 'sesion_pago' = w.sesion_pago and c.user_id is null
    where w.order_id = o.id and c.tipo = 'pago_cerrado' and c.resuelto_at is null)
$$;

-- Makes the order of a payment that the card service has confirmed: once, whether its notice or the returning customer is
-- first, and as it was priced, whatever has changed since. The restaurant is the one whose keys the confirmation was
-- checked with: with its own, nobody confirms another one's payments. `p_partes` is how many coins the currency's unit has:
-- a card pays no half Chilean peso, though a discount may leave one.
create function public.confirmar_pago_web(p_company uuid, p_sesion text, p_monto numeric, p_moneda text default null,
  p_partes integer default 100) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pago public.pagos_web;
  pedido public.orders;
begin
  select * into pago from public.pagos_web w
  where w.company_id = p_company and w.sesion_pago = p_sesion for no key update;
  if not found then
    raise exception 'No hay un pago con esa sesión';
  end if;
  if pago.pagado_at is not null then
    select * into pedido from public.orders o where o.id = pago.order_id;
  elsif p_monto is distinct from round(pago.monto * p_partes) / p_partes
    or p_moneda <> (select e.currency from public.companies e where e.id = p_company)
  then
    perform privado.avisar_de_pago((pago.solicitud -> 'pedido' ->> 'branch_id')::uuid, 'pago_distinto', p_sesion,
      jsonb_build_object('monto', pago.monto, 'pagado', p_monto, 'moneda', p_moneda),
      format('%s (%s) pagó %s %s en línea por un pedido de %s, que no se levantó: revisa el pago y llama al cliente',
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_name', 'Alguien'),
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_phone', 'sin teléfono'), round(p_monto, 2), p_moneda,
        privado.con_moneda(p_company, pago.monto)));
    -- Settled for this side: the balance is free, and nobody is asked to pay once more.
    update public.pagos_web w set pagado_at = now(), revisado_at = null where w.p = pago.p;
    return jsonb_build_object('order_id', null, 'devolver', false);
  else
    pedido = privado.pedido_de_pago(pago);
    update public.pagos_web w set pagado_at = now(), revisado_at = null, order_id = pedido.id where w.p = pago.p;
    -- Its guest stood before the payment page when the branch closed for good: nobody cooks there any more.
    if pedido.status not in ('pagado', 'cancelado')
      and not (select b.is_active from public.branches b where b.id = pedido.branch_id)
    then
      perform privado.cancelar(pedido.id, 'La sucursal cerró');
    end if;
    update public.conflictos_sync c set resuelto_at = now(), nota = 'Se supo después: el pedido se levantó'
    where c.payload ->> 'sesion_pago' = p_sesion and c.user_id is null and c.tipo = 'pago_sin_respuesta' and c.resuelto_at is null;
  end if;
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token, 'amount', pago.monto,
    'devolver', exists (select from public.devoluciones_de_pago(p_company, p_sesion)));
end $$;

-- Sessions that would still take money for what is ordered now in another way: the customer's, which also hold his balance
-- and his welcome coupon, or another tab's with the same dishes for the same guest. The card service has to end them first.
-- The request's own one stays when it is paid by card, unless the order has changed since.
create function public.pagos_por_soltar(p_company uuid, p_usuario uuid, p_solicitud jsonb, p_con_tarjeta boolean)
returns setof text language sql stable security definer set search_path = ''
as $$
  select w.sesion_pago from public.pagos_web w
  where w.company_id = p_company and w.pagado_at is null and w.vence_at > now() and w.sesion_pago is not null
    and case when w.solicitud_key = p_solicitud ->> 'solicitud_key'
      then not p_con_tarjeta or w.solicitud_huella <> privado.huella_de_solicitud(p_solicitud, p_usuario)
      else w.solicitud_huella = privado.huella_de_solicitud(p_solicitud, p_usuario) or w.customer_id = (
        select k.id from public.customers k where k.company_id = p_company and k.user_id = p_usuario) end
$$;

-- What is known of a payment to whoever comes back with its reference: a customer's one is told to that customer alone.
create function public.pago_de_regreso(p_company uuid, p_p text, p_usuario uuid) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('sesion_pago', w.sesion_pago, 'order_id', o.id, 'public_token', o.public_token, 'amount', w.monto,
    'pagado', w.pagado_at is not null,
    'prueba', coalesce(starts_with(w.solicitud -> 'pedido' ->> 'notes', 'PEDIDO DE PRUEBA'), false))
  from public.pagos_web w left join public.orders o on o.id = w.order_id
  where w.p = p_p and w.company_id = p_company
    and (w.customer_id is null or w.customer_id = (select k.id from public.customers k
      where k.company_id = p_company and k.user_id = p_usuario))
$$;

-- Payments that the card service has to be asked about again: begun a while ago, and nobody has heard of them, because the
-- notice got lost and the customer has closed the page; or their money could not be given back yet. The older one is, the
-- longer it waits for its next turn.
create function privado.pagos_pendientes() returns setof public.pagos_web language sql stable set search_path = ''
as $$
  select w.* from public.pagos_web w
  where w.pagado_at is null and w.sesion_pago is not null
    and w.created_at between now() - interval '1 day' and now() - interval '2 minutes'
    and coalesce(w.revisado_at, '-infinity') < now() - greatest(interval '2 minutes', (now() - w.created_at) / 10)
  union all
  select w.* from privado.devoluciones d join public.pagos_web w using (p)
  where d.pendiente and w.pagado_at is not null and d.created_at > now() - interval '30 days'
    and (w.revisado_at > greatest(d.created_at, now() - greatest(interval '2 minutes', (now() - d.created_at) / 10)))
      is not true
$$;
revoke execute on function privado.pagos_pendientes from public, anon, authenticated;

-- Names the payments whose turn it is, each to one caller.
create function public.pagos_por_revisar(p_company uuid default null) returns table (empresa uuid, sesion text)
language sql set search_path = ''
as $$
  -- Marked as seen, and after an hour the money has not gone back: now the managers have to give it back.
  update public.conflictos_sync c set resuelto_at = null, resuelto_por = null
  where c.tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas') and c.user_id is null and c.devolucion is null
    and c.resuelto_at < c.created_at + interval '1 hour'
    and c.created_at between now() - interval '30 days' and now() - interval '1 hour';
  update public.pagos_web w set revisado_at = now()
  where w.p in (
    select x.p from public.pagos_web x
    where x.p in (select d.p from privado.pagos_pendientes() d where p_company is null or d.company_id = p_company)
    order by x.revisado_at nulls first, x.created_at limit 20 for update skip locked)
  returning w.company_id, w.sesion_pago
$$;

-- Has the edge function `revisar-pagos` look after them. Our own server calls it by itself.
create function privado.pedir_revision_de_pagos() returns void language plpgsql set search_path = ''
as $$
declare
  donde text;
begin
  for donde in select distinct d.funciones from privado.pagos_pendientes() d where d.funciones is not null loop
    perform net.http_post(url => donde || '/functions/v1/revisar-pagos', timeout_milliseconds => 60000);
  end loop;
end $$;
revoke execute on function privado.pedir_revision_de_pagos from public, anon, authenticated;

-- Since when parts of the order are on paper in the kitchen.
create function privado.en_papel(pedido uuid) returns setof timestamptz language sql stable set search_path = ''
as $$
  select coalesce(c.confirmada_en, c.reclamada_en)
  from public.order_items i
  join privado.comandas_reclamadas c on c.branch_id = i.branch_id and c.batch_id = coalesce(i.batch_id, i.order_id)::text
  where i.order_id = pedido and (c.ronda_impresa or c.impresa)
$$;

-- Whether cooks may be making something of these orders by a paper, which does not change when the orders do.
create function public.comanda_en_papel(p_pedidos uuid[]) returns boolean language sql stable security definer
set search_path = ''
as $$
  select exists (
    select from public.orders o cross join lateral privado.en_papel(o.id) p (desde)
    where o.id = any (p_pedidos) and o.branch_id = any ((select privado.sucursales())::uuid[])
      and (select privado.atiende_pedidos()) and p.desde > now() - interval '1 hour' and privado.listo_en(o.id) is null)
$$;
grant execute on function public.comanda_en_papel to authenticated;

-- Takes back a customer's own order that nobody has begun to cook. What was paid by card goes back: the session is told.
create function public.cliente_cancelar(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
  se_prepara boolean;
  se_marca boolean;
begin
  select * into pedido from public.orders o where o.id = p_order and o.customer_id = cliente.id for no key update;
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  -- A guest who is still eating could take his dinner back, and whoever signs up with a neighbour's number the neighbour's.
  if pedido.source <> 'web' or not privado.es_de_su_cuenta(pedido, cliente) then
    raise exception 'Este pedido lo tomó la sucursal. Llama para cancelarlo.';
  end if;
  -- A kitchen that works from paper marks nothing, and nobody marks a beer: what is on its way has been cooked all the same, and
  -- what is on paper there for some minutes is on the fire.
  se_prepara = exists (select from public.order_items i where i.order_id = pedido.id and privado.se_prepara(i.product_id, i.branch_id));
  se_marca = se_prepara and exists (select from public.kitchen_completed_batches k
    where k.branch_id = pedido.branch_id and k.completed_at > now() - interval '1 day');
  if pedido.status not in ('pendiente', 'cancelado') or pedido.status = 'pendiente' and (privado.ya_salio(pedido.id)
    -- A round that the till adds makes a dinner "pendiente" again that was eaten.
    or 1 < (select count(distinct i.batch_id) from public.order_items i where i.order_id = pedido.id)
    or not se_marca and exists (select from privado.en_papel(pedido.id) p (desde) where p.desde < now() - interval '5 minutes'))
  then
    raise exception 'Tu pedido ya se está preparando. Llama a la sucursal.';
  -- He may have eaten it: tills close what was paid before when they find the time, and his money or balance would go back by
  -- itself. A cashier who had ordered for his guests would keep what they paid him. Cooks forget to mark one, too. Bottles are
  -- handed over as soon as he comes for them.
  elsif pedido.status = 'pendiente' and not privado.por_confirmar(pedido) and now() > (case
    when not se_prepara and pedido.order_type = 'pickup' then pedido.created_at + interval '2 minutes'
    else coalesce(pedido.promised_at, pedido.created_at + interval '30 minutes')
      + case when se_marca then interval '3 hours' else interval '0' end end)
  then
    raise exception 'Este pedido ya no se cancela aquí. Llama a la sucursal.';
  elsif pedido.status = 'pendiente' then
    -- Cooks may be making it all the same, by a paper or from what they have read on a screen.
    if not se_marca and (pedido.created_at < now() - interval '5 minutes' or exists (select from privado.en_papel(pedido.id))) then
      perform privado.anotar_sin_venta(pedido.branch_id, 'anulado',
        (select sum(i.quantity) from public.order_items i where i.order_id = pedido.id), pedido.total - pedido.delivery_fee,
        'Lo canceló en línea el cliente: ' || cliente.name, pedido.id);
    end if;
    perform privado.cancelar(pedido.id, 'Lo canceló el cliente en línea');
  end if;
  return jsonb_build_object('devuelto', privado.devuelto_de(pedido.id), 'sesiones', array(
    select distinct d.sesion_pago from privado.devoluciones d where d.order_id = pedido.id and d.pendiente));
end $$;

-- Whether the ads' service is told of a purchase once more: whoever has paid may open the last page as often as he likes. The
-- restaurant's own trials are none.
create function public.compra_por_avisar(p_order uuid) returns boolean language sql security definer set search_path = ''
as $$
  select not exists (select from public.orders o where o.id = p_order and starts_with(o.notes, 'PEDIDO DE PRUEBA'))
    and privado.contar_intento('compra ' || p_order, 3, interval '1 day')
$$;

-- Where the card service may send a payer back to: the page that asks, when it is the restaurant's, or else the restaurant's
-- own site. Anything else would learn the payment's reference.
create function public.sitio_de_regreso(p_company uuid, p_host text) returns text language sql stable security definer
set search_path = ''
as $$
  select case when privado.empresa_de_host(p_host) = p_company then p_host else coalesce(
    privado.dominio_abierto(p_company),
    (select e.slug || '.' || privado.dominio_principal() from public.companies e where e.id = p_company))
  end
$$;
