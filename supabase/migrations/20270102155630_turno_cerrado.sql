-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Ends the caller's shift, or begins one in the branch where he stands. `p_accion` says which of them he wants, 'in' or
-- 'out', and `p_clave` names the press: it may come again, or so late that he has pressed another button since. Older
-- clients say neither.
create or replace function public.time_clock_punch(p_branch_id uuid, p_lat double precision default null,
  p_lng double precision default null, p_accion text default null, p_clave uuid default null,
  p_margen double precision default null) returns jsonb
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
    -- Somebody wrote his exit while he was at work, and his screen has not heard of it: all hours since would be lost.
    when p_accion = 'out' and turno.corregido_por is not null and turno.clock_out < now() - repetida then
      raise exception 'TURNO_CERRADO';
    when p_accion = 'out' or (p_accion is null and turno.id is not null and turno.clock_out is null) then
      update public.time_clock_entries t set clock_out = now() where t.id = turno.id and t.clock_out is null;
      respuesta = '{"action": "out"}';
    when turno.id is null or turno.clock_out is not null then
      perform privado.exigir_que_este(lugar, p_lat, p_lng, p_margen);
      insert into public.time_clock_entries (user_id, branch_id) values (yo, lugar.id);
      respuesta = '{"action": "in"}';
    else
      respuesta = '{"action": "in"}';
  end case;
  perform privado.guardar_respuesta(lugar.company_id, concat('checada ', yo, ' ', p_clave), respuesta);
  return respuesta;
end $$;

-- <<<
