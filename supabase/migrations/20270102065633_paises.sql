-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.descuento_libre;

drop function privado.redondear_centavos;

drop function privado.repartir;

drop function privado.descuento_tras_anular;

drop function privado.paises_de_alta;

-- What keeps a form from opening a restaurant whatever its mail addresses are, as `slug_disponible` says it; null for a
-- country that is not offered. Asked before the accounts: whoever could have a form refused for another reason would learn
-- which addresses have one, and leave no trace. An address that the same form has taken before is free for it.
create or replace function public.alta_revisar(p_slug text, p_nombre text, p_pais text, p_correos text[]) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  if privado.suena_a_plataforma(p_nombre) then
    raise exception 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.';
  end if;
  return case when exists (select from privado.paises() p where p.country = p_pais) then
    case when exists (select from public.companies c join public.profiles p on p.company_id = c.id
      join auth.users u on u.id = p.user_id and u.email_confirmed_at is null
      where c.slug = p_slug and lower(u.email) = any (p_correos)) then '{"available": true}'
    else public.slug_disponible(p_slug, p_nombre) end end;
end $$;

-- Opens the restaurant of an account that is yet to be confirmed, or of somebody who has ordered in other restaurants and has
-- shown his password, with all it needs to sell the same evening. Sent again, as when the answer got lost, it opens no second
-- one: the last form counts until the address is confirmed. Gives what `slug_disponible` says when the
-- address is gone, and null for a country that is not offered.
create or replace function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
  p_ciudad text, p_pais text) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  correo text;
  confirmada boolean;
  previa uuid;
  empresa uuid;
  sucursal uuid;
begin
  -- The same form may come twice at once, and the link in the mail be opened meanwhile.
  select u.email, u.email_confirmed_at is not null into correo, confirmada
  from auth.users u where u.id = p_usuario for update;
  select p.company_id into previa from public.profiles p where p.user_id = p_usuario;
  if confirmada and previa is not null then
    raise exception 'Con ese correo ya entras a un restaurante de Tavrix. Para abrir otro, usa otro correo.'
      using hint = 'email_works';
  end if;
  if privado.falta_en_subdominio(p_slug) in ('invalid', 'reserved') then
    return public.slug_disponible(p_slug, p_nombre);
  end if;

  begin
    insert into public.companies as c (id, slug, name, country, timezone, currency, locale, tax_rate, contact)
    select coalesce(previa, gen_random_uuid()), p_slug, p_nombre, p.country, p.zonas[1], p.currency, 'es-' || p.country,
      p.tax_rate,
      -- His own number stays in his profile: the site shows this one to everybody.
      jsonb_strip_nulls(jsonb_build_object('city', nullif(p_ciudad, '')))
    from privado.paises() p where p.country = p_pais
    on conflict (id) do update set slug = excluded.slug, name = excluded.name, country = excluded.country,
      timezone = excluded.timezone, currency = excluded.currency, locale = excluded.locale,
      tax_rate = excluded.tax_rate, contact = excluded.contact
    returning id into empresa;
  exception when unique_violation then
    -- Somebody else took it since the page asked, maybe at this very moment.
    return public.slug_disponible(p_slug, p_nombre);
  end;
  if empresa is null then
    return null;
  end if;

  if previa is null then
    -- Its place is asked for to deliver from there: whoever is to clock in there alone, the owner says later.
    insert into public.branches (company_id, name, slug, checar_donde_sea)
    values (empresa, 'Sucursal principal', 'principal', true)
    returning id into sucursal;
    -- The till asks for a table before it sends an order to the kitchen, and the kitchen's screen for a PIN. Dishes of no
    -- area in particular show in this one.
    insert into public.restaurant_tables (branch_id, table_number) select sucursal, n from generate_series(1, 8) n;
    insert into public.work_areas (branch_id, name, pin_code) values (sucursal, 'Cocina',
      lpad((('x' || encode(extensions.gen_random_bytes(4), 'hex'))::bit(32)::bigint % 10000)::text, 4, '0'));
    -- Nobody has said yet what bringing an order costs: the site must not announce that it is free.
    update privado.business_settings s set envio_gratis = false where s.branch_id = sucursal;
    -- Nor that it gives money back: the club waits for its owner, with amounts that mean something in his currency.
    update public.club_config c set activo = false, umbral_oro = privado.como_en_mexico(empresa, c.umbral_oro),
      minimo_uso = privado.como_en_mexico(empresa, c.minimo_uso),
      bono_bienvenida = privado.como_en_mexico(empresa, c.bono_bienvenida),
      bono_compra_min = privado.como_en_mexico(empresa, c.bono_compra_min)
    where c.company_id = empresa;
    insert into public.platform_audit (action, target, company_id, details, actor_email)
    values ('empresa.alta', p_slug, empresa, jsonb_build_object('pais', p_pais, 'acepta_terminos', true), correo);
  end if;
  perform public.equipo_guardar(empresa, p_usuario, p_dueno, p_telefono, 'admin', array[sucursal]);
  return jsonb_build_object('available', true);
