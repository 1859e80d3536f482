-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Where an order is made, for whoever waits for it.
create or replace function privado.donde_se_hace(o public.orders) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address),
    'timezone', privado.zona(b.company_id, b.id))
  from public.branches b where b.id = o.branch_id
$$;

-- One of the customer's own orders, with who brings it. Another one's does not exist.
create or replace function public.cliente_pedido(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.customer_id = cliente.id and privado.es_de_su_cuenta(o, cliente);
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  return jsonb_build_object('order', privado.pedido_para_cliente(pedido) || jsonb_build_object(
    'por_pagar', privado.por_pagar(pedido), 'branch', privado.donde_se_hace(pedido)), 'delivery', (
    select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
    from public.delivery_assignments a where a.order_id = pedido.id));
end $$;

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce((
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'por_pagar', privado.por_pagar(o),
    'devuelto', privado.devuelto_de(o.id), 'por_confirmar', privado.por_confirmar(o),
    'branch', privado.donde_se_hace(o),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
  ), privado.pedido_eliminado(p_company, p_token))
$$;

-- <<<
