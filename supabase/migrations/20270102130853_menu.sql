-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Changes where dishes are made, by what a press takes away and adds: others set up their own branch's areas meanwhile, and an
-- area's dish that reaches no screen is never cooked. What is added takes the place of what goes. `p_no_va` marks dishes that
-- nobody makes; null leaves the mark. Gives what is stored now.
create or replace function public.cambiar_areas_de_platillos(p_platillos uuid[], p_quitar uuid[], p_poner uuid[],
  p_no_va boolean default null) returns setof public.products
language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = any (p_platillos) order by p.id for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  return query
  update public.products p set (work_area_id, areas_extra, no_va_a_cocina) = (
    select n.areas[1], coalesce(n.areas[2:], '{}'), coalesce(p_no_va, p.no_va_a_cocina)
    from (
      select array_agg(u.id order by u.lugar) from (
        select w.id, min(l.lugar) as lugar
        from unnest(array[p.work_area_id] || case when p_quitar <> '{}' then p_poner end || p.areas_extra || p_poner)
          with ordinality l (id, lugar) join public.work_areas w on w.id = l.id
        where w.id <> all (p_quitar) group by w.id) u) n (areas))
  where p.id = any (p_platillos)
  returning p.*;
end $$;

grant execute on function public.cambiar_areas_de_platillos to authenticated;

-- <<<
