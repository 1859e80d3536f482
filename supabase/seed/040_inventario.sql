-- Ingredients with their recipes, what each branch has of them, and the warehouse behind.

insert into suppliers (id, company_id, name, contact_name, contact_phone, email, notes)
select semilla.id('proveedor/' || v.nombre), c.id, v.nombre, v.contacto, v.telefono, v.correo, v.notas
from (values
  ('demo', 'Carnes El Encino', 'Toño Barrera', '5501772093', 'pedidos@encino.test', 'Entrega antes de las 8:00'),
  ('demo', 'Central de Abasto Doña Chuy', 'Jesusa Robledo', '5501450862', null, 'Verdura y fruta; paga los lunes'),
  ('demo', 'Molino La Espiga Azul', 'Raúl Tlatoa', '5501906614', null, 'Masa y tortillas todos los días'),
  ('demo', 'Vinos y Agaves del Valle', 'Nadia Cordero', '5501238870', 'ventas@agaves.test', 'Crédito a 15 días'),
  ('otro', 'Pescadería Mar de Nayarit', 'Beto Covarrubias', '3302114570', 'lonja@nayarit.test', 'Llega en hielo a las 9:30'),
  ('otro', 'Abarrotes Orientales Tanaka', 'Emi Tanaka', '3302887143', 'hola@tanaka.test', 'Pedido mínimo de $1,500')
) as v (empresa, nombre, contacto, telefono, correo, notas)
join companies c on c.slug = v.empresa;

