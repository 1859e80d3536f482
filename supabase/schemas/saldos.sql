-- What a branch has in the bank and in cash, and what those who invested in it see.

-- ---------------------------------------------------------------------------------------------------------
-- Balances: the last real count of an account, and what came in and went out since.

-- The last count of an account. One that was written down on its own day, or in the night after it, counts from that
-- moment; an older one from the end of its day. The evening's drawers are closed after midnight, and their cash was counted
-- with the rest.
--   del: the day that it was written down for
--   corte: sales and cash drawers count from here on
--   visto: what has only a date counts when its (date, created_at) comes after (fecha, visto)
create function privado.ultimo_conteo(sucursal uuid, de text)
returns table (fecha date, monto numeric, corte timestamptz, visto timestamptz, del date) language sql stable rows 1
set search_path = ''
as $$
  select case when d.al_momento then greatest(c.fecha, (c.created_at at time zone z.zona)::date) else c.fecha end, c.monto,
    case when d.al_momento then c.created_at else coalesce((
      select max(s.closed_at) + interval '1 microsecond' from public.cash_register_sessions s
      where s.branch_id = sucursal and s.opened_at < m.medianoche
        and s.closed_at >= m.medianoche and s.closed_at < m.medianoche + interval '6 hours'), m.medianoche) end,
    case when d.al_momento then c.created_at else 'infinity' end, c.fecha
  from (select * from public.saldos_movimientos c where c.branch_id = sucursal and c.cuenta = de and c.tipo = 'conteo'
    order by c.fecha desc, c.created_at desc limit 1) c
  cross join lateral (select privado.zona(c.company_id, c.branch_id) as zona) z
  cross join lateral (select (c.fecha + 1)::timestamp at time zone z.zona as medianoche) m
  cross join lateral (select c.created_at < m.medianoche + interval '6 hours' as al_momento) d
$$;

create function privado.cuenta_con_saldo(conteo jsonb, entradas jsonb, salidas jsonb) returns jsonb language sql immutable
set search_path = ''
as $$
  select jsonb_build_object('conteo', conteo, 'entradas', entradas, 'salidas', salidas,
    'saldo', (conteo ->> 'monto')::numeric + (select sum(e.value::numeric) from jsonb_each_text(entradas) e)
      - (select sum(s.value::numeric) from jsonb_each_text(salidas) s))
$$;

-- Payments of customers count when they were charged, those on the site when they were ordered. What guests left at the
-- terminal, and no till recorded, is in the bank too, and belongs to the staff. All expenses leave the
-- bank, debts on the day on which they are paid. Dates that have not come yet have moved nothing.
create function privado.saldo_del_banco(sucursal uuid) returns jsonb language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- Few accounts are split, and their payments are looked up one by one. A join of another kind would read all there are.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  hoy date := privado.hoy(empresa, sucursal);
  c record;
  cobros record;
  terminales record;
  movidos record;
