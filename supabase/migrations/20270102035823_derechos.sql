-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

grant execute on function auth_hooks.redireccion_permitida to service_role;

grant execute on function auth_hooks.equipo to service_role;

grant execute on function auth_hooks.equipo_de_fila to service_role;

-- <<<
