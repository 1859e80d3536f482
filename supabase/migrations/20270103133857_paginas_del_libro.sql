-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- These customers, each with the addresses and with what was paid for in any branch. Pages of earlier versions read the whole
-- book with it, and the first ones with this in their name or number.
create or replace function public.libro_de_clientes(p_clientes uuid[] default null, p_busca text default null)
returns table (id uuid, name text, phone text, email text, notes text, user_id uuid, source text,
  acepta_promos boolean, created_at timestamptz, addresses json, pedidos integer, gastado numeric, ultimo timestamptz)
-- Planned for any list it would look through the whole book for one customer.
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return query
    select k.id, k.name, k.phone, k.email, k.notes, k.user_id, k.source, k.acepta_promos, k.created_at,
      coalesce(d.lista, '[]'), coalesce(c.pedidos, 0), coalesce(c.gastado, 0), c.ultimo
    from public.customers k
    left join lateral (
      select json_agg(json_build_object('id', a.id, 'address', a.address, 'cross_streets', a.cross_streets,
        'notes', a.notes, 'is_default', a.is_default) order by a.is_default desc, a.id) as lista
      from public.customer_addresses a where a.company_id = k.company_id and a.customer_id = k.id
    ) d on true
    left join lateral (
      select count(*)::integer as pedidos, sum(o.total - o.discount_amount) as gastado, max(o.created_at) as ultimo
      from public.orders o where o.customer_id = k.id and o.status = 'pagado'
    ) c on true
    where k.company_id = privado.empresa() and (p_clientes is null or k.id = any (p_clientes))
      and (p_busca is null or strpos(k.phone, p_busca) > 0 or strpos(lower(k.name), lower(p_busca)) > 0)
    order by k.name, k.id limit case when p_busca is not null then 50 end;
end $$;

-- Whether a customer belongs to a tab of the book and to a group by how lately he came; what nobody knows narrows nothing.
-- Written in the form that queries take apart, as the next one is: it is asked some times for each customer.
create or replace function privado.esta_entre(pestana text, grupo text, con_cuenta boolean, pedidos bigint, dias integer)
returns boolean language sql immutable
return case pestana when 'cuenta' then con_cuenta when 'sin_cuenta' then not con_cuenta else true end
  and case grupo when 'nunca' then pedidos = 0 when 'uno' then pedidos = 1
    when 'd15_45' then coalesce(dias between 15 and 45, false) when 'd46_90' then coalesce(dias between 46 and 90, false)
    when 'd90' then coalesce(dias > 90, false) else true end;

-- All customers; with what they have bought if that is wanted, which takes most of the time. `dias` are over since they came last.
-- It has no search_path, with which a page would take half as long again; those who ask have one.
create or replace function privado.todo_el_libro(con_compras boolean)
returns table (id uuid, name text, phone text, con_cuenta boolean, created_at timestamptz, pedidos bigint, gastado numeric,
  dias integer) language sql stable
as $$
  select k.id, k.name, k.phone, k.user_id is not null, k.created_at, c.* from public.customers k
  cross join lateral (
    select count(*), coalesce(sum(o.total) - sum(o.discount_amount), 0), extract(day from now() - max(o.created_at))::integer
    from public.orders o where con_compras and o.customer_id = k.id and o.status = 'pagado') c
  where k.company_id = privado.empresa()
$$;

-- Whom the book shows, in its order: those of a tab and a group with this in their name or number.
create or replace function privado.clientes_en_vista(pestana text, grupo text, busca text, orden text) returns uuid[]
language sql stable set search_path = '' set jit = off
as $$
  select coalesce(array_agg(l.id order by
    case orden when 'recent' then -extract(epoch from l.created_at) when 'oldest' then extract(epoch from l.created_at)
      when 'most-orders' then -l.pedidos when 'least-orders' then l.pedidos when 'most-spent' then -l.gastado end,
    case orden when 'alphabetical' then l.name end collate "es-x-icu",
    case orden when 'alphabetical-desc' then l.name end collate "es-x-icu" desc, l.name, l.id), '{}')
  from privado.todo_el_libro(grupo <> 'todos' or orden in ('most-orders', 'least-orders', 'most-spent')) l
  where privado.esta_entre(pestana, grupo, l.con_cuenta, l.pedidos, l.dias)
    and (strpos(l.phone, busca) > 0 or strpos(lower(l.name), lower(busca)) > 0)
