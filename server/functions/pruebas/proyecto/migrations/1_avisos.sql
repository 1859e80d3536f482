-- A table that only the service key reaches.
create table public.avisos (id int generated always as identity primary key, texto text not null);
alter table public.avisos enable row level security;
