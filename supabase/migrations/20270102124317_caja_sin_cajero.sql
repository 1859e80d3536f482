-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether somebody can still count the drawer that he opened in a branch: he may have left, or work elsewhere by now.
create or replace function privado.cobra_en(cajero uuid, sucursal uuid) returns boolean language sql stable security definer
set search_path = ''
as $$
  select exists (
    select from public.user_roles r join auth.users u on u.id = r.user_id and (u.banned_until is null or u.banned_until <= now())
    where r.user_id = cajero and r.company_id = privado.empresa_de_sucursal(sucursal)
      and (r.role in ('admin', 'co_admin') or r.role = 'cajero'
        and exists (select from public.user_branches b where b.user_id = cajero and b.branch_id = sucursal)))
$$;

-- The open drawers of a branch that only the administration can close.
create or replace function public.cajas_sin_cajero(p_branch uuid) returns setof uuid language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  return query select s.id from public.cash_register_sessions s
  where s.branch_id = p_branch and s.status = 'open' and not privado.cobra_en(s.user_id, s.branch_id);
end $$;

-- The till adds up, asks the cashier, and only then closes. What came in meanwhile is in the drawer too.
create or replace function privado.cerrar_caja() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  -- Without a count there would be no difference either.
  if (new.actual_cash >= 0) is not true then
    raise exception 'Ingresa el efectivo contado';
  end if;
  new.closed_at = clock_timestamp();
  -- Nobody stays at the till for a long note.
  new.notes = privado.recortar(new.notes);
  if auth.uid() <> new.user_id then
    new.notes = concat_ws(' · ', 'La contó ' || (select p.full_name from public.profiles p where p.user_id = auth.uid()), new.notes);
  end if;
  select a.efectivo, a.tarjeta, a.web, a.otros, new.actual_cash - a.efectivo
  into new.expected_cash, new.card_total, new.web_total, new.other_total, new.discrepancy
  from privado.arqueo(new) a;
  return new;
end $$;

create policy administracion_cierra on public.cash_register_sessions for update to authenticated
  using (branch_id = any ((select privado.sucursales())::uuid[]) and status = 'open'
    and (select privado.tiene_rol('admin', 'co_admin')) and not privado.cobra_en(user_id, branch_id))
  with check (branch_id = any ((select privado.sucursales())::uuid[]) and status = 'closed'
    and (select privado.tiene_rol('admin', 'co_admin')) and not privado.cobra_en(user_id, branch_id));

grant execute on function public.cajas_sin_cajero to authenticated;

-- <<<
