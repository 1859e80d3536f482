-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Where the restaurant's point of sale will be, seen from the page that asks. Null: too many have signed up from there.
create or replace function public.alta_permitir(p_slug text, p_origen text, p_visitante text) returns text language plpgsql
security definer set search_path = ''
as $$
declare
  pagina text[] := regexp_match(p_origen, '^(https?://)(?:www\.|app\.)?([a-z0-9.-]+)(:\d+)?$');
  -- An IPv6 line has thousands of networks.
  linea text := substring(p_visitante from '^[0-9a-f]+:[0-9a-f]+:[0-9a-f]+:');
begin
  -- Room for an evening at which a chamber of commerce has all its members sign up over one Wi-Fi.
  if not privado.contar_intento('altas de restaurantes desde ' || p_visitante, 30, interval '1 hour')
    or linea is not null
      and not privado.contar_intento('altas de restaurantes desde ' || linea, 150, interval '1 hour')
  then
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

-- The domain under which restaurants have their addresses: a deployment's own before the one that every project begins
-- with, and localhost on a machine that has none.
create or replace function privado.dominio_principal() returns text language sql stable set search_path = ''
as $$
  select d.dominio from privado.dominios_plataforma d
  order by d.dominio = 'localhost', d.dominio = 'tavrix.mx', d.dominio limit 1
$$;

-- Where links to the restaurant's site begin: at the address of the page that asked, if that is the restaurant's own.
create or replace function privado.sitio_publico(empresa uuid, origen text) returns text language sql stable set search_path = ''
as $$
  select case
    when privado.empresa_de_host(substring(origen from '^https?://([^/@\s]+)$')) = empresa then origen
    else 'https://' || coalesce(
      (select d.host from public.company_domains d where d.company_id = empresa and d.verified_at is not null
        order by d.host limit 1),
      (select c.slug || '.' || privado.dominio_principal() from public.companies c where c.id = empresa)) end
$$;

-- The name that the records of a restaurant's domains lead to.
create or replace function public.dominio_destino(p_company uuid) returns text language sql stable security definer
set search_path = ''
as $$
  select c.slug || '.' || privado.dominio_principal() from public.companies c where c.id = p_company
$$;

-- Where the card service may send a payer back to: the page that asks, when it is the restaurant's, or else the restaurant's
-- own site. Anything else would learn the payment's reference.
create or replace function public.sitio_de_regreso(p_company uuid, p_host text) returns text language sql stable security definer
set search_path = ''
as $$
  select case when privado.empresa_de_host(p_host) = p_company then p_host else coalesce(
    (select d.host from public.company_domains d where d.company_id = p_company and d.verified_at is not null
      order by d.principal desc, d.host limit 1),
    (select e.slug || '.' || privado.dominio_principal() from public.companies e where e.id = p_company))
  end
$$;

-- <<<
