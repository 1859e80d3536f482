-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Gives everybody what his repeating checklists ask of him today, in one restaurant or in all. A pattern's due date is
-- the next day to give; days on which nothing ran are not made up for, since nobody opens yesterday's kitchen. A pattern
-- ends when it is completed, and rests as long as its template is switched off, or its person shut out, not of the branch or in
-- a post without a screen for it.
create or replace function privado.repartir_checklists(empresa uuid default null) returns void language sql set search_path = ''
as $$
  with tocan as (
    select a.id, d.hoy
    from public.checklist_assignments a
    join public.checklist_templates t on t.id = a.template_id and t.is_active
    join public.branches b on b.id = a.branch_id and b.is_active
    join public.profiles p on p.user_id = a.assigned_to and p.company_id = b.company_id
    join auth.users u on u.id = p.user_id and (u.banned_until is null or u.banned_until <= now())
    join public.user_roles r on r.user_id = p.user_id and r.company_id = b.company_id
      and (r.role in ('admin', 'co_admin') or r.role not in ('call_center', 'inversionista')
        and exists (select from public.user_branches s where s.user_id = p.user_id and s.branch_id = b.id))
    cross join lateral (select privado.jornada(b.id) as hoy) d
    where a.recurring_days is not null and a.status not in ('completed', 'cancelled') and a.due_date <= d.hoy
      and (empresa is null or b.company_id = empresa)
    order by a.id
    for no key update of a
  ), dadas as (
    insert into public.checklist_assignments
      (branch_id, template_id, assigned_to, assigned_by, due_date, due_time, pattern_id)
    select a.branch_id, a.template_id, a.assigned_to, a.assigned_by, tocan.hoy, a.due_time, a.id
    from tocan join public.checklist_assignments a using (id)
    where to_char(tocan.hoy, 'FMday') = any (a.recurring_days)
    -- Somebody else may be at it, such as the administrator who has just added the pattern.
    on conflict (pattern_id, due_date) do nothing
  )
  update public.checklist_assignments a
  set due_date = (select min(tocan.hoy + n) from generate_series(1, 7) n
    where to_char(tocan.hoy + n, 'FMday') = any (a.recurring_days))
  from tocan where a.id = tocan.id
$$;

-- What somebody would leave behind who gives up these branches, and whose role is this one from now on (null: he leaves):
-- what nobody else can finish, what goes on costing, and what opens doors to whoever knows it. Null when there is nothing.
create or replace function privado.lo_que_deja(persona uuid, papel text, deja uuid[] default '{}') returns jsonb
language sql stable security definer set search_path = ''
as $$
  with antes as (
    select p.company_id, r.role from public.profiles p join public.user_roles r using (user_id, company_id) where p.user_id = persona
  ), casas as (
    select b.id, b.name, b.is_active, s.estaba, coalesce(papel in ('admin', 'co_admin')
      or papel is not null and s.ligado and b.id <> all (deja), false) as sigue
    from antes a join public.branches b using (company_id)
    cross join lateral (select l.ligado, l.ligado or a.role in ('admin', 'co_admin') as estaba
      from (select exists (select from public.user_branches u where u.user_id = persona and u.branch_id = b.id) as ligado) l) s
  ), cosas as (
    select 1 as orden, 'caja' as que, 'Su caja sigue abierta en ' || string_agg(distinct b.name, ', ') as dice
    from casas b join public.cash_register_sessions c on c.branch_id = b.id and c.user_id = persona and c.status = 'open'
    where not (b.sigue and papel in ('admin', 'co_admin', 'cajero'))
    union all
    select 2, 'entrega', 'Entregas que tiene sin terminar: ' || nullif(count(*), 0)
    from casas b join public.delivery_assignments e on e.branch_id = b.id and e.driver_id = persona and e.status in ('assigned', 'en_route')
      and privado.sigue_en_camino(e)
    where not (b.sigue and papel = 'repartidor')
    union all
    select 3, 'nomina', 'Su nómina sigue corriendo en ' || string_agg(distinct b.name, ', ')
    from casas b join public.payroll n on n.branch_id = b.id and n.user_id = persona and n.is_active
    where b.is_active and (papel is null or b.id = any (deja))
    union all
    select 4, 'checklist', 'Nadie más tiene estos checklists: ' || string_agg(distinct t.name, ', ')
    from casas b join public.checklist_assignments c on c.branch_id = b.id and c.assigned_to = persona
      and c.recurring_days is not null and c.status not in ('completed', 'cancelled')
    join public.checklist_templates t on t.id = c.template_id
    -- In some posts nobody has a screen for them.
    where b.is_active and (not b.sigue or papel in ('call_center', 'inversionista'))
    union all
    select 5, 'pin', 'Conoce el PIN de cancelación de ' || string_agg(b.name, ', ' order by b.name)
    from antes a join casas b on b.is_active and b.estaba and a.role in ('admin', 'co_admin', 'encargado')
    join privado.pines_cancelacion p on p.branch_id = b.id
    where not (b.sigue and papel in ('admin', 'co_admin', 'encargado'))
    union all
    select 6, i.provider, case i.provider when 'api_key' then 'Puede tener la llave para otros sistemas, que lee todas las ventas'
      else 'Puede conocer el código de la cocina, que muestra los pedidos con nombres y direcciones' end
    from antes a join public.company_integrations i on i.company_id = a.company_id and i.enabled
    where i.provider = 'kitchen' and papel is null
      or i.provider = 'api_key' and a.role in ('admin', 'co_admin') and (papel in ('admin', 'co_admin')) is not true
  )
  select jsonb_agg(jsonb_build_object('que', que, 'dice', dice) order by orden, que) from cosas where dice is not null
$$;

-- <<<
