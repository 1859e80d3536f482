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

  -- The kitchen prints all of it, and anybody may write it.
  if exists (select from jsonb_array_elements(r.items) i where length(i ->> 'notes') > 200)
    or 1000 < coalesce(length(r.notes), 0) + (select coalesce(sum(length(i ->> 'notes')), 0) from jsonb_array_elements(r.items) i)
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
  falta text;
begin
  if not privado.verifica_telefonos(p_company) then
    return jsonb_build_object('ok', false, 'error', 'El restaurante no manda códigos por SMS');
  end if;
  if not privado.es_telefono(p_company, celular) then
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
    or not privado.contar_de_direccion('codigos', p_visitante, 200, interval '1 hour')
  then
    return jsonb_build_object('ok', false, 'error', 'Ya mandamos muchos códigos: espera una hora');
  end if;
  falta = privado.falta_para_sms(p_company, celular);
  if falta is not null then
    return jsonb_build_object('ok', false, 'error', falta);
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

-- <<<
