-- What the till does: orders and their rounds, charges, voids and cancellations, and what a sale takes from the stock.
--
-- Locks are taken in one order, so that two tills wait for each other but never for ever: the cash session, the
-- client's key, then orders, members of the club, tables and ingredients, each by their ids.

-- The last number given out in each branch.
create table privado.folios (
  branch_id uuid primary key references public.branches on delete cascade,
  ultimo integer not null
);

-- The PIN with which a manager allows a void, a cancellation or a large discount. Only its hash is kept.
create table privado.pines_cancelacion (
  branch_id uuid primary key references public.branches on delete cascade,
  pin text not null,
  -- PINs of fewer than 6 digits go on working; the settings suggest a longer one.
  corto boolean not null default false
);

-- Tries of PINs and codes since the window began in which they are counted together.
create table privado.intentos (
  clave text primary key,
  veces integer not null,
  desde timestamptz not null default now()
);
create index on privado.intentos (desde);

-- What a right PIN leaves behind: the caller may once do what only a manager may.
create table privado.permisos_de_encargado (
  id bigint generated always as identity primary key,
  user_id uuid not null references auth.users on delete cascade,
  branch_id uuid not null references public.branches on delete cascade,
  vence_at timestamptz not null default now() + interval '15 minutes'
);
create index on privado.permisos_de_encargado (user_id, branch_id);

-- Balance that a member has allowed the till to take, once.
create table privado.autorizaciones_del_club (
  id uuid primary key default gen_random_uuid(),
  customer_id uuid not null references public.customers on delete cascade,
  monto numeric(12, 2) not null check (monto > 0),
  vence_at timestamptz not null default now() + interval '15 minutes'
);
create index on privado.autorizaciones_del_club (customer_id);

-- ---------------------------------------------------------------------------------------------------------
-- Who may

-- Refuses whoever may not do this in the branch; a stranger learns no more than that.
create function privado.exigir(sucursal uuid, variadic roles text[]) returns void language plpgsql stable
set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if sucursal = any (privado.sucursales()) and privado.tiene_rol(variadic roles) then
    return;
  end if;
  raise exception 'No tienes permiso para esto en esta sucursal';
end $$;

-- Whether one more try is allowed under this key. Counted before anything is compared: of many tries sent at once each
-- waits here for the one before it. Whoever gets it right forgets the key with a delete.
create function privado.contar_intento(llave text, maximo integer, ventana interval, cuantos integer default 1)
returns boolean language plpgsql set search_path = ''
as $$
declare
  van integer;
begin
  delete from privado.intentos where clave in (
    select i.clave from privado.intentos i where i.desde < now() - interval '1 day' and i.clave <> llave
    order by i.desde limit 3 for update skip locked);
  insert into privado.intentos as i (clave, veces) values (llave, cuantos)
  on conflict (clave) do update
    set veces = case when i.desde > now() - ventana then i.veces + cuantos else cuantos end,
      desde = case when i.desde > now() - ventana then i.desde else now() end
  returning veces into van;
  return van <= maximo;
end $$;

-- Refuses whoever has typed too many wrong PINs of this kind in the branch. Gives the key under which they count.
create function privado.exigir_intento_de_pin(clase text, sucursal uuid, maximo integer default 5) returns text
language plpgsql set search_path = ''
as $$
declare
  llave text := concat_ws(' ', clase, sucursal, auth.uid());
begin
  if not privado.contar_intento(llave, maximo, interval '10 minutes') then
    raise exception 'Demasiados intentos con el PIN. Espera 10 minutos.';
  end if;
  return llave;
end $$;

-- Whether the PIN is the branch's. A wrong one must not be answered with an exception, which would take back the count.
create function privado.es_pin_de_cancelacion(sucursal uuid, escrito text) returns boolean language plpgsql
set search_path = ''
as $$
declare
  guardado text := (select p.pin from privado.pines_cancelacion p where p.branch_id = sucursal);
  llave text;
begin
  if guardado is null then
    raise exception 'Configura el PIN en Configuración → Caja';
  end if;
  llave = privado.exigir_intento_de_pin('cancelacion', sucursal);
  if extensions.crypt(escrito, guardado) is distinct from guardado then
    return false;
  end if;
  delete from privado.intentos where clave = llave;
  return true;
end $$;

-- The answer of a function that refuses and keeps what it has written, such as the count of wrong tries. An exception
-- would take that back; to the client both look the same.
create function privado.rechazar(mensaje text) returns jsonb language plpgsql set search_path = ''
as $$
begin
  perform set_config('response.status', '400', true);
  return jsonb_build_object('code', 'P0001', 'message', mensaje, 'details', null, 'hint', null);
end $$;

-- Uses up the permission that a right PIN has left, if there is one.
create function privado.gastar_permiso(sucursal uuid) returns boolean language plpgsql set search_path = ''
as $$
begin
  delete from privado.permisos_de_encargado where id = (
    select p.id from privado.permisos_de_encargado p
    where p.user_id = auth.uid() and p.branch_id = sucursal and p.vence_at > now()
    order by p.id limit 1 for update skip locked);
  return found;
end $$;

