-- Six weeks of sales up to this moment, and the orders that are open right now.
--
-- What is ordered, by whom and how it is paid hangs on the order's name alone, so it is the same on every machine;
-- days and hours count back from now in the branch's own time zone.

-- Between 0 and 1, always the same for a name.
create function semilla.azar(nombre text) returns double precision language sql immutable
as $$ select ('x' || left(md5(nombre), 8))::bit(32)::bigint / 4294967296.0 $$;

-- Every way to order a dish, on a line from 0 to 1 on which popular ones take more room.
create table semilla.pedible as
select company_id, product_id, protein_id, nombre, precio, bebida, peso,
  sum(peso) over (partition by company_id order by nombre) / sum(peso) over (partition by company_id) as hasta
from (
  select p.company_id, p.id as product_id, r.id as protein_id, p.name || coalesce(' (' || r.name || ')', '') as nombre,
    coalesce(r.price, p.price) as precio, k.categoria in ('Bebidas', 'Cantina') as bebida,
    k.gusto::float8 / count(*) over (partition by p.id) as peso
  from semilla.carta k
  join products p on p.slug = k.slug
  left join product_proteins r on r.product_id = p.id
  where k.gusto > 0
) p;

-- One shift a day and branch; today's is still open in the houses of Comal Bravo.
create table semilla.turnos as
select semilla.id('turno/' || b.slug || '/' || hace) as id, b.id as branch_id, b.company_id, b.slug as sucursal,
  b.timezone as zona, hace, dia, v.al_dia,
  case when hace > 0 then mediodia else greatest(least(mediodia, now() - interval '3 hours'), mediodia - interval '12 hours') end as abre,
  case when hace > 0 then mediodia + interval '11 hours 50 minutes' end as cierra
from (values ('roma-norte', 22), ('cancun-centro', 14), ('providencia', 12)) as v (sucursal, al_dia)
join branches b on b.slug = v.sucursal
cross join generate_series(0, 42) hace
cross join lateral (select semilla.hoy(b.id) - hace as dia) d
cross join lateral (select (dia + time '12:00') at time zone b.timezone as mediodia) m;

