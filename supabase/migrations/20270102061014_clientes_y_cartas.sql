-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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
  pedido.payment_method = case when r.payment_method in ('efectivo', 'transferencia', 'tarjeta') then r.payment_method end;
end $$;

-- What is known of a payment to whoever comes back with its reference: a customer's one is told to that customer alone.
create or replace function public.pago_de_regreso(p_company uuid, p_p text, p_usuario uuid) returns jsonb language sql stable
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

-- Whether the ads' service is told of a purchase once more: whoever has paid may open the last page as often as he likes. The
-- restaurant's own trials are none.
create or replace function public.compra_por_avisar(p_order uuid) returns boolean language sql security definer set search_path = ''
as $$
  select not exists (select from public.orders o where o.id = p_order and starts_with(o.notes, 'PEDIDO DE PRUEBA'))
    and privado.contar_intento('compra ' || p_order, 3, interval '1 day')
$$;

-- The restaurant for which a letter to one of its guests speaks, who may never have heard of the platform: the one where the
-- letter's link leads, or else the last whose guest he became. Null for everybody else, and for a name that a mail program
-- would show as a link: anybody opens a restaurant and types a stranger's address.
create or replace function auth_hooks.restaurante_de(host text, cuenta uuid) returns text language sql stable security definer
set search_path = ''
as $$
  select regexp_replace(left(e.name, 80), '\s+', ' ', 'g') from public.companies e
  where e.name !~* '[/@]|\.[a-z]{2}' and e.id = coalesce(privado.empresa_de_host(host),
      (select c.company_id from public.customers c where c.user_id = cuenta order by c.created_at desc, c.id limit 1))
    and not exists (select from public.user_roles r where r.user_id = cuenta)
    and not exists (select from public.platform_admins a where a.user_id = cuenta)
    and (exists (select from public.customers c where c.user_id = cuenta)
      or exists (select from auth.users u where u.id = cuenta and u.raw_user_meta_data ->> 'is_customer' = 'true'))
$$;

grant execute on function auth_hooks.restaurante_de to service_role;

-- <<<
