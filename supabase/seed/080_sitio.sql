-- The public sites: their texts and the published home pages. {archivos} stands for the restaurant's own pictures, {platillos} for
-- those of its dishes.

create table semilla.sitios (empresa text, textos text, sitio text);
insert into semilla.sitios values ('demo', $textos$
{"hero": {"kicker": "Taquería y cantina", "title": "Aquí manda la lumbre",
  "subtitle": "Tacos al carbón, salsas de molcajete y mezcal. A cualquier hora, como debe ser."},
"about": {"title": "Nacimos alrededor de un comal",
  "subtitle": "Y desde entonces no lo hemos dejado enfriar.",
  "body": "En 2011 pusimos un trompo, un comal y doce sillas prestadas en la calle del Mezquite. La primera noche vendimos ciento cuarenta tacos y se nos acabó la salsa.\n\nHoy somos dos casas, una en la Roma y otra en Cancún, pero el pastor se sigue marinando doce horas, la masa llega del molino cada mañana y la salsa se muele en piedra.\n\nSi es tu primera vez, pide de pastor y de suadero. Si ya nos conoces, ya sabes dónde está tu mesa.",
  "values": [{"title": "Lumbre de verdad", "text": "Carbón de mezquite y paciencia. Nada sale de un microondas."},
    {"title": "Maíz con nombre", "text": "Compramos maíz criollo a tres familias de Tlaxcala."},
    {"title": "Aquí cabes", "text": "Con familia, con perro o con hambre de madrugada."}]},
"faq": [{"q": "¿De verdad están abiertos las 24 horas?", "a": "En Roma Norte sí, todos los días. En Cancún cerramos a las 11:30 de la noche."},
  {"q": "¿Qué tan picantes son las salsas?", "a": "La verde saluda, la roja platica y la de habanero discute. Siempre van aparte."},
  {"q": "¿Tienen opciones sin carne?", "a": "Taco de hongos, quesadilla de flor, esquites y guacamole. Nadie se va con hambre."},
  {"q": "¿Puedo apartar mesa?", "a": "Para más de ocho personas, escríbenos por WhatsApp y te guardamos el patio."}],
"seo": {"title": "Tacos al carbón y cantina", "description": "Taquería y cantina en la Roma Norte y Cancún: pastor, suadero, arrachera, molcajetes y mezcal. Pide en línea o ven a vernos.",
  "og_image_url": "{archivos}/sitio-portada-1280.webp"},
"privacy": {"updated_label": "2 de diciembre de 2026", "body": "Usamos tu nombre, teléfono y dirección solo para preparar y entregar tus pedidos, y para avisarte de promociones si así lo quisiste.\n\nNo vendemos tus datos. Para verlos, corregirlos o borrarlos, escribe a hola@comalbravo.test."}}
$textos$, $sitio$
{"version": 1,
"tema": {"id": "tradicional", "modo": "claro", "colores": {"primario": "#b93a1e", "secundario": "#2a1a10", "acento": "#f3a43c"}},
"secciones": [
{"id": "hero-1", "tipo": "hero", "visible": true, "datos": {"kicker": "Taquería y cantina desde 2011", "titulo": "Aquí manda la lumbre", "subtitulo": "Tacos al carbón, salsas de molcajete y mezcal. A cualquier hora, como debe ser.", "estilo": "imagen_completa", "cta": "pedir", "imagen_url": "{archivos}/sitio-portada-2400.webp"}, "estilo": {"alto": "alto", "foco_x": 62, "foco_y": 45}},
{"id": "destacados-1", "tipo": "destacados", "visible": true, "datos": {"titulo": "Los que se acaban primero", "subtitulo": "Si dudas, empieza por aquí."}},
{"id": "propuesta-1", "tipo": "propuesta", "visible": true, "datos": {"titulo": "Por qué vuelven", "items": [{"icono": "Flame", "titulo": "Carbón de mezquite", "texto": "El humo también es ingrediente."}, {"icono": "Leaf", "titulo": "Maíz criollo", "texto": "Molido cada mañana, a tres cuadras."}, {"icono": "Clock", "titulo": "Abierto de madrugada", "texto": "En la Roma no cerramos nunca."}]}},
{"id": "menu-preview-1", "tipo": "menu_preview", "visible": true, "datos": {"titulo": "La carta", "subtitulo": "Pide para llevar, a domicilio o ven por ellos calientitos."}},
{"id": "promocion-1", "tipo": "promocion", "visible": true, "datos": {"titulo": "Martes de pastor: 2x1", "texto": "Todo el martes, hasta que el trompo aguante. En sucursal y para llevar.", "cta_texto": "Ver promociones", "cta": "menu"}},
{"id": "historia-1", "tipo": "historia", "visible": true, "datos": {"titulo": "Un comal, doce sillas prestadas", "texto": "La primera noche vendimos ciento cuarenta tacos y se nos acabó la salsa.\n\nDesde entonces compramos más chile. Lo demás sigue igual: pastor de doce horas, masa del día y salsa molida en piedra.", "imagen_url": "{archivos}/sitio-historia-1280.webp"}},
{"id": "galeria-1", "tipo": "galeria", "visible": true, "datos": {"titulo": "Del comal a tu mesa", "imagenes": [
  {"url": "{platillos}/molcajete-bravo.webp", "alt": "Molcajete bravo, todavía burbujeando"}, {"url": "{platillos}/guacamole-en-molcajete.webp", "alt": "Guacamole machacado en la mesa"},
  {"url": "{platillos}/tlayuda-brava.webp", "alt": "Tlayuda brava"}, {"url": "{platillos}/esquites-de-la-esquina.webp", "alt": "Esquites de la esquina"},
  {"url": "{platillos}/margarita-de-tamarindo.webp", "alt": "Margarita de tamarindo"}, {"url": "{platillos}/churros-con-cajeta.webp", "alt": "Churros con cajeta"}]}},
{"id": "resenas-1", "tipo": "resenas", "visible": true, "datos": {}},
{"id": "faq-1", "tipo": "faq", "visible": true, "datos": {"titulo": "Lo que siempre nos preguntan"}},
{"id": "ubicacion-1", "tipo": "ubicacion", "visible": true, "datos": {"titulo": "Dos casas, la misma lumbre", "texto": "En la Roma Norte y en el centro de Cancún."}},
{"id": "cta-final-1", "tipo": "cta_final", "visible": true, "datos": {"titulo": "¿Ya se te antojó?", "texto": "El trompo está girando.", "cta": "pedir"}}]}
$sitio$), ('otro', $textos$
{"hero": {"kicker": "Barra de sushi", "title": "La costa, a la hora de comer",
  "subtitle": "Rollos, ramen y pescado que llega de Nayarit cada mañana."},
"about": {"title": "Doce lugares frente al pescado",
  "subtitle": "Una barra pequeña con mucha marea.",
  "body": "Marea Alta empezó como una cena de los jueves en casa de Sofía: arroz, salmón y demasiados invitados. Cuando ya no cupieron, abrimos la barra.\n\nTrabajamos con una sola pescadería de San Blas. Si hoy no hubo buen atún, hoy no hay atún.",
  "values": [{"title": "Pescado del día", "text": "Lo que llega en la mañana se acaba en la noche."},
    {"title": "Arroz tibio", "text": "Se avinagra cada dos horas. Se nota."}]},
"faq": [{"q": "¿Tienen rollos sin pescado crudo?", "a": "Más de la mitad. El Manzanillo, el Volcán y el Huerto son buen comienzo."},
  {"q": "¿El ramen se puede pedir a domicilio?", "a": "Sí: mandamos caldo y fideos por separado para que llegue perfecto."}],
"seo": {"title": "Sushi y ramen en Providencia", "description": "Barra de sushi en Guadalajara: rollos, nigiri, poke y ramen de la casa. Pide en línea a domicilio o para recoger.",
  "og_image_url": "{archivos}/sitio-portada-1280.webp"}}
$textos$, $sitio$
{"version": 1,
"tema": {"id": "moderno", "modo": "oscuro", "colores": {"primario": "#0f766e", "secundario": "#17323a", "acento": "#f4814f"}},
"secciones": [
{"id": "hero-1", "tipo": "hero", "visible": true, "datos": {"kicker": "Barra de sushi en Providencia", "titulo": "La costa, a la hora de comer", "subtitulo": "Rollos, ramen y pescado que llega de Nayarit cada mañana.", "estilo": "dividido", "cta": "pedir", "imagen_url": "{archivos}/sitio-portada-2400.webp"}, "estilo": {"foco_x": 70, "foco_y": 45}},
{"id": "destacados-1", "tipo": "destacados", "visible": true, "datos": {"titulo": "Lo que más sale de la barra"}},
{"id": "historia-1", "tipo": "historia", "visible": true, "datos": {"titulo": "Doce lugares frente al pescado", "texto": "Empezamos con una cena de los jueves y demasiados invitados.\n\nHoy la barra tiene doce lugares y una regla: si no hubo buen atún, no hay atún.", "imagen_url": "{archivos}/sitio-historia-1280.webp"}},
{"id": "menu-preview-1", "tipo": "menu_preview", "visible": true, "datos": {"titulo": "Nuestra carta", "subtitulo": "Elige y pide en línea."}},
{"id": "banner-1", "tipo": "banner", "visible": true, "datos": {"kicker": "Todos los jueves", "titulo": "Ramen al 2x1", "texto": "Caldo de dieciocho horas, por partida doble.", "cta": "menu", "cta_texto": "Ver el menú"}, "estilo": {"fondo": "color", "fondo_color": "#0f766e"}},
{"id": "ubicacion-1", "tipo": "ubicacion", "visible": true, "datos": {"titulo": "Encuéntranos", "texto": "A dos cuadras del parque."}},
{"id": "cta-final-1", "tipo": "cta_final", "visible": true, "datos": {"titulo": "La barra está servida", "texto": "Pide ahora y recógelo en veinticinco minutos.", "cta": "pedir"}}]}
$sitio$);

