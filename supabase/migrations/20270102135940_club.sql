-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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
  -- Midnight comes to the branches of one restaurant at different times, and ends no dinner.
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
  return privado.club_ficha(empresa, cliente.id, coalesce(privado.jornada(caja), privado.hoy(empresa)))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', p_customer is null and not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato and k.user_id is not null
          and not k.telefono_verificado),
      'en_caja', privado.en_caja_con_su_numero(cliente), 'con_cuenta', cliente.user_id is not null,
      'nombre', cliente.name,
      'bono_bienvenida', (select c.bono_bienvenida from public.club_config c where c.company_id = empresa
        and privado.club_da_bono(empresa, cliente.id, coalesce(cliente.phone, dato))),
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

-- Whether somebody still has his welcome before him.
create or replace function privado.club_da_bono(empresa uuid, socio uuid, telefono text) returns boolean language sql stable
set search_path = ''
as $$
  -- Accounts cost nothing: each number has one welcome.
  select not exists (select from public.customers x join public.club_movimientos v on v.customer_id = x.id and v.tipo = 'bono'
      where x.company_id = empresa and x.id is distinct from socio and telefono <> ''
        and privado.numero_buscado(x.phone) = privado.numero_buscado(telefono))
    -- One that went with a deleted sale was taken back: the sale may be charged anew.
    and not exists (select from public.club_movimientos v where v.customer_id = socio and v.tipo = 'bono'
      and (v.order_id is not null or not exists (select from public.club_movimientos r
        where r.customer_id = v.customer_id and r.tipo = 'reverso' and r.monto < 0 and r.order_id is null
          and r.created_at > v.created_at)))
$$;

-- Credits what a charged purchase earns a member whose name is on it, once, and gives that amount. What counts is what
-- was paid for dishes; a purchase with a promotion or a discount earns nothing but the welcome. Each order keeps its part,
-- as with the balance that it took.
create or replace function privado.club_abonar(pedidos uuid[]) returns numeric language plpgsql set search_path = ''
as $$
declare
  compra record;
  ganado numeric;
begin
  select m.customer_id as socio, m.company_id as empresa, o.id as pedido, c.bono_bienvenida, c.bono_compra_min,
    privado.jornada(o.branch_id, privado.comprado_en(o)) as dia, privado.comprado_en(o) as pagada
  into compra
  from public.orders o
  join public.club_miembros m on m.customer_id = o.customer_id
  join public.club_config c on c.company_id = m.company_id and c.activo
  where o.id = any (pedidos) and o.status = 'pagado'
  order by o.created_at, o.id limit 1;
  if not found then
    return 0;
  end if;

  -- A till without network tells only now of a purchase that had renewed what was written off meanwhile.
  perform from public.club_miembros m where m.customer_id = compra.socio for no key update;
  delete from public.club_movimientos v
  where v.customer_id = compra.socio and v.tipo = 'vence' and not privado.club_vencio(v.created_at, compra.pagada);
  perform privado.club_abrir_saldo(compra.socio, pedidos);
  ganado = (select sum(v.monto) from public.club_movimientos v
    where v.customer_id = compra.socio and v.order_id = any (pedidos) and v.tipo in ('gana', 'bono'));
  if ganado is not null then
    return ganado;
  end if;

  with pagado as (
    select sum(p.monto) as platillos, array_agg(o.id order by o.id) as ids, array_agg(p.monto order by o.id) as partes,
      bool_or(o.discount_amount > o.club_usado) or exists (select from public.order_items i
        where i.order_id = any (pedidos) and i.promo_id is not null) as rebajada
    from public.orders o cross join lateral (select o.total - o.delivery_fee - o.discount_amount as monto) p
    where o.id = any (pedidos)
  ), abonos as (
    select 'gana' as tipo, r.pedido, r.monto
    from pagado cross join privado.decimales(compra.empresa) decimales cross join unnest(ids, privado.repartir(privado.redondear_centavos(
      platillos * privado.club_porcentaje(compra.socio, compra.dia, pedidos) / 100, decimales), partes, decimales))
      r (pedido, monto)
    where not rebajada
    union all
    select 'bono', compra.pedido, compra.bono_bienvenida from pagado
    where platillos >= compra.bono_compra_min and privado.club_da_bono(compra.empresa, compra.socio,
      (select k.phone from public.customers k where k.id = compra.socio))
  ), escritos as (
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    select compra.empresa, compra.socio, a.tipo, a.monto, a.pedido from abonos a where a.monto > 0
    returning monto
  )
  select coalesce(sum(monto), 0) into ganado from escritos;
  if ganado > 0 then
    perform privado.vigilar_compras(compra.socio, compra.pedido);
  end if;
  return ganado;
end $$;

-- <<<