create function semilla.vender() returns void language plpgsql
as $$
begin
  create table semilla.pedidos as
  select p.*, t.branch_id, t.company_id, t.sucursal, t.id as turno, t.zona, c.slug as empresa, momento,
    momento + case tipo when 'dine_in' then 45 + espera * 40 when 'pickup' then 14 + espera * 14 else 32 + espera * 20 end
      * interval '1 minute' as pagado
  from semilla.turnos t
  join companies c on c.id = t.company_id
  cross join lateral (
    select t.sucursal || '/' || t.hace || '/' || n as nombre, n
    from generate_series(1, round(t.al_dia * (array[0.7, 0.95, 0.8, 1, 1.25, 1.35, 1])[extract(isodow from t.dia)::int]
      * (0.85 + 0.3 * semilla.azar(t.sucursal || t.hace)))::int) n
  ) s
  cross join lateral (
    select s.nombre, semilla.id(s.nombre) as id, semilla.azar(s.nombre || 'espera') as espera,
      semilla.azar(s.nombre || 'pago') as pago, semilla.azar(s.nombre || 'propina') as propina,
      semilla.azar(s.nombre || 'trato') as trato,
      case when azar < 0.6 then 'dine_in' when azar < 0.8 then 'pickup' else 'delivery' end as tipo,
      azar between 0.74 and 0.8 or azar > 0.9 as web
    from (select semilla.azar(s.nombre || 'tipo') as azar) a
  ) p
  cross join lateral (
    -- People come at noon and, more of them, at night.
    select t.abre + case when t.hace > 0
      then ((array[1, 1, 2, 2, 2, 3, 4, 6, 7, 7, 8, 8, 8, 9, 9, 9])[1 + floor(semilla.azar(s.nombre || 'hora') * 16)::int]
        + semilla.azar(s.nombre || 'minuto')) * interval '1 hour'
      else semilla.azar(s.nombre || 'hora') * (now() - interval '90 minutes' - t.abre) end as momento
  ) m
  -- Today has only come as far as it has.
  where t.hace > 0 or (momento > t.abre and s.n <= 4 + extract(epoch from now() - t.abre) / 3600 * t.al_dia / 11);
  create index on semilla.pedidos (id);

  -- Lines: what was chosen, in one round or in two.
  create table semilla.lineas as
  select p.id as pedido, ronda, e.product_id, e.protein_id, e.nombre, e.precio, sum(cantidad)::int as cantidad,
    null::uuid as promocion, null::text as grupo
  from semilla.pedidos p
  cross join lateral (
    select p.nombre || '/' || i as nombre, case when i > 3 and p.tipo = 'dine_in' then 2 else 1 end as ronda
    from generate_series(1, 2 + floor(semilla.azar(p.nombre || 'lineas') * 4)::int) i
  ) l
  cross join lateral (
    select * from semilla.pedible e
    where e.company_id = p.company_id and e.hasta > semilla.azar(l.nombre) * 0.999999 order by e.hasta limit 1
  ) e
  cross join lateral (
    select 1 + floor(semilla.azar(l.nombre || 'cuantos') * case when e.precio < 60 then 4 when e.precio < 120 then 2 else 1.3 end)
      as cantidad
  ) c
  group by p.id, ronda, e.product_id, e.protein_id, e.nombre, e.precio;

  -- On the days of a two-for-one, every fourth table takes it: the second of two equal dishes is paid, the first free.
  insert into semilla.lineas
  select p.id, 1, d.id, null, d.name || case when gratis then ' (GRATIS - ' else ' (' end || o.name || ')',
    case when gratis then 0 else d.price end, 1, o.id, 'promo-' || left(md5(p.nombre), 13)
  from semilla.pedidos p
  join semilla.promociones s on s.empresa = p.empresa and s.tipo = 'discount_cheapest' and s.cantidad = 2
  join promotions o on o.id = semilla.id('promocion/' || s.nombre)
  join products d on d.id = semilla.id('producto/' || s.participantes[1])
  cross join unnest(array[true, false]) gratis
  where p.tipo = 'dine_in' and p.trato < 0.25 and not p.web
    and (array['lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado', 'domingo'])
      [extract(isodow from p.momento at time zone p.zona)::int] = any (s.dias);

  create table semilla.cuentas as
  select p.id, suma + envio as total, envio, descuento, motivo,
    case when p.tipo = 'dine_in' and p.propina > 0.3 or p.tipo = 'delivery' and p.propina > 0.8
      then round((suma + envio - descuento) * (array[0.1, 0.1, 0.12, 0.15])[1 + floor(p.propina * 4)::int]) else 0 end as propina,
    case when p.web and p.pago < 0.6 then 'tarjeta_web' when p.pago < 0.44 then 'efectivo' when p.pago < 0.84 then 'tarjeta'
      when p.pago < 0.93 then 'transferencia' when p.tipo = 'delivery' then 'app' else 'mixto' end as metodo
  from semilla.pedidos p
  join (select pedido, sum(precio * cantidad) as suma from semilla.lineas group by pedido) l on l.pedido = p.id
  cross join lateral (
    select case when p.tipo <> 'delivery' then 0 else
      (select delivery_fee from business_settings s where s.branch_id = p.branch_id) end as envio
  ) e
  cross join lateral (
    select case when p.trato > 0.985 then suma when p.trato > 0.94 then round(suma * 0.1, 2) else 0 end as descuento,
      case when p.trato > 0.985 then 'Cortesía: Invita la casa' when p.trato > 0.94 then
        case when p.web then 'Cupón BIENVENIDA' else 'Descuento 10 %' end end as motivo
  ) d;
  create index on semilla.cuentas (id);

  insert into cash_register_sessions (id, user_id, branch_id, status, opened_at, closed_at, opening_balance)
  select t.id, semilla.persona(c.slug, 'cajero'), t.branch_id,
    case when hace = 0 and c.slug = 'demo' then 'open' else 'closed' end, t.abre,
    case when hace > 0 then t.cierra when c.slug <> 'demo' then now() - interval '5 minutes' end, 1500
  from semilla.turnos t join companies c on c.id = t.company_id;

  insert into orders (id, branch_id, order_number, created_at, status, order_type, source, is_takeaway, is_call_center,
    table_id, guests, waiter_id, driver_id, customer_id, customer_name, customer_phone, customer_address, delivery_lat,
    delivery_lng, total, delivery_fee, discount_amount, discount_reason, tips, paid_online, payment_method,
    cash_session_id, paid_at, cancelled_at, cancelled_by, cancel_reason)
  select p.id, p.branch_id,
    case when telefonico then 'CC-' || left(p.id::text, 12)
      else (1000 + row_number() over (partition by p.company_id order by p.momento))::text end,
    p.momento, case when anulado then 'cancelado' else 'pagado' end, p.tipo, case when p.web then 'web' else 'local' end,
    p.tipo <> 'dine_in', telefonico, m.id, case when p.tipo = 'dine_in' then 1 + floor(p.espera * 5)::int end,
    case when not p.web then semilla.persona(p.empresa, case when telefonico then 'call_center'
      when p.tipo = 'dine_in' and p.sucursal <> 'cancun-centro' then 'mesero' else 'cajero' end) end,
    case when p.tipo = 'delivery' and not anulado then semilla.persona(p.empresa, 'repartidor') end,
    k.id, k.name, k.phone, d.address, d.latitude, d.longitude,
    a.total, a.envio, a.descuento, a.motivo, case when anulado then 0 else a.propina end,
    a.metodo = 'tarjeta_web' and not anulado, case when not anulado then a.metodo end, case when not anulado then p.turno end,
    case when not anulado then p.pagado end, case when anulado then p.momento + interval '9 minutes' end,
    case when anulado then semilla.persona(p.empresa, 'encargado') end, case when anulado then 'El cliente ya no quiso esperar' end
  from semilla.pedidos p
  join semilla.cuentas a using (id)
  cross join lateral (
    select p.pago > 0.985 as anulado, p.tipo = 'delivery' and not p.web and p.espera < 0.4 as telefonico
  ) x
  left join lateral (
    select t.id from restaurant_tables t
    where t.branch_id = p.branch_id and p.tipo = 'dine_in' order by semilla.azar(p.nombre || t.table_number) limit 1
  ) m on true
  left join lateral (
    select c.* from customers c
    join branches b on b.id = p.branch_id and left(b.phone, 2) = left(c.phone, 2)
    where c.company_id = p.company_id and (p.tipo = 'delivery' or p.web) order by semilla.azar(p.nombre || c.phone) limit 1
  ) k on true
  left join customer_addresses d on d.customer_id = k.id and p.tipo = 'delivery';

  insert into order_items (id, order_id, branch_id, batch_id, product_id, product_name, protein_id, promo_id, promo_grupo,
    quantity, unit_price, subtotal, created_at)
  select semilla.id(l.pedido || l.nombre || l.ronda), l.pedido, p.branch_id, semilla.id(l.pedido || '/ronda/' || l.ronda),
    l.product_id, l.nombre, l.protein_id, l.promocion, l.grupo, l.cantidad, l.precio, l.precio * l.cantidad,
    p.momento + (l.ronda - 1) * interval '22 minutes'
  from semilla.lineas l join semilla.pedidos p on p.id = l.pedido;

  -- A split account pays half in cash, to the peso, and the rest by card.
  insert into order_payments (order_id, metodo, monto, referencia)
  select o.id, v.metodo, v.monto, case when v.metodo in ('tarjeta', 'transferencia') then left(md5(o.id::text), 6) end
  from orders o
  cross join lateral (select o.total - o.discount_amount + o.tips as cobrado) c
  cross join lateral (
    select o.payment_method as metodo, cobrado as monto where o.payment_method <> 'mixto'
    union all select 'efectivo', floor(cobrado / 2) where o.payment_method = 'mixto'
    union all select 'tarjeta', cobrado - floor(cobrado / 2) where o.payment_method = 'mixto'
  ) v
  where o.status = 'pagado' and v.monto > 0;

  insert into kitchen_crossed_items (order_item_id, branch_id, crossed_at)
  select i.id, i.branch_id, i.created_at + (5 + semilla.azar(i.id::text) * 13) * interval '1 minute'
  from order_items i join orders o on o.id = i.order_id where o.status = 'pagado';
  insert into kitchen_completed_batches (batch_id, branch_id, completed_at)
  select i.batch_id::text, i.branch_id, max(x.crossed_at)
  from order_items i join kitchen_crossed_items x on x.order_item_id = i.id group by i.batch_id, i.branch_id;

  insert into delivery_assignments (company_id, branch_id, order_id, driver_id, status, assigned_at, started_at,
    delivered_at)
  select company_id, branch_id, id, driver_id, 'delivered', created_at + interval '14 minutes',
    created_at + interval '17 minutes', paid_at
  from orders where status = 'pagado' and order_type = 'delivery';

  insert into voided_order_items (order_id, product_name, quantity, unit_price, subtotal, void_reason, voided_at)
  select o.id, 'Michelada', 1, 98, 98, 'Se equivocó la mesa', o.created_at + interval '6 minutes'
  from orders o join semilla.pedidos p using (id) where p.empresa = 'demo' and p.espera > 0.985;
  insert into privado.sin_venta (branch_id, dia, clase, platillos, monto, motivo, order_id, quien, cuando)
  select o.branch_id, (v.cuando at time zone privado.zona(o.company_id, o.branch_id))::date, v.clase, v.platillos, v.monto,
    v.motivo, o.id, o.waiter_id, v.cuando
  from orders o cross join lateral (
    select 'anulado' as clase, v.quantity as platillos, v.subtotal as monto, v.void_reason as motivo, v.voided_at as cuando
    from voided_order_items v where v.order_id = o.id
    union all
    select 'cortesia', 0, o.discount_amount, o.discount_reason, o.paid_at
    where o.discount_amount > 0 and o.status = 'pagado' and o.source = 'local'
  ) v;

  insert into order_feedback (order_id, rating, responded_at)
  select o.id, case when p.espera < 0.1 then 3 when p.espera < 0.35 then 4 else 5 end, o.paid_at + interval '2 hours'
  from orders o join semilla.pedidos p using (id)
  where o.status = 'pagado' and o.source = 'web' and p.trato < 0.4 and o.paid_at < now() - interval '2 hours';

  insert into club_movimientos (company_id, customer_id, tipo, monto, order_id, created_at)
  select o.company_id, o.customer_id, 'gana', round((o.total - o.delivery_fee) * 0.05, 2), o.id, o.paid_at
  from orders o join club_miembros m using (customer_id) where o.status = 'pagado' and o.discount_amount = 0;

  -- Some of the cash leaves the drawer on good nights, and a count is now and then a few pesos off.
  insert into cash_withdrawals (id, session_id, amount, reason, user_id, branch_id, created_at)
  select semilla.id('retiro/' || s.id), s.id, 2000, 'Depósito a banco', s.user_id, s.branch_id, s.opened_at + interval '10 hours'
  from cash_register_sessions s
  join (select cash_session_id, sum(monto) as efectivo from orders o join order_payments p on p.order_id = o.id
    where p.metodo = 'efectivo' group by 1) c on c.cash_session_id = s.id
  where s.status = 'closed' and c.efectivo > 3000 and s.opened_at < now() - interval '1 day';

  update cash_register_sessions s
  set expected_cash = s.opening_balance + c.efectivo - retirado,
    actual_cash = s.opening_balance + c.efectivo - retirado + diferencia, discrepancy = diferencia,
    card_total = c.tarjeta, web_total = c.web, other_total = c.otros,
    notes = case when diferencia < 0 then 'Faltó cambio, se revisa mañana' end
  from (
    select t.id, coalesce(sum(p.monto) filter (where metodo = 'efectivo'), 0) as efectivo,
      coalesce(sum(p.monto) filter (where metodo = 'tarjeta'), 0) as tarjeta,
      coalesce(sum(p.monto) filter (where metodo = 'tarjeta_web'), 0) as web,
      coalesce(sum(p.monto) filter (where metodo in ('transferencia', 'app')), 0) as otros
    from semilla.turnos t
    left join orders o on o.cash_session_id = t.id
    left join order_payments p on p.order_id = o.id
    group by t.id
  ) c
  cross join lateral (
    select coalesce(sum(amount), 0) as retirado from cash_withdrawals r where r.session_id = c.id
  ) r
  cross join lateral (
    select (array[0, 0, 0, 0, 5, -20, 0, 0, -8.5, 0])[1 + floor(semilla.azar(c.id::text) * 10)::int] as diferencia
  ) d
  where s.id = c.id and s.status = 'closed';

  -- Somebody tried the till two days ago and deleted the sale on the next morning: the drawer had been counted with it.
  with contada as (
    update cash_register_sessions s set expected_cash = expected_cash + 180, actual_cash = actual_cash + 180
    from semilla.turnos t where s.id = t.id and t.sucursal = 'roma-norte' and t.hace = 2
    returning s.id, s.branch_id, s.closed_at
  )
  insert into deleted_sales_audit (branch_id, order_ids, is_takeaway, total, justification, deleted_by, deleted_at, caja_cerrada)
  select branch_id, array[semilla.id('venta de prueba')], true, 180, 'Eliminada desde Reportes: cuenta de prueba',
    semilla.persona('demo', 'admin'), closed_at + interval '10 hours', id
  from contada;
