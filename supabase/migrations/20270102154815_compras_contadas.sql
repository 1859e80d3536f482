-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What a receipt brings enters the stock, unless the branch has counted it since the expense was written down: it stood on the
-- shelf. Gives the moment from which on the stock has it.
create or replace function privado.entrar_compra(gasto public.expenses, insumo uuid, cuanto numeric) returns timestamptz language plpgsql
set search_path = ''
as $$
begin
  if privado.contado_desde(gasto.branch_id, insumo, gasto.created_at) then
    return gasto.created_at;
  end if;
  perform privado.mover_existencia(gasto.branch_id, insumo, cuanto, 'entrada', 'Compra: ' || gasto.name);
  return now();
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
      g.branch_id, i.stock_quantity, i.aplicado_at,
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
      and not privado.era_otra_unidad(antes.branch_id, antes.ingredient_id, antes.stock_quantity, antes.aplicado_at)
  ) entra on true
  left join lateral (
    -- "TOMATE SALADET" is more likely the ingredient "Tomate saladet" than "Tomate".
    select g.name, g.unit from public.ingredients g
    where g.company_id = gasto.company_id and g.type = 'base'
      and (g.id = antes.ingredient_id or strpos(lower(p.descripcion), lower(g.name)) > 0)
    order by g.id = antes.ingredient_id desc nulls last, length(g.name) desc, g.id limit 1
  ) parecido on true;

  for partida in
    select i.id, i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.expense_id = p_expense and i.status = 'aplicado' order by i.ingredient_id, i.line_no
  loop
    update public.expense_items
    set aplicado_at = privado.entrar_compra(gasto, partida.ingredient_id, partida.stock_quantity) where id = partida.id;
  end loop;
end $$;

-- Takes back what lines of a receipt had brought into the stock, except of what was counted since.
create or replace function privado.devolver_partidas(gasto public.expenses, partidas uuid[], nota text) returns void language plpgsql
set search_path = ''
as $$
declare
  partida record;
  aprendidos uuid[];
begin
  perform privado.apartar_insumos(gasto.branch_id, array(
    select i.ingredient_id from public.expense_items i where i.id = any (partidas) and i.status = 'aplicado'));
  -- What an ingredient cost by this purchase alone is what it cost by the last other one: it may have been a typo.
  with olvidados as (
    update public.ingredients g set cost_per_unit = (
      select o.amount / o.stock_quantity from public.expense_items o
      where o.ingredient_id = g.id and o.status = 'aplicado' and o.amount > 0 and o.id <> all (partidas)
      order by o.aplicado_at desc nulls last limit 1)
    from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id = g.id and i.amount > 0
      and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
    returning g.id
  )
  select array_agg(id) into aprendidos from olvidados;
  if aprendidos is not null then
    perform privado.llevar_costos(null, aprendidos);
  end if;
  for partida in
    select i.ingredient_id, i.stock_quantity from public.expense_items i
    where i.id = any (partidas) and i.status = 'aplicado' and i.ingredient_id is not null
      and not privado.contado_desde(gasto.branch_id, i.ingredient_id, coalesce(i.aplicado_at, gasto.created_at))
    order by i.ingredient_id, i.line_no
  loop
    perform privado.mover_existencia(gasto.branch_id, partida.ingredient_id, -partida.stock_quantity, 'salida',
      nota || gasto.name);
  end loop;
end $$;

-- Not when the restaurant itself is deleted, and its expenses with it.
create or replace function privado.devolver_compra() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.devolver_partidas(old, array(select i.id from public.expense_items i where i.expense_id = old.id),
    'Compra eliminada: ');
  return old;
end $$;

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
  -- Meanwhile nobody deletes the expense or reads its receipt again: what entered by this line would stay for good.
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = p_company and p_company = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  select * into partida from public.expense_items i where i.id = p_item for no key update;
  if partida.status is distinct from 'pendiente' then
    select * into insumo from public.ingredients g where g.id = partida.ingredient_id;
    if partida.stock_quantity = cuanto and partida.aplicado_por = auth.uid()
      and (insumo.id = p_ingredient or p_ingredient is null and lower(insumo.name) = lower(nombre))
    then
      return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit,
        'creado', p_ingredient is null, 'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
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

  perform privado.apartar_insumos(gasto.branch_id, array[insumo.id]);
  -- An ingredient without a cost makes every dish look as if it were all profit.
  update public.ingredients g set cost_per_unit = partida.amount / cuanto
  where g.id = insumo.id and partida.amount > 0 and (g.cost_per_unit is null
    -- Or was worked out from a purchase that had entered as too little, as a count has found.
    or partida.amount / cuanto < g.cost_per_unit and exists (select from public.expense_items i join public.expenses e on e.id = i.expense_id
      where i.ingredient_id = g.id and i.status = 'aplicado' and round(i.amount / i.stock_quantity, 8) = g.cost_per_unit
        and privado.era_otra_unidad(e.branch_id, g.id, i.stock_quantity, i.aplicado_at)));
  if found then
    perform privado.llevar_costos(null, array[insumo.id]);
  end if;
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto,
    aplicado_at = privado.entrar_compra(gasto, insumo.id, cuanto), aplicado_por = auth.uid()
  where id = p_item returning * into partida;
  return jsonb_strip_nulls(jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado,
    'contado', nullif(partida.aplicado_at = gasto.created_at, false)));
