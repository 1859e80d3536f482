-- What both restaurants sell, and where it is prepared.

insert into work_areas (id, branch_id, name, pin_code)
select semilla.id('area/' || v.sucursal || '/' || v.area), b.id, v.area, v.pin
from (values
  ('roma-norte', 'Parrilla', '1111'), ('roma-norte', 'Cocina', '2222'), ('roma-norte', 'Barra', '3333'),
  ('cancun-centro', 'Parrilla', '1111'), ('cancun-centro', 'Cocina', '2222'), ('cancun-centro', 'Barra', '3333'),
  ('providencia', 'Barra de sushi', '1111'), ('providencia', 'Cocina caliente', '2222'),
  ('providencia', 'Bebidas', '3333')
) as v (sucursal, area, pin)
join branches b on b.slug = v.sucursal;

-- The start of the server prints these, too: who sees every round, who crosses dishes off, and what opens a tablet.
insert into privado.pines_cocina (branch_id, general, expedidor)
select id, extensions.crypt('4444', extensions.gen_salt('bf', 8)), extensions.crypt('5555', extensions.gen_salt('bf', 8))
from branches;
select cocina_guardar_codigo(id, '*', '246810') from companies;

insert into categories (id, company_id, name, icon, display_order)
select semilla.id('categoria/' || v.empresa || '/' || v.categoria), c.id, v.categoria, v.icono, v.orden
from (values
  ('demo', 'Tacos', 'beef', 0), ('demo', 'Del comal', 'utensils', 1), ('demo', 'Entradas', 'utensils', 2),
  ('demo', 'Platos fuertes', 'soup', 3), ('demo', 'Combos', 'utensils', 4), ('demo', 'Postres', 'cake', 5),
  ('demo', 'Bebidas', 'coffee', 6), ('demo', 'Cantina', 'coffee', 7),
  ('otro', 'Entradas', 'utensils', 0), ('otro', 'Rollos', 'utensils', 1), ('otro', 'Barra fría', 'utensils', 2),
  ('otro', 'Arroces y fideos', 'soup', 3), ('otro', 'Combos', 'utensils', 4), ('otro', 'Postres', 'cake', 5),
  ('otro', 'Bebidas', 'coffee', 6)
) as v (empresa, categoria, icono, orden)
join companies c on c.slug = v.empresa;

