-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whether nobody opens a customer's account: he has none, or a restaurant has dismissed him, where he worked with it. His next
-- account gets what he has here by his number.
create or replace function privado.sin_cuenta(cliente public.customers) returns boolean language sql stable set search_path = ''
as $$
  select cliente.user_id is null
    or exists (select from auth.users a where a.id = cliente.user_id and a.email = privado.sin_correo(a.id))
$$;

-- Gives a customer the number that he has proven to have, with all that the restaurant has known under it of late: the
-- purchases and the balance of the till, and what he ordered as a guest. Whoever knows him gives him the rest as well.
create or replace function privado.reunir_por_telefono(cliente uuid, empresa uuid, celular text, conocido boolean default false) returns void language plpgsql
set search_path = ''
as $$
declare
  anteriores uuid[];
  pedidos uuid[];
begin
  -- A till locks the orders first too, and then the number.
  pedidos = array(select o.id from (
    select x.id from public.orders x where x.id in (
      select o.id from public.customers k join public.orders o on o.customer_id = k.id
      where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k)
        and (conocido or privado.visto_hace_poco(k))
      union all
      select o.id from public.orders o
      where o.company_id = empresa and o.created_at > now() - interval '90 days' and o.source = 'web'
        and o.customer_id is null and privado.numero_buscado(o.customer_phone) = celular)
    order by x.id for no key update) o);
  perform privado.apartar_telefono(empresa, celular);
  anteriores = array(select k.id from public.customers k
    where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and privado.sin_cuenta(k) and k.id <> cliente
      and (conocido or privado.visto_hace_poco(k))
    order by k.created_at, k.id for update);
  perform from public.club_miembros m where m.customer_id = any (anteriores || cliente) order by m.customer_id for update;

  -- Numbers are given out again: whoever had this one before has to prove it anew.
  update public.customers k set telefono_verificado = false
  where k.company_id = empresa and privado.numero_buscado(k.phone) = celular and k.telefono_verificado and k.id <> cliente;
  update public.customers k
  set phone = celular, cumple = coalesce(k.cumple, v.cumple),
    notes = privado.recortar(concat_ws(' · ', k.notes, v.notas)), created_at = least(k.created_at, v.desde)
  from (select max(x.cumple) as cumple, string_agg(x.notes, ' · ') as notas, min(x.created_at) as desde
    from public.customers x where x.id = any (anteriores)) v
  where k.id = cliente;
  -- By itself, since a number that changes counts as unproven.
  update public.customers k set telefono_verificado = true where k.id = cliente;

  -- Only now may the orders be his.
  update public.orders o set customer_id = cliente where o.id = any (pedidos);
  update public.customer_addresses a set customer_id = cliente, is_default = false where a.customer_id = any (anteriores);
  update public.club_movimientos v set customer_id = cliente where v.customer_id = any (anteriores);
  update public.pagos_web w set customer_id = cliente where w.customer_id = any (anteriores);
  update public.club_miembros m set customer_id = cliente
  where not exists (select from public.club_miembros x where x.customer_id = cliente) and m.customer_id = (
    select x.customer_id from public.club_miembros x where x.customer_id = any (anteriores)
    order by x.created_at, x.customer_id limit 1);
  delete from public.customers k where k.id = any (anteriores);
end $$;

-- One number may stand in the book several times: the member among them has the balance. Anybody may type any number when
-- signing up on the site, so an account has it once it is proven: a neighbour would see what is bought, and collect what it
-- earns. With the proof it gets all that was bought meanwhile.
create or replace function privado.cliente_de_telefono(empresa uuid, telefono text) returns uuid language sql stable
set search_path = ''
as $$
  select k.id from public.customers k left join public.club_miembros m on m.customer_id = k.id
  where k.company_id = empresa and privado.numero_buscado(k.phone) = telefono and telefono <> ''
    and (k.telefono_verificado or privado.sin_cuenta(k))
  order by m.customer_id is null, k.user_id is null, k.created_at, k.id limit 1
