-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Adds up a closed session again after something that was done before the count and arrived after it. A manager hears of it
-- when the session should have brought in another sum: unseen, a withdrawal written down afterwards would explain any money
-- that was missing, and cash that is called a card's would be missed nowhere, since those slips were compared long ago. He
-- hears of it once: a long outage brings hundreds of sales.
create or replace function privado.recontar_caja(caja uuid) returns void language sql set search_path = ''
as $$
  with antes as (
    select s.id, s.expected_cash, s.card_total + s.other_total as otros
    from public.cash_register_sessions s where s.id = caja and s.status = 'closed'
  ), contada as (
    update public.cash_register_sessions s
    set (expected_cash, card_total, web_total, other_total, discrepancy) = (
      select a.efectivo, a.tarjeta, a.web, a.otros, s.actual_cash - a.efectivo from privado.arqueo(s) a)
    from antes where s.id = antes.id
    returning s.id, s.branch_id, s.user_id, s.expected_cash, antes.expected_cash as antes,
      s.card_total + s.other_total - antes.otros as sin_efectivo
  ), anotada as (
    update public.conflictos_sync n set payload = n.payload || jsonb_build_object('esperado', c.expected_cash,
      'sin_efectivo', (n.payload ->> 'sin_efectivo')::numeric + c.sin_efectivo)
    from contada c
    -- Only notes without an account are the backend's own: in one that a device has left there, this would go unseen.
    where n.branch_id = c.branch_id and n.tipo = 'corte' and n.user_id is null and n.resuelto_at is null
      and n.payload ->> 'session_id' = c.id::text
    returning n.id
  )
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error)
  -- It names the cashier, who cannot settle it.
  select c.branch_id, gen_random_uuid(), 'corte', jsonb_build_object('session_id', c.id, 'capturo', c.user_id,
      'esperado', c.expected_cash, 'antes', c.antes, 'sin_efectivo', c.sin_efectivo),
    'Después del corte llegó algo que cambia ' || case when c.expected_cash <> c.antes then 'el efectivo de esa caja'
      else 'lo que esa caja cobró sin efectivo' end
  from contada c where (c.expected_cash <> c.antes or c.sin_efectivo <> 0) and not exists (select from anotada);
  -- Sales that were deleted after the closing are out of its figures from now on.
  update public.deleted_sales_audit v set caja_cerrada = null where v.caja_cerrada = caja
$$;

-- Payroll and fixed costs of a branch: what the period's days come to, and what the month in which it ends still lacks. A
-- line counts from the day on which it was written down, with the amount that it had then: whoever is hired today cost
-- nothing last month. One that was paid before had only been written down late. One that has ended, or whose branch has
-- closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, proporcional numeric, pendiente numeric, pendientes jsonb)
language sql stable set search_path = ''
as $$
  with lineas as (
    select 'nomina' as tipo, n.id, '' as nombre, p.* from public.payroll n cross join lateral (
      select min(p.fecha) as primer_pago, array_agg(p.monto) as pagados from public.pagos_nomina p where p.payroll_id = n.id) p
    where n.branch_id = sucursal
    union all
    select 'fijos', f.id, f.name, p.* from public.fixed_expenses f cross join lateral (
      select min(p.fecha), array_agg(p.monto) from public.pagos_fijos p where p.fixed_expense_id = f.id) p
    where f.branch_id = sucursal
  ),
  -- What was paid in the month in which the period ends.
  pagos as (
    select * from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= date_trunc('month', hasta)::date and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
  ),
  -- Each amount from the day on which it began until the one on which another took its place.
  tramos as (
    select l.tipo, l.id, l.nombre, m.monto, m.frecuencia, lead(m.desde, 1, 'infinity') over linea as fin,
      case when lag(m.desde) over linea is null then least(m.desde, l.primer_pago) else m.desde end as empieza
    from lineas l cross join lateral privado.montos_ciertos(l.id, l.pagados, l.tipo = 'nomina') m
    window linea as (partition by l.id order by m.desde)
  ),
  montos as (select * from tramos t where t.monto is not null),
  proporcionales as (
    select m.tipo, sum(privado.mensualizar(m.monto, m.frecuencia)
      * (privado.en_meses(least(m.fin, hasta + 1)) - privado.en_meses(greatest(m.empieza, desde)))) as monto
    from montos m where m.empieza <= hasta and m.fin > desde and desde <= hasta group by 1
  ),
  -- What the part of the month in which a line was there had to bring at least, by its lowest amount.
  debidas as (
    select e.tipo, e.id, e.nombre, min(e.monto) as un_pago,
      min(e.monto * case e.pagos when 1 then round(e.parte) else floor(e.pagos * e.parte) end) as monto
    from (
      select m.*, d.mes, privado.pagos_del_mes(m.frecuencia, d.mes) as pagos,
        privado.en_meses(least(max(m.fin) over (partition by m.tipo, m.id), (d.mes + interval '1 month')::date))
          - privado.en_meses(greatest(min(m.empieza) over (partition by m.tipo, m.id), d.mes)) as parte
      from montos m cross join (select date_trunc('month', hasta)::date as mes) d
    ) e
    where e.fin > e.mes and e.empieza < e.mes + interval '1 month'
    group by 1, 2, 3
  ),
  -- A bill that came a little lower has been paid all the same, and so has a week in which somebody was ill for two days; two thirds
  -- of a rent have not.
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - p.del_mes as monto
    from debidas d cross join lateral (select d.un_pago * case d.tipo when 'nomina' then 0.5 else 0.25 end as de_menos) m
    cross join lateral (
      select coalesce(sum(case when p.monto > d.un_pago - m.de_menos then greatest(p.monto, d.un_pago) else p.monto end), 0) as del_mes
      from pagos p where p.tipo = d.tipo and p.linea = d.id) p
    where d.monto - p.del_mes >= m.de_menos
  )
  select t.tipo,
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- Takes back a purchase that was written down wrong. Its cost would stay in the average: in what the next branches pay, and in every
-- recipe. What was counted since stays as it was counted.
create or replace function public.bodega_eliminar_compra(p_bodega uuid, p_compra uuid) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  compra public.bodega_compras;
  renglon record;
  hay public.bodega_stock;
  habia numeric;
  despues text[];
  llevados uuid[] := '{}';
