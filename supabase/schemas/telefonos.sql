-- Codes by text message, with which somebody proves a number. Each message costs the restaurant money, and each code can be
-- guessed at: both have limits by number, by visitor and for the whole restaurant.

-- What the site offers to whoever signs up.
create function public.telefono_oferta(p_company uuid) returns jsonb language sql stable security definer set search_path = ''
as $$
  select jsonb_build_object('activo', privado.verifica_telefonos(p_company), 'cupon', (
    select jsonb_build_object('codigo', c.codigo, 'porcentaje', c.porcentaje) from public.cupones c
    where c.company_id = p_company and c.es_bienvenida and c.activo order by c.created_at desc, c.codigo limit 1))
$$;

-- A new code for a number, or how many seconds to wait for one. Without `codigo` the last one was sent a moment ago. Refusals are answered and not raised: that would take back
-- the counts.
create function public.telefono_nuevo_codigo(p_company uuid, p_telefono text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pausa constant integer := 60;
  celular text := privado.telefono_nacional(p_company, p_telefono);
  codigo text := lpad(((('x' || encode(extensions.gen_random_bytes(6), 'hex'))::bit(48)::bigint) % 1000000)::text, 6, '0');
  espera integer;
  sirve boolean;
  falta text;
begin
  if not privado.verifica_telefonos(p_company) then
    return jsonb_build_object('ok', false, 'error', 'El restaurante no manda códigos por SMS');
  end if;
  if not privado.es_telefono(p_company, celular) then
    return jsonb_build_object('ok', false,
      'error', format('Escribe tu WhatsApp a %s dígitos.', privado.largo_telefono(p_company)));
  end if;
  perform privado.apartar_telefono(p_company, celular);
  select ceil(extract(epoch from v.enviado_at - now()) + pausa), v.intentos < 5 into espera, sirve
  from public.verificaciones_telefono v where v.company_id = p_company and v.telefono = celular;
  if espera > 0 and sirve then
    -- It is on his phone already: browsers send the same again by themselves when the answer gets lost.
    return jsonb_build_object('ok', true, 'espera', espera);
  elsif espera > 0 then
    return jsonb_build_object('ok', false, 'espera', espera,
      'error', format('Acabamos de mandarte un código: espera %s segundos para pedir otro', espera));
  end if;
  if not privado.contar_intento(concat_ws(' ', 'codigo a', p_company, celular), 5, interval '1 hour')
    or not privado.contar_de_direccion(concat_ws(' ', 'codigos para', p_company), p_visitante, 40, interval '1 hour')
    or not privado.contar_de_direccion('codigos', p_visitante, 200, interval '1 hour')
  then
    return jsonb_build_object('ok', false, 'error', 'Ya mandamos muchos códigos: espera una hora');
  end if;
  falta = privado.falta_para_sms(p_company, celular);
  if falta is not null then
    return jsonb_build_object('ok', false, 'error', falta);
  end if;
  -- The restaurant pays for each. One line leaves a part of the day's to the other guests.
  if not privado.contar_de_direccion(concat_ws(' ', 'codigos del dia para', p_company), p_visitante, 150, interval '1 day')
    or not privado.contar_intento(concat_ws(' ', 'codigos de', p_company), 1000, interval '1 day')
  then
    return jsonb_build_object('ok', false, 'error', 'Hoy ya mandamos muchos códigos: pide el tuyo mañana');
  end if;
  delete from public.verificaciones_telefono v where v.vence_at < now() - interval '1 day';
  insert into public.verificaciones_telefono as v (company_id, telefono, codigo, vence_at)
  values (p_company, celular, extensions.crypt(codigo, extensions.gen_salt('bf', 6)), now() + interval '10 minutes')
  on conflict (company_id, telefono) do update
    set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0, enviado_at = now(),
      -- Messages may take minutes: whoever asked again types the first one, and would always be one behind.
      anteriores = case when v.vence_at > now() and v.intentos < 5 then (v.codigo || v.anteriores)[:2] else '{}' end;
  return jsonb_build_object('ok', true, 'espera', pausa, 'telefono', celular, 'codigo', codigo,
    'restaurante', (select e.name from public.companies e where e.id = p_company));
end $$;

-- Lets somebody ask again at once whose message did not go out. The one before it may still arrive.
create function public.telefono_sin_enviar(p_company uuid, p_telefono text) returns void
language sql security definer set search_path = ''
as $$
  delete from public.verificaciones_telefono v
  where v.company_id = p_company and v.telefono = p_telefono and v.anteriores = '{}';
  update public.verificaciones_telefono v
  set codigo = v.anteriores[1], anteriores = v.anteriores[2:], enviado_at = now() - interval '1 hour'
  where v.company_id = p_company and v.telefono = p_telefono
$$;

-- The proof for whoever types the code that was sent. It is good for five tries.
create function public.telefono_probar_codigo(p_company uuid, p_telefono text, p_codigo text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  guardada public.verificaciones_telefono;
  prueba text := encode(extensions.gen_random_bytes(24), 'hex');
begin
  update public.verificaciones_telefono v set intentos = v.intentos + 1
  where v.company_id = p_company and v.telefono = privado.telefono_nacional(p_company, p_telefono)
    and v.vence_at > now() and v.intentos < 5
  returning * into guardada;
  if not found then
    return jsonb_build_object('ok', false, 'error', 'El código ya no sirve: pide otro');
  end if;
  if not exists (select from unnest(guardada.codigo || guardada.anteriores) c where extensions.crypt(p_codigo, c) = c) then
    return jsonb_build_object('ok', false, 'error', 'Código incorrecto');
  end if;
  -- The code stays good for its ten minutes and five tries: where the answer gets lost, the browser sends it again by itself.
  -- The account may be opened weeks after it was made, and shows its proof then.
  delete from privado.telefonos_probados t where t.created_at < now() - interval '60 days';
  insert into privado.telefonos_probados (token, company_id, telefono) values (md5(prueba), p_company, guardada.telefono);
  return jsonb_build_object('ok', true, 'token', prueba);
end $$;

-- Gives an account the number that it has proven.
create function public.cliente_verificar_telefono(p_company uuid, p_usuario uuid, p_token text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  celular text;
begin
  update privado.telefonos_probados t set usado_at = now()
  where t.token = md5(p_token) and t.company_id = p_company and t.vence_at > now() and t.usado_at is null
  returning t.telefono into celular;
  if not found then
    -- He has it already, by the same request, which the browser has sent again.
    if cliente.telefono_verificado and exists (select from privado.telefonos_probados t
      where t.token = md5(p_token) and t.company_id = p_company and t.telefono = cliente.phone)
    then
      return;
    end if;
    raise exception 'La verificación ya no sirve: pide otro código';
  end if;
  perform privado.reunir_por_telefono(cliente.id, p_company, celular);
end $$;

-- The accounts that a number may belong to, whose password is tried then: the one that has proven it first. Null: too many
-- tries from there. Those from everywhere the sign-in counts, which lets an owner in where he has been before.
create function public.telefono_cuentas(p_company uuid, p_telefono text, p_visitante text) returns text[]
language plpgsql security definer set search_path = ''
as $$
declare
  celular text := privado.telefono_nacional(p_company, p_telefono);
begin
  if not privado.contar_de_direccion(concat_ws(' ', 'entrada de', celular), p_visitante, 20, interval '10 minutes') then
    return null;
  end if;
  return array(
    select u.email from public.customers k join auth.users u on u.id = k.user_id
    -- Accounts of guests from abroad were made without their country's code; the password tells whose they are.
    where privado.numero_buscado(k.phone) in (celular, right(celular, privado.largo_telefono(p_company)))
      and privado.es_telefono(p_company, celular)
      and k.user_id is not null
    group by u.id, u.email
    order by bool_or(k.company_id = p_company and k.telefono_verificado) desc, bool_or(k.company_id = p_company) desc,
      bool_or(k.telefono_verificado) desc, min(k.created_at) limit 3);
end $$;
