-- Two restaurants that do not exist: Comal Bravo, a taquería with two houses in two time zones, and Marea Alta, a
-- sushi bar. Telephone numbers begin with a 0 after their area code, so that none of them rings anywhere.

-- What the seed needs while it loads; the last file drops it.
create schema semilla;

-- The id that a thing of the demo has on every machine.
create function semilla.id(nombre text) returns uuid language sql immutable
as $$ select overlay(overlay(md5(nombre) placing '4' from 13) placing '8' from 17)::uuid $$;

-- The address of a stored picture. It is a path, so that it holds on every host that the server answers to.
create function semilla.archivo(cubo text, empresa uuid, ruta text) returns text language sql immutable
as $$ select '/storage/v1/object/public/' || cubo || '/' || empresa || '/' || ruta $$;

insert into companies (id, slug, name, tax_rate, onboarding_completed_at, branding, contact)
select id, slug, name, 0.16, now() - interval '60 days',
  branding || jsonb_build_object(
    'logo_url', semilla.archivo('company-assets', id, 'branding/logo.png'),
    'logo_light_url', semilla.archivo('company-assets', id, 'branding/logo-claro.png'),
    'ticket_logo_url', semilla.archivo('company-assets', id, 'branding/ticket.png'),
    'favicon_url', semilla.archivo('company-assets', id, 'branding/favicon.png')),
  contact
from (values
  ('10000000-0000-4000-8000-000000000000'::uuid, 'demo', 'Comal Bravo', '{
    "primary_color": "#b93a1e", "secondary_color": "#2a1a10",
    "tagline": "Tacos al carbón, mezcal y buena plática",
    "loyalty_name": "Club Bravo",
    "ticket_footer": "Gracias por venir. ¡Aquí siempre hay lumbre!"
  }'::jsonb, '{
    "phone": "5501874410", "whatsapp": "525501874410", "email": "hola@comalbravo.test",
    "city": "Ciudad de México", "address": "Calle del Mezquite 214, Roma Norte"
  }'::jsonb),
  ('20000000-0000-4000-8000-000000000000', 'otro', 'Marea Alta', '{
    "primary_color": "#0f766e", "secondary_color": "#17323a",
    "tagline": "Rollos, ramen y brisa de puerto",
    "loyalty_name": "Club Marea",
    "ticket_footer": "Arigato y hasta la próxima marea."
  }', '{
    "phone": "3302265518", "whatsapp": "523302265518", "email": "hola@mareaalta.test",
    "city": "Guadalajara", "address": "Av. de los Fresnos 1180, Providencia"
  }')
) as v (id, slug, name, branding, contact);

insert into branches (id, company_id, name, slug, timezone, display_order, address, phone, whatsapp, lat, lng,
  delivery_zone, pagina)
