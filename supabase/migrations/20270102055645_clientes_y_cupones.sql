-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Whoever waits for an order would lose sight of it, and one that is being paid would come without its customer.
create or replace function privado.con_pedido_en_curso() returns trigger language plpgsql security definer set search_path = ''
as $$
begin
  if exists (select from public.orders o where o.customer_id = old.id and o.status not in ('pagado', 'cancelado'))
    or exists (select from public.pagos_web w where w.customer_id = old.id and w.pagado_at is null and w.vence_at > now())
  then
    raise exception '% tiene un pedido en curso. Espera a que termine.', old.name using hint = 'pedido_en_curso';
  end if;
  return old;
end $$;

create trigger con_pedido_en_curso before delete on public.customers
  for each row execute function privado.con_pedido_en_curso();

-- The restaurant's own domain at which its site was found to open: one that it has lost leads to a stranger.
create or replace function privado.dominio_abierto(empresa uuid) returns text language sql stable set search_path = ''
as $$
  select d.host from public.company_domains d
  where d.company_id = empresa and d.verified_at is not null and d.estado = 'activo'
  order by d.principal desc, d.host limit 1
$$;

-- Where links to the restaurant's site begin: at the address of the page that asked, if that is the restaurant's own.
create or replace function privado.sitio_publico(empresa uuid, origen text) returns text language sql stable set search_path = ''
as $$
  select case
    when privado.empresa_de_host(substring(origen from '^https?://([^/@\s]+)$')) = empresa then origen
    else 'https://' || coalesce(
      privado.dominio_abierto(empresa),
      (select c.slug || '.' || privado.dominio_principal() from public.companies c where c.id = empresa)) end
$$;

-- Where the card service may send a payer back to: the page that asks, when it is the restaurant's, or else the restaurant's
-- own site. Anything else would learn the payment's reference.
create or replace function public.sitio_de_regreso(p_company uuid, p_host text) returns text language sql stable security definer
set search_path = ''
as $$
  select case when privado.empresa_de_host(p_host) = p_company then p_host else coalesce(
    privado.dominio_abierto(p_company),
    (select e.slug || '.' || privado.dominio_principal() from public.companies e where e.id = p_company))
  end
$$;

-- What a coupon is worth to somebody, or why nothing. Null: none was typed. A visitor may miss thirty times in ten
-- minutes, or a script would find every coupon that there is.
create or replace function privado.revisar_cupon(empresa uuid, escrito text, usuario uuid, visitante text,
  cotizando boolean default false) returns jsonb
language plpgsql set search_path = ''
as $$
declare
  cupon public.cupones;
begin
  cupon.codigo = left(regexp_replace(upper(escrito), '[^A-Z0-9]', '', 'g'), 30);
  if coalesce(cupon.codigo, '') = '' then
    return null;
  end if;
  select * into cupon from public.cupones c
  where c.company_id = empresa and c.codigo = cupon.codigo and c.activo;
  return case
    when visitante is not null and not privado.contar_de_direccion('cupon ' || empresa, visitante, 30,
      interval '10 minutes', case when cupon.codigo is null then 1 else 0 end)
      then jsonb_build_object('mensaje', 'Demasiados intentos con cupones. Espera 10 minutos.')
    when cupon.porcentaje is null then jsonb_build_object('mensaje', 'Ese cupón no existe o ya terminó')
    when not cupon.es_bienvenida then to_jsonb(cupon)
    when usuario is null then jsonb_build_object('mensaje', 'Ese cupón es para tu primer pedido con cuenta.')
    -- Accounts cost nothing, and numbers do: where the restaurant has them proven, each has one welcome.
    when privado.verifica_telefonos(empresa) and not exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and k.telefono_verificado)
      then jsonb_build_object('mensaje', 'Verifica tu teléfono en Mi cuenta para usar ese cupón.')
    when privado.verifica_telefonos(empresa) and exists (
      select from public.customers k
      join public.customers x on x.company_id = empresa and privado.diez_digitos(x.phone) = privado.diez_digitos(k.phone)
        and x.id <> k.id
      join public.orders o on o.customer_id = x.id and o.status <> 'cancelado' and 'Cupón ' || cupon.codigo = any (string_to_array(o.discount_reason, ' + '))
      where k.company_id = empresa and k.user_id = usuario)
      then jsonb_build_object('mensaje', 'Ese cupón ya se usó con tu teléfono')
    when exists (
      select from public.customers k where k.company_id = empresa and k.user_id = usuario and (
        -- What a promotion made cheaper than the coupon would have does not use it up.
        exists (select from public.orders o where o.customer_id = k.id and o.status <> 'cancelado'
          and o.created_at >= coalesce(k.cuenta_desde, k.created_at)
          and (o.source = 'web' and o.discount_amount > o.club_usado and not starts_with(o.discount_reason, 'Cupón ')) is not true)
        -- A payment that was begun ends when he orders in another way.
        or not cotizando and exists (select from public.pagos_web w where w.customer_id = k.id and w.pagado_at is null and w.vence_at > now())))
      then jsonb_build_object('mensaje', 'Ese cupón era para tu primer pedido')
    else to_jsonb(cupon) end;
end $$;

-- What is known of an address before a map service is asked: the place itself, or else where to look for it. Null: this
-- visitor has asked too often, and each question may cost money.
create or replace function public.ubicar_de_fuera(p_company uuid, p_direccion text, p_visitante text) returns jsonb
language plpgsql security definer set search_path = ''
as $$
begin
  if not privado.contar_de_direccion('ubicar ' || p_company, p_visitante, 120, interval '10 minutes') then
    return null;
  end if;
  return jsonb_build_object(
    'lugar', (
      select jsonb_build_object('lat', l.lat, 'lng', l.lng) from privado.lugares l
      where strpos(' ' || privado.en_palabras(p_direccion) || ' ', ' ' || l.direccion || ' ') > 0
      order by length(l.direccion) desc limit 1)) || privado.donde_buscar(p_company);
end $$;

-- <<<
