-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- One number may stand in the book several times: the member among them has the balance. Anybody may type any number when
-- signing up on the site, so an account has it once it is proven: a neighbour would see what is bought, and collect what it
-- earns. With the proof it gets all that was bought meanwhile. One that is shut (`privado.sin_cuenta`) is no exception: the
-- restaurant that shut it, which anybody can open, lets it in again.
create or replace function privado.cliente_de_telefono(empresa uuid, telefono text) returns uuid language sql stable
set search_path = ''
as $$
  select k.id from public.customers k left join public.club_miembros m on m.customer_id = k.id
  where k.company_id = empresa and privado.numero_buscado(k.phone) = telefono and telefono <> ''
    and (k.user_id is null or k.telefono_verificado)
  order by m.customer_id is null, k.user_id is null, k.created_at, k.id limit 1
$$;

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
  -- Null keeps the address, and "null and not …" would count it all the same: every edit of a name or a role.
  if (lower(btrim(p_email)) <> (select lower(a.email) from auth.users a where a.id = p_user)) is true
    and not privado.contar_direccion_de_equipo(empresa)
  then
    raise exception 'Ya cambiaste muchos correos hoy. Sigue mañana.';
  end if;
  if p_role <> (select r.role from public.user_roles r where r.user_id = p_user and r.company_id = empresa) then
    perform privado.exigir_que_lo_vea(p_user, p_role, '{}', p_visto);
  end if;
  return empresa;
end $$;

-- Takes back how a line was resolved and asks about it again. All later purchases of the same would go the same wrong way, and
-- only without their expenses would that be forgotten.
create or replace function public.reabrir_partida_gasto(p_item uuid) returns void language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
begin
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  perform privado.devolver_partidas(gasto, array[p_item], 'Compra corregida: ');
  update public.expense_items i
  set status = 'pendiente', ingredient_id = null, stock_quantity = null, aplicado_at = null, aplicado_por = null,
    suggestion = coalesce(i.suggestion, '{}') || jsonb_strip_nulls(jsonb_build_object('cantidad_inventario', i.stock_quantity,
      'ingrediente', (select g.name from public.ingredients g where g.id = i.ingredient_id)))
  where i.id = p_item and i.status <> 'pendiente';
end $$;

-- Before somebody writes a cost down by hand: it is carried on to what is made of it, and a sale that has taken some of that
-- and waits for this ingredient would fail. Nobody knows yet which one it is.
create or replace function privado.apartar_costos() returns void language sql security definer set search_path = ''
as $$
  -- Whoever may write none down would hold up the sales all the same.
  select from public.ingredients g where g.company_id = privado.empresa() and (select privado.tiene_rol('admin', 'co_admin'))
  order by g.id for no key update
$$;

-- <<<
