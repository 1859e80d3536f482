-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.rechazar;

-- Opens the restaurant of an account that is yet to be confirmed, with all it needs to sell the same evening. Sent again,
-- as when the answer got lost, it opens no second one: the last form counts. Gives what `slug_disponible` says when the
-- address is gone, and null for a country that is not offered.
create or replace function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
  p_ciudad text, p_pais text) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  correo text;
  previa uuid;
  empresa uuid;
  sucursal uuid;
begin
  -- The same form may come twice at once, and the link in the mail be opened meanwhile.
  select u.email into correo from auth.users u where u.id = p_usuario and u.email_confirmed_at is null for update;
  if not found then
    raise exception 'Ese correo ya tiene cuenta.' using hint = 'email_exists';
  end if;
  select p.company_id into previa from public.profiles p where p.user_id = p_usuario;
  if privado.falta_en_subdominio(p_slug) in ('invalid', 'reserved') then
    return public.slug_disponible(p_slug, p_nombre);
  end if;

  begin
    insert into public.companies as c (id, slug, name, country, timezone, currency, locale, tax_rate, contact)
    select coalesce(previa, gen_random_uuid()), p_slug, p_nombre, p.country, p.timezone, p.currency, p.locale, p.tax_rate,
      jsonb_strip_nulls(jsonb_build_object('phone', p_telefono, 'city', nullif(p_ciudad, '')))
    from privado.paises_de_alta() p where p.country = p_pais
    on conflict (id) do update set slug = excluded.slug, name = excluded.name, country = excluded.country,
      timezone = excluded.timezone, currency = excluded.currency, locale = excluded.locale,
      tax_rate = excluded.tax_rate, contact = excluded.contact
    returning id into empresa;
  exception when unique_violation then
    -- Somebody else took it since the page asked, maybe at this very moment.
    return public.slug_disponible(p_slug, p_nombre);
  end;
  if empresa is null then
    return null;
  end if;

  if previa is null then
    insert into public.branches (company_id, name, slug) values (empresa, 'Sucursal principal', 'principal')
    returning id into sucursal;
    -- The till asks for a table before it sends an order to the kitchen, and the kitchen's screen for a PIN. Dishes of no
    -- area in particular show in this one.
    insert into public.restaurant_tables (branch_id, table_number) select sucursal, n from generate_series(1, 8) n;
    insert into public.work_areas (branch_id, name, pin_code) values (sucursal, 'Cocina',
      lpad((('x' || encode(extensions.gen_random_bytes(4), 'hex'))::bit(32)::bigint % 10000)::text, 4, '0'));
    -- Nobody has said yet what bringing an order costs: the site must not announce that it is free.
    update privado.business_settings s set envio_gratis = false where s.branch_id = sucursal;
    insert into public.platform_audit (action, target, company_id, details, actor_email)
    values ('empresa.alta', p_slug, empresa, jsonb_build_object('pais', p_pais, 'acepta_terminos', true), correo);
  end if;
  perform public.equipo_guardar(empresa, p_usuario, p_dueno, p_telefono, 'admin', array[sucursal]);
  return jsonb_build_object('available', true);
end $$;

create or replace function public.declarar_cierre(p_branch uuid, p_session uuid, p_hubo boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  if not exists (select from public.cash_register_sessions s
    where s.id = p_session and s.branch_id = p_branch and s.user_id = auth.uid() and s.status = 'open')
  then
    raise exception 'Esa caja ya se cerró';
  end if;
  insert into privado.declaraciones_de_cierre (session_id, user_id, hubo) values (p_session, auth.uid(), p_hubo)
  on conflict do nothing;
  if not found then
    raise exception 'La comida de hoy ya se declaró' using hint = 'cierre_declarado';
  end if;
end $$;

-- Whether a mass mail has still to go to this address. The platform's own account with the mail service is shared by all
-- restaurants, so none of them may use it up; and anybody can sign up a restaurant, write strangers into its book and have
-- us send them what he likes. So new ones send little, each and all together, unless it is by an account of their own
-- (`p_cuenta_propia`).
create or replace function public.correo_por_mandar(p_company uuid, p_envio uuid, p_correo text, p_cuenta_propia boolean)
returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from privado.correos_masivos m
    where m.envio = p_envio and m.correo = privado.mismo_correo(p_correo)) then
    return false;
  end if;
  if not privado.contar_intento('correo masivo ' || p_company, 100000, interval '1 day') then
    raise exception 'Ya se mandaron demasiados correos hoy. Sigue mañana.' using hint = 'sin_cupo';
  end if;
  if not p_cuenta_propia and privado.es_nueva(p_company)
    and not (privado.contar_intento('correo de nuevo ' || p_company, 200, interval '1 day')
      and privado.contar_intento('correo de nuevos', 5000, interval '1 day'))
  then
    raise exception 'Tu restaurante es nuevo y por hoy ya no puede mandar más correos desde Tavrix. Sigue mañana, o conecta tu propia cuenta de correo en Integraciones.'
      using hint = 'sin_cupo';
  end if;
  return true;
