-- Letters between people, and the posts that people hold in an office.

create table public.cartas (
  id uuid primary key default gen_random_uuid(),
  dueno uuid not null,
  texto text not null,
  peso numeric(12, 2) not null default 0,
  urgente boolean,
  etiquetas text[] not null default '{}',
  datos jsonb,
  enviada timestamptz,
  sello text
);
alter table public.cartas enable row level security;
create policy propias on public.cartas for all to authenticated
  using (dueno = (select auth.uid())) with check (dueno = (select auth.uid()));
revoke select on public.cartas from authenticated;
grant select (id, dueno, texto, peso, urgente, etiquetas, datos, enviada) on public.cartas to authenticated;

create table public.hojas (
  id integer primary key,
  carta uuid not null references public.cartas on delete cascade,
  texto text not null
);
alter table public.hojas replica identity full;
alter table public.hojas enable row level security;
create policy de_mis_cartas on public.hojas for select to authenticated
  using (carta in (select id from public.cartas));

create table public.puestos (
  persona uuid not null,
  oficina text not null,
  papel text not null,
  primary key (persona, oficina)
);
alter table public.puestos replica identity full;
alter table public.puestos enable row level security;
create function public.mi_oficina() returns text language sql stable security definer set search_path = ''
  as $$ select oficina from public.puestos where persona = auth.uid() $$;
create policy propio on public.puestos for select to authenticated using (persona = (select auth.uid()));
create policy de_la_oficina on public.puestos for select to authenticated
  using (oficina = (select public.mi_oficina()));

-- Chests that count how often a lock is tried and how often somebody asks whose they are.
create type public.cerradura as (numero integer);
create sequence public.comparaciones;
create function public.abre(una public.cerradura, otra public.cerradura) returns boolean language plpgsql
  as $$ begin perform nextval('public.comparaciones'); return una.numero = otra.numero; end $$;
create operator public.= (leftarg = public.cerradura, rightarg = public.cerradura, function = public.abre);
create sequence public.preguntas;
create function public.quien() returns uuid language sql security definer
  as $$ select auth.uid() from nextval('public.preguntas') $$;
create table public.cofres (id integer primary key, dueno uuid not null, cerradura public.cerradura, gremio text);
alter table public.cofres enable row level security;
create policy propios on public.cofres for select to authenticated using (dueno = (select public.quien()));

create table public.callada (id integer primary key);

-- Guilds keep to themselves.
create table public.gremios (persona uuid primary key, gremio text not null);
create schema auth_hooks;
create function auth_hooks.equipo(cuenta uuid) returns text language sql stable
  as $$ select gremio from public.gremios where persona = cuenta $$;
create function auth_hooks.equipo_de_fila(fila json) returns text language sql stable
  as $$ select fila ->> 'gremio' $$;

alter publication supabase_realtime add table public.cartas, public.hojas, public.puestos, public.cofres;
