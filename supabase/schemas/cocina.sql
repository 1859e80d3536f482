-- What the kitchen has finished, and which device prints which part of a round.

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- Which of these customers have paid for an order in any branch: a large order from the site needs a call when its
-- customer has not. It is all that a kitchen learns of what was sold elsewhere.
create function public.clientes_con_compras(p_clientes uuid[]) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select c.id from public.customers c
  where c.id = any (p_clientes) and c.company_id = privado.empresa() and privado.atiende_pedidos()
    and exists (select from public.orders o where o.customer_id = c.id and o.status = 'pagado')
$$;
grant execute on function public.clientes_con_compras to authenticated;

-- Whether the kitchen says on its screens what it has finished. Others cook from paper, or have screens that only show.
create function privado.cocina_termina(sucursal uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.kitchen_completed_batches c
    where c.branch_id = sucursal and c.completed_at > now() - interval '7 days')
$$;

-- Whether a kitchen makes a dish, by the rule that its screens know as `vaAlArea`: who serves a bottled beer fetches it.
create function privado.se_prepara(producto uuid, sucursal uuid) returns boolean language sql stable set search_path = ''
as $$
  select coalesce((select p.no_va_a_cocina is not true or exists (
      select from public.work_areas a where a.branch_id = sucursal and a.is_active
        and (a.id = p.work_area_id or a.id = any (p.areas_extra)))
    from public.products p where p.id = producto), true)
$$;

-- Since when orders from outside wait that no screen of the kitchen has shown: it has no network, or its screens are off, and
-- their guests wait for nothing. Where tickets are printed, the site pauses by itself once a station has been heard of. A kitchen
-- without screens leaves every order so, and a new one has finished none: there whoever has a drawer open sees it.
create function public.pedidos_sin_ver(p_branch uuid) returns table (desde timestamptz) language sql stable security definer
set search_path = ''
as $$
  select o.created_at from public.orders o join privado.business_settings a using (branch_id)
  where o.branch_id = p_branch and p_branch = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin')
    and o.status = 'pendiente' and (o.source = 'web' or o.is_call_center) and not privado.por_confirmar(o)
    and o.created_at between now() - interval '12 hours' and now() - interval '5 minutes'
    and case when a.usa_comandera then not exists (select from public.comandera_estaciones e where e.branch_id = p_branch)
      else privado.cocina_termina(p_branch)
        or not exists (select from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open') end
  order by o.created_at
$$;
grant execute on function public.pedidos_sin_ver to authenticated;

-- When the kitchen had finished the last line of an order, or of one of its rounds; null while something is still to be made.
-- What no kitchen makes holds nothing up, unless there is nothing else.
create function privado.listo_en(pedido uuid, ronda uuid default null) returns timestamptz language sql stable
set search_path = ''
as $$
  select case when coalesce(bool_and(l.salio is not null) filter (where l.se_prepara), bool_and(l.salio is not null))
    then coalesce(max(l.salio) filter (where l.se_prepara), max(l.salio)) end
  from public.order_items i
  cross join lateral (select coalesce(
    (select t.crossed_at from public.kitchen_crossed_items t where t.order_item_id = i.id),
    (select min(c.completed_at) from public.kitchen_completed_batches c
      where c.batch_id = coalesce(i.batch_id::text, 'legacy-' || i.order_id) and c.branch_id = i.branch_id)) as salio,
    privado.se_prepara(i.product_id, i.branch_id) as se_prepara
    -- Asked once for a line, or the database does it wherever the answer stands above.
    offset 0) l
  where i.order_id = pedido and (ronda is null or i.batch_id = ronda)
$$;

-- Which of these orders wait for nothing from the kitchen.
create function public.terminados_en_cocina(p_pedidos uuid[]) returns setof uuid language sql stable security definer
set search_path = ''
as $$
  select o.id from public.orders o
  where o.id = any (p_pedidos) and o.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and (privado.listo_en(o.id) is not null or (
      select bool_and(not privado.se_prepara(i.product_id, i.branch_id)) from public.order_items i where i.order_id = o.id))
$$;
grant execute on function public.terminados_en_cocina to authenticated;

-- The rounds that the kitchen has finished since then, for whoever takes them to their place: those that are paid, too.
create function public.rondas_listas(p_branch uuid, p_desde timestamptz)
returns table (
  ronda uuid, lista_en timestamptz, is_takeaway boolean, order_type text, table_number integer, order_number text)
language sql stable security definer set search_path = ''
as $$
  select coalesce(r.batch_id, o.id), l.listo, o.is_takeaway, o.order_type, m.table_number, o.order_number
  from (
    select i.order_id, i.batch_id from public.kitchen_crossed_items t join public.order_items i on i.id = t.order_item_id
    where t.branch_id = p_branch and t.crossed_at > p_desde
    union
    select i.order_id, i.batch_id from public.kitchen_completed_batches c join public.order_items i on i.batch_id =
      case when c.batch_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then c.batch_id::uuid end
    where c.branch_id = p_branch and c.completed_at > p_desde
    -- Rounds are asked about below, not each of their lines.
    offset 0
  ) r
  -- Who paid at the counter for what he takes along is called there.
  join public.orders o on o.id = r.order_id and o.branch_id = p_branch and o.status <> 'cancelado'
    and (o.status = 'pagado' and o.is_takeaway) is not true
  left join public.restaurant_tables m on m.id = o.table_id
  cross join lateral (select privado.listo_en(r.order_id, r.batch_id) as listo offset 0) l
  where l.listo > p_desde and p_branch = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
  order by l.listo
$$;
grant execute on function public.rondas_listas to authenticated;

-- An open order whose lines are all finished is ready, and one of which something was taken up again is not.
create function privado.poner_listos(pedidos uuid[]) returns void language plpgsql set search_path = ''
as $$
begin
  -- First the lock, then the question: two stations that finish the last two dishes at once would each miss the other's.
  perform from public.orders o where o.id = any (pedidos) order by o.id for no key update;
  update public.orders o set status = e.estado
  from (
    select p.id, case when privado.listo_en(p.id) is null then 'preparando' else 'preparado' end as estado
    from unnest(pedidos) p (id)
  ) e
  where o.id = e.id and (o.status = 'preparado' or e.estado = 'preparado' and o.status in ('pendiente', 'preparando'))
    and o.status <> e.estado;
end $$;

-- Locks the order before its line: a void takes them in this order, and the two would wait for each other for ever.
create function privado.apartar_pedido_del_renglon() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.branch_id = any (privado.sucursales()) and privado.atiende_pedidos() then
    perform from public.orders o
    where o.id = (select i.order_id from public.order_items i where i.id = new.order_item_id) and o.branch_id = new.branch_id
    for no key update;
  end if;
  return new;
end $$;
create trigger apartar_pedido before insert on public.kitchen_crossed_items
  for each row execute function privado.apartar_pedido_del_renglon();

create function privado.seguir_platillos() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(
    select distinct i.order_id from cambiados c join public.order_items i on i.id = c.order_item_id));
  return null;
