-- What left a branch without being paid at its price: who took it off, on which evening, and when the backend heard of it. No
-- reference to the order: the ledger outlives a deleted sale, as that of the stock does.
create table privado.sin_venta (
  id bigint generated always as identity primary key,
  branch_id uuid not null references public.branches,
  dia date not null,
  clase text not null check (clase in ('anulado', 'cortesia')),
  platillos bigint not null default 0,
  monto numeric(12, 2) not null,
  motivo text,
  order_id uuid,
  quien uuid default auth.uid(),
  cuando timestamptz not null default now()
);
create index on privado.sin_venta (branch_id, dia);
-- The day on which a restaurant is updated keeps what it had. Nobody knows any more whose hand it was.
insert into privado.sin_venta (branch_id, dia, clase, platillos, monto, motivo, order_id, quien, cuando)
select v.branch_id, (v.cuando at time zone privado.zona(v.company_id, v.branch_id))::date, v.clase, v.platillos, v.monto,
  v.motivo, v.id, null, v.cuando
from (
  select o.company_id, o.branch_id, o.id, 'anulado' as clase, v.quantity as platillos, v.subtotal as monto,
    v.void_reason as motivo, v.voided_at as cuando
  from public.voided_order_items v join public.orders o on o.id = v.order_id where v.voided_at > now() - interval '2 days'
  union all
  select o.company_id, o.branch_id, o.id, 'cortesia', 0, o.discount_amount - o.club_usado, o.discount_reason, o.created_at
  from public.orders o
  where o.created_at > now() - interval '2 days' and o.status = 'pagado' and o.discount_amount > o.club_usado
    and (o.discount_reason ~* 'cortes[iíÍ]a' or o.discount_amount - o.club_usado >= o.total - o.delivery_fee)
) v;
-- Whose hand it was. Of what is there already nobody knows.
alter table public.voided_order_items add column quien uuid default auth.uid();
alter table public.club_movimientos add column quien uuid default auth.uid();
alter table public.stock_movements add column quien uuid default auth.uid();
alter table public.bodega_movimientos add column quien uuid default auth.uid();
select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The club as a customer sees it on this day. For nobody: its rules.
create or replace function privado.club_ficha(empresa uuid, cliente uuid, dia date) returns jsonb language plpgsql
set search_path = ''
as $$
declare
  reglas public.club_config := (select c from public.club_config c where c.company_id = empresa);
  socio public.club_miembros := (select m from public.club_miembros m where m.customer_id = cliente);
  saldo numeric := privado.club_abrir_saldo(socio.customer_id, '{}');
  compras numeric := privado.club_compras(cliente);
begin
  return jsonb_build_object(
    'activo', coalesce(reglas.activo, false),
    'pct_base', reglas.pct_base, 'pct_dias', reglas.pct_dias, 'dias_dobles', reglas.dias_dobles,
    'bono_bienvenida', reglas.bono_bienvenida, 'bono_compra_min', reglas.bono_compra_min,
    'minimo_uso', reglas.minimo_uso, 'umbral_oro', reglas.umbral_oro, 'ventana_oro_dias', reglas.ventana_oro_dias,
    'cumple_multiplicador', reglas.cumple_multiplicador,
    'miembro', socio.customer_id is not null, 'codigo', socio.codigo, 'saldo', saldo,
    'puede_usar', coalesce(reglas.activo and saldo > 0 and saldo >= reglas.minimo_uso, false),
    'vence_at', privado.club_vence_at(socio.customer_id),
    'nivel', case when compras >= reglas.umbral_oro then 'oro' else 'clasico' end,
    'gasto_ventana', compras, 'falta_oro', greatest(reglas.umbral_oro - compras, 0),
    'pct_hoy', coalesce(privado.club_porcentaje(cliente, dia),
      case when extract(isodow from dia)::integer = any (reglas.dias_dobles) then reglas.pct_dias else reglas.pct_base end),
    'cumple', (select k.cumple from public.customers k where k.id = cliente),
    'movimientos', (
      select coalesce(jsonb_agg(to_jsonb(v)), '[]') from (
        select v.created_at, v.tipo, v.monto, o.order_number,
          -- Guests read their own sheet, too: who gave the balance is for the managers.
          case when v.tipo = 'ajuste' and privado.tiene_rol('admin', 'co_admin')
            then concat_ws(' · ', v.nota, (select p.full_name from public.profiles p where p.user_id = v.quien))
            else v.nota end as nota
        from public.club_movimientos v left join public.orders o on o.id = v.order_id
        where v.customer_id = cliente order by v.created_at desc limit 30
      ) v));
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

-- What a branch gave away, threw away and missed on one of its days.
create or replace function public.control_del_dia(p_company uuid, p_fecha date, p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  dia record;
  sin_venta record;
  cortes record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_company is distinct from privado.empresa() then
    raise exception 'No tienes permiso para esto';
  end if;
  select * into dia from privado.periodo(array[p_branch], p_fecha, p_fecha);
  select coalesce(sum(v.platillos) filter (where v.clase = 'anulado'), 0) as platillos,
    coalesce(sum(v.monto) filter (where v.clase = 'anulado'), 0) as monto,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia'), 0) as cortesias into sin_venta
  from privado.sin_venta v where v.branch_id = p_branch and v.dia = p_fecha;
  select count(*) as cuantos, coalesce(sum(s.discrepancy), 0) as diferencia into cortes
  from public.cash_register_sessions s
  where s.branch_id = p_branch and s.closed_at >= dia.abre and s.closed_at < dia.cierra;
  return jsonb_build_object(
    'anulados', sin_venta.platillos, 'anulados_monto', sin_venta.monto,
    'cortesias_caja_monto', sin_venta.cortesias,
    'consumo', (
      select coalesce(jsonb_object_agg(c.kind, jsonb_build_object('valor', c.valor)), '{}') from (
        select i.kind, sum(i.quantity * i.unit_price) as valor from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha = p_fecha group by i.kind) c),
    'cierres', cortes.cuantos, 'caja_diferencia', cortes.diferencia);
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

-- Writes down what leaves the house without being paid at its price, for "Control de hoy": by whom, and on the evening in
-- which the backend heard of it. A device's clock has no say, and nobody can take it back: the ledger outlives a deleted
-- sale.
create or replace function privado.anotar_sin_venta(sucursal uuid, clase text, platillos bigint, monto numeric, motivo text, pedido uuid)
returns void language sql set search_path = ''
as $$
  insert into privado.sin_venta (branch_id, dia, clase, platillos, monto, motivo, order_id)
  select sucursal, privado.jornada(sucursal), clase, coalesce(platillos, 0), monto, motivo, pedido
  where monto > 0 or platillos > 0
$$;

create or replace function public.cancelar_pedido(p_order_id uuid, p_motivo text) returns void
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

-- <<<
