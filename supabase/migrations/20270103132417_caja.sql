-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Opens a cashier's session; a device may have been selling in it without network. Where there is one open already, the
-- refusal names it, and the device goes on under that one.
create or replace function public.abrir_caja(p_session_id uuid, p_branch uuid, p_fondo numeric, p_opened_at timestamptz)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  abierta uuid;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  for intento in 1..3 loop
    insert into public.cash_register_sessions (id, user_id, branch_id, opened_at, opening_balance)
    values (p_session_id, auth.uid(), p_branch, greatest(privado.hora_de_captura(p_opened_at),
      -- Not before his last one was counted, or until yesterday another one's, where he has none: today's cash would be a card's of a
      -- day whose slips were compared long ago.
      (select s.closed_at from public.cash_register_sessions s
        where s.branch_id = p_branch and s.closed_at > now() - interval '30 days'
          and (s.user_id = auth.uid() or s.closed_at < now() - interval '1 day')
        order by s.user_id = auth.uid() desc, s.closed_at desc limit 1)), p_fondo)
    on conflict do nothing;
    if found or exists (select from public.cash_register_sessions s
      where s.id = p_session_id and s.user_id = auth.uid() and s.branch_id = p_branch)
    then
      return p_session_id;
    end if;
    select s.id into abierta from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.branch_id = p_branch and s.status = 'open';
    if found then
      raise exception 'Ya tenías una caja abierta en esta sucursal' using hint = 'caja_abierta', detail = abierta;
    end if;
    -- The session that was in the way has just been closed, so the next try succeeds.
  end loop;
  raise exception 'No se pudo abrir la caja';
end $$;

-- <<<
