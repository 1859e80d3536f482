-- Which numbers have had their welcome, whoever has them today.
create index on public.orders (company_id, privado.numero_buscado(customer_phone)) where starts_with(discount_reason, 'Cupón ');

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.alta_abrir;

drop function privado.reunir_por_telefono;

drop function privado.rechazar;

-- Why a restaurant cannot be called so; null when it can. Its name signs its letters and messages, so the rule for addresses
-- holds for it too. There is always one more letter that looks like ours: names have those that Spanish names have.
create or replace function privado.reparo_al_nombre(nombre text) returns text language sql immutable set search_path = ''
as $$
  select case
    when privado.suena_a_plataforma(nombre) then 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.'
    when normalize(nombre, nfkc) ~ '[^ -~\u00a1-\u00ac\u00ae-\u00ff\u0300-\u036f\u200d\u2010-\u2027\u2030-\u205e\u20a0-\u20c0\u2190-\u27bf\ufe0f\U0001f300-\U0001faff]'
      then 'Escribe el nombre de tu restaurante con las letras del español.' end
$$;

create or replace function privado.exigir_nombre_propio() returns trigger language plpgsql set search_path = ''
as $$
begin
  if privado.reparo_al_nombre(new.name) is not null then
    raise exception '%', privado.reparo_al_nombre(new.name);
  end if;
  return new;
end $$;

-- What keeps a form from opening a restaurant whatever its mail addresses are, as `slug_disponible` says it; null for a
-- country that is not offered. Asked before the accounts: whoever could have a form refused for another reason would learn
-- which addresses have one, and leave no trace. An address that the same form has taken before is free for it.
create or replace function public.alta_revisar(p_slug text, p_nombre text, p_pais text, p_correos text[]) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  if privado.reparo_al_nombre(p_nombre) is not null then
    raise exception '%', privado.reparo_al_nombre(p_nombre);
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
-- address is gone, and null for a country that is not offered. `p_equivocada` is the account of the same form with a mistyped
-- address, which is let go together with this one being made, or not at all.
create or replace function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
  p_ciudad text, p_pais text, p_equivocada uuid default null) returns jsonb language plpgsql security definer set search_path = ''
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
  if not exists (select from privado.paises() p where p.country = p_pais) then
    return null;
  end if;

  begin
    if p_equivocada <> p_usuario then
      perform public.alta_soltar(p_equivocada);
    end if;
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

-- The disk is everybody's, and anybody can sign up a restaurant: each stores three gigabytes a day, and those of the last
-- month twenty together, beside the pictures of a menu for each. Of what any account of the staff may store, one account has a gigabyte: two hundred photos as a
-- camera takes them. Counted by a trigger: links for an upload are handed out by the policies before anybody knows its size.
create or replace function privado.contar_archivo() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  -- By the folder, since whoever holds a link is nobody.
  empresa uuid := substring(new.name from '^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}(?=/)');
  kilobytes integer := 1 + coalesce((new.metadata ->> 'size')::bigint, 0)::integer / 1000;
begin
  if exists (select from storage.buckets b where b.id = new.bucket_id and b.public) then
    perform privado.exigir_vigente(empresa);
  end if;
  if new.bucket_id in ('avatars', 'checklist-evidence')
      and not privado.contar_intento('archivos ' || new.owner_id, 1000000, interval '1 day', kilobytes)
    or not privado.contar_intento(concat('archivos de ', empresa), 3000000, interval '1 day', kilobytes)
    or not privado.cabe_de_nueva('archivos', empresa, 30000, 20000000, kilobytes)
  then
    raise insufficient_privilege using message = 'Hoy ya se subieron demasiados archivos: sigue mañana';
  end if;
  return new;
end $$;