end $$;

-- Refuses whoever has typed too many wrong PINs of this kind in the branch. Gives the key under which they count.
create or replace function privado.exigir_intento_de_pin(clase text, sucursal uuid, maximo integer default 5) returns text
language plpgsql set search_path = ''
as $$
declare
  llave text := concat_ws(' ', clase, sucursal, auth.uid());
begin
  if not privado.contar_intento(llave, maximo, interval '10 minutes') then
    raise exception 'Demasiados intentos con el PIN. Espera 10 minutos.' using hint = 'muchos_intentos';
  end if;
  return llave;
end $$;

-- Whether the PIN is the branch's. A wrong one must not be answered with an exception, which would take back the count.
create or replace function privado.es_pin_de_cancelacion(sucursal uuid, escrito text) returns boolean language plpgsql
set search_path = ''
as $$
declare
  guardado text := (select p.pin from privado.pines_cancelacion p where p.branch_id = sucursal);
  llave text;
begin
  if guardado is null then
    raise exception 'Configura el PIN en Configuración → Caja' using hint = 'sin_pin';
  end if;
  llave = privado.exigir_intento_de_pin('cancelacion', sucursal);
  if extensions.crypt(escrito, guardado) is distinct from guardado then
    return false;
  end if;
  delete from privado.intentos where clave = llave;
  return true;
end $$;

-- The answer of a function that refuses and keeps what it has written, such as the count of wrong tries. An exception
-- would take that back; to the client both look the same.
create or replace function privado.rechazar(mensaje text, pista text default null) returns jsonb language plpgsql set search_path = ''
as $$
begin
  perform set_config('response.status', '400', true);
  return jsonb_build_object('code', 'P0001', 'message', mensaje, 'details', null, 'hint', pista);
end $$;

-- Refuses what only a manager may allow, unless the caller is one or one has just typed the PIN.
create or replace function privado.exigir_encargado(sucursal uuid, asunto text) returns void language plpgsql set search_path = ''
as $$
begin
  if privado.tiene_rol('admin', 'co_admin', 'encargado') then
    return;
  end if;
  if not privado.gastar_permiso(sucursal) then
    raise exception '% autoriza un encargado con el PIN', asunto using hint = 'pide_encargado';
  end if;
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
  elsif pago.sesion_pago is null then
    -- The first try did not reach the card service, which opens no session that ends within half an hour.
    update public.pagos_web w set vence_at = now() + interval '1 hour' where w.p = pago.p returning * into pago;
  end if;
  return jsonb_build_object('p', pago.p, 'monto', pago.monto, 'vence_at', pago.vence_at, 'sesion_pago', pago.sesion_pago,
    'pagado', pago.pagado_at is not null,
    'restaurante', (select e.name from public.companies e where e.id = p_company),
    'moneda', (select e.currency from public.companies e where e.id = p_company));
end $$;

-- The order that a request has made before, known by its key; without an id when it is new. Whoever sends it while it is
-- being made waits here. One that was changed in between is another order: answered like the first, the change would
-- never reach the kitchen.
create or replace function privado.pedido_anterior(empresa uuid, llave text, huella text) returns public.orders language plpgsql
set search_path = ''
as $$
declare
  pedido public.orders;
begin
  perform pg_advisory_xact_lock(hashtextextended('solicitud ' || empresa || ' ' || llave, 0));
  select * into pedido from public.orders o where o.company_id = empresa and o.solicitud_key = llave;
  if pedido.solicitud_huella <> huella then
    raise exception 'Este pedido ya llegó a % como estaba antes: %. Pide el cambio a la sucursal.',
        (select b.name from public.branches b where b.id = pedido.branch_id),
        (select string_agg(format('%s× %s', i.quantity, i.product_name), ', ' order by i.orden)
          from public.order_items i where i.order_id = pedido.id)
      using hint = 'ya_levantado';
  end if;
  return pedido;
end $$;

-- Sets what is taken off an account's orders and what they are tipped. Without a reason their discounts stay as they
-- came, each with its own. Loyalty balance pays dishes and not their delivery; tells how much of it each order took, in
-- the order in which they were given.
create or replace function privado.rebajar_cuenta(pedidos uuid[], descuento numeric, motivo text, propina numeric, club numeric)
returns numeric[] language plpgsql set search_path = ''
as $$
declare
  totales numeric[] := array(
    select o.total - o.club_usado from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n);
  descuentos numeric[] := case when motivo is null
    then array(
      select o.discount_amount - o.club_usado
      from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n)
    else privado.repartir(descuento, totales) end;
  platillos numeric[] := array(
    select greatest(o.total - o.delivery_fee - o.club_usado - r.descuento, 0)
    from unnest(pedidos, descuentos) with ordinality r (id, descuento, n) join public.orders o using (id) order by n);
