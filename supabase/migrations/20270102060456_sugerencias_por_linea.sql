-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Where to look for places that go on as somebody has begun to type. Null: this visitor has asked too often, and each question
-- may cost money. It counts apart: an address that was typed to its end has to be found all the same.
create or replace function public.sugerir_de_fuera(p_company uuid, p_visitante text) returns jsonb
language sql security definer set search_path = ''
as $$
  select privado.donde_buscar(p_company)
  where privado.contar_de_direccion('sugerir ' || p_company, p_visitante, 60, interval '10 minutes')
$$;

-- <<<
