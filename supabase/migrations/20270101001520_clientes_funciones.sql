-- The restaurant's customer book, and how everybody in it is written to at once.

-- Whom a mass mail has reached. By the address, because one person may stand in the book several times.
create table privado.correos_masivos (
  envio uuid not null,
  correo text not null,
  created_at timestamptz not null default now(),
  primary key (envio, correo)
);
create index on privado.correos_masivos (created_at);

create function privado.mismo_correo(correo text) returns text language sql immutable set search_path = ''
as $$ select lower(btrim(correo)) $$;
create index on public.customers (company_id, privado.mismo_correo(email)) where email is not null;

-- ---------------------------------------------------------------------------------------------------------
-- The book

-- These customers, or the first ones with this in their name or number, or all: each with the addresses and with what was
-- paid for in any branch.
create function public.libro_de_clientes(p_clientes uuid[] default null, p_busca text default null)
returns table (id uuid, name text, phone text, email text, notes text, user_id uuid, source text,
  acepta_promos boolean, created_at timestamptz, addresses json, pedidos integer, gastado numeric, ultimo timestamptz)
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return query
    select k.id, k.name, k.phone, k.email, k.notes, k.user_id, k.source, k.acepta_promos, k.created_at,
      coalesce(d.lista, '[]'), coalesce(c.pedidos, 0), coalesce(c.gastado, 0), c.ultimo
    from public.customers k
    left join lateral (
      select json_agg(json_build_object('id', a.id, 'address', a.address, 'cross_streets', a.cross_streets,
        'notes', a.notes, 'is_default', a.is_default) order by a.is_default desc, a.id) as lista
      from public.customer_addresses a where a.company_id = k.company_id and a.customer_id = k.id
    ) d on true
    left join lateral (
      select count(*)::integer as pedidos, sum(o.total - o.discount_amount) as gastado, max(o.created_at) as ultimo
      from public.orders o where o.customer_id = k.id and o.status = 'pagado'
    ) c on true
    where k.company_id = privado.empresa() and (p_clientes is null or k.id = any (p_clientes))
      and (p_busca is null or strpos(k.phone, p_busca) > 0 or strpos(lower(k.name), lower(p_busca)) > 0)
    order by k.name, k.id limit case when p_busca is not null then 50 end;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Mail

-- Where links to the restaurant's site begin: at the address of the page that asked, if that is the restaurant's own.
create function privado.sitio_publico(empresa uuid, origen text) returns text language sql stable set search_path = ''
as $$
  select case
    when privado.empresa_de_host(substring(origen from '^https?://([^/@\s]+)$')) = empresa then origen
    else 'https://' || coalesce(
      (select d.host from public.company_domains d where d.company_id = empresa and d.verified_at is not null
        order by d.host limit 1),
      (select c.slug || '.' || d.dominio from public.companies c, privado.dominios_plataforma d
        where c.id = empresa order by d.dominio = 'localhost', d.dominio limit 1)) end
$$;

-- What a mail with promotions needs to know of the restaurant; refuses a customer who is not to get one.
create function public.carta_de_promocion(p_customer uuid, p_correo text, p_origen text) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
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

-- Whether a mass mail has still to go to this address. The platform's own account with the mail service is shared by all
-- restaurants, so none of them may use it up; and anybody can sign up a restaurant, write strangers into its book and have
-- us send them what he likes. So new ones send little, each and all together, unless it is by an account of their own
-- (`p_cuenta_propia`).
create function public.correo_por_mandar(p_company uuid, p_envio uuid, p_correo text, p_cuenta_propia boolean)
returns boolean
language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from privado.correos_masivos m
    where m.envio = p_envio and m.correo = privado.mismo_correo(p_correo)) then
    return false;
  end if;
  if not privado.contar_intento('correo masivo ' || p_company, 100000, interval '1 day') then
    raise exception 'Ya se mandaron demasiados correos hoy. Sigue mañana.' using detail = 'sin_cupo';
  end if;
  if not p_cuenta_propia and privado.es_nueva(p_company)
    and not (privado.contar_intento('correo de nuevo ' || p_company, 200, interval '1 day')
      and privado.contar_intento('correo de nuevos', 5000, interval '1 day'))
  then
    raise exception 'Tu restaurante es nuevo y por hoy ya no puede mandar más correos desde Tavrix. Sigue mañana, o conecta tu propia cuenta de correo en Integraciones.'
      using detail = 'sin_cupo';
  end if;
  return true;
end $$;

create function public.correo_mandado(p_envio uuid, p_correo text) returns void language plpgsql security definer
set search_path = ''
as $$
begin
  -- A mail that was left halfway is taken up again within a day.
  delete from privado.correos_masivos where ctid in (
    select m.ctid from privado.correos_masivos m where m.created_at < now() - interval '3 days'
    order by m.created_at limit 5 for update skip locked);
  insert into privado.correos_masivos (envio, correo) values (p_envio, privado.mismo_correo(p_correo))
  on conflict do nothing;
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Notices on customers' phones

-- The restaurant whose customers the caller may send a notice to; of one branch only if it is the restaurant's.
create function public.push_permitir(p_branch uuid) returns uuid language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if p_branch is not null and not exists (
    select from public.branches b where b.id = p_branch and b.company_id = privado.empresa()) then
    raise exception 'Esa sucursal ya no existe';
  end if;
  return privado.empresa();
end $$;

-- The next phones that a campaign has to reach, after those that it has reached.
create function public.push_siguientes(p_company uuid, p_campaign uuid, p_branch uuid, p_cuantos integer) returns jsonb
language plpgsql stable set search_path = ''
as $$
declare
  campana public.push_campaigns := (
    select c from public.push_campaigns c where c.id = p_campaign and c.company_id = p_company);
begin
  return jsonb_build_object('desde', coalesce(campana.avance, ''), 'tokens', (
    select coalesce(jsonb_agg(t.token), '[]') from (
      select d.token from public.device_tokens d left join public.customers k on k.id = d.customer_id
      where d.company_id = p_company and d.enabled and d.token > coalesce(campana.avance, '')
        and (p_branch is null or d.branch_id = p_branch) and k.acepta_promos is distinct from false
      order by d.token limit p_cuantos
    ) t));
end $$;

-- Notes how far a campaign has come, and gives how many phones it has reached. Of two callers who sent to the same phones,
-- one counts. Phones that no longer have the restaurant's app are forgotten.
create function public.push_avanzar(p_company uuid, p_campaign uuid, p_title text, p_body text, p_branch uuid,
  p_desde text, p_hasta text, p_enviados integer, p_muertos text[]) returns integer language plpgsql
set search_path = ''
as $$
begin
  delete from public.device_tokens d where d.company_id = p_company and d.token = any (p_muertos);
  insert into public.push_campaigns as c (id, company_id, title, body, target, branch_id, avance, sent_count)
  values (p_campaign, p_company, p_title, p_body, case when p_branch is null then 'all' else 'branch' end, p_branch,
    p_hasta, p_enviados)
  on conflict (id) do update set avance = p_hasta, sent_count = c.sent_count + p_enviados
    where c.company_id = p_company and c.avance = p_desde;
  return (select c.sent_count from public.push_campaigns c where c.id = p_campaign and c.company_id = p_company);
end $$;

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant execute on function public.libro_de_clientes, public.carta_de_promocion, public.push_permitir to authenticated;
