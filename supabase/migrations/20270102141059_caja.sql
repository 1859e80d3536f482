-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Keeps a refused operation for the branch's managers, once. One that is refused again has a new reason and goes on being
-- about the same money.
create or replace function public.registrar_conflicto_sync(p_op_id uuid, p_tipo text, p_payload jsonb, p_error text, p_branch uuid)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  conflicto uuid;
  largo integer := length(p_payload::text) + least(length(p_error), 2000);
begin
  -- From any post and branch: whoever was moved while his till had no network is the only one who knows of that cash.
  if not exists (select from public.branches b join public.user_roles r using (company_id)
    where b.id = p_branch and b.company_id = privado.empresa() and r.user_id = auth.uid())
  then
    raise exception 'No tienes permiso para esto en esta sucursal';
  end if;
  -- Managers load all of these at once, and among them what tells of fraud. An order of a hundred lines takes 40 KB, and
  -- 2000 notes are more than a till leaves that was offline all day.
  if largo > 100000
    or not privado.contar_intento('avisos ' || auth.uid(), 2000000, interval '1 day', greatest(largo, 1000))
  then
    raise exception 'Son demasiados avisos para hoy: dile al encargado lo que pasó';
  end if;
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (p_branch, p_op_id,
    -- These types mark the backend's own notes: a device's would pass for one, and the next would not be written.
    case when p_tipo in ('precio', 'corte', 'club', 'aviso') or p_tipo like 'pago\_%' then 'otro' else left(p_tipo, 200) end,
    p_payload, left(p_error, 2000), auth.uid())
  -- Managers read the keys of those notes, of which some are about them.
  on conflict (branch_id, op_id) do update set error = excluded.error,
    -- A colleague's word becomes the person's own.
    user_id = case when conflictos_sync.payload ->> 'capturo' = excluded.user_id::text then excluded.user_id
      else conflictos_sync.user_id end,
    -- Whoever has seen that it was late has not seen that it was refused in the end.
    resuelto_at = case when conflictos_sync.error = excluded.error then conflictos_sync.resuelto_at end,
    resuelto_por = case when conflictos_sync.error = excluded.error then conflictos_sync.resuelto_por end
  where conflictos_sync.tipo = excluded.tipo
  returning id into conflicto;
  -- A colleague's device may not know that his work has arrived: its answer got lost.
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Ya estaba arriba'
  where c.id = conflicto and c.resuelto_at is null and case
    when c.tipo = 'retiro' then exists (select from public.cash_withdrawals w where w.branch_id = p_branch and w.id::text = c.clave)
    when c.tipo = 'abrir_caja' then exists (
      select from public.cash_register_sessions s where s.branch_id = p_branch and s.id::text = c.clave)
    when c.tipo = 'cancelar_item' then exists (
      select from public.voided_order_items v where v.op_id = p_op_id and v.company_id = privado.empresa_de_sucursal(p_branch))
    else exists (select from privado.operaciones o where o.company_id = privado.empresa_de_sucursal(p_branch) and case
      when c.tipo = 'cobrar' then o.clave = c.clave || '/' || privado.huella_de_pedidos(c.payload)
        and o.respuesta -> 'cobrado' = c.payload -> 'monto'
      when c.tipo in ('crear_pedido', 'agregar_ronda') then o.clave = c.clave and o.respuesta ? 'order_id' end) end;
  return conflicto;
end $$;

-- <<<