-- `gusto` tells how often a dish is ordered: the past sales go by it.
create table semilla.carta (
  empresa text, categoria text, slug text, nombre text, precio numeric, gusto integer, area text, descripcion text
);
insert into semilla.carta values
  ('demo', 'Tacos', 'taco-al-pastor', 'Taco al pastor', 29, 30, 'Parrilla',
    'Del trompo al plato: cerdo marinado en achiote y guajillo, piña asada, cebolla y cilantro.'),
  ('demo', 'Tacos', 'taco-de-suadero', 'Taco de suadero', 29, 20, 'Parrilla',
    'Suadero confitado seis horas y dorado en la plancha. Pide la salsa verde, no te vas a arrepentir.'),
  ('demo', 'Tacos', 'taco-de-arrachera', 'Taco de arrachera', 45, 14, 'Parrilla',
    'Arrachera al carbón en tortilla de harina con aguacate y un toque de sal de grano.'),
  ('demo', 'Tacos', 'taco-de-cochinita', 'Taco de cochinita pibil', 34, 11, 'Cocina',
    'Cocinada en hoja de plátano toda la noche, con cebolla morada curtida y habanero al lado.'),
  ('demo', 'Tacos', 'taco-de-pescado', 'Taco de pescado capeado', 46, 8, 'Cocina',
    'Pescado blanco en capeado ligero de cerveza, col crujiente y crema de chipotle.'),
  ('demo', 'Tacos', 'taco-gobernador', 'Taco gobernador', 52, 7, 'Parrilla',
    'Camarón, poblano y queso Oaxaca fundido dentro de una tortilla bien dorada.'),
  ('demo', 'Tacos', 'taco-de-hongos', 'Taco de hongos al epazote', 32, 5, 'Parrilla',
    'Setas y champiñones con epazote y ajo en tortilla azul. Sin carne y sin extrañarla.'),
  ('demo', 'Del comal', 'quesadilla-de-flor-de-calabaza', 'Quesadilla de flor de calabaza', 64, 7, 'Parrilla',
    'Masa azul hecha al momento, flor fresca, quesillo y rajas.'),
  ('demo', 'Del comal', 'gringa', 'Gringa', 82, 9, 'Parrilla',
    'Dos tortillas de harina abrazando queso fundido y la carne que tú elijas.'),
  ('demo', 'Del comal', 'sopes-de-chorizo', 'Sopes de chorizo (3)', 92, 5, 'Cocina',
    'Masa gruesa y crujiente, frijoles de la olla, chorizo verde, crema y queso fresco.'),
  ('demo', 'Del comal', 'tlayuda-brava', 'Tlayuda Brava', 158, 4, 'Parrilla',
    'Del tamaño de un sombrero: asiento, frijol negro, quesillo, aguacate y tu carne al carbón.'),
  ('demo', 'Del comal', 'volcan-de-costilla', 'Volcán de costilla', 48, 6, 'Parrilla',
    'Tortilla tostada directo a la brasa, queso gratinado y costilla picada.'),
  ('demo', 'Del comal', 'orden-de-tortillas', 'Orden de tortillas', 15, 0, 'Parrilla',
    'Diez tortillas recién hechas.'),
  ('demo', 'Entradas', 'guacamole-en-molcajete', 'Guacamole en molcajete', 119, 8, 'Cocina',
    'Machacado en la mesa, con jitomate, serrano y totopos de la casa.'),
  ('demo', 'Entradas', 'queso-fundido', 'Queso fundido con chorizo', 109, 6, 'Cocina',
    'Burbujeante y con costra, como debe ser. Llega con tortillas de harina.'),
  ('demo', 'Entradas', 'esquites-de-la-esquina', 'Esquites de la esquina', 59, 6, 'Cocina',
    'Elote tierno con epazote, mayonesa, queso, limón y del chile que sí pica.'),
  ('demo', 'Entradas', 'frijoles-charros', 'Frijoles charros', 55, 4, 'Cocina',
    'De olla de barro, con tocino, chorizo y cilantro.'),
  ('demo', 'Platos fuertes', 'pozole-rojo', 'Pozole rojo', 129, 6, 'Cocina',
    'Maíz reventado y caldo de guajillo. Con su rábano, lechuga, orégano y tostadas.'),
  ('demo', 'Platos fuertes', 'enchiladas-de-mole', 'Enchiladas de mole', 152, 5, 'Cocina',
    'Mole de veintidós ingredientes sobre pollo deshebrado, ajonjolí y cebolla morada.'),
  ('demo', 'Platos fuertes', 'chilaquiles-verdes', 'Chilaquiles verdes', 115, 7, 'Cocina',
    'Totopos gruesos que aguantan la salsa, crema, queso y la proteína que te cure.'),
  ('demo', 'Platos fuertes', 'molcajete-bravo', 'Molcajete Bravo para dos', 395, 3, 'Parrilla',
    'Piedra hirviendo con arrachera, nopal, queso panela, cebollitas y salsa borracha.'),
  ('demo', 'Combos', 'charola-brava', 'Charola Brava', 365, 0, 'Parrilla',
    'Doce tacos a tu gusto, tres salsas y limones para toda la mesa.'),
  ('demo', 'Combos', 'combo-de-mediodia', 'Combo de mediodía', 119, 0, 'Parrilla',
    'Tres tacos y un agua fresca grande. La pausa que merece tu día.'),
  ('demo', 'Postres', 'churros-con-cajeta', 'Churros con cajeta', 72, 5, 'Cocina',
    'Recién salidos del aceite, azúcar con canela y cajeta quemada para remojar.'),
  ('demo', 'Postres', 'flan-de-elote', 'Flan de elote', 68, 4, 'Cocina',
    'Cremoso, con caramelo oscuro y un puñito de granos dulces.'),
  ('demo', 'Postres', 'nieve-de-garrafa', 'Nieve de garrafa', 55, 3, 'Barra',
    'Tres bolas: tuna, coco y limón con hierbabuena.'),
  ('demo', 'Bebidas', 'agua-de-jamaica', 'Agua de jamaica', 38, 14, 'Barra',
    'Flor infusionada en casa, poca azúcar y mucho hielo.'),
  ('demo', 'Bebidas', 'agua-de-horchata', 'Agua de horchata', 38, 12, 'Barra',
    'Arroz, almendra y canela recién rallada.'),
  ('demo', 'Bebidas', 'cafe-de-olla', 'Café de olla', 36, 5, 'Barra',
    'Con piloncillo, canela y cáscara de naranja.'),
  ('demo', 'Bebidas', 'refresco-de-vidrio', 'Refresco de vidrio', 34, 13, 'Barra',
    'Toronja, tamarindo o mandarina, bien frío.'),
  ('demo', 'Cantina', 'margarita-de-tamarindo', 'Margarita de tamarindo', 129, 6, 'Barra',
    'Tequila reposado, pulpa de tamarindo y escarcha de sal con chile.'),
  ('demo', 'Cantina', 'michelada', 'Michelada', 98, 8, 'Barra',
    'Cerveza clara, limón, salsas negras y tarro escarchado.'),
  ('demo', 'Cantina', 'mezcal-con-naranja', 'Mezcal con naranja', 105, 5, 'Barra',
    'Espadín joven de palenque chico, naranja y sal de gusano.'),
  ('demo', 'Cantina', 'paloma-brava', 'Paloma Brava', 118, 7, 'Barra',
    'Tequila blanco, toronja recién exprimida y un golpe de chile serrano.'),

  ('otro', 'Entradas', 'edamames-con-sal-de-mar', 'Edamames con sal de mar', 72, 8, 'Cocina caliente',
    'Vainas al vapor con sal de Colima. Se acaban antes de que llegue lo demás.'),
  ('otro', 'Entradas', 'gyozas-de-cerdo', 'Gyozas de cerdo (5)', 98, 9, 'Cocina caliente',
    'Doradas por abajo, suaves por arriba, con ponzu de la casa.'),
  ('otro', 'Entradas', 'kushiages-de-queso', 'Kushiages de queso', 92, 7, 'Cocina caliente',
    'Brochetas empanizadas que se estiran al morder. Con salsa agridulce picante.'),
  ('otro', 'Rollos', 'rollo-manzanillo', 'Rollo Manzanillo', 142, 12, 'Barra de sushi',
    'Camarón empanizado, queso crema y pepino bajo láminas de mango Manila.'),
  ('otro', 'Rollos', 'rollo-dragon-verde', 'Rollo Dragón Verde', 149, 10, 'Barra de sushi',
    'Anguila glaseada y pepino cubiertos de aguacate. El favorito de los jueves.'),
  ('otro', 'Rollos', 'rollo-doble-salmon', 'Rollo Doble Salmón', 165, 9, 'Barra de sushi',
    'Salmón adentro, salmón afuera y una rodajita de serrano encima.'),
  ('otro', 'Rollos', 'rollo-volcan', 'Rollo Volcán', 158, 8, 'Barra de sushi',
    'Horneado con tampico de cangrejo y mayonesa de chipotle hasta que burbujea.'),
  ('otro', 'Rollos', 'rollo-atun-picante', 'Rollo Atún Picante', 152, 7, 'Barra de sushi',
    'Atún con sriracha y ajonjolí, rodeado de masago que truena.'),
  ('otro', 'Rollos', 'rollo-huerto', 'Rollo Huerto', 118, 4, 'Barra de sushi',
    'Aguacate, zanahoria, espárrago y pimiento asado. Todo del mercado de Abastos.'),
  ('otro', 'Barra fría', 'nigiri-de-salmon', 'Nigiri de salmón (2)', 82, 6, 'Barra de sushi',
    'Arroz tibio, salmón frío y un soplo de ralladura de limón.'),
  ('otro', 'Barra fría', 'nigiri-de-atun', 'Nigiri de atún (2)', 88, 5, 'Barra de sushi',
    'Lomo de atún aleta amarilla con soya añejada.'),
  ('otro', 'Barra fría', 'sashimi-mixto', 'Sashimi mixto (12)', 229, 3, 'Barra de sushi',
    'Salmón, atún y pescado blanco del día sobre hielo y rábano.'),
  ('otro', 'Arroces y fideos', 'yakimeshi', 'Yakimeshi', 99, 9, 'Cocina caliente',
    'Arroz salteado a fuego alto con verduras, huevo y lo que más se te antoje.'),
  ('otro', 'Arroces y fideos', 'poke-marea', 'Poke Marea', 165, 7, 'Barra de sushi',
    'Arroz, mango, edamame, pepino, aguacate y pescado en cubos con ajonjolí tostado.'),
  ('otro', 'Arroces y fideos', 'ramen-de-la-casa', 'Ramen de la casa', 172, 8, 'Cocina caliente',
    'Caldo de dieciocho horas, panceta glaseada, huevo de yema suave y fideo firme.'),
  ('otro', 'Arroces y fideos', 'yakisoba-de-pollo', 'Yakisoba de pollo', 138, 5, 'Cocina caliente',
    'Fideos al wok con col, zanahoria y pollo en salsa dulce y ahumada.'),
  ('otro', 'Combos', 'charola-marea', 'Charola Marea', 399, 0, 'Barra de sushi',
    'Tres rollos a elegir, jengibre y wasabi. Para dos con hambre o tres muy educados.'),
  ('otro', 'Postres', 'mochis-de-temporada', 'Mochis de temporada (3)', 84, 5, 'Bebidas',
    'Rellenos de helado: fresa, matcha y vainilla de Papantla.'),
  ('otro', 'Postres', 'helado-tempura', 'Helado tempura', 92, 4, 'Cocina caliente',
    'Caliente por fuera, helado por dentro, chocolate encima.'),
  ('otro', 'Bebidas', 'te-verde-con-yuzu', 'Té verde con yuzu', 48, 10, 'Bebidas',
    'Infusión fría de sencha con un toque cítrico.'),
  ('otro', 'Bebidas', 'limonada-de-lichi', 'Limonada de lichi', 52, 9, 'Bebidas',
    'Lichis enteros, limón y agua mineral.'),
  ('otro', 'Bebidas', 'cerveza-clara', 'Cerveza clara', 58, 7, 'Bebidas',
    'Botella de 355 ml, casi congelada.'),
  ('otro', 'Entradas', 'salsa-de-anguila-extra', 'Salsa de anguila extra', 18, 0, 'Barra de sushi',
    'Porción de 60 ml.');

