-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.pedido_para_cliente;

-- Whether people would take this name for the platform's own: it is in it, or one of the reserved ones is all of it. Owners
-- would trust whoever writes to them under it.
create or replace function privado.suena_a_plataforma(nombre text) returns boolean language sql immutable set search_path = ''
as $$
  select replace(palabras, ' ', '') like '%tavrix%' or replace(palabras, ' ', '-') = any (privado.subdominios_reservados())
  from (select privado.en_palabras(nombre) as palabras) p
$$;

-- A restaurant's name signs its letters and messages, so the rule for addresses holds for it too.
create or replace function privado.exigir_nombre_propio() returns trigger language plpgsql set search_path = ''
as $$
begin
  if privado.suena_a_plataforma(new.name) then
    raise exception 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.';
  end if;
  return new;
end $$;

create trigger exigir_nombre_propio before update of name on public.companies
  for each row when (old.name <> new.name) execute function privado.exigir_nombre_propio();

-- Why an address cannot be had: 'invalid', 'reserved' or 'taken'; null when it can.
create or replace function privado.falta_en_subdominio(slug text) returns text language sql stable set search_path = ''
as $$
  select case
    when (slug ~ '^[a-z0-9]+(-[a-z0-9]+)*$' and length(slug) between 3 and 40) is not true then 'invalid'
    when privado.suena_a_plataforma(slug) then 'reserved'
    when exists (select from public.companies c where c.slug = falta_en_subdominio.slug) then 'taken' end
$$;

-- What keeps a form from opening a restaurant whatever its mail addresses are, as `slug_disponible` says it; null for a
-- country that is not offered. Asked before the accounts: whoever could have a form refused for another reason would learn
-- which addresses have one, and leave no trace. An address that the same form has taken before is free for it.
create or replace function public.alta_revisar(p_slug text, p_nombre text, p_pais text, p_correos text[]) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  if privado.suena_a_plataforma(p_nombre) then
    raise exception 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.';
  end if;
  return case when exists (select from privado.paises_de_alta() p where p.country = p_pais) then
    case when exists (select from public.companies c join public.profiles p on p.company_id = c.id
      join auth.users u on u.id = p.user_id and u.email_confirmed_at is null
      where c.slug = p_slug and lower(u.email) = any (p_correos)) then '{"available": true}'
    else public.slug_disponible(p_slug, p_nombre) end end;
end $$;

-- Keeps a refused operation for the branch's managers, once. One that is refused again has a new reason and goes on being
-- about the same money.
create or replace function public.registrar_conflicto_sync(p_op_id uuid, p_tipo text, p_payload jsonb, p_error text, p_branch uuid)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  conflicto uuid;
  largo integer := length(p_payload::text) + least(length(p_error), 2000);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  -- Managers load all of these at once, and among them what tells of fraud. An order of a hundred lines takes 40 KB, and
  -- 2000 notes are more than a till leaves that was offline all day.
  if largo > 100000
    or not privado.contar_intento('avisos ' || auth.uid(), 2000000, interval '1 day', greatest(largo, 1000))
  then
    raise exception 'Son demasiados avisos para hoy: dile al encargado lo que pasó';
  end if;
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (p_branch, p_op_id,
    -- These types mark the backend's own notes: a device's would pass for one, and the next would not be written.
    case when p_tipo in ('precio', 'corte', 'club') or p_tipo like 'pago\_%' then 'otro' else left(p_tipo, 200) end,
    p_payload, left(p_error, 2000), auth.uid())
  on conflict (branch_id, op_id) do update set error = excluded.error
  returning id into conflicto;
  return conflicto;
end $$;

-- Gives a customer the number that he has proven to have, with all that the restaurant has known under it: the purchases
-- and the balance of the till, and what he ordered as a guest.
create or replace function privado.reunir_por_telefono(cliente uuid, empresa uuid, celular text) returns void language plpgsql
set search_path = ''
as $$
declare
  anteriores uuid[];
  pedidos uuid[];
