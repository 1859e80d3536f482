-- Café Jacaranda has just signed up: its administrator's first sign-in begins with the first steps.

insert into companies (id, slug, name, contact)
values ('40000000-0000-4000-8000-000000000000', 'nuevo', 'Café Jacaranda',
  '{"phone": "4420338817", "email": "hola@cafejacaranda.test", "city": "Querétaro"}');

insert into branches (id, company_id, name, slug)
values ('40000000-0000-4000-8000-000000000001', '40000000-0000-4000-8000-000000000000', 'Sucursal principal', 'principal');
update business_settings set envio_gratis = false where branch_id = '40000000-0000-4000-8000-000000000001';

update profiles set company_id = '40000000-0000-4000-8000-000000000000' where email = 'admin@nuevo.test';
insert into user_roles (user_id, company_id, role)
select user_id, company_id, 'admin' from profiles where email = 'admin@nuevo.test';
insert into user_branches (user_id, branch_id)
select user_id, '40000000-0000-4000-8000-000000000001' from profiles where email = 'admin@nuevo.test';
