-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether this device is to print a part of a round; with p_ya_impresa it tells that it has printed all of it. Null while
-- another one may be printing it: asked again, it gets the part if that one never tells how it went. Refusals other than
-- a moment's trouble would be taken for a no, and the kitchen would never see the ticket. p_avisada: the device has heard
-- that the part may be on paper already. p_renglones: the lines of the part. Older tills say neither.
create or replace function public.reclamar_comanda(p_batch text, p_area uuid, p_branch uuid, p_device text,
  p_ya_impresa boolean default false, p_pagina uuid default null, p_avisada boolean default null,
  p_renglones uuid[] default null) returns boolean language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero');
  if p_ya_impresa then
    insert into privado.comandas_reclamadas (branch_id, batch_id, device_id, ronda_impresa)
    values (p_branch, p_batch, p_device, true)
    on conflict (branch_id, batch_id, area_id) do update set ronda_impresa = true;
    return false;
  end if;
  if exists (select from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.ronda_impresa)
  then
    return false;
  end if;
  -- The dishes of an area that is switched off fall to the general printer, and leave it when that one is switched on. A till
  -- that was away meanwhile would have them cooked again; but what one of their areas has not got on paper, its cooks lack.
  if p_renglones <@ array(select unnest(c.renglones) from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa and (c.area_id is null) <> (p_area is null))
    and not exists (select from privado.comandas_reclamadas c
      where c.branch_id = p_branch and c.batch_id = p_batch and c.impresa is not true and c.renglones && p_renglones)
  then
    return false;
  end if;
  -- A till that says nothing for longer than any printer takes to fail has lost the part. Perhaps it is on paper there: the
  -- next till is told to wait until it says that it has heard so, and marks the ticket as a repetition.
  update privado.comandas_reclamadas c set device_id = p_device, pagina = p_pagina, reclamada_en = now(), quitada = true
  where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
    and c.device_id <> p_device and c.confirmada_en is null and c.reclamada_en < now() - interval '90 seconds';
  if found then
    return null;
  end if;
  -- A page that asks again never heard the answer; another one of the same till, mostly the same page reloaded, waits.
  insert into privado.comandas_reclamadas as c (branch_id, batch_id, area_id, device_id, pagina, renglones)
  values (p_branch, p_batch, p_area, p_device, p_pagina, p_renglones[:1000])
  on conflict (branch_id, batch_id, area_id) do update set reclamada_en = now(), pagina = excluded.pagina, renglones = excluded.renglones
    where c.device_id = excluded.device_id and c.confirmada_en is null and (p_avisada is distinct from false or not c.quitada)
      and (c.pagina = excluded.pagina or c.reclamada_en < now() - interval '45 seconds');
  if found then
    return true;
  end if;
  return (select false from privado.comandas_reclamadas c
    where c.branch_id = p_branch and c.batch_id = p_batch and c.area_id is not distinct from p_area
      and c.confirmada_en is not null);
end $$;

-- <<<
