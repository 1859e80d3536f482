-- The restaurant's branches. They are added and changed in their table; here stands what rights on columns cannot say.

-- What a branch needs to sell the same evening. The till asks for a table before it sends an order to the kitchen, and the
-- kitchen's screen for a PIN. Dishes of no area in particular show in this one.
create function privado.equipar_sucursal(sucursal uuid) returns void language sql set search_path = ''
as $$
  insert into public.restaurant_tables (branch_id, table_number) select sucursal, n from generate_series(1, 8) n;
  insert into public.work_areas (branch_id, name, pin_code) values (sucursal, 'Cocina',
    lpad((('x' || encode(extensions.gen_random_bytes(4), 'hex'))::bit(32)::bigint % 10000)::text, 4, '0'));
$$;

create function privado.equipar_la_nueva() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.equipar_sucursal(new.id);
  return null;
end $$;
create trigger equipar_la_nueva after insert on public.branches
  for each row when (current_user = 'authenticated') execute function privado.equipar_la_nueva();

-- A restaurant's only branch need not say which card terminals are its own. When a second one opens this is written down for
-- it, or their fees would leave its books, those of past months too. What was charged before it sold here may have been
-- charged where the new one stands.
create function privado.decir_lo_de_la_unica() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  unica record;
begin
  if 2 = (select count(*) from public.branches b where b.company_id = new.company_id) then
    select b.id, (select min(o.paid_at) from public.orders o where o.branch_id = b.id) - interval '1 day' as desde
    into unica from public.branches b where b.company_id = new.company_id and b.id <> new.id;
    update public.mp_cobros c set branch_id = unica.id
    where c.company_id = new.company_id and c.branch_id is null and c.fecha > unica.desde
      and (c.terminal is null or c.terminal = any (new.mp_terminales));
    update public.branches b
    set mp_terminales = array(
        select unnest(b.mp_terminales)
        union select c.terminal from public.mp_cobros c
          where c.company_id = new.company_id and c.terminal is not null and c.fecha > unica.desde
        except select unnest(new.mp_terminales)),
      -- The service tells charges a day later.
      terminales_hasta = b.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}') from unnest(new.mp_terminales) t
        where exists (select from public.mp_cobros c
          where c.company_id = new.company_id and c.terminal = t and c.fecha > unica.desde))
    where b.id = unica.id;
  end if;
  return null;
end $$;
create trigger decir_lo_de_la_unica after insert on public.branches
  for each row execute function privado.decir_lo_de_la_unica();

-- Until a branch has a page, the site leads guests to the restaurant's address, where its first branch is. The first page would
-- pass for the whole list. One that somebody has switched off stays so, and so does a kitchen to which no guest comes.
create function privado.abrir_la_pagina_de_la_primera() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.branches b set pagina = '{}'
  from privado.business_settings a
  where b.id = (select p.id from public.branches p where p.company_id = new.company_id order by p.created_at, p.id limit 1)
    and b.id <> new.id and b.pagina is null and b.pagina_apagada is null and b.is_active and b.address <> ''
    and a.branch_id = b.id and a.pickup_enabled
    and not exists (select from public.branches o
      where o.company_id = new.company_id and o.id <> new.id and o.pagina is not null);
  return null;
end $$;
create trigger abrir_la_pagina_de_la_primera after insert on public.branches
  for each row when (new.pagina is not null) execute function privado.abrir_la_pagina_de_la_primera();
create trigger abrir_la_pagina_al_encender after update of pagina on public.branches
  for each row when (old.pagina is null and new.pagina is not null) execute function privado.abrir_la_pagina_de_la_primera();