$$;

-- A page of them, and how many there are on all pages. Past the last one it is the last: its only customer may have gone.
create or replace function public.pagina_de_clientes(p_pestana text, p_grupo text, p_busca text, p_orden text, p_pagina integer,
  p_por_pagina integer) returns jsonb language plpgsql stable security definer set search_path = ''
as $$
declare
  ids uuid[];
  antes integer;
  suyos uuid[];
begin
  perform privado.exigir_personal('admin', 'co_admin');
  ids = privado.clientes_en_vista(p_pestana, p_grupo, p_busca, p_orden);
  antes = greatest(least(p_pagina - 1, (cardinality(ids) - 1) / p_por_pagina), 0) * p_por_pagina;
  suyos = ids[antes + 1:antes + p_por_pagina];
  return jsonb_build_object('total', cardinality(ids), 'primero', antes + 1, 'clientes', (
    select coalesce(jsonb_agg(k order by array_position(suyos, k.id)), '[]') from public.libro_de_clientes(suyos) k));
end $$;

-- Where all of them can be written to, and who in the whole book wants no promotions: the same person may stand in it twice.
create or replace function public.contactos_de_clientes(p_pestana text, p_grupo text, p_busca text, p_orden text) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return jsonb_build_object(
    'clientes', (
      select coalesce(jsonb_agg(jsonb_build_object('id', k.id, 'phone', k.phone, 'email', k.email) order by v.lugar), '[]')
      from unnest(privado.clientes_en_vista(p_pestana, p_grupo, p_busca, p_orden)) with ordinality v (id, lugar)
      join public.customers k on k.id = v.id),
    'negados', (
      select coalesce(jsonb_agg(jsonb_build_object('phone', k.phone, 'email', k.email)), '[]')
      from public.customers k where k.company_id = privado.empresa() and not k.acepta_promos));
end $$;

-- How many customers the whole book has in each tab and group, and what those of one tab and group have bought.
create or replace function public.cifras_de_clientes(p_pestana text, p_grupo text) returns jsonb
language plpgsql stable security definer set search_path = '' set jit = off set plan_cache_mode = force_custom_plan
as $$
begin
  perform privado.exigir_personal('admin', 'co_admin');
  return (
    select jsonb_build_object(
      'pestanas', jsonb_build_object('todos', count(*), 'cuenta', count(*) filter (where l.con_cuenta),
        'sin_cuenta', count(*) filter (where not l.con_cuenta)),
      'grupos', jsonb_build_object('todos', count(*),
        'nunca', count(*) filter (where privado.esta_entre('todos', 'nunca', l.con_cuenta, l.pedidos, l.dias)),
        'uno', count(*) filter (where privado.esta_entre('todos', 'uno', l.con_cuenta, l.pedidos, l.dias)),
        'd15_45', count(*) filter (where privado.esta_entre('todos', 'd15_45', l.con_cuenta, l.pedidos, l.dias)),
        'd46_90', count(*) filter (where privado.esta_entre('todos', 'd46_90', l.con_cuenta, l.pedidos, l.dias)),
        'd90', count(*) filter (where privado.esta_entre('todos', 'd90', l.con_cuenta, l.pedidos, l.dias))),
      'clientes', count(*) filter (where e.elegido),
      'pedidos', coalesce(sum(l.pedidos) filter (where e.elegido), 0),
      'gastado', coalesce(sum(l.gastado) filter (where e.elegido), 0))
    from privado.todo_el_libro(true) l
    cross join lateral (
      select privado.esta_entre(p_pestana, p_grupo, l.con_cuenta, l.pedidos, l.dias) as elegido) e);
end $$;

grant execute on function public.pagina_de_clientes to authenticated;

grant execute on function public.contactos_de_clientes to authenticated;

grant execute on function public.cifras_de_clientes to authenticated;

-- <<<
