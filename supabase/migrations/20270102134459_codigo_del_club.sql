-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Notes where somebody would have ordered if it were brought there.
create or replace function public.cliente_fuera_de_zona(p_company uuid, p_usuario uuid, p_lat double precision,
  p_lng double precision, p_direccion text, p_total numeric) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if privado.contar_intento('fuera de zona ' || cliente.id, 50, interval '1 day')
    -- Once for the order that he wanted, however often the browser tells of it.
    and not exists (select from public.coverage_misses f where f.customer_id = cliente.id and f.lat = p_lat and f.lng = p_lng
      and f.created_at > now() - interval '1 minute')
  then
    insert into public.coverage_misses (company_id, customer_id, lat, lng, address, total)
    values (p_company, cliente.id, p_lat, p_lng, privado.recortar(p_direccion), greatest(p_total, 0));
  end if;
end $$;

-- For the function that sends it: what to text to whom. Nobody at the till may learn the code from here.
create or replace function public.club_codigo_por_sms(p_customer uuid) returns jsonb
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

-- <<<
