-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- Every station calls this for every new order that it shows. On the wall of a kitchen that has gone home it shows, too, what was
-- paid too late: its guest is told to call as long as nobody has promised him his meal.
create or replace function public.kds_marcar_preparando(p_order uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  perform privado.exigir_sesion();
  update public.orders o set status = 'preparando'
  where o.id = p_order and o.status = 'pendiente' and not privado.por_confirmar(o)
    and o.branch_id = any ((select privado.sucursales())::uuid[]) and (select privado.atiende_pedidos());
end $$;

-- <<<
