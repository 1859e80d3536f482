-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function privado.gastar_permiso;

drop policy administracion on public.payroll;

drop policy propio_crea on public.checklist_evidence_photos;

drop policy caja_asigna on public.delivery_assignments;

drop policy caja_reasigna on public.delivery_assignments;

-- Tells the branch's managers what only the caller knows of. Words of devices never get this kind.
create or replace function privado.avisar(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (sucursal, gen_random_uuid(), 'aviso', datos, left(dicho, 2000), auth.uid())
$$;

-- Keeps a refused operation for the branch's managers, once. One that is refused again has a new reason and goes on being
-- about the same money.
create or replace function public.registrar_conflicto_sync(p_op_id uuid, p_tipo text, p_payload jsonb, p_error text, p_branch uuid)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  conflicto uuid;
  largo integer := length(p_payload::text) + least(length(p_error), 2000);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  -- Managers load all of these at once, and among them what tells of fraud. An order of a hundred lines takes 40 KB, and
  -- 2000 notes are more than a till leaves that was offline all day.
  if largo > 100000
    or not privado.contar_intento('avisos ' || auth.uid(), 2000000, interval '1 day', greatest(largo, 1000))
  then
    raise exception 'Son demasiados avisos para hoy: dile al encargado lo que pasó';
  end if;
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (p_branch, p_op_id,
    -- These types mark the backend's own notes: a device's would pass for one, and the next would not be written.
    case when p_tipo in ('precio', 'corte', 'club', 'aviso') or p_tipo like 'pago\_%' then 'otro' else left(p_tipo, 200) end,
    p_payload, left(p_error, 2000), auth.uid())
  -- Managers read the keys of those notes, of which some are about them.
  on conflict (branch_id, op_id) do update set error = excluded.error where conflictos_sync.tipo = excluded.tipo
  returning id into conflicto;
  -- A colleague's device may not know that his work has arrived: its answer got lost.
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Ya estaba arriba'
  from privado.operaciones o
  where c.id = conflicto and c.resuelto_at is null and o.company_id = privado.empresa_de_sucursal(p_branch) and o.clave = c.clave
    and case c.tipo when 'cobrar' then o.respuesta -> 'cobrado' = c.payload -> 'monto'
      when 'crear_pedido' then o.respuesta ? 'order_id' when 'agregar_ronda' then o.respuesta ? 'order_id' end;
  return conflicto;
end $$;

-- What customers have paid for these orders by charges that were refused. The till that took the money knows of it; any other
-- would charge them once more. Waiters charge nobody: by a note of theirs, friends would have paid everywhere.
create or replace function public.cobros_sin_registrar(p_pedidos uuid[]) returns table (op_id uuid, monto numeric)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, case when jsonb_typeof(c.payload -> 'monto') = 'number' then (c.payload ->> 'monto')::numeric else 0 end
  from public.conflictos_sync c
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    and c.tipo = 'cobrar' and c.resuelto_at is null and c.payload -> 'order_ids' ?| p_pedidos::text[]
    and not exists (select from public.user_roles r
      where r.user_id = c.user_id and r.role not in ('admin', 'co_admin', 'cajero'))
$$;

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
    -- Of the same orders: another table's money would settle what this one's guests have paid.
    and case c.tipo
      when 'cobrar' then coalesce(split_part(fila ->> tg_argv[0], '/', 2) = (
        select md5('{' || string_agg(distinct lower(p #>> '{}') collate "C", ',') || '}')
        from jsonb_path_query(c.payload, '$.order_ids[*]', silent => true) p), true)
      when 'crear_pedido' then coalesce(fila -> 'respuesta' ->> 'order_id' = c.payload ->> 'order_id', true)
      else true end
    and (importe is null or 0.01 >= abs(importe - (select coalesce(sum(m::numeric), 0)
      from jsonb_path_query(coalesce(c.payload -> 'pagos', c.payload), '$[*].monto.double()', silent => true) m)));
  return null;
end $$;

-- Accepts the difference. One that a cashier settles stays open until a manager has seen it, and tells what happened; so does
-- a manager's own, for the administration.
create or replace function public.resolver_conflicto_sync(p_id uuid, p_nota text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  propia boolean := (select auth.uid()::text in (c.user_id::text, c.payload ->> 'capturo')
    from public.conflictos_sync c where c.id = p_id);
  de_encargado boolean := privado.tiene_rol('admin', 'co_admin') or privado.tiene_rol('encargado') and propia is not true;
begin
  perform privado.exigir((select c.branch_id from public.conflictos_sync c where c.id = p_id),
    'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  update public.conflictos_sync c
  set resuelto_at = case when de_encargado then now() end, resuelto_por = case when de_encargado then auth.uid() end,
    nota = coalesce(nullif(btrim(p_nota), ''), c.nota)
  where c.id = p_id and c.resuelto_at is null and (de_encargado or c.user_id = auth.uid());
  return case when not de_encargado then privado.rechazar(case when privado.tiene_rol('encargado')
    then 'Las diferencias que son tuyas las revisa administración' else 'La diferencia la revisa un encargado' end) end;
end $$;

create or replace function public.registrar_consumo_interno(p_branch uuid, p_kind text, p_items jsonb, p_person text,
  p_reason text default null, p_clave text default null)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  persona text := privado.recortar(p_person, 200);
  motivo text := privado.recortar(p_reason);
  pedidos integer := (select count(*) from jsonb_to_recordset(p_items) i (quantity integer) where i.quantity > 0);
  registros integer;
  valor numeric;
  gasto record;
  respuesta jsonb;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor',
    'call_center', 'sin_rol');
  -- A kitchen's tablet is nobody: whoever stands before it would eat on a colleague's name.
  if exists (select from public.pantallas_cocina k where k.user_id = auth.uid()) then
    raise exception 'Regístralo con tu propia cuenta';
  end if;
  respuesta = privado.envio_anterior(p_clave, jsonb_build_array(p_branch, p_kind, p_items, p_person, p_reason));
  if respuesta is not null then
    return respuesta;
  end if;
  case
    when persona is null then raise exception 'Escribe el nombre de la persona';
    when motivo is null and p_kind in ('cortesia', 'merma') then raise exception 'Escribe el motivo';
    when pedidos = 0 then raise exception 'Elige al menos un platillo';
    -- Anybody of the staff writes this down, and it leaves the stock at once.
    when 1000 < (select sum(greatest(i.quantity, 0)) from jsonb_to_recordset(p_items) i (quantity integer)) then
      raise exception 'Revisa las cantidades';
    else null;
  end case;

  with registrados as (
    insert into privado.internal_consumption (branch_id, fecha, kind, product_id, product_name, quantity, unit_price,
      unit_cost, person_name, reason)
    select p_branch, privado.hoy(p.company_id, p_branch), p_kind, p.id, p.name, i.quantity, p.price,
      (select sum(r.quantity * coalesce(g.cost_per_unit, 0) / g.yield_factor)
        from public.product_recipes r join public.ingredients g on g.id = r.ingredient_id where r.product_id = p.id),
      persona, motivo
    from jsonb_to_recordset(p_items) i (product_id uuid, quantity integer)
    join public.products p on p.id = i.product_id and p.company_id = privado.empresa()
    where i.quantity > 0
    returning quantity, unit_price
  )
  select count(*), sum(r.quantity * r.unit_price) into registros, valor from registrados r;
  if registros < pedidos then
    raise exception 'Algo de la lista ya no está en el menú: quítalo y vuelve a elegirlo';
  end if;

  perform privado.apartar_preparados(p_branch, array(
    select r.ingredient_id from jsonb_to_recordset(p_items) i (product_id uuid)
    join public.product_recipes r on r.product_id = i.product_id));
  for gasto in
    select g.id as insumo, sum(i.quantity * r.quantity / g.yield_factor) as cantidad
    from jsonb_to_recordset(p_items) i (product_id uuid, quantity integer)
    join public.product_recipes r on r.product_id = i.product_id
    join public.ingredients g on g.id = r.ingredient_id
    where i.quantity > 0
    group by g.id order by g.id
  loop
    perform privado.gastar(p_branch, gasto.insumo, gasto.cantidad, 'salida',
      case p_kind when 'personal' then 'Comida de personal' when 'cortesia' then 'Cortesía' when 'merma' then 'Merma'
        else 'Prueba' end || ': ' || persona);
  end loop;
  respuesta = jsonb_build_object('registros', registros, 'valor', valor);
  perform privado.contestar_envio(p_clave, respuesta);
  return respuesta;
end $$;

-- The code that allows balance to be used goes to this number.
create or replace function privado.avisar_de_otro_telefono() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  saldo numeric := (select sum(v.monto) from public.club_movimientos v where v.customer_id = new.id);
begin
  if saldo > 0 and not privado.tiene_rol('admin') then
    perform privado.avisar_del_club((privado.sucursales())[1], jsonb_build_object('customer_id', new.id),
      format('Cambió el celular de %s de %s a %s, con %s de saldo', new.name, old.phone, new.phone,
        privado.con_moneda(new.company_id, saldo)));
  end if;
  return null;
end $$;

create trigger avisar_de_otro_telefono after update of phone on public.customers
  for each row when (new.phone <> old.phone and current_user = 'authenticated') execute function privado.avisar_de_otro_telefono();

-- Credits what a charged purchase earns a member whose name is on it, once, and gives that amount. What counts is what
-- was paid for dishes; a purchase with a promotion or a discount earns nothing but the welcome. Each order keeps its part,
-- as with the balance that it took.
create or replace function privado.club_abonar(pedidos uuid[]) returns numeric language plpgsql set search_path = ''
as $$
declare
  compra record;
  ganado numeric;
begin
  select m.customer_id as socio, m.company_id as empresa, o.id as pedido, c.bono_bienvenida, c.bono_compra_min,
    (o.paid_at at time zone coalesce(b.timezone, e.timezone))::date as dia
  into compra
  from public.orders o
  join public.club_miembros m on m.customer_id = o.customer_id
  join public.club_config c on c.company_id = m.company_id and c.activo
  join public.branches b on b.id = o.branch_id
  join public.companies e on e.id = o.company_id
  where o.id = any (pedidos) and o.status = 'pagado'
  order by o.created_at, o.id limit 1;
  if not found then
    return 0;
  end if;

  perform privado.club_abrir_saldo(compra.socio, pedidos);
  ganado = (select sum(v.monto) from public.club_movimientos v
    where v.customer_id = compra.socio and v.order_id = any (pedidos) and v.tipo in ('gana', 'bono'));
  if ganado is not null then
    return ganado;
  end if;

  with pagado as (
    select sum(p.monto) as platillos, array_agg(o.id order by o.id) as ids, array_agg(p.monto order by o.id) as partes,
      bool_or(o.discount_amount > o.club_usado) or exists (select from public.order_items i
        where i.order_id = any (pedidos) and i.promo_id is not null) as rebajada
    from public.orders o cross join lateral (select o.total - o.delivery_fee - o.discount_amount as monto) p
    where o.id = any (pedidos)
  ), abonos as (
    select 'gana' as tipo, r.pedido, r.monto
    from pagado cross join privado.decimales(compra.empresa) decimales cross join unnest(ids, privado.repartir(privado.redondear_centavos(
      platillos * privado.club_porcentaje(compra.socio, compra.dia, pedidos) / 100, decimales), partes, decimales))
      r (pedido, monto)
    where not rebajada
    union all
    select 'bono', compra.pedido, compra.bono_bienvenida from pagado
    where platillos >= compra.bono_compra_min
      -- One that went with a deleted sale was taken back: the sale may be charged anew.
      and not exists (select from public.club_movimientos v where v.customer_id = compra.socio and v.tipo = 'bono'
        and (v.order_id is not null or not exists (select from public.club_movimientos r
          where r.customer_id = v.customer_id and r.tipo = 'reverso' and r.monto < 0 and r.order_id is null
            and r.created_at > v.created_at)))
  ), escritos as (
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    select compra.empresa, compra.socio, a.tipo, a.monto, a.pedido from abonos a where a.monto > 0
    returning monto
  )
  select coalesce(sum(monto), 0) into ganado from escritos;
  if ganado > 0 then
    perform privado.vigilar_compras(compra.socio, compra.pedido);
  end if;
  return ganado;
end $$;

-- Whoever writes his own number on strangers' purchases earns by all of them, at the till and by phone alike. So the managers
-- hear, once a month for each customer, of a fourth purchase within a day.
create or replace function privado.vigilar_compras(socio uuid, pedido uuid) returns void language sql set search_path = ''
as $$
  select privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'compras_de', socio),
    format('%s lleva %s compras en un día%s', (select k.name from public.customers k where k.id = socio), c.cuantas,
      ', pedidas a nombre de ' || c.nombres))
  from public.orders o
  cross join lateral (
    select count(distinct v.paid_at) as cuantas, left(string_agg(distinct v.customer_name, ', '), 300) as nombres
    from public.orders v where v.customer_id = socio and v.status = 'pagado' and v.source is distinct from 'web'
      and v.paid_at > now() - interval '1 day') c
  where o.id = pedido and c.cuantas > 3 and not exists (select from public.conflictos_sync n
    where n.tipo = 'club' and n.payload ->> 'compras_de' = socio::text and n.created_at > now() - interval '30 days')
$$;

-- Whatever somebody did is shown by his name: under a colleague's it would be the colleague's doing.
create or replace function privado.exigir_nombre_de_uno() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.profiles p where p.company_id = new.company_id and p.user_id <> new.user_id
    and privado.para_buscar(p.full_name) = privado.para_buscar(new.full_name))
  then
    raise exception 'Alguien de tu equipo ya se llama así: agrega tu otro apellido';
  end if;
  return new;
end $$;

create trigger exigir_nombre_de_uno before update of full_name on public.profiles
  for each row when (current_user = 'authenticated' and new.full_name <> old.full_name) execute function privado.exigir_nombre_de_uno();

-- Uses up the permission that a right PIN has left by this moment, if there is one.
create or replace function privado.gastar_permiso(sucursal uuid, hasta timestamptz default 'infinity') returns boolean language plpgsql set search_path = ''
as $$
begin
  delete from privado.permisos_de_encargado where id = (
    select p.id from privado.permisos_de_encargado p
    where p.user_id = auth.uid() and p.branch_id = sucursal and p.vence_at > now()
      and p.vence_at - interval '15 minutes' <= hasta
    order by p.id limit 1 for update skip locked);
  return found;
end $$;

-- Whose word an expense is. An amount that somebody else has changed does not stay under the name of who wrote it down.
create or replace function privado.firmar_gasto() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  quien text := (select p.full_name from public.profiles p where p.user_id = auth.uid());
begin
  new.registered_by_name = case when tg_op = 'INSERT' then quien
    else right(concat_ws(' · ', old.registered_by_name, format('%s cambió %s', quien, privado.con_moneda(old.company_id, old.amount))), 500) end;
  return new;
end $$;

create trigger firmar_gasto before insert on public.expenses
  for each row when (current_user = 'authenticated') execute function privado.firmar_gasto();

create trigger firmar_otro_monto before update of amount on public.expenses
  for each row when (current_user = 'authenticated' and new.amount <> old.amount) execute function privado.firmar_gasto();

-- Nobody sets his own pay, as nobody changes his own role.
create policy administracion on public.payroll for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (user_id <> (select auth.uid()) or (select privado.tiene_rol('admin'))));

-- A dish that costs less for a while and then as much as before: what was sold meanwhile was a gift, and no discount shows it.
create or replace function privado.avisar_de_rebaja() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  platillo public.products := (select p from public.products p
    where p.id = coalesce(to_jsonb(new) ->> 'product_id', new.id::text)::uuid);
  barato record;
begin
  select min(i.branch_id::text)::uuid as sucursal, sum(i.quantity) as piezas, min(i.created_at) as desde into barato
  from public.branches b join public.order_items i on i.branch_id = b.id and i.created_at > now() - interval '1 day'
  where b.company_id = new.company_id and i.product_id = platillo.id and i.unit_price = old.price and i.promo_id is null
    and not exists (select from public.orders o where o.id = i.order_id and o.status = 'cancelado');
  if barato.piezas > 0 and exists (
    select from public.branches b join public.order_items i on i.branch_id = b.id and i.created_at > now() - interval '30 days'
    where b.company_id = new.company_id and i.product_id = platillo.id and i.created_at < barato.desde
      and i.unit_price > 1.25 * old.price)
  then
    perform privado.avisar(barato.sucursal, jsonb_build_object('product_id', platillo.id),
      format('%s costó %s por un rato: se vendieron %s. Ahora cuesta %s',
        platillo.name || case when new.id <> platillo.id then format(' (%s)', new.name) else '' end,
        privado.con_moneda(new.company_id, old.price), barato.piezas, privado.con_moneda(new.company_id, new.price)));
  end if;
  return null;
end $$;

create trigger avisar_de_rebaja after update of price on public.products
  for each row when (new.price > 1.25 * old.price) execute function privado.avisar_de_rebaja();

create trigger avisar_de_rebaja after update of price on public.product_proteins
  for each row when (new.price > 1.25 * old.price) execute function privado.avisar_de_rebaja();

-- Whether the caller has taken this picture for this task: one of another day, or none at all, would pass for its evidence.
create or replace function privado.es_foto_de(tarea uuid, ruta text) returns boolean language sql stable security definer set search_path = ''
as $$
  select strpos(ruta, '/checklists/' || tarea || '/') > 0 and exists (select from storage.objects o
    where o.bucket_id = 'checklist-evidence' and o.name = ruta and o.owner_id = auth.uid()::text)
$$;

create policy propio_crea on public.checklist_evidence_photos for insert to authenticated
  with check (privado.es_foto_de(completion_id, photo_url) and exists (select from public.checklist_task_completions c
    join public.checklist_assignments a on a.id = c.assignment_id and a.status = 'in_progress'
    where c.id = completion_id and c.branch_id = checklist_evidence_photos.branch_id
      and c.completed_by = (select auth.uid())));

-- What a delivery says of its way comes from here. Given to somebody, or taken up once more, it begins anew: the place of the
-- driver before would be shown as his. When he set off and arrived he says himself, because he may have no signal there; it was
-- not before he got it.
create or replace function privado.fechar_entrega() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.driver_id <> old.driver_id or new.status = 'assigned' and old.status <> 'assigned' then
    new.status = 'assigned';
    new.assigned_at = now();
    new.started_at = null;
    new.delivered_at = null;
    new.current_lat = null;
    new.current_lng = null;
    new.location_updated_at = null;
  else
    new.assigned_at = old.assigned_at;
    new.started_at = case when new.status in ('en_route', 'delivered')
      then coalesce(old.started_at, greatest(privado.hora_de_captura(new.started_at), old.assigned_at)) else old.started_at end;
    new.delivered_at = case when new.status = 'delivered'
      then coalesce(old.delivered_at, greatest(privado.hora_de_captura(new.delivered_at), new.started_at)) end;
  end if;
  return new;
end $$;

create policy caja_asigna on public.delivery_assignments for insert to authenticated
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and branch_id = any ((select privado.sucursales())::uuid[]) and status = 'assigned'
    and exists (select from public.orders o
      where o.id = order_id and o.branch_id = delivery_assignments.branch_id and o.status <> 'cancelado')
    and exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor'));

-- A delivery of another day is over, and was made by who made it. That one is on its way or delivered its driver says.
create policy caja_reasigna on public.delivery_assignments for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero'))
    and (status in ('assigned', 'en_route') or assigned_at > now() - interval '1 day'))
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'cajero')) and status in ('assigned', 'cancelled')
    and (status = 'cancelled' or exists (select from public.user_roles r where r.user_id = driver_id and r.role = 'repartidor')));

