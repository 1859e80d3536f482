-- The cash register beside its sales: sessions and what leaves the drawer, the devices that sell without network, what
-- the kitchen's printers have been given, and food that nobody pays for.

-- A branch may keep a clock of its own.
create function privado.zona(empresa uuid, sucursal uuid default null) returns text language sql stable
set search_path = ''
as $$
  select coalesce((select b.timezone from public.branches b where b.id = sucursal), e.timezone)
  from public.companies e where e.id = empresa
$$;

create function privado.hoy(empresa uuid, sucursal uuid default null) returns date language sql stable
set search_path = ''
as $$ select (now() at time zone privado.zona(empresa, sucursal))::date $$;

-- The answer that a form got before, when it comes again under its key; null for a new one. Whoever got no answer and
-- then changed something is told so: both versions would count.
create function privado.envio_anterior(llave text, contenido jsonb) returns jsonb language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  huella text := md5(contenido::text);
  respuesta jsonb;
begin
  if llave is null then
    return null;
  end if;
  respuesta = privado.respuesta_anterior(empresa, llave);
  if respuesta is null then
    perform privado.guardar_respuesta(empresa, llave, jsonb_build_object('huella', huella));
  elsif respuesta ->> 'huella' is distinct from huella then
    raise exception 'Ya quedó registrado como estaba antes del cambio. Revísalo; si falta algo, regístralo aparte.'
      using hint = 'ya_registrado';
  end if;
  return respuesta - 'huella';
end $$;

-- Keeps what a function answers to a new form, for when it comes again.
create function privado.contestar_envio(llave text, contestada jsonb) returns void language sql set search_path = ''
as $$
  update privado.operaciones o set respuesta = o.respuesta || contestada
  where o.company_id = privado.empresa() and o.clave = llave
$$;

-- ---------------------------------------------------------------------------------------------------------
-- Sessions
--
-- Everything that moves a session's money locks its row first: then it is either counted at the closing or refused.

-- What has to be in the drawer, and what was taken by other means. A sale that names no session belongs to the one that
-- was open when it was paid, as in the till's own summary.
create function privado.arqueo(caja public.cash_register_sessions, out efectivo numeric, out tarjeta numeric,
  out web numeric, out otros numeric) language sql stable set search_path = ''
as $$
  select caja.opening_balance + coalesce(sum(p.cobrado) filter (where p.metodo = 'efectivo'), 0)
      - (select coalesce(sum(r.amount), 0) from public.cash_withdrawals r where r.session_id = caja.id),
    coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta'), 0),
    coalesce(sum(p.cobrado) filter (where p.metodo = 'tarjeta_web'), 0),
    coalesce(sum(p.cobrado) filter (where p.metodo not in ('efectivo', 'tarjeta', 'tarjeta_web')), 0)
  from public.pagos_de_pedidos p
  where p.branch_id = caja.branch_id
    and (p.cash_session_id = caja.id
      or p.cash_session_id is null and p.paid_at between caja.opened_at and coalesce(caja.closed_at, 'infinity'))
$$;

-- Whether somebody can still count the drawer that he opened in a branch: he may have left, work elsewhere by now, or the branch may have
-- closed.
create function privado.cobra_en(cajero uuid, sucursal uuid) returns boolean language sql stable security definer
set search_path = ''
as $$
  select exists (
    select from public.user_roles r join auth.users u on u.id = r.user_id and (u.banned_until is null or u.banned_until <= now())
    join public.branches s on s.id = sucursal and s.company_id = r.company_id and s.is_active
    where r.user_id = cajero
      and (r.role in ('admin', 'co_admin') or r.role = 'cajero'
        and exists (select from public.user_branches b where b.user_id = cajero and b.branch_id = sucursal)))
$$;

-- The open drawers of a branch that only the administration can close.
create function public.cajas_sin_cajero(p_branch uuid) returns setof public.cash_register_sessions language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return query select s.* from public.cash_register_sessions s
  where s.branch_id = p_branch and s.status = 'open' and not privado.cobra_en(s.user_id, s.branch_id);
