-- The restaurant's own site: its texts, its design with drafts and versions, its domains and its visits.
-- Site documents are json and not jsonb: the editor compares their text, in which the order of keys counts.

create trigger tocar_updated_at before update on public.sitio_editor_borradores
  for each row execute function privado.tocar_updated_at();

create trigger tocar_updated_at before update on public.sitio_ia_borradores
  for each row execute function privado.tocar_updated_at();

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- Only the generator and the publication move a draft on; the screens merely reopen it for new files.
create function privado.rechazar_estado_de_borrador() returns trigger language plpgsql set search_path = ''
as $$ begin raise exception 'Este borrador solo lo puede avanzar el generador.'; end $$;
create trigger rechazar_estado_de_borrador before update of estado on public.sitio_ia_borradores for each row
  when (current_user = 'authenticated' and new.estado <> old.estado and new.estado <> 'subiendo')
  execute function privado.rechazar_estado_de_borrador();

-- Anybody may write down a visit. One call and one visitor are held to what a person can do, or a script would drown a
-- restaurant's figures; and one address to what its guests can, since a script may call itself somebody else each time.
create function privado.limitar_visitas() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cuantas integer := (select count(*) from nuevas);
  cabeceras jsonb := nullif(current_setting('request.headers', true), '')::jsonb;
  -- On the hosted service its gate names the caller, who writes the other one himself.
  direccion text := nullif(coalesce(cabeceras ->> 'cf-connecting-ip', split_part(cabeceras ->> 'x-forwarded-for', ',', 1)), '');
begin
  if cuantas > 20
    or direccion is not null
      and not privado.contar_de_direccion('visitas de', direccion, 5000, interval '1 hour', cuantas)
    or exists (
    select from nuevas n join public.site_events e using (visitor_id)
    where e.created_at > now() - interval '1 hour'
    group by visitor_id having count(distinct e.id) > 300)
  then
    raise exception 'Demasiados eventos de una visita';
  end if;
  return null;
end $$;
create trigger limitar_visitas after insert on public.site_events referencing new table as nuevas
  for each statement when (current_user in ('anon', 'authenticated')) execute function privado.limitar_visitas();

-- The figures go back 90 days, and in five years the visits would outweigh all else that a restaurant has.
create function privado.olvidar_visitas() returns void language sql set search_path = ''
as $$ delete from public.site_events e where e.created_at < now() - interval '1 year' $$;
revoke execute on function privado.olvidar_visitas from public, anon, authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Rights. The media service, the domain service and the counting of AI runs have tables that no client reaches.

grant select on public.company_content to anon, authenticated;
create policy publico_lee on public.company_content for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));
create policy personal_lee on public.company_content for select to authenticated
  using (company_id = (select privado.empresa()));

grant select (company_id, host, verified_at, estado) on public.company_domains to authenticated;
create policy administracion_lee on public.company_domains for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.sitio_editor_borradores, public.sitio_versiones to authenticated;
create policy administracion_lee on public.sitio_editor_borradores for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_lee on public.sitio_versiones for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select, insert (estado, entradas, archivos, creado_por), update (estado, entradas, archivos, resultado)
  on public.sitio_ia_borradores to authenticated;
create policy administracion_lee on public.sitio_ia_borradores for select to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_crea on public.sitio_ia_borradores for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and estado = 'subiendo' and (creado_por is null or creado_por = (select auth.uid())));
create policy administracion_cambia on public.sitio_ia_borradores for update to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant insert (company_id, visitor_id, session_id, event, path, product_id, order_id, value, referrer, utm_source,
  utm_campaign, device) on public.site_events to anon, authenticated;
create policy visita_registra on public.site_events for insert to anon, authenticated
  with check (company_id = (select privado.empresa_publica()));

-- ---------------------------------------------------------------------------------------------------------
-- The editor of a restaurant's site: its draft, its publication, and the versions to go back to.
--
-- A draft's row stays when there is no draft any more, and its `updated_at` changes with everything that happens here. An
-- editor sends the one that it has seen, '-infinity' where it saw no row: what somebody else did since is then not
-- written over. Without it the last one wins.

-- The draft of the caller's restaurant, which nobody else changes until the transaction ends.
create function privado.tomar_borrador() returns public.sitio_editor_borradores language plpgsql set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'co_admin') then
    raise exception 'Solo la administración del restaurante puede cambiar su sitio.';
  end if;
  perform from public.companies c where c.id = privado.empresa() for no key update;
  select * into borrador from public.sitio_editor_borradores b where b.company_id = privado.empresa();
  return borrador;
