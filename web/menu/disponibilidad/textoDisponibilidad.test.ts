/*
 * Checks the sentence for each state of a product: off, sold out everywhere, in some branches or
 * in none.
 */
import { expect, test } from 'vitest'
import { textoDisponibilidad } from '@/menu/disponibilidad/textoDisponibilidad.ts'

// The texts are fragments, compared with `toContain`; the last two rows differ only in the number
// of branches.
test.each([
  [false, ['Norte'], 2, 'Apagado: no aparece en ninguna sucursal.'],
  [true, ['Norte', 'Sur'], 2, 'hoy está agotado en todas las sucursales'],
  [true, ['Norte'], 3, 'Agotado hoy en Norte; en las demás se vende.'],
  [true, [], 2, 'se vende en todas las sucursales'],
  [true, [], 1, 'Encendido: aparece en el menú.'],
])('on the menu: %s, sold out in %j of %i branches', (disponible, agotadoEn, sucursales, texto) => {
  expect(textoDisponibilidad(disponible, agotadoEn, sucursales)).toContain(texto)
})
