-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The restaurant whose public data the request may read: the one it names, unless its account has ended.
create or replace function privado.empresa_publica() returns uuid language sql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$ select id from public.companies where id = privado.empresa_nombrada() and status <> 'cancelled' $$;

-- The restaurant in which the request may act as staff. Someone who visits another restaurant's site is a
-- visitor there like everybody else.
create or replace function privado.empresa() returns uuid language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  propia uuid := privado.empresa_propia();
begin
  return case when coalesce(privado.empresa_nombrada(), propia) = propia then propia end;
end $$;

-- The caller's role in that restaurant; null for everybody who is not its staff.
create or replace function privado.rol() returns text language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
begin
  return case when empresa is not null then coalesce(
    (select r.role from public.user_roles r where r.user_id = yo and r.company_id = empresa),
    (select 'cocinero' from public.pantallas_cocina k where k.user_id = yo)) end;
end $$;

create or replace function privado.tiene_rol(variadic roles text[]) returns boolean language sql stable
set search_path = '' set plan_cache_mode = auto
as $$ select coalesce(privado.rol() = any (roles), false) $$;

-- The branches in which the caller may act: all of them for the administration, else those it is bound to.
create or replace function privado.sucursales() returns uuid[] language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
declare
  yo uuid := auth.uid();
  empresa uuid := privado.empresa();
  todas boolean := privado.tiene_rol('admin', 'co_admin');
begin
  return (
    select coalesce(array_agg(b.id), '{}')
    from public.branches b
    where b.company_id = empresa
      and (todas or exists (select from public.user_branches u where u.user_id = yo and u.branch_id = b.id)));
end $$;

-- What a till offers first: the products of which a branch sold most pieces lately. Free ones say nothing of what people want.
create or replace function public.favoritos_de_caja(p_branch uuid) returns uuid[] language plpgsql stable security definer
set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'cajero');
  return array(
    select v.product_id
    from (
      select i.product_id, i.quantity, i.unit_price, i.created_at from public.order_items i
      where i.branch_id = p_branch and i.created_at > now() - interval '14 days'
      -- A busy branch sells more than this in two weeks: what counts are the last ones.
      order by i.created_at desc limit 5000
    ) v
    where v.product_id is not null and v.unit_price > 0
    group by v.product_id order by sum(v.quantity) desc, max(v.created_at) desc limit 8);
end $$;

-- The orders that the caller has to deliver. It reads past the policies, because those of the orders and of the
-- assignments would otherwise ask each other without end.
create or replace function privado.pedidos_por_entregar() returns uuid[] language plpgsql stable security definer
set search_path = '' set plan_cache_mode = auto
as $$
begin
  -- Every read of an order comes by here, and nearly all are by people who deliver nothing.
  if not privado.tiene_rol('repartidor') then
    return null;
  end if;
  return (
    select array_agg(order_id) from public.delivery_assignments
    where driver_id = (select auth.uid()) and status in ('assigned', 'en_route')
      and company_id = (select privado.empresa()));
end $$;

grant execute on function public.favoritos_de_caja to authenticated;

-- <<<
