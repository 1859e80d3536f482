-- The rooms with their tables. Positions are those of the floor plan, in its own units.

insert into floor_plan_areas (id, branch_id, name, color, shape, position_x, position_y, width, height, display_order)
select semilla.id('zona/' || v.sucursal || '/' || v.zona), b.id, v.zona, v.color, v.forma, v.x, v.y, v.ancho, v.alto,
  v.orden
from (values
  ('roma-norte', 'Salón', '#F59E0B', 'rectangle', 20, 20, 470, 290, 0),
  ('roma-norte', 'Terraza', '#10B981', 'rectangle', 510, 20, 330, 290, 1),
  ('roma-norte', 'Cantina', '#EF4444', 'rectangle', 20, 330, 470, 150, 2),
  ('roma-norte', 'Patio', '#8B5CF6', 'circle', 510, 330, 330, 150, 3),
  ('cancun-centro', 'Palapa', '#06B6D4', 'circle', 20, 20, 420, 300, 0),
  ('cancun-centro', 'Jardín', '#84CC16', 'rectangle', 460, 20, 340, 300, 1),
  ('providencia', 'Barra', '#3B82F6', 'rectangle', 20, 20, 640, 120, 0),
  ('providencia', 'Salón', '#6366F1', 'rectangle', 20, 160, 640, 300, 1)
) as v (sucursal, zona, color, forma, x, y, ancho, alto, orden)
join branches b on b.slug = v.sucursal;

insert into restaurant_tables (id, branch_id, table_number, capacity, floor_plan_area_id, position_x, position_y)
select semilla.id('mesa/' || v.sucursal || '/' || v.mesa), b.id, v.mesa, v.lugares,
  semilla.id('zona/' || v.sucursal || '/' || v.zona), v.x, v.y
from (values
  ('roma-norte', 'Salón', 1, 4, 60, 80), ('roma-norte', 'Salón', 2, 4, 170, 80),
  ('roma-norte', 'Salón', 3, 4, 280, 80), ('roma-norte', 'Salón', 4, 6, 390, 80),
  ('roma-norte', 'Salón', 5, 2, 60, 210), ('roma-norte', 'Salón', 6, 2, 170, 210),
  ('roma-norte', 'Salón', 7, 4, 280, 210), ('roma-norte', 'Salón', 8, 8, 390, 210),
  ('roma-norte', 'Terraza', 9, 4, 560, 80), ('roma-norte', 'Terraza', 10, 4, 740, 80),
  ('roma-norte', 'Terraza', 11, 4, 650, 145), ('roma-norte', 'Terraza', 12, 2, 560, 210),
  ('roma-norte', 'Terraza', 13, 2, 740, 210),
  ('roma-norte', 'Cantina', 14, 2, 60, 395), ('roma-norte', 'Cantina', 15, 2, 170, 395),
  ('roma-norte', 'Cantina', 16, 2, 280, 395), ('roma-norte', 'Cantina', 17, 2, 390, 395),
  ('roma-norte', 'Patio', 18, 10, 650, 385),
  ('cancun-centro', 'Palapa', 1, 4, 110, 90), ('cancun-centro', 'Palapa', 2, 4, 300, 90),
  ('cancun-centro', 'Palapa', 3, 6, 205, 145), ('cancun-centro', 'Palapa', 4, 4, 110, 210),
  ('cancun-centro', 'Palapa', 5, 4, 300, 210),
  ('cancun-centro', 'Jardín', 6, 2, 500, 80), ('cancun-centro', 'Jardín', 7, 2, 605, 80),
  ('cancun-centro', 'Jardín', 8, 4, 710, 80), ('cancun-centro', 'Jardín', 9, 4, 500, 220),
  ('cancun-centro', 'Jardín', 10, 8, 670, 220),
  ('providencia', 'Barra', 1, 1, 60, 70), ('providencia', 'Barra', 2, 1, 155, 70),
  ('providencia', 'Barra', 3, 1, 250, 70), ('providencia', 'Barra', 4, 1, 345, 70),
  ('providencia', 'Barra', 5, 1, 440, 70), ('providencia', 'Barra', 6, 1, 535, 70),
  ('providencia', 'Salón', 7, 4, 80, 220), ('providencia', 'Salón', 8, 4, 240, 220),
  ('providencia', 'Salón', 9, 4, 400, 220), ('providencia', 'Salón', 10, 2, 560, 220),
  ('providencia', 'Salón', 11, 6, 120, 360), ('providencia', 'Salón', 12, 6, 330, 360),
  ('providencia', 'Salón', 13, 2, 560, 360)
) as v (sucursal, zona, mesa, lugares, x, y)
join branches b on b.slug = v.sucursal;
