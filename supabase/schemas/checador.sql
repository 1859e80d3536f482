-- The time clock: hours that people are paid for, and so written by nobody but this function.

-- How far apart two places are.
create function privado.metros_entre(lat1 double precision, lng1 double precision, lat2 double precision,
  lng2 double precision) returns double precision language sql immutable set search_path = ''
as $$
  select 2 * 6371000 * asin(sqrt(
    sind((lat2 - lat1) / 2) ^ 2 + cosd(lat1) * cosd(lat2) * sind((lng2 - lng1) / 2) ^ 2))
$$;

-- Ends the caller's shift, or begins one in the branch where he stands.
create function public.time_clock_punch(p_branch_id uuid, p_lat double precision default null,
  p_lng double precision default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  -- A punch that got here late, and the one that was pressed because nobody heard of it, come this close together. Whoever
  -- clocked out by mistake does not wait longer to come in again.
  repetida constant interval := '5 seconds';
  cerca_metros constant integer := 50;
  yo uuid := auth.uid();
  lugar public.branches;
  turno public.time_clock_entries;
  distancia double precision;
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor', 'sin_rol')
    or yo in (select privado.pantallas())
  then
    raise exception 'No tienes permiso para registrar tu asistencia';
  end if;
  select * into lugar from public.branches b
  where b.id = p_branch_id and b.id = any (privado.sucursales());
  if lugar.id is null then
    raise exception 'No trabajas en esta sucursal';
  end if;
  -- One punch of a person at a time, or two at once would both begin a shift.
  perform from public.profiles p where p.user_id = yo for no key update;

  select * into turno from public.time_clock_entries t where t.user_id = yo
  order by t.clock_out desc nulls first limit 1;
  if turno.clock_out > now() - repetida then
    return jsonb_build_object('action', 'out');
  end if;
  if turno.id is not null and turno.clock_out is null then
    if turno.clock_in > now() - repetida then
      return jsonb_build_object('action', 'in');
    end if;
    update public.time_clock_entries t set clock_out = now() where t.id = turno.id;
    return jsonb_build_object('action', 'out');
  end if;

  -- Asked only here: whoever was at work when the branch was closed down still clocks out.
  if not lugar.is_active then
    raise exception 'Esta sucursal está inactiva';
  end if;
  if lugar.lat is not null and lugar.lng is not null then
    if p_lat is null or p_lng is null then
      raise exception 'UBICACION_REQUERIDA';
    end if;
    distancia := privado.metros_entre(lugar.lat, lugar.lng, p_lat, p_lng);
    if not distancia <= cerca_metros then
      raise exception 'FUERA_DE_SUCURSAL:%', round(distancia);
    end if;
  end if;
  insert into public.time_clock_entries (user_id, branch_id) values (yo, lugar.id);
  return jsonb_build_object('action', 'in');
end $$;
grant execute on function public.time_clock_punch to authenticated;
