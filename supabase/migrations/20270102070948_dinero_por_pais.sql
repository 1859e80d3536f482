-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

create or replace function public.club_ajuste(p_customer uuid, p_monto numeric, p_motivo text, p_clave text default null)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  monto numeric := round(p_monto, privado.decimales(privado.empresa()));
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_customer, monto, btrim(p_motivo))) is not null then
    return;
  end if;
  case
    when coalesce(monto, 0) = 0 or coalesce(btrim(p_motivo), '') = '' then
      raise exception 'Escribe el monto (negativo para restar) y el motivo';
    when not exists (select from public.club_miembros m where m.customer_id = p_customer) then
      raise exception 'Ese cliente no es miembro del Club';
    when privado.club_abrir_saldo(p_customer, '{}') + monto < 0 then
      raise exception 'El saldo no puede quedar por debajo de cero';
    else null;
  end case;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, nota)
  values (privado.empresa(), p_customer, 'ajuste', monto, btrim(p_motivo));
end $$;

-- Locks a member's balance for a movement, writes off what had expired before these orders, and gives what is left.
create or replace function privado.club_abrir_saldo(socio uuid, pedidos uuid[]) returns numeric language plpgsql
set search_path = ''
as $$
declare
  saldo numeric;
  vencido_at timestamptz;
begin
  perform from public.club_miembros m where m.customer_id = socio for no key update;
  -- Without what a card payment that is under way will use.
  saldo = (select coalesce(sum(v.monto), 0) from public.club_movimientos v where v.customer_id = socio)
    - (select coalesce(sum(w.saldo), 0) from public.pagos_web w
      where w.customer_id = socio and w.pagado_at is null and w.vence_at > now());
  vencido_at = case when saldo > 0 then privado.club_vence_at(socio, pedidos) end;
  if vencido_at < now() then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, created_at)
    select m.company_id, socio, 'vence', -saldo, vencido_at from public.club_miembros m where m.customer_id = socio;
    return 0;
  end if;
  -- What was credited in cents before the currency was known to have none: nobody could pay the rest of an account with it.
  return trunc(saldo, privado.decimales((select m.company_id from public.club_miembros m where m.customer_id = socio)));
end $$;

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
        select max(u.last_sign_in_at) as ultimo_acceso,
          (array_agg(u.email order by u.created_at, u.id) filter (where r.role = 'admin'))[1] as dueno,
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

-- <<<
