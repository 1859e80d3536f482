-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether the restaurant asks for a code when somebody gives a number: only with an account that can send one.
create or replace function privado.verifica_telefonos(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.company_integrations i
    where i.company_id = empresa and i.provider in ('labsmobile', 'messagebird') and i.enabled
      and i.config -> 'verify_signup' = 'true'
      and case i.provider when 'labsmobile' then i.secret_hint ? 'token' and i.config ->> 'username' <> ''
        else i.secret_hint ? 'access_key' end)
$$;

-- <<<
