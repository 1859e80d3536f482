-- From when on the rules of today count for balances that were there before.
alter table public.club_config add column saldos_desde timestamptz;
-- The last purchase whose sale was deleted since.
alter table public.club_miembros add column renovado_at timestamptz;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whoever wants no promotions and is deleted from the book comes back with his account, which knows what he said when he signed up.
create or replace function privado.recordar_negativa() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update auth.users u set raw_user_meta_data = coalesce(u.raw_user_meta_data, '{}') || '{"acepta_promos": false}'
  where u.id = old.user_id;
  return old;
end $$;

create trigger recordar_negativa after delete on public.customers for each row
  when (old.user_id is not null and not old.acepta_promos) execute function privado.recordar_negativa();

-- Finds a customer by mobile number or by the code on the card. Whose an order is already, its account tells (p_customer): the
-- number may be another one's, too.
create or replace function public.club_buscar(p_dato text, p_customer uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  -- Of a number that says its country nothing is dropped.
  dato text := case when p_dato ~ '^\s*\+' then privado.telefono_nacional(empresa, p_dato)
    else regexp_replace(upper(p_dato), '[^A-Z0-9]', '', 'g') end;
  es_tarjeta boolean := p_customer is null and dato ~ '^(CL|QX)[0-9]{8}$';
  -- Midnight comes to the branches of one restaurant at different times, and ends no dinner.
  caja uuid := (select s.branch_id from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.status = 'open' order by s.opened_at desc limit 1);
  cliente public.customers;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if p_customer is not null then
    perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  elsif not es_tarjeta and (dato !~ '^\+?[0-9]+$' or not privado.es_telefono(empresa, dato)) then
    raise exception 'Escribe un celular a % dígitos o el código de la tarjeta', privado.largo_telefono(empresa);
  end if;
  select * into cliente from public.customers k
  where k.company_id = empresa and k.id = case when p_customer is not null then p_customer when es_tarjeta
    then (select m.customer_id from public.club_miembros m
      where m.company_id = empresa and m.codigo = left(dato, 2) || '-' || substr(dato, 3, 4) || '-' || right(dato, 4))
    else privado.cliente_de_telefono(empresa, dato) end;
  return privado.club_ficha(empresa, cliente.id, coalesce(privado.jornada(caja), privado.hoy(empresa)))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', p_customer is null and not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato and k.user_id is not null
          and not k.telefono_verificado),
      'en_caja', privado.en_caja_con_su_numero(cliente), 'con_cuenta', cliente.user_id is not null,
      'nombre', cliente.name,
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