end $$;
grant execute on function public.cajas_sin_cajero to authenticated;

-- The till adds up, asks the cashier, and only then closes. What came in meanwhile is in the drawer too.
create function privado.cerrar_caja() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  -- Without a count there would be no difference either.
  if (new.actual_cash >= 0) is not true then
    raise exception 'Ingresa el efectivo contado';
  end if;
  new.closed_at = clock_timestamp();
  -- Nobody stays at the till for a long note.
  new.notes = privado.recortar(new.notes);
  if auth.uid() <> new.user_id then
    new.notes = concat_ws(' · ', 'La contó ' || (select p.full_name from public.profiles p where p.user_id = auth.uid()), new.notes);
  end if;
  select a.efectivo, a.tarjeta, a.web, a.otros, new.actual_cash - a.efectivo
  into new.expected_cash, new.card_total, new.web_total, new.other_total, new.discrepancy
  from privado.arqueo(new) a;
  return new;
end $$;
create trigger cerrar_caja before update on public.cash_register_sessions
  for each row when (old.status = 'open' and new.status = 'closed') execute function privado.cerrar_caja();

-- Adds up a closed session again after something that was done before the count and arrived after it. A manager hears of it
-- when the session should have brought in another sum: unseen, a withdrawal written down afterwards would explain any money
-- that was missing, and cash that is called a card's would be missed nowhere, since those slips were compared long ago. He
-- hears of it once: a long outage brings hundreds of sales.
create function privado.recontar_caja(caja uuid) returns void language sql set search_path = ''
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

-- The policy sees a session that was open a moment ago; it may be closing right now.
create function privado.retirar_de_caja_abierta() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if 'closed' = (select s.status from public.cash_register_sessions s
    where s.id = new.session_id and s.user_id = auth.uid() for share)
  then
    raise exception 'Esa caja ya se cerró';
  end if;
  return new;
end $$;
create trigger retirar_de_caja_abierta before insert on public.cash_withdrawals
  for each row when (current_user = 'authenticated') execute function privado.retirar_de_caja_abierta();

-- Opens a cashier's session; a device may have been selling in it without network. Where there is one open already, the
-- refusal names it, and the device goes on under that one.
create function public.abrir_caja(p_session_id uuid, p_branch uuid, p_fondo numeric, p_opened_at timestamptz)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  abierta uuid;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  for intento in 1..3 loop
    insert into public.cash_register_sessions (id, user_id, branch_id, opened_at, opening_balance)
    values (p_session_id, auth.uid(), p_branch, greatest(privado.hora_de_captura(p_opened_at),
      -- Not before his last one was counted, or until yesterday another one's, where he has none: today's cash would be a card's of a
      -- day whose slips were compared long ago.
      (select s.closed_at from public.cash_register_sessions s
        where s.branch_id = p_branch and s.closed_at > now() - interval '30 days'
          and (s.user_id = auth.uid() or s.closed_at < now() - interval '1 day')
        order by s.user_id = auth.uid() desc, s.closed_at desc limit 1)), p_fondo)
    on conflict do nothing;
    if found or exists (select from public.cash_register_sessions s
      where s.id = p_session_id and s.user_id = auth.uid() and s.branch_id = p_branch)
    then
      return p_session_id;
    end if;
    select s.id into abierta from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.branch_id = p_branch and s.status = 'open';
    if found then
      raise exception 'Ya tenías una caja abierta en esta sucursal' using hint = 'caja_abierta', detail = abierta;
    end if;
    -- The session that was in the way has just been closed, so the next try succeeds.
  end loop;
  raise exception 'No se pudo abrir la caja';
end $$;
grant execute on function public.abrir_caja to authenticated;

-- Gives the withdrawal's id: a device takes no empty answer for a receipt.
create function public.registrar_retiro(p_withdrawal_id uuid, p_session_id uuid, p_monto numeric, p_motivo text,
  p_creado_en timestamptz) returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  caja public.cash_register_sessions;