-- Both houses of Comal Bravo have the same areas: a dish goes to the one of the house where it was ordered.
insert into products (id, company_id, category_id, slug, name, description, price, image_url, work_area_id, areas_extra)
select semilla.id('producto/' || p.slug), c.id, semilla.id('categoria/' || p.empresa || '/' || p.categoria), p.slug,
  p.nombre, p.descripcion, p.precio, semilla.archivo('product-images', c.id, 'productos/' || p.slug || '.webp'),
  areas.ids[1], nullif(areas.ids[2:], '{}')
from semilla.carta p
join companies c on c.slug = p.empresa
cross join lateral (
  select array_agg(a.id order by b.display_order) as ids
  from work_areas a join branches b on b.id = a.branch_id
  where b.company_id = c.id and a.name = p.area
) areas;

update products set is_featured = true where slug in ('taco-al-pastor', 'gringa', 'molcajete-bravo', 'taco-gobernador',
  'guacamole-en-molcajete', 'churros-con-cajeta', 'rollo-manzanillo', 'rollo-dragon-verde', 'ramen-de-la-casa',
  'poke-marea', 'gyozas-de-cerdo', 'charola-marea');
update products p set etiqueta = v.etiqueta, price_before = v.antes
from (values
  ('taco-de-hongos', 'Vegetariano', null), ('quesadilla-de-flor-de-calabaza', 'De temporada', null),
  ('charola-brava', 'Para compartir', 420), ('taco-de-cochinita', 'Pica', null), ('rollo-huerto', 'Vegetariano', null),
  ('charola-marea', 'Para compartir', 448), ('rollo-atun-picante', 'Pica', null), ('ramen-de-la-casa', 'Nuevo', null)
) as v (slug, etiqueta, antes)
where p.slug = v.slug;
update products set internal_only = true where slug in ('orden-de-tortillas', 'salsa-de-anguila-extra');
update products set no_va_a_cocina = true, work_area_id = null, areas_extra = null where slug = 'refresco-de-vidrio';
update products set no_disponible_en = array(select id from branches where slug = 'cancun-centro')
where slug = 'quesadilla-de-flor-de-calabaza';