begin
  if club > (select sum(p) from unnest(platillos) p) then
    raise exception 'El total de la cuenta cambió' using hint = 'cuenta_cambiada';
  end if;
  update public.orders o
  set discount_amount = r.descuento + o.club_usado + r.club, club_usado = o.club_usado + r.club, tips = r.propina,
    discount_reason = nullif(concat_ws(' + ',
      case when r.descuento > 0 then coalesce(motivo, privado.motivo_sin_saldo(o.discount_reason)) end,
      case when o.club_usado + r.club > 0 then 'Saldo de lealtad' end), '')
  from unnest(pedidos, descuentos, privado.repartir(club, platillos), privado.repartir(propina, totales))
    r (id, descuento, club, propina)
  where o.id = r.id;
  return privado.repartir(club, platillos);
end $$;

-- The payments as they are recorded. A split may miss the total by a cent, which then falls to the cash: card slips are
-- compared with the bank's.
create or replace function privado.cuadrar_pagos(pagos jsonb, debido numeric) returns jsonb language plpgsql set search_path = ''
as $$
declare
  falta numeric;
begin
  if exists (select from jsonb_to_recordset(pagos) p (metodo text, monto numeric)
    where (p.metodo in ('efectivo', 'tarjeta', 'transferencia', 'app') and p.monto >= 0) is not true)
  then
    raise exception 'Revisa las formas de pago';
  end if;
  falta = debido - (select sum(round(p.monto, 2)) from jsonb_to_recordset(pagos) p (monto numeric));
  if abs(falta) > 0.01 then
    raise exception 'El total de la cuenta cambió' using hint = 'cuenta_cambiada';
  end if;
  return (
    select jsonb_agg(p.pago || jsonb_build_object('monto', p.monto + case p.turno when 1 then falta else 0 end)
      order by p.n)
    from (
      select r.pago, r.n, m.monto,
        row_number() over (order by m.monto = 0, r.pago ->> 'metodo' <> 'efectivo', m.monto desc) as turno
      from jsonb_array_elements(pagos) with ordinality r (pago, n)
      cross join lateral (select round((r.pago ->> 'monto')::numeric, 2) as monto) m
    ) p);
end $$;

-- Charges the orders of an account together. p_descuento is money, for the whole account and without loyalty balance;
-- it takes the place of the discounts that the orders had. Without payments it closes what was paid online.
create or replace function public.cobrar_cuenta(
  p_order_ids uuid[], p_pagos jsonb, p_session_id uuid, p_clave text,
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_propina numeric default 0, p_club numeric default 0, p_club_autorizacion text default null,
  p_paid_at timestamptz default null
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id order by id);
  -- The till keeps one key for a table until it hears of a success. If that answer was lost, the table's next guests
  -- come with the same key, and must not be taken for paid.
  llave text := p_clave || '/' || md5(ids::text);
  pagada_en_linea boolean := coalesce(jsonb_array_length(p_pagos), 0) = 0;
  club numeric := greatest(round(coalesce(p_club, 0), 2), 0);
  -- Shorter than its column, since the charge adds a word or two to the reason.
  motivo text := privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500));
  respuesta jsonb;
  caja public.cash_register_sessions;
  cuenta record;
  descuento numeric;
  pagos jsonb;
  forma text;
  de_club numeric[];
  socio uuid;
