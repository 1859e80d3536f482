// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, render } from '@testing-library/react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import CheckoutGracias from '@/ordering/CheckoutGracias.tsx'
import { pedidosDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { CartProvider } from '@/site/CartProvider.tsx'

vi.mock('@/ordering/checkout/festejarPedido.ts', () => ({ festejarPedido: async () => {} }))
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const corte = new AbortController()
    setTimeout(() => corte.abort(), ms)
    return corte.signal
  })
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const pasar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const texto = () => document.body.textContent ?? ''

test.each([
  [{ order_id: 'p1', public_token: 'abc', amount: 120 }, 'Su pedido'],
  [{ order_id: null, sin_pedido: true }, 'Tu pago llegó, pero tu pedido no'],
])('whoever has paid waits for what comes of it, also on a bad line: %j', async (respuesta, final) => {
  let pedido: object | null = null
  const pedidas = fingirBackend({
    'public-menu': () =>
      pedido
        ? new Promise((contestar) => setTimeout(contestar, 9_000, pedido))
        : Response.json({ error: 'Otra vez' }, { status: 500 }),
  })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ContextoSesion value={{ user: null } as ValorSesion}>
        <ContextoEmpresa value={{ company: null, branding: {}, contact: {} } as ValorEmpresa}>
          <CartProvider>
            <MemoryRouter initialEntries={['/checkout/gracias?p=pago&g=1']}>
              <Routes>
                <Route path="/checkout/gracias" element={<CheckoutGracias />} />
                <Route path="/p/abc" element="Su pedido" />
              </Routes>
            </MemoryRouter>
          </CartProvider>
        </ContextoEmpresa>
      </ContextoSesion>
    </QueryClientProvider>,
  )
  await pasar(30_000)
  expect(texto()).toContain('Confirmando tu pago…')
  await pasar(30_000)
  expect(texto()).toContain('No cierres esta página')
  pedido = respuesta
  await pasar(20_000)
  expect(texto()).toContain(final)
  expect(pedidosDeInvitado().map(({ token }) => token)).toEqual(respuesta.order_id ? ['abc'] : [])
  const hasta = pedidas.length
  await pasar(60_000)
  expect(pedidas).toHaveLength(hasta)
  localStorage.clear()
})
