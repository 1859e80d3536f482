-- What a month was closed with stays when it is opened again.
create table privado.cierres_reabiertos (
  id bigint generated always as identity primary key,
  company_id uuid not null references public.companies on delete cascade,
  branch_id uuid not null references public.branches,
  mes date not null,
  datos jsonb not null,
  cerrado_at timestamptz not null,
  reabierto_at timestamptz not null default now()
);
create index on privado.cierres_reabiertos (company_id);
create index on privado.cierres_reabiertos (branch_id);

-- Who entered a line into the stock, and when.
alter table public.expense_items add column aplicado_at timestamptz, add column aplicado_por uuid;

select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Closes a month, or opens it again. What is closed already stays as it was frozen: a correction needs both steps, and a
-- distribution of profits closes its month without asking. What partners were shown is kept when it is opened.
create or replace function public.cerrar_mes_sucursal(p_branch uuid, p_mes date, p_cerrar boolean) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  inicio date := date_trunc('month', p_mes);
begin
  perform privado.exigir(p_branch, 'admin');
  if not p_cerrar then
    with abierto as (delete from public.cierres_mes c where c.branch_id = p_branch and c.mes = inicio returning c.*)
    insert into privado.cierres_reabiertos (company_id, branch_id, mes, datos, cerrado_at)
    select a.company_id, a.branch_id, a.mes, a.datos, a.cerrado_at from abierto a;
  elsif inicio + interval '1 month' > privado.hoy(privado.empresa(), p_branch) then
    raise exception 'El mes todavía no termina';
  elsif not exists (select from public.cierres_mes c where c.branch_id = p_branch and c.mes = inicio) then
    insert into public.cierres_mes (branch_id, mes, datos)
    values (p_branch, inicio, privado.datos_del_mes(p_branch, inicio)) on conflict do nothing;
  end if;
end $$;

-- By how much the books differ today from what a month was closed with: a till may send its last sales days later. Null
-- where nothing has changed.
create or replace function privado.cambio_desde_cierre(cerrado jsonb, hoy jsonb) returns jsonb language sql immutable
set search_path = ''
as $$
  select jsonb_build_object('venta', c.venta, 'utilidad_neta', c.utilidad) from (
    select (hoy ->> 'venta')::numeric - (cerrado ->> 'venta')::numeric as venta,
      (hoy ->> 'utilidad_neta')::numeric - (cerrado ->> 'utilidad_neta')::numeric as utilidad) c
  where c.venta <> 0 or c.utilidad <> 0
$$;

-- The closed months of a branch, and those that were opened again with what they had been closed with. Whoever closes
-- months looks a year back: what has changed since is told of those alone.
create or replace function public.cierres_de_sucursal(p_branch uuid) returns jsonb language plpgsql stable security definer
set search_path = ''
as $$
declare
  hace_un_ano date := privado.hoy(privado.empresa(), p_branch) - interval '13 months';
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return jsonb_build_object(
    'cerrados', (
      select coalesce(jsonb_agg(jsonb_build_object('mes', c.mes, 'cerrado_at', c.cerrado_at,
        'utilidad_neta', c.datos -> 'utilidad_neta',
        'cambio', case when c.mes > hace_un_ano then privado.cambio_desde_cierre(c.datos,
          privado.resultados(p_branch, c.mes, (c.mes + interval '1 month')::date - 1)) end) order by c.mes desc), '[]')
      from public.cierres_mes c where c.branch_id = p_branch),
    'reabiertos', (
      select coalesce(jsonb_agg(jsonb_build_object('mes', r.mes, 'cerrado_at', r.cerrado_at, 'reabierto_at', r.reabierto_at,
        'utilidad_neta', r.datos -> 'utilidad_neta') order by r.reabierto_at desc), '[]')
      from privado.cierres_reabiertos r where r.branch_id = p_branch));
end $$;

