-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop policy admin_escribe on public.repartos_mes;

drop function public.guardar_comandera;

drop function public.guardar_impresora_area;

drop function public.traspaso_recibir;

-- Opens a cashier's session; a device may have been selling in it without network. Where there is one open already, the
-- refusal names it, and the device goes on under that one.
create or replace function public.abrir_caja(p_session_id uuid, p_branch uuid, p_fondo numeric, p_opened_at timestamptz)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  abierta uuid;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  for intento in 1..3 loop
    insert into public.cash_register_sessions (id, user_id, branch_id, opened_at, opening_balance)
    values (p_session_id, auth.uid(), p_branch, greatest(privado.hora_de_captura(p_opened_at),
      -- Not before the last one was counted, his own or another one's until yesterday: today's cash would be a card's of a day whose
      -- slips were compared long ago.
      (select max(s.closed_at) from public.cash_register_sessions s
        where s.branch_id = p_branch and (s.user_id = auth.uid() or s.closed_at < now() - interval '1 day'))), p_fondo)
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

-- Accepts the difference. One that a cashier settles stays open until a manager has seen it, and tells what happened; so does
-- a manager's own, until somebody else has.
create or replace function public.resolver_conflicto_sync(p_id uuid, p_nota text) returns jsonb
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

-- Payroll and fixed costs of a branch: what was paid in the period, what its days come to, and what the month in which it
-- ends still lacks. A line counts from the day on which it was written down, with the amount that it had then: whoever is
-- hired today cost nothing last month. One that was paid before had only been written down late. One that has ended, or whose
-- branch has closed, counts until then.
create or replace function privado.gastos_recurrentes(sucursal uuid, desde date, hasta date)
returns table (tipo text, pagado numeric, proporcional numeric, pendiente numeric, pendientes jsonb)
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
  -- What was paid in the period, and in the whole month in which the period ends.
  pagos as (
    select * from (
      select 'nomina' as tipo, n.payroll_id as linea, n.fecha, n.monto from public.pagos_nomina n where n.branch_id = sucursal
      union all
      select 'fijos', f.fixed_expense_id, f.fecha, f.monto from public.pagos_fijos f where f.branch_id = sucursal
    ) p
    where p.fecha >= least(desde, date_trunc('month', hasta)::date)
      and p.fecha < (date_trunc('month', hasta) + interval '1 month')::date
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
  -- A bill that came a little lower, or a week without a day of absence, has been paid all the same; two thirds of a rent have not.
  faltas as (
    select d.tipo, d.id, d.nombre, d.monto - p.del_mes as monto
    from debidas d cross join lateral (
      select coalesce(sum(case when p.monto >= d.un_pago * 0.75 then greatest(p.monto, d.un_pago) else p.monto end), 0) as del_mes
      from pagos p where p.tipo = d.tipo and p.linea = d.id and p.fecha >= date_trunc('month', hasta)) p
    where d.monto - p.del_mes > d.un_pago * 0.25
  )
  select t.tipo,
    coalesce((select sum(p.monto) from pagos p where p.tipo = t.tipo and p.fecha between desde and hasta), 0),
    coalesce((select round(p.monto, 2) from proporcionales p where p.tipo = t.tipo), 0),
    coalesce(sum(f.monto), 0),
    coalesce(jsonb_agg(jsonb_build_object('linea', f.id, 'nombre', f.nombre, 'monto', f.monto) order by f.nombre) filter (where f.monto > 0), '[]')
  from unnest('{nomina,fijos}'::text[]) t (tipo) left join faltas f on f.tipo = t.tipo and f.monto > 0
  group by t.tipo
$$;

-- The code that allows balance to be used goes to this number.
create or replace function privado.avisar_de_otro_telefono() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  saldo numeric := (select sum(v.monto) from public.club_movimientos v where v.customer_id = new.id);
begin
  if saldo > 0 and not privado.tiene_rol('admin') and privado.sucursales() <> '{}' then
    perform privado.avisar_del_club(null, jsonb_build_object('customer_id', new.id),
      format('Cambió el celular de %s de %s a %s, con %s de saldo', new.name, old.phone, new.phone,
        privado.con_moneda(new.company_id, saldo)));
  end if;
  return null;
end $$;

create or replace function public.club_ajuste(p_customer uuid, p_monto numeric, p_motivo text, p_clave text default null)
returns void language plpgsql security definer set search_path = ''
as $$
declare
  monto numeric := round(p_monto, privado.decimales(privado.empresa()));
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  if privado.envio_anterior(p_clave, jsonb_build_array(p_customer, monto, btrim(p_motivo))) is not null then
    return;
  end if;
  case
    when coalesce(monto, 0) = 0 or coalesce(btrim(p_motivo), '') = '' then
      raise exception 'Escribe el monto (negativo para restar) y el motivo';
    when not exists (select from public.club_miembros m where m.customer_id = p_customer) then
      raise exception 'Ese cliente no es miembro del Club';
    when privado.club_abrir_saldo(p_customer, '{}') + monto < 0 then
      raise exception 'El saldo no puede quedar por debajo de cero';
    else null;
  end case;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, nota)
  values (privado.empresa(), p_customer, 'ajuste', monto, btrim(p_motivo));
  -- It pays for meals, and stands on no other screen than this customer's sheet.
  if monto > 0 and not privado.tiene_rol('admin') then
    perform privado.avisar_del_club(null, jsonb_build_object('customer_id', p_customer),
      format('Dio %s de saldo a %s: %s', privado.con_moneda(privado.empresa(), monto),
        (select k.name from public.customers k where k.id = p_customer), btrim(p_motivo)));
  end if;
