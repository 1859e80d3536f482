-- The restaurant's customers, its loyalty club, and how it reaches them.

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- A customer's first address is where he is found; which one takes its place, he or the administration says. Else whoever
-- takes orders by phone would have the next one brought to himself. By its name it comes before the trigger below.
create function privado.conservar_direccion_principal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  new.is_default = not exists (select from public.customer_addresses a
    where a.customer_id = new.customer_id and a.company_id = new.company_id and a.is_default);
  return new;
end $$;
create trigger conservar_direccion_principal before insert on public.customer_addresses for each row
  when (new.is_default and current_user = 'authenticated') execute function privado.conservar_direccion_principal();

create function privado.dejar_una_direccion_principal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  update public.customer_addresses set is_default = false
    where customer_id = new.customer_id and company_id = new.company_id and is_default and id <> new.id;
  return new;
end $$;
create trigger dejar_una_direccion_principal before insert or update of is_default on public.customer_addresses
  for each row when (new.is_default) execute function privado.dejar_una_direccion_principal();

-- Whom a till's order is for. Who had his first one brought without network was found by nobody, and is noted with his address
-- now: the next time his number is enough.
create function privado.cliente_del_pedido(empresa uuid, datos jsonb, a_domicilio boolean) returns uuid language plpgsql
set search_path = ''
as $$
declare
  numero text;
  partes text[] := string_to_array(privado.recortar(datos ->> 'direccion'), ' · ');
  cliente uuid;
begin
  if coalesce(datos ->> 'id', '') <> '' then
    return (select k.id from public.customers k where k.id = (datos ->> 'id')::uuid and k.company_id = empresa);
  end if;
  numero = privado.telefono_nacional(empresa, datos ->> 'telefono');
  if not (a_domicilio and privado.es_telefono(empresa, numero) and btrim(datos ->> 'nombre') <> '' and btrim(partes[1]) <> '') is true then
    return null;
  end if;
  perform privado.apartar_telefono(empresa, numero);
  cliente = privado.cliente_de_telefono(empresa, numero);
  if cliente is null then
    insert into public.customers (company_id, name, phone, source)
    values (empresa, privado.recortar(datos ->> 'nombre', 200), numero, 'delivery') returning id into cliente;
  end if;
  if not exists (select from public.customer_addresses a
    where a.customer_id = cliente and privado.para_buscar(a.address) = privado.para_buscar(partes[1]))
  then
    insert into public.customer_addresses (company_id, customer_id, address, cross_streets, notes, is_default)
    values (empresa, cliente, partes[1], substring(partes[2] from '^Entre (.*)'),
      nullif(array_to_string(partes[case when partes[2] ~ '^Entre ' then 3 else 2 end:], ' · '), ''),
      not exists (select from public.customer_addresses a where a.customer_id = cliente));
  end if;
  return cliente;
end $$;

-- The restaurant may correct a customer's number; whether he has the new one is for him to prove.
create function privado.telefono_sin_probar() returns trigger language plpgsql set search_path = ''
as $$
begin
  new.telefono_verificado = false;
  return new;
end $$;
create trigger telefono_sin_probar before update of phone on public.customers
  for each row when (new.phone <> old.phone) execute function privado.telefono_sin_probar();

-- The code that allows balance to be used goes to this number.
create function privado.avisar_de_otro_telefono() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  saldo numeric := (select sum(v.monto) from public.club_movimientos v where v.customer_id = new.id);
begin
  if saldo > 0 and not privado.tiene_rol('admin') and privado.sucursales() <> '{}' then
    perform privado.avisar_del_club(null, jsonb_build_object('customer_id', new.id),
      format('Cambió el celular de %s de %s a %s, con %s de saldo', new.name, old.phone, new.phone,
        privado.con_moneda(new.company_id, saldo)));
  end if;
  return null;
end $$;
create trigger avisar_de_otro_telefono after update of phone on public.customers
  for each row when (new.phone <> old.phone and current_user = 'authenticated') execute function privado.avisar_de_otro_telefono();

-- Whoever waits for an order would lose sight of it, and one that is being paid would come without its customer.
create function privado.con_pedido_en_curso() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.orders o where o.customer_id = old.id and o.status not in ('pagado', 'cancelado'))
    or exists (select from public.pagos_web w where w.customer_id = old.id and w.pagado_at is null and w.vence_at > now())
  then
    raise exception '% tiene un pedido en curso. Espera a que termine.', old.name using hint = 'pedido_en_curso';
  end if;
  return old;