end $$;
create trigger seguir_tachados after insert on public.kitchen_crossed_items
  referencing new table as cambiados for each statement execute function privado.seguir_platillos();
create trigger seguir_destachados after delete on public.kitchen_crossed_items
  referencing old table as cambiados for each statement execute function privado.seguir_platillos();

create function privado.seguir_rondas() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(
    select distinct i.order_id from cambiados c join public.order_items i on i.branch_id = c.branch_id
      and i.batch_id = case when c.batch_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then c.batch_id::uuid end));
  return null;
end $$;
create trigger seguir_terminadas after insert on public.kitchen_completed_batches
  referencing new table as cambiados for each statement execute function privado.seguir_rondas();
create trigger seguir_reabiertas after delete on public.kitchen_completed_batches
  referencing old table as cambiados for each statement execute function privado.seguir_rondas();

-- A slip is put right at once. What comes back to the fire much later, after all of its round had gone out, is cooked a second time,
-- and nobody pays for it.
create function privado.avisar_de_reabiertos() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.avisar(o.branch_id, jsonb_build_object('order_id', o.id), format('Reabrió en cocina %s de la orden %s, que salió a las %s',
    r.platillos, o.order_number, to_char(r.salio at time zone privado.zona(o.company_id, o.branch_id), 'HH24:MI')))
  from (
    select i.order_id, i.batch_id, max(c.crossed_at) as salio,
      string_agg(format('%s× %s', i.quantity, i.product_name), ', ' order by i.orden) as platillos
    from cambiados c join public.order_items i on i.id = c.order_item_id group by 1, 2
  ) r join public.orders o on o.id = r.order_id
  where r.salio < now() - interval '15 minutes' and not exists (
    select from public.order_items i where i.order_id = r.order_id and i.batch_id is not distinct from r.batch_id
      and privado.se_prepara(i.product_id, i.branch_id) and i.id not in (select c.order_item_id from cambiados c)
      and not exists (select from public.kitchen_crossed_items t where t.order_item_id = i.id));
  return null;
