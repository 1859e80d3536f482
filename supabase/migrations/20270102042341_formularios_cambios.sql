-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A document with what somebody has changed of it, down to its smallest parts, so that others' changes stay. A list is one
-- value.
create or replace function privado.fundir(guardado jsonb, cambios jsonb) returns jsonb language plpgsql immutable
set search_path = ''
as $$
begin
  if jsonb_typeof(guardado) <> 'object' or jsonb_typeof(cambios) <> 'object' or guardado is null then
    return cambios;
  end if;
  return guardado || coalesce((
    select jsonb_object_agg(c.key, privado.fundir(guardado -> c.key, c.value)) from jsonb_each(cambios) c), '{}');
end $$;

-- Changes what it is given of the design, which may be all of it. Readers fill what an older or partial one lacks.
create or replace function public.guardar_diseno_ticket(p_diseno jsonb) returns void language plpgsql security definer
set search_path = ''
as $$
declare
  diseno jsonb;
begin
  perform privado.exigir_personal('admin');
  select privado.fundir(c.branding -> 'ticket', p_diseno) into diseno
  from public.companies c where c.id = privado.empresa() for no key update;
  -- Every visitor of the site and every till loads it with the restaurant's other marks.
  if jsonb_typeof(p_diseno) is distinct from 'object' or length(diseno::text) > 20000 then
    raise exception 'El diseño del ticket no se reconoce';
  end if;
  update public.companies set branding = branding || jsonb_build_object('ticket', diseno)
  where id = privado.empresa();
end $$;

-- What was changed of a promotion, with its places unless nobody has touched them: all of it, or nothing changes. A new one
-- is active at once, and without its places it would be sold as a price for nothing.
create or replace function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb) returns void
language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict do nothing;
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
    perform privado.guardar_ranuras(p_promotion, p_ranuras);
  end if;
end $$;

-- What was changed of a branch's public page; null takes a text away. Whether there is one stands in the row itself.
create or replace function public.cambiar_pagina_de_sucursal(p_branch uuid, p_textos jsonb) returns void language plpgsql
set search_path = ''
as $$
begin
  update public.branches b set pagina = jsonb_strip_nulls(privado.fundir(b.pagina, p_textos))
  where b.id = p_branch and b.pagina is not null;
  if not found then
    raise exception 'Esta sucursal ya no tiene página en el sitio. Ciérrala y ábrela de nuevo.';
  end if;
end $$;

grant execute on function privado.fundir to authenticated;

grant execute on function public.cambiar_pagina_de_sucursal to authenticated;

-- <<<