update semilla.sitios s
set textos = replace(textos, '{archivos}', semilla.archivo('company-assets', c.id, 'branding')),
  sitio = replace(replace(sitio, '{archivos}', semilla.archivo('company-assets', c.id, 'branding')),
    '{platillos}', semilla.archivo('product-images', c.id, 'productos'))
from companies c where c.slug = s.empresa;

insert into company_content (company_id, content)
select c.id, privado.contenido_con_sitio(s.textos::json, s.sitio::json)
from semilla.sitios s join companies c on c.slug = s.empresa;
insert into sitio_versiones (company_id, origen, sitio, created_at)
select c.id, 'editor', s.sitio::json, now() - interval '30 days'
from semilla.sitios s join companies c on c.slug = s.empresa;
insert into sitio_editor_borradores (company_id, sitio)
select c.id, s.sitio::json from semilla.sitios s join companies c on c.slug = s.empresa;

-- One branch shows a picture, the other one its map.
update branches set pagina = pagina || jsonb_build_object('imagen',
  semilla.archivo('company-assets', company_id, 'branding/sitio-portada-1280.webp')) where slug = 'roma-norte';

-- Reviews as Google would give them; nobody is asked for them anew.
insert into company_integrations (company_id, provider, enabled, config)
select id, 'google_places', true, '{"place_id": "de-muestra"}' from companies where slug = 'demo'
on conflict (company_id, provider) do update set config = excluded.config;
insert into resenas_google (company_id, place_id, leidas_en, respuesta)
select id, 'de-muestra', 'infinity', $resenas$
{"rating": 4.7, "total": 1284, "reviews": [
{"author": "Mariana Olvera", "rating": 5, "time": "hace una semana", "text": "Llegamos a las dos de la mañana y había fila. Valió cada minuto: el pastor sale con la orilla doradita y la piña apenas tibia. La salsa roja no es broma."},
{"author": "Toño Garcés", "rating": 5, "time": "hace 2 semanas", "text": "El molcajete alcanza para tres si vienen con hambre. Lo pedí por la página y llegó todavía burbujeando."},
{"author": "Lucía Barragán", "rating": 4, "time": "hace un mes", "text": "Los sábados hay que esperar mesa, pero te acercan un mezcal mientras. El taco de hongos está al nivel de los de carne, y eso que no soy vegetariana."}]}
$resenas$ from companies where slug = 'demo';

-- Asked for by the sushi bar without proof: whoever connects it to the taquería is told how to prove whose it is.
insert into company_domains (company_id, host)
select id, 'www.comalbravo.com' from companies where slug <> 'demo';
