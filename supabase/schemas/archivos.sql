-- Where files go. The first folder of every file is the id of the company that it belongs to.

create policy avatar_propio on storage.objects for all to authenticated
  using (bucket_id = 'avatars' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (storage.foldername(name))[2] = (select auth.uid())::text);

create policy administracion_menu_y_sitio on storage.objects for all to authenticated
  using (bucket_id in ('product-images', 'menu-banners', 'company-assets', 'sitio-ia')
    and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (select privado.tiene_rol('admin', 'co_admin')));

-- Evidence is added and looked at, never exchanged.
create policy personal_agrega_evidencia on storage.objects for insert to authenticated
  with check (bucket_id = 'checklist-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (storage.foldername(name))[2] = 'checklists');
create policy admin_ve_evidencia on storage.objects for select to authenticated
  using (bucket_id = 'checklist-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and (select privado.tiene_rol('admin')));

create policy administracion_agrega_comprobante on storage.objects for insert to authenticated
  with check (bucket_id = 'expense-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and ((select privado.tiene_rol('admin', 'co_admin'))
      or (select privado.tiene_rol('encargado')) and (storage.foldername(name))[2] = 'gastos'));
-- Whoever runs a branch sees the receipts of the expenses that he may read, and not those of the other branches.
create policy administracion_ve_comprobante on storage.objects for select to authenticated
  using (bucket_id = 'expense-evidence' and (storage.foldername(name))[1] = (select privado.empresa())::text
    and ((select privado.tiene_rol('admin', 'co_admin'))
      or (select privado.tiene_rol('encargado')) and exists (
        -- Older ones name their file by its whole address.
        select from public.expenses e
        where right(split_part(e.evidence_url, '?', 1), length(objects.name)) = objects.name)));

-- The disk is everybody's, and anybody can sign up a restaurant: each stores three gigabytes a day, and those of the last
-- month twenty together, beside the pictures of a menu for each. Of what any account of the staff may store, one account has a gigabyte: two hundred photos as a
-- camera takes them. Counted by a trigger: links for an upload are handed out by the policies before anybody knows its size.
create function privado.contar_archivo() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  -- By the folder, since whoever holds a link is nobody.
  empresa uuid := substring(new.name from '^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}(?=/)');
  kilobytes integer := 1 + coalesce((new.metadata ->> 'size')::bigint, 0)::integer / 1000;
begin
  if exists (select from storage.buckets b where b.id = new.bucket_id and b.public) then
    begin
      perform privado.exigir_vigente(empresa);
    exception when raise_exception then
      -- The storage passes on no other refusal.
      raise insufficient_privilege using message = sqlerrm;
    end;
  end if;
  if new.bucket_id in ('avatars', 'checklist-evidence')
      and not privado.contar_intento('archivos ' || new.owner_id, 1000000, interval '1 day', kilobytes)
    or not privado.contar_intento(concat('archivos de ', empresa), 3000000, interval '1 day', kilobytes)
    or not privado.cabe_de_nueva('archivos', empresa, 30000, 20000000, kilobytes)
  then
    raise insufficient_privilege using message = 'Hoy ya se subieron demasiados archivos: sigue mañana';
  end if;
  return new;
end $$;
-- What is moved into a public bucket begins to be published as well.
create trigger contar_archivo before insert or update of bucket_id on storage.objects for each row
  when (new.owner_id is not null) execute function privado.contar_archivo();
