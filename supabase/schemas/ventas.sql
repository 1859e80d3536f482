-- What is sold and how it is charged: tables, cash-register sessions, orders with their lines and payments.

create view public.internal_consumption with (security_invoker = true) as
  select id, branch_id, fecha, kind, product_id, product_name, quantity, unit_price,
    case when (select privado.tiene_rol('admin', 'co_admin', 'encargado')) then unit_cost end as unit_cost,
    person_name, reason, created_at,
    (select p.full_name from public.profiles p where p.user_id = registrado_por) as registro
  from privado.internal_consumption;

-- ---------------------------------------------------------------------------------------------------------
-- Functions

create function privado.situar_pedido() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  new.company_id = privado.empresa_de_sucursal(new.branch_id);
  new.table_branch_id = new.branch_id;
  return new;
end $$;
create trigger situar_pedido before insert or update of branch_id, table_id on public.orders
  for each row execute function privado.situar_pedido();

create function privado.empresa_segun_pedido() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  new.company_id = (select company_id from public.orders where id = new.order_id);
  return new;
end $$;
create trigger empresa_segun_pedido before insert on public.order_items
  for each row execute function privado.empresa_segun_pedido();
create trigger empresa_segun_pedido before insert on public.order_payments
  for each row execute function privado.empresa_segun_pedido();
create trigger empresa_segun_pedido before insert on public.voided_order_items
  for each row execute function privado.empresa_segun_pedido();
create trigger empresa_segun_pedido before insert on public.order_feedback
  for each row execute function privado.empresa_segun_pedido();

-- The roles that sell or cook.
create function privado.atiende_pedidos() returns boolean language sql stable set search_path = ''
as $$ select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero') $$;

-- Column rights are the same for all staff. This keeps single columns for the roles named by the trigger.
create function privado.exigir_rol() returns trigger language plpgsql set search_path = ''
as $$
begin
  if not privado.tiene_rol(variadic tg_argv) then
    raise insufficient_privilege using message = 'Tu rol no permite este cambio';
  end if;
  return new;
end $$;
create trigger solo_admin_edita before update of table_number, capacity, floor_plan_area_id, position_x, position_y
  on public.restaurant_tables
  for each row when (current_user = 'authenticated') execute function privado.exigir_rol('admin');
create trigger solo_caja_asigna before update of driver_id on public.orders
  for each row when (current_user = 'authenticated')
  execute function privado.exigir_rol('admin', 'co_admin', 'cajero');

-- Two accounts at one table cannot be parted again, and whoever pays for one would pay for both. The tables that have guests
-- are noted before the first order moves: an account of several orders would find itself at its new table.
create function privado.exigir_mesa_libre() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  ocupadas text;
  traslado text;
begin
  if tg_level = 'STATEMENT' then
    perform set_config('privado.mesas_con_cuenta', coalesce((
      select string_agg(distinct o.table_id::text, ' ') from public.orders o
      where o.branch_id = any (privado.sucursales()) and o.status in ('pendiente', 'preparando', 'preparado')), ''), true);
    return null;
  end if;
  ocupadas = current_setting('privado.mesas_con_cuenta');
  -- Only what comes from the same table is the same account. Two would meet at a third table otherwise.
  traslado = concat(new.table_id, ' de ', coalesce(old.table_id, old.id));
  if new.table_id is null or strpos(ocupadas, new.table_id::text) > 0 and strpos(ocupadas, traslado) = 0 then
    raise exception 'La mesa destino ya tiene cuenta';
  end if;
  perform set_config('privado.mesas_con_cuenta', concat_ws(' ', ocupadas, traslado), true);
  return new;
end $$;
create trigger exigir_mesa_libre before update of table_id on public.orders
  for each row when (current_user = 'authenticated' and old.table_id is distinct from new.table_id)
  execute function privado.exigir_mesa_libre();
-- By its name after `apartar_traslado`, which keeps everybody else from sitting down meanwhile.
create trigger apuntar_mesas_con_cuenta before update of table_id on public.orders
  for each statement when (current_user = 'authenticated') execute function privado.exigir_mesa_libre();

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant select, insert, delete,
  update (name, color, shape, position_x, position_y, width, height, display_order)
  on public.floor_plan_areas to authenticated;
create policy personal_lee on public.floor_plan_areas for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));
create policy admin_crea on public.floor_plan_areas for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
create policy admin_cambia on public.floor_plan_areas for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
create policy admin_borra on public.floor_plan_areas for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

grant select, insert, delete,
  update (table_number, capacity, status, floor_plan_area_id, position_x, position_y)
  on public.restaurant_tables to authenticated;
