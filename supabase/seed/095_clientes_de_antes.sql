-- Customers who have not come for a while, or never: the groups of the customer book. They stand behind the sales, which would
-- bring them back.

with nuevos as (
  insert into customers (company_id, name, phone, email, source, acepta_promos, notes, created_at)
  select c.id, v.nombre, v.telefono, v.correo, v.origen, v.acepta, v.notas, now() - interval '1 day' * (coalesce(v.hace, 12) + 3)
  from companies c, (values
    ('Beatriz Olmedo', '5501330071', 'beatriz.olmedo@correo.test', 'web', true, null, null),
    ('Nicolás Barrera', '5501330072', null, 'caja', null, 'Pide factura', null),
    ('Teresa Landeros', '5501330073', 'teresa.landeros@correo.test', 'web', false, null, 24),
    ('Hugo Manríquez', '5501330074', 'hugo.manriquez@correo.test', 'delivery', null, 'El timbre no sirve: llamar', 63),
    ('Alma Cisneros', '5501330075', null, 'delivery', null, null, 118)
  ) v (nombre, telefono, correo, origen, acepta, notas, hace)
  where c.slug = 'demo'
  returning id, company_id, name, phone, created_at
)
insert into orders (company_id, branch_id, customer_id, customer_name, customer_phone, order_type, status, total,
  payment_method, created_at, paid_at)
select n.company_id, b.id, n.id, n.name, n.phone, 'pickup', 'pagado', 240, 'efectivo', n.created_at + interval '3 days',
  n.created_at + interval '3 days'
from nuevos n
join lateral (
  select b.id from branches b where b.company_id = n.company_id and left(b.phone, 2) = left(n.phone, 2) order by b.id limit 1
) b on true
where n.phone >= '5501330073';

-- What they paid in the last weeks lies in the drawer of its day, like every other sale.
with guardadas as (
  update orders o set cash_session_id = s.id, paid_at = s.opened_at + interval '1 hour'
  from cash_register_sessions s join branches b on b.id = s.branch_id
  where o.customer_phone >= '5501330073' and o.total = 240 and o.cash_session_id is null and o.status = 'pagado'
    and s.branch_id = o.branch_id and s.status = 'closed'
    and (s.opened_at at time zone b.timezone)::date = (o.paid_at at time zone b.timezone)::date
  returning s.id, o.total
)
update cash_register_sessions s set expected_cash = s.expected_cash + g.total, actual_cash = s.actual_cash + g.total
from guardadas g where g.id = s.id;