insert into product_proteins (company_id, product_id, name, price, sort_order)
select p.company_id, p.id, v.nombre, v.precio, v.orden
from (values
  ('gringa', 'Pastor', 82, 1), ('gringa', 'Pollo adobado', 82, 2), ('gringa', 'Arrachera', 98, 3),
  ('tlayuda-brava', 'Chorizo', 158, 1), ('tlayuda-brava', 'Cecina', 172, 2), ('tlayuda-brava', 'Arrachera', 189, 3),
  ('pozole-rojo', 'Pollo', 129, 1), ('pozole-rojo', 'Cerdo', 139, 2),
  ('chilaquiles-verdes', 'Huevo', 115, 1), ('chilaquiles-verdes', 'Pollo', 128, 2),
  ('chilaquiles-verdes', 'Arrachera', 169, 3),
  ('yakimeshi', 'Verduras', 99, 1), ('yakimeshi', 'Pollo', 119, 2), ('yakimeshi', 'Camarón', 142, 3),
  ('poke-marea', 'Salmón', 165, 1), ('poke-marea', 'Atún', 172, 2), ('poke-marea', 'Tofu dorado', 149, 3)
) as v (slug, nombre, precio, orden)
join products p on p.slug = v.slug;
update products p set price = (select min(price) from product_proteins r where r.product_id = p.id)
where exists (select from product_proteins r where r.product_id = p.id);

