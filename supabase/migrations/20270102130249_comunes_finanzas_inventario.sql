-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

drop function public.corregir_turno;

drop trigger pago_una_vez on public.pagos_nomina;

drop trigger pago_una_vez on public.pagos_fijos;

drop function public.fijar_stock;

drop function public.bodega_ajustar;

drop function public.guardar_receta;

drop function privado.guardar_ranuras;

drop function public.guardar_promocion;

drop function public.guardar_preparado;

-- What somebody forgot to clock, or clocked wrongly. Without an entry that stays as it is, and so does the exit where a form
-- says so: its person may be leaving just then.
create or replace function public.corregir_turno(p_turno uuid, p_clock_in timestamptz, p_clock_out timestamptz,
  p_misma_salida boolean default false) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  turno public.time_clock_entries;
begin
  perform privado.exigir((select t.branch_id from public.time_clock_entries t where t.id = p_turno), 'admin');
  select * into turno from public.time_clock_entries t where t.id = p_turno for no key update;
  p_clock_in = coalesce(p_clock_in, turno.clock_in);
  if p_misma_salida then
    p_clock_out = turno.clock_out;
  end if;
  case
    when p_clock_in > now() or p_clock_out > now() then
      raise exception 'Esa hora todavía no llega';
    when p_clock_out < p_clock_in then
      raise exception 'La salida va después de la entrada';
    when p_clock_out is null and turno.clock_out is not null then
      raise exception 'Escribe la hora de salida';
    when exists (select from public.time_clock_entries t where t.user_id = turno.user_id and t.id <> turno.id
        and t.clock_in < coalesce(p_clock_out, 'infinity') and coalesce(t.clock_out, 'infinity') > p_clock_in) then
      raise exception 'A esas horas ya tiene otro turno registrado';
    else
      update public.time_clock_entries t set clock_in = p_clock_in, clock_out = p_clock_out, corregido_por = auth.uid()
      where t.id = turno.id;
  end case;
end $$;

-- Refuses to replace as a whole what somebody else has changed since its form read it. `nuevo` is what the form writes: where
-- that stands already, only its answer had got lost. Older clients tell nothing of what they read.
create or replace function privado.exigir_lo_leido(leido jsonb, hay jsonb, nuevo jsonb) returns void language plpgsql immutable
set search_path = ''
as $$
begin
  if hay <> leido and hay <> nuevo then
    raise exception 'Alguien más lo cambió mientras lo editabas' using hint = 'cuenta_cambiada';
  end if;
end $$;

-- Two people may write down the same payment. What is paid in parts has several days or amounts. The trigger names the
-- columns that make it the same one.
create or replace function privado.pago_una_vez() returns trigger language plpgsql set search_path = ''
as $$
declare
  repetido boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended(concat('pago ', tg_table_name, ' ', to_jsonb(new) ->> tg_argv[0]), 0));
  execute format('select exists (select from public.%I p where p.id <> ($1).id and %s)', tg_table_name, (
    select string_agg(format(case
      when to_jsonb(new) ->> columna is null then 'p.%1$I is null'
      when columna = 'concepto' then 'lower(btrim(p.%1$I)) = lower(btrim(($1).%1$I))'
      else 'p.%1$I = ($1).%1$I' end, columna), ' and ')
    from unnest(tg_argv) columna))
  into repetido using new;
  if repetido then
    raise exception '% Si fueron dos, borra el primero y captura la suma.', case tg_table_name
      when 'inversion_participaciones' then 'Esa participación ya está registrada.' else 'Ese pago ya está registrado.' end;
  end if;
  return new;
end $$;

create trigger pago_una_vez before insert on public.pagos_nomina for each row when (new.payroll_id is not null)
  execute function privado.pago_una_vez('payroll_id', 'fecha', 'monto');

create trigger pago_una_vez before insert on public.pagos_fijos for each row when (new.fixed_expense_id is not null)
  execute function privado.pago_una_vez('fixed_expense_id', 'fecha', 'monto');

create trigger pago_una_vez before insert on public.inversion_participaciones for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'desde', 'porcentaje');

create trigger pago_una_vez before insert on public.inversion_aportaciones for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'fecha', 'monto', 'concepto');