-- What a mail with promotions needs to know of the restaurant; refuses a customer who is not to get one.
create or replace function public.carta_de_promocion(p_customer uuid, p_correo text, p_origen text) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  reparo text := (select privado.reparo_al_nombre(c.name) from public.companies c where c.id = empresa);
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  perform privado.exigir_vigente(empresa);
  if reparo is not null then
    raise exception '%', reparo;
  end if;
  if not exists (select from public.customers k
    where k.id = p_customer and privado.mismo_correo(k.email) = privado.mismo_correo(p_correo)) then
    raise exception 'Ese cliente ya tiene otro correo';
  end if;
  if exists (select from public.customers k where k.company_id = empresa and not k.acepta_promos
    and privado.mismo_correo(k.email) = privado.mismo_correo(p_correo)) then
    raise exception 'Ese cliente ya no quiere promociones';
  end if;
  return (select jsonb_build_object('empresa', c.id, 'nombre', c.name, 'marca', c.branding, 'contacto', c.contact,
    'sitio', privado.sitio_publico(c.id, p_origen)) from public.companies c where c.id = empresa);
end $$;

-- The restaurant whose customers the caller may send a notice to; of one branch only if it is the restaurant's.
create or replace function public.push_permitir(p_branch uuid) returns uuid language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  perform privado.exigir_vigente(privado.empresa());
  if p_branch is not null and not exists (
    select from public.branches b where b.id = p_branch and b.company_id = privado.empresa()) then
    raise exception 'Esa sucursal ya no existe';
  end if;
  return privado.empresa();
end $$;

-- Whether a customer of the book, who has no account, has been seen of late. Numbers are given out again: what somebody left
-- before that, with the address where he lives, is not for whoever has his number today.
create or replace function privado.visto_hace_poco(cliente public.customers) returns boolean language sql stable set search_path = ''
as $$
  select greatest(cliente.created_at,
    (select max(o.created_at) from public.orders o where o.customer_id = cliente.id),
    (select max(v.created_at) from public.club_movimientos v where v.customer_id = cliente.id and v.tipo <> 'vence'))
    > now() - interval '90 days'
$$;

-- Gives a customer the number that he has proven to have, with all that the restaurant has known under it of late: the
-- purchases and the balance of the till, and what he ordered as a guest. Whoever knows him gives him the rest as well.
create or replace function privado.reunir_por_telefono(cliente uuid, empresa uuid, celular text, conocido boolean default false) returns void language plpgsql
set search_path = ''
as $$
declare
  anteriores uuid[];
  pedidos uuid[];
begin
  -- A till locks the orders first too, and then the number.
  pedidos = array(select o.id from (
    select x.id from public.orders x where x.id in (
      select o.id from public.customers k join public.orders o on o.customer_id = k.id
      where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.user_id is null
        and (conocido or privado.visto_hace_poco(k))
      union all
      select o.id from public.orders o
      where o.company_id = empresa and o.created_at > now() - interval '90 days' and o.source = 'web'
        and o.customer_id is null and privado.numero_buscado(o.customer_phone) = celular)
    order by x.id for no key update) o);
  perform privado.apartar_telefono(empresa, celular);
  anteriores = array(select k.id from public.customers k
    where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.user_id is null and k.id <> cliente
      and (conocido or privado.visto_hace_poco(k))
    order by k.created_at, k.id for update);
  perform from public.club_miembros m where m.customer_id = any (anteriores || cliente) order by m.customer_id for update;

  -- Numbers are given out again: whoever had this one before has to prove it anew.
  update public.customers k set telefono_verificado = false
  where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.telefono_verificado and k.id <> cliente;
  update public.customers k
  set phone = celular, cumple = coalesce(k.cumple, v.cumple),
    notes = privado.recortar(concat_ws(' · ', k.notes, v.notas)), created_at = least(k.created_at, v.desde)
  from (select max(x.cumple) as cumple, string_agg(x.notes, ' · ') as notas, min(x.created_at) as desde
    from public.customers x where x.id = any (anteriores)) v
  where k.id = cliente;
  -- By itself, since a number that changes counts as unproven.
  update public.customers k set telefono_verificado = true where k.id = cliente;

  -- Only now may the orders be his.
  update public.orders o set customer_id = cliente where o.id = any (pedidos);
  update public.customer_addresses a set customer_id = cliente, is_default = false where a.customer_id = any (anteriores);
  update public.club_movimientos v set customer_id = cliente where v.customer_id = any (anteriores);
  update public.pagos_web w set customer_id = cliente where w.customer_id = any (anteriores);
  update public.club_miembros m set customer_id = cliente
  where not exists (select from public.club_miembros x where x.customer_id = cliente) and m.customer_id = (
    select x.customer_id from public.club_miembros x where x.customer_id = any (anteriores)
    order by x.created_at, x.customer_id limit 1);
  delete from public.customers k where k.id = any (anteriores);
