-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether the caller may add somebody to a branch. Gives the restaurant.
create or replace function public.equipo_permitir_alta(p_branch uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin();
begin
  perform privado.exigir_vigente(empresa);
  if not (p_branch is null or p_branch = any (privado.sucursales())) then
    raise exception 'Esa sucursal no existe';
  end if;
  -- Each is an account with a password to work out, and tells whether its address had one: anybody opens a restaurant to ask.
  if not privado.contar_intento('altas de ' || empresa, 200, interval '1 day')
    or not privado.cabe_de_nueva('altas', empresa, 25, 1000)
  then
    raise exception 'Ya agregaste a muchas personas hoy. Sigue mañana.';
  end if;
  return empresa;
end $$;

-- <<<
