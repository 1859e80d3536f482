-- Whether the caller shall read the reviews anew. Of all who ask at the same moment one is told so; whatever becomes of
-- it, the next try comes ten minutes later at the earliest.
create function public.resenas_apartar(p_company uuid, p_place_id text) returns boolean language plpgsql
set search_path = ''
as $$
begin
  insert into public.resenas_google as r (company_id, place_id, leidas_en)
  values (p_company, p_place_id, now() - interval '350 minutes')
  on conflict (company_id) do update set place_id = excluded.place_id, leidas_en = excluded.leidas_en,
    respuesta = case when r.place_id = excluded.place_id then r.respuesta else '{}' end
  where r.place_id <> excluded.place_id or r.leidas_en < now() - interval '6 hours';
  return found;
end $$;
