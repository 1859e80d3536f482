-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop policy encargados_leen on public.conflictos_sync;

-- What somebody else has to settle would stand on one's list for good.
create policy encargados_leen on public.conflictos_sync for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')) and ((select privado.tiene_rol('admin'))
      or (select auth.uid()::text) not in (coalesce(user_id::text, ''), coalesce(payload ->> 'capturo', ''))));

-- <<<
