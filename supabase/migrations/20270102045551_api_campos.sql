-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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
    when (length(privado.telefono_nacional(empresa, datos #>> '{guest,phone}')) = privado.largo_telefono(empresa)) is not true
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

-- An order for the kitchen, by the rules of the site. Whoever has the restaurant's key is believed whose number it is, so
-- that the purchase counts for the club.
create or replace function public.api_pedido(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.recortar(p_datos ->> 'solicitud_key');
  -- Outside systems number their orders as they like, and never meet a number of the site's.
  interna text := 'pedido-api-' || md5(llave);
  problema text;
  hecho jsonb;
  pedido public.orders;
begin
  if llave is null then
    raise exception 'Falta solicitud_key: un texto distinto para cada pedido';
  end if;
  problema = privado.campo_equivocado(p_company, p_datos,
    not exists (select from public.orders o where o.company_id = p_company and o.solicitud_key = interna));
  if problema is not null then
    raise exception 'Revisa %', problema;
  end if;
  hecho = public.pedir_en_linea(p_company, p_datos || jsonb_build_object('solicitud_key', interna), null, null);
  select * into pedido from public.orders o where o.id = (hecho ->> 'order_id')::uuid;
  -- Of an order that was there already nothing changes.
  if pedido.created_at = now() then
    update public.orders o set customer_id = privado.cliente_de_telefono(p_company, o.customer_phone),
      payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id;
  end if;
  return hecho - '{prueba,aviso,terminado}'::text[] || jsonb_build_object('order_number', pedido.order_number,
    'branch', pedido.branch_id, 'repetido', pedido.created_at <> now(), 'estado', pedido.status,
    'created_at', pedido.created_at);
end $$;

-- The sales of all branches; without dates, today's.
create or replace function public.api_ventas(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  desde date;
  hasta date;
begin
  begin
    desde = coalesce((p_datos ->> 'desde')::date, privado.hoy(p_company));
    hasta = coalesce((p_datos ->> 'hasta')::date, privado.hoy(p_company));
  exception when data_exception then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end;
  -- A board that asks every minute would otherwise read years of orders each time.
  if hasta - desde not between 0 and 92 then
    raise exception 'Pide de 1 a 93 días, del primero (desde) al último (hasta)';
  end if;
  return privado.ventas(array(select b.id from public.branches b where b.company_id = p_company), desde, hasta)
    || jsonb_build_object('desde', desde, 'hasta', hasta, 'sucursales', (
      select coalesce(jsonb_agg(jsonb_build_object('id', b.id, 'nombre', b.name) order by b.display_order, b.id), '[]')
      from public.branches b where b.company_id = p_company));
end $$;

-- <<<
