-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- For somebody who has just come in so: the account is his from now on, whoever made it. Gives the restaurant that did,
-- for he may never have heard of it, until he says that he works there.
create or replace function public.cuenta_probada(p_trabajo_ahi boolean default false) returns text language plpgsql security definer
set search_path = ''
as $$
declare
  restaurante text;
begin
  perform privado.exigir_sesion();
  if privado.vino_por_correo() then
    restaurante = (select e.name from public.profiles p
      join public.companies e on e.id = p.company_id
      join auth.users a on a.id = p.user_id and a.raw_app_meta_data ?| '{alta,clave_ajena}'
      where p.user_id = auth.uid() and not p_trabajo_ahi);
    update auth.users a set raw_app_meta_data = a.raw_app_meta_data - 'clave_ajena' - case when p_trabajo_ahi then 'alta' else '' end
    where a.id = auth.uid() and a.raw_app_meta_data ?| '{alta,clave_ajena}';
  end if;
  -- The account may have another address since a moment ago.
  update public.profiles p set email = a.email from auth.users a
  where a.id = auth.uid() and p.user_id = a.id and p.email is distinct from a.email;
  return restaurante;
end $$;

-- <<<
