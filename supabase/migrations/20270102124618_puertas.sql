-- Hosts under the platform's domain for which a certificate was allowed. Whoever has one keeps it.
create table privado.certificados (
  host text primary key,
  company_id uuid not null references public.companies on delete cascade,
  desde timestamptz not null default now()
);
create index on privado.certificados (company_id);
create index on privado.certificados (desde);
insert into privado.certificados (host, company_id, desde)
select c.slug || '.' || d.dominio, c.id, c.created_at from public.companies c cross join privado.dominios_plataforma d;

-- The site writes them out, and could not be drawn with anything else there.
update public.companies set contact = (
  select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(contact) where jsonb_typeof(value) = 'string')
where contact @? 'strict $.* ? (@.type() != "string")';
alter table public.companies add constraint contacto_en_texto
  check (not contact @? 'strict $.* ? (@.type() != "string" && @.type() != "null")');

-- What was typed as the year 27 becomes 2027, before dates have their bounds. Nothing else can be told of the others.
do $$
declare
  c record;
begin
  for c in
    select t.oid::regclass as tabla, a.attname as columna, a.atttypid = 'float8'::regtype as es_numero,
      case when a.attnotnull then '0' else 'null' end as ninguno
    from pg_class t join pg_attribute a on a.attrelid = t.oid and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
    where t.relnamespace in ('public'::regnamespace, 'privado'::regnamespace) and t.relkind = 'r'
      and a.atttypid in ('date'::regtype, 'timestamptz'::regtype, 'float8'::regtype)
      and a.attname not in ('revisado_at', 'leidas_en')
  loop
    if c.es_numero then
      execute format('update %1$s set %2$I = %3$s where not abs(%2$I) < ''Infinity''', c.tabla, c.columna, c.ninguno);
    else
      execute format($sql$
        update %1$s set %2$I = case when %2$I between '0001-01-01' and '0099-12-31' then %2$I + interval '2000 years'
          else least(greatest(%2$I, '1900-01-01'), '2099-12-31') end
        where %2$I not between '1900-01-01' and '2100-01-01'$sql$, c.tabla, c.columna);
    end if;
  end loop;
end $$;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether a text message may go to the number once more: messages to satellites, and to some countries, cost a hundred times as
-- much. Its owner gets few, whichever restaurants somebody has send them. Gives what to tell the caller, null if it may.
create or replace function privado.falta_para_sms(empresa uuid, numero text) returns text language plpgsql set search_path = ''
as $$
declare
  completo text := case when starts_with(numero, '+') then substr(numero, 2) else concat((select p.prefijo
    from public.companies e join privado.paises() p using (country) where e.id = empresa), numero) end;
begin
  return case
    when not exists (select from privado.paises() p where starts_with(completo, regexp_replace(p.prefijo, '^549$', '54')))
      then 'No mandamos códigos a celulares de ese país'
    when not privado.contar_intento('sms a ' || completo, 6, interval '1 hour')
      then 'Ya mandamos muchos códigos a ese celular: espera una hora' end;
end $$;

