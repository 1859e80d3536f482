-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The menu as devices keep it to sell without network, in menu order. It is one answer because a thousand tills ask for it at the same
-- moment when a line is back. In plpgsql its plans are kept.
create or replace function public.menu_para_vender() returns json language plpgsql stable set search_path = ''
as $$
begin
  return json_build_object(
    'categorias', (select coalesce(json_agg(c order by c.display_order, c.id), '[]') from public.categories c),
    'productos', (select coalesce(json_agg(p order by p.name, p.id), '[]') from public.products p where p.available),
    'proteinas', (
      select coalesce(json_agg(json_build_object('id', q.id, 'product_id', q.product_id, 'name', q.name, 'price', q.price)
        order by q.sort_order, q.id), '[]') from public.product_proteins q where q.is_active),
    'armados', (select coalesce(json_agg(distinct a.product_id), '[]') from public.product_armado a),
    'promociones', (
      select coalesce(json_agg(json_build_object('id', m.id, 'name', m.name, 'price', m.price, 'promotion_type', m.promotion_type,
        'is_active', m.is_active)), '[]') from public.promotions m where m.is_active));
end $$;

grant execute on function public.menu_para_vender to authenticated;

-- <<<