end $$;
create trigger con_pedido_en_curso before delete on public.customers
  for each row execute function privado.con_pedido_en_curso();

-- Whoever wants no promotions and is deleted from the book comes back with his account, which knows what he said when he signed up.
create function privado.recordar_negativa() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update auth.users u set raw_user_meta_data = coalesce(u.raw_user_meta_data, '{}') || '{"acepta_promos": false}'
  where u.id = old.user_id;
  return old;
end $$;
create trigger recordar_negativa after delete on public.customers for each row
  when (old.user_id is not null and not old.acepta_promos) execute function privado.recordar_negativa();

-- The club's rules are changed and never created by the settings screen.
create function privado.crear_reglas_del_club() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into public.club_config (company_id) values (new.id);
  return new;
end $$;
create trigger crear_reglas_del_club after insert on public.companies
  for each row execute function privado.crear_reglas_del_club();

-- ---------------------------------------------------------------------------------------------------------
-- Rights. Customers reach their own data through functions only; these are the staff's.

grant select, insert (id, name, phone, email, notes, source), update (name, phone, notes), delete
  on public.customers to authenticated;
create policy ventas_lee on public.customers for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));
create policy ventas_crea on public.customers for insert to authenticated
  with check (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));
create policy administracion_cambia on public.customers for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_borra on public.customers for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert (id, customer_id, address, cross_streets, notes, is_default, latitude, longitude),
  update (is_default), delete on public.customer_addresses to authenticated;
create policy ventas_lee on public.customer_addresses for select to authenticated
  using (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));
create policy ventas_crea on public.customer_addresses for insert to authenticated
  with check (company_id = (select privado.empresa())
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero', 'call_center')));
create policy administracion_cambia on public.customer_addresses for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_borra on public.customer_addresses for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.club_config to anon, authenticated;
create policy publico_lee on public.club_config for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));
create policy personal_lee on public.club_config for select to authenticated
  using (company_id = (select privado.empresa()));

grant select on public.club_movimientos to authenticated;
create policy administracion_lee on public.club_movimientos for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, delete on public.device_tokens to authenticated;
create policy propio_lee on public.device_tokens for select to authenticated
  using (user_id = (select auth.uid()));
create policy administracion_lee on public.device_tokens for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy propio_borra on public.device_tokens for delete to authenticated
  using (user_id = (select auth.uid()));

grant select on public.push_campaigns to authenticated;
create policy administracion_lee on public.push_campaigns for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.coverage_misses to authenticated;
create policy administracion_lee on public.coverage_misses for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- ---------------------------------------------------------------------------------------------------------
-- The restaurant's customer book, and how everybody in it is written to at once.

create function privado.mismo_correo(correo text) returns text language sql immutable set search_path = ''
as $$ select lower(btrim(correo)) $$;

-- ---------------------------------------------------------------------------------------------------------
-- The book

-- These customers, each with the addresses and with what was paid for in any branch. Pages of earlier versions read the whole
-- book with it, and the first ones with this in their name or number.
create function public.libro_de_clientes(p_clientes uuid[] default null, p_busca text default null)
returns table (id uuid, name text, phone text, email text, notes text, user_id uuid, source text,
  acepta_promos boolean, created_at timestamptz, addresses json, pedidos integer, gastado numeric, ultimo timestamptz)
-- Planned for any list it would look through the whole book for one customer.
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return query
    select k.id, k.name, k.phone, k.email, k.notes, k.user_id, k.source, k.acepta_promos, k.created_at,
      coalesce(d.lista, '[]'), coalesce(c.pedidos, 0), coalesce(c.gastado, 0), c.ultimo
    from public.customers k
    left join lateral (
      select json_agg(json_build_object('id', a.id, 'address', a.address, 'cross_streets', a.cross_streets,
        'notes', a.notes, 'is_default', a.is_default) order by a.is_default desc, a.id) as lista
      from public.customer_addresses a where a.company_id = k.company_id and a.customer_id = k.id
    ) d on true
    left join lateral (
      select count(*)::integer as pedidos, sum(o.total - o.discount_amount) as gastado, max(o.created_at) as ultimo
      from public.orders o where o.customer_id = k.id and o.status = 'pagado'
    ) c on true
    where k.company_id = privado.empresa() and (p_clientes is null or k.id = any (p_clientes))
      and (p_busca is null or strpos(k.phone, p_busca) > 0 or strpos(lower(k.name), lower(p_busca)) > 0)
    order by k.name, k.id limit case when p_busca is not null then 50 end;
