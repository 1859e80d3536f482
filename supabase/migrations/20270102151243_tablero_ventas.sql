-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Who bought in a period, what discounts were given for, and who could not be served. A customer is new who had not
-- bought anywhere in the restaurant before the period began. `clientes_antes` bought in as many days before it.
create or replace function public.clientela_periodo(p_branches uuid[], p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa);
  -- The restaurant's own period, for what belongs to no branch.
  abre timestamptz := p_desde::timestamp at time zone zona;
  cierra timestamptz := (p_hasta + 1)::timestamp at time zone zona;
  figuras jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  perform privado.exigir(s.id, 'admin', 'co_admin') from unnest(p_branches) s (id);
  with pedidos as materialized (
    select o.customer_id, o.source, o.discount_reason as motivo, o.discount_amount as descuento,
      o.total - o.discount_amount as venta, p.abre
    from privado.periodo(p_branches, p_desde, p_hasta) p
    join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
    where o.status = 'pagado'
  ),
  clientes as (select o.customer_id, min(o.abre) as abre from pedidos o where o.customer_id is not null group by 1)
  select jsonb_build_object(
    'clientes', (select count(*) from clientes),
    'nuevos', (select count(*) from clientes c where not exists (
      select from public.orders a
      where a.customer_id = c.customer_id and a.created_at < c.abre and a.status = 'pagado')),
    'identificados', count(o.customer_id),
    'pedidos_caja', count(*) filter (where o.source is distinct from 'web'),
    'identificados_caja', count(o.customer_id) filter (where o.source is distinct from 'web'),
    'descuentos', (
      select coalesce(jsonb_agg(d), '[]') from (
        select o.motivo, sum(o.venta) as venta, array_agg(o.descuento order by o.descuento desc) as montos
        from pedidos o where o.motivo <> '' and o.descuento > 0 group by o.motivo order by 2 desc, 1) d),
    -- Promotions of the menu, which stand in the lines. Each counts once in an order, and gave what the menu asks today for its
    -- dishes beyond what they cost.
    'promociones', (
      select coalesce(jsonb_agg(d), '[]') from (
        select l.nombre, count(*) as pedidos, sum(l.descuento) as descuento, sum(l.venta) as venta
        from (
          select m.name as nombre, o.total - o.discount_amount as venta,
            greatest(sum(coalesce(q.price, t.price, i.unit_price) * i.quantity - i.subtotal), 0) as descuento
          from privado.periodo(p_branches, p_desde, p_hasta) p
          -- Rounds may be ordered after the period's last midnight.
          join public.order_items i on i.branch_id = p.branch_id and i.promo_id is not null and i.created_at >= p.abre
            and i.created_at < p.cierra + interval '1 day'
          join public.orders o on o.id = i.order_id and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
          join public.promotions m on m.id = i.promo_id
          left join public.products t on t.id = i.product_id
          left join public.product_proteins q on q.id = i.protein_id
          where o.discount_reason is distinct from m.name
          group by m.id, o.id
        ) l group by l.nombre order by 4 desc, 1) d))
  into figuras from pedidos o;
  return figuras || jsonb_build_object(
    'clientes_antes', (
      select count(distinct o.customer_id)
      from privado.periodo(p_branches, p_desde - (p_hasta - p_desde + 1), p_desde - 1) p
      join public.orders o on o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra
      where o.status = 'pagado'),
    'sin_cobertura', (
      select count(*) from public.coverage_misses f
      where f.company_id = empresa and f.created_at >= abre and f.created_at < cierra)) || (
    select jsonb_build_object('calificaciones', count(*), 'calificacion', avg(f.rating))
    from public.order_feedback f join public.orders o on o.id = f.order_id
    where f.company_id = empresa and f.responded_at >= abre and f.responded_at < cierra and f.rating is not null
      and o.branch_id = any (p_branches));
end $$;

-- Names and prices what a client asks for. A device without network has sold at its own prices, and those stay.
create or replace function privado.preciar(empresa uuid, renglones jsonb, sin_internet boolean) returns privado.linea[]
language sql set search_path = ''
as $$
  select array_agg(row(coalesce(id, gen_random_uuid()), producto, protein_id, promocion, promo_grupo,
    case when promo_grupo is null then greatest(1, round(quantity)) else 1 end, privado.recortar(notes),
    case when sin_internet then coalesce(privado.recortar(nombre), nombre_menu, 'Producto') else nombre_menu end,
    case when sin_internet then greatest(0, coalesce(precio_cliente, precio_menu, 0)) else precio_menu end,
    coalesce(precio_menu, precio_cliente),
    -- The kitchen cooks what a line is called: a water by the name of a roast would be a roast for the price of a water.
    en_menu and (not sin_internet or coalesce(nombre = nombre_menu, true)),
    case when armado is not null then privado.elegidos(producto, armado) end)::privado.linea order by n)
  from (
    select r.*, o.id as promocion,
      r.platillo || case
        when o.promotion_type = 'discount_cheapest' and r.barata then ' (GRATIS - ' || o.name || ')'
        when o.id is not null then ' (' || o.name || ')'
        when r.proteina is not null then ' (' || r.proteina || ')'
        else '' end as nombre_menu,
      case
        when o.promotion_type = 'discount_cheapest' then case when r.barata then 0 else r.price end
        when o.id is not null then case when r.primera then o.price else 0 end
        else r.price end as precio_menu,
      r.producto is not null and coalesce(r.se_sirve, r.protein_id is null)
        and (r.promo_grupo is null or o.id is not null) as en_menu
    from (
      select r.*, p.id as producto, p.name as platillo, coalesce(q.price, p.price) as price, q.name as proteina,
        q.is_active as se_sirve,
        -- Counted by promotion too: two promotions under one group would cost what the cheaper one costs.
        row_number() over (partition by promo_id, promo_grupo order by n) = 1 as primera,
        row_number() over (partition by promo_id, promo_grupo order by coalesce(q.price, p.price), n) = 1 as barata
      from rows from (jsonb_to_recordset(renglones) as (id uuid, product_id uuid, quantity numeric, notes text,
        protein_id uuid, promo_id uuid, promo_grupo text, precio_cliente numeric, nombre text, armado jsonb))
        with ordinality
        r (id, product_id, quantity, notes, protein_id, promo_id, promo_grupo, precio_cliente, nombre, armado, n)
      left join public.products p on p.id = r.product_id and p.company_id = empresa
      left join public.product_proteins q on q.id = r.protein_id and q.product_id = p.id
      -- Left out before the group is priced: a line of no pieces would carry the price of a promotion away.
      where r.quantity > 0
    ) r
    left join public.promotions o on o.id = r.promo_id and o.company_id = empresa and r.promo_grupo is not null
  ) v
$$;

-- <<<
