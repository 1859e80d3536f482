-- The restaurant's own site: its texts, its design with drafts and versions, its domains and its visits.
-- Site documents are json and not jsonb: the editor compares their text, in which the order of keys counts.

create table public.company_content (
  company_id uuid primary key references public.companies on delete cascade,
  content json not null default '{}' check (json_typeof(content) = 'object')
);

-- Several restaurants may claim a host, each with its own proof; one of them has it.
create table public.company_domains (
  company_id uuid not null references public.companies on delete cascade,
  host text not null check (host ~ '^[a-z0-9-]+(\.[a-z0-9-]+)+$'),
  verified_at timestamptz,
  principal boolean not null default false,
  estado text not null default 'pendiente',
  error text,
  -- What the owner writes into the domain's records as proof; no other company may learn it.
  txt_valor text not null default gen_random_uuid()::text,
  revision jsonb,
  -- When it was last looked after without anybody asking.
  vigilado_at timestamptz,
  created_at timestamptz not null default now(),
  primary key (company_id, host),
  constraint principal_verificado check (not principal or verified_at is not null)
);
create unique index un_dueno_de_dominio on public.company_domains (host) where verified_at is not null;
create unique index un_dominio_principal on public.company_domains (company_id) where principal;

create table public.sitio_editor_borradores (
  company_id uuid primary key references public.companies on delete cascade,
  -- Null after a publication: the row stays, by whose `updated_at` open editors learn that something has changed.
  sitio json,
  updated_at timestamptz not null default now()
);
create trigger tocar_updated_at before update on public.sitio_editor_borradores
  for each row execute function privado.tocar_updated_at();

create table public.sitio_versiones (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  created_at timestamptz not null default now(),
  origen text not null check (origen in ('editor', 'ia')),
  sitio json not null
);
create index on public.sitio_versiones (company_id, created_at desc);

create table public.sitio_ia_borradores (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null default privado.empresa() references public.companies on delete cascade,
  creado_por uuid default auth.uid(),
  estado text not null default 'subiendo'
    check (estado in ('subiendo', 'generando', 'error', 'listo', 'publicado')),
  entradas jsonb not null default '{}' check (jsonb_typeof(entradas) = 'object'),
  archivos jsonb not null default '[]' check (jsonb_typeof(archivos) = 'array'),
  resultado json,
  etapas jsonb,
  error text,
  -- The restaurant's texts, design and marks as they were when the run began, and then as this draft has published them:
  -- by them a publication knows what somebody has changed since.
  visto json,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- The generator reads these files with its own rights: a path into another company's folder would leak them.
  constraint archivos_propios check (not jsonb_path_exists(archivos,
    '$[*] ? (!exists(@.ruta) || !(@.ruta starts with $carpeta))',
    jsonb_build_object('carpeta', company_id::text || '/' || id::text || '/')))
);
create index on public.sitio_ia_borradores (company_id, created_at desc);
create trigger tocar_updated_at before update on public.sitio_ia_borradores
  for each row execute function privado.tocar_updated_at();

create table public.sitio_ia_uso (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  tipo text not null check (tipo in ('completa', 'seccion')),
  borrador_id uuid references public.sitio_ia_borradores on delete set null,
  created_at timestamptz not null default now()
);
create index on public.sitio_ia_uso (company_id, created_at);
create index on public.sitio_ia_uso (borrador_id);

-- Products and orders carry no foreign key: a visitor may send any id.
create table public.site_events (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  created_at timestamptz not null default now(),
  visitor_id text not null check (length(visitor_id) <= 64),
  session_id text not null check (length(session_id) <= 64),
  event text not null check (event in
    ('page_view', 'view_item', 'add_to_cart', 'begin_checkout', 'purchase', 'sign_up')),
  path text check (length(path) <= 200),
  product_id uuid,
  order_id uuid,
  value numeric(12, 2),
  referrer text check (length(referrer) <= 200),
  utm_source text check (length(utm_source) <= 80),
  utm_campaign text check (length(utm_campaign) <= 80),
  device text check (device in ('movil', 'escritorio'))
);
create index on public.site_events (company_id, created_at);
create index on public.site_events (visitor_id, created_at);
-- Finds the visits to forget. Rows lie about in the order of their time, which takes next to no room to note.
create index on public.site_events using brin (created_at) with (autosummarize = on);

create table public.medios_videos (
  id uuid primary key default gen_random_uuid(),
  company_id uuid not null references public.companies on delete cascade,
  nombre text not null check (length(nombre) <= 80),
  estado text not null default 'en_fila' check (estado in ('en_fila', 'procesando', 'listo', 'error')),
  progreso integer not null default 0 check (progreso between 0 and 100),
  clave text not null check (clave ~ '^[a-z0-9]{10,40}$'),
  -- Second of the uploaded file from which on the site shows it.
  inicio numeric not null default 0,
  -- When a server was last at it, and how often one has begun.
  latido timestamptz,
  intentos integer not null default 0,
  duracion numeric,
  error text,
  pesos jsonb not null default '{}',
  bytes_original bigint,
  created_at timestamptz not null default now()
);
create index on public.medios_videos (company_id, created_at desc);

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
  direccion text := nullif(split_part(
    nullif(current_setting('request.headers', true), '')::jsonb ->> 'x-forwarded-for', ',', 1), '');
begin
  if cuantas > 20
    or direccion is not null
      and not privado.contar_intento('visitas de ' || direccion, 5000, interval '1 hour', cuantas)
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

alter table public.company_content enable row level security;
alter table public.company_domains enable row level security;
alter table public.sitio_editor_borradores enable row level security;
alter table public.sitio_versiones enable row level security;
alter table public.sitio_ia_borradores enable row level security;
alter table public.sitio_ia_uso enable row level security;
alter table public.site_events enable row level security;
alter table public.medios_videos enable row level security;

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

alter publication supabase_realtime add table public.sitio_ia_borradores;