create table semilla.insumos (
  empresa text, nombre text, unidad text, tipo text, costo numeric, rinde numeric, minimo numeric, proveedor text
);
insert into semilla.insumos values
  ('demo', 'Pierna de cerdo', 'g', 'base', 0.118, 0.92, 8000, 'Carnes El Encino'),
  ('demo', 'Suadero', 'g', 'base', 0.132, 0.8, 6000, 'Carnes El Encino'),
  ('demo', 'Arrachera', 'g', 'base', 0.274, 0.9, 5000, 'Carnes El Encino'),
  ('demo', 'Chorizo', 'g', 'base', 0.145, 1, 2500, 'Carnes El Encino'),
  ('demo', 'Pollo', 'g', 'base', 0.096, 0.85, 4000, 'Carnes El Encino'),
  ('demo', 'Camarón', 'g', 'base', 0.238, 0.9, 2500, 'Carnes El Encino'),
  ('demo', 'Queso Oaxaca', 'g', 'base', 0.162, 1, 4000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Cebolla', 'g', 'base', 0.022, 0.9, 5000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Cilantro', 'g', 'base', 0.034, 0.8, 800, 'Central de Abasto Doña Chuy'),
  ('demo', 'Piña', 'g', 'base', 0.024, 0.6, 4000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Aguacate', 'g', 'base', 0.084, 0.7, 6000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Jitomate', 'g', 'base', 0.031, 0.95, 5000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Limón', 'g', 'base', 0.038, 1, 4000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Chile guajillo', 'g', 'base', 0.182, 0.9, 1000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Tortilla de maíz', 'pza', 'base', 0.85, 1, 600, 'Molino La Espiga Azul'),
  ('demo', 'Tortilla de harina', 'pza', 'base', 1.9, 1, 200, 'Molino La Espiga Azul'),
  ('demo', 'Flor de jamaica', 'g', 'base', 0.215, 1, 700, 'Central de Abasto Doña Chuy'),
  ('demo', 'Azúcar', 'g', 'base', 0.028, 1, 5000, 'Central de Abasto Doña Chuy'),
  ('demo', 'Tequila blanco', 'ml', 'base', 0.318, 1, 3000, 'Vinos y Agaves del Valle'),
  ('demo', 'Mezcal espadín', 'ml', 'base', 0.452, 1, 2000, 'Vinos y Agaves del Valle'),
  ('demo', 'Cerveza clara', 'pza', 'base', 16.5, 1, 96, 'Vinos y Agaves del Valle'),
  ('demo', 'Refresco', 'pza', 'base', 12.4, 1, 72, 'Vinos y Agaves del Valle'),
  ('demo', 'Carne al pastor', 'g', 'prepared', 0.146, 1, 4000, null),
  ('demo', 'Salsa roja de la casa', 'ml', 'compound', 0.041, 1, 2000, null),
  ('otro', 'Salmón', 'g', 'base', 0.362, 0.88, 4000, 'Pescadería Mar de Nayarit'),
  ('otro', 'Atún aleta amarilla', 'g', 'base', 0.318, 0.9, 3000, 'Pescadería Mar de Nayarit'),
  ('otro', 'Camarón', 'g', 'base', 0.241, 0.9, 3000, 'Pescadería Mar de Nayarit'),
  ('otro', 'Arroz para sushi', 'g', 'base', 0.046, 1, 10000, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Alga nori', 'hoja', 'base', 2.6, 1, 100, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Queso crema', 'g', 'base', 0.118, 1, 2500, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Aguacate', 'g', 'base', 0.086, 0.7, 4000, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Mango Manila', 'g', 'base', 0.042, 0.65, 2000, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Fideo ramen', 'g', 'base', 0.082, 1, 3000, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Huevo', 'pza', 'base', 3.1, 1, 60, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Vinagre de arroz', 'ml', 'base', 0.074, 1, 1500, 'Abarrotes Orientales Tanaka'),
  ('otro', 'Arroz avinagrado', 'g', 'compound', 0.029, 1, 6000, null);

insert into ingredients (id, company_id, supplier_id, name, unit, type, cost_per_unit, yield_factor, min_stock_alert)
select semilla.id('insumo/' || i.empresa || '/' || i.nombre), c.id, semilla.id('proveedor/' || i.proveedor), i.nombre,
  i.unidad, i.tipo, i.costo, i.rinde, i.minimo
from semilla.insumos i join companies c on c.slug = i.empresa;

insert into product_recipes (company_id, product_id, ingredient_id, quantity)
select p.company_id, p.id, semilla.id('insumo/' || c.slug || '/' || v.insumo), v.cantidad
from (values
  ('taco-al-pastor', 'Carne al pastor', 55), ('taco-al-pastor', 'Tortilla de maíz', 1), ('taco-al-pastor', 'Piña', 12),
  ('taco-al-pastor', 'Cebolla', 8), ('taco-al-pastor', 'Cilantro', 3),
  ('taco-de-suadero', 'Suadero', 60), ('taco-de-suadero', 'Tortilla de maíz', 1), ('taco-de-suadero', 'Cebolla', 8),
  ('taco-de-arrachera', 'Arrachera', 70), ('taco-de-arrachera', 'Tortilla de harina', 1),
  ('taco-de-arrachera', 'Aguacate', 20),
  ('taco-de-cochinita', 'Pierna de cerdo', 65), ('taco-de-cochinita', 'Tortilla de maíz', 1),
  ('taco-de-cochinita', 'Cebolla', 12),
  ('taco-gobernador', 'Camarón', 60), ('taco-gobernador', 'Queso Oaxaca', 40), ('taco-gobernador', 'Tortilla de maíz', 1),
  ('gringa', 'Carne al pastor', 90), ('gringa', 'Queso Oaxaca', 70), ('gringa', 'Tortilla de harina', 2),
  ('sopes-de-chorizo', 'Chorizo', 110), ('sopes-de-chorizo', 'Cebolla', 15),
  ('guacamole-en-molcajete', 'Aguacate', 260), ('guacamole-en-molcajete', 'Jitomate', 60),
  ('guacamole-en-molcajete', 'Limón', 25), ('guacamole-en-molcajete', 'Cilantro', 8),
  ('queso-fundido', 'Queso Oaxaca', 220), ('queso-fundido', 'Chorizo', 70), ('queso-fundido', 'Tortilla de harina', 4),
  ('pozole-rojo', 'Pollo', 140), ('pozole-rojo', 'Chile guajillo', 14),
  ('chilaquiles-verdes', 'Tortilla de maíz', 5), ('chilaquiles-verdes', 'Queso Oaxaca', 30),
  ('enchiladas-de-mole', 'Pollo', 150), ('enchiladas-de-mole', 'Tortilla de maíz', 3),
  ('molcajete-bravo', 'Arrachera', 360), ('molcajete-bravo', 'Queso Oaxaca', 90),
  ('molcajete-bravo', 'Salsa roja de la casa', 180),
  ('agua-de-jamaica', 'Flor de jamaica', 9), ('agua-de-jamaica', 'Azúcar', 25),
  ('refresco-de-vidrio', 'Refresco', 1), ('michelada', 'Cerveza clara', 1), ('michelada', 'Limón', 45),
  ('margarita-de-tamarindo', 'Tequila blanco', 60), ('paloma-brava', 'Tequila blanco', 60),
  ('mezcal-con-naranja', 'Mezcal espadín', 60),
  ('rollo-manzanillo', 'Arroz avinagrado', 130), ('rollo-manzanillo', 'Alga nori', 1), ('rollo-manzanillo', 'Camarón', 70),
  ('rollo-manzanillo', 'Queso crema', 35), ('rollo-manzanillo', 'Mango Manila', 60),
  ('rollo-dragon-verde', 'Arroz avinagrado', 130), ('rollo-dragon-verde', 'Alga nori', 1),
  ('rollo-dragon-verde', 'Aguacate', 80),
  ('rollo-doble-salmon', 'Arroz avinagrado', 130), ('rollo-doble-salmon', 'Alga nori', 1),
  ('rollo-doble-salmon', 'Salmón', 110),
  ('rollo-atun-picante', 'Arroz avinagrado', 130), ('rollo-atun-picante', 'Alga nori', 1),
  ('rollo-atun-picante', 'Atún aleta amarilla', 85),
  ('nigiri-de-salmon', 'Arroz avinagrado', 40), ('nigiri-de-salmon', 'Salmón', 40),
  ('nigiri-de-atun', 'Arroz avinagrado', 40), ('nigiri-de-atun', 'Atún aleta amarilla', 40),
  ('poke-marea', 'Arroz avinagrado', 180), ('poke-marea', 'Salmón', 100), ('poke-marea', 'Aguacate', 50),
  ('ramen-de-la-casa', 'Fideo ramen', 140), ('ramen-de-la-casa', 'Huevo', 1),
  ('yakimeshi', 'Arroz para sushi', 160), ('yakimeshi', 'Huevo', 1)
) as v (slug, insumo, cantidad)
join products p on p.slug = v.slug
join companies c on c.id = p.company_id;

insert into ingredient_conversions (id, company_id, source_ingredient_id, source_quantity, result_ingredient_id,
  result_quantity, result_name, result_unit, notes)
select semilla.id('conversion/pastor'), id, semilla.id('insumo/demo/Pierna de cerdo'), 5600,
  semilla.id('insumo/demo/Carne al pastor'), 5000, 'Carne al pastor', 'g',
  'Filetear a 3 mm, marinar doce horas y montar el trompo con la piña arriba.'
from companies where slug = 'demo';
insert into conversion_inputs (company_id, conversion_id, ingredient_id, quantity)
select c.id, semilla.id('conversion/pastor'), semilla.id('insumo/demo/' || v.insumo), v.cantidad
from (values ('Pierna de cerdo', 5000), ('Chile guajillo', 200), ('Piña', 400)) as v (insumo, cantidad)
join companies c on c.slug = 'demo';

insert into compound_recipes (id, company_id, result_ingredient_id, result_name, result_unit, yield_quantity,
  preparation_notes)
select semilla.id('compuesto/' || v.resultado), c.id, semilla.id('insumo/' || v.empresa || '/' || v.resultado),
  v.resultado, v.unidad, v.rinde, v.notas
from (values
  ('demo', 'Salsa roja de la casa', 'ml', 3000, 'Tatemar todo, moler grueso y sazonar al final.'),
  ('otro', 'Arroz avinagrado', 'g', 4200, 'Lavar hasta que el agua salga clara; avinagrar en caliente y abanicar.')
) as v (empresa, resultado, unidad, rinde, notas)
join companies c on c.slug = v.empresa;
insert into compound_recipe_ingredients (company_id, compound_recipe_id, ingredient_id, quantity)
select c.id, semilla.id('compuesto/' || v.resultado), semilla.id('insumo/' || v.empresa || '/' || v.insumo), v.cantidad
from (values
  ('demo', 'Salsa roja de la casa', 'Jitomate', 2400), ('demo', 'Salsa roja de la casa', 'Chile guajillo', 180),
  ('demo', 'Salsa roja de la casa', 'Cebolla', 300),
  ('otro', 'Arroz avinagrado', 'Arroz para sushi', 2000), ('otro', 'Arroz avinagrado', 'Vinagre de arroz', 360)
) as v (empresa, resultado, insumo, cantidad)
join companies c on c.slug = v.empresa;

-- ---------------------------------------------------------------------------------------------------------
-- Stock. Each branch has two to four times its minimum, but Roma Norte runs out of avocados.

insert into branch_stock (branch_id, ingredient_id, current_stock)
select b.id, i.id, case when b.slug = 'roma-norte' and i.name = 'Aguacate' then 1850
  else round(i.min_stock_alert * (2 + ('x' || left(md5(b.slug || i.name), 2))::bit(8)::int / 128.0)) end
from ingredients i join branches b on b.company_id = i.company_id;

insert into stock_movements (branch_id, ingredient_id, movement_type, quantity, previous_stock, new_stock, notes,
  created_at)
select branch_id, ingredient_id, 'entrada', current_stock, 0, current_stock, 'Inventario inicial', now() - interval '9 days'
from branch_stock;

create table semilla.bodega (
  empresa text, insumo text, comprado numeric, costo numeric, recibido numeric, en_camino numeric, minimo numeric
);
insert into semilla.bodega values
  ('demo', 'Chile guajillo', 12000, 0.176, 2000, 1000, 3000), ('demo', 'Azúcar', 50000, 0.026, 10000, 5000, 15000),
  ('demo', 'Flor de jamaica', 8000, 0.208, 1500, 1000, 2000), ('demo', 'Tequila blanco', 18000, 0.305, 6000, 3000, 6000),
  ('demo', 'Mezcal espadín', 9000, 0.44, 3000, 1500, 7500), ('demo', 'Refresco', 480, 11.9, 144, 72, 120),
  ('otro', 'Arroz para sushi', 60000, 0.044, 20000, 10000, 15000), ('otro', 'Alga nori', 800, 2.45, 200, 100, 200),
  ('otro', 'Vinagre de arroz', 10000, 0.071, 3000, 1500, 2000);

insert into bodega_compras (id, company_id, bodega_id, supplier_id, folio, fecha, factura, total, created_at)
select semilla.id('compra/' || c.slug), c.id, b.id, semilla.id('proveedor/' || v.proveedor), 1, current_date - 12,
  v.factura, (select round(sum(comprado * costo), 2) from semilla.bodega s where s.empresa = c.slug),
  now() - interval '12 days'
from (values ('demo', 'Vinos y Agaves del Valle', 'A-20418'), ('otro', 'Abarrotes Orientales Tanaka', 'T-771'))
  as v (empresa, proveedor, factura)
join companies c on c.slug = v.empresa
join bodegas b on b.company_id = c.id;
insert into bodega_compra_items (company_id, compra_id, ingredient_id, cantidad, costo_unitario)
select c.id, semilla.id('compra/' || c.slug), semilla.id('insumo/' || c.slug || '/' || s.insumo), s.comprado, s.costo
from semilla.bodega s join companies c on c.slug = s.empresa;

insert into traspasos (id, company_id, bodega_id, branch_id, folio, estado, notas, enviado_at, recibido_at)
select semilla.id('traspaso/' || c.slug || '/' || v.folio), c.id, b.id, s.id, v.folio, v.estado, v.notas,
  now() - v.hace, case when v.estado = 'recibido' then now() - v.hace + interval '3 hours' end
from (values
  (1, 'recibido', 'Surtido de la semana', interval '8 days'), (2, 'enviado', 'Va con el chofer de la tarde', interval '2 hours')
) as v (folio, estado, notas, hace)
cross join companies c
join bodegas b on b.company_id = c.id
join branches s on s.company_id = c.id and s.display_order = 0;
insert into traspaso_items (company_id, traspaso_id, ingredient_id, cantidad_enviada, cantidad_recibida, costo_unitario)
select c.id, semilla.id('traspaso/' || c.slug || '/' || v.folio), semilla.id('insumo/' || c.slug || '/' || s.insumo),
  case v.folio when 1 then s.recibido else s.en_camino end, case v.folio when 1 then s.recibido end, s.costo
from semilla.bodega s join companies c on c.slug = s.empresa, (values (1), (2)) as v (folio);

insert into bodega_stock (company_id, bodega_id, ingredient_id, cantidad, costo_promedio, minimo)
select c.id, b.id, semilla.id('insumo/' || c.slug || '/' || s.insumo), s.comprado - s.recibido - s.en_camino, s.costo,
  s.minimo
from semilla.bodega s join companies c on c.slug = s.empresa join bodegas b on b.company_id = c.id;
insert into bodega_movimientos (company_id, bodega_id, ingredient_id, tipo, cantidad, existencia_despues, notas, created_at)
select c.id, b.id, semilla.id('insumo/' || c.slug || '/' || s.insumo), m.tipo, m.cantidad, m.queda, m.notas,
  now() - m.hace
from semilla.bodega s join companies c on c.slug = s.empresa join bodegas b on b.company_id = c.id
cross join lateral (values
  ('compra', s.comprado, s.comprado, 'Compra #1', interval '12 days'),
  ('traspaso', -s.recibido, s.comprado - s.recibido, 'Envío #1', interval '8 days'),
  ('traspaso', -s.en_camino, s.comprado - s.recibido - s.en_camino, 'Envío #2', interval '2 hours')
) as m (tipo, cantidad, queda, notas, hace);
