-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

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
    case when p_tipo in ('precio', 'corte', 'club') or p_tipo like 'pago\_%' then 'otro' else left(p_tipo, 200) end,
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

-- Rounds of these orders, or of their tables, that only one device holds: the guests would leave without paying for them.
create or replace function public.rondas_sin_registrar(p_pedidos uuid[]) returns table (op_id uuid, renglones jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, c.payload -> 'items' from public.conflictos_sync c
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    and c.tipo in ('agregar_ronda', 'crear_pedido') and c.resuelto_at is null
    and (c.payload ->> 'order_id' = any (p_pedidos::text[]) or c.payload ->> 'tipo' = 'mesa' and exists (
      select from public.orders o where o.id = any (p_pedidos) and o.branch_id = c.branch_id and not o.is_takeaway
        and o.table_id::text = c.payload ->> 'table_id'))
$$;

-- What was ordered, added up by the hour, and by channel and method. Each row names one of these, and whoever asks adds up
-- those that name the same.
--   hora: on the branch's clock. Only full hours are looked up in its zone: for every order that would take as long as all the
--     rest. They are counted from midnight there, which is not a full hour everywhere.
--   pagado: others are still open, and have no method
--   metodo: null for split accounts; their payments have rows of their own, without a channel
--   sueltos: orders that are an account by themselves
--   promo: one of them had a discount
create or replace function privado.sumar_pedidos(sucursales uuid[], desde date, hasta date)
returns table (branch_id uuid, pagado boolean, hora timestamp, canal text, metodo text, pedidos bigint, sueltos bigint,
  venta numeric, propinas numeric, envios numeric, promo boolean) language plpgsql stable
set search_path = '' set work_mem = '64MB' set jit = off set plan_cache_mode = force_custom_plan
-- Few accounts are split, and their payments are looked up one by one. A join of another kind would read all there are.
set enable_hashjoin = off set enable_mergejoin = off
as $$
declare
  p record;
begin
  for p in select * from privado.periodo(sucursales, desde, hasta) loop
    return query
    select p.branch_id, o.pagado, o.hora at time zone p.zona, o.canal, nullif(o.metodo, 'mixto'), count(*),
      count(*) filter (where o.suelto), sum(o.venta), sum(o.tips), sum(o.delivery_fee), bool_or(o.promo)
    from (
      select o.status = 'pagado' as pagado, date_bin('1 hour', o.created_at, p.abre) as hora,
        case when o.is_call_center then 'telefono' when o.is_bot then 'bot' when o.source = 'web' then 'web'
          when o.table_id is not null or not o.is_takeaway then 'mesa' else 'mostrador' end as canal,
        case when o.status = 'pagado' then privado.metodo_de_pago(o.paid_online, o.payment_method) end as metodo,
        o.table_id is null or o.is_takeaway as suelto,
        -- Of an open order it is what is still owed.
        case when o.status <> 'pagado' and o.paid_online then 0 else o.total - o.discount_amount end as venta, o.tips, o.delivery_fee,
        o.discount_reason <> '' as promo
      from public.orders o
      where o.branch_id = p.branch_id and o.created_at >= p.abre and o.created_at < p.cierra and o.status <> 'cancelado'
      -- Kept apart from the sums, which would work all of it out once for each grouping.
      offset 0
    ) o
    group by grouping sets ((o.pagado, o.hora), (o.pagado, o.canal, o.metodo));
    return query
    select p.branch_id, true, null::timestamp, null, v.metodo::text, count(*), 0::bigint, sum(v.venta), sum(v.propina), 0::numeric,
      null::boolean
    from public.pagos_de_pedidos v
    where v.branch_id = p.branch_id and v.created_at >= p.abre and v.created_at < p.cierra and v.dividido
    group by v.metodo;
  end loop;
end $$;

-- What somebody still has to pay when he gets his food: the driver asks for as much (cobroEnPuerta). Cash may be booked as
-- the driver leaves, and be still at the door.
create or replace function privado.por_pagar(o public.orders) returns numeric language sql stable set search_path = ''
as $$
  select case when o.paid_online or o.status = 'cancelado' then 0
    when o.status <> 'pagado' then greatest(o.total - o.discount_amount, 0)
    when o.order_type <> 'delivery' or exists (
      select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered') then 0
    else least(o.total - o.discount_amount, (
      select coalesce(sum(p.monto), 0) from public.order_payments p where p.order_id = o.id and p.metodo = 'efectivo')) end
$$;

-- What the page of a guest's order shows to whoever has its link.
create or replace function public.pedido_por_liga(p_company uuid, p_token text) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select coalesce((
  select jsonb_build_object('order_number', o.order_number, 'order_type', o.order_type, 'status', privado.estado_para_cliente(o),
    'customer_name', o.customer_name, 'promised_at', o.promised_at, 'delivery_fee', o.delivery_fee, 'total', o.total,
    'discount_amount', o.discount_amount, 'paid_online', o.paid_online, 'por_pagar', privado.por_pagar(o),
    'devuelto', privado.devuelto_de(o.id),
    'branch', jsonb_build_object('name', b.name, 'address', coalesce(nullif(btrim(b.pagina ->> 'direccion'), ''), b.address)),
    'delivery', (select jsonb_build_object('status', a.status, 'tracking_token', a.tracking_token)
      from public.delivery_assignments a where a.order_id = o.id),
    'items', (select coalesce(jsonb_agg(jsonb_build_object('qty', i.quantity, 'name', i.product_name) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
  from public.orders o join public.branches b on b.id = o.branch_id
  where o.public_token = p_token and o.company_id = coalesce(p_company, o.company_id)
  ), privado.pedido_eliminado(p_company, p_token))
$$;

-- At the door nobody asks again for what the till has taken.
create policy repartidor_lee on public.order_payments for select to authenticated
  using (order_id = any ((select privado.pedidos_por_entregar())::uuid[]));

grant execute on function public.rondas_sin_registrar to authenticated;

-- <<<
