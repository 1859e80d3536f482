-- What the restaurant sells: its dishes, how they are chosen, and what the public menu shows.
--
-- Every row carries its restaurant and every reference includes it, so that nothing can hang on the dish of
-- another restaurant.

-- ---------------------------------------------------------------------------------------------------------
-- Functions

-- The dish's address on the public site. It stays when the dish is renamed, so that shared links go on working.
create function privado.poner_slug() returns trigger language plpgsql set search_path = ''
as $$
declare
  sin_acentos text := regexp_replace(normalize(new.name, nfd), '[\u0300-\u036f]', '', 'g');
  raiz text := nullif(trim(both '-' from regexp_replace(lower(sin_acentos), '[^a-z0-9]+', '-', 'g')), '');
  vuelta integer := 1;
begin
  -- Two dishes of one name that are added at the same moment would both find the address free.
  perform pg_advisory_xact_lock(hashtext('products.slug'), hashtext(new.company_id::text));
  new.slug = raiz;
  while exists (select from public.products p where p.company_id = new.company_id and p.slug = new.slug) loop
    vuelta = vuelta + 1;
    new.slug = raiz || '-' || vuelta;
  end loop;
  return new;
end $$;
create trigger poner_slug before insert on public.products
  for each row when (new.slug is null) execute function privado.poner_slug();

-- Open tills follow the dishes alone, and a protein's new price is news of its dish. A feed of the proteins themselves
-- would tell every restaurant the id of a deleted one: what the public may read of them depends on the dish.
create function privado.anunciar_platillo() returns trigger language plpgsql set search_path = ''
as $$
begin
  update public.products p set price = p.price where p.id in (old.product_id, new.product_id);
  return null;
end $$;
create trigger anunciar_platillo after insert or update or delete on public.product_proteins
  for each row execute function privado.anunciar_platillo();

-- A dish that costs less for a while and then as much as before: what was sold meanwhile is a discount that nobody gave.
create function privado.anotar_rebaja() returns trigger language plpgsql security definer set search_path = ''
as $$
declare
  platillo uuid := coalesce(to_jsonb(new) ->> 'product_id', new.id::text)::uuid;
  -- Of a dish with several prices the others tell nothing: beside arrachera, honest chicken would always have been cheap.
  version uuid := nullif(new.id, platillo);
begin
  perform privado.anotar_sin_venta(v.branch_id, 'cortesia', 0, v.piezas * (new.price - old.price),
    format('%s costó %s por un rato', v.nombre, privado.con_moneda(new.company_id, old.price)), null)
  from (
    select i.branch_id, min(i.product_name) as nombre, sum(i.quantity) as piezas, min(i.created_at) as desde
    from public.branches b join public.order_items i on i.branch_id = b.id and i.created_at > now() - interval '1 day'
    where b.company_id = new.company_id and i.product_id = platillo and i.protein_id is not distinct from version
      and i.unit_price = old.price and i.promo_id is null
      and not exists (select from public.orders o where o.id = i.order_id and o.status = 'cancelado')
    group by i.branch_id
  ) v
  where exists (select from public.order_items i where i.branch_id = v.branch_id and i.created_at > now() - interval '30 days'
    and i.product_id = platillo and i.protein_id is not distinct from version and i.created_at < v.desde
    and i.unit_price > 1.25 * old.price);
  return null;
end $$;
create trigger anotar_rebaja after update of price on public.products
  for each row when (new.price > 1.25 * old.price) execute function privado.anotar_rebaja();
create trigger anotar_rebaja after update of price on public.product_proteins
  for each row when (new.price > 1.25 * old.price) execute function privado.anotar_rebaja();

-- ---------------------------------------------------------------------------------------------------------
-- Rights: the staff reads its own restaurant's menu, the administration writes it, the public sees what is on it.

grant select on public.categories to anon;
grant select, insert, update, delete on public.categories to authenticated;
create policy publico_lee on public.categories for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()));
create policy personal_lee on public.categories for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.categories for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- A till reads every column. Once its session has ended, that read must fail and not hand it the public menu or
-- an empty one, which it would keep as its own.
grant select (id, company_id, category_id, slug, name, description, price, price_before, image_url, etiqueta,
  available, no_disponible_en, internal_only, is_featured) on public.products to anon;
