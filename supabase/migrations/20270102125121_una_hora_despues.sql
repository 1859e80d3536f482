-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The day that a branch serves: what belongs to the evening belongs to the day on which the evening began. The house may
-- serve on when it takes no more orders from outside: as long as a drawer of that day is open, and an hour longer, in which
-- slips are put right that the count has shown, and the kitchen is cleaned. Until six, because somebody forgets to close it,
-- and the next morning is another day. The client knows the same rule as `jornada`.
create or replace function privado.jornada(sucursal uuid, momento timestamptz default now()) returns date language sql stable
set search_path = ''
as $$
  select l.ahora::date - (privado.sigue_anoche(sucursal, momento) or l.ahora::time < '06:00' and exists (
    select from public.cash_register_sessions s where s.branch_id = sucursal
      and s.opened_at >= (l.ahora::date - 1)::timestamp at time zone z.zona
      and s.opened_at < l.ahora::date::timestamp at time zone z.zona
      and (s.status = 'open' or s.closed_at > momento - interval '1 hour')))::integer
  from public.branches b cross join lateral (select privado.zona(b.company_id, b.id) as zona) z
  cross join lateral (select momento at time zone z.zona as ahora) l
  where b.id = sucursal
$$;

-- What the client needs to tell that day by itself, also once its network is gone.
create or replace function public.servicio_de_sucursal(p_branch uuid) returns jsonb language sql stable security definer
set search_path = ''
as $$
  select jsonb_build_object('abre', to_char(a.web_open_time, 'HH24:MI'), 'cierra', to_char(a.web_close_time, 'HH24:MI'),
    'cajas', array(select s.opened_at from public.cash_register_sessions s
      where s.branch_id = p_branch and (s.status = 'open' or s.closed_at > now() - interval '1 hour')
        and s.opened_at > now() - interval '2 days' order by 1))
  from privado.business_settings a where a.branch_id = p_branch and p_branch = any (privado.sucursales())
$$;

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it,
-- the dearest first. A dish that fits several of its slots takes the one that takes least.
create or replace function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as (
    select o.* from (select now() at time zone privado.zona(empresa, sucursal) as momento,
      privado.sigue_anoche(sucursal, now())::integer as noche offset 0) a
    -- By the hours alone, as the site promises them: it knows of no drawer.
    join public.promotions o on privado.se_ofrece(o, canal, a.momento, a.momento::date - a.noche)
    where o.company_id = empresa
    -- Each promotion is tried with every piece, and visitors of all restaurants wait for one another here.
    order by o.created_at desc, o.id limit 100
  ), huecos as (
    select s.promotion_id, s.must_be_participant, case when not s.must_be_participant then s.category_id end as categoria,
      sum(s.quantity) as cuantos
    from public.promotion_items s where s.promotion_id in (select id from ofertas) group by 1, 2, 3
  ), encajes as materialized (
    select o.id, h.must_be_participant, h.categoria, h.cuantos::integer, l.precio, l.cantidad
    from unnest(lineas) l
    join public.products p on p.id = l.product_id
    cross join ofertas o
    cross join lateral (
      select h.* from huecos h
      where h.promotion_id = o.id and case
        when h.must_be_participant then exists (select from public.product_promotions x
          where x.promotion_id = o.id and x.product_id = p.id)
        else coalesce(h.categoria = p.category_id, true) end
      order by h.must_be_participant desc, h.categoria limit 1
    ) h
  ), puestos as (
    select e.id, e.precio, (row_number() over (partition by e.id, e.must_be_participant, e.categoria
      order by e.precio desc) - 1)::integer / e.cuantos as vez
    from encajes e cross join generate_series(1, e.cantidad)
  ), llenas as (
    select o.id, o.name, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    group by o.id, o.name, o.promotion_type, o.price, v.vez
    having count(*) = (select sum(h.cuantos) from huecos h where h.promotion_id = o.id)
  )
  select name, sum(ahorro) from llenas group by id, name having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

-- <<<
