// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { CartProvider } from '@/site/CartProvider.tsx'
import { comoPlatilloPedido } from '@/site/carrito/Carrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'

vi.mock('@/site/analitica/rastrearEvento.ts', () => ({ rastrearEvento: vi.fn() }))

const CLAVE = 'tavrix-e1-cart'
const taco = { id: 'taco', name: 'Taco', price: 33.33, image_url: null }
const pastor = { id: 'p', name: 'Pastor', price: 40 }

beforeEach(() => {
  localStorage.clear()
  vi.mocked(rastrearEvento).mockClear()
  fijarEmpresaActual({ id: 'e1' } as never)
})

const abrir = () =>
  renderHook(useCart, {
    wrapper: ({ children }) => (
      <ContextoEmpresa value={{} as ValorEmpresa}>
        <CartProvider>{children}</CartProvider>
      </ContextoEmpresa>
    ),
  }).result

test('the same wish joins its line at the price that it has, another one begins its own', () => {
  const carrito = abrir()
  act(() => {
    carrito.current.add(taco, 2, '  ')
    carrito.current.add({ ...taco, price: 99 })
    carrito.current.add(taco, 1, 'sin cebolla')
    carrito.current.add(taco, 1, '', pastor)
    carrito.current.add(taco, 1, '', undefined, { texto: 'Salsa: roja', eleccion: [{ product_id: 'r' }] })
  })
  const { items, count, subtotal, open } = carrito.current
  expect(items.map(({ name, quantity, price }) => [name, quantity, price])).toEqual([
    ['Taco', 3, 33.33],
    ['Taco', 1, 33.33],
    ['Taco (Pastor)', 1, 40],
    ['Taco', 1, 33.33],
  ])
  expect([count, subtotal, open]).toEqual([6, 206.65, true])
  expect(items[0]).not.toHaveProperty('notes')
  expect(JSON.parse(localStorage.getItem(CLAVE) ?? '')).toEqual(items)
  expect(rastrearEvento).toHaveBeenCalledTimes(5)
  expect(vi.mocked(rastrearEvento).mock.calls[0]?.[1]).toMatchObject({ value: 66.66, currency: 'MXN' })
})

test('a line without units goes, and each restaurant has its own cart', () => {
  localStorage.setItem('tavrix-e2-cart', '[]')
  const carrito = abrir()
  act(() => carrito.current.add(taco))
  const lineId = carrito.current.items[0]?.lineId ?? ''
  act(() => carrito.current.setQty(lineId, 7))
  expect(carrito.current.count).toBe(7)
  act(() => carrito.current.setQty('otra', 3))
  act(() => carrito.current.setQty(lineId, 0))
  expect(carrito.current.items).toEqual([])
  expect(localStorage.getItem('tavrix-e2-cart')).toBe('[]')
})

test('what was paid leaves the cart, and what was added meanwhile stays', () => {
  const carrito = abrir()
  act(() => {
    carrito.current.add(taco, 2, 'sin cebolla')
    carrito.current.add(taco, 1, '', pastor)
  })
  const pagado = carrito.current.items.map(comoPlatilloPedido)
  act(() => {
    carrito.current.add(taco, 1, 'sin cebolla')
    carrito.current.add(taco)
  })
  act(() => carrito.current.removeOrdered(pagado))
  expect(carrito.current.items.map(({ quantity, notes }) => [quantity, notes])).toEqual([
    [1, 'sin cebolla'],
    [1, undefined],
  ])
})

test('lines take the price of today, and tell of it once', () => {
  const carrito = abrir()
  act(() => {
    carrito.current.add(taco, 3)
    carrito.current.add(taco, 1, '', pastor)
  })
  const precios = new Map(carrito.current.items.map(({ lineId }) => [lineId, 40]))
  const cambiar = () => carrito.current.setPrices(precios).map(({ name }) => name)
  act(() => expect([cambiar(), cambiar()]).toEqual([['Taco'], []]))
  expect(carrito.current.subtotal).toBe(160)
})

test('what the browser kept is read again, and an order sent in another tab empties this one', () => {
  localStorage.setItem(CLAVE, JSON.stringify([{ ...taco, quantity: 2 }, { name: 'sin nada' }]))
  const carrito = abrir()
  const [linea] = carrito.current.items
  expect([carrito.current.count, Boolean(linea?.lineId)]).toEqual([2, true])
  expect(JSON.parse(localStorage.getItem(CLAVE) ?? '')).toEqual([linea])

  localStorage.setItem(CLAVE, '[]')
  act(() => void window.dispatchEvent(new StorageEvent('storage', { key: CLAVE })))
  expect(carrito.current.items).toEqual([])
  localStorage.setItem(CLAVE, '{no es un carrito')
  expect(abrir().current.items).toEqual([])
})
