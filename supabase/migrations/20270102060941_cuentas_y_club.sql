-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Accounts of tables: what was charged together, or is still open at one table. Each counts once, on the day on which it
-- began, also when the last round came after midnight. One whose last round came after the period belongs to the next, in
-- which it was paid.
create or replace function privado.cuentas_de_mesas(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, dia date, pagado boolean, cuentas bigint) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
begin
  for p in select * from privado.periodo(sucursales, desde, hasta) loop
    return query
    select p.branch_id, (c.empezo at time zone p.zona)::date as el, c.paid_at is not null as cobrada, count(*)
    from (
      select min(o.created_at) as empezo, o.paid_at
      from public.orders o
      where o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra + interval '12 hours'
        and o.table_id is not null and not o.is_takeaway and o.status <> 'cancelado'
      group by o.table_id, o.paid_at
      having min(o.created_at) < p.cierra and (o.paid_at is null or max(o.created_at) < p.cierra)
    ) c
    group by el, cobrada;
  end loop;
end $$;

-- Undoes what the orders did to balances: what was used comes back, what was earned goes.
create or replace function privado.club_revertir(pedidos uuid[]) returns void language sql set search_path = ''
as $$
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select v.company_id, v.customer_id, 'reverso', -sum(v.monto), v.order_id
  from public.club_movimientos v where v.order_id = any (pedidos)
  -- What was earned and what was spent apart: the club's summary tells both, and of the difference it could tell neither.
  group by v.company_id, v.customer_id, v.order_id, v.tipo = 'usa' or v.tipo = 'reverso' and v.monto > 0
  having sum(v.monto) <> 0
$$;

-- <<<
