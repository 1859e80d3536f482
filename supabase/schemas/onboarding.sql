-- The first steps of a new restaurant: which of them its administrator has done, and whether they are over.

-- A step's time is that of its last recording. Over is over: a later call leaves the first time.
create function public.onboarding_guardar(p_paso text, p_hecho boolean default true, p_completar boolean default false)
returns void language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin');
  if p_paso is null or p_paso <> all (array['negocio', 'sucursal', 'menu', 'equipo', 'listo']) then
    raise exception 'Ese paso no existe';
  end if;
  update public.companies set
    onboarding = onboarding || case when p_hecho then
      jsonb_build_object('paso', p_paso, 'hechos',
        coalesce(onboarding -> 'hechos', '{}') || jsonb_build_object(p_paso, now()))
      else '{}' end,
    onboarding_completed_at = case when p_completar then coalesce(onboarding_completed_at, now())
      else onboarding_completed_at end
  where id = privado.empresa();
end $$;
grant execute on function public.onboarding_guardar to authenticated;
