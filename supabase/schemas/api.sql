-- The restaurant's interface for outside systems: its key, and what each of the key's scopes serves. The function
-- `external-api` calls all of it; docs/api.md describes it to those who connect.

-- ---------------------------------------------------------------------------------------------------------
-- The key. Only its hash is kept.

-- Makes the restaurant's key, which takes the place of the one before. This answer alone holds it.
create function public.api_generar_llave(p_company uuid, p_alcances text[]) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := 'tvx_' || encode(extensions.gen_random_bytes(32), 'hex');
begin
  -- An empty list allows everything, so one that came wrong must not become it.
  if (p_alcances <@ '{orders,customers,points,dashboard,query}') is not true then
    raise exception 'No se reconocen los permisos de la llave';
  end if;
  return jsonb_build_object('key', llave, 'integration', public.guardar_integracion(p_company, 'api_key',
    jsonb_build_object('scopes', p_alcances, 'created_at', now()),
    jsonb_build_object('key', jsonb_build_object('valor', privado.huella(llave),
      'pista', jsonb_build_object('set', true, 'last4', right(llave, 4)))), true));
end $$;

create function public.api_revocar_llave(p_company uuid) returns jsonb
language sql security definer set search_path = ''
as $$
  select jsonb_build_object('integration', public.guardar_integracion(p_company, 'api_key', '{}', '{"key": null}', false))
$$;

-- Whether a key opens this scope of the restaurant: 'si', with the restaurant's id; 'no'; 'alcance' when it serves others
-- only; 'espera' after too many wrong ones from this address. A restaurant that does not exist is answered like a wrong key.
-- The right key never waits: beside the system that takes orders, another may go on with the key that was replaced.
create function public.api_probar_llave(p_slug text, p_llave text, p_alcance text, p_direccion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select e.id from public.companies e where e.slug = p_slug and e.status <> 'cancelled');
  -- Both sides are hashed with it once more: how long the comparison takes tells nothing of what is stored.
  azar text := gen_random_uuid();
  alcances jsonb;
begin
  select i.config -> 'scopes' into alcances
  from public.company_integrations i join public.company_integration_secrets s using (company_id, provider)
  where i.company_id = empresa and i.provider = 'api_key' and i.enabled and s.name = 'key'
    and extensions.hmac(s.value, azar, 'sha256') = extensions.hmac(privado.huella(p_llave), azar, 'sha256');
  if not found then
    return jsonb_build_object('abre', case
      when privado.contar_de_direccion(concat_ws(' ', 'llave de api', empresa), p_direccion, 20, interval '10 minutes')
      then 'no' else 'espera' end);
  end if;
  if (alcances = '[]' or alcances ? p_alcance) is not true then
    return '{"abre": "alcance"}';
  end if;
  return jsonb_build_object('abre', 'si', 'empresa', empresa);
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- What it serves. The restaurant is the key's.

-- Whether a line names a dish that is put together, and not what belongs into it.
create function privado.mal_armado(empresa uuid, renglon jsonb) returns boolean language sql stable set search_path = ''
as $$
  select exists (
    select from public.products p
    where p.company_id = empresa and p.id::text = renglon ->> 'product_id'
      and exists (select from public.product_armado a where a.product_id = p.id)
      and case when jsonb_typeof(renglon -> 'armado') = 'array' and not exists (
          -- Whatever is no id could not even be looked up.
          select from jsonb_array_elements(renglon -> 'armado') e, unnest(array[e ->> 'product_id', e ->> 'protein_id']) id
          where id !~* '^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$')
        then privado.texto_armado(p.id, renglon -> 'armado') is null else true end)
$$;