-- For the function that sends it: what to text to whom. Nobody at the till may learn the code from here.
create or replace function public.club_codigo_por_sms(p_customer uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  destino record;
  ultimo timestamptz;
  falta text;
begin
  select k.company_id, privado.telefono_nacional(k.company_id, k.phone) as telefono, e.name as restaurante into destino
  from public.customers k
  join public.companies e on e.id = k.company_id
  join public.club_config c on c.company_id = k.company_id and c.activo
  join public.club_miembros m on m.customer_id = k.id
  where k.id = p_customer;
  if not found then
    raise exception 'Ese cliente no es miembro del Club';
  end if;
  if not privado.es_telefono(destino.company_id, destino.telefono) then
    raise exception 'Ese cliente no tiene un celular a % dígitos', privado.largo_telefono(destino.company_id);
  end if;

  perform privado.apartar_telefono(destino.company_id, destino.telefono);
  delete from privado.sms_enviados s where s.created_at < now() - interval '1 hour';
  ultimo = (select max(s.created_at) from privado.sms_enviados s
    where s.company_id = destino.company_id and s.telefono = destino.telefono);
  if ultimo > now() - interval '1 minute' then
    raise exception 'Acabamos de mandar un código: espera un minuto para mandar otro';
  end if;
  if 5 <= (select count(*) from privado.sms_enviados s
    where s.company_id = destino.company_id and s.telefono = destino.telefono)
  then
    raise exception 'Ya mandamos muchos códigos a ese celular: espera una hora';
  end if;
  falta = privado.falta_para_sms(destino.company_id, destino.telefono);
  if falta is not null then
    raise exception '%', falta;
  end if;
  insert into privado.sms_enviados (company_id, telefono) values (destino.company_id, destino.telefono);
  return to_jsonb(destino) || jsonb_build_object('codigo', privado.club_nuevo_codigo(p_customer));
end $$;

-- Whether the restaurant signed up within the last month, or has sold on fewer than five days: a month can be waited for.
create or replace function privado.es_nueva(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.companies c where c.id = empresa and (c.created_at > now() - interval '30 days'
    or 5 > (select count(distinct d.dia) from public.branches b join privado.ventas_por_dia d on d.branch_id = b.id
      where b.company_id = c.id and d.pedidos > 0)))
$$;

-- Whether a certificate may be ordered for the host. Issuers give some 50 a week for all addresses under the platform's domain,
-- and anybody can open a restaurant: those whose administrator has confirmed his address share 35 until they sell, and what
-- has once had its certificate goes on having it. For a restaurant's own domain its own 50 count.
create or replace function public.certificado_permitir(p_host text) returns boolean language plpgsql security definer
set search_path = ''
as $$
declare
  nombre text := privado.nombre_de_host(p_host);
  empresa uuid := (select c.id from public.companies c where c.id = privado.empresa_de_host(p_host) and c.status <> 'cancelled');
begin
  if empresa is null or nombre not like '%.%' then
    return false;
  end if;
  if exists (select from privado.certificados c where c.host = nombre and c.company_id = empresa)
    or not exists (select from privado.dominios_plataforma d where nombre like '%.' || d.dominio)
  then
    return true;
  end if;
  if not exists (select from public.user_roles r join auth.users u on u.id = r.user_id
    where r.company_id = empresa and r.role = 'admin' and u.email_confirmed_at is not null)
  then
    return false;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('certificados', 0));
  if privado.es_nueva(empresa)
    and 35 <= (select count(*) from privado.certificados c where c.desde > now() - interval '7 days')
  then
    return false;
  end if;
  insert into privado.certificados (host, company_id) values (nombre, empresa)
  on conflict (host) do update set company_id = excluded.company_id;
  return true;
end $$;

-- Bounds what the columns of all tables may hold. A migration that adds a table, a column or a change feed ends with
-- `select privado.acotar_tablas()`; columns that have their bounds are left alone.
--
-- "NaN" is a number to the database, larger than all others. It passes every check of a minimum, and no sum that it has
-- entered ever gets rid of it: one order, or one visit to the site, would spoil a restaurant's figures for good.
--
-- An expense of the year 27 counts in no month, and the partners share a profit that is not there. Two columns say 'infinity'
-- for never or always.
--
-- Whoever listens to a table gets the whole row at every change. One dish with a description of two megabytes would
-- stall all restaurants each time that its price changes.
create or replace function privado.acotar_tablas() returns void language plpgsql set search_path = ''
as $$
declare
  tabla record;
begin
  for tabla in
    with columnas as (
      select c.oid::regclass as nombre, a.attnum, a.attname, a.atttypid, t.typcategory,
        exists (select from pg_catalog.pg_publication_tables p where p.pubname = 'supabase_realtime'
          and p.schemaname::regnamespace = c.relnamespace and p.tablename = c.relname) as avisada
      from pg_catalog.pg_class c
      join pg_catalog.pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
      join pg_catalog.pg_type t on t.oid = a.atttypid
      where c.relnamespace in ('public'::regnamespace, 'privado'::regnamespace) and c.relkind = 'r'
    ), limites as (
      select nombre, attnum, 'numeros_finitos' as limite, format('abs(%I) < %L', attname, 'Infinity') as condicion
      from columnas where atttypid in ('numeric'::regtype, 'float8'::regtype)
      union all
      select nombre, attnum, 'fechas_posibles', format('%I between %L and %L', attname, '1900-01-01', '2100-01-01')
      from columnas where atttypid in ('date'::regtype, 'timestamptz'::regtype) and attname not in ('revisado_at', 'leidas_en')
      union all
      select nombre, attnum, 'textos_acotados', format(
        case when atttypid in ('json'::regtype, 'jsonb'::regtype) then 'length(%I::text) <= 200000'
          when atttypid = 'text'::regtype then 'length(%I) <= 2000' else 'cardinality(%I) <= 1000' end, attname)
      from columnas
      where avisada and (typcategory = 'A' or atttypid in ('text'::regtype, 'json'::regtype, 'jsonb'::regtype))
    )
    select nombre, limite, string_agg(condicion, ' and ' order by attnum) as condiciones
    from limites l
    group by nombre, limite
    having not array_agg(attnum) <@ coalesce((select k.conkey from pg_catalog.pg_constraint k
      where k.conrelid = l.nombre and k.conname = l.limite), '{}')
  loop
    execute format('alter table %1$s drop constraint if exists %2$I, add constraint %2$I check (%3$s)',
      tabla.nombre, tabla.limite, tabla.condiciones);
  end loop;
