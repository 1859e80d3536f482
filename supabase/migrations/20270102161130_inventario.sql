-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Stock, minimums, recipes and transfers are in the ingredient's unit. Another one would turn 20,000 g into 20,000 kg.
-- It runs after the write, when the policies have spoken.
create or replace function privado.rechazar_otra_unidad() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.branch_stock s
      where s.ingredient_id = new.id and (s.current_stock <> 0 or s.min_stock_alert <> 0))
    or exists (select from public.bodega_stock s where s.ingredient_id = new.id and (s.cantidad <> 0 or s.minimo <> 0))
    or exists (select from public.product_recipes r where r.ingredient_id = new.id)
    or exists (select from privado.preparaciones p where p.insumo = new.id)
    or exists (select from public.traspaso_items i join public.traspasos t on t.id = i.traspaso_id
      where i.ingredient_id = new.id and t.estado not in ('recibido', 'cancelado'))
  then
    raise exception '"%" ya tiene existencias, mínimos o recetas en %. Para contar en % da de alta otro.',
      new.name, old.unit, new.unit;
  end if;
  -- The next receipt enters as much as the last one did: 5 kg would be 5,000.
  update public.expense_items i set stock_quantity = nullif(privado.convertir(i.stock_quantity, old.unit, new.unit), 0)
  where i.ingredient_id = new.id and i.status = 'aplicado';
  return null;
end $$;

-- Takes back a purchase that was written down wrong. Its cost would stay in the average: in what the next branches pay, and in every
-- recipe. What was counted since stays as it was counted.
create or replace function public.bodega_eliminar_compra(p_bodega uuid, p_compra uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  compra public.bodega_compras;
  renglon record;
  hay public.bodega_stock;
  despues text[];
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
    despues = array(select m.tipo from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) is distinct from ('compra', 'Compra #' || compra.folio));
    if 'ajuste' <> all (despues) then
      if hay.cantidad < renglon.cantidad then
        raise exception 'De % ya salió una parte: registra primero la entrada correcta y luego elimina esta',
          (select g.name from public.ingredients g where g.id = renglon.insumo);
      end if;
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    -- The average is again what it was before, or what the last other purchase cost: what has left since took some of this cost along,
    -- and where the average is this very cost, none was known before.
    update public.bodega_stock s set costo_promedio = coalesce(
      case when despues = '{}' and s.cantidad > 0 and hay.costo_promedio <> round(renglon.costo / renglon.cantidad, 8)
        then greatest((hay.cantidad * hay.costo_promedio - renglon.costo) / s.cantidad, 0) end, renglon.otro, 0)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;

-- What arrived enters the branch's stock. What did not returns nowhere: it stays as a difference.
-- Its cost is what the branch has spent, also when the stock is counted again: ten times what was sent is another unit, and a
-- tenth of it has to be said twice. `p_corrige` is the administration's: a count puts the stock right, but not what the branch has
-- spent.
create or replace function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_revisado boolean default false,
  p_corrige boolean default false) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
  anotados integer;
  raro text;
  antes jsonb;
begin
  perform privado.exigir((select t.branch_id from public.traspasos t where t.id = p_traspaso),
    'admin', 'co_admin', 'encargado');
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if p_corrige then
    perform privado.exigir(envio.branch_id, 'admin', 'co_admin');
  end if;
  if envio.estado = 'cancelado' then
    raise exception 'Bodega canceló este envío: no entró nada al inventario';
  end if;
  if envio.estado = 'recibido' and p_corrige is not true then
    -- Whoever lost the answer sends the same again, which is no error.
    if exists (
      select from public.traspaso_items i
      left join jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric) on l.item_id = i.id
      where i.traspaso_id = p_traspaso and round(l.cantidad_recibida, 4) is distinct from i.cantidad_recibida)
    then
      raise exception 'Este envío ya se recibió con otras cantidades';
    end if;
  else
    antes = (select jsonb_object_agg(i.id, coalesce(i.cantidad_recibida, 0)) from public.traspaso_items i
      where i.traspaso_id = p_traspaso);
    update public.traspaso_items i set cantidad_recibida = privado.cantidad(l.cantidad_recibida, 0)
    from jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric)
    where i.id = l.item_id and i.traspaso_id = p_traspaso;
    get diagnostics anotados = row_count;
    if anotados <> jsonb_array_length(p_items)
      or exists (select from public.traspaso_items i where i.traspaso_id = p_traspaso and i.cantidad_recibida is null)
    then
      raise exception 'Anota cuánto llegó de cada insumo del envío';
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida >= 10 * i.cantidad_enviada
      and i.cantidad_recibida <> (antes ->> i.id::text)::numeric order by i.id limit 1;
    if found then
      raise exception 'Revisa la unidad: de % se envió mucho menos. Si llegó tanto, %.', raro,
        case envio.estado when 'recibido' then 'registra lo que falta en otro envío'
          else 'pide a bodega que cancele el envío y lo haga de nuevo' end;
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida > 0 and i.cantidad_recibida * 10 <= i.cantidad_enviada
      and i.cantidad_recibida <> (antes ->> i.id::text)::numeric order by i.id limit 1;
    if found and p_revisado is not true then
      raise exception 'Revisa la unidad: de % se envió mucho más', raro;
    end if;
    update public.traspasos
    set estado = 'recibido', recibido_at = coalesce(envio.recibido_at, now()),
      notas_recepcion = coalesce(nullif(btrim(p_notas), ''), envio.notas_recepcion)
    where id = p_traspaso;
    for renglon in
      select i.ingredient_id as insumo, i.cantidad_recibida - (antes ->> i.id::text)::numeric as cambio
      from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
    loop
      if renglon.cambio <> 0
        and (envio.recibido_at is null or not privado.contado_desde(envio.branch_id, renglon.insumo, envio.recibido_at))
      then
        perform privado.mover_existencia(envio.branch_id, renglon.insumo, renglon.cambio,
          case when renglon.cambio > 0 then 'entrada' else 'salida' end,
          concat('Envío #', envio.folio, ' de bodega', case when envio.recibido_at is not null then ', corregido' end));
      end if;
    end loop;
  end if;
  return jsonb_build_object('renglones_con_diferencia', (
    select count(*) from public.traspaso_items i
    where i.traspaso_id = p_traspaso and abs(i.cantidad_recibida - i.cantidad_enviada) > 0.0001));
end $$;

-- <<<