end $$;
grant execute on function public.libro_de_clientes to authenticated;

-- Whether a customer belongs to a tab of the book and to a group by how lately he came; what nobody knows narrows nothing.
-- Written in the form that queries take apart, as the next one is: it is asked some times for each customer.
create function privado.esta_entre(pestana text, grupo text, con_cuenta boolean, pedidos bigint, dias integer)
returns boolean language sql immutable
return case pestana when 'cuenta' then con_cuenta when 'sin_cuenta' then not con_cuenta else true end
  and case grupo when 'nunca' then pedidos = 0 when 'uno' then pedidos = 1
    when 'd15_45' then coalesce(dias between 15 and 45, false) when 'd46_90' then coalesce(dias between 46 and 90, false)
    when 'd90' then coalesce(dias > 90, false) else true end;

-- All customers; with what they have bought if that is wanted, which takes most of the time. `dias` are over since they came last.
-- It has no search_path, with which a page would take half as long again; those who ask have one.
create function privado.todo_el_libro(con_compras boolean)
returns table (id uuid, name text, phone text, con_cuenta boolean, created_at timestamptz, pedidos bigint, gastado numeric,
  dias integer) language sql stable
as $$
  select k.id, k.name, k.phone, k.user_id is not null, k.created_at, c.* from public.customers k
  cross join lateral (
    select count(*), coalesce(sum(o.total) - sum(o.discount_amount), 0), extract(day from now() - max(o.created_at))::integer
    from public.orders o where con_compras and o.customer_id = k.id and o.status = 'pagado') c
  where k.company_id = privado.empresa()
$$;

-- Whom the book shows, in its order: those of a tab and a group with this in their name or number.
create function privado.clientes_en_vista(pestana text, grupo text, busca text, orden text) returns uuid[]
language sql stable set search_path = '' set jit = off
as $$
  select coalesce(array_agg(l.id order by
    case orden when 'recent' then -extract(epoch from l.created_at) when 'oldest' then extract(epoch from l.created_at)
      when 'most-orders' then -l.pedidos when 'least-orders' then l.pedidos when 'most-spent' then -l.gastado end,
    case orden when 'alphabetical' then l.name end collate "es-x-icu",
    case orden when 'alphabetical-desc' then l.name end collate "es-x-icu" desc, l.name, l.id), '{}')
  from privado.todo_el_libro(grupo <> 'todos' or orden in ('most-orders', 'least-orders', 'most-spent')) l
  where privado.esta_entre(pestana, grupo, l.con_cuenta, l.pedidos, l.dias)
    and (strpos(l.phone, busca) > 0 or strpos(lower(l.name), lower(busca)) > 0)
$$;

-- A page of them, and how many there are on all pages. Past the last one it is the last: its only customer may have gone.
create function public.pagina_de_clientes(p_pestana text, p_grupo text, p_busca text, p_orden text, p_pagina integer,
  p_por_pagina integer) returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  ids uuid[];
  antes integer;
  suyos uuid[];
begin
  perform privado.exigir_personal('admin', 'co_admin');
  ids = privado.clientes_en_vista(p_pestana, p_grupo, p_busca, p_orden);
  antes = greatest(least(p_pagina - 1, (cardinality(ids) - 1) / p_por_pagina), 0) * p_por_pagina;
  suyos = ids[antes + 1:antes + p_por_pagina];
  return jsonb_build_object('total', cardinality(ids), 'primero', antes + 1, 'clientes', (
    select coalesce(jsonb_agg(k order by array_position(suyos, k.id)), '[]') from public.libro_de_clientes(suyos) k));
end $$;
grant execute on function public.pagina_de_clientes to authenticated;

