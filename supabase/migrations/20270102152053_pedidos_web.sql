-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether one more address may be given to somebody of the team today. Each may be an account with a password to work out, and
-- tells whether it had one: anybody opens a restaurant to ask.
create or replace function privado.contar_direccion_de_equipo(empresa uuid) returns boolean language sql set search_path = ''
as $$
  select privado.contar_intento('altas de ' || empresa, 200, interval '1 day')
    and privado.cabe_de_nueva('altas', empresa, 25, 1000)
$$;

-- Whether the caller may add somebody to a branch. Gives the restaurant.
create or replace function public.equipo_permitir_alta(p_branch uuid) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin();
begin
  perform privado.exigir_vigente(empresa);
  if not (p_branch is null or p_branch = any (privado.sucursales())) then
    raise exception 'Esa sucursal no existe';
  end if;
  if not privado.contar_direccion_de_equipo(empresa) then
    raise exception 'Ya agregaste a muchas personas hoy. Sigue mañana.';
  end if;
  return empresa;
end $$;

-- Whether the caller may change somebody so; null keeps what is there. Gives the restaurant.
create or replace function public.equipo_permitir_cambio(p_user uuid, p_role text, p_email text, p_clave boolean,
  p_visto text default null) returns uuid
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.exigir_admin(p_user);
begin
  if p_user = auth.uid() and p_role <> privado.rol() then
    raise exception 'No puedes cambiar tu propio rol';
  end if;
  -- Both addresses are asked there: whoever finds his session open would else take the account for good.
  if p_user = auth.uid() and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) then
    raise exception 'Tu propio correo y tu contraseña los cambias desde tu cuenta. Recarga la página.';
  end if;
  -- The address and the password open the whole account, with what it ordered elsewhere and where it lives. Once its
  -- person has come in by a mail it is nobody else's.
  if p_user <> auth.uid()
    and (p_clave or lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user))
    and (exists (select from public.customers c where c.user_id = p_user and c.company_id <> empresa)
      or exists (select from public.platform_admins a where a.user_id = p_user)
      or exists (select from auth.users a where a.id = p_user and not a.raw_app_meta_data ? 'clave_ajena'))
  then
    raise exception 'El correo y la contraseña de esta cuenta solo los cambia su dueño, con “¿Olvidaste tu contraseña?”';
  end if;
  if lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)
    and not privado.contar_direccion_de_equipo(empresa)
  then
    raise exception 'Ya cambiaste muchos correos hoy. Sigue mañana.';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  return empresa;
end $$;

-- Takes back a customer's own order that nobody has begun to cook. What was paid by card goes back: the session is told.
create or replace function public.cliente_cancelar(p_company uuid, p_usuario uuid, p_order uuid) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
  pedido public.orders;
  se_marca boolean;
begin
  select * into pedido from public.orders o where o.id = p_order and o.customer_id = cliente.id for no key update;
  if not found then
    raise exception 'Pedido no encontrado';
  end if;
  -- A guest who is still eating could take his dinner back, and whoever signs up with a neighbour's number the neighbour's.
  if pedido.source <> 'web' or not privado.es_de_su_cuenta(pedido, cliente) then
    raise exception 'Este pedido lo tomó la sucursal. Llama para cancelarlo.';
  end if;
  -- A kitchen that works from paper marks nothing, and nobody marks a beer: what is on its way has been cooked all the same, and
  -- what is on paper there for some minutes is on the fire.
  se_marca = exists (select from public.kitchen_completed_batches k
      where k.branch_id = pedido.branch_id and k.completed_at > now() - interval '1 day')
    and exists (select from public.order_items i where i.order_id = pedido.id and privado.se_prepara(i.product_id, i.branch_id));
  if pedido.status not in ('pendiente', 'cancelado') or pedido.status = 'pendiente' and (exists (
    select from public.delivery_assignments a where a.order_id = pedido.id and a.status in ('en_route', 'delivered'))
    or not se_marca and exists (select from privado.en_papel(pedido.id) p (desde) where p.desde < now() - interval '5 minutes'))
  then
    raise exception 'Tu pedido ya se está preparando. Llama a la sucursal.';
  -- He may have eaten it: tills close what was paid before when they find the time, and his money or balance would go back by
  -- itself.
  elsif pedido.status = 'pendiente' and (pedido.paid_online or pedido.club_usado > 0) and not se_marca and not privado.por_confirmar(pedido)
    and coalesce(pedido.promised_at, pedido.created_at + interval '30 minutes') < now()
  then
    raise exception 'Este pedido ya no se cancela aquí. Llama a la sucursal.';
  elsif pedido.status = 'pendiente' then
    perform privado.cancelar(pedido.id, 'Lo canceló el cliente en línea');
  end if;
  return jsonb_build_object('devuelto', privado.devuelto_de(pedido.id), 'sesiones', array(
    select distinct d.sesion_pago from privado.devoluciones d where d.order_id = pedido.id and d.pendiente));
end $$;

-- <<<
