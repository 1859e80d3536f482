-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What has been written down for the same amount as an expense, and where: one bill may be somebody else's expense of that day, a wage,
-- a fixed cost, the warehouse's or one of the whole restaurant, and would count twice. Everybody hears of what he may read; without a
-- branch, of all. Vegetables are bought for all kinds of amounts, and by a warehouse so often that a month has some round sum twice.
create or replace function public.mismo_monto(p_branch uuid, p_fecha date, p_monto numeric, p_categoria text default null)
returns table (nombre text, lugar text) language sql stable set search_path = ''
as $$
  with mes as (select date_trunc('month', p_fecha)::date as empieza, (date_trunc('month', p_fecha) + interval '1 month')::date as fin)
  (select concat_ws(' · ', g.name, nullif(g.supplier, g.name)), null from public.expenses g
    where (g.branch_id = p_branch or p_branch is null) and g.expense_date = p_fecha and g.amount = p_monto
    order by g.created_at limit 5)
  union all
  select concat('Compra ', c.folio, ' · ' || s.name), 'bodega'
  from public.bodega_compras c left join public.suppliers s on s.id = c.supplier_id
  where c.fecha between p_fecha - 3 and p_fecha + 3 and c.total = p_monto
  union all
  select distinct r.nombre, r.lugar from (
    select f.name as nombre, 'Gastos Fijos' as lugar from public.fixed_expenses f
    where (f.branch_id = p_branch or p_branch is null) and f.is_active and f.amount = p_monto
    union all
    -- Electricity is another amount each month.
    select p.concepto, 'Gastos Fijos' from mes join public.pagos_fijos p on p.fecha >= mes.empieza and p.fecha < mes.fin
    where (p.branch_id = p_branch or p_branch is null) and p.monto = p_monto
    union all
    -- No card pays a wage, so nobody who asks about a charge of one hears of any.
    select coalesce(u.full_name, 'Un sueldo'), 'Nóminas' from public.payroll n left join public.profiles u on u.user_id = n.user_id
    where n.branch_id = p_branch and n.is_active and n.salary = p_monto
    union all
    select c.concepto, 'Costos centrales' from mes join public.costos_centrales c
      on c.fecha >= mes.empieza and c.fecha < mes.fin and c.monto = p_monto
  ) r where p_categoria is distinct from 'ingredients'
$$;

-- <<<
