-- Whether the staff may clock in anywhere, though it is known where the branch is.
alter table public.branches add column checar_donde_sea boolean not null default false;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Opens the restaurant of an account that is yet to be confirmed, or of somebody who has ordered in other restaurants and has
-- shown his password, with all it needs to sell the same evening. Sent again, as when the answer got lost, it opens no second
-- one: the last form counts until the address is confirmed. Gives what `slug_disponible` says when the
-- address is gone, and null for a country that is not offered.
create or replace function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
  p_ciudad text, p_pais text) returns jsonb language plpgsql security definer set search_path = ''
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

  begin
    insert into public.companies as c (id, slug, name, country, timezone, currency, locale, tax_rate, contact)
    select coalesce(previa, gen_random_uuid()), p_slug, p_nombre, p.country, p.timezone, p.currency, p.locale, p.tax_rate,
      -- His own number stays in his profile: the site shows this one to everybody.
      jsonb_strip_nulls(jsonb_build_object('city', nullif(p_ciudad, '')))
    from privado.paises_de_alta() p where p.country = p_pais
    on conflict (id) do update set slug = excluded.slug, name = excluded.name, country = excluded.country,
      timezone = excluded.timezone, currency = excluded.currency, locale = excluded.locale,
      tax_rate = excluded.tax_rate, contact = excluded.contact
    returning id into empresa;
  exception when unique_violation then
    -- Somebody else took it since the page asked, maybe at this very moment.
    return public.slug_disponible(p_slug, p_nombre);
  end;
  if empresa is null then
    return null;
  end if;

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
    update public.club_config c set activo = false, umbral_oro = c.umbral_oro * p.por_peso,
      minimo_uso = c.minimo_uso * p.por_peso, bono_bienvenida = c.bono_bienvenida * p.por_peso,
      bono_compra_min = c.bono_compra_min * p.por_peso
    from privado.paises_de_alta() p where c.company_id = empresa and p.country = p_pais;
    insert into public.platform_audit (action, target, company_id, details, actor_email)
    values ('empresa.alta', p_slug, empresa, jsonb_build_object('pais', p_pais, 'acepta_terminos', true), correo);
  end if;
  perform public.equipo_guardar(empresa, p_usuario, p_dueno, p_telefono, 'admin', array[sucursal]);
  return jsonb_build_object('available', true);
end $$;

-- Refuses whoever is not at the branch; `details` names another of his branches where he stands.
create or replace function privado.exigir_que_este(lugar public.branches, p_lat double precision, p_lng double precision) returns void
language plpgsql set search_path = ''
as $$
declare
  cerca_metros constant integer := 50;
  distancia double precision := privado.metros_entre(lugar.lat, lugar.lng, p_lat, p_lng);
begin
  case
    -- Asked only here: whoever was at work when the branch was closed down still clocks out.
    when not lugar.is_active then
      raise exception 'Esta sucursal está inactiva';
    when lugar.checar_donde_sea or lugar.lat is null or lugar.lng is null then
      return;
    when distancia is null then
      raise exception 'UBICACION_REQUERIDA';
    when distancia <= cerca_metros then
      return;
    else
      raise exception 'FUERA_DE_SUCURSAL:%', round(distancia) using detail = coalesce((
        select b.id::text from public.branches b
        where b.id = any (privado.sucursales()) and b.is_active
          and privado.metros_entre(b.lat, b.lng, p_lat, p_lng) <= cerca_metros
        order by privado.metros_entre(b.lat, b.lng, p_lat, p_lng) limit 1), '');
  end case;
end $$;

grant select (id, company_id, name, slug, timezone, is_active, display_order, whatsapp, address, phone, lat, lng, pagina, resena_url, delivery_zone, checar_donde_sea, created_at, updated_at) on public.branches to anon, authenticated;
grant insert, update on public.branches to authenticated;

-- <<<