end $$;
select semilla.vender();

-- ---------------------------------------------------------------------------------------------------------
-- Right now

create table semilla.abiertos (
  sucursal text, orden integer, tipo text, mesa integer, personas integer, estado text, hace integer, cliente text,
  web boolean, en_linea boolean, notas text, lineas text
);
insert into semilla.abiertos values
  ('roma-norte', 1, 'dine_in', 3, 4, 'pendiente', 6, null, false, false, null,
    'taco-al-pastor:6, taco-de-suadero:4, guacamole-en-molcajete:1, agua-de-jamaica:2, refresco-de-vidrio:2'),
  ('roma-norte', 2, 'dine_in', 8, 7, 'preparando', 19, null, false, false, 'Cumpleaños: sacar el flan con vela',
    'molcajete-bravo:2, queso-fundido:1, michelada:4, flan-de-elote:1'),
  ('roma-norte', 3, 'dine_in', 11, 2, 'preparado', 41, null, false, false, null,
    'taco-gobernador:2, taco-de-pescado:2, paloma-brava:2'),
  ('roma-norte', 4, 'pickup', null, null, 'preparando', 12, 'Señora Lupita', false, false, 'Salsa verde aparte',
    'taco-de-cochinita:8, agua-de-horchata:2'),
  ('roma-norte', 5, 'delivery', null, null, 'preparado', 27, '5501663095', true, false, null,
    'taco-al-pastor:10, frijoles-charros:2, churros-con-cajeta:1'),
  ('roma-norte', 6, 'pickup', null, null, 'pendiente', 3, '5501885530', true, true, null,
    'taco-de-arrachera:4, esquites-de-la-esquina:2'),
  -- Of the customer whose account people try.
  ('roma-norte', 10, 'delivery', null, null, 'preparando', 14, '5501226478', true, false, null,
    'taco-al-pastor:3, agua-de-horchata:1'),
  ('cancun-centro', 7, 'dine_in', 2, 3, 'pendiente', 9, null, false, false, null,
    'taco-gobernador:5, michelada:3, volcan-de-costilla:2'),
  ('cancun-centro', 8, 'dine_in', 7, 2, 'preparando', 23, null, false, false, null,
    'enchiladas-de-mole:2, margarita-de-tamarindo:2'),
  ('cancun-centro', 9, 'delivery', null, null, 'preparado', 34, '9980723308', false, false, null,
    'taco-de-pescado:6, refresco-de-vidrio:3'),
  ('providencia', 1, 'dine_in', 3, 1, 'preparando', 14, null, false, false, null, 'nigiri-de-salmon:2, te-verde-con-yuzu:1'),
  ('providencia', 2, 'dine_in', 8, 4, 'pendiente', 5, null, false, false, 'Sin ajonjolí en todo',
    'rollo-manzanillo:1, rollo-volcan:1, gyozas-de-cerdo:2, limonada-de-lichi:4'),
  ('providencia', 3, 'pickup', null, null, 'preparado', 22, 'Don Emilio', false, false, null, 'ramen-de-la-casa:2'),
  ('providencia', 4, 'delivery', null, null, 'preparando', 17, '3302903345', true, false, null,
    'rollo-dragon-verde:2, edamames-con-sal-de-mar:1');