-- A distribution is registered with the profit that its month has at that moment, and closes a month that is over with the
-- same figures: an expense that somebody writes down meanwhile would leave the partners with more than was earned. It runs
-- after the write, when the policies have refused everybody else.
create or replace function privado.cerrar_al_repartir() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cifras jsonb;
begin
  select c.datos into cifras from public.cierres_mes c where c.branch_id = new.branch_id and c.mes = new.mes;
  if not found then
    cifras = privado.datos_del_mes(new.branch_id, new.mes);
    if new.mes + interval '1 month' <= privado.hoy(new.company_id, new.branch_id) then
      insert into public.cierres_mes (branch_id, mes, datos) values (new.branch_id, new.mes, cifras) on conflict do nothing;
    end if;
  end if;
  if (new.datos ->> 'ganancia')::numeric <> (cifras ->> 'utilidad_neta')::numeric then
    raise exception 'La ganancia del mes cambió mientras tenías abierto el reparto. Revísalo y regístralo otra vez.';
  end if;
  return null;
end $$;

create trigger cerrar_al_repartir after insert on public.repartos_mes for each row when (new.datos ? 'ganancia')
  execute function privado.cerrar_al_repartir();

-- The terminals of a restaurant and its accounts paid by card, side by side. A charge belongs to a payment of the same amount
-- within four hours, or else to one that it exceeds by a tip within one: tills record a card a little before or after.
create or replace function privado.conciliar_terminal(empresa uuid, p_desde date, p_hasta date) returns jsonb
language plpgsql stable set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
as $$
declare
  -- Around the period, for what was charged before midnight and recorded after it; and for the zones of the branches.
  abre timestamptz := p_desde - interval '1 day';
  cierra timestamptz := p_hasta + interval '2 days';
