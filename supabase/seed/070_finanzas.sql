-- The books of six weeks.

create table semilla.gastos (empresa text, concepto text, categoria text, cada integer, monto numeric, proveedor text);
insert into semilla.gastos values
  ('demo', 'Carne de la semana', 'ingredients', 7, 12450, 'Carnes El Encino'),
  ('demo', 'Verdura y fruta', 'ingredients', 4, 2780, 'Central de Abasto Doña Chuy'),
  ('demo', 'Tortillas y masa', 'ingredients', 7, 3120, 'Molino La Espiga Azul'),
  ('demo', 'Carbón y leña', 'supplies', 9, 1380, null),
  ('demo', 'Afinación de la campana', 'repairs', 31, 2650, null),
  ('demo', 'Volantes del jueves de cantina', 'marketing', 20, 940, null),
  ('otro', 'Pescado y mariscos', 'ingredients', 3, 5860, 'Pescadería Mar de Nayarit'),
  ('otro', 'Arroz, algas y salsas', 'ingredients', 12, 3940, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Empaques para llevar', 'supplies', 11, 1725, null),
  ('otro', 'Afilado de cuchillos', 'services', 15, 680, null);

-- What was bought in the last days is still owed.
insert into expenses (branch_id, name, amount, expense_date, category, supplier, por_pagar_a, pagado_en, payment_method)
select b.id, g.concepto, round(g.monto * case b.display_order when 0 then 1 else 0.6 end * (0.9 + (hace % 5) * 0.05), 2),
  semilla.hoy(b.id) - hace, g.categoria, g.proveedor, g.proveedor,
  case when g.proveedor is not null and hace > 6 then semilla.hoy(b.id) - hace + 5 end,
  case when g.proveedor is null then 'tarjeta' end
from semilla.gastos g
join companies c on c.slug = g.empresa
join branches b on b.company_id = c.id
cross join lateral generate_series(g.cada % 3 + 1, 41, g.cada) hace;

-- The last two receipts for vegetables: what was resolved in the first one entered the stock by itself in the second, and the
-- rest waits for somebody.
create table semilla.verduras as
select g.id, g.company_id, g.supplier, row_number() over (partition by g.branch_id order by g.expense_date desc) as hace
from expenses g join companies c on c.id = g.company_id
where c.slug = 'demo' and g.name = 'Verdura y fruta';
update expenses g set evidence_url = g.company_id || '/gastos/verdura-' || v.hace || '.webp',
  amount = case v.hace when 1 then 2606 else 1247 end
from semilla.verduras v where v.id = g.id and v.hace <= 2;
insert into expense_items (company_id, expense_id, line_no, description, quantity, unit, amount, status, ingredient_id,
  stock_quantity)
select v.company_id, v.id, r.lugar, r.texto, r.cantidad, r.unidad, r.importe,
  case when r.insumo is null then 'ignorado' else 'aplicado' end, semilla.id('insumo/demo/' || r.insumo), r.cantidad * 1000
from semilla.verduras v, (values
  (1, 'CEBOLLA BLANCA', 20, 'KG', 440, 'Cebolla'), (2, 'JITOMATE SALADET', 25, 'KG', 775, 'Jitomate'),
  (3, 'BOLSA REUTILIZABLE', 4, 'PZA', 32, null)
) as r (lugar, texto, cantidad, unidad, importe, insumo)
where v.hace = 2;
select desglosar_gasto(id, supplier, '[
  {"descripcion": "CEBOLLA BLANCA", "cantidad": 18, "unidad": "KG", "importe": 396},
  {"descripcion": "JITOMATE SALADET", "cantidad": 30, "unidad": "KG", "importe": 930},
  {"descripcion": "AGUACATE HASS", "cantidad": 14, "unidad": "KG", "importe": 1176},
  {"descripcion": "EPAZOTE MANOJO", "cantidad": 6, "unidad": "PZA", "importe": 72},
  {"descripcion": "BOLSA REUTILIZABLE", "cantidad": 4, "unidad": "PZA", "importe": 32}]')
from semilla.verduras where hace = 1;

-- Sent by WhatsApp, without a category and a receipt.
insert into expenses (branch_id, name, amount, expense_date, source, registered_by_name, needs_review)
select id, 'Gas para la plancha', 780, semilla.hoy(id) - 1, 'whatsapp', 'Toño Barrera', true from branches
where display_order = 0;

insert into fixed_expenses (id, branch_id, name, amount, frequency, category, due_day, service_number, created_at)
select semilla.id('fijo/' || b.slug || '/' || v.nombre), b.id, v.nombre, v.monto, 'monthly', v.categoria, v.dia, v.servicio,
  now() - interval '1 year'
from (values
  ('Renta del local', 32000, 'rent', 5, null), ('Luz', 5400, 'utilities', 12, '018 740 210 553'),
  ('Gas', 6900, 'utilities', 18, null), ('Internet y teléfono', 899, 'internet', 20, '5501874410'),
  ('Seguro', 1650, 'insurance', 1, null)
) as v (nombre, monto, categoria, dia, servicio), branches b;
insert into pagos_fijos (branch_id, fixed_expense_id, concepto, fecha, monto)
select f.branch_id, f.id, f.name, vence, f.amount
from fixed_expenses f
cross join generate_series(0, 1) atras
cross join lateral (
  select (date_trunc('month', semilla.hoy(f.branch_id)) - atras * interval '1 month')::date + f.due_day - 1 as vence
) v
where vence <= semilla.hoy(f.branch_id);

-- Everybody is on the payroll of the house that comes first among theirs.
insert into payroll (id, branch_id, user_id, salary, payment_frequency, rest_day, created_at)
select semilla.id('nomina/' || r.user_id), b.id, r.user_id, v.sueldo, 'weekly', v.descanso, now() - interval '1 year'
from (values
  ('co_admin', 5200, 'monday'), ('encargado', 4300, 'tuesday'), ('cajero', 2700, 'wednesday'),
  ('mesero', 2100, 'monday'), ('cocinero', 3300, 'tuesday'), ('repartidor', 2300, 'thursday'),
  ('call_center', 2200, 'sunday')
) as v (rol, sueldo, descanso)
join user_roles r on r.role = v.rol
join branches b on b.company_id = r.company_id and b.display_order = 0;
insert into pagos_nomina (branch_id, payroll_id, empleado, fecha, monto)
select n.branch_id, n.id, p.full_name, semilla.hoy(n.branch_id) - semana * 7, n.salary
from payroll n join profiles p on p.user_id = n.user_id, generate_series(1, 6) semana;

insert into additional_income (branch_id, name, amount, income_date, category, notes)
select id, 'Renta del local para un cumpleaños', 6500, semilla.hoy(id) - 17, 'events', 'Anticipo en transferencia'
from branches where display_order = 0;
insert into costos_centrales (company_id, fecha, concepto, monto)
select c.id, current_date - hace, 'Despacho contable', 4800 from companies c, unnest(array[8, 38]) hace;

insert into saldos_movimientos (branch_id, cuenta, tipo, fecha, concepto, monto, created_at)
select b.id, v.cuenta, 'conteo', semilla.hoy(b.id) - 42, 'Saldo inicial', v.monto, now() - interval '42 days'
from (values ('banco', 146400), ('efectivo', 9300)) as v (cuenta, monto), branches b;
insert into saldos_movimientos (branch_id, cuenta, tipo, fecha, concepto, monto, grupo, de_caja, created_at)
select b.id, v.cuenta, 'deposito', semilla.hoy(b.id) - 6, 'Depósito de la semana', v.monto,
  semilla.id('deposito/' || b.slug), v.cuenta = 'efectivo', now() - interval '6 days'
from (values ('efectivo', -12000), ('banco', 12000)) as v (cuenta, monto), branches b;

insert into saldos_movimientos (branch_id, cuenta, tipo, fecha, monto, created_at)
select id, 'efectivo', 'propinas', semilla.hoy(id) - semana * 7, -1450, now() - semana * interval '7 days'
from branches, generate_series(1, 5) semana;

insert into reparto_config (branch_id, reserva_fija) select id, 5000 from branches;
insert into reparto_socios (branch_id, nombre, porcentaje, created_at)
select b.id, p.full_name, v.porcentaje, now() - v.porcentaje * interval '1 minute'
from (values ('admin', 60), ('co_admin', 25), ('inversionista', 15)) as v (rol, porcentaje)
cross join branches b
join user_roles r on r.company_id = b.company_id and r.role = v.rol
join profiles p on p.user_id = r.user_id;
insert into inversion_participaciones (branch_id, user_id, porcentaje, desde)
select b.id, r.user_id, 15, semilla.hoy(b.id) - 400
from branches b join user_roles r on r.company_id = b.company_id and r.role = 'inversionista';
insert into inversion_aportaciones (branch_id, user_id, fecha, monto, concepto)
select branch_id, user_id, desde, 180000, 'Apertura' from inversion_participaciones;
insert into inversion_repartos (branch_id, user_id, fecha, monto, notas)
select branch_id, user_id, semilla.hoy(branch_id) - 33, 8400, 'Reparto del mes anterior' from inversion_participaciones;
