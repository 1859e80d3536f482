-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- When a customer made a purchase that is paid by now: whoever paid on the site did so when he ordered, however late the till
-- closes his order.
create or replace function privado.comprado_en(o public.orders) returns timestamptz language sql immutable set search_path = ''
as $$ select case when o.paid_online then o.created_at else o.paid_at end $$;

-- Locks a member's balance for a movement, writes off what had expired before these orders, and gives what is left.
create or replace function privado.club_abrir_saldo(socio uuid, pedidos uuid[]) returns numeric language plpgsql
set search_path = ''
as $$
declare
  saldo numeric;
  vencido_at timestamptz;
begin
  perform from public.club_miembros m where m.customer_id = socio for no key update;
  -- Without what a card payment that is under way will use.
  saldo = (select coalesce(sum(v.monto), 0) from public.club_movimientos v where v.customer_id = socio)
    - (select coalesce(sum(w.saldo), 0) from public.pagos_web w
      where w.customer_id = socio and w.pagado_at is null and w.vence_at > now());
  vencido_at = case when saldo > 0 then privado.club_vence_at(socio, pedidos) end;
  if privado.club_vencio(vencido_at, least(now(),
    (select min(privado.comprado_en(o)) from public.orders o where o.id = any (pedidos))))
  then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, created_at)
    select m.company_id, socio, 'vence', -saldo, vencido_at from public.club_miembros m where m.customer_id = socio;
    return 0;
  end if;
  -- What was credited in cents before the currency was known to have none: nobody could pay the rest of an account with it.
  return trunc(saldo, privado.decimales((select m.company_id from public.club_miembros m where m.customer_id = socio)));
end $$;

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
    where platillos >= compra.bono_compra_min
      -- Accounts cost nothing: each number has one welcome.
      and not exists (select from public.customers k
        join public.customers x on x.company_id = k.company_id and x.id <> k.id and k.phone <> ''
          and privado.numero_buscado(x.phone) = privado.numero_buscado(k.phone)
        join public.club_movimientos v on v.customer_id = x.id and v.tipo = 'bono'
        where k.id = compra.socio)
      -- One that went with a deleted sale was taken back: the sale may be charged anew.
      and not exists (select from public.club_movimientos v where v.customer_id = compra.socio and v.tipo = 'bono'
        and (v.order_id is not null or not exists (select from public.club_movimientos r
          where r.customer_id = v.customer_id and r.tipo = 'reverso' and r.monto < 0 and r.order_id is null
            and r.created_at > v.created_at)))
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
