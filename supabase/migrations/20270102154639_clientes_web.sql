-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- How far an order is for whoever waits for it; 'pagado' says that he has it. That somebody paid does not: many counters
-- charge first, and drivers bring the money hours later. A delivery ends with its driver's word. What is picked up is handed
-- over by the till, which is seen from its being charged when it was ready; the same is believed of kitchens that never say
-- what is ready. Nobody waits for hours, whatever was forgotten to be said.
create or replace function privado.estado_para_cliente(o public.orders) returns text language plpgsql stable set search_path = ''
as $$
declare
  listo timestamptz;
begin
  if o.status <> 'cancelado' and exists (select from public.delivery_assignments a where a.order_id = o.id and a.status = 'delivered') then
    return 'pagado';
  elsif o.status <> 'pagado' or o.order_type = 'dine_in' or greatest(o.paid_at, o.promised_at) < now() - interval '3 hours' then
    return o.status;
  end if;
  listo = privado.listo_en(o.id);
  return case
    when o.order_type = 'pickup' and (listo <= o.paid_at or listo is null and not privado.cocina_termina(o.branch_id)) then 'pagado'
    when listo is null then 'preparando'
    else 'preparado' end;
end $$;

-- What the phones of whoever ordered are told when the food is ready, once. Null: it is not, or nobody would hear of it.
create or replace function public.aviso_de_listo(p_order uuid) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  pedido public.orders;
  telefonos jsonb;
begin
  select * into pedido from public.orders o
  where o.id = p_order and o.status <> 'cancelado' and o.order_type <> 'dine_in' and privado.estado_para_cliente(o) = 'preparado'
    -- Cooks mark it when they find the time: its driver may be at the door by then.
    and not privado.ya_salio(o.id);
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
