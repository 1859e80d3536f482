-- The loyalty club: who is a member, how balance is allowed at the till, how a purchase earns and uses it, and what the
-- club costs.

-- ---------------------------------------------------------------------------------------------------------
-- Who

-- Refuses whoever has none of these roles in the restaurant.
create function privado.exigir_personal(variadic roles text[]) returns void language plpgsql stable set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not privado.tiene_rol(variadic roles) then
    raise exception 'No tienes permiso para esto';
  end if;
end $$;

-- Refuses like `exigir_personal`, and customers of other restaurants like those who do not exist.
create function privado.exigir_cliente(cliente uuid, variadic roles text[]) returns void language plpgsql stable
set search_path = ''
as $$
begin
  perform privado.exigir_personal(variadic roles);
  if not exists (select from public.customers k where k.id = cliente and k.company_id = privado.empresa()) then
    raise exception 'Ese cliente ya no existe';
  end if;
end $$;

-- People write their number in many ways; its last ten digits are the same in all. One of another country stands with its
-- country's code, and is found by all of it.
create function privado.numero_buscado(telefono text) returns text language sql immutable set search_path = ''
as $$
  select case when telefono ~ '^\s*\+' then '+' || d else right(d, 10) end from regexp_replace(telefono, '\D', '', 'g') d
$$;

-- How many digits a mobile number has where the restaurant is. The client knows the same in `largoTelefono`.
create function privado.largo_telefono(empresa uuid) returns integer language sql stable set search_path = ''
as $$
  select coalesce((select p.digitos from public.companies e join privado.paises() p using (country) where e.id = empresa), 10)
$$;

-- In Argentina a 15 is dialled between a mobile phone's area and its number, and belongs to neither. Without an area before it
-- what is left is no whole number. The client has `sinQuince`.
create function privado.sin_quince(pais text, digitos text) returns text language sql immutable set search_path = ''
as $$
  select case when pais = 'AR' then regexp_replace(
    regexp_replace(digitos, '^(549?|0)?(?=\d{12}$)(11|[23]\d\d|[23]\d{3})15(\d+)$', '\1\2\3'),
    '^(549?|0)?15(?=\d{8}$)', '\1') else digitos end
$$;

-- The number under which the restaurant has a customer, however it was written: the digits that it has in the country, or a
-- foreign one whole. What has more digits, and begins with nothing that is known here, stays as it is: cut, it would be
-- somebody else's. The client has `telefonoDiezDigitos`.
create function privado.telefono_nacional(empresa uuid, telefono text) returns text language sql stable set search_path = ''
as $$
  select case
    when telefono !~ '^\s*(\+|00)' then case when left(d, -p.digitos) ~ p.antes then right(d, p.digitos) else d end
    when starts_with(completo, p.lada) then right(substr(completo, length(p.lada) + 1), p.digitos)
    when completo = '' then ''
    else '+' || left(completo, 15) end
  from regexp_replace(telefono, '\D', '', 'g') escrito
  cross join lateral (
    select c.lada, country, coalesce(x.digitos, 10) as digitos,
      '^(' || c.lada || '[019]?' || case when coalesce(country, 'MX') in ('MX', 'CO', 'PE', 'CL', 'AR', 'EC') then '|0\d{0,2}' else '' end
        || ')?$' as antes
    from (select) uno left join (public.companies e join privado.paises() x using (country)) on e.id = empresa
    cross join lateral (select coalesce(regexp_replace(x.prefijo, '^549$', '54'), '52') as lada) c) p
  cross join privado.sin_quince(p.country, escrito) d
  cross join privado.sin_quince(p.country, regexp_replace(escrito, '^00', '')) completo
$$;

-- Whether the number is whole, as `telefono_nacional` gives it.
create function privado.es_telefono(empresa uuid, numero text) returns boolean language sql stable set search_path = ''
as $$
  select coalesce(case when starts_with(numero, '+') then length(numero) > 8
    else length(numero) = privado.largo_telefono(empresa) end, false)
$$;

-- Whether a text message may go to the number once more: messages to satellites, and to some countries, cost a hundred times as
-- much. Its owner gets few, whichever restaurants somebody has send them. Gives what to tell the caller, null if it may.
create function privado.falta_para_sms(empresa uuid, numero text) returns text language plpgsql set search_path = ''
as $$
declare
  completo text := case when starts_with(numero, '+') then substr(numero, 2) else concat((select p.prefijo
    from public.companies e join privado.paises() p using (country) where e.id = empresa), numero) end;