begin
  return (
    with casas as materialized (
      select b.id, b.mp_terminales, privado.zona(empresa, b.id) as zona,
        row_number() over (order by b.is_active desc, b.display_order, b.id) = 1 as primera
      from public.branches b where b.company_id = empresa
    ),
    cobros as materialized (
      select row_number() over (order by c.fecha, c.id)::int as n, c.id, c.fecha, c.tipo, c.marca, c.comision, c.revisado, c.nota,
        c.monto - coalesce(c.reembolsado, 0) as monto, s.id as branch_id,
        (c.fecha at time zone coalesce(s.zona, p.zona))::date as dia
      from public.mp_cobros c
      join casas p on p.primera
      -- Two branches may have written down the same terminal.
      left join lateral (select * from casas s where c.terminal = any (s.mp_terminales) order by s.id limit 1) s on true
      where c.company_id = empresa and c.estado = 'approved' and c.fecha >= abre and c.fecha < cierra
    ),
    cuentas as materialized (
      select row_number() over (order by o.paid_at, min(o.id::text))::int as n, o.branch_id, o.paid_at,
        (o.paid_at at time zone s.zona)::date as dia, sum(t.monto) as monto,
        string_agg('#' || o.order_number, ', ' order by o.created_at, o.id) as pedidos,
        -- Guests who shared one order were charged one by one. Payments of several orders are cut where an order ends.
        case when count(*) = 1 then min(t.partes) else array[sum(t.monto)] end as partes
      from casas s
      join public.orders o on o.branch_id = s.id and o.paid_at >= abre and o.paid_at < cierra
      cross join lateral (
        select coalesce(sum(p.monto), o.total - o.discount_amount + o.tips) as monto,
          coalesce(array_agg(p.monto), array[o.total - o.discount_amount + o.tips]) as partes
        from public.order_payments p where p.order_id = o.id and p.metodo = 'tarjeta'
        -- Of a split account that nobody paid by card, no terminal charged anything.
        having count(*) > 0 or o.payment_method = 'tarjeta') t
      where o.status = 'pagado' and o.payment_method in ('tarjeta', 'mixto') and not o.paid_online
      group by o.branch_id, s.zona, o.paid_at, case when o.is_takeaway or o.table_id is null then o.id else o.table_id end
    ),
    pagos as materialized (
      select row_number() over ()::int as n, c.n as cuenta, c.branch_id, c.paid_at, p.monto
      from cuentas c cross join lateral unnest(c.partes) p (monto)
    ),
    posibles as (
      select c.n as cobro, p.n as pago, abs(extract(epoch from c.fecha - p.paid_at)) as lejos
      from cobros c join pagos p on p.monto = c.monto
      where p.paid_at between c.fecha - interval '4 hours' and c.fecha + interval '4 hours'
        and coalesce(c.branch_id, p.branch_id) = p.branch_id
      union all
      -- By the hour, so that not every charge of a month meets every payment.
      select c.n, p.n, abs(extract(epoch from c.fecha - p.paid_at)) + 900
      from cobros c cross join generate_series(-1, 1) vecina
      join pagos p on floor(extract(epoch from p.paid_at) / 3600) = floor(extract(epoch from c.fecha) / 3600) + vecina
      where c.monto > p.monto and c.monto <= p.monto * 1.3
        and p.paid_at between c.fecha - interval '1 hour' and c.fecha + interval '1 hour'
        and coalesce(c.branch_id, p.branch_id) = p.branch_id
    ),
    parejas as materialized (
      select e.izquierda as cobro, e.derecha as pago
      from (select array_agg(p.cobro order by p.lejos, p.cobro, p.pago) as cobros,
        array_agg(p.pago order by p.lejos, p.cobro, p.pago) as pagos from posibles p) p
      cross join lateral privado.emparejar(p.cobros, p.pagos) e
    ),
    cobrado as materialized (
      select c.*, p.monto as cuenta, c.monto - p.monto as propina
      from cobros c left join parejas e on e.cobro = c.n left join pagos p on p.n = e.pago
      where c.dia between p_desde and p_hasta
    ),
    registrado as materialized (
      select c.*, f.falta from cuentas c
      left join (
        select p.cuenta, sum(p.monto) as falta from pagos p left join parejas e on e.pago = p.n
        where e.pago is null group by 1) f on f.cuenta = c.n
      where c.dia between p_desde and p_hasta
    )
    select jsonb_build_object(
      'ultima_sync', (select l.cobros from privado.mp_lecturas l where l.company_id = empresa),
      'dias', (select coalesce(jsonb_agg(d order by d.dia desc), '[]') from (
        select dia, coalesce(t.monto, 0) as terminal, coalesce(t.cuantos, 0) as terminal_n, coalesce(r.monto, 0) as pos,
          coalesce(r.cuantas, 0) as pos_n, coalesce(t.propinas, 0) as propinas, coalesce(t.comision, 0) as comision,
          coalesce(t.sin_pedido, 0) as sin_pedido, coalesce(r.sin_cobro, 0) as sin_cobro
        from (select c.dia, sum(c.monto) as monto, count(*) as cuantos, sum(c.propina) as propinas, sum(c.comision) as comision,
            count(*) filter (where c.cuenta is null and not c.revisado) as sin_pedido
          from cobrado c group by 1) t
        full join (select r.dia, sum(r.monto) as monto, count(*) as cuantas, count(r.falta) as sin_cobro
          from registrado r group by 1) r using (dia)) d),
      'sin_pedido', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'monto', c.monto, 'fecha', c.fecha,
          'tipo', c.tipo, 'marca', c.marca, 'revisado', c.revisado, 'nota', c.nota) order by c.fecha desc, c.id), '[]')
        from cobrado c where c.cuenta is null),
      'sin_cobro', (select coalesce(jsonb_agg(jsonb_build_object('paid_at', r.paid_at, 'pedidos', r.pedidos, 'monto', r.falta)
          order by r.paid_at desc, r.n), '[]')
        from registrado r where r.falta is not null),
      'propinas', (select coalesce(jsonb_agg(jsonb_build_object('id', c.id, 'fecha', c.fecha, 'cuenta', c.cuenta,
          'propina', c.propina) order by c.fecha desc, c.id), '[]')
        from cobrado c where c.propina > 0)));
