-- What the buyer chose for a tray or combo, one dish for each unit.
alter table public.order_items add column armado uuid[] check (cardinality(armado) <= 500);
alter type privado.linea add attribute armado uuid[];

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What these orders are made of, by the recipes of their dishes and of what was chosen for a tray. They name what ends up in
-- the dish; more than that is used up, by the waste of each ingredient.
create or replace function privado.recetas_de_pedidos(pedidos uuid[]) returns table (order_id uuid, pedido_en timestamptz,
  ingredient_id uuid, cantidad numeric) language sql stable set search_path = ''
as $$
  select i.order_id, i.created_at, r.ingredient_id, i.quantity * r.quantity
  from public.order_items i cross join unnest(i.product_id || i.armado) p (id)
  join public.product_recipes r on r.product_id = p.id
  where i.order_id = any (pedidos)
$$;

-- Takes what was sold from the stock.
create or replace function privado.descontar_recetas(pedidos uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  gasto record;
begin
  perform privado.apartar_preparados((select o.branch_id from public.orders o where o.id = pedidos[1]), array(
    select r.ingredient_id from privado.recetas_de_pedidos(pedidos) r));
  for gasto in
    select o.branch_id, o.id, o.order_number, g.id as insumo, min(r.pedido_en) as pedido_en,
      sum(r.cantidad / g.yield_factor) as cantidad
    from privado.recetas_de_pedidos(pedidos) r
    join public.orders o on o.id = r.order_id
    join public.ingredients g on g.id = r.ingredient_id
    where not privado.contado_desde(o.branch_id, g.id, r.pedido_en)
    -- What a prepared one is made of may have been counted between two rounds.
    group by o.id, g.id, case when g.type <> 'base' then r.pedido_en end
    order by g.id, o.id
  loop
    perform privado.gastar(gasto.branch_id, gasto.insumo, gasto.cantidad, 'venta', 'Pedido #' || gasto.order_number,
      gasto.id, gasto.pedido_en);
  end loop;
end $$;

-- The dishes that somebody chose for a tray or combo, one entry for each unit: the stock is short of those, whatever the
-- notes call them. What its rules do not ask for is left out, or a till could write goods off by it.
create or replace function privado.elegidos(armado uuid, eleccion jsonb) returns uuid[] language sql stable set search_path = ''
as $$
  select array_agg(e.id order by e.n) from (
    select p.id, e.n, r.cantidad, row_number() over (partition by r.category_id order by e.n) as lugar
    from jsonb_array_elements(case jsonb_typeof(eleccion) when 'array' then eleccion end) with ordinality e (uno, n)
    join public.products p on p.id::text = e.uno ->> 'product_id'
    join public.product_armado r on r.product_id = armado and r.category_id = p.category_id
  ) e
  where e.lugar <= e.cantidad
$$;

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
        when q.id is not null then ' (' || q.name || ')'
        else '' end as nombre_menu,
      case
        when o.promotion_type = 'discount_cheapest' then case when r.barata then 0 else r.price end
        when o.id is not null then case when r.primera then o.price else 0 end
        else coalesce(q.price, r.price) end as precio_menu,
      r.producto is not null and coalesce(q.is_active, r.protein_id is null)
        and (r.promo_grupo is null or o.id is not null) as en_menu
    from (
      select r.*, p.id as producto, p.name as platillo, p.price,
        -- Counted by promotion too: two promotions under one group would cost what the cheaper one costs.
        row_number() over (partition by promo_id, promo_grupo order by n) = 1 as primera,
        row_number() over (partition by promo_id, promo_grupo order by p.price, n) = 1 as barata
      from rows from (jsonb_to_recordset(renglones) as (id uuid, product_id uuid, quantity numeric, notes text,
        protein_id uuid, promo_id uuid, promo_grupo text, precio_cliente numeric, nombre text, armado jsonb))
        with ordinality
        r (id, product_id, quantity, notes, protein_id, promo_id, promo_grupo, precio_cliente, nombre, armado, n)
      left join public.products p on p.id = r.product_id and p.company_id = empresa
      -- Left out before the group is priced: a line of no pieces would carry the price of a promotion away.
      where r.quantity > 0
    ) r
    left join public.product_proteins q on q.id = r.protein_id and q.product_id = r.producto
    left join public.promotions o on o.id = r.promo_id and o.company_id = empresa and r.promo_grupo is not null
  ) v
$$;

create or replace function privado.escribir_ronda(pedido uuid, ronda uuid, lineas privado.linea[], cuando timestamptz)
returns void language sql set search_path = ''
as $$
  insert into public.order_items (id, order_id, branch_id, batch_id, product_id, product_name, protein_id, promo_id,
    promo_grupo, quantity, unit_price, menu_price, subtotal, notes, armado, created_at, recibido_en)
  select l.id, o.id, o.branch_id, ronda, l.product_id, l.nombre, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad,
    l.precio, nullif(l.precio_menu, l.precio), l.precio * l.cantidad, l.notas, l.armado, cuando, case when cuando < now() then now() end
  from public.orders o cross join unnest(lineas) l where o.id = pedido
$$;

-- <<<