begin
  return case
    when not exists (select from privado.paises() p where starts_with(completo, regexp_replace(p.prefijo, '^549$', '54')))
      then 'No mandamos códigos a celulares de ese país'
    when not privado.contar_intento('sms a ' || completo, 6, interval '1 hour')
      then 'Ya mandamos muchos códigos a ese celular: espera una hora'
    when not privado.contar_intento('sms del dia a ' || completo, 20, interval '1 day')
      then 'Ya mandamos muchos códigos a ese celular: sigue mañana' end;
end $$;

-- Whether the restaurant asks for a code when somebody gives a number: only with an account that can send one.
create function privado.verifica_telefonos(empresa uuid) returns boolean language sql stable set search_path = ''
as $$
  select exists (select from public.company_integrations i
    where i.company_id = empresa and i.provider in ('labsmobile', 'messagebird') and i.enabled and i.problema is null
      and i.config -> 'verify_signup' = 'true'
      and case i.provider when 'labsmobile' then i.secret_hint ? 'token' and i.config ->> 'username' <> ''
        else i.secret_hint ? 'access_key' end)
$$;

-- One number may stand in the book several times: the member among them has the balance. Anybody may type any number when
-- signing up on the site, so an account has it once it is proven: a neighbour would see what is bought, and collect what it
-- earns. With the proof it gets all that was bought meanwhile. One that is shut (`privado.sin_cuenta`) is no exception: the
-- restaurant that shut it, which anybody can open, lets it in again.
create function privado.cliente_de_telefono(empresa uuid, telefono text) returns uuid language sql stable
set search_path = ''
as $$
  select k.id from public.customers k left join public.club_miembros m on m.customer_id = k.id
  where k.company_id = empresa and privado.numero_buscado(k.phone) = telefono and telefono <> ''
    and (k.user_id is null or k.telefono_verificado)
  order by m.customer_id is null, k.user_id is null, k.created_at, k.id limit 1
$$;

-- What the staff writes down for an account whose number is not proven belongs to whoever the number belongs to: they have
-- found the account by it.
create function privado.pedido_de_su_numero() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  cuenta public.customers := (select k from public.customers k
    where k.id = new.customer_id and k.user_id is not null and not k.telefono_verificado);
begin
  if cuenta.id is not null and not privado.es_de_su_cuenta(new, cuenta) then
    new.customer_id = privado.cliente_de_telefono(cuenta.company_id, privado.telefono_nacional(cuenta.company_id, cuenta.phone));
  end if;
  return new;
end $$;
create trigger pedido_de_su_numero before insert or update of customer_id on public.orders
  -- Who pays with balance has shown the member's code.
  for each row when (new.customer_id is not null and new.club_usado = 0) execute function privado.pedido_de_su_numero();

-- Lets one caller at a time do something that must happen once for a number.
create function privado.apartar_telefono(empresa uuid, telefono text) returns void language sql set search_path = ''
as $$ select pg_advisory_xact_lock(hashtextextended(empresa || telefono, 0)) $$;

-- ---------------------------------------------------------------------------------------------------------
-- Members

-- Makes a customer a member, with a card of their own. False: they are one already.
create function privado.club_agregar(cliente uuid, origen text) returns boolean language plpgsql set search_path = ''
as $$
declare
  numero text;
begin
  for intento in 1..20 loop
    numero = lpad(floor(random() * 1e8)::text, 8, '0');
    insert into public.club_miembros (customer_id, company_id, codigo, origen)
    select k.id, k.company_id, 'CL-' || left(numero, 4) || '-' || right(numero, 4), origen
    from public.customers k where k.id = cliente
    on conflict do nothing;
    if found then
      return true;
    end if;
    exit when exists (select from public.club_miembros m where m.customer_id = cliente);
    -- Somebody else has this card's code: another one is drawn.
  end loop;
  return false;
end $$;

-- The club as a customer sees it on this day. For nobody: its rules.
create function privado.club_ficha(empresa uuid, cliente uuid, dia date) returns jsonb language plpgsql
set search_path = ''
as $$
declare
  reglas public.club_config := (select c from public.club_config c where c.company_id = empresa);
  socio public.club_miembros := (select m from public.club_miembros m where m.customer_id = cliente);
  saldo numeric := privado.club_abrir_saldo(socio.customer_id, '{}');
  compras numeric := privado.club_compras(cliente);
