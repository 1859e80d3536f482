-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether a line names a dish that is put together, and not what belongs into it.
create or replace function privado.mal_armado(empresa uuid, renglon jsonb) returns boolean language sql stable set search_path = ''
as $$
  select exists (
    select from public.products p
    where p.company_id = empresa and p.id::text = renglon ->> 'product_id'
      and exists (select from public.product_armado a where a.product_id = p.id)
      and case when jsonb_typeof(renglon -> 'armado') = 'array' and not exists (
          -- Whatever is no id could not even be looked up.
          select from jsonb_array_elements(renglon -> 'armado') e, unnest(array[e ->> 'product_id', e ->> 'protein_id']) id
          where id !~* '^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$')
        then privado.texto_armado(p.id, renglon -> 'armado') is null else true end)
$$;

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
        when a.mal then format('items[%s].armado: los platillos que lleva, como los da "query"', n - 1)
        else format('items[%s].product_id: el id de un platillo del menú, como los da "query"', n - 1) end
      from jsonb_array_elements(case jsonb_typeof(datos -> 'items') when 'array' then datos -> 'items' end)
        with ordinality i (r, n)
      cross join lateral (select es_nuevo and privado.mal_armado(empresa, r) as mal) a
      where (r ->> 'quantity' ~ '^[1-9]\d{0,3}(\.0*)?$') is not true or a.mal or es_nuevo and not exists (
        select from public.products p
        where p.company_id = empresa and p.id::text = r ->> 'product_id' and p.available and not p.internal_only)
      order by n limit 1) end
$$;

-- An order for the kitchen, by the rules of the site. Whoever has the restaurant's key is believed whose number it is, so
-- that the purchase counts for the club.
create or replace function public.api_pedido(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.recortar(p_datos ->> 'solicitud_key');
  -- Outside systems number their orders as they like, and never meet a number of the site's.
  interna text := 'pedido-api-' || md5(llave);
  problema text;
  hecho jsonb;
  pedido public.orders;
begin
  if llave is null then
    raise exception 'Falta solicitud_key: un texto distinto para cada pedido';
  end if;
  problema = privado.campo_equivocado(p_company, p_datos,
    not exists (select from public.orders o where o.company_id = p_company and o.solicitud_key = interna));
  if problema is not null then
    raise exception 'Revisa %', problema;
  end if;
  hecho = public.pedir_en_linea(p_company, p_datos || jsonb_build_object('solicitud_key', interna), null, null);
  select * into pedido from public.orders o where o.id = (hecho ->> 'order_id')::uuid;
  -- Of an order that was there already nothing changes.
  if pedido.created_at = now() then
    update public.orders o set customer_id = privado.cliente_de_telefono(p_company, o.customer_phone),
      payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id;
  else
    -- But for how it will be paid: the driver takes the terminal along, or change.
    update public.orders o set payment_method = p_datos ->> 'payment_method'
    where o.id = pedido.id and o.status not in ('pagado', 'cancelado')
      and coalesce(o.payment_method <> p_datos ->> 'payment_method', p_datos ->> 'payment_method' is not null);
  end if;
  return hecho - '{prueba,aviso,terminado}'::text[] || jsonb_build_object('order_number', pedido.order_number,
    'branch', pedido.branch_id, 'repetido', pedido.created_at <> now(), 'estado', pedido.status,
    'created_at', pedido.created_at);
end $$;

-- The sales of all branches; without dates, today's.
create or replace function public.api_ventas(p_company uuid, p_datos jsonb) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  desde date;
  hasta date;
begin
  -- Written any other way the database would guess which number is the month.
  if concat_ws(' ', p_datos ->> 'desde', p_datos ->> 'hasta') !~ '^(\d{4}-\d\d-\d\d( |$))*$' then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end if;
  begin
    desde = coalesce((p_datos ->> 'desde')::date, privado.hoy(p_company));
    hasta = coalesce((p_datos ->> 'hasta')::date, privado.hoy(p_company));
  exception when data_exception then
    raise exception 'Revisa desde y hasta: fechas como 2027-03-01';
  end;
  -- A board that asks every minute would otherwise read years of orders each time.
  if hasta - desde not between 0 and 92 then
    raise exception 'Pide de 1 a 93 días, del primero (desde) al último (hasta)';
  end if;
  return privado.ventas(array(select b.id from public.branches b where b.company_id = p_company), desde, hasta)
    || jsonb_build_object('desde', desde, 'hasta', hasta, 'sucursales', (
      select coalesce(jsonb_agg(jsonb_build_object('id', b.id, 'nombre', b.name) order by b.display_order, b.id), '[]')
      from public.branches b where b.company_id = p_company));
end $$;

-- What can be ordered, and where it can be picked up now.
create or replace function public.api_menu(p_company uuid, p_datos jsonb) returns jsonb
language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object(
    'sucursales', (
      select coalesce(jsonb_agg(jsonb_build_object('id', b.id, 'nombre', b.name, 'abierta', e.abierta and s.pickup_enabled,
        'horario', e.etiqueta) order by b.display_order, b.id), '[]')
      from privado.sucursales_web(p_company) b join privado.business_settings s on s.branch_id = b.id
      cross join privado.estado_de_pedidos(b.id, true) e),
    'platillos', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', p.id, 'nombre', p.name, 'descripcion', p.description,
        'categoria', c.name, 'category_id', c.id, 'precio', p.price, 'agotado_en', p.no_disponible_en,
        'proteinas', (
          select coalesce(jsonb_agg(jsonb_build_object('protein_id', q.id, 'nombre', q.name, 'precio', q.price)
            order by q.sort_order, q.id), '[]')
          from public.product_proteins q where q.product_id = p.id and q.is_active),
        'armado', (
          select coalesce(jsonb_agg(jsonb_build_object('nombre', a.nombre, 'cantidad', a.cantidad,
            'category_id', a.category_id, 'productos', coalesce(a.productos, '{}')) order by a.orden, a.category_id), '[]')
          from public.product_armado a where a.product_id = p.id))
        order by c.name, p.name, p.id), '[]')
      from public.products p join public.categories c on c.id = p.category_id
      where p.company_id = p_company and p.available and not p.internal_only))