begin
  -- A till locks the orders first too, and then the number.
  pedidos = array(select o.id from (
    select x.id from public.orders x where x.id in (
      select o.id from public.customers k join public.orders o on o.customer_id = k.id
      where k.company_id = empresa and privado.diez_digitos(k.phone) = celular and k.user_id is null
      union all
      select o.id from public.orders o
      where o.company_id = empresa and o.created_at > now() - interval '90 days' and o.source = 'web'
        and o.customer_id is null and privado.diez_digitos(o.customer_phone) = celular)
    order by x.id for no key update) o);
  perform privado.apartar_telefono(empresa, celular);
  anteriores = array(select k.id from public.customers k
    where k.company_id = empresa and privado.diez_digitos(k.phone) = celular and k.user_id is null and k.id <> cliente
    order by k.created_at, k.id for update);
  perform from public.club_miembros m where m.customer_id = any (anteriores || cliente) order by m.customer_id for update;

  -- Numbers are given out again: whoever had this one before has to prove it anew.
  update public.customers k set telefono_verificado = false
  where k.company_id = empresa and privado.diez_digitos(k.phone) = celular and k.telefono_verificado and k.id <> cliente;
  update public.customers k
  set phone = celular, cumple = coalesce(k.cumple, v.cumple),
    notes = privado.recortar(concat_ws(' · ', k.notes, v.notas)), created_at = least(k.created_at, v.desde)
  from (select max(x.cumple) as cumple, string_agg(x.notes, ' · ') as notas, min(x.created_at) as desde
    from public.customers x where x.id = any (anteriores)) v
  where k.id = cliente;
  -- By itself, since a number that changes counts as unproven.
  update public.customers k set telefono_verificado = true where k.id = cliente;

  -- Only now may the orders be his.
  update public.orders o set customer_id = cliente where o.id = any (pedidos);
  update public.customer_addresses a set customer_id = cliente, is_default = false where a.customer_id = any (anteriores);
  update public.club_movimientos v set customer_id = cliente where v.customer_id = any (anteriores);
  update public.pagos_web w set customer_id = cliente where w.customer_id = any (anteriores);
  update public.club_miembros m set customer_id = cliente
  where not exists (select from public.club_miembros x where x.customer_id = cliente) and m.customer_id = (
    select x.customer_id from public.club_miembros x where x.customer_id = any (anteriores)
    order by x.created_at, x.customer_id limit 1);
  delete from public.customers k where k.id = any (anteriores);
end $$;

create or replace function privado.pedido_para_cliente(o public.orders) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('id', o.id, 'order_number', o.order_number, 'status', privado.estado_para_cliente(o), 'order_type', o.order_type,
    'created_at', o.created_at, 'promised_at', o.promised_at, 'total', o.total, 'discount_amount', o.discount_amount,
    'delivery_fee', o.delivery_fee, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'customer_address', o.customer_address,
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', i.product_id, 'product_name', i.product_name,
        'quantity', i.quantity, 'unit_price', i.unit_price, 'subtotal', i.subtotal, 'notes', i.notes) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
$$;

