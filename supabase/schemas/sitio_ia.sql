-- The site that makes itself: what a run of the generator may do to a draft, what a month holds, and the publication.
--
-- A run is a plan of stages in the draft's `etapas`. The edge function `sitio-ia` takes one stage at a time, works for a
-- minute or two and brings what it found. It may be asked twice, or come back after everybody has given it up: so a stage
-- is known by the moment at which somebody took it, and only he who took it last may finish it.

-- Other files end the run over the earlier ones.
create function privado.olvidar_generacion() returns trigger language plpgsql set search_path = ''
as $$ begin new.etapas := null; new.error := null; return new; end $$;
create trigger olvidar_generacion before update of estado on public.sitio_ia_borradores for each row
  when (new.estado = 'subiendo') execute function privado.olvidar_generacion();

create function privado.limite_sitio_ia(que text) returns integer language sql immutable set search_path = ''
as $$ select case que when 'completa' then 10 else 40 end $$;

-- Finished ones of this month, by the restaurant's calendar.
create function privado.usos_sitio_ia(empresa uuid, que text) returns integer language sql stable set search_path = ''
as $$
  select count(*)::integer from public.sitio_ia_uso u
  where u.company_id = empresa and u.tipo = que
    and u.created_at >= date_trunc('month', privado.hoy(empresa)::timestamp) at time zone privado.zona(empresa, null)
$$;

create function public.sitio_ia_cuota() returns json language plpgsql stable security definer set search_path = ''
as $$
declare
  completas integer;
  secciones integer;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  completas := privado.usos_sitio_ia(privado.empresa(), 'completa');
  secciones := privado.usos_sitio_ia(privado.empresa(), 'seccion');
  return json_build_object(
    'usadas_mes', completas, 'limite_mes', privado.limite_sitio_ia('completa'),
    'disponible', completas < privado.limite_sitio_ia('completa'),
    'secciones_usadas', secciones, 'secciones_limite', privado.limite_sitio_ia('seccion'),
    'secciones_disponible', secciones < privado.limite_sitio_ia('seccion'));
end $$;
grant execute on function public.sitio_ia_cuota to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- For the edge function alone, which has read the draft with the caller's rights before.

create function privado.tomar_borrador_ia(borrador uuid) returns public.sitio_ia_borradores language plpgsql
set search_path = ''
as $$
declare
  fila public.sitio_ia_borradores;
begin
  -- The restaurant first: two runs that begin at once must not share the month's last one.
  perform from public.companies c
  where c.id = (select b.company_id from public.sitio_ia_borradores b where b.id = borrador) for no key update;
  select * into fila from public.sitio_ia_borradores b where b.id = borrador for update;
  if fila.id is null then
    raise exception 'Ese borrador ya no existe.';
  end if;
  return fila;
end $$;

-- False when a run of this draft is going on.
create function public.sitio_ia_iniciar(p_borrador uuid, p_etapas jsonb) returns boolean language plpgsql
security definer set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  en_curso integer := (
    select count(*) from public.sitio_ia_borradores b
    where b.company_id = borrador.company_id and b.id <> p_borrador and b.estado = 'generando'
      and b.updated_at > now() - interval '15 minutes');
begin
  if borrador.estado = 'generando' and borrador.etapas is not null then
    return false;
  end if;
  if privado.usos_sitio_ia(borrador.company_id, 'completa') + en_curso >= privado.limite_sitio_ia('completa') then
    raise exception 'Ya usaste las generaciones de este mes. Se renuevan el día 1.';
  end if;
  -- A run that never ends counts for no month, but reading its photos takes a whole core.
  if not privado.contar_intento('sitios de ' || borrador.company_id, 40, interval '1 day') then
    raise exception 'Son demasiados intentos por hoy. Vuelve a probar mañana.';
  end if;
  delete from privado.sitio_ia_hallazgos h where h.borrador_id = p_borrador;
  update public.sitio_ia_borradores b set estado = 'generando', etapas = p_etapas, error = null, visto = (
    select json_build_object('textos', c.content, 'sitio', c.content -> 'sitio') from public.company_content c
    where c.company_id = borrador.company_id)
  where b.id = p_borrador;
  return true;
