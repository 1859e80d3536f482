-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month. One that was paid before had only been written down late. One that has ended, or whose
-- branch has closed, counts until then. An amount that is a third of today's, or three times as much, was a typo and no raise: it
-- was never owed, and its days cost what others do.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, n.salary as monto, n.payment_frequency as frecuencia, n.montos_anteriores,
      n.is_active, n.created_at, (select min(p.fecha) from public.pagos_nomina p where p.payroll_id = n.id) as primer_pago
    from public.payroll n where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, f.amount, f.frequency, f.montos_anteriores, f.is_active, f.created_at,
      (select min(p.fecha) from public.pagos_fijos p where p.fixed_expense_id = f.id)
    from public.fixed_expenses f where f.branch_id = sucursal
  ),
  -- What each line was paid in the period, and in the whole month in which the period ends.
  pagos as (
    select p.tipo, p.linea, sum(p.monto) filter (where p.fecha between desde and hasta) as del_periodo,
      sum(p.monto) filter (where p.fecha >= date_trunc('month', hasta)) as del_mes
    from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= least(desde, date_trunc('month', hasta)::date)
      and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
    group by 1, 2
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  tramos as (
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, m.fin,
      coalesce(lag(m.fin) over (partition by l.tipo, l.id order by m.fin, m.n),
        least((l.created_at at time zone z.zona)::date, l.primer_pago)) as empieza
    from lineas l
    cross join (select privado.zona(b.company_id, b.id) as zona, b.is_active from public.branches b where b.id = sucursal offset 0) z
    cross join lateral (
      select case when c.era * 3 <= c.es or c.era >= c.es * 3 then l.monto else (a ->> 'monto')::numeric end as monto,
        case when c.era * 3 <= c.es or c.era >= c.es * 3 then l.frecuencia else a ->> 'frecuencia' end as frecuencia,
        (a ->> 'hasta')::date as fin, n
      from jsonb_array_elements(l.montos_anteriores) with ordinality e (a, n)
      cross join lateral (select nullif(privado.mensualizar((a ->> 'monto')::numeric, a ->> 'frecuencia'), 0) as era,
        nullif(privado.mensualizar(l.monto, l.frecuencia), 0) as es) c
      union all select l.monto, l.frecuencia, 'infinity', null where l.is_active and z.is_active) m
  ),
  montos as (select * from tramos t where t.monto is not null),
  proporcionales as (
    select m.tipo, sum(privado.mensualizar(m.monto, m.frecuencia)
      * (privado.en_meses(least(m.fin, hasta + 1)) - privado.en_meses(greatest(m.empieza, desde)))) as monto
    from montos m where m.empieza <= hasta and m.fin > desde and desde <= hasta group by 1
  ),
  -- What the part of the month in which a line was there had to bring at least, by its lowest amount.
  debidas as (
    select e.tipo, e.id, e.nombre, min(e.monto * case e.pagos when 1 then round(e.parte) else floor(e.pagos * e.parte) end) as monto
    from (
      select m.*, d.mes, privado.pagos_del_mes(m.frecuencia, d.mes) as pagos,
        privado.en_meses(least(max(m.fin) over (partition by m.tipo, m.id), (d.mes + interval '1 month')::date))
          - privado.en_meses(greatest(min(m.empieza) over (partition by m.tipo, m.id), d.mes)) as parte
      from montos m cross join (select date_trunc('month', hasta)::date as mes) d
    ) e
    where e.fin > e.mes and e.empieza < e.mes + interval '1 month'
    group by 1, 2, 3
  ),
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - coalesce(p.del_mes, 0) as monto
    from debidas d left join pagos p on p.tipo = d.tipo and p.linea = d.id
  )
  select t.tipo,
    coalesce((select sum(p.del_periodo) from pagos p where p.tipo = t.tipo), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- What a line of the payroll or of the fixed costs came to before somebody changed or ended it, each with the day on which that
-- ended: months that are over keep their costs. Without an amount it says how long the line rested. A slip that is mended on
-- the same day was never true.
create or replace function privado.anotar_monto_anterior() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  antes jsonb := to_jsonb(old);
  ahora jsonb := to_jsonb(new);
  hoy date;
begin
  -- Nobody else writes them but a branch that closes.
  if pg_trigger_depth() > 1 then
    return new;
  end if;
  new.montos_anteriores = coalesce(old.montos_anteriores, '[]');
  if tg_op = 'UPDATE' and (antes -> tg_argv[0], antes -> tg_argv[1], old.is_active)
    is distinct from (ahora -> tg_argv[0], ahora -> tg_argv[1], new.is_active)
    and exists (select from public.branches b where b.id = old.branch_id and b.is_active)
  then
    hoy = privado.hoy(old.company_id, old.branch_id);
    if not old.is_active then
      if new.is_active then
        new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', null);
      end if;
    elsif coalesce((old.montos_anteriores -> -1 ->> 'hasta')::date,
      (old.created_at at time zone privado.zona(old.company_id, old.branch_id))::date) < hoy
    then
      new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', antes -> tg_argv[0],
        'frecuencia', antes -> tg_argv[1]);
    end if;
  end if;
  return new;
