-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Payments of customers count when they were charged, those on the site when they were ordered. What guests left at the
-- terminal, and no till recorded, is in the bank too, and belongs to the staff. All expenses leave the
-- bank, debts on the day on which they are paid. Dates that have not come yet have moved nothing.
create or replace function privado.saldo_del_banco(sucursal uuid) returns jsonb language plpgsql stable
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
    jsonb_build_object('fecha', c.fecha, 'monto', c.monto),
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
      jsonb_build_object('cobradas', cobros.propinas + terminales.propinas, 'pagadas', movidos.propinas, 'desde', c.fecha));
end $$;

-- <<<
