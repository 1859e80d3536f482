-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- What a branch gave away, threw away and missed on one of its days.
create or replace function public.control_del_dia(p_company uuid, p_fecha date, p_branch uuid) returns jsonb
language plpgsql stable security definer set search_path = ''
as $$
declare
  dia record;
  sin_venta record;
  cortes record;
begin
  perform privado.exigir(p_branch, 'admin', 'co_admin');
  if p_company is distinct from privado.empresa() then
    raise exception 'No tienes permiso para esto';
  end if;
  select * into dia from privado.periodo(array[p_branch], p_fecha, p_fecha);
  select coalesce(sum(v.platillos) filter (where v.clase = 'anulado'), 0) as platillos,
    coalesce(sum(v.monto) filter (where v.clase = 'anulado'), 0) as monto,
    coalesce(sum(v.monto) filter (where v.clase = 'cortesia'), 0) as cortesias into sin_venta
  from privado.sin_venta v where v.branch_id = p_branch and v.dia = p_fecha;
  select count(*) as cuantos, coalesce(sum(s.discrepancy), 0) as diferencia into cortes
  from public.cash_register_sessions s
  where s.branch_id = p_branch and s.closed_at >= dia.abre and s.closed_at < dia.cierra + interval '1 day'
    -- By the evening that it ended: a moment later the branch's day may be the next one.
    and privado.jornada(p_branch, s.closed_at - interval '1 millisecond') = p_fecha;
  return jsonb_build_object(
    'anulados', sin_venta.platillos, 'anulados_monto', sin_venta.monto,
    'cortesias_caja_monto', sin_venta.cortesias,
    'consumo', (
      select coalesce(jsonb_object_agg(c.kind, jsonb_build_object('valor', c.valor)), '{}') from (
        select i.kind, sum(i.quantity * i.unit_price) as valor from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha = p_fecha group by i.kind) c),
    'cierres', cortes.cuantos, 'caja_diferencia', cortes.diferencia,
    -- A cancelled order is on no other screen, and neither is whose hand a discount was. The evening before counts too: what was
    -- given away once the owner slept would be read by nobody.
    'actos', (
      select coalesce(jsonb_agg(jsonb_build_object('clase', a.clase, 'cuando', a.cuando, 'platillos', a.platillos,
        'monto', a.monto, 'motivo', a.motivo, 'quien', p.full_name) order by a.cuando desc, a.monto desc), '[]')
      from (
        select v.clase, v.cuando, v.platillos, v.monto, v.motivo, v.quien from privado.sin_venta v
        where v.branch_id = p_branch and v.dia between p_fecha - 1 and p_fecha
        union all
        select i.kind, i.created_at, i.quantity, i.quantity * i.unit_price,
          'Cortesía: ' || concat_ws(' · ', i.product_name, i.reason), i.registrado_por
        from privado.internal_consumption i
        where i.branch_id = p_branch and i.fecha between p_fecha - 1 and p_fecha and i.kind = 'cortesia') a
      left join public.profiles p on p.user_id = a.quien));
end $$;

-- <<<
