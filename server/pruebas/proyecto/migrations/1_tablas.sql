-- A small project of its own, to show that the server serves any project: notes in notebooks.

create table public.cuadernos (
  id uuid primary key default gen_random_uuid(),
  dueno uuid default auth.uid(),
  titulo text not null unique,
  creado timestamptz not null default now()
);
create table public.notas (
  id uuid primary key default gen_random_uuid(),
  cuaderno_id uuid not null references public.cuadernos on delete cascade,
  texto text not null check (texto <> ''),
  peso numeric(12, 2) not null default 0,
  etiquetas text[] not null default '{}',
  datos jsonb
);
alter table public.cuadernos enable row level security;
alter table public.notas enable row level security;
create policy propios on public.cuadernos for all to authenticated
  using (dueno = (select auth.uid())) with check (dueno = (select auth.uid()));
create policy propias on public.notas for all to authenticated
  using (cuaderno_id in (select id from public.cuadernos)) with check (cuaderno_id in (select id from public.cuadernos));
alter publication supabase_realtime add table public.cuadernos, public.notas;