create trigger pago_una_vez before insert on public.inversion_repartos for each row
  execute function privado.pago_una_vez('branch_id', 'user_id', 'fecha', 'monto');

create trigger pago_una_vez before insert on public.costos_centrales for each row
  execute function privado.pago_una_vez('company_id', 'fecha', 'monto', 'concepto');

-- Who took or brought the money, and what for, stands in the note alone. An account is counted as often as somebody likes.
create trigger pago_una_vez before insert on public.saldos_movimientos for each row
  when (new.tipo in ('deposito', 'retiro', 'propinas'))
  execute function privado.pago_una_vez('branch_id', 'cuenta', 'tipo', 'fecha', 'monto');

create trigger otro_pago_una_vez before insert on public.saldos_movimientos for each row
  when (new.tipo in ('socio', 'aportacion', 'otro'))
  execute function privado.pago_una_vez('branch_id', 'cuenta', 'tipo', 'fecha', 'monto', 'concepto');

-- What is null of the first two stays as it is: without the paper's width the whole printer.
create or replace function public.guardar_comandera(p_branch uuid, p_usa boolean, p_ancho_mm integer, p_tipo text default null,
  p_host text default null, p_puerto integer default null, p_nombre text default null) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_ancho_mm is null then
    update privado.business_settings s set usa_comandera = coalesce(p_usa, s.usa_comandera) where s.branch_id = p_branch;
    return;
  end if;
  perform privado.exigir_impresora(p_tipo, p_host, p_puerto, p_nombre, p_ancho_mm);
  insert into privado.business_settings as s (branch_id, usa_comandera, comandera_ancho_mm, comandera_tipo,
    comandera_host, comandera_puerto, comandera_nombre)
  values (p_branch, p_usa, p_ancho_mm, p_tipo, p_host, p_puerto, p_nombre)
  on conflict (branch_id) do update set usa_comandera = coalesce(p_usa, s.usa_comandera),
    comandera_ancho_mm = excluded.comandera_ancho_mm, comandera_tipo = excluded.comandera_tipo,
    comandera_host = excluded.comandera_host, comandera_puerto = excluded.comandera_puerto,
    comandera_nombre = excluded.comandera_nombre;
end $$;

-- What was counted becomes the stock. `p_visto` is the stock that stood beside the count, or it would take out again what a
-- colleague has put there meanwhile.
create or replace function public.fijar_stock(p_ingredient uuid, p_branch uuid, p_nuevo numeric, p_motivo text default null,
  p_clave text default null, p_visto numeric default null) returns void language plpgsql security definer set search_path = ''
as $$
declare
  habia numeric;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  -- An old count that comes again is not repeated: after a sale, the same figure would put back what was sold.
  if privado.envio_anterior(p_clave, jsonb_build_array(p_branch, p_ingredient, p_nuevo, p_motivo)) is not null then
    return;
  end if;
  perform privado.exigir_insumos(array[p_ingredient]);
  insert into public.branch_stock (branch_id, ingredient_id) values (p_branch, p_ingredient) on conflict do nothing;
  select s.current_stock into habia from public.branch_stock s
  where s.branch_id = p_branch and s.ingredient_id = p_ingredient for no key update;
  -- Sales go on while somebody counts.
  if habia <> p_visto and (
    select bool_and(m.movement_type in ('venta', 'conversion')) from public.stock_movements m
    where m.branch_id = p_branch and m.ingredient_id = p_ingredient and m.created_at >= (
      select max(v.created_at) from public.stock_movements v
      where v.branch_id = p_branch and v.ingredient_id = p_ingredient and v.previous_stock = p_visto
        and v.created_at > now() - interval '1 day')) is not true
  then
    perform privado.exigir_lo_leido(to_jsonb(p_visto), to_jsonb(habia), to_jsonb(p_nuevo));
  end if;
  perform privado.mover_existencia(p_branch, p_ingredient, privado.cantidad(p_nuevo, 0) - habia, 'ajuste',
    nullif(btrim(p_motivo), ''));
end $$;

