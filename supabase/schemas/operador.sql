-- The operator's console: what all restaurants sell, who runs the platform, and the trail of what was changed there.
-- A day there is one of Mexico City, where the platform's own people are.

create function privado.dia_de_plataforma(momento timestamptz) returns date language sql immutable set search_path = ''
as $$ select (momento at time zone 'America/Mexico_City')::date $$;

-- ---------------------------------------------------------------------------------------------------------
-- Sales of all restaurants. Added up from the orders themselves, years of them would take minutes and hold up the tills:
-- so each order leaves what it changes (`ventas_por_sumar`), and the periodic tasks add that to its day. A till never waits
-- for another one's sum.

-- Up to this moment; a day may have several rows.
create view privado.ventas_por_dia as
  select branch_id, dia, pedidos, venta from privado.ventas_diarias
  union all
  select branch_id, dia, pedidos, venta from privado.ventas_por_sumar;

create function privado.anotar_venta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if tg_op <> 'INSERT' and old.status <> 'cancelado' then
    insert into privado.ventas_por_sumar values (old.branch_id, privado.dia_de_plataforma(old.created_at), -1,
      case when old.status = 'pagado' then old.discount_amount - old.total else 0 end);
  end if;
  if tg_op <> 'DELETE' and new.status <> 'cancelado' then
    insert into privado.ventas_por_sumar values (new.branch_id, privado.dia_de_plataforma(new.created_at), 1,
      case when new.status = 'pagado' then new.total - new.discount_amount else 0 end);
  end if;
  return null;
end $$;
create trigger anotar_venta after insert or delete on public.orders
  for each row execute function privado.anotar_venta();
create trigger anotar_cambio_de_venta after update of status, total, discount_amount, branch_id, created_at on public.orders
  for each row when (
    (old.status, old.total, old.discount_amount, old.branch_id, old.created_at)
      is distinct from (new.status, new.total, new.discount_amount, new.branch_id, new.created_at))
  execute function privado.anotar_venta();

create function privado.sumar_ventas_diarias() returns void language plpgsql set search_path = ''
as $$
begin
  -- Two at once would wait for each other's days.
  if not pg_try_advisory_xact_lock(hashtextextended('ventas diarias', 0)) then
    return;
  end if;
  with nuevas as (delete from privado.ventas_por_sumar returning *)
  insert into privado.ventas_diarias as d (branch_id, dia, pedidos, venta)
  select n.branch_id, n.dia, sum(n.pedidos), sum(n.venta) from nuevas n join public.branches b on b.id = n.branch_id
  group by n.branch_id, n.dia
  on conflict (branch_id, dia) do update set pedidos = d.pedidos + excluded.pedidos, venta = d.venta + excluded.venta;
end $$;
revoke execute on function privado.sumar_ventas_diarias from public, anon, authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Who may, and what he leaves behind

create function privado.exigir_operador() returns void language plpgsql stable set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not privado.es_operador() then
    raise exception 'No tienes permiso para esto';
  end if;
end $$;

-- Whether somebody could still open the console without this account. Who cannot sign in does not count.
create function privado.queda_operador(sin uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.platform_admins a join auth.users u on u.id = a.user_id
    where a.user_id <> sin and u.email_confirmed_at is not null and coalesce(u.banned_until <= now(), true))
$$;

-- Writes down what the caller changed.
create function privado.anotar_en_bitacora(accion text, objeto text, empresa uuid, antes text, despues text) returns void
language sql security definer set search_path = ''
as $$
  insert into public.platform_audit (action, target, company_id, details, actor_email)
  values (accion, objeto, empresa, jsonb_build_object('antes', antes, 'despues', despues),
    (select u.email from auth.users u where u.id = auth.uid()))
$$;
revoke execute on function privado.anotar_en_bitacora from public, anon, authenticated;

-- The latest entries, of one restaurant or of all.
create function privado.bitacora(empresa uuid, cuantas integer) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(a) order by a.created_at desc, a.id), '[]')
  from (
    select b.id, b.action, b.target, b.company_id, c.name as empresa, c.slug, b.details, b.actor_email, b.created_at
    from public.platform_audit b left join public.companies c on c.id = b.company_id
    where empresa is null or b.company_id = empresa
    order by b.created_at desc, b.id limit cuantas
  ) a
$$;

-- ---------------------------------------------------------------------------------------------------------
-- What the console shows

