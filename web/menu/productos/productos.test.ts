import { expect, test } from 'vitest'
import type { Carta, Producto } from '@/menu/carta/leerCarta.ts'
import { moverCategoria } from '@/menu/categorias/ordenCategorias.ts'
import {
  coberturaDeRecetas,
  type FiltrosPlatillos,
  filtrarPlatillos,
  SIN_FILTROS,
} from '@/menu/productos/filtrarPlatillos.ts'
import { platillosDeCarta } from '@/menu/productos/Platillo.ts'
import { renglonesDeLista } from '@/menu/productos/renglonesDeLista.ts'

const [centro, norte] = ['centro', 'norte']

function producto(name: string, price: number, mas: Partial<Producto> = {}): Producto {
  return {
    id: name,
    name,
    price,
    category_id: 'platos',
    available: true,
    no_disponible_en: [],
    areas_extra: null,
    company_id: 'c',
    description: null,
    etiqueta: null,
    image_url: '/foto.jpg',
    internal_only: false,
    is_featured: false,
    no_va_a_cocina: false,
    participates_in_promos: false,
    price_before: null,
    slug: null,
    work_area_id: null,
    ...mas,
  }
}

const carta: Carta = {
  categorias: [
    { id: 'bebidas', name: 'Bebidas', display_order: 0, icon: null, company_id: 'c' },
    { id: 'platos', name: 'Platos', display_order: 1, icon: null, company_id: 'c' },
    { id: 'vacia', name: 'Vacía', display_order: 2, icon: null, company_id: 'c' },
  ],
  productos: [
    producto('Arroz', 60, {
      no_disponible_en: [norte],
      areas_extra: ['parrilla de aquí'],
      work_area_id: 'otra',
    }),
    producto('Café con leche', 40, { category_id: 'bebidas', description: 'De olla', image_url: null }),
    producto('Ñoquis', 120),
    producto('Mole', 150, { available: false }),
  ],
  estaciones: [{ id: 'parrilla de aquí', name: 'Parrilla' }],
  insumos: [
    { id: 'masa', name: 'Masa', unit: 'kg', cost_per_unit: 100, yield_factor: 0.8 },
    { id: 'sal', name: 'Sal', unit: 'kg', cost_per_unit: null, yield_factor: 1 },
  ],
  promociones: [],
  participaciones: [{ company_id: 'c', product_id: 'Arroz', promotion_id: 'apagada' }],
  proteinas: [{ product_id: 'Ñoquis' }, { product_id: 'Ñoquis' }],
  recetas: [
    { product_id: 'Ñoquis', ingredient_id: 'masa', quantity: 0.5 },
    { product_id: 'Mole', ingredient_id: 'sal', quantity: 3 },
    { product_id: 'Mole', ingredient_id: 'de otra casa', quantity: 3 },
  ],
}
const platillos = platillosDeCarta(carta)
const vendidos = { Arroz: 30, 'Café con leche': 50, Ñoquis: 20, borrado: 100 }

test('a product knows what it costs, what that leaves, and which area of this branch makes it', () => {
  const [arroz, , noquis, mole] = platillos
  // Half a kilo at 100, of which a fifth is waste.
  expect(noquis).toMatchObject({ costo: 62.5, proteinas: 2, conReceta: true })
  expect(noquis?.margen).toBeCloseTo(47.9, 1)
  expect(mole).toMatchObject({ costo: 0, margen: null, conReceta: true })
  expect(arroz).toMatchObject({ estaciones: [{ name: 'Parrilla' }], promociones: ['apagada'] })
})

test.each<[string, Partial<FiltrosPlatillos>, string[]]>([
  ['everything by name, as Spanish orders it', {}, ['Arroz', 'Café con leche', 'Mole', 'Ñoquis']],
  ['every word, without accents, in name or description', { busqueda: ' OLLA cafe ' }, ['Café con leche']],
  ['nothing when one word is missing', { busqueda: 'cafe arroz' }, []],
  ['what this branch has run out of, or nobody sells', { estado: 'apagados' }, ['Mole']],
  ['what has no photo', { estado: 'sin_foto' }, ['Café con leche']],
  ['what takes part in a promotion, even one that is off', { estado: 'con_promo' }, ['Arroz']],
  ['what no area here makes', { estacion: 'none' }, ['Café con leche', 'Mole', 'Ñoquis']],
  [
    'the best sold first, whatever the order',
    { estado: 'sin_receta', orden: 'price_asc' },
    ['Café con leche', 'Arroz'],
  ],
  ['by what a sale leaves', { orden: 'margin_desc' }, ['Mole', 'Arroz', 'Ñoquis', 'Café con leche']],
])('the list shows %s', (_, cambios, esperados) => {
  const hallados = filtrarPlatillos(
    platillos,
    { ...SIN_FILTROS, orden: 'name', ...cambios },
    centro,
    vendidos,
  )
  expect(hallados.map(({ producto: { name } }) => name)).toEqual(esperados)
})

test('the menu is shown by category, and other orders are not', () => {
  const titulos = (orden: FiltrosPlatillos['orden']) =>
    renglonesDeLista(platillos, carta.categorias, { orden, estado: 'all' }).flatMap((renglon) =>
      renglon.tipo === 'titulo' ? renglon.texto : [],
    )
  expect(titulos('name')).toEqual(['Bebidas · 1', 'Platos · 3'])
  expect(titulos('price_asc')).toEqual([])
})

test('recipes cover what was sold of their products', () => {
  expect(coberturaDeRecetas(platillos, vendidos)).toBe(10)
  expect(coberturaDeRecetas(platillos, {})).toBeNull()
})

test('a moved category leaves no gap behind', () => {
  const movidas = moverCategoria(
    [
      { id: 'a', display_order: 3 },
      { id: 'b', display_order: 3 },
      { id: 'c', display_order: 9 },
    ],
    2,
    -1,
  )
  expect(movidas).toEqual([
    { id: 'a', display_order: 0 },
    { id: 'c', display_order: 1 },
    { id: 'b', display_order: 2 },
  ])
})