create table semilla.pedidas as
select semilla.id('abierto/' || a.sucursal || a.orden) as pedido, a.hace, b.id as branch_id, p.id as product_id,
  p.name, p.price, split_part(linea, ':', 2)::int as cantidad
from semilla.abiertos a
join branches b on b.slug = a.sucursal
cross join lateral regexp_split_to_table(a.lineas, ', ') linea
join products p on p.slug = split_part(linea, ':', 1);

insert into orders (id, branch_id, order_number, created_at, status, order_type, source, is_takeaway, table_id, guests,
  waiter_id, customer_id, customer_name, customer_phone, customer_address, delivery_lat, delivery_lng, total,
  delivery_fee, paid_online, notes, promised_at)
select l.pedido, b.id, (u.folio + a.orden)::text, now() - a.hace * interval '1 minute', a.estado, a.tipo,
  case when a.web then 'web' else 'local' end, a.tipo <> 'dine_in', semilla.id('mesa/' || a.sucursal || '/' || a.mesa),
  a.personas, case when not a.web then semilla.persona(c.slug, case a.tipo when 'dine_in' then 'mesero' else 'cajero' end) end,
  k.id, coalesce(k.name, a.cliente), k.phone, d.address, d.latitude, d.longitude, l.suma + e.envio, e.envio, a.en_linea, a.notas,
  case when a.web then now() + (40 - a.hace) * interval '1 minute' end
