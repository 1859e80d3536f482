-- The restaurant's name, marks, contact data and regional settings, which every face of the platform shows.

-- Lays the named marks over the stored ones; a mark without a value goes, and what nobody names stays.
create function privado.fundir_marcas(guardadas jsonb, cambios jsonb, conocidas text[]) returns jsonb
language plpgsql immutable set search_path = ''
as $$
begin
  if cambios is null then
    return guardadas;
  end if;
  if jsonb_typeof(cambios) <> 'object' or exists (select from jsonb_each(cambios) c
    where c.key <> all (conocidas) or jsonb_typeof(c.value) not in ('string', 'null') or length(c.value #>> '{}') > 1000)
  then
    raise exception 'Los datos de la marca no se reconocen';
  end if;
  return (guardadas || cambios) - array(select c.key from jsonb_each(cambios) c where c.value = 'null');
end $$;

-- A branch's number after the restaurant's own has changed: whoever had the same goes along, in whatever form he wrote it.
create function privado.numero_que_sigue(empresa uuid, suyo text, antes text, ahora text) returns text language sql stable
set search_path = ''
as $$
  select case when ahora <> antes
      and privado.telefono_nacional(empresa, suyo) = nullif(privado.telefono_nacional(empresa, antes), '')
    then ahora else suyo end
$$;

-- The other way round, too: where a branch had the restaurant's own address or number, every page of the site would go on telling the
-- old one. What several branches share is the house's, and stays.
create function privado.llevar_contacto() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  select case when bool_or(b.phone = old.phone) is not true then old.phone end,
    case when bool_or(b.whatsapp = old.whatsapp) is not true then old.whatsapp end,
    case when bool_or(b.address = old.address) is not true then old.address end
  into old.phone, old.whatsapp, old.address from public.branches b where b.company_id = new.company_id and b.id <> new.id;
  update public.companies c set contact = c.contact || jsonb_strip_nulls(jsonb_build_object(
    'phone', privado.numero_que_sigue(c.id, c.contact ->> 'phone', old.phone, nullif(new.phone, '')),
    'whatsapp', privado.numero_que_sigue(c.id, c.contact ->> 'whatsapp', old.whatsapp, nullif(new.whatsapp, '')),
    'address', case when btrim(c.contact ->> 'address') = btrim(old.address) then nullif(btrim(new.address), '') end))
  where c.id = new.company_id;
  return null;
end $$;
create trigger llevar_contacto after update of address, phone, whatsapp on public.branches for each row
  when (current_user = 'authenticated' and (new.address, new.phone, new.whatsapp) is distinct from (old.address, old.phone, old.whatsapp))
  execute function privado.llevar_contacto();

-- What is left out stays as it is. An emptied setting gets its default; an emptied tax is unknown again.
create function public.update_company_profile(p_name text default null, p_branding jsonb default null,
  p_contact jsonb default null, p_timezone text default '', p_currency text default '', p_locale text default '',
  p_country text default '', p_tax_rate numeric default -1) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  color text;
  antes jsonb;
  resultado jsonb;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if length(btrim(p_name)) not between 2 and 120 then
    raise exception 'El nombre del restaurante lleva de 2 a 120 letras';
  end if;
  foreach color in array array[p_branding ->> 'primary_color', p_branding ->> 'secondary_color'] loop
    if color !~ '^#([0-9A-Fa-f]{3}|[0-9A-Fa-f]{6})$' then
      raise exception 'Los colores deben ser hexadecimales, por ejemplo #e11d48';
    end if;
  end loop;
  if p_timezone <> '' then
    begin
      if not privado.es_zona(p_timezone) then
        raise invalid_parameter_value;
      end if;
    exception when invalid_parameter_value then
      raise exception 'No conocemos esa zona horaria. Elige una de la lista, por ejemplo America/Mexico_City';
    end;
  end if;
  if p_currency <> '' and p_currency !~ '^[A-Z]{3}$' then
    raise exception 'La moneda es un código de 3 letras (MXN, USD, COP…)';
  elsif p_locale <> '' and p_locale !~ '^[a-z]{2,3}(-[A-Z]{2})?$' then
    raise exception 'El idioma es como es-MX';
  elsif p_country <> '' and p_country !~ '^[A-Z]{2}$' then
    raise exception 'El país es un código de 2 letras (MX, CO…)';
  elsif p_tax_rate <> -1 and p_tax_rate not between 0 and 1 then
    raise exception 'El impuesto va de 0 a 100 %%';
  end if;

  select c.contact into antes from public.companies c where c.id = privado.empresa() for no key update;
  update public.companies c set
    name = coalesce(btrim(p_name), c.name),
    -- The ticket's design lies here too, and only administrators change it.
    branding = privado.fundir_marcas(c.branding, p_branding, array['logo_url', 'logo_light_url', 'ticket_logo_url',
      'favicon_url', 'primary_color', 'secondary_color', 'ticket_footer', 'loyalty_name', 'tagline']),
    contact = privado.fundir_marcas(c.contact, p_contact, array['whatsapp', 'phone', 'email', 'city', 'address',
      'instagram', 'facebook', 'tiktok', 'website']),
    timezone = case p_timezone when '' then c.timezone else coalesce(p_timezone, 'America/Mexico_City') end,
    currency = case p_currency when '' then c.currency else coalesce(p_currency, 'MXN') end,
    locale = case p_locale when '' then c.locale else coalesce(p_locale, 'es-MX') end,
    country = case p_country when '' then c.country else coalesce(p_country, 'MX') end,
    tax_rate = case when p_tax_rate = -1 then c.tax_rate else p_tax_rate end
  where c.id = privado.empresa()
  returning jsonb_build_object('name', c.name, 'branding', c.branding, 'contact', c.contact, 'timezone', c.timezone,
    'currency', c.currency, 'locale', c.locale, 'country', c.country, 'tax_rate', c.tax_rate)
  into resultado;
  -- The site shows the branches' numbers: its guests would go on calling the one that was given up.
  update public.branches b set phone = n.phone, whatsapp = n.whatsapp
  from public.branches v, lateral (select
    privado.numero_que_sigue(v.company_id, v.phone, antes ->> 'phone', resultado #>> '{contact,phone}') as phone,
    privado.numero_que_sigue(v.company_id, v.whatsapp, antes ->> 'whatsapp', resultado #>> '{contact,whatsapp}') as whatsapp) n
  where v.company_id = privado.empresa() and b.id = v.id and (v.phone, v.whatsapp) is distinct from (n.phone, n.whatsapp);
  return resultado;
end $$;
grant execute on function public.update_company_profile to authenticated;
