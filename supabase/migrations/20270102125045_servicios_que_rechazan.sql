alter table public.company_integrations add column problema text check (problema in ('llave_rechazada', 'de_prueba')),
  add column problema_at timestamptz;
select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether the restaurant asks for a code when somebody gives a number: only with an account that can send one.
create or replace function privado.verifica_telefonos(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.company_integrations i
    where i.company_id = empresa and i.provider in ('labsmobile', 'messagebird') and i.enabled and i.problema is null
      and i.config -> 'verify_signup' = 'true'
      and case i.provider when 'labsmobile' then i.secret_hint ? 'token' and i.config ->> 'username' <> ''
        else i.secret_hint ? 'access_key' end)
$$;

-- Whether the account is one of the restaurant's own people.
create or replace function public.trabaja_en(p_company uuid, p_usuario uuid) returns boolean language sql stable set search_path = ''
as $$ select exists (select from public.user_roles u where u.user_id = p_usuario and u.company_id = p_company) $$;

-- Changes what is named of a provider's settings and secrets; null deletes one. The secrets come encrypted, each with what
-- people may see of it. For the edge functions, whose `guardarIntegracion` encrypts them.
create or replace function public.guardar_integracion(p_company uuid, p_provider text, p_config jsonb, p_llaves jsonb,
  p_enabled boolean) returns jsonb language plpgsql set search_path = ''
as $$
declare
  fila public.company_integrations;
begin
  -- Whoever saves another secret at the same moment waits here: the hints are one value.
  insert into public.company_integrations (company_id, provider) values (p_company, p_provider)
  on conflict (company_id, provider) do update set provider = excluded.provider returning * into fila;
  -- Somebody may be paying at this moment, and others may have money to get back: that goes on in the account of then.
  if p_provider = 'stripe'
    and (p_llaves <> '{}' or p_config ? 'account_id' and p_config -> 'account_id' is distinct from fila.config -> 'account_id')
    and exists (select from public.pagos_web w where w.company_id = p_company and w.created_at > now() - interval '30 days')
  then
    insert into privado.cuentas_anteriores (company_id, config, llaves)
    values (p_company, fila.config, privado.llaves_de(p_company, p_provider));
  end if;
  delete from public.company_integration_secrets s
  where s.company_id = p_company and s.provider = p_provider and p_llaves ? s.name;
  insert into public.company_integration_secrets (company_id, provider, name, value)
  select p_company, p_provider, l.key, l.value ->> 'valor' from jsonb_each(p_llaves) l where l.value <> 'null';
  update public.company_integrations i
  set enabled = coalesce(p_enabled, i.enabled),
    config = jsonb_strip_nulls(i.config || p_config),
    -- What its service said was about what was stored before.
    problema = case when p_llaves = '{}' and p_config = '{}' then i.problema end,
    secret_hint = (i.secret_hint - array(select jsonb_object_keys(p_llaves)))
      || (select coalesce(jsonb_object_agg(l.key, l.value -> 'pista'), '{}') from jsonb_each(p_llaves) l
        where l.value <> 'null')
  where i.company_id = p_company and i.provider = p_provider returning * into fila;
  return to_jsonb(fila) - 'company_id';
end $$;

-- What the restaurant's site may promise in its name: each of it is there. Orders are brought to a delivery zone alone, and the
-- site takes any only where it has been told to, and while the restaurant is not suspended.
create or replace function privado.lo_que_ofrece(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'recoger', coalesce(jsonb_agg(v.slug) filter (where v.pickup_enabled), '[]'),
    'domicilio', coalesce(jsonb_agg(v.slug) filter (where v.delivery_enabled and v.con_zona), '[]'),
    'tarjeta', exists (select from public.company_integrations i
      where i.company_id = empresa and i.provider = 'stripe' and i.enabled and i.problema is null),
    -- What stands on the page of promotions.
    'promociones', exists (select from public.promotions m where m.company_id = empresa and m.is_active)
      or exists (select from public.categories c join public.products p on p.category_id = c.id
        where c.company_id = empresa and c.name = 'Combos' and p.available and p.internal_only is not true),
    'club', exists (select from public.club_config k where k.company_id = empresa and k.activo),
    'sucursales', exists (select from public.branches b
      where b.company_id = empresa and b.is_active and b.pagina is not null))
  from (
    select b.slug, a.pickup_enabled, a.delivery_enabled,
      (select count(*) from privado.esquinas(b.delivery_zone)) >= 3 as con_zona
    from public.companies e join public.branches b on b.company_id = e.id
    join privado.business_settings a on a.branch_id = b.id
    where e.id = empresa and e.status = 'active' and b.is_active and a.web_enabled
  ) v
$$;

-- <<<