create function public.plataforma_resumen() returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
begin
  perform privado.exigir_operador();
  return (
    with monedas as (
      select c.currency, sum(v.pedidos) as pedidos, sum(v.venta) as venta, sum(v.pedidos_30d) as pedidos_30d,
        sum(v.venta_30d) as venta_30d
      from (
        -- By branch first: every single day would look for its restaurant otherwise.
        select d.branch_id, sum(d.pedidos) as pedidos, sum(d.venta) as venta,
          sum(d.pedidos) filter (where d.dia > hoy - 30) as pedidos_30d,
          sum(d.venta) filter (where d.dia > hoy - 30) as venta_30d
        from privado.ventas_por_dia d group by d.branch_id
      ) v
      join public.branches b on b.id = v.branch_id
      join public.companies c on c.id = b.company_id
      group by c.currency
    )
    select jsonb_build_object(
      'empresas', (select count(*) from public.companies),
      'sucursales', (select count(*) from public.branches),
      'sin_onboarding', (select count(*) from public.companies c where c.onboarding_completed_at is null),
      'pedidos_30d', coalesce(sum(m.pedidos_30d), 0),
      'pedidos_total', coalesce(sum(m.pedidos), 0),
      'gmv_30d', coalesce(jsonb_object_agg(m.currency, m.venta_30d) filter (where m.venta_30d <> 0), '{}'),
      'gmv_total', coalesce(jsonb_object_agg(m.currency, m.venta) filter (where m.venta <> 0), '{}'),
      'altas_por_semana', (
        select jsonb_agg(jsonb_build_object('semana', s.semana::date, 'altas', (
          select count(*) from public.companies c
          where date_trunc('week', privado.dia_de_plataforma(c.created_at)::timestamp) = s.semana)) order by s.semana)
        from generate_series(date_trunc('week', hoy::timestamp) - interval '11 weeks', hoy, '1 week') s (semana)))
    from monedas m);
end $$;
grant execute on function public.plataforma_resumen to authenticated;

create function public.plataforma_empresas(p_buscar text default null, p_creada_desde date default null,
  p_creada_hasta date default null, p_orden text default 'recientes', p_limit integer default 50,
  p_offset integer default 0) returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
  buscado text := nullif(privado.para_buscar(p_buscar), '');
begin
  perform privado.exigir_operador();
  return (
    with ventas as (
      select b.company_id, sum(v.pedidos) as pedidos, sum(v.venta) as venta
      from privado.ventas_por_dia v join public.branches b on b.id = v.branch_id
      where v.dia > hoy - 30 group by b.company_id
    ),
    halladas as (
      select c.id, c.name, c.slug, equipo.dueno as dueno_email, c.created_at,
        greatest(ultimo.created_at, equipo.ultimo_acceso) as ultima_actividad,
        (select count(*) from public.branches b where b.company_id = c.id) as sucursales,
        coalesce(v.pedidos, 0) as pedidos_30d, coalesce(v.venta, 0) as gmv_30d, c.currency,
        count(*) over (partition by c.currency) as con_su_moneda
      from public.companies c
      left join ventas v on v.company_id = c.id
      left join lateral (
        select o.created_at from public.orders o where o.company_id = c.id order by o.created_at desc limit 1
      ) ultimo on true
      cross join lateral (
        select greatest(max(u.last_sign_in_at), max((
            select max(s.refreshed_at) from auth.sessions s where s.user_id = u.id))) as ultimo_acceso,
          -- Not who has left: his address there is none, and whoever helps would ask a stranger.
          (array_agg(u.email order by u.created_at, u.id)
            filter (where r.role = 'admin' and (u.banned_until is null or u.banned_until <= now())))[1] as dueno,
          bool_or(position(buscado in lower(u.email)) > 0) as coincide
        from public.user_roles r join auth.users u on u.id = r.user_id where r.company_id = c.id
      ) equipo
      where (p_creada_desde is null or privado.dia_de_plataforma(c.created_at) >= p_creada_desde)
        and (p_creada_hasta is null or privado.dia_de_plataforma(c.created_at) <= p_creada_hasta)
        and (buscado is null or equipo.coincide
          or position(buscado in privado.para_buscar(c.name)) > 0 or position(buscado in c.slug) > 0
          or exists (select from public.company_domains d
            where d.company_id = c.id and d.estado <> 'reto' and position(buscado in d.host) > 0))
    ),
    ordenadas as (
      select h.*, row_number() over (order by
        -- Pesos of two countries cannot be compared: the currency of most restaurants comes first.
        case p_orden when 'gmv' then h.con_su_moneda end desc, case p_orden when 'gmv' then h.currency end,
        case p_orden when 'pedidos' then h.pedidos_30d when 'gmv' then h.gmv_30d end desc,
        case p_orden when 'actividad' then h.ultima_actividad end desc nulls last,
        case p_orden when 'nombre' then privado.para_buscar(h.name) end,
        h.created_at desc, h.id) as lugar
      from halladas h
    )
    select jsonb_build_object('total', (select count(*) from halladas),
      'rows', coalesce(jsonb_agg(to_jsonb(o) - array['lugar', 'con_su_moneda'] order by o.lugar), '[]'))
    from ordenadas o
    where o.lugar > greatest(p_offset, 0) and o.lugar <= greatest(p_offset, 0) + least(greatest(p_limit, 0), 200));