-- A terminal stands in one branch: written down in two, its fees would lower the profit of both. What it charged stays where
-- it stood, as when somebody takes it out there by hand.
create function privado.terminal_en_una() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.mp_cobros c set branch_id = b.id
  from public.branches b
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales
    and c.company_id = new.company_id and c.branch_id is null
    and c.terminal = any (b.mp_terminales) and c.terminal = any (new.mp_terminales)
    and b.terminales_desde ->> c.terminal is distinct from privado.hoy(b.company_id, b.id)::text;
  update public.branches b
  set mp_terminales = array(select unnest(b.mp_terminales) except select unnest(new.mp_terminales)),
    terminales_desde = b.terminales_desde - new.mp_terminales,
    terminales_hasta = b.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}') from unnest(b.mp_terminales) t
      where t = any (new.mp_terminales)
        and b.terminales_desde ->> t is distinct from privado.hoy(b.company_id, b.id)::text)
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales;
  return null;
end $$;
create trigger terminal_en_una after insert or update of mp_terminales on public.branches
  for each row when (new.mp_terminales <> '{}') execute function privado.terminal_en_una();

-- The serial numbers of the card terminals, by which charges find their branch.
create function public.sucursales_terminales_mp() returns table (id uuid, mp_terminales text[])
language sql stable security definer set search_path = ''
as $$
  select b.id, b.mp_terminales from public.branches b
  where b.id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin')
$$;
grant execute on function public.sucursales_terminales_mp to authenticated;

-- What a card terminal charged stays with the branch in which it stood, also when it moves: months that are over keep their
-- fees. A slip that is mended on the same day was never true.
create function privado.anotar_terminales() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  hoy text := privado.hoy(new.company_id, new.id);
begin
  update public.mp_cobros c set branch_id = old.id
  where c.company_id = old.company_id and c.branch_id is null
    and c.terminal = any (old.mp_terminales) and c.terminal <> all (new.mp_terminales)
    and old.terminales_desde ->> c.terminal is distinct from hoy;
  new.terminales_desde = (select coalesce(jsonb_object_agg(t, coalesce(old.terminales_desde ->> t, hoy)), '{}')
    from unnest(new.mp_terminales) t where old.terminales_desde ? t or t <> all (old.mp_terminales));
  new.terminales_hasta = old.terminales_hasta || (select coalesce(jsonb_object_agg(t, now()), '{}')
    from unnest(old.mp_terminales) t where t <> all (new.mp_terminales) and old.terminales_desde ->> t is distinct from hoy);
  return new;
end $$;
create trigger anotar_terminales before update of mp_terminales, terminales_desde, terminales_hasta on public.branches
  for each row when (current_user = 'authenticated') execute function privado.anotar_terminales();

-- The service tells charges a day later: by then the terminal may have moved.
create function privado.situar_cobro() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.branch_id = (select b.id from public.branches b
    where b.company_id = new.company_id and new.fecha < (b.terminales_hasta ->> new.terminal)::timestamptz
    order by (b.terminales_hasta ->> new.terminal)::timestamptz limit 1);
  return new;
end $$;
create trigger situar_cobro before insert on public.mp_cobros
  for each row when (new.terminal is not null and new.branch_id is null) execute function privado.situar_cobro();

-- Each branch brings settings, an account and a kitchen with it, and one request may hold thousands.
create function privado.limitar_sucursales() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if 300 <= (select count(*) from public.branches b where b.company_id = new.company_id) then
    raise exception 'Ya tienes 300 sucursales. Elimina las que no uses.';
  end if;
  return new;
end $$;
create trigger limitar_sucursales before insert on public.branches
  for each row when (current_user = 'authenticated') execute function privado.limitar_sucursales();

-- A page that is switched off keeps its texts for when it comes back: some stand in no field.
create function privado.guardar_pagina_apagada() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.pagina_apagada = case when new.pagina is null then coalesce(old.pagina, old.pagina_apagada) end;
  return new;
end $$;
create trigger guardar_pagina_apagada before update of pagina on public.branches
  for each row execute function privado.guardar_pagina_apagada();

