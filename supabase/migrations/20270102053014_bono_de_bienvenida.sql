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

-- Names and prices what is ordered, and refuses what the branch does not make today. As long as no branch is chosen, the
-- menu alone decides.
create or replace function privado.preciar_de_fuera(empresa uuid, sucursal uuid, renglones jsonb) returns privado.linea[]
language plpgsql set search_path = ''
as $$
declare
  lineas privado.linea[];
  pedidos jsonb;
  problema text;
  lugar bigint;
begin
  -- Anybody may ask, and promotions are worked out piece by piece.
  if jsonb_array_length(renglones) > 100
    -- Less than none of one dish would make room for any number of another.
    or 1000 < (select sum(greatest((r ->> 'quantity')::numeric, 0)) from jsonb_array_elements(renglones) r)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  select
    -- Nobody names a promotion from outside: as a part of one, a dish could be had for nothing.
    jsonb_agg(r - '{id,promo_id,promo_grupo}'::text[]
      || jsonb_build_object('notes', nullif(concat_ws(' · ', a.texto, nullif(r ->> 'notes', '')), ''))
      order by n),
    min('Elige lo que lleva ' || p.name) filter (where a.texto is null)
  into pedidos, problema
  from jsonb_array_elements(renglones) with ordinality e (r, n)
  left join public.products p on p.id = (r ->> 'product_id')::uuid and p.company_id = empresa
    and exists (select from public.product_armado x where x.product_id = p.id)
  cross join privado.texto_armado(p.id, nullif(r -> 'armado', 'null')) a (texto);
  if problema is not null then
    raise exception '%', problema;
  end if;
  lineas = privado.preciar(empresa, pedidos, false);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  select v.problema, l.ordinality - 1 into problema, lugar
  from unnest(lineas) with ordinality l
  left join public.products p on p.id = l.product_id
  left join public.product_proteins q on q.id = l.protein_id
  cross join lateral (select case
    when not l.en_menu or not p.available or p.internal_only or not q.is_active
      then coalesce(l.nombre, 'Algo del pedido') || ' ya no está en el menú: quítalo y vuelve a elegirlo'
    when sucursal = any (p.no_disponible_en) then p.name || ' se agotó en esta sucursal: quítalo del pedido'
    when q.id is null and exists (select from public.product_proteins x where x.product_id = p.id and x.is_active)
      then 'Elige la proteína de ' || p.name
    end as problema) v
  where v.problema is not null order by l.ordinality limit 1;
  if found then
    -- A dish that was deleted has no name here. Whoever asks knows by the line's place what he had called it.
    raise exception '%', problema using hint = 'renglon_sin_venta', detail = lugar::text;
  end if;
  return lineas;
end $$;

-- <<<
