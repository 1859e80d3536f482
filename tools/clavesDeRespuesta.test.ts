import { expect, test } from 'vitest'
import { clavesDeRespuesta } from './clavesDeRespuesta.ts'

const fuentes = new Map([
  [
    'privado.cuenta',
    `select jsonb_build_object('total', sum(o.total), 'de, (dos', 1) from orders o -- 'nada'`,
  ],
  [
    'public.cobrar',
    `begin
      if ya then return respuesta - 'clave' || '{"repetido": true}'; end if;
      if mal then return privado.rechazar('No'); end if;
      select jsonb_build_object('cajas', 1) into abiertas from cajas;
      respuesta = jsonb_build_object('pagos', (select jsonb_agg(jsonb_build_object('monto', 1)) from pagos));
      return (with a as (select 1) select privado.cuenta(2)::jsonb || abiertas || case when a then '{"propina": 1}' else '{}' end from a);
    end`,
  ],
  ['public.cualquiera', `begin if a then return '{}'; end if; return to_jsonb(fila); end`],
])

test('the keys of an answer are those of its own object, in each way out, or unknown', () => {
  expect(clavesDeRespuesta(fuentes, 'public.cobrar')).toEqual([
    ['pagos', 'repetido'],
    ['total', 'de, (dos', 'cajas', 'propina'],
  ])
  expect(clavesDeRespuesta(fuentes, 'public.cualquiera')).toBeUndefined()
})
