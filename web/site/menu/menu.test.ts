import { expect, test } from 'vitest'
import type { CartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { iconoCategoria } from '@/site/menu/iconoCategoria.ts'
import { destacados, precioAnterior, precioDesde } from '@/site/menu/MenuPublico.ts'
import { menuDeCarta } from '@/site/menu/menuDeCarta.ts'

const platillo = (id: string, otros: object = {}) => ({
  id,
  price: 50,
  category_id: 'c',
  no_disponible_en: [],
  is_featured: false,
  proteins: [],
  ...otros,
})
const sucursal = (id: string, web_enabled: boolean | null = null) => ({ id, ajustes: { web_enabled } })
const carta = (partes: object) =>
  ({
    categorias: [{ id: 'vacia' }, { id: 'c' }],
    platillos: [],
    sucursales: [],
    ofertas: [],
    banners: [],
    ...partes,
  }) as unknown as CartaDelSitio

test('a dish costs what its cheapest choice costs, even above its own price', () => {
  const proteins = [120, 95].map((price) => ({ id: String(price), name: '', price }))
  expect(precioDesde({ price: 80, proteins })).toBe(95)
  expect(precioDesde({ price: 80 })).toBe(80)
})

test('the menu holds what some branch that sells on the site still has, favourites first', () => {
  const platillos = [
    platillo('a', { no_disponible_en: ['norte'] }),
    platillo('b', { no_disponible_en: ['norte', 'sur'] }),
    platillo('c', { is_featured: true }),
  ]
  const deMenu = (...sucursales: object[]) =>
    menuDeCarta(carta({ platillos, sucursales })).map(({ id, products }) => [id, products.map((p) => p.id)])
  expect(deMenu(sucursal('norte'), sucursal('sur'))).toEqual([['c', ['c', 'a']]])
  expect(deMenu(sucursal('norte'), sucursal('sur', false))).toEqual([['c', ['c']]])
  // Where no branch says that it sells on the site, all of them do; without any branch everything is shown.
  expect(deMenu(sucursal('norte', false), sucursal('sur', false))).toEqual([['c', ['c', 'a']]])
  expect(deMenu()).toEqual([['c', ['c', 'a', 'b']]])
  const [categoria] = menuDeCarta(carta({ platillos }))
  expect(categoria?.products[0]).not.toHaveProperty('proteins')
})

test('the favourites are shown, or the first dishes where there are none', () => {
  const ids = (...favoritos: boolean[]) => {
    const platillos = favoritos.map((is_featured, lugar) => platillo(String(lugar), { is_featured }))
    return destacados(menuDeCarta(carta({ platillos })), 2).map(({ id }) => id)
  }
  expect(ids(false, true, false)).toEqual(['1'])
  expect(ids(false, false, false)).toEqual(['0', '1'])
})

test('a struck price is one that was higher', () => {
  expect([60, 50, 40, null].map((price_before) => precioAnterior({ price_before }, 50))).toEqual([
    60,
    null,
    null,
    null,
  ])
})

test('the first word that is known decides on the icon', () => {
  expect(iconoCategoria('Rollos ESPECIALES')).toBe(iconoCategoria('Especial'))
  expect(iconoCategoria('Sushi')).toBe(iconoCategoria('Natural'))
  expect(iconoCategoria('Tacos')).toBe(iconoCategoria(''))
})
