-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The branches at work, and on which terms each takes orders from the site.
create or replace function public.sucursales_del_sitio(p_company uuid) returns jsonb language sql stable set search_path = ''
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

-- <<<
