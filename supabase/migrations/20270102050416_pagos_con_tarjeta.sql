-- Accounts with the card service that a restaurant has given up while payments were under way, the secrets encrypted.
create table privado.cuentas_anteriores (
  id bigint generated always as identity primary key,
  company_id uuid not null references public.companies on delete cascade,
  config jsonb not null,
  llaves jsonb not null,
  hasta timestamptz not null default now()
);
create index on privado.cuentas_anteriores (company_id);
-- One payment may have several notes: each dish that is taken off gives some of it back.
drop index public.conflictos_sync_expr_idx;
create index on public.conflictos_sync ((payload ->> 'sesion_pago')) where user_id is null;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.avisar_de_pago;

drop function public.anotar_devolucion;

drop function privado.por_devolver;

-- What has to be done without anybody asking for it, every quarter of an hour, because the day begins at another moment
-- in each time zone. On one machine the server calls it, on the hosted service its own scheduler. Tells what went wrong: a
-- task that fails, maybe over one row of one restaurant, keeps no other from being done. Later migrations bring some of
-- the tasks, which are therefore looked up by their names only when their turn comes.
create or replace function privado.tareas_periodicas() returns setof text language plpgsql set search_path = ''
as $$
declare
  tarea text;
begin
  foreach tarea in array
    '{repartir_checklists, vencer_checklists, sumar_ventas_diarias, olvidar_altas, olvidar_visitas, olvidar_cuentas}'::text[]
  loop
    begin
      execute format('select privado.%I()', tarea);
    exception when others then
      return next tarea || ': ' || sqlerrm;
    end;
  end loop;
end $$;

-- Money that goes back to the card, each time one row. The managers have it among their notes until it has gone.
create view privado.devoluciones as
  select c.id, w.p, w.company_id, w.order_id, w.sesion_pago, (c.payload ->> 'monto')::numeric as monto, c.created_at,
    c.resuelto_at is null as pendiente
  from public.pagos_web w
  -- A device's notes carry the name of who sent them.
  join public.conflictos_sync c on c.payload ->> 'sesion_pago' = w.sesion_pago and c.user_id is null
  where c.tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas');

-- What has gone or goes back to the card of an order; null when nothing does.
create or replace function privado.devuelto_de(pedido uuid) returns numeric language sql stable set search_path = ''
as $$ select sum(d.monto) from privado.devoluciones d where d.order_id = pedido $$;

create or replace function privado.pedido_para_cliente(o public.orders, cliente public.customers) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('id', o.id, 'order_number', o.order_number, 'status', privado.estado_para_cliente(o), 'order_type', o.order_type,
    'created_at', o.created_at, 'promised_at', o.promised_at, 'total', o.total, 'discount_amount', o.discount_amount,
    'delivery_fee', o.delivery_fee, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'customer_address', case when privado.es_de_su_cuenta(o, cliente) then o.customer_address end,
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', i.product_id, 'product_name', i.product_name,
        'quantity', i.quantity, 'unit_price', i.unit_price, 'subtotal', i.subtotal, 'notes', i.notes) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
$$;

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'branch', jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address)),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o join public.branches b on b.id = o.branch_id
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
$$;

-- A provider's secrets by their names, as they are stored: encrypted.
create or replace function privado.llaves_de(empresa uuid, proveedor text) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_object_agg(s.name, s.value), '{}') from public.company_integration_secrets s
  where s.company_id = empresa and s.provider = proveedor
$$;

-- Changes what is named of a provider's settings and secrets; null deletes one. The secrets come encrypted, each with what
-- people may see of it. For the edge functions, whose `guardarIntegracion` encrypts them.
create or replace function public.guardar_integracion(p_company uuid, p_provider text, p_config jsonb, p_llaves jsonb,
  p_enabled boolean) returns jsonb language plpgsql set search_path = ''
as $$
declare
  fila public.company_integrations;
