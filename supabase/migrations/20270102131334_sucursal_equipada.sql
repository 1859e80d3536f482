-- Free is what somebody has said to be free. Where other branches charge for it, whoever owns the new one never did.
alter table privado.business_settings alter column envio_gratis set default false;
update privado.business_settings s set envio_gratis = false
from public.branches b
where b.id = s.branch_id and s.envio_gratis and s.delivery_fee = 0
  and exists (select from public.branches o join privado.business_settings a on a.branch_id = o.id
    where o.company_id = b.company_id and a.delivery_fee > 0);

-- Second branches in which nobody could sell anything yet.
with vacias as (
  select b.id from public.branches b
  where b.is_active and not exists (select from public.restaurant_tables t where t.branch_id = b.id)
    and not exists (select from public.work_areas w where w.branch_id = b.id)
    and not exists (select from public.orders o where o.branch_id = b.id)
), mesas as (
  insert into public.restaurant_tables (branch_id, table_number) select v.id, n from vacias v, generate_series(1, 8) n
)
insert into public.work_areas (branch_id, name, pin_code)
select v.id, 'Cocina', lpad((('x' || encode(extensions.gen_random_bytes(4), 'hex'))::bit(32)::bigint % 10000)::text, 4, '0')
from vacias v;

-- A terminal stands in one branch: in two, its fees lowered the profit of both. The statements of terminals took the first.
update public.branches b set mp_terminales = array(
  select t from unnest(b.mp_terminales) t
  where not exists (select from public.branches o where o.company_id = b.company_id and o.id < b.id and t = any (o.mp_terminales)))
where exists (select from public.branches o where o.company_id = b.company_id and o.id < b.id and o.mp_terminales && b.mp_terminales);

-- Terminals that charged while their branch was the only one went out of its books with the second one.
with nacidas as (
  select b.id, b.company_id, row_number() over w as n, lead(b.created_at) over w as siguiente
  from public.branches b window w as (partition by b.company_id order by b.created_at, b.id)
)
update public.branches b set mp_terminales = b.mp_terminales || t.suyas
from (
  select p.id, array_agg(distinct c.terminal) as suyas
  from nacidas p join public.mp_cobros c on c.company_id = p.company_id and c.fecha < p.siguiente
  where p.n = 1 and c.terminal is not null
    and c.fecha > (select min(o.paid_at) from public.orders o where o.branch_id = p.id) - interval '1 day'
    and not exists (select from public.branches o where o.company_id = p.company_id and c.terminal = any (o.mp_terminales))
  group by p.id
) t
where t.id = b.id;

-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Opens the restaurant of an account that is yet to be confirmed, or of somebody who has ordered in other restaurants and has
-- shown his password, with all it needs to sell the same evening. Sent again, as when the answer got lost, it opens no second
-- one: the last form counts until the address is confirmed. Gives what `slug_disponible` says when the
-- address is gone, and null for a country that is not offered. `p_equivocada` is the account of the same form with a mistyped
-- address, which is let go together with this one being made, or not at all.
create or replace function public.alta_abrir(p_usuario uuid, p_slug text, p_nombre text, p_dueno text, p_telefono text,
  p_ciudad text, p_pais text, p_equivocada uuid default null) returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  correo text;
  confirmada boolean;
  previa uuid;
  empresa uuid;
  sucursal uuid;