from semilla.abiertos a
join branches b on b.slug = a.sucursal
join companies c on c.id = b.company_id
join (select pedido, sum(price * cantidad) as suma from semilla.pedidas group by pedido) l
  on l.pedido = semilla.id('abierto/' || a.sucursal || a.orden)
cross join lateral (
  select case when a.tipo = 'delivery' then s.delivery_fee else 0 end as envio
  from business_settings s where s.branch_id = b.id
) e
cross join lateral (
  select max(order_number::integer) as folio from orders o where o.company_id = c.id and not o.is_call_center
) u
left join customers k on k.phone = a.cliente
left join customer_addresses d on d.customer_id = k.id and a.tipo = 'delivery';
insert into order_items (id, order_id, branch_id, batch_id, product_id, product_name, quantity, unit_price, subtotal,
  created_at)
select semilla.id(pedido || name), pedido, branch_id, semilla.id(pedido || '/ronda'), product_id, name, cantidad, price,
  price * cantidad, now() - hace * interval '1 minute'
from semilla.pedidas;

-- What is ready was crossed off in the kitchen; of what is being prepared, the drinks.
insert into kitchen_crossed_items (order_item_id, branch_id, crossed_at)
select i.id, i.branch_id, i.created_at + interval '11 minutes'
from order_items i
join orders o on o.id = i.order_id
join semilla.pedible e on e.product_id = i.product_id
where o.status = 'preparado' or o.status = 'preparando' and e.bebida;
insert into kitchen_completed_batches (batch_id, branch_id, completed_at)
select distinct i.batch_id::text, i.branch_id, i.created_at + interval '11 minutes'
from order_items i join orders o on o.id = i.order_id where o.status = 'preparado';