grant select, insert, update, delete on public.products to authenticated;
create policy publico_lee on public.products for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and available and not internal_only);
create policy personal_lee on public.products for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.products for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')))
  with check (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin'))
    and (work_area_id is null or exists (select from public.work_areas a where a.id = work_area_id)));

-- What belongs to a dish or a promotion is public as long as the caller may see that dish or promotion.
grant select on public.product_proteins to anon;
grant select, insert, update, delete on public.product_proteins to authenticated;
create policy publico_lee on public.product_proteins for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active
    and exists (select from public.products p where p.id = product_id));
create policy personal_lee on public.product_proteins for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.product_proteins for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.product_armado to anon, authenticated;
create policy publico_lee on public.product_armado for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.products p where p.id = product_id));
create policy personal_lee on public.product_armado for select to authenticated
  using (company_id = (select privado.empresa()));

grant select on public.promotions to anon;
grant select, insert, update, delete on public.promotions to authenticated;
create policy publico_lee on public.promotions for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);
create policy personal_lee on public.promotions for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.promotions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.promotion_items to anon;
grant select, insert, update, delete on public.promotion_items to authenticated;
create policy publico_lee on public.promotion_items for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.promotions p where p.id = promotion_id));
create policy personal_lee on public.promotion_items for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.promotion_items for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.product_promotions to anon;
grant select, insert, delete on public.product_promotions to authenticated;
create policy publico_lee on public.product_promotions for select to anon, authenticated
  using (company_id = (select privado.empresa_publica())
    and exists (select from public.promotions p where p.id = promotion_id));
create policy personal_lee on public.product_promotions for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.product_promotions for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

grant select on public.menu_banners to anon;
grant select, insert, update, delete on public.menu_banners to authenticated;
create policy publico_lee on public.menu_banners for select to anon, authenticated
  using (company_id = (select privado.empresa_publica()) and is_active);
create policy personal_lee on public.menu_banners for select to authenticated
  using (company_id = (select privado.empresa()));
create policy administracion_escribe on public.menu_banners for all to authenticated
  using (company_id = (select privado.empresa()) and (select privado.tiene_rol('admin', 'co_admin')));

-- ---------------------------------------------------------------------------------------------------------
-- What the menu's administration asks for beyond rows. The functions run with the caller's rights: the policies of the
-- tables decide who gets an answer.

-- Marks a dish as sold out in one branch, or as back, and tells in which branches it is sold out now. Null: there is no
-- such dish for the caller. The mark goes into the row as it is at this moment: sent whole by two branches that switch the
-- same dish, the list would lose one of their marks.
create function public.cambiar_disponibilidad_sucursal(p_product uuid, p_branch uuid, p_disponible boolean)
returns uuid[] language sql set search_path = ''
as $$
  update public.products p set
    available = p.available or p_disponible,
    no_disponible_en = array_remove(p.no_disponible_en, p_branch)
      || case when p_disponible then '{}' else array[p_branch] end
  where p.id = p_product and p_branch = any ((select privado.sucursales())::uuid[])
  returning p.no_disponible_en
$$;
grant execute on function public.cambiar_disponibilidad_sucursal to authenticated;

-- "Agotado hoy" ends with the branch's day: nobody remembers in the morning what ran out the evening before.
create function privado.terminar_agotados() returns void language plpgsql set search_path = ''
as $$
declare
  nueva record;
begin
  for nueva in
    select a.branch_id, a.agotados_de, j.dia from privado.business_settings a
    cross join lateral (select privado.jornada(a.branch_id) as dia) j
    where a.agotados_de is null or a.agotados_de < j.dia
  loop
    update public.products p set no_disponible_en = array_remove(p.no_disponible_en, nueva.branch_id)
    where nueva.agotados_de is not null and nueva.branch_id = any (p.no_disponible_en)
      and p.company_id = privado.empresa_de_sucursal(nueva.branch_id);
    update privado.business_settings a set agotados_de = nueva.dia where a.branch_id = nueva.branch_id;
  end loop;
