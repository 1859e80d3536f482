-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The promotion that takes most off. Whoever orders from outside picks none: it applies as often as the dishes fill it, the
-- dearest first. Dishes left over from narrower places fill wider ones, as a cashier would have it.
create or replace function privado.mejor_promocion(empresa uuid, sucursal uuid, canal text, lineas privado.linea[],
  out nombre text, out descuento numeric) language sql stable set search_path = ''
as $$
  with ofertas as materialized (
    select o.* from (select now() at time zone privado.zona(empresa, sucursal) as momento,
      privado.sigue_anoche(sucursal, now())::integer as noche offset 0) a
    -- By the hours alone, as the site promises them: it knows of no drawer.
    join public.promotions o on privado.se_ofrece(o, canal, a.momento, a.momento::date - a.noche)
    where o.company_id = empresa and privado.lleva_platillos(o.id, o.promotion_type)
    -- Each promotion is tried with every piece, and visitors of all restaurants wait for one another here.
    order by o.created_at desc, o.id limit 100
  ), huecos as (
    select s.promotion_id as id, sum(s.quantity) as todos,
      sum(s.quantity) filter (where s.must_be_participant) as de_participantes,
      sum(s.quantity) filter (where not s.must_be_participant and s.category_id is null) as de_cualquiera
    from public.promotion_items s where s.promotion_id in (select id from ofertas) group by 1
  ), encajes as materialized (
    select h.*, l.precio, l.cantidad, c.categoria, c.de_categoria, q.participa
    from unnest(lineas) l
    join public.products p on p.id = l.product_id
    cross join huecos h
    left join lateral (
      select s.category_id as categoria, sum(s.quantity) as de_categoria from public.promotion_items s
      where s.promotion_id = h.id and not s.must_be_participant and s.category_id = p.category_id group by 1
    ) c on true
    cross join lateral (select h.de_participantes is not null and exists (select from public.product_promotions x
      where x.promotion_id = h.id and x.product_id = p.id)) q (participa)
    where q.participa or c.categoria is not null or h.de_cualquiera is not null
  ), intentos as (
    -- Two dear dishes together may save more than each with a cheap one. Of large orders fewer numbers are tried.
    select row_number() over () as intento, id, veces, alternan from (
      select id, de_participantes < todos or de_cualquiera < todos as mixta, sum(cantidad) / todos as tope, sum(cantidad) as piezas
      from encajes group by id, todos, de_participantes, de_cualquiera) e
    cross join generate_series(tope, 1, -greatest(1, tope * piezas / 300)) veces
    join (values (false), (true)) a (alternan) on mixta or not alternan
  ), piezas as (
    -- Where a category's places need dishes that take part, too, its dearest are kept for them. Or every other one is left over,
    -- so that those of one price come together.
    select e.*, intento, veces, alternan, participa and case
      when alternan then (row_number() over (partition by intento, participa order by precio desc) - 1) % todos < de_participantes
      else categoria is null or row_number() over (partition by intento, categoria, participa order by precio desc)
        > veces * de_categoria - count(*) filter (where not participa) over (partition by intento, categoria) end as libre
    from encajes e join intentos i using (id) cross join generate_series(1, e.cantidad)
  ), de_participantes as (
    select p.*, case when libre then (row_number() over (
      partition by intento, libre order by precio desc) - 1) / de_participantes end as vez
    from piezas p
  ), de_categoria as (
    select id, intento, veces, todos, precio, de_cualquiera,
      case when vez < veces then vez when lugar % tanda < de_categoria then lugar / tanda end as vez
    from (
      select *, de_categoria + case when alternan then coalesce(de_cualquiera, 0) else 0 end as tanda,
        row_number() over (partition by intento, (vez < veces) is true, categoria order by precio desc) - 1 as lugar
      from de_participantes) d
  ), puestos as (
    select id, intento, veces, todos, precio, case when vez < veces then vez else (row_number() over (
      partition by intento, (vez < veces) is true order by precio desc) - 1) / de_cualquiera end as vez
    from de_categoria
  ), llenas as (
    select o.id, o.name, v.intento, case o.promotion_type when 'discount_cheapest' then min(v.precio)
      else greatest(sum(v.precio) - o.price, 0) end as ahorro
    from puestos v join ofertas o using (id)
    where v.vez < v.veces
    group by o.id, o.name, o.promotion_type, o.price, v.intento, v.vez, v.todos
    having count(*) = v.todos
  )
  select name, sum(ahorro) from llenas group by id, name, intento having sum(ahorro) > 0 order by 2 desc, name limit 1
$$;

-- <<<