end $$;

-- Where restaurants are opened, and what differs there. The client and the functions know the same from `paises.ts`, where it
-- is told what each column means.
create or replace function privado.paises() returns table (country text, currency text, decimales integer, redondo numeric,
  digitos integer, prefijo text, impuesto text, tax_rate numeric, id_fiscal text, dias_extra integer, propinas integer[],
  zonas text[]) language sql immutable set search_path = ''
as $$
  values ('MX', 'MXN', 2, 100, 10, '52', 'IVA', 0.16, 'RFC', 15, array[10, 15, 20], array['America/Mexico_City',
      'America/Tijuana', 'America/Hermosillo', 'America/Mazatlan', 'America/Chihuahua', 'America/Monterrey', 'America/Cancun']),
    ('CO', 'COP', 0, 20000, 10, '57', 'Impoconsumo', 0.08, 'NIT', 30, array[10], array['America/Bogota']),
    ('PE', 'PEN', 2, 20, 9, '51', 'IGV', 0.18, 'RUC', 60, array[10], array['America/Lima']),
    ('CL', 'CLP', 0, 5000, 9, '56', 'IVA', 0.19, 'RUT', 0, array[10],
      array['America/Santiago', 'America/Punta_Arenas', 'Pacific/Easter']),
    ('AR', 'ARS', 0, 7000, 10, '549', 'IVA', 0.21, 'CUIT', 30, array[10], array['America/Argentina/Buenos_Aires']),
    ('EC', 'USD', 2, 5, 9, '593', 'IVA', 0.15, 'RUC', 30, array[10], array['America/Guayaquil', 'Pacific/Galapagos']),
    ('GT', 'GTQ', 2, 40, 8, '502', 'IVA', 0.12, 'NIT', 60, array[10], array['America/Guatemala']),
    ('CR', 'CRC', 0, 2500, 8, '506', 'IVA', 0.13, 'Cédula jurídica', 30, array[]::integer[], array['America/Costa_Rica']),
    ('DO', 'DOP', 2, 350, 10, '1', 'ITBIS', 0.18, 'RNC', 30, array[10], array['America/Santo_Domingo']),
    ('ES', 'EUR', 2, 5, 9, '34', 'IVA', 0.1, 'NIF', 60, array[]::integer[], array['Europe/Madrid', 'Atlantic/Canary']),
    ('US', 'USD', 2, 5, 10, '1', 'Sales tax', 0, 'EIN', 0, array[15, 18, 20], array['America/Chicago', 'America/New_York',
      'America/Denver', 'America/Phoenix', 'America/Los_Angeles', 'America/Anchorage', 'Pacific/Honolulu'])
$$;

-- How many digits a mobile number has where the restaurant is. The client knows the same in `largoTelefono`.
create or replace function privado.largo_telefono(empresa uuid) returns integer language sql stable set search_path = ''
as $$
  select coalesce((select p.digitos from public.companies e join privado.paises() p using (country) where e.id = empresa), 10)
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
    from pagado cross join privado.decimales(compra.empresa) decimales cross join unnest(ids, privado.repartir(privado.redondear_centavos(
      platillos * privado.club_porcentaje(compra.socio, compra.dia, pedidos) / 100, decimales), partes, decimales))
      r (pedido, monto)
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

-- What may be taken off an amount on nobody's word but the cashier's: 20 %.
create or replace function privado.descuento_libre(importe numeric, decimales integer) returns numeric language sql immutable
set search_path = ''
as $$ select round(importe * 0.2, decimales) $$;

create or replace function privado.exigir_descuento(sucursal uuid, importe numeric, descuento numeric) returns void
language plpgsql set search_path = ''
as $$
begin
  if descuento > privado.descuento_libre(importe, (
    select privado.decimales(b.company_id) from public.branches b where b.id = sucursal)) then
    perform privado.exigir_encargado(sucursal, 'Un descuento mayor al 20 % lo');
  end if;