update restaurant_tables set status = 'ocupada'
where id in (select table_id from orders where status in ('pendiente', 'preparando', 'preparado'));

-- The till goes on counting where these orders end.
insert into privado.folios (branch_id, ultimo)
select b.id, max(o.order_number::integer) from branches b join orders o on o.company_id = b.company_id
where not o.is_call_center group by b.id;

-- One delivery is on its way; those of the other houses still look for somebody to take them.
update orders o set driver_id = semilla.persona('demo', 'repartidor')
from branches b where b.id = o.branch_id and b.slug = 'cancun-centro' and o.status = 'preparado';
insert into delivery_assignments (company_id, branch_id, order_id, driver_id, status, assigned_at, started_at, current_lat,
  current_lng, location_updated_at)
select o.company_id, o.branch_id, o.id, o.driver_id, 'en_route', now() - interval '12 minutes', now() - interval '9 minutes',
  (b.lat + o.delivery_lat) / 2, (b.lng + o.delivery_lng) / 2, now() - interval '1 minute'
from orders o join branches b on b.id = o.branch_id where o.status = 'preparado' and o.driver_id is not null;

-- ---------------------------------------------------------------------------------------------------------
-- Visits to the sites: of those who look at a dish, some buy it.

insert into site_events (company_id, created_at, visitor_id, session_id, event, path, product_id, value, utm_source, device)
select company_id, momento + paso.orden * interval '70 seconds', 'v-' || left(md5(visita), 12), 's-' || left(md5(visita), 12),
  paso.evento, paso.camino, case when paso.orden between 1 and 2 then product_id end,
  case when paso.orden between 1 and 4 then precio end,
  (array[null, null, 'instagram', 'google'])[1 + floor(azar * 4)::int], case when azar < 0.8 then 'movil' else 'escritorio' end
