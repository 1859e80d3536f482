-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What was changed of a promotion, with its places unless nobody has touched them: all of it, or nothing changes. A new one
-- is active at once, and without its places it would be sold as a price for nothing.
create or replace function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb,
  p_leidas jsonb default null) returns void language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict do nothing;
  end if;
  update public.promotions p set (name, description, promotion_type, price, is_active, valid_dine_in, valid_pickup,
      valid_delivery, valid_days, valid_from_time, valid_until_time) =
    (select d.name, d.description, d.promotion_type, d.price, d.is_active, d.valid_dine_in, d.valid_pickup,
      d.valid_delivery, d.valid_days, d.valid_from_time, d.valid_until_time
    from jsonb_populate_record(p, p_datos) d)
  where p.id = p_promotion;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  if p_ranuras <> 'null' then
    perform privado.guardar_ranuras(p_promotion, p_ranuras, p_leidas);
  end if;
  if not (select privado.lleva_platillos(p.id, p.promotion_type) from public.promotions p where p.id = p_promotion) then
    raise exception 'Una promoción incluye productos: dos o más si el más barato es gratis';
  end if;
end $$;

-- Whether a promotion has places for as many dishes as it needs. Of a single one the cheapest would be all of it.
create or replace function privado.lleva_platillos(promocion uuid, tipo text) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(sum(s.quantity), 0) >= case tipo when 'discount_cheapest' then 2 else 1 end
  from public.promotion_items s where s.promotion_id = promocion
$$;

-- What the restaurant's site may promise in its name: each of it is there. Orders are brought to a delivery zone alone, and the
-- site takes any only where it has been told to, and while the restaurant is not suspended.
create or replace function privado.lo_que_ofrece(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'recoger', coalesce(jsonb_agg(v.slug) filter (where v.pickup_enabled), '[]'),
    'domicilio', coalesce(jsonb_agg(v.slug) filter (where v.delivery_enabled and v.con_zona), '[]'),
    'tarjeta', exists (select from public.company_integrations i
      where i.company_id = empresa and i.provider = 'stripe' and i.enabled and i.problema is null
        and (i.config ->> 'account_id' <> '' or i.secret_hint ?& '{secret_key,webhook_secret}')),
    -- What stands on the page of promotions.
    'promociones', exists (select from public.promotions m where m.company_id = empresa and m.is_active
      and privado.lleva_platillos(m.id, m.promotion_type))
      or exists (select from public.categories c join public.products p on p.category_id = c.id
        where c.company_id = empresa and c.name = 'Combos' and p.available and p.internal_only is not true),
    'club', exists (select from public.club_config k where k.company_id = empresa and k.activo),
    'sucursales', exists (select from public.branches b
      where b.company_id = empresa and b.is_active and b.pagina is not null))
  from (
    select b.slug, a.pickup_enabled, a.delivery_enabled,
      (select count(*) from privado.esquinas(b.delivery_zone)) >= 3 as con_zona
    from public.companies e join public.branches b on b.company_id = e.id
    join privado.business_settings a on a.branch_id = b.id
    where e.id = empresa and e.status = 'active' and b.is_active and a.web_enabled
  ) v
$$;