end $$;

-- How many decimals people pay with in the restaurant's currency.
create or replace function privado.decimales(empresa uuid) returns integer language sql stable security definer set search_path = ''
as $$
  select coalesce((select p.decimales from public.companies c join privado.paises() p using (currency)
    where c.id = empresa limit 1), 2)
$$;

-- An amount in the restaurant's currency that buys what this one buys in Mexico, for what has to begin with some amount.
create or replace function privado.como_en_mexico(empresa uuid, pesos numeric) returns numeric language sql stable security definer
set search_path = ''
as $$
  select pesos * coalesce((select p.redondo from public.companies c join privado.paises() p using (currency)
    where c.id = empresa limit 1), 100) / 100
$$;

-- An amount as people read it, in the restaurant's own currency.
create or replace function privado.con_moneda(empresa uuid, monto numeric) returns text language sql stable security definer
set search_path = ''
as $$
  select case c.currency when 'PEN' then 'S/' when 'GTQ' then 'Q' when 'CRC' then '₡' when 'EUR' then '€' else '$' end
    || case when c.locale ~ '^es-(AR|BO|CL|CO|CR|EC|ES|PY|UY|VE)$' then translate(escrito, ',.', '.,') else escrito end
  from public.companies c cross join to_char(monto,
    'FM999,999,990' || case privado.decimales(empresa) when 2 then '.00' else '' end) escrito
  where c.id = empresa
$$;

-- Rounds as the client does, so that both come to the same cent. What comes out of a percentage or a share is rounded to what
-- people pay with.
create or replace function privado.redondear_centavos(valor double precision, decimales integer default 2) returns numeric
language sql immutable set search_path = ''
as $$
  select (floor((valor + 2.220446049250313e-16) * power(10, decimales) + 0.5) / power(10, decimales))::numeric(12, 2)
$$;

-- Splits an amount in proportion to the weights. The shares sum to it exactly, and as long as it is not more than the
-- weights together, none is more than its weight. That holds for whole shares only among whole weights.
create or replace function privado.repartir(monto numeric, pesos numeric[], decimales integer default 2) returns numeric[]
language sql immutable set search_path = ''
as $$
  select array_agg(coalesce(round(monto * hasta / total, d) - round(monto * (hasta - peso) / total, d),
    case n when 1 then monto else 0 end) order by n)
  from (
    select peso, n, sum(peso) over (order by n) as hasta, nullif(sum(peso) over (), 0) as total,
      case when bool_and(peso = trunc(peso)) over () and monto = trunc(monto) then decimales else 2 end as d
    from unnest(pesos) with ordinality p (peso, n)
  ) p
$$;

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
    || case when cupon is null then '{}' else jsonb_build_object('cupon', jsonb_build_object('aplicado', con_cupon,
      'mensaje', coalesce(cupon ->> 'mensaje', case
        when con_cupon then format('Cupón aplicado: %s %% de descuento', trim_scale((cupon ->> 'porcentaje')::numeric))
        else format('Con "%s" ahorras más que con el cupón', p.nombre) end))) end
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