create or replace function public.cliente_pedidos(p_company uuid, p_usuario uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  return (
    select coalesce(jsonb_agg(privado.pedido_para_cliente(o) order by o.created_at desc, o.id), '[]') from (
      select * from public.orders x where x.customer_id = cliente.id and privado.es_de_su_cuenta(x, cliente)
      order by x.created_at desc, x.id limit 50) o);
end $$;

-- One of the customer's own orders, with who brings it. Another one's does not exist.
create or replace function public.cliente_pedido(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.customer_id = cliente.id and privado.es_de_su_cuenta(o, cliente);
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  return jsonb_build_object('order', privado.pedido_para_cliente(pedido), 'delivery', (
    select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
    from public.delivery_assignments a where a.order_id = pedido.id));
end $$;

-- One number may stand in the book several times: the member among them has the balance. Anybody may type any number when
-- signing up on the site, so an account has it once it is proven: a neighbour would see what is bought, and collect what it
-- earns. With the proof it gets all that was bought meanwhile.
create or replace function privado.cliente_de_telefono(empresa uuid, telefono text) returns uuid language sql stable
set search_path = ''
as $$
  select k.id from public.customers k left join public.club_miembros m on m.customer_id = k.id
  where k.company_id = empresa and privado.diez_digitos(k.phone) = telefono and telefono <> ''
    and (k.user_id is null or k.telefono_verificado)
  order by m.customer_id is null, k.user_id is null, k.created_at, k.id limit 1
$$;

-- What the staff writes down for an account whose number is not proven belongs to whoever the number belongs to: they have
-- found the account by it.
create or replace function privado.pedido_de_su_numero() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k
    where k.id = new.customer_id and k.user_id is not null and not k.telefono_verificado);
begin
  if cuenta.id is not null and not privado.es_de_su_cuenta(new, cuenta) then
    new.customer_id = privado.cliente_de_telefono(cuenta.company_id, privado.telefono_nacional(cuenta.company_id, cuenta.phone));
  end if;
  return new;
end $$;

create trigger pedido_de_su_numero before insert or update of customer_id on public.orders
  -- Who pays with balance has shown the member's code.
  for each row when (new.customer_id is not null and new.club_usado = 0) execute function privado.pedido_de_su_numero();

-- The card that is shown at the till proves its account's number, unless another account has done so. Whoever could show it
-- for somebody else's number would get that one's balance: the managers hear of it.
create or replace function privado.probar_con_tarjeta(socio uuid, sucursal uuid) returns void language plpgsql set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k where k.id = socio);
  celular text := privado.telefono_nacional(cuenta.company_id, cuenta.phone);
  ajeno record;
begin
  if cuenta.user_id is null or cuenta.telefono_verificado or (length(celular) = privado.largo_telefono(cuenta.company_id)) is not true
    or exists (select from public.customers k where k.company_id = cuenta.company_id and k.telefono_verificado
      and privado.diez_digitos(k.phone) = celular)
  then
    return;
  end if;
  select sum(v.monto) as saldo, min(k.name) as nombre into ajeno
  from public.customers k join public.club_movimientos v on v.customer_id = k.id
  where k.company_id = cuenta.company_id and privado.diez_digitos(k.phone) = celular and k.user_id is null;
  perform privado.reunir_por_telefono(cuenta.id, cuenta.company_id, celular);
  if ajeno.saldo > 0 then
    perform privado.avisar_del_club(sucursal, jsonb_build_object('customer_id', cuenta.id),
      format('%s mostró su tarjeta del Club y recibió el saldo de %s (%s), que compraba con el mismo celular',
        cuenta.name, ajeno.nombre, privado.con_moneda(cuenta.company_id, ajeno.saldo)));
  end if;
end $$;

-- A note for the managers about the club.
create or replace function privado.avisar_del_club(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (sucursal, gen_random_uuid(), 'club', datos, dicho, auth.uid())
$$;

-- Finds a customer by mobile number or by the code on the card.
create or replace function public.club_buscar(p_dato text) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  dato text := regexp_replace(upper(p_dato), '[^A-Z0-9]', '', 'g');
  es_tarjeta boolean := dato ~ '^(CL|QX)[0-9]{8}$';
  -- Midnight comes to the branches of one restaurant at different times.
  caja uuid := (select s.branch_id from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.status = 'open' order by s.opened_at desc limit 1);
  cliente public.customers;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if not es_tarjeta and (dato !~ '^[0-9]+$' or length(dato) <> privado.largo_telefono(empresa)) then
    raise exception 'Escribe un celular a % dígitos o el código de la tarjeta', privado.largo_telefono(empresa);
  end if;
  select * into cliente from public.customers k
  where k.company_id = empresa and k.id = case when es_tarjeta
    then (select m.customer_id from public.club_miembros m
      where m.company_id = empresa and m.codigo = left(dato, 2) || '-' || substr(dato, 3, 4) || '-' || right(dato, 4))
    else privado.cliente_de_telefono(empresa, dato) end;
  if es_tarjeta then
    perform privado.probar_con_tarjeta(cliente.id, coalesce(caja, (privado.sucursales())[1]));
  end if;
  return privado.club_ficha(empresa, cliente.id, privado.hoy(empresa, caja))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.diez_digitos(k.phone) = dato and k.user_id is not null
          and not k.telefono_verificado),
      'nombre', cliente.name,
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

