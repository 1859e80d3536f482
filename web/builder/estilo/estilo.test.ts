/*
 * Checks which warnings a palette gets, by changing one colour at a time in the default theme.
 */
import { expect, test } from 'vitest'
import { temaPorOmision } from '@/builder/documento/plantillaInicial.ts'
import { avisosDePaleta } from '@/builder/estilo/avisosDePaleta.ts'

const { colores } = temaPorOmision()
const BOTONES = 'El texto de los botones se leerá con dificultad sobre el color principal.'

// As a ground for white text the two greys lie on either side of the 4.5 limit: #777777 gives
// about 4.48 and #767676 about 4.54. A white secundario passes, since that colour is not compared
// with the page.
test.each([
  [{}, 'claro', []],
  [{}, 'oscuro', []],
  [{ primario: '#777777' }, 'claro', [BOTONES]],
  [{ primario: '#767676' }, 'claro', []],
  [{ primario: '#ffcc00' }, 'claro', ['El color principal casi no se distingue del fondo claro.']],
  [{ primario: '#595959' }, 'oscuro', ['El color principal casi no se distingue del fondo oscuro.']],
  [{ secundario: '#fff' }, 'claro', ['El color secundario no es válido (usa #RRGGBB).']],
  [{ secundario: '#ffffff' }, 'claro', []],
])('colours %j on a page that is %s', (cambio, modo, avisos) => {
  expect(avisosDePaleta({ ...colores, ...cambio }, modo)).toEqual(avisos)
})