create policy personal_lee on public.restaurant_tables for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));
create policy admin_crea on public.restaurant_tables for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));
create policy servicio_cambia on public.restaurant_tables for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'mesero')));
create policy admin_borra on public.restaurant_tables for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

grant select, insert (id, user_id, branch_id, status, opening_balance),
  update (status, closed_at, expected_cash, actual_cash, card_total, web_total, other_total, discrepancy, notes)
  on public.cash_register_sessions to authenticated;
create policy caja_lee on public.cash_register_sessions for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (user_id = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));
create policy caja_abre on public.cash_register_sessions for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and user_id = (select auth.uid()) and status = 'open'
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')));
-- A closed session never changes again.
create policy caja_cierra on public.cash_register_sessions for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and user_id = (select auth.uid()) and status = 'open'
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')))
  with check (user_id = (select auth.uid()));
create policy administracion_cierra on public.cash_register_sessions for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and status = 'open'
    and (select privado.tiene_rol('admin', 'co_admin')) and not privado.cobra_en(user_id, branch_id))
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and status = 'closed'
    and (select privado.tiene_rol('admin', 'co_admin')) and not privado.cobra_en(user_id, branch_id));

grant select, insert (id, session_id, amount, reason, user_id, branch_id)
  on public.cash_withdrawals to authenticated;
create policy caja_lee on public.cash_withdrawals for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (user_id = (select auth.uid()) or (select privado.tiene_rol('admin', 'co_admin'))));
create policy caja_retira on public.cash_withdrawals for insert to authenticated
  with check (user_id = (select auth.uid())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and exists (select from public.cash_register_sessions s
      where s.id = session_id and s.branch_id = cash_withdrawals.branch_id
        and s.user_id = (select auth.uid()) and s.status = 'open'));

-- Orders come into being and change through functions. By itself the client only moves an account to another
-- table and names the driver.
--
-- Orders, their lines and their payments are found by what is asked for, or by the caller's branches, never by the
-- restaurant: the database takes each for one of average size, and would read all that a large one has ever sold.
-- `coalesce` keeps it from doing so. `offset 0` has an order looked up for each line that asks for it, where otherwise all
-- orders that the caller may see are read first.
grant select, update (table_id, driver_id) on public.orders to authenticated;
-- With an order come its customer's phone and address, so cooks and waiters see those under way and of the last day, and
-- drivers those that they have to deliver.
create policy personal_lee on public.orders for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false)
    and (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
        and ((select privado.rol()) not in ('cocinero', 'mesero') or status in ('pendiente', 'preparando', 'preparado')
          or created_at > now() - interval '1 day' or paid_at > now() - interval '1 day')
      or id = any ((select privado.pedidos_por_entregar())::uuid[])));
create policy servicio_cambia on public.orders for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and status in ('pendiente', 'preparando', 'preparado')
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'mesero')));

grant select on public.order_items to authenticated;
-- All lines together would tell a stolen tablet what the restaurant has ever sold.
create policy personal_lee on public.order_items for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false)
    and (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
        and ((select privado.rol()) not in ('cocinero', 'mesero') or created_at > now() - interval '1 day'
          or exists (select from public.orders o where o.id = order_id offset 0))
      or order_id = any ((select privado.pedidos_por_entregar())::uuid[])));

-- Whoever is bound to branches sees what was paid and taken off there.
grant select on public.order_payments to authenticated;
create policy caja_lee on public.order_payments for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero'))
      and exists (select from public.orders o where o.id = order_id offset 0)));

-- At the door nobody asks again for what the till has taken.
create policy repartidor_lee on public.order_payments for select to authenticated
  using (order_id = any ((select privado.pedidos_por_entregar())::uuid[]));

grant select on public.voided_order_items to authenticated;
create policy caja_lee on public.voided_order_items for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero'))
      and exists (select from public.orders o where o.id = order_id offset 0)));

grant select on privado.internal_consumption, public.internal_consumption to authenticated;
grant all on privado.internal_consumption to service_role;
-- Who ate what is the managers' to look through; everybody else sees the shift's.
create policy personal_lee on privado.internal_consumption for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.rol()) <> 'inversionista'
    and ((select privado.tiene_rol('admin', 'co_admin', 'encargado')) or created_at > now() - interval '2 days'));

grant select on public.deleted_sales_audit to authenticated;
create policy administracion_lee on public.deleted_sales_audit for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.order_feedback to authenticated;
create policy administracion_lee on public.order_feedback for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- ---------------------------------------------------------------------------------------------------------
-- What the till does: orders and their rounds, charges, voids and cancellations.
--
-- Locks are taken in one order, so that two tills wait for each other but never for ever: the cash session, the
-- client's key, then orders, members of the club, tables and ingredients, each by their ids.

