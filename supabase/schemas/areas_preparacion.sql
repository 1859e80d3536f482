-- The preparation areas of a branch with their printers, and what its kitchen screens go by.

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- Whether a PIN opens the branch's whole kitchen already, as its general or as the expeditor's one. PINs are compared
-- without the blanks around them. Whoever gives out a PIN asks here first, which lets one at a time do so in a branch.
create function privado.pin_abre_cocina(sucursal uuid, pin text, menos text default null) returns boolean
language plpgsql set search_path = ''
as $$
begin
  perform from public.kitchen_settings k where k.branch_id = sucursal for no key update;
  return exists (select from privado.pines_cocina p where p.branch_id = sucursal
    and ((menos is distinct from 'general' and extensions.crypt(btrim(pin), p.general) = p.general)
      or (menos is distinct from 'expedidor' and extensions.crypt(btrim(pin), p.expedidor) = p.expedidor)));
end $$;

-- The unique key alone would refuse with words that nobody in a restaurant understands.
create function privado.exigir_pin_libre() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if new.pin_code !~ '^\s*\d{4,10}\s*$' then
    raise exception 'El PIN lleva de 4 a 10 números: con otro nadie entra en la pantalla de cocina';
  end if;
  if privado.pin_abre_cocina(new.branch_id, new.pin_code) then
    raise exception 'Este PIN ya abre toda la cocina: elige otro';
  end if;
  if exists (select from public.work_areas a
    where a.branch_id = new.branch_id and a.pin_code = new.pin_code and a.id <> new.id) then
    raise exception 'Este PIN ya está en uso por otra área';
  end if;
  return new;
end $$;
-- Only for the administration: the trigger runs before the policies refuse a stranger, who would learn every PIN from
-- its answers.
create trigger exigir_pin_libre before insert or update of pin_code on public.work_areas
  for each row when (new.branch_id = any (privado.sucursales()) and privado.tiene_rol('admin', 'co_admin'))
  execute function privado.exigir_pin_libre();

create trigger tocar_updated_at before update on public.kitchen_settings
  for each row execute function privado.tocar_updated_at();

-- The kitchen's settings screen changes this row and never creates it.
create function privado.crear_ajustes_de_cocina() returns trigger language plpgsql security definer
set search_path = ''
as $$
begin
  insert into public.kitchen_settings (branch_id) values (new.id);
  return new;
end $$;
create trigger crear_ajustes_de_cocina after insert on public.branches
  for each row execute function privado.crear_ajustes_de_cocina();

-- ---------------------------------------------------------------------------------------------------------
-- Rights

-- PINs go in but come out only through a function for the administration.
grant select (id, branch_id, name, is_active, impresora_tipo, impresora_host, impresora_puerto, impresora_nombre,
  impresora_ancho_mm, created_at) on public.work_areas to authenticated;
grant insert (id, branch_id, name, pin_code, is_active), update (name, pin_code, is_active), delete
  on public.work_areas to authenticated;
create policy personal_lee on public.work_areas for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));
create policy administracion_crea on public.work_areas for insert to authenticated
  with check (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_cambia on public.work_areas for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));
create policy administracion_borra on public.work_areas for delete to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));

grant select, update (minutos_amarillo, minutos_rojo, updated_at) on public.kitchen_settings to authenticated;
create policy personal_lee on public.kitchen_settings for select to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]));
create policy administracion_cambia on public.kitchen_settings for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[])
    and (select privado.tiene_rol('admin', 'co_admin')));
