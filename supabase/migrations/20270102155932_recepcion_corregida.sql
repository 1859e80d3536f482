-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.traspaso_recibir;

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
    where i.traspaso_id = p_traspaso and i.cantidad_recibida >= 10 * i.cantidad_enviada order by i.id limit 1;
    if found then
      raise exception 'Revisa la unidad: de % se envió mucho menos. Si llegó tanto, pide a bodega que cancele el envío y lo haga de nuevo.', raro;
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida > 0 and i.cantidad_recibida * 10 <= i.cantidad_enviada
    order by i.id limit 1;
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

grant execute on function public.traspaso_recibir to authenticated;

-- <<<