begin
  return jsonb_build_object(
    'activo', coalesce(reglas.activo, false),
    'pct_base', reglas.pct_base, 'pct_dias', reglas.pct_dias, 'dias_dobles', reglas.dias_dobles,
    'bono_bienvenida', reglas.bono_bienvenida, 'bono_compra_min', reglas.bono_compra_min,
    'minimo_uso', reglas.minimo_uso, 'umbral_oro', reglas.umbral_oro, 'ventana_oro_dias', reglas.ventana_oro_dias,
    'cumple_multiplicador', reglas.cumple_multiplicador,
    'miembro', socio.customer_id is not null, 'codigo', socio.codigo, 'saldo', saldo,
    'puede_usar', coalesce(reglas.activo and saldo > 0 and saldo >= reglas.minimo_uso, false),
    'vence_at', privado.club_vence_at(socio.customer_id),
    'nivel', case when compras >= reglas.umbral_oro then 'oro' else 'clasico' end,
    'gasto_ventana', compras, 'falta_oro', greatest(reglas.umbral_oro - compras, 0),
    'pct_hoy', coalesce(privado.club_porcentaje(cliente, dia),
      case when extract(isodow from dia)::integer = any (reglas.dias_dobles) then reglas.pct_dias else reglas.pct_base end),
    'cumple', (select k.cumple from public.customers k where k.id = cliente),
    'movimientos', (
      select coalesce(jsonb_agg(to_jsonb(v)), '[]') from (
        select v.created_at, v.tipo, v.monto, o.order_number,
          -- Guests read their own sheet, too: who gave the balance is for the managers.
          case when v.tipo = 'ajuste' and privado.tiene_rol('admin', 'co_admin')
            then concat_ws(' · ', v.nota, (select p.full_name from public.profiles p where p.user_id = v.quien))
            else v.nota end as nota
        from public.club_movimientos v left join public.orders o on o.id = v.order_id
        where v.customer_id = cliente order by v.created_at desc limit 30
      ) v));
end $$;

create function public.club_estado(p_company uuid, p_customer uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  return privado.club_ficha(privado.empresa(), p_customer, privado.hoy(privado.empresa()))
    || jsonb_build_object('en_caja', (select privado.en_caja_con_su_numero(k) from public.customers k where k.id = p_customer));
end $$;
grant execute on function public.club_estado to authenticated;

create function public.club_inscribir(p_company uuid, p_customer uuid, p_origen text) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin');
  perform privado.club_agregar(p_customer, p_origen);
end $$;
grant execute on function public.club_inscribir to authenticated;

create function public.club_ajuste(p_customer uuid, p_monto numeric, p_motivo text, p_clave text default null)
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
grant execute on function public.club_ajuste to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- At the till

-- The purchases and the balance of the till that an account's number has, and which nothing proves to be the account's: who has
-- a number today may not be who had it months ago.
create function privado.en_caja_con_su_numero(cuenta public.customers) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', min(k.name), 'saldo', coalesce(sum(v.monto), 0),
    'puede_verificar', privado.verifica_telefonos(cuenta.company_id))
  from privado.telefono_nacional(cuenta.company_id, cuenta.phone) celular
  join public.customers k on k.company_id = cuenta.company_id and privado.numero_buscado(k.phone) = celular and k.id <> cuenta.id
    and privado.sin_cuenta(k)
  left join public.club_movimientos v on v.customer_id = k.id
  where cuenta.user_id is not null and privado.es_telefono(cuenta.company_id, celular)
    and not exists (select from public.customers x where x.company_id = cuenta.company_id and x.telefono_verificado
      and x.id <> cuenta.id and privado.numero_buscado(x.phone) = celular and not privado.sin_cuenta(x))
  having count(*) > 0
$$;

-- Gives an account what the till has known under its number, on the word of a manager who knows the customer: anybody may type
-- any number when signing up, and a card proves its account alone. The others hear of the balance.
create function public.cliente_reunir(p_customer uuid) returns void language plpgsql security definer set search_path = ''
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
grant execute on function public.cliente_reunir to authenticated;

-- A note for the managers about the club. What happened in no branch stands where the customer bought last, of those that are open.
create function privado.avisar_del_club(sucursal uuid, datos jsonb, dicho text) returns void language sql set search_path = ''
as $$
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (coalesce(sucursal, (
    select b.id from public.branches b where b.id = any ((select privado.sucursales())::uuid[])
    order by b.is_active desc, (select max(o.created_at) from public.orders o
      where o.branch_id = b.id and o.customer_id = (datos ->> 'customer_id')::uuid) desc nulls last, b.display_order, b.id limit 1)),
    gen_random_uuid(), 'club', datos, dicho, auth.uid())
$$;

-- Finds a customer by mobile number or by the code on the card. Whose an order is already, its account tells (p_customer): the
-- number may be another one's, too.
create function public.club_buscar(p_dato text, p_customer uuid default null) returns jsonb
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
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato
          and not k.telefono_verificado and not privado.sin_cuenta(k)),
      'en_caja', privado.en_caja_con_su_numero(cliente), 'con_cuenta', cliente.user_id is not null,
      'nombre', cliente.name,
      'bono_bienvenida', (select c.bono_bienvenida from public.club_config c where c.company_id = empresa
        and privado.club_da_bono(empresa, cliente.id, coalesce(cliente.phone, dato))),
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;
grant execute on function public.club_buscar to authenticated;

