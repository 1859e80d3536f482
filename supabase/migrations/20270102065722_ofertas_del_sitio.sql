-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether a branch takes orders at this moment, and what is said of it: the same hours and closed days for the site, the
-- bot and the phone. Whether it sells online at all, and is connected, concerns the first two alone, and so does a suspended
-- restaurant. The site's pages know the same rule as `estadoHorarioWeb`.
create or replace function privado.estado_de_pedidos(sucursal uuid, en_linea boolean, momento timestamptz default now(),
  out abierta boolean, out etiqueta text) language plpgsql stable set search_path = ''
as $$
declare
  ajustes privado.business_settings := (select a from privado.business_settings a where a.branch_id = sucursal);
  ahora timestamp := momento at time zone privado.zona(privado.empresa_de_sucursal(sucursal), sucursal);
  hora text := to_char(ahora, 'HH24:MI');
  abre text := to_char(ajustes.web_open_time, 'HH24:MI');
  cierra text := to_char(ajustes.web_close_time, 'HH24:MI');
  pasa_de_medianoche boolean := cierra < abre;
begin
  abierta = false;
  if en_linea and (not ajustes.web_enabled or not exists (select from public.companies e
    where e.id = privado.empresa_de_sucursal(sucursal) and e.status = 'active'))
  then
    etiqueta = 'Pedidos en línea no disponibles';
    return;
  end if;
  -- What began yesterday evening is open until it closes, whatever today is.
  abierta = pasa_de_medianoche and hora <= cierra and privado.motivo_de_cierre(sucursal, ahora::date - 1) is null;
  if not abierta then
    etiqueta = privado.motivo_de_cierre(sucursal, ahora::date);
    if etiqueta is not null then
      return;
    end if;
    abierta = hora >= abre and (pasa_de_medianoche or hora <= cierra);
  end if;
  etiqueta = 'Horario: ' || abre || '–' || cierra;
  if abierta and en_linea and privado.sin_conexion(sucursal) then
    abierta = false;
    etiqueta = 'Por ahora no estamos recibiendo pedidos en línea';
  end if;
end $$;

create policy publico_lee on public.promotion_items for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.promotions p where p.id = promotion_id));

-- What the restaurant's site may promise in its name: each of it is there. Orders are brought to a delivery zone alone, and the
-- site takes any only where it has been told to, and while the restaurant is not suspended.
create or replace function privado.lo_que_ofrece(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'recoger', coalesce(jsonb_agg(v.slug) filter (where v.pickup_enabled), '[]'),
    'domicilio', coalesce(jsonb_agg(v.slug) filter (where v.delivery_enabled and v.con_zona), '[]'),
    'tarjeta', exists (select from public.company_integrations i
      where i.company_id = empresa and i.provider = 'stripe' and i.enabled),
    -- What stands on the page of promotions.
    'promociones', exists (select from public.promotions m where m.company_id = empresa and m.is_active)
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

create or replace function public.onboarding_estado() returns jsonb language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object('company_id', id, 'nombre', name, 'slug', slug, 'contact', contact, 'estado', status,
    'es_admin', privado.tiene_rol('admin'), 'completado', onboarding_completed_at is not null,
    'onboarding', onboarding)
  from public.companies
  where id = privado.empresa()
$$;

-- The branches at work, and on which terms each takes orders from the site.
create or replace function public.sucursales_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(v) - 'display_order' order by v.display_order, v.id), '[]') from (
    select b.id, b.display_order, b.name, b.timezone, to_jsonb(s) as ajustes
    from public.branches b left join lateral (
      select a.branch_id, a.web_enabled, a.delivery_fee, a.delivery_min_order, a.envio_gratis, a.web_open_time,
        a.web_close_time, a.web_schedule_days,
        -- Without a zone no address is delivered to, and the site must not promise it for nothing.
        a.delivery_enabled and b.delivery_zone -> 2 is not null as delivery_enabled
      from public.business_settings a where a.branch_id = b.id
    ) s on true
    where b.company_id = p_company and b.is_active
  ) v
$$;

-- The menu with all that stands around it, read with the visitor's own rights: on a slow line each further question would
-- keep a hungry person waiting. What of it can be ordered where is for the client to say.
create or replace function public.carta_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'categorias', (
      select coalesce(jsonb_agg(to_jsonb(v) order by v.display_order, v.id), '[]') from (
        select c.id, c.name, c.icon, c.display_order from public.categories c where c.company_id = p_company
      ) v),
    'platillos', (
      select coalesce(jsonb_agg(to_jsonb(v) order by v.name, v.id), '[]') from (
        select p.id, p.slug, p.name, p.description, p.price, p.price_before, p.image_url, p.category_id, p.is_featured,
          p.etiqueta, p.no_disponible_en,
          exists (select from public.product_armado a where a.product_id = p.id) as se_arma,
          (select coalesce(jsonb_agg(jsonb_build_object('id', r.id, 'name', r.name, 'price', r.price)
              order by r.sort_order, r.id), '[]')
            from public.product_proteins r where r.product_id = p.id and r.is_active) as proteins
        from public.products p
        where p.company_id = p_company and p.available and p.internal_only is not true
      ) v),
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
        where m.company_id = p_company and m.is_active
      ) v),
    -- For pages that were open before an update: they would take every promotion for one that gives a dish away.
    'promociones', '[]'::jsonb,
    'banners', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'sort_order' order by v.sort_order, v.id), '[]') from (
        select b.id, b.sort_order, b.image_url, b.title, b.link_url
        from public.menu_banners b where b.company_id = p_company and b.is_active
      ) v))
$$;

grant select on public.promotion_items to anon;
grant select, insert, update, delete on public.promotion_items to authenticated;

-- <<<
