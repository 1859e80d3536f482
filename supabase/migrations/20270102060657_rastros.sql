-- Who wrote down what was eaten or given away. Of what is there already nobody knows.
alter table privado.internal_consumption add column registrado_por uuid default auth.uid();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop policy cocina_destacha on public.kitchen_crossed_items;

drop policy cocina_reabre on public.kitchen_completed_batches;

drop policy administracion_lee on public.kb_articles;

drop view public.internal_consumption;

drop policy personal_lee on public.orders;

drop policy personal_lee on public.order_items;

drop policy personal_lee on privado.internal_consumption;

drop view public.pagos_de_pedidos;

-- What was refused and then arrived after all is no difference any more: nobody should look for its money. Another sum under
-- the same key leaves it open, and so does another act: a staff meal that is sent under a charge's key brings no money.
create or replace function privado.dar_por_subido() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  fila jsonb := to_jsonb(new);
  empresa uuid := coalesce((fila ->> 'company_id')::uuid, privado.empresa_de_sucursal((fila ->> 'branch_id')::uuid));
  -- The amount of the charge or withdrawal. A split may have missed the total by a cent.
  importe numeric := coalesce(fila -> 'respuesta' ->> 'cobrado', fila ->> 'amount')::numeric;
  actos text[] := case tg_table_name
    when 'cash_register_sessions' then '{abrir_caja}'
    when 'cash_withdrawals' then '{retiro}'
    when 'voided_order_items' then '{cancelar_item}'
    else case when fila -> 'respuesta' ? 'cobrado' then '{cobrar}'
      when fila -> 'respuesta' ? 'order_id' then '{crear_pedido,agregar_ronda}' end end;
begin
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Se subió después'
  -- Behind the key of a charge its orders follow, of which the device knows nothing.
  where c.clave = split_part(fila ->> tg_argv[0], '/', 1) and c.resuelto_at is null and c.tipo = any (actos)
    and privado.empresa_de_sucursal(c.branch_id) = empresa
    and (importe is null or 0.01 >= abs(importe - (select coalesce(sum(m::numeric), 0)
      from jsonb_path_query(coalesce(c.payload -> 'pagos', c.payload), '$[*].monto.double()', silent => true) m)));
  return null;
end $$;

-- A customer's first address is where he is found; which one takes its place, he or the administration says. Else whoever
-- takes orders by phone would have the next one brought to himself. By its name it comes before the trigger below.
create or replace function privado.conservar_direccion_principal() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  new.is_default = not exists (select from public.customer_addresses a
    where a.customer_id = new.customer_id and a.company_id = new.company_id and a.is_default);
  return new;
end $$;

create trigger conservar_direccion_principal before insert on public.customer_addresses for each row
  when (new.is_default and current_user = 'authenticated') execute function privado.conservar_direccion_principal();

-- What was finished the day before is the record of how long it took.
create policy cocina_destacha on public.kitchen_crossed_items for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and crossed_at > now() - interval '1 day');

create policy cocina_reabre on public.kitchen_completed_batches for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and completed_at > now() - interval '1 day');

-- Stores the lines that were read from an expense's receipt. Those that are known enter the stock at once, the others wait
-- for somebody, with a proposal. So does a known one of which there is ten times as much as before, or at another price: what
-- stands on a piece of paper anybody may have written. A receipt that is read again replaces its lines as long as none has been resolved.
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

-- Who did something and when, the backend says. A till's older pages send both along.
create or replace function privado.fechar_checklist() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cambia constant boolean := new.status <> old.status;
  termina constant boolean := cambia and new.status in ('completed', 'pending_approval')
    and old.status <> 'pending_approval';
begin
  -- The administration may end one that nobody will do any more.
  if termina and not privado.tiene_rol('admin', 'co_admin') and exists (
    select from public.checklist_tasks t where t.template_id = new.template_id and not exists (
      select from public.checklist_task_completions c where c.assignment_id = new.id and c.task_id = t.id
        and (t.evidence_type not in ('photo_required', 'photo_and_text') or t.min_photos <= (
          select count(*) from public.checklist_evidence_photos f where f.completion_id = c.id))))
  then
    raise exception 'Todavía faltan tareas de este checklist';
  end if;
  new.started_at = case when cambia and new.status = 'in_progress' then now() else old.started_at end;
  new.completed_at = case when termina then now() when new.status = 'in_progress' then null else old.completed_at end;
  if new.supervisor_approved_at is distinct from old.supervisor_approved_at and new.supervisor_approved_at is not null then
    new.supervisor_approved_at = now();
    new.supervisor_approved_by = auth.uid();
  elsif new.supervisor_approved_at is not null then
    new.supervisor_approved_by = old.supervisor_approved_by;
  end if;
  return new;
end $$;

create trigger fechar_checklist before update on public.checklist_assignments for each row
  when (current_user = 'authenticated') execute function privado.fechar_checklist();

create or replace function privado.fechar_reparacion() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.status = 'resolved' and old.status <> 'resolved' then
    new.resolved_at = now();
    new.resolved_by = auth.uid();
  else
    new.resolved_at = old.resolved_at;
    new.resolved_by = old.resolved_by;
  end if;
  return new;
end $$;

create trigger fechar_reparacion before update on public.repair_tickets for each row
  when (current_user = 'authenticated') execute function privado.fechar_reparacion();

