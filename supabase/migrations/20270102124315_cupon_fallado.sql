-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Prepares an order from the site, or gives the refusal. An exception would take back the count of coupons that were missed,
-- and a script find every one by orders that cost more than it says.
create or replace function privado.preparar_o_rechazar(empresa uuid, solicitud jsonb, usuario uuid, visitante text,
  out pedido public.orders, out lineas privado.linea[], out rechazo jsonb) language plpgsql set search_path = ''
as $$
declare
  nuevo record;
  mensaje text;
  pista text;
  detalle text;
begin
  select * into nuevo from privado.preparar_pedido_web(empresa, solicitud, usuario, visitante);
  pedido = nuevo.pedido;
  lineas = nuevo.lineas;
exception when raise_exception then
  -- Nobody guesses who names no coupon, or orders for everybody; his caller waits for an exception.
  if visitante is null or privado.recortar(solicitud ->> 'cupon') is null then
    raise;
  end if;
  get stacked diagnostics mensaje = message_text, pista = pg_exception_hint, detalle = pg_exception_detail;
  perform privado.revisar_cupon(empresa, solicitud ->> 'cupon', usuario, visitante);
  rechazo = privado.rechazar(mensaje, nullif(pista, ''), nullif(detalle, ''));
end $$;

-- <<<
