-- Orders on their way: which driver has them, and where the driver is.

-- The orders that the caller has to deliver. It reads past the policies, because those of the orders and of the
-- assignments would otherwise ask each other without end.
create function privado.pedidos_por_entregar() returns uuid[] language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
begin
  -- Every read of an order comes by here, and nearly all are by people who deliver nothing.
  if not privado.tiene_rol('repartidor') then
    return null;
  end if;
  return (
    select array_agg(order_id) from public.delivery_assignments
    where driver_id = (select auth.uid()) and status in ('assigned', 'en_route')
      and company_id = (select privado.empresa()));
end $$;

-- What a delivery says of its way comes from here. Given to somebody, or taken up once more, it begins anew: the place of the
-- driver before would be shown as his. When he set off and arrived he says himself, because he may have no signal there; it was
-- not before he got it.
create function privado.fechar_entrega() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.driver_id <> old.driver_id or new.status = 'assigned' and old.status <> 'assigned' then
    -- Who brought it, and holds its cash, would be in no record any more.
    if old.delivered_at is not null then
      perform privado.avisar(new.branch_id, jsonb_build_object('order_id', new.order_id), format(
        'Volvió a mandar a domicilio la orden %s, que ya había entregado %s',
        (select o.order_number from public.orders o where o.id = new.order_id),
        (select p.full_name from public.profiles p where p.user_id = old.driver_id)));
    end if;
    new.status = 'assigned';
    new.assigned_at = now();
    new.started_at = null;
    new.delivered_at = null;
    new.current_lat = null;
    new.current_lng = null;
    new.location_updated_at = null;
  else
    new.assigned_at = old.assigned_at;
    new.started_at = case when new.status in ('en_route', 'delivered')
      then coalesce(old.started_at, greatest(privado.hora_de_captura(new.started_at), old.assigned_at)) else old.started_at end;
    new.delivered_at = case when new.status = 'delivered'
      then coalesce(old.delivered_at, greatest(privado.hora_de_captura(new.delivered_at), new.started_at)) else old.delivered_at end;
  end if;
  return new;
end $$;
create trigger fechar_entrega before update on public.delivery_assignments for each row
  when (current_user = 'authenticated') execute function privado.fechar_entrega();

-- The order names its driver too, also one that is paid and changes no more.
create function privado.nombrar_repartidor() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.orders o set driver_id = new.driver_id where o.id = new.order_id;
  return null;
end $$;
create trigger nombrar_repartidor after insert or update of driver_id on public.delivery_assignments
  for each row execute function privado.nombrar_repartidor();

-- Whether somebody still waits for a delivery that its driver has not completed. What was paid and not brought within half a day,
-- he brought without saying so; the till's own list knows the same hours.
create function privado.sigue_en_camino(d public.delivery_assignments) returns boolean language sql stable set search_path = ''
as $$
  select d.status in ('assigned', 'en_route') and (d.assigned_at > now() - interval '12 hours' or exists (select from public.orders o
    where o.id = d.order_id and o.status in ('pendiente', 'preparando', 'preparado')))
$$;

-- How much each of a branch's drivers has still to bring, also for another branch: he would pass for free, and the food would
-- wait until he is back.
create function public.carga_de_repartidores(p_branch uuid) returns table (driver_id uuid, entregas bigint)
language sql stable security definer set search_path = ''
as $$
  select d.driver_id, count(*) from public.delivery_assignments d
  where d.company_id = privado.empresa() and d.status in ('assigned', 'en_route') and privado.sigue_en_camino(d)
    and d.driver_id in (select u.user_id from public.user_branches u where u.branch_id = p_branch)
    and p_branch = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
  group by 1
$$;
grant execute on function public.carga_de_repartidores to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant select, insert (order_id, driver_id, status, branch_id),
  update (driver_id, status, assigned_at, started_at, delivered_at, current_lat, current_lng, location_updated_at)
  on public.delivery_assignments to authenticated;