-- Creates an order, or adds a round to one that is open. With p_offline it stores what a device did without network.
-- Each connection plans these statements once, as those of cobrar_cuenta: planning them for the values of every sale takes
-- as long as the charge itself.
create or replace function public.crear_pedido_local(
  p_branch_id uuid, p_tipo text, p_items jsonb, p_clave text,
  p_table_id uuid default null, p_guests integer default null, p_notas text default null, p_cliente jsonb default null,
  -- The discount as chosen: a percentage, an amount, or 100 for a courtesy.
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_order_id uuid default null, p_envio numeric default null, p_nuevo_order_id uuid default null,
  p_batch_id uuid default null, p_creado_en timestamptz default null, p_folio_local text default null,
  p_device_id text default null, p_offline boolean default false
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  envio numeric := (select a.delivery_fee from privado.business_settings a where a.branch_id = p_branch_id);
  sin_internet boolean := coalesce(p_offline, false);
  largo integer := length(p_items::text);
  cuando timestamptz := case when sin_internet then privado.hora_de_captura(p_creado_en) else now() end;
  ronda uuid := coalesce(p_batch_id, gen_random_uuid());
  respuesta jsonb;
  pedido public.orders;
  lineas privado.linea[];
  suma numeric;
  suma_menu numeric;
  reparo text;
begin
  perform privado.exigir(p_branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  respuesta = privado.respuesta_anterior(empresa, p_clave);
  if respuesta is not null then
    -- The device has given its lines ids meanwhile, and may have queued voids under them. The id of a line that is there
    -- already stays its own: under another name, a manager's void of it would take a dish off somebody else's account.
    insert into privado.alias_de_lineas (id, order_item_id)
    select (r.renglon ->> 'id')::uuid, i.id
    from jsonb_array_elements(p_items) with ordinality r (renglon, n)
    join jsonb_array_elements_text(respuesta -> 'lineas') with ordinality l (id, n) using (n)
    join public.order_items i on i.id = l.id::uuid
    where r.renglon ->> 'id' <> l.id
      and not exists (select from public.order_items x where x.id = (r.renglon ->> 'id')::uuid)
    on conflict do nothing;
    return respuesta - 'lineas';
  end if;

  if p_order_id is not null then
    select * into pedido from public.orders o where o.id = p_order_id and o.branch_id = p_branch_id for no key update;
    case
      when not found then raise exception 'El pedido ya no existe';
      when pedido.status = 'cancelado' then
        raise exception 'El pedido está cancelado: abre uno nuevo' using hint = 'pedido_cerrado';
      when pedido.status = 'pagado' or pedido.paid_online then
        raise exception 'El pedido ya está pagado: abre uno nuevo' using hint = 'pedido_cerrado';
      else null;
    end case;
  else
    pedido.order_type = case p_tipo when 'mesa' then 'dine_in' when 'para_llevar' then 'pickup'
      when 'domicilio' then 'delivery' end;
    if pedido.order_type is null then
      raise exception 'No se reconoce el tipo de pedido';
    end if;
    if p_tipo = 'mesa' then
      pedido.table_id = (select t.id from public.restaurant_tables t
        where t.id = p_table_id and t.branch_id = p_branch_id);
      if pedido.table_id is null and p_table_id is not null and not sin_internet then
        raise exception 'Esa mesa ya no existe: elige otra';
      end if;
    end if;
  end if;

  -- While it is stored the branch's other orders wait for their numbers, and every screen loads all of it. What it takes
  -- from the stock has to fit there, or nobody could charge these dishes any more.
  if jsonb_array_length(p_items) > 1000
    or 10000 < (select sum(greatest(r.quantity, 0)) from jsonb_to_recordset(p_items) r (quantity numeric))
    -- Thirty orders with as much text as fits would be more than a till can read. Few have twenty lines, so few are counted.
    or largo > 5000
      and not privado.contar_intento('pedidos largos ' || auth.uid(), 5000000, interval '1 day', largo)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  lineas = privado.preciar(empresa, p_items, sin_internet);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  if not sin_internet then
    if exists (select from unnest(lineas) l where not l.en_menu) then
      raise exception 'Algo del pedido ya no está en el menú: quítalo y vuelve a elegirlo';
    end if;
    perform privado.revisar_promociones(p_branch_id, pedido.order_type, lineas);
  else
    reparo = privado.reparo_sin_internet(p_branch_id, pedido.order_type, lineas, cuando);
  end if;
  select sum(l.precio * l.cantidad), sum(l.precio_menu * l.cantidad) into suma, suma_menu from unnest(lineas) l;

  pedido.discount_amount = coalesce(pedido.discount_amount, 0);
  if p_order_id is null and p_descuento_tipo is not null then
    pedido.discount_amount = privado.redondear_centavos(case p_descuento_tipo when 'courtesy' then suma
      when 'percentage' then suma::float8 * least(greatest(p_descuento, 0), 100)::float8 / 100
      else least(greatest(p_descuento, 0), suma) end, privado.decimales(empresa));
  end if;
  -- Prices below the menu's are a discount too, whoever says that they were agreed without network.
  perform privado.exigir_descuento(p_branch_id, suma_menu,
    suma_menu - suma + case when p_order_id is null then pedido.discount_amount else 0 end);

  if p_order_id is not null then
    update public.orders o set total = o.total + suma, status = 'pendiente' where o.id = p_order_id
    returning * into pedido;
  else
    pedido.delivery_fee = case when p_tipo <> 'domicilio' then 0 else coalesce(
      case when sin_internet then greatest(p_envio, 0) end, envio, 0) end;
    if p_tipo = 'domicilio' and pedido.delivery_fee <> envio then
      reparo = coalesce(reparo, 'Se cobró sin internet un envío que no es el de la sucursal');
    end if;
    insert into public.orders (id, branch_id, order_number, created_at, order_type, is_takeaway, table_id, guests,
      notes, waiter_id, customer_id, customer_name, customer_phone, customer_address, total, delivery_fee,
      discount_amount, discount_reason)
    values (coalesce(p_nuevo_order_id, gen_random_uuid()), p_branch_id,
      coalesce(privado.recortar(p_folio_local, 200), privado.siguiente_folio(p_branch_id)), cuando, pedido.order_type,
      p_tipo <> 'mesa', pedido.table_id, case when p_guests between 1 and 40 then p_guests end,
      privado.recortar(p_notas), auth.uid(),
      -- The charge will credit the club's member. A waiter, who knows no customer but himself, would earn on every table.
      (select k.id from public.customers k
        where k.id = nullif(p_cliente ->> 'id', '')::uuid and k.company_id = empresa
          and privado.tiene_rol('admin', 'co_admin', 'cajero')),
      privado.recortar(p_cliente ->> 'nombre', 200), privado.recortar(p_cliente ->> 'telefono', 200),
      privado.recortar(p_cliente ->> 'direccion'),
      suma + pedido.delivery_fee, pedido.delivery_fee, pedido.discount_amount,
      case when pedido.discount_amount > 0
        then coalesce(privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500)), 'Descuento') end)
    returning * into pedido;
  end if;
  perform privado.escribir_ronda(pedido.id, ronda, lineas, cuando);
  perform privado.actualizar_mesas(array[pedido.table_id]);
  if reparo is not null then
    -- The note gets a key that the device does not know: it could keep another note under it, or write over this one.
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, gen_random_uuid(), 'precio',
      jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu', suma_menu), reparo, auth.uid());
  end if;

  respuesta = jsonb_build_object('order_id', pedido.id, 'total', pedido.total,
    'discount_amount', pedido.discount_amount, 'delivery_fee', pedido.delivery_fee);
  perform privado.guardar_respuesta(empresa, p_clave,
    respuesta || jsonb_build_object('lineas', array(select l.id from unnest(lineas) l)));
  return respuesta;
