-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.ultimo_conteo;

drop function privado.se_ofrece;

-- Gives everybody what his repeating checklists ask of him today, in one restaurant or in all. A pattern's due date is
-- the next day to give; days on which nothing ran are not made up for, since nobody opens yesterday's kitchen. A pattern
-- ends when it is completed, and rests as long as its template is switched off, or its person shut out or not of the branch.
create or replace function privado.repartir_checklists(empresa uuid default null) returns void language sql set search_path = ''
as $$
  with tocan as (
    select a.id, d.hoy
    from public.checklist_assignments a
    join public.checklist_templates t on t.id = a.template_id and t.is_active
    join public.branches b on b.id = a.branch_id and b.is_active
    join public.profiles p on p.user_id = a.assigned_to and p.company_id = b.company_id
    join auth.users u on u.id = p.user_id and (u.banned_until is null or u.banned_until <= now())
    join public.user_roles r on r.user_id = p.user_id and r.company_id = b.company_id
      and (r.role in ('admin', 'co_admin') or exists (select from public.user_branches s
        where s.user_id = p.user_id and s.branch_id = b.id))
    cross join lateral (select privado.jornada(b.id) as hoy) d
    where a.recurring_days is not null and a.status not in ('completed', 'cancelled') and a.due_date <= d.hoy
      and (empresa is null or b.company_id = empresa)
    order by a.id
    for no key update of a
  ), dadas as (
    insert into public.checklist_assignments
      (branch_id, template_id, assigned_to, assigned_by, due_date, due_time, pattern_id)
    select a.branch_id, a.template_id, a.assigned_to, a.assigned_by, tocan.hoy, a.due_time, a.id
    from tocan join public.checklist_assignments a using (id)
    where to_char(tocan.hoy, 'FMday') = any (a.recurring_days)
    -- Somebody else may be at it, such as the administrator who has just added the pattern.
    on conflict (pattern_id, due_date) do nothing
  )
  update public.checklist_assignments a
  set due_date = (select min(tocan.hoy + n) from generate_series(1, 7) n
    where to_char(tocan.hoy + n, 'FMday') = any (a.recurring_days))
  from tocan where a.id = tocan.id
$$;

-- A checklist without an hour has the whole day, until the branch has served it. An hour of the night is that of its closing,
-- after midnight: at eight in the evening nobody can have done yet what is due at half past one.
create or replace function privado.vencer_checklists() returns void language sql set search_path = ''
as $$
  update public.checklist_assignments a set status = 'overdue'
  from public.branches b join privado.business_settings h on h.branch_id = b.id
  cross join lateral (select greatest('04:00', case when h.web_close_time < h.web_open_time then h.web_close_time end) as fin) noche
  where b.id = a.branch_id and a.status = 'pending' and a.recurring_days is null and case
    when a.due_time is null then a.due_date < privado.jornada(b.id)
    else (a.due_date + (a.due_time::time <= noche.fin)::integer + a.due_time::time)
      at time zone privado.zona(b.company_id, b.id) <= now() end
$$;

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce((
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'por_pagar', privado.por_pagar(o),
    'devuelto', privado.devuelto_de(o.id),
    'branch', jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address),
      'timezone', privado.zona(b.company_id, b.id)),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o join public.branches b on b.id = o.branch_id
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
  ), privado.pedido_eliminado(p_company, p_token))
$$;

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