create policy caja_lee on public.delivery_assignments for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')));
create policy caja_asigna on public.delivery_assignments for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and branch_id = any ((select privado.sucursales())::uuid[]) and status = 'assigned'
    and exists (select from public.orders o
      where o.id = order_id and o.branch_id = delivery_assignments.branch_id and o.status <> 'cancelado')
    and exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor' and privado.puede_entrar(driver_id)));
-- A delivery of another day is over, and was made by who made it. That one is on its way or delivered its driver says.
create policy caja_reasigna on public.delivery_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'))
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')) and status in ('assigned', 'cancelled')
    and (status = 'cancelled' or exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor' and privado.puede_entrar(driver_id))
      and exists (select from public.orders o where o.id = order_id and o.status <> 'cancelado')));

-- To a driver the deliveries of others do not exist. The check keeps him from handing his own to somebody else. What he
-- has delivered he cannot take up again: it would open the customer's address to him once more, as the delivery's link
-- would for years.
create policy repartidor_lee on public.delivery_assignments for select to authenticated
  using (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'));
create policy repartidor_avanza on public.delivery_assignments for update to authenticated
  using (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor')) and status in ('assigned', 'en_route'))
  with check (company_id = (select privado.empresa()) and driver_id = (select auth.uid())
    and (select privado.tiene_rol('repartidor')) and status in ('assigned', 'en_route', 'delivered'));

-- ---------------------------------------------------------------------------------------------------------
-- Orders from outside the house: what they cost, where their address lies, and those that are taken by phone.

-- ---------------------------------------------------------------------------------------------------------
-- What it costs. Every road by which such an order comes asks these, so that all agree to the cent.

-- What a tray or combo is made of, as the kitchen reads it. The tills write the same (`textoArmado`). Null: something is
-- still to be chosen, or was that cannot be.
create function privado.texto_armado(producto uuid, eleccion jsonb) returns text language sql stable set search_path = ''
as $$
  select case when bool_and(r.cantidad = o.elegidas) and sum(o.elegidas) = jsonb_array_length(eleccion)
    then string_agg(r.nombre || ': ' || o.texto, ' · ' order by r.orden, r.category_id) end
  from public.product_armado r
  cross join lateral (
    select count(*) as elegidas, string_agg(p.name || coalesce(' (' || q.name || ')', ''), ', '
      order by p.name, p.id, q.sort_order, q.id) as texto
    from jsonb_to_recordset(eleccion) e (product_id uuid, protein_id uuid)
    join public.products p on p.id = e.product_id and p.category_id = r.category_id
    left join public.product_proteins q on q.id = e.protein_id and q.product_id = p.id and q.is_active
    where p.available and not p.internal_only and (coalesce(r.productos, '{}') = '{}' or p.id = any (r.productos))
      and (q.id is not null) = exists (select from public.product_proteins x where x.product_id = p.id and x.is_active)
  ) o
  where r.product_id = producto
$$;

-- Names and prices what is ordered, and refuses what the branch does not make today. As long as no branch is chosen, the
-- menu alone decides.
create function privado.preciar_de_fuera(empresa uuid, sucursal uuid, renglones jsonb) returns privado.linea[]
language plpgsql set search_path = ''
as $$
declare
  lineas privado.linea[];
  pedidos jsonb;
  problema text;
  lugar bigint;
begin
  -- Anybody may ask, and promotions are worked out piece by piece.
  if jsonb_array_length(renglones) > 100
    -- Less than none of one dish would make room for any number of another.
    or 1000 < (select sum(greatest((r ->> 'quantity')::numeric, 0)) from jsonb_array_elements(renglones) r)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  select
    -- Nobody names a promotion from outside: as a part of one, a dish could be had for nothing.
    jsonb_agg(r - '{id,promo_id,promo_grupo}'::text[]
      || jsonb_build_object('notes', nullif(concat_ws(' · ', a.texto, nullif(r ->> 'notes', '')), ''))
      order by n),
    min('Elige lo que lleva ' || p.name) filter (where a.texto is null)
  into pedidos, problema
  from jsonb_array_elements(renglones) with ordinality e (r, n)
  left join public.products p on p.id = (r ->> 'product_id')::uuid and p.company_id = empresa
    and exists (select from public.product_armado x where x.product_id = p.id)
  cross join privado.texto_armado(p.id, nullif(r -> 'armado', 'null')) a (texto);
  if problema is not null then
    raise exception '%', problema;
  end if;
  lineas = privado.preciar(empresa, pedidos, false);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  select v.problema, l.ordinality - 1 into problema, lugar
  from unnest(lineas) with ordinality l
  left join public.products p on p.id = l.product_id
  left join public.product_proteins q on q.id = l.protein_id
  cross join lateral (select min(x.name) as agotado from public.products x
    where x.id = any (l.armado) and sucursal = any (x.no_disponible_en)) a
  cross join lateral (select case
    when not l.en_menu or not p.available or p.internal_only or not q.is_active
      then coalesce(l.nombre, 'Algo del pedido') || ' ya no está en el menú: quítalo y vuelve a elegirlo'
    when sucursal = any (p.no_disponible_en) then p.name || ' se agotó en esta sucursal: quítalo del pedido'
    when a.agotado is not null
      then format('%s lleva %s, que se agotó en esta sucursal: quítalo y vuelve a elegirlo', p.name, a.agotado)
    when q.id is null and privado.lleva_proteina(p.id)
      then 'Elige la proteína de ' || p.name || ': quítalo y vuelve a elegirlo'
    end as problema) v
  where v.problema is not null order by l.ordinality limit 1;
  if found then
    -- A dish that was deleted has no name here. Whoever asks knows by the line's place what he had called it.
    raise exception '%', problema using hint = 'renglon_sin_venta', detail = lugar::text;
  end if;
  return lineas;
end $$;

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it, the
-- dearest first. Dishes left over from narrower places fill wider ones, as a cashier would have it.
create function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as materialized (
    select o.* from (select now() at time zone privado.zona(empresa, sucursal) as momento,
      -- A cart knows no branch yet, and would promise tomorrow's promotion after midnight.
      coalesce(privado.sigue_anoche(sucursal, now()), (
        select bool_or(privado.sigue_anoche(b.id, now())) from privado.sucursales_web(empresa) b), false)::integer as noche offset 0) a
    -- By the hours alone, as the site promises them: it knows of no drawer.
    join public.promotions o on privado.se_ofrece(o, canal, a.momento, a.momento::date - a.noche)
    where o.company_id = empresa and privado.lleva_platillos(o.id, o.promotion_type)
    -- Each promotion is tried with every piece, and visitors of all restaurants wait for one another here.
    order by o.created_at desc, o.id limit 100
  ), huecos as (
    select s.promotion_id as id, sum(s.quantity) as todos,
      sum(s.quantity) filter (where s.must_be_participant) as de_participantes,
      sum(s.quantity) filter (where not s.must_be_participant and s.category_id is null) as de_cualquiera
    from public.promotion_items s where s.promotion_id in (select id from ofertas) group by 1
  ), encajes as materialized (
    select h.*, l.precio, l.cantidad, c.categoria, c.de_categoria, q.participa
    from unnest(lineas) l
    join public.products p on p.id = l.product_id
    cross join huecos h
    left join lateral (
      select s.category_id as categoria, sum(s.quantity) as de_categoria from public.promotion_items s
      where s.promotion_id = h.id and not s.must_be_participant and s.category_id = p.category_id group by 1
    ) c on true
    cross join lateral (select h.de_participantes is not null and exists (select from public.product_promotions x
      where x.promotion_id = h.id and x.product_id = p.id)) q (participa)
    where q.participa or c.categoria is not null or h.de_cualquiera is not null
  ), intentos as (
    -- Two dear dishes together may save more than each with a cheap one. Of large orders fewer numbers are tried.
    select row_number() over () as intento, id, veces, alternan from (
      select id, de_participantes < todos or de_cualquiera < todos as mixta, sum(cantidad) / todos as tope, sum(cantidad) as piezas
      from encajes group by id, todos, de_participantes, de_cualquiera) e
    cross join generate_series(tope, 1, -greatest(1, tope * piezas / 300)) veces
    join (values (false), (true)) a (alternan) on mixta or not alternan
  ), piezas as (
    -- Where a category's places need dishes that take part, too, its dearest are kept for them. Or every other one is left over,
    -- so that those of one price come together.
    select e.*, intento, veces, alternan, participa and case
      when alternan then (row_number() over (partition by intento, participa order by precio desc) - 1) % todos < de_participantes
      else categoria is null or row_number() over (partition by intento, categoria, participa order by precio desc)
        > veces * de_categoria - count(*) filter (where not participa) over (partition by intento, categoria) end as libre
    from encajes e join intentos i using (id) cross join generate_series(1, e.cantidad)
  ), de_participantes as (
    select p.*, case when libre then (row_number() over (
      partition by intento, libre order by precio desc) - 1) / de_participantes end as vez
    from piezas p
  ), de_categoria as (
    select id, intento, veces, todos, precio, de_cualquiera,
      case when vez < veces then vez when lugar % tanda < de_categoria then lugar / tanda end as vez
    from (
      select *, de_categoria + case when alternan then coalesce(de_cualquiera, 0) else 0 end as tanda,
        row_number() over (partition by intento, (vez < veces) is true, categoria order by precio desc) - 1 as lugar
      from de_participantes) d
  ), puestos as (
    select id, intento, veces, todos, precio, case when vez < veces then vez else (row_number() over (
      partition by intento, (vez < veces) is true order by precio desc) - 1) / de_cualquiera end as vez
    from de_categoria
  ), llenas as (
    select o.id, o.name, v.intento, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    where v.vez < v.veces
    group by o.id, o.name, o.promotion_type, o.price, v.intento, v.vez, v.todos
    having count(*) = v.todos
  )
  select name, sum(ahorro) from llenas group by id, name, intento having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

-- What a coupon is worth to somebody, or why nothing. Null: none was typed. A visitor may miss thirty times in ten
-- minutes, or a script would find every coupon that there is.
create function privado.revisar_cupon(empresa uuid, escrito text, usuario uuid, visitante text,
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
    when visitante is not null and not privado.contar_de_direccion('cupon ' || empresa, visitante, 30,
      interval '10 minutes', case when cupon.codigo is null then 1 else 0 end)
      then jsonb_build_object('mensaje', 'Demasiados intentos con cupones. Espera 10 minutos.')
    when cupon.porcentaje is null then jsonb_build_object('mensaje', 'Ese cupón no existe o ya terminó')
    when not cupon.es_bienvenida then to_jsonb(cupon)
    when usuario is null then jsonb_build_object('mensaje', 'Ese cupón es para tu primer pedido con cuenta.')
    -- Accounts cost nothing, and numbers do: where the restaurant has them proven, each has one welcome.
    when privado.verifica_telefonos(empresa) and not exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and k.telefono_verificado)
      then jsonb_build_object('mensaje', 'Verifica tu teléfono en Mi cuenta para usar ese cupón.')
    -- By the number that the order went with: its account may have proven another one since.
    when privado.verifica_telefonos(empresa) and exists (
      select from public.customers k
      join public.orders o on o.company_id = empresa and privado.numero_buscado(o.customer_phone) = privado.numero_buscado(k.phone)
        and starts_with(o.discount_reason, 'Cupón ') and o.customer_id <> k.id
        and o.status <> 'cancelado' and 'Cupón ' || cupon.codigo = any (string_to_array(o.discount_reason, ' + '))
      where k.company_id = empresa and k.user_id = usuario)
      then jsonb_build_object('mensaje', 'Ese cupón ya se usó con tu teléfono')
    when exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and (
        -- What a promotion made cheaper than the coupon would have does not use it up.
        exists (select from public.orders o where o.customer_id = k.id and o.status <> 'cancelado'
          and o.created_at >= coalesce(k.cuenta_desde, k.created_at)
          and (o.source = 'web' and o.discount_amount > o.club_usado and not starts_with(o.discount_reason, 'Cupón ')) is not true)
        -- A payment that was begun ends when he orders in another way.
        or not cotizando and exists (select from public.pagos_web w where w.customer_id = k.id and w.pagado_at is null and w.vence_at > now())))
      then jsonb_build_object('mensaje', 'Ese cupón era para tu primer pedido')
    else to_jsonb(cupon) end;
end $$;

-- What an order costs. Of promotion and coupon the one counts that takes more off. Loyalty balance is a way to pay, and
-- comes off later.
create function privado.cuenta_de_fuera(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  cupon jsonb default null) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('branch_id', sucursal, 'subtotal', subtotal, 'descuento', quita,
      'motivo_descuento', case when con_cupon then 'Cupón ' || (cupon ->> 'codigo') else p.nombre end,
      'porcentaje', case when con_cupon then cupon -> 'porcentaje' end,
      'envio', envio, 'total_a_pagar', subtotal - quita + envio, 'minimo', minimo,
      'falta_para_minimo', greatest(minimo - subtotal, 0))
    || case when cupon is null then '{}' else jsonb_build_object('cupon', jsonb_strip_nulls(jsonb_build_object('aplicado', con_cupon,
      'bienvenida', case when con_cupon and cupon -> 'es_bienvenida' = 'true' then true end,
      'mensaje', coalesce(cupon ->> 'mensaje', case
        when con_cupon then format('Cupón aplicado: %s %% de descuento', trim_scale((cupon ->> 'porcentaje')::numeric))
        else format('Con "%s" ahorras más que con el cupón', p.nombre) end)))) end
  from (select sum(l.precio * l.cantidad) as subtotal from unnest(lineas) l) s
  cross join privado.mejor_promocion(empresa, sucursal, canal, lineas) p
  cross join lateral (
    select case when cupon is not null then privado.redondear_centavos(
      subtotal::float8 * (cupon ->> 'porcentaje')::float8 / 100, privado.decimales(empresa)) end as rebaja) c
  cross join lateral (
    select coalesce(rebaja > coalesce(p.descuento, -1), false) as con_cupon,
      coalesce(greatest(rebaja, p.descuento), 0) as quita) d
  cross join lateral (
    select coalesce(max(a.delivery_fee), 0) as envio, coalesce(max(a.delivery_min_order), 0) as minimo
    from privado.business_settings a where a.branch_id = sucursal and canal = 'delivery'
  ) a
$$;

-- Writes into an order what it costs, and refuses what is too little to be brought.
create function privado.con_cuenta(empresa uuid, pedido public.orders, cuenta jsonb) returns public.orders
language plpgsql set search_path = ''
as $$
begin
  if (cuenta ->> 'falta_para_minimo')::numeric > 0 then
    raise exception 'El pedido mínimo a domicilio es de %: faltan %',
      privado.con_moneda(empresa, (cuenta ->> 'minimo')::numeric),
      privado.con_moneda(empresa, (cuenta ->> 'falta_para_minimo')::numeric);
  end if;
  pedido.delivery_fee = cuenta ->> 'envio';
  pedido.total = (cuenta ->> 'subtotal')::numeric + pedido.delivery_fee;
  pedido.discount_amount = cuenta ->> 'descuento';
  pedido.discount_reason = cuenta ->> 'motivo_descuento';
  return pedido;
end $$;

-- How many minutes an order takes that is made now, as the last ones did: until the kitchen has it ready, or until it is at
-- the door. Null: there were too few to tell.
create function privado.minutos_de_espera(sucursal uuid, canal text) returns integer language sql stable set search_path = ''
as $$
  select case when count(*) >= 5 then greatest(5, least(120,
    5 * ceil(percentile_cont(0.5) within group (order by minutos) / 5)))::integer end
  from (
    (select extract(epoch from a.delivered_at - o.created_at) / 60 as minutos
      from public.orders o join public.delivery_assignments a on a.order_id = o.id and a.status = 'delivered'
      where canal = 'delivery' and o.branch_id = sucursal and o.created_at > now() - interval '14 days'
      order by o.created_at desc limit 30)
    union all
    select extract(epoch from privado.listo_en(r.order_id, r.batch_id) - r.desde) / 60
    from (
      select i.order_id, i.batch_id, min(i.created_at) as desde
      -- By its dishes: where each area finishes its own part, only the bar's rounds of drinks are ever marked as a whole.
      from (select t.order_item_id from public.kitchen_crossed_items t
        where t.branch_id = sucursal and t.crossed_at > now() - interval '14 days' order by t.crossed_at desc limit 100) t
      join public.order_items i on i.id = t.order_item_id
      where canal <> 'delivery' group by 1, 2
    ) r
  ) t
  where minutos between 0 and 300
$$;

-- For the function that answers the public; it is told the restaurant by the page. What is brought is made by the branch
-- that covers the place, whatever branch was chosen before.
create function public.cotizar_de_fuera(p_company uuid, p_branch uuid, p_tipo text, p_items jsonb,
  p_cupon text default null, p_usuario uuid default null, p_lat double precision default null,
  p_lng double precision default null, p_visitante text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  sucursal uuid := coalesce(
    case when p_tipo = 'delivery' then privado.sucursal_que_cubre(p_company, p_lat, p_lng) end, p_branch);
  lineas privado.linea[];
begin
  if sucursal is not null and not exists (select from public.branches b
    where b.id = sucursal and b.company_id = p_company and b.is_active)
  then
    raise exception 'Esa sucursal no recibe pedidos';
  end if;
  lineas = privado.preciar_de_fuera(p_company, sucursal, p_items);
  return privado.cuenta_de_fuera(p_company, sucursal, p_tipo, lineas,
    privado.revisar_cupon(p_company, p_cupon, p_usuario, p_visitante, true)) - 'minimo'
    || jsonb_build_object('tiempo_min', privado.minutos_de_espera(sucursal, p_tipo),
      -- Of one piece, in the order in which they were asked for: a cart may have been put together last week.
      'precios', (select jsonb_agg(l.precio order by l.ordinality) from unnest(lineas) with ordinality l));
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Where it goes

-- The branches that take orders from the site: all of them when none says that it does.
create function privado.sucursales_web(empresa uuid) returns setof public.branches language sql stable set search_path = ''
as $$
  with activas as (
    select b as sucursal, a.web_enabled from public.branches b join privado.business_settings a on a.branch_id = b.id
    join public.companies e on e.id = b.company_id and e.status <> 'cancelled'
    where b.company_id = empresa and b.is_active
  )
  select (a.sucursal).* from activas a where a.web_enabled or not exists (select from activas x where x.web_enabled)
$$;

-- The corners of a delivery zone; what is no point is left out.
create function privado.esquinas(zona jsonb) returns table (n bigint, lat double precision, lng double precision)
language sql immutable set search_path = ''
as $$
  select p.n, (p.punto ->> 'lat')::float8, (p.punto ->> 'lng')::float8
  from jsonb_array_elements(case jsonb_typeof(zona) when 'array' then zona else '[]' end) with ordinality p (punto, n)
  where p.punto ->> 'lat' ~ '^-?\d{1,3}(\.\d+)?$' and p.punto ->> 'lng' ~ '^-?\d{1,3}(\.\d+)?$'
$$;

-- The branch that brings orders to a place: of those in whose zone it lies the one whose zone has its middle nearest. One that
-- delivers now comes before one that is closed, and that before one that does not deliver. The site knows the same rule as
-- `sucursalQueCubre`.
create function privado.sucursal_que_cubre(empresa uuid, latitud double precision, longitud double precision)
returns uuid language sql stable set search_path = ''
as $$
  select b.id from privado.sucursales_web(empresa) b
  cross join lateral (
    select count(*) as esquinas, avg(e.lat) as lat, avg(e.lng) as lng,
      -- How often a line from the place to the east crosses the border.
      count(*) filter (where (e.lat > latitud) <> (e.lat_antes > latitud)
        and longitud < (e.lng_antes - e.lng) * (latitud - e.lat) / nullif(e.lat_antes - e.lat, 0) + e.lng) as cruces
    from (
      select e.lat, e.lng, coalesce(lag(e.lat) over w, first_value(e.lat) over atras) as lat_antes,
        coalesce(lag(e.lng) over w, first_value(e.lng) over atras) as lng_antes
      from privado.esquinas(b.delivery_zone) e window w as (order by e.n), atras as (order by e.n desc)
    ) e
  ) z
  join privado.business_settings a on a.branch_id = b.id
  where z.esquinas >= 3 and z.cruces % 2 = 1
  order by a.delivery_enabled desc, (select abierta from privado.estado_de_pedidos(b.id, true)) desc, (z.lat - latitud) ^ 2 + (z.lng - longitud) ^ 2, b.display_order, b.id limit 1
$$;

-- A text in plain words, since people write the same address in many ways.
create function privado.en_palabras(texto text) returns text language sql immutable set search_path = ''
as $$
  select btrim(regexp_replace(privado.para_buscar(texto), '[^a-z0-9]+', ' ', 'g'))
$$;

-- Where a restaurant's customers live, for a map service.
create function privado.donde_buscar(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'pais', (select e.country from public.companies e where e.id = empresa),
    'alrededor', (
      select jsonb_build_object('sur', min(b.lat), 'oeste', min(b.lng), 'norte', max(b.lat), 'este', max(b.lng))
      from public.branches b where b.company_id = empresa and b.is_active having count(b.lat) > 0))
$$;

-- Whether the map service may be asked once more for the restaurant today. The platform pays for each question.
create function privado.contar_pregunta_al_mapa(empresa uuid) returns boolean language sql set search_path = ''
as $$
  select privado.contar_intento('mapa de ' || empresa, 10000, interval '1 day')
    and privado.cabe_de_nueva('mapa', empresa, 300, 10000)
$$;

-- Where to look for places that go on as somebody has begun to type. Null: this visitor has asked too often, whichever the
-- restaurant, or the day's questions are used up. It counts apart: an address that was typed to its end has to be found all the same.
create function public.sugerir_de_fuera(p_company uuid, p_visitante text) returns jsonb
language sql security definer set search_path = ''
as $$
  select privado.donde_buscar(p_company)
  where privado.contar_de_direccion('sugerir', p_visitante, 60, interval '10 minutes')
    and privado.contar_de_direccion('sugerir en el dia', p_visitante, 1500, interval '1 day')
    and privado.contar_pregunta_al_mapa(p_company)
$$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it, without which
-- nobody may ask today. Null: this visitor has asked too often, whichever the restaurant.
create function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  lugar jsonb;
begin
  if not privado.contar_de_direccion('ubicar', p_visitante, 120, interval '10 minutes') then
    return null;
  end if;
  select jsonb_build_object('lat', l.lat, 'lng', l.lng) into lugar from privado.lugares l
  where strpos(' ' || privado.en_palabras(p_direccion) || ' ', ' ' || l.direccion || ' ') > 0
  order by length(l.direccion) desc limit 1;
  return jsonb_build_object('lugar', lugar) || case when lugar is null
      and privado.contar_de_direccion('ubicar en el dia', p_visitante, 1500, interval '1 day')
      and privado.contar_pregunta_al_mapa(p_company)
    then privado.donde_buscar(p_company) else '{}' end;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- What is stored of it

-- The order that a request has made before, known by its key; without an id when it is new. Whoever sends it while it is
-- being made waits here. One that was changed in between is another order: answered like the first, the change would
-- never reach the kitchen.
create function privado.pedido_anterior(empresa uuid, llave text, huella text) returns public.orders language plpgsql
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

-- Stores an order with its one round, and takes the loyalty balance that pays a part of it.
create function privado.guardar_de_fuera(pedido public.orders, lineas privado.linea[]) returns public.orders
language plpgsql set search_path = ''
as $$
begin
  insert into public.orders (branch_id, order_number, order_type, is_takeaway, source, is_call_center, waiter_id, notes,
    customer_id, customer_name, customer_phone, customer_address, delivery_lat, delivery_lng, total, delivery_fee,
    discount_amount, discount_reason, club_usado, paid_online, payment_method, promised_at, solicitud_key,
    solicitud_huella)
  values (pedido.branch_id, coalesce(pedido.order_number, privado.siguiente_folio(pedido.branch_id)), pedido.order_type,
    true, coalesce(pedido.source, 'local'), coalesce(pedido.is_call_center, false), pedido.waiter_id, pedido.notes,
    pedido.customer_id, pedido.customer_name, pedido.customer_phone, pedido.customer_address, pedido.delivery_lat,
    pedido.delivery_lng, pedido.total, pedido.delivery_fee, pedido.discount_amount, pedido.discount_reason,
    coalesce(pedido.club_usado, 0), coalesce(pedido.paid_online, false), pedido.payment_method,
    case when pedido.source = 'web'
      then now() + make_interval(mins => privado.minutos_de_espera(pedido.branch_id, pedido.order_type)) end,
    pedido.solicitud_key, pedido.solicitud_huella)
  returning * into pedido;
  perform privado.escribir_ronda(pedido.id, gen_random_uuid(), lineas, now());
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select pedido.company_id, pedido.customer_id, 'usa', -pedido.club_usado, pedido.id
  where pedido.club_usado > 0 and pedido.customer_id is not null;
  return pedido;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- By phone

-- Sends what somebody ordered by phone to a branch's kitchen. The agent's screen numbers the order, and sends it under
-- the same number until it hears of a success.
create function public.levantar_pedido_de_llamada(p_pedido jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  huella text := md5((p_pedido - 'total_mostrado')::text);
  r record;
  pedido public.orders;
  sucursal text;
  estado record;
  lineas privado.linea[];
begin
  perform privado.exigir_personal('admin', 'co_admin', 'call_center');
  select * into r from jsonb_to_record(p_pedido) r (order_number text, order_type text, branch uuid,
    customer_name text, customer_phone text, customer_address text, lat float8, lng float8, payment_method text,
    sucursal_manual boolean, items jsonb);
  if (r.order_number ~ '^CC-[0-9a-f]{8}-[0-9a-f]{3}$') is not true then
    raise exception 'El pedido llegó sin su número: recarga la página';
  end if;
  pedido = privado.pedido_anterior(empresa, r.order_number, huella);
  if pedido.id is null then
    sucursal = (select b.name from public.branches b where b.id = r.branch and b.company_id = empresa and b.is_active);
    case
      when sucursal is null then raise exception 'Selecciona la sucursal';
      when (r.order_type in ('pickup', 'delivery')) is not true then
        raise exception 'No se reconoce el tipo de pedido';
      when (r.payment_method in ('efectivo', 'transferencia', 'tarjeta')) is not true then
        raise exception 'Elige la forma de pago';
      when r.order_type = 'delivery' and coalesce(btrim(r.customer_address), '') = '' then
        raise exception 'Indica la dirección de entrega';
      else null;
    end case;
    select * into estado from privado.estado_de_pedidos(r.branch, false);
    if not estado.abierta then
      raise exception '% no toma pedidos ahora. %', sucursal, estado.etiqueta;
    end if;

    lineas = privado.preciar_de_fuera(empresa, r.branch, r.items);
    pedido = privado.con_cuenta(empresa, pedido, privado.cuenta_de_fuera(empresa, r.branch, r.order_type, lineas));
    perform privado.exigir_total(empresa, p_pedido, pedido.total - pedido.discount_amount);
    pedido.branch_id = r.branch;
    pedido.order_number = r.order_number;
    pedido.order_type = r.order_type;
    pedido.is_call_center = true;
    pedido.waiter_id = auth.uid();
    pedido.notes = case when r.sucursal_manual then 'dirección sin ubicar en mapa' end;
    pedido.customer_id = privado.cliente_de_telefono(empresa, privado.telefono_nacional(empresa, r.customer_phone));
    pedido.customer_name = r.customer_name;
    pedido.customer_phone = r.customer_phone;
    pedido.customer_address = r.customer_address;
    pedido.delivery_lat = r.lat;
    pedido.delivery_lng = r.lng;
    pedido.payment_method = r.payment_method;
    pedido.solicitud_key = r.order_number;
    pedido.solicitud_huella = huella;
    pedido = privado.guardar_de_fuera(pedido, lineas);
  end if;
  return jsonb_build_object('success', true, 'order_number', pedido.order_number,
    'branch_name', (select b.name from public.branches b where b.id = pedido.branch_id),
    'sin_conexion', privado.sin_conexion(pedido.branch_id));
end $$;
grant execute on function public.levantar_pedido_de_llamada to authenticated;
