-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- A list with one of its things right before another one, or behind it. Said so, it leaves the order that somebody else makes
-- meanwhile, and twice is once. Beside what is gone it stays where it is.
create or replace function privado.mover_en_lista(lista uuid[], cosa uuid, vecina uuid, antes boolean) returns uuid[]
language sql immutable set search_path = ''
as $$
  select coalesce(resto[:lugar] || cosa || resto[lugar + 1:], lista)
  from (select array_remove(lista, cosa) as resto) r,
    lateral (select array_position(resto, vecina) - case when antes then 1 else 0 end as lugar) l
$$;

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
  update public.categories c set display_order = n.lugar - 1
  from unnest(privado.mover_en_lista(
    (select array_agg(p.id order by p.display_order, p.id) from public.categories p where p.company_id = empresa),
    p_categoria, p_vecina, p_antes)) with ordinality n (id, lugar)
  where c.id = n.id and c.display_order <> n.lugar - 1;
end $$;

-- The same for the images above the site's menu.
create or replace function public.mover_banner(p_banner uuid, p_vecino uuid, p_antes boolean) returns void
language plpgsql set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
begin
  perform from public.menu_banners b where b.company_id = empresa order by b.id for no key update;
  perform from public.menu_banners b where b.id = p_banner and b.company_id = empresa for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  update public.menu_banners b set sort_order = n.lugar
  from unnest(privado.mover_en_lista(
    (select array_agg(p.id order by p.sort_order, p.id) from public.menu_banners p where p.company_id = empresa),
    p_banner, p_vecino, p_antes)) with ordinality n (id, lugar)
  where b.id = n.id and b.sort_order <> n.lugar;
end $$;

grant execute on function privado.mover_en_lista to authenticated;

grant execute on function public.mover_banner to authenticated;

-- <<<