end $$;

-- The customer that an account is in this restaurant. Signing up names no restaurant, so the customer is made by the first
-- thing that the account does there. The proof of the number counts when the account was made while it was good: the mail
-- that opens the account may be read days later.
create or replace function privado.cliente_del_sitio(empresa uuid, usuario uuid) returns public.customers language plpgsql
set search_path = ''
as $$
declare
  cliente public.customers;
  cuenta record;
begin
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  if found then
    return cliente;
  end if;
  select u.email, u.created_at, u.raw_user_meta_data as datos,
    privado.telefono_nacional(empresa, u.raw_user_meta_data ->> 'phone') as celular
  into cuenta from auth.users u where u.id = usuario;
  case
    when not found or not exists (select from public.companies e where e.id = empresa and e.status <> 'cancelled') then
      raise exception 'Inicia sesión para continuar';
    -- Whoever works elsewhere orders here like everybody.
    when exists (select from public.user_roles r where r.user_id = usuario and r.company_id = empresa)
      or exists (select from public.pantallas_cocina k where k.user_id = usuario)
    then
      raise exception 'Entraste con tu cuenta de personal: para esto usa una cuenta de cliente';
    else null;
  end case;

  insert into public.customers (company_id, user_id, name, phone, email, source, acepta_promos, cuenta_desde)
  values (empresa, usuario, coalesce(privado.recortar(cuenta.datos ->> 'full_name', 80), 'Cliente'),
    case when privado.es_telefono(empresa, cuenta.celular) then cuenta.celular else '' end,
    left(cuenta.email, 200), 'web',
    case cuenta.datos ->> 'acepta_promos' when 'true' then true when 'false' then false end, now())
  on conflict (company_id, user_id) do nothing;
  if found and exists (select from privado.telefonos_probados t
    where t.token = md5(cuenta.datos ->> 'phone_token') and t.company_id = empresa and t.telefono = cuenta.celular
      and cuenta.created_at between t.created_at and t.vence_at)
  then
    perform privado.reunir_por_telefono(k.id, empresa, cuenta.celular)
    from public.customers k where k.company_id = empresa and k.user_id = usuario;
  end if;
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  return cliente;
end $$;

-- The purchases and the balance of the till that an account's number has, and which nothing proves to be the account's: who has
-- a number today may not be who had it months ago.
create or replace function privado.en_caja_con_su_numero(cuenta public.customers) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', min(k.name), 'saldo', coalesce(sum(v.monto), 0))
  from privado.telefono_nacional(cuenta.company_id, cuenta.phone) celular
  join public.customers k on k.company_id = cuenta.company_id and k.user_id is null and privado.numero_buscado(k.phone) = celular
  left join public.club_movimientos v on v.customer_id = k.id
  where cuenta.user_id is not null and privado.es_telefono(cuenta.company_id, celular)
    and not exists (select from public.customers x where x.company_id = cuenta.company_id and x.telefono_verificado
      and x.id <> cuenta.id and privado.numero_buscado(x.phone) = celular)
  having count(*) > 0
$$;