-- Puts a customer's name on orders that the caller has just charged: by phone, new ones included. Null for p_acepta
-- leaves open whether they want promotions.
create or replace function public.caja_ligar_cliente(p_order_ids uuid[], p_phone text, p_name text default null,
  p_acepta boolean default null, p_club boolean default false) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  sin_nombre constant text := 'Cliente';
  empresa uuid := privado.empresa();
  celular text := privado.telefono_nacional(empresa, p_phone);
  -- What was charged together earns together: named one by one, each order would earn again what the charge already did.
  pedidos uuid[] := array(
    select id from unnest(p_order_ids) id
    union
    select o.id from public.orders n
    join public.orders o on o.cash_session_id = n.cash_session_id and o.paid_at = n.paid_at
    where n.id = any (p_order_ids) and n.company_id = empresa);
  nombre text := coalesce(nullif(btrim(p_name), ''), sin_nombre);
  cliente uuid;
  es_nuevo boolean;
  inscrito boolean := false;
  ganado numeric;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if (length(celular) = privado.largo_telefono(empresa)) is not true then
    raise exception 'El celular debe tener % dígitos', privado.largo_telefono(empresa);
  end if;
  perform from public.orders o where o.id = any (pedidos) and o.company_id = empresa order by o.id for no key update;
  if exists (
    select from unnest(pedidos) pedido
    where not exists (select from public.orders o join public.cash_register_sessions s on s.id = o.cash_session_id
      where o.id = pedido and o.status = 'pagado' and s.user_id = auth.uid() and s.status = 'open'))
  then
    raise exception 'Esa venta no se cobró en tu caja';
  end if;

  perform privado.apartar_telefono(empresa, celular);
  cliente = privado.cliente_de_telefono(empresa, celular);
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, source, acepta_promos)
    values (empresa, nombre, celular, 'caja', p_acepta) returning id into cliente;
  else
    update public.customers k
    set acepta_promos = coalesce(p_acepta, k.acepta_promos),
      name = case when k.name = sin_nombre then nombre else k.name end
    where k.id = cliente;
  end if;
  if exists (select from public.club_movimientos v where v.order_id = any (pedidos) and v.customer_id <> cliente) then
    raise exception 'Esa venta ya cuenta en el Club para otro cliente';
  end if;
  -- The till asks for the number while it charges. Later on, anonymous sales could become somebody's own balance.
  perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'customer_id', cliente),
    format('Puso a nombre de %s (%s) la venta %s, que ya estaba cobrada', (select k.name from public.customers k where k.id = cliente),
      celular, o.order_number))
  from public.orders o
  where o.id = any (pedidos) and o.paid_at < now() - interval '10 minutes' and o.customer_id is distinct from cliente;
  update public.orders o set customer_id = cliente where o.id = any (pedidos);

  if p_club and exists (select from public.club_config c where c.company_id = empresa and c.activo) then
    inscrito = privado.club_agregar(cliente, 'caja');
  end if;
  ganado = privado.club_abonar(pedidos);
  return jsonb_build_object('club_ganado', ganado, 'club_saldo', privado.club_abrir_saldo(cliente, pedidos),
    'club_inscrito', inscrito, 'nuevo', es_nuevo,
    'visitas', (select count(*) from public.orders o where o.customer_id = cliente and o.status = 'pagado'));
end $$;

