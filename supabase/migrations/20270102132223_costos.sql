-- What kitchens make still costs what its ingredients did before somebody wrote down other costs.
select privado.llevar_costos(null, array_agg(distinct p.insumo))
from privado.preparaciones p join public.ingredients g on g.id = p.insumo
where not exists (select from privado.preparaciones q where q.resultado = p.insumo)
group by g.company_id;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

create or replace function privado.pedido_para_cliente(o public.orders) returns jsonb language sql stable
set search_path = ''
as $$
  select jsonb_build_object('id', o.id, 'order_number', o.order_number, 'status', privado.estado_para_cliente(o), 'order_type', o.order_type,
    'created_at', o.created_at, 'promised_at', o.promised_at, 'total', o.total, 'discount_amount', o.discount_amount,
    'club_usado', o.club_usado, 'delivery_fee', o.delivery_fee, 'paid_online', o.paid_online, 'devuelto', privado.devuelto_de(o.id),
    'por_confirmar', privado.por_confirmar(o), 'customer_address', o.customer_address,
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object('product_id', i.product_id, 'product_name', i.product_name,
        'quantity', i.quantity, 'unit_price', i.unit_price, 'subtotal', i.subtotal, 'notes', i.notes) order by i.orden), '[]')
      from public.order_items i where i.order_id = o.id))
$$;

-- Carries the warehouse's average over to what these ingredients cost, and on to everything that is made of them.
create or replace function privado.llevar_costos(bodega uuid, comprados uuid[]) returns void language plpgsql set search_path = ''
as $$
declare
  faltan uuid[];
  listos uuid[];
begin
  with recursive derivados as (
    select unnest(comprados) as id
    union
    select p.resultado from derivados d join privado.preparaciones p on p.insumo = d.id
    where p.resultado is not null
  )
  select array_agg(id) into faltan from derivados;
  -- What has changed comes first: whoever changes it has its row already.
  perform from public.ingredients g where g.id = any (faltan) order by g.id <> all (comprados), g.id for no key update;

  update public.ingredients g set cost_per_unit = s.costo_promedio from public.bodega_stock s
  where g.id = any (comprados) and s.bodega_id = bodega and s.ingredient_id = g.id;
  listos = comprados;
  loop
    faltan = array(select id from unnest(faltan) id where id <> all (listos));
    -- First the ingredients that are made of nothing whose cost is still to change.
    listos = array(select id from unnest(faltan) id where not exists (
      select from privado.preparaciones p where p.resultado = id and p.insumo = any (faltan)));
    exit when listos = '{}';
    update public.ingredients g set cost_per_unit = (
      select sum(p.cantidad * coalesce(i.cost_per_unit, 0))
      from privado.preparaciones p join public.ingredients i on i.id = p.insumo where p.resultado = g.id)
    where g.id = any (listos);
  end loop;
end $$;

-- A cost that somebody writes down by hand goes as far as one that was paid.
create or replace function privado.llevar_costo_escrito() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.llevar_costos(null, array[new.id]);
  return null;
end $$;

create trigger llevar_costo_escrito after update of cost_per_unit on public.ingredients for each row
  when (new.cost_per_unit is distinct from old.cost_per_unit and current_user = 'authenticated')
  execute function privado.llevar_costo_escrito();

-- <<<
