-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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
      then 'Elige la proteína de ' || p.name || ': quítalo y vuelve a elegirlo'
    end as problema) v
  where v.problema is not null order by l.ordinality limit 1;
  if found then
    -- A dish that was deleted has no name here. Whoever asks knows by the line's place what he had called it.
    raise exception '%', problema using hint = 'renglon_sin_venta', detail = lugar::text;
  end if;
  return lineas;
end $$;

-- What an order costs. Of promotion and coupon the one counts that takes more off. Loyalty balance is a way to pay, and
-- comes off later.
create or replace function privado.cuenta_de_fuera(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  cupon jsonb default null) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('branch_id', sucursal, 'subtotal', subtotal, 'descuento', quita,
      'motivo_descuento', case when con_cupon then 'Cupón ' || (cupon ->> 'codigo') else p.nombre end,
      'porcentaje', case when con_cupon then cupon -> 'porcentaje' end,
      'envio', envio, 'total_a_pagar', subtotal - quita + envio, 'minimo', minimo,
      'falta_para_minimo', greatest(minimo - subtotal, 0))
    || case when cupon is null then '{}' else jsonb_build_object('cupon', jsonb_strip_nulls(jsonb_build_object('aplicado', con_cupon,
      'bienvenida', case when con_cupon and cupon -> 'es_bienvenida' = 'true' then true end,
      'mensaje', coalesce(cupon ->> 'mensaje', case
        when con_cupon then format('Cupón aplicado: %s %% de descuento', trim_scale((cupon ->> 'porcentaje')::numeric))
        else format('Con "%s" ahorras más que con el cupón', p.nombre) end)))) end
  from (select sum(l.precio * l.cantidad) as subtotal from unnest(lineas) l) s
  cross join privado.mejor_promocion(empresa, sucursal, canal, lineas) p
  cross join lateral (
    select case when cupon is not null then privado.redondear_centavos(
      subtotal::float8 * (cupon ->> 'porcentaje')::float8 / 100, privado.decimales(empresa)) end as rebaja) c
  cross join lateral (
    select coalesce(rebaja > coalesce(p.descuento, -1), false) as con_cupon,
      coalesce(greatest(rebaja, p.descuento), 0) as quita) d
  cross join lateral (
    select coalesce(max(a.delivery_fee), 0) as envio, coalesce(max(a.delivery_min_order), 0) as minimo
    from privado.business_settings a where a.branch_id = sucursal and canal = 'delivery'
  ) a
$$;

-- <<<
