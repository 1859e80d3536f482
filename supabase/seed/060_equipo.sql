-- What the staff do beside selling. Dates are those of the branch.

create function semilla.hoy(sucursal uuid) returns date language sql stable
as $$ select (now() at time zone timezone)::date from branches where id = sucursal $$;

create function semilla.persona(empresa text, rol text) returns uuid language sql stable
as $$ select id from auth.users where email = rol || '@' || empresa || '.test' $$;

insert into checklist_areas (id, company_id, name, description, color)
select semilla.id('revision/' || c.slug || '/' || v.area), c.id, v.area, v.descripcion, v.color
from (values
  ('Cocina', 'Plancha, refrigeración y limpieza', '#F59E0B'), ('Salón', 'Mesas, baños y terraza', '#10B981'),
  ('Caja', 'Apertura, cortes y cierre', '#3B82F6')
) as v (area, descripcion, color), companies c;

insert into checklist_templates (id, company_id, area_id, name, description, type, due_time,
  estimated_duration_minutes, requires_supervisor_approval)
select semilla.id('lista/' || c.slug || '/' || v.lista), c.id, semilla.id('revision/' || c.slug || '/' || v.area),
  v.lista, v.descripcion, v.tipo, v.hora, v.minutos, v.aprueba
from (values
  ('Cocina', 'Apertura de cocina', 'Antes de encender la primera hornilla', 'daily_operations', '11:30', 25, false),
  ('Cocina', 'Temperaturas de refrigeración', 'Tres lecturas, sin excepción', 'audit', '17:00', 10, true),
  ('Salón', 'Salón listo para abrir', 'Que la primera mesa encuentre todo en su lugar', 'daily_operations', '12:30', 20, false),
  ('Caja', 'Corte y cierre', 'Lo último antes de apagar la luz', 'daily_operations', '23:45', 15, true)
) as v (area, lista, descripcion, tipo, hora, minutos, aprueba), companies c;

insert into checklist_tasks (id, company_id, template_id, title, instructions, evidence_type, is_critical, order_index)
select semilla.id('tarea/' || c.slug || '/' || v.tarea), c.id, semilla.id('lista/' || c.slug || '/' || v.lista), v.tarea,
  v.instrucciones, v.evidencia, v.critica, v.orden
from (values
  ('Apertura de cocina', 'Encender campanas y revisar gas', 'Si huele a gas, no enciendas: avisa al encargado.', 'none', true, 0),
  ('Apertura de cocina', 'Lavar y desinfectar tablas', 'Una por color: roja carne, azul pescado, verde verdura.', 'photo_required', false, 1),
  ('Apertura de cocina', 'Contar proteínas del día', null, 'text_required', false, 2),
  ('Temperaturas de refrigeración', 'Cámara de carnes', 'Entre 0 y 4 °C.', 'text_required', true, 0),
  ('Temperaturas de refrigeración', 'Congelador', '-18 °C o menos.', 'text_required', true, 1),
  ('Salón listo para abrir', 'Mesas limpias y montadas', null, 'none', false, 0),
  ('Salón listo para abrir', 'Baños con jabón y papel', null, 'photo_required', false, 1),
  ('Corte y cierre', 'Contar el efectivo dos veces', null, 'none', true, 0),
  ('Corte y cierre', 'Guardar el corte en la caja fuerte', null, 'photo_required', true, 1)
) as v (lista, tarea, instrucciones, evidencia, critica, orden), companies c;

-- One checklist was due yesterday: somebody has to ask about it.
insert into checklist_assignments (id, branch_id, template_id, assigned_to, assigned_by, due_date, due_time, status,
  started_at, completed_at)
select semilla.id('asignacion/' || b.slug || '/' || v.lista), b.id, semilla.id('lista/' || c.slug || '/' || v.lista),
  semilla.persona(c.slug, v.rol), semilla.persona(c.slug, 'admin'), semilla.hoy(b.id) - v.hace, t.due_time, v.estado,
  case when v.estado <> 'pending' then now() - interval '30 hours' end,
  case when v.estado = 'pending_approval' then now() - interval '29 hours' end
from (values
  ('Apertura de cocina', 'cocinero', 0, 'pending'), ('Salón listo para abrir', 'mesero', 0, 'pending'),
  ('Corte y cierre', 'admin', 1, 'pending'), ('Temperaturas de refrigeración', 'cocinero', 1, 'pending_approval')
) as v (lista, rol, hace, estado)
cross join companies c
join branches b on b.company_id = c.id and b.display_order = 0
join checklist_templates t on t.id = semilla.id('lista/' || c.slug || '/' || v.lista);
insert into checklist_task_completions (id, branch_id, assignment_id, task_id, completed_by, completed_at, notes)
select semilla.id('hecha/' || a.id || t.id), a.branch_id, a.id, t.id, a.assigned_to, a.completed_at,
  case t.title when 'Congelador' then '-19 °C' else '3 °C' end
from checklist_assignments a join checklist_tasks t using (template_id) where a.status = 'pending_approval';

insert into repair_tickets (id, branch_id, title, description, area_id, priority, status, created_by, assigned_to,
  assigned_at, due_date, created_at)