-- Gives an account what the till has known under its number, on the word of a manager who knows the customer: anybody may type
-- any number when signing up, and a card proves its account alone. The others hear of the balance.
create or replace function public.cliente_reunir(p_customer uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k where k.id = p_customer);
  anterior jsonb;
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  anterior = privado.en_caja_con_su_numero(cuenta);
  if anterior is null then
    return;
  end if;
  perform privado.reunir_por_telefono(cuenta.id, cuenta.company_id, privado.telefono_nacional(cuenta.company_id, cuenta.phone), true);
  if (anterior ->> 'saldo')::numeric > 0 then
    perform privado.avisar_del_club((privado.sucursales())[1], jsonb_build_object('customer_id', cuenta.id),
      format('Reunió la cuenta de %s con %s, que compraba en caja con el mismo celular y tenía %s de saldo',
        cuenta.name, anterior ->> 'nombre', privado.con_moneda(cuenta.company_id, (anterior ->> 'saldo')::numeric)));
  end if;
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

-- Refuses what an ended restaurant may not do any more: write to strangers from the platform's address, or have it keep what
-- everybody can load. Its books and tills go on.
create or replace function privado.exigir_vigente(empresa uuid) returns void language plpgsql stable set search_path = ''
as $$
begin
  if exists (select from public.companies c where c.id = empresa and c.status = 'cancelled') then
    raise exception 'Tu restaurante ya no está activo en Tavrix, así que esto ya no se puede.';
  end if;
end $$;

-- The answer of a function that refuses and keeps what it has written, such as the count of wrong tries. An exception
-- would take that back; to the client both look the same.
create or replace function privado.rechazar(mensaje text, pista text default null, detalle text default null) returns jsonb language plpgsql set search_path = ''
as $$
begin
  perform set_config('response.status', '400', true);
  return jsonb_build_object('code', 'P0001', 'message', mensaje, 'details', detalle, 'hint', pista);
end $$;

-- Browsers keep the sessions of a page under its host: whoever gets the domain next would read them, and be the restaurant's
-- administrator. So they end with the domain. The hosted service notes no host, and there none ends.
create or replace function privado.cerrar_sesiones_del_dominio() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  delete from auth.sessions s where s.tag in (old.host, regexp_replace(old.host, '^www\.', ''));
  return null;
end $$;

create trigger cerrar_sesiones_al_irse after update on public.company_domains for each row
  when (old.verified_at is not null and (new.verified_at is null or new.estado = 'error' and old.estado <> 'error'))
  execute function privado.cerrar_sesiones_del_dominio();

create trigger cerrar_sesiones_al_quitarlo after delete on public.company_domains for each row
  when (old.verified_at is not null) execute function privado.cerrar_sesiones_del_dominio();

-- Puts a domain into the restaurant's list, unless it stands in another one's. Tells whether it does, and the code by which
-- the restaurant can prove that the domain is its own.
create or replace function public.dominio_pedir(p_company uuid, p_host text) returns jsonb language plpgsql security definer
set search_path = ''
as $$
declare
  disputado boolean;
  codigo text;
begin
  perform privado.exigir_vigente(p_company);
  if exists (select from privado.dominios_plataforma d where p_host = d.dominio or p_host like '%.' || d.dominio) then
    raise exception 'Esa dirección ya es de Tavrix. Escribe un dominio que sea tuyo.';
  end if;
  if not privado.contar_intento('dominios de ' || p_company, 100, interval '1 hour') then
    raise exception 'Son demasiados intentos. Espera una hora y vuelve a probar.';
  end if;
  -- Of two restaurants that ask at the same moment, one is the first; and two tabs of one count its domains together.
  perform pg_advisory_xact_lock(hashtextextended('dominio ' || p_host, 0));
  perform from public.companies c where c.id = p_company for no key update;

  insert into public.company_domains (company_id, host, estado) values (p_company, p_host, 'reto') on conflict do nothing;
  disputado = exists (
    select from public.company_domains d where d.host = p_host and d.company_id <> p_company and d.estado <> 'reto');
  update public.company_domains d set estado = 'pendiente'
  where d.company_id = p_company and d.host = p_host and d.estado = 'reto' and not disputado;
  if (select count(*) from public.company_domains d where d.company_id = p_company and d.estado <> 'reto') > 10 then
    raise exception 'Ya tienes 10 dominios. Desconecta uno que no uses.';
  end if;
  delete from public.company_domains d where d.company_id = p_company and d.host in (
    select e.host from public.company_domains e where e.company_id = p_company and e.estado = 'reto'
    order by e.created_at desc, e.host offset 10);
  select d.txt_valor, disputado and d.estado = 'reto' into codigo, disputado
  from public.company_domains d where d.company_id = p_company and d.host = p_host;
  return jsonb_build_object('disputado', disputado, 'codigo', codigo);
