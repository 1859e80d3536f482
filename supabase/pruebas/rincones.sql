-- Rows of the restaurant demo for the tables that its seed leaves empty: only who has something can lose it.

create function pg_temp.demo() returns uuid language sql immutable as $$ select '10000000-0000-4000-8000-000000000000'::uuid $$;
create function pg_temp.sucursal() returns uuid language sql immutable as $$ select '10000000-0000-4000-8000-000000000001'::uuid $$;
create function pg_temp.admin() returns uuid language sql immutable as $$ select '10000000-0000-4000-8000-000000000101'::uuid $$;

insert into club_codigos select customer_id, 'x', now() from club_miembros where company_id = pg_temp.demo() limit 1;
insert into device_tokens (token, platform, company_id, user_id) values ('t', 'ios', pg_temp.demo(), pg_temp.admin());
insert into push_campaigns (company_id, title, body, target) values (pg_temp.demo(), 'Hola', 'Hay pastor', 'all');
insert into coverage_misses (company_id, lat, lng) values (pg_temp.demo(), 19, -99);
insert into pagos_web (company_id, solicitud_key, solicitud_huella, solicitud, monto)
  values (pg_temp.demo(), 'x', 'x', '{}', 10);
insert into deleted_sales_audit (branch_id, order_ids, is_takeaway, total, justification, deleted_by)
  values (pg_temp.sucursal(), '{}', true, 10, 'Prueba', pg_temp.admin());
insert into comandera_estaciones (branch_id, device_id) values (pg_temp.sucursal(), 'caja');
insert into mp_cobros (company_id, id, fecha, estado, monto) values (pg_temp.demo(), '1', now(), 'approved', 10);
insert into mp_cargos (company_id, id, fecha, estado, monto) values (pg_temp.demo(), '1', now(), 'approved', 10);
insert into expense_items (company_id, expense_id, line_no, description)
  select company_id, id, 1, 'Carne' from expenses where company_id = pg_temp.demo() limit 1;
insert into repartos_mes (branch_id, mes, datos) values (pg_temp.sucursal(), '2026-01-01', '{"config": {}}');
insert into cierres_mes (branch_id, mes, datos) values (pg_temp.sucursal(), '2026-01-01', '{}');
insert into checklist_evidence_photos (branch_id, completion_id, photo_url)
  select branch_id, id, 'x' from checklist_task_completions where branch_id = pg_temp.sucursal() limit 1;
insert into user_view_preferences (user_id, view_mode) values (pg_temp.admin(), 'list');
insert into company_integrations (company_id, provider) values (pg_temp.demo(), 'resend');
insert into company_integration_secrets (company_id, provider, name, value) values (pg_temp.demo(), 'resend', 'a', 'b');
insert into company_domains (host, company_id) values ('tacos.test', pg_temp.demo());
insert into sitio_ia_borradores (company_id) values (pg_temp.demo());
insert into sitio_ia_uso (company_id, tipo) values (pg_temp.demo(), 'completa');
insert into medios_videos (company_id, nombre, clave, estado) values (pg_temp.demo(), 'Trompo', 'abcdefghij', 'listo');
insert into platform_audit (action, company_id) values ('empresa.alta', pg_temp.demo());
insert into verificaciones_telefono (company_id, telefono, codigo, vence_at)
  values (pg_temp.demo(), '5501000000', 'x', now());
insert into pantallas_cocina (user_id) values (pg_temp.admin());
insert into conflictos_sync (branch_id, op_id, tipo, payload, error)
  values (pg_temp.sucursal(), gen_random_uuid(), 'cobrar', '{}', 'La cuenta ya se cobró');
-- The customer who is tried with is the first by his id, and not everybody in the demo has bought something.
update orders set customer_id = (select id from customers where company_id = pg_temp.demo() order by id limit 1)
where id = (select id from orders where branch_id = pg_temp.sucursal() and status = 'pagado' order by id limit 1);