end $$;

create function privado.exigir_lo_visto(borrador public.sitio_editor_borradores, visto timestamptz) returns void
language plpgsql immutable set search_path = ''
as $$
begin
  if visto <> coalesce(borrador.updated_at, '-infinity') then
    raise exception 'Alguien más cambió el sitio mientras lo editabas. Ábrelo de nuevo para ver cómo quedó.'
      using hint = 'sitio_cambiado';
  end if;
end $$;

-- Null leaves no draft. Gives its new `updated_at`.
create function privado.poner_borrador(empresa uuid, documento json) returns timestamptz language sql
set search_path = ''
as $$
  insert into public.sitio_editor_borradores (company_id, sitio) values (empresa, documento)
  on conflict (company_id) do update set sitio = excluded.sitio
  returning updated_at
$$;

-- Keeps a design that can be restored later: the newest 30 publications, and as many that were never one.
create function privado.guardar_version(empresa uuid, documento json, origen text) returns void language sql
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
create function privado.apartar_sitio(empresa uuid, documento json) returns void language plpgsql set search_path = ''
as $$
begin
  if documento is not null and not exists (
    select from public.sitio_versiones v where v.company_id = empresa and v.sitio::jsonb = documento::jsonb)
  then
    perform privado.guardar_version(empresa, documento, 'borrador');
  end if;
end $$;

-- Shows a design to the public and keeps it as a version.
create function privado.publicar_sitio(empresa uuid, documento json, origen text) returns void language plpgsql
set search_path = ''
as $$
begin
  insert into public.company_content as c (company_id, content)
  values (empresa, privado.contenido_con_sitio('{}', documento))
  on conflict (company_id) do update set content = privado.contenido_con_sitio(c.content, documento);
  perform privado.guardar_version(empresa, documento, origen);
  perform privado.poner_borrador(empresa, null);
end $$;

create function privado.exigir_sitio(documento json) returns void language plpgsql immutable set search_path = ''
as $$
begin
  if json_typeof(documento -> 'secciones') is distinct from 'array'
    or json_typeof(documento -> 'tema') is distinct from 'object'
  then
    raise exception 'El diseño del sitio no se pudo leer.';
  end if;
end $$;

-- Each of the following functions does nothing and agrees when all is as it would leave it: its answer may have got
-- lost the first time.

create function public.sitio_editor_guardar(p_sitio json, p_visto timestamptz default null) returns timestamptz
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
begin
  perform privado.exigir_sitio(p_sitio);
  if borrador.sitio::text = p_sitio::text then
    return borrador.updated_at;
  end if;
  perform privado.exigir_lo_visto(borrador, p_visto);
  return privado.poner_borrador(privado.empresa(), p_sitio);
end $$;
grant execute on function public.sitio_editor_guardar to authenticated;

create function public.sitio_editor_publicar(p_sitio json, p_visto timestamptz default null) returns json
language plpgsql security definer set search_path = ''
as $$
declare
  borrador public.sitio_editor_borradores := privado.tomar_borrador();
  publicado json := (select c.content -> 'sitio' from public.company_content c where c.company_id = privado.empresa());
begin
  perform privado.exigir_sitio(p_sitio);
  if borrador.sitio is null and publicado::text = p_sitio::text then
    return publicado;
  end if;
  perform privado.exigir_lo_visto(borrador, p_visto);
  perform privado.publicar_sitio(privado.empresa(), p_sitio, 'editor');
  return p_sitio;
end $$;
grant execute on function public.sitio_editor_publicar to authenticated;

create function public.sitio_editor_descartar(p_visto timestamptz default null) returns void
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
grant execute on function public.sitio_editor_descartar to authenticated;

-- Makes a version the draft; the public goes on seeing what is published.
create function public.sitio_editor_restaurar(p_version uuid, p_visto timestamptz default null) returns json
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
grant execute on function public.sitio_editor_restaurar to authenticated;

-- For designs that a screen holds and is about to let go of, such as the one of two that its person does not go on with.
create function public.sitio_editor_apartar(p_sitio json) returns void language plpgsql security definer
set search_path = ''
as $$
begin
  perform privado.tomar_borrador();
  perform privado.exigir_sitio(p_sitio);
  perform privado.apartar_sitio(privado.empresa(), p_sitio);
end $$;
grant execute on function public.sitio_editor_apartar to authenticated;