end $$;

-- Takes back how a line was resolved and asks about it again. All later purchases of the same would go the same wrong way, and
-- only without their expenses would that be forgotten.
create or replace function public.reabrir_partida_gasto(p_item uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
begin
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  perform privado.devolver_partidas(gasto, array[p_item], 'Compra corregida: ');
  update public.expense_items i
  set status = 'pendiente', ingredient_id = null, stock_quantity = null, aplicado_at = null, aplicado_por = null,
    suggestion = coalesce(i.suggestion, '{}') || jsonb_strip_nulls(jsonb_build_object('cantidad_inventario', i.stock_quantity,
      'ingrediente', (select g.name from public.ingredients g where g.id = i.ingredient_id)))
  where i.id = p_item and i.status <> 'pendiente';
end $$;

-- The one way in which the warehouse's stock changes: together with its line in the ledger. It never falls below
-- nothing. What comes in at a cost changes the average by its share; nothing is known of what came in without one.
create or replace function privado.mover_bodega(bodega uuid, insumo uuid, cambio numeric, tipo text, notas text,
  costo numeric default null) returns void language plpgsql set search_path = ''
as $$
declare
  existencia numeric;
begin
  insert into public.bodega_stock as s (bodega_id, ingredient_id, cantidad, costo_promedio)
  values (bodega, insumo, cambio, coalesce(costo, 0))
  on conflict (bodega_id, ingredient_id) do update set
    cantidad = s.cantidad + cambio,
    costo_promedio = case when costo is null then s.costo_promedio when s.cantidad <= 0 or s.costo_promedio = 0 then costo
      else (s.cantidad * s.costo_promedio + cambio * costo) / (s.cantidad + cambio) end
  returning cantidad into existencia;
  if existencia < 0 then
    raise exception 'En bodega no hay suficiente: %', (select g.name from public.ingredients g where g.id = insumo);
  end if;
  insert into public.bodega_movimientos (bodega_id, ingredient_id, tipo, cantidad, existencia_despues, notas)
  values (bodega, insumo, tipo, cambio, existencia, notas);
end $$;

-- Carries the warehouse's average over to what these ingredients cost, and on to everything that is made of them.
create or replace function privado.llevar_costos(bodega uuid, comprados uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  faltan uuid[] := privado.con_lo_hecho(comprados);
  listos uuid[];
begin
  perform from public.ingredients g where g.id = any (faltan) order by g.id for no key update;

  update public.ingredients g set cost_per_unit = s.costo_promedio from public.bodega_stock s
  where g.id = any (comprados) and s.bodega_id = bodega and s.ingredient_id = g.id and s.costo_promedio > 0;
  listos = comprados;
  loop
    faltan = array(select id from unnest(faltan) id where id <> all (listos));
    -- First the ingredients that are made of nothing whose cost is still to change.
    listos = array(select id from unnest(faltan) id where not exists (
      select from privado.preparaciones p where p.resultado = id and p.insumo = any (faltan)));
    exit when listos = '{}';
    update public.ingredients g set cost_per_unit = (
      select sum(p.cantidad * coalesce(i.cost_per_unit, 0))
      from privado.preparaciones p join public.ingredients i on i.id = p.insumo where p.resultado = g.id)
    where g.id = any (listos);
  end loop;
end $$;

create or replace function public.bodega_crear_traspaso(p_bodega uuid, p_branch uuid, p_notas text, p_items jsonb,
  p_clave text default null) returns void language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  envio public.traspasos;
  renglon record;
begin
  perform privado.exigir_bodega(p_bodega);
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_branch, p_notas, p_items)) is not null then
    return;
  end if;
  perform privado.exigir_insumos(array(
    select i.ingredient_id from jsonb_to_recordset(p_items) i (ingredient_id uuid)));
  if p_items = '[]' then
    raise exception 'Agrega al menos un insumo con cantidad.';
  end if;
  if not (select b.is_active from public.branches b where b.id = p_branch) then
    raise exception 'Esa sucursal ya cerró: nadie lo recibiría';
  end if;

  insert into public.traspasos (bodega_id, branch_id, folio, notas)
  values (p_bodega, p_branch,
    coalesce((select max(t.folio) from public.traspasos t where t.company_id = empresa), 0) + 1,
    nullif(btrim(p_notas), ''))
  returning * into envio;
  insert into public.traspaso_items (traspaso_id, ingredient_id, cantidad_enviada, costo_unitario)
  select envio.id, i.ingredient_id, privado.cantidad(i.cantidad), coalesce(s.costo_promedio, 0)
  from rows from (jsonb_to_recordset(p_items) as (ingredient_id uuid, cantidad numeric)) with ordinality
    i (ingredient_id, cantidad, n)
  left join public.bodega_stock s on s.bodega_id = p_bodega and s.ingredient_id = i.ingredient_id
  order by i.n;

  for renglon in
    select i.ingredient_id as insumo, i.cantidad_enviada as cantidad
    from public.traspaso_items i where i.traspaso_id = envio.id order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(p_bodega, renglon.insumo, -renglon.cantidad, 'traspaso', 'Envío #' || envio.folio);
  end loop;
