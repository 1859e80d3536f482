-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Takes back a purchase that was written down wrong. Its cost would stay in the average: in what the next branches pay, and in every
-- recipe. What has left the warehouse took its cost along, so all of it has to be there; what was counted since stays as it was
-- counted.
create or replace function public.bodega_eliminar_compra(p_bodega uuid, p_compra uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  compra public.bodega_compras;
  renglon record;
  hay public.bodega_stock;
  llevados uuid[] := '{}';
begin
  perform privado.exigir_bodega(p_bodega);
  select * into compra from public.bodega_compras c where c.id = p_compra and c.bodega_id = p_bodega;
  for renglon in
    select i.ingredient_id as insumo, sum(i.cantidad) as cantidad, sum(i.cantidad * i.costo_unitario) as costo, (
      select o.costo_unitario from public.bodega_compra_items o join public.bodega_compras c on c.id = o.compra_id
      where o.ingredient_id = i.ingredient_id and c.bodega_id = p_bodega and c.id <> compra.id and o.costo_unitario > 0
      order by c.created_at desc limit 1) as otro
    from public.bodega_compra_items i where i.compra_id = compra.id group by i.ingredient_id order by i.ingredient_id
  loop
    select * into hay from public.bodega_stock s where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    if not exists (select from public.bodega_movimientos m where m.bodega_id = p_bodega
      and m.ingredient_id = renglon.insumo and m.tipo = 'ajuste' and m.created_at > compra.created_at)
    then
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    update public.bodega_stock s set costo_promedio = coalesce(
      case when s.cantidad between 0.0001 and hay.cantidad - renglon.cantidad and hay.cantidad * hay.costo_promedio > renglon.costo
        then (hay.cantidad * hay.costo_promedio - renglon.costo) / s.cantidad end, renglon.otro, s.costo_promedio)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;

grant execute on function public.bodega_eliminar_compra to authenticated;

-- <<<