end $$;

-- What a guest wrote, without the line ends by which a few letters would print metres of paper.
create or replace function privado.en_un_renglon(escrito text) returns text language sql immutable set search_path = ''
as $$ select nullif(btrim(regexp_replace(escrito, '\s+', ' ', 'g')), '') $$;

-- Checks and prices what the site asks for, as it would be stored now. Nothing that the page has checked is taken for
-- granted. Without an account the order is a guest's, by name and number. Where the caller knows who orders, it names no
-- visitor: an assistant that takes a restaurant's calls orders for everybody.
create or replace function privado.preparar_pedido_web(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[]) language plpgsql set search_path = ''
as $$
declare
  r record;
  ajustes privado.business_settings;
  estado record;
  cliente public.customers;
begin
  -- A kitchen cooks what comes in. Half a town may share the address of its mobile network, so it may order much.
  if visitante is not null
    and not privado.contar_de_direccion('pedidos web ' || empresa, visitante, 100, interval '1 hour')
  then
    raise exception 'Demasiados pedidos seguidos. Espera un rato o llama al restaurante.';
  end if;
  select * into r from jsonb_to_record(solicitud) r (branch text, order_type text, address text, lat float8, lng float8,
    lugar_aproximado boolean, notes text, items jsonb, cupon text, usar_saldo boolean, guest jsonb, payment_method text);
  if usuario is null then
    cliente.name = privado.recortar(privado.en_un_renglon(r.guest ->> 'name'), 80);
    cliente.phone = privado.telefono_nacional(empresa, r.guest ->> 'phone');
    case
      when (length(cliente.name) >= 2) is not true then raise exception 'Escribe tu nombre para el pedido.';
      when not privado.es_telefono(empresa, cliente.phone) then
        raise exception 'Escribe tu WhatsApp a % dígitos.', privado.largo_telefono(empresa);
      else null;
    end case;
  else
    cliente = privado.cliente_del_sitio(empresa, usuario);
    -- One order at a time: two at once would both be a customer's first.
    select * into cliente from public.customers k where k.id = cliente.id for no key update;
  end if;

  pedido.order_type = r.order_type;
  if r.order_type = 'pickup' then
    pedido.branch_id = (select b.id from privado.sucursales_web(empresa) b where b.id::text = r.branch);
    if pedido.branch_id is null then
      raise exception 'Elige en qué sucursal pasas por tu pedido.';
    end if;
  elsif r.order_type = 'delivery' then
    pedido.branch_id = privado.sucursal_que_cubre(empresa, r.lat, r.lng);
    pedido.customer_address = privado.recortar(privado.en_un_renglon(r.address), 500);
    -- What a customer has shown on a map without streets tells who delivers. The driver goes by the address.
    if r.lugar_aproximado is not true then
      pedido.delivery_lat = r.lat;
      pedido.delivery_lng = r.lng;
    end if;
    case
      when pedido.customer_address is null then raise exception 'Escribe tu dirección de entrega.';
      when r.lat is null or r.lng is null then
        raise exception 'No pudimos ubicar tu dirección. Revísala o elige recoger en sucursal.';
      when pedido.branch_id is null then
        raise exception 'Tu dirección está fuera de nuestra zona de reparto. Elige recoger en sucursal o una dirección dentro del área.';
      else null;
    end case;
  else
    raise exception 'No se reconoce el tipo de pedido';
  end if;
  select * into ajustes from privado.business_settings a where a.branch_id = pedido.branch_id;
  select * into estado from privado.estado_de_pedidos(pedido.branch_id, true);
  case
    when not estado.abierta then
      raise exception '%', case when estado.etiqueta like 'Por ahora%' then estado.etiqueta
        else 'El local está cerrado para pedidos en línea en este momento' end;
    when r.order_type = 'delivery' and not ajustes.delivery_enabled then
      raise exception 'Esta sucursal no ofrece entrega a domicilio. Elige recoger en sucursal.';
    when r.order_type = 'pickup' and not ajustes.pickup_enabled then
      raise exception 'Esta sucursal no permite recoger en sucursal.';
    else null;
  end case;

  -- The kitchen prints all of it, and anybody may write it.
  if exists (select from jsonb_array_elements(r.items) i where length(i ->> 'notes') > 200)
    or 1000 < coalesce(length(r.notes), 0) + (select coalesce(sum(length(i ->> 'notes')), 0) from jsonb_array_elements(r.items) i)
  then
    raise exception 'Tus notas para la cocina son muy largas. Acórtalas un poco.';
  end if;
  lineas = privado.preciar_de_fuera(empresa, pedido.branch_id, (
    select jsonb_agg(i || jsonb_build_object('notes', privado.en_un_renglon(i ->> 'notes')) order by n)
    from jsonb_array_elements(r.items) with ordinality x (i, n)));
  pedido = privado.con_cuenta(empresa, pedido, privado.cuenta_de_fuera(empresa, pedido.branch_id, r.order_type, lineas,
    privado.revisar_cupon(empresa, r.cupon, usuario, visitante)));
  pedido.club_usado = case when r.usar_saldo and usuario is not null
    then privado.saldo_para(cliente.id, pedido.total - pedido.delivery_fee - pedido.discount_amount) else 0 end;
  if pedido.club_usado > 0 then
    pedido.discount_amount = pedido.discount_amount + pedido.club_usado;
    pedido.discount_reason = concat_ws(' + ', pedido.discount_reason, 'Saldo de lealtad');
  end if;
  perform privado.exigir_total(empresa, solicitud, pedido.total - pedido.discount_amount);
  pedido.source = 'web';
  pedido.notes = privado.en_un_renglon(r.notes);
  pedido.customer_id = cliente.id;
  pedido.customer_name = cliente.name;
  pedido.customer_phone = cliente.phone;
  pedido.payment_method = case when r.payment_method in ('efectivo', 'transferencia', 'tarjeta') then r.payment_method end;
