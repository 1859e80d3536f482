-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.se_lee_como;

-- What a device sold under a name that the menu does not have, or in a promotion that consists of other dishes, is compared
-- with the dish's own price, by its key and by what the kitchen read. Called a promotion, ten roasts would cost as much as two
-- drinks, by nobody's PIN. `sueltos`: so is every promotion.
create or replace function privado.a_precio_propio(empresa uuid, lineas privado.linea[], sueltos boolean default false)
returns privado.linea[] language sql stable set search_path = ''
as $$
  with promociones as (
    select l.promo_id, l.promo_grupo, privado.promocion_completa(l.promo_id, array_agg(l.product_id order by l.ordinality)) as completa
    from unnest(lineas) with ordinality l where l.promo_id is not null group by 1, 2
  ),
  -- The kitchen reads a name as this dish's alone, or with what follows in brackets. Thousands of them are read once for all lines.
  carta as materialized (
    select p.id, p.price, privado.para_buscar(p.name) || ' (' as leido from public.products p where p.company_id = empresa
  )
  select array_agg(row(l.id, l.product_id, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad, l.notas, l.nombre, l.precio,
    case when l.en_menu and l.promo_id is null or o.completa and not sueltos and (l.en_menu
        -- The promotion or the dish was called so until the till lost its network.
        or not exists (select from carta p where p.id <> l.product_id and starts_with(n.leido, p.leido))) then l.precio_menu
      -- The first dish of a promotion carries the price of all.
      else greatest(case when l.promo_id is null then l.precio_menu end, (
        select max(coalesce(q.price, p.price)) from carta p
        left join public.product_proteins q on q.product_id = p.id
          and (q.id = l.protein_id or starts_with(n.leido, p.leido || privado.para_buscar(q.name) || ') ('))
        where p.id = l.product_id or starts_with(n.leido, p.leido))) end,
    l.en_menu, l.armado)::privado.linea order by l.ordinality)
  from unnest(lineas) with ordinality l left join promociones o using (promo_id, promo_grupo)
  cross join lateral (select privado.para_buscar(l.nombre) || ' (' as leido offset 0) n
$$;

-- <<<
