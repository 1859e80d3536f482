create index on public.conflictos_sync ((payload ->> 'public_token')) where user_id is null;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What a guest's link shows of an order that was deleted: his money is on its way, and he must not wait for his meal.
create or replace function privado.pedido_eliminado(empresa uuid, token text) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('order_number', c.payload -> 'order_number', 'status', 'cancelado',
    'order_type', w.solicitud -> 'pedido' -> 'order_type', 'customer_name', w.solicitud -> 'pedido' -> 'customer_name',
    'total', 0, 'paid_online', true, 'items', '[]'::jsonb,
    'devuelto', (select sum(d.monto) from privado.devoluciones d where d.sesion_pago = w.sesion_pago))
  from public.conflictos_sync c join public.pagos_web w on w.sesion_pago = c.payload ->> 'sesion_pago'
  where c.payload ->> 'public_token' = token and c.user_id is null and w.order_id is null
    and w.company_id = coalesce(empresa, w.company_id)
  limit 1
$$;

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce((
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'branch', jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address)),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o join public.branches b on b.id = o.branch_id
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
  ), privado.pedido_eliminado(p_company, p_token))
$$;

-- Gives back to the card what was paid for an order above what it costs now.
create or replace function privado.devolver_lo_que_sobra(pedido uuid, cuesta numeric, tipo text, motivo text) returns void
language sql set search_path = ''
as $$
  select privado.avisar_de_pago(o.branch_id, tipo, w.sesion_pago, jsonb_build_object('order_id', o.id, 'monto', s.sobra,
      'order_number', o.order_number, 'public_token', o.public_token),
    format('%s del pedido %s, pagado en línea: %s regresan solos a la tarjeta. Si este aviso sigue aquí en una hora, devuélvelos tú',
      motivo, o.order_number, privado.con_moneda(o.company_id, s.sobra)), gen_random_uuid())
  from public.orders o join public.pagos_web w on w.order_id = o.id
  cross join lateral (
    select w.monto - cuesta - coalesce(sum(d.monto), 0) as sobra
    from privado.devoluciones d where d.sesion_pago = w.sesion_pago) s
  where o.id = pedido and w.pagado_at is not null and s.sobra > 0
$$;

-- <<<