end $$;

-- Whether the map service may be asked once more for the restaurant today. The platform pays for each question.
create or replace function privado.contar_pregunta_al_mapa(empresa uuid) returns boolean language sql set search_path = ''
as $$
  select privado.contar_intento('mapa de ' || empresa, 10000, interval '1 day')
    and privado.cabe_de_nueva('mapa', empresa, 300, 10000)
$$;

-- Where to look for places that go on as somebody has begun to type. Null: this visitor has asked too often, whichever the
-- restaurant, or the day's questions are used up. It counts apart: an address that was typed to its end has to be found all the same.
create or replace function public.sugerir_de_fuera(p_company uuid, p_visitante text) returns jsonb
language sql security definer set search_path = ''
as $$
  select privado.donde_buscar(p_company)
  where privado.contar_de_direccion('sugerir', p_visitante, 60, interval '10 minutes')
    and privado.contar_pregunta_al_mapa(p_company)
$$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it, without which
-- nobody may ask today. Null: this visitor has asked too often, whichever the restaurant.
create or replace function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  lugar jsonb;
begin
  if not privado.contar_de_direccion('ubicar', p_visitante, 120, interval '10 minutes') then
    return null;
  end if;
  select jsonb_build_object('lat', l.lat, 'lng', l.lng) into lugar from privado.lugares l
  where strpos(' ' || privado.en_palabras(p_direccion) || ' ', ' ' || l.direccion || ' ') > 0
  order by length(l.direccion) desc limit 1;
  return jsonb_build_object('lugar', lugar) || case when lugar is null and privado.contar_pregunta_al_mapa(p_company)
    then privado.donde_buscar(p_company) else '{}' end;
end $$;

-- Whether the caller shall read the reviews anew. Of all who ask at the same moment one is told so; whatever becomes of
-- it, the next try comes ten minutes later at the earliest. The platform pays for each, also for those of a place that the
-- restaurant has just named instead of another.
create or replace function public.resenas_apartar(p_company uuid, p_place_id text) returns boolean language plpgsql
security definer set search_path = ''
as $$
begin
  insert into public.resenas_google as r (company_id, place_id, leidas_en)
  values (p_company, p_place_id, now() - interval '350 minutes')
  on conflict (company_id) do update set place_id = excluded.place_id, leidas_en = excluded.leidas_en,
    respuesta = case when r.place_id = excluded.place_id then r.respuesta else '{}' end
  where r.place_id <> excluded.place_id or r.leidas_en < now() - interval '6 hours';
  return found and privado.contar_intento('resenas de ' || p_company, 20, interval '1 day')
    and privado.cabe_de_nueva('resenas', p_company, 6, 1000);
