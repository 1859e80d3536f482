-- How each branch sells from outside the house, the days it stays closed, and the company's outside services.

create trigger tocar_updated_at before update on privado.business_settings
  for each row execute function privado.tocar_updated_at();

create trigger tocar_updated_at before update on public.company_integrations
  for each row execute function privado.tocar_updated_at();

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- Whether the request comes from outside the restaurant's staff, signed in or not.
create function privado.es_visitante() returns boolean language sql stable set search_path = ''
as $$ select current_user in ('anon', 'authenticated') and privado.rol() is null $$;

create view public.business_settings with (security_invoker = true) as
  select id, branch_id, web_enabled, delivery_enabled, pickup_enabled, delivery_fee, delivery_min_order,
    envio_gratis, web_open_time, web_close_time, web_schedule_days, updated_at,
    case when not (select privado.es_visitante()) then usa_comandera end as usa_comandera,
    case when not (select privado.es_visitante()) then comandera_tipo end as comandera_tipo,
    case when not (select privado.es_visitante()) then comandera_host end as comandera_host,
    case when not (select privado.es_visitante()) then comandera_puerto end as comandera_puerto,
    case when not (select privado.es_visitante()) then comandera_nombre end as comandera_nombre,
    case when not (select privado.es_visitante()) then comandera_ancho_mm end as comandera_ancho_mm
  from privado.business_settings;

-- The screens change this row and never create it. A restaurant's first branch sells online at once; at a later one
-- nobody may be ready to cook for the site.
create function privado.crear_ajustes_de_sucursal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into privado.business_settings (branch_id, web_enabled)
  values (new.id, not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
    where b.company_id = new.company_id));
  -- Until its owner says otherwise it is open when the restaurant is: guests would order breakfast at night.
  update privado.business_settings s
  set web_open_time = a.web_open_time, web_close_time = a.web_close_time, web_schedule_days = a.web_schedule_days
  from privado.business_settings a
  where s.branch_id = new.id and a.branch_id = (select b.id from public.branches b
    where b.company_id = new.company_id and b.id <> new.id order by b.is_active desc, b.created_at, b.id limit 1);
  return new;
end $$;
create trigger crear_ajustes_de_sucursal after insert on public.branches
  for each row execute function privado.crear_ajustes_de_sucursal();

-- Whether the caller may change the restaurant's integrations. Gives the restaurant, for the edge function that does it.
create function public.integraciones_permitir() returns uuid language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return privado.empresa();
end $$;
grant execute on function public.integraciones_permitir to authenticated;

-- Whether the account is one of the restaurant's own people.
create function public.trabaja_en(p_company uuid, p_usuario uuid) returns boolean language sql stable set search_path = ''
as $$ select exists (select from public.user_roles u where u.user_id = p_usuario and u.company_id = p_company) $$;

-- A provider's secrets by their names, as they are stored: encrypted.
create function privado.llaves_de(empresa uuid, proveedor text) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_object_agg(s.name, s.value), '{}') from public.company_integration_secrets s
  where s.company_id = empresa and s.provider = proveedor
$$;

grant select, insert on privado.cuentas_anteriores to service_role;

-- Changes what is named of a provider's settings and secrets; null deletes one. The secrets come encrypted, each with what
-- people may see of it. For the edge functions, whose `guardarIntegracion` encrypts them.
create function public.guardar_integracion(p_company uuid, p_provider text, p_config jsonb, p_llaves jsonb,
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

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant select on privado.business_settings, public.business_settings to anon, authenticated;
grant update on privado.business_settings to authenticated;
grant update (web_enabled, delivery_enabled, pickup_enabled, delivery_fee, delivery_min_order, envio_gratis,
  web_open_time, web_close_time, web_schedule_days) on public.business_settings to authenticated;
grant all on privado.business_settings to service_role;
-- Whoever sees a branch sees how it sells.
create policy con_su_sucursal on privado.business_settings for select to anon, authenticated
  using (branch_id in (select id from public.branches));
create policy admin_cambia on privado.business_settings for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.tiene_rol('admin')));

grant select on public.closure_days to anon, authenticated;
grant insert (branch_id, date, reason), delete on public.closure_days to authenticated;
create policy publico_lee on public.closure_days for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));
create policy personal_lee on public.closure_days for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_crea on public.closure_days for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (branch_id is null or branch_id = any ((select privado.sucursales())::uuid[])));
create policy administracion_borra on public.closure_days for delete to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.company_integrations to authenticated;
create policy administracion_lee on public.company_integrations for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
