-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Which field of an order is wrong, and what belongs there: whoever connects a system reads it, and no customer does. Of an
-- order that is there already nothing is asked that may have changed since.
create or replace function privado.campo_equivocado(empresa uuid, datos jsonb, es_nuevo boolean) returns text
language sql stable set search_path = ''
as $$
  select case
    when (datos ->> 'order_type' in ('pickup', 'delivery')) is not true then 'order_type: "pickup" o "delivery"'
    when es_nuevo and datos ->> 'order_type' = 'pickup'
      and not exists (select from privado.sucursales_web(empresa) b where b.id::text = datos ->> 'branch')
      then 'branch: el id de una sucursal que recibe pedidos, como los da "query"'
    when datos ->> 'order_type' = 'delivery' and privado.recortar(datos ->> 'address') is null
      then 'address: la dirección de entrega'
    when datos ->> 'order_type' = 'delivery'
      and (datos ->> 'lat' ~ '^-?\d{1,3}(\.\d+)?$' and datos ->> 'lng' ~ '^-?\d{1,3}(\.\d+)?$') is not true
      then 'lat y lng: el lugar de la entrega, en grados'
    when (length(privado.recortar(datos #>> '{guest,name}')) >= 2) is not true then 'guest.name: el nombre de quien pide'
    when not privado.es_telefono(empresa, privado.telefono_nacional(empresa, datos #>> '{guest,phone}'))
      then format('guest.phone: un teléfono a %s dígitos, o con + y el código de su país', privado.largo_telefono(empresa))
    when datos ->> 'payment_method' not in ('efectivo', 'tarjeta', 'transferencia')
      then 'payment_method: "efectivo", "tarjeta" o "transferencia", o nada'
    when (jsonb_typeof(datos -> 'items') = 'array' and datos -> 'items' <> '[]') is not true
      then 'items: la lista de platillos'
    else (
      select case
        -- Other systems sell by weight too. Rounded or left out, the kitchen would cook something else than was ordered.
        when (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true
          then format('items[%s].quantity: un número entero, de 1 en adelante', n - 1)
        else format('items[%s].product_id: el id de un platillo del menú, como los da "query"', n - 1) end
      from jsonb_array_elements(case jsonb_typeof(datos -> 'items') when 'array' then datos -> 'items' end)
        with ordinality i (r, n)
      where (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true or es_nuevo and not exists (
        select from public.products p
        where p.company_id = empresa and p.id::text = r ->> 'product_id' and p.available and not p.internal_only)
      order by n limit 1) end
$$;

-- <<<
