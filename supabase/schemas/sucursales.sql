-- The restaurant's branches. They are added and changed in their table; here stands what rights on columns cannot say.

-- The serial numbers of the card terminals, by which charges find their branch.
create function public.sucursales_terminales_mp() returns table (id uuid, mp_terminales text[])
language sql stable security definer set search_path = ''
as $$
  select b.id, b.mp_terminales from public.branches b
  where b.id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin')
$$;
grant execute on function public.sucursales_terminales_mp to authenticated;

-- Each branch brings settings, an account and a kitchen with it, and one request may hold thousands.
create function privado.limitar_sucursales() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if 300 <= (select count(*) from public.branches b where b.company_id = new.company_id) then
    raise exception 'Ya tienes 300 sucursales. Elimina las que no uses.';
  end if;
  return new;
end $$;
create trigger limitar_sucursales before insert on public.branches
  for each row when (current_user = 'authenticated') execute function privado.limitar_sucursales();

-- What was changed of a branch's public page; null takes a text away. Whether there is one stands in the row itself.
create function public.cambiar_pagina_de_sucursal(p_branch uuid, p_textos jsonb) returns void language plpgsql
set search_path = ''
as $$
begin
  update public.branches b set pagina = jsonb_strip_nulls(privado.fundir(b.pagina, p_textos))
  where b.id = p_branch and b.pagina is not null;
  if not found then
    raise exception 'Esta sucursal ya no tiene página en el sitio. Ciérrala y ábrela de nuevo.';
  end if;
end $$;
grant execute on function public.cambiar_pagina_de_sucursal to authenticated;

-- Takes away a branch in which nothing has happened, with its settings. What counts as history refers to its branch
-- without going along with it; these tables do go along, and are asked for here.
create function public.eliminar_sucursal(p_branch uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  if not (privado.tiene_rol('admin', 'co_admin') and p_branch = any (privado.sucursales())) then
    raise exception 'No tienes permiso para eliminar esta sucursal';
  end if;
  -- Waits for whoever is writing the first order there, and keeps others from it.
  perform from public.branches b where b.id = p_branch for update;
  if exists (select from public.checklist_task_completions c where c.branch_id = p_branch)
    or exists (select from public.repair_tickets t where t.branch_id = p_branch)
    or exists (select from public.conflictos_sync c where c.branch_id = p_branch)
  then
    raise foreign_key_violation;
  end if;
  -- An alert that was set for an ingredient that the branch never had.
  delete from public.branch_stock s where s.branch_id = p_branch and s.current_stock = 0;
  delete from public.branches b where b.id = p_branch;
exception when foreign_key_violation then
  raise exception 'Esta sucursal tiene historial (pedidos, cortes, gastos, nómina, inventario o asistencia). Desactívala en su lugar.';
end $$;
grant execute on function public.eliminar_sucursal to authenticated;