end $$;

-- Anybody may write down a visit. One call and one visitor are held to what a person can do, or a script would drown a
-- restaurant's figures; and one address to what its guests can, since a script may call itself somebody else each time.
create or replace function privado.limitar_visitas() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cuantas integer := (select count(*) from nuevas);
  cabeceras jsonb := nullif(current_setting('request.headers', true), '')::jsonb;
  -- On the hosted service its gate names the caller, who writes the other one himself.
  direccion text := nullif(coalesce(cabeceras ->> 'cf-connecting-ip', split_part(cabeceras ->> 'x-forwarded-for', ',', 1)), '');
begin
  if cuantas > 20
    or direccion is not null
      and not privado.contar_de_direccion('visitas de', direccion, 5000, interval '1 hour', cuantas)
    or exists (
    select from nuevas n join public.site_events e using (visitor_id)
    where e.created_at > now() - interval '1 hour'
    group by visitor_id having count(distinct e.id) > 300)
  then
    raise exception 'Demasiados eventos de una visita';
  end if;
  return null;
end $$;

-- Each branch brings settings, an account and a kitchen with it, and one request may hold thousands.
create or replace function privado.limitar_sucursales() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if 300 <= (select count(*) from public.branches b where b.company_id = new.company_id) then
    raise exception 'Ya tienes 300 sucursales. Elimina las que no uses.';
  end if;
  return new;
end $$;

create trigger limitar_sucursales before insert on public.branches
  for each row when (current_user = 'authenticated') execute function privado.limitar_sucursales();

-- A new code for a number, or how many seconds to wait for one. Refusals are answered and not raised: that would take back
-- the counts.
create or replace function public.telefono_nuevo_codigo(p_company uuid, p_telefono text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pausa constant integer := 60;
  celular text := privado.telefono_nacional(p_company, p_telefono);
  codigo text := lpad(((('x' || encode(extensions.gen_random_bytes(6), 'hex'))::bit(48)::bigint) % 1000000)::text, 6, '0');
  espera integer;
  falta text;
begin
  if not privado.verifica_telefonos(p_company) then
    return jsonb_build_object('ok', false, 'error', 'El restaurante no manda códigos por SMS');
  end if;
  if not privado.es_telefono(p_company, celular) then
    return jsonb_build_object('ok', false,
      'error', format('Escribe tu WhatsApp a %s dígitos.', privado.largo_telefono(p_company)));
  end if;
  perform privado.apartar_telefono(p_company, celular);
  espera = (select ceil(extract(epoch from v.enviado_at - now()) + pausa) from public.verificaciones_telefono v
    where v.company_id = p_company and v.telefono = celular);
  if espera > 0 then
    return jsonb_build_object('ok', false, 'espera', espera,
      'error', format('Acabamos de mandarte un código: espera %s segundos para pedir otro', espera));
  end if;
  if not privado.contar_intento(concat_ws(' ', 'codigo a', p_company, celular), 5, interval '1 hour')
    or not privado.contar_de_direccion(concat_ws(' ', 'codigos para', p_company), p_visitante, 40, interval '1 hour')
  then
    return jsonb_build_object('ok', false, 'error', 'Ya mandamos muchos códigos: espera una hora');
  end if;
  falta = privado.falta_para_sms(p_company, celular);
  if falta is not null then
    return jsonb_build_object('ok', false, 'error', falta);
  end if;
  -- The restaurant pays for each. One line leaves a part of the day's to the other guests.
  if not privado.contar_de_direccion(concat_ws(' ', 'codigos del dia para', p_company), p_visitante, 150, interval '1 day')
    or not privado.contar_intento(concat_ws(' ', 'codigos de', p_company), 1000, interval '1 day')
  then
    return jsonb_build_object('ok', false, 'error', 'Hoy ya mandamos muchos códigos: pide el tuyo mañana');
  end if;
  delete from public.verificaciones_telefono v where v.vence_at < now() - interval '1 day';
  insert into public.verificaciones_telefono as v (company_id, telefono, codigo, vence_at)
  values (p_company, celular, extensions.crypt(codigo, extensions.gen_salt('bf', 6)), now() + interval '10 minutes')
  on conflict (company_id, telefono) do update
    set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0, enviado_at = now();
  return jsonb_build_object('ok', true, 'espera', pausa, 'telefono', celular, 'codigo', codigo,
    'restaurante', (select e.name from public.companies e where e.id = p_company));
end $$;

-- <<<

select privado.acotar_tablas();