end $$;
create trigger avisar_de_reabiertos after delete on public.kitchen_crossed_items
  referencing old table as cambiados for each statement when (current_user = 'authenticated')
  execute function privado.avisar_de_reabiertos();

-- The last dish that was still to be made may be taken off the order.
create function privado.seguir_quitados() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.poner_listos(array(select distinct c.order_id from cambiados c));
  return null;
end $$;
create trigger seguir_quitados after delete on public.order_items
  referencing old table as cambiados for each statement execute function privado.seguir_quitados();

-- The orders of which a kitchen's screen shows something: all open ones, and those that were charged already, because many
-- are before they are cooked. These stay for three hours from their last round on, and an unfinished round for a day where
-- the kitchen says what it has finished, unless it got here when its three hours were over: after a night without network the
-- kitchen would cook all of yesterday's paper once more. p_pedidos names those that are of interest. It fails for whoever may
-- not see them: an empty answer would tell a kitchen that nothing is left to cook.
create function public.pedidos_de_cocina(p_branch uuid, p_pedidos uuid[] default null) returns setof public.orders
language plpgsql stable security definer set search_path = ''
as $$
declare
  reciente timestamptz := now() - interval '3 hours';
  desde timestamptz := case when privado.cocina_termina(p_branch) then now() - interval '1 day' else reciente end;
begin
  perform privado.exigir_cocina(p_branch);
  return query
    select o.* from public.orders o
    where o.branch_id = p_branch and o.status not in ('pagado', 'cancelado') and (p_pedidos is null or o.id = any (p_pedidos))
    union all
    select o.* from public.orders o
    where o.status = 'pagado' and o.id = any (array(
      select i.order_id from public.order_items i
      where i.branch_id = p_branch and i.created_at > desde and (p_pedidos is null or i.order_id = any (p_pedidos))
        and (i.created_at > reciente
          or (i.recibido_en > i.created_at + interval '3 hours') is not true and privado.se_prepara(i.product_id, p_branch)
            and not exists (select from public.kitchen_crossed_items t where t.order_item_id = i.id)
            and not exists (select from public.kitchen_completed_batches c
              where c.branch_id = p_branch and c.batch_id = coalesce(i.batch_id::text, 'legacy-' || i.order_id)))));
end $$;
grant execute on function public.pedidos_de_cocina to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant select, insert (order_item_id, branch_id), delete on public.kitchen_crossed_items to authenticated;
create policy personal_lee on public.kitchen_crossed_items for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));
create policy cocina_tacha on public.kitchen_crossed_items for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and exists (select from public.order_items i
      where i.id = order_item_id and i.branch_id = kitchen_crossed_items.branch_id));
-- What was finished the day before is the record of how long it took.
create policy cocina_destacha on public.kitchen_crossed_items for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and crossed_at > now() - interval '1 day');

grant select, insert (batch_id, branch_id), delete on public.kitchen_completed_batches to authenticated;
create policy personal_lee on public.kitchen_completed_batches for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));
create policy cocina_termina on public.kitchen_completed_batches for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos()));
create policy cocina_reabre on public.kitchen_completed_batches for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and completed_at > now() - interval '1 day');

grant select on public.comandera_estaciones to authenticated;
create policy personal_lee on public.comandera_estaciones for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));

-- ---------------------------------------------------------------------------------------------------------
-- The kitchen's screens: the PINs that open a station, the codes that open a tablet, and the figures of a day.

-- ---------------------------------------------------------------------------------------------------------
-- Stations

create function privado.huella(secreto text) returns text language sql immutable set search_path = ''
as $$ select encode(extensions.digest(secreto, 'sha256'), 'hex') $$;

