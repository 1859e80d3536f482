-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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

-- <<<
