-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.eliminar_venta;

drop function public.cancelar_pedido;

drop function privado.anular;

drop function public.void_order_item;

drop function public.void_order_item_offline;

-- Takes an account out of the sales, gives back what it had taken from the stock and the club, and keeps who did it and
-- why. A cash session that is closed stays as it was counted.
create or replace function public.eliminar_venta(p_order_ids uuid[], p_justificacion text, p_visto jsonb default null) returns jsonb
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
    sum(o.total - o.discount_amount) as total, count(*) filter (where o.status <> 'cancelado') as vigentes,
    bool_and(o.status = 'pagado') as cobrada
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = any (privado.sucursales());
  if cuenta.pedidos = 0 then
    return (select '{"repetido": true}'::jsonb where exists (select from public.deleted_sales_audit a
      where a.branch_id = any (privado.sucursales()) and a.order_ids @> ids and ids <> '{}'));
  end if;
  if cuenta.pedidos < cardinality(ids) or cuenta.sucursales > 1 then
    raise exception 'La cuenta cambió: revísala y vuelve a intentar' using hint = 'cuenta_cambiada';
  end if;
  perform privado.exigir_cuenta_vista(p_visto,
    jsonb_build_object('pedidos', cuenta.vigentes, 'total', cuenta.total, 'cobrada', cuenta.cobrada));
  -- Orders of a table that were paid together are one sale, of the day on which it began. Whoever looks at today alone
  -- sees those after midnight, and would leave the others in the books.
  cuenta.desde = least(cuenta.desde, (
    select min(o.created_at) from public.orders n
    join public.orders o on o.branch_id = n.branch_id and o.paid_at = n.paid_at and o.table_id = n.table_id
    where n.id = any (ids) and not n.is_takeaway and not o.is_takeaway));
  if privado.rol() = 'encargado' and (cuenta.desde at time zone privado.zona(cuenta.empresa, cuenta.sucursal))::date
    < privado.jornada(cuenta.sucursal)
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
      from public.voided_order_items v where v.order_id = any (ids) having count(*) > 0), (
      select format('Se habían descontado %s (%s)', privado.con_moneda(cuenta.empresa, sum(o.discount_amount - o.club_usado)),
        left(string_agg(distinct coalesce(privado.motivo_sin_saldo(o.discount_reason), 'Descuento'), ', '), 1000))
      from public.orders o where o.id = any (ids) and o.discount_amount > o.club_usado having count(*) > 0)), auth.uid(), (
      select s.id from public.orders o join public.cash_register_sessions s on s.branch_id = o.branch_id
        and (s.id = o.cash_session_id or o.cash_session_id is null and o.paid_at between s.opened_at and s.closed_at)
      where o.id = any (ids) and o.status = 'pagado' and s.status = 'closed' order by s.opened_at limit 1));
  -- What was taken off when it was charged has been written down then.
  perform privado.anotar_sin_venta(cuenta.sucursal, 'anulado', sum(i.platillos)::bigint,
    sum(o.total - o.delivery_fee - case o.status when 'pagado' then o.discount_amount - o.club_usado else 0 end),
    'Venta eliminada: ' || privado.recortar(p_justificacion), ids[1])
  from public.orders o
  cross join lateral (select sum(i.quantity) as platillos from public.order_items i where i.order_id = o.id) i
  where o.id = any (ids) and o.status <> 'cancelado';
  perform privado.club_revertir(ids);
  perform privado.devolver_lo_que_sobra(id, 0, 'pago_de_mas', 'Eliminación') from unnest(ids) id;
  delete from public.orders o where o.id = any (ids);
  perform privado.actualizar_mesas(cuenta.mesas);
  hubo_descuento = privado.devolver_recetas(ids);
  return jsonb_build_object('repetido', false, 'sin_inventario', not hubo_descuento);
end $$;