begin
  select * into c from privado.ultimo_conteo(sucursal, 'banco');
  if not found then
    return jsonb_build_object('saldo', 0, 'conteo', null, 'entradas', '{}'::jsonb, 'salidas', '{}'::jsonb);
  end if;
  select coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta'), 0) as terminal,
    coalesce(sum(p.propina) filter (where p.metodo = 'tarjeta'), 0) as propinas,
    coalesce(sum(p.cobrado) filter (where p.metodo = 'transferencia'), 0) as transferencias,
    coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta_web' and p.created_at >= c.corte), 0) as en_linea,
    count(*) filter (where p.metodo = 'tarjeta_web' and p.created_at >= c.corte) as pagos_en_linea
  into cobros
  from public.pagos_de_pedidos p where p.branch_id = sucursal and p.paid_at >= c.corte;
  select * into terminales from privado.de_terminales(sucursal, c.corte, 'infinity');
  select coalesce(sum(m.monto) filter (where m.cuenta = 'banco' and m.monto > 0), 0) as entran,
    coalesce(-sum(m.monto) filter (where m.cuenta = 'banco' and m.monto < 0), 0) as salen,
    coalesce(-sum(m.monto) filter (where m.tipo = 'propinas'), 0) as propinas
  into movidos
  from public.saldos_movimientos m
  where m.branch_id = sucursal and m.tipo <> 'conteo' and (m.fecha, m.created_at) > (c.fecha, c.visto) and m.fecha <= hoy;

  return privado.cuenta_con_saldo(
    jsonb_build_object('fecha', c.del, 'monto', c.monto),
    jsonb_build_object(
      'terminal', cobros.terminal + terminales.propinas - terminales.comision,
      'en_linea', cobros.en_linea - coalesce(privado.comision_en_linea(empresa, cobros.en_linea, cobros.pagos_en_linea), 0),
      'transferencias', cobros.transferencias,
      'otros_ingresos', (select coalesce(sum(i.amount), 0) from public.additional_income i
        where i.branch_id = sucursal and (i.income_date, i.created_at) > (c.fecha, c.visto) and i.income_date <= hoy),
      'movimientos', movidos.entran),
    jsonb_build_object(
      'gastos', (
        select coalesce(sum(g.amount), 0) from public.expenses g
        cross join lateral (select case when g.por_pagar_a is null then g.expense_date else g.pagado_en end as dia) p
        where g.branch_id = sucursal and (p.dia, coalesce(g.pago_anotado_at, g.created_at)) > (c.fecha, c.visto) and p.dia <= hoy),
      'nomina', (select coalesce(sum(n.monto), 0) from public.pagos_nomina n
        where n.branch_id = sucursal and (n.fecha, n.created_at) > (c.fecha, c.visto) and n.fecha <= hoy),
      'fijos', (select coalesce(sum(f.monto), 0) from public.pagos_fijos f
        where f.branch_id = sucursal and (f.fecha, f.created_at) > (c.fecha, c.visto) and f.fecha <= hoy),
      'repartos', (select coalesce(sum(r.monto), 0) from public.inversion_repartos r
        where r.branch_id = sucursal and (r.fecha, r.created_at) > (c.fecha, c.visto) and r.fecha <= hoy),
      'movimientos', movidos.salen))
    || jsonb_build_object('propinas',
      jsonb_build_object('cobradas', cobros.propinas + terminales.propinas, 'pagadas', movidos.propinas, 'desde', c.del));
end $$;

-- A drawer brings what was counted in it beyond the cash with which it was opened; until then, what should be there.
create function privado.saldo_en_efectivo(sucursal uuid) returns jsonb language plpgsql stable set search_path = ''
as $$
declare
  hoy date := privado.hoy(privado.empresa_de_sucursal(sucursal), sucursal);
  c record;
  movidos record;
begin
  select * into c from privado.ultimo_conteo(sucursal, 'efectivo');
  if not found then
    return jsonb_build_object('saldo', 0, 'conteo', null, 'entradas', '{}'::jsonb, 'salidas', '{}'::jsonb);
  end if;
  select coalesce(sum(m.monto) filter (where m.monto > 0), 0) as entran,
    coalesce(-sum(m.monto) filter (where m.monto < 0), 0) as salen
  into movidos
  from public.saldos_movimientos m
  where m.branch_id = sucursal and m.cuenta = 'efectivo' and m.tipo <> 'conteo' and not m.de_caja
    and (m.fecha, m.created_at) > (c.fecha, c.visto) and m.fecha <= hoy;
  return privado.cuenta_con_saldo(
    jsonb_build_object('fecha', c.del, 'monto', c.monto),
    jsonb_build_object(
      'cortes', (select coalesce(sum(s.actual_cash - s.opening_balance), 0) from public.cash_register_sessions s
        where s.branch_id = sucursal and s.closed_at >= c.corte),
      'caja_abierta', (
        select coalesce(sum(a.efectivo - s.opening_balance), 0)
        from public.cash_register_sessions s cross join lateral privado.arqueo(s) a
        where s.branch_id = sucursal and s.status = 'open'),
      'movimientos', movidos.entran),
    jsonb_build_object('movimientos', movidos.salen));