-- A new code with which a member allows balance to be used. It takes the place of the last one.
create function privado.club_nuevo_codigo(socio uuid) returns text language plpgsql set search_path = ''
as $$
declare
  azar bigint := ('x' || encode(extensions.gen_random_bytes(6), 'hex'))::bit(48)::bigint;
  nuevo text := lpad((azar % 1000000)::text, 6, '0');
begin
  insert into public.club_codigos (customer_id, codigo, vence_at)
  values (socio, extensions.crypt(nuevo, extensions.gen_salt('bf', 6)), now() + interval '10 minutes')
  on conflict (customer_id) do update set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0;
  return nuevo;
end $$;

-- Whether the caller may have a code sent to this customer. Each one costs money, and there are thousands of customers.
create function public.club_pedir_codigo(p_customer uuid) returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  if not privado.contar_intento('sms ' || auth.uid(), 60, interval '1 hour') then
    raise exception 'Ya mandaste muchos códigos: espera una hora';
  end if;
end $$;
grant execute on function public.club_pedir_codigo to authenticated;

-- For the function that sends it: what to text to whom. Nobody at the till may learn the code from here.
create function public.club_codigo_por_sms(p_customer uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  destino record;
  ultimo timestamptz;
  falta text;
begin
  select k.company_id, privado.telefono_nacional(k.company_id, k.phone) as telefono, e.name as restaurante into destino
  from public.customers k
  join public.companies e on e.id = k.company_id
  join public.club_config c on c.company_id = k.company_id and c.activo
  join public.club_miembros m on m.customer_id = k.id
  where k.id = p_customer;
  if not found then
    raise exception 'Ese cliente no es miembro del Club';
  end if;
  if not privado.es_telefono(destino.company_id, destino.telefono) then
    raise exception 'Ese cliente no tiene un celular a % dígitos', privado.largo_telefono(destino.company_id);
  end if;

  perform privado.apartar_telefono(destino.company_id, destino.telefono);
  delete from privado.sms_enviados s where s.created_at < now() - interval '1 hour';
  ultimo = (select max(s.created_at) from privado.sms_enviados s
    where s.company_id = destino.company_id and s.telefono = destino.telefono);
  if ultimo > now() - interval '1 minute' then
    -- On the customer's phone already: browsers send the same again by themselves when the answer gets lost.
    if exists (select from public.club_codigos c
      where c.customer_id = p_customer and c.vence_at = ultimo + interval '10 minutes' and c.intentos < 5)
    then
      return to_jsonb(destino);
    end if;
    raise exception 'Acabamos de mandar un código: espera un minuto para mandar otro';
  end if;
  if 5 <= (select count(*) from privado.sms_enviados s
    where s.company_id = destino.company_id and s.telefono = destino.telefono)
  then
    raise exception 'Ya mandamos muchos códigos a ese celular: espera una hora';
  end if;
  falta = privado.falta_para_sms(destino.company_id, destino.telefono);
  if falta is not null then
    raise exception '%', falta;
  end if;
  insert into privado.sms_enviados (company_id, telefono) values (destino.company_id, destino.telefono);
  return to_jsonb(destino) || jsonb_build_object('codigo', privado.club_nuevo_codigo(p_customer));
end $$;

-- Lets the till send another one at once where the message did not go out.
create function public.club_sin_enviar(p_company uuid, p_telefono text) returns void
language sql security definer set search_path = ''
as $$
  delete from privado.sms_enviados s where s.company_id = p_company and s.telefono = p_telefono
    and s.created_at = (select max(x.created_at) from privado.sms_enviados x
      where x.company_id = p_company and x.telefono = p_telefono)
$$;

-- Allows an amount of balance to be used in one charge, with the code that the member has told the cashier.
create function public.club_autorizar(p_customer uuid, p_monto numeric, p_codigo text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  monto numeric := round(p_monto, 2);
  saldo numeric;
  minimo numeric;
  guardado public.club_codigos;
  autorizacion uuid;
  llave text := concat_ws(' ', 'saldo', auth.uid(), p_customer, round(p_monto, 2), md5(p_codigo));
  dada jsonb;
begin
  perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  -- A code counts once. Where only the answer got lost, the browser has sent the same again by itself.
  dada = privado.respuesta_anterior(privado.empresa(), llave);
  if exists (select from privado.autorizaciones_del_club a where a.id = (dada ->> 'autorizacion')::uuid) then
    return dada;
  end if;
  saldo = privado.club_abrir_saldo(p_customer, '{}');
  minimo = (select c.minimo_uso from public.club_config c where c.company_id = privado.empresa() and c.activo);
  case
    when minimo is null then raise exception 'El Club está apagado';
    when saldo < minimo then raise exception 'Puede usar su saldo desde %', privado.con_moneda(privado.empresa(), minimo);
    when (monto > 0 and monto <= saldo) is not true then raise exception 'Su saldo es de %',
      privado.con_moneda(privado.empresa(), saldo);
    else null;
  end case;

  -- The try is counted before the code is compared: of many tries sent at once each waits here for the one before it.
  update public.club_codigos c set intentos = c.intentos + 1
  where c.customer_id = p_customer and c.vence_at > now() and c.intentos < 5
  returning * into guardado;
  if not found then
    raise exception 'El código ya no sirve: pide otro al cliente';
  end if;
  if extensions.crypt(p_codigo, guardado.codigo) is distinct from guardado.codigo then
    return privado.rechazar('El código no es correcto');
  end if;
  delete from public.club_codigos c where c.customer_id = p_customer;
  delete from privado.autorizaciones_del_club a where a.customer_id = p_customer;
  insert into privado.autorizaciones_del_club (customer_id, monto) values (p_customer, monto)
  returning id into autorizacion;
  dada = jsonb_build_object('monto', monto, 'autorizacion', autorizacion);
  perform privado.guardar_respuesta(privado.empresa(), llave, dada);
  return dada;
end $$;
grant execute on function public.club_autorizar to authenticated;

-- Puts a customer's name on orders that the caller has just charged: the one whom the till has found (p_customer), or by phone,
-- new ones included. An order that has a customer keeps him. Null for p_acepta leaves open whether they want promotions. p_clave
-- is the key of the charge: one that waited without network names its customer when it arrives, and its till may be closed by then.
create function public.caja_ligar_cliente(p_order_ids uuid[], p_phone text, p_name text default null,
  p_acepta boolean default null, p_club boolean default false, p_customer uuid default null, p_clave text default null)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  sin_nombre constant text := 'Cliente';
  empresa uuid := privado.empresa();
  celular text := privado.telefono_nacional(empresa, p_phone);
  -- What was charged together earns together: named one by one, each order would earn again what the charge already did.
  pedidos uuid[] := array(
    select id from unnest(p_order_ids) id
    union
    select o.id from public.orders n
    join public.orders o on o.cash_session_id = n.cash_session_id and o.paid_at = n.paid_at
    where n.id = any (p_order_ids) and n.company_id = empresa);
  cobro_at timestamptz := (select o.created_at from privado.operaciones o where o.company_id = empresa
    and o.clave = p_clave || '/' || md5(array(select distinct id from unnest(p_order_ids) id order by id)::text)
    -- Other calls choose their keys, too.
    and o.respuesta ? 'cobrado');
  -- Who ordered with this number has said his name: the till does not ask again.
  nombre text := coalesce(nullif(btrim(p_name), ''), (select nullif(btrim(o.customer_name), '') from public.orders o
    where o.id = any (p_order_ids) and o.company_id = empresa and privado.numero_buscado(o.customer_phone) = celular limit 1), sin_nombre);
  cliente uuid := (select k.id from public.customers k where k.id = p_customer and k.company_id = empresa);
  es_nuevo boolean;
  inscrito boolean := false;
  ganado numeric;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if cliente is null and not privado.es_telefono(empresa, celular) then
    -- One who was joined with his other record meanwhile is found by the number.
    if p_customer is not null then
      perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
    end if;
    raise exception 'El celular debe tener % dígitos', privado.largo_telefono(empresa);
  end if;
  perform from public.orders o where o.id = any (pedidos) and o.company_id = empresa order by o.id for no key update;
  if exists (
    select from unnest(pedidos) pedido
    where not exists (select from public.orders o join public.cash_register_sessions s on s.id = o.cash_session_id
      where o.id = pedido and o.status = 'pagado' and s.user_id = auth.uid()
        and (s.status = 'open' or cobro_at is not null)))
  then
    raise exception 'Esa venta no se cobró en tu caja';
  end if;

  perform privado.apartar_telefono(empresa, celular);
  cliente = coalesce(cliente, (
    select o.customer_id from public.orders o join public.customers k on k.id = o.customer_id
    where o.id = any (pedidos) and privado.numero_buscado(k.phone) = celular order by o.created_at, o.id limit 1),
    privado.cliente_de_telefono(empresa, celular));
  es_nuevo = cliente is null;
  if es_nuevo then
    insert into public.customers (company_id, name, phone, source, acepta_promos)
    values (empresa, nombre, celular, 'caja', p_acepta) returning id into cliente;
  else
    update public.customers k
    set acepta_promos = coalesce(p_acepta, k.acepta_promos),
      name = case when k.name = sin_nombre then nombre else k.name end
    where k.id = cliente;
  end if;
  if exists (select from public.club_movimientos v where v.order_id = any (pedidos) and v.customer_id <> cliente) then
    raise exception 'Esa venta ya cuenta en el Club para otro cliente';
  end if;
  -- The till asks for the number while it charges. Later on, anonymous sales could become somebody's own balance.
  perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'customer_id', cliente),
    format('Puso a nombre de %s (%s) la venta %s, que ya estaba cobrada', (select k.name from public.customers k where k.id = cliente),
      coalesce(nullif(celular, ''), 'con su tarjeta'), o.order_number))
  from public.orders o
  where o.id = any (pedidos) and coalesce(cobro_at, o.paid_at) < now() - interval '10 minutes' and o.customer_id is null;
  -- Whoever shows the card of an account has this purchase there, whatever number it was made with.
  update public.orders o set customer_id = cliente, de_su_cuenta = k.user_id is not null
  from public.customers k where o.id = any (pedidos) and coalesce(o.customer_id, cliente) = cliente and k.id = cliente;
  if not exists (select from public.orders o where o.id = any (pedidos) and o.customer_id = cliente) then
    raise exception 'Esa venta ya es de otro cliente';
  end if;

  if p_club and exists (select from public.club_config c where c.company_id = empresa and c.activo) then
    inscrito = privado.club_agregar(cliente, 'caja');
  end if;
  ganado = privado.club_abonar(pedidos);
  return jsonb_build_object('club_ganado', ganado, 'club_saldo', privado.club_abrir_saldo(cliente, pedidos),
    'club_inscrito', inscrito, 'nuevo', es_nuevo,
    'visitas', (select count(*) from public.orders o where o.customer_id = cliente and o.status = 'pagado'));
