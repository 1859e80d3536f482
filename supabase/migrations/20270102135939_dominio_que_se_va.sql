-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop trigger cerrar_sesiones_al_irse on public.company_domains;

create trigger cerrar_sesiones_al_irse after update on public.company_domains for each row
  when (old.verified_at is not null and (new.verified_at is null
    or new.revision #>> '{guia,dns,ok}' = 'false' and (old.revision #>> '{guia,dns,ok}') is distinct from 'false'))
  execute function privado.cerrar_sesiones_del_dominio();

-- <<<