end $$;

create function public.saldos_cuentas(p_branch uuid) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  banco jsonb;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  banco = privado.saldo_del_banco(p_branch);
  return jsonb_build_object('banco', banco - 'propinas', 'efectivo', privado.saldo_en_efectivo(p_branch),
    'movimientos', (
      select coalesce(jsonb_agg(to_jsonb(m) - 'n' order by m.n), '[]') from (
        select m.id, m.tipo, m.fecha, m.concepto, m.cuenta, m.monto, m.grupo, m.de_caja,
          row_number() over (order by m.fecha desc, m.created_at desc, m.id) as n
        from public.saldos_movimientos m where m.branch_id = p_branch order by n limit 200) m))
    || case when banco ? 'propinas' then jsonb_build_object('propinas', banco -> 'propinas') else '{}' end;
end $$;
grant execute on function public.saldos_cuentas to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Investors

-- Whoever invested sees the branches in which he has a share, the administration all.
create function public.mis_sucursales_inversion() returns table (id uuid, nombre text)
language plpgsql stable security definer set search_path = ''
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
  todas boolean := privado.tiene_rol('admin', 'co_admin');
begin
  perform privado.exigir_personal('admin', 'co_admin', 'inversionista');
  return query
  select b.id, b.name from public.branches b
  where b.company_id = empresa
    and (todas or exists (select from public.inversion_participaciones i where i.branch_id = b.id and i.user_id = yo))
  order by b.is_active desc, b.display_order, b.name, b.id;
end $$;
grant execute on function public.mis_sucursales_inversion to authenticated;