-- Takes the balance that a member has authorised, once, and tells whose it was. Each order keeps what it took: one that is
-- deleted later gives back no more than that.
create or replace function privado.club_aplicar(autorizacion text, pedidos uuid[], partes numeric[]) returns uuid language plpgsql
set search_path = ''
as $$
declare
  cantidad numeric := (select sum(p) from unnest(partes) p);
  empresa uuid := (select o.company_id from public.orders o where o.id = pedidos[1]);
  socio uuid := (select k.id from privado.autorizaciones_del_club a join public.customers k on k.id = a.customer_id
    where a.id::text = autorizacion and k.company_id = empresa);
  saldo numeric;
begin
  -- Locked before the authorisation is taken: another till may be giving the member the next one, and takes the two in
  -- this order. The account may also earn for somebody else, who pays with this member's balance at the other till.
  perform from public.club_miembros m
  where m.customer_id = any (socio || array(select o.customer_id from public.orders o where o.id = any (pedidos)))
  order by m.customer_id for no key update;
  saldo = privado.club_abrir_saldo(socio, pedidos);
  delete from privado.autorizaciones_del_club a
  where a.id::text = autorizacion and a.customer_id = socio and a.monto >= cantidad and a.vence_at > now();
  if not found then
    raise exception 'La autorización del saldo ya no sirve: pide otro código al cliente';
  end if;
  if saldo < cantidad then
    raise exception 'El saldo del cliente ya no alcanza';
  end if;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select empresa, socio, 'usa', -p.parte, p.id from unnest(pedidos, partes) p (id, parte) where p.parte > 0;
  perform privado.vigilar_saldo_propio(socio, pedidos[1], cantidad);
  return socio;
end $$;

-- A cashier who has strangers' purchases earn for a number of his own pays the next guest's bill from that balance, and
-- keeps the cash. So the managers hear, once a month for each customer, of balance that the same hand takes which it has
-- given in this shift, or several times in one. Guests who come back another day are no reason to.
create or replace function privado.vigilar_saldo_propio(socio uuid, pedido uuid, cantidad numeric) returns void language plpgsql
set search_path = ''
as $$
begin
  if privado.tiene_rol('cajero', 'encargado') and exists (
    select from public.club_movimientos v
    join public.orders o on o.id = v.order_id
    join public.cash_register_sessions s on s.id = o.cash_session_id and s.user_id = auth.uid()
    where v.customer_id = socio and v.tipo in ('gana', 'bono') and v.created_at > now() - interval '90 days'
    group by s.id having s.status = 'open' or count(distinct o.paid_at) > 1)
    and not exists (select from public.conflictos_sync n where n.user_id = auth.uid() and n.tipo = 'club'
      and n.payload ->> 'saldo_de' = socio::text and n.created_at > now() - interval '30 days')
  then
    perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'saldo_de', socio),
      format('Cobró la venta %s con %s de saldo de %s, que ganó con ventas de la misma caja', o.order_number,
        privado.con_moneda(o.company_id, cantidad), (select k.name from public.customers k where k.id = socio)))
    from public.orders o where o.id = pedido;
  end if;
end $$;