-- Where all of them can be written to, and who in the whole book wants no promotions: the same person may stand in it twice.
create function public.contactos_de_clientes(p_pestana text, p_grupo text, p_busca text, p_orden text) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return jsonb_build_object(
    'clientes', (
      select coalesce(jsonb_agg(jsonb_build_object('id', k.id, 'phone', k.phone, 'email', k.email) order by v.lugar), '[]')
      from unnest(privado.clientes_en_vista(p_pestana, p_grupo, p_busca, p_orden)) with ordinality v (id, lugar)
      join public.customers k on k.id = v.id),
    'negados', (
      select coalesce(jsonb_agg(jsonb_build_object('phone', k.phone, 'email', k.email)), '[]')
      from public.customers k where k.company_id = privado.empresa() and not k.acepta_promos));
end $$;
grant execute on function public.contactos_de_clientes to authenticated;

-- How many customers the whole book has in each tab and group, and what those of one tab and group have bought.
create function public.cifras_de_clientes(p_pestana text, p_grupo text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off set plan_cache_mode = force_custom_plan
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return (
    select jsonb_build_object(
      'pestanas', jsonb_build_object('todos', count(*), 'cuenta', count(*) filter (where l.con_cuenta),
        'sin_cuenta', count(*) filter (where not l.con_cuenta)),
      'grupos', jsonb_build_object('todos', count(*),
        'nunca', count(*) filter (where privado.esta_entre('todos', 'nunca', l.con_cuenta, l.pedidos, l.dias)),
        'uno', count(*) filter (where privado.esta_entre('todos', 'uno', l.con_cuenta, l.pedidos, l.dias)),
        'd15_45', count(*) filter (where privado.esta_entre('todos', 'd15_45', l.con_cuenta, l.pedidos, l.dias)),
        'd46_90', count(*) filter (where privado.esta_entre('todos', 'd46_90', l.con_cuenta, l.pedidos, l.dias)),
        'd90', count(*) filter (where privado.esta_entre('todos', 'd90', l.con_cuenta, l.pedidos, l.dias))),
      'clientes', count(*) filter (where e.elegido),
      'pedidos', coalesce(sum(l.pedidos) filter (where e.elegido), 0),
      'gastado', coalesce(sum(l.gastado) filter (where e.elegido), 0))
    from privado.todo_el_libro(true) l
    cross join lateral (
      select privado.esta_entre(p_pestana, p_grupo, l.con_cuenta, l.pedidos, l.dias) as elegido) e);
end $$;
grant execute on function public.cifras_de_clientes to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Mail

-- The restaurant's own domain at which its site was found to open: one that it has lost leads to a stranger.
create function privado.dominio_abierto(empresa uuid) returns text language sql stable set search_path = ''
as $$
  select d.host from public.company_domains d
  where d.company_id = empresa and d.verified_at is not null and d.estado = 'activo'
  order by d.principal desc, d.host limit 1
$$;

-- Where links to the restaurant's site begin: at the address of the page that asked, if that is the restaurant's own.
create function privado.sitio_publico(empresa uuid, origen text) returns text language sql stable set search_path = ''
as $$
  select case
    when privado.empresa_de_host(substring(origen from '^https?://([^/@\s]+)$')) = empresa then origen
    else 'https://' || coalesce(
      privado.dominio_abierto(empresa),
      (select c.slug || '.' || privado.dominio_principal() from public.companies c where c.id = empresa)) end
$$;

-- What a mail with promotions needs to know of the restaurant; refuses a customer who is not to get one.
create function public.carta_de_promocion(p_customer uuid, p_correo text, p_origen text) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  reparo text := (select privado.reparo_al_nombre(c.name) from public.companies c where c.id = empresa);
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  perform privado.exigir_vigente(empresa);
  if reparo is not null then
    raise exception '%', reparo;
  end if;
  if not exists (select from public.customers k
    where k.id = p_customer and privado.mismo_correo(k.email) = privado.mismo_correo(p_correo)) then
    raise exception 'Ese cliente ya tiene otro correo';
  end if;
  if exists (select from public.customers k where k.company_id = empresa and not k.acepta_promos
    and privado.mismo_correo(k.email) = privado.mismo_correo(p_correo)) then
    raise exception 'Ese cliente ya no quiere promociones';
  end if;
  return (select jsonb_build_object('empresa', c.id, 'nombre', c.name, 'marca', c.branding, 'contacto', c.contact,
    'sitio', privado.sitio_publico(c.id, p_origen)) from public.companies c where c.id = empresa);
end $$;
grant execute on function public.carta_de_promocion to authenticated;

-- Whether a mass mail has still to go to this address. The platform's own account with the mail service is shared by all
-- restaurants, so none of them may use it up; and anybody can sign up a restaurant, write strangers into its book and have
-- us send them what he likes. So new ones send little, each and all together, unless it is by an account of their own
-- (`p_cuenta_propia`).
create function public.correo_por_mandar(p_company uuid, p_envio uuid, p_correo text, p_cuenta_propia boolean)
returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from privado.correos_masivos m
    where m.envio = p_envio and m.correo = privado.mismo_correo(p_correo)) then
    return false;
  end if;
  if not privado.contar_intento('correo masivo ' || p_company, 100000, interval '1 day') then
    raise exception 'Ya se mandaron demasiados correos hoy. Sigue mañana.' using hint = 'sin_cupo';
  end if;
  if not p_cuenta_propia and privado.es_nueva(p_company)
    and not (privado.contar_intento('correo de nuevo ' || p_company, 200, interval '1 day')
      and privado.cabe_de_nueva('correo', p_company, 10, 5000))
  then
    raise exception 'Tu restaurante es nuevo y por hoy ya no puede mandar más correos desde Tavrix. Sigue mañana, o conecta tu propia cuenta de correo en Integraciones.'
      using hint = 'sin_cupo';
  end if;
  return true;
