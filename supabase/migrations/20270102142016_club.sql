-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Puts a customer's name on orders that the caller has just charged: the one whom the till has found (p_customer), or by phone,
-- new ones included. An order that has a customer keeps him. Null for p_acepta leaves open whether they want promotions. p_clave
-- is the key of the charge: one that waited without network names its customer when it arrives, and its till may be closed by then.
create or replace function public.caja_ligar_cliente(p_order_ids uuid[], p_phone text, p_name text default null,
  p_acepta boolean default null, p_club boolean default false, p_customer uuid default null, p_clave text default null)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  sin_nombre constant text := 'Cliente';
  empresa uuid := privado.empresa();
  celular text := privado.telefono_nacional(empresa, p_phone);
  -- What was charged together earns together: named one by one, each order would earn again what the charge already did.
  pedidos uuid[] := array(
    select id from unnest(p_order_ids) id
    union
    select o.id from public.orders n
    join public.orders o on o.cash_session_id = n.cash_session_id and o.paid_at = n.paid_at
    where n.id = any (p_order_ids) and n.company_id = empresa);
  cobro_at timestamptz := (select o.created_at from privado.operaciones o where o.company_id = empresa
    and o.clave = p_clave || '/' || md5(array(select distinct id from unnest(p_order_ids) id order by id)::text));
  -- Who ordered with this number has said his name: the till does not ask again.
  nombre text := coalesce(nullif(btrim(p_name), ''), (select nullif(btrim(o.customer_name), '') from public.orders o
    where o.id = any (p_order_ids) and o.company_id = empresa and privado.numero_buscado(o.customer_phone) = celular limit 1), sin_nombre);
  cliente uuid := (select k.id from public.customers k where k.id = p_customer and k.company_id = empresa);
  es_nuevo boolean;
  inscrito boolean := false;
  ganado numeric;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if cliente is null and not privado.es_telefono(empresa, celular) then
    -- One who was joined with his other record meanwhile is found by the number.
    if p_customer is not null then
      perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
    end if;
    raise exception 'El celular debe tener % dígitos', privado.largo_telefono(empresa);
  end if;
  perform from public.orders o where o.id = any (pedidos) and o.company_id = empresa order by o.id for no key update;
  if exists (
    select from unnest(pedidos) pedido
    where not exists (select from public.orders o join public.cash_register_sessions s on s.id = o.cash_session_id
      where o.id = pedido and o.status = 'pagado' and s.user_id = auth.uid()
        and (s.status = 'open' or cobro_at is not null)))
  then
    raise exception 'Esa venta no se cobró en tu caja';
  end if;

  perform privado.apartar_telefono(empresa, celular);
  cliente = coalesce(cliente, (
    select o.customer_id from public.orders o join public.customers k on k.id = o.customer_id
    where o.id = any (pedidos) and privado.numero_buscado(k.phone) = celular order by o.created_at, o.id limit 1),
    privado.cliente_de_telefono(empresa, celular));
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, source, acepta_promos)
    values (empresa, nombre, celular, 'caja', p_acepta) returning id into cliente;
  else
    update public.customers k
    set acepta_promos = coalesce(p_acepta, k.acepta_promos),
      name = case when k.name = sin_nombre then nombre else k.name end
    where k.id = cliente;
  end if;
  if exists (select from public.club_movimientos v where v.order_id = any (pedidos) and v.customer_id <> cliente) then
    raise exception 'Esa venta ya cuenta en el Club para otro cliente';
  end if;
  -- The till asks for the number while it charges. Later on, anonymous sales could become somebody's own balance.
  perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'customer_id', cliente),
    format('Puso a nombre de %s (%s) la venta %s, que ya estaba cobrada', (select k.name from public.customers k where k.id = cliente),
      coalesce(nullif(celular, ''), 'con su tarjeta'), o.order_number))
  from public.orders o
  where o.id = any (pedidos) and coalesce(cobro_at, o.paid_at) < now() - interval '10 minutes' and o.customer_id is null;
  -- Whoever shows the card of an account has this purchase there, whatever number it was made with.
  update public.orders o set customer_id = cliente, de_su_cuenta = k.user_id is not null
  from public.customers k where o.id = any (pedidos) and coalesce(o.customer_id, cliente) = cliente and k.id = cliente;
  if not exists (select from public.orders o where o.id = any (pedidos) and o.customer_id = cliente) then
    raise exception 'Esa venta ya es de otro cliente';
  end if;

  if p_club and exists (select from public.club_config c where c.company_id = empresa and c.activo) then
    inscrito = privado.club_agregar(cliente, 'caja');
  end if;
  ganado = privado.club_abonar(pedidos);
  return jsonb_build_object('club_ganado', ganado, 'club_saldo', privado.club_abrir_saldo(cliente, pedidos),
    'club_inscrito', inscrito, 'nuevo', es_nuevo,
    'visitas', (select count(*) from public.orders o where o.customer_id = cliente and o.status = 'pagado'));
end $$;

-- <<<