end $$;
grant execute on function public.plataforma_empresas to authenticated;

-- The id comes from an address that anybody may have typed.
create function public.plataforma_empresa(p_company text) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  hoy date := privado.dia_de_plataforma(now());
  e public.companies;
begin
  perform privado.exigir_operador();
  if p_company !~ '^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$' then
    return null;
  end if;
  select * into e from public.companies c where c.id = p_company::uuid;
  if e.id is null then
    return null;
  end if;
  return (
    with sucursales as (
      select b.id, b.name as nombre, b.is_active as activa, b.address as direccion, b.display_order,
        coalesce(sum(v.pedidos), 0) as pedidos_total,
        coalesce(sum(v.pedidos) filter (where v.dia > hoy - 30), 0) as pedidos_30d,
        coalesce(sum(v.venta) filter (where v.dia > hoy - 30), 0) as gmv_30d
      from public.branches b left join privado.ventas_por_dia v on v.branch_id = b.id
      where b.company_id = e.id group by b.id
    )
    select jsonb_build_object(
      'empresa', jsonb_build_object('id', e.id, 'name', e.name, 'slug', e.slug, 'status', e.status, 'created_at', e.created_at,
        'country', e.country, 'currency', e.currency, 'timezone', e.timezone,
        'onboarding_completed_at', e.onboarding_completed_at),
      'metricas', jsonb_build_object(
        'pedidos_30d', coalesce(sum(s.pedidos_30d), 0), 'gmv_30d', coalesce(sum(s.gmv_30d), 0),
        'pedidos_total', coalesce(sum(s.pedidos_total), 0),
        'productos', (select count(*) from public.products p where p.company_id = e.id),
        'clientes', (select count(*) from public.customers c where c.company_id = e.id),
        'ultimo_pedido', (select o.created_at from public.orders o where o.company_id = e.id
          order by o.created_at desc limit 1)),
      'usuarios', (select count(*) from public.user_roles r where r.company_id = e.id),
      'duenos', (
        select coalesce(jsonb_agg(jsonb_build_object('user_id', u.id, 'nombre', p.full_name, 'rol', r.role,
            'email', u.email, 'confirmado', u.email_confirmed_at is not null, 'ultimo_acceso', privado.ultimo_acceso(u.id))
          order by r.role, u.created_at, u.id), '[]')
        from public.user_roles r
        join auth.users u on u.id = r.user_id
        left join public.profiles p on p.user_id = u.id
        where r.company_id = e.id and r.role in ('admin', 'co_admin') and (u.banned_until is null or u.banned_until <= now())),
      'sucursales', coalesce(jsonb_agg(to_jsonb(s) - 'display_order' - 'pedidos_total' order by s.display_order, s.nombre, s.id)
        filter (where s.id is not null), '[]'),
      'dominios', (
        select coalesce(jsonb_agg(jsonb_build_object('host', d.host, 'principal', d.principal, 'verificado', d.verified_at)
          order by d.created_at, d.host), '[]')
        from public.company_domains d where d.company_id = e.id and d.estado <> 'reto'),
      'integraciones', (
        select coalesce(jsonb_agg(jsonb_build_object('proveedor', i.provider, 'activa', i.enabled, 'con_secreto', exists (
            select from public.company_integration_secrets s
            where s.company_id = i.company_id and s.provider = i.provider)) order by i.provider), '[]')
        from public.company_integrations i where i.company_id = e.id),
      'auditoria', privado.bitacora(e.id, 100))
    from sucursales s);
end $$;
grant execute on function public.plataforma_empresa to authenticated;

create function public.plataforma_auditoria(p_limit integer) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir_operador();
  return privado.bitacora(null, least(greatest(p_limit, 0), 1000));
end $$;
grant execute on function public.plataforma_auditoria to authenticated;

create function public.plataforma_admins() returns jsonb language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_operador();
  return (
    select coalesce(jsonb_agg(jsonb_build_object('user_id', a.user_id, 'nombre', p.full_name, 'email', u.email,
      'desde', a.created_at, 'ultimo_acceso', privado.ultimo_acceso(u.id)) order by a.created_at, a.user_id), '[]')
    from public.platform_admins a
    join auth.users u on u.id = a.user_id
    left join public.profiles p on p.user_id = a.user_id);
end $$;
grant execute on function public.plataforma_admins to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- What the console changes

