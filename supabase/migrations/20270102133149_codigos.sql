-- A proof that was used stays until it runs out: the browser may send it again.
alter table privado.telefonos_probados add column usado_at timestamptz;
select privado.acotar_tablas();

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The customer that an account is in this restaurant. Signing up names no restaurant, so the customer is made by the first
-- thing that the account does there. The proof of the number counts when the account was made while it was good: the mail
-- that opens the account may be read days later.
create or replace function privado.cliente_del_sitio(empresa uuid, usuario uuid) returns public.customers language plpgsql
set search_path = ''
as $$
declare
  cliente public.customers;
  cuenta record;
begin
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  if found then
    return cliente;
  end if;
  select u.email, u.created_at, u.raw_user_meta_data as datos,
    privado.telefono_nacional(empresa, u.raw_user_meta_data ->> 'phone') as celular
  into cuenta from auth.users u where u.id = usuario;
  case
    when not found or not exists (select from public.companies e where e.id = empresa and e.status <> 'cancelled') then
      raise exception 'Inicia sesión para continuar';
    -- Whoever works elsewhere orders here like everybody.
    when exists (select from public.user_roles r where r.user_id = usuario and r.company_id = empresa)
      or exists (select from public.pantallas_cocina k where k.user_id = usuario)
    then
      raise exception 'Entraste con tu cuenta de personal: para esto usa una cuenta de cliente';
    else null;
  end case;

  insert into public.customers (company_id, user_id, name, phone, email, source, acepta_promos, cuenta_desde)
  values (empresa, usuario, coalesce(privado.recortar(cuenta.datos ->> 'full_name', 80), 'Cliente'),
    case when privado.es_telefono(empresa, cuenta.celular) then cuenta.celular else '' end,
    left(cuenta.email, 200), 'web',
    case cuenta.datos ->> 'acepta_promos' when 'true' then true when 'false' then false end, now())
  on conflict (company_id, user_id) do nothing;
  if found and exists (select from privado.telefonos_probados t
    where t.token = md5(cuenta.datos ->> 'phone_token') and t.company_id = empresa and t.telefono = cuenta.celular
      and t.usado_at is null
      and cuenta.created_at between t.created_at and t.vence_at)
  then
    perform privado.reunir_por_telefono(k.id, empresa, cuenta.celular)
    from public.customers k where k.company_id = empresa and k.user_id = usuario;
  end if;
  select * into cliente from public.customers k where k.company_id = empresa and k.user_id = usuario;
  return cliente;
end $$;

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
    set codigo = excluded.codigo, vence_at = excluded.vence_at, intentos = 0, enviado_at = now();
  return jsonb_build_object('ok', true, 'espera', pausa, 'telefono', celular, 'codigo', codigo,
    'restaurante', (select e.name from public.companies e where e.id = p_company));
end $$;

-- Gives an account the number that it has proven.
create or replace function public.cliente_verificar_telefono(p_company uuid, p_usuario uuid, p_token text) returns void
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

-- <<<
