-- When a branch takes orders from outside the house.

-- Whether nobody would see an order that comes in now: the kitchen works by paper, and no station that prints it has
-- been heard of for ten minutes. They are heard of every minute.
create function privado.sin_conexion(sucursal uuid) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(bool_and(a.usa_comandera and e.visto_en < now() - interval '10 minutes'), false)
  from privado.business_settings a join public.comandera_estaciones e using (branch_id)
  where a.branch_id = sucursal
$$;

-- For the site, which pauses them. Anybody may ask who sees the branches.
create function public.sucursales_sin_conexion(p_company uuid) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce(jsonb_agg(b.id), '[]') from public.branches b
  where b.company_id = p_company and b.is_active and p_company in (privado.empresa_publica(), privado.empresa())
    and privado.sin_conexion(b.id)
$$;
grant execute on function public.sucursales_sin_conexion to anon, authenticated;

-- Why a branch takes no orders on a day, as said on that day. Null: it takes some.
create function privado.motivo_de_cierre(sucursal uuid, dia date) returns text language sql stable set search_path = ''
as $$
  select coalesce(
    (select 'Hoy estamos cerrados' || coalesce(' por ' || nullif(c.reason, ''), '') from public.closure_days c
      where c.company_id = b.company_id and c.date = dia and (c.branch_id = sucursal or c.branch_id is null)
      order by c.branch_id nulls last limit 1),
    case when d.nombre <> all (a.web_schedule_days)
      then 'Hoy ' || case d.nombre when 'miercoles' then 'miércoles' when 'sabado' then 'sábado' else d.nombre end
        || ' no abrimos' end)
  from privado.business_settings a join public.branches b on b.id = a.branch_id
  cross join (select ('{lunes,martes,miercoles,jueves,viernes,sabado,domingo}'::text[])
    [extract(isodow from dia)::integer] as nombre) d
  where a.branch_id = sucursal
$$;

-- Whether a branch takes orders at this moment, and what is said of it: the same hours and closed days for the site, the
-- bot and the phone. Whether it sells online at all, and is connected, concerns the first two alone, and so does a suspended
-- restaurant. The site's pages know the same rule as `estadoHorarioWeb`.
create function privado.estado_de_pedidos(sucursal uuid, en_linea boolean, momento timestamptz default now(),
  out abierta boolean, out etiqueta text) language plpgsql stable set search_path = ''
as $$
declare
  ajustes privado.business_settings := (select a from privado.business_settings a where a.branch_id = sucursal);
  ahora timestamp := momento at time zone privado.zona(privado.empresa_de_sucursal(sucursal), sucursal);
  hora text := to_char(ahora, 'HH24:MI');
  abre text := to_char(ajustes.web_open_time, 'HH24:MI');
  cierra text := to_char(ajustes.web_close_time, 'HH24:MI');
  pasa_de_medianoche boolean := cierra < abre;
begin
  abierta = false;
  if en_linea and (not ajustes.web_enabled or not exists (select from public.companies e
    where e.id = privado.empresa_de_sucursal(sucursal) and e.status = 'active'))
  then
    etiqueta = 'Pedidos en línea no disponibles';
    return;
  end if;
  -- What began yesterday evening is open until it closes, whatever today is.
  abierta = pasa_de_medianoche and hora <= cierra and privado.motivo_de_cierre(sucursal, ahora::date - 1) is null;
  if not abierta then
    etiqueta = privado.motivo_de_cierre(sucursal, ahora::date);
    if etiqueta is not null then
      return;
    end if;
    abierta = hora >= abre and (pasa_de_medianoche or hora <= cierra);
  end if;
  etiqueta = 'Horario: ' || abre || '–' || cierra;
  if abierta and en_linea and privado.sin_conexion(sucursal) then
    abierta = false;
    etiqueta = 'Por ahora no estamos recibiendo pedidos en línea';
  end if;
end $$;
