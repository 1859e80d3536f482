-- Orders from outside the house: what they cost, where their address lies, and those that are taken by phone.

-- Addresses that are found without asking a map service: the demo's, whose streets no map knows.
create table privado.lugares (
  direccion text primary key,
  lat double precision not null,
  lng double precision not null
);

-- ---------------------------------------------------------------------------------------------------------
-- What it costs. Every road by which such an order comes asks these, so that all agree to the cent.

-- Names and prices what is ordered, and refuses what the branch does not make today. As long as no branch is chosen, the
-- menu alone decides.
create function privado.preciar_de_fuera(empresa uuid, sucursal uuid, renglones jsonb) returns privado.linea[]
language plpgsql set search_path = ''
as $$
declare
  fuera_de_menu constant text := 'Algo del pedido ya no está en el menú: quítalo y vuelve a elegirlo';
  lineas privado.linea[];
  problema text;
begin
  -- Anybody may ask, and promotions are worked out piece by piece.
  if jsonb_array_length(renglones) > 100
    -- Less than none of one dish would make room for any number of another.
    or 1000 < (select sum(greatest((r ->> 'quantity')::numeric, 0)) from jsonb_array_elements(renglones) r)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  -- Nobody names a promotion from outside: as a part of one, a dish could be had for nothing.
  lineas = privado.preciar(empresa, (
    select jsonb_agg(r - '{id,promo_id,promo_grupo}'::text[]) from jsonb_array_elements(renglones) r), false);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  select v.problema into problema
  from unnest(lineas) l
  left join public.products p on p.id = l.product_id
  left join public.product_proteins q on q.id = l.protein_id
  cross join lateral (select case
    when not l.en_menu or not p.available or p.internal_only or not q.is_active then fuera_de_menu
    when sucursal = any (p.no_disponible_en) then p.name || ' se agotó en esta sucursal: quítalo del pedido'
    when q.id is null and exists (select from public.product_proteins x where x.product_id = p.id and x.is_active)
      then 'Elige la proteína de ' || p.name
    end as problema) v
  where v.problema is not null limit 1;
  if found then
    raise exception '%', problema;
  end if;
  return lineas;
end $$;

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it,
-- the dearest first. A dish that fits several of its slots takes the one that takes least.
create function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as (
    select o.* from public.promotions o
    where o.company_id = empresa and privado.se_ofrece(o, canal, now() at time zone privado.zona(empresa, sucursal))
  ), huecos as (
    select s.promotion_id, s.must_be_participant, case when not s.must_be_participant then s.category_id end as categoria,
      sum(s.quantity) as cuantos
    from public.promotion_items s where s.promotion_id in (select id from ofertas) group by 1, 2, 3
  ), encajes as materialized (
    select o.id, h.must_be_participant, h.categoria, h.cuantos::integer, l.precio, l.cantidad
    from unnest(lineas) l
    join public.products p on p.id = l.product_id
    cross join ofertas o
    cross join lateral (
      select h.* from huecos h
      where h.promotion_id = o.id and case
        when h.must_be_participant then exists (select from public.product_promotions x
          where x.promotion_id = o.id and x.product_id = p.id)
        else coalesce(h.categoria = p.category_id, true) end
      order by h.must_be_participant desc, h.categoria limit 1
    ) h
  ), puestos as (
    select e.id, e.precio, (row_number() over (partition by e.id, e.must_be_participant, e.categoria
      order by e.precio desc) - 1)::integer / e.cuantos as vez
    from encajes e cross join generate_series(1, e.cantidad)
  ), llenas as (
    select o.id, o.name, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    group by o.id, o.name, o.promotion_type, o.price, v.vez
    having count(*) = (select sum(h.cuantos) from huecos h where h.promotion_id = o.id)
  )
  select name, sum(ahorro) from llenas group by id, name having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

create function privado.cuenta_de_fuera(empresa uuid, sucursal uuid, canal text, lineas privado.linea[]) returns jsonb
language sql stable set search_path = ''
as $$
  select jsonb_build_object('subtotal', subtotal, 'descuento', coalesce(p.descuento, 0), 'motivo_descuento', p.nombre,
    'envio', envio, 'total_a_pagar', subtotal - coalesce(p.descuento, 0) + envio, 'minimo', minimo,
    'falta_para_minimo', greatest(minimo - subtotal, 0))
  from (select sum(l.precio * l.cantidad) as subtotal from unnest(lineas) l) s
  cross join privado.mejor_promocion(empresa, sucursal, canal, lineas) p
  cross join lateral (
    select coalesce(max(a.delivery_fee), 0) as envio, coalesce(max(a.delivery_min_order), 0) as minimo
    from privado.business_settings a where a.branch_id = sucursal and canal = 'delivery'
  ) a
$$;

-- For the function that answers the public; it is told the restaurant by the page.
create function public.cotizar_de_fuera(p_company uuid, p_branch uuid, p_tipo text, p_items jsonb) returns jsonb
language plpgsql set search_path = ''
as $$
begin
  if p_branch is not null and not exists (select from public.branches b
    where b.id = p_branch and b.company_id = p_company and b.is_active)
  then
    raise exception 'Esa sucursal no recibe pedidos';
  end if;
  return privado.cuenta_de_fuera(p_company, p_branch, p_tipo, privado.preciar_de_fuera(p_company, p_branch, p_items))
    - 'minimo';
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Where it goes

