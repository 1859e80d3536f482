-- What a restaurant's site asks for its visitors.

-- The branches at work, and on which terms each takes orders from the site.
create function public.sucursales_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(v) - 'display_order' order by v.display_order, v.id), '[]') from (
    select b.id, b.slug, b.display_order, b.name, b.timezone, to_jsonb(s) as ajustes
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
grant execute on function public.sucursales_del_sitio to anon, authenticated;

-- The dishes that the site sells, by name; with `p_cual` the one that an address names so, by its id or its readable name.
create function public.platillos_del_sitio(p_company uuid, p_cual text default null) returns jsonb
language sql stable set search_path = ''
as $$
  select coalesce(jsonb_agg(to_jsonb(v) order by v.name, v.id), '[]') from (
    select p.id, p.slug, p.name, p.description, p.price, p.price_before, p.image_url, p.category_id, p.is_featured,
      p.etiqueta, p.no_disponible_en,
      exists (select from public.product_armado a where a.product_id = p.id) as se_arma,
      (select coalesce(jsonb_agg(jsonb_build_object('id', r.id, 'name', r.name, 'price', r.price)
          order by r.sort_order, r.id), '[]')
        from public.product_proteins r where r.product_id = p.id and r.is_active) as proteins
    from public.products p
    where p.company_id = p_company and p.available and p.internal_only is not true
      and (p_cual is null or p.slug = p_cual or p.id::text = lower(p_cual))
  ) v
$$;
grant execute on function public.platillos_del_sitio to anon, authenticated;

-- The menu with all that stands around it, read with the visitor's own rights: on a slow line each further question would
-- keep a hungry person waiting. What of it can be ordered where is for the client to say.
create function public.carta_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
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
    'banners', (
      select coalesce(jsonb_agg(to_jsonb(v) - 'sort_order' order by v.sort_order, v.id), '[]') from (
        select b.id, b.sort_order, b.image_url, b.title, b.link_url
        from public.menu_banners b where b.company_id = p_company and b.is_active
      ) v))
$$;
grant execute on function public.carta_del_sitio to anon, authenticated;

-- Notes under which name the restaurant's notices reach the caller's phone. A phone that changes hands goes to whoever has
-- signed in on it last: only it knows its name.
create function public.registrar_dispositivo(
  p_token text, p_platform text, p_company uuid, p_customer uuid, p_branch uuid
) returns void language plpgsql security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
begin
  perform privado.exigir_sesion();
  if yo is null then
    raise exception 'Inicia sesión para continuar';
  end if;
  if p_company is distinct from privado.empresa_publica() or length(p_token) not between 1 and 4096 then
    raise exception 'No se pudo registrar el teléfono';
  end if;
  insert into public.device_tokens as d (token, platform, company_id, user_id, customer_id, branch_id)
  values (
    p_token, case when p_platform = 'ios' then 'ios' else 'android' end, p_company, yo,
    (select c.id from public.customers c where c.id = p_customer and c.company_id = p_company and c.user_id = yo),
    (select b.id from public.branches b where b.id = p_branch and b.company_id = p_company))
  on conflict (token) do update set platform = excluded.platform, company_id = excluded.company_id,
    user_id = excluded.user_id, customer_id = excluded.customer_id, branch_id = excluded.branch_id, enabled = true;
  -- Nobody has more phones than these, and each notice goes to all of them.
  delete from public.device_tokens d where d.token in (
    select e.token from public.device_tokens e where e.user_id = yo and e.token <> p_token
    order by e.created_at desc, e.token offset 9);
end $$;
grant execute on function public.registrar_dispositivo to authenticated;