-- Whether a promotion is offered in this way of selling at this moment of the branch, while it serves that day. Hours that go
-- past midnight belong to the day on which they began, and what has no hour to end lasts as long as the evening. The tills know
-- the same rule as `promocionVigente`.
create or replace function privado.se_ofrece(promocion public.promotions, canal text, momento timestamp, dia date) returns boolean
language sql immutable set search_path = ''
as $$
  select promocion.is_active
    and (case canal when 'dine_in' then promocion.valid_dine_in when 'pickup' then promocion.valid_pickup
      else promocion.valid_delivery end)
    and case when promocion.valid_until_time < promocion.valid_from_time then empezo or sigue else empezo and sigue end
    and (promocion.valid_days = '{}' or (array['lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado',
      'domingo'])[extract(isodow from cuando - case when empezo then interval '0' else interval '1 day' end)::integer]
        = any (promocion.valid_days))
  from (select case when promocion.valid_until_time is null and dia < momento::date then dia + time '23:59:59'
    else date_trunc('second', momento) end as cuando) c
  cross join lateral (select
    coalesce(promocion.valid_from_time <= cuando::time, true) as empezo,
    coalesce(cuando::time <= promocion.valid_until_time, true) as sigue) horario
$$;

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it,
-- the dearest first. A dish that fits several of its slots takes the one that takes least.
create or replace function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as (
    select o.* from public.promotions o cross join privado.jornada(sucursal) dia
    where o.company_id = empresa and privado.se_ofrece(o, canal, now() at time zone privado.zona(empresa, sucursal), dia)
    -- Each promotion is tried with every piece, and visitors of all restaurants wait for one another here.
    order by o.created_at desc, o.id limit 100
  ), huecos as (
    select s.promotion_id, s.must_be_participant, case when not s.must_be_participant then s.category_id end as categoria,
      sum(s.quantity) as cuantos
    from public.promotion_items s where s.promotion_id in (select id from ofertas) group by 1, 2, 3
  ), encajes as materialized (
    select o.id, h.must_be_participant, h.categoria, h.cuantos::integer, l.precio, l.cantidad
    from unnest(lineas) l
    join public.products p on p.id = l.product_id
    cross join ofertas o
    cross join lateral (
      select h.* from huecos h
      where h.promotion_id = o.id and case
        when h.must_be_participant then exists (select from public.product_promotions x
          where x.promotion_id = o.id and x.product_id = p.id)
        else coalesce(h.categoria = p.category_id, true) end
      order by h.must_be_participant desc, h.categoria limit 1
    ) h
  ), puestos as (
    select e.id, e.precio, (row_number() over (partition by e.id, e.must_be_participant, e.categoria
      order by e.precio desc) - 1)::integer / e.cuantos as vez
    from encajes e cross join generate_series(1, e.cantidad)
  ), llenas as (
    select o.id, o.name, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    group by o.id, o.name, o.promotion_type, o.price, v.vez
    having count(*) = (select sum(h.cuantos) from huecos h where h.promotion_id = o.id)
  )
  select name, sum(ahorro) from llenas group by id, name having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

-- The last count of an account. One that was written down on its own day, or in the night after it, counts from that
-- moment: the evening's drawers are closed after midnight, and their cash was counted with the rest. An older one counts from
-- the end of its day.
--   del: the day that it was written down for
--   corte: sales and cash drawers count from here on
--   visto: what has only a date counts when its (date, created_at) comes after (fecha, visto)
create or replace function privado.ultimo_conteo(sucursal uuid, de text)
returns table (fecha date, monto numeric, corte timestamptz, visto timestamptz, del date) language sql stable rows 1
set search_path = ''
as $$
  select case when d.al_momento then greatest(c.fecha, (c.created_at at time zone z.zona)::date) else c.fecha end, c.monto,
    case when d.al_momento then c.created_at else d.fin end, case when d.al_momento then c.created_at else 'infinity' end, c.fecha
  from public.saldos_movimientos c
  cross join lateral (select privado.zona(c.company_id, c.branch_id) as zona) z
  cross join lateral (select (c.fecha + 1)::timestamp at time zone z.zona as fin,
    c.created_at < (c.fecha + 1 + time '06:00') at time zone z.zona as al_momento) d
  where c.branch_id = sucursal and c.cuenta = de and c.tipo = 'conteo'
  order by c.fecha desc, c.created_at desc limit 1
$$;

