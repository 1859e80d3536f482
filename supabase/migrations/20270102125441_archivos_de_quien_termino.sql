-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The disk is everybody's, and anybody can sign up a restaurant: each stores three gigabytes a day, and those of the last
-- month twenty together, beside the pictures of a menu for each. Of what any account of the staff may store, one account has a gigabyte: two hundred photos as a
-- camera takes them. Counted by a trigger: links for an upload are handed out by the policies before anybody knows its size.
create or replace function privado.contar_archivo() returns trigger language plpgsql security definer set search_path = ''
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

-- <<<
