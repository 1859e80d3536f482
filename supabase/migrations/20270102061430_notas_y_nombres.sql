-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether people would take this name for the platform's own: it is in it, or one of the reserved ones is all of it. Owners
-- would trust whoever writes to them under it. Letters of other alphabets that look the same are taken for ours.
create or replace function privado.suena_a_plataforma(nombre text) returns boolean language sql immutable set search_path = ''
as $$
  select replace(privado.en_palabras(translate(normalize(nombre, nfkc), 'ТтΤτАаΑαѴѵΝνгІіΙιıl1|ХхΧχ×', 'ttttaaaavvvvriiiiiiiixxxxx')), ' ', '')
      like '%tavrix%'
    or replace(privado.en_palabras(nombre), ' ', '-') = any (privado.subdominios_reservados())
$$;

-- Keeps a refused operation for the branch's managers, once. One that is refused again has a new reason and goes on being
-- about the same money.
create or replace function public.registrar_conflicto_sync(p_op_id uuid, p_tipo text, p_payload jsonb, p_error text, p_branch uuid)
returns uuid language plpgsql security definer set search_path = ''
as $$
declare
  conflicto uuid;
  largo integer := length(p_payload::text) + least(length(p_error), 2000);
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero');
  -- Managers load all of these at once, and among them what tells of fraud. An order of a hundred lines takes 40 KB, and
  -- 2000 notes are more than a till leaves that was offline all day.
  if largo > 100000
    or not privado.contar_intento('avisos ' || auth.uid(), 2000000, interval '1 day', greatest(largo, 1000))
  then
    raise exception 'Son demasiados avisos para hoy: dile al encargado lo que pasó';
  end if;
  insert into public.conflictos_sync (branch_id, op_id, tipo, payload, error, user_id)
  values (p_branch, p_op_id,
    -- These types mark the backend's own notes: a device's would pass for one, and the next would not be written.
    case when p_tipo in ('precio', 'corte', 'club') or p_tipo like 'pago\_%' then 'otro' else left(p_tipo, 200) end,
    p_payload, left(p_error, 2000), auth.uid())
  -- Managers read the keys of those notes, of which some are about them.
  on conflict (branch_id, op_id) do update set error = excluded.error where conflictos_sync.tipo = excluded.tipo
  returning id into conflicto;
  return conflicto;
end $$;

-- <<<
