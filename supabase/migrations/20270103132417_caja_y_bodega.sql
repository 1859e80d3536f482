-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Opens a cashier's session; a device may have been selling in it without network. Where there is one open already, the
-- refusal names it, and the device goes on under that one.
create or replace function public.abrir_caja(p_session_id uuid, p_branch uuid, p_fondo numeric, p_opened_at timestamptz)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  abierta uuid;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  for intento in 1..3 loop
    insert into public.cash_register_sessions (id, user_id, branch_id, opened_at, opening_balance)
    values (p_session_id, auth.uid(), p_branch, greatest(privado.hora_de_captura(p_opened_at),
      -- Not before his last one was counted, or until yesterday another one's, where he has none: today's cash would be a card's of a
      -- day whose slips were compared long ago.
      (select s.closed_at from public.cash_register_sessions s
        where s.branch_id = p_branch and s.closed_at > now() - interval '30 days'
          and (s.user_id = auth.uid() or s.closed_at < now() - interval '1 day')
        order by s.user_id = auth.uid() desc, s.closed_at desc limit 1)), p_fondo)
    on conflict do nothing;
    if found or exists (select from public.cash_register_sessions s
      where s.id = p_session_id and s.user_id = auth.uid() and s.branch_id = p_branch)
    then
      return p_session_id;
    end if;
    select s.id into abierta from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.branch_id = p_branch and s.status = 'open';
    if found then
      raise exception 'Ya tenías una caja abierta en esta sucursal' using hint = 'caja_abierta', detail = abierta;
    end if;
    -- The session that was in the way has just been closed, so the next try succeeds.
  end loop;
  raise exception 'No se pudo abrir la caja';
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
  habia numeric;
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
    habia = (select max(m.existencia_despues) from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) = ('compra', 'Compra #' || compra.folio)) - renglon.cantidad;
    if 'ajuste' <> all (despues) then
      if hay.cantidad < renglon.cantidad then
        raise exception 'De % ya salió una parte: registra primero la entrada correcta y luego elimina esta',
          (select g.name from public.ingredients g where g.id = renglon.insumo);
      end if;
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    -- The average is again what it was before: nothing that leaves changes it. Where more has come in since, it is what the last other
    -- purchase cost; and where the average is this very cost, none was known before.
    update public.bodega_stock s set costo_promedio = coalesce(
      case when not despues && array['compra', 'cancelacion'] and habia > 0
          and hay.costo_promedio <> round(renglon.costo / renglon.cantidad, 8)
        then greatest(((habia + renglon.cantidad) * hay.costo_promedio - renglon.costo) / habia, 0) end, renglon.otro, 0)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- The branches have paid that average since, or the one until the next purchase, and would give it back with what is cancelled.
    update public.traspaso_items i set costo_unitario = s.costo_promedio
    from public.bodega_stock s join public.traspasos t using (bodega_id)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo and t.enviado_at > compra.created_at
      and i.traspaso_id = t.id and i.ingredient_id = renglon.insumo and (i.costo_unitario = hay.costo_promedio or t.enviado_at < (
        select min(c.created_at) from public.bodega_compras c join public.bodega_compra_items o on o.compra_id = c.id
        where c.bodega_id = p_bodega and o.ingredient_id = renglon.insumo and c.created_at > compra.created_at));
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;

-- <<<
