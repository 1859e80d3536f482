-- A restaurant signs up. The edge function signup-company makes the account of its administrator and asks here for all the
-- rest; the page asks beforehand whether an address is free.

-- Names that no restaurant may take: they are, or could be taken for, an address of the platform itself. The page knows
-- the same ones in `subdominio.ts`.
create function privado.subdominios_reservados() returns text[] language sql immutable set search_path = ''
as $$
  select string_to_array('www www1 www2 app apps api admin administrador administracion plataforma platform tavrix mail '
    'email correo smtp imap pop ftp cdn static assets img images media files docs help ayuda soporte support status '
    'estado blog dev staging test tests demo beta qa sandbox preview auth login logout registro signup alta cuenta '
    'account billing pagos cobro cobros facturacion dashboard pos caja cocina kitchen sistema system root ns ns1 ns2 mx '
    'webmail panel console consola portal m mobile legal privacidad terminos contacto precios pricing about nosotros ws '
    'wss socket realtime functions storage supabase caddy _caddy restablecer seguir p', ' ')
$$;

-- Whether people would take this name for the platform's own: it is in it, or one of the reserved ones is all of it. Owners
-- would trust whoever writes to them under it. Letters of other alphabets that look the same are taken for ours.
create function privado.suena_a_plataforma(nombre text) returns boolean language sql immutable set search_path = ''
as $$
  select replace(privado.en_palabras(translate(normalize(nombre, nfkc), 'ТтΤτАаΑαѴѵΝνгІіΙιıl1|łŁ丨ㅣᅵХхΧχ×', 'ttttaaaavvvvriiiiiiiiiiiiixxxxx')), ' ', '')
      like '%tavrix%'
    or privado.subdominio_de(nombre) = any (privado.subdominios_reservados())
$$;

-- Why a restaurant cannot be called so; null when it can. Its name signs its letters and messages, so the rule for addresses
-- holds for it too. There is always one more letter that looks like ours: names have those that Spanish names have, under
-- whatever accent, and beside them whole words as an Asian kitchen writes them.
create function privado.reparo_al_nombre(nombre text) returns text language sql immutable set search_path = ''
as $$
  select case
    when privado.suena_a_plataforma(nombre) then 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.'
    when letras ~ '[^ -~\u00a1-\u00ac\u00ae-\u00ffĐđıŁłŒœ\u200d\u2010-\u2027\u2030-\u205e\u20a0-\u20c0\u2190-\u27bf\ufe0f\U0001f300-\U0001faff]'
      then 'Escribe el nombre de tu restaurante con las letras del español.' end
  from (select regexp_replace(normalize(nombre, nfkd),
    '[\u0300-\u036f]|(?<![a-z\u0300-\u036f])[\u1100-\u11ff\u3005-\u3007\u3040-\u30ff\u3400-\u9fff]+(?![a-z])', '', 'gi') as letras) l
$$;

create function privado.exigir_nombre_propio() returns trigger language plpgsql set search_path = ''
as $$
begin
  if privado.reparo_al_nombre(new.name) is not null then
    raise exception '%', privado.reparo_al_nombre(new.name);
  end if;
  return new;
end $$;
create trigger exigir_nombre_propio before update of name on public.companies
  for each row when (old.name <> new.name) execute function privado.exigir_nombre_propio();

-- Why an address cannot be had: 'invalid', 'reserved' or 'taken'; null when it can.
create function privado.falta_en_subdominio(slug text) returns text language sql stable set search_path = ''
as $$
  select case
    when (slug ~ '^[a-z0-9]+(-[a-z0-9]+)*$' and length(slug) between 3 and 40) is not true then 'invalid'
    when privado.suena_a_plataforma(slug) then 'reserved'
    when exists (select from public.companies c where c.slug = falta_en_subdominio.slug) then 'taken' end
$$;

-- A name as an address, cut to what fits before the `resto` that follows it.
create function privado.subdominio_de(nombre text, resto text default '') returns text language sql immutable
set search_path = ''
as $$
  select rtrim(left(replace(privado.en_palabras(
    replace(replace(replace(translate(lower(nombre), 'ıłđø', 'ildo'), 'æ', 'ae'), 'œ', 'oe'), 'ß', 'ss')),
    ' ', '-'), 40 - length(resto)), '-') || resto
$$;

-- Up to three free addresses that the restaurant would recognise as its own.
create function privado.subdominios_libres(slug text, nombre text) returns text[] language sql stable
set search_path = ''
as $$
  select array(
    select propuesta from (
      select propuesta, min(lugar) as lugar
      from (select coalesce(nullif(privado.subdominio_de(slug), ''), privado.subdominio_de(nombre)) as base) b
      cross join lateral unnest(
        array[privado.subdominio_de(nombre), privado.subdominio_de(base),
          privado.subdominio_de(base, '-restaurante'), privado.subdominio_de(base, '-oficial'),
          privado.subdominio_de('somos ' || base)]
        || array(select privado.subdominio_de(base, '-' || n) from generate_series(2, 99) n)
      ) with ordinality p (propuesta, lugar)
      where base <> ''
      group by propuesta
    ) p
    where privado.falta_en_subdominio(propuesta) is null
    order by lugar limit 3)
$$;

create function public.slug_disponible(p_slug text, p_nombre text default null) returns jsonb language sql stable
security definer set search_path = ''
as $$
  select case when falta is null then jsonb_build_object('available', true)
    else jsonb_build_object('available', false, 'reason', falta,
      'suggestions', privado.subdominios_libres(left(p_slug, 80), left(p_nombre, 80))) end
  from (select privado.falta_en_subdominio(lower(btrim(p_slug))) as falta) f
