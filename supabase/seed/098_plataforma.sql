-- What the platform's own people see besides the demo's restaurants: some that have just signed up, and the trail.

update companies set created_at = now() - interval '61 days' where slug = 'demo';
update companies set created_at = now() - interval '40 days', onboarding_completed_at = now() - interval '39 days'
where slug = 'otro';

insert into companies (slug, name, country, currency, timezone, tax_rate, created_at, onboarding_completed_at)
select slug, nombre, pais, moneda, zona, iva, now() - hace, now() - termino
from (values
  ('fonda-la-higuera', 'Fonda La Higuera', 'MX', 'MXN', 'America/Mexico_City', 0.16, interval '33 days', interval '33 days'),
  ('cafe-la-nina', 'Café La Niña', 'CO', 'COP', 'America/Bogota', 0.19, interval '19 days', interval '18 days'),
  ('asador-el-quebracho', 'Asador El Quebracho', 'AR', 'ARS', 'America/Argentina/Buenos_Aires', 0.21, interval '12 days', null),
  ('pizzeria-don-vito', 'Pizzería Don Vito', 'MX', 'MXN', 'America/Monterrey', 0.16, interval '2 days', null)
) as v (slug, nombre, pais, moneda, zona, iva, hace, termino);

insert into platform_audit (action, target, company_id, created_at)
select 'empresa.alta', slug, id, created_at from companies;
