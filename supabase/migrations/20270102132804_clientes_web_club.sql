-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What somebody says of promotions counts for all records of the book that are his: those with his address, and those without
-- any under the number that he has proven. One refusal would else keep from him what he wants again, or another record bring
-- him what he refused.
create or replace function privado.fijar_promos(cliente public.customers, acepta boolean) returns void language sql
set search_path = ''
as $$
  update public.customers k set acepta_promos = acepta
  where k.company_id = cliente.company_id and k.acepta_promos is distinct from acepta and (k.id = cliente.id
    or (not acepta or not k.acepta_promos) and (privado.mismo_correo(k.email) = nullif(privado.mismo_correo(cliente.email), '')
      or cliente.telefono_verificado and coalesce(k.email, '') = ''
        and privado.numero_buscado(k.phone) = privado.numero_buscado(cliente.phone)))
$$;

-- Changes what customers decide themselves; what is not named stays.
create or replace function public.cliente_cambiar(p_company uuid, p_usuario uuid, p_cambios jsonb) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := privado.cliente_del_sitio(p_company, p_usuario);
begin
  if p_cambios ? 'preferred_payment'
    and (p_cambios ->> 'preferred_payment' in ('efectivo', 'transferencia', 'tarjeta')) is not true
  then
    raise exception 'Elige una forma de pago';
  end if;
  update public.customers k set preferred_payment = p_cambios ->> 'preferred_payment'
  where k.id = cliente.id and p_cambios ? 'preferred_payment';
  if p_cambios ->> 'acepta_promos' is not null then
    perform privado.fijar_promos(cliente, (p_cambios ->> 'acepta_promos')::boolean);
  end if;
end $$;

-- No more promotions for somebody who followed the link in one, under none of the names by which the address stands in
-- the book. Gives the name to take leave with.
create or replace function public.cliente_baja(p_company uuid, p_customer uuid) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  cliente public.customers := (
    select k from public.customers k where k.id = p_customer and k.company_id = p_company);
begin
  perform privado.fijar_promos(cliente, false);
  return cliente.name;
end $$;

-- Lets the till send another one at once where the message did not go out.
create or replace function public.club_sin_enviar(p_company uuid, p_telefono text) returns void
language sql security definer set search_path = ''
as $$
  delete from privado.sms_enviados s where s.company_id = p_company and s.telefono = p_telefono
    and s.created_at = (select max(x.created_at) from privado.sms_enviados x
      where x.company_id = p_company and x.telefono = p_telefono)
$$;

-- <<<