-- Refuses an act on what is no longer as its screen showed it: by now it may be the next guests'. `visto` says what it
-- showed (orders, total, state, quantity), `hay` what stands there under the lock. Older clients tell nothing of it.
create function privado.exigir_cuenta_vista(visto jsonb, hay jsonb) returns void language plpgsql immutable set search_path = ''
as $$
begin
  if exists (select from jsonb_each(visto) v where v.value is distinct from hay -> v.key) then
    raise exception 'La cuenta cambió mientras la veías' using hint = 'cuenta_cambiada';
  end if;
end $$;

-- These orders and what else is open at their tables, by their ids: a table is one account, whoever wrote its orders.
create function privado.cuenta_de(pedidos uuid[]) returns uuid[] language sql stable set search_path = ''
as $$
  select array(
    select id from unnest(pedidos) id
    union
    select o.id from public.orders m join public.orders o on o.table_id = m.table_id
    where m.id = any (pedidos) and not m.is_takeaway and not o.is_takeaway
      and o.status in ('pendiente', 'preparando', 'preparado')
    order by id)
$$;

-- ---------------------------------------------------------------------------------------------------------
-- Orders

-- A running number that people can call out. Drawn as late as possible: until the order is stored, the branch's other
-- orders wait for theirs.
create function privado.siguiente_folio(sucursal uuid) returns text language sql set search_path = ''
as $$
  insert into privado.folios as f (branch_id, ultimo) values (sucursal, 1)
  on conflict (branch_id) do update set ultimo = f.ultimo + 1 returning ultimo::text
$$;

