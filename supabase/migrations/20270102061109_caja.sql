-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What customers have paid for these orders by charges that were refused. The till that took the money knows of it; any other
-- would charge them once more.
create or replace function public.cobros_sin_registrar(p_pedidos uuid[]) returns table (op_id uuid, monto numeric)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, case when jsonb_typeof(c.payload -> 'monto') = 'number' then (c.payload ->> 'monto')::numeric else 0 end
  from public.conflictos_sync c
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    and c.tipo = 'cobrar' and c.resuelto_at is null and c.payload -> 'order_ids' ?| p_pedidos::text[]
$$;

grant execute on function public.cobros_sin_registrar to authenticated;

-- <<<
