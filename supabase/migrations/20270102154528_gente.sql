-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.exigir_que_este;

drop function public.time_clock_punch;

-- Refuses whoever is not at the branch; `details` names another of his branches where he stands. Within walls a phone is
-- wrong by some tens of metres (`p_margen`), and says so: whoever stands in the kitchen would not get in.
create or replace function privado.exigir_que_este(lugar public.branches, p_lat double precision, p_lng double precision,
  p_margen double precision) returns void
language plpgsql set search_path = ''
as $$
declare
  cerca_metros constant double precision := 50 + greatest(0, least(coalesce(p_margen, 0), 50));
  distancia double precision := privado.metros_entre(lugar.lat, lugar.lng, p_lat, p_lng);
begin
  case
    -- Asked only here: whoever was at work when the branch was closed down still clocks out.
    when not lugar.is_active then
      raise exception 'Esta sucursal está inactiva';
    when lugar.checar_donde_sea or lugar.lat is null or lugar.lng is null then
      return;
    when distancia is null then
      raise exception 'UBICACION_REQUERIDA';
    when distancia <= cerca_metros then
      return;
    else
      raise exception 'FUERA_DE_SUCURSAL:%', round(distancia) using detail = coalesce((
        select b.id::text from public.branches b
        where b.id = any (privado.sucursales()) and b.is_active
          and privado.metros_entre(b.lat, b.lng, p_lat, p_lng) <= cerca_metros
        order by privado.metros_entre(b.lat, b.lng, p_lat, p_lng) limit 1), '');
  end case;
end $$;

-- Ends the caller's shift, or begins one in the branch where he stands. `p_accion` says which of them he wants, 'in' or
-- 'out', and `p_clave` names the press: it may come again, or so late that he has pressed another button since. Older
-- clients say neither.
create or replace function public.time_clock_punch(p_branch_id uuid, p_lat double precision default null,
  p_lng double precision default null, p_accion text default null, p_clave uuid default null,
  p_margen double precision default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  -- Without a word on what is wanted, two this close together are one that got here late and the one that was pressed
  -- because nobody heard of it.
  repetida constant interval := '5 seconds';
  yo uuid := auth.uid();
  lugar public.branches;
  turno public.time_clock_entries;
  respuesta jsonb;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor', 'sin_rol')
    or yo in (select privado.pantallas())
  then
    raise exception 'No tienes permiso para registrar tu asistencia';
  end if;
  select * into lugar from public.branches b
  where b.id = p_branch_id and (b.id = any (privado.sucursales())
    -- Whoever was taken out of the branch while at work there still goes home.
    or p_accion = 'out' and exists (select from public.time_clock_entries t
      where t.user_id = yo and t.branch_id = b.id and t.clock_out is null and b.company_id = privado.empresa()));
  if lugar.id is null then
    raise exception 'No trabajas en esta sucursal';
  end if;
  -- One punch of a person at a time, or two at once would both begin a shift.
  perform from public.profiles p where p.user_id = yo for no key update;
  if p_clave is not null then
    respuesta = privado.respuesta_anterior(lugar.company_id, concat('checada ', yo, ' ', p_clave));
    if respuesta is not null then
      return respuesta;
    end if;
  end if;

  select * into turno from public.time_clock_entries t where t.user_id = yo
  order by t.clock_out desc nulls first limit 1;
  case
    when p_accion is null and turno.clock_out > now() - repetida then
      return '{"action": "out"}';
    when p_accion is null and turno.clock_out is null and turno.clock_in > now() - repetida then
      return '{"action": "in"}';
    when p_accion = 'out' or (p_accion is null and turno.id is not null and turno.clock_out is null) then
      update public.time_clock_entries t set clock_out = now() where t.id = turno.id and t.clock_out is null;
      respuesta = '{"action": "out"}';
    when turno.id is null or turno.clock_out is not null then
      perform privado.exigir_que_este(lugar, p_lat, p_lng, p_margen);
      insert into public.time_clock_entries (user_id, branch_id) values (yo, lugar.id);
      respuesta = '{"action": "in"}';
    else
      respuesta = '{"action": "in"}';
  end case;
  perform privado.guardar_respuesta(lugar.company_id, concat('checada ', yo, ' ', p_clave), respuesta);
  return respuesta;
end $$;

-- When somebody was last there. A till stays signed in for months: its session is renewed each hour.
create or replace function privado.ultimo_acceso(cuenta uuid) returns timestamptz language sql stable set search_path = ''
as $$
  select greatest(a.last_sign_in_at, (select max(s.refreshed_at) from auth.sessions s where s.user_id = a.id))
  from auth.users a where a.id = cuenta
$$;

-- When the people of the team were last there, and who is shut out.
create or replace function public.usuarios_estado() returns table (user_id uuid, ultimo_acceso timestamptz, desactivado boolean)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, privado.ultimo_acceso(a.id), coalesce(a.banned_until > now(), false)
  from public.profiles p
  join auth.users a on a.id = p.user_id
  where p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and p.user_id not in (select privado.pantallas())
$$;

create or replace function public.plataforma_empresas(p_buscar text default null, p_creada_desde date default null,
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

-- The id comes from an address that anybody may have typed.
create or replace function public.plataforma_empresa(p_company text) returns jsonb language plpgsql stable security definer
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
      'empresa', jsonb_build_object('id', e.id, 'name', e.name, 'slug', e.slug, 'created_at', e.created_at,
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

create or replace function public.plataforma_admins() returns jsonb language plpgsql stable security definer set search_path = ''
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

grant execute on function public.time_clock_punch to authenticated;

-- <<<