begin
  select * into caja from public.cash_register_sessions s
  where s.id = p_session_id and s.user_id = auth.uid() for no key update;
  perform privado.exigir(caja.branch_id, 'admin', 'co_admin', 'cajero');
  -- The till may have stored the withdrawal itself and never heard so.
  if exists (select from public.cash_withdrawals r where r.id = p_withdrawal_id and r.session_id = caja.id) then
    return p_withdrawal_id;
  end if;
  if caja.status = 'closed' and (p_creado_en between caja.opened_at and caja.closed_at) is not true then
    raise exception 'Esa caja ya se cerró';
  end if;
  insert into public.cash_withdrawals (id, session_id, amount, reason, user_id, branch_id, created_at)
  values (p_withdrawal_id, caja.id, p_monto, privado.recortar(p_motivo), caja.user_id, caja.branch_id,
    greatest(privado.hora_de_captura(p_creado_en), caja.opened_at));
  perform privado.recontar_caja(caja.id);
  return p_withdrawal_id;
end $$;
grant execute on function public.registrar_retiro to authenticated;

create function public.declarar_cierre(p_branch uuid, p_session uuid, p_hubo boolean) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  if not exists (select from public.cash_register_sessions s
    where s.id = p_session and s.branch_id = p_branch and s.user_id = auth.uid() and s.status = 'open')
  then
    raise exception 'Esa caja ya se cerró';
  end if;
  insert into privado.declaraciones_de_cierre (session_id, user_id, hubo) values (p_session, auth.uid(), p_hubo)
  on conflict do nothing;
  if not found then
    raise exception 'La comida de hoy ya se declaró' using hint = 'cierre_declarado';
  end if;
end $$;
grant execute on function public.declarar_cierre to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Devices that work without network

-- Gives the device its code in the branch, always the same one.
create function public.registrar_dispositivo_pos(p_branch uuid, p_device_id text, p_nombre text) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  propio integer;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  -- Two new devices would take the same number.
  perform from public.branches b where b.id = p_branch for no key update;
  insert into privado.dispositivos_pos as d (branch_id, device_id, numero, nombre)
  select p_branch, p_device_id, coalesce(max(o.numero), 0) + 1, left(p_nombre, 200)
  from privado.dispositivos_pos o where o.branch_id = p_branch
  on conflict (branch_id, device_id) do update set nombre = excluded.nombre, visto_en = now()
  returning numero into propio;
  return 'C' || propio;
end $$;
grant execute on function public.registrar_dispositivo_pos to authenticated;

