-- What administrators decide about paper: the kitchen's printers and the design of the customers' tickets.

-- Refuses a printer that no till could use. Only addresses inside a house pass: tickets name customers, and a till
-- would send them wherever this points.
create function privado.exigir_impresora(tipo text, host text, puerto integer, nombre text, ancho integer)
returns void language plpgsql immutable set search_path = ''
as $$
declare
  octeto constant text := '(25[0-5]|2[0-4]\d|1\d\d|[1-9]?\d)';
  privada constant text := format('^(10\.%1$s|192\.168|172\.(1[6-9]|2\d|3[01]))\.%1$s\.%1$s$', octeto);
  nombre_de_red constant text := '^[a-z0-9][a-z0-9-]{0,62}(\.[a-z0-9][a-z0-9-]{0,62})*$';
begin
  case
    when ancho not in (58, 80) or ancho is null then
      raise exception 'El papel es de 58 u 80 mm';
    when tipo is null then
      return;
    when tipo = 'red' then
      if coalesce(length(host) > 253 or (host !~ privada and (host ~ '^[\d.]+$' or host !~* nombre_de_red)), true) then
        raise exception 'Escribe la IP de la impresora en tu red, por ejemplo 192.168.1.50';
      elsif coalesce(puerto not between 9100 and 9109, true) then
        raise exception 'El puerto va de 9100 a 9109 (casi siempre 9100)';
      end if;
    when tipo = 'local' then
      if coalesce(btrim(nombre) = '' or length(nombre) > 260 or nombre ~ '[[:cntrl:]]', true) then
        raise exception 'Elige la impresora instalada en esta computadora';
      end if;
    else
      raise exception 'Elige cómo está conectada la impresora';
  end case;
end $$;

-- What is null of the first two stays as it is: without the paper's width the whole printer. `p_leida`, here and below: pages that
-- were open before an update send it.
create function public.guardar_comandera(p_branch uuid, p_usa boolean, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_ancho_mm is null then
    update privado.business_settings s set usa_comandera = coalesce(p_usa, s.usa_comandera) where s.branch_id = p_branch;
    return;
  end if;
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  insert into privado.business_settings as s (branch_id, usa_comandera, comandera_ancho_mm, comandera_tipo,
    comandera_host, comandera_puerto, comandera_nombre)
  values (p_branch, p_usa, p_ancho_mm, p_tipo, p_host, p_puerto, p_nombre)
  on conflict (branch_id) do update set usa_comandera = coalesce(p_usa, s.usa_comandera),
    comandera_ancho_mm = excluded.comandera_ancho_mm, comandera_tipo = excluded.comandera_tipo,
    comandera_host = excluded.comandera_host, comandera_puerto = excluded.comandera_puerto,
    comandera_nombre = excluded.comandera_nombre;
end $$;
grant execute on function public.guardar_comandera to authenticated;

-- Without a kind the area has no printer of its own.
create function public.guardar_impresora_area(p_area uuid, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir((select a.branch_id from public.work_areas a where a.id = p_area), 'admin', 'co_admin');
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  update public.work_areas set impresora_tipo = p_tipo, impresora_host = p_host, impresora_puerto = p_puerto,
    impresora_nombre = p_nombre, impresora_ancho_mm = p_ancho_mm
  where id = p_area;
end $$;
grant execute on function public.guardar_impresora_area to authenticated;

-- Changes what it is given of the design, which may be all of it. Readers fill what an older or partial one lacks.
create function public.guardar_diseno_ticket(p_diseno jsonb) returns void language plpgsql security definer
set search_path = ''
as $$
declare
  diseno jsonb;
begin
  perform privado.exigir_personal('admin');
  select privado.fundir(c.branding -> 'ticket', p_diseno) into diseno
  from public.companies c where c.id = privado.empresa() for no key update;
  -- Every visitor of the site and every till loads it with the restaurant's other marks.
  if jsonb_typeof(p_diseno) is distinct from 'object' or length(diseno::text) > 20000 then
    raise exception 'El diseño del ticket no se reconoce';
  end if;
  update public.companies set branding = branding || jsonb_build_object('ticket', diseno)
  where id = privado.empresa();
end $$;
grant execute on function public.guardar_diseno_ticket to authenticated;

-- Fails for whoever prints nothing at work, and for an address outside the house. Without an address the printer is one of
-- the computer's own.
create function public.exigir_impresion(p_host text default null, p_puerto integer default null) returns void
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if p_host is not null or p_puerto is not null then
    perform privado.exigir_impresora('red', p_host, p_puerto, null, 80);
  end if;
end $$;
grant execute on function public.exigir_impresion to authenticated;
