-- What the service of the card terminals would tell. The server asks this function when it stands in for that service, so
-- what a till records as paid by card today is there at the next update.
--
-- Most charges fit the tills. Some hold a tip that nobody recorded, some are missing, and a few belong to no account.

create schema prueba;

create function prueba.azar(nombre text) returns bigint language sql immutable
as $$ select ('x' || left(md5(nombre), 8))::bit(32)::bigint $$;

create function prueba.pagos(empresa uuid) returns setof jsonb language sql stable
as $$
  with cuentas as (
    select b.mp_terminales[1] as terminal, p.paid_at, sum(p.cobrado) as monto, prueba.azar(min(p.id::text)) as azar
    from pagos_de_pedidos p join branches b on b.id = p.branch_id
    where p.company_id = empresa and p.metodo = 'tarjeta' and p.paid_at > now() - interval '70 days'
    group by b.id, p.paid_at
  ),
  cobros as (
    select azar, terminal, paid_at - interval '1 minute' as fecha,
      monto + case when azar % 100 < 12 then round(monto * 0.1) else 0 end as monto
    from cuentas where azar % 100 < 97
    union all
    select azar + 1, terminal, paid_at + interval '95 minutes', 85 + azar % 240 from cuentas
    where azar % 100 = 50 and paid_at < now() - interval '2 hours'
  ),
  compras as (
    select prueba.azar(g.id::text) as azar, upper(coalesce(g.supplier, g.name)) as comercio, g.amount as monto,
      (g.expense_date + time '13:20') at time zone b.timezone as fecha
    from expenses g join branches b on b.id = g.branch_id
    where g.company_id = empresa and g.payment_method = 'tarjeta' and g.source is distinct from 'mercado_pago'
      and g.expense_date > current_date - 70
    union all
    select prueba.azar(empresa || v.comercio || dia), v.comercio, v.monto, dia + v.hora
    from (values ('GASOLINERA LA VIGA', 850, interval '16 hours'), ('PAPELERIA EL LAPIZ', 236.5, interval '19 hours'))
      v (comercio, monto, hora),
      generate_series(date_trunc('week', now() - interval '60 days'), now() - interval '1 day', '7 days') dia
  )
  select jsonb_build_object('id', azar, 'status', 'approved', 'date_created', fecha, 'operation_type', 'pos_payment',
    'payment_type_id', case when azar % 3 = 0 then 'credit_card' else 'debit_card' end,
    'payment_method_id', case when azar % 3 = 0 then 'visa' when azar % 3 = 1 then 'debvisa' else 'debmaster' end,
    'collector_id', empresa, 'payer', jsonb_build_object('id', null), 'transaction_amount', monto,
    'fee_details', jsonb_build_array(jsonb_build_object('amount', round(monto * 0.0406, 2), 'fee_payer', 'collector')),
    'point_of_interaction', jsonb_build_object('type', 'POINT', 'device', jsonb_build_object('serial_number', terminal)))
  from cobros
  union all
  select jsonb_build_object('id', azar, 'status', 'approved', 'date_created', fecha, 'operation_type', 'regular_payment',
    'payment_type_id', 'prepaid_card', 'collector_id', 'comercio', 'payer', jsonb_build_object('id', empresa),
    'statement_descriptor', comercio, 'transaction_amount', monto)
  from compras where fecha < now()
$$;

update branches set mp_terminales = array['N950NCB' || (prueba.azar(slug) % 900000 + 100000)];
insert into company_integrations (company_id, provider, enabled, config)
select id, 'mercadopago', true, '{"account_id": "prueba"}' from companies;

-- What was read until yesterday; the card's older charges have got their expenses.
select mp_guardar_cobros(c.id, (
    select coalesce(jsonb_agg(jsonb_build_object('id', p ->> 'id', 'fecha', p -> 'date_created', 'estado', p -> 'status',
      'terminal', p #> '{point_of_interaction,device,serial_number}', 'tipo', p -> 'payment_type_id',
      'marca', replace(p ->> 'payment_method_id', 'deb', ''), 'monto', p -> 'transaction_amount',
      'comision', p #> '{fee_details,0,amount}', 'reembolsado', 0)), '[]')
    from prueba.pagos(c.id) p where p ->> 'operation_type' = 'pos_payment')),
  mp_guardar_cargos(c.id, (
    select coalesce(jsonb_agg(jsonb_build_object('id', p ->> 'id', 'fecha', p -> 'date_created', 'estado', p -> 'status',
      'comercio', p -> 'statement_descriptor', 'monto', p -> 'transaction_amount', 'reembolsado', 0)), '[]')
    from prueba.pagos(c.id) p where p ->> 'operation_type' <> 'pos_payment'))
from companies c;
update mp_cargos c set expense_id = g.id
from expenses g
where g.company_id = c.company_id and c.id = prueba.azar(g.id::text)::text and c.fecha < now() - interval '9 days';
