-- A restaurant's own domains. Only the edge function `dominio-propio` calls these: it looks into a domain's records and
-- says here what it found. A row in the state 'reto' is a code given to somebody who asked for what is in another
-- restaurant's list; it is in nobody's.

-- Browsers keep the sessions of a page under its host: whoever gets the domain next would read them, and be the restaurant's
-- administrator. So they end with the domain, or once it leads elsewhere: where it leads nowhere for a moment nobody reads them.
-- The hosted service notes no host, and there none ends.
create function privado.cerrar_sesiones_del_dominio() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  delete from auth.sessions s where s.tag in (old.host, regexp_replace(old.host, '^www\.', ''));
  return null;
end $$;
create trigger cerrar_sesiones_al_irse after update on public.company_domains for each row
  when (old.verified_at is not null and (new.verified_at is null
    or new.revision #>> '{guia,dns,mensaje}' <> coalesce(old.revision #>> '{guia,dns,mensaje}', '')))
  execute function privado.cerrar_sesiones_del_dominio();
create trigger cerrar_sesiones_al_quitarlo after delete on public.company_domains for each row
  when (old.verified_at is not null) execute function privado.cerrar_sesiones_del_dominio();

-- The name that the records of a restaurant's domains lead to.
create function public.dominio_destino(p_company uuid) returns text language sql stable security definer
set search_path = ''
as $$
  select c.slug || '.' || privado.dominio_principal() from public.companies c where c.id = p_company
$$;

-- Puts a domain into the restaurant's list, unless it stands in another one's. Tells whether it does, and the code by which
-- the restaurant can prove that the domain is its own.
create function public.dominio_pedir(p_company uuid, p_host text) returns jsonb language plpgsql security definer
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

-- Gives the domain to the restaurant whose code stands among its records (`p_txt`, null when nobody could look): only who
-- runs the domain can write there. Another one keeps what it has proved for as long as its own code stands there too.
-- Tells whether the domain is proved to be this restaurant's ('propio') or another's ('ajeno').
create function public.dominio_demostrar(p_company uuid, p_host text, p_txt text[]) returns text language plpgsql
set search_path = ''
as $$
declare
  propio public.company_domains;
begin
  perform pg_advisory_xact_lock(hashtextextended('dominio ' || p_host, 0));
  select * into propio from public.company_domains d where d.company_id = p_company and d.host = p_host;
  if propio.verified_at is not null then
    return 'propio';
  end if;
  if exists (select from public.company_domains d where d.host = p_host and d.company_id <> p_company
    and d.verified_at is not null and coalesce(d.txt_valor = any (p_txt), true))
  then
    return 'ajeno';
  end if;
  if propio.txt_valor = any (p_txt) then
    update public.company_domains d set verified_at = null, principal = false, estado = 'pendiente', revision = null
    where d.host = p_host and d.company_id <> p_company and d.estado <> 'reto';
    update public.company_domains d set verified_at = now(), estado = 'pendiente', error = null
    where d.company_id = p_company and d.host = p_host;
    return 'propio';
  end if;
  return 'sin_prueba';
end $$;

create function public.dominio_hacer_principal(p_company uuid, p_host text) returns void language plpgsql
set search_path = ''
as $$
begin
  perform from public.companies c where c.id = p_company for no key update;
  if not exists (select from public.company_domains d
    where d.company_id = p_company and d.host = p_host and d.verified_at is not null)
  then
    raise exception 'Primero demuestra que el dominio es tuyo.';
  end if;
  update public.company_domains d set principal = false where d.company_id = p_company and d.principal;
  update public.company_domains d set principal = true
  where d.company_id = p_company and d.host = p_host and d.verified_at is not null;
end $$;

-- Whether a certificate may be ordered for the host. Issuers give some 50 a week for all addresses under the platform's domain,
-- and anybody can open a restaurant: those whose administrator has confirmed his address share 35 until they sell, and what
-- has once had its certificate goes on having it. For a restaurant's own domain its own 50 count.
create function public.certificado_permitir(p_host text) returns boolean language plpgsql security definer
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

-- The domains whose turn it is to be looked after while nobody has their page open: the restaurant's visits are sent to the
-- main one, and it may lead here no more. One that is being connected comes more often during its first week.
create function privado.dominios_pendientes() returns setof public.company_domains language sql stable
set search_path = ''
as $$
  select d.* from public.company_domains d
  where d.estado <> 'reto' and coalesce(d.vigilado_at, d.created_at) < now() - case
    when d.estado = 'pendiente' and d.created_at > now() - interval '7 days' then interval '10 minutes'
    else interval '50 minutes' end
$$;
revoke execute on function privado.dominios_pendientes from public, anon, authenticated;

-- Gives out the next ones, each to one caller. They are marked first: a domain that makes the check fail must not hold up the others.
create function public.dominios_tomar() returns table (company_id uuid, host text) language sql security definer
set search_path = ''
as $$
  update public.company_domains d set vigilado_at = now()
  from (
    select x.company_id, x.host from public.company_domains x
    where (x.company_id, x.host) in (select p.company_id, p.host from privado.dominios_pendientes() p)
    order by x.vigilado_at nulls first limit 20 for update skip locked
  ) p
  where d.company_id = p.company_id and d.host = p.host
  returning d.company_id, d.host
$$;