end $$;

create or replace function public.traspaso_cancelar(p_traspaso uuid, p_motivo text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
begin
  perform privado.exigir_bodega((select t.bodega_id from public.traspasos t where t.id = p_traspaso));
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if envio.estado = 'recibido' then
    raise exception 'La sucursal ya recibió este envío';
  elsif envio.estado = 'cancelado' then
    -- Browsers send the same again by themselves when the answer gets lost.
    return;
  end if;
  update public.traspasos set estado = 'cancelado' where id = p_traspaso;
  for renglon in
    select i.ingredient_id as insumo, i.cantidad_enviada as cantidad, i.costo_unitario as costo
    from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(envio.bodega_id, renglon.insumo, renglon.cantidad, 'cancelacion',
      concat_ws(': ', 'Envío #' || envio.folio, nullif(btrim(p_motivo), '')), nullif(renglon.costo, 0));
  end loop;
end $$;

-- What a branch that closes leaves behind: open drawers and accounts, guests who have ordered from outside and would wait for
-- nothing, food that the warehouse has sent, people who work nowhere else, and whether the site has no other branch that takes orders.
create or replace function public.lo_que_deja_sucursal(p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  abiertos record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  select count(*) filter (where not espera and not paid_online) as cuentas,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and paid_online), '[]') as pagados,
    coalesce(jsonb_agg(pedido order by created_at, id) filter (where espera and not paid_online), '[]') as por_pagar
  into abiertos from (
    select o.id, o.created_at, o.paid_online, jsonb_build_object('id', o.id, 'numero', o.order_number, 'nombre', o.customer_name,
        'telefono', o.customer_phone, 'total', o.total - o.discount_amount) as pedido,
      -- Whom a driver is on the way to gets his dinner, and that of last week has been eaten, though the till never closed it.
      (o.paid_online or o.source = 'web' or o.is_call_center) and o.created_at > now() - interval '1 day'
        and not privado.ya_salio(o.id) as espera
    from public.orders o where o.branch_id = p_branch and o.status in ('pendiente', 'preparando', 'preparado')) p;
  return jsonb_build_object(
    'cajas', (select count(*) from public.cash_register_sessions s where s.branch_id = p_branch and s.status = 'open'),
    'envios', (select count(*) from public.traspasos t where t.branch_id = p_branch and t.estado = 'enviado'),
    'cuentas', abiertos.cuentas, 'pagados', abiertos.pagados, 'por_pagar', abiertos.por_pagar,
    'sin_sucursal', (select count(*) from public.user_branches u join public.user_roles r using (user_id)
      where u.branch_id = p_branch and r.company_id = privado.empresa() and r.role not in ('admin', 'co_admin', 'inversionista', 'call_center')
        and privado.puede_entrar(u.user_id) and not exists (select from public.user_branches o join public.branches b on b.id = o.branch_id
          where o.user_id = u.user_id and b.id <> p_branch and b.is_active)),
    'sitio_sin_pedidos', exists (select from privado.business_settings a where a.branch_id = p_branch and a.web_enabled)
      and not exists (select from privado.business_settings a join public.branches b on b.id = a.branch_id
        where b.company_id = privado.empresa() and b.id <> p_branch and b.is_active and a.web_enabled));
end $$;

grant execute on function public.reabrir_partida_gasto to authenticated;

-- <<<
