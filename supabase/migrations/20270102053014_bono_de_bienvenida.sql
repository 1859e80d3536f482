-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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
    (o.paid_at at time zone coalesce(b.timezone, e.timezone))::date as dia
  into compra
  from public.orders o
  join public.club_miembros m on m.customer_id = o.customer_id
  join public.club_config c on c.company_id = m.company_id and c.activo
  join public.branches b on b.id = o.branch_id
  join public.companies e on e.id = o.company_id
  where o.id = any (pedidos) and o.status = 'pagado'
  order by o.created_at, o.id limit 1;
  if not found then
    return 0;
  end if;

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
    from pagado cross join unnest(ids, privado.repartir(privado.redondear_centavos(
      platillos * privado.club_porcentaje(compra.socio, compra.dia, pedidos) / 100), partes)) r (pedido, monto)
    where not rebajada
    union all
    select 'bono', compra.pedido, compra.bono_bienvenida from pagado
    where platillos >= compra.bono_compra_min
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
  return ganado;
end $$;

-- <<<