end $$;

-- What arrived enters the branch's stock. What did not returns nowhere: it stays as a difference.
-- Its cost is what the branch has spent, also when the stock is counted again: ten times what was sent is another unit, and a
-- tenth of it has to be said twice.
create or replace function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_revisado boolean default false)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
  anotados integer;
  raro text;
begin
  perform privado.exigir((select t.branch_id from public.traspasos t where t.id = p_traspaso),
    'admin', 'co_admin', 'encargado');
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if envio.estado = 'cancelado' then
    raise exception 'Bodega canceló este envío: no entró nada al inventario';
  end if;
  if envio.estado = 'recibido' then
    -- Whoever lost the answer sends the same again, which is no error.
    if exists (
      select from public.traspaso_items i
      left join jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric) on l.item_id = i.id
      where i.traspaso_id = p_traspaso and round(l.cantidad_recibida, 4) is distinct from i.cantidad_recibida)
    then
      raise exception 'Este envío ya se recibió con otras cantidades';
    end if;
  else
    update public.traspaso_items i set cantidad_recibida = privado.cantidad(l.cantidad_recibida, 0)
    from jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric)
    where i.id = l.item_id and i.traspaso_id = p_traspaso;
    get diagnostics anotados = row_count;
    if anotados <> jsonb_array_length(p_items)
      or exists (select from public.traspaso_items i where i.traspaso_id = p_traspaso and i.cantidad_recibida is null)
    then
      raise exception 'Anota cuánto llegó de cada insumo del envío';
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida >= 10 * i.cantidad_enviada order by i.id limit 1;
    if found then
      raise exception 'Revisa la unidad: de % se envió mucho menos. Si llegó tanto, pide a bodega que cancele el envío y lo haga de nuevo.', raro;
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida > 0 and i.cantidad_recibida * 10 <= i.cantidad_enviada
    order by i.id limit 1;
    if found and p_revisado is not true then
      raise exception 'Revisa la unidad: de % se envió mucho más', raro;
    end if;
    update public.traspasos
    set estado = 'recibido', recibido_at = now(), notas_recepcion = nullif(btrim(p_notas), '')
    where id = p_traspaso;
    for renglon in
      select i.ingredient_id as insumo, i.cantidad_recibida as cantidad
      from public.traspaso_items i where i.traspaso_id = p_traspaso and i.cantidad_recibida > 0
      order by i.ingredient_id, i.id
    loop
      perform privado.mover_existencia(envio.branch_id, renglon.insumo, renglon.cantidad, 'entrada',
        'Envío #' || envio.folio || ' de bodega');
    end loop;
  end if;
  return jsonb_build_object('renglones_con_diferencia', (
    select count(*) from public.traspaso_items i
    where i.traspaso_id = p_traspaso and abs(i.cantidad_recibida - i.cantidad_enviada) > 0.0001));
end $$;

-- <<<