-- For the function that saves integrations. Null takes the code away.
create or replace function public.cocina_guardar_codigo(p_company uuid, p_branch text, p_codigo text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  viejas uuid[] := privado.cuentas_de_cocina(p_company, p_branch);
begin
  if p_branch <> '*' and not exists (
    select from public.branches b where b.id::text = p_branch and b.company_id = p_company)
  then
    raise exception 'Esa sucursal no existe';
  end if;
  if p_codigo !~ '^[0-9]{4,12}$' then
    raise exception 'El código debe tener de 4 a 12 números';
  end if;
  insert into public.company_integrations (company_id, provider) values (p_company, 'kitchen') on conflict do nothing;
  delete from public.company_integration_secrets s
  where s.company_id = p_company and s.provider = 'kitchen' and s.name = p_branch;
  insert into public.company_integration_secrets (company_id, provider, name, value)
  select p_company, 'kitchen', p_branch, extensions.crypt(p_codigo, extensions.gen_salt('bf', 8))
  where p_codigo is not null;
  update public.company_integrations i
  set enabled = codigos.de is not null,
    secret_hint = case when codigos.de is null then '{}' else
      jsonb_build_object('codes', jsonb_build_object('keys', codigos.de)) end
  from (select jsonb_agg(s.name order by s.name) as de from public.company_integration_secrets s
    where s.company_id = p_company and s.provider = 'kitchen') codigos
  where i.company_id = p_company and i.provider = 'kitchen';
  -- Whoever had a tablet in hand may have given its account a password. So the accounts end with the code; screens whose
  -- code is still good sign in to new ones by themselves.
  perform privado.bloquear_cuentas(viejas);
  -- Whatever strangers have tried says nothing about the new one.
  delete from privado.intentos i where starts_with(i.clave, 'codigo de cocina ' || p_company);
end $$;

-- Whether a code opens the branch's screens: 'si'; 'no'; after too many tries 'espera' for an hour, or 'manana'; 'sucursal'
-- when the restaurant has no such branch. Strangers may try few codes a day, all together, and one of them still fewer. The
-- longer a code, the more tries it bears: guesses at short ones keep no tablet out that has a long one. From where a screen
-- was opened before, nobody waits for what strangers do.
create or replace function public.cocina_probar_codigo(p_company uuid, p_branch uuid, p_codigo text, p_direccion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  conocida boolean := exists (
    select from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
    where p.company_id = p_company and p_direccion = k.direccion);
  codigo text;
  llave text := concat_ws(' ', 'codigo de cocina', p_company, case when conocida then p_direccion else length(p_codigo)::text end);
begin
  if not exists (select from public.branches b where b.id = p_branch and b.company_id = p_company and b.is_active) then
    return '{"abre": "sucursal"}';
  end if;
  if conocida and not privado.contar_intento(llave, 12, interval '1 hour') then
    return '{"abre": "espera"}';
  elsif not conocida and not (privado.contar_intento(concat_ws(' ', llave, 'desde', p_direccion), 10, interval '1 day')
    and privado.contar_intento(llave, (3 * 10 ^ least(length(p_codigo) - 3, 6))::integer, interval '1 day'))
  then
    return '{"abre": "manana"}';
  end if;
  codigo = (
    select s.value from public.company_integration_secrets s
    where s.company_id = p_company and s.provider = 'kitchen' and s.name in ('*', p_branch::text)
      and s.value = extensions.crypt(p_codigo, s.value) limit 1);
  if codigo is null then
    return '{"abre": "no"}';
  end if;
  delete from privado.intentos where clave = llave;
  -- Each time makes an account. More than all tablets of a restaurant need in a day is somebody's script.
  if not privado.contar_intento('pantallas con ' || md5(codigo), 200, interval '1 day') then
    return '{"abre": "manana"}';
  end if;
  return '{"abre": "si"}';
end $$;

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create or replace function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() and p_role <> privado.rol() then
    raise exception 'No puedes cambiar tu propio rol';
  end if;
  -- Both addresses are asked there: whoever finds his session open would else take the account for good.
  if p_user = auth.uid() and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) then
    raise exception 'Tu propio correo y tu contraseña los cambias desde tu cuenta. Recarga la página.';
  end if;
  -- The address and the password open the whole account, with what it ordered elsewhere and where it lives. Once its
  -- person has come in by a mail it is nobody else's.
  if p_user <> auth.uid()
    and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user))
    and (exists (select from public.customers c where c.user_id = p_user and c.company_id <> empresa)
      or exists (select from public.platform_admins a where a.user_id = p_user)
      or exists (select from auth.users a where a.id = p_user and not a.raw_app_meta_data ? 'clave_ajena'))
  then
    raise exception 'El correo y la contraseña de esta cuenta solo los cambia su dueño, con “¿Olvidaste tu contraseña?”';
  end if;
  return empresa;
end $$;

-- Whether the caller has come in by a link in his mail: nothing else opens an account without its password.
create or replace function privado.vino_por_correo() returns boolean language sql stable set search_path = ''
as $$ select coalesce(auth.jwt() @? '$.amr[*].method ? (@ != "password")', false) $$;

