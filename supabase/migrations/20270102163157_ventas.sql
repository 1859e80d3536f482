-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Creates an order, or adds a round to one that is open. With p_offline it stores what a device did without network.
-- Each connection plans these statements once, as those of cobrar_cuenta: planning them for the values of every sale takes
-- as long as the charge itself.
create or replace function public.crear_pedido_local(
  p_branch_id uuid, p_tipo text, p_items jsonb, p_clave text,
  p_table_id uuid default null, p_guests integer default null, p_notas text default null, p_cliente jsonb default null,
  -- The discount as chosen: a percentage, an amount, or 100 for a courtesy.
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_order_id uuid default null, p_envio numeric default null, p_nuevo_order_id uuid default null,
  p_batch_id uuid default null, p_creado_en timestamptz default null, p_folio_local text default null,
  p_device_id text default null, p_offline boolean default false
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  envio numeric := (select a.delivery_fee from privado.business_settings a where a.branch_id = p_branch_id);
  sin_internet boolean := coalesce(p_offline, false);
  largo integer := length(p_items::text);
  cuando timestamptz := case when sin_internet then privado.hora_de_captura(p_creado_en) else now() end;
  ronda uuid := coalesce(p_batch_id, gen_random_uuid());
  respuesta jsonb;
  pedido public.orders;
  lineas privado.linea[];
  suma numeric;
  suma_menu numeric;
  reparo text;
begin
  perform privado.exigir(p_branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  respuesta = privado.respuesta_anterior(empresa, p_clave);
  if respuesta is not null then
    -- The device has given its lines ids meanwhile, and may have queued voids under them. The id of a line that is there
    -- already stays its own: under another name, a manager's void of it would take a dish off somebody else's account.
    insert into privado.alias_de_lineas (id, order_item_id)
    select (r.renglon ->> 'id')::uuid, i.id
    from jsonb_array_elements(p_items) with ordinality r (renglon, n)
    join jsonb_array_elements_text(respuesta -> 'lineas') with ordinality l (id, n) using (n)
    join public.order_items i on i.id = l.id::uuid
    where r.renglon ->> 'id' <> l.id
      and not exists (select from public.order_items x where x.id = (r.renglon ->> 'id')::uuid)
    on conflict do nothing;
    return respuesta - 'lineas';
  end if;

  if p_order_id is not null then
    select * into pedido from public.orders o where o.id = p_order_id and o.branch_id = p_branch_id for no key update;
    case
      when not found then raise exception 'El pedido ya no existe';
      when pedido.status = 'cancelado' then
        raise exception 'El pedido está cancelado: abre uno nuevo' using hint = 'pedido_cerrado';
      when pedido.status = 'pagado' or pedido.paid_online then
        raise exception 'El pedido ya está pagado: abre uno nuevo' using hint = 'pedido_cerrado';
      -- Nobody would bring it, and the driver would be told to collect it.
      when not sin_internet and privado.ya_salio(pedido.id) then
        raise exception 'El pedido ya salió a domicilio: abre uno nuevo' using hint = 'pedido_cerrado';
      -- Its guests have moved, and others sit where the round was taken.
      when not sin_internet and p_table_id <> pedido.table_id then
        raise exception 'La cuenta está ahora en la Mesa %', (select t.table_number from public.restaurant_tables t
          where t.id = pedido.table_id) using hint = 'cuenta_cambiada';
      else null;
    end case;
  else
    pedido.order_type = case p_tipo when 'mesa' then 'dine_in' when 'para_llevar' then 'pickup'
      when 'domicilio' then 'delivery' end;
    if pedido.order_type is null then
      raise exception 'No se reconoce el tipo de pedido';
    end if;
    if p_tipo = 'mesa' then
      pedido.table_id = (select t.id from public.restaurant_tables t
        where t.id = p_table_id and t.branch_id = p_branch_id);
      if pedido.table_id is null and p_table_id is not null and not sin_internet then
        raise exception 'Esa mesa ya no existe: elige otra';
      end if;
    end if;
  end if;

  -- While it is stored the branch's other orders wait for their numbers, and every screen loads all of it. What it takes
  -- from the stock has to fit there, or nobody could charge these dishes any more.
  if jsonb_array_length(p_items) > 1000
    or 10000 < (select sum(greatest(r.quantity, 0)) from jsonb_to_recordset(p_items) r (quantity numeric))
    -- Thirty orders with as much text as fits would be more than a till can read. Few have twenty lines, so few are counted.
    or largo > 5000
      and not privado.contar_intento('pedidos largos ' || auth.uid(), 5000000, interval '1 day', largo)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  lineas = privado.preciar(empresa, p_items, sin_internet);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  if not sin_internet then
    if exists (select from unnest(lineas) l where not l.en_menu) then
      raise exception 'Algo del pedido ya no está en el menú: quítalo y vuelve a elegirlo';
    elsif privado.falta_proteina(lineas) is not null then
      raise exception 'Elige la proteína de %', privado.falta_proteina(lineas);
    end if;
    perform privado.revisar_promociones(p_branch_id, pedido.order_type, lineas);
  else
    reparo = privado.reparo_sin_internet(p_branch_id, pedido.order_type, lineas, cuando);
    lineas = privado.a_precio_propio(empresa, lineas);
  end if;
  select sum(l.precio * l.cantidad), sum(l.precio_menu * l.cantidad) into suma, suma_menu from unnest(lineas) l;

  pedido.discount_amount = coalesce(pedido.discount_amount, 0);
  if p_order_id is null and p_descuento_tipo is not null then
    pedido.discount_amount = privado.redondear_centavos(case p_descuento_tipo when 'courtesy' then suma
      when 'percentage' then suma::float8 * least(greatest(p_descuento, 0), 100)::float8 / 100
      else least(greatest(p_descuento, 0), suma) end, privado.decimales(empresa));
  end if;
  -- Guests pay the waiter, and he pays the till: what is free for a cashier would be his own.
  if p_order_id is null and pedido.discount_amount > 0 and not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero') then
    if sin_internet then
      reparo = coalesce(reparo, 'Un mesero descontó ' || privado.con_moneda(empresa, pedido.discount_amount));
    else
      perform privado.exigir_encargado(p_branch_id, 'El descuento de un mesero lo');
    end if;
  end if;
  -- Prices below the menu's are a discount too, whoever says that they were agreed without network.
  perform privado.exigir_descuento(p_branch_id, suma_menu,
    suma_menu - suma + case when p_order_id is null then pedido.discount_amount else 0 end);

  if p_order_id is not null then
    -- A beer that the waiter fetches leaves ready what is ready.
    update public.orders o set total = o.total + suma, status = case when exists (
      select from unnest(lineas) l where privado.se_prepara(l.product_id, p_branch_id)) then 'pendiente' else o.status end
    where o.id = p_order_id
    returning * into pedido;
    if sin_internet and privado.ya_salio(pedido.id) then
      perform privado.avisar(p_branch_id, jsonb_build_object('order_id', pedido.id), format(
        'Agregó sin internet %s a la orden %s, que ya había salido a domicilio: nadie lo lleva, y el repartidor lo cobra',
        (select string_agg(format('%s× %s', l.cantidad, l.nombre), ', ') from unnest(lineas) l), pedido.order_number));
    end if;
    if sin_internet and p_table_id <> pedido.table_id then
      perform privado.avisar(p_branch_id, jsonb_build_object('order_id', pedido.id), format(
        'Anotó sin internet %s en la Mesa %s, y quedó en la cuenta que se cambió a la Mesa %s: revisa quién lo pidió antes de cobrarla',
        (select string_agg(format('%s× %s', l.cantidad, l.nombre), ', ') from unnest(lineas) l),
        (select t.table_number from public.restaurant_tables t where t.id = p_table_id and t.branch_id = p_branch_id),
        (select t.table_number from public.restaurant_tables t where t.id = pedido.table_id)));
    end if;
  else
    pedido.delivery_fee = case when p_tipo <> 'domicilio' then 0 else coalesce(
      case when sin_internet then greatest(p_envio, 0) end, envio, 0) end;
    if p_tipo = 'domicilio' and pedido.delivery_fee <> envio then
      reparo = coalesce(reparo, 'Se cobró sin internet un envío que no es el de la sucursal');
    end if;
    -- The charge will credit the club's member. A waiter, who knows no customer but himself, would earn on every table.
    if privado.tiene_rol('admin', 'co_admin', 'cajero') then
      pedido.customer_id = privado.cliente_del_pedido(empresa, p_cliente, p_tipo = 'domicilio');
    end if;
    pedido.customer_address = privado.recortar(p_cliente ->> 'direccion');
    -- His saved pin leads the driver to the door; without it a map would look for the words.
    select a.latitude, a.longitude into pedido.delivery_lat, pedido.delivery_lng from public.customer_addresses a
    where p_tipo = 'domicilio' and a.company_id = empresa and a.customer_id = pedido.customer_id
      and a.latitude is not null and a.longitude is not null
      and starts_with(pedido.customer_address || ' · ', btrim(a.address) || ' · ')
    order by length(a.address) desc, a.is_default desc limit 1;
    insert into public.orders (id, branch_id, order_number, created_at, order_type, is_takeaway, table_id, guests,
      notes, waiter_id, customer_id, customer_name, customer_phone, customer_address, delivery_lat, delivery_lng,
      total, delivery_fee, discount_amount, discount_reason)
    values (coalesce(p_nuevo_order_id, gen_random_uuid()), p_branch_id,
      -- A device numbers what it sells without network (C3-0001). Any other number would be another order's.
      coalesce(case when sin_internet then substring(p_folio_local from '^C\d{0,6}-\d{1,9}$') end,
        privado.siguiente_folio(p_branch_id)), cuando, pedido.order_type,
      p_tipo <> 'mesa', pedido.table_id, case when p_guests between 1 and 40 then p_guests end,
      privado.recortar(p_notas), auth.uid(), pedido.customer_id,
      privado.recortar(p_cliente ->> 'nombre', 200), privado.recortar(p_cliente ->> 'telefono', 200),
      pedido.customer_address, pedido.delivery_lat, pedido.delivery_lng,
      suma + pedido.delivery_fee, pedido.delivery_fee, pedido.discount_amount,
      case when pedido.discount_amount > 0
        then coalesce(privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500)), 'Descuento') end)
    returning * into pedido;
  end if;
  perform privado.escribir_ronda(pedido.id, ronda, lineas, cuando);
  perform privado.actualizar_mesas(array[pedido.table_id]);
  if reparo is not null then
    -- The note gets a key that the device does not know: it could keep another note under it, or write over this one.
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, gen_random_uuid(), 'precio',
      jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu',
        -- One that was not offered then has taken off all that it lowers.
        case when reparo like 'La promoción%' then (select sum(l.precio_menu * l.cantidad)
          from unnest(privado.a_precio_propio(empresa, lineas, true)) l) else suma_menu end), reparo, auth.uid());
  end if;

  -- One note a day: such a till sends hundreds.
  if sin_internet and p_creado_en < now() - interval '30 days' then
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, md5(concat('ventas tardías ', auth.uid(), privado.hoy(empresa, p_branch_id)))::uuid, 'aviso',
      jsonb_build_object('order_id', pedido.id), format('Llegaron ventas sin internet que, según su caja, son del %s o después, hace más de 30 días: cuentan en el día en que llegaron.',
        to_char(p_creado_en at time zone privado.zona(empresa, p_branch_id), 'DD/MM/YYYY')), auth.uid())
    on conflict (branch_id, op_id) do nothing;
  end if;

  respuesta = jsonb_build_object('order_id', pedido.id, 'total', pedido.total,
    'discount_amount', pedido.discount_amount, 'delivery_fee', pedido.delivery_fee);
  perform privado.guardar_respuesta(empresa, p_clave,
    respuesta || jsonb_build_object('lineas', array(select l.id from unnest(lineas) l)));
  return respuesta;
end $$;

-- <<<
