import { expect, test } from 'vitest'
import type { CartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { iconoCategoria } from '@/site/menu/iconoCategoria.ts'
import { destacados, precioDesde } from '@/site/menu/MenuPublico.ts'
import { menuDeCarta } from '@/site/menu/menuDeCarta.ts'
import { promoDelDia } from '@/site/menu/PromoDelDia.ts'
import { insigniasPromo } from '@/site/menu/useInsigniasPromo.ts'

const platillo = (id: string, otros: object = {}) => ({
  id,
  price: 50,
  category_id: 'c',
  no_disponible_en: [],
  is_featured: false,
  proteins: [],
  ...otros,
})
const promocion = (name: string, dia: string, otros: object = {}) => ({
  id: name,
  name,
  valid_days: [dia],
  valid_dine_in: true,
  valid_pickup: true,
  valid_delivery: true,
  platillos: ['a', 'b'],
  ...otros,
})
const sucursal = (id: string, web_enabled: boolean | null = null) => ({ id, ajustes: { web_enabled } })
const carta = (partes: object) =>
  ({
    categorias: [{ id: 'vacia' }, { id: 'c' }],
    platillos: [],
    sucursales: [],
    promociones: [],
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

test.each([
  ['Martes 3x2', {}, ['3×2', '3', 'en sucursal, para recoger y a domicilio']],
  ['2 X 1 en rollos', { valid_dine_in: false }, ['2×1', '2', 'para recoger y a domicilio']],
  ['Martes extra', { valid_pickup: false, valid_delivery: false }, ['Martes extra', '3', 'en sucursal']],
])('%s is offered in its own words', (nombre, donde, esperado) => {
  const platillos = [platillo('a', { proteins: [{ price: 9 }] }), platillo('b', { price: 70 }), platillo('c')]
  const promo = promoDelDia(
    carta({ platillos, promociones: [promocion('Lunes', 'lunes'), promocion(nombre, 'martes', donde)] }),
    'martes',
  )
  expect([promo?.oferta, promo?.cuantos, promo?.canales]).toEqual(esperado)
  expect(promo?.products.map(({ id, proteins }) => [id, proteins])).toEqual([
    ['b', undefined],
    ['a', undefined],
  ])
})

test('a promotion without dishes, or of another day, is not announced', () => {
  const promociones = [promocion('Martes 2x1', 'martes')]
  expect(promoDelDia(carta({ promociones }), 'martes')).toBeNull()
  expect(promoDelDia(carta({ promociones, platillos: [platillo('a')] }), 'lunes')).toBeNull()
})

test('a dish in two promotions wears the name of the first', () => {
  const insignias = insigniasPromo(
    carta({ promociones: [promocion('Uno', 'lunes', { platillos: ['a'] }), promocion('Dos', 'lunes')] }),
  )
  expect([...insignias]).toEqual([
    ['a', 'Uno'],
    ['b', 'Dos'],
  ])
})

test('the first word that is known decides on the icon', () => {
  expect(iconoCategoria('Rollos ESPECIALES')).toBe(iconoCategoria('Especial'))
  expect(iconoCategoria('Sushi')).toBe(iconoCategoria('Natural'))
  expect(iconoCategoria('Tacos')).toBe(iconoCategoria(''))
})