begin
  -- Whoever saves another secret at the same moment waits here: the hints are one value.
  insert into public.company_integrations (company_id, provider) values (p_company, p_provider)
  on conflict (company_id, provider) do update set provider = excluded.provider returning * into fila;
  -- Somebody may be paying at this moment, and others may have money to get back: that goes on in the account of then.
  if p_provider = 'stripe'
    and (p_llaves <> '{}' or p_config ? 'account_id' and p_config -> 'account_id' is distinct from fila.config -> 'account_id')
    and exists (select from public.pagos_web w where w.company_id = p_company and w.created_at > now() - interval '30 days')
  then
    insert into privado.cuentas_anteriores (company_id, config, llaves)
    values (p_company, fila.config, privado.llaves_de(p_company, p_provider));
  end if;
  delete from public.company_integration_secrets s
  where s.company_id = p_company and s.provider = p_provider and p_llaves ? s.name;
  insert into public.company_integration_secrets (company_id, provider, name, value)
  select p_company, p_provider, l.key, l.value ->> 'valor' from jsonb_each(p_llaves) l where l.value <> 'null';
  update public.company_integrations i
  set enabled = coalesce(p_enabled, i.enabled),
    config = jsonb_strip_nulls(i.config || p_config),
    secret_hint = (i.secret_hint - array(select jsonb_object_keys(p_llaves)))
      || (select coalesce(jsonb_object_agg(l.key, l.value -> 'pista'), '{}') from jsonb_each(p_llaves) l
        where l.value <> 'null')
  where i.company_id = p_company and i.provider = p_provider returning * into fila;
  return to_jsonb(fila) - 'company_id';
end $$;

-- Takes an account out of the sales, gives back what it had taken from the stock and the club, and keeps who did it and
-- why. A cash session that is closed stays as it was counted.
create or replace function public.eliminar_venta(p_order_ids uuid[], p_justificacion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id);
  cuenta record;
  hubo_descuento boolean;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'encargado') then
    raise exception 'No tienes permiso para eliminar ventas';
  end if;
  if coalesce(btrim(p_justificacion), '') = '' then
    raise exception 'Escribe el motivo para eliminar la venta';
  end if;

  -- Some of the orders may still be open, and be moved to another table at this moment.
  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(privado.empresa()::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = any (privado.sucursales())
  order by o.id for update;
  select count(*) as pedidos, min(o.branch_id::text)::uuid as sucursal, count(distinct o.branch_id) as sucursales,
    (array_agg(o.company_id))[1] as empresa, min(o.created_at) as desde,
    (array_agg(o.is_takeaway order by o.created_at, o.id))[1] as para_llevar,
    (array_agg(o.table_id order by o.created_at, o.id))[1] as mesa, array_agg(o.table_id) as mesas,
    sum(o.total - o.discount_amount) as total
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = any (privado.sucursales());
  if cuenta.pedidos = 0 then
    return (select '{"repetido": true}'::jsonb where exists (select from public.deleted_sales_audit a
      where a.branch_id = any (privado.sucursales()) and a.order_ids @> ids and ids <> '{}'));
  end if;
  if cuenta.pedidos < cardinality(ids) or cuenta.sucursales > 1 then
    raise exception 'La cuenta cambió: revísala y vuelve a intentar';
  end if;
  -- Orders of a table that were paid together are one sale, of the day on which it began. Whoever looks at today alone
  -- sees those after midnight, and would leave the others in the books.
  cuenta.desde = least(cuenta.desde, (
    select min(o.created_at) from public.orders n
    join public.orders o on o.branch_id = n.branch_id and o.paid_at = n.paid_at and o.table_id = n.table_id
    where n.id = any (ids) and not n.is_takeaway and not o.is_takeaway));
  if privado.rol() = 'encargado' and (cuenta.desde at time zone privado.zona(cuenta.empresa, cuenta.sucursal))::date
    < privado.hoy(cuenta.empresa, cuenta.sucursal)
  then
    raise exception 'Solo administración elimina ventas de otros días';
  end if;

  insert into public.deleted_sales_audit (branch_id, order_ids, is_takeaway, table_number, total, justification,
    deleted_by, caja_cerrada)
  values (cuenta.sucursal, ids, cuenta.para_llevar,
    (select t.table_number from public.restaurant_tables t where t.id = cuenta.mesa), cuenta.total,
    -- What had been taken off the account leaves the books with it, and would be as if it had never been ordered.
    concat_ws(' · ', privado.recortar(p_justificacion), (
      select format('Antes se anularon %s: %s', privado.con_moneda(cuenta.empresa, sum(v.subtotal)), left(string_agg(
        format('%s × %s (%s)', v.quantity, v.product_name, v.void_reason), ', ' order by v.voided_at), 1000))
      from public.voided_order_items v where v.order_id = any (ids) having count(*) > 0)), auth.uid(), (
      select s.id from public.orders o join public.cash_register_sessions s on s.branch_id = o.branch_id
        and (s.id = o.cash_session_id or o.cash_session_id is null and o.paid_at between s.opened_at and s.closed_at)
      where o.id = any (ids) and o.status = 'pagado' and s.status = 'closed' order by s.opened_at limit 1));
  perform privado.club_revertir(ids);
  perform privado.devolver_lo_que_sobra(id, 0, 'pago_de_mas', 'Eliminación') from unnest(ids) id;
  delete from public.orders o where o.id = any (ids);
  perform privado.actualizar_mesas(cuenta.mesas);
  hubo_descuento = privado.devolver_recetas(ids);
  return jsonb_build_object('repetido', false, 'sin_inventario', not hubo_descuento);
end $$;

-- Tells the managers of a payment, once of each kind unless `operacion` tells one from the next.
create or replace function privado.avisar_de_pago(sucursal uuid, tipo text, sesion text, datos jsonb, mensaje text,
  operacion uuid default null) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error)
  values (sucursal, coalesce(operacion, md5(tipo || ' ' || sesion)::uuid), tipo,
    datos || jsonb_build_object('sesion_pago', sesion), mensaje)
  on conflict (branch_id, op_id) do nothing
