-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The accounts that a number may belong to, whose password is tried then: the one that has proven it first. Null: too many
-- tries from there. Those from everywhere the sign-in counts, which lets an owner in where he has been before.
create or replace function public.telefono_cuentas(p_company uuid, p_telefono text, p_visitante text) returns text[]
language plpgsql security definer set search_path = ''
as $$
declare
  celular text := privado.telefono_nacional(p_company, p_telefono);
begin
  if not privado.contar_de_direccion(concat_ws(' ', 'entrada de', celular), p_visitante, 20, interval '10 minutes') then
    return null;
  end if;
  return array(
    select u.email from public.customers k join auth.users u on u.id = k.user_id
    where privado.diez_digitos(k.phone) = celular and length(celular) = privado.largo_telefono(p_company)
      and k.user_id is not null
    group by u.id, u.email
    order by bool_or(k.company_id = p_company and k.telefono_verificado) desc, bool_or(k.company_id = p_company) desc,
      bool_or(k.telefono_verificado) desc, min(k.created_at) limit 3);
end $$;

-- <<<