insert into product_armado (company_id, product_id, category_id, nombre, cantidad, orden, productos)
select p.company_id, p.id, semilla.id('categoria/' || v.categoria), v.nombre, v.cantidad, v.orden,
  (select array_agg(semilla.id('producto/' || opcion)) from unnest(v.solo) opcion)
from (values
  ('charola-brava', 'demo/Tacos', 'Tus doce tacos', 12, 1,
    '{taco-al-pastor,taco-de-suadero,taco-de-cochinita,taco-de-hongos}'::text[]),
  ('combo-de-mediodia', 'demo/Tacos', 'Tus tacos', 3, 1,
    '{taco-al-pastor,taco-de-suadero,taco-de-cochinita,taco-de-hongos}'),
  ('combo-de-mediodia', 'demo/Bebidas', 'Tu agua', 1, 2, '{agua-de-jamaica,agua-de-horchata}'),
  ('charola-marea', 'otro/Rollos', 'Tus rollos', 3, 1, null)
) as v (slug, categoria, nombre, cantidad, orden, solo)
join products p on p.slug = v.slug;

-- ---------------------------------------------------------------------------------------------------------
-- Promotions: whatever the day, one of them is on.

create table semilla.promociones (
  empresa text, nombre text, descripcion text, tipo text, precio numeric, dias text[], domicilio boolean,
  categoria text, cantidad integer, etiqueta text, participantes text[]
);
insert into semilla.promociones values
  ('demo', 'Martes de pastor 2x1', 'Por cada taco al pastor te llevas otro. Todo el martes, hasta que el trompo aguante.',
    'discount_cheapest', 0, '{martes}', false, 'Tacos', 2, 'Taco al pastor', '{taco-al-pastor}'),
  ('demo', 'Jueves de cantina 2x1', 'Margaritas y palomas al dos por uno. Trae a quien te debe una.',
    'discount_cheapest', 0, '{jueves}', false, 'Cantina', 2, 'Coctel', '{margarita-de-tamarindo,paloma-brava}'),
  ('demo', 'Postre 2x1 de fin de semana', 'El segundo postre va por la casa.',
    'discount_cheapest', 0, '{viernes,sabado,domingo}', true, 'Postres', 2, 'Postre',
    '{churros-con-cajeta,flan-de-elote,nieve-de-garrafa}'),
  ('demo', 'Aguas 3x2', 'Tres aguas frescas, pagas dos.',
    'discount_cheapest', 0, '{lunes,miercoles}', true, 'Bebidas', 3, 'Agua fresca', '{agua-de-jamaica,agua-de-horchata}'),
  ('demo', '2 gringas x $149', 'Dos gringas de pastor o de pollo por un solo precio.',
    'fixed_price', 149, '{}', true, 'Del comal', 2, 'Gringa', '{gringa}'),
  ('otro', 'Rollos 3x2', 'Tres rollos, pagas los dos más altos.',
    'discount_cheapest', 0, '{lunes,martes,miercoles}', true, 'Rollos', 3, 'Rollo',
    '{rollo-manzanillo,rollo-dragon-verde,rollo-volcan,rollo-huerto}'),
  ('otro', 'Jueves de ramen 2x1', 'Dos tazones humeantes por el precio de uno.',
    'discount_cheapest', 0, '{jueves}', false, 'Arroces y fideos', 2, 'Ramen', '{ramen-de-la-casa}'),
  ('otro', 'Mochis 2x1', 'Para cerrar dulce el fin de semana.',
    'discount_cheapest', 0, '{viernes,sabado,domingo}', true, 'Postres', 2, 'Mochis', '{mochis-de-temporada}'),
  ('otro', '2 rollos x $259', 'Elige dos de los participantes.',
    'fixed_price', 259, '{}', true, 'Rollos', 2, 'Rollo', '{rollo-manzanillo,rollo-dragon-verde,rollo-huerto}');

