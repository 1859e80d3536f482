-- When a branch takes orders from outside the house, and which day it serves.

-- Whether yesterday's hours go on after midnight, their last minute included. In the night in which the clocks go back they
-- show an hour twice: what has closed stays closed.
create function privado.sigue_anoche(sucursal uuid, momento timestamptz) returns boolean language sql stable
set search_path = ''
as $$
  select a.web_close_time < a.web_open_time
    and greatest(l.ahora - l.ahora::date, momento - l.ahora::date::timestamp at time zone z.zona)
      < a.web_close_time - time '00:00' + interval '1 minute'
  from privado.business_settings a join public.branches b on b.id = a.branch_id
  cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  cross join lateral (select momento at time zone z.zona as ahora) l
  where a.branch_id = sucursal
$$;

-- The day that a branch serves: what belongs to the evening belongs to the day on which the evening began. The house may
-- serve on when it takes no more orders from outside: as long as a drawer of that day is open, and an hour longer, in which
-- slips are put right that the count has shown, and the kitchen is cleaned. Until six, because somebody forgets to close it,
-- and the next morning is another day. The client knows the same rule as `jornada`.
create function privado.jornada(sucursal uuid, momento timestamptz default now()) returns date language sql stable
set search_path = ''
as $$
  select l.ahora::date - (privado.sigue_anoche(sucursal, momento) or l.ahora::time < '06:00' and exists (
    select from public.cash_register_sessions s where s.branch_id = sucursal
      and s.opened_at >= (l.ahora::date - 1)::timestamp at time zone z.zona
      and s.opened_at < l.ahora::date::timestamp at time zone z.zona
      and (s.status = 'open' or s.closed_at > momento - interval '1 hour')))::integer
  from public.branches b cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  cross join lateral (select momento at time zone z.zona as ahora) l
  where b.id = sucursal
$$;

-- What the client needs to tell that day by itself, also once its network is gone.
create function public.servicio_de_sucursal(p_branch uuid) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('abre', to_char(a.web_open_time, 'HH24:MI'), 'cierra', to_char(a.web_close_time, 'HH24:MI'),
    'cajas', array(select s.opened_at from public.cash_register_sessions s
      where s.branch_id = p_branch and (s.status = 'open' or s.closed_at > now() - interval '1 hour')
        and s.opened_at > now() - interval '2 days' order by 1))
  from privado.business_settings a where a.branch_id = p_branch and p_branch = any (privado.sucursales())
$$;
grant execute on function public.servicio_de_sucursal to authenticated;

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

-- What keeps the site from taking orders that the branch's settings ask for; hours and closed days aside, which stand beside them.
create function public.estorbos_del_sitio(p_branch uuid) returns text[] language sql stable security definer
set search_path = ''
as $$
  select array_remove(array[
    case when e.status <> 'active' then 'suspendida' end,
    case when privado.sin_conexion(b.id) then 'sin_caja' end,
    case when a.delivery_enabled and cardinality(array(select privado.esquinas(b.delivery_zone))) < 3 then 'sin_zona' end],
    null)
  from public.branches b join public.companies e on e.id = b.company_id
  join privado.business_settings a on a.branch_id = b.id
  where b.id = p_branch and b.id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin') and a.web_enabled
$$;
grant execute on function public.estorbos_del_sitio to authenticated;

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
  abierta = privado.sigue_anoche(sucursal, momento) and privado.motivo_de_cierre(sucursal, ahora::date - 1) is null;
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