-- Refuses what only a manager may allow, unless the caller is one or one has just typed the PIN.
create function privado.exigir_encargado(sucursal uuid, asunto text) returns void language plpgsql set search_path = ''
as $$
begin
  if privado.tiene_rol('admin', 'co_admin', 'encargado') then
    return;
  end if;
  if not privado.gastar_permiso(sucursal) then
    raise exception '% autoriza un encargado con el PIN', asunto;
  end if;
end $$;

-- What may be taken off an amount on nobody's word but the cashier's: 20 %.
create function privado.descuento_libre(importe numeric) returns numeric language sql immutable set search_path = ''
as $$ select round(importe * 0.2, 2) $$;

create function privado.exigir_descuento(sucursal uuid, importe numeric, descuento numeric) returns void
language plpgsql set search_path = ''
as $$
begin
  if descuento > privado.descuento_libre(importe) then
    perform privado.exigir_encargado(sucursal, 'Un descuento mayor al 20 % lo');
  end if;
end $$;

create function public.check_void_pin(p_pin text default null, p_branch uuid default null) returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if not privado.es_pin_de_cancelacion(p_branch, p_pin) then
    return false;
  end if;
  delete from privado.permisos_de_encargado where user_id = auth.uid() and vence_at < now();
  insert into privado.permisos_de_encargado (user_id, branch_id) values (auth.uid(), p_branch);
  return true;
end $$;