-- What was changed of a branch's public page; null takes a text away. Whether there is one stands in the row itself.
create function public.cambiar_pagina_de_sucursal(p_branch uuid, p_textos jsonb) returns void language plpgsql
set search_path = ''
as $$
begin
  update public.branches b set pagina = jsonb_strip_nulls(privado.fundir(b.pagina, p_textos))
  where b.id = p_branch and b.pagina is not null;
  if not found then
    raise exception 'Esta sucursal ya no tiene página en el sitio. Ciérrala y ábrela de nuevo.';
  end if;
end $$;
grant execute on function public.cambiar_pagina_de_sucursal to authenticated;

-- What a branch that closes leaves behind: open drawers and accounts, guests who have ordered from outside and would wait for
-- nothing, food that the warehouse has sent, people who work nowhere else, and whether the site has no other branch that takes orders.
create function public.lo_que_deja_sucursal(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  abiertos record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select count(*) filter (where not espera and not paid_online) as cuentas,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and paid_online), '[]') as pagados,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and not paid_online), '[]') as por_pagar
  into abiertos from (
    select o.id, o.created_at, o.paid_online, jsonb_build_object('id', o.id, 'numero', o.order_number, 'nombre', o.customer_name,
        'telefono', o.customer_phone, 'total', o.total - o.discount_amount) as pedido,
      -- Whom a driver is on the way to gets his dinner, and that of last week has been eaten, though the till never closed it.
      (o.paid_online or o.source = 'web' or o.is_call_center) and o.created_at > now() - interval '1 day'
        and not privado.ya_salio(o.id) as espera
    from public.orders o where o.branch_id = p_branch and o.status in ('pendiente', 'preparando', 'preparado')) p;
  return jsonb_build_object(
    'cajas', (select count(*) from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open'),
    'envios', (select count(*) from public.traspasos t where t.branch_id = p_branch and t.estado = 'enviado'),
    'cuentas', abiertos.cuentas, 'pagados', abiertos.pagados, 'por_pagar', abiertos.por_pagar,
    'sin_sucursal', (select count(*) from public.user_branches u join public.user_roles r using (user_id)
      where u.branch_id = p_branch and r.company_id = privado.empresa() and r.role not in ('admin', 'co_admin', 'inversionista', 'call_center')
        and privado.puede_entrar(u.user_id) and not exists (select from public.user_branches o join public.branches b on b.id = o.branch_id
          where o.user_id = u.user_id and b.id <> p_branch and b.is_active)),
    'sitio_sin_pedidos', exists (select from privado.business_settings a where a.branch_id = p_branch and a.web_enabled)
      and not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
        where b.company_id = privado.empresa() and b.id <> p_branch and b.is_active and a.web_enabled));
end $$;
grant execute on function public.lo_que_deja_sucursal to authenticated;

-- Takes away a branch in which nothing has happened, with its settings. What counts as history refers to its branch
-- without going along with it; these tables do go along, and are asked for here.
create function public.eliminar_sucursal(p_branch uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not (privado.tiene_rol('admin', 'co_admin') and p_branch = any (privado.sucursales())) then
    raise exception 'No tienes permiso para eliminar esta sucursal';
  end if;
  -- Waits for whoever is writing the first order there, and keeps others from it.
  perform from public.branches b where b.id = p_branch for update;
  if exists (select from public.checklist_task_completions c where c.branch_id = p_branch)
    or exists (select from public.repair_tickets t where t.branch_id = p_branch)
    or exists (select from public.conflictos_sync c where c.branch_id = p_branch)
  then
    raise foreign_key_violation;
  end if;
  -- An alert that was set for an ingredient that the branch never had.
  delete from public.branch_stock s where s.branch_id = p_branch and s.current_stock = 0;
  delete from public.branches b where b.id = p_branch;
exception when foreign_key_violation then
  raise exception 'Esta sucursal tiene historial (pedidos, cortes, gastos, nómina, inventario o asistencia). Desactívala en su lugar.';
end $$;
grant execute on function public.eliminar_sucursal to authenticated;
