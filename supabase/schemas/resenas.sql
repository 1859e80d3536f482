-- Whether the caller shall read the reviews anew. Of all who ask at the same moment one is told so; whatever becomes of
-- it, the next try comes ten minutes later at the earliest. The platform pays for each, also for those of a place that the
-- restaurant has just named instead of another.
create function public.resenas_apartar(p_company uuid, p_place_id text) returns boolean language plpgsql
security definer set search_path = ''
as $$
begin
  insert into public.resenas_google as r (company_id, place_id, leidas_en)
  values (p_company, p_place_id, now() - interval '350 minutes')
  on conflict (company_id) do update set place_id = excluded.place_id, leidas_en = excluded.leidas_en,
    respuesta = case when r.place_id = excluded.place_id then r.respuesta else '{}' end
  where r.place_id <> excluded.place_id or r.leidas_en < now() - interval '6 hours';
  return found and privado.contar_intento('resenas de ' || p_company, 20, interval '1 day')
    and privado.cabe_de_nueva('resenas', p_company, 6, 1000);
end $$;
