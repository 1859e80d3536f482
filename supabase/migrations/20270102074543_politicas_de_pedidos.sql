-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop policy personal_lee on public.orders;

drop policy personal_lee on public.order_items;

drop policy caja_lee on public.order_payments;

drop policy caja_lee on public.voided_order_items;

drop policy repartidor_lee on public.orders;

drop policy repartidor_lee on public.order_items;

-- With an order come its customer's phone and address, so cooks and waiters see those under way and of the last day, and
-- drivers those that they have to deliver.
create policy personal_lee on public.orders for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false)
    and (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
        and ((select privado.rol()) not in ('cocinero', 'mesero') or status in ('pendiente', 'preparando', 'preparado')
          or created_at > now() - interval '1 day' or paid_at > now() - interval '1 day')
      or id = any ((select privado.pedidos_por_entregar())::uuid[])));

-- All lines together would tell a stolen tablet what the restaurant has ever sold.
create policy personal_lee on public.order_items for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false)
    and (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
        and ((select privado.rol()) not in ('cocinero', 'mesero') or created_at > now() - interval '1 day'
          or exists (select from public.orders o where o.id = order_id offset 0))
      or order_id = any ((select privado.pedidos_por_entregar())::uuid[])));

create policy caja_lee on public.order_payments for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero'))
      and exists (select from public.orders o where o.id = order_id offset 0)));

create policy caja_lee on public.voided_order_items for select to authenticated
  using (coalesce(company_id = (select privado.empresa()), false) and ((select privado.tiene_rol('admin', 'co_admin'))
    or (select privado.tiene_rol('encargado', 'cajero'))
      and exists (select from public.orders o where o.id = order_id offset 0)));

-- <<<