end $$;
grant execute on function public.caja_ligar_cliente to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- Rules and figures

create function public.club_guardar_config(p jsonb) returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin');
  update public.club_config c
  set (activo, pct_base, pct_dias, dias_dobles, pct_oro, pct_oro_dias, umbral_oro, ventana_oro_dias, minimo_uso,
    vigencia_dias, bono_bienvenida, bono_compra_min, cumple_multiplicador) = (
    select n.activo, n.pct_base, n.pct_dias, n.dias_dobles, n.pct_oro, n.pct_oro_dias, n.umbral_oro, n.ventana_oro_dias,
      n.minimo_uso, n.vigencia_dias, n.bono_bienvenida, n.bono_compra_min, n.cumple_multiplicador
    from jsonb_populate_record(c, p) n)
  where c.company_id = privado.empresa();
exception when check_violation or not_null_violation or data_exception then
  raise exception 'Revisa los números: los porcentajes van de 0 a 100 y ningún monto ni plazo puede ser negativo';
end $$;
grant execute on function public.club_guardar_config to authenticated;

-- What the club has given and taken in a period, and how members buy. Balance is owed by the whole restaurant, so a
-- branch shows what is outstanding everywhere.
create function public.club_resumen(p_desde date, p_hasta date, p_branch uuid default null) returns jsonb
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
grant execute on function public.club_resumen to authenticated;

