-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

create or replace function public.registrar_consumo_interno(p_branch uuid, p_kind text, p_items jsonb, p_person text,
  p_reason text default null, p_clave text default null)
returns jsonb language plpgsql security definer set search_path = ''
as $$
declare
  persona text := privado.recortar(p_person, 200);
  motivo text := privado.recortar(p_reason);
  pedidos integer := (select count(*) from jsonb_to_recordset(p_items) i (quantity integer) where i.quantity > 0);
  registros integer;
  valor numeric;
  gasto record;
  respuesta jsonb;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin', 'encargado', 'cajero', 'mesero', 'cocinero', 'repartidor',
    'call_center', 'sin_rol');
  -- A kitchen's tablet is nobody: whoever stands before it would eat on a colleague's name.
  if exists (select from public.pantallas_cocina k where k.user_id = auth.uid()) then
    raise exception 'Regístralo con tu propia cuenta';
  end if;
  respuesta = privado.envio_anterior(p_clave, jsonb_build_array(p_branch, p_kind, p_items, p_person, p_reason));
  if respuesta is not null then
    return respuesta;
  end if;
  case
    when persona is null then raise exception 'Escribe el nombre de la persona';
    when motivo is null and p_kind in ('cortesia', 'merma') then raise exception 'Escribe el motivo';
    when pedidos = 0 then raise exception 'Elige al menos un platillo';
    -- Anybody of the staff writes this down, and it leaves the stock at once.
    when 1000 < (select sum(greatest(i.quantity, 0)) from jsonb_to_recordset(p_items) i (quantity integer)) then
      raise exception 'Revisa las cantidades';
    else null;
  end case;

  with registrados as (
    insert into privado.internal_consumption (branch_id, fecha, kind, product_id, product_name, quantity, unit_price,
      unit_cost, person_name, reason)
    select p_branch, privado.jornada(p_branch), p_kind, p.id, p.name, i.quantity, p.price,
      (select sum(r.quantity * coalesce(g.cost_per_unit, 0) / g.yield_factor)
        from public.product_recipes r join public.ingredients g on g.id = r.ingredient_id where r.product_id = p.id),
      persona, motivo
    from jsonb_to_recordset(p_items) i (product_id uuid, quantity integer)
    join public.products p on p.id = i.product_id and p.company_id = privado.empresa()
    where i.quantity > 0
    returning quantity, unit_price
  )
  select count(*), sum(r.quantity * r.unit_price) into registros, valor from registrados r;
  if registros < pedidos then
    raise exception 'Algo de la lista ya no está en el menú: quítalo y vuelve a elegirlo';
  end if;

  perform privado.apartar_preparados(p_branch, array(
    select r.ingredient_id from jsonb_to_recordset(p_items) i (product_id uuid)
    join public.product_recipes r on r.product_id = i.product_id));
  for gasto in
    select g.id as insumo, sum(i.quantity * r.quantity / g.yield_factor) as cantidad
    from jsonb_to_recordset(p_items) i (product_id uuid, quantity integer)
    join public.product_recipes r on r.product_id = i.product_id
    join public.ingredients g on g.id = r.ingredient_id
    where i.quantity > 0
    group by g.id order by g.id
  loop
    perform privado.gastar(p_branch, gasto.insumo, gasto.cantidad, 'salida',
      case p_kind when 'personal' then 'Comida de personal' when 'cortesia' then 'Cortesía' when 'merma' then 'Merma'
        else 'Prueba' end || ': ' || persona);
  end loop;
  respuesta = jsonb_build_object('registros', registros, 'valor', valor);
  perform privado.contestar_envio(p_clave, respuesta);
  return respuesta;
end $$;

-- <<<
