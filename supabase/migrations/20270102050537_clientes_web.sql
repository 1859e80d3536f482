-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What the phones of whoever ordered are told when the food is ready, once. Null: it is not, or nobody would hear of it.
create or replace function public.aviso_de_listo(p_order uuid) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  pedido public.orders;
  telefonos jsonb;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.status <> 'cancelado' and o.order_type <> 'dine_in' and privado.listo_en(o.id) is not null;
  telefonos = (select jsonb_agg(t.token) from (
    select d.token from public.customers k
    join public.device_tokens d on d.customer_id = k.id and d.company_id = k.company_id and d.enabled
    where k.id = pedido.customer_id and privado.es_de_su_cuenta(pedido, k) order by d.created_at desc limit 5) t);
  if telefonos is null or not privado.contar_intento('aviso de listo ' || p_order, 1, interval '1 day') then
    return null;
  end if;
  return jsonb_build_object('titulo', 'Tu pedido está listo', 'texto', case pedido.order_type
      when 'delivery' then 'Sale hacia ti en cuanto lo tome el repartidor.'
      else 'Pasa por él a ' || (select b.name from public.branches b where b.id = pedido.branch_id) end,
    'ruta', '/pedido/' || p_order, 'clave', 'listo-' || p_order, 'tokens', telefonos);
end $$;

-- <<<
