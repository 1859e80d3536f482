-- The day whose marks "Agotado hoy" a branch has; null until the first one has begun.
alter table privado.business_settings add column agotados_de date;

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
    insert into public.branches (company_id, name, slug) values (empresa, 'Sucursal principal', 'principal')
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

-- What has to be done without anybody asking for it, every quarter of an hour, because the day begins at another moment
-- in each time zone. On one machine the server calls it, on the hosted service its own scheduler. Tells what went wrong: a
-- task that fails, maybe over one row of one restaurant, keeps no other from being done. Later migrations bring some of
-- the tasks, which are therefore looked up by their names only when their turn comes.
create or replace function privado.tareas_periodicas() returns setof text language plpgsql set search_path = ''
as $$
declare
  tarea text;
begin
  foreach tarea in array
    '{terminar_agotados, repartir_checklists, vencer_checklists, sumar_ventas_diarias, olvidar_altas, olvidar_visitas, olvidar_cuentas}'::text[]
  loop
    begin
      execute format('select privado.%I()', tarea);
    exception when others then
      return next tarea || ': ' || sqlerrm;
    end;
  end loop;
end $$;

-- The day that a branch works in: where it serves past midnight, until it closes.
create or replace function privado.jornada(sucursal uuid) returns date language sql stable set search_path = ''
as $$
  select (now() at time zone privado.zona(b.company_id, b.id) - case when a.web_close_time < a.web_open_time
    then a.web_close_time - time '00:00' else interval '0' end)::date
  from public.branches b join privado.business_settings a on a.branch_id = b.id where b.id = sucursal
$$;

-- "Agotado hoy" ends with the branch's day: nobody remembers in the morning what ran out the evening before.
create or replace function privado.terminar_agotados() returns void language plpgsql set search_path = ''
as $$
declare
  nueva record;
begin
  for nueva in
    select a.branch_id, a.agotados_de, j.dia from privado.business_settings a
    cross join lateral (select privado.jornada(a.branch_id) as dia) j
    where a.agotados_de is null or a.agotados_de < j.dia
  loop
    update public.products p set no_disponible_en = array_remove(p.no_disponible_en, nueva.branch_id)
    where nueva.agotados_de is not null and nueva.branch_id = any (p.no_disponible_en)
      and p.company_id = privado.empresa_de_sucursal(nueva.branch_id);
    update privado.business_settings a set agotados_de = nueva.dia where a.branch_id = nueva.branch_id;
  end loop;
end $$;

-- What the restaurant's site may promise in its name: each of it is there. Orders are brought to a delivery zone alone.
create or replace function privado.lo_que_ofrece(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'domicilio', (
      select coalesce(jsonb_agg(b.slug), '[]') from privado.sucursales_web(empresa) b
      join privado.business_settings a on a.branch_id = b.id
      where a.delivery_enabled and (select count(*) from privado.esquinas(b.delivery_zone)) >= 3),
    'tarjeta', exists (select from public.company_integrations i
      where i.company_id = empresa and i.provider = 'stripe' and i.enabled),
    'promociones', exists (select from public.promotions m where m.company_id = empresa and m.is_active),
    'club', exists (select from public.club_config k where k.company_id = empresa and k.activo))
$$;

create or replace function public.resolve_company(p_host text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('id', c.id, 'slug', c.slug, 'name', c.name, 'status', c.status,
    'timezone', c.timezone, 'currency', c.currency, 'locale', c.locale, 'country', c.country,
    'tax_rate', c.tax_rate, 'branding', c.branding, 'contact', c.contact,
    'domain', privado.dominio_de_visitas(c.id, p_host),
    'ofrece', privado.lo_que_ofrece(c.id),
    'public_integrations', (
      select jsonb_build_object('meta_pixel', jsonb_build_object('pixel_id', i.config ->> 'pixel_id'))
      from public.company_integrations i
      where i.company_id = c.id and i.provider = 'meta_pixel' and i.enabled and i.config ->> 'pixel_id' <> ''))
  from public.companies c
  where c.id = privado.empresa_de_host(p_host) and c.status <> 'cancelled'
$$;

revoke execute on function privado.terminar_agotados from public, anon, authenticated;

-- <<<