$$;

-- Gives back to the card what was paid for an order above what it costs now.
create or replace function privado.devolver_lo_que_sobra(pedido uuid, cuesta numeric, tipo text, motivo text) returns void
language sql set search_path = ''
as $$
  select privado.avisar_de_pago(o.branch_id, tipo, w.sesion_pago, jsonb_build_object('order_id', o.id, 'monto', s.sobra),
    format('%s del pedido %s, pagado en línea: %s regresan solos a la tarjeta. Si este aviso sigue aquí en una hora, devuélvelos tú',
      motivo, o.order_number, privado.con_moneda(o.company_id, s.sobra)), gen_random_uuid())
  from public.orders o join public.pagos_web w on w.order_id = o.id
  cross join lateral (
    select w.monto - cuesta - coalesce(sum(d.monto), 0) as sobra
    from privado.devoluciones d where d.sesion_pago = w.sesion_pago) s
  where o.id = pedido and w.pagado_at is not null and s.sobra > 0
$$;

-- What still has to go back of a session.
create or replace function public.devoluciones_de_pago(p_company uuid, p_sesion text) returns table (id uuid, monto numeric)
language sql stable security definer set search_path = ''
as $$
  select d.id, d.monto from privado.devoluciones d
  where d.company_id = p_company and d.sesion_pago = p_sesion and d.pendiente order by d.created_at, d.id
$$;

-- Notes that it has gone back.
create or replace function public.anotar_devolucion(p_company uuid, p_id uuid) returns void language sql security definer
set search_path = ''
as $$
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Se devolvió a la tarjeta'
  where c.resuelto_at is null
    and c.id in (select d.id from privado.devoluciones d where d.id = p_id and d.company_id = p_company)
$$;

-- Tells the managers of a payment that nobody can be asked about any more, once its page has ended: the restaurant has left
-- the account with which it was opened.
create or replace function public.pago_sin_respuesta(p_company uuid, p_sesion text) returns void language sql security definer
set search_path = ''
as $$
  select privado.avisar_de_pago(s.id, 'pago_sin_respuesta', p_sesion, jsonb_build_object('monto', w.monto),
    format('No pudimos saber si %s (%s) pagó %s en línea a eso de las %s: la cuenta de tarjetas de entonces ya no contesta. Búscalo en ella y llámale',
      coalesce(w.solicitud -> 'pedido' ->> 'customer_name', 'alguien'),
      coalesce(w.solicitud -> 'pedido' ->> 'customer_phone', 'sin teléfono'), privado.con_moneda(p_company, w.monto),
      to_char(w.created_at at time zone privado.zona(p_company, s.id), 'HH24:MI')))
  from public.pagos_web w join public.branches s on s.id = (w.solicitud -> 'pedido' ->> 'branch_id')::uuid
  where w.company_id = p_company and w.sesion_pago = p_sesion and w.pagado_at is null and w.vence_at < now()
$$;

-- The accounts with the card service in which a restaurant's payments may have been opened: today's first.
create or replace function public.cuentas_de_tarjetas(p_company uuid) returns table (config jsonb, llaves jsonb)
language sql stable security definer set search_path = ''
as $$
  select i.config, privado.llaves_de(p_company, 'stripe') from public.company_integrations i
  where i.company_id = p_company and i.provider = 'stripe'
  union all
  (select a.config, a.llaves from privado.cuentas_anteriores a where a.company_id = p_company order by a.hasta desc)
