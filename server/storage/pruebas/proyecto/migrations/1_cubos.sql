-- Albums that everybody sees and receipts that only their owner does; each person writes under the own id.

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
  ('fotos', 'fotos', true, 100000, '{image/*,text/html,text/plain}'),
  ('recibos', 'recibos', false, null, null);

create policy propias on storage.objects for all to authenticated
  using ((storage.foldername(name))[1] = (select auth.uid())::text)
  with check ((storage.foldername(name))[1] = (select auth.uid())::text);
-- A drop box: anybody may leave a file, nobody may look.
create policy buzon on storage.objects for insert to anon
  with check (bucket_id = 'recibos' and (storage.foldername(name))[1] = 'buzon');
