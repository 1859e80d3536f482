-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.cajas_sin_cajero;

-- The open drawers of a branch that only the administration can close.
create or replace function public.cajas_sin_cajero(p_branch uuid) returns setof public.cash_register_sessions language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return query select s.* from public.cash_register_sessions s
  where s.branch_id = p_branch and s.status = 'open' and not privado.cobra_en(s.user_id, s.branch_id);
end $$;

-- The order names its driver too, also one that is paid and changes no more.
create or replace function privado.nombrar_repartidor() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.orders o set driver_id = new.driver_id where o.id = new.order_id;
  -- Who brought it, and holds its cash, would be in no record any more.
  if tg_op = 'UPDATE' and old.status = 'delivered' and new.driver_id <> old.driver_id then
    perform privado.avisar(new.branch_id, jsonb_build_object('order_id', new.order_id), format(
      'Dio a otro repartidor la orden %s, que ya había entregado %s',
      (select o.order_number from public.orders o where o.id = new.order_id),
      (select p.full_name from public.profiles p where p.user_id = old.driver_id)));
  end if;
  return null;
end $$;

grant execute on function public.cajas_sin_cajero to authenticated;

-- <<<
