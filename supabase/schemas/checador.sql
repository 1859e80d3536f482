-- The time clock: hours that people are paid for, and so written by nobody but these functions.

-- How far apart two places are.
create function privado.metros_entre(lat1 double precision, lng1 double precision, lat2 double precision,
  lng2 double precision) returns double precision language sql immutable set search_path = ''
as $$
  select 2 * 6371000 * asin(sqrt(
    sind((lat2 - lat1) / 2) ^ 2 + cosd(lat1) * cosd(lat2) * sind((lng2 - lng1) / 2) ^ 2))
$$;

-- Refuses whoever is not at the branch; `details` names another of his branches where he stands. Within walls a phone is
-- wrong by some tens of metres (`p_margen`), and says so: whoever stands in the kitchen would not get in.
create function privado.exigir_que_este(lugar public.branches, p_lat double precision, p_lng double precision,
  p_margen double precision) returns void
language plpgsql set search_path = ''
as $$
declare
  cerca_metros constant double precision := 50 + greatest(0, least(coalesce(p_margen, 0), 50));
  distancia double precision := privado.metros_entre(lugar.lat, lugar.lng, p_lat, p_lng);
begin
  case
    -- Asked only here: whoever was at work when the branch was closed down still clocks out.
    when not lugar.is_active then
      raise exception 'Esta sucursal está inactiva';
    when lugar.checar_donde_sea or lugar.lat is null or lugar.lng is null then
      return;
    when distancia is null then
      raise exception 'UBICACION_REQUERIDA';
    when distancia <= cerca_metros then
      return;
    else
      raise exception 'FUERA_DE_SUCURSAL:%', round(distancia) using detail = coalesce((
        select b.id::text from public.branches b
        where b.id = any (privado.sucursales()) and b.is_active
          and privado.metros_entre(b.lat, b.lng, p_lat, p_lng) <= cerca_metros
        order by privado.metros_entre(b.lat, b.lng, p_lat, p_lng) limit 1), '');
  end case;
end $$;

-- Ends the caller's shift, or begins one in the branch where he stands. `p_accion` says which of them he wants, 'in' or
-- 'out', and `p_clave` names the press: it may come again, or so late that he has pressed another button since. Older
-- clients say neither.
create function public.time_clock_punch(p_branch_id uuid, p_lat double precision default null,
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
grant execute on function public.time_clock_punch to authenticated;

-- What somebody forgot to clock, or clocked wrongly. Without an entry that stays as it is, and so does the exit where a form
-- says so: its person may be leaving just then.
create function public.corregir_turno(p_turno uuid, p_clock_in timestamptz, p_clock_out timestamptz,
  p_misma_salida boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  turno public.time_clock_entries;
begin
  perform privado.exigir((select t.branch_id from public.time_clock_entries t where t.id = p_turno), 'admin');
  select * into turno from public.time_clock_entries t where t.id = p_turno for no key update;
  p_clock_in = coalesce(p_clock_in, turno.clock_in);
  if p_misma_salida then
    p_clock_out = turno.clock_out;
  end if;
  case
    when p_clock_in > now() or p_clock_out > now() then
      raise exception 'Esa hora todavía no llega';
    when p_clock_out < p_clock_in then
      raise exception 'La salida va después de la entrada';
    when p_clock_out is null and turno.clock_out is not null then
      raise exception 'Escribe la hora de salida';
    when exists (select from public.time_clock_entries t where t.user_id = turno.user_id and t.id <> turno.id
        and t.clock_in < coalesce(p_clock_out, 'infinity') and coalesce(t.clock_out, 'infinity') > p_clock_in) then
      raise exception 'A esas horas ya tiene otro turno registrado';
    else
      update public.time_clock_entries t set clock_in = p_clock_in, clock_out = p_clock_out, corregido_por = auth.uid()
      where t.id = turno.id;
  end case;
end $$;
grant execute on function public.corregir_turno to authenticated;
