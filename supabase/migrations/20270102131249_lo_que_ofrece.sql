-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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

-- <<<