$$;

-- The restaurants that have or had this account, by which the platform collects for them.
create or replace function public.empresas_de_cuenta(p_cuenta text) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select i.company_id from public.company_integrations i where i.provider = 'stripe' and i.config ->> 'account_id' = p_cuenta
  union
  select a.company_id from privado.cuentas_anteriores a where a.config ->> 'account_id' = p_cuenta
$$;

-- Money goes back to a card for a month after the payment. Then nothing is left to ask of an account that was given up.
create or replace function privado.olvidar_cuentas() returns void language sql set search_path = ''
as $$ delete from privado.cuentas_anteriores a where a.hasta < now() - interval '30 days' $$;

-- The order of a payment, as it was priced.
create or replace function privado.pedido_de_pago(pago public.pagos_web) returns public.orders language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
begin
  perform pg_advisory_xact_lock(hashtextextended('solicitud ' || pago.company_id || ' ' || pago.solicitud_key, 0));
  -- Locked: a till may be charging it at this moment.
  select * into pedido from public.orders o
  where o.company_id = pago.company_id and o.solicitud_key = pago.solicitud_key for no key update;
  if found and not pedido.paid_online and pedido.status in ('pendiente', 'preparando', 'preparado')
    and pedido.total - pedido.discount_amount = pago.monto
  then
    -- Sent from one tab to be paid when it is handed over, and paid by card in another.
    update public.orders o set paid_online = true, payment_method = null where o.id = pedido.id returning * into pedido;
    return pedido;
  elsif found then
    -- Somebody believed that the first payment had failed. It is one meal, and the second payment has to go back.
    perform privado.avisar_de_pago(pedido.branch_id, 'pago_doble', pago.sesion_pago,
      jsonb_build_object('order_id', pedido.id, 'monto', pago.monto),
      format('El pedido %s se pagó dos veces en línea: %s regresan solos a la tarjeta. Si este aviso sigue aquí en una hora, devuélvelos tú',
        pedido.order_number, privado.con_moneda(pedido.company_id, pago.monto)));
    return pedido;
  end if;
  pedido = jsonb_populate_record(null::public.orders, pago.solicitud -> 'pedido');
  pedido.customer_id = pago.customer_id;
  if pago.vence_at < now() then
    pedido.notes = left(concat_ws(' · ', format('Se pagó en línea a eso de las %s y apenas llegó el aviso: llama antes de prepararlo',
      to_char(pago.created_at at time zone privado.zona(pago.company_id, pedido.branch_id), 'HH24:MI')), pedido.notes), 2000);
  end if;
  pedido.paid_online = true;
  pedido.solicitud_key = pago.solicitud_key;
  pedido.solicitud_huella = pago.solicitud_huella;
  return privado.guardar_de_fuera(pedido, array(
    select l::privado.linea from jsonb_array_elements(pago.solicitud -> 'lineas') with ordinality r (linea, n)
    cross join jsonb_populate_record(null::privado.linea, r.linea
      -- A dish that has gone from the menu meanwhile keeps its name.
      || case when exists (select from public.products p where p.id::text = r.linea ->> 'product_id') then '{}'
        else '{"product_id": null}' end::jsonb) l
    order by r.n));
end $$;

-- Makes the order of a payment that the card service has confirmed: once, whether its notice or the returning customer is
-- first, and as it was priced, whatever has changed since. The restaurant is the one whose keys the confirmation was
-- checked with: with its own, nobody confirms another one's payments. `p_partes` is how many coins the currency's unit has:
-- a card pays no half Chilean peso, though a discount may leave one.
create or replace function public.confirmar_pago_web(p_company uuid, p_sesion text, p_monto numeric, p_moneda text default null,
  p_partes integer default 100) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pago public.pagos_web;
  pedido public.orders;
