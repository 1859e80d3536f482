-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The number under which the restaurant has a customer, however it was written: the digits that it has in the country, or a
-- foreign one whole. What has more digits, and begins with nothing that is known here, stays as it is: cut, it would be
-- somebody else's. The client has `telefonoDiezDigitos`.
create or replace function privado.telefono_nacional(empresa uuid, telefono text) returns text language sql stable set search_path = ''
as $$
  select case
    when telefono !~ '^\s*(\+|00)' then case when left(d, -p.digitos) ~ p.antes then right(d, p.digitos) else d end
    when starts_with(completo, p.lada) then right(substr(completo, length(p.lada) + 1), p.digitos)
    when completo = '' then ''
    else '+' || left(completo, 15) end
  from regexp_replace(telefono, '\D', '', 'g') d cross join regexp_replace(d, '^00', '') completo
  cross join lateral (
    select c.lada, coalesce(x.digitos, 10) as digitos,
      '^(' || c.lada || '[019]?' || case when coalesce(country, 'MX') in ('MX', 'CO', 'PE', 'CL', 'AR', 'EC') then '|0\d{0,2}' else '' end
        || ')?$' as antes
    from (select) uno left join (public.companies e join privado.paises() x using (country)) on e.id = empresa
    cross join lateral (select coalesce(regexp_replace(x.prefijo, '^549$', '54'), '52') as lada) c) p
$$;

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
    -- Accounts of guests from abroad were made without their country's code; the password tells whose they are.
    where privado.numero_buscado(k.phone) in (celular, right(celular, privado.largo_telefono(p_company)))
      and privado.es_telefono(p_company, celular)
      and k.user_id is not null
    group by u.id, u.email
    order by bool_or(k.company_id = p_company and k.telefono_verificado) desc, bool_or(k.company_id = p_company) desc,
      bool_or(k.telefono_verificado) desc, min(k.created_at) limit 3);
end $$;

-- <<<

-- Numbers that stand in a book as they were written, "0034 612 345 678", are found by their digits. They stay as proven as
-- they were.
alter table public.customers disable trigger user;
update public.customers k set phone = n.numero
from public.customers x cross join lateral (select privado.telefono_nacional(x.company_id, x.phone) as numero) n
where x.id = k.id and x.phone !~ '^(\+[0-9]+|[0-9]{8,10})$' and privado.es_telefono(x.company_id, n.numero);
alter table public.customers enable trigger user;