end $$;
revoke execute on function privado.terminar_agotados from public, anon, authenticated;

-- How many of each dish were sold and paid for since then, by the dish's id.
create function public.vendidos_por_producto(p_desde timestamptz) returns jsonb language sql stable set search_path = ''
as $$
  select coalesce(jsonb_object_agg(v.product_id, v.vendidos), '{}')
  from (
    select i.product_id, sum(i.quantity) as vendidos
    from public.orders o join public.order_items i on i.order_id = o.id
    where o.status = 'pagado' and o.created_at >= p_desde and i.product_id is not null
    group by i.product_id
  ) v
$$;
grant execute on function public.vendidos_por_producto to authenticated;

-- The menu as devices keep it to sell without network, in menu order. It is one answer because a thousand tills ask for it at the same
-- moment when a line is back. In plpgsql its plans are kept.
create function public.menu_para_vender() returns json language plpgsql stable set search_path = ''
as $$
begin
  return json_build_object(
    'categorias', (select coalesce(json_agg(c order by c.display_order, c.id), '[]') from public.categories c),
    'productos', (select coalesce(json_agg(p order by p.name, p.id), '[]') from public.products p where p.available),
    'proteinas', (
      select coalesce(json_agg(json_build_object('id', q.id, 'product_id', q.product_id, 'name', q.name, 'price', q.price)
        order by q.sort_order, q.id), '[]') from public.product_proteins q where q.is_active),
    'armados', (select coalesce(json_agg(distinct a.product_id), '[]') from public.product_armado a),
    'promociones', (
      select coalesce(json_agg(json_build_object('id', m.id, 'name', m.name, 'price', m.price, 'promotion_type', m.promotion_type,
        'is_active', m.is_active)), '[]') from public.promotions m where m.is_active));
end $$;
grant execute on function public.menu_para_vender to authenticated;

-- What a till offers first: the products of which a branch sold most pieces lately. Free ones say nothing of what people want.
create function public.favoritos_de_caja(p_branch uuid) returns uuid[] language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  return array(
    select v.product_id
    from (
      select i.product_id, i.quantity, i.unit_price, i.created_at from public.order_items i
      where i.branch_id = p_branch and i.created_at > now() - interval '14 days'
      -- A busy branch sells more than this in two weeks: what counts are the last ones.
      order by i.created_at desc limit 5000
    ) v
    where v.product_id is not null and v.unit_price > 0
    group by v.product_id order by sum(v.quantity) desc, max(v.created_at) desc limit 8);
end $$;
grant execute on function public.favoritos_de_caja to authenticated;

-- A list with one of its things right before another one, or behind it. Said so, it leaves the order that somebody else makes
-- meanwhile, and twice is once. Beside what is gone it stays where it is.
create function privado.mover_en_lista(lista uuid[], cosa uuid, vecina uuid, antes boolean) returns uuid[]
language sql immutable set search_path = ''
as $$
  select coalesce(resto[:lugar] || cosa || resto[lugar + 1:], lista)
  from (select array_remove(lista, cosa) as resto) r,
    lateral (select array_position(resto, vecina) - case when antes then 1 else 0 end as lugar) l
$$;
grant execute on function privado.mover_en_lista to authenticated;

create function public.mover_categoria(p_categoria uuid, p_vecina uuid, p_antes boolean) returns void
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
grant execute on function public.mover_categoria to authenticated;

-- The same for the images above the site's menu.
create function public.mover_banner(p_banner uuid, p_vecino uuid, p_antes boolean) returns void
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
grant execute on function public.mover_banner to authenticated;

-- Recipes and the places of promotions are replaced as a whole. Line by line, an answer that got lost would leave both
-- versions there: every dish that is sold would take twice from the stock, and a promotion give twice as much. Whoever
-- saves the same one at the same time waits, or each would leave lines of his own. `p_leidas` is the list as a form has read
-- it, or the form would undo what others have changed since.