-- Which field of an order is wrong, and what belongs there: whoever connects a system reads it, and no customer does. Of an
-- order that is there already nothing is asked that may have changed since.
create function privado.campo_equivocado(empresa uuid, datos jsonb, es_nuevo boolean) returns text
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
      then format('guest.phone: un teléfono a %s dígitos, o con + y el código de su país', privado.largo_telefono(empresa))
    when datos ->> 'payment_method' not in ('efectivo', 'tarjeta', 'transferencia')
      then 'payment_method: "efectivo", "tarjeta" o "transferencia", o nada'
    when (jsonb_typeof(datos -> 'items') = 'array' and datos -> 'items' <> '[]') is not true
      then 'items: la lista de platillos'
    else (
      select case
        -- Other systems sell by weight too. Rounded or left out, the kitchen would cook something else than was ordered.
        when (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true
          then format('items[%s].quantity: un número entero, de 1 en adelante', n - 1)
        when a.mal then format('items[%s].armado: los platillos que lleva, como los da "query"', n - 1)
        else format('items[%s].product_id: el id de un platillo del menú, como los da "query"', n - 1) end
      from jsonb_array_elements(case jsonb_typeof(datos -> 'items') when 'array' then datos -> 'items' end)
        with ordinality i (r, n)
      cross join lateral (select es_nuevo and privado.mal_armado(empresa, r) as mal) a
      where (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true or a.mal or es_nuevo and not exists (
        select from public.products p
        where p.company_id = empresa and p.id::text = r ->> 'product_id' and p.available and not p.internal_only)
      order by n limit 1) end
$$;

-- Refuses what no kitchen cooks and no book holds in a day. An order of a hundred lines takes 150 KB of everybody's disk, and
-- anybody opens a restaurant and makes its key.
create function privado.exigir_cupo_de_api(empresa uuid, renglones integer default 1) returns void language plpgsql
set search_path = ''
as $$
begin
  if not privado.contar_intento('api de ' || empresa, 100000, interval '1 day', renglones)
    or not privado.cabe_de_nueva('api', empresa, 10000, 500000, renglones)
  then
    raise exception 'Hoy ya llegaron demasiados pedidos o clientes por aquí: sigue mañana';
  end if;
end $$;

-- An order for the kitchen, by the rules of the site. Whoever has the restaurant's key is believed whose number it is, so
-- that the purchase counts for the club.
create function public.api_pedido(p_company uuid, p_datos jsonb) returns jsonb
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
    perform privado.exigir_cupo_de_api(p_company, jsonb_array_length(p_datos -> 'items'));
    update public.orders o set customer_id = privado.cliente_de_telefono(p_company, o.customer_phone),
      payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id;
  else
    -- But for how it will be paid: the driver takes the terminal along, or change.
    update public.orders o set payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id and o.status not in ('pagado', 'cancelado')
      and coalesce(o.payment_method <> p_datos ->> 'payment_method', p_datos ->> 'payment_method' is not null);
  end if;
  return hecho - '{prueba,aviso,terminado}'::text[] || jsonb_build_object('order_number', pedido.order_number,
    'branch', pedido.branch_id, 'repetido', pedido.created_at <> now(), 'estado', pedido.status,
    'created_at', pedido.created_at);
end $$;

-- Adds a customer, unless the number is in the book already: what stands there is kept.
create function public.api_cliente(p_company uuid, p_datos jsonb) returns jsonb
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
    perform privado.exigir_cupo_de_api(p_company);
    insert into public.customers (company_id, name, phone, email, source)
    values (p_company, nombre, telefono, privado.recortar(p_datos ->> 'email', 200), 'api') returning id into cliente;
  end if;
  return jsonb_build_object('customer_id', cliente, 'es_nuevo', es_nuevo);
end $$;

-- What a customer has in the club. The card's code stays out: it is shown at the till.
create function public.api_puntos(p_company uuid, p_datos jsonb) returns jsonb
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

-- The sales of all branches; without dates, those of the day that each of them is serving.
create function public.api_ventas(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  desde date;
  hasta date;
begin
  -- Written any other way the database would guess which number is the month.
  if concat_ws(' ', p_datos ->> 'desde', p_datos ->> 'hasta') !~ '^(\d{4}-\d\d-\d\d( |$))*$' then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end if;
  begin
    select coalesce((p_datos ->> 'desde')::date, min(privado.jornada(b.id)), privado.hoy(p_company)),
      coalesce((p_datos ->> 'hasta')::date, max(privado.hoy(p_company, b.id)), privado.hoy(p_company))
    into desde, hasta from public.branches b where b.company_id = p_company;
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

-- What can be ordered, and where it can be picked up now.
create function public.api_menu(p_company uuid, p_datos jsonb) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'sucursales', (
      select coalesce(jsonb_agg(jsonb_build_object('id', b.id, 'nombre', b.name, 'abierta', e.abierta and s.pickup_enabled,
        'horario', e.etiqueta) order by b.display_order, b.id), '[]')
      from privado.sucursales_web(p_company) b join privado.business_settings s on s.branch_id = b.id
      cross join privado.estado_de_pedidos(b.id, true) e),
    'platillos', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', p.id, 'nombre', p.name, 'descripcion', p.description,
        'categoria', c.name, 'category_id', c.id, 'precio', p.price, 'agotado_en', p.no_disponible_en,
        'proteinas', (
          select coalesce(jsonb_agg(jsonb_build_object('protein_id', q.id, 'nombre', q.name, 'precio', q.price)
            order by q.sort_order, q.id), '[]')
          from public.product_proteins q where q.product_id = p.id and q.is_active),
        'armado', (
          select coalesce(jsonb_agg(jsonb_build_object('nombre', a.nombre, 'cantidad', a.cantidad,
            'category_id', a.category_id, 'productos', coalesce(a.productos, '{}')) order by a.orden, a.category_id), '[]')
          from public.product_armado a where a.product_id = p.id))
        order by c.name, p.name, p.id), '[]')
      from public.products p join public.categories c on c.id = p.category_id
      where p.company_id = p_company and p.available and not p.internal_only))
$$;