end $$;

-- Sets what is taken off an account's orders and what they are tipped. Without a reason their discounts stay as they
-- came, each with its own. Loyalty balance pays dishes and not their delivery; tells how much of it each order took, in
-- the order in which they were given.
create or replace function privado.rebajar_cuenta(pedidos uuid[], descuento numeric, motivo text, propina numeric, club numeric)
returns numeric[] language plpgsql set search_path = ''
as $$
declare
  decimales integer := privado.decimales((select o.company_id from public.orders o where o.id = pedidos[1]));
  totales numeric[] := array(
    select o.total - o.club_usado from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n);
  descuentos numeric[] := case when motivo is null
    then array(
      select o.discount_amount - o.club_usado
      from unnest(pedidos) with ordinality r (id, n) join public.orders o using (id) order by n)
    else privado.repartir(descuento, totales, decimales) end;
  platillos numeric[] := array(
    select greatest(o.total - o.delivery_fee - o.club_usado - r.descuento, 0)
    from unnest(pedidos, descuentos) with ordinality r (id, descuento, n) join public.orders o using (id) order by n);
begin
  if club > (select sum(p) from unnest(platillos) p) then
    raise exception 'El total de la cuenta cambió' using hint = 'cuenta_cambiada';
  end if;
  update public.orders o
  set discount_amount = r.descuento + o.club_usado + r.club, club_usado = o.club_usado + r.club, tips = r.propina,
    discount_reason = nullif(concat_ws(' + ',
      case when r.descuento > 0 then coalesce(motivo, privado.motivo_sin_saldo(o.discount_reason)) end,
      case when o.club_usado + r.club > 0 then 'Saldo de lealtad' end), '')
  from unnest(pedidos, descuentos, privado.repartir(club, platillos, decimales),
      privado.repartir(propina, totales, decimales))
    r (id, descuento, club, propina)
  where o.id = r.id;
  return privado.repartir(club, platillos, decimales);
end $$;

