-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Where a restaurant's customers live, for a map service.
create or replace function privado.donde_buscar(empresa uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object(
    'pais', (select e.country from public.companies e where e.id = empresa),
    'alrededor', (
      select jsonb_build_object('sur', min(b.lat), 'oeste', min(b.lng), 'norte', max(b.lat), 'este', max(b.lng))
      from public.branches b where b.company_id = empresa and b.is_active having count(b.lat) > 0))
$$;

-- Where to look for places that go on as somebody has begun to type. Null: this visitor has asked too often, and each question
-- may cost money. It counts apart: an address that was typed to its end has to be found all the same.
create or replace function public.sugerir_de_fuera(p_company uuid, p_visitante text) returns jsonb
language sql security definer set search_path = ''
as $$
  select privado.donde_buscar(p_company)
  where privado.contar_intento(concat_ws(' ', 'sugerir', p_company, p_visitante), 60, interval '10 minutes')
$$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it. Null: this
-- visitor has asked too often, and each question may cost money.
create or replace function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  if not privado.contar_de_direccion('ubicar', p_visitante, 120, interval '10 minutes') then
    return null;
  end if;
  return jsonb_build_object(
    'lugar', (
      select jsonb_build_object('lat', l.lat, 'lng', l.lng) from privado.lugares l
      where strpos(' ' || privado.en_palabras(p_direccion) || ' ', ' ' || l.direccion || ' ') > 0
      order by length(l.direccion) desc limit 1)) || privado.donde_buscar(p_company);
end $$;

-- <<<
