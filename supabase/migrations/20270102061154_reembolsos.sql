-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A refund lowers the expense that was made from its charge, unless somebody has given that another amount.
create or replace function public.mp_guardar_cargos(p_company uuid, p_leidos jsonb) returns void language sql set search_path = ''
as $$
  update public.expenses g set amount = l.monto - coalesce(l.reembolsado, 0)
  from jsonb_to_recordset(p_leidos) l (id text, monto numeric, reembolsado numeric)
  join public.mp_cargos c on c.company_id = p_company and c.id = l.id
  where g.id = c.expense_id and g.id = c.gasto_por_crear and g.amount = c.monto - coalesce(c.reembolsado, 0)
    and coalesce(l.reembolsado, 0) <> coalesce(c.reembolsado, 0);
  insert into public.mp_cargos (company_id, id, fecha, estado, comercio, monto, reembolsado)
  select p_company, c.* from jsonb_to_recordset(p_leidos) c (id text, fecha timestamptz, estado text, comercio text,
    monto numeric, reembolsado numeric)
  order by c.id
  on conflict (company_id, id) do update set fecha = excluded.fecha, estado = excluded.estado, comercio = excluded.comercio,
    monto = excluded.monto, reembolsado = excluded.reembolsado;
  insert into privado.mp_lecturas (company_id, cargos) values (p_company, now())
  on conflict (company_id) do update set cargos = excluded.cargos;
$$;

-- <<<
