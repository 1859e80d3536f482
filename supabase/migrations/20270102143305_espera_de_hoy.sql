-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What a branch that closes leaves behind: open drawers and accounts, guests who have ordered from outside and would wait for
-- nothing, people who work nowhere else, and whether the site has no other branch that takes orders.
create or replace function public.lo_que_deja_sucursal(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  abiertos record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select count(*) filter (where not espera and not paid_online) as cuentas,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and paid_online), '[]') as pagados,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and not paid_online), '[]') as por_pagar
  into abiertos from (
    select o.id, o.created_at, o.paid_online, jsonb_build_object('id', o.id, 'numero', o.order_number, 'nombre', o.customer_name,
        'telefono', o.customer_phone, 'total', o.total - o.discount_amount) as pedido,
      -- Whom a driver is on the way to gets his dinner, and that of last week has been eaten, though the till never closed it.
      (o.paid_online or o.source = 'web' or o.is_call_center) and o.created_at > now() - interval '1 day'
        and not privado.ya_salio(o.id) as espera
    from public.orders o where o.branch_id = p_branch and o.status in ('pendiente', 'preparando', 'preparado')) p;
  return jsonb_build_object(
    'cajas', (select count(*) from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open'),
    'cuentas', abiertos.cuentas, 'pagados', abiertos.pagados, 'por_pagar', abiertos.por_pagar,
    'sin_sucursal', (select count(*) from public.user_branches u join public.user_roles r using (user_id)
      where u.branch_id = p_branch and r.company_id = privado.empresa() and r.role not in ('admin', 'co_admin', 'inversionista', 'call_center')
        and privado.puede_entrar(u.user_id) and not exists (select from public.user_branches o join public.branches b on b.id = o.branch_id
          where o.user_id = u.user_id and b.id <> p_branch and b.is_active)),
    'sitio_sin_pedidos', exists (select from privado.business_settings a where a.branch_id = p_branch and a.web_enabled)
      and not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
        where b.company_id = privado.empresa() and b.id <> p_branch and b.is_active and a.web_enabled));
end $$;

-- <<<
