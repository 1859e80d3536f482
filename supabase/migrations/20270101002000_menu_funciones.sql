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

-- Recipes and the places of promotions are replaced as a whole. Line by line, an answer that got lost would leave both
-- versions there: every dish that is sold would take twice from the stock, and a promotion give twice as much. Whoever
-- saves the same one at the same time waits, or each would leave lines of his own.

create function public.guardar_receta(p_product uuid, p_lineas jsonb) returns void language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = p_product for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  delete from public.product_recipes r where r.product_id = p_product;
  insert into public.product_recipes (product_id, ingredient_id, quantity)
  select p_product, l.ingredient_id, l.quantity
  from rows from (jsonb_to_recordset(p_lineas) as (ingredient_id uuid, quantity numeric)) with ordinality
    l (ingredient_id, quantity, n)
  order by l.n;
end $$;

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

create function privado.guardar_ranuras(p_promotion uuid, p_ranuras jsonb) returns void language plpgsql
set search_path = ''
as $$
begin
  perform from public.promotions p where p.id = p_promotion for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  delete from public.promotion_items i where i.promotion_id = p_promotion;
  insert into public.promotion_items (promotion_id, category_id, product_id, quantity, item_label, must_be_participant)
  select p_promotion, r.category_id, r.product_id, r.quantity, r.item_label, r.must_be_participant
  from rows from (jsonb_to_recordset(p_ranuras) as (category_id uuid, product_id uuid, quantity integer, item_label text,
    must_be_participant boolean)) with ordinality
    r (category_id, product_id, quantity, item_label, must_be_participant, n)
  order by r.n;
end $$;

-- A promotion with its places: all of it, or nothing changes. A new one is active at once, and without its places it would
-- be sold as a price for nothing.
create function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb) returns void
language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict (id) do nothing;
  end if;
  update public.promotions p set name = d.name, description = d.description, promotion_type = d.promotion_type,
    price = d.price, is_active = d.is_active, valid_dine_in = d.valid_dine_in, valid_pickup = d.valid_pickup,
    valid_delivery = d.valid_delivery, valid_days = d.valid_days, valid_from_time = d.valid_from_time,
    valid_until_time = d.valid_until_time
  from jsonb_populate_record(null::public.promotions, p_datos) d
  where p.id = p_promotion;
  perform privado.guardar_ranuras(p_promotion, p_ranuras);
end $$;

grant execute on function public.cambiar_disponibilidad_sucursal, public.vendidos_por_producto, public.guardar_receta,
  public.guardar_proteinas, privado.guardar_ranuras, public.guardar_promocion to authenticated;