begin
  select * into pago from public.pagos_web w
  where w.company_id = p_company and w.sesion_pago = p_sesion for no key update;
  if not found then
    raise exception 'No hay un pago con esa sesión';
  end if;
  if pago.pagado_at is not null then
    select * into pedido from public.orders o where o.id = pago.order_id;
  elsif p_monto is distinct from round(pago.monto * p_partes) / p_partes
    or p_moneda <> (select e.currency from public.companies e where e.id = p_company)
  then
    perform privado.avisar_de_pago((pago.solicitud -> 'pedido' ->> 'branch_id')::uuid, 'pago_distinto', p_sesion,
      jsonb_build_object('monto', pago.monto, 'pagado', p_monto, 'moneda', p_moneda),
      format('%s (%s) pagó %s %s en línea por un pedido de %s, que no se levantó: revisa el pago y llama al cliente',
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_name', 'Alguien'),
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_phone', 'sin teléfono'), round(p_monto, 2), p_moneda,
        privado.con_moneda(p_company, pago.monto)));
    -- Settled for this side: the balance is free, and nobody is asked to pay once more.
    update public.pagos_web w set pagado_at = now(), revisado_at = null where w.p = pago.p;
    return jsonb_build_object('order_id', null, 'devolver', false);
  else
    pedido = privado.pedido_de_pago(pago);
    update public.pagos_web w set pagado_at = now(), revisado_at = null, order_id = pedido.id where w.p = pago.p;
    update public.conflictos_sync c set resuelto_at = now(), nota = 'Se supo después: el pedido se levantó'
    where c.payload ->> 'sesion_pago' = p_sesion and c.user_id is null and c.tipo = 'pago_sin_respuesta' and c.resuelto_at is null;
  end if;
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token, 'amount', pago.monto,
    'devolver', exists (select from public.devoluciones_de_pago(p_company, p_sesion)));
end $$;

-- Payments that the card service has to be asked about again: begun a while ago, and nobody has heard of them, because the
-- notice got lost and the customer has closed the page; or their money could not be given back yet. The older one is, the
-- longer it waits for its next turn.
create or replace function privado.pagos_pendientes() returns setof public.pagos_web language sql stable set search_path = ''
as $$
  select w.* from public.pagos_web w
  where w.pagado_at is null and w.sesion_pago is not null
    and w.created_at between now() - interval '1 day' and now() - interval '2 minutes'
    and coalesce(w.revisado_at, '-infinity') < now() - greatest(interval '2 minutes', (now() - w.created_at) / 10)
  union all
  select w.* from privado.devoluciones d join public.pagos_web w using (p)
  where d.pendiente and w.pagado_at is not null and d.created_at > now() - interval '30 days'
    and (w.revisado_at > greatest(d.created_at, now() - greatest(interval '2 minutes', (now() - d.created_at) / 10)))
      is not true
$$;