create function public.set_pin_cancelacion(p_branch uuid, p_pin text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin');
  if p_pin !~ '^[0-9]{6}$' or p_pin is null then
    raise exception 'El PIN debe tener 6 números';
  end if;
  if p_pin ~ '^(.)\1{5}$' or p_pin in ('123456', '012345', '654321', '543210') then
    raise exception 'Ese PIN es muy fácil de adivinar; elige otro';
  end if;
  insert into privado.pines_cancelacion (branch_id, pin)
  values (p_branch, extensions.crypt(p_pin, extensions.gen_salt('bf', 8)))
  on conflict (branch_id) do update set pin = excluded.pin, corto = false;
end $$;

create function public.pin_cancelacion_estado(p_branch uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin');
  return jsonb_build_object('corto', coalesce(
    (select p.corto from privado.pines_cancelacion p where p.branch_id = p_branch), false));
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Money and time

-- Rounds as the client does, so that both come to the same cent.
create function privado.redondear_centavos(valor double precision) returns numeric language sql immutable
set search_path = ''
as $$ select (floor((valor + 2.220446049250313e-16) * 100 + 0.5) / 100)::numeric(12, 2) $$;

-- Splits an amount in proportion to the weights. The shares sum to it exactly, and as long as it is not more than the
-- weights together, none is more than its weight.
create function privado.repartir(monto numeric, pesos numeric[]) returns numeric[] language sql immutable
set search_path = ''
as $$
  select array_agg(coalesce(round(monto * hasta / total, 2) - round(monto * (hasta - peso) / total, 2),
    case n when 1 then monto else 0 end) order by n)
  from (
    select peso, n, sum(peso) over (order by n) as hasta, nullif(sum(peso) over (), 0) as total
    from unnest(pesos) with ordinality p (peso, n)
  ) p
$$;

-- When something was done without network: as the device says, unless its clock is plainly wrong.
create function privado.hora_de_captura(hora timestamptz) returns timestamptz language sql stable set search_path = ''
as $$ select case when hora between now() - interval '30 days' and now() then hora else now() end $$;

-- What the call with this key answered before. Null: the key is new, and the caller keeps its own answer under it.
-- Somebody who repeats a call that is still running waits here for its end.
create function privado.respuesta_anterior(empresa uuid, llave text) returns jsonb language plpgsql
set search_path = ''
as $$
begin
  insert into privado.operaciones (company_id, clave) values (empresa, llave) on conflict do nothing;
  if found then
    return null;
  end if;
  return (select o.respuesta from privado.operaciones o where o.company_id = empresa and o.clave = llave);
end $$;

create function privado.guardar_respuesta(empresa uuid, llave text, contestada jsonb) returns void language sql
set search_path = ''
as $$ update privado.operaciones set respuesta = contestada where company_id = empresa and clave = llave $$;

-- ---------------------------------------------------------------------------------------------------------
-- Stock

-- The one way in which the stock of a branch changes: together with its line in the ledger. Gives the new stock.
-- Whoever changes several ingredients takes them in the order of their ids, or two such changes wait for each other.
create function privado.mover_existencia(sucursal uuid, insumo uuid, cambio numeric, tipo text,
  notas text default null, pedido uuid default null) returns numeric language plpgsql set search_path = ''
as $$
declare
  existencia numeric;
begin
  cambio = round(cambio, 4);
  insert into public.branch_stock as s (branch_id, ingredient_id, current_stock) values (sucursal, insumo, cambio)
  on conflict (branch_id, ingredient_id) do update set current_stock = s.current_stock + excluded.current_stock
  returning current_stock into existencia;
  insert into public.stock_movements (branch_id, ingredient_id, movement_type, quantity, previous_stock, new_stock,
    notes, order_id)
  values (sucursal, insumo, tipo, cambio, existencia - cambio, existencia, notas, pedido);
  return existencia;
end $$;

-- Whether the branch has counted the ingredient since something was sold without network: the shelf lacked it already.
create function privado.contado_desde(sucursal uuid, insumo uuid, momento timestamptz) returns boolean language sql stable
set search_path = ''
as $$
  select momento < now() and exists (select from public.stock_movements m
    where m.branch_id = sucursal and m.ingredient_id = insumo and m.movement_type = 'ajuste' and m.created_at > momento)
$$;

-- Takes what was used up from the stock. Nobody writes down each pot of rice: what the branch lacks of a prepared
-- ingredient was just made, and what its conversion names is gone instead, with its waste. `en_curso` are the ingredients
-- that are being made: what is made of itself has no end.
create function privado.gastar(sucursal uuid, insumo uuid, cantidad numeric, tipo text, notas text,
  pedido uuid default null, momento timestamptz default now(), en_curso uuid[] default '{}') returns void
language plpgsql set search_path = ''
as $$
declare
  conversion public.ingredient_conversions;
  hay numeric;
  entrada record;
begin
  select * into conversion from public.ingredient_conversions c
  where c.result_ingredient_id = insumo and insumo <> all (en_curso)
    and exists (select from public.conversion_inputs i where i.conversion_id = c.id);
  if found then
    hay = least(cantidad, greatest(0, (select s.current_stock from public.branch_stock s
      where s.branch_id = sucursal and s.ingredient_id = insumo)));
    for entrada in
      select g.id as insumo, sum(i.quantity / g.yield_factor) * (cantidad - hay) / conversion.result_quantity as cantidad
      from public.conversion_inputs i join public.ingredients g on g.id = i.ingredient_id
      where i.conversion_id = conversion.id and cantidad > hay and not privado.contado_desde(sucursal, g.id, momento)
      group by g.id
    loop
      perform privado.gastar(sucursal, entrada.insumo, entrada.cantidad, 'conversion', notas, pedido, momento,
        en_curso || insumo);
    end loop;
    cantidad = hay;
  end if;
  if cantidad > 0 then
    perform privado.mover_existencia(sucursal, insumo, -cantidad, tipo, notas, pedido);
  end if;
end $$;

-- Before `gastar`: which of its ingredients a prepared one takes shows only on the way, so all of them are locked first, in
-- the order in which everybody takes them.
create function privado.apartar_preparados(sucursal uuid, insumos uuid[]) returns void language plpgsql
set search_path = ''
as $$
declare
  insumo uuid;
begin
  if not exists (select from public.ingredient_conversions c where c.result_ingredient_id = any (insumos)) then
    return;
  end if;
  for insumo in
    with recursive necesarios as (
      select unnest(insumos) as id
      union
      select i.ingredient_id from necesarios n
      join public.ingredient_conversions c on c.result_ingredient_id = n.id
      join public.conversion_inputs i on i.conversion_id = c.id
    )
    select id from necesarios order by id
  loop
    insert into public.branch_stock (branch_id, ingredient_id) values (sucursal, insumo) on conflict do nothing;
    perform from public.branch_stock s where s.branch_id = sucursal and s.ingredient_id = insumo for no key update;
    perform from public.ingredients g where g.id = insumo for no key update;
  end loop;
end $$;

-- Takes what was sold from the stock by the recipes. These name what ends up in the dish; more than that is used up,
-- by the waste of each ingredient.
create function privado.descontar_recetas(pedidos uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  gasto record;
begin
  perform privado.apartar_preparados((select o.branch_id from public.orders o where o.id = pedidos[1]), array(
    select r.ingredient_id from public.order_items i join public.product_recipes r on r.product_id = i.product_id
    where i.order_id = any (pedidos)));
  for gasto in
    select o.branch_id, o.id, o.order_number, o.paid_at, g.id as insumo,
      sum(i.quantity * r.quantity / g.yield_factor) as cantidad
    from public.orders o
    join public.order_items i on i.order_id = o.id
    join public.product_recipes r on r.product_id = i.product_id
    join public.ingredients g on g.id = r.ingredient_id
    where o.id = any (pedidos) and not privado.contado_desde(o.branch_id, g.id, o.paid_at)
    group by o.id, g.id
    order by g.id, o.id
  loop
    perform privado.gastar(gasto.branch_id, gasto.insumo, gasto.cantidad, 'venta', 'Pedido #' || gasto.order_number,
      gasto.id, gasto.paid_at);
  end loop;
end $$;

-- Gives back what the orders had taken. Tells whether there was anything; a second time there is not.
create function privado.devolver_recetas(pedidos uuid[]) returns boolean language plpgsql set search_path = ''
as $$
declare
  gasto record;
  hubo boolean := false;
begin
  for gasto in
    select m.branch_id, m.order_id, m.ingredient_id, sum(m.quantity) as cantidad
    from public.stock_movements m
    where m.order_id = any (pedidos)
    group by m.branch_id, m.order_id, m.ingredient_id
    having sum(m.quantity) <> 0
    order by m.ingredient_id, m.order_id
  loop
    perform privado.mover_existencia(gasto.branch_id, gasto.ingredient_id, -gasto.cantidad, 'venta',
      'Venta eliminada', gasto.order_id);
    hubo = true;
  end loop;
  return hubo;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- The loyalty club

-- Until when a balance lasts: every purchase renews it. Null: it does not expire.
create function privado.club_vence_at(socio uuid, sin_pedidos uuid[] default '{}') returns timestamptz
language sql stable set search_path = ''
as $$
  select greatest(m.created_at,
      (select max(o.paid_at) from public.orders o
        where o.customer_id = socio and o.status = 'pagado' and o.id <> all (sin_pedidos)),
      (select max(v.created_at) from public.club_movimientos v
        where v.customer_id = socio and v.tipo in ('bono', 'ajuste')))
    + make_interval(days => nullif(c.vigencia_dias, 0))
  from public.club_miembros m join public.club_config c using (company_id)
  where m.customer_id = socio
$$;

-- Locks a member's balance for a movement, writes off what had expired before these orders, and gives what is left.
create function privado.club_abrir_saldo(socio uuid, pedidos uuid[]) returns numeric language plpgsql
set search_path = ''
as $$
declare
  saldo numeric;
  vencido_at timestamptz;
begin
  perform from public.club_miembros m where m.customer_id = socio for no key update;
  saldo = (select coalesce(sum(v.monto), 0) from public.club_movimientos v where v.customer_id = socio);
  vencido_at = case when saldo > 0 then privado.club_vence_at(socio, pedidos) end;
  if vencido_at < now() then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, created_at)
    select m.company_id, socio, 'vence', -saldo, vencido_at from public.club_miembros m where m.customer_id = socio;
    return 0;
  end if;
  return saldo;
end $$;

-- What a customer has paid for dishes lately: it decides about the level.
create function privado.club_compras(cliente uuid, sin_pedidos uuid[] default '{}') returns numeric language sql stable
set search_path = ''
as $$
  select coalesce(sum(o.total - o.delivery_fee - o.discount_amount), 0)
  from public.customers k
  join public.club_config c using (company_id)
  join public.orders o on o.customer_id = k.id and o.status = 'pagado' and o.id <> all (sin_pedidos)
    and o.paid_at > now() - make_interval(days => c.ventana_oro_dias)
  where k.id = cliente
$$;

-- What a member gets back of a purchase made on this day, in per cent. The purchase itself does not raise the level.
create function privado.club_porcentaje(socio uuid, dia date, sin_pedidos uuid[] default '{}') returns numeric
language sql stable set search_path = ''
as $$
  select case
      when oro and doble then c.pct_oro_dias when oro then c.pct_oro when doble then c.pct_dias else c.pct_base
    end * case when de_cumple then c.cumple_multiplicador else 1 end
  from public.customers k
  join public.club_config c using (company_id)
  cross join lateral (
    select extract(isodow from dia)::integer = any (c.dias_dobles) as doble,
      -- From Monday to Sunday. Adding years turns the 29th of February into the 28th.
      exists (
        select from generate_series(0, 6) n
        cross join lateral (select date_trunc('week', dia)::date + n as uno) d
        cross join lateral (select extract(year from uno) - extract(year from k.cumple) as cumplidos) a
        where uno = (k.cumple + make_interval(years => cumplidos::integer))::date
      ) as de_cumple,
      privado.club_compras(k.id, sin_pedidos) >= c.umbral_oro as oro
  ) x
  where k.id = socio
$$;

-- Takes the balance that a member has authorised, once, and tells whose it was. Each order keeps what it took: one that is
-- deleted later gives back no more than that.
create function privado.club_aplicar(autorizacion text, pedidos uuid[], partes numeric[]) returns uuid language plpgsql
set search_path = ''
as $$
declare
  cantidad numeric := (select sum(p) from unnest(partes) p);
  empresa uuid := (select o.company_id from public.orders o where o.id = pedidos[1]);
  socio uuid := (select k.id from privado.autorizaciones_del_club a join public.customers k on k.id = a.customer_id
    where a.id::text = autorizacion and k.company_id = empresa);
  saldo numeric;
begin
  -- Before the authorisation: another till may be giving the member the next one, and takes them in this order. The account
  -- may also earn for somebody else, who pays with this member's balance at the other till.
  perform from public.club_miembros m
  where m.customer_id = any (socio || array(select o.customer_id from public.orders o where o.id = any (pedidos)))
  order by m.customer_id for no key update;
  saldo = privado.club_abrir_saldo(socio, pedidos);
  delete from privado.autorizaciones_del_club a
  where a.id::text = autorizacion and a.customer_id = socio and a.monto >= cantidad and a.vence_at > now();
  if not found then
    raise exception 'La autorización del saldo ya no sirve: pide otro código al cliente';
  end if;
  if saldo < cantidad then
    raise exception 'El saldo del cliente ya no alcanza';
  end if;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select empresa, socio, 'usa', -p.parte, p.id from unnest(pedidos, partes) p (id, parte) where p.parte > 0;
  return socio;
end $$;

-- Credits what a charged purchase earns a member whose name is on it, once, and gives that amount. What counts is what
-- was paid for dishes; a purchase with a promotion or a discount earns nothing but the welcome. Each order keeps its part,
-- as with the balance that it took.
create function privado.club_abonar(pedidos uuid[]) returns numeric language plpgsql set search_path = ''
as $$
declare
  compra record;
  ganado numeric;
begin
  select m.customer_id as socio, m.company_id as empresa, o.id as pedido, c.bono_bienvenida, c.bono_compra_min,
    (o.paid_at at time zone coalesce(b.timezone, e.timezone))::date as dia
  into compra
  from public.orders o
  join public.club_miembros m on m.customer_id = o.customer_id
  join public.club_config c on c.company_id = m.company_id and c.activo
  join public.branches b on b.id = o.branch_id
  join public.companies e on e.id = o.company_id
  where o.id = any (pedidos) and o.status = 'pagado'
  order by o.created_at, o.id limit 1;
  if not found then
    return 0;
  end if;

  perform privado.club_abrir_saldo(compra.socio, pedidos);
  ganado = (select sum(v.monto) from public.club_movimientos v
    where v.customer_id = compra.socio and v.order_id = any (pedidos) and v.tipo in ('gana', 'bono'));
  if ganado is not null then
    return ganado;
  end if;

  with pagado as (
    select sum(p.monto) as platillos, array_agg(o.id order by o.id) as ids, array_agg(p.monto order by o.id) as partes,
      bool_or(o.discount_amount > o.club_usado) or exists (select from public.order_items i
        where i.order_id = any (pedidos) and i.promo_id is not null) as rebajada
    from public.orders o cross join lateral (select o.total - o.delivery_fee - o.discount_amount as monto) p
    where o.id = any (pedidos)
  ), abonos as (
    select 'gana' as tipo, r.pedido, r.monto
    from pagado cross join unnest(ids, privado.repartir(privado.redondear_centavos(
      platillos * privado.club_porcentaje(compra.socio, compra.dia, pedidos) / 100), partes)) r (pedido, monto)
    where not rebajada
    union all
    select 'bono', compra.pedido, compra.bono_bienvenida from pagado
    where platillos >= compra.bono_compra_min
      and not exists (select from public.club_movimientos v where v.customer_id = compra.socio and v.tipo = 'bono')
  ), escritos as (
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    select compra.empresa, compra.socio, a.tipo, a.monto, a.pedido from abonos a where a.monto > 0
    returning monto
  )
  select coalesce(sum(monto), 0) into ganado from escritos;
  return ganado;
end $$;

-- Undoes what the orders did to balances: what was used comes back, what was earned goes.
create function privado.club_revertir(pedidos uuid[]) returns void language sql set search_path = ''
as $$
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select v.company_id, v.customer_id, 'reverso', -sum(v.monto), v.order_id
  from public.club_movimientos v where v.order_id = any (pedidos)
  group by v.company_id, v.customer_id, v.order_id having sum(v.monto) <> 0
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
  -- First the lock, then the question: asked in one go, it would miss the order that another till is just placing.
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

-- A line on its way into an order.
create type privado.linea as (
  id uuid,
  product_id uuid,
  protein_id uuid,
  promo_id uuid,
  promo_grupo text,
  cantidad integer,
  notas text,
  nombre text,
  precio numeric(12, 2),
  precio_menu numeric(12, 2),
  -- Whether the menu still has everything that the line names.
  en_menu boolean
);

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
    en_menu and (not sin_internet or coalesce(nombre = nombre_menu, true)))::privado.linea order by n)
  from (
    select r.*, o.id as promocion,
      r.platillo || case
        when o.promotion_type = 'discount_cheapest' and r.barata then ' (GRATIS - ' || o.name || ')'
        when o.id is not null then ' (' || o.name || ')'
        when q.id is not null then ' (' || q.name || ')'
        else '' end as nombre_menu,
      case
        when o.promotion_type = 'discount_cheapest' then case when r.barata then 0 else r.price end
        when o.id is not null then case when r.primera then o.price else 0 end
        else coalesce(q.price, r.price) end as precio_menu,
      r.producto is not null and (r.protein_id is null or q.id is not null)
        and (r.promo_grupo is null or o.id is not null) as en_menu
    from (
      select r.*, p.id as producto, p.name as platillo, p.price,
        row_number() over (partition by promo_grupo order by n) = 1 as primera,
        row_number() over (partition by promo_grupo order by p.price, n) = 1 as barata
      from rows from (jsonb_to_recordset(renglones) as (id uuid, product_id uuid, quantity numeric, notes text,
        protein_id uuid, promo_id uuid, promo_grupo text, precio_cliente numeric, nombre text)) with ordinality
        r (id, product_id, quantity, notes, protein_id, promo_id, promo_grupo, precio_cliente, nombre, n)
      left join public.products p on p.id = r.product_id and p.company_id = empresa
    ) r
    left join public.product_proteins q on q.id = r.protein_id and q.product_id = r.producto
    left join public.promotions o on o.id = r.promo_id and o.company_id = empresa and r.promo_grupo is not null
    where r.quantity > 0
  ) v