-- Marks tables as taken or free by their open orders.
create function privado.actualizar_mesas(mesas uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  -- First the lock, then the question for open orders: asked in one statement, it would miss the order that another
  -- till is just placing.
  perform from public.restaurant_tables t where t.id = any (mesas) order by t.id for no key update;
  update public.restaurant_tables t set status = e.estado
  from (
    select m.id, case when exists (select from public.orders o
      where o.table_id = m.id and o.status in ('pendiente', 'preparando', 'preparado')) then 'ocupada' else 'libre' end
      as estado
    from public.restaurant_tables m where m.id = any (mesas)
  ) e
  where t.id = e.id and t.status <> e.estado;
end $$;

-- A table is taken where somebody has an account, whatever is written: without one nobody could free it again.
create function privado.acomodar_mesa() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.actualizar_mesas(array[new.id]);
  return null;
end $$;
create trigger acomodar_mesa after insert or update of status on public.restaurant_tables
  for each row when (current_user = 'authenticated') execute function privado.acomodar_mesa();

-- The client moves an account by changing its orders' table. Told in requests of their own, the states of the two
-- tables would stay behind when the line goes in between.
create function privado.mover_cuenta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.actualizar_mesas(array[old.table_id, new.table_id]);
  return null;
end $$;
create trigger mover_cuenta after update of table_id on public.orders
  for each row when (old.table_id is distinct from new.table_id) execute function privado.mover_cuenta();

-- The client's statement takes the orders as it finds them and not by their ids. While it runs, nobody else takes several.
create function privado.apartar_traslado() returns trigger language plpgsql set search_path = ''
as $$
begin
  perform pg_advisory_xact_lock(hashtext('orders.table_id'), hashtext(privado.empresa()::text));
  return null;
end $$;
create trigger apartar_traslado before update of table_id on public.orders
  for each statement when (current_user = 'authenticated') execute function privado.apartar_traslado();

-- What somebody typed, without blanks and cut to what the tables hold. A sale that was made is not refused for a long
-- note, and one without an end would be loaded by every screen that shows the order.
create function privado.recortar(escrito text, largo integer default 2000) returns text language sql immutable
set search_path = ''
as $$ select nullif(btrim(left(btrim(escrito), largo)), '') $$;

-- The dishes that somebody chose for a tray or combo, one entry for each unit: the stock is short of those, whatever the
-- notes call them. What its rules do not ask for is left out, or a till could write goods off by it.
create function privado.elegidos(armado uuid, eleccion jsonb) returns uuid[] language sql stable set search_path = ''
as $$
  select array_agg(e.id order by e.n) from (
    select p.id, e.n, r.cantidad, row_number() over (partition by r.category_id order by e.n) as lugar
    from jsonb_array_elements(case jsonb_typeof(eleccion) when 'array' then eleccion end) with ordinality e (uno, n)
    join public.products p on p.id::text = e.uno ->> 'product_id'
    join public.product_armado r on r.product_id = armado and r.category_id = p.category_id
  ) e
  where e.lugar <= e.cantidad
$$;

-- Names and prices what a client asks for. A device without network has sold at its own prices, and those stay.
create function privado.preciar(empresa uuid, renglones jsonb, sin_internet boolean) returns privado.linea[]
language sql set search_path = ''
as $$
  select array_agg(row(coalesce(id, gen_random_uuid()), producto, protein_id, promocion, promo_grupo,
    case when promo_grupo is null then greatest(1, round(quantity)) else 1 end, privado.recortar(notes),
    case when sin_internet then coalesce(privado.recortar(nombre), nombre_menu, 'Producto') else nombre_menu end,
    case when sin_internet then greatest(0, coalesce(precio_cliente, precio_menu, 0)) else precio_menu end,
    coalesce(precio_menu, precio_cliente),
    -- The kitchen cooks what a line is called: a water by the name of a roast would be a roast for the price of a water.
    en_menu and (not sin_internet or coalesce(nombre = nombre_menu, true)),
    case when armado is not null then privado.elegidos(producto, armado) end)::privado.linea order by n)
  from (
    select r.*, o.id as promocion,
      r.platillo || case
        when o.promotion_type = 'discount_cheapest' and r.barata then ' (GRATIS - ' || o.name || ')'
        when o.id is not null then ' (' || o.name || ')'
        when r.proteina is not null then ' (' || r.proteina || ')'
        else '' end as nombre_menu,
      case
        when o.promotion_type = 'discount_cheapest' then case when r.barata then 0 else r.price end
        when o.id is not null then case when r.primera then o.price else 0 end
        else r.price end as precio_menu,
      r.producto is not null and coalesce(r.se_sirve, r.protein_id is null)
        and (r.promo_grupo is null or o.id is not null) as en_menu
    from (
      select r.*, p.id as producto, p.name as platillo, coalesce(q.price, p.price) as price, q.name as proteina,
        q.is_active as se_sirve,
        -- Counted by promotion too: two promotions under one group would cost what the cheaper one costs.
        row_number() over (partition by promo_id, promo_grupo order by n) = 1 as primera,
        row_number() over (partition by promo_id, promo_grupo order by coalesce(q.price, p.price), n) = 1 as barata
      from rows from (jsonb_to_recordset(renglones) as (id uuid, product_id uuid, quantity numeric, notes text,
        protein_id uuid, promo_id uuid, promo_grupo text, precio_cliente numeric, nombre text, armado jsonb))
        with ordinality
        r (id, product_id, quantity, notes, protein_id, promo_id, promo_grupo, precio_cliente, nombre, armado, n)
      left join public.products p on p.id = r.product_id and p.company_id = empresa
      left join public.product_proteins q on q.id = r.protein_id and q.product_id = p.id
      -- Left out before the group is priced: a line of no pieces would carry the price of a promotion away.
      where r.quantity > 0
    ) r
    left join public.promotions o on o.id = r.promo_id and o.company_id = empresa and r.promo_grupo is not null
  ) v
$$;

-- Whether a promotion has places for as many dishes as it needs. Of a single one the cheapest would be all of it.
create function privado.lleva_platillos(promocion uuid, tipo text) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(sum(s.quantity), 0) >= case tipo when 'discount_cheapest' then 2 else 1 end
  from public.promotion_items s where s.promotion_id = promocion
$$;
grant execute on function privado.lleva_platillos to anon, authenticated;

-- Whether anybody can get a promotion at some time, and guests may be told of it: a new one has no dishes that take part yet.
create function privado.se_anuncia(promocion public.promotions) returns boolean language sql stable set search_path = ''
as $$
  select promocion.is_active and privado.lleva_platillos(promocion.id, promocion.promotion_type)
    and (not exists (select from public.promotion_items s where s.promotion_id = promocion.id and s.must_be_participant)
      or exists (select from public.product_promotions x where x.promotion_id = promocion.id))
$$;
grant execute on function privado.se_anuncia to anon, authenticated;

-- Whether a promotion is offered in this way of selling at this moment of the branch, while it serves that day. Hours that go
-- past midnight belong to the day on which they began, and what has no hour to end lasts as long as the evening. The tills know
-- the same rule as `promocionVigente`.
create function privado.se_ofrece(promocion public.promotions, canal text, momento timestamp, dia date) returns boolean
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

-- Whether these are the dishes that a promotion consists of, each in its place.
create function privado.promocion_completa(promocion uuid, elegidos uuid[]) returns boolean language sql stable
set search_path = ''
as $$
  -- The number of dishes is compared first: a promotion of a billion dishes would be laid out one by one.
  select case when cardinality(elegidos) is distinct from
      (select sum(s.quantity) from public.promotion_items s where s.promotion_id = promocion)
    then false
    else not exists (
      select from (
        select s.*, row_number() over (order by s.id, vez) as lugar
        from public.promotion_items s cross join generate_series(1, s.quantity) vez
        where s.promotion_id = promocion
      ) s
      full join unnest(elegidos) with ordinality e (product_id, lugar) using (lugar)
      left join public.products p on p.id = e.product_id
      where s.id is null or p.id is null or case
        when s.must_be_participant then not exists (select from public.product_promotions x
          where x.promotion_id = s.promotion_id and x.product_id = p.id)
        else s.category_id <> p.category_id end) end
$$;

-- Refuses promotions that are not offered at this moment or of which a dish is missing: what is left could be free food.
create function privado.revisar_promociones(sucursal uuid, canal text, lineas privado.linea[],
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
      privado.lleva_platillos(o.id, o.promotion_type)
        and (privado.se_ofrece(o, canal, momento at time zone zona, privado.jornada(sucursal, momento))
          or privado.se_ofrece(o, canal, hace_media_hora at time zone zona, privado.jornada(sucursal, hace_media_hora))) as vigente
    from unnest(lineas) with ordinality l join public.promotions o on o.id = l.promo_id
    group by l.promo_grupo, o.id
  loop
    if not promocion.vigente then
      raise exception 'La promoción "%" no está disponible ahora', promocion.name;
    end if;
    if not privado.promocion_completa(promocion.id, promocion.elegidos) then
      raise exception 'La promoción "%" está incompleta: quítala y agrégala de nuevo', promocion.name;
    end if;
  end loop;
end $$;

-- Whether somebody has to say what the dish is made with. What the buyer puts together has no protein of its own.
create function privado.lleva_proteina(platillo uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.product_proteins q where q.product_id = platillo and q.is_active)
    and not exists (select from public.product_armado a where a.product_id = platillo)
$$;

-- A dish of which nobody says what it is made with: it would cost as much as the cheapest, and its notes can ask for another.
-- In a promotion tills name none that were open before an update.
create function privado.falta_proteina(lineas privado.linea[]) returns text language sql stable set search_path = ''
as $$
  select min(p.name) from unnest(lineas) l join public.products p on p.id = l.product_id
  where l.protein_id is null and l.promo_id is null and privado.lleva_proteina(p.id)
$$;

-- What a device sold under a name that the menu does not have, or in a promotion that consists of other dishes, is compared
-- with the dish's own price, by its key and by what the kitchen read. Called a promotion, ten roasts would cost as much as two
-- drinks, by nobody's PIN. `sueltos`: so is every promotion.
create function privado.a_precio_propio(empresa uuid, lineas privado.linea[], sueltos boolean default false)
returns privado.linea[] language sql stable set search_path = ''
as $$
  with promociones as (
    select l.promo_id, l.promo_grupo, privado.promocion_completa(l.promo_id, array_agg(l.product_id order by l.ordinality)) as completa
    from unnest(lineas) with ordinality l where l.promo_id is not null group by 1, 2
  ),
  -- The kitchen reads a name as this dish's alone, or with what follows in brackets. Thousands of them are read once for all lines.
  carta as materialized (
    select p.id, p.price, privado.para_buscar(p.name) || ' (' as leido from public.products p where p.company_id = empresa
  )
  select array_agg(row(l.id, l.product_id, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad, l.notas, l.nombre, l.precio,
    case when l.en_menu and l.promo_id is null or o.completa and not sueltos and (l.en_menu
        -- The promotion or the dish was called so until the till lost its network.
        or not exists (select from carta p where p.id <> l.product_id and starts_with(n.leido, p.leido))) then l.precio_menu
      -- The first dish of a promotion carries the price of all.
      else greatest(case when l.promo_id is null then l.precio_menu end, (
        select max(coalesce(q.price, p.price)) from carta p
        left join public.product_proteins q on q.product_id = p.id
          and (q.id = l.protein_id or starts_with(n.leido, p.leido || privado.para_buscar(q.name) || ') ('))
        where p.id = l.product_id or starts_with(n.leido, p.leido))) end,
    l.en_menu, l.armado)::privado.linea order by l.ordinality)
  from unnest(lineas) with ordinality l left join promociones o using (promo_id, promo_grupo)
  cross join lateral (select privado.para_buscar(l.nombre) || ' (' as leido offset 0) n
$$;

-- Why a manager should look at what was sold without network; null when the menu would have sold it the same way. It is
-- not refused: the guests have eaten and paid. Unseen, anybody could give food away by saying that there was no network.
create function privado.reparo_sin_internet(sucursal uuid, canal text, lineas privado.linea[], cuando timestamptz)
returns text language plpgsql stable set search_path = ''
as $$
declare
  momento timestamptz;
begin
  if exists (select from unnest(lineas) l where not l.en_menu) then
    -- "Molcajet" costs what the device says, and the kitchen makes a molcajete all the same.
    return 'Se vendió sin internet algo que no está en el menú: ' || (
      select left(string_agg(format('%s× %s a %s', l.cantidad, l.nombre, privado.con_moneda(privado.empresa(), l.precio)), ', '), 500)
      from unnest(lineas) l where not l.en_menu);
  elsif exists (select from unnest(lineas) l where l.precio <> l.precio_menu) then
    return 'Se vendió sin internet a precios que no son los del menú';
  elsif privado.falta_proteina(lineas) is not null then
    return 'Se vendió sin internet sin decir la proteína de ' || privado.falta_proteina(lineas);
  end if;
  -- The device's time is only its word: by it, Tuesday's promotion would sell on Friday.
  foreach momento in array array[cuando, now()] loop
    perform privado.revisar_promociones(sucursal, canal, lineas, momento);
  end loop;
  return null;
exception when raise_exception then
  if momento = cuando then
    return sqlerrm;
  end if;
  -- One note tells of all: after a long outage this is true of every sale of an honest lunch hour.
  return 'Se vendió sin internet y subió después, revisa a qué hora fue: ' || sqlerrm;
end $$;

create function privado.escribir_ronda(pedido uuid, ronda uuid, lineas privado.linea[], cuando timestamptz)
returns void language sql set search_path = ''
as $$
  insert into public.order_items (id, order_id, branch_id, batch_id, product_id, product_name, protein_id, promo_id,
    promo_grupo, quantity, unit_price, menu_price, subtotal, notes, armado, created_at, recibido_en)
  select l.id, o.id, o.branch_id, ronda, l.product_id, l.nombre, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad,
    l.precio, nullif(l.precio_menu, l.precio), l.precio * l.cantidad, l.notas, l.armado, cuando, case when cuando < now() then now() end
  from public.orders o cross join unnest(lineas) l where o.id = pedido
$$;

-- Whether a driver has set off with an order.
create function privado.ya_salio(pedido uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.delivery_assignments a where a.order_id = pedido and a.status in ('en_route', 'delivered'))
$$;

-- Creates an order, or adds a round to one that is open. With p_offline it stores what a device did without network.
-- Each connection plans these statements once, as those of cobrar_cuenta: planning them for the values of every sale takes
-- as long as the charge itself.
create function public.crear_pedido_local(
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
    -- One that was not offered then has taken off all that it lowers.
    if reparo like '%La promoción%' then
      suma_menu = (select sum(l.precio_menu * l.cantidad) from unnest(privado.a_precio_propio(empresa, lineas, true)) l);
    end if;
    update public.conflictos_sync n set payload = n.payload || jsonb_build_object(
      'cobrado', (n.payload ->> 'cobrado')::numeric + suma, 'menu', (n.payload ->> 'menu')::numeric + suma_menu)
    where n.branch_id = p_branch_id and n.user_id = auth.uid() and n.tipo = 'precio' and n.error = reparo
      and n.resuelto_at is null and reparo like 'Se vendió sin internet y subió después%';
    if not found then
      -- The note gets a key that the device does not know: it could keep another note under it, or write over this one.
      insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
      values (p_branch_id, gen_random_uuid(), 'precio',
        jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu', suma_menu), reparo, auth.uid());
    end if;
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
grant execute on function public.crear_pedido_local to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Charges

-- The reason of a discount without the part that stands for loyalty balance.
create function privado.motivo_sin_saldo(motivo text) returns text language sql immutable set search_path = ''
as $$ select nullif(array_to_string(array_remove(string_to_array(motivo, ' + '), 'Saldo de lealtad'), ' + '), '') $$;

-- Sets what is taken off an account's orders and what they are tipped. Without a reason their discounts stay as they
-- came, each with its own. Loyalty balance pays dishes and not their delivery; tells how much of it each order took, in
-- the order in which they were given.
create function privado.rebajar_cuenta(pedidos uuid[], descuento numeric, motivo text, propina numeric, club numeric)
returns numeric[] language plpgsql set search_path = ''
as $$
declare
  decimales integer := privado.decimales((select o.company_id from public.orders o where o.id = pedidos[1]));
  totales numeric[] := array(
    select o.total - o.club_usado from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n);
  descuentos numeric[] := case when motivo is null
    then array(
      select o.discount_amount - o.club_usado
      from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n)
    else privado.repartir(descuento, totales, decimales) end;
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
  from unnest(pedidos, descuentos, privado.repartir(club, platillos, decimales),
      privado.repartir(propina, totales, decimales))
    r (id, descuento, club, propina)
  where o.id = r.id;
  return privado.repartir(club, platillos, decimales);
end $$;

-- Writes what was collected for each order: payments and orders are laid side by side, and where two of them overlap,
-- the one paid for the other.
create function privado.registrar_pagos(pedidos uuid[], pagos jsonb) returns void language sql set search_path = ''
as $$
  insert into public.order_payments (order_id, metodo, monto, referencia, offline)
  select o.id, p.metodo, least(o.hasta, p.hasta) - greatest(o.hasta - o.debido, p.hasta - p.monto),
    case when p.metodo <> 'efectivo' then privado.recortar(p.referencia, 120) end, coalesce(p.offline, false)
  from (
    select o.id, d.debido, sum(d.debido) over (order by o.id) as hasta
    from public.orders o cross join lateral (select o.total - o.discount_amount + o.tips as debido) d
    where o.id = any (pedidos)
  ) o
  join (
    select r.*, sum(r.monto) over (order by r.n) as hasta
    from rows from (jsonb_to_recordset(pagos) as (metodo text, monto numeric, referencia text, offline boolean))
      with ordinality r (metodo, monto, referencia, offline, n)
  ) p on least(o.hasta, p.hasta) > greatest(o.hasta - o.debido, p.hasta - p.monto)
$$;

-- The payments as they are recorded. A split may miss the total by a cent, which then falls to the cash: card slips are
-- compared with the bank's.
create function privado.cuadrar_pagos(pagos jsonb, debido numeric) returns jsonb language plpgsql set search_path = ''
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

-- How an order was paid that says it itself. Written in the form that queries take apart: years of orders ask it. So it has
-- no search_path, with which a year's report takes more than twice as long; its names are bound when it is made.
create function privado.metodo_de_pago(pagada_en_linea boolean, forma text) returns text language sql immutable
return case when pagada_en_linea then 'tarjeta_web' else coalesce(nullif(forma, ''), 'sin método') end;

-- How each paid order was paid: a row for it, or one for each payment where it was paid in several ways. What drawers,
-- books and reports count by method comes from here.
--   metodo: 'efectivo', 'tarjeta' (at the branch), 'transferencia', 'app' or 'tarjeta_web' (on the site). 'sin método' and
--     'mixto' stand for orders that nobody said more of; those who may not see payments get 'mixto' for all split ones.
--   venta: what was paid for dishes and their delivery, after discounts
--   propina: the payment's share of the tip
--   cobrado: both together
--   dividido: the order was paid in several ways
create view public.pagos_de_pedidos with (security_invoker = true) as
  select coalesce(p.id, o.id) as id, o.id as order_id, o.company_id, o.branch_id, o.created_at, o.paid_at,
    o.cash_session_id,
    -- As varchar: the typed schema would allow a text of this name no more than what stands in order_payments.
    coalesce(p.metodo, privado.metodo_de_pago(o.paid_online, o.payment_method))::varchar as metodo,
    v.venta, c.cobrado - v.venta as propina, c.cobrado, o.payment_method = 'mixto' and not o.paid_online as dividido
  from public.orders o
  -- Where there was one way to pay, nothing is looked up: most of a year's orders.
  left join public.order_payments p
    on p.order_id = case when o.payment_method = 'mixto' and not o.paid_online then o.id end
  cross join lateral (select o.total - o.discount_amount as venta, o.total - o.discount_amount + o.tips as cobrado) t
  cross join lateral (select coalesce(p.monto, t.cobrado) as cobrado) c
  -- The sale's part of each payment is as large as its part of the whole amount.
  cross join lateral (select coalesce(round(p.monto * t.venta / nullif(t.cobrado, 0), 2), t.venta) as venta) v
  where o.status = 'pagado'
    -- What waiters and cooks may see of an order is not how it was paid. Functions count drawers by this for whoever calls.
    and (current_user <> 'authenticated' or (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero')));
grant select on public.pagos_de_pedidos to authenticated, service_role;

-- Charges the orders of an account together. p_descuento is money, for the whole account and without loyalty balance;
-- it takes the place of the discounts that the orders had. Without payments it closes what was paid online.
create function public.cobrar_cuenta(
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
  -- Two tills without network close the same one. No money is at stake, so nobody has to look into it.
  if pagada_en_linea and cuenta.pedidos > 0 and least(cuenta.pagados, cuenta.pagada_en_linea) = cardinality(ids) then
    return '{"metodo": "tarjeta_web", "cobrado": 0, "pagos": [], "repetido": true}';
  end if;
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
grant execute on function public.cobrar_cuenta to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Voids and cancellations

-- Writes down what leaves the house without being paid at its price, for "Control de hoy": by whom, and on the evening in
-- which the backend heard of it. A device's clock has no say, and nobody can take it back: the ledger outlives a deleted
-- sale.
create function privado.anotar_sin_venta(sucursal uuid, clase text, platillos bigint, monto numeric, motivo text, pedido uuid)
returns void language sql set search_path = ''
as $$
  insert into privado.sin_venta (branch_id, dia, clase, platillos, monto, motivo, order_id)
  select sucursal, privado.jornada(sucursal), clase, coalesce(platillos, 0), monto, motivo, pedido
  where monto > 0 or platillos > 0
$$;

create function privado.cancelar(pedido uuid, motivo text) returns void language plpgsql set search_path = ''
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

create function public.cancelar_pedido(p_order_id uuid, p_motivo text, p_visto jsonb default null) returns void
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
grant execute on function public.cancelar_pedido to authenticated;

-- What a void leaves of a discount: no larger a share of the dishes that stay than it was of all, or than needs nobody's
-- word. Kept whole, a small discount on many dishes would be free food once most of them are taken off. The till reckons
-- the same while the void waits in its queue.
create function privado.descuento_tras_anular(descuento numeric, platillos numeric, quedan numeric, decimales integer)
returns numeric language sql immutable set search_path = ''
as $$
  select least(descuento, greatest(privado.descuento_libre(quedan, decimales),
    privado.redondear_centavos(descuento::float8 * quedan::float8 / nullif(platillos, 0)::float8, decimales)))
$$;

-- Takes so many of a line out of its order. False: the PIN is wrong.
create function privado.anular(linea uuid, escrito text, motivo text, cuantos integer, operacion uuid,
  hora timestamptz, sin_internet boolean, visto jsonb) returns boolean language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
  renglon public.order_items;
  quitados integer;
  platillos numeric;
  quedan numeric;
  descuento numeric;
  saldo numeric;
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
  -- What is left of the discount comes first: balance pays the rest, and what these dishes no longer need of it goes back.
  platillos = greatest(pedido.total - pedido.delivery_fee, 0);
  pedido.total = greatest(pedido.total - renglon.unit_price * quitados, 0);
  quedan = greatest(pedido.total - pedido.delivery_fee, 0);
  descuento = least(quedan, privado.descuento_tras_anular(pedido.discount_amount - pedido.club_usado, platillos, quedan,
    privado.decimales(pedido.company_id)));
  saldo = least(pedido.club_usado, quedan - descuento);
  update public.orders o set total = pedido.total, discount_amount = descuento + saldo, club_usado = saldo
  where o.id = pedido.id;
  if not exists (select from public.order_items i where i.order_id = pedido.id) then
    perform privado.cancelar(pedido.id, 'Sin productos: ' || motivo);
    return true;
  elsif pedido.club_usado > saldo then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    values (pedido.company_id, pedido.customer_id, 'reverso', pedido.club_usado - saldo, pedido.id);
  end if;
  perform privado.devolver_lo_que_sobra(pedido.id, pedido.total - descuento - saldo, 'pago_de_mas',
    format('Se quitó %s × %s', quitados, renglon.product_name));
  return true;
end $$;

-- p_op_id: the device's key of the void. If the answer is lost, it comes again under the same key by the queue.
create function public.void_order_item(p_item_id uuid, p_pin text, p_reason text, p_cantidad integer,
  p_op_id uuid default null, p_visto jsonb default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, null, false, p_visto) then
    return null;
  end if;
  return privado.rechazar('PIN incorrecto', 'pin_equivocado');
end $$;
grant execute on function public.void_order_item to authenticated;

create function public.void_order_item_offline(p_op_id uuid, p_item_id uuid, p_pin text, p_reason text,
  p_cantidad integer, p_client_ts timestamptz, p_visto jsonb default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, p_client_ts, true, p_visto) then
    return '{"ok": true}';
  end if;
  return '{"ok": false, "error": "PIN incorrecto", "hint": "pin_equivocado"}';
end $$;
grant execute on function public.void_order_item_offline to authenticated;