end $$;

-- Where a stage stands in the plan: "redactar", or "menu:2".
create function privado.lugar_de_etapa(etapa text) returns text[] language sql immutable set search_path = ''
as $$
  select case when etapa like 'menu:%' then array['menu', 'partes', split_part(etapa, ':', 2)] else array[etapa] end
$$;

-- Takes a stage and gives the moment by which the attempt is known, for the last one with what the others have found.
-- Null when there is nothing to do, because it is done or somebody is at it.
create function public.sitio_ia_tomar_etapa(p_borrador uuid, p_etapa text) returns json language plpgsql
security definer set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  lugar text[] := privado.lugar_de_etapa(p_etapa);
  etapa jsonb := borrador.etapas #> lugar;
  intento text := to_char(clock_timestamp() at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"');
begin
  if etapa ->> 'estado' is null then
    raise exception 'Este sitio ya no se está generando. Vuelve a empezar.';
  end if;
  -- The screens give a stage up after three minutes and offer another try, which must not find it taken.
  if etapa ->> 'estado' = 'listo'
    or etapa ->> 'estado' = 'generando' and (etapa ->> 'inicio')::timestamptz > now() - interval '170 seconds'
  then
    return null;
  end if;
  if p_etapa = 'redactar' and jsonb_path_exists(borrador.etapas,
    '$ ? (@.analizar.estado != "listo" || @.menu.partes[*].estado != "listo")')
  then
    raise exception 'Todavía falta leer una parte de tus archivos.';
  end if;
  update public.sitio_ia_borradores b set
    estado = 'generando',
    error = null,
    etapas = jsonb_set(b.etapas, lugar, etapa || jsonb_build_object('estado', 'generando', 'inicio', intento,
      'fin', null, 'error', null, 'intentos', (etapa ->> 'intentos')::integer + 1))
  where b.id = p_borrador;
  return json_build_object('intento', intento, 'intentos', (etapa ->> 'intentos')::integer + 1, 'hallazgos', (
    select coalesce(json_object_agg(h.clave, h.datos), '{}') from privado.sitio_ia_hallazgos h
    where h.borrador_id = p_borrador and p_etapa = 'redactar'));
end $$;

-- Brings what a stage has found, or why it failed; only the last one's failure is the run's. After a `p_pasajero` one the
-- stage waits for another try, three times at most, and true is the answer.
create function public.sitio_ia_terminar_etapa(p_borrador uuid, p_etapa text, p_intento text, p_datos json default null,
  p_error text default null, p_pasajero boolean default false) returns boolean language plpgsql security definer
set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  lugar text[] := privado.lugar_de_etapa(p_etapa);
  etapa jsonb := borrador.etapas #> lugar;
  nuevo text := case
    when p_error is null then 'listo'
    when p_pasajero and (etapa ->> 'intentos')::integer % 3 <> 0 then 'pendiente'
    else 'error' end;
  final boolean := p_etapa = 'redactar' and nuevo <> 'pendiente';
begin
  if etapa ->> 'estado' is distinct from 'generando' or etapa ->> 'inicio' is distinct from p_intento then
    return false;
  end if;
  update public.sitio_ia_borradores b set
    etapas = jsonb_set(b.etapas, lugar, etapa || jsonb_build_object('estado', nuevo,
      'error', case nuevo when 'error' then p_error end,
      'fin', to_char(clock_timestamp() at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"'))),
    estado = case when final then nuevo else b.estado end,
    error = case when final then p_error else b.error end,
    resultado = case when final and nuevo = 'listo' then p_datos else b.resultado end
  where b.id = p_borrador;
  if nuevo = 'listo' and final then
    insert into public.sitio_ia_uso (company_id, tipo, borrador_id) values (borrador.company_id, 'completa', p_borrador);
    delete from privado.sitio_ia_hallazgos h where h.borrador_id = p_borrador;
  elsif nuevo = 'listo' then
    insert into privado.sitio_ia_hallazgos (borrador_id, clave, datos) values (p_borrador, p_etapa, p_datos)
    on conflict (borrador_id, clave) do update set datos = excluded.datos;
  end if;
  return nuevo = 'pendiente';
end $$;

-- Counts a section that is about to be written anew; `sitio_ia_devolver_seccion` takes it back when that fails.
create function public.sitio_ia_apartar_seccion(p_borrador uuid) returns uuid language plpgsql security definer
set search_path = ''
as $$
declare
  borrador public.sitio_ia_borradores := privado.tomar_borrador_ia(p_borrador);
  uso uuid;
begin
  if privado.usos_sitio_ia(borrador.company_id, 'seccion') >= privado.limite_sitio_ia('seccion') then
    raise exception 'Ya usaste las regeneraciones de sección de este mes.';
  end if;
  insert into public.sitio_ia_uso (company_id, tipo, borrador_id) values (borrador.company_id, 'seccion', p_borrador)
  returning id into uso;
  return uso;
end $$;

create function public.sitio_ia_devolver_seccion(p_uso uuid) returns void language sql security definer
set search_path = ''
as $$ delete from public.sitio_ia_uso u where u.id = p_uso and u.tipo = 'seccion' $$;

-- ---------------------------------------------------------------------------------------------------------
-- Publication

-- Texts with others laid over them. Of those in parts, such as the one for search engines, a part that is not named stays.
create function privado.fundir_textos(guardados json, nuevos json) returns json language sql immutable
set search_path = ''
as $$
  select coalesce(json_object_agg(t.key, t.value order by t.orden), '{}') from (
    select g.key, g.orden, case
      when n.value is null then g.value
      when json_typeof(n.value) = 'object' and json_typeof(g.value) = 'object' then (g.value::jsonb || n.value::jsonb)::json
      else n.value end as value
    from json_each(guardados) with ordinality g (key, value, orden) left join json_each(nuevos) n on n.key = g.key
    union all
    select n.key, 1000 + n.orden, n.value from json_each(nuevos) with ordinality n (key, value, orden)
    where guardados -> n.key is null
  ) t
$$;

-- The texts of a draft that are to be published. What somebody has written elsewhere since the draft saw it (`vistos`) stays
-- where the draft still says what it proposed; where both were changed the draft's own text holds, and `pisados` names it.
create function privado.textos_por_publicar(guardados jsonb, vistos jsonb, propuestos jsonb, nuevos jsonb,
  out textos json, out pisados text[]) language sql immutable set search_path = ''
as $$
  with lugares as (
    select t.key as clave, array[t.key, c.key] as lugar from jsonb_each(nuevos) t, jsonb_each(
      case jsonb_typeof(t.value) when 'object' then t.value else '{}' end) c
    union all
    select t.key, array[t.key] from jsonb_each(nuevos) t where jsonb_typeof(t.value) <> 'object'
  ), campos as (
    select clave, lugar, nuevos #> lugar as nuevo,
      coalesce(guardados #> lugar, '""') not in ('""', '[]') as hay,
      -- Nothing and an empty text are the same.
      coalesce(nullif(guardados #> lugar, '[]'), '""') <> coalesce(nullif(vistos #> lugar, '[]'), '""') as ajeno,
      nuevos #> lugar is distinct from propuestos #> lugar as propio,
      nuevos #> lugar is distinct from guardados #> lugar as distinto
    from lugares
  ), partes as (
    select clave, case when max(cardinality(lugar)) = 2 then jsonb_object_agg(lugar[cardinality(lugar)], nuevo)
      else (array_agg(nuevo))[1] end as valor
    from campos where propio or not ajeno group by clave
  )
  select (select coalesce(json_object_agg(clave, valor), '{}') from partes),
    (select coalesce(array_agg(distinct case clave
      when 'about' then 'Textos de «Nosotros»' when 'faq' then 'Preguntas frecuentes'
      when 'seo' then 'Textos para Google' else 'Encabezado' end), '{}')
      from campos where propio and ajeno and hay and distinto)
$$;

-- Shows the site of a draft to the public, with its texts and marks. Asked again for the same, it agrees. What others have
-- done since the draft saw the site is named in a refusal first; with `p_encima` the draft takes its place.
create function public.sitio_ia_publicar(p_borrador uuid, p_publicacion json, p_encima boolean default false)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  editor public.sitio_editor_borradores := privado.tomar_borrador();
  empresa uuid := privado.empresa();
  borrador public.sitio_ia_borradores;
  sitio json := json_build_object('version', 1, 'tema', p_publicacion -> 'tema', 'secciones', p_publicacion -> 'secciones');
  contenido json := (select c.content from public.company_content c where c.company_id = empresa);
  marca jsonb := p_publicacion -> 'marca';
  nuevos jsonb;
  visto json;
  textos json;
  ajenos text[];
begin
  select * into borrador from public.sitio_ia_borradores b where b.id = p_borrador and b.company_id = empresa for update;
  if borrador.id is null then
    raise exception 'Ese borrador ya no existe.';
  end if;
  perform privado.exigir_sitio(sitio);
  if json_typeof(p_publicacion -> 'contenido') is distinct from 'object' or jsonb_typeof(marca) is distinct from 'object' then
    raise exception 'El diseño del sitio no se pudo leer.';
  end if;
  select coalesce(jsonb_object_agg(t.key, t.value), '{}') into nuevos
  from json_each(p_publicacion -> 'contenido') t where t.key in ('hero', 'about', 'faq', 'seo');
  -- A run in a restaurant that had no site yet has seen nothing.
  visto = coalesce(borrador.visto, '{}');
  select t.textos, t.pisados into textos, ajenos from privado.textos_por_publicar(contenido::jsonb, (visto -> 'textos')::jsonb,
    case when visto -> 'marca' is null then borrador.resultado -> 'contenido' else visto -> 'textos' end::jsonb, nuevos) t;

  if (contenido -> 'sitio')::text is distinct from sitio::text then
    if (contenido -> 'sitio')::text <> coalesce((visto -> 'sitio')::text, '') then
      ajenos = array_prepend('El diseño que está publicado', ajenos);
    end if;
    if editor.sitio is not null and editor.sitio::text is distinct from (contenido -> 'sitio')::text then
      ajenos = array_prepend('Lo que está sin publicar en el editor', ajenos);
    end if;
  end if;
  if cardinality(ajenos) > 0 and not p_encima then
    raise exception 'Alguien cambió tu sitio después de esta propuesta.'
      using hint = 'sitio_cambiado', detail = array_to_string(ajenos, E'\n');
  end if;

  if borrador.estado <> 'publicado' or (contenido -> 'sitio')::text is distinct from sitio::text then
    perform privado.apartar_sitio(empresa, editor.sitio);
    perform privado.publicar_sitio(empresa, sitio, 'ia');
  end if;
  update public.company_content c set content = privado.contenido_con_sitio(privado.fundir_textos(
    privado.contenido_con_sitio(c.content, null), textos), c.content -> 'sitio')
  where c.company_id = empresa;
  -- Marks that this draft has published before may have been changed in the settings since.
  perform public.update_company_profile(p_branding => (
    select coalesce(jsonb_object_agg(m.key, m.value), '{}') from jsonb_each(marca) m
    where m.value is distinct from (visto -> 'marca' -> m.key)::jsonb));
  update public.sitio_ia_borradores b set estado = 'publicado', error = null,
    visto = json_build_object('textos', nuevos, 'sitio', sitio, 'marca', marca)
  where b.id = p_borrador;
end $$;
grant execute on function public.sitio_ia_publicar to authenticated;
