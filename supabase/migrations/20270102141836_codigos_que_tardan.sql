-- The codes before the last one, as hashes too, which may still be on their way.
alter table public.verificaciones_telefono add column anteriores text[] not null default '{}';
select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A new code for a number, or how many seconds to wait for one. Without `codigo` the last one was sent a moment ago. Refusals are answered and not raised: that would take back
-- the counts.
create or replace function public.telefono_nuevo_codigo(p_company uuid, p_telefono text, p_visitante text) returns jsonb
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
create or replace function public.telefono_sin_enviar(p_company uuid, p_telefono text) returns void
language sql security definer set search_path = ''
as $$
  delete from public.verificaciones_telefono v
  where v.company_id = p_company and v.telefono = p_telefono and v.anteriores = '{}';
  update public.verificaciones_telefono v
  set codigo = v.anteriores[1], anteriores = v.anteriores[2:], enviado_at = now() - interval '1 hour'
  where v.company_id = p_company and v.telefono = p_telefono
$$;

-- The proof for whoever types the code that was sent. It is good for five tries.
create or replace function public.telefono_probar_codigo(p_company uuid, p_telefono text, p_codigo text) returns jsonb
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

-- <<<
