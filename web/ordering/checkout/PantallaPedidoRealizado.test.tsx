// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { PantallaPedidoRealizado } from '@/ordering/checkout/PantallaPedidoRealizado.tsx'

// Vitest lifts this above the imports, so the screen under test gets a celebration that does
// nothing.
vi.mock('@/ordering/checkout/festejarPedido.ts', () => ({ festejarPedido: async () => {} }))

// The cases cover who ordered and what came back: a guest without a token gets no tracking link,
// and an account without an order id falls back to the list of orders.
test.each([
  [{ deInvitado: true, order_id: 'o', public_token: 't' }, ['/p/t', '/menu', '/registro?next=/checkout']],
  [{ deInvitado: true, order_id: 'o' }, ['/menu', '/registro?next=/checkout']],
  [{ deInvitado: false, order_id: 'o', public_token: 't' }, ['/pedido/o', '/menu']],
  [{ deInvitado: false }, ['/mis-pedidos', '/menu']],
])('%j leads on to %j', (pedido, enlaces) => {
  const { unmount } = render(
    <PantallaPedidoRealizado pedido={{ ...pedido, total_a_pagar: 180, totalMostrado: 180 }} />,
    { wrapper: MemoryRouter },
  )
  // `toEqual` compares the order of the links as well as their targets.
  expect(screen.getAllByRole('link').map((enlace) => enlace.getAttribute('href'))).toEqual(enlaces)
  // Both totals are 180 here, so no warning may appear.
  expect(screen.queryByRole('alert')).toBeNull()
  // Clears the document before the next case, which counts all links on the screen.
  unmount()
})

test('a promotion that ended meanwhile is not first heard of at the counter', () => {
  // No token or id is given: the warning depends on the totals alone.
  render(<PantallaPedidoRealizado pedido={{ deInvitado: true, total_a_pagar: 240, totalMostrado: 180 }} />, {
    wrapper: MemoryRouter,
  })
  expect(screen.getByRole('alert').textContent).toBe('El total es $240.00, y no $180.00.')
})
