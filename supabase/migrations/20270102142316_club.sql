-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The purchases and the balance of the till that an account's number has, and which nothing proves to be the account's: who has
-- a number today may not be who had it months ago.
create or replace function privado.en_caja_con_su_numero(cuenta public.customers) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', min(k.name), 'saldo', coalesce(sum(v.monto), 0),
    'puede_verificar', privado.verifica_telefonos(cuenta.company_id))
  from privado.telefono_nacional(cuenta.company_id, cuenta.phone) celular
  join public.customers k on k.company_id = cuenta.company_id and k.user_id is null and privado.numero_buscado(k.phone) = celular
  left join public.club_movimientos v on v.customer_id = k.id
  where cuenta.user_id is not null and privado.es_telefono(cuenta.company_id, celular)
    and not exists (select from public.customers x where x.company_id = cuenta.company_id and x.telefono_verificado
      and x.id <> cuenta.id and privado.numero_buscado(x.phone) = celular)
  having count(*) > 0
$$;

-- <<<
