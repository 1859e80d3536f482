-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.jornada;

-- Whether yesterday's hours go on after midnight, their last minute included. In the night in which the clocks go back they
-- show an hour twice: what has closed stays closed.
create or replace function privado.sigue_anoche(sucursal uuid, momento timestamptz) returns boolean language sql stable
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
-- serve on when it takes no more orders from outside: as long as a drawer of that day is open. Until six, because somebody
-- forgets to close it, and the next morning is another day. The client knows the same rule as `jornada`.
create or replace function privado.jornada(sucursal uuid, momento timestamptz default now()) returns date language sql stable
set search_path = ''
as $$
  select l.ahora::date - (privado.sigue_anoche(sucursal, momento) or l.ahora::time < '06:00' and exists (
    select from public.cash_register_sessions s where s.branch_id = sucursal
      and s.opened_at >= (l.ahora::date - 1)::timestamp at time zone z.zona
      and s.opened_at < l.ahora::date::timestamp at time zone z.zona
      and (s.status = 'open' or s.closed_at > momento)))::integer
  from public.branches b cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  cross join lateral (select momento at time zone z.zona as ahora) l
  where b.id = sucursal
$$;

-- What the client needs to tell that day by itself, also once its network is gone.
create or replace function public.servicio_de_sucursal(p_branch uuid) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('abre', to_char(a.web_open_time, 'HH24:MI'), 'cierra', to_char(a.web_close_time, 'HH24:MI'),
    'cajas', array(select s.opened_at from public.cash_register_sessions s
      where s.branch_id = p_branch and s.status = 'open' and s.opened_at > now() - interval '2 days' order by 1))
  from privado.business_settings a where a.branch_id = p_branch and p_branch = any (privado.sucursales())
$$;

-- Whether a branch takes orders at this moment, and what is said of it: the same hours and closed days for the site, the
-- bot and the phone. Whether it sells online at all, and is connected, concerns the first two alone, and so does a suspended
-- restaurant. The site's pages know the same rule as `estadoHorarioWeb`.
create or replace function privado.estado_de_pedidos(sucursal uuid, en_linea boolean, momento timestamptz default now(),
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

grant execute on function public.servicio_de_sucursal to authenticated;

-- <<<
