-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.devoluciones_de_pago;

-- What still has to go back of a session, and how much of it has gone back altogether once that is done.
create or replace function public.devoluciones_de_pago(p_company uuid, p_sesion text)
returns table (id uuid, monto numeric, con_esta numeric) language sql stable security definer set search_path = ''
as $$
  select t.id, t.monto, t.con_esta from (
    select d.*, sum(d.monto) over (order by d.pendiente, d.created_at, d.id) as con_esta from privado.devoluciones d
    where d.company_id = p_company and d.sesion_pago = p_sesion) t
  where t.pendiente order by t.con_esta
$$;

-- <<<