-- ---------------------------------------------------------------------------------------------------------
-- What purchases do to balances

-- Until when a balance lasts: to the end of a day. Every purchase renews it, and so does what a cancelled one gives back. Null:
-- it does not expire, as none does while the club is off.
create function privado.club_vence_at(socio uuid, sin_pedidos uuid[] default '{}') returns timestamptz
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

-- When a customer made a purchase that is paid by now: whoever paid on the site did so when he ordered, however late the till
-- closes his order.
create function privado.comprado_en(o public.orders) returns timestamptz language sql immutable set search_path = ''
as $$ select case when o.paid_online then o.created_at else o.paid_at end $$;

-- Whether a balance that lasted until then was gone at this moment. The evening of its last day belongs to that day.
create function privado.club_vencio(vence timestamptz, momento timestamptz) returns boolean language sql immutable
set search_path = ''
as $$ select vence + interval '6 hours' < momento $$;

-- Writes off what has expired in a restaurant's club; by itself that happens when somebody looks at a balance.
create function privado.club_vencer(empresa uuid) returns void language sql set search_path = ''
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
create function privado.respetar_saldos() returns trigger language plpgsql security definer set search_path = ''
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

-- Locks a member's balance for a movement, writes off what had expired before these orders, and gives what is left.
create function privado.club_abrir_saldo(socio uuid, pedidos uuid[]) returns numeric language plpgsql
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
  if privado.club_vencio(vencido_at, least(now(),
    (select min(privado.comprado_en(o)) from public.orders o where o.id = any (pedidos))))
  then
    insert into public.club_movimientos (company_id, customer_id, tipo, monto, created_at)
    select m.company_id, socio, 'vence', -saldo, vencido_at from public.club_miembros m where m.customer_id = socio;
    return 0;
  end if;
  -- What was credited in cents before the currency was known to have none: nobody could pay the rest of an account with it.
  return trunc(saldo, privado.decimales((select m.company_id from public.club_miembros m where m.customer_id = socio)));
