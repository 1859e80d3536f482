-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether a discount takes off more than another, by as much as people can pay with. Where no cents go round, a till that was
-- open during an update reckons in hundredths, and so do accounts from before it.
create or replace function privado.rebaja_mas(empresa uuid, descuento numeric, otro numeric) returns boolean language sql stable
set search_path = ''
as $$ select descuento > otro and descuento - otro >= case privado.decimales(empresa) when 0 then 1 else 0.01 end $$;

-- <<<
