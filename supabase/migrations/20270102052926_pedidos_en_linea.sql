-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What the site sends names the same request each time, except for what the browser adds by itself. How it is paid does not
-- make it another meal.
create or replace function privado.huella_de_solicitud(solicitud jsonb, usuario uuid) returns text language sql immutable
set search_path = ''
as $$
  select md5(concat_ws(' ', usuario, solicitud - '{solicitud_key,origin,fbp,fbc,payment_method,total_mostrado}'::text[]))
$$;

-- Refuses what costs more than the page has shown: a promotion may have ended while somebody stood on the last step. The page
-- asks him, and sends the new total. Nobody is asked whether he wants to pay less.
create or replace function privado.exigir_total(empresa uuid, solicitud jsonb, total numeric) returns void language plpgsql
set search_path = ''
as $$
begin
  if total > (solicitud ->> 'total_mostrado')::numeric then
    raise exception 'El total cambió: ahora son %', privado.con_moneda(empresa, total)
      using hint = 'total_cambiado', detail = total::text;
  end if;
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
    and not privado.contar_intento(concat_ws(' ', 'pedidos web', empresa, visitante), 100, interval '1 hour')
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
    select * into nuevo from privado.preparar_pedido_web(p_company, p_solicitud, p_usuario, p_visitante);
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
    -- The first try did not reach the card service, which opens no session that ends within half an hour.
    update public.pagos_web w set vence_at = now() + interval '1 hour' where w.p = pago.p returning * into pago;
  end if;
  return jsonb_build_object('p', pago.p, 'monto', pago.monto, 'vence_at', pago.vence_at, 'sesion_pago', pago.sesion_pago,
    'pagado', pago.pagado_at is not null,
    'restaurante', (select e.name from public.companies e where e.id = p_company),
    'moneda', (select e.currency from public.companies e where e.id = p_company));
end $$;

-- For the function that answers the public; it is told the restaurant by the page. What is brought is made by the branch
-- that covers the place, whatever branch was chosen before.
create or replace function public.cotizar_de_fuera(p_company uuid, p_branch uuid, p_tipo text, p_items jsonb,
  p_cupon text default null, p_usuario uuid default null, p_lat double precision default null,
  p_lng double precision default null, p_visitante text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  sucursal uuid := coalesce(
    case when p_tipo = 'delivery' then privado.sucursal_que_cubre(p_company, p_lat, p_lng) end, p_branch);
  lineas privado.linea[];
begin
  if sucursal is not null and not exists (select from public.branches b
    where b.id = sucursal and b.company_id = p_company and b.is_active)
  then
    raise exception 'Esa sucursal no recibe pedidos';
  end if;
  lineas = privado.preciar_de_fuera(p_company, sucursal, p_items);
  return privado.cuenta_de_fuera(p_company, sucursal, p_tipo, lineas,
    privado.revisar_cupon(p_company, p_cupon, p_usuario, p_visitante, true)) - 'minimo'
    || jsonb_build_object('tiempo_min', privado.minutos_de_espera(sucursal, p_tipo),
      -- Of one piece, in the order in which they were asked for: a cart may have been put together last week.
      'precios', (select jsonb_agg(l.precio order by l.ordinality) from unnest(lineas) with ordinality l));
end $$;

-- The branch that brings orders to a place: of those in whose zone it lies the one whose zone has its middle nearest. One that
-- delivers now comes before one that is closed, and that before one that does not deliver. The site knows the same rule as
-- `sucursalQueCubre`.
create or replace function privado.sucursal_que_cubre(empresa uuid, latitud double precision, longitud double precision)
returns uuid language sql stable set search_path = ''
as $$
  select b.id from privado.sucursales_web(empresa) b
  cross join lateral (
    select count(*) as esquinas, avg(e.lat) as lat, avg(e.lng) as lng,
      -- How often a line from the place to the east crosses the border.
      count(*) filter (where (e.lat > latitud) <> (e.lat_antes > latitud)
        and longitud < (e.lng_antes - e.lng) * (latitud - e.lat) / nullif(e.lat_antes - e.lat, 0) + e.lng) as cruces
    from (
      select e.lat, e.lng, coalesce(lag(e.lat) over w, first_value(e.lat) over atras) as lat_antes,
        coalesce(lag(e.lng) over w, first_value(e.lng) over atras) as lng_antes
      from privado.esquinas(b.delivery_zone) e window w as (order by e.n), atras as (order by e.n desc)
    ) e
  ) z
  join privado.business_settings a on a.branch_id = b.id
  where z.esquinas >= 3 and z.cruces % 2 = 1
  order by a.delivery_enabled desc, (select abierta from privado.estado_de_pedidos(b.id, true)) desc, (z.lat - latitud) ^ 2 + (z.lng - longitud) ^ 2, b.display_order, b.id limit 1
$$;

-- <<<