from (
  select c.id as company_id, c.slug || n as visita, semilla.azar(c.slug || n) as azar,
    now() - semilla.azar('cuando' || c.slug || n) * interval '42 days' as momento
  from companies c, generate_series(1, 400) n
) v
cross join lateral (
  select product_id, precio from semilla.pedible e where e.company_id = v.company_id and e.hasta > v.azar * 0.999999
  order by e.hasta limit 1
) e
join (values (0, 'page_view', '/', 1.0), (1, 'view_item', '/menu', 0.7), (2, 'add_to_cart', '/menu', 0.4),
  (3, 'begin_checkout', '/checkout', 0.25), (4, 'purchase', '/checkout', 0.16)
) as paso (orden, evento, camino, alcanzan) on semilla.azar('llega' || v.visita) < paso.alcanzan;

-- Some wanted food where nobody brings it.
insert into coverage_misses (company_id, lat, lng, address, total, created_at)
select b.company_id, b.lat + 0.09, b.lng + n * 0.01, 'Calle ' || n, 180 + n * 25, now() - n * interval '3 days'
from branches b, generate_series(1, 6) n where b.slug = 'roma-norte' and b.lat is not null;

-- What a waiter charged without network was not what the menu says: the managers are to look at it.
insert into conflictos_sync (branch_id, op_id, tipo, payload, error, user_id, created_at)
select o.branch_id, semilla.id('diferencia'), 'precio',
  jsonb_build_object('order_id', o.id, 'cobrado', o.total - 60, 'menu', o.total), 'Se cobró sin internet por menos de lo que dice el menú',
  semilla.persona('demo', 'mesero'), o.created_at
from orders o join branches b on b.id = o.branch_id
where b.slug = 'roma-norte' and o.status = 'pagado' and o.table_id is not null order by o.created_at desc, o.id limit 1;

drop schema semilla cascade;