$$;

-- Whether a promotion is offered in this way of selling at this moment of the branch.
create function privado.se_ofrece(promocion public.promotions, canal text, momento timestamp) returns boolean
language sql immutable set search_path = ''
as $$
  select promocion.is_active
    and (case canal when 'dine_in' then promocion.valid_dine_in when 'pickup' then promocion.valid_pickup
      else promocion.valid_delivery end)
    and (promocion.valid_days = '{}' or (array['lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado',
      'domingo'])[extract(isodow from momento)::integer] = any (promocion.valid_days))
    and (promocion.valid_from_time is null or promocion.valid_until_time is null
      or momento::time between promocion.valid_from_time and promocion.valid_until_time)
$$;

-- Refuses promotions that are not offered at this moment or of which a dish is missing: what is left could be free food.
create function privado.revisar_promociones(sucursal uuid, canal text, lineas privado.linea[],
  momento timestamptz default now()) returns void language plpgsql stable set search_path = ''
as $$
declare
  zona text := (select coalesce(b.timezone, e.timezone)
    from public.branches b join public.companies e on e.id = b.company_id where b.id = sucursal);
  promocion record;
begin
  for promocion in
    select o.id, o.name, array_agg(l.product_id order by l.ordinality) as elegidos,
      -- What was offered half an hour ago may still be on a ticket.
      privado.se_ofrece(o, canal, momento at time zone zona)
        or privado.se_ofrece(o, canal, (momento - interval '30 minutes') at time zone zona) as vigente
    from unnest(lineas) with ordinality l join public.promotions o on o.id = l.promo_id
    group by l.promo_grupo, o.id
  loop
    if not promocion.vigente then
      raise exception 'La promoción "%" no está disponible ahora', promocion.name;
    end if;
    if exists (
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

-- Why a manager should look at what was sold without network; null when the menu would have sold it the same way. It is
-- not refused: the guests have eaten and paid. Unseen, anybody could give food away by saying that there was no network.
create function privado.reparo_sin_internet(sucursal uuid, canal text, lineas privado.linea[], cuando timestamptz)
returns text language plpgsql stable set search_path = ''
as $$
begin
  if exists (select from unnest(lineas) l where not l.en_menu) then
    return 'Se vendió sin internet algo que no está en el menú';
  elsif exists (select from unnest(lineas) l where l.precio <> l.precio_menu) then
    return 'Se vendió sin internet a precios que no son los del menú';
  end if;
  perform privado.revisar_promociones(sucursal, canal, lineas, cuando);
  return null;
exception when raise_exception then
  return sqlerrm;
end $$;

create function privado.escribir_ronda(pedido uuid, ronda uuid, lineas privado.linea[], cuando timestamptz)
returns void language sql set search_path = ''
as $$
  insert into public.order_items (id, order_id, branch_id, batch_id, product_id, product_name, protein_id, promo_id,
    promo_grupo, quantity, unit_price, subtotal, notes, created_at, recibido_en)
  select l.id, o.id, o.branch_id, ronda, l.product_id, l.nombre, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad,
    l.precio, l.precio * l.cantidad, l.notas, cuando, case when cuando < now() then now() end
  from public.orders o cross join unnest(lineas) l where o.id = pedido
$$;

-- Creates an order, or adds a round to one that is open. With p_offline it stores what a device did without network.
create function public.crear_pedido_local(
  p_branch_id uuid, p_tipo text, p_items jsonb, p_clave text,
  p_table_id uuid default null, p_guests integer default null, p_notas text default null, p_cliente jsonb default null,
  -- The discount as chosen: a percentage, an amount, or 100 for a courtesy.
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_order_id uuid default null, p_envio numeric default null, p_nuevo_order_id uuid default null,
  p_batch_id uuid default null, p_creado_en timestamptz default null, p_folio_local text default null,
  p_device_id text default null, p_offline boolean default false
) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  envio numeric := (select a.delivery_fee from privado.business_settings a where a.branch_id = p_branch_id);
  sin_internet boolean := coalesce(p_offline, false);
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
      when pedido.status = 'cancelado' then raise exception 'El pedido está cancelado: abre uno nuevo';
      when pedido.status = 'pagado' or pedido.paid_online then
        raise exception 'El pedido ya está pagado: abre uno nuevo';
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
    end if;
    perform privado.revisar_promociones(p_branch_id, pedido.order_type, lineas);
  else
    reparo = privado.reparo_sin_internet(p_branch_id, pedido.order_type, lineas, cuando);
  end if;
  select sum(l.precio * l.cantidad), sum(l.precio_menu * l.cantidad) into suma, suma_menu from unnest(lineas) l;

  pedido.discount_amount = coalesce(pedido.discount_amount, 0);
  if p_order_id is null and p_descuento_tipo is not null then
    pedido.discount_amount = privado.redondear_centavos(case p_descuento_tipo when 'courtesy' then suma
      when 'percentage' then suma::float8 * least(greatest(p_descuento, 0), 100)::float8 / 100
      else least(greatest(p_descuento, 0), suma) end);
  end if;
  -- Prices below the menu's are a discount too, whoever says that they were agreed without network.
  perform privado.exigir_descuento(p_branch_id, suma_menu,
    suma_menu - suma + case when p_order_id is null then pedido.discount_amount else 0 end);

  if p_order_id is not null then
    update public.orders o set total = o.total + suma, status = 'pendiente' where o.id = p_order_id
    returning * into pedido;
  else
    pedido.delivery_fee = case when p_tipo <> 'domicilio' then 0 else coalesce(
      case when sin_internet then greatest(p_envio, 0) end, envio, 0) end;
    if p_tipo = 'domicilio' and pedido.delivery_fee <> envio then
      reparo = coalesce(reparo, 'Se cobró sin internet un envío que no es el de la sucursal');
    end if;
    insert into public.orders (id, branch_id, order_number, created_at, order_type, is_takeaway, table_id, guests,
      notes, waiter_id, customer_id, customer_name, customer_phone, customer_address, total, delivery_fee,
      discount_amount, discount_reason)
    values (coalesce(p_nuevo_order_id, gen_random_uuid()), p_branch_id,
      coalesce(privado.recortar(p_folio_local, 200), privado.siguiente_folio(p_branch_id)), cuando, pedido.order_type,
      p_tipo <> 'mesa', pedido.table_id, case when p_guests between 1 and 40 then p_guests end,
      privado.recortar(p_notas), auth.uid(),
      (select k.id from public.customers k
        where k.id = nullif(p_cliente ->> 'id', '')::uuid and k.company_id = empresa),
      privado.recortar(p_cliente ->> 'nombre', 200), privado.recortar(p_cliente ->> 'telefono', 200),
      privado.recortar(p_cliente ->> 'direccion'),
      suma + pedido.delivery_fee, pedido.delivery_fee, pedido.discount_amount,
      case when pedido.discount_amount > 0
        then coalesce(privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500)), 'Descuento') end)
    returning * into pedido;
  end if;
  perform privado.escribir_ronda(pedido.id, ronda, lineas, cuando);
  perform privado.actualizar_mesas(array[pedido.table_id]);
  if reparo is not null then
    -- Under a key that the device does not know: it could keep another note there, or write over this one.
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, gen_random_uuid(), 'precio',
      jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu', suma_menu), reparo, auth.uid());
  end if;

  respuesta = jsonb_build_object('order_id', pedido.id, 'total', pedido.total,
    'discount_amount', pedido.discount_amount, 'delivery_fee', pedido.delivery_fee);
  perform privado.guardar_respuesta(empresa, p_clave,
    respuesta || jsonb_build_object('lineas', array(select l.id from unnest(lineas) l)));
  return respuesta;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Charges