-- What a void leaves of a discount: no larger a share of the dishes that stay than it was of all, or than needs nobody's
-- word. Kept whole, a small discount on many dishes would be free food once most of them are taken off. The till reckons
-- the same while the void waits in its queue.
create or replace function privado.descuento_tras_anular(descuento numeric, platillos numeric, quedan numeric, decimales integer)
returns numeric language sql immutable set search_path = ''
as $$
  select least(descuento, greatest(privado.descuento_libre(quedan, decimales),
    privado.redondear_centavos(descuento::float8 * quedan::float8 / nullif(platillos, 0)::float8, decimales)))
$$;

-- Takes so many of a line out of its order. False: the PIN is wrong.
create or replace function privado.anular(linea uuid, escrito text, motivo text, cuantos integer, operacion uuid,
  hora timestamptz, sin_internet boolean) returns boolean language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
  renglon public.order_items;
  quitados integer;
  platillos numeric;
  quedan numeric;
  tope numeric;
begin
  perform privado.exigir_sesion();
  linea = coalesce((select a.order_item_id from privado.alias_de_lineas a where a.id = linea), linea);
  select o.* into pedido from public.orders o join public.order_items i on i.order_id = o.id
  where i.id = linea and o.branch_id = any (privado.sucursales());
  -- Asked only after the line was looked for: the same void may just have removed the line.
  if exists (select from public.voided_order_items v
    where v.op_id = operacion and v.company_id = privado.empresa()) then
    return true;
  end if;
  if pedido.id is null then
    raise exception 'El producto ya no está en la cuenta';
  end if;
  perform privado.exigir(pedido.branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if not privado.es_pin_de_cancelacion(pedido.branch_id, escrito) then
    return false;
  end if;

  select * into pedido from public.orders o where o.id = pedido.id for no key update;
  -- The same void may have been running until now.
  if exists (select from public.voided_order_items v where v.op_id = operacion) then
    return true;
  end if;
  select * into renglon from public.order_items i where i.id = linea;
  case
    when not found then raise exception 'El producto ya no está en la cuenta';
    when pedido.status = 'pagado' then raise exception 'La cuenta ya se cobró';
    when pedido.status = 'cancelado' then raise exception 'El pedido está cancelado';
    when coalesce(btrim(motivo), '') = '' then raise exception 'Escribe la razón de la eliminación';
    when not sin_internet and renglon.unit_price > 0 and exists (select from public.order_items i
        where i.order_id = pedido.id and i.promo_grupo = renglon.promo_grupo and i.unit_price = 0) then
      raise exception 'Elimina primero lo que la promoción da gratis';
    else null;
  end case;

  if not sin_internet then
    -- The till has checked the PIN before it asked for the reason. What that check allowed is this void.
    perform privado.gastar_permiso(pedido.branch_id);
  end if;
  quitados = least(greatest(cuantos, 1), renglon.quantity);
  insert into public.voided_order_items (order_id, product_name, quantity, unit_price, subtotal, void_reason, voided_at,
    op_id)
  values (pedido.id, renglon.product_name, quitados, renglon.unit_price, renglon.unit_price * quitados,
    privado.recortar(motivo), greatest(privado.hora_de_captura(hora), renglon.created_at), operacion);
  if quitados = renglon.quantity then
    delete from public.order_items i where i.id = linea;
  else
    update public.order_items i set quantity = i.quantity - quitados, subtotal = i.unit_price * (i.quantity - quitados)
    where i.id = linea;
  end if;
  -- Together they never exceed what is left of the dishes; loyalty balance that these no longer need goes back.
  platillos = greatest(pedido.total - pedido.delivery_fee, 0);
  pedido.total = greatest(pedido.total - renglon.unit_price * quitados, 0);
  quedan = greatest(pedido.total - pedido.delivery_fee, 0);
  tope = least(quedan, pedido.club_usado
    + privado.descuento_tras_anular(pedido.discount_amount - pedido.club_usado, platillos, quedan,
      privado.decimales(pedido.company_id)));
  update public.orders o set total = pedido.total, discount_amount = tope, club_usado = least(o.club_usado, tope)
  where o.id = pedido.id;
  if not exists (select from public.order_items i where i.order_id = pedido.id) then
    perform privado.cancelar(pedido.id, 'Sin productos: ' || motivo);
    return true;
  elsif pedido.club_usado > tope then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    values (pedido.company_id, pedido.customer_id, 'reverso', pedido.club_usado - tope, pedido.id);
  end if;
  perform privado.devolver_lo_que_sobra(pedido.id, pedido.total - tope, 'pago_de_mas',
    format('Se quitó %s × %s', quitados, renglon.product_name));
  return true;
end $$;

-- <<<