values
  ('10000000-0000-4000-8000-000000000001', '10000000-0000-4000-8000-000000000000', 'Roma Norte', 'roma-norte',
    'America/Mexico_City', 0, 'Calle del Mezquite 214, Roma Norte, 06700 Ciudad de México', '5501874410',
    '525501874410', 19.4172, -99.1618,
    '[{"lat": 19.4391, "lng": -99.1834}, {"lat": 19.4402, "lng": -99.1420}, {"lat": 19.4003, "lng": -99.1391},
      {"lat": 19.3954, "lng": -99.1862}]',
    '{"estado": "Ciudad de México", "ciudad": "Ciudad de México", "zona": "Roma Norte",
      "calle": "Calle del Mezquite 214", "colonia": "Roma Norte", "cp": "06700",
      "referencia": "A la vuelta del mercado, donde huele a leña",
      "horario": "Abierto las 24 horas, todos los días", "horarioSeo": "Abierto las 24 horas",
      "abre": "00:00", "cierra": "23:59",
      "descripcion": "Aquí empezó todo: un trompo, un comal y doce mesas. Hoy tenemos terraza, cantina y la misma lumbre.",
      "colonias": ["Roma Norte", "Roma Sur", "Condesa", "Juárez", "Hipódromo"],
      "servicios": ["Consumo en sucursal", "Terraza", "Para llevar", "Servicio a domicilio"],
      "promociones": ["Martes de pastor: 2x1", "Jueves de margaritas: 2x1"],
      "cocina": ["Mexicana", "Tacos"]}'),
  ('10000000-0000-4000-8000-000000000002', '10000000-0000-4000-8000-000000000000', 'Cancún Centro', 'cancun-centro',
    'America/Cancun', 1, 'Av. del Caracol 58, Supermanzana 22, 77500 Cancún', '9980411207', '529980411207',
    21.1619, -86.8275,
    '[{"lat": 21.1872, "lng": -86.8534}, {"lat": 21.1861, "lng": -86.8022}, {"lat": 21.1378, "lng": -86.8050},
      {"lat": 21.1390, "lng": -86.8561}]',
    '{"estado": "Quintana Roo", "ciudad": "Cancún", "zona": "Cancún Centro",
      "calle": "Av. del Caracol 58", "colonia": "Supermanzana 22", "cp": "77500",
      "referencia": "Frente al parque, junto a la ceiba",
      "horario": "Todos los días de 1:00 pm a 11:30 pm", "horarioSeo": "Todos los días de 13:00 a 23:30",
      "abre": "13:00", "cierra": "23:30",
      "descripcion": "Los mismos tacos con brisa de mar: gobernadores recién pescados y palomas bien frías bajo la palapa.",
      "colonias": ["Supermanzana 20", "Supermanzana 22", "Puerto Juárez"],
      "cocina": ["Mexicana", "Tacos", "Mariscos"]}'),
  ('20000000-0000-4000-8000-000000000001', '20000000-0000-4000-8000-000000000000', 'Providencia', 'providencia',
    'America/Mexico_City', 0, 'Av. de los Fresnos 1180, Providencia, 44630 Guadalajara', '3302265518',
    '523302265518', 20.6983, -103.3811,
    '[{"lat": 20.7201, "lng": -103.4050}, {"lat": 20.7189, "lng": -103.3560}, {"lat": 20.6752, "lng": -103.3575},
      {"lat": 20.6761, "lng": -103.4068}]',
    '{"estado": "Jalisco", "ciudad": "Guadalajara", "zona": "Providencia",
      "calle": "Av. de los Fresnos 1180", "colonia": "Providencia", "cp": "44630",
      "horario": "Todos los días de 12:00 pm a 11:00 pm", "horarioSeo": "Todos los días de 12:00 a 23:00",
      "abre": "12:00", "cierra": "23:00",
      "descripcion": "Una barra de doce lugares, arroz recién avinagrado y pescado que llega de la costa cada mañana.",
      "colonias": ["Providencia", "Country Club", "Ladrón de Guevara", "Chapultepec"],
      "cocina": ["Japonesa", "Sushi"]}');
-- Where guests leave a review. One branch has no such page, as most do at first.
update branches set resena_url = 'https://resenas.test/' || slug where slug <> 'cancun-centro';

update business_settings s
set web_enabled = true, delivery_fee = v.envio, envio_gratis = v.envio = 0, delivery_min_order = v.minimo, web_open_time = v.abre,
  web_close_time = v.cierra, web_schedule_days = '{lunes,martes,miercoles,jueves,viernes,sabado,domingo}'
from (values
  ('roma-norte', 35, 120, '00:00'::time, '23:59'::time),
  ('cancun-centro', 45, 150, '13:00', '23:30'),
  ('providencia', 0, 180, '12:00', '23:00')
) as v (sucursal, envio, minimo, abre, cierra)
join branches b on b.slug = v.sucursal
where s.branch_id = b.id;

-- With it a manager allows voids, cancellations and large discounts in the demo; the start of the server prints it.
insert into privado.pines_cancelacion (branch_id, pin)
select id, extensions.crypt('258036', extensions.gen_salt('bf', 8)) from branches;

insert into closure_days (company_id, branch_id, date, reason)
select company_id, id, current_date + 19, 'Fumigación y descanso del equipo' from branches where slug = 'cancun-centro';

-- ---------------------------------------------------------------------------------------------------------
-- People: one account for each role, <role>@demo.test and <role>@otro.test.

insert into profiles (user_id, company_id, full_name, email, phone)
select u.id, c.id, u.raw_user_meta_data ->> 'full_name', u.email,
  case when u.email like 'repartidor@%' then case c.slug when 'demo' then '5501338026' else '3302790143' end end
from auth.users u
left join companies c on u.email like '%@' || c.slug || '.test'
where not u.raw_user_meta_data ? 'is_customer';

insert into user_roles (user_id, company_id, role)
select user_id, company_id, split_part(email, '@', 1) from profiles where company_id is not null;

-- Waiters, cooks and the branch manager work in one house, everybody else wherever they are needed.
insert into user_branches (user_id, branch_id)
select r.user_id, b.id
from user_roles r
join branches b on b.company_id = r.company_id
where b.display_order = 0 or r.role not in ('encargado', 'mesero', 'cocinero', 'sin_rol');

-- The administration has made them, and may set their passwords anew.
update auth.users u set raw_app_meta_data = u.raw_app_meta_data || '{"clave_ajena": true}'
from user_roles r where r.user_id = u.id and r.role <> 'admin';

insert into platform_admins (user_id) select id from auth.users where email = 'operador@tavrix.test';