insert into promotions (id, company_id, name, description, promotion_type, price, valid_days, valid_delivery,
  valid_from_time, valid_until_time)
select semilla.id('promocion/' || p.nombre), c.id, p.nombre, p.descripcion, p.tipo, p.precio, p.dias, p.domicilio,
  case when p.categoria = 'Cantina' then '18:00'::time end, case when p.categoria = 'Cantina' then '23:00'::time end
from semilla.promociones p join companies c on c.slug = p.empresa;

insert into promotion_items (company_id, promotion_id, category_id, quantity, item_label, must_be_participant)
select c.id, semilla.id('promocion/' || p.nombre), semilla.id('categoria/' || p.empresa || '/' || p.categoria),
  p.cantidad, p.etiqueta, true
from semilla.promociones p join companies c on c.slug = p.empresa;

insert into product_promotions (company_id, product_id, promotion_id)
select c.id, semilla.id('producto/' || platillo), semilla.id('promocion/' || p.nombre)
from semilla.promociones p join companies c on c.slug = p.empresa, unnest(p.participantes) platillo;
update products set participates_in_promos = true where id in (select product_id from product_promotions);

insert into menu_banners (company_id, image_url, title, link_url, sort_order)
select c.id, semilla.archivo('menu-banners', c.id, 'banners/' || v.imagen || '.webp'), v.titulo, v.enlace, v.orden
from (values
  ('demo', 'martes-de-pastor', 'Martes de pastor: 2x1 todo el día', '/promociones', 1),
  ('demo', 'molcajete-para-dos', 'Molcajete Bravo: la piedra que se comparte', '/producto/molcajete-bravo', 2),
  ('demo', 'noches-de-cantina', 'Noches de cantina, de jueves a sábado', '/promociones', 3),
  ('otro', 'charola-para-compartir', 'Charola Marea: tres rollos a tu gusto', '/producto/charola-marea', 1),
  ('otro', 'jueves-de-ramen', 'Jueves de ramen: 2x1', '/promociones', 2)
) as v (empresa, imagen, titulo, enlace, orden)
join companies c on c.slug = v.empresa;