end $$;

-- Whether the caller may add somebody to a branch. Gives the restaurant.
create or replace function public.equipo_permitir_alta(p_branch uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin();
begin
  perform privado.exigir_vigente(empresa);
  if not (p_branch is null or p_branch = any (privado.sucursales())) then
    raise exception 'Esa sucursal no existe';
  end if;
  -- Each is an account with a password to work out.
  if not privado.contar_intento('altas de ' || empresa, 200, interval '1 day') then
    raise exception 'Ya agregaste a muchas personas hoy. Sigue mañana.';
  end if;
  return empresa;
end $$;

-- The restaurant in which somebody is alone and nothing has ever been sold: anybody opens one with a stranger's address.
create or replace function privado.sin_estrenar(persona uuid) returns uuid language sql stable set search_path = ''
as $$
  select p.company_id from public.profiles p
  where p.user_id = persona
    and not exists (select from public.profiles o where o.company_id = p.company_id and o.user_id <> persona)
    and not exists (select from public.orders o where o.company_id = p.company_id)
$$;

-- For somebody who has just come in so: the account is his from now on, whoever made it. Gives the restaurant that did,
-- for he may never have heard of it, until he says that he works there; also one that was opened with his address, as long as
-- nobody has finished its first steps.
create or replace function public.cuenta_probada(p_trabajo_ahi boolean default false) returns text language plpgsql security definer
set search_path = ''
as $$
declare
  restaurante text;
begin
  perform privado.exigir_sesion();
  if privado.vino_por_correo() then
    restaurante = (select e.name from public.profiles p
      join public.companies e on e.id = p.company_id
      join auth.users a on a.id = p.user_id
      where p.user_id = auth.uid() and not p_trabajo_ahi
        and (a.raw_app_meta_data ?| '{alta,clave_ajena}'
          or e.onboarding_completed_at is null and e.id = privado.sin_estrenar(p.user_id)));
    update auth.users a set raw_app_meta_data = a.raw_app_meta_data - 'clave_ajena' - case when p_trabajo_ahi then 'alta' else '' end
    where a.id = auth.uid() and a.raw_app_meta_data ?| '{alta,clave_ajena}';
  end if;
  -- The account may have another address since a moment ago.
  update public.profiles p set email = a.email from auth.users a
  where a.id = auth.uid() and p.user_id = a.id and p.email is distinct from a.email;
  return restaurante;
end $$;

-- Gives somebody his address back that a restaurant has used without him: he could neither order there nor open a restaurant
-- with it. What was done under its account stays there, shut; a restaurant that was only ever his goes.
create or replace function public.equipo_salir() returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := (select p.company_id from public.profiles p where p.user_id = auth.uid());
  nuevo text := auth.uid() || '@sin-correo.invalid';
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
  update public.profiles p set email = nuevo where p.user_id = auth.uid();
  perform privado.bloquear_cuentas(array[auth.uid()]);
  perform privado.exigir_que_quede_admin(empresa);
end $$;

-- Where people can be reached: one's own, and for whoever runs a branch the team's.
create or replace function public.contactos_del_equipo() returns table (user_id uuid, email text, phone text)
language sql stable security definer set search_path = ''
as $$
  select p.user_id, p.email, p.phone from public.profiles p
  where p.user_id = (select auth.uid())
    or p.company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'encargado'))
      and p.user_id not in (select privado.pantallas())