create function privado.exigir_cocina(sucursal uuid) returns void language sql stable set search_path = ''
as $$ select privado.exigir(sucursal, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero') $$;

-- Where a branch has no PIN for the expeditor, the screen of its only area crosses dishes off and hands them out: otherwise
-- nobody could finish any. With several areas no screen knows when an order is complete, and each says what is missing.
create function privado.ficha_de_estacion(sucursal uuid, modo text, area uuid) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('modo', case when sin_expedidor and modo = 'area' and sola then 'expedidor' else modo end,
    'area_id', area, 'area_nombre', (select a.name from public.work_areas a where a.id = area),
    'sin_expedidor', sin_expedidor)
  from (
    select not exists (select from privado.pines_cocina p where p.branch_id = sucursal and p.expedidor is not null)
        as sin_expedidor,
      not exists (select from public.work_areas a where a.branch_id = sucursal and a.id <> area and a.is_active) as sola
  ) b
$$;

-- Opens the station that a PIN stands for. Null: it stands for none.
create function public.kds_entrar(p_branch uuid, p_pin text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pin text := btrim(p_pin);
  llave text;
  area uuid;
  modo text;
  nuevo text := encode(extensions.gen_random_bytes(32), 'hex');
begin
  perform privado.exigir_cocina(p_branch);
  llave = privado.exigir_intento_de_pin('cocina', p_branch, 10);
  -- Two areas may have PINs that differ in their blanks alone.
  area = (select a.id from public.work_areas a where a.branch_id = p_branch and btrim(a.pin_code) = pin
    order by a.pin_code <> p_pin, a.created_at, a.id limit 1);
  modo = case when area is not null then 'area' else (
    select case
      when extensions.crypt(pin, p.general) = p.general then 'general'
      when extensions.crypt(pin, p.expedidor) = p.expedidor then 'expedidor' end
    from privado.pines_cocina p where p.branch_id = p_branch) end;
  if modo is null then
    return null;
  end if;
  delete from privado.intentos where clave = llave;
  -- Screens that were put away without signing out.
  delete from privado.estaciones_cocina e where e.branch_id = p_branch and e.usada_at < now() - interval '90 days';
  insert into privado.estaciones_cocina (token, branch_id, modo, area_id)
  values (privado.huella(nuevo), p_branch, modo, area);
  return privado.ficha_de_estacion(p_branch, modo, area) || jsonb_build_object('token', nuevo);
end $$;
grant execute on function public.kds_entrar to authenticated;

-- Null: the station was signed out, or its PIN is another by now.
create function public.kds_reanudar(p_branch uuid, p_token text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  estacion privado.estaciones_cocina;
begin
  perform privado.exigir_cocina(p_branch);
  update privado.estaciones_cocina e set usada_at = now()
  where e.token = privado.huella(p_token) and e.branch_id = p_branch returning * into estacion;
  return case when found then privado.ficha_de_estacion(p_branch, estacion.modo, estacion.area_id) end;
end $$;
grant execute on function public.kds_reanudar to authenticated;

create function public.kds_salir(p_token text) returns void language sql security definer set search_path = ''
as $$ delete from privado.estaciones_cocina where token = privado.huella(p_token) $$;
grant execute on function public.kds_salir to authenticated;

-- Every station calls this for every new order that it shows. On the wall of a kitchen that has gone home it shows, too, what was
-- paid too late: its guest is told to call as long as nobody has promised him his meal.
create function public.kds_marcar_preparando(p_order uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  update public.orders o set status = 'preparando'
  where o.id = p_order and o.status = 'pendiente' and not privado.por_confirmar(o)
    and o.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos());
end $$;
grant execute on function public.kds_marcar_preparando to authenticated;

-- What goes into a dish, for whoever cooks it or is asked about it. It is read here, because what ingredients cost stands beside
-- their names.
create function public.receta_de_platillo(p_product uuid)
returns table (id uuid, nombre text, cantidad numeric, unidad text, notas text) language sql stable security definer
set search_path = ''
as $$
  select r.id, i.name, r.quantity, i.unit, r.notes
  from public.product_recipes r join public.ingredients i on i.id = r.ingredient_id
  where r.product_id = p_product and r.company_id = privado.empresa()
    and privado.tiene_rol('admin', 'co_admin', 'encargado', 'cocinero', 'cajero', 'mesero')
  order by r.orden
$$;
grant execute on function public.receta_de_platillo to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- PINs

create function public.kds_pines_admin(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return jsonb_build_object('areas', (
    select coalesce(jsonb_agg(jsonb_build_object('id', a.id, 'pin_code', a.pin_code)), '[]')
    from public.work_areas a where a.branch_id = p_branch));
end $$;
grant execute on function public.kds_pines_admin to authenticated;

-- Changes the general PIN (pin_code) or the expeditor's (pin_expedidor). Screens ask for the new one when they open.
create function public.kds_guardar_pin(p_branch uuid, p_campo text, p_pin text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  puesto text := case p_campo when 'pin_code' then 'general' when 'pin_expedidor' then 'expedidor' end;
  cifrado text;
  usado boolean;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if puesto is null then
    raise exception 'No se reconoce el PIN que quieres cambiar';
  end if;
  if (p_pin ~ '^[0-9]{4,6}$') is not true then
    raise exception 'El PIN debe tener de 4 a 6 números';
  end if;
  -- Asked in a statement of its own: each sees what was there when it began, and this one may wait for another PIN to
  -- be given out.
  usado = privado.pin_abre_cocina(p_branch, p_pin, menos => puesto);
  if usado or exists (select from public.work_areas a where a.branch_id = p_branch and btrim(a.pin_code) = p_pin)
  then
    raise exception 'Ese PIN ya se usa en la cocina: elige otro';
  end if;
  cifrado = extensions.crypt(p_pin, extensions.gen_salt('bf', 8));
  insert into privado.pines_cocina as p (branch_id, general, expedidor)
  values (p_branch, case puesto when 'general' then cifrado end, case puesto when 'expedidor' then cifrado end)
  on conflict (branch_id) do update
    set general = coalesce(excluded.general, p.general), expedidor = coalesce(excluded.expedidor, p.expedidor);
  delete from privado.estaciones_cocina e where e.branch_id = p_branch and e.modo = puesto;
end $$;
grant execute on function public.kds_guardar_pin to authenticated;

create function privado.cerrar_estaciones_del_area() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  delete from privado.estaciones_cocina e where e.area_id = new.id;
  return null;
end $$;
create trigger cerrar_estaciones_del_area after update of pin_code on public.work_areas
  for each row when (old.pin_code <> new.pin_code) execute function privado.cerrar_estaciones_del_area();

-- ---------------------------------------------------------------------------------------------------------
-- Tablets. They sign in with a code of their branch, or with the restaurant's general one ('*'), and each gets an account.

-- The accounts in use by the screens of a branch, or of all ('*').
create function privado.cuentas_de_cocina(empresa uuid, sucursal text) returns uuid[] language sql stable
set search_path = ''
as $$
  select coalesce(array_agg(a.id), '{}')
  from public.pantallas_cocina k
  join auth.users a on a.id = k.user_id and (a.banned_until is null or a.banned_until <= now())
  join public.user_branches u on u.user_id = k.user_id
  join public.branches b on b.id = u.branch_id
  where b.company_id = empresa and sucursal in ('*', b.id::text)
$$;

-- For the function that saves integrations. Null takes the code away.
create function public.cocina_guardar_codigo(p_company uuid, p_branch text, p_codigo text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  viejas uuid[] := privado.cuentas_de_cocina(p_company, p_branch);
begin
  if p_branch <> '*' and not exists (
    select from public.branches b where b.id::text = p_branch and b.company_id = p_company)
  then
    raise exception 'Esa sucursal no existe';
  end if;
  if p_codigo !~ '^[0-9]{4,12}$' then
    raise exception 'El código debe tener de 4 a 12 números';
  end if;
  insert into public.company_integrations (company_id, provider) values (p_company, 'kitchen') on conflict do nothing;
  delete from public.company_integration_secrets s
  where s.company_id = p_company and s.provider = 'kitchen' and s.name = p_branch;
  insert into public.company_integration_secrets (company_id, provider, name, value)
  select p_company, 'kitchen', p_branch, extensions.crypt(p_codigo, extensions.gen_salt('bf', 8))
  where p_codigo is not null;
  update public.company_integrations i
  set enabled = codigos.de is not null,
    secret_hint = case when codigos.de is null then '{}' else
      jsonb_build_object('codes', jsonb_build_object('keys', codigos.de)) end
  from (select jsonb_agg(s.name order by s.name) as de from public.company_integration_secrets s
    where s.company_id = p_company and s.provider = 'kitchen') codigos
  where i.company_id = p_company and i.provider = 'kitchen';
  -- Whoever had a tablet in hand may have given its account a password. So the accounts end with the code; screens whose
  -- code is still good sign in to new ones by themselves.
  perform privado.bloquear_cuentas(viejas);
  -- Whatever strangers have tried says nothing about the new one.
  delete from privado.intentos i where starts_with(i.clave, 'codigo de cocina ' || p_company);
end $$;

-- Whether a code opens the branch's screens: 'si'; 'no'; after too many tries 'espera' for an hour, or 'manana'; 'sucursal'
-- when the restaurant has no such branch. Strangers may try few codes a day, all together, and one of them still fewer. The
-- longer a code, the more tries it bears: guesses at short ones keep no tablet out that has a long one. From where a screen
-- was opened before, nobody waits for what strangers do.
create function public.cocina_probar_codigo(p_company uuid, p_branch uuid, p_codigo text, p_direccion text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  conocida boolean := exists (
    select from public.pantallas_cocina k join public.profiles p on p.user_id = k.user_id
    where p.company_id = p_company and p_direccion = k.direccion);
  codigo text;
  llave text := concat_ws(' ', 'codigo de cocina', p_company, case when conocida then p_direccion else length(p_codigo)::text end);
begin
  if not exists (select from public.branches b where b.id = p_branch and b.company_id = p_company and b.is_active) then
    return '{"abre": "sucursal"}';
  end if;
  if conocida and not privado.contar_intento(llave, 12, interval '1 hour') then
    return '{"abre": "espera"}';
  elsif not conocida and not (privado.contar_de_direccion(llave || ' desde', p_direccion, 10, interval '1 day')
    and privado.contar_intento(llave, (3 * 10 ^ least(length(p_codigo) - 3, 6))::integer, interval '1 day'))
  then
    return '{"abre": "manana"}';
  end if;
  codigo = (
    select s.value from public.company_integration_secrets s
    where s.company_id = p_company and s.provider = 'kitchen' and s.name in ('*', p_branch::text)
      and s.value = extensions.crypt(p_codigo, s.value) limit 1);
  if codigo is null then
    return '{"abre": "no"}';
  end if;
  delete from privado.intentos where clave = llave;
  -- Each time makes an account. More than all tablets of a restaurant need in a day is somebody's script.
  if not privado.contar_intento('pantallas con ' || md5(codigo), 200, interval '1 day') then
    return '{"abre": "manana"}';
  end if;
  return '{"abre": "si"}';
end $$;

-- Makes an account that of a tablet of the branch.
create function public.cocina_registrar_pantalla(p_user uuid, p_branch uuid, p_direccion text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  insert into public.profiles (user_id, company_id, full_name)
  select p_user, b.company_id, left('Cocina ' || b.name, 200) from public.branches b where b.id = p_branch;
  insert into public.user_branches (user_id, branch_id) values (p_user, p_branch);
  insert into public.pantallas_cocina (user_id, direccion) values (p_user, p_direccion);
  -- Tablets that have signed in anew since, or were put away. Their profiles would be left among the people.
  with idas as (
    delete from public.pantallas_cocina k where k.created_at < now() - interval '90 days'
      and not exists (select from auth.sessions s where s.user_id = k.user_id)
    returning k.user_id
  )
  delete from public.profiles p using idas where p.user_id = idas.user_id;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- The day

-- How the kitchen worked on one date of the branch. A round is finished when its last dish was crossed off, and in time
-- when that took no longer than the minutes after which the screens show it red.
create function public.cocina_panel(p_branch uuid, p_fecha date) returns jsonb
language plpgsql stable security definer set search_path = ''
-- A day's dishes are looked up one by one. A join of another kind would read all that any kitchen has ever crossed off.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  zona text := privado.zona(privado.empresa(), p_branch);
  desde timestamptz := p_fecha::timestamp at time zone zona;
  hasta timestamptz := (p_fecha + 1)::timestamp at time zone zona;
  -- As long as a charged round stays on the screens, as pedidos_de_cocina says.
  vigencia interval := case when privado.cocina_termina(p_branch) then interval '1 day' else interval '3 hours' end;
  -- What was ordered before midnight is still on the fire after it.
  a_la_vista timestamptz := case when now() >= desde and now() < hasta then least(desde, now() - vigencia) else desde end;
  rojo integer := coalesce((select nullif(k.minutos_rojo, 0) from public.kitchen_settings k where k.branch_id = p_branch), 15);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return (
    with platillos as materialized (
      select i.id, i.order_id, coalesce(i.batch_id::text, 'legacy-' || i.order_id) as ronda, i.product_id, i.quantity,
        i.created_at as entro, t.crossed_at as salio, i.recibido_en > i.created_at + interval '3 hours' as llego_tarde
      from public.order_items i
      join public.orders o on o.id = i.order_id and o.status <> 'cancelado'
      -- Asked by branch and time, or the database reads every dish that was ever crossed off.
      left join public.kitchen_crossed_items t on t.order_item_id = i.id and t.branch_id = p_branch and t.crossed_at >= a_la_vista
      where i.branch_id = p_branch and i.created_at >= a_la_vista and i.created_at < hasta
        -- Nobody crosses off a beer that no kitchen makes, and it would be on the fire all day.
        and (t.crossed_at is not null or privado.se_prepara(i.product_id, p_branch))
    ),
    vistas as materialized (
      select r.*, o.order_number as folio, o.order_type, o.is_takeaway, o.source, m.table_number,
        extract(epoch from r.salio - r.entro) / 60 as minutos,
        r.salio is null and (o.status <> 'pagado' or r.entro > now() - vigencia and r.llego_tarde is not true) as abierta
      from (
        select p.ronda, p.order_id, min(p.entro) as entro, bool_or(p.llego_tarde) as llego_tarde, coalesce(sum(p.quantity) filter (where p.salio is null), 0) as pendientes,
          coalesce(case when bool_and(p.salio is not null) then max(p.salio) end,
            (select min(c.completed_at) from public.kitchen_completed_batches c where c.batch_id = p.ronda and c.branch_id = p_branch))
            as salio
        from platillos p group by p.ronda, p.order_id
      ) r
      join public.orders o on o.id = r.order_id
      left join public.restaurant_tables m on m.id = o.table_id
    ),
    rondas as (select * from vistas where entro >= desde)
    select jsonb_build_object(
      'minutos_rojo', rojo,
      'comandas', (select count(*) from rondas),
      'terminadas', (select count(*) from rondas where salio is not null),
      'en_curso', (select count(*) from vistas where abierta),
      'a_tiempo', (select count(*) from rondas where minutos <= rojo),
      'promedio_min', (select round(avg(minutos), 1) from rondas),
      'por_hora', (
        select coalesce(jsonb_agg(to_jsonb(h) order by h.hora), '[]') from (
          select extract(hour from entro at time zone zona)::integer as hora, count(*) as comandas,
            round(avg(minutos), 1) as promedio_min
          from rondas group by 1) h),
      'areas', (
        select coalesce(jsonb_agg(to_jsonb(a) order by a.platillos desc, a.nombre), '[]') from (
          select w.name as nombre, sum(p.quantity) as platillos,
            round(avg(extract(epoch from p.salio - p.entro) / 60), 1) as promedio_min
          from platillos p
          join public.products x on x.id = p.product_id
          join public.work_areas w on w.branch_id = p_branch and w.is_active
            and (w.id = x.work_area_id or w.id = any (x.areas_extra))
          where p.entro >= desde
          group by w.id) a),
      'tardadas', (
        select coalesce(jsonb_agg(to_jsonb(t) order by t.minutos desc), '[]') from (
          select ronda, folio, order_type, is_takeaway, source, table_number, entro as creado_en, round(minutos, 1) as minutos
          from rondas where minutos > rojo order by rondas.minutos desc limit 10) t),
      'abiertas', (
        select coalesce(jsonb_agg(to_jsonb(a) order by a.creado_en), '[]') from (
          select ronda, folio, order_type, is_takeaway, source, table_number, entro as creado_en, pendientes
          from vistas where abierta) a)));
end $$;
grant execute on function public.cocina_panel to authenticated;