-- Payments of customers count when they were charged, those on the site when they were ordered. What guests left at the
-- terminal, and no till recorded, is in the bank too, and belongs to the staff. All expenses leave the
-- bank, debts on the day on which they are paid. Dates that have not come yet have moved nothing.
create or replace function privado.saldo_del_banco(sucursal uuid) returns jsonb language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- Few accounts are split, and their payments are looked up one by one. A join of another kind would read all there are.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  hoy date := privado.hoy(empresa, sucursal);
  c record;
  cobros record;
  terminales record;
  movidos record;
begin
  select * into c from privado.ultimo_conteo(sucursal, 'banco');
  if not found then
    return jsonb_build_object('saldo', 0, 'conteo', null, 'entradas', '{}'::jsonb, 'salidas', '{}'::jsonb);
  end if;
  select coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta'), 0) as terminal,
    coalesce(sum(p.propina) filter (where p.metodo = 'tarjeta'), 0) as propinas,
    coalesce(sum(p.cobrado) filter (where p.metodo = 'transferencia'), 0) as transferencias,
    coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta_web' and p.created_at >= c.corte), 0) as en_linea,
    count(*) filter (where p.metodo = 'tarjeta_web' and p.created_at >= c.corte) as pagos_en_linea
  into cobros
  from public.pagos_de_pedidos p where p.branch_id = sucursal and p.paid_at >= c.corte;
  select * into terminales from privado.de_terminales(sucursal, c.corte, 'infinity');
  select coalesce(sum(m.monto) filter (where m.cuenta = 'banco' and m.monto > 0), 0) as entran,
    coalesce(-sum(m.monto) filter (where m.cuenta = 'banco' and m.monto < 0), 0) as salen,
    coalesce(-sum(m.monto) filter (where m.tipo = 'propinas'), 0) as propinas
  into movidos
  from public.saldos_movimientos m
  where m.branch_id = sucursal and m.tipo <> 'conteo' and (m.fecha, m.created_at) > (c.fecha, c.visto) and m.fecha <= hoy;

  return privado.cuenta_con_saldo(
    jsonb_build_object('fecha', c.del, 'monto', c.monto),
    jsonb_build_object(
      'terminal', cobros.terminal + terminales.propinas - terminales.comision,
      'en_linea', cobros.en_linea - coalesce(privado.comision_en_linea(empresa, cobros.en_linea, cobros.pagos_en_linea), 0),
      'transferencias', cobros.transferencias,
      'otros_ingresos', (select coalesce(sum(i.amount), 0) from public.additional_income i
        where i.branch_id = sucursal and (i.income_date, i.created_at) > (c.fecha, c.visto) and i.income_date <= hoy),
      'movimientos', movidos.entran),
    jsonb_build_object(
      'gastos', (
        select coalesce(sum(g.amount), 0) from public.expenses g
        cross join lateral (select case when g.por_pagar_a is null then g.expense_date else g.pagado_en end as dia) p
        where g.branch_id = sucursal and (p.dia, coalesce(g.pago_anotado_at, g.created_at)) > (c.fecha, c.visto) and p.dia <= hoy),
      'nomina', (select coalesce(sum(n.monto), 0) from public.pagos_nomina n
        where n.branch_id = sucursal and (n.fecha, n.created_at) > (c.fecha, c.visto) and n.fecha <= hoy),
      'fijos', (select coalesce(sum(f.monto), 0) from public.pagos_fijos f
        where f.branch_id = sucursal and (f.fecha, f.created_at) > (c.fecha, c.visto) and f.fecha <= hoy),
      'repartos', (select coalesce(sum(r.monto), 0) from public.inversion_repartos r
        where r.branch_id = sucursal and (r.fecha, r.created_at) > (c.fecha, c.visto) and r.fecha <= hoy),
      'movimientos', movidos.salen))
    || jsonb_build_object('propinas',
      jsonb_build_object('cobradas', cobros.propinas + terminales.propinas, 'pagadas', movidos.propinas, 'desde', c.del));
end $$;