$$;

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create or replace function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean,
  p_visto text default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() and p_role <> privado.rol() then
    raise exception 'No puedes cambiar tu propio rol';
  end if;
  -- Both addresses are asked there: whoever finds his session open would else take the account for good.
  if p_user = auth.uid() and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) then
    raise exception 'Tu propio correo y tu contraseña los cambias desde tu cuenta. Recarga la página.';
  end if;
  -- The address and the password open the whole account, with what it ordered elsewhere and where it lives. Once its
  -- person has come in by a mail it is nobody else's.
  if p_user <> auth.uid()
    and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user))
    and (exists (select from public.customers c where c.user_id = p_user and c.company_id <> empresa)
      or exists (select from public.platform_admins a where a.user_id = p_user)
      or exists (select from auth.users a where a.id = p_user and not a.raw_app_meta_data ? 'clave_ajena'))
  then
    raise exception 'El correo y la contraseña de esta cuenta solo los cambia su dueño, con “¿Olvidaste tu contraseña?”';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  -- The hosted service would say of it only that something failed.
  if exists (select from auth.users a where lower(a.email) = lower(btrim(p_email)) and a.id <> p_user) then
    raise exception 'Ese correo ya tiene una cuenta. Usa otro.';
  end if;
  return empresa;
end $$;

-- The hosted service keeps addresses in a table of its own too, and takes one that stands there for somebody's.
create or replace function privado.soltar_correo(cuenta uuid) returns void language plpgsql set search_path = ''
as $$
begin
  if to_regclass('auth.identities') is not null then
    execute 'delete from auth.identities where user_id = $1 and provider = $2' using cuenta, 'email';
  end if;
end $$;

-- Lets somebody of the team in or shuts him out. His address is his own: shut up with the account, it would keep his next
-- restaurant from hiring him, and him from ordering anywhere. The team's list goes on telling it.
create or replace function public.equipo_acceso(p_user uuid, p_activo boolean, p_visto text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() then
    raise exception 'No puedes desactivar tu propia cuenta';
  end if;
  -- The platform's console would be left to nobody.
  if not p_activo and exists (select from public.platform_admins a where a.user_id = p_user)
    and not privado.queda_operador(p_user)
  then
    raise exception 'Esta cuenta no es solo de tu equipo. Pide a Tavrix que la desactive.';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if p_activo then
    if not privado.devolver_correo(p_user) then
      raise exception 'Su correo ya es de otra cuenta. Ponle otro con “Editar” y vuelve a intentar, o agrégalo como nuevo.';
    end if;
    update auth.users a set banned_until = null where a.id = p_user;
  else
    perform privado.exigir_que_lo_vea(p_user, null, '{}', p_visto);
    perform privado.bloquear_cuentas(array[p_user]);
    update auth.users a set email = privado.sin_correo(a.id)
    where a.id = p_user and not exists (select from public.platform_admins o where o.user_id = a.id);
    if found then
      perform privado.soltar_correo(p_user);
    end if;
    perform privado.exigir_que_quede_admin(empresa);
  end if;
end $$;

-- Gives somebody his address back that a restaurant has used without him: he could neither order there nor open a restaurant
-- with it. What was done under its account stays there, shut; a restaurant that was only ever his goes.
create or replace function public.equipo_salir() returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select p.company_id from public.profiles p where p.user_id = auth.uid());
  nuevo text := privado.sin_correo(auth.uid());
begin
  perform privado.exigir_sesion();
  if empresa is null or not privado.vino_por_correo()
    or exists (select from public.platform_admins a where a.user_id = auth.uid())
  then
    raise exception 'No se pudo quitar tu correo de ese equipo. Pide otro enlace con “¿Olvidaste tu contraseña?”';
  end if;
  perform from public.companies c where c.id = empresa for no key update;
  if privado.sin_estrenar(auth.uid()) is not null then
    delete from public.companies c where c.id = empresa;
    delete from public.profiles p where p.user_id = auth.uid();
    -- With what he has ordered elsewhere he keeps the account.
    delete from auth.users a where a.id = auth.uid() and not exists (select from public.customers k where k.user_id = a.id);
    return;
  end if;
  update auth.users a set email = nuevo, encrypted_password = null, raw_app_meta_data = a.raw_app_meta_data || '{"clave_ajena": true}'
  where a.id = auth.uid();
  perform privado.soltar_correo(auth.uid());
  update public.profiles p set email = nuevo where p.user_id = auth.uid();
  perform privado.bloquear_cuentas(array[auth.uid()]);
  perform privado.exigir_que_quede_admin(empresa);
end $$;

-- <<<
