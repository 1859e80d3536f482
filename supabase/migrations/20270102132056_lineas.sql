-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Allows an amount of balance to be used in one charge, with the code that the member has told the cashier.
create or replace function public.club_autorizar(p_customer uuid, p_monto numeric, p_codigo text) returns jsonb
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

create or replace function public.traspaso_cancelar(p_traspaso uuid, p_motivo text) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  envio public.traspasos;
  renglon record;
begin
  perform privado.exigir_bodega((select t.bodega_id from public.traspasos t where t.id = p_traspaso));
  select * into envio from public.traspasos t where t.id = p_traspaso for no key update;
  if envio.estado = 'recibido' then
    raise exception 'La sucursal ya recibió este envío';
  elsif envio.estado = 'cancelado' then
    -- Browsers send the same again by themselves when the answer gets lost.
    return;
  end if;
  update public.traspasos set estado = 'cancelado' where id = p_traspaso;
  for renglon in
    select i.ingredient_id as insumo, i.cantidad_enviada as cantidad, i.costo_unitario as costo
    from public.traspaso_items i where i.traspaso_id = p_traspaso order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(envio.bodega_id, renglon.insumo, renglon.cantidad, 'cancelacion',
      concat_ws(': ', 'Envío #' || envio.folio, nullif(btrim(p_motivo), '')), renglon.costo);
  end loop;
end $$;

-- `p_visto` is the document into which the caller has put his texts. One that has changed since is not written over, not
-- even by a save that a bad line brings late.
create or replace function public.update_company_content(p_content json, p_visto json default null) returns json
language plpgsql security definer set search_path = ''
as $$
declare
  guardado json;
begin
  if not privado.tiene_rol('admin', 'co_admin') then
    raise exception 'Solo la administración del restaurante puede cambiar los textos del sitio.';
  end if;
  if json_typeof(p_content) is distinct from 'object' then
    raise exception 'Los textos del sitio no se pudieron leer.';
  end if;
  perform from public.companies c where c.id = privado.empresa() for no key update;
  select c.content into guardado from public.company_content c where c.company_id = privado.empresa();
  if coalesce(guardado, '{}')::jsonb - 'sitio' <> p_visto::jsonb - 'sitio'
    -- Where they are the same, it was nobody else: the browser has sent them again, since the answer got lost.
    and guardado::jsonb - 'sitio' <> p_content::jsonb - 'sitio'
  then
    raise exception 'Alguien más acaba de guardar textos del sitio. Guarda otra vez para juntarlos con los tuyos.';
  end if;
  insert into public.company_content as c (company_id, content)
  values (privado.empresa(), privado.contenido_con_sitio(p_content, null))
  on conflict (company_id) do update
    set content = privado.contenido_con_sitio(p_content, c.content -> 'sitio')
  returning content into guardado;
  return guardado;
end $$;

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
  if extensions.crypt(p_codigo, guardada.codigo) is distinct from guardada.codigo then
    return jsonb_build_object('ok', false, 'error', 'Código incorrecto');
  end if;
  -- The code stays good for its ten minutes and five tries: where the answer gets lost, the browser sends it again by itself.
  -- The account may be opened weeks after it was made, and shows its proof then.
  delete from privado.telefonos_probados t where t.created_at < now() - interval '60 days';
  insert into privado.telefonos_probados (token, company_id, telefono) values (md5(prueba), p_company, guardada.telefono);
  return jsonb_build_object('ok', true, 'token', prueba);
end $$;

-- <<<
