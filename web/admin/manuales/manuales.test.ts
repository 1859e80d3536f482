/*
 * Checks the pure parts of the manuals: how a line becomes a block, which articles a filter lets
 * through, and which place a new one gets. No backend is needed, as the articles are built here.
 */
import { expect, test } from 'vitest'
import type { Articulo } from '@/admin/manuales/Articulo.ts'
import { articulosVisibles } from '@/admin/manuales/articulosVisibles.ts'
import { renderizarContenido } from '@/admin/manuales/renderizarContenido.ts'
import { siguienteLugar } from '@/admin/manuales/siguienteLugar.ts'

test.each([
  ['# Abrir', 'titulo', 'Abrir'],
  ['## Caja', 'subtitulo', 'Caja'],
  ['### Fondo', 'apartado', 'Fondo'],
  ['- Luces', 'punto', 'Luces'],
  ['* Gas', 'punto', 'Gas'],
  ['> Sin prisa', 'cita', 'Sin prisa'],
  [' \r', 'salto', ''],
  ['#Abrir', 'parrafo', '#Abrir'],
  ['  - Luces', 'parrafo', '  - Luces'],
  ['1. **Luces** <b>', 'parrafo', '1. **Luces** <b>'],
])('%j is shown as %s', (linea, tipo, texto) => {
  // The second line shows that a block ends with its line and that its mark does not carry over.
  expect(renderizarContenido(`${linea}\nfin`)).toEqual([
    { tipo, texto },
    { tipo: 'parrafo', texto: 'fin' },
  ])
})

/**
 * The id is the title too, so the expected lists below name articles by title.
 */
const articulo = (id: string, cambios: Partial<Articulo>): Articulo => ({
  id,
  category_id: 'cocina',
  title: id,
  content: '',
  is_published: true,
  display_order: 0,
  updated_at: '',
  ...cambios,
})
const articulos = [
  articulo('Jamón', {}),
  articulo('Salsas', { content: 'Verde y ROJA' }),
  articulo('Saludo', { category_id: 'salon' }),
  articulo('Nuevo', { is_published: false }),
]

test.each([
  [{}, ['Jamón', 'Salsas', 'Saludo', 'Nuevo']],
  [{ esAdmin: false }, ['Jamón', 'Salsas', 'Saludo']],
  [{ categoria: 'salon' }, ['Saludo']],
  [{ busqueda: 'JAMÓN' }, ['Jamón']],
  [{ busqueda: 'jamon' }, []],
  [{ busqueda: 'roja' }, ['Salsas']],
  [{ busqueda: ' ' }, ['Salsas']],
])('%o lists %o', (filtros, esperados) => {
  // Each case overrides just the filters it names. The blank finds "Salsas" through its content,
  // "Verde y ROJA".
  const visibles = articulosVisibles(articulos, { categoria: null, busqueda: '', esAdmin: true, ...filtros })
  expect(visibles.map(({ id }) => id)).toEqual(esperados)
})

test('what is new comes after the last, also where others were deleted', () => {
  expect(siguienteLugar([])).toBe(0)
  // 4 gives 5, and 1 gives 2, which is lower; the free places 0, 2 and 3 are not filled.
  expect(siguienteLugar([{ display_order: 4 }, { display_order: 1 }])).toBe(5)
})
