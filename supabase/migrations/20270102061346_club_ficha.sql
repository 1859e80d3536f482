-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- The club as a customer sees it on this day. For nobody: its rules.
create or replace function privado.club_ficha(empresa uuid, cliente uuid, dia date) returns jsonb language plpgsql
set search_path = ''
as $$
declare
  reglas public.club_config := (select c from public.club_config c where c.company_id = empresa);
  socio public.club_miembros := (select m from public.club_miembros m where m.customer_id = cliente);
  saldo numeric := privado.club_abrir_saldo(socio.customer_id, '{}');
  compras numeric := privado.club_compras(cliente);
begin
  return jsonb_build_object(
    'activo', coalesce(reglas.activo, false),
    'pct_base', reglas.pct_base, 'pct_dias', reglas.pct_dias, 'dias_dobles', reglas.dias_dobles,
    'bono_bienvenida', reglas.bono_bienvenida, 'bono_compra_min', reglas.bono_compra_min,
    'minimo_uso', reglas.minimo_uso, 'umbral_oro', reglas.umbral_oro, 'ventana_oro_dias', reglas.ventana_oro_dias,
    'cumple_multiplicador', reglas.cumple_multiplicador,
    'miembro', socio.customer_id is not null, 'codigo', socio.codigo, 'saldo', saldo,
    'puede_usar', coalesce(reglas.activo and saldo > 0 and saldo >= reglas.minimo_uso, false),
    'vence_at', privado.club_vence_at(socio.customer_id),
    'nivel', case when compras >= reglas.umbral_oro then 'oro' else 'clasico' end,
    'gasto_ventana', compras, 'falta_oro', greatest(reglas.umbral_oro - compras, 0),
    'pct_hoy', coalesce(privado.club_porcentaje(cliente, dia),
      case when extract(isodow from dia)::integer = any (reglas.dias_dobles) then reglas.pct_dias else reglas.pct_base end),
    'cumple', (select k.cumple from public.customers k where k.id = cliente),
    'movimientos', (
      select coalesce(jsonb_agg(to_jsonb(v)), '[]') from (
        select v.created_at, v.tipo, v.monto, v.nota, o.order_number
        from public.club_movimientos v left join public.orders o on o.id = v.order_id
        where v.customer_id = cliente order by v.created_at desc limit 30
      ) v));
end $$;

-- <<<