$$;

-- The purchases and the balance of the till that an account's number has, and which nothing proves to be the account's: who has
-- a number today may not be who had it months ago.
create or replace function privado.en_caja_con_su_numero(cuenta public.customers) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', min(k.name), 'saldo', coalesce(sum(v.monto), 0),
    'puede_verificar', privado.verifica_telefonos(cuenta.company_id))
  from privado.telefono_nacional(cuenta.company_id, cuenta.phone) celular
  join public.customers k on k.company_id = cuenta.company_id and privado.numero_buscado(k.phone) = celular and k.id <> cuenta.id
    and privado.sin_cuenta(k)
  left join public.club_movimientos v on v.customer_id = k.id
  where cuenta.user_id is not null and privado.es_telefono(cuenta.company_id, celular)
    and not exists (select from public.customers x where x.company_id = cuenta.company_id and x.telefono_verificado
      and x.id <> cuenta.id and privado.numero_buscado(x.phone) = celular and not privado.sin_cuenta(x))
  having count(*) > 0
$$;

-- Finds a customer by mobile number or by the code on the card. Whose an order is already, its account tells (p_customer): the
-- number may be another one's, too.
create or replace function public.club_buscar(p_dato text, p_customer uuid default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  -- Of a number that says its country nothing is dropped.
  dato text := case when p_dato ~ '^\s*\+' then privado.telefono_nacional(empresa, p_dato)
    else regexp_replace(upper(p_dato), '[^A-Z0-9]', '', 'g') end;
  es_tarjeta boolean := p_customer is null and dato ~ '^(CL|QX)[0-9]{8}$';
  -- Midnight comes to the branches of one restaurant at different times, and ends no dinner.
  caja uuid := (select s.branch_id from public.cash_register_sessions s
    where s.user_id = auth.uid() and s.status = 'open' order by s.opened_at desc limit 1);
  cliente public.customers;
begin
  perform privado.exigir_personal('admin', 'co_admin', 'cajero');
  if p_customer is not null then
    perform privado.exigir_cliente(p_customer, 'admin', 'co_admin', 'cajero');
  elsif not es_tarjeta and (dato !~ '^\+?[0-9]+$' or not privado.es_telefono(empresa, dato)) then
    raise exception 'Escribe un celular a % dígitos o el código de la tarjeta', privado.largo_telefono(empresa);
  end if;
  select * into cliente from public.customers k
  where k.company_id = empresa and k.id = case when p_customer is not null then p_customer when es_tarjeta
    then (select m.customer_id from public.club_miembros m
      where m.company_id = empresa and m.codigo = left(dato, 2) || '-' || substr(dato, 3, 4) || '-' || right(dato, 4))
    else privado.cliente_de_telefono(empresa, dato) end;
  return privado.club_ficha(empresa, cliente.id, coalesce(privado.jornada(caja), privado.hoy(empresa)))
    - '{cumple,movimientos}'::text[]
    || jsonb_build_object('customer_id', cliente.id, 'encontrado', not es_tarjeta or cliente.id is not null,
      -- A member who has joined on the site is not found by a number that he has not proven.
      'pide_tarjeta', p_customer is null and not es_tarjeta and exists (select from public.customers k join public.club_miembros m on m.customer_id = k.id
        where k.company_id = empresa and privado.numero_buscado(k.phone) = dato
          and not k.telefono_verificado and not privado.sin_cuenta(k)),
      'en_caja', privado.en_caja_con_su_numero(cliente), 'con_cuenta', cliente.user_id is not null,
      'nombre', cliente.name,
      'bono_bienvenida', (select c.bono_bienvenida from public.club_config c where c.company_id = empresa
        and privado.club_da_bono(empresa, cliente.id, coalesce(cliente.phone, dato))),
      'telefono', coalesce(privado.telefono_nacional(empresa, cliente.phone), case when not es_tarjeta then dato end));
end $$;

-- <<<