create policy administracion_lee on public.kb_articles for select to authenticated
  using (company_id = (select privado.empresa()) and is_published and (select privado.tiene_rol('admin', 'co_admin')));

create view public.internal_consumption with (security_invoker = true) as
  select id, branch_id, fecha, kind, product_id, product_name, quantity, unit_price,
    case when (select privado.tiene_rol('admin', 'co_admin', 'encargado')) then unit_cost end as unit_cost,
    person_name, reason, created_at,
    (select p.full_name from public.profiles p where p.user_id = registrado_por) as registro
  from privado.internal_consumption;

-- Two accounts at one table cannot be parted again, and whoever pays for one would pay for both. The tables that have guests
-- are noted before the first order moves: an account of several orders would find itself at its new table.
create or replace function privado.exigir_mesa_libre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if tg_level = 'STATEMENT' then
    perform set_config('privado.mesas_con_cuenta', coalesce((
      select string_agg(distinct o.table_id::text, ' ') from public.orders o
      where o.branch_id = any (privado.sucursales()) and o.status in ('pendiente', 'preparando', 'preparado')), ''), true);
    return null;
  end if;
  if new.table_id is null or strpos(current_setting('privado.mesas_con_cuenta'), new.table_id::text) > 0 then
    raise exception 'La mesa destino ya tiene cuenta';
  end if;
  return new;
end $$;

create trigger exigir_mesa_libre before update of table_id on public.orders
  for each row when (current_user = 'authenticated' and old.table_id is distinct from new.table_id)
  execute function privado.exigir_mesa_libre();

-- By its name after `apartar_traslado`, which keeps everybody else from sitting down meanwhile.
create trigger apuntar_mesas_con_cuenta before update of table_id on public.orders
  for each statement when (current_user = 'authenticated') execute function privado.exigir_mesa_libre();

-- With an order come its customer's phone and address, so cooks and waiters see those under way and of the last day.
create policy personal_lee on public.orders for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.atiende_pedidos())
    and ((select privado.rol()) not in ('cocinero', 'mesero') or status in ('pendiente', 'preparando', 'preparado')
      or created_at > now() - interval '1 day' or paid_at > now() - interval '1 day'));

-- All lines together would tell a stolen tablet what the restaurant has ever sold.
create policy personal_lee on public.order_items for select to authenticated
  using (company_id = (select privado.empresa()) and branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.atiende_pedidos())
    and ((select privado.rol()) not in ('cocinero', 'mesero') or created_at > now() - interval '1 day'
      or exists (select from public.orders o where o.id = order_id)));

-- Who ate what is the managers' to look through; everybody else sees the shift's.
create policy personal_lee on privado.internal_consumption for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.rol()) <> 'inversionista'
    and ((select privado.tiene_rol('admin', 'co_admin', 'encargado')) or created_at > now() - interval '2 days'));

-- How each paid order was paid: a row for it, or one for each payment where it was paid in several ways. What drawers,
-- books and reports count by method comes from here.
--   metodo: 'efectivo', 'tarjeta' (at the branch), 'transferencia', 'app' or 'tarjeta_web' (on the site). 'sin método' and
--     'mixto' stand for orders that nobody said more of; those who may not see payments get 'mixto' for all split ones.
--   venta: what was paid for dishes and their delivery, after discounts
--   propina: the payment's share of the tip
--   cobrado: both together
--   dividido: the order was paid in several ways
create view public.pagos_de_pedidos with (security_invoker = true) as
  select coalesce(p.id, o.id) as id, o.id as order_id, o.company_id, o.branch_id, o.created_at, o.paid_at,
    o.cash_session_id,
    -- As varchar: the typed schema would allow a text of this name no more than what stands in order_payments.
    coalesce(p.metodo, privado.metodo_de_pago(o.paid_online, o.payment_method))::varchar as metodo,
    v.venta, c.cobrado - v.venta as propina, c.cobrado, o.payment_method = 'mixto' and not o.paid_online as dividido
  from public.orders o
  -- Where there was one way to pay, nothing is looked up: most of a year's orders.
  left join public.order_payments p
    on p.order_id = case when o.payment_method = 'mixto' and not o.paid_online then o.id end
  cross join lateral (select o.total - o.discount_amount as venta, o.total - o.discount_amount + o.tips as cobrado) t
  cross join lateral (select coalesce(p.monto, t.cobrado) as cobrado) c
  -- The sale's part of each payment is as large as its part of the whole amount.
  cross join lateral (select coalesce(round(p.monto * t.venta / nullif(t.cobrado, 0), 2), t.venta) as venta) v
  where o.status = 'pagado'
    -- What waiters and cooks may see of an order is not how it was paid. Functions count drawers by this for whoever calls.
    and (current_user <> 'authenticated' or (select privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero')));

grant select on public.internal_consumption to authenticated;

revoke insert on public.expenses from authenticated;
revoke update on public.expenses from authenticated;
grant select, delete, insert (id, branch_id, name, amount, expense_date, category, evidence_url, notes, por_pagar_a, pagado_en, needs_review, payment_method, source, supplier), update (name, amount, expense_date, category, evidence_url, notes, por_pagar_a, pagado_en, needs_review, payment_method, source, supplier) on public.expenses to authenticated;

grant select on public.pagos_de_pedidos to authenticated, service_role;

-- <<<