-- For somebody who has just come in so: the account is his from now on, whoever made it. Gives the restaurant that did,
-- for he may never have heard of it, until he says that he works there.
create or replace function public.cuenta_probada(p_trabajo_ahi boolean default false) returns text language plpgsql security definer
set search_path = ''
as $$
declare
  restaurante text;
begin
  perform privado.exigir_sesion();
  if privado.vino_por_correo() then
    restaurante = (select e.name from public.profiles p
      join public.companies e on e.id = p.company_id
      join auth.users a on a.id = p.user_id and a.raw_app_meta_data ?| '{alta,clave_ajena}'
      where p.user_id = auth.uid() and not p_trabajo_ahi);
    update auth.users a set raw_app_meta_data = a.raw_app_meta_data - 'clave_ajena' - case when p_trabajo_ahi then 'alta' else '' end
    where a.id = auth.uid() and a.raw_app_meta_data ?| '{alta,clave_ajena}';
    -- He may have changed it just now.
    update public.profiles p set email = a.email from auth.users a
    where a.id = auth.uid() and p.user_id = a.id and p.email is distinct from a.email;
  end if;
  return restaurante;
end $$;

-- Gives somebody his address back that a restaurant has used without him: he could neither order nor open a restaurant with
-- it. What was done under its account stays there, shut.
create or replace function public.equipo_salir() returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select p.company_id from public.profiles p where p.user_id = auth.uid());
  nuevo text := auth.uid() || '@sin-correo.invalid';
begin
  perform privado.exigir_sesion();
  if empresa is null or not privado.vino_por_correo()
    or exists (select from public.platform_admins a where a.user_id = auth.uid())
  then
    raise exception 'No se pudo quitar tu correo de ese equipo. Pide otro enlace con “¿Olvidaste tu contraseña?”';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  update auth.users a set email = nuevo, encrypted_password = null, raw_app_meta_data = a.raw_app_meta_data || '{"clave_ajena": true}'
  where a.id = auth.uid();
  update public.profiles p set email = nuevo where p.user_id = auth.uid();
  perform privado.bloquear_cuentas(array[auth.uid()]);
  perform privado.exigir_que_quede_admin(empresa);
end $$;

-- True for a new operator, who chooses another password by a link in his mail. The one that he has may be a restaurant's,
-- which made the account, or a stranger's, who signed up with his address and had him open the link.
create or replace function public.plataforma_admin_agregar(p_email text) returns boolean language plpgsql security definer
set search_path = ''
as $$
declare
  cuenta auth.users;
begin
  perform privado.exigir_operador();
  select * into cuenta from auth.users u where lower(u.email) = lower(btrim(p_email)) for update;
  if cuenta.id is null or exists (select from public.pantallas_cocina k where k.user_id = cuenta.id) then
    raise exception 'No hay ninguna cuenta con ese correo. La persona debe crear la suya primero.';
  end if;
  -- Anybody can sign up with somebody else's address; until it is confirmed the account may not be his.
  if cuenta.email_confirmed_at is null then
    raise exception 'Esa cuenta todavía no confirma su correo. Pídele que abra el enlace que recibió.';
  end if;
  if cuenta.banned_until > now() then
    raise exception 'Esa cuenta está desactivada.';
  end if;
  insert into public.platform_admins (user_id) values (cuenta.id) on conflict do nothing;
  if found then
    perform privado.anotar_en_bitacora('plataforma.admin_agregar', cuenta.email, null, 'sin acceso', 'administrador');
    update auth.users u set encrypted_password = null, raw_app_meta_data = u.raw_app_meta_data - 'clave_ajena'
    where u.id = cuenta.id;
    delete from auth.sessions s where s.user_id = cuenta.id;
    delete from auth.one_time_tokens t where t.user_id = cuenta.id;
    return true;
  end if;
  return false;
end $$;