create or replace function public.bodega_ajustar(p_bodega uuid, p_ingredient uuid, p_tipo text, p_cantidad numeric, p_motivo text,
  p_clave text default null, p_visto numeric default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  habia numeric;
begin
  perform privado.exigir_bodega(p_bodega);
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_ingredient, p_tipo, p_cantidad, p_motivo))
    is not null
  then
    return;
  end if;
  perform privado.exigir_insumos(array[p_ingredient]);
  if p_tipo not in ('ajuste', 'merma') then
    raise exception 'Elige conteo o merma';
  end if;
  if coalesce(btrim(p_motivo), '') = '' then
    raise exception 'Escribe el motivo';
  end if;
  habia = coalesce((select s.cantidad from public.bodega_stock s
    where s.bodega_id = p_bodega and s.ingredient_id = p_ingredient), 0);
  if p_tipo = 'ajuste' then
    perform privado.exigir_lo_leido(to_jsonb(p_visto), to_jsonb(habia), to_jsonb(p_cantidad));
  end if;
  perform privado.mover_bodega(p_bodega, p_ingredient,
    case p_tipo when 'merma' then -privado.cantidad(p_cantidad) else privado.cantidad(p_cantidad, 0) - habia end,
    p_tipo, btrim(p_motivo));
end $$;

create or replace function public.bodega_registrar_compra(p_bodega uuid, p_items jsonb, p_actualizar_costo boolean,
  p_supplier uuid default null, p_fecha date default null, p_factura text default null, p_notas text default null,
  p_clave text default null) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  empresa uuid := privado.empresa();
  compra public.bodega_compras;
  renglon record;
  registrada integer;
begin
  perform privado.exigir_bodega(p_bodega);
  if privado.envio_anterior(p_clave, jsonb_build_array(p_bodega, p_supplier, p_fecha, p_factura, p_notas, p_items,
    p_actualizar_costo)) is not null
  then
    return;
  end if;
  perform privado.exigir_insumos(array(
    select i.ingredient_id from jsonb_to_recordset(p_items) i (ingredient_id uuid)));
  if p_supplier is not null and not exists (
    select from public.suppliers s where s.id = p_supplier and s.company_id = empresa)
  then
    raise exception 'Ese proveedor ya no existe: elige otro';
  end if;
  -- Two people may write down the same delivery.
  select c.folio into registrada from public.bodega_compras c
  where c.bodega_id = p_bodega and c.supplier_id = p_supplier and lower(c.factura) = lower(nullif(btrim(p_factura), ''))
  order by c.folio limit 1;
  if found then
    raise exception 'Esa factura ya está registrada: es la compra #%. Si llegó en partes, agrega "parte 2" a la factura.', registrada;
  end if;
  if p_items = '[]' then
    raise exception 'Agrega al menos un insumo con cantidad.';
  end if;
  if exists (select from jsonb_to_recordset(p_items) i (costo_unitario numeric)
    where (i.costo_unitario between 0 and 9999999) is not true)
  then
    raise exception 'Revisa los costos';
  end if;

  insert into public.bodega_compras (bodega_id, supplier_id, folio, fecha, factura, notas, total)
  select p_bodega, p_supplier,
    coalesce((select max(c.folio) from public.bodega_compras c where c.company_id = empresa), 0) + 1,
    coalesce(p_fecha, privado.hoy(empresa)), nullif(btrim(p_factura), ''), nullif(btrim(p_notas), ''),
    privado.redondear_centavos(sum(privado.cantidad(i.cantidad) * i.costo_unitario))
  from jsonb_to_recordset(p_items) i (cantidad numeric, costo_unitario numeric)
  returning * into compra;
  insert into public.bodega_compra_items (compra_id, ingredient_id, cantidad, costo_unitario)
  select compra.id, i.ingredient_id, i.cantidad, i.costo_unitario
  from jsonb_to_recordset(p_items) i (ingredient_id uuid, cantidad numeric, costo_unitario numeric);

  for renglon in
    select i.ingredient_id as insumo, i.cantidad, i.costo_unitario as costo
    from public.bodega_compra_items i where i.compra_id = compra.id order by i.ingredient_id, i.id
  loop
    perform privado.mover_bodega(p_bodega, renglon.insumo, renglon.cantidad, 'compra', 'Compra #' || compra.folio,
      renglon.costo);
  end loop;
  if p_actualizar_costo then
    perform privado.llevar_costos(p_bodega, array(
      select distinct i.ingredient_id from public.bodega_compra_items i where i.compra_id = compra.id));
  end if;
end $$;