begin
  perform privado.exigir_bodega(p_bodega);
  select * into compra from public.bodega_compras c where c.id = p_compra and c.bodega_id = p_bodega;
  for renglon in
    select i.ingredient_id as insumo, sum(i.cantidad) as cantidad, sum(i.cantidad * i.costo_unitario) as costo, (
      select o.costo_unitario from public.bodega_compra_items o join public.bodega_compras c on c.id = o.compra_id
      where o.ingredient_id = i.ingredient_id and c.bodega_id = p_bodega and c.id <> compra.id and o.costo_unitario > 0
      order by c.created_at desc limit 1) as otro
    from public.bodega_compra_items i where i.compra_id = compra.id group by i.ingredient_id order by i.ingredient_id
  loop
    select * into hay from public.bodega_stock s where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    despues = array(select m.tipo from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) is distinct from ('compra', 'Compra #' || compra.folio));
    habia = (select max(m.existencia_despues) from public.bodega_movimientos m
      where m.bodega_id = p_bodega and m.ingredient_id = renglon.insumo and m.created_at > compra.created_at
        and (m.tipo, m.notas) = ('compra', 'Compra #' || compra.folio)) - renglon.cantidad;
    if 'ajuste' <> all (despues) then
      if hay.cantidad < renglon.cantidad then
        raise exception 'De % ya salió una parte: registra primero la entrada correcta y luego elimina esta',
          (select g.name from public.ingredients g where g.id = renglon.insumo);
      end if;
      perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'compra',
        'Compra #' || compra.folio || ' eliminada');
    end if;
    -- The average is again what it was before: nothing that leaves changes it. Where more has come in since, it is what the last other
    -- purchase cost; and where the average is this very cost, none was known before.
    update public.bodega_stock s set costo_promedio = coalesce(
      case when not despues && array['compra', 'cancelacion'] and habia > 0
          and hay.costo_promedio <> round(renglon.costo / renglon.cantidad, 8)
        then greatest(((habia + renglon.cantidad) * hay.costo_promedio - renglon.costo) / habia, 0) end, renglon.otro, 0)
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo;
    -- The branches have paid that average since, and would give it back with what is cancelled. Until the next purchase they paid one
    -- that is told by its own figures: prices may have risen since. Where all of it came from this purchase, the next one is the right one.
    update public.traspaso_items i set costo_unitario = case when i.costo_unitario = hay.costo_promedio then s.costo_promedio
      when habia > 0 then greatest(((habia + renglon.cantidad) * i.costo_unitario - renglon.costo) / habia, 0) else p.costo_unitario end
    from public.bodega_stock s join public.traspasos t using (bodega_id) left join lateral (
      select c.created_at, o.costo_unitario from public.bodega_compras c join public.bodega_compra_items o on o.compra_id = c.id
      where c.bodega_id = p_bodega and o.ingredient_id = renglon.insumo and c.created_at > compra.created_at
      order by c.created_at limit 1) p on true
    where s.bodega_id = p_bodega and s.ingredient_id = renglon.insumo and t.enviado_at > compra.created_at
      and i.traspaso_id = t.id and i.ingredient_id = renglon.insumo
      and (i.costo_unitario = hay.costo_promedio or t.enviado_at < p.created_at);
    -- Unless somebody has written another cost down since.
    if exists (select from public.ingredients g where g.id = renglon.insumo and g.cost_per_unit = hay.costo_promedio) then
      llevados = llevados || renglon.insumo;
    end if;
  end loop;
  perform privado.llevar_costos(p_bodega, llevados) where llevados <> '{}';
  delete from public.bodega_compras c where c.id = compra.id;
end $$;

-- <<<
