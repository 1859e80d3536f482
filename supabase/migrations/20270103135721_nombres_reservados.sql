-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether people would take this name for the platform's own: it is in it, or one of the reserved ones is all of it. Owners
-- would trust whoever writes to them under it. Letters of other alphabets that look the same are taken for ours.
create or replace function privado.suena_a_plataforma(nombre text) returns boolean language sql immutable set search_path = ''
as $$
  select replace(privado.en_palabras(translate(normalize(nombre, nfkc), 'ТтΤτАаΑαѴѵΝνгІіΙιıl1|łŁ丨ㅣᅵХхΧχ×', 'ttttaaaavvvvriiiiiiiiiiiiixxxxx')), ' ', '')
      like '%tavrix%'
    or privado.subdominio_de(nombre) = any (privado.subdominios_reservados())
$$;

-- <<<
