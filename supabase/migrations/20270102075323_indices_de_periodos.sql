-- Since when each salary and fixed cost is paid, which results ask of every one of them.
create index on public.pagos_nomina (payroll_id, fecha);
drop index public.pagos_nomina_payroll_id_idx;
create index on public.pagos_fijos (fixed_expense_id, fecha);
drop index public.pagos_fijos_fixed_expense_id_idx;
-- Closings and transfers of a period.
create index on public.cash_register_sessions (branch_id, closed_at);
create index on public.traspasos (branch_id, recibido_at);

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What the club has given and taken in a period, and how members buy. Balance is owed by the whole restaurant, so a
-- branch shows what is outstanding everywhere.
create or replace function public.club_resumen(p_desde date, p_hasta date, p_branch uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa, p_branch);
  desde timestamptz := p_desde::timestamp at time zone zona;
  hasta timestamptz := (p_hasta + 1)::timestamp at time zone zona;
  vigencia interval := (select make_interval(days => c.vigencia_dias) from public.club_config c where c.company_id = empresa);
  miembros record;
  saldos record;
  cuentas record;
  ventas record;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if p_branch is not null then
    perform privado.exigir(p_branch, 'admin', 'co_admin');
  end if;

  select count(*) as todos, count(*) filter (where m.created_at >= desde and m.created_at < hasta) as nuevos
  into miembros from public.club_miembros m where m.company_id = empresa;
  -- Balance expires when somebody looks at it, and is added up again then.
  for vuelta in 1..2 loop
    with abiertos as materialized (
      select v.customer_id, sum(v.monto) as saldo from public.club_movimientos v where v.company_id = empresa
      group by v.customer_id having sum(v.monto) > 0),
    -- Most have bought since, which the index alone tells. Only the others are asked when theirs expires.
    ausentes as materialized (
      select a.customer_id from abiertos a where not exists (
        select from public.orders o
        where o.customer_id = a.customer_id and o.status = 'pagado' and o.created_at > now() - vigencia))
    select coalesce(sum(a.saldo), 0) as pendiente, count(*) as clientes, array(
        select f.customer_id from ausentes f where privado.club_vence_at(f.customer_id) < now() order by 1) as vencidos
    into saldos from abiertos a;
    exit when saldos.vencidos = '{}';
    perform privado.club_abrir_saldo(v.id, '{}') from unnest(saldos.vencidos) v (id);
  end loop;
  -- A cancelled order gives back what it used, and takes back what it earned.
  select coalesce(sum(v.monto) filter (where v.tipo in ('gana', 'bono') or v.tipo = 'reverso' and v.monto < 0), 0) as entregado,
    coalesce(sum(v.monto) filter (where v.tipo = 'bono'), 0) as bonos,
    coalesce(-sum(v.monto) filter (where v.tipo = 'usa' or v.tipo = 'reverso' and v.monto > 0), 0) as usado,
    coalesce(-sum(v.monto) filter (where v.tipo = 'vence'), 0) as vencido
  into cuentas
  from public.club_movimientos v left join public.orders o on o.id = v.order_id
  where v.company_id = empresa and v.created_at >= desde and v.created_at < hasta
    and (p_branch is null or v.tipo = 'vence' or o.branch_id = p_branch);
  select coalesce(sum(o.total - o.discount_amount), 0) as total,
    coalesce(sum(o.total - o.discount_amount) filter (where m.customer_id is not null), 0) as de_miembros,
    count(m.customer_id) as pedidos_de_miembros, count(distinct m.customer_id) as compraron,
    count(o.customer_id) - count(m.customer_id) as pedidos_de_otros,
    count(distinct o.customer_id) - count(distinct m.customer_id) as otros
  into ventas
  from public.orders o left join public.club_miembros m on m.customer_id = o.customer_id
  where o.company_id = empresa and o.status = 'pagado' and o.created_at >= desde and o.created_at < hasta
    and (p_branch is null or o.branch_id = p_branch);

  return jsonb_build_object(
    'activo', coalesce((select c.activo from public.club_config c where c.company_id = empresa), false),
    'miembros', miembros.todos, 'nuevos', miembros.nuevos,
    'saldo_pendiente', saldos.pendiente, 'clientes_con_saldo', saldos.clientes,
    'entregado', cuentas.entregado, 'bonos', cuentas.bonos, 'usado', cuentas.usado, 'vencido', cuentas.vencido,
    'venta_total', ventas.total, 'venta_miembros', ventas.de_miembros,
    'pedidos_miembros', ventas.pedidos_de_miembros, 'miembros_compraron', ventas.compraron,
    'clientes_no_miembros', ventas.otros, 'pedidos_no_miembros_identificados', ventas.pedidos_de_otros);
end $$;

-- Dishes by the names under which they were sold, and who sold for how much. Discounts belong to whole orders.
create or replace function public.ventas_detalladas(p_branch uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable security definer set search_path = '' set work_mem = '64MB' set jit = off
set plan_cache_mode = force_custom_plan
as $$
declare
  p record;
  ventas record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select * into p from privado.periodo(array[p_branch], p_desde, p_hasta);
  select coalesce(sum(v.descuento), 0) as descuentos, max(v.pagado) as ultimo_pago,
    coalesce(jsonb_agg(jsonb_build_object('id', v.id, 'nombre', v.nombre, 'pedidos', v.pedidos, 'venta', v.venta)
      order by v.venta desc, v.id), '[]') as personal
  into ventas
  from (
    select o.waiter_id as id, n.full_name as nombre, o.pedidos, o.venta, o.descuento, o.pagado
    from (
      select o.company_id, o.waiter_id, count(*) as pedidos, sum(o.total - o.discount_amount) as venta,
        sum(o.discount_amount) as descuento, max(o.paid_at) as pagado
      from public.orders o
      where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
      group by 1, 2) o
    left join public.profiles n on n.user_id = o.waiter_id and n.company_id = o.company_id) v;
  return jsonb_build_object(
    'productos', (
      select coalesce(jsonb_agg(v order by v.cantidad desc, v.nombre), '[]') from (
        select l.nombre, sum(l.cantidad) as cantidad, sum(l.importe) as importe,
          -- A dish is sold under several names, one for each protein.
          array_agg(l.id order by l.id) filter (where l.id is not null) as ids
        from (
          select i.product_name as nombre, i.product_id as id, sum(i.quantity) as cantidad, sum(i.subtotal) as importe
          from public.orders o
          join public.order_items i on i.order_id = o.id and i.branch_id = p_branch and i.created_at >= p.abre
            -- An account may stay open for weeks, and take rounds until it is paid.
            and i.created_at < greatest(p.cierra, ventas.ultimo_pago) + interval '1 day'
          where o.branch_id = p_branch and o.status = 'pagado' and o.created_at >= p.abre and o.created_at < p.cierra
          group by 1, 2) l
        group by 1) v),
    'descuentos', ventas.descuentos, 'personal', ventas.personal);
end $$;

-- <<<