-- Tells the branch's managers what only the caller knows of. Words of devices never get this kind.
create function privado.avisar(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (sucursal, gen_random_uuid(), 'aviso', datos, left(dicho, 2000), auth.uid())
$$;

-- The orders of a charge, as they stand behind its key.
create function privado.huella_de_pedidos(cobro jsonb) returns text language sql immutable set search_path = ''
as $$
  select md5('{' || string_agg(distinct lower(p #>> '{}') collate "C", ',') || '}')
  from jsonb_path_query(cobro, '$.order_ids[*]', silent => true) p
$$;

-- Keeps a refused operation for the branch's managers, once. One that is refused again has a new reason and goes on being
-- about the same money.
create function public.registrar_conflicto_sync(p_op_id uuid, p_tipo text, p_payload jsonb, p_error text, p_branch uuid)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  conflicto uuid;
  largo integer := length(p_payload::text) + least(length(p_error), 2000);
begin
  -- From any post and branch: whoever was moved while his till had no network is the only one who knows of that cash.
  if not exists (select from public.branches b join public.user_roles r using (company_id)
    where b.id = p_branch and b.company_id = privado.empresa() and r.user_id = auth.uid())
  then
    raise exception 'No tienes permiso para esto en esta sucursal';
  end if;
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
  on conflict (branch_id, op_id) do update set error = excluded.error,
    -- A colleague's word becomes the person's own.
    user_id = case when conflictos_sync.payload ->> 'capturo' = excluded.user_id::text then excluded.user_id
      else conflictos_sync.user_id end,
    -- Whoever has seen that it was late has not seen that it was refused in the end.
    resuelto_at = case when conflictos_sync.error = excluded.error then conflictos_sync.resuelto_at end,
    resuelto_por = case when conflictos_sync.error = excluded.error then conflictos_sync.resuelto_por end
  where conflictos_sync.tipo = excluded.tipo
  returning id into conflicto;
  -- A colleague's device may not know that his work has arrived: its answer got lost.
  update public.conflictos_sync c set resuelto_at = now(), nota = 'Ya estaba arriba'
  where c.id = conflicto and c.resuelto_at is null and case
    when c.tipo = 'retiro' then exists (select from public.cash_withdrawals w where w.branch_id = p_branch and w.id::text = c.clave)
    when c.tipo = 'abrir_caja' then exists (
      select from public.cash_register_sessions s where s.branch_id = p_branch and s.id::text = c.clave)
    when c.tipo = 'cancelar_item' then exists (
      select from public.voided_order_items v where v.op_id = p_op_id and v.company_id = privado.empresa_de_sucursal(p_branch))
    else exists (select from privado.operaciones o where o.company_id = privado.empresa_de_sucursal(p_branch) and case
      when c.tipo = 'cobrar' then o.clave = c.clave || '/' || privado.huella_de_pedidos(c.payload)
        and o.respuesta -> 'cobrado' = c.payload -> 'monto'
      when c.tipo in ('crear_pedido', 'agregar_ronda') then o.clave = c.clave and o.respuesta ? 'order_id' end) end;
  return conflicto;
end $$;
grant execute on function public.registrar_conflicto_sync to authenticated;

-- What customers have paid for these orders by charges that were refused. The till that took the money knows of it; any other
-- would charge them once more. Waiters charge nobody: by a note of theirs, friends would have paid everywhere. Where one has the
-- device after its cashier, `cobro` names her, for whoever is about to charge to ask her. `ajeno`: a colleague's charge, without
-- which the caller could neither charge these orders nor close her drawer and go home.
create function public.cobros_sin_registrar(p_pedidos uuid[])
returns table (op_id uuid, monto numeric, cobro text, ajeno jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, case when jsonb_typeof(c.payload -> 'monto') = 'number' then (c.payload ->> 'monto')::numeric else 0 end,
    case when q.user_id is not null then coalesce(q.full_name, 'otra persona') end,
    case when coalesce(c.payload ->> 'capturo', c.user_id::text) <> auth.uid()::text then jsonb_build_object('order_ids',
      c.payload -> 'order_ids', 'monto', c.payload -> 'monto', 'propina', c.payload -> 'propina', 'descuento', c.payload -> 'descuento') end
  from public.conflictos_sync c
  cross join lateral (select exists (select from public.user_roles r
    where r.user_id = c.user_id and r.role not in ('admin', 'co_admin', 'cajero')) as ajeno) d
  left join public.profiles q on d.ajeno and q.user_id::text = c.payload ->> 'capturo' and q.user_id <> c.user_id
    and privado.cobra_en(q.user_id, c.branch_id)
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    -- A manager who has seen the note has not booked the money: the account is still open, and would be paid once more.
    and c.tipo = 'cobrar' and (c.resuelto_at is null or c.resuelto_por is not null and c.created_at > now() - interval '1 day')
    and c.payload -> 'order_ids' ?| p_pedidos::text[] and (not d.ajeno or q.user_id is not null)
$$;
grant execute on function public.cobros_sin_registrar to authenticated;

-- Rounds of these orders, or of their tables, that only one device holds: the guests would leave without paying for them.
create function public.rondas_sin_registrar(p_pedidos uuid[]) returns table (op_id uuid, renglones jsonb)
language sql stable security definer set search_path = ''
as $$
  select c.op_id, c.payload -> 'items' from public.conflictos_sync c
  where c.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin', 'cajero')
    and c.tipo in ('agregar_ronda', 'crear_pedido') and c.resuelto_at is null
    and (c.payload ->> 'order_id' = any (p_pedidos::text[]) or c.payload ->> 'tipo' = 'mesa' and exists (
      select from public.orders o where o.id = any (p_pedidos) and o.branch_id = c.branch_id and not o.is_takeaway
        and o.table_id::text = c.payload ->> 'table_id'
        -- Others sat there then, who have paid since. Compared as texts, for a device may have sent anything.
        and coalesce(c.payload ->> 'creado_en' > (
          select to_char(max(p.paid_at) at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"') from public.orders p
          where p.branch_id = o.branch_id and p.table_id = o.table_id and p.status = 'pagado' and not p.is_takeaway), true)))
    -- Ordered and paid on the same device.
    and not exists (select from public.conflictos_sync k
      where k.branch_id = c.branch_id and k.tipo = 'cobrar' and k.payload -> 'order_ids' ? (c.payload ->> 'order_id'))
$$;
grant execute on function public.rondas_sin_registrar to authenticated;

-- What was refused and then arrived after all is no difference any more: nobody should look for its money. Another sum under
-- the same key leaves it open, and so does another act: a staff meal that is sent under a charge's key brings no money.
create function privado.dar_por_subido() returns trigger language plpgsql security definer set search_path = ''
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
      when 'cobrar' then coalesce(split_part(fila ->> tg_argv[0], '/', 2) = privado.huella_de_pedidos(c.payload), true)
      when 'crear_pedido' then coalesce(fila -> 'respuesta' ->> 'order_id' = c.payload ->> 'order_id', true)
      else true end
    and (importe is null or 0.01 >= abs(importe - (select coalesce(sum(m::numeric), 0)
      from jsonb_path_query(coalesce(c.payload -> 'pagos', c.payload), '$[*].monto.double()', silent => true) m)));
  return null;
end $$;
create trigger dar_por_subido after update of respuesta on privado.operaciones
  for each row when (old.respuesta is null) execute function privado.dar_por_subido('clave');
create trigger dar_por_subido after insert on public.voided_order_items
  for each row when (new.op_id is not null) execute function privado.dar_por_subido('op_id');
create trigger dar_por_subido after insert on public.cash_withdrawals
  for each row execute function privado.dar_por_subido('id');
create trigger dar_por_subido after insert on public.cash_register_sessions
  for each row execute function privado.dar_por_subido('id');

-- Accepts the difference. One that a cashier settles stays open until a manager has seen it, and tells what happened; so does
-- a manager's own, until somebody else has.
create function public.resolver_conflicto_sync(p_id uuid, p_nota text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  propia boolean := (select auth.uid()::text in (c.user_id::text, c.payload ->> 'capturo')
    from public.conflictos_sync c where c.id = p_id);
  de_encargado boolean := privado.tiene_rol('admin') or privado.tiene_rol('co_admin', 'encargado') and propia is not true;
begin
  perform privado.exigir((select c.branch_id from public.conflictos_sync c where c.id = p_id),
    'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  update public.conflictos_sync c
  set resuelto_at = case when de_encargado then now() end, resuelto_por = case when de_encargado then auth.uid() end,
    nota = coalesce(nullif(btrim(p_nota), ''), c.nota)
  where c.id = p_id and c.resuelto_at is null and (de_encargado or c.user_id = auth.uid());
  return case when not de_encargado then privado.rechazar(case when privado.tiene_rol('co_admin', 'encargado')
    then 'Las diferencias que son tuyas las revisa otra persona' else 'La diferencia la revisa un encargado' end) end;
end $$;
grant execute on function public.resolver_conflicto_sync to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- The kitchen's printers

-- Whether this device is to print a part of a round; with p_ya_impresa it tells that it has printed all of it. Null while
-- another one may be printing it: asked again, it gets the part if that one never tells how it went. Refusals other than
-- a moment's trouble would be taken for a no, and the kitchen would never see the ticket. p_avisada: the device has heard
-- that the part may be on paper already. p_renglones: the lines of the part. Older tills say neither.
create function public.reclamar_comanda(p_batch text, p_area uuid, p_branch uuid, p_device text,
  p_ya_impresa boolean default false, p_pagina uuid default null, p_avisada boolean default null,
  p_renglones uuid[] default null) returns boolean language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero');
  if p_ya_impresa then
    insert into privado.comandas_reclamadas (branch_id, batch_id, device_id, ronda_impresa)
    values (p_branch, p_batch, p_device, true)
    on conflict (branch_id, batch_id, area_id) do update set ronda_impresa = true;
    return false;
  end if;
  if exists (select from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.ronda_impresa)
  then
    return false;
  end if;
  -- The dishes of an area that is switched off fall to the general printer, and leave it when that one is switched on. A till
  -- that was away meanwhile would have them cooked again; but what one of their areas has not got on paper, its cooks lack.
  if p_renglones <@ array(select unnest(c.renglones) from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa and (c.area_id is null) <> (p_area is null))
    and not exists (select from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa is not true and c.renglones && p_renglones)
  then
    return false;
  end if;
  -- A till that says nothing for longer than any printer takes to fail has lost the part. Perhaps it is on paper there: the
  -- next till is told to wait until it says that it has heard so, and marks the ticket as a repetition.
  update privado.comandas_reclamadas c set device_id = p_device, pagina = p_pagina, reclamada_en = now(), quitada = true
  where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
    and c.device_id <> p_device and c.confirmada_en is null and c.reclamada_en < now() - interval '90 seconds';
  if found then
    return null;
  end if;
  -- A page that asks again never heard the answer. Another one of the same till, mostly the same page reloaded, waits, and is
  -- told like other tills: a power cut may have taken from it what was at the printer.
  insert into privado.comandas_reclamadas as c (branch_id, batch_id, area_id, device_id, pagina, renglones)
  values (p_branch, p_batch, p_area, p_device, p_pagina, p_renglones[:1000])
  on conflict (branch_id, batch_id, area_id) do update set reclamada_en = now(), pagina = excluded.pagina, renglones = excluded.renglones
    where c.device_id = excluded.device_id and c.confirmada_en is null and (p_avisada is distinct from false or not c.quitada and c.pagina = excluded.pagina)
      and (c.pagina = excluded.pagina or c.reclamada_en < now() - interval '45 seconds');
  if found then
    return true;
  end if;
  return (select false from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
      and c.confirmada_en is not null);
end $$;
grant execute on function public.reclamar_comanda to authenticated;

-- What is on paper is there, also when the till that printed it has lost the part meanwhile.
create function public.confirmar_comanda(p_batch text, p_area uuid, p_device text, p_ok boolean, p_error text)
returns void language sql security definer set search_path = ''
as $$
  update privado.comandas_reclamadas c set confirmada_en = now(), impresa = p_ok, error = p_error
  where c.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos())
    and c.batch_id = p_batch and c.area_id is not distinct from p_area
    and (c.device_id = p_device or p_ok and c.confirmada_en is null)
$$;
grant execute on function public.confirmar_comanda to authenticated;

-- A print station is alive. Claims that no station can ask about any more go on the way.
create function public.latido_comandera(p_branch uuid, p_device text, p_nombre text, p_impresora text, p_estado text)
returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero');
  insert into public.comandera_estaciones (branch_id, device_id, nombre, impresora, estado)
  values (p_branch, p_device, left(p_nombre, 200), left(p_impresora, 2000), left(p_estado, 200))
  on conflict (branch_id, device_id) do update
    set nombre = excluded.nombre, impresora = excluded.impresora, estado = excluded.estado, visto_en = now();
  delete from privado.comandas_reclamadas c
  where c.branch_id = p_branch and c.reclamada_en < now() - interval '3 days';
end $$;
grant execute on function public.latido_comandera to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Food that nobody pays for

create function public.registrar_consumo_interno(p_branch uuid, p_kind text, p_items jsonb, p_person text,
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
    select p_branch, privado.jornada(p_branch), p_kind, p.id, p.name, i.quantity, p.price,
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
grant execute on function public.registrar_consumo_interno to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Rights

grant select on public.conflictos_sync to authenticated;
-- What somebody else has to settle would stand on one's list for good.
create policy encargados_leen on public.conflictos_sync for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin', 'encargado')) and ((select privado.tiene_rol('admin'))
      or (select auth.uid()::text) not in (coalesce(user_id::text, ''), coalesce(payload ->> 'capturo', ''))));
