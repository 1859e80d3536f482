-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Makes the order of a payment that the card service has confirmed: once, whether its notice or the returning customer is
-- first, and as it was priced, whatever has changed since. The restaurant is the one whose keys the confirmation was
-- checked with: with its own, nobody confirms another one's payments. `p_partes` is how many coins the currency's unit has:
-- a card pays no half Chilean peso, though a discount may leave one.
create or replace function public.confirmar_pago_web(p_company uuid, p_sesion text, p_monto numeric, p_moneda text default null,
  p_partes integer default 100) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  pago public.pagos_web;
  pedido public.orders;
begin
  select * into pago from public.pagos_web w
  where w.company_id = p_company and w.sesion_pago = p_sesion for no key update;
  if not found then
    raise exception 'No hay un pago con esa sesión';
  end if;
  if pago.pagado_at is not null then
    select * into pedido from public.orders o where o.id = pago.order_id;
  elsif p_monto is distinct from round(pago.monto * p_partes) / p_partes
    or p_moneda <> (select e.currency from public.companies e where e.id = p_company)
  then
    perform privado.avisar_de_pago((pago.solicitud -> 'pedido' ->> 'branch_id')::uuid, 'pago_distinto', p_sesion,
      jsonb_build_object('monto', pago.monto, 'pagado', p_monto, 'moneda', p_moneda),
      format('%s (%s) pagó %s %s en línea por un pedido de %s, que no se levantó: revisa el pago y llama al cliente',
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_name', 'Alguien'),
        coalesce(pago.solicitud -> 'pedido' ->> 'customer_phone', 'sin teléfono'), round(p_monto, 2), p_moneda,
        privado.con_moneda(p_company, pago.monto)));
    -- Settled for this side: the balance is free, and nobody is asked to pay once more.
    update public.pagos_web w set pagado_at = now(), revisado_at = null where w.p = pago.p;
    return jsonb_build_object('order_id', null, 'devolver', false);
  else
    pedido = privado.pedido_de_pago(pago);
    update public.pagos_web w set pagado_at = now(), revisado_at = null, order_id = pedido.id where w.p = pago.p;
    -- Its guest stood before the payment page when the branch closed for good: nobody cooks there any more.
    if pedido.status not in ('pagado', 'cancelado')
      and not (select b.is_active from public.branches b where b.id = pedido.branch_id)
    then
      perform privado.cancelar(pedido.id, 'La sucursal cerró');
    end if;
    update public.conflictos_sync c set resuelto_at = now(), nota = 'Se supo después: el pedido se levantó'
    where c.payload ->> 'sesion_pago' = p_sesion and c.user_id is null and c.tipo = 'pago_sin_respuesta' and c.resuelto_at is null;
  end if;
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token, 'amount', pago.monto,
    'devolver', exists (select from public.devoluciones_de_pago(p_company, p_sesion)));
end $$;

-- <<<