create function public.guardar_receta(p_product uuid, p_lineas jsonb, p_leidas jsonb default null) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = p_product for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  perform privado.exigir_lo_leido(p_leidas, coalesce(
    jsonb_agg(jsonb_build_object('ingredient_id', r.ingredient_id, 'quantity', r.quantity) order by r.orden), '[]'), p_lineas)
  from public.product_recipes r where r.product_id = p_product;
  delete from public.product_recipes r where r.product_id = p_product;
  insert into public.product_recipes (product_id, ingredient_id, quantity)
  select p_product, l.ingredient_id, l.quantity
  from rows from (jsonb_to_recordset(p_lineas) as (ingredient_id uuid, quantity numeric)) with ordinality
    l (ingredient_id, quantity, n)
  order by l.n;
end $$;
grant execute on function public.guardar_receta to authenticated;

-- Changes where dishes are made, by what a press takes away and adds: others set up their own branch's areas meanwhile, and an
-- area's dish that reaches no screen is never cooked. What is added takes the place of what goes. `p_no_va` marks dishes that
-- nobody makes; null leaves the mark. Gives what is stored now.
create function public.cambiar_areas_de_platillos(p_platillos uuid[], p_quitar uuid[], p_poner uuid[],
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

-- What one form changed in a dish's proteins. Of a protein it names what is new about it; what it does not name is left to
-- whoever else is changing the dish. The cheapest that is offered makes the dish's price.
create function public.guardar_proteinas(p_product uuid, p_cambios jsonb, p_quitadas uuid[]) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = p_product for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  delete from public.product_proteins q where q.product_id = p_product and q.id = any (p_quitadas);
  update public.product_proteins q set name = coalesce(c.name, q.name), price = coalesce(c.price, q.price),
    is_active = coalesce(c.is_active, q.is_active)
  from jsonb_to_recordset(p_cambios) c (id uuid, name text, price numeric, is_active boolean)
  where q.id = c.id and q.product_id = p_product;
  -- A protein without a name was there and has been deleted by somebody else meanwhile.
  insert into public.product_proteins (id, product_id, name, price, is_active, sort_order)
  select c.id, p_product, c.name, c.price, c.is_active, 1000000 + c.n
  from rows from (jsonb_to_recordset(p_cambios) as (id uuid, name text, price numeric, is_active boolean)) with ordinality
    c (id, name, price, is_active, n)
  where c.name is not null and not exists (select from public.product_proteins q where q.id = c.id);
  update public.product_proteins q set sort_order = o.lugar
  from (select s.id, row_number() over (order by s.sort_order, s.id) as lugar
    from public.product_proteins s where s.product_id = p_product) o
  where q.id = o.id and q.sort_order <> o.lugar;
  update public.products p set price = q.desde
  from (select min(a.price) as desde from public.product_proteins a where a.product_id = p_product and a.is_active) q
  where p.id = p_product and p.price <> q.desde;
end $$;
grant execute on function public.guardar_proteinas to authenticated;

create function privado.guardar_ranuras(p_promotion uuid, p_ranuras jsonb, p_leidas jsonb default null) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.promotions p where p.id = p_promotion for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  perform privado.exigir_lo_leido(p_leidas, coalesce(
    jsonb_agg(to_jsonb(i) - array['id', 'company_id', 'promotion_id'] order by i.id), '[]'), p_ranuras)
  from public.promotion_items i where i.promotion_id = p_promotion;
  delete from public.promotion_items i where i.promotion_id = p_promotion;
  insert into public.promotion_items (promotion_id, category_id, product_id, quantity, item_label, must_be_participant)
  select p_promotion, r.category_id, r.product_id, r.quantity, r.item_label, r.must_be_participant
  from rows from (jsonb_to_recordset(p_ranuras) as (category_id uuid, product_id uuid, quantity integer, item_label text,
    must_be_participant boolean)) with ordinality
    r (category_id, product_id, quantity, item_label, must_be_participant, n)
  order by r.n;
end $$;
grant execute on function privado.guardar_ranuras to authenticated;

-- What was changed of a promotion, with its places unless nobody has touched them: all of it, or nothing changes. A new one
-- is active at once, and without its places it would be sold as a price for nothing. Its days are a list like those above:
-- `p_dias_leidos`.
create function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb,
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
grant execute on function public.guardar_promocion to authenticated;