end $$;

-- What a customer has paid for dishes lately: it decides about the level.
create function privado.club_compras(cliente uuid, sin_pedidos uuid[] default '{}') returns numeric language sql stable
set search_path = ''
as $$
  select coalesce(sum(o.total - o.delivery_fee - o.discount_amount), 0)
  from public.customers k
  join public.club_config c using (company_id)
  join public.orders o on o.customer_id = k.id and o.status = 'pagado' and o.id <> all (sin_pedidos)
    and o.paid_at > now() - make_interval(days => c.ventana_oro_dias)
  where k.id = cliente
$$;

-- What a member gets back of a purchase made on this day, in per cent. The purchase itself does not raise the level.
create function privado.club_porcentaje(socio uuid, dia date, sin_pedidos uuid[] default '{}') returns numeric
language sql stable set search_path = ''
as $$
  select case
      when oro and doble then c.pct_oro_dias when oro then c.pct_oro when doble then c.pct_dias else c.pct_base
    end * case when de_cumple then c.cumple_multiplicador else 1 end
  from public.customers k
  join public.club_config c using (company_id)
  cross join lateral (
    select extract(isodow from dia)::integer = any (c.dias_dobles) as doble,
      -- From Monday to Sunday. Adding years turns the 29th of February into the 28th.
      exists (
        select from generate_series(0, 6) n
        cross join lateral (select date_trunc('week', dia)::date + n as uno) d
        cross join lateral (select extract(year from uno) - extract(year from k.cumple) as cumplidos) a
        where uno = (k.cumple + make_interval(years => cumplidos::integer))::date
      ) as de_cumple,
      privado.club_compras(k.id, sin_pedidos) >= c.umbral_oro as oro
  ) x
  where k.id = socio
$$;

-- Takes the balance that a member has authorised, once, and tells whose it was. Each order keeps what it took: one that is
-- deleted later gives back no more than that.
create function privado.club_aplicar(autorizacion text, pedidos uuid[], partes numeric[]) returns uuid language plpgsql
set search_path = ''
as $$
declare
  cantidad numeric := (select sum(p) from unnest(partes) p);
  empresa uuid := (select o.company_id from public.orders o where o.id = pedidos[1]);
  socio uuid := (select k.id from privado.autorizaciones_del_club a join public.customers k on k.id = a.customer_id
    where a.id::text = autorizacion and k.company_id = empresa);
  saldo numeric;
begin
  -- Locked before the authorisation is taken: another till may be giving the member the next one, and takes the two in
  -- this order. The account may also earn for somebody else, who pays with this member's balance at the other till.
  perform from public.club_miembros m
  where m.customer_id = any (socio || array(select o.customer_id from public.orders o where o.id = any (pedidos)))
  order by m.customer_id for no key update;
  saldo = privado.club_abrir_saldo(socio, pedidos);
  delete from privado.autorizaciones_del_club a
  where a.id::text = autorizacion and a.customer_id = socio and a.monto >= cantidad and a.vence_at > now();
  if not found then
    raise exception 'La autorización del saldo ya no sirve: pide otro código al cliente';
  end if;
  if saldo < cantidad then
    raise exception 'El saldo del cliente ya no alcanza';
  end if;
  insert into public.club_movimientos (company_id, customer_id, tipo, monto, order_id)
  select empresa, socio, 'usa', -p.parte, p.id from unnest(pedidos, partes) p (id, parte) where p.parte > 0;
  perform privado.vigilar_saldo_propio(socio, pedidos[1], cantidad);
  return socio;
end $$;

