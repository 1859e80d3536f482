import { expect, test } from 'vitest'
import { type CategoriaPublica, destacados, precioDesde, visibleEnWeb } from '@/site/menu/MenuPublico.ts'

test('a dish costs what its cheapest choice costs, even above its own price', () => {
  const proteins = [120, 95].map((price) => ({ id: String(price), name: '', price }))
  expect(precioDesde({ price: 80, proteins })).toBe(95)
  expect(precioDesde({ price: 80 })).toBe(80)
})

test('a dish disappears once no branch that sells on the site has it', () => {
  const en = (...agotado: string[]) => visibleEnWeb({ no_disponible_en: agotado }, ['a', 'b'])
  expect([en(), en('a'), en('a', 'b')]).toEqual([true, true, false])
  expect(visibleEnWeb({ no_disponible_en: ['a'] }, [])).toBe(true)
})

test('the favourites are shown, or the first dishes where there are none', () => {
  const menu = (...favoritos: boolean[]) =>
    [{ products: favoritos.map((is_featured, id) => ({ id, is_featured })) }] as unknown as CategoriaPublica[]
  const ids = (lista: readonly CategoriaPublica[]) => destacados(lista, 2).map(({ id }) => id)
  expect(ids(menu(false, true, false))).toEqual([1])
  expect(ids(menu(false, false, false))).toEqual([0, 1])
})