end $$;

create function public.correo_mandado(p_envio uuid, p_correo text) returns void language plpgsql security definer
set search_path = ''
as $$
begin
  -- A mail that was left halfway is taken up again within a day.
  delete from privado.correos_masivos where ctid in (
    select m.ctid from privado.correos_masivos m where m.created_at < now() - interval '3 days'
    order by m.created_at limit 5 for update skip locked);
  insert into privado.correos_masivos (envio, correo) values (p_envio, privado.mismo_correo(p_correo))
  on conflict do nothing;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Notices on customers' phones

-- The restaurant whose customers the caller may send a notice to; of one branch only if it is the restaurant's.
create function public.push_permitir(p_branch uuid) returns uuid language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  perform privado.exigir_vigente(privado.empresa());
  if p_branch is not null and not exists (
    select from public.branches b where b.id = p_branch and b.company_id = privado.empresa()) then
    raise exception 'Esa sucursal ya no existe';
  end if;
  return privado.empresa();
end $$;
grant execute on function public.push_permitir to authenticated;

-- The next phones that a campaign has to reach, after those that it has reached.
create function public.push_siguientes(p_company uuid, p_campaign uuid, p_branch uuid, p_cuantos integer) returns jsonb
language plpgsql stable set search_path = ''
as $$
declare
  campana public.push_campaigns := (
    select c from public.push_campaigns c where c.id = p_campaign and c.company_id = p_company);
begin
  return jsonb_build_object('desde', coalesce(campana.avance, ''), 'tokens', (
    select coalesce(jsonb_agg(t.token), '[]') from (
      select d.token from public.device_tokens d left join public.customers k on k.id = d.customer_id
      where d.company_id = p_company and d.enabled and d.token > coalesce(campana.avance, '')
        and (p_branch is null or d.branch_id = p_branch) and k.acepta_promos is distinct from false
      order by d.token limit p_cuantos
    ) t));
end $$;

-- Notes how far a campaign has come, and gives how many phones it has reached. Of two callers who sent to the same phones,
-- one counts. Phones that no longer have the restaurant's app are forgotten.
create function public.push_avanzar(p_company uuid, p_campaign uuid, p_title text, p_body text, p_branch uuid,
  p_desde text, p_hasta text, p_enviados integer, p_muertos text[]) returns integer language plpgsql
set search_path = ''
as $$
begin
  delete from public.device_tokens d where d.company_id = p_company and d.token = any (p_muertos);
  insert into public.push_campaigns as c (id, company_id, title, body, target, branch_id, avance, sent_count)
  values (p_campaign, p_company, p_title, p_body, case when p_branch is null then 'all' else 'branch' end, p_branch,
    p_hasta, p_enviados)
  on conflict (id) do update set avance = p_hasta, sent_count = c.sent_count + p_enviados
    where c.company_id = p_company and c.avance = p_desde;
  return (select c.sent_count from public.push_campaigns c where c.id = p_campaign and c.company_id = p_company);
end $$;
