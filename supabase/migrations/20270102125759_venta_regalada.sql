-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The code that allows balance to be used goes to this number.
create or replace function privado.avisar_de_otro_telefono() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  saldo numeric := (select sum(v.monto) from public.club_movimientos v where v.customer_id = new.id);
begin
  if saldo > 0 and not privado.tiene_rol('admin') and privado.sucursales() <> '{}' then
    perform privado.avisar_del_club((privado.sucursales())[1], jsonb_build_object('customer_id', new.id),
      format('Cambió el celular de %s de %s a %s, con %s de saldo', new.name, old.phone, new.phone,
        privado.con_moneda(new.company_id, saldo)));
  end if;
  return null;
end $$;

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
    -- Somebody may have been given the delivery, too.
    sum(greatest(o.total - o.delivery_fee - case o.status when 'pagado' then o.discount_amount - o.club_usado else 0 end, 0)),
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

-- <<<
