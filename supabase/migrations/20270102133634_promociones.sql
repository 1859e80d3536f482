-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether anybody can get a promotion at some time, and guests may be told of it: a new one has no dishes that take part yet.
create or replace function privado.se_anuncia(promocion public.promotions) returns boolean language sql stable set search_path = ''
as $$
  select promocion.is_active and privado.lleva_platillos(promocion.id, promocion.promotion_type)
    and (not exists (select from public.promotion_items s where s.promotion_id = promocion.id and s.must_be_participant)
      or exists (select from public.product_promotions x where x.promotion_id = promocion.id))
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
    'promociones', exists (select from public.promotions m where m.company_id = empresa and privado.se_anuncia(m))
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
        where m.company_id = p_company and privado.se_anuncia(m)
      ) v),
    -- For pages that were open before an update: they would take every promotion for one that gives a dish away.
    'promociones', '[]'::jsonb,
    'banners', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'sort_order' order by v.sort_order, v.id), '[]') from (
        select b.id, b.sort_order, b.image_url, b.title, b.link_url
        from public.menu_banners b where b.company_id = p_company and b.is_active
      ) v))
$$;

grant execute on function privado.se_anuncia to anon, authenticated;

-- <<<