-- True for a new operator, who chooses another password by a link in his mail. The one that he has may be a restaurant's,
-- which made the account, or a stranger's, who signed up with his address and had him open the link.
create function public.plataforma_admin_agregar(p_email text) returns boolean language plpgsql security definer
set search_path = ''
as $$
declare
  cuenta auth.users;
begin
  perform privado.exigir_operador();
  select * into cuenta from auth.users u where lower(u.email) = lower(btrim(p_email)) for update;
  if cuenta.id is null or exists (select from public.pantallas_cocina k where k.user_id = cuenta.id) then
    raise exception 'No hay ninguna cuenta con ese correo. La persona debe crear la suya primero.';
  end if;
  -- Anybody can sign up with somebody else's address; until it is confirmed the account may not be his.
  if cuenta.email_confirmed_at is null then
    raise exception 'Esa cuenta todavía no confirma su correo. Pídele que abra el enlace que recibió.';
  end if;
  if cuenta.banned_until > now() then
    raise exception 'Esa cuenta está desactivada.';
  end if;
  insert into public.platform_admins (user_id) values (cuenta.id) on conflict do nothing;
  if found then
    perform privado.anotar_en_bitacora('plataforma.admin_agregar', cuenta.email, null, 'sin acceso', 'administrador');
    update auth.users u set encrypted_password = null, raw_app_meta_data = u.raw_app_meta_data - 'clave_ajena'
    where u.id = cuenta.id;
    delete from auth.sessions s where s.user_id = cuenta.id;
    delete from auth.one_time_tokens t where t.user_id = cuenta.id;
    return true;
  end if;
  return false;
end $$;
grant execute on function public.plataforma_admin_agregar to authenticated;

create function public.plataforma_admin_quitar(p_user uuid) returns void language plpgsql security definer
set search_path = ''
as $$
declare
  correo text;
begin
  perform privado.exigir_operador();
  lock table public.platform_admins in share row exclusive mode;
  -- Somebody else may have removed the caller while he waited.
  perform privado.exigir_operador();
  if not privado.queda_operador(p_user) then
    raise exception 'Nadie más podría entrar a la consola. Agrega primero a otra persona.';
  end if;
  delete from public.platform_admins a using auth.users u where a.user_id = p_user and u.id = p_user
  returning u.email into correo;
  if found then
    perform privado.anotar_en_bitacora('plataforma.admin_quitar', correo, null, 'administrador', 'sin acceso');
  end if;
end $$;
grant execute on function public.plataforma_admin_quitar to authenticated;

-- Says in place of a domain's own records whose it is. Several restaurants may have the same one in their lists, so the
-- console names the restaurant; a host alone will do where only one has it.
create function public.plataforma_verificar_dominio(p_host text, p_verificado boolean, p_company uuid default null)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  nombre text := lower(btrim(p_host));
  dueno text;
  d public.company_domains;
  cuantos integer;
begin
  perform privado.exigir_operador();
  -- The same lock as when a restaurant proves its domain.
  perform pg_advisory_xact_lock(hashtextextended('dominio ' || nombre, 0));
  select count(*) into cuantos from public.company_domains c
  where c.host = nombre and c.estado <> 'reto' and c.company_id = coalesce(p_company, c.company_id);
  if cuantos = 0 then
    raise exception 'Ese dominio ya no está conectado.';
  elsif cuantos > 1 then
    raise exception 'Varios restaurantes tienen este dominio en su lista. Ábrelo desde el suyo.';
  end if;
  select * into d from public.company_domains c
  where c.host = nombre and c.estado <> 'reto' and c.company_id = coalesce(p_company, c.company_id) for update;
  if (d.verified_at is not null) = p_verificado then
    return;
  end if;
  if p_verificado then
    select e.name into dueno from public.company_domains c join public.companies e on e.id = c.company_id
    where c.host = nombre and c.verified_at is not null;
    if found then
      raise exception 'Ese dominio está verificado para %. Quítale primero la verificación.', dueno;
    end if;
    update public.company_domains c set verified_at = now(), estado = 'pendiente', error = null
    where c.company_id = d.company_id and c.host = nombre;
    perform privado.anotar_en_bitacora('dominio.verificado', nombre, d.company_id, 'sin verificar', 'verificado');
  else
    -- With the old code among its records the domain would prove itself again within seconds.
    update public.company_domains c set verified_at = null, principal = false, estado = 'pendiente', error = null,
      revision = null, txt_valor = gen_random_uuid()::text
    where c.company_id = d.company_id and c.host = nombre;
    perform privado.anotar_en_bitacora('dominio.sin_verificar', nombre, d.company_id, 'verificado', 'sin verificar');
  end if;
end $$;
grant execute on function public.plataforma_verificar_dominio to authenticated;