$$;
grant execute on function public.slug_disponible to anon, authenticated;

-- Where the restaurant's point of sale will be, seen from the page that asks. Null: too many have signed up from there.
create function public.alta_permitir(p_slug text, p_origen text, p_visitante text) returns text language plpgsql
security definer set search_path = ''
as $$
declare
  pagina text[] := regexp_match(p_origen, '^(https?://)(?:www\.|app\.)?([a-z0-9.-]+)(:\d+)?$');
begin
  -- Room for an evening at which a chamber of commerce has all its members sign up over one Wi-Fi.
  if not privado.contar_de_direccion('altas de restaurantes desde', p_visitante, 30, interval '1 hour') then
    return null;
  end if;
  if pagina[2] = '127.0.0.1' then
    pagina[2] = 'localhost';
  end if;
  if not exists (select from privado.dominios_plataforma d where d.dominio = pagina[2]) then
    pagina = array['https://', privado.dominio_principal(), null];
  end if;
  return concat(pagina[1], p_slug, '.', pagina[2], pagina[3], '/pos');
end $$;

-- What keeps a form from opening a restaurant whatever its mail addresses are, as `slug_disponible` says it; null for a
-- country that is not offered. Asked before the accounts: whoever could have a form refused for another reason would learn
-- which addresses have one, and leave no trace. An address that the same form has taken before is free for it.
create function public.alta_revisar(p_slug text, p_nombre text, p_pais text, p_correos text[]) returns jsonb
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

-- The account with this address that nobody has proven to be his yet.
create function public.alta_sin_confirmar(p_correo text) returns uuid language sql stable security definer
set search_path = ''
as $$ select u.id from auth.users u where lower(u.email) = lower(btrim(p_correo)) and u.email_confirmed_at is null $$;

-- Opens the restaurant of an account that is yet to be confirmed, or of somebody who has ordered in other restaurants and has
-- shown his password, with all it needs to sell the same evening. Sent again, as when the answer got lost, it opens no second
-- one: the last form counts until the address is confirmed. Gives what `slug_disponible` says when the
-- address is gone, and null for a country that is not offered. `p_equivocada` is the account of the same form with a mistyped
-- address, which is let go together with this one being made, or not at all.
create function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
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
    perform privado.equipar_sucursal(sucursal);
    insert into public.platform_audit (action, target, company_id, details, actor_email)
    values ('empresa.alta', p_slug, empresa, jsonb_build_object('pais', p_pais, 'acepta_terminos', true), correo);
  end if;
  -- Nobody has said that it gives money back: the club waits for its owner, with amounts that mean something in his currency,
  -- which the last form may have changed.
  update public.club_config c set activo = false, umbral_oro = default, minimo_uso = default, bono_bienvenida = default,
    bono_compra_min = default
  where c.company_id = empresa;
  update public.club_config c set umbral_oro = privado.como_en_mexico(empresa, c.umbral_oro),
    minimo_uso = privado.como_en_mexico(empresa, c.minimo_uso),
    bono_bienvenida = privado.como_en_mexico(empresa, c.bono_bienvenida),
    bono_compra_min = privado.como_en_mexico(empresa, c.bono_compra_min)
  where c.company_id = empresa;
  perform public.equipo_guardar(empresa, p_usuario, p_dueno, p_telefono, 'admin', array[sucursal]);
  return jsonb_build_object('available', true);
end $$;

-- Takes back the account of a sign-up that failed. Where only the answer got lost the restaurant is there, and stays.
create function public.alta_deshacer(p_usuario uuid) returns void language sql security definer set search_path = ''
as $$
  delete from auth.users u where u.id = p_usuario and u.email_confirmed_at is null
    and not exists (select from public.profiles p where p.user_id = u.id)
$$;

-- Takes back a sign-up whose mail went to a mistyped address, with its restaurant: the same form comes with the right one.
-- Whoever got the mail instead cannot come in by it any more.
create function public.alta_soltar(p_usuario uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid;
begin
  select p.company_id into empresa from auth.users u join public.profiles p on p.user_id = u.id
  where u.id = p_usuario and u.email_confirmed_at is null and u.last_sign_in_at is null
    and not exists (select from public.profiles o where o.company_id = p.company_id and o.user_id <> u.id)
  for update of u;
  if found then
    delete from public.companies c where c.id = empresa;
    delete from auth.users u where u.id = p_usuario;
  end if;
end $$;

-- Gives addresses back that nobody has come for in a week: somebody mistyped his mail address, and signs up once more. A
-- restaurant in which anything has happened stays.
create function privado.olvidar_altas() returns void language plpgsql set search_path = ''
as $$
declare
  alta record;
begin
  for alta in
    select u.id as usuario, a.company_id as empresa from public.platform_audit a
    join auth.users u on u.email = a.actor_email
    where a.action = 'empresa.alta' and a.created_at < now() - interval '7 days' and a.company_id is not null
      and u.email_confirmed_at is null and u.last_sign_in_at is null
      and (select array_agg(p.user_id) from public.profiles p where p.company_id = a.company_id) = array[u.id]
      -- He may have just asked for another link.
      and not exists (select from auth.one_time_tokens t where t.user_id = u.id and t.created_at > now() - interval '1 day')
    for update of u skip locked
  loop
    begin
      delete from public.companies c where c.id = alta.empresa;
      delete from auth.users u where u.id = alta.usuario;
    exception when foreign_key_violation then
      null;
    end;
  end loop;
end $$;
revoke execute on function privado.olvidar_altas from public, anon, authenticated;