create or replace function public.cancelar_pedido(p_order_id uuid, p_motivo text, p_visto jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  pedido public.orders;
begin
  perform privado.exigir_sesion();
  select * into pedido from public.orders o
  where o.id = p_order_id and o.branch_id = any (privado.sucursales()) for no key update;
  if not found then
    raise exception 'El pedido ya no existe';
  end if;
  perform privado.exigir(pedido.branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if pedido.status = 'cancelado' then
    return;
  end if;
  if pedido.status = 'pagado' then
    raise exception 'El pedido ya se cobró y no se puede cancelar';
  end if;
  if coalesce(btrim(p_motivo), '') = '' then
    raise exception 'Escribe el motivo de la cancelación';
  end if;
  perform privado.exigir_cuenta_vista(p_visto, jsonb_build_object('total', pedido.total - pedido.discount_amount,
    'piezas', (select sum(i.quantity) from public.order_items i where i.order_id = p_order_id),
    'entregado', exists (select from public.delivery_assignments a where a.order_id = p_order_id and a.status = 'delivered')));
  if pedido.paid_online or not privado.tiene_rol('cajero') then
    perform privado.exigir_encargado(pedido.branch_id, 'La cancelación la');
  end if;
  perform privado.anotar_sin_venta(pedido.branch_id, 'anulado',
    (select sum(i.quantity) from public.order_items i where i.order_id = p_order_id), pedido.total - pedido.delivery_fee,
    privado.recortar(p_motivo), p_order_id);
  perform privado.cancelar(p_order_id, p_motivo);
end $$;

-- Takes so many of a line out of its order. False: the PIN is wrong.
create or replace function privado.anular(linea uuid, escrito text, motivo text, cuantos integer, operacion uuid,
  hora timestamptz, sin_internet boolean, visto jsonb) returns boolean language plpgsql set search_path = ''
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
    -- Somebody on line has taken off the same. Refused, it would hold back the charge that waits behind it.
    if sin_internet and exists (select from public.orders o
      where o.id::text = visto ->> 'pedido' and o.branch_id = any (privado.sucursales()))
    then
      return true;
    end if;
    raise exception 'El producto ya no está en la cuenta' using hint = 'cuenta_cambiada';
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
    when not found then raise exception 'El producto ya no está en la cuenta' using hint = 'cuenta_cambiada';
    when pedido.status = 'pagado' then raise exception 'La cuenta ya se cobró';
    when pedido.status = 'cancelado' then raise exception 'El pedido está cancelado';
    when coalesce(btrim(motivo), '') = '' then raise exception 'Escribe la razón de la eliminación';
    when not sin_internet and renglon.unit_price > 0 and exists (select from public.order_items i
        where i.order_id = pedido.id and i.promo_grupo = renglon.promo_grupo and i.unit_price = 0) then
      raise exception 'Elimina primero lo que la promoción da gratis';
    else null;
  end case;

  -- The till has checked the PIN before it asked for the reason. What that check allowed is this void, also when a queue
  -- brings it; one that has waited there does not use up what a manager has allowed since.
  perform privado.gastar_permiso(pedido.branch_id, case when sin_internet then hora else 'infinity' end);
  cuantos = greatest(cuantos, 1);
  if not sin_internet then
    perform privado.exigir_cuenta_vista(visto, jsonb_build_object('cantidad', renglon.quantity));
  elsif renglon.quantity < (visto ->> 'cantidad')::integer then
    -- Of what ran out, somebody on line has taken off the same. What the till saw left is what its guests have paid.
    cuantos = cuantos - ((visto ->> 'cantidad')::integer - renglon.quantity);
    if cuantos <= 0 then
      return true;
    end if;
  end if;
  quitados = least(cuantos, renglon.quantity);
  insert into public.voided_order_items (order_id, product_name, quantity, unit_price, subtotal, void_reason, voided_at,
    op_id)
  values (pedido.id, renglon.product_name, quitados, renglon.unit_price, renglon.unit_price * quitados,
    privado.recortar(motivo), greatest(privado.hora_de_captura(hora), renglon.created_at), operacion);
  perform privado.anotar_sin_venta(pedido.branch_id, 'anulado', quitados, renglon.unit_price * quitados,
    privado.recortar(motivo), pedido.id);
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
    + privado.descuento_tras_anular(pedido.discount_amount - pedido.club_usado, platillos, quedan,
      privado.decimales(pedido.company_id)));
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

-- p_op_id: the device's key of the void. If the answer is lost, it comes again under the same key by the queue.
create or replace function public.void_order_item(p_item_id uuid, p_pin text, p_reason text, p_cantidad integer,
  p_op_id uuid default null, p_visto jsonb default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, null, false, p_visto) then
    return null;
  end if;
  return privado.rechazar('PIN incorrecto', 'pin_equivocado');
end $$;

create or replace function public.void_order_item_offline(p_op_id uuid, p_item_id uuid, p_pin text, p_reason text,
  p_cantidad integer, p_client_ts timestamptz, p_visto jsonb default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, p_client_ts, true, p_visto) then
    return '{"ok": true}';
  end if;
  return '{"ok": false, "error": "PIN incorrecto", "hint": "pin_equivocado"}';
end $$;

grant execute on function public.cancelar_pedido to authenticated;

grant execute on function public.void_order_item to authenticated;

grant execute on function public.void_order_item_offline to authenticated;

grant execute on function public.eliminar_venta to authenticated;

-- <<<
