-- What the hosted service gives every project before its first migration.

-- Roles belong to the whole server: another database of it may have them already.
do $$
declare
  rol text;
begin
  -- The last one is what the hosted service's interface signs in with. Projects keep settings on it.
  foreach rol in array array['anon', 'authenticated', 'service_role', 'authenticator'] loop
    if not exists (select from pg_roles where rolname = rol) then
      execute format('create role %I nologin noinherit %s', rol, case rol when 'service_role' then 'bypassrls' end);
    end if;
  end loop;
end $$;

create schema extensions;
create extension pgcrypto schema extensions;
create extension pg_trgm schema extensions;
create extension unaccent schema extensions;
grant usage on schema extensions to anon, authenticated, service_role;

create schema auth;
grant usage on schema auth to anon, authenticated, service_role;

create function auth.jwt() returns jsonb language sql stable
  as $$ select nullif(current_setting('request.jwt.claims', true), '')::jsonb $$;

create function auth.uid() returns uuid language sql stable
  as $$ select nullif(nullif(current_setting('request.jwt.claims', true), '')::jsonb ->> 'sub', '')::uuid $$;

create function auth.role() returns text language sql stable
  as $$ select nullif(current_setting('request.jwt.claims', true), '')::jsonb ->> 'role' $$;

create function auth.email() returns text language sql stable
  as $$ select nullif(current_setting('request.jwt.claims', true), '')::jsonb ->> 'email' $$;

-- The schema that the interface exposes. A project's own migrations may narrow these defaults.
grant usage on schema public to anon, authenticated, service_role;
alter default privileges in schema public grant all on tables to anon, authenticated, service_role;
alter default privileges in schema public grant all on sequences to anon, authenticated, service_role;
alter default privileges in schema public grant all on functions to anon, authenticated, service_role;

-- Tables that a project adds to this publication are heard by its change feeds.
create publication supabase_realtime;