create or replace function public.guardar_receta(p_product uuid, p_lineas jsonb, p_leidas jsonb default null) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.products p where p.id = p_product for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  perform privado.exigir_lo_leido(p_leidas, coalesce(
    jsonb_agg(jsonb_build_object('ingredient_id', r.ingredient_id, 'quantity', r.quantity) order by r.orden), '[]'), p_lineas)
  from public.product_recipes r where r.product_id = p_product;
  delete from public.product_recipes r where r.product_id = p_product;
  insert into public.product_recipes (product_id, ingredient_id, quantity)
  select p_product, l.ingredient_id, l.quantity
  from rows from (jsonb_to_recordset(p_lineas) as (ingredient_id uuid, quantity numeric)) with ordinality
    l (ingredient_id, quantity, n)
  order by l.n;
end $$;

create or replace function privado.guardar_ranuras(p_promotion uuid, p_ranuras jsonb, p_leidas jsonb default null) returns void
language plpgsql set search_path = ''
as $$
begin
  perform from public.promotions p where p.id = p_promotion for no key update;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  perform privado.exigir_lo_leido(p_leidas, coalesce(
    jsonb_agg(to_jsonb(i) - array['id', 'company_id', 'promotion_id'] order by i.id), '[]'), p_ranuras)
  from public.promotion_items i where i.promotion_id = p_promotion;
  delete from public.promotion_items i where i.promotion_id = p_promotion;
  insert into public.promotion_items (promotion_id, category_id, product_id, quantity, item_label, must_be_participant)
  select p_promotion, r.category_id, r.product_id, r.quantity, r.item_label, r.must_be_participant
  from rows from (jsonb_to_recordset(p_ranuras) as (category_id uuid, product_id uuid, quantity integer, item_label text,
    must_be_participant boolean)) with ordinality
    r (category_id, product_id, quantity, item_label, must_be_participant, n)
  order by r.n;
end $$;

-- What was changed of a promotion, with its places unless nobody has touched them: all of it, or nothing changes. A new one
-- is active at once, and without its places it would be sold as a price for nothing.
create or replace function public.guardar_promocion(p_promotion uuid, p_nueva boolean, p_datos jsonb, p_ranuras jsonb,
  p_leidas jsonb default null) returns void language plpgsql set search_path = ''
as $$
begin
  -- A promotion whose answer got lost is there already, and takes what its form says now.
  if p_nueva then
    insert into public.promotions (id, name) values (p_promotion, p_datos ->> 'name') on conflict do nothing;
  end if;
  update public.promotions p set (name, description, promotion_type, price, is_active, valid_dine_in, valid_pickup,
      valid_delivery, valid_days, valid_from_time, valid_until_time) =
    (select d.name, d.description, d.promotion_type, d.price, d.is_active, d.valid_dine_in, d.valid_pickup,
      d.valid_delivery, d.valid_days, d.valid_from_time, d.valid_until_time
    from jsonb_populate_record(p, p_datos) d)
  where p.id = p_promotion;
  if not found then
    raise exception 'Ya no existe.';
  end if;
  if p_ranuras <> 'null' then
    perform privado.guardar_ranuras(p_promotion, p_ranuras, p_leidas);
  end if;
end $$;

-- A preparation as its form reads it; null where there is none.
create or replace function privado.preparado(preparado uuid) returns jsonb language sql stable set search_path = ''
as $$
  select jsonb_build_object('nombre', coalesce(g.name, p.nombre), 'unidad', coalesce(g.unit, p.unidad), 'rinde', p.rinde,
    'notas', p.notas, 'componentes', (
      select coalesce(jsonb_agg(jsonb_build_object('ingredient_id', e.insumo, 'quantity', e.cantidad) order by e.id), '[]')
      from (select i.id, i.ingredient_id, i.quantity from public.conversion_inputs i where i.conversion_id = preparado
        union all
        select i.id, i.ingredient_id, i.quantity from public.compound_recipe_ingredients i
        where i.compound_recipe_id = preparado) e (id, insumo, cantidad)))
  from (select c.result_ingredient_id, c.result_name, c.result_unit, c.result_quantity, c.notes
      from public.ingredient_conversions c where c.id = preparado
    union all
    select r.result_ingredient_id, r.result_name, r.result_unit, r.yield_quantity, r.preparation_notes
    from public.compound_recipes r where r.id = preparado) p (resultado, nombre, unidad, rinde, notas)
  left join public.ingredients g on g.id = p.resultado