-- Takes back a customer's own order that nobody has begun to cook. What was paid by card goes back: the session is told.
create or replace function public.cliente_cancelar(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
begin
  select * into pedido from public.orders o where o.id = p_order and o.customer_id = cliente.id for no key update;
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  -- A guest who is still eating could take his dinner back, and whoever signs up with a neighbour's number the neighbour's.
  if pedido.source <> 'web' or not privado.es_de_su_cuenta(pedido, cliente) then
    raise exception 'Este pedido lo tomó la sucursal. Llama para cancelarlo.';
  end if;
  -- A kitchen that works from paper marks nothing: what is on its way has been cooked all the same, and what is on paper
  -- there for some minutes is on the fire.
  if pedido.status not in ('pendiente', 'cancelado') or pedido.status = 'pendiente' and (exists (
    select from public.delivery_assignments a where a.order_id = pedido.id and a.status in ('en_route', 'delivered'))
    or privado.en_papel(pedido.id, interval '5 minutes') and not exists (
      select from public.kitchen_completed_batches k
      where k.branch_id = pedido.branch_id and k.completed_at > now() - interval '1 day'))
  then
    raise exception 'Tu pedido ya se está preparando. Llama a la sucursal.';
  elsif pedido.status = 'pendiente' then
    perform privado.cancelar(pedido.id, 'Lo canceló el cliente en línea');
  end if;
  return jsonb_build_object('devuelto', privado.devuelto_de(pedido.id), 'sesiones', array(
    select distinct d.sesion_pago from privado.devoluciones d where d.order_id = pedido.id and d.pendiente));
end $$;

create or replace function privado.cancelar(pedido uuid, motivo text) returns void language plpgsql set search_path = ''
as $$
declare
  mesa uuid;
begin
  update public.orders o
  set status = 'cancelado', cancelled_at = now(), cancelled_by = auth.uid(),
    cancel_reason = privado.recortar(motivo, 500)
  where o.id = pedido returning o.table_id into mesa;
  update public.delivery_assignments a set status = 'cancelled'
  where a.order_id = pedido and a.status in ('assigned', 'en_route');
  perform privado.actualizar_mesas(array[mesa]);
  perform privado.club_revertir(array[pedido]);
  perform privado.devolver_lo_que_sobra(pedido, 0, 'pago_cancelado', 'Cancelación');
end $$;

-- Takes so many of a line out of its order. False: the PIN is wrong.
create or replace function privado.anular(linea uuid, escrito text, motivo text, cuantos integer, operacion uuid,
  hora timestamptz, sin_internet boolean) returns boolean language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
  renglon public.order_items;
  quitados integer;
  platillos numeric;
  quedan numeric;
  tope numeric;
begin
  perform privado.exigir_sesion();
  linea = coalesce((select a.order_item_id from privado.alias_de_lineas a where a.id = linea), linea);
  select o.* into pedido from public.orders o join public.order_items i on i.order_id = o.id
  where i.id = linea and o.branch_id = any (privado.sucursales());
  -- Asked only after the line was looked for: the same void may just have removed the line.
  if exists (select from public.voided_order_items v
    where v.op_id = operacion and v.company_id = privado.empresa()) then
    return true;
  end if;
  if pedido.id is null then
    raise exception 'El producto ya no está en la cuenta';
  end if;
  perform privado.exigir(pedido.branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if not privado.es_pin_de_cancelacion(pedido.branch_id, escrito) then
    return false;
  end if;

  select * into pedido from public.orders o where o.id = pedido.id for no key update;
  -- The same void may have been running until now.
  if exists (select from public.voided_order_items v where v.op_id = operacion) then
    return true;
  end if;
  select * into renglon from public.order_items i where i.id = linea;
  case
    when not found then raise exception 'El producto ya no está en la cuenta';
    when pedido.status = 'pagado' then raise exception 'La cuenta ya se cobró';
    when pedido.status = 'cancelado' then raise exception 'El pedido está cancelado';
    when coalesce(btrim(motivo), '') = '' then raise exception 'Escribe la razón de la eliminación';
    when not sin_internet and renglon.unit_price > 0 and exists (select from public.order_items i
        where i.order_id = pedido.id and i.promo_grupo = renglon.promo_grupo and i.unit_price = 0) then
      raise exception 'Elimina primero lo que la promoción da gratis';
    else null;
  end case;

  if not sin_internet then
    -- The till has checked the PIN before it asked for the reason. What that check allowed is this void.
    perform privado.gastar_permiso(pedido.branch_id);
  end if;
  quitados = least(greatest(cuantos, 1), renglon.quantity);
  insert into public.voided_order_items (order_id, product_name, quantity, unit_price, subtotal, void_reason, voided_at,
    op_id)
  values (pedido.id, renglon.product_name, quitados, renglon.unit_price, renglon.unit_price * quitados,
    privado.recortar(motivo), greatest(privado.hora_de_captura(hora), renglon.created_at), operacion);
  if quitados = renglon.quantity then
    delete from public.order_items i where i.id = linea;
  else
    update public.order_items i set quantity = i.quantity - quitados, subtotal = i.unit_price * (i.quantity - quitados)
    where i.id = linea;
  end if;
  -- Together they never exceed what is left of the dishes; loyalty balance that these no longer need goes back.
  platillos = greatest(pedido.total - pedido.delivery_fee, 0);
  pedido.total = greatest(pedido.total - renglon.unit_price * quitados, 0);
  quedan = greatest(pedido.total - pedido.delivery_fee, 0);
  tope = least(quedan, pedido.club_usado
    + privado.descuento_tras_anular(pedido.discount_amount - pedido.club_usado, platillos, quedan));
  update public.orders o set total = pedido.total, discount_amount = tope, club_usado = least(o.club_usado, tope)
  where o.id = pedido.id;
  if not exists (select from public.order_items i where i.order_id = pedido.id) then
    perform privado.cancelar(pedido.id, 'Sin productos: ' || motivo);
    return true;
  elsif pedido.club_usado > tope then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    values (pedido.company_id, pedido.customer_id, 'reverso', pedido.club_usado - tope, pedido.id);
  end if;
  perform privado.devolver_lo_que_sobra(pedido.id, pedido.total - tope, 'pago_de_mas',
    format('Se quitó %s × %s', quitados, renglon.product_name));
  return true;
end $$;

grant select, insert on privado.cuentas_anteriores to service_role;

grant select on privado.devoluciones to service_role;

-- <<<