-- A drawer brings what was counted in it beyond the cash with which it was opened; until then, what should be there.
create or replace function privado.saldo_en_efectivo(sucursal uuid) returns jsonb language plpgsql stable set search_path = ''
as $$
declare
  hoy date := privado.hoy(privado.empresa_de_sucursal(sucursal), sucursal);
  c record;
  movidos record;
begin
  select * into c from privado.ultimo_conteo(sucursal, 'efectivo');
  if not found then
    return jsonb_build_object('saldo', 0, 'conteo', null, 'entradas', '{}'::jsonb, 'salidas', '{}'::jsonb);
  end if;
  select coalesce(sum(m.monto) filter (where m.monto > 0), 0) as entran,
    coalesce(-sum(m.monto) filter (where m.monto < 0), 0) as salen
  into movidos
  from public.saldos_movimientos m
  where m.branch_id = sucursal and m.cuenta = 'efectivo' and m.tipo <> 'conteo' and not m.de_caja
    and (m.fecha, m.created_at) > (c.fecha, c.visto) and m.fecha <= hoy;
  return privado.cuenta_con_saldo(
    jsonb_build_object('fecha', c.del, 'monto', c.monto),
    jsonb_build_object(
      'cortes', (select coalesce(sum(s.actual_cash - s.opening_balance), 0) from public.cash_register_sessions s
        where s.branch_id = sucursal and s.closed_at >= c.corte),
      'caja_abierta', (
        select coalesce(sum(a.efectivo - s.opening_balance), 0)
        from public.cash_register_sessions s cross join lateral privado.arqueo(s) a
        where s.branch_id = sucursal and s.status = 'open'),
      'movimientos', movidos.entran),
    jsonb_build_object('movimientos', movidos.salen));
end $$;

-- Refuses promotions that are not offered at this moment or of which a dish is missing: what is left could be free food.
create or replace function privado.revisar_promociones(sucursal uuid, canal text, lineas privado.linea[],
  momento timestamptz default now()) returns void language plpgsql stable set search_path = ''
as $$
declare
  zona text := (select coalesce(b.timezone, e.timezone)
    from public.branches b join public.companies e on e.id = b.company_id where b.id = sucursal);
  hace_media_hora timestamptz := momento - interval '30 minutes';
  promocion record;
begin
  for promocion in
    select o.id, o.name, array_agg(l.product_id order by l.ordinality) as elegidos,
      -- What was offered half an hour ago may still be on a ticket.
      privado.se_ofrece(o, canal, momento at time zone zona, privado.jornada(sucursal, momento))
        or privado.se_ofrece(o, canal, hace_media_hora at time zone zona, privado.jornada(sucursal, hace_media_hora)) as vigente
    from unnest(lineas) with ordinality l join public.promotions o on o.id = l.promo_id
    group by l.promo_grupo, o.id
  loop
    if not promocion.vigente then
      raise exception 'La promoción "%" no está disponible ahora', promocion.name;
    end if;
    -- The number of dishes is compared first: a promotion of a billion dishes would be laid out one by one.
    if cardinality(promocion.elegidos) is distinct from
      (select sum(s.quantity) from public.promotion_items s where s.promotion_id = promocion.id)
    or exists (
      select from (
        select s.*, row_number() over (order by s.id, vez) as lugar
        from public.promotion_items s cross join generate_series(1, s.quantity) vez
        where s.promotion_id = promocion.id
      ) s
      full join unnest(promocion.elegidos) with ordinality e (product_id, lugar) using (lugar)
      left join public.products p on p.id = e.product_id
      where s.id is null or p.id is null or case
        when s.must_be_participant then not exists (select from public.product_promotions x
          where x.promotion_id = s.promotion_id and x.product_id = p.id)
        else s.category_id <> p.category_id end)
    then
      raise exception 'La promoción "%" está incompleta: quítala y agrégala de nuevo', promocion.name;
    end if;
  end loop;
end $$;

-- <<<
