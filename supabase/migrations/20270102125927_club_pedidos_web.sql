-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.

-- In Argentina a 15 is dialled between a mobile phone's area and its number, and belongs to neither. Without an area before it
-- what is left is no whole number. The client has `sinQuince`.
create or replace function privado.sin_quince(pais text, digitos text) returns text language sql immutable set search_path = ''
as $$
  select case when pais = 'AR' then regexp_replace(
    regexp_replace(digitos, '^(549?|0)?(?=\d{12}$)(11|[23]\d\d|[23]\d{3})15(\d+)$', '\1\2\3'),
    '^(549?|0)?15(?=\d{8}$)', '\1') else digitos end
$$;

-- The number under which the restaurant has a customer, however it was written: the digits that it has in the country, or a
-- foreign one whole. What has more digits, and begins with nothing that is known here, stays as it is: cut, it would be
-- somebody else's. The client has `telefonoDiezDigitos`.
create or replace function privado.telefono_nacional(empresa uuid, telefono text) returns text language sql stable set search_path = ''
as $$
  select case
    when telefono !~ '^\s*(\+|00)' then case when left(d, -p.digitos) ~ p.antes then right(d, p.digitos) else d end
    when starts_with(completo, p.lada) then right(substr(completo, length(p.lada) + 1), p.digitos)
    when completo = '' then ''
    else '+' || left(completo, 15) end
  from regexp_replace(telefono, '\D', '', 'g') escrito
  cross join lateral (
    select c.lada, country, coalesce(x.digitos, 10) as digitos,
      '^(' || c.lada || '[019]?' || case when coalesce(country, 'MX') in ('MX', 'CO', 'PE', 'CL', 'AR', 'EC') then '|0\d{0,2}' else '' end
        || ')?$' as antes
    from (select) uno left join (public.companies e join privado.paises() x using (country)) on e.id = empresa
    cross join lateral (select coalesce(regexp_replace(x.prefijo, '^549$', '54'), '52') as lada) c) p
  cross join privado.sin_quince(p.country, escrito) d
  cross join privado.sin_quince(p.country, regexp_replace(escrito, '^00', '')) completo
$$;

-- Whether the order that was sent under this key has arrived: the page may not have heard the answer. Only that page knows the key.
-- One that is being made at this moment is waited for.
create or replace function public.pedido_que_llego(p_company uuid, p_llave text) returns jsonb language plpgsql security definer
set search_path = ''
as $$
declare
  pedido public.orders := privado.pedido_anterior(p_company,
    privado.llave_de_solicitud(jsonb_build_object('solicitud_key', p_llave), 'sitio'), null);
begin
  return jsonb_build_object('order_id', pedido.id, 'public_token', pedido.public_token);
end $$;

-- <<<
