-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A name as an address, cut to what fits before the `resto` that follows it.
create or replace function privado.subdominio_de(nombre text, resto text default '') returns text language sql immutable
set search_path = ''
as $$
  select rtrim(left(replace(privado.en_palabras(
    replace(replace(replace(translate(lower(nombre), 'ıłđø', 'ildo'), 'æ', 'ae'), 'œ', 'oe'), 'ß', 'ss')),
    ' ', '-'), 40 - length(resto)), '-') || resto
$$;

-- <<<