begin
  -- The same form may come twice at once, and the link in the mail be opened meanwhile.
  select u.email, u.email_confirmed_at is not null into correo, confirmada
  from auth.users u where u.id = p_usuario for update;
  select p.company_id into previa from public.profiles p where p.user_id = p_usuario;
  if confirmada and previa is not null then
    raise exception 'Con ese correo ya entras a un restaurante de Tavrix. Para abrir otro, usa otro correo.'
      using hint = 'email_works';
  end if;
  if privado.falta_en_subdominio(p_slug) in ('invalid', 'reserved') then
    return public.slug_disponible(p_slug, p_nombre);
  end if;
  if not exists (select from privado.paises() p where p.country = p_pais) then
    return null;
  end if;

  begin
    if p_equivocada <> p_usuario then
      perform public.alta_soltar(p_equivocada);
    end if;
    insert into public.companies as c (id, slug, name, country, timezone, currency, locale, tax_rate, contact)
    select coalesce(previa, gen_random_uuid()), p_slug, p_nombre, p.country, p.zonas[1], p.currency, 'es-' || p.country,
      p.tax_rate,
      -- His own number stays in his profile: the site shows this one to everybody.
      jsonb_strip_nulls(jsonb_build_object('city', nullif(p_ciudad, '')))
    from privado.paises() p where p.country = p_pais
    on conflict (id) do update set slug = excluded.slug, name = excluded.name, country = excluded.country,
      timezone = excluded.timezone, currency = excluded.currency, locale = excluded.locale,
      tax_rate = excluded.tax_rate, contact = excluded.contact
    returning id into empresa;
  exception when unique_violation then
    -- Somebody else took it since the page asked, maybe at this very moment.
    return public.slug_disponible(p_slug, p_nombre);
  end;

  if previa is null then
    -- Its place is asked for to deliver from there: whoever is to clock in there alone, the owner says later.
    insert into public.branches (company_id, name, slug, checar_donde_sea)
    values (empresa, 'Sucursal principal', 'principal', true)
    returning id into sucursal;
    perform privado.equipar_sucursal(sucursal);
    insert into public.platform_audit (action, target, company_id, details, actor_email)
    values ('empresa.alta', p_slug, empresa, jsonb_build_object('pais', p_pais, 'acepta_terminos', true), correo);
  end if;
  -- Nobody has said that it gives money back: the club waits for its owner, with amounts that mean something in his currency,
  -- which the last form may have changed.
  update public.club_config c set activo = false, umbral_oro = default, minimo_uso = default, bono_bienvenida = default,
    bono_compra_min = default
  where c.company_id = empresa;
  update public.club_config c set umbral_oro = privado.como_en_mexico(empresa, c.umbral_oro),
    minimo_uso = privado.como_en_mexico(empresa, c.minimo_uso),
    bono_bienvenida = privado.como_en_mexico(empresa, c.bono_bienvenida),
    bono_compra_min = privado.como_en_mexico(empresa, c.bono_compra_min)
  where c.company_id = empresa;
  perform public.equipo_guardar(empresa, p_usuario, p_dueno, p_telefono, 'admin', array[sucursal]);
  return jsonb_build_object('available', true);
end $$;

-- Enters a line of a receipt into the stock of the expense's branch. Whoever got no answer and asks again gets the same;
-- somebody else would believe that it had entered twice.
create or replace function public.aplicar_partida_gasto(p_company uuid, p_item uuid, p_qty numeric, p_ingredient uuid default null,
  p_nuevo_nombre text default null, p_nueva_unidad text default null) returns jsonb
language plpgsql security definer set search_path = ''
as $$
declare
  gasto public.expenses;
  partida public.expense_items;
  insumo public.ingredients;
  cuanto numeric := privado.cantidad(p_qty);
  nombre text := btrim(p_nuevo_nombre);
  creado boolean := false;
