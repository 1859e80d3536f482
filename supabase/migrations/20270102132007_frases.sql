-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- When the people of the team were last there, and who is shut out. A till stays signed in for months: its session is renewed
-- each hour.
create or replace function public.usuarios_estado() returns table (user_id uuid, ultimo_acceso timestamptz, desactivado boolean)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, greatest(a.last_sign_in_at, (select max(s.refreshed_at) from auth.sessions s where s.user_id = a.id)),
    coalesce(a.banned_until > now(), false)
  from public.profiles p
  join auth.users a on a.id = p.user_id
  where p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and p.user_id not in (select privado.pantallas())
$$;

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
    array_agg(privado.motivo_sin_saldo(o.discount_reason)) as motivos,
    -- Coupons and promotions of the site are given by nobody at the till.
    coalesce(sum(o.discount_amount - o.club_usado) filter (where o.source = 'web' or o.is_call_center), 0) as promocion,
    sum(o.delivery_fee) as envio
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
  -- What was charged without network is paid and the guests are gone: what another device sent to their table since stays
  -- open by itself, and the sale counts.
  if p_paid_at is null then
    perform privado.exigir_cuenta_vista(jsonb_build_object('pedidos', ids),
      jsonb_build_object('pedidos', privado.cuenta_de(ids)));
  end if;

  if not pagada_en_linea then
    descuento = least(greatest(round(coalesce(p_descuento, 0), 2), 0), cuenta.total - cuenta.club);
    if privado.rebaja_mas(empresa, descuento, cuenta.descuento) then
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
    -- What is taken off by hand is a courtesy by any name, and so is an account that costs nothing else.
    perform privado.anotar_sin_venta(caja.branch_id, 'cortesia', 0, cuenta.rebaja + descuento
        - case when descuento < cuenta.total - cuenta.envio then least(cuenta.promocion, descuento) else 0 end,
      coalesce(motivo, array_to_string(cuenta.motivos, ' + ')), ids[1]);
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

  -- The restaurant owes its staff what guests left by card, and nobody else has seen them do so.
  if forma <> 'efectivo' and p_propina > 0.3 * (cuenta.total - p_propina)
    and p_propina > privado.como_en_mexico(empresa, 100)
  then
    perform privado.avisar(caja.branch_id, jsonb_build_object('order_id', ids[1]),
      format('Anotó %s de propina en una cuenta de %s', privado.con_moneda(empresa, p_propina),
        privado.con_moneda(empresa, cuenta.total - p_propina)));
  end if;

  -- The till tells its cashier that somebody looks whether these have come.
  perform privado.avisar(caja.branch_id, jsonb_build_object('order_id', ids[1]),
    format('Transferencia de %s cobrada sin internet: revisa que haya llegado', privado.con_moneda(empresa, p.monto))
      || coalesce(format(' (referencia %s)', nullif(privado.recortar(p.referencia, 120), '')), ''))
  from jsonb_to_recordset(pagos) p (metodo text, monto numeric, referencia text, offline boolean)
  where p.metodo = 'transferencia' and p.offline and p.monto > 0;

  update public.orders o
  set status = 'pagado', payment_method = forma, cash_session_id = caja.id,
    -- Not before the drawer was opened: today's cash would be a card's of a day whose slips were compared long ago.
    paid_at = greatest(privado.hora_de_captura(p_paid_at), cuenta.ultimo, caja.opened_at), customer_id = coalesce(o.customer_id, socio)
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

-- <<<