begin
  perform privado.exigir_sesion();
  select * into caja from public.cash_register_sessions s
  where s.id = p_session_id and s.user_id = auth.uid() for no key update;
  if not found then
    raise exception 'Abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;
  perform privado.exigir(caja.branch_id, 'admin', 'co_admin', 'cajero');
  respuesta = privado.respuesta_anterior(empresa, llave);
  if respuesta is not null then
    return respuesta || '{"repetido": true}';
  end if;
  if caja.status = 'closed' and (p_paid_at between caja.opened_at and caja.closed_at) is not true then
    raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;

  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(empresa::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id order by o.id for no key update;
  select count(*) as pedidos, count(*) filter (where o.status = 'pagado') as pagados,
    count(*) filter (where o.status = 'cancelado') as cancelados,
    count(*) filter (where o.paid_online) as pagada_en_linea,
    sum(o.total) as total, sum(o.discount_amount - o.club_usado) as descuento, sum(o.club_usado) as club,
    greatest(max(o.created_at), (select max(i.created_at) from public.order_items i where i.order_id = any (ids))) as ultimo,
    -- What a device without network sold below the menu's prices has been taken off already.
    (select greatest(sum((i.menu_price - i.unit_price) * i.quantity), 0)
      from public.order_items i where i.order_id = any (ids)) as rebaja,
    array_agg(privado.motivo_sin_saldo(o.discount_reason)) as motivos
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id;
  case
    when cardinality(ids) = 0 then raise exception 'No hay pedidos que cobrar';
    when cuenta.pedidos < cardinality(ids) then
      raise exception 'Un pedido de la cuenta ya no existe' using hint = 'cuenta_cambiada';
    when cuenta.pagados = cuenta.pedidos then
      raise exception 'La cuenta ya se cobró' using hint = 'cuenta_cobrada';
    when cuenta.cancelados > 0 then
      raise exception 'Un pedido de la cuenta está cancelado' using hint = 'cuenta_cambiada';
    when cuenta.pagados > 0 then
      raise exception 'La cuenta cambió: una parte ya está pagada' using hint = 'cuenta_cambiada';
    when pagada_en_linea and cuenta.pagada_en_linea < cuenta.pedidos then
      raise exception 'La cuenta no está pagada en línea: elige cómo se paga';
    when not pagada_en_linea and cuenta.pagada_en_linea > 0 then
      raise exception 'Un pedido de la cuenta ya está pagado en línea: no se cobra otra vez';
    -- What was ordered after the drawer was counted cannot be in it: the money would be missed nowhere.
    when caja.status = 'closed' and cuenta.ultimo > caja.closed_at then
      raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
    else null;
  end case;

  if not pagada_en_linea then
    descuento = least(greatest(round(coalesce(p_descuento, 0), 2), 0), cuenta.total - cuenta.club);
    if descuento > cuenta.descuento then
      perform privado.exigir_descuento(caja.branch_id, cuenta.total + cuenta.rebaja, descuento + cuenta.rebaja);
    end if;
    -- 'Promoción' is what the till calls a discount that came without a reason.
    if descuento = cuenta.descuento and (motivo is null or motivo = 'Promoción' or motivo = any (cuenta.motivos)) then
      motivo = null;
    elsif p_descuento_tipo = 'courtesy' then
      motivo = concat_ws(': ', 'Cortesía', motivo);
    else
      motivo = coalesce(motivo, 'Descuento');
    end if;
    de_club = privado.rebajar_cuenta(ids, descuento, motivo, greatest(round(coalesce(p_propina, 0), 2), 0), club);
    if club > 0 then
      socio = privado.club_aplicar(p_club_autorizacion, ids, de_club);
    end if;
  end if;
  cuenta.total = (select sum(o.total - o.discount_amount + o.tips) from public.orders o where o.id = any (ids));
  pagos = case when pagada_en_linea then jsonb_build_array(jsonb_build_object('metodo', 'tarjeta_web', 'monto', cuenta.total))
    else privado.cuadrar_pagos(p_pagos, cuenta.total) end;
  forma = (select case when min(p.metodo) = max(p.metodo) then min(p.metodo) else 'mixto' end
    from jsonb_to_recordset(pagos) p (metodo text));

  update public.orders o
  set status = 'pagado', payment_method = forma, cash_session_id = caja.id,
    paid_at = greatest(privado.hora_de_captura(p_paid_at), cuenta.ultimo), customer_id = coalesce(o.customer_id, socio)
  where o.id = any (ids);
  perform privado.registrar_pagos(ids, pagos);
  perform privado.recontar_caja(caja.id);
  perform privado.club_abonar(ids);
  perform privado.actualizar_mesas(array(select o.table_id from public.orders o where o.id = any (ids)));
  perform privado.descontar_recetas(ids);

  respuesta = jsonb_build_object('metodo', forma, 'cobrado', case when pagada_en_linea then 0 else cuenta.total end,
    'pagos', case when pagada_en_linea then '[]' else (
      select jsonb_agg(jsonb_build_object('metodo', p -> 'metodo', 'monto', p -> 'monto'))
      from jsonb_array_elements(pagos) p) end);
  perform privado.guardar_respuesta(empresa, llave, respuesta);
  return respuesta || '{"repetido": false}';
end $$;

-- p_op_id: the device's key of the void. If the answer is lost, it comes again under the same key by the queue.
create or replace function public.void_order_item(p_item_id uuid, p_pin text, p_reason text, p_cantidad integer,
  p_op_id uuid default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, null, false) then
    return null;
  end if;
  return privado.rechazar('PIN incorrecto', 'pin_equivocado');
end $$;

create or replace function public.void_order_item_offline(p_op_id uuid, p_item_id uuid, p_pin text, p_reason text,
  p_cantidad integer, p_client_ts timestamptz) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, p_client_ts, true) then
    return '{"ok": true}';
  end if;
  return '{"ok": false, "error": "PIN incorrecto", "hint": "pin_equivocado"}';
end $$;

-- <<<