-- What the club has given and taken in a period, and how members buy. Balance is owed by the whole restaurant, so a
-- branch shows what is outstanding everywhere.
create or replace function public.club_resumen(p_desde date, p_hasta date, p_branch uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  zona text := privado.zona(empresa, p_branch);
  desde timestamptz := p_desde::timestamp at time zone zona;
  hasta timestamptz := (p_hasta + 1)::timestamp at time zone zona;
  miembros record;
  saldos record;
  cuentas record;
  ventas record;
begin
  perform privado.exigir_personal('admin', 'co_admin');
  if p_branch is not null then
    perform privado.exigir(p_branch, 'admin', 'co_admin');
  end if;

  select count(*) as todos, count(*) filter (where m.created_at >= desde and m.created_at < hasta) as nuevos
  into miembros from public.club_miembros m where m.company_id = empresa;
  perform privado.club_vencer(empresa);
  select coalesce(sum(a.saldo), 0) as pendiente, count(*) as clientes into saldos from (
    select sum(v.monto) as saldo from public.club_movimientos v where v.company_id = empresa
    group by v.customer_id having sum(v.monto) > 0) a;
  -- A cancelled order gives back what it used, and takes back what it earned.
  select coalesce(sum(v.monto) filter (where v.tipo in ('gana', 'bono') or v.tipo = 'reverso' and v.monto < 0), 0) as entregado,
    coalesce(sum(v.monto) filter (where v.tipo = 'bono'), 0) as bonos,
    coalesce(-sum(v.monto) filter (where v.tipo = 'usa' or v.tipo = 'reverso' and v.monto > 0), 0) as usado,
    coalesce(-sum(v.monto) filter (where v.tipo = 'vence'), 0) as vencido
  into cuentas
  from public.club_movimientos v left join public.orders o on o.id = v.order_id
  where v.company_id = empresa and v.created_at >= desde and v.created_at < hasta
    and (p_branch is null or v.tipo = 'vence' or o.branch_id = p_branch);
  select coalesce(sum(o.total - o.discount_amount), 0) as total,
    coalesce(sum(o.total - o.discount_amount) filter (where m.customer_id is not null), 0) as de_miembros,
    count(m.customer_id) as pedidos_de_miembros, count(distinct m.customer_id) as compraron,
    count(o.customer_id) - count(m.customer_id) as pedidos_de_otros,
    count(distinct o.customer_id) - count(distinct m.customer_id) as otros
  into ventas
  from public.orders o left join public.club_miembros m on m.customer_id = o.customer_id
  where o.company_id = empresa and o.status = 'pagado' and o.created_at >= desde and o.created_at < hasta
    and (p_branch is null or o.branch_id = p_branch);

  return jsonb_build_object(
    'activo', coalesce((select c.activo from public.club_config c where c.company_id = empresa), false),
    'miembros', miembros.todos, 'nuevos', miembros.nuevos,
    'saldo_pendiente', saldos.pendiente, 'clientes_con_saldo', saldos.clientes,
    'entregado', cuentas.entregado, 'bonos', cuentas.bonos, 'usado', cuentas.usado, 'vencido', cuentas.vencido,
    'venta_total', ventas.total, 'venta_miembros', ventas.de_miembros,
    'pedidos_miembros', ventas.pedidos_de_miembros, 'miembros_compraron', ventas.compraron,
    'clientes_no_miembros', ventas.otros, 'pedidos_no_miembros_identificados', ventas.pedidos_de_otros);
end $$;

-- Until when a balance lasts: to the end of a day. Every purchase renews it, and so does what a cancelled one gives back. Null:
-- it does not expire, as none does while the club is off.
create or replace function privado.club_vence_at(socio uuid, sin_pedidos uuid[] default '{}') returns timestamptz
language sql stable set search_path = ''
as $$
  select (date_trunc('day', (greatest(m.created_at, m.renovado_at, c.saldos_desde,
      (select max(o.paid_at) from public.orders o
        where o.customer_id = socio and o.status = 'pagado' and o.id <> all (sin_pedidos)),
      (select max(v.created_at) from public.club_movimientos v
        where v.customer_id = socio and (v.tipo in ('bono', 'ajuste') or v.tipo = 'reverso' and v.monto > 0)))
      at time zone z.zona) + make_interval(days => nullif(c.vigencia_dias, 0)))
    + interval '1 day' - interval '1 second') at time zone z.zona
  from public.club_miembros m join public.club_config c using (company_id)
  cross join lateral (select privado.zona(m.company_id) as zona) z
  where m.customer_id = socio and c.activo
$$;

-- Whether a balance that lasted until then was gone at this moment. The evening of its last day belongs to that day.
create or replace function privado.club_vencio(vence timestamptz, momento timestamptz) returns boolean language sql immutable
set search_path = ''
as $$ select vence + interval '6 hours' < momento $$;

-- Locks a member's balance for a movement, writes off what had expired before these orders, and gives what is left.
create or replace function privado.club_abrir_saldo(socio uuid, pedidos uuid[]) returns numeric language plpgsql
set search_path = ''
as $$
declare
  saldo numeric;
  vencido_at timestamptz;
begin
  perform from public.club_miembros m where m.customer_id = socio for no key update;
  -- Without what a card payment that is under way will use.
  saldo = (select coalesce(sum(v.monto), 0) from public.club_movimientos v where v.customer_id = socio)
    - (select coalesce(sum(w.saldo), 0) from public.pagos_web w
      where w.customer_id = socio and w.pagado_at is null and w.vence_at > now());
  vencido_at = case when saldo > 0 then privado.club_vence_at(socio, pedidos) end;
  if privado.club_vencio(vencido_at, least(now(), (select min(o.paid_at) from public.orders o where o.id = any (pedidos)))) then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, created_at)
    select m.company_id, socio, 'vence', -saldo, vencido_at from public.club_miembros m where m.customer_id = socio;
    return 0;
  end if;
  -- What was credited in cents before the currency was known to have none: nobody could pay the rest of an account with it.
  return trunc(saldo, privado.decimales((select m.company_id from public.club_miembros m where m.customer_id = socio)));
