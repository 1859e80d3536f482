-- Notes of refunds know how far the money is, apart from who has looked at them.
alter table public.conflictos_sync add column devolucion text check (devolucion in ('en_camino', 'hecha', 'fallida'));
update public.conflictos_sync set devolucion = 'hecha'
where tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas') and nota = 'Se devolvió a la tarjeta';
create index on public.conflictos_sync (created_at)
where devolucion is null and tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas');
select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop view privado.devoluciones;

drop function public.anotar_devolucion;

-- All that the site's pages know of a customer.
create or replace function public.cliente_ficha(p_company uuid, p_usuario uuid) returns jsonb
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

-- Money that goes back to the card, each time one row. The managers have it among their notes until it has gone. Within the
-- first hour they mark the note as seen; later, as it asks them to, they have given the money back themselves.
create view privado.devoluciones as
  select c.id, w.p, w.company_id, w.order_id, w.sesion_pago, (c.payload ->> 'monto')::numeric as monto, c.created_at,
    c.devolucion, coalesce(c.devolucion = 'en_camino', (c.resuelto_at > c.created_at + interval '1 hour') is not true) as pendiente
  from public.pagos_web w
  -- A device's notes carry the name of who sent them.
  join public.conflictos_sync c on c.payload ->> 'sesion_pago' = w.sesion_pago and c.user_id is null
  where c.tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas');

-- What has gone or goes back to the card of an order; null when nothing does.
create or replace function privado.devuelto_de(pedido uuid) returns numeric language sql stable set search_path = ''
as $$
  select sum(d.monto) from privado.devoluciones d where d.order_id = pedido and d.devolucion is distinct from 'fallida'
$$;

-- Whether nobody has told its guest yet that the order will be made, which came when the branch took none any more.
create or replace function privado.por_confirmar(o public.orders) returns boolean language sql stable set search_path = ''
as $$
  select o.paid_online and o.status = 'pendiente' and exists (
    select from public.pagos_web w join public.conflictos_sync c on c.payload ->> 'sesion_pago' = w.sesion_pago and c.user_id is null
    where w.order_id = o.id and c.tipo = 'pago_cerrado' and c.resuelto_at is null)
$$;

create or replace function privado.pedido_para_cliente(o public.orders) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('id', o.id, 'order_number', o.order_number, 'status', privado.estado_para_cliente(o), 'order_type', o.order_type,
    'created_at', o.created_at, 'promised_at', o.promised_at, 'total', o.total, 'discount_amount', o.discount_amount,
    'delivery_fee', o.delivery_fee, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'por_confirmar', privado.por_confirmar(o), 'customer_address', o.customer_address,
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', i.product_id, 'product_name', i.product_name,
        'quantity', i.quantity, 'unit_price', i.unit_price, 'subtotal', i.subtotal, 'notes', i.notes) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
$$;

-- What a guest's link shows of an order that was deleted: his money is on its way, and he must not wait for his meal.
create or replace function privado.pedido_eliminado(empresa uuid, token text) returns jsonb language sql stable set search_path = ''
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

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce((
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'por_pagar', privado.por_pagar(o),
    'devuelto', privado.devuelto_de(o.id), 'por_confirmar', privado.por_confirmar(o),
    'branch', jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address),
      'timezone', privado.zona(b.company_id, b.id)),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o join public.branches b on b.id = o.branch_id
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
  ), privado.pedido_eliminado(p_company, p_token))
$$;

-- Ends the payments of a customer whose page did not open: nobody can pay there, and they would hold his balance and his welcome
-- coupon. Those with a page are ended by the card service first (`pagos_por_soltar`).
create or replace function privado.soltar_sin_pagina(empresa uuid, usuario uuid) returns void language sql set search_path = ''
as $$
  -- Long ago: a page that is noted at this very moment must not count.
  update public.pagos_web w set vence_at = w.created_at
  where w.pagado_at is null and w.vence_at > now() and w.sesion_pago is null
    and w.customer_id = (select k.id from public.customers k where k.company_id = empresa and k.user_id = usuario)
$$;

-- An order that is paid at the branch or at the door.
create or replace function public.pedir_en_linea(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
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

-- Begins a payment: what the card service is to collect, and under which reference. Begun again with the same request it is
-- the same payment, and with its session, if it has one already, the same page of the card service.
create or replace function public.iniciar_pago_web(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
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

-- Notes what has become of it. A bank may take days, and refuse in the end what it had taken: the managers then have their
-- note again.
create or replace function public.anotar_devolucion(p_company uuid, p_id uuid, p_estado text default 'hecha') returns void language sql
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

-- The order of a payment, as it was priced.
create or replace function privado.pedido_de_pago(pago public.pagos_web) returns public.orders language plpgsql set search_path = ''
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

-- Names the payments whose turn it is, each to one caller.
create or replace function public.pagos_por_revisar(p_company uuid default null) returns table (empresa uuid, sesion text)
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

grant select on privado.devoluciones to service_role;

-- <<<