select semilla.id('averia/' || b.slug || '/' || v.titulo), b.id, v.titulo, v.descripcion,
  semilla.id('revision/' || c.slug || '/' || v.area), v.prioridad, v.estado, semilla.persona(c.slug, 'admin'),
  semilla.persona(c.slug, 'co_admin'), now() - v.hace, now() - v.hace + interval '24 hours', now() - v.hace
from (values
  ('Gotea la tarja de la barra', 'Desde ayer; pusimos una cubeta.', 'Salón', 'medium', 'in_progress', interval '20 hours'),
  ('La freidora tarda en calentar', 'Llega a 160 °C y ahí se queda.', 'Cocina', 'high', 'assigned', interval '5 hours')
) as v (titulo, descripcion, area, prioridad, estado, hace)
cross join companies c
join branches b on b.company_id = c.id and b.display_order = 0;
insert into repair_ticket_updates (branch_id, ticket_id, user_id, message, old_status, new_status, created_at)
select branch_id, id, assigned_to, 'El plomero viene mañana a las 10.', null, null, created_at + interval '2 hours'
from repair_tickets where status = 'in_progress';

insert into kb_categories (id, company_id, name, description, display_order)
select semilla.id('manual/' || c.slug || '/' || v.nombre), c.id, v.nombre, v.descripcion, v.orden
from (values ('Servicio', 'Cómo recibimos a la gente', 0), ('Cocina', 'Recetas madre y cuidados', 1))
  as v (nombre, descripcion, orden), companies c;
insert into kb_articles (company_id, category_id, title, content, is_published, display_order)
select c.id, semilla.id('manual/' || c.slug || '/' || v.categoria), v.titulo, v.texto, v.publicado, v.orden
from (values
  ('Servicio', 0, true, 'Los primeros dos minutos', E'- Saluda antes de que se sienten.\n- Ofrece agua y cuenta la recomendación del día.\n- Si hay espera, di cuánto. Nunca digas «un momentito».'),
  ('Servicio', 1, true, 'Cuando algo sale mal', E'Escucha completo, ofrece una disculpa y repón el platillo.\nDespués avisa al encargado: la cortesía se registra, no se esconde.'),
  ('Servicio', 2, true, 'Abrir el restaurante', E'# Antes de abrir\nLlega 45 minutos antes del primer cliente.\n\n## Salón\n- Luces, música y clima.\n- Mesas limpias, parejas y con servilletas.\n- Baños revisados.\n\n## Caja\n- Cuenta el fondo y abre el turno con esa cantidad.\n- Imprime un ticket de prueba.\n\n> Si falta algo, avisa antes de abrir, no después.'),
  ('Servicio', 3, false, 'Reservaciones de grupos', E'Por definir: anticipo y cancelaciones.'),
  ('Cocina', 0, true, 'Cadena de frío', E'- Nada crudo más de 20 minutos fuera del refrigerador.\n- Etiqueta todo con fecha y tu nombre.')
) as v (categoria, orden, publicado, titulo, texto), companies c;

-- Two weeks of shifts; the waiters of today are still here.
insert into time_clock_entries (user_id, branch_id, clock_in, clock_out)
select semilla.persona(c.slug, v.rol), b.id, entrada, entrada + interval '8 hours' + v.minutos * interval '1 minute'
from (values ('mesero', 7), ('cocinero', 21), ('cajero', 12)) as v (rol, minutos)
cross join companies c
join branches b on b.company_id = c.id and b.display_order = 0
cross join generate_series(1, 14) hace
cross join lateral (
  select (semilla.hoy(b.id) - hace + time '13:00') at time zone b.timezone + v.minutos * interval '1 minute' as entrada
) t
where (hace + v.minutos) % 7 <> 0;
insert into time_clock_entries (user_id, branch_id, clock_in)
select semilla.persona(c.slug, 'mesero'), b.id, now() - interval '2 hours 10 minutes'
from companies c join branches b on b.company_id = c.id and b.display_order = 0;

insert into internal_consumption (branch_id, fecha, kind, product_id, product_name, quantity, unit_price, person_name,
  reason, created_at)
select b.id, semilla.hoy(b.id) - v.hace, v.tipo, p.id, p.name, v.cantidad, p.price, v.persona, v.motivo,
  now() - v.hace * interval '1 day'
from (values
  ('demo', 'taco-de-suadero', 'personal', 4, 'Aurelio Méndez', null, 0),
  ('demo', 'flan-de-elote', 'cortesia', 1, 'Rocío Valdés', 'Cumpleaños en la mesa 8', 1),
  ('demo', 'guacamole-en-molcajete', 'merma', 1, 'Aurelio Méndez', 'Aguacates negros', 2),
  ('otro', 'yakimeshi', 'personal', 2, 'Héctor Kato', null, 0),
  ('otro', 'rollo-huerto', 'prueba', 1, 'Héctor Kato', null, 3)
) as v (empresa, slug, tipo, cantidad, persona, motivo, hace)
join products p on p.slug = v.slug
join branches b on b.company_id = p.company_id and b.display_order = 0;