$$;

-- Prepares an order from the site, or gives the refusal. An exception would take back the count of coupons that were missed,
-- and a script find every one by orders that cost more than it says.
create or replace function privado.preparar_o_rechazar(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[], out rechazo jsonb) language plpgsql set search_path = ''
as $$
declare
  nuevo record;
  mensaje text;
  pista text;
  detalle text;
begin
  select * into nuevo from privado.preparar_pedido_web(empresa, solicitud, usuario, visitante);
  pedido = nuevo.pedido;
  lineas = nuevo.lineas;
exception when raise_exception then
  get stacked diagnostics mensaje = message_text, pista = pg_exception_hint, detalle = pg_exception_detail;
  perform privado.revisar_cupon(empresa, solicitud ->> 'cupon', usuario, visitante);
  rechazo = privado.rechazar(mensaje, nullif(pista, ''), nullif(detalle, ''));
end $$;

-- An order that is paid at the branch or at the door.
create or replace function public.pedir_en_linea(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
  p_prueba_de uuid default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.llave_de_solicitud(p_solicitud, p_visitante);
  huella text := privado.huella_de_solicitud(p_solicitud, p_usuario);
  pedido public.orders := privado.pedido_anterior(p_company, llave, huella);
  nuevo record;
  aviso text := privado.aviso_de_repetido(pedido);
begin
  if pedido.id is null then
    select * into nuevo from privado.preparar_o_rechazar(p_company, p_solicitud, p_usuario, p_visitante);
    if nuevo.rechazo is not null then
      return nuevo.rechazo;
    end if;
    pedido = nuevo.pedido;
    pedido.solicitud_key = llave;
    pedido.solicitud_huella = huella;
    pedido.notes = privado.notas_de_prueba(p_company, pedido.notes, p_prueba_de);
    pedido = privado.guardar_de_fuera(pedido, nuevo.lineas);
  end if;
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token,
    'total_a_pagar', pedido.total - pedido.discount_amount,
    'aviso', aviso, 'terminado', pedido.status in ('pagado', 'cancelado'),
    'prueba', p_prueba_de is not null and coalesce(starts_with(pedido.notes, 'PEDIDO DE PRUEBA'), false));
end $$;

