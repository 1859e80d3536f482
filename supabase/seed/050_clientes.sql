-- Customers with their addresses, and the loyalty club.

create table semilla.clientes (empresa text, nombre text, telefono text, domicilio text, entre text, socio boolean);
insert into semilla.clientes values
  ('demo', 'Andrea Villalobos', '5501226478', 'Calle Nopalera 32, int. 4, Roma Norte', 'Mezquite y Huizache', true),
  ('demo', 'Jorge Luis Pineda', '5501663095', 'Privada del Olmo 118, Condesa', null, true),
  ('demo', 'Carmen Tostado', '5501990241', 'Calle Biznaga 77, Roma Sur', 'Ocote y Encino', true),
  ('demo', 'Miguel Ángel Reyna', '5501347712', 'Av. de las Jacarandas 401, dep. 12, Juárez', null, true),
  ('demo', 'Fabiola Escamilla', '5501885530', 'Calle Colorín 9, Condesa', 'Olmo y Fresno', true),
  ('demo', 'Ernesto Quiroz', '5501708864', 'Calle del Mezquite 310, Roma Norte', null, false),
  ('demo', 'Regina Alcocer', '5501512206', 'Cerrada Capulín 15, Hipódromo', 'Colorín y Zapote', true),
  ('demo', 'Tomás Arredondo', '5501094473', 'Calle Zapote 240, dep. 3, Hipódromo', null, false),
  ('demo', 'Lupita Carranza', '5501431987', 'Calle Huizache 66, Roma Norte', null, true),
  ('demo', 'Santiago Múgica', '5501650328', 'Av. de las Jacarandas 1022, Juárez', 'Ocote y Pirul', false),
  ('demo', 'Ivonne Palma', '5501273659', 'Calle Pirul 18, Juárez', null, true),
  ('demo', 'Rubén Darío Lira', '5501829014', 'Calle Ocote 501, Roma Sur', null, false),
  ('demo', 'Oficinas Torre Fresno', '5501117702', 'Calle Fresno 88, piso 6, Condesa', null, false),
  ('demo', 'Diana Novelo', '9980455163', 'Calle Caracola 14, Supermanzana 20', null, true),
  ('demo', 'Marco Uc Balam', '9980723308', 'Av. del Caracol 230, Supermanzana 22', 'Estrella y Erizo', true),
  ('demo', 'Hostal Media Luna', '9980618894', 'Calle Estrella 7, Supermanzana 22', null, false),
  ('otro', 'Gabriela Navarro', '3302458821', 'Calle Tabachín 610, Providencia', null, true),
  ('otro', 'Emilio Santoscoy', '3302770316', 'Av. de los Fresnos 2044, dep. 8, Providencia', 'Tabachín y Parota', true),
  ('otro', 'Karla Michel', '3302903345', 'Calle Parota 151, Country Club', null, true),
  ('otro', 'Raúl Ochoa', '3302186609', 'Calle Primavera 92, Chapultepec', null, false),
  ('otro', 'Despacho Arce y Asociados', '3302547770', 'Calle Guamúchil 33, piso 2, Ladrón de Guevara', null, false),
  ('otro', 'Paty Covarrubias', '3302661298', 'Calle Tabachín 1203, Providencia', null, true);

insert into customers (id, company_id, name, phone, email, source, acepta_promos, preferred_payment, cumple, created_at)
select semilla.id('cliente/' || v.telefono), c.id, v.nombre, v.telefono,
  case when v.socio then 'cliente' || right(v.telefono, 4) || '@correo.test' end,
  case when v.socio then 'web' else 'delivery' end, v.socio or null,
  (array['efectivo', 'tarjeta', 'transferencia'])[1 + right(v.telefono, 1)::int % 3],
  case when v.socio then date '1990-01-01' + right(v.telefono, 3)::int * 7 end, now() - interval '50 days'
from semilla.clientes v join companies c on c.slug = v.empresa;

-- One of them has an account on the site.
update customers k
set user_id = u.id, email = u.email, telefono_verificado = true, cuenta_desde = k.created_at
from auth.users u
where u.email = 'cliente@demo.test' and k.id = semilla.id('cliente/' || (u.raw_user_meta_data ->> 'phone'));

-- Around the branch that the area code belongs to.
insert into customer_addresses (company_id, customer_id, address, cross_streets, is_default, latitude, longitude)
select c.id, semilla.id('cliente/' || v.telefono), v.domicilio, v.entre, true,
  b.lat + (right(v.telefono, 2)::int - 50) / 5000.0, b.lng + (substr(v.telefono, 7, 2)::int - 50) / 5000.0
from semilla.clientes v
join companies c on c.slug = v.empresa
join branches b on b.company_id = c.id and left(b.phone, 2) = left(v.telefono, 2);

-- The map of the demo: the streets of its customers, and one that lies too far out.
insert into privado.lugares (direccion, lat, lng)
select privado.en_palabras(split_part(address, ',', 1)), latitude, longitude from customer_addresses
union all values ('calle del faro 12', 19.3021, -99.1009);

insert into club_miembros (customer_id, company_id, codigo, origen, created_at)
select semilla.id('cliente/' || v.telefono), c.id, 'CL-' || left(numero, 4) || '-' || right(numero, 4), 'web',
  now() - interval '48 days'
from semilla.clientes v
join companies c on c.slug = v.empresa
cross join lateral (
  select lpad((('x' || left(md5(v.telefono), 8))::bit(32)::bigint % 100000000)::text, 8, '0') as numero
) n
where v.socio;
insert into club_movimientos (company_id, customer_id, tipo, monto, nota, created_at)
select company_id, customer_id, 'bono', 50, 'Bienvenida', created_at from club_miembros;

insert into cupones (company_id, codigo, porcentaje, es_bienvenida)
select id, case slug when 'demo' then 'BRAVO10' else 'MAREA10' end, 10, true from companies;

-- Card payments go to this server, which stands in for the card service. One restaurant has numbers
-- confirmed by text message; the messages lie in the data folder.
insert into company_integrations (company_id, provider, enabled, config, secret_hint)
select c.id, v.proveedor, true, v.config, case v.proveedor when 'labsmobile' then '{"token": {"set": true}}' else '{}' end::jsonb
from companies c cross join lateral (values
  ('stripe', jsonb_build_object('account_id', 'acct_prueba_' || c.slug)),
  ('labsmobile', '{"verify_signup": true, "username": "demo"}')
) v (proveedor, config)
where v.proveedor <> 'labsmobile' or c.slug = 'otro';

-- Phones with the restaurant's app, and what rang on them. Nobody carries a notice to these: they lie in the data folder.
insert into device_tokens (token, platform, company_id, customer_id, branch_id)
select 'demo-' || right(k.phone, 6), case when right(k.phone, 1)::int % 3 = 0 then 'ios' else 'android' end,
  k.company_id, k.id, b.id
from customers k join branches b on b.company_id = k.company_id and left(b.phone, 2) = left(k.phone, 2)
where k.source = 'web';
insert into push_campaigns (company_id, title, body, target, sent_count, created_at)
select id, v.titulo, v.texto, 'all', 7, now() - v.hace
from companies, (values
  ('🌮 Martes de pastor', 'Pide tres y paga dos, solo hoy en el sitio.', interval '9 days'),
  ('Ya abrimos a las 8', 'Chilaquiles y café de olla desde temprano.', interval '23 days')) v (titulo, texto, hace)
where slug = 'demo';