-- The reason of a discount without the part that stands for loyalty balance.
create function privado.motivo_sin_saldo(motivo text) returns text language sql immutable set search_path = ''
as $$ select nullif(array_to_string(array_remove(string_to_array(motivo, ' + '), 'Saldo de lealtad'), ' + '), '') $$;

-- Sets what is taken off an account's orders and what they are tipped. Without a reason their discounts stay as they
-- came, each with its own. Loyalty balance pays dishes and not their delivery; tells how much of it each order took.
create function privado.rebajar_cuenta(pedidos uuid[], descuento numeric, motivo text, propina numeric, club numeric)
returns numeric[] language plpgsql set search_path = ''
as $$
declare
  totales numeric[] := array(
    select o.total - o.club_usado from public.orders o where o.id = any (pedidos) order by o.id);
  descuentos numeric[] := case when motivo is null
    then array(
      select o.discount_amount - o.club_usado from public.orders o where o.id = any (pedidos) order by o.id)
    else privado.repartir(descuento, totales) end;
  platillos numeric[] := array(
    select greatest(o.total - o.delivery_fee - o.club_usado - r.descuento, 0)
    from unnest(pedidos, descuentos) r (id, descuento) join public.orders o using (id) order by o.id);
begin
  if club > (select sum(p) from unnest(platillos) p) then
    raise exception 'El total de la cuenta cambió';
  end if;
  update public.orders o
  set discount_amount = r.descuento + o.club_usado + r.club, club_usado = o.club_usado + r.club, tips = r.propina,
    discount_reason = nullif(concat_ws(' + ',
      case when r.descuento > 0 then coalesce(motivo, privado.motivo_sin_saldo(o.discount_reason)) end,
      case when o.club_usado + r.club > 0 then 'Saldo de lealtad' end), '')
  from unnest(pedidos, descuentos, privado.repartir(club, platillos), privado.repartir(propina, totales))
    r (id, descuento, club, propina)
  where o.id = r.id;
  return privado.repartir(club, platillos);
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
    raise exception 'El total de la cuenta cambió';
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