-- Begins a payment: what the card service is to collect, and under which reference. Begun again with the same request it is
-- the same payment, and with its session, if it has one already, the same page of the card service.
create or replace function public.iniciar_pago_web(p_company uuid, p_solicitud jsonb, p_usuario uuid, p_visitante text,
  p_prueba_de uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  llave text := privado.llave_de_solicitud(p_solicitud, p_visitante);
  huella text := privado.huella_de_solicitud(p_solicitud, p_usuario);
  pedido public.orders := privado.pedido_anterior(p_company, llave, huella);
  pago public.pagos_web;
  nuevo record;
begin
  select * into pago from public.pagos_web w
  where w.company_id = p_company and w.solicitud_key = llave and (w.pagado_at is not null or w.vence_at > now())
  order by w.pagado_at nulls last limit 1;
  if pedido.id is not null and pago.pagado_at is null then
    raise exception 'Tu pedido ya llegó a %: se paga al recibirlo.',
        (select b.name from public.branches b where b.id = pedido.branch_id)
      using hint = 'ya_levantado';
  end if;
  if pago.solicitud_huella <> huella and pago.pagado_at is null then
    -- Changed before it was paid: `pagos_por_soltar` has named the session, which has ended. One that may still take money
    -- keeps what it holds, or the same balance and coupon would pay for two meals.
    update public.pagos_web w set vence_at = now() where w.p = pago.p and w.sesion_pago is null;
    if not found then
      raise exception 'Tu pago anterior sigue abierto. Espera un momento y vuelve a intentarlo.';
    end if;
    pago = null;
  end if;
  if pago.p is null then
    select * into nuevo from privado.preparar_o_rechazar(p_company, p_solicitud, p_usuario, p_visitante);
    if nuevo.rechazo is not null then
      return nuevo.rechazo;
    end if;
    pedido = nuevo.pedido;
    if pedido.total = pedido.discount_amount then
      raise exception 'No queda nada por pagar con tarjeta: elige otra forma de pago';
    end if;
    pedido.notes = privado.notas_de_prueba(p_company, pedido.notes, p_prueba_de);
    delete from public.pagos_web where p in (
      select w.p from public.pagos_web w where w.pagado_at is null and w.created_at < now() - interval '90 days'
      order by w.created_at limit 3 for update skip locked);
    insert into public.pagos_web (company_id, customer_id, solicitud_key, solicitud_huella, solicitud, monto, saldo)
    values (p_company, pedido.customer_id, llave, huella,
      jsonb_build_object('pedido', jsonb_strip_nulls(to_jsonb(pedido)), 'lineas', to_jsonb(nuevo.lineas)),
      pedido.total - pedido.discount_amount, pedido.club_usado)
    returning * into pago;
  elsif pago.pagado_at is null then
    perform privado.exigir_total(p_company, p_solicitud, pago.monto);
  end if;
  if pago.pagado_at is null and pago.sesion_pago is null then
    -- The first try did not reach the card service, which opens no session that ends within half an hour.
    update public.pagos_web w set vence_at = now() + interval '1 hour' where w.p = pago.p returning * into pago;
  end if;
  return jsonb_build_object('p', pago.p, 'monto', pago.monto, 'vence_at', pago.vence_at, 'sesion_pago', pago.sesion_pago,
    'pagado', pago.pagado_at is not null,
    'restaurante', (select e.name from public.companies e where e.id = p_company),
    'moneda', (select e.currency from public.companies e where e.id = p_company));
end $$;

-- Asked by the authentication server before a link in a mail leads to a restaurant's host, where the account has been in
-- use: the link carries its keys. A domain changes hands, and what reaches it the restaurant can read, so only its own
-- people are sent there: its staff, customers who are no restaurant's staff, and who signs up there just now (`sitio`). The
-- platform's own people stay with it.
create or replace function auth_hooks.redireccion_permitida(host text, cuenta uuid) returns boolean language sql stable
security definer set search_path = ''
as $$
  select not exists (select from public.platform_admins a where a.user_id = cuenta)
    and (exists (select from privado.dominios_plataforma d where nombre like '%.' || d.dominio)
      or exists (select from public.company_domains d
        -- One that the restaurant has lost leads to a stranger.
        where d.host in (nombre, regexp_replace(nombre, '^www\.', '')) and d.verified_at is not null and d.estado = 'activo'
          and coalesce(
            (select p.company_id = d.company_id from public.profiles p
              where p.user_id = cuenta and p.company_id is not null),
            (select bool_or(c.company_id = d.company_id) from public.customers c where c.user_id = cuenta),
            (select u.email_confirmed_at is null and u.raw_app_meta_data ->> 'sitio' = nombre
              from auth.users u where u.id = cuenta))))
  from (select privado.nombre_de_host(redireccion_permitida.host) as nombre) n
$$;

-- The restaurant for which a letter to one of its guests speaks, who may never have heard of the platform: the one where the
-- letter's link leads, or else the last whose guest he became. Null for everybody else, for a new restaurant, and for a name
-- that a mail program would show as a link or that can be called: anybody opens one and types a stranger's address.
create or replace function auth_hooks.restaurante_de(host text, cuenta uuid) returns text language sql stable security definer
set search_path = ''
as $$
  select regexp_replace(left(e.name, 80), '\s+', ' ', 'g') from public.companies e
  where e.name !~* '[/@]|\.[a-z]{2}|(\d\D{0,2}){7}' and privado.reparo_al_nombre(e.name) is null and not privado.es_nueva(e.id)
    and e.id = coalesce(privado.empresa_de_host(host),
      (select c.company_id from public.customers c where c.user_id = cuenta order by c.created_at desc, c.id limit 1))
    and not exists (select from public.user_roles r where r.user_id = cuenta)
    and not exists (select from public.platform_admins a where a.user_id = cuenta)
    and (exists (select from public.customers c where c.user_id = cuenta)
      or exists (select from auth.users u where u.id = cuenta and u.raw_user_meta_data ->> 'is_customer' = 'true'))
$$;

-- What a coupon is worth to somebody, or why nothing. Null: none was typed. A visitor may miss thirty times in ten
-- minutes, or a script would find every coupon that there is.
create or replace function privado.revisar_cupon(empresa uuid, escrito text, usuario uuid, visitante text,
  cotizando boolean default false) returns jsonb
language plpgsql set search_path = ''
as $$
declare
  cupon public.cupones;
begin
  cupon.codigo = left(regexp_replace(upper(escrito), '[^A-Z0-9]', '', 'g'), 30);
  if coalesce(cupon.codigo, '') = '' then
    return null;
  end if;
  select * into cupon from public.cupones c
  where c.company_id = empresa and c.codigo = cupon.codigo and c.activo;
  return case
    when visitante is not null and not privado.contar_de_direccion('cupon ' || empresa, visitante, 30,
      interval '10 minutes', case when cupon.codigo is null then 1 else 0 end)
      then jsonb_build_object('mensaje', 'Demasiados intentos con cupones. Espera 10 minutos.')
    when cupon.porcentaje is null then jsonb_build_object('mensaje', 'Ese cupón no existe o ya terminó')
    when not cupon.es_bienvenida then to_jsonb(cupon)
    when usuario is null then jsonb_build_object('mensaje', 'Ese cupón es para tu primer pedido con cuenta.')
    -- Accounts cost nothing, and numbers do: where the restaurant has them proven, each has one welcome.
    when privado.verifica_telefonos(empresa) and not exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and k.telefono_verificado)
      then jsonb_build_object('mensaje', 'Verifica tu teléfono en Mi cuenta para usar ese cupón.')
    -- By the number that the order went with: its account may have proven another one since.
    when privado.verifica_telefonos(empresa) and exists (
      select from public.customers k
      join public.orders o on o.company_id = empresa and privado.numero_buscado(o.customer_phone) = privado.numero_buscado(k.phone)
        and starts_with(o.discount_reason, 'Cupón ') and o.customer_id <> k.id
        and o.status <> 'cancelado' and 'Cupón ' || cupon.codigo = any (string_to_array(o.discount_reason, ' + '))
      where k.company_id = empresa and k.user_id = usuario)
      then jsonb_build_object('mensaje', 'Ese cupón ya se usó con tu teléfono')
    when exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and (
        -- What a promotion made cheaper than the coupon would have does not use it up.
        exists (select from public.orders o where o.customer_id = k.id and o.status <> 'cancelado'
          and o.created_at >= coalesce(k.cuenta_desde, k.created_at)
          and (o.source = 'web' and o.discount_amount > o.club_usado and not starts_with(o.discount_reason, 'Cupón ')) is not true)
        -- A payment that was begun ends when he orders in another way.
        or not cotizando and exists (select from public.pagos_web w where w.customer_id = k.id and w.pagado_at is null and w.vence_at > now())))
      then jsonb_build_object('mensaje', 'Ese cupón era para tu primer pedido')
    else to_jsonb(cupon) end;
end $$;

revoke select on public.profiles from authenticated;
grant select (id, user_id, company_id, full_name, bio, avatar_url, created_at, updated_at) on public.profiles to authenticated;
grant update (full_name, phone, bio, avatar_url, updated_at) on public.profiles to authenticated;

grant execute on function public.contactos_del_equipo to authenticated;

-- <<<
