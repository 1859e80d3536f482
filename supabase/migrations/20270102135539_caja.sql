-- Refunds whose note somebody had marked as seen within the hour used to stop there. He may have given the money back in cash, so
-- that the card must not get it now, or the guest may still wait for it: the managers look which.
update public.conflictos_sync set devolucion = 'fallida', resuelto_at = null, resuelto_por = null, error = regexp_replace(error,
  'regresan solos.*$', 'quizá no regresaron a la tarjeta, porque este aviso se marcó como revisado enseguida. Míralo en tu cuenta de tarjetas y, si faltan, devuélvelos tú')
where tipo in ('pago_doble', 'pago_cancelado', 'pago_de_mas') and user_id is null and devolucion is null
  and resuelto_at < created_at + interval '1 hour' and created_at between now() - interval '30 days' and now() - interval '1 hour';

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Rounds of these orders, or of their tables, that only one device holds: the guests would leave without paying for them.
create or replace function public.rondas_sin_registrar(p_pedidos uuid[]) returns table (op_id uuid, renglones jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, c.payload -> 'items' from public.conflictos_sync c
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    and c.tipo in ('agregar_ronda', 'crear_pedido') and c.resuelto_at is null
    and (c.payload ->> 'order_id' = any (p_pedidos::text[]) or c.payload ->> 'tipo' = 'mesa' and exists (
      select from public.orders o where o.id = any (p_pedidos) and o.branch_id = c.branch_id and not o.is_takeaway
        and o.table_id::text = c.payload ->> 'table_id'
        -- Others sat there then, who have paid since. Compared as texts, for a device may have sent anything.
        and coalesce(c.payload ->> 'creado_en' > (
          select to_char(max(p.paid_at) at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"') from public.orders p
          where p.branch_id = o.branch_id and p.table_id = o.table_id and p.status = 'pagado' and not p.is_takeaway), true)))
    -- Ordered and paid on the same device.
    and not exists (select from public.conflictos_sync k
      where k.branch_id = c.branch_id and k.tipo = 'cobrar' and k.payload -> 'order_ids' ? (c.payload ->> 'order_id'))
$$;

-- <<<