$$;

-- An ingredient that the kitchen makes, how it is made and what goes into it: all of it, or nothing changes. Alone, the
-- ingredient would stand in every list and nothing could ever fill its stock. `p_tipo` is the ingredient's: prepared ones
-- are made by a conversion, compound ones by a recipe. `p_leido` is all of it as a form has read it. A refusal's hint names
-- the part that was refused.
create or replace function public.guardar_preparado(p_tipo text, p_id uuid, p_nuevo boolean, p_nombre text, p_unidad text,
  p_rinde numeric, p_costo numeric, p_notas text, p_componentes jsonb, p_resultado uuid default null,
  p_leido jsonb default null) returns void
language plpgsql set search_path = ''
as $$
declare
  parte text := 'preparado';
  pista text;
begin
  if p_leido is not null then
    -- In the order in which they are written below.
    perform from public.ingredients g where g.id = p_resultado for no key update;
    perform from public.ingredient_conversions c where c.id = p_id for no key update;
    perform from public.compound_recipes r where r.id = p_id for no key update;
    perform privado.exigir_lo_leido(p_leido, privado.preparado(p_id), jsonb_build_object('nombre', p_nombre,
      'unidad', p_unidad, 'rinde', p_rinde, 'notas', nullif(p_notas, ''), 'componentes', p_componentes));
  end if;

  parte = 'resultado';
  -- A new preparation whose answer got lost is there already, and takes what its form says now.
  if p_nuevo then
    insert into public.ingredients (id, name, type, notes)
    values (p_resultado, p_nombre, p_tipo, 'Creado automáticamente desde '
      || case p_tipo when 'prepared' then 'conversión' else 'receta compuesta' end)
    on conflict do nothing;
  end if;
  update public.ingredients g set name = p_nombre, unit = p_unidad, cost_per_unit = p_costo where g.id = p_resultado;
  -- A preparation outlives its ingredient, and is then saved without one.
  if not found and p_resultado is not null then
    raise exception 'Ya no existe.';
  end if;

  parte = 'preparado';
  if p_tipo = 'prepared' then
    if p_nuevo then
      insert into public.ingredient_conversions (id, result_ingredient_id, source_quantity, result_quantity,
        result_name, result_unit)
      values (p_id, p_resultado, 0, p_rinde, p_nombre, p_unidad) on conflict do nothing;
    end if;
    update public.ingredient_conversions c set
      source_ingredient_id = (p_componentes -> 0 ->> 'ingredient_id')::uuid,
      source_quantity = (select sum(l.quantity) from jsonb_to_recordset(p_componentes) l (quantity numeric)),
      result_quantity = p_rinde, result_name = p_nombre, result_unit = p_unidad, notes = nullif(p_notas, '')
    where c.id = p_id;
    parte = 'componentes';
    perform privado.guardar_entradas(p_id, p_componentes);
  else
    if p_nuevo then
      insert into public.compound_recipes (id, result_ingredient_id, yield_quantity, result_name, result_unit)
      values (p_id, p_resultado, p_rinde, p_nombre, p_unidad) on conflict do nothing;
    end if;
    update public.compound_recipes r set
      yield_quantity = p_rinde, result_name = p_nombre, result_unit = p_unidad, preparation_notes = nullif(p_notas, '')
    where r.id = p_id;
    parte = 'componentes';
    perform privado.guardar_componentes(p_id, p_componentes);
  end if;
exception when others then
  get stacked diagnostics pista = pg_exception_hint;
  raise exception using errcode = sqlstate, message = sqlerrm, hint = coalesce(nullif(pista, ''), parte);
end $$;

grant execute on function public.guardar_receta to authenticated;

grant execute on function privado.guardar_ranuras to authenticated;

grant execute on function public.guardar_promocion to authenticated;

grant execute on function public.guardar_preparado to authenticated;

grant execute on function public.fijar_stock to authenticated;

grant execute on function public.bodega_ajustar to authenticated;

grant execute on function public.corregir_turno to authenticated;

grant execute on function privado.exigir_lo_leido to authenticated;

grant execute on function privado.preparado to authenticated;

-- <<<
