/*
 * Checks the button's text and readiness for each obstacle to ordering, and for a dish that has
 * none.
 */
import { expect, test } from 'vitest'
import { botonAgregar } from '@/site/producto/botonAgregar.ts'

// Rows may leave out the last two columns; the dish is then not sold out and the site takes
// orders.
test.each([
  [true, null, 'Pedidos en línea no disponibles', false, true, false],
  [true, null, 'Agotado por hoy', false, true],
  [true, null, 'Elige una proteína', false],
  [false, { total: 1, elegidos: 0 }, 'Elige tu opción', false],
  [false, { total: 3, elegidos: 1 }, 'Faltan 2 de 3 opciones', false],
  [false, { total: 3, elegidos: 3 }, 'Agregar · $268.50', true],
  [false, null, 'Agregar · $268.50', true],
])(
  'protein missing: %s, built: %j',
  (faltaProteina, armado, texto, listo, agotado = false, enLinea = true) => {
    // 89.5 × 3 is 268.5, hence "$268.50" in the rows that are ready.
    expect(botonAgregar({ enLinea, faltaProteina, armado, importe: 89.5 * 3, agotado })).toEqual({
      texto,
      listo,
    })
  },
)
