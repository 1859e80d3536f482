-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.traspaso_recibir;

-- What a line of the payroll or of the fixed costs came to before somebody changed or ended it, each with the day on which that
-- ended: months that are over keep their costs. Without an amount it says how long the line rested. A slip that is mended on
-- the same day was never true, nor what becomes a third or three times as much: that was no raise, but a typo.
create or replace function privado.anotar_monto_anterior() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  antes jsonb := to_jsonb(old);
  ahora jsonb := to_jsonb(new);
  eran numeric := privado.mensualizar((antes ->> tg_argv[0])::numeric, antes ->> tg_argv[1]);
  son numeric := privado.mensualizar((ahora ->> tg_argv[0])::numeric, ahora ->> tg_argv[1]);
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
    elsif new.is_active and least(eran, son) > 0 and greatest(eran, son) >= 3 * least(eran, son) then
      return new;
    elsif coalesce((old.montos_anteriores -> -1 ->> 'hasta')::date,
      (old.created_at at time zone privado.zona(old.company_id, old.branch_id))::date) < hoy
    then
      new.montos_anteriores = new.montos_anteriores || jsonb_build_object('hasta', hoy, 'monto', antes -> tg_argv[0],
        'frecuencia', antes -> tg_argv[1]);
    end if;
  end if;
  return new;
end $$;

-- Stores the lines that were read from an expense's receipt. Those that are known enter the stock at once, the others wait
-- for somebody, with a proposal. So does a known one of which there is ten times as much as before, or at another price: what
-- stands on a piece of paper anybody may have written. So does one that would cost nothing like its ingredient: twelve litres were
-- taken for millilitres, and somebody has put the cost right since. A receipt that is read again replaces its lines as long as none has been resolved.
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
  gasto.supplier = coalesce(nullif(btrim(gasto.supplier), ''), nullif(btrim(p_proveedor), ''));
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
        coalesce(parecido.unit, (privado.medida(p.unidad)).base)),
      'nota', case when antes.ingredient_id is not null and p.cantidad is not null then
        format('La vez pasada fueron %s: revisa la cantidad', concat_ws(' ', trim_scale(antes.cantidad), p.unidad)) end)) end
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
    select i.ingredient_id, i.quantity as cantidad, i.stock_quantity / nullif(i.quantity, 0) as por_unidad,
      i.amount / nullif(i.quantity, 0) as precio,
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
      and p.cantidad < 10 * antes.cantidad
      and coalesce(p.importe / p.cantidad between antes.precio / 5 and antes.precio * 5, true)
      and not exists (select from public.ingredients g where g.id = antes.ingredient_id and g.cost_per_unit > 0 and p.importe > 0
        and (p.importe / (p.cantidad * antes.por_unidad) between g.cost_per_unit / 20 and g.cost_per_unit * 20) is not true)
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
      raise exception 'Revisa la unidad: de % se envió diez veces menos. Si llegó tanto, pide a bodega que cancele el envío y lo haga de nuevo.', raro;
    end if;
    select g.name into raro from public.traspaso_items i join public.ingredients g on g.id = i.ingredient_id
    where i.traspaso_id = p_traspaso and i.cantidad_recibida > 0 and i.cantidad_recibida * 10 <= i.cantidad_enviada
    order by i.id limit 1;
    if found and p_revisado is not true then
      raise exception 'Revisa la unidad: de % se envió diez veces más', raro;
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

grant execute on function public.traspaso_recibir to authenticated;

-- <<<