-- What a branch gave away, threw away and missed on one of its days.
create or replace function public.control_del_dia(p_company uuid, p_fecha date, p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  dia record;
  sin_venta record;
  cortes record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_company is distinct from privado.empresa() then
    raise exception 'No tienes permiso para esto';
  end if;
  select * into dia from privado.periodo(array[p_branch], p_fecha, p_fecha);
  select coalesce(sum(v.platillos) filter (where v.clase = 'anulado'), 0) as platillos,
    coalesce(sum(v.monto) filter (where v.clase = 'anulado'), 0) as monto,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia'), 0) as cortesias into sin_venta
  from privado.sin_venta v where v.branch_id = p_branch and v.dia = p_fecha;
  select count(*) as cuantos, coalesce(sum(s.discrepancy), 0) as diferencia into cortes
  from public.cash_register_sessions s
  where s.branch_id = p_branch and s.closed_at >= dia.abre and s.closed_at < dia.cierra + interval '1 day'
    -- By the evening that it ended: a moment later the branch's day may be the next one.
    and privado.jornada(p_branch, s.closed_at - interval '1 millisecond') = p_fecha;
  return jsonb_build_object(
    'anulados', sin_venta.platillos, 'anulados_monto', sin_venta.monto,
    'cortesias_caja_monto', sin_venta.cortesias,
    'consumo', (
      select coalesce(jsonb_object_agg(c.kind, jsonb_build_object('valor', c.valor)), '{}') from (
        select i.kind, sum(i.quantity * i.unit_price) as valor from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha = p_fecha group by i.kind) c),
    'cierres', cortes.cuantos, 'caja_diferencia', cortes.diferencia);
end $$;

-- A dish of which nobody says what it is made with: it would cost as much as the cheapest, and its notes can ask for another.
-- Promotions have one price for all.
create or replace function privado.falta_proteina(lineas privado.linea[]) returns text language sql stable set search_path = ''
as $$
  select min(p.name) from unnest(lineas) l join public.products p on p.id = l.product_id
  where l.protein_id is null and l.promo_id is null and exists (select from public.product_proteins q where q.product_id = p.id and q.is_active)
$$;

-- What a device sold under a name, or in a promotion, that the menu does not have is compared with the dish's own price, by
-- its key and by what the kitchen read. Called a promotion, ten roasts would cost as much as two drinks, by nobody's PIN.
create or replace function privado.a_precio_propio(sucursal uuid, canal text, lineas privado.linea[], cuando timestamptz)
returns privado.linea[] language plpgsql stable set search_path = ''
as $$
declare
  empresa uuid := privado.empresa_de_sucursal(sucursal);
  ajenas integer[] := '{}';
  promocion record;
begin
  for promocion in
    select array_agg(lineas[n] order by n) as suyas, array_agg(n) as lugares from generate_subscripts(lineas, 1) n
    where lineas[n].promo_id is not null group by lineas[n].promo_id, lineas[n].promo_grupo
  loop
    begin
      perform privado.revisar_promociones(sucursal, canal, promocion.suyas, cuando);
    exception when raise_exception then
      ajenas = ajenas || promocion.lugares;
    end;
  end loop;
  return (
    select array_agg(row(l.id, l.product_id, l.protein_id, l.promo_id, l.promo_grupo, l.cantidad, l.notas, l.nombre, l.precio,
      case when l.en_menu and l.ordinality <> all (ajenas) then l.precio_menu else greatest(l.precio_menu, (
        select max(coalesce(q.price, p.price)) from public.products p
        left join public.product_proteins q on q.product_id = p.id
          and (q.id = l.protein_id or l.nombre = format('%s (%s)', p.name, q.name))
        where p.company_id = empresa and (p.id = l.product_id or l.nombre = p.name or starts_with(l.nombre, p.name || ' (')))) end,
      l.en_menu, l.armado)::privado.linea order by l.ordinality)
    from unnest(lineas) with ordinality l);
end $$;

-- Why a manager should look at what was sold without network; null when the menu would have sold it the same way. It is
-- not refused: the guests have eaten and paid. Unseen, anybody could give food away by saying that there was no network.
create or replace function privado.reparo_sin_internet(sucursal uuid, canal text, lineas privado.linea[], cuando timestamptz)
returns text language plpgsql stable set search_path = ''
as $$
declare
  momento timestamptz;
  reparo text;
begin
  if exists (select from unnest(lineas) l where not l.en_menu) then
    return 'Se vendió sin internet algo que no está en el menú';
  elsif exists (select from unnest(lineas) l where l.precio <> l.precio_menu) then
    return 'Se vendió sin internet a precios que no son los del menú';
  elsif privado.falta_proteina(lineas) is not null then
    return 'Se vendió sin internet sin decir la proteína de ' || privado.falta_proteina(lineas);
  end if;
  -- The device's time is only its word: by it, Tuesday's promotion would sell on Friday.
  foreach momento in array array[cuando, now()] loop
    perform privado.revisar_promociones(sucursal, canal, lineas, momento);
  end loop;
  return null;
exception when raise_exception then
  if momento = cuando then
    return sqlerrm;
  end if;
  -- The note is written once: after a long outage this is true of every sale of an honest lunch hour.
  reparo = 'Se vendió sin internet y subió después, revisa a qué hora fue: ' || sqlerrm;
  return case when not exists (select from public.conflictos_sync n
    where n.branch_id = sucursal and n.user_id = auth.uid() and n.tipo = 'precio' and n.error = reparo
      and n.resuelto_at is null)
    then reparo end;
end $$;

-- Creates an order, or adds a round to one that is open. With p_offline it stores what a device did without network.
-- Each connection plans these statements once, as those of cobrar_cuenta: planning them for the values of every sale takes
-- as long as the charge itself.
create or replace function public.crear_pedido_local(
  p_branch_id uuid, p_tipo text, p_items jsonb, p_clave text,
  p_table_id uuid default null, p_guests integer default null, p_notas text default null, p_cliente jsonb default null,
  -- The discount as chosen: a percentage, an amount, or 100 for a courtesy.
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_order_id uuid default null, p_envio numeric default null, p_nuevo_order_id uuid default null,
  p_batch_id uuid default null, p_creado_en timestamptz default null, p_folio_local text default null,
  p_device_id text default null, p_offline boolean default false
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  envio numeric := (select a.delivery_fee from privado.business_settings a where a.branch_id = p_branch_id);
  sin_internet boolean := coalesce(p_offline, false);
  largo integer := length(p_items::text);
  cuando timestamptz := case when sin_internet then privado.hora_de_captura(p_creado_en) else now() end;
  ronda uuid := coalesce(p_batch_id, gen_random_uuid());
  respuesta jsonb;
  pedido public.orders;
  lineas privado.linea[];
  suma numeric;
  suma_menu numeric;
  reparo text;
begin
  perform privado.exigir(p_branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  respuesta = privado.respuesta_anterior(empresa, p_clave);
  if respuesta is not null then
    -- The device has given its lines ids meanwhile, and may have queued voids under them. The id of a line that is there
    -- already stays its own: under another name, a manager's void of it would take a dish off somebody else's account.
    insert into privado.alias_de_lineas (id, order_item_id)
    select (r.renglon ->> 'id')::uuid, i.id
    from jsonb_array_elements(p_items) with ordinality r (renglon, n)
    join jsonb_array_elements_text(respuesta -> 'lineas') with ordinality l (id, n) using (n)
    join public.order_items i on i.id = l.id::uuid
    where r.renglon ->> 'id' <> l.id
      and not exists (select from public.order_items x where x.id = (r.renglon ->> 'id')::uuid)
    on conflict do nothing;
    return respuesta - 'lineas';
  end if;

  if p_order_id is not null then
    select * into pedido from public.orders o where o.id = p_order_id and o.branch_id = p_branch_id for no key update;
    case
      when not found then raise exception 'El pedido ya no existe';
      when pedido.status = 'cancelado' then
        raise exception 'El pedido está cancelado: abre uno nuevo' using hint = 'pedido_cerrado';
      when pedido.status = 'pagado' or pedido.paid_online then
        raise exception 'El pedido ya está pagado: abre uno nuevo' using hint = 'pedido_cerrado';
      else null;
    end case;
  else
    pedido.order_type = case p_tipo when 'mesa' then 'dine_in' when 'para_llevar' then 'pickup'
      when 'domicilio' then 'delivery' end;
    if pedido.order_type is null then
      raise exception 'No se reconoce el tipo de pedido';
    end if;
    if p_tipo = 'mesa' then
      pedido.table_id = (select t.id from public.restaurant_tables t
        where t.id = p_table_id and t.branch_id = p_branch_id);
      if pedido.table_id is null and p_table_id is not null and not sin_internet then
        raise exception 'Esa mesa ya no existe: elige otra';
      end if;
    end if;
  end if;

  -- While it is stored the branch's other orders wait for their numbers, and every screen loads all of it. What it takes
  -- from the stock has to fit there, or nobody could charge these dishes any more.
  if jsonb_array_length(p_items) > 1000
    or 10000 < (select sum(greatest(r.quantity, 0)) from jsonb_to_recordset(p_items) r (quantity numeric))
    -- Thirty orders with as much text as fits would be more than a till can read. Few have twenty lines, so few are counted.
    or largo > 5000
      and not privado.contar_intento('pedidos largos ' || auth.uid(), 5000000, interval '1 day', largo)
  then
    raise exception 'El pedido es demasiado grande: divídelo en dos';
  end if;
  lineas = privado.preciar(empresa, p_items, sin_internet);
  if lineas is null then
    raise exception 'El pedido no tiene productos';
  end if;
  if not sin_internet then
    if exists (select from unnest(lineas) l where not l.en_menu) then
      raise exception 'Algo del pedido ya no está en el menú: quítalo y vuelve a elegirlo';
    elsif privado.falta_proteina(lineas) is not null then
      raise exception 'Elige la proteína de %', privado.falta_proteina(lineas);
    end if;
    perform privado.revisar_promociones(p_branch_id, pedido.order_type, lineas);
  else
    reparo = privado.reparo_sin_internet(p_branch_id, pedido.order_type, lineas, cuando);
    lineas = privado.a_precio_propio(p_branch_id, pedido.order_type, lineas, cuando);
  end if;
  select sum(l.precio * l.cantidad), sum(l.precio_menu * l.cantidad) into suma, suma_menu from unnest(lineas) l;

  pedido.discount_amount = coalesce(pedido.discount_amount, 0);
  if p_order_id is null and p_descuento_tipo is not null then
    pedido.discount_amount = privado.redondear_centavos(case p_descuento_tipo when 'courtesy' then suma
      when 'percentage' then suma::float8 * least(greatest(p_descuento, 0), 100)::float8 / 100
      else least(greatest(p_descuento, 0), suma) end, privado.decimales(empresa));
  end if;
  -- Guests pay the waiter, and he pays the till: what is free for a cashier would be his own.
  if p_order_id is null and pedido.discount_amount > 0 and not privado.tiene_rol('admin', 'co_admin', 'encargado', 'cajero') then
    if sin_internet then
      reparo = coalesce(reparo, 'Un mesero descontó ' || privado.con_moneda(empresa, pedido.discount_amount));
    else
      perform privado.exigir_encargado(p_branch_id, 'El descuento de un mesero lo');
    end if;
  end if;
  -- Prices below the menu's are a discount too, whoever says that they were agreed without network.
  perform privado.exigir_descuento(p_branch_id, suma_menu,
    suma_menu - suma + case when p_order_id is null then pedido.discount_amount else 0 end);

  if p_order_id is not null then
    update public.orders o set total = o.total + suma, status = 'pendiente' where o.id = p_order_id
    returning * into pedido;
  else
    pedido.delivery_fee = case when p_tipo <> 'domicilio' then 0 else coalesce(
      case when sin_internet then greatest(p_envio, 0) end, envio, 0) end;
    if p_tipo = 'domicilio' and pedido.delivery_fee <> envio then
      reparo = coalesce(reparo, 'Se cobró sin internet un envío que no es el de la sucursal');
    end if;
    insert into public.orders (id, branch_id, order_number, created_at, order_type, is_takeaway, table_id, guests,
      notes, waiter_id, customer_id, customer_name, customer_phone, customer_address, total, delivery_fee,
      discount_amount, discount_reason)
    values (coalesce(p_nuevo_order_id, gen_random_uuid()), p_branch_id,
      -- A device numbers what it sells without network (C3-0001). Any other number would be another order's.
      coalesce(case when sin_internet then substring(p_folio_local from '^C\d{0,6}-\d{1,9}$') end,
        privado.siguiente_folio(p_branch_id)), cuando, pedido.order_type,
      p_tipo <> 'mesa', pedido.table_id, case when p_guests between 1 and 40 then p_guests end,
      privado.recortar(p_notas), auth.uid(),
      -- The charge will credit the club's member. A waiter, who knows no customer but himself, would earn on every table.
      (select k.id from public.customers k
        where k.id = nullif(p_cliente ->> 'id', '')::uuid and k.company_id = empresa
          and privado.tiene_rol('admin', 'co_admin', 'cajero')),
      privado.recortar(p_cliente ->> 'nombre', 200), privado.recortar(p_cliente ->> 'telefono', 200),
      privado.recortar(p_cliente ->> 'direccion'),
      suma + pedido.delivery_fee, pedido.delivery_fee, pedido.discount_amount,
      case when pedido.discount_amount > 0
        then coalesce(privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500)), 'Descuento') end)
    returning * into pedido;
  end if;
  perform privado.escribir_ronda(pedido.id, ronda, lineas, cuando);
  perform privado.actualizar_mesas(array[pedido.table_id]);
  if reparo is not null then
    -- The note gets a key that the device does not know: it could keep another note under it, or write over this one.
    insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
    values (p_branch_id, gen_random_uuid(), 'precio',
      jsonb_build_object('order_id', pedido.id, 'cobrado', suma, 'menu', suma_menu), reparo, auth.uid());
  end if;

  respuesta = jsonb_build_object('order_id', pedido.id, 'total', pedido.total,
    'discount_amount', pedido.discount_amount, 'delivery_fee', pedido.delivery_fee);
  perform privado.guardar_respuesta(empresa, p_clave,
    respuesta || jsonb_build_object('lineas', array(select l.id from unnest(lineas) l)));
  return respuesta;
end $$;

-- Charges the orders of an account together. p_descuento is money, for the whole account and without loyalty balance;
-- it takes the place of the discounts that the orders had. Without payments it closes what was paid online.
create or replace function public.cobrar_cuenta(
  p_order_ids uuid[], p_pagos jsonb, p_session_id uuid, p_clave text,
  p_descuento numeric default 0, p_descuento_tipo text default null, p_descuento_motivo text default null,
  p_propina numeric default 0, p_club numeric default 0, p_club_autorizacion text default null,
  p_paid_at timestamptz default null
) returns jsonb language plpgsql security definer set search_path = ''
set plan_cache_mode = force_generic_plan
as $$
declare
  empresa uuid := privado.empresa();
  ids uuid[] := array(select distinct id from unnest(p_order_ids) id order by id);
  -- The till keeps one key for a table until it hears of a success. If that answer was lost, the table's next guests
  -- come with the same key, and must not be taken for paid.
  llave text := p_clave || '/' || md5(ids::text);
  pagada_en_linea boolean := coalesce(jsonb_array_length(p_pagos), 0) = 0;
  club numeric := greatest(round(coalesce(p_club, 0), 2), 0);
  -- Shorter than its column, since the charge adds a word or two to the reason.
  motivo text := privado.motivo_sin_saldo(privado.recortar(p_descuento_motivo, 1500));
  respuesta jsonb;
  caja public.cash_register_sessions;
  cuenta record;
  descuento numeric;
  pagos jsonb;
  forma text;
  de_club numeric[];
  socio uuid;
begin
  perform privado.exigir_sesion();
  select * into caja from public.cash_register_sessions s
  where s.id = p_session_id and s.user_id = auth.uid() for no key update;
  if not found then
    raise exception 'Abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;
  perform privado.exigir(caja.branch_id, 'admin', 'co_admin', 'cajero');
  respuesta = privado.respuesta_anterior(empresa, llave);
  if respuesta is not null then
    return respuesta || '{"repetido": true}';
  end if;
  if caja.status = 'closed' and (p_paid_at between caja.opened_at and caja.closed_at) is not true then
    raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
  end if;

  perform pg_advisory_xact_lock_shared(hashtext('orders.table_id'), hashtext(empresa::text));
  perform from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id order by o.id for no key update;
  select count(*) as pedidos, count(*) filter (where o.status = 'pagado') as pagados,
    count(*) filter (where o.status = 'cancelado') as cancelados,
    count(*) filter (where o.paid_online) as pagada_en_linea,
    sum(o.total) as total, sum(o.discount_amount - o.club_usado) as descuento, sum(o.club_usado) as club,
    greatest(max(o.created_at), (select max(i.created_at) from public.order_items i where i.order_id = any (ids))) as ultimo,
    -- What a device without network sold below the menu's prices has been taken off already.
    (select greatest(sum((i.menu_price - i.unit_price) * i.quantity), 0)
      from public.order_items i where i.order_id = any (ids)) as rebaja,
    array_agg(privado.motivo_sin_saldo(o.discount_reason)) as motivos,
    -- Coupons and promotions of the site are given by nobody at the till.
    coalesce(sum(o.discount_amount - o.club_usado) filter (where o.source = 'web' or o.is_call_center), 0) as promocion,
    sum(o.delivery_fee) as envio
  into cuenta from public.orders o where o.id = any (ids) and o.branch_id = caja.branch_id;
  case
    when cardinality(ids) = 0 then raise exception 'No hay pedidos que cobrar';
    when cuenta.pedidos < cardinality(ids) then
      raise exception 'Un pedido de la cuenta ya no existe' using hint = 'cuenta_cambiada';
    when cuenta.pagados = cuenta.pedidos then
      raise exception 'La cuenta ya se cobró' using hint = 'cuenta_cobrada';
    when cuenta.cancelados > 0 then
      raise exception 'Un pedido de la cuenta está cancelado' using hint = 'cuenta_cambiada';
    when cuenta.pagados > 0 then
      raise exception 'La cuenta cambió: una parte ya está pagada' using hint = 'cuenta_cambiada';
    when pagada_en_linea and cuenta.pagada_en_linea < cuenta.pedidos then
      raise exception 'La cuenta no está pagada en línea: elige cómo se paga';
    when not pagada_en_linea and cuenta.pagada_en_linea > 0 then
      raise exception 'Un pedido de la cuenta ya está pagado en línea: no se cobra otra vez';
    -- What was ordered after the drawer was counted cannot be in it: the money would be missed nowhere.
    when caja.status = 'closed' and cuenta.ultimo > caja.closed_at then
      raise exception 'Esa caja ya se cerró: abre la caja para cobrar' using hint = 'caja_cerrada';
    else null;
  end case;
  -- What was charged without network is paid and the guests are gone: what another device sent to their table since stays
  -- open by itself, and the sale counts.
  if p_paid_at is null then
    perform privado.exigir_cuenta_vista(jsonb_build_object('pedidos', ids),
      jsonb_build_object('pedidos', privado.cuenta_de(ids)));
  end if;

  if not pagada_en_linea then
    descuento = least(greatest(round(coalesce(p_descuento, 0), 2), 0), cuenta.total - cuenta.club);
    if privado.rebaja_mas(empresa, descuento, cuenta.descuento) then
      perform privado.exigir_descuento(caja.branch_id, cuenta.total + cuenta.rebaja, descuento + cuenta.rebaja);
    end if;
    -- 'Promoción' is what the till calls a discount that came without a reason.
    if descuento = cuenta.descuento and (motivo is null or motivo = 'Promoción' or motivo = any (cuenta.motivos)) then
      motivo = null;
    elsif p_descuento_tipo = 'courtesy' then
      motivo = concat_ws(': ', 'Cortesía', motivo);
    else
      motivo = coalesce(motivo, 'Descuento');
    end if;
    -- What is taken off by hand is a courtesy by any name, and so is an account that costs nothing else.
    perform privado.anotar_sin_venta(caja.branch_id, 'cortesia', 0, cuenta.rebaja + descuento
        - case when descuento < cuenta.total - cuenta.envio then least(cuenta.promocion, descuento) else 0 end,
      coalesce(motivo, array_to_string(cuenta.motivos, ' + ')), ids[1]);
    de_club = privado.rebajar_cuenta(ids, descuento, motivo, greatest(round(coalesce(p_propina, 0), 2), 0), club);
    if club > 0 then
      socio = privado.club_aplicar(p_club_autorizacion, ids, de_club);
    end if;
  end if;
  cuenta.total = (select sum(o.total - o.discount_amount + o.tips) from public.orders o where o.id = any (ids));
  pagos = case when pagada_en_linea then jsonb_build_array(jsonb_build_object('metodo', 'tarjeta_web', 'monto', cuenta.total))
    else privado.cuadrar_pagos(p_pagos, cuenta.total) end;
  forma = (select case when min(p.metodo) = max(p.metodo) then min(p.metodo) else 'mixto' end
    from jsonb_to_recordset(pagos) p (metodo text));

  -- The restaurant owes its staff what guests left by card, and nobody else has seen them do so.
  if forma <> 'efectivo' and p_propina > 0.3 * (cuenta.total - p_propina)
    and p_propina > privado.como_en_mexico(empresa, 100)
  then
    perform privado.avisar(caja.branch_id, jsonb_build_object('order_id', ids[1]),
      format('Anotó %s de propina en una cuenta de %s', privado.con_moneda(empresa, p_propina),
        privado.con_moneda(empresa, cuenta.total - p_propina)));
  end if;

  update public.orders o
  set status = 'pagado', payment_method = forma, cash_session_id = caja.id,
    -- Not before the drawer was opened: today's cash would be a card's of a day whose slips were compared long ago.
    paid_at = greatest(privado.hora_de_captura(p_paid_at), cuenta.ultimo, caja.opened_at), customer_id = coalesce(o.customer_id, socio)
  where o.id = any (ids);
  perform privado.registrar_pagos(ids, pagos);
  perform privado.recontar_caja(caja.id);
  perform privado.club_abonar(ids);
  perform privado.actualizar_mesas(array(select o.table_id from public.orders o where o.id = any (ids)));
  perform privado.descontar_recetas(ids);

  respuesta = jsonb_build_object('metodo', forma, 'cobrado', case when pagada_en_linea then 0 else cuenta.total end,
    'pagos', case when pagada_en_linea then '[]' else (
      select jsonb_agg(jsonb_build_object('metodo', p -> 'metodo', 'monto', p -> 'monto'))
      from jsonb_array_elements(pagos) p) end);
  perform privado.guardar_respuesta(empresa, llave, respuesta);
  return respuesta || '{"repetido": false}';
end $$;

-- Takes so many of a line out of its order. False: the PIN is wrong.
create or replace function privado.anular(linea uuid, escrito text, motivo text, cuantos integer, operacion uuid,
  hora timestamptz, sin_internet boolean) returns boolean language plpgsql set search_path = ''
as $$
declare
  pedido public.orders;
  renglon public.order_items;
  quitados integer;
  platillos numeric;
  quedan numeric;
  tope numeric;
begin
  perform privado.exigir_sesion();
  linea = coalesce((select a.order_item_id from privado.alias_de_lineas a where a.id = linea), linea);
  select o.* into pedido from public.orders o join public.order_items i on i.order_id = o.id
  where i.id = linea and o.branch_id = any (privado.sucursales());
  -- Asked only after the line was looked for: the same void may just have removed the line.
  if exists (select from public.voided_order_items v
    where v.op_id = operacion and v.company_id = privado.empresa()) then
    return true;
  end if;
  if pedido.id is null then
    raise exception 'El producto ya no está en la cuenta';
  end if;
  perform privado.exigir(pedido.branch_id, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  if not privado.es_pin_de_cancelacion(pedido.branch_id, escrito) then
    return false;
  end if;

  select * into pedido from public.orders o where o.id = pedido.id for no key update;
  -- The same void may have been running until now.
  if exists (select from public.voided_order_items v where v.op_id = operacion) then
    return true;
  end if;
  select * into renglon from public.order_items i where i.id = linea;
  case
    when not found then raise exception 'El producto ya no está en la cuenta';
    when pedido.status = 'pagado' then raise exception 'La cuenta ya se cobró';
    when pedido.status = 'cancelado' then raise exception 'El pedido está cancelado';
    when coalesce(btrim(motivo), '') = '' then raise exception 'Escribe la razón de la eliminación';
    when not sin_internet and renglon.unit_price > 0 and exists (select from public.order_items i
        where i.order_id = pedido.id and i.promo_grupo = renglon.promo_grupo and i.unit_price = 0) then
      raise exception 'Elimina primero lo que la promoción da gratis';
    else null;
  end case;

  -- The till has checked the PIN before it asked for the reason. What that check allowed is this void, also when a queue
  -- brings it; one that has waited there does not use up what a manager has allowed since.
  perform privado.gastar_permiso(pedido.branch_id, case when sin_internet then hora else 'infinity' end);
  quitados = least(greatest(cuantos, 1), renglon.quantity);
  insert into public.voided_order_items (order_id, product_name, quantity, unit_price, subtotal, void_reason, voided_at,
    op_id)
  values (pedido.id, renglon.product_name, quitados, renglon.unit_price, renglon.unit_price * quitados,
    privado.recortar(motivo), greatest(privado.hora_de_captura(hora), renglon.created_at), operacion);
  perform privado.anotar_sin_venta(pedido.branch_id, 'anulado', quitados, renglon.unit_price * quitados,
    privado.recortar(motivo), pedido.id);
  if quitados = renglon.quantity then
    delete from public.order_items i where i.id = linea;
  else
    update public.order_items i set quantity = i.quantity - quitados, subtotal = i.unit_price * (i.quantity - quitados)
    where i.id = linea;
  end if;
  -- Together they never exceed what is left of the dishes; loyalty balance that these no longer need goes back.
  platillos = greatest(pedido.total - pedido.delivery_fee, 0);
  pedido.total = greatest(pedido.total - renglon.unit_price * quitados, 0);
  quedan = greatest(pedido.total - pedido.delivery_fee, 0);
  tope = least(quedan, pedido.club_usado
    + privado.descuento_tras_anular(pedido.discount_amount - pedido.club_usado, platillos, quedan,
      privado.decimales(pedido.company_id)));
  update public.orders o set total = pedido.total, discount_amount = tope, club_usado = least(o.club_usado, tope)
  where o.id = pedido.id;
  if not exists (select from public.order_items i where i.order_id = pedido.id) then
    perform privado.cancelar(pedido.id, 'Sin productos: ' || motivo);
    return true;
  elsif pedido.club_usado > tope then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
    values (pedido.company_id, pedido.customer_id, 'reverso', pedido.club_usado - tope, pedido.id);
  end if;
  perform privado.devolver_lo_que_sobra(pedido.id, pedido.total - tope, 'pago_de_mas',
    format('Se quitó %s × %s', quitados, renglon.product_name));
  return true;
end $$;

-- <<<
