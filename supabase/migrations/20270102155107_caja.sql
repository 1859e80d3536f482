-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.cobros_sin_registrar;

-- What customers have paid for these orders by charges that were refused. The till that took the money knows of it; any other
-- would charge them once more. Waiters charge nobody: by a note of theirs, friends would have paid everywhere. Where one has the
-- device after its cashier, `cobro` names her, for whoever is about to charge to ask her. `ajeno`: a colleague's charge, without
-- which the caller could neither charge these orders nor close her drawer and go home.
create or replace function public.cobros_sin_registrar(p_pedidos uuid[])
returns table (op_id uuid, monto numeric, cobro text, ajeno jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, case when jsonb_typeof(c.payload -> 'monto') = 'number' then (c.payload ->> 'monto')::numeric else 0 end,
    case when q.user_id is not null then coalesce(q.full_name, 'otra persona') end,
    case when coalesce(c.payload ->> 'capturo', c.user_id::text) <> auth.uid()::text then jsonb_build_object('order_ids',
      c.payload -> 'order_ids', 'monto', c.payload -> 'monto', 'propina', c.payload -> 'propina', 'descuento', c.payload -> 'descuento') end
  from public.conflictos_sync c
  cross join lateral (select exists (select from public.user_roles r
    where r.user_id = c.user_id and r.role not in ('admin', 'co_admin', 'cajero')) as ajeno) d
  left join public.profiles q on d.ajeno and q.user_id::text = c.payload ->> 'capturo' and q.user_id <> c.user_id
    and privado.cobra_en(q.user_id, c.branch_id)
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    -- A manager who has seen the note has not booked the money: the account is still open, and would be paid once more.
    and c.tipo = 'cobrar' and (c.resuelto_at is null or c.resuelto_por is not null and c.created_at > now() - interval '1 day')
    and c.payload -> 'order_ids' ?| p_pedidos::text[] and (not d.ajeno or q.user_id is not null)
$$;

grant execute on function public.cobros_sin_registrar to authenticated;

-- <<<