end $$;

-- Writes off what has expired in a restaurant's club; by itself that happens when somebody looks at a balance.
create or replace function privado.club_vencer(empresa uuid) returns void language sql set search_path = ''
as $$
  select privado.club_abrir_saldo(a.customer_id, '{}') from (
    select f.customer_id from (
      select v.customer_id from public.club_movimientos v where v.company_id = empresa
      group by v.customer_id having sum(v.monto) > 0) f
    join public.club_config c on c.company_id = empresa and c.activo and c.vigencia_dias > 0
    -- Most have bought since, which the index alone tells. Only the others are asked when theirs expires.
    where not exists (select from public.orders o where o.customer_id = f.customer_id and o.status = 'pagado'
      and o.created_at > now() - make_interval(days => c.vigencia_dias))
    order by 1 offset 0) a
  where privado.club_vencio(privado.club_vence_at(a.customer_id), now())
$$;

-- New rules respect what was earned under the old ones: a shorter term counts from its change on, and what rested with the club
-- has its whole term when it comes back. What had expired before stays so.
create or replace function privado.respetar_saldos() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.club_vencer(old.company_id);
  if new.activo and not old.activo or old.vigencia_dias = 0 or new.vigencia_dias between 1 and old.vigencia_dias - 1 then
    new.saldos_desde = now();
  end if;
  return new;
end $$;

create trigger respetar_saldos before update on public.club_config for each row
  when (new.activo <> old.activo or new.vigencia_dias <> old.vigencia_dias) execute function privado.respetar_saldos();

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
    privado.jornada(o.branch_id, o.paid_at) as dia, o.paid_at as pagada
  into compra
  from public.orders o
  join public.club_miembros m on m.customer_id = o.customer_id
  join public.club_config c on c.company_id = m.company_id and c.activo
  where o.id = any (pedidos) and o.status = 'pagado'
  order by o.created_at, o.id limit 1;
  if not found then
    return 0;
  end if;

  -- A till without network tells only now of a purchase that had renewed what was written off meanwhile.
  perform from public.club_miembros m where m.customer_id = compra.socio for no key update;
  delete from public.club_movimientos v
  where v.customer_id = compra.socio and v.tipo = 'vence' and not privado.club_vencio(v.created_at, compra.pagada);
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
      -- Accounts cost nothing: each number has one welcome.
      and not exists (select from public.customers k
        join public.customers x on x.company_id = k.company_id and x.id <> k.id and k.phone <> ''
          and privado.numero_buscado(x.phone) = privado.numero_buscado(k.phone)
        join public.club_movimientos v on v.customer_id = x.id and v.tipo = 'bono'
        where k.id = compra.socio)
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

-- Undoes what the orders did to balances: what was used comes back, what was earned goes. What they renewed stays so: a sale is
-- deleted to charge it anew, and whoever bought did buy.
create or replace function privado.club_revertir(pedidos uuid[]) returns void language sql set search_path = ''
as $$
  update public.club_miembros m set renovado_at = greatest(m.renovado_at, o.paid_at)
  from (select x.customer_id, max(x.paid_at) as paid_at from public.orders x where x.id = any (pedidos) group by 1) o
  where m.customer_id = o.customer_id and o.paid_at is not null;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select v.company_id, v.customer_id, 'reverso', -sum(v.monto), v.order_id
  from public.club_movimientos v where v.order_id = any (pedidos)
  -- What was earned and what was spent apart: the club's summary tells both, and of the difference it could tell neither.
  group by v.company_id, v.customer_id, v.order_id, v.tipo = 'usa' or v.tipo = 'reverso' and v.monto > 0
  having sum(v.monto) <> 0
$$;

-- <<<