-- Each month from the first to the running one: as it was closed, or else as the books have it now.
create function privado.meses_de_inversion(sucursal uuid, primero date, ultimo date)
returns table (mes date, venta numeric, utilidad numeric, sin_gastos boolean) language sql stable
set search_path = ''
as $$
  -- Before it sold anything, a branch lacks no expenses.
  select m.mes, r.venta, r.utilidad, r.venta > 0 and r.sin_gastos
  from (select dia::date as mes, (dia + interval '1 month')::date - 1 as fin
    from generate_series(primero::timestamp, ultimo, '1 month') dia) m
  left join public.cierres_mes c on c.branch_id = sucursal and c.mes = m.mes
  cross join lateral (
    select (c.datos ->> 'venta')::numeric as venta, (c.datos ->> 'utilidad_neta')::numeric as utilidad,
      (c.datos #>> '{confiabilidad,dias_con_gastos}')::int = 0 as sin_gastos
    where c.mes is not null
    union all
    select g.venta, g.utilidad, not exists (
      select from public.expenses e where e.branch_id = sucursal and e.expense_date between m.mes and m.fin)
    from privado.ganancia(sucursal, m.mes, m.fin) g where c.mes is null) r
$$;

-- Partners have their part of all months that are over since they joined: of the first one, by its days. The running
-- month still lacks costs, and would seem to bring their money back too early.
create function public.panel_inversionista(p_branch uuid, p_mes date) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  hoy date := privado.hoy(empresa, p_branch);
  este date := date_trunc('month', hoy);
  elegido date := date_trunc('month', p_mes);
  fin date := (elegido + interval '1 month')::date - 1;
  datos jsonb;
  cerrado boolean;
  cambio jsonb;
  primero date;
  meses jsonb;
begin
  if not exists (select from public.mis_sucursales_inversion() s where s.id = p_branch) then
    raise exception 'No tienes participación en esta sucursal';
  end if;
  datos = (select c.datos from public.cierres_mes c where c.branch_id = p_branch and c.mes = elegido);
  cerrado = datos is not null;
  if cerrado then
    cambio = privado.cambio_desde_cierre(p_branch, elegido, datos);
  end if;
  datos = coalesce(datos, privado.datos_del_mes(p_branch, elegido));

  -- A share may be older than the branch's first sale, or its year a slip.
  primero = least(este - interval '11 months', (
    select greatest(min(i.desde), este - interval '20 years',
      (select min(o.created_at) at time zone privado.zona(empresa, p_branch) from public.orders o where o.branch_id = p_branch))
    from public.inversion_participaciones i where i.branch_id = p_branch having count(*) > 0));
  meses = (select jsonb_agg(m order by m.mes)
    from privado.meses_de_inversion(p_branch, date_trunc('month', primero)::date, este) m);

  return (
    with meses as materialized (
      select * from jsonb_to_recordset(meses) m (mes date, venta numeric, utilidad numeric, sin_gastos boolean)
    ),
    -- A partner who bought more later has several shares.
    partes as (
      select i.user_id, sum(i.porcentaje) as porcentaje, min(i.desde) as desde, coalesce(sum(g.utilidad), 0) as utilidad
      from public.inversion_participaciones i
      cross join lateral (
        select sum(m.utilidad * i.porcentaje / 100 * (m.fin - greatest(i.desde, m.mes)) / (m.fin - m.mes)) as utilidad
        from (select m.*, (m.mes + interval '1 month')::date as fin from meses m where m.mes < este) m
        where m.fin > i.desde) g
      where i.branch_id = p_branch
      group by i.user_id
    ),
    socios as (
      select p.*,
        -- The parts sum to the cent to what all partners have together.
        round(sum(p.utilidad) over orden, 2) - round(sum(p.utilidad) over orden - p.utilidad, 2) as suya,
        row_number() over orden as n
      from partes p window orden as (order by p.porcentaje desc, p.user_id)
    )
    select jsonb_build_object(
      'sucursal', (select b.name from public.branches b where b.id = p_branch),
      'mes', elegido, 'cerrado', cerrado, 'cambio', cambio,
      'resultados', datos || jsonb_build_object(
        'ticket', coalesce(round((datos ->> 'venta')::numeric / nullif((datos ->> 'cuentas')::numeric, 0), 2), 0),
        'margen', coalesce(round((datos ->> 'utilidad_neta')::numeric * 100 / nullif((datos ->> 'venta')::numeric, 0), 1), 0),
        -- Only what was paid is subtracted; what is missing stands beside it.
        'nomina_estimada', false, 'fijos_estimados', false,
        'dias_transcurridos', greatest(least(hoy, fin) - elegido + 1, 0), 'dias_mes', fin - elegido + 1),
      'serie', (select jsonb_agg(jsonb_build_object('mes', m.mes, 'venta', m.venta, 'utilidad_neta', m.utilidad,
          'sin_gastos', m.sin_gastos) order by m.mes) from meses m where m.mes > este - interval '1 year'),
      'inversion', jsonb_build_object(
        'utilidad_promedio_3m', (select coalesce(round(avg(m.utilidad), 2), 0) from meses m
          where m.mes < este and m.mes >= este - interval '3 months' and (m.venta <> 0 or m.utilidad <> 0)),
        'total_sucursal', (select coalesce(sum(a.monto), 0) from public.inversion_aportaciones a where a.branch_id = p_branch),
        'meses_sin_gastos', (select count(*) from meses m where m.sin_gastos and m.mes < este
          and m.mes + interval '1 month' > (select min(s.desde) from socios s)),
        'socios', (
          select coalesce(jsonb_agg(jsonb_build_object('user_id', s.user_id,
            'nombre', coalesce((select nullif(p.full_name, '') from public.profiles p
              where p.user_id = s.user_id and p.company_id = empresa), 'Sin nombre'),
            'porcentaje', s.porcentaje, 'desde', s.desde, 'utilidad_acumulada', s.suya,
            'inversion', (select coalesce(sum(a.monto), 0) from public.inversion_aportaciones a
              where a.branch_id = p_branch and a.user_id = s.user_id),
            'repartos', (select coalesce(sum(r.monto), 0) from public.inversion_repartos r
              where r.branch_id = p_branch and r.user_id = s.user_id)) order by s.n), '[]')
          from socios s))));
end $$;
grant execute on function public.panel_inversionista to authenticated;
