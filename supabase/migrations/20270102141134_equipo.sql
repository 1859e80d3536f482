-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create or replace function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean,
  p_visto text default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() and p_role <> privado.rol() then
    raise exception 'No puedes cambiar tu propio rol';
  end if;
  -- Both addresses are asked there: whoever finds his session open would else take the account for good.
  if p_user = auth.uid() and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) then
    raise exception 'Tu propio correo y tu contraseña los cambias desde tu cuenta. Recarga la página.';
  end if;
  -- The address and the password open the whole account, with what it ordered elsewhere and where it lives. Once its
  -- person has come in by a mail it is nobody else's.
  if p_user <> auth.uid()
    and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user))
    and (exists (select from public.customers c where c.user_id = p_user and c.company_id <> empresa)
      or exists (select from public.platform_admins a where a.user_id = p_user)
      or exists (select from auth.users a where a.id = p_user and not a.raw_app_meta_data ? 'clave_ajena'))
  then
    raise exception 'El correo y la contraseña de esta cuenta solo los cambia su dueño, con “¿Olvidaste tu contraseña?”';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  return empresa;
end $$;

-- Whether somebody else has the address. For `update-user` alone, which takes it at once if nobody does: asked without a trace
-- it would tell anybody who has an account.
create or replace function public.equipo_correo_ocupado(p_user uuid, p_email text) returns boolean
language sql stable security definer set search_path = ''
as $$ select exists (select from auth.users a where lower(a.email) = lower(btrim(p_email)) and a.id <> p_user) $$;

-- <<<
