-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The screens change this row and never create it. A restaurant's first branch sells online at once; at a later one
-- nobody may be ready to cook for the site.
create or replace function privado.crear_ajustes_de_sucursal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into privado.business_settings (branch_id, web_enabled)
  values (new.id, not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
    where b.company_id = new.company_id));
  -- Until its owner says otherwise it is open when the restaurant is: guests would order breakfast at night.
  update privado.business_settings s
  set web_open_time = a.web_open_time, web_close_time = a.web_close_time, web_schedule_days = a.web_schedule_days
  from privado.business_settings a
  where s.branch_id = new.id and a.branch_id = (select b.id from public.branches b
    where b.company_id = new.company_id and b.id <> new.id order by b.is_active desc, b.created_at, b.id limit 1);
  return new;
end $$;

-- <<<
