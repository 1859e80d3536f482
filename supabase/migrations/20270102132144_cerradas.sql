-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Ends the caller's shift, or begins one in the branch where he stands. `p_accion` says which of them he wants, 'in' or
-- 'out', and `p_clave` names the press: it may come again, or so late that he has pressed another button since. Older
-- clients say neither.
create or replace function public.time_clock_punch(p_branch_id uuid, p_lat double precision default null,
  p_lng double precision default null, p_accion text default null, p_clave uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  -- Without a word on what is wanted, two this close together are one that got here late and the one that was pressed
  -- because nobody heard of it.
  repetida constant interval := '5 seconds';
  yo uuid := auth.uid();
  lugar public.branches;
  turno public.time_clock_entries;
  respuesta jsonb;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor', 'sin_rol')
    or yo in (select privado.pantallas())
  then
    raise exception 'No tienes permiso para registrar tu asistencia';
  end if;
  select * into lugar from public.branches b
  where b.id = p_branch_id and (b.id = any (privado.sucursales())
    -- Whoever was taken out of the branch while at work there still goes home.
    or p_accion = 'out' and exists (select from public.time_clock_entries t
      where t.user_id = yo and t.branch_id = b.id and t.clock_out is null and b.company_id = privado.empresa()));
  if lugar.id is null then
    raise exception 'No trabajas en esta sucursal';
  end if;
  -- One punch of a person at a time, or two at once would both begin a shift.
  perform from public.profiles p where p.user_id = yo for no key update;
  if p_clave is not null then
    respuesta = privado.respuesta_anterior(lugar.company_id, concat('checada ', yo, ' ', p_clave));
    if respuesta is not null then
      return respuesta;
    end if;
  end if;

  select * into turno from public.time_clock_entries t where t.user_id = yo
  order by t.clock_out desc nulls first limit 1;
  case
    when p_accion is null and turno.clock_out > now() - repetida then
      return '{"action": "out"}';
    when p_accion is null and turno.clock_out is null and turno.clock_in > now() - repetida then
      return '{"action": "in"}';
    when p_accion = 'out' or (p_accion is null and turno.id is not null and turno.clock_out is null) then
      update public.time_clock_entries t set clock_out = now() where t.id = turno.id and t.clock_out is null;
      respuesta = '{"action": "out"}';
    when turno.id is null or turno.clock_out is not null then
      perform privado.exigir_que_este(lugar, p_lat, p_lng);
      insert into public.time_clock_entries (user_id, branch_id) values (yo, lugar.id);
      respuesta = '{"action": "in"}';
    else
      respuesta = '{"action": "in"}';
  end case;
  perform privado.guardar_respuesta(lugar.company_id, concat('checada ', yo, ' ', p_clave), respuesta);
  return respuesta;
end $$;

-- What a branch that closes leaves behind: open drawers and accounts, guests who have paid on the site and would wait for
-- nothing, people who work nowhere else, and whether the site has no other branch that takes orders.
create or replace function public.lo_que_deja_sucursal(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return jsonb_build_object(
    'cajas', (select count(*) from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open'),
    'cuentas', (select count(*) from public.orders o
      where o.branch_id = p_branch and o.status not in ('pagado', 'cancelado') and not o.paid_online),
    'pagados', (select coalesce(jsonb_agg(jsonb_build_object('id', o.id, 'numero', o.order_number, 'nombre', o.customer_name,
        'total', o.total - o.discount_amount) order by o.created_at, o.id), '[]')
      from public.orders o where o.branch_id = p_branch and o.status not in ('pagado', 'cancelado') and o.paid_online
        and not exists (select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered')),
    'sin_sucursal', (select count(*) from public.user_branches u join public.user_roles r using (user_id)
      where u.branch_id = p_branch and r.company_id = privado.empresa() and r.role not in ('admin', 'co_admin', 'inversionista', 'call_center')
        and privado.puede_entrar(u.user_id) and not exists (select from public.user_branches o join public.branches b on b.id = o.branch_id
          where o.user_id = u.user_id and b.id <> p_branch and b.is_active)),
    'sitio_sin_pedidos', exists (select from privado.business_settings a where a.branch_id = p_branch and a.web_enabled)
      and not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
        where b.company_id = privado.empresa() and b.id <> p_branch and b.is_active and a.web_enabled));
end $$;

grant execute on function public.lo_que_deja_sucursal to authenticated;

-- <<<
