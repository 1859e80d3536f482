-- A guest from abroad proves a number, too.
alter table public.verificaciones_telefono drop constraint verificaciones_telefono_telefono_check,
  add constraint verificaciones_telefono_telefono_check check (telefono ~ '^(\d{8,10}|\+\d{8,15})$');

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- For the function that sends it: what to text to whom. Nobody at the till may learn the code from here.
create or replace function public.club_codigo_por_sms(p_customer uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  destino record;
  ultimo timestamptz;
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
    raise exception 'Acabamos de mandar un código: espera un minuto para mandar otro';
  end if;
  if 5 <= (select count(*) from privado.sms_enviados s
    where s.company_id = destino.company_id and s.telefono = destino.telefono)
  then
    raise exception 'Ya mandamos muchos códigos a ese celular: espera una hora';
  end if;
  insert into privado.sms_enviados (company_id, telefono) values (destino.company_id, destino.telefono);
  return to_jsonb(destino) || jsonb_build_object('codigo', privado.club_nuevo_codigo(p_customer));
end $$;

-- A new code for a number, or how many seconds to wait for one. Refusals are answered and not raised: that would take back
-- the counts.
create or replace function public.telefono_nuevo_codigo(p_company uuid, p_telefono text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pausa constant integer := 60;
  celular text := privado.telefono_nacional(p_company, p_telefono);
  codigo text := lpad(((('x' || encode(extensions.gen_random_bytes(6), 'hex'))::bit(48)::bigint) % 1000000)::text, 6, '0');
  espera integer;
begin
  if not privado.verifica_telefonos(p_company) then
    return jsonb_build_object('ok', false, 'error', 'El restaurante no manda códigos por SMS');
  end if;
  if not privado.es_telefono(p_company, celular) then
    return jsonb_build_object('ok', false,
      'error', format('Escribe tu WhatsApp a %s dígitos.', privado.largo_telefono(p_company)));
  end if;
  perform privado.apartar_telefono(p_company, celular);
  espera = (select ceil(extract(epoch from v.enviado_at - now()) + pausa) from public.verificaciones_telefono v
    where v.company_id = p_company and v.telefono = celular);
  if espera > 0 then
    return jsonb_build_object('ok', false, 'espera', espera,
      'error', format('Acabamos de mandarte un código: espera %s segundos para pedir otro', espera));
  end if;
  if not privado.contar_intento(concat_ws(' ', 'codigo a', p_company, celular), 5, interval '1 hour')
    or not privado.contar_de_direccion(concat_ws(' ', 'codigos para', p_company), p_visitante, 40, interval '1 hour')
  then
    return jsonb_build_object('ok', false, 'error', 'Ya mandamos muchos códigos: espera una hora');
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
    set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0, enviado_at = now();
  return jsonb_build_object('ok', true, 'espera', pausa, 'telefono', celular, 'codigo', codigo,
    'restaurante', (select e.name from public.companies e where e.id = p_company));
end $$;

-- <<<