end $$;

-- Stores the lines that were read from an expense's receipt. Those that are known enter the stock at once, the others wait
-- for somebody, with a proposal. A receipt that is read again replaces its lines as long as none has been resolved.
-- Called by the function that reads receipts, for the service alone.
create or replace function public.desglosar_gasto(p_expense uuid, p_proveedor text, p_partidas jsonb) returns void language plpgsql
set search_path = ''
as $$
declare
  gasto public.expenses;
  partida record;
begin
  select * into gasto from public.expenses g where g.id = p_expense for no key update;
  if not found or exists (
    select from public.expense_items i where i.expense_id = p_expense and i.status <> 'pendiente')
  then
    return;
  end if;
  gasto.supplier = coalesce(nullif(btrim(p_proveedor), ''), gasto.supplier);
  update public.expenses set supplier = gasto.supplier where id = p_expense;
  delete from public.expense_items where expense_id = p_expense;

  insert into public.expense_items (company_id, expense_id, line_no, description, quantity, unit, amount, status,
    ingredient_id, stock_quantity, aplicado_at, suggestion)
  select gasto.company_id, p_expense, p.lugar, p.descripcion, p.cantidad, p.unidad, p.importe,
    case when antes.descartada then 'ignorado' when entra.cantidad > 0 then 'aplicado' else 'pendiente' end,
    case when entra.cantidad > 0 then antes.ingredient_id end,
    entra.cantidad, case when entra.cantidad > 0 then now() end,
    case when antes.descartada is not true and entra.cantidad is null then jsonb_strip_nulls(jsonb_build_object(
      'ingrediente', parecido.name,
      'nombre_sugerido', p.descripcion,
      'unidad_sugerida', (privado.medida(p.unidad)).base,
      'cantidad_inventario', privado.convertir(p.cantidad, p.unidad,
        coalesce(parecido.unit, (privado.medida(p.unidad)).base)))) end
  from (
    select r.lugar, left(btrim(r.descripcion), 300) as descripcion, left(btrim(r.unidad), 40) as unidad, r.importe,
      case when r.cantidad between 0.0001 and 999999 then r.cantidad end as cantidad
    from (
      select e.lugar, e.partida ->> 'descripcion' as descripcion, e.partida ->> 'unidad' as unidad,
        (e.partida ->> 'cantidad')::numeric as cantidad, (e.partida ->> 'importe')::numeric as importe
      from jsonb_array_elements(p_partidas) with ordinality e (partida, lugar)
    ) r
    where btrim(r.descripcion) <> '' limit 300
  ) p
  left join lateral (
    select i.ingredient_id, i.stock_quantity / nullif(i.quantity, 0) as por_unidad,
      i.status = 'ignorado' and coalesce(lead(i.status) over orden = 'ignorado', false) as descartada
    from public.expense_items i join public.expenses g on g.id = i.expense_id
    where i.company_id = gasto.company_id and lower(i.description) = lower(p.descripcion)
      and i.status <> 'pendiente' and lower(i.unit) is not distinct from lower(p.unidad)
      and lower(btrim(g.supplier)) = lower(gasto.supplier)
    window orden as (order by g.created_at desc, i.line_no desc)
    order by g.created_at desc, i.line_no desc limit 1
  ) antes on true
  left join lateral (
    select round(p.cantidad * antes.por_unidad, 4) as cantidad
    where antes.ingredient_id is not null and round(p.cantidad * antes.por_unidad, 4) between 0.0001 and 999999999
  ) entra on true
  left join lateral (
    -- "TOMATE SALADET" is more likely the ingredient "Tomate saladet" than "Tomate".
    select g.name, g.unit from public.ingredients g
    where g.company_id = gasto.company_id and g.type = 'base'
      and (g.id = antes.ingredient_id or strpos(lower(p.descripcion), lower(g.name)) > 0)
    order by g.id = antes.ingredient_id desc nulls last, length(g.name) desc, g.id limit 1
  ) parecido on true;

  for partida in
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = p_expense and i.status = 'aplicado' order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(gasto.branch_id, partida.ingredient_id, partida.stock_quantity, 'entrada',
      'Compra: ' || gasto.name);
  end loop;