-- A cashier who has strangers' purchases earn for a number of his own pays the next guest's bill from that balance, and
-- keeps the cash. So the managers hear, once a month for each customer, of balance that the same hand takes which it has
-- given in this shift, or several times in one. Guests who come back another day are no reason to.
create function privado.vigilar_saldo_propio(socio uuid, pedido uuid, cantidad numeric) returns void language plpgsql
set search_path = ''
as $$
begin
  -- What he had before pays first, and has to have paid less than half: a guest who eats twice in one shift spends what he has.
  if privado.tiene_rol('cajero', 'encargado')
    and cantidad / 2 + (select sum(v.monto) from public.club_movimientos v where v.customer_id = socio) < (select sum(d.dado) from (
      select sum(v.monto) as dado from public.club_movimientos v
      join public.orders o on o.id = v.order_id
      join public.cash_register_sessions s on s.id = o.cash_session_id and s.user_id = auth.uid()
      where v.customer_id = socio and v.tipo in ('gana', 'bono') and v.created_at > now() - interval '90 days'
      group by s.id having s.status = 'open' or count(distinct o.paid_at) > 1) d)
    and not exists (select from public.conflictos_sync n where n.user_id = auth.uid() and n.tipo = 'club'
      and n.payload ->> 'saldo_de' = socio::text and n.created_at > now() - interval '30 days')
  then
    perform privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'saldo_de', socio),
      format('Cobró la venta %s con %s de saldo de %s, que ganó con ventas de la misma caja', o.order_number,
        privado.con_moneda(o.company_id, cantidad), (select k.name from public.customers k where k.id = socio)))
    from public.orders o where o.id = pedido;
  end if;
end $$;

-- Whether somebody still has his welcome before him.
create function privado.club_da_bono(empresa uuid, socio uuid, telefono text) returns boolean language sql stable
set search_path = ''
as $$
  -- Accounts cost nothing: each number has one welcome.
  select not exists (select from public.customers x join public.club_movimientos v on v.customer_id = x.id and v.tipo = 'bono'
      where x.company_id = empresa and x.id is distinct from socio and telefono <> ''
        and privado.numero_buscado(x.phone) = privado.numero_buscado(telefono))
    -- One that went with a deleted sale was taken back: the sale may be charged anew.
    and not exists (select from public.club_movimientos v where v.customer_id = socio and v.tipo = 'bono'
      and (v.order_id is not null or not exists (select from public.club_movimientos r
        where r.customer_id = v.customer_id and r.tipo = 'reverso' and r.monto < 0 and r.order_id is null
          and r.created_at > v.created_at)))
$$;

-- Credits what a charged purchase earns a member whose name is on it, once, and gives that amount. What counts is what
-- was paid for dishes; a purchase with a promotion or a discount earns nothing but the welcome. Each order keeps its part,
-- as with the balance that it took.
create function privado.club_abonar(pedidos uuid[]) returns numeric language plpgsql set search_path = ''
as $$
declare
  compra record;
  ganado numeric;
begin
  select m.customer_id as socio, m.company_id as empresa, o.id as pedido, c.bono_bienvenida, c.bono_compra_min,
    privado.jornada(o.branch_id, privado.comprado_en(o)) as dia, privado.comprado_en(o) as pagada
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
    where platillos >= compra.bono_compra_min and privado.club_da_bono(compra.empresa, compra.socio,
      (select k.phone from public.customers k where k.id = compra.socio))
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

-- Whoever writes his own number on strangers' purchases earns by all of them, at the till, by phone and with an account on the site
-- alike. So the managers hear, once a month for each customer, of a fourth purchase within a day. Who pays by card on the site buys
-- for himself.
create function privado.vigilar_compras(socio uuid, pedido uuid) returns void language sql set search_path = ''
as $$
  select privado.avisar_del_club(o.branch_id, jsonb_build_object('order_id', o.id, 'compras_de', socio),
    format('%s lleva %s compras en un día%s', (select k.name from public.customers k where k.id = socio), c.cuantas,
      ', pedidas a nombre de ' || c.nombres))
  from public.orders o
  cross join lateral (
    select count(distinct v.paid_at) as cuantas, left(string_agg(distinct v.customer_name, ', '), 300) as nombres
    from public.orders v where v.customer_id = socio and v.status = 'pagado' and not v.paid_online
      and v.paid_at > now() - interval '1 day') c
  -- Every charge of a member comes by here, and the notes of all the years are only looked at for a fourth purchase.
  where o.id = pedido and case when c.cuantas > 3 then not exists (select from public.conflictos_sync n
    where n.tipo = 'club' and n.payload ->> 'compras_de' = socio::text and n.created_at > now() - interval '30 days') end
$$;

-- Undoes what the orders did to balances: what was used comes back, what was earned goes. What they renewed stays so: a sale is
-- deleted to charge it anew, and whoever bought did buy.
create function privado.club_revertir(pedidos uuid[]) returns void language sql set search_path = ''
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