-- Asked by the authentication server before a link in a mail leads to a restaurant's host, where the account has been in
-- use: the link carries its keys. A domain changes hands, and what reaches it the restaurant can read, so only its own
-- people are sent there: its staff, customers who are no restaurant's staff, and who signs up there just now (`sitio`). The
-- platform's own people stay with it.
create or replace function auth_hooks.redireccion_permitida(host text, cuenta uuid) returns boolean language sql stable
security definer set search_path = ''
as $$
  select not exists (select from public.platform_admins a where a.user_id = cuenta)
    and (exists (select from privado.dominios_plataforma d where nombre like '%.' || d.dominio)
      or exists (select from public.company_domains d
        where d.host in (nombre, regexp_replace(nombre, '^www\.', '')) and d.verified_at is not null
          and coalesce(
            (select p.company_id = d.company_id from public.profiles p
              where p.user_id = cuenta and p.company_id is not null),
            (select bool_or(c.company_id = d.company_id) from public.customers c where c.user_id = cuenta),
            (select u.email_confirmed_at is null and u.raw_app_meta_data ->> 'sitio' = nombre
              from auth.users u where u.id = cuenta))))
  from (select privado.nombre_de_host(redireccion_permitida.host) as nombre) n
$$;

-- What a coupon is worth to somebody, or why nothing. Null: none was typed. A visitor may miss thirty times in ten
-- minutes, or a script would find every coupon that there is.
create or replace function privado.revisar_cupon(empresa uuid, escrito text, usuario uuid, visitante text,
  cotizando boolean default false) returns jsonb
language plpgsql set search_path = ''
as $$
declare
  cupon public.cupones;
begin
  cupon.codigo = left(regexp_replace(upper(escrito), '[^A-Z0-9]', '', 'g'), 30);
  if coalesce(cupon.codigo, '') = '' then
    return null;
  end if;
  select * into cupon from public.cupones c
  where c.company_id = empresa and c.codigo = cupon.codigo and c.activo;
  return case
    when visitante is not null and not privado.contar_intento(concat_ws(' ', 'cupon', empresa, visitante), 30,
      interval '10 minutes', case when cupon.codigo is null then 1 else 0 end)
      then jsonb_build_object('mensaje', 'Demasiados intentos con cupones. Espera 10 minutos.')
    when cupon.porcentaje is null then jsonb_build_object('mensaje', 'Ese cupón no existe o ya terminó')
    when not cupon.es_bienvenida then to_jsonb(cupon)
    when usuario is null then jsonb_build_object('mensaje', 'Ese cupón es para tu primer pedido con cuenta.')
    -- Accounts cost nothing, and numbers do: where the restaurant has them proven, each has one welcome.
    when privado.verifica_telefonos(empresa) and not exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and k.telefono_verificado)
      then jsonb_build_object('mensaje', 'Verifica tu teléfono en Mi cuenta para usar ese cupón.')
    when privado.verifica_telefonos(empresa) and exists (
      select from public.customers k
      join public.customers x on x.company_id = empresa and privado.diez_digitos(x.phone) = privado.diez_digitos(k.phone)
        and x.id <> k.id
      join public.orders o on o.customer_id = x.id and o.status <> 'cancelado' and 'Cupón ' || cupon.codigo = any (string_to_array(o.discount_reason, ' + '))
      where k.company_id = empresa and k.user_id = usuario)
      then jsonb_build_object('mensaje', 'Ese cupón ya se usó con tu teléfono')
    when exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and (
        exists (select from public.orders o where o.customer_id = k.id and o.status <> 'cancelado'
          and o.created_at >= coalesce(k.cuenta_desde, k.created_at))
        -- A payment that was begun ends when he orders in another way.
        or not cotizando and exists (select from public.pagos_web w where w.customer_id = k.id and w.pagado_at is null and w.vence_at > now())))
      then jsonb_build_object('mensaje', 'Ese cupón era para tu primer pedido')
    else to_jsonb(cupon) end;
end $$;

grant execute on function public.cuenta_probada to authenticated;

grant execute on function public.equipo_salir to authenticated;

-- <<<
