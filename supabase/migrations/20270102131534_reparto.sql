-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Sends what somebody ordered by phone to a branch's kitchen. The agent's screen numbers the order, and sends it under
-- the same number until it hears of a success.
create or replace function public.levantar_pedido_de_llamada(p_pedido jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  huella text := md5((p_pedido - 'total_mostrado')::text);
  r record;
  pedido public.orders;
  sucursal text;
  estado record;
  lineas privado.linea[];
begin
  perform privado.exigir_personal('admin', 'co_admin', 'call_center');
  select * into r from jsonb_to_record(p_pedido) r (order_number text, order_type text, branch uuid,
    customer_name text, customer_phone text, customer_address text, lat float8, lng float8, payment_method text,
    sucursal_manual boolean, items jsonb);
  if (r.order_number ~ '^CC-[0-9a-f]{8}-[0-9a-f]{3}$') is not true then
    raise exception 'El pedido llegó sin su número: recarga la página';
  end if;
  pedido = privado.pedido_anterior(empresa, r.order_number, huella);
  if pedido.id is null then
    sucursal = (select b.name from public.branches b where b.id = r.branch and b.company_id = empresa and b.is_active);
    case
      when sucursal is null then raise exception 'Selecciona la sucursal';
      when (r.order_type in ('pickup', 'delivery')) is not true then
        raise exception 'No se reconoce el tipo de pedido';
      when (r.payment_method in ('efectivo', 'transferencia', 'tarjeta')) is not true then
        raise exception 'Elige la forma de pago';
      when r.order_type = 'delivery' and coalesce(btrim(r.customer_address), '') = '' then
        raise exception 'Indica la dirección de entrega';
      else null;
    end case;
    select * into estado from privado.estado_de_pedidos(r.branch, false);
    if not estado.abierta then
      raise exception '% no toma pedidos ahora. %', sucursal, estado.etiqueta;
    end if;

    lineas = privado.preciar_de_fuera(empresa, r.branch, r.items);
    pedido = privado.con_cuenta(empresa, pedido, privado.cuenta_de_fuera(empresa, r.branch, r.order_type, lineas));
    perform privado.exigir_total(empresa, p_pedido, pedido.total - pedido.discount_amount);
    pedido.branch_id = r.branch;
    pedido.order_number = r.order_number;
    pedido.order_type = r.order_type;
    pedido.is_call_center = true;
    pedido.waiter_id = auth.uid();
    pedido.notes = case when r.sucursal_manual then 'dirección sin ubicar en mapa' end;
    pedido.customer_id = privado.cliente_de_telefono(empresa, privado.telefono_nacional(empresa, r.customer_phone));
    pedido.customer_name = r.customer_name;
    pedido.customer_phone = r.customer_phone;
    pedido.customer_address = r.customer_address;
    pedido.delivery_lat = r.lat;
    pedido.delivery_lng = r.lng;
    pedido.payment_method = r.payment_method;
    pedido.solicitud_key = r.order_number;
    pedido.solicitud_huella = huella;
    pedido = privado.guardar_de_fuera(pedido, lineas);
  end if;
  return jsonb_build_object('success', true, 'order_number', pedido.order_number,
    'branch_name', (select b.name from public.branches b where b.id = pedido.branch_id),
    'sin_conexion', privado.sin_conexion(pedido.branch_id));
end $$;

-- <<<