begin
  -- Meanwhile nobody deletes the expense or reads its receipt again: what entered by this line would stay for good.
  select g.* into gasto from public.expense_items i join public.expenses g on g.id = i.expense_id
  where i.id = p_item and i.company_id = p_company and p_company = privado.empresa() for no key update of g;
  perform privado.exigir(gasto.branch_id, 'admin', 'co_admin');
  select * into partida from public.expense_items i where i.id = p_item for no key update;
  if partida.status is distinct from 'pendiente' then
    select * into insumo from public.ingredients g where g.id = partida.ingredient_id;
    if partida.stock_quantity = cuanto and partida.aplicado_por = auth.uid()
      and (insumo.id = p_ingredient or p_ingredient is null and lower(insumo.name) = lower(nombre))
    then
      return jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', p_ingredient is null);
    end if;
    raise exception 'Esta partida ya se resolvió';
  end if;

  if p_ingredient is not null then
    perform privado.exigir_insumos(array[p_ingredient]);
    select * into insumo from public.ingredients g where g.id = p_ingredient;
  else
    if coalesce(nombre, '') = '' then
      raise exception 'Escribe el nombre del insumo';
    end if;
    if (p_nueva_unidad in ('g', 'ml', 'pza')) is not true then
      raise exception 'Elige la unidad del insumo';
    end if;
    -- Two lines of one receipt may name the same new ingredient.
    perform pg_advisory_xact_lock(hashtextextended('insumo ' || p_company || lower(nombre), 0));
    select * into insumo from public.ingredients g
    where g.company_id = p_company and lower(g.name) = lower(nombre) and g.unit = p_nueva_unidad limit 1;
    if not found then
      insert into public.ingredients (company_id, name, unit) values (p_company, nombre, p_nueva_unidad) returning * into insumo;
      creado = true;
    end if;
  end if;

  -- An ingredient without a cost makes every dish look as if it were all profit.
  update public.ingredients g set cost_per_unit = partida.amount / cuanto
  where g.id = insumo.id and g.cost_per_unit is null and partida.amount > 0;
  perform privado.mover_existencia(gasto.branch_id, insumo.id, cuanto, 'entrada', 'Compra: ' || gasto.name);
  update public.expense_items
  set status = 'aplicado', ingredient_id = insumo.id, stock_quantity = cuanto, aplicado_at = now(), aplicado_por = auth.uid()
  where id = p_item;
  return jsonb_build_object('ingrediente', insumo.name, 'unidad', insumo.unit, 'creado', creado);
end $$;

-- What a branch needs to sell the same evening. The till asks for a table before it sends an order to the kitchen, and the
-- kitchen's screen for a PIN. Dishes of no area in particular show in this one.
create or replace function privado.equipar_sucursal(sucursal uuid) returns void language sql set search_path = ''
as $$
  insert into public.restaurant_tables (branch_id, table_number) select sucursal, n from generate_series(1, 8) n;
  insert into public.work_areas (branch_id, name, pin_code) values (sucursal, 'Cocina',
    lpad((('x' || encode(extensions.gen_random_bytes(4), 'hex'))::bit(32)::bigint % 10000)::text, 4, '0'));
$$;

create or replace function privado.equipar_la_nueva() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.equipar_sucursal(new.id);
  return null;
end $$;

create trigger equipar_la_nueva after insert on public.branches
  for each row when (current_user = 'authenticated') execute function privado.equipar_la_nueva();

-- What a restaurant's only branch need not say is written down for it when a second one opens: which terminals are its own,
-- or their fees would leave its books, those of past months too; and that guests find it on the site, where the new one's
-- page would pass for the whole list.
create or replace function privado.decir_lo_de_la_unica() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if 2 = (select count(*) from public.branches b where b.company_id = new.company_id) then
    update public.branches b
    set mp_terminales = array(
        select unnest(b.mp_terminales) union
        -- What charged before it sold here may stand in the one that opens now.
        select c.terminal from public.mp_cobros c where c.company_id = new.company_id and c.terminal is not null
          and c.fecha > (select min(o.paid_at) from public.orders o where o.branch_id = b.id) - interval '1 day'
        except select unnest(new.mp_terminales)),
      pagina = case when new.pagina is not null and b.is_active and b.address <> '' and a.pickup_enabled
        then coalesce(b.pagina, '{}') else b.pagina end
    from privado.business_settings a
    where b.company_id = new.company_id and b.id <> new.id and a.branch_id = b.id;
  end if;
  return null;
end $$;

create trigger decir_lo_de_la_unica after insert on public.branches
  for each row execute function privado.decir_lo_de_la_unica();

-- A terminal stands in one branch: written down in two, its fees would lower the profit of both.
create or replace function privado.terminal_en_una() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  update public.branches b set mp_terminales = array(select unnest(b.mp_terminales) except select unnest(new.mp_terminales))
  where b.company_id = new.company_id and b.id <> new.id and b.mp_terminales && new.mp_terminales;
  return null;
end $$;

create trigger terminal_en_una after insert or update of mp_terminales on public.branches
  for each row when (new.mp_terminales <> '{}') execute function privado.terminal_en_una();

-- <<<
