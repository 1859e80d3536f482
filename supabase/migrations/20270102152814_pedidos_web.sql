-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Takes back a customer's own order that nobody has begun to cook. What was paid by card goes back: the session is told.
create or replace function public.cliente_cancelar(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
  se_marca boolean;
begin
  select * into pedido from public.orders o where o.id = p_order and o.customer_id = cliente.id for no key update;
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  -- A guest who is still eating could take his dinner back, and whoever signs up with a neighbour's number the neighbour's.
  if pedido.source <> 'web' or not privado.es_de_su_cuenta(pedido, cliente) then
    raise exception 'Este pedido lo tomó la sucursal. Llama para cancelarlo.';
  end if;
  -- A kitchen that works from paper marks nothing, and nobody marks a beer: what is on its way has been cooked all the same, and
  -- what is on paper there for some minutes is on the fire.
  se_marca = exists (select from public.kitchen_completed_batches k
      where k.branch_id = pedido.branch_id and k.completed_at > now() - interval '1 day')
    and exists (select from public.order_items i where i.order_id = pedido.id and privado.se_prepara(i.product_id, i.branch_id));
  if pedido.status not in ('pendiente', 'cancelado') or pedido.status = 'pendiente' and (exists (
    select from public.delivery_assignments a where a.order_id = pedido.id and a.status in ('en_route', 'delivered'))
    or not se_marca and exists (select from privado.en_papel(pedido.id) p (desde) where p.desde < now() - interval '5 minutes'))
  then
    raise exception 'Tu pedido ya se está preparando. Llama a la sucursal.';
  -- He may have eaten it: tills close what was paid before when they find the time, and his money or balance would go back by
  -- itself. A cashier who had ordered for his guests would keep what they paid him. Cooks forget to mark one, too.
  elsif pedido.status = 'pendiente' and not privado.por_confirmar(pedido)
    and coalesce(pedido.promised_at, pedido.created_at + interval '30 minutes')
      < now() - (case when se_marca then interval '3 hours' else interval '0' end)
  then
    raise exception 'Este pedido ya no se cancela aquí. Llama a la sucursal.';
  elsif pedido.status = 'pendiente' then
    -- Cooks may be making it all the same, by a paper or from what they have read on a screen.
    if not se_marca and (pedido.created_at < now() - interval '5 minutes' or exists (select from privado.en_papel(pedido.id))) then
      perform privado.anotar_sin_venta(pedido.branch_id, 'anulado',
        (select sum(i.quantity) from public.order_items i where i.order_id = pedido.id), pedido.total - pedido.delivery_fee,
        'Lo canceló en línea el cliente: ' || cliente.name, pedido.id);
    end if;
    perform privado.cancelar(pedido.id, 'Lo canceló el cliente en línea');
  end if;
  return jsonb_build_object('devuelto', privado.devuelto_de(pedido.id), 'sesiones', array(
    select distinct d.sesion_pago from privado.devoluciones d where d.order_id = pedido.id and d.pendiente));
end $$;

-- <<<