end $$;

-- Gives an account what the till has known under its number, on the word of a manager who knows the customer: anybody may type
-- any number when signing up, and a card proves its account alone. The others hear of the balance.
create or replace function public.cliente_reunir(p_customer uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k where k.id = p_customer);
  anterior jsonb;
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  anterior = privado.en_caja_con_su_numero(cuenta);
  if anterior is null then
    return;
  end if;
  perform privado.reunir_por_telefono(cuenta.id, cuenta.company_id, privado.telefono_nacional(cuenta.company_id, cuenta.phone), true);
  if (anterior ->> 'saldo')::numeric > 0 then
    perform privado.avisar_del_club(null, jsonb_build_object('customer_id', cuenta.id),
      format('Reunió la cuenta de %s con %s, que compraba en caja con el mismo celular y tenía %s de saldo',
        cuenta.name, anterior ->> 'nombre', privado.con_moneda(cuenta.company_id, (anterior ->> 'saldo')::numeric)));
  end if;
end $$;

-- A note for the managers about the club. What happened in no branch stands where the customer bought last, of those that are open.
create or replace function privado.avisar_del_club(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (coalesce(sucursal, (
    select b.id from public.branches b where b.id = any ((select privado.sucursales())::uuid[])
    order by b.is_active desc, (select max(o.created_at) from public.orders o
      where o.branch_id = b.id and o.customer_id = (datos ->> 'customer_id')::uuid) desc nulls last, b.display_order, b.id limit 1)),
    gen_random_uuid(), 'club', datos, dicho, auth.uid())
$$;

create policy admin_escribe on public.repartos_mes for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')))
  -- One month without its settings would keep the screen from showing any.
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin')) and jsonb_typeof(datos -> 'config') = 'object');

-- What is null of the first two stays as it is: without the paper's width the whole printer. `p_leida`, here and below: pages that
-- were open before an update send it.
create or replace function public.guardar_comandera(p_branch uuid, p_usa boolean, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_ancho_mm is null then
    update privado.business_settings s set usa_comandera = coalesce(p_usa, s.usa_comandera) where s.branch_id = p_branch;
    return;
  end if;
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  insert into privado.business_settings as s (branch_id, usa_comandera, comandera_ancho_mm, comandera_tipo,
    comandera_host, comandera_puerto, comandera_nombre)
  values (p_branch, p_usa, p_ancho_mm, p_tipo, p_host, p_puerto, p_nombre)
  on conflict (branch_id) do update set usa_comandera = coalesce(p_usa, s.usa_comandera),
    comandera_ancho_mm = excluded.comandera_ancho_mm, comandera_tipo = excluded.comandera_tipo,
    comandera_host = excluded.comandera_host, comandera_puerto = excluded.comandera_puerto,
    comandera_nombre = excluded.comandera_nombre;
end $$;

-- Without a kind the area has no printer of its own.
create or replace function public.guardar_impresora_area(p_area uuid, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir((select a.branch_id from public.work_areas a where a.id = p_area), 'admin', 'co_admin');
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  update public.work_areas set impresora_tipo = p_tipo, impresora_host = p_host, impresora_puerto = p_puerto,
    impresora_nombre = p_nombre, impresora_ancho_mm = p_ancho_mm
  where id = p_area;
end $$;

-- What arrived enters the branch's stock. What did not returns nowhere: it stays as a difference.
-- Its cost is what the branch has spent, also when the stock is counted again: ten times what was sent is another unit. `p_corrige`
-- is the administration's: a count puts the stock right, but not what the branch has spent. `p_revisado`: pages that were open before
-- an update send it.
create or replace function public.traspaso_recibir(p_traspaso uuid, p_items jsonb, p_notas text, p_corrige boolean default false,
  p_revisado boolean default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
  anotados integer;
  raro text;
  antes jsonb;
begin
  perform privado.exigir((select t.branch_id from public.traspasos t where t.id = p_traspaso),
    'admin', 'co_admin', 'encargado');
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if p_corrige then
    perform privado.exigir(envio.branch_id, 'admin', 'co_admin');
  end if;
  if envio.estado = 'cancelado' then
    raise exception 'Bodega canceló este envío: no entró nada al inventario';
  end if;
  if envio.estado = 'recibido' and p_corrige is not true then
    -- Whoever lost the answer sends the same again, which is no error.
    if exists (
      select from public.traspaso_items i
      left join jsonb_to_recordset(p_items) l (item_id bigint, cantidad_recibida numeric) on l.item_id = i.id
      where i.traspaso_id = p_traspaso and round(l.cantidad_recibida, 4) is distinct from i.cantidad_recibida)
    then
      raise exception 'Este envío ya se recibió con otras cantidades';
    end if;
  else
    antes = (select jsonb_object_agg(i.id, coalesce(i.cantidad_recibida, 0)) from public.traspaso_items i
      where i.traspaso_id = p_traspaso);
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
    where i.traspaso_id = p_traspaso and i.cantidad_recibida >= 10 * i.cantidad_enviada
      and i.cantidad_recibida <> (antes ->> i.id::text)::numeric order by i.id limit 1;
    if found then
      raise exception 'Revisa la unidad: de % se envió mucho menos. Si llegó tanto, %.', raro,
        case envio.estado when 'recibido' then 'registra lo que falta en otro envío'
          else 'pide a bodega que cancele el envío y lo haga de nuevo' end;
    end if;
    update public.traspasos
    set estado = 'recibido', recibido_at = coalesce(envio.recibido_at, now()),
      notas_recepcion = coalesce(nullif(btrim(p_notas), ''), envio.notas_recepcion)
    where id = p_traspaso;
    for renglon in
      select i.ingredient_id as insumo, i.cantidad_recibida - (antes ->> i.id::text)::numeric as cambio
      from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
    loop
      if renglon.cambio <> 0
        and (envio.recibido_at is null or not privado.contado_desde(envio.branch_id, renglon.insumo, envio.recibido_at))
      then
        perform privado.mover_existencia(envio.branch_id, renglon.insumo, renglon.cambio,
          case when renglon.cambio > 0 then 'entrada' else 'salida' end,
          concat('Envío #', envio.folio, ' de bodega', case when envio.recibido_at is not null then ', corregido' end));
      end if;
    end loop;
  end if;
  return jsonb_build_object('renglones_con_diferencia', (
    select count(*) from public.traspaso_items i
    where i.traspaso_id = p_traspaso and abs(i.cantidad_recibida - i.cantidad_enviada) > 0.0001));
end $$;

-- A table is taken where somebody has an account, whatever is written: without one nobody could free it again.
create or replace function privado.acomodar_mesa() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.actualizar_mesas(array[new.id]);
  return null;
end $$;

create trigger acomodar_mesa after insert or update of status on public.restaurant_tables
  for each row when (current_user = 'authenticated') execute function privado.acomodar_mesa();

grant execute on function public.guardar_comandera to authenticated;

grant execute on function public.guardar_impresora_area to authenticated;

grant execute on function public.traspaso_recibir to authenticated;

-- <<<