-- Names and prices what is ordered, and refuses what the branch does not make today. As long as no branch is chosen, the
-- menu alone decides.
create or replace function privado.preciar_de_fuera(empresa uuid, sucursal uuid, renglones jsonb) returns privado.linea[]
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
create or replace function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as materialized (
    select o.* from (select now() at time zone privado.zona(empresa, sucursal) as momento,
      privado.sigue_anoche(sucursal, now())::integer as noche offset 0) a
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
    select id, veces from (
      select id, sum(cantidad) / todos as tope, sum(cantidad) as piezas from encajes group by id, todos) e
    cross join generate_series(tope, 1, -greatest(1, tope * piezas / 300)) veces
  ), piezas as (
    -- Where a category's places need those that take part, too, its dearest are kept for them.
    select e.*, i.veces, e.participa and (e.categoria is null or row_number() over (
        partition by id, i.veces, e.categoria, e.participa order by e.precio desc)
      > i.veces * e.de_categoria - count(*) filter (where not e.participa) over (partition by id, i.veces, e.categoria)) as libre
    from encajes e join intentos i using (id) cross join generate_series(1, e.cantidad)
  ), de_participantes as (
    select p.*, case when libre then (row_number() over (
      partition by id, veces, libre order by precio desc) - 1) / de_participantes end as vez
    from piezas p
  ), de_categoria as (
    select id, veces, todos, precio, de_cualquiera, case when vez < veces then vez else (row_number() over (
      partition by id, veces, (vez < veces) is true, categoria order by precio desc) - 1) / de_categoria end as vez
    from de_participantes
  ), puestos as (
    select id, veces, todos, precio, case when vez < veces then vez else (row_number() over (
      partition by id, veces, (vez < veces) is true order by precio desc) - 1) / de_cualquiera end as vez
    from de_categoria
  ), llenas as (
    select o.id, o.name, v.veces, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    where v.vez < v.veces
    group by o.id, o.name, o.promotion_type, o.price, v.veces, v.vez, v.todos
    having count(*) = v.todos
  )
  select name, sum(ahorro) from llenas group by id, name, veces having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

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
create or replace function privado.lleva_proteina(platillo uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.product_proteins q where q.product_id = platillo and q.is_active)
    and not exists (select from public.product_armado a where a.product_id = platillo)
$$;

-- A dish of which nobody says what it is made with: it would cost as much as the cheapest, and its notes can ask for another.
-- Promotions have one price for all.
create or replace function privado.falta_proteina(lineas privado.linea[]) returns text language sql stable set search_path = ''
as $$
  select min(p.name) from unnest(lineas) l join public.products p on p.id = l.product_id
  where l.protein_id is null and l.promo_id is null and privado.lleva_proteina(p.id)
$$;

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

-- The menu with all that stands around it, read with the visitor's own rights: on a slow line each further question would
-- keep a hungry person waiting. What of it can be ordered where is for the client to say.
create or replace function public.carta_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'categorias', (
      select coalesce(jsonb_agg(to_jsonb(v) order by v.display_order, v.id), '[]') from (
        select c.id, c.name, c.icon, c.display_order from public.categories c where c.company_id = p_company
      ) v),
    'platillos', public.platillos_del_sitio(p_company),
    'sucursales', public.sucursales_del_sitio(p_company),
    -- `regalo`: of so many of these dishes the cheapest is free. Null for promotions of another kind, and for one that wants
    -- dishes of several kinds: two drinks are not yet a drink and a taco.
    'ofertas', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'created_at' order by v.created_at, v.id), '[]') from (
        select m.id, m.created_at, m.name, m.description, m.valid_days, m.valid_from_time, m.valid_until_time,
          m.valid_dine_in, m.valid_pickup, m.valid_delivery,
          case when r.cuantos is not null then jsonb_build_object('cuantos', r.cuantos, 'platillos', case
            when r.participantes
              then array(select q.product_id from public.product_promotions q where q.promotion_id = m.id)
            else array(select p.id from public.products p
              where p.company_id = p_company and coalesce(p.category_id = r.categoria, true)) end) end as regalo
        from public.promotions m
        left join lateral (
          select sum(s.quantity) as cuantos, bool_or(s.must_be_participant) as participantes,
            min(s.category_id::text)::uuid as categoria
          from public.promotion_items s where s.promotion_id = m.id
          having count(distinct case when s.must_be_participant then 'participantes'
            else coalesce(s.category_id::text, 'cualquiera') end) = 1
        ) r on m.promotion_type = 'discount_cheapest'
        where m.company_id = p_company and m.is_active and privado.lleva_platillos(m.id, m.promotion_type)
      ) v),
    -- For pages that were open before an update: they would take every promotion for one that gives a dish away.
    'promociones', '[]'::jsonb,
    'banners', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'sort_order' order by v.sort_order, v.id), '[]') from (
        select b.id, b.sort_order, b.image_url, b.title, b.link_url
        from public.menu_banners b where b.company_id = p_company and b.is_active
      ) v))
$$;

grant execute on function privado.lleva_platillos to anon, authenticated;

-- <<<
