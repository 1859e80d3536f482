-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.guardar_comandera;

drop function public.guardar_impresora_area;

drop function public.guardar_promocion;

-- A printer as the client's forms have read it: without a kind there is only the paper.
create or replace function privado.impresora(tipo text, host text, puerto integer, nombre text, ancho integer) returns jsonb
language sql immutable set search_path = ''
as $$
  select jsonb_strip_nulls(jsonb_build_object('tipo', tipo, 'host', case tipo when 'red' then host end,
    'puerto', case tipo when 'red' then coalesce(puerto, 9100) end, 'nombre', case tipo when 'local' then nombre end,
    'anchoMm', case ancho when 58 then 58 else 80 end))
$$;

-- What is null of the first two stays as it is: without the paper's width the whole printer. `p_leida` is the printer that a
-- form has read, here and below.
create or replace function public.guardar_comandera(p_branch uuid, p_usa boolean, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_ancho_mm is null then
    update privado.business_settings s set usa_comandera = coalesce(p_usa, s.usa_comandera) where s.branch_id = p_branch;
    return;
  end if;
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  perform from privado.business_settings s where s.branch_id = p_branch for no key update;
  perform privado.exigir_lo_leido(p_leida, privado.impresora(s.comandera_tipo, s.comandera_host, s.comandera_puerto,
    s.comandera_nombre, s.comandera_ancho_mm), privado.impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm))
  from privado.business_settings s where s.branch_id = p_branch;
  insert into privado.business_settings as s (branch_id, usa_comandera, comandera_ancho_mm, comandera_tipo,
    comandera_host, comandera_puerto, comandera_nombre)
  values (p_branch, p_usa, p_ancho_mm, p_tipo, p_host, p_puerto, p_nombre)
  on conflict (branch_id) do update set usa_comandera = coalesce(p_usa, s.usa_comandera),
    comandera_ancho_mm = excluded.comandera_ancho_mm, comandera_tipo = excluded.comandera_tipo,
    comandera_host = excluded.comandera_host, comandera_puerto = excluded.comandera_puerto,
    comandera_nombre = excluded.comandera_nombre;
end $$;

-- Without a kind the area has no printer of its own.
create or replace function public.guardar_impresora_area(p_area uuid, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null, p_leida jsonb default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir((select a.branch_id from public.work_areas a where a.id = p_area), 'admin', 'co_admin');
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  perform from public.work_areas a where a.id = p_area for no key update;
  perform privado.exigir_lo_leido(p_leida, privado.impresora(a.impresora_tipo, a.impresora_host, a.impresora_puerto,
    a.impresora_nombre, a.impresora_ancho_mm), privado.impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm))
  from public.work_areas a where a.id = p_area;
  update public.work_areas set impresora_tipo = p_tipo, impresora_host = p_host, impresora_puerto = p_puerto,
    impresora_nombre = p_nombre, impresora_ancho_mm = p_ancho_mm
  where id = p_area;
end $$;

-- Puts a category right before another one, or behind it. Said so, it leaves the order that somebody else makes meanwhile, and
-- twice is once.
create or replace function public.mover_categoria(p_categoria uuid, p_vecina uuid, p_antes boolean) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform from public.categories c where c.company_id = empresa order by c.id for no key update;
  -- Whoever may not move it finds nothing to lock.
  perform from public.categories c where c.id = p_categoria and c.company_id = empresa for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  with puestas as (
    select c.id, row_number() over (order by c.display_order, c.id) as lugar
    from public.categories c where c.company_id = empresa
  )
  update public.categories c set display_order = n.lugar
  from (
    select p.id, row_number() over (order by case when p.id = p_categoria and v.id <> p.id
      then v.lugar + case when p_antes then -0.5 else 0.5 end else p.lugar end) - 1 as lugar
    from puestas p left join puestas v on v.id = p_vecina) n
  where c.id = n.id and c.display_order <> n.lugar;
end $$;

-- What was changed of a promotion, with its places unless nobody has touched them: all of it, or nothing changes. A new one
-- is active at once, and without its places it would be sold as a price for nothing. Its days are a list like those above:
-- `p_dias_leidos`.
create or replace function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb,
  p_leidas jsonb default null, p_dias_leidos text[] default null) returns void language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict do nothing;
  end if;
  if p_datos ? 'valid_days' then
    perform from public.promotions p where p.id = p_promotion for no key update;
    perform privado.exigir_lo_leido(to_jsonb(p_dias_leidos), to_jsonb(p.valid_days), p_datos -> 'valid_days')
    from public.promotions p where p.id = p_promotion;
  end if;
  update public.promotions p set (name, description, promotion_type, price, is_active, valid_dine_in, valid_pickup,
      valid_delivery, valid_days, valid_from_time, valid_until_time) =
    (select d.name, d.description, d.promotion_type, d.price, d.is_active, d.valid_dine_in, d.valid_pickup,
      d.valid_delivery, d.valid_days, d.valid_from_time, d.valid_until_time
    from jsonb_populate_record(p, p_datos) d)
  where p.id = p_promotion;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  if p_ranuras <> 'null' then
    perform privado.guardar_ranuras(p_promotion, p_ranuras, p_leidas);
  end if;
  if not (select privado.lleva_platillos(p.id, p.promotion_type) from public.promotions p where p.id = p_promotion) then
    raise exception 'Una promoción incluye productos: dos o más si el más barato es gratis';
  end if;
end $$;

grant execute on function public.guardar_comandera to authenticated;

grant execute on function public.guardar_impresora_area to authenticated;

grant execute on function public.guardar_promocion to authenticated;

grant execute on function public.mover_categoria to authenticated;

-- <<<