end $$;

-- Takes back what a deleted expense had brought into the stock, except of what was counted since. Not when the restaurant
-- itself is deleted, and its expenses with it.
create or replace function privado.devolver_compra() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  partida record;
begin
  for partida in
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = old.id and i.status = 'aplicado' and i.ingredient_id is not null
      and not privado.contado_desde(old.branch_id, i.ingredient_id, coalesce(i.aplicado_at, old.created_at))
    order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(old.branch_id, partida.ingredient_id, -partida.stock_quantity, 'salida',
      'Compra eliminada: ' || old.name);
  end loop;
  return old;
end $$;

create trigger devolver_compra before delete on public.expenses for each row when (pg_trigger_depth() = 0)
  execute function privado.devolver_compra();

-- Enters a line of a receipt into the stock of the expense's branch. Whoever got no answer and asks again gets the same;
-- somebody else would believe that it had entered twice.
create or replace function public.aplicar_partida_gasto(p_company uuid, p_item uuid, p_qty numeric, p_ingredient uuid default null,
  p_nuevo_nombre text default null, p_nueva_unidad text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
  partida public.expense_items;
  insumo public.ingredients;
  cuanto numeric := privado.cantidad(p_qty);
  nombre text := btrim(p_nuevo_nombre);
  creado boolean := false;
begin
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = p_company and p_company = privado.empresa();
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  select * into partida from public.expense_items i where i.id = p_item for no key update;
  if partida.status is distinct from 'pendiente' then
    select * into insumo from public.ingredients g where g.id = partida.ingredient_id;
    if partida.stock_quantity = cuanto and partida.aplicado_por = auth.uid()
      and (insumo.id = p_ingredient or p_ingredient is null and lower(insumo.name) = lower(nombre))
    then
      return jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', p_ingredient is null);
    end if;
    raise exception 'Esta partida ya se resolvió';
  end if;

  if p_ingredient is not null then
    perform privado.exigir_insumos(array[p_ingredient]);
    select * into insumo from public.ingredients g where g.id = p_ingredient;
  else
    if coalesce(nombre, '') = '' then
      raise exception 'Escribe el nombre del insumo';
    end if;
    if (p_nueva_unidad in ('g', 'ml', 'pza')) is not true then
      raise exception 'Elige la unidad del insumo';
    end if;
    -- Two lines of one receipt may name the same new ingredient.
    perform pg_advisory_xact_lock(hashtextextended('insumo ' || p_company || lower(nombre), 0));
    select * into insumo from public.ingredients g
    where g.company_id = p_company and lower(g.name) = lower(nombre) and g.unit = p_nueva_unidad limit 1;
    if not found then
      insert into public.ingredients (company_id, name, unit) values (p_company, nombre, p_nueva_unidad) returning * into insumo;
      creado = true;
    end if;
  end if;

  perform privado.mover_existencia(gasto.branch_id, insumo.id, cuanto, 'entrada', 'Compra: ' || gasto.name);
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto, aplicado_at = now(), aplicado_por = auth.uid()
  where id = p_item;
  return jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado);
end $$;

-- Partners have their part of all months that are over since they joined: of the first one, by its days. The running
-- month still lacks costs, and would seem to bring their money back too early.
create or replace function public.panel_inversionista(p_branch uuid, p_mes date) returns jsonb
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
    cambio = privado.cambio_desde_cierre(datos, privado.resultados(p_branch, elegido, fin));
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

grant execute on function public.cierres_de_sucursal to authenticated;

-- <<<
