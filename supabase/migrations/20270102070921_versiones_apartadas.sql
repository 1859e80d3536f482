-- Designs that were never published become versions too.
alter table public.sitio_versiones drop constraint sitio_versiones_origen_check,
  add constraint sitio_versiones_origen_check check (origen in ('editor', 'ia', 'borrador'));

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Keeps a design that can be restored later: the newest 30 publications, and as many that were never one.
create or replace function privado.guardar_version(empresa uuid, documento json, origen text) returns void language sql
set search_path = ''
as $$
  insert into public.sitio_versiones (company_id, origen, sitio, created_at)
  values (empresa, origen, documento, clock_timestamp());
  delete from public.sitio_versiones v where v.id in (
    select w.id from public.sitio_versiones w
    where w.company_id = empresa and (w.origen = 'borrador') = (guardar_version.origen = 'borrador')
    order by w.created_at desc, w.id offset 30);
$$;

-- For every design that gives way to another one, whoever made it and wherever it happens: it becomes a version first,
-- unless it is one already.
create or replace function privado.apartar_sitio(empresa uuid, documento json) returns void language plpgsql set search_path = ''
as $$
begin
  if documento is not null and not exists (
    select from public.sitio_versiones v where v.company_id = empresa and v.sitio::jsonb = documento::jsonb)
  then
    perform privado.guardar_version(empresa, documento, 'borrador');
  end if;
end $$;

-- Shows a design to the public and keeps it as a version.
create or replace function privado.publicar_sitio(empresa uuid, documento json, origen text) returns void language plpgsql
set search_path = ''
as $$
begin
  insert into public.company_content as c (company_id, content)
  values (empresa, privado.contenido_con_sitio('{}', documento))
  on conflict (company_id) do update set content = privado.contenido_con_sitio(c.content, documento);
  perform privado.guardar_version(empresa, documento, origen);
  perform privado.poner_borrador(empresa, null);
end $$;

create or replace function public.sitio_editor_descartar(p_visto timestamptz default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
begin
  if borrador.sitio is not null then
    perform privado.exigir_lo_visto(borrador, p_visto);
    perform privado.apartar_sitio(privado.empresa(), borrador.sitio);
    perform privado.poner_borrador(privado.empresa(), null);
  end if;
end $$;

-- Makes a version the draft; the public goes on seeing what is published.
create or replace function public.sitio_editor_restaurar(p_version uuid, p_visto timestamptz default null) returns json
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
  version json := (
    select v.sitio from public.sitio_versiones v where v.id = p_version and v.company_id = privado.empresa());
begin
  if version is null then
    raise exception 'Esa versión ya no existe.';
  end if;
  if borrador.sitio::text is distinct from version::text then
    perform privado.exigir_lo_visto(borrador, p_visto);
    perform privado.apartar_sitio(privado.empresa(), borrador.sitio);
    perform privado.poner_borrador(privado.empresa(), version);
  end if;
  return version;
end $$;

-- For designs that a screen holds and is about to let go of, such as the one of two that its person does not go on with.
create or replace function public.sitio_editor_apartar(p_sitio json) returns void language plpgsql security definer
set search_path = ''
as $$
begin
  perform privado.tomar_borrador();
  perform privado.exigir_sitio(p_sitio);
  perform privado.apartar_sitio(privado.empresa(), p_sitio);
end $$;

-- Shows the site of a draft to the public, with its texts and marks. Asked again for the same, it agrees. What others have
-- done since the draft saw the site is named in a refusal first; with `p_encima` the draft takes its place.
create or replace function public.sitio_ia_publicar(p_borrador uuid, p_publicacion json, p_encima boolean default false)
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

grant execute on function public.sitio_editor_apartar to authenticated;

-- <<<
