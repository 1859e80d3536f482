-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.caja_ligar_cliente;

create or replace function public.club_estado(p_company uuid, p_customer uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  return privado.club_ficha(privado.empresa(), p_customer, privado.hoy(privado.empresa()))
    || jsonb_build_object('en_caja', (select privado.en_caja_con_su_numero(k) from public.customers k where k.id = p_customer));
end $$;

-- Finds a customer by mobile number or by the code on the card. Whose an order is already, its account tells (p_customer): the
-- number may be another one's, too.
create or replace function public.club_buscar(p_dato text, p_customer uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  -- Of a number that says its country nothing is dropped.
  dato text := case when p_dato ~ '^\s*\+' then privado.telefono_nacional(empresa, p_dato)
    else regexp_replace(upper(p_dato), '[^A-Z0-9]', '', 'g') end;
  es_tarjeta boolean := p_customer is null and dato ~ '^(CL|QX)[0-9]{8}$';
  -- Midnight comes to the branches of one restaurant at different times.
  caja uuid := (select s.branch_id from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.status = 'open' order by s.opened_at desc limit 1);
  cliente public.customers;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if p_customer is not null then
    perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  elsif not es_tarjeta and (dato !~ '^\+?[0-9]+$' or not privado.es_telefono(empresa, dato)) then
    raise exception 'Escribe un celular a % dígitos o el código de la tarjeta', privado.largo_telefono(empresa);
  end if;
  select * into cliente from public.customers k
  where k.company_id = empresa and k.id = case when p_customer is not null then p_customer when es_tarjeta
    then (select m.customer_id from public.club_miembros m
      where m.company_id = empresa and m.codigo = left(dato, 2) || '-' || substr(dato, 3, 4) || '-' || right(dato, 4))
    else privado.cliente_de_telefono(empresa, dato) end;
  return privado.club_ficha(empresa, cliente.id, privado.hoy(empresa, caja))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', p_customer is null and not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato and k.user_id is not null
          and not k.telefono_verificado),
      'en_caja', privado.en_caja_con_su_numero(cliente), 'con_cuenta', cliente.user_id is not null,
      'nombre', cliente.name,
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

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
  nombre text := coalesce(nullif(btrim(p_name), ''), sin_nombre);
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

grant execute on function public.caja_ligar_cliente to authenticated;

-- <<<
