-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Why a restaurant cannot be called so; null when it can. Its name signs its letters and messages, so the rule for addresses
-- holds for it too. There is always one more letter that looks like ours: names have those that Spanish names have, under
-- whatever accent, and beside them whole words as an Asian kitchen writes them.
create or replace function privado.reparo_al_nombre(nombre text) returns text language sql immutable set search_path = ''
as $$
  select case
    when privado.suena_a_plataforma(nombre) then 'Ese nombre está reservado por Tavrix. Usa el de tu restaurante.'
    when letras ~ '[^ -~\u00a1-\u00ac\u00ae-\u00ffĐđıŁłŒœ\u200d\u2010-\u2027\u2030-\u205e\u20a0-\u20c0\u2190-\u27bf\ufe0f\U0001f300-\U0001faff]'
      then 'Escribe el nombre de tu restaurante con las letras del español.' end
  from (select regexp_replace(normalize(nombre, nfkd),
    '[\u0300-\u036f]|(?<![a-z\u0300-\u036f])[\u1100-\u11ff\u3005-\u3007\u3040-\u30ff\u3400-\u9fff]+(?![a-z])', '', 'gi') as letras) l
$$;

-- <<<