-- An address in plain words, since people write the same one in many ways.
create function privado.en_palabras(texto text) returns text language sql immutable set search_path = ''
as $$
  select btrim(regexp_replace(regexp_replace(normalize(lower(texto), nfd), '[\u0300-\u036f]', '', 'g'),
    '[^a-z0-9]+', ' ', 'g'))
$$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it. Null: this
-- visitor has asked too often, and each question may cost money.
create function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  if not privado.contar_intento('ubicar ' || p_visitante, 120, interval '10 minutes') then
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

-- ---------------------------------------------------------------------------------------------------------
-- By phone

-- Sends what somebody ordered by phone to a branch's kitchen. The agent's screen numbers the order, and sends it under
-- the same number until it hears of a success. An order that was changed in between is another one: answered like the
-- first, the change would never reach the kitchen.
create function public.levantar_pedido_de_llamada(p_pedido jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  pedido record;
  sucursal text;
  estado record;
  anterior jsonb;
  lineas privado.linea[];
  cuenta jsonb;
  nuevo uuid;
  respuesta jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'call_center');
  select * into pedido from jsonb_to_record(p_pedido) r (order_number text, order_type text, branch uuid,
    customer_name text, customer_phone text, customer_address text, lat float8, lng float8, payment_method text,
    sucursal_manual boolean, items jsonb);
  if (pedido.order_number ~ '^CC-[0-9a-f]{8}-[0-9a-f]{3}$') is not true then
    raise exception 'El pedido llegó sin su número: recarga la página';
  end if;
  anterior = privado.respuesta_anterior(empresa, 'llamada ' || pedido.order_number);
  if anterior ->> 'huella' = md5(p_pedido::text) then
    return anterior - 'huella';
  elsif anterior is not null then
    raise exception 'Este pedido ya llegó a % como estaba antes. Pide el cambio a la sucursal.', anterior ->> 'branch_name'
      using detail = 'ya_levantado';
  end if;

  sucursal = (select b.name from public.branches b
    where b.id = pedido.branch and b.company_id = empresa and b.is_active);
  case
    when sucursal is null then raise exception 'Selecciona la sucursal';
    when (pedido.order_type in ('pickup', 'delivery')) is not true then
      raise exception 'No se reconoce el tipo de pedido';
    when (pedido.payment_method in ('efectivo', 'transferencia', 'tarjeta')) is not true then
      raise exception 'Elige la forma de pago';
    when pedido.order_type = 'delivery' and coalesce(btrim(pedido.customer_address), '') = '' then
      raise exception 'Indica la dirección de entrega';
    else null;
  end case;
  select * into estado from privado.estado_de_pedidos(pedido.branch, false);
  if not estado.abierta then
    raise exception '% no toma pedidos ahora. %', sucursal, estado.etiqueta;
  end if;
  lineas = privado.preciar_de_fuera(empresa, pedido.branch, pedido.items);
  cuenta = privado.cuenta_de_fuera(empresa, pedido.branch, pedido.order_type, lineas);
  if (cuenta ->> 'falta_para_minimo')::numeric > 0 then
    raise exception 'El pedido mínimo a domicilio es de $%: faltan $%',
      to_char((cuenta ->> 'minimo')::numeric, 'FM999,990.00'),
      to_char((cuenta ->> 'falta_para_minimo')::numeric, 'FM999,990.00');
  end if;

  insert into public.orders (branch_id, order_number, order_type, is_takeaway, is_call_center, waiter_id, notes,
    customer_id, customer_name, customer_phone, customer_address, delivery_lat, delivery_lng, total, delivery_fee,
    discount_amount, discount_reason, payment_method)
  values (pedido.branch, pedido.order_number, pedido.order_type, true, true, auth.uid(),
    case when pedido.sucursal_manual then 'dirección sin ubicar en mapa' end,
    privado.cliente_de_telefono(empresa, privado.diez_digitos(pedido.customer_phone)), pedido.customer_name,
    pedido.customer_phone, pedido.customer_address, pedido.lat, pedido.lng,
    (cuenta ->> 'subtotal')::numeric + (cuenta ->> 'envio')::numeric, (cuenta ->> 'envio')::numeric,
    (cuenta ->> 'descuento')::numeric, cuenta ->> 'motivo_descuento', pedido.payment_method)
  returning id into nuevo;
  perform privado.escribir_ronda(nuevo, gen_random_uuid(), lineas, now());

  respuesta = jsonb_build_object('success', true, 'order_number', pedido.order_number, 'branch_name', sucursal);
  perform privado.guardar_respuesta(empresa, 'llamada ' || pedido.order_number,
    respuesta || jsonb_build_object('huella', md5(p_pedido::text)));
  return respuesta;
end $$;

grant execute on function public.levantar_pedido_de_llamada to authenticated;