-- Charges the orders of an account together. p_descuento is money, for the whole account and without loyalty balance;
-- it takes the place of the discounts that the orders had. Without payments it closes what was paid online.
create function public.cobrar_cuenta(
  p_order_ids uuid[], p_pagos jsonb, p_session_id uuid, p_clave text,
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_propina numeric default 0, p_club numeric default 0, p_club_autorizacion text default null,
  p_paid_at timestamptz default null
) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id order by id);
  -- The till keeps one key for a table until it hears of a success. If that answer was lost, the table's next guests
  -- come with the same key, and must not be taken for paid.
  llave text := p_clave || '/' || md5(ids::text);
  en_linea boolean := coalesce(jsonb_array_length(p_pagos), 0) = 0;
  club numeric := greatest(round(coalesce(p_club, 0), 2), 0);
  -- The charge adds a word or two to it.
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
    raise exception 'Abre la caja para cobrar';
  end if;
  perform privado.exigir(caja.branch_id, 'admin', 'co_admin', 'cajero');
  respuesta = privado.respuesta_anterior(empresa, llave);
  if respuesta is not null then
    return respuesta || '{"repetido": true}';
  end if;
  if caja.status = 'closed' and (p_paid_at between caja.opened_at and caja.closed_at) is not true then
    raise exception 'Esa caja ya se cerró: abre la caja para cobrar';
  end if;

  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(empresa::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id order by o.id for no key update;
  select count(*) as pedidos, count(*) filter (where o.status = 'pagado') as pagados,
    count(*) filter (where o.status = 'cancelado') as cancelados, count(*) filter (where o.paid_online) as en_linea,
    sum(o.total) as total, sum(o.discount_amount - o.club_usado) as descuento, sum(o.club_usado) as club,
    max(o.created_at) as ultimo, array_agg(privado.motivo_sin_saldo(o.discount_reason)) as motivos
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id;
  case
    when cardinality(ids) = 0 then raise exception 'No hay pedidos que cobrar';
    when cuenta.pedidos < cardinality(ids) then raise exception 'Un pedido de la cuenta ya no existe';
    when cuenta.pagados = cuenta.pedidos then raise exception 'La cuenta ya se cobró';
    when cuenta.cancelados > 0 then raise exception 'Un pedido de la cuenta está cancelado';
    when cuenta.pagados > 0 then raise exception 'La cuenta cambió: una parte ya está pagada';
    when en_linea and cuenta.en_linea < cuenta.pedidos then
      raise exception 'La cuenta no está pagada en línea: elige cómo se paga';
    when not en_linea and cuenta.en_linea > 0 then
      raise exception 'Un pedido de la cuenta ya está pagado en línea: no se cobra otra vez';
    else null;
  end case;

  if not en_linea then
    descuento = least(greatest(round(coalesce(p_descuento, 0), 2), 0), cuenta.total - cuenta.club);
    if descuento > cuenta.descuento then
      perform privado.exigir_descuento(caja.branch_id, cuenta.total, descuento);
    end if;
    -- 'Promoción' is what the till calls a discount that came without a reason.
    if descuento = cuenta.descuento and (motivo is null or motivo = 'Promoción' or motivo = any (cuenta.motivos)) then
      motivo = null;
    elsif p_descuento_tipo = 'courtesy' then
      motivo = concat_ws(': ', 'Cortesía', motivo);
    else
      motivo = coalesce(motivo, 'Descuento');
    end if;
    de_club = privado.rebajar_cuenta(ids, descuento, motivo, greatest(round(coalesce(p_propina, 0), 2), 0), club);
    if club > 0 then
      socio = privado.club_aplicar(p_club_autorizacion, ids, de_club);
    end if;
  end if;
  cuenta.total = (select sum(o.total - o.discount_amount + o.tips) from public.orders o where o.id = any (ids));
  pagos = case when en_linea then jsonb_build_array(jsonb_build_object('metodo', 'tarjeta_web', 'monto', cuenta.total))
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

  respuesta = jsonb_build_object('metodo', forma, 'cobrado', case when en_linea then 0 else cuenta.total end,
    'pagos', case when en_linea then '[]' else (
      select jsonb_agg(jsonb_build_object('metodo', p -> 'metodo', 'monto', p -> 'monto'))
      from jsonb_array_elements(pagos) p) end);
  perform privado.guardar_respuesta(empresa, llave, respuesta);
  return respuesta || '{"repetido": false}';
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Voids and cancellations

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
end $$;

create function public.cancelar_pedido(p_order_id uuid, p_motivo text) returns void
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
  perform privado.cancelar(p_order_id, p_motivo);
end $$;

-- What a void leaves of a discount: no larger a share of the dishes that stay than it was of all, or than needs nobody's
-- word. Kept whole, a small discount on many dishes would be free food once most of them are taken off. The till reckons
-- the same while the void waits in its queue.
create function privado.descuento_tras_anular(descuento numeric, platillos numeric, quedan numeric) returns numeric
language sql immutable set search_path = ''
as $$
  select least(descuento, greatest(privado.descuento_libre(quedan),
    privado.redondear_centavos(descuento::float8 * quedan::float8 / nullif(platillos, 0)::float8)))
$$;

-- Takes so many of a line out of its order. False: the PIN is wrong.
create function privado.anular(linea uuid, escrito text, motivo text, cuantos integer, operacion uuid,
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
  -- After the line was looked for: the same void may just have removed it.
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
  elsif pedido.club_usado > tope then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    values (pedido.company_id, pedido.customer_id, 'reverso', pedido.club_usado - tope, pedido.id);
  end if;
  return true;
end $$;

-- p_op_id: the device's key of the void. If the answer is lost, it comes again under the same key by the queue.
create function public.void_order_item(p_item_id uuid, p_pin text, p_reason text, p_cantidad integer,
  p_op_id uuid default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, null, false) then
    return null;
  end if;
  return privado.rechazar('PIN incorrecto');
end $$;

create function public.void_order_item_offline(p_op_id uuid, p_item_id uuid, p_pin text, p_reason text,
  p_cantidad integer, p_client_ts timestamptz) returns jsonb language plpgsql security definer set search_path = ''
as $$
begin
  if privado.anular(p_item_id, p_pin, p_reason, p_cantidad, p_op_id, p_client_ts, true) then
    return '{"ok": true}';
  end if;
  return '{"ok": false, "error": "PIN incorrecto"}';
end $$;

grant execute on function public.check_void_pin, public.set_pin_cancelacion, public.pin_cancelacion_estado,
  public.crear_pedido_local, public.cobrar_cuenta, public.cancelar_pedido, public.void_order_item,
  public.void_order_item_offline to authenticated;
