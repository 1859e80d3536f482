import { expect, test } from 'vitest'
import { miraSoloLaFila } from './regla.ts'

test.each([
  ['(dueno = ( SELECT auth.uid() AS uid))', true],
  ["((sala = ANY (( SELECT app.salas() AS salas))) AND ( SELECT app.tiene('sala'::text) AS tiene))", true],
  ['(carta IN ( SELECT cartas.id FROM public.cartas))', false],
  ['app.es_miembro(sala)', false],
  ["app.es_miembro(((sala)::text || '('::text), 1)", false],
  ['"app"."es miembro"("sala")', false],
])('tells whether a rule decides by the row alone: %s', (regla, esperado) => {
  expect(miraSoloLaFila(regla, ['dueno', 'sala', 'carta'])).toBe(esperado)
})
