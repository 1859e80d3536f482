-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What the restaurant's site may promise in its name: each of it is there. Orders are brought to a delivery zone alone.
create or replace function privado.lo_que_ofrece(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'domicilio', (
      select coalesce(jsonb_agg(b.slug), '[]') from privado.sucursales_web(empresa) b
      join privado.business_settings a on a.branch_id = b.id
      where a.delivery_enabled and (select count(*) from privado.esquinas(b.delivery_zone)) >= 3),
    'tarjeta', exists (select from public.company_integrations i
      where i.company_id = empresa and i.provider = 'stripe' and i.enabled),
    -- What stands on the page of promotions.
    'promociones', exists (select from public.promotions m where m.company_id = empresa and m.is_active)
      or exists (select from public.categories c join public.products p on p.category_id = c.id
        where c.company_id = empresa and c.name = 'Combos' and p.available and p.internal_only is not true),
    'club', exists (select from public.club_config k where k.company_id = empresa and k.activo),
    'sucursales', exists (select from public.branches b
      where b.company_id = empresa and b.is_active and b.pagina is not null))
$$;

-- <<<
